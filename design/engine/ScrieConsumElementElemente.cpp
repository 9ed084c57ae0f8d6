// Lists the elements of an order with their prices. A position's price is spread over its additional profiles and glass
// units by the prices of their materials; what is left stays with the position.
#include "KSComponents/text/ListeTexte.h"
#include "KSComponents/text/Numere.h"
#include "design/engine/NVEngine.h"
#include "design/engine/ScrieConsumElement.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/accessories/ProfileSupPeLaturi.h"
#include "design/model/opening/Ochi.h"
#include "design/model/panel/Panou.h"
#include "design/model/shape/FormaNereg.h"
#include "design/orders/ComandaCFU.h"

namespace {

using TSuma = double (TObjComanda::*)();

// Returns the part of a position's price that falls to materials of that price. Of a panel only what is its own counts.
double Cota(TObjComanda& obj, TSuma pret, TSuma materiale, double pretMateriale) {
    // Price and materials come as member pointers, so one formula serves both kinds of price. With
    // a price of 1000 and materials of 400 in total, a part with materials of 40 gets 1000 * 40 /
    // 400 = 100.
    double deImpartit = (obj.*pret)(), total = (obj.*materiale)();
    if (const auto* panou = dynamic_cast<TPanou*>(&obj)) {
        // The members are taken out of both sums, or the ratio would be wrong. A panel of 1000
        // with members of 700 has 300 to spread; with materials of 400 less 250, a part of 50 gets
        // 300 * 50 / 150 = 100.
        for (TObjComanda* membru : panou->ListaFerUsi()) {
            deImpartit -= (membru->*pret)();
            total -= (membru->*materiale)();
        }
    }
    // Without materials there is nothing to share by, and the division would fail or give a huge
    // figure, so the share is 0.
    return std::abs(total) <= 0.000001 ? 0 : deImpartit * pretMateriale / total;
}

double CotaPretTamplarie(TObjComanda& obj, double pretMateriale) {
    return Cota(obj, &TObjComanda::PretTamplarie, &TObjComanda::Materiale_Pret_Elm_Total, pretMateriale);
}

double CotaPretMontaj(TObjComanda& obj, double pretMateriale) {
    return Cota(obj, &TObjComanda::PretMontaj, &TObjComanda::Materiale_Pret_Elm_Montaj_Total, pretMateriale);
}

// Returns a line "name=value" for each of the named parameters that the accessory has; Null when it has none at all.
QVariant TextParamAcc(const TAccesoriu& accesoriu, const QStringList& exportati) {
    if (accesoriu.ScriptParams.empty()) return {};
    QString text;
    // The lines follow the order of the exported names, not that of the accessory. If it has
    // parameters but none of these, the text is empty, which is still a value and not Null.
    for (const QString& nume : exportati)
        if (accesoriu.HasScriptParam(nume)) text += nume + u"="_s + accesoriu.ScriptParamAsString(nume) + u"\r\n"_s;
    return text;
}

// A type that matches none of the tests is stored as telmNedefinit.
TTipElement TipElement(const TFereastraUsa& fer) {
    if (fer.EsteTipUsa()) return telmUsa;
    if (fer.EsteTipUsaBalcon()) return telmUsaBalcon;
    return fer.FTip == u"Fereastra"_s ? telmFereastra : telmNedefinit;
}

// The row of something that is delivered with that position.
TScrieConsumElementComanda::TElement ParteDin(TObjComanda& pozitie) {
    // Callers replace what does not fit: AdaugaPozitie sets another parent, AdaugaProfil another
    // number of pieces.
    TScrieConsumElementComanda::TElement element;
    element.NrBucTotalElement = pozitie.NrBucatiTotal();
    element.PozitieParinteBaza = pozitie.PozitieBaza();
    element.PozitieParinte = pozitie.Pozitie();
    element.Amplasare = pozitie.Amplasare();
    return element;
}

} // namespace

std::vector<TScrieConsumElementComanda::TElement>
TScrieConsumElementComanda::CompleteazaElemente(TComandaCFU& comanda) {
    const TSetariNV& setari = *FNVEng.SetariNV();
    // The precision and the parameter names must be set before the first element is added, since
    // the methods below read them from the members.
    FPrecizie = setari.ConsumSiOferta_sedtPrecizieAdausuri;
    FParamAcc = ListaDinText(setari.ExportERP_memoParamAccExportERP.trimmed()).ToQStringList();
    // The list is moved out on return, so each call starts from an empty one.
    FElemente.clear();
    AdaugaAccesorii(*comanda.FAccesorii);
    for (TFereastraUsa* fer : comanda.ListaDoarFerUsi()) AdaugaFereastraUsa(*fer);
    for (TPanou* panou : comanda.ListaDoarPanouri()) AdaugaPanou(*panou);
    return std::move(FElemente);
}

// FPrecizie counts decimals, while the rounding takes a power of ten, so 2 decimals are passed as
// -2.
double TScrieConsumElementComanda::Rotunjit(double pret) const { return RotunjesteLa(-FPrecizie, pret); }

// Returns the share of a part in its position's price, and counts it as spread.
double TScrieConsumElementComanda::Desfasoara(TObjComanda& obj, double pretMateriale) {
    // Rounded before it is added up, so that the sum holds exactly what the rows show and
    // AdaugaFereastraUsa can leave the rounding difference with the position.
    const double cota = Rotunjit(CotaPretTamplarie(obj, pretMateriale));
    FPretDesfasuratTotal += cota;
    return cota;
}

void TScrieConsumElementComanda::AdaugaAccesorii(TAccesorii& accesorii) {
    for (int index = 0; index < accesorii.Count(); index++) {
        const TAccesoriu& accesoriu = *accesorii.PAccesoriu(index);
        TElement& element = FElemente.emplace_back();
        element.Tip = telmAccesoriu;
        element.PrimulCodUnicElement = accesoriu.CodUnicElement;
        element.NrBucTotalElement = accesoriu.NrBucIntegerDinCantitate();
        // Holds for accessories of the order itself, which have no owning position; their
        // PozitieParinte stays Null.
        element.PozitieParinteBaza = PozitieAccesoriiComanda;
        if (const TObjComanda* proprietar = accesorii.FParinteObj) {
            // An accessory of a panel can belong to one of its members. The parent is then that
            // member's position, while the base remains that of the owner.
            const TFereastraUsa* fer = accesorii.FereastraDeCareApartine(index);
            element.PozitieParinteBaza = proprietar->PozitieBaza();
            element.PozitieParinte = fer ? fer->Pozitie() : proprietar->PozitieBaza();
        }
        element.SubPozitie = accesoriu.SubPozitie;
        element.SubPozitie2 = accesoriu.SubPozitie2;
        element.Cod_Mag = accesoriu.CodInitial;
        element.Denumire = accesoriu.Denumire;
        element.SerieProfile = accesoriu.SerieProfile;
        element.Culoare = accesoriu.Culoare;
        element.Pret = accesoriu.PretBaza;
        // If no price is found, the offer and final prices stay Null and the two shares stay 0. An
        // accessory's price is not counted in FPretDesfasuratTotal, so it does not lessen the
        // remainder of its window.
        if (const TPretAcc pret = FNVEng.FunctiiNV()->PretAccDinConsum(accesorii, index); pret.Gasit) {
            element.PretOfertare = element.PretFinal = element.PretDesfasurat = RoundTo(pret.Pret, -FPrecizie);
            element.PretOfertareMontaj = element.PretFinalMontaj = element.PretDesfasuratMontaj =
                RoundTo(pret.PretMontaj, -FPrecizie);
        }
        element.X = accesoriu.X;
        element.Y = accesoriu.Y;
        element.Grupa = accesoriu.Grupa;
        element.LivrarePeFer = accesoriu.LivrarePeFer;
        element.ParamAcc = TextParamAcc(accesoriu, FParamAcc);
        element.ProcentRabatAcc = accesoriu.ProcentRabat;
        element.Obs = accesoriu.Obs;
        element.Amplasare = accesoriu.Amplasare;
    }
}

// The returned reference points into FElemente and is valid only until the next element is added,
// as the vector may then move its contents. The callers therefore add all parts first and the
// position last.
TScrieConsumElementComanda::TElement& TScrieConsumElementComanda::AdaugaPozitie(TObjComanda& obj) {
    const TFunctiiNV& functii = *FNVEng.FunctiiNV();
    const bool netradus = FNVEng.SetariNV()->ExportERP_cbxNetradus;
    TElement& element = FElemente.emplace_back(ParteDin(obj));
    // Replaces the position set by ParteDin: a member of a panel points to the panel's base
    // position, and a position that is its own base points to itself.
    element.PozitieParinte = obj.PozitieBaza();
    element.PozitieElement = obj.Pozitie();
    element.SubPozitie = obj.FSubPozitie;
    element.SubPozitie2 = obj.FSubPozitie2;
    element.Cod_Mag = functii.ObiectCom(obj, netradus, false);
    element.Denumire = functii.FormateazaDenumire(obj, false, netradus, false);
    element.SerieProfile = obj.FSerieProfile;
    element.Culoare = obj.FCuloare.CuloareCompleta();
    if (obj.Pozitie() == obj.PozitieBaza()) { // a panel's members are not offered by themselves
        element.PretOfertare = Rotunjit(obj.PretTamplarie());
        element.PretOfertareMontaj = Rotunjit(obj.PretMontaj());
    }
    element.PretDesfasuratMontaj = CotaPretMontaj(obj, obj.FMateriale_Pret_Elm_Montaj);
    element.X = obj.TotalWidth();
    element.Y = obj.TotalHeight();
    return element;
}

void TScrieConsumElementComanda::AdaugaFereastraUsa(TFereastraUsa& fer) {
    AdaugaAccesorii(*fer.FAccesorii);
    // The profiles of a panel are counted in this sum too, so without the reset they would be
    // deducted from the next window.
    FPretDesfasuratTotal = 0;
    for (const TProfilSupLatura* adaus : fer.FPrSup->ProfileSupLaturi()) AdaugaProfilSup(*adaus, fer, fer);
    AdaugaGeamuri(fer);

    TElement& element = AdaugaPozitie(fer);
    element.Tip = TipElement(fer);
    element.PrimulCodUnicElement = fer.CodUnicElement();
    element.PretFinal = Rotunjit(FNVEng.FunctiiNV()->CautaPretTamplarieObjCom(fer));
    element.PretFinalMontaj = Rotunjit(FNVEng.FunctiiNV()->CautaPretMontajObjCom(fer));
    // What the profiles and glass units have not taken, so it must be worked out after them. With
    // a price of 100 and two shares of 33.33 the window keeps 33.34, and the rows add up to 100
    // again.
    element.PretDesfasurat = fer.PretTamplarie() - FPretDesfasuratTotal;
    element.Z = std::max(fer.DxfWidth(), fer.DxfHeight());
    element.TipImbColt = int(fer.TipImbColt());
    element.Obs = fer.ObservatiiCompleteDirect();
    element.OptiuniSelFerUsa = fer.FOptiuniSel.Text().trimmed();
}

void TScrieConsumElementComanda::AdaugaPanou(TPanou& panou) {
    // Gives the position a profile is delivered with: the member if there is one, otherwise the
    // panel. The return type is written out because the branches return different classes, and by
    // reference so that nothing is copied.
    const auto membrulSauPanoul = [&](TFereastraUsa* membru) -> TObjComanda& {
        if (membru) return *membru;
        return panou;
    };
    AdaugaAccesorii(*panou.FAccesorii);
    for (TFereastraUsa* membru : panou.ListaFerUsi()) AdaugaFereastraUsa(*membru);
    for (const auto& legatura : panou.FProfileLegatura) {
        // The panel is passed as owner and the member only as the place of delivery, so the share
        // is taken from the panel's own price.
        TElement& element =
            AdaugaProfil(legatura->Profil(), panou, membrulSauPanoul(legatura->FereastraDeCareAparinte()),
                         legatura->FMateriale_Pret_Elm);
        element.Tip = telmPrLeg;
        element.SubPozitie = legatura->FSubPozitie;
        element.SubPozitie2 = legatura->FSubPozitie2;
        element.LivrarePeFer = legatura->LivrarePeFer();
    }
    for (const TProfilSupLatura* adaus : panou.FPrSup->ProfileSupLaturi())
        AdaugaProfilSup(*adaus, panou, membrulSauPanoul(panou.FereastraUsa(adaus->FIndexFerPtLivrare)));

    TElement& element = AdaugaPozitie(panou);
    element.Tip = telmPanou;
    element.PretFinal = Rotunjit(FNVEng.FunctiiNV()->CautaPretTamplarieDoarPanou(panou));
    element.PretFinalMontaj = Rotunjit(FNVEng.FunctiiNV()->CautaPretMontajDoarPanou(panou));
    // Worked out from the panel's own materials, not as a remainder: by now FPretDesfasuratTotal
    // may also hold the shares of the last member added above.
    element.PretDesfasurat = CotaPretTamplarie(panou, panou.FMateriale_Pret_Elm);
    element.Obs = panou.ObservatiiCompleteDirect();
}

// Two positions take part: livratCu gives the parent, the base position and the location,
// proprietar the number of pieces and the price that is shared. Final and offer prices stay Null
// for a profile.
TScrieConsumElementComanda::TElement& TScrieConsumElementComanda::AdaugaProfil(const TProfil& profil,
                                                                               TObjComanda& proprietar,
                                                                               TObjComanda& livratCu,
                                                                               double pretMateriale) {
    TElement& element = FElemente.emplace_back(ParteDin(livratCu));
    element.PrimulCodUnicElement = profil.CodUnicElement;
    element.NrBucTotalElement = proprietar.NrBucatiTotal(); // the member that delivers it may have more pieces
    element.Cod_Mag =
        FNVEng.FunctiiNV()->CodProfilCuSeparatie(profil.Cod, profil.CodCuloareCompleta(), nullptr, profil.Serie);
    element.Denumire = profil.Denumire;
    element.SerieProfile = profil.Serie;
    element.Culoare = profil.CulBaza.Culoare;
    element.PretDesfasurat = Desfasoara(proprietar, pretMateriale);
    element.Z = profil.C_Latime;
    element.Obs = profil.Obs;
    return element;
}

void TScrieConsumElementComanda::AdaugaProfilSup(const TProfilSupLatura& profil, TObjComanda& proprietar,
                                                 TObjComanda& livratCu) {
    // Entries that are neither profile nor accessory get no row and take no share, so their part
    // of the price stays with the position.
    if (!profil.EsteProfilSauAcc()) return;
    TElement& element = AdaugaProfil(profil.FProfil, proprietar, livratCu, profil.FMateriale_Pret_Elm);
    element.Tip = telmPrAdausToc;
    element.SubPozitie = profil.FSubPozitie;
    element.SubPozitie2 = profil.FSubPozitie2;
    element.LivrarePeFer = profil.LivrarePeFer();
}

void TScrieConsumElementComanda::AdaugaGeamuri(TFereastraUsa& fer) {
    for (TOchi* ochi : fer.FOchiuri) {
        // Openings without glass of a real size are skipped.
        if (!ochi->EOchiCuGeamDimPeste0mm()) continue;
        const TTermopan& geam = ochi->FTermopan;
        const TDimensiuniOchi dimensiuni = ochi->DeterminaDimensiuniCotaGeam();
        TElement& element = FElemente.emplace_back(ParteDin(fer));
        element.Tip = telmGeam;
        element.SubPozitie = geam.SubPozitie;
        element.SubPozitie2 = geam.SubPozitie2;
        element.Cod_Mag = geam.Cod;
        element.Denumire = geam.Denumire;
        // Counts the glass as spread, so AdaugaGeamuri has to run before the window's remainder is
        // taken.
        element.PretDesfasurat = Desfasoara(fer, geam.Materiale_Pret_Elm);
        element.X = RotunjesteLaIntreg(dimensiuni.Width);
        element.Y = RotunjesteLaIntreg(dimensiuni.Height);
        element.TipGeam = int(geam.Tip);
        element.Obs = ochi->FObsOchi;
    }
}
