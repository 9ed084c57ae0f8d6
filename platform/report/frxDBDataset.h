// A report link: the name under which templates see a dataset.
#pragma once

#include <QString>

class TDataSet;

struct TfrxDBDataset {
    QString Name;                // component name; a template's "DataSet"
    QString UserName;            // a template's "DataSetName", and the name in expressions
    TDataSet* DataSet = nullptr; // not owned; none: no rows
    bool OpenDataSource = true;  // a closed dataset is opened; else it has no rows
};
