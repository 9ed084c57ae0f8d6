// The message catalogue: every text that the programs show, in the current language, as a field named by its identifier.
#pragma once

#include "containers/NVTrsFieldNameV2.h"

#include <QString>
#include <QStringList>
#include <memory>

// Belongs to a translation engine, which fills it anew when the language changes: references to it and to its fields stay
// good. The texts stand in Mesaje.inc.
class TNVTrsStringsV2 {
public:
    TNVTrsStringsV2(); // in Romanian
    ~TNVTrsStringsV2();
    TNVTrsStringsV2(const TNVTrsStringsV2&) = delete;
    TNVTrsStringsV2& operator=(const TNVTrsStringsV2&) = delete;

#define MESAJ(identificator, text) QString identificator;
#include "containers/Mesaje.inc"
#undef MESAJ

    std::unique_ptr<TNVTrsFieldNameV2> FTrsFN;

    QString Text(const QString& identificator) const; // in any letter case; empty for an unknown one
    QString MesajNumerotat(int numar) const;          // those of the link rules; the digits of an unknown number

    // Every text becomes Romanian again, then what "cauta" finds for its identifier. A translation whose "%s" are not as
    // many as the Romanian text's is left out and logged. "cauta" is kept for the captions of fields.
    void Traduce(const TCautaTraducere& cauta);

    // The catalogue and the orders store Romanian keywords ("UsaBalcon", "CerceveaExt", "buc"), users read the translated
    // word. Unknown words come back unchanged. Unless "strict", letter case and blanks around do not count.
    QString TraduceTipFerUsaDinRO(const QString& tip) const; // always strict
    QString TraduceTipProfilDinRO(const QString& tip, bool strict = false) const;
    QString TraduceTipProfilInRO(const QString& tradus, bool strict = false) const;
    QString TraduceUM_DinRO(const QString& um, bool strict = false) const;
    bool Trs_ProfilT(const QString& tip) const; // a translated kind of profile is one that divides an opening
};

// Puts the values in the places of "%s", in turn. Missing ones leave nothing, surplus ones are dropped, other "%" stay.
QString FormateazaMesaj(const QString& text, const QStringList& valori);
