// Finds remnants in the stock and in the stored plans.
#include "design/definitions/orders/ResturiInStoc.h"

#include "platform/base/Exception.h"
#include "platform/sql/SqlConnection.h"
#include "platform/sql/SqlQuery.h"

#include <QRegularExpression>
#include <algorithm>

// The stock set for the machine wins when it is positive; otherwise the list's own applies. With 0
// at the machine and NrStoc 3, the result is 3.
int NrStoculResturilor(const TListaProfile& lista) {
    const int alMasinii = lista.SetariCNC.NrStocEfectivResturi();
    return alMasinii > 0 ? alMasinii : lista.NrStoc;
}

// IDRest takes precedence over ID. A result of 0 or less identifies nothing, and callers must rule
// it out.
static qint64 Numarul(TRestInStoc rest) { return rest.IDRest > 0 ? rest.IDRest : rest.ID; }

bool ScoateRestul(TSqlConnection& con, const QString& tabelStoc, TRestInStoc rest) {
    if (Numarul(rest) <= 0) return false;
    const QVariantList numar{u"N"_s, Numarul(rest)};
    const QString unde =
        (rest.IDRest > 0 ? u" WHERE IDRest=:N"_s : u" WHERE ID=:N"_s) + u" AND COALESCE(Bara, '')=''"_s;
    // A row of 3 pieces drops to 2 and the second statement is not run. A row of 1 fails
    // NrBucati>1, so the delete removes it. Deleting first would lose the whole row.
    return con.Execute(u"UPDATE "_s + tabelStoc +
                           u" SET NrBucati=NrBucati-1, RestFolosit='', FolositInCicluProd=NULL"_s + unde +
                           u" AND NrBucati>1"_s,
                       numar) > 0 ||
           con.Execute(u"DELETE FROM "_s + tabelStoc + unde, numar) > 0;
}

// Returns whether the plan was cut from the remnant, else whether it left it; nothing when it has neither.
static std::optional<bool> AFolosit(const std::vector<TListaProfile>& plan, int nrStoc, TRestInStoc rest) {
    // Picks the kind of number by the same rule as Numarul, so an IDRest is never compared with an
    // ID.
    const auto esteEl = [&](qint64 idRest, qint64 id) { return (rest.IDRest > 0 ? idRest : id) == Numarul(rest); };
    for (const TListaProfile& lista : plan) {
        // A plain ID is compared only within its own stock; an IDRest is sought in all lists.
        if (rest.IDRest <= 0 && NrStoculResturilor(lista) != nrStoc) continue;
        for (const TOptimizat& bara : lista.Opti) {
            if (!bara.Bara && esteEl(bara.IDRestIntrat, bara.ID_InStoc)) return true;
            if (esteEl(bara.IDRestRezultat, bara.ID_InStocRestRezultat) ||
                esteEl(bara.IDRest2Rezultat, bara.ID_InStocRest2Rezultat))
                return false;
        }
    }
    return {};
}

// From the newest plan back to those that left the remnants. Each plan is read once.
std::optional<QString> OptimizareaCareAFolosit(TSqlConnection& con, int nrStoc, std::vector<TRestInStoc> resturi) {
    static const QRegularExpression lunar(u"^Optimizari_(\\d{4})_(\\d{2})$"_s,
                                          QRegularExpression::CaseInsensitiveOption);
    std::erase_if(resturi, [](TRestInStoc rest) { return Numarul(rest) <= 0; });
    if (resturi.empty()) return {};
    QStringList luni = con.GetTableNames().filter(lunar);
    // Year before month, both with fixed digits, makes descending text order run from newest to
    // oldest.
    std::ranges::sort(luni, std::greater());
    for (const QString& luna : luni) {
        TSqlQuery numere(&con), plan(&con);
        for (numere.Open(u"SELECT NrOpti FROM %1 ORDER BY NrOpti DESC"_s.arg(luna)); !numere.Eof(); numere.Next()) {
            const QString numar = numere.Fields(0).AsString();
            plan.Open(u"SELECT Opti FROM %1 WHERE NrOpti=%2"_s.arg(luna, numar));
            std::vector<TListaProfile> liste;
            try {
                const QByteArray continut = plan.Fields(0).AsBytes();
                std::vector<qint64> cautate;
                std::ranges::transform(resturi, std::back_inserter(cautate), Numarul);
                // Without a hit the list stays empty, so every remnant passes on to older plans.
                if (RezultatulContine(continut, cautate)) liste = CitesteListaProfileDinStream(continut);
            } catch (const Exception&) {
                continue; // an unreadable plan says nothing about them
            }
            std::vector<TRestInStoc> maiVechi;
            for (const TRestInStoc rest : resturi) {
                const std::optional<bool> folosit = AFolosit(liste, nrStoc, rest);
                // For Optimizari_2024_05 the year starts at 18 - 7 = 11, so plan 123 gives "123
                // (05.2024)".
                if (folosit == true) return u"%1 (%2.%3)"_s.arg(numar, luna.right(2), luna.mid(luna.size() - 7, 4));
                // A remnant that this plan left is dropped, since older plans cannot have used it.
                if (!folosit) maiVechi.push_back(rest);
            }
            if (maiVechi.empty()) return {};
            resturi = std::move(maiVechi);
        }
    }
    return {};
}
