// What a database server refuses or reports.
#pragma once

#include "platform/data/DatabaseError.h"

enum TSqlErrorKind { skOther, skConnectionLost, skKeyViolation, skDuplicateColumn, skLocked };

// The message is the server's text. Kind is decided by the server's code, never by the message.
class ESqlError : public EDatabaseError {
public:
    ESqlError(TSqlErrorKind kind, QString code, const QString& message);

    TSqlErrorKind Kind() const { return FKind; }
    QString Code() const { return FCode; } // the server's own: a number, or an SQLSTATE of PostgreSQL
    QString ClassName() const override;

private:
    TSqlErrorKind FKind;
    QString FCode;
};
