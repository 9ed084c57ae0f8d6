// Edits in the grid go straight to the disposition's row.
#include "production/mobileserver/MainForm.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "containers/DataSetInExcel.h"
#include "containers/NVTrsStringsV2.h"
#include "platform/base/Formate.h"
#include "production/clientcore/TitluriColoane.h"
#include "production/mobileserver/DispLivBaza.h"
#include "production/mobileserver/EditDispLiv.h"
#include "production/mobileserver/MainModule.h"

#include <QBuffer>

namespace GestMobSrv {
namespace {

// Shows the delivery dispositions in a grid and lets the operator add, edit and export them. This
// table fixes the order and the behaviour of the columns. Grid, buttons and export all work on the
// session's one uqDispLiv, so they share its current row and its sorting. Adding a disposition
// leads on to the editor, and closing the editor reloads the list.
const TWebColumn Coloane[] = {
    {.Field = u"Numar"_s, .Filters = true, .Flex = 7},
    {.Field = u"Grupa"_s, .Editable = true, .Filters = true, .Flex = 10},
    {.Field = u"Creat"_s, .Sorts = false, .Flex = 10},
    {.Field = u"CreatDe"_s, .Sorts = false, .Filters = true, .Flex = 5},
    {.Field = u"Livrat"_s, .Sorts = false, .Flex = 10},
    {.Field = u"CodTransport"_s, .Editable = true, .Filters = true, .Flex = 25},
    {.Field = u"AddFromDevice"_s, .Editable = true, .Check = true, .Sorts = false, .Filters = true, .Flex = 25},
    {.Field = u"Observatii"_s, .Editable = true, .Lines = true, .Sorts = false, .Filters = true, .Flex = 50},
};

} // namespace

TfrmMainForm::TfrmMainForm(TUniMainModule& sesiune)
    : TWebPage(sesiune, u"frmMainForm"_s), FSesiune(sesiune), FBaza(sesiune.DispLivBaza()) {
    FBaza.DeschideTabele();
    FdbgDispLiv.SetDataSet(&FBaza.uqDispLiv);
    for (const TWebColumn& coloana : Coloane) FdbgDispLiv.Fields << coloana.Field;
    FdbgDispLiv.Prepare = [this](TWebColumn& coloana) {
        // The search has no check for a miss, so the grid's Fields may hold only names from
        // Coloane. The assignment replaces the whole column, hence the caption is set after it.
        coloana = *std::ranges::find(Coloane, coloana.Field, &TWebColumn::Field);
        FSesiune.TraduceColoana(coloana);
        return true;
    };
    FdbgDispLiv.Sort = [this](const QString& camp) { FBaza.uqDispLiv.SetIndexFieldNames(camp); };

    On(u"btnAdauga"_s, [this] {
        FSesiune.Intreaba(TWebDialog::Line, u"Adaugă"_s, FSesiune.TS().rsNumarLivrare,
                          [this](const QString& numar) { Adauga(numar); });
    });
    On(u"btnModifica"_s, [this] { DeschideEditorul(); });
    On(u"export"_s, [this] { Exporta(); });
    On(u"logout"_s, [this] { Close(); });
}

// A failure is only logged, so the page stays usable and the next tick tries again.
void TfrmMainForm::Tick() { IncearcaReconectarea(FSesiune.dmTalvikC()); }

void TfrmMainForm::Adauga(const QString& numar) {
    const std::optional<int> nou = TextInIntreg(numar);
    if (!nou) return FSesiune.ShowMessage(FSesiune.Translate(u"Valoare nepotrivită aici: %1"_s).arg(numar));
    if (!FSesiune.dmTalvikC().NVConn().AdaugaDispozitieLivrare(*nou))
        return FSesiune.ShowMessage(FormateazaMesaj(FSesiune.TS().rsDispozitiaDeLivrareNumarulXExista, {numar}));
    // The row was added through the connection, not through this dataset, so Locate could not find
    // it before a refresh.
    FBaza.uqDispLiv.Refresh();
    // If the list does not show the new number, the editor stays closed instead of opening on
    // another row.
    if (FBaza.uqDispLiv.Locate(u"Numar"_s, *nou)) DeschideEditorul();
}

void TfrmMainForm::DeschideEditorul() {
    // An edit still pending in the grid is posted first, so that the editor's work and the later
    // refresh do not meet a half-edited row.
    PostDacaEditare(FBaza.uqDispLiv);
    if (FBaza.uqDispLiv.IsEmpty()) return;
    FSesiune.Open(std::make_unique<TfrmEditDispLiv>(FSesiune)).AfterClose = [this] { FBaza.uqDispLiv.Refresh(); };
}

void TfrmMainForm::Exporta() {
    QBuffer fisier;
    fisier.open(QIODevice::WriteOnly);
    // The captions are put on the dataset before the export, in the session's present language.
    // The workbook is built in memory, with the grid's columns in their order.
    PuneTitluri(FBaza.uqDispLiv, FSesiune.dmTalvikC().TrsEngV2());
    ScrieDataSetInExcel(FBaza.uqDispLiv, fisier, FdbgDispLiv.Fields, true);
    FSesiune.Download(u"Dispozitii livrare.xlsx"_s, fisier.data());
}

} // namespace GestMobSrv
