// A table whose columns may hold several values, one per line.
#pragma once

#include "KSComponents/data/KSClientDataSet.h"

// Asks that a line of the column, without blanks at its ends, is the value; letter case counts.
struct TCriteriuListaCRLF {
    QString Camp, Valoare;
    QString Inainte = {}, Dupa = {}; // marks that may stand around the value in a line, both together
    bool InclusivVid = true;         // an empty column passes
    bool VerificaAmbele = false;     // one mark alone is enough
};

class TCNCClientDataSet : public TKSClientDataSet {
public:
    explicit TCNCClientDataSet(const QString& name = {});
    ~TCNCClientDataSet() override;

    // Criteria count together with the filter text while Filtered is on. A missing column lets every row pass.
    void AdaugaLaFiltruListaCRLF(const TCriteriuListaCRLF& criteriu);
    void ResetezaToateFiltrele(); // removes the criteria; filter text and switch stay

    // Like Locate, but a stored text also matches by one of its lines.
    bool LocateCRLF(const QString& campuri, const QVariantList& valori);

protected:
    bool RowPasses(const TRowView& row) const override;

private:
    struct TCriteriu {
        QString Camp;
        QStringList Linii; // that pass
        bool InclusivVid;
        mutable bool LipsaSpusa = false; // the log knows that the column is missing
    };
    std::vector<TCriteriu> FCriterii;
};
