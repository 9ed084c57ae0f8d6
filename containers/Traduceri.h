// Translation tables made ready for look-ups: listings translate every cell.
#pragma once

#include "containers/TraducereDate.h"

#include <QHash>
#include <memory>
#include <optional>
#include <vector>

struct TDataPacket;

// A row of a translation table.
struct TRandTraducere {
    QString Nume; // of a text known by name; empty for one known by itself
    QString Text; // in Romanian
    QString Traducere;
    int Categorie = 0; // TCategorieTraducereBazaDate; 0: a text of the program
    QString Origine;   // where it was met, for the translators
};
std::vector<TRandTraducere> CitesteRanduriTraducere(const TDataPacket& tabel); // EDatabaseError without its columns

using TCategoriiTraducere = TSet<TCategorieTraducereBazaDate>;
inline constexpr int CategorieTraducereMaxima = 255; // what such a set can hold

class TTabelTraduceri {
public:
    TTabelTraduceri() = default;
    explicit TTabelTraduceri(const std::vector<TRandTraducere>& randuri);

    void Adauga(const TRandTraducere& rand); // of equal rows the first one with a translation counts

    // Null without such a row, empty for one without translation.
    const QString* DupaNume(const QString& nume) const;
    const QString* DupaText(const TCategoriiTraducere& categorii,
                            const QString& text) const; // the lowest category first
    const QString* TextRO(TCategorieTraducereBazaDate categorie, const QString& tradus) const;
    const QString* Gaseste(const TRandTraducere& rand) const; // the translation of the same text, as the first two

private:
    struct TPereche {
        int Categorie;
        QString Text;
    };
    using TPerechi = QMultiHash<QString, TPereche>;
    static const QString* Cauta(const TPerechi& perechi, const TCategoriiTraducere& categorii, const QString& cheie);

    QHash<QString, QString> FNume; // translations by name in lower case
    TPerechi FTexte, FTraduse;     // translations by text, texts by translation
};

// The tables of the current language; none in Romanian.
class TTraduceri {
public:
    std::shared_ptr<const TTabelTraduceri> Standard;
    TTabelTraduceri Adaugiri; // they win

    // Nothing without a translation.
    std::optional<QString> DupaNume(const QString& nume) const;
    std::optional<QString> DupaText(const TCategoriiTraducere& categorii, const QString& text) const;
    std::optional<QString> TextRO(TCategorieTraducereBazaDate categorie, const QString& tradus) const;
    // A table knows the row's text: at all, with a translation.
    bool AreRand(const TRandTraducere& rand) const;
    bool EsteTradus(const TRandTraducere& rand) const;
};

// A table of the programs' own folder of translations, shared by all engines of the process for as long as the file stays
// the same. Raises when it is missing or damaged. Any thread may call it.
std::shared_ptr<const TTabelTraduceri> TabelTraduceriStandard(const QString& fisier);
