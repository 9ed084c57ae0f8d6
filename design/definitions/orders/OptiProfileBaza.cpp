// Questions to the bars and lists of an optimisation, and the pieces taken off them.
#include "design/definitions/orders/OptiProfileBaza.h"

#include "KSComponents/text/Numere.h"
#include "KSComponents/xml/NVXMLDocument.h"

// ---- Settings ----

int TSetariCNC::NrStocEfectivResturi() const {
    constexpr int StocComun = 99; // keeps bars and remnants together
    // With NrStoc 5 and NrStocResturi 7 the result is 7; with NrStoc 99 it stays 99, and a remnant
    // table of 0 or less falls back to NrStoc.
    return NrStoc == StocComun || NrStocResturi <= 0 ? NrStoc : NrStocResturi;
}

// The one place that maps a machine number to its value, so the five getters below treat unknown
// numbers alike: 0 or 4 gives the value of machine 1.
template <class T>
static T AMasinii(int masina, T prima, T aDoua, T aTreia) {
    return masina == 2 ? aDoua : masina == 3 ? aTreia : prima;
}

bool TSetariCNC::ExDomeniu_SuduraX(int masina) const {
    return AMasinii(masina, ExDomeniu_Sudura, ExDomeniu_Sudura2, ExDomeniu_Sudura3);
}
int TSetariCNC::Domeniu1X_SuduraX(int masina) const {
    return AMasinii(masina, Domeniu1X_Sudura, Domeniu1X_Sudura2, Domeniu1X_Sudura3);
}
int TSetariCNC::Domeniu2X_SuduraX(int masina) const {
    return AMasinii(masina, Domeniu2X_Sudura, Domeniu2X_Sudura2, Domeniu2X_Sudura3);
}
int TSetariCNC::Domeniu1Y_SuduraX(int masina) const {
    return AMasinii(masina, Domeniu1Y_Sudura, Domeniu1Y_Sudura2, Domeniu1Y_Sudura3);
}
int TSetariCNC::Domeniu2Y_SuduraX(int masina) const {
    return AMasinii(masina, Domeniu2Y_Sudura, Domeniu2Y_Sudura2, Domeniu2Y_Sudura3);
}

void TSetariProfile::AliniazaDupaNrBareOdata() {
    // Makes the flag follow the count: 1 clears it, 2 or more sets it. A count of 0 leaves the
    // flag alone, because NrBareOdataEfectiv then reads it.
    if (NrBareOdata > 0) OptimizareDubla = NrBareOdata > 1;
}

int TSetariProfile::NrBareOdataEfectiv() const {
    constexpr int Maxim = 60;
    // A count of 80 gives 60; a count of 0 gives 2 or 1, depending on the flag.
    return NrBareOdata > 0 ? std::min(NrBareOdata, Maxim) : OptimizareDubla ? 2 : 1;
}

// ---- Pieces and bars ----

void TDeOptimizat::InitializeazaCampSupElmDinXML() {
    // Without text the list stays as it is, so a second call does not lose the fields that the
    // first one read.
    if (CampSupElmXML.isEmpty()) return;
    TNVXMLDocument document;
    const TNVXMLNode* campuri = document.LoadFromString(CampSupElmXML) ? document.FindNode(u"CampSupElm"_s) : nullptr;
    // Both are emptied before the node is tested, so text that cannot be read leaves no fields and
    // is not tried again.
    CampSupElm.clear();
    CampSupElmXML.clear();
    if (!campuri) return;
    // Fields are numbered attribute pairs, 0N with 0V, 1N with 1V and so on; the first missing
    // name ends the reading, so the numbering must have no gaps.
    for (int i = 0; campuri->HasAttribute(QString::number(i) + u'N'); ++i)
        CampSupElm.push_back(
            {campuri->GetAttribute(QString::number(i) + u'N'), campuri->GetAttribute(QString::number(i) + u'V')});
}

void TOptimizat::Set_swRestulSeTaieInDoua(const TSetariCNC& setari) {
    swRestulSeTaieInDoua = LungRamas > setari.Deb_LungMaxRest;
    // With a limit of 3000 and a second part of 2000, a remainder of 3500 is split and LungRest2
    // is 2000. If the second part were set to 4000, the split would stand but LungRest2 would be
    // 0, which the half test further down takes as two equal parts.
    LungRest2 = swRestulSeTaieInDoua && LungRamas > setari.Deb_LungRest2 ? setari.Deb_LungRest2 : 0;
}

int TOptimizat::LengthProfileCuExDebInOpti() const {
    return int(std::count_if(Profile.begin(), Profile.end(), [](const TDeOptimizat& p) { return p.ExDebInOpti; }));
}

void GolesteListaOptimizat(std::vector<TOptimizat>& opti) { opti.clear(); }
void GolesteListaProfile(std::vector<TListaProfile>& liste) { liste.clear(); }

bool AuProfileExcluse(const std::vector<TListaProfile>& liste) {
    return std::any_of(liste.begin(), liste.end(), [](const TListaProfile& l) { return !l.ExOpti.empty(); });
}

// Lengths and angles are compared exactly, without tolerance; Sertar counts too, so equal pieces
// meant for different places do not match.
static bool PieseIdentice(const TDeOptimizat& a, const TDeOptimizat& b) {
    return a.LungTotal == b.LungTotal && a.Unghi1 == b.Unghi1 && a.Unghi2 == b.Unghi2 && a.UnghiBeta1 == b.UnghiBeta1 &&
           a.UnghiBeta2 == b.UnghiBeta2 && a.Sertar == b.Sertar;
}

int NrBareInGrup(const TListaProfile& profil, int indexBara, int nr) {
    const std::vector<TOptimizat>& bare = profil.Opti;
    // An index outside the list counts as a group of one, so a caller that steps by the result
    // still moves on.
    if (indexBara < 0 || indexBara >= int(bare.size())) return 1;
    const auto prima = bare.begin() + indexBara;
    const int maxim = prima->NrBareGrup > 0 ? prima->NrBareGrup : nr;
    int n = 1;
    // Each bar is compared with the one before it, piece by piece in order, and the first
    // difference ends the group. Without OptimizareDubla the result is therefore 1, whatever
    // NrBareGrup says.
    for (auto bara = prima + 1; n < maxim && bara != bare.end(); ++bara, ++n) {
        const TOptimizat& inainte = *(bara - 1);
        if (!profil.Setari.OptimizareDubla || bara->swLMT2 != prima->swLMT2 || bara->Lung != inainte.Lung ||
            !std::equal(bara->Profile.begin(), bara->Profile.end(), inainte.Profile.begin(), inainte.Profile.end(),
                        PieseIdentice))
            break;
    }
    return n;
}

// ---- Lists ----

bool TListaProfile::IdenticCu(const TListaProfile& lista) const {
    return Cod == lista.Cod && SufixCod == lista.SufixCod && CuloareCompleta() == lista.CuloareCompleta();
}

int TListaProfile::LungMaxBara() const {
    int maxim = 0;
    for (const TBaraStoc& bara : BareStoc) maxim = std::max(maxim, bara.Lungime);
    return maxim;
}

int TListaProfile::NrBareIn(int lung) const {
    return int(std::count_if(Opti.begin(), Opti.end(), [&](const TOptimizat& o) { return o.Bara && o.Lung == lung; }));
}

qint64 TListaProfile::LungTotalBareIntrate() const {
    // The sum is 64-bit because many bars in mm can exceed the range of int.
    qint64 total = 0;
    for (const TOptimizat& o : Opti)
        if (o.Bara) total += o.Lung;
    return total;
}

qint64 TListaProfile::LungTotalIntrat() const {
    qint64 total = 0;
    for (const TOptimizat& o : Opti) total += o.Lung;
    return total;
}

static double LungTotala(const std::vector<TDeOptimizat>& piese) {
    double total = 0;
    for (const TDeOptimizat& piesa : piese) total += piesa.LungTotal;
    return total;
}

double TListaProfile::LungTotalProfileOptimizate() const {
    double total = 0;
    for (const TOptimizat& o : Opti) total += LungTotala(o.Profile);
    return total;
}

double TListaProfile::LungTotalExOpti() const { return LungTotala(ExOpti); }

bool TListaProfile::AreProfileExDebInOpti() const {
    return std::any_of(Opti.begin(), Opti.end(),
                       [](const TOptimizat& o) { return o.LengthProfileCuExDebInOpti() > 0; });
}

bool TListaProfile::RestulFaraPrExDebInOptiSeTaieInDouaSiPrExDebNuIntraPeCeleDouaJumatati(int indexBara) const {
    if (indexBara < 0 || indexBara >= int(Opti.size())) return false;
    const TOptimizat& bara = Opti[size_t(indexBara)];
    double marcate = 0;
    for (const TDeOptimizat& piesa : bara.Profile)
        if (piesa.ExDebInOpti) marcate += piesa.LungTaiere_GrosT();
    TOptimizat faraMarcate;
    // Models the bar as if its marked pieces were gone: their cutting lengths, saw cuts included,
    // return to the remainder, and the usual split rule is applied to a temporary bar, so the real
    // one is unchanged.
    faraMarcate.SetLungRamas(RoundSigur(marcate) + bara.LungRamas);
    faraMarcate.Set_swRestulSeTaieInDoua(SetariCNC);
    if (!faraMarcate.swRestulSeTaieInDoua) return false;

    const double aDoua = faraMarcate.LungRest2 > 0 ? faraMarcate.LungRest2 : faraMarcate.LungRamas / 2;
    // The cut between the parts costs one blade width: a remainder of 4000 with a second part of
    // 1500 and a blade of 5 leaves 2495 for the first.
    const double prima = faraMarcate.LungRamas - aDoua - SetariCNC.Deb_GrosimeDisc;
    double pePrima = 0, ramase = 0;
    for (const TDeOptimizat& piesa : bara.Profile) {
        if (!piesa.ExDebInOpti) continue;
        const double lung = piesa.LungTaiere_GrosT();
        (pePrima + lung <= prima ? pePrima : ramase) += lung;
    }
    return ramase > aDoua;
}

void TListaProfile::StergeProfileExDebInOpti() {
    // Marks are spread over whole groups before anything is removed, since removal would change
    // the piece lists by which groups are recognised. The step n is at least 1, so the loop ends.
    for (int i = 0, n = 0; i < int(Opti.size()); i += n) {
        n = NrBareInGrup(*this, i, 2);
        const auto grup = Opti.begin() + i, capat = grup + n;
        for (size_t p = 0; p < grup->Profile.size(); ++p) {
            // Bars of a group have equally many pieces, as NrBareInGrup requires, so index p is
            // valid in each of them.
            if (std::any_of(grup, capat, [&](const TOptimizat& o) { return o.Profile[p].ExDebInOpti; }))
                std::for_each(grup, capat, [&](TOptimizat& o) { o.Profile[p].ExDebInOpti = true; });
        }
    }
    for (TOptimizat& bara : Opti) {
        if (bara.LengthProfileCuExDebInOpti() == 0) continue;
        // The totals are corrected before the removal below, which enlarges LungRamas.
        if (bara.LengthProfileFaraExDebInOpti() == 0) { // the bar goes with all that it added to the totals
            --vNrBareIn;
            if (bara.swCeARamasEsteRest) {
                --vNrCapetiOut;
                vLungCapetiOut -= RoundSigur(bara.LungRamas);
            }
        }
        std::erase_if(bara.Profile, [&](const TDeOptimizat& piesa) {
            // Each removed piece gives back all the bar length it took: a remainder of 500 grows
            // to 1700 when a piece with LungTotal_GrosT of 1200 goes.
            if (piesa.ExDebInOpti) bara.LungRamas += piesa.LungTotal_GrosT;
            return piesa.ExDebInOpti;
        });
        bara.swCeARamasEsteRest = true;
        // The split is decided again because it depends on the LungRamas just enlarged.
        bara.Set_swRestulSeTaieInDoua(SetariCNC);
    }
    // Empty bars are dropped only here, after both loops, so that no index or iterator into Opti
    // is invalidated while in use.
    std::erase_if(Opti, [](const TOptimizat& bara) { return bara.Profile.empty(); });
}

TComenziDinLista NumeSiCoduriComenziDinListaProfile(const std::vector<TListaProfile>& lista) {
    QStringList nume, oferte, comenzi;
    // The linear search keeps the order of first appearance, which a sorted set would lose.
    const auto adauga = [](QStringList& la, const QString& text) {
        if (!la.contains(text)) la += text;
    };
    for (const TListaProfile& profil : lista) {
        for (const TOptimizat& bara : profil.Opti) {
            for (const TDeOptimizat& piesa : bara.Profile) {
                if (!piesa.NumeCom.isEmpty()) adauga(nume, piesa.NumeCom);
                // A code of 0 or less is left out, as is an empty name, so the joined texts hold
                // no blank entries.
                if (piesa.CodUnicOferta > 0) adauga(oferte, QString::number(piesa.CodUnicOferta));
                if (piesa.CodUnicComanda > 0) adauga(comenzi, QString::number(piesa.CodUnicComanda));
            }
        }
    }
    return {nume.join(u", "_s), oferte.join(u'|'), comenzi.join(u'|')};
}
