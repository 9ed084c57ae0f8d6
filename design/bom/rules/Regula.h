// What all link rules stand on: the table that knows them by name, and one call of a rule with the steps that most
// rules share: checking parameters, finding and pricing the article, running its own link text.
//
// A new rule is a method of its family's class and one line in that family's list.
#pragma once

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/data/TabeleOptionale.h"
#include "KSComponents/text/Conversii.h"
#include "containers/NVTrsStringsV2.h"
#include "design/bom/Legaturi.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/model/opening/Ochi.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/shape/ImpartLat.h"
#include "design/model/shape/Latura.h"
#include "design/model/window/FereastraUsa.h"

// ---- The rule table ----

// The result counts only for rules whose name begins with "+": false ends the link text.
using TFunctieLeg = std::function<bool(TLegaturi&, const QStringList& Param)>;

struct TFunctie {
    QString Nume;
    TFunctieLeg Func;
    // Of a rule that runs another one: how many parameters stand before that one's name. -1: it runs none.
    int ParametriProprii = -1;

    // A condition or "UseTable": it adds nothing itself, so it also runs where a text is only read.
    bool DoarAlege() const { return ParametriProprii >= 0 || Nume.startsWith(u'+'); }
};
using TReguli = std::vector<TFunctie>;

const TReguli& ToateRegulile();
const TFunctie* CautaRegula(const QString& Nume); // in any letter case; null when there is none

// The families.
TReguli ReguliConditii();
TReguli ReguliCantitati();
TReguli ReguliCercevele();
TReguli ReguliManopera();
TReguli ReguliMetraj();
TReguli ReguliLaturi();
TReguli ReguliOtel();
TReguli ReguliImbinari();
TReguli ReguliExport();

// A rule that is a method of a class derived from TRegula, with the values that tell it from its siblings.
template <class T, class... A>
TFunctie Regula(const QString& Nume, void (T::*Corp)(A...), std::type_identity_t<A>... Valori) {
    return {Nume, [=](TLegaturi& Legaturi, const QStringList& Param) {
                T apel(Legaturi, Nume, Param);
                (apel.*Corp)(Valori...);
                return true;
            }};
}

// The rule that a call names behind its own parameters.
TApelFunctie ApelInterior(const QStringList& Param, int ParametriProprii);

// A name that link texts may use and that other code reads; running it does nothing.
TFunctie RegulaFaraEfect(const QString& Nume);

// ---- Small questions about tables and the model ----

// Searches that find nothing in a table that is missing or closed.
bool CautaCheia(TDataSet* Tabel, const QVariantList& Valori); // by the table's order; without one by "Cod_Mag"
bool CautaInCategorie(TDataSet* Tabel, const QString& Cod, const QString& CategorieCuloare);
// By code, by variant unless that is empty, and by colour category when one is given.
bool CautaVarianta(TDataSet* Tabel, const QString& Cod, const QString& Varianta,
                   const std::optional<QString>& CategorieCuloare = {});
bool CautaCuloarea(TDataSet* Tabel, const QString& Culoare);

bool AreArmaturi(const TDataSet& Rand);                              // the profile's row lists steels to choose from
bool UnitateLaBucata(const QString& UM, Qt::CaseSensitivity Litere); // "buc", "per" or "set"
// The text holds the side's word, "Sus", "Jos", "St" or "Dr", in any letter case. Never for ppNu.
bool NumesteLatura(const QString& Text, TPozitieProfilSDSJ Pozitie);
// For the inner opening of a sash the opening that holds the sash, else null.
TOchi* OchiulCercevelei(const TOchi* Ochi);
bool Boltita(const TLatura* Latura);              // there is such a side, and it is arched
bool SeDeschideInAfara(TFereastraUsa& Fereastra); // a sash in its frame opens outwards, or it was created for one
void StergeCulorile(TProfil& Profil);             // base and applied colours
TCategoriiPret CategoriiPret(const TProfil& Profil);
// The perimeter of an opening's glass, mm; with the flag each side of a shape is rounded first.
double PerimetruGeam(TOchi& Ochi, bool LaturiRotunjite);

// How an article of a line is drawn in the current profile: by the line's ">DXF(" marker of that index, else by the
// catalogue's table of such functions.
QString FunctieDXF(const TLegaturi& L, const QString& Linie, int Index, const QString& Cod);

// ---- One call ----

// An article in a colour, as a colour row describes it.
struct TCuloareArticol {
    QString Culoare{}, CodCuloare{}, CategorieCuloare{}, CategoriePret{};
};

// The painting that an article's row asks for.
struct TVopsire {
    explicit TVopsire(const TDataSet& Rand);
    QString Cod;
    double PePiesa; // painting for each unit of the article; 0: none
};

// Checks answer false or nothing after they have reported why. Parameters count from 0 here, from 1 in messages.
class TRegula {
public:
    TRegula(TLegaturi& Legaturi, QString Nume, QStringList Param);

protected:
    TLegaturi& L;
    const QString Nume;
    const QStringList Param;
    IFunctiiNV& Functii;
    const TNVTrsStringsV2& RS;

    // Parameters.
    bool NrParametri(int Exact) const;
    bool MinimParametri(int Minim) const;
    bool ParametriIntre(int Minim, int Maxim) const;
    void NrParametriGresit(const QString& Cerut) const;
    std::optional<int> Intreg(int Index) const;
    std::optional<double> Real(int Index) const;
    std::optional<double> RealSau(int Index, double Implicit) const; // the default when the call has no such parameter
    void ParametruNedefinit(int Index) const;

    // How messages name the caller: with the running rule, with the running line.
    QString ApelantCuRegula() const;
    QString ApelantCuLinie() const;
    void LipsesteArticolul(const QString& Cod) const;
    void LipsesteInCategorie(const QString& Cod, const QString& CategorieCuloare) const;
    void LipsesteCuloarea(const QString& Apelant, const QString& Culoare, const QString& Serie) const;

    // Standing on rows: of the article table, of the colour table.
    bool Gaseste(const QString& Cod) const;
    bool GasesteInCategorie(const QString& Cod, const QString& CategorieCuloare) const;
    bool GasesteCuloarea(const QString& Culoare) const;
    bool GasesteFataCulorii(bool Interior) const; // the colour that the profile's base colour has inside, or outside
    // The current colour row for the current article row.
    TCuloareArticol CuloareaCurenta() const;

    // The current row of the article table, or of another one, with name, unit, price and loss; no quantity yet.
    TArticolConsum Articol(const QString& Cod, const TCategoriiPret& Categorii = {}, bool CulAplDiferite = false) const;
    TArticolConsum ArticolDin(TKSClientDataSet& Tabel, TKSClientDataSet* Preturi, const QString& Cod,
                              const TCategoriiPret& Categorii = {}, bool CulAplDiferite = false) const;
    TArticolConsum ArticolCuPret(TKSClientDataSet& Tabel, TKSClientDataSet* Preturi, const QString& Cod,
                                 const TPretCuValuta& Pret) const;
    static double CuPierdere(const TArticolConsum& Articol, double Cantitate);
    // Both return the quantity that the article entered with. The second adds a length in mm as metres, with the loss.
    double Adauga(TArticolConsum Articol, double Cantitate, double NrBuc) const;
    double AdaugaMetri(const TArticolConsum& Articol, double Lungime, double NrBuc) const;
    // The colour code of a profile in the current article row, with the walk's colour tables.
    QString CodCuloare(TProfil& Profil) const;

    // The link text of the article's row for a walk; errors go to the current node, warnings to none.
    TTextLegaturi TextArticol(const TArticolConsum& Articol, const QString& Apelant = {}) const;
    TProfilDeLegat ProfilCurent(double Lungime, double NrBuc) const; // the context, for a profile walk
    // Adds the article and runs its link text: within the current context; as a profile of that length.
    void AdaugaCuLegaturi(const TArticolConsum& Articol, double Cantitate, double NrBuc,
                          const QString& Apelant = {}) const;
    void AdaugaProfilCuLegaturi(const TArticolConsum& Articol, double Lungime, double NrBuc,
                                const QString& Apelant = {}) const;

    // Adds the painting for the quantity with which a profile entered; its name ends in NumeCuloare.
    void AdaugaVopsirea(const TVopsire& Vopsire, const TArticolConsum& Profil, double CantitateFinala, double NrBuc,
                        const QString& NumeCuloare, bool CuTraducere = false) const;
    // Adds the steel chosen for a derived profile, for the current steel length.
    void AdaugaOtelProfilDerivat(TKSClientDataSet& Table, bool AreArmatura, const QString& CodOtel,
                                 const QString& Apelant) const;
};
