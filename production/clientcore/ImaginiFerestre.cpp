// Reads the pictures of an order's windows from their week tables.
#include "production/clientcore/ImaginiFerestre.h"

#include "platform/base/NVLog.h"
#include "platform/graphics/Imagini.h"
#include "platform/sql/SqlQuery.h"
#include "production/clientcore/ModulDateTalvikClient.h"

#include <QCache>
#include <QElapsedTimer>
#include <QImage>
#include <QPainter>
#include <QSet>

namespace {
constexpr int MaximKB = 64 * 1024; // of stored pictures, and of drawn ones
constexpr qint64 ValabileMs = 10 * 60 * 1000;
} // namespace

// Two separate caches, each with its own limit of 65536 KB. When one is full, QCache drops the
// entries used longest ago, so both methods hand out copies that outlive their entry.
struct TImaginiFerestre::TPastrate {
    struct TOferta {
        QHash<int, QString> Tabele;
        QElapsedTimer Citita;
        QHash<int, QByteArray> Imagini;
    };
    struct TCheie { // equal windows have equal pictures
        QByteArray Imagine;
        // The size asked for, not the one drawn: requests for 100x100 and 100x75 are two entries
        // even if the drawings come out equal.
        QSize Marime;
        friend bool operator==(const TCheie&, const TCheie&) = default;
        friend size_t qHash(const TCheie& c, size_t seed = 0) {
            return qHashMulti(seed, c.Imagine, c.Marime.width(), c.Marime.height());
        }
    };
    QCache<QString, TOferta> Oferte{MaximKB};
    QCache<TCheie, QImage> Desene{MaximKB};
};

TImaginiFerestre::TImaginiFerestre(TDataModuleTalvikClient& modul)
    : dm(modul), FPastrate(std::make_unique<TPastrate>()) {}

// Defined here because the unique_ptr can delete TPastrate only where that type is complete.
TImaginiFerestre::~TImaginiFerestre() = default;

QHash<int, QByteArray> TImaginiFerestre::Citeste(const QString& idUnicOferta, const QHash<int, QString>& tabele) {
    if (const auto* oferta = FPastrate->Oferte.object(idUnicOferta);
        oferta && oferta->Tabele == tabele && !oferta->Citita.hasExpired(ValabileMs))
        return oferta->Imagini;

    auto oferta = std::make_unique<TPastrate::TOferta>(tabele);
    // Started before the queries, so the age also counts the time spent reading.
    oferta->Citita.start();
    qint64 bytes = 0;
    // The set makes windows that share a week table cost one query: three windows naming A, A and
    // B give two.
    for (const QString& nume : QSet<QString>(tabele.begin(), tabele.end())) {
        const QString tabel = dm.NumeTabelDinRand(nume);
        if (tabel.isEmpty() || !dm.NVConn().TableExists_Talvik(tabel)) continue;
        TSqlQuery uq(&dm.NVConn().ucDL());
        uq.SetSQLText(u"SELECT CodUnicElement, Img1 FROM %1 WHERE IDUnicOferta=:ID"_s.arg(tabel));
        uq.Params().AssignPairs({u"ID"_s, idUnicOferta});
        for (uq.Open(); !uq.Eof(); uq.Next()) {
            const int cod = uq.Fields(0).AsInteger();
            const QByteArray imagine = uq.Fields(1).AsBytes();
            if (imagine.isEmpty() || tabele.value(cod) != nume) continue; // of an earlier export
            oferta->Imagini[cod] = imagine;
            bytes += imagine.size();
        }
    }
    // Copied before the insert, which takes ownership and deletes the entry at once if it alone
    // exceeds the limit. The cost is rounded up: 2500 bytes count as 3 KB, and an offer without
    // pictures as 1.
    const QHash<int, QByteArray> imagini = oferta->Imagini;
    FPastrate->Oferte.insert(idUnicOferta, oferta.release(), int(bytes / 1024) + 1);
    return imagini;
}

QImage TImaginiFerestre::Desen(const QByteArray& imagine, const QSize& marime) {
    if (imagine.isEmpty() || marime.isEmpty()) return {};
    const TPastrate::TCheie cheie{imagine, marime};
    // A failed drawing is kept too, as a null image, so a damaged picture is not parsed and logged
    // again while its entry lasts.
    if (const QImage* desen = FPastrate->Desene.object(cheie)) return *desen;

    QImage desen;
    if (const auto document = TImagineDocument::Load(imagine)) {
        // A 400x300 picture in 100x100 becomes 100x75. One of 1000x2 would get height 0, which
        // expandedTo raises to 1.
        desen = QImage(document->Size().scaled(marime, Qt::KeepAspectRatio).expandedTo({1, 1}),
                       QImage::Format_ARGB32_Premultiplied);
        desen.fill(Qt::transparent);
        QPainter painter(&desen);
        document->Draw(painter, desen.rect());
    } else {
        TNVLog::ScrieInLog(u"The picture of a window cannot be drawn: it is damaged or of another kind"_s);
    }
    FPastrate->Desene.insert(cheie, new QImage(desen), int(desen.sizeInBytes() / 1024) + 1);
    return desen;
}
