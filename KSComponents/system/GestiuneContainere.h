// What a host may want to know of the data containers that its engine uses. Engines take a pointer that may be null.
#pragma once

#include <QString>

class IGenericGestiuneContainere {
public:
    virtual ~IGenericGestiuneContainere() = default;

    // Before the catalogue maintenance looks for the container's archive.
    virtual void PregatesteContainer(const QString& caleDate, const QString& numeContainer) = 0;
    // When a folder cache opens or closes an archive.
    virtual void ArhivaDeschisa(const QString& fisier) = 0;
    virtual void ArhivaInchisa(const QString& fisier) = 0;
};
