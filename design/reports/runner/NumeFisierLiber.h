// Names for documents and requests that are numbered through.
#pragma once

#include "platform/base/Cai.h"

#include <QFile>

// Returns the two parts with the smallest number from 1 on between them for which there is no file.
inline QString NumeFisierLiber(const QString& inainte, const QString& dupa) {
    for (int numar = 1;; ++numar)
        if (const QString fisier = inainte + QString::number(numar) + dupa; !QFile::exists(CalePeDisc(fisier)))
            return fisier;
}
