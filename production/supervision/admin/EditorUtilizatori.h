// The editor of the production users. A password is never shown, and reaches its field only in its one-way form.
#pragma once

#include "production/supervision/admin/EditorTabel.h"

class TEditorUtilizatori : public TEditorTabel {
public:
    TEditorUtilizatori(TNVConnection& con, const QString& fisierIni);

    void Deschide() override;

private:
    void PregatesteColoana(TGridColumn& coloana) override;

    bool FSeScrieParola = false;
};
