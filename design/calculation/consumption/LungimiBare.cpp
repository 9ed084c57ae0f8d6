// The warnings for pieces of the cutting list that no stock bar is long enough for.
#include "design/calculation/consumption/ElementeConsum.h"

#include "KSComponents/text/Conversii.h"
#include "KSComponents/text/Numere.h"
#include "containers/NVTrsStringsV2.h"
#include "design/bom/ColoaneConsum.h"
#include "design/orders/ComandaCFU.h"

namespace {

// The columns of the profile, or of one of its steels, in the cutting table.
struct TColoanePiesa {
    TCampCatalog Cod, Denumire;
    std::vector<TCampCatalog> Bare;

    TColoanePiesa(const TDataSet& tabel, const QString& sufix, const QStringList& bare)
        : Cod(&tabel, u"Cod"_s + sufix), Denumire(&tabel, u"Den"_s + sufix) {
        // The bar columns are bound once but read per row, so one object serves the whole table as
        // the row pointer moves.
        for (const QString& bara : bare) Bare.emplace_back(&tabel, bara);
    }

    double BaraMaxima() const {
        // Starting from 0 means a row with no positive bar length yields 0, which the check in
        // VerificaLungimiBare takes as nothing to compare with.
        double maxima = 0;
        for (const TCampCatalog& bara : Bare) maxima = std::max(maxima, bara.Real());
        return maxima;
    }
};

// Of a steel that is cut from several bars, its longest part.
double LungimeOtel(TDataSet& rand, int slot) {
    // A steel not split over bars has one length, adjustment included; otherwise the row's text
    // holds the pieces for each bar, and no piece text gives 0.
    if (CitesteImpartPrInDebLaBaraO(rand, slot) != tipBara) return LungOtelCuAjustare(rand, slot);
    double maxima = 0;
    for (const TImpartireLaBara& impartire : ImpartiriLaBaraDinText(CitesteBucatiDebO(rand, slot)))
        for (double bucata : impartire.Bucati) maxima = std::max(maxima, bucata);
    return maxima;
}

} // namespace

void VerificaLungimiBare(const TContextConsum& c) {
    TDataSet& debitare = *c.FComanda->FcdsDimDebGen;
    const TCampCatalog lungime(&debitare, u"LungPTotal"_s), ignora(&debitare, u"IgnoraLungMaxBara"_s);
    const TColoanePiesa profil(debitare, u"P"_s,
                               {u"LungBara"_s, u"LungBara2"_s, u"LungBara3"_s, u"LungBara4"_s, u"LungBara5"_s});
    std::vector<TColoanePiesa> oteluri;
    // Slots are probed as O0, O1, O2 and so on until a code column is missing. The next name comes
    // from the vector's size, so the index of a steel is also its slot number.
    for (QString slot = u"O0"_s; debitare.FindField(u"Cod"_s + slot); slot = u'O' + IntInText(qint64(oteluri.size())))
        oteluri.emplace_back(debitare, slot,
                             QStringList{u"LungBara"_s + slot, u"LungBara2"_s + slot, u"LungBara3"_s + slot});

    const auto verifica = [&](const TColoanePiesa& piesa, const auto& masoara) {
        // The length is passed as a function so that a steel's text is parsed only when a bar
        // length is known. A piece exactly as long as the bar passes.
        if (const double bara = piesa.BaraMaxima(); bara > 0 && masoara() > bara)
            c.AvertizareGenerala(c.FRS.rsProfilMaiLungCaBaraXX, {IntInText(TruncDupaRotunjire(bara)),
                                                                 piesa.Cod.Text() + u", "_s + piesa.Denumire.Text()});
    };
    for (debitare.First(); !debitare.Eof(); debitare.Next()) {
        // The ignore tick silences the profile alone; the steels of that row are still checked.
        if (!ignora.Bifat()) verifica(profil, [&] { return lungime.Real(); });
        for (size_t i = 0; i < oteluri.size(); ++i) verifica(oteluri[i], [&] { return LungimeOtel(debitare, int(i)); });
    }
}
