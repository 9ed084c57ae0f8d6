// The hidden window that runs any statement on the production connection, with the rights of its login. Only a key chord of
// the main windows opens it, and only for who may see everything.
#pragma once

#include "platform/data/DataSource.h"
#include "platform/sql/SqlQuery.h"

#include <QWidget>
#include <memory>

class QLabel;
class QPlainTextEdit;
class TDBGrid;
class TSqlConnection;

struct TOptiuniFormSQL {
    QString Text{};              // of the statement at first
    bool CuNumarRanduri = false; // tells how many rows came
    bool CuExcel = false;        // the grid's menu offers "Exportă în format Excel"
};

// The connection outlives the window.
class TFormSQL : public QWidget {
public:
    TFormSQL(QWidget* parinte, TSqlConnection& con, const TOptiuniFormSQL& optiuni = {});

    TSqlQuery& uq1() { return Fuq1; }

private:
    void Executa();

    TSqlQuery Fuq1;
    TDataSource Fds1;
    QPlainTextEdit* FText;
    QLabel* FNumar = nullptr;
    TDBGrid* FGrid;
};
