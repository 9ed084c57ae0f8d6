// The rows of tables read lately. An engine opens the same file for several catalogues, and the tables of a series at
// every change of series; each file is decoded once.
#pragma once

#include "platform/base/DateTime.h"
#include "platform/data/DataPacket.h"

#include <optional>
#include <unordered_map>

// By path and date of the file. Who gets rows shares their columns until one side writes. For one thread at a time.
class TTabeleCitite {
public:
    std::optional<TDataPacket> Cauta(const QString& cale, TDateTime data); // nothing when not kept
    void Pastreaza(const QString& cale, TDateTime data, const TDataPacket& randuri);
    void Uita();

private:
    struct TTabel {
        TDateTime Data;
        TDataPacket Randuri;
        qsizetype Marime = 0; // bytes
        quint64 Folosit = 0;
    };
    std::unordered_map<QString, TTabel> FTabele; // by path in lower case
    qsizetype FMarime = 0;
    quint64 FFolosiri = 0;
};
