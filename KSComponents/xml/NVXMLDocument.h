// The system's own XML reader, writer and element tree. Stored files hold attribute names that begin with a digit and
// raw line breaks inside attribute values, which a conforming reader refuses or changes; this one reads them as they
// stand. A document belongs to one thread at a time.
#pragma once

#include "KSComponents/xml/NVXMLNode.h"

#include <QByteArray>
#include <QString>
#include <memory>

class QIODevice;

class TNVXMLDocument { // movable, not copyable
public:
    TNVXMLDocument(); // empty
    ~TNVXMLDocument();
    TNVXMLDocument(TNVXMLDocument&&) noexcept;
    TNVXMLDocument& operator=(TNVXMLDocument&&) noexcept;

    TNVXMLNode* AddChild(const QString& name);       // creates the document element; raises Exception when there is one
    TNVXMLNode* GetRoot() const;                     // the document element, null when there is none
    TNVXMLNode* FindNode(const QString& name) const; // the document element when it has that name, else null
    int NodesCount() const;                          // the document element as the only node
    TNVXMLNode* GetNode(int index) const;
    void Clear();

    // A text that is no XML is an answer, not an exception: false, an empty document, and ErrorText says what is wrong
    // at which line and column. The same for more than 1 GB, 1000 levels or 10 million elements and attributes. A device
    // that cannot be read raises Exception.
    [[nodiscard]] bool LoadFromStream(QIODevice& stream); // from the current position to the end
    [[nodiscard]] bool LoadFromFile(const QString& fileName);
    [[nodiscard]] bool LoadFromString(const QString& text);
    const QString& ErrorText() const { return FEroare; } // of the last load; empty when it went well

    // In UTF-8 without byte-order mark; nothing at all without document element. AUserFriedly: one element a line,
    // indented.
    void SaveToStream(QIODevice& stream, bool AUserFriedly = false) const;
    void SaveToFile(const QString& fileName,
                    bool AUserFriedly = false) const; // the old file stays until the new is whole
    QString SaveToString(bool AUserFriedly = false) const;

private:
    bool Incarca(const QByteArray& bytes);
    bool Refuza(const QString& eroare); // empties the document; false
    template <class TCaracter>
    bool Citeste(const TCaracter* inceput, const TCaracter* capat);

    std::unique_ptr<TNumeXMLuri> FNumele; // outlives the elements that point into it
    std::unique_ptr<TNVXMLNode> FRadacina;
    QString FEroare;
};
