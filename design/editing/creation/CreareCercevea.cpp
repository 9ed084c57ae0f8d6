// The choices of a new sash: direction, opening mode, profile set and hardware. CreareCerceveaIntroducere.cpp builds it.
#include "design/editing/creation/CreareCercevea.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/ListeTexte.h"
#include "KSComponents/text/Mesaje.h"
#include "containers/FolderCache.h"
#include "containers/NVTrsStringsV2.h"
#include "containers/TraducereDate.h"
#include "design/definitions/engine/FunctiiSimple.h"
#include "design/editing/changes/SchimbareCuloare.h"
#include "design/editing/creation/TabeleSerie.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/opening/Ochi.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/window/FereastraUsa.h"
#include "design/orders/ComandaCFU.h"
#include "platform/base/Check.h"
#include "platform/base/NVLog.h"
#include "platform/data/Filter.h"

namespace {

// Holds the choices for a new sash and keeps them consistent as one of them changes.
// Initialisation opens the tables of the window's series and then sets direction and opening mode,
// from which the hardware, the filtered sash profiles and the default profile set follow. Each
// move in the sash list refreshes the drip profiles and steels and then calls the owner's handler.
// Many methods read the window and its selected opening, so they work only between initialisation
// and Finalizeaza. Finalizeaza saves the settings and hands the window back, possibly as a new
// object.
const QString CheieSetFeronerie = u"Deschidere;FU;Marca;SetF"_s;

// The modes that take door hardware in a door's outer frame.
const TSetModDeschidere ModuriDeUsa{mdOBS, mdOBD, mdOS,  mdOD,  mdCBD,   mdCBS,  mdCD,
                                    mdCS,  mdCF,  mdCRD, mdCRS, mdPVTVS, mdPVTVD};

// Links a window's type text to the column suffix in the series' settings and to the value used
// for optional hardware.
struct TFelFerUsa {
    QString Tip;
    QString SufixCamp; // of the columns that name the series' default sashes
    TTipFerUsaOpt PentruOptionale;
};
// The suffix completes a column name: for Usa the default sash is in CodCerceveaUsa, its steel in
// CodCerceveaUsa_Otel, and the sash opening outwards in CodCerceveaExtUsa.
const TFelFerUsa Feluri[] = {{u"Fereastra"_s, u"Fer"_s, tfoFereastra},
                             {u"Usa"_s, u"Usa"_s, tfoUsa},
                             {u"UsaBalcon"_s, u"UsaBalcon"_s, tfoUsaBalcon}};

// Null for a type outside the table. Callers then use no default sash, store none, or leave the
// type in the hardware key unset.
const TFelFerUsa* Fel(const TFereastraUsa& fer) {
    const auto* fel = std::ranges::find(Feluri, fer.FTip, &TFelFerUsa::Tip);
    return fel == std::end(Feluri) ? nullptr : fel;
}

} // namespace

// The engine must not be null, as the initialiser list dereferences it before the check in the
// body.
TCreareCercevea::TCreareCercevea(TNVEngine* engine) : FNVEng(*engine), FFunctiiNV(*engine->FunctiiNV()) {
    NV_CHECK(engine->SetariNV());
    CacheDate(FNVEng).OpenTable(FcdsSetariSeriiProfile, u"SetariSeriiProfile.cds"_s);
    CacheDate(FNVEng).OpenTable(FcdsSetariFeronerieImplicita, u"SetariFeronerieImplicita.cds"_s);
    FFunctiiNV.SelProfil_CreazaTabelOtel(FcdsOtel);
    FFunctiiNV.SelProfil_CreazaTabelOtel(FcdsOtelAltePr);
}

TCreareCercevea::~TCreareCercevea() {
    // An exception that leaves a destructor ends the program, so it is logged instead. After an
    // explicit Finalizeaza the window pointer is already null, and this call only saves settings
    // changed since.
    try {
        Finalizeaza();
    } catch (const std::exception& e) {
        TNVLog::ScrieInLog(u"TCreareCercevea: "_s + TextExceptie(&e));
    }
}

TFereastraUsa* TCreareCercevea::Finalizeaza() {
    // The handler reads the window through OchiS, and the pointer is cleared just below, so a
    // later move in the list must not reach it.
    FcdsCercevea.AfterScroll = {};
    SalveazaDacaSaSchimbat(FNVEng, FcdsSetariSeriiProfile);
    TFereastraUsa* fer = std::exchange(FFereastraUsa, nullptr);
    if (!fer || !fer->FEsteNecesaraRecreareaFerestrei) return fer;
    TFereastraUsa* refacuta = FNVEng.SchimbCul()->SchimbareProfilFerUsa(fer, nullptr, nullptr);
    // The rebuilt window may be another object, so the caller has to go on with the returned
    // pointer. If the rebuild gives nothing, the window is returned as it was.
    return refacuta ? refacuta : fer;
}

TOchi* TCreareCercevea::OchiS() const { return FFereastraUsa ? FFereastraUsa->OchiSelectat() : nullptr; }

void TCreareCercevea::InitializariDupaCreare(TFereastraUsa& ferUsa, TModDeschidere mod,
                                             std::function<void()> dupaDerulare) {
    NV_CHECK(ferUsa.OchiSelectat());
    // Set before anything else, since opening the tables and all the choices below read the window
    // from this member.
    FFereastraUsa = &ferUsa;
    FcdsCerceveaAfterScroll_Extern = std::move(dupaDerulare);
    // Filtering and sorting move the current row; the handler stays off until the list is ready
    // and is then run once by hand.
    FcdsCercevea.AfterScroll = {};

    // All three conditions are needed. A sash in an opening that is not directly in the door's
    // outer frame gets window hardware, even in a door. The result must be known before
    // SetModDeschidere, which looks up the default hardware with it.
    const bool deUsa = ferUsa.EsteTipUsa() && OchiS()->RamaInCareEste() == ferUsa.Toc() && ModuriDeUsa.Contains(mod);
    FFeronerie_FU = deUsa ? u"Usa"_s : u"Fereastra"_s;
    DeschideTabeleSerie();
    FCuloare = ferUsa.FCuloare;

    const bool spreExterior = ferUsa.FCreataCaFiindCuDeschidereExterior;
    // Computed before the direction is set, because SetswDeschidereInterior forces inward opening
    // when this is false.
    FDeschidereExteriorPermisa =
        (spreExterior || !EsteUsaVazutaDupaDeschidere()) && FFunctiiNV.Ccv_DeschidereExteriorPermisaInOchi(*OchiS());
    // Inward is the start value unless the window was created to open outwards or the series'
    // settings hold something in DeschidereExterior. On the first run this only filters the
    // profiles; the profile set is chosen by SetModDeschidere, once its filter exists.
    SetswDeschidereInterior(!spreExterior &&
                            CitesteCampText(FcdsSetariSeriiProfile, u"DeschidereExterior"_s).isEmpty());
    SetModDeschidere(mod);

    FcdsCercevea.AfterScroll = [this](TDataSet&) { DupaDerulareCercevea(); };
    DupaDerulareCercevea();
}

void TCreareCercevea::DeschideTabeleSerie() {
    const TTabeleSerie tabele = TTabeleSerie::Cere(FNVEng, FFereastraUsa->FSerieProfile);
    tabele.Deschide(FcdsProfile, u"Profile"_s);
    tabele.Deschide(FcdsCulori, u"Culori"_s);
    tabele.Deschide(FcdsCuloriApl, u"CuloriApl"_s);
    tabele.Deschide(FcdsCuloriPlc, u"CuloriPlc"_s);
    tabele.Deschide(FcdsImbColt, u"ImbinariColt"_s);
    tabele.Deschide(FcdsListaSeturi, u"ListaSeturi"_s);
    tabele.Deschide(FcdsOptionaleFer, u"OptionaleFer"_s, true);
    tabele.Deschide(FcdsSeturiPrCcv, u"SeturiPrCcv"_s);

    const bool dupaDenumire =
        FNVEng.SetariNV()->MediuDeLucru_TipSortareProfileLaCreare == TTipSortareProfileLaCreare::Denumire;
    // Drip profiles, bottom bars and sashes are three lists over the same profiles, each with its
    // own filter and current row. Only the sashes follow the user's sorting preference.
    CloneazaLista(FcdsLacrimar, FcdsProfile, u"Cod_Mag"_s);
    CloneazaLista(FcdsBandouJos, FcdsProfile, u"Cod_Mag"_s);
    CloneazaLista(FcdsCercevea, FcdsProfile, dupaDenumire ? u"Denumire"_s : u"Cod_Mag"_s);
    FcdsProfile.SetIndexFieldNames(u"Cod_Mag;Varianta"_s);
    FcdsCulori.SetIndexFieldNames(u"CodCuloare"_s);
    FcdsCuloriPlc.SetIndexFieldNames(u"CodCuloare"_s);

    // Leaves the settings table on the row of the series and sub-series. The reads below, and
    // later CodImplicit and RetineProfilImplicit, rely on that current row.
    TComandaCFU::CautaSetariSerie(FcdsSetariSeriiProfile, FFereastraUsa->FSerieProfile,
                                  FFereastraUsa->FSubSerieProfile);
    CoduriProfileAcceptate = CitesteCampText(FcdsSetariSeriiProfile, u"CoduriProfileAcceptate"_s).trimmed();
    CoduriProfileExcluse = CitesteCampText(FcdsSetariSeriiProfile, u"CoduriProfileExcluse"_s).trimmed();
    FCuloriAcceptate = CitesteCampText(FcdsSetariSeriiProfile, u"CuloriAcceptate"_s).trimmed();
}

// ---- Direction ----

// In that view a door is drawn from the side to which it opens, so it keeps the direction that it was created with.
bool TCreareCercevea::EsteUsaVazutaDupaDeschidere() const {
    return FFereastraUsa->EsteUsaDeOriceTip() && FNVEng.VarDefO()->TipVedereIntExt() == wsFromInside_DoorDIN;
}

bool TCreareCercevea::DeschidereExteriorPermisa() const {
    return FFereastraUsa->CautaProfilIntExt() != u'I' && FDeschidereExteriorPermisa;
}

bool TCreareCercevea::DeschidereInteriorPermisa() const {
    if (FFereastraUsa->FCreataCaFiindCuDeschidereExterior && EsteUsaVazutaDupaDeschidere()) return false;
    return FFereastraUsa->CautaProfilIntExt() != u'E';
}

bool TCreareCercevea::swDeschidereInterior() const {
    // The stored wish gives way to what is allowed. A wish for inward turns to outward when inward
    // is not permitted, and a wish for outward turns to inward when outward is not permitted.
    return FswDeschidereInterior ? DeschidereInteriorPermisa() : !DeschidereExteriorPermisa();
}

void TCreareCercevea::SetswDeschidereInterior(bool v) {
    FswDeschidereInterior = v || !FDeschidereExteriorPermisa;
    SeteazaFiltruProfil(true);
    // Until SetModDeschidere has filtered the sets there is none to keep or replace.
    if (!FSeturiPrCcvFiltrate) return;
    // A set picked by the user survives the change only if it is still listed and suits the new
    // direction. The order of the tests matters: SetCompatibil judges the row that Locate has just
    // found.
    if (!FSetPrCcvAles || !FcdsSeturiPrCcv.Locate(u"Denumire"_s, FSetPrCcv) || !SetCompatibil()) AlegeSetulImplicit();
}

// ---- Opening mode ----

void TCreareCercevea::SetModDeschidere(TModDeschidere mod) {
    // Stored first, because the hardware lookup, the hinge side and swActiv all read it.
    FModDeschidere = mod;
    const QStringList grupe =
        FFunctiiNV.GrupeFeronerieLaSeria(FFereastraUsa->FSerieProfile, FFereastraUsa->FSubSerieProfile, true, false);
    const QString implicita = FFereastraUsa->GrupaFeronerieImplicita();
    // The window's default group is kept when the series lists no groups or includes it. With
    // groups A and B and default C, A is taken. Testing for an empty list first also keeps first()
    // from being called on one.
    GrupaFeronerieChange(grupe.isEmpty() || grupe.contains(implicita) ? implicita : grupe.first());
    SelecteazaLaturaBalamale();

    // A false mullion on either side calls for sets made for it; without one, only sets not marked
    // for a mullion remain, whether the column is empty or null.
    const bool langaStulp = EsteStulp(*OchiS()->PProfilSt()) || EsteStulp(*OchiS()->PProfilDr());
    FcdsSeturiPrCcv.SetFilter(u"SubSerie="_s + TextInFiltru(FFereastraUsa->FSubSerieProfile) + u" AND Usa="_s +
                              (FFereastraUsa->EsteTipUsa() ? u"'X'"_s : u"''"_s) + u" AND Deschidere="_s +
                              TextInFiltru(FFunctiiNV.CodDeschidere_RO(mod)) +
                              (langaStulp ? u" AND Stulp='X'"_s : u" AND (Stulp='' OR Stulp IS NULL)"_s));
    FcdsSeturiPrCcv.SetFiltered(true);
    // From now on a change of direction may also replace the set.
    FSeturiPrCcvFiltrate = true;
    AlegeSetulImplicit();
}

void TCreareCercevea::SelecteazaLaturaBalamale() {
    if (TFormaNereg* forma = OchiS()->FFormaNereg.get())
        forma->SetLaturaSelectata(FFunctiiNV.DeterminaLaturaBalamale(*forma, FModDeschidere));
}

bool TCreareCercevea::EsteStulp(const TProfil& profil) const { return FFunctiiNV.RO_ProfilStulp(profil.TipProfil); }

// The sash will be the active leaf, unless an active one stands across a false mullion already.
bool TCreareCercevea::swActiv() const {
    const bool culisanta = FModDeschidere == mdCD || FModDeschidere == mdCS;
    // These modes are settled without looking at the neighbours: mdCF is always active, mdCD and
    // mdCS only when the setting asks for it.
    if (FModDeschidere == mdCF || (culisanta && FNVEng.SetariNV()->CreareImpl_FeroCX_DoarActiv)) return true;
    const auto areCanatActiv = [](const TOchi* vecin) { return vecin && vecin->FActiv && vecin->EOchiCuCcv(); };
    TOchi& ochi = *OchiS();
    // A false mullion alone does not make the sash passive. The neighbour beyond it must also have
    // a sash and be active, so the first sash of a pair becomes active and the second passive.
    return !(EsteStulp(*ochi.PProfilSt()) && areCanatActiv(ochi.OchiStanga())) &&
           !(EsteStulp(*ochi.PProfilDr()) && areCanatActiv(ochi.OchiDreapta()));
}

// ---- Profiles ----

void TCreareCercevea::SetCuloare(const TCuloareSimplu& v) {
    FCuloare = v;
    SeteazaFiltruProfil(true);
}

void TCreareCercevea::SeteazaFiltruProfil(bool aplicaExVizualizare) {
    // Puts the colour table on the base colour, because the colour category for the filter is read
    // from its current row.
    FcdsCulori.Locate(u"Culoare"_s, FCuloare.Baza);
    FFunctiiNV.Ccv_SeteazaFiltruProfil({.cdsCercevea = &FcdsCercevea,
                                        .cdsLacrimar = &FcdsLacrimar,
                                        .cdsBandouJos = &FcdsBandouJos,
                                        .cdsPr = &FcdsProfile,
                                        .cdsSetariSeriiPr = &FcdsSetariSeriiProfile,
                                        .CatCul = ValoareCampText(FcdsCulori, u"CATEGORIECULOARE"_s),
                                        .TipFerUsa = FFereastraUsa->FTip,
                                        .CoduriProfileAcceptate = CoduriProfileAcceptate,
                                        .CoduriProfileExcluse = CoduriProfileExcluse,
                                        .swCcvInt = swDeschidereInterior(),
                                        .FerUsa = FFereastraUsa,
                                        .InSetariInitiale = FInSetariInitiale,
                                        .AplicaExVizualizare = aplicaExVizualizare});
}

// Returns the series' default sash for the direction; with the suffix "_Otel" its steel.
QString TCreareCercevea::CodImplicit(const QString& sufix) const {
    const TFelFerUsa* fel = Fel(*FFereastraUsa);
    if (!fel) return {};
    const QString exterior = CitesteCampText(FcdsSetariSeriiProfile, u"CodCerceveaExt"_s + fel->SufixCamp + sufix);
    // A series may leave the outward column empty; the general column then serves both directions.
    if (!swDeschidereInterior() && !exterior.isEmpty()) return exterior;
    return CitesteCampText(FcdsSetariSeriiProfile, u"CodCercevea"_s + fel->SufixCamp + sufix);
}

void TCreareCercevea::RetineProfilImplicit() {
    const TFelFerUsa* fel = Fel(*FFereastraUsa);
    if (!fel) return;
    QString camp = u"CodCerceveaExt"_s + fel->SufixCamp;
    // The settings table may lack the outward column. The code is then stored in the general one,
    // where CodImplicit also looks when it finds nothing for outwards.
    if (swDeschidereInterior() || !FcdsSetariSeriiProfile.FindField(camp)) camp = u"CodCercevea"_s + fel->SufixCamp;
    FcdsSetariSeriiProfile.Edit();
    ScrieCampText(FcdsSetariSeriiProfile, camp, ValoareCampText(FcdsCercevea, u"COD_MAG"_s));
    // Changes only the open table; the file is written by Finalizeaza.
    FcdsSetariSeriiProfile.Post();
}

void TCreareCercevea::DupaDerulareCercevea() {
    // The drip list is rebuilt for the sash that is now current. A failure is remembered in the
    // flag and reported to the user with the sash's drip codes and colour category, but the sash
    // stays selected.
    FswLacrimarInexistent =
        !FFunctiiNV.Ccv_SeteazaTabelLacrimarDupaCcv(*OchiS(), FcdsProfile, &FcdsCercevea, FcdsLacrimar, FcdsCulori,
                                                    FCuloare.Baza, FFereastraUsa->FTip, FswProfilLacrimar);
    if (FswLacrimarInexistent) {
        const TNVTrsStringsV2& rs = *FNVEng.RS();
        const auto camp = [this](const QString& nume) { return CitesteCampText(FcdsCercevea, nume); };
        FNVEng.ShowMessage(
            rs.rsNuSaPututAlegeNiciUnLacrimar + u"\r\n\r\n"_s + camp(u"Cod_Mag"_s) + u", "_s + camp(u"Varianta"_s) +
            u": "_s +
            FormateazaMesaj(rs.rsLacrimarulXCatCulXNuExista,
                            {RanduriInTextCuVirgule(camp(u"CodLacrimar"_s)), camp(u"CatCulLacrimar"_s)}));
    }
    RefaceOtel(FcdsOtel, FcdsCercevea);
    // Can only follow RefaceOtel, since the default steel is sought among the steels just filled
    // in for this sash.
    FFunctiiNV.SeteazaProfilulImplicit(FcdsProfile, FcdsOtel, CodImplicit(u"_Otel"_s), {}, {});
    if (FcdsCerceveaAfterScroll_Extern) FcdsCerceveaAfterScroll_Extern();
}

void TCreareCercevea::RefaceOtel(TKSClientDataSet& otel, const TDataSet& rand) {
    FFunctiiNV.SelProfil_CompleteazaTabelOtel(otel, FcdsProfile, rand, FCuloare, FFereastraUsa->FTip);
}

// ---- Sets of sash profiles ----

void TCreareCercevea::SetSetPrCcv(const QString& v) {
    // Naming the set that is already current does not count as a choice by the user, so a default
    // set can still be replaced when the direction changes.
    if (std::exchange(FSetPrCcv, v) != v) FSetPrCcvAles = true;
}

// The current set suits the direction, as far as the kind of its first profile tells.
bool TCreareCercevea::SetCompatibil() {
    QString text;
    // The first filled column decides, in the order left, right, top.
    for (const QString& camp : {u"CodSt"_s, u"CodDr"_s, u"CodSus"_s})
        if (text.isEmpty()) text = ValoareCampText(FcdsSeturiPrCcv, camp);
    // The text is a code, optionally followed by a comma and a variant. A comma inside the code is
    // written &#44; and so must be restored after the split: "C7&#44;1, V2" gives code "C7,1" and
    // variant "V2".
    const QString cod = text.section(u',', 0, 0).trimmed().replace(u"&#44;"_s, u","_s);
    const QString varianta = text.section(u',', 1).trimmed();
    const bool gasit =
        !text.isEmpty() && (varianta.isEmpty() ? FcdsProfile.Locate(u"Cod_Mag"_s, cod)
                                               : FcdsProfile.Locate(u"Cod_Mag;Varianta"_s, {cod, varianta}));
    // A set whose profile is missing or unknown cannot be judged and is accepted.
    if (!gasit) return true;

    const QString tip = ValoareCampText(FcdsProfile, u"TIP_PROFIL"_s);
    if (tip == u"Cercevea"_s || tip == u"CerceveaFaraBg"_s) return swDeschidereInterior();
    if (tip == u"CerceveaExt"_s || tip == u"CerceveaExtFaraBg"_s) return !swDeschidereInterior();
    return true;
}

void TCreareCercevea::AlegeSetulImplicit() {
    FSetPrCcv.clear();
    // Marks the set as not chosen by the user, so the next change of direction looks for a default
    // again. When no default set suits the direction, the name stays empty.
    FSetPrCcvAles = false;
    for (FcdsSeturiPrCcv.First(); !FcdsSeturiPrCcv.Eof(); FcdsSeturiPrCcv.Next()) {
        if (ValoareCampText(FcdsSeturiPrCcv, u"Implicit"_s) != u"X"_s || !SetCompatibil()) continue;
        FSetPrCcv = ValoareCampText(FcdsSeturiPrCcv, u"Denumire"_s);
        return;
    }
}

QStringList TCreareCercevea::CompleteazaSeturiPrCcv() {
    QStringList seturi;
    // The empty first entry lets the user choose no set at all.
    if (FNVEng.SetariNV()->Read_cbxSetImpl_CuLinieVida(FFereastraUsa->FSerieProfile)) seturi << QString();
    for (FcdsSeturiPrCcv.First(); !FcdsSeturiPrCcv.Eof(); FcdsSeturiPrCcv.Next())
        if (SetCompatibil()) seturi << ValoareCampText(FcdsSeturiPrCcv, u"Denumire"_s);
    return seturi;
}

// ---- Hardware ----

bool TCreareCercevea::CautaFeronerieImplicita() {
    return FFunctiiNV.cdsSetariFeronerieImplicita_Locate(FcdsSetariFeronerieImplicita, FFereastraUsa->FSerieProfile,
                                                         FFereastraUsa->FSubSerieProfile, FFeronerie_Grupa, false);
}

bool TCreareCercevea::GrupaFeronerieChange(const QString& grupa) {
    FFeronerie_Grupa = grupa;
    // The set is cleared first, so one from the former group cannot remain when the new group has
    // no default.
    FFeronerie_Set.clear();
    if (CautaFeronerieImplicita()) {
        const QString camp = FFunctiiNV.DeterminaCampDinSetariFeronerieImplicita(
            FFunctiiNV.CodDeschidere_RO(FModDeschidere), FFeronerie_FU, *OchiS(), swActiv(),
            FcdsSetariFeronerieImplicita);
        // The lookup gives the base of the column name, which depends on the opening, the hardware
        // kind and whether the leaf is active; _M and _T select the two values.
        FFeronerie_Marca = CitesteCampText(FcdsSetariFeronerieImplicita, camp + u"_M"_s);
        FFeronerie_Set = CitesteCampText(FcdsSetariFeronerieImplicita, camp + u"_T"_s);
    }
    // A missing default is only reported. The group stays changed and the result is true all the
    // same.
    if (FFeronerie_Set.isEmpty()) FNVEng.ShowMessage(FNVEng.RS()->rsNuEsteDefinitaFeronerieImplicita);
    return true;
}

bool TCreareCercevea::GrupaFeronerieChange_Trad(const QString& grupaTradusa) {
    return GrupaFeronerieChange(FNVEng.TradDate()->TraduceInvers(ttGrupeFeronerie, grupaTradusa));
}

bool TCreareCercevea::ExistaSetFeronerie(const QString& fu, const QString& marca, const QString& set) {
    const QString deschidere = FFunctiiNV.DeschidereStDrX_RO(FFunctiiNV.CodDeschidere_RO(FModDeschidere));
    // Also leaves the list on the row found, from which CompleteazaOptionaleFer reads the excluded
    // groups.
    return FcdsListaSeturi.Locate(CheieSetFeronerie, {deschidere, fu, marca, set});
}

bool TCreareCercevea::SeteazaFeronerieDacaExista(const QString& fu, const QString& marca, const QString& set) {
    // Kind, make and set change together or not at all, so a failed search leaves the earlier
    // valid choice.
    if (!ExistaSetFeronerie(fu, marca, set)) return false;
    FFeronerie_FU = fu;
    FFeronerie_Marca = marca;
    FFeronerie_Set = set;
    return true;
}

bool TCreareCercevea::SeteazaFeronerieDacaExista_Trad(const QString& fu, const QString& marca,
                                                      const QString& setTradus) {
    return SeteazaFeronerieDacaExista(fu, marca, FNVEng.TradDate()->TraduceInvers(ttSetFeronerie, setTradus));
}

void TCreareCercevea::SeteazaOptionaleFer(const QString& valori) { FOptionaleFer = ImparteTextInListaCurata(valori); }

TOptFerTipCanat TCreareCercevea::TipCanatOptionaleFer() const { return OchiS()->TipCanatOptionaleFer(swActiv()); }

std::optional<TCatalogOptionaleFer> TCreareCercevea::CompleteazaOptionaleFer() {
    const TSetariNV& setari = *FNVEng.SetariNV();
    // The window is tested first because the last condition reads its series. Without a hardware
    // set there is nothing for the options to belong to.
    if (!FFereastraUsa || FFeronerie_Set.isEmpty() || setari.SetariDiverse_cbxDezactiveazaOptionaleFeronerie ||
        setari.Read_DezactiveazaOptionaleFeronerie(FFereastraUsa->FSerieProfile))
        return {};
    const TCatalogOptionaleFer catalog = IncarcaCatalogOptionaleFer(FcdsOptionaleFer);

    TCheieSetOptFer cheie;
    cheie.FU = FFeronerie_FU;
    cheie.DescStDrX = FFunctiiNV.DeschidereStDrX_RO(FFunctiiNV.CodDeschidere_RO(FModDeschidere));
    cheie.Marca = FFeronerie_Marca;
    cheie.SetF = FFeronerie_Set;
    cheie.SubSerie = FFereastraUsa->FSubSerieProfile;
    if (const TFelFerUsa* fel = Fel(*FFereastraUsa)) cheie.TipFerUsa = fel->PentruOptionale;
    cheie.ZoneOfBaza = setari.ZoneOfertare();
    // The excluded groups are read only after the search has found the set; otherwise they would
    // come from an unrelated row.
    if (ExistaSetFeronerie(cheie.FU, cheie.Marca, cheie.SetF))
        cheie.GrupeExcluseDinListaSeturi = CitesteCampText(FcdsListaSeturi, u"GrupeOptionaleExcluse"_s);
    cheie.TipCanat = TipCanatOptionaleFer();

    TCatalogOptionaleFer valabile{GrupeValabilePentruCheie(catalog.Grupe, cheie),
                                  ValoriValabilePentruCheie(catalog.Valori, cheie)};
    // Values without a group are of no use, so an empty group list counts as no options.
    if (valabile.Grupe.empty()) return {};
    return valabile;
}
