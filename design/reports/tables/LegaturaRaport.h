// How a dataset is published to report templates. The listing module and the local database each keep a list of these.
#pragma once

#include <QString>
#include <vector>

class TDataSet;

struct TLegaturaRaport {
    QString Name;                // of the link, which templates store too: "OfertareDS"
    QString UserName;            // what templates and their scripts call the dataset: "Ofertare"
    TDataSet* DataSet = nullptr; // not owned
    bool OpenDataSource = true;  // the report opens the dataset; otherwise its module does
};
using TLegaturiRaport = std::vector<TLegaturaRaport>;
