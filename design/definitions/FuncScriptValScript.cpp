// The value object of user functions as scripts know it.
#include "design/definitions/CustomClase.h"
#include "design/definitions/FuncScriptVal.h"
#include "design/definitions/NVOrder.h"
#include "platform/script/ScriptRegistry.h"

namespace {

// Publishes TFuncScriptVal to the script engine, as a class that descends from TObject on the
// script side. Inregistreaza runs the value lists through the macro V, which is defined twice:
// first for properties with a getter and a setter, then for those with a getter alone. Declaratie
// turns the C++ type and name of a property into the declaration text given to the registry, while
// functions carry declarations written out by hand that must agree with their C++ members.
template <class T>
QString Declaratie(const char* nume) {
    // The match is on the exact type, so anything outside these four, float for instance, is
    // declared as Variant.
    const char* tip = std::is_same_v<T, int>       ? "Integer"
                      : std::is_same_v<T, double>  ? "Double"
                      : std::is_same_v<T, bool>    ? "Boolean"
                      : std::is_same_v<T, QString> ? "String"
                                                   : "Variant";
    return QLatin1String(nume) + QLatin1String(": ") + QLatin1String(tip);
}

} // namespace

void TFuncScriptVal::Inregistreaza(ScriptRegistry& Registru) {
    using T = TFuncScriptVal;
    auto& c = Registru.AddClass<T>(QStringLiteral("TFuncScriptVal"), QStringLiteral("TObject"));
// The name serves three times: as script name, as getter and, behind Set, as setter. V(double,
// KgPerSqm) binds KgPerSqm and SetKgPerSqm under "KgPerSqm: Double", so a listed name without both
// members does not compile.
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
    c.Method(QStringLiteral("function SashSteelCode(Index: Integer): String"), &T::SashSteelCode)
        .Method(QStringLiteral("function FrameSteelCode(Index: Integer): String"), &T::FrameSteelCode)
        .Method(QStringLiteral("function SteelCode(Index: Integer; ProfilePos: Integer = 0): String"), &T::SteelCode)
        .Method(QStringLiteral("function GlassTableField(const AFieldN: String): Variant"), &T::GlassTableField)
        .Method(QStringLiteral("function HardwareItemQty(ItemCode: String): Double"), &T::HardwareItemQty)
        .Method(QStringLiteral("function HardwareItemTypeQty(ItemType: String; OnlyOnTheCallerProfile: Boolean = "
                               "False): Double"),
                &T::HardwareItemTypeQty)
        .Method(QStringLiteral("function WindowDoorPanel: TNVWindowDoorPanel"), &T::WindowDoorPanel)
        .Method(QStringLiteral("function WindowDoor: TNVWindowDoor"), &T::WindowDoor)
        .Method(QStringLiteral("function Panel: TNVPanel"), &T::Panel)
        .Method(QStringLiteral("function Square: TNVSquare"), &T::Square)
        .Method(QStringLiteral("function FrameSide: TNVSide"), &T::FrameSide)
        .Method(QStringLiteral("function Side: TNVSide"), &T::Side)
        .Method(QStringLiteral("function NVOrder: TNVOrder"), &T::NVOrder)
        .Method(QStringLiteral("function PositionsLength: Integer"), &T::PositionsLength)
        .Method(QStringLiteral("function Positions(AIndex: Integer): Integer"), &T::Positions)
        .Method(QStringLiteral("function PositionsType(AIndex: Integer): Integer"), &T::PositionsType);
}
