// The cutting calculation: one pass over a set of orders that writes a row for every piece to cut, with its lengths,
// angles, steels, colours and drawers, and a row for every ring to weld.
//
// The rows go into the engine's listing tables cdsDimDebGen, cdsListaSuduri, cdsImaginiProfileList and
// cdsAccCompOptiGeam. The sources beside this header take one kind of piece each; RandDebitare.h writes the rows.
#pragma once

#include "design/calculation/cutting/DateDimDeb.h"
#include "design/engine/offers/TipuriOferte.h"

#include <QSet>
#include <functional>
#include <memory>

class TBareDebitare;
class TBazaDateCDS;
class TDateList;
class TDefinitiiRapoarte;
class TFunctiiNV;
class TLatura;
class TLegaturi;
class TNVEngine;
class TNVTrsStringsV2;
class TProfilLegatura;
class TProfilSupLatura;
class TRama;
class TSetariNV;
class TStringTree;
class TVariabile_NV;
struct TAccesoriuDebitare;
struct TArticolAccScript;
struct TBandouSort;
struct TCerereProfileDerivate;
struct TColoaneDebitare;
struct TCuttingLengths;
struct TImpartLat;
struct TPiesaAccScript;
struct TProfilDeLegat;
struct TRamaSuduraAccScript;
struct TRandFeronerie;

// The switches of a run.
struct TOptiuniDimDeb {
    bool swCuID = false;               // one row for each piece of a position, with its own drawer and element code
    bool swFeronerie = false;          // also the hardware articles that are fitted to the sash
    bool swInclusivSipciNereg = false; // also the beads of windows with angles or arches
    TTipGenerareDimDeb TipGenerare = tgddDebitare; // the others leave out frames, bars, sashes and beads
    bool swUnghiLaBolte = false;                   // arches get their real angles in place of an allowance
    bool DebitareCompleta = false;                 // also the positions of orders that hide them
    bool SiAccExcluse = false;                     // also the accessories that are excluded from listings
    TDataSet* SetariMasini = nullptr;              // on the row of the machine; null: none
};

// Made by its caller for one run or one listing. It changes the engine's listing tables and the selected series of its
// catalogue, so an engine has one run at a time. What the catalogue lacks gives a message in the trees, not an error.
class TCalculareDimDebGen {
public:
    // The trees take errors and warnings, one node for each object. AfiseazaMesajeTree may be empty; it is called with
    // false at the end of a run. REQUIRES an engine with its catalogue, local database and listing tables.
    TCalculareDimDebGen(TStringTree& StringTree, TStringTree& StringTreeWarn,
                        std::function<void(bool)> AfiseazaMesajeTree, TNVEngine& NVEngine);
    ~TCalculareDimDebGen();
    TCalculareDimDebGen(const TCalculareDimDebGen&) = delete;
    TCalculareDimDebGen& operator=(const TCalculareDimDebGen&) = delete;

    bool FImparteOteluriLaBara = true;              // steels longer than their bar are divided,
    TDataSet* FSetariMasiniImpartireOtel = nullptr; // by these machine settings, else by those of the run;
    bool FImpartireOtelPtOptimizare = false;        // without either, with the optimiser's default losses
    bool FAfiseazaMesaje = false;                   // for the caller's use
    // Asks the user for a text, given caption, prompt and default; nothing when he cancels. May be empty.
    std::function<std::optional<QString>(const QString&, const QString&, const QString&)> FInputQuery;

    // The pass. It empties the tables and both trees first, and leaves cdsDimDebGen ordered by "ID_Sertar". AListe: the
    // elements of the orders to cut, see TFunctiiNV::CreazaListaFerLegCompletaComenzi.
    void CalculeazaDimDebitareGen(const std::vector<TComandaCFU*>& AComenzi, const TListeElemente& AListe,
                                  const TOptiuniDimDeb& AOptiuni);
    void ReseteazaSeria() { FSeriePrecedenta.clear(); } // the next object loads its series again

    // ---- Runs with fixed switches. Null trees: the messages are dropped. ----
    // When CFU holds exactly one order, the first two copy the rows into it.

    static void CalculareDimDebGenCuIDPtTest(TNVEngine& NVEngine, const std::vector<TComandaCFU*>& CFU,
                                             TStringTree* ATree = nullptr, TStringTree* ATreeWarn = nullptr);
    static void CalculareDimDebGenPtConsum(TNVEngine& NVEngine, const std::vector<TComandaCFU*>& CFU,
                                           TStringTree* ATree = nullptr, TStringTree* ATreeWarn = nullptr);
    // For the profiles that some elements of an order need.
    static void CalculareDimDebGenPtNecesar(TNVEngine& NVEngine, TComandaCFU& CFU, const TListeElemente& AListe);
    // With the machine settings "Teste".
    static void CalculareDimDebGenCompletaPtTeste(TNVEngine& NVEngine, const std::vector<TComandaCFU*>& CFU);

private:
    friend class TRandDebitare;
    friend class TBaghete;
    friend class TRandSudura;

    // ---- The run, its orders and objects (CalculareDimDebitare.cpp, DimDebObiecte.cpp) ----
    void IncepeRularea(const TOptiuniDimDeb& AOptiuni);
    void PregatesteCatalogul();
    void GolesteTabelele();
    void CompleteazaMaxID_Sertar();
    void IncheieListeleDeSuduri();
    void AdaugaComanda(TComandaCFU& Comanda, const TListeElemente& AListe);
    void AdaugaFereastra(TFereastraUsa& Fer, bool CuPiese = true); // without: only its accessories
    bool PregatesteFereastra(TFereastraUsa& Fer);                  // false when it has no pieces to cut
    void CitesteSetarileSeriei(TFereastraUsa& Fer);
    void AdaugaPieseleFerestrei(TFereastraUsa& Fer);
    void AdaugaProfilLegatura(TProfilLegatura& Legatura);
    void AdaugaAccesoriileComenzii(TAccesorii& Accesorii);
    void IncepeObiectul();                // forgets the object and the piece before it
    void SeteazaObiect(TObjComanda& Obj); // what windows and panels have in common
    void SeteazaFereastra(TFereastraUsa& Fer);
    void SeteazaPanou(TPanou& Panou, TFereastraUsa* LivratPe = nullptr); // LivratPe: the member that carries the piece
    bool PozitiiAscunse() const;
    QString NumeInMesaje(const TObjComanda& Obj) const;
    void DeschideNoduri(const QString& Text);
    void InchideNoduri(); // deletes those without messages

    // ---- Series, steels, colours (DimDebCatalog.cpp) ----
    bool SelecteazaSeria(const QString& Serie);
    bool PregatesteSerieDimDeb(const QString& Serie); // the same, with a message when the catalogue lacks it
    bool CautaInProfile(const TProfil& Profil);       // cdsProfile stands on its row
    bool ExistaCuloarea(const QString& Culoare);      // cdsCulori stands on its row
    // The steels of a profile; Element names its place and lengths.
    TArrayOfTCodOtelDXF CoduriOtelProfil(const TProfil& Profil, TProfilDeLegat Element,
                                         const QString& FunctiiDXFParinte = {});
    bool InverseazaCuloareIntExt(TProfil& Profil, TOchi* Ochi); // whether it was turned inside out
    QString CodCuloare(TProfil& Profil);                        // by the profile's colour function
    double Rotunjeste(double Lung) const;                       // as the settings ask for cutting lengths
    QString TraduceTextDebitare(const QString& Text) const;
    bool AreFeroCuArticol1(int IDUnicProfil) const; // the sash at that profile has an article that labels tell of
    QString InfoEticheteFeroCuArticol1() const;

    // ---- Rows (RandDebitare.cpp) ----
    TPiesaDebitare Piesa() const; // with the data of the current object
    // The same for a profile of the catalogue, with the current ring, group and position.
    TPiesaDebitare PiesaDinProfil(TProfil& Profil, const QString& ACodCuloare) const;
    bool AdaugaInDimDebGen(const TPiesaDebitare& APiesa, TDate_DimDebGen& Rand); // whether a row was written

    // ---- Frames, sashes and bars (DimDebLaturi.cpp, DimDebBandouri.cpp) ----
    void AdaugaToc(TFereastraUsa& Fer, TDate_DimDebGen& Rand);
    void AdaugaCercevea(TRama& Ccv, int NrRama, TDate_DimDebGen& Rand);
    QString AdaugaLaturileCercevelei(TRama& Ccv, TDate_DimDebGen& Rand); // returns the left side's machine code
    void IncepeRama(TRama& Rama, TDate_DimDebGen& Rand);
    TCuttingLengths BaraCercevea(const TLatura& Latura) const;
    bool EsteDreptunghiHFL(const TLatura& Latura) const;
    TPiesaDebitare PiesaDinModel(const TProfil& Profil, TRama& Rama, TDate_DimDebGen& Rand);
    TPiesaDebitare PiesaLatura(TLatura& Latura, TRama& Rama, const TCuttingLengths& Bara, TDate_DimDebGen& Rand);
    // Sets the current position texts; returns the untranslated one.
    QString SeteazaPozitiaLaturii(const TLatura& Latura, const QString& Prefix);
    int GrupaDupaPozitie(bool Exact) const;
    void MarcheazaManer(TPiesaDebitare& APiesa);
    void PuneManerulCercevelei(TPiesaDebitare& APiesa, TRama& Ccv, TLatura& Latura, TDate_DimDebGen& Rand);
    QString ScrieLatura(TLatura& Latura, const TPiesaDebitare& APiesa,
                        TDate_DimDebGen& Rand); // returns its machine code
    QString ListaLungimiLaturiCuProfil(int IDUnicProfil) const;
    // Those of DG.Profil; InModel is the record that it was copied from.
    void AdaugaDerivateleProfilului(TProfil& InModel, const TPiesaDebitare& APiesa, const TDate_DimDebGen& Rand,
                                    const TCerereProfileDerivate& Loc);
    void AdaugaLacrimar(TRama& Ccv, TDate_DimDebGen& Rand);
    void AdaugaBandouri(TFereastraUsa& Fer, TDate_DimDebGen& Rand);
    void AdaugaBandou(const TBandouSort& Bandou, int NrBandou, TRama& Rama, TDate_DimDebGen& Rand);
    void MasoaraBandou(const TBandouSort& Bandou, TImpartLat& axa, TPiesaDebitare& APiesa, TDate_DimDebGen& Rand);
    QString SertarBandou(const TBandouSort& Bandou, const TRama& Rama) const;
    void VerificaDescFeronerie(const TOchi& Ochi) const;

    void AdaugaBaghete(TFereastraUsa& Fer); // glazing beads (DimDebBaghete.cpp)

    // ---- Additional profiles of sides (DimDebAdausuri.cpp) ----
    bool AdaugaProfileAdausObiect(TObjComanda& Obiect, TDate_DimDebGen& Rand);
    void AdaugaProfileAdausPanou(const std::vector<TProfilSupLatura*>& AProfileSup);
    bool AdaugaProfileAdausToc(TLatura& Latura, int Index, TDate_DimDebGen& Rand);
    TDimensiuni_DimDebGen DimensiuniAdaus(const TLatura& Latura, int Index) const;

    // ---- Pieces that link texts derive (DimDebDerivate.cpp) ----
    struct TLantDerivate;
    // Those of DG.Profil, whose row was APiesa. Loc names its place in the model; Baza is the profile that was placed.
    void AdaugaProfileDerivate(const TPiesaDebitare& APiesa, const TDate_DimDebGen& Rand,
                               const TCerereProfileDerivate& Loc, TProfil& Baza, int& IDUnicProfilLiber);
    double LungOtelInLegaturi(const TPiesaDebitare& APiesa); // the steel length of DG.Profil as its link text sees it
    void AdaugaNivelDerivat(TLantDerivate& Lant, const TProfil& Profil, const TDimensiuni_DimDebGen& Dim,
                            const QString& FunctiiDXF, int NrBucPiesa);
    TDate_DimDebGen RandDerivat(const TLantDerivate& Lant, const TProfil& Parinte, const TProfilLung& Derivat) const;
    TPiesaDebitare PiesaDerivata(TLantDerivate& Lant, TProfilLung& Derivat, const TDimensiuni_DimDebGen& DimParinte,
                                 TDate_DimDebGen& Rand);
    void AdaugaMontajObiect(TObjComanda& Obiect);
    void AdaugaProfileMontaj();
    void AdaugaUmpluturiFereastra(TFereastraUsa& Fer);
    void AdaugaProfileFaraLoc(const TCerereProfileDerivate& Cerere);
    TCerereProfileDerivate CerereDerivate(TKSClientDataSet& Functii, TKSClientDataSet& Articole, TOchi* Ochi) const;
    // Writes a derived piece of an installation, filling or glazing bar; returns its dimensions.
    TDimensiuni_DimDebGen AdaugaProfilFaraLoc(TProfilLung& Derivat, const TDimensiuni_DimDebGen& DimBaza, TOchi* Ochi,
                                              int NrBucPiesa, const QString& TipProfilConsDeb);

    // ---- Glazing bars (DimDebSprosuri.cpp) ----
    struct TTrecereSprosuri;
    void AdaugaSprosuriFereastra(TFereastraUsa& Fer, TDate_DimDebGen& Rand);
    void AdaugaSprosuriOchi(TOchi& Ochi, TDate_DimDebGen& Rand);
    void AdaugaSprosuriCuloare(TTrecereSprosuri Trecere, TDate_DimDebGen& Rand);
    void AdaugaSpros(const TTrecereSprosuri& Trecere, int Index, TDate_DimDebGen& Rand);
    void AdaugaBucataSpros(const TTrecereSprosuri& Trecere, const QString& Cod, double Lung, TDate_DimDebGen& Rand);
    void AdaugaProfileDerivateSpros(const TTrecereSprosuri& Trecere, const TProfil& Profil,
                                    const TDimensiuni_DimDebGen& Dim, int NrBucPiesa, QStringList Lant);

    // ---- Hardware (DimDebFeronerie.cpp) ----
    struct TLocFeronerie;
    void AdaugaProfileDinSetFeronerie(TOchi& Ochi); // rods
    void AdaugaTija(TOchi& Ochi, const TRandFeronerie& Tija, const std::vector<TRandFeronerie>& Set);
    void AdaugaFeronerieVariabila(TOchi& Ochi);
    void AdaugaArticolVariabil(const TLocFeronerie& Loc, const QString& Cod, bool DinGrupa);
    void VerificaArticolFeronerie(const TLocFeronerie& Loc, const QString& Cod);
    void ScrieArticolFeronerie(const TLocFeronerie& Loc, const QString& Cod);

    // ---- Accessories (DimDebAccesorii.cpp) and their scripts (DimDebScriptAcc.cpp) ----
    void AdaugaAccesorii(TAccesorii& Accesorii);
    void SeteazaObiectulAccesoriului(TPanou& Panou, TFereastraUsa* Fer); // Fer: the member that it belongs to
    void IncepeAccesoriul(TAccesorii& Accesorii, int IndexAcc, TKSClientDataSet& Tabel);
    void AdaugaAccesoriuCuDimDebitare(TAccesorii& Accesorii, int IndexAcc);
    void AdaugaAccesoriuIntreg(int NrBuc, double Lung);
    void AdaugaAccesoriuProfil(TAccesorii& Accesorii, int IndexAcc);
    TPiesaDebitare PiesaAccesoriu(int NrBuc) const;
    void ScrieAccesoriul(TPiesaDebitare APiesa, double Lung, TTipAjustareConsum OptiPtConsum);
    void AdaugaArticoleDebitateDinAccExp();
    void AdaugaArticolDebitat(const TAccesoriuDebitare& Articol, int GrupaInSertar);
    void AdaugaArticoleleArticolului(const TAccesoriuDebitare& Articol);
    void DeschideTabeleCuloriAcc(TAccesoriu& Acc);
    int AdaugaInListaAccScript(TAccesorii& Accesorii, int IndexAcc);
    void AdaugaArticoleleDinScriptAcc();
    bool CautaCuloareaParintelui(const QString& MesajFaraTabel, const QString& Linie);
    void AdaugaArticolDebitatDinScript(const TPiesaAccScript& Apel);
    void AdaugaArticolDinScript(const TArticolAccScript& Apel);
    void AdaugaRamaSudataDinScript(const TRamaSuduraAccScript& Apel);

    // ---- The weld list (ListaSuduri.cpp) ----
    struct TRamaDeSudat {
        TRama* Rama = nullptr;           // null: a frame of an accessory, made of
        const TProfil* Profil = nullptr; // this profile
        double Latime = 0, Inaltime = 0; // outer sizes
        int NrCercevea = 0;              // of a sash; of the outer frame their count
        int ID_Rama = 0, ID_RamaDeLaToc = 0, NrBuc = 0;
        QString ListaSertar{}, CodMasina{};
    };
    void AdaugaInListaSuduri(const TRamaDeSudat& Rama);
    void EticheteGoaleLaInceput();

    TNVEngine& FNVEng;
    const TNVTrsStringsV2& FRS;
    TVariabile_NV& FVarNV;
    TFunctiiNV& FFunctiiNV;
    const TSetariNV& FSetariNV;
    TLegaturi& FLegaturi;
    TDateList& FDateList;
    TDefinitiiRapoarte& FDefRapoarte;
    TBazaDateCDS& FTab;
    TStringTree &FTree, &FTreeWarn;
    const std::unique_ptr<TStringTree> FTreeIgnorat; // takes the messages of approved orders
    const std::function<void(bool)> FAfiseazaMesajeTree;

    QString FSeriePrecedenta, FDefaultPrImgFolder;
    // Cursors on the series' profiles: by code; by code, colour category and kind.
    const std::unique_ptr<TKSClientDataSet> FcdsClonaPrCod, FcdsClonaPrCodCat;

    // Of the run.
    TOptiuniDimDeb FOptiuni;
    TDateGenerale_DimDebGen DG;
    std::unique_ptr<TBareDebitare> FBare;
    std::unique_ptr<TColoaneDebitare> FColoane;
    QSet<QString> FImagini;              // keys of the rows of the picture list
    QString FFisierComanda, FCampSupXML; // of the current order
    int FOrdineGenerare = 1;
    TSursaLivrarePeFer FSursaLivrarePeFer = TSursaLivrarePeFer::Fara;
    TParametrii_AdaugaArticoleleDinAcc FAccCurent_Param;
    QStringList FLantAccesorii; // the accessories whose links are being followed
    bool FIgnoraScript = false; // an accessory's script is running; its calls count when they are replayed
    int FAccScriptDebCurent_GrupaInSertar = 0;
};
