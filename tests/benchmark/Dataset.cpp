// The table in memory beside SQLite's ":memory:" with prepared statements: the same rows, the same questions, one after
// the other in one process. The counter "faster" tells how many times as fast as SQLite the table is.
#include "platform/data/ClientDataSet.h"

#include <benchmark/benchmark.h>
#include <chrono>
#include <malloc.h>
#include <sqlite3.h>

namespace {

// Gives the same tasks to TClientDataSet and to an SQLite base in memory and compares time and
// answers. A TSample describes fields and rows, Rows writes them out, and TPeers loads both sides
// from them; Compare then times the two in turn. The article and piece tables are built at first
// use and shared by the benchmarks that search and walk, which is why these remove their order and
// filter when done. The last benchmark works on a table of its own, without SQLite.
double Seconds() { return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count(); }

// ---- The rows --------------------------------------------------------------------------------------------------------

struct TValue {
    TFieldType Type = ftUnknown; // ftUnknown: Null
    QString Text;
    // Carries whole numbers, booleans and dates too; the type decides how it is written to a
    // table.
    double Number = 0;
};

// A recipe instead of stored rows: the same row number gives the same values. The vector passed to
// Row must already have one element for each field, since it is filled by index.
struct TSample {
    TFieldDefs Fields;
    int RowCount;
    std::function<void(int row, std::vector<TValue>& values)> Row;
};

// Articles with variants: a unique key of two fields, names, and texts that repeat.
TSample Articles() {
    TSample s;
    s.RowCount = 100000;
    for (const char* name : {"Cod", "Varianta", "Denumire", "Categorie", "Culoare", "UM"})
        s.Fields.Add(name, ftWideString, 50);
    for (const char* name : {"Pret", "Greutate", "Cantitate"}) s.Fields.Add(name, ftFloat);
    for (const char* name : {"Ordine", "Pozitie"}) s.Fields.Add(name, ftInteger);
    s.Fields.Add(u"Modificat"_s, ftDateTime);
    s.Row = [](int row, std::vector<TValue>& v) {
        // Five rows share a code. 7919 has no common factor with 20000, so the 20,000 groups get
        // different codes: rows 0 to 4 have 0, rows 5 to 9 have 7919, rows 10 to 14 have 15838,
        // rows 15 to 19 have 3757.
        const int code = int(qint64(row / 5) * 7919 % 20000); // comes in no order
        // Code 7919 gives "101-007919", since 7919 % 37 is 1.
        v[0] = {ftWideString, u"%1-%2"_s.arg(100 + code % 37).arg(code, 6, 10, QLatin1Char('0'))};
        // The letters A to E tell the five rows of a code apart, which makes the pair of both
        // fields unique.
        v[1] = {ftWideString, QString(QChar(u'A' + row % 5))};
        v[2] = {ftWideString, u"Profil cercevea %1 mm"_s.arg(code)};
        v[3] = {ftWideString, u"Categorie %1"_s.arg(code % 60)};
        v[4] = {ftWideString, u"Culoare %1"_s.arg(row % 200)};
        v[5] = {ftWideString, u"buc"_s};
        v[6] = {ftFloat, {}, (code * 37 % 10000) / 100.0};
        v[7] = {ftFloat, {}, (code % 500) / 1000.0};
        v[8] = {ftFloat, {}, double(row % 50)};
        v[9] = {ftInteger, {}, double(row)};
        v[10] = {ftInteger, {}, double(row % 12)};
        v[11] = {ftDateTime, {}, 45000 + row / 100.0};
    };
    return s;
}

// Pieces to cut: 378 fields, of which a row fills six of ten.
TSample Pieces() {
    TSample s;
    s.RowCount = 10000;
    const TFieldType types[] = {ftWideString, ftFloat,   ftInteger, ftWideString, ftFloat,
                                ftWideString, ftInteger, ftFloat,   ftBoolean,    ftWideMemo};
    for (int i = 0; i < 378; ++i) s.Fields.Add(u"F%1"_s.arg(i), types[i % 10], types[i % 10] == ftWideString ? 50 : 0);
    // The lambda keeps its own copy of the types, because the local array is gone by the time Row
    // is called.
    s.Row = [types = std::vector<TFieldType>(std::begin(types), std::end(types))](int row, std::vector<TValue>& v) {
        for (int i = 0; i < 378; ++i) {
            const TFieldType type = types[std::size_t(i) % 10];
            // The first three fields are never Null, as the searches and walks use them. For the
            // others, i * 7 runs through all ten last digits in ten fields: in row 0 field 3 gives
            // 1 and is filled, field 4 gives 8 and is Null. The pattern shifts every 64 rows.
            if (i > 2 && (i * 7 + row / 64) % 10 >= 6)
                v[std::size_t(i)] = {};
            else if (KindOf(type) == ckText)
                v[std::size_t(i)] = {type, i == 0 ? u"P%1"_s.arg(row) : u"text %1"_s.arg((row + i) % 100)};
            else
                v[std::size_t(i)] = {type,
                                     {},
                                     type == ftFloat     ? (row * 13 + i) / 10.0
                                     : type == ftBoolean ? row % 2
                                                         : row % 1000 + i};
        }
    };
    return s;
}

// ---- Both tables -----------------------------------------------------------------------------------------------------

void Fill(TClientDataSet& ds, const TSample& sample, const std::vector<std::vector<TValue>>& rows) {
    // The fields are looked up once, so the loop over the rows measures writing and not the search
    // for fields.
    std::vector<TField*> fields;
    for (int i = 0; i < sample.Fields.Count(); ++i) fields.push_back(&ds.Fields(i));
    for (const auto& row : rows) {
        ds.Append();
        for (std::size_t i = 0; i < row.size(); ++i) {
            const TValue& value = row[i];
            switch (value.Type) {
            // Nothing is written for a Null, so the field stays as Append left it.
            case ftUnknown: break;
            case ftWideString:
            case ftWideMemo: fields[i]->SetAsString(value.Text); break;
            case ftInteger: fields[i]->SetAsInteger(int(value.Number)); break;
            case ftBoolean: fields[i]->SetAsBoolean(value.Number != 0); break;
            case ftDateTime: fields[i]->SetAsDateTime(TDateTime::FromDouble(value.Number)); break;
            default: fields[i]->SetAsFloat(value.Number);
            }
        }
        ds.Post();
    }
}

// Owns the connection and the statements made by Prepare. Callers get bare pointers that are valid
// as long as this object lives and must not finalize them.
class TSqlite {
public:
    TSqlite() { sqlite3_open(":memory:", &FBase); }
    ~TSqlite() {
        // The statements go first: sqlite3_close refuses to close a connection that still has
        // some.
        for (sqlite3_stmt* statement : FStatements) sqlite3_finalize(statement);
        sqlite3_close(FBase);
    }
    void Run(const QString& sql) {
        // A failed command would leave the comparison without meaning, so the program stops at
        // once.
        if (sqlite3_exec(FBase, sql.toUtf8(), nullptr, nullptr, nullptr) != SQLITE_OK) std::abort();
    }
    sqlite3_stmt* Prepare(const QString& sql) {
        sqlite3_stmt* statement = nullptr;
        if (sqlite3_prepare_v2(FBase, sql.toUtf8(), -1, &statement, nullptr) != SQLITE_OK) std::abort();
        FStatements.push_back(statement);
        return statement;
    }
    // Parameters count from 1, while the columns read by Text count from 0.
    static void Bind(sqlite3_stmt* s, int i, const QString& text) {
        const QByteArray utf8 = text.toUtf8();
        // SQLITE_TRANSIENT makes SQLite copy the bytes, which is needed as the buffer dies when
        // this method returns.
        sqlite3_bind_text(s, i, utf8.constData(), int(utf8.size()), SQLITE_TRANSIENT);
    }
    static QString Text(sqlite3_stmt* s, int i) {
        return QString::fromUtf8(reinterpret_cast<const char*>(sqlite3_column_text(s, i)), sqlite3_column_bytes(s, i));
    }

    void Create(const TSample& sample) {
        QStringList columns, places;
        for (const TFieldDef& field : sample.Fields) {
            const TCellKind kind = KindOf(field.DataType);
            // Whatever is neither text nor whole becomes REAL, the same three kinds by which Fill
            // binds its values.
            columns += field.Name + (kind == ckText ? " TEXT" : kind == ckWhole ? " INTEGER" : " REAL");
            places += u"?"_s;
        }
        Run(u"CREATE TABLE t ("_s + columns.join(u","_s) + u")"_s);
        // Prepared after the table exists, since SQLite checks the table's name at this point.
        // Fill depends on this statement, so Create must run before it.
        FInsert = Prepare(u"INSERT INTO t VALUES ("_s + places.join(u","_s) + u")"_s);
    }
    void Fill(const std::vector<std::vector<TValue>>& rows) {
        // One transaction holds all rows; otherwise SQLite would open and commit one for each
        // insert.
        Run(u"BEGIN"_s);
        for (const auto& row : rows) {
            for (std::size_t i = 0; i < row.size(); ++i) {
                const TValue& value = row[i];
                const int place = int(i) + 1;
                // A Null must be bound explicitly: sqlite3_reset keeps the bindings, so the value
                // of the previous row would be inserted again.
                if (value.Type == ftUnknown)
                    sqlite3_bind_null(FInsert, place);
                else if (KindOf(value.Type) == ckText)
                    Bind(FInsert, place, value.Text);
                else if (KindOf(value.Type) == ckWhole)
                    sqlite3_bind_int(FInsert, place, int(value.Number));
                else
                    sqlite3_bind_double(FInsert, place, value.Number);
            }
            sqlite3_step(FInsert);
            sqlite3_reset(FInsert);
        }
        Run(u"COMMIT"_s);
    }

private:
    sqlite3* FBase = nullptr;
    sqlite3_stmt* FInsert = nullptr;
    std::vector<sqlite3_stmt*> FStatements;
};

// Writes out the whole sample beforehand, so that making the values is not part of any measured
// time.
std::vector<std::vector<TValue>> Rows(const TSample& sample) {
    std::vector<std::vector<TValue>> rows(std::size_t(sample.RowCount),
                                          std::vector<TValue>(std::size_t(sample.Fields.Count())));
    for (int i = 0; i < sample.RowCount; ++i) sample.Row(i, rows[std::size_t(i)]);
    return rows;
}

struct TPeers {
    // Must stay declared before Data, which is computed from this member while the object is being
    // constructed.
    TSample Sample;
    std::vector<std::vector<TValue>> Data;
    TClientDataSet Ours;
    TSqlite Theirs;

    explicit TPeers(TSample sample) : Sample(std::move(sample)), Data(Rows(Sample)) {
        Ours.FieldDefs() = Sample.Fields;
        Ours.CreateDataSet();
        // Switched off before loading, so the rows are not also recorded as changes.
        Ours.SetLogChanges(false);
        Fill(Ours, Sample, Data);
        Theirs.Create(Sample);
        Theirs.Fill(Data);
    }
};

TPeers& ArticlePeers() {
    // Built at the first call, which happens before the timing starts, and only if a benchmark
    // needs it.
    static TPeers peers(Articles());
    return peers;
}
TPeers& PiecePeers() {
    static TPeers peers(Pieces());
    return peers;
}

// Runs both in turn, now the one first and now the other; the time shown is ours. Both answer a sum of what they read, which
// must agree.
template <class TOurs, class TTheirs>
void Compare(benchmark::State& state, const TOurs& ours, const TTheirs& theirs) {
    // Index 0 is ours and index 1 is SQLite's, in both arrays.
    double time[2] = {}, answer[2] = {};
    int first = 0;
    for (auto _ : state) {
        for (int which : {first, 1 - first}) {
            const double start = Seconds();
            answer[which] = which == 0 ? double(ours()) : double(theirs());
            const double spent = Seconds() - start;
            time[which] += spent;
            if (which == 0) state.SetIterationTime(spent);
        }
        // Changing the order spreads the advantage of running second, with warm caches, over both
        // sides.
        first = 1 - first;
        // The tolerance is relative, because sums added in a different order round differently. If
        // ours is 0, the other must be 0 too.
        if (std::abs(answer[0] - answer[1]) > 1e-6 * std::abs(answer[0])) state.SkipWithError("the two disagree");
    }
    // Summed over all passes: 60 ms for SQLite against 20 ms for ours gives 3.
    state.counters["faster"] = time[1] / time[0];
}

qint64 HeapInUse() {
    const auto info = mallinfo2();
    // Adds the blocks that malloc maps separately to those in its arenas, since large buffers are
    // counted only there.
    return qint64(info.uordblks + info.hblkhd);
}

void Append(benchmark::State& state, const TSample& sample) {
    const auto rows = Rows(sample);
    qint64 ours = 0, theirs = 0;
    Compare(
        state,
        [&] {
            const qint64 before = HeapInUse();
            TClientDataSet ds;
            ds.FieldDefs() = sample.Fields;
            ds.CreateDataSet();
            ds.SetLogChanges(false);
            Fill(ds, sample, rows);
            // Read while the table still exists. It is destroyed before the lambda returns, so the
            // time of both sides includes freeing the memory.
            ours = HeapInUse() - before;
            // Compared with the row count that the other side returns, so a lost row ends the run
            // with an error.
            return ds.RecordCount();
        },
        [&] {
            const qint64 before = HeapInUse();
            TSqlite base;
            base.Create(sample);
            base.Fill(rows);
            theirs = HeapInUse() - before;
            return sample.RowCount;
        });
    // Both memory counters come from the last pass.
    state.counters["MB"] = double(ours) / 1e6;
    state.counters["memory"] = double(ours) / double(theirs); // times SQLite's
}

void DatasetAppend(benchmark::State& state) { Append(state, Articles()); }
void DatasetAppendWide(benchmark::State& state) { Append(state, Pieces()); }
BENCHMARK(DatasetAppend)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK(DatasetAppendWide)->UseManualTime()->Unit(benchmark::kMillisecond);

// ---- Searching -------------------------------------------------------------------------------------------------------

void FindByKey(benchmark::State& state, TPeers& peers, const QString& fields, int second, const char* read) {
    // The order is set before the timed part, so the searches do not pay for this call.
    peers.Ours.SetIndexFieldNames(fields);
    const QStringList names = fields.split(u';');
    // "Cod;Varianta" gives an index named Cod_Varianta. The base is shared and this function may
    // run more than once, hence IF NOT EXISTS.
    peers.Theirs.Run(u"CREATE INDEX IF NOT EXISTS "_s + QString(fields).replace(u';', u'_') + u" ON t ("_s +
                     names.join(u","_s) + u")"_s);
    // For the articles this reads "SELECT Pret FROM t WHERE Cod=? AND Varianta=?"; the join puts
    // "=? AND " between the names and the pattern adds the last "=?".
    sqlite3_stmt* find =
        peers.Theirs.Prepare(u"SELECT %1 FROM t WHERE %2=?"_s.arg(QLatin1String(read), names.join(u"=? AND "_s)));
    const TField& field = peers.Ours.FieldByName(read);
    constexpr int searches = 20000;
    struct TKey {
        QString First, Text;
        int Whole;
    };
    std::vector<TKey> keys; // apart from the sample's rows, which would have to be fetched into the cache first
    for (int i = 0; i < searches; ++i) {
        // Jumps through the table instead of following it: rows 0, 48271, 96542, 44813 and so on
        // for 100,000 articles. The 20,000 article searches hit different rows, while each of the
        // 10,000 pieces is sought twice.
        const auto& row = peers.Data[std::size_t(qint64(i) * 48271 % peers.Sample.RowCount)];
        // Building the string from pointer and length copies the characters; copying the QString
        // would share the sample's buffer.
        keys.push_back({QString(row[0].Text.constData(), row[0].Text.size()), row[std::size_t(second)].Text,
                        int(row[std::size_t(second)].Number)});
    }
    // The first key decides for all whether the second field is compared as text or as a whole
    // number, so it must not be an empty text.
    const bool isText = !keys[0].Text.isEmpty();
    Compare(
        state,
        [&] {
            double sum = 0;
            for (const TKey& key : keys) {
                // A key that is not found adds nothing, so a miss on one side shows up as
                // different sums.
                if (peers.Ours.FindKey({key.First, isText ? QVariant(key.Text) : QVariant(key.Whole)}))
                    sum += field.AsFloat();
            }
            return sum;
        },
        [&] {
            double sum = 0;
            for (const TKey& key : keys) {
                TSqlite::Bind(find, 1, key.First);
                if (isText)
                    TSqlite::Bind(find, 2, key.Text);
                else
                    sqlite3_bind_int(find, 2, key.Whole);
                // Only the first matching row is read. The reset ends the query and frees the
                // statement for the next key.
                if (sqlite3_step(find) == SQLITE_ROW) sum += sqlite3_column_double(find, 0);
                sqlite3_reset(find);
            }
            return sum;
        });
    state.SetItemsProcessed(state.iterations() * searches);
    // The table is shared, so the order is removed for the benchmarks that follow.
    peers.Ours.SetIndexFieldNames({});
}

void DatasetFindKey(benchmark::State& state) { FindByKey(state, ArticlePeers(), u"Cod;Varianta"_s, 1, "Pret"); }
void DatasetFindKeyWide(benchmark::State& state) { FindByKey(state, PiecePeers(), u"F0;F2"_s, 2, "F1"); }
BENCHMARK(DatasetFindKey)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK(DatasetFindKeyWide)->UseManualTime()->Unit(benchmark::kMillisecond);

// ---- Walking ---------------------------------------------------------------------------------------------------------

// Reads a text and two numbers of every row.
void Walk(benchmark::State& state, TPeers& peers, const QString& order, const QString& filter, const char* text,
          const char* number, const char* whole) {
    TClientDataSet& ds = peers.Ours;
    // An empty filter or order leaves its clause out. Both sides get the same filter text, so it
    // must be valid in both languages.
    sqlite3_stmt* walk = peers.Theirs.Prepare(
        u"SELECT %1, %2, %3 FROM t"_s.arg(QLatin1String(text), QLatin1String(number), QLatin1String(whole)) +
        (filter.isEmpty() ? QString() : u" WHERE "_s + filter) +
        (order.isEmpty() ? QString() : u" ORDER BY "_s + order));
    const TField &t = ds.FieldByName(text), &n = ds.FieldByName(number), &w = ds.FieldByName(whole);
    Compare(
        state,
        [&] {
            double sum = 0;
            // Order and filter are set inside the timed part, as SQLite also does this work while
            // stepping. The loop has no call to First and relies on these settings to place the
            // table on its first row.
            ds.SetIndexFieldNames(order);
            ds.SetFilter(filter);
            ds.SetFiltered(!filter.isEmpty());
            for (; !ds.Eof(); ds.Next()) sum += double(t.AsString().size()) + n.AsFloat() + w.AsInteger();
            return sum;
        },
        [&] {
            double sum = 0;
            while (sqlite3_step(walk) == SQLITE_ROW) {
                // The text is turned back into a QString, so both sides count the same units and
                // both pay for a complete string.
                sum += double(TSqlite::Text(walk, 0).size()) + sqlite3_column_double(walk, 1) +
                       sqlite3_column_int(walk, 2);
            }
            sqlite3_reset(walk);
            return sum;
        });
    ds.SetFiltered(false);
    ds.SetIndexFieldNames({});
}

void DatasetWalk(benchmark::State& state) { Walk(state, ArticlePeers(), {}, {}, "Culoare", "Pret", "Ordine"); }
void DatasetWalkOrdered(benchmark::State& state) {
    // Gives SQLite an index for this order, made outside the timing; without it each walk would
    // sort the rows. Five rows share a name, but their order does not affect the sum.
    ArticlePeers().Theirs.Run(u"CREATE INDEX IF NOT EXISTS Denumire ON t (Denumire)"_s);
    Walk(state, ArticlePeers(), u"Denumire"_s, {}, "Culoare", "Pret", "Ordine");
}
void DatasetWalkFiltered(benchmark::State& state) {
    // The second condition drops one row in 200, those with row % 200 equal to 7.
    Walk(state, ArticlePeers(), {}, u"Pret>50 AND Culoare<>'Culoare 7'"_s, "Culoare", "Pret", "Ordine");
}
void DatasetWalkFilteredByValue(benchmark::State& state) {
    // With this index SQLite can go straight to the category instead of reading the whole table.
    ArticlePeers().Theirs.Run(u"CREATE INDEX IF NOT EXISTS Categorie ON t (Categorie)"_s);
    // The category alone keeps 334 codes of five rows, 1,670 of 100,000, before the price is
    // checked.
    Walk(state, ArticlePeers(), {}, u"Categorie='Categorie 7' AND Pret>50"_s, "Culoare", "Pret", "Ordine");
}
void DatasetWalkWide(benchmark::State& state) { Walk(state, PiecePeers(), {}, {}, "F0", "F1", "F2"); }
void DatasetWalkWideOrdered(benchmark::State& state) {
    // F1 is (row * 13 + 1) / 10 and grows with the row, so this order equals the order in which
    // the rows were added.
    PiecePeers().Theirs.Run(u"CREATE INDEX IF NOT EXISTS F1 ON t (F1)"_s);
    Walk(state, PiecePeers(), u"F1"_s, {}, "F0", "F1", "F2");
}
void DatasetWalkWideFiltered(benchmark::State& state) {
    // F2 is row % 1000 + 2, so 701 rows of each thousand pass the first condition; the second ends
    // at row 6922, where F1 is 8998.7.
    Walk(state, PiecePeers(), {}, u"F2>300 AND F1<9000"_s, "F0", "F1", "F2");
}
BENCHMARK(DatasetWalk)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK(DatasetWalkOrdered)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK(DatasetWalkFiltered)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK(DatasetWalkFilteredByValue)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK(DatasetWalkWide)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK(DatasetWalkWideOrdered)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK(DatasetWalkWideFiltered)->UseManualTime()->Unit(benchmark::kMillisecond);

// 50,000 rows: 100,000 searches by three fields, then 10,000 posts that move rows in that order. Together below a second.
void DatasetSearchAndMove(benchmark::State& state) {
    TClientDataSet ds;
    ds.FieldDefs().Add(u"Pozitie"_s, ftInteger);
    ds.FieldDefs().Add(u"Cod"_s, ftWideString, 30);
    ds.FieldDefs().Add(u"Culoare"_s, ftWideString, 30);
    ds.CreateDataSet();
    // Row i holds i % 10, i / 10 % 1000 and i / 10000, so each of the 10 * 1000 * 5 combinations
    // occurs exactly once.
    for (int i = 0; i < 50000; ++i) {
        ds.Append();
        ds.Fields(0).SetAsInteger(i % 10);
        ds.Fields(1).SetAsString(u"ART%1"_s.arg(i / 10 % 1000));
        ds.Fields(2).SetAsString(u"RAL %1"_s.arg(i / 10000));
        ds.Post();
    }
    ds.SetIndexFieldNames(u"Pozitie;Cod;Culoare"_s);
    TField& culoare = ds.FieldByName(u"Culoare"_s);
    // The table is not rebuilt between passes, so a later pass starts with the colours the
    // previous one left.
    for (auto _ : state) {
        for (int i = 0; i < 100000; ++i) {
            benchmark::DoNotOptimize(ds.FindKey({i % 10, u"ART%1"_s.arg(i % 1000), u"RAL %1"_s.arg(i % 5)}));
        }
        for (int i = 0; i < 10000; ++i) {
            // Searches by the first two of the three ordered fields. Each such pair exists and the
            // edits leave both fields alone, so a row is found in every pass.
            ds.FindKey({i % 10, u"ART%1"_s.arg(i * 7 % 1000)});
            ds.Edit();
            // Changes the last field of the order, so Post has to move the row: i = 1234 finds
            // position 4 with ART638 and gives it RAL 1234.
            culoare.SetAsString(u"RAL %1"_s.arg(i % 5000));
            ds.Post();
        }
    }
}
BENCHMARK(DatasetSearchAndMove)->Unit(benchmark::kMillisecond);

} // namespace
