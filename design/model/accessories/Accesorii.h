// The accessory list of a window, a panel or an order: the articles that go with it besides profiles, glass and
// hardware, what each of them belongs to, and whether it counts in a firm order and in listings.
#pragma once

#include "design/definitions/parts/Accesoriu.h"
#include "design/definitions/parts/CustomAccesorii.h"
#include "platform/base/StringList.h"

#include <memory>
#include <vector>

class TComandaCFU;
class TFereastraUsa;
class TKSClientDataSet;
class TNVEngine;
class TOchi;
class TRama;
struct TTermopan;

// Owned by its window, panel or order; a panel's members use the panel's list. Indexes run from 0. Look-ups answer null
// outside the list; what reads or writes one accessory throws there.
class TAccesorii : public TCustomAccesorii {
public:
    TAccesorii(TObjComanda* ParinteObj, TNVEngine* NVEngine);
    TAccesorii(TComandaCFU* ParinteCom, TNVEngine* NVEngine);
    ~TAccesorii() override;
    TAccesorii(const TAccesorii&) = delete;
    TAccesorii& operator=(const TAccesorii&) = delete;

    TNVEngine* FNVEng;
    std::vector<TAccesoriu> FAccesorii;
    TComandaCFU* FParinteCom = nullptr;               // only for the order's own list
    int FIndexAccPtDocumenteAccesoriu = 0;            // the accessory whose documents are being generated
    TArrayOfTVariabila FVariabileAdausuri;            // markup variables
    bool FswReConsum = true, FswModificat = true;     // as stored; see swReConsum and swModificat
    std::unique_ptr<TKSClientDataSet> FcdsPretPerCat; // prices per category, filled by the costing
    TStringList FMsgErr, FMsgBlockSave, FMsgBlockReports;

    // ---- The records ----
    int Count() const override { return int(FAccesorii.size()); }
    int HighIndex() const override { return Count() - 1; }
    int LastIndex() const { return Count() - 1; }
    TAccesoriu* PAccesoriu(int Index) override;
    TAccesoriu GetAccesorii(int Index) const;
    TAccesoriu* PAccesoriuIDLocal(const QString& AIDLocal);
    int IndexAccDupaIDLocal(const QString& AIDLocal) const; // -1 when there is none
    int IndexAccDupaIDUnicProfilAdausToc(int AIDUnicPr) const;
    void SeteazaCodUnicElement(int Index, int Cod); // these two set no flags
    void SeteazaIDUnicProfilAdausToc(int Index, int IDUnicPr);
    // Appends a copy and sets no flags. ActualizeazaAcc: takes what it costs the glass from the catalogue.
    void AddSimple(const TAccesoriu& Accesoriu, bool ActualizeazaAcc);
    void AddComplete(const TAccesoriu& Accesoriu); // AddSimple and PostAdd
    void PostAdd(int AIndex);                      // sets the flags and measures the accessory on its window
    void PostAddAll();
    void Delete(int Index);     // makes the consumption of the whole order due, also for an index outside the list
    void DeleteSimpleTheLast(); // sets no flags
    void Clear();
    void InlocuiesteAcc(int Index, const TAccesoriu& AAccesoriu); // replaces it
    void SetAccesorii(int Index, const TAccesoriu& Value);        // replaces it when something that counts differs

    // ---- Change flags; both read false for an empty list ----
    bool swModificat() const { return FswModificat && Count() > 0; }
    bool swReConsum() const { return FswReConsum && Count() > 0; }
    bool swReConsumNecesarInConsum() const { return swReConsum(); }
    void SetswReConsum(bool Value); // stays true while an accessory has errors; true makes all scripts run again
    void SetVariabileAdausuri(const TArrayOfTVariabila& Value);
    double ValVariabilaAdausuri(const QString& Denumire) const; // 0 when absent
    void ReseteazaCacheScript();
    bool EroriLaCalculareConsDeb() const; // the last calculation failed on an accessory
    bool AreAccesoriiCareNecesitaCalculareConsumPentruVizualizareCorecta() const; // one changes the drawing

    // Add the text unless it is empty or there.
    void MsgErrAdd(const QString& s);
    void MsgBlockSaveAdd(const QString& s);
    void MsgBlockReportsAdd(const QString& s);

    // ---- What an accessory belongs to; null when there is none ----
    TComandaCFU* Comanda() const;
    TFereastraUsa* FereastraDeCareApartine(int IndexAcc) const;
    TFereastraUsa* FereastraDeCareApartineOricare(int IndexAcc) const; // else a panel's first member
    TOchi* OchiDeCareApartine(int IndexAcc) const;
    TOchi* Ochi2DeCareApartine(int IndexAcc) const;
    QString OchiDeCareApartineStr(int IndexAcc) const; // the number of that opening's first filling
    // Its window, else the list's position; null for the order's own list, whose accessories belong to FParinteCom.
    TObjComanda* ObjDeCareApartine(int IndexAcc) const;
    QString ApartineDe(int IndexAcc) const; // window and filling as a text
    void SeteazaApartineDe();               // stores that text in every accessory
    QString Amplasare(int IndexAcc) const;  // its location, else its position's
    void ActualizeazaPozitieFerUsa();       // follows the position to its new number
    // Quantities follow the position's pieces, of which there were ACantitatePrecedenta.
    void RefaceNrBucAccDacaTrebuie(int ACantitatePrecedenta);
    void RefaceNrBucAccesoriuDacaTrebuie(int AIndexAcc, int ACantitatePrecedenta);
    double DifC_GeamAccSus(const TOchi* AOchi) const; // what the accessories take off the top of that opening's glass

    // ---- Firm orders and listings ----
    bool GetInclusInComandaV12(int AIndexAcc) const;
    void SetInclusInComandaV12(int AIndexAcc, bool Value);
    bool IncluseToateInComanda() const;
    void SetIncluseToateInComanda(bool Value);
    void SetInclusInComandaLaToate(const TAccesorii& AAccBaza); // copies the flags, index by index
    bool GetExclusLaListare(int AIndexAcc) const;
    void SetExclusLaListare(int AIndexAcc, bool Value);
    bool ExcluseToateLaListare() const;
    void SetExcluseToateLaListare(bool Value);

    // ---- What accessory scripts are told about the parent ----
    QString SerieProfileParinte(int i) override;
    QString SubSerieProfileParinte(int i) override;
    TCuloareSimplu CuloareParinte(int i) override;
    QString TermopanParinte(int i) override;
    int GrosimeTermopanParinte(int i) override;
    double WidthParinte(int i) override;
    double TotalWidthParinte(int i) override;
    double HeightParinte(int i) override;
    double TotalHeightParinte(int i) override;
    TCustomComandaCFU* ParinteCustomComanda() override;
    TCustomComandaCFU* CustomComanda() override;
    bool DeschidereExtCcvParinte(int i) override;
    QString TipDeschidereCcvParinte(int i) override;
    QString CodCcvParinte(int i) override;
    QString CodPragParinte(int i) override;
    QString CodRamaJosParinte(int i) override;
    double DornmassParinte(int i) override;
    double InaltimeManerFaltParinte(int i) override;
    QString CodManerIntParinte(int i) override;
    QString CodManerExtParinte(int i) override;
    double BucArtFeroInSetParinte(int AIndexAcc, const QString& ACod) override;
    double ParentFrameProfileWidth(int i) override;
    TCustomOchi* CustomOchiDeCareApartine(int i) override;
    TCustomOchi* CustomOchi2DeCareApartine(int i) override;
    bool ViewFromInside() override;
    TTipParinte TipParinte() override;

private:
    explicit TAccesorii(TNVEngine* NVEngine);
    bool EsteIndex(int Index) const { return Index >= 0 && Index < Count(); }
    TAccesoriu& Acc(int Index);
    const TAccesoriu& Acc(int Index) const;
    void MarcheazaSchimbat();
    TTermopan TermopanAcc(int i) const;
    const TProfil* ProfilJosAcc(int i) const;
    TRama* RamaAcc(int i) const;      // the ring in which its opening lies
    TOchi* OchiCuCcvAcc(int i) const; // the opening that holds that ring
};
