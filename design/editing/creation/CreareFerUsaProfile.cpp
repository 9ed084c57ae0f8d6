// The frame and threshold profiles of a new window: the lists to choose from, the defaults, the named sets, and how a
// choice reaches the sides of the shapes. Until the window is created a side holds only codes.
#include "design/editing/creation/CreareFerUsa.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/engine/FunctiiNVIntf.h"
#include "design/engine/NVEngine.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/shape/FormaNereg.h"
#include "platform/data/Filter.h"

#include <QScopedValueRollback>

namespace {

// The columns of the series' settings that name the default profiles, by TTipCreareFerUsa. With "_Otel": their steels.
const QString CampuriToc[] = {u"CodTocFer"_s, u"CodTocUsa"_s, u"CodTocUsaBalcon"_s};
// Keep it parallel to CampuriToc: Toc() and Prag() index the two arrays with the same FTipFerUsa.
// Liste() leaves the threshold out unless EsteUsa(), so the unnamed first entry is not used as a
// column there.
const QString CampuriPrag[] = {QString(), u"CodPragUsa"_s, u"CodPragUsaBalcon"_s};

// Reads the current row, so the caller must first have put the list on the wanted profile.
void PuneProfil(TLatura& latura, const TDataSet& rand) {
    latura.SeteazaCodProfil(ValoareCampText(rand, u"Cod_Mag"_s), ValoareCampText(rand, u"Varianta"_s));
}

// Reads the current row of a steel list. RefaceOtel has to fill that list for the side's profile
// before this is called.
void PuneOtel(TLatura& latura, const TDataSet& rand) {
    latura.SeteazaCodOtelLaProfil(ValoareCampText(rand, u"Cod_Mag"_s), ValoareCampText(rand, u"Denumire"_s),
                                  ValoareCampText(rand, u"FunctieDXF"_s), ValoareCampBool(rand, u"swIx"_s));
}

// Needed whenever a side gets another profile, because the steel it held was chosen for the old
// one.
void ScoateOtel(TLatura& latura) { latura.SeteazaCodOtelLaProfil({}, {}, {}, false); }

// Code and variant must both match. A hit moves the current row, which runs the scroll handlers
// unless FAnuleaza_TocPragAfterScroll is set.
bool CautaProfil(TDataSet& lista, const TProfil& profil) {
    return lista.Locate(u"Cod_Mag;Varianta"_s, {profil.Cod, profil.Varianta});
}

// The exact pair is tried first, then the code alone. A side with steel "A" and swIx true still
// finds "A" in a list that has it only with swIx false; the list then stands on that row.
bool CautaOtel(TDataSet& lista, const TProfil& profil) {
    return lista.Locate(u"Cod_Mag;swIx"_s, {profil.CodOtel, profil.swIx}) || lista.Locate(u"Cod_Mag"_s, profil.CodOtel);
}

// Returns how the columns of a frame set end for that side. A door's "Jos" is its threshold.
QString SufixSet(const TFormaNereg& forma, const TLatura& latura, bool esteUsa) {
    // The suffix completes both column names: "Jos" leads to "CodJos" and "CodArmaturaJos". On a
    // door the "Jos" columns belong to the threshold, so a side at the bottom that is not marked
    // FswPrag reads the "Sus" columns instead.
    if (esteUsa && latura.FswPrag) return u"Jos"_s;
    switch (forma.PozObligatorieProfil(&latura)) {
    case ppJos: return esteUsa ? u"Sus"_s : u"Jos"_s;
    case ppSt: return u"St"_s;
    case ppDr: return u"Dr"_s;
    default: return u"Sus"_s;
    }
}

} // namespace

// The result refers to the live datasets and does not copy them, so moving or filtering through it
// changes the lists that the other methods read.
TCreareFerUsa::TLista TCreareFerUsa::Toc() { return {FcdsToc, FcdsOtel, false, CampuriToc[FTipFerUsa]}; }
TCreareFerUsa::TLista TCreareFerUsa::Prag() { return {FcdsPrag, FcdsOtelPrag, true, CampuriPrag[FTipFerUsa]}; }

// Loops over the lists go through here, so that the threshold is filtered, defaulted and stored
// for doors only.
std::vector<TCreareFerUsa::TLista> TCreareFerUsa::Liste() {
    if (EsteUsa()) return {Toc(), Prag()};
    return {Toc()};
}

// ---- The lists ----

void TCreareFerUsa::FiltreazaListele(bool cuExVizualizare) {
    // Filtering can move the current row, which would otherwise count as a choice by the user. The
    // rollback restores the earlier value, so a caller that has already silenced the events keeps
    // them silenced afterwards.
    const QScopedValueRollback faraEvenimente(FAnuleaza_TocPragAfterScroll, true);
    for (const TLista& lista : Liste()) {
        const QString camp = u"TIP_PROFIL"_s;
        QStringList conditii{lista.EstePrag ? FFunctiiNV.RO_FiltruPrag(camp) : FFunctiiNV.RO_FiltruToc(camp)};
        if (cuExVizualizare) conditii << FFunctiiNV.FiltruProfileExVizualizare(FTipFerUsaStringRO);
        // A threshold profile without a colour category fits any colour; a frame profile gets no
        // such exception here. The bare "or" is harmless because the join below puts each
        // condition in its own parentheses.
        conditii << (lista.EstePrag ? FiltruCuloare + u" or CATEGORIECULOARE=''"_s : FiltruCuloare);
        // A profile with an empty IntExt serves both opening directions; otherwise it must carry
        // 'E' for opening outwards or 'I' for inwards.
        conditii << u"IntExt IS NULL OR IntExt='' OR IntExt="_s + (FDeschidereExterior ? u"'E'"_s : u"'I'"_s);
        // Captures the conditions by reference, so the second call includes what was added after
        // the first. Two conditions a and b become "(a) AND (b)".
        const auto filtreaza = [&] { lista.Profile.SetFilter(u"("_s + conditii.join(u") AND ("_s) + u")"_s); };
        // Applied already here, because CreazaFiltruExSubSerie is handed the list and should get
        // it with the general conditions in force.
        filtreaza();

        if (CoduriProfileAcceptate.isEmpty() && CoduriProfileExcluse.isEmpty()) continue;
        const QString aleSubSeriei =
            FFunctiiNV.CreazaFiltruExSubSerie(lista.Profile, CoduriProfileAcceptate, CoduriProfileExcluse);
        // An empty condition would put "()" into the joined filter.
        if (!aleSubSeriei.isEmpty()) conditii << aleSubSeriei;
        filtreaza();
    }
}

// Fills the steel list for the current row of the profile list, hence the fixed order everywhere:
// move the profile list, call this, then look for a steel. Refilling moves the steel list, so the
// events are silenced.
void TCreareFerUsa::RefaceOtel(const TLista& lista) {
    const QScopedValueRollback faraEvenimente(FAnuleaza_TocPragAfterScroll, true);
    FFunctiiNV.SelProfil_CompleteazaTabelOtel(lista.Otel, FcdsProfile, lista.Profile, FCuloare, FTipFerUsaStringRO);
}

// Passes on both the default code from the series' settings and the profile in use, whose code and
// variant may be empty.
void TCreareFerUsa::AlegeImplicit(TDataSet& lista, const QString& campImplicit, const TProfilAles& curent) {
    FFunctiiNV.SeteazaProfilulImplicit(FcdsProfile, lista, CitesteCampText(FcdsSetariSeriiProfile, campImplicit),
                                       curent.Cod, curent.Varianta);
}

// Works on the steel list as it stands, so RefaceOtel must have run for the chosen profile. For
// "CodTocUsa" the column read is "CodTocUsa_Otel".
void TCreareFerUsa::AlegeOtelImplicit(const TLista& lista) {
    AlegeImplicit(lista.Otel, lista.CampImplicit + u"_Otel"_s);
}

// Takes the named or default set; without one the series' default profiles, or the given ones while they are listed.
void TCreareFerUsa::AlegeProfileleImplicite(const TProfilAles& toc, const TProfilAles& prag) {
    const QScopedValueRollback faraEvenimente(FAnuleaza_TocPragAfterScroll, true);
    // The sets are limited to the sub-series and to doors ('X') or windows (''). This has to
    // precede the searches below, or a set of the same name from another sub-series could be
    // found.
    FcdsSeturiPrToc.SetFilter(u"SubSerie="_s + TextInFiltru(FSubSerie) + u" AND Usa="_s +
                              (EsteUsa() ? u"'X'"_s : u"''"_s));
    FcdsSeturiPrToc.SetFiltered(true);
    // A name that does not exist under the new filter is dropped, which lets the default set step
    // in below. When the name is found, the search also leaves the table on the row that
    // AplicaSetPrToc reads.
    if (!FSetPrToc.isEmpty() && !CautaSetPrToc()) FSetPrToc.clear();
    // The default set is taken only if the user has not deliberately chosen to have none, which
    // FSetPrTocGolAles remembers.
    if (FSetPrToc.isEmpty() && !FSetPrTocGolAles && FcdsSeturiPrToc.Locate(u"Implicit"_s, u"X"_s))
        FSetPrToc = ValoareCampText(FcdsSeturiPrToc, u"Denumire"_s);

    FswProfileDif = !FSetPrToc.isEmpty();
    if (FswProfileDif) {
        if (TFormaNereg* forma = FormeNereg(FNrFormaAleasa)) AplicaSetPrToc(*forma);
        return;
    }
    // Each pass settles the profile, then the steels that go with it, then the default steel. The
    // sides are written once at the end, when both lists stand on their final rows.
    for (const TLista& lista : Liste()) {
        AlegeImplicit(lista.Profile, lista.CampImplicit, lista.EstePrag ? prag : toc);
        RefaceOtel(lista);
        AlegeOtelImplicit(lista);
    }
    CopiazaListelePeForme();
}

// Overwrites the sides of all shapes with the current rows, including any choice made for a single
// side. Empty places among the shapes are skipped, and only a door's threshold side takes the
// threshold lists.
void TCreareFerUsa::CopiazaListelePeForme() {
    for (const auto& forma : FFormeNereg) {
        if (!forma) continue;
        for (TLatura* latura : *forma) {
            const TLista lista = EsteUsa() && latura == forma->LaturaPrag() ? Prag() : Toc();
            PuneProfil(*latura, lista.Profile);
            PuneOtel(*latura, lista.Otel);
        }
    }
}

// ---- Sets of frame profiles ----

QStringList TCreareFerUsa::CompleteazaSeturiPrToc() {
    const TPastreazaVedere vedere(FcdsSeturiPrToc);
    // The leading empty entry is the choice of no set, which SetSetPrToc recognises by its empty
    // name. Two sets give three entries.
    QStringList seturi{QString()};
    for (FcdsSeturiPrToc.First(); !FcdsSeturiPrToc.Eof(); FcdsSeturiPrToc.Next())
        seturi << ValoareCampText(FcdsSeturiPrToc, u"Denumire"_s);
    return seturi;
}

// The name and the flag must be stored before SetswProfileDif, which decides by FSetPrToc and may
// go on to AlegeProfileleImplicite, where both are read.
void TCreareFerUsa::SetSetPrToc(const QString& v) {
    FSetPrToc = v;
    FSetPrTocGolAles = v.isEmpty();
    SetswProfileDif(!v.isEmpty());
}

void TCreareFerUsa::SetswProfileDif(bool v) {
    // While a set is named, the sides may differ by definition, so a request to switch this off is
    // overruled and the set is applied again.
    if (!FSetPrToc.isEmpty()) {
        AlegeProfileleImplicite();
        v = true;
    } else if (v && !FswProfileDif) {
        // On switching over, the sides start from the profile and steel they have shared so far.
        // If the mode is already on, nothing is copied and individual choices survive.
        CopiazaListelePeForme();
    }
    FswProfileDif = v;
}

// Where several rows share the name, the one marked as default wins. Callers rely on the current
// row this leaves behind.
bool TCreareFerUsa::CautaSetPrToc() {
    return FcdsSeturiPrToc.Locate(u"Denumire;Implicit"_s, {FSetPrToc, u"X"_s}) ||
           FcdsSeturiPrToc.Locate(u"Denumire"_s, FSetPrToc);
}

// Applies the current row of the sets. Returns the message for the first code that is not available, if there is one.
QString TCreareFerUsa::AplicaSetPrToc(TFormaNereg& forma) {
    const QScopedValueRollback faraEvenimente(FAnuleaza_TocPragAfterScroll, true);
    const bool cuAscunse = FNVEng.SetariNV()->Read_cbxSetImpl_IgnoraExVizaulizare(FSerie);
    // With this setting a set may name profiles that are hidden from the user. The lists are
    // widened while the codes are looked up and narrowed again after the loop.
    if (cuAscunse) FiltreazaListele(false);

    QString indisponibil;
    for (TLatura* latura : forma) {
        const QString sufix = SufixSet(forma, *latura, EsteUsa());
        // A door's threshold is looked up in the threshold lists, all other sides in the frame
        // lists. Both lists are moved for side after side.
        const QString cod = PuneDinSet(*latura, EsteUsa() && latura->FswPrag ? Prag() : Toc(),
                                       ValoareCampText(FcdsSeturiPrToc, u"Cod"_s + sufix),
                                       CitesteCampText(FcdsSeturiPrToc, u"CodArmatura"_s + sufix));
        // Keeps the first code that is missing, but the loop goes on so that the remaining sides
        // still get their profiles.
        if (indisponibil.isEmpty()) indisponibil = cod;
    }
    if (cuAscunse) FiltreazaListele(true);

    // After the loop the lists stand on whatever side came last. They are put back on the left
    // side, which also becomes the selected one, and on the threshold of a door.
    FNrLaturaSel = forma.LaturaSt()->NrLatura();
    ArataLatura(Toc(), *forma.LaturaSt());
    if (EsteUsa()) ArataLatura(Prag(), *forma.LaturaPrag());

    if (indisponibil.isEmpty()) return {};
    return FormateazaMesaj(FNVEng.RS()->rsSetPrCodIndisponibil,
                           {ValoareCampText(FcdsSeturiPrToc, u"Denumire"_s), indisponibil});
}

// Gives a side the profile and the steel that a set names; empty codes mean the defaults. Returns the first of the two
// codes that is not available, else nothing.
QString TCreareFerUsa::PuneDinSet(TLatura& latura, const TLista& lista, const QString& cod, const QString& codOtel) {
    QString indisponibil;
    if (cod.isEmpty())
        AlegeImplicit(lista.Profile, lista.CampImplicit);
    else if (!FFunctiiNV.SeteazaProfilulImplicit(FcdsProfile, lista.Profile, cod, {}, {}))
        indisponibil = cod;
    // When the code was not found, the side takes the row on which the list stands, and the code
    // is only reported.
    PuneProfil(latura, lista.Profile);

    RefaceOtel(lista);
    // Done before the exits below, so that a side left without a new steel does not keep the one
    // of its former profile.
    ScoateOtel(latura);
    if (lista.Otel.IsEmpty()) return indisponibil;
    if (codOtel.isEmpty()) {
        if (lista.Otel.Locate(u"Cod_Mag"_s, QString())) return indisponibil; // "without steel" is a choice
        AlegeOtelImplicit(lista);
    } else if (!lista.Otel.Locate(u"Cod_Mag"_s, codOtel)) {
        // The side stays without steel. A missing profile is reported ahead of a missing steel:
        // with "P1" and "S1" both missing, the result is "P1".
        return indisponibil.isEmpty() ? codOtel : indisponibil;
    }
    PuneOtel(latura, lista.Otel);
    return indisponibil;
}

// ---- A profile for each side ----

// Puts the two lists on the profile and the steel of a side, and changes nothing else.
void TCreareFerUsa::ArataLatura(const TLista& lista, const TLatura& latura) {
    const QScopedValueRollback faraEvenimente(FAnuleaza_TocPragAfterScroll, true);
    CautaProfil(lista.Profile, latura.FProfil);
    // The steel list depends on the profile row just found, so it is refilled between the two
    // searches.
    RefaceOtel(lista);
    CautaOtel(lista.Otel, latura.FProfil);
}

void TCreareFerUsa::SelecteazaLaturaFN(double x, double y) {
    TFormaNereg* forma = FormeNereg(FNrFormaAleasa);
    if (!FswProfileDif || !forma) return;
    forma->SelecteazaLatura(x, y);
    // The threshold has its own list, so a click on it passes to the next side; FNrLaturaSel is
    // meant for the frame list.
    if (EsteUsa() && forma->FLaturaSelectata == forma->LaturaPrag()) forma->SelecteazaLaturaUrmatoare();
    // Set before the search: events are on here, and DupaDerulareProfil finds the side to change
    // by this number. With the old number, the previously selected side would receive the new
    // side's profile.
    FNrLaturaSel = forma->FLaturaSelectata->NrLatura();
    if (CautaProfil(FcdsToc, forma->FLaturaSelectata->FProfil)) CautaOtel(FcdsOtel, forma->FLaturaSelectata->FProfil);
}

// Returns the side that a move in the list changes; null while all sides have the same profile.
TLatura* TCreareFerUsa::LaturaEditata(const TLista& lista) const {
    const TFormaNereg* forma = FormeNereg(FNrFormaAleasa);
    if (!FswProfileDif || !forma) return nullptr;
    return lista.EstePrag ? forma->LaturaPrag() : forma->LaturaDupaNr(FNrLaturaSel);
}

// The flag filters out moves made by the code itself, so what passes is treated as a choice by the
// user and recorded as such.
void TCreareFerUsa::DupaDerulareProfil(const TLista& lista) {
    if (FAnuleaza_TocPragAfterScroll || (lista.EstePrag && !EsteUsa())) return;
    (lista.EstePrag ? FPrPragSelDeUser : FPrTocSelDeUser) = true;
    // Comes before RefaceOtel, which fills the steel list by FCuloare.
    FCuloare = FCuloareSelectata;

    TLatura* latura = LaturaEditata(lista);
    // When a side has merely been selected, the row equals its profile and its steel must survive.
    // Only a real change of code or variant replaces the profile and drops the steel.
    if (latura && (latura->FProfil.Cod != ValoareCampText(lista.Profile, u"Cod_Mag"_s) ||
                   latura->FProfil.Varianta != ValoareCampText(lista.Profile, u"Varianta"_s))) {
        PuneProfil(*latura, lista.Profile);
        ScoateOtel(*latura);
    }
    RefaceOtel(lista);
    StergeCulorileAplicateNepermise();
    if (const auto& anunta = lista.EstePrag ? FDupaDerulare.Prag : FDupaDerulare.Toc) anunta();

    if (lista.Otel.IsEmpty()) return;
    // After a change the side's steel code is empty, so the search looks for a row without steel
    // first. If there is none, the current row of the steel list is taken.
    if (latura) {
        if (!CautaOtel(lista.Otel, latura->FProfil)) DupaDerulareOtel(lista); // a search that finds calls it itself
    } else {
        // All sides share one profile here, so the default steel is chosen before both lists are
        // copied to the shapes.
        AlegeOtelImplicit(lista);
        CopiazaListelePeForme();
    }
}

void TCreareFerUsa::DupaDerulareOtel(const TLista& lista) {
    if (FAnuleaza_TocPragAfterScroll || (lista.EstePrag && !EsteUsa())) return;
    if (TLatura* latura = LaturaEditata(lista)) PuneOtel(*latura, lista.Otel);
    if (const auto& anunta = lista.EstePrag ? FDupaDerulare.OtelPrag : FDupaDerulare.Otel) anunta();
}

void TCreareFerUsa::RetineProfilImplicit() {
    const TFormaNereg* forma = FswProfileDif ? FormeNereg(FNrFormaAleasa) : nullptr;
    // A named set decides the profiles itself, so no default is stored from it. Nor is one stored
    // if the sides may differ and there is no chosen shape to read.
    if (FswProfileDif && (!FSetPrToc.isEmpty() || !forma)) return;

    FcdsSetariSeriiProfile.Edit();
    for (const TLista& lista : Liste()) {
        // With differing sides, the left side stands for the whole frame and the threshold side
        // for the threshold; otherwise the current rows count. Only the code is stored, without
        // variant or steel.
        const QString cod = forma ? (lista.EstePrag ? forma->LaturaPrag() : forma->LaturaSt())->FProfil.Cod
                                  : ValoareCampText(lista.Profile, u"COD_MAG"_s);
        ScrieCampText(FcdsSetariSeriiProfile, lista.CampImplicit, cod);
    }
    FcdsSetariSeriiProfile.Post();
}
