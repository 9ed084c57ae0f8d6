// What all parts of one engine share: paths, the user, the data container's cache, settings tables, messages, drawing
// resources, the current machine. The engine owns it; everybody else keeps a plain pointer and reads the fields.
#pragma once

#include "design/definitions/engine/CaiNilvo.h"
#include "design/definitions/engine/ComutatoareProfilSup.h"
#include "platform/base/Formate.h"

#include <QStringList>
#include <QVariant>
#include <memory>

class TDataSet;
class TFolderCache;
class TKSGraphicsGlobal;
class TSetariDateCDS;
class TStringTree;

// How the current machine welds mullions ("Bnd") into frames and sashes. Lengths are mm.
struct TSetariSuduraBandouri {
    // Limits of the welding line.
    int Domeniu1X_Sudura = 0, Domeniu2X_Sudura = 0, Domeniu1Y_Sudura = 0, Domeniu2Y_Sudura = 0;
    int NrCapete_SuduraX = 4;                                  // welding heads
    bool DoarBndV_SuduraX = false, DoarBndToc_SuduraX = false; // only vertical ones, only those of the outer frame
    bool DoarBndCuWeld_SuduraX = false;                        // only profile variants that end in "weld"
    // All or none: in the window, of a direction, of a direction's candidates, with frame and sashes counted apart.
    bool ToateBndSauNu_SuduraX = false, ToateBndAceeasiDirSauNu_SuduraX = false;
    bool ToateBndSudAceeasiDirSauNu_SuduraX = false, ToateBndSauNuCcvImpreunaSiTocSeparat_SuduraX = false;
    bool BndSiDoarPeOParte_SuduraX = false, NuBndDinUsa_SuduraX = false; // fastened on one side too; none in doors
    // Null: no such rule. Size of the ring; distances from axis to axis.
    QVariant DimRamaMin_SuduraX, DimRamaMax_SuduraX, DimRamaMaxOriz_SuduraX, DimRamaMaxLatInalt_SuduraX;
    QVariant DimMinAxAxTocBnd_SuduraX, DimMinAxAxBndBnd_SuduraX;
    QStringList PerechiBndToc_SuduraX;         // "mullion,frame" codes that may be welded together; none: all
    QStringList DeschideriExSuduraBnd_SuduraX; // opening codes that forbid it
};

// What is set for the current machine. A column of its settings has the name of its field.
class TVariabile_NV_Baza : public TSetariSuduraBandouri {
public:
    // Drawer rules of the cutting lists.
    bool SertarBandouPerRama = false, SertarBandouDeLaRamaInCareEste = false, SertarStulpDupaCcvInactiva = false;
    bool SertarPrSupSeparatDeToc = false, SertarToc_PrimeleCeleFaraCcv = false;
    bool SertarTocSiCcv_DupaRastelLivrare = false, SertarTocSiCcv_DupaTipImbColt = false;

    bool swIntreabaDacaSeSudeazaBandouri = false; // the fastening rules ask the user once, then clear it
    bool swSeGenereazaRapoarte = false;           // while reports are made

    void Reset_SetariCNC_Sudura(); // the welding settings as at the start; the drawer rules stay
    // From the current row; null or without rows: all as at the start. A row without drawer columns (the series'
    // settings, read in the midst of a run) leaves the drawer rules of the machine.
    void Set_SetariCNC_Sudura(const TDataSet* setari);
    bool PerechiBndToc_SuduraX_InLista(const QString& codBandou, const QString& codToc) const; // the pair has a line
};

class TVariabile_NV : public TVariabile_NV_Baza, public TComutatoareProfilSup {
public:
    TVariabile_NV();
    ~TVariabile_NV();
    TVariabile_NV(const TVariabile_NV&) = delete;
    TVariabile_NV& operator=(const TVariabile_NV&) = delete;

    // The paths, as a record and one by one; the engine sets both.
    TCaiNilvo Path;
    QString sAppExePath, sRootPath, sTempPath, sDatePath_DBNames, sDatePath, sDateFolder, sDateLocalePath,
        sConsumuriPath, sRapunsEMail_Path, sFastReport_Path;

    // Errors and warnings of the engine, and its fonts: never null.
    std::unique_ptr<TStringTree> Mesaje, MesajeWarn;
    std::unique_ptr<TKSGraphicsGlobal> FKSGraphicsGlobal;
    // Null until the engine has a data container.
    std::unique_ptr<TFolderCache> FccDateCache;
    std::unique_ptr<TSetariDateCDS> SetariDate;   // settings stored in the catalogue
    std::unique_ptr<TSetariDateCDS> SetariLocale; // settings of this workstation

    TFormatSettings AFormatSettings; // the user's number and date formats, for what he reads and types only

    // Kind of the server of the local database and of the production data: "SQLite", "SQL Server", "MySQL",
    // "PostgreSQL".
    QString sDateLocalePeServerX, sDateTalvikPeServerX;

    // The user who logged in.
    QString sUserName, sUserName_Cod, sUserName_Nume, sUserName_Tel, sUserName_email, sUserName_Functie,
        sUserName_Dealer, sUserName_Grupa;
    QString sUserName_GrupaBazaDate;           // name of the data container
    QString sUserName_UtilizatoriInGrupa;      // users of his group, each followed by a carriage return
    QStringList SL_UserName_SeriiPermise;      // profile series that he may use; none: all
    bool swInregistrareCopieInComenzi = false; // registered copies also go into the orders

    int Tip_NumeFisierSalvat = 1; // how saved files are named, 1 to 10; 10: by the pattern
    QString Tip_NumeFisPersonalizat;

    QString sDenSetariCNC, sDenSetariCNCVarianta,
        sCodSetariCNC;                            // current machine settings: name, variant, machine code
    bool swListProdDinOrice = false;              // production documents may be listed from everywhere
    bool swArticoleGoaleLaInceput = false;        // cutting and label tables ask for empty labels at their start
    bool swBlocheazaVerificareRezistenta = false; // strength is not checked, for the time of a calculation
    // Hinge codes, and those of bottom hinges, that matter for welding; empty unless a host fills them.
    QStringList SList_SuduraCodBalamale, SList_SuduraCodBalamaleJosCcv;

    bool SetariDateInitializat() const; // SetariDate is there and open
    void ClearMesaje();
    int MesajeCount() const; // errors and warnings

    int GetVersiuneNVInBD(); // version of the catalogue; 0 when it cannot be read, and the log tells why
    // Version of the catalogue's technical tables, as its settings remember it.
    int TechnicalDBVersionFromDB() const; // 0 when not set
    bool TechnicalDBVersionOK() const;    // up to date, or there are no settings
    void SetTechnicalDBVersion();         // marks it as up to date and saves the settings
};
