// The listing of assembly materials: the consumption rows that come from the catalogue's assembly articles.
#include "KSComponents/data/FunctiiDataSet.h"
#include "containers/NVTrsStringsV2.h"
#include "design/calculation/consumption/CalculareConsum.h"
#include "design/definitions/model/DefinitiiRapoarte.h"
#include "design/engine/NVEngine.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/window/ReguliPozitie.h"
#include "design/orders/ComandaCFU.h"
#include "design/reports/builder/CreareTabeleListare.h"
#include "design/reports/builder/RandListare.h"
#include "design/reports/tables/DateList.h"

#include <QScopeGuard>

namespace {

// Lists the consumption rows marked by Origine_cdsArticoleMontaj, summed and, unless only sums are
// asked for, also by position for one order. The public operation calculates the consumption,
// empties the target tables and runs ListeazaArticoleMontaj over each source. That function
// filters the source, walks it and, between Append and Post, has the article columns written first
// and those of the position after them.
void ScrieArticolul(const TRandListare& rand, const TDataSet& consum, const QString& fisier) {
    rand.Copiaza(consum, u"Pozitie Produs Categorie DenCategorie CodSimplu Cod_Mag Culoare CodCuloare Denumire "
                         "CantitateStr Cantitate Marca Valuta FisaMontaj MaterialeMontaj Gramaj ProcentPierdere"_s);
    if (!rand.FNVEng.BazaDeDateBlocata()) rand.Copiaza(consum, u"PretCuTaxe"_s);
    rand.Scrie({{u"FisierComanda"_s, fisier},
                {u"ListaAccScriptIndex"_s, -1},
                {u"OrdineCategorie"_s, 0},
                {u"UM"_s, rand.FNVEng.RS()->TraduceUM_DinRO(ValoareCampText(consum, u"UM"_s))},
                {u"Imagine"_s, u"-1"_s},
                {u"LivrarePeFer"_s, Bifa(ValoareCampBool(consum, u"LivrarePeFer"_s))}});
}

// Must run after ScrieArticolul, whose "-1" in Imagine it replaces with the index of the drawn
// position.
void ScriePozitia(const TRandListare& rand, const TObjComanda& obj, int imagine) {
    if (ComandaLui(obj).swSeFolosesteCodifElemente()) rand.Scrie(u"Produs"_s, NumeProdus(obj));
    rand.Scrie(
        {{u"CodObiect"_s, obj.CodObj()}, {u"Amplasare"_s, obj.Amplasare()}, {u"Imagine"_s, QString::number(imagine)}});
}

// PozitieAccesoriiComanda stands for the order's own accessories, so it is tested before the
// search for an object. Any other number without an object is not listed.
bool PozitiaSeListeaza(const TComandaCFU& comanda, int pozitie) {
    if (pozitie == PozitieAccesoriiComanda) return !comanda.FAccesorii->ExcluseToateLaListare();
    const TObjComanda* obj = comanda.ObiectDupaPozitie(pozitie);
    return obj && !obj->ExclusLaListare();
}

// comanda: whose positions the rows name; null for summed rows.
void ListeazaArticoleMontaj(const TRandListare& rand, TDataSet& consum, const TComandaCFU* comanda,
                            const QString& fisier) {
    // Switches the filter off on every way out, exceptions included; otherwise later readers of
    // this dataset would see the assembly rows alone.
    const auto faraFiltru = qScopeGuard([&] { consum.SetFiltered(false); });
    consum.SetFilter(u"Origine_cdsArticoleMontaj=True"_s);
    consum.SetFiltered(true);
    const TField& pozitie = consum.FieldByName(u"Pozitie"_s);
    const TObjComanda* precedent = nullptr;
    int imagine = -1;
    for (consum.First(); !consum.Eof(); consum.Next()) {
        TObjComanda* obj = comanda ? comanda->ObiectDupaPozitie(pozitie.AsInteger()) : nullptr;
        // Adjacent rows of one position share an index: rows of A, A, B call AdaugaObj twice. Rows
        // of a position that were not adjacent would call it again.
        if (obj && obj != precedent) imagine = rand.FNVEng.DefRapoarte()->AdaugaObj(obj);
        precedent = obj;
        if (comanda && !PozitiaSeListeaza(*comanda, pozitie.AsInteger())) continue;
        rand.FTabel.Append();
        ScrieArticolul(rand, consum, fisier);
        if (obj) ScriePozitia(rand, *obj, imagine);
        rand.FTabel.Post();
    }
}

} // namespace

void TCreareTableleListare::CreazaTabelListareConsumMontaj(TComandaCFU* ComandaSel, const TComenzi& Comenzi,
                                                           double Dubiu, bool Insumat, QString& ValutaFinala) {
    // Each mode needs its own input: Comenzi for sums, ComandaSel otherwise. Without it the tables
    // and ValutaFinala stay untouched.
    if (Insumat ? Comenzi.empty() : !ComandaSel) return;
    // Prepares the rows by position that the last call reads from ComandaSel->FConsum; the sums
    // are read from cdsConsum.
    if (!Insumat) FConsum->CalculatieConsum(*ComandaSel, Dubiu, true);
    const TConsum::TInsumare suma = FConsum->CalculatieConsumInsumat(
        Insumat ? Comenzi : TComenzi{ComandaSel}, Dubiu, true, FConsum_InsumeazaStrictDupaCod, mnfuNeExclusLaListare);
    ValutaFinala = suma.ValutaFinala;

    // The file name is given for exactly one order in Comenzi; with two the column stays empty.
    const QString fisier = Comenzi.size() == 1 ? Comenzi.front()->DoarFisierComanda() : QString();
    TKSClientDataSet &lista = FDateList->cdsListareConsum, &insumat = FDateList->cdsListConsInsumat;
    lista.EmptyDataSet();
    insumat.EmptyDataSet();
    ListeazaArticoleMontaj({insumat, *FNVEng}, FDateList->cdsConsum, nullptr, fisier);
    FDateList->cdsConsum.EmptyDataSet();
    // For sums both tables end up with the same rows, and the pass by position is skipped.
    if (Insumat) return CopiazaDateCDS(lista, insumat);
    ComandaSel->FConsum->SetIndexName(u"IndexPrimar"_s);
    ListeazaArticoleMontaj({lista, *FNVEng}, *ComandaSel->FConsum, ComandaSel, fisier);
}
