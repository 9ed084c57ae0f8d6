// The openings and frame rings of a window in an order document: two flat lists whose items name one another by number,
// -1 for none.
#include "KSComponents/data/FunctiiCDS.h"
#include "KSComponents/data/FunctiiDataSet.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/opening/Ochi.h"
#include "design/model/opening/TabelSetFeronerie.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/window/FereastraUsa.h"
#include "design/orders/files/ArboreCitit.h"
#include "design/orders/files/CitireComanda.h"
#include "design/orders/files/XmlPozitii.h"

namespace {

// Turns a link into the number that the file stores for it. The reader keeps such numbers aside
// until the whole tree is known.
int Numar(const TOchi* ochi) { return ochi ? ochi->FNrOchi : -1; }
int Numar(const TRama* rama) { return rama ? rama->FNrRama : -1; }

// Gives _0 for the first child; the names follow the position in the list of children, while the
// value holds the child's number.
QString NumeCopil(int index) { return u'_' + QString::number(index); }

// Writing and reading both walk this table, so a profile added here is stored and restored under
// one name.
const std::pair<QString, TProfil TOchi::*> ProfileLaturi[] = {
    {u"FProfilSus"_s, &TOchi::FProfilSus},
    {u"FProfilSt"_s, &TOchi::FProfilSt},
    {u"FProfilJos"_s, &TOchi::FProfilJos},
    {u"FProfilDr"_s, &TOchi::FProfilDr},
};

// Shared by both directions, hence the opening is not const even when written. FNrOchi is absent
// because on reading the number is taken earlier, when the tree is numbered. Links and values that
// need a method are left to the callers.
void CampuriOchi(auto& nod, TOchi& ochi) {
    CAMP(nod, ochi, FLeft);
    CAMP(nod, ochi, FTop);
    CAMP(nod, ochi, FWidth);
    CAMP(nod, ochi, FHeight);
    CAMP(nod, ochi, FImpartire);
    CAMP(nod, ochi, FModDeschidere);
    CAMP(nod, ochi, FIDAccLegatDeTermopan);
    CAMP(nod, ochi, FTipSipciSiGarnituri);
    CAMP(nod, ochi, FGrupaFeronerie);
    nod.Camp(u"FFeronerie_0"_s, ochi.FFeronerie[0]);
    nod.Camp(u"FFeronerie_1"_s, ochi.FFeronerie[1]);
    nod.Camp(u"FFeronerie_2"_s, ochi.FFeronerie[2]);
    nod.Camp(u"FFeronerie_3"_s, ochi.FFeronerie[3]);
    CAMP(nod, ochi, FActiv);
    CAMP(nod, ochi, FCuloareFixaFeronerie);
    CAMP(nod, ochi, FCuloareFeronerieAleasa);
    CAMP(nod, ochi, FFerAreManer);
    CAMP(nod, ochi, FObsOchi);
    CAMP(nod, ochi, FFixHeight);
    CAMP(nod, ochi, FGrosimeTermopanDinConsum);
    CAMP(nod, ochi, FCodBaghetaDinConsum);
    CAMP(nod, ochi, FDenBaghetaDinConsum);
    CAMP(nod, ochi, FCodPrSupBaghetaDinConsum);
    CAMP(nod, ochi, FDenPrSupBaghetaDinConsum);
    CAMP(nod, ochi, FCodGarnituraGeamDinConsum);
    CAMP(nod, ochi, FPretUnitarDinConsum);
    CAMP(nod, ochi, FPretUnitarDinConsum_Valuta);
    CAMP(nod, ochi, FDifC_Geam);
    CAMP(nod, ochi, FDifC_GeamAccSus);
    // This flag and the next fall back to true when the attribute is missing.
    CAMP(nod, ochi, FAuFostSchimbariManualeInCdsSetFer, true);
    CAMP(nod, ochi, FDesenFeronerieV8, true);
    CAMP(nod, ochi, FMesajeIntroducereSetFeronerie);
    CAMP(nod, ochi, FMsgBlockSave_IntroducereSetFeronerie);
    CAMP(nod, ochi, FMsgBlockReports_IntroducereSetFeronerie);
    CAMP(nod, ochi, FMsgReports_IntroducereSetFeronerie);
}

void CampuriRama(auto& nod, TRama& rama) {
    CAMP(nod, rama, FGramaj);
    CAMP(nod, rama, FCaruciorCcvTocV2);
    CAMP(nod, rama, FSertarCcvTocV2);
    // The order of these two lines matters on reading. A file with only FSertarRama = 3 sets the
    // field to 3, and the next line keeps it as its own fallback; where FID_RamaSudura is present
    // too, it wins. On writing, both names receive the same value.
    nod.Camp(u"FSertarRama"_s, rama.FID_RamaSudura); // its name in older programs
    CAMP(nod, rama, FID_RamaSudura, rama.FID_RamaSudura);
    CAMP(nod, rama, FAreFaltSubStulp);
    CAMP(nod, rama, FPlanCcv);
    nod.Camp(u"MullionTooCloseToTheHandle"_s, rama.FMullionTooCloseToTheHandle);
    CAMP(nod, rama, FRezultatVerifCCV);
}

// ---- Hardware sets ----

// The set as first placed is the present one at its initial quantities, without the rows that the user added.
void RefaceSetulInitial(TKSClientDataSet& initial, TKSClientDataSet& curent) {
    CopiazaDateCDS(initial, curent);
    TField& cantitate = initial.FieldByName(u"Cantitate"_s);
    const TField& cantitateInitiala = initial.FieldByName(u"CantitateInit"_s);
    // Each row is reached by its bookmark, so the walk does not depend on where Delete leaves the
    // cursor.
    for (TBookmark rand : initial.VisibleRows()) {
        initial.GotoBookmark(rand);
        // An initial quantity of 0 marks a row that was added later. A row with Cantitate 5 and
        // CantitateInit 2 stays and goes back to 2; one with CantitateInit 0 is removed.
        if (cantitateInitiala.AsFloat() == 0) {
            initial.Delete();
            continue;
        }
        initial.Edit();
        cantitate.SetAsFloat(cantitateInitiala.AsFloat());
        PostDacaEditare(initial);
    }
}

// Fills both tables of the opening, the present set and the set as first placed. Without a present
// set, or when only the mock-up is wanted, neither table is created here.
void SeturiFeronerieRead(TOchi& ochi, const TCitireXml& nod, const FileReadContext& context) {
    const QString initial = nod.Text(u"FcdsSetFerOrig.CDSData"_s), curent = nod.Text(u"FcdsSetFer.CDSData"_s);
    if (curent.isEmpty() || context.DoarMacheta()) return;
    TIncarcareAdaptata adaptare;
    // The row adapter is set only for files with a major version below 12, and only if FTab is
    // there; otherwise both loads run without it. It refers to context, so it must not outlive
    // this call.
    if (context.FComanda.FVarDefO->FTab && context.Versiune().Major < 12)
        adaptare.Rand = [&](TDataSet& stocat, TDataSet& nou) {
            context.FComanda.Campuri_FcdsSetFer_Diferite(stocat, nou);
        };

    ochi.FcdsSetFer = CreeazaTabelSetFeronerie();
    ochi.FcdsSetFerOrig = CreeazaTabelSetFeronerie();
    IncarcaCDSDinHexAdaptat(*ochi.FcdsSetFer, curent, adaptare);
    // Equal texts mean equal sets, so the loaded table is copied instead of decoding and adapting
    // the same data again.
    if (initial == curent)
        CopiazaDateCDS(*ochi.FcdsSetFerOrig, *ochi.FcdsSetFer);
    else
        IncarcaCDSDinHexAdaptat(*ochi.FcdsSetFerOrig, initial, adaptare);
    // Has to follow both loads, as it rebuilds the initial set from the present one. It replaces
    // whatever was loaded from a file older than 12.0.26, and in later files it steps in only when
    // the initial set is empty.
    if (context.Versiune().LowerThan(12, 0, 26) || ochi.FcdsSetFerOrig->IsEmpty())
        RefaceSetulInitial(*ochi.FcdsSetFerOrig, *ochi.FcdsSetFer);
}

// ---- Openings ----

void OchiWrite(TOchi* element, TScriereXml nod) {
    TOchi& ochi = *element;
    CAMP(nod, ochi, FNrOchi);
    CampuriOchi(nod, ochi);
    // The number of children is stored here and again as Length in the list of children; OchiRead
    // compares the two.
    nod.Camp(u"FNrOchiuri"_s, ochi.NrOchiuri());
    // FRama is the ring inside this opening, whereas FParinteRama below is the ring that the
    // opening belongs to. Only the first is used on reading.
    nod.Camp(u"FRama.NrRama"_s, Numar(ochi.FRama.get()));
    nod.Camp(u"FDeschidereInterior"_s, ochi.DeschidereInterior());
    nod.Camp(u"FParinteOchi.FNrOchi"_s, Numar(ochi.FParinteOchi));
    nod.Camp(u"FParinteRama.FNrRama"_s, Numar(ochi.FParinteRama));
    if (!ochi.FOptionaleFer.IsEmpty()) CAMP(nod, ochi, FOptionaleFer);
    nod.Camp(u"FcdsSetFerOrig.CDSData"_s, CDSInHex(ochi.FcdsSetFerOrig.get(), true));
    nod.Camp(u"FcdsSetFer.CDSData"_s, CDSInHex(ochi.FcdsSetFer.get(), true));

    nod.Numere(u"FDimImpartire"_s, ochi.FDimImpartire);
    TScriereXml copii = nod.Copil(u"FOchiuri"_s);
    copii.Camp(u"Length"_s, ochi.NrOchiuri());
    // Children are stored as numbers, not nested, since each opening has its own element in the
    // flat list of the window.
    for (int i = 0; i < ochi.NrOchiuri(); ++i) copii.Camp(NumeCopil(i), ochi.FOchiuri[i]->FNrOchi);
    nod.Copil(u"FProfilTeuri"_s).Lista(u"_"_s, ochi.FProfilTeuri, ProfilWrite);
    for (const auto& [nume, profil] : ProfileLaturi) ProfilWrite(ochi.*profil, nod.Copil(nume));
    TermopanWrite(ochi.FTermopan, TTermopanul::AlOchiului, nod);
    FormaNeregWrite(ochi.FFormaNereg.get(), nod.Copil(u"FFormaNereg"_s));
    SprosuriWrite(ochi, nod.Copil(u"FSprosuri"_s));
}

// The stored numbers of parents are not needed: they follow from those of the children.
void OchiRead(TArboreCitit::TOchiCitit& citit, const TCitireXml& nod, FileReadContext& context) {
    // Fills an opening that is already in the tree. Its links to children and ring are only noted
    // as numbers in citit; Incheie makes use of them after all the elements have been read.
    TOchi& ochi = *citit.Ochi;
    CampuriOchi(nod, ochi);
    const TCitireXml copii = nod.Copil(u"FOchiuri"_s);
    const int nrCopii = copii.NumarAtribute(copii.Intreg(u"Length"_s));
    // The two stored counts have to agree: FNrOchiuri 2 with a Length of 3 is reported as a
    // damaged file, naming the opening.
    if (nod.Intreg(u"FNrOchiuri"_s) != nrCopii) FisierDeteriorat(u"ochiul %1 este împărțit greșit"_s.arg(ochi.FNrOchi));
    for (int i = 0; i < nrCopii; ++i) citit.NrCopii.push_back(copii.Intreg(NumeCopil(i)));
    citit.NrCercevea = nod.Intreg(u"FRama.NrRama"_s);
    ochi.SeteazaSimplu_DeschidereInterior(nod.Logic(u"FDeschidereInterior"_s));
    CAMP(nod, ochi, FOptionaleFer);
    SeturiFeronerieRead(ochi, nod, context);

    nod.Numere(u"FDimImpartire"_s, ochi.FDimImpartire);
    ochi.FProfilTeuri =
        nod.Copil(u"FProfilTeuri"_s).Lista<TProfil>(u"_"_s, [&](TProfil& profil, const TCitireXml& element) {
            ProfilRead(profil, element, context);
        });
    for (const auto& [nume, profil] : ProfileLaturi) ProfilRead(ochi.*profil, nod.Copil(nume), context);
    // The glass unit gets the opening's own element, not a child, because TermopanRead itself
    // finds where the values stand.
    TermopanRead(ochi.FTermopan, TTermopanul::AlOchiului, nod, context);
    // The parent window is dereferenced here, so the opening must already belong to one when it is
    // read.
    ochi.FFormaNereg = FormaNeregRead(&ochi, *ochi.FParinteFereastraUsa, nod.CopilOptional(u"FFormaNereg"_s), context);
    SprosuriRead(ochi, nod.Copil(u"FSprosuri"_s), context);
}

// ---- Rings ----

void RamaWrite(TRama* rama, TScriereXml nod) {
    // The ring's own number is written here and not in CampuriRama, because reading takes it in
    // the numbering pass.
    CAMP(nod, *rama, FNrRama);
    nod.Camp(u"FOchi.FNrOchi"_s, Numar(rama->FOchi.get()));
    nod.Camp(u"FParinteOchi.FNrOchi"_s, Numar(rama->FParinteOchi));
    CampuriRama(nod, *rama);
    ProfilWrite(rama->FProfilLacrimar, nod.Copil(u"FProfilLacrimar"_s));
}

void RamaRead(TArboreCitit::TRamaCitita& citita, const TCitireXml& nod, FileReadContext& context) {
    // Kept as a number, like the links of an opening, until Incheie.
    citita.NrOchi = nod.Intreg(u"FOchi.FNrOchi"_s);
    CampuriRama(nod, *citita.Rama);
    ProfilRead(citita.Rama->FProfilLacrimar, nod.Copil(u"FProfilLacrimar"_s), context);
}

} // namespace

void OchiuriSiRameWrite(TFereastraUsa& fereastra, TScriereXml& nod) {
    nod.Copil(u"FOchiuri"_s).Lista(u"FOchiuri_"_s, fereastra.FOchiuri, OchiWrite);
    nod.Copil(u"FRame"_s).Lista(u"FRame_"_s, fereastra.FRame, RamaWrite);
}

// The first of two passes: it enters every opening and then every ring in the tree, in file order,
// reading nothing but their numbers. It stops at the first opening number that the tree refuses,
// and those entered before it stay in the tree.
bool OchiuriNumerotateCorect(TArboreCitit& arbore, const TCitireXml& nod) {
    for (const TCitireXml& ochi : nod.Copil(u"FOchiuri"_s).Elemente())
        if (!arbore.AdaugaOchi(ochi.Intreg(u"FNrOchi"_s))) return false;
    for (const TCitireXml& rama : nod.Copil(u"FRame"_s).Elemente()) arbore.AdaugaRama(rama.Intreg(u"FNrRama"_s));
    return true;
}

// The second pass, over the same element; it needs the first to have returned true, since it
// indexes entries that must already exist.
void OchiuriSiRameRead(TArboreCitit& arbore, const TCitireXml& nod, FileReadContext& context) {
    const std::vector<TCitireXml> ochiuri = nod.Copil(u"FOchiuri"_s).Elemente(),
                                  rame = nod.Copil(u"FRame"_s).Elemente();
    // Elements and entries are matched by position, not by number: the first element goes to
    // FOchiuri[0] even if its FNrOchi is 7. Both passes must therefore see the elements in the
    // same order.
    for (size_t i = 0; i < ochiuri.size(); ++i) OchiRead(arbore.FOchiuri[i], ochiuri[i], context);
    for (size_t i = 0; i < rame.size(); ++i) RamaRead(arbore.FRame[i], rame[i], context);
    // Must come last, when the numbers of children and rings have been collected from all the
    // openings and rings.
    arbore.Incheie();
}
