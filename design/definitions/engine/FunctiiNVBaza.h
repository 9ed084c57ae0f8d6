// The part of the engine's function library that needs no engine beside it: tests on profile kinds, opening codes, the
// passwords of order files, prices with taxes. IFunctiiNV (FunctiiNVIntf.h) adds what the whole engine answers.
#pragma once

#include "design/definitions/Enumerari.h"

#include <QByteArray>
#include <QString>
#include <QStringList>

class TDataSet;
class TNVEngine;
class TNVTrsStringsV2;
class TStringTreeNode;
struct TProfil;

struct TPretCuValuta {
    double Pret = 0;
    QString Valuta;
};
struct TCategoriiPret { // price categories of a colour
    QString Baza, Int, Ext, Flt;
};

// The engine owns it; everybody else keeps a plain pointer.
class TFunctiiNVBaza {
public:
    TFunctiiNVBaza(TNVTrsStringsV2* rs, TNVEngine* engine) : FNVEng(engine), FRS(rs) {}
    virtual ~TFunctiiNVBaza();
    TFunctiiNVBaza(const TFunctiiNVBaza&) = delete;
    TFunctiiNVBaza& operator=(const TFunctiiNVBaza&) = delete;

    // ---- Passwords of order files. They serve only when longer than four characters. ----

    QString CripteazaParolaCFU(const QString& parola) const; // as the catalogue's settings store it
    // Takes over number 1 or 2. Empty or of odd length: nothing. A text that is not hexadecimal raises, since no order
    // could be read.
    void DecripteazaParolaCFU(const QString& parolaStocata, int numar);
    QString ParolaCFU() const { return FParolaCFU; }
    QString ParolaCFU2() const { return FParolaCFU2; }
    QString ParolaCFUExpConsElmTotal() const { return FParolaCFUExpConsElmTotal; }
    QString ParolaExportERP() const { return FParolaExportERP; }
    void SetParolaExportERP(const QString& parola) { FParolaExportERP = parola; }

    void CripteazaCuParolaCFU(QByteArray& continut) const;   // the image of an order file, in place, with password 1
    bool DecripteazaCuParolaCFU(QByteArray& continut) const; // false, and unchanged, when neither password fits

    // ---- Codes and texts; unknown ones come back unchanged ----

    QString DeschidereOpusaStDr_RO(const QString& cod) const; // "OBS" <-> "OBD", ...
    QString DeschidereStDrX_RO(const QString& cod) const;     // "OBS", "OBD" -> "OBX", ...
    QString ReferintaOpusa(const QString& referinta) const;   // keyword of hardware tables: "SusSt" <-> "JosDr", ...
    QString ExtrageDoarTextDinRTF(const QString& rtf) const;

    bool RO_UM_EsteBucata(const QString& um) const; // the unit counts pieces
    // The quantity of an accessory is its dimension; only accessories of their own table have such quantities.
    bool RO_UM_CantCaDimensiune(const QString& um, TTipSursaAccesoriu sursa) const;

    // ---- Prices with taxes, of a catalogue row ----

    QStringList FCampuriPretAnulate; // tax and rebate columns that count 0

    double PretCuTaxe(const TDataSet& rand, const QString& campPret) const;
    double PretCuTaxe(const TDataSet& rand, double pretBaza) const;
    TPretCuValuta PretCuTaxeV(const TDataSet& rand, const QString& campPret) const;
    TPretCuValuta PretCuTaxeV2(const TDataSet& rand, double pretBaza) const;

    // Of the base table's row when it has prices, else from the price table, by the code and, if any is given, the
    // price categories. The price table stays on the row found: callers read the loss percentage there. Without a row
    // the price is 0 in the currency "!!!", and "nod", when given, gets a message that names "apelant" and "functie".
    TPretCuValuta PretCuTaxeFind(const TDataSet* tabelBaza, TDataSet* tabelPreturi, const QString& functie,
                                 const QString& apelant, TStringTreeNode* nod, const QString& cod,
                                 const TCategoriiPret& categorii = {}, bool culAplDiferite = false) const;
    // The same from the price table alone.
    TPretCuValuta PretCuTaxeProfile(TDataSet* tabelPreturi, const QString& cod, const TCategoriiPret& categorii,
                                    const QString& functie, const QString& apelant, TStringTreeNode* nod,
                                    bool culAplDiferite = false) const;
    TPretCuValuta PretCuTaxeProfileFaraMsg(TDataSet* tabelPreturi, const QString& cod,
                                           const TCategoriiPret& categorii = {}, bool culAplDiferite = false) const;
    TPretCuValuta PretCuTaxeProfileCuPr(TDataSet* tabelPreturi, const QString& functie, const QString& apelant,
                                        TStringTreeNode* nod, const TProfil& profil) const;

    // ---- Kinds of profiles, by the catalogue's keyword (TIP_PROFIL, TipProfilConsDeb), compared exactly ----

    bool RO_ProfilToc(const QString& tipProfilRO) const;
    bool RO_ProfilPrag(const QString& tipProfilRO) const;
    bool RO_ProfilCcv(const QString& tipProfilRO) const; // any sash but CerceveaBandou
    bool RO_ProfilCcvInterior(const QString& tipProfilRO) const;
    bool RO_ProfilCcvExterior(const QString& tipProfilRO) const;
    bool RO_ProfilCcvInversor(const QString& tipProfilRO) const;
    bool RO_ProfilCcvBandou(const QString& tipProfilRO) const;
    bool RO_ProfilStulp(const QString& tipProfilRO) const;
    bool RO_ProfilBandou(const QString& tipProfilRO) const;
    bool RO_ProfilT(const QString& tipProfilRO) const; // divides an opening: mullions and T bars
    bool RO_ProfilCcvStulpCcvbandouCcvInv(const QString& tipProfilRO) const;
    bool RO_ProfilAdausToc(const QString& tipProfilRO) const;
    bool RO_ProfilImbinare(const QString& tipProfilRO) const;
    bool RO_ProfilOtel(const QString& tipProfilRO) const;
    bool RO_ProfilLacrimar(const QString& tipProfilRO) const;
    bool RO_ProfilSipca(const QString& tipProfilRO) const;
    bool RO_ProfilSupSipca(const QString& tipProfilRO) const;
    bool RO_ProfilSprosInt(const QString& tipProfilRO) const;
    bool RO_ProfilSprosExt(const QString& tipProfilRO) const;
    bool RO_ProfilRamaSudataAcc(const QString& tipProfilRO) const;
    bool RO_ProfilTipX(const QString& tipProfilRO) const;       // a placeholder that a real profile replaces
    bool RO_ProfilCuSipca(const QString& tipProfilRO) const;    // takes a glazing bead
    bool RO_ProfilPtDebitare(const QString& tipProfilRO) const; // goes to the cutting list

    // ---- Tables ----

    // A row other than the current one holds the code. The dataset keeps its row.
    bool VerificaCodDublu(TDataSet& tabel, const QString& campCod, const QString& cod) const;
    // Stands on the default hardware of series, sub-series and group; unless strict, else on that of all sub-series
    // ("*").
    bool cdsSetariFeronerieImplicita_Locate(TDataSet& tabel, const QString& serie, const QString& subSerie,
                                            const QString& grupa, bool strict) const;

protected:
    TNVEngine* FNVEng;
    TNVTrsStringsV2* FRS;
    QString FParolaCFU, FParolaCFU2, FParolaCFUExpConsElmTotal, FParolaExportERP; // in the clear
};
using IFunctiiNVBaza = TFunctiiNVBaza;
