// The satellite that follows orders beyond the element just scanned: the offers of a period with what is left at the final
// posts, and the windows and accessories of the offer under the cursor.
#pragma once

#include "production/client/satellites/Satelit.h"
#include "production/clientcore/NVTalvikWatchBaza.h"

#include <QHash>
#include <QStringList>

class QCheckBox;
class QLineEdit;
class QPushButton;
class QSplitter;
class TDateEdit;
class TDBGrid;
class TDBGridFilter;
class TGrilaFerestre;
class TKSComboBox;

class TFormUrmarire : public TFormSatelit {
public:
    explicit TFormUrmarire(const TLegaturiSateliti& legaturi);
    ~TFormUrmarire() override;

    void CitesteSetari(const TRegistru& reg) override;
    void ScrieSetari(TRegistru& reg) const override;
    void Porneste() override { UmplePerioadele(); }
    void LimbaSchimbata() override { UmplePerioadele(); }
    void SincronizeazaUrmarire() override; // takes cycle and date from the element found
    void DupaComanda() override { Reimprospateaza(); }

    void Reimprospateaza(); // nothing while it runs already

private:
    void UmplePerioadele();
    int CicluAles() const; // 0: none
    void SchimbaCiclul();
    void InainteDeElemente();
    void DupaElemente(int ultima);
    void SalveazaColoane() const;

    TNVTalvikWathBaza FNVTalvikWathBaza;
    TKSComboBox* cboxPerioadaOf;
    QLineEdit* edtCodCicluProd;
    TDateEdit* dtpDataProductie;
    QCheckBox* cbxDoarComandCurenta;
    QPushButton* btnRefresh_2;
    TDBGridFilter* dbgfOferte;
    TGrilaFerestre* dgDesenFer;
    TDBGrid *dbgPosturiFer, *dbgAccesorii;
    QSplitter* FImpartire;
    QHash<const TDBGrid*, QStringList> FCampuriAsezate; // fields whose columns stand as the user left them
    bool FSeSincronizeaza = false;                      // several filters change at once: one refresh follows
};
