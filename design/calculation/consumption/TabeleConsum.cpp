// The way of a position's rows into the order's tables, and from there into its prices per category.
#include "design/calculation/consumption/TabeleConsum.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/data/TabeleOptionale.h"
#include "KSComponents/text/Conversii.h"
#include "design/definitions/engine/FunctiiSimple.h"
#include "design/definitions/model/ObjComanda.h"
#include "design/orders/ComandaCFU.h"

#include <cmath>

namespace {

const QString CheieConsum = u"Pozitie;OrdineCat;Cod_Mag"_s, CheieElement = u"Pozitie;SubPozitie2;OrdineCat;Cod_Mag"_s,
              NumeConsum = u"Pozitie;OrdineCat;Denumire"_s, NumeElement = u"Pozitie;SubPozitie2;OrdineCat;Denumire"_s,
              NumeFaraCuloare = u"Pozitie;OrdineCat;DenumireSimpla"_s,
              NumeElementFaraCuloare = u"Pozitie;SubPozitie2;OrdineCat;DenumireSimpla"_s,
              CheiePiesa = u"Pozitie;SubPozitie2;OrdineCat;CodSimplu"_s,
              NumeAccesoriu = u"Pozitie;OrdineCat;EsteAccesoriu;CodSimplu;Denumire;CantitateStr"_s;

QVariantList Valorile(const TDataSet& tabel, const QString& campuri) {
    QVariantList valori;
    for (const QString& camp : campuri.split(u';')) valori += tabel.FieldByName(camp).Value();
    return valori;
}

void Aduna(TField& camp, double valoare) { camp.SetAsFloat(camp.AsFloat() + valoare); }

// ---- Changes by hand: the quantity differs from the calculated one ----

constexpr double ModificareMinima = 0.00001;

bool AreSubPozitii(const TDataSet& tabel) { return tabel.FindField(u"SubPozitie2"_s); } // the element consumption

double ModificatCu(const TDataSet& rand) {
    return rand.FieldByName(u"Cantitate"_s).AsFloat() - rand.FieldByName(u"CantitateInit"_s).AsFloat();
}

bool EsteModificat(const TDataSet& rand) { return std::abs(ModificatCu(rand)) > ModificareMinima; }

bool EsteZero(const TDataSet& rand) { return std::abs(rand.FieldByName(u"Cantitate"_s).AsFloat()) <= ModificareMinima; }

bool EsteScos(const TDataSet& rand) { return EsteZero(rand) && rand.FieldByName(u"CantitateInit"_s).AsFloat() != 0; }

bool CautaDupa(TDataSet& tabel, const TDataSet& rand, const QString& campuri) {
    return tabel.Locate(campuri, Valorile(rand, campuri));
}

bool EstePiesa(const TDataSet& element) { return !element.FieldByName(u"IDUnicProfil"_s).IsNull(); }

// A piece of a profile is still the same one in another colour: the cutting list too knows it by its code without colour.
bool CautaElementul(TDataSet& elemente, const TDataSet& rand) {
    return CautaDupa(elemente, rand, CheieElement) || (EstePiesa(rand) && CautaDupa(elemente, rand, CheiePiesa));
}

void Modifica(TDataSet& tabel, double diferenta) {
    tabel.Edit();
    Aduna(tabel.FieldByName(u"Cantitate"_s), diferenta);
    tabel.Post();
}

// Returns what the user's change of the old row comes to on the new one: what was taken out stays out.
double ModificareaAcum(const TDataSet& rand, const TDataSet& vechi) {
    return EsteScos(vechi) ? -rand.FieldByName(u"Cantitate"_s).AsFloat() : ModificatCu(vechi);
}

// Takes the user's change of one element out of the sum. Returns false when he had not changed the sum.
bool ScoateDinSuma(TDataSet& consum, const TDataSet& element) {
    if (!CautaDupa(consum, element, CheieConsum) || !EsteModificat(consum)) return false;
    Modifica(consum, -ModificatCu(element));
    return true;
}

void FiltreazaPozitia(TDataSet& tabel, int pozitie) {
    tabel.SetFilter(u"Pozitie="_s + IntInText(pozitie));
    tabel.SetFiltered(true);
}

// Keeps what the user had added: all of a row that he typed in.
void PastreazaRandul(TDataSet& tabel, const TDataSet& vechi, const QString& produs) {
    AdaugaCopie(tabel, vechi);
    ScrieCampText(tabel, u"Produs"_s, produs);
    tabel.FieldByName(u"Cantitate"_s).SetAsFloat(ModificatCu(vechi));
    tabel.FieldByName(u"CantitateInit"_s).Clear();
    tabel.Post();
}

} // namespace

void AdaugaCopie(TDataSet& Destinatie, const TDataSet& Sursa) {
    Destinatie.Append();
    for (int i = 0, campuri = std::min(Destinatie.FieldCount(), Sursa.FieldCount()); i < campuri; ++i)
        if (const TField& camp = Sursa.Fields(i); !camp.IsNull()) Destinatie.Fields(i).SetValue(camp.Value());
}

bool PiesaEsteScoasa(TDataSet& Elemente, int PozitieFerUsa, int IDUnicProfil, const QString& Cod) {
    return Cauta(&Elemente, u"PozitieFerUsa;IDUnicProfil;CodSimplu"_s, {PozitieFerUsa, IDUnicProfil, Cod}) &&
           EsteZero(Elemente);
}

void PreiaModificarileElementelor(TDataSet& ElementeVechi, TDataSet& ConsumVechi, TDataSet& Elemente, TDataSet& Consum,
                                  int Pozitie) {
    if (!ElementeVechi.Active()) return;
    FiltreazaPozitia(ElementeVechi, Pozitie);
    for (; !ElementeVechi.Eof(); ElementeVechi.Next()) {
        if (!EsteModificat(ElementeVechi)) continue;
        const bool exista = CautaElementul(Elemente, ElementeVechi), scos = EsteScos(ElementeVechi);
        if (!exista && !(scos && EstePiesa(ElementeVechi))) continue; // it may still come, as glass does
        const bool inSuma = ScoateDinSuma(ConsumVechi, ElementeVechi);
        if (exista) {
            const double diferenta = ModificareaAcum(Elemente, ElementeVechi);
            if ((inSuma || scos) && CautaDupa(Consum, Elemente, CheieConsum)) Modifica(Consum, diferenta);
            Modifica(Elemente, diferenta);
        }
        Modifica(ElementeVechi, -ModificatCu(ElementeVechi));
    }
    ElementeVechi.SetFiltered(false);
}

std::vector<TBookmark> PreiaModificarileDin(TDataSet& Vechi, TDataSet& Partial, int Pozitie, const QString& Produs) {
    std::vector<TBookmark> ramase;
    if (!Vechi.Active()) return ramase;
    FiltreazaPozitia(Vechi, Pozitie);
    for (; !Vechi.Eof(); Vechi.Next()) {
        if (!EsteModificat(Vechi)) continue;
        if (CautaDupa(Partial, Vechi, AreSubPozitii(Vechi) ? CheieElement : CheieConsum))
            Modifica(Partial, ModificareaAcum(Partial, Vechi));
        else if (Vechi.FieldByName(u"CantitateInit"_s).AsFloat() == 0)
            PastreazaRandul(Partial, Vechi, Produs);
        else
            ramase.push_back(Vechi.GetBookmark());
    }
    Vechi.SetFiltered(false);
    return ramase;
}

void PreiaModificarileRamase(TDataSet& Vechi, const std::vector<TBookmark>& Randuri, TDataSet& AlComenzii) {
    for (TBookmark rand : Randuri) {
        Vechi.GotoBookmark(rand);
        const auto cauta = [&](const QString& cheieElement, const QString& cheie) {
            return (AreSubPozitii(Vechi) && CautaDupa(AlComenzii, Vechi, cheieElement)) ||
                   CautaDupa(AlComenzii, Vechi, cheie);
        };
        // An accessory's code changes when one before it is deleted.
        const bool esteAccesoriu = Vechi.FieldByName(u"EsteAccesoriu"_s).AsBoolean();
        if (cauta(CheieElement, CheieConsum) ||
            (esteAccesoriu ? CautaDupa(AlComenzii, Vechi, NumeAccesoriu)
                           : cauta(NumeElement, NumeConsum) || cauta(NumeElementFaraCuloare, NumeFaraCuloare)))
            Modifica(AlComenzii, ModificareaAcum(AlComenzii, Vechi));
        else if (!esteAccesoriu && ModificatCu(Vechi) > 0)
            PastreazaRandul(AlComenzii, Vechi, ValoareCampText(Vechi, u"Produs"_s));
    }
}

bool PosteazaSauAduna(TDataSet& Consum) {
    try {
        Consum.Post();
        return true;
    } catch (const EDatabaseError&) {
        TField &cantitate = Consum.FieldByName(u"Cantitate"_s), &calculata = Consum.FieldByName(u"CantitateInit"_s),
               &bucati = Consum.FieldByName(u"NrBuc"_s), &vopsire = Consum.FieldByName(u"SuprafataVopsire"_s);
        const QVariantList cheie = Valorile(Consum, CheieConsum);
        const double cantitateNoua = cantitate.AsFloat(), calculataNoua = calculata.AsFloat(),
                     bucatiNoi = bucati.AsFloat(), vopsireNoua = vopsire.AsFloat(),
                     pierdereNoua = Consum.FieldByName(u"ProcentPierdere"_s).AsFloat();
        Consum.Cancel();
        if (Consum.FindField(u"SubPozitie2"_s) || !Consum.Locate(CheieConsum, cheie)) throw;

        Consum.Edit();
        RecalculeazaProcentPierdereLaAdaugare(Consum, pierdereNoua, cantitateNoua);
        Aduna(cantitate, cantitateNoua);
        Aduna(calculata, calculataNoua);
        Aduna(bucati, bucatiNoi);
        if (vopsireNoua > 0) Aduna(vopsire, vopsireNoua);
        Consum.Post();
        return false;
    }
}

void MutaRandurile(TClientDataSet& Partial, TDataSet& AlComenzii) {
    const TPastreazaVedere ordinea(Partial, false);
    Partial.SetIndexFieldNames({});
    const TField &cantitate = Partial.FieldByName(u"Cantitate"_s), &calculata = Partial.FieldByName(u"CantitateInit"_s),
                 &esteAccesoriu = Partial.FieldByName(u"EsteAccesoriu"_s);
    for (Partial.First(); !Partial.Eof(); Partial.Next()) {
        if (calculata.AsFloat() == 0 && cantitate.AsFloat() == 0 && !esteAccesoriu.AsBoolean()) continue;
        AdaugaCopie(AlComenzii, Partial);
        PosteazaSauAduna(AlComenzii);
    }
    Partial.EmptyDataSet();
}

void StergeConsumPozitie(TComandaCFU& Comanda, int Pozitie) {
    if (!Comanda.FConsum->Locate(u"Pozitie"_s, Pozitie)) return;
    const TPastreazaVedere consum(*Comanda.FConsum, false), elemente(*Comanda.FConsumElement, false);
    Comanda.StergeConsumulPozitiilor({Pozitie});
}

void StergeConsumMembru(TComandaCFU& Comanda, int Membru) {
    TDataSet &elemente = *Comanda.FConsumElement, &consum = *Comanda.FConsum;
    while (elemente.Locate(u"PozitieFerUsa"_s, Membru)) {
        ScoateDinSuma(consum, elemente);
        elemente.Delete();
    }
}

void CalculeazaPretPerCategorie(TComandaCFU& Comanda) {
    struct TSuma {
        QString Categorie, Valuta;
        double Valoare = 0;
    };
    TDataSet& elemente = *Comanda.FConsumElement;
    const TField &pozitie = elemente.FieldByName(u"PozitieFerUsa"_s), &categorie = elemente.FieldByName(u"Categorie"_s),
                 &valuta = elemente.FieldByName(u"Valuta"_s), &pret = elemente.FieldByName(u"PretCuTaxe"_s),
                 &cantitate = elemente.FieldByName(u"Cantitate"_s);
    std::map<int, std::vector<TSuma>> pePozitii;
    for (elemente.First(); !elemente.Eof(); elemente.Next()) {
        std::vector<TSuma>& sume = pePozitii[pozitie.AsInteger()];
        const TSuma noua{categorie.AsString(), valuta.AsString()};
        auto suma = std::ranges::find_if(
            sume, [&](const TSuma& s) { return s.Categorie == noua.Categorie && s.Valuta == noua.Valuta; });
        if (suma == sume.end()) suma = sume.insert(suma, noua);
        suma->Valoare += pret.AsFloat() * cantitate.AsFloat();
    }

    for (TObjComanda* obj : Comanda.ListaToateFerUsiSiPanouri()) obj->FcdsPretPerCat->EmptyDataSet();
    for (const auto& [cod, sume] : pePozitii) {
        const TObjComanda* obj = cod == PozitieAccesoriiComanda ? nullptr : Comanda.ObiectDupaOricePozitie(cod);
        if (!obj) continue;
        TDataSet& preturi = *obj->FcdsPretPerCat;
        for (const TSuma& suma : sume) {
            preturi.Append();
            ScrieCampText(preturi, u"Categorie"_s, suma.Categorie);
            ScrieCampText(preturi, u"Valuta"_s, suma.Valuta);
            preturi.FieldByName(u"PretCuTaxe"_s).SetAsFloat(suma.Valoare);
            preturi.Post();
        }
    }
}
