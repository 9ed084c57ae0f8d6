// Declares the report's classes to its script, from their tables of properties.
#include "platform/report/engine/frxScriptObjects.h"

#include "platform/base/TextRules.h"
#include "platform/report/engine/frxEngine.h"
#include "platform/report/engine/frxExpressions.h"
#include "platform/report/frxReport.h"
#include "platform/report/objects/frxDialogPage.h"
#include "platform/report/objects/frxMemoView.h"
#include "platform/report/objects/frxPictureHolder.h"
#include "platform/script/Script.h"
#include "platform/script/ScriptStrings.h"

#include <QRegularExpression>

using V = ScriptValue;

namespace {
// TColor keeps blue in the high byte and red in the low one, hence 0x800000 for navy.
// DeclareFunctions turns each entry into an integer constant of the script.
constexpr std::pair<QStringView, TColor> Colors[] = {
    {u"clBlack", clBlack},     {u"clMaroon", clMaroon},    {u"clGreen", clGreen},   {u"clOlive", 0x008080},
    {u"clNavy", 0x800000},     {u"clPurple", 0x800080},    {u"clTeal", 0x808000},   {u"clGray", clGray},
    {u"clSilver", clSilver},   {u"clRed", clRed},          {u"clLime", clLime},     {u"clYellow", clYellow},
    {u"clBlue", clBlue},       {u"clFuchsia", clFuchsia},  {u"clAqua", clAqua},     {u"clWhite", clWhite},
    {u"clNone", clNone},       {u"clTransparent", clNone}, {u"clWindow", clWindow}, {u"clWindowText", clWindowText},
    {u"clBtnFace", clBtnFace}, {u"clBtnText", clBtnText}};

// The script sees every property as a Variant, so the conversion to the property's real kind
// happens here, at run time. Numbers and texts are converted by the script's own formats.
void Assign(const TfrxProp& prop, TfrxComponent& object, const V& value, const Script& script) {
    switch (prop.Kind) {
    case frxBoolean: return prop.Set(object, value.ToBool());
    case frxInteger:
    case frxEnumeration: return prop.Set(object, int(value.ToInt()));
    case frxSet: return prop.Set(object, int(value.ToBits()));
    case frxText: return prop.Set(object, value.ToText(script.Formats()));
    // Raw bytes cannot be set from a script; the value is dropped without an error.
    case frxBytes: return;
    case frxReal:
        const double number = value.ToDouble(script.Formats());
        // A NaN or an infinity from the script's arithmetic must not get into the object's
        // geometry.
        if (!std::isfinite(number)) throw EConvertError(u"%1 must be a finite number"_s.arg(prop.Name));
        return prop.Set(object, number);
    }
}

// A text of lines, such as "Memo.Text".
class TLinesPart : public ScriptStrings {
public:
    // Keeps references only, so the part must not outlive its owner; Unbind drops it in time.
    TLinesPart(TfrxComponent& owner, const TfrxProp& text) : FOwner(owner), FText(text) {}
    // Loads the lines afresh on each call, so that a text set directly through the property in the
    // meantime is not overwritten by stale lines. Edits to the returned list reach the object only
    // through Changed.
    TStringList& Lines() override {
        FLines.SetText(FText.Get(FOwner).toString());
        return FLines;
    }
    void Changed() override {
        // 16 << 20 is 16,777,216 characters. The check comes before Set, so the property keeps its
        // former text when the limit stops the script.
        constexpr qsizetype Longest = 16 << 20; // the script's own limit of memory does not see this text
        const QString text = FLines.ToQStringList().join(u"\r\n"_s);
        if (text.size() > Longest) throw EfrxStopped(u"%1: too much text"_s.arg(FOwner.Name));
        FText.Set(FOwner, text);
    }

private:
    TfrxComponent& FOwner;
    const TfrxProp& FText;
    TStringList FLines;
};

// The properties of an object that begin alike, such as those of "Frame.LeftLine".
struct TPart : ScriptVisible {
    // The dot at the end matters: without it, a part named "Frame.Left" would also take in
    // "Frame.LeftLine.Color".
    TPart(TfrxComponent& owner, const QString& name) : Owner(owner), Prefix(name + u'.') {}
    TfrxComponent& Owner;
    const QString Prefix;

    // Null empties a picture.
    void Assign(const TPart* from) {
        // A picture is copied as a whole by its Content instead of property by property. A source
        // whose owner holds no picture empties it just as null does.
        auto* picture = dynamic_cast<TfrxPictureHolder*>(&Owner);
        if (picture && Prefix.endsWith(u"Picture.")) {
            const auto* source = from ? dynamic_cast<const TfrxPictureHolder*>(&from->Owner) : nullptr;
            picture->Content = source ? source->Content : TfrxPicture();
            return;
        }
        // A class lists only its own properties, hence the walk through the ancestors. Names are
        // carried over from one prefix to the other, so "Frame.LeftLine.Color" can be filled from
        // "Frame.TopLine.Color"; what the source does not have stays unchanged, and a null source
        // changes nothing here.
        for (const TfrxClass* row = &Owner.Class(); row && from; row = row->Ancestor) {
            for (const TfrxProp& prop : row->Props) {
                if (prop.Alias || !prop.Name.startsWith(Prefix)) continue;
                const QString name = from->Prefix + prop.Name.sliced(Prefix.size());
                if (const TfrxProp* source = from->Owner.Class().FindProp(name))
                    prop.Set(Owner, source->Get(from->Owner));
            }
        }
    }
};

// Holds the components of one row; without a row nothing.
class TRowClass : public ScriptClassBase {
public:
    TRowClass(const QString& name, const QString& ancestor, const TfrxClass* row)
        : ScriptClassBase(name, ancestor), FRow(row) {}
    // Decides by the report's own class table, not by the C++ type, so an object of a descendant
    // class is held too. A null object or a null row gives false.
    bool Holds(const ScriptVisible* object) const override {
        const auto* component = dynamic_cast<const TfrxComponent*>(object);
        return component && FRow && component->Class().Descends(*FRow);
    }
    using ScriptClassBase::AddMethod;
    using ScriptClassBase::AddProperty;

private:
    const TfrxClass* FRow;
};

TRowClass& AddRowClass(Script& script, const QString& name, const QString& ancestor, const TfrxClass* row) {
    return static_cast<TRowClass&>(script.AddClass(std::make_unique<TRowClass>(name, ancestor, row)));
}

bool HasPart(const TfrxComponent& owner, const QString& name) {
    const auto inPart = [prefix = QString(name + u'.')](const TfrxProp& prop) { return prop.Name.startsWith(prefix); };
    for (const TfrxClass* row = &owner.Class(); row; row = row->Ancestor)
        if (std::ranges::any_of(row->Props, inPart)) return true;
    return false;
}

// The value or the part of that name.
V Read(TfrxScriptObjects& objects, TfrxComponent& owner, const QString& name) {
    // A property with exactly this name wins; otherwise the name must be the beginning of dotted
    // ones, and Part raises an error if it is not.
    const TfrxProp* prop = owner.Class().FindProp(name);
    return prop ? V(prop->Get(owner)) : V(objects.Part(owner, name));
}

// Tries the same order as Read: a plain property, then a group of properties, then a text of
// lines. Assigning to a part copies values into it; the part itself is never replaced.
void Write(TfrxScriptObjects& objects, TfrxComponent& owner, const QString& name, ScriptCall& call) {
    if (const TfrxProp* prop = owner.Class().FindProp(name)) return Assign(*prop, owner, call[0], call.Caller());
    ScriptVisible* part = objects.Part(owner, name);
    if (auto* properties = dynamic_cast<TPart*>(part)) return properties->Assign(call[0].To<TPart>());
    // Only an object is asked for its lines; any other value is converted to text by Assign.
    auto* source = call[0].Kind() == V::kObject ? call[0].To<ScriptStrings>() : nullptr;
    // The lookup cannot fail here: Part makes something other than a TPart only when the ".Text"
    // property exists.
    Assign(*owner.Class().FindProp(QString(name + u".Text"_s)), owner, source ? V(source->Lines().Text()) : call[0],
           call.Caller());
}

void AddReportMembers(TRowClass& declared) {
    // Reading gives the value; a text that is written is an expression.
    declared.AddProperty(
        u"Variables[Name: String]: Variant"_s,
        [](ScriptCall& c) { return c.Instance<TfrxReport>()->Expressions().Variable(c[0].ToText()); },
        [](ScriptCall& c) {
            TfrxReport& report = *c.Instance<TfrxReport>();
            const QString name = c[0].ToText();
            // Writing 5 sets a value for this run, while writing the text "A + B" stores an
            // expression in the report's own list, in place of any variable with the same name.
            if (c[1].Kind() != V::kText) return report.Expressions().SetVariable(name, c[1]), V();
            std::erase_if(report.Variables, [&](const TfrxVariable& v) { return SameName(v.Name, name); });
            report.Variables.push_back({name, c[1].ToText()});
            return V();
        });
    // A script runs while its report is being prepared: there is nothing to show or print yet.
    declared.AddMethod(u"procedure ShowReport"_s, [](ScriptCall&) { return V(); });
    declared.AddMethod(u"procedure Print"_s, [](ScriptCall&) { return V(); });
}

// Adds the members that are no stored properties, each at the class that introduces it.
// Descendants get them through the ancestor named in their declaration, so nothing is repeated for
// them.
void AddOwnMembers(TRowClass& declared, const TfrxClass& row) {
    if (&row == &TfrxComponent::StaticClass()) {
        declared.AddMethod(u"function FindObject(Name: String): TfrxComponent"_s,
                           [](ScriptCall& c) { return V(c.Instance<TfrxComponent>()->FindObject(c[0].ToText())); });
        declared.AddProperty(u"Parent: TfrxComponent"_s,
                             [](ScriptCall& c) { return V(c.Instance<TfrxComponent>()->Parent()); }, {});
    } else if (&row == &TfrxReport::StaticClass()) {
        AddReportMembers(declared);
    } else if (&row == &TfrxMemoView::StaticClass()) {
        declared.AddProperty(u"Value: Variant"_s, [](ScriptCall& c) { return V(c.Instance<TfrxMemoView>()->Value); },
                             {});
        declared.AddMethod(u"function CalcWidth: Extended"_s,
                           [](ScriptCall& c) { return V(c.Instance<TfrxMemoView>()->CalcWidth()); });
    } else if (&row == &TfrxStretcheable::StaticClass()) {
        declared.AddMethod(u"function CalcHeight: Extended"_s,
                           [](ScriptCall& c) { return V(c.Instance<TfrxStretcheable>()->CalcHeight()); });
    } else if (&row == &TfrxDialogPage::StaticClass()) {
        // No dialog opens: the call sets ModalResult to 1 and returns it at once, so the script
        // carries on without waiting for a user.
        declared.AddMethod(u"function ShowModal: Integer"_s,
                           [](ScriptCall& c) { return V(c.Instance<TfrxDialogPage>()->ModalResult = 1); });
    }
}
} // namespace

// One class for all parts, with the members of them all.
class TfrxPartClass : public ScriptClass<TPart> {
public:
    explicit TfrxPartClass(TfrxScriptObjects& objects) : ScriptClass(u"TfrxPart"_s, u"TObject"_s), FObjects(objects) {}

    void AddMethods() {
        Method(u"procedure Assign(Source: TObject)"_s,
               [](ScriptCall& c) { return Self(c).Assign(c[0].To<TPart>()), V(); });
        Method(u"procedure LoadFromFile(FileName: String)"_s, [](ScriptCall& c) {
            // Every part has this method in the script, but it works only when the part's owner
            // holds a picture; for others it raises the same error as a failed load.
            auto* picture = dynamic_cast<TfrxPictureHolder*>(&Self(c).Owner);
            if (!picture || !picture->LoadPictureFromFile(c[0].ToText()))
                throw Exception(u"Cannot load picture \"%1\""_s.arg(c[0].ToText()));
            return V();
        });
    }

    // As all parts share one class, a script may compile with a member that its part does not
    // have; the error then comes from Part when the line runs. A member of "Frame." named
    // "LeftLine" is looked up as "Frame.LeftLine", which may be a part again, so names can nest to
    // any depth.
    void AddMember(const QString& name) {
        if (FNames.contains(name)) return;
        FNames << name;
        AddProperty(
            name + u": Variant"_s,
            [this, name](ScriptCall& c) { return Read(FObjects, Self(c).Owner, Self(c).Prefix + name); },
            [this, name](ScriptCall& c) { return Write(FObjects, Self(c).Owner, Self(c).Prefix + name, c), V(); });
    }

private:
    TfrxScriptObjects& FObjects;
    QSet<QString> FNames;
};

TfrxScriptObjects::TfrxScriptObjects(TfrxReport& report) : FReport(report), FScript(report.Script()) {
    // Must come before DeclareClasses, which adds the inner names of dotted properties to this
    // class.
    FPartClass = &static_cast<TfrxPartClass&>(FScript.AddClass(std::make_unique<TfrxPartClass>(*this)));
    FPartClass->AddMethods();
    DeclareFunctions();
    DeclareClasses();
    DeclareEngine();
}

TfrxScriptObjects::~TfrxScriptObjects() = default;

void TfrxScriptObjects::DeclareFunctions() {
    // The functions below capture this reference, so they read the report's current state at each
    // call, and the report's expressions must outlive the script's use of them.
    TfrxExpressions& expressions = FReport.Expressions();
    FScript.AddFunction(u"function Get(Name: String): Variant"_s,
                        [&](ScriptCall& c) { return expressions.Value(c[0].ToText()); });
    FScript.AddFunction(u"procedure Set(Name: String; Value: Variant)"_s,
                        [&](ScriptCall& c) { return expressions.SetVariable(c[0].ToText(), c[1]), V(); });
    FScript.AddFunction(u"function Calc(Expression: String): Variant"_s,
                        [&](ScriptCall& c) { return expressions.Calc(c[0].ToText()); });
    FScript.AddFunction(u"function IIF(Condition: Boolean; IfTrue, IfFalse: Variant): Variant"_s,
                        [](ScriptCall& c) { return c[c[0].ToBool() ? 1 : 2]; });
    FScript.AddFunction(u"function Value: Variant"_s, [&](ScriptCall&) { return expressions.MemoValue; });
    FScript.AddFunction(u"function frxTotal(Call: Integer): Variant"_s,
                        [&](ScriptCall& c) { return expressions.Totals.Value(int(c[0].ToInt())); });
    for (const auto& [name, color] : Colors) FScript.AddConst(u"%1: Integer"_s.arg(name), color);
    FScript.AddConst(u"fr1cm: Extended"_s, frxPixelsPerCm);
    FScript.AddConst(u"fr01cm: Extended"_s, frxPixelsPerMm);

    // No report has objects of these classes. They are declared so that scripts which call them compile, and so that a
    // host can forbid the calls.
    AddRowClass(FScript, u"TCustomForm"_s, u"TObject"_s, nullptr)
        .AddMethod(u"function ShowModal: Integer"_s, [](ScriptCall&) { return V(1); });
    // Answers false, so a script goes on as if the user had cancelled the dialog.
    AddRowClass(FScript, u"TCommonDialog"_s, u"TObject"_s, nullptr)
        .AddMethod(u"function Execute: Boolean"_s, [](ScriptCall&) { return V(false); });
}

void TfrxScriptObjects::DeclareEngine() {
    using T = TfrxEngine;
    // Only describes the class; Bind supplies the engine itself for each run. Of these properties,
    // only CurX and CurY are given a setter.
    FScript.AddClass<T>(u"TfrxEngine"_s, u"TObject"_s)
        .Method(u"procedure NewPage"_s, &T::NewPage)
        .Method(u"procedure NewColumn"_s, &T::NewColumn)
        .Method(u"procedure ShowBand(Band: TfrxBand)"_s, &T::ShowBand)
        .Property(u"CurX: Extended"_s, &T::CurX, &T::SetCurX)
        .Property(u"CurY: Extended"_s, &T::CurY, &T::SetCurY)
        .Property(u"CurColumn: Integer"_s, &T::CurColumn)
        .Property(u"PageWidth: Extended"_s, &T::PageWidth)
        .Property(u"PageHeight: Extended"_s, &T::PageHeight)
        .Property(u"FreeSpace: Extended"_s, &T::FreeSpace)
        .Property(u"DoublePass: Boolean"_s, &T::DoublePass)
        .Property(u"FinalPass: Boolean"_s, &T::FinalPass)
        .Property(u"TotalPages: Integer"_s, &T::TotalPages);
}

void TfrxScriptObjects::DeclareClasses() {
    for (const TfrxClass* row : frxClasses()) DeclareClass(*row);
}

// Called from the constructor and again at each Bind, so classes already declared are skipped.
// Ancestors go first, because a declaration refers to its ancestor by name.
void TfrxScriptObjects::DeclareClass(const TfrxClass& row) {
    if (FClasses.contains(&row)) return;
    FClasses << &row;
    if (row.Ancestor) DeclareClass(*row.Ancestor);
    TRowClass& declared = AddRowClass(FScript, row.Name, row.Ancestor ? row.Ancestor->Name : u"TObject"_s, &row);
    QSet<QString> names;
    for (const TfrxProp& prop : row.Props) {
        DeclareMembersOf(prop);
        // "Frame.LeftLine.Color" and "Frame.TopLine.Color" both give the single property "Frame";
        // the rest of the path belongs to the part class. Bytes are skipped only under an undotted
        // name, since a dotted one still makes its first name a part.
        const QString name = prop.Name.section(u'.', 0, 0);
        if (names.contains(name) || (prop.Kind == frxBytes && name == prop.Name)) continue;
        names << name;
        declared.AddProperty(
            name + u": Variant"_s,
            [this, name](ScriptCall& c) { return Read(*this, *c.Instance<TfrxComponent>(), name); },
            [this, name](ScriptCall& c) { return Write(*this, *c.Instance<TfrxComponent>(), name, c), V(); });
    }
    AddOwnMembers(declared, row);
}

// The names within its dotted name, and the members of its enumeration or set.
void TfrxScriptObjects::DeclareMembersOf(const TfrxProp& prop) {
    // "Frame.LeftLine.Color" adds "LeftLine" and "Color"; the first name is declared on the
    // object's own class.
    for (const QString& name : prop.Name.split(u'.').mid(1)) FPartClass->AddMember(name);
    for (int i = 0; i < prop.Members.size(); ++i) {
        const QString name = FoldName(prop.Members[i]);
        // The language has its own true and false, and a member name shared by several properties
        // is declared once.
        if (name == u"true" || name == u"false" || FConstants.contains(name)) continue;
        FConstants << name;
        // The member at index 3 is 3 in an enumeration but 8 in a set, so that set members can be
        // combined as bits, which is how Assign reads them.
        FScript.AddConst(prop.Members[i] + u": Integer"_s, prop.Kind == frxSet ? 1 << i : i);
    }
}

// Parts are kept by their owner's address and refer to that owner. They must go before the
// components do, or a new component at the same address would be given a dead one's part.
void TfrxScriptObjects::Unbind() { FParts.clear(); }

// Classes come first, since each variable is declared with its class name.
void TfrxScriptObjects::Bind(TfrxEngine& engine) {
    DeclareClasses();
    for (TfrxComponent* object : FReport.AllObjects()) DeclareObject(object->Name, object->Class().Name, object);
    DeclareObject(u"Report"_s, u"TfrxReport"_s, &FReport);
    DeclareObject(u"Engine"_s, u"TfrxEngine"_s, &engine);
}

// Names stay for the script's life, so an object must not hide a function or constant from later templates.
void TfrxScriptObjects::DeclareObject(const QString& name, const QString& className, ScriptVisible* object) {
    static const QRegularExpression identifier(uR"(^[A-Za-z_]\w*$)"_s);
    const QString folded = FoldName(name);
    const auto known = FObjects.constFind(folded);
    // The variable exists with the right type from an earlier template, so it only needs to point
    // to the new object.
    if (known != FObjects.cend() && *known == className) return FScript.SetVar(name, object);
    // These checks apply to names seen for the first time. One that is no identifier, such as
    // "Memo 1", gets no variable.
    if (known == FObjects.cend() &&
        (!name.contains(identifier) || FScript.Find(name, false) || FScript.VarType(name) != stNone))
        return;
    try {
        FScript.AddVariable(u"%1: %2"_s.arg(name, className), object);
        // Recorded only after AddVariable has succeeded, so that a refused name is never taken for
        // an existing variable.
        FObjects.insert(folded, className);
    } catch (const EScript&) { // a word of the language; FindObject finds the object
    }
}

// Makes each part once and keeps it until Unbind, so repeated access in a script yields the same
// object. After a failure the entry stays null, and the next call raises the error again.
ScriptVisible* TfrxScriptObjects::Part(TfrxComponent& owner, const QString& name) {
    std::shared_ptr<ScriptVisible>& part = FParts[{&owner, name}];
    if (part) return part.get();
    if (!HasPart(owner, name)) throw Exception(u"%1 has no property %2"_s.arg(owner.Name, name));
    // "Memo" becomes a list of lines because "Memo.Text" exists; a name without such a property
    // becomes a group of properties.
    if (const TfrxProp* text = owner.Class().FindProp(QString(name + u".Text"_s)))
        part = std::make_shared<TLinesPart>(owner, *text);
    else
        part = std::make_shared<TPart>(owner, name);
    return part.get();
}
