// Lists of codes with names and colours, rebuilt from a dataset: the visible ones for selections, all for looking up
// names.
#pragma once

#include "platform/base/StringList.h"

#include <QHash>
#include <QString>
#include <memory>
#include <vector>

class TDataSet;

class TListaCodDen {
public:
    TListaCodDen(); // bound to the fields "Cod", "Denumire", "RGB" and "Vizibil"

    // Other fields; they count from the next rebuild. Without a "visible" field every row that passes the filter is
    // visible.
    void SetCampCod(QString camp) { FCampCod = std::move(camp); }
    void SetCampDenumire(QString camp) { FCampDenumire = std::move(camp); }
    void SetCampVizibil(QString camp) { FCampVizibil = std::move(camp); }
    void SetFiltruVizibil(QString filtru) { FFiltruVizibil = std::move(filtru); } // a dataset's filter text

    // Opens the dataset when it is closed; one that cannot be opened leaves the lists empty and a log line. Its filter
    // stays, its order is by name afterwards.
    void RefaceListaCodDen(TDataSet& ds);

    QString IntoarceDenumire(const QString& cod) const; // among all rows, exact match; empty when it is not listed

    // The visible rows by name: parallel lists.
    TStringList FListaCod;
    TStringList FListaDen;
    std::vector<int> FListaCuloare; // white without a colour field

private:
    void Citeste(TDataSet& ds);

    QString FCampCod = u"Cod"_s;
    QString FCampDenumire = u"Denumire"_s;
    QString FCampVizibil = u"Vizibil"_s;
    QString FFiltruVizibil;
    QHash<QString, QString> FDenumiri; // of all rows, by code
};

// Code lists by name, found without regard to case.
class TNameListaCodDenList {
public:
    explicit TNameListaCodDenList(bool detineElementele = true) : FDetine(detineElementele) {}

    void Add(const QString& nume, std::unique_ptr<TListaCodDen> lista); // REQUIRES a list that owns its elements
    void Add(const QString& nume, TListaCodDen* lista);                 // REQUIRES one that does not
    TListaCodDen* ItemByName(const QString& nume) const;                // null when absent
    void Clear();

private:
    struct TElement {
        QString Nume;
        TListaCodDen* Lista;
        std::unique_ptr<TListaCodDen> Detinuta;
    };
    const bool FDetine;
    std::vector<TElement> FElemente;
};
