// What a user reads when something fails.
#include "KSComponents/text/Mesaje.h"

#include "platform/base/Exception.h"
#include "platform/base/NVLog.h"

#include <typeinfo>
#if __has_include(<cxxabi.h>)
#include <cxxabi.h>
#endif

namespace {
// Built at the first call, so it is ready even when another static object registers a translator
// during start-up.
TTraducatorMesaj& Traducator() {
    static TTraducatorMesaj traducator;
    return traducator;
}

// Through the reference typeid yields the type that was really thrown, not std::exception itself.
QString NumeTip(const std::exception& e) {
    const char* nume = typeid(e).name();
#if __has_include(<cxxabi.h>)
    int stare = 0;
    // The demangler allocates its result with malloc, so std::free must release it. It returns
    // null when it fails, and the raw name below is used instead.
    const std::unique_ptr<char, void (*)(void*)> citet(abi::__cxa_demangle(nume, nullptr, nullptr, &stare), std::free);
    if (citet) return QString::fromUtf8(citet.get());
#endif
    return QString::fromUtf8(nume);
}
} // namespace

void InregistreazaTraducatorMesaj(TTraducatorMesaj traduce) { Traducator() = std::move(traduce); }

QString TraduceMesajExceptie(const QString& text) {
    if (!Traducator()) return text;
    try {
        return Traducator()(text);
    } catch (const std::exception& e) { // must not replace the error that is being told
        TNVLog::ScrieInLog(u"Mesajul nu a putut fi tradus: "_s + QString::fromUtf8(e.what()));
        return text;
    }
}

void TraduceMesajSiStergeDetalii(QString& mesaj, QString& pozitie, QString& unitate) {
    if (!Traducator() || mesaj.isEmpty()) return;
    mesaj = TraduceMesajExceptie(mesaj);
    // The details go even when the translator threw and the message came back unchanged.
    pozitie.clear();
    unitate.clear();
}

void TraduceMesajSiStergeDetaliu(QString& mesaj, QString& pozitie) {
    QString unitate;
    TraduceMesajSiStergeDetalii(mesaj, pozitie, unitate);
}

bool EsteExceptieMesajUtilizator(const std::exception& e) {
    return dynamic_cast<const EMesajUtilizator*>(&e) || dynamic_cast<const EDoNotSendException*>(&e);
}

QString TextExceptie(const std::exception* e) {
    if (!e) return {};
    const auto* aNoastra = dynamic_cast<const Exception*>(e);
    const QString mesaj = aNoastra ? aNoastra->Message() : QString::fromUtf8(e->what());
    // The translator gets class name and message as one text, such as "std::runtime_error: abc",
    // so its lookup must cope with the prefix.
    if (!Traducator() || EsteExceptieMesajUtilizator(*e)) return mesaj;
    return TraduceMesajExceptie((aNoastra ? aNoastra->ClassName() : NumeTip(*e)) + u": "_s + mesaj);
}

QString TextExceptieCurenta() {
    // A bare throw with no exception in flight would end the program through std::terminate.
    // Rethrowing recovers the type inside a catch (...).
    if (!std::current_exception()) return {};
    try {
        throw;
    } catch (const std::exception& e) {
        return TextExceptie(&e);
    } catch (...) {
        return u"Eroare necunoscuta"_s;
    }
}
