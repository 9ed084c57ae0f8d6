// The function library of one engine. FunctiiNVIntf.h says what the operations of the interface do; the bodies stand by
// subject in this folder and, for offers and order files, in ../offers.
#pragma once

#include "design/definitions/engine/FunctiiNVIntf.h"
#include "design/engine/offers/TipuriOferte.h"

class QImage;
class TDateLoc;
class TSetariNV;
class TSqlQuery;
class TStringLists;
class TTraducereDate;
class TVariabile_NV;
struct TListeBandouri; // design/engine/library/ListeBandouri.h
struct TBandouSelectat;
struct TTermopan;
struct TDeOptimizat;
struct TLocAccesoriu;
struct TSalvarePregatita; // design/engine/offers/Salvare.h
enum class TTipScriereSQL;

// The engine owns it; everybody else keeps a plain pointer. What reads the catalogue raises when none is available.
class TFunctiiNV final : public IFunctiiNV {
public:
    TFunctiiNV(TNVTrsStringsV2* rs, TVariabile_NV* varNV, TStringLists* strLists, TNVEngine* engine);
    ~TFunctiiNV() override;

    void AssignBase(const TFunctiiNVBaza& baza); // takes over its passwords

    TDateLoc* FDateLoc = nullptr;            // the engine's local database; null until the host hands it over
    bool swLogica5_SeSudeazaBandouri = true; // fastening rule 5 may weld a mullion
    QString FNrCheiePunctOfertare;           // the number of the offer point that this installation is; a host sets it

    // ---- Names, labels, positions ----

    QString FormateazaDenumireOfCom(TComandaCFU& comanda, int nr) const;        // the name of the order as a document
    QString ObiectCom(const TObjComanda& obj, bool swRO, bool swCompact) const; // the position's label: "F3", "P2-F1"
    QString ROTipObjToROIndiceObj(const QString& tipObiectRO) const;            // "UsaBalcon" -> "UB", not translated
    QString DenumireDeschidereDinCodRO(const QString& codRO) const;             // "OBS" -> the mode's translated name
    TDeschidereIntExt DeterminaDescIntExt(TObjComanda& obj) const;              // outwards when any sash opens so
    TPozitieProfilSDSJ PozitieProfilDr(TPozitieProfilSDSJ poz) const;           // turned to the right
    QString PozitieProfilEN(TPozitieProfilSDSJ poz, bool inverseazaStDr = false) const;         // "T", "B", "L", "R"
    QString PozitieProfilENDetaliat(TPozitieProfilSDSJ poz, bool inverseazaStDr = false) const; // "Top" ...
    bool LaturiIdentice(const TLatura& l1, const TLatura& l2) const; // one profile between the same two points

    // ---- Predefined shapes ----

    // Returns the order in that file, read once; null when it cannot be opened. The cache drops its oldest order when
    // memory runs short, so a caller keeps the pointer for as long as it uses the order.
    std::shared_ptr<TComandaCFU> GetCFUFormePredef(const QString& fisierComplet, IGenericProgressBar* prog);
    void FormePredef_Free(); // empties the cache
    // Adds a position made after the model to the order and selects it. Returns null when none could be made.
    TObjComanda* AdaugaObjDinFormaPredef(TComandaCFU& comanda, TObjComanda& model, const QString& serieNoua,
                                         const QString& subSerieNoua, TStringTreeNode* nod);

    // ---- Changing profiles, steels of the cutting list ----

    // Returns the filter of the profiles that may replace this one; empty for all. Side, ring and opening may be null.
    QString SchimbaProfil_FiltruProfil(const TProfil& profil, TLatura* latura, TRama* rama, TOchi* ochi,
                                       bool tipProfilStrict) const;
    // Filters the list by that filter, the colour, and the window's type and sub-series; it stays on its profile.
    void SchimbaProfil_SeteazaFiltru(TDataSet& cdsProfilSel, TDataSet& cdsCulori, TDataSet& cdsSetariSeriiProfile,
                                     const QString& culBaza, const QString& filtruProfil, TFereastraUsa* ferUsa) const;
    // Returns the profile's steels as the order's cutting list has them; nothing when the list lacks the profile.
    std::optional<std::vector<TCodOtelDXF>> ArmaturiProfilDinDimDebGen(const TProfil& profil,
                                                                       TFereastraUsa& ferUsa) const;
    QString PrimaArmaturaProfilDinDimDebGen(const TProfil& profil, TFereastraUsa& ferUsa) const; // its code, or empty

    // ---- Hardware groups, installation types ----

    TMarcaSiSet DeterminaSetGrupaFeronerie(TRama& ccv,
                                           const QString& grupaFero) const; // the group's choice for the sash
    bool CerceveaPeGrupaFero(const QString& grupaFero, TRama& ccv) const;   // it has that choice, or the group has none
    bool ToateCerceveleleSuntPeGrupaFero(TFereastraUsa& ferUsa) const;      // for the window's own group
    // Gives every sash the group's hardware; "nod" is told of those for which the group has none.
    void SchimbaGrupaFeronerie(TFereastraUsa& fer, const QString& grupaNoua, TStringTreeNode* nod);
    // The installation types of a series: sorted; under the headings of their groups; each with its group.
    QStringList CompleteazaListaMontajStringLists(const QString& seriePr, bool tradusa) const;
    TListaMontajGrupat CompleteazaListaMontajGrupat(TDataSet& cdsMontaj) const;
    TListaMontajGrupat CompleteazaListaMontajGrupatStringLists(const QString& seriePr) const;
    std::vector<TMontajSiGrupa> PerechiMontajGrupa(const QString& seriePr) const;

    // ---- Mullions, by direction ----

    TListeBandouri CautaBandouriOVInRama(TRama& rama) const; // of the ring's rectangular openings
    TListeBandouri
    CautaBandouriInRamaDreptunghiulara(TRama& rama) const; // those of them that run across the whole ring
    // Returns the ring's mullions that end on that profile; all of them for -1.
    std::vector<TBandouSelectat> CautaBandouriInRamaPeProfil(TRama& rama, int idUnicPr) const;
    TListeBandouri CautaBandouriSudabile(TFereastraUsa& fer, bool doarBndToc) const; // those that could be welded
    TListeBandouri CautaBandouriSudabileConformSetariCNC(TFereastraUsa& fer) const;  // those that the machine welds

    // ---- Glazing bars that their glass refuses ----

    // Returns a line for each such glass of the order, at most maxLinii and "..."; nothing when there is none.
    std::optional<QString> AreSprosuriInterioareInterzise(TComandaCFU& comanda, int maxLinii) const;
    // Deletes them from a window or panel and returns a message for each window changed. With termopanNou it judges by
    // the glass after a change to that unit: of all fillings, or of those named denTermDeSchimbat.
    QStringList StergeSprosuriInterioareInterzise(TObjComanda& obj, const TTermopan* termopanNou = nullptr,
                                                  const QString& denTermDeSchimbat = {}) const;

    // ---- Accessories ----

    // Opens the colour tables of an accessory on the rows for the parent's colour; returns whether the main table has
    // one. Without a base colour that of the list's owner counts.
    bool DeschideSiPozitioneazaTabelCuloriAcc(const QString& denAcc, const TCuloareSimplu& culParinte,
                                              TKSClientDataSet& cdsAccCulori, TKSClientDataSet* cdsAccCuloriInt,
                                              TKSClientDataSet* cdsAccCuloriExt, TAccesorii* accesorii) const;
    // Stands on the row for the parent's applied colours, else for its base colour.
    bool CautaCuloareAccDupaCuloareParinte(TDataSet& cdsAccCulori, const TCuloareSimplu& culParinte) const;
    // The same, but a parent with applied colours is never served by its base colour.
    bool CautaCuloareAccDupaCuloareParinteInModStrict(TDataSet& cdsAccCulori, const TCuloareSimplu& culParinte) const;
    // Defines the source's fields in a closed table, and the calculated ones "PretCuTaxe" and "EXP".
    void CopiazaCampuriAccesoriiPlusCeleCalculate(const TDataSet& cdsSursa, TClientDataSet& cdsDest) const;

    // ---- The local and the production database ----

    TSqlQuery* Get_uqIsUserRigthTrue(); // all users, at most a minute old; null without a connection
    // Narrows a WHERE text to the offers that the user may see, and appends its parameters' names and values.
    void AdaugaFiltruVizualizareOferte(QString& filtru, QVariantList& parametri);
    void AdaugaRapoarteInParametrii(TComandaCFU&, TSqlParams&) const {}   // no reports are stored with an offer
    bool LocateAtrium(TDataSet& dealer, TComandaCFU& comanda) const;      // stands on the order's offer point
    QStringList CompleteazaCoduriBareFerUsa(TFereastraUsa& ferUsa) const; // the bar codes of the window's profiles

    // ---- Opening order files ----
    // Each returns null when the file cannot be read; the log tells why.

    // From the offers list: by its table, by its year, by a row of the list. marcheazaCaDeschis: the order is opened for
    // editing, so it gets the user's mark or becomes read-only.
    std::unique_ptr<TComandaCFU> DeschideFisierDinListaOferte(const QString& tabelOferte, const QString& idUnicOferta,
                                                              bool marcheazaCaDeschis,
                                                              TTipVerificareComanda verificare);
    std::unique_ptr<TComandaCFU> DeschideFisierDinListaOferte(int an, const QString& idUnicOferta,
                                                              bool marcheazaCaDeschis,
                                                              TTipVerificareComanda verificare);
    std::unique_ptr<TComandaCFU> DeschideFisierDinListaOferte(const TDataSet& cdsOf, bool marcheazaCaDeschis);
    std::unique_ptr<TComandaCFU> DeschideFisierComanda(int codUnic);                         // from the table of orders
    std::unique_ptr<TComandaCFU> DeschideFisierComandaEx(const QString& tabel, int codUnic); // from ComenziEx2_yyyy
    std::unique_ptr<TComandaCFU> DeschideFisierDinStream(const QByteArray& continut, TDateTime dataTabelOf,
                                                         TTipListaComanda lista, IGenericProgressBar* prog);
    std::unique_ptr<TComandaCFU> DeschideFisier(const QString& fisier, TTipDeschidereCFU tip,
                                                IGenericProgressBar* prog);
    // A predefined shape, by its path below "FormePredef". Throws when there is no such file.
    std::unique_ptr<TComandaCFU> DeschideFormePref(const QString& fisierComplet, IGenericProgressBar* prog,
                                                   TTipVerificareComanda verificare);
    QString AdaugaExtensieCFUDacaAsaExistaFisierul(const QString& fisierComplet) const; // of a predefined shape
    // Gives up the order's open mark; an offer that was never saved is deleted. Null is accepted.
    void InchideCFU(TComandaCFU* cfu);

    QString ExtrageIDBazaDeDateActuala() const; // the catalogue's ID, read anew
    QString IDBazaDeDateActuala();              // the same, read once

    // ---- Offers in the local database ----

    QString ZoneOfertareUser(); // the offer zones of the current user
    // Makes an opened order read-only when the current user may not change it.
    void PuneOfertaPeReadOnlyDacaEsteCazul(TComandaCFU& cfu,
                                           const std::function<bool(const QString&)>& ofertaExistaInTalvik);
    int OfertaEsteInListaDeOferteInAnul(const QString& idUnicOferta);    // the year of its table; 0 when none has it
    bool OfertaExistaInListaOferteDupaDataTabelOferta(TComandaCFU& com); // the table of the order's year has it
    TMarcaDeschis MarcheazaDeschisInOferte(int an, const QString& idUnicOferta, bool swMesaj);
    bool StergeOfertaDupaID(const QString& idUnicOferta);
    // Return whether the offer's row has that mark. Throw EDoNotSendException when there is no such row.
    bool EsteCampMarcatSQL(TComandaCFU& com, TTipCampMarcatOferte camp);
    bool EsteComandaFermaSQL(TComandaCFU& com) { return EsteCampMarcatSQL(com, tcmoComandaFerma); }
    bool EsteAprobatTehnicSQL(TComandaCFU& com) { return EsteCampMarcatSQL(com, tcmoAprobatTehnic); }
    bool EsteTrecutInProductieSQL(TComandaCFU& com) { return EsteCampMarcatSQL(com, tcmoTrecutInProductie); }
    void ActualizeazaPeServer_DataMontaj(TComandaCFU& com); // writes the installation date into the order's row
    // Asks the server's procedure whether it accepts the internal codes: of the order, without one those given.
    bool VerificaCodIntern(TComandaCFU* com, const QString& codIntern = {}, const QString& codIntern2 = {},
                           const QString& dealer = {});
    QString NumeFisierSalvat(const TDateNumeFisier& date) const;

    // The plant's own columns as parts of a statement, with their parameters added to "p": those whose values derive
    // from the order; those of accessory parameters and options, copied from a row.
    TTexteCampuriSup AdaugaCampuriSupCuParametriPtScriere(TTipScriereSQL tipScriere, TComandaCFU& cfu, TSqlParams& p,
                                                          const QString& numeTabel);
    TTexteCampuriSup CopiereCampuriSupParamAccSiOptSelDinTabelInTabel(TSqlParams& p, const TDataSet& cdsTabelBaza,
                                                                      TDataSet& cdsCampuriSup);

    // ---- Saving, passing into production, splitting ----

    // Checks that the order may be saved, brings its codes and consumption up to date, and returns the statements that
    // store it; nothing when it is refused. An order that lives in a file is written here.
    std::optional<TSalvarePregatita> GenereazaSQLPentruSalvareComanda(TComandaCFU& cfu, bool chiarDacaEsteReadOnly,
                                                                      const TOptiuniSalvareComanda& optiuni,
                                                                      IGenericProgressBar* prog);
    void SalveazaInDateLocConsumElement(TComandaCFU& cfu); // its consumption per element, on a database server only
    bool CodUnicElementSeSuprapun(TComandaCFU& cfu);       // two of its pieces have the same element code
    bool CodUnicElementPoateFiResetat(const QString& idUnicOferta); // it is neither in work nor in production
    // Makes one production order for each group of the offer's elements and returns them; none when it cannot be opened.
    TArrayOfTCodUnicSiElemente TreceOfertaInProductie(const QString& tabelOferte, const QString& idUnicOferta,
                                                      const TOptiuniTrecereInProductie& optiuni = {},
                                                      IGenericProgressBar* prog = nullptr);
    // Moves the elements that "alege" picks from a production order into a new one.
    TImpartireComanda ImparteComanda(int codUnic, const TProcImpartireElementeComanda& alege,
                                     bool renuntaDacaEsteDeschisa, IGenericProgressBar* prog = nullptr);
    std::optional<TOfertaDublata> DubleazaOfertaDupaID(int an, const QString& idUnicOferta); // registers a copy of it
    // Returns the element list with each panel replaced by its own code and those of its members.
    QString AjusteazaElementeLaV12(TComandaCFU& cfu, const QString& elemente) const;

    // ---- The parts of orders, and where a cut piece belongs; null when it is not found ----

    QString Accesoriu_ApartineDe(TFereastraUsa* ferUsa, int nrOchi1) const; // "F3-O2"
    // Returns the SQL condition for the offers of the windows in that range; a negative index: the list's end.
    QString FiltruCodUnicOfertaDinFer(const std::vector<TFereastraUsa*>& fer, int indexStart = -1,
                                      int indexEnd = -1) const;
    void CreazaListaFerLegCompleta(TComandaCFU& comanda, TListeElemente& liste) const; // adds to the lists
    TListeElemente CreazaListaFerLegCompletaComenzi(const std::vector<TComandaCFU*>& comenzi) const;
    TComandaCFU* IdentificaComanda(const TDeOptimizat& profil, const std::vector<TComandaCFU*>& comenzi) const;
    TLocFerUsa IdentificaFerUsa(const TDeOptimizat& profil, const std::vector<TComandaCFU*>& comenzi) const;
    TFereastraUsa* IdentificaFerUsa(int codUnicOf, int pozFerUsa, const std::vector<TComandaCFU*>& comenzi) const;
    TFereastraUsa* IdentificaFerUsaCodUnicElm(int codUnicOf, int codUnicElm,
                                              const std::vector<TComandaCFU*>& comenzi) const;
    TRama* IdentificaRama(const TDeOptimizat& profil, TFereastraUsa& fer) const;
    TLocAccesoriu IdentificaAccesoriu(const TDeOptimizat& profil, const std::vector<TComandaCFU*>& comenzi) const;
    TBandouIdentificat IdentificaBandouDupaID(int idUnicProfil, TFereastraUsa& fer) const;
    TBandouIdentificat IdentificaBandou(const TDeOptimizat& profil, TFereastraUsa& fer) const;
    // Returns the piece that is cut for that side of that piece of its window.
    TDeOptimizat* IdentificaProfilDO(TLatura& latura, int nrBucataFereastra,
                                     std::vector<TListaProfile>& listaOpti) const;

    // ---- The interface ----

    // Names of positions and documents
    QString FormateazaDenumire(const TObjComanda& obj, bool swDoarCuCodificare, bool swRO,
                               bool swCuNrBuc) const override;
    QString FormateazaDenumire(const QString& nume, int nrNume, int nrBuc, const QString& codificare) const override;
    QString FormateazaDenumireOfCom(const QString& tip, int nr, const QString& nume) const override;
    TDenumireDescompusa DeformateazaDenumire(const QString& den) const override;
    QString ExtrageNumar(const QString& text) const override;
    QString ExtrageNume(const QString& text) const override;
    QString CodificareScurtaFerUsa(TFereastraUsa& fer) const override;
    QString ProdusPrescurtat(const TObjComanda& obj) const override;
    QString ProdusPrescurtat(TComandaCFU& comanda) const override;
    QString ROTipObjToIndiceObj(const QString& tipObiectRO) const override;
    QString ObiectComanda(int pozFerUsa, const QString& tipObj, const QString& fisCom, bool swCompact) const override;
    QString ObiectComandaCodObj(int pozFerUsa, const QString& tipObj, const QString& fisCom, const QString& codObj,
                                bool swCompact) const override;

    // Opening modes, their Romanian codes ("OBS") and translated ones
    QString CodDeschidereTradus(TModDeschidere mod) const override;
    QString CodDeschidereTradus(const QString& codRO) const override;
    QString CodDeschidere_RO(TModDeschidere mod) const override;
    QString CodDeschidere_RO(const QString& codTradus) const override;
    QString CodDeschidere_RO_DinDen(const QString& denumire) const override;
    TModDeschidere ModDeschidere_RO(const QString& codRO) const override;
    QString DenumireDeschidere(TModDeschidere mod) const override;
    QString DeschidereOpusa_RO(const QString& codRO) const override;
    TModDeschidere DeschidereOpusa_Imperial(TModDeschidere mod) const override;
    TModDeschidere DeschidereOpusa_StDr(TModDeschidere mod) const override;
    QString DeschidereRO(const QString& deschidereRO_X, bool dreapta) const override;
    bool EsteDeschidereStDrX_RO(const QString& deschidereRO) const override;
    bool Ccv_DeschidereExteriorPermisaInOchi(TOchi& ochi) const override;

    // Sides and positions
    TPozitieProfilSDSJ PozitieLaturaBalamale(TModDeschidere mod) const override;
    TLaturaManer PozitieLaturaManerDupaModDeschidere(TModDeschidere mod) const override;
    TPozitieProfilSDSJ PozitieLaturaLateralSusSt(TModDeschidere mod) const override;
    TPozitieProfilSDSJ PozitieLaturaLateralJosDr(TModDeschidere mod) const override;
    TLatura* DeterminaLaturaBalamale(TFormaNereg& forma, TModDeschidere mod) const override;
    TPozitieProfilSDSJ PozitieLaturaDupaCampulLaturaFero(const QString& latura, TModDeschidere mod,
                                                         TPozitieProfilSDSJ posLatBal,
                                                         TPozitieProfilSDSJ posLatManer) const override;
    TPozitieProfilSDSJ PozitieLaturaDupaCampulLaturaFero(const QString& latura, TOchi& ochi) const override;
    TPozitieProfilSDSJ PozitieLaturaDupaCampulReferintaFero(const QString& referinta, TPozitieProfilSDSJ posLatura,
                                                            TPozitieProfilSDSJ posLatManer,
                                                            TPozitieProfilSDSJ posLatBal) const override;
    TPozitieProfilSDSJ PozitieLaturaDupaCampulReferintaFero(const QString& referinta, TPozitieProfilSDSJ posLatura,
                                                            TOchi& ochi) const override;
    TPozitieProfilSDSJ PozitieProfilOpus(TPozitieProfilSDSJ poz) const override;
    TPozitieProfilSDSJ PozitieProfilSt(TPozitieProfilSDSJ poz) const override;
    int PozitieProfilCaNumar(TPozitieProfilSDSJ poz) const override;
    QString PozitieProfilRO(TPozitieProfilSDSJ poz, bool inverseazaStDr = false) const override;
    QString PozitieProfilOVRO(TPozitieProfil poz) const override;
    TPozitieProfilSDSJ PozProfilDinPozitieProfilRO(const QString& pozitieRO) const override;
    QString PozitieProfilTradus(const QString& pozProfilRO) const override;
    QString PozitieProfilTradus(TPozitieProfilSDSJ poz) const override;
    QString PozitieProfilTradusLarg(const QString& pozProfilRO) const override;
    TPozitieProfilSDSJ PozitieProfilBandouSDSJ(TOchi& ochi, int indexBnd) const override;
    bool LaturaNeregAreManer(TRama& rama, TLatura* latura) const override;
    bool LaturaNeregTocAreManer(TOchi& ochiToc, TLatura* latura) const override;
    TLatura* LaturaPrSupLat(const TProfilSupLatura& prSupLat) const override;
    double UnghiAbsolutBandouSelectat(TFereastraUsa& fer) const override;
    std::unique_ptr<TFormaNereg> CreareFormaNereg(const std::vector<double>& xy) const override;

    // Colours and steel codes from catalogue rows
    TCuloareBaza ExtrageCuloareBazaDinTabel(const TDataSet& cdsCulori, int varianta, TStringTreeNode* nod,
                                            const QString& apelant) const override;
    std::optional<TCuloareBaza> ExtrageCuloareBazaDinTabelLocate(TDataSet& cdsCulori, int varianta,
                                                                 const QString& culoare, TStringTreeNode* nod,
                                                                 const QString& apelant) const override;
    TCuloareBaza ExtrageCuloareBazaPrDinTabel(const TDataSet& cdsProfile, const TDataSet& cdsCulori,
                                              TStringTreeNode* nod, const QString& apelant) const override;
    TCuloare ExtrageCuloareAplDinTabel(const TDataSet& cdsCulori, int varianta) const override;
    std::optional<TCuloare> ExtrageCuloareAplDinTabelLocate(TDataSet& cdsCulori, int varianta, const QString& culoare,
                                                            TStringTreeNode* nod,
                                                            const QString& apelant) const override;
    TCuloare ExtrageCuloarePlcDinTabel(const TDataSet& cdsCuloriPlc, int varianta, TStringTreeNode* nod,
                                       const QString& apelant) const override;
    TCuloare ExtrageCuloarePlcPrDinTabel(const TDataSet& cdsProfile, const TDataSet& cdsCulori, TStringTreeNode* nod,
                                         const QString& apelant) const override;
    bool ExtrageCuloriPrDinTabel(const TDataSet& cdsProfile, TDataSet* cdsCulori, TDataSet* cdsCuloriApl,
                                 const TCuloareSimplu& culori, TProfil& profil, TStringTreeNode* nod,
                                 const QString& apelant) const override;
    QString VariantaCodCuloare(int varianta, const TDataSet& cdsCul, TStringTreeNode* nod,
                               const QString& apelant) const override;
    QString VariantaCodCuloare(const TDataSet& articol, const TDataSet& cdsCul, TStringTreeNode* nod,
                               const QString& apelant) const override;
    QString CategoriePret(TDataSet& culoriApl, const QString& culoareApl, const QString& prefixMesajErr,
                          TStringTreeNode* nod) const override;
    bool RemapeazaCuloriProfil(TProfil& profil, const TTabeleCulori& tabele) const override;
    TCulBazaBagheta DeterminaCulBazaBaghetaIntExt(const TProfil& profil, TOchi& ochi,
                                                  const TTabeleCulori& tabele) const override;
    TCodOtelSiIx ExtrageCodOtelSiIx(const QString& codOtel) const override;
    void CompleteazaCodOtelSiExtrageFunctieDXFSiIx(const QString& codOtel, TProfil& profil) const override;
    TOtelAles CodOtelAlesSiFunctieDXF(const TDataSet& tableProfile, const QString& codOtel) const override;
    QString SeparCodCodCul(const TDataSet* tabelOrigine, const QString& denSerieProfile) const override;
    QString SeparCodCodCulSerie(const QString& denSerieProfile) const override;
    QString CodProfilCuSeparatie(const QString& cod, const QString& codCuloare, const TDataSet* tabelOrigine,
                                 const QString& denSerieProfile, QString* sepCodCul = nullptr) const override;

    // Profile records, kinds, lists for choice
    QString MarcaProfile(const QString& serie, bool swListaProaspata) override;
    void ExtrageProfilDinTabel(TProfil& profil, TPozitieProfilSDSJ pozP, const TDataSet& cdsProfil,
                               const TTabeleCulori& tabele, const TCuloriProfilCerute& culori,
                               const QString& serieProfile, TStringTreeNode* nod, const QString& apelant) override;
    void ExtrageProfilLacrimarDinTabel(TProfil& profil, const TDataSet& cdsProfil, TDataSet& cdsCulori,
                                       TDataSet& cdsCuloriApl, TFereastraUsa& ferUsa,
                                       const TCuloareSimplu& culoarePtLacrimar, const QString& catCulPrStCcv) override;
    bool InverseazaProfilIntExt(const TProfil& profil, bool inversareProfileFereastraIntExt,
                                TOchi* ochi) const override;
    void InitializeazaProfilSup(TProfilSup& prNou) const override;
    TTipProfilSimplu TipProfilSimplu(const QString& tipProfilRO) const override;
    TTipProfilSimplu TipProfilSimpluConsDeb(const TProfil& profil) const override;
    void AdaugaDeviatiiDebitare(double& lung, const TDataSet& cdsProfile, bool peJumatate) const override;
    void AdaugaDeviatiiDebitare(double& lung, double deviatieMMperM, double deviatie, bool peJumatate) const override;
    std::vector<TCodOtelDXF> ArmaturiProfil(const TProfil& profil, double lungPr, TOchi* ochi, TPozitieProfilSDSJ pos,
                                            TLatura* latura, TImpartLat* impartLat, int indexBnd) override;
    bool AdaugaTextFaraArmaturaInListaArmaturi(const QString& denSerieProfile) const override;
    QString ListaCotaTotal(const TDataSet& cdsProfile) const override;
    double C_TotalDinListaCotaTotal(double oldC_Total, const TDataSet& cdsProfile) const override;
    QString DXFFileName(const QString& codProfil, const QString& serieProfile,
                        const QString& imgDXFDefinita) const override;
    QString PrImgFileName(const QString& codProfil, const QString& defaultPrImgFolder,
                          const QString& imgDefinita) const override;
    QString FiltruProfileExVizualizare(const QString& tipFerUsaStringRO) const override;
    QString FiltruProfileImbinare() const override;
    bool ProfileExVizualizare(const TDataSet& cds, const QString& tipFerUsaStringRO) const override;
    QString CreazaFiltruExSubSerie(TDataSet& cdsPr, const QString& coduriAcceptate,
                                   const QString& coduriExcluse) const override;
    bool ProfilSubSerie(const QStringList& listaPr, const QString& cod, const QString& varianta) const override;
    bool ProfilAcceptatDeSubSerie(const QString& coduriAcceptate, const QString& coduriExcluse, const QString& cod,
                                  const QString& varianta) const override;
    void SelProfil_CreazaTabelOtel(TClientDataSet& cdsOtel) const override;
    QStringList SelProfil_CompleteazaOtelInLista(TDataSet& cdsPr, const TDataSet& cdsPrSel,
                                                 const TCuloareSimplu& culoarePr, const QString& tipFerUsaStringRO,
                                                 bool excludeProfileAscunse) override;
    void SelProfil_CompleteazaTabelOtel(TClientDataSet& cdsOtel, TDataSet& cdsPr, const TDataSet& cdsPrSel,
                                        const TCuloareSimplu& culoarePr, const QString& tipFerUsaStringRO) override;
    void Impartire_SeteazaFiltruProfil(const TFiltruProfilImpartire& date) override;
    void Ccv_SeteazaFiltruProfil(const TFiltruProfilCcv& date) override;
    bool SeteazaProfilulImplicit(TDataSet& cdsProfile, TDataSet& cdsFinal, const QString& codImpl,
                                 const QString& codCurent, const QString& variantaCurenta) const override;
    bool Ccv_SeteazaTabelLacrimarDupaCcv(TOchi& ochiToc, TDataSet& cdsProfile, const TDataSet* cdsCercevea,
                                         TDataSet& cdsLacrimar, TDataSet& cdsCulori, const QString& culoareBazaCcv,
                                         const QString& tipFerUsa, bool& profilLacrimarChecked) const override;
    TArrayOfTSerieSubSerie SubSerii(const QString& serie, const TFiltruSubSerii& filtru) override;
    void SubSeriiLaSeria(const QString& serie, QStringList& sl, bool clearSL, const TFiltruSubSerii& filtru) override;
    bool SerieSiSubSerieZoneOfOK(const QString& serie, const QString& subSerie) override;
    bool SerieSiSubSerieVizibila(const QString& serie, const QString& subSerie, bool atriumLite) override;
    QString RO_FiltruToc(const QString& denCamp) const override;
    QString RO_FiltruPrag(const QString& denCamp) const override;
    QString RO_FiltruCcv(const QString& denCamp) const override;
    QString RO_FiltruCcvInterior(const QString& denCamp) const override;
    QString RO_FiltruCcvExterior(const QString& denCamp) const override;
    QString RO_FiltruCcvBandou(const QString& denCamp) const override;
    QString RO_FiltruCcvInv(const QString& denCamp) const override;
    QString RO_FiltruCcvGeneral(const QString& denCamp) const override;
    QString RO_FiltruBandou(const QString& denCamp) const override;
    QString RO_FiltruBandouPtCcv(const QString& denCamp) const override;
    QString RO_FiltruBandouPtToc(const QString& denCamp) const override;
    QString RO_FiltruStulp(const QString& denCamp) const override;
    QString RO_FiltruOtel(const QString& denCamp) const override;
    QString RO_FiltruImbinare(const QString& denCamp) const override;
    QString RO_FiltruImbinareComplet(const QString& denCamp) const override;
    QString RO_FiltruSipcaComplet(const QString& denCamp) const override;
    QString RO_FiltruLacrimar(const QString& denCamp) const override;
    QString RO_FiltruAdausToc(const QString& denCamp) const override;

    // Hardware sets, groups and texts
    QString DenumireArtFero(const QString& cod) const override;
    QString FunctiiArticoleFero(const TDataSet& articol) const override;
    QStringList FurnizoriFeronerieLaSeria(const QString& serie, const QString& subSerie) override;
    QString DeterminaCampDinSetariFeronerieImplicita(const QString& codifDesc, const QString& tipFero, TOchi& ochi,
                                                     bool ochiActiv, const TDataSet& cdsSetariFeroImpl) const override;
    QString SetFeronerieImplicit(TOchi& ochiFERO, const TFeronerie& feronerieNoua) override;
    QStringList GrupeFeronerieLaSeria(const QString& serie, const QString& subSerie, bool doarCeleAcceptate,
                                      bool cuTraducere) override;
    TSeturiFeronerie SeturiFeronerieLaOchi(TOchi& ochiFERO, bool cuTraducere) override;
    TSeturiFeronerie RefaceComboBoxSet(TCNCClientDataSet& cdsListaSeturi, TModDeschidere mod, const QString& tipFerUsa,
                                       const QString& fu, const QString& marca, const QString& subSerie) const override;
    QStringList CompleteazaCuloriFeronerie(TDataSet& cdsCulori, bool cuTraducere) const override;
    QString CuloareFeronerieImplicita(const TCuloareSimplu& cul, TDataSet& cdsCuloriApl, TDataSet& cdsCulori,
                                      bool descInt) const override;
    QStringList CompleteazaListaMontaj(TDataSet& cdsMontaj, bool tradusa) const override;
    QString MarcaFeronerieFereastra(TFereastraUsa& fer) const override;
    QString MarcaPlusCuloareFeronerieFereastra(TFereastraUsa& fer) const override;
    QString MarcaPlusCuloareFeroneriePanou(TPanou& panou) const override;
    QString DenFeronerieFereastra(TFereastraUsa& fer) const override;
    QString DenFeroneriePanou(TPanou& panou) const override;
    QString DescriereFeronerieFereastra(TFereastraUsa& fer, TDataSet& cdsListaSeturi) const override;
    QString DescriereFeroneriePanou(TPanou& panou, TDataSet& cdsListaSeturi) const override;
    QString OptionaleFeronerieFereastra(TFereastraUsa& fer, TBazaDateCDS* tab) const override;
    QString OptionaleFeroneriePanou(TPanou& panou, TBazaDateCDS* tab) const override;
    int SeteazaIDulInSetulDeFeronerie(TDataSet& cdsSetFer) const override;
    int SeteazaIDulInSetulDeFeronerieVechi(TDataSet& cdsSetFer) const override;
    std::optional<int> AreInaltimeManerFixa(const TDataSet& cdsArtFer) const override;
    std::optional<int> AreInaltimeManerFixa(const QString& cod) const override;

    // Articles of a hardware set, by the keyword in "TipArticol"
    bool TipArticol_RO_Maner(const QString& sTip) const override;
    bool TipArticol_RO_Cremon(const QString& sTip) const override;
    bool TipArticol_RO_CasetaManer(const QString& sTip) const override;
    bool TipArticol_RO_Broasca(const QString& sTip) const override;
    bool TipArticol_RO_CremonSauBroasca(const QString& sTip) const override;
    bool TipArticol_RO_MecanismStulp(const QString& sTip) const override;
    bool TipArticol_RO_CremonSauBroascaSauMecanismStulp(const QString& sTip) const override;
    bool TipArticol_RO_BalamaUsa(const QString& sTip) const override;
    bool TipArticol_RO_Butuc(const QString& sTip) const override;
    bool EsteManer(const TDataSet& cdsSet, bool canatActiv) const override;
    bool EsteCremonSauBroasca(const TDataSet& cdsSet, bool canatActiv) const override;
    bool EsteCremonSauBroasca_OriginalInSet(const TDataSet& cdsSet, bool canatActiv) const override;
    bool EsteCasetaManer(const TDataSet& cdsSet, bool canatActiv) const override;
    bool EsteBroasca(const TDataSet& cdsSet, bool canatActiv) const override;
    bool EsteButuc(const TDataSet& cdsSet, bool canatActiv) const override;
    bool EsteBalamaUsa(const TDataSet& cdsSet, bool canatActiv) const override;
    bool EsteMecanismStulp(const TDataSet& cdsSet, bool canatActiv) const override;
    bool LocateTipArticol_RO_MecanismStulp(TDataSet& cdsSet, bool canatActiv) const override;
    bool LocateTipArticol_RO_CremonSauBroasca(TDataSet& cdsSet, bool canatActiv) const override;
    bool LocateTipArticol_RO_CremonSauBroasca_OriginalInSet(TDataSet& cdsSet, bool canatActiv) const override;
    bool LocateTipArticol_RO_CasetaManer(TDataSet& cdsSet, bool canatActiv) const override;
    bool LocateTipArticol_RO_Broasca(TDataSet& cdsSet, bool canatActiv) const override;
    bool LocateTipArticol_RO_Butuc(TDataSet& cdsSet, bool canatActiv) const override;
    bool LocateTipArticol_RO_BalamaUsa(TDataSet& cdsSet, bool canatActiv) const override;
    bool LocateTipArticol_RO_Maner(TDataSet& cdsSet, bool canatActiv, TPozitieProfilSDSJ posProfil,
                                   TOchi* ochiToc) const override;
    bool LocateTipArticol_RO_ManerInt(TDataSet& cdsSet, bool canatActiv, TOchi* ochiActivCuCcv) const override;
    bool LocateTipArticol_RO_ManerExt(TDataSet& cdsSet, bool canatActiv, TOchi* ochiActivCuCcv) const override;

    // Function texts of the catalogue, blockers
    QString ExtrageNumeFunc(const QString& sir) const override;
    TApelFunctie ExtrageNumeSiParamFunc(const QString& sir, TStringTreeNode* nod,
                                        const QString& apelant) const override;
    TDateFunctiePOS ExtrageDateDinFunctiePOS(const QString& functie, TStringTreeNode* nod,
                                             const QString& apelant) const override;
    TBlocatori ExtrageBlocatori(const TCerereBlocatori& cerere) override;
    QString NumeCamp_CoteXBlocatori(const QString& swCote2Blocatori, bool swCota1Pt1_2) const override;

    // Corner joints and fastening of mullions
    bool CautaImbinarileLaColturiP1P2(TDataSet& cds, bool inverseazaP1P2, const TProfil& p1, const TProfil& p2,
                                      TProfile0123Coliniare profileColiniare) const override;
    void SeteazaImbinarileLaColturiP1P2(TDataSet& cds, bool inverseazaP1P2, TProfil& p1, TProfil& p2,
                                        bool swReseteazaDacaNuGaseste, bool swEsteDejaPozitionat,
                                        TProfile0123Coliniare profileColiniare) const override;
    void SeteazaImbinarileLaColturi(TDataSet& cds, TFormaNereg& forma, bool swReseteazaDacaNuGaseste,
                                    bool swExcludeDacaProfileleSuntIdentice) const override;
    void SeteazaImbinarileLaColturi(TDataSet& cds, TProfil& pSt, TProfil& pDr, TProfil& pSus,
                                    TProfil& pJos) const override;
    void ReseteazaImbinarileLaColturi(TFormaNereg& forma) const override;
    void ReseteazaImbinarileLaColturi(TProfil& pSt, TProfil& pDr, TProfil& pSus, TProfil& pJos) const override;
    bool BandouPrinsPeAmbelePartiAleRamei(TPozitieProfil pozBnd, TOchi& ochiBnd, TRama& rama,
                                          bool inclusivPrag) const override;
    void AplicaLogica_PrindereBandou(TFereastraUsa& fer, TDataSet& cdsProfile, IGenericProgressBar* prog) override;
    void AplicaLogica_PrindereBandouCuSetariDinBazaDate(TFereastraUsa& fer, TDataSet* cdsProfile,
                                                        IGenericProgressBar* prog) override;

    // Glass and glazing bars
    TGreutateTermopane GreutateTermopane(TOchi& ochi) const override;
    int GrosimeMaxSticla(TOchi& ochi) const override;
    QString CodTermopanInObj(TOchi& ochi) const override;
    double DeterminaPSIg(const TDataSet& cdsTermopane, const QString& tipMaterial) const override;
    bool TermopanFaraSprosuriInterioare(const QString& denTermopan) const override;
    bool CopiazaSprosuri(TOchi& ochiNou, TOchi& ochiV) const override;
    bool LocateSprosCuCuloareCuPretMaiMare(TDataSet& cdsSpr, const QString& codLocate, const TCuloare& culoare1,
                                           const TCuloare& culoare2, TStringTreeNode* nod, TCuloare& culoareGasita,
                                           TTipSpros tipSpros, TTipCalculSprosuri tipCalculGeneral) const override;
    double PretSprosPeRand(const TDataSet& cdsSpr, TTipCalculSprosuri tipCalcul) const override;
    std::optional<QString> AreCCVDescExtSiOchiFixInTocSiNuEstePermis(TComandaCFU& comanda) const override;
    QString TipGeamCaText(TTipGeam tip) const override;
    QString TipImbColtCaText(int tipImbColt) const override;
    QString InaltimeMontajToStr(TInaltimeMontaj inaltime) const override;
    TInaltimeMontaj StrToInaltimeMontaj(const QString& inaltime) const override;

    // Accessories
    std::unique_ptr<TKSClientDataSet> CreazaTabAcc() const override;
    std::unique_ptr<TKSClientDataSet> CreazaSiDeschideCdsAccesorii() const override;
    void cdsAccesoriiBeforePost(TDataSet& ds) override;
    void cdsAccesoriiCalcFields(TDataSet& ds) override;
    bool cdsAccesoriiPostError(TDataSet& ds, const Exception& e) override;
    std::optional<QString> CautaAccDupaCodSiCuloare(TDataSet& cdsAccesorii, const QString& codAcc,
                                                    const TCuloareSimplu& culParinte) const override;
    QString DescriereAccesoriuDinScript(const TDataSet& cdsAcc, TAccesorii& acc, int indexAcc) override;
    bool GasitXYPtAcc(const QString& s, QChar xy) const override;
    TOchiAcc CalculeazaSiSeteazaCoteAcc(TAccesoriu& acc, TObjComanda* parinte, TOchiAcc ochi) override;
    bool RefaceCuloareAcc(TAccesorii& accesorii, int indexAcc) override;
    bool RefreshCacheDesenAccDinScriptDacaEsteCazul(TAccesorii& acc) override;

    // Prices, currencies, markup sets
    double CautaPretObjCom(TObjComanda& obj) override;
    double CautaPretTamplarieObjCom(TObjComanda& obj) override;
    double CautaPretMontajObjCom(TObjComanda& obj) override;
    double CautaPretTamplarieDoarPanou(TPanou& panou) override;
    double CautaPretMontajDoarPanou(TPanou& panou) override;
    double CautaPretAccObjCom(TObjComanda& obj, int precizie) override;
    double CautaPretAccesoriu(TAccesorii& acc, int indexAcc, int precizie) override;
    double CautaPretAcc(TAccesorii& acc, int precizie) override;
    TPretAcc PretAccDinConsum(TAccesorii& acc, int indexAcc) override;
    QString ValutaPrincipala_cdsValuta(TDataSet& cdsVlt) const override;
    bool ConversieValuta(TDataSet& cdsVlt, const QString& valuta, double& valoare,
                         const QString& valutaNoua) const override;
    bool ConversieValuta(TComandaCFU& comanda, const QString& valuta, double& valoare,
                         const QString& valutaNoua) const override;
    void TransformaInValutaPrincipala(TClientDataSet& cds, TDataSet& cdsVlt, const QString& valutaBaza,
                                      TStringTreeNode* nodErr, TStringTreeNode* nodWarn,
                                      TComandaCFU* comanda) const override;
    std::optional<QString> FormarePret(TDataSet& cds, const QString& setA, const QString& serieA) const override;
    QString CautaAdaus(const QString& setA, const QString& serieA) override;
    QString CautaAdausMontaj(const QString& setA, const QString& serieA) override;
    QString CautaAdausPentruPreluareOrig(QString& setA, const QString& serieA) override;
    QString CautaAdausMontajPentruPreluareOrig(QString& setA, const QString& serieA) override;
    QString CautaDenAdausDupaGrupaSet(const QString& denSetAdaosVechi, const QString& serieA) override;
    void cdsAdausuri_Open() override;
    void cdsAdausuri_Save() override;
    void cdsAdausuriMontaj_Open() override;
    void cdsAdausuriMontaj_Save() override;
    TKSClientDataSet* cdsAdausuri() const override;
    TKSClientDataSet* cdsAdausuriMontaj() const override;

    // Pictures
    TKSGraphicsGlobal* KSGraphicsGlobal() const override;
    int CorectieDimEMF(int dim) const override;
    // Smoothed, in the format of the extension; a width or height of 0 follows from the other and is handed back.
    TImagineFereastra CreazaImagineFereastra(TCerereImagineFereastra& cerere, const QString& extensie,
                                             bool pentruDocumente, TColor fundal = clWhite);
    double CreazaImagineFereastraBMP(const TCerereImagineFereastra& cerere, QImage& bitmap); // returns the scale
    QByteArray CreazaImagineFereastraPCX(const TCerereImagineFereastra& cerere);             // of one bit, for labels
    // Of the glass unit of one opening: its outline, or its glazing bars.
    double CreazaImagineTermopanBMP(TTipDesenTermopan tip, TOchi& ochi, int dpi, int border, int width, int height,
                                    QImage& bitmap);
    TImagineFereastra CreazaImagineTermopanPNG(TTipDesenTermopan tip, TOchi& ochi, int dpi, int border, int width,
                                               int height);
    TImagineFereastra CreazaImagineTermopanEMF(TTipDesenTermopan tip, TOchi& ochi, int dpi, int width, int height);
    TImagineFereastra CreazaImagineFereastraPNG(const TCerereImagineFereastra& cerere) override;
    TImagineFereastra CreazaImagineFereastraJPG(const TCerereImagineFereastra& cerere) override;
    TImagineFereastra CreazaImagineFereastraEMF(const TCerereImagineFereastra& cerere) override;
    void CreazaImagineAccesoriuCanvas(const TCerereImagineAcc& cerere, double scara, TVCLCanvasEml& canvas) override;
    void CreazaImagineAccesoriuCanvas(const TCerereImagineAcc& cerere, int width, int height, TVCLCanvasEml& canvas,
                                      bool incadreazaDesenul) override;
    void CreazaImagineAccesoriuCanvas(const TCerereImagineAcc& cerere, const TScriptDesenAcc& script, int width,
                                      int height, TVCLCanvasEml* canvas, bool incadreazaDesenul) override;
    QByteArray CreazaImagineAccesoriuEMF(TAccesorii& acc, int indexAcc, int dpi, int width, int height) override;
    QByteArray CreazaImagineAccesoriuPNG(TAccesorii& acc, int indexAcc, int dpi, int width, int height) override;

    // Codes, new files, clients, saved names
    int GenereazaCodUnicOferta() override;
    int GenereazaCodUnicComanda() override;
    int GenereazaCodCicluProd() override;
    TFisierNou CreazaFisierNou(const TDateFisierNou& date) override;
    std::optional<QString> CodClientExistentSQL(const QString& codClient) override;
    std::optional<QString> CIFClientExistentSQL(const QString& cifClient) override;
    void CitesteDateClientDinTabel(const QString& idUnicClient, TDateClient& dc) override;
    bool InregistreazaClientInBazaDeDate(const QString& idUnicClient, const TDateClient& date,
                                         bool chiarDacaMaiExista) override;
    QString NumeFisierSalvat(TComandaCFU& comanda) const override;

    // Users and rights
    TRezultatLogin VerificaLoginSiInregistreaza(TDataSet& cdsUsers, const QString& user, const QString& pass) override;
    bool IsUserRigthTrue(const QString& user, int drept, TDataSet* cdsUsers = nullptr) override;
    bool IsCurrentUserRigthTrue(int drept, TDataSet* cdsUsers = nullptr) override;
    void IsUserRigthRefresh() override;
    QString CaculatorPlusUserName() const override;

    // Offers and orders on the server
    TInregistrareCopie InregistreazaCopieInBazaDeDate(const QByteArray& copie, bool swInregistrareDinExterior,
                                                      const QString& nrCheiePrimire, QStringList* listaErori,
                                                      bool swIntoarceFisier) override;
    TInregistrareCopie InregistreazaCopieInBazaDeDate(const QString& fisier) override;
    TSuprapunereCopie SuprapuneCopiePesteOfertaExistenta(const QByteArray& copie, TDateTime dataTabelOfExistenta,
                                                         QStringList* listaErori, bool swIntoarceFisier) override;
    void InregistreazaDoarInTabelOferte(bool swInregistrareDinExterior, const QString& numeTabel, const QString& dealer,
                                        const QString& codPunctOfertare, int codUnicOferta,
                                        TComandaCFU& comanda) override;
    bool OferteReadOnly(const QString& userCreareOferta) override;
    bool OfertaPoateFiStearsa(const QString& creatDe, const QString& idUnicOferta, const QString& numeFisier) override;
    bool OfertaEsteInLucruSauExecutata(const QString& idUnicOferta) override;
    QString OfertaEsteInListaDeOferte(const QString& idUnicOferta) override;
    std::optional<TOfertaInTabel> OfertaEsteInTabelul(const QString& idUnicOferta, const QString& numeTabel) override;
    bool StergeOferta(TDataSet& cds) override;
    TMarcaDeschis MarcheazaDeschisInOferte(const QString& numeTabel, const QString& idUnicOferta,
                                           bool swMesaj) override;
    void MarcheazaInchisInOferte(const QString& numeTabel, const QString& idUnicOferta) override;
    bool MarcheazaDeschisInComenzi(int codUnic, bool swMesaj) override;
    void MarcheazaInchisInComenzi(int codUnic) override;
    bool EsteCampMarcat(const QString& valoareCamp) const override;
    bool EsteComandaFerma(const QString& comandaFerma) const override;
    bool EsteAprobatTehnic(const QString& aprobatTehnic) const override;
    QString MarcheazaComandaFerma(const QString& numeFisierOferte, const QString& idUnicOferta) override;
    QString AnuleazaComandaFerma(const QString& numeFisierOferte, const QString& idUnicOferta) override;
    void AprobaTehnic(const QString& numeFisierOferte, const QString& idUnicOferta) override;
    void RespingeTehnic(const QString& numeFisierOferte, const QString& idUnicOferta) override;
    void SeteazaSQLQueryOferteBCuID_Temp(TComandaCFU* comanda) override;
    void SeteazaSQLQueryTabelSursaOferta(TComandaCFU* comanda) override;
    TTexteCampuriSup CopiereCampuriSupDinTabelInTabel(TTipTransferCampuriSup tipTransfer, TSqlParams& p,
                                                      const TDataSet& cdsTabelBaza, TDataSet& cdsCampuriSup) override;

    // The order object
    bool SalveazaComanda(TComandaCFU& comanda, const TOptiuniSalvareComanda& optiuni,
                         IGenericProgressBar* prog) override;
    bool GenereazaCodUnicElement(TComandaCFU& comanda, bool refaceDacaSeSuprapun) override;
    TCoduriLibere CodUnicElement_CFU_Liber(TComandaCFU& comanda) override;
    void ReseteazaCodUnicElement(TComandaCFU& comanda) override;
    void AjusteazaConsumCuOptimizariFinale_ResturiIncluse(TDataSet& cdsConsDeAjustat, int codUnicOferta,
                                                          QStringList* log, TCacheOptimizari* cacheOpti,
                                                          TSqlConnection* conexiune,
                                                          const TTableExists& tableExists) override;

    // Dealers and offer points
    QString NumeSiNrCheie(const TDataSet& cdsDealer) const override;
    QString NumeSiNrCheieDinCodPunctOf(TDataSet& uqDealer, const QString& codPunctOf) const override;
    void InitializeazaListaDealerSiPunctOfertare(TDataSet& uqDealer, IGenericComboBox& dealer,
                                                 IGenericComboBox& numeSiNrCheieOf) override;
    void cboxDealerChange(TDataSet& uqDealer, IGenericComboBox& dealer, IGenericComboBox& punctOf) override;
    void cboxNumeSiCodPunctOfChange(TDataSet& uqDealer, IGenericComboBox& dealer,
                                    IGenericComboBox& numeSiCodPunctOf) override;
    QString NrCheieOfDinNumeSiNrCheie(const QString& numeSiNrCheie) const override;
    QString CodPunctOfDinNumeSiNrCheie(TDataSet& uqDealer, const QString& numeSiNrCheie) const override;

    // Optimisation stock, drawers, machine files
    void UpdateVariabilaSeOptimizeazaXX(int nrStoc) override;
    void ReseteazaVariabilaSeOptimizeazaXX(int nrStoc) override;
    bool SePoateFolosiStoculDeOptimizare(int nrStoc, const std::vector<TListaProfile>& listaPr,
                                         TDataSet* utStoc) override;
    bool GestiuneBareStocOpti() const override;
    void AddProfilInStocOpti(TDataSet& stoc, const TAddProfilInStocOpti_Params& params) override;
    void StergeCompletOptimizarea(int nrOpti, int nrFisierCNC, const std::vector<TListaProfile>& listaProfile,
                                  TDataSet* uds, TDataSet* udsResturi, int nrStoc, int nrStocResturi,
                                  const std::function<void()>& inregActiune) override;
    TSertarCarucior GenereazaSertarCarucior(const TSetariCNC& setari, int id, const QString& pozProfilSimpluRO,
                                            const QString& tipProfilRO) const override;
    void CautaFisiereCNC(const QString& root, const QString& folderBaza, const QString& tipCale, const QString& tipFis,
                         QStringList& sl) const override;

    // Datasets, files, names of the database, predefined shapes
    void CopiazaCDSIdentic(TDataSet& cdsSursa, TClientDataSet& cdsDest) const override;
    void CopiazaDinCDS(TDataSet& cdsSursa, TClientDataSet& cdsDest,
                       const QString& campUnicitatePtFiltrare = {}) const override;
    void SeteazaIndexUnicCDS(TClientDataSet& cds, const QString& campuri, const QString& tableName) const override;
    void MarcheazaCuXPeCeleMarcate(TDataSet& ds, const QString& fieldN, int applyUpdateCount) const override;
    QString PregatesteStreamPentruSalvareInSQL(const QByteArray& continut, const QString& tipSQL) const override;
    QString ExtrageNumeBazaDeDateActuala() const override;
    QString NumeBazaDeDateActuala() override;
    QString NumeFisierInexistent(const QString& cale, const QString& prefix, const QString& extensie) const override;
    void StergeFisiere(const QString& cale, const QString& prefix, const QString& extensie) const override;
    QStringList GetListaFormePredef(const QString& serie, const QString& subSerie, bool tradusa, QStringList* listOrig,
                                    bool ptNilvoServer) override;

private:
    // Each raises when the engine has no catalogue, no settings, no local database.
    TBazaDateCDS& Tab() const;        // the library's own catalogue
    TBazaDateCDS& TabConsDeb() const; // the engine's, which has cursors of its own
    TSetariNV& Setari() const;
    TDateLoc& DateLoc() const;

    void ExtrageCulorileProfilului(TProfil& profil, const TDataSet& cdsProfil, const TTabeleCulori& tabele,
                                   const TCuloriProfilCerute& culori, TStringTreeNode* nod,
                                   const QString& apelant) const;
    QString CautaAdausInTabel(bool montaj, QString& setA, const QString& serieA, bool preluare);
    TDataSet& SetariSerii() const; // the engine's settings of all sub-series, read anew and not filtered
    TDataSet* SetariSubSerie(const QString& serie, const QString& subSerie) const; // standing on it; null when absent
    TDataSet* ArticolFeronerie(const QString& cod) const; // the hardware articles standing on it; null when absent

    TVariabile_NV* const FVarNV;
    TStringLists* const FStrLists;
    TTraducereDate* const FTradDate;
    std::unique_ptr<TBazaDateCDS> FTab;                     // null without a catalogue
    std::vector<std::shared_ptr<TComandaCFU>> FFormePredef; // oldest first

    // Of the catalogue; read at the first request.
    QString FNumeBazaDeDateActuala, FIDBazaDeDateActuala;

    std::unique_ptr<TSqlQuery> FuqIsUserRigthTrue;
    TDateTime FIsUserRigthTrue_Time;        // when it was last opened
    bool FRefreshUtilizatoriInGrupa = true; // the users of the current user's group have to be read again
};
