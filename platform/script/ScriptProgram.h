// A compiled script: code for the register machine with everything that it needs. Never changes once made, so scripts of
// several threads share one.
//
// A frame is a row of registers: parameters, locals, then temporaries. The main blocks and the computation of first
// values run in a frame whose first registers are the program's globals.
#pragma once

#include "platform/script/ScriptFunction.h"
#include "platform/script/ScriptTree.h"

#include <memory>

// R: register, K: constant, T: the small operand, mostly the ScriptConv of what is assigned; D: B and C as one number.
// Jumps go D instructions on from the next one. "+" marks instructions whose jump or operands stand in those after them.
#define SCRIPT_OPS(X)                                                                                                  \
    X(Move)         /* R[A] = R[B] */                                                                                  \
    X(Take)         /* R[A] = R[B], which is a temporary and loses its value */                                        \
    X(Load)         /* R[A] = K[D] */                                                                                  \
    X(LendConstant) /* R[A] = K[D] for the call of a host function that comes next */                                  \
    X(LendVariable) /* R[A] = R[B] for the call of a function of the language */                                       \
    X(Convert)      /* R[A] as T */                                                                                    \
    X(First)        /* R[A] ... = K[B] ..., C of them: first values of locals */                                       \
    X(GetGlobal)    /* R[A] = global D */                                                                              \
    X(SetGlobal)    /* global D = R[A], taken */                                                                       \
    X(GetHost)      /* R[A] = registered variable D */                                                                 \
    X(SetHost)                                                                                                         \
    X(GetOuter)     /* R[A] = register B of the routine T levels out */                                                \
    X(SetOuter)     /* C: the conversion */                                                                            \
    X(GetReference) /* R[A] = the variable that R[B] stands for */                                                     \
    X(SetReference) /* the variable that R[A] stands for = R[B], taken */                                              \
    X(ReferLocal)   /* R[A] stands for R[B] */                                                                         \
    X(ReferGlobal)  /* ... for global D */                                                                             \
    X(ReferHost)                                                                                                       \
    X(ReferOuter) /* as GetOuter; C: the conversion */                                                                 \
    X(Add)        /* R[A] = R[B] + R[C] */                                                                             \
    X(AddK)       /* R[A] = R[B] + K[C] */                                                                             \
    X(Subtract)                                                                                                        \
    X(SubtractK)                                                                                                       \
    X(Multiply)                                                                                                        \
    X(MultiplyK)                                                                                                       \
    X(Divide)                                                                                                          \
    X(DivideK)                                                                                                         \
    X(DivideWhole)                                                                                                     \
    X(DivideWholeK)                                                                                                    \
    X(Modulo)                                                                                                          \
    X(ModuloK)                                                                                                         \
    X(ShiftLeft)                                                                                                       \
    X(ShiftRight)                                                                                                      \
    X(And)                                                                                                             \
    X(Or)                                                                                                              \
    X(Xor)                                                                                                             \
    X(Not) /* R[A] = not R[B] */                                                                                       \
    X(Negate)                                                                                                          \
    X(Concat)  /* + R[A] = the sum of T operands, each in an instruction after this one: R[A], with T K[D]. */         \
               /* B 1: R[A] stands for the variable that comes first and gets the sum; 2: the first is taken */        \
    X(Compare) /* R[A] = R[B] relation T R[C] */                                                                       \
    X(In)      /* R[A] = R[B] in R[C] */                                                                               \
    X(Is)      /* R[A] = R[B] is the class named K[C] */                                                               \
    X(Jump)                                                                                                            \
    X(Loop)     /* a jump back, counted against the limits */                                                          \
    X(JumpTrue) /* when R[A] holds */                                                                                  \
    X(JumpFalse)                                                                                                       \
    X(Skip)      /* when R[A] alone decides "and" (T 0) or "or" (T 1): R[A] is the result */                           \
    X(JumpEqual) /* + when (R[A] = R[B]) == T */                                                                       \
    X(JumpLess)                                                                                                        \
    X(JumpLessEqual)                                                                                                   \
    X(JumpEqualK) /* + with K[B] */                                                                                    \
    X(JumpLessK)                                                                                                       \
    X(JumpLessEqualK)                                                                                                  \
    X(JumpGreaterK)                                                                                                    \
    X(JumpGreaterEqualK)                                                                                               \
    X(ForPrepare) /* + R[A], R[B] become whole numbers; jumps when there is no turn. T: downto */                      \
    X(ForLoop)    /* + next R[A]; jumps back while it is not past R[B] */                                              \
    X(Call)       /* routine D, arguments from R[A] on, the result in R[A]; T: 0 or levels to its surroundings + 1 */  \
    X(Return)     /* R[A] when T */                                                                                    \
    X(CallHost)   /* function B with C arguments from R[A] on, the result in R[A] */                                   \
    X(GetMember)  /* member B of object R[A], C arguments behind it, the result in R[A]. T: a call, no index */        \
    X(SetMember)  /* ... the new value behind the arguments. T: nothing happens when it is read-only */                \
    X(HasMember)  /* R[A] = object R[B] has member C */                                                                \
    X(GetItem)    /* R[A] = R[B][T indexes from R[C] on] */                                                            \
    X(SetItem)    /* R[A][T indexes from R[C] on] = R[B], taken */                                                     \
    X(SetObjectItem) /* the same for a temporary: nothing but an object keeps what it is given */                      \
    X(List)          /* R[A] = [B items from R[A] on] */                                                               \
    X(Range)         /* R[A] = R[A] .. R[A + 1] */                                                                     \
    X(NewArray)      /* R[A] = array of B dimensions, bounds from R[A] on, elements as T */                            \
    X(SwapLow)       /* the first index of array R[A] and the number R[B] change places */                             \
    X(SetBounded)  /* the variable that R[A] stands for = R[B], taken, within the bounds that it has; T: as others */  \
    X(Character)   /* R[A], when a number, becomes the character of that code; T: a character becomes its code */      \
    X(ReportValue) /* R[A] = the value behind <K[D]> */                                                                \
    X(Finally)     /* runs the part at D and comes back; R[A] keeps the way */                                         \
    X(EndFinally)  /* back to where R[A] tells, or on with the error */                                                \
    X(Caught)      /* R[A], R[A + 1] = message and class of the error last caught */

enum ScriptOp : quint8 {
#define SCRIPT_OP(name) op##name,
    SCRIPT_OPS(SCRIPT_OP)
#undef SCRIPT_OP
};

struct ScriptIns {
    ScriptOp Op;
    quint8 T;
    quint16 A;
    union {
        struct {
            quint16 B, C;
        };
        qint32 D;
    };
};
static_assert(sizeof(ScriptIns) == 8);

enum ScriptRelation : quint8 { rEqual, rNotEqual, rLess, rLessEqual, rGreater, rGreaterEqual };

struct ScriptRoutineCode {
    QString Name;
    int Unit = 0; // in Sources
    int Entry = 0;
    int Size = 0;    // registers of its frame
    int Level = 0;   // routines around it
    int Result = -1; // register
    bool Function = false;
    ScriptTypeInfo Type; // of the result
    struct TParam {
        QString Name;
        ScriptTypeInfo Type;
        quint16 Kept;
        bool ByRef;
        int Constant = -1, Global = -1; // the default
    };
    std::vector<TParam> Params;
    int Required = 0;
};

struct ScriptProgram {
    std::vector<ScriptSource> Sources; // the main text, then its units
    std::vector<ScriptIns> Code;
    std::vector<int> Places; // in the sources, for each instruction
    std::vector<ScriptValue> Constants;
    std::vector<ScriptRoutineCode> Routines;

    // What it needs from the script that it is bound to.
    struct TImport {
        QString Class, Name; // Class: of a constructor
    };
    std::vector<TImport> Functions;
    std::vector<QString> Variables;
    std::vector<QString> Members; // one for each place that uses one

    struct TGlobal {
        QString Name;
        ScriptTypeInfo Type;
        bool Const;
    };
    std::vector<TGlobal> Globals;
    struct TName {
        enum EKind : quint8 { Global, Constant, Routine } Kind;
        int Index;
    };
    std::vector<ScriptNameMap<TName>> Names; // for each source
    std::vector<int> UnitsInOrder;           // sources as names are sought after the main text's own

    struct TTry { // inner ones first
        int From, To, Handler;
        quint16 Register;
        bool Finally;
    };
    std::vector<TTry> Tries;

    int Init = 0, Main = -1; // entries: first values; main blocks
    int MainSize = 0;        // registers of their frame
    QStringList Warnings;
    qint64 Bytes = 0;

    const ScriptSource& SourceAt(int place) const;
    const TName* Find(QStringView name) const;
};
