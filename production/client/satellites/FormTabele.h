// The satellites that show rows in one grid: tables stored with the element, windows waiting between posts, read counters.
#pragma once

#include "platform/data/DataSource.h"
#include "production/client/satellites/Satelit.h"

class TDBGrid;

// Keeps the columns as the user left them, under the name of what the grid shows.
class TSatelitTabel : public TFormSatelit {
public:
    explicit TSatelitTabel(const TLegaturiSateliti& legaturi);
    ~TSatelitTabel() override;
    void Reseteaza() override { InchideTabel(); }

protected:
    void Afiseaza(TDataSet& ds, const QString& sectiune);
    void InchideTabel(); // stores the columns and shows nothing

    TDataSource dsTabel;
    TDBGrid* dbgTabel;

private:
    QString FSectiune;
};

// The post's first table of the element, or the glass units of its window.
class TFormTabel : public TSatelitTabel {
public:
    using TSatelitTabel::TSatelitTabel;
    void ElementGasit() override;
};

class TFormTabel3Acc : public TSatelitTabel {
public:
    using TSatelitTabel::TSatelitTabel;
    void ElementGasit() override;
};

// Windows that the post before this one has read and this one has not.
class TFormTabelBuffer : public TSatelitTabel {
public:
    explicit TFormTabelBuffer(const TLegaturiSateliti& legaturi);
    void DupaCod() override; // the read has left the list only then
};

// What the users have read at each post.
class TFormTabelContorCitiri : public TSatelitTabel {
public:
    using TSatelitTabel::TSatelitTabel;
    void DupaCod() override;
};
