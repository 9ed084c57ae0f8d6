// The document and its one element; reading and writing stand in the two sources beside this one.
#include "KSComponents/xml/NVXMLDocument.h"

#include "KSComponents/xml/NumeXML.h"
#include "platform/base/Exception.h"

// Holds at most one document element together with the table of names that its tree points into.
// AddChild makes both, Clear and the move assignment let the elements go before the names, and the
// other methods answer from the element pointer alone. A new element after the first needs Clear.
TNVXMLDocument::TNVXMLDocument() = default;
TNVXMLDocument::~TNVXMLDocument() = default;
TNVXMLDocument::TNVXMLDocument(TNVXMLDocument&&) noexcept = default;

TNVXMLDocument& TNVXMLDocument::operator=(TNVXMLDocument&& altul) noexcept {
    FRadacina = std::move(altul.FRadacina); // before the names that the old elements point to
    FNumele = std::move(altul.FNumele);
    FEroare = std::move(altul.FEroare);
    return *this;
}

TNVXMLNode* TNVXMLDocument::AddChild(const QString& name) {
    if (FRadacina) throw Exception(u"The XML document has its element \"%1\" already"_s.arg(FRadacina->Name()));
    if (!EsteNumeXML(name)) throw Exception(u"\"%1\" cannot be the name of an XML element"_s.arg(name));
    // The table comes first, because the element takes its name from it and keeps a pointer to it.
    // Both checks stand before it, so a refused call changes nothing.
    FNumele = std::make_unique<TNumeXMLuri>();
    FRadacina = std::make_unique<TNVXMLNode>(FNumele->Adauga(name), FNumele.get());
    return FRadacina.get();
}

TNVXMLNode* TNVXMLDocument::GetRoot() const { return FRadacina.get(); }

TNVXMLNode* TNVXMLDocument::FindNode(const QString& name) const {
    return FRadacina && FRadacina->Name() == name ? FRadacina.get() : nullptr;
}

int TNVXMLDocument::NodesCount() const { return FRadacina ? 1 : 0; }

TNVXMLNode* TNVXMLDocument::GetNode(int index) const {
    if (index < 0 || index >= NodesCount())
        throw EArgumentOutOfRangeException(u"XML: index %1 of %2"_s.arg(index).arg(NodesCount()));
    // NodesCount is at most 1, so the index can only be 0 here.
    return FRadacina.get();
}

void TNVXMLDocument::Clear() {
    FRadacina.reset();
    FNumele.reset();
    FEroare.clear();
}
