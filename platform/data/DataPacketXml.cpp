// Reads the XML form of a table:
//
//   <DATAPACKET Version="2.0"><METADATA><FIELDS>
//   <FIELD attrname="Cod" fieldtype="string.uni" WIDTH="60"/> … </FIELDS><PARAMS/></METADATA>
//   <ROWDATA><ROW Cod="A1" …/> … </ROWDATA></DATAPACKET>
//
// A row's missing attribute is a Null.
#include "platform/base/Formate.h"
#include "platform/base/NVLog.h"
#include "platform/data/DataPacket.h"
#include "platform/data/DatabaseError.h"
#include "platform/data/PacketFormat.h"

#include <QHash>
#include <QIODevice>
#include <QStringConverter>
#include <QXmlStreamReader>

namespace {

struct TXmlType {
    const char* Name;
    TPacketType Type;
    int Width;
};

constexpr TXmlType XmlTypes[] = {
    {"i1", ptSigned, 1},     {"i2", ptSigned, 2},         {"i4", ptSigned, 4},     {"i8", ptSigned, 8},
    {"ui1", ptUnsigned, 1},  {"ui2", ptUnsigned, 2},      {"ui4", ptUnsigned, 4},  {"boolean", ptBoolean, 2},
    {"r8", ptFloat, 8},      {"fixed", ptBCD, 18},        {"fixedFMT", ptBCD, 18}, {"date", ptDate, 4},
    {"time", ptTime, 4},     {"dateTime", ptDateTime, 8}, {"string", ptText, 1},   {"string.uni", ptWideText, 1},
    {"bin.hex", ptBytes, 4},
};

// The XML reader compares each attribute of a tag with all others of it, which takes minutes for a hostile tag of 200,000.
constexpr int MaxAttributes = 2000;
constexpr int UnstatedDecimals = 8; // more than any price or size has

void CheckTags(const QString& xml) {
    int attributes = 0;
    bool isTag = false;
    for (qsizetype i = 0; i < xml.size(); ++i) {
        const QChar c = xml[i];
        if (c == u'<') {
            isTag = true;
            attributes = 0;
            if (QStringView(xml).mid(i, 4) == u"<!--") i = xml.indexOf(u"-->"_s, i);
        } else if (c == u'>') {
            isTag = false;
        } else if (isTag && (c == u'"' || c == u'\'')) {
            i = xml.indexOf(c, i + 1);
            if (++attributes > MaxAttributes)
                throw EDatabaseError(u"more than %1 attributes in a tag"_s.arg(MaxAttributes));
        }
        if (i < 0) return; // cut short: the reader will tell where
    }
}

class TXmlReader {
public:
    TXmlReader(const QByteArray& xml, TDataPacket& packet) : FPacket(packet) {
        const auto encoding = QStringConverter::encodingForData(xml);
        if (encoding && *encoding != QStringConverter::Utf8) {
            const QString text = QStringDecoder(*encoding).decode(xml);
            CheckTags(text);
            FXml.addData(text);
        } else {
            CheckTags(QString::fromLatin1(xml));
            FXml.addData(xml);
        }
    }

    void Run() {
        while (!FXml.atEnd() && !FXml.isStartElement())
            if (FXml.readNext() == QXmlStreamReader::DTD)
                Fail(u"document type not expected"_s); // could multiply what a tag holds
        CheckXml();
        if (FXml.name() != u"DATAPACKET") throw EDatabaseError(u"not a client dataset"_s);
        while (FXml.readNextStartElement()) {
            if (FXml.name() == u"METADATA" && FFields.isEmpty())
                ReadMetadata();
            else if (FXml.name() == u"ROWDATA")
                ReadRows();
            else
                FXml.skipCurrentElement();
        }
        while (!FXml.atEnd()) FXml.readNext();
        CheckXml();
        SetNextAutoInc(FPacket, FAutoInc);
    }

private:
    QXmlStreamReader FXml;
    TDataPacket& FPacket;
    QStringList FFields;          // the names of all columns; empty for one that is left out
    QHash<QString, int> FColumns; // in the rows, by the attribute's name in lower case
    qint64 FAutoInc = 0;

    [[noreturn]] void Fail(const QString& what) const {
        throw EDatabaseError(u"%1 at line %2, column %3"_s.arg(what).arg(FXml.lineNumber()).arg(FXml.columnNumber()));
    }
    void CheckXml() const {
        if (FXml.hasError()) Fail(FXml.errorString());
    }
    QString Attribute(const char* name) const {
        for (const QXmlStreamAttribute& a : FXml.attributes())
            if (a.name().compare(QLatin1String(name), Qt::CaseInsensitive) == 0) return a.value().toString();
        return {};
    }

    void ReadMetadata() {
        while (FXml.readNextStartElement()) {
            if (FXml.name() == u"FIELDS") {
                while (FXml.readNextStartElement()) {
                    if (FXml.name() == u"FIELD") AddField();
                    FXml.skipCurrentElement();
                }
                continue;
            }
            if (FXml.name() == u"PARAMS") ReadParams();
            FXml.skipCurrentElement();
        }
        CheckXml();
        FPacket.Rows = TRows(FPacket.Fields);
    }

    void AddField() {
        const QString attribute = Attribute("attrname"), fieldName = Attribute("fieldname"),
                      type = Attribute("fieldtype").toLower();
        TFieldDef def{fieldName.isEmpty() ? attribute : fieldName, ftUnknown};
        if (type == u"nested") {
            TNVLog::ScrieInLog(u"Client dataset: nested table '%1' left out"_s.arg(def.Name));
            FFields += QString();
            return;
        }
        const int width = std::max(Attribute("WIDTH").toInt(), 0);
        const QString subtype = Attribute("SUBTYPE");
        for (const TXmlType& t : XmlTypes) {
            if (type.compare(QLatin1String(t.Name), Qt::CaseInsensitive) != 0) continue;
            const bool isShort = t.Type == ptBytes && subtype.isEmpty() && width > 0;
            def.DataType = FieldTypeOf(t.Type, isShort ? 2 : t.Width, subtype.toLatin1());
            if (t.Type == ptBCD)
                def.Precision = std::clamp(TextInIntreg(Attribute("DECIMALS")).value_or(UnstatedDecimals), 0, 32);
            if (t.Type == ptBCD || t.Type == ptText || isShort) def.Size = width;
            if (t.Type == ptWideText) def.Size = width / 2; // counts bytes here
        }
        if (def.DataType == ftUnknown) Fail(u"unknown column type %1 of '%2'"_s.arg(type, def.Name));
        FColumns.insert(attribute.toLower(), FPacket.Fields.Count());
        FPacket.Fields.Add(def);
        FFields += def.Name;
    }

    void ReadParams() {
        FAutoInc = Attribute("AUTOINCVALUE").toLongLong();
        QStringList order;
        for (const QString& number : Attribute("DEFAULT_ORDER").split(u' ', Qt::SkipEmptyParts))
            order += FFields.value(number.toInt() - 1);
        order.removeAll(QString());
        FPacket.DefaultOrder = order.join(u';');
    }

    void ReadRows() {
        if (FPacket.Fields.Count() == 0) Fail(u"missing column descriptions"_s);
        while (FXml.readNextStartElement()) {
            if (FXml.name() == u"ROW" && !(Attribute("RowState").toInt() & rsNotCurrent)) {
                const TRow row = FPacket.Rows.Append();
                for (const QXmlStreamAttribute& a : FXml.attributes()) {
                    const auto column = FColumns.constFind(a.name().toString().toLower());
                    if (column != FColumns.cend())
                        FPacket.Rows.Writable(*column).SetCell(row,
                                                               Value(a.value().toString(), FPacket.Fields[*column]));
                }
            }
            FXml.skipCurrentElement();
        }
        CheckXml();
    }

    TCell Value(const QString& text, const TFieldDef& field) const {
        try {
            if (IsBlobType(field.DataType) || field.DataType == ftVarBytes) return Bytes(text, field.DataType);
            if (KindOf(field.DataType) == ckText) return text;
            if (IsDateType(field.DataType) && !text.isEmpty()) return Date(text, field.DataType);
            return VariantInCell(text, field);
        } catch (const Exception&) {
            Fail(u"damaged value '%1' of '%2'"_s.arg(text.left(100), field.Name));
        }
    }

    // "yyyymmdd", "hh:nn:sszzz", or both with "T" between them.
    static TCell Date(const QString& text, TFieldType type) {
        const auto part = [&text](qsizetype from, int digits) {
            bool ok = false;
            const int n = text.mid(from, digits).toInt(&ok);
            return ok ? n : -1;
        };
        TDateTime::TParti p{1899, 12, 30, 0, 0, 0, 0};
        const qsizetype time = text.indexOf(u'T') + 1;
        if (type != ftTime) p = {part(0, 4), part(4, 2), part(6, 2), 0, 0, 0, 0};
        if (type == ftTime || time > 0) {
            p.Hour = part(time, 2);
            p.Minute = part(time + 3, 2);
            p.Second = part(time + 6, 2);
            if (text.size() > time + 8) p.MSec = part(time + 8, 3);
        }
        if (const auto t = TDateTime::FromParti(p)) return t->ToDouble();
        throw EConvertError(text);
    }

    TCell Bytes(const QString& text, TFieldType type) const {
        if (type == ftMemo) return text;
        const auto decoded =
            QByteArray::fromBase64Encoding(text.toLatin1().replace(' ', ""), QByteArray::AbortOnBase64DecodingErrors);
        if (!decoded) {
            if (IsMemoType(type)) return text; // written as it is
            throw EConvertError(text);
        }
        if (type == ftWideMemo) return TextOfUtf16((*decoded).constData(), (*decoded).size());
        return *decoded;
    }
};

} // namespace

void ReadXmlPacket(QIODevice& from, TDataPacket& rows) { TXmlReader(from.readAll(), rows).Run(); }
