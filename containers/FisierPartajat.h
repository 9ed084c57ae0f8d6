// Files on disk that several programs read and replace at once. Paths are those of the file system.
#pragma once

#include <QByteArray>
#include <QDateTime>
#include <functional>

struct TStareFisier {
    QDateTime Data;     // of the last change, to the millisecond
    qint64 Marime = -1; // -1: there is no such file

    bool Exista() const { return Marime >= 0; }
    friend bool operator==(const TStareFisier&, const TStareFisier&) = default;
};
TStareFisier StareFisier(const QString& disc);

struct TFisierCitit {
    QByteArray Continut;
    TStareFisier Stare; // at the time of reading
};
// Waits a second at most while another program holds the file; then, and for a missing one, raises Exception.
TFisierCitit CitesteFisierPartajat(const QString& disc);

// Puts a new file in the place of the old one and answers its state, whose date is later than the old one's. Before that,
// with all other writers locked out, "verifica" gets the state that is there, and may raise.
TStareFisier ScrieFisierPartajat(const QString& disc, const QByteArray& continut,
                                 const std::function<void(const TStareFisier& veche)>& verifica = {});
