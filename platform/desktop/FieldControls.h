// Ordinary controls that show and edit one field of a dataset's current row, and the buttons that walk and change rows.
#pragma once

#include "platform/base/Set.h"

#include <QPointer>
#include <QWidget>

class QCheckBox;
class QComboBox;
class QLineEdit;
class QPlainTextEdit;
class TDataSource;
class TFieldBinding;

// From now on the control shows the field, is read-only while the field is, and puts the dataset into edit state at the
// first change by the user. What was typed is written when the control loses the focus and before the row is posted.
// Neither control nor data source needs to outlive the other. The binding belongs to the control.
TFieldBinding* BindToField(QLineEdit& control, TDataSource& source, const QString& fieldName);
TFieldBinding* BindToField(QPlainTextEdit& control, TDataSource& source, const QString& fieldName);
// Item data are the field's values; items without data stand for their text.
TFieldBinding* BindToField(QComboBox& control, TDataSource& source, const QString& fieldName);
TFieldBinding* BindToField(QCheckBox& control, TDataSource& source, const QString& fieldName,
                           const QString& checked = u"X"_s, const QString& unchecked = {});

bool ConfirmDelete(QWidget* over); // asks the user whether the current row is to go

enum TNavigatorButton { nbFirst, nbPrior, nbNext, nbLast, nbInsert, nbDelete, nbPost, nbCancel, nbRefresh };

// Deleting asks first. Buttons that make no sense at the moment are greyed.
class TDBNavigator : public QWidget {
public:
    TDBNavigator(QWidget* parent, TDataSource& source, TSet<TNavigatorButton> buttons);

    QPointer<QWidget> FocusAfterInsert; // where the new row is typed
};
