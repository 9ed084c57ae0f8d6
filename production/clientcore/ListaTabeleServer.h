// The server's clock, and which tables exist on it: a list of names that is asked for rarely. The exporter and every
// workstation keep one per database.
#pragma once

#include "platform/base/DateTime.h"
#include "platform/base/StringList.h"

#include <functional>

class TSqlConnection;

// Current date and time by the server's clock ("NOW()", "GETDATE()"); without such an expression the local clock's.
TDateTime DataOraDePeServer(TSqlConnection& con, const QString& sqlNow);

class TListaTabeleServer {
public:
    // "citeste" fills the list with the names as they will be asked for. The connection outlives this object.
    TListaTabeleServer(TSqlConnection& con, std::function<void(TStringList&)> citeste,
                       std::function<TDateTime()> dataServer);

    // Whether the table exists, without regard to case; an empty name never does. The list is read when it is empty,
    // when "proaspata" asks for it, and at the first question of a new server day (looked at every 600 seconds).
    bool Exista(const QString& nume, bool proaspata = false);
    // As Exista. A missing table of this year, month or week is looked for again, at most once a minute: other programs
    // make them in the first days, when the day's list has been read already.
    bool ExistaIntreTimp(const QString& nume);
    void Reseteaza(); // the next question reads the list again
    const TStringList& Nume() const { return FNume; }

private:
    void Reincarca();

    TSqlConnection& FCon;
    std::function<void(TStringList&)> FCiteste;
    std::function<TDateTime()> FDataServer;
    TStringList FNume;
    TDateTime FNextLocalTimeRefreshTblNames; // local time of the next look at the server's day
    TDateTime FUrmatoareaCautare;            // local time from which a missing table may be looked for again
    TDateTime FLastRefreshTblNames;          // server time of the last reading
};
