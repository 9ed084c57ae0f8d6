// The "NV_" functions that reach into a report: pictures from the data container, the drawing of the accessory being
// configured, the report's values.
#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/drawing/Imagini.h"
#include "KSComponents/drawing/VCLCanvasEml.h"
#include "containers/FolderCache.h"
#include "design/bom/scripts/ScriptAccesorii.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/engine/NVEngine.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/reports/script/Functions.h"
#include "platform/base/Cai.h"
#include "platform/base/NVLog.h"
#include "platform/report/frxReport.h"
#include "platform/report/objects/frxImageControl.h"
#include "platform/report/objects/frxPictureView.h"
#include "platform/script/Script.h"

#include <QBuffer>
#include <QFileInfo>

namespace {

using V = ScriptValue;

// Cut to whole pixels, and to what a dialog can hold.
QSize Marimea(const TfrxImageControl& control) {
    // The clamp runs before the conversion, since turning a double outside the range of int into
    // an int is undefined. A width of 120.9 gives 120, -5 gives 0 and 50000 gives 10000.
    return {int(std::clamp(control.Width, 0.0, 10000.0)), int(std::clamp(control.Height, 0.0, 10000.0))};
}

// ---- Pictures from the data container ----

void DinArhiva(TNVEngine& motor, TfrxComponent& obiect, const QString& cale, bool cuMesaj) {
    const TVariabile_NV& variabile = *motor.VarNV();
    // Stays empty when the file is missing or reading it throws. The code below runs all the same,
    // so the object then gets what an empty stream yields.
    QBuffer flux;
    try {
        if (variabile.FccDateCache->FileExistsInSubPath(cale))
            flux.setData(variabile.FccDateCache->OpenFile(cale));
        else if (cuMesaj)
            motor.ShowMessage(u"NV_LoadImage()\r\n%1\r\nFile not found!"_s.arg(cale));
    } catch (const Exception& e) {
        // An Exception from the cache ends in the log, so one unreadable picture does not stop the
        // script. cuMesaj plays no part here: it governs the message for a file that is not there.
        TNVLog::ScrieInLog(u"NV_LoadImage(): "_s + e.Message());
    }
    // The data has to be set before the buffer is opened, because QBuffer refuses setData() while
    // it is open.
    flux.open(QIODevice::ReadOnly);

    if (auto* control = dynamic_cast<TfrxImageControl*>(&obiect)) {
        const QSize marime = Marimea(*control);
        control->SetPicture(
            CreateBitmapFromStream(*variabile.FKSGraphicsGlobal, flux, marime.width(), marime.height()));
    } else if (auto* imagine = dynamic_cast<TfrxPictureView*>(&obiect)) {
        // A link set by an earlier load from disk is dropped, as the picture now comes from the
        // stream.
        imagine->FileLink.clear();
        imagine->LoadPictureFromStream(flux);
        // Missing, unread and zero-byte files all arrive here with size 0. The view then gives up
        // its height, while an image control above keeps its size.
        if (flux.size() == 0) imagine->Height = 0;
    }
}

// The counterpart of DinArhiva for pictures that lie as files on disk. A missing file gives no
// message: an image control receives a null image, a picture view receives "?" as its link.
void DinFolder(TNVEngine& motor, TfrxComponent& obiect, const QString& cale) {
    const QString fisier = CalePeDisc(cale);
    // isFile() is false for a folder, so an empty file name, which leaves cale as the bare folder,
    // counts as missing.
    const bool exista = QFileInfo(fisier).isFile();
    if (auto* control = dynamic_cast<TfrxImageControl*>(&obiect)) {
        const QSize marime = Marimea(*control);
        control->SetPicture(
            exista ? CreateBitmapFromFile(*motor.VarNV()->FKSGraphicsGlobal, fisier, marime.width(), marime.height())
                   : QImage());
    } else if (auto* imagine = dynamic_cast<TfrxPictureView*>(&obiect)) {
        // The view is given the path and not the pixels; nothing is read from the file here.
        imagine->FileLink = exista ? fisier : u"?"_s;
    }
}

// "prim" is the place of the object's name among the arguments; file name and message switch follow it.
V IncarcaImaginea(ScriptCall& c, int prim, const QString& subFolder, QString TCaiNilvo::*folder) {
    const TFunctions& modul = TFunctions::Of(c);
    TfrxComponent* obiect = modul.ParentReport().FindObject(c[prim].ToText());
    // A name that the report doesn't know gives a null pointer, for which both casts are null too.
    // Unknown names and objects of another kind thus end here alike, without a message.
    if (!dynamic_cast<TfrxPictureView*>(obiect) && !dynamic_cast<TfrxImageControl*>(obiect)) return {};

    // Scripts may write either slash. One leading backslash is then cut so that the name can be
    // appended to a folder: "/Accesorii/Maner.jpg" becomes "Accesorii\Maner.jpg", and with
    // subFolder "Images\" the container path is "Images\Accesorii\Maner.jpg".
    QString fisier = c[prim + 1].ToText().replace(u'/', u'\\');
    if (fisier.startsWith(u'\\')) fisier.remove(0, 1);
    TNVEngine& motor = modul.NVEngine();
    // The state of the database decides between the container and the disk. The message switch
    // reaches DinArhiva alone, and an empty file name turns it off.
    if (motor.BazaDeDateBlocata())
        DinArhiva(motor, *obiect, subFolder + fisier, !fisier.isEmpty() && c[prim + 2].ToBool());
    else
        DinFolder(motor, *obiect, motor.VarNV()->Path.*folder + fisier);
    return {};
}

// ---- The accessory being configured ----

// The values that the user has entered stand in the variables of the parameter dialog's script.
std::vector<TNVNameValuePair> ParametriiDinDialog(const TSelectedAcc& ales) {
    // Gathers the names first and reads their values afterwards. ales.frxReport is used unchecked,
    // so the caller must have made sure that the dialog exists, as DrawSelectedAcc does.
    QStringList nume;
    // A null or closed table adds no names, and the five fixed ones below are still read. The loop
    // moves the table's cursor and leaves it at the end.
    if (TDataSet* tabel = ales.cdsParams; tabel && tabel->Active())
        for (tabel->First(); !tabel->Eof(); tabel->Next()) nume.append(tabel->Fields(0).AsString());
    nume += {u"Width"_s, u"Height"_s, u"AccColor"_s, u"AccColorCode"_s, u"DelivOnWnd"_s};

    std::vector<TNVNameValuePair> parametri;
    for (const QString& parametru : nume)
        parametri.push_back({parametru, ales.frxReport->Script().Var(parametru).ToVariant()});
    // This one is not read from the dialog; the drawing script gets it as false.
    parametri.push_back({u"ParamsInit"_s, false});
    return parametri;
}

void DeseneazaAccesoriul(TNVEngine& motor, const TSelectedAcc& ales, TfrxImageControl& control) {
    constexpr int Margine = 5;
    QImage imagine(Marimea(control), QImage::Format_RGB32);
    // A control with no width or no height gives a null image. Nothing is drawn then, and the
    // control keeps the picture it had.
    if (imagine.isNull()) return;

    TVCLCanvasEml suprafata(*motor.VarNV()->FKSGraphicsGlobal, imagine);
    suprafata.ClearBackground(clWindow);
    TScriptAccesorii gazda(motor);
    gazda.FIncadreazaDesenul = true;
    // The margin is taken off on both sides, so an image of 200 by 100 leaves 190 by 90 for the
    // drawing.
    gazda.InitDrawing(&suprafata, 0, 0, Margine, imagine.width() - 2 * Margine, imagine.height() - 2 * Margine);
    const TRezultatScriptAcc rezultat = gazda.Execute({.TipScript = TTipScriptAcc::Desen,
                                                       .ScriptBaza = ales.ScriptDesen,
                                                       .ScriptCommonUnit = ales.ScriptCommonUnit,
                                                       .ScriptParams = ParametriiDinDialog(ales)});
    // The order counts: the drawing is closed, the canvas is written out, and after that the image
    // goes to the control.
    gazda.CloseDrawing();
    suprafata.WriteToCanvas();
    control.SetPicture(imagine);
    // Comes after SetPicture, so whatever a failed script managed to draw is in the control when
    // its error is reported.
    ArataEroareaDesenului(motor, rezultat);
}

V DrawSelectedAcc(ScriptCall& c) {
    TNVEngine& motor = TFunctions::Of(c).NVEngine();
    TSelectedAcc& ales = motor.VarDefO()->SelectedAcc;
    // While the dialog has no report there is nothing to draw on, and the name is just handed to
    // AddDrawTarget. Once there is one, the drawing is made at once, provided that the name
    // belongs to an image control; other names do nothing.
    if (!ales.frxReport)
        ales.AddDrawTarget(c[0].ToText());
    else if (auto* control = dynamic_cast<TfrxImageControl*>(ales.frxReport->FindObject(c[0].ToText())))
        DeseneazaAccesoriul(motor, ales, *control);
    return {};
}

V ValueExists(ScriptCall& c) {
    // Starts out invalid, and a handler that doesn't set it thereby answers no. A report without a
    // handler gives false as well.
    QVariant valoare;
    if (const auto& raspunde = TFunctions::Of(c).ParentReport().OnGetValue) raspunde(c[0].ToText(), valoare);
    return valoare.isValid();
}

} // namespace

void InregistreazaFunctiiImagini(ScriptRegistry& registru) {
    // The default of the message switch stands in this declaration text, and IncarcaImaginea just
    // reads the argument.
    const QString argumente = u"AfrxComponent, AImageFile: String; MessageIfFileDoesNotExist: Boolean = True"_s;
    const QString incarca =
        u" Incarca o imagine in TfrxPictureView sau TfrxImageControl din folder-ul de %1 al bazei de date.\r\n"_s;
    const QString componenta = u"Parametrul '%1' se completeaza cu numele componentei care afiseaza imaginea\r\n"_s;
    // NV_LoadImage has the engine as its first argument, hence place 1 for the object's name,
    // against 0 in NV_LoadImage2. That argument is not read: the engine comes from the call
    // itself. Each subfolder of the container is paired with the path member that stands for it on
    // disk, so the two must be changed together.
    AdaugaFunctii(
        registru, u"Nilvo"_s,
        {{u"function NV_LoadImage(NVEngine, %1)"_s.arg(argumente),
          [](ScriptCall& c) { return IncarcaImaginea(c, 1, u"FastReport\\"_s, &TCaiNilvo::sFastReport_Path); },
          incarca.arg(u"rapoarte"_s) + u"Parametrul NVEngine se completeaza intotdeuna cu <NVEngine>\r\n"_s +
              componenta.arg(u"AfrxComponent"_s) + u"Ex. NV_LoadImage(<NVEngine>, 'frxPictureView1', 'Sigla.jpg')"_s},
         {u"function NV_LoadImage2(%1)"_s.arg(argumente),
          [](ScriptCall& c) { return IncarcaImaginea(c, 0, u"Images\\"_s, &TCaiNilvo::sDateImgPath); },
          incarca.arg(u"imagini"_s) + componenta.arg(u"AfrxComponent"_s) +
              u"Ex. NV_LoadImage2('frxPictureView1', 'Accesorii\\Maner.jpg')"_s},
         {u"function NV_ValueExists(ValueName: String): Boolean"_s, ValueExists, {}}});
    AdaugaFunctii(registru, u"NilvoAcc"_s,
                  {{u"procedure NV_DrawSelectedAcc(AfrxImageControl: String)"_s, DrawSelectedAcc,
                    u" Incarca in AfrxImageControl un desen al accesoriului la care se introduc parametrii.\r\n"_s +
                        componenta.arg(u"AfrxImageControl"_s) + u"Ex. NV_DrawSelectedAcc('Image1')"_s}});
}
