// Any request of a handheld is decoded without an error, and any text arrives as the one parameter that it was sent as.
#include "production/mobileserver/RestCodec.h"

using namespace GestMobSrv;

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* date, size_t marime) {
    const QByteArray bytes(reinterpret_cast<const char*>(date), qsizetype(marime));
    const QByteArrayList linii = bytes.split('\n');
    THttpServerRequest cerere;
    cerere.Method = marime % 2 ? "GET" : "POST";
    cerere.Path = "/datasnap/rest/" + linii.value(0);
    cerere.Headers = {{"pragma", linii.value(1)}, {"authorization", linii.value(2)}};
    cerere.Body = linii.value(3);
    const TRestCall apel = TRestCodec::Decode(cerere);
    if (apel.Kind == TRestCall::Foreign || (apel.SessionId && apel.SessionId->isEmpty())) abort();

    const QString text = u'x' + QString::fromLatin1(bytes);
    cerere.Path = "/datasnap/rest/C/M/" + text.toUtf8().toPercentEncoding();
    cerere.Body.clear();
    if (TRestCodec::Decode(cerere).Parameters != QStringList{text}) abort();
    return 0;
}
