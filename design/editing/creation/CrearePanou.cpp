// The choices for a new panel, each of which brings its defaults, and adding it to the order.
#include "design/editing/creation/CrearePanou.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/ListeTexte.h"
#include "KSComponents/text/Texte.h"
#include "containers/BazaDateCDS.h"
#include "containers/NVTrsStringsV2.h"
#include "containers/SetariDateCDS.h"
#include "containers/TraducereDate.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/definitions/parts/CuloriVizibile.h"
#include "design/editing/creation/AlegeriCatalog.h"
#include "design/editing/creation/TabeleSerie.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/model/panel/Panou.h"
#include "design/orders/ComandaCFU.h"
#include "platform/base/Check.h"

// The order of the calls matters. SetSerie brings a default sub-series, which the order's own then
// replaces; SetSubSerie brings colour, installation kind and glass unit, which the order's values
// replace in turn. Reversed, the defaults of the series would win over those of the order.
TCrearePanou::TCrearePanou(TNVEngine* Eng, TComandaCFU* Comanda)
    : FNVEng(Eng), FTabConsDeb(Eng->TabConsDeb()), FComanda(Comanda) {
    NV_CHECK(FTabConsDeb && Comanda);
    SetSerie(Comanda->FSerieProfile);
    SetSubSerie(Comanda->FSubSerieProfile);
    SetCuloare(Comanda->Culoare());
    FTipMontaj = Comanda->TipMontaj();
    FTermopan = Comanda->FTermopanImplicit;
    // Must follow SetSubSerie, which fills it. CuloriAcceptate() is then empty until a sub-series
    // with settings is chosen again.
    FCuloriAcceptate.clear();
}

// Others select their own series in the engine's catalogue between two calls.
TBazaDateCDS& TCrearePanou::Catalog() const {
    // The series is compared first, so that the catalogue is switched only when someone else has
    // moved it. Go through this method for its tables, or they may belong to another series.
    if (FTabConsDeb->FSerieProfile != FSerie) FTabConsDeb->SeteazaSerie(FSerie);
    return *FTabConsDeb;
}

TKSClientDataSet& TCrearePanou::cdsMontaj() const { return Catalog().cdsMontaj; }

TRezultatCrearePanou TCrearePanou::CreazaPanou() {
    using enum TTipMesajCrearePanou;
    // Checked before anything is added, so a refusal leaves the order as it was. A coding of
    // blanks counts as empty, and a result above 0 from CodObjEsteUnic means that the coding is
    // already in use.
    if (FComanda->swSeFolosesteCodifElemente()) {
        const QString cod = TrimText(FCodificare).toString();
        if (cod.isEmpty() || FComanda->CodObjEsteUnic(cod) > 0)
            return {nullptr, {cod.isEmpty() ? mcfuCodObjVid : mcfuCodObjNonunic, FNVEng->RS()->rsCodObjNuEsteUnic}};
    }

    // AdaugaPanou returns a position, through which the new panel is fetched to receive the
    // remaining values.
    TPanou* panou = FComanda->PanouDupaPozitie(
        FComanda->AdaugaPanou(FNrBuc, FSerie, FSubSerie, FDestinatie, FTipMontaj, FCuloare, FTermopan));
    panou->SetCodObj(FCodificare);
    // The fixings of an installation kind are stored as lines of text and the first line is the
    // default. If there are no lines, value(0) gives an empty text.
    if (TDataSet& montaj = cdsMontaj(); montaj.Active() && montaj.Locate(u"TipMontaj"_s, FTipMontaj))
        panou->SetTipMontaj_Dibluri(ImparteRanduri(CitesteCampText(montaj, u"Dibluri"_s), false).value(0));
    FNVEng->CompleteazaTDateCreareObjCom(*panou);
    // Looked up only for a series that differs from the order's, under the name of the set that
    // the order uses.
    if (FSerie != FComanda->FSerieProfile) {
        panou->SetAdausuri(FNVEng->FunctiiNV()->CautaAdaus(FComanda->FDenSetAdausuri, FSerie));
        panou->SetAdausuriMontaj(FNVEng->FunctiiNV()->CautaAdausMontaj(FComanda->FDenSetAdausuri, FSerie));
    }
    return {panou, {}};
}

// ---- Choices ----

void TCrearePanou::SetSerie(const QString& v) {
    FSerie = v;
    FTabConsDeb->SeteazaSerie(FSerie);
    TFiltruSubSerii vizibile;
    vizibile.ExVizualizare = true;
    QStringList subSerii;
    FNVEng->FunctiiNV()->SubSeriiLaSeria(FSerie, subSerii, true, vizibile);
    // With no visible sub-series the previous one stays, together with the defaults it brought.
    if (subSerii.isEmpty()) return;
    const QString implicita = FNVEng->VarNV()->SetariDate->ReadValStr(u"SubSerieImplicita"_s, FSerie);
    // The stored default counts only while it is visible. With "A" and "B" visible and "C" as the
    // default, "A" is taken.
    SetSubSerie(subSerii.contains(implicita) ? implicita : subSerii.first());
}

void TCrearePanou::SetSubSerie(const QString& v) {
    FSubSerie = v;
    TDataSet& setari = Catalog().cdsSetariSeriiProfile;
    // Without settings for the pair, the new name is kept but colour, glass unit and installation
    // kind stay as they were.
    if (!TComandaCFU::CautaSetariSerie(setari, FSerie, FSubSerie)) return;
    const auto setare = [&](const QString& camp) { return CitesteCampText(setari, camp); };
    const TCuloareSimplu implicita{setare(u"CULOARE"_s), setare(u"CuloareAplInt"_s), setare(u"CuloareAplExt"_s),
                                   setare(u"CuloareAplFlt"_s)};
    FTipMontaj = setare(u"TIPMONTAJ"_s);
    FCuloriAcceptate = setare(u"CuloriAcceptate"_s);
    FCulAplIntAcceptate = setare(u"CuloriAplIntAcceptate"_s);
    FCulAplExtAcceptate = setare(u"CuloriAplExtAcceptate"_s);
    FCulAplFltAcceptate = setare(u"CuloriAplFltAcceptate"_s);
    SetDenTermopan(setare(u"DenumireTermopan"_s));

    // The colour stays only when the sub-series takes it as it is.
    const TCuloareSimplu veche = FCuloare;
    // The accepted applied colours must be loaded by now, because SetCuloare completes the colour
    // with them. The old colour is held in a copy, since FCuloare itself changes and is then
    // compared with it: any difference means that the sub-series' default is used.
    if (!veche.Baza.isEmpty()) SetCuloare(veche);
    if (veche.Baza.isEmpty() || FCuloare != veche) SetCuloare(implicita);
}

// The unit and its layers are replaced together, so Umplutura() always matches DenTermopan().
void TCrearePanou::SetDenTermopan(const QString& v) {
    std::tie(FTermopan, FUmpluturi) = TermopanDinCatalog(*FNVEng, v);
}

void TCrearePanou::SetCuloare(const TCuloareSimplu& v) {
    FCuloare = v;
    // With no colour table open, the colour stays exactly as given, without its applied colours
    // being completed.
    if (!Catalog().cdsCulori.Active()) return;
    CompleteazaCuloareDupaTipCuloriApl(FCuloare, Catalog().cdsCulori, Catalog().cdsCuloriApl, FCulAplFltAcceptate,
                                       FCulAplExtAcceptate, FCulAplIntAcceptate);
}

// The applied colours are passed along and checked again, because those that went with the old
// base may not go with the new one.
void TCrearePanou::SetCuloareBaza(const QString& v) {
    SetCuloare({v, FCuloare.AplInt, FCuloare.AplExt, FCuloare.AplFlt});
}

// ---- In the user's language ----

QString TCrearePanou::DenTermopan_Trad() const { return FNVEng->TradDate()->Traduce(ttTermopan, DenTermopan()); }
// Translated back before it is stored: the members hold the catalogue's own names, which the
// searches in its tables need.
void TCrearePanou::SetDenTermopan_Trad(const QString& v) {
    SetDenTermopan(FNVEng->TradDate()->TraduceInvers(ttTermopan, v));
}
TCuloareSimplu TCrearePanou::Culoare_Trad() const { return CuloareTradusa(*FNVEng, FCuloare); }
void TCrearePanou::SetCuloare_Trad(const TCuloareSimplu& v) { SetCuloare(CuloareDinTraducere(*FNVEng, v)); }
QString TCrearePanou::TipMontaj_Trad() const { return FNVEng->TradDate()->Traduce(ttMontaj, FTipMontaj); }
void TCrearePanou::SetTipMontaj_Trad(const QString& v) { FTipMontaj = FNVEng->TradDate()->TraduceInvers(ttMontaj, v); }
