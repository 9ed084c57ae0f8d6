// Opens a list, keeps its layout, and guards its rows against all but the one edit that it allows.
#include "production/supervision/ListaSQL.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "platform/desktop/EventErrors.h"
#include "platform/sql/SqlConnection.h"
#include "production/clientcore/desktop/Dialoguri.h"
#include "production/clientcore/desktop/FunctiiSalvareSetari.h"
#include "production/supervision/Asezare.h"
#include "production/supervision/ColoanePastrate.h"

#include <QKeyEvent>

TListaSQL::TListaSQL(const char* nume, TSqlConnection& con, const QString& fisierIni, int randuriMaxim)
    : uq(&con), FFisierIni(fisierIni) {
    Denumit(this, nume);
    SetCDS(&uq);
    SetNrArticoleMax(randuriMaxim);
    SetTipServerSQL(con.ProviderName());
    DBGrid().SetReadOnly(true);
}

QString TListaSQL::Top() const {
    return NrArticoleMax() > 0 && uq.Connection()->Kind() == svSQLServer ? u"TOP (%1)\n"_s.arg(NrArticoleMax())
                                                                         : QString();
}

QString TListaSQL::Limit() const {
    return NrArticoleMax() > 0 && uq.Connection()->Kind() != svSQLServer ? u"\nLIMIT %1"_s.arg(NrArticoleMax())
                                                                         : QString();
}

void TListaSQL::Deschide(const QString& sql, const QVariantList& perechi) {
    PostDacaEditare(uq);
    uq.Close();
    uq.SetFiltered(false); // all rows count for the maximum
    uq.Open(sql, perechi);
    VerificaArticoleMax();
    if (const QStringList campuri = NumeleCampurilor(uq); campuri != FCampuri) {
        AseazaColoanele();
        FCampuri = campuri;
    }
    if (!FColoanaEditabila.isEmpty()) PregatesteEditarea();
    ReaplicaFiltru();
}

void TListaSQL::AseazaColoanele() {
    const QString ordine = uq.IndexFieldNames();
    Open2(true);
    if (FFisierIni.isEmpty())
        TraduceTitluri(DBGrid());
    else
        RestaureazaSetariDBGridFilter(*this, {}, FFisierIni);
    if (uq.IndexFieldNames().isEmpty() && !ordine.isEmpty()) OrderBy(ordine);
    PuneTitluri(DBGrid());
}

void TListaSQL::SalveazaColoane() {
    if (!FFisierIni.isEmpty()) SalveazaSetariDBGridFilter(*this, {}, FFisierIni);
}

void TListaSQL::PermiteEditarea(const QString& coloana, const QString& campuriCheie) {
    FColoanaEditabila = coloana;
    uq.SetKeyFields(campuriCheie);
    uq.SetIndexFieldNames(campuriCheie);
    FStocare.setSingleShot(true);
    connect(&FStocare, &QTimer::timeout, this, [this] { Attempt([this] { PostDacaEditare(uq); }); });
    uq.BeforePost = [this](TDataSet&) { FStocare.stop(); };
    uq.AfterInsert = RefuzaRandulNou;
    DBGrid().OnKeyDown = [this](QKeyEvent& tasta) {
        if (tasta.key() == Qt::Key_Delete && tasta.modifiers().testFlag(Qt::ControlModifier))
            tasta.accept();
        else if (OnKeyDown)
            OnKeyDown(tasta);
    };
}

void TListaSQL::PregatesteEditarea() {
    EnableEditing();
    SeteazaColoaneEditabile(DBGrid(), FColoanaEditabila);
    // Not from within the field's own event: the cell's editor is still writing.
    uq.FieldByName(FColoanaEditabila).OnChange = [this](TField&) { FStocare.start(0); };
}

void TListaSQL::PermiteExportul() {
    AdaugaInMeniu(DBGrid(), "mnuExcel", u"Exportă în format Excel"_s, [this] { ExportaInExcel(this, uq); });
}
