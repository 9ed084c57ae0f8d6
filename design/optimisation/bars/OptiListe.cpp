// Prepares a run: one list for each profile code, colour and suffix of the cutting dimensions and for each steel, as far as
// the machine cuts them and the stock has them.
#include "design/optimisation/bars/OptiProfile.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/ListeTexte.h"
#include "containers/NVTrsStringsV2.h"
#include "containers/TraducereDate.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/DateLoc.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/optimisation/bars/PiesaDinRand.h"
#include "design/reports/tables/DateList.h"

#include <set>

namespace {

constexpr int DreptStoc = 18, DreptSetari = 19; // of a user: to change the stock, the settings of profiles

// The machine's switch for each kind of profile, by the kind's number.
const QString ComutatoareTip[] = {
    u"OptiPrToateCelelalte"_s, u"OptiPrToc"_s,   u"OptiPrPrag"_s,    u"OptiPrCercevea"_s,
    u"OptiPrBandou"_s,         u"OptiPrStulp"_s, u"OptiPrOtel"_s,    u"OptiPrLacrimar"_s,
    u"OptiPrAdausToc"_s,       u"OptiPrLeg"_s,   u"OptiPrBagheta"_s, u"OptiPrSupBagheta"_s};

// ListaProfilului walks this table and copies each column into its member, so another plain text
// column needs only a new row here.
const std::pair<QString, QString TListaProfile::*> TexteleProfilului[] = {
    {u"CodP"_s, &TListaProfile::Cod},
    {u"SufixCodP"_s, &TListaProfile::SufixCod},
    {u"CodMasina"_s, &TListaProfile::CodMasina},
    {u"DenP"_s, &TListaProfile::Denumire},
    {u"CuloareIntP"_s, &TListaProfile::CuloareInt},
    {u"CuloareExtP"_s, &TListaProfile::CuloareExt},
    {u"CatCuloareP"_s, &TListaProfile::CategorieCuloare},
    {u"CodCuloareP"_s, &TListaProfile::CodCuloare},
    {u"DenCuloareP"_s, &TListaProfile::DenCuloare},
    {u"CodCuloareAfisata"_s, &TListaProfile::CodCuloareAfisata},
    {u"CuloareAfisata"_s, &TListaProfile::CuloareAfisata},
    {u"RO_TipProfil"_s, &TListaProfile::TipProfil},
};

bool SeOptimizeazaPtConsum(int tip) { return tip == tacOptiPtConsum || tip == tacOptiPtConsum_Manual; }

// Identifies one list in FIndexInListaProfile and one refusal in FRefuzate. Steels have no colour,
// so a steel and a colourless profile with the same code and suffix give the same key and share
// one list.
struct TCheie {
    QString Cod, Culoare, Sufix;
    bool operator<(const TCheie& alta) const {
        return std::tie(Cod, Culoare, Sufix) < std::tie(alta.Cod, alta.Culoare, alta.Sufix);
    }
};

// Where a row names a profile or one of its steels.
struct TCampuriCheie {
    // The pointers belong to the row table and follow its cursor, so Citeste gives the key of
    // whichever row is current at the call. Culoare is null for steels and then reads as empty
    // text.
    const TField *Cod, *Culoare, *Sufix;
    TCheie Citeste() const { return {Cod->AsString(), Culoare ? Culoare->AsString() : QString(), Sufix->AsString()}; }
};

} // namespace

// Lives for one call of TOptiProfile::Initializeaza and turns the rows of the cutting table into
// lists. Its methods talk through the cursors of FRand and FStoc: the row being visited supplies
// the texts, and AreStoc leaves the stock on the profile that Adauga then reads.
// StergeOtelulProfilelorExcluse has to run before ConstruiesteListaProfile, because a cleared
// steel code is what keeps such a steel from getting a list.
class TConstructieListe {
public:
    explicit TConstructieListe(TOptiProfile& opti);

    void StergeOtelulProfilelorExcluse();
    void ConstruiesteListaProfile();

private:
    QString Text(const QString& camp) const { return ValoareCampText(FRand, camp); }
    int Intreg(const QString& camp) const { return ValoareCampInt(FRand, camp); }
    bool ExistaInListaProfile(const TCheie& cheie) const { return FIndexInListaProfile.contains(cheie); }
    // A refused key still counts as new, so each later row with it is tried again.
    bool EsteNoua(const TCheie& cheie) const { return !cheie.Cod.isEmpty() && !ExistaInListaProfile(cheie); }
    bool TipSeOptimizeazaPeMasina(TTipProfilSimplu tip) const;
    bool GrupaAdmisaDeMasina(const QString& cod, const QString& culoare) const;

    void CautaProfilul();
    void CautaOtelul(int slot);
    TListaProfile ListaProfilului() const;
    TListaProfile ListaOtelului(const TCheie& cheie, int slot) const;
    std::set<int> LungimiDinCatalog(const QStringList& campuri) const;
    bool AreStoc(const TCheie& cheie, const TListaProfile& lista, const std::set<int>& lungimi);
    bool LipsescBare(const std::set<int>& lungimi) const;
    void CompleteazaStocul(const TListaProfile& lista, const std::set<int>& lungimi);
    bool AreSetari(const TCheie& cheie) const;
    void Refuza(const TCheie& cheie, QStringList& lista, const QString& linie);
    TListaProfile& Adauga(const TCheie& cheie, TListaProfile lista);

    void StergeRanduriFaraListaProfile();
    void RenumeroteazaIdSertare();

    TOptiProfile& FOpti;
    const TNVTrsStringsV2& FRS;
    TKSClientDataSet& FRand;
    TSqlTable& FStoc;
    const TDataSet* const FMasina;
    const bool FInAtrium;
    // Initialised from FRand, so it must stay declared after it: members are built in the order of
    // their declaration.
    const TCampuriCheie FProfil;
    std::vector<TCampuriCheie> FOteluri;
    // Holds positions in ListaProfile. They are right as long as lists are only appended, so
    // nothing may look a key up after the final erase in ConstruiesteListaProfile.
    std::map<TCheie, std::size_t> FIndexInListaProfile;
    std::set<TCheie> FRefuzate;
};

void TOptiProfile::Initializeaza() {
    TConstructieListe constructie(*this);
    // The filter goes off first, so that the steel of rows hidden by an earlier filter is cleared
    // as well.
    FDateList.cdsDimDebGen.SetFiltered(false);
    if (!swOptiPtConsum()) constructie.StergeOtelulProfilelorExcluse();
    FiltruProfileDinTabelDebitare();
    FDateLoc.SeteazaTabel_StocProfile(NrStoc());
    FDateLoc.SeteazaTabel_StocProfileResturi(NrStocEfectivResturi());
    SeteazaFiltruStocProfileComplet();
    for (TSqlTable* tabel : TabeleleStocului()) {
        tabel->Open();
        // LipsescBare compares the lengths in row order with an ascending set, so rows with the
        // same Bara have to come by length.
        tabel->SetIndexFieldNames(u"Bara;Lung"_s);
    }
    constructie.ConstruiesteListaProfile();
    FiltruProfileDinListaProfile();
    // AreStoc narrowed the stock tables to one profile after another, so the filter over the full
    // stock is set a second time.
    SeteazaFiltruStocProfileComplet();
}

TConstructieListe::TConstructieListe(TOptiProfile& opti)
    : FOpti(opti), FRS(opti.FRS), FRand(opti.FDateList.cdsDimDebGen), FStoc(opti.FDateLoc.utStocProfile),
      FMasina(opti.uqSetariCNC()),
      FInAtrium(opti.swOptiPtConsumInAtrium()), FProfil{&FRand.FieldByName(u"CodP"_s),
                                                        &FRand.FieldByName(u"CuloareP"_s),
                                                        &FRand.FieldByName(u"SufixCodP"_s)} {
    // Each slot has its own numbered columns. FOteluri is filled in slot order because CautaOtelul
    // uses the slot as its index.
    for (int i = 0; i < NrSloturiOtel; ++i)
        FOteluri.push_back(
            {&FRand.FieldByName(CampOtel(u"CodO"_s, i)), nullptr, &FRand.FieldByName(CampOtel(u"SufixCodO"_s, i))});
}

// ---- What the machine cuts ----

void TConstructieListe::StergeOtelulProfilelorExcluse() {
    if (!FMasina) return;
    const int excludere = ValoareCampInt(*FMasina, u"ExcludereProfile"_s);
    const TField& tip = FRand.FieldByName(u"TipProfilSimplu"_s);
    for (const TBookmark rand : FRand.VisibleRows()) {
        FRand.GotoBookmark(rand);
        if (!ExcludereProfilDupaTip(excludere, TTipProfilSimplu(tip.AsInteger()))) continue;
        FRand.Edit();
        // Only the steel leaves the row; the profile stays and can still get its list. CautaOtelul
        // skips a slot whose code is empty.
        for (int i = 0; i < NrSloturiOtel; ++i) {
            ScrieCampText(FRand, CampOtel(u"CodO"_s, i), u""_s);
            for (const auto nume :
                 {NumeCampAjustareOA, NumeCampAjustareOB, NumeCampImpartPrInDebLaBaraO, NumeCampBucatiDebO})
                if (TField* camp = FRand.FindField(nume(i))) camp->Clear();
        }
        FRand.FieldByName(u"LungO"_s).SetAsFloat(0);
        FRand.FieldByName(u"LungO_Nerotunjit"_s).SetAsFloat(0);
        FRand.Post();
    }
}

bool TConstructieListe::TipSeOptimizeazaPeMasina(TTipProfilSimplu tip) const {
    const auto numar = std::size_t(tip);
    // Without a machine, or for consumption in Atrium, every kind is cut. A number beyond the
    // table uses the switch at index 0, and so does a negative one, since the conversion to size_t
    // makes it huge: 5 reads OptiPrStulp, while 12 and -1 read OptiPrToateCelelalte.
    return !FMasina || FInAtrium ||
           ValoareCampBool(*FMasina, ComutatoareTip[numar < std::size(ComutatoareTip) ? numar : 0]);
}

// Refuses a code only when the machine names groups, the profile has settings, and their group is
// not among those named. No groups or no settings means admitted. The successful Locate also
// places the settings on the row from which the last line reads the group. An empty colour is
// tried a second time as null, because the two differ in a search.
bool TConstructieListe::GrupaAdmisaDeMasina(const QString& cod, const QString& culoare) const {
    if (cod.isEmpty()) return false;
    if (FOpti.swOptiPtConsum() || !FMasina) return true;
    TStringList grupe;
    grupe.SetText(ValoareCampText(*FMasina, u"Grupe"_s).trimmed());
    TDataSet& setari = FOpti.FuqSetariOptiPr;
    const QString cheie = u"Cod;Culoare"_s;
    if (grupe.IsEmpty() ||
        !(setari.Locate(cheie, {cod, culoare}) || (culoare.isEmpty() && setari.Locate(cheie, {cod, QVariant()}))))
        return true;
    return grupe.IndexOf(ValoareCampText(setari, u"Grupare"_s)) >= 0;
}

// ---- The lists ----

void TConstructieListe::ConstruiesteListaProfile() {
    FOpti.ListaProfile.clear();
    FRand.SetIndexFieldNames(u"CodP;CuloareP;SufixCodP;TipProfilSimplu"_s);
    // Profiles take a full pass before steels, so all their lists come first. The first row of a
    // key that passes the checks supplies the texts of its list.
    for (FRand.First(); !FRand.Eof(); FRand.Next()) CautaProfilul();
    FRand.MergeChangeLog();
    if (TipSeOptimizeazaPeMasina(TTipProfilSimplu::Otel))
        for (FRand.First(); !FRand.Eof(); FRand.Next())
            for (int slot = 0; slot < NrSloturiOtel; ++slot) CautaOtelul(slot);
    // Rows without a list go before the renumbering; otherwise their numbers would be counted and
    // leave gaps.
    if (FOpti.FSetariCNC.ReorganizareSertar) {
        StergeRanduriFaraListaProfile();
        RenumeroteazaIdSertare();
    }
    FOpti.CitesteSetariOptiProfile();
    // Last, because erasing shifts the positions kept in FIndexInListaProfile.
    std::erase_if(FOpti.ListaProfile,
                  [&](const TListaProfile& lista) { return !GrupaAdmisaDeMasina(lista.Cod, lista.CuloareCompleta()); });
}

void TConstructieListe::CautaProfilul() {
    const TCheie cheie = FProfil.Citeste();
    if (!EsteNoua(cheie)) return;
    const TListaProfile lista = ListaProfilului();
    // A kind that is not cut here is no error, so it is passed over without a message, unlike
    // missing stock or settings.
    if (!TipSeOptimizeazaPeMasina(lista.TipProfilSimplu) || FOpti.FFunctiiNV.RO_ProfilTipX(lista.TipProfil)) return;

    const QString linie = uR"(%1 "%2", %3 "%4"  %5 "%6"  %7 "%8")"_s.arg(FRS.rsNC_Cod, cheie.Cod, FRS.rsNC_SufixCod,
                                                                         cheie.Sufix, FRS.rsNC_Culoare, cheie.Culoare,
                                                                         FRS.rsNC_Denumire, lista.Denumire);
    const std::set<int> lungimi =
        LungimiDinCatalog({u"LungBara"_s, u"LungBara2"_s, u"LungBara3"_s, u"LungBara4"_s, u"LungBara5"_s});
    // Comes before the consumption check, so the stock may be filled, or the profile reported,
    // even when no list follows.
    if (!AreStoc(cheie, lista, lungimi))
        return Refuza(cheie, FOpti.FListaPrInexInStoc,
                      lungimi.empty() ? FRS.rsNC_LungBara + u" = 0,  "_s + linie : linie);
    if (FInAtrium && !SeOptimizeazaPtConsum(lista.OptiPtConsum)) return;
    if (!FInAtrium && !AreSetari(cheie)) return Refuza(cheie, FOpti.FListaPrInexInSetari, linie);

    // The reference points into ListaProfile and holds only until the next list is added. The
    // translation has to follow Adauga, which overwrites the name.
    QString& denumire = Adauga(cheie, lista).Denumire;
    if (FOpti.FNVEng.SetariNV()->ConsumSiOferta_cbxTraduceConsumSiDebitare)
        denumire = FOpti.FNVEng.TradDate()->TraduceGenerala(denumire);
}

void TConstructieListe::CautaOtelul(int slot) {
    const TCheie cheie = FOteluri[slot].Citeste();
    // In Atrium a slot not meant for consumption neither creates a list nor changes one that
    // another row created.
    if (cheie.Cod.isEmpty() || (FInAtrium && !SeOptimizeazaPtConsum(Intreg(CampOtel(u"OptiPtConsumO"_s, slot)))))
        return;
    if (EsteNoua(cheie)) {
        const TListaProfile lista = ListaOtelului(cheie, slot);
        const QString linie = uR"(%1 "%2", %3 "" %4 "%5")"_s.arg(FRS.rsNC_Cod, cheie.Cod, FRS.rsNC_Culoare,
                                                                 FRS.rsNC_Denumire, lista.Denumire);
        const std::set<int> lungimi = LungimiDinCatalog(
            {CampOtel(u"LungBaraO"_s, slot), CampOtel(u"LungBara2O"_s, slot), CampOtel(u"LungBara3O"_s, slot)});
        if (!AreStoc(cheie, lista, lungimi)) return Refuza(cheie, FOpti.FListaPrInexInStoc, linie);
        if (!AreSetari(cheie)) return Refuza(cheie, FOpti.FListaPrInexInSetari, linie);
        Adauga(cheie, lista);
    }

    // One steel that was divided by its own bar length makes the whole list one that is cut in that way.
    if (!ExistaInListaProfile(cheie)) return;
    // The check above is needed: operator[] on an unknown key would insert position 0 and return
    // the first list. The list found may also be that of a colourless profile with the same key,
    // hence the test for Otel.
    TListaProfile& lista = FOpti.ListaProfile[FIndexInListaProfile[cheie]];
    if (lista.TipProfilSimplu == TTipProfilSimplu::Otel && CitesteImpartPrInDebLaBaraO(FRand, slot) == tipBara &&
        !CitesteBucatiDebO(FRand, slot).isEmpty()) {
        // Nothing resets this, so one such row decides for the whole list. AlegeRandurile then
        // takes the order of generation, and PregatesteDeOptiInit neither sorts the pieces by
        // length, nor splits long ones, nor pairs them.
        lista.ImpartPrInDebLaBara = tipBara;
        lista.swOtelBucatiProprii = true;
    }
}

// Both with the catalogue's name, until Adauga gives them that of the stock.
TListaProfile TConstructieListe::ListaProfilului() const {
    TListaProfile lista;
    for (const auto& [camp, membru] : TexteleProfilului) lista.*membru = Text(camp);
    lista.Culoare = {Text(u"CulBaza"_s), Text(u"CulAplInt"_s), Text(u"CulAplExt"_s), Text(u"CulAplFlt"_s)};
    lista.C_Total = CitesteCampFloat(FRand, u"C_TotalP"_s, 0);
    lista.C_Latime = CitesteCampFloat(FRand, u"C_LatimeP"_s, 0);
    lista.C_Buza = CitesteCampFloat(FRand, u"C_BuzaP"_s, 0);
    lista.TipProfilSimplu = TTipProfilSimplu(Intreg(u"TipProfilSimplu"_s));
    // A number that gives no member of the enumeration counts as tacNu.
    lista.OptiPtConsum = MembruDinOrdinal<TTipAjustareConsum>(Intreg(u"OptiPtConsum"_s)).value_or(tacNu);
    return lista;
}

TListaProfile TConstructieListe::ListaOtelului(const TCheie& cheie, int slot) const {
    TListaProfile lista;
    lista.Cod = cheie.Cod;
    lista.SufixCod = cheie.Sufix;
    lista.Denumire = Text(CampOtel(u"DenO"_s, slot));
    lista.C_Total = 50;
    lista.TipProfil = u"Otel"_s;
    lista.TipProfilSimplu = TTipProfilSimplu::Otel;
    const int ptConsum = Intreg(CampOtel(u"OptiPtConsumO"_s, slot));
    if (SeOptimizeazaPtConsum(ptConsum)) lista.OptiPtConsum = TTipAjustareConsum(ptConsum);
    return lista;
}

// REQUIRES the stock tables open on the profile.
TListaProfile& TConstructieListe::Adauga(const TCheie& cheie, TListaProfile lista) {
    lista.Marca = Text(u"Marca"_s);
    lista.SerieBD = Text(u"SerieProfile"_s);
    lista.ImpartPrInDebLaBara =
        MembruDinOrdinal<TTipImpartPrInDebLaBara>(Intreg(u"ImpartPrInDebLaBara"_s)).value_or(tipNu);
    lista.NrStoc = FOpti.NrStoc();
    // Whole bars are preferred as the source of series and name; a remnant serves only when there
    // is no bar.
    if (!FStoc.Locate(u"Bara"_s, u"X"_s)) FStoc.First();
    lista.Serie = ValoareCampText(FStoc, u"SerieProfile"_s);
    lista.Denumire = ValoareCampText(FStoc, u"Denumire"_s);
    FOpti.CalculeazaStocListaProfile(lista);
    // Taken before the append, the size is the new list's position: with three lists present the
    // new one gets 3.
    FIndexInListaProfile[cheie] = FOpti.ListaProfile.size();
    return FOpti.ListaProfile.emplace_back(std::move(lista));
}

// Names a profile once. A later row of it may still bring a bar length, and with that a list.
void TConstructieListe::Refuza(const TCheie& cheie, QStringList& lista, const QString& linie) {
    // Both message lists share FRefuzate, so a key already named for missing stock is not named
    // again for missing settings.
    if (FRefuzate.insert(cheie).second) lista << linie;
}

// Or the user may give it some.
bool TConstructieListe::AreSetari(const TCheie& cheie) const {
    return FOpti.FuqSetariOptiPr.Locate(u"Cod;Culoare"_s, {cheie.Cod, cheie.Culoare}) ||
           FOpti.FFunctiiNV.IsCurrentUserRigthTrue(DreptSetari);
}

// ---- The stock of a new list ----

std::set<int> TConstructieListe::LungimiDinCatalog(const QStringList& campuri) const {
    // The set sorts the lengths and drops repeats: 6000, 0, 6500, 6000 becomes 6000, 6500.
    std::set<int> lungimi;
    for (const QString& camp : campuri)
        if (Intreg(camp) > 0) lungimi.insert(Intreg(camp));
    return lungimi;
}

// Opens the stock tables on the profile and gives it the catalogue's bars where they are missing.
bool TConstructieListe::AreStoc(const TCheie& cheie, const TListaProfile& lista, const std::set<int>& lungimi) {
    for (TSqlTable* tabel : FOpti.TabeleleStocului())
        TOptiProfile::DeschideStocProfil(*tabel, cheie.Cod, cheie.Culoare, cheie.Sufix);
    TFunctiiNV& functii = FOpti.FFunctiiNV;
    // In Atrium no right is asked for; elsewhere the user needs both. Without them the stock stays
    // as it is, and the answer depends on what it already holds.
    if (LipsescBare(lungimi) &&
        (FInAtrium || (functii.IsCurrentUserRigthTrue(DreptStoc) && functii.IsCurrentUserRigthTrue(DreptSetari))))
        FOpti.FDateLoc.ucDL.AllOrNothing([&] { CompleteazaStocul(lista, lungimi); });
    return !FStoc.IsEmpty();
}

// The scratch stock must hold exactly the catalogue's lengths. A real stock gets bars without end only while none of the
// profile's are counted: a count is far below what such a row holds.
bool TConstructieListe::LipsescBare(const std::set<int>& lungimi) const {
    const bool deLucru = FOpti.NrStoc() == TOptiProfile::StocDeLucru;
    // With a default of 1000 the limit is 500. A bar row with 12 pieces is a real count and ends
    // the search with false, while rows added by CompleteazaStocul hold 1000 and pass.
    const int multe = FOpti.FNVEng.SetariNV()->StocOpti_NrBareImplicit / 2;
    std::vector<int> inStoc;
    for (FStoc.First(); !FStoc.Eof(); FStoc.Next()) {
        inStoc.push_back(ValoareCampInt(FStoc, u"Lung"_s));
        if (!deLucru && ValoareCampBool(FStoc, u"Bara"_s) && ValoareCampInt(FStoc, u"NrBucati"_s) < multe) return false;
    }
    // The scratch stock must match length by length, so 6000, 6500 against a catalogue of 6000 is
    // rebuilt. With no catalogue length it is emptied, and AreStoc then returns false. In a real
    // stock only the number of rows counts, remnants included.
    return deLucru ? !std::ranges::equal(inStoc, lungimi) : inStoc.size() < lungimi.size();
}

// A real stock keeps its remnants and counts.
void TConstructieListe::CompleteazaStocul(const TListaProfile& lista, const std::set<int>& lungimi) {
    if (FOpti.NrStoc() == TOptiProfile::StocDeLucru && !FStoc.IsEmpty()) {
        // Another user who prices the profile at this moment may have deleted the same rows.
        for (FStoc.First(); !FStoc.Eof(); FStoc.Next())
            FOpti.FDateLoc.ucDL.Execute(u"DELETE FROM %1 WHERE ID=:ID"_s.arg(FStoc.TableName()),
                                        {u"ID"_s, FStoc.FieldByName(u"ID"_s).Value()});
        // The rows were deleted by SQL behind the open table. Without the refresh, Locate below
        // would still find their lengths and not add them again.
        FStoc.Refresh();
    }
    // Lengths already present as bars are skipped: with 6000 in stock and 6000, 6500 in the
    // catalogue, only 6500 is added.
    for (const int lung : lungimi)
        if (!FStoc.Locate(u"Bara;Lung"_s, {u"X"_s, lung}))
            FOpti.FFunctiiNV.AddProfilInStocOpti(FStoc, {.SerieProfile = Text(u"SerieProfile"_s),
                                                         .Cod = lista.Cod,
                                                         .Culoare = lista.Culoare,
                                                         .SufixCod = lista.SufixCod,
                                                         .Denumire = lista.Denumire,
                                                         .NrBuc = FOpti.FNVEng.SetariNV()->StocOpti_NrBareImplicit,
                                                         .Lung = lung,
                                                         .Bara = true});
}

// ---- Drawers without gaps ----

void TConstructieListe::StergeRanduriFaraListaProfile() {
    const auto areLista = [&](const TCampuriCheie& campuri) { return ExistaInListaProfile(campuri.Citeste()); };
    for (const TBookmark rand : FRand.VisibleRows()) {
        FRand.GotoBookmark(rand);
        // A row stays while its profile or at least one of its steels has a list.
        if (!areLista(FProfil) && std::ranges::none_of(FOteluri, areLista)) FRand.Delete();
    }
    FRand.MergeChangeLog();
}

// Drawers, rings and windows share one numbering; 0 stays 0.
void TConstructieListe::RenumeroteazaIdSertare() {
    std::vector<TField*> campuri;
    for (const QString& nume : {u"ID_Sertar"_s, u"ID_Rama"_s, u"ID_RamaDeLaToc"_s, u"ID_FerUsa"_s})
        campuri.push_back(&FRand.FieldByName(nume));
    // The map is ordered, so new numbers keep the order of the old: 0, 3, 7, 12 become 0, 1, 2, 3.
    // A number found in several columns gets the same new value in each. All rows are read before
    // the first is written, since a new number depends on all smaller ones.
    std::map<int, int> numere;
    for (FRand.First(); !FRand.Eof(); FRand.Next())
        for (const TField* camp : campuri) numere[camp->AsInteger()] = 0;
    int ultimul = 0;
    for (auto& [vechi, nou] : numere) nou = vechi == 0 ? 0 : ++ultimul;

    // The index set in ConstruiesteListaProfile contains none of these columns, so Post does not
    // move a row during the walk.
    for (FRand.First(); !FRand.Eof(); FRand.Next()) {
        FRand.Edit();
        for (TField* camp : campuri) camp->SetAsInteger(numere[camp->AsInteger()]);
        FRand.Post();
    }
}
