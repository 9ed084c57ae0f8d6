// Finds the bars, hardware pieces and blockers that meet a profile.
#include "design/calculation/cutting/LegaturiT.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/text/Conversii.h"
#include "KSComponents/text/Numere.h"
#include "design/calculation/cutting/RanduriFeronerie.h"
#include "design/definitions/engine/FunctiiNVIntf.h"
#include "design/model/opening/Ochi.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/window/FereastraUsa.h"
#include "design/orders/ComandaCFU.h"

namespace {

// Differences up to this size count as zero, so rounding noise does not produce a link at the very
// end of a piece.
constexpr double Nimic = 1e-10;

// Returns how far a point on the side's line lies from the end of the cut piece; nothing at and beyond that end.
std::optional<double> CotaPePiesa(TKSPointD punct, TKSPointD start, TKSPointD capat, double distanta) {
    const double panaLaCapat = DistantaPuncte(capat, punct);
    // The product is positive when both ends of the side lie in the same direction from the point,
    // which means the point is outside them. With ends at 0 and 100 and a distance of 10, a point
    // at 30 gives 10 + 70 = 80, one at 104 gives 10 - 4 = 6, and one at 112 gives nothing.
    const bool inAfaraLaturii =
        (capat.X - punct.X) * (start.X - punct.X) + (capat.Y - punct.Y) * (start.Y - punct.Y) > 0;
    if (inAfaraLaturii) return distanta - panaLaCapat > Nimic ? std::optional(distanta - panaLaCapat) : std::nullopt;
    return panaLaCapat > Nimic ? std::optional(distanta + panaLaCapat) : std::nullopt;
}

// Collects pointers into the shapes of the openings, so the list is valid only while those shapes
// stay unchanged. An opening without a shape adds no bars itself, but its children are still
// searched.
void AdunaBandourile(const TOchi& ochi, std::vector<const TImpartLat*>& bandouri) {
    if (ochi.FFormaNereg)
        for (const TImpartLat& bandou : ochi.FFormaNereg->FDimImpartLat) bandouri.push_back(&bandou);
    for (const auto& copil : ochi.FOchiuri) AdunaBandourile(*copil, bandouri);
}

// Returns the opening whose hardware may lie on a profile that bounds this one; null when there is none.
TOchi* OchiCuFeronerie(TOchi& ochi, bool peToc) {
    TOchi* cuCcv = &ochi;
    // For a frame profile the opening itself must carry the hardware. For a sash profile it is the
    // opening that holds the ring around the glass, so one level up.
    if (!peToc) cuCcv = ochi.RamaInCareEste() ? ochi.RamaInCareEste()->FParinteOchi : nullptr;
    return cuCcv && cuCcv->EOchiCuCcv() ? cuCcv : nullptr;
}

bool BlocatorAfisat(const TOchi& ochi, const QString& cod) {
    const TComandaCFU* comanda = ochi.ParinteComanda();
    TDataSet* detalii = comanda ? comanda->FDetaliiBlocatori.get() : nullptr;
    // Locate moves the table to the blocker, and the flag is read from that row, so the order of
    // the conditions matters. Without an order or its table, no blocker is shown.
    return detalii && detalii->Locate(u"Cod"_s, cod) && CitesteCampBool(*detalii, u"AfisCotaInDeb"_s, false);
}

void AdaugaFeroneriaOchiului(TArrayOfLegT& lista, TOchi& ochi, const TLatura& latura, bool peToc, double distanta) {
    const TPozitieProfilSDSJ pozitie = latura.PozitieProfil();
    // The point of a piece may lie off the profile, so it is first projected onto the side's line
    // and then measured from P2. These links are entered at a fixed angle of 90.
    const auto adauga = [&](const QString& cod, TTipLegT tip, TKSPointD punct) {
        const double cota =
            distanta + DistantaPuncte(latura.P2(), ProiectiePunctPeDreapta(punct, latura.EcuatieDr(cp0)));
        InsereazaLegT(lista, {cota, cota + latura.FProfil.C_BuzaBaza, 90, cod, tip});
    };
    for (const TRandFeronerie& rand : RanduriFeronerie(ochi.cdsSetFerOchiActiv())) {
        // A row counts only if it is marked for display, lies on the same part, belongs to a leaf
        // of the same active or inactive state, and falls on this side.
        if (rand.AfisCotaInDeb && rand.PeToc == peToc && rand.CanatInactiv == ochi.Inactiv() &&
            ochi.FParinteFereastraUsa->FFunctiiNV->PozitieLaturaDupaCampulLaturaFero(rand.Latura, ochi) == pozitie)
            adauga(rand.Cod, tltPiesaFero, {rand.PunctX, rand.PunctY});
        // Blockers are taken for frame profiles only. This stands apart from the test above
        // because a row whose own piece is not shown may still list blockers.
        if (!peToc) continue;
        for (const QString& blocator : rand.BlocList.split(u';', Qt::SkipEmptyParts)) {
            // A record "B1,2,150,300" is blocker B1 on side 2 at point 150, 300. Empty records are
            // skipped, so the first field exists, and value() gives an empty text for fields left
            // out.
            const QStringList valori = blocator.split(u','); // code, side, X, Y
            if (TextInIntreg(valori.value(1)) == int(pozitie) && BlocatorAfisat(ochi, valori[0]))
                adauga(valori[0], tltBlocator, {TextPunctInFloat(valori.value(2)), TextPunctInFloat(valori.value(3))});
        }
    }
}

} // namespace

// The list must already be sorted by Cota, and stays so. A link with the same Cota and angle as
// the first one at that place is dropped, so the earlier one keeps its code and type; with another
// angle it is inserted in front.
void InsereazaLegT(TArrayOfLegT& Lista, const TLegT& Legatura) {
    const auto loc = std::ranges::lower_bound(Lista, Legatura.Cota, {}, &TLegT::Cota);
    if (loc == Lista.end() || loc->Cota != Legatura.Cota || loc->Unghi != Legatura.Unghi) Lista.insert(loc, Legatura);
}

TArrayOfLegT LegTBandouri(const TOchi& Ochi, const TLatura& Latura, TKSPointD Start, TKSPointD Capat, double Distanta) {
    const IFunctiiNV& functii = *Ochi.FParinteFereastraUsa->FFunctiiNV;
    // On profiles that RO_ProfilCcv accepts no lip is added, so both dimensions of the link are
    // equal.
    const double buza = functii.RO_ProfilCcv(Latura.FProfil.TipProfil) ? 0 : Latura.FProfil.C_BuzaBaza;
    std::vector<const TImpartLat*> bandouri;
    AdunaBandourile(Ochi, bandouri);

    TArrayOfLegT lista;
    for (const TImpartLat* bandou : bandouri) {
        if (!functii.RO_ProfilT(bandou->Profil.TipProfil)) continue;
        // Either end of a bar may meet the side, so both are tried, each with the opposite end
        // giving the direction for the angle.
        for (const auto& [punct, celalalt] : {std::pair(bandou->P1(), bandou->P2()), {bandou->P2(), bandou->P1()}}) {
            // An end counts as touching when it is less than 1 from the line of the side. Whether
            // it also falls on the piece is decided by CotaPePiesa.
            if (DistantaPunctDreapta(punct, Latura.P1(), Latura.P2()) >= 1) continue;
            if (const auto cota = CotaPePiesa(punct, Start, Capat, Distanta))
                InsereazaLegT(lista, {*cota, *cota + buza, Unghi3Puncte(punct, celalalt, Capat), {}, tltBandou});
        }
    }
    return lista;
}

void AdaugaLegTFeronerie(TArrayOfLegT& Lista, const TOchi& Ochi, const TLatura& Latura, bool PeToc, double Distanta) {
    // Several panes along the profile can lead to the same opening with hardware, and its pieces
    // must be entered once.
    std::vector<TOchi*> vizitate;
    for (TOchi* vecin : Ochi.FParinteFereastraUsa->FOchiuri) {
        // Openings are matched by the profile's unique identifier, so those on either side of a
        // shared profile are found, not only Ochi.
        if (!vecin->FFormaNereg || !vecin->FFormaNereg->AreIDUnicProfil(Latura.FProfil.IDUnicProfil)) continue;
        TOchi* cuCcv = OchiCuFeronerie(*vecin, PeToc);
        if (!cuCcv || std::ranges::count(vizitate, cuCcv)) continue;
        vizitate.push_back(cuCcv);
        AdaugaFeroneriaOchiului(Lista, *cuCcv, Latura, PeToc, Distanta);
    }
}

// Links are separated by semicolons and their four fields by commas, with numbers rounded to two
// decimals. A bar has no code, so its entry ends in a comma; an empty list gives an empty text.
QString LegTInText(const TArrayOfLegT& Lista) {
    const auto numar = [](double valoare) { return FloatInText(RotunjesteLa(-2, valoare)); };
    QStringList legaturi;
    for (const TLegT& legatura : Lista)
        legaturi +=
            QStringList{numar(legatura.Cota), numar(legatura.CotaPlusBuza), numar(legatura.Unghi), legatura.Cod}.join(
                u',');
    return legaturi.join(u';');
}
