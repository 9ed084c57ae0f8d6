// Walks the tables of the local database, the dated ones over their years and months, and runs the steps of each.
#include "design/localdb/schema/Actualizare.h"

#include "containers/NVTrsStringsV2.h"
#include "design/definitions/engine/LegaturiProces.h"
#include "design/definitions/engine/VersiuneProgram.h"
#include "design/engine/NVEngine.h"
#include "design/localdb/DateLoc.h"
#include "design/localdb/schema/Perioade.h"
#include "design/localtables/TabeleLocale.h"

namespace {
// Brings an existing local database up to the schema of this program. ActualizeazaStructuraTabele
// compares the recorded versions, reads the journal, walks the fixed, numbered and dated tables,
// and records the new versions at the end. The table methods lead to Actualizeaza, which skips
// missing tables and hands the object itself to ActualizeazaTabel as the journal of unfinished
// steps. That journal lives in the settings table and is read into a set before the first table is
// touched, so this order has to be kept.
const QString CategorieMarcaj = u"ServerDBVer"_s, CheieMarcaj = u"Value"_s, ColoanaMarcaj = u"ValInt"_s;
// A row of this category stands for a step that was begun and has not been ended; its presence is
// what counts.
const QString CategorieJurnal = u"ActualizareNeterminata"_s;
} // namespace

int VersiuneaBazeiDeDate(TSqlConnection& con) {
    TSqlQuery versiune(&con);
    versiune.Open(u"SELECT Ver FROM NV_Ver"_s);
    return versiune.Fields(0).AsInteger();
}

void ScrieSetareaDirect(TSqlConnection& con, const QString& categorie, const QString& denumire, const QString& coloana,
                        const QVariant& valoare) {
    const QString rand = u" WHERE Categorie=:categorie AND Denumire=:denumire"_s;
    const QVariantList valori = {u"categorie"_s, categorie, u"denumire"_s, denumire, u"valoare"_s, valoare};
    TSqlQuery existent(&con);
    // The lookup decides between INSERT and UPDATE. An existing row has just the named column
    // changed and keeps its others.
    existent.Open(u"SELECT Categorie FROM SetariDateLoc"_s + rand, valori);
    const QString sql =
        existent.IsEmpty()
            ? u"INSERT INTO SetariDateLoc (Categorie, Denumire, %1) VALUES(:categorie, :denumire, :valoare)"_s
            : u"UPDATE SetariDateLoc SET %1=:valoare"_s + rand;
    // A column name cannot be a bound parameter, so it goes into the text itself and must be a
    // plain column name; the values are bound.
    con.Execute(sql.arg(coloana), valori);
}

// The date is fixed for the whole pass, so one that runs past midnight still walks a single set of
// periods.
TActualizareDateLoc::TActualizareDateLoc(TDateLoc& dateLoc, TDateTime azi)
    : FDateLoc(dateLoc), FCon(dateLoc.ucDL), FAzi(azi) {}

bool TActualizareDateLoc::ActualizeazaStructuraTabele() {
    FVersiune = VersiuneaBazeiDeDate(FCon);
    const int marcaj = FDateLoc.CitesteDirectDin_SetariDateLoc(CategorieMarcaj, CheieMarcaj, ColoanaMarcaj).toInt();
    // Both conditions must hold to skip the pass. A mark of 17042 runs it, and so does 17043 with
    // an older major version; a higher mark with the same major version skips it.
    if (marcaj >= MarcajSchema && VersiuneDinIntreg(FVersiune).Major >= VersiuneProgram().Major) return false;

    RaporteazaProgres(FDateLoc.FRS->rsSeActualizeazaDateleLocale);
    // The walks leave out whatever TableExists reports as missing, so its answers are reset before
    // they start.
    FDateLoc.TableExistsReset();
    CitesteJurnalul();
    ActualizeazaToate();
    FDateLoc.NumesteTabeleleDatate(FAzi); // the walks have made other years current
    ScrieVersiunile();
    return true;
}

void TActualizareDateLoc::ActualizeazaToate() {
    using namespace TabelLocal;
    UpdateTableActiuni();
    Actualizeaza(CampuriSupOfCom(), u"CampuriSupOfCom"_s);
    Actualizeaza(Clienti(), u"Clienti"_s);
    UpdateTableOferte();
    Actualizeaza(Comenzi(), u"Comenzi"_s);
    UpdateTableComenziEx();
    UpdateTableMiscari();
    for (int numar = 1; numar <= 10; ++numar)
        Actualizeaza(SetariOptiProfile(), TDateLoc::NumeTabelSetariOptiProfile(numar));
    // Number 99 lies outside the run from 1 to 10, so the numbers are listed instead of counted.
    for (const int numar : {1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 99})
        Actualizeaza(StocProfile(), TDateLoc::NumeTabelStocProfile(numar));
    UpdateTableStoc();
    Actualizeaza(FisaMagazie(), u"FisaMagazie"_s);
    Actualizeaza(SetariMasini(), u"SetariMasini"_s);
    Actualizeaza(SetariMasini(), u"SetariMasiniCuVar"_s);
    Actualizeaza(UsersList(), u"UsersList"_s);
    Actualizeaza(UserSettings(), u"UserSettings"_s);
    Actualizeaza(Variabile(), u"Variabile"_s);
    UpdateTableOptimizari();
    Actualizeaza(Optimizari_Detalii(), u"Optimizari_Detalii"_s);
    Actualizeaza(Dealer(), u"Dealer"_s);
    Actualizeaza(DepozitZonal(), u"DepozitZonal"_s);
    // One definition serves these three tables, as it does for SetariMasini with SetariMasiniCuVar
    // and for SetariDateLoc with SetariNVServer. A change to such a definition reaches each table
    // that shares it.
    for (const QString& tabel : {u"CentruProductie"_s, u"FurnizorTermopan"_s, u"ListaDiverse1"_s})
        Actualizeaza(CoduriCuCuloare(), tabel);
    Actualizeaza(CodComandaUnic(), u"CodComandaUnic"_s);
    Actualizeaza(Logo(), u"Logo"_s);
    Actualizeaza(IntInc(), u"IntInc"_s);
    Actualizeaza(SetariDateLoc(), u"SetariDateLoc"_s);
    Actualizeaza(SetariDateLoc(), u"SetariNVServer"_s);
    Actualizeaza(ResturiOpti(), u"ResturiOpti"_s);
    // Has to follow UpdateTableOferte, which creates consumption tables for the years it finds;
    // this walk then upgrades them.
    UpdateTableConsumSiElemente();
}

// Does nothing for a table that is not there.
void TActualizareDateLoc::Actualizeaza(const TDefinitieTabel& definitie, const QString& tabel) {
    if (!FDateLoc.TableExists(tabel)) return;
    RaporteazaProgres(FDateLoc.FRS->rsSeActualizeazaDateleLocale + u" - "_s + tabel);
    // FVersiune is the version from before the pass and stays the same for each table. The journal
    // base is private, so the object can be handed on as a journal just from inside the class.
    ActualizeazaTabel(definitie, FCon, tabel, {}, FVersiune, this);
}

// The mark comes last: until it is written, the next start runs the pass again.
void TActualizareDateLoc::ScrieVersiunile() {
    // The UPDATE has no condition, so it needs a row to be there already; an empty NV_Ver gets its
    // first one by INSERT.
    const bool areRand = FDateLoc.NumaraRanduriSQL(u"SELECT COUNT(*) FROM NV_Ver"_s) > 0;
    FCon.Execute(areRand ? u"UPDATE NV_Ver SET Ver=:versiune"_s : u"INSERT INTO NV_Ver (Ver) VALUES(:versiune)"_s,
                 {u"versiune"_s, VersiuneProgram().ToInteger()});
    ScrieSetareaDirect(FCon, CategorieMarcaj, CheieMarcaj, ColoanaMarcaj, MarcajSchema);
}

// ---- Dated tables: each family has its own idea of the gap at which older ones are out of use ------------------------

void TActualizareDateLoc::UpdateTableActiuni() {
    const auto exista = [this](TDateTime luna) { return FDateLoc.TableExists(FDateLoc.NumeTabelActiuni(luna)); };
    // The third argument is the gap of the family, counted in its own periods: 1 month here, 21
    // for movements, 5 for optimisations, 10 years for ComenziEx and 11 for the consumption
    // tables.
    for (const TDateTime luna : PerioadeInUrma(UltimaPerioada(FAzi, PeLuni, exista), PeLuni, 1, exista))
        Actualizeaza(TabelLocal::Actiuni(), FDateLoc.NumeTabelActiuni(luna));
}

void TActualizareDateLoc::UpdateTableOferte() {
    constexpr int Ani = 50; // before and after this one
    // Offers have no gap that ends the walk. Each of the 101 years is tested, so from 2024 it
    // reaches from 1974 to 2074 and passes over the missing ones.
    for (int ani = -Ani; ani <= Ani; ++ani) {
        const TDateTime an = FAzi.AddMonths(ani * PeAni);
        if (!FDateLoc.TableExists(TDateLoc::NumeTabelOferte(an))) continue;
        FDateLoc.SeteazaTabelOferte(an, false); // creates the year's consumption tables
        // Both names come from members that the call above has just set for this year, so the
        // order of these lines matters.
        Actualizeaza(TabelLocal::Oferte(), FDateLoc.FsNumeTabelOferte);
        Actualizeaza(TabelLocal::Oferte2(), FDateLoc.FsNumeTabelOferte2);
    }
    Actualizeaza(TabelLocal::Oferte(), u"Oferte_Temp"_s);
}

void TActualizareDateLoc::UpdateTableComenziEx() {
    const auto exista = [this](TDateTime an) { return FDateLoc.TableExists(TDateLoc::NumeTabelComenziEx(an)); };
    for (const TDateTime an : PerioadeInUrma(UltimaPerioada(FAzi, PeAni, exista), PeAni, 10, exista)) {
        // The walk asks about ComenziEx alone; whether the second table of the year exists is left
        // to Actualizeaza.
        Actualizeaza(TabelLocal::ComenziEx(), TDateLoc::NumeTabelComenziEx(an));
        Actualizeaza(TabelLocal::ComenziEx2(), TDateLoc::NumeTabelComenziEx2(an));
    }
}

void TActualizareDateLoc::UpdateTableMiscari() {
    const auto exista = [this](TDateTime luna) { return FDateLoc.TableExists(TDateLoc::NumeTabelMiscari(luna)); };
    for (const TDateTime luna : PerioadeInUrma(UltimaPerioada(FAzi, PeLuni, exista), PeLuni, 21, exista))
        Actualizeaza(TabelLocal::Miscari(), TDateLoc::NumeTabelMiscari(luna));
    // Leaves the movements query bound to the month of the pass. The result is not used, as a
    // month without a table is no error here.
    FDateLoc.SeteazaSQLQueryMiscari(FAzi);
}

void TActualizareDateLoc::UpdateTableOptimizari() {
    const auto exista = [this](TDateTime luna) { return FDateLoc.TableExists(TDateLoc::NumeTabelOptimizari(luna)); };
    // Starts at the month of the pass itself, without the search for the last existing one that
    // the other dated families make.
    for (const TDateTime luna : PerioadeInUrma(FAzi, PeLuni, 5, exista))
        Actualizeaza(TabelLocal::Optimizari(), TDateLoc::NumeTabelOptimizari(luna));
}

void TActualizareDateLoc::UpdateTableConsumSiElemente() {
    const auto exista = [this](TDateTime an) { // this year has the tables in any case
        return an.Year() == FAzi.Year() || (FDateLoc.TableExists(TDateLoc::NumeTabelOferte(an)) &&
                                            FDateLoc.TableExists(TDateLoc::NumeTabelOferte2(an)));
    };
    for (const TDateTime an : PerioadeInUrma(UltimaPerioada(FAzi, PeAni, exista), PeAni, 11, exista)) {
        // The condition above looks at the offers tables, not at these three, so Actualizeaza
        // still skips one that is missing.
        Actualizeaza(TabelLocal::ConsumElement(), TDateLoc::NumeTabelConsumElement(an));
        Actualizeaza(TabelLocal::ConsumElement(), TDateLoc::NumeTabelConsumElementComplet(an));
        Actualizeaza(TabelLocal::Elemente(), TDateLoc::NumeTabelElemente(an));
    }
}

void TActualizareDateLoc::UpdateTableStoc() {
    Actualizeaza(TabelLocal::Stoc(), u"Stoc"_s);
    // Duplicates do not stop the pass. They are shown together in one message, and the versions
    // are still written afterwards.
    const QStringList dubluri = TabelLocal::VerificaDubluriStoc(FCon);
    if (dubluri.isEmpty()) return;
    FDateLoc.FNVEng->ShowMessage(u"In tabelul Stoc sunt articole duble dupa cheia: Cod, CodCuloare\r\n"_s +
                                 dubluri.join(u"\r\n"_s));
}

// ---- The journal -----------------------------------------------------------------------------------------------------

void TActualizareDateLoc::CitesteJurnalul() {
    TSqlQuery jurnal(&FCon);
    jurnal.Open(u"SELECT Denumire FROM SetariDateLoc WHERE Categorie=:categorie"_s, {u"categorie"_s, CategorieJurnal});
    for (; !jurnal.Eof(); jurnal.Next()) FNeterminate.insert(jurnal.Fields(0).AsString());
}

bool TActualizareDateLoc::EsteNeterminat(const QString& cheie) { return FNeterminate.contains(cheie); }

void TActualizareDateLoc::Incepe(const QString& cheie) {
    // A key that an earlier pass left unfinished still has its row, so nothing is written again.
    // FNeterminate is not added to, as it holds what was found at the start.
    if (!EsteNeterminat(cheie)) ScrieSetareaDirect(FCon, CategorieJurnal, cheie, u"ValBool"_s, u"X"_s);
}

void TActualizareDateLoc::Termina(const QString& cheie) {
    // The row goes first: if the DELETE throws, the key still counts as unfinished in memory too.
    FCon.Execute(u"DELETE FROM SetariDateLoc WHERE Categorie=:categorie AND Denumire=:cheie"_s,
                 {u"categorie"_s, CategorieJurnal, u"cheie"_s, cheie});
    FNeterminate.remove(cheie);
}
