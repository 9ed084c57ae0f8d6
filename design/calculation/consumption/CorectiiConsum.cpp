// The corrections that bring an order's quantities in line with how the material is bought and cut. Each works on one
// group of rows at a time, in the consumption and then in the element consumption.
#include "design/calculation/consumption/TabeleConsum.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/text/Conversii.h"
#include "KSComponents/text/Numere.h"
#include "containers/NVTrsStringsV2.h"
#include "design/calculation/consumption/ContextConsum.h"
#include "design/orders/ComandaCFU.h"
#include "platform/data/Filter.h"

#include <QScopeGuard>
#include <QSet>

#include <array>
#include <cmath>

namespace {

// The rows of a table that passed a filter when it was made.
class TGrupa {
public:
    TGrupa(TDataSet& tabel, const QString& filtru)
        : Tabel(tabel), Cantitate(tabel.FieldByName(u"Cantitate"_s)),
          CantitateInit(tabel.FieldByName(u"CantitateInit"_s)), Pierdere(tabel.FieldByName(u"ProcentPierdere"_s)) {
        const auto faraFiltru = qScopeGuard([&] { tabel.SetFiltered(false); });
        tabel.SetFilter(filtru);
        tabel.SetFiltered(true);
        Randuri = tabel.VisibleRows();
    }

    double Total() const {
        double total = 0;
        for (TBookmark rand : Randuri) total += Tabel.Row(rand).Real(Cantitate.Index());
        return total;
    }

    // The quantity without the user's changes; a row that he typed in counts as calculated.
    double Calculata(TBookmark rand) const {
        const TRowView valori = Tabel.Row(rand);
        return valori.Real((valori.IsNull(CantitateInit.Index()) ? Cantitate : CantitateInit).Index());
    }

    // The user has set what was calculated to 0.
    bool EsteScos(TBookmark rand) const {
        const TRowView valori = Tabel.Row(rand);
        return std::abs(valori.Real(Cantitate.Index())) <= 1e-5 && valori.Real(CantitateInit.Index()) != 0;
    }

    // Changes what is calculated of the row in edit, beside which the user's changes stay.
    void PuneCantitatea(double calculata, double modificare) const {
        Cantitate.SetAsFloat(calculata + modificare);
        if (!CantitateInit.IsNull()) CantitateInit.SetAsFloat(calculata);
    }

    TDataSet& Tabel;
    TField &Cantitate, &CantitateInit, &Pierdere;
    std::vector<TBookmark> Randuri;
};

std::array<TKSClientDataSet*, 2> Tabelele(TComandaCFU& comanda) {
    return {comanda.FConsum.get(), comanda.FConsumElement.get()};
}

// Code, colour and suffix of an article, in the columns of some table.
class TCampuriArticol {
public:
    explicit TCampuriArticol(const TDataSet& tabel, const QString& cod = u"CodSimplu"_s,
                             const QString& culoare = u"Culoare"_s, const QString& sufix = u"SufixCod"_s)
        : FCod(tabel.FieldByName(cod)), FCuloare(tabel.FieldByName(culoare)), FSufix(tabel.FieldByName(sufix)) {}

    QString Filtru() const { // of the consumption rows of the current row's article
        return u"CodSimplu="_s + TextInFiltru(FCod.AsString()) + u" AND Culoare="_s +
               TextInFiltru(FCuloare.AsString()) + u" AND SufixCod="_s + TextInFiltru(FSufix.AsString());
    }

private:
    const TField &FCod, &FCuloare, &FSufix;
};

// Groups, each with the first value that was named for it, in the order met.
class TGrupeCuValoare {
public:
    void Adauga(const QString& filtru, double valoare) {
        if (FVazute.contains(filtru)) return;
        FVazute.insert(filtru);
        FGrupe.emplace_back(filtru, valoare);
    }

    void Corecteaza(TComandaCFU& comanda, void (*corectie)(const TGrupa&, double)) const {
        for (const auto& [filtru, valoare] : FGrupe)
            for (TDataSet* tabel : Tabelele(comanda)) corectie(TGrupa(*tabel, filtru), valoare);
    }

private:
    QSet<QString> FVazute;
    std::vector<std::pair<QString, double>> FGrupe;
};

// Gives the largest row what the rounded loss percentages left of the total; of equal rows the one with the larger number.
void AjusteazaLaTotalOptimizat(const TGrupa& grupa, double total, const QString& campNumar) {
    constexpr double DiferentaMaxima = 0.3, Toleranta = 1e-10;
    double calculat = 0;
    for (TBookmark rand : grupa.Randuri) calculat += grupa.Calculata(rand);
    const double diferenta = total - calculat;
    const auto primul = std::ranges::find_if_not(grupa.Randuri, [&](TBookmark rand) { return grupa.EsteScos(rand); });
    if (primul == grupa.Randuri.end() || std::abs(diferenta) > DiferentaMaxima) return;

    const TField* campul = grupa.Tabel.FindField(campNumar);
    TBookmark principal = *primul;
    double maxim = -1e9;
    qint64 numarMaxim = 0;
    for (TBookmark rand : grupa.Randuri) {
        if (grupa.EsteScos(rand)) continue;
        const double cantitate = grupa.Calculata(rand);
        const qint64 numar = campul ? grupa.Tabel.Row(rand).Whole(campul->Index()) : 0;
        if (std::abs(cantitate - maxim) <= Toleranta ? numar <= numarMaxim : cantitate < maxim) continue;
        principal = rand;
        maxim = cantitate;
        numarMaxim = numar;
    }
    grupa.Tabel.GotoBookmark(principal);
    grupa.Tabel.Edit();
    grupa.PuneCantitatea(maxim + diferenta, grupa.Cantitate.AsFloat() - maxim);
    grupa.Tabel.Post();
}

// Scales the rows so that they add up to the total; what they gain counts as loss. REQUIRES a group with a quantity.
void RidicaLaTotal(const TGrupa& grupa, double total) {
    double net = 0;
    for (TBookmark rand : grupa.Randuri) {
        const TRowView valori = grupa.Tabel.Row(rand);
        net += ImparteSauZero(valori.Real(grupa.Cantitate.Index()), 1 + valori.Real(grupa.Pierdere.Index()) / 100);
    }
    const double factor = total / grupa.Total(), pierdere = ImparteSauZero(total - net, net) * 100;

    double scris = 0;
    for (TBookmark rand : grupa.Randuri) {
        grupa.Tabel.GotoBookmark(rand);
        const double veche = grupa.Cantitate.AsFloat();
        const double noua = rand == grupa.Randuri.back() ? total - scris : veche * factor;
        scris += noua;
        grupa.Tabel.Edit();
        grupa.Cantitate.SetAsFloat(noua);
        // Else the next run would take the gain for a change by hand, and add it to what it calculates.
        if (!grupa.CantitateInit.IsNull())
            grupa.CantitateInit.SetAsFloat(noua - (veche - grupa.CantitateInit.AsFloat()));
        grupa.Pierdere.SetAsFloat(pierdere);
        grupa.Tabel.Post();
    }
}

void RotunjesteInSusLaMultiplu(const TGrupa& grupa, double unitate) {
    if (const double total = grupa.Total(); total > 0 && unitate > 0)
        RidicaLaTotal(grupa, unitate * double(std::max<qint64>(RotunjesteInSus(total / unitate), 1)));
}

void AjusteazaLaMinOrderQty(const TGrupa& grupa, double minim) {
    if (const double total = grupa.Total(); total > 0 && minim > total) RidicaLaTotal(grupa, minim);
}

// ---- Glass cut from sheets of other codes ----

struct TCoala {
    QString Cod;
    double SuprafataMP;
};

// Reads "A=8.5;B=4;".
std::vector<TCoala> CitesteColile(const QString& text, const QString& codGeam, const TNVTrsStringsV2& mesaje) {
    std::vector<TCoala> coli;
    for (const QString& element : text.trimmed().split(u';', Qt::SkipEmptyParts)) {
        const QString cod = element.section(u'=', 0, 0);
        if (cod == codGeam)
            throw EMesajUtilizator(
                FormateazaMesaj(mesaje.rsCodulUneiColiXTrebuieSaFieDiferitDeCodTermX, {cod, codGeam}));
        coli.push_back({cod, TextPunctInFloat(element.section(u'=', 1))});
    }
    return coli;
}

// Gives the row in edit the sheet's code.
void TreceLaCoala(TDataSet& tabel, const QString& cod) {
    const QString codCuloare = ValoareCampText(tabel, u"CodCuloare"_s);
    const QString complet =
        codCuloare.isEmpty() ? cod : cod + ValoareCampText(tabel, u"SeparatorCodCul"_s) + codCuloare;
    ScrieCampText(tabel, u"CodSimplu"_s, cod);
    ScrieCampText(tabel, u"Cod_Mag"_s, complet);
    ScrieCampText(tabel, u"Cod_Mag_Initial"_s, {});
    ScrieCampText(tabel, u"Cod_Mag_Initial2"_s, complet);
}

// Shares every row out among the sheets. When they cover the whole area the row itself becomes the first sheet's, else
// it keeps the share that no sheet with a code gave.
void ImpartePeColi(TKSClientDataSet& tabel, const TGrupa& grupa, const std::vector<TCoala>& coli, double total) {
    double dinColi = 0;
    for (const TCoala& coala : coli) dinColi += coala.SuprafataMP;
    if (dinColi <= 0 || total <= 0) return;
    const bool acoperit = std::abs(dinColi - total) <= 0.01;
    const double parteaRandului = !acoperit          ? (total - dinColi) / total
                                  : coli.size() == 1 ? 1
                                                     : coli.front().SuprafataMP / total;

    TKSClientDataSet original;
    original.CloneCursor(tabel, true);
    const auto faraEditare = qScopeGuard([&] { tabel.Cancel(); });
    for (TBookmark rand : grupa.Randuri) {
        original.GotoBookmark(rand);
        const double cantitate = grupa.Calculata(rand),
                     modificare = original.Fields(grupa.Cantitate.Index()).AsFloat() - cantitate;
        for (size_t i = acoperit ? 1 : 0; i < coli.size(); ++i) {
            AdaugaCopie(tabel, original);
            TreceLaCoala(tabel, coli[i].Cod);
            grupa.PuneCantitatea(cantitate * coli[i].SuprafataMP / total, 0);
            for (const QString& exportul : {u"ExportPomex"_s, u"ExportNVTalvik"_s})
                if (TField* camp = tabel.FindField(exportul)) camp->Clear();
            PosteazaSauAduna(tabel);
        }

        tabel.GotoBookmark(rand);
        tabel.Edit();
        if (acoperit) TreceLaCoala(tabel, coli.front().Cod);
        grupa.PuneCantitatea(cantitate * parteaRandului, modificare);
        if (PosteazaSauAduna(tabel)) continue;
        tabel.GotoBookmark(rand); // the position already had a row of that sheet, which took it in
        tabel.Delete();
    }
}

void RotunjesteConsumulOptiLaCoala(TKSClientDataSet& tabel, const QString& cod, double total, const QString& coli,
                                   const TNVTrsStringsV2& mesaje) {
    const TGrupa grupa(tabel, u"CodSimplu="_s + TextInFiltru(cod));
    if (grupa.Randuri.empty()) return;
    AjusteazaLaTotalOptimizat(grupa, total, u"NrTermopan"_s);
    ImpartePeColi(tabel, grupa, CitesteColile(coli, cod, mesaje), total);
}

} // namespace

void AplicaPierderileProfile(TComandaCFU& Comanda, TDataSet& PierderiProfile) {
    const TCampuriArticol articol(PierderiProfile);
    const TField& intrat = PierderiProfile.FieldByName(u"LungTotalIntrat"_s);
    for (PierderiProfile.First(); !PierderiProfile.Eof(); PierderiProfile.Next()) {
        const QString filtru = articol.Filtru() + u" AND NOT(Categorie LIKE '%_Loss')"_s;
        const TGrupa elemente(*Comanda.FConsumElement, filtru);
        double total = intrat.AsFloat() / 1000;
        for (TBookmark rand : elemente.Randuri) // what the user has taken out is calculated, but not cut
            if (elemente.EsteScos(rand)) total += elemente.Calculata(rand);
        AjusteazaLaTotalOptimizat(TGrupa(*Comanda.FConsum, filtru), total, u"IDUnicProfil"_s);
        AjusteazaLaTotalOptimizat(elemente, total, u"IDUnicProfil"_s);
    }
}

void AplicaPierderileGeam(TComandaCFU& Comanda, TDataSet& PierderiGeam) {
    const TField &cod = PierderiGeam.FieldByName(u"CodSimplu"_s),
                 &intrat = PierderiGeam.FieldByName(u"SupTotalIntratMP"_s),
                 &coli = PierderiGeam.FieldByName(u"ColiOptimizate"_s);
    for (PierderiGeam.First(); !PierderiGeam.Eof(); PierderiGeam.Next())
        for (TKSClientDataSet* tabel : Tabelele(Comanda))
            RotunjesteConsumulOptiLaCoala(*tabel, cod.AsString(), intrat.AsFloat(), coli.AsString(), *Comanda.FRS);
}

void RotunjesteConsumulOptiLaBara(TComandaCFU& Comanda) {
    TDataSet& debitare = *Comanda.FcdsDimDebGen;
    const TCampuriArticol articol(debitare, u"CodP"_s, u"CuloareP"_s, u"SufixCodP"_s);
    const TField &ajustare = debitare.FieldByName(u"OptiPtConsum"_s), &bara = debitare.FieldByName(u"LungBara"_s);
    TGrupeCuValoare grupe;
    for (debitare.First(); !debitare.Eof(); debitare.Next())
        if (ajustare.AsInteger() == tacRotunjesteInSusLaBara) grupe.Adauga(articol.Filtru(), bara.AsFloat() / 1000);
    grupe.Corecteaza(Comanda, RotunjesteInSusLaMultiplu);
}

void AjusteazaConsumulLaMinOrderQty(TComandaCFU& Comanda) {
    TDataSet& consum = *Comanda.FConsum;
    const TField &cod = consum.FieldByName(u"Cod_Mag_Initial2"_s), &minim = consum.FieldByName(u"MinOrderQty"_s);
    TGrupeCuValoare grupe;
    for (consum.First(); !consum.Eof(); consum.Next())
        if (minim.AsFloat() > 0) grupe.Adauga(u"Cod_Mag_Initial2="_s + TextInFiltru(cod.AsString()), minim.AsFloat());
    grupe.Corecteaza(Comanda, AjusteazaLaMinOrderQty);
}

void RotunjesteConsumulInSusLaImpachetarePerComanda(TComandaCFU& Comanda) {
    TDataSet& consum = *Comanda.FConsum;
    const TCampuriArticol articol(consum);
    const TField *rotunjeste = consum.FindField(u"RotunjesteLaImpachetare"_s),
                 &pachet = consum.FieldByName(u"Impachetare"_s);
    TGrupeCuValoare grupe;
    for (consum.First(); rotunjeste && !consum.Eof(); consum.Next())
        if (rotunjeste->AsBoolean() && pachet.AsFloat() > 0) grupe.Adauga(articol.Filtru(), pachet.AsFloat());
    grupe.Corecteaza(Comanda, RotunjesteInSusLaMultiplu);
}
