// Writes the row of a listing table that is being edited: single columns, and the groups of columns that the offer, the
// assembly sheet and the lists of windows and glass have in common.
#pragma once

#include "containers/TraducereDate.h"
#include "design/model/window/FerestrelePozitiei.h"

#include <QVariant>

class TDataSet;

// Calls the function with the position as what it is, for what windows and panels answer under the same name.
template <class TFunctie>
auto CaFereastraSauPanou(TObjComanda& obj, TFunctie functie) {
    if (auto* panou = dynamic_cast<TPanou*>(&obj)) return functie(*panou);
    return functie(dynamic_cast<TFereastraUsa&>(obj));
}

// Returns the name under which listings show the position: by its code, when its order uses codes.
QString NumeProdus(const TObjComanda& obj);
// Returns the same of the window's panel, when it is a member of one.
QString NumeProdusBaza(const TFereastraUsa& fer);
// Returns the width and height of an opening's glass, mm.
TKSPointD DimensiuniGeam(TOchi& ochi);
// Returns whether the lip of a frame profile differs from its base value by more than 0.1 mm.
bool BuzaModificata(const TProfil& profil);
// Returns what follows the name of a remark's column: nothing for the first, else its number.
inline QString SufixObservatie(int nr) { return nr == 1 ? QString() : QString::number(nr); }
// Returns the value of a date's column: Null for none.
inline QVariant DataSauNimic(TDateTime data) { return data.IsZero() ? QVariant() : QVariant(data); }
// Returns the value of a yes/no column.
inline QString Bifa(bool da) { return da ? u"X"_s : QString(); }

// Where listings write the same columns by slightly different rules. The assembly sheet follows the offer, but shows only
// what the order includes of a position: its other parts are on the sheet of another order.
enum class TFelListare { Oferta, ListaFerUsi, FisaMontaj };

// Columns that are not written stay Null. The caller posts the row.
class TRandListare {
public:
    TRandListare(TDataSet& Tabel, TNVEngine& NVEng) : FTabel(Tabel), FNVEng(NVEng) {}

    TDataSet& FTabel;
    TNVEngine& FNVEng;

    struct TColoana {
        QString Nume;
        QVariant Valoare;
    };
    void Scrie(const QString& Nume, const QVariant& Valoare) const; // throws for a column that the table lacks
    void Scrie(std::initializer_list<TColoana> Coloane) const;
    void ScrieDacaExista(const QString& Nume, const QVariant& Valoare) const;
    // Writes the Sursa row's columns of these names, which blanks separate.
    void Copiaza(const TDataSet& Sursa, const QString& Nume) const;
    // Writes columns of several lines: Linii[i][k] is line i of column k.
    void ScrieLinii(const QStringList& Nume, const std::vector<QStringList>& Linii) const;

    // A text of the catalogue in the user's language: as one text, line by line.
    QString Tradus(TCategorieTraducereBazaDate Categorie, const QString& Text) const;
    QString TradusPeLinii(TCategorieTraducereBazaDate Categorie, const QString& Text) const;
    QString CuloareTradusa(const TCuloareSimplu& Culoare) const; // part by part
    QString Numar(double Valoare) const;                         // in the user's format, as short as it can be

    // ---- Groups of columns ----
    void ScrieComanda(const TComandaCFU& Comanda) const; // codes, and what sorts orders
    void ScrieImaginea(TObjComanda& Obj) const;          // adds the position to those that reports draw
    void ScrieObservatii(TObjComanda& Obj) const;        // remarks and options; those of a window trimmed
    void ScrieCulorileAplicate(const TCuloareSimplu& Culoare) const;
    void ScrieTermopanul(TObjComanda& Obj) const; // name and supplier of its glass unit
    void ScrieFeroneria(TObjComanda& Obj) const;  // selects its series' hardware sets in the engine's catalogue
    void ScrieBalamalele(TObjComanda& Obj) const; // door hinges
    void ScrieProfilele(TObjComanda& Obj, TFelListare Fel) const;
    void ScrieBuzele(TFereastraUsa* Fer) const; // frame lips; -10000 for one at its base value, and without a window
    void ScrieSuprafetele(TObjComanda& Obj, int NrBucati, TFelListare Fel = TFelListare::Oferta) const;
    void ScrieDimensiunile(TObjComanda& Obj) const;
    // Also writes the supply term.
    void ScrieGreutatea(TObjComanda& Obj, const QString& FiltruGreutate, TFelListare Fel = TFelListare::Oferta) const;
    void ScrieGreutatea(TComandaCFU& Comanda, const QString& FiltruElemente, const QString& FiltruGreutate) const;
    void ScriePerformanta(TObjComanda& Obj, TFelListare Fel) const; // thermal, solar and acoustic values
    // A line for each glass and, where the table has the columns, for each sash. The window list numbers fillings
    // within their window and leaves the names of glass untranslated.
    void CompleteazaGeamSiFalt(TObjComanda& Obj, TFelListare Fel = TFelListare::Oferta) const;
};
