// The element codes of an order. Everything that gets a bar code in the plant has one, unique among the orders of its
// offer; an element of n pieces owns its code and the n - 1 codes after it. 0 means that it has none yet.
//
// Copies of an offer are numbered apart from it, and before production begins an order may be numbered anew. So an element
// also gets an identifier with its first code (TComandaCFU::FIDElemente), by which it is found again in a copy whatever its
// code is there. Older releases drop the identifiers when they save; in their files elements are known by Infatisare.
#include "KSComponents/text/Conversii.h"
#include "KSComponents/text/IDUnic.h"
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
#include <set>

namespace {

constexpr int UltimulCodScurt = 999; // codes stay below this whenever the order is small enough

struct TElementCodat {
    int* Cod;
    int Bucati;
    TObjComanda* Pozitie;    // that a new code marks as modified; null for an accessory
    QString Articol{};       // of an accessory or a profile
    bool CopieVeche = false; // of an additional profile that the outline holds too, with the same code
    QString Marime{};        // of an accessory and of its window
    TDateTime Creat{};       // when its position was made; 0 for an accessory of the order
    QString ID{};            // see TComandaCFU::FIDElemente; empty when an older release has dropped it

    qint64 DupaUltimulCod() const { return qint64(*Cod) + Bucati; }
};
using TElementeCodate = std::vector<TElementCodat>;

void Aduna(TElementeCodate& elemente, TAccesorii& accesorii) {
    for (TAccesoriu& accesoriu : accesorii.FAccesorii)
        elemente.push_back({&accesoriu.CodUnicElement, std::max(accesoriu.NrBucIntegerDinCantitate(), 0), nullptr,
                            accesoriu.Denumire, false, u"%1 %2 "_s.arg(accesoriu.X).arg(accesoriu.Y)});
}

void PuneDataCrearii(TElementeCodate& elemente, size_t deLa, const TObjComanda& pozitie) {
    for (size_t i = deLa; i < elemente.size(); ++i)
        if (elemente[i].Creat.IsZero()) elemente[i].Creat = pozitie.FDateCreare.Data;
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
    PuneDataCrearii(elemente, primul, fer);
    for (size_t i = primul; i < elemente.size(); ++i)
        elemente[i].Marime += u"%1 %2"_s.arg(fer.Width()).arg(fer.Height());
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
    PuneDataCrearii(elemente, primul, panou);
}

// Returns what an element shows of itself in every file: when its position was made, and its article. Duplicates of one
// window have it in common, and accessories of one article on one position. Where identifiers are missing, two such elements
// with the same code count as one, even if one was added to the copy and the other to its offer: no file tells them apart.
QString Infatisare(const TElementCodat& element) {
    return u"%1 %2"_s.arg(DataOraInText(element.Creat), element.Articol);
}

// Returns the identifier that an element gets with its order's first codes. Copies that were made before these codes were
// given get the same ones.
QString DupaCod(int cod, const QString& infatisare) { return u"%1 %2"_s.arg(cod).arg(infatisare); }
QString DupaCod(const TElementCodat& element) { return DupaCod(*element.Cod, Infatisare(element)); }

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

// What files without identifiers tell of an element, besides its code and what it looks like.
struct TAsemenea {
    QString ID{}; // empty for none
    QString Marime{};
    bool operator==(const TAsemenea&) const = default;
};
using TCeleAsemenea = std::map<int, TAsemenea>; // by code

// The codes that an order and the other files of its offer have in use.
struct TCoduriFolosite {
    int Liber = 1;                               // behind all codes ever given
    std::map<int, int> Bucati{};                 // of the elements, by code
    std::map<QString, int> CodDupaID{};          // the codes, by identifier
    std::map<QString, TCeleAsemenea> Asemenea{}; // by Infatisare

    void Adauga(TFunctiiNV& functii, TComandaCFU& comanda) {
        Liber = std::max(Liber, functii.CodUnicElement_CFU_Liber(comanda).CodLiber);
        for (const TElementCodat& element : Elemente(comanda)) {
            if (*element.Cod <= 0) continue;
            Bucati[*element.Cod] = std::max(Bucati[*element.Cod], element.Bucati);
            Adauga(Infatisare(element), *element.Cod, {element.ID, element.Marime});
        }
    }
    void Adauga(const TCoduriFolosite& altele) {
        Liber = std::max(Liber, altele.Liber);
        for (const auto& [cod, bucati] : altele.Bucati) Bucati[cod] = std::max(Bucati[cod], bucati);
        for (const auto& [infatisare, elemente] : altele.Asemenea)
            for (const auto& [cod, element] : elemente) Adauga(infatisare, cod, element);
    }
    void Adauga(const QString& infatisare, int cod, const TAsemenea& element) {
        TAsemenea& cunoscut = Asemenea[infatisare].insert({cod, element}).first->second;
        if (element.ID.isEmpty()) return;
        if (cunoscut.ID.isEmpty()) cunoscut.ID = element.ID;
        CodDupaID.insert({element.ID, cod});
    }
    TCeleAsemenea CeleCa(const QString& infatisare) const {
        const auto gasite = Asemenea.find(infatisare);
        return gasite == Asemenea.end() ? TCeleAsemenea() : gasite->second;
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
    bool operator==(const TCoduriFolosite&) const = default;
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
    if (CoduriInCelelalteFisiere(comanda) != asteptate)
        throw EMesajUtilizator(comanda.FRS->rsAltUtilizatorAModificatOferta);
}

// Gives codes from "liber" on to those of the order's elements that have lost theirs.
void NumeroteazaDeLa(TComandaCFU& comanda, const TElementeCodate& elemente, int liber) {
    comanda.FCodUnicElementLiber = liber;
    comanda.FCodUnicElementLiber = Numeroteaza(comanda, comanda.FFunctiiNV->CodUnicElement_CFU_Liber(comanda).CodLiber);
    PuneID(comanda, elemente);
    comanda.SetswReConsum(true); // its rows name elements by their codes
}

// Finds the copy's elements in its offer: by their identifiers, and where one of the two files has lost these, by what looks
// the same. Such elements are matched
// - by their codes, unless the offer was numbered anew since the copy was made;
// - then in the order of their codes, first those of the same size.
// So no printed code is lost while the copy may still have its element.
class TPotrivire {
public:
    std::map<QString, int> Coduri{}; // in the offer, by DupaCod; 0 for new elements

    // "elemente" are in the order of their codes.
    TPotrivire(const TElementeCodate& elemente, const TCoduriFolosite& aleOfertei) {
        GasesteDupaID(elemente, aleOfertei);
        const TRegula dupaCod = Numara(PrimulCod) > Numara(AcelasiCod) ? PrimulCod : AcelasiCod;
        const bool suntAcoperite = dupaCod == AcelasiCod && SuntAcoperite(elemente, aleOfertei);
        const std::optional<bool> auRamas = suntAcoperite ? false : CodurileAuRamas(dupaCod);
        if (auRamas != false) Potriveste(dupaCod);
        if (auRamas == true && dupaCod == AcelasiCod) LasaCeleSterseInCopie();
        Potriveste(AceeasiMarime);
        Potriveste(Oricare);
    }

private:
    struct TGrup { // elements that look the same
        std::vector<const TElementCodat*> Copie{};
        TCeleAsemenea Oferta{}; // those not found yet
    };
    std::map<QString, TGrup> FGrupe{}; // by Infatisare

    using TRegula = bool (*)(const TElementCodat& element, int cod, const TAsemenea& altul);
    static bool AcelasiCod(const TElementCodat& element, int cod, const TAsemenea&) { return *element.Cod == cod; }
    // One of them still has the code from which the other's identifier was made.
    static bool PrimulCod(const TElementCodat& element, int cod, const TAsemenea& altul) {
        return element.ID.isEmpty() ? altul.ID == DupaCod(element) : element.ID == DupaCod(cod, Infatisare(element));
    }
    static bool AceeasiMarime(const TElementCodat& element, int, const TAsemenea& altul) {
        return element.Marime == altul.Marime;
    }
    static bool Oricare(const TElementCodat&, int, const TAsemenea&) { return true; }

    void GasesteDupaID(const TElementeCodate& elemente, const TCoduriFolosite& aleOfertei) {
        std::set<QString> gasite;
        for (const TElementCodat& element : elemente) {
            const auto gasit = aleOfertei.CodDupaID.find(element.ID);
            const bool esteGasit = gasit != aleOfertei.CodDupaID.end();
            if (esteGasit) gasite.insert(element.ID);
            const bool esteNou = Coduri.insert({DupaCod(element), esteGasit ? gasit->second : 0}).second;
            if (esteNou && !esteGasit) FGrupe[Infatisare(element)].Copie.push_back(&element);
        }
        for (auto& [infatisare, grup] : FGrupe) {
            grup.Oferta = aleOfertei.CeleCa(infatisare);
            std::erase_if(grup.Oferta, [&](const auto& altul) { return gasite.contains(altul.second.ID); });
        }
    }
    static auto Cauta(const TElementCodat& element, const TGrup& grup, TRegula regula) {
        return std::ranges::find_if(grup.Oferta, [&](const auto& altul) {
            const bool auAmandoiID = !element.ID.isEmpty() && !altul.second.ID.isEmpty(); // two different ones
            return !auAmandoiID && regula(element, altul.first, altul.second);
        });
    }
    int Numara(TRegula regula) const {
        int gasite = 0;
        for (const auto& [infatisare, grup] : FGrupe)
            for (const TElementCodat* element : grup.Copie)
                if (Cauta(*element, grup, regula) != grup.Oferta.end()) ++gasite;
        return gasite;
    }
    // Returns whether the offer has a code of the copy as a further piece of the element before.
    static bool SuntAcoperite(const TElementeCodate& elemente, const TCoduriFolosite& aleOfertei) {
        int comun = 0, dupaComun = 0;
        for (const TElementCodat& element : elemente) {
            if (*element.Cod > comun && *element.Cod < dupaComun) return true;
            if (!aleOfertei.CeleCa(Infatisare(element)).contains(*element.Cod)) continue;
            comun = *element.Cod;
            dupaComun = comun + aleOfertei.BucatileLui(element);
        }
        return false;
    }
    // Returns whether both files have the same codes. The elements that are the only ones of their look tell it; without
    // any, nothing is known.
    std::optional<bool> CodurileAuRamas(TRegula dupaCod) const {
        std::optional<bool> auRamas;
        for (const auto& [infatisare, grup] : FGrupe) {
            if (grup.Copie.size() != 1 || grup.Oferta.size() != 1) continue;
            if (Cauta(*grup.Copie[0], grup, Oricare) == grup.Oferta.end()) continue;
            if (Cauta(*grup.Copie[0], grup, dupaCod) == grup.Oferta.end()) return false;
            auRamas = true;
        }
        return auRamas;
    }
    void Potriveste(TRegula regula) {
        for (auto& [infatisare, grup] : FGrupe)
            for (const TElementCodat* element : grup.Copie) {
                int& cod = Coduri[DupaCod(*element)];
                if (cod != 0) continue;
                const auto gasit = Cauta(*element, grup, regula);
                if (gasit == grup.Oferta.end()) continue;
                cod = gasit->first;
                grup.Oferta.erase(gasit);
            }
    }
    // Codes are given upwards: the copy once had all that the offer has in front of the last code of both.
    void LasaCeleSterseInCopie() {
        int ultimul = 0;
        for (const auto& [infatisare, grup] : FGrupe)
            for (const TElementCodat* element : grup.Copie) ultimul = std::max(ultimul, Coduri.at(DupaCod(*element)));
        for (auto& [infatisare, grup] : FGrupe)
            std::erase_if(grup.Oferta, [&](const auto& altul) { return altul.first < ultimul; });
    }
};

// Gives the copy's elements the codes that they have in its offer, or in an order that has what the offer has lost since.
// What is new in the copy got its code elsewhere, where nobody knew which codes are given here; it gets another one.
void PreiaCodurile(TComandaCFU& copie, const TCoduriFolosite& aleOfertei) {
    TElementeCodate elemente = Elemente(copie);
    std::erase_if(elemente, [](const TElementCodat& e) { return *e.Cod <= 0; });
    std::ranges::stable_sort(elemente, {}, [](const TElementCodat& e) { return *e.Cod; });
    const std::map<QString, int> coduri = TPotrivire(elemente, aleOfertei).Coduri;
    bool schimbate = false;
    for (TElementCodat& element : elemente) {
        const QString dupaCod = DupaCod(element);
        const int cod = coduri.at(dupaCod);
        const TCeleAsemenea asemenea = aleOfertei.CeleCa(Infatisare(element));
        if (element.ID.isEmpty())
            if (const auto gasit = asemenea.find(cod); gasit != asemenea.end()) element.ID = gasit->second.ID;
        if (cod == *element.Cod) continue;
        if (element.ID.isEmpty()) element.ID = dupaCod; // by which the same copy finds it again
        *element.Cod = cod;
        schimbate = true;
    }
    if (schimbate)
        NumeroteazaDeLa(copie, elemente, aleOfertei.Liber);
    else
        PuneID(copie, elemente);
    copie.FCodUnicElementLiber = std::max(copie.FCodUnicElementLiber, aleOfertei.Liber);
}

} // namespace

std::optional<std::function<void()>> GenereazaCoduriLaSalvare(TComandaCFU& comanda, bool esteCopie) {
    const std::function<void()> faraVerificare;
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
        PreiaCodurile(comanda, vechi);
        if (areSuprapuneriNoi()) return {};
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
    if (std::ranges::any_of(elemente, iaCoduriStraine)) return {};

    if (altele.Liber > vechi.Liber) { // what is new here must not take the codes of what is new there
        for (const TElementCodat& element : elemente)
            if (*element.Cod > 0 && vechi.BucatileLui(element) == 0) *element.Cod = 0;
        NumeroteazaDeLa(comanda, elemente, altele.Liber);
    }
    if (areSuprapuneriNoi()) return {};
    return [&comanda, altele, tabelOferte = functii.OfertaEsteInListaDeOferte(comanda.FIDUnicOferta)] {
        VerificaCelelalteCoduri(comanda, altele, tabelOferte);
    };
}
