// The system's table in memory: every catalogue table, the tables inside orders and all listing tables.
#pragma once

#include "platform/data/ClientDataSet.h"

class TKSClientDataSet : public TClientDataSet {
public:
    explicit TKSClientDataSet(const QString& name = {});

    // What TFolderCache opened it from. ClearTableInfo forgets it: the next OpenTable reads the file again.
    QString FCache_SubPath;
    QString FCache_FileName;
    TDateTime FCache_FileDate;
    quint64 FCache_Sursa = 0; // the cache and the archive that it had open then
    void ClearTableInfo();
    QString FileOrTableName() const; // FCache_FileName, else the name part of FileName, else Name

    // Up to six attempts a second apart, since another program may hold the file; a missing one fails at once. The last
    // error is raised with the file name in front.
    void LoadFromFileMsgPlus(const QString& path);
    // AddIndex that first deletes an index of the same name.
    void KS_AddIndex(const QString& name, const QString& fields, TSet<TIndexOption> options, const QString& descFields);

    // Unless disabled, a post cuts the blanks at the end of the sized texts that the running edit wrote.
    bool DisableStringTrim() const { return FDisableStringTrim; }
    void SetDisableStringTrim(bool v) { FDisableStringTrim = v; }
    int PacketRecords() const { return FPacketRecords; } // kept, without effect: all rows are in memory
    void SetPacketRecords(int v) { FPacketRecords = v; }

protected:
    void BeforeStore() override;

private:
    bool FDisableStringTrim = false;
    int FPacketRecords = -1;
};
