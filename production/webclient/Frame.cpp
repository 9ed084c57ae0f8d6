// The small frames: pictures, tables, texts, the window's code, the optimisation report. Documents and tracking have files of
// their own.
#include "production/webclient/Frame.h"

#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/files/Fisiere.h"
#include "platform/sql/SqlQuery.h"
#include "platform/web/WebGrid.h"
#include "production/clientcore/ConfigClientSrv.h"
#include "production/clientcore/ModulDateTalvikClient.h"
#include "production/clientcore/TabeleAfisate.h"
#include "production/webclient/FormaXML.h"
#include "production/webclient/FrameDocument.h"
#include "production/webclient/FrameUrmarire.h"
#include "production/webclient/MainModule.h"

#include <QFile>

namespace ClientSrv {

// Gives the leaves of the main page's layout their views, from pictures and tables to editable
// texts, and picks the right one by panel number. Each frame binds its page events to calls on the
// data module and publishes results as named values of its template. New results arrive through
// the three notifications: the reset clears, a found element fills, and the call after every code
// serves frames that must also follow failures. The session and its data module are held by
// reference and must outlive the frame.
TFrame::TFrame(TWebPage& pagina, TUniMainModule& sesiune, const QString& nume)
    : TWebPart(pagina, nume), FSesiune(sesiune), FdmTalvikC(sesiune.dmTalvikC()) {}

namespace {

// The element's first picture.
class TFrameImg1 : public TFrame {
public:
    // The name is a parameter so that the derived frame can use this drawing code with a template
    // of its own.
    TFrameImg1(TWebPage& pagina, TUniMainModule& sesiune, const QString& nume = u"img1"_s)
        : TFrame(pagina, sesiune, nume) {
        // The picture is made for the panel's size, so a new size loads and converts the current
        // one again.
        On(u"size"_s, [this](const QJsonObject& args) {
            FMarime = TMarimeInPagina::Din(args);
            Refresh();
        });
    }
    void ElementGasit() override { SetNrImgCurenta(0); }

protected:
    // Both the page's mark and the picture follow from this one number, so changes of picture go
    // through here.
    void SetNrImgCurenta(int nr) { // -1: none
        FNrImgCurenta = nr;
        Set(u"ales"_s, nr);
        Refresh();
    }

private:
    // A negative number and a missing stream end the same way: empty bytes are passed on, and the
    // page's previous picture is replaced.
    void Refresh() {
        const std::unique_ptr<QIODevice> imagine =
            FNrImgCurenta < 0 ? nullptr : FdmTalvikC.CreateBlobStreamImagine(FNrImgCurenta);
        Set(u"imagine"_s,
            AdresaImagineStocata(imagine ? imagine->readAll() : QByteArray(), FMarime.Pixeli(FMarime.Latime),
                                 FMarime.Pixeli(FMarime.Inaltime), TNVBorder::Create(2)));
    }

    TMarimeInPagina FMarime;
    int FNrImgCurenta = -1;
};

// One of the four pictures after it.
class TFrameImg2 : public TFrameImg1 {
public:
    // It starts at picture 1, because number 0 belongs to the other picture frame.
    TFrameImg2(TWebPage& pagina, TUniMainModule& sesiune) : TFrameImg1(pagina, sesiune, u"img2"_s) {
        // The page's index is passed on unchanged, so it counts over all of the element's
        // pictures: 1 is the first one here.
        On(u"alege"_s, [this](const QJsonObject& args) { SetNrImgCurenta(args[u"index"_s].toInt()); });
    }
    void ElementGasit() override { SetNrImgCurenta(1); }
    // Unlike its base, which keeps the old picture until the next element, this frame empties
    // itself before each new result.
    void Reseteaza() override { SetNrImgCurenta(-1); }
};

// What tells the six frames of one grid apart.
struct TFelTabel {
    QString Nume; // of the frame; with "dbg" before it, of its grid and of the cookie of its columns
    // Gives the data set to show and may first select something in the data module. It runs each
    // time the table is shown, and being a plain function pointer it takes only lambdas without
    // captures.
    TDataSet* (*Deschide)(TDataModuleTalvikClient&);
    bool Sortabil = true;
    bool SeInchide = true;      // before a new result
    bool DupaOriceCod = false;  // it is shown then, not only with an element
    bool CookiePeTabel = false; // each of the profile's tables has columns of its own
};

const TFelTabel Tabel{.Nume = u"Tabel"_s,
                      .Deschide =
                          [](TDataModuleTalvikClient& dm) {
                              // Each showing goes back to the profile's first table, which has to
                              // be selected before its data set is asked for.
                              dm.TabeleAfisate()->SetIndexTabel(0);
                              return dm.TabeleAfisate()->dsTabel().DataSet();
                          },
                      .CookiePeTabel = true};
const TFelTabel TabelTermFer{
    u"TabelTermFer"_s, [](TDataModuleTalvikClient& dm) { return dm.TabeleAfisate()->dsTabelTermFer().DataSet(); }};
// The return type is spelled out so that the lambda matches the function pointer's type exactly,
// whatever more specific pointer the query member holds.
const TFelTabel TabBuffer{u"TabBuffer"_s,
                          [](TDataModuleTalvikClient& dm) -> TDataSet* { return dm.uqBufferFerIntrePosturi.get(); }};
const TFelTabel TabFerRamase{u"TabFerRamase"_s,
                             [](TDataModuleTalvikClient& dm) -> TDataSet* { return dm.uqTabFerRamase.get(); }};
const TFelTabel TabContorCitiri{
    .Nume = u"TabContorCitiri"_s,
    .Deschide = [](TDataModuleTalvikClient& dm) -> TDataSet* { return &dm.cdsTabContorCitiri(); },
    .DupaOriceCod = true};
// The grid keeps its data set through a reset, and no sort handler is set for it.
const TFelTabel Tabel3Acc{
    .Nume = u"Tabel3Acc"_s,
    .Deschide = [](TDataModuleTalvikClient& dm) { return dm.TabeleAfisate()->dsTabel3Acc().DataSet(); },
    .Sortabil = false,
    .SeInchide = false};

// One grid whose differences all come from its descriptor. The descriptor is held by reference, so
// it must live as long as the frame, as the constants above do.
class TFrameTab : public TFrame {
public:
    TFrameTab(TWebPage& pagina, TUniMainModule& sesiune, const TFelTabel& fel)
        : TFrame(pagina, sesiune, fel.Nume), FFel(fel), FGrid(pagina, u"dbg"_s + fel.Nume) {
        FGrid.Prepare = [this](TWebColumn& coloana) {
            FSesiune.TraduceColoana(coloana);
            // The buffer's texts get their size from what they happen to hold.
            if (coloana.Field.startsWith(u"Text"_s, Qt::CaseInsensitive)) coloana.Check = false;
            return true;
        };
        // The data set is looked up when the user sorts, not now: at this point it is still null.
        if (fel.Sortabil) FGrid.Sort = [this](const QString& camp) { FDataSet->SetIndexFieldNames(camp); };
    }
    void ElementGasit() override {
        // This test and its opposite in DupaCod make sure that a table is shown on just one of the
        // two notifications, not twice for one code.
        if (!FFel.DupaOriceCod) AfiseazaTabelul();
    }
    void DupaCod() override {
        if (FFel.DupaOriceCod) AfiseazaTabelul();
    }
    void Reseteaza() override {
        if (FFel.SeInchide) FGrid.SetDataSet(nullptr);
    }

private:
    void AfiseazaTabelul() {
        // Opening comes before the name is built, since for Tabel it selects the table whose
        // number is then appended. A table number of 12 would give "dbgTabel12"; the other grids
        // use their plain name.
        FDataSet = FFel.Deschide(FdmTalvikC);
        FGrid.SetDataSet(FDataSet,
                         FGrid.PartName() + (FFel.CookiePeTabel ? FdmTalvikC.TabeleAfisate()->NrTabel() : QString()));
    }

    const TFelTabel& FFel;
    TWebGrid FGrid;
    TDataSet* FDataSet = nullptr;
};

// The windows that wait between the post before and this one.
class TFrameTabBuffer : public TFrameTab {
public:
    TFrameTabBuffer(TWebPage& pagina, TUniMainModule& sesiune) : TFrameTab(pagina, sesiune, TabBuffer) {
        // Both events act on the data module alone; the grid keeps the data set it was given.
        On(u"marcheaza"_s, [this] { FdmTalvikC.BufferFerIntrePosturi_MarcheazaCaCitita(); });
        On(u"reimprospateaza"_s, [this] { FdmTalvikC.BufferFerIntrePosturi_Refresh(); });
    }
};

// A frame of one text, which it gets with each element.
class TFrameCuText : public TFrame {
public:
    TFrameCuText(TWebPage& pagina, TUniMainModule& sesiune, const QString& nume) : TFrame(pagina, sesiune, nume) {
        // Publishes an empty text at once, so that the template has a value before the first
        // element.
        Arata({});
    }
    void Reseteaza() override { Arata({}); }

protected:
    // Shown and typed text share one page value, so showing a text overwrites what the user has
    // typed and not yet saved.
    void Arata(const QString& text) { Set(u"text"_s, text); }
    QString TextScris() const { return Text(u"text"_s); }
};

class TFrameText : public TFrameCuText {
public:
    TFrameText(TWebPage& pagina, TUniMainModule& sesiune) : TFrameCuText(pagina, sesiune, u"text"_s) {}
    void ElementGasit() override { Arata(FdmTalvikC.TextPentruFormText()); }
};

class TFrameModifText20 : public TFrameCuText {
public:
    TFrameModifText20(TWebPage& pagina, TUniMainModule& sesiune) : TFrameCuText(pagina, sesiune, u"text20"_s) {
        On(u"peCiclu"_s, [this] { Seteaza(TTipGrupareProduse::CicluProd); });
        On(u"peOferta"_s, [this] { Seteaza(TTipGrupareProduse::IDUnicOferta); });
    }
    void ElementGasit() override {
        // The prefix is read for each element, so a change of configuration takes effect with the
        // next one.
        Arata(FdmTalvikC.TextPentruModifText20(FdmTalvikC.ConfigClient()->PrefixModifText20));
    }

private:
    void Seteaza(TTipGrupareProduse grupare) {
        // Line ends become CR LF whichever way the browser sent them. Removing CR first matters:
        // "a\r\nb" would otherwise turn into "a\r\r\nb".
        FdmTalvikC.SeteazaText20(grupare, TextScris().remove(u'\r').replace(u'\n', u"\r\n"_s));
    }
};

class TFrameModifLocatie : public TFrameCuText {
public:
    TFrameModifLocatie(TWebPage& pagina, TUniMainModule& sesiune) : TFrameCuText(pagina, sesiune, u"locatie"_s) {
        // The location is saved just as typed; spaces around it are not cut off.
        On(u"salveaza"_s, [this] { FdmTalvikC.SetLocatieElementCitit(TextScris()); });
    }
    void ElementGasit() override { Arata(FdmTalvikC.GetLocatieElementCitit()); }
};

// The code that is linked to the window, or about to be.
class TFrameWndCode : public TFrameCuText {
public:
    TFrameWndCode(TWebPage& pagina, TUniMainModule& sesiune) : TFrameCuText(pagina, sesiune, u"wndCode"_s) {
        On(u"salveaza"_s, [this] {
            // The code is trimmed, written, and then read back, so the page shows what the data
            // module holds. If writing throws, the typed text stays on the page.
            FdmTalvikC.WriteWndCode(TextScris().trimmed());
            AfiseazaCodTemp();
        });
    }
    void ElementGasit() override { AfiseazaCodTemp(); }
    // A failed code brings no element, but the reset before it has emptied the text, so it is
    // filled in here again.
    void DupaCod() override { AfiseazaCodTemp(); }

private:
    void AfiseazaCodTemp() {
        // The reading state's number is the index, so these three texts must keep the order of its
        // values, from 0 to 2.
        static const QString stari[] = {u"wcrNo"_s, u"wcrRead"_s, u"wcrOK"_s};
        Arata(FdmTalvikC.TempWndCode());
        Set(u"stare"_s, stari[int(FdmTalvikC.WndCodeReading())]);
    }
};

// The report of the optimisation in which the scanned profile was cut.
class TFrameRaportOpti : public TFrame {
public:
    TFrameRaportOpti(TWebPage& pagina, TUniMainModule& sesiune) : TFrame(pagina, sesiune, u"raportOpti"_s) {}
    void Reseteaza() override { Set(u"pdf"_s, QString()); }
    void ElementGasit() override {
        // Clearing first keeps an earlier report from staying on the page when this element has
        // none.
        Reseteaza();
        QFile raport(FSesiune.SessionFolder() + u"Opti.pdf"_s);
        // The file has one fixed name per session, so the old one is deleted before saving. The
        // check below only peeks at the first four bytes, which leaves the reading position at the
        // start for the full read.
        StergeFisier(raport.fileName());
        // Some plants store reports of another kind, which a browser cannot show.
        if (FdmTalvikC.SalveazaRaportOpti(raport.fileName()) && raport.open(QIODevice::ReadOnly) &&
            raport.peek(4) == "%PDF")
            Set(u"pdf"_s, QString::fromLatin1(raport.readAll().toBase64()));
    }
};

} // namespace

// The caller owns the new frame and must allow for null. The plain tables share one class and
// differ by descriptor; the buffer has its own class for its two extra events.
std::unique_ptr<TFrame> CreeazaFrame(int tip, TWebPage& pagina, TUniMainModule& sesiune) {
    switch (tip) {
    case tpDocument: return std::make_unique<TFrameDocument>(pagina, sesiune);
    case tpImagine1: return std::make_unique<TFrameImg1>(pagina, sesiune);
    case tpImagine2: return std::make_unique<TFrameImg2>(pagina, sesiune);
    case tpTabel: return std::make_unique<TFrameTab>(pagina, sesiune, Tabel);
    case tpTabTermFer: return std::make_unique<TFrameTab>(pagina, sesiune, TabelTermFer);
    case tpTabBuffer: return std::make_unique<TFrameTabBuffer>(pagina, sesiune);
    case tpTabFerRamase: return std::make_unique<TFrameTab>(pagina, sesiune, TabFerRamase);
    case tpTabContorCitiri: return std::make_unique<TFrameTab>(pagina, sesiune, TabContorCitiri);
    case tpText: return std::make_unique<TFrameText>(pagina, sesiune);
    case tpModifText20: return std::make_unique<TFrameModifText20>(pagina, sesiune);
    case tpUrmarire: return std::make_unique<TFrameUrmarire>(pagina, sesiune);
    case tpFormular: return std::make_unique<TFrame>(pagina, sesiune, u"formular"_s); // a browser asks no questions
    case tpModifLocatie: return std::make_unique<TFrameModifLocatie>(pagina, sesiune);
    case tpWndCode: return std::make_unique<TFrameWndCode>(pagina, sesiune);
    case tpTab3Acc: return std::make_unique<TFrameTab>(pagina, sesiune, Tabel3Acc);
    case tpRaportOpti: return std::make_unique<TFrameRaportOpti>(pagina, sesiune);
    // Besides unknown numbers this takes in tpNimic, so an empty panel has no frame.
    default: return nullptr;
    }
}

} // namespace ClientSrv
