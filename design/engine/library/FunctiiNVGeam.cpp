// Glass and glazing bars of an opening: weight and thickness, copying bars, and the bars that a glass unit refuses.
#include "design/engine/library/FunctiiNV.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/Conversii.h"
#include "KSComponents/text/Numere.h"
#include "containers/BazaDateCDS.h"
#include "containers/NVTrsStringsV2.h"
#include "containers/TraducereDate.h"
#include "design/engine/NVEngine.h"
#include "design/model/opening/Ochi.h"
#include "design/model/panel/Panou.h"
#include "design/model/shape/Sprosuri.h"
#include "design/orders/ComandaCFU.h"

namespace {

// The pointers belong to the opening's own structure; the vector merely lists them. Weight and
// thickness both walk this same selection.
std::vector<TOchi*> OchiuriCuGeam(TOchi& ochi) {
    std::vector<TOchi*> ochiuri;
    ochi.AdaugaOchiuriCuTermopanDimPeste0mm(ochiuri, true);
    return ochiuri;
}

// Grams per square metre: of the unit in the catalogue, else of its layers; of the opening's record for an unknown unit.
double Gramaj(const TTermopan& termopan, TBazaDateCDS* catalog) {
    const QString campGramaj = u"Gramaj"_s;
    // A missing catalogue, a closed table and an unknown name all end in the weight kept in the
    // opening's record.
    if (!catalog || !catalog->cdsTipuriUmplutura.Active() || !catalog->cdsTipuriUmplutura.FindKey({termopan.Denumire}))
        return termopan.Gramaj;
    // FindKey has just placed this table on the unit. The search for layers below moves the other
    // table, so this row stays valid through the loop.
    const TDataSet& tip = catalog->cdsTipuriUmplutura;
    if (const double propriu = CitesteCampFloat(tip, campGramaj, 0); propriu > 0) return propriu;
    TDataSet& straturi = catalog->cdsUmpluturi;
    double suma = 0;
    for (int nr = 1; nr <= 5; ++nr) {
        const QString cod = CitesteCampText(tip, u"CodUmplutura"_s + IntInText(nr));
        // An empty code, an unknown layer and a layer whose Consum is not "S" add nothing. Two
        // layers of 10000 with "S" and one of 500 without it give 20000.
        if (!cod.isEmpty() && straturi.Active() && straturi.FindKey({cod}) &&
            ValoareCampText(straturi, u"Consum"_s) == u"S")
            suma += CitesteCampFloat(straturi, campGramaj, 0);
    }
    // A known unit without any counted layer gives 0; the opening's record is not consulted again.
    return suma;
}

// A bar against an edge stays there; any other keeps its share of the pane. All from the pane's top or left.
double CotaSprosCopiat(double cota, double latimeSpros, double intindereVeche, double intindereNoua) {
    // Example with a bar width of 20 and a pane going from 1000 to 1500: 21 is within 2 of the
    // near edge and becomes 20, 979 is within 2 of 980 and becomes 1480, and 500 becomes 750. The
    // old extent must not be zero; CopiazaSprosuri leaves before that can happen.
    constexpr double toleranta = 2;
    if (std::abs(cota - latimeSpros) <= toleranta) return latimeSpros;
    if (std::abs(cota - (intindereVeche - latimeSpros)) <= toleranta) return intindereNoua - latimeSpros;
    return cota * (intindereNoua / intindereVeche);
}

// Returns the glass that the opening has once "nou" has replaced the units of that name; empty: all.
TTermopan TermopanViitor(TOchi& ochi, const TTermopan* nou, const QString& deSchimbat) {
    const QString& actual = ochi.FTermopan.Denumire;
    // An opening that already carries the new name goes on too, although it differs from the name
    // to be replaced. Otherwise a name matching neither keeps its glass.
    if (!nou || (!deSchimbat.isEmpty() && actual != deSchimbat && actual != nou->Denumire)) return ochi.FTermopan;
    return ochi.TermopanPrimitLaSchimbare(*nou);
}

} // namespace

TGreutateTermopane TFunctiiNV::GreutateTermopane(TOchi& ochi) const {
    // Must come before the loop, because Gramaj falls back on the openings' records when the table
    // of units is closed.
    if (FTab) FTab->RedeschideTabele(false, {tabTipuriUmplutura, tabUmpluturi});
    double grame = 0, suprafata = 0;
    for (TOchi* geam : OchiuriCuGeam(ochi)) {
        const double mp = geam->SuprafataMP_Geam(), greutate = mp * Gramaj(geam->FTermopan, FTab.get());
        // Glass of unknown weight is left out of the area as well; counted there, it would pull
        // the average per square metre down.
        if (greutate <= 0) continue;
        grame += greutate;
        suprafata += mp;
    }
    const int total = RotunjesteLaIntreg(grame);
    // The average comes from the rounded grams, so it agrees with the total returned: 30000 g over
    // 1.5 square metres give 20 kg. No area gives 0 instead of a division by zero.
    return {total, suprafata == 0 ? 0 : total / 1000.0 / suprafata};
}

// The largest recorded thickness wins. When none is recorded, the thickness is estimated from the
// average weight of all the glass, not from the heaviest pane: 20 kg per square metre at 2.5 per
// millimetre give 8.
int TFunctiiNV::GrosimeMaxSticla(TOchi& ochi) const {
    constexpr double kgPeMPsiMM = 2.5;
    int grosime = 0;
    for (const TOchi* geam : OchiuriCuGeam(ochi)) grosime = std::max(grosime, geam->FTermopan.GrosimeSticla);
    return grosime > 0 ? grosime : RotunjesteLaIntreg(GreutateTermopane(ochi).KgPerMP / kgPeMPsiMM);
}

// Reads the current row, so the caller must have placed the table on the unit first.
double TFunctiiNV::DeterminaPSIg(const TDataSet& cdsTermopane, const QString& tipMaterial) const {
    return cdsTermopane.FieldByName(tipMaterial == u"Aluminiu" ? u"TransmitantaLiniaraAl"_s : u"TransmitantaLiniara"_s)
        .AsFloat();
}

// Returns false when bars of the old opening could not be taken over because the new glass refuses
// them or no bar set came about; with nothing to copy it returns true.
bool TFunctiiNV::CopiazaSprosuri(TOchi& ochiNou, TOchi& ochiV) const {
    const TSprosuri* vechi = ochiV.FSprosuri.get();
    if (!vechi) return true;
    // Glass of the same name is not asked again: what the old opening carried is copied even if
    // that glass refuses inner bars.
    if (vechi->FTip == tsINTERIOR && ochiNou.FTermopan.Denumire != ochiV.FTermopan.Denumire &&
        ochiNou.TermopanFaraSprosuriInterioare())
        return vechi->Count() == 0;

    ochiNou.AddSprosuri(vechi->FCod, vechi->FDenumire, vechi->FCodExt, vechi->FDenumireExt, vechi->FTip);
    if (!ochiNou.FSprosuri) return vechi->Count() == 0;
    TSprosuri& noi = *ochiNou.FSprosuri;
    // 0 stands for an old or new extent of zero, for which no scale exists; the bar set just added
    // is then removed again.
    const auto raport = [](double nou, double vechi) { return std::abs(vechi) <= 1e-10 ? 0 : nou / vechi; };
    const double zoomX = raport(noi.WidthT(), vechi->WidthT()), zoomY = raport(noi.HeightT(), vechi->HeightT());
    if (zoomX == 0 || zoomY == 0) {
        ochiNou.DeleteSprosuri();
        return true;
    }

    // The width has to be set before the loop, since the positions of bars against an edge are
    // computed from noi.FC_Total.
    noi.SetC_Total(vechi->FC_Total);
    noi.SetCuloare(vechi->FCuloare);
    noi.SetCuloareExt(vechi->FCuloareExt);
    noi.SetCuloareInt(vechi->FCuloareInt);
    for (const TSpros& spros : vechi->FItem) {
        const int index = noi.Count(); // stays outside the list when the bar does not fit
        // CotaSprosCopiat works from the pane's edge, so the pane's minimum is added back. A
        // horizontal bar is placed along the height, a vertical one along the width.
        noi.AddSpros(spros.Oriz
                         ? noi.FYMinT + CotaSprosCopiat(spros.CotaT, noi.FC_Total, vechi->HeightT(), noi.HeightT())
                         : noi.FXMinT + CotaSprosCopiat(spros.CotaT, noi.FC_Total, vechi->WidthT(), noi.WidthT()),
                     spros.Oriz);
        // Margins lie along the bar, so their scale is the other one: when the width goes from
        // 1000 to 1500, a margin of 40 on a horizontal bar becomes 60.
        noi.SetMarg1(index, spros.Marg1 * (spros.Oriz ? zoomX : zoomY));
        noi.SetMarg2(index, spros.Marg2 * (spros.Oriz ? zoomX : zoomY));
    }
    return true;
}

// ---- Inner glazing bars that the glass refuses ----

bool TFunctiiNV::TermopanFaraSprosuriInterioare(const QString& denTermopan) const {
    // Without a database or an open table the answer is that the glass does not refuse bars; an
    // unknown name gives the same.
    if (!FNVEng->BazaDateDisponibila() || !TabConsDeb().cdsTipuriUmplutura.Active()) return false;
    TKSClientDataSet tipuri; // the calculations keep their row
    tipuri.CloneCursor(TabConsDeb().cdsTipuriUmplutura, true);
    return tipuri.Locate(u"Denumire"_s, denTermopan) && CitesteCampBool(tipuri, u"FaraSprosuriInterioare"_s, false);
}

std::optional<QString> TFunctiiNV::AreSprosuriInterioareInterzise(TComandaCFU& comanda, int maxLinii) const {
    QStringList linii;
    for (TFereastraUsa* fer : comanda.ListaToateFerUsi())
        for (TOchi* ochi : fer->OchiuriCuGeamSort())
            if (ochi->AreSprosuriTip(tsINTERIOR) && ochi->TermopanFaraSprosuriInterioare())
                linii << FormateazaDenumire(*fer, false, false, false) + u", "_s +
                             FormateazaMesaj(FRS->rsGeamXX, {ochi->NrUmpluturaStr(false),
                                                             FTradDate->Traduce(ttTermopan, ochi->FTermopan.Denumire)});
    if (linii.isEmpty()) return {};
    // The dots come on top of the limit: five lines with a limit of 2 give two lines and "...". A
    // limit of zero or less leaves just the dots.
    if (linii.size() > maxLinii) linii = linii.first(std::max(maxLinii, 0)) << u"..."_s;
    return linii.join(u"\r\n"_s).trimmed();
}

// Removes the bars before the glass is exchanged and does not exchange it itself. Without a new
// unit it checks the openings against the glass they have now. The result holds one message for
// each window that lost bars.
QStringList TFunctiiNV::StergeSprosuriInterioareInterzise(TObjComanda& obj, const TTermopan* termopanNou,
                                                          const QString& denTermDeSchimbat) const {
    if (!FNVEng->BazaDateDisponibila()) return {};
    const auto* panou = dynamic_cast<TPanou*>(&obj);
    QStringList mesaje;
    // The object must be a panel or a window: the cast to a reference throws for anything else.
    for (TFereastraUsa* fer : panou ? panou->ListaFerUsi() : std::vector{&dynamic_cast<TFereastraUsa&>(obj)}) {
        // Decided for each window, as each answers for its own sub-series. A window that does not
        // accept the new unit is still checked against its present glass.
        const bool seSchimba =
            termopanNou && !termopanNou->Denumire.isEmpty() && fer->TermopanAcceptatDeSubSerie(termopanNou->Denumire);
        QStringList umpluturi, termopane;
        // Runs over a copy of the list, so that deleting bars and marking the window as changed
        // cannot disturb the loop.
        for (TOchi* ochi : std::vector(fer->OchiuriCuGeamSort())) {
            if (!ochi->AreSprosuriTip(tsINTERIOR)) continue;
            const TTermopan viitor = TermopanViitor(*ochi, seSchimba ? termopanNou : nullptr, denTermDeSchimbat);
            if (!viitor.FaraSprosuriInterioare) continue;
            ochi->DeleteSprosuri();
            fer->MarcheazaSchimbat();
            umpluturi << ochi->NrUmpluturaStr(false);
            termopane << FTradDate->Traduce(ttTermopan, viitor.Denumire);
        }
        if (umpluturi.isEmpty()) continue;
        // The glass names are listed once each, while the opening numbers stay complete.
        termopane.removeDuplicates();
        mesaje << FormateazaDenumire(*fer, false, false, false) + u": "_s +
                      FormateazaMesaj(FRS->rsSprosuriInterioareEliminateXX,
                                      {termopane.join(u"\", \""_s), umpluturi.join(u", "_s)});
    }
    return mesaje;
}
