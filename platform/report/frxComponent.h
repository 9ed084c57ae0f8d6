// What a report, its pages, their bands and the objects on them share: a name, a place, a font, children, and
// properties by name. Lengths are pixels at 96 an inch.
#pragma once

#include "platform/base/Font.h"
#include "platform/base/ScriptVisible.h"
#include "platform/report/frxClass.h"

class TfrxPage;
class TfrxReport;

constexpr double frxPixelsPerMm = 3.77953;
constexpr double frxPixelsPerCm = 37.7953;

int frxRound(double pixels); // halves to even; beyond any canvas: a billion

struct TfrxFont {
    QString Name = u"Arial"_s;
    int Height = -13; // negative: pixels of the em square
    TSet<TFontStyle> Style;
    TColor Color = clBlack;

    int Pixels() const; // 1 to 1000
    int Size() const;   // points
    void SetSize(int points);
    TFont ToFont() const { return {Name, Size(), Style, Color}; }
};

class TfrxComponent : public ScriptVisible {
public:
    TfrxComponent() = default;
    ~TfrxComponent() override;

    static const TfrxClass& StaticClass();
    virtual const TfrxClass& Class() const = 0;

    QString Name;
    double Left = 0, Top = 0, Width = 0, Height = 0; // inside the parent; on a prepared page from the paper's corner
    bool Visible = true;
    TfrxFont Font;
    bool ParentFont = true; // on loading the parent's font replaces this one
    int Tag = 0;
    QString OnBeforePrint, OnAfterPrint; // names of script procedures

    TfrxComponent* Parent() const { return FTree.Parent; }
    TfrxReport* Report() const; // null on prepared pages that were loaded from a stream
    TfrxPage* Page() const;
    const std::vector<std::unique_ptr<TfrxComponent>>& Objects() const { return FTree.Children; } // in file order
    QList<TfrxComponent*> AllObjects() const;             // the whole subtree, without this one
    TfrxComponent* FindObject(const QString& name) const; // in the subtree, without regard to case; null when absent
    double AbsLeft() const;
    double AbsTop() const;
    bool IsDesigning() const { return false; } // the system has no designer

    TfrxComponent& Add(std::unique_ptr<TfrxComponent> child);
    std::vector<std::unique_ptr<TfrxComponent>> TakeObjects(std::size_t from = 0); // the children from that one on

    // Sets a property from its text in a template; a text that is no such value changes nothing. False: no such property.
    bool SetAttribute(QStringView name, const QString& text);

protected:
    TfrxComponent(const TfrxComponent&) = default; // without parent and children

private:
    friend class TfrxPreparedPages;
    struct TTree {
        TTree() = default;
        TTree(const TTree&) {}
        TfrxComponent* Parent = nullptr;
        std::vector<std::unique_ptr<TfrxComponent>> Children;
    } FTree;
};
