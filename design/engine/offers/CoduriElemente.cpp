// The element codes of an order. Everything that gets a bar code in the plant has one, unique within its order; an element
// of n pieces owns its code and the n - 1 codes after it. 0 means that it has none yet.
#include "design/definitions/engine/DateNVTalvikIntf.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/accessories/ProfileSup4Laturi.h"
#include "design/model/accessories/ProfileSupPeLaturi.h"
#include "design/model/panel/Panou.h"
#include "design/orders/ComandaCFU.h"

#include <climits>

namespace {

constexpr int UltimulCodScurt = 999; // codes stay below this whenever the order is small enough

struct TElementCodat {
    int* Cod;
    int Bucati;
    TObjComanda* Pozitie;    // that a new code marks as modified; null for an accessory
    bool CopieVeche = false; // of an additional profile that the outline holds too, with the same code

    qint64 DupaUltimulCod() const { return qint64(*Cod) + Bucati; }
};
using TElementeCodate = std::vector<TElementCodat>;

void Aduna(TElementeCodate& elemente, TAccesorii& accesorii) {
    for (TAccesoriu& accesoriu : accesorii.FAccesorii)
        elemente.push_back({&accesoriu.CodUnicElement, std::max(accesoriu.NrBucIntegerDinCantitate(), 0), nullptr});
}

void Aduna(TElementeCodate& elemente, TFereastraUsa& fer) {
    const int bucati = std::max(fer.NrBucatiTotal(), 0);
    elemente.push_back({&fer.StocatFerUsa().FCodUnicElement, bucati, &fer});
    for (TProfilSupLatura* adaus : fer.FPrSup->ProfileSupLaturi())
        elemente.push_back({&adaus->FProfil.CodUnicElement, bucati, &fer});
    TProfileSup4Laturi& vechi = *fer.FProfileSupOLD;
    for (TProfileSup* latura : {&vechi.FSt, &vechi.FDr, &vechi.FSus, &vechi.FJos})
        for (TProfilSup& adaus : latura->FProfile)
            elemente.push_back({&adaus.CodUnicElement, bucati, &fer, fer.EsteFormaNereg()});
    Aduna(elemente, *fer.FAccesorii);
}

void Aduna(TElementeCodate& elemente, TPanou& panou) {
    const int bucati = std::max(panou.NrBucati(), 0);
    for (TFereastraUsa* membru : panou.ListaFerUsi()) Aduna(elemente, *membru);
    for (const auto& legatura : panou.FProfileLegatura)
        elemente.push_back({&legatura->PProfil()->CodUnicElement, bucati, &panou});
    for (TProfilSupLatura* adaus : panou.FPrSup->ProfileSupLaturi())
        elemente.push_back({&adaus->FProfil.CodUnicElement, bucati, &panou});
    Aduna(elemente, *panou.FAccesorii);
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

    const bool preaMari = comanda.FCodUnicElementLiber > UltimulCodScurt && inainte.NecesarTotal <= UltimulCodScurt;
    if ((preaMari || (refaceDacaSeSuprapun && CodUnicElementSeSuprapun(comanda))) &&
        CodUnicElementPoateFiResetat(comanda.FIDUnicOferta)) {
        ReseteazaCodUnicElement(comanda);
        comanda.FCodUnicElementLiber = Numeroteaza(comanda, 1);
        return true;
    }
    return comanda.FCodUnicElementLiber != inainte.CodLiber;
}
