// The binary attributes of templates ("PropData"): a run of entries, each a length byte, a name, a type byte and a value.
#pragma once

#include <QStringList>
#include <QVariant>
#include <vector>

struct TfrxPropData {
    struct TEntry {
        QString Name;
        QVariant Value;    // bytes or a text; invalid for a list
        QStringList Items; // of a list
    };
    std::vector<TEntry> Entries;
    bool Damaged = false; // the entries end before the damaged one
};

TfrxPropData frxReadPropData(const QByteArray& bytes);
