// One bill of materials for several orders: which element rows take part, and which summed row each of them joins.
#include "design/calculation/consumption/TabeleConsum.h"

#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/text/Conversii.h"
#include "design/bom/ColoaneConsum.h"
#include "design/definitions/engine/FunctiiSimple.h"
#include "design/definitions/model/ObjComanda.h"
#include "design/model/accessories/Accesorii.h"
#include "design/orders/ComandaCFU.h"

#include <cmath>

namespace {

bool AproapeEgale(double a, double b) { return std::abs(a - b) <= 0.001; }

// Stripping the outer brackets before joining keeps them from nesting: "(a, b)" and "c" give "(a,
// b, c)".
QString FaraParanteze(QString text) {
    const auto paranteza = [](QChar c) { return c == u'(' || c == u')'; };
    while (!text.isEmpty() && paranteza(text.front())) text.remove(0, 1);
    while (!text.isEmpty() && paranteza(text.back())) text.chop(1);
    return text;
}

// "(a)" and "(b)" give "(a, b)".
void UnesteTextele(TField& camp, const QString& nou) {
    if (nou.isEmpty()) return;
    const QString vechi = camp.AsString();
    const QString text = vechi.isEmpty() ? nou : u'(' + FaraParanteze(vechi) + u", "_s + FaraParanteze(nou) + u')';
    // A text too long for the column is cut so that it fills it exactly: with a size of 50, 46
    // characters stay and "...)" takes the last 4.
    camp.SetAsString(text.size() > camp.Size() ? text.left(camp.Size() - 4) + u"...)"_s : text);
}

// Decides for the rows of an order's element consumption whether they are summed.
class TSelectieRanduri {
public:
    // The element code column is optional, and its pointer stays null where the table lacks it.
    // The fields follow the cursor of the table, so the object judges whichever row is current.
    TSelectieRanduri(TComandaCFU& comanda, const TColoaneConsum& rand, TModInsumareElemente mod)
        : FCom(comanda), FRand(rand), FCodElement(rand.Tabel->FindField(u"PrimulCodUnicElement"_s)),
          FSubPozitie(rand.Tabel->FieldByName(u"SubPozitie2"_s)), FMod(mod) {}

    bool IntraRandulCurent() {
        const int pozitie = FRand.Pozitie.AsInteger();
        const bool aComenzii = pozitie == PozitieAccesoriiComanda;
        // The object and its accessories are looked up only when the position changes, so
        // neighbouring rows of one position share the lookup. The order's own accessories have no
        // object.
        if (pozitie != FPozitie) {
            FPozitie = pozitie;
            FObj = aComenzii ? nullptr : FCom.ObiectDupaPozitie(pozitie);
            FAccesorii = aComenzii ? FCom.FAccesorii.get() : FObj ? FCom.AccesoriiObj(FObj) : nullptr;
        }
        // A null accessory index marks a part of the position itself; any other value leads to the
        // accessory with that index.
        if (!(FRand.IndexAccesoriu.IsNull() ? EsteInComanda() : IntraAccesoriul(FRand.IndexAccesoriu.AsInteger())))
            return false;
        if (FCom.EsteInclusDoarOGrupaDeAcc()) return true; // its positions are in other orders
        if (aComenzii) return !FAccesorii->ExcluseToateLaListare();
        // An order that hides its positions still makes their accessories.
        return FObj && (FCom.FAscundeFerUsi ? !FRand.IndexAccesoriu.IsNull() : !FObj->ExclusLaListare());
    }

private:
    // Of a position that several orders share, each of them takes only its own parts.
    bool EsteInComanda() {
        // An order reduced to one accessory group takes no parts of positions.
        if (FCom.EsteInclusDoarOGrupaDeAcc() || !FCom.ConsumElm_InclusInComanda(FPozitie, FSubPozitie.AsString()))
            return false;
        // Marks on single elements matter only in the mode that leaves out what is excluded from
        // listing, and only if the rows carry an element code.
        if (!FCodElement || FMod != mnfuNeExclusLaListare) return true;
        const int cod = FCodElement->AsInteger();
        // Many rows may share an element, so the order is asked once for each code.
        if (!FExcluse.contains(cod)) FExcluse[cod] = FCom.CodUnicElementExclusLaListare(cod);
        return !FExcluse[cod];
    }

    bool IntraAccesoriul(int index) const {
        // With the accessory gone, only the group name on the row can decide: it must be the
        // included group, unless the order is not limited to one.
        if (!FAccesorii || !FAccesorii->PAccesoriu(index)) // deleted since
            return FCom.FGrupaAccInclusa.isEmpty() || FRand.GrupaAccesoriu.AsString() == FCom.FGrupaAccInclusa;
        return FAccesorii->GetInclusInComandaV12(index) &&
               !(FMod == mnfuNeExclusLaListare && FAccesorii->GetExclusLaListare(index));
    }

    TComandaCFU& FCom;
    const TColoaneConsum& FRand;
    const TField* const FCodElement;
    const TField& FSubPozitie;
    const TModInsumareElemente FMod;
    QHash<int, bool> FExcluse; // the answers so far, by element code
    // Must differ from the position of the first row, or that row would be judged with the null
    // pointers below.
    int FPozitie = -10;
    const TObjComanda* FObj = nullptr; // at that position, with its accessories
    TAccesorii* FAccesorii = nullptr;
};

// FSuma gives the fields of FTabel's current row. The searches in AdaugaRandulCurent therefore
// choose the row that SePotriveste compares and Aduna changes, and nothing may move the table
// between them.
class TInsumare {
public:
    TInsumare(const TColoaneConsum& sursa, TDataSet& tabel, const TReguliInsumare& reguli)
        : FSursa(sursa), FTabel(tabel), FSuma{&tabel}, FReguli(reguli) {
        // These extra columns keep rows apart when their values differ. A name missing from either
        // table is ignored.
        for (const QString& nume : reguli.CampuriPtNeinsumare.split(u',')) {
            const TField *dinSursa = sursa.Tabel->FindField(nume.trimmed()), *dinSuma = tabel.FindField(nume.trimmed());
            if (dinSursa && dinSuma) FCampuriSup.emplace_back(dinSursa, dinSuma);
        }
    }

    void AdaugaRandulCurent() {
        const QString cod = FSursa.Cod_Mag.AsString();
        const int ordine = FSursa.OrdineCat.AsInteger();
        // In strict mode the code alone decides: price, name and extra columns are not compared,
        // and the quantity texts are not joined.
        if (FReguli.StrictDupaCod && FTabel.Locate(u"Cod_Mag"_s, cod)) return Aduna(false);
        // Searches by the table's index, which must therefore begin with the category order and
        // the code.
        if (!FTabel.FindKey({ordine, cod})) return RandNou(cod);
        if (SePotriveste(Pretul(FSuma))) return Aduna(true);
        if (FTabel.Locate(u"Cod_Mag_Initial"_s, cod) && SePotriveste(PretulInitial(FSuma))) return Aduna(true);

        // Tries suffixes until a key is free or its row matches. If A stands at 10 and the source
        // brings A at 12, the row goes in as A_1; another at 15 finds both taken and becomes A_2.
        for (int numar = 1;; ++numar) {
            // The suffix must fit into the column, or the new code would be the old one again.
            const QString sufix = u'_' + IntInText(numar);
            // In a column of 10 characters, ABCDEFGHIJ becomes ABCDEFGH_1, and with _10 only seven
            // of its characters stay. A short code is kept whole.
            const QString cuSufix = cod.left(FSuma.Cod_Mag.Size() - sufix.size()) + sufix;
            if (!FTabel.FindKey({ordine, cuSufix})) return RandNou(cuSufix);
            if (SePotriveste(PretulInitial(FSuma))) return Aduna(true);
        }
    }

private:
    using TPret = std::pair<double, QString>; // with its currency

    static TPret PretulInitial(const TColoaneConsum& rand) {
        return {rand.PretCuTaxeInitial.AsFloat(), rand.ValutaInitial.AsString()};
    }

    // The initial price, where there is one, takes precedence over the current price, together
    // with its own currency.
    static TPret Pretul(const TColoaneConsum& rand) {
        return rand.PretCuTaxeInitial.IsNull() ? TPret{rand.PretCuTaxe.AsFloat(), rand.Valuta.AsString()}
                                               : PretulInitial(rand);
    }

    // The summed row, at that price, is of the same article as the source row.
    bool SePotriveste(const TPret& pret) const {
        // The type of the summed column decides: real numbers are compared with the tolerance,
        // everything else as text.
        const auto egale = [](const std::pair<const TField*, const TField*>& campuri) {
            const auto [dinSursa, dinSuma] = campuri;
            return KindOf(dinSuma->DataType()) == ckReal ? AproapeEgale(dinSursa->AsFloat(), dinSuma->AsFloat())
                                                         : dinSursa->AsString() == dinSuma->AsString();
        };
        const TPret alSursei = Pretul(FSursa);
        return AproapeEgale(pret.first, alSursei.first) && pret.second == alSursei.second &&
               FSuma.Denumire.AsString() == FSursa.Denumire.AsString() && std::ranges::all_of(FCampuriSup, egale);
    }

    void Aduna(bool siTextele) {
        const double cantitate = FSursa.Cantitate.AsFloat() * FReguli.Dubiu;
        const double vopsire = FSuma.SuprafataVopsire.AsFloat() + FSursa.SuprafataVopsire.AsFloat() * FReguli.Dubiu;
        FTabel.Edit();
        // Must come before the quantity is raised: it is given only the added amount and its loss
        // percentage, and the row still holds the old sum to weigh them against.
        RecalculeazaProcentPierdereLaAdaugare(FTabel, FSursa.ProcentPierdere.AsFloat(), cantitate);
        FSuma.Cantitate.SetAsFloat(FSuma.Cantitate.AsFloat() + cantitate);
        FSuma.NrBuc.SetAsFloat(FSuma.NrBuc.AsFloat() + FSursa.NrBuc.AsFloat() * FReguli.Dubiu);
        // Without a painted area the column is left as it was, so an empty one does not turn into
        // 0.
        if (vopsire > 0) FSuma.SuprafataVopsire.SetAsFloat(vopsire);
        if (siTextele) UnesteTextele(FSuma.CantitateStr, FSursa.CantitateStr.AsString());
        FTabel.Post();
    }

    void RandNou(const QString& cod) {
        // The copy brings along the category order, prices, name and quantity text of the source,
        // against which later rows are compared or joined. Only the amounts are then scaled: a
        // quantity of 3 with a Dubiu of 2 becomes 6.
        AdaugaCopie(FTabel, *FSursa.Tabel);
        FSuma.Cantitate.SetAsFloat(FSuma.Cantitate.AsFloat() * FReguli.Dubiu);
        FSuma.NrBuc.SetAsFloat(FSuma.NrBuc.AsFloat() * FReguli.Dubiu);
        if (!FSuma.SuprafataVopsire.IsNull())
            FSuma.SuprafataVopsire.SetAsFloat(FSuma.SuprafataVopsire.AsFloat() * FReguli.Dubiu);
        // The row no longer belongs to a single position or product.
        FSuma.Pozitie.SetAsInteger(0);
        FSuma.Produs.SetAsString(u"Total"_s);
        if (const QString alSursei = FSursa.Cod_Mag.AsString(); cod != alSursei) {
            FSuma.Cod_Mag.SetAsString(cod);
            // Keeps the code from before the suffix, by which AdaugaRandulCurent can find the row
            // again. One already filled in by the source is left alone.
            if (FSuma.Cod_Mag_Initial.AsString().isEmpty()) FSuma.Cod_Mag_Initial.SetAsString(alSursei);
        }
        FTabel.Post();
    }

    const TColoaneConsum& FSursa;
    TDataSet& FTabel;
    const TColoaneConsum FSuma;
    const TReguliInsumare& FReguli;
    std::vector<std::pair<const TField*, const TField*>> FCampuriSup; // of the source, of the sum
};

} // namespace

// Adds to what cdsConsum already holds, so calling it for one order after another builds the
// common sum. The selection is made anew for each call, as its remembered answers hold for one
// order only.
void AdaugaComandaLa_cdsConsum(TComandaCFU& Com, TDataSet& cdsConsum, const TReguliInsumare& Reguli) {
    TDataSet& elemente = *Com.FConsumElement;
    // Both helpers keep a reference to these fields, so they must be declared before them. Moving
    // through the table below is what hands them the next row.
    const TColoaneConsum rand{&elemente};
    TSelectieRanduri selectie(Com, rand, Reguli.Mod);
    TInsumare insumare(rand, cdsConsum, Reguli);
    for (elemente.First(); !elemente.Eof(); elemente.Next())
        if (selectie.IntraRandulCurent()) insumare.AdaugaRandulCurent();
}
