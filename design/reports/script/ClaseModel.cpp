// The window model and the table in memory as scripts see them: classes with English member names.
// A declared result type converts nothing: "GlassWidth: Integer" gives 712.5, "HasOption: Integer" a truth value.
#include "KSComponents/data/KSClientDataSet.h"
#include "design/definitions/model/CustomClase.h"
#include "design/definitions/model/FuncScriptVal.h"
#include "design/definitions/orders/NVOrder.h"
#include "design/reports/script/Functions.h"
#include "platform/script/ScriptRegistry.h"

namespace {

// Parents come before the classes that name them. Two script names stand for the one C++ type
// TClientDataSet, so a script may declare its variable with either. TKSClientDataSet adds just the
// two procedures and has the rest from its parents.
void DeclaraTabelele(ScriptRegistry& registru) {
    registru.AddClass<TClientDataSet>(u"TCustomClientDataSet"_s, u"TDataSet"_s);
    registru.AddClass<TClientDataSet>(u"TClientDataSet"_s, u"TCustomClientDataSet"_s);
    registru.AddClass<TKSClientDataSet>(u"TKSClientDataSet"_s, u"TClientDataSet"_s)
        .Method(u"procedure EmptyDataSet"_s, &TKSClientDataSet::EmptyDataSet)
        .Method(u"procedure CreateDataSet"_s, &TKSClientDataSet::CreateDataSet);
}

// Each overload of Declara fills one class and is chosen by the type of its argument.
// DeclaraMembrii calls them from a template, so a new overload has to stand above that template to
// be found.
void Declara(ScriptClass<TNVSide>& clasa) {
    clasa.Method(u"function Length: Double"_s, &TNVSide::Length)
        .Property(u"Angle: Double"_s, &TNVSide::Angle)
        .Property(u"Angle2: Double"_s, &TNVSide::Angle2)
        .Property(u"LeftSide: TNVSide"_s, &TNVSide::LeftSide)
        .Property(u"RightSide: TNVSide"_s, &TNVSide::RightSide);
}

// Squares are the crossing point of the model: from one, a script reaches its neighbours, its
// frames, the square around it and its window. The result types in these declarations are script
// class names, so they have to match the names given to AddClass letter for letter.
void Declara(ScriptClass<TNVSquare>& clasa) {
    using T = TNVSquare;
    // The four profile codes are properties here but functions in TNVFrame, so the two lists
    // cannot simply be copied from each other. LightWidth and LightHeight are bound to
    // Lumina_Width and Lumina_Height.
    clasa.Property(u"GlassThickness: Integer"_s, &T::GlassThickness)
        .Property(u"GlassName: String"_s, &T::GlassName)
        .Property(u"GlassType: Integer"_s, &T::GlassType)
        .Property(u"OpeningType: String"_s, &T::OpeningType)
        .Property(u"OpeningMark: String"_s, &T::OpeningMark)
        .Property(u"OpeningSet: String"_s, &T::OpeningSet)
        .Property(u"LeftPrCode: String"_s, &T::LeftPrCode)
        .Property(u"RightPrCode: String"_s, &T::RightPrCode)
        .Property(u"TopPrCode: String"_s, &T::TopPrCode)
        .Property(u"BottomPrCode: String"_s, &T::BottomPrCode)
        .Method(u"function LeftTopSquare: TNVSquare"_s, &T::LeftTopSquare)
        .Method(u"function LeftBottomSquare: TNVSquare"_s, &T::LeftBottomSquare)
        .Method(u"function RightTopSquare: TNVSquare"_s, &T::RightTopSquare)
        .Method(u"function RightBottomSquare: TNVSquare"_s, &T::RightBottomSquare)
        .Method(u"function InternalWidth: Integer"_s, &T::InternalWidth)
        .Method(u"function InternalHeight: Integer"_s, &T::InternalHeight)
        .Method(u"function LightWidth: Integer"_s, &T::Lumina_Width)
        .Method(u"function LightHeight: Integer"_s, &T::Lumina_Height)
        .Method(u"function GlassWidth: Integer"_s, &T::GlassWidth)
        .Method(u"function GlassHeight: Integer"_s, &T::GlassHeight)
        .Method(u"function GlassWeightGramPerSqm: Integer"_s, &T::GlassWeightGramPerSqm)
        .Method(u"function NumberOfMullions: Integer"_s, &T::NumberOfMullions)
        .Method(u"function NumberOfFalseMullions: Integer"_s, &T::NumberOfFalseMullions)
        .Method(u"function SashBarsIntColour: String"_s, &T::SashBarsIntColour)
        .Method(u"function SashBarsIntColourCode: String"_s, &T::SashBarsIntColourCode)
        .Method(u"function SashBarsIntColourCategory: String"_s, &T::SashBarsIntColourCategory)
        .Method(u"function SashBarsExtColour: String"_s, &T::SashBarsExtColour)
        .Method(u"function SashBarsExtColourCode: String"_s, &T::SashBarsExtColourCode)
        .Method(u"function SashBarsExtColourCategory: String"_s, &T::SashBarsExtColourCategory)
        .Method(u"function Frame: TNVFrame"_s, &T::Frame)
        .Method(u"function ParentFrame: TNVFrame"_s, &T::ParentFrame)
        .Method(u"function BaseParentFrame: TNVFrame"_s, &T::BaseParentFrame)
        .Method(u"function ParentSquare: TNVSquare"_s, &T::ParentSquare)
        .Method(u"function ParentWindow: TNVWindowDoor"_s, &T::ParentWindow);
}

// The counterpart of TNVSquare: ParentSquare and Square lead from a frame back to squares, and
// from there Frame and ParentFrame lead to frames again.
void Declara(ScriptClass<TNVFrame>& clasa) {
    using T = TNVFrame;
    clasa.Property(u"HasArch: Boolean"_s, &T::HasArch)
        .Method(u"function Width: Double"_s, &T::Width)
        .Method(u"function Height: Double"_s, &T::Height)
        .Method(u"function LeftPrCode: String"_s, &T::LeftPrCode)
        .Method(u"function RightPrCode: String"_s, &T::RightPrCode)
        .Method(u"function TopPrCode: String"_s, &T::TopPrCode)
        .Method(u"function BottomPrCode: String"_s, &T::BottomPrCode)
        .Method(u"function IsRectangle: Boolean"_s, &T::IsRectangle)
        .Method(u"function ParentSquare: TNVSquare"_s, &T::ParentSquare)
        .Method(u"function Square: TNVSquare"_s, &T::Square);
}

// The script parent of TNVWindowDoor and TNVPanel, so what is declared here can be used on both
// and need not be repeated in their lists.
void Declara(ScriptClass<TNVWindowDoorPanel>& clasa) {
    using T = TNVWindowDoorPanel;
    // Width and Height are the only members in these lists with a setter; a script that assigns
    // them changes the model object itself through SetWidth or SetHeight.
    clasa.Property(u"Width: Double"_s, &T::Width, &T::SetWidth)
        .Property(u"Height: Double"_s, &T::Height, &T::SetHeight)
        .Property(u"TotalWidth: Double"_s, &T::TotalWidth)
        .Property(u"TotalHeight: Double"_s, &T::TotalHeight)
        .Property(u"FrameCodeList: String"_s, &T::FrameCodeList)
        .Property(u"DowelInstallationType: String"_s, &T::TipMontaj_Dibluri)
        .Method(u"function SquaresWithGlass(Index: Integer): TNVSquare"_s, &T::SquaresWithGlass)
        .Method(u"function SquaresWithGlassCount: Integer"_s, &T::SquaresWithGlassCount);
}

// Adds to the members of TNVWindowDoorPanel the lists of all frames and squares, each as an
// indexed function with its count, for loops in scripts.
void Declara(ScriptClass<TNVWindowDoor>& clasa) {
    using T = TNVWindowDoor;
    // Number is bound to Pozitie: scripts rely on the English name, so the C++ member can be
    // renamed without touching a template.
    clasa.Property(u"Number: Integer"_s, &T::Pozitie)
        .Method(u"function Frames(Index: Integer): TNVFrame"_s, &T::Frames)
        .Method(u"function FramesCount: Integer"_s, &T::FramesCount)
        .Method(u"function Squares(Index: Integer): TNVSquare"_s, &T::Squares)
        .Method(u"function SquaresCount: Integer"_s, &T::SquaresCount)
        .Method(u"function DesiredCornerCoupling: Integer"_s, &T::DesiredCornerCoupling)
        .Method(u"function CornerCoupling: Integer"_s,
                [](ScriptCall& c) { return ScriptValue(ScriptClass<T>::Self(c).TipImbColt()); })
        .Method(u"function HasOption(AOptionCode: String): Integer"_s, &T::HasOption);
}

// A panel hands out its windows as TNVWindowDoor, so a script can go on from there to frames and
// squares.
void Declara(ScriptClass<TNVPanel>& clasa) {
    using T = TNVPanel;
    clasa
        .Method(u"function HasAdditionalProfilesWithWeldingOnFrame: Boolean"_s,
                &T::HasAdditionalProfilesWithWeldingOnFrame)
        .Method(u"function Windows(AIndex: Integer): TNVWindowDoor"_s, &T::Windows)
        .Method(u"function WindowsCount: Integer"_s, &T::WindowsCount);
}

// Stands apart from the rest: none of the other classes in this list returns an order, so a script
// has to be given one by another way.
void Declara(ScriptClass<TNVOrder>& clasa) {
    // GlobalValuesValue takes the code as a text and is the only member here with an argument.
    clasa.Property(u"InternalCode: String"_s, &TNVOrder::InternalCode)
        .Property(u"InternalCode2: String"_s, &TNVOrder::InternalCode2)
        .Property(u"WindowsDoorsTotalQty: Integer"_s, &TNVOrder::WindowsDoorsTotalQty)
        .Method(u"function GlobalValuesValue(ACode: String): Double"_s, &TNVOrder::GlobalValuesValue);
}

// The classes name one another, so all are registered before the first gets its members.
void DeclaraMembrii(auto&... clase) { (Declara(clase), ...); }

} // namespace

// Registers in three steps: the tables, the model's classes with their members, and the functions
// of TFuncScriptVal. A new class needs both an overload of Declara and an AddClass among the
// arguments below.
void InregistreazaClaseModel(ScriptRegistry& registru) {
    DeclaraTabelele(registru);
    // Registered ahead of the others because two of them name it as their parent. C++ does not fix
    // the order in which arguments are evaluated, so inside the call below it could come too late.
    auto& pozitie = registru.AddClass<TNVWindowDoorPanel>(u"TNVWindowDoorPanel"_s, u"TObjComanda"_s);
    // All arguments are evaluated before the function's body runs, which is what registers every
    // class before any member is declared. The members then follow from left to right, so the
    // parent gets its own before TNVWindowDoor and TNVPanel. The references must stay valid while
    // further classes are added.
    DeclaraMembrii(registru.AddClass<TNVSide>(u"TNVSide"_s, u"TObject"_s),
                   registru.AddClass<TNVSquare>(u"TNVSquare"_s, u"TObject"_s),
                   registru.AddClass<TNVFrame>(u"TNVFrame"_s, u"TObject"_s), pozitie,
                   registru.AddClass<TNVWindowDoor>(u"TNVWindowDoor"_s, pozitie.Name()),
                   registru.AddClass<TNVPanel>(u"TNVPanel"_s, pozitie.Name()),
                   registru.AddClass<TNVOrder>(u"TNVOrder"_s, u"TObject"_s));
    // Runs when the model's classes are complete, members included.
    TFuncScriptVal::Inregistreaza(registru);
}
