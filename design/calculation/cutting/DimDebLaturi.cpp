// The sides of the outer frame and of the sashes as cut pieces, with their steels, T joints and handles; the drip
// profile of a sash.
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/Numere.h"
#include "containers/BazaDateCDS.h"
#include "containers/NVTrsStringsV2.h"
#include "design/bom/Legaturi.h"
#include "design/calculation/cutting/CalculareDimDebitare.h"
#include "design/calculation/cutting/ColoaneDebitare.h"
#include "design/calculation/cutting/LaturiDeDebitat.h"
#include "design/calculation/cutting/LegaturiT.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/opening/ConturSipci.h"
#include "design/model/opening/Ochi.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/window/FereastraUsa.h"

namespace {

// EsteDreptunghiHFL compares the window's corner joint with this value. Which pair is cut square
// depends on the ring: top and bottom in the outer frame, left and right in a sash, while the
// other pair keeps the angles it was given.
constexpr int ImbinareHFL = 1; // the corner joint in which two sides of a rectangle are cut square

// Needs the end angles and offsets of dim, so PiesaLatura calls it after DimensiuniDinBara. The
// steel is the initial length less the offset and the set-back at each end: 1000 with offsets of 5
// and set-backs of 10 gives a LungO of 970.
void PuneOtelul(TDimensiuni_DimDebGen& dim, const TProfil& profil) {
    // The set-back of an end that is not mitred is the distance itself, as it is at 45 degrees.
    dim.C_OtelA = CotaOtelLaUnghi(profil.CotaOtelSt(), profil.UnghiIntregSt ? 45 : dim.UnghiA);
    dim.C_OtelB = CotaOtelLaUnghi(profil.CotaOtelDr(), profil.UnghiIntregDr ? 45 : dim.UnghiB);
    dim.LungO = dim.LungPInitial - dim.C_DifA_Buza - dim.C_DifB_Buza - dim.C_OtelA - dim.C_OtelB;
}

// Changes a finished piece and leaves LungP alone. A bar with two square ends is equally long
// along both edges, so the inner length has to follow LungP.
void TaieDrept(TDimensiuni_DimDebGen& dim) {
    dim.UnghiA = dim.UnghiB = 90;
    dim.LungPInterior = dim.LungP;
}

// Any position other than ppSus and ppJos gives false and so counts as upright. That is enough
// because the callers also ask EsteDreptunghiHFL, which admits rectangles alone.
bool EsteSusSauJos(const TLatura& latura) {
    const TPozitieProfilSDSJ pozitie = latura.PozProfilLaturaSDSJ(false);
    return pozitie == ppSus || pozitie == ppJos;
}

} // namespace

// ---- The outer frame ----

void TCalculareDimDebGen::AdaugaToc(TFereastraUsa& Fer, TDate_DimDebGen& Rand) {
    TRama& toc = *Fer.Toc();
    const TFormaNereg& forma = *Fer.FFormaNereg;
    // Ring number 0 is the outer frame; AdaugaPieseleFerestrei numbers the sashes from 1.
    DG.NrRama = 0;
    // Has to come before the sides and the sashes, because it stamps DG.ID_Rama on the frame and
    // their rows read it back through Toc()->FID_RamaSudura.
    IncepeRama(toc, Rand);
    TRamaDeSudat sudura{.Rama = &toc,
                        .NrCercevea = Fer.NrCercevele(),
                        .ID_Rama = DG.ID_Rama,
                        .ID_RamaDeLaToc = DG.ID_Rama,
                        .NrBuc = DG.NrBuc,
                        .ListaSertar = DG.ID_FerUsa};
    const QString marcaFeronerie = FFunctiiNV.MarcaFeronerieFereastra(Fer);

    // A side that LaturiDeDebitat leaves out gets no row and adds nothing to the weld size or the
    // machine code gathered in this loop.
    for (TLatura* latura : LaturiDeDebitat(forma, FSetariNV.SetariDiverse_ExcludeBolteleLaDimDebitare)) {
        const TCuttingLengths bara = latura->CuttingLengths(FOptiuni.swUnghiLaBolte, DG.C_Sudura90).value();
        // A threshold is ordered apart from the other sides of the frame, so the order is chosen
        // anew for each side and put back to odToc before the weld entry is made.
        DG.Ordine = FFunctiiNV.RO_ProfilPrag(latura->FProfil.TipProfilConsDeb) ? odPrag : odToc;
        Rand.PozProfilSimpluRO = SeteazaPozitiaLaturii(*latura, {});
        TPiesaDebitare piesa = PiesaLatura(*latura, toc, bara, Rand);
        // The group is taken before MarcheazaManer appends its mark to the position text. With the
        // mark the exact comparison would fail and the side would land in gsAlta.
        piesa.GrupaInSertar = GrupaDupaPozitie(true);
        piesa.Fero_Marca = marcaFeronerie;
        if (Rand.EsteDreptunghi) {
            const TLatura& urmatoarea = *latura->FLDr;
            // The neighbour is measured over the lips of the two sides that enclose it, this one
            // and the one after the neighbour: a length of 1200 with lips of 20 each gives 1240.
            piesa.Lung_Alaturi = urmatoarea.Length() + latura->FProfil.C_BuzaBaza + urmatoarea.FLDr->FProfil.C_BuzaBaza;
        }
        if (FSetariNV.SetariDiverse_cbxMarcajManerSiPeToc && FFunctiiNV.LaturaNeregTocAreManer(*DG.Ochi, latura))
            MarcheazaManer(piesa);
        if (EsteDreptunghiHFL(*latura) && EsteSusSauJos(*latura)) TaieDrept(piesa.Dim);
        const QString codMasina = ScrieLatura(*latura, piesa, Rand);

        // The weld entry carries the machine code of the left side. It stays empty if that side is
        // not walked or its row is not written.
        if (latura == forma.LaturaSt()) sudura.CodMasina = codMasina;
        // The longer of two opposite sides decides: 1200 at the top and 1180 at the bottom give a
        // width of 1200. The two tests are independent because one side, such as a slope, can be
        // both the top and the right one.
        if (latura == forma.LaturaSus() || latura == forma.LaturaJos())
            sudura.Latime = std::max(sudura.Latime, bara.LungInitPtSudura);
        if (latura == forma.LaturaSt() || latura == forma.LaturaDr())
            sudura.Inaltime = std::max(sudura.Inaltime, bara.LungInitPtSudura);
    }
    DG.Ordine = odToc;
    AdaugaInListaSuduri(sudura);
    // A ring takes as many numbers as it has pieces: with ID_Rama 10 and NrBuc 3 the frame holds
    // 10 to 12 and the next ring starts at 13.
    DG.ID_Rama += DG.NrBuc;
    // Rand goes on to the bars and sashes of the same window, so what was true of the frame must
    // not stay in it.
    Rand.AreAccSauPrCuLivrarePeFer = Rand.EsteDreptunghi = Rand.ToateLaturileAuAcelasiPr = false;
}

// ---- Sashes ----

void TCalculareDimDebGen::AdaugaCercevea(TRama& Ccv, int NrRama, TDate_DimDebGen& Rand) {
    // FParinteOchi is the opening that holds the sash and gives the hardware; FOchi, the one
    // inside the sash, becomes the current DG.Ochi.
    TOchi& ochi = *Ccv.FParinteOchi;
    DG.ID_CCV = Ccv.FSertarCcvToc;
    DG.NrRama = NrRama;
    DG.Ochi = Ccv.FOchi.get();
    DG.OptionaleFeronerie = ochi.OptionaleFerEfective();
    VerificaDescFeronerie(ochi);
    // Outside a cutting run the drip profile is the one thing taken from a sash: there is no weld
    // entry and DG.ID_Rama does not advance.
    if (FOptiuni.TipGenerare != tgddDebitare) return AdaugaLacrimar(Ccv, Rand);

    const QString codMasina = AdaugaLaturileCercevelei(Ccv, Rand);
    AdaugaProfileDinSetFeronerie(ochi);
    AdaugaLacrimar(Ccv, Rand);
    // AdaugaLacrimar leaves odMontaj behind when the sash has a drip profile, but the weld entry
    // belongs with the sashes.
    DG.Ordine = odCcv;
    const TKSPointD marime = Ccv.FN()->DeterminaDimensiuni(cp0);
    AdaugaInListaSuduri({.Rama = &Ccv,
                         .Latime = marime.X,
                         .Inaltime = marime.Y,
                         .NrCercevea = NrRama,
                         .ID_Rama = DG.ID_Rama,
                         .ID_RamaDeLaToc = DG.FerUsa->Toc()->FID_RamaSudura,
                         .NrBuc = DG.NrBuc,
                         .ListaSertar = DG.ID_CCV,
                         .CodMasina = codMasina});
    // Advances after the drip profile and the weld entry, since both must carry the number of this
    // sash.
    DG.ID_Rama += DG.NrBuc;
}

QString TCalculareDimDebGen::AdaugaLaturileCercevelei(TRama& Ccv, TDate_DimDebGen& Rand) {
    IncepeRama(Ccv, Rand);
    DG.Ordine = odCcv;
    // Narrows the bead drawers from those of the whole window, which the frame's rows carry, to
    // those of this ring. The list per ring is built by ListeazaSertareleBaghetelor, and at()
    // throws for a number outside it.
    DG.ID_Sertare_Bagheta = DG.ID_Sertare_BaghetaRAMA.at(*DG.NrRama);
    TOchi& ochiCuCcv = *Ccv.FParinteOchi;

    QString codMasinaSt;
    for (TLatura* latura : LaturiDeDebitat(*Ccv.FN(), FSetariNV.SetariDiverse_ExcludeBolteleLaDimDebitare)) {
        const QString umplutura = DG.FerUsa->NrPrimeiUmpluturiStr(DG.Ochi, false, latura->PozProfilLaturaSDSJ(false));
        Rand.PozProfilSimpluRO = SeteazaPozitiaLaturii(*latura, umplutura);
        TPiesaDebitare piesa = PiesaLatura(*latura, Ccv, BaraCercevea(*latura), Rand);
        // The position text of a sash side begins with the prefix for its filling, so the side's
        // name is searched for within the text instead of compared with it.
        piesa.GrupaInSertar = GrupaDupaPozitie(false);
        piesa.ListaSertar = DG.ID_CCV;
        piesa.Fero_Desc = FFunctiiNV.CodDeschidereTradus(ochiCuCcv.OpeningType());
        piesa.Fero_Marca = ochiCuCcv.OpeningMark();
        piesa.Fero_Set = ochiCuCcv.OpeningSet();
        if (Rand.EsteDreptunghi) piesa.Lung_Alaturi = latura->FLDr->LengthProfile();
        // Comes after the group is taken, since it changes the position text, and after Dim is
        // filled, since the handle's measures use the set-backs and weld allowances stored there.
        PuneManerulCercevelei(piesa, Ccv, *latura, Rand);
        if (EsteDreptunghiHFL(*latura) && !EsteSusSauJos(*latura)) TaieDrept(piesa.Dim);
        const QString codMasina = ScrieLatura(*latura, piesa, Rand);
        if (latura == Ccv.FN()->LaturaSt()) codMasinaSt = codMasina;
    }
    return codMasinaSt;
}

TCuttingLengths TCalculareDimDebGen::BaraCercevea(const TLatura& Latura) const {
    // This condition has to agree with the one before TaieDrept in AdaugaLaturileCercevelei.
    // Otherwise a side that stays mitred could lose its weld allowance.
    const bool faraSudura =
        FSetariNV.SetariDiverse_cbxImbColtHFLFaraCotaSuduraLa90 && EsteDreptunghiHFL(Latura) && !EsteSusSauJos(Latura);
    TCuttingLengths bara = BaraLaturaCercevea(Latura, FOptiuni.swUnghiLaBolte, faraSudura ? 0 : DG.C_Sudura90,
                                              FSetariNV.SetariDiverse_edtAdausLaBolte);
    // PiesaLatura hands Dif2 to the T joint functions as their offset, so this setting also
    // affects where the joints are placed on the side.
    if (!FSetariNV.SetariDiverse_CotaSuduraSiLaPrindereBndPeCcv) bara.Dif2 = bara.C_DifDr;
    return bara;
}

// The row counts from the start of a top or left side, from the end of any other. The sash counts its handle's height from
// below or from the right, which may be the other end: a slope can be the top side and the right one at once.
void TCalculareDimDebGen::PuneManerulCercevelei(TPiesaDebitare& APiesa, TRama& Ccv, TLatura& Latura,
                                                TDate_DimDebGen& Rand) {
    // Rand is reused from side to side. Without this reset a side that has no handle would repeat
    // the handle names and the counting end of the side before it.
    Rand.DenManer.clear();
    Rand.CotaManerODinCapatB = false;
    if (!FFunctiiNV.LaturaNeregAreManer(Ccv, &Latura) || Ccv.InaltimeManer(cmFaltCcv) <= 0) return;
    MarcheazaManer(APiesa);
    Rand.DenManer = Ccv.DenumiriManere();
    const bool deLaFalt = FSetariNV.SetariDiverse_cbxCotaManerDeLaFaltCcv;
    double inaltime = APiesa.CotaManerO = Ccv.InaltimeManer(deLaFalt ? cmFaltCcv : cmMargineCcv);

    const TPozitieProfilSDSJ pozitie = Latura.PozProfilLaturaSDSJ(false);
    const bool dinB = Rand.CotaManerODinCapatB = pozitie != ppSus && pozitie != ppSt;
    // Turns the height round when the sash and the row count from opposite ends. On a side of
    // 1200, a handle at 500 from the start is at 700 for a row that counts from end B.
    if (Ccv.ManerMasuratDeLaInceput() == dinB)
        inaltime = (deLaFalt ? Latura.LengthProfileC(cpBuza) : Latura.LengthProfile()) - inaltime;
    const TDimensiuni_DimDebGen& dim = APiesa.Dim;
    // The steel begins a set-back further in than the profile, while the profile has its weld
    // allowance added. An inaltime of 700 at end B, not taken from the lip, with C_OtelB 10 and
    // C_SuduraB 3, gives 690 on the steel and 703 on the profile.
    APiesa.CotaManerO = inaltime + (deLaFalt ? DG.Profil.C_BuzaBaza : 0) - (dinB ? dim.C_OtelB : dim.C_OtelA);
    APiesa.CotaManerP = inaltime + (dinB ? dim.C_SuduraB : dim.C_SuduraA);
}

// Compares the first hardware set with the sash's opening and shows a message if they differ; the
// calculation goes on. For a sash that opens outwards the set's direction is mirrored first, or a
// matching set would be reported.
void TCalculareDimDebGen::VerificaDescFeronerie(const TOchi& Ochi) const {
    TModDeschidere alSetului = FFunctiiNV.ModDeschidere_RO(Ochi.FFeronerie[0]);
    if (Ochi.DeschidereExterior()) alSetului = FFunctiiNV.DeschidereOpusa_StDr(alSetului);
    if (alSetului != Ochi.FModDeschidere)
        FNVEng.ShowMessage(NumeInMesaje(*Ochi.FParinteFereastraUsa) + u": "_s + FRS.rsDescFeronerieEsteGresit);
}

// Clears the handle and bead data before it looks for a drip profile, so that the data of the last
// sash side is gone from Rand even when there is nothing to write.
void TCalculareDimDebGen::AdaugaLacrimar(TRama& Ccv, TDate_DimDebGen& Rand) {
    Rand.DimBaghete = Rand.SertarBnd = Rand.DenManer = QString();
    Rand.CotaManerODinCapatB = false;
    DG.ID_Sertare_Bagheta.clear();
    DG.swInversareProfilIntExt = false;
    if (Ccv.FProfilLacrimar.Cod.isEmpty()) return;

    // The row takes its remarks and its base identifier from the bottom profile of the sash, and
    // the derived profiles are tied to the bottom side too.
    const int idProfilJos = Ccv.PProfilJos()->IDUnicProfil;
    DG.Ordine = odMontaj;
    DG.Profil = Ccv.FProfilLacrimar;
    DG.PozProfil = DG.PozProfilSimplu = Rand.PozProfilSimpluRO = Rand.PozObligProfilOV = QString();
    Rand.TabelOrigine = &FTab.cdsProfile;
    Rand.EsteInCCV = true;
    Rand.NrProfilInCadru = 0;
    Rand.ObsOchiuri = DG.FerUsa->ObsOchiuri(idProfilJos);
    Rand.EsteDreptunghi = Rand.ToateLaturileAuAcelasiPr = false;
    Rand.IDUnicProfilBaza = idProfilJos;

    TOchi& ochi = *Ccv.FParinteOchi;
    // The width is that of the opening around the sash, not of the sash itself, and is then
    // adjusted with three measures of the drip profile.
    const double lungime = FLegaturi.AjusteazaLungimeLacrimarPeDescInactiva(
        ochi, ochi.FFormaNereg->DeterminaDimensiuni(cpTotal).X, DG.Profil.C_Bandou1, DG.Profil.C_ActivStulp,
        DG.Profil.C_InactivStulp);
    TPiesaDebitare piesa = PiesaDinProfil(DG.Profil, CodCuloare(DG.Profil));
    piesa.Dim = TDimensiuni_DimDebGen::Dreapta(lungime, DG.Profil.C_Total);
    piesa.ListaSertar = DG.ID_CCV;
    piesa.ID_Rama = DG.ID_Rama;
    piesa.ID_RamaDeLaToc = DG.FerUsa->Toc()->FID_RamaSudura;
    AdaugaInDimDebGen(piesa, Rand);
    // The field is read from the record that CautaInProfile has just found in cdsProfile, so the
    // search has to come first. A profile that is not found gives false.
    const bool livratPeFer = CautaInProfile(DG.Profil) && CitesteCampBool(FTab.cdsProfile, u"LivrarePeFer"_s, false);
    AdaugaDerivateleProfilului(
        Ccv.FProfilLacrimar, piesa, Rand,
        {.Element = {.Pozitie = ppJos, .Latura = Ccv.FN()->LaturaJos()}, .LivrarePeFer = livratPeFer});
    // Rand lives on for the next sash and the additional profiles, whose rows must not name this
    // bottom profile as their base.
    Rand.IDUnicProfilBaza = 0;
}

// ---- What frames, sashes and bars share ----

void TCalculareDimDebGen::IncepeRama(TRama& Rama, TDate_DimDebGen& Rand) {
    DG.Ochi = Rama.FOchi.get();
    Rama.FID_RamaSudura = DG.ID_Rama;
    Rand.EsteDreptunghi = Rama.FN()->EsteDreptunghi();
    Rand.ToateLaturileAuAcelasiPr = DG.Ochi->ToateLaturileAuAcelasiProfil(false, false);
}

bool TCalculareDimDebGen::EsteDreptunghiHFL(const TLatura& Latura) const {
    return DG.FerUsa->TipImbColt() == ImbinareHFL && Latura.FParinteFormaN->EsteDreptunghi();
}

// Makes a profile of the ring the current one, as it is seen in the window, and returns its piece without dimensions.
TPiesaDebitare TCalculareDimDebGen::PiesaDinModel(const TProfil& Profil, TRama& Rama, TDate_DimDebGen& Rand) {
    // DG.Profil is a working copy. What changes in it while rows are written reaches the model
    // only where it is copied back, as ScrieLatura does with ExDebitare and
    // AdaugaDerivateleProfilului with CodDinFunctii.
    DG.Profil = Profil;
    DG.swInversareProfilIntExt = InverseazaCuloareIntExt(DG.Profil, DG.Ochi);
    Rand.TabelOrigine = &FTab.cdsProfile;
    Rand.EsteInCCV = DG.Ochi->EOchiInCcv();
    Rand.ObsOchiuri = DG.FerUsa->ObsOchiuri(Profil.IDUnicProfil);
    Rand.FeroCuArticol1 = AreFeroCuArticol1(Profil.IDUnicProfil);
    Rand.DimBaghete = ListaLungimiLaturiCuProfil(Profil.IDUnicProfil);
    Rand.SertarBnd = Rama.FSertarBndRama;

    TPiesaDebitare piesa = PiesaDinProfil(DG.Profil, CodCuloare(DG.Profil));
    piesa.CodPrindereA = Profil.CodPrindere1;
    piesa.CodPrindereB = Profil.CodPrindere2;
    piesa.DenImbinareA = Profil.DenImbinareSt;
    piesa.DenImbinareB = Profil.DenImbinareDr;
    piesa.ID_RamaDeLaToc = DG.FerUsa->Toc()->FID_RamaSudura;
    return piesa;
}

// Builds the piece of one side but does not write it: the caller still adds the group, the handle
// and the square cut, then passes it to ScrieLatura. DG.Ochi must already be the opening of this
// ring, which IncepeRama sees to.
TPiesaDebitare TCalculareDimDebGen::PiesaLatura(TLatura& Latura, TRama& Rama, const TCuttingLengths& Bara,
                                                TDate_DimDebGen& Rand) {
    Rand.NrProfilInCadru = FFunctiiNV.PozitieProfilCaNumar(Latura.PozObligatorieProfil());
    Rand.PozObligProfilOV = FFunctiiNV.PozitieProfilOVRO(Latura.PozObligatorieProfilOV());
    TPiesaDebitare piesa = PiesaDinModel(Latura.FProfil, Rama, Rand);
    piesa.ID_Rama = Rama.FID_RamaSudura;
    piesa.Sertare_Bagheta = DG.ID_Sertare_Bagheta;
    piesa.Dim = DimensiuniDinBara(Bara, DG.Profil.C_Total);
    piesa.Dim.HBoltaCerc = Latura.FHBolta;
    piesa.Dim.RazaCerc = Latura.RazaCerc();
    piesa.Dim.CoardaCerc = Latura.CoardaCerc(cp0);
    // An arched side gets neither a steel length nor steel codes.
    if (Latura.NuAreBolta()) {
        PuneOtelul(piesa.Dim, DG.Profil);
        piesa.CodO = CoduriOtelProfil(DG.Profil, {.Ochi = DG.Ochi,
                                                  .Pozitie = Latura.PozitieInCatalog(),
                                                  .Latura = &Latura,
                                                  .Lungime = Latura.Length(),
                                                  .LungimeO = piesa.Dim.LungO});
    }

    // Assigning starts a new list for this side, and the calls below add the hardware's joints to
    // it. The outer frame has no FParinteOchi, so it skips the first of them.
    DG.LegT1 = LegTBandouri(*DG.Ochi, Latura, Latura.P1(), Latura.P2(), Bara.Dif2);
    if (Rama.FParinteOchi) AdaugaLegTFeronerie(DG.LegT1, *DG.Ochi, Latura, false, Bara.Dif2);
    AdaugaLegTFeronerie(DG.LegT1, *DG.Ochi, Latura, true, Bara.Dif2);
    return piesa;
}

// Returns the machine code of the row, or an empty string if none was written. The code has to be
// read before the derived profiles are added, because these write rows of their own.
QString TCalculareDimDebGen::ScrieLatura(TLatura& Latura, const TPiesaDebitare& APiesa, TDate_DimDebGen& Rand) {
    DG.LungPrOrigBaza = APiesa.Dim.LungP;
    const QString codMasina = AdaugaInDimDebGen(APiesa, Rand) ? FColoane->Rand.CodMasina.AsString() : QString();
    Latura.FProfil.ExDebitare = DG.Profil.ExDebitare;
    AdaugaDerivateleProfilului(Latura.FProfil, APiesa, Rand,
                               {.Element = {.Pozitie = Latura.PozitieInCatalog(), .Latura = &Latura}});
    return codMasina;
}

// The counter of free identifiers restarts from the profile's own value on each call, so a
// repeated calculation does not go on from where the last one stopped. The base length and T
// joints are dropped at the end, or the next piece would inherit them.
void TCalculareDimDebGen::AdaugaDerivateleProfilului(TProfil& InModel, const TPiesaDebitare& APiesa,
                                                     const TDate_DimDebGen& Rand, const TCerereProfileDerivate& Loc) {
    InModel.IDUnicProfilFunctiiLiber = InModel.IDUnicProfilFunctii;
    AdaugaProfileDerivate(APiesa, Rand, Loc, DG.Profil, InModel.IDUnicProfilFunctiiLiber);
    InModel.CodDinFunctii = DG.Profil.CodDinFunctii;
    DG.LungPrOrigBaza = 0;
    DG.LegT1.clear();
    DG.LegT2.clear();
}

// Sets the texts in DG and returns the separate position code for the row. If the shape has no
// clear top, bottom, left and right, the side is named by number: prefix "2" and side 5 give "2",
// then rsPPLatura, then "5".
QString TCalculareDimDebGen::SeteazaPozitiaLaturii(const TLatura& Latura, const QString& Prefix) {
    const TFormaNereg& forma = *Latura.FParinteFormaN;
    const bool dinExterior = DG.FerUsa->DesenVedereExterior();
    DG.PozProfilSimplu = forma.PozProfilLatura(&Latura, dinExterior);
    DG.PozProfil = Prefix + (forma.AreSusJosStDrClare() ? DG.PozProfilSimplu
                                                        : FRS.rsPPLatura + QString::number(Latura.NrLatura()));
    return forma.PozProfilLatura_RO(&Latura, dinExterior);
}

// Reads DG.PozProfil, so SeteazaPozitiaLaturii must have run for this side. The first match wins,
// and a side named by number ends in gsAlta.
int TCalculareDimDebGen::GrupaDupaPozitie(bool Exact) const {
    const std::pair<const QString&, int> grupe[] = {
        {FRS.rsPPStanga, gsStanga}, {FRS.rsPPDreapta, gsDreapta}, {FRS.rsPPSus, gsSus}, {FRS.rsPPJos, gsJos}};
    for (const auto& [text, grupa] : grupe)
        if (Exact ? DG.PozProfil == text : DG.PozProfil.contains(text)) return grupa;
    return gsAlta;
}

// The mark goes into DG.PozProfil as well as into the piece. It does not pile up, because
// SeteazaPozitiaLaturii writes the text afresh for the next side.
void TCalculareDimDebGen::MarcheazaManer(TPiesaDebitare& APiesa) {
    APiesa.AreManer = MarcajX(true);
    APiesa.PozProfil = DG.PozProfil += u'+' + FRS.rsHandleInitial;
}

// Returns the lengths of the beads' sides along that profile: "1084, 520".
QString TCalculareDimDebGen::ListaLungimiLaturiCuProfil(int IDUnicProfil) const {
    QStringList lungimi;
    for (TOchi* ochi : DG.FerUsa->OchiuriCuGeamSort()) {
        if (!ochi->FFormaNC_Int) continue;
        const TConturSipci contur(*ochi);
        if (!contur->AreIDUnicProfil(IDUnicProfil)) continue;
        // Equal sides are listed separately: two sides of 520.4 give "520, 520".
        for (const TLatura* latura : LaturiDeLaSus(*contur))
            if (latura->FProfil.IDUnicProfil == IDUnicProfil)
                lungimi += QString::number(RotunjesteLaIntreg(latura->LengthProfile()));
    }
    return lungimi.join(u", "_s);
}
