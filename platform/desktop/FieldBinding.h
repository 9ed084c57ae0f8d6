// What makes an ordinary control the editor of a field; FieldControls.h and the grid's cells make their bindings here.
#pragma once

#include "platform/base/DateTime.h"
#include "platform/data/DataSource.h"

#include <QObject>
#include <QString>
#include <functional>

class QFocusEvent;
class QWidget;

QString DateForEditing(TDateTime t, bool withTime); // in the user's formats; midnight has no time
// A value as text that the user can edit, and back: all digits, dates in the user's short format.
QString TextForEditing(const TField& field);
void WriteEditedText(TField& field, const QString& text); // raises when the field cannot take it

// Whether the user goes elsewhere: not to the control's own list, calendar or menu, nor to another program.
bool FocusLeaves(const QWidget& control, const QFocusEvent& event);

// Belongs to its control and ends with it. Whoever connects the control calls UserChanged at each change by the user.
class TFieldBinding : public QObject, private IDataListener {
public:
    struct TAccess {
        std::function<void(const TField* field)> Show; // null: no value
        std::function<void(TField& field)> Write;
        std::function<void(bool readOnly)> SetReadOnly;
    };
    TFieldBinding(QWidget& control, TDataSource& source, const QString& fieldName, TAccess access);
    ~TFieldBinding() override;

    bool Typed() const { return FTyped; } // what the user typed is not in the field yet
    void UserChanged();
    void Store();  // writes it; raises what the field raises
    void Forget(); // shows the field's value again; an edit that nothing else has changed ends
    void SetReadOnly(bool v);

private:
    TField* Field() const;
    void Show();
    void DataChange(TField* field) override;
    void StateChange() override;
    void UpdateData() override { Store(); }
    void SourceGone() override;
    bool eventFilter(QObject* watched, QEvent* event) override;

    TDataSource* FSource;
    const QString FFieldName;
    const TAccess FAccess;
    bool FTyped = false, FShowing = false, FReadOnly = false;
};
