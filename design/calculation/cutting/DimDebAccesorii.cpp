// Accessories on the cutting list: those that are cut themselves, profiles sold as accessories, and the pieces that an
// accessory's links derive. Those of its script stand in DimDebScriptAcc.cpp.
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/Numere.h"
#include "KSComponents/text/Texte.h"
#include "containers/BazaDateCDS.h"
#include "containers/FolderCache.h"
#include "containers/NVTrsStringsV2.h"
#include "design/bom/Legaturi.h"
#include "design/bom/rules/Regula.h"
#include "design/calculation/cutting/CalculareDimDebitare.h"
#include "design/calculation/cutting/Sertare.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/panel/Panou.h"
#include "design/model/window/FereastraUsa.h"
#include "design/orders/ComandaCFU.h"

#include <QScopedValueRollback>

namespace {

// Its window is being drawn for production documents.
bool AccesoriuPeFereastraCuDocumente(const TAccesorii& accesorii, int index) {
    // Without a parent object the window is not looked up, and the answer is false.
    const TFereastraUsa* fer = accesorii.FParinteObj ? accesorii.FereastraDeCareApartine(index) : nullptr;
    return fer && fer->FswSeScriuDocumenteNVTalvik && !fer->ExclusLaListare();
}

bool SeDebiteaza(const TAccesorii& accesorii, int index, const TComandaCFU& comanda, bool faraExcluse) {
    // When documents are made for a single accessory its index alone decides; inclusion in the
    // order and exclusion from listing are not asked.
    if (comanda.FSeGenereazaDocumenteAccesoriu) return index == accesorii.FIndexAccPtDocumenteAccesoriu;
    // The window's production documents are an alternative to the whole first condition, so they
    // bring in even an accessory that is itself excluded from listing.
    return (accesorii.GetInclusInComandaV12(index) && !(faraExcluse && accesorii.GetExclusLaListare(index))) ||
           AccesoriuPeFereastraCuDocumente(accesorii, index);
}

// Stands on the colour. One that is found under its former name takes the present one.
bool LocalizeazaCuloareAcc(TDataSet& culori, QString& culoare) {
    if (culori.Locate(u"Culoare"_s, culoare)) return true;
    if (!culori.Locate(u"CuloareVeche"_s, culoare)) return false;
    // The name is changed in the caller's variable. From DeschideTabeleCuloriAcc that is the
    // accessory's own colour, so the rows written later carry the present name.
    culoare = ValoareCampText(culori, u"Culoare"_s);
    return true;
}

QString DinPrimulDeschis(std::initializer_list<const TDataSet*> tabele, const QString& camp) {
    // The first open table answers even if its field is empty; the following ones are not tried
    // then.
    for (const TDataSet* tabel : tabele)
        if (tabel->Active()) return CitesteCampText(*tabel, camp);
    return {};
}

// Returns "(1200x800mm)", with the sizes that it has.
QString TextMarime(const TAccesoriu& acc) {
    // A size of zero is left out: 1200 and 0 give "(1200mm)", and two zeros give "(0mm)".
    QStringList marimi;
    for (const double marime : {acc.X, acc.Y})
        if (marime != 0) marimi += FloatInText(marime, FormatSettings());
    return u'(' + (marimi.isEmpty() ? u"0"_s : marimi.join(u'x')) + u"mm)"_s;
}

TDimensiuni_DimDebGen DimensiuniArticol(const TAccesoriuDebitare& articol) {
    TDimensiuni_DimDebGen dim{.C_TotalP = articol.C_Total};
    // The angles are set before the corner lengths are read. An end above 90 degrees adds its
    // corner length: Lung 1000 with U1 135, U2 90 and a corner of 50 at the first end gives 1050
    // as the length set, and LungP_UnCap grows by the same 50. The inner length is reduced last,
    // after SetLungimi.
    dim.SetUnghiuri(articol.U1, articol.U2);
    const double iesireA = articol.U1 > 90 ? dim.LungColtA : 0, iesireB = articol.U2 > 90 ? dim.LungColtB : 0;
    dim.SetLungimi(articol.Lung + iesireA + iesireB);
    dim.LungPInterior -= dim.ColturiAscutite();
    dim.LungP_UnCap += iesireA;
    return dim;
}

} // namespace

void TCalculareDimDebGen::AdaugaAccesorii(TAccesorii& Accesorii) {
    // Null when the accessories belong to something other than a panel; the current object then
    // stays as the caller set it.
    auto* panou = dynamic_cast<TPanou*>(Accesorii.FParinteObj);
    DG.ObjTipMontaj.clear();
    for (int i = 0; i < Accesorii.Count(); ++i) {
        TAccesoriu& acc = *Accesorii.PAccesoriu(i);
        // Cleared before the filter, so an accessory that is not cut does not keep an error from
        // an earlier run either.
        acc.EroriLaCalculareConsDeb = false;
        if (!SeDebiteaza(Accesorii, i, *DG.Comanda, !FOptiuni.SiAccExcluse)) continue;
        // Done for each accessory anew, since those of one panel may belong to different windows
        // or to none.
        if (panou) SeteazaObiectulAccesoriului(*panou, Accesorii.FereastraDeCareApartine(i));
        // Set back for each accessory, so that nothing from the one before carries over.
        FSursaLivrarePeFer = TSursaLivrarePeFer::Fara;
        DG.Ordine = odAccesoriu;
        DG.NrRama = 0;
        // Accessories from any other source write no rows here.
        if (acc.Sursa == tsaAccesorii) AdaugaAccesoriuCuDimDebitare(Accesorii, i);
        if (acc.Sursa == tsaProfile) AdaugaAccesoriuProfil(Accesorii, i);
    }
}

void TCalculareDimDebGen::SeteazaObiectulAccesoriului(TPanou& Panou, TFereastraUsa* Fer) {
    // An accessory of the panel that belongs to none of its windows is listed under the panel
    // itself.
    if (!Fer) return SeteazaPanou(Panou);
    IncepeObiectul();
    DeschideNoduri(NumeInMesaje(*Fer));
    SeteazaObiect(*Fer);
    // Both are set, so that the rows can be traced to the window and to the panel that holds it.
    DG.Pan = &Panou;
    DG.FerUsa = Fer;
    DG.TipObj = FFunctiiNV.ROTipObjToIndiceObj(Fer->FTip);
}

// Makes it the current accessory. Tabel holds its row.
void TCalculareDimDebGen::IncepeAccesoriul(TAccesorii& Accesorii, int IndexAcc, TKSClientDataSet& Tabel) {
    // The reference is to the shared member, which is emptied first. Fields that are not filled
    // below, such as the group and the colour tables, thus start at their defaults and must be set
    // after this call.
    TParametrii_AdaugaArticoleleDinAcc& param = FAccCurent_Param = {};
    param.TableOrig = &Tabel;
    param.Accesorii = &Accesorii;
    param.IndexAcc = IndexAcc;
    param.PAcc = Accesorii.PAccesoriu(IndexAcc);
    param.NrBuc = TruncDupaRotunjire(param.PAcc->Cantitate);
    // The first number of this accessory's pieces. DG.ID_Acc moves on only after its rows are
    // written.
    param.ID_Acc = DG.ID_Acc;
    param.Amplasare = Accesorii.Amplasare(IndexAcc);
    param.FerDeCareApartine = Accesorii.FereastraDeCareApartineOricare(IndexAcc);
    TFereastraUsa* fer = Accesorii.FereastraDeCareApartine(IndexAcc);
    // The window's drawer is taken only if there are as many pieces as windows, for example 4
    // pieces for a window made 4 times. With 3 or 8 pieces the default stays.
    if (fer && param.PAcc->NrBucDinCantitate() == fer->NrBucatiTotal()) param.ID_Fereastra = fer->FSertarFerUsa;
}

// ---- Accessories of the catalogue ----

void TCalculareDimDebGen::AdaugaAccesoriuCuDimDebitare(TAccesorii& Accesorii, int IndexAcc) {
    TAccesoriu& acc = *Accesorii.PAccesoriu(IndexAcc);
    TKSClientDataSet& catalog = FTab.cdsAccesorii;
    // The search also puts the catalogue on the accessory's row, on which the reads below depend.
    // One that is not found or not marked for cutting is left out without a message.
    if (!Cauta(&catalog, u"Denumire"_s, {acc.Denumire}) || !CitesteCampBool(catalog, u"DimDebitare"_s, false)) return;
    acc.CodOrig = ValoareCampText(catalog, u"Cod_Mag"_s);
    acc.Grupa = TrimText(CitesteCampText(catalog, u"Grupa"_s)).toString();
    // Read now, while the catalogue stands on this row, since deriving articles works with the
    // same table.
    const QString unitate = CitesteCampText(catalog, u"UM"_s);

    IncepeAccesoriul(Accesorii, IndexAcc, catalog);
    TParametrii_AdaugaArticoleleDinAcc& param = FAccCurent_Param;
    // Must follow IncepeAccesoriul, which empties these parameters.
    param.Grupa = acc.Grupa;
    param.TableCulori = &FTab.cdsAccesoriiCulori;
    param.TableCuloriInt = &FTab.cdsAccesoriiCuloriInt;
    param.TableCuloriExt = &FTab.cdsAccesoriiCuloriExt;
    DeschideTabeleCuloriAcc(acc);

    // Also the amount by which the piece numbers advance at the end, so the branch that writes a
    // single length sets it to 1.
    int nrBuc = param.NrBuc;
    if (unitate == u"functii"_s) {
        AdaugaArticoleDebitateDinAccExp();
    } else if (unitate == u"script"_s) {
        AdaugaArticoleleDinScriptAcc();
    } else if (acc.X == 0) { // the quantity is its length in metres
        // A quantity of 2.5 becomes one piece of 2500 mm.
        AdaugaAccesoriuIntreg(nrBuc = 1, acc.Cantitate * 1000);
    } else {
        // Rounding to ten decimals absorbs the noise of floating point: 3 pieces pass, while 2.5
        // pieces write nothing and use no piece numbers.
        if (nrBuc != RotunjesteLa(-10, acc.Cantitate)) return; // no whole number of pieces
        AdaugaAccesoriuIntreg(nrBuc, acc.X);
    }
    // With this setting the links are also followed for the other units. Those with the unit
    // "functii" are excepted, or their articles would be written twice.
    if (FSetariNV.SetariAccesorii_ExecutaToateFunctiile && unitate.compare(u"functii"_s, Qt::CaseInsensitive) != 0)
        AdaugaArticoleDebitateDinAccExp();
    // Reserves the numbers just used: starting at 7, three pieces leave 10 for the next accessory.
    DG.ID_Acc += nrBuc;
}

void TCalculareDimDebGen::AdaugaAccesoriuIntreg(int NrBuc, double Lung) {
    const TDataSet *culori = &FTab.cdsAccesoriiCulori, *interior = &FTab.cdsAccesoriiCuloriInt,
                   *exterior = &FTab.cdsAccesoriiCuloriExt;
    TPiesaDebitare piesa = PiesaAccesoriu(NrBuc);
    piesa.TipProfilConsDeb = u"Accesoriu"_s;
    // The category comes from the main or the interior colour table only, whereas the rule for
    // consumption may also come from the exterior one.
    piesa.CategorieCuloare = DinPrimulDeschis({culori, interior}, u"CategorieCuloare"_s);
    // The colour code is passed on only if at least one colour table is open.
    if (culori->Active() || interior->Active() || exterior->Active())
        piesa.CodCuloare = FAccCurent_Param.PAcc->CodCuloare;
    ScrieAccesoriul(piesa, Lung,
                    TipAjustareConsumDinText(DinPrimulDeschis({culori, interior, exterior}, u"OptiPtConsum"_s)));
}

// Opens the three tables of its colours where it has them, each on its colour's row.
void TCalculareDimDebGen::DeschideTabeleCuloriAcc(TAccesoriu& Acc) {
    const auto deschide = [&](TKSClientDataSet& culori, const QString& tabel, QString& culoare) {
        // Closed even if nothing is opened afterwards. Otherwise an accessory without colours
        // would find the table of the one before it still active, and AdaugaAccesoriuIntreg would
        // read from it.
        culori.Close();
        if (tabel.isEmpty() || culoare.isEmpty()) return false;
        const QString fisier = u"AccesoriiCulori"_s + tabel + u".cds"_s;
        FTab.FCache->OpenTable(culori, fisier, true);
        if (culori.Active() && LocalizeazaCuloareAcc(culori, culoare)) return true;
        // An open table means that the colour is missing, a closed one that the file is.
        AdaugaMesajDebitare(DG.Nod, culori.Active() ? FRS.rsNuExistaCuloareaX : FRS.rsFisierulXNuExista,
                            {culori.Active() ? culoare : fisier});
        return false;
    };
    TKSClientDataSet& culori = FTab.cdsAccesoriiCulori;
    // The main colour also determines the interior and exterior colours, but only where these have
    // no table of their own. Where they have one, the accessory's own choice stands and is looked
    // up below.
    if (deschide(culori, Acc.TabelCulori, Acc.Culoare)) {
        Acc.CodCuloare = CitesteCampText(culori, u"CodCuloare"_s);
        if (Acc.TabelCuloriInt.isEmpty()) Acc.CuloareInt = CitesteCampText(culori, u"CuloareInt"_s);
        if (Acc.TabelCuloriExt.isEmpty()) Acc.CuloareExt = CitesteCampText(culori, u"CuloareExt"_s);
    }
    deschide(FTab.cdsAccesoriiCuloriInt, Acc.TabelCuloriInt, Acc.CuloareInt);
    deschide(FTab.cdsAccesoriiCuloriExt, Acc.TabelCuloriExt, Acc.CuloareExt);
}

// ---- Profiles sold by length ----

void TCalculareDimDebGen::AdaugaAccesoriuProfil(TAccesorii& Accesorii, int IndexAcc) {
    TAccesoriu& acc = *Accesorii.PAccesoriu(IndexAcc);
    // The unit is tested first, so the tables of a series are prepared only for profiles sold by
    // length.
    if ((acc.UM != u"ml"_s && acc.UM != u'm') || !PregatesteSerieDimDeb(acc.SerieProfile)) return;
    TProfil& profil = acc.Profil;
    TKSClientDataSet& profile = FTab.cdsProfile;
    // The second search, by code and colour category, runs only if the first fails. Either leaves
    // the table on the row that is read from here on.
    if (!CautaInProfile(profil) &&
        !Cauta(&profile, u"Cod_Mag;CategorieCuloare"_s, {profil.Cod, profil.CulBaza.CategorieCuloare}))
        return AdaugaMesajDebitare(DG.Nod, FRS.rsNuExistaInBazaDeDate,
                                   {profil.Cod, profil.CulBaza.CategorieCuloare, profil.Denumire});
    // A profile that is excluded from cutting is left out without a message.
    if (CitesteCampBool(profile, u"ExDebitare"_s, false)) return;
    // Has to precede the reading of the colours, which are taken from the profile for the search
    // below and for the piece.
    FFunctiiNV.RemapeazaCuloriProfil(profil, {&FTab.cdsCulori, &FTab.cdsCuloriApl, &FTab.cdsCuloriPlc});
    IncepeAccesoriul(Accesorii, IndexAcc, profile);
    FAccCurent_Param.TableCulori = &FTab.cdsCulori;

    TTipAjustareConsum optimizare = TipAjustareConsumDinText(CitesteCampText(profile, u"OptiPtConsum"_s));
    // The profile's own rule takes precedence; the colour is asked only if the profile has tacNu.
    // The rule is then read from the row of the colours table on which the check leaves it.
    if (optimizare == tacNu && ExistaCuloarea(profil.CulBaza.Culoare))
        optimizare = TipAjustareConsumDinText(CitesteCampText(FTab.cdsCulori, u"OptiPtConsum"_s));

    const int nrBuc = FAccCurent_Param.NrBuc;
    TPiesaDebitare piesa = PiesaAccesoriu(nrBuc);
    // The first of these texts that is not empty wins, and the last one is a fixed fallback.
    for (const QString& tip :
         {CitesteCampText(profile, u"TipProfilConsDeb"_s), CitesteCampText(profile, u"Tip_Profil"_s), u"Accesorii"_s})
        if (piesa.TipProfilConsDeb.isEmpty()) piesa.TipProfilConsDeb = tip;
    piesa.Serie = acc.SerieProfile;
    piesa.CategorieCuloare = profil.CulBaza.CategorieCuloare;
    piesa.CodCuloare = profil.CulBaza.CodCuloare;
    ScrieAccesoriul(piesa, acc.X, optimizare);
    DG.ID_Acc += nrBuc;
}

// ---- Rows ----

// Returns what all pieces of the current accessory share; it has NrBuc identical ones.
TPiesaDebitare TCalculareDimDebGen::PiesaAccesoriu(int NrBuc) const {
    const TParametrii_AdaugaArticoleleDinAcc& param = FAccCurent_Param;
    TPiesaDebitare piesa = Piesa();
    piesa.NrBuc = NrBuc;
    piesa.Sup = piesa.SupB = 0;
    piesa.Amplasare = param.Amplasare;
    piesa.GrupaAcc = param.Grupa;
    // One drawer number for each piece, counted from the accessory's first number; callers advance
    // DG.ID_Acc by the same amount afterwards.
    piesa.ListaSertar = ListaNumere(param.ID_Acc, NrBuc);
    piesa.ListaID_FerUsa = param.ID_Fereastra;
    piesa.ID_Rama = DG.ID_RamaAcc;
    piesa.PrimulCodUnicElement = param.PAcc->CodUnicElement;
    return piesa;
}

// Writes the current accessory itself. Its table stands on its row.
void TCalculareDimDebGen::ScrieAccesoriul(TPiesaDebitare APiesa, double Lung, TTipAjustareConsum OptiPtConsum) {
    const TParametrii_AdaugaArticoleleDinAcc& param = FAccCurent_Param;
    const TAccesoriu& acc = *param.PAcc;
    APiesa.Cod = acc.CodOrig;
    APiesa.Denumire = APiesa.DenAccesoriu = acc.Denumire;
    APiesa.Culoare = acc.CuloareCompleta();
    // The piece starts with straight ends. The accessory's angles are applied after this, and only
    // if its row has one of the two angle flags, so other accessories keep straight cuts whatever
    // angles they hold.
    APiesa.Dim = TDimensiuni_DimDebGen::Dreapta(Lung);
    if (CitesteCampBool(*param.TableOrig, u"UnghiManualCaAcc"_s, false) ||
        CitesteCampBool(*param.TableOrig, u"UnghiDeLaTocCaAcc"_s, false))
        APiesa.Dim.SetUnghiuri(acc.U1, acc.U2);

    TDate_DimDebGen rand;
    rand.TabelOrigine = param.TableOrig;
    rand.ObsAccesoriu = acc.Obs;
    rand.FerDeCareApartine = param.FerDeCareApartine;
    rand.OptiPtConsum = OptiPtConsum;
    rand.LivrarePeFer = acc.LivrarePeFer;
    AdaugaInDimDebGen(APiesa, rand);
}

void TCalculareDimDebGen::AdaugaArticoleDebitateDinAccExp() {
    // A copy, because writing the articles changes the shared parameters during the loop.
    const TParametrii_AdaugaArticoleleDinAcc param = FAccCurent_Param;
    const QString& denumire = param.PAcc->Denumire;
    // Stops an accessory that leads back to itself: if A derives B and B derives A, the second A
    // gives a message and no rows.
    if (FLantAccesorii.contains(denumire)) return AdaugaMesajDebitare(DG.Nod, FRS.rsXApelRecursiv, {denumire});
    // The name leaves the chain when this call ends. The same accessory may therefore occur twice
    // side by side, but not within itself.
    const QScopedValueRollback lant(FLantAccesorii, FLantAccesorii + QStringList{denumire});

    // Numbers the articles of one accessory from 0; the articles of a nested accessory start again
    // at 0.
    int grupa = 0;
    for (const TAccesoriuDebitare& articol :
         FLegaturi.ArticoleDeDebitatDinAccExp(*param.TableOrig,
                                              {.Table = &FTab.cdsAccesoriiComp,
                                              .Table2 = &FTab.cdsAccesorii,
                                              .TableCulori = param.TableCulori,
                                              .TableCuloriInt = param.TableCuloriInt,
                                              .TableCuloriExt = param.TableCuloriExt,
                                              .Acc = {param.Accesorii, param.IndexAcc},
                                              .PAcc = param.PAcc},
                                              DG.Nod, DG.NodWarn))
        AdaugaArticolDebitat(articol, grupa++);
}

void TCalculareDimDebGen::AdaugaArticolDebitat(const TAccesoriuDebitare& Articol, int GrupaInSertar) {
    TParametrii_AdaugaArticoleleDinAcc& param = FAccCurent_Param;
    // Lasts until the end of this method, so the nested call below finds the article's table as
    // its origin, and the next article finds the former one again.
    const QScopedValueRollback tabel(param.TableOrig, Articol.TableOrig);
    const TAccesoriu& acc = *param.PAcc;

    TDate_DimDebGen rand;
    rand.TabelOrigine = Articol.TableOrig;
    rand.ListaAccScriptIndex = param.ListaAccScriptIndex;
    rand.ObsAccesoriu = Articol.Obs;
    rand.NrOchi = Articol.NrOchi;
    rand.OptiPtConsum = Articol.OptiPtConsum;
    rand.LivrarePeFer = Articol.LivrarePeFer;
    rand.FerDeCareApartine = param.FerDeCareApartine;
    rand.PozProfilSimpluRO = Articol.Pozitie;

    // The number of pieces is that of the ordered accessory, also for nested articles; how many
    // each of them needs goes into NrBucPiesa.
    TPiesaDebitare piesa = PiesaAccesoriu(param.NrBuc);
    piesa.TipProfilConsDeb = Articol.InWeldedFrame ? u"RamaSudataAcc"_s : u"Accesoriu"_s;
    // An article needed twice in a part that itself occurs 3 times counts 6 for each ordered
    // accessory.
    piesa.NrBucPiesa = Articol.NrBuc * param.NrBucParinte;
    piesa.PozProfil = piesa.PozProfilSimplu = Articol.Pozitie;
    piesa.Serie = Articol.SerieProfile;
    piesa.Cod = Articol.Cod;
    piesa.Denumire = Articol.Den;
    piesa.CategorieCuloare = Articol.CategorieCuloare;
    piesa.CodCuloare = Articol.CodCuloare;
    piesa.Culoare = Articol.Culoare;
    // Names the accessory that the article comes from and that accessory's size, but the article's
    // colour.
    piesa.DenAccesoriu = acc.Denumire + u", "_s + Articol.Culoare + u' ' + TextMarime(acc);
    piesa.Dim = DimensiuniArticol(Articol);
    piesa.GrupaInSertar = GrupaInSertar;
    AdaugaInDimDebGen(piesa, rand);
    // The table tells whether the article is itself an accessory of the catalogue. Its own row is
    // written first, then what its links derive.
    if (Articol.TableOrig == &FTab.cdsAccesorii) AdaugaArticoleleArticolului(Articol);
}

// A piece that is itself an accessory of the catalogue has links of its own. What they derive is cut for each such
// piece, and goes into the drawers of the accessory that was ordered.
void TCalculareDimDebGen::AdaugaArticoleleArticolului(const TAccesoriuDebitare& Articol) {
    TParametrii_AdaugaArticoleleDinAcc& param = FAccCurent_Param;
    // A temporary accessory with the article's name, length, quantity and colour, on which the
    // links are worked out. Identity, mounting and delivery come from the accessory above it. It
    // is declared before the rollbacks, so the shared pointer is set back before it is destroyed.
    TAccesoriu acc;
    acc.Denumire = Articol.Den;
    acc.X = Articol.Lung;
    acc.Cantitate = Articol.NrBuc;
    acc.Culoare = Articol.Culoare;
    acc.CodUnicElement = param.PAcc->CodUnicElement;
    acc.Montaj = param.PAcc->Montaj;
    acc.LivrarePeFer = param.PAcc->LivrarePeFer;
    const QScopedValueRollback curent(param.PAcc, &acc);
    // The factors multiply with depth: 3 parts with 2 pieces each make 6 for whatever those pieces
    // derive. Leaving the method restores the factor for the next article.
    const QScopedValueRollback bucati(param.NrBucParinte, param.NrBucParinte * Articol.NrBuc);
    AdaugaArticoleDebitateDinAccExp();
}
