// Both sub-tabs follow the post under the grid's cursor.
#include "production/webclient/AjustareDocumente.h"

#include "KSComponents/data/FunctiiCDS.h"
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/Conversii.h"
#include "platform/sql/SqlQuery.h"
#include "production/clientcore/ModulDateTalvikClient.h"
#include "production/webclient/MainModule.h"

#include <QBuffer>

namespace ClientSrv {
namespace {

// The document number is kept within 1 to 9, and the search for a sample goes through the current
// week and the five before it.
constexpr int NrDocumente = 9, SaptamaniCautate = 6;
// FFel is the position in this list, so its order must stay that of the kinds the page sends.
const QStringList ColoaneMargini = {u"DocFerBorder"_s, u"DocAccBorder"_s, u"DocTermBorder"_s};
const QStringList ColoaneInGrid = {u"Cod"_s,      u"Nume"_s,         u"NrDocFer"_s,
                                   u"NrDocAcc"_s, u"DocFerBorder"_s, u"DocAccBorder"_s};
// Both reading and filling the editors go through this table, so an editor and its margin can't
// drift apart.
const std::pair<QString, int TNVBorder::*> Editoare[] = {{u"edtStanga"_s, &TNVBorder::Left},
                                                         {u"edtDreapta"_s, &TNVBorder::Right},
                                                         {u"edtSus"_s, &TNVBorder::Top},
                                                         {u"edtJos"_s, &TNVBorder::Bottom}};

QStringList Linii(const QString& text) {
    TStringList linii;
    linii.SetText(text);
    return linii.ToQStringList();
}

} // namespace

// Documents are told apart only by their line, so nrDoc must be at least 1. With the lines "A" and
// "B" and nrDoc 4, the list grows to four, the third line stays empty and the fourth takes the
// margins.
QString CuMarginiSchimbate(const QString& coloana, int nrDoc, const TNVBorder& margini) {
    QStringList linii = Linii(coloana);
    // A line of blanks thus counts as empty when the end of the list is cut.
    for (QString& linie : linii) linie = linie.trimmed();
    if (linii.size() < nrDoc) linii.resize(nrDoc);
    linii[nrDoc - 1] = margini.AsString();
    // Empty lines at the beginning stay: they keep the places of the documents before this one.
    while (linii.last().isEmpty()) linii.removeLast();
    return linii.join(u"\r\n"_s);
}

// The page's events change FNrDoc, FFel or FMarime and then redraw as much as depends on them. The
// post itself is not kept here: it is the current row of the session's dataset.
TTabAjustareDoc::TTabAjustareDoc(TWebPage& pagina, TUniMainModule& sesiune)
    : TWebPart(pagina, u"tabAjustareDoc"_s), FSesiune(sesiune), FdmTalvikC(sesiune.dmTalvikC()),
      FPosturi(*FdmTalvikC.uqPosturi), dbgPosturi(pagina, u"dbgPosturi"_s), dbgTexteSup(pagina, u"dbgTexteSup"_s) {
    PregatesteGriduri();
    const auto arataPostul = [this](TDataSet&) {
        ArataMarginile();
        IncarcaTextele();
    };
    // The handler is attached only after this move and the first display, so the move doesn't set
    // it off and the first post is loaded once.
    FPosturi.First();
    arataPostul(FPosturi);
    FPosturi.AfterScroll = arataPostul;

    // A missing or foreign index becomes 0 or some other number, which the clamp brings back into
    // the range.
    On(u"nrDoc"_s, [this](const QJsonObject& args) {
        FNrDoc = std::clamp(args[u"index"_s].toInt(), 1, NrDocumente);
        ArataMarginile();
    });
    On(u"fel"_s, [this](const QJsonObject& args) {
        FFel = std::clamp(args[u"index"_s].toInt(), 0, int(ColoaneMargini.size()) - 1);
        ArataMarginile();
    });
    // Until the page has sent its size, the width is 0 and ArataDocumentul draws nothing.
    On(u"size"_s, [this](const QJsonObject& args) {
        FMarime = TMarimeInPagina::Din(args);
        ArataDocumentul();
    });
    On(u"aplica"_s, [this] {
        if (FPosturi.IsEmpty()) return;
        // The margins are read before the cell is written, so an editor without a whole number
        // throws and leaves the cell as it was.
        WriteCell(FPosturi, ColoanaMargini(),
                  CuMarginiSchimbate(ValoareCampText(FPosturi, ColoanaMargini()), FNrDoc, MarginileScrise()));
        ArataDocumentul();
    });
    On(u"adaugaText"_s, [this] { cdsTexteSup.Append(); });
    On(u"stergeText"_s, [this] {
        // A row still being inserted is not in the table yet, so it is cancelled instead of
        // deleted.
        if (!cdsTexteSup.IsEmpty()) cdsTexteSup.State() == dsInsert ? cdsTexteSup.Cancel() : cdsTexteSup.Delete();
    });
    On(u"salveazaTexte"_s, [this] { SalveazaTextele(); });
}

// The handler holds this object while the dataset belongs to the session's module; left attached,
// the next scroll would call into a destroyed tab.
TTabAjustareDoc::~TTabAjustareDoc() { FPosturi.AfterScroll = {}; }

void TTabAjustareDoc::PregatesteGriduri() {
    dbgPosturi.Prepare = [this](TWebColumn& coloana) {
        FSesiune.TraduceColoana(coloana);
        coloana.Editable = true;
        // These cells hold one line for each document.
        coloana.Lines = ColoaneMargini.contains(coloana.Field, Qt::CaseInsensitive);
        return ColoaneInGrid.contains(coloana.Field, Qt::CaseInsensitive);
    };
    dbgPosturi.SetDataSet(&FPosturi);
    dbgTexteSup.Prepare = [this](TWebColumn& coloana) {
        FSesiune.TraduceColoana(coloana);
        coloana.Editable = true;
        if (coloana.Field == u"Variabila"_s) coloana.Choices = {u"date"_s, u"time"_s};
        return true;
    };
    dbgTexteSup.SetDataSet(&cdsTexteSup);
}

QString TTabAjustareDoc::ColoanaMargini() const { return ColoaneMargini[FFel]; }

// Takes what stands in the editors, not in the cell, so the sample also shows margins that were
// typed but not yet applied.
TNVBorder TTabAjustareDoc::MarginileScrise() const {
    TNVBorder margini;
    for (const auto& [editor, margine] : Editoare) margini.*margine = IntregDinText(Text(editor).trimmed());
    return margini;
}

void TTabAjustareDoc::ArataMarginile() {
    // A column with fewer lines than FNrDoc gives an empty text here instead of an index out of
    // range.
    const TNVBorder margini = TNVBorder::Create(Linii(ValoareCampText(FPosturi, ColoanaMargini())).value(FNrDoc - 1));
    for (const auto& [editor, margine] : Editoare) Set(editor, QString::number(margini.*margine));
    Set(u"nrDocAles"_s, FNrDoc);
    Set(u"felAles"_s, FFel);
    // Must come after the editors are filled, because the drawing reads the margins back from
    // them.
    ArataDocumentul();
}

void TTabAjustareDoc::ArataDocumentul() {
    // Keeps the width below positive. An element 620 wide at a ratio of 1.5 asks for a picture of
    // (620 - 20) * 1.5 = 900 pixels.
    if (FMarime.Latime <= LatimeBaraDerulare) return;
    // No value leaves the picture on the page as it is; an empty document gives an empty address
    // and so clears it.
    if (const std::optional<QByteArray> document = DocumentDeProba())
        Set(u"imagine"_s,
            AdresaImagineStocata(*document, FMarime.Pixeli(FMarime.Latime - LatimeBaraDerulare), 0, MarginileScrise()));
}

std::optional<QByteArray> TTabAjustareDoc::DocumentDeProba() const {
    TNVConnection& con = FdmTalvikC.NVConn();
    TSqlQuery uq(&con.ucDL());
    for (int i = 0; i < SaptamaniCautate; ++i) {
        // Goes back in steps of seven days, up to 35, and stops at the newest week that has such a
        // document.
        const TDateTime data = TDateTime::Now() - 7 * i;
        const QString tabel = FFel == 0 ? FdmTalvikC.NumeTabelFerestre2(data) : FdmTalvikC.NumeTabelAccesorii2(data);
        if (!con.TableExists_Talvik(tabel)) return {};
        // SQL dialects limit the rows either after SELECT or at the end, hence the two places for
        // it.
        uq.Open(u"SELECT %1 Doc%2 FROM %3 WHERE NOT Doc%2 IS NULL %4"_s.arg(con.TOP1(), QString::number(FNrDoc), tabel,
                                                                            con.LIMIT1()));
        if (!uq.IsEmpty()) return uq.Fields(0).AsBytes();
    }
    // Every week had its table but none held the document: an empty value, unlike the missing one
    // returned above.
    return QByteArray();
}

// Replaces the whole table, so texts not saved before the move to another post are dropped.
// Without a post or stored texts, the empty table still supplies the columns.
void TTabAjustareDoc::IncarcaTextele() {
    TKSClientDataSet goale;
    CreeazaTabelTexteSup(goale);
    const std::unique_ptr<TKSClientDataSet> stocate =
        FPosturi.IsEmpty() ? nullptr : CDSDinCampBlob(FPosturi.FieldByName(u"cdsTexteSup"_s), true);
    cdsTexteSup.Close();
    cdsTexteSup.TakeContents(stocate ? *stocate : goale);
    // With the log off, the saved stream carries the rows alone and not the history of their
    // changes.
    cdsTexteSup.SetLogChanges(false);
    cdsTexteSup.SetIndexFieldNames(u"NrDoc;Variabila;X"_s);
}

void TTabAjustareDoc::SalveazaTextele() {
    if (FPosturi.IsEmpty()) return;
    // Ends the edit in progress first, so that the stream is written from a table at rest.
    IncheieEditarea(cdsTexteSup);
    QBuffer tabel;
    tabel.open(QIODevice::WriteOnly);
    cdsTexteSup.SaveToStream(tabel);
    WriteCell(FPosturi, u"cdsTexteSup"_s, tabel.data());
}

} // namespace ClientSrv
