// The pictures of offers' windows, read from the server once and drawn once for each size, then kept while there is room.
#pragma once

#include <QByteArray>
#include <QHash>
#include <QSize>
#include <QString>
#include <memory>

class QImage;
class TDataModuleTalvikClient;

class TImaginiFerestre {
public:
    explicit TImaginiFerestre(TDataModuleTalvikClient& modul);
    ~TImaginiFerestre();

    // The stored pictures of the offer's windows. "tabele" holds the week table that each window names, both by
    // CodUnicElement. An order can be exported again with other pictures: they are read anew when its windows have
    // changed, and after some minutes.
    QHash<int, QByteArray> Citeste(const QString& idUnicOferta, const QHash<int, QString>& tabele);

    // The picture as large as fits into the size, transparent around it; null when it cannot be drawn.
    QImage Desen(const QByteArray& imagine, const QSize& marime);

private:
    struct TPastrate;
    TDataModuleTalvikClient& dm;
    const std::unique_ptr<TPastrate> FPastrate;
};
