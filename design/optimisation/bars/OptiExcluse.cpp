// Pieces that the saw will not cut. Each stands with its reason in its list's ExOpti, in the listing table and in a line of
// text.
#include "design/optimisation/bars/OptiProfile.h"

#include "KSComponents/data/Perechi.h"
#include "KSComponents/text/Conversii.h"
#include "containers/NVTrsStringsV2.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/optimisation/bars/ColoanaPiesei.h"
#include "design/optimisation/bars/PiesaDinRand.h"
#include "design/reports/tables/DateList.h"

#include <cmath>

namespace {

using P = TDeOptimizat;
using RS = TNVTrsStringsV2;

// Spaces the lists apart in the Ordine column: list 3 gives all its rows 3000000, whatever the
// piece. The product is an int, so list indexes up to 2147 fit.
constexpr int OrdinePeLista = 1000000;

// The columns of cdsProfileExOpti. A row made from a cutting row stands for several pieces and has fewer of them.
// clang-format off
constexpr TColoanaPiesei Mereu[] = {
    LA_FEL(Denumire), {u"EsteOtel", &P::swEsteOtel}, {u"ScurtareProfilStart", &P::tipBara_ScurtareProfilStart},
    {u"Lung", &P::LungTaiere}, LA_FEL(LungInterior), LA_FEL(LungBandouFrezat), LA_FEL(TipProfil),
    {u"FisierComanda", &P::NumeCom}, LA_FEL(NumeClient), LA_FEL(CodClient), LA_FEL(CodUnicOferta),
    LA_FEL(CodUnicElement), LA_FEL(CodPunctOfertare), LA_FEL(DZ_Denumire), LA_FEL(IDUnicClient), LA_FEL(IDUnicOferta),
    LA_FEL(NrOferta), LA_FEL(DataLivrare), LA_FEL(DataMontaj), LA_FEL(CodUnicComanda), LA_FEL(CodCicluProd),
    LA_FEL(CodInternComanda), {u"PozObiect", &P::PozObj}, LA_FEL(Obiect), LA_FEL(CodObiect), LA_FEL(Amplasare),
    {u"ObiectObs", &P::ObjObs}, LA_FEL(OptiuniSelFerUsa), LA_FEL(OptiuniSelComplet), LA_FEL(PozProfil),
    LA_FEL(PozProfilSimplu), LA_FEL(PozProfilSimpluRO), LA_FEL(AreManer), LA_FEL(CotaManer), LA_FEL(Fero_Set),
    LA_FEL(Fero_Marca), LA_FEL(Fero_Desc), LA_FEL(FeroCuBroasca), LA_FEL(FeroCuArticol1), LA_FEL(DornmassBroasca),
    LA_FEL(LivrarePeFer), LA_FEL(DeschidereExt), LA_FEL(Unghi1), LA_FEL(Unghi2), LA_FEL(Sertar), LA_FEL(ID_FerUsa),
    LA_FEL(Sertar_v2_FerUsa), LA_FEL(Carucior_v2_FerUsa), LA_FEL(SertarBnd), LA_FEL(Sertar_v2_Bnd),
    LA_FEL(Carucior_v2_Bnd), {u"SertarPrSup", &P::ID_SertarPrSup}, LA_FEL(Sertar_v2_PrSup), LA_FEL(Carucior_v2_PrSup),
    LA_FEL(ID_Rama), LA_FEL(ID_RamaDeLaToc),
};
// Written for every row made from a single piece, but for a cutting row only when swEsteOtel is
// false.
constexpr TColoanaPiesei FaraRandDeOtel[] = {{u"LungO", &P::LungOtel}, LA_FEL(Unghi1Bold), LA_FEL(Unghi2Bold)};
// Goes after Mereu, because it writes LungBandouFrezat a second time: the cutting length replaces
// the value that Mereu took from the member of that name. The displayed angles are here simply the
// real ones.
constexpr TColoanaPiesei DoarDinRandDeOtel[] = {
    {u"Unghi1Afisat", &P::Unghi1}, {u"Unghi2Afisat", &P::Unghi2}, {u"LungBandouFrezat", &P::LungTaiere},
};
// A cutting row has no value for these. Its displayed angles come from cdsDimDebGen instead, see
// AdaugaRandExOptiDinTabel.
constexpr TColoanaPiesei DoarDinPiesa[] = {
    LA_FEL(OrdineGenerare), {u"LungAfisata", &P::LungTaiereAfisata}, LA_FEL(LungInteriorAfisata), LA_FEL(CodPrag),
    LA_FEL(DenPrag), LA_FEL(DenPragScurta), LA_FEL(DenAccesoriu), LA_FEL(GrupaAcc), LA_FEL(ObsAccesoriu),
    LA_FEL(NrOchi), LA_FEL(Unghi1Afisat), LA_FEL(Unghi2Afisat),
};
// clang-format on

const std::pair<const QString&, QString RS::*> TexteleMotivelor[] = {
    {MotivExOpti::ExNereg, &RS::rsMotivExOpti_ExNereg},
    {MotivExOpti::Doar45Grade, &RS::rsMotivExOpti_Doar45Grade},
    {MotivExOpti::ExInDomeniu, &RS::rsMotivExOpti_ExInDomeniu},
    {MotivExOpti::ExDomeniu, &RS::rsMotivExOpti_ExDomeniu},
    {MotivExOpti::Unghi1, &RS::rsMotivExOpti_ExcludeDomeniuUnghi1},
    {MotivExOpti::Unghi2, &RS::rsMotivExOpti_ExcludeDomeniuUnghi2},
    {MotivExOpti::LMT2, &RS::rsMotivExOpti_LMT2},
    {MotivExOpti::RestImpartitInDoua, &RS::rsMotivExOpti_ExDebRestImpartitInDoua},
    {MotivExOpti::OptiMultipla, &RS::rsMotivExOpti_ExDebOptiMultipla},
    {MotivExOpti::FaraBaraInStoc, &RS::rsMotivExOpti_FaraBaraInStoc},
    {MotivExOpti::MaiLungDecatBara, &RS::rsMotivExOpti_MaiLungDecatBara},
    {MotivExOpti::Necunoscut, &RS::rsMotivExOpti_Necunoscut},
};

// Takes the member types that have no overload of their own: int, double, QString and TDateTime
// all reach the field as a QVariant.
void InCamp(TField& camp, const QVariant& valoare) { camp.SetValue(valoare); }
void InCamp(TField& camp, TTipProfilSimplu valoare) { camp.SetAsInteger(int(valoare)); }
// The constraint matters: with a plain auto, this template would be a better match than the
// QVariant overload for int and double too, and numbers would be written as flags.
void InCamp(TField& camp, std::same_as<bool> auto valoare) {
    // A flag column may be boolean or text; in a text column true is an X and false is empty.
    camp.DataType() == ftBoolean ? camp.SetAsBoolean(valoare) : camp.SetAsString(valoare ? u"X"_s : u""_s);
}

// Needs a row that is open for writing, and leaves it open. Columns are written in the order of
// the list, so a later call may replace what an earlier one wrote.
void Scrie(TDataSet& rand, const TDeOptimizat& piesa, TColoanePiesa coloane) {
    for (const TColoanaPiesei& coloana : coloane)
        std::visit([&](auto membru) { InCamp(rand.FieldByName(coloana.Nume.toString()), piesa.*membru); },
                   coloana.Membru);
}

// Finds the reason for a piece that no variant placed, from the longest bar length; 0 means that
// there was no bar to try. With a bar of 6000 and losses of 20 and 30, util is 5950.
QString MotivFaraLoc(const TDeOptimizat& piesa, const TListaProfile& lista, int lungBara) {
    if (lungBara == 0) return MotivExOpti::FaraBaraInStoc;
    const int util = lungBara - lista.SetariCNC.Deb_PierdereLaInceput - lista.SetariCNC.Deb_PierdereLaSfarsit;
    // For tipBara the fraction is dropped, so 5950.9 still fits 5950. Otherwise the length with
    // saw cuts counts, but a piece within 0.1 mm of the full bar is not too long: one of 6000 on a
    // bar of 6000 passes although it exceeds util.
    const bool preaLunga = lista.ImpartPrInDebLaBara == tipBara
                               ? std::trunc(piesa.LungTotal) > util
                               : piesa.LungTotal_GrosT > util && std::abs(piesa.LungTotal - lungBara) > 0.1;
    return preaLunga ? MotivExOpti::MaiLungDecatBara : MotivExOpti::Necunoscut;
}

} // namespace

// Turns a reason code into the text in FRS. A code that is not in the table comes back unchanged,
// so the caller always has something to show.
QString TOptiProfile::TextMotivExOpti(const QString& AMotiv) const {
    for (const auto& [motiv, mesaj] : TexteleMotivelor)
        if (motiv == AMotiv) return FRS.*mesaj;
    return AMotiv;
}

// ---- The records ----

void TOptiProfile::StergeRandurileExOpti(const TListaProfile& lista) {
    for (TKSClientDataSet* tabel : {&FDateList.cdsProfileExOpti, &FDateList.cdsEticExOpti}) {
        // The search starts again after each deletion, until no row with this code, colour and
        // suffix is left; a list has as many rows as it has exclusions.
        while (tabel->Locate(u"Cod;Culoare;SufixCod"_s, {lista.Cod, lista.CuloareCompleta(), lista.SufixCod}))
            tabel->Delete();
        // Folds the deletions into the data, so that they do not stay behind as pending changes.
        tabel->MergeChangeLog();
    }
}

// Adds the line of text, and a row with what all such rows have; the caller completes and posts it.
void TOptiProfile::IncepeRandExOpti(const TDeOptimizat& piesa, int AIndexPr, const QString& motiv, int cantitate) {
    const TListaProfile& lista = ListaProfile[AIndexPr];
    // The code stands in brackets behind its text, so the line can be recognised whatever text FRS
    // holds for it. A code without a text appears twice.
    FMotiveExOpti << u"%1 - %2 - %3mm - %4 - %5 [%6]"_s.arg(lista.Cod, lista.CuloareCompleta(),
                                                            FormatFloat(u"0.0"_s, piesa.LungTaiere, FormatSettings()),
                                                            piesa.PozProfilSimpluRO, TextMotivExOpti(motiv), motiv);
    // Worked out from the type of the piece, so a caller that has to correct TipProfil must do it
    // before this call.
    const TSertarCarucior loc =
        FFunctiiNV.GenereazaSertarCarucior(lista.SetariCNC, piesa.Sertar, piesa.PozProfilSimpluRO, piesa.TipProfil);
    TDataSet& rand = FDateList.cdsProfileExOpti;
    // The row stays open from here until the caller's Post.
    rand.Append();
    Scrie(rand, piesa, Mereu);
    ScriePerechi(rand, {{u"Grupare"_s, lista.Setari.Grupare},
                        {u"Ordine"_s, AIndexPr * OrdinePeLista},
                        {u"SerieProfile"_s, lista.Serie},
                        {u"Cod"_s, lista.Cod},
                        {u"SufixCod"_s, lista.SufixCod},
                        {u"CodMasina"_s, lista.CodMasina},
                        {u"Culoare"_s, lista.CuloareCompleta()},
                        {u"CulBaza"_s, lista.Culoare.Baza},
                        {u"CulAplInt"_s, lista.Culoare.AplInt},
                        {u"CulAplExt"_s, lista.Culoare.AplExt},
                        {u"CulAplFlt"_s, lista.Culoare.AplFlt},
                        {u"CuloareAfisata"_s, lista.CuloareAfisata},
                        {u"CodCuloare"_s, lista.CodCuloare},
                        {u"DenCuloare"_s, lista.DenCuloare},
                        {u"CodCuloareAfisata"_s, lista.CodCuloareAfisata},
                        {u"C_Total"_s, lista.C_Total},
                        {u"Cantitate"_s, cantitate},
                        {u"Sertar_v2"_s, loc.Sertar},
                        {u"Carucior_v2"_s, loc.Carucior},
                        {u"MotivExOpti"_s, motiv},
                        {u"DenMotivExOpti"_s, TextMotivExOpti(motiv)}});
    if (piesa.swEsteOtel) ScrieCampText(rand, u"TipProfilPVC"_s, FRS.TraduceTipProfilDinRO(piesa.TipProfilPVC));
}

// APiesa: as the current cutting row has it, without the machine's allowances.
void TOptiProfile::AdaugaRandExOptiDinTabel(TDeOptimizat APiesa, int AIndexPr, const QString& AMotiv, int cantitate) {
    TDataSet& rand = FDateList.cdsProfileExOpti;
    // Must come before IncepeRandExOpti, which uses TipProfil both for the column and for the
    // drawer. APiesa is a copy, so the caller's piece keeps its own type.
    if (APiesa.swEsteOtel) APiesa.TipProfil = APiesa.TipProfilPVC;
    IncepeRandExOpti(APiesa, AIndexPr, AMotiv, cantitate);
    if (APiesa.swEsteOtel) {
        Scrie(rand, APiesa, DoarDinRandDeOtel);
    } else {
        Scrie(rand, APiesa, FaraRandDeOtel);
        ScrieCampText(rand, u"CodOtel"_s, APiesa.CodOtel[0]);
        // Read from the current record of cdsDimDebGen, which must therefore still stand on the
        // row that APiesa was made from.
        for (const QString& unghi : {u"Unghi1Afisat"_s, u"Unghi2Afisat"_s})
            rand.FieldByName(unghi).SetValue(FDateList.cdsDimDebGen.FieldByName(unghi).Value());
    }
    rand.Post();
}

// Records one whole piece, hence the quantity of 1. The caller's piece is changed too: it keeps
// the reason.
void TOptiProfile::ExcludeProfilDinOpti(TDeOptimizat& APiesa, int AIndexPr, const QString& AMotiv) {
    // Set before the piece is copied into ExOpti, so that the copy carries its reason as well.
    APiesa.MotivExOpti = AMotiv;
    ListaProfile[AIndexPr].ExOpti.push_back(APiesa);
    TDataSet& rand = FDateList.cdsProfileExOpti;
    IncepeRandExOpti(APiesa, AIndexPr, AMotiv, 1);
    Scrie(rand, APiesa, FaraRandDeOtel);
    Scrie(rand, APiesa, DoarDinPiesa);
    ScriePerechi(rand, {{u"CodOtel"_s, APiesa.CodOtel[0]}, {u"DenOtel"_s, APiesa.DenOtel[0]}});
    rand.Post();
}

// ---- After the best variant ----

void TOptiProfile::RaporteazaRamasele(int AIndexPr) {
    // Without this, a list with everything placed would still get a heading in the message tree.
    if (FRamase.empty()) return;
    const TListaProfile& lista = ListaProfile[AIndexPr];
    TStringTreeNode* nod = FTreeMesaje.AddChild(
        FRS.rsProfilExclusDinOpti + u"%1, %2, %3"_s.arg(lista.Cod, lista.CuloareCompleta(), lista.Denumire));
    for (const TDeOptimizat* ramasa : FRamase) {
        // FRamase points to constant pieces, and the reason has to be stored in one before its
        // text is read below.
        TDeOptimizat piesa = *ramasa;
        // A piece already marked ExDebInOpti gets no new record here; it is only listed in the
        // tree, with the reason that it already has.
        if (!piesa.ExDebInOpti) ExcludeProfilDinOpti(piesa, AIndexPr, MotivFaraLoc(piesa, lista, FLungBaraMaxStoc));
        nod->AddChild(u"%1 mm, %2, %3%4, %5 - %6"_s.arg(FloatInText(piesa.LungTaiere, FormatSettings()), piesa.NumeCom,
                                                        piesa.TipObj, IntInText(piesa.PozFerUsa), piesa.PozProfil,
                                                        TextMotivExOpti(piesa.MotivExOpti)));
    }
}

// A piece that the machine does not cut takes others with it: all of its bar when the remainder would otherwise be cut in two
// through it, and those at its place on the bars that are cut together with it.
void TOptiProfile::MarcheazaProfileExDebInOpti(int AIndexPr) {
    TListaProfile& lista = ListaProfile[AIndexPr];
    const int numar = int(lista.Opti.size());
    bool schimbat = true;
    // Marks a piece at most once, so the first reason stands and no second record is made. The
    // flag is set before the piece is copied into ExOpti.
    const auto marcheaza = [&](TDeOptimizat& piesa, const QString& motiv) {
        if (piesa.ExDebInOpti) return;
        schimbat = piesa.ExDebInOpti = true;
        ExcludeProfilDinOpti(piesa, AIndexPr, motiv);
    };
    // The two rules feed each other, so both run until a round marks nothing. If place 2 of bar A
    // is excluded, place 2 of bar B, cut with it, follows; that may exclude all of B in the next
    // round, and then the rest of A. It ends because each further round needs a newly marked
    // piece.
    while (std::exchange(schimbat, false)) {
        for (int i = 0; i < numar; ++i) {
            TOptimizat& bara = lista.Opti[i];
            // Bars without an excluded piece, and those whose remainder is cut in two already, are
            // passed over.
            if (bara.LengthProfileCuExDebInOpti() > 0 && !bara.swRestulSeTaieInDoua &&
                lista.RestulFaraPrExDebInOptiSeTaieInDouaSiPrExDebNuIntraPeCeleDouaJumatati(i))
                for (TDeOptimizat& piesa : bara.Profile) marcheaza(piesa, MotivExOpti::RestImpartitInDoua);
        }
        // Steps from group to group, so i must always stand on the first bar of one.
        for (int i = 0; i < numar;) {
            const std::span grup = std::span(lista.Opti).subspan(i, NrBareInGrup(lista, i, 2));
            // Places are counted on the first bar and used on all, so the bars of a group must
            // hold equally many pieces, as they do when each takes one piece from every group of
            // the combination. Pieces marked earlier keep their own reason.
            for (std::size_t loc = 0; loc < grup.front().Profile.size(); ++loc)
                if (std::ranges::any_of(grup, [&](const TOptimizat& bara) { return bara.Profile[loc].ExDebInOpti; }))
                    for (TOptimizat& bara : grup) marcheaza(bara.Profile[loc], MotivExOpti::OptiMultipla);
            i += int(grup.size());
        }
    }
}
