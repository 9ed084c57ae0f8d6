// The small tables that the design product stored with a profile, loaded for the screen of the post.
#pragma once

#include "platform/data/DataSource.h"

#include <QString>
#include <memory>

class TDataModuleTalvikClient;
class TKSClientDataSet;

class TTabeleAfisate {
public:
    explicit TTabeleAfisate(TDataModuleTalvikClient& dmTalvikC);
    ~TTabeleAfisate();

    int IndexTabel() const { return FIndexTabel; } // index into the post's list of profile tables
    void SetIndexTabel(int v);                     // loads the table; closed when there is none
    QString NrTabel() const;                       // the list's item; "" outside it

    TDataSource& dsTabel() { return FdsTabel; }
    TDataSource& dsTabelTermFer() { return FdsTabelTermFer; } // glass units of the found window
    TDataSource& dsTabel3Acc();                               // the three-accessories table, loaded anew at each call

    void SetCampSortareTabel(const QString& campuri); // "A;B"
    void SetCampSortareTabelTermFer(const QString& campuri);

private:
    void IncarcaTabel(TKSClientDataSet& tabel, const QString& numar); // "": closes it
    void FiltreazaTabel(TKSClientDataSet& tabel);

    TDataModuleTalvikClient& FdmTalvikC;
    std::unique_ptr<TKSClientDataSet> FcdsTabel, FcdsTabel3Acc;
    TDataSource FdsTabel, FdsTabelTermFer, FdsTabel3Acc;
    int FIndexTabel = -1;
};
