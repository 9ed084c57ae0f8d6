// The blocks of windows and panels in the old binary stream, with the profiles, shapes, openings and rings inside them,
// field by field in the stream's order.
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/data/KSClientDataSet.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/accessories/ProfileSup4Laturi.h"
#include "design/model/accessories/ProfileSupPeLaturi.h"
#include "design/model/opening/Ochi.h"
#include "design/model/opening/TabelSetFeronerie.h"
#include "design/model/panel/Panou.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/shape/Sprosuri.h"
#include "design/orders/files/ArboreCitit.h"
#include "design/orders/files/CitireComanda.h"
#include "design/orders/files/CititorBinar.h"

namespace {

// Fills the values in the order of the list, so the order in which a caller names them is the
// order in the stream.
void CitesteReale(TCititorBinar& flux, std::initializer_list<double*> valori) {
    for (double* valoare : valori) *valoare = flux.Real();
}

// ---- Profiles ----

void CitesteArticolul(TCititorBinar& flux, TProfil& profil) {
    profil.Cod = flux.Text();
    profil.Denumire = flux.Text();
    profil.Serie = flux.FContext.Serie(flux.Text());
    profil.CulBaza.Culoare = flux.Text();
    profil.CulBaza.CodCuloare = flux.Text();
    // One text serves as both the colour category and the price category, and the next one as both
    // profile types.
    profil.CulBaza.CategorieCuloare = profil.CulBaza.CategoriePret = flux.Text();
    profil.TipProfil = profil.TipProfilConsDeb = flux.Text();

    // The variant, once profiles had one, stood in the second line of the name.
    if (const qsizetype sfarsit = profil.Denumire.indexOf(u"\r\n"); sfarsit >= 0) {
        // The name "Toc 70\r\nA2" has its break at index 6: the variant becomes "A2", taken from
        // index 8, and the name is cut to "Toc 70". The variant must be copied before the cut.
        profil.Varianta = profil.Denumire.mid(sfarsit + 2);
        profil.Denumire.truncate(sfarsit);
    } else {
        // Without a second line the variant is put together from fields read above: category "W"
        // and type "T" give "WT1".
        profil.Varianta = profil.CulBaza.CategorieCuloare + profil.TipProfil + u'1';
    }
}

void CitesteImbinarile(TCititorBinar& flux, TProfil& profil) {
    for (bool* fel : {&profil.UnghiIntregSt, &profil.UnghiIntregDr, &profil.PrindereMecSt, &profil.PrindereMecDr})
        *fel = flux.Logic();
    // The stream has one measure for each end, which also serves as the measure for the drawing.
    profil.CotaImbSt = profil.CotaImbStDesen = flux.Real();
    profil.CotaImbDr = profil.CotaImbDrDesen = flux.Real();
    if (!flux.DeLa(v4_0_00)) {
        // Streams before 4.0.00 have two integers here in place of the joint texts. They are
        // skipped, and "-" stands for the missing joint IDs.
        flux.SariIntregi(2);
        profil.IDUnicImbinareSt = profil.IDUnicImbinareDr = u"-"_s;
        return;
    }
    // Each end has one text, with the ID on the first line and the name on the second. The
    // declaration reads the left end before the right, as the stream has them.
    const QStringList stanga = flux.Randuri(), dreapta = flux.Randuri();
    profil.IDUnicImbinareSt = stanga.value(0);
    profil.DenImbinareSt = stanga.value(1);
    profil.IDUnicImbinareDr = dreapta.value(0);
    profil.DenImbinareDr = dreapta.value(1);
}

void CitesteOtelulSiPrinderile(TCititorBinar& flux, TProfil& profil) {
    profil.CodOtel = flux.Text();
    if (flux.DeLa(v3_2_03)) {
        profil.DenOtel = flux.Text();
        profil.swIx = flux.Logic();
        flux.SariReale(3);
    }
    // The version test comes first in both lines, so an older stream is not advanced: it gives
    // false here and -1 for the ID.
    profil.Armatura45gr = flux.DeLa(v4_0_00) && flux.Logic();
    profil.IDUnicProfil = flux.DeLa(v4_0_00) ? flux.Intreg() : -1;
    if (!flux.DeLa(v4_0_20)) return;
    profil.CodUnicElement = CodElementValid(flux.Intreg());
    profil.TipPrindere1 = flux.Intreg();
    profil.TipPrindere2 = flux.Intreg();
    profil.CodPrindere1 = flux.Text();
    profil.CodPrindere2 = flux.Text();
    // From 4.0.20 on, these values replace the C_Bandou1 and C_Bandou2 that CitesteProfil has
    // already set.
    CitesteReale(flux, {&profil.C_Otel1, &profil.C_Otel2, &profil.C_Bandou1, &profil.C_Bandou2});
}

// The common reader for the profiles of sides, bars, openings, rings, extra profiles and links. A
// change in what it consumes shifts every block in this document that contains a profile.
TProfil CitesteProfil(TCititorBinar& flux) {
    TProfil profil;
    CitesteArticolul(flux, profil);
    CitesteReale(flux, {&profil.C_Total, &profil.C_Int, &profil.C_Geam, &profil.C_Otel, &profil.C_Luft, &profil.C_Buza,
                        &profil.C_Bandou1, &profil.C_Prag});
    profil.C_GeamBaza = profil.C_Geam;
    profil.C_BuzaBaza = profil.C_Buza;
    // The default for streams before 4.0.20, which hold a single value for both. It must be set
    // before CitesteOtelulSiPrinderile, which overwrites it in newer streams.
    profil.C_Bandou2 = profil.C_Bandou1;
    profil.CulAplInt.RGB = flux.Intreg();
    profil.CulAplExt.RGB = flux.Intreg();
    CitesteImbinarile(flux, profil);
    CitesteOtelulSiPrinderile(flux, profil);
    // Copied last, because the step above may have replaced C_Bandou1.
    profil.C_ActivStulp = profil.C_InactivStulp = profil.C_Bandou1;
    return profil;
}

// ---- Shapes and glazing bars ----

TFormaCitita::TDateLatura CitesteLatura(TCititorBinar& flux) {
    // FDirBolta is not read and keeps its default of 1.
    TFormaCitita::TDateLatura latura;
    flux.SariOctet();
    CitesteReale(flux, {&latura.FX, &latura.FY, &latura.FHBolta});
    latura.FProfil = CitesteProfil(flux);
    latura.FswPrag = flux.Logic();
    latura.FUnghi = flux.Real();
    return latura;
}

// A bar names the sides it touches by their numbers, which are turned into pointers at once. All
// sides of the shape must therefore have been added before; a negative number gives a null side.
TImpartLat CitesteBandou(TCititorBinar& flux, const TFormaCitita& forma) {
    TImpartLat b;
    b.Dim = flux.Real();
    for (TLatura** latura : {&b.LatInt1, &b.LatInt2, &b.LatInt1St, &b.LatInt2St, &b.LatInt1Dr, &b.LatInt2Dr})
        *latura = forma.Latura(flux.Intreg());
    CitesteReale(flux, {&b.X1, &b.Y1, &b.X2, &b.Y2, &b.X1st, &b.Y1st, &b.X2st, &b.Y2st, &b.X1dr, &b.Y1dr, &b.X2dr,
                        &b.Y2dr, &b.Unghi1Impartire, &b.Unghi2Impartire});
    b.Profil = CitesteProfil(flux);
    return b;
}

std::unique_ptr<TFormaNereg> CitesteForma(TCititorBinar& flux, TOchi& ochi) {
    // A cleared flag means that the opening has no shape of its own. The result is null and no
    // further field is consumed.
    if (!flux.Logic()) return {};
    const int nrLaturi = flux.Numar();
    // Throws for a number of sides that no shape has, before any side is read.
    TFormaCitita citita(nrLaturi, &ochi, ochi.FNVEng);
    for (int i = 0; i < nrLaturi; ++i) citita.Adauga(CitesteLatura(flux));
    TFormaNereg& forma = citita.Forma();
    // The numbers of the sides with hinges can be resolved only now that the loop has added all
    // sides.
    forma.FLaturaBalamaleOchiCuCcv = citita.Latura(flux.Intreg());
    forma.FLaturaBalamaleCcv = citita.Latura(flux.Intreg());
    for (int ramase = flux.Numar(); ramase > 0; --ramase) forma.FDimImpartLat.push_back(CitesteBandou(flux, citita));
    forma.FLaturaImp = citita.Latura(flux.Intreg());
    // The kind of division is not in the stream but follows from the side: number -1 gives a null
    // side and so tinNu, an existing side gives tinLaturaUnghi.
    forma.FTipImpNereg = forma.FLaturaImp ? tinLaturaUnghi : tinNu;
    // Hands the shape over to the caller. It has to be the last step, since it also puts the bars
    // of old files on lines and so needs them all read.
    return citita.Incheie();
}

void CitesteSprosuri(TCititorBinar& flux, TOchi& ochi) {
    if (!flux.Logic()) return;
    const QString cod = flux.Text(), denumire = flux.Text();
    TTipSpros tip = tsINTERIOR;
    flux.Membru(tip);
    // Creates FSprosuri, which the next line dereferences. The stream has one code and one name,
    // and each is passed twice.
    ochi.AddSprosuri(cod, denumire, cod, denumire, tip);
    TSprosuri& sprosuri = *ochi.FSprosuri;
    sprosuri.FC_Total = flux.Real();
    for (TCuloare* culoare : {&sprosuri.FCuloare, &sprosuri.FCuloareExt, &sprosuri.FCuloareInt}) {
        for (QString* text : {&culoare->Culoare, &culoare->CodCuloare, &culoare->CategorieCuloare}) *text = flux.Text();
        culoare->RGB = flux.Intreg();
    }
    for (int ramase = flux.Numar(); ramase > 0; --ramase) {
        TSpros& s = sprosuri.FItem.emplace_back();
        CitesteReale(flux,
                     {&s.CotaT, &s.Marg1, &s.Marg2, &s.Int1, &s.Int2, &s.Int1St, &s.Int1Dr, &s.Int2St, &s.Int2Dr});
        s.Oriz = flux.Logic();
    }
}

// ---- Openings and rings ----

void CitesteImpartirea(TCititorBinar& flux, TArboreCitit::TOchiCitit& citit) {
    TOchi& ochi = *citit.Ochi;
    flux.Membru(ochi.FImpartire);
    const int nrCopii = flux.Intreg();
    ochi.FDimImpartire = flux.Numere();
    // The stream gives the number of children twice, once directly and once with the list. A 2
    // against a 3 would make the loop below take the wrong count of integers, so such a file is
    // refused.
    if (flux.NumarDinUltimulIndex() != nrCopii) FisierDeteriorat(u"ochiul %1 este împărțit greșit"_s.arg(ochi.FNrOchi));
    // Only the numbers of the children are kept here. The openings they name may not be filled
    // yet, and TArboreCitit::Incheie joins them later.
    for (int i = 0; i < nrCopii; ++i) citit.NrCopii.push_back(flux.Intreg());
    citit.NrCercevea = flux.Intreg();
    for (int ramase = flux.NumarDinUltimulIndex(); ramase > 0; --ramase)
        ochi.FProfilTeuri.push_back(CitesteProfil(flux));
}

void CitesteSetulDeFeronerie(TCititorBinar& flux, TOchi& ochi) {
    if (flux.Logic()) {
        ochi.FcdsSetFer = CreeazaTabelSetFeronerie();
        ochi.FcdsSetFerOrig = CreeazaTabelSetFeronerie();
        flux.AdaugaRandurile(*ochi.FcdsSetFer);
        // The second table gets a copy of the rows just read, so it starts out equal to the first.
        CopiazaDateCDS(*ochi.FcdsSetFerOrig, *ochi.FcdsSetFer);
    }
    if (flux.DeLa(v3_0_28)) {
        ochi.FFerAreManer = flux.Logic();
        flux.SariIntregi();
    }
    // Set whether or not the stream held a fittings table.
    ochi.FAuFostSchimbariManualeInCdsSetFer = ochi.FDesenFeronerieV8 = true;
}

// Fills an opening that CitesteNumerele has already created. Its links to other openings and to a
// ring stay in citit as numbers until the tree is closed.
void CitesteOchi(TCititorBinar& flux, TArboreCitit::TOchiCitit& citit) {
    TOchi& ochi = *citit.Ochi;
    flux.SariIntregi(); // its number again
    CitesteReale(flux, {&ochi.FLeft, &ochi.FTop, &ochi.FWidth, &ochi.FHeight});
    CitesteImpartirea(flux, citit);
    flux.Membru(ochi.FModDeschidere);
    ochi.SeteazaSimplu_DeschidereInterior(flux.Logic());
    flux.SariIntregi(2); // its parents, which follow from the tree
    for (TProfil* profil : {&ochi.FProfilSus, &ochi.FProfilSt, &ochi.FProfilJos, &ochi.FProfilDr})
        *profil = CitesteProfil(flux);
    // A counted list of texts that is not kept. The count is read as the argument, before the skip
    // begins.
    flux.SariTexte(flux.Numar());
    ochi.FTermopan.Denumire = flux.Text();
    flux.SariTexte();
    ochi.FTipSipciSiGarnituri = flux.Text();
    // Streams before 3.1.00 do not name the group of fittings and get "Standard" without a read.
    ochi.FGrupaFeronerie = flux.DeLa(v3_1_00) ? flux.Text() : u"Standard"_s;
    for (QString& text : ochi.FFeronerie) text = flux.Text();
    ochi.FActiv = flux.Logic();
    ochi.FTermopan.Culoare = flux.Intreg();
    ochi.FFormaNereg = CitesteForma(flux, ochi);
    CitesteSprosuri(flux, ochi);
    CitesteSetulDeFeronerie(flux, ochi);
    flux.GrosimeTermopan(ochi.FTermopan);
}

void CitesteRama(TCititorBinar& flux, TArboreCitit::TRamaCitita& citita) {
    flux.SariIntregi(); // its number again
    flux.SariReale(4);
    // The link to the ring's opening, kept as a number for Incheie to resolve.
    citita.NrOchi = flux.Intreg();
    flux.SariIntregi(); // its parent
    citita.Rama->FProfilLacrimar = CitesteProfil(flux);
}

// Creates all openings and rings empty, from their numbers alone. Their contents come much later
// in the stream, in the same order, and are then filled in by CitesteArborele.
void CitesteNumerele(TCititorBinar& flux, TArboreCitit& arbore) {
    flux.SariIntregi(2); // how many there are, which the lists repeat
    for (int ramase = flux.NumarDinUltimulIndex(); ramase > 0; --ramase)
        if (!arbore.AdaugaOchi(flux.Intreg())) FisierDeteriorat(u"două ochiuri au același număr"_s);
    for (int ramase = flux.NumarDinUltimulIndex(); ramase > 0; --ramase) arbore.AdaugaRama(flux.Intreg());
}

void CitesteArborele(TCititorBinar& flux, TArboreCitit& arbore, TFereastraUsa& fereastra) {
    const auto citesteLista = [&](auto& lista, auto citeste) {
        // The list of contents repeats its count, which must match the numbers announced earlier.
        // With 3 numbers and 2 contents the elements could not be paired, so the file is refused.
        if (flux.NumarDinUltimulIndex() != int(lista.size()))
            FisierDeteriorat(u"ochiurile și ramele unei ferestre nu se potrivesc"_s);
        for (auto& element : lista) citeste(flux, element);
    };
    citesteLista(arbore.FOchiuri, CitesteOchi);
    citesteLista(arbore.FRame, CitesteRama);
    // Until this call the window has no openings or rings of its own. The loop below goes through
    // the window's rings and their openings, so it cannot come earlier.
    arbore.Incheie();
    for (TRama* rama : fereastra.FRame) {
        rama->FOchi->Reface_FormaNCote();
        rama->Seteaza_PozLaturaManer();
    }
}

// ---- Windows and panels ----

void CitesteProfileSup(TCititorBinar& flux, TProfileSup4Laturi& profile) {
    // Streams before 4.1.02 have two more numbers in front, and then exactly one profile for each
    // side instead of a counted list.
    if (!flux.DeLa(v4_1_02)) flux.SariReale(2);
    for (TProfileSup* lista : {&profile.FSt, &profile.FDr, &profile.FSus, &profile.FJos}) {
        if (flux.DeLa(v4_1_02)) {
            // The profile and its flag stand in a braced list, which C++ evaluates from left to
            // right. As plain function arguments they could be read in the wrong order.
            for (int ramase = flux.Numar(); ramase > 0; --ramase)
                lista->Add({CitesteProfil(flux), flux.Logic(), false}, true);
        } else if (const TProfil profil = CitesteProfil(flux); !profil.Cod.isEmpty()) {
            // The old form has a profile for every side, and an empty code means that the side has
            // none. It is still read in full, so that the next one starts at the right place.
            lista->Add({profil}, true);
        }
    }
    // The corners go round from the top left by way of the top right, unlike the sides above,
    // which come as left, right, top, bottom.
    for (TImbProfileSup* colt : {&profile.FImbSusSt, &profile.FImbSusDr, &profile.FImbJosDr, &profile.FImbJosSt})
        flux.Membru(*colt);
}

// Shared by windows and panels, whose blocks have these fields in the same layout.
void CitesteAdausurile(TCititorBinar& flux, TValoriPozitie& valori) {
    valori.FswReConsum = flux.Logic();
    valori.FAdausuri = flux.Adausuri();
    valori.FVariabileAdausuri = flux.VariabileAdausuri();
    flux.SariReale();
    if (flux.DeLa(v4_0_00)) valori.FAdausuriMontaj = flux.Text();
    valori.FCodObj = flux.Text();
}

void CitesteVerificarea(TCititorBinar& flux, TValoriPozitie& valori) {
    if (!flux.DeLa(v3_2_03)) return;
    valori.FswVerificatIy = flux.Logic();
    flux.SariOctet();
}

void CitesteObservatiile(TCititorBinar& flux, TObjComanda& pozitie) {
    // This tests for exactly 4.0.00, not for that version and later: a stream of 4.0.06 has no
    // such byte, and skipping one would shift the texts below.
    if (flux.Versiune() == v4_0_00) flux.SariOctet();
    if (flux.DeLa(v4_0_06)) pozitie.FswSaOptimizat = flux.Text();
    if (flux.DeLa(v4_0_00)) pozitie.Stocat().FObservatii = flux.Text();
}

void CitesteDimensiunile(TCititorBinar& flux, TFereastraUsa& fereastra) {
    TValoriFerUsa& valori = fereastra.StocatFerUsa();
    fereastra.FNrUltimuluiOchi = flux.Intreg();
    fereastra.FNrUltimeiRame = flux.Intreg();
    fereastra.Stocat().FNrBucati = flux.Intreg();
    valori.FTop = flux.Numere();
    valori.FLeft = flux.Numere();
    // The stream has one width and one height, which also become the totals.
    valori.FWidth = valori.FTotalWidth = flux.Real();
    valori.FHeight = valori.FTotalHeight = flux.Real();
}

void CitesteImplicitele(TCititorBinar& flux, TFereastraUsa& fereastra) {
    fereastra.StocatFerUsa().FTipSGTocImplicita = flux.Text();
    fereastra.StocatFerUsa().FTipSGCcvImplicita = flux.Text();
    flux.SariTexte(flux.Numar());
    fereastra.FTermopanImplicit.Denumire = flux.Text();
    fereastra.Stocat().FTipMontaj = flux.Text();
    const QStringList scurgere = flux.Randuri();
    // The type stands on the first line and its code on the second. A missing line leaves an empty
    // text.
    fereastra.FTipScurgere = scurgere.value(0);
    fereastra.FCodTipScurgere = scurgere.value(1);
    fereastra.Stocat().FAmplasare = flux.Text();
    fereastra.FTermopanImplicit.Culoare = flux.Intreg();
}

void CitesteSfarsitul(TCititorBinar& flux, TFereastraUsa& fereastra) {
    TValoriFerUsa& valori = fereastra.StocatFerUsa();
    CitesteAdausurile(flux, fereastra.Stocat());
    flux.FeronerieImplicita(valori.FGrupaFeronerieImplicita, valori.FCuloareFeronerieImplicita);
    // The openings have no colour of their own for the fittings in the stream and take the
    // window's default. FOchiuri is filled only when the tree is closed, so this must run after
    // CitesteArborele.
    for (TOchi* ochi : fereastra.FOchiuri) ochi->FCuloareFeronerieAleasa = valori.FCuloareFeronerieImplicita;
    CitesteVerificarea(flux, fereastra.Stocat());
    if (flux.DeLa(v3_3_24)) fereastra.Stocat().FswSaListatProductie = flux.Logic();
    CitesteObservatiile(flux, fereastra);
    flux.GrosimeTermopan(fereastra.FTermopanImplicit);
    if (!flux.DeLa(v4_0_20)) return;
    valori.FCodUnicElement = CodElementValid(flux.Intreg());
    fereastra.FUltimulIDUnicProfil = flux.Intreg();
}

// Returns false when the catalogue lacks its series.
bool CitesteProfilLegatura(TCititorBinar& flux, TPanou& panou) {
    // The link belongs to the panel from the start. If its series is missing it stays there, and
    // goes with the panel that CitestePanouBinar then drops.
    TProfilLegatura& legatura = *panou.FProfileLegatura.emplace_back(std::make_unique<TProfilLegatura>(panou.FNVEng));
    TValoriProfilLegatura& valori = legatura.Stocat();
    valori.FProfil = CitesteProfil(flux);
    if (!flux.FContext.VerificaSerieProfile(valori.FProfil.Serie)) return false;
    CitesteReale(flux, {&valori.FGrosime, &valori.FLungime, &valori.FTop, &valori.FLeft});
    flux.Membru(legatura.FPozitie);
    legatura.SetParintePanou(&panou);
    return true;
}

bool CitesteElementele(TCititorBinar& flux, TPanou& panou) {
    for (int ramase = flux.NumarDinUltimulIndex(); ramase > 0; --ramase) {
        // A panel's windows have the same layout as windows that stand alone, so the same reader
        // serves both. It stores the panel's address as the parent, which stays valid because the
        // panel lives on the heap and only its owner changes.
        std::unique_ptr<TFereastraUsa> membru = CitesteFereastraBinar(flux, &panou);
        if (!membru) return false;
        panou.FFerestreUsi.push_back(std::move(membru));
    }
    flux.SariIntregi();
    for (int ramase = flux.NumarDinUltimulIndex(); ramase > 0; --ramase)
        if (!CitesteProfilLegatura(flux, panou)) return false;
    flux.SariIntregi(); // their number again
    return true;
}

} // namespace

// Returns null when the catalogue lacks the series of the window. The caller must then stop,
// because the rest of the window's block is still unread. Broken links or counts end in an
// exception instead.
std::unique_ptr<TFereastraUsa> CitesteFereastraBinar(TCititorBinar& flux, TPanou* panou) {
    auto citita = std::make_unique<TFereastraUsa>(flux.FContext.FComanda.FNVEng);
    TFereastraUsa& fereastra = *citita;
    fereastra.FParintePanou = panou;
    const QString tip = flux.Text();
    // Both "Usa" and "Door" become "Usa". Any other text, even an empty one, becomes "Fereastra".
    fereastra.FTip = tip == u"Usa" || tip == u"Door" ? u"Usa"_s : u"Fereastra"_s;
    // Declared after the window to which it holds a reference, so on every way out it is destroyed
    // first, together with any openings and rings it has not yet handed over.
    TArboreCitit arbore(fereastra);
    CitesteNumerele(flux, arbore);
    CitesteDimensiunile(flux, fereastra);
    fereastra.FCuloare = TCuloareSimplu(flux.Text());
    flux.Serie(fereastra.FSerieProfile, fereastra.FSubSerieProfile);
    // Checked before the contents of the tree are read, so that a missing series ends the window
    // early.
    if (!flux.FContext.VerificaSerieProfile(fereastra.FSerieProfile)) return {};
    CitesteImplicitele(flux, fereastra);
    CitesteArborele(flux, arbore, fereastra);

    flux.Accesorii(*fereastra.FAccesorii);
    fereastra.Stocat().FPozitie = flux.Intreg();
    fereastra.StocatFerUsa().FExportatGeamOpti = flux.Logic();
    CitesteProfileSup(flux, *fereastra.FProfileSupOLD);
    fereastra.Stocat().FParinteCustomComanda = &flux.FContext.FComanda;
    // The outline exists only after CitesteArborele has closed the tree. A window without one gets
    // no extra profiles on its sides here.
    if (fereastra.FFormaNereg) fereastra.FPrSup->CreazaProfileSupLatura();
    CitesteSfarsitul(flux, fereastra);
    // Left to the end, when the tree, the outline and the remaining values of the window are in
    // place.
    fereastra.Seteaza_TLatura_LBaza_si_LTocPeCareSta();
    return citita;
}

std::unique_ptr<TPanou> CitestePanouBinar(TCititorBinar& flux) {
    auto citit = std::make_unique<TPanou>(flux.FContext.FComanda.FNVEng);
    TPanou& panou = *citit;
    TValoriPozitie& valori = panou.Stocat();
    // The panel gets its minimal shape first, before the extra profiles on its sides are created
    // and before any member window is read.
    panou.CreazaFormaNeregMinima();
    panou.FPrSup->CreazaProfileSupLatura();
    // Null when a member window or a link could not be read. The members read so far are freed
    // with the panel.
    if (!CitesteElementele(flux, panou)) return {};

    valori.FAmplasare = flux.Text();
    valori.FTipMontaj = flux.Text();
    flux.SariTexte(flux.Numar());
    panou.FTermopanImplicit.Denumire = flux.Text();
    flux.Serie(panou.FSerieProfile, panou.FSubSerieProfile);
    // The panel's own series comes after its members in the stream, so it can be checked only now.
    // Here the message is composed on the spot, as for the order itself.
    if (!flux.FContext.SeriaEsteInCatalog(panou.FSerieProfile)) {
        flux.FContext.FMesajEroare = flux.FContext.MesajSerieLipsa(panou.FSerieProfile);
        return {};
    }
    panou.FCuloare = TCuloareSimplu(flux.Text());
    valori.FNrBucati = flux.Intreg();
    flux.Accesorii(*panou.FAccesorii);
    valori.FPozitie = flux.Intreg();
    panou.FUltimaPozitie = flux.Intreg();
    valori.FParinteCustomComanda = &flux.FContext.FComanda;
    CitesteAdausurile(flux, valori);
    CitesteVerificarea(flux, valori);
    CitesteObservatiile(flux, panou);
    flux.GrosimeTermopan(panou.FTermopanImplicit);
    return citit;
}
