// The editor of the columns that the summaries of orders, or those of production cycles, have.
#pragma once

#include "production/supervision/admin/EditorTabel.h"

class TEditorCampuri : public TEditorTabel {
public:
    // "campuri" is the list that is edited, "centralizator" the table that gets its columns.
    TEditorCampuri(TNVConnection& con, const QString& fisierIni, const char* numeGrid,
                   QString TNVTalvikTableNames::*campuri, QString TNVTalvikTableNames::*centralizator);

private:
    void VerificaCodul(const QString& cod) override { FNVConn.VerificaNumeColoana(cod); }
    void PregatesteColoana(TGridColumn& coloana) override;
};
