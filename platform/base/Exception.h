// The root of all errors of the system, and the kinds that decide what the user sees and what the crash reporter sends.
#pragma once

#include "platform/base/Literals.h"

#include <QByteArray>
#include <QString>
#include <exception>

class Exception : public std::exception {
public:
    explicit Exception(QString mesaj) : FMesaj(std::move(mesaj)), FMesajUtf8(FMesaj.toUtf8()) {}

    const QString& Message() const { return FMesaj; }
    const char* what() const noexcept override { return FMesajUtf8.constData(); } // the message in UTF-8
    virtual QString ClassName() const;                                            // every subclass answers its own name

private:
    QString FMesaj;
    QByteArray FMesajUtf8;
};

// Declares an exception class that differs from its base only by name and meaning.
#define NV_EXCEPTION(Nume, Baza)                                                                                       \
    class Nume : public Baza {                                                                                         \
    public:                                                                                                            \
        using Baza::Baza;                                                                                              \
        QString ClassName() const override { return u"" #Nume ""_s; }                                                  \
    }

NV_EXCEPTION(EConvertError, Exception);                // a text is not the number, date or encoding that it should be
NV_EXCEPTION(EArgumentOutOfRangeException, Exception); // an index outside a list
NV_EXCEPTION(EMesajUtilizator, Exception);             // a message meant for the user, shown as it stands
NV_EXCEPTION(EDoNotSendException, Exception);          // an expected failure: shown, never sent as a crash report
NV_EXCEPTION(EVerNVMinException, EDoNotSendException); // this program is too old for the data it was given
