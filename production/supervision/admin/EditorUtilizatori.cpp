// The columns of the users table, and what becomes of a typed password.
#include "production/supervision/admin/EditorUtilizatori.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/TexteCifrate.h"
#include "design/definitions/engine/LegaturiProces.h"
#include "platform/data/RowChange.h"
#include "platform/desktop/DBGrid.h"
#include "production/clientcore/desktop/Dialoguri.h"
#include "production/supervision/Asezare.h"

#include <QScopedValueRollback>

// Guards the rows of the users table on their way to the server and turns a typed password into
// its one-way form. A check set at construction runs before a row is written and keeps the Admin
// row from disappearing or being doubled. A change handler on the password field, set each time
// the panel is opened, replaces the typed text with its hash. Column setup decides which cells are
// read-only, masked or edited through a dialog.
static const QString Parola = u"Parola"_s, ID = u"ID"_s, UserName = u"UserName"_s;

TEditorUtilizatori::TEditorUtilizatori(TNVConnection& con, const QString& fisierIni)
    : TEditorTabel(con, fisierIni, {"dbgUtilizatori", &TNVTalvikTableNames::Utilizatori, UserName, ID, UserName}) {
    setLayout(InColoana({TitluCuNavigator("lblUtilizatori", u"Utilizatori"_s), {FGrid, 1}}));
    layout()->setContentsMargins({});
    // Administration and the workstations' settings open for him alone.
    uq.InainteDeScriere = [this](const TRowChange& schimbare) {
        const int user = uq.FieldByName(UserName).Index();
        const auto esteAdmin = [](const QVariant& nume) {
            return nume.toString().compare(u"Admin"_s, Qt::CaseInsensitive) == 0;
        };
        // The case-blind test lets "Admin" become "ADMIN", since both values count as the
        // administrator. "Admin" to "Ion" meets the first refusal, "Ion" to "admin" the second.
        const bool era = esteAdmin(schimbare.OldValue(user)), este = esteAdmin(schimbare.NewValue(user));
        if (era && !este)
            throw EDoNotSendException(TraduceTextGeneral(u"Utilizatorul Admin nu poate fi șters sau redenumit."_s));
        // A second one, whom a server that minds letter case would take.
        if (este && !era) throw EDatabaseError(QLatin1String(DatabaseTexts::KeyViolation));
    };
}

void TEditorUtilizatori::Deschide() {
    TEditorTabel::Deschide();
    uq.FieldByName(Parola).OnChange = [this](TField& parola) {
        // The assignments below change the field this handler watches. Without the flag a nested
        // call would hash the stored form again; the rollback clears it on return and on an
        // exception alike.
        if (FSeScrieParola) return;
        const QScopedValueRollback seScrie(FSeScrieParola, true);
        const QString tastata = parola.AsString(), veche = parola.OldValue().toString();
        parola.SetValue(parola.OldValue()); // what stays when the field has no room for the one-way form
        if (tastata.isEmpty() && !veche.isEmpty() &&
            !ConfirmaMesaj(
                TraduceTextGeneral(u"Ștergeți parola utilizatorului %1?"_s).arg(ValoareCampText(uq, UserName)),
                TTipDialog::Confirmare))
            return;
        const QString stocata = ParolaInHash(tastata);
        // A size of 0 sets no limit. A column that is too short raises before the assignment,
        // because a truncated hash could never match again.
        if (parola.Size() > 0 && parola.Size() < stocata.size())
            throw EDoNotSendException(
                TraduceTextGeneral(u"Coloana Parola trebuie să aibă cel puțin %1 caractere."_s).arg(stocata.size()));
        parola.SetAsString(stocata);
    };
}

void TEditorUtilizatori::PregatesteColoana(TGridColumn& coloana) {
    const QString& camp = coloana.FieldName();
    coloana.SetReadOnly(camp.compare(ID, Qt::CaseInsensitive) == 0);
    coloana.SetMasked(camp.compare(Parola, Qt::CaseInsensitive) == 0);
    coloana.SetEditButton(
        QStringList{u"CampuriModifCentrCicluri"_s, u"CampuriModifCentrComenzi"_s}.contains(camp, Qt::CaseInsensitive));
}
