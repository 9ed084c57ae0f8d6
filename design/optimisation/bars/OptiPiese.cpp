// The working list of one profile list: a record for every piece to cut, profiles before steels, ordered by length.
#include "design/optimisation/bars/OptiProfile.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/system/ProgressBar.h"
#include "KSComponents/text/Numere.h"
#include "design/optimisation/bars/CautaCampSupElm.h"
#include "design/optimisation/bars/PiesaDinRand.h"
#include "design/reports/tables/DateList.h"
#include "platform/data/Filter.h"

#include <numeric>

namespace {

constexpr int PieseIntreMesaje = 10;

// Shows the rows that name the list's profile, or its code as a steel, in the order in which their pieces are made.
void AlegeRandurile(TClientDataSet& piese, const TListaProfile& lista, bool otel) {
    const QString cod = TextInFiltru(lista.Cod), sufix = TextInFiltru(lista.SufixCod);
    QStringList conditii;
    for (int i = 0; otel && i < NrSloturiOtel; ++i)
        conditii << u"(CodO%1=%2 AND SufixCodO%1=%3)"_s.arg(QString::number(i), cod, sufix);
    if (!otel)
        conditii << u"CodP=%1 and CuloareP=%2 and SufixCodP=%3"_s.arg(cod, TextInFiltru(lista.CuloareCompleta()),
                                                                      sufix);
    piese.SetFilter(conditii.join(u" OR "_s));
    piese.SetFiltered(true);
    if (lista.ImpartPrInDebLaBara == tipBara)
        piese.SetIndexName(u"IndexInversOrdineGenerare"_s);
    else
        piese.SetIndexFieldNames((otel ? u"LungO"_s : u"LungPTotal"_s) +
                                 u";ID_FerUsa;ID_Sertar;GrupaInSertar;PozProfil"_s);
}

} // namespace

// A stop leaves the list empty.
void TOptiProfile::PregatesteDeOptiInit(int AIndexPr) {
    TListaProfile& lista = ListaProfile[AIndexPr];
    DeOptiInit.clear();
    DeOptiInitL2.clear();
    if (OptiPrExOpti()) {
        PreiaPieseExcluseDinFlux(lista);
    } else {
        lista.ExOpti.clear();
        StergeRandurileExOpti(lista);
        FswStopOpti = FswStopOptiComplet = false;
        if (!AdaugaPieseDinTabel(AIndexPr, false) || !AdaugaPieseDinTabel(AIndexPr, true)) return DeOptiInit.clear();
        if (swOptiPtConsumInAtrium() && !lista.swOtelBucatiProprii) ImpartePieseleMaiLungiDecatBara(lista);
    }
    if (lista.ImpartPrInDebLaBara != tipBara) SorteazaDeOptiInit();
    if (lista.SetariCNC.Deb_LMT2_DouaDimDeTaiereDeodata && !lista.swOtelBucatiProprii)
        LMT2_CumuleazaLungimea2In_DeOptiInit_InAcelasi_TDeOptimizat(AIndexPr);
}

// Returns false when it was stopped.
bool TOptiProfile::AdaugaPieseDinTabel(int AIndexPr, bool AEsteOtel) {
    TKSClientDataSet& piese = FDateList.cdsDimDebGen;
    const TPastreazaVedere vedere(piese, false);
    AlegeRandurile(piese, ListaProfile[AIndexPr], AEsteOtel);
    if (piese.IsEmpty()) return true;

    const TPiesaDinRand rand(FNVEng, piese, ListaProfile[AIndexPr], AEsteOtel);
    int total = 0;
    for (piese.First(); !piese.Eof(); piese.Next())
        for (const TGrupOtelDeOptimizat& grup : rand.GrupeDinRand()) total += rand.CantitateGrupOtel(grup);
    DeOptiInit.reserve(DeOptiInit.size() + total);
    if (FProg) FProg->SetAndShowPB(0, total, 1, 0);

    int facute = 0;
    for (piese.First(); !piese.Eof(); piese.Next())
        for (const TGrupOtelDeOptimizat& grup : rand.GrupeDinRand()) {
            const int cantitate = rand.CantitateGrupOtel(grup);
            if (cantitate <= 0) continue;
            AdaugaPiesa(AIndexPr, rand, grup);
            facute += cantitate;
            if (FProg) FProg->SetPositionPB(facute);
            if (facute % PieseIntreMesaje < cantitate) Anunta(FOnProcessMessages);
            if (FswStopOpti || FswStopOptiComplet) return false;
        }
    return true;
}

// A piece that the machine does not cut is recorded as left out. It keeps its place on a bar where that counts for the
// consumption or was asked for.
void TOptiProfile::AdaugaPiesa(int AIndexPr, const TPiesaDinRand& rand, const TGrupOtelDeOptimizat& grup) {
    TListaProfile& lista = ListaProfile[AIndexPr];
    const int cantitate = rand.CantitateGrupOtel(grup);
    TDeOptimizat piesa = rand.Citeste(grup);
    piesa.CampSupElmXML = CautaCampSupElmXML(piesa);
    const QString motiv = rand.CompleteazaDeOptimizat(piesa, grup);

    if (!motiv.isEmpty() && !swOptiPtConsumInAtrium() && lista.ImpartPrInDebLaBara != tipBara) {
        AdaugaRandExOptiDinTabel(rand.Citeste(grup), AIndexPr, motiv, cantitate);
        piesa.MotivExOpti = motiv;
        piesa.ExDebInOpti = lista.boolOptiPtConsum() || FswOptiSiProfileExOptiChiarFaraOptiPtCosum;
        lista.ExOpti.insert(lista.ExOpti.end(), cantitate, piesa);
        if (!piesa.ExDebInOpti) return;
    }
    DeOptiInit.insert(DeOptiInit.end(), cantitate, piesa);
}

QString TOptiProfile::CautaCampSupElmXML(const TDeOptimizat& piesa) {
    if (FCampuriElementePeEtichete.isEmpty()) return {};
    if (!FObjCampSupElm) FObjCampSupElm = std::make_unique<TCautaCampSupElm>(FDateLoc, FCampuriElementePeEtichete);
    return FObjCampSupElm->XML(piesa.IDUnicOferta, piesa.PrimulCodUnicElement, piesa.DataTabelOferta);
}

void TOptiProfile::PreiaPieseExcluseDinFlux(const TListaProfile& AProfil) {
    if (FListaProfileExOpti.empty()) FListaProfileExOpti = CitesteListaProfileDinStream(*FStrmProfileExOpti);
    const auto pastrata =
        std::ranges::find_if(FListaProfileExOpti, [&](const TListaProfile& lista) { return lista.IdenticCu(AProfil); });
    if (pastrata != FListaProfileExOpti.end()) DeOptiInit = pastrata->ExOpti;
    for (TDeOptimizat& piesa : DeOptiInit) {
        piesa.ExDebInOpti = false;
        piesa.MotivExOpti.clear();
    }
}

// For the consumption such a piece counts as whole bars and a last part. Where a bar has no usable length it stays whole, and
// is reported as too long.
void TOptiProfile::ImpartePieseleMaiLungiDecatBara(const TListaProfile& lista) {
    const TSetariCNC& masina = lista.SetariCNC;
    const int bara = lista.LungMaxBara();
    const qint64 util = bara - std::max(masina.Deb_PierdereLaInceput + masina.Deb_PierdereLaSfarsit, 0) -
                        RotunjesteInSus(masina.Deb_GrosimeDisc * (masina.Deb_GrosimeDiscDubla ? 4 : 2));
    if (util <= 0) return;
    const auto scurteaza = [](TDeOptimizat& piesa, qint64 lung) {
        piesa.LungTotal_GrosT = double(lung);
        piesa.LungTotal = piesa.LungTotal_GrosT - piesa.GrosT;
    };
    std::vector<TDeOptimizat> parti;
    for (TDeOptimizat& piesa : DeOptiInit) {
        if (piesa.LungTaiere <= double(util) || std::abs(piesa.LungTaiere - bara) <= 0.1) continue;
        const qint64 lung = RotunjesteInSus(piesa.LungTotal_GrosT), intregi = (lung - 1) / util;
        if (intregi <= 0) continue;
        scurteaza(piesa, util);
        parti.insert(parti.end(), intregi, piesa);
        scurteaza(piesa, lung - intregi * util);
    }
    std::ranges::move(parti, std::back_inserter(DeOptiInit));
}

// Pieces of one length keep their order. The records are large, so each moves once.
void TOptiProfile::SorteazaDeOptiInit() {
    if (std::ranges::is_sorted(DeOptiInit, {}, &TDeOptimizat::LungTotal_GrosT)) return;
    std::vector<int> ordine(DeOptiInit.size());
    std::iota(ordine.begin(), ordine.end(), 0);
    std::ranges::stable_sort(ordine, {}, [&](int i) { return DeOptiInit[i].LungTotal_GrosT; });
    std::vector<TDeOptimizat> sortate;
    sortate.reserve(ordine.size());
    for (const int i : ordine) sortate.push_back(std::move(DeOptiInit[i]));
    DeOptiInit = std::move(sortate);
}

// For saws that cut two dimensions at once. The pieces of a frame come in pairs of equal length, and two pairs are cut
// together: the later one is packed on the bars, the earlier one goes along as the second dimension. A pair without
// another one is left out.
void TOptiProfile::LMT2_CumuleazaLungimea2In_DeOptiInit_InAcelasi_TDeOptimizat(int AIndexPr) {
    std::vector<TDeOptimizat> piese = std::exchange(DeOptiInit, {});
    const int numar = int(piese.size());
    std::vector<bool> luata(numar);
    const auto cerePereche = [&](int i, int eroare) {
        if (piese[i + 1].Sertar != piese[i].Sertar || piese[i + 1].LungTaiere != piese[i].LungTaiere)
            throw Exception(u"Error %1 in: LMT2_CumuleazaLungimea2In_DeOptiInit_InAcelasi_TDeOptimizat"_s.arg(eroare));
    };
    const auto iaPerechea = [&](int i, std::vector<TDeOptimizat>& lista) {
        lista.insert(lista.end(), piese.begin() + i, piese.begin() + i + 2);
        luata[i] = luata[i + 1] = true;
    };
    for (int i = 0; i + 1 < numar; i += 2) {
        cerePereche(i, 1);
        if (luata[i]) continue;
        int j = i + 2;
        while (j + 1 < numar && (luata[j] || piese[j].Sertar != piese[i].Sertar)) ++j;
        if (j + 1 >= numar) continue;
        cerePereche(j, 2);
        iaPerechea(i, DeOptiInitL2);
        iaPerechea(j, DeOptiInit);
    }
    for (int i = 0; i < numar; ++i)
        if (!luata[i] && !piese[i].ExDebInOpti) ExcludeProfilDinOpti(piese[i], AIndexPr, MotivExOpti::LMT2);
}
