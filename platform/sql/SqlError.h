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

// For code that goes on after an error of one statement: after this one no other will succeed.
inline bool EsteConexiunePierduta(const EDatabaseError& error) {
    const auto* ofServer = dynamic_cast<const ESqlError*>(&error);
    return ofServer && ofServer->Kind() == skConnectionLost;
}
