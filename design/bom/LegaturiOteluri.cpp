// Lists the steels that a profile's link text gives, with their cutting data, without adding anything.
#include "design/bom/Legaturi.h"

#include "containers/BazaDateCDS.h"
#include "design/bom/ContextPropriu.h"
#include "design/bom/rules/ReguliOtel.h"
#include "platform/base/TextRules.h"

#include <QScopedValueRollback>

namespace {

// EsteStramos stops loops along one branch but not the growth across branches: five steels that
// all name one another, under a profile that names all five, already make 5 + 20 + 60 + 120 + 120
// = 325 entries, and six make 1956.
constexpr size_t MaximOteluri = 1000; // a catalogue whose steels all name one another must not stall the cutting list

// Copies the row's data at once, because reading the steel's own link text moves the table to
// other rows. Numbers that cannot be read become 0 and the flag false.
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
        // Read before anything is added, since Adauga moves this same table away from the
        // profile's row.
        const QString text = L.TextLegaturiRand(*L.ITable);
        const TOtelAles ales =
            FCerere.swCuOtelAles ? L.FFunctiiNV->CodOtelAlesSiFunctieDXF(*L.ITable, L.IProfil.CodOtel) : TOtelAles();
        if (!ales.CodOtel.isEmpty()) {
            TCodOtelDXF otel;
            otel.Cod = ales.CodOtel;
            otel.FunctieDXF = ales.FunctieDXF;
            // Set before Adauga, which already reads the chosen steel's own link text.
            otel.EsteOtelAles = FAlesulAsteapta = true;
            Adauga(otel);
        }
        // The parent -1 marks steels that the profile names directly.
        Citeste(text, false, -1);
        // Place 0 means that no line claimed the chosen steel, which then stays first.
        if (FLoculAlesului > 0) MutaAlesul();
        return std::move(FOteluri);
    }

private:
    void Citeste(const QString& legaturi, bool inOtelAles, int parinte) {
        if (legaturi.isEmpty()) return;
        const auto adauga = [&](const QString& cod, int marcaj, double ajustare) {
            // A rule or function may come out without a code; such a line adds nothing.
            if (cod.isEmpty()) return;
            TCodOtelDXF otel = OtelulLiniei(cod, marcaj, ajustare);
            otel.EsteOtelAles = inOtelAles;
            otel.IndexParinte = parinte;
            Adauga(otel);
        };
        L.CitesteLegaturi(legaturi, {.Tip = TTipApelFunctieScript::Otel,
                                     .Regula =
                                         [&](const TApelFunctie& apel) {
                                             // The line "OtelAles" marks a place and is still
                                             // offered to AlegeOtel like the other rules.
                                             if (SameName(apel.Nume, u"OtelAles"_s)) MarcheazaLoculAlesului();
                                             if (const auto ales = AlegeOtel(L, apel))
                                                 adauga(ales->Cod, ales->Index, 0);
                                         },
                                     .Piese =
                                         [&](const TPieseDinScript& piese) {
                                             // Of the pieces a function gives, just the first
                                             // counts, with the first length adjustment, or 0 if
                                             // there is none.
                                             const auto& ajustari = piese.AjustareLungimeOtel;
                                             if (!piese.Profile.empty())
                                                 adauga(piese.Profile[0].Profil.Cod, 0,
                                                        ajustari.empty() ? 0 : ajustari[0]);
                                         }});
    }

    void MarcheazaLoculAlesului() {
        // While the chosen steel is alone in the list it is already in its place, and it goes on
        // waiting for a later such line.
        if (!FAlesulAsteapta || FOteluri.size() <= 1) return;
        // With the chosen steel and two others listed, the place is 2, that of the last one so
        // far. Only the first line that gets here counts.
        FLoculAlesului = int(FOteluri.size()) - 1;
        FAlesulAsteapta = false;
    }

    // The steel of the running line, which picks its ">DXF(" marker by that index.
    TCodOtelDXF OtelulLiniei(const QString& cod, int marcaj, double ajustare) const {
        TCodOtelDXF otel;
        otel.Cod = cod;
        // The adjustment given by a function and the one in the line's length marker add up.
        otel.AjustareLungime = ajustare + CitesteMarcajLEN(L.ILinieFunctie).Valoare;
        otel.FunctieDXF = FunctieDXF(L, L.ILinieFunctie, marcaj, cod);
        // The parent's functions follow the steel's own after a bar: "f" under a parent with "g"
        // becomes "f|g".
        if (!FCerere.FunctiiDXFParinte.isEmpty()) otel.FunctieDXF += u'|' + FCerere.FunctiiDXFParinte;
        return otel;
    }

    // Appends the steel, then the steels of its own link text.
    void Adauga(TCodOtelDXF otel) {
        if (FOteluri.size() >= MaximOteluri || EsteStramos(otel.Cod, otel.IndexParinte)) return;
        // The search moves the table to the steel's row. A steel without a row is still listed,
        // but with its code and line data alone and without steels below it.
        const bool areRand = CautaCheia(L.ITable, {otel.Cod});
        if (areRand) CitesteRandul(otel, *L.ITable);
        // Pushed before its link text is read, because the steels below refer to it by index and
        // EsteStramos looks for its code in the list. Indexes are used since the vector may move
        // its elements as it grows.
        FOteluri.push_back(otel);
        if (!areRand) return;
        L.IApelant = otel.Cod;
        Citeste(L.TextLegaturiRand(*L.ITable), otel.EsteOtelAles, int(FOteluri.size()) - 1);
    }

    // A steel that leads back to itself is listed once; the consumption reports it.
    bool EsteStramos(const QString& cod, int parinte) const {
        // Climbs the chain of parents only, so one steel may still be listed under two different
        // parents.
        for (; parinte >= 0; parinte = FOteluri[size_t(parinte)].IndexParinte)
            if (FOteluri[size_t(parinte)].Cod == cod) return true;
        return false;
    }

    // The chosen steel, listed first, takes the place of the line "OtelAles".
    void MutaAlesul() {
        // With the place 2, the list A B C D becomes B C A D. Parent indexes follow: 0 becomes 2,
        // 1 becomes 0, 2 becomes 1, while 3 and -1 stay.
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
    // A function that runs during the listing may ask for the steels again; it gets an empty list
    // instead of an endless recursion.
    if (FCoduriOtelDinProfil_DejaApelat) return {};
    const QScopedValueRollback inCurs(FCoduriOtelDinProfil_DejaApelat, true);
    TProfilDeLegat element = Cerere.Element;
    // The listing walks through this table, so the caller's row is kept and put back at the end.
    const TPastreazaVedere randul(*element.Table);
    const TContextPropriu context(*this, TContextPropriu::ValoriProprii);
    element.TableCulori = TabLeg.cdsCulori; // those in use
    element.NrBuc = 1;
    // Read while the table still stands on the profile's row.
    element.swAreArmaturiOptionale = AreArmaturi(*element.Table);
    PuneProfilulCitit(element, nullptr, {});
    // With no nodes, error and blocking messages of steel functions are not told here;
    // TrimiteMesajele relies on this.
    INod = INodWarn = nullptr;
    return TListaOteluri(*this, Cerere).Oteluri();
}
