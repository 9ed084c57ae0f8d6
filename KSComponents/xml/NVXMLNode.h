// One element of an XML document: name, text, attributes in the order in which they were first set, children in order.
// Order files hold megabytes in one attribute value, hundreds of attributes per element and thousands of children per
// list: values are shared texts, names are held once per document, and big elements find names through an index.
#pragma once

#include <QHash>
#include <QString>
#include <memory>
#include <vector>

class TNumeXMLuri;
struct TNumeXML;

class TNVXMLNode {
public:
    TNVXMLNode(const TNumeXML* nume, TNumeXMLuri* numele); // made by documents and elements only
    ~TNVXMLNode();                                         // with all below it, however deep
    TNVXMLNode(const TNVXMLNode&) = delete;
    TNVXMLNode& operator=(const TNVXMLNode&) = delete;

    const QString& Name() const;
    const QString& Text() const { return FText; }
    void SetText(const QString& text) { FText = text; }

    TNVXMLNode* AddChild(const QString& name);       // appends a new child, also when the name exists
    TNVXMLNode* FindNode(const QString& name) const; // the first child of that name, null when none
    bool HasChildNodes() const { return !FCopii.empty(); }
    int NodesCount() const { return int(FCopii.size()); }
    TNVXMLNode* GetNode(int index) const; // EArgumentOutOfRangeException outside the range
    void DeleteNode(int index);           // destroys the child with all below it

    // A name that the reader could not read back (EsteNumeXML) raises Exception here: later the whole file would be
    // lost.
    bool HasAttribute(const QString& name) const;
    QString GetAttribute(const QString& name) const;              // empty when absent
    void SetAttribute(const QString& name, const QString& value); // a new one at the end, a known one keeps its place
    int AttributesCount() const { return int(FAtribute.size()); }
    int LocAtribut(const QString& name) const; // index of the attribute, -1 when absent
    const QString& AttributeName(int i) const; // EArgumentOutOfRangeException outside the range
    const QString& AttributeValue(int i) const;

private:
    template <class TCaracter>
    friend class TCititorXML;

    struct TAtribut {
        const TNumeXML* Nume;
        QString Valoare;
    };
    // From name to first place; made when a big element is first asked for a name.
    using TIndex = QHash<const TNumeXML*, int>;

    const TNumeXML* const FNume;
    TNumeXMLuri* const FNumele; // the document's
    QString FText;
    std::vector<TAtribut> FAtribute;
    std::vector<std::unique_ptr<TNVXMLNode>> FCopii;
    mutable std::unique_ptr<TIndex> FIndexAtribute, FIndexCopii;
};

// FindNode that answers null for null: readers of order files follow a missing child with another look-up.
TNVXMLNode* CautaNod(const TNVXMLNode* nod, const QString& name);

// A name that a written document can hold: not empty, without blanks, line breaks, quotes, "=", "/", "<" and ">", and
// not opening with "!" or "?".
bool EsteNumeXML(const QString& name);
