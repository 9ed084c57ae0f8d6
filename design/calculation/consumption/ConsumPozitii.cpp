// The work on one position of an order: it is prepared, its elements are charged in turn, and its rows go into the order's
// tables in the order's currency.
#include "design/calculation/consumption/ElementeConsum.h"

#include "KSComponents/text/StringTree.h"
#include "containers/BazaDateCDS.h"
#include "design/bom/rules/Regula.h"
#include "design/calculation/consumption/TabeleConsum.h"
#include "design/engine/NVEngine.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/panel/Panou.h"
#include "design/model/window/Parcurgere.h"
#include "design/orders/ComandaCFU.h"
#include "design/reports/tables/DateList.h"

#include <QScopeGuard>
#include <QScopedValueRollback>

namespace {

// ---- Preparing ----

template <class T>
void UitaMaterialele(T& element) {
    element.FMateriale_Pret_Elm = element.FMateriale_GreutateKg_Elm = 0;
}

void UitaMaterialelePozitiei(TObjComanda& obj, const TFormaNereg* forma) {
    UitaMaterialele(obj);
    obj.FMateriale_Pret_Elm_Montaj = obj.FMateriale_GreutateKg_Elm_Montaj = 0;
    for (TProfilSupLatura* profil : ProfileleSuplimentare(forma)) UitaMaterialele(*profil);
}

void ReseteazaMaterialele(TFereastraUsa& fereastra) {
    UitaMaterialelePozitiei(fereastra, fereastra.FFormaNereg);
    for (TOchi* ochi : fereastra.OchiuriCuGeamSort())
        ochi->FTermopan.Materiale_Pret_Elm = ochi->FTermopan.Materiale_GreutateKg_Elm = 0;
}

void ReseteazaMaterialele(TPanou& panou) {
    UitaMaterialelePozitiei(panou, panou.FFormaNereg.get());
    for (const auto& profil : panou.FProfileLegatura) UitaMaterialele(*profil);
    for (const auto& membru : panou.FFerestreUsi) ReseteazaMaterialele(*membru);
}

template <class T>
void GolesteMesajele(T& proprietar) {
    proprietar.FMsgErr.Clear();
    proprietar.FMsgBlockSave.Clear();
    proprietar.FMsgBlockReports.Clear();
}

void GolestePreturile(const TContextConsum& c, TObjComanda& obj) {
    obj.FcdsPretPerCat->EmptyDataSet();
    c.FLegaturi.FcdsPretPerCatPart = nullptr;
}

// Makes the rows that follow those of the element with that sub-position and unique code.
template <class T>
void IncepeElementul(const TContextConsum& c, T& element, const QString& subPozitie, int codUnic, int nrBuc) {
    c.SeteazaSubPozitii(subPozitie, subPozitie);
    c.FLegaturi.SeteazaCodUnicElm(codUnic, nrBuc);
    element.FSubPozitie = element.FSubPozitie2 = subPozitie;
}

void IncepeFereastra(const TContextConsum& c, TFereastraUsa& fereastra) {
    const int numar = fereastra.InPanou() ? fereastra.Pozitie() % FactorMembruPanou : 0;
    c.FLegaturi.PozitieFerUsa = fereastra.Pozitie();
    IncepeElementul(c, fereastra, u'F' + NumarCuZerouri(numar, 3), fereastra.CodUnicElement(),
                    fereastra.NrBucatiTotal());
}

// Stores what the catalogue calls its colours, for the listings.
void CitesteDenumirileCulorilor(const TContextConsum& c, TObjComanda& obj) {
    TDataSet &culori = c.FTab.cdsCulori, &placari = c.FTab.cdsCuloriPlc;
    const bool gasita = CautaCheia(&culori, {obj.FCuloare.Baza});
    const auto text = [&](const QString& camp) { return gasita ? CitesteCampText(culori, camp) : QString(); };
    obj.FDenCuloare = text(u"Denumire"_s);
    obj.FCuloareBaza = text(u"CuloareBaza"_s);
    obj.FCuloareInt = text(u"CuloareInt"_s);
    obj.FCuloareExt = text(u"CuloareExt"_s);
    obj.FDenCuloarePlc = CautaCheia(&placari, {obj.CuloarePlc()}) ? CitesteCampText(placari, u"Denumire"_s) : QString();
}

void CitesteSetarileSeriei(const TContextConsum& c, TFereastraUsa& fereastra) {
    const TDataSet& setari = c.FTab.cdsSetariSeriiProfile;
    if (!setari.Active()) return;
    fereastra.SetPermiteImbTehnoHFL(CitesteCampBool(setari, u"PermiteImbTehnoHFL"_s, false));
    fereastra.SetTipInversareTocIntExt(CitesteCampInt(setari, u"TipInversareTocIntExt"_s, 0) == ttbDescExtInToc
                                           ? ttbDescExtInToc
                                           : ttbDescExtInTocSiNuAreOchiFixNiciDescIntInToc);
}

// ---- Charging ----

// Runs the link texts of the options that are mandatory or selected.
void ConsumOptiuniSel(TContextConsum& c, TFereastraUsa& fereastra, bool finale) {
    TDataSet& optiuni = c.FTab.cdsOptiuniSel;
    if (!optiuni.Active()) return;
    c.FLegaturi.SeteazaCodUnicElm(fereastra.CodUnicElement(), fereastra.NrBucatiTotal());
    for (TBookmark rand : optiuni.VisibleRows()) {
        optiuni.GotoBookmark(rand);
        const QString cod = ValoareCampText(optiuni, u"Cod"_s);
        if (!CitesteCampBool(optiuni, u"Obligatoriu"_s, true) && !fereastra.AreOptiuneSel(cod)) continue;
        if (const int index = c.FOptiuniSelNegasite.IndexOf(cod); index >= 0) c.FOptiuniSelNegasite.Delete(index);
        const QString functii = CitesteCampText(optiuni, finale ? u"FunctiiFinal"_s : u"Functii"_s);
        c.FLegaturi.PrelucreazaLegaturiOptiuniSel(c.Legaturi(functii, c.FRS.rsOptiuniSel), &c.FcdsProfile_Cod,
                                                  &c.FTab.cdsProfilePreturi, fereastra);
    }
}

template <class T>
void RetineMaterialele(const TContextConsum& c, T& element) {
    element.FMateriale_Pret_Elm = c.FLegaturi.PretTotal_Elm();
    element.FMateriale_GreutateKg_Elm = c.FLegaturi.GreutateTotalaKg_Elm();
}

void RetineMaterialeleMontajului(const TContextConsum& c, TObjComanda& obj) {
    obj.FMateriale_Pret_Elm_Montaj = c.FLegaturi.PretTotal_Elm();
    obj.FMateriale_GreutateKg_Elm_Montaj = c.FLegaturi.GreutateTotalaKg_Elm();
}

void ConsumTamplarie(TContextConsum& c, TFereastraUsa& fereastra) {
    if (!fereastra.EsteFormaNereg())
        throw EDoNotSendException(fereastra.DenumireInMesaje() + u": a window without an outline has no consumption"_s);
    TLegaturi& legaturi = c.FLegaturi;
    CitesteSetarileSeriei(c, fereastra);
    c.SeteazaMontajul(fereastra);
    c.FswInversareProfileFereastraIntExt = fereastra.ProfileInversateIntExt();
    CitesteDenumirileCulorilor(c, fereastra);

    legaturi.ResetPretTotal_Elm();
    ConsumElementeleFerestrei(c, fereastra);
    fereastra.RefaceDimensiuniAccesorii();
    ConsumScurgere(c, fereastra);
    ConsumOptiuniSel(c, fereastra, false);
    RetineMaterialele(c, fereastra);

    ConsumProfileSupLaturi(c, *fereastra.FFormaNereg, fereastra.NrBucatiTotal(), fereastra.OchiRadacina(), nullptr);

    legaturi.SeteazaCodUnicElm(fereastra.CodUnicElement(), fereastra.NrBucatiTotal());
    legaturi.ResetPretTotal_Elm();
    ConsumMontajFereastra(c, fereastra);
    RetineMaterialeleMontajului(c, fereastra);

    fereastra.TipImbColt(true, c.NodTree(), c.NodTreeWarn());
    fereastra.ActualizeazaTipFereastra(c.NodTree(), c.NodTreeWarn());
}

void IncheiePozitia(TContextConsum& c) {
    c.ConvertesteTabelelePartiale();
    c.PreiaModificarileManuale();
    c.UnesteTabelelePartiale();
}

// The rows of a panel's member stay in the part tables, for the panel.
void ConsumFereastra(TContextConsum& c, TFereastraUsa& fereastra) {
    GolesteMesajele(fereastra);
    GolesteMesajele(*fereastra.FAccesorii);
    GolestePreturile(c, fereastra);
    c.FLegaturi.ReseteazaVariabileI();
    fereastra.FMesajeCalculareConsum.Clear();
    fereastra.FReportsMsg.Clear();
    fereastra.FTransmitantaSuprafataUf_DinScript = 0;
    ReseteazaMaterialele(fereastra);

    IncepeFereastra(c, fereastra);
    if (!c.FComanda->FAscundeFerUsi && c.SeteazaSeria(fereastra.FSerieProfile, fereastra.FSubSerieProfile))
        ConsumTamplarie(c, fereastra);
    if (!fereastra.InPanou()) {
        ConsumAccesorii(c, *fereastra.FAccesorii);
        IncheiePozitia(c);
    }
    c.FNVEng.CompleteazaTDateCalcConsumObjCom(fereastra);
}

// ---- Panels ----

void ConsumMembru(TContextConsum& c, TFereastraUsa& membru) {
    TStringTreeNode* alPanoului = c.NodTree();
    TStringTreeNode* nod = alPanoului->AddChild(c.DenumirePozitie(membru));
    const auto inapoi = qScopeGuard([&] {
        c.SetNodTree(alPanoului);
        TStringTreeNode::DeleteAndNilIfEmpty(nod);
    });
    c.SetNodTree(nod);
    ConsumFereastra(c, membru);
}

void ConsumProfilLegatura(TContextConsum& c, TPanou& panou, int index) {
    TProfilLegatura& profil = *panou.GetProfileLegatura(index);
    c.FLegaturi.ReseteazaVariabileI();
    if (!c.SeteazaSeria(profil.Profil().Serie, panou.FSubSerieProfile)) return;

    IncepeElementul(c, profil, u'L' + NumarCuZerouri(index, 3), profil.Profil().CodUnicElement, panou.NrBucati());
    c.FLegaturi.ResetPretTotal_Elm();
    const QScopedValueRollback livrare(c.FLegaturi.FswLivrarePeFer, QVariant(profil.LivrarePeFer()));
    ConsumProfil(c, {.Profil = profil.Profil(),
                     .Lungime = profil.Lungime(),
                     .Element = {.Panou = &panou, .PrLegatura = &profil, .NrBuc = double(panou.NrBucati())}});
    RetineMaterialele(c, profil);
}

// What belongs to the panel itself: connecting profiles, additional profiles, installation.
void ConsumPropriuPanou(TContextConsum& c, TPanou& panou) {
    const auto seteazaSeria = [&] { return c.SeteazaSeria(panou.FSerieProfile, panou.FSubSerieProfile); };
    GolesteMesajele(panou);
    GolesteMesajele(*panou.FAccesorii);
    c.FswInversareProfileFereastraIntExt = false;
    if (seteazaSeria()) c.SeteazaMontajul(panou);
    for (int i = 0; i < panou.NrProfileLegatura(); ++i) ConsumProfilLegatura(c, panou, i);
    if (!seteazaSeria()) return;

    c.SeteazaSubPozitii({}, {});
    if (panou.FFormaNereg) ConsumProfileSupLaturi(c, *panou.FFormaNereg, panou.NrBucati(), nullptr, &panou);
    IncepeElementul(c, panou, u"P"_s, 0, panou.NrBucati());
    c.FLegaturi.ResetPretTotal_Elm();
    ConsumMontajPanou(c, panou);
    RetineMaterialeleMontajului(c, panou);
    CitesteDenumirileCulorilor(c, panou);
}

void ConsumPanou(TContextConsum& c, TPanou& panou) {
    const bool cuTamplarie = !c.FComanda->FAscundeFerUsi;
    panou.FMesajeCalculareConsum.Clear();
    ReseteazaMaterialele(panou);
    if (cuTamplarie)
        for (TFereastraUsa* membru : panou.ListaFerUsi()) ConsumMembru(c, *membru);

    c.FLegaturi.PozitieFerUsa = panou.Pozitie() * FactorMembruPanou;
    panou.PotrivesteLaElemente();
    GolestePreturile(c, panou);
    if (cuTamplarie) ConsumPropriuPanou(c, panou);
    c.SeteazaSubPozitii({}, {});
    ConsumAccesorii(c, *panou.FAccesorii);
    IncheiePozitia(c);
    c.FNVEng.CompleteazaTDateCalcConsumObjCom(panou);
}

} // namespace

void ConsumPozitie(TContextConsum& c, TObjComanda& Obj) {
    if (!Obj.swReConsumNecesarInConsum()) return;
    Obj.SetswReConsum(true); // it stays due until its markups are done, also when only its accessories were
    c.GolesteTabelelePartiale();
    if (auto* panou = dynamic_cast<TPanou*>(&Obj))
        ConsumPanou(c, *panou);
    else
        ConsumFereastra(c, static_cast<TFereastraUsa&>(Obj));
}

void ConsumAccesoriiComanda(TContextConsum& c) {
    TComandaCFU& comanda = *c.FComanda;
    TAccesorii& accesorii = *comanda.FAccesorii;
    TLegaturi& legaturi = c.FLegaturi;
    if (comanda.swReConsumNecesarInConsum())
        legaturi.Functie_ModifyOrderAccessoryAfterWindowsConsumption(accesorii, c.FNodTreeGeneral,
                                                                     c.FNodTreeWarnGeneral);
    if (!accesorii.swReConsum()) return;

    StergeConsumPozitie(comanda, PozitieAccesoriiComanda); // there are some when single positions are calculated
    c.GolesteTabelelePartiale();
    accesorii.FcdsPretPerCat->EmptyDataSet();
    legaturi.FcdsPretPerCatPart = accesorii.FcdsPretPerCat.get();
    const auto faraPreturi = qScopeGuard([&] { legaturi.FcdsPretPerCatPart = nullptr; });
    c.FPoz = legaturi.PozitieFerUsa = PozitieAccesoriiComanda;
    c.FProdus = c.FRS.toAccesorii;
    c.SeteazaSubPozitii({}, {});
    ConsumAccesorii(c, accesorii);

    c.FFunctiiNV.TransformaInValutaPrincipala(*accesorii.FcdsPretPerCat, *comanda.FTabelValute, comanda.ValutaBaza(),
                                              c.FNodTreeGeneral, c.FNodTreeWarnGeneral, nullptr);
    IncheiePozitia(c);
}

void ConsumOptiuniFinale(TContextConsum& c, TFereastraUsa& Fereastra) {
    const TDataSet& optiuni = c.FTab.cdsOptiuniSel;
    if (c.FComanda->FAscundeFerUsi || !c.SeteazaSeria(Fereastra.FSerieProfile, Fereastra.FSubSerieProfile) ||
        !optiuni.Active() || optiuni.IsEmpty())
        return;

    const TObjComanda& proprietar =
        Fereastra.FParintePanou ? static_cast<TObjComanda&>(*Fereastra.FParintePanou) : Fereastra;
    c.FPoz = proprietar.Pozitie();
    c.FProdus = c.DenumirePozitie(proprietar);
    const TNoduriCurente noduri(c, c.FProdus);
    c.FLegaturi.FcdsPretPerCatPart = nullptr;
    IncepeFereastra(c, Fereastra);
    c.SeteazaMontajul(Fereastra);
    ConsumOptiuniSel(c, Fereastra, true);
    if (c.FDateList.cdsConsumPart.IsEmpty()) return;
    c.ConvertesteTabelelePartiale();
    c.UnesteTabelelePartiale();
}
