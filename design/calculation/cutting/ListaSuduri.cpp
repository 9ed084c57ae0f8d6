// The weld list: one row for each outer frame, sash and frame of an accessory, for the welding and corner-cleaning
// machines.
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/Numere.h"
#include "containers/BazaDateCDS.h"
#include "containers/NVTrsStringsV2.h"
#include "design/calculation/cutting/CalculareDimDebitare.h"
#include "design/calculation/cutting/ColoaneDebitare.h"
#include "design/calculation/cutting/DateSudura.h"
#include "design/calculation/cutting/RanduriFeronerie.h"
#include "design/calculation/cutting/Sertare.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/model/accessories/ProfileSupPeLaturi.h"
#include "design/model/opening/Ochi.h"
#include "design/model/ring/Rama.h"
#include "design/model/window/FereastraUsa.h"
#include "design/reports/tables/DateList.h"

namespace {

// Returns the code of the additional profile that is welded with that side of the outer frame; empty for none.
QString CodPrSupSudat(const TFereastraUsa& fer, TPozitieProfilSDSJ pozitie) {
    // A side without additional profiles has no list, and a list may have no visible item; both
    // cases give an empty code, as does a profile welded at one end only.
    const TProfileSupLatura* lista = fer.FPrSup->ProfilSupDupaPozitie(pozitie);
    const TProfilSupLatura* adaus = lista ? lista->PrimulProfilSauAccVizibil() : nullptr;
    return adaus && adaus->FSuduraSt && adaus->FSuduraDr ? adaus->FProfil.Cod : QString();
}

// Shared by the welded bars and the outer frame, so a change to the format of these lists reaches
// both sets of columns.
void ScrieBalamalele(const TColoaneBalamale& coloane, const TListeBalamale& liste) {
    coloane.PozLat.SetAsString(liste.PozLat);
    coloane.PozRef.SetAsString(liste.PozRef);
    coloane.Cod.SetAsString(liste.Cod);
    coloane.Cota.SetAsString(liste.Cota);
    coloane.IDUnicProfil.SetAsString(liste.IDUnicProfil);
}

// A default bar is also passed here to fill a slot that has no bar, so the columns then take the
// default values of TBandouSudura.
void ScrieBandoulSudat(const TColoaneBandouSudura& coloane, const TBandouSudura& bandou) {
    coloane.Cod.SetAsString(bandou.Cod);
    coloane.Cota.SetAsFloat(bandou.Cota);
    coloane.Lung.SetAsFloat(bandou.Lung);
    coloane.IDUnicProfil.SetAsInteger(bandou.IDUnicProfil);
    coloane.Balamale->SetAsString(bandou.LaColturi.Balamale);
    coloane.CoduriBalamale->SetAsString(bandou.LaColturi.Coduri);
    ScrieBalamalele(coloane.ToateBalamale, bandou.Toate);
}

// Parallel lists with one item for each bar, also for one without hinges.
void ScrieBandourileNesudate(const TColoaneBandouSudura& coloane, const std::vector<TBandouSudura>& bandouri) {
    // The commas are kept as soon as one bar has text, so that position n means the same bar in
    // each of the lists: three bars with a hinge only on the second give ",X,". If no bar has
    // text, the column gets an empty string instead of bare commas.
    const auto scrie = [&](TField& camp, const auto& text) {
        QStringList texte;
        for (const TBandouSudura& bandou : bandouri) texte += text(bandou);
        camp.SetAsString(texte.join(QString()).isEmpty() ? QString() : texte.join(u','));
    };
    using TBandou = const TBandouSudura&;
    scrie(coloane.Cod, [](TBandou bandou) { return bandou.Cod; });
    // Rounded before it becomes text, because these columns hold lists in text form; the columns
    // of a welded bar take the number itself.
    scrie(coloane.Cota, [](TBandou bandou) { return FloatInText(RotunjesteLa(-4, bandou.Cota)); });
    scrie(coloane.Lung, [](TBandou bandou) { return FloatInText(RotunjesteLa(-4, bandou.Lung)); });
    scrie(coloane.IDUnicProfil, [](TBandou bandou) { return QString::number(bandou.IDUnicProfil); });
    scrie(coloane.ToateBalamale.PozLat, [](TBandou bandou) { return bandou.Toate.PozLat; });
    scrie(coloane.ToateBalamale.PozRef, [](TBandou bandou) { return bandou.Toate.PozRef; });
    scrie(coloane.ToateBalamale.Cod, [](TBandou bandou) { return bandou.Toate.Cod; });
    scrie(coloane.ToateBalamale.Cota, [](TBandou bandou) { return bandou.Toate.Cota; });
}

// The table has a fixed number of slots for welded bars and one set of list columns for the
// others. Slots beyond the last bar are written with defaults, and welded bars beyond the last
// slot are not written.
void CompleteazaCampuriSuduraBadouri(const TColoaneBandouriSudura& coloane, const TBandouriSudura& bandouri) {
    for (size_t i = 0; i < coloane.Sudate.size(); ++i)
        ScrieBandoulSudat(coloane.Sudate[i], i < bandouri.Sudate.size() ? bandouri.Sudate[i] : TBandouSudura());
    ScrieBandourileNesudate(coloane.Nesudate, bandouri.Nesudate);
}

} // namespace

// The rows of one ring: one for each piece of its object, or one for all.
class TRandSudura {
public:
    TRandSudura(TCalculareDimDebGen& calcul, const TCalculareDimDebGen::TRamaDeSudat& date);
    void Scrie(int bucata);

private:
    // A frame of an accessory has no ring, so each side then answers with the one profile in
    // FDate, which must be set in that case.
    const TProfil& Profil(TPozitieProfilSDSJ latura) const {
        return FRama ? *FRama->PProfilLatura(latura) : *FDate.Profil;
    }
    double CuDeviatii(double marime, const TProfil& profil) const;
    void NumaraLaturileSudate();
    void AlegeCuloarea();
    void ScrieObiectul() const;
    void ScrieBucata(int bucata) const;
    void ScrieProfilele() const;
    void ScrieVecinii() const;
    void ScrieFereastra(int bucata) const;
    void ScrieBalamaleleTocului() const;
    void ScrieBalamaDeJos() const;

    // The calculation, the general data and the ring data are held by reference, so they must
    // outlive this object. FDate and FRama are declared before FProfil because Profil() reads both
    // of them while FProfil is being initialised.
    TCalculareDimDebGen& FCalcul;
    const TDateGenerale_DimDebGen& DG;
    const TColoaneSudura& FCol;
    const TCalculareDimDebGen::TRamaDeSudat& FDate;
    // Null for a frame of an accessory; what needs the model's ring is skipped then.
    TRama* const FRama;
    // True for a ring without a parent opening. Code that reads FParinteOchi must test this first.
    const bool FEsteToc;
    TProfil FProfil; // the top one, in the colour of its bar
    QString FCodCuloare;
    // The number of sides reported to the machine: 4, 3 or 0. It stays 4 for a frame of an
    // accessory, which is not examined.
    int FNrLaturi = 4;
    // Only marks the row through ExclusDejaDinDebitare; an excluded ring is still written to the
    // list.
    bool FExclusa = false;
    // Filled for an outer frame only; other rows write the defaults.
    TBalamaleToc FBalamale;
    TBandouriRama FBandouri;
};

// With swCuID, 3 pieces give three rows of one piece each, numbered from 0 here; without it they
// give one row with a quantity of 3. The ring is examined once, in the constructor, and its rows
// share the result.
void TCalculareDimDebGen::AdaugaInListaSuduri(const TRamaDeSudat& Rama) {
    TRandSudura rand(*this, Rama);
    for (int bucata = 0; bucata < (FOptiuni.swCuID ? Rama.NrBuc : 1); ++bucata) rand.Scrie(bucata);
}

// Puts blank labels at the head of the list, so it has to run before the first ring is added.
// Nothing happens when the setting is off or no function for asking the user is set.
void TCalculareDimDebGen::EticheteGoaleLaInceput() {
    if (!FVarNV.swArticoleGoaleLaInceput || !FInputQuery) return;
    // A cancelled question gives an empty text, which like any text that is not a number counts as
    // 0 labels. A negative number adds none either.
    const QString raspuns = FInputQuery(FRS.rsEticheteGoale, FRS.rsEticheteGoale, u"0"_s).value_or(QString());
    for (int ramase = TextInIntreg(raspuns.trimmed()).value_or(0); ramase > 0; --ramase) {
        FDateList.cdsListaSuduri.Append();
        FColoane->Sudura.EmptyLabel.SetAsString(MarcajX(true));
        FDateList.cdsListaSuduri.Post();
    }
}

// FProfil is the row's own profile, so the colour chosen for the bar can be put into it. Its
// colour code is only a first value, which AlegeCuloarea replaces when there is a ring.
TRandSudura::TRandSudura(TCalculareDimDebGen& calcul, const TCalculareDimDebGen::TRamaDeSudat& date)
    : FCalcul(calcul), DG(calcul.DG), FCol(calcul.FColoane->Sudura), FDate(date), FRama(date.Rama),
      FEsteToc(FRama && !FRama->FParinteOchi), FProfil(Profil(ppSus)), FCodCuloare(FProfil.CulBaza.CodCuloare) {
    // The steps below read the opening of the ring. A frame of an accessory keeps four sides, the
    // colour of its profile and empty hinge and bar lists.
    if (!FRama) return;
    NumaraLaturileSudate();
    AlegeCuloarea();
    if (FEsteToc) FBalamale = BalamalePeToc(*FRama);
    FBandouri = BandouriPentruSudura(*FRama);
}

// Four corners, the two of three sides, or none. A machine for mechanical joints counts those.
void TRandSudura::NumaraLaturileSudate() {
    TOchi& ochi = *FRama->FOchi;
    const TDataSet* masina = FCalcul.FOptiuni.SetariMasini;
    const bool acelasiProfil = ochi.ToateLaturileAuAcelasiProfil(true, true);
    // A ring that is not a rectangle is excluded whatever its number of sides turns out to be.
    FExclusa = !ochi.EsteDreptunghi();
    // The setting is read from the machine's own table; without an open table the ring is judged
    // by its welded corners.
    if (masina && masina->Active() && CitesteCampBool(*masina, u"Sudura_DoarCuPrindreMecanica"_s, false)) {
        // One corner that is not joined mechanically gives 0. Otherwise the profiles decide: four
        // alike give 4, three alike give 3, and anything else gives 0.
        FNrLaturi = !ochi.ToateColturileSePrindMecanic() ? 0
                    : acelasiProfil                      ? 4
                    : ochi.TreiLaturiAuAcelasiProfil()   ? 3
                                                         : 0;
    } else if (!acelasiProfil || !ochi.ToateColturileSeSudeaza()) {
        // Reached when the profiles differ or some corner is not welded. A rectangle may still
        // have three like sides that are welded, for instance with a different profile at the
        // bottom; if not, the count is 0 and the ring is excluded.
        FNrLaturi = ochi.EsteDreptunghi_TreiLaturiAuAcelasiProfilSiSeSudeaza() ? 3 : 0;
        FExclusa |= FNrLaturi == 0;
    }
}

void TRandSudura::AlegeCuloarea() {
    FCalcul.InverseazaCuloareIntExt(FProfil, DG.FerUsa->OchiRadacina());
    const TDataSet& culori = FCalcul.FTab.cdsCulori;
    // The order of the two tests matters. The first leaves the colour table on the profile's
    // colour, whose CuloareBaza is then read; the second moves the table to that base colour, and
    // the fields read below belong to it.
    if (FCalcul.ExistaCuloarea(FProfil.CulBaza.Culoare) &&
        FCalcul.ExistaCuloarea(CitesteCampText(culori, u"CuloareBaza"_s))) {
        FProfil.CulBaza.Culoare = ValoareCampText(culori, u"Culoare"_s);
        FProfil.CulBaza.CodCuloare =
            FCalcul.FFunctiiNV.VariantaCodCuloare(FProfil.VariantaCodCuloare, culori, DG.Nod, FProfil.Cod);
        FProfil.CulBaza.CategorieCuloare = CitesteCampText(culori, u"CategorieCuloare"_s);
    }
    // Taken last, so that the code matches the colour after the exchange of the inner and outer
    // sides and the change to the base colour.
    FCodCuloare = FCalcul.CodCuloare(FProfil);
}

// Rounds first and adds the deviations afterwards, so the result is not rounded again. They are
// added only if the profile is in the catalogue and asks for them at welding too; CautaInProfile
// has to come first, since it selects the record that is read.
double TRandSudura::CuDeviatii(double marime, const TProfil& profil) const {
    const TDataSet& profile = FCalcul.FTab.cdsProfile;
    marime = FCalcul.Rotunjeste(marime);
    if (FCalcul.CautaInProfile(profil) && CitesteCampBool(profile, u"DeviatieDebitareSiLaSudura"_s, false))
        FCalcul.FFunctiiNV.AdaugaDeviatiiDebitare(marime, profile, false);
    return marime;
}

// Append opens the row that the steps below fill, and the post at the end closes it. The steps
// therefore work only from here, while that row is current.
void TRandSudura::Scrie(int bucata) {
    TDataSet& lista = FCalcul.FDateList.cdsListaSuduri;
    lista.Append();
    FCol.Comanda.Scrie(*DG.Comanda, FCalcul.FFisierComanda);
    ScrieObiectul();
    ScrieBucata(bucata);
    ScrieProfilele();
    ScrieBalamaleleTocului();
    if (FRama) {
        ScrieVecinii();
        ScrieFereastra(bucata);
        // Reads the parent opening, which an outer frame does not have.
        if (!FEsteToc) ScrieBalamaDeJos();
        CompleteazaCampuriSuduraBadouri(FCol.BndVert, FBandouri.Verticale);
        CompleteazaCampuriSuduraBadouri(FCol.BndOriz, FBandouri.Orizontale);
    }
    PostDacaEditare(lista);
}

// With swFolositCodObj the object's name is built from its code too. Otherwise it needs a position
// of at least 1, and the column is left unset below that.
void TRandSudura::ScrieObiectul() const {
    const TFunctiiNV& functii = FCalcul.FFunctiiNV;
    const QString litera = DG.TipObj.left(1), &fisier = FCalcul.FFisierComanda;
    if (DG.swFolositCodObj)
        FCol.Obiect.SetAsString(functii.ObiectComandaCodObj(DG.PozFerUsa, litera, fisier, DG.CodObj, false));
    else if (DG.PozFerUsa >= 1)
        FCol.Obiect.SetAsString(functii.ObiectComanda(DG.PozFerUsa, litera, fisier, false));
    FCol.TipObj.SetAsString(DG.TipObj);
    FCol.PozFerUsa.SetAsInteger(DG.PozFerUsa);
    FCol.CodObiect.SetAsString(DG.CodObj);
    FCol.Amplasare.SetAsString(DG.Amplasare);
    FCol.ObiectNrBuc.SetAsInteger(DG.ObjNrBuc);
    FCol.ObiectSerie.SetAsString(DG.ObjSerie);
    FCol.ObiectCul.SetAsString(DG.ObjCuloare.CuloareCompleta());
    // The picture reference carries the ring number after ";x;", as in "P;x;2" for ring 2; a frame
    // of an accessory gets 0.
    FCol.Imagine.SetAsString(DG.Imagine + u";x;"_s + QString::number(FRama ? FRama->FOchi->FNrOchi : 0));
    FCol.Ordine.SetAsInteger(DG.Ordine);
}

void TRandSudura::ScrieBucata(int bucata) const {
    FCol.DimX.SetAsFloat(CuDeviatii(FDate.Latime, Profil(ppSt)));
    FCol.DimY.SetAsFloat(CuDeviatii(FDate.Inaltime, Profil(ppSus)));
    // With one row for each piece the quantity must be 1, or the pieces would be counted more than
    // once.
    FCol.NrBucati.SetAsInteger(FCalcul.FOptiuni.swCuID ? 1 : FDate.NrBuc);
    FCol.NrBucataFereastra.SetAsInteger(bucata + 1);
    FCol.Sertar.SetAsInteger(NumarDinListaSertare(FDate.ListaSertar, bucata));
    FCol.ID_FerUsa.SetAsInteger(NumarDinListaSertare(DG.ID_FerUsa, bucata));
    // Pieces take consecutive numbers: from 40, three pieces get 40, 41 and 42. Whoever gives out
    // ID_Rama must leave that many numbers free.
    FCol.ID_Rama.SetAsInteger(FDate.ID_Rama + bucata);
    // 0 means that there is no outer frame to refer to, so the piece number must not be added to
    // it.
    FCol.ID_RamaDeLaToc.SetAsInteger(FDate.ID_RamaDeLaToc > 0 ? FDate.ID_RamaDeLaToc + bucata : 0);
    FCol.NrCercevea.SetAsInteger(FDate.NrCercevea);
    FCol.NrLaturi.SetAsInteger(FNrLaturi);
    FCol.ExclusDejaDinDebitare.SetAsBoolean(FExclusa);
    FCol.SW_TOC.SetAsString(MarcajX(FEsteToc));
}

void TRandSudura::ScrieProfilele() const {
    const TProfil& jos = Profil(ppJos);
    FCol.Marca.SetAsString(FProfil.Marca);
    FCol.SerieProfile.SetAsString(FProfil.Serie);
    FCol.SufixCod.SetAsString(FProfil.SufixCod);
    FCol.TipProfil.SetAsString(FProfil.TipProfilConsDeb);
    FCol.CodP.SetAsString(FProfil.Cod);
    FCol.DenP.SetAsString(FProfil.Denumire);
    FCol.Sus.CodP.SetAsString(FProfil.Cod);
    FCol.St.CodP.SetAsString(Profil(ppSt).Cod);
    FCol.Dr.CodP.SetAsString(Profil(ppDr).Cod);
    // The bottom code is left out if the profile is joined mechanically at either end, since it is
    // not welded there. CodRealPJos holds the code in both cases.
    if (!jos.PrindereMecSt && !jos.PrindereMecDr) FCol.Jos.CodP.SetAsString(jos.Cod);
    FCol.CodRealPJos.SetAsString(jos.Cod);
    FCol.PrJosUnghiIntreg.SetAsString(MarcajX(jos.UnghiIntregStDr()));
    FCol.CodMasina.SetAsString(FDate.CodMasina);
    // The machine's program number, once for each side.
    const int program = TextInIntreg(FDate.CodMasina.trimmed()).value_or(0);
    // Program 12 becomes "0012" and then "0012001200120012". A code that is not a number gives
    // zeros, and a number of more than four digits keeps its first four, so the text has 16
    // characters for codes that are not negative.
    FCol.HOLLINGER_MSE.SetAsString(FormatFloat(u"0000"_s, program).left(4).repeated(4));

    FCol.CuloareP.SetAsString(FProfil.CuloareCompleta());
    FCol.CuloareAfisata.SetAsString(FProfil.CuloareCompleta());
    FCol.CodCuloare.SetAsString(FCodCuloare);
    FCol.CodCuloareAfisata.SetAsString(FCodCuloare);
    FCol.CatCuloareP.SetAsString(FProfil.CulBaza.CategorieCuloare);
    FCol.CatPretCuloareAplInt.SetAsString(FProfil.CulAplInt.CategoriePret);
    FCol.CatPretCuloareAplExt.SetAsString(FProfil.CulAplExt.CategoriePret);
}

// The profiles around the ring: welded ones on the outer frame, and those of the opening that holds a sash.
void TRandSudura::ScrieVecinii() const {
    const std::pair<TPozitieProfilSDSJ, const TColoaneLaturaSudura&> laturi[] = {
        {ppSt, FCol.St}, {ppDr, FCol.Dr}, {ppSus, FCol.Sus}, {ppJos, FCol.Jos}};
    for (const auto& [pozitie, coloane] : laturi) {
        // Read from the window for sashes too, so a sash's row also shows what is welded on the
        // outer frame at that side.
        coloane.CodPSupSudat.SetAsString(CodPrSupSudat(*DG.FerUsa, pozitie));
        if (FEsteToc) continue;
        const TProfil& vecin = *FRama->FParinteOchi->PProfilLatura(pozitie);
        coloane.CodPrParinte.SetAsString(vecin.Cod);
        coloane.TipPrParinte.SetAsInteger(int(FCalcul.FFunctiiNV.TipProfilSimpluConsDeb(vecin)));
    }
}

void TRandSudura::ScrieFereastra(int bucata) const {
    TFereastraUsa& fer = *DG.FerUsa;
    FCol.PrimulCodUnicElement.SetAsInteger(fer.CodUnicElement());
    FCol.IndexRama.SetAsInteger(FRama->IndexRama());
    // The same function serves both columns: with the ring it is asked for this ring, with null
    // for the window. It counts pieces from 1, hence the addition.
    FCol.Termopane.SetAsString(TermopanePentruSudura(fer, FRama, bucata + 1));
    FCol.TermopaneFereastra.SetAsString(TermopanePentruSudura(fer, nullptr, bucata + 1));
    FCol.UsaDupaDen.SetAsString(MarcajX(fer.EsteTipUsa()));
    FCol.UsaDupaFero.SetAsString(MarcajX(fer.AreFeronerieDeUsa()));
    FCol.UsaDupaFeroBroasca.SetAsString(MarcajX(fer.AreFeronerieCuBroasca().has_value()));
    FCol.UsaBalcon.SetAsString(MarcajX(fer.EsteTipUsaBalcon()));
    FCol.TipImbColt.SetAsInteger(fer.TipImbColt());
    FCol.CuloarePlc.SetAsString(fer.CuloarePlc());
}

void TRandSudura::ScrieBalamaleleTocului() const {
    // The left and right types are written side by side: 1 and 2 give "12".
    FCol.HOLLINGER_MSE_Balama.SetAsString(QString::number(FBalamale.TipSt) + QString::number(FBalamale.TipDr));
    FCol.BalamaleToc.SetAsString(FBalamale.LaColturi.Balamale);
    FCol.CoduriBalamaleToc.SetAsString(FBalamale.LaColturi.Coduri);
    ScrieBalamalele(FCol.ToateBalamaleToc, FBalamale.Toate);
}

// Both columns stay unset unless a code from the settings list is found and the sash has one of
// the four opening types below.
void TRandSudura::ScrieBalamaDeJos() const {
    TOchi& ochi = *FRama->FParinteOchi;
    const QString cod =
        CautaCodBalamaJosCcv(ochi.cdsSetFerOchiActiv(), ochi.Inactiv(), FCalcul.FVarNV.SList_SuduraCodBalamaleJosCcv);
    const QString tip = ochi.OpeningType();
    if (cod.isEmpty() || !QStringList{u"OBS"_s, u"OS"_s, u"OBD"_s, u"OD"_s}.contains(tip)) return;
    // The last letter of the type is the side, so "OBS" and "OS" give "S", "OBD" and "OD" give
    // "D".
    FCol.BalamaJosCcv.SetAsString(tip.right(1));
    FCol.CodBalamaJosCcv.SetAsString(cod);
}
