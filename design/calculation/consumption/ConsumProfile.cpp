// One piece of a profile as consumption: its length from the cutting list, its article, its link text, its paint and steel.
#include "design/calculation/consumption/ElementeConsum.h"

#include "KSComponents/data/FunctiiCDS.h"
#include "KSComponents/text/Mesaje.h"
#include "containers/BazaDateCDS.h"
#include "design/bom/rules/Regula.h"
#include "design/calculation/consumption/TabeleConsum.h"
#include "design/engine/library/ListeBandouri.h"
#include "design/model/shape/ImpartLat.h"
#include "design/orders/ComandaCFU.h"
#include "platform/base/TextRules.h"

#include <QScopedValueRollback>

namespace {

constexpr int IDUnicProfilMaxim = 999999;
const QString Functii = u"Functii"_s, Denumire = u"Denumire"_s, UM = u"UM"_s;

TPretProfil CuRandulPretului(const TContextConsum& c, const TPretCuValuta& pret) {
    if (pret.Valuta == u"!!!") return {pret}; // there is no row, and a message has said so
    TKSClientDataSet& preturi = c.FTab.cdsProfilePreturi;
    return {pret, CitesteCampFloat(preturi, u"ProcentPierdere"_s, 0), &preturi};
}

// Runs a link text whose articles come from the series' profiles.
void Leaga(TContextConsum& c, const TTextLegaturi& text, TProfilDeLegat element) {
    element.Table = &c.FcdsProfile_Cod;
    element.TablePreturi = &c.FTab.cdsProfilePreturi;
    element.TableCulori = &c.FTab.cdsCulori;
    c.FLegaturi.PrelucreazaLegaturiProfile(text, element);
}

// Books the uncoloured article on which the cursor by code stands, and runs its link text.
void AdaugaRandulDinProfile(TContextConsum& c, const QString& cod, const QString& apelant, bool laMetru,
                            const TProfilDeLegat& element) {
    TKSClientDataSet& articol = c.FcdsProfile_Cod;
    const TPretProfil pret = PretProfil(c, cod, apelant);
    const QString functii = CitesteCampText(articol, Functii);
    c.Adauga({.Cod = cod,
              .Denumire = ValoareCampText(articol, Denumire),
              .UM = ValoareCampText(articol, UM),
              .Cantitate = element.NrBuc * (laMetru ? CuPierdere(element.Lungime, pret.Pierdere) / 1000 : 1),
              .NrBuc = element.NrBuc,
              .Pierdere = pret.Pierdere,
              .PretCuTaxe = pret.Pret,
              .Valuta = pret.Valuta,
              .TabelOrigine = &articol,
              .TabelPretOrigine = pret.Tabel});
    Leaga(c, c.Legaturi(functii, apelant, cod), element);
}

// The placeholders that a real profile replaces cost nothing themselves.
bool EsteFaraPret(const QString& tip) {
    return tip == u"TipStulp" || tip == u"TipImbinare" || tip == u"TipBandou" || tip == u"TipAdausToc";
}

class TConsumProfil {
public:
    TConsumProfil(TContextConsum& context, TRandProfil& rand)
        : c(context), FRand(rand), FProfil(rand.Profil), FElement(rand.Element), FTabel(c.FTab.cdsProfile),
          FFereastra(FElement.Ochi ? FElement.Ochi->FParinteFereastraUsa : nullptr), FLungime(rand.Lungime),
          FLungimeInitiala(rand.Lungime) {}

    void Calculeaza() {
        const TPastreazaSubPozitiile subPozitii(c.FLegaturi);
        const QScopedValueRollback id(c.FLegaturi.IDUnicProfil), livrare(c.FLegaturi.FswLivrarePeFer);
        IdentificaPiesa();
        InverseazaCulorile();
        if (!CautaCheia(&FTabel, {FProfil.Cod, FProfil.Varianta}))
            return c.Eroare(c.FRS.rsNuExistaInBazaDeDate,
                            {FProfil.Cod, FProfil.CulBaza.CategorieCuloare, FProfil.Denumire});

        CitesteCatalogul();
        AdaugaProfilul();
        PregatesteElementul();
        Leaga(c, c.Legaturi(FFunctii, FApelant, FProfil.Cod), FElement);
        AdaugaImbinarileBandoului();
        AdaugaVopseaua();
        AdaugaOtelul();
    }

private:
    // ---- Lengths ----

    void IdentificaPiesa() {
        const int id = FProfil.IDUnicProfil;
        if (id <= 0) return;
        if (id > IDUnicProfilMaxim) return c.Eroare(u"IDUnicProfil = %s"_s, {IntInText(id)});
        c.FLegaturi.sSubPozitie2 += u'P' + NumarCuZerouri(id, 6);
        c.FLegaturi.IDUnicProfil = id;
        FEsteScoasa = PiesaEsteScoasa(c.FConsElmVechi, c.FLegaturi.PozitieFerUsa, id, FProfil.Cod, FProfil.Denumire);
        if (!EsteBoltaCuplata()) CitesteDebitarea();
    }

    // The arch is cut in one piece with a neighbour, so that its cutting row is longer than the side.
    bool EsteBoltaCuplata() const {
        const TLatura* latura = FElement.Latura;
        return latura && latura->AreBolta() && FFereastra && FFereastra->BoltaCuplataCuProfileleAlaturate() &&
               (latura->UnghiCuLatStPtCuplareBolta() || latura->UnghiCuLatDrPtCuplareBolta());
    }

    void CitesteDebitarea() {
        TDataSet& debitare = *c.FComanda->FcdsDimDebGen;
        const TContextConsum::TCampuriDebitare& rand = *c.FCampuriDebitare;
        const bool codPropriu = !FFereastra || FElement.PrSupLat || FElement.PrLegatura;
        const int codElement = codPropriu ? FProfil.CodUnicElement : FFereastra->CodUnicElement();
        const bool gasit =
            FRand.NrTermopan > 0 ? CautaBagheta(codElement) : debitare.FindKey({codElement, FProfil.IDUnicProfil});

        if (gasit && rand.NrBucImpInDeb.AsInteger() == 1)
            FLungimeOtel = LungOtelFaraAjustare(debitare); // each steel rule adds its own
        if (gasit && rand.LungPTotal.AsFloat() > 0) {
            if (rand.NrBucImpInDeb.AsInteger() != 1) return;
            FLungime = rand.LungPTotal.AsFloat();
            FLungimeInitiala = rand.LungPInitial.AsFloat();
            FDinDebitare = true;
        } else if (FProfil.IDUnicProfilFunctii > 0 && debitare.FindKey({codElement, FProfil.IDUnicProfilFunctii}) &&
                   rand.LungProfilBaza.AsFloat() > 0 && rand.NrBucImpInDeb.AsInteger() == 1) {
            FLungimeBaza = rand.LungProfilBaza.AsFloat(); // only pieces derived from it are cut
        }
    }

    // A pane under a bar across an arch has two beads of one key, at the two ends of the arch: the nearest in length counts.
    bool CautaBagheta(int codElement) const {
        TDataSet& debitare = *c.FComanda->FcdsDimDebGen;
        const TContextConsum::TCampuriDebitare& rand = *c.FCampuriDebitare;
        if (!debitare.FindKey({codElement, FProfil.IDUnicProfil, FRand.NrTermopan})) return false;
        TBookmark ales = debitare.GetBookmark();
        double abatereMinima = std::numeric_limits<double>::max();
        for (; !debitare.Eof() && rand.PrimulCodUnicElement.AsInteger() == codElement &&
               rand.IDUnicProfil.AsInteger() == FProfil.IDUnicProfil &&
               rand.NrTermopanBagheta.AsInteger() == FRand.NrTermopan;
             debitare.Next())
            if (const double abatere = std::abs(rand.LungPTotal.AsFloat() - FLungime); abatere < abatereMinima) {
                abatereMinima = abatere;
                ales = debitare.GetBookmark();
            }
        debitare.GotoBookmark(ales);
        return true;
    }

    double LungimeArticol() const {
        if (FDinDebitare) return FLungime;
        const double buze = c.FFunctiiNV.RO_ProfilToc(FProfil.TipProfilConsDeb) ? 2 * FProfil.C_BuzaBaza : 0;
        return FLungime + buze + FRand.AdaosSudura;
    }

    // ---- The catalogue's row ----

    // A profile that is built in inside out shows its other colours.
    void InverseazaCulorile() {
        TDataSet& culori = c.FTab.cdsCulori;
        if (!c.FFunctiiNV.InverseazaProfilIntExt(FProfil, c.FswInversareProfileFereastraIntExt, FElement.Ochi) ||
            !CautaCheia(&culori, {FProfil.CulBaza.Culoare}))
            return;
        if (const QString inversa = CitesteCampText(culori, u"CuloareInversaIntExt"_s); c.ExistaCuloarea(inversa)) {
            TCuloareBaza& baza = FProfil.CulBaza;
            baza.Culoare = inversa;
            baza.CodCuloare =
                c.FFunctiiNV.VariantaCodCuloare(FProfil.VariantaCodCuloare, culori, c.NodTree(), FProfil.Cod);
            baza.CategorieCuloare = ValoareCampText(culori, u"CategorieCuloare"_s);
            baza.CategoriePret = ValoareCampText(culori, u"CategoriePretBaza"_s);
        }
        SchimbaCulori(FProfil.CulAplInt, FProfil.CulAplExt);
    }

    // Link texts and user functions may move the table, so all that is needed of the row is read first.
    void CitesteCatalogul() {
        if (FRand.LivrareDinCatalog) c.FLegaturi.FswLivrarePeFer = CitesteCampBool(FTabel, u"LivrarePeFer"_s, false);
        const TOtelAles otel = c.FFunctiiNV.CodOtelAlesSiFunctieDXF(FTabel, FProfil.CodOtel);
        FProfil.CodOtel = c.FFunctiiNV.ExtrageCodOtelSiIx(otel.CodOtel).CodOtel;
        FProfil.FuncDXFOtel = otel.FunctieDXF;
        if (FLungimeOtel == 0 && !FEsteScoasa)
            FLungimeOtel =
                LungOtelCuPasArmatura(FTabel, FLungimeInitiala - FProfil.CotaOtelSt() - FProfil.CotaOtelDr());

        FApelant = FProfil.Cod + u", "_s + FProfil.Varianta;
        FAreArmaturi = !TrimText(CitesteCampText(FTabel, u"Armaturi"_s)).isEmpty();
        FPerimetruVopsire = CitesteCampFloat(FTabel, u"PerimetruVopsire"_s, 0);
        if (FPerimetruVopsire > 0) {
            FCodVopsire = CitesteCampText(FTabel, u"CodVopsire"_s);
            FCantitateVopsire = CitesteCampFloat(FTabel, u"CantitateVopsire"_s, 0);
        }
        FFunctii = CitesteCampText(FTabel, Functii) + u"\r\n"_s + FunctiilePrinderilor();

        const TBookmark rand = FTabel.GetBookmark();
        FCodCuloare = c.FLegaturi.FunctieCodCuloare(FProfil, FFereastra, FTabel, true, &c.FTab.cdsCulori,
                                                    &c.FTab.cdsCuloriApl, c.NodTree(), c.NodTreeWarn());
        FTabel.GotoBookmark(rand);
    }

    // Returns the link texts of the fastenings at the two ends of a bar.
    QString FunctiilePrinderilor() const {
        const TField* camp = FTabel.FindField(u"PrindereBandou"_s);
        if (!camp || (FProfil.TipPrindere1 <= 0 && FProfil.TipPrindere2 <= 0)) return {};
        try {
            const std::unique_ptr<TKSClientDataSet> prinderi = CDSDinCampBlob(*camp);
            if (!prinderi) return {};
            const auto aleCapatului = [&](bool peColiniare, int tip, const QString& cod) {
                return !peColiniare && prinderi->Locate(u"TipPrindere;Cod"_s, {tip, cod})
                           ? ValoareCampText(*prinderi, Functii)
                           : QString();
            };
            const TImpartLat* bandou = FElement.ImpartLat;
            bool peColiniare1 = bandou && bandou->Int1PeProfileColiniare();
            bool peColiniare2 = bandou && bandou->Int2PeProfileColiniare();
            if (peColiniare1 != peColiniare2 && CapeteInversateFataDeAx(*bandou)) std::swap(peColiniare1, peColiniare2);
            return aleCapatului(peColiniare1, FProfil.TipPrindere1, FProfil.CodPrindere1) + u"\r\n"_s +
                   aleCapatului(peColiniare2, FProfil.TipPrindere2, FProfil.CodPrindere2);
        } catch (const Exception& e) {
            c.Eroare(u"\"%s\" \"%s\" PrindereBandou: %s"_s, {FProfil.Cod, FProfil.Varianta, TextExceptie(&e)});
            return {};
        }
    }

    // ---- Articles ----

    void AdaugaProfilul() {
        const bool faraPret = EsteFaraPret(FProfil.TipProfilConsDeb);
        const TPretProfil pret = faraPret ? TPretProfil{{0, u"0"_s}} : PretProfil(c, FProfil, FApelant);
        const double metri = CuPierdere(LungimeArticol(), pret.Pierdere) / 1000;
        const QString culoare = FProfil.CuloareCompleta();
        const double total = c.Adauga({.Cod = FProfil.Cod,
                                       .Culoare = culoare,
                                       .CodCuloare = FCodCuloare,
                                       .Denumire = c.DenumireCuCuloare(ValoareCampText(FTabel, Denumire), culoare),
                                       .UM = ValoareCampText(FTabel, UM),
                                       .Cantitate = FElement.NrBuc * metri,
                                       .NrBuc = FElement.NrBuc,
                                       .Pierdere = pret.Pierdere,
                                       .PretCuTaxe = pret.Pret,
                                       .Valuta = pret.Valuta,
                                       .TabelOrigine = &FTabel,
                                       .TabelPretOrigine = pret.Tabel,
                                       .TabelCulOrigine = &c.FTab.cdsCulori,
                                       .TabelCulAplOrigine = &c.FTab.cdsCuloriApl,
                                       .AProfil = &FProfil,
                                       .SuprafataVopsire = FElement.NrBuc * metri * FPerimetruVopsire});
        if (!faraPret && metri > 0) FSuprafataVopsita = ImparteSauZero(total, FElement.NrBuc) * FPerimetruVopsire;
    }

    void PregatesteElementul() {
        FElement.Profil = &FProfil;
        FElement.Lungime = FElement.LungProfilBaza = FLungimeBaza != 0 ? FLungimeBaza : FLungimeInitiala;
        FElement.LungimeO = FLungimeOtel;
        FElement.swAreArmaturiOptionale = FAreArmaturi;
    }

    // A bar that ends where two sides meet in line is joined to both as at a corner.
    void AdaugaImbinarileBandoului() {
        const TImpartLat* bandou = FElement.ImpartLat;
        if (!bandou || !FElement.Ochi || c.FFunctiiNV.TipProfilSimplu(FProfil.TipProfil) == TTipProfilSimplu::Stulp)
            return;
        const bool capat1 = bandou->Int1PeProfileColiniare(), capat2 = bandou->Int2PeProfileColiniare();
        const TOchi *inainte = FElement.Ochi->GetOchiuri(FElement.NrTeu),
                    *dupa = FElement.Ochi->GetOchiuri(FElement.NrTeu + 1);
        if (!(capat1 || capat2) || !inainte || !dupa || !inainte->FFormaNereg || !dupa->FFormaNereg) return;
        TLatura *a = inainte->FFormaNereg->FLatura, *b = dupa->FFormaNereg->LaturaDupaIDProfil(FProfil.IDUnicProfil);
        if (!b) return;

        const QScopedValueRollback obligatorii(c.FImbColtObligatorii, true);
        if (capat1) {
            ConsumImbinareColt(c, *a);
            ConsumImbinareColt(c, *b->FLDr);
        }
        if (capat2) {
            ConsumImbinareColt(c, *b);
            ConsumImbinareColt(c, *a->FLDr);
        }
    }

    bool CautaArticolul(const QString& cod) const {
        if (CautaCheia(&c.FcdsProfile_Cod, {cod})) return true;
        c.Eroare(c.FRS.rsNuExistaInBazaDeDate, {FProfil.Cod + u": "_s, cod, {}});
        return false;
    }

    void AdaugaVopseaua() {
        if (FSuprafataVopsita <= 0 || FCodVopsire.isEmpty() || !CautaArticolul(FCodVopsire)) return;
        TKSClientDataSet& vopsea = c.FcdsProfile_Cod;
        const TPretProfil pret = PretProfil(c, FCodVopsire, FApelant);
        const QString culoare = FProfil.CuloareCompleta(), functii = CitesteCampText(vopsea, Functii);
        const double cantitate = FElement.NrBuc * FSuprafataVopsita * FCantitateVopsire;
        c.Adauga({.Cod = FCodVopsire,
                  .Culoare = culoare,
                  .CodCuloare = FCodCuloare,
                  .Denumire = c.DenumireCuCuloare(ValoareCampText(vopsea, Denumire), culoare),
                  .UM = ValoareCampText(vopsea, UM),
                  .Cantitate = cantitate,
                  .NrBuc = FElement.NrBuc,
                  .PretCuTaxe = pret.Pret,
                  .Valuta = pret.Valuta,
                  .TabelOrigine = &vopsea,
                  .TabelPretOrigine = pret.Tabel,
                  .SuprafataVopsire = FElement.NrBuc * FSuprafataVopsita});

        TProfilDeLegat element = FElement;
        element.NrBuc = cantitate;
        element.Lungime = FLungime;
        element.swAreArmaturiOptionale = false;
        Leaga(c, c.Legaturi(functii, FCodVopsire, FCodVopsire), element);
    }

    void AdaugaOtelul() {
        const QString& cod = FProfil.CodOtel;
        if (!FAreArmaturi || cod.isEmpty() || FLungimeOtel <= 0 || Boltita(FElement.Latura)) return; // arches have none
        if (!CautaArticolul(cod)) return;
        TProfilDeLegat element = FElement;
        element.Profil = nullptr;
        element.Lungime = FLungimeOtel;
        element.swAreArmaturiOptionale = false;
        AdaugaRandulDinProfile(c, cod, cod, true, element);
    }

    TContextConsum& c;
    const TRandProfil& FRand;
    TProfil& FProfil;
    TProfilDeLegat& FElement;
    TKSClientDataSet& FTabel;
    TFereastraUsa* const FFereastra; // null for what belongs to a panel

    double FLungime, FLungimeInitiala; // with and without what the saw adds
    double FLungimeBaza = 0, FLungimeOtel = 0;
    bool FDinDebitare = false; // FLungime is the cutting length
    bool FEsteScoasa = false;  // by the user; its steels are not charged

    QString FApelant, FFunctii, FCodCuloare, FCodVopsire;
    bool FAreArmaturi = false;
    double FPerimetruVopsire = 0, FCantitateVopsire = 0, FSuprafataVopsita = 0; // the last of one piece, m2
};

} // namespace

TPretProfil PretProfil(const TContextConsum& c, const TProfil& Profil, const QString& Apelant) {
    return CuRandulPretului(
        c, c.FFunctiiNV.PretCuTaxeProfileCuPr(&c.FTab.cdsProfilePreturi, {}, Apelant, c.NodTree(), Profil));
}

TPretProfil PretProfil(const TContextConsum& c, const QString& Cod, const QString& Apelant) {
    return CuRandulPretului(
        c, c.FFunctiiNV.PretCuTaxeProfile(&c.FTab.cdsProfilePreturi, Cod, {}, {}, Apelant, c.NodTree()));
}

void ConsumProfil(TContextConsum& c, TRandProfil Rand) { TConsumProfil(c, Rand).Calculeaza(); }

void ConsumPiesaDinProfile(TContextConsum& c, TPiesaDinProfile Piesa) {
    if (Piesa.Cod.isEmpty()) return;
    if (!CautaCheia(&c.FcdsProfile_Cod, {Piesa.Cod})) return c.Eroare(Piesa.MesajLipsa, {Piesa.Cod});
    Piesa.Element.LungProfilBaza = Piesa.Element.Lungime;
    const QString apelant = Piesa.Cod + u", "_s + ValoareCampText(c.FcdsProfile_Cod, u"Varianta"_s);
    AdaugaRandulDinProfile(c, Piesa.Cod, apelant, Piesa.LaMetru, Piesa.Element);
}

void ConsumImbinareColt(TContextConsum& c, TLatura& Latura) {
    const TProfil &p1 = Latura.FLSt->FProfil, &p2 = Latura.FProfil;
    TDataSet& imbinari = c.FTab.cdsImbinariColt;
    const bool inAfara = Latura.FParinteOchi && Latura.FParinteOchi->EOchiInTocCuDescExt();
    if (imbinari.Active() &&
        c.FFunctiiNV.CautaImbinarileLaColturiP1P2(imbinari, inAfara, p1, p2, TProfile0123Coliniare::Nu)) {
        const QString apelant = p1.Cod + u" + "_s + p2.Cod + u", "_s + ValoareCampText(imbinari, u"DenImbinare"_s);
        c.FLegaturi.PrelucreazaLegaturiImbinari(c.Legaturi(CitesteCampText(imbinari, Functii), apelant),
                                                &c.FcdsProfile_Cod, &c.FTab.cdsProfilePreturi, &c.FTab.cdsCulori,
                                                Latura);
    } else if (c.FImbColtObligatorii) {
        c.Eroare(c.FRS.rsNuEsteDefinitaImbinareColtPentruProfileleXsiX, {p1.Cod, p2.Cod});
    }
}
