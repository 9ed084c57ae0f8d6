// Which rows a read or a location change covers: one element, its frame ring and its profile, or a whole order, production
// cycle or cutting file.
#pragma once

#include "platform/base/DateTime.h"

#include <QStringList>
#include <QVariant>

class TSqlConnection;

struct TDomeniuCitire {
    QString Tabel;         // empty: nothing of this kind
    QString Conditie;      // "{an}" in it stands for the table's year
    QVariantList Valori;   // of the condition's parameters, name and value in turn; names begin with D
    QString Cheie;         // what tells the table's rows of one element apart: "NrRama"; empty: one row an element
    QStringList AltiAni{}; // the same table of other years, whose rows the condition covers too

    // All of them, always in the same order: two reads that meet never wait for each other.
    QStringList Tabele() const {
        QStringList toate = AltiAni;
        if (!Tabel.isEmpty()) toate << Tabel;
        toate.sort();
        return toate;
    }
    QString ConditiePentru(const QString& tabel) const { return QString(Conditie).replace(u"{an}"_s, tabel.right(4)); }
};

struct TDomeniiCitire {
    TDomeniuCitire Element, Rama, ProfilUnic;
    bool Individual = false;   // this element alone
    bool DinFisierCNC = false; // a read also marks the profiles that come before it in its cutting file
};

// Leaves out of a scope what no read marks.
inline const QString FaraDefect = u" AND COALESCE(Defect_user, '')=''"_s;

// What a read writes into the columns of a post such as "Post3": user U, second user U2, time T and station S.
QString AtribuiriCitire(const QString& post);

// A time as the server's columns keep it, on MySQL a whole second, so that a row can be found by it again; or one that
// is so many of their steps later.
TDateTime OraStocata(const TSqlConnection& con, TDateTime ora, int pasi = 0);

// The history of a row's locations with the present one added; cut at its beginning to fit the column.
QString CompuneLocatiiTrecute(const QString& istoric, const QString& locatie, TDateTime data, const QString& user,
                              int marimeColoana);
