// The editor through which an order's scripts and web pages change an accessory list. The hosting editor supplies it;
// the design engine has none of its own.
#pragma once

#include <QString>
#include <QVariant>
#include <functional>
#include <memory>

class TAccesorii;
class TDataSet;
class TNVEngine;
class TOchi;

// Details of an accessory as a web editor changes them. Null leaves a detail as it is.
struct TAccDetaliiWebMod {
    QVariant Quantity, LocalPrice, Observation, X, Y, U1, U2, ManualAngles, AnglesFromFrame, Coding, Location, Discount,
        Installation, DeliveryOnWindow, ManualDimensions, WithinWindowDimensions, PozitieFataDeFer, Color,
        ColorInterior, ColorExterior;
};

// Edits one accessory list; nothing reaches the list before Save. The current accessory is the row of ListTable.
class ISelectieAccesorii {
public:
    virtual ~ISelectieAccesorii() = default;

    virtual void Open() = 0;                // called first
    virtual TDataSet& CatalogueTable() = 0; // the articles on offer, with "Cod_Mag"
    // One row per accessory, with "CodInitial" and its index in the list, "IndexAccVechi". Deleting a row deletes it.
    virtual TDataSet& ListTable() = 0;
    virtual void AddCurrentCatalogueRow() = 0; // the new accessory becomes the current one
    // Puts the current accessory on the opening and links it to its glass unit. Returns the id of the link.
    virtual QString BindToGlass(TOchi& ochi) = 0;
    virtual void SetQuantity(double v) = 0;
    virtual void SetPrice(double v) = 0;
    virtual void SetRemark(const QString& v) = 0;
    virtual void SetDetails(const TAccDetaliiWebMod& v) = 0;
    virtual bool Save() = 0; // may throw EAbort
};

// Installed by the host before other threads start. While it is empty, the order's editing operations change nothing and
// return false.
extern std::function<std::unique_ptr<ISelectieAccesorii>(TNVEngine&, TAccesorii&)> FabricaSelectieAccesorii;
