// Creates and upgrades tables from their definitions.
#include "KSComponents/data/DefinitieTabel.h"

#include "platform/sql/SqlConnection.h"
#include "platform/sql/SqlQuery.h"

QString TTipColoana::SQL(const QString& tipServer) const {
    return Literal.isEmpty() ? TipCampSQL(tipServer, Tip, VarChar, Marime) : Literal;
}

TColoane& operator+=(TColoane& coloane, const TColoane& altele) {
    coloane.insert(coloane.end(), altele.begin(), altele.end());
    return coloane;
}

TColoane ColoaneNumerotate(const QString& nume, int deLa, int panaLa, const TTipColoana& tip) {
    TColoane coloane;
    for (int i = deLa; i <= panaLa; ++i) coloane.push_back({nume + QString::number(i), tip});
    return coloane;
}

namespace Pas {
TPasActualizare Adauga(const char* nume, const TTipColoana& tip) {
    return {.Fel = TPasActualizare::Adauga, .Nume = QString::fromLatin1(nume), .Tip = tip};
}
TPasActualizare AdaugaNotNull(const char* nume, const TTipColoana& tip, const char* implicit) {
    TPasActualizare pas = Adauga(nume, tip);
    pas.NotNull = true;
    pas.Implicit = QString::fromLatin1(implicit);
    return pas;
}
TPasActualizare AdaugaSiUmple(const char* nume, const TTipColoana& tip) {
    TPasActualizare pas = Adauga(nume, tip);
    pas.Umple = true;
    return pas;
}
TPasActualizare AdaugaCuIndex(const char* nume, const TTipColoana& tip) {
    TPasActualizare pas = Adauga(nume, tip);
    pas.Index = {pas.Nume, pas.Nume};
    return pas;
}
TPasActualizare AdaugaFiecare(const QString& nume, const TTipColoana& tip, const char* implicitNotNull) {
    TPasActualizare pas{.Fel = TPasActualizare::Adauga, .Nume = nume, .Tip = tip, .Fiecare = true};
    pas.NotNull = implicitNotNull;
    pas.Implicit = QString::fromLatin1(implicitNotNull);
    return pas;
}
TPasActualizare AdaugaLipsa(TColoane coloane) {
    return {.Fel = TPasActualizare::AdaugaLipsa, .Coloane = std::move(coloane)};
}
TPasActualizare Schimba(const char* nume, const TTipColoana& tip, bool notNull) {
    return {.Fel = TPasActualizare::Schimba, .Nume = QString::fromLatin1(nume), .Tip = tip, .NotNull = notNull};
}
TPasActualizare Sterge(const char* nume) { return {.Fel = TPasActualizare::Sterge, .Nume = QString::fromLatin1(nume)}; }
TPasActualizare Indexeaza(const TIndexTabel& index) { return {.Fel = TPasActualizare::Indexeaza, .Index = index}; }
TPasActualizare DacaExista(const char* coloana, std::vector<TPasActualizare> pasi) {
    return {.Fel = TPasActualizare::DacaExista, .Nume = QString::fromLatin1(coloana), .Pasi = std::move(pasi)};
}
TPasActualizare Ruleaza(const char* sql) { return {.Fel = TPasActualizare::Ruleaza, .SQL = QString::fromLatin1(sql)}; }
} // namespace Pas

QStringList TextCreareTabel(const TDefinitieTabel& def, const QString& tabel, const QString& tipServer,
                            const QString& motorMySQL) {
    QStringList linii{u"CREATE TABLE "_s + tabel + ' ', u"("_s};
    for (const TColoana& c : def.Coloane)
        linii << c.Nume + ' ' + c.Tip.SQL(tipServer) + (c.NotNull ? u" NOT NULL"_s : QString()) + ',';
    linii.last().chop(1);
    QString sfarsit = u")"_s;
    if (tipServer == u"MySQL"_s) {
        if (!def.CheieMySQL.isEmpty()) sfarsit = u", KEY (%1))"_s.arg(def.CheieMySQL);
        sfarsit += u" ENGINE="_s + motorMySQL;
    }
    return linii << sfarsit;
}

namespace {
// ", KEY Data (Data), UNIQUE KEY Cod (Cod)" for the creating statement.
QString CheiMySQL(const TDefinitieTabel& def) {
    QString chei;
    int numar = def.CheieMySQL.isEmpty() ? 0 : 1;
    for (const TIndexTabel& index : def.Indecsi)
        if (!index.FaraMySQL && numar++ < MaximIndecsiMySQL)
            chei += u", %1 %2 (%3)"_s.arg(index.Unic ? u"UNIQUE KEY"_s : u"KEY"_s, index.Nume, index.Coloane);
    return chei;
}

// Adds the indexes that a table lacks, on MySQL up to its limit.
class TIndexare {
public:
    TIndexare(TSqlConnection& con, const QString& tabel) : FCon(con), FTabel(tabel) {
        ListaIndecsiSQL(con, tabel, FExistenti);
        FNumar = FExistenti.Count();
    }
    void Adauga(const TIndexTabel& index) {
        if (FCon.Kind() == svMySQL && (index.FaraMySQL || FNumar >= MaximIndecsiMySQL)) return;
        if (CreazaIndexSQL(FCon, FTabel, index.Nume, index.Coloane, index.Unic, &FExistenti)) ++FNumar;
    }

private:
    TSqlConnection& FCon;
    const QString& FTabel;
    TStringList FExistenti; // as they were at the start
    int FNumar = 0;
};
} // namespace

void CreeazaTabel(const TDefinitieTabel& def, TSqlConnection& con, const QString& tabel, const QString& motorMySQL,
                  TModCreareTabelSQL mod) {
    const bool mySQL = con.Kind() == svMySQL;
    QStringList text = TextCreareTabel(def, tabel, con.ProviderName(), motorMySQL);
    if (mySQL && mod == mctsqlComplet) { // which has no transaction for this
        text.last().prepend(CheiMySQL(def));
        con.Execute(text.join(u"\r\n"_s));
        return;
    }
    const auto creeaza = [&] {
        if (mod != mctsqlIndex) con.Execute(text.join(u"\r\n"_s));
        if (mod == mctsqlCampuri) return;
        TIndexare indecsi(con, tabel);
        for (const TIndexTabel& index : def.Indecsi) indecsi.Adauga(index);
    };
    mySQL ? creeaza() : con.AllOrNothing(creeaza);
}

namespace {
struct TActualizare {
    TSqlConnection& Con;
    const QString& Tabel;
    const std::function<void(const QString&)>& Progres;
    TSqlQuery Sonda; // open on the table as it was at the start
    TIndexare Indecsi;

    QString CeleCareLipsesc(const QString& nume) const {
        QStringList lipsa;
        for (const QString& n : nume.split(';'))
            if (!Sonda.FindField(n)) lipsa << n;
        return lipsa.join(';');
    }

    void Ruleaza(const TPasActualizare& pas) {
        if (Progres && !pas.Progres.isEmpty()) Progres(pas.Progres);
        const QString nume = pas.Fiecare ? CeleCareLipsesc(pas.Nume) : pas.Nume;
        if (pas.Fiecare && nume.isEmpty()) return;
        const TCampDeAdaugatSQL camp =
            CampDeAdaugatSQL(nume, pas.Tip.Literal.isEmpty() ? pas.Tip.Tip : ftInteger, pas.Tip.VarChar, pas.Tip.Marime,
                             pas.NotNull, pas.NotNull, pas.Implicit);
        switch (pas.Fel) {
        case TPasActualizare::Adauga:
            if (AdaugaCampSQL(Sonda, Con, Tabel, camp,
                              pas.Umple ? std::optional<QVariant>(QString(u""_s)) : std::nullopt) &&
                !pas.Index.Nume.isEmpty())
                Indecsi.Adauga(pas.Index);
            break;
        case TPasActualizare::AdaugaLipsa: {
            std::vector<TCampDeAdaugatSQL> campuri;
            for (const TColoana& c : pas.Coloane)
                campuri.push_back(CampDeAdaugatSQL(c.Nume, c.Tip.Literal.isEmpty() ? c.Tip.Tip : ftInteger,
                                                   c.Tip.VarChar, c.Tip.Marime, c.NotNull));
            AdaugaCampuriLipsaSQL(Sonda, Con, campuri, Tabel);
            break;
        }
        case TPasActualizare::Schimba: try { ModifyFieldOnlyToSQL(&Sonda, Con, Tabel, camp);
            } catch (const EDatabaseError&) {
                if (!pas.IgnoraEroarea) throw;
            }
            break;
        case TPasActualizare::Sterge: StergeCampSQL(Sonda, Con, Tabel, pas.Nume); break;
        case TPasActualizare::Indexeaza: Indecsi.Adauga(pas.Index); break;
        case TPasActualizare::DacaExista:
            if (Sonda.FindField(pas.Nume))
                for (const TPasActualizare& p : pas.Pasi) Ruleaza(p);
            break;
        case TPasActualizare::Ruleaza: Con.Execute(pas.SQL.arg(Tabel)); break;
        }
    }
};
} // namespace

void ActualizeazaTabel(const TDefinitieTabel& def, TSqlConnection& con, const QString& tabel,
                       const std::function<void(const QString&)>& progres) {
    if (def.Pasi.empty()) return;
    TActualizare a{con, tabel, progres, TSqlQuery(&con), {con, tabel}};
    a.Sonda.SetSQLText(u"SELECT * FROM "_s + tabel + u" WHERE 1=0"_s);
    a.Sonda.Open();
    for (const TPasActualizare& pas : def.Pasi) a.Ruleaza(pas);
}
