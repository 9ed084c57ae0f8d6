// The catalogue of optional hardware of a series, and what follows from a user's choices: groups of values, each value
// an article or a feature that a hardware set may have beside its own articles.
//
// Codes and names are compared trimmed and without regard to letter case. Results keep the catalogue's order unless
// said.
#pragma once

#include "platform/base/Set.h"

#include <QString>
#include <QStringList>
#include <functional>
#include <vector>

class TDataSet;

enum TTipFerUsaOpt { tfoNecunoscut, tfoFereastra, tfoUsa, tfoUsaBalcon };
enum TOptFerTipCanat { tcNecunoscut, tcSimplu, tcStulpActiv, tcStulpInactiv }; // leaf: single; active, inactive of two
using TOptFerTipuriCanat = TSet<TOptFerTipCanat>;

// The hardware set of an opening, for which groups and values are asked.
struct TCheieSetOptFer {
    QString FU, DescStDrX, Marca, SetF, SubSerie; // kind, side-neutral opening code, brand, set, sub-series
    TTipFerUsaOpt TipFerUsa = tfoNecunoscut;
    QString ZoneOfBaza;                 // offer zones, one letter each
    QString GrupeExcluseDinListaSeturi; // groups that the set refuses, one a line
    TOptFerTipCanat TipCanat = tcNecunoscut;
};

struct TOptFerFiltru { // sets for which a group or value is valid; an empty field takes any
    QString FU, Deschidere, Marca, SetF, SubSerie, TipFerUsa, ZoneOf;
};
struct TOptFerGrupa {
    QString Cod, Denumire;
    QString ButonSchimbare; // article type whose change button offers it
    bool AlegereMultipla = false, Obligatorie = false, AplicaLaCanatInactiv = false;
    TOptFerTipuriCanat VizibilLaCanat;
    TOptFerFiltru Filtru;
};
struct TOptFerValoare {
    QString Cod, CodGrupa, Denumire;
    bool ImplicitBifat = false; // chosen unless the user chose something in its group
    bool FaraArticol = false;   // a feature that brings no article
    QStringList NecesitaCoduri, NecesitaGrupe, ExcludeCoduri, ExcludeGrupe;
    TOptFerFiltru Filtru;
};

struct TCatalogOptionaleFer {
    std::vector<TOptFerGrupa> Grupe;
    std::vector<TOptFerValoare> Valori;
};
TCatalogOptionaleFer IncarcaCatalogOptionaleFer(TDataSet& cdsOptionaleFer); // the table keeps its row

std::vector<TOptFerGrupa> GrupeValabilePentruCheie(const std::vector<TOptFerGrupa>& grupe,
                                                   const TCheieSetOptFer& cheie);
std::vector<TOptFerValoare> ValoriValabilePentruCheie(const std::vector<TOptFerValoare>& valori,
                                                      const TCheieSetOptFer& cheie);

// ---- What the choices come to ----

enum TOptFerTipProblema {
    optNecunoscut, // Cod is not in the catalogue
    optPreaMulte,  // Cod was ignored, since Grupa takes one value and CodCauza came first
    optExclus,     // Cod of Grupa went out, since CodCauza excludes it
    optNecesar,    // CodCauza requires Cod, or any value of Grupa
    optLipsa       // Grupa requires a choice
};
struct TOptFerProblema {
    TOptFerTipProblema Tip;
    QString Cod, Grupa, CodCauza;
};
struct TAlegeriRezolvate {
    QStringList Coduri; // those that count, defaults included
    std::vector<TOptFerProblema> Probleme;
};
// Groups and values are those valid for the set. Choices are codes, or "group=code".
TAlegeriRezolvate RezolvaAlegeriOptionaleFer(const std::vector<TOptFerGrupa>& grupe,
                                             const std::vector<TOptFerValoare>& valori, const QStringList& alese);

// The effective choices as an opening keeps them: lines "group=code". Unknown codes have no group.
QString TextAlegeriOptionaleFer(const QStringList& coduri, const std::vector<TOptFerValoare>& valori);
bool TextAlegeriAreCod(const QString& text, const QString& cod); // false for an empty code, and below
bool TextAlegeriAreGrupa(const QString& text, const QString& codGrupa);

// The chosen codes of groups that the leaf shows.
QStringList FiltreazaValoriPentruTipCanat(const std::vector<TOptFerGrupa>& grupe,
                                          const std::vector<TOptFerValoare>& valori, const QStringList& alese,
                                          TOptFerTipCanat tipCanat);
// Names, group by group, of the chosen values that are among the effective choices; the code of a value without a name.
QStringList DenumiriOptionaleFerAlese(const std::vector<TOptFerGrupa>& grupe, const std::vector<TOptFerValoare>& valori,
                                      const QStringList& alese, const std::function<QString(const QString&)>& traduce,
                                      const QString& alegeriEfective);

// ---- Several sashes at once ----

struct TOptFerAlegereCercevea { // of one sash
    QStringList GrupeValabile, Alese;
};
// Codes that all sashes hold alike, group by group; groups in which they differ. A sash that holds a group's defaults
// counts, for the second, as one without a choice.
QStringList AlegeriComuneCercevele(const std::vector<TOptFerValoare>& valori,
                                   const std::vector<TOptFerAlegereCercevea>& cercevele);
QStringList GrupeCuAlegeriDiferite(const std::vector<TOptFerValoare>& valori,
                                   const std::vector<TOptFerAlegereCercevea>& cercevele);

struct TOptFerCerereGrupa { // "this group shall hold these codes"
    QString CodGrupa;
    QStringList Coduri;
};
enum TOptFerTipEroareCerere { ceGrupaNecunoscuta, ceCodNecunoscut, ceCodDinAltaGrupa, cePreaMulteLaRadio };
struct TOptFerEroareCerere {
    TOptFerTipEroareCerere Tip;
    QString CodGrupa, Cod;
};
struct TCereriAplicate {
    QStringList Coduri;
    std::vector<TOptFerEroareCerere> Erori; // a request with an error changes nothing
};
TCereriAplicate AplicaCereriPeAlegeri(const std::vector<TOptFerGrupa>& grupe, const std::vector<TOptFerValoare>& valori,
                                      const QStringList& curente, const std::vector<TOptFerCerereGrupa>& cereri);

// Codes of the groups that the change button of an article type offers, and of those that no button does.
QStringList GrupeCuButonSchimbare(const std::vector<TOptFerGrupa>& grupe, const QString& tipArticol, bool canatInactiv);
QStringList CoduriGrupeFaraButonSchimbare(const std::vector<TOptFerGrupa>& grupe);
