// The error of database servers.
#include "platform/sql/SqlError.h"

// The text loses white space at both ends; kind and code stay as given.
ESqlError::ESqlError(TSqlErrorKind kind, QString code, const QString& message)
    : EDatabaseError(message.trimmed()), FKind(kind), FCode(std::move(code)) {}

QString ESqlError::ClassName() const { return u"ESqlError"_s; }
