// Containers with every table of the catalogue, made from the list of their columns, for tests and measurements.
#pragma once

#include "KSComponents/data/KSClientDataSet.h"
#include "containers/FolderCache.h"
#include "platform/data/DataPacket.h"
#include "samples/TableFiles.h"

#include <vector>

struct TTabelProba {
    QString Nume;
    QString Fisier;          // as callers ask for it; empty for a table inside another one
    bool InContainer = true; // else in the root path or beside the programs
    TFieldDefs Campuri;
};

inline std::vector<TTabelProba> TabeleProba() {
    std::vector<TTabelProba> tabele;
    for (const TTableStructure& t : TableStructures()) {
        QString fisier = t.File;
        const bool inContainer = !fisier.contains(u">\\"_s);
        fisier.remove(0, fisier.indexOf(u">\\"_s) + (inContainer ? 1 : 2));
        if (fisier.startsWith(u"blob"_s)) fisier.clear();
        if (fisier.startsWith(u"<file"_s)) fisier = t.Name + u".cds"_s;
        const char* inlocuiri[][2] = {
            {"<Cod>", "S60"},  {"<CodOld>", "S60"}, {"<CodNew>", "S70"},      {"<SubSerieNew>", "Standard"},
            {"<name>", "RAL"}, {"<n>", "1"},        {"<Language>", "English"}};
        for (const auto& [ce, cu] : inlocuiri) fisier.replace(QLatin1String(ce), QLatin1String(cu));
        tabele.push_back({t.Name, fisier, inContainer, t.Fields});
    }
    return tabele;
}

// Rows as catalogues have them: each with a code and a name of its own; of the other columns a third is filled, a third
// seldom used and a third empty, and what stands in them repeats in groups of rows.
inline TDataPacket RanduriProba(const TFieldDefs& campuri, int numar) {
    TDataPacket tabel{campuri, TRows(campuri), {}};
    std::vector<TColumn*> coloane;
    for (int c = 0; c < campuri.Count(); ++c) coloane.push_back(&tabel.Rows.Writable(c));
    for (int i = 0; i < numar; ++i) {
        const TRow rand = tabel.Rows.Append();
        const int grup = i / 20;
        for (int c = 0; c < campuri.Count(); ++c) {
            const TFieldDef& camp = campuri[c];
            TColumn& coloana = *coloane[std::size_t(c)];
            if (c > 2 && (c % 3 == 2 || (c % 3 == 1 && (i + c) % 16 != 0))) continue;
            switch (KindOf(camp.DataType)) {
            case ckText: {
                const QString text = c < 2 ? u"%1 %2-%3"_s.arg(camp.Name).arg(grup).arg(i)
                                           : u"%1 ă %2"_s.arg(camp.Name).arg(grup % (c + 3));
                coloana.SetText(rand, camp.Size > 0 ? text.left(camp.Size) : text);
                break;
            }
            case ckWhole: coloana.SetWhole(rand, camp.DataType == ftBoolean ? i % 2 : i * c % 1000); break;
            case ckReal: coloana.SetReal(rand, IsDateType(camp.DataType) ? 45000 + i : i * c % 4000 / 8.0); break;
            default: coloana.SetBytes(rand, QByteArray(i % 50, char(c)));
            }
        }
    }
    return tabel;
}

inline TFieldDefs CampuriProba(const QString& tabel) {
    static const std::vector<TTabelProba> tabele = TabeleProba();
    return std::find_if(tabele.begin(), tabele.end(), [&](const TTabelProba& t) { return t.Nume == tabel; })->Campuri;
}
