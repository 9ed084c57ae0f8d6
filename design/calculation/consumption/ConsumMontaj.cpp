// What a position needs as a whole: its drainage set, and the labour and articles of its installation.
#include "design/calculation/consumption/ElementeConsum.h"

#include "containers/BazaDateCDS.h"
#include "design/bom/rules/Regula.h"
#include "design/model/panel/Panou.h"

namespace {

// The link text of an installation type.
struct TTextMontaj {
    QString Functii;
    bool DoarFunctii; // it began with the mark that leaves the standard labour out
    bool EsteGol() const { return Functii.isEmpty() && !DoarFunctii; }
};

std::optional<TTextMontaj> CitesteMontajul(const TContextConsum& c, const QString& tip, const QString& camp) {
    if (!Cauta(&c.FTab.cdsMontaj, u"TipMontaj"_s, {tip})) {
        c.Eroare(c.FRS.rsNuExistaMontaj, {tip});
        return {};
    }
    const QString marca = u"<OnlyFunctions>"_s, text = CitesteCampText(c.FTab.cdsMontaj, camp).trimmed();
    const bool doarFunctii = text.startsWith(marca);
    return TTextMontaj{doarFunctii ? text.mid(marca.size()) : text, doarFunctii};
}

void AdaugaManopera(const TContextConsum& c, const QString& cod, double unitati) {
    TKSClientDataSet& manopera = c.FTab.cdsManoperaMontaj;
    if (!CautaCheia(&manopera, {cod})) return c.Eroare(c.FRS.rsManoperaXNedefinita, {cod});
    const TPretCuValuta pret = c.PretPeMinut(manopera);
    const double minute = unitati * CitesteCampFloat(manopera, u"Minute"_s, 0);
    c.Adauga({.Cod = cod,
              .Denumire = ValoareCampText(manopera, u"Denumire"_s),
              .UM = u"min"_s,
              .Cantitate = minute,
              .NrBuc = minute,
              .PretCuTaxe = pret.Pret,
              .Valuta = pret.Valuta,
              .TabelOrigine = &manopera});
}

// The perimeter of a panel's member is counted by the panel.
void AdaugaManoperaFerestrei(const TContextConsum& c, TFereastraUsa& fereastra) {
    const double bucati = fereastra.NrBucatiTotal();
    const double geamuri = bucati * fereastra.NrGeamuri(), cercevele = bucati * fereastra.NrCercevele();
    AdaugaManopera(c, u"M20"_s, geamuri);
    if (!fereastra.InPanou()) AdaugaManopera(c, u"M22"_s, fereastra.Perimetru() * bucati / 1000);
    AdaugaManopera(c, u"M23"_s, geamuri);
    AdaugaManopera(c, u"M24"_s, cercevele);
    AdaugaManopera(c, u"M25"_s, cercevele);
}

} // namespace

void ConsumScurgere(TContextConsum& c, TFereastraUsa& Fereastra) {
    if (Fereastra.FTipScurgere.isEmpty()) return;
    TDataSet& scurgeri = c.FTab.cdsScurgere;
    if (!CautaCheia(&scurgeri, {Fereastra.FTipScurgere}) &&
        (Fereastra.FCodTipScurgere.isEmpty() || !Cauta(&scurgeri, u"Cod"_s, {Fereastra.FCodTipScurgere})))
        return c.Eroare(c.FRS.rsNuExistaTipScurgere, {Fereastra.FTipScurgere});

    const QString cod = CitesteCampText(scurgeri, u"Cod"_s), tip = ValoareCampText(scurgeri, u"TipScurgere"_s);
    c.FLegaturi.PrelucreazaLegaturiScurgere(c.Legaturi(CitesteCampText(scurgeri, u"Functii"_s), Fereastra.FTipScurgere),
                                            &c.FcdsProfile_Cod, &c.FTab.cdsProfilePreturi, Fereastra,
                                            Fereastra.NrBucatiTotal());
    Fereastra.SeteazaScurgere(cod, tip);
}

void ConsumMontajFereastra(TContextConsum& c, TFereastraUsa& Fereastra) {
    TPanou* panou = Fereastra.FParintePanou;
    const QString tip = panou ? panou->TipMontaj() : Fereastra.TipMontaj();
    if (c.FLegaturi.EsteFaraMontaj(tip)) return;
    const std::optional<TTextMontaj> text = CitesteMontajul(c, tip, panou ? u"FunctiiPanou"_s : u"FunctiiFereastra"_s);
    if (!text || text->EsteGol()) return;

    if (!text->DoarFunctii) AdaugaManoperaFerestrei(c, Fereastra);
    if (!panou)
        c.FLegaturi.PrelucreazaLegaturiMontajFer(c.Legaturi(text->Functii, tip), &c.FTab.cdsArticoleMontaj, Fereastra);
}

void ConsumMontajPanou(TContextConsum& c, TPanou& Panou) {
    const QString tip = Panou.TipMontaj();
    if (!c.FLegaturi.AreMontaj(tip)) return;
    const std::optional<TTextMontaj> text = CitesteMontajul(c, tip, u"FunctiiPanou"_s);
    if (!text) return;

    c.FLegaturi.ReseteazaVariabileI();
    if (!text->DoarFunctii) AdaugaManopera(c, u"M22"_s, Panou.PerimetruPtMontaj() * Panou.NrBucati() / 1000);
    c.FLegaturi.PrelucreazaLegaturiMontajPanou(c.Legaturi(text->Functii, tip), &c.FTab.cdsArticoleMontaj, Panou);
}
