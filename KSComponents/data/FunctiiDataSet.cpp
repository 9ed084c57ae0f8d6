// Reads, writes and copies rows of any dataset through its fields.
#include "KSComponents/data/FunctiiDataSet.h"

#include "KSComponents/data/Bife.h"
#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/data/Perechi.h"
#include "KSComponents/text/Conversii.h"
#include "KSComponents/text/Mesaje.h"
#include "platform/base/NVLog.h"
#include "platform/base/StringList.h"
#include "platform/data/DataPacket.h"
#include "platform/data/Filter.h"

#include <QBuffer>
#include <QSet>
#include <cmath>

// ---- Reading by name -------------------------------------------------------------------------------------------------

QString CitesteCampText(const TDataSet& ds, const QString& camp, const QString& implicit) {
    const TField* field = ds.FindField(camp);
    return field ? field->AsString() : implicit;
}

namespace {

// A blank number field counts as missing when it is Null or holds an empty text, which no
// conversion could read. A stored 0 is a value and does not count as empty.
bool EsteGol(const TField& field) {
    return field.IsNull() || (KindOf(field.DataType()) == ckText && field.AsString().isEmpty());
}

// The rows of the view as a table of their own.
TDataPacket CopieVedere(TDataSet& ds) {
    // Ends a running edit first, so that the copy holds what was typed. This can post a row into
    // the source, or raise when the post fails.
    IncheieEditarea(ds);
    TDataPacket copie{Structura(ds), {}, {}};
    copie.Rows = TRows(copie.Fields);
    for (TBookmark rand : ds.VisibleRows()) {
        const TRowView valori = ds.Row(rand);
        const TRow nou = copie.Rows.Append();
        // Index i means the same column on both sides, because Structura takes the leading fields
        // of the dataset in their order. Null cells are skipped, which counts on Append giving a
        // row of Null cells.
        for (int i = 0; i < copie.Fields.Count(); ++i)
            if (!valori.IsNull(i)) copie.Rows.Writable(i).SetCell(nou, valori.Cell(i));
    }
    return copie;
}

// The current values of a row, to be written into the fields of the same names of another one.
class TRandCopiat {
public:
    // Pairs the fields once, by target field. The pairs hold pointers into both datasets, so
    // neither may lose or rebuild its fields while this object lives.
    TRandCopiat(const TDataSet& sursa, const TDataSet& destinatie) {
        for (int i = 0; i < destinatie.FieldCount(); ++i) {
            TField& in = destinatie.Fields(i);
            const TField* din = in.IsCalculated() ? nullptr : sursa.FindField(in.FieldName());
            if (din && !din->IsCalculated()) FPerechi.push_back({din, &in});
        }
    }
    // Takes the values out of the source's current row. This has to happen before Adauga: when
    // source and target are the same dataset, the append moves the current row, and the fields
    // would then read the new one.
    void Citeste() {
        FValori.clear();
        for (const auto& [din, in] : FPerechi) FValori += din->Value();
    }
    // Appends a row and leaves it in insert state.
    void Adauga(TDataSet& destinatie) const {
        destinatie.Append();
        qsizetype i = 0;
        // Value i belongs to pair i, so Citeste must have run before.
        for (const auto& [din, in] : FPerechi) in->SetValue(FValori[i++]);
    }

private:
    std::vector<std::pair<const TField*, TField*>> FPerechi; // read from, written to
    QVariantList FValori;
};

// Runs a change of the dataset; when it fails, the row that it was writing is cancelled.
template <class TSchimbare>
void SauRenunta(TDataSet& ds, TSchimbare schimbare) {
    // The change includes its own Post, so a failed conversion and a refused post both end in
    // Cancel. The exception goes on to the caller unchanged.
    try {
        schimbare();
    } catch (...) {
        ds.Cancel();
        throw;
    }
}

} // namespace

int CitesteCampInt(const TDataSet& ds, const QString& camp, int implicit) {
    const TField* field = ds.FindField(camp);
    return field && !EsteGol(*field) ? field->AsInteger() : implicit;
}

double CitesteCampFloat(const TDataSet& ds, const QString& camp, double implicit) {
    const TField* field = ds.FindField(camp);
    return field && !EsteGol(*field) ? field->AsFloat() : implicit;
}

bool CitesteCampBool(const TDataSet& ds, const QString& camp, bool implicit) {
    const TField* field = ds.FindField(camp);
    // Unlike the number readers, a Null or empty field does not give the default here; only a
    // missing field does.
    return field ? EsteBifat(*field) : implicit;
}

QString ValoareCampText(const TDataSet& ds, const QString& camp) { return ds.FieldByName(camp).AsString(); }

int ValoareCampInt(const TDataSet& ds, const QString& camp) { return ds.FieldByName(camp).AsInteger(); }

bool ValoareCampBool(const TDataSet& ds, const QString& camp) { return EsteBifat(ds.FieldByName(camp)); }

bool CampGolSauEgal(const TDataSet& ds, const QString& camp, const QString& text) {
    const TField* field = ds.FindField(camp);
    const QString valoare = field ? field->AsString() : QString();
    return valoare.isEmpty() || valoare == text;
}

// ---- Writing and posting ---------------------------------------------------------------------------------------------

void ScrieCampText(TDataSet& ds, const QString& camp, const QString& text) { ds.FieldByName(camp).SetAsString(text); }

void AsiguraModEditare(TDataSet& ds) {
    // A row that is already in edit or insert state is left alone, so what was written into it
    // stays.
    if (ds.State() == dsBrowse) ds.Edit();
}

void IncheieEditarea(TDataSet& ds) {
    if (ds.State() != dsEdit && ds.State() != dsInsert) return;
    // An appended row into which nothing was written leaves no trace in the table.
    ds.Modified() ? ds.Post() : ds.Cancel();
}

void PostDacaEditare(TDataSet& ds) {
    // Unlike IncheieEditarea, this posts an unmodified row too.
    if (ds.State() != dsEdit && ds.State() != dsInsert) return;
    try {
        ds.Post();
    } catch (const EDatabaseError& e) {
        QString text = e.Message();
        // The translation compares the whole message, so it has to come before the table's name is
        // put in front.
        if (text == QLatin1String(DatabaseTexts::KeyViolation)) text = TraduceMesajExceptie(text);
        const auto* cds = dynamic_cast<const TKSClientDataSet*>(&ds);
        if (cds && !(cds->FCache_FileName.isEmpty() && cds->FileName().isEmpty()))
            text = cds->FileOrTableName() + u": "_s + text;
        throw EDatabaseError(text);
    }
}

// ---- Rows ------------------------------------------------------------------------------------------------------------

void ScriePerechi(TDataSet& ds, const TPerechi& valori) {
    // Pairs are written in their order, so the last one wins when a name occurs twice. A name
    // without a field raises.
    for (const TNVNameValuePair& p : valori) ds.FieldByName(p.Name).SetValue(p.Value);
}

void AdaugaPerechi(TDataSet& ds, const TPerechi& valori) {
    ds.Append();
    ScriePerechi(ds, valori);
    ds.Post();
}

void AdaugaInregistrareaCurenta(TDataSet& destinatie, TDataSet& sursa, const TPerechi& valori) {
    TRandCopiat rand(sursa, destinatie);
    rand.Citeste();
    SauRenunta(destinatie, [&] {
        rand.Adauga(destinatie);
        // The pairs come after the copied values and before the post, so a new key given here is
        // in place when the row is checked.
        ScriePerechi(destinatie, valori);
        destinatie.Post();
    });
}

void DuplicaInregistrarea(TDataSet& ds, const TPerechi& valori) {
    TRandCopiat rand(ds, ds);
    // The values are taken before the pairs change the row. With Nr = 5 in the row and the pair Nr
    // = 6, the existing row is posted with 6 and the new one stands in insert state with 5.
    rand.Citeste();
    SauRenunta(ds, [&] {
        // Without pairs no edit is opened; one that the caller left running is still posted below.
        if (!valori.empty()) AsiguraModEditare(ds);
        ScriePerechi(ds, valori);
        PostDacaEditare(ds);
        rand.Adauga(ds);
    });
}

void InlocuiesteInregistrarileCDS(TClientDataSet& destinatie, TDataSet& sursa) {
    TClientDataSet copie; // the source may share its rows with the target
    // The copy must be complete before the target is emptied, or a source sharing its rows would
    // have none left to give.
    copie.SetContents(CopieVedere(sursa));
    const TControlsLock tacere(destinatie);
    destinatie.EmptyDataSet();
    TRandCopiat rand(copie, destinatie);
    for (; !copie.Eof(); copie.Next()) {
        rand.Citeste();
        SauRenunta(destinatie, [&] {
            rand.Adauga(destinatie);
            destinatie.Post();
        });
    }
}

TFieldDefs Structura(const TDataSet& ds) {
    TFieldDefs fields;
    // The loop ends at the first calculated field, so it counts on these standing behind the
    // stored ones. Thereby position i in the result is also the field's index in the dataset and
    // its column in a row view.
    for (int i = 0; i < ds.FieldCount() && !ds.Fields(i).IsCalculated(); ++i) {
        const TField& field = ds.Fields(i);
        fields.Add({field.FieldName(), field.DataType(), field.Size(), field.Precision()});
    }
    return fields;
}

void CopiazaDefinitiiCampuri(TFieldDefs& destinatie, const TFieldDefs& sursa) {
    // Runs over a copy, so that the same list may stand on both sides without growing under the
    // loop.
    for (const TFieldDef& def : TFieldDefs(sursa)) destinatie.Add(def);
}

void CopiazaStructuraSiDate(TClientDataSet& destinatie, TDataSet& sursa) {
    // Checked before the target is touched, so it keeps its contents when the source has no
    // fields.
    if (sursa.FieldCount() == 0) throw EDatabaseError(u"CopiazaStructuraSiDate: %1 has no fields"_s.arg(sursa.Name()));
    destinatie.SetContents(CopieVedere(sursa));
}

void CopiazaDateCDS(TClientDataSet& destinatie, TClientDataSet& sursa) {
    IncheieEditarea(sursa);
    // The switch is read before the contents are replaced and set again afterwards. A closed
    // target counts as logging.
    const bool jurnal = !destinatie.Active() || destinatie.LogChanges();
    destinatie.SetContents(sursa.Contents());
    destinatie.SetLogChanges(jurnal);
}

void UmpleListaValoriCamp(TStringList& lista, TDataSet& ds, const QString& camp,
                          const std::function<QString(const QString&)>& traduce, const QString& filtru) {
    const TField& field = ds.FieldByName(camp);
    // The rows are read below by column, and a calculated field has none there.
    if (field.IsCalculated()) RaiseDatabaseError(ds.Name(), DatabaseTexts::CalculatedField, camp);
    const TFilter filter = TFilter::Compile(filtru, Structura(ds));
    IncheieEditarea(ds);
    QSet<QString> gasite;
    for (TBookmark rand : ds.VisibleRows()) {
        // Rows are read through their bookmarks, so the loop does not move the dataset's current
        // row.
        const TRowView valori = ds.Row(rand);
        if (!filter.Passes(valori)) continue;
        const QString text = valori.AsString(field.Index());
        // Values are compared before translation: two different ones that translate to the same
        // text are both added.
        if (gasite.contains(text)) continue;
        gasite.insert(text);
        lista.Add(traduce ? traduce(text) : text);
    }
}

// ---- A view left as it was -------------------------------------------------------------------------------------------

TPastreazaVedere::TPastreazaVedere(TDataSet& ds, bool siRandul)
    : FDataSet(ds), FControale(ds), FSiRandul(siRandul), FFiltru(ds.Filter()), FFiltrat(ds.Filtered()),
      FOrdine(ds.IndexFieldNames()) {
    // A named index and an order by field names are two ways of sorting; the name is kept too, so
    // that Restaureaza can tell which was in use.
    if (const auto* cds = dynamic_cast<TClientDataSet*>(&ds)) FIndex = cds->IndexName();
    if (siRandul && ds.Active()) FRand = ds.GetBookmark();
}

TPastreazaVedere::~TPastreazaVedere() {
    // A destructor must not let an exception out. The second attempt runs after the edit is
    // dropped, so the view comes back at the cost of the unsaved row.
    try {
        Restaureaza();
    } catch (const std::exception& e) { // an edit that was left running and cannot be posted
        TNVLog::ScrieInLog(TextExceptie(&e));
        try {
            FDataSet.Cancel();
            Restaureaza();
        } catch (const std::exception& e2) {
            TNVLog::ScrieInLog(TextExceptie(&e2));
        }
    }
}

void TPastreazaVedere::Restaureaza() {
    if (!FDataSet.Active()) return;
    auto* cds = dynamic_cast<TClientDataSet*>(&FDataSet);
    // A named index goes before field names. If there was none but the block chose one, the field
    // order is set again even when its text is unchanged.
    if (cds && !FIndex.isEmpty()) {
        if (cds->IndexName() != FIndex) cds->SetIndexName(FIndex);
    } else if (FDataSet.IndexFieldNames() != FOrdine || (cds && !cds->IndexName().isEmpty())) {
        FDataSet.SetIndexFieldNames(FOrdine);
    }
    if (FDataSet.Filter() != FFiltru) FDataSet.SetFilter(FFiltru);
    if (FDataSet.Filtered() != FFiltrat) FDataSet.SetFiltered(FFiltrat);
    // The row comes last, because changing order or filter can move it. A row deleted in the block
    // is not looked for.
    if (FSiRandul && FDataSet.GetBookmark() != FRand && FDataSet.BookmarkValid(FRand)) FDataSet.GotoBookmark(FRand);
}

// ---- Tables inside blobs ---------------------------------------------------------------------------------------------

static TDataPacket TabelDinCamp(const TField& camp) { // without rows when the field is empty
    TDataPacket tabel;
    QBuffer buffer;
    buffer.setData(camp.AsBytes());
    buffer.open(QIODevice::ReadOnly);
    // An empty blob is not parsed; the result then has neither fields nor rows, which both callers
    // check for.
    if (buffer.size() > 0) CitesteDataPacket(buffer, tabel);
    return tabel;
}

namespace {

// The neighbours between which a value lies among rising keys, and where between them it lies (0 to 1).
struct TLoc {
    // Positions in the list of keys, equal when the value lies on a key or just outside the ends.
    size_t Inainte, Dupa;
    double Parte;
};

// The keys must rise. For keys 10, 20, 40 and v = 25 the loop stops at 40 and gives positions 1
// and 2 with the part (25 - 20) / (40 - 20) = 0.25.
std::optional<TLoc> Cauta(const std::vector<double>& chei, double v) {
    constexpr double toleranta = 0.001;
    // The range test is negated as a whole so that NaN, for which every comparison is false, also
    // gives nothing.
    if (chei.empty() || !(v >= chei.front() - toleranta && v <= chei.back() + toleranta)) return {};
    for (size_t i = 0; i < chei.size(); ++i) {
        if (v > chei[i]) continue;
        // A value slightly below the first key is taken as that key. Past this line v lies
        // strictly between two keys, so the divisor is above zero.
        if (i == 0 || v == chei[i]) return TLoc{i, i, 0};
        return TLoc{i - 1, i, (v - chei[i - 1]) / (chei[i] - chei[i - 1])};
    }
    // Reached only when v exceeds the last key within the tolerance; it counts as that key.
    return TLoc{chei.size() - 1, chei.size() - 1, 0};
}

} // namespace

std::optional<double> InterpolareBiliniaraTabel(const TField& camp, double y, double x) {
    const TDataPacket tabel = TabelDinCamp(camp);
    const std::vector<TRow> randuri = tabel.Rows.InOrder();
    if (randuri.empty()) return {};
    // Nothing for a missing column as well as for a Null cell; this is what ends both key loops
    // below.
    const auto valoare = [&](TRow rand, const QString& nume) -> std::optional<double> {
        const int coloana = tabel.Fields.IndexOf(nume);
        if (coloana < 0 || tabel.Rows.Column(coloana).IsNull(rand)) return {};
        return CellInReal(tabel.Rows.Column(coloana).Cell(rand), tabel.Fields[coloana].DataType);
    };
    const auto coloana = [](size_t i) { return u"C%1"_s.arg(i + 1); };
    // Column keys are read up to the first gap: with C1 to C3 filled and C4 Null there are three,
    // and later columns are not used.
    std::vector<double> cheiX, cheiY;
    while (const auto cheie = valoare(randuri[0], coloana(cheiX.size()))) cheiX.push_back(*cheie);
    // Key i stands in row i + 1, behind the row of column keys. The first Null in H ends the list.
    while (cheiY.size() + 1 < randuri.size()) {
        const auto cheie = valoare(randuri[cheiY.size() + 1], u"H"_s);
        if (!cheie) break;
        cheiY.push_back(*cheie);
    }
    const auto locX = Cauta(cheiX, x), locY = Cauta(cheiY, y);
    if (!locX || !locY) return {};
    // Interpolates along x within one row. On an exact key both cells are the same one, so a Null
    // beside it does no harm.
    const auto peRand = [&](size_t rand) -> std::optional<double> {
        const auto a = valoare(randuri[rand + 1], coloana(locX->Inainte)),
                   b = valoare(randuri[rand + 1], coloana(locX->Dupa));
        if (!a || !b) return {};
        return *a + (*b - *a) * locX->Parte;
    };
    const auto a = peRand(locY->Inainte), b = peRand(locY->Dupa);
    if (!a || !b) return {};
    // Example: keys x 10 and 20, y 1 and 2, rows 100, 200 and 300, 400. For x = 12.5 and y = 1.5
    // the rows give 125 and 325, and the result is 225.
    return *a + (*b - *a) * locY->Parte;
}

TPerechi PerechiNumeValoareDinBlob(const TField& camp) {
    const TDataPacket tabel = TabelDinCamp(camp);
    const int coloane = tabel.Fields.Count();
    int nume = tabel.Fields.IndexOf(u"Nume"_s), valoare = tabel.Fields.IndexOf(u"Valoare"_s);
    int tip = tabel.Fields.IndexOf(u"Tip"_s);
    // If either name is missing, all three places are set anew, even when a column "Tip" was
    // found. Two columns are read as name and value; from three on, the second is the type and the
    // third the value.
    if (nume < 0 || valoare < 0) { // by place: name, type, value, or name and value
        nume = 0;
        valoare = coloane > 2 ? 2 : 1;
        tip = coloane > 2 ? 1 : -1;
    }
    TPerechi perechi;
    // Covers the empty blob, which has no columns, and a table with only one.
    if (valoare >= coloane) return perechi;
    for (TRow rand : tabel.Rows.InOrder()) {
        const auto text = [&](int coloana) {
            return CellInText(tabel.Rows.Column(coloana).Cell(rand), tabel.Fields[coloana].DataType);
        };
        // Without a type column the value stays a text; with one, each row's own type decides the
        // conversion.
        perechi.push_back(
            {text(nume), tip < 0 ? QVariant(text(valoare)) : TextCuTipInVariant(text(valoare), text(tip), false)});
    }
    return perechi;
}
