// Creates and upgrades tables from their definitions.
#include "KSComponents/data/DefinitieTabel.h"

#include "platform/sql/SqlConnection.h"
#include "platform/sql/SqlQuery.h"

// Turns table definitions into creating statements and carries out their upgrade steps.
// TextCreareTabel writes the statement, and CreeazaTabel runs it and adds the indexes. The
// functions in Pas only fill in step values; the database is touched when ActualizeazaTabel hands
// the list to a TActualizare, which runs it in order. That object decides by a query without rows,
// whose fields show the present columns, and by a cached list of indexes. Both are renewed after a
// column step has changed the table, because later steps rely on them.
QString TTipColoana::SQL(const QString& tipServer) const {
    return Literal.isEmpty() ? TipCampSQL(tipServer, Tip, VarChar, Marime, Zecimale) : Literal;
}

// The two lists must be different objects: insert may not take its range from the vector that it
// changes.
TColoane& operator+=(TColoane& coloane, const TColoane& altele) {
    coloane.insert(coloane.end(), altele.begin(), altele.end());
    return coloane;
}

TColoane ColoaneNumerotate(const QString& nume, int deLa, int panaLa, const TTipColoana& tip) {
    TColoane coloane;
    // Both ends count; an upper number below the lower one gives no columns.
    for (int i = deLa; i <= panaLa; ++i) coloane.push_back({nume + QString::number(i), tip});
    return coloane;
}

TColoane Desfasoara(const TColoane& grupuri) {
    TColoane coloane;
    // A copy on purpose: only its name is replaced for each split name, so type, NOT NULL and
    // default carry over to every column of the group.
    for (TColoana coloana : grupuri) {
        for (const QString& nume : NumeDeColoane(coloana.Nume)) {
            coloana.Nume = nume;
            coloane.push_back(coloana);
        }
    }
    return coloane;
}

TPasiActualizare& operator+=(TPasiActualizare& pasi, const TPasiActualizare& altii) {
    pasi.insert(pasi.end(), altii.begin(), altii.end());
    return pasi;
}

namespace Pas {
TPasActualizare Adauga(const QString& nume, const TTipColoana& tip, TPasiActualizare apoi) {
    return {.Fel = TPasActualizare::Adauga, .Nume = nume, .Tip = tip, .Pasi = std::move(apoi)};
}
TPasActualizare AdaugaNotNull(const QString& nume, const TTipColoana& tip, const QString& implicit,
                              TPasiActualizare apoi) {
    TPasActualizare pas = Adauga(nume, tip, std::move(apoi));
    pas.NotNull = true;
    pas.Implicit = implicit;
    return pas;
}
TPasActualizare AdaugaSiUmple(const QString& nume, const TTipColoana& tip, const QVariant& valoare) {
    TPasActualizare pas = Adauga(nume, tip);
    pas.Umple = valoare;
    return pas;
}
TPasActualizare AdaugaCuIndex(const QString& nume, const TTipColoana& tip) {
    // The index is a nested step of the column. A column that already exists therefore does not
    // get it, unless the journal still holds that column as unfinished.
    return Adauga(nume, tip, {Indexeaza({nume, nume})});
}
TPasActualizare AdaugaFiecare(const QString& nume, const TTipColoana& tip, std::optional<QString> implicitNotNull) {
    TPasActualizare pas = implicitNotNull ? AdaugaNotNull(nume, tip, *implicitNotNull) : Adauga(nume, tip);
    pas.Fiecare = true;
    return pas;
}
TPasActualizare AdaugaLipsa(TColoane coloane) {
    return {.Fel = TPasActualizare::AdaugaLipsa, .Coloane = std::move(coloane)};
}
TPasActualizare Schimba(const QString& nume, const TTipColoana& tip, bool notNull) {
    TPasActualizare pas{.Fel = TPasActualizare::Schimba, .Nume = nume, .Tip = tip, .NotNull = notNull};
    if (notNull) pas.Implicit = QString();
    return pas;
}
TPasActualizare Sterge(const QString& nume) { return {.Fel = TPasActualizare::Sterge, .Nume = nume}; }
TPasActualizare Indexeaza(const TIndexTabel& index) { return {.Fel = TPasActualizare::Indexeaza, .Index = index}; }
TPasActualizare StergeIndex(const QString& nume) { return {.Fel = TPasActualizare::StergeIndex, .Nume = nume}; }
TPasActualizare Daca(std::function<bool(const TStareActualizare&)> conditie, TPasiActualizare pasi) {
    return {.Fel = TPasActualizare::Daca, .Conditie = std::move(conditie), .Pasi = std::move(pasi)};
}
TPasActualizare DacaExista(const QString& coloana, TPasiActualizare pasi) {
    // The name is captured by value, since the condition runs long after this call has returned.
    // It looks at the columns as they are when the step's turn comes, not when the list is built.
    return Daca([coloana](const TStareActualizare& stare) { return stare.Sonda.FindField(coloana) != nullptr; },
                std::move(pasi));
}
TPasActualizare DoarPe(TSqlServerKind server, TPasiActualizare pasi) {
    return Daca([server](const TStareActualizare& stare) { return stare.Con.Kind() == server; }, std::move(pasi));
}
TPasActualizare Ruleaza(const QString& sql) { return {.Fel = TPasActualizare::Ruleaza, .SQL = sql}; }
TPasActualizare Cheama(std::function<void(const TStareActualizare&)> cod) {
    return {.Fel = TPasActualizare::Cheama, .Cod = std::move(cod)};
}
} // namespace Pas

QStringList TextCreareTabel(const TDefinitieTabel& def, const QString& tabel, const QString& tipServer,
                            const QString& motorMySQL) {
    QStringList linii{u"CREATE TABLE "_s + tabel + ' ', u"("_s};
    for (const TColoana& c : def.Coloane) {
        const QString tip = c.Tip.SQL(tipServer);
        // The test looks for TEXT anywhere in the type, so MEDIUMTEXT and LONGTEXT go without a
        // default as well.
        const bool cuImplicit = c.ImplicitGol && !(tipServer == u"MySQL"_s && tip.contains(u"TEXT"_s));
        linii << c.Nume + ' ' + tip + (c.NotNull ? u" NOT NULL"_s : QString()) +
                     (cuImplicit ? u" DEFAULT ''"_s : QString()) + ',';
    }
    // Takes the comma off the last column. The definition needs at least one column, because the
    // last line must be a column's line here.
    linii.last().chop(1);
    QString sfarsit = u")"_s;
    if (tipServer == u"MySQL"_s) {
        // This replaces the closing bracket and brings its own: for a column Id the end reads ",
        // KEY (Id)) ENGINE=...".
        if (!def.CheieMySQL.isEmpty()) sfarsit = u", KEY (%1))"_s.arg(def.CheieMySQL);
        sfarsit += u" ENGINE="_s + motorMySQL;
    }
    return linii << sfarsit;
}

namespace {
// ", KEY Data (Data), UNIQUE KEY Cod (Cod)" for the creating statement.
QString CheiMySQL(const TDefinitieTabel& def) {
    QString chei;
    // The plain key takes one of the 64 places, which leaves 63 for the list. Indexes marked
    // FaraMySQL are passed over before the counter moves and use up none.
    int numar = def.CheieMySQL.isEmpty() ? 0 : 1;
    for (const TIndexTabel& index : def.Indecsi)
        if (!index.FaraMySQL && numar++ < MaximIndecsiMySQL)
            chei += u", %1 %2 (%3)"_s.arg(index.Unic ? u"UNIQUE KEY"_s : u"KEY"_s, index.Nume, index.Coloane);
    return chei;
}

// Adds the indexes that a table lacks, on MySQL up to its limit.
class TIndexare {
public:
    TIndexare(TSqlConnection& con, const QString& tabel) : FCon(con), FTabel(tabel) {}

    void Adauga(const TIndexTabel& index) {
        // The list is read at the first index and kept for the following ones, so a table without
        // index steps costs no query.
        if (!FExistenti) ListaIndecsiSQL(FCon, FTabel, FExistenti.emplace());
        if (FCon.Kind() == svMySQL && (index.FaraMySQL || FExistenti->Count() >= MaximIndecsiMySQL)) return;
        if (FCon.Kind() == svSQLite && index.FaraSQLite) return;
        // A new name joins the list at once, so that the limit above stays right without asking
        // the server again.
        if (CreazaIndexSQL(FCon, FTabel, index.Nume, index.Coloane, index.Unic, &*FExistenti, false,
                           index.IgnoraDubluri))
            FExistenti->Add(NumeIndexSQL(FCon.ProviderName(), FTabel, index.Nume));
    }
    void Uita() { FExistenti.reset(); } // something else has changed the indexes

private:
    TSqlConnection& FCon;
    const QString& FTabel;
    std::optional<TStringList> FExistenti;
};

// MySQL ends a transaction at every change of a table.
void InTranzactieDacaSePoate(TSqlConnection& con, const std::function<void()>& schimbari) {
    // On MySQL a rollback could not take back a changed table, so the changes run bare there;
    // elsewhere a failure undoes them together.
    con.Kind() == svMySQL ? schimbari() : con.AllOrNothing(schimbari);
}
} // namespace

void CreeazaTabel(const TDefinitieTabel& def, TSqlConnection& con, const QString& tabel, const QString& motorMySQL,
                  TModCreareTabelSQL mod) {
    const bool mySQL = con.Kind() == svMySQL;
    QStringList text = TextCreareTabel(def, tabel, con.ProviderName(), motorMySQL);
    if (mySQL && mod == mctsqlComplet) { // which has no transaction for this
        // The keys go in front of the closing bracket, or of the plain key that precedes it. Both
        // texts begin with a comma where one is needed, so they join without further care.
        text.last().prepend(CheiMySQL(def));
        con.Execute(text.join(u"\r\n"_s));
        return;
    }
    const auto creeaza = [&] {
        // mctsqlIndex leaves out the table and mctsqlCampuri the indexes; on MySQL, the complete
        // mode has already returned above.
        if (mod != mctsqlIndex) con.Execute(text.join(u"\r\n"_s));
        if (mod == mctsqlCampuri) return;
        TIndexare indecsi(con, tabel);
        for (const TIndexTabel& index : def.Indecsi) indecsi.Adauga(index);
    };
    InTranzactieDacaSePoate(con, creeaza);
}

namespace {

TCampDeAdaugatSQL Camp(const QString& nume, const TTipColoana& tip, bool notNull,
                       const std::optional<QString>& implicit = {}) {
    // Whether there is a default travels apart from its text: an optional that holds an empty text
    // means DEFAULT '', while an empty optional means no default at all.
    return CampDeAdaugatSQL(nume, tip.Tip == ftUnknown ? ftInteger : tip.Tip, tip.VarChar, tip.Marime, notNull,
                            implicit.has_value(), implicit.value_or(QString()));
}

// Runs the steps on one table.
class TActualizare {
public:
    TActualizare(TSqlConnection& con, const QString& tabel, const std::function<void(const QString&)>& progres,
                 int versiune, IJurnalActualizare* jurnal)
        : FCon(con), FTabel(tabel), FProgres(progres), FJurnal(jurnal), FSonda(&con),
          FIndecsi(con, tabel), FStare{con, tabel, FSonda, versiune} {
        // The condition never holds, so the server sends the columns without any rows, however
        // large the table is.
        FSonda.Open(u"SELECT * FROM "_s + tabel + u" WHERE 1=0"_s);
    }

    void Ruleaza(const TPasiActualizare& pasi) {
        for (const TPasActualizare& pas : pasi) Ruleaza(pas);
    }

private:
    void Ruleaza(const TPasActualizare& pas) {
        if (FProgres && !pas.Progres.isEmpty()) FProgres(pas.Progres);
        switch (pas.Fel) {
        case TPasActualizare::Adauga: return Adauga(pas);
        case TPasActualizare::AdaugaLipsa: return AdaugaLipsa(pas.Coloane);
        case TPasActualizare::Schimba:
            // A change is checked and made column by column, whereas Adauga gets the whole list
            // and adds it in one go.
            for (const QString& nume : NumeDeColoane(pas.Nume)) Schimba(nume, pas);
            return;
        case TPasActualizare::Sterge:
            for (const QString& nume : NumeDeColoane(pas.Nume)) Sterge(nume);
            return;
        case TPasActualizare::Indexeaza: return FIndecsi.Adauga(pas.Index);
        case TPasActualizare::StergeIndex:
            if (StergeIndexSQL(FCon, FTabel, pas.Nume)) FIndecsi.Uita();
            return;
        case TPasActualizare::Daca:
            // The condition is asked only now, so it sees what the earlier steps have done to the
            // table.
            if (pas.Conditie(FStare)) InTranzactieDacaSePoate(FCon, [&] { Ruleaza(pas.Pasi); });
            return;
        // Nothing is checked first: the statement runs each time the step is reached. It must bear
        // repetition, or stand under a step that runs only when needed.
        case TPasActualizare::Ruleaza: FCon.Execute(pas.SQL.arg(FTabel)); return;
        // The code may have created or dropped indexes, so the list is read again when next
        // needed.
        case TPasActualizare::Cheama: pas.Cod(FStare); return FIndecsi.Uita();
        }
    }

    void TabelulSaSchimbat() {
        FSonda.Close();
        // Reopening fetches the new columns. FStare refers to this same object, so conditions see
        // them too.
        FSonda.Open();
        FIndecsi.Uita();
    }

    void Adauga(const TPasActualizare& pas) {
        QStringList nume = NumeDeColoane(pas.Nume);
        if (pas.Fiecare) nume.removeIf([this](const QString& coloana) { return FSonda.FindField(coloana); });
        if (nume.isEmpty()) return;
        // The first name stands for the group: for "A;B" with A present and B missing, nothing is
        // added. With Fiecare the names that exist are already gone, so the first one is missing.
        const bool lipseste = !FSonda.FindField(nume.first());
        // The journal matters only when work follows the adding of the column. Without a value to
        // fill in or nested steps, the column's presence alone tells that the step is done.
        const bool inJurnal = FJurnal && (pas.Umple || !pas.Pasi.empty());
        const QString cheie = FTabel + u'.' + nume.first();
        if (!lipseste && !(inJurnal && FJurnal->EsteNeterminat(cheie))) return;

        // Noted before the column appears. If the run breaks off between adding and filling, the
        // next one finds the column present but its key unfinished, and goes on with the filling
        // instead of returning above.
        if (inJurnal) FJurnal->Incepe(cheie);
        if (lipseste) AdaugaColoanele(Camp(nume.join(u';'), pas.Tip, pas.NotNull, pas.Implicit), pas.Tip.Zecimale);
        // Only Nulls are replaced, so a repeated run keeps the values that rows have received in
        // the meantime.
        if (pas.Umple)
            for (const QString& coloana : nume) InlocuiesteNull(coloana, *pas.Umple);
        Ruleaza(pas.Pasi);
        // Must stay last: a key closed earlier would hide nested steps that did not run.
        if (inJurnal) FJurnal->Termina(cheie);
    }

    void AdaugaColoanele(const TCampDeAdaugatSQL& camp, int zecimale) {
        if (camp.FieldT == ftAutoInc && FCon.Kind() == svSQLite) // which cannot add a key
            RefaTabelSQLite(nullptr, FCon, FTabel, CreatorSQLiteCuColoana(FTabel, camp));
        else
            AdaugaCampSQL(FSonda, FCon, FTabel, camp, {}, zecimale);
        // The following steps look for their columns in the probe, which still shows the table as
        // it was.
        TabelulSaSchimbat();
    }

    void AdaugaLipsa(const TColoane& coloane) {
        std::vector<TCampDeAdaugatSQL> campuri;
        for (const TColoana& coloana : coloane) campuri.push_back(Camp(coloana.Nume, coloana.Tip, coloana.NotNull));
        if (AdaugaCampuriLipsaSQL(FSonda, FCon, campuri, FTabel)) TabelulSaSchimbat();
    }

    void InlocuiesteNull(const QString& coloana, const QVariant& valoare) {
        // The value goes as a parameter, so its type and quotes need no care; only the names
        // become part of the text.
        FCon.Execute(u"UPDATE %1 SET %2=:valoare WHERE %2 IS NULL"_s.arg(FTabel, coloana), {u"valoare"_s, valoare});
    }

    void Schimba(const QString& nume, const TPasActualizare& pas) {
        const TCampDeAdaugatSQL camp = Camp(nume, pas.Tip, pas.NotNull, pas.Implicit);
        const TField* actual = FSonda.FindField(nume);
        // A missing column is not created here. Fortat skips the comparison of types, so such a
        // step rebuilds the column on each run.
        if (!actual || (!pas.Fortat && CampPotrivitSQL(FCon, FTabel, camp, pas.Tip.Zecimale))) return;
        // Nulls left in the column would make the server refuse NOT NULL. The empty text fits only
        // text columns, so others keep theirs.
        if (pas.NotNull && KindOf(actual->DataType()) == ckText) InlocuiesteNull(nume, u""_s);
        try {
            ModifyFieldOnlyToSQL(nullptr, FCon, FTabel, camp, CreatorSQLiteCuColoana(FTabel, camp, pas.Tip.Zecimale),
                                 true, pas.Tip.Zecimale);
        } catch (const EDatabaseError&) {
            if (!pas.IgnoraEroarea) throw;
        }
        // Also reached after an ignored error, so that the probe shows whatever the attempt has
        // left behind.
        TabelulSaSchimbat();
    }

    void Sterge(const QString& nume) {
        if (StergeCampSQL(FSonda, FCon, FTabel, nume, CreatorSQLiteFaraColoana(FTabel, nume))) TabelulSaSchimbat();
    }

    // The references belong to the caller of ActualizeazaTabel, so an object of this class must
    // not outlive that call.
    TSqlConnection& FCon;
    const QString& FTabel;
    const std::function<void(const QString&)>& FProgres;
    IJurnalActualizare* FJurnal;
    TSqlQuery FSonda;
    TIndexare FIndecsi;
    // Refers to FSonda and must therefore stay declared after it: members are built in the order
    // of their declaration.
    const TStareActualizare FStare;
};

} // namespace

void ActualizeazaTabel(const TDefinitieTabel& def, TSqlConnection& con, const QString& tabel,
                       const std::function<void(const QString&)>& progres, int versiune, IJurnalActualizare* jurnal) {
    // Without steps no object is made, which also saves the probe query.
    if (!def.Pasi.empty()) TActualizare(con, tabel, progres, versiune, jurnal).Ruleaza(def.Pasi);
}
