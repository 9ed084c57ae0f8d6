// A short code after an accepted one is a location, unless it is a user's badge or a package's label; every other code is a
// product or a package, and replaces the one that waited.
#include "production/mobileserver/InregProdFinit.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "containers/NVTrsStringsV2.h"
#include "platform/base/TextRules.h"
#include "platform/sql/SqlQuery.h"
#include "production/clientcore/ParoleUtilizatori.h"

namespace GestMobSrv {
namespace {

// While an accepted scan waits, 11 characters can be a location and 12 start a new product; a
// default location is held to the same limit.
constexpr int LungimeCodProdus = 12; // locations are shorter

// An empty list admits everything; an empty entry nothing.
template <class TPotrivire>
bool ListaAdmite(const TStringList& lista, TPotrivire potrivire) {
    for (const QString& intrare : lista)
        if (const QStringView text = TrimText(intrare); !text.isEmpty() && potrivire(text)) return true;
    // A list with only blank entries is not empty, so it admits nothing.
    return lista.IsEmpty();
}

} // namespace

// The three entries share the waiting code and the default location. The kind is not stored with
// them: a location scan looks the waiting code up under its own kind, so both scans must come
// through the same entry.
TRaspuns TTalvikClientInregProdFinit::PrelucreazaCodBare(const QString& sBC) { return Scaneaza(TFel::Produs, sBC); }
TRaspuns TTalvikClientInregProdFinit::PrelucreazaCodBareRame(const QString& sBC) { return Scaneaza(TFel::Rama, sBC); }
TRaspuns TTalvikClientInregProdFinit::PrelucreazaCodBareProfileUnice(const QString& sBC) {
    return Scaneaza(TFel::ProfilUnic, sBC);
}

TRaspuns TTalvikClientInregProdFinit::SeteazaLocatiePrestabilita(const QString& sBC) {
    // Forgets the old location first, so that each refusal below leaves none. The red answer is
    // set in advance for a badge or a package's label, which simply return.
    Reseteaza();
    TRaspuns raspuns{FdmTalvikC.TS().rsCodBareNegasit, cmRosu};
    const auto eroare = EroareaScanarii(FdmTalvikC, [&] {
        if (sBC.isEmpty()) return raspuns.Spune(FdmTalvikC.TS().rsLocatieVida, cmRosu);
        if (sBC.size() >= LungimeCodProdus) return raspuns.Spune(FdmTalvikC.TS().rsLocatieMaiMareDe12, cmRosu);
        CereOperator(FdmTalvikC);
        if (EsteCodLogin(*FdmTalvikC.uqUser, sBC) || EsteEtichetaPachet(sBC)) return;
        FBCLocatiePrestabilita = sBC;
        raspuns.Spune(u"OK"_s, cmVerde);
    });
    if (eroare) raspuns.Spune(*eroare, cmRosu);
    return raspuns;
}

void TTalvikClientInregProdFinit::Reseteaza() {
    FBCGasitAnterior.clear();
    FBCLocatiePrestabilita.clear();
}

TRaspuns TTalvikClientInregProdFinit::Scaneaza(TFel fel, const QString& sBC) {
    TRaspuns raspuns;
    const auto eroare = EroareaScanarii(FdmTalvikC, [&] {
        CereOperator(FdmTalvikC);
        if (!FBCGasitAnterior.isEmpty() && sBC.size() < LungimeCodProdus && !EsteEtichetaPachet(sBC) &&
            !EsteCodLogin(*FdmTalvikC.uqUser, sBC))
            return ScaneazaLocatie(fel, sBC, raspuns);
        ScaneazaProdus(fel, sBC, raspuns);
        if (FBCGasitAnterior.isEmpty() || FBCLocatiePrestabilita.isEmpty()) return;
        // With a default location one scan does both steps, and the answer must speak of the
        // second alone.
        raspuns = {};
        ScaneazaLocatie(fel, FBCLocatiePrestabilita, raspuns);
    });
    if (eroare) raspuns.Spune(*eroare, cmRosu);
    return raspuns;
}

TTalvikClientInregProdFinit::TElement TTalvikClientInregProdFinit::Cauta(TFel fel, const QString& cod) {
    TDataModuleTalvikClient& dm = FdmTalvikC;
    // The product search runs for all kinds. Date points into the data module's queries and is
    // good only until the next search.
    const TCautareProdus cautare = CautaProdus(dm, cod);
    if (fel == TFel::Produs)
        return cautare == TCautareProdus::Gasit ? TElement{dm.uqFerAccTerm.get(), RandProdus(dm)}
                                                : TElement{.Refuz = MesajRefuz(dm, cautare)};
    // For a profile or a ring the product only has to be known: one that is refused as a product
    // still leads to the second search.
    if (cautare != TCautareProdus::Negasit) {
        if (fel == TFel::ProfilUnic && dm.CautaProfileUnice())
            return {dm.uqProfileUnice.get(), ConditieProfileUniceDinProfile(dm)};
        if (fel == TFel::Rama && dm.CautaRame(false)) return {dm.uqRame.get(), ConditieRameDinProfile(dm)};
    }
    return {.Refuz = dm.TS().rsCodBareNegasit};
}

void TTalvikClientInregProdFinit::ScaneazaProdus(TFel fel, const QString& sBC, TRaspuns& raspuns) {
    if (EsteCodPachet(sBC)) {
        // Taken without a look into the database; whether the package holds anything shows when
        // its rows are written at the location.
        FBCGasitAnterior = sBC;
        return raspuns.Spune(sBC, cmCyan);
    }
    FBCGasitAnterior.clear(); // a location that follows an error is not meant for the element before
    if (fel == TFel::Produs) FdmTalvikC.AlegePostulGestMobSrv();
    const TElement element = Cauta(fel, sBC);
    if (!element.Date) return raspuns.Spune(element.Refuz, cmRosu);

    FBCGasitAnterior = sBC; // also after a red warning the element waits for its location
    raspuns.Numeste(*element.Date);
    // Only products are asked for an unfinished post, and that warning hides the one for a defect.
    if (const auto post = fel == TFel::Produs ? PostNerealizat(FdmTalvikC, *element.Date) : std::nullopt)
        raspuns.Spune(FormateazaMesaj(FdmTalvikC.TS().rsXNerealizat, {*post}), cmRosu);
    else if (EsteDefect(*element.Date))
        raspuns.Spune(FdmTalvikC.TS().rsProdusulEsteDefect, cmRosu);
    else
        raspuns.Spune(sBC, cmCyan);
}

void TTalvikClientInregProdFinit::ScaneazaLocatie(TFel fel, QString locatie, TRaspuns& raspuns) {
    const TNVTrsStringsV2& ts = FdmTalvikC.TS();
    if (locatie.isEmpty()) {
        raspuns.Spune(ts.rsLocatieVida, cmRosu);
    } else if (!PrefixLocatieValid(locatie) && !SufixLocatieValid(locatie)) {
        // Reached only when both tests fail: a fitting prefix or suffix is enough, and one empty
        // list lets every location pass.
        raspuns.Spune(FormateazaMesaj(ts.rsPrefixSauSufixInvalidPentruLocatiaX, {locatie}), cmRosu);
    } else {
        // Cut off only after the check, so the configured prefixes must fit the text as scanned:
        // "LOCA12" is tested whole and stored as "A12".
        if (const QString marca = u"LOC"_s; locatie.startsWith(marca, Qt::CaseInsensitive))
            locatie.remove(0, marca.size());
        if (EsteCodPachet(FBCGasitAnterior))
            PunePachetul(fel, locatie, raspuns);
        else
            PuneElementul(fel, locatie, raspuns);
    }
    // Success or refusal, the scan is used up. A thrown error skips this line, and the element
    // goes on waiting for a location.
    FBCGasitAnterior.clear();
}

void TTalvikClientInregProdFinit::PunePachetul(TFel fel, const QString& locatie, TRaspuns& raspuns) {
    if (fel == TFel::ProfilUnic) throw EMesajUtilizator(u"Nu se pot crea pachete pentru profile"_s);
    if (fel == TFel::Rama) throw EMesajUtilizator(u"Nu se pot crea pachete pentru cadre"_s);
    if (ScrieInToate(FdmTalvikC, RandurilePachetului(FdmTalvikC, FBCGasitAnterior), InLocatie(FdmTalvikC, locatie)) > 0)
        raspuns.Spune(TextOK(FBCGasitAnterior), cmVerde);
    else
        raspuns.Spune(FdmTalvikC.TS().rsCodBareNegasit, cmRosu);
}

void TTalvikClientInregProdFinit::PuneElementul(TFel fel, const QString& locatie, TRaspuns& raspuns) {
    // Looked up again: other methods of this session may have moved the data module on since the first scan.
    const TElement element = Cauta(fel, FBCGasitAnterior);
    if (!element.Date) return raspuns.Spune(element.Refuz, cmRosu);
    raspuns.Numeste(*element.Date);
    Tranzactie(FdmTalvikC, [&] {
        const auto rand = BlocheazaRandul(FdmTalvikC, element.Rand);
        // Compared with the locked row, not with the search result, since another device may have
        // moved it meanwhile; nothing is written.
        if (ValoareCampText(*rand, u"Locatie"_s) == locatie)
            return raspuns.Spune(FdmTalvikC.TS().rsDejaInLocatie, cmRosu);
        TAtribuiri atribuiri = InLocatie(FdmTalvikC, locatie, *rand);
        // Put away singly, a product leaves its package.
        if (fel == TFel::Produs) atribuiri.Si(u"Pachet"_s, u""_s);
        Scrie(FdmTalvikC, element.Rand, atribuiri);
        if (fel == TFel::Produs) FdmTalvikC.VerificaCodBare_FiindLogat_NrPostGestMobSrv(FBCGasitAnterior);
        raspuns.Spune(TextOK(raspuns.Obj), cmVerde);
    });
}

// With a default location the operator scans once and must see what was placed; otherwise the
// first scan has already shown it.
QString TTalvikClientInregProdFinit::TextOK(const QString& denumire) const {
    return FBCLocatiePrestabilita.isEmpty() ? u"OK"_s : denumire + RandNou + u"OK"_s;
}

bool TTalvikClientInregProdFinit::PrefixLocatieValid(const QString& cod) const {
    // Upper and lower case count here, unlike for the mark LOC.
    return ListaAdmite(FdmTalvikC.NVConn().Setari.PrefixeLocatii,
                       [&](QStringView text) { return cod.startsWith(text); });
}

bool TTalvikClientInregProdFinit::SufixLocatieValid(const QString& cod) const {
    return ListaAdmite(FdmTalvikC.NVConn().Setari.SufixeLocatii, [&](QStringView text) { return cod.endsWith(text); });
}

} // namespace GestMobSrv
