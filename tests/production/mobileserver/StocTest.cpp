// The stock of bars over random months: deliveries, optimisations, scanned labels and optimisations taken back, by two users
// of the design product and a handheld, beside a plain count of what lies on the shelves.
#include "design/definitions/engine/Variabile_NV.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/DateLoc.h"
#include "design/localdb/settings/SetariNV.h"
#include "production/mobileserver/GestRest.h"
#include "tests/design/optimisation/Bars.h"
#include "tests/production/ProbaProductie.h"

#include <random>

namespace {

// Runs the stock code against a real database and keeps a small model in memory of what should be
// there. A run begins with Incepe, which empties both sides; then random steps change the tables
// and the model together, and Verifica compares them after each step. Plans are written into the
// tables here, by plain SQL, while scanned labels and withdrawals go through the production code
// that is being tested. The two engines and the handheld share one database, so any of them may
// find what another one left. Plans and remnants that are gone stay in the model, because their
// labels can still be scanned.
struct TFel {     // how the plant keeps its remnants
    bool DeMana;  // a label brings them in, another one takes them out; else that happens when a plan is stored
    int NrStoc;   // of the remnants
    bool Perechi; // bars are cut in pairs
};

struct TPlan {
    // As the optimiser returned it, with the numbers of the remnants added by LasaRest; a
    // withdrawal needs it again.
    std::vector<TListaProfile> Liste;
    // Valabil ends with the withdrawal. Scanat means that the remnants the plan used have left the
    // stock.
    bool Valabil = true, Scanat = false;
};
// Plan 0 means none. Exista ends when the plan that left the remnant is taken back, Intrat begins
// when the remnant gets its row in the stock.
struct TRestTaiat {
    int LasatDe = 0, FolositDe = 0; // plans
    bool Exista = true, Intrat = false;
};

class Stoc : public testing::TestWithParam<QString> {
protected:
    Stoc() : GestRest(*Post) {
        for (auto& motor : Utilizatori) {
            motor = std::make_unique<TTestEngine>(TTestEngineOptions{.LocalDatabase = false});
            TNVEngine& engine = **motor;
            engine.SetDateLoc(std::make_unique<TDateLoc>());
            const TSetariConexiune& baza = Proba.Setari;
            // Both engines get the connection of the test's own database, so that they work on the
            // same tables as the handheld.
            engine.DateLoc()->DateConexiuneServerSQL = {true,       baza.ServerType, baza.Database, baza.HostN,
                                                        baza.UserN, baza.PortList,   baza.Password};
            engine.DateLoc()->Conecteaza(engine);
            engine.SetDateList(std::make_unique<TDateList>());
            engine.DateList()->InitializariLaCreare(engine);
        }
        Optimizari = (*Utilizatori[0])->DateLoc()->FsNumeTabelOptimizari;
    }

    void Incepe(const TFel& fel) {
        Fel = fel;
        Bare = 0, Planuri.clear(), Resturi.clear();
        for (const QString& tabel : {Optimizari, u"ResturiOpti"_s}) Proba.Executa(u"DELETE FROM "_s + tabel);
        for (auto& motor : Utilizatori) {
            ClearCuttingJob(**motor);
            for (const int stoc : {1, 2}) (*motor)->SetariNV()->Write_GestiuneManualaResturi(stoc, fel.DeMana);
        }
        (*Utilizatori[0])->DateLoc()->SeteazaTabel_StocProfileResturi(fel.NrStoc); // creates it
        // Remnants kept in stock 1, together with the bars, are written as 0 here; DaInapoi passes
        // them in the same way.
        UseMachine(**Utilizatori[0], {{u"NrStocResturi"_s, fel.NrStoc == 1 ? 0 : fel.NrStoc}});
        (*Utilizatori[1])->VarNV()->sDenSetariCNC = (*Utilizatori[0])->VarNV()->sDenSetariCNC;
        AddProfileSettings(**Utilizatori[0],
                           {{u"LungMinCapeti"_s, 1000}, {u"OptimizareDubla"_s, fel.Perechi ? u"X"_s : u""_s}});
        // A row with no pieces, because Primeste updates an existing row and inserts none.
        AddStock(**Utilizatori[0], 6000, 0);
    }

    // With NrStoc 1 bars and remnants share a table, which is why the queries here look at Bara.
    QString TabelResturi() const { return TDateLoc::NumeTabelStocProfile(Fel.NrStoc); }
    int Numar(const QString& sql) { return Proba.Randuri(sql).toInt(); }

    void Primeste(int bucati) {
        Proba.Executa(u"UPDATE StocProfile01 SET NrBucati=NrBucati+%1 WHERE Bara='X'"_s.arg(bucati));
        Bare += bucati;
    }

    // As the design product stores a plan.
    void Optimizeaza(TNVEngine& engine, std::mt19937& random) {
        // Without this the rows of the engine's previous plan would be cut once more.
        engine.DateList()->cdsDimDebGen.EmptyDataSet();
        // One to three rows of one to three pieces, 900 to 4399 long, so that any piece fits into
        // a bar of 6000.
        for (int i = 1 + random() % 3; i > 0; --i)
            AddCuttingRow(engine, 900 + random() % 3500, 1 + random() % 3, {{u"LungBara"_s, 6000}});
        const int numar = Numar(u"SELECT COALESCE(MAX(NrOpti), 0) FROM "_s + Optimizari) + int(Planuri.size()) + 1;
        TPlan plan{Optimised(engine)->ListaProfile};
        for (TOptimizat& bara : plan.Liste.at(0).Opti) {
            if (bara.Bara) {
                --Bare;
                Proba.Executa(u"UPDATE StocProfile01 SET NrBucati=NrBucati-1 WHERE Bara='X'"_s);
            } else {
                // at() throws if the optimiser takes a remnant the model has not heard of.
                TRestTaiat& rest = Resturi.at(int(bara.IDRestIntrat));
                EXPECT_TRUE(EsteLaOferta(rest)) << bara.IDRestIntrat;
                rest.FolositDe = numar;
                // By hand the row is only marked, and goes when the plan's label is scanned;
                // otherwise it goes at once.
                Proba.Executa(
                    (Fel.DeMana ? u"UPDATE %1 SET RestFolosit='X' WHERE ID=%2"_s : u"DELETE FROM %1 WHERE ID=%2"_s)
                        .arg(TabelResturi())
                        .arg(bara.ID_InStoc));
            }
            // Must come before the plan is stored, since it writes the new remnant's number into
            // the bar.
            if (bara.swCeARamasEsteRest) LasaRest(bara, numar);
        }
        Proba.Executa(u"INSERT INTO %1 (NrOpti, Opti, ResturiSterse) VALUES (%2, :O, :S)"_s.arg(Optimizari).arg(numar),
                      {u"O"_s, ScrieListaProfileInStream(plan.Liste), u"S"_s, Fel.DeMana ? u""_s : u"X"_s});
        plan.Scanat = !Fel.DeMana;
        Planuri[numar] = std::move(plan);
    }

    // Numbers go on from the highest one in the model, where withdrawn remnants remain, so no
    // label is given out twice within a run. ResturiOpti gets a row in both cases; the stock
    // itself gets one here only if no label has to bring the remnant in.
    void LasaRest(TOptimizat& bara, int numar) {
        const int id = Resturi.empty() ? 1 : Resturi.rbegin()->first + 1;
        const QString rand = u"(IDRest, Cod, Culoare, CulBaza, Lung, %1) VALUES (%2, 'P', 'Alb', 'Alb', %3, %4)"_s;
        Proba.Executa(u"INSERT INTO ResturiOpti "_s +
                      rand.arg(u"NrStocImplicit"_s).arg(id).arg(int(bara.LungRamas)).arg(Fel.NrStoc));
        if (!Fel.DeMana)
            Proba.Executa(u"INSERT INTO %1 "_s.arg(TabelResturi()) +
                          rand.arg(u"NrBucati"_s).arg(id).arg(int(bara.LungRamas)).arg(1));
        bara.IDRestRezultat = id;
        Resturi[id] = {.LasatDe = numar, .Intrat = !Fel.DeMana};
    }

    // The label is O, year and month, and the plan's number: plan 7 of a table ending in 2001_05
    // has the label O2001057.
    void ScaneazaPlanul(int numar) {
        const QString luna = Optimizari.right(7).remove(u'_');
        const bool gasit = GestRest.PrelucreazaCodBare(u"O%1%2"_s.arg(luna).arg(numar)).MsgColor == cmVerde;
        EXPECT_EQ(gasit, Planuri[numar].Valabil);
        if (gasit) Planuri[numar].Scanat = true;
    }

    void ScaneazaRestul(int id) {
        TRestTaiat& rest = Resturi[id];
        // The test for 0 comes first, or the index would add a plan 0 to the map.
        const bool aPlecat = rest.FolositDe != 0 && Planuri[rest.FolositDe].Scanat;
        EXPECT_EQ(GestRest.PrelucreazaCodBare(u"R%1"_s.arg(id)).MsgColor == cmVerde, rest.Exista && !aPlecat) << id;
        rest.Intrat |= rest.Exista;
    }

    void DaInapoi(TNVEngine& engine, int numar) {
        TPlan& plan = Planuri[numar];
        // A plan can't be taken back once a remnant it left was used by a plan already scanned.
        // For a plan withdrawn before, no refusal is expected.
        const bool refuzat = plan.Valabil && std::ranges::any_of(Resturi, [&](const auto& rest) {
                                 return rest.second.LasatDe == numar && rest.second.FolositDe != 0 &&
                                        Planuri[rest.second.FolositDe].Scanat;
                             });
        TDateLoc& db = *engine.DateLoc();
        if (!db.utStocProfile.Active()) db.SeteazaTabel_StocProfile(1), db.utStocProfile.Open();
        if (!db.utStocProfileResturi.Active())
            db.SeteazaTabel_StocProfileResturi(Fel.NrStoc), db.utStocProfileResturi.Open();
        const auto daInapoi = [&] {
            engine.FunctiiNV()->StergeCompletOptimizarea(numar, 0, plan.Liste, &db.utStocProfile,
                                                         Fel.NrStoc == 1 ? nullptr : &db.utStocProfileResturi, 1,
                                                         Fel.NrStoc == 1 ? 0 : Fel.NrStoc, {});
        };
        Refuzate += refuzat;
        if (refuzat) {
            EXPECT_THROW(daInapoi(), EMesajUtilizator) << numar;
            return;
        }
        daInapoi();
        // A second withdrawal is still called, but must change nothing.
        if (!std::exchange(plan.Valabil, false)) return;
        Bare += int(std::ranges::count_if(plan.Liste.at(0).Opti, &TOptimizat::Bara));
        for (auto& [id, rest] : Resturi) {
            // If a plan not yet scanned uses such a remnant, it keeps FolositDe; taking that plan
            // back later does not bring the remnant back.
            if (rest.LasatDe == numar) rest.Exista = false;
            if (rest.FolositDe == numar) rest.FolositDe = 0;
        }
    }

    static bool EsteLaOferta(const TRestTaiat& rest) { return rest.Exista && rest.Intrat && rest.FolositDe == 0; }
    // The map is sorted by number, as the query is, so the two lists can be compared as text.
    void Verifica() {
        EXPECT_EQ(Numar(u"SELECT SUM(NrBucati) FROM StocProfile01 WHERE Bara='X'"_s), Bare);
        QStringList laOferta;
        for (const auto& [id, rest] : Resturi)
            if (EsteLaOferta(rest)) laOferta << u"%1|1"_s.arg(id);
        EXPECT_EQ(Proba.Randuri(u"SELECT IDRest, NrBucati FROM %1 WHERE COALESCE(Bara, '')='' AND "
                                "COALESCE(RestFolosit, '')='' ORDER BY IDRest"_s.arg(TabelResturi())),
                  laOferta.join(u'\n'));
    }

    // The order of these members matters: Post is made from Proba, and GestRest from Post.
    TProbaProductie Proba{GetParam(), true};
    std::unique_ptr<TDataModuleTalvikClient> Post = Proba.Logat(1);
    GestMobSrv::TTalvikClientGestRest GestRest;
    std::array<std::unique_ptr<TTestEngine>, 2> Utilizatori;
    QString Optimizari;

    TFel Fel{};
    // Refuzate is not reset by Incepe; it counts over all runs of the test.
    int Bare = 0, Refuzate = 0;
    std::map<int, TPlan> Planuri;
    std::map<int, TRestTaiat> Resturi;
};
INSTANTIATE_TEST_SUITE_P(Servere, Stoc, testing::ValuesIn(ServereProductie()), TestServerName);

TEST_P(Stoc, RandomMonthsLeaveWhatAPlainCountSays) {
    constexpr int Pasi = 40;
    for (const int samanta : {1, 2, 3})
        for (const TFel& fel : {TFel{true, 1, false}, {false, 1, true}, {true, 2, true}}) {
            // The same seed gives the same steps again, so a reported seed and step can be
            // replayed.
            std::mt19937 random(samanta);
            const auto unul = [&](const auto& dintre) {
                return std::next(dintre.begin(), random() % dintre.size())->first;
            };
            Incepe(fel);
            for (int pas = 0; pas < Pasi; ++pas) {
                // 0 is a delivery, 1 to 3 a plan, 4 and 5 a remnant's label, 6 and 7 a plan's
                // label, 8 and 9 a withdrawal. Without remnants 4 and 5 scan a plan, and without
                // plans whatever is no delivery makes one. The first step is a delivery, so that
                // there is something to cut.
                const int ce = int(random() % 10);
                TNVEngine& engine = **Utilizatori[random() % 2];
                if (pas == 0 || ce == 0)
                    Primeste(1 + random() % 5);
                else if (Planuri.empty() || ce <= 3)
                    Optimizeaza(engine, random);
                else if (ce <= 5 && !Resturi.empty())
                    ScaneazaRestul(unul(Resturi));
                else if (ce <= 7)
                    ScaneazaPlanul(unul(Planuri));
                else
                    DaInapoi(engine, unul(Planuri));
                Verifica();
                // Stops at the first difference, as the steps after it would start from a wrong
                // state.
                ASSERT_FALSE(HasFailure()) << "seed " << samanta << ", step " << pas << " of kind " << ce
                                           << (fel.DeMana ? ", by hand" : "") << ", remnants in " << fel.NrStoc;
            }
        }
    EXPECT_GT(Refuzate, 2); // plans whose remnants were used were among those taken back
}

} // namespace
