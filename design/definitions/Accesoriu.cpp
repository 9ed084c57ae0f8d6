// Quantities, colours, script parameters and placement of an accessory.
#include "design/definitions/Accesoriu.h"

#include "KSComponents/Conversii.h"
#include "KSComponents/Numere.h"

#include <QStringList>
#include <array>

// Assigning a new object returns every member to its default, the caches included, so an added
// field needs no line here.
void TAccesoriu::Reset() { *this = TAccesoriu(); }

void TAccesoriu::ResetCache() {
    // This drops only what the scripts left behind; the accessory's own data stays. A new cache
    // must be added here and in Cache.
    for (TAccScriptCache* cache : {&CacheConsumDeb, &CacheDescriere, &CacheDesen, &CacheDesenVExt}) cache->Reset();
}

TAccScriptCache& TAccesoriu::Cache(TTipScriptAcc k) {
    switch (k) {
    // This case leaves the switch and shares the last return, which also answers for a number
    // outside the enumeration.
    case TTipScriptAcc::ConsumDeb: break;
    case TTipScriptAcc::Descriere: return CacheDescriere;
    case TTipScriptAcc::Desen: return CacheDesen;
    case TTipScriptAcc::DesenVExt: return CacheDesenVExt;
    }
    return CacheConsumDeb;
}

// ---- Quantities and prices ----

bool EsteUMBucata(const QString& UM) {
    static const QStringList unitati = {QStringLiteral("buc"),     QStringLiteral("per"),   QStringLiteral("set"),
                                        QStringLiteral("ex"),      QStringLiteral("tabel"), QStringLiteral("tab"),
                                        QStringLiteral("functii"), QStringLiteral("script")};
    return unitati.contains(UM, Qt::CaseInsensitive);
}

// For a unit that is no piece the quantity is a measure: 3 buc are 3 pieces, 2.5 m are one.
double TAccesoriu::NrBucDinCantitate() const { return EsteUMBucata(UM) ? Cantitate : 1; }

int TAccesoriu::NrBucIntegerDinCantitate() const {
    // Here a dimension in X or Y also makes the quantity a count: 3 m with X at 1200 gives 3,
    // where NrBucDinCantitate gives 1.
    return EsteUMBucata(UM) || X != 0 || Y != 0 ? RotunjesteLaIntreg(Cantitate) : 1;
}

double TAccesoriu::PretDinAdausuri() const { return ValoareVariabila(VariabileAdausuri, QStringLiteral("PretTotal")); }

double TAccesoriu::PretMontajDinAdausuri() const {
    return ValoareVariabila(VariabileAdausuri, QStringLiteral("PretTotalMontaj"));
}

QString TAccesoriu::CuloareCompleta(const std::function<QString(const QString&)>& Traduce) const {
    QStringList culori = {Culoare};
    // The inner and outer colours count only when the accessory has a colour table for them.
    if (!TabelCuloriInt.isEmpty()) culori += CuloareInt;
    if (!TabelCuloriExt.isEmpty()) culori += CuloareExt;
    // Empty colours go before translating and joining, so no stray separator remains: Alb, nothing
    // and Maro give "Alb;Maro".
    culori.removeAll(QString());
    if (Traduce)
        for (QString& culoare : culori) culoare = Traduce(culoare);
    return culori.join(u';');
}

// ---- Script parameters ----

static const TNVNameValuePair* GasesteParametru(const std::vector<TNVNameValuePair>& parametri, const QString& Nume) {
    // Letter case is ignored and the first match wins. The pointer leads into the list and is
    // valid only until the list changes.
    for (const TNVNameValuePair& p : parametri)
        if (p.Name.compare(Nume, Qt::CaseInsensitive) == 0) return &p;
    return nullptr;
}

bool TAccesoriu::HasScriptParam(const QString& Nume) const { return GasesteParametru(ScriptParams, Nume) != nullptr; }

QVariant TAccesoriu::ScriptParam(const QString& Nume) const {
    const TNVNameValuePair* p = GasesteParametru(ScriptParams, Nume);
    // An absent parameter gives an invalid value; HasScriptParam tells it from one that is present
    // but empty.
    return p ? p->Value : QVariant();
}

QString TAccesoriu::ScriptParamAsString(const QString& Nume) const {
    return VariantInTextCuTip(ScriptParam(Nume), true).Text;
}

bool TAccesoriu::SameScriptParams(const std::vector<TNVNameValuePair>& p) const {
    // Both ends are passed, so lists of different length are unequal. Order and letter case of the
    // names count here.
    return std::equal(p.begin(), p.end(), ScriptParams.begin(), ScriptParams.end(),
                      [](const auto& a, const auto& b) { return a.Name == b.Name && a.Value == b.Value; });
}

// ---- Placement ----

// By the member's number; tsoFARA has no text.
static const std::array<QString, tsoFARA> TexteSelectieOchi = {
    QStringLiteral("Oricare"),
    QStringLiteral("Ochi cu cercevea"),
    QStringLiteral("Ochi cu termopan"),
    QStringLiteral("Tocul ferestrei"),
    QStringLiteral("Tocul ferestrei (inclusiv panou)"),
    QStringLiteral("Ochi in tocul ferestrei"),
    QStringLiteral("Tocul complet sau ochi neimpartit pe tocul de jos"),
    QStringLiteral("Cercevea"),
    QStringLiteral("Dimensiunea totala a ferestrei"),
    QStringLiteral("Dimensiunea totala a ferestrei (inclusiv panou)")};

TTipSelectieOchi TipSelectieOchiDinText(const QString& s) {
    const auto text = std::find(TexteSelectieOchi.begin(), TexteSelectieOchi.end(), s);
    // The text must match exactly. An unknown one stops at the end of the array, position 10,
    // which is the number of tsoFARA.
    return TTipSelectieOchi(text - TexteSelectieOchi.begin());
}

QString TextTipSelectieOchi(TTipSelectieOchi t) { return t < tsoFARA ? TexteSelectieOchi[t] : QString(); }

TTipSelectieOchi TAccesoriu::TipSelectieOchiAcc() const { return TipSelectieOchiDinText(TipSelectieOchi); }
