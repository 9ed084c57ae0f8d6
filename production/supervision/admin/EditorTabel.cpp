// Opens a table for editing and keeps its grid's columns.
#include "production/supervision/admin/EditorTabel.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "platform/desktop/DBGrid.h"
#include "platform/desktop/FieldControls.h"
#include "production/supervision/Asezare.h"
#include "production/supervision/ColoanePastrate.h"
#include "production/supervision/admin/EditareMemo.h"

#include <QLabel>

TEditorTabel::TEditorTabel(TNVConnection& con, const QString& fisierIni, const TTabel& tabel)
    : TPanouAdmin(con, fisierIni), uq(&con.ucDL()), FGrid(Denumit(new TDBGrid, tabel.Grid)), FNumeTabel(tabel.Nume),
      FColoane(new TColoanePastrate(*FGrid, FGrid->objectName(), fisierIni, [this] {
          for (int i = 0; i < FGrid->ColumnCount(); ++i) PregatesteColoana(FGrid->Column(i));
      })) {
    uq.SetKeyFields(tabel.Cheie);
    uq.SetIndexFieldNames(tabel.Ordine);
    FGrid->SetDataSource(&FSursa);
    FGrid->OnEditButtonClick = [this](TGridColumn& coloana) { EditeazaCelula(*coloana.Field()); };
}

void TEditorTabel::Deschide() {
    uq.Open(u"SELECT * FROM "_s + FNVConn.TblNames().*FNumeTabel);
    // The cells have their editors, and passwords their masks, whatever becomes of the saved layout.
    for (int i = 0; i < FGrid->ColumnCount(); ++i) PregatesteColoana(FGrid->Column(i));
    FColoane->Restaureaza();
}

void TEditorTabel::LimbaSchimbata() { FColoane->LimbaSchimbata(); }
void TEditorTabel::SalveazaColoane() { FColoane->Salveaza(); }

// The error names the table, whose tab may not be the one on the screen.
void TEditorTabel::SalveazaModificarile() {
    try {
        PostDacaEditare(uq);
    } catch (const EDatabaseError& e) {
        throw EDatabaseError(FNVConn.TblNames().*FNumeTabel + u": "_s + e.Message());
    }
}

void TEditorTabel::Reincarca() {
    if (uq.Active()) uq.Refresh();
}

void TEditorTabel::EditeazaCelula(TField& camp) {
    TFormEditareMemo editare(this, FGrid->FindColumn(camp.FieldName())->Title(), camp.AsString());
    if (editare.exec() != QDialog::Accepted) return;
    AsiguraModEditare(uq);
    camp.SetAsString(editare.Text());
    uq.Post();
}

QLayout* TEditorTabel::TitluCuNavigator(const char* nume, const QString& titlu) {
    auto* navigator = new TDBNavigator(nullptr, FSursa, {nbInsert, nbDelete});
    navigator->FocusAfterInsert = FGrid;
    return InRand({EtichetaIngrosata(nume, titlu), navigator});
}

TEditorConfigGestMob::TEditorConfigGestMob(TNVConnection& con, const QString& fisierIni)
    : TEditorTabel(con, fisierIni, {"dbgConfigGestMob", &TNVTalvikTableNames::ConfigGestMob, u"Denumire"_s, u"Cod"_s}) {
    setLayout(InColoana({{FGrid, 1}}));
}
