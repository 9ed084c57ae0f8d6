// The two listing tables that get a column for every markup variable of the orders listed (declared in FiltreConsum.h):
// the offer, and the accessories of the products.
#include "design/model/FiltreConsum.h"

#include "design/definitions/model/ObjComanda.h"
#include "design/definitions/parts/Accesoriu.h"
#include "design/model/accessories/Accesorii.h"
#include "design/orders/ComandaCFU.h"
#include "design/reports/tables/DateList.h"

#include <span>

namespace {

// One row describes several columns of the same type and size. AdaugaColoane splits Nume at each
// single blank, so {u"Latime Inaltime", ftInteger} gives two integer columns. Where a list runs
// over several literals, each literal but the last must end in a blank, or two names would join
// into one. A doubled blank would give an empty name.
struct TGrupDeColoane { // of one type
    QStringView Nume;   // separated by blanks
    TFieldType Tip;
    // Stays 0 for numbers, memos and the picture; each row of a string type gives its length.
    int Marime = 0;
};

// Report templates name these columns.
constexpr TGrupDeColoane ColoaneOferta[] = {
    {u"Produs", ftWideString, 70},
    {u"Obiect RO_Obiect", ftWideString, 20},
    {u"PozObiect CodUnicOferta PozitieBaza", ftInteger},
    {u"CodObiect AmplasareObiect", ftWideString, 50},
    {u"Obs Obs2 Obs3 Obs4 Obs5 OptiuniSelFerUsa OptiuniSelComplet ReportsMsg MsgErr MsgErrRezistenta", ftWideMemo},
    {u"SerieProfileNetradusa SubSerieProfileNetradusa SerieProfile", ftWideString, 60},
    {u"ImagineSerie", ftGraphic},
    {u"Culoare", ftWideString, 200},
    {u"CuloareBaza CuloareInt CuloareExt CuloarePlc", ftWideString, 50},
    {u"CuloarePlcObs", ftWideString, 20},
    {u"DenCuloare DenCuloarePlc", ftWideString, 60},
    {u"CulBaza CulAplInt CulAplExt CulAplFlt RO_CulBaza RO_CulAplInt RO_CulAplExt RO_CulAplFlt", ftWideString, 50},
    {u"CuloareTocSus CuloareCcvSus", ftWideString, 200},
    {u"DenTermopan", ftWideString, 150},
    {u"FurnizorTermopan", ftWideString, 50},
    {u"ListaCodTermopanVirgula ListaDenTermopan", ftWideMemo},
    {u"SetFeronerie DenSetFeronerie", ftWideString, 100},
    {u"DescriereSetFeronerie OptionaleFeronerie", ftWideMemo},
    {u"CuloareFixaFeronerie", ftWideString, 30},
    {u"DenMontaj DenMontaj_Dibluri", ftWideString, 40},
    {u"TipScurgere TipSGToc TipSGCcv DenTipSG DenTipGarnituriBataie DenTipGarnituriBataieInt DenTipGarnituriBataieExt "
     u"DenTipGarnituriBataieFlt",
     ftWideString, 60},
    {u"CodCcv DenCcv CodOtelCcv DenOtelCcv CodToc DenToc DenTocSimplu CodOtelToc DenOtelToc CodCulAplIntToc "
     u"CodCulAplExtToc CodBandou DenBandou CodOtelBnd DenOtelBnd CodPrag DenPrag CodStulp DenStulp CodSpros DenSpros "
     u"CuloareSpros CodLacrimar DenLacrimar CodBaghetaDinConsum DenBaghetaDinConsum CodPrSupBaghetaDinConsum "
     u"DenPrSupBaghetaDinConsum CodGarnituraGeamDinConsum DenManer",
     ftWideMemo},
    {u"CoteManerDeJos CoteManerFalt", ftWideMemo},
    {u"ArticoleFeronerie", ftWideMemo},
    {u"CodBalamaUsa", ftWideString, 100},
    {u"DenBalamaUsa", ftWideMemo},
    {u"CantitateBalamaUsa", ftWideString, 20},
    {u"Cantitate CantitateFerUsi", ftInteger},
    {u"Suprafata SuprafataBruta", ftFloat},
    {u"Fero_Desc", ftWideMemo},
    {u"Transmitanta Transmitanta_Uf Transmitanta_Af Transmitanta_Ug Transmitanta_Ag Transmitanta_PSIg Transmitanta_lg "
     u"Transmitanta_Aw FactorSolar_Sf FactorSolar_Sg FactorSolar_Sw FactorSolar_alfa g_FactorSolarTotal "
     u"Acc_alfa_FactorAbsorbtieExt Acc_rho_FactorReflexieExt Acc_tau_FactorTransmisieExt",
     ftFloat},
    {u"IzolareFonica", ftString, 15},
    {u"IzolareFonicaTerm_Rw IzolareFonicaTerm_C IzolareFonicaTerm_Ctr", ftInteger},
    {u"TransLuminoasa PermLaEnergTotala", ftFloat},
    {u"ParamPerformanta0 ParamPerformanta1 ParamPerformanta2 ParamPerformanta3 ParamPerformanta4 ParamPerformanta5 "
     u"ParamPerformanta6 ParamPerformanta7 ParamPerformanta8 ParamPerformanta9 ParamPerformanta10 ParamPerformanta11 "
     u"ParamPerformanta12 ParamPerformanta13 ParamPerformanta14 ParamPerformanta15 ParamPerformanta16 "
     u"ParamPerformanta17 ParamPerformanta18 ParamPerformanta19 ParamPerformanta20",
     ftString, 50},
    {u"Tipologie", ftWideString, 50},
    {u"Latime Inaltime", ftInteger},
    {u"Imagine", ftWideString, 20},
    {u"Geam_NrOchi Geam_Latime Geam_Inaltime Geam_x Geam_Denumire Geam_Cantitate Geam_CodBagheta Geam_CodGarnituraGeam",
     ftWideMemo},
    {u"DeschidereExterior", ftString, 1},
    {u"GreutateKg", ftFloat},
    {u"TermenAprovizionare", ftInteger},
    {u"TipImbColt", ftString, 50},
    {u"C_BuzaSt C_BuzaDr C_BuzaSus C_BuzaJos", ftFloat},
    {u"LatimeGolTrecere LatimeGolTrecereActiv InaltimeGolTrecere", ftInteger},
    {u"C_BuzaX", ftMemo},
    {u"AreSusJosStDrClare", ftString, 1},
    {u"Sertar_v2_FerUsa Carucior_v2_FerUsa", ftWideMemo},
};

// Here the names are prefixes of the variable's name.
constexpr TGrupDeColoane ColoaneVariabilaPozitie[] = {{u"Var_ ObjVar_", ftFloat}, {u"Den_", ftWideString, 20}};
// Accessories get no ObjVar_ column, unlike the positions of the offer. A variable named L1 gives
// Var_L1 and Den_L1.
constexpr TGrupDeColoane ColoaneVariabilaAccesoriu[] = {{u"Var_", ftFloat}, {u"Den_", ftWideString, 20}};

// Joins each name of the groups with the suffix and adds it as a column unless the definitions
// already hold it. The first definition therefore wins with its type and size, and a variable that
// occurs in ten positions still gives one set of columns.
void AdaugaColoane(TFieldDefs& campuri, std::span<const TGrupDeColoane> coloane, const QString& sufix = {}) {
    for (const TGrupDeColoane& grup : coloane)
        for (QStringView nume : grup.Nume.split(u' '))
            if (const QString camp = nume.toString() + sufix; campuri.IndexOf(camp) < 0)
                campuri.Add(camp, grup.Tip, grup.Marime);
}

// The variable's name serves as the suffix, so the groups passed here must hold prefixes. Entries
// without EsteVariabila give no columns.
void AdaugaVariabile(TFieldDefs& campuri, std::span<const TGrupDeColoane> coloane,
                     const TArrayOfTVariabila& variabile) {
    for (const TVariabila& variabila : variabile)
        if (variabila.EsteVariabila) AdaugaColoane(campuri, coloane, variabila.Den);
}

// A null list adds nothing, so callers can pass on what they get without testing it.
void AdaugaVariabileleAccesoriilor(TFieldDefs& campuri, const TAccesorii* lista) {
    if (!lista) return;
    // Accessories often share variables; the test for an existing name in AdaugaColoane keeps
    // their columns single.
    for (const TAccesoriu& accesoriu : lista->FAccesorii)
        AdaugaVariabile(campuri, ColoaneVariabilaAccesoriu, accesoriu.VariabileAdausuri);
}

} // namespace

// Builds only the structure of the table and leaves it open without rows. All positions are gone
// through before the table is created, because its columns come from the definitions gathered up
// to that moment.
void CreeazaTabelOfertaListare(TComandaCFU& Comanda, TClientDataSet& cds) {
    cds.Close();
    cds.FieldDefs().Clear();
    // The fixed columns go in first, so a variable's column can never take the place or change the
    // type of a column that the templates name.
    AdaugaColoane(cds.FieldDefs(), ColoaneOferta);
    // Positions count from 1 up to and including the last one. A position without an object is
    // skipped.
    for (int pozitie = 1; pozitie <= Comanda.UltimaPozitie(); ++pozitie)
        if (const TObjComanda* obj = Comanda.ObiectDupaPozitie(pozitie))
            AdaugaVariabile(cds.FieldDefs(), ColoaneVariabilaPozitie, obj->VariabileAdausuri());
    cds.CreateDataSet();
    // With the change log off, rows go straight into the data and no record of each edit piles up
    // beside them.
    cds.SetLogChanges(false);
}

// Adds the variables of all the orders to one table, so an order's rows also have the columns of
// the other orders' variables. The pointers in Comenzi must not be null.
void CompleteazaTabelAccesoriiProdus(const std::vector<TComandaCFU*>& Comenzi, TClientDataSet& cds) {
    // Has to come before the loops, which extend the field definitions that this call leaves in
    // the dataset.
    TDateList::RecreazaTabelAccesoriiProdus_Simplu(cds);
    for (TComandaCFU* comanda : Comenzi) {
        for (int pozitie = 1; pozitie <= comanda->UltimaPozitie(); ++pozitie)
            AdaugaVariabileleAccesoriilor(cds.FieldDefs(),
                                          AccesoriiFereastraSauPanou(comanda->ObiectDupaPozitie(pozitie)));
        // The order has accessories of its own, outside its positions; their variables need
        // columns too.
        AdaugaVariabileleAccesoriilor(cds.FieldDefs(), comanda->FAccesorii.get());
    }
    // Comes after the last order, since columns defined later would not be in the created table.
    cds.CreateDataSet();
    cds.SetLogChanges(false);
}
