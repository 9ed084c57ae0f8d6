// The editor of the workstations ("posts"): their table, and beside it the longer settings of the selected one.
#pragma once

#include "production/supervision/admin/EditorTabel.h"

class TEditorPosturi : public TEditorTabel {
public:
    TEditorPosturi(TNVConnection& con, const QString& fisierIni);

private:
    QWidget* CreeazaDetaliile();
    void VerificaCodul(const QString& cod) override;
    void PregatesteColoana(TGridColumn& coloana) override;
    void EditeazaCelula(TField& camp) override;
};
