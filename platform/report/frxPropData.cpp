// Reads the binary attributes of templates; every length is checked against what is left.
#include "platform/report/frxPropData.h"

#include "platform/base/Exception.h"
#include "platform/base/Formate.h"

#include <QtEndian>

namespace {
enum TValueType {
    vtEnd = 0,
    vtList = 1,
    vtShortText = 6,
    vtBinary = 0x0A,
    vtText = 0x0C,
    vtUtf16 = 0x12,
    vtUtf8 = 0x14
};

class TEntryReader {
public:
    explicit TEntryReader(const QByteArray& bytes) : FRest(bytes) {}
    bool AtEnd() const { return FRest.isEmpty() || FRest[0] == vtEnd; }

    TfrxPropData::TEntry Entry() {
        TfrxPropData::TEntry entry;
        entry.Name = QString::fromLatin1(Take(Byte()));
        const int type = Byte();
        if (type != vtList) {
            entry.Value = Value(type);
            return entry;
        }
        while (Byte() == vtList) {
            entry.Items << Value(Byte()).toString();
            if (Byte() != vtEnd) Fail();
        }
        return entry;
    }

private:
    [[noreturn]] static void Fail() { throw EConvertError(u"Damaged PropData"_s); }
    int Byte() { return quint8(Take(1)[0]); }
    qint64 Length() { return qFromLittleEndian<quint32>(Take(4).constData()); }

    QByteArray Take(qint64 count) {
        if (count > FRest.size()) Fail();
        const QByteArray taken = FRest.first(count).toByteArray();
        FRest = FRest.sliced(count);
        return taken;
    }

    // 8-bit texts are UTF-8 where they can be read as such.
    static QString Text(const QByteArray& bytes) {
        return bytes.isValidUtf8() ? QString::fromUtf8(bytes) : ANSIInText(bytes);
    }

    QVariant Value(int type) {
        switch (type) {
        case vtBinary: return Take(Length());
        case vtShortText: return Text(Take(Byte()));
        case vtText:
        case vtUtf8: return Text(Take(Length()));
        case vtUtf16: {
            const QByteArray bytes = Take(2 * Length());
            QString text(bytes.size() / 2, Qt::Uninitialized);
            qFromLittleEndian<quint16>(bytes.constData(), text.size(), text.data());
            return text;
        }
        default: Fail();
        }
    }

    QByteArrayView FRest;
};
} // namespace

TfrxPropData frxReadPropData(const QByteArray& bytes) {
    TfrxPropData data;
    try {
        for (TEntryReader reader(bytes); !reader.AtEnd();) data.Entries.push_back(reader.Entry());
    } catch (const EConvertError&) {
        data.Damaged = true;
    }
    return data;
}
