// The machine's loop: one jump from each instruction to the next. Whole and real numbers are dealt with here, everything
// else by ScriptOps and the machine's longer functions. Before anything that may fail or call out, FIp tells where it is.
#include "platform/script/ScriptMachine.h"

using V = ScriptValue;

namespace {
constexpr V::EKind kInt = V::kInt, kReal = V::kReal, kText = V::kText, kVariable = V::kVariable;
} // namespace

#define LIKELY(x) __builtin_expect(!!(x), 1)
#define UNLIKELY(x) __builtin_expect(!!(x), 0)
// Leaves i at the instruction to be carried out and ip at the one after it. Jump distances are
// therefore added to a place that is already one further on: a jump at 10 with distance 5 goes to
// 16.
#define NEXT                                                                                                           \
    do {                                                                                                               \
        i = ip++;                                                                                                      \
        goto* labels[i->Op];                                                                                           \
    } while (0)
// What is stored is the place after the running instruction, so whoever looks for the one at fault
// has to go back by one.
#define SAVE FIp = ip
// Stands in the instructions Loop, ForLoop and Call, so that a script that keeps turning or
// calling itself comes to Poll again and again. The place is saved just when Poll is due, which
// keeps the usual turn to a decrement and a test.
#define COUNT                                                                                                          \
    if (UNLIKELY(--FFuse < 0)) {                                                                                       \
        SAVE;                                                                                                          \
        Poll();                                                                                                        \
    }

// Both numbers, at least one of them real.
#define REALS(b, c, x, y)                                                                                              \
    (((b).FKind == kReal  ? (x = (b).FReal, true)                                                                      \
      : (b).FKind == kInt ? (x = double((b).FInt), true)                                                               \
                          : false) &&                                                                                  \
     ((c).FKind == kReal  ? (y = (c).FReal, true)                                                                      \
      : (c).FKind == kInt ? (y = double((c).FInt), true)                                                               \
                          : false))

// Two whole numbers are tried first. If their result overflows, the second condition refuses them,
// since neither is real, and ScriptOps decides what comes of it. The values are computed into
// locals before the register is set, so A may be the same register as B or C. The conversion in T
// is made after the slow way alone; the quick ones leave an integer or a real number as computed.
#define ARITHMETIC(name, constants, overflow, sign, slow)                                                              \
    op_##name : {                                                                                                      \
        const V &b = R[i->B], &c = constants[i->C];                                                                    \
        qint64 whole;                                                                                                  \
        double x, y;                                                                                                   \
        if (LIKELY(b.FKind == kInt && c.FKind == kInt) && LIKELY(!overflow(b.FInt, c.FInt, &whole))) {                 \
            SetInt(R[i->A], whole);                                                                                    \
        } else if (REALS(b, c, x, y) && (b.FKind == kReal || c.FKind == kReal)) {                                      \
            SetReal(R[i->A], x sign y);                                                                                \
        } else {                                                                                                       \
            SAVE;                                                                                                      \
            slow;                                                                                                      \
            if (i->T) ScriptOps::Assign(R[i->A], i->T, *this);                                                         \
        }                                                                                                              \
        NEXT;                                                                                                          \
    }

// Two whole numbers pass REALS as well, so the quotient is real even when it comes out even: 7 / 2
// gives 3.5 and 6 / 2 gives 3.0. A divisor of zero is left to ScriptOps::Divide.
#define DIVISION(name, constants)                                                                                      \
    op_##name : {                                                                                                      \
        const V &b = R[i->B], &c = constants[i->C];                                                                    \
        double x, y;                                                                                                   \
        if (REALS(b, c, x, y) && LIKELY(y != 0)) {                                                                     \
            SetReal(R[i->A], x / y);                                                                                   \
        } else {                                                                                                       \
            SAVE;                                                                                                      \
            R[i->A] = ScriptOps::Divide(b, c, *this);                                                                  \
            if (i->T) ScriptOps::Assign(R[i->A], i->T, *this);                                                         \
        }                                                                                                              \
        NEXT;                                                                                                          \
    }

// The quick way asks for a divisor above zero. That leaves out 0 and also -1, with which the
// lowest qint64 would overflow. The union of the bits is at most 0xffffffff just when both numbers
// are not negative and fit in 32 bits; -7 has its upper bits set and takes the long division,
// where -7 div 2 gives -3 and -7 mod 2 gives -1.
#define WHOLE_DIVISION(name, constants, sign, slow)                                                                    \
    op_##name : {                                                                                                      \
        const V &b = R[i->B], &c = constants[i->C];                                                                    \
        if (LIKELY(b.FKind == kInt && c.FKind == kInt && c.FInt > 0)) {                                                \
            bool small = quint64(b.FInt | c.FInt) <= 0xffffffffu; /* a short division is much faster */                \
            SetInt(R[i->A], small ? qint64(quint32(b.FInt) sign quint32(c.FInt)) : b.FInt sign c.FInt);                \
        } else {                                                                                                       \
            SAVE;                                                                                                      \
            R[i->A] = ScriptOps::slow(b, c, *this);                                                                    \
        }                                                                                                              \
        NEXT;                                                                                                          \
    }

#define SLOW_OPERATOR(name)                                                                                            \
    op_##name : {                                                                                                      \
        SAVE;                                                                                                          \
        R[i->A] = ScriptOps::name(R[i->B], R[i->C], *this);                                                            \
        NEXT;                                                                                                          \
    }

// The instruction takes two slots: the second holds the distance in D, and ip already points at
// it. With the slot at 11 and a distance of 5 the jump goes to 17, otherwise the script goes on at
// 12. The jump is taken when the outcome equals T. Thus JumpLess with T at zero means "unless
// less", which is not the same as JumpGreaterEqual: with a NaN the first jumps and the second,
// with T set, does not.
#define COMPARE_JUMP(name, operand, sign, slow)                                                                        \
    op_##name : {                                                                                                      \
        const V &a = R[i->A], &b = operand[i->B];                                                                      \
        double x, y;                                                                                                   \
        bool holds;                                                                                                    \
        if (LIKELY(a.FKind == kInt && b.FKind == kInt)) {                                                              \
            holds = a.FInt sign b.FInt;                                                                                \
        } else if (REALS(a, b, x, y)) {                                                                                \
            holds = x sign y;                                                                                          \
        } else {                                                                                                       \
            SAVE;                                                                                                      \
            holds = slow;                                                                                              \
        }                                                                                                              \
        ip += holds == bool(i->T) ? ip->D + 1 : 1;                                                                     \
        NEXT;                                                                                                          \
    }

namespace {
// An order that is none of less, equal and greater makes each of the four relations false.
// Equality does not come through here: Compare and JumpEqual ask ScriptOps::Equal.
inline bool Relates(ScriptOps::EOrder order, ScriptRelation relation) {
    switch (relation) {
    case rLess: return order == ScriptOps::oLess;
    case rLessEqual: return order == ScriptOps::oLess || order == ScriptOps::oEqual;
    case rGreater: return order == ScriptOps::oGreater;
    case rGreaterEqual: return order == ScriptOps::oGreater || order == ScriptOps::oEqual;
    default: return false;
    }
}
} // namespace

// No variable here may need a destructor: the jumps pass it by.
ScriptValue ScriptMachine::Loop() {
    // Built from the same list of instructions as the numbers in Op, so the two orders cannot
    // drift apart. An instruction added to the list needs a label op_ with its name below, or the
    // table does not compile.
    static const void* const labels[] = {
#define SCRIPT_OP(name) &&op_##name,
        SCRIPT_OPS(SCRIPT_OP)
#undef SCRIPT_OP
    };
    // ip, R and K are local copies of the state of the current frame. Whatever changes FFrame, as
    // Call and Return do, must load all three anew.
    const ScriptIns *ip = FIp, *i;
    V* R = FFrame->Base;
    const V* K = FFrame->Bound->Constants;

    // A register takes a new value: what it held is let go.
    auto SetInt = [](V& v, qint64 value) {
        if (UNLIKELY(v.FKind >= kText)) v.Release();
        v.FInt = value;
        v.FKind = kInt;
    };
    auto SetReal = [](V& v, double value) {
        if (UNLIKELY(v.FKind >= kText)) v.Release();
        v.FReal = value;
        v.FKind = kReal;
    };
    auto SetBool = [](V& v, bool value) {
        if (UNLIKELY(v.FKind >= kText)) v.Release();
        v.FInt = value;
        v.FKind = V::kBool;
    };
    // Moves a value without copying what it owns: FInt shares its storage with the other contents
    // and so carries them all, and the source becomes null without a release. The two must be
    // different values, or the one would end up null.
    auto Take = [](V& to, V& from) {
        if (to.FKind >= kText) to.Release();
        to.FInt = from.FInt;
        to.FKind = from.FKind;
        to.FNote = from.FNote;
        from.FKind = V::kNull;
    };
// KindsKept gives a mask with one bit for each kind that the conversion leaves as it is. The mask
// is shifted by the kind of v, and if the lowest bit is then set, the call is spared. A conv of
// zero means no conversion.
#define ASSIGN(v, conv)                                                                                                \
    if ((conv) && !(KindsKept(conv) >> (v).FKind & 1)) {                                                               \
        SAVE;                                                                                                          \
        ScriptOps::Assign(v, conv, *this);                                                                             \
    }

    // Starts the run with the instruction FIp pointed at on entry; from here on each instruction
    // jumps to its successor itself.
    NEXT;

op_Move : {
    V& to = R[i->A];
    Raw(to, R[i->B]);
    ASSIGN(to, i->T);
    NEXT;
}
// Leaves B null, so it suits a register whose value is not needed again; Move keeps B.
op_Take : {
    V& to = R[i->A];
    Take(to, R[i->B]);
    ASSIGN(to, i->T);
    NEXT;
}
op_Load : {
    Raw(R[i->A], K[i->D]);
    NEXT;
}
op_LendConstant : {
    Lend(R[i->A], K[i->D], 1);
    NEXT;
}
op_LendVariable : {
    Lend(R[i->A], R[i->B], 2);
    NEXT;
}
// Converts what Target leads to, so for a reference it is the variable behind it that changes, and
// not the register.
op_Convert : {
    V& v = Target(R[i->A]);
    ASSIGN(v, i->T);
    NEXT;
}
// Fills C registers in a row, from A on, with the constants from B on. A count of zero copies
// nothing.
op_First : {
    V* to = R + i->A;
    const V* from = K + i->B;
    for (int n = i->C; n > 0; --n) Raw(*to++, *from++);
    NEXT;
}

op_GetGlobal : {
    Raw(R[i->A], FFrame->Bound->Globals[i->D]);
    NEXT;
}
// The value is moved out of the register, which is null afterwards, and is then converted in the
// variable itself. SetHost and SetOuter work the same way.
op_SetGlobal : {
    V& to = FFrame->Bound->Globals[i->D];
    Take(to, R[i->A]);
    ASSIGN(to, i->T);
    NEXT;
}
op_GetHost : {
    Raw(R[i->A], FFrame->Bound->Variables[std::size_t(i->D)]->Value);
    NEXT;
}
op_SetHost : {
    V& to = FFrame->Bound->Variables[std::size_t(i->D)]->Value;
    Take(to, R[i->A]);
    ASSIGN(to, i->T);
    NEXT;
}
// Up is the index of the frame of the enclosing routine, which need not be the caller. T says how
// many such steps to take: with 2 the variable belongs to the routine around the enclosing one.
op_GetOuter : {
    const TFrame* f = FFrame;
    for (int level = i->T; level > 0; --level) f = &FFrames[std::size_t(f->Up)];
    Raw(R[i->A], f->Base[i->B]);
    NEXT;
}
op_SetOuter : {
    const TFrame* f = FFrame;
    for (int level = i->T; level > 0; --level) f = &FFrames[std::size_t(f->Up)];
    V& to = f->Base[i->B];
    Take(to, R[i->A]);
    // T is taken by the number of levels, so the conversion stands in C.
    ASSIGN(to, quint8(i->C));
    NEXT;
}
op_GetReference : {
    Raw(R[i->A], Target(R[i->B]));
    NEXT;
}
// Two conversions follow each other: first the one the instruction names, then the one noted in
// the reference, so the variable behind it keeps its own type. The note is read before the move,
// because Take copies the note of B over that of its target.
op_SetReference : {
    V& reference = R[i->A];
    V& to = Target(reference);
    quint8 conv = reference.FKind == kVariable ? reference.FNote : quint8(cvNone);
    Take(to, R[i->B]);
    ASSIGN(to, i->T);
    ASSIGN(to, conv);
    NEXT;
}
op_ReferLocal : {
    Refer(R[i->A], R[i->B], i->T);
    NEXT;
}
op_ReferGlobal : {
    Refer(R[i->A], FFrame->Bound->Globals[i->D], i->T);
    NEXT;
}
op_ReferHost : {
    Refer(R[i->A], FFrame->Bound->Variables[std::size_t(i->D)]->Value, i->T);
    NEXT;
}
op_ReferOuter : {
    const TFrame* f = FFrame;
    for (int level = i->T; level > 0; --level) f = &FFrames[std::size_t(f->Up)];
    Refer(R[i->A], f->Base[i->B], quint8(i->C));
    NEXT;
}

    // In the forms with K the right operand comes from the constants instead of the registers. An
    // overflow, as in 9223372036854775807 + 1, ends in the ScriptOps call given as the last
    // argument.
    ARITHMETIC(Add, R, __builtin_add_overflow, +, ScriptOps::Add(R[i->A], b, c, *this))
    ARITHMETIC(AddK, K, __builtin_add_overflow, +, ScriptOps::Add(R[i->A], b, c, *this))
    ARITHMETIC(Subtract, R, __builtin_sub_overflow, -, R[i->A] = ScriptOps::Subtract(b, c, *this))
    ARITHMETIC(SubtractK, K, __builtin_sub_overflow, -, R[i->A] = ScriptOps::Subtract(b, c, *this))
    ARITHMETIC(Multiply, R, __builtin_mul_overflow, *, R[i->A] = ScriptOps::Multiply(b, c, *this))
    ARITHMETIC(MultiplyK, K, __builtin_mul_overflow, *, R[i->A] = ScriptOps::Multiply(b, c, *this))
    DIVISION(Divide, R)
    DIVISION(DivideK, K)
    WHOLE_DIVISION(DivideWhole, R, /, DivideWhole)
    WHOLE_DIVISION(DivideWholeK, K, /, DivideWhole)
    WHOLE_DIVISION(Modulo, R, %, Modulo)
    WHOLE_DIVISION(ModuloK, K, %, Modulo)
    SLOW_OPERATOR(ShiftLeft)
    SLOW_OPERATOR(ShiftRight)
    SLOW_OPERATOR(And)
    SLOW_OPERATOR(Or)
    SLOW_OPERATOR(Xor)
op_Not : {
    SAVE;
    R[i->A] = ScriptOps::Not(R[i->B], *this);
    NEXT;
}
op_Negate : {
    SAVE;
    R[i->A] = ScriptOps::Negate(R[i->B], *this);
    NEXT;
}
// The T slots after this instruction are not meant to be carried out. Concat gets the instruction
// itself and so can reach them; afterwards they are stepped over.
op_Concat : {
    SAVE;
    Concat(i, R, K);
    ip += i->T;
    NEXT;
}
op_Compare : {
    SAVE;
    const V &b = R[i->B], &c = R[i->C];
    // rEqual and rNotEqual come first among the relations and need no order. For "not equal" with
    // 1 and 2, Equal gives false and so does the test for rEqual; the two agree, and the result is
    // True.
    bool holds = i->T <= rNotEqual ? ScriptOps::Equal(b, c, *this) == (i->T == rEqual)
                                   : Relates(ScriptOps::Order(b, c, *this), ScriptRelation(i->T));
    SetBool(R[i->A], holds);
    NEXT;
}
op_In : {
    SAVE;
    SetBool(R[i->A], ScriptOps::In(R[i->B], R[i->C], *this));
    NEXT;
}
op_Is : {
    SAVE;
    SetBool(R[i->A], IsInstance(R[i->B], ScriptOps::TextOf(K[i->C])));
    NEXT;
}

op_Jump : {
    ip += i->D;
    NEXT;
}
// Jumps like Jump but counts the turn, which gives Poll its chance.
op_Loop : {
    COUNT;
    ip += i->D;
    NEXT;
}
// The two share one body and differ in the outcome they wait for. A Boolean is read directly; any
// other kind goes to Condition, which is why the place is saved first.
op_JumpTrue:
op_JumpFalse : {
    const V& v = R[i->A];
    SAVE;
    bool holds = v.FKind == V::kBool ? v.FInt != 0 : ScriptOps::Condition(v, Formats);
    if (holds == (i->Op == opJumpTrue)) ip += i->D;
    NEXT;
}
// Cuts short "and" with T at zero and "or" with T set: when the left side settles the result, the
// right one is jumped over and the register already holds the answer. Null counts as false, so
// under "and" it becomes False and skips, while under "or" the right side is still worked out.
// Other kinds, such as numbers, never skip, because their operator needs both sides.
op_Skip : {
    V& v = R[i->A];
    if (v.FKind == V::kBool || v.FKind == V::kNull) {
        bool holds = v.FKind == V::kBool && v.FInt;
        if (holds == bool(i->T)) {
            SetBool(v, holds);
            ip += i->D;
        }
    }
    NEXT;
}
    COMPARE_JUMP(JumpEqual, R, ==, ScriptOps::Equal(a, b, *this))
    COMPARE_JUMP(JumpLess, R, <, Relates(ScriptOps::Order(a, b, *this), rLess))
    COMPARE_JUMP(JumpLessEqual, R, <=, Relates(ScriptOps::Order(a, b, *this), rLessEqual))
    COMPARE_JUMP(JumpEqualK, K, ==, ScriptOps::Equal(a, b, *this))
    COMPARE_JUMP(JumpLessK, K, <, Relates(ScriptOps::Order(a, b, *this), rLess))
    COMPARE_JUMP(JumpLessEqualK, K, <=, Relates(ScriptOps::Order(a, b, *this), rLessEqual))
    COMPARE_JUMP(JumpGreaterK, K, >, Relates(ScriptOps::Order(a, b, *this), rGreater))
    COMPARE_JUMP(JumpGreaterEqualK, K, >=, Relates(ScriptOps::Order(a, b, *this), rGreaterEqual))

op_ForPrepare : {
    SAVE;
    V &counter = R[i->A], &limit = R[i->B];
    SetInt(counter, ScriptOps::Whole(counter, Formats));
    SetInt(limit, ScriptOps::Whole(limit, Formats));
    bool turns = i->T ? counter.FInt >= limit.FInt : counter.FInt <= limit.FInt;
    ip += turns ? 1 : ip->D + 1;
    NEXT;
}
// The test is strict and comes before the step, so the quick way never passes the limit and cannot
// overflow. From 1 to 3, the counter 2 is below 3, becomes 3 and the body runs again. Then 3 is
// not below 3, and the slow way below makes it 4, finds it past the limit and steps over the slot.
// After the loop the counter thus stands one beyond the limit.
op_ForLoop : {
    V& counter = R[i->A];
    const V& limit = R[i->B];
    COUNT;
    if (LIKELY(counter.FKind == kInt)) {
        if (i->T ? counter.FInt > limit.FInt : counter.FInt < limit.FInt) {
            counter.FInt += i->T ? -1 : 1;
            ip += ip->D + 1;
            NEXT;
        }
    }
    // The last turn, or the script has put something else into the variable.
    SAVE;
    // The counter is copied because Add writes its result into the same value. The copy is gone at
    // the end of the statement, before the next jump.
    ScriptOps::Add(counter, V(counter), i->T ? -1 : 1, *this);
    ip += Relates(ScriptOps::Order(counter, limit, *this), i->T ? rGreaterEqual : rLessEqual) ? ip->D + 1 : 1;
    NEXT;
}

// The arguments already lie in the caller's registers from A on, and that place becomes the base
// of the new frame, so they turn into the first registers of the routine without being moved.
// Return later puts the result into A.
op_Call : {
    COUNT;
    TFrame* caller = FFrame;
    TBound* bound = caller->Bound->Callee;
    const ScriptRoutineCode& routine = bound->Program->Routines[std::size_t(i->D)];
    V* base = R + i->A;
    SAVE;
    if (UNLIKELY(caller + 1 == FFrames.data() + FFrames.size())) {
        GrowFrames();
        // Growing may move the frames, which leaves the earlier pointer dangling.
        caller = FFrame;
    }
    TFrame* f = caller + 1;
    f->Size = routine.Size;
    f->Globals = 0;
    f->Up = 0;
    // Finds the frame around the called routine. With T at 1 it is the caller itself, with 2 the
    // one around the caller, as when two routines nested side by side call each other. It is kept
    // as an index and not as a pointer, so it stays right when the frames move.
    if (i->T) {
        int up = int(caller - FFrames.data());
        for (int level = i->T; level > 1; --level) up = FFrames[std::size_t(up)].Up;
        f->Up = up;
    }
    f->Bound = bound;
    f->Return = ip;
    f->Limit = caller->Limit;
    f->Block = caller->Block;
    // The registers of the routine may not fit in what is left of the block. PlaceFrame then deals
    // with the place of the frame, so Base and Top are set after it.
    if (UNLIKELY(base + routine.Size > caller->Limit)) PlaceFrame(routine, base, *f);
    f->Base = base;
    f->Top = base + routine.Size;
    // Kept is a mask of the kinds a parameter takes unchanged, so most calls need no conversion.
    // FFrame still points at the caller here: if a conversion fails, the error arises in the
    // calling routine, at the call.
    for (std::size_t p = 0; p < routine.Params.size(); ++p) {
        quint16 kept = routine.Params[p].Kept;
        if (UNLIKELY(!(kept >> base[p].FKind & 1))) ScriptOps::Assign(base[p], routine.Params[p].Type.Conv, *this);
    }
    FFrame = f;
    R = base;
    K = bound->Constants;
    ip = bound->Code + routine.Entry;
    NEXT;
}
op_Return : {
    TFrame* f = FFrame;
    // A frame without a return address is the one Loop was entered with, so here the run ends and
    // the result leaves the function. Target resolves a reference first, so that the value itself
    // is handed out.
    if (!f->Return) return i->T ? V(Target(R[i->A])) : V();
    // The result steps over the registers that are let go.
    V& from = R[i->A];
    // The result is held in two plain locals and its register set to null, or Clean would release
    // what the result owns. No ScriptValue is used for this, since the jump would pass its
    // destructor by.
    qint64 value = from.FInt;
    V::EKind kind = i->T ? from.FKind : V::kNull;
    if (i->T) from.FKind = V::kNull;
    Clean(R, R + f->Size);
    // The frames lie side by side, so the caller is the one before. The return address points
    // behind the Call instruction, and ip[-1] is that instruction, whose A names the register for
    // the result. R must be the caller's again before it is used.
    ip = f->Return;
    FFrame = --f;
    R = f->Base;
    K = f->Bound->Constants;
    V& to = R[ip[-1].A];
    if (to.FKind >= kText) to.Release();
    to.FInt = value;
    to.FKind = kind;
    to.FNote = 0;
    NEXT;
}

op_CallHost : {
    SAVE;
    CallHost(*i, R);
    NEXT;
}
op_GetMember : {
    SAVE;
    GetMember(*i, R);
    NEXT;
}
op_SetMember : {
    SAVE;
    SetMember(*i, R);
    NEXT;
}
// A value that holds no object gives False instead of an error.
op_HasMember : {
    SAVE;
    const ScriptVisible* object = R[i->B].Object();
    SetBool(R[i->A], object && MemberAt(i->C, *object));
    NEXT;
}
// The quick way serves one whole index into an array whose element owns nothing. The subtraction
// is done without sign, so an index below Low wraps to a huge number and one comparison covers
// both ends: with Low 1, index 0 gives 2^64 - 1. Everything else goes to GetItem, which receives T
// indexes, lying in a row from C on.
op_GetItem : {
    const V &v = Target(R[i->B]), &index = R[i->C];
    if (LIKELY(v.FKind == V::kArray && index.FKind == kInt && i->T == 1)) {
        const ScriptArray& array = *v.FArray;
        quint64 offset = quint64(index.FInt) - quint64(array.Low);
        if (LIKELY(offset < array.Items.size())) {
            const V& item = array.Items[offset];
            if (LIKELY(item.FKind < kText)) {
                V& to = R[i->A];
                qint64 value = item.FInt; // the array may be what the register holds
                V::EKind kind = item.FKind;
                if (UNLIKELY(to.FKind >= kText)) to.Release();
                to.FInt = value;
                to.FKind = kind;
                NEXT;
            }
        }
    }
    SAVE;
    R[i->A] = GetItem(v, &index, i->T);
    NEXT;
}
// Finds the element like GetItem, but writes in place only if IsOwn holds for the array. The old
// and the new value must both be plain, so that nothing has to be released, and the element type
// must keep the kind of the new one. If one of these fails, SetItem takes over and the value is
// moved to it.
op_SetItem : {
    V &v = Target(R[i->A]), &index = R[i->C], &value = R[i->B];
    if (LIKELY(v.FKind == V::kArray && index.FKind == kInt && i->T == 1)) {
        ScriptArray& array = *v.FArray;
        quint64 offset = quint64(index.FInt) - quint64(array.Low);
        if (LIKELY(offset < array.Items.size() && ScriptOps::IsOwn(v))) {
            V& item = array.Items[offset];
            if (LIKELY(item.FKind < kText && value.FKind < kText && KindsKept(array.Elem) >> value.FKind & 1)) {
                item.FInt = value.FInt;
                item.FKind = value.FKind;
                NEXT;
            }
        }
    }
    SAVE;
    SetItem(v, &index, i->T, std::move(value), false);
    NEXT;
}
op_SetObjectItem : {
    SAVE;
    SetItem(R[i->A], R + i->C, i->T, std::move(R[i->B]), true);
    NEXT;
}
op_List : {
    SAVE;
    MakeList(R + i->A, i->B);
    NEXT;
}
op_Range : {
    SAVE;
    V* first = R + i->A;
    *first = ScriptOps::NewRange(first[0], first[1], *this);
    NEXT;
}
op_NewArray : {
    SAVE;
    MakeArray(R + i->A, i->B, i->T);
    NEXT;
}
// Exchanges the lower bound with the number in B, so B then holds the old bound and a second run
// puts it back. When the two are equal nothing is done, which spares the call to OwnArray. B must
// hold an integer, as its kind is not asked.
op_SwapLow : {
    V& v = Target(R[i->A]);
    if (v.FKind == V::kArray && v.FArray->Low != R[i->B].FInt) {
        SAVE;
        std::swap(ScriptOps::OwnArray(v, *this).Low, R[i->B].FInt);
    }
    NEXT;
}
// The order matters: the list is converted first, then KeepBounds adapts it to the array still in
// the variable, and only then does Take let go of that array.
op_SetBounded : {
    V& to = Target(R[i->A]);
    V& list = R[i->B];
    SAVE;
    ScriptOps::Assign(list, i->T, *this);
    ScriptOps::KeepBounds(list, to, *this);
    Take(to, list);
    NEXT;
}
// With T set a text becomes the code of its first unit, and an empty one 0. With T at zero a
// number becomes a text of one unit, cut to 16 bits, so 65 and 65601 both give 'A'. Other values
// stay as they are.
op_Character : {
    SAVE;
    V& v = R[i->A];
    if (i->T && v.FKind == kText)
        SetInt(v, ScriptOps::TextOf(v).isEmpty() ? 0 : ScriptOps::TextOf(v)[0].unicode());
    else if (!i->T && (v.FKind == kInt || v.FKind == kReal))
        v = QString(QChar(char16_t(ScriptOps::Whole(v, Formats))));
    NEXT;
}
op_ReportValue : {
    SAVE;
    R[i->A] = ReportValue(ScriptOps::TextOf(K[i->D]));
    NEXT;
}

// Notes where to go on after the finally block, then jumps into it. At place 20 the register gets
// 21, and EndFinally returns there. The place is stored as an offset into the code, so that it
// fits into an integer register.
op_Finally : {
    SetInt(R[i->A], ip - FFrame->Bound->Code);
    ip += i->D;
    NEXT;
}
// An integer in A is the place left by Finally. Any other kind means the block was entered because
// of an error, which is now raised again; RaiseAgain must not return, as FInt would then be no
// place in the code.
op_EndFinally : {
    SAVE;
    const V& way = R[i->A];
    if (way.FKind != kInt) RaiseAgain(&way);
    ip = FFrame->Bound->Code + way.FInt;
    NEXT;
}
// Takes two registers in a row: the message in A and the class of the error in the next one.
op_Caught : {
    R[i->A] = V(FError.Text);
    R[i->A + 1] = V(FError.Class);
    NEXT;
}
}
