// The engine's function library as everything below the engine sees it. TFunctiiNV implements it.
//
// Arguments that the whole interface shares: "nod" takes messages, "prog" shows progress, and both may be null;
// "apelant" is the caller's text in messages. A dataset by reference must be given and, when it is const, stands on the
// row that is meant. Windows, openings, shapes and orders come without const, since some answers rebuild their caches.
// Lengths are mm.
#pragma once

#include "design/definitions/engine/FunctiiNVBaza.h"
#include "design/definitions/engine/FunctiiNVTipuri.h"
#include "design/definitions/parts/Feronerie.h"

#include <memory>

class Exception;
class IGenericComboBox;
class IGenericProgressBar;
class TBazaDateCDS;
class TCacheOptimizari;
class TClientDataSet;
class TCNCClientDataSet;
class TComandaCFU;
class TFormaNereg;
class TKSClientDataSet;
class TKSGraphicsGlobal;
class TLatura;
class TPanou;
class TProfilSupLatura;
class TRama;
class TSqlConnection;
class TSqlParams;
class TVCLCanvasEml;
struct TAccesoriu;
struct TApelFunctie;
struct TCodOtelDXF;
struct TDateClient;
struct TImpartLat;
struct TListaProfile;
struct TProfilSup;
struct TSetariCNC;

class IFunctiiNV : public TFunctiiNVBaza {
public:
    using TFunctiiNVBaza::TFunctiiNVBaza;

    // ---- Names of positions and documents ----

    // "Fereastră03 - 2 buc. (A1)", member 2 of panel 3 as "03.02". swDoarCuCodificare: the code alone, if there is one;
    // swRO: in Romanian. In the second form a negative number or count is left out.
    virtual QString FormateazaDenumire(const TObjComanda& obj, bool swDoarCuCodificare, bool swRO,
                                       bool swCuNrBuc) const = 0;
    virtual QString FormateazaDenumire(const QString& nume, int nrNume, int nrBuc, const QString& codificare) const = 0;
    virtual QString FormateazaDenumireOfCom(const QString& tip, int nr, const QString& nume) const = 0;
    virtual TDenumireDescompusa DeformateazaDenumire(const QString& den) const = 0;
    virtual QString ExtrageNumar(const QString& text) const = 0; // of a display name: "F03.2" -> "03002"
    virtual QString ExtrageNume(const QString& text) const = 0;  // what stands before the first digit
    // "F7"; a panel's member has the panel's number.
    virtual QString CodificareScurtaFerUsa(TFereastraUsa& fer) const = 0;
    // Short label of a position or an order in consumption and cutting tables.
    virtual QString ProdusPrescurtat(const TObjComanda& obj) const = 0;
    virtual QString ProdusPrescurtat(TComandaCFU& comanda) const = 0;
    virtual QString ROTipObjToIndiceObj(const QString& tipObiectRO) const = 0; // "UsaBalcon" -> "UB", translated
    // The label by its parts; a negative position stands for the order and gives fisCom.
    virtual QString ObiectComanda(int pozFerUsa, const QString& tipObj, const QString& fisCom,
                                  bool swCompact) const = 0;
    virtual QString ObiectComandaCodObj(int pozFerUsa, const QString& tipObj, const QString& fisCom,
                                        const QString& codObj, bool swCompact) const = 0;

    // ---- Opening modes, their Romanian codes ("OBS") and translated ones ----

    virtual QString CodDeschidereTradus(TModDeschidere mod) const = 0;
    virtual QString CodDeschidereTradus(const QString& codRO) const = 0; // empty for an unknown one
    virtual QString CodDeschidere_RO(TModDeschidere mod) const = 0;
    virtual QString CodDeschidere_RO(const QString& codTradus) const = 0;
    virtual QString CodDeschidere_RO_DinDen(const QString& denumire) const = 0;
    virtual TModDeschidere ModDeschidere_RO(const QString& codRO) const = 0; // mdNedefinit for an unknown one
    virtual QString DenumireDeschidere(TModDeschidere mod) const = 0;
    // Returns the code with left and right, or top and bottom, exchanged; empty when it has no opposite.
    virtual QString DeschidereOpusa_RO(const QString& codRO) const = 0;
    // Returns the mode with left and right, or top and bottom, exchanged; unchanged when it has no opposite.
    virtual TModDeschidere DeschidereOpusa_Imperial(TModDeschidere mod) const = 0;
    // Returns the mode with left and right exchanged.
    virtual TModDeschidere DeschidereOpusa_StDr(TModDeschidere mod) const = 0;
    virtual QString DeschidereRO(const QString& deschidereRO_X, bool dreapta) const = 0; // "OBX" -> "OBS" or "OBD"
    virtual bool EsteDeschidereStDrX_RO(const QString& deschidereRO) const = 0;          // a side-neutral code
    // A sash here may open outwards, by the opening's place and the series' settings.
    virtual bool Ccv_DeschidereExteriorPermisaInOchi(TOchi& ochi) const = 0;

    // ---- Sides and positions ----

    virtual TPozitieProfilSDSJ PozitieLaturaBalamale(TModDeschidere mod) const = 0; // the hinges' side; ppNu for none
    virtual TLaturaManer PozitieLaturaManerDupaModDeschidere(TModDeschidere mod) const = 0;
    // The upper or left one of the two sides between hinges and handle, and the lower or right one.
    virtual TPozitieProfilSDSJ PozitieLaturaLateralSusSt(TModDeschidere mod) const = 0;
    virtual TPozitieProfilSDSJ PozitieLaturaLateralJosDr(TModDeschidere mod) const = 0;
    virtual TLatura* DeterminaLaturaBalamale(TFormaNereg& forma, TModDeschidere mod) const = 0;
    // The side that a keyword of the hardware tables' columns "Latura" and "Referinta" means.
    virtual TPozitieProfilSDSJ PozitieLaturaDupaCampulLaturaFero(const QString& latura, TModDeschidere mod,
                                                                 TPozitieProfilSDSJ posLatBal,
                                                                 TPozitieProfilSDSJ posLatManer) const = 0;
    virtual TPozitieProfilSDSJ PozitieLaturaDupaCampulLaturaFero(const QString& latura, TOchi& ochi) const = 0;
    virtual TPozitieProfilSDSJ PozitieLaturaDupaCampulReferintaFero(const QString& referinta,
                                                                    TPozitieProfilSDSJ posLatura,
                                                                    TPozitieProfilSDSJ posLatManer,
                                                                    TPozitieProfilSDSJ posLatBal) const = 0;
    virtual TPozitieProfilSDSJ
    PozitieLaturaDupaCampulReferintaFero(const QString& referinta, TPozitieProfilSDSJ posLatura, TOchi& ochi) const = 0;
    virtual TPozitieProfilSDSJ PozitieProfilOpus(TPozitieProfilSDSJ poz) const = 0;
    virtual TPozitieProfilSDSJ PozitieProfilSt(TPozitieProfilSDSJ poz) const = 0; // turned to the left
    virtual int PozitieProfilCaNumar(TPozitieProfilSDSJ poz) const = 0;
    // Positions as texts: Romanian ("St"), "O" and "V" for directions, translated, translated at length.
    virtual QString PozitieProfilRO(TPozitieProfilSDSJ poz, bool inverseazaStDr = false) const = 0;
    virtual QString PozitieProfilOVRO(TPozitieProfil poz) const = 0;
    virtual TPozitieProfilSDSJ PozProfilDinPozitieProfilRO(const QString& pozitieRO) const = 0;
    virtual QString PozitieProfilTradus(const QString& pozProfilRO) const = 0;
    virtual QString PozitieProfilTradus(TPozitieProfilSDSJ poz) const = 0;
    virtual QString PozitieProfilTradusLarg(const QString& pozProfilRO) const = 0;
    virtual TPozitieProfilSDSJ PozitieProfilBandouSDSJ(TOchi& ochi, int indexBnd) const = 0;
    // The side carries the handle: of a sash, of the frame around a sash.
    virtual bool LaturaNeregAreManer(TRama& rama, TLatura* latura) const = 0;
    virtual bool LaturaNeregTocAreManer(TOchi& ochiToc, TLatura* latura) const = 0;
    virtual TLatura* LaturaPrSupLat(const TProfilSupLatura& prSupLat) const = 0; // on which it sits; null for none
    virtual double UnghiAbsolutBandouSelectat(TFereastraUsa& fer) const = 0;     // degrees, -1 when none
    // Corners x, y, x, y ...
    virtual std::unique_ptr<TFormaNereg> CreareFormaNereg(const std::vector<double>& xy) const = 0;

    // ---- Colours and steel codes from catalogue rows ----
    // "varianta" is the colour-code column of the profile. A missing column gives the code "??" and a message.

    virtual TCuloareBaza ExtrageCuloareBazaDinTabel(const TDataSet& cdsCulori, int varianta, TStringTreeNode* nod,
                                                    const QString& apelant) const = 0;
    virtual std::optional<TCuloareBaza> ExtrageCuloareBazaDinTabelLocate(TDataSet& cdsCulori, int varianta,
                                                                         const QString& culoare, TStringTreeNode* nod,
                                                                         const QString& apelant) const = 0;
    virtual TCuloareBaza ExtrageCuloareBazaPrDinTabel(const TDataSet& cdsProfile, const TDataSet& cdsCulori,
                                                      TStringTreeNode* nod, const QString& apelant) const = 0;
    virtual TCuloare ExtrageCuloareAplDinTabel(const TDataSet& cdsCulori, int varianta) const = 0;
    virtual std::optional<TCuloare> ExtrageCuloareAplDinTabelLocate(TDataSet& cdsCulori, int varianta,
                                                                    const QString& culoare, TStringTreeNode* nod,
                                                                    const QString& apelant) const = 0;
    virtual TCuloare ExtrageCuloarePlcDinTabel(const TDataSet& cdsCuloriPlc, int varianta, TStringTreeNode* nod,
                                               const QString& apelant) const = 0;
    virtual TCuloare ExtrageCuloarePlcPrDinTabel(const TDataSet& cdsProfile, const TDataSet& cdsCulori,
                                                 TStringTreeNode* nod, const QString& apelant) const = 0;
    // Fills the colours of a profile record; whether every colour needed was found.
    virtual bool ExtrageCuloriPrDinTabel(const TDataSet& cdsProfile, TDataSet* cdsCulori, TDataSet* cdsCuloriApl,
                                         const TCuloareSimplu& culori, TProfil& profil, TStringTreeNode* nod,
                                         const QString& apelant) const = 0;
    virtual QString VariantaCodCuloare(int varianta, const TDataSet& cdsCul, TStringTreeNode* nod,
                                       const QString& apelant) const = 0;
    virtual QString VariantaCodCuloare(const TDataSet& articol, const TDataSet& cdsCul, TStringTreeNode* nod,
                                       const QString& apelant) const = 0;
    virtual QString CategoriePret(TDataSet& culoriApl, const QString& culoareApl, const QString& prefixMesajErr,
                                  TStringTreeNode* nod) const = 0;
    // Replaces former colour names; whether there was one.
    virtual bool RemapeazaCuloriProfil(TProfil& profil, const TTabeleCulori& tabele) const = 0;
    virtual TCulBazaBagheta DeterminaCulBazaBaghetaIntExt(const TProfil& profil, TOchi& ochi,
                                                          const TTabeleCulori& tabele) const = 0;
    // Steel texts of the catalogue: "code", "code,IX", "code>DXF(...)".
    virtual TCodOtelSiIx ExtrageCodOtelSiIx(const QString& codOtel) const = 0;
    virtual void CompleteazaCodOtelSiExtrageFunctieDXFSiIx(const QString& codOtel, TProfil& profil) const = 0;
    virtual TOtelAles CodOtelAlesSiFunctieDXF(const TDataSet& tableProfile, const QString& codOtel) const = 0;
    // What stands between article code and colour code: of the table, else the series, else the settings.
    virtual QString SeparCodCodCul(const TDataSet* tabelOrigine, const QString& denSerieProfile) const = 0;
    virtual QString SeparCodCodCulSerie(const QString& denSerieProfile) const = 0;
    virtual QString CodProfilCuSeparatie(const QString& cod, const QString& codCuloare, const TDataSet* tabelOrigine,
                                         const QString& denSerieProfile, QString* sepCodCul = nullptr) const = 0;

    // ---- Profile records, kinds, lists for choice ----

    virtual QString MarcaProfile(const QString& serie, bool swListaProaspata) = 0;
    // Fills the whole record from a catalogue row; tables that are not given leave their fields empty.
    virtual void ExtrageProfilDinTabel(TProfil& profil, TPozitieProfilSDSJ pozP, const TDataSet& cdsProfil,
                                       const TTabeleCulori& tabele, const TCuloriProfilCerute& culori,
                                       const QString& serieProfile, TStringTreeNode* nod, const QString& apelant) = 0;
    virtual void ExtrageProfilLacrimarDinTabel(TProfil& profil, const TDataSet& cdsProfil, TDataSet& cdsCulori,
                                               TDataSet& cdsCuloriApl, TFereastraUsa& ferUsa,
                                               const TCuloareSimplu& culoarePtLacrimar,
                                               const QString& catCulPrStCcv) = 0;
    // The profile is to be turned inside out.
    virtual bool InverseazaProfilIntExt(const TProfil& profil, bool inversareProfileFereastraIntExt,
                                        TOchi* ochi) const = 0;
    virtual void InitializeazaProfilSup(TProfilSup& prNou) const = 0;
    virtual TTipProfilSimplu TipProfilSimplu(const QString& tipProfilRO) const = 0;
    virtual TTipProfilSimplu TipProfilSimpluConsDeb(const TProfil& profil) const = 0; // of its kind in cutting
    // Cutting allowance of the profile; peJumatate: for one end.
    virtual void AdaugaDeviatiiDebitare(double& lung, const TDataSet& cdsProfile, bool peJumatate) const = 0;
    virtual void AdaugaDeviatiiDebitare(double& lung, double deviatieMMperM, double deviatie,
                                        bool peJumatate) const = 0;
    // The steels of a profile where it is placed; impartLat: the bar's record, null for sides.
    virtual std::vector<TCodOtelDXF> ArmaturiProfil(const TProfil& profil, double lungPr, TOchi* ochi,
                                                    TPozitieProfilSDSJ pos, TLatura* latura, TImpartLat* impartLat,
                                                    int indexBnd) = 0;
    virtual bool AdaugaTextFaraArmaturaInListaArmaturi(const QString& denSerieProfile) const = 0;
    // Permitted total widths, one a line; and the one that an old record's width becomes.
    virtual QString ListaCotaTotal(const TDataSet& cdsProfile) const = 0;
    virtual double C_TotalDinListaCotaTotal(double oldC_Total, const TDataSet& cdsProfile) const = 0;
    // The file as the row names it, else the series' folder with the code's file.
    virtual QString DXFFileName(const QString& codProfil, const QString& serieProfile,
                                const QString& imgDXFDefinita) const = 0;
    virtual QString PrImgFileName(const QString& codProfil, const QString& defaultPrImgFolder,
                                  const QString& imgDefinita) const = 0;
    // Filter texts that leave out what is not offered; ProfileExVizualizare: the row is hidden.
    virtual QString FiltruProfileExVizualizare(const QString& tipFerUsaStringRO) const = 0;
    virtual QString FiltruProfileImbinare() const = 0;
    virtual bool ProfileExVizualizare(const TDataSet& cds, const QString& tipFerUsaStringRO) const = 0;
    // Profiles of a sub-series, from its lists of accepted and excluded ones: "code" or "code,variant" a line.
    virtual QString CreazaFiltruExSubSerie(TDataSet& cdsPr, const QString& coduriAcceptate,
                                           const QString& coduriExcluse) const = 0;
    virtual bool ProfilSubSerie(const QStringList& listaPr, const QString& cod, const QString& varianta) const = 0;
    virtual bool ProfilAcceptatDeSubSerie(const QString& coduriAcceptate, const QString& coduriExcluse,
                                          const QString& cod, const QString& varianta) const = 0;
    // Reinforcements that the chosen profile may have, as a list and as a table.
    virtual void SelProfil_CreazaTabelOtel(TClientDataSet& cdsOtel) const = 0;
    virtual QStringList SelProfil_CompleteazaOtelInLista(TDataSet& cdsPr, const TDataSet& cdsPrSel,
                                                         const TCuloareSimplu& culoarePr,
                                                         const QString& tipFerUsaStringRO,
                                                         bool excludeProfileAscunse) = 0;
    virtual void SelProfil_CompleteazaTabelOtel(TClientDataSet& cdsOtel, TDataSet& cdsPr, const TDataSet& cdsPrSel,
                                                const TCuloareSimplu& culoarePr, const QString& tipFerUsaStringRO) = 0;
    virtual void Impartire_SeteazaFiltruProfil(const TFiltruProfilImpartire& date) = 0;
    virtual void Ccv_SeteazaFiltruProfil(const TFiltruProfilCcv& date) = 0;
    // Stands on the default profile or keeps the current choice; whether a suitable row was found.
    virtual bool SeteazaProfilulImplicit(TDataSet& cdsProfile, TDataSet& cdsFinal, const QString& codImpl,
                                         const QString& codCurent, const QString& variantaCurenta) const = 0;
    virtual bool Ccv_SeteazaTabelLacrimarDupaCcv(TOchi& ochiToc, TDataSet& cdsProfile, const TDataSet* cdsCercevea,
                                                 TDataSet& cdsLacrimar, TDataSet& cdsCulori,
                                                 const QString& culoareBazaCcv, const QString& tipFerUsa,
                                                 bool& profilLacrimarChecked) const = 0;
    virtual TArrayOfTSerieSubSerie SubSerii(const QString& serie, const TFiltruSubSerii& filtru) = 0;
    virtual void SubSeriiLaSeria(const QString& serie, QStringList& sl, bool clearSL,
                                 const TFiltruSubSerii& filtru) = 0;
    // The row exists and serves the offer zones; the second also: it is offered.
    virtual bool SerieSiSubSerieZoneOfOK(const QString& serie, const QString& subSerie) = 0;
    virtual bool SerieSiSubSerieVizibila(const QString& serie, const QString& subSerie, bool atriumLite) = 0;

    // Filter texts for the kinds of the tests RO_Profil..., over the column with that name.
    virtual QString RO_FiltruToc(const QString& denCamp) const = 0;
    virtual QString RO_FiltruPrag(const QString& denCamp) const = 0;
    virtual QString RO_FiltruCcv(const QString& denCamp) const = 0;
    virtual QString RO_FiltruCcvInterior(const QString& denCamp) const = 0;
    virtual QString RO_FiltruCcvExterior(const QString& denCamp) const = 0;
    virtual QString RO_FiltruCcvBandou(const QString& denCamp) const = 0;
    virtual QString RO_FiltruCcvInv(const QString& denCamp) const = 0;
    virtual QString RO_FiltruCcvGeneral(const QString& denCamp) const = 0;
    virtual QString RO_FiltruBandou(const QString& denCamp) const = 0;
    virtual QString RO_FiltruBandouPtCcv(const QString& denCamp) const = 0;
    virtual QString RO_FiltruBandouPtToc(const QString& denCamp) const = 0;
    virtual QString RO_FiltruStulp(const QString& denCamp) const = 0;
    virtual QString RO_FiltruOtel(const QString& denCamp) const = 0;
    virtual QString RO_FiltruImbinare(const QString& denCamp) const = 0;
    virtual QString RO_FiltruImbinareComplet(const QString& denCamp) const = 0;
    virtual QString RO_FiltruSipcaComplet(const QString& denCamp) const = 0;
    virtual QString RO_FiltruLacrimar(const QString& denCamp) const = 0;
    virtual QString RO_FiltruAdausToc(const QString& denCamp) const = 0;

    // ---- Hardware sets, groups and texts ----

    virtual QString DenumireArtFero(const QString& cod) const = 0;
    virtual QString FunctiiArticoleFero(const TDataSet& articol) const = 0;
    virtual QStringList FurnizoriFeronerieLaSeria(const QString& serie, const QString& subSerie) = 0;
    // Column prefix of the default-hardware table for an opening; with "_M" behind it the brand, with "_T" the set.
    virtual QString DeterminaCampDinSetariFeronerieImplicita(const QString& codifDesc, const QString& tipFero,
                                                             TOchi& ochi, bool ochiActiv,
                                                             const TDataSet& cdsSetariFeroImpl) const = 0;
    virtual QString SetFeronerieImplicit(TOchi& ochiFERO, const TFeronerie& feronerieNoua) = 0;
    virtual QStringList GrupeFeronerieLaSeria(const QString& serie, const QString& subSerie, bool doarCeleAcceptate,
                                              bool cuTraducere) = 0;
    virtual TSeturiFeronerie SeturiFeronerieLaOchi(TOchi& ochiFERO, bool cuTraducere) = 0;
    virtual TSeturiFeronerie RefaceComboBoxSet(TCNCClientDataSet& cdsListaSeturi, TModDeschidere mod,
                                               const QString& tipFerUsa, const QString& fu, const QString& marca,
                                               const QString& subSerie) const = 0;
    virtual QStringList CompleteazaCuloriFeronerie(TDataSet& cdsCulori, bool cuTraducere) const = 0;
    virtual QString CuloareFeronerieImplicita(const TCuloareSimplu& cul, TDataSet& cdsCuloriApl, TDataSet& cdsCulori,
                                              bool descInt) const = 0;
    virtual QStringList CompleteazaListaMontaj(TDataSet& cdsMontaj, bool tradusa) const = 0;
    // Texts of a whole window or panel, each name once, joined by ", "; optional hardware one a line.
    virtual QString MarcaFeronerieFereastra(TFereastraUsa& fer) const = 0; // not translated
    virtual QString MarcaPlusCuloareFeronerieFereastra(TFereastraUsa& fer) const = 0;
    virtual QString MarcaPlusCuloareFeroneriePanou(TPanou& panou) const = 0;
    virtual QString DenFeronerieFereastra(TFereastraUsa& fer) const = 0;
    virtual QString DenFeroneriePanou(TPanou& panou) const = 0;
    virtual QString DescriereFeronerieFereastra(TFereastraUsa& fer, TDataSet& cdsListaSeturi) const = 0;
    virtual QString DescriereFeroneriePanou(TPanou& panou, TDataSet& cdsListaSeturi) const = 0;
    virtual QString OptionaleFeronerieFereastra(TFereastraUsa& fer, TBazaDateCDS* tab) const = 0; // no catalogue: empty
    virtual QString OptionaleFeroneriePanou(TPanou& panou, TBazaDateCDS* tab) const = 0;
    // Numbers the rows of an opening's hardware set; the largest number, -1 for an empty set. The second as older files
    // have it.
    virtual int SeteazaIDulInSetulDeFeronerie(TDataSet& cdsSetFer) const = 0;
    virtual int SeteazaIDulInSetulDeFeronerieVechi(TDataSet& cdsSetFer) const = 0;
    // The article's fixed handle height.
    virtual std::optional<int> AreInaltimeManerFixa(const TDataSet& cdsArtFer) const = 0;
    virtual std::optional<int> AreInaltimeManerFixa(const QString& cod) const = 0;

    // ---- Articles of a hardware set, by the keyword in "TipArticol" ----

    virtual bool TipArticol_RO_Maner(const QString& sTip) const = 0;
    virtual bool TipArticol_RO_Cremon(const QString& sTip) const = 0;
    virtual bool TipArticol_RO_CasetaManer(const QString& sTip) const = 0;
    virtual bool TipArticol_RO_Broasca(const QString& sTip) const = 0;
    virtual bool TipArticol_RO_CremonSauBroasca(const QString& sTip) const = 0;
    virtual bool TipArticol_RO_MecanismStulp(const QString& sTip) const = 0;
    virtual bool TipArticol_RO_CremonSauBroascaSauMecanismStulp(const QString& sTip) const = 0;
    virtual bool TipArticol_RO_BalamaUsa(const QString& sTip) const = 0;
    virtual bool TipArticol_RO_Butuc(const QString& sTip) const = 0;

    // The set's row is such an article of the active or inactive leaf, with a quantity. "OriginalInSet": with one in
    // the catalogue's set.
    virtual bool EsteManer(const TDataSet& cdsSet, bool canatActiv) const = 0;
    virtual bool EsteCremonSauBroasca(const TDataSet& cdsSet, bool canatActiv) const = 0;
    virtual bool EsteCremonSauBroasca_OriginalInSet(const TDataSet& cdsSet, bool canatActiv) const = 0;
    virtual bool EsteCasetaManer(const TDataSet& cdsSet, bool canatActiv) const = 0;
    virtual bool EsteBroasca(const TDataSet& cdsSet, bool canatActiv) const = 0;
    virtual bool EsteButuc(const TDataSet& cdsSet, bool canatActiv) const = 0;
    virtual bool EsteBalamaUsa(const TDataSet& cdsSet, bool canatActiv) const = 0;
    virtual bool EsteMecanismStulp(const TDataSet& cdsSet, bool canatActiv) const = 0;

    // Stands on the first such row; whether there is one.
    virtual bool LocateTipArticol_RO_MecanismStulp(TDataSet& cdsSet, bool canatActiv) const = 0;
    virtual bool LocateTipArticol_RO_CremonSauBroasca(TDataSet& cdsSet, bool canatActiv) const = 0;
    virtual bool LocateTipArticol_RO_CremonSauBroasca_OriginalInSet(TDataSet& cdsSet, bool canatActiv) const = 0;
    virtual bool LocateTipArticol_RO_CasetaManer(TDataSet& cdsSet, bool canatActiv) const = 0;
    virtual bool LocateTipArticol_RO_Broasca(TDataSet& cdsSet, bool canatActiv) const = 0;
    virtual bool LocateTipArticol_RO_Butuc(TDataSet& cdsSet, bool canatActiv) const = 0;
    virtual bool LocateTipArticol_RO_BalamaUsa(TDataSet& cdsSet, bool canatActiv) const = 0;
    // The handle: on that side (ppNu or no opening: on any), on the inner face, on the outer one.
    virtual bool LocateTipArticol_RO_Maner(TDataSet& cdsSet, bool canatActiv, TPozitieProfilSDSJ posProfil,
                                           TOchi* ochiToc) const = 0;
    virtual bool LocateTipArticol_RO_ManerInt(TDataSet& cdsSet, bool canatActiv, TOchi* ochiActivCuCcv) const = 0;
    virtual bool LocateTipArticol_RO_ManerExt(TDataSet& cdsSet, bool canatActiv, TOchi* ochiActivCuCcv) const = 0;

    // ---- Function texts of the catalogue, blockers ----

    virtual QString ExtrageNumeFunc(const QString& sir) const = 0; // what stands before "("
    virtual TApelFunctie ExtrageNumeSiParamFunc(const QString& sir, TStringTreeNode* nod,
                                                const QString& apelant) const = 0;
    virtual TDateFunctiePOS ExtrageDateDinFunctiePOS(const QString& functie, TStringTreeNode* nod,
                                                     const QString& apelant) const = 0;
    virtual TBlocatori ExtrageBlocatori(const TCerereBlocatori& cerere) = 0;
    // The article column that a set row's swCote2Blocatori ("", "1-2", "3") names.
    virtual QString NumeCamp_CoteXBlocatori(const QString& swCote2Blocatori, bool swCota1Pt1_2) const = 0;

    // ---- Corner joints and fastening of mullions ----

    // Stands on the joint of the corner between p1 and p2.
    virtual bool CautaImbinarileLaColturiP1P2(TDataSet& cds, bool inverseazaP1P2, const TProfil& p1, const TProfil& p2,
                                              TProfile0123Coliniare profileColiniare) const = 0;
    // Writes it into the end of p1 and the start of p2. swEsteDejaPozitionat: the table's row is the joint.
    virtual void SeteazaImbinarileLaColturiP1P2(TDataSet& cds, bool inverseazaP1P2, TProfil& p1, TProfil& p2,
                                                bool swReseteazaDacaNuGaseste, bool swEsteDejaPozitionat,
                                                TProfile0123Coliniare profileColiniare) const = 0;
    virtual void SeteazaImbinarileLaColturi(TDataSet& cds, TFormaNereg& forma, bool swReseteazaDacaNuGaseste,
                                            bool swExcludeDacaProfileleSuntIdentice) const = 0;
    virtual void SeteazaImbinarileLaColturi(TDataSet& cds, TProfil& pSt, TProfil& pDr, TProfil& pSus,
                                            TProfil& pJos) const = 0;
    virtual void ReseteazaImbinarileLaColturi(TFormaNereg& forma) const = 0;
    virtual void ReseteazaImbinarileLaColturi(TProfil& pSt, TProfil& pDr, TProfil& pSus, TProfil& pJos) const = 0;
    virtual bool BandouPrinsPeAmbelePartiAleRamei(TPozitieProfil pozBnd, TOchi& ochiBnd, TRama& rama,
                                                  bool inclusivPrag) const = 0;
    // Decides for every mullion of the window how it is fastened. The first takes the welding settings as they are.
    virtual void AplicaLogica_PrindereBandou(TFereastraUsa& fer, TDataSet& cdsProfile, IGenericProgressBar* prog) = 0;
    virtual void AplicaLogica_PrindereBandouCuSetariDinBazaDate(TFereastraUsa& fer, TDataSet* cdsProfile,
                                                                IGenericProgressBar* prog) = 0;

    // ---- Glass and glazing bars ----

    virtual TGreutateTermopane GreutateTermopane(TOchi& ochi) const = 0;
    virtual int GrosimeMaxSticla(TOchi& ochi) const = 0;
    virtual QString CodTermopanInObj(TOchi& ochi) const = 0;
    virtual double DeterminaPSIg(const TDataSet& cdsTermopane,
                                 const QString& tipMaterial) const = 0;                // of the edge, W/(mK)
    virtual bool TermopanFaraSprosuriInterioare(const QString& denTermopan) const = 0; // it refuses them
    virtual bool CopiazaSprosuri(TOchi& ochiNou, TOchi& ochiV) const = 0;
    // Stands on the dearer one of the rows for two colour categories and answers its colour.
    virtual bool LocateSprosCuCuloareCuPretMaiMare(TDataSet& cdsSpr, const QString& codLocate, const TCuloare& culoare1,
                                                   const TCuloare& culoare2, TStringTreeNode* nod,
                                                   TCuloare& culoareGasita, TTipSpros tipSpros,
                                                   TTipCalculSprosuri tipCalculGeneral) const = 0;
    virtual double PretSprosPeRand(const TDataSet& cdsSpr, TTipCalculSprosuri tipCalcul) const = 0;
    // The first window with an outward sash beside a fixed pane where its series forbids that.
    virtual std::optional<QString> AreCCVDescExtSiOchiFixInTocSiNuEstePermis(TComandaCFU& comanda) const = 0;
    virtual QString TipGeamCaText(TTipGeam tip) const = 0;
    virtual QString TipImbColtCaText(int tipImbColt) const = 0; // corner joint: 0 plain, 1 HFL, 2 without deburring
    virtual QString InaltimeMontajToStr(TInaltimeMontaj inaltime) const = 0;
    virtual TInaltimeMontaj StrToInaltimeMontaj(const QString& inaltime) const = 0;

    // ---- Accessories ----

    virtual std::unique_ptr<TKSClientDataSet> CreazaTabAcc() const = 0; // an empty two-way table: H, C1 to C50
    // The catalogue's table, with the three events below.
    virtual std::unique_ptr<TKSClientDataSet> CreazaSiDeschideCdsAccesorii() const = 0;
    virtual void cdsAccesoriiBeforePost(TDataSet& ds) = 0;
    virtual void cdsAccesoriiCalcFields(TDataSet& ds) = 0;
    virtual bool cdsAccesoriiPostError(TDataSet& ds, const Exception& e) = 0; // true: told, give the save up silently
    // Stands on the article whose colours suit the parent's; the accessory's colour.
    virtual std::optional<QString> CautaAccDupaCodSiCuloare(TDataSet& cdsAccesorii, const QString& codAcc,
                                                            const TCuloareSimplu& culParinte) const = 0;
    virtual QString DescriereAccesoriuDinScript(const TDataSet& cdsAcc, TAccesorii& acc, int indexAcc) = 0;
    virtual bool GasitXYPtAcc(const QString& s, QChar xy) const = 0; // the formula uses that variable
    // Measures the accessory on its openings; those that it lies on afterwards.
    virtual TOchiAcc CalculeazaSiSeteazaCoteAcc(TAccesoriu& acc, TObjComanda* parinte, TOchiAcc ochi) = 0;
    virtual bool RefaceCuloareAcc(TAccesorii& accesorii, int indexAcc) = 0; // after the colour of its position
    virtual bool RefreshCacheDesenAccDinScriptDacaEsteCazul(TAccesorii& acc) = 0;

    // ---- Prices, currencies, markup sets; precizie: power of ten to round at, -2 keeps two decimals ----

    virtual double CautaPretObjCom(TObjComanda& obj) = 0; // joinery and installation
    virtual double CautaPretTamplarieObjCom(TObjComanda& obj) = 0;
    virtual double CautaPretMontajObjCom(TObjComanda& obj) = 0;
    virtual double CautaPretTamplarieDoarPanou(TPanou& panou) = 0; // without its windows
    virtual double CautaPretMontajDoarPanou(TPanou& panou) = 0;
    virtual double CautaPretAccObjCom(TObjComanda& obj, int precizie) = 0;
    virtual double CautaPretAccesoriu(TAccesorii& acc, int indexAcc, int precizie) = 0;
    virtual double CautaPretAcc(TAccesorii& acc, int precizie) = 0;
    virtual TPretAcc PretAccDinConsum(TAccesorii& acc, int indexAcc) = 0;
    virtual QString ValutaPrincipala_cdsValuta(TDataSet& cdsVlt) const = 0;
    // False, and the value stays, without a rate.
    virtual bool ConversieValuta(TDataSet& cdsVlt, const QString& valuta, double& valoare,
                                 const QString& valutaNoua) const = 0;
    virtual bool ConversieValuta(TComandaCFU& comanda, const QString& valuta, double& valoare,
                                 const QString& valutaNoua) const = 0;
    virtual void TransformaInValutaPrincipala(TClientDataSet& cds, TDataSet& cdsVlt, const QString& valutaBaza,
                                              TStringTreeNode* nodErr, TStringTreeNode* nodWarn,
                                              TComandaCFU* comanda) const = 0;
    // The markup text of a set of the series. "Montaj": of installations. "PentruPreluareOrig": for an order made
    // elsewhere, the only set offered takes the place of setA.
    virtual std::optional<QString> FormarePret(TDataSet& cds, const QString& setA, const QString& serieA) const = 0;
    virtual QString CautaAdaus(const QString& setA, const QString& serieA) = 0;
    virtual QString CautaAdausMontaj(const QString& setA, const QString& serieA) = 0;
    virtual QString CautaAdausPentruPreluareOrig(QString& setA, const QString& serieA) = 0;
    virtual QString CautaAdausMontajPentruPreluareOrig(QString& setA, const QString& serieA) = 0;
    // The series' set of the same group.
    virtual QString CautaDenAdausDupaGrupaSet(const QString& denSetAdaosVechi, const QString& serieA) = 0;
    virtual void cdsAdausuri_Open() = 0;
    virtual void cdsAdausuri_Save() = 0;
    virtual void cdsAdausuriMontaj_Open() = 0;
    virtual void cdsAdausuriMontaj_Save() = 0;
    virtual TKSClientDataSet* cdsAdausuri() const = 0; // null without a catalogue
    virtual TKSClientDataSet* cdsAdausuriMontaj() const = 0;

    // ---- Pictures ----

    virtual TKSGraphicsGlobal* KSGraphicsGlobal() const = 0;
    virtual int CorectieDimEMF(int dim) const = 0; // the size to ask of a metafile, so that it measures "dim"
    virtual TImagineFereastra CreazaImagineFereastraPNG(const TCerereImagineFereastra& cerere) = 0;
    virtual TImagineFereastra CreazaImagineFereastraJPG(const TCerereImagineFereastra& cerere) = 0;
    virtual TImagineFereastra CreazaImagineFereastraEMF(const TCerereImagineFereastra& cerere) = 0;
    virtual void CreazaImagineAccesoriuCanvas(const TCerereImagineAcc& cerere, double scara, TVCLCanvasEml& canvas) = 0;
    virtual void CreazaImagineAccesoriuCanvas(const TCerereImagineAcc& cerere, int width, int height,
                                              TVCLCanvasEml& canvas, bool incadreazaDesenul) = 0;
    // Without a canvas the script only fills the accessory's cache.
    virtual void CreazaImagineAccesoriuCanvas(const TCerereImagineAcc& cerere, const TScriptDesenAcc& script, int width,
                                              int height, TVCLCanvasEml* canvas, bool incadreazaDesenul) = 0;
    virtual QByteArray CreazaImagineAccesoriuEMF(TAccesorii& acc, int indexAcc, int dpi, int width, int height) = 0;
    virtual QByteArray CreazaImagineAccesoriuPNG(TAccesorii& acc, int indexAcc, int dpi, int width, int height) = 0;

    // ---- Codes, new files, clients, saved names ----

    // Each code once in the whole plant.
    virtual int GenereazaCodUnicOferta() = 0;
    virtual int GenereazaCodUnicComanda() = 0;
    virtual int GenereazaCodCicluProd() = 0;
    virtual TFisierNou CreazaFisierNou(const TDateFisierNou& date) = 0;
    virtual std::optional<QString> CodClientExistentSQL(const QString& codClient) = 0; // IDUnicClient
    virtual std::optional<QString> CIFClientExistentSQL(const QString& cifClient) = 0;
    // No such client: unchanged.
    virtual void CitesteDateClientDinTabel(const QString& idUnicClient, TDateClient& dc) = 0;
    virtual bool InregistreazaClientInBazaDeDate(const QString& idUnicClient, const TDateClient& date,
                                                 bool chiarDacaMaiExista) = 0;
    virtual QString NumeFisierSalvat(TComandaCFU& comanda) const = 0;

    // ---- Users and rights ----

    virtual TRezultatLogin VerificaLoginSiInregistreaza(TDataSet& cdsUsers, const QString& user,
                                                        const QString& pass) = 0;
    // cdsUsers: the table to read, else the engine's own query, at most a minute old unless refreshed.
    virtual bool IsUserRigthTrue(const QString& user, int drept, TDataSet* cdsUsers = nullptr) = 0;
    virtual bool IsCurrentUserRigthTrue(int drept, TDataSet* cdsUsers = nullptr) = 0;
    virtual void IsUserRigthRefresh() = 0;
    virtual QString CaculatorPlusUserName() const = 0; // "PC7 (maria)"

    // ---- Offers and orders on the server ----

    // Registers the copy of an order file as a new offer, or writes it over the offer that it is a copy of, keeping
    // former versions.
    virtual TInregistrareCopie InregistreazaCopieInBazaDeDate(const QByteArray& copie, bool swInregistrareDinExterior,
                                                              const QString& nrCheiePrimire, QStringList* listaErori,
                                                              bool swIntoarceFisier) = 0;
    virtual TInregistrareCopie InregistreazaCopieInBazaDeDate(const QString& fisier) = 0;
    virtual TSuprapunereCopie SuprapuneCopiePesteOfertaExistenta(const QByteArray& copie,
                                                                 TDateTime dataTabelOfExistenta,
                                                                 QStringList* listaErori, bool swIntoarceFisier) = 0;
    virtual void InregistreazaDoarInTabelOferte(bool swInregistrareDinExterior, const QString& numeTabel,
                                                const QString& dealer, const QString& codPunctOfertare,
                                                int codUnicOferta, TComandaCFU& comanda) = 0;
    virtual bool OferteReadOnly(const QString& userCreareOferta) = 0; // for the current user
    virtual bool OfertaPoateFiStearsa(const QString& creatDe, const QString& idUnicOferta,
                                      const QString& numeFisier) = 0;
    virtual bool OfertaEsteInLucruSauExecutata(const QString& idUnicOferta) = 0;
    virtual QString OfertaEsteInListaDeOferte(const QString& idUnicOferta) = 0; // its offers table, "" when none
    virtual std::optional<TOfertaInTabel> OfertaEsteInTabelul(const QString& idUnicOferta,
                                                              const QString& numeTabel) = 0;
    virtual bool StergeOferta(TDataSet& cds) = 0;
    // Marks that keep two users from editing one offer or order; closing clears only the user's own mark.
    virtual TMarcaDeschis MarcheazaDeschisInOferte(const QString& numeTabel, const QString& idUnicOferta,
                                                   bool swMesaj) = 0;
    virtual void MarcheazaInchisInOferte(const QString& numeTabel, const QString& idUnicOferta) = 0;
    virtual bool MarcheazaDeschisInComenzi(int codUnic, bool swMesaj) = 0;
    virtual void MarcheazaInchisInComenzi(int codUnic) = 0;
    virtual bool EsteCampMarcat(const QString& valoareCamp) const = 0; // neither empty nor withdrawn ("--- maria")
    virtual bool EsteComandaFerma(const QString& comandaFerma) const = 0;
    virtual bool EsteAprobatTehnic(const QString& aprobatTehnic) const = 0;
    // Empty, or why nothing was marked.
    virtual QString MarcheazaComandaFerma(const QString& numeFisierOferte, const QString& idUnicOferta) = 0;
    virtual QString AnuleazaComandaFerma(const QString& numeFisierOferte, const QString& idUnicOferta) = 0;
    virtual void AprobaTehnic(const QString& numeFisierOferte, const QString& idUnicOferta) = 0;
    virtual void RespingeTehnic(const QString& numeFisierOferte, const QString& idUnicOferta) = 0;
    // Open the queries of the local database that reports read beside the order.
    virtual void SeteazaSQLQueryOferteBCuID_Temp(TComandaCFU* comanda) = 0;
    virtual void SeteazaSQLQueryTabelSursaOferta(TComandaCFU* comanda) = 0;
    virtual TTexteCampuriSup CopiereCampuriSupDinTabelInTabel(TTipTransferCampuriSup tipTransfer, TSqlParams& p,
                                                              const TDataSet& cdsTabelBaza,
                                                              TDataSet& cdsCampuriSup) = 0;

    // ---- The order object ----

    virtual bool SalveazaComanda(TComandaCFU& comanda, const TOptiuniSalvareComanda& optiuni,
                                 IGenericProgressBar* prog) = 0;
    // Unique codes of the order's elements: hands out missing ones, whether any was changed; the next free one; none.
    virtual bool GenereazaCodUnicElement(TComandaCFU& comanda, bool refaceDacaSeSuprapun) = 0;
    virtual TCoduriLibere CodUnicElement_CFU_Liber(TComandaCFU& comanda) = 0;
    virtual void ReseteazaCodUnicElement(TComandaCFU& comanda) = 0;
    virtual void AjusteazaConsumCuOptimizariFinale_ResturiIncluse(TDataSet& cdsConsDeAjustat, int codUnicOferta,
                                                                  QStringList* log, TCacheOptimizari* cacheOpti,
                                                                  TSqlConnection* conexiune,
                                                                  const TTableExists& tableExists) = 0;

    // ---- Dealers and offer points ----

    // An offer point is shown as name, town and key number, padded to 20 digits.
    virtual QString NumeSiNrCheie(const TDataSet& cdsDealer) const = 0;
    virtual QString NumeSiNrCheieDinCodPunctOf(TDataSet& uqDealer, const QString& codPunctOf) const = 0;
    virtual void InitializeazaListaDealerSiPunctOfertare(TDataSet& uqDealer, IGenericComboBox& dealer,
                                                         IGenericComboBox& numeSiNrCheieOf) = 0;
    virtual void cboxDealerChange(TDataSet& uqDealer, IGenericComboBox& dealer, IGenericComboBox& punctOf) = 0;
    virtual void cboxNumeSiCodPunctOfChange(TDataSet& uqDealer, IGenericComboBox& dealer,
                                            IGenericComboBox& numeSiCodPunctOf) = 0;
    virtual QString NrCheieOfDinNumeSiNrCheie(const QString& numeSiNrCheie) const = 0;
    virtual QString CodPunctOfDinNumeSiNrCheie(TDataSet& uqDealer, const QString& numeSiNrCheie) const = 0;

    // ---- Optimisation stock, drawers, machine files ----

    // The lock of a stock: named after this computer and user, released, asked for (a question may override another's).
    virtual void UpdateVariabilaSeOptimizeazaXX(int nrStoc) = 0;
    virtual void ReseteazaVariabilaSeOptimizeazaXX(int nrStoc) = 0;
    virtual bool SePoateFolosiStoculDeOptimizare(int nrStoc, const std::vector<TListaProfile>& listaPr,
                                                 TDataSet* utStoc) = 0;
    virtual bool GestiuneBareStocOpti() const = 0; // the optimisation manages whole bars too
    virtual void AddProfilInStocOpti(TDataSet& stoc, const TAddProfilInStocOpti_Params& params) = 0;
    virtual void StergeCompletOptimizarea(int nrOpti, int nrFisierCNC, const std::vector<TListaProfile>& listaProfile,
                                          TDataSet* uds, TDataSet* udsResturi, int nrStoc, int nrStocResturi,
                                          const std::function<void()>& inregActiune) = 0;
    virtual TSertarCarucior GenereazaSertarCarucior(const TSetariCNC& setari, int id, const QString& pozProfilSimpluRO,
                                                    const QString& tipProfilRO) const = 0;
    virtual void CautaFisiereCNC(const QString& root, const QString& folderBaza, const QString& tipCale,
                                 const QString& tipFis, QStringList& sl) const = 0;

    // ---- Datasets, files, names of the database, predefined shapes ----

    virtual void CopiazaCDSIdentic(TDataSet& cdsSursa, TClientDataSet& cdsDest) const = 0; // structure and rows
    // Rows by field name; with a field of uniqueness those whose value the target has are left out.
    virtual void CopiazaDinCDS(TDataSet& cdsSursa, TClientDataSet& cdsDest,
                               const QString& campUnicitatePtFiltrare = {}) const = 0;
    virtual void SeteazaIndexUnicCDS(TClientDataSet& cds, const QString& campuri, const QString& tableName) const = 0;
    virtual void MarcheazaCuXPeCeleMarcate(TDataSet& ds, const QString& fieldN, int applyUpdateCount) const = 0;
    // The bytes as a literal, for statements that cannot take parameters.
    virtual QString PregatesteStreamPentruSalvareInSQL(const QByteArray& continut, const QString& tipSQL) const = 0;
    virtual QString ExtrageNumeBazaDeDateActuala() const = 0; // read anew
    virtual QString NumeBazaDeDateActuala() = 0;
    // The first free name "Oferta (2).pdf".
    virtual QString NumeFisierInexistent(const QString& cale, const QString& prefix, const QString& extensie) const = 0;
    virtual void StergeFisiere(const QString& cale, const QString& prefix, const QString& extensie) const = 0;
    virtual QStringList GetListaFormePredef(const QString& serie, const QString& subSerie, bool tradusa,
                                            QStringList* listOrig, bool ptNilvoServer) = 0;
};
