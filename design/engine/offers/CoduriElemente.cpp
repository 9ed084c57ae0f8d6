// The element codes of an order. Everything that gets a bar code in the plant has one, unique among the orders of its
// offer; an element of n pieces owns its code and the n - 1 codes after it. 0 means that it has none yet.
//
// Copies of an offer are numbered apart from it, and before production begins an order may be numbered anew. So an element
// also gets an identifier with its first code (TComandaCFU::FIDElemente), by which it is found again in a copy whatever its
// code is there. Older releases drop the identifiers when they save; in their files elements are known by Infatisare.
#include "KSComponents/text/Conversii.h"
#include "KSComponents/text/IDUnic.h"
#include "KSComponents/text/Numere.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/engine/DateNVTalvikIntf.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/engine/offers/Salvare.h"
#include "design/localdb/DateLoc.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/accessories/ProfileSup4Laturi.h"
#include "design/model/accessories/ProfileSupPeLaturi.h"
#include "design/model/panel/Panou.h"
#include "design/orders/ComandaCFU.h"

#include <climits>
#include <map>
#include <ranges>
#include <set>

namespace {

constexpr int UltimulCodScurt = 999; // codes stay below this whenever the order is small enough

struct TMarimi { // in whole mm
    QSize Accesoriu{}, Pozitie{};

    bool operator==(const TMarimi&) const = default;
};

struct TElementCodat {
    int* Cod;
    int Bucati;
    TObjComanda* Pozitie;    // that a new code marks as modified; null for an accessory
    QString Articol{};       // of an accessory or a profile
    bool CopieVeche = false; // of an additional profile that the outline holds too, with the same code
    TMarimi Marimi{};
    TDateTime Creat{}; // when its position was made; 0 for an accessory of the order
    QString ID{};      // see TComandaCFU::FIDElemente; empty when an older release has dropped it

    qint64 DupaUltimulCod() const { return qint64(*Cod) + Bucati; }
};
using TElementeCodate = std::vector<TElementCodat>;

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

// Returns what an element shows of itself in every file: when its position was made, and its article. Duplicates of one
// window have it in common, and accessories of one article on one position. Where identifiers are missing, two such elements
// with the same code count as one, even if one was added to the copy and the other to its offer: no file tells them apart.
QString Infatisare(const TElementCodat& element) {
    return u"%1 %2"_s.arg(DataOraInText(element.Creat), element.Articol);
}

// Returns the identifier that an element gets with its order's first codes. Copies that were made before these codes were
// given get the same ones.
QString DupaCod(const TElementCodat& element) { return u"%1 %2"_s.arg(*element.Cod).arg(Infatisare(element)); }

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

// The codes that an order and the other files of its offer have in use.
struct TCoduriFolosite {
    int Liber = 1;                                        // behind all codes ever given
    std::map<int, int> Bucati{};                          // of the elements, by code
    std::map<int, TMarimi> Marimi{};                      // the same way
    std::map<QString, int> CodDupaID{};                   // the codes, by identifier
    std::map<QString, std::map<int, QString>> Asemenea{}; // the identifiers, by Infatisare and code; empty for none

    void Adauga(TFunctiiNV& functii, TComandaCFU& comanda) {
        Liber = std::max(Liber, functii.CodUnicElement_CFU_Liber(comanda).CodLiber);
        for (const TElementCodat& element : Elemente(comanda)) {
            if (*element.Cod <= 0) continue;
            Bucati[*element.Cod] = std::max(Bucati[*element.Cod], element.Bucati);
            Marimi.insert({*element.Cod, element.Marimi});
            AdaugaID(Infatisare(element), *element.Cod, element.ID);
        }
    }
    void Adauga(const TCoduriFolosite& altele) {
        Liber = std::max(Liber, altele.Liber);
        for (const auto& [cod, bucati] : altele.Bucati) Bucati[cod] = std::max(Bucati[cod], bucati);
        Marimi.insert(altele.Marimi.begin(), altele.Marimi.end());
        for (const auto& [infatisare, elemente] : altele.Asemenea)
            for (const auto& [cod, id] : elemente) AdaugaID(infatisare, cod, id);
    }
    void AdaugaID(const QString& infatisare, int cod, const QString& id) {
        if (QString& cunoscut = Asemenea[infatisare][cod]; cunoscut.isEmpty()) cunoscut = id;
        if (!id.isEmpty()) CodDupaID.insert({id, cod});
    }
    // Returns the identifiers, by code, of the elements that look like this one.
    const std::map<int, QString>& CeleCa(const TElementCodat& element) const {
        static const std::map<int, QString> niciuna;
        const auto gasite = Asemenea.find(Infatisare(element));
        return gasite == Asemenea.end() ? niciuna : gasite->second;
    }
    int BucatileLui(const TElementCodat& element) const {
        const auto gasit = Bucati.find(*element.Cod);
        return gasit == Bucati.end() ? 0 : gasit->second;
    }
    bool AreVreunulDin(int primul, int dupaUltimul) const {
        return std::ranges::any_of(Bucati, [&](const auto& element) {
            return element.first < dupaUltimul && element.first + element.second > primul;
        });
    }
    bool AreAceleasiCoduri(const TCoduriFolosite& altele) const { // whatever the sizes are
        return Liber == altele.Liber && Bucati == altele.Bucati && Asemenea == altele.Asemenea;
    }
};

// Returns those of all other files of the order's offer: the offer's own, and those of its orders.
TCoduriFolosite CoduriInCelelalteFisiere(const TComandaCFU& comanda) {
    TNVEngine& engine = *comanda.FNVEng;
    TFunctiiNV& functii = *engine.FunctiiNV();
    TDateLoc& dateLoc = *engine.DateLoc();
    TCoduriFolosite coduri;
    const auto numara = [&](const std::unique_ptr<TComandaCFU>& fisier) {
        if (fisier) coduri.Adauga(functii, *fisier);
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

// Writing the offer's row makes others who save a part of the offer wait until the running transaction ends.
void VerificaCelelalteCoduri(const TComandaCFU& comanda, const TCoduriFolosite& asteptate, const QString& tabelOferte) {
    TDateLoc& dateLoc = *comanda.FNVEng->DateLoc();
    if (!tabelOferte.isEmpty())
        dateLoc.ucDL.Execute(u"UPDATE "_s + tabelOferte + u" SET IDUnicOferta=IDUnicOferta WHERE IDUnicOferta=:ID"_s,
                             {u"ID"_s, dateLoc.ValoareParamIDUnicOferta(comanda.FIDUnicOferta)});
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

// Returns that common subsequence of two lists of n and m items which counts most, as pairs of indexes. "valori" returns what
// item i of the first list counts together with each item of the second one, 0 where they don't match; "salt" returns what
// each item of the second list counts that is left out just before item i.
std::vector<std::pair<size_t, size_t>> SirComun(size_t n, size_t m,
                                                const std::function<std::vector<int>(size_t i)>& valori,
                                                const std::function<int(size_t i)>& salt) {
    enum TPas : char { Pereche, FaraJ, FaraI };
    std::vector<std::vector<TPas>> pasi(n, std::vector<TPas>(m)); // the best one when items i and j come next
    std::vector<int> suma(m + 1), sumaFaraI(m + 1);               // from there to the ends, by j
    for (size_t i = n; i-- > 0;) {
        std::swap(suma, sumaFaraI);
        const std::vector<int> valoriI = valori(i);
        const int saltI = salt(i);
        for (size_t j = m; j-- > 0;) {
            const int pereche = valoriI[j] > 0 ? sumaFaraI[j + 1] + valoriI[j] : -1;
            const int faraJ = suma[j + 1] + saltI;
            suma[j] = std::max({pereche, faraJ, sumaFaraI[j]});
            pasi[i][j] = suma[j] == pereche ? Pereche : suma[j] == faraJ ? FaraJ : FaraI;
        }
    }

    std::vector<std::pair<size_t, size_t>> perechi;
    for (size_t i = 0, j = 0; i < n && j < m;) {
        const TPas pas = pasi[i][j];
        if (pas == Pereche) perechi.emplace_back(i, j);
        if (pas != FaraJ) ++i;
        if (pas != FaraI) ++j;
    }
    return perechi;
}

// The copy's elements as found in its offer.
struct TPotrivire {
    const TElementeCodate& Elemente; // in the order of their codes, each once
    const TCoduriFolosite& AleOfertei;
    std::map<QString, int> Coduri{};           // in the offer, by DupaCod; 0 for new elements
    std::map<QString, std::set<int>> Gasite{}; // the same codes, by Infatisare
    std::set<int> Pastrate{};                  // those of them that are the elements' codes in the copy, too

    void Adauga(const TElementCodat& element, int cod) {
        Coduri[DupaCod(element)] = cod;
        Gasite[Infatisare(element)].insert(cod);
        if (cod == *element.Cod) Pastrate.insert(cod);
    }
    void CautaDupaID() {
        for (const TElementCodat& element : Elemente)
            if (const auto gasit = AleOfertei.CodDupaID.find(element.ID); gasit != AleOfertei.CodDupaID.end())
                Adauga(element, gasit->second);
    }
    // Returns the codes that the element can have: the one by which it is found, else CoduriLibere.
    std::vector<int> CoduriPosibile(const TElementCodat& element) {
        if (const int cod = Coduri[DupaCod(element)]; cod != 0) return {cod};
        return CoduriLibere(element);
    }
    // Returns the codes of what looks like the element and isn't found in the copy.
    std::vector<int> CoduriLibere(const TElementCodat& element) {
        const std::set<int>& gasite = Gasite[Infatisare(element)];
        std::vector<int> coduri;
        for (const auto& [cod, id] : AleOfertei.CeleCa(element)) {
            const bool auAmandoiID = !id.isEmpty() && !element.ID.isEmpty(); // two different ones
            if (!auAmandoiID && !gasite.contains(cod)) coduri.push_back(cod);
        }
        return coduri;
    }
    // Gives each element that isn't found yet the first possible code that "poateFi" allows.
    void Cauta(const std::function<bool(const TElementCodat& element, int cod)>& poateFi) {
        for (const TElementCodat& element : Elemente) {
            if (Coduri[DupaCod(element)] != 0) continue;
            const std::vector<int> coduri = CoduriPosibile(element);
            const auto gasit = std::ranges::find_if(coduri, [&](int cod) { return poateFi(element, cod); });
            if (gasit != coduri.end()) Adauga(element, *gasit);
        }
    }
    // Finds what has these codes in the offer; see TPrimite.
    void CautaPrimite(const std::map<QString, int>& primite) {
        for (const TElementCodat& element : Elemente) {
            const auto primit = primite.find(DupaCod(element));
            if (primit != primite.end() && std::ranges::binary_search(CoduriPosibile(element), primit->second))
                Adauga(element, primit->second);
        }
    }
    // Finds what has a code before "panaLa" in the offer: as much as possible without changing the order, and rather what has
    // the same size. Codes that are missing in the copy tell where it had something that the offer may still have.
    void CautaInOrdine(int panaLa) {
        const std::vector<std::pair<int, TMarimi>> aleOfertei(AleOfertei.Marimi.begin(),
                                                              AleOfertei.Marimi.lower_bound(panaLa));
        const auto valori = [&](size_t i) {
            const std::vector<int> posibile = CoduriPosibile(Elemente[i]);
            std::vector<int> valoriI;
            for (const auto& [cod, marimi] : aleOfertei) {
                const bool sePotriveste = std::ranges::binary_search(posibile, cod);
                valoriI.push_back(!sePotriveste ? 0 : marimi == Elemente[i].Marimi ? 3 : 2);
            }
            return valoriI;
        };
        const auto lipsescCoduri = [&](size_t i) {
            return *Elemente[i].Cod > (i == 0 ? 1 : Elemente[i - 1].DupaUltimulCod()) ? 1 : 0;
        };
        for (const auto& [i, j] : SirComun(Elemente.size(), aleOfertei.size(), valori, lipsescCoduri))
            Adauga(Elemente[i], aleOfertei[j].first);
    }
    // Returns whether a numbering anew can have given the element this code: it keeps the order, so nothing gets past an
    // element that still has its code.
    bool PoateFiMutat(const TElementCodat& element, int cod) const {
        const auto [primul, ultimul] = std::minmax(*element.Cod, cod);
        const auto urmatorul = Pastrate.upper_bound(primul);
        return urmatorul == Pastrate.end() || *urmatorul >= ultimul;
    }
    // Returns the code from which on the copy or the offer was numbered anew since the copy was made; INT_MAX if neither was.
    // Expects that what has the same code in both is found.
    //
    // Without a numbering anew, each file only gives new codes behind its old ones. Then what they have in common has one
    // code in both, and lies before the first code that they gave to different things.
    int DateDinNouDeLa() const {
        const auto esteInOferta = [&](const TElementCodat& element) { return Coduri.at(DupaCod(element)) != 0; };
        const auto difera = [&](const TElementCodat& element) {
            return Coduri.at(DupaCod(element)) != *element.Cod &&
                   (esteInOferta(element) || AleOfertei.AreVreunulDin(*element.Cod, *element.Cod + 1));
        };
        const auto esteMutat = [&](const TElementCodat& element) { // what looks like it has only other codes there
            const auto asemenea = std::views::keys(AleOfertei.CeleCa(element));
            return Gasite.at(Infatisare(element)).empty() &&
                   std::ranges::any_of(asemenea, [&](int cod) { return PoateFiMutat(element, cod); });
        };
        const auto primul = std::ranges::find_if(Elemente, difera);
        if (primul == Elemente.end()) return INT_MAX;
        const bool dateDinNou =
            std::any_of(primul, Elemente.end(), esteInOferta) || std::ranges::any_of(Elemente, esteMutat);
        return dateDinNou ? *primul->Cod : INT_MAX;
    }
};

// What a copy got in its offer when it was saved over it before.
struct TPrimite {
    std::map<QString, int> Coduri{}; // of what was new in the copy, by DupaCod
    int Ultimul = 0;                 // the copy's last code of what the offer has
    bool Neschimbate = true;         // neither file was numbered anew, and what the copy has more is new since then
};

// Returns the codes, from "liber" on, that the copy's new elements got in the offer when it was saved over it before. That
// was so if the copy has all that the offer has, in the same order; by now it may have more.
TPrimite PrimiteDeCopie(const TElementeCodate& copie, const TElementeCodate& oferta, int liber) {
    TPrimite primite;
    int primulAdaugat = INT_MAX; // the copy's first code of what the offer hasn't
    auto urmatorul = oferta.begin();
    for (const TElementCodat& element : copie) {
        if (urmatorul == oferta.end() || Infatisare(element) != Infatisare(*urmatorul)) {
            primulAdaugat = std::min(primulAdaugat, *element.Cod);
            continue;
        }
        primite.Ultimul = std::max(primite.Ultimul, *element.Cod);
        const bool esteNou = *urmatorul->Cod >= liber;
        if (esteNou) primite.Coduri[DupaCod(element)] = *urmatorul->Cod;
        if (element.Bucati > urmatorul->Bucati || (!esteNou && *element.Cod != *urmatorul->Cod))
            primite.Neschimbate = false;
        ++urmatorul;
    }
    if (primulAdaugat < primite.Ultimul) primite.Neschimbate = false;
    return urmatorul == oferta.end() ? primite : TPrimite();
}

// Returns the codes that the copy's elements have in its offer, by DupaCod; 0 for new ones. "elemente" are in the order of
// their codes.
//
// An element is found by its identifier. Where one of the two files has lost it, what looks the same and has the same code is
// the same element. From where on the copy or the offer was numbered anew, the order and the sizes tell instead. Neither was
// if the copy was saved over the offer before and still has its codes from then; what else it has is new.
//
// liberInProductie: the offer got the codes from this one on after it had passed into production.
// primite: from PrimiteDeCopie.
std::map<QString, int> CodurileInOferta(TElementeCodate elemente, const TCoduriFolosite& aleOfertei,
                                        int liberInProductie, const TPrimite& primite) {
    std::set<QString> diferite; // a window may list an additional profile twice
    std::erase_if(elemente, [&](const TElementCodat& e) { return !diferite.insert(DupaCod(e)).second; });
    TPotrivire potrivire{elemente, aleOfertei};
    potrivire.CautaDupaID();
    TPotrivire dupaCod = potrivire;
    if (!primite.Coduri.empty() && primite.Neschimbate) {
        const auto cautaAcelasiCod = [&](int panaLa) {
            dupaCod.Cauta([&](const TElementCodat& element, int cod) {
                return cod == *element.Cod && cod <= panaLa && cod < liberInProductie;
            });
        };
        // From the first code on that is something else's in the offer, the copy gave its codes on its own.
        const auto altceva = std::ranges::find_if(elemente, [&](const TElementCodat& element) {
            return aleOfertei.Bucati.contains(*element.Cod) && !aleOfertei.CeleCa(element).contains(*element.Cod);
        });
        cautaAcelasiCod(altceva == elemente.end() ? INT_MAX : *altceva->Cod);
        dupaCod.CautaPrimite(primite.Coduri);
        cautaAcelasiCod(primite.Ultimul);
        return dupaCod.Coduri;
    }
    dupaCod.Cauta([](const TElementCodat& element, int cod) { return cod == *element.Cod; });
    const int deLa = dupaCod.DateDinNouDeLa();
    if (deLa == INT_MAX) {
        dupaCod.Cauta([&](const TElementCodat& element, int cod) {
            const bool dinAceastaCopie = cod >= liberInProductie; // when it was saved over the offer before
            return *element.Cod < cod && (dinAceastaCopie || dupaCod.PoateFiMutat(element, cod));
        });
        return dupaCod.Coduri;
    }
    const auto areAceeasiMarime = [&](const TElementCodat& element, int cod) {
        return element.Marimi == aleOfertei.Marimi.at(cod);
    };
    potrivire.Cauta([&](const TElementCodat& element, int cod) {
        return cod < deLa && cod == *element.Cod && areAceeasiMarime(element, cod);
    });
    potrivire.CautaPrimite(primite.Coduri);
    potrivire.CautaInOrdine(liberInProductie); // what copies brought later isn't in the order of their codes
    potrivire.Cauta(areAceeasiMarime);
    potrivire.Cauta([](const TElementCodat&, int) { return true; });
    return potrivire.Coduri;
}

// Returns whether an element of the copy was taken for one from before production that the offer has lost, or that stands
// elsewhere in it, although the offer got an equal one since. The copy may have brought that one when it was saved over the
// offer before: without identifiers no file tells which of the two it is.
bool EsteIndoiala(const TElementeCodate& copie, const TElementeCodate& oferta, const TCoduriFolosite& aleOfertei,
                  int liberInProductie, const std::map<QString, int>& coduri) {
    std::set<int> inOferta;
    for (const TElementCodat& element : oferta) inOferta.insert(*element.Cod);
    TPotrivire potrivire{copie, aleOfertei};
    for (const TElementCodat& element : copie)
        if (const int cod = coduri.at(DupaCod(element)); cod != 0) potrivire.Adauga(element, cod);
    return std::ranges::any_of(copie, [&](const TElementCodat& element) {
        const int cod = coduri.at(DupaCod(element));
        if (cod == 0 || cod == *element.Cod || cod >= liberInProductie) return false;
        if (aleOfertei.CodDupaID.contains(element.ID)) return false;
        if (inOferta.contains(cod) && potrivire.PoateFiMutat(element, cod)) return false;
        const std::vector<int> libere = potrivire.CoduriLibere(element);
        return !libere.empty() && libere.back() >= liberInProductie;
    });
}

// Gives the copy's elements the codes that they have in its offer, or in an order that has what the offer has lost since.
// What is new in the copy got its code elsewhere, where nobody knew which codes are given here; it gets another one. Returns
// false when no file tells which codes they have.
bool PreiaCodurile(TComandaCFU& copie, TComandaCFU& oferta, const TCoduriFolosite& aleOfertei, int liberInProductie) {
    TElementeCodate elemente = Elemente(copie), inOferta = Elemente(oferta);
    std::erase_if(elemente, [](const TElementCodat& e) { return *e.Cod <= 0; });
    std::erase_if(inOferta, [](const TElementCodat& e) { return *e.Cod <= 0; });
    const TPrimite primite = PrimiteDeCopie(elemente, inOferta, liberInProductie);
    std::ranges::stable_sort(elemente, {}, [](const TElementCodat& e) { return *e.Cod; });
    const std::map<QString, int> coduri = CodurileInOferta(elemente, aleOfertei, liberInProductie, primite);
    if (EsteIndoiala(elemente, inOferta, aleOfertei, liberInProductie, coduri)) return false;
    bool schimbate = false;
    for (TElementCodat& element : elemente) {
        const int cod = coduri.at(DupaCod(element));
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
    vechi.Adauga(functii, *salvata);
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
