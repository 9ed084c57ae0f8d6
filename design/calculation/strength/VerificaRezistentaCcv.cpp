// Finds the row of the sash-strength table that describes a sash, and holds the sash against that row's limits.
#include "design/calculation/strength/VerificaRezistentaCcv.h"

#include "KSComponents/data/Conditii.h"
#include "KSComponents/data/FunctiiCDS.h"
#include "KSComponents/text/ListeTexte.h"
#include "KSComponents/text/StringTree.h"
#include "containers/BazaDateCDS.h"
#include "containers/NVTrsStringsV2.h"
#include "design/bom/CereriLegaturi.h"
#include "design/definitions/parts/OtelDebitare.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/panel/Panou.h"
#include "design/model/window/Parcurgere.h"
#include "design/orders/ComandaCFU.h"
#include "platform/data/Filter.h"

namespace {

// The numbers 0, 1 and 2 are compared directly with the stored values, so the order of the members
// must not change.
enum TFelCuloare { fcOricare, fcAlb, fcColor }; // the table's column "Culoare"
constexpr int MaximVarfuri = 100;

// Returns whether the sash's width and height lie in the polygon X0, Y0, X1, Y1 … of the current row. A sash that is no
// rectangle counts with the one around it.
bool IntraInDomeniu(const TDataSet& rand, TRama& rama) {
    std::vector<TKSPointD> poligon;
    for (int i = 0; i < MaximVarfuri; ++i) {
        const TField *x = rand.FindField(u'X' + QString::number(i)), *y = rand.FindField(u'Y' + QString::number(i));
        // The polygon ends at the first vertex with a missing or null coordinate; vertices after
        // such a gap are ignored.
        if (!x || !y || x->IsNull() || y->IsNull()) break;
        poligon.push_back({x->AsFloat(), y->AsFloat()});
    }
    // Width is the X and height the Y of the tested point. With corners 400, 500 and 1400, 2200 of
    // a rectangular domain, a sash of 900 by 1200 lies inside and one of 900 by 2300 outside.
    return PunctInPoligon(poligon, {rama.Width(), rama.Height()});
}

// Goes to the row with the smallest value that reaches the minimum.
bool GasesteCelPutin(TDataSet& tabel, const QString& camp, int minim) {
    // The sorting makes the first sufficient row also the smallest one. For rows 4, 6 and 10, a
    // minimum of 5 stops at 6 and a minimum of 12 finds nothing. The table stays on the row found,
    // where IntraInDomeniu then reads the polygon.
    tabel.SetIndexFieldNames(camp);
    const TField& valoare = tabel.FieldByName(camp);
    for (tabel.First(); !tabel.Eof(); tabel.Next())
        if (valoare.AsInteger() >= minim) return true;
    return false;
}

// The top profile stands for the whole sash: its steel, its code and its colour choose the row.
TCerereCoduriOtel CerereOtelCercevea(TRama& rama) {
    return {.Element = {.Ochi = rama.FOchi.get(),
                        .Pozitie = ppSus,
                        .Profil = rama.PProfilSus(),
                        .Latura = rama.LaturaPozitie(ppSus),
                        .Lungime = rama.LungAproxProfilPozitie(ppSus)},
            .swCuOtelAles = true};
}

TCerereCoduriOtel CerereOtelStulp(TRama& rama, const TProfil& stulp) {
    // The false mullion is found by its unique number and belongs to the opening above the one
    // that holds the sash. Without a bar of a shape, the length of the sash's left side stands in
    // for its own.
    const TLocBandou loc = rama.FParinteFereastraUsa->ImpartLatBandou(stulp.IDUnicProfil);
    return {.Element = {.Ochi = rama.FParinteOchi->FParinteOchi,
                        .NrTeu = loc.IndexBnd,
                        .Profil = &stulp,
                        .ImpartLat = loc.ImpLat,
                        .Lungime = loc.ImpLat ? loc.ImpLat->LungAprox() : rama.LungAproxProfilPozitie(ppSt)},
            .swCuOtelAles = true};
}

} // namespace

std::optional<QString> TVerificaRezistentaCcv::FiltruOteluri(TRama& Rama) {
    std::vector<std::pair<QString, TCerereCoduriOtel>> cereri{{u"OtelCcv="_s, CerereOtelCercevea(Rama)}};
    // The condition on OtelStulp is added only for a sash with a false mullion; otherwise the
    // filter says nothing about that column.
    if (const TProfil* stulp = Rama.PProfilStulp()) cereri.emplace_back(u"OtelStulp="_s, CerereOtelStulp(Rama, *stulp));

    QString filtru;
    for (const auto& [camp, cerere] : cereri) {
        if (!FProfile.Gaseste(*cerere.Element.Profil)) return {};
        const std::vector<TCodOtelDXF> oteluri = FProfile.Oteluri(cerere);
        // Only the first steel counts, and a profile without steel asks for an empty code. A sash
        // with steel A1 and a false mullion without steel thus needs a row with A1 in OtelCcv and
        // nothing in OtelStulp.
        AdaugaConditieAND(filtru, camp + TextInFiltru(oteluri.empty() ? QString() : oteluri.front().Cod));
    }
    return filtru;
}

bool TVerificaRezistentaCcv::RandulSePotriveste(const TDataSet& Rand, TRama& Rama) const {
    // A profile that the sash does not have matches any list, so a sash without a false mullion
    // also accepts rows that name codes for one.
    const auto inLista = [&](const TProfil* profil, const QString& camp) {
        return !profil || TextInRanduriSauGol(profil->Cod, Rand.FieldByName(camp).AsString());
    };
    if (!inLista(Rama.PProfilSus(), u"CoduriCcv"_s) || !inLista(Rama.PProfilStulp(), u"CoduriStulp"_s)) return false;

    const TCuloareSimplu culoare = CuloareSimpluDinProfil(*Rama.PProfilSus());
    // The colour of the outer cladding decides when there is one, otherwise the base colour. Every
    // colour not listed as white counts as coloured.
    const bool alba = FCuloriAlbe.contains(culoare.AreCuloareAplExt() ? culoare.AplExt : culoare.Baza);
    const int ceruta = Rand.FieldByName(u"Culoare"_s).AsInteger();
    return ceruta == fcOricare || ceruta == (alba ? fcAlb : fcColor);
}

TVerificaRezistentaCcv::TVerdict TVerificaRezistentaCcv::VerificaLimitele(const TDataSet& Rand, TRama& Rama) const {
    const TNVTrsStringsV2& rs = *FNVEng->RS();
    const auto refuzata = [](const QString& mesaj) { return TVerdict{rscNuSeIncadreaza, mesaj}; };

    const int kgMaxim = Rand.FieldByName(u"GreutateKgMaxGeam"_s).AsInteger();
    // Dividing by 1000.0 keeps the fraction: 45500 grams are 45.5 kg and exceed a limit of 45,
    // while exactly 45 kg pass. A limit of 0 is none.
    if (kgMaxim != 0 && FNVEng->FunctiiNV()->GreutateTermopane(*Rama.FOchi).TotalGrame / 1000.0 > kgMaxim)
        return refuzata(rs.rsRezistentaCcvGreutatePreaMare);

    // Each of the three tables is optional, and one that is absent sets no limit. The first limit
    // that fails ends the check, so a sash gets one message at most.
    if (const auto general = CDSDinCampBlob(Rand.FieldByName(u"LimitaGenerala"_s))) {
        // With several general limits it is unclear which one applies, so the sash counts as not
        // verified instead of refused.
        if (general->RecordCount() > 1) return {rscNeverificat, rs.rsRezistentaCcvLimitaGeneralaUnaSingura};
        if (!IntraInDomeniu(*general, Rama)) return refuzata(rs.rsRezistentaCcvLimitaGeneralaInAfaraDomeniu);
    }
    if (const auto clase = CDSDinCampBlob(Rand.FieldByName(u"ClasaVant"_s))) {
        // A row for a higher wind class also covers the order's class; if even the highest row is
        // too low, the sash is refused.
        if (!GasesteCelPutin(*clase, u"ClasaVant"_s, Rama.ParinteComanda()->ClasaVant()))
            return refuzata(rs.rsRezistentaCcvClasaVantNedefinita);
        if (!IntraInDomeniu(*clase, Rama)) return refuzata(rs.rsRezistentaCcvClasaVantInAfaraDomeniu);
    }
    if (const auto grosimi = CDSDinCampBlob(Rand.FieldByName(u"GrosimeGeam"_s))) {
        // The thickest pane of the sash chooses the row, and its thickness appears in both
        // messages.
        const int grosime = Rama.FOchi->GrosimeMaxSticla();
        if (!GasesteCelPutin(*grosimi, u"GrosimeGeam"_s, grosime))
            return refuzata(FormateazaMesaj(rs.rsRezistentaCcvGrosimeGeamXNedefinita, {QString::number(grosime)}));
        if (!IntraInDomeniu(*grosimi, Rama))
            return refuzata(
                FormateazaMesaj(rs.rsRezistentaCcvGrosimeGeamXInAfaraDomeniului, {QString::number(grosime)}));
    }
    return {rscOK};
}

TVerificaRezistentaCcv::TVerdict TVerificaRezistentaCcv::VerificaRezistentaCcvRama(TRama& Rama) {
    const TVerdict neverificata{rscNeverificat, FNVEng->RS()->rsRezistentaCcvNeverificata};
    const TFereastraUsa& fer = *Rama.FParinteFereastraUsa;
    // The list of white colours is read again only when the call answers true; otherwise the list
    // from an earlier sash stays in use.
    if (FProfile.PregatesteSerie(fer.FSerieProfile))
        FCuloriAlbe =
            ListaDinText(FNVEng->SetariNV()->Read_VerifRezistCcvCuloriAlbe(fer.FSerieProfile)).ToQStringList();

    TDataSet& tabel = FNVEng->TabConsDeb()->cdsRezistentaCcv;
    // The table still carries the filter of the sash before. Left on, a filter that matched
    // nothing would make the table look empty and this sash unverifiable.
    tabel.SetFiltered(false);
    if (!tabel.Active() || tabel.IsEmpty()) return neverificata;
    std::optional<QString> filtru = FiltruOteluri(Rama);
    if (!filtru) return neverificata;
    // Tables without this column apply to windows and doors alike, as do rows that leave it empty.
    if (tabel.FindField(u"TipFU"_s))
        AdaugaConditieAND(*filtru, u"TipFU='%1' OR TipFU=''"_s.arg(fer.EsteTipUsa() ? u"Usa"_s : u"Fereastra"_s));
    tabel.SetFilter(*filtru);
    tabel.SetFiltered(true);

    // The first row that describes the sash decides. If its limits refuse the sash, later rows are
    // not tried.
    for (tabel.First(); !tabel.Eof(); tabel.Next())
        if (RandulSePotriveste(tabel, Rama)) return VerificaLimitele(tabel, Rama);
    return neverificata;
}

void TVerificaRezistentaCcv::VerificaRezistentaCcvFerUsa(TFereastraUsa& Fer, TStringTreeNode* ANodWarn) {
    // Approval silences only the warning tree; the verdict and the window's own errors are
    // recorded all the same.
    const bool faraAvertizari = Fer.ParinteComanda()->DateOferta().EsteAprobataT &&
                                FNVEng->SetariNV()->MediuDeLucru_cbxIgnoraMesajeDacaEAprobatTehnic;
    for (TRama* cercevea : Fer.Cercevele()) {
        cercevea->FRezultatVerifCCV = rscNeverificat; // also when the check throws
        const TVerdict verdict = VerificaRezistentaCcvRama(*cercevea);
        cercevea->FRezultatVerifCCV = verdict.Rezultat;
        // A sash within its limits has no message. One without a matching row does have one, and
        // is reported like a refused sash.
        if (verdict.Mesaj.isEmpty()) continue;
        Fer.MsgErr_RezistentaAdd(verdict.Mesaj);
        if (ANodWarn && !faraAvertizari) ANodWarn->AddChild(verdict.Mesaj);
    }
}

void TVerificaRezistentaCcv::VerificaRezistentaCcvPanou(TPanou& Pan, TStringTreeNode* ANodWarn) {
    for (TFereastraUsa* fer : Pan.ListaFerUsi()) VerificaRezistentaCcvFerUsa(*fer, ANodWarn);
}
