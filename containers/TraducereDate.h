// Texts of the catalogue (colours, glass units, hardware sets) in the user's language and back.
#pragma once

#include "platform/base/Set.h"

#include <QString>
#include <QStringList>
#include <optional>

class TStringList;
class TTraduceri;

// What a text of the catalogue names. The numbers stand in the translation tables and never change.
enum TCategorieTraducereBazaDate {
    ttNu = 0, // no such text: translates nothing
    ttTermopan = 1,
    ttTabelProfile = 2,
    ttCuloriProfile = 3,
    ttCuloriPlacare = 4,
    ttCuloriSprosuri = 5,
    ttDenCuloare = 6,
    ttDenCuloarePlc = 7,
    ttMontaj = 8,
    ttSetFeronerie = 9,
    ttGrupeFeronerie = 10,
    ttCuloareFeronerie = 11,
    ttDenArtFeronerie = 12,
    ttDenOptionaleFer = 13,
    ttTrsTextOutFeronerie = 14,
    ttTipScurgere = 15,
    ttDenSprosuri = 16,
    ttSetAdausuri = 17,
    ttTipSipciTermopan = 18,
    ttDenTipSG = 19,
    ttDenTipGarnituriBataie = 20,
    ttDenumireSerie = 21,
    ttDenumireSerieOf = 22,
    ttSubSerie = 23,
    ttParamPerformanta = 24,
    ttAccesori = 25,
    ttAccesoriComp = 26,
    ttTabeleScript = 27,
    ttFisierFormePredef = 28,
};

// Belongs to a translation engine. Letter case counts; a text without translation comes back unchanged.
class TTraducereDate {
public:
    explicit TTraducereDate(const TTraduceri& traduceri) : FTraduceri(traduceri) {}

    QString Traduce(TCategorieTraducereBazaDate cat, const QString& text) const;
    QString TraduceInvers(TCategorieTraducereBazaDate cat, const QString& tradus) const; // the Romanian text
    // Of several categories the lowest number wins. The switches translate every line, or every part between commas, by
    // itself; line breaks and the blanks around a part stay.
    QString TraduceBazaDeDate(TSet<TCategorieTraducereBazaDate> cat, const QString& text, bool peLinii = false,
                              bool laVirgula = false) const;
    void TraduceBazaDeDate(TSet<TCategorieTraducereBazaDate> cat, TStringList& lista) const; // every item in place
    QString TraduceGenerala(const QString& text) const;                                      // of any category

    // The texts that a script declares as "TrsText_Name = 'text'": in all lines, or in those before its first procedure.
    void TraduceTrsTextScript(QStringList& linii, bool toateLiniile) const;

    void InchideTabelTraducereBazaDeDate() { FInchis = true; } // texts stay as they are until the next language

private:
    friend class TNVTrsEngineV2;

    const TTraduceri& FTraduceri;
    bool FInchis = false;
};

// The text between apostrophes in a line "TrsText_Name: string = 'text';".
struct TTextScript {
    QString Nume;
    qsizetype Inceput, Sfarsit; // without the apostrophes
};
std::optional<TTextScript> CitesteTextScript(const QString& linie); // nothing for any other line
QString CaTextScript(QString text); // as it may stand there: apostrophes doubled, "_" for control characters
