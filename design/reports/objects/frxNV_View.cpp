// The shared parts of the own report objects, and their registration.
#include "design/reports/objects/frxNV_View.h"

#include "design/definitions/engine/Variabile_NV.h"
#include "design/engine/NVEngine.h"
#include "design/reports/objects/frxNV_Bare.h"
#include "design/reports/objects/frxNV_Elemente.h"
#include "design/reports/objects/frxNV_Imagini.h"
#include "design/reports/objects/frxNV_ObjImage.h"
#include "platform/base/Exception.h"
#include "platform/base/Formate.h"
#include "platform/data/Field.h"
#include "platform/report/frxReport.h"

#include <QPainter>
#include <mutex>

namespace {

// Gives the report objects what they share: registration, a canvas set to the painter's
// resolution, the link to the engine and the reading of data fields. Objects are remembered as
// handle numbers in text and looked up again at each use, so one that is gone is noticed instead
// of being reached through an old pointer. Empty text means no object, while text that is not a
// number throws. Leaga has to succeed before the engine's pointers are used.
ScriptVisible* DupaNumar(const QString& text) {
    if (text.isEmpty()) return nullptr;
    const std::optional<qint64> numar = TextInIntreg64(text);
    if (!numar) throw EConvertError(u"'%1' is not a valid integer value"_s.arg(text));
    return ScriptVisible::OfHandle(quint64(*numar));
}

void Diagonale(TVCLCanvasEml& suprafata, const QRect& cutie) {
    const int dreapta = cutie.x() + cutie.width(), jos = cutie.y() + cutie.height();
    suprafata.Line(cutie.x(), cutie.y(), dreapta, jos);
    suprafata.Line(cutie.x(), jos, dreapta, cutie.y());
}

} // namespace

void InregistreazaObiecteRaport() {
    // However often and from whatever thread this is called, the classes are registered once.
    static std::once_flag inregistrat;
    std::call_once(inregistrat, [] {
        for (const auto clasa :
             {TfrxNV_ObjImage::StaticClass, TfrxNV_GlassShape::StaticClass, TfrxNV_DesenFalt::StaticClass,
              TfrxNV_GlassGBar::StaticClass, TfrxNV_JoinPos::StaticClass, TfrxNV_ProfileOpti::StaticClass,
              TfrxNV_BMPImage::StaticClass, TfrxNV_DbImage::StaticClass, TfrxNV_AccImage::StaticClass})
            frxRegister(clasa());
    });
}

// ---- The canvas ----

TSuprafataRaport::TSuprafataRaport(TNVEngine& motor, QPainter& painter, const QRect& cutie, double scaraFont)
    : TVCLCanvasEml(*motor.VarNV()->FKSGraphicsGlobal, painter, cutie) {
    const int DPI = painter.device()->logicalDpiX();
    // A device that reports no resolution is taken as 96 DPI, which also keeps MarimeFont from
    // dividing by zero.
    SetCanvasDPI(DPI > 0 ? DPI : 96);
    FFontScale = float(scaraFont);
}

void TSuprafataRaport::DeseneazaLipsa() {
    const QRect cutie = Rect();
    FKSPen.SetColor(clGray);
    FKSPen.SetStyle(psSolid);
    FKSBrush.SetStyle(bsClear);
    Rectangle(cutie.x(), cutie.y(), cutie.x() + cutie.width(), cutie.y() + cutie.height());
    Diagonale(*this, cutie);
}

void TSuprafataRaport::DeseneazaSubstitut() {
    const QRect cutie = Rect();
    FKSPen.SetColor(clSilver);
    FKSPen.SetStyle(psDash);
    FKSBrush.SetStyle(bsClear);
    Rectangle(cutie.x(), cutie.y(), cutie.x() + cutie.width() + 1, cutie.y() + cutie.height() + 1);
    // Only the frame is dashed; the pen has to be solid again before the diagonals.
    FKSPen.SetStyle(psSolid);
    Diagonale(*this, cutie);
}

int TSuprafataRaport::MarimeFont(int puncte, int DPI) const {
    // Converts a size between resolutions: 12 at 96 DPI on a canvas of 600 DPI gives 1.92, so 2.
    // The result is at least 1, and the cast avoids whole-number division.
    return std::max(frxRound(double(puncte) * DPI / FCanvasDPI), 1);
}

// ---- The engine ----

bool TLegaturaMotor::Leaga(TfrxReport* raport) {
    // Without a report the number stored earlier is used, so an object can bind again from its own
    // property.
    if (raport) Int_AdrNVEngine = raport->GetValue(u"NVEngine"_s).toString();
    FNVEng = dynamic_cast<TNVEngine*>(DupaNumar(Int_AdrNVEngine));
    FDefRapoarte = FNVEng ? FNVEng->DefRapoarte() : nullptr;
    // True only when the number led to an engine and that engine has report definitions.
    return FDefRapoarte;
}

void TLegaturaMotor::TineMinte(const ScriptVisible* obiect) {
    // Null is kept as empty text, which Amintit returns as null without throwing.
    Int_AdrObiect = obiect ? QString::number(obiect->ScriptHandle()) : QString();
}

const ScriptVisible* TLegaturaMotor::Amintit(const QString& numeObiect) const {
    const ScriptVisible* obiect = DupaNumar(Int_AdrObiect);
    // A number that no longer finds its object is an error, unlike empty text, where nothing was
    // remembered.
    if (!obiect && !Int_AdrObiect.isEmpty())
        throw EDoNotSendException(numeObiect + u": the order has changed since the report was prepared"_s);
    return obiect;
}

// ---- Attributes and fields ----

QString AtributeInterne(const TfrxComponent& obiect) {
    QString text;
    // Properties are chosen by name alone, so a value is written out here only if its property
    // name starts with Int_.
    for (const TfrxProp& prop : obiect.Class().Props)
        if (prop.Name.startsWith(u"Int_"_s)) text += frxAttr(prop.Name, prop.Get(obiect));
    return text;
}

bool EsteCampText(const TField& camp) { return KindOf(camp.DataType()) == ckText; }

bool EsteCampNumeric(const TField& camp) {
    const TFieldType tip = camp.DataType();
    // Booleans and dates are ruled out separately, so neither can pass as an index.
    return (KindOf(tip) == ckWhole || KindOf(tip) == ckReal) && tip != ftBoolean && !IsDateType(tip);
}

QString TextulCampului(const TfrxView& obiect) {
    const TField* camp = obiect.Field();
    // No field and a field of another type both give empty text, which IndexGasit refuses as a
    // locator.
    return camp && EsteCampText(*camp) ? camp->AsString() : QString();
}

std::optional<int> NumarulCampului(const TfrxView& obiect) {
    const TField* camp = obiect.Field();
    // An empty optional keeps "no number" apart from 0, which is a valid index.
    return camp && EsteCampNumeric(*camp) ? std::optional(camp->AsInteger()) : std::nullopt;
}
