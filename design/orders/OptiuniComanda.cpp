// Choices made for the whole order and passed on to its positions: gaskets, installation, glass, cladding, hardware,
// drainage, markups.
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/data/KSClientDataSet.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/settings/StringLists.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/opening/FeronerieSalvata.h"
#include "design/model/panel/Panou.h"
#include "design/orders/ComandaCFU.h"

// ---- Gaskets ----

void TComandaCFU::SetTipSGTocImplicita(const QString& v) {
    FStocat.FTipSGTocImplicita = v;
    // The list includes the members of panels. Windows of another series keep their own gasket,
    // since the order's choice is made for its series.
    for (TFereastraUsa* fereastra : ListaToateFerUsi())
        if (fereastra->FSerieProfile == FSerieProfile) fereastra->SetTipSGTocImplicita(TipSGTocImplicita());
}

void TComandaCFU::SetTipSGCcvImplicita(const QString& v) {
    FStocat.FTipSGCcvImplicita = v;
    for (TFereastraUsa* fereastra : ListaToateFerUsi())
        if (fereastra->FSerieProfile == FSerieProfile) fereastra->SetTipSGCcvImplicita(TipSGCcvImplicita());
}

// CautaSetariSerie leaves the table on the row of the order's series and sub-series, and the field
// is read from that row. Without such a row the result is an empty string.
QString TComandaCFU::TipGarnituri(const QString& Camp) const {
    if (!CautaSetariSerie(*FcdsSetariSeriiLoc, FSerieProfile, FSubSerieProfile)) return {};
    return ValoareCampText(*FcdsSetariSeriiLoc, Camp);
}

void TComandaCFU::SetTipGarnituri(const QString& Camp, const QString& v) {
    FswModificat = true;
    TDataSet& setari = *FcdsSetariSeriiLoc;
    if (!CautaSetariSerie(setari, FSerieProfile, FSubSerieProfile))
        IntroduceSerieIn_cdsSetariSeriiLoc(FSerieProfile, FSubSerieProfile); // leaves the table on the new row
    // Edit acts on the current row, so it must come after the row was found or added.
    setari.Edit();
    ScrieCampText(setari, Camp, v);
    PostDacaEditare(setari);

    const auto dinSerie = [this](const auto& fereastra) { return fereastra->FSerieProfile == FSerieProfile; };
    for (const auto& fereastra : FFerestreUsi)
        if (dinSerie(fereastra)) fereastra->SetswReConsum(true);
    // A panel is flagged for the series of its members, not for its own; one matching member is
    // enough.
    for (const auto& panou : FPanouri)
        if (std::ranges::any_of(panou->FFerestreUsi, dinSerie)) panou->SetswReConsum(true);
}

QString TComandaCFU::TipGarnituriFer() const { return TipGarnituri(u"TipGarnituriFereastra"_s); }
QString TComandaCFU::TipGarnituriUsa() const { return TipGarnituri(u"TipGarnituriUsa"_s); }
void TComandaCFU::SetTipGarnituriFer(const QString& v) { SetTipGarnituri(u"TipGarnituriFereastra"_s, v); }
void TComandaCFU::SetTipGarnituriUsa(const QString& v) { SetTipGarnituri(u"TipGarnituriUsa"_s, v); }

// ---- Installation ----

void TComandaCFU::SetTipMontaj_Simplu(const QString& v) {
    // A new installation type can change the dowels too: the look-up gets the type and the present
    // dowels, and its result replaces them. Positions are not touched here; SetTipMontaj passes
    // the type on.
    Stocat().FTipMontaj = v;
    SetTipMontaj_Dibluri_Simplu(
        FNVEng->StrLists()->cdsMontajSerii_DibluriConform(FSerieProfile, v, TipMontaj_Dibluri()));
}

void TComandaCFU::SetTipMontaj_Dibluri_Simplu(const QString& v) {
    FswModificat = true;
    Stocat().FTipMontaj_Dibluri = v;
}

void TComandaCFU::SetTipMontaj(const QString& v) {
    // The order's value is set first because the positions are given what TipMontaj() returns
    // afterwards. The list holds panels but not their members, so reaching those is left to the
    // panel's own setter.
    SetTipMontaj_Simplu(v);
    for (TObjComanda* obj : ListaFerUsiSiPanouri()) obj->SetTipMontaj(TipMontaj());
}

void TComandaCFU::SetTipMontaj_Dibluri(const QString& v) {
    SetTipMontaj_Dibluri_Simplu(v);
    for (TObjComanda* obj : ListaFerUsiSiPanouri()) obj->SetTipMontaj_Dibluri(TipMontaj_Dibluri());
}

// The series of each position is compared at the moment of the call, so a position must already
// have been moved to SerieNoua to get the full SetTipMontaj.
void TComandaCFU::SetTipMontaj_PtSchimbareSerie(const QString& TipMontaj, const QString& SerieNoua) {
    SetTipMontaj_Simplu(TipMontaj);
    for (TObjComanda* obj : ListaFerUsiSiPanouri()) {
        if (obj->FSerieProfile == SerieNoua)
            obj->SetTipMontaj(TipMontaj);
        else
            obj->SeteazaSimplu_TipMontaj(TipMontaj);
    }
}

// ---- Glass ----

void TComandaCFU::SchimbaTermopan(const TTermopan& Nou, const QString& DenDeSchimbat, bool SiLaToatePozitiile) {
    // Should a position be replaced during the change, the old object is kept until this guard
    // closes, so pointers in the list being walked stay usable.
    const TPastreazaPozitiile pastreaza(this);
    // The arguments may be values of a position, which the change overwrites.
    const TTermopan nou = Nou;
    const QString deSchimbat = DenDeSchimbat;
    if (SiLaToatePozitiile) {
        SchimbaTermopanul(ListaToateFerUsi(), nou, deSchimbat);
        for (const auto& panou : FPanouri) {
            // Marked whatever its own default is, since its members were in the list handled
            // above.
            panou->MarcheazaSchimbat();
            if (deSchimbat.isEmpty() || panou->DenTermopanImplicit() == deSchimbat) panou->FTermopanImplicit = nou;
        }
    }
    FswModificat = true;
    // An empty name to replace matches any glass. With "A" to replace, an order whose default is
    // "A" changes, while a panel whose default is "B" keeps it. The order's default is handled
    // even when the positions are left out.
    if (deSchimbat.isEmpty() || DenTermopanImplicit() == deSchimbat) FTermopanImplicit = nou;
}

// The positions keep their glass, so TermopanDiferitDeAlComenzii may report a difference
// afterwards.
void TComandaCFU::SchimbaSimpluTermopanImplicit(const TTermopan& Nou) {
    FswModificat = true;
    FTermopanImplicit = Nou;
}

// Returns the name of the first glass found to differ, or nullopt when none does. The name itself
// may be empty, so test the optional and not the text.
std::optional<QString> TComandaCFU::TermopanDiferitDeAlComenzii() const {
    for (const auto& fereastra : FFerestreUsi) {
        if (fereastra->FTermopanImplicit.Denumire != DenTermopanImplicit())
            return fereastra->FTermopanImplicit.Denumire;
        // An equal default is not enough: single openings can hold another glass, and then
        // ExempluDiferit names one.
        if (const TTermopanComun comun = fereastra->ToateOchiurileAuTermopanulFerestrei(); !comun)
            return comun.ExempluDiferit;
    }
    for (const auto& panou : FPanouri) {
        if (panou->FTermopanImplicit.Denumire != DenTermopanImplicit()) return panou->FTermopanImplicit.Denumire;
        if (const TTermopanComun comun = panou->ToateFerestreleAuTermopanulPanoului(); !comun)
            return comun.ExempluDiferit;
    }
    return {};
}

// Adds up the refusals that the windows and panels report. Members of panels are not in
// FFerestreUsi, so they depend on the panel's own call.
int TComandaCFU::SchimbaTipSprosuri(const TTipSprosuriNou& Nou) {
    int refuzate = 0;
    for (const auto& fereastra : FFerestreUsi) refuzate += fereastra->SchimbaTipSprosuri(Nou);
    for (const auto& panou : FPanouri) refuzate += panou->SchimbaTipSprosuri(Nou);
    return refuzate;
}

// ---- Cladding, hardware, drainage ----

void TComandaCFU::SchimbaCuloarePlacare(const TCuloare& Culoare) {
    FStocat.FCuloarePlc = Culoare.Culoare;
    // The remark went with the former cladding colour and is not carried over to the new one.
    FStocat.FCuloarePlcObs.clear();
    for (TObjComanda* obj : ListaFerUsiSiPanouri())
        if (obj->FSerieProfile == FSerieProfile) obj->SchimbaCuloarePlacare(Culoare);
}

// The remark is for one colour: the order takes it only if its cladding has that colour, and each
// position gets the colour along with the remark to make its own comparison. The order's mismatch
// does not stop the positions.
void TComandaCFU::Set_CuloarePlcObs(const QString& Obs, const QString& CulDeVerificat) {
    if (CuloarePlc() == CulDeVerificat) SetCuloarePlcObs(Obs);
    for (TObjComanda* obj : ListaFerUsiSiPanouri()) obj->Set_CuloarePlcObs(Obs, CulDeVerificat);
}

void TComandaCFU::SetCuloareFeronerieImplicita_PerComanda(const QString& Culoare, bool SiLaToatePozDinComanda) {
    SetCuloareFeronerieImplicita(Culoare);
    if (!SiLaToatePozDinComanda) return;
    const TPastreazaPozitiile pastreaza(this);
    for (TFereastraUsa* fereastra : ListaToateFerUsi()) {
        // Colours are listed per series. A window whose series does not offer the new hardware
        // colour keeps the one it has.
        TDataSet& culori = FNVEng->StrLists()->cdsCuloriSerii(fereastra->FSerieProfile);
        if (FFunctiiNV->CompleteazaCuloriFeronerie(culori, false).contains(CuloareFeronerieImplicita()))
            fereastra->SetCuloareFeronerieImplicita_IntrodSetSef(CuloareFeronerieImplicita());
    }
}

double TComandaCFU::SchimbaArticolFeronerie(const QString& CodV, const QString& CodN) {
    double suma = 0;
    for (TFereastraUsa* fereastra : ListaToateFerUsi()) suma += fereastra->SchimbaArticolFeronerie(CodV, CodN);
    return suma;
}

void TComandaCFU::SeteazaScurgere(const QString& Cod, const QString& Denumire) {
    if (Cod == FCodTipScurgere && Denumire == FTipScurgere) return;
    TDataSet& scurgeri = FNVEng->StrLists()->cdsScurgereSerii(FSerieProfile);
    if (!scurgeri.Active()) return;
    // The code is tried first, then the name; an empty code goes straight to the name. If neither
    // is found, the order and its windows stay as they were.
    if (!(!Cod.isEmpty() && scurgeri.Locate(u"Cod"_s, Cod)) && !scurgeri.Locate(u"TipScurgere"_s, Denumire)) return;
    FswModificat = true;
    // Both values come from the row found, not from the arguments, so they belong together. If
    // code "7" is missing but the name stands in a row with code "9", the order stores "9".
    FCodTipScurgere = ValoareCampText(scurgeri, u"Cod"_s);
    FTipScurgere = ValoareCampText(scurgeri, u"TipScurgere"_s);
    for (TFereastraUsa* fereastra : ListaToateFerUsi()) fereastra->SeteazaScurgere(FCodTipScurgere, FTipScurgere);
}

void TComandaCFU::ReseteazaTipImbColtLaToateFerestrele() {
    // A default-constructed TValoriFerUsa supplies the value, so the default is defined in one
    // place.
    for (TFereastraUsa* fereastra : ListaToateFerUsi())
        fereastra->StocatFerUsa().FTipImbColtDorita = TValoriFerUsa().FTipImbColtDorita;
}

// ---- Markups ----

// Where the set is gone the present markups stay: without any, everything would cost nothing.
void TComandaCFU::PreiaAdausuriGeneraleOriginale() {
    if (const QString text = FFunctiiNV->CautaAdausPentruPreluareOrig(FDenSetAdausuri, FSerieProfile); !text.isEmpty())
        SetAdausuri(text);

    const auto preia = [this](TObjComanda& obj) {
        if (obj.FSerieProfile == FSerieProfile) return obj.SetAdausuri({}); // it follows the order
        // A fresh copy for each position: a name that a look-up puts here serves the installation
        // look-up below, but reaches neither the order's set nor the next position.
        QString set = FDenSetAdausuri;                                      // the look-ups may name the series' own set
        if (const QString text = FFunctiiNV->CautaAdausPentruPreluareOrig(set, obj.FSerieProfile); !text.isEmpty())
            obj.SetAdausuri(text);
        // Installation markups that the position already has are kept; the look-up only fills a
        // gap.
        if (!obj.AdausuriMontaj().isEmpty()) return;
        const QString montaj = FFunctiiNV->CautaAdausMontajPentruPreluareOrig(set, obj.FSerieProfile);
        if (!montaj.isEmpty()) obj.SetAdausuriMontaj(montaj);
    };
    // ListaObjComanda leaves out the members of panels, hence the second loop.
    for (TObjComanda* obj : ListaObjComanda()) preia(*obj);
    for (const auto& panou : FPanouri)
        for (const auto& membru : panou->FFerestreUsi) preia(*membru);
}

void TComandaCFU::StergePreturi() {
    // Explicit zeros rather than an empty text: an empty one counts as missing, and
    // CompleteazaAdausuri would fill it from the set for a position of another series.
    FStocat.FAdausuri = u"PretTamplarie=0\r\nPretMontaj=0"_s;
    FStocat.FAdausuriMontaj.clear();
    // This list holds panels and their members as well, and no series is tested, so none keeps its
    // former markups.
    for (TObjComanda* obj : ListaToateFerUsiSiPanouri()) {
        obj->SetAdausuri(Adausuri());
        obj->SetAdausuriMontaj({});
        obj->SetVariabileAdausuri({});
    }
    for (TAccesorii* lista : ListaToateAcc()) lista->SetVariabileAdausuri({});
    SeteazaSwReconsumLaToateElementeleSiStergeConsum();
}

void TComandaCFU::AscundeFerUsiSiStergePreturi() {
    FAscundeFerUsi = true;
    StergePreturi();
}

void TComandaCFU::SeteazaDateVanzator(const QString& Cod, const QString& Nume, const QString& Functie,
                                      const QString& Email, const QString& Tel) {
    FVanzator_Cod = Cod;
    FVanzator_Nume = Nume;
    FVanzator_Functie = Functie;
    FVanzator_email = Email;
    FVanzator_Tel = Tel;
}
