// Quantities, colours, script parameters and placement of an accessory.
#include "design/definitions/parts/Accesoriu.h"

#include "KSComponents/text/Conversii.h"
#include "KSComponents/text/Numere.h"
#include "platform/base/TextRules.h"

#include <QStringList>
#include <array>

// Answers questions about one accessory from its own fields: how many pieces it counts, its markup
// prices, its full colour text, its script parameters and its placement. Most methods only read;
// the resets change the object, and Cache hands out a reference through which callers change it.
// Markup prices are looked up by name among the variables, and script parameters go through one
// shared search. The placement is kept as text and converted to its enum value at each call.
void TAccesoriu::Reset() { *this = TAccesoriu(); }

void TAccesoriu::ResetCache() {
    // The caches are listed by hand here and in Cache; a new one must be added in both places.
    for (TAccScriptCache* cache : {&CacheConsumDeb, &CacheDescriere, &CacheDesen, &CacheDesenVExt}) cache->Reset();
}

// ConsumDeb leaves the switch for the final return, which also serves values outside the enum, so
// a reference to a member is returned in every case.
TAccScriptCache& TAccesoriu::Cache(TTipScriptAcc k) {
    switch (k) {
    case TTipScriptAcc::ConsumDeb: break;
    case TTipScriptAcc::Descriere: return CacheDescriere;
    case TTipScriptAcc::Desen: return CacheDesen;
    case TTipScriptAcc::DesenVExt: return CacheDesenVExt;
    }
    return CacheConsumDeb;
}

// ---- Quantities and prices ----

bool EsteUMBucata(const QString& UM) {
    static const QStringList unitati = {u"buc"_s,   u"per"_s, u"set"_s,     u"ex"_s,
                                        u"tabel"_s, u"tab"_s, u"functii"_s, u"script"_s};
    return unitati.contains(UM, Qt::CaseInsensitive);
}

// A quantity of 2.5 gives 2.5 with the unit "buc" but 1 with "m", where it is a measure and not a
// count.
double TAccesoriu::NrBucDinCantitate() const { return EsteUMBucata(UM) ? Cantitate : 1; }

int TAccesoriu::NrBucIntegerDinCantitate() const {
    // With a dimension the quantity counts cut pieces whatever the unit: 3 with unit "m" and X =
    // 1200 gives 3 here, while NrBucDinCantitate gives 1.
    return EsteUMBucata(UM) || X != 0 || Y != 0 ? RotunjesteLaIntreg(Cantitate) : 1;
}

// Gives 0 also when the variables exist but none is called "PretTotal"; ArePretCalculatDinAdausuri
// only tells that there are variables.
double TAccesoriu::PretDinAdausuri() const { return ValoareVariabila(VariabileAdausuri, u"PretTotal"_s); }

double TAccesoriu::PretMontajDinAdausuri() const { return ValoareVariabila(VariabileAdausuri, u"PretTotalMontaj"_s); }

QString TAccesoriu::CuloareCompleta(const std::function<QString(const QString&)>& Traduce) const {
    QStringList culori = {Culoare};
    if (!TabelCuloriInt.isEmpty()) culori += CuloareInt;
    if (!TabelCuloriExt.isEmpty()) culori += CuloareExt;
    // Dropped before translating and joining, so Traduce gets no empty name and no stray ";"
    // appears. Equal names stay: "Alb" outside and inside gives "Alb;Alb".
    culori.removeAll(QString());
    if (Traduce)
        for (QString& culoare : culori) culoare = Traduce(culoare);
    return culori.join(u';');
}

// ---- Script parameters ----

static const TNVNameValuePair* GasesteParametru(const std::vector<TNVNameValuePair>& parametri, const QString& Nume) {
    for (const TNVNameValuePair& p : parametri)
        if (SameName(p.Name, Nume)) return &p;
    return nullptr;
}

bool TAccesoriu::HasScriptParam(const QString& Nume) const { return GasesteParametru(ScriptParams, Nume) != nullptr; }

// A parameter stored with a Null value looks the same as an absent one; HasScriptParam tells them
// apart.
QVariant TAccesoriu::ScriptParam(const QString& Nume) const {
    const TNVNameValuePair* p = GasesteParametru(ScriptParams, Nume);
    return p ? p->Value : QVariant();
}

QString TAccesoriu::ScriptParamAsString(const QString& Nume) const {
    return VariantInTextCuTip(ScriptParam(Nume), true).Text;
}

bool TAccesoriu::SameScriptParams(const std::vector<TNVNameValuePair>& p) const {
    // Given both ends of both lists, std::equal also returns false for different lengths. Names
    // must match in letter case here, unlike in the lookups by name.
    return std::equal(p.begin(), p.end(), ScriptParams.begin(), ScriptParams.end(),
                      [](const auto& a, const auto& b) { return a.Name == b.Name && a.Value == b.Value; });
}

// ---- Placement ----

// By the member's number; tsoFARA has no text.
static const std::array<QString, tsoFARA> TexteSelectieOchi = {u"Oricare"_s,
                                                               u"Ochi cu cercevea"_s,
                                                               u"Ochi cu termopan"_s,
                                                               u"Tocul ferestrei"_s,
                                                               u"Tocul ferestrei (inclusiv panou)"_s,
                                                               u"Ochi in tocul ferestrei"_s,
                                                               u"Tocul complet sau ochi neimpartit pe tocul de jos"_s,
                                                               u"Cercevea"_s,
                                                               u"Dimensiunea totala a ferestrei"_s,
                                                               u"Dimensiunea totala a ferestrei (inclusiv panou)"_s};

TTipSelectieOchi TipSelectieOchiDinText(const QString& s) {
    // The array has tsoFARA elements, so a text not found gives the distance to the end, which is
    // tsoFARA itself; "Cercevea" gives 7. The texts must therefore stay in the order of the enum.
    const auto text = std::find(TexteSelectieOchi.begin(), TexteSelectieOchi.end(), s);
    return TTipSelectieOchi(text - TexteSelectieOchi.begin());
}

QString TextTipSelectieOchi(TTipSelectieOchi t) { return t < tsoFARA ? TexteSelectieOchi[t] : QString(); }

TTipSelectieOchi TAccesoriu::TipSelectieOchiAcc() const { return TipSelectieOchiDinText(TipSelectieOchi); }
