// The walk over one window: the sides and drips of its rings, its bars, its fillings, the gaskets and hardware of its
// sashes; and the additional profiles around it.
#include "design/calculation/consumption/ElementeConsum.h"

#include "KSComponents/text/Numere.h"
#include "containers/BazaDateCDS.h"
#include "design/bom/rules/Regula.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/accessories/ProfileSupLatura.h"
#include "design/model/opening/CapeteBandou.h"
#include "design/model/shape/Sprosuri.h"

#include <QScopeGuard>
#include <QScopedValueRollback>

namespace {

// Charges the parts of one window ring by ring, then its bars, its fillings, and the gaskets and
// hardware of its sashes. Before each part the ring's number and sub-position are set in the link
// engine, which all the called functions share, so that articles are booked under the right ring.
// Lengths are corrected here for arches, joints and the sides that a bar meets, and then handed to
// ConsumProfil. Additional profiles along the sides of a shape have a function of their own, which
// stores the price and weight of each in its record.
class TParcurgereFereastra {
public:
    TParcurgereFereastra(TContextConsum& context, TFereastraUsa& fereastra)
        : c(context), FFereastra(fereastra), FCod(c.FLegaturi.sSubPozitie2), FNrBuc(fereastra.NrBucatiTotal()) {}

    void Parcurge() {
        const TPastreazaSubPozitiile subPozitii(c.FLegaturi);
        // The ring number is emptied on any way out, so articles charged after the window don't
        // carry the number of its last ring.
        const auto faraRama = qScopeGuard([this] { c.FLegaturi.NrRama.clear(); });
        c.FFunctiiNV.AplicaLogica_PrindereBandouCuSetariDinBazaDate(FFereastra, &c.FTab.cdsProfile, nullptr);
        for (TRama* rama : FFereastra.FRame) {
            // Wiped for all rings before anything is booked. A bead left from an earlier
            // calculation would otherwise be taken over by ConsumBagheteOchi, which falls back on
            // it.
            rama->FGramaj = 0;
            rama->FCodBaghetaDinFunctii.clear();
            rama->FDenBaghetaDinFunctii.clear();
        }

        // The lists are copied: the window may sort its own anew meanwhile.
        for (TRama* rama : std::vector(FFereastra.RameSort())) Rama(*rama);
        for (const TBandouSort& bandou : std::vector(FFereastra.BandouriSort())) Bandou(bandou);
        for (TOchi* ochi : std::vector(FFereastra.OchiuriCuGeamSort())) Umplutura(*ochi);
        for (TRama* cercevea : FFereastra.CcvSort()) {
            IntraInRama(*cercevea->FParinteOchi->RamaInCareEste());
            ConsumGarnituriBataie(c, *cercevea->FParinteOchi);
        }
        // The hardware is booked under the sash's own ring, with the code and number of the ring
        // around it passed along. The gaskets above are booked under that outer ring.
        for (TRama* cercevea : FFereastra.CcvSort()) {
            const int nrToc = cercevea->FParinteOchi->RamaInCareEste()->NrRamaInListaRame();
            IntraInRama(*cercevea);
            ConsumFeronerieOchi(c, *cercevea->FParinteOchi, CodRama(nrToc), nrToc);
        }
    }

private:
    // Ring 3 of sub-position F1 becomes F1R03. It is built from the code saved at the start,
    // because sSubPozitie2 itself already carries the suffix of the ring before.
    QString CodRama(int numar) const { return FCod + u'R' + NumarCuZerouri(numar, 2); }

    void IntraInRama(TRama& rama) const {
        const int numar = rama.NrRamaInListaRame();
        c.FLegaturi.NrRama = numar;
        c.FLegaturi.sSubPozitie2 = CodRama(numar);
    }

    // An arch is bent from a longer piece.
    double LungimeArcuita(double coarda, double raza) const {
        // The allowance is needed at both ends: an arc of 1500 with an allowance of 100 gives
        // 1700.
        return LungimeArcScurt(coarda, raza) + 2 * c.FSetariNV.SetariDiverse_edtAdausLaBolte;
    }

    void Rama(TRama& rama) {
        IntraInRama(rama);
        for (TLatura* latura : rama.FN()->Laturi()) {
            const TProfil& profil = latura->FProfil;
            const double lungime =
                latura->AreBolta() ? LungimeArcuita(latura->Length(), latura->RazaCerc()) : latura->Length();
            // The joints come off the length: 1200 with 10 at each end gives 1180. The welding
            // allowance for the two ends travels separately and isn't part of that length.
            ConsumProfil(c, {.Profil = profil,
                             .Lungime = lungime - profil.CotaImbSt - profil.CotaImbDr,
                             .AdaosSudura = 2 * c.C_Sudura,
                             .Element = {.Ochi = rama.FOchi.get(),
                                         .Pozitie = latura->PozitieInCatalog(),
                                         .Latura = latura,
                                         .NrBuc = FNrBuc}});
            ConsumImbinareColt(c, *latura);
        }
        // A drip needs a profile code and a ring that sits in an opening of another ring.
        if (!rama.FProfilLacrimar.Cod.isEmpty() && rama.FParinteOchi) Lacrimar(rama);
    }

    void Lacrimar(TRama& rama) {
        const TProfil& profil = rama.FProfilLacrimar;
        TOchi& gazda = *rama.FParinteOchi;
        // Measured on the opening that holds the sash, then corrected by the link engine, whereas
        // the article is booked on the sash's own bottom side.
        const double lungime = c.FLegaturi.AjusteazaLungimeLacrimarPeDescInactiva(
            gazda, gazda.FFormaNereg->DeterminaDimensiuni(cpTotal).X, profil.C_Bandou1, profil.C_ActivStulp,
            profil.C_InactivStulp);
        ConsumProfil(
            c, {.Profil = profil,
                .Lungime = lungime,
                .LivrareDinCatalog = true,
                .Element = {
                    .Ochi = rama.FOchi.get(), .Pozitie = ppJos, .Latura = rama.FN()->LaturaJos(), .NrBuc = FNrBuc}});
    }

    double LungimeBandou(const TImpartLat& bandou) const {
        // An end loses the C_Int of the side it meets, and gains an allowance when a neighbour of
        // that side is arched. An end that meets no side loses nothing. With an axis of 1000, a
        // C_Bandou12() of 10 and two straight sides of 40, the bar is 910 long. The axis is
        // rounded before anything is taken off.
        const auto laCapat = [this](const TLatura* intalnita, const TLatura* stanga, const TLatura* dreapta) {
            const bool peBolta = (stanga && stanga->AreBolta()) || (dreapta && dreapta->AreBolta());
            return (peBolta ? c.FSetariNV.SetariDiverse_edtAdausLaBandouPeBolta : 0) -
                   (intalnita ? intalnita->FProfil.C_Int : 0);
        };
        const double ax = bandou.AreBolta() ? LungimeArcuita(bandou.LungAx(), bandou.RazaCerc()) : bandou.LungAx();
        return RotunjesteLaIntreg(ax) - bandou.Profil.C_Bandou12() +
               laCapat(bandou.LatInt1, bandou.LatInt1St, bandou.LatInt1Dr) +
               laCapat(bandou.LatInt2, bandou.LatInt2St, bandou.LatInt2Dr);
    }

    void Bandou(const TBandouSort& bandou) {
        IntraInRama(*bandou.RamaInCareEste());
        // The link element gets the bar as it is cut, while the length is worked out from the bar
        // as it stands. The element holds a pointer, so the copy must live until the call returns.
        TImpartLat taiat = BandouDeTaiat(*bandou.Ochi, *bandou.PImpLat);
        ConsumProfil(c, {.Profil = bandou.PImpLat->Profil,
                         .Lungime = LungimeBandou(*bandou.PImpLat),
                         .Element = {.Ochi = bandou.Ochi,
                                     .NrTeu = bandou.IndexBnd,
                                     .Pozitie = c.FFunctiiNV.PozitieProfilBandouSDSJ(*bandou.Ochi, bandou.IndexBnd),
                                     .ImpartLat = &taiat,
                                     .NrBuc = FNrBuc}});
    }

    // Reports glass that stands against a false mullion.
    bool VerificaStulpFaraCercevea(TOchi& ochi) const {
        const auto stulp = [this](const TProfil* profil) { return c.FFunctiiNV.RO_ProfilStulp(profil->TipProfil); };
        // An opening with a ring of its own is exempt, so the check concerns glass set directly
        // beside the mullion.
        if (ochi.FRama || !(stulp(ochi.PProfilSt()) || stulp(ochi.PProfilDr()))) return false;
        c.Eroare(c.FRS.rsOchiulXAreStulpSiNuAreCercevea, {IntInText(ochi.FNrOchi)});
        return true;
    }

    // The totals of a glass unit take its inner glazing bars in, and stay out of the window's.
    void Umplutura(TOchi& ochi) {
        TTermopan& termopan = ochi.FTermopan;
        // Set to 0 ahead of the check, so a refused opening doesn't keep the totals of an earlier
        // calculation.
        termopan.Materiale_Pret_Elm = termopan.Materiale_GreutateKg_Elm = 0;
        if (VerificaStulpFaraCercevea(ochi)) return;

        IntraInRama(*ochi.RamaInCareEste());
        // The beads, and glazing bars that aren't inside the glass, are booked before the push
        // below and therefore count towards the window.
        ConsumBagheteOchi(c, ochi);
        const bool interioare = ochi.FSprosuri && ochi.FSprosuri->FTip == tsINTERIOR;
        if (!interioare) ConsumSprosuriOchi(c, ochi);

        c.FLegaturi.PushAndResetPretTotal_Elm();
        // The window's totals come back when this scope ends, also after an exception, so those of
        // the glass must be read before that.
        const auto totalulFerestrei = qScopeGuard([this] { c.FLegaturi.PopPretTotal_Elm(); });
        if (interioare) ConsumSprosuriOchi(c, ochi);
        ConsumTermopan(c, ochi);
        termopan.Materiale_Pret_Elm = c.FLegaturi.PretTotal_Elm();
        termopan.Materiale_GreutateKg_Elm = c.FLegaturi.GreutateTotalaKg_Elm();
    }

    TContextConsum& c;
    TFereastraUsa& FFereastra;
    const QString FCod; // the window's sub-position
    const double FNrBuc;
};

} // namespace

void ConsumElementeleFerestrei(TContextConsum& c, TFereastraUsa& Fereastra) {
    TParcurgereFereastra(c, Fereastra).Parcurge();
}

// Charges the additional profiles along the sides of a shape. Ochi and Panou are only passed on to
// the link element. The element totals of the engine are reset for each profile and not put back,
// so a caller that still needs its own must save them beforehand.
void ConsumProfileSupLaturi(TContextConsum& c, TFormaNereg& Forma, int NrBuc, TOchi* Ochi, TPanou* Panou) {
    TLegaturi& legaturi = c.FLegaturi;
    legaturi.ReseteazaVariabileI();
    const TPastreazaSubPozitiile subPozitii(legaturi);
    for (TLatura* latura : Forma) {
        const TProfileSupLatura* lista = latura->FProfileSupLatura.get();
        // The positions run from 1, and a side without a list is passed over by the test on the
        // pointer.
        for (int k = 1; lista && k <= lista->Count(); ++k) {
            TProfilSupLatura& profil = *lista->GetProfile(k);
            // The third profile of side 2 gets the suffix S203. Entries that aren't profiles also
            // receive a sub-position and use up a number, though nothing is charged for them.
            subPozitii.Adauga(u'S' + IntInText(latura->NrLatura()) + NumarCuZerouri(k, 2));
            profil.FSubPozitie = legaturi.sSubPozitie;
            profil.FSubPozitie2 = legaturi.sSubPozitie2;
            if (!profil.EsteProfil()) continue;

            // The reset, the booking and the reading below belong together: they make the totals
            // those of this one profile.
            legaturi.ResetPretTotal_Elm();
            legaturi.SeteazaCodUnicElm(profil.FProfil.CodUnicElement, NrBuc);
            const QScopedValueRollback livrare(legaturi.FswLivrarePeFer, QVariant(profil.LivrarePeFer()));
            ConsumProfil(c, {.Profil = profil.FProfil,
                             .Lungime = lista->LungPr(k),
                             .Element = {.Ochi = Ochi,
                                         .Panou = Panou,
                                         .Pozitie = latura->PozitieInCatalog(),
                                         .Latura = latura,
                                         .PrSupLat = &profil,
                                         .NrBuc = double(NrBuc)}});
            profil.FMateriale_Pret_Elm = legaturi.PretTotal_Elm();
            profil.FMateriale_GreutateKg_Elm = legaturi.GreutateTotalaKg_Elm();
        }
    }
}
