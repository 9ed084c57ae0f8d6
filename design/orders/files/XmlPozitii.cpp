// Windows and panels in an order document: their own values, and what is computed again after reading them.
#include "design/orders/files/XmlPozitii.h"

#include "KSComponents/text/ListeTexte.h"
#include "KSComponents/text/Numere.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/accessories/ProfileSup4Laturi.h"
#include "design/model/accessories/ProfileSupPeLaturi.h"
#include "design/model/opening/Ochi.h"
#include "design/model/panel/Panou.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/FormaNereg.h"
#include "design/orders/files/ArboreCitit.h"
#include "design/orders/files/CitireComanda.h"

namespace {

// ---- What windows and panels have in common ----

void CampuriPozitie(auto& nod, TObjComanda& obj) {
    // The node type is a template parameter, so this one list serves PanouWrite and
    // FereastraUsaWrite as well as PozitieRead. A field added or renamed here changes both
    // directions at once. Some values belong to the position itself and others to the record
    // behind Stocat(), so each line must name the right owner.
    TValoriPozitie& valori = obj.Stocat();
    CAMP(nod, valori, FPozitie);
    CAMP(nod, valori, FNrBucati);
    CAMP(nod, valori, FAmplasare);
    CAMP(nod, valori, FEtaj);
    CAMP(nod, valori, FApartament);
    CAMP(nod, valori, FTipMontaj);
    CAMP(nod, valori, FTipMontaj_Dibluri);
    CAMP(nod, obj, FSubPozitie);
    CAMP(nod, obj, FSubPozitie2);
    CAMP(nod, obj, FSerieProfile);
    CAMP(nod, obj, FSubSerieProfile);
    CAMP(nod, obj, FCuloareBaza);
    CAMP(nod, obj, FCuloareInt);
    CAMP(nod, obj, FCuloareExt);
    CAMP(nod, obj, FDenCuloare);
    CAMP(nod, obj, FDenCuloarePlc);
    CAMP(nod, valori, FCuloarePlc);
    CAMP(nod, valori, FCuloarePlcObs);
    CAMP(nod, valori, FAdausuri);
    CAMP(nod, valori, FAdausuriMontaj);
    CAMP(nod, valori, FCodObj);
    CAMP(nod, valori, FCodFormaPredef);
    CAMP(nod, valori, FCodFormaPredefBlocata);
    CAMP(nod, valori, FObservatii);
    CAMP(nod, valori, FObservatii2);
    CAMP(nod, valori, FObservatii3);
    CAMP(nod, valori, FObservatii4);
    CAMP(nod, valori, FObservatii5);
    CAMP(nod, valori, FPretTamplarieFixat);
    CAMP(nod, valori, FPretMontajFixat);
    CAMP(nod, valori, FTransmitanta_Uw);
    CAMP(nod, obj, FswSaOptimizat);
    CAMP(nod, obj, FUltimulIDUnicProfil);
    CAMP(nod, obj, FMateriale_Pret_Elm);
    CAMP(nod, obj, FMateriale_GreutateKg_Elm);
    CAMP(nod, obj, FMateriale_Pret_Elm_Montaj);
    CAMP(nod, obj, FMateriale_GreutateKg_Elm_Montaj);
    nod.Randuri(u"FMesajeCalculareConsum"_s, obj.FMesajeCalculareConsum);
    CAMP(nod, obj, FMsgBlockReports);
    CAMP(nod, obj, FMsgBlockReports_Rezistenta);
    CAMP(nod, obj, FMsgErr);
    CAMP(nod, obj, FMsgErr_Rezistenta);
}

// Read last: putting a position together marks it as changed.
void CampuriStare(auto& nod, TObjComanda& obj) {
    CAMP(nod, obj.Stocat(), FswReConsum);
    CAMP(nod, obj.Stocat(), FswVerificatIy);
}

// The default applies to each coordinate separately. A window passes none and so falls back to 0,
// 0, while CampuriPanou hands over the section point that the panel gives for itself.
void CampuriPunctSectiune(auto& nod, TObjComanda& obj, TKSPointD implicit = {0, 0}) {
    CAMP(nod, obj.Stocat(), FPunctSectiune.X, implicit.X);
    CAMP(nod, obj.Stocat(), FPunctSectiune.Y, implicit.Y);
}

// Only the writing half is here, because each date record is a child element with its own writer;
// PozitieRead does the matching reads.
void DateleCreariiWrite(const TObjComanda& obj, TScriereXml& nod) {
    DateCreareWrite(obj.FDateCreare, nod.Copil(u"DateCreare"_s));
    DateCreareWrite(obj.FDateCalcConsum, nod.Copil(u"DateCalcConsum"_s));
}

// First step of both readers. The plain fields must come before the rest, since the series is
// corrected in place from the value that they bring in. The children are asked for as optional, so
// an element without dates or extra variables is still accepted.
void PozitieRead(TObjComanda& obj, const TCitireXml& nod, FileReadContext& context) {
    CampuriPozitie(nod, obj);
    // The series just read is replaced by what the context returns for it, so the later catalogue
    // checks work on the replaced name and not on the text in the file.
    obj.FSerieProfile = context.Serie(obj.FSerieProfile);
    obj.FCuloare = CuloareSimpluRead(nod, context);
    obj.Stocat().FVariabileAdausuri = VariabileAdausuriRead(nod.CopilOptional(u"FVariabileAdausuri"_s));
    DateCreareRead(obj.FDateCreare, nod.CopilOptional(u"DateCreare"_s));
    DateCreareRead(obj.FDateCalcConsum, nod.CopilOptional(u"DateCalcConsum"_s));
}

// ---- Windows ----

// Files hold the corner joint with a sign: -1 is none.
void CampImbinareColt(auto& nod, const QString& nume, quint8& tip) {
    // The byte is reinterpreted, not converted by value: 255 in memory is written as -1, and -1 in
    // the file comes back as 255. Since -1 is also the default, a file without the field gives
    // 255, not 0, and code that tests for no joint has to compare with 255.
    qint8 cuSemn = qint8(tip);
    nod.Camp(nume, cuSemn, -1);
    tip = quint8(cuSemn);
}

// The values are spread over three owners: the window, its StocatFerUsa() record and the general
// Stocat() record. On reading, this list must run before the total size, the hardware colours and
// the geometry are worked out, because they start from these fields.
void CampuriFereastra(auto& nod, TFereastraUsa& fereastra) {
    TValoriFerUsa& valori = fereastra.StocatFerUsa();
    CAMP(nod, fereastra, FTip);
    CAMP(nod, fereastra, FNrUltimuluiOchi);
    CAMP(nod, fereastra, FNrUltimeiRame);
    CAMP(nod, valori, FWidth);
    CAMP(nod, valori, FHeight);
    CAMP(nod, valori, FTipSGTocImplicita);
    CAMP(nod, valori, FTipSGCcvImplicita);
    CAMP(nod, valori, FTipFereastra);
    CAMP(nod, fereastra, FTipScurgere);
    CAMP(nod, fereastra, FCodTipScurgere);
    CAMP(nod, fereastra, FDenTipSG);
    CAMP(nod, fereastra, FDenTipGarnituriBataie);
    CAMP(nod, fereastra, FDenTipGarnituriBataieInt);
    CAMP(nod, fereastra, FDenTipGarnituriBataieExt);
    CAMP(nod, fereastra, FDenTipGarnituriBataieFlt);
    CAMP(nod, fereastra, FSertarV2FerUsa);
    CAMP(nod, fereastra, FCaruciorV2FerUsa);
    CAMP(nod, fereastra.Stocat(), FswSaListatProductie);
    CAMP(nod, valori, FExportatGeamOpti);
    CAMP(nod, valori, FGrupaFeronerieImplicita);
    CAMP(nod, valori, FCuloareFeronerieImplicita);
    nod.CodElement(u"FCodUnicElement"_s, valori.FCodUnicElement);
    CAMP(nod, valori, FPermiteImbTehnoHFL);
    CAMP(nod, valori, FBoltaCuplataCuProfileleAlaturate);
    CAMP(nod, valori, FTipInversareTocIntExt);
    CAMP(nod, valori, FEgalizareToateOriz);
    CAMP(nod, valori, FEgalizareToateVert);
    CAMP(nod, fereastra, FUltimulIDGrupaBandou);
    CAMP(nod, fereastra, FReportsMsg);
    CAMP(nod, fereastra, FReportsMsg_Rezistenta);
    CAMP(nod, fereastra, FCreataCaFiindCuDeschidereExterior);
    CAMP(nod, fereastra, FOptiuniSel);
    CampImbinareColt(nod, u"FTipImbColt"_s, fereastra.FTipImbColt);
    CampImbinareColt(nod, u"FTipImbColtDorita"_s, valori.FTipImbColtDorita);
    nod.Camp(u"FTransmitantaSuprafataUf_DinScript"_s, fereastra.FTransmitantaSuprafataUf_DinScript);
    CampuriPunctSectiune(nod, fereastra);
    nod.Numere(u"FTop"_s, valori.FTop);
    nod.Numere(u"FLeft"_s, valori.FLeft);
}

// Positions are checked against the catalogue only where verification would go on to remove them.
bool VerificaSeria(const QString& serie, FileReadContext& context) {
    // A false result makes FereastraUsaRead return null, and PanouRead then gives up the whole
    // panel. In the exempt cases the catalogue is not asked at all, so a window with an unknown
    // series still loads.
    const TTipVerificareComanda verificare = context.FParametri.TipVerificare;
    if (context.FComanda.FAscundeFerUsi || verificare == tvcNu || verificare == tvcFaraMesajeFaraStergere) return true;
    return context.VerificaSerieProfile(serie);
}

void ProfileSupOLDRead(TProfileSup& lista, const TCitireXml& element, FileReadContext& context) {
    // The profile sits in a child element, but the two flags are on the list element itself.
    // ProfilRead resets the profile it is given, so the flags are read after it.
    const auto citeste = [&](TProfilSup& profil, const TCitireXml& nod) {
        ProfilRead(profil, nod.Copil(u"Profil"_s), context);
        CAMP(nod, profil, swVizibil);
        CAMP(nod, profil, LivrarePeFer);
    };
    // The second argument of Add is true for ids up to 3: an id of 3 passes true, 4 passes false,
    // and an id left at 0 counts among the old ones too.
    for (const TProfilSup& profil : element.Lista<TProfilSup>(u"ProfileSup_"_s, citeste, u"Count"_s))
        lista.Add(profil, profil.IDUnicProfil <= 3); // these ids were fixed ones, the same in every list
}

// Used just for files of the old form. The node is that of the window, so these lists and joints
// lie directly among its other fields, and the dot in the first name is part of the name.
void ProfileSup4LaturiRead(TProfileSup4Laturi& profile, const TCitireXml& nod, FileReadContext& context) {
    nod.Camp(u"FProfileSup.FSpreInt"_s, profile.FSpreInt);
    ProfileSupOLDRead(profile.FSt, nod.CopilOptional(u"FProfileSt"_s), context);
    ProfileSupOLDRead(profile.FDr, nod.CopilOptional(u"FProfileDr"_s), context);
    ProfileSupOLDRead(profile.FSus, nod.CopilOptional(u"FProfileSus"_s), context);
    ProfileSupOLDRead(profile.FJos, nod.CopilOptional(u"FProfileJos"_s), context);
    // The file and the members name the sides of a corner in a different order here and for
    // FImbDrJos, but each pair means the same corner. The names in the file must stay as they are
    // for old documents to be read.
    nod.Camp(u"FImbStSus"_s, profile.FImbSusSt);
    nod.Camp(u"FImbSusDr"_s, profile.FImbSusDr);
    nod.Camp(u"FImbDrJos"_s, profile.FImbJosDr);
    nod.Camp(u"FImbJosSt"_s, profile.FImbJosSt);
}

// Takes the first piece of the delimited default colour and gives it only to openings that have
// none of their own. It therefore needs both the window fields and the openings to have been read.
void CompleteazaCulorileFeroneriei(TFereastraUsa& fereastra) {
    const QString prima = CampDelimitat(fereastra.CuloareFeronerieImplicita(), 0);
    for (TOchi* ochi : fereastra.FOchiuri)
        if (ochi->FCuloareFeronerieAleasa.isEmpty()) ochi->FCuloareFeronerieAleasa = prima;
}

// Rebuilds what is computed and not taken from the file. The rings are handled one by one first,
// and the steps for the whole window follow. Each ring must already have its FOchi set, since that
// opening is used at once.
void RefaceGeometria(TFereastraUsa& fereastra) {
    for (TRama* rama : fereastra.FRame) {
        rama->FOchi->Reface_FormaNCote();
        // FN() is null for a ring without an irregular shape, and such a ring skips only this
        // step.
        if (TFormaNereg* forma = rama->FN()) forma->CalculeazaPuncteOsciloBatant();
        rama->Seteaza_PozLaturaManer();
    }
    fereastra.Seteaza_TLatura_LBaza_si_LTocPeCareSta();
    fereastra.CalculeazaPuncteInterioareFormeNereg();
    fereastra.AdaugaAdausTocInLocDeBuzaToc();
}

// ---- Panels ----

void CampuriProfilLegatura(auto& nod, TProfilLegatura& profil) {
    // The profile proper is not in this list: both callers handle it separately under FProfil,
    // because it has its own reader and writer.
    CAMP(nod, profil.Stocat(), FGrosime);
    CAMP(nod, profil.Stocat(), FLungime);
    CAMP(nod, profil.Stocat(), FTop);
    CAMP(nod, profil.Stocat(), FLeft);
    CAMP(nod, profil, FPozitie);
    CAMP(nod, profil, FSubPozitie);
    CAMP(nod, profil, FSubPozitie2);
    CAMP(nod, profil.Stocat(), FLivrarePeFer);
    CAMP(nod, profil.Stocat(), FIndexFerPtLivrare);
    CAMP(nod, profil, FMateriale_Pret_Elm);
    CAMP(nod, profil, FMateriale_GreutateKg_Elm);
}

void ProfileLegaturaWrite(const TPanou& panou, TScriereXml lista) {
    lista.Lista(u"_"_s, panou.FProfileLegatura, [](const auto& profil, TScriereXml nod) {
        ProfilWrite(profil->Profil(), nod.Copil(u"FProfil"_s));
        CampuriProfilLegatura(nod, *profil);
    });
}

void ProfileLegaturaRead(TPanou& panou, const TCitireXml& lista, FileReadContext& context) {
    using TProfilNou = std::unique_ptr<TProfilLegatura>;
    // The result replaces the whole list of the panel. Each entry arrives as an empty pointer, so
    // the callback has to create the object before it reads anything into it.
    panou.FProfileLegatura = lista.Lista<TProfilNou>(u"_"_s, [&](TProfilNou& profil, const TCitireXml& nod) {
        profil = std::make_unique<TProfilLegatura>(panou.FNVEng);
        ProfilRead(profil->Stocat().FProfil, nod.Copil(u"FProfil"_s), context);
        CampuriProfilLegatura(nod, *profil);
        // A plain address of the panel is kept. It stays valid when PanouRead returns, because
        // moving the unique_ptr does not move the panel it owns.
        profil->SetParintePanou(&panou);
    });
}

// After this the panel has an outline in every case: when the file gives none, a minimal one is
// created, and the calculation and the loop below rely on that.
void FormaPanouRead(TPanou& panou, const TCitireXml& nod, FileReadContext& context) {
    panou.FFormaNereg = FormaNeregRead(nullptr, panou, nod, context);
    if (!panou.FFormaNereg) panou.CreazaFormaNeregMinima();
    CalculeazaFormaCitita(*panou.FFormaNereg);
    // A minimal outline keeps no extra profiles on its sides. They are deleted before the side
    // lists are created and recalculated, so that those steps do not start from leftovers.
    if (panou.FormaNeregEsteLaMinim())
        for (TLatura* latura : *panou.FFormaNereg)
            if (latura->FProfileSupLatura) latura->FProfileSupLatura->DeleteAll();
    panou.FPrSup->CreazaProfileSupLatura();
    panou.FPrSup->Recalculeaza();
}

void CampuriPanou(auto& nod, TPanou& panou) {
    CAMP(nod, panou, FUltimaPozitie);
    CAMP(nod, panou, FSaAranjatManual);
    // The default is evaluated at the time of the call. On reading, PanouRead calls this after the
    // windows and the outline are in place, so a file without the point gets one based on the
    // finished panel.
    CampuriPunctSectiune(nod, panou, panou.PunctSectiune());
}

} // namespace

// Also called by PanouWrite for each member, so a window has the same layout alone or in a panel.
// The parameter is not const because the shared field lists take the window by plain reference.
void FereastraUsaWrite(TFereastraUsa& fereastra, TScriereXml nod, const FileWriteContext& context) {
    CampuriPozitie(nod, fereastra);
    CampuriFereastra(nod, fereastra);
    CampuriStare(nod, fereastra);
    CuloareSimpluWrite(fereastra.FCuloare, nod);
    TermopanWrite(fereastra.FTermopanImplicit, TTermopanul::Implicit, nod);
    OchiuriSiRameWrite(fereastra, nod);
    AccesoriiWrite(*fereastra.FAccesorii, nod.Copil(u"FAccesorii"_s), context);
    VariabileAdausuriWrite(fereastra.VariabileAdausuri(), nod.Copil(u"FVariabileAdausuri"_s), context);
    DateleCreariiWrite(fereastra, nod);
    SetariTabelPretWrite(fereastra.SetariTabelPret(), nod.Copil(u"SetariTabelPret"_s));
}

// The two failures differ for a panel: null makes PanouRead abandon the panel, while a window
// marked TrebuieStearsa is returned like a good one and joins the members.
std::unique_ptr<TFereastraUsa> FereastraUsaRead(TPanou* panou, const TCitireXml& nod, FileReadContext& context) {
    auto citita = std::make_unique<TFereastraUsa>(context.FComanda.FNVEng);
    TFereastraUsa& fereastra = *citita;
    fereastra.FParintePanou = panou;
    TArboreCitit arbore(fereastra);
    // Runs before any field is read. The tree that it fills is used again by OchiuriSiRameRead
    // below, so both calls must get the same object.
    if (!OchiuriNumerotateCorect(arbore, nod)) {
        fereastra.TrebuieStearsa = true;
        // Only the position number is read here; everything else in the returned window keeps the
        // state given by its constructor.
        CAMP(nod, fereastra.Stocat(), FPozitie);
        return citita;
    }

    PozitieRead(fereastra, nod, context);
    CampuriFereastra(nod, fereastra);
    // Has to follow PozitieRead, which supplies the series, and comes before the openings so that
    // a refused window is not built further.
    if (!VerificaSeria(fereastra.FSerieProfile, context)) return {};
    TermopanRead(fereastra.FTermopanImplicit, TTermopanul::Implicit, nod, context);
    OchiuriSiRameRead(arbore, nod, context);

    TValoriFerUsa& valori = fereastra.StocatFerUsa();
    // The totals are not among the stored fields, so they start equal to the window's own size: a
    // width of 1200 gives a total width of 1200.
    valori.FTotalWidth = valori.FWidth;
    valori.FTotalHeight = valori.FHeight;
    if (context.PanaLaVersiunea10()) ProfileSup4LaturiRead(*fereastra.FProfileSupOLD, nod, context);
    // The window keeps the address of the order, so the order has to outlive it.
    fereastra.Stocat().FParinteCustomComanda = &context.FComanda;
    if (fereastra.FFormaNereg) fereastra.FPrSup->CreazaProfileSupLatura();
    CampuriStare(nod, fereastra);
    CompleteazaCulorileFeroneriei(fereastra);
    // The test is for presence, not value: a stored false is kept, and only a file without the
    // field has it derived from the openings, which must be read by now.
    if (!nod.Are(u"FCreataCaFiindCuDeschidereExterior"_s))
        fereastra.FCreataCaFiindCuDeschidereExterior = fereastra.AreDeschidereExtInToc();
    RefaceGeometria(fereastra);
    fereastra.SetSetariTabelPret(SetariTabelPretRead(nod.CopilOptional(u"SetariTabelPret"_s)));
    // A member window leaves its accessories element unread; PanouRead reads the list of the panel
    // itself.
    if (!panou) AccesoriiRead(*fereastra.FAccesorii, nod.CopilOptional(u"FAccesorii"_s), context);
    return citita;
}

void PanouWrite(TPanou& panou, TScriereXml nod, const FileWriteContext& context) {
    CampuriPozitie(nod, panou);
    CampuriPanou(nod, panou);
    CampuriStare(nod, panou);
    nod.Copil(u"FFerestreUsi"_s)
        .Lista(u"FFerestreUsi_"_s, panou.FFerestreUsi,
               [&](const auto& membru, TScriereXml element) { FereastraUsaWrite(*membru, element, context); });
    ProfileLegaturaWrite(panou, nod.Copil(u"FProfileLegatura"_s));
    FormaNeregWrite(panou.FFormaNereg.get(), nod.Copil(u"FFormaNereg"_s));
    TermopanWrite(panou.FTermopanImplicit, TTermopanul::Implicit, nod);
    CuloareSimpluWrite(panou.FCuloare, nod);
    AccesoriiWrite(*panou.FAccesorii, nod.Copil(u"FAccesorii"_s), context);
    VariabileAdausuriWrite(panou.VariabileAdausuri(), nod.Copil(u"FVariabileAdausuri"_s), context);
    VariabileAdausuriWrite(panou.VariabileAdausuriFaraFer(), nod.Copil(u"FVariabileAdausuriFaraFer"_s), context);
    DateleCreariiWrite(panou, nod);
}

// The members come first, then the connecting profiles, and the outline after them. The panel's
// own fields and state are left until these parts exist.
std::unique_ptr<TPanou> PanouRead(const TCitireXml& nod, FileReadContext& context) {
    auto citit = std::make_unique<TPanou>(context.FComanda.FNVEng);
    TPanou& panou = *citit;
    PozitieRead(panou, nod, context);
    for (const TCitireXml& element : nod.Copil(u"FFerestreUsi"_s).Elemente()) {
        std::unique_ptr<TFereastraUsa> membru = FereastraUsaRead(&panou, element, context);
        // One refused member drops the whole panel. The members read so far are owned by the panel
        // and are destroyed with it on return.
        if (!membru) return {};
        panou.FFerestreUsi.push_back(std::move(membru));
    }
    ProfileLegaturaRead(panou, nod.Copil(u"FProfileLegatura"_s), context);
    FormaPanouRead(panou, nod.CopilOptional(u"FFormaNereg"_s), context);
    TermopanRead(panou.FTermopanImplicit, TTermopanul::Implicit, nod, context);
    // Unlike VerificaSeria, this check has no exceptions for the kind of verification or for
    // hidden windows. The reason is appended on a new line, so earlier messages in the context are
    // kept.
    if (!context.SeriaEsteInCatalog(panou.FSerieProfile)) {
        context.FMesajEroare += u"\r\n"_s + context.MesajSerieLipsa(panou.FSerieProfile);
        return {};
    }

    panou.Stocat().FParinteCustomComanda = &context.FComanda;
    CampuriPanou(nod, panou);
    CampuriStare(nod, panou);
    panou.StocatPanou().FVariabileAdausuriFaraFer =
        VariabileAdausuriRead(nod.CopilOptional(u"FVariabileAdausuriFaraFer"_s));
    AccesoriiRead(*panou.FAccesorii, nod.CopilOptional(u"FAccesorii"_s), context);
    return citit;
}
