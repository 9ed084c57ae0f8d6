// What a window, a door and a panel have in common as positions of an order: number, texts, colours, prices, messages,
// and the flags that say what has to be saved or calculated again.
//
// TObjComanda <- TNVWindowDoorPanel <- TNVWindowDoor <- TCustomFereastraUsa <- TFereastraUsa
//                TNVWindowDoorPanel <- TNVPanel      <- TCustomPanou        <- TPanou
#pragma once

#include "KSComponents/drawing/Culori.h"
#include "KSComponents/drawing/NVDXF.h"
#include "KSComponents/geometry/Geometrie.h"
#include "design/definitions/Enumerari.h"
#include "design/definitions/orders/DatePozitie.h"
#include "design/definitions/orders/Variabila.h"
#include "platform/base/ScriptVisible.h"
#include "platform/base/StringList.h"

#include <QVariant>
#include <array>
#include <memory>
#include <optional>
#include <vector>

class TCustomComandaCFU;
class TCustomFormaNereg;
class TCustomOchi;
class TCustomRama;
class TKSClientDataSet;
class TNVEngine;
class TVCLCanvasEml;
struct TDetaliiCremon;
struct TSuprafataTermopan;
struct TTermopan;

// The values of a position whose writers do more than store them. Order files hold them under these names.
struct TValoriPozitie {
    // The change flags. A change of the model sets the first two and clears the third.
    bool FswModificat = false;   // the file no longer holds the position; saving clears it
    bool FswReConsum = false;    // consumption, prices and weights are old; the consumption run clears it
    bool FswVerificatIy = false; // bars and sashes passed their stiffness check since the last change

    TCustomComandaCFU* FParinteCustomComanda = nullptr; // the order, which owns the position or its panel
    int FPozitie = 0;                                   // members of a panel: the panel's x 1000 + their own
    int FNrBucati = 1;                                  // identical pieces
    QString FAmplasare, FEtaj, FApartament;             // location, floor, flat
    QString FCodObj;
    QString FCodFormaPredef, FCodFormaPredefBlocata; // predefined shape: from which it was made, to which it is locked
    QString FObservatii, FObservatii2, FObservatii3, FObservatii4, FObservatii5;
    QString FCuloarePlc, FCuloarePlcObs;            // cladding colour, its remark
    QString FTipMontaj, FTipMontaj_Dibluri;         // installation kind, dowel kind
    QString FAdausuri, FAdausuriMontaj;             // markup texts of the position, of its installation
    TArrayOfTVariabila FVariabileAdausuri;          // of the last price formation
    QVariant FPretTamplarieFixat, FPretMontajFixat; // Null: not fixed
    TKSPointD FPunctSectiune;                       // X of the vertical section, Y of the horizontal one
    double FTransmitanta_Uw = 0;                    // thermal transmittance
    TSetariTabelPret FSetariTabelPret;
    bool FswSaListatProductie = false;                       // listed for production
    bool FInclusInComanda = false, FExclusLaListare = false; // as stored; see InclusInComanda and ExclusLaListare
};

// An order owns its positions, a panel its members; an order never outlives its engine.
//
// A value that anybody may write is a public field. A value whose writing marks the position has a reader and a writer.
class TObjComanda : public ScriptVisible {
public:
    explicit TObjComanda(TNVEngine* Eng);
    ~TObjComanda() override;
    TObjComanda(const TObjComanda&) = delete;
    TObjComanda& operator=(const TObjComanda&) = delete;

    TNVEngine* const FNVEng;
    QString FTip;                      // "Fereastra", "Usa", "UsaBalcon", "Panou"
    QString FSubPozitie, FSubPozitie2; // sub-position codes of the last consumption run
    QString FSerieProfile, FSubSerieProfile;
    TCuloareSimplu FCuloare;
    QString FDenCuloare, FCuloareBaza, FCuloareInt, FCuloareExt, FDenCuloarePlc; // texts of the colours for listings

    bool FswRe_AplicaLogica_PrindereBandou = true; // the bar-fastening rules must run again
    QString FswSaOptimizat;                        // optimisation notes, name=value lines
    bool FswSeScriuDocumenteNVTalvik = false;      // being drawn for production documents

    int FUltimulIDUnicProfil = 0;                   // the last one handed out
    std::unique_ptr<TNVDXF> FSectiuneO, FSectiuneV; // horizontal and vertical section; never null
    TRectDXF FSectiuneO_Limits, FSectiuneV_Limits;
    TDateCreare FDateCreare, FDateCalcConsum;                      // creation, last consumption calculation
    double FMateriale_Pret_Elm = 0, FMateriale_GreutateKg_Elm = 0; // materials of the position,
    double FMateriale_Pret_Elm_Montaj = 0, FMateriale_GreutateKg_Elm_Montaj = 0; // of its installation
    std::unique_ptr<TKSClientDataSet> FcdsPretPerCat; // prices per category, see CreazaTabelPretPerCategorie

    TStringList FMesajeCalculareConsum;
    // Errors, what blocks saving, what blocks reports; the same from strength checks. Compared exactly.
    TStringList FMsgErr, FMsgBlockSave, FMsgBlockReports;
    TStringList FMsgErr_Rezistenta, FMsgBlockSave_Rezistenta, FMsgBlockReports_Rezistenta;
    bool sw = false; // scratch flag of the calculations

    // Returns the values and flags as stored, for file readers, copying and restoring: writing them marks nothing and
    // reaches no member of a panel.
    TValoriPozitie& Stocat() { return FValori; }
    const TValoriPozitie& Stocat() const { return FValori; }

    // The marks of the model's own operations. Unlike SetswModificat and SetswReConsum they set only this position's
    // flags and leave the bar-fastening rules alone.
    void MarcheazaModificat() { FValori.FswModificat = true; }
    void MarcheazaSchimbat() { FValori.FswModificat = FValori.FswReConsum = true; } // and its consumption due
    // The same two marks through the writers, with all that follows from them.
    void SetModificatSiReConsum() { SetswModificat(true), SetswReConsum(true); }

    // ---- Readers ----
    TCustomComandaCFU* ParinteCustomComanda() const { return FValori.FParinteCustomComanda; }
    int Pozitie() const { return FValori.FPozitie; }
    int NrBucati() const { return FValori.FNrBucati; }
    const QString& Amplasare() const { return FValori.FAmplasare; }
    const QString& Etaj() const { return FValori.FEtaj; }
    const QString& Apartament() const { return FValori.FApartament; }
    const QString& CodObj() const { return FValori.FCodObj; }
    const QString& CodFormaPredef() const { return FValori.FCodFormaPredef; }
    const QString& CodFormaPredefBlocata() const { return FValori.FCodFormaPredefBlocata; }
    const QString& Observatii() const { return FValori.FObservatii; }
    const QString& Observatii2() const { return FValori.FObservatii2; }
    const QString& Observatii3() const { return FValori.FObservatii3; }
    const QString& Observatii4() const { return FValori.FObservatii4; }
    const QString& Observatii5() const { return FValori.FObservatii5; }
    const QString& CuloarePlc() const { return FValori.FCuloarePlc; }
    const QString& CuloarePlcObs() const { return FValori.FCuloarePlcObs; }
    const QString& Adausuri() const { return FValori.FAdausuri; }
    const QString& AdausuriMontaj() const { return FValori.FAdausuriMontaj; }
    const TArrayOfTVariabila& VariabileAdausuri() const { return FValori.FVariabileAdausuri; }
    const QVariant& PretTamplarieFixat() const { return FValori.FPretTamplarieFixat; }
    const QVariant& PretMontajFixat() const { return FValori.FPretMontajFixat; }
    const TKSPointD& PunctSectiune() const { return FValori.FPunctSectiune; }
    double Transmitanta_Uw() const { return FValori.FTransmitanta_Uw; }
    const TSetariTabelPret& SetariTabelPret() const { return FValori.FSetariTabelPret; }
    bool swVerificatIy() const { return FValori.FswVerificatIy; }
    bool swSaListatProductie() const { return FValori.FswSaListatProductie; }

    // ---- Writers ----
    // These mark the position modified when the value differs.
    void SetObservatii(const QString& v);
    void SetObservatii2(const QString& v);
    void SetObservatii3(const QString& v);
    void SetObservatii4(const QString& v);
    void SetObservatii5(const QString& v);
    void SetCodFormaPredef(const QString& v);
    void SetCodFormaPredefBlocata(const QString& v);
    void SetPretTamplarieFixat(const QVariant& v);
    void SetPretMontajFixat(const QVariant& v);
    void SetPunctSectiune(const TKSPointD& v);
    void SetSetariTabelPret(const TSetariTabelPret& v);
    void SetswSaListatProductie(bool v);
    void SetInclusInComanda(bool v);
    void SeteazaSimplu_CuloarePlc(const QString& v); // the profiles stay as they are
    void SeteazaSimplu_CuloarePlcObs(const QString& v);
    void SetTransmitanta_Uw(double v); // by more than 1e-6

    // These also make its consumption due; the first two also when nothing differs.
    virtual void SetParinteComanda(TCustomComandaCFU* v);
    void SetVariabileAdausuri(const TArrayOfTVariabila& v);
    void SeteazaSimplu_TipMontaj(const QString& v);
    void SetTipMontaj(const QString& v); // and puts the dowel kind in line with it
    void SetTipMontaj_Dibluri(const QString& v);

    // Never marks. In a firm order a position that is not included stays excluded.
    void SetExclusLaListare(bool v);
    void SeteazaFortat_ExclusLaListare(bool v) { FValori.FExclusLaListare = v; }

    // ---- Computed ----
    bool InclusInComanda() const;                  // counts in its order; in an offer always, without an order never
    bool ExclusLaListare() const;                  // left out of listings
    bool DesenareTransparenta() const;             // drawn faded
    bool SeNumara(TModInsumareElemente Mod) const; // a count or sum of that mode takes it
    int PozitieBaza() const {
        return FValori.FPozitie >= 1000 ? FValori.FPozitie / 1000 : FValori.FPozitie;
    }                                                                       // of the panel for its members
    int GenereazaIDUnicProfil(int NrProfile);                               // the first id of a new block of so many
    QString ObservatiiNr(int n) const;                                      // remark 1 to 5, "err" for any other number
    QString ObservatiiComplete(const std::array<QString, 5>& Coduri) const; // lines "code - remark" of those not empty
    void AddMesajeCalculareConsum(const QString& s);                        // once

    // ---- Answered by windows and panels ----
    // Not const: answers rebuild caches, and a panel's size query lays out its members. Texts are untranslated unless
    // stated, sizes mm, areas m2. Those without "= 0" have the base behaviour told beside them.

    // Flags and simple properties.
    virtual bool swModificat() { return FValori.FswModificat; }
    virtual bool swReConsum() { return FValori.FswReConsum; }
    virtual void SetswModificat(bool v); // true makes the bar-fastening rules due
    virtual void SetswReConsum(bool v) = 0;
    virtual void SetswVerificatIy(bool v) { FValori.FswVerificatIy = v; }
    virtual void SetPozitie(int v) { FValori.FPozitie = v; }
    virtual void SetAmplasare(const QString& v); // these three mark the position modified when the value differs
    virtual void SetEtaj(const QString& v);
    virtual void SetApartament(const QString& v);
    virtual void SetCodObj(const QString& v) = 0;
    virtual void SetAdausuri(const QString& v) = 0;
    virtual void SetAdausuriMontaj(const QString& v) = 0;
    virtual void SetNrBucati(int v) = 0;
    virtual QString TipFereastra() { return {}; } // window type
    virtual void SetTipFereastra(const QString&) {}
    virtual QString TipMontaj() = 0; // of a panel member: its panel's
    virtual QString TipMontaj_Dibluri() = 0;
    virtual void ConformeazaTipMontaj_Dibluri() = 0; // puts the dowel kind in line with the installation kind
    // The cladding's remark, where the cladding has that colour.
    virtual void Set_CuloarePlcObs(const QString& Obs, const QString& CulDeVerificat) = 0;
    virtual bool CodObjEsteUnic() = 0;     // no other position has its object code; true without an order
    virtual QString TipEN() { return {}; } // "Window", "Door", "BalconyDoor" for windows
    virtual int NrBucatiTotal() { return FValori.FNrBucati; }    // of a panel member: times the panel's pieces
    virtual double ValVariabilaAdausuri(const QString& Den) = 0; // markup variable, 0 when absent
    virtual bool swReConsumNecesarInConsum() = 0;                // the consumption must be calculated
    virtual void DeselecteazaTotul() = 0;

    // Sizes and drawing.
    virtual double Width() = 0; // without additional profiles
    virtual double Height() = 0;
    virtual void SetWidth(double v) = 0;
    virtual void SetHeight(double v) = 0;
    virtual double TotalWidth() = 0; // with them
    virtual double TotalHeight() = 0;
    virtual double DxfWidth() = 0; // room of the section drawings beside and above it
    virtual double DxfHeight() = 0;
    virtual int CoteWidthMM(TVCLCanvasEml* Suprafata) = 0; // paper mm for the dimension lines; the canvas may be null
    virtual int CoteHeightMM(TVCLCanvasEml* Suprafata) = 0;
    virtual bool DesenVedereInterior(TTipViewSide Vedere = wsGlobalSettings) = 0; // drawn as seen from inside
    virtual bool DesenVedereExterior(TTipViewSide Vedere = wsGlobalSettings) { return !DesenVedereInterior(Vedere); }
    virtual TCustomFormaNereg* FN() = 0; // its outline, null for a rectangular window

    // Codes and names for lists and reports.
    virtual QString CodToc() = 0; // frame
    virtual QString DenumireToc() = 0;
    virtual QString DenumireTocCuPozitii() = 0; // translated
    virtual QString CodCulAplIntToc() = 0;
    virtual QString CodCulAplExtToc() = 0;
    virtual QString CodCercevea() = 0; // sash
    virtual QString DenumireCercevea() = 0;
    virtual QString CodLacrimar() = 0; // drip
    virtual QString DenumireLacrimar() = 0;
    virtual QString CodBandou() = 0; // bars
    virtual QString DenumireBandou() = 0;
    virtual QString CodStulp() = 0; // false mullions
    virtual QString DenumireStulp() = 0;
    virtual QString CodPrag() = 0; // threshold
    virtual QString DenumirePrag() = 0;
    virtual QString CodSpros() = 0; // glazing bars
    virtual QString DenumireSpros() = 0;
    virtual QString CuloareSpros() = 0;
    virtual QString DenumireManer() = 0; // handles, and their heights from the bottom, in the rebate
    virtual QString CoteManerDeJos() = 0;
    virtual QString CoteManerFalt() = 0;
    virtual QString ArticoleFeronerieAfisatePeOferta() = 0;
    virtual QString CodBaghetaDinConsum() = 0; // glazing bead, its additional profile, glass gasket: by the consumption
    virtual QString DenBaghetaDinConsum() = 0;
    virtual QString CodPrSupBaghetaDinConsum() = 0;
    virtual QString DenPrSupBaghetaDinConsum() = 0;
    virtual QString CodGarnituraGeamDinConsum() = 0;
    virtual QString ListaCodTermopanVirgula() = 0; // glass units
    virtual QString ListaDenTermopan() = 0;
    virtual TCodDen CodDenOtelToc() = 0; // steels
    virtual TCodDen CodDenOtelCercevea() = 0;
    virtual TCodDen CodDenOtelBandou() = 0;

    // Questions.
    virtual bool AreFormeNereg() = 0; // it has an outline of its own
    // It counts by Mod and some opening is no rectangle. Whether it counts stays in sw.
    virtual bool AreIntradevarFormeNereg(TModInsumareElemente Mod) = 0;
    virtual bool AreSusJosStDrClare() = 0; // its four sides can be told apart
    virtual bool ToateLaturileToculuiAuAcelasiProfil() = 0;
    virtual bool AreSprosuri() = 0;
    virtual bool AreSprosuriTip(TTipSpros Tip) = 0;
    virtual bool AreAccesoriiIncluseInComanda() = 0;
    virtual bool AreAccesoriiIncluseLaListare() = 0;
    virtual bool AreFeronerieDeUsa() = 0;
    virtual std::optional<TDetaliiCremon> AreFeronerieCuBroasca() = 0; // its lock
    virtual bool AreDeschidereExtInToc() = 0;                          // a sash in the frame opens outwards
    virtual bool EsteUsaCuDeshidereExt() = 0;                          // a door that opens outwards

    // Parts of the model, in the order of its registers, a panel's member after member.
    virtual std::vector<TCustomOchi*> ListaOchiuri() = 0; // all openings
    virtual std::vector<TCustomRama*> ListaRame() = 0;    // all rings
    virtual std::vector<TCustomRama*> ListaCcv() = 0;     // the sashes

    // Areas, materials, weights, prices. "Total": with additional profiles; "Brut": of the enclosing rectangle.
    virtual double SuprafataTamplarieMP() = 0;
    virtual double SuprafataTamplarieMPTotal() = 0;
    virtual double SuprafataTamplarieMPBrut() = 0;
    virtual double SuprafataTamplarieMPBrutTotal() = 0;
    virtual double SuprafataProfilVizibilMP() = 0;
    virtual double SuprafataProfilVizibilMPTotal() = 0;
    virtual double SuprafataGeamVizibilMP() = 0;
    virtual double PerimetruGeamVizibilML() = 0; // m
    virtual double Materiale_Pret_Elm_Total() = 0;
    virtual double Materiale_GreutateKg_Elm_Total() = 0;
    virtual double Materiale_Pret_Elm_Montaj_Total() = 0;
    virtual double Materiale_GreutateKg_Elm_Montaj_Total() = 0;
    virtual TGreutateTermen GreutateInKgDinConsum(bool CuTermopan) = 0;     // by the order's consumption
    virtual TGreutateTermen GreutateInKgDinConsumPart(bool CuTermopan) = 0; // by the engine's partial one
    virtual double PretFaraTVA() = 0;
    virtual double PretCuTVA() = 0;
    virtual double PretAccFaraTVA() = 0; // accessories
    virtual double PretAccCuTVA() = 0;
    virtual double PretTamplarie() = 0;
    virtual double PretMontaj() = 0;
    // Adds its glass surfaces, summed by glass name.
    virtual void CompleteazaSuprafataSiPerimetruGeam(std::vector<TSuprafataTermopan>& Lista, int NrBuc) = 0;

    // Changes.
    // A new glass unit where the present one has that name; empty: everywhere.
    virtual void SchimbaTermopan(const TTermopan& Nou, const QString& DenDeSchimbat) = 0;
    virtual void SchimbaCuloarePlacare(const TCuloare& Culoare) = 0; // on every profile
    virtual void StergePrSupCaAccDacaAccNuMaiExista() = 0; // drops additional profiles whose accessory is gone
    // Add to the list of that name, unless the text is empty or there.
    void MsgErrAdd(const QString& s) { AdaugaMesaj(FMsgErr, s); }
    void MsgBlockSaveAdd(const QString& s) { AdaugaMesaj(FMsgBlockSave, s); }
    void MsgBlockReportsAdd(const QString& s) { AdaugaMesaj(FMsgBlockReports, s); }
    void MsgErr_RezistentaAdd(const QString& s) { AdaugaMesaj(FMsgErr_Rezistenta, s); }
    void MsgBlockSave_RezistentaAdd(const QString& s) { AdaugaMesaj(FMsgBlockSave_Rezistenta, s); }
    void MsgBlockReports_RezistentaAdd(const QString& s) { AdaugaMesaj(FMsgBlockReports_Rezistenta, s); }
    virtual void Msg_Rezistenta_Clear() = 0; // empties the strength lists

protected:
    static void AdaugaMesaj(TStringList& lista, const QString& s); // unless the text is empty or there

private:
    template <class T>
    void Schimba(T& camp, const T& v); // marks the position modified and stores, when the value differs

    TValoriPozitie FValori;
};

// "Categorie", "Valuta", "PretCuTaxe": the prices per category of a position or an accessory list.
std::unique_ptr<TKSClientDataSet> CreazaTabelPretPerCategorie();
