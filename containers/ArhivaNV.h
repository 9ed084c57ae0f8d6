// The archive file in which a data container keeps its tables, scripts and pictures.
#pragma once

#include "platform/base/DateTime.h"
#include "platform/base/Exception.h"

#include <QByteArray>
#include <QStringList>
#include <memory>
#include <optional>

enum TRezultatArhiva {
    raDeschisa,
    raLipsa,      // no such file
    raFaraFormat, // a file of another kind
    raAltaVersiune,
    raDefecta, // an archive that cannot be read
};

struct TDeschidereArhiva {
    TRezultatArhiva Rezultat = raLipsa;
    QString Eroare; // for the user; empty when it is open
};

NV_EXCEPTION(EFormatArhiva, Exception);   // the file is no archive of this kind
NV_EXCEPTION(EFisierSchimbat, Exception); // somebody else has changed a file that was to be saved since it was read

// An archive read whole into memory: its file stays free and may be replaced at any time. Names have "\" between their
// parts and are found without regard to letter case. For one thread at a time.
class IArhivaNV {
public:
    virtual ~IArhivaNV() = default;

    virtual int Versiune() const = 0;        // of the format, 0 to 255
    virtual bool VerificaCRC() const = 0;    // reads every entry: sizes and sums are as written, none is missing or new
    virtual QStringList Fisiere() const = 0; // as they are written, sorted without regard to case
    virtual std::optional<QByteArray>
    Citeste(const QString& cale) const = 0;                // nothing when absent; a damaged one raises
    virtual TDateTime Data(const QString& cale) const = 0; // of the last change; 0 when absent

    // Changes stay in memory until Salveaza. Each writing of an entry gives it a later date.
    virtual void Scrie(const QString& cale, const QByteArray& continut) = 0; // raises for an unsafe name
    virtual void Sterge(const QString& cale) = 0;
    virtual bool Modificata() const = 0;
    // Puts a new file in the place of the old one. EFisierSchimbat when somebody else has replaced that since it was read:
    // it stays as it is, and the changes stay in memory.
    virtual void Salveaza() = 0;
};

std::unique_ptr<IArhivaNV> CitesteArhivaNV(const QString& fisier); // by its first bytes; unknown and damaged ones raise
std::unique_ptr<IArhivaNV> ArhivaNVNoua(const QString& fisier, int versiune); // empty; Salveaza makes the file
