// The cockpit's stand-in on the system's own HTTP server.
#include "samples/SampleEndpoint.h"

#include "containers/FisierPartajat.h"
#include "platform/base/Check.h"

#include <QProcess>

TSampleEndpoint::TSampleEndpoint(const QString& folder, int port, bool keepsFiles)
    : CertificateFile(folder + u"/cockpit.pem"_s) {
    const QString keyFile = folder + u"/cockpit.key"_s;
    QProcess openssl;
    openssl.start(u"openssl"_s, u"req -x509 -newkey ec -pkeyopt ec_paramgen_curve:prime256v1 -nodes -subj /CN=cockpit "
                                "-addext subjectAltName=IP:127.0.0.1"_s.split(u' ')
                                    << u"-keyout"_s << keyFile << u"-out"_s << CertificateFile);
    // waitForFinished is also false when openssl cannot be started or takes longer than Qt's 30
    // seconds.
    NV_CHECK(openssl.waitForFinished() && openssl.exitCode() == 0);
    const THttpServerSettings settings{.Port = port,
                                       .LargestBody = 64 << 20,
                                       .AllowedAddresses = {u"127.0.0.1"_s},
                                       .KeyPem = CitesteFisierPartajat(keyFile).Continut,
                                       .CertificatePem = CitesteFisierPartajat(CertificateFile).Continut};
    FServer = std::make_unique<THttpServer>(settings, [=, this](THttpServerRequest request, THttpReply reply) {
        const std::scoped_lock lock(FLock);
        if (keepsFiles) {
            const QString time = QDateTime::currentDateTime().toString(u"yyyy-MM-dd_hh-mm-ss"_s);
            // The request joins FRequests only below, hence the 1: the first body's file ends in
            // "_1", and two bodies of the same second get different names.
            ScrieFisierPartajat(u"%1/%2_%3.xml"_s.arg(folder, time).arg(FRequests.size() + 1), request.Body);
        }
        // Status is read once, so test and answer agree even if another thread changes it
        // meanwhile. With 0 the reply is kept, unused, as long as the endpoint lives.
        if (const int status = Status)
            reply({status});
        else
            FUnanswered.push_back(std::move(reply));
        FRequests.push_back(std::move(request));
    });
}

QString TSampleEndpoint::Url() const { return u"https://127.0.0.1:%1/"_s.arg(FServer->Port()); }

std::vector<THttpServerRequest> TSampleEndpoint::Requests() const {
    const std::scoped_lock lock(FLock);
    return FRequests;
}
