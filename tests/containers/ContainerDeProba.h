// Containers with every table of the catalogue, made from the list of their columns, for tests and measurements.
#pragma once

#include "KSComponents/KSClientDataSet.h"
#include "containers/FolderCache.h"
#include "platform/data/DataPacket.h"

#include <QFile>
#include <vector>

struct TTabelProba {
    QString Nume;
    QString Fisier;          // as callers ask for it; empty for a table inside another one
    bool InContainer = true; // else in the root path or beside the programs
    TFieldDefs Campuri;
};

// "A12": 8-bit text, "W12": text, "I": integer and so on.
inline TFieldDef CampProba(const QString& nume, const QString& tip) {
    const TFieldType tipuri[] = {ftString, ftBoolean,  ftFloat,    ftGraphic,    ftInteger,
                                 ftMemo,   ftSmallint, ftDateTime, ftWideString, ftBlob};
    const qsizetype loc = QStringLiteral("ABFGIMSTWX").indexOf(tip[0]);
    return {nume, tip == u"WM" ? ftWideMemo : tipuri[loc], tip.mid(1).toInt(), 0, false, false};
}

inline std::vector<TTabelProba> TabeleProba() {
    QFile lista(QStringLiteral(NV_SAMPLES "tabele.tsv"));
    if (!lista.open(QIODevice::ReadOnly))
        throw Exception(lista.fileName() + QStringLiteral(": ") + lista.errorString());
    lista.readLine(); // the column names
    std::vector<TTabelProba> tabele;
    while (!lista.atEnd()) {
        const QStringList linie = QString::fromUtf8(lista.readLine()).split(u'\t');
        if (tabele.empty() || tabele.back().Nume != linie[0]) {
            QString fisier = linie[1];
            const bool inContainer = !fisier.contains(QLatin1String(">\\"));
            fisier.remove(0, fisier.indexOf(QLatin1String(">\\")) + (inContainer ? 1 : 2));
            if (fisier.startsWith(QLatin1String("blob"))) fisier.clear();
            if (fisier.startsWith(QLatin1String("<file"))) fisier = linie[0] + QStringLiteral(".cds");
            const char* inlocuiri[][2] = {
                {"<Cod>", "S60"},  {"<CodOld>", "S60"}, {"<CodNew>", "S70"},      {"<SubSerieNew>", "Standard"},
                {"<name>", "RAL"}, {"<n>", "1"},        {"<Language>", "English"}};
            for (const auto& [ce, cu] : inlocuiri) fisier.replace(QLatin1String(ce), QLatin1String(cu));
            tabele.push_back({linie[0], fisier, inContainer, {}});
        }
        tabele.back().Campuri.Add(CampProba(linie[2], linie[3]));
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
                const QString text = c < 2 ? QStringLiteral("%1 %2-%3").arg(camp.Name).arg(grup).arg(i)
                                           : QStringLiteral("%1 ă %2").arg(camp.Name).arg(grup % (c + 3));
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
