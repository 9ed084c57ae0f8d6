// The way of a position's rows into the order's tables, and from there into its prices per category.
#include "design/calculation/consumption/TabeleConsum.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/text/Conversii.h"
#include "design/definitions/engine/FunctiiSimple.h"
#include "design/definitions/model/ObjComanda.h"
#include "design/orders/ComandaCFU.h"

#include <cmath>

namespace {

const QString CheieConsum = u"Pozitie;OrdineCat;Cod_Mag"_s, CheieElement = u"Pozitie;SubPozitie2;OrdineCat;Cod_Mag"_s;

QVariantList Valorile(const TDataSet& tabel, const QString& campuri) {
    QVariantList valori;
    for (const QString& camp : campuri.split(u';')) valori += tabel.FieldByName(camp).Value();
    return valori;
}

void Aduna(TField& camp, double valoare) { camp.SetAsFloat(camp.AsFloat() + valoare); }

} // namespace

void AdaugaCopie(TDataSet& Destinatie, const TDataSet& Sursa) {
    Destinatie.Append();
    for (int i = 0, campuri = std::min(Destinatie.FieldCount(), Sursa.FieldCount()); i < campuri; ++i)
        if (const TField& camp = Sursa.Fields(i); !camp.IsNull()) Destinatie.Fields(i).SetValue(camp.Value());
}

void PreiaModificarileDin(TDataSet& Vechi, TDataSet& Partial, int Pozitie) {
    if (!Vechi.Active()) return;
    const QString& cheie = Vechi.FindField(u"SubPozitie2"_s) ? CheieElement : CheieConsum;
    const TField &cantitate = Vechi.FieldByName(u"Cantitate"_s), &calculata = Vechi.FieldByName(u"CantitateInit"_s);
    Vechi.SetFilter(u"Pozitie="_s + IntInText(Pozitie));
    Vechi.SetFiltered(true);
    for (; !Vechi.Eof(); Vechi.Next()) {
        const double diferenta = cantitate.AsFloat() - calculata.AsFloat();
        if (std::abs(diferenta) <= 0.00001) continue;
        if (Partial.Locate(cheie, Valorile(Vechi, cheie))) {
            Partial.Edit();
            Aduna(Partial.FieldByName(u"Cantitate"_s), diferenta);
        } else {
            AdaugaCopie(Partial, Vechi);
            Partial.FieldByName(u"CantitateInit"_s).Clear();
        }
        Partial.Post();
    }
}

bool PosteazaSauAduna(TDataSet& Consum) {
    try {
        Consum.Post();
        return true;
    } catch (const EDatabaseError&) {
        TField &cantitate = Consum.FieldByName(u"Cantitate"_s), &bucati = Consum.FieldByName(u"NrBuc"_s),
               &vopsire = Consum.FieldByName(u"SuprafataVopsire"_s);
        const QVariantList cheie = Valorile(Consum, CheieConsum);
        const double cantitateNoua = cantitate.AsFloat(), bucatiNoi = bucati.AsFloat(), vopsireNoua = vopsire.AsFloat(),
                     pierdereNoua = Consum.FieldByName(u"ProcentPierdere"_s).AsFloat();
        Consum.Cancel();
        if (Consum.FindField(u"SubPozitie2"_s) || !Consum.Locate(CheieConsum, cheie)) throw;

        Consum.Edit();
        RecalculeazaProcentPierdereLaAdaugare(Consum, pierdereNoua, cantitateNoua);
        Aduna(cantitate, cantitateNoua);
        Consum.FieldByName(u"CantitateInit"_s).SetAsFloat(cantitate.AsFloat());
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
