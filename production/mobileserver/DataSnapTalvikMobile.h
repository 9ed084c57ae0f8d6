// One handheld's session: its data module, what it has scanned so far, and the methods that it may call. The methods only
// note the time, pass the call to one of seven operations, and log. docs/handhelds.md lists them as a handheld sees them.
#pragma once

#include "platform/service/Sessions.h"
#include "production/mobileserver/GestRest.h"
#include "production/mobileserver/InregProdFinit.h"
#include "production/mobileserver/Livrare.h"
#include "production/mobileserver/Locatii.h"
#include "production/mobileserver/Pachete.h"

namespace GestMobSrv {

// The numbers of the options from 1 to 15, each with a comma behind it: "4,6,".
QString TextOptiuniGestMob(const TSetOfOptiuniGestMob& optiuni);

class TDataSnapTalvikMobile : public TSession {
public:
    // Never throws for a database problem: each call tries to connect anew.
    explicit TDataSnapTalvikMobile(
        std::shared_ptr<TIncarcateSingure> incarcate = std::make_shared<TIncarcateSingure>());

    // Calls a published method, named in any letter case. Returns its output parameters and then its result. Throws for an
    // unknown method, for wrong parameters, and what the method lets through.
    QVariantList Apeleaza(const QString& metoda, QStringList parametri);
    void AfterWork() override { ElibereazaConexiunea(*FdmTalvikC); }
    void Rest() override { InchideConexiunea(*FdmTalvikC); }
    void Wake() override { RedeschideConexiunea(*FdmTalvikC); }

private:
    struct TApel;
    struct TMetoda;
    static const std::vector<TMetoda>& Metode();

    bool LoginNVTalvik(const TApel& apel);
    void LogOffNVTalvik(const TApel& apel);
    QVariantList Inregistrat(const TApel& apel, const TRaspuns& raspuns); // logs it; returns the method's outputs
    void LogScanare(const TApel& apel, const TRaspuns& raspuns);
    void FaraEroare(const std::function<void()>& scrieInLog);
    TConfigGestMob& Configuratii(); // throws without a database

    const std::unique_ptr<TDataModuleTalvikClient> FdmTalvikC;
    TTalvikClientInregProdFinit FMobInregProdFinit{*FdmTalvikC};
    TTalvikClientLivrare FMobLivrare;
    TTalvikClientPachetMobile FMobPachetMobile{*FdmTalvikC};
    TTalvikClientContinutPachet FMobContinutPachet{*FdmTalvikC};
    TTalvikClientLocatiiComanda FMobLocatiiComanda{*FdmTalvikC};
    TTalvikClientLocatiiTocCcv FMobLocatiiTocCcv{*FdmTalvikC};
    TTalvikClientGestRest FMobGestRest{*FdmTalvikC};
};

} // namespace GestMobSrv
