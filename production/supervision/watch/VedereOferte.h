// The tab "Oferte": the orders of a period with their progress at the final posts, and the windows and other elements of
// the order under the cursor. The lists are the tracking base's.
#pragma once

#include "production/supervision/watch/Vedere.h"

class QCheckBox;
class QComboBox;
class QSplitter;
class TColoanePastrate;
class TDBGrid;
class TDBGridFilter;
class TGrilaFerestre;
class TKSComboBox;
class TSetariWatch;

class TVedereOferte : public TVedere {
public:
    TVedereOferte(const TLegaturiWatch& legaturi, const TSetariWatch& setari);
    ~TVedereOferte() override;

    void CitesteSetari(const TRegistru& registru) override;
    void Arata() override;
    void LimbaSchimbata() override;
    void ScrieSetari(TRegistru& registru) override;

protected:
    void showEvent(QShowEvent* eveniment) override; // the settings tab may have changed the final posts

private:
    // The parts of the tab, from the top.
    QLayout* CreeazaOptiunile();
    void PregatesteGrilaOferte();
    QWidget* CreeazaFerestrele();
    QWidget* CreeazaDetaliile();
    TDBGrid* GrilaElemente(const char* nume, TDataSource& sursa, const QString& sectiune = {});

    void UmplePerioadele();
    void UmplePosturile(const QString& ales);
    void AplicaNefinalizate();
    void Reimprospateaza(); // nothing while it runs already
    void InainteDeScrollOferte();
    void DupaScrollOferte(int ultima);

    void ModificaNumarulMaxim();
    void ExportaOfertele();
    QString CampFinalAles() const; // of the selected column; empty for another column, and without the right to mark
    void MarcheazaComandaCitita();
    void AfiseazaDocumente(const TDataSet& element, const QString& campTabel);

    const TSetariWatch& FSetari;
    TKSComboBox* const cboxPerioadaOf;
    QComboBox* const cboxPostFerComNefin;
    QCheckBox *cbxDoarNefinalizate = nullptr, *cbxDoarDinTalvik = nullptr;
    TDBGridFilter* const dbgfOferte;
    TGrilaFerestre* const dgDesenFer;
    QSplitter* FImpartire = nullptr;
    std::vector<TColoanePastrate*> FColoaneElemente;
};
