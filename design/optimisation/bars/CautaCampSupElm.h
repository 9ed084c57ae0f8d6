// The columns of an order's elements that a plant prints on the labels of cut pieces.
#pragma once

#include "platform/base/DateTime.h"

#include <QStringList>
#include <map>
#include <memory>

class TDateLoc;
class TSqlQuery;

// Reads each offer's elements once and keeps them. Must not outlive the local database.
class TCautaCampSupElm {
public:
    // ACampuri: names separated by commas. Throws EDatabaseError for one that is no plain name.
    TCautaCampSupElm(TDateLoc& dateLoc, const QString& ACampuri);
    ~TCautaCampSupElm();

    // Returns <CampSupElm 0N="name" 0V="value" 1N=… />; nothing for an unknown element.
    QString XML(const QString& AIDUnicOferta, int APrimulCodUnicElement, TDateTime ADataOferta);

private:
    TDateLoc& FDateLoc;
    QStringList FCampuri;
    std::map<QString, std::unique_ptr<TSqlQuery>> FQuery; // by offer
};
