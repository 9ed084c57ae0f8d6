// The table of profile kinds.
#include "design/definitions/parts/TipuriProfil.h"

#include <QHash>

// Reduces the detailed kind text of a profile to one of the simple kinds through a single lookup
// table. Several texts may share a result: "Prag", "PragAuto" and "PragNul" all give Prag, while
// "Cercevea" and its variants give Ccv. The result depends on the text alone, so calls may come in
// any order.
TTipProfilSimplu TipProfilSimpluDinText(const QString& tipProfilRO) {
    using enum TTipProfilSimplu;
    // Built at the first call and kept for the later ones. Each text needs its own row, since no
    // prefix is tried: "BandouT" is found by its own entry, not by that of "Bandou". Without a
    // row, a new variant would fall through to Nedeterminat.
    static const QHash<QString, TTipProfilSimplu> tipuri = {{u"Toc"_s, Toc},
                                                            {u"Prag"_s, Prag},
                                                            {u"PragAuto"_s, Prag},
                                                            {u"PragNul"_s, Prag},
                                                            {u"Cercevea"_s, Ccv},
                                                            {u"CerceveaFaraBg"_s, Ccv},
                                                            {u"CerceveaExt"_s, Ccv},
                                                            {u"CerceveaExtFaraBg"_s, Ccv},
                                                            {u"CerceveaInversor"_s, Ccv},
                                                            {u"Bandou"_s, Bandou},
                                                            {u"BandouC"_s, Bandou},
                                                            {u"BandouT"_s, Bandou},
                                                            {u"BandouFaraBg"_s, Bandou},
                                                            {u"Stulp"_s, Stulp},
                                                            {u"TipStulp"_s, Stulp},
                                                            {u"Otel"_s, Otel},
                                                            {u"Lacrimar"_s, Lacrimar},
                                                            {u"AdausToc"_s, AdausToc},
                                                            {u"TipAdausToc"_s, AdausToc},
                                                            {u"Imbinare"_s, Imbinare},
                                                            {u"Imbinare90"_s, Imbinare},
                                                            {u"Imbinare135"_s, Imbinare},
                                                            {u"ImbinareVar"_s, Imbinare},
                                                            {u"TipImbinare"_s, Imbinare},
                                                            {u"Bagheta"_s, Bagheta},
                                                            {u"PrSupBagheta"_s, SupBagheta},
                                                            {u"SprosInt"_s, SprosInt},
                                                            {u"SprosExt"_s, SprosExt},
                                                            {u"RamaSudataAcc"_s, RamaSudataAcc}};
    // The second argument answers for a key that is not in the table, so an empty text or one in
    // another case, such as "toc", gives Nedeterminat and adds no entry.
    return tipuri.value(tipProfilRO, Nedeterminat);
}
