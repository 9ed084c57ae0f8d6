// The elements of an order document as its writers and readers use them: values in their stored encodings, children by
// name, lists. Both classes have the same Camp, so one function can list a record's attributes for both directions.
//
// A list is an element with its number of items in "Length" and the items as children named by a prefix and their index.
#pragma once

#include "KSComponents/xml/NVXMLNode.h"
#include "design/definitions/Enumerari.h"
#include "platform/base/DateTime.h"
#include "platform/base/StringList.h"

#include <QVariant>
#include <type_traits>
#include <vector>

// Writes or reads the field under its own name. A last argument is what the reader takes for a missing value.
#define CAMP(nod, obiect, Nume, ...) (nod).Camp(u"" #Nume ""_s, (obiect).Nume __VA_OPT__(, ) __VA_ARGS__)

// Whole numbers narrower than an int, and enumerations.
template <class T>
concept IntregMic = std::is_enum_v<T> || std::is_same_v<T, qint8> || std::is_same_v<T, quint16>;

class TScriereXml {
public:
    explicit TScriereXml(TNVXMLNode& nod) : FNod(&nod) {}

    void Camp(const QString& nume, const QString& v) { FNod->SetAttribute(nume, v); }
    void Camp(const QString& nume, int v, int implicit = 0);
    void Camp(const QString& nume, bool v, bool implicit = false);
    void Camp(const QString& nume, double v, double implicit = 0);
    void Camp(const QString& nume, QChar v);
    void Camp(const QString& nume, TDateTime v);
    void Camp(const QString& nume, const QVariant& v); // a real that may be Null
    void Camp(const QString& nume, const TStringList& v);
    template <IntregMic T>
    void Camp(const QString& nume, T v, int = 0) {
        Camp(nume, int(v));
    }
    void CodElement(const QString& nume, int v) { Camp(nume, v); }
    void Randuri(const QString& nume, const TStringList& v); // without the last line break
    void Numere(const QString& nume, const std::vector<double>& v);

    TScriereXml Copil(const QString& nume) { return TScriereXml(*FNod->AddChild(nume)); }

    // Makes this element a list; scrie(item, element) fills each item.
    template <class TLista, class TScrie>
    void Lista(const QString& prefix, const TLista& lista, const TScrie& scrie, const QString& numar = u"Length"_s) {
        Camp(numar, int(lista.size()));
        int i = 0;
        for (auto& element : lista) scrie(element, Copil(prefix + QString::number(i++)));
    }

private:
    TNVXMLNode* FNod;
};

// An element that is missing reads as one without attributes and children. A text that is no integer throws
// EConvertError; a missing required child and a count larger than its list throw EFisierComandaDeteriorat.
class TCitireXml {
public:
    explicit TCitireXml(const TNVXMLNode* nod) : FNod(nod) {}
    explicit operator bool() const { return FNod != nullptr; }

    bool Are(const QString& nume) const { return Cauta(nume) != nullptr; }
    QString Text(const QString& nume) const;
    int Intreg(const QString& nume, int implicit = 0) const;
    bool Logic(const QString& nume, bool implicit = false) const;
    double Real(const QString& nume, double implicit = 0) const;

    void Camp(const QString& nume, QString& v) const { v = Text(nume); }
    void Camp(const QString& nume, int& v, int implicit = 0) const { v = Intreg(nume, implicit); }
    void Camp(const QString& nume, bool& v, bool implicit = false) const { v = Logic(nume, implicit); }
    void Camp(const QString& nume, double& v, double implicit = 0) const { v = Real(nume, implicit); }
    void Camp(const QString& nume, float& v) const { v = float(Real(nume)); }
    void Camp(const QString& nume, QChar& v) const;
    void Camp(const QString& nume, TDateTime& v) const; // an impossible date reads as none
    void Camp(const QString& nume, QVariant& v) const;
    void Camp(const QString& nume, TStringList& v) const;
    template <IntregMic T>
    void Camp(const QString& nume, T& v, int implicit = 0) const {
        if constexpr (std::is_enum_v<T>)
            v = MembruDinOrdinal<T>(Intreg(nume, implicit)).value_or(v);
        else
            v = T(Intreg(nume, implicit));
    }
    void CodElement(const QString& nume, int& v) const; // see CodElementValid
    void Randuri(const QString& nume, TStringList& v) const;
    void Numere(const QString& nume, std::vector<double>& v) const;

    TCitireXml Copil(const QString& nume) const; // required
    TCitireXml CopilOptional(const QString& nume) const { return TCitireXml(CautaNod(FNod, nume)); }
    int NumarCopii(const QString& numar = u"Length"_s) const; // of a list whose items are children
    int NumarAtribute(int numar) const;                       // checks the count of a list kept in attributes
    const TNVXMLNode* Nod() const { return FNod; }

    // Returns the elements of a list whose items are named after it: "FRame_0", "FRame_1".
    std::vector<TCitireXml> Elemente() const;
    // Returns the items of this list; citeste(item, element) fills each one.
    template <class T, class TCiteste>
    std::vector<T> Lista(const QString& prefix, const TCiteste& citeste, const QString& numar = u"Length"_s) const {
        std::vector<T> lista;
        for (int i = 0, n = NumarCopii(numar); i < n; ++i)
            citeste(lista.emplace_back(), Copil(prefix + QString::number(i)));
        return lista;
    }

private:
    const QString* Cauta(const QString& nume) const;

    const TNVXMLNode* FNod;
    mutable int FUrmatorul = 0; // attributes are mostly asked for in the order in which they stand
};
