// Decides how each end of every mullion is fastened. The catalogue gives a bar profile a rule and a table of fastenings:
// the rule gives each end a kind, the table the article and the two allowances for that kind and the profile met.
//
// Kinds are the catalogue's numbers. Bars are decided in the order of the window's openings, and a rule that asks the bar
// in line across a transom sees what that one has at the moment.
#include "design/engine/library/FunctiiNV.h"

#include "KSComponents/data/FunctiiCDS.h"
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/system/ProgressBar.h"
#include "KSComponents/text/ListeTexte.h"
#include "containers/BazaDateCDS.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/definitions/orders/NVOrder.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/ListeBandouri.h"
#include "design/model/opening/Ochi.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/window/FereastraUsa.h"
#include "platform/base/TextRules.h"

#include <QScopeGuard>

namespace {

// The kinds that mean the same under every rule.
constexpr int PeToc = 1, TaiatOblic = 3, PePrag = 4, SudatCuRegula5 = 3, Fix = 10, SudatPeLinie = 11;

// ---- The rules ----

// An end of a level or plumb bar that meets another bar.
struct TCapatPeBandou {
    bool InToc;                  // the bar lies in the outer frame
    std::optional<int> Partener; // the kind that the bar in line beyond the other one has at its facing end
    bool CcvInColt;              // a sash sits in a far corner beside the bar
};

// Across a cross joint the two bars take different kinds.
int Alternat(const TCapatPeBandou& c, int langaCcv, int celalalt) {
    if (!c.Partener) return 5;
    if (c.Partener == langaCcv || c.Partener == celalalt) return c.Partener == langaCcv ? celalalt : langaCcv;
    return c.CcvInColt ? langaCcv : celalalt;
}

enum TOrientare {  // when a bar of a shape counts as level or plumb
    orLa1mm,       // its ends differ by at most 1 mm
    orDreptLa1mm,  // and both are cut square
    orDreptStrict, // the same within 0.1 mm
};
enum TPotrivire {     // how a fastening's list of profiles names the one met
    poCod,            // by its code in any letter case
    poCodSauVarianta, // also as "code;variant"
    poCodExact,
};

struct TRegula {
    int Numar;
    TOrientare Orientare;
    double TolerantaPartener; // mm by which the bar in line may lean
    int PeCcv;                // the kind of an end on a sash
    bool CuPrag;              // an end on a threshold has its own kind
    int (*PeBandou)(const TCapatPeBandou&);
    int OblicPeBandou; // the same for a slanted bar; 0: the rule leaves slanted bars without a kind
    TPotrivire Potrivire = poCod;
    bool CuSudura = false; // it takes false mullions too, and gives welded bars their own kind
};

// Rules 5, 10 and 99 have steps of their own. Under 99 the user chose for end 1 and end 2 of the bar's axis.
constexpr int RegulaAlegeriiUtilizatorului = 99;
using C = const TCapatPeBandou&;
const TRegula Reguli[] = {
    {1, orDreptStrict, 1, 2, true, [](C c) { return c.InToc && c.Partener != 1 ? 1 : 2; }, 2},
    {2, orLa1mm, 1, 2, false, [](C c) { return c.InToc && c.Partener.value_or(0) <= 0 ? 1 : 2; }, 0},
    {3, orLa1mm, 1, 2, false, [](C) { return 2; }, 0},
    {4, orLa1mm, 1, 1, false, [](C c) { return c.Partener == 1 ? 2 : 1; }, 0},
    {6, orDreptStrict, 0.1, 2, true, [](C c) { return c.Partener == 1 ? 2 : 1; }, 2},
    {7, orDreptLa1mm, 1, 2, true, [](C) { return 2; }, 2, poCodSauVarianta},
    {8, orDreptLa1mm, 1, 2, true, [](C) { return 1; }, 1},
    {9, orDreptLa1mm, 1, 2, false, [](C c) { return c.Partener == 2 ? 1 : 2; }, 2},
    {11, orDreptLa1mm, 0.1, 2, true, [](C c) { return c.Partener == 1 ? 2 : 1; }, 2},
    {12, orDreptLa1mm, 1, 1, true, [](C) { return 2; }, 2},
    {20, orDreptStrict, 0.1, 2, true, [](C c) { return Alternat(c, 5, 6); }, 6, poCodExact, true},
    {21, orDreptStrict, 0.1, 2, true, [](C c) { return Alternat(c, 6, 7); }, 6, poCodExact, true},
};

bool TaiatDrept(const TImpartLat& bandou, int capat) {
    return capat == 1 ? bandou.Unghi1TaiereEste90sau270(0.1) : bandou.Unghi2TaiereEste90sau270(0.1);
}

TPozitieProfil Directie(const TImpartLat& bandou, TOrientare orientare) {
    if (orientare != orLa1mm && !(TaiatDrept(bandou, 1) && TaiatDrept(bandou, 2))) return ppDIAGONAL;
    return DirectieBandou(bandou, orientare == orDreptStrict ? 0.1 : 1);
}

TPozitieProfil Directie(const TBandou& bandou, TOrientare orientare) {
    const TImpartLat* peForma = bandou.PeForma();
    return peForma ? Directie(*peForma, orientare) : bandou.Directie(1);
}

// Returns the direction by which the bar's rule told its ends apart.
TPozitieProfil DirectiaRegulii(const TImpartLat& bandou) {
    const int numar = bandou.Profil.UltimaRegulaPrindereBandou;
    if (numar == RegulaAlegeriiUtilizatorului) return ppDIAGONAL;
    if (const auto regula = std::ranges::find(Reguli, numar, &TRegula::Numar); regula != std::end(Reguli))
        return Directie(bandou, regula->Orientare);
    // Order files do not store the rule. A slanted cut tells that it was one of those that take a slanted bar by its
    // axis.
    const bool taiatOblic = bandou.Profil.TipPrindere1 == TaiatOblic || bandou.Profil.TipPrindere2 == TaiatOblic;
    return taiatOblic ? ppDIAGONAL : Directie(bandou, orLa1mm);
}

// ---- The table of fastenings ----

struct TPrindere {
    int Tip;
    QStringList Profile; // that the end may meet; none: any
    QString Cod, CodInlocuireBnd;
    double C_Otel, C_Bandou;
};
using TPrinderi = std::vector<TPrindere>;

// By their lists of profiles, descending: rows for any profile come last.
TPrinderi CitestePrinderile(const TField& blob) {
    TPrinderi prinderi;
    const auto tabel = CDSDinCampBlob(blob);
    if (!tabel) return prinderi;
    const QString profile = u"Profile"_s;
    tabel->KS_AddIndex(profile, profile, {ixDescending}, {});
    tabel->SetIndexName(profile);
    const TField& tip = tabel->FieldByName(u"TipPrindere"_s);
    for (tabel->First(); !tabel->Eof(); tabel->Next())
        if (!tip.IsNull())
            prinderi.push_back({tip.AsInteger(),
                                ImparteTextInLista(ValoareCampText(*tabel, profile), u',', true).ToQStringList(),
                                ValoareCampText(*tabel, u"Cod"_s), CitesteCampText(*tabel, u"CodInlocuireBnd"_s),
                                CitesteCampFloat(*tabel, u"C_Otel"_s, 0), CitesteCampFloat(*tabel, u"C_Bandou"_s, 0)});
    return prinderi;
}

const TPrindere* CautaPrindere(const TPrinderi& prinderi, int tip, TPotrivire potrivire, const QString& cod,
                               const QString& varianta = {}) {
    const auto gasita = std::ranges::find_if(prinderi, [&](const TPrindere& prindere) {
        if (prindere.Tip != tip) return false;
        if (prindere.Profile.isEmpty()) return true;
        if (potrivire == poCodExact) return prindere.Profile.contains(TrimText(cod));
        return prindere.Profile.contains(cod, Qt::CaseInsensitive) ||
               (potrivire == poCodSauVarianta &&
                prindere.Profile.contains(QString(cod + u';' + varianta), Qt::CaseInsensitive));
    });
    return gasita == prinderi.end() ? nullptr : &*gasita;
}

// Writes the fastening of one end. Without one the kind is 0, and an end that was fastened before (until the bar was
// bent, or met another profile) gets the profile's own allowances back.
void ScrieCapatul(TProfil& profil, int capat, const TPrindere* prindere, double C_BandouAlProfilului) {
    int& tip = capat == 1 ? profil.TipPrindere1 : profil.TipPrindere2;
    QString& cod = capat == 1 ? profil.CodPrindere1 : profil.CodPrindere2;
    const bool eraPrins = tip != 0 || !cod.isEmpty();
    tip = prindere ? prindere->Tip : 0;
    if (!prindere && !eraPrins) return;
    cod = prindere ? prindere->Cod : QString();
    (capat == 1 ? profil.C_Otel1 : profil.C_Otel2) = prindere ? prindere->C_Otel : profil.C_Otel;
    (capat == 1 ? profil.C_Bandou1 : profil.C_Bandou2) = prindere ? prindere->C_Bandou : C_BandouAlProfilului;
}

bool PrindereBandouModificata(const TProfil& a, const TProfil& b) {
    const auto prinderea = [](const TProfil& p) {
        return std::tie(p.TipPrindere1, p.TipPrindere2, p.CodPrindere1, p.CodPrindere2, p.C_Otel1, p.C_Otel2,
                        p.C_Bandou1, p.C_Bandou2);
    };
    return prinderea(a) != prinderea(b);
}

// Only a rectangular window is marked as modified by it.
void ScrieDacaDifera(const TBandou& bandou, const TProfil& nou) {
    if (!PrindereBandouModificata(nou, bandou.Profil())) return;
    if (TImpartLat* peForma = bandou.PeForma())
        peForma->Profil = nou;
    else
        bandou.Ochi.SetProfilTeuri(bandou.Index, nou);
}

// ---- One run over a window ----

class TPrindereBandouri {
public:
    TPrindereBandouri(TFunctiiNV& functii, TFereastraUsa& fer, TDataSet& cdsProfile, IGenericProgressBar* progres)
        : FFunctii(functii), FFer(fer), FProfile(cdsProfile), FProgres(progres) {}

    void Aplica();

private:
    std::optional<int> CitesteRegula(const TBandou& bandou); // leaves the profile table on the bar's row
    const TPrinderi& Prinderi();                             // of that row
    double C_Bandou() const { return CitesteCampFloat(FProfile, u"C_Bandou"_s, 0); }
    bool EsteBandou(const TProfil& profil, bool siStulp = false) const;

    void AplicaRegula(const TRegula& regula, const TBandou& bandou);
    int TipCapat(const TRegula& regula, const TBandou& bandou, TPozitieProfil directie, int capat) const;
    bool CapatPePrag(const TBandou& bandou, TPozitieProfil directie, int capat) const;
    bool SeSudeazaPeLinie(const TBandou& bandou, TPozitieProfil directie);
    std::optional<int> TipPrindereBandouColiniar(const TBandou& bandou, TPozitieProfil directie, int capat,
                                                 double toleranta) const;
    bool CcvInColt(const TBandou& bandou, TPozitieProfil directie, int capat) const;

    void Logica5_PrindereBandou(const TBandou& bandou);
    void IntreabaDacaSeSudeaza();
    bool SeSudeazaCuRegula5(const TBandou& bandou) const;
    bool BandouFaraCcvDeschisPeEl(const TProfil& bandou) const;
    bool InlocuiesteProfilul(TProfil& profil, const QString& cod);
    void Logica10_PrindereBandou(const TBandou& bandou) const;
    void Logica99_PrindereBandou(const TBandou& bandou);

    TFunctiiNV& FFunctii;
    TFereastraUsa& FFer;
    TDataSet& FProfile;
    IGenericProgressBar* const FProgres;
    std::vector<TBandou> FBandouri;           // of the whole window
    TListeBandouri FSudabile;                 // by the welding line
    std::map<TBookmark, TPrinderi> FPrinderi; // by the profile's row
    int FSudateCuRegula5 = 0;
};

void TPrindereBandouri::Aplica() {
    for (TOchi* ochi : FFer.FOchiuri)
        for (const TBandou& bandou : BandourileOchiului(*ochi)) FBandouri.push_back(bandou);
    if (FBandouri.empty()) return;
    FSudabile = FFunctii.CautaBandouriSudabileConformSetariCNC(FFer);

    // Rule 20 alternates anew at every run, so no bar may find an old kind on its partner.
    for (const TBandou& bandou : FBandouri)
        if (CitesteRegula(bandou) == 20) bandou.Profil().TipPrindere1 = bandou.Profil().TipPrindere2 = 0;

    for (const TBandou& bandou : FBandouri) {
        const int numar = CitesteRegula(bandou).value_or(0);
        if (const auto regula = std::ranges::find(Reguli, numar, &TRegula::Numar); regula != std::end(Reguli))
            AplicaRegula(*regula, bandou);
        else if (numar == 5)
            Logica5_PrindereBandou(bandou);
        else if (numar == 10)
            Logica10_PrindereBandou(bandou);
        else if (numar == RegulaAlegeriiUtilizatorului)
            Logica99_PrindereBandou(bandou);
    }
}

std::optional<int> TPrindereBandouri::CitesteRegula(const TBandou& bandou) {
    TProfil& profil = bandou.Profil();
    if (!FProfile.FindKey({profil.Cod, profil.Varianta})) return {};
    return profil.UltimaRegulaPrindereBandou = ValoareCampInt(FProfile, u"RegulaPrindereBandou"_s);
}

const TPrinderi& TPrindereBandouri::Prinderi() {
    const auto [intrare, noua] = FPrinderi.try_emplace(FProfile.GetBookmark());
    if (noua) intrare->second = CitestePrinderile(FProfile.FieldByName(u"PrindereBandou"_s));
    return intrare->second;
}

bool TPrindereBandouri::EsteBandou(const TProfil& profil, bool siStulp) const {
    return FFunctii.RO_ProfilBandou(profil.TipProfilConsDeb) ||
           (siStulp && FFunctii.RO_ProfilStulp(profil.TipProfilConsDeb));
}

// ---- The rules of the table ----

void TPrindereBandouri::AplicaRegula(const TRegula& regula, const TBandou& bandou) {
    TProfil profil = bandou.Profil();
    if (!EsteBandou(profil, regula.CuSudura)) return;
    const TPozitieProfil directie = Directie(bandou, regula.Orientare);
    const bool sudat = regula.CuSudura && SeSudeazaPeLinie(bandou, directie);
    for (int capat : {1, 2}) {
        const int tip = !sudat                                 ? TipCapat(regula, bandou, directie, capat)
                        : CapatPePrag(bandou, directie, capat) ? PePrag
                                                               : SudatPeLinie;
        const TProfil& intalnit = bandou.ProfilLaCapat(capat, directie);
        const QString varianta = directie == ppDIAGONAL ? QString() : intalnit.Varianta;
        ScrieCapatul(profil, capat, CautaPrindere(Prinderi(), tip, regula.Potrivire, intalnit.Cod, varianta),
                     C_Bandou());
    }
    ScrieDacaDifera(bandou, profil);
}

int TPrindereBandouri::TipCapat(const TRegula& regula, const TBandou& bandou, TPozitieProfil directie,
                                int capat) const {
    const bool oblic = directie == ppDIAGONAL;
    if (oblic && regula.OblicPeBandou == 0) return 0;
    if (oblic && !TaiatDrept(*bandou.PeForma(), capat)) return TaiatOblic;
    const QString& intalnit = bandou.ProfilLaCapat(capat, directie).TipProfilConsDeb;
    if (FFunctii.RO_ProfilToc(intalnit)) return PeToc;
    if (FFunctii.RO_ProfilCcv(intalnit)) return regula.PeCcv;
    if (regula.CuPrag && CapatPePrag(bandou, directie, capat)) return PePrag;
    if (oblic) return regula.OblicPeBandou;
    return regula.PeBandou({bandou.Ochi.EOchiInToc(),
                            TipPrindereBandouColiniar(bandou, directie, capat, regula.TolerantaPartener),
                            regula.CuSudura && CcvInColt(bandou, directie, capat)});
}

// A ring made of the threshold's profile all around has no threshold.
bool TPrindereBandouri::CapatPePrag(const TBandou& bandou, TPozitieProfil directie, int capat) const {
    if (directie == ppORIZONTAL || (directie == ppVERTICAL && capat == 1)) return false;
    const TProfil& intalnit = bandou.ProfilLaCapat(capat, directie);
    const TProfil& altul = directie == ppVERTICAL ? *bandou.Ochi.PProfilSus()
                                                  : bandou.PeForma()->LatInt(TNumarLatInt(capat))->FLDr->FProfil;
    return FFunctii.RO_ProfilPrag(intalnit.TipProfilConsDeb) && intalnit.Cod != altul.Cod;
}

bool TPrindereBandouri::SeSudeazaPeLinie(const TBandou& bandou, TPozitieProfil directie) {
    const auto esteEl = [&](const TBandouSelectat& b) {
        return FFer.GetOchiuri(b.IndexOchi) == &bandou.Ochi && b.IndexBandou == bandou.Index;
    };
    return directie != ppDIAGONAL && std::ranges::any_of(FSudabile.Lista(directie), esteEl) &&
           bandou.Ochi.RamaInCareEste()->FOchi->EsteDreptunghi() &&
           std::ranges::count(Prinderi(), SudatPeLinie, &TPrindere::Tip) > 0;
}

// The partner is the first bar of the same direction that ends on the same profile nearer than twice its own width.
std::optional<int> TPrindereBandouri::TipPrindereBandouColiniar(const TBandou& bandou, TPozitieProfil directie,
                                                                int capat, double toleranta) const {
    const int idIntalnit = bandou.ProfilLaCapat(capat, directie).IDUnicProfil;
    for (const TBandou& altul : FBandouri) {
        const TProfil& profil = altul.Profil();
        if (profil.IDUnicProfil == bandou.Profil().IDUnicProfil || !EsteBandou(profil) ||
            altul.Directie(toleranta) != directie || !altul.Ochi.FormaEsteDreptunghi())
            continue;
        const bool peAcelasi = altul.ProfilLaCapat(1, directie).IDUnicProfil == idIntalnit ||
                               altul.ProfilLaCapat(2, directie).IDUnicProfil == idIntalnit;
        if (peAcelasi && 2 * profil.C_Total > std::abs(bandou.Cota(directie) - altul.Cota(directie)))
            return capat == 1 ? profil.TipPrindere2 : profil.TipPrindere1;
    }
    return {};
}

// Looks on both sides of the bar, in the corners that it forms at its other end.
bool TPrindereBandouri::CcvInColt(const TBandou& bandou, TPozitieProfil directie, int capat) const {
    const auto areCcv = [](TOchi* ochi, TRama* (TOchi::*colt)()) { return ochi && (ochi->*colt)(); };
    const int id = bandou.Profil().IDUnicProfil;
    if (directie == ppORIZONTAL)
        return areCcv(FFer.OchiSusBandou(id), capat == 1 ? &TOchi::RamaColtJosSt : &TOchi::RamaColtJosDr) ||
               areCcv(FFer.OchiJosBandou(id), capat == 1 ? &TOchi::RamaColtSusSt : &TOchi::RamaColtSusDr);
    return areCcv(FFer.OchiStBandou(id), capat == 1 ? &TOchi::RamaColtJosDr : &TOchi::RamaColtSusDr) ||
           areCcv(FFer.OchiDrBandou(id), capat == 1 ? &TOchi::RamaColtJosSt : &TOchi::RamaColtSusSt);
}

// ---- Rule 5: one mullion of a window is welded, and a fastening may replace the bar's profile ----

void TPrindereBandouri::Logica5_PrindereBandou(const TBandou& bandou) {
    if (FFer.FVarNV->swIntreabaDacaSeSudeazaBandouri) IntreabaDacaSeSudeaza();
    TProfil profil = bandou.Profil();
    if (!EsteBandou(profil)) return;
    const TPozitieProfil directie = Directie(bandou, orLa1mm);
    const bool sudat = directie == ppVERTICAL && SeSudeazaCuRegula5(bandou);
    FSudateCuRegula5 += sudat;
    const int tip = sudat ? SudatCuRegula5 : directie == ppDIAGONAL ? 0 : PeToc;

    const TPrinderi& prinderi = Prinderi();
    const double adaus = C_Bandou();
    for (int capat : {1, 2}) {
        // Both ends of a welded mullion take the fastening of its top.
        const TPrindere* prindere =
            CautaPrindere(prinderi, tip, poCod, bandou.ProfilLaCapat(sudat ? 1 : capat, directie).Cod);
        ScrieCapatul(profil, capat, prindere, adaus);
        if (!prindere || prindere->CodInlocuireBnd.isEmpty() || (sudat && capat == 2)) continue;
        const bool inCatalog = InlocuiesteProfilul(profil, prindere->CodInlocuireBnd);
        if (capat == 1 && (sudat || inCatalog))
            FFer.SchimbaSuperficialCodProfilPesteTot(profil.IDUnicProfil, profil.Cod, profil.CodOtel,
                                                     profil.FuncDXFOtel);
    }
    ScrieDacaDifera(bandou, profil);
}

void TPrindereBandouri::IntreabaDacaSeSudeaza() {
    if (FProgres) FProgres->HidePB();
    FFunctii.swLogica5_SeSudeazaBandouri =
        FFer.FNVEng->MessageDlg(u"        Cu sudura montanti ?        "_s, mtConfirmation, {mbOK, mbCancel});
    FFer.FVarNV->swIntreabaDacaSeSudeazaBandouri = false;
    if (FProgres) FProgres->ShowPB();
}

bool TPrindereBandouri::SeSudeazaCuRegula5(const TBandou& bandou) const {
    constexpr double inaltimeMaxima = 1500, latimeLimita = 3000;
    TOchi& ochi = bandou.Ochi;
    return FFunctii.swLogica5_SeSudeazaBandouri && FSudateCuRegula5 < 1 &&
           FFunctii.RO_ProfilToc(ochi.PProfilSus()->TipProfilConsDeb) &&
           FFunctii.RO_ProfilToc(ochi.PProfilJos()->TipProfilConsDeb) && ochi.FHeight <= inaltimeMaxima &&
           FFer.Toc()->Width() < latimeLimita && BandouFaraCcvDeschisPeEl(bandou.Profil());
}

// No sash has its hinges on the bar.
bool TPrindereBandouri::BandouFaraCcvDeschisPeEl(const TProfil& bandou) const {
    return std::ranges::none_of(FFer.FOchiuri, [&](TOchi* ochi) {
        if (!ochi->FRama) return false;
        const QString& cod = ochi->FFeronerie[0];
        const QString dinInterior = ochi->DeschidereInterior() ? cod : FFunctii.DeschidereOpusa_RO(cod);
        return ((dinInterior == u"OBD" || dinInterior == u"OD") &&
                ochi->PProfilDr()->IDUnicProfil == bandou.IDUnicProfil) ||
               ((dinInterior == u"OBS" || dinInterior == u"OS") &&
                ochi->PProfilSt()->IDUnicProfil == bandou.IDUnicProfil);
    });
}

// Gives the record the code, and the first steel of that profile. Returns whether the catalogue has the profile.
bool TPrindereBandouri::InlocuiesteProfilul(TProfil& profil, const QString& cod) {
    profil.Cod = cod;
    if (!FProfile.FindKey({cod, profil.Varianta})) return false;
    if (const QString armaturi = ValoareCampText(FProfile, u"Armaturi"_s); !armaturi.isEmpty())
        profil.SetCodOtelCuFunctieDXF(ListaDinText(armaturi).ToQStringList().value(0));
    return true;
}

// ---- Rule 10: one kind without a table. Rule 99: the kinds that the user chose ----

void TPrindereBandouri::Logica10_PrindereBandou(const TBandou& bandou) const {
    TProfil profil = bandou.Profil();
    if (!EsteBandou(profil)) return;
    profil.TipPrindere1 = profil.TipPrindere2 = Fix;
    ScrieDacaDifera(bandou, profil);
}

// Only bars of shapes have such a choice.
void TPrindereBandouri::Logica99_PrindereBandou(const TBandou& bandou) {
    TProfil profil = bandou.Profil();
    if (!bandou.PeForma() || !EsteBandou(profil, true)) return;
    for (int capat : {1, 2}) {
        const int ales = capat == 1 ? profil.TipPrindere1 : profil.TipPrindere2;
        ScrieCapatul(profil, capat,
                     CautaPrindere(Prinderi(), ales == 0 ? PeToc : ales, poCodExact,
                                   bandou.ProfilLaCapat(capat, ppDIAGONAL).Cod),
                     C_Bandou());
    }
    ScrieDacaDifera(bandou, profil);
}

} // namespace

bool CapeteInversateFataDeAx(const TImpartLat& bandou) {
    switch (DirectiaRegulii(bandou)) {
    case ppVERTICAL: return bandou.Y1 > bandou.Y2;
    case ppORIZONTAL: return bandou.X1 < bandou.X2;
    default: return false;
    }
}

void TFunctiiNV::AplicaLogica_PrindereBandou(TFereastraUsa& fer, TDataSet& cdsProfile, IGenericProgressBar* prog) {
    TPrindereBandouri(*this, fer, cdsProfile, prog).Aplica();
}

void TFunctiiNV::AplicaLogica_PrindereBandouCuSetariDinBazaDate(TFereastraUsa& fer, TDataSet* cdsProfile,
                                                                IGenericProgressBar* prog) {
    const TCustomComandaCFU* comanda = fer.ParinteCustomComanda();
    if (!FNVEng->BazaDateDisponibila() || (comanda && comanda->FTipDeschidereCFU != tdcfuComplet)) return;
    const auto reseteaza = qScopeGuard([this] { FVarNV->Reset_SetariCNC_Sudura(); });
    Tab().RedeschideTabele(false, {tabSetariOptiPtConsum});
    TDataSet& setari = Tab().cdsSetariOptiPtConsum;
    if (setari.Active() && setari.Locate(u"Serie"_s, fer.FSerieProfile))
        FVarNV->Set_SetariCNC_Sudura(&setari);
    else
        FVarNV->Reset_SetariCNC_Sudura();

    if (!cdsProfile) {
        Tab().SeteazaSerie(fer.FSerieProfile, {tabProfile});
        cdsProfile = &Tab().cdsProfile;
    }
    if (cdsProfile->Active()) AplicaLogica_PrindereBandou(fer, *cdsProfile, prog);
}
