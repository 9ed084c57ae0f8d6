// The list of connecting profiles that may be chosen, and putting the chosen one into a panel.
#include "design/editing/creation/CreareProfilLeg.h"

#include "KSComponents/data/Conditii.h"
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/ListeTexte.h"
#include "KSComponents/text/Numere.h"
#include "containers/FolderCache.h"
#include "design/editing/creation/TabeleSerie.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/panel/AsezarePanou.h"
#include "design/model/panel/Panou.h"
#include "design/orders/ComandaCFU.h"
#include "platform/data/Filter.h"

namespace {

// A table that is not open reads as empty text, so callers need not check first.
QString Camp(const TDataSet& tabel, const QString& camp) {
    return tabel.Active() ? CitesteCampText(tabel, camp) : QString();
}

// A profile without a largest size fits every length.
QString FiltruLungime(TPozitieProfil pozitie, double lungime) {
    // A horizontal profile is limited by LatimeMax, a vertical one by InaltimeMax. For a
    // horizontal length of 1500 a profile with LatimeMax 1400 is left out, while 1500, 0 and NULL
    // pass.
    return u"(%1 = 0) OR (%1 IS NULL) OR (%1 >= %2)"_s.arg(pozitie == ppORIZONTAL ? u"LatimeMax"_s : u"InaltimeMax"_s,
                                                           QString::number(RoundSigur(lungime)));
}

// Carries the identifiers of the replaced profile and its parts over to the new one, so that the
// connecting profile keeps them when only its choice changes.
void PreiaIDurile(TProfil& nou, const TProfil& vechi) {
    for (int TProfil::*id :
         {&TProfil::IDUnicProfil, &TProfil::IDUnicProfilOtel, &TProfil::IDUnicProfilFunctii,
          &TProfil::IDUnicProfilBagheta, &TProfil::IDUnicProfilBaghetaSup, &TProfil::IDUnicProfilBaghetaSupExt})
        nou.*id = vechi.*id;
}

} // namespace

TCreareProfilLeg::TCreareProfilLeg(TNVEngine* Eng) : FNVEng(Eng) {
    CacheDate(*Eng).OpenTable(FcdsSetariSeriiProfile, u"SetariSeriiProfile.cds"_s);
    // The steel table is set up before the scroll handler is attached, because DupaDerulare fills
    // it on the first move.
    Eng->FunctiiNV()->SelProfil_CreazaTabelOtel(FcdsOtel);
    FcdsProfilLeg.AfterScroll = [this](TDataSet&) { DupaDerulare(); };
}

TCreareProfilLeg::~TCreareProfilLeg() {
    // Detached first, so that no move of the list during the teardown calls back into this object
    // or into the caller's DupaAlegere.
    FcdsProfilLeg.AfterScroll = nullptr;
    SalveazaDacaSaSchimbat(*FNVEng, FcdsSetariSeriiProfile);
}

void TCreareProfilLeg::Initializeaza(TPanou* Panou, TPozitieProfil Pozitie, std::function<void()> DupaAlegere) {
    FPanou = Panou;
    FPozitie = Pozitie;
    FDupaAlegere = std::move(DupaAlegere);
    TFereastraUsa* selectata = Panou->FereastraUsaSelectata();
    // The position is remembered because CreazaProfil later resizes this member, even if the
    // selection has moved on by then. -1 means that none was selected, in which case FLungime also
    // keeps its former value.
    FPozFerSel = selectata ? selectata->Pozitie() : -1;
    if (selectata && Pozitie == ppORIZONTAL) FLungime = selectata->TotalWidth();
    if (selectata && Pozitie == ppVERTICAL) FLungime = selectata->TotalHeight();

    // Set before SetSerie, which looks for the settings by series and sub-series together.
    // FLungime is likewise assigned directly above, since the filter runs afterwards anyway.
    FSubSerie = Panou->FSubSerieProfile;
    SetSerie(Panou->FSerieProfile);
    SetCuloare(Panou->FCuloare);
    FcdsProfilLeg.Locate(u"COD_MAG"_s, CodImplicit());
}

// ---- Choices ----

void TCreareProfilLeg::DeschideTabeleleSeriei() {
    const TTabeleSerie tabele = TTabeleSerie::Cere(*FNVEng, FSerie);
    // The list is made from FcdsProfile, so it is closed before that table is opened for another
    // series and made anew at the end.
    FcdsProfilLeg.Close();
    tabele.Deschide(FcdsProfile, u"Profile"_s);
    tabele.Deschide(FcdsCulori, u"Culori"_s);
    tabele.Deschide(FcdsCuloriApl, u"CuloriApl"_s);
    tabele.Deschide(FcdsCuloriPlc, u"CuloriPlc"_s);
    FcdsProfile.SetIndexFieldNames(u"Cod_Mag"_s);
    CloneazaLista(FcdsProfilLeg, FcdsProfile, u"Denumire"_s);
}

void TCreareProfilLeg::SetSerie(const QString& v) {
    FSerie = v;
    DeschideTabeleleSeriei();
    Filtreaza();
    FAreSetari = TComandaCFU::CautaSetariSerie(FcdsSetariSeriiProfile, FSerie, FSubSerie);
    // Without settings, the filter just applied stands and CodImplicit() returns an empty code.
    if (!FAreSetari) return;

    FCoduriProfileAcceptate = Camp(FcdsSetariSeriiProfile, u"CoduriProfileAcceptate"_s).trimmed();
    FCoduriProfileExcluse = Camp(FcdsSetariSeriiProfile, u"CoduriProfileExcluse"_s).trimmed();
    FCuloriAcceptate = Camp(FcdsSetariSeriiProfile, u"CuloriAcceptate"_s).trimmed();
    TCuloareSimplu culoare = FCuloare;
    // The colour stays if the new series has its base; otherwise the series' default base replaces
    // it. SetCuloare then filters again, this time with the codes read above.
    if (!FcdsCulori.Locate(u"Culoare"_s, culoare.Baza)) culoare.Baza = Camp(FcdsSetariSeriiProfile, u"CULOARE"_s);
    SetCuloare(culoare);
}

void TCreareProfilLeg::SetCuloare(const TCuloareSimplu& v) {
    FCuloare = v;
    if (!FcdsProfilLeg.Active()) return;
    // The filter works by colour category, so the colour's row must be current before its category
    // is read. A profile without a category fits all colours.
    FcdsCulori.Locate(u"CULOARE"_s, v.Baza);
    FFiltruCuloare = u"(CATEGORIECULOARE = "_s + TextInFiltru(Camp(FcdsCulori, u"CATEGORIECULOARE"_s)) +
                     u" or CATEGORIECULOARE='')"_s;
    Filtreaza();
    // Comes after the filtering, so that the default is looked for among the profiles now offered.
    FNVEng->FunctiiNV()->SeteazaProfilulImplicit(FcdsProfile, FcdsProfilLeg, CodImplicit(), {}, {});
}

void TCreareProfilLeg::SetLungime(double v) {
    // Filters only if the length has really changed, which spares the list a needless reset.
    if (std::exchange(FLungime, v) != v) Filtreaza();
}

QString TCreareProfilLeg::CodImplicit() const {
    return FAreSetari ? Camp(FcdsSetariSeriiProfile, u"CodImbinare"_s) : QString();
}

void TCreareProfilLeg::RetineProfilImplicit() {
    // Without a settings row the default would be written to a row of some other series, and
    // without a current profile it would be empty. The change goes into the table here and is
    // saved by the destructor.
    if (!FAreSetari || FcdsProfilLeg.IsEmpty()) return;
    AsiguraModEditare(FcdsSetariSeriiProfile);
    ScrieCampText(FcdsSetariSeriiProfile, u"CodImbinare"_s, Camp(FcdsProfilLeg, u"COD_MAG"_s));
    PostDacaEditare(FcdsSetariSeriiProfile);
}

// ---- The list ----

// The profile and the reinforcement that were chosen stay so when they are still offered.
void TCreareProfilLeg::Filtreaza() {
    if (!FcdsProfilLeg.Active()) return;
    // Read before the filter is set, because filtering can move both lists off the chosen rows.
    const QString cod = Camp(FcdsProfilLeg, u"Cod_Mag"_s), varianta = Camp(FcdsProfilLeg, u"Varianta"_s);
    const QString otel = Camp(FcdsOtel, u"Cod_Mag"_s);
    const TFunctiiNV& functii = *FNVEng->FunctiiNV();

    QString filtru = functii.FiltruProfileImbinare();
    for (const QString& conditie :
         {FFiltruCuloare, FNVEng->SetariNV()->FiltruZoneOfertare(), FiltruLungime(FPozitie, FLungime)})
        AdaugaConditieAND(filtru, conditie);
    FcdsProfilLeg.SetFilter(filtru);
    FcdsProfilLeg.SetFiltered(true);
    // The general filter is already active when CreazaFiltruExSubSerie receives the list; its
    // condition is then combined with that filter and does not replace it.
    if (!FCoduriProfileAcceptate.isEmpty() || !FCoduriProfileExcluse.isEmpty())
        FcdsProfilLeg.SetFilter(CombinaConditiiAND(
            filtru, functii.CreazaFiltruExSubSerie(FcdsProfilLeg, FCoduriProfileAcceptate, FCoduriProfileExcluse)));

    // If the same variant is gone, another variant of the same code is accepted. The steel is
    // looked up last, because moving the profile list refills the steel list through DupaDerulare.
    if (!FcdsProfilLeg.Locate(u"Cod_Mag;Varianta"_s, {cod, varianta})) FcdsProfilLeg.Locate(u"Cod_Mag"_s, cod);
    FcdsOtel.Locate(u"Cod_Mag"_s, otel);
}

void TCreareProfilLeg::DupaDerulare() {
    // The steels are filled before the caller is told, so that DupaAlegere already finds the
    // reinforcements of the new row.
    FNVEng->FunctiiNV()->SelProfil_CompleteazaTabelOtel(FcdsOtel, FcdsProfile, FcdsProfilLeg, FCuloare, {});
    if (FDupaAlegere) FDupaAlegere();
}

void TCreareProfilLeg::AlegeProfilul(const TProfil& Ca) {
    if (!FcdsProfilLeg.Active() || FcdsProfilLeg.Locate(u"Cod_Mag;Varianta"_s, {Ca.Cod, Ca.Varianta})) return;
    // If the current row is already of the wanted kind it stays, so the list does not jump to
    // another profile of that kind.
    if (Camp(FcdsProfilLeg, u"Tip_Profil"_s) != Ca.TipProfil) FcdsProfilLeg.Locate(u"Tip_Profil"_s, Ca.TipProfil);
}

// ---- Into the panel ----

std::optional<TProfil> TCreareProfilLeg::ProfilulAles() {
    // These are the cases in which CreazaProfil returns null and AplicaProfilLa changes nothing.
    // The length must be above 0 because it becomes the length of the part.
    if (!FPanou || !FcdsProfilLeg.Active() || FcdsProfilLeg.IsEmpty() || FLungime <= 0) return {};
    TProfil profil;
    FNVEng->FunctiiNV()->ExtrageProfilDinTabel(
        profil, ppNu, FcdsProfilLeg, {&FcdsCulori, &FcdsCuloriApl, &FcdsCuloriPlc, &FcdsOtel},
        {FCuloare, FPanou->CuloarePlc(), FPanou->CuloarePlcObs()}, FSerie, nullptr, {});
    return profil;
}

// A plant may deliver its connecting profiles loose, but for some codes.
bool TCreareProfilLeg::PoateFiMontatPeFer(const QString& Cod) const {
    const TSetariNV& setari = *FNVEng->SetariNV();
    // With the setting off, all codes may be mounted. With it on and "P7" among the exceptions,
    // "P7" may be and "P8" may not.
    return !setari.CreareImpl_cbxProfileImbPanouNemontatePeFer ||
           TextInRanduri(Cod, setari.CreareImpl_ExceptiiProfileImbPanouMontatePeFer, true);
}

TProfilLegatura* TCreareProfilLeg::CreazaProfil() {
    const std::optional<TProfil> profil = ProfilulAles();
    if (!profil) return nullptr;
    TProfilLegatura* legatura = FPanou->AdaugaProfilLegatura(FLungime, FPozitie, *profil);
    // The profile's own LivrarePeFer must be filled in and the plant's setting must allow it;
    // either one alone is not enough.
    legatura->SetLivrarePeFer(!Camp(FcdsProfilLeg, u"LivrarePeFer"_s).isEmpty() && PoateFiMontatPeFer(profil->Cod));

    // A horizontal profile takes room from the height, a vertical one from the width. A member
    // 1400 high that gets a profile 60 high shrinks to 1340, so the panel keeps its total. The
    // size comes from the profile just added, so this cannot be done earlier.
    if (FScadeDinFerUsaSel && FPozitie == ppORIZONTAL)
        FPanou->SetTotalHeightFerUsaPoz(FPozFerSel, FPanou->GetTotalHeightFerUsaPoz(FPozFerSel) - legatura->Height());
    if (FScadeDinFerUsaSel && FPozitie == ppVERTICAL)
        FPanou->SetTotalWidthFerUsaPoz(FPozFerSel, FPanou->GetTotalWidthFerUsaPoz(FPozFerSel) - legatura->Width());
    // Runs after the resizing, so that the windows are aligned with their final sizes.
    FPanou->ExecutaAliniereFerestre(false);
    return legatura;
}

void TCreareProfilLeg::AplicaProfilLa(TProfilLegatura* PrLeg) {
    std::optional<TProfil> profil = ProfilulAles();
    if (!profil || !PrLeg) return;
    // Must come before SetProfil, while PrLeg still holds the old profile and its identifiers.
    PreiaIDurile(*profil, PrLeg->Profil());
    // Created before the profile changes and used after the last setter, so new changes to PrLeg
    // belong between the two.
    const TAsezarePanou asezare(FPanou);
    PrLeg->SetProfil(*profil);
    PrLeg->SetLungime(FLungime);
    // Delivery on the frame is only withdrawn here and not switched on, so a choice made earlier
    // stays as long as the new code permits it.
    if (!PoateFiMontatPeFer(profil->Cod)) PrLeg->SetLivrarePeFer(false);
    asezare.Urmeaza(FPanou);
}
