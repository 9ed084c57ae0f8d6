// Tracks orders through production, for every screen that shows it: the offers of a period with what their elements still
// lack at the final posts, and the windows, accessories, glass units, frames and unique profiles of the offer under the
// cursor. It knows no window: screens bind their grids to its data sources and let it paint the cells, or take from it what
// a cell shows.
//
// One object per screen or session, on that one's data module and thread. It does nothing until the first Refresh_2.
//
// Split by subject: NVTalvikWatchBaza.cpp (posts and offers), ListeElementeOferta.cpp (the offer's elements) and
// DesenareUrmarire.cpp (cells and pictures).
#pragma once

#include "design/definitions/Enumerari.h"
#include "platform/base/Color.h"
#include "platform/base/DateTime.h"
#include "platform/base/StringList.h"
#include "platform/data/DataSource.h"
#include "production/clientcore/Post.h"

#include <QHash>
#include <QRect>
#include <QVariant>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

class QIODevice;
class QImage;
class QPainter;
class TDataModuleTalvikClient;
class TImaginiFerestre;
class TKSClientDataSet;
class TSqlQuery;
struct TPerioada;

struct TPostWatch {
    int Cod = 0;
    TColor Culoare = 0;
    QString Denumire, CoduriManopere;
    double MinuteManopera = 0;
    QString FiltruCitiri; // a dataset filter: which rows the post reads
    TTipCitiri TipCitiri = TTipCitiri::Fara;
};

// What the lists are limited to, and the element last scanned at this workstation.
class TUrmarireCl {
public:
    int CicluProductiePtFiltru = 0;
    TDateTime DataProductiePtFiltru;
    bool DoarComandaCurenta = false;
    QString IDUnicOferta_Curent;
    int CodUnicElement_Curent = 0;

    bool SeFiltreazaDupaCicluProd() const { return CicluProductiePtFiltru > 0; }
    bool SeFiltreazaDupaDataProd() const { return DataProductiePtFiltru.Year() > 2000; }
};

class TNVTalvikWathBaza {
public:
    explicit TNVTalvikWathBaza(TDataModuleTalvikClient& dm);
    ~TNVTalvikWathBaza();
    TNVTalvikWathBaza(const TNVTalvikWathBaza&) = delete;
    TNVTalvikWathBaza& operator=(const TNVTalvikWathBaza&) = delete;

    // ---- Posts
    void RefaceListaPosturi();
    int Posturi_High() const { return Posturi_Length() - 1; }
    int Posturi_Length() const { return int(FPosturi.size()); }
    const TPostWatch& GetPost(int i) const { return FPosturi[std::size_t(i)]; } // in the order of their numbers
    TPostWatch PostNr(int nr) const;                                            // an empty one for an unknown number
    int IndexPost(int nr) const;                                                // -1 for an unknown number

    // Queries lent to the owner for its counts of reads, one per post that the element tables can have.
    TSqlQuery& GetUqTemp(int i) const { return *FuqTemp[std::size_t(i)]; }
    int NrUqTemp() const { return int(FuqTemp.size()); }
    void Reset_uqTemp();                   // closed and empty
    QString PerioadaSiSursaCitiriInUqTemp; // what the owner notes about them

    // ---- Offers
    // Reads the offers again and stands on the current element's one, else on the same as before. With "ptUrmarireClient"
    // the current element is the one that the data module has found. Does nothing without connection, and keeps its rows
    // when this year has no offers table yet. What the server refuses is raised.
    void Refresh_2(bool ptUrmarireClient);

    TUrmarireCl UrmarireCl;
    QString PerioadaOf_TextTradus;  // one of the data module's periods
    int Oferte_2_NrArticoleMax = 0; // the newest ones; 0: all
    // Posts whose progress the offers show, a number a line; each gives a column such as "FinalFer3".
    TStringList PosturiFinalFer, PosturiFinalAcc, PosturiFinalTerm, PosturiFinalRame, PosturiFinalPrUnic;
    // The filter row's condition for the server and its parameters: number, value, number, value ...
    const QString& FiltruDBGridOferte() const { return FFiltruDBGridOferte; }
    const QVariantList& ParametriFiltruDBGridOferte() const { return FParametriFiltru; }
    void SetFiltruDBGridOferte(const QString& filtruCuParam, const QVariantList& param);

    bool DoarOferteleDinTalvik() const { return FDoarOferteleDinTalvik; } // those with elements in production
    void SetDoarOferteleDinTalvik(bool v);                                // false clears the next one too
    bool DoarNefinalizateLaPostX = false; // those with windows not yet read at PostFerComNefin
    const QString& PostFerComNefin() const { return FPostFerComNefin; }
    void SetPostFerComNefin(const QString& nrPost);

    // Fields that an administrator has added to the offers, for this kind of list and this user: "A, B". With tables, only
    // those that are columns in all of them: a server may have refused one.
    QString ListaCampuriSupOfCom(TTipListaComanda tip, const QStringList& tabele = {}) const;

    // Of a column such as "FinalFer3": its post, that one's colour, and the table of elements that it counts.
    static int NrPostDinCampFinal(const QString& camp); // 0 for another column; EConvertError without a number
    QString NumeTabelDinCampFinal(const QString& camp, TDateTime data) const;
    TColor CuloarePostDinCampFinal(const QString& camp) const;
    // Takes over the numbers that are posts here.
    void SeteazaListaCampuriFinaleDinMemo(TStringList& lista, const TStringList& sursa) const;
    QString TitluCampFinal(const QString& camp) const; // "Debitare (FinalFer12)"; empty for another column

    // ---- Elements of the offer under the cursor (ListeElementeOferta.cpp)
    bool AccVizibil = false, TermVizibil = false, RameVizibil = false, PrUnicVizibil = false; // which lists stand open
    bool ExAccLivratePeFer = false, ExTermLivratePeFer = false;             // without those delivered on their window
    bool FiltruPerFerDetaliiCom() const { return FFiltruPerFerDetaliiCom; } // they follow the window under the cursor
    void SetFiltruPerFerDetaliiCom(bool v);

    // Around each load of the element lists. "ultima" is the last window's number, -1 without windows.
    std::function<void(TDataSet&)> Before_uqOferteAfterScroll;
    std::function<void(TDataSet&, int ultima)> After_uqOferteAfterScroll;
    void uqListaFerAfterScroll(); // what follows the window under the cursor; runs by itself when that one changes

    // The part of a window's elements that a post has read, 0 to 1; 1 when the window has none of that kind, 0 for a post
    // that reads windows.
    double ProcentScanatePerFereastraLaPostul(int codUnicElement, int indexPost) const;

    // Columns of element grids: posts carry their names, the rest is hidden but for a few.
    struct TColoanaElement {
        bool Vizibil;
        std::optional<QString> Titlu; // nothing: as it is
    };
    TColoanaElement ColoanaElement(const QString& camp) const;
    static int NrPostDinCamp(const QString& camp); // 12 for "Post12", "Post12Data"; 0 for another column

    // ---- What cells show, and painting (DesenareUrmarire.cpp)
    // A cell of an offer's final post.
    struct TCelulaFinala {
        bool ComandaCurenta = false; // the offer of the element last scanned: framed
        bool Numarat = false;        // the offer has elements of this kind; else the cell stays empty
        bool Citit = false;          // all of them: filled with the post's colour
        TColor Culoare = 0, CuloareText = clBlack;
        std::optional<double> Fractie; // length of the bar, 0 to 1
        QString Text;
    };
    std::optional<TCelulaFinala> CelulaFinala(const TDataSet& ds, const QString& camp) const; // of the current row

    // Paint over what the grid has drawn. Cells of other columns stay as they are.
    void DeseneazaCampListaOferte(QPainter& painter, const TDataSet& ds, const QString& camp, const QRect& rect) const;
    // A title and a cell of an element grid. "culoareColoana" is the column's background, also behind the title's text.
    void DeseneazaTitluElement(QPainter& painter, const TDataSet& ds, const QString& camp, const QRect& rect,
                               TColor culoareColoana) const;
    void Deseneaza_Preview_2_PosturiDrawColumnCell(QPainter& painter, const TDataSet& ds, const QString& camp,
                                                   const QRect& rect, bool pentruFerestre, TColor culoareColoana) const;

    // The window with this NrCrt: its picture, the posts' progress above it, its name below. True when it is the element last
    // scanned. Draws nothing while swRefresh_2 is set.
    bool DeseneazaFereastra(QPainter& painter, int nrCrt, const QRect& rect);
    bool DeseneazaFereastraInStream(QIODevice& jpeg, int nrCrt, int latime, int inaltime);
    QString EtichetaFereastra(int nrFer, const QString& denumire, const QString& locatie) const; // "P2-F3 (R1)"

    bool swRefresh_2 = false; // set by the owner while it refreshes

private:
    TDataModuleTalvikClient& dm;

public:
    // ---- Datasets, open or not as the lists are. The rows of the element lists carry the posts' columns.
    const std::unique_ptr<TSqlQuery> uqPosturi, uqCampuriSupOfCom;
    const std::unique_ptr<TSqlQuery> uqOferte; // edits stay in memory
    const std::unique_ptr<TSqlQuery> uqListaFer, uqAccesorii, uqTermopane, uqRame, uqProfileUnice;
    TDataSource dsOferte, dsListaFer, dsAccesorii, dsTermopane, dsRame, dsProfileUnice;
    TDataSource dsListaFerClona; // the window under the cursor alone

private:
    // What differs between the five kinds of elements.
    struct TFelElement {
        TTipCitiri Tip;
        const char* Prefix; // of the offers' columns
        TStringList TNVTalvikWathBaza::*PosturiFinale;
        const char* CampTotal; // of the offer; null: it has none
        // Its list:
        const std::unique_ptr<TSqlQuery> TNVTalvikWathBaza::*Lista;
        bool TNVTalvikWathBaza::*Vizibil;
        bool TNVTalvikWathBaza::*FaraLivratePeFer; // null: they are never delivered so
        const char* CampFereastra;                 // holds the window's CodUnicElement
        const char* Coloane;
        const char* Index;
    };
    struct TCitite {
        int Citite = 0, Total = 0;
    };
    static const TFelElement Feluri[5];
    static const TFelElement* FelDinCampFinal(const QString& camp);
    static QString CuNetrecuteInProductie(const TFelElement& fel);
    static constexpr int NENUMARAT = 1000000; // in a final post's column: the offer has no such elements

    void DeschideTabeleleComune();

    // Offers.
    void AlegeElementulCurent(bool ptUrmarireClient);
    TPerioada PerioadaListei() const;
    void CitesteOfertele();
    struct TConditie {
        QString SQL;            // empty: all
        QVariantList Parametri; // name, value, name, value ...
    };
    TConditie ConditiaOfertelor(const TPerioada& perioada, const std::vector<int>& ani) const;
    QStringList ColoaneleOfertelor(const std::vector<int>& ani) const;
    QString SelectulOfertelor(const std::vector<int>& ani, const QString& conditie) const;
    QString IDuriDinProductie(const std::vector<int>& ani, std::initializer_list<TTipCitiri> tipuri,
                              const QString& conditie = {}, const QVariantList& perechi = {}) const;
    QString OferteDinTalvik(int an) const; // empty: all
    QString FiltruGridPentruAn(int an) const;
    QList<int> PosturiFinale(const TFelElement& fel) const; // valid, each once
    QStringList CampuriFinale() const;                      // their columns
    void NumaraLaPosturileFinale(const std::vector<int>& ani);

    // Elements.
    void IncarcaElementele();
    int IncarcaFerestrele(const TFelElement& fel, const QString& idUnicOferta, TDateTime an);
    void IncarcaDetaliile(const TFelElement& fel, const QString& idUnicOferta, TDateTime an);
    bool DeschideElementele(TSqlQuery& uq, const TFelElement& fel, const QString& idUnicOferta, TDateTime an);
    void NumaraCititele(TSqlQuery& uq, const TFelElement& fel);

    std::vector<std::unique_ptr<TSqlQuery>> FuqTemp;
    const std::unique_ptr<TKSClientDataSet> FFerestre, FFereastra; // all windows, and another cursor that shows one
    std::vector<TPostWatch> FPosturi;
    QHash<int, QHash<int, TCitite>> FCitite; // by the post's number, then by the window's CodUnicElement
    QString FIDIncarcat;                     // the offer whose elements are here
    const std::unique_ptr<TImaginiFerestre> FImagini;
    QString FFiltruDBGridOferte;
    QVariantList FParametriFiltru;
    QString FPostFerComNefin;
    int FAnulCurent = 0; // of the current element's offer
    bool FDoarOferteleDinTalvik = false;
    bool FFiltruPerFerDetaliiCom = false;
};
