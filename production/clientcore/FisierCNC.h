// The cutting file that the scanned profile belongs to. A machine cuts a file's profiles in their order, so the scan of
// one tells that those before it were cut too: a read marks these as well, and its cancel takes those marks back.
//
// InregistrareCitire.cpp and ComenziCodBare.cpp, which read and cancel all else, meet the cutting file only here.
#pragma once

#include "production/clientcore/DomeniuCitire.h"
#include "production/clientcore/ModulDateTalvikClient.h"

// Holds the file until the transaction ends, and has to come first in it: see BlocheazaFisierulCNC.
class TFisierCNC {
public:
    // Whether reads of the found profile at this post mark others of its cutting file. It need not be held for that.
    static bool SeMarcheaza(const TDataModuleTalvikClient& modul);

    explicit TFisierCNC(TDataModuleTalvikClient& modul);

    // Returns the unread profiles that were cut before the scanned one. Makes the read's time later than those of all
    // other reads in the file, since a cancel tells them apart by it.
    TDomeniuCitire NecititeDinainte(TDateTime& ora) const;
    // Takes back what reads of the scanned profile have marked besides itself. Each read has a time of its own, so what
    // others have marked stays.
    void AnuleazaCitirile() const;

private:
    using TCitire = TDataModuleTalvikClient::TCitire;

    QList<TCitire> CitirileProfilului() const;
    void PredaMarcajele(const TDomeniuCitire& anulate) const;
    TDomeniuCitire FaraAlteFisiere(TDomeniuCitire profile) const;
    QList<QStringList> OferteInFisiere() const;

    TDataModuleTalvikClient& dm;
    TSqlConnection& FCon;
    const QString FPost;     // the post's column
    TDomeniuCitire FProfile; // the file's, perhaps with those of another month's file that has the same numbers
};
