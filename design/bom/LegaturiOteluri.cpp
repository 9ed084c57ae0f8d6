// Lists the steels that a profile's link text gives, with their cutting data, without adding anything.
#include "design/bom/Legaturi.h"

#include "containers/BazaDateCDS.h"
#include "design/bom/ContextPropriu.h"
#include "design/bom/rules/ReguliOtel.h"
#include "design/bom/scripts/ScriptFunctii.h"

#include <QScopedValueRollback>

namespace {

constexpr size_t MaximOteluri = 1000; // a catalogue whose steels all name one another must not stall the cutting list

void CitesteRandul(TCodOtelDXF& otel, const TDataSet& rand) {
    const auto text = [&](const QString& camp) { return CitesteCampText(rand, camp); };
    const auto real = [&](const QString& camp) { return CitesteCampFloat(rand, camp, 0); };
    otel.Denumire = text(u"Denumire"_s);
    otel.DenumireScurta = text(u"DenumireScurta"_s);
    otel.SufixCod = text(u"SufixCod"_s);
    otel.LungBara = real(u"LungBara"_s);
    otel.LungBara2 = real(u"LungBara2"_s);
    otel.LungBara3 = real(u"LungBara3"_s);
    otel.OptiPtConsum = TipAjustareConsumDinText(text(u"OptiPtConsum"_s));
    otel.DeviatieDebitareMMperM = real(u"DeviatieDebitareMMperM"_s);
    otel.DeviatieDebitare = real(u"DeviatieDebitare"_s);
    otel.ExDebitare = CitesteCampBool(rand, u"ExDebitare"_s, false);
    otel.ImpartPrInDebLaBara = TipImpartPrInDebLaBaraDinText(text(u"ImpartPrInDebLaBara"_s));
    otel.ImpartPrInDebLaBara_LungMin = CitesteCampInt(rand, u"ImpartPrInDebLaBara_LungMin"_s, 0);
}

} // namespace

// One listing, within the context that CoduriOtelDinProfil has set.
class TListaOteluri {
public:
    TListaOteluri(TLegaturi& legaturi, const TCerereCoduriOtel& cerere) : L(legaturi), FCerere(cerere) {}

    TArrayOfTCodOtelDXF Oteluri() {
        const QString text = L.TextLegaturiRand(*L.ITable);
        const TOtelAles ales =
            FCerere.swCuOtelAles ? L.FFunctiiNV->CodOtelAlesSiFunctieDXF(*L.ITable, L.IProfil.CodOtel) : TOtelAles();
        if (!ales.CodOtel.isEmpty()) {
            TCodOtelDXF otel;
            otel.Cod = ales.CodOtel;
            otel.FunctieDXF = ales.FunctieDXF;
            otel.EsteOtelAles = FAlesulAsteapta = true;
            Adauga(otel);
        }
        Citeste(text, false, -1);
        if (FLoculAlesului > 0) MutaAlesul();
        return std::move(FOteluri);
    }

private:
    void Citeste(const QString& legaturi, bool inOtelAles, int parinte) {
        if (legaturi.isEmpty()) return;
        const TLegaturi::TLinii linii = L.Linii(legaturi);
        for (const TLegaturi::TLinie& linie : *linii) {
            const auto apel = L.EvalueazaConditiePrefix(linie.Apel);
            if (!apel) continue;
            if (apel->Nume == u"OTELALES"_s && FAlesulAsteapta && FOteluri.size() > 1) {
                FLoculAlesului = int(FOteluri.size()) - 1;
                FAlesulAsteapta = false;
            }
            L.IFunctie = L.ILinieFunctie = linie.Text;
            if (auto otel = OtelulLiniei(*apel, linie.Text)) {
                otel->EsteOtelAles = inOtelAles;
                otel->IndexParinte = parinte;
                Adauga(*otel);
            }
        }
    }

    std::optional<TCodOtelDXF> OtelulLiniei(const TApelFunctie& apel, const QString& linie) const {
        TCodOtelDXF otel;
        int marcaj = 0;
        if (const auto ales = AlegeOtel(L, apel)) {
            otel.Cod = ales->Cod;
            marcaj = ales->Index;
        } else if (L.ScriptFunc().EsteFunctieOtel(apel.Nume)) {
            L.ICant = L.INrBuc = 1;
            const auto [profile, ajustari] = L.PieseDinFunctie(apel, TTipApelFunctieScript::Otel);
            if (!profile.empty()) otel.Cod = profile[0].Profil.Cod;
            if (!ajustari.empty()) otel.AjustareLungime = ajustari[0];
        }
        if (otel.Cod.isEmpty()) return {};

        otel.AjustareLungime += CitesteMarcajLEN(linie).Valoare;
        otel.FunctieDXF = FunctieDXF(L, linie, marcaj, otel.Cod);
        if (!FCerere.FunctiiDXFParinte.isEmpty()) otel.FunctieDXF += u'|' + FCerere.FunctiiDXFParinte;
        return otel;
    }

    // Appends the steel, then the steels of its own link text.
    void Adauga(TCodOtelDXF otel) {
        if (FOteluri.size() >= MaximOteluri || EsteStramos(otel.Cod, otel.IndexParinte)) return;
        const bool areRand = CautaCheia(L.ITable, {otel.Cod});
        if (areRand) CitesteRandul(otel, *L.ITable);
        FOteluri.push_back(otel);
        if (!areRand) return;
        L.IApelant = otel.Cod;
        Citeste(L.TextLegaturiRand(*L.ITable), otel.EsteOtelAles, int(FOteluri.size()) - 1);
    }

    // A steel that leads back to itself is listed once; the consumption reports it.
    bool EsteStramos(const QString& cod, int parinte) const {
        for (; parinte >= 0; parinte = FOteluri[size_t(parinte)].IndexParinte)
            if (FOteluri[size_t(parinte)].Cod == cod) return true;
        return false;
    }

    // The chosen steel, listed first, takes the place of the line "OtelAles".
    void MutaAlesul() {
        std::rotate(FOteluri.begin(), FOteluri.begin() + 1, FOteluri.begin() + FLoculAlesului + 1);
        for (TCodOtelDXF& otel : FOteluri) {
            int& parinte = otel.IndexParinte;
            if (parinte >= 0 && parinte <= FLoculAlesului) parinte = parinte == 0 ? FLoculAlesului : parinte - 1;
        }
    }

    TLegaturi& L;
    const TCerereCoduriOtel& FCerere;
    TArrayOfTCodOtelDXF FOteluri;
    bool FAlesulAsteapta = false; // for a line "OtelAles"
    int FLoculAlesului = 0;
};

TArrayOfTCodOtelDXF TLegaturi::CoduriOtelDinProfil(const TCerereCoduriOtel& Cerere) {
    if (FCoduriOtelDinProfil_DejaApelat) return {};
    const QScopedValueRollback inCurs(FCoduriOtelDinProfil_DejaApelat, true);
    const TPastreazaVedere randul(*Cerere.TableProfil);
    const TContextPropriu context(*this, TContextPropriu::ValoriProprii);
    IProfil = *Cerere.Profil;
    ITable = Cerere.TableProfil;
    TabLeg.cdsPreturi = Cerere.TablePret;
    ITable2 = nullptr;
    IOchi = IOchiBaza = Cerere.Ochi;
    IFereastra = IOchi ? IOchi->FParinteFereastraUsa : nullptr;
    IPanou = IFereastra ? IFereastra->FParintePanou : nullptr;
    IPozitie = Cerere.Pos;
    ILatura = Cerere.Latura;
    IImpartLat = Cerere.ImpartLat;
    IIndexBnd = Cerere.IndexBnd;
    ILungProfilBaza = ILungime = Cerere.Lung;
    ILungimeOtelPtScript = Cerere.LungOtel;
    IswAreArmaturiOptionale = AreArmaturi(*ITable);
    INod = INodWarn = nullptr;
    IApelant = IProfil.Cod + u", "_s + IProfil.CulBaza.CategorieCuloare;
    return TListaOteluri(*this, Cerere).Oteluri();
}
