// The tables of a series change, and its rules for glass, hardware and colours. Those for profiles are in
// MapareSerieProfile.cpp.
#include "design/editing/series/MapareSerie.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/StringTree.h"
#include "containers/BazaDateCDS.h"
#include "containers/FolderCache.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/parts/CuloriVizibile.h"
#include "design/editing/changes/PreluareFereastra.h"
#include "design/editing/creation/AlegeriCatalog.h"
#include "design/editing/creation/TabeleSerie.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FiltreCatalog.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/opening/Ochi.h"
#include "design/model/ring/Rama.h"
#include "design/orders/ComandaCFU.h"

// Finds what stands in the new series for the glass, hardware and colours of the old one.
// PregatesteSerieNoua checks the pair of series, builds the prefix of the table names and turns
// the catalogue through AlegeSeria; DeschideTabeleSchimbare then opens the three change tables,
// which the glass and hardware lookups search. Colours and settings need AlegeSeria alone. The
// methods share the cursors of FTab and FSetari, so the row on which one of them stops is often
// the row that the next one reads.
TMapareSerie::TMapareSerie(TNVEngine& engine)
    : FNVEng(engine), FFunctiiNV(*engine.FunctiiNV()),
      FTab({tabSeriiProfile, tabSetariFeronerieImplicita, tabProfile, tabCulori, tabCuloriApl, tabCuloriPlc,
            tabListaSeturi, tabMontaj, tabScurgere, tabImbinariColt, tabOptiuniSel},
           CacheDate(engine)) {}

void TMapareSerie::PregatesteTabele() {
    FTab.RedeschideTabele();
    // This second catalogue exists once the change group of an old profile has been asked for.
    if (FTabProfileVechi) FTabProfileVechi->RedeschideToateTabele();
    // FSetari is a clone of the engine's settings table, so that table has to be read again too.
    FNVEng.TabConsDeb()->RedeschideTabele(false, {tabSetariSeriiProfile, tabTipuriUmplutura});
}

void TMapareSerie::AlegeSeria(const TNumeSerie& noua) {
    FNoua = noua;
    CloneazaLista(FSetari, FNVEng.TabConsDeb()->cdsSetariSeriiProfile, {});
    // The condition 1=0 leaves FSetari open but empty, so that a setting is not taken from a row
    // that belongs to another series.
    if (!TComandaCFU::CautaSetariSerie(FSetari, noua.Serie, noua.SubSerie))
        Filtreaza(FSetari, u"1=0"_s); // no other series' row serves
    // The search may settle for another sub-series of the same series. The flag records this, and
    // the lists of accepted profile codes then do not count.
    FSubSerieGasita = !FSetari.IsEmpty() && Setare(u"SubSerie"_s) == noua.SubSerie;
    FTab.SeteazaSerie(noua.Serie);
}

bool TMapareSerie::PregatesteSerieNoua(const TNumeSerie& veche, const TNumeSerie& noua, TStringTreeNode& nod) {
    const TNVTrsStringsV2& rs = *FNVEng.RS();
    const auto refuza = [&](const QString& mesaj, const QString& nume) {
        nod.AddChild(FormateazaMesaj(mesaj, {nume}));
        return false;
    };
    TDataSet& serii = FTab.cdsSeriiProfile;
    const auto cod = [&](const QString& serie) {
        return serii.Locate(u"DENUMIRE"_s, serie) ? ValoareCampText(serii, u"COD"_s) : QString();
    };
    const QString codNou = cod(noua.Serie);
    // A refusal here leaves the former pair of series in place; the later ones come when
    // AlegeSeria has already turned to the new series.
    if (codNou.isEmpty()) return refuza(rs.rsNuExistaSeriaDeProfile, noua.Serie);
    FVeche = veche;
    // Codes A1 and B2 with sub-series S give A1_B2S, and so the table A1_B2S_Profile.
    FPrefix = cod(veche.Serie) + u'_' + codNou + noua.SubSerie;
    AlegeSeria(noua);

    TDataSet& feronerie = FTab.cdsSetariFeronerieImplicita;
    // Apart from the check, this puts the cursor on the row of the new series, from which
    // SchimbaFeroneriaCcv reads the hardware group.
    if (!feronerie.Active() || !feronerie.Locate(u"SERIEPROFILE"_s, noua.Serie))
        return refuza(rs.rsNuEsteDefinitaSeriaX, noua.Serie);
    // The settings of a sub-series can forbid that a change leads to it; without the field it is
    // allowed.
    if (CitesteCampBool(FSetari, u"ExSchimbareSerie"_s, false))
        return refuza(rs.rsSchimbareSerieNuPeSubSeriaX, noua.Serie + u" - "_s + noua.SubSerie);
    return true;
}

bool TMapareSerie::DeschideTabeleSchimbare(const TComandaCFU& comanda, TStringTreeNode* nod) {
    if (FVeche == FNoua) return false;
    const TNVTrsStringsV2& rs = *FNVEng.RS();
    const struct {
        TKSClientDataSet& Tabel;
        QString Nume, Lipseste;
    } tabele[] = {
        {FTab.cdsSchimbareProfile, FPrefix + u"_Profile"_s, rs.rsNuEsteDefinitaSchimbareaProfilelorDinXinX},
        {FTab.cdsSchimbareTermopan, FPrefix + u"_Termopan"_s, rs.rsNuEsteDefinitaSchimbareaGeamuluiDinXinX},
        {FTab.cdsSchimbareFeronerie, FPrefix + u"_Feronerie"_s, rs.rsNuEsteDefinitaSchimbareaFeronerieiDinXinX}};
    // Stops at the first table that is missing: those before it stay open, and those after it are
    // not touched.
    for (const auto& [tabel, nume, lipseste] : tabele) {
        tabel.Close();
        if (!FTab.TableExists(nume)) {
            // An order without positions has nothing to change, so it gets no message, though the
            // result is still false.
            if (nod && comanda.NrPozitii() > 0)
                nod->AddChild(
                    FormateazaMesaj(lipseste, {comanda.FSerieProfile, FNoua.Serie + u"  "_s + FNoua.SubSerie}));
            return false;
        }
        FTab.FCache->OpenTable(tabel, nume + u".cds"_s);
    }
    return true;
}

QString TMapareSerie::Setare(const QString& camp) const { return CitesteCampText(FSetari, camp); }

bool TMapareSerie::ExcludePlacarea() const { return CitesteCampBool(FSetari, u"ExcludePlacarea"_s, false); }

QString TMapareSerie::TipMontaj(const QString& vechi) {
    // An empty type stays empty and does not become the default. A closed table counts as one that
    // lacks the type.
    const bool ramane = vechi.isEmpty() || (FTab.cdsMontaj.Active() && FTab.cdsMontaj.Locate(u"TIPMONTAJ"_s, vechi));
    return ramane ? vechi : Setare(u"TIPMONTAJ"_s);
}

std::optional<TTermopan> TMapareSerie::Termopan(const QString& denumire) {
    TDataSet& schimbari = FTab.cdsSchimbareTermopan;
    if (!schimbari.Locate(u"Denumire"_s, denumire)) return {};
    return TermopanDupaNume(FNVEng, ValoareCampText(schimbari, u"NDenumire"_s));
}

// ---- Hardware ----

TCerceveaNoua TMapareSerie::SchimbaFeroneriaCcv(TOchi& ochiV, const QString& tipProfilNou, TStringTreeNode* nodWarn) {
    // Starts from the present sash and changes what the new series asks for. An entry of the
    // change table comes first; without one the set stays if the new series lists it, else the
    // defaults give brand and set.
    TCerceveaNoua ccv = CerceveaCaInOchiul(ochiV);
    ccv.swDeschidereInt = FFunctiiNV.RO_ProfilCcvInterior(tipProfilNou);
    const auto& [deschidere, fel, marca, set] = ochiV.FFeronerie;
    const QString campuri = u"Deschidere;FU;Marca;SetF"_s;
    // The opening is looked up in its form without a hand, so that one row serves left and right.
    const QVariantList cheie = {FFunctiiNV.DeschidereStDrX_RO(deschidere), fel, marca, set};

    if (TDataSet& schimbari = FTab.cdsSchimbareFeronerie; schimbari.Locate(campuri, cheie)) {
        const auto nou = [&](const QString& camp) { return ValoareCampText(schimbari, camp); };
        ccv.Feronerie = {nou(u"NDeschidere"_s), nou(u"NFU"_s), nou(u"NMarca"_s), nou(u"NSetF"_s)};
        QString& deschidereNoua = ccv.Feronerie[0];
        // Puts back the hand that the key left out: when the old opening ends in S, a new one
        // ending in X gets S in its place, otherwise D. TipDeschidere is derived from the name
        // below, so this has to come first.
        if (FFunctiiNV.EsteDeschidereStDrX_RO(deschidereNoua))
            deschidereNoua.back() = deschidere.endsWith(u'S') ? u'S' : u'D';
        ccv.TipDeschidere = FFunctiiNV.ModDeschidere_RO(deschidereNoua);
        if (ochiV.DeschidereExterior()) ccv.TipDeschidere = FFunctiiNV.DeschidereOpusa_StDr(ccv.TipDeschidere);
    } else if (!FTab.cdsListaSeturi.Active() || !FTab.cdsListaSeturi.Locate(campuri, cheie)) {
        PuneFeroneriaImplicita(ccv, ochiV, nodWarn);
    }

    // When the old and the new top profile differ in being interior, the hand in the hardware's
    // opening is swapped. This holds for all three ways above, so it follows them.
    if (FFunctiiNV.RO_ProfilCcvInterior(ochiV.FRama->PProfilSus()->TipProfil) != ccv.swDeschidereInt)
        ccv.Feronerie[0] = FFunctiiNV.DeschidereOpusaStDr_RO(ccv.Feronerie[0]);
    // Read last, because PuneFeroneriaImplicita may have moved the cursor to the row of another
    // group.
    ccv.GrupaFeronerie = CitesteCampText(FTab.cdsSetariFeronerieImplicita, u"Grupa"_s);
    return ccv;
}

// Takes brand and set from the defaults of the new series, since only its sets can be placed.
void TMapareSerie::PuneFeroneriaImplicita(TCerceveaNoua& ccv, TOchi& ochiV, TStringTreeNode* nodWarn) {
    const auto spune = [&](const QString& mesaj, const QStringList& valori) {
        if (nodWarn) nodWarn->AddChild(FormateazaMesaj(mesaj, valori));
    };
    // The names are references into ccv.Feronerie, so the assignments at the end change the sash
    // itself. The warning is given before them and thus shows the old brand and set.
    auto& [deschidere, fel, marca, set] = ccv.Feronerie;
    spune(FNVEng.RS()->rsPtXXXXNuEsteDefinitaSchimbarea, {deschidere, fel, marca, set});

    TDataSet& implicite = FTab.cdsSetariFeronerieImplicita;
    const QString& grupa = ochiV.FGrupaFeronerie;
    if (!FFunctiiNV.cdsSetariFeronerieImplicita_Locate(implicite, FNoua.Serie, FNoua.SubSerie, grupa, false)) {
        // Without the group, any row of the new series serves; the message needs the cursor there
        // already, since it names the group found.
        implicite.Locate(u"SERIEPROFILE"_s, FNoua.Serie);
        spune(FNVEng.RS()->rsNuEsteDefinitaGrupaDeFerXLaSeriaXFolosesteGrupaX,
              {grupa, FNoua.Serie, ValoareCampText(implicite, u"Grupa"_s)});
    }
    // The opening decides which pair of columns counts: a prefix P reads the brand from P_M and
    // the set from P_T.
    const QString prefix =
        FFunctiiNV.DeterminaCampDinSetariFeronerieImplicita(deschidere, fel, ochiV, ochiV.FActiv, implicite);
    marca = CitesteCampText(implicite, prefix + u"_M"_s);
    set = CitesteCampText(implicite, prefix + u"_T"_s);
}

// ---- Colours ----

bool TMapareSerie::CuloareAcceptataDeSerie(const TCuloareSimplu& culoare) {
    // Without open settings there is nothing to restrict the choice.
    if (!FSetari.Active()) return true;
    const QString zone = FNVEng.SetariNV()->ZoneOfertare();
    const auto oferita = [&](TDataSet& culori, const QString& nume, const QString& lista) {
        return LocateCuloareVizibila(culori, nume, Setare(lista).trimmed(), zone);
    };
    // The base colour and the three others must each be offered, every one against its own list;
    // the first that fails ends the test.
    return oferita(FTab.cdsCulori, culoare.Baza, u"CuloriAcceptate"_s) &&
           oferita(FTab.cdsCuloriApl, culoare.AplInt, u"CuloriAplIntAcceptate"_s) &&
           oferita(FTab.cdsCuloriApl, culoare.AplExt, u"CuloriAplExtAcceptate"_s) &&
           oferita(FTab.cdsCuloriApl, culoare.AplFlt, u"CuloriAplFltAcceptate"_s);
}

TCuloareSimplu TMapareSerie::CuloareImplicitaSerie() const {
    // The values go in by position: base, then AplInt, AplExt and AplFlt.
    return {Setare(u"CULOARE"_s), Setare(u"CuloareAplInt"_s), Setare(u"CuloareAplExt"_s), Setare(u"CuloareAplFlt"_s)};
}
