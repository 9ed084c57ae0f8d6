// Declarations of hosts: read by the parser of the language, kept by name, looked up for one script.
#include "platform/script/ScriptRegistry.h"

#include "platform/script/ScriptFunction.h"
#include "platform/script/ScriptParser.h"

namespace {
// All modules of the process register here. Fixed once other threads use scripts.
class ScriptModules : public ScriptRegistry {
public:
    static ScriptModules& All() {
        static auto& all = *new ScriptModules; // outlives every script
        return all;
    }
    TNames& Names() { return *FNames; }
    std::vector<std::unique_ptr<ScriptModule>> Modules;

    // The flag is copied into functions and classes as they are registered, so the order counts:
    // data sets come last, with the flag off.
    void AddLibrary() {
        FNames->BuiltIn = true;
        RegisterScriptLibrary(*this);
        RegisterScriptClasses(*this);
        FNames->BuiltIn = false;
        RegisterScriptDataSets(*this);
    }
};

struct TBaseType {
    QStringView Name;
    ScriptType Type;
    ScriptConv Conv;
};
// Searched before enums and classes, so a host cannot give these names another meaning. Entries
// with the same pair cannot be told apart later: Byte yields what Integer does, with nothing that
// holds a range.
constexpr TBaseType BaseTypes[] = {
    {u"Integer", stInteger, cvInt},  {u"String", stString, cvText},      {u"Double", stFloat, cvReal},
    {u"Boolean", stBoolean, cvBool}, {u"Variant", stVariant, cvNone},    {u"Byte", stInteger, cvInt},
    {u"ShortInt", stInteger, cvInt}, {u"SmallInt", stInteger, cvInt},    {u"Word", stInteger, cvInt},
    {u"LongInt", stInteger, cvInt},  {u"Cardinal", stInteger, cvInt},    {u"Int64", stInt64, cvInt},
    {u"TColor", stInteger, cvInt},   {u"Real", stFloat, cvReal},         {u"Single", stFloat, cvReal},
    {u"Extended", stFloat, cvReal},  {u"Currency", stFloat, cvReal},     {u"TDate", stDateTime, cvDate},
    {u"TTime", stDateTime, cvDate},  {u"TDateTime", stDateTime, cvDate}, {u"Char", stChar, cvText},
    {u"Array", stArray, cvNone}};

std::unique_ptr<ScriptFunction> FunctionOf(const ScriptNode* head, const ScriptTree& tree,
                                           const ScriptNamesInScope& names) {
    auto f = std::make_unique<ScriptFunction>();
    f->Routine.Name = tree.Spelling(head->Name);
    f->Upper = f->Routine.Name.toUpper();
    if (head->B) f->Result = ScriptTypeOf(head->B, tree, names);
    f->Routine.Result = head->Flag || head->B ? f->Result.Type : stNone;
    ScriptPlainContext context;
    for (const ScriptNode* p = head->A; p; p = p->Next) {
        ScriptTypeInfo type = p->A ? ScriptTypeOf(p->A, tree, names) : ScriptTypeInfo();
        ScriptParam param{tree.Spelling(p->Name), type.Type, p->Flag, {}};
        if (p->B) {
            param.Default = ScriptConstantOf(p->B, tree, names);
            if (!param.Default) throw EScript(u"Not a constant: default of %1"_s.arg(param.Name), {}, 0, 0);
            ScriptOps::Assign(*param.Default, type.Conv, context);
        } else {
            // Count() does not include this parameter yet, so Required ends as the position of the
            // last one without a default: F(A: Integer; B: Integer = 1) gives 1.
            f->Routine.Required = f->Count() + 1;
        }
        f->Routine.Params.push_back(std::move(param));
        f->HasReferences |= p->Flag;
        f->Convs.push_back(type.Conv);
        f->Kept.push_back(p->Flag ? 0xffff : KindsKept(type.Conv));
    }
    return f;
}

// Parses the declaration text of a routine (or of a variable or property) in its own small world.
std::unique_ptr<ScriptFunction> Declared(const QString& declaration, ScriptRegistry::TNames& registry, bool routine) {
    ScriptSource source({}, declaration, 0);
    ScriptTree tree;
    ScriptParser parser(source, tree);
    bool isDefault = false;
    const ScriptNode* head = routine ? parser.HostRoutine() : parser.HostVariable(isDefault);
    // Types and constants in the text are sought among what is registered by now. An enum or class
    // must therefore come before a declaration that names it: an unknown type name is no error
    // here but gives an empty ScriptTypeInfo.
    std::unique_ptr<ScriptFunction> f = FunctionOf(head, tree, ScriptNamesInScope(registry));
    f->Property = !routine;
    f->Default = isDefault;
    return f;
}

// The newest wins. What is already known under the name keeps its address: programs that use it go on with the new one.
template <class T>
T* Put(ScriptNameMap<std::unique_ptr<T>>& map, const QString& name, std::unique_ptr<T> value) {
    // At makes an empty place for a new name. A known one is overwritten as a whole, handlers and
    // flags included. Callers must go on with the returned pointer, as value is spent.
    std::unique_ptr<T>& place = map.At(name);
    if (place)
        *place = std::move(*value);
    else
        place = std::move(value);
    return place.get();
}

ScriptVariable& PutVariable(ScriptRegistry::TNames& names, const QString& declaration, const ScriptValue& value) {
    std::unique_ptr<ScriptFunction> f = Declared(declaration, names, false);
    auto variable = std::make_unique<ScriptVariable>(ScriptVariable{f->Routine.Name, f->Result, value});
    if (value.IsNull()) variable->Value = ScriptOps::FirstValue(f->Result.Conv);
    ScriptPlainContext context;
    ScriptOps::Assign(variable->Value, f->Result.Conv, context);
    // The signature grows in order of registration and takes the declaration without the value:
    // another value alone does not change it, another order does.
    names.Signature += declaration + u'\n';
    return *Put(names.Variables, f->Routine.Name, std::move(variable));
}
} // namespace

// ---- Registering

ScriptRegistry::ScriptRegistry() : FNames(std::make_unique<TNames>()) {}
ScriptRegistry::~ScriptRegistry() = default;

void ScriptRegistry::AddFunction(const QString& declaration, ScriptHandler handler, const QString& category,
                                 const QString& description) {
    std::unique_ptr<ScriptFunction> f = Declared(declaration, *FNames, true);
    // A pointer comes back only when the handler holds exactly such a plain function; for a
    // lambda, even one without captures, Direct is not set. This has to be asked before the
    // handler is moved away.
    if (auto* plain = handler.target<ScriptValue (*)(ScriptCall&)>()) f->Direct = *plain;
    f->Handler = std::move(handler);
    f->Module = FNames->Module;
    f->BuiltIn = FNames->BuiltIn;
    f->Routine.Category = category;
    f->Routine.Description = description;
    // Copied because the arguments of Put are initialised in no fixed order: f could already be
    // empty when its name is read.
    QString name = f->Routine.Name;
    Put(FNames->Functions, name, std::move(f));
    FNames->Signature += declaration + u'\n';
}

ScriptClassBase& ScriptRegistry::AddClass(std::unique_ptr<ScriptClassBase> scriptClass) {
    // Members are parsed against this registry and stamped with the module and flag set here, so
    // AddMethod, AddProperty and AddConstructor come after AddClass.
    scriptClass->FMembers->Registry = FNames.get();
    scriptClass->FMembers->Module = FNames->Module;
    scriptClass->FMembers->BuiltIn = FNames->BuiltIn;
    FNames->Signature += u"class %1(%2)\n"_s.arg(scriptClass->FName, scriptClass->FAncestor);
    std::unique_ptr<ScriptClassBase>& place = FNames->Classes.At(scriptClass->FName);
    // Unlike Put, this swaps the pointer: a class registered again has a new address and not the
    // members of the former one, and references to that one end here.
    place = std::move(scriptClass);
    return *place;
}

void ScriptRegistry::AddEnum(const QString& declaration) {
    ScriptSource source({}, declaration, 0);
    ScriptTree tree;
    QString name;
    bool isSet;
    std::vector<QString> members = ScriptParser(source, tree).HostEnum(name, isSet);
    ScriptTypeInfo type{stInteger, cvInt, {}};
    FNames->Enums.At(name) = type;
    for (std::size_t i = 0; i < members.size(); ++i) {
        // Members of a plain enum count 0, 1, 2; those of a set are the bits 1, 2, 4, so that they
        // can be combined. The highest bit used is 1 << 62, since the next would be the sign of
        // qint64; members after it get 0.
        qint64 value = !isSet ? qint64(i) : i < 63 ? qint64(1) << i : 0;
        Put(FNames->Variables, members[i],
            std::make_unique<ScriptVariable>(ScriptVariable{members[i], type, value, true, true}));
    }
    FNames->Signature += declaration + u'\n';
}

void ScriptRegistry::AddConst(const QString& declaration, const ScriptValue& value) {
    ScriptVariable& constant = PutVariable(*FNames, declaration, value);
    // Set after PutVariable, which overwrites a known variable with its flags. The extra line in
    // the signature tells the constant from a variable declared with the same text.
    constant.Const = true;
    constant.Fixed = FNames->Module || FNames->BuiltIn;
    FNames->Signature += u"const\n"_s;
}

void ScriptRegistry::AddVariable(const QString& declaration, const ScriptValue& value) {
    PutVariable(*FNames, declaration, value);
}

ScriptClassBase::ScriptClassBase(const QString& name, const QString& ancestor)
    : FName(name), FAncestor(ancestor), FMembers(std::make_unique<TMembers>()) {}
ScriptClassBase::~ScriptClassBase() = default;

// Methods, properties and constructors share one map, so the last with a name wins. Callers set
// handlers through the returned reference, after Put has dropped the earlier ones. Default can
// point into the map because Put keeps the address of a known member.
ScriptFunction& ScriptClassBase::AddMember(const QString& declaration, bool routine) {
    std::unique_ptr<ScriptFunction> f = Declared(declaration, *FMembers->Registry, routine);
    f->Module = FMembers->Module;
    f->BuiltIn = FMembers->BuiltIn;
    QString name = f->Routine.Name;
    ScriptFunction* member = Put(FMembers->ByName, name, std::move(f));
    if (member->Default) FMembers->Default = member;
    FMembers->Registry->Signature += declaration + u'\n';
    return *member;
}

void ScriptClassBase::AddMethod(const QString& declaration, ScriptHandler handler) {
    AddMember(declaration, true).Handler = std::move(handler);
}

void ScriptClassBase::AddProperty(const QString& declaration, ScriptHandler getter, ScriptHandler setter) {
    ScriptFunction& property = AddMember(declaration, false);
    property.Handler = std::move(getter);
    property.Setter = std::move(setter);
}

void ScriptClassBase::AddConstructor(const QString& declaration, TMake make) {
    ScriptFunction& constructor = AddMember(declaration, true);
    constructor.Make = std::move(make);
    // The class itself becomes the result type, whatever the declaration says, under the name it
    // was registered with.
    constructor.Result = {stClass, cvObject, FName};
}

void ScriptNamesInScope::Prepare() {
    // A static local is initialised once, and other threads wait until that is done. What
    // AddLibrary runs must not call Prepare again: the language leaves such recursion undefined.
    static const bool ready = (ScriptModules::All().AddLibrary(), true);
    (void)ready;
}

void AddScriptModule(const ScriptModule& module, void (*declare)(ScriptRegistry&)) {
    // The library goes first, so the module can use its types, and the module's declarations win
    // over library ones of the same name.
    ScriptNamesInScope::Prepare();
    ScriptModules& all = ScriptModules::All();
    // Held by a pointer of its own, so the address taken next stays valid when the vector grows.
    all.Modules.push_back(std::make_unique<ScriptModule>(module));
    all.Names().Module = all.Modules.back().get();
    declare(all);
    all.Names().Module = nullptr;
}

void ScriptFunction::CheckCount(int count) const {
    if (count < Routine.Required) throw ScriptFault(u"Not enough parameters: %1"_s.arg(Routine.Name));
    if (count > Count()) throw ScriptFault(u"Too many parameters: %1"_s.arg(Routine.Name));
}

// ---- Looking up

const QString& ScriptNamesInScope::ModulesSignature() { return ScriptModules::All().Names().Signature; }

const ScriptFunction* ScriptNamesInScope::Function(QStringView name) const {
    if (auto* own = FOwn.Functions.Find(name)) return own->get();
    auto* shared = ScriptModules::All().Names().Functions.Find(name);
    return shared ? shared->get() : nullptr;
}

const ScriptClassBase* ScriptNamesInScope::Class(QStringView name) const {
    if (auto* own = FOwn.Classes.Find(name)) return own->get();
    auto* shared = ScriptModules::All().Names().Classes.Find(name);
    return shared ? shared->get() : nullptr;
}

ScriptVariable* ScriptNamesInScope::Variable(QStringView name) const {
    if (auto* own = FOwn.Variables.Find(name)) return own->get();
    auto* shared = ScriptModules::All().Names().Variables.Find(name);
    // Constants are shared, but a module variable is copied into the script's own names when first
    // looked up, and later look-ups find that copy. So scripts do not see each other's
    // assignments, and this method adds to FOwn although it is const.
    if (!shared) return nullptr;
    if ((*shared)->Const) return shared->get();
    std::unique_ptr<ScriptVariable>& own = FOwn.Variables.At((*shared)->Name);
    own = std::make_unique<ScriptVariable>(**shared);
    return own.get();
}

std::optional<ScriptTypeInfo> ScriptNamesInScope::Type(QStringView name) const {
    for (const TBaseType& type : BaseTypes)
        if (SameName(type.Name, name)) return ScriptTypeInfo{type.Type, type.Conv, {}};
    if (const ScriptTypeInfo* own = FOwn.Enums.Find(name)) return *own;
    if (const ScriptTypeInfo* shared = ScriptModules::All().Names().Enums.Find(name)) return *shared;
    if (const ScriptClassBase* known = Class(name)) return ScriptTypeInfo{stClass, cvObject, known->Name()};
    return {};
}

const ScriptClassBase* ScriptNamesInScope::Ancestor(const ScriptClassBase* scriptClass) const {
    // Sought by name each time, own classes first, so an ancestor may be registered after its
    // descendant. An own class that names a module class of its own name as ancestor finds itself;
    // that ends the chain.
    const ScriptClassBase* ancestor = Class(scriptClass->FAncestor);
    return ancestor == scriptClass ? nullptr : ancestor;
}

const ScriptFunction* ScriptNamesInScope::Member(const ScriptClassBase* scriptClass, QStringView name,
                                                 const ScriptClassBase** owner) const {
    // Ancestors are names that hosts give: a circle of them must not hang.
    for (int level = 0; scriptClass && level < 100; ++level, scriptClass = Ancestor(scriptClass)) {
        const ScriptFunction* found = nullptr;
        // An empty name asks for the default member. The nearest class wins; owner gets the class
        // that declares the member, and stays untouched when nothing is found.
        if (name.isEmpty())
            found = scriptClass->FMembers->Default;
        else if (auto* member = scriptClass->FMembers->ByName.Find(name))
            found = member->get();
        if (!found) continue;
        if (owner) *owner = scriptClass;
        return found;
    }
    return nullptr;
}

bool ScriptNamesInScope::Descends(const ScriptClassBase* scriptClass, QStringView ancestor) const {
    // The name of the ancestor is compared too, so a class also descends from one that it names
    // but that is not registered.
    for (int level = 0; scriptClass && level < 100; ++level, scriptClass = Ancestor(scriptClass))
        if (SameName(scriptClass->Name(), ancestor) || SameName(scriptClass->FAncestor, ancestor)) return true;
    return false;
}

std::vector<const ScriptClassBase*> ScriptNamesInScope::ClassesOf(const ScriptVisible* object) const {
    std::vector<std::pair<int, const ScriptClassBase*>> found;
    for (auto* names : {&FOwn, &ScriptModules::All().Names()}) {
        for (const auto& entry : names->Classes) {
            const ScriptClassBase* candidate = entry.Value.get();
            // Passes over a module class that an own class of the same name hides.
            if (Class(candidate->Name()) != candidate || !candidate->Holds(object)) continue;
            int level = 0;
            for (const ScriptClassBase* c = candidate; c && level < 100; c = Ancestor(c)) ++level;
            // A named ancestor adds one even when it is not registered: a root has 1, a class with
            // an unknown ancestor 2, a child of the root 3. Depths are stored negated, so the
            // rising sort puts the deepest class first; being stable, it keeps own classes before
            // equally deep ones of modules.
            if (!candidate->FAncestor.isEmpty()) ++level;
            found.emplace_back(-level, candidate);
        }
    }
    std::stable_sort(found.begin(), found.end(), [](const auto& a, const auto& b) { return a.first < b.first; });
    std::vector<const ScriptClassBase*> classes;
    for (const auto& entry : found) classes.push_back(entry.second);
    return classes;
}

ScriptTypeInfo ScriptTypeOf(const ScriptNode* type, const ScriptTree& tree, const ScriptNamesInScope& names) {
    if (!type->Flag) return names.Type(tree.Spelling(type->Name)).value_or(ScriptTypeInfo());
    // Taken before the loop moves type on to the element: the outermost array alone decides.
    const bool open = !type->B;
    int dimensions = 0;
    for (; type->Flag; type = type->A) {
        ++dimensions;
        // An array node counts once, and once more for each further entry in B: array[0..1, 0..2]
        // of array of Integer gives 2 + 1 = 3.
        for (const ScriptNode* more = type->B; more && more->Next; more = more->Next) ++dimensions;
    }
    ScriptTypeInfo item = ScriptTypeOf(type, tree, names);
    // The element's conversion and the depth share one byte: three dimensions give item.Conv +
    // cvArray * 3. Beyond 31 dimensions the conversion is 0.
    return {stArray, quint8(dimensions > 31 ? 0 : item.Conv + cvArray * dimensions), {}, open};
}

std::optional<ScriptValue> ScriptConstantOf(const ScriptNode* expression, const ScriptTree& tree,
                                            const ScriptNamesInScope& names) {
    if (expression->Kind == nValue) return *expression->Value;
    if (expression->Kind == nName) {
        const ScriptVariable* constant = names.Variable(tree.Spelling(expression->Name));
        if (constant && constant->Const) return constant->Value;
    }
    if (expression->Kind == nUnary && expression->Word != wNot) {
        std::optional<ScriptValue> value = ScriptConstantOf(expression->A, tree, names);
        if (!value || (value->Kind() != ScriptValue::kInt && value->Kind() != ScriptValue::kReal)) return {};
        if (expression->Word == wPlus) return value;
        // Negated as unsigned because negating the lowest qint64 would overflow, which is
        // undefined: 5 becomes 2^64 - 5 and reads as -5, while the lowest number stays itself.
        return value->Kind() == ScriptValue::kInt ? ScriptValue(qint64(0 - quint64(value->ToInt())))
                                                  : ScriptValue(-value->ToDouble());
    }
    return {};
}
