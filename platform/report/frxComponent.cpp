// The tree of a report's components, and their properties as templates write them.
#include "platform/report/frxComponent.h"

#include "platform/base/Formate.h"
#include "platform/base/TextRules.h"
#include "platform/report/frxReport.h"
#include "platform/report/objects/frxPage.h"

namespace {
// Holds the component tree and sets properties from template text. A parent owns its children
// while each child points back to it; Add and TakeObjects change both sides together. Searches
// upwards, such as Report and Page, begin with the component itself, whereas AllObjects and
// FindObject look only below it. SetAttribute finds the property in the class table, converts the
// text by its kind and stores the result.
template <class T>
T* Enclosing(const TfrxComponent* component) {
    for (; component; component = component->Parent())
        if (auto* found = dynamic_cast<const T*>(component)) return const_cast<T*>(found);
    return nullptr;
}

// Invalid when the text is no value of the property.
QVariant ValueOfText(const TfrxProp& prop, const QString& text) {
    const auto whole = [&] {
        const std::optional<qint64> number = TextInIntreg64(text);
        // Read as 64 bits and then narrowed, so an unsigned colour keeps its bits: 4278190080
        // becomes -16777216.
        return number ? QVariant(int(*number)) : QVariant(); // colours are also written without sign
    };
    switch (prop.Kind) {
    case frxText: return text;
    case frxBytes: return QByteArray::fromHex(text.toLatin1());
    case frxInteger:
    case frxSet: return whole();
    case frxReal: {
        // A decimal comma is accepted: "1,5" reads as 1.5.
        const std::optional<double> number = TextInFloat(QString(text).replace(u',', u'.'));
        return number ? QVariant(*number) : QVariant();
    }
    case frxBoolean:
        if (SameName(text, u"True") || SameName(text, u"False")) return SameName(text, u"True");
        // Numbers serve as well, so the -1 that frxAttr writes for true is read back as true.
        return whole();
    case frxEnumeration:
        // Gives the ordinal; an unknown name falls through to the invalid value below.
        for (int i = 0; i < prop.Members.size(); ++i)
            if (SameName(prop.Members[i], text)) return i;
    }
    return {};
}
} // namespace

// Clamped before the conversion, since a double outside the range of int has no defined result.
// Halves go to the even number in the default rounding mode: 2.5 gives 2, 3.5 gives 4.
int frxRound(double pixels) { return std::isnan(pixels) ? 0 : int(std::nearbyint(std::clamp(pixels, -1e9, 1e9))); }

// The sign is ignored, and 0 stands for 13 pixels.
int TfrxFont::Pixels() const { return Height == 0 ? 13 : std::abs(std::clamp(Height, -1000, 1000)); }
int TfrxFont::Size() const { return frxRound(Pixels() * 72.0 / 96); }
// Stored negative and rounded: 10 points give -13, which Size turns back into 10 (9.75 rounded).
void TfrxFont::SetSize(int points) { Height = -frxRound(points * 96.0 / 72); }

TfrxComponent::~TfrxComponent() = default;

const TfrxClass& TfrxComponent::StaticClass() {
    using T = TfrxComponent;
    // Has no ancestor, which ends the search in FindProp, and no Make, so it cannot be created by
    // name.
    static const TfrxClass row{
        u"TfrxComponent"_s,
        nullptr,
        TfrxProps{frxProp(u"Name"_s, &T::Name), frxProp(u"Left"_s, &T::Left), frxProp(u"Top"_s, &T::Top),
                  frxProp(u"Width"_s, &T::Width), frxProp(u"Height"_s, &T::Height), frxProp(u"Visible"_s, &T::Visible),
                  frxProp(u"ParentFont"_s, &T::ParentFont), frxProp(u"Tag"_s, &T::Tag),
                  frxProp(u"OnBeforePrint"_s, &T::OnBeforePrint), frxProp(u"OnAfterPrint"_s, &T::OnAfterPrint)} +
            frxFontProps(u"Font."_s, [](T& c) -> TfrxFont& { return c.Font; }),
        {}};
    return row;
}

TfrxReport* TfrxComponent::Report() const { return Enclosing<TfrxReport>(this); }
TfrxPage* TfrxComponent::Page() const { return Enclosing<TfrxPage>(this); }

QList<TfrxComponent*> TfrxComponent::AllObjects() const {
    QList<TfrxComponent*> all;
    // Each child comes directly before its own descendants.
    for (const auto& child : Objects()) all << child.get() << child->AllObjects();
    return all;
}

TfrxComponent* TfrxComponent::FindObject(const QString& name) const {
    for (const auto& child : Objects()) {
        // A child's whole subtree is searched before its next sibling, so the first match in that
        // order wins.
        if (SameName(child->Name, name)) return child.get();
        if (TfrxComponent* found = child->FindObject(name)) return found;
    }
    return nullptr;
}

double TfrxComponent::AbsLeft() const { return Left + (Parent() ? Parent()->AbsLeft() : 0); }
double TfrxComponent::AbsTop() const { return Top + (Parent() ? Parent()->AbsTop() : 0); }

TfrxComponent& TfrxComponent::Add(std::unique_ptr<TfrxComponent> child) {
    child->FTree.Parent = this;
    // The reference stays good when the list grows, because only the owning pointers move.
    return *FTree.Children.emplace_back(std::move(child));
}

std::vector<std::unique_ptr<TfrxComponent>> TfrxComponent::TakeObjects(std::size_t from) {
    auto& children = FTree.Children;
    // A start beyond the end is cut to the end, and nothing is taken.
    const auto first = children.begin() + std::ptrdiff_t(std::min(from, children.size()));
    std::vector<std::unique_ptr<TfrxComponent>> taken(std::make_move_iterator(first),
                                                      std::make_move_iterator(children.end()));
    // Erases only the emptied pointers; the components now belong to the result.
    children.erase(first, children.end());
    for (const auto& child : taken) child->FTree.Parent = nullptr;
    return taken;
}

bool TfrxComponent::SetAttribute(QStringView name, const QString& text) {
    const TfrxProp* prop = Class().FindProp(name);
    if (!prop) return false;
    // Text that does not convert leaves the old value and still returns true; false means only
    // that the property is unknown.
    if (const QVariant value = ValueOfText(*prop, text); value.isValid()) prop->Set(*this, value);
    return true;
}
