// The element codes of an order. Everything that gets a bar code in the plant has one, unique among the orders of its
// offer; an element of n pieces owns its code and the n - 1 codes after it. 0 means that it has none yet.
//
// Copies of an offer are numbered apart from it, and before production begins an order may be numbered anew. So an element
// also gets an identifier with its first code (TComandaCFU::FIDElemente), by which it is found again in a copy whatever its
// code is there. Older releases drop the identifiers when they save; in their files elements are found by what else they
// show (PotrivireCopie.h).
#include "KSComponents/text/IDUnic.h"
#include "KSComponents/text/Numere.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/engine/DateNVTalvikIntf.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/engine/offers/PotrivireCopie.h"
#include "design/engine/offers/Salvare.h"
#include "design/localdb/DateLoc.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/accessories/ProfileSup4Laturi.h"
#include "design/model/accessories/ProfileSupPeLaturi.h"
#include "design/model/panel/Panou.h"
#include "design/orders/ComandaCFU.h"

#include <climits>
#include <ranges>
#include <set>

namespace {

constexpr int UltimulCodScurt = 999; // codes stay below this whenever the order is small enough

QSize InMilimetri(double latime, double inaltime) { return {RoundSigur(latime), RoundSigur(inaltime)}; }

void Aduna(TElementeCodate& elemente, TAccesorii& accesorii) {
    for (TAccesoriu& accesoriu : accesorii.FAccesorii)
        elemente.push_back({&accesoriu.CodUnicElement,
                            std::max(accesoriu.NrBucIntegerDinCantitate(), 0),
                            nullptr,
                            accesoriu.Denumire,
                            false,
                            {InMilimetri(accesoriu.X, accesoriu.Y)}});
}

void PuneDatelePozitiei(TElementeCodate& elemente, size_t deLa, const TObjComanda& pozitie, QSize marime) {
    for (size_t i = deLa; i < elemente.size(); ++i) {
        if (elemente[i].Creat.IsZero()) elemente[i].Creat = pozitie.FDateCreare.Data;
        if (!elemente[i].Marimi.Pozitie.isValid()) elemente[i].Marimi.Pozitie = marime;
    }
}

void Aduna(TElementeCodate& elemente, TFereastraUsa& fer) {
    const size_t primul = elemente.size();
    const int bucati = std::max(fer.NrBucatiTotal(), 0);
    elemente.push_back({&fer.StocatFerUsa().FCodUnicElement, bucati, &fer});
    for (TProfilSupLatura* adaus : fer.FPrSup->ProfileSupLaturi())
        elemente.push_back({&adaus->FProfil.CodUnicElement, bucati, &fer, adaus->FProfil.Cod});
    TProfileSup4Laturi& vechi = *fer.FProfileSupOLD;
    for (TProfileSup* latura : {&vechi.FSt, &vechi.FDr, &vechi.FSus, &vechi.FJos})
        for (TProfilSup& adaus : latura->FProfile)
            elemente.push_back({&adaus.CodUnicElement, bucati, &fer, adaus.Cod, fer.EsteFormaNereg()});
    Aduna(elemente, *fer.FAccesorii);
    PuneDatelePozitiei(elemente, primul, fer, InMilimetri(fer.Width(), fer.Height()));
}

void Aduna(TElementeCodate& elemente, TPanou& panou) {
    const size_t primul = elemente.size();
    const int bucati = std::max(panou.NrBucati(), 0);
    for (TFereastraUsa* membru : panou.ListaFerUsi()) Aduna(elemente, *membru);
    for (const auto& legatura : panou.FProfileLegatura)
        elemente.push_back({&legatura->PProfil()->CodUnicElement, bucati, &panou, legatura->PProfil()->Cod});
    for (TProfilSupLatura* adaus : panou.FPrSup->ProfileSupLaturi())
        elemente.push_back({&adaus->FProfil.CodUnicElement, bucati, &panou, adaus->FProfil.Cod});
    Aduna(elemente, *panou.FAccesorii);
    const TDimensiuniFerUsi marime = panou.DeterminaDimensiuniDoarCuFerUsi(); // Width() would move the pieces
    PuneDatelePozitiei(elemente, primul, panou, InMilimetri(marime.X, marime.Y));
}

// Returns all elements in the order in which they are numbered.
TElementeCodate Elemente(TComandaCFU& comanda) {
    TElementeCodate elemente;
    const std::vector<TObjComanda*> pozitii = comanda.ListaObjComanda();
    for (TObjComanda* pozitie : pozitii)
        if (auto* fer = dynamic_cast<TFereastraUsa*>(pozitie)) Aduna(elemente, *fer);
    for (TObjComanda* pozitie : pozitii)
        if (auto* panou = dynamic_cast<TPanou*>(pozitie)) Aduna(elemente, *panou);
    Aduna(elemente, *comanda.FAccesorii);
    for (TElementCodat& element : elemente) element.ID = comanda.FIDElemente.value(*element.Cod);
    return elemente;
}

int InLimite(qint64 numar) { return int(std::min<qint64>(numar, INT_MAX)); } // codes may come from any file

// Gives codes from "liber" on to the elements without one, which makes no consumption due. Returns the next free code.
int Numeroteaza(TComandaCFU& comanda, int liber) {
    for (const TElementCodat& element : Elemente(comanda)) {
        if (*element.Cod != 0 || element.Bucati == 0) continue;
        *element.Cod = liber;
        liber = InLimite(element.DupaUltimulCod());
        if (element.Pozitie) element.Pozitie->MarcheazaModificat();
    }
    return liber;
}

// Stores the identifiers of the elements under the codes that these have by now. Elements that shared a code also shared its
// identifier; the first of them keeps it.
void PuneID(TComandaCFU& comanda, const TElementeCodate& elemente) {
    comanda.FIDElemente.clear();
    std::set<QString> folositi;
    for (const TElementCodat& element : elemente)
        if (*element.Cod > 0 && !element.ID.isEmpty() && folositi.insert(element.ID).second)
            comanda.FIDElemente[*element.Cod] = element.ID;
}

} // namespace

TCoduriLibere TFunctiiNV::CodUnicElement_CFU_Liber(TComandaCFU& comanda) {
    TCoduriLibere coduri{std::max(comanda.FCodUnicElementLiber, 1), 0};
    for (const TElementCodat& element : Elemente(comanda)) {
        if (*element.Cod > 0 && element.Bucati > 0)
            coduri.CodLiber = std::max(coduri.CodLiber, InLimite(element.DupaUltimulCod()));
        coduri.NecesarTotal = InLimite(qint64(coduri.NecesarTotal) + element.Bucati);
    }
    comanda.FCodUnicElementLiber = coduri.CodLiber;
    return coduri;
}

bool TFunctiiNV::CodUnicElementSeSuprapun(TComandaCFU& cfu) {
    TElementeCodate elemente = Elemente(cfu);
    std::erase_if(elemente, [](const TElementCodat& e) { return *e.Cod <= 0 || e.Bucati == 0 || e.CopieVeche; });
    std::ranges::sort(elemente, {}, [](const TElementCodat& e) { return *e.Cod; });
    const auto seSuprapun = [](const TElementCodat& a, const TElementCodat& b) { return a.DupaUltimulCod() > *b.Cod; };
    return std::ranges::adjacent_find(elemente, seSuprapun) != elemente.end();
}

void TFunctiiNV::ReseteazaCodUnicElement(TComandaCFU& comanda) {
    comanda.SetswReConsum(true);
    comanda.FCodUnicElementLiber = 0;
    for (const TElementCodat& element : Elemente(comanda)) *element.Cod = 0;
}

bool TFunctiiNV::CodUnicElementPoateFiResetat(const QString& idUnicOferta) {
    if (FNVEng->DateNVTalvik() && FNVEng->DateNVTalvik()->OfertaExista(idUnicOferta)) return false;
    return !FDateLoc || !OfertaEsteInLucruSauExecutata(idUnicOferta);
}

bool TFunctiiNV::GenereazaCodUnicElement(TComandaCFU& comanda, bool refaceDacaSeSuprapun) {
    const TCoduriLibere inainte = CodUnicElement_CFU_Liber(comanda);
    comanda.FCodUnicElementLiber = Numeroteaza(comanda, inainte.CodLiber);

    // Identifiers that come with an order's first codes are made from these codes: a copy from before them gets the same ones.
    // What gets a code later is new in this file only, and so is its identifier. An order whose codes were reset still has
    // identifiers, which tells that its codes are not the first.
    const bool primele = inainte.CodLiber == 1 && comanda.FIDElemente.isEmpty();
    TElementeCodate elemente = Elemente(comanda);
    for (TElementCodat& element : elemente)
        if (*element.Cod >= inainte.CodLiber) element.ID = primele ? DupaCod(element) : GenereazaIDUnic();

    const bool preaMari = comanda.FCodUnicElementLiber > UltimulCodScurt && inainte.NecesarTotal <= UltimulCodScurt;
    const bool deLaInceput = (preaMari || (refaceDacaSeSuprapun && CodUnicElementSeSuprapun(comanda))) &&
                             CodUnicElementPoateFiResetat(comanda.FIDUnicOferta);
    if (deLaInceput) {
        ReseteazaCodUnicElement(comanda);
        comanda.FCodUnicElementLiber = Numeroteaza(comanda, 1);
    }
    PuneID(comanda, elemente);
    return deLaInceput || comanda.FCodUnicElementLiber != inainte.CodLiber;
}

// ---- In production ----

namespace {

// Returns the offer as it is stored; null when there is none.
std::unique_ptr<TComandaCFU> DeschideOfertaSalvata(TNVEngine& engine, const QString& idUnicOferta) {
    TFunctiiNV& functii = *engine.FunctiiNV();
    const QString tabel = functii.OfertaEsteInListaDeOferte(idUnicOferta);
    const QByteArray fisier = tabel.isEmpty() ? QByteArray() : FisierulOfertei(*engine.DateLoc(), tabel, idUnicOferta);
    if (fisier.isEmpty()) return nullptr;
    return functii.DeschideFisierDinStream(fisier, TDateLoc::DataTabelOferteDinNume(tabel), tlOferte, nullptr);
}

void Adauga(TCoduriFolosite& coduri, TComandaCFU& comanda) {
    coduri.Adauga(Elemente(comanda), comanda.FFunctiiNV->CodUnicElement_CFU_Liber(comanda).CodLiber);
}

// Returns the codes of all other files of the order's offer: the offer's own, and those of its orders.
TCoduriFolosite CoduriInCelelalteFisiere(const TComandaCFU& comanda) {
    TNVEngine& engine = *comanda.FNVEng;
    TFunctiiNV& functii = *engine.FunctiiNV();
    TDateLoc& dateLoc = *engine.DateLoc();
    TCoduriFolosite coduri;
    const auto numara = [&](const std::unique_ptr<TComandaCFU>& fisier) {
        if (fisier) Adauga(coduri, *fisier);
    };
    for (const QString& tabel : TabeleleComenzilor(dateLoc)) {
        const bool inLucru = tabel == u"Comenzi";
        TSqlQuery comenzi(&dateLoc.ucDL);
        comenzi.Open(u"SELECT CodUnic FROM "_s + tabel + u" WHERE IDUnicOferta=:ID"_s,
                     {u"ID"_s, dateLoc.ValoareParamIDUnicOferta(comanda.FIDUnicOferta)});
        for (comenzi.First(); !comenzi.Eof(); comenzi.Next()) {
            const int codUnic = comenzi.Fields(0).AsInteger();
            if (!inLucru)
                numara(functii.DeschideFisierComandaEx(TDateLoc::NumeTabelComenziEx2DinComenziEx(tabel), codUnic));
            else if (!comanda.DeschisDinListaDeComenzi() || codUnic != comanda.FCodUnic)
                numara(functii.DeschideFisierComanda(codUnic));
        }
    }
    if (comanda.DeschisDinListaDeComenzi()) numara(DeschideOfertaSalvata(engine, comanda.FIDUnicOferta));
    return coduri;
}

// Others who save a part of the offer wait until the running transaction ends.
void VerificaCelelalteCoduri(const TComandaCFU& comanda, const TCoduriFolosite& asteptate, const QString& tabelOferte) {
    if (!tabelOferte.isEmpty()) TineOferta(*comanda.FNVEng->DateLoc(), tabelOferte, comanda.FIDUnicOferta);
    if (!CoduriInCelelalteFisiere(comanda).AreAceleasiCoduri(asteptate))
        throw EMesajUtilizator(comanda.FRS->rsAltUtilizatorAModificatOferta);
}

// Gives codes from "liber" on to those of the order's elements that have lost theirs.
void NumeroteazaDeLa(TComandaCFU& comanda, const TElementeCodate& elemente, int liber) {
    comanda.FCodUnicElementLiber = liber;
    comanda.FCodUnicElementLiber = Numeroteaza(comanda, comanda.FFunctiiNV->CodUnicElement_CFU_Liber(comanda).CodLiber);
    PuneID(comanda, elemente);
    comanda.SetswReConsum(true); // its rows name elements by their codes
}

// Gives the copy's elements the codes that they have in its offer, or in an order that has what the offer has lost since.
// What is new in the copy got its code elsewhere, where nobody knew which codes are given here; it gets another one. Returns
// false when no file tells which codes they have.
bool PreiaCodurile(TComandaCFU& copie, TComandaCFU& oferta, const TCoduriFolosite& aleOfertei, int liberInProductie) {
    const auto elementeCuCod = [](TComandaCFU& comanda) {
        TElementeCodate elemente = Elemente(comanda);
        std::erase_if(elemente, [](const TElementCodat& e) { return *e.Cod <= 0; });
        return elemente;
    };
    TElementeCodate elemente = elementeCuCod(copie);
    const auto coduri = CodurileInOferta(elemente, elementeCuCod(oferta), aleOfertei, liberInProductie);
    if (!coduri) return false;
    bool schimbate = false;
    for (TElementCodat& element : elemente) {
        const int cod = coduri->at(DupaCod(element));
        const std::map<int, QString>& asemenea = aleOfertei.CeleCa(element);
        if (element.ID.isEmpty())
            if (const auto gasit = asemenea.find(cod); gasit != asemenea.end()) element.ID = gasit->second;
        if (cod == *element.Cod) continue;
        *element.Cod = cod;
        schimbate = true;
    }
    if (schimbate)
        NumeroteazaDeLa(copie, elemente, aleOfertei.Liber);
    else
        PuneID(copie, elemente);
    copie.FCodUnicElementLiber = std::max(copie.FCodUnicElementLiber, aleOfertei.Liber);
    return true;
}

} // namespace

TCoduriLaSalvare GenereazaCoduriLaSalvare(TComandaCFU& comanda, bool esteCopie) {
    esteCopie |= comanda.DeschisDinListaDeOferte() && comanda.FNrOfertaVeche > 0; // an older version of the offer
    const TNVTrsStringsV2& mesaje = *comanda.FRS;
    const TCoduriLaSalvare faraVerificare, coduriOcupate{mesaje.rsOfertaEsteInProductieCoduriOcupate};
    TNVEngine& engine = *comanda.FNVEng;
    TFunctiiNV& functii = *engine.FunctiiNV();
    functii.GenereazaCodUnicElement(comanda, true);
    const bool peServer = esteCopie || comanda.RetinutPeserver();
    if (!engine.DateLoc() || !peServer || functii.CodUnicElementPoateFiResetat(comanda.FIDUnicOferta))
        return faraVerificare;
    const auto salvata = comanda.DeschisDinListaDeComenzi() ? functii.DeschideFisierComanda(comanda.FCodUnic)
                                                            : DeschideOfertaSalvata(engine, comanda.FIDUnicOferta);
    if (!salvata) return faraVerificare; // a new half of a split order has the codes of the whole

    const auto areSuprapuneriNoi = [&] { // an old overlap stays as it is
        return functii.CodUnicElementSeSuprapun(comanda) && !functii.CodUnicElementSeSuprapun(*salvata);
    };
    TCoduriFolosite vechi, altele;
    Adauga(vechi, *salvata);
    if (esteCopie) {
        altele = CoduriInCelelalteFisiere(comanda);
        vechi.Adauga(altele);
        if (!PreiaCodurile(comanda, *salvata, vechi, altele.Liber))
            return {mesaje.rsOfertaEsteInProductieCoduriNesigure};
        if (areSuprapuneriNoi()) return coduriOcupate;
    }
    const TElementeCodate elemente = Elemente(comanda);
    const auto areBucatiNoi = [&](const TElementCodat& e) { return *e.Cod > 0 && e.Bucati > vechi.BucatileLui(e); };
    if (std::ranges::none_of(elemente, areBucatiNoi)) return faraVerificare;

    if (!esteCopie) altele = CoduriInCelelalteFisiere(comanda);
    const auto iaCoduriStraine = [&](const TElementCodat& e) {
        const int bucatiVechi = vechi.BucatileLui(e);
        return bucatiVechi > 0 && areBucatiNoi(e) &&
               altele.AreVreunulDin(*e.Cod + bucatiVechi, int(e.DupaUltimulCod()));
    };
    if (std::ranges::any_of(elemente, iaCoduriStraine)) return coduriOcupate;

    if (altele.Liber > vechi.Liber) { // what is new here must not take the codes of what is new there
        for (const TElementCodat& element : elemente)
            if (*element.Cod > 0 && vechi.BucatileLui(element) == 0) *element.Cod = 0;
        NumeroteazaDeLa(comanda, elemente, altele.Liber);
    }
    if (areSuprapuneriNoi()) return coduriOcupate;
    return {{}, [&comanda, altele, tabelOferte = functii.OfertaEsteInListaDeOferte(comanda.FIDUnicOferta)] {
                VerificaCelelalteCoduri(comanda, altele, tabelOferte);
            }};
}
