// The words of "Obiect" and "MLObj" with what each means for a window and for a panel.
#include "design/bom/rules/MasuriPozitie.h"

#include "design/bom/Legaturi.h"
#include "design/model/panel/Panou.h"
#include "design/model/window/FereastraUsa.h"

namespace {

struct TMasura {
    QString Cuvant;
    std::optional<TCititorMasuri> DoarPentru;
    double (*Fereastra)(TFereastraUsa&);
    double (*Panou)(TPanou&);
};

constexpr auto Geamuri = [](auto& p) -> double { return p.NrGeamuri(); };
constexpr auto Cercevele = [](auto& p) -> double { return p.NrCercevele(); };
constexpr auto CerceveleActive = [](auto& p) -> double { return p.NrCerceveleActive(); };
constexpr auto SuprafataBruta = [](auto& p) -> double { return p.SuprafataTamplarieMPBrutTotal(); };
constexpr auto Suprafata = [](auto& p) -> double { return p.SuprafataTamplarieMP(); };
constexpr auto SuprafataGeam = [](auto& p) -> double { return p.SuprafataGeamMP(); };

const TMasura Masuri[] = {
    {u"glasses"_s, {}, Geamuri, Geamuri},
    {u"frames"_s, {}, Cercevele, Cercevele},
    {u"sashes"_s, {}, Cercevele, Cercevele},
    {u"activesashes"_s, {}, CerceveleActive, CerceveleActive},
    {u"perimeter"_s,
     {},
     [](TFereastraUsa& f) { return f.Perimetru() / 1000; },
     [](TPanou& p) { return p.PerimetruPtMontaj() / 1000; }},
    {u"area"_s, TCititorMasuri::Obiect, SuprafataBruta, SuprafataBruta},
    {u"sqm"_s, TCititorMasuri::MLObj, Suprafata, Suprafata},
    {u"glass_sqm"_s, TCititorMasuri::MLObj, SuprafataGeam, SuprafataGeam},
    {u"weight"_s, TCititorMasuri::MLObj, [](TFereastraUsa& f) { return f.GreutateInKgDinConsumPart(true).Kg; },
     [](TPanou& p) { return p.GreutateInKgDinConsumPart(true).Kg / 1000; }},
};

} // namespace

std::optional<double> MasuraPozitiei(const TLegaturi& L, const QString& Cuvant, TCititorMasuri Cititor) {
    for (const TMasura& masura : Masuri)
        if (masura.Cuvant == Cuvant && masura.DoarPentru.value_or(Cititor) == Cititor)
            return (L.IFereastra ? masura.Fereastra(*L.IFereastra) : 1) * (L.IPanou ? masura.Panou(*L.IPanou) : 1);
    return {};
}
