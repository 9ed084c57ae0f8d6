// Settings are read through a hash from key to row. What is written here is also remembered by key, so that it can be put
// on top of what other programs have saved meanwhile.
#include "containers/SetariDateCDS.h"

#include "KSComponents/data/KSClientDataSet.h"
#include "containers/FolderCache.h"
#include "platform/base/Cai.h"
#include "platform/base/Formate.h"
#include "platform/base/NVLog.h"
#include "platform/data/Filter.h"
#include "platform/sql/SqlDataSet.h"
#include "platform/sql/SqlError.h"

namespace {

const QString Categorie = u"Categorie"_s, Denumire = u"Denumire"_s;

struct TColoana {
    const char* Nume;
    TFieldType Tip;
    int Marime;
};
constexpr TColoana Valori[] = {
    {"ValAnsiStr", ftMemo, 0}, {"ValStr", ftWideMemo, 0}, {"ValInt", ftInteger, 0},
    {"ValFloat", ftFloat, 0},  {"ValBool", ftString, 1},  {"ValBlob", ftBlob, 0},
};

// Keys whose values no log may show: passwords, enciphered or not.
constexpr struct {
    // The category must match in full, the name only by its beginning: "EMail_Password2" in
    // "SetariEMail" would be masked as well.
    const char *Categorie, *Denumire; // the name's beginning
} Secrete[] = {
    {"Intrare", ""},
    {"Export", ""},
    {"Administrator", "cbxAIAssistantKey"},
    {"SetariEMail", "EMail_Password"},
};

// Gives an empty table the two key columns, 100 characters each, and one column for each kind of
// value. Cheie cuts the keys it looks for at the same size.
void CreeazaTabel(TKSClientDataSet& tabel) {
    tabel.FieldDefs().Clear();
    for (const QString& cheie : {Categorie, Denumire}) tabel.FieldDefs().Add(cheie, ftWideString, 100);
    for (const TColoana& coloana : Valori)
        tabel.FieldDefs().Add(QLatin1String(coloana.Nume), coloana.Tip, coloana.Marime);
    tabel.CreateDataSet();
}

} // namespace

TSetariDateCDS::TSetariDateCDS(TFolderCache& cache, const QString& fisier, bool creeaza, bool recreeaza,
                               TArataMesaj mesaj)
    : FCache(&cache), FFisier(fisier), FMesaj(std::move(mesaj)) {
    DeschideFisier(creeaza, recreeaza);
}

// The cache for the file's own folder must exist before FCache takes its address; this holds
// because FCacheProprie is declared before FCache in the class.
TSetariDateCDS::TSetariDateCDS(const QString& cale, bool creeaza, bool recreeaza, TArataMesaj mesaj)
    : FCacheProprie(std::make_unique<TFolderCache>(ExtrageCaleFisier(cale), nullptr, QString(), QString())),
      FCache(FCacheProprie.get()), FFisier(ExtrageNumeFisier(cale)), FMesaj(std::move(mesaj)) {
    DeschideFisier(creeaza, recreeaza);
}

TSetariDateCDS::TSetariDateCDS(TSqlDataSet& tabel, TArataMesaj mesaj) : FTabelSQL(&tabel), FMesaj(std::move(mesaj)) {
    const QString cheie = Categorie + u';' + Denumire;
    // A key that the caller has set stays as it is.
    if (tabel.KeyFields().isEmpty()) tabel.SetKeyFields(cheie);
    tabel.SetIndexFieldNames(cheie);
    // Posted rows wait in the data set until SalveazaSetari calls ApplyUpdates.
    tabel.SetCachedUpdates(true);
    tabel.Open();
    Foloseste(tabel);
}

// Defined here, where TKSClientDataSet and TFolderCache are complete types: the header only
// declares them, and the unique_ptr members need them whole to delete them.
TSetariDateCDS::~TSetariDateCDS() = default;

// Works on a local table and hands it over only when it is open. On any other end FTabel stays
// null and FswInitializat false, so reads give defaults and writes are only logged.
void TSetariDateCDS::DeschideFisier(bool creeaza, bool recreeaza) {
    auto tabel = std::make_unique<TKSClientDataSet>(ExtrageNumeFisier(FFisier));
    // The two flags are independent: with "creeaza" false and "recreeaza" true, a missing file is
    // left missing, but one that fails to load is replaced by an empty table.
    const auto deschide = [&] {
        try {
            FCache->OpenTable(*tabel, FFisier, true);
            if (tabel->Active() || !creeaza) return;
        } catch (const EDatabaseError& e) { // damaged
            if (FMesaj) FMesaj(e.Message());
            if (!recreeaza) return;
        }
        CreeazaTabel(*tabel);
        // Without a file name from the cache the table is saved under FFisier, otherwise under the
        // name it already has.
        tabel->FCache_FileName.isEmpty() ? FCache->SaveTable(*tabel, FFisier, true) : FCache->SaveTable(*tabel);
    };
    // Goes round again only when the file has changed between opening and saving; the next round
    // then opens what the other program has stored.
    for (bool gata = false; !gata;) {
        try {
            deschide();
            gata = true;
        } catch (const EFisierSchimbat&) { // another program has made one by now: that one serves
        } catch (const Exception& e) {     // another program holds it: no reason to put an empty one in its place
            if (FMesaj) FMesaj(e.Message());
            return;
        }
    }
    // Inactive here means a missing file without "creeaza", or a damaged one without "recreeaza".
    if (!tabel->Active()) return;
    FTabelCDS = std::move(tabel);
    Foloseste(*FTabelCDS);
}

// Makes the table the current one and builds the hash anew. Must run after each opening or
// rereading, since the bookmarks and column places of the former rows no longer count.
void TSetariDateCDS::Foloseste(TDataSet& tabel) {
    FTabel = &tabel;
    FRanduri.clear();
    FswInitializat = tabel.FindField(Categorie) && tabel.FindField(Denumire);
    if (!FswInitializat) {
        TNVLog::ScrieInLog(tabel.Name() + u": not a table of settings"_s);
        return;
    }
    // Kept as numbers, so that CheieRand need not look up the columns by name for every row.
    FLocCategorie = tabel.FieldByName(Categorie).Index();
    FLocDenumire = tabel.FieldByName(Denumire).Index();
    for (TBookmark rand : tabel.VisibleRows()) {
        // The hash gives an empty bookmark for a key not met before, and only that is filled. If
        // the first and third rows have the same key, the first stays, and reads and writes both
        // go to it.
        TBookmark& primul = FRanduri[CheieRand(rand)];
        if (primul == TBookmark()) primul = rand;
    }
}

// The order matters: FTabel may be null, but only while FswInitializat is false.
bool TSetariDateCDS::Utilizabil() const { return FswInitializat && FTabel->Active(); }

// ---- Reading ---------------------------------------------------------------------------------------------------------

TSetariDateCDS::TCheie TSetariDateCDS::CheieRand(TBookmark rand) const {
    const TRowView valori = FTabel->Row(rand);
    return {valori.AsString(FLocCategorie), valori.AsString(FLocDenumire)};
}

// As the table stores it, which cuts texts at the size of their columns.
TSetariDateCDS::TCheie TSetariDateCDS::Cheie(const QString& categorie, const QString& denumire) const {
    // With a size of 100, a name of 120 characters is looked for by its first 100, so two names
    // that differ only after that are one key. Uncut, such a key would not be found again once the
    // rows are reread. Size 0 means no limit.
    const auto taiat = [this](const QString& camp, const QString& text) {
        const int marime = FTabel->FieldByName(camp).Size();
        return marime > 0 ? text.left(marime) : text;
    };
    return {taiat(Categorie, categorie), taiat(Denumire, denumire)};
}

// Nothing for an absent key or column.
std::optional<TTypedCell> TSetariDateCDS::Valoare(const QString& categorie, const QString& denumire,
                                                  const char* coloana) const {
    if (!Utilizabil()) return {};
    const auto rand = FRanduri.constFind(Cheie(categorie, denumire));
    // An absent key and a missing column both end as a null field, and so as no value.
    const TField* camp = rand == FRanduri.cend() ? nullptr : FTabel->FindField(QLatin1String(coloana));
    if (!camp) return {};
    return TTypedCell{FTabel->Row(*rand).Cell(camp->Index()), camp->DataType()};
}

// The default replaces an absent key, a missing column or a failed conversion. An empty cell in an
// existing row is not absent: it goes through the conversion like any other.
template <class T, class TConversie>
static T Citeste(const std::optional<TTypedCell>& valoare, const T& implicit, TConversie conversie) {
    if (!valoare) return implicit;
    try {
        return T(conversie(valoare->Cell, valoare->Type));
    } catch (const Exception& e) { // a column of another type
        TNVLog::ScrieInLog(e.Message());
        return implicit;
    }
}

QString TSetariDateCDS::ReadValStr(const QString& categorie, const QString& denumire, const QString& implicit) const {
    return Citeste(Valoare(categorie, denumire, "ValStr"), implicit, CellInText);
}

int TSetariDateCDS::ReadValInt(const QString& categorie, const QString& denumire, int implicit) const {
    return Citeste(Valoare(categorie, denumire, "ValInt"), implicit, CellInWhole);
}

double TSetariDateCDS::ReadValFloat(const QString& categorie, const QString& denumire, double implicit) const {
    return Citeste(Valoare(categorie, denumire, "ValFloat"), implicit, CellInReal);
}

// The column holds text: any text that is not empty counts as true, not only the "X" that
// WriteValBool puts there.
bool TSetariDateCDS::ReadValBool(const QString& categorie, const QString& denumire, bool implicit) const {
    return Citeste(Valoare(categorie, denumire, "ValBool"), implicit,
                   [](const TCell& text, TFieldType tip) { return !CellInText(text, tip).isEmpty(); });
}

QByteArray TSetariDateCDS::ReadValAnsiStr(const QString& categorie, const QString& denumire,
                                          const QByteArray& implicit) const {
    return Citeste(Valoare(categorie, denumire, "ValAnsiStr"), implicit,
                   [](const TCell& text, TFieldType tip) { return TextInANSI(CellInText(text, tip)); });
}

// ---- Writing ---------------------------------------------------------------------------------------------------------

void TSetariDateCDS::WriteValStr(const QString& categorie, const QString& denumire, const QString& valoare) {
    Scrie(categorie, denumire, "ValStr", valoare, ReadValStr(categorie, denumire) == valoare);
}

void TSetariDateCDS::WriteValInt(const QString& categorie, const QString& denumire, int v) {
    // Writing 0 under an absent key compares equal, because the default read is 0 too. Scrie
    // therefore also checks that the key exists, and adds the row.
    Scrie(categorie, denumire, "ValInt", v, ReadValInt(categorie, denumire) == v);
}

void TSetariDateCDS::WriteValFloat(const QString& categorie, const QString& denumire, double v) {
    // Differences up to this size are no change: 2.000000005 over a stored 2 writes nothing.
    constexpr double toleranta = 1E-8;
    Scrie(categorie, denumire, "ValFloat", v, std::abs(ReadValFloat(categorie, denumire) - v) <= toleranta);
}

void TSetariDateCDS::WriteValBool(const QString& categorie, const QString& denumire, bool v) {
    Scrie(categorie, denumire, "ValBool", v ? u"X"_s : QString(), ReadValBool(categorie, denumire) == v);
}

void TSetariDateCDS::WriteValAnsiStr(const QString& categorie, const QString& denumire, const QByteArray& v) {
    Scrie(categorie, denumire, "ValAnsiStr", ANSIInText(v), ReadValAnsiStr(categorie, denumire) == v);
}

// Writes the value and remembers it as not saved yet. "laFel" tells that reading the key gives this value already: then
// only a missing key is written.
void TSetariDateCDS::Scrie(const QString& categorie, const QString& denumire, const char* coloana,
                           const QVariant& valoare, bool laFel) {
    if (!Utilizabil())
        return TNVLog::ScrieInLog(u"Settings not open: \"%1\";\"%2\" not written"_s.arg(categorie, denumire));
    // Raises for a missing column before anything is changed. The column's own name serves as key
    // in FNesalvate, as in ValoriRand, so that entries from both agree.
    const QString camp = FTabel->FieldByName(QLatin1String(coloana)).FieldName();
    const TCheie cheie = Cheie(categorie, denumire);
    if (laFel && FRanduri.contains(cheie)) return;
    // The row comes first: if posting raises, the change is not remembered as waiting.
    Pune(cheie, {{camp, valoare}});
    // Adds to what already waits for the key. After a deletion DeLaInceput stays true, so on
    // rereading the stored rows go first and only the values written since come back.
    FNesalvate[cheie].Valori[camp] = valoare;
}

// Into the row of the key, or into a new one.
void TSetariDateCDS::Pune(const TCheie& cheie, const std::map<QString, QVariant>& valori) {
    const auto rand = FRanduri.constFind(cheie);
    const bool nou = rand == FRanduri.cend();
    if (!nou) FTabel->GotoBookmark(*rand);
    try {
        nou ? FTabel->Append() : FTabel->Edit();
        // Set for existing rows too: Reciteste may have matched a row whose key differs in letter
        // case, and it takes this spelling.
        FTabel->FieldByName(Categorie).SetAsString(cheie.first);
        FTabel->FieldByName(Denumire).SetAsString(cheie.second);
        for (const auto& [camp, valoare] : valori) FTabel->FieldByName(camp).SetValue(valoare);
        FTabel->Post();
    } catch (...) {
        // Leaves the editing state, so that the table can be used again after the error.
        FTabel->Cancel();
        throw;
    }
    FRanduri.insert(cheie, FTabel->GetBookmark());
}

// ---- Keys ------------------------------------------------------------------------------------------------------------

void TSetariDateCDS::Sterge(const std::function<bool(const TCheie&)>& care) {
    for (TBookmark rand : FTabel->VisibleRows()) {
        const TCheie cheie = CheieRand(rand);
        if (!care(cheie)) continue;
        FTabel->GotoBookmark(rand);
        FTabel->Delete();
        FRanduri.remove(cheie);
        // Replaces whatever waited for the key: values written before the deletion must not return
        // when the rows are reread.
        FNesalvate[cheie] = {true, {}};
    }
}

void TSetariDateCDS::DeleteVal(const QString& categorie, const QString& denumire) {
    if (!Utilizabil()) return;
    const TCheie cheie = Cheie(categorie, denumire);
    // An absent key is not remembered as deleted, so one that another program has added meanwhile
    // survives the next saving.
    if (FRanduri.contains(cheie)) Sterge([&cheie](const TCheie& c) { return c == cheie; });
}

void TSetariDateCDS::DeleteVals(const QString& categorie, const QString& prefixDenumire) {
    if (!Utilizabil()) return;
    Sterge([&](const TCheie& c) { return c.first == categorie && c.second.startsWith(prefixDenumire); });
}

std::map<QString, QVariant> TSetariDateCDS::ValoriRand(TBookmark rand) const {
    std::map<QString, QVariant> valori;
    for (const TColoana& coloana : Valori)
        if (const TField* camp = FTabel->FindField(QLatin1String(coloana.Nume)))
            valori[camp->FieldName()] = FTabel->Row(rand).Value(camp->Index());
    return valori;
}

void TSetariDateCDS::DubleazaDenumire(const QString& categorie, const QString& veche, const QString& noua) {
    if (!Utilizabil()) return;
    const TCheie sursa = Cheie(categorie, veche), tinta = Cheie(categorie, noua);
    // Checked before anything is deleted: with an absent source, the target keeps its own values.
    if (sursa == tinta || !FRanduri.contains(sursa)) return;
    const std::map<QString, QVariant> valori = ValoriRand(FRanduri[sursa]);
    DeleteVal(categorie, noua);
    Pune(tinta, valori);
    // Replaces the empty entry that DeleteVal may have left. With DeLaInceput set, values stored
    // meanwhile under the new name by another program are not mixed with the copied ones.
    FNesalvate[tinta] = {true, valori};
}

void TSetariDateCDS::SchimbaDenumire(const QString& categorie, const QString& veche, const QString& noua) {
    // Equal keys must stop here: DubleazaDenumire would do nothing, and DeleteVal would then
    // remove the only copy.
    if (!Utilizabil() || Cheie(categorie, veche) == Cheie(categorie, noua)) return;
    DubleazaDenumire(categorie, veche, noua);
    DeleteVal(categorie, veche);
}

// Of three rows with one key the first stays and the answer is 2. Only columns whose values differ
// from the kept row are reported.
int TSetariDateCDS::EliminaCheiDuplicate(const std::function<void(const QString& linie)>& raport) {
    if (!Utilizabil()) return 0;
    int sterse = 0;
    for (TBookmark rand : FTabel->VisibleRows()) {
        const TCheie cheie = CheieRand(rand);
        // The hash holds the first row of each key, which is the one to keep.
        if (FRanduri[cheie] == rand) continue;
        const bool secret = std::any_of(std::begin(Secrete), std::end(Secrete), [&cheie](const auto& s) {
            return cheie.first == QLatin1String(s.Categorie) && cheie.second.startsWith(QLatin1String(s.Denumire));
        });
        const auto text = [secret](const QVariant& v) {
            return secret                                ? u"***"_s
                   : v.typeId() == QMetaType::QByteArray ? QString::fromLatin1(v.toByteArray().toHex())
                                                         : v.toString();
        };
        const std::map<QString, QVariant> pastrate = ValoriRand(FRanduri[cheie]);
        for (const auto& [camp, valoare] : ValoriRand(rand)) {
            // Both maps come from the same table and have the same columns, so the lookup cannot
            // fail.
            const QVariant& pastrata = pastrate.at(camp);
            if (valoare != pastrata && raport)
                raport(u"SetariDate duplicate key \"%1\";\"%2\" - kept [%3], discarded [%4]"_s.arg(
                    cheie.first, cheie.second, text(pastrata), text(valoare)));
        }
        FTabel->GotoBookmark(rand);
        FTabel->Delete();
        // The kept values are remembered along with the deletion. If saving has to reread the
        // rows, all those of the key go and one comes back; otherwise the duplicates would
        // reappear.
        FNesalvate[cheie] = {true, pastrate};
        ++sterse;
    }
    return sterse;
}

// ---- Storing ---------------------------------------------------------------------------------------------------------

void TSetariDateCDS::SalveazaSetari() {
    if (!Utilizabil() || FSalvareSetariBlocata || FNesalvate.empty()) return;
    // Each failure means that another program has saved. Files change hands quickly, a server decides by itself.
    const int incercari = FTabelSQL ? 5 : 100;
    for (int i = 1;; ++i) {
        bool cheieDubla = false;
        try {
            FTabelSQL ? FTabelSQL->ApplyUpdates() : FCache->SaveTable(*FTabelCDS);
            // Reached only when saving has succeeded; until then the changes stay for the next
            // attempt.
            FNesalvate.clear();
            return;
        } catch (const EFisierSchimbat&) {
            if (i == incercari) throw;
        } catch (const ESqlError& e) {
            cheieDubla = e.Kind() == skKeyViolation;
            // An error of no special kind and without a code is taken for a row that is gone;
            // rereading can mend that, other errors go straight to the caller.
            const bool randDisparut = e.Kind() == skOther && e.Code().isEmpty();
            if (i == incercari || !(cheieDubla || randDisparut)) throw;
        }
        Reciteste(cheieDubla);
    }
}

// Takes the rows as they are stored now, and puts on them what was written here and not saved. "faraCaz": the server takes
// keys for equal that differ only in letter case.
void TSetariDateCDS::Reciteste(bool faraCaz) {
    if (FTabelSQL) {
        FTabelSQL->Refresh();
        Foloseste(*FTabelSQL);
    } else {
        // The new table is opened before the old one is given up, so an error in opening leaves
        // the old rows in use.
        auto tabel = std::make_unique<TKSClientDataSet>(FTabelCDS->Name());
        FCache->OpenTable(*tabel, FFisier);
        FTabelCDS = std::move(tabel);
        // Must follow at once: FTabel still points to the table just destroyed.
        Foloseste(*FTabelCDS);
    }
    // A copy, because Sterge overwrites the entry in FNesalvate with an empty one, and its values
    // are still needed for Pune below.
    const std::map<TCheie, TModificare> nesalvate = FNesalvate;
    for (const auto& nesalvat : nesalvate) {
        const TCheie& cheie = nesalvat.first;
        const TModificare& modificare = nesalvat.second;
        if (modificare.DeLaInceput && FRanduri.contains(cheie)) Sterge([&](const TCheie& c) { return c == cheie; });
        // If "Culoare" waits here and "CULOARE" is stored, appending would violate the key again.
        // The stored row is put in the hash under the waiting key instead, so that Pune edits it.
        if (faraCaz && !FRanduri.contains(cheie)) {
            const auto seamana = std::find_if(FRanduri.keyBegin(), FRanduri.keyEnd(), [&cheie](const TCheie& c) {
                return c.first.compare(cheie.first, Qt::CaseInsensitive) == 0 &&
                       c.second.compare(cheie.second, Qt::CaseInsensitive) == 0;
            });
            // The key is copied first, since take removes the very entry that the iterator stands
            // on.
            if (seamana != FRanduri.keyEnd()) FRanduri.insert(cheie, FRanduri.take(TCheie(*seamana)));
        }
        if (!modificare.Valori.empty()) Pune(cheie, modificare.Valori);
    }
    // Puts back what Sterge has overwritten: nothing is saved yet, and a further attempt needs the
    // full list.
    FNesalvate = nesalvate;
}

void TSetariDateCDS::InchideFisierSetari() {
    FswInitializat = false;
    FRanduri.clear();
    FNesalvate.clear();
    if (FTabel) FTabel->Close();
}

void TSetariDateCDS::ReimprospateazaDacaEstePeServer() {
    if (!FTabelSQL || !Utilizabil()) return;
    // An error here ends the call before the rereading. If saving is blocked, the waiting changes
    // are not lost: Reciteste puts them on the fresh rows.
    SalveazaSetari();
    Reciteste(false);
}
