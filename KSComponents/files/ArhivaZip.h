// ZIP archives of one entry, in memory: the form of order files, stored tables and blobs.
#pragma once

#include <QByteArray>
#include <QString>
#include <optional>

// An archive with one deflated entry: "NoName" for blobs, "XML" for order files, "CDS" for tables. Equal contents give
// equal bytes.
QByteArray ArhiveazaStreamZip(const QByteArray& continut, const QString& intrare = u"NoName"_s);

struct TIntrareZip {
    QString Nume;
    QByteArray Continut;
};

// The first entry; nothing for an empty source or an archive without entries. What is no readable archive, an entry
// that unpacks to more than 1 GB, does not match its checksum or has a name that leads out of a folder raises
// Exception.
std::optional<TIntrareZip> DezarhiveazaPrimulFisierZip(const QByteArray& arhiva);

QByteArray DezarhiveazaInStream(const QByteArray& arhiva); // the first entry's content; empty when there is none
