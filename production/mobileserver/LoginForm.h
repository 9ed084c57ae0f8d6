// The first page of a session: theme and language, which the browser keeps, and the login of a user of the design product.
#pragma once

#include "platform/web/WebPage.h"

#include <optional>

namespace GestMobSrv {

class TUniMainModule;

class TUniLoginForm1 : public TWebPage {
public:
    explicit TUniLoginForm1(TUniMainModule& sesiune);

private:
    void AlegeLimba(const QString& langASCII);
    std::optional<QString> Refuz(const QString& user,
                                 const QString& parola); // logs in; nothing when the user may go on

    TUniMainModule& FSesiune;
};

} // namespace GestMobSrv
