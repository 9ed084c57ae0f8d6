// The five tabs that count, for a period, what each user did at each post: reads, labour hours or labour price.
#pragma once

#include "KSComponents/data/KSClientDataSet.h"
#include "production/supervision/watch/Vedere.h"

#include <span>

class QButtonGroup;
class QCheckBox;
class QDateEdit;
class QLineEdit;
class QTimeEdit;
class TGroupGrid;

// What differs between the tabs.
struct TFelCitiri {
    TTipCitiri Tip;
    const char *Fila, *Grid; // object names
    QString Titlu;
};
std::span<const TFelCitiri> FeluriCitiri();

class TVedereCitiri : public TVedere {
public:
    TVedereCitiri(const TLegaturiWatch& legaturi, const TFelCitiri& fel);

    void Arata() override;
    void LimbaSchimbata() override;
    void ScrieSetari(TRegistru& registru) override;

private:
    QLayout* CreeazaOptiunile();
    void PuneTitlurile();
    void Reimprospateaza();
    TSqlQuery* CitirilePostului(const TPostWatch& post) const; // null for a post that the element tables don't have
    void NumaraLaPost(const TPostWatch& post, TDateTime start, TDateTime end);
    void AdunaPeUtilizatori(TSqlQuery& citiri, int nrPost, double valoareaUneiCitiri);
    void ExportaExcelDetaliatPerPost();

    const TTipCitiri FTip;
    TKSClientDataSet FTotaluri; // a row for each user, a column for each post
    TDataSource FSursa{&FTotaluri};
    TGroupGrid* const FGrid;
    QDateEdit *const dtpDataStart, *const dtpDataEnd;
    QTimeEdit *const dtpOraStart, *const dtpOraEnd;
    QCheckBox* const cbxSiSecundar;
    QLineEdit* edtTaraLivrare = nullptr; // only for windows
    QButtonGroup* FContorizare = nullptr;
};
