// The machine's instructions that reach beyond registers: host functions, objects and their members, texts and arrays by
// index, sums of texts.
#include "platform/script/ScriptMachine.h"

using V = ScriptValue;

namespace {
constexpr int HostCallsInterval = 16; // between two looks at the clock
} // namespace

// ---- Objects

const std::vector<const ScriptClassBase*>& ScriptMachine::ClassesOf(const ScriptVisible& object) {
    // Keyed by the dynamic C++ type, so objects of one type share a list and the registry is
    // searched for them once. An entry that was there before is returned as it stands.
    auto [place, added] = FClasses.try_emplace(typeid(object));
    if (added) place->second = FNames.ClassesOf(&object);
    return place->second;
}

// The classes come most derived first and the first fit wins, so a member of a descendant hides
// one of the same name above it. When the declaring class does not hold the object, the search
// goes on with the next class. Null when none fits.
const ScriptFunction* ScriptMachine::MemberOf(const ScriptVisible& object, QStringView name) {
    for (const ScriptClassBase* scriptClass : ClassesOf(object)) {
        const ScriptClassBase* owner = nullptr;
        const ScriptFunction* member = FNames.Member(scriptClass, name, &owner);
        // An ancestor by name whose C++ class is none would get an object that it does not know.
        if (member && owner->Holds(&object)) return Effective(member, owner, scriptClass);
    }
    return nullptr;
}

// Each place in the program that names a member remembers the last type it met and what was found.
// A loop over objects of one type searches once; a place where types alternate searches at each
// change. A null result is remembered as well. Types are compared by address, so a second
// type_info for the same type costs another search but gives no wrong member.
const ScriptFunction* ScriptMachine::MemberAt(int site, const ScriptVisible& object) {
    TSite& known = FFrame->Bound->Sites[std::size_t(site)];
    if (known.Type != &typeid(object))
        known = {&typeid(object), MemberOf(object, FFrame->Bound->Program->Members[std::size_t(site)])};
    return known.Member;
}

// The property behind Object[...].
const ScriptFunction* ScriptMachine::DefaultOf(const ScriptVisible& object) {
    // One entry serves the whole machine, not one per place as in MemberAt. The empty name asks
    // for the default property, and null is remembered too.
    if (FDefault.Type != &typeid(object)) FDefault = {&typeid(object), MemberOf(object, u"")};
    return FDefault.Member;
}

// False for nil and for values that are no objects. Descends also accepts the class itself, so an
// object is an instance of its own class and of each ancestor.
bool ScriptMachine::IsInstance(const V& value, QStringView className) {
    const ScriptVisible* object = value.FKind == V::kObject ? value.Object() : nullptr;
    if (!object) return false;
    const std::vector<const ScriptClassBase*>& classes = ClassesOf(*object);
    return std::any_of(classes.begin(), classes.end(),
                       [&](const ScriptClassBase* c) { return FNames.Descends(c, className); });
}

QString ScriptMachine::ClassNameOf(const ScriptVisible* object) {
    const std::vector<const ScriptClassBase*>& classes = ClassesOf(*object);
    return classes.empty() ? QString() : classes.front()->Name();
}

// Gives up the machine's share of an object that Construct made; the object dies here if nobody
// else holds one. For an object that is not in FObjects nothing happens.
void ScriptMachine::Free(const ScriptVisible* object) { FObjects.erase(object); }

ScriptVisible* ScriptMachine::PartOf(const ScriptVisible& whole,
                                     const std::function<std::shared_ptr<ScriptVisible>()>& make) {
    // The part is made at the first request and handed out again for the same handle. If make
    // gives null, the next request tries again.
    std::shared_ptr<ScriptVisible>& part = FParts[whole.ScriptHandle()];
    if (!part) part = make();
    return part.get();
}

// The caller gets an untyped pointer, so the type is compared before anything is made or returned.
// Each module's object is made at its first use and then shared by the calls of this machine.
void* ScriptMachine::ModuleObject(const ScriptModule* module, const std::type_info& type) {
    if (!module || module->Type != type)
        throw Exception(u"No such script module: %1"_s.arg(QLatin1String(type.name())));
    for (const auto& [known, object] : FModules)
        if (known == module) return object.get();
    std::shared_ptr<void> object = module->Make(FOwner);
    FModules.emplace_back(module, object);
    return object.get();
}

// ---- Instructions that take longer

// Converts the arguments as declared and runs the handler. They are left to the caller.
inline V ScriptMachine::Answer(const ScriptFunction& function, const ScriptHandler& handler, V* args, int count,
                               ScriptVisible* self) {
    int declared = function.Count();
    const quint16* kept = function.Kept.data();
    for (int i = 0; i < declared; ++i) {
        // Lent to a function of the language that the host has replaced since: its handler may change the variable.
        if (args[i].FNote == 2 && args[i].FKind >= V::kText && !function.BuiltIn) args[i].Share(), args[i].FNote = 0;
        // An argument of a kind that the parameter admits stays untouched. For others a reference
        // is first replaced by the value of its variable, so the conversion changes the argument
        // and not the variable.
        if (Keeps(kept[i], args[i])) continue;
        if (args[i].FKind == V::kVariable) Raw(args[i], *args[i].FRef);
        ScriptOps::Assign(args[i], function.Convs[std::size_t(i)], *this);
    }

    ScriptCall call(FOwner, function, args, count, self);
    // Says whose code is running. The old state comes back after a normal return, which matters
    // when a host function runs script code that calls further functions. When the handler throws,
    // the flag stays as set here.
    bool inHost = std::exchange(FInHost, !function.BuiltIn);
    // A plain function is called without the detour through std::function. A function with neither
    // form of handler is a constructor.
    V result = function.Direct ? function.Direct(call) : handler ? handler(call) : Construct(function, call);
    FInHost = inHost;
    // The handler may have stored a value of another kind through the reference. FNote of a
    // reference holds the conversion of its variable, so the variable gets its declared type back;
    // with 0 there is nothing to convert.
    if (function.HasReferences) {
        for (int i = 0; i < declared; ++i)
            if (args[i].FKind == V::kVariable && args[i].FNote) ScriptOps::Assign(*args[i].FRef, args[i].FNote, *this);
    }
    if (result.FKind >= V::kText) Take(ScriptOps::Weight(result));
    // The count goes up before the frame is looked at, so calls from the first frame count but do
    // not poll. After 20 of them the first call from a deeper frame polls at once, then every
    // sixteenth.
    if (!function.BuiltIn && ++FHostCalls >= HostCallsInterval && FFrame != FFrames.data()) {
        FHostCalls = 0;
        Poll();
    }
    return result;
}

// The value returned carries a bare pointer; the entry in FObjects is what keeps the object alive
// until Free. Without Make, or when it gives null, the result is nil.
V ScriptMachine::Construct(const ScriptFunction& function, ScriptCall& call) {
    std::shared_ptr<ScriptVisible> object = function.Make ? function.Make(call) : nullptr;
    if (object) FObjects[object.get()] = object;
    return object.get();
}

// The same for arguments that may be fewer than declared.
V ScriptMachine::Invoke(const ScriptFunction& function, const ScriptHandler& handler, V* args, int count,
                        ScriptVisible* self) {
    // With 3 declared and 1 given, the first is taken over, and the others get their defaults or
    // stay null when they have none. Arguments beyond the declared ones go through unconverted:
    // setters get their value that way, behind the indexes.
    int declared = function.Count();
    if (count >= declared) return Answer(function, handler, args, count, self);
    std::vector<V> all(static_cast<std::size_t>(declared));
    for (int i = 0; i < count; ++i) Raw(all[std::size_t(i)], args[i]);
    for (int i = count; i < declared; ++i)
        if (const std::optional<V>& value = function.Routine.Params[std::size_t(i)].Default)
            all[std::size_t(i)] = *value;
    return Answer(function, handler, all.data(), declared, self);
}

// A is the first argument's register, B the function, C the number of arguments written and T the
// number declared at compile time. If the function now has another count, the registers no longer
// fit and the call is refused.
void ScriptMachine::CallHost(ScriptIns i, V* R) {
    const ScriptFunction* function = FFrame->Bound->Functions[i.B];
    if (!function || function->Count() != i.T)
        throw ScriptFault(
            u"Registered anew since the script was compiled: %1"_s.arg(FFrame->Bound->Program->Functions[i.B].Name));
    V* args = R + i.A;
    // With C = 1 and T = 3 the defaults go to args[1] and args[2]. They are lent, not copied. The
    // optional is read unchecked, so a call may leave out just those parameters that have a
    // default.
    for (int n = i.C; n < i.T; ++n) // the frame has room for them
        Lend(args[n], *function->Routine.Params[std::size_t(n)].Default, 1);
    V result = Answer(*function, function->Handler, args, i.T, nullptr);
    // The result goes to the first argument's register even when there are no arguments, so at
    // least one is cleared.
    Clean(args, args + std::max<int>(i.T, 1));
    // Moves the result by hand: the payload goes over as FInt, and the source becomes null so that
    // its destructor does not release what the register now owns.
    args->FInt = result.FInt;
    args->FNote = 0;
    args->FKind = std::exchange(result.FKind, V::kNull);
}

// The T instructions behind this one are no steps but the parts of the sum, each a constant or a
// register. With B = 1 all of them are added to the variable in A; otherwise part 0 is the start
// and the rest are added to it.
void ScriptMachine::Concat(const ScriptIns* i, V* R, const V* K) {
    const ScriptIns* parts = i + 1;
    auto part = [&](int n) -> const V& { return parts[n].T ? K[parts[n].D] : R[parts[n].A]; };
    V& target = i->B == 1 ? Target(R[i->A]) : R[i->A];
    quint8 conv = i->B == 1 ? R[i->A].FNote : quint8(cvNone);
    int first = i->B == 1 ? 0 : 1, count = i->T;

    qint64 length = 0;
    // The fast way needs texts throughout, the start included. With B = 1 the target then is a
    // text already and stays one, which is why conv is applied on the slow way alone.
    bool texts = i->B == 1 ? target.FKind == V::kText : part(0).FKind == V::kText;
    for (int n = first; n < count && texts; ++n) {
        texts = part(n).FKind == V::kText;
        if (texts) length += ScriptOps::TextOf(part(n)).size();
    }
    if (texts) {
        // Two bytes for each character added; the text that grows is counted below if it has to be
        // copied.
        Take(2 * length);
        V sum;
        bool moved = true; // the target's text is the one that grows
        // Part 0 is a register that may share the target's text. Both the register and the target
        // let go of it, so that sum can be its one holder and grow in place instead of being
        // copied.
        if (i->B == 2) {
            Raw(sum, R[parts[0].A]);
            Clean(&R[parts[0].A], &R[parts[0].A] + 1);
            moved = target.FKind == V::kText && target.FText == sum.FText;
            if (moved) target = V(); // about to be replaced anyway
        } else if (i->B == 1 || &part(0) == &target) {
            std::swap(sum, target);
        } else {
            Raw(sum, part(0));
            moved = false;
        }
        // A text that others share must not change under them, so it is copied, with room for
        // everything that follows. With 100 characters before and 20 to come, one buffer for 120
        // is reserved.
        if (!ScriptOps::IsOwn(sum)) {
            const QString before = ScriptOps::TextOf(sum);
            Take(64 + 2 * before.size());
            QString joined;
            joined.reserve(before.size() + length);
            joined.append(before);
            sum = V(std::move(joined));
            // An empty text may come without a ScriptText, but the appends below need one.
            if (!sum.FText) sum.FText = new ScriptText;
        }
        // The text that grows may be among those that it grows by: "S := S + A + S".
        QString& text = sum.FText->S;
        // The target is empty by now, its text being in sum, so a part that is the target needs
        // the text as it was before growing. With S = "ab" and A = "c", S + A + S appends "c" and
        // then "ab", giving "abcab".
        QString whole;
        for (int n = first; n < count && moved; ++n)
            if (&part(n) == &target) whole = text;
        for (int n = first; n < count; ++n)
            text.append(moved && &part(n) == &target ? whole : ScriptOps::TextOf(part(n)));
        target = std::move(sum);
        return;
    }

    // Works on a copy, so an addition that fails leaves the target as it was.
    V sum = i->B == 1 ? target : part(0);
    for (int n = first; n < count; ++n) {
        FIp = parts + n + 1; // each operator has its place
        ScriptOps::Add(sum, sum, part(n), *this);
    }
    target = std::move(sum);
    if (conv) ScriptOps::Assign(target, conv, *this);
}

// Follows a reference to its variable first. The site serves just to name the member in the fault.
ScriptVisible& ScriptMachine::ObjectFor(const V& value, int site) {
    ScriptVisible* object = Target(value).Object();
    if (!object) throw ScriptFault(u"Object is nil: %1"_s.arg(FFrame->Bound->Program->Members[std::size_t(site)]));
    return *object;
}

// A method that is called must get a fitting number of arguments; elsewhere it is enough to have
// the required ones. For a property with one index that is read with three, the first goes to the
// handler and the other two pick from its result.
V ScriptMachine::ReadMember(const ScriptFunction& member, ScriptVisible* self, V* args, int count, bool call) {
    if (call && !member.Property) member.CheckCount(count);
    if (count < member.Routine.Required) member.CheckCount(count);
    int own = std::min(count, member.Count());
    V result = Invoke(member, member.Handler, args, own, self);
    return count > own ? GetItem(result, args + own, count - own) : result; // the rest are indexes of the value
}

// The object is in A and its C arguments follow. The result takes the object's place, once all
// these registers are cleared.
void ScriptMachine::GetMember(ScriptIns i, V* R) {
    V* base = R + i.A;
    ScriptVisible& object = ObjectFor(*base, i.B);
    const ScriptFunction* member = MemberAt(i.B, object);
    if (!member)
        throw ScriptFault(u"Unknown member: %1.%2"_s.arg(ClassNameOf(&object), FFrame->Bound->Program->Members[i.B]));
    V result = ReadMember(*member, &object, base + 1, i.C, i.T);
    Clean(base, base + 1 + i.C);
    *base = std::move(result);
}

// The registers hold the object, C indexes and the value, in this order. A setter wants its
// arguments in the same order, so they are passed in place.
void ScriptMachine::SetMember(ScriptIns i, V* R) {
    V *base = R + i.A, *value = base + 1 + i.C;
    const QString& name = FFrame->Bound->Program->Members[i.B];
    ScriptVisible& object = ObjectFor(*base, i.B);
    const ScriptFunction* member = MemberAt(i.B, object);
    if (!member) throw ScriptFault(u"Unknown member: %1.%2"_s.arg(ClassNameOf(&object), name));
    if (member->Property && member->Setter && i.C == member->Count()) {
        // The value is no declared parameter, so Answer will not convert it; it gets the
        // property's type here.
        ScriptOps::Assign(*value, member->Result.Conv, *this);
        Invoke(*member, member->Setter, base + 1, i.C + 1, &object);
    } else if (i.C > member->Count()) {
        // More indexes than the member has: they belong to its value.
        int own = member->Count();
        V inner = ReadMember(*member, &object, base + 1, own, false);
        // For Obj.List[2] := x the array is read, changed and given back whole to the setter. An
        // object keeps the change itself and needs no setter. An array behind a property with
        // indexes of its own cannot be given back and is refused.
        bool array = inner.FKind == V::kArray;
        SetItem(inner, base + 1 + own, i.C - own, std::move(*value), !array);
        if (array && member->Setter && own == 0)
            Invoke(*member, member->Setter, &inner, 1, &object);
        else if (array)
            throw ScriptFault(u"Cannot assign to %1"_s.arg(name));
    } else if (!i.T) {
        // With T set, an assignment that the member cannot take is dropped without a fault.
        throw ScriptFault(u"Cannot assign to %1"_s.arg(name));
    }
    Clean(base, value + 1);
}

// A letter of a text.
V ScriptMachine::Letter(const V& text, const V& index) {
    if (text.FKind == V::kText && index.FKind == V::kInt) {
        const QString& s = ScriptOps::TextOf(text);
        // Letters count from 1: index 2 of "abc" is offset 1. Index 0 wraps to a huge unsigned
        // number, so one comparison covers both ends, and whatever fails goes to ScriptOps::Item.
        quint64 offset = quint64(index.FInt) - 1;
        if (offset < quint64(s.size()) && s[qsizetype(offset)].unicode() < 128) {
            // ASCII letters are made once and then shared, so a loop over a text does not build a
            // new text for each letter.
            V& letter = FLetters[s[qsizetype(offset)].unicode()];
            if (letter.IsNull()) letter = QString(s[qsizetype(offset)]);
            return letter;
        }
    }
    return ScriptOps::Item(text, index, *this);
}

V ScriptMachine::GetItem(const V& container, const V* indexes, int count) {
    // Keeps a computed value alive while v points to it; elements of arrays are pointed to where
    // they are.
    V held;
    const V* v = &Target(container);
    while (count > 0) {
        if (v->FKind == V::kArray) {
            v = &ScriptOps::Element(*v, *indexes, *this);
            ++indexes, --count;
        } else if (v->FKind == V::kObject) {
            ScriptVisible* object = v->Object();
            if (!object) throw ScriptFault(u"Object is nil: []"_s);
            const ScriptFunction* property = DefaultOf(*object);
            if (!property) throw ScriptFault(u"Unknown member: %1.[]"_s.arg(ClassNameOf(object)));
            int own = std::min(count, property->Count());
            V one; // mostly there is one index, and that a constant
            std::vector<V> many;
            if (own == 1 && indexes->FNote == 1)
                Lend(one, *indexes, 1);
            else if (own == 1)
                one = *indexes;
            else
                many.assign(indexes, indexes + own);
            V value = ReadMember(*property, object, own == 1 ? &one : many.data(), own, false);
            // The new value is complete before held is overwritten, because the object just read
            // may itself be in held.
            held = std::move(value);
            v = &held;
            indexes += own, count -= own;
            if (own == 0) break;
        } else {
            V value = Letter(*v, *indexes);
            held = std::move(value);
            v = &held;
            ++indexes, --count;
        }
    }
    return *v;
}

void ScriptMachine::SetItem(V& container, const V* indexes, int count, V&& value, bool objectOnly) {
    // An object on the way keeps what it is given; arrays and texts on the way change with their variable.
    const V* v = &container;
    // Looks for an object among the steps without changing anything. For A[1][2] := x with an
    // object in A[1], the object gets index 2 and the array stays as it is. The last element is
    // not fetched, since it is about to be replaced.
    for (int n = 0; n < count; ++n) {
        if (v->FKind == V::kObject) return SetDefault(*v, indexes + n, count - n, std::move(value));
        if (v->FKind != V::kArray || n + 1 == count) break;
        v = &ScriptOps::Element(*v, indexes[n], *this);
    }
    if (objectOnly) throw ScriptFault(u"Cannot assign to the elements of a result"_s);
    ScriptOps::SetItem(container, indexes, count, std::move(value), *this);
}

void ScriptMachine::SetDefault(const V& container, const V* indexes, int count, V&& value) {
    ScriptVisible* object = container.Object();
    if (!object) throw ScriptFault(u"Object is nil: []"_s);
    const ScriptFunction* property = DefaultOf(*object);
    if (!property || !property->Setter || property->Count() > count)
        throw ScriptFault(u"Cannot assign to %1.[]"_s.arg(ClassNameOf(object)));
    int own = property->Count();
    // Copied, because Invoke converts arguments in place and the caller's indexes are not to
    // change.
    std::vector<V> args(indexes, indexes + own);
    if (own < count) {
        V inner = ReadMember(*property, object, args.data(), own, false);
        // Nothing is given back to the property here, so the remaining indexes must lead to an
        // object; a change to an array would be lost and is refused.
        return SetItem(inner, indexes + own, count - own, std::move(value), true);
    }
    ScriptOps::Assign(value, property->Result.Conv, *this);
    args.push_back(std::move(value));
    Invoke(*property, property->Setter, args.data(), own + 1, object);
}

// The values are moved out of their registers and the array goes into the first. That register is
// written even for an empty list.
void ScriptMachine::MakeList(V* items, int count) {
    std::vector<V> list(std::make_move_iterator(items), std::make_move_iterator(items + count));
    *items = ScriptOps::NewArray(std::move(list), *this);
}

// Low and high bounds alternate: 1, 3, 0, 1 stand for [1..3, 0..1]. All are read before the array
// overwrites the first.
void ScriptMachine::MakeArray(V* bounds, int dimensions, quint8 elem) {
    std::vector<ScriptOps::TBounds> dims;
    for (int n = 0; n < dimensions; ++n)
        dims.push_back({ScriptOps::Whole(bounds[2 * n], Formats), ScriptOps::Whole(bounds[2 * n + 1], Formats)});
    *bounds = ScriptOps::NewArray(dims.data(), dimensions, elem, *this);
}

// The host's callback counts as host code while it runs. A missing callback and one that knows no
// such name end in the same fault.
V ScriptMachine::ReportValue(const QString& name) {
    std::optional<V> value;
    if (Values) {
        FInHost = true;
        value = Values(name);
        FInHost = false;
    }
    if (!value) throw ScriptFault(u"Unknown value: <%1>"_s.arg(name));
    return *std::move(value);
}
