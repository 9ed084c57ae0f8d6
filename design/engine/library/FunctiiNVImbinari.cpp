// Corner joints: chooses the row of the series' joint table for the corner between two profiles and writes it into their
// ends. A corner is an ordered pair: the end ("Dr") of the first profile meets the start ("St") of the second.
#include "design/engine/library/FunctiiNV.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "design/model/opening/Ochi.h"
#include "design/model/shape/FormaNereg.h"

namespace {

// The joint fields of one end of a profile.
struct TCapatImbinare {
    // References into the profile, so writing through a TCapatImbinare changes the profile even
    // when the struct is const. It must not outlive that profile.
    bool &UnghiIntreg, &PrindereMec;
    double &Cota, &CotaDesen, &CotaOtel;
    QString &IDUnic, &Denumire, &Cod;
};

// Sfarsit and Inceput list the "Dr" and the "St" fields in the order in which TCapatImbinare
// declares them. Several neighbours share a type, so a swap would compile and fill the wrong
// field.
TCapatImbinare Sfarsit(TProfil& p) {
    return {p.UnghiIntregDr, p.PrindereMecDr,    p.CotaImbDr,     p.CotaImbDrDesen,
            p.CotaOtelImbDr, p.IDUnicImbinareDr, p.DenImbinareDr, p.CodImbinareDr};
}

TCapatImbinare Inceput(TProfil& p) {
    return {p.UnghiIntregSt, p.PrindereMecSt,    p.CotaImbSt,     p.CotaImbStDesen,
            p.CotaOtelImbSt, p.IDUnicImbinareSt, p.DenImbinareSt, p.CodImbinareSt};
}

// "nr": the profile's number in the table, "1" or "2".
void CitesteCapatul(const TCapatImbinare& capat, const TDataSet& rand, const QString& nr) {
    // The number goes into the column name, as in "Cota1", "Cota1Desen" and "CotaOtel1".
    capat.Cota = rand.FieldByName(u"Cota"_s + nr).AsFloat();
    capat.CotaDesen = rand.FieldByName(u"Cota"_s + nr + u"Desen"_s).AsFloat();
    capat.CotaOtel = rand.FieldByName(u"CotaOtel"_s + nr).AsFloat();
    // From here on the columns carry no number: both ends of a corner receive the same values,
    // including the identifier by which the row is found again.
    capat.UnghiIntreg = ValoareCampBool(rand, u"UnghiIntreg"_s);
    capat.PrindereMec = ValoareCampBool(rand, u"PrindereMec"_s);
    capat.IDUnic = ValoareCampText(rand, u"IDUnicImbinare"_s);
    capat.Denumire = ValoareCampText(rand, u"DenImbinare"_s);
    capat.Cod = ValoareCampText(rand, u"CodImbinare"_s);
}

// The allowances for drawing stay.
void ReseteazaImbinareaLaColtP1P2(TProfil& p1, TProfil& p2) {
    // The list holds temporary structs, yet their references reach the real profiles.
    for (const TCapatImbinare& capat : {Sfarsit(p1), Inceput(p2)}) {
        capat.UnghiIntreg = capat.PrindereMec = false;
        capat.Cota = capat.CotaOtel = 0;
        capat.IDUnic = u"-"_s;
        capat.Denumire = capat.Cod = QString();
    }
}

// Two profiles of different widths in one line butt against each other.
void ImbinaColiniar(TProfil& p1, TProfil& p2) {
    // Works without the joint table. Unlike the reset above it also clears the drawing allowance;
    // the steel allowance, the name and the code keep their values.
    for (const TCapatImbinare& capat : {Sfarsit(p1), Inceput(p2)}) {
        capat.IDUnic = u"implicit coliniar"_s;
        capat.UnghiIntreg = capat.PrindereMec = true;
        capat.Cota = capat.CotaDesen = 0;
    }
}

// The tries for a default joint, the most specific first. The letters stand for colour category and kind of the first
// profile, then of the second; "-" for the table's "ALL".
constexpr std::string_view Incercari[] = {"KTKT", "KTK-", "K-KT", "KT-T", "-TKT", "KT--", "K-K-", "K--T",
                                          "K---", "-TK-", "-T-T", "-T--", "--KT", "--K-", "---T", "----"};

bool CautaImbinareImplicita(TDataSet& cds, const TProfil& p1, const TProfil& p2) {
    // The order has to match both the letters of a try and the last four columns in Locate.
    const QString proprii[] = {p1.CulBaza.CategorieCuloare, p1.TipProfil, p2.CulBaza.CategorieCuloare, p2.TipProfil};
    // Stops at the first hit and leaves the table on that row, so the order of Incercari decides
    // which default wins.
    return std::ranges::any_of(Incercari, [&](std::string_view incercare) {
        QVariantList valori = {p1.Cod, p2.Cod, u"X"_s};
        // Only '-' is examined; the position, not the letter, selects the value. "K-KT" searches
        // with the first profile's colour category, "ALL" for its kind, then the second's own
        // category and kind.
        for (std::size_t i = 0; i < incercare.size(); ++i) valori << (incercare[i] == '-' ? u"ALL"_s : proprii[i]);
        return cds.Locate(u"CodProfil1;CodProfil2;Implicit;CatCul1;TipProfil1;CatCul2;TipProfil2"_s, valori);
    });
}

} // namespace

// Returns true with the table placed on the row found. The joint already stored at the corner
// comes first, then the special case of sides in one line, then the defaults.
bool TFunctiiNV::CautaImbinarileLaColturiP1P2(TDataSet& cds, bool inverseazaP1P2, const TProfil& p1, const TProfil& p2,
                                              TProfile0123Coliniare profileColiniare) const {
    // With the order reversed, p2 is looked up as the table's first profile.
    // SeteazaImbinarileLaColturiP1P2 must be given the same flag, or the allowances would go to
    // the wrong ends.
    const TProfil &primul = inverseazaP1P2 ? p2 : p1, &alDoilea = inverseazaP1P2 ? p1 : p2;
    const auto cauta = [&](const QString& camp, const QVariant& valoare) {
        return cds.Locate(u"CodProfil1;CodProfil2;"_s + camp, {primul.Cod, alDoilea.Cod, valoare});
    };
    // The end of p1 speaks for the whole corner, because both ends are given the same identifier.
    // It is read from p1 even when the order is reversed.
    if (cauta(u"IDUnicImbinare"_s, p1.IDUnicImbinareDr)) return true;
    // Where a neighbouring side continues in line, a joint of a profile with itself is preferred
    // if it has no allowance on one side: Cota2 for P0P1Coliniare, Cota1 for P2P3Coliniare.
    if (p1.Cod == p2.Cod) {
        if (profileColiniare == TProfile0123Coliniare::P0P1Coliniare && cauta(u"Cota2"_s, 0)) return true;
        if (profileColiniare == TProfile0123Coliniare::P2P3Coliniare && cauta(u"Cota1"_s, 0)) return true;
    }
    return CautaImbinareImplicita(cds, primul, alDoilea);
}

void TFunctiiNV::SeteazaImbinarileLaColturiP1P2(TDataSet& cds, bool inverseazaP1P2, TProfil& p1, TProfil& p2,
                                                bool swReseteazaDacaNuGaseste, bool swEsteDejaPozitionat,
                                                TProfile0123Coliniare profileColiniare) const {
    // With swEsteDejaPozitionat the caller has already placed the table on the wanted row, and no
    // search moves it. A closed or empty table counts as nothing found; without the reset flag
    // both ends then stay as they were.
    if (cds.Active() && !cds.IsEmpty() &&
        (swEsteDejaPozitionat || CautaImbinarileLaColturiP1P2(cds, inverseazaP1P2, p1, p2, profileColiniare))) {
        // When reversed, p1 is the table's second profile and therefore reads the columns numbered
        // 2.
        CitesteCapatul(Sfarsit(p1), cds, inverseazaP1P2 ? u"2"_s : u"1"_s);
        CitesteCapatul(Inceput(p2), cds, inverseazaP1P2 ? u"1"_s : u"2"_s);
    } else if (swReseteazaDacaNuGaseste) {
        ReseteazaImbinareaLaColtP1P2(p1, p2);
    }
}

void TFunctiiNV::SeteazaImbinarileLaColturi(TDataSet& cds, TFormaNereg& forma, bool swReseteazaDacaNuGaseste,
                                            bool swExcludeDacaProfileleSuntIdentice) const {
    using enum TProfile0123Coliniare;
    // Each side is taken with its right neighbour, so a step writes the end of one profile and the
    // start of the next, and the two ends of a profile are filled in different steps.
    for (TLatura* latura : forma) {
        TProfil &p1 = latura->FProfil, &p2 = latura->FLDr->FProfil;
        if (swExcludeDacaProfileleSuntIdentice && p1.Cod == p2.Cod) continue;
        // Comes before the table search, so a joint stored for such a corner is replaced too.
        if (latura->EsteColiniaraCuLaturaDr() && p1.C_Total != p2.C_Total) {
            ImbinaColiniar(p1, p2);
            continue;
        }
        // If both neighbouring sides are in line, the one before p1 takes precedence.
        const TProfile0123Coliniare coliniare = latura->FEsteColiniaraCuLaturaSt          ? P0P1Coliniare
                                                : latura->FLDr->EsteColiniaraCuLaturaDr() ? P2P3Coliniare
                                                                                          : Nu;
        const bool inversat = latura->FParinteOchi && latura->FParinteOchi->EOchiInTocCuDescExt();
        SeteazaImbinarileLaColturiP1P2(cds, inversat, p1, p2, swReseteazaDacaNuGaseste, false, coliniare);
    }
}

void TFunctiiNV::SeteazaImbinarileLaColturi(TDataSet& cds, TProfil& pSt, TProfil& pDr, TProfil& pSus,
                                            TProfil& pJos) const {
    // Goes round clockwise, each profile's end meeting the next one's start; exchanging the two in
    // a pair would write the wrong ends. The pairs hold references because the callers' profiles
    // are changed.
    const std::pair<TProfil&, TProfil&> colturi[] = {{pSt, pSus}, {pSus, pDr}, {pDr, pJos}, {pJos, pSt}};
    for (const auto& [p1, p2] : colturi)
        SeteazaImbinarileLaColturiP1P2(cds, false, p1, p2, false, false, TProfile0123Coliniare::Nu);
}

void TFunctiiNV::ReseteazaImbinarileLaColturi(TFormaNereg& forma) const {
    for (TLatura* latura : forma) latura->FProfil.ReseteazaImbColt();
}

void TFunctiiNV::ReseteazaImbinarileLaColturi(TProfil& pSt, TProfil& pDr, TProfil& pSus, TProfil& pJos) const {
    for (TProfil* profil : {&pSt, &pDr, &pSus, &pJos}) profil->ReseteazaImbColt();
}
