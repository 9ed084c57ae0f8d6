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

// Returns the sum over the members with all their pieces. The panel's own counts take each member only once.
template <int (TFereastraUsa::*Numar)() const>
double LaMembri(TPanou& panou) {
    double suma = 0;
    for (const auto& membru : panou.FFerestreUsi) suma += membru->NrBucati() * (*membru.*Numar)();
    return suma;
}

constexpr auto Geamuri = [](auto& p) -> double { return p.NrGeamuri(); };
constexpr auto Cercevele = [](TFereastraUsa& f) -> double { return f.NrCercevele(); };
constexpr auto CerceveleActive = [](TFereastraUsa& f) -> double { return f.NrCerceveleActive(); };
constexpr auto SuprafataBruta = [](auto& p) -> double { return p.SuprafataTamplarieMPBrutTotal(); };
constexpr auto Suprafata = [](auto& p) -> double { return p.SuprafataTamplarieMP(); };
// The consumption holds the weight of all pieces together.
constexpr auto Greutate = [](auto& p) -> double {
    return p.NrBucatiTotal() == 0 ? 0 : p.GreutateInKgDinConsumPart(true).Kg / p.NrBucatiTotal();
};
constexpr auto SuprafataGeam = [](auto& p) -> double { return p.SuprafataGeamMP(); };

const TMasura Masuri[] = {
    {u"glasses"_s, {}, Geamuri, Geamuri},
    {u"frames"_s, {}, Cercevele, LaMembri<&TFereastraUsa::NrCercevele>},
    {u"sashes"_s, {}, Cercevele, LaMembri<&TFereastraUsa::NrCercevele>},
    {u"activesashes"_s, {}, CerceveleActive, LaMembri<&TFereastraUsa::NrCerceveleActive>},
    {u"perimeter"_s,
     {},
     [](TFereastraUsa& f) { return f.Perimetru() / 1000; },
     [](TPanou& p) { return p.PerimetruPtMontaj() / 1000; }},
    {u"area"_s, TCititorMasuri::Obiect, SuprafataBruta, SuprafataBruta},
    {u"sqm"_s, TCititorMasuri::MLObj, Suprafata, Suprafata},
    {u"glass_sqm"_s, TCititorMasuri::MLObj, SuprafataGeam, SuprafataGeam},
    {u"weight"_s, TCititorMasuri::MLObj, Greutate, Greutate},
};

} // namespace

std::optional<double> MasuraPozitiei(const TLegaturi& L, const QString& Cuvant, TCititorMasuri Cititor) {
    for (const TMasura& masura : Masuri)
        if (masura.Cuvant == Cuvant && masura.DoarPentru.value_or(Cititor) == Cititor)
            return L.IFereastra ? masura.Fereastra(*L.IFereastra) : L.IPanou ? masura.Panou(*L.IPanou) : 1;
    return {};
}
