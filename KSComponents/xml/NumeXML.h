// The names of one XML document, each held once: elements and attributes point to them and compare addresses.
#pragma once

#include <QHash>
#include <QString>
#include <deque>

class TNVXMLNode;

struct TNumeXML {
    QString Text;
    // While a document is read: the last element that had an attribute of this name, the attribute's place in it, and
    // the name that came next the last time.
    const TNVXMLNode* Element = nullptr;
    int Loc = 0;
    TNumeXML* Urmatorul = nullptr;
};

class TNumeXMLuri {
public:
    TNumeXML* Cauta(QStringView text) const { return FLocuri.value(text); } // null when the document has no such name

    TNumeXML* Adauga(QStringView text) {
        if (TNumeXML* nume = Cauta(text)) return nume;
        TNumeXML& nume = FNumele.emplace_back(TNumeXML{text.toString()});
        FLocuri.insert(nume.Text, &nume);
        return &nume;
    }

private:
    std::deque<TNumeXML> FNumele;          // never moves what it holds
    QHash<QStringView, TNumeXML*> FLocuri; // its keys are the texts above
};
