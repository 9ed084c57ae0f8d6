// Steels longer than their bar: dividing them, the text of the divisions, and what goes to the optimiser.
#include "KSComponents/text/Numere.h"
#include "design/definitions/parts/OtelDebitare.h"
#include "platform/base/Formate.h"

#include <numeric>

// Divides a steel that does not fit its bar, writes the divisions as text and turns them into
// groups for the optimiser. ImparteOtelLaBara carries state between calls through ConsumBara, so
// the steels of one run go through it in cutting order with the same variable. TextImpartireLaBara
// and ImpartiriLaBaraDinText are the two directions of one text format. GrupeazaOteluriDeOptimizat
// takes that text for each slot and leaves divided steels to AdaugaBucati, while equal undivided
// ones are counted together.
TImpartireLaBara ImparteOtelLaBara(const TParametriImpartireOtel& P, double& ConsumBara, double Lung) {
    auto rotunjit = [](double x) { return RotunjesteLa(-2, x); };
    const double util = P.LungBara - P.PierdereLaInceput - P.PierdereLaSfarsit;
    // With no usable length the steel stays whole and ConsumBara keeps its value; this also keeps
    // a zero out of the division by util.
    if (!(util > 0)) return {{Lung}};

    const double taietura = GrosimeTaiereOtel(P.DiscDubla, P.GrosimeDisc, P.Unghi1, P.Unghi2);
    const bool baraInceputa = ConsumBara >= 0;
    if (baraInceputa && rotunjit(Lung + ConsumBara) <= util) {
        ConsumBara += Lung + taietura;
        return {{Lung}};
    }

    const double rest = baraInceputa ? rotunjit(util - ConsumBara) : 0;
    const bool folosesteRestul = baraInceputa && rest >= std::max({1, P.LungMin, P.LungMinCapat});
    // Rounding to six decimals first keeps floating-point noise from adding a bar: 2.0000000001
    // bars count as 2, not 3.
    auto bare = [util](double lung) { return RotunjesteInSus(RotunjesteLa(-6, lung / util)); };
    // The rest of the begun bar counts as one more part. With util 6000, ConsumBara 4000 and Lung
    // 9000, the rest is 2000, the other 7000 need 2 bars, and the parts become 2000, 6000 and
    // 1000.
    const qint64 numar = folosesteRestul ? bare(Lung - rest) + 1 : bare(Lung);
    if (numar <= 1) {
        ConsumBara = Lung + taietura;
        return {{Lung}};
    }

    TImpartireLaBara r;
    r.Bucati.assign(size_t(numar), util);
    double& prima = r.Bucati.front();
    double& ultima = r.Bucati.back();
    if (folosesteRestul) prima = rest;
    ultima = Lung - prima - double(numar - 2) * util;
    // The limit of half the sum keeps the first part from ending up shorter than the last. With
    // LungMin 800, parts 6000 and 100 become 5300 and 800, but 900 and 300 become 600 and 600.
    const double ultimaMinima = std::min(double(P.LungMin), (prima + ultima) / 2);
    if (ultima < ultimaMinima) {
        const double lipsa = rotunjit(ultimaMinima - ultima);
        prima -= lipsa;
        ultima += lipsa;
        r.ScurtareStart = true;
    }
    // A last part of nothing is dropped before ConsumBara is set, because the bar under the saw is
    // then that of the part before it.
    if (ultima <= 0.005) r.Bucati.pop_back();
    ConsumBara = r.Bucati.back() + taietura;
    return r;
}

// ---- The text of divisions ----

QString TextImpartireLaBara(const std::vector<TImpartireLaBara>& v) {
    QStringList piese;
    for (const TImpartireLaBara& piesa : v) {
        QStringList bucati;
        for (double lung : piesa.Bucati) bucati += FormatFloat(u"0.##"_s, lung, FormatInvariant());
        piese += (piesa.ScurtareStart ? u"S"_s : QString()) + bucati.join(u';');
    }
    return piese.join(u'|');
}

std::vector<TImpartireLaBara> ImpartiriLaBaraDinText(const QString& s) {
    std::vector<TImpartireLaBara> piese;
    for (QString text : s.split(u'|')) {
        TImpartireLaBara piesa;
        piesa.ScurtareStart = text.startsWith(u'S');
        if (piesa.ScurtareStart) text.remove(0, 1);
        for (const QString& bucata : text.split(u';'))
            if (const double lung = TextInFloat(bucata, u'.').value_or(0); lung > 0) piesa.Bucati.push_back(lung);
        if (!piesa.Bucati.empty()) piese.push_back(std::move(piesa));
    }
    return piese;
}

// ---- To the optimiser ----

// One group for each part of each piece.
static void AdaugaBucati(std::vector<TGrupOtelDeOptimizat>& grupuri, int slot, const QString& bucati) {
    for (const TImpartireLaBara& piesa : ImpartiriLaBaraDinText(bucati)) {
        const double total = std::accumulate(piesa.Bucati.begin(), piesa.Bucati.end(), 0.0);
        double inainte = 0;
        for (size_t i = 0; i < piesa.Bucati.size(); ++i) {
            TGrupOtelDeOptimizat g;
            g.IndexOtel = slot;
            g.NrOteluri = 1;
            g.Lungime = piesa.Bucati[i];
            g.swBucata = true;
            g.swPrimaBucata = i == 0;
            g.swUltimaBucata = i + 1 == piesa.Bucati.size();
            g.swScurtareStart = g.swPrimaBucata && piesa.ScurtareStart;
            g.LungInainte = inainte;
            inainte += g.Lungime;
            // For "S5300;800" the first part gets 0 before and 800 after, the second 5300 and 0.
            // The last is set to 0 outright, so no rounding residue remains.
            g.LungDupa = g.swUltimaBucata ? 0 : total - inainte;
            grupuri.push_back(g);
        }
    }
}

std::vector<TGrupOtelDeOptimizat> GrupeazaOteluriDeOptimizat(const std::vector<int>& Sloturi,
                                                             const std::vector<double>& Lungimi,
                                                             const QStringList& Bucati, bool FaraLungimeZero) {
    std::vector<TGrupOtelDeOptimizat> grupuri;
    for (size_t i = 0; i < Sloturi.size() && i < Lungimi.size(); ++i) {
        const double lungime = Lungimi[i];
        if (FaraLungimeZero && lungime <= 0) continue;
        // A list of divisions shorter than the slots is allowed: value() gives an empty text past
        // its end, which means undivided.
        if (const QString bucati = Bucati.value(qsizetype(i)); !bucati.isEmpty()) {
            AdaugaBucati(grupuri, Sloturi[i], bucati);
            continue;
        }
        // Parts of divided steels are passed over even at equal length, since they carry their own
        // neighbours. A group keeps the slot of its first steel.
        const auto egal = std::find_if(grupuri.begin(), grupuri.end(), [lungime](const TGrupOtelDeOptimizat& g) {
            return !g.swBucata && std::abs(g.Lungime - lungime) <= 0.005;
        });
        if (egal != grupuri.end()) {
            ++egal->NrOteluri;
            continue;
        }
        TGrupOtelDeOptimizat g;
        g.IndexOtel = Sloturi[i];
        g.NrOteluri = 1;
        g.Lungime = lungime;
        grupuri.push_back(g);
    }
    return grupuri;
}
