// Changes tables as a whole: a new structure takes over the columns that stay, and only those that change are converted.
#include "KSComponents/data/FunctiiCDS.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/files/ArhivaZip.h"
#include "KSComponents/text/Mesaje.h"
#include "KSComponents/text/TexteCifrate.h"
#include "platform/base/Cai.h"
#include "platform/base/NVLog.h"
#include "platform/data/DataPacket.h"

#include <QBuffer>
#include <QFile>
#include <QtEndian>
#include <algorithm>

// ---- Changing the structure ------------------------------------------------------------------------------------------

namespace {

// Rebuilds client datasets with other columns, and moves them to and from blobs, texts, streams
// and files. A change of structure takes the packet from Continut, which first ends a pending
// edit, builds a new packet around the columns that stay, and gives it back through Inlocuieste,
// which also turns the change log off. The adapting loads read into a separate dataset first;
// IncarcaAdaptat then hands that over whole when the structures agree, or copies row by row the
// fields that both have.
TDataPacket Continut(TKSClientDataSet& cds) {
    IncheieEditarea(cds);
    return cds.Contents();
}

bool Inlocuieste(TKSClientDataSet& cds, TDataPacket continut) {
    cds.SetContents(std::move(continut));
    cds.SetLogChanges(false);
    return true;
}

// Lets "schimba" give the fields other types and sizes. False when it leaves all as they are. What cannot be converted becomes
// Null.
bool SchimbaDefinitii(TKSClientDataSet& cds, const std::function<void(TFieldDef&)>& schimba) {
    TFieldDefs noi;
    std::vector<int> pastrate, schimbate; // the columns whose cells stay, else -1; the others
    bool altele = false;
    // Stops at the first calculated field, so stored fields must come first: i serves both as
    // field number and as column number in the packet.
    for (int i = 0; i < cds.FieldCount() && !cds.Fields(i).IsCalculated(); ++i) {
        const TFieldDef& vechi = cds.Fields(i).Definition();
        TFieldDef& nou = noi.Add(vechi);
        schimba(nou);
        // Going from 50 to 20 needs a conversion, from 20 to 50 only a new definition. An old size
        // of 0 counts as unlimited, so any size set after it is a reduction.
        const bool maiMic = nou.Size != vechi.Size && nou.Size > 0 && (nou.Size < vechi.Size || vechi.Size == 0);
        const bool deConvertit = nou.DataType != vechi.DataType || maiMic;
        if (deConvertit) schimbate.push_back(i);
        pastrate.push_back(deConvertit ? -1 : i);
        altele = altele || deConvertit || nou.Size != vechi.Size;
    }
    // Returns before Continut is called, so a pending edit survives when there is nothing to
    // change.
    if (!altele) return false;

    const TDataPacket vechi = Continut(cds);
    TDataPacket nou{noi, vechi.Rows.WithColumns(noi, pastrate), {}};
    for (TRow rand : vechi.Rows.InOrder()) {
        for (int i : schimbate) {
            // Caught cell by cell: one value that does not fit stays Null, and the rest of the
            // column is still converted.
            try {
                nou.Rows.Writable(i).SetCell(
                    rand, ConvertCell(vechi.Rows.Column(i).Cell(rand), vechi.Fields[i].DataType, noi[i]));
            } catch (const EConvertError&) {
            } catch (const EDatabaseError&) {
            }
        }
    }
    return Inlocuieste(cds, std::move(nou));
}

// The same table with its rows in the order of some fields ("A;B"); equal ones stay as they came in.
TDataPacket Ordonat(const TDataPacket& tabel, const QString& ordine) {
    std::vector<int> coloane;
    for (const QString& nume : ordine.split(u';', Qt::SkipEmptyParts)) {
        coloane.push_back(tabel.Fields.IndexOf(nume.trimmed()));
        if (coloane.back() < 0) RaiseDatabaseError({}, DatabaseTexts::FieldNotFound, nume);
    }
    std::vector<TRow> randuri = tabel.Rows.InOrder();
    std::stable_sort(randuri.begin(), randuri.end(), [&](TRow a, TRow b) {
        // The first field that differs decides; with "A;B", B counts only between rows that have
        // the same A.
        for (int coloana : coloane)
            if (const int semn = tabel.Rows.Column(coloana).Compare(a, b)) return semn < 0;
        return false;
    });
    return {tabel.Fields, tabel.Rows.Copied(randuri), {}};
}

} // namespace

bool AdaugaCampInCDS(TKSClientDataSet& cds, const QString& camp, TFieldType tip, int size, const QString& dupaCamp,
                     const QVariant& valoare, const QString& ordine) {
    // An existing field ends the call at once, so the rows are not sorted either.
    if (cds.FindField(camp)) return false;
    TDataPacket vechi = Continut(cds);
    if (!ordine.isEmpty()) vechi = Ordonat(vechi, ordine);
    const TFieldDef def{camp, tip, size};
    // An unknown name gives -1, just like an empty one, and the new field goes to the end.
    const int dupa = dupaCamp.isEmpty() ? -1 : vechi.Fields.IndexOf(dupaCamp);
    const int loc = dupa < 0 ? vechi.Fields.Count() : dupa + 1;
    TFieldDefs campuri;
    std::vector<int> din;
    // Runs one step past the last field so that the new one can also go behind it. With three
    // fields and the new one after the second, loc is 2 and din becomes 0, 1, -1, 2.
    for (int i = 0; i <= vechi.Fields.Count(); ++i) {
        if (i == loc) {
            campuri.Add(def);
            din.push_back(-1);
        }
        if (i == vechi.Fields.Count()) break;
        campuri.Add(vechi.Fields[i]);
        din.push_back(i);
    }
    TDataPacket nou{campuri, vechi.Rows.WithColumns(campuri, din), {}};

    TCell celula;
    // A value that does not fit the type does not stop the call: the column is added without it.
    try {
        celula = VariantInCell(valoare, def);
    } catch (const EConvertError&) { // left out
    } catch (const EDatabaseError&) {
    }
    qint64 numar = 0;
    // Auto-numbers run 1, 2, 3 in row order, which is why the sorting had to come first.
    for (TRow rand : nou.Rows.InOrder())
        nou.Rows.Writable(loc).SetCell(rand, tip == ftAutoInc ? TCell(++numar) : celula);
    // Three numbered rows make the next number at least 4; a higher one that the table already had
    // stays, so no number comes up twice.
    nou.Rows.NextAutoInc = std::max(nou.Rows.NextAutoInc, numar + 1);
    return Inlocuieste(cds, std::move(nou));
}

bool StergeCampDinCDS(TKSClientDataSet& cds, const QString& camp) {
    const TField* field = cds.FindField(camp);
    if (!field || field->IsCalculated()) return false;
    const int loc = field->Index();
    TDataPacket tabel = Continut(cds);
    tabel.Fields.Delete(loc);
    std::vector<int> din;
    // Columns behind the deleted one move up: deleting number 1 of four gives 0, 2, 3.
    for (int i = 0; i < tabel.Fields.Count(); ++i) din.push_back(i < loc ? i : i + 1);
    tabel.Rows = tabel.Rows.WithColumns(tabel.Fields, din);
    return Inlocuieste(cds, std::move(tabel));
}

static bool AreDimensiune(TFieldType tip) {
    return (KindOf(tip) == ckText || KindOf(tip) == ckBytes || tip == ftBCD) && !IsBlobType(tip);
}

bool SchimbaDimensiuneCampInCDS(TKSClientDataSet& cds, const QString& camp, int size) {
    return SchimbaDefinitii(cds, [&](TFieldDef& def) {
        if (!def.Name.compare(camp, Qt::CaseInsensitive) && AreDimensiune(def.DataType)) def.Size = size;
    });
}

bool SchimbaTipCampuriInCDS(TKSClientDataSet& cds, const QStringList& campuri, TFieldType tip, int size) {
    return SchimbaDefinitii(cds, [&](TFieldDef& def) {
        if (!campuri.contains(def.Name, Qt::CaseInsensitive)) return;
        def.DataType = tip;
        // A type that has no size gets 0, whatever the caller passed.
        def.Size = AreDimensiune(tip) ? size : 0;
    });
}

bool ConvertesteCDSLaUnicode(TKSClientDataSet& cds, const QString& cale) {
    const bool schimbat = SchimbaDefinitii(cds, [](TFieldDef& def) {
        // Texts of one character keep their narrow type.
        if (def.DataType == ftString && def.Size != 1) def.DataType = ftWideString;
        if (def.DataType == ftMemo) def.DataType = ftWideMemo;
    });
    // The file is written only when a field has changed, and then with the converted table.
    if (schimbat) cds.SaveToFile(CalePeDisc(cale));
    return schimbat;
}

// ---- Blobs -----------------------------------------------------------------------------------------------------------

static std::unique_ptr<TKSClientDataSet> CDSDinBytes(const QByteArray& bytes) {
    QBuffer buffer;
    buffer.setData(bytes);
    buffer.open(QIODevice::ReadOnly);
    auto cds = std::make_unique<TKSClientDataSet>();
    cds->LoadFromStream(buffer);
    cds->SetLogChanges(false);
    return cds;
}

std::unique_ptr<TKSClientDataSet> CDSDinCampBlob(const TField& camp, bool silentios) {
    const QByteArray bytes = camp.AsBytes();
    if (bytes.isEmpty()) return nullptr;
    try {
        return CDSDinBytes(bytes);
    } catch (const EDatabaseError&) {
        // Silence covers only data that cannot be read as a table; other exceptions still reach
        // the caller.
        if (silentios) return nullptr;
        throw;
    }
}

QByteArray CitesteBytesDinCampBlob(const TField& camp) { return camp.AsBytes(); }

// ---- Texts -----------------------------------------------------------------------------------------------------------

static QByteArray BytesDinCDS(TClientDataSet& cds) {
    IncheieEditarea(cds);
    // Without a provider nobody waits for the changes, so they are merged and the bytes hold just
    // the final rows. With one, the log stays, because the changes have yet to be sent. Either way
    // the caller's own dataset is affected, and its pending edit has ended.
    if (!cds.HasProvider()) cds.MergeChangeLog();
    QBuffer buffer;
    buffer.open(QIODevice::WriteOnly);
    cds.SaveToStream(buffer);
    return buffer.data();
}

QString CDSInHex(TClientDataSet* cds, bool zip) {
    // A missing or closed dataset becomes an empty text, which CDSDinHex turns back into a null
    // pointer.
    if (!cds || !cds->Active()) return {};
    const QByteArray bytes = BytesDinCDS(*cds);
    return BytesInHex(zip ? ArhiveazaStreamZip(bytes, u"CDS"_s) : bytes);
}

std::unique_ptr<TKSClientDataSet> CDSDinHex(const QString& hex) {
    if (hex.isEmpty()) return nullptr;
    QByteArray bytes = QByteArray::fromHex(hex.toLatin1()); // passes over what is no digit
    // Finds what fromHex has passed over: "41 42" has 5 characters but gives 2 bytes, and 4 is not
    // 5. An odd number of digits fails in the same way.
    if (bytes.size() * 2 != hex.size()) throw EConvertError(u"not a hexadecimal text"_s);
    try {
        // ZIP archives begin with these letters, so both forms that CDSInHex writes are read
        // without the caller telling which it is.
        if (bytes.startsWith("PK")) bytes = DezarhiveazaInStream(bytes);
    } catch (const Exception& e) {
        // A broken archive is reported as the same kind of error as a broken table, so callers
        // such as the adapting load need to expect only one.
        throw EDatabaseError(e.Message());
    }
    return CDSDinBytes(bytes);
}

QString CDSInBase64(TClientDataSet& cds) { return QString::fromLatin1(BytesDinCDS(cds).toBase64()); }

void IncarcaCDSDinBase64(const QString& text, TClientDataSet& cds) {
    // Line breaks and blanks are legal in wrapped Base64, but the strict decoding below would
    // refuse them.
    const QByteArray faraRanduri = text.toLatin1().simplified().replace(' ', "");
    const auto decodat = QByteArray::fromBase64Encoding(faraRanduri, QByteArray::AbortOnBase64DecodingErrors);
    if (!decodat) throw EConvertError(u"not a Base64 text"_s);
    // The target is touched only after decoding and loading have both succeeded, so a bad text
    // leaves its old rows in place.
    cds.TakeContents(*CDSDinBytes(*decodat));
    cds.SetLogChanges(false);
}

// ---- Streams and files -----------------------------------------------------------------------------------------------

static void IncarcaAdaptat(TKSClientDataSet& cds, TKSClientDataSet& stocat, const TIncarcareAdaptata& apeluri) {
    // A closed dataset has no structure to keep and takes over the stored one. On this short way
    // none of the callbacks is called.
    if (!cds.Active() || Structura(cds).SameStructure(Structura(stocat))) return cds.TakeContents(stocat);

    std::vector<std::pair<const TField*, TField*>> comune; // stored, new
    for (int i = 0; i < cds.FieldCount(); ++i) {
        // Fields are matched by name, so their order may differ; those that only one side has are
        // left out.
        const TField* din = cds.Fields(i).IsCalculated() ? nullptr : stocat.FindField(cds.Fields(i).FieldName());
        if (din) comune.push_back({din, &cds.Fields(i)});
    }
    const TControlsLock tacere(cds);
    if (apeluri.Start) apeluri.Start(stocat.RecordCount());
    int randuri = 0;
    try {
        for (; !stocat.Eof(); stocat.Next()) {
            cds.Append();
            for (const auto& [din, in] : comune) {
                try {
                    // A value that does not convert costs only its own field; the row is kept.
                    in->SetValue(din->Value());
                } catch (const EConvertError&) { // left out
                } catch (const EDatabaseError&) {
                }
            }
            if (apeluri.Rand) apeluri.Rand(stocat, cds);
            if (cds.State() != dsBrowse) cds.Post(); // unless the caller went on to further rows
            // Pas is called after rows 500, 1000 and so on, not for each row.
            if (++randuri % 500 == 0 && apeluri.Pas) apeluri.Pas();
        }
    } catch (...) {
        // Drops the half-filled row before the error goes on; rows posted earlier remain.
        cds.Cancel();
        throw;
    }
    // Loaded rows are the starting state, not changes that the user has made.
    if (cds.LogChanges()) cds.MergeChangeLog();
}

static void Goleste(TKSClientDataSet& cds) {
    if (cds.Active()) cds.EmptyDataSet();
}

void IncarcaCDSDinHexAdaptat(TKSClientDataSet& cds, const QString& hex, const TIncarcareAdaptata& apeluri) {
    // Emptied before the text is read: an empty text leaves an empty table, and so does one that
    // cannot be decoded.
    Goleste(cds);
    if (const auto stocat = CDSDinHex(hex)) IncarcaAdaptat(cds, *stocat, apeluri);
}

void IncarcaCDSDinStreamAdaptat(TKSClientDataSet& cds, QIODevice& sursa, bool cuLungime) {
    Goleste(cds);
    if (sursa.atEnd()) return;
    TKSClientDataSet stocat;
    if (cuLungime) {
        const QByteArray lungime = sursa.read(4);
        // Unsigned and widened to 64 bits, so that a large length does not turn negative; -1 is
        // kept for a stream that ends within the four bytes.
        const qint64 asteptata = lungime.size() == 4 ? qFromLittleEndian<quint32>(lungime.constData()) : -1;
        if (asteptata < 0 || asteptata > sursa.bytesAvailable()) throw EDatabaseError(u"unexpected end of the table"_s);
        if (asteptata == 0) return;
        QBuffer buffer;
        // Takes exactly the announced bytes, so the stream stands right behind this table for
        // whoever reads on.
        buffer.setData(sursa.read(asteptata));
        buffer.open(QIODevice::ReadOnly);
        stocat.LoadFromStream(buffer);
    } else {
        stocat.LoadFromStream(sursa);
    }
    IncarcaAdaptat(cds, stocat, {});
}

bool IncarcaCDSDinFisier(TKSClientDataSet& cds, const QString& cale) {
    const QString peDisc = CalePeDisc(cale);
    // A failed load is logged and tried once more. The file's existence is checked before each
    // attempt, so one that has vanished ends the loop with false.
    for (int incercare = 0; incercare < 2 && QFile::exists(peDisc); ++incercare) {
        try {
            cds.LoadFromFile(peDisc);
            return true;
        } catch (const std::exception& e) {
            TNVLog::ScrieInLog(TextExceptie(&e));
        }
    }
    return false;
}

// More than a test: a file whose content cannot be read as a table is deleted. One that cannot be
// opened stays and also gives false.
bool VerificaFisierCDS(const QString& cale) {
    QFile fisier(CalePeDisc(cale));
    if (!fisier.open(QIODevice::ReadOnly)) return false;
    try {
        TDataPacket tabel;
        // The whole table is read into a packet that is then thrown away, so damage far behind the
        // header is found too.
        CitesteDataPacket(fisier, tabel);
        return true;
    } catch (const EDatabaseError& e) {
        TNVLog::ScrieInLog(fisier.fileName() + u": "_s + e.Message());
    }
    if (fisier.error() == QFileDevice::NoError) fisier.remove(); // damaged, not just unreadable at the moment
    return false;
}
