// Opens a table for editing and keeps its grid's columns.
#include "production/supervision/admin/EditorTabel.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "design/definitions/engine/LegaturiProces.h"
#include "platform/desktop/DBGrid.h"
#include "platform/desktop/EventErrors.h"
#include "platform/desktop/FieldControls.h"
#include "production/supervision/Asezare.h"
#include "production/supervision/ColoanePastrate.h"
#include "production/supervision/Salvare.h"
#include "production/supervision/admin/EditareMemo.h"

#include <QHideEvent>
#include <QLabel>

TEditorTabel::TEditorTabel(TNVConnection& con, const QString& fisierIni, const TTabel& tabel)
    : TPanouAdmin(con, fisierIni), uq(&con.ucDL()), FGrid(Denumit(new TDBGrid, tabel.Grid)), FNumeTabel(tabel.Nume),
      FCod(tabel.Cod), FNrPost(tabel.NrPost),
      FColoane(new TColoanePastrate(*FGrid, FGrid->objectName(), fisierIni, [this] { PregatesteColoanele(); })) {
    uq.SetKeyFields(tabel.Cheie);
    uq.SetIndexFieldNames(tabel.Ordine);
    FGrid->SetDataSource(&FSursa);
    FGrid->OnEditButtonClick = [this](TGridColumn& coloana) { EditeazaCelula(*coloana.Field()); };
    uq.AfterInsert = [this](TDataSet&) { FGrid->SetSelectedIndex(FGrid->FindColumn(FCod)->Index()); };
    uq.BeforePost = [this](TDataSet&) { VerificaRandul(); };
    uq.OnPostError = [this](TDataSet&, const EDatabaseError& e) {
        if (e.Message() == QLatin1String(DatabaseTexts::KeyViolation))
            throw EDoNotSendException(TraduceTextGeneral(u"În coloana \"%1\" există deja \"%2\"."_s)
                                          .arg(TitluCod(), ValoareCampText(uq, FCod)));
        return daFail;
    };
}

void TEditorTabel::Deschide() {
    uq.Open(u"SELECT * FROM "_s + FNVConn.TblNames().*FNumeTabel);
    // The cells have their editors, and passwords their masks, whatever becomes of the saved layout.
    PregatesteColoanele();
    FColoane->Restaureaza();
}

// The programs take any character in a column of one for "yes".
void TEditorTabel::PregatesteColoanele() {
    for (int i = 0; i < FGrid->ColumnCount(); ++i) {
        TGridColumn& coloana = FGrid->Column(i);
        const TField* camp = coloana.Field();
        if (camp && KindOf(camp->DataType()) == ckText && camp->Size() == 1) coloana.SetCheckBox();
        PregatesteColoana(coloana);
    }
}

void TEditorTabel::VerificaRandul() {
    if (uq.State() == dsInsert && !uq.Modified()) return uq.Cancel(); // nothing was typed
    const QString cod = ValoareCampText(uq, FCod);
    if (cod.trimmed().isEmpty())
        throw EDoNotSendException(TraduceTextGeneral(u"Completați coloana \"%1\"."_s).arg(TitluCod()));
    if (!FNrPost.isEmpty()) FNVConn.VerificaNrPost(ValoareCampInt(uq, FNrPost));
    VerificaCodul(cod);
}

QString TEditorTabel::TitluCod() const { return TraduceNumeCamp(FCod); }

void TEditorTabel::LimbaSchimbata() { FColoane->LimbaSchimbata(); }
void TEditorTabel::SalveazaColoane() { FColoane->Salveaza(); }

// The error names the list, whose tab may not be the one on the screen.
void TEditorTabel::SalveazaModificarile() {
    SalveazaLista(FTitlu ? FTitlu->text() : windowTitle(), [this] { PostDacaEditare(uq); });
}

// Not when the whole window goes: minimised it comes back, and at closing it has already stored everything, or asked.
void TEditorTabel::hideEvent(QHideEvent* eveniment) {
    if (!eveniment->spontaneous() && window()->isVisible()) Attempt([this] { SalveazaModificarile(); });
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
    FTitlu = EtichetaIngrosata(nume, titlu);
    return InRand({FTitlu, navigator});
}

TEditorConfigGestMob::TEditorConfigGestMob(TNVConnection& con, const QString& fisierIni)
    : TEditorTabel(
          con, fisierIni,
          {"dbgConfigGestMob", &TNVTalvikTableNames::ConfigGestMob, u"Denumire"_s, u"Cod"_s, u"Cod"_s, u"Post"_s}) {
    setLayout(InColoana({{FGrid, 1}}));
}
