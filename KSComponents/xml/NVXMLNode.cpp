// The element tree of the XML document.
#include "KSComponents/xml/NVXMLNode.h"

#include "KSComponents/xml/NumeXML.h"
#include "platform/base/Exception.h"

namespace {

// Look-ups turn the name into its TNumeXML first and then compare addresses, not texts. Above this
// count they go through a hash from name to position, built on first need.
constexpr int MarimeFaraIndex = 16; // up to here looking at each is faster

template <class TSir>
auto& Element(TSir& sir, int index) {
    if (index < 0 || index >= int(sir.size()))
        throw EArgumentOutOfRangeException(u"XML: index %1 of %2"_s.arg(index).arg(sir.size()));
    return sir[index];
}

} // namespace

TNVXMLNode::TNVXMLNode(const TNumeXML* nume, TNumeXMLuri* numele) : FNume(nume), FNumele(numele) {}

// Children are moved out to a flat list, so each element dies without any below it and the
// destructor nests only one level.
TNVXMLNode::~TNVXMLNode() {
    // A chain of thousands of levels would use up the stack if each element destroyed its own children.
    std::vector<std::unique_ptr<TNVXMLNode>> ramase = std::move(FCopii);
    while (!ramase.empty()) {
        const std::unique_ptr<TNVXMLNode> nod = std::move(ramase.back());
        ramase.pop_back();
        for (auto& copil : nod->FCopii) ramase.push_back(std::move(copil));
        // The moved-from pointers are null; left in place, the element's own destructor would
        // follow them.
        nod->FCopii.clear();
    }
}

const QString& TNVXMLNode::Name() const { return FNume->Text; }

TNVXMLNode* TNVXMLNode::AddChild(const QString& name) {
    if (!EsteNumeXML(name)) throw Exception(u"\"%1\" cannot be the name of an XML element"_s.arg(name));
    const TNumeXML* nume = FNumele->Adauga(name);
    // The index keeps the first child of a name, so a repeated name leaves it alone. The count
    // before the append is the new child's position.
    if (FIndexCopii && !FIndexCopii->contains(nume)) FIndexCopii->insert(nume, NodesCount());
    // The parent owns the child. The pointer stays good when the list grows, because only the
    // unique_ptr moves, and ends with DeleteNode or the parent.
    return FCopii.emplace_back(std::make_unique<TNVXMLNode>(nume, FNumele)).get();
}

TNVXMLNode* TNVXMLNode::FindNode(const QString& name) const {
    const TNumeXML* nume = FNumele->Cauta(name);
    // A name that the document does not hold cannot belong to a child.
    if (!nume) return nullptr;
    if (NodesCount() <= MarimeFaraIndex) {
        for (const auto& copil : FCopii)
            if (copil->FNume == nume) return copil.get();
        return nullptr;
    }
    if (!FIndexCopii) {
        FIndexCopii = std::make_unique<TIndex>();
        // Runs backwards because insert replaces an earlier entry: for a, b, a the place of a is
        // first 2, then 0, the first child.
        for (int i = NodesCount() - 1; i >= 0; --i) FIndexCopii->insert(FCopii[i]->FNume, i);
    }
    const auto loc = FIndexCopii->constFind(nume);
    return loc == FIndexCopii->constEnd() ? nullptr : FCopii[*loc].get();
}

TNVXMLNode* TNVXMLNode::GetNode(int index) const { return Element(FCopii, index).get(); }

void TNVXMLNode::DeleteNode(int index) {
    Element(FCopii, index);
    FCopii.erase(FCopii.begin() + index);
    // Later children have moved down by one, so the stored places no longer hold; the next
    // FindNode in a big list builds them again.
    FIndexCopii.reset();
}

int TNVXMLNode::LocAtribut(const QString& name) const {
    const TNumeXML* nume = FNumele->Cauta(name);
    if (!nume) return -1;
    if (AttributesCount() <= MarimeFaraIndex) {
        for (int i = 0; i < AttributesCount(); ++i)
            if (FAtribute[i].Nume == nume) return i;
        return -1;
    }
    if (!FIndexAtribute) {
        FIndexAtribute = std::make_unique<TIndex>();
        FIndexAtribute->reserve(AttributesCount());
        for (int i = 0; i < AttributesCount(); ++i) FIndexAtribute->insert(FAtribute[i].Nume, i);
    }
    return FIndexAtribute->value(nume, -1);
}

bool TNVXMLNode::HasAttribute(const QString& name) const { return LocAtribut(name) >= 0; }

// An absent attribute and one set to an empty text both give an empty answer; HasAttribute tells
// them apart.
QString TNVXMLNode::GetAttribute(const QString& name) const {
    const int loc = LocAtribut(name);
    return loc < 0 ? QString() : FAtribute[loc].Valoare;
}

void TNVXMLNode::SetAttribute(const QString& name, const QString& value) {
    if (const int loc = LocAtribut(name); loc >= 0) {
        FAtribute[loc].Valoare = value;
        return;
    }
    if (!EsteNumeXML(name)) throw Exception(u"\"%1\" cannot be the name of an XML attribute"_s.arg(name));
    const TNumeXML* nume = FNumele->Adauga(name);
    // An existing index must learn of the new attribute, or LocAtribut would miss it and the next
    // SetAttribute would add the name twice.
    if (FIndexAtribute) FIndexAtribute->insert(nume, AttributesCount());
    FAtribute.push_back({nume, value});
}

const QString& TNVXMLNode::AttributeName(int i) const { return Element(FAtribute, i).Nume->Text; }

const QString& TNVXMLNode::AttributeValue(int i) const { return Element(FAtribute, i).Valoare; }

TNVXMLNode* CautaNod(const TNVXMLNode* nod, const QString& name) { return nod ? nod->FindNode(name) : nullptr; }

bool EsteNumeXML(const QString& name) {
    if (name.isEmpty() || name[0] == u'!' || name[0] == u'?') return false;
    // The refused characters have codes up to that of ">", so letters skip the search.
    return std::none_of(name.begin(), name.end(),
                        [](QChar c) { return c <= u'>' && QStringView(u" \t\r\n=/<>\"'").contains(c); });
}
