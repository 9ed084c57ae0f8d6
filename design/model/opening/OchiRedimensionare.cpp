// Moving and resizing rectangular openings. A new size goes up the tree until a neighbour or the window gives way, and
// from there down through sashes and children. Widths and heights follow the same rules, written once for an axis.
#include "design/model/opening/Ochi.h"

#include "KSComponents/text/Numere.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/ring/Rama.h"
#include "design/model/window/FereastraUsa.h"
#include "platform/base/Check.h"

#include <algorithm>
#include <numeric>
#include <utility>

namespace {

// Pointers to members let one function serve both directions: ochi.*axa.Marime is FWidth with AxaX
// and FHeight with AxaY. A rule changed in such a function changes for widths and heights alike.
struct TAxa {
    double TOchi::*Pozitie;
    double TOchi::*Marime;
    TProfil TOchi::*ProfilInceput;
    TProfil TOchi::*ProfilSfarsit;
    TImpartire InSir; // the division that lines the children up along it

    bool EsteX() const { return InSir == imVERTICAL; }
    // With C_Total 60 on both profiles, an undivided opening does not go below 120.
    double MarimeMinima(const TOchi& ochi) const {
        return (ochi.*ProfilInceput).C_Total + (ochi.*ProfilSfarsit).C_Total;
    }
};
constexpr TAxa AxaX = {&TOchi::FLeft, &TOchi::FWidth, &TOchi::FProfilSt, &TOchi::FProfilDr, imVERTICAL};
constexpr TAxa AxaY = {&TOchi::FTop, &TOchi::FHeight, &TOchi::FProfilSus, &TOchi::FProfilJos, imORIZONTAL};

// ---- Moving ----

void Deplaseaza(TOchi& ochi, const TAxa& axa, double dif) {
    ochi.MarcheazaReConsum();
    ochi.*axa.Pozitie += dif;
    for (const auto& copil : ochi.FOchiuri) Deplaseaza(*copil, axa, dif);
    if (ochi.FRama) Deplaseaza(*ochi.FRama->FOchi, axa, dif);
}

// Takes a position rather than a difference, and works the sash's place out anew from the
// profiles.
void Aseaza(TOchi& ochi, const TAxa& axa, double pozitie) {
    const double dif = pozitie - std::exchange(ochi.*axa.Pozitie, pozitie);
    if (ochi.FRama) {
        TOchi& cercevea = *ochi.FRama->FOchi;
        const TProfil &toc = ochi.*axa.ProfilInceput, &ccv = cercevea.*axa.ProfilInceput;
        // With the opening at 100, a Cota(cpFalt) of 40, a gap of 12 and a C_Buza of 8, the sash
        // starts at 144. A plain shift would keep a gap that may have changed since.
        Aseaza(cercevea, axa, pozitie + toc.Cota(cpFalt) + ccv.C_LuftSupCcvTotal() - ccv.C_Buza);
    }
    for (const auto& copil : ochi.FOchiuri) Aseaza(*copil, axa, (*copil).*axa.Pozitie + dif);
    ochi.ActualizeazaFormaSprosuri();
}

// ---- A size on its way down ----

void Dimensioneaza(TOchi& ochi, const TAxa& axa, double marime);

// The opening takes what the sash could take; the sash's air gap, which depends on the size, is then set anew.
void DimensioneazaCuCercevea(TOchi& ochi, const TAxa& axa, double marime) {
    TOchi& ccv = *ochi.FRama->FOchi;
    // Measured before anything changes. With an opening of 1000 and a sash of 900 the margins are
    // 100; asked for 500, a sash that stops at 450 gives an opening of 550.
    const double margini = ochi.*axa.Marime - ccv.*axa.Marime;
    Dimensioneaza(ccv, axa, marime - margini);
    ochi.*axa.Marime = ccv.*axa.Marime + margini;

    // Has to come before the offsets, which are worked out from the same four sash profiles.
    ochi.FVarDefO->ModificaC_LuftSupCcv(ochi, ochi.FModDeschidere, false, ccv.FProfilSt, ccv.FProfilSus, ccv.FProfilDr,
                                        ccv.FProfilJos);
    const TDecalajeRama decalaje = TFereastraUsa::CalculeazaDecalajeRamaInOchi(&ochi, ccv.FProfilSt, ccv.FProfilDr,
                                                                               ccv.FProfilSus, ccv.FProfilJos);
    const double inceput = axa.EsteX() ? decalaje.Left : decalaje.Top;
    const double sfarsit = axa.EsteX() ? decalaje.Right : decalaje.Bottom;
    // The opening's size is settled by now. The sash alone is moved and sized again, to fit the
    // new gap.
    Deplaseaza(ccv, axa, ochi.*axa.Pozitie + inceput - ccv.*axa.Pozitie);
    Dimensioneaza(ccv, axa, ochi.*axa.Marime - inceput - sfarsit);
}

// Children that all span the axis: the one that can shrink least decides.
void DimensioneazaCopiiiDeodata(TOchi& ochi, const TAxa& axa, double marime) {
    double maxim = marime;
    for (const auto& copil : ochi.FOchiuri) {
        // Asked for 500, children that stop at 400 and 620 come out at 500 and 620. The second
        // pass then brings both to 620, and the opening follows.
        Dimensioneaza(*copil, axa, marime);
        maxim = std::max(maxim, (*copil).*axa.Marime);
    }
    if (maxim > marime)
        for (const auto& copil : ochi.FOchiuri) Dimensioneaza(*copil, axa, maxim);
    ochi.*axa.Marime = maxim;
}

// Children side by side whose daylight is equal keep it equal; others scale.
void ImparteLatimea(TOchi& ochi, double latime) {
    std::vector<double> lumini;
    for (const auto& copil : ochi.FOchiuri) lumini.push_back(copil->Lumina_Width());
    // Daylights within 2 of the first one count as equal.
    const bool egale = std::ranges::all_of(lumini, [&](double lumina) { return std::abs(lumina - lumini[0]) <= 2; });
    const double luminaTotala = std::accumulate(lumini.begin(), lumini.end(), 0.0), crestere = latime - ochi.FWidth;
    for (int i = 0; i < ochi.NrOchiuri(); ++i) {
        TOchi& copil = *ochi.FOchiuri[i];
        // Widths of 600 and 640 with a daylight of 500 each take 50 each of a growth of 100, so
        // the daylights stay equal. Shared by width they would take about 48.4 and 51.6. FWidth of
        // the parent is still the old one throughout this loop.
        const double parte = egale ? lumini[i] : copil.FWidth, intreg = egale ? luminaTotala : ochi.FWidth;
        Dimensioneaza(copil, AxaX,
                      copil.FWidth + (intreg != 0 ? crestere * parte / intreg : crestere / ochi.NrOchiuri()));
    }
}

// Stacked children scale, but for those of fixed height. False when all are fixed.
bool ImparteInaltimea(TOchi& ochi, double inaltime) {
    double libera = 0;
    for (const auto& copil : ochi.FOchiuri)
        if (!copil->FFixHeight) libera += copil->FHeight;
    if (libera <= 0) return false;
    // Fixed heights are taken off first. Going from 1000 to 1200 with 300 fixed, the other 700
    // must become 900, a factor of about 1.29.
    const double factor = (inaltime - (ochi.FHeight - libera)) / libera;
    for (const auto& copil : ochi.FOchiuri)
        if (!copil->FFixHeight) Dimensioneaza(*copil, AxaY, copil->FHeight * factor);
    return true;
}

void DimensioneazaCopiiiInSir(TOchi& ochi, const TAxa& axa, double marime) {
    if (axa.EsteX())
        ImparteLatimea(ochi, marime);
    else if (!ImparteInaltimea(ochi, marime))
        return;
    const TOchi* precedent = nullptr;
    // Children may have refused part of their size, so the parent's is summed from what they
    // really took, and the children are set end to end again. The first one keeps its position.
    ochi.*axa.Marime = 0;
    for (const auto& copil : ochi.FOchiuri) {
        if (precedent) Aseaza(*copil, axa, precedent->*axa.Pozitie + precedent->*axa.Marime);
        ochi.*axa.Marime += (*copil).*axa.Marime;
        precedent = copil.get();
    }
}

// The way down for any opening, called again for sashes and children. The size reached can differ
// from the one asked for, so callers read it back afterwards.
void Dimensioneaza(TOchi& ochi, const TAxa& axa, double marime) {
    ochi.MarcheazaReConsum();
    if (ochi.FFormaNereg || marime == ochi.*axa.Marime) return;
    // A sash comes first, since it limits its opening. An undivided opening stops at its profiles,
    // and a divided one depends on its children.
    if (ochi.FRama)
        DimensioneazaCuCercevea(ochi, axa, marime);
    else if (!ochi.EOchiImpartit())
        ochi.*axa.Marime = std::max(marime, axa.MarimeMinima(ochi));
    else if (ochi.FImpartire == axa.InSir)
        DimensioneazaCopiiiInSir(ochi, axa, marime);
    else
        DimensioneazaCopiiiDeodata(ochi, axa, marime);
    ochi.ActualizeazaDimImpartire();
}

// ---- A size on its way up ----

// The next sibling gives way; for the last child the one before it.
void IaDeLaVecin(TOchi& ochi, const TAxa& axa, double marime) {
    const bool ultimul = ochi.IndexInOchiParinte() == ochi.FParinteOchi->HighOchiuri();
    TOchi* vecin = ultimul ? ochi.OchiStanga() : ochi.OchiDreapta();
    if (!vecin) return;
    // Neither side may shrink below its own profiles. A neighbour of 500 with a minimum of 120 can
    // give up 380; if more is needed, nothing is changed.
    marime = std::max(marime, axa.MarimeMinima(ochi));
    const double veche = ochi.*axa.Marime, vecheVecin = vecin->*axa.Marime;
    if (marime - veche > vecheVecin - axa.MarimeMinima(*vecin)) return;

    // Either may take less than it is asked to.
    Dimensioneaza(ochi, axa, marime);
    // Take 600 beside 500, asked to become 800, with a neighbour that stops at 350. The neighbour
    // gives 150 instead of 200, so the last call sets this opening to 750 and the sum stays 1100.
    Dimensioneaza(*vecin, axa, vecheVecin - (ochi.*axa.Marime - veche));
    const double crestereVecin = vecin->*axa.Marime - vecheVecin;
    Dimensioneaza(ochi, axa, veche - crestereVecin);
    // The outer edges of the pair stay in place. Only the one that comes second along the axis
    // starts somewhere else now.
    if (ultimul)
        Deplaseaza(ochi, axa, crestereVecin);
    else
        Deplaseaza(*vecin, axa, -crestereVecin);
}

bool SchimbaMarimea(TOchi& ochi, const TAxa& axa, double marime) {
    if (ochi.FFormaNereg) return true;
    if (TOchi* parinte = ochi.FParinteOchi) {
        ochi.MarcheazaReConsum();
        bool reusit = true;
        if (parinte->FImpartire == axa.InSir) {
            IaDeLaVecin(ochi, axa, marime);
            // The neighbours may have allowed less than was asked. The refusal is reported with
            // the other dimension as it stands, and does not make the result false.
            if (std::abs(ochi.*axa.Marime - marime) > TolerantaMarime)
                ochi.FVarDefO->RefuzaMarimea(*ochi.FParinteFereastraUsa, axa.EsteX() ? marime : ochi.FWidth,
                                             axa.EsteX() ? ochi.FHeight : marime);
        } else {
            // Children that span the axis have the parent's size, so the parent is the one to
            // change.
            reusit = SchimbaMarimea(*parinte, axa, marime);
        }
        parinte->ActualizeazaDimImpartire();
        parinte->ActualizeazaFormaSprosuri();
        // Stands on the left of the && so that the hardware is put back even after a failure
        // further up.
        return parinte->ReintroduceSeturileFeronerie() && reusit;
    }
    const double dif = marime - ochi.*axa.Marime;
    // The inner opening of a sash passes on the difference, not the size: from 900 to 950 inside a
    // host of 1000, the host is asked for 1050. Without a host the window itself takes the
    // difference.
    if (TOchi* gazda = ochi.FParinteRama->FParinteOchi) return SchimbaMarimea(*gazda, axa, gazda->*axa.Marime + dif);
    TFereastraUsa& fereastra = *ochi.FParinteFereastraUsa;
    if (axa.EsteX())
        fereastra.SetWidth(fereastra.Width() + dif);
    else
        fereastra.SetHeight(fereastra.Height() + dif);
    return true;
}

// ---- Scaling, without regard to profiles ----

void Scaleaza(TOchi& ochi, const TAxa& axa, double pozitie, double marime) {
    ochi.MarcheazaReConsum();
    // The old size is needed for the proportions and for the sash, so the opening's own fields are
    // written last.
    const double veche = ochi.*axa.Marime;
    double ocupat = 0;
    for (int i = 0; i < ochi.NrOchiuri(); ++i) {
        if (ochi.FImpartire != axa.InSir) {
            Scaleaza(*ochi.FOchiuri[i], axa, pozitie, marime);
            continue;
        }
        double& parte = ochi.FDimImpartire.at(i);
        // The last child takes what is left, so rounding leaves no gap. Parts of 333, 333 and 334
        // scaled from 1000 to 1100 become 366, 366 and 368.
        parte = i == ochi.HighOchiuri() ? marime - ocupat : RoundSigur(marime * parte / veche);
        Scaleaza(*ochi.FOchiuri[i], axa, pozitie + ocupat, parte);
        ocupat += parte;
    }
    if (ochi.FRama) {
        TOchi& ccv = *ochi.FRama->FOchi;
        // The sash keeps its margins: at 50 with 900 inside an opening at 0 with 1000, it goes to
        // 150 with 1100 when the opening goes to 100 with 1200.
        Scaleaza(ccv, axa, pozitie + (ccv.*axa.Pozitie - ochi.*axa.Pozitie), marime + (ccv.*axa.Marime - veche));
    }
    ochi.*axa.Pozitie = pozitie;
    ochi.*axa.Marime = marime;
}

} // namespace

bool TOchi::ChangeWidth(double Value) { return SchimbaMarimea(*this, AxaX, Value); }
bool TOchi::ChangeHeight(double Value) { return SchimbaMarimea(*this, AxaY, Value); }
// Takes a difference, whereas SetLeft takes the new position itself.
void TOchi::ChangeLeft(double Dif) { Deplaseaza(*this, AxaX, Dif); }
void TOchi::ChangeTop(double Dif) { Deplaseaza(*this, AxaY, Dif); }
// Works downwards only. Neighbours and parent are not adjusted, so the caller must line them up
// with the size actually reached.
void TOchi::SetWidth(double Value) { Dimensioneaza(*this, AxaX, Value); }
void TOchi::SetHeight(double Value) { Dimensioneaza(*this, AxaY, Value); }
void TOchi::SetLeft(double Value) { Aseaza(*this, AxaX, Value); }
void TOchi::SetTop(double Value) { Aseaza(*this, AxaY, Value); }
void TOchi::SeteazaLeftSiWidth(double ALeft, double AWidth) { Scaleaza(*this, AxaX, ALeft, AWidth); }
void TOchi::SeteazaTopSiHeight(double ATop, double AHeight) { Scaleaza(*this, AxaY, ATop, AHeight); }

bool TOchi::ModificaDimensiunile(const std::vector<double>& Dim) {
    MarcheazaReConsum();
    if (FImpartire == imNU) return true;
    // One size per child, in their order along the division; further entries are ignored. The
    // opening's own size is not written here, so the sizes have to add up to it.
    NV_CHECK(Dim.size() >= FOchiuri.size());
    const TAxa& axa = FImpartire == imVERTICAL ? AxaX : AxaY;
    double pozitie = this->*axa.Pozitie;
    for (int i = 0; i < NrOchiuri(); ++i) {
        Scaleaza(*FOchiuri[i], axa, pozitie, Dim[i]);
        pozitie += Dim[i];
    }
    ActualizeazaDimImpartire();
    return true;
}

// Scaleaza reads this list by child index and takes its proportions from it, so it must be
// refilled whenever children change size.
void TOchi::ActualizeazaDimImpartire() {
    MarcheazaReConsum();
    if (FImpartire == imNU) return;
    FDimImpartire.clear();
    for (const auto& copil : FOchiuri)
        FDimImpartire.push_back(FImpartire == imVERTICAL ? copil->FWidth : copil->FHeight);
}
