// The statements of the log and of the failed exports.
#include "production/supervision/admin/LogSiExport.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "platform/desktop/EventErrors.h"
#include "production/supervision/Asezare.h"
#include "production/supervision/ColoanePastrate.h"
#include "production/supervision/ListaSQL.h"
#include "production/supervision/Salvare.h"

#include <QComboBox>
#include <QKeyEvent>
#include <QLabel>
#include <QPushButton>

// ---- The log -----------------------------------------------------------------------------------------------------------

TPanouLog::TPanouLog(TNVConnection& con, const QString& fisierIni)
    : TPanouAdmin(con, fisierIni), cbxAnLog(Denumit(new QComboBox, "cbxAnLog")),
      dbgfLog(new TListaSQL("dbgfLog", con.ucDL(), fisierIni, 2000)) {
    LaAlegere(*cbxAnLog, [this] { RefreshLog(); });
    // The list holds a limited number of rows, so a local filter would search only those already
    // fetched. The handler below puts the filter into the query instead.
    dbgfLog->SetFiltrareLocalaPeCDS(false);
    dbgfLog->DupaSchimbareArticoleMax = [this] { RefreshLog(); };
    dbgfLog->InainteDeFiltrare = [this](TDBGridFilter&, const QString&, const QString& filtru,
                                        const QVariantList& param, bool&) {
        // An unchanged filter causes no new reading. Text and values are compared and kept
        // together, because the values belong to the placeholders of that text.
        if (filtru == FLog_FiltruCuParam && param == FLog_Param) return;
        FLog_FiltruCuParam = filtru;
        FLog_Param = param;
        RefreshLog();
    };
    setLayout(InColoana({InRand({Eticheta("lblAnLog", u"An"_s), cbxAnLog,
                                 Buton("btnRefreshLog", u"Reîmprospătare"_s, [this] { RefreshLog(); })}),
                         {dbgfLog, 1}}));
}

// Filling the empty box selects its first year, and that is the one read when the tab is first
// shown.
void TPanouLog::Deschide() { cbxAnLog->addItems(FNVConn.AniCuTabel(FNVConn.TblNames().log)); }
void TPanouLog::LimbaSchimbata() { TraduceTitluri(dbgfLog->DBGrid()); }
void TPanouLog::SalveazaColoane() { dbgfLog->SalveazaColoane(); }

void TPanouLog::showEvent(QShowEvent*) {
    // Coming back to the tab keeps the rows already read. Attempt catches the error here because
    // Qt does not support exceptions leaving an event handler.
    if (!dbgfLog->Active()) Attempt([this] { RefreshLog(); });
}

void TPanouLog::RefreshLog() {
    // No year is chosen before Deschide has filled the box, or when no log table exists; there is
    // nothing to read then.
    if (cbxAnLog->currentIndex() < 0) return;
    // The year is part of the table name, so 2024 reads the table ending in _2024. Top() and
    // Limit() stand at the two places where SQL dialects expect a row limit. The filter is
    // appended rather than passed through arg(), which leaves its own % signs alone.
    QString sql = u"SELECT %1* FROM %2_%3"_s.arg(dbgfLog->Top(), FNVConn.TblNames().log, cbxAnLog->currentText());
    if (!FLog_FiltruCuParam.isEmpty()) sql += u"\nWHERE "_s + FLog_FiltruCuParam;
    dbgfLog->CitesteDePeServer(
        [&] { dbgfLog->Deschide(sql + u"\nORDER BY Data DESC"_s + dbgfLog->Limit(), FLog_Param); });
}

// ---- Failed exports ----------------------------------------------------------------------------------------------------

TPanouEroriExport::TPanouEroriExport(TNVConnection& con, const QString& fisierIni)
    : TPanouAdmin(con, fisierIni),
      dbgfErrExportWndCode(new TListaSQL("dbgfErrExportWndCode", con.ucDL(), fisierIni, 0)) {
    dbgfErrExportWndCode->PermiteEditarea(u"ExportKemraSarnix"_s, u"IDUnicOferta"_s);
    dbgfErrExportWndCode->OnKeyDown = [this](QKeyEvent& tasta) {
        if (tasta.key() != Qt::Key_F12) return;
        tasta.accept();
        CompleteazaInJos();
    };
    QPushButton* cauta = Buton("btnKemraSarnix", u"Kemra Sarnix"_s, [this] { Cauta(); });
    setLayout(InColoana({InRand({cauta}), {dbgfErrExportWndCode, 1}}));
}

// Beside its identifier each order has the number and names by which people know it.
void TPanouEroriExport::Cauta() {
    const QString stari = FNVConn.TblNames().IDUnicOferta, refuzate = u" WHERE ExportKemraSarnix = 500"_s;
    QStringList oferte;
    TDateTime an = FNVConn.DataDePeServer();
    // The first two years are tried even when their table is missing; from the third on, the first
    // gap ends the search. In 2025 with tables for 2022 to 2024 only, 2025 is skipped, 2024, 2023
    // and 2022 are taken, and 2021 stops the loop.
    for (int i = 0; i < 2 || FNVConn.TableExists_DL(NumeTabelAn(u"Oferte"_s, an)); ++i, an = an.AddMonths(-12))
        if (const QString tabel = NumeTabelAn(u"Oferte"_s, an); FNVConn.TableExists_DL(tabel))
            oferte << u"SELECT IDUnicOferta AS ID, CodUnicOferta, NumeFisier, Nume FROM %1 WHERE IDUnicOferta IN "
                      "(SELECT IDUnicOferta FROM %2%3)"_s.arg(tabel, stari, refuzate);
    QString sql = u"SELECT * FROM "_s + stari + refuzate;
    // The left join keeps a refused order that no yearly table knows, with empty names. The
    // condition can name the status column without a prefix because O has no column of that name.
    if (!oferte.isEmpty())
        sql = u"SELECT T.IDUnicOferta, O.CodUnicOferta, O.NumeFisier, O.Nume, T.ExportKemraSarnix FROM %1 T\n"
              "LEFT JOIN (%2) O ON O.ID = T.IDUnicOferta%3"_s.arg(stari, oferte.join(u"\nUNION ALL\n"_s), refuzate);
    // The result may join several tables, so the one that receives the edits is named explicitly.
    dbgfErrExportWndCode->uq.SetUpdatingTable(stari);
    dbgfErrExportWndCode->Deschide(sql);
}

void TPanouEroriExport::LimbaSchimbata() { TraduceTitluri(dbgfErrExportWndCode->DBGrid()); }
void TPanouEroriExport::SalveazaModificarile() {
    SalveazaLista(windowTitle(), [this] { PostDacaEditare(dbgfErrExportWndCode->uq); });
}
void TPanouEroriExport::SalveazaColoane() { dbgfErrExportWndCode->SalveazaColoane(); }

void TPanouEroriExport::CompleteazaInJos() {
    const TDBGrid& grid = dbgfErrExportWndCode->DBGrid();
    TDataSet& comenzi = dbgfErrExportWndCode->uq;
    TField* camp = grid.SelectedField();
    if (!camp || comenzi.IsEmpty() || grid.Column(grid.SelectedIndex()).ReadOnly()) return;
    // Storing a number that was just typed may move its row in the order; the next one is that which was seen below.
    const std::vector<TBookmark> randuri = comenzi.VisibleRows();
    // RecNo counts from 1 and the vector from 0, so the current number is already the index of the
    // next row: on row 3, randuri[3] is the fourth. On the last row it equals the size, and only
    // the pending edit is posted.
    const auto urmatorul = std::size_t(comenzi.RecNo());
    PostDacaEditare(comenzi);
    if (urmatorul == randuri.size()) return;
    // Taken before the move, since afterwards the field gives the value of the next row.
    const QVariant valoare = camp->Value();
    comenzi.GotoBookmark(randuri[urmatorul]);
    comenzi.Edit();
    camp->SetValue(valoare);
    comenzi.Post();
}
