// The machine around its loop: binding programs, entering and leaving them, errors, limits.
#include "platform/script/ScriptMachine.h"

#include "platform/script/ScriptCache.h"
#include "platform/script/ScriptStack.h"

using V = ScriptValue;

namespace {
// FindPlace never allocates a block smaller than this. A frame that needs more gets a block of
// exactly its own size: 20000 registers make a block of 20000.
constexpr int BlockSize = 16 * 1024; // registers
// Lets small calls start right behind the main registers. A program with a MainSize of 40 gets a
// first block of 552 registers, and a call that no longer fits there moves on to block 1.
constexpr int FirstSpare = 512;      // beside globals, in the first block
constexpr int Interval = 2048;       // steps between two looks at the clock
} // namespace

ScriptMachine::ScriptMachine(Script& owner, ScriptRegistry::TNames& names)
    : FOwner(owner), FRegistry(names), FNames(names) {
    // Frame 0 belongs to no code: FFrame pointing at it means that nothing runs. The methods below
    // use that comparison to tell a call from the host at rest from one made within a run.
    FFrames.resize(16);
    FFrame = FFrames.data();
    *FFrame = {};
    FMaxWeight = Limits.Bytes;
}

ScriptMachine::~ScriptMachine() = default;

// Guards the methods that drop the program, since running frames point into its code, its
// constants and the register blocks.
void ScriptMachine::CheckResting() const {
    if (FFrame != FFrames.data()) throw Exception(u"The script is running"_s);
}

// ---- Programs

void ScriptMachine::Clear() {
    CheckResting();
    Unbind();
    FObjects.clear();
    FParts.clear();
    Warnings.clear();
    // A sum of lengths is never negative, so -1 makes the next ConnectAgain bind anew whatever the
    // names are.
    FConnected = -1;
}

// Also ends the life of the ScriptRoutine objects that Find has handed out. The expressions must
// go along with FMain because they keep pointers to its globals and to the main program as their
// callee.
void ScriptMachine::Unbind() {
    FMain.reset();
    FExpressions.clear();
    FRoutines.clear();
    FRoutineNumbers.clear();
    FClasses.clear();
    FDefault = {};
    FPending.clear();
    FStack.clear();
    // Top and Limit of the resting frame point into the first block, which has just been freed.
    FFrames.front() = {};
}

void ScriptMachine::Compile(const QString& text) {
    CheckResting();
    // Comes before the old program is dropped, so the failure place, limits and step counts are
    // fresh for the initialization that RunMain starts below.
    BeginRun();
    Unbind();
    Warnings.clear();
    try {
        std::shared_ptr<const ScriptProgram> program = ScriptCache::Program(text, FNames, Units, Strict);
        Warnings = program->Warnings;
        FMain = std::make_unique<TBound>();
        FMain->Program = program;
        FMain->Callee = FMain.get();
        // The first block holds the globals, then the temporaries of the main code, then the spare
        // registers. The resting frame's Top is put behind the main registers, so that routines
        // called by the host leave the globals alone.
        int size = program->MainSize + FirstSpare;
        FStack.push_back({std::make_unique<V[]>(std::size_t(size)), size});
        FMain->Globals = FStack[0].Values.get();
        FFrames.front().Top = FMain->Globals + program->MainSize;
        FFrames.front().Limit = FMain->Globals + size;
        Connect(*FMain);
        // Records the names that Connect has just seen; without it the next BeginRun would bind
        // the same names a second time.
        FConnected = FNames.Signature().size() + ScriptNamesInScope::ModulesSignature().size();
        RunMain(program->Init);
    } catch (const EScript& e) {
        // An error raised while the initialization ran has already left its place here through
        // Recover. One from the compiler has not passed there, so its place is taken from the
        // exception.
        if (FailPosition.isEmpty()) FailUnit = e.Unit(), FailPosition = e.Position();
        Unbind();
        throw;
    } catch (...) {
        // Leaves no half-bound program behind: after a failed Compile the machine has none, not
        // the previous one.
        Unbind();
        throw;
    }
}

// Turns the names a program imports into pointers, in the order of the program's own lists, so
// that an index means the same in both. May be called again for the same bound, hence the
// clearing.
void ScriptMachine::Connect(TBound& bound) {
    const ScriptProgram& program = *bound.Program;
    bound.Code = program.Code.data();
    bound.Constants = program.Constants.data();
    bound.Functions.clear();
    bound.Variables.clear();
    for (const ScriptProgram::TImport& import : program.Functions) {
        const ScriptFunction* function = import.Class.isEmpty()
                                             ? FNames.Function(import.Name)
                                             : FNames.Member(FNames.Class(import.Class), import.Name);
        // A function that is not found still takes its slot as nullptr; skipping it would shift
        // the numbers of those behind it.
        bound.Functions.push_back(function ? Effective(function, nullptr, nullptr) : nullptr);
    }
    for (const QString& name : program.Variables) {
        ScriptVariable* variable = FNames.Variable(name);
        if (!variable) {
            // A name without a variable gets an empty one in the registry, so that bound.Variables
            // holds no null and later lookups meet the same object.
            std::unique_ptr<ScriptVariable>& place = FRegistry.Variables.At(name);
            place = std::make_unique<ScriptVariable>();
            place->Name = name;
            variable = place.get();
        }
        bound.Variables.push_back(variable);
    }
    // Starts with empty entries again after a new binding, so nothing remembered for the earlier
    // names is used with the new ones.
    bound.Sites.assign(program.Members.size(), {});
}

// Names registered since are looked up anew.
void ScriptMachine::ConnectAgain() {
    // Compares total length, not text, so a registration counts only if it lengthens a signature.
    // SetVar adding a variable x appends "var x\n", 6 characters, and 120 becomes 126.
    qsizetype now = FNames.Signature().size() + ScriptNamesInScope::ModulesSignature().size();
    if (now == FConnected) return;
    FConnected = now;
    FClasses.clear();
    FDefault = {};
    // Bound programs and calls in progress may still point to the copies made for replacements.
    // They are freed at rest alone, just before Connect fetches new ones.
    if (FFrame == FFrames.data()) {
        FReplacedBefore.clear();
        for (const std::unique_ptr<TReplacement>& r : FReplacements) r->Copies.clear();
    }
    if (FMain) Connect(*FMain);
    // At rest the expressions can be dropped, and Evaluate compiles them again on demand. During a
    // run some may be executing, so they stay and have their pointers renewed in place.
    if (FFrame == FFrames.data())
        FExpressions.clear();
    else
        for (const std::shared_ptr<TBound>& expression : FExpressions) Connect(*expression);
}

// The function itself or what replaces it in this script. owner: the class that declares the member, asked: the one whose
// object is used.
const ScriptFunction* ScriptMachine::Effective(const ScriptFunction* function, const ScriptClassBase* owner,
                                               const ScriptClassBase* asked) {
    // Goes from the newest to the oldest, so where several replacements fit, the latest wins.
    for (auto r = FReplacements.rbegin(); r != FReplacements.rend(); ++r) {
        TReplacement& replacement = **r;
        // A replacement given without a class fits calls without an owner, and one with a class
        // fits members; the same name on the other side is passed over.
        if (!SameName(replacement.Member, function->Routine.Name) || replacement.Class.isEmpty() != !owner) continue;
        if (owner) {
            // The named class must lie between the two others. If B descends from A, C from B, and
            // A declares the member, a replacement for B applies to an object of C but not to one
            // of A.
            const ScriptClassBase* named = FNames.Class(replacement.Class);
            if (!named || !FNames.Descends(asked, named->Name()) || !FNames.Descends(named, owner->Name())) continue;
        }
        for (const auto& [original, copy] : replacement.Copies)
            if (original == function) return copy.get();
        // The copy keeps the name and parameters of the original and takes over the new handler.
        // Direct and BuiltIn describe the original's own implementation, so they are reset.
        auto copy = std::make_unique<ScriptFunction>(*function);
        copy->Handler = replacement.Handler;
        copy->Direct = nullptr;
        copy->BuiltIn = false;
        // The function sits behind a unique_ptr, so pointers given out earlier stay valid when
        // Copies grows.
        replacement.Copies.emplace_back(function, std::move(copy));
        return replacement.Copies.back().second.get();
    }
    return function;
}

void ScriptMachine::Replace(const QString& className, const QString& member, ScriptHandler handler) {
    // Counts down so that erasing an element does not make the loop skip the one that moves into
    // its place.
    for (std::size_t i = FReplacements.size(); i-- > 0;) {
        if (!SameName(FReplacements[i]->Class, className) || !SameName(FReplacements[i]->Member, member)) continue;
        // Set aside instead of destroyed, because this may be called from a running script whose
        // bound functions still point to its copies. ConnectAgain frees it once the machine rests.
        FReplacedBefore.push_back(std::move(FReplacements[i]));
        FReplacements.erase(FReplacements.begin() + std::ptrdiff_t(i));
    }
    FReplacements.push_back(std::make_unique<TReplacement>(TReplacement{className, member, std::move(handler), {}}));
    FConnected = -1;
}

// ---- Entering

void ScriptMachine::BeginRun() {
    // Needed within a run too, as a host function may have registered names. What follows belongs
    // to the outermost run: a nested call goes on with its deadline, step count and error state.
    ConnectAgain();
    if (FFrame != FFrames.data()) return;
    FailUnit.clear();
    FailPosition.clear();
    FError.Error = nullptr;
    if (!FPending.empty()) FPending.clear();
    FCancelled = false;
    // With both interval and fuse at 0, the first Poll adds no steps and sets the first real
    // interval.
    FSteps = FInterval = FFuse = 0;
    FHostCalls = 0;
    if (Limits.Time.count() > 0) FDeadline = std::chrono::steady_clock::now() + Limits.Time;
    // Without a limit set by the host, 8 GiB stay as the bound that FindRoom checks a single
    // request against.
    FMaxWeight = Limits.Bytes > 0 ? Limits.Bytes : qint64(1) << 33;
    // Two frames on top of the allowed depth: the resting one and that of the main code. A Depth
    // of 100 gives 102.
    std::size_t most = Limits.Depth > 0 ? std::size_t(Limits.Depth) + 2 : 1'000'000;
    // Matters when the host has lowered Depth since the last run. Cutting is possible here because
    // at rest no frame but the first is in use.
    if (FFrames.size() > most) {
        FFrames.resize(most);
        FFrame = FFrames.data();
    }
}

// Growing may move the frames, so the running one is kept as an index, and callers must not hold a
// reference to a frame across this call. With a Depth of 100 the sizes go 16, 32, 64, 102, and
// then the error comes.
void ScriptMachine::GrowFrames() {
    std::size_t most = Limits.Depth > 0 ? std::size_t(Limits.Depth) + 2 : 1'000'000,
                running = std::size_t(FFrame - FFrames.data());
    if (FFrames.size() >= most) {
        QString unit;
        ScriptSource::TPlace place = CallPlace(unit);
        throw EScript(u"Too many nested calls"_s, unit, place.Line, place.Column);
    }
    FFrames.resize(std::min(FFrames.size() * 2, most));
    FFrame = FFrames.data() + running;
}

// Room for so many registers on top of what the running frame uses; blocks above hold nothing that is in use.
V* ScriptMachine::FindPlace(int size, int& block) {
    block = FFrame->Block;
    if (!FStack.empty()) {
        const TBlock& current = FStack[std::size_t(block)];
        // A resting frame without a program has no Top; an expression evaluated then starts at the
        // beginning of its block.
        V* top = FFrame->Top ? FFrame->Top : current.Values.get();
        if (top + size <= current.Values.get() + current.Size) return top;
        ++block;
    }
    // A block left from an earlier, deeper call is used again if it is large enough. Otherwise it
    // goes, together with those above it, and a new one takes its place, so block numbers stay
    // without gaps.
    if (std::size_t(block) == FStack.size() || FStack[std::size_t(block)].Size < size) {
        FStack.resize(std::size_t(block));
        int room = std::max(size, BlockSize);
        FStack.push_back({std::make_unique<V[]>(std::size_t(room)), room});
    }
    return FStack[std::size_t(block)].Values.get();
}

// Entry for calls from the host: there is no Return, and Top lies right behind the frame's
// registers, where the next one may begin. The caller has to see that the frame is popped,
// normally by handing it to Execute.
ScriptMachine::TFrame& ScriptMachine::PushFrame(TBound& bound, int size) {
    if (FFrame + 1 == FFrames.data() + FFrames.size()) GrowFrames();
    int block;
    V* base = FindPlace(size, block);
    FFrame[1] = {
        base,   size,    0,           0,
        &bound, nullptr, base + size, FStack[std::size_t(block)].Values.get() + FStack[std::size_t(block)].Size,
        block};
    return *++FFrame;
}

void ScriptMachine::PopFrame() {
    // Globals is 0 in frames made by PushFrame, so all their registers are cleaned. In the main
    // frame it is the number of globals, which thereby outlive the run.
    Clean(FFrame->Base + FFrame->Globals, FFrame->Base + FFrame->Size);
    --FFrame;
}

// Finds another place for the frame of a routine that does not fit where its caller has put the arguments, and moves
// these there.
void ScriptMachine::PlaceFrame(const ScriptRoutineCode& routine, V*& base, TFrame& frame) {
    // On return base points to the new registers, with block and limit matching it. Old argument
    // registers are cleaned one by one after the move, as they lie in the caller's area, which
    // PopFrame of this frame does not reach.
    V* args = base;
    base = FindPlace(routine.Size, frame.Block);
    frame.Limit = FStack[std::size_t(frame.Block)].Values.get() + FStack[std::size_t(frame.Block)].Size;
    for (std::size_t i = 0; i < routine.Params.size(); ++i) {
        Raw(base[i], args[i]);
        Clean(args + i, args + i + 1);
    }
}

// Runs code of the main frame, whose registers are the globals.
void ScriptMachine::RunMain(int entry) {
    const ScriptProgram& program = *FMain->Program;
    int globals = int(program.Globals.size());
    // Has to happen before the reference to the next frame is taken, which growing could leave
    // dangling.
    if (FFrame + 1 == FFrames.data() + FFrames.size()) GrowFrames();
    bool within = FFrame != FFrames.data();
    TFrame& frame = FFrame[1];
    // The main registers have a fixed place in the first block, not on top of the running frame.
    // Top and Block are therefore taken over from the frame below, so that calls made from here do
    // not overwrite its registers.
    frame = {FMain->Globals, program.MainSize, globals,     0,
             FMain.get(),    nullptr,          FFrame->Top, within ? nullptr : FFrame->Limit,
             FFrame->Block};

    // The main block may be running already, below the host function that asks for it: its temporaries step aside.
    std::vector<V> aside;
    // With 3 globals and a MainSize of 10, registers 3 to 9 step aside, while 0 to 2 stay shared
    // with the run already going on.
    V *from = FMain->Globals + globals, *to = FMain->Globals + program.MainSize;
    if (within)
        for (V* v = from; v < to; ++v) Raw(aside.emplace_back(), *v), Clean(v, v + 1);
    ++FFrame;
    // Puts the temporaries back on an exception as well. By then Execute has popped the frame, so
    // the registers they return to have been cleaned.
    struct TBack {
        std::vector<V>& Aside;
        V* To;
        ~TBack() {
            for (V& v : Aside) Raw(*To++, v);
        }
    } back{aside, from};
    Execute(FMain->Code + entry);
}

// Runs the frame on top, which the caller has pushed, and removes it in either case: PopFrame
// after a normal end, Recover before an error leaves. Callers must not pop it again.
V ScriptMachine::Execute(const ScriptIns* entry) {
    // A host function called by a script may start a run of its own. The outer run's instruction
    // pointer and host flag must come back afterwards, or its next error would be reported at a
    // wrong place.
    struct TState { // of the run that this one may be part of
        ScriptMachine& M;
        const ScriptIns* Ip = M.FIp;
        bool InHost = std::exchange(M.FInHost, false);
        ~TState() {
            M.FIp = Ip;
            M.FInHost = InHost;
        }
    } state{*this};
    // An index, because the frames may move while the loop runs.
    std::size_t frame = std::size_t(FFrame - FFrames.data());
    FIp = entry;
    if (ScriptStackLow()) {
        // Recover looks one instruction back from FIp, so this makes a try part that covers the
        // first instruction able to catch the error.
        FIp = entry + 1; // as if the first instruction had failed
        Recover(std::make_exception_ptr(ScriptFault(u"Too many nested calls"_s)), frame);
    }
    for (;;) {
        try {
            V result = Loop();
            PopFrame();
            return result;
        } catch (...) {
            // Returns if a handler was found, with FIp set to it, and the next turn of the loop
            // goes on there. Otherwise it throws, which ends this run.
            Recover(std::current_exception(), frame);
        }
    }
}

void ScriptMachine::Run() {
    BeginRun();
    if (FMain) RunMain(FMain->Program->Main);
}

V ScriptMachine::CallRoutine(int number, const std::vector<V>& args) {
    const ScriptRoutineCode& routine = FMain->Program->Routines[std::size_t(number)];
    const ScriptSource& unit = FMain->Program->Sources[std::size_t(routine.Unit)];
    int count = int(args.size());
    // The count is checked before a frame is pushed, so these errors have nothing to undo.
    if (count < routine.Required) throw EScript(u"Not enough parameters: %1"_s.arg(routine.Name), unit.Unit, 0, 0);
    if (count > int(routine.Params.size()))
        throw EScript(u"Too many parameters: %1"_s.arg(routine.Name), unit.Unit, 0, 0);
    V* base = PushFrame(*FMain, routine.Size).Base;
    try {
        // Parameters beyond the given arguments take their defaults, from a global or a constant.
        // With three parameters, one of them required, and one argument, the second and third come
        // from there.
        for (int i = 0; i < int(routine.Params.size()); ++i) {
            const ScriptRoutineCode::TParam& param = routine.Params[std::size_t(i)];
            const V& value = i < count           ? args[std::size_t(i)]
                             : param.Global >= 0 ? FMain->Globals[param.Global]
                                                 : FMain->Constants[std::size_t(param.Constant)];
            Raw(base[i], value);
            // Converts only a value whose kind the parameter's type does not keep as it is. A
            // conversion may throw, and since Execute has not taken over yet, the frame must be
            // popped here.
            if (!Keeps(KindsKept(param.Type.Conv), base[i])) ScriptOps::Assign(base[i], param.Type.Conv, *this);
        }
    } catch (...) {
        PopFrame();
        throw;
    }
    return Execute(FMain->Code + routine.Entry);
}

V ScriptMachine::CallFunction(const ScriptFunction& function, const std::vector<V>& args) {
    try {
        function.CheckCount(int(args.size()));
        // The handler gets registers it may write to; the copies keep such changes away from the
        // caller's arguments.
        std::vector<V> copies = args;
        return Invoke(function, function.Handler, copies.data(), int(copies.size()), nullptr);
    } catch (const ScriptFault& e) {
        // A ScriptFault carries no place, and no script line is at work here, so the host gets an
        // EScript with an empty one.
        throw EScript(e.Message(), {}, 0, 0);
    }
}

V ScriptMachine::Call(const QString& name, const std::vector<V>& args) {
    BeginRun();
    // A routine of the program comes before a registered function of the same name. A global or
    // constant of that name does not stop the search, unlike in Find.
    if (const ScriptProgram::TName* own = FMain ? FMain->Program->Find(name) : nullptr;
        own && own->Kind == ScriptProgram::TName::Routine)
        return CallRoutine(own->Index, args);
    const ScriptFunction* function = FNames.Function(name);
    if (!function) throw EScript(u"Undeclared identifier: %1"_s.arg(name), {}, 0, 0);
    return CallFunction(*Effective(function, nullptr, nullptr), args);
}

V ScriptMachine::Call(const ScriptRoutine& routine, const std::vector<V>& args) {
    // Recognizes by address the routines that Find made for this program, which spares the search
    // by name. Others, such as those of registered functions, are called by their name.
    auto own = FRoutineNumbers.find(&routine);
    if (own == FRoutineNumbers.end()) return Call(routine.Name, args);
    BeginRun();
    return CallRoutine(own->second, args);
}

V ScriptMachine::Evaluate(const QString& expression) {
    BeginRun();
    // The shared pointer held here keeps the expression alive while it runs, even if a nested call
    // empties the cache.
    std::shared_ptr<TBound> bound = FExpressions.value(expression);
    if (!bound) {
        bound = std::make_shared<TBound>();
        bound->Program =
            ScriptCompiler(FNames, Units, false).Expression(expression, FMain ? FMain->Program.get() : nullptr);
        // The expression works on the live globals of the main program and calls its routines, but
        // its temporaries get a frame of their own.
        bound->Globals = FMain ? FMain->Globals : nullptr;
        bound->Callee = FMain.get();
        Connect(*bound);
        if (FExpressions.size() >= 5000) FExpressions.clear(); // those that run are held by who runs them
        FExpressions.insert(expression, bound);
    }
    PushFrame(*bound, bound->Program->MainSize);
    return Execute(bound->Code + bound->Program->Main);
}

// ---- Names for the host

const ScriptRoutine* ScriptMachine::Find(const QString& name, bool ownOnly) {
    // A name of the program hides a registered function even if it is no routine: the answer is
    // then nullptr.
    const ScriptProgram::TName* own = FMain ? FMain->Program->Find(name) : nullptr;
    if (!own || own->Kind != ScriptProgram::TName::Routine) {
        const ScriptFunction* function = ownOnly || own ? nullptr : FNames.Function(name);
        return function ? &function->Routine : nullptr;
    }
    // Built on first request and kept until the program is unbound, so repeated calls return the
    // same address, which Call relies on.
    std::unique_ptr<ScriptRoutine>& routine = FRoutines[own->Index];
    if (!routine) {
        const ScriptRoutineCode& code = FMain->Program->Routines[std::size_t(own->Index)];
        routine = std::make_unique<ScriptRoutine>();
        routine->Name = code.Name;
        routine->Required = code.Required;
        routine->Result = code.Function ? code.Type.Type : stNone;
        for (const ScriptRoutineCode::TParam& param : code.Params) {
            // Stays empty for a parameter without a default. Otherwise the default is converted,
            // so the host sees it in the parameter's type.
            std::optional<V> value;
            if (param.Global >= 0)
                value = FMain->Globals[param.Global];
            else if (param.Constant >= 0)
                value = FMain->Constants[param.Constant];
            if (value) ScriptOps::Assign(*value, param.Type.Conv, *this);
            routine->Params.push_back({param.Name, param.Type.Type, param.ByRef, std::move(value)});
        }
        FRoutineNumbers[routine.get()] = own->Index;
    }
    return routine.get();
}

V ScriptMachine::Var(const QString& name) {
    if (const ScriptProgram::TName* own = FMain ? FMain->Program->Find(name) : nullptr) {
        if (own->Kind == ScriptProgram::TName::Global) return FMain->Globals[own->Index];
        if (own->Kind == ScriptProgram::TName::Constant) return FMain->Constants[own->Index];
        const ScriptRoutineCode& routine = FMain->Program->Routines[std::size_t(own->Index)];
        // A function that can do without arguments is read like a variable by calling it; a
        // procedure or one with required parameters gives an empty value.
        if (!routine.Function || routine.Required > 0) return {};
        BeginRun();
        return CallRoutine(own->Index, {});
    }
    const ScriptVariable* variable = FNames.Variable(name);
    return variable ? variable->Value : V();
}

void ScriptMachine::SetVar(const QString& name, const V& value) {
    bool set = false;
    // Converts a copy first, so a value that does not fit throws before the variable is touched.
    auto assign = [&](V& to, quint8 conv) {
        V converted = value;
        ScriptOps::Assign(converted, conv, *this);
        to = std::move(converted);
        set = true;
    };
    auto refuse = [&] { throw EScript(u"Cannot assign to %1"_s.arg(name), {}, 0, 0); };
    if (FMain) {
        const ScriptProgram& program = *FMain->Program;
        const ScriptProgram::TName* nearest = program.Find(name);
        if (nearest &&
            (nearest->Kind != ScriptProgram::TName::Global || program.Globals[std::size_t(nearest->Index)].Const))
            refuse();
        // Several units may declare a global of this name. The nearest decides whether assigning
        // is allowed, then each one that is not constant gets the value, converted to its own
        // type.
        if (nearest) {
            for (const auto& names : program.Names) {
                const ScriptProgram::TName* own = names.Find(name);
                if (!own || own->Kind != ScriptProgram::TName::Global || program.Globals[std::size_t(own->Index)].Const)
                    continue;
                assign(FMain->Globals[own->Index], program.Globals[std::size_t(own->Index)].Type.Conv);
            }
        }
    }
    // The registered variable is set in addition to the program's globals. If it is constant, that
    // is an error only when no global took the value.
    ScriptVariable* registered = FNames.Variable(name);
    if (registered && registered->Const) {
        if (!set) refuse();
    } else if (registered) {
        assign(registered->Value, registered->Type.Conv);
    } else if (!set) {
        std::unique_ptr<ScriptVariable>& added = FRegistry.Variables.At(name);
        added = std::make_unique<ScriptVariable>();
        added->Name = name;
        added->Value = value;
        // Lengthens the signature, by which ConnectAgain notices the new name.
        FRegistry.Signature += u"var %1\n"_s.arg(name);
    }
}

ScriptType ScriptMachine::VarType(const QString& name) const {
    if (const ScriptProgram::TName* own = FMain ? FMain->Program->Find(name) : nullptr) {
        const ScriptProgram& program = *FMain->Program;
        switch (own->Kind) {
        case ScriptProgram::TName::Global: return program.Globals[std::size_t(own->Index)].Type.Type;
        // Constants are stored without a declared type, so the kind of the value tells it.
        case ScriptProgram::TName::Constant:
            switch (program.Constants[std::size_t(own->Index)].Kind()) {
            case V::kBool: return stBoolean;
            case V::kInt: return stInteger;
            case V::kReal: return stFloat;
            case V::kText: return stString;
            default: return stVariant;
            }
        case ScriptProgram::TName::Routine: {
            // Matches Var: a function that Var would call shows its result type, other routines
            // show stNone.
            const ScriptRoutineCode& routine = program.Routines[std::size_t(own->Index)];
            return routine.Function && routine.Required == 0 ? routine.Type.Type : stNone;
        }
        }
    }
    const ScriptVariable* variable = FNames.Variable(name);
    return variable ? variable->Type.Type : stNone;
}

// ---- Errors

void ScriptMachine::Stop(const char* reason) {
    QString unit;
    ScriptSource::TPlace place = CallPlace(unit);
    // Recover lets no try part catch this type, so a script cannot keep itself running past a
    // limit.
    throw EScriptStopped(u"Script stopped: %1"_s.arg(QLatin1String(reason)), unit, place.Line, place.Column);
}

ScriptSource::TPlace ScriptMachine::CallPlace(QString& unit) const {
    if (FFrame == FFrames.data() || !FIp) return {0, 0};
    const ScriptProgram& program = *FFrame->Bound->Program;
    // FIp stands behind the instruction at work, so index 8 means the place of instruction 7. At 0
    // there is none before it, and the first place is used.
    std::size_t ins = std::size_t(FIp - FFrame->Bound->Code);
    if (ins > program.Code.size()) return {0, 0}; // the frame has not begun yet
    int place = program.Places[ins > 0 ? ins - 1 : 0];
    const ScriptSource& source = program.SourceAt(place);
    unit = source.Unit;
    return source.Place(place);
}

// A "finally" part ends that an error had interrupted: the error goes on.
void ScriptMachine::RaiseAgain(const V* finally) {
    // The key is the address of the try's register, under which Recover has stored the error.
    auto pending = FPending.find(finally);
    if (pending == FPending.end()) throw ScriptFault(u"Error lost"_s);
    // Must be restored before the throw: Recover then finds the same exception in FError and keeps
    // its first text and place.
    FError = std::move(pending->second);
    FPending.erase(pending);
    std::rethrow_exception(FError.Error);
}

void ScriptMachine::Recover(std::exception_ptr error, std::size_t entry) {
    bool stopped = false;
    // The place belongs to the line where the error arose first, be it in a call within a call.
    bool known = error == FError.Error;
    QString unit;
    // Taken while the failing frame is still on top, as the loop below pops frames.
    ScriptSource::TPlace place = CallPlace(unit);
    auto own = [&](const QString& message) {
        return std::make_exception_ptr(EScript(message, unit, place.Line, place.Column));
    };
    try {
        std::rethrow_exception(error);
    } catch (const EScriptStopped&) {
        stopped = true;
    } catch (const Exception& e) {
        if (!known) {
            FError.Text = e.Message();
            // An error from a host function keeps its class name for the script and is passed on
            // unchanged. One from the machine itself appears as EScript and is made anew with the
            // place in it.
            FError.Class = FInHost ? e.ClassName() : u"EScript"_s;
            if (!FInHost) error = own(e.Message());
        }
    } catch (const std::bad_alloc&) {
        // Running out of memory ends the script like a limit does, passing by its try parts.
        stopped = true;
        error =
            std::make_exception_ptr(EScriptStopped(u"Script stopped: out of memory"_s, unit, place.Line, place.Column));
    } catch (const std::length_error&) {
        stopped = true;
        error =
            std::make_exception_ptr(EScriptStopped(u"Script stopped: out of memory"_s, unit, place.Line, place.Column));
    } catch (const std::exception& e) {
        if (!known) {
            FError.Text = QString::fromUtf8(e.what());
            FError.Class = u"Exception"_s;
        }
    } catch (...) {
        stopped = true; // nothing that scripts may know of
    }
    if (!known) {
        FError.Error = error;
        FError.Unit = unit;
        FError.Position = place.Line > 0 ? u"%1:%2"_s.arg(place.Line).arg(place.Column) : QString();
    }
    FInHost = false;

    const ScriptIns* ip = FIp; // behind the instruction that failed or called
    // Goes down no further than the frame this Execute began with; frames below belong to an outer
    // run, which gets the error in its turn.
    while (std::size_t(FFrame - FFrames.data()) >= entry) {
        const TBound& bound = *FFrame->Bound;
        int at = int(ip - bound.Code) - 1;
        // The first match wins, so inner parts must be listed before those around them. From 5 and
        // To 9 cover instructions 5 to 8.
        for (const ScriptProgram::TTry& attempt : bound.Program->Tries) {
            if (stopped || at < attempt.From || at >= attempt.To) continue;
            V& way = FFrame->Base[attempt.Register];
            way = V();
            // Keeps the whole error until the "finally" part has ended and RaiseAgain fetches it
            // by this address.
            if (attempt.Finally) FPending[&way] = FError;
            FIp = bound.Code + attempt.Handler;
            return;
        }
        // The search goes on in the caller, at the instruction that made the call.
        ip = FFrame->Return;
        PopFrame();
    }
    // Set for the host only when the outermost run has ended; within a run a script may still
    // catch the error.
    if (FFrame == FFrames.data()) FailUnit = FError.Unit, FailPosition = FError.Position;
    std::rethrow_exception(error);
}

// ---- Limits

void ScriptMachine::Poll() {
    // FFuse is what remains of the interval, so the difference is the steps taken since the last
    // look.
    FSteps += FInterval - FFuse;
    if (FCancelled) Stop("cancelled");
    if (Limits.Steps > 0 && FSteps > Limits.Steps) Stop("too many steps");
    if (Limits.Time.count() > 0 && std::chrono::steady_clock::now() >= FDeadline) Stop("out of time");
    // Shortens the last interval so that the limit is not overrun by a whole one: a limit of 5000
    // gives intervals of 2048, 2048 and 904.
    FInterval = Limits.Steps > 0 ? std::min<qint64>(Interval, Limits.Steps - FSteps) : Interval;
    FFuse = FInterval;
}

// Adds up what registers and registered variables hold. The quick count takes a shared text once
// for each holder and so may come out too high; the exact one takes it once.
qint64 ScriptMachine::Held(bool exact) const {
    std::unordered_map<const void*, bool> seen; // variables may share what they hold
    qint64 bytes = 0;
    auto add = [&](const V& v) {
        if (v.FKind < V::kText || v.FNote || (exact && !seen.try_emplace(v.FText, true).second)) return;
        bytes += ScriptOps::Weight(v);
    };
    // Blocks above the running frame's hold nothing in use, so they are left out.
    for (std::size_t block = 0; block < FStack.size() && int(block) <= FFrame->Block; ++block)
        for (int i = 0; i < FStack[block].Size; ++i) add(FStack[block].Values[std::size_t(i)]);
    for (const auto& entry : FRegistry.Variables) add(entry.Value->Value);
    return bytes;
}

void ScriptMachine::FindRoom(qint64 bytes) {
    if (Limits.Bytes <= 0 && bytes <= FMaxWeight) {
        FRoom = qint64(1) << 40;
        return;
    }
    // A request above the whole limit cannot succeed, so counting is spared and held is set to
    // make the test below fail.
    qint64 limit = FMaxWeight, held = bytes > limit ? limit : Held(false);
    // The slower exact count is made only if the quick one finds no room. With a limit of 64, two
    // variables sharing a text of 40 count as 80 at first, then as 40, and a request of 10 fits.
    if (held + bytes > limit && bytes <= limit) held = Held(true);
    if (held + bytes > limit) {
        FRoom = 0;
        Stop("out of memory");
    }
    // Grants at least a sixteenth of the limit, so that a nearly full script does not cause a
    // count for each small request. With a limit of 64, 60 held and 3 asked, 1 would remain, but 4
    // are granted.
    FRoom = std::max(limit - held - bytes, limit / 16);
}
