// The value object of user functions as scripts know it.
#include "design/definitions/model/CustomClase.h"
#include "design/definitions/model/FuncScriptVal.h"
#include "design/definitions/orders/NVOrder.h"
#include "platform/script/ScriptRegistry.h"

namespace {

// Publishes TFuncScriptVal to the script engine by expanding the same value lists that declare its
// members, so a name added to a list reaches scripts without a change here. This template turns a
// C++ type and member name into the declaration text the registry takes: PrType with int becomes
// "PrType: Integer". Functions are declared by hand, as text paired with a member pointer.
template <class T>
QString Declaratie(const char* nume) {
    // A type outside the four named ones is declared as Variant, as PrAllMullionPositions is.
    const char* tip = std::is_same_v<T, int>       ? "Integer"
                      : std::is_same_v<T, double>  ? "Double"
                      : std::is_same_v<T, bool>    ? "Boolean"
                      : std::is_same_v<T, QString> ? "String"
                                                   : "Variant";
    return QLatin1String(nume) + u": "_s + QLatin1String(tip);
}

} // namespace

// Defaults such as ProfilePos = 0 are repeated in the text because a member pointer does not carry
// them.
void TFuncScriptVal::Inregistreaza(ScriptRegistry& Registru) {
    using T = TFuncScriptVal;
    auto& c = Registru.AddClass<T>(u"TFuncScriptVal"_s, u"TObject"_s);
// Registers the setter too, so script writes to the second list raise the _Modif flags. The later
// redefinition passes only a reader, for worked-out values.
#define V(Tip, Nume) c.Property(Declaratie<Tip>(#Nume), &T::Nume, &T::Set##Nume);
    NV_VALORI_SCRIPT(V)
    NV_VALORI_SCRIPT_MODIF(V)
    V(int, WeightGr)
    V(double, KgPerSqm)
#undef V
#define V(Tip, Nume) c.Property(Declaratie<Tip>(#Nume), &T::Nume);
    NV_VALORI_SCRIPT_CALCULATE(V)
    V(bool, OutOpening)
#undef V
    c.Method(u"function SashSteelCode(Index: Integer): String"_s, &T::SashSteelCode)
        .Method(u"function FrameSteelCode(Index: Integer): String"_s, &T::FrameSteelCode)
        .Method(u"function SteelCode(Index: Integer; ProfilePos: Integer = 0): String"_s, &T::SteelCode)
        .Method(u"function GlassTableField(const AFieldN: String): Variant"_s, &T::GlassTableField)
        .Method(u"function HardwareItemQty(ItemCode: String): Double"_s, &T::HardwareItemQty)
        .Method(u"function HardwareItemTypeQty(ItemType: String; OnlyOnTheCallerProfile: Boolean = "
                "False): Double"_s,
                &T::HardwareItemTypeQty)
        .Method(u"function WindowDoorPanel: TNVWindowDoorPanel"_s, &T::WindowDoorPanel)
        .Method(u"function WindowDoor: TNVWindowDoor"_s, &T::WindowDoor)
        .Method(u"function Panel: TNVPanel"_s, &T::Panel)
        .Method(u"function Square: TNVSquare"_s, &T::Square)
        .Method(u"function FrameSide: TNVSide"_s, &T::FrameSide)
        .Method(u"function Side: TNVSide"_s, &T::Side)
        .Method(u"function NVOrder: TNVOrder"_s, &T::NVOrder)
        .Method(u"function PositionsLength: Integer"_s, &T::PositionsLength)
        .Method(u"function Positions(AIndex: Integer): Integer"_s, &T::Positions)
        .Method(u"function PositionsType(AIndex: Integer): Integer"_s, &T::PositionsType);
}
