// The table of profile kinds.
#include "design/definitions/TipuriProfil.h"

#include <QHash>

// Turns the text name of a profile kind into the coarser TTipProfilSimplu, where several variants
// share one value. The names sit in a hash that is filled on the first call and kept until the
// program ends, so later calls only search it. For example, "PragAuto" and "PragNul" both give
// Prag, as "Prag" itself does, and "Imbinare135" gives Imbinare.
TTipProfilSimplu TipProfilSimpluDinText(const QString& tipProfilRO) {
    using enum TTipProfilSimplu;
    // A static local is initialised once, even if several threads make the first call together,
    // and being const it is only read afterwards. Keys must stay distinct: if a name is entered
    // twice, the later row replaces the earlier one without a warning.
    static const QHash<QString, TTipProfilSimplu> tipuri = {{QStringLiteral("Toc"), Toc},
                                                            {QStringLiteral("Prag"), Prag},
                                                            {QStringLiteral("PragAuto"), Prag},
                                                            {QStringLiteral("PragNul"), Prag},
                                                            {QStringLiteral("Cercevea"), Ccv},
                                                            {QStringLiteral("CerceveaFaraBg"), Ccv},
                                                            {QStringLiteral("CerceveaExt"), Ccv},
                                                            {QStringLiteral("CerceveaExtFaraBg"), Ccv},
                                                            {QStringLiteral("CerceveaInversor"), Ccv},
                                                            {QStringLiteral("Bandou"), Bandou},
                                                            {QStringLiteral("BandouC"), Bandou},
                                                            {QStringLiteral("BandouT"), Bandou},
                                                            {QStringLiteral("BandouFaraBg"), Bandou},
                                                            {QStringLiteral("Stulp"), Stulp},
                                                            {QStringLiteral("TipStulp"), Stulp},
                                                            {QStringLiteral("Otel"), Otel},
                                                            {QStringLiteral("Lacrimar"), Lacrimar},
                                                            {QStringLiteral("AdausToc"), AdausToc},
                                                            {QStringLiteral("TipAdausToc"), AdausToc},
                                                            {QStringLiteral("Imbinare"), Imbinare},
                                                            {QStringLiteral("Imbinare90"), Imbinare},
                                                            {QStringLiteral("Imbinare135"), Imbinare},
                                                            {QStringLiteral("ImbinareVar"), Imbinare},
                                                            {QStringLiteral("TipImbinare"), Imbinare},
                                                            {QStringLiteral("Bagheta"), Bagheta},
                                                            {QStringLiteral("PrSupBagheta"), SupBagheta},
                                                            {QStringLiteral("SprosInt"), SprosInt},
                                                            {QStringLiteral("SprosExt"), SprosExt},
                                                            {QStringLiteral("RamaSudataAcc"), RamaSudataAcc}};
    // Whole names are compared, with case: "toc" is not found although "Toc" is, and a new variant
    // beginning with "Bandou" needs its own row. Names not found, the empty one included, give
    // Nedeterminat, so callers have to expect that value.
    return tipuri.value(tipProfilRO, Nedeterminat);
}
