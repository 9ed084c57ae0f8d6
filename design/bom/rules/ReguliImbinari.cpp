// Rules for articles that do not follow from one profile's length: joints at the ends of a bar, articles per window or
// panel, drip caps, the espagnolette rod.
#include "design/bom/rules/Regula.h"

#include "KSComponents/text/Numere.h"
#include "design/bom/rules/MasuriPozitie.h"

#include <QPoint>

#include <array>

namespace {

constexpr double Toleranta = 0.1; // degrees

// One end of the current bar.
struct TCapat {
    TKSPointD Punct;
    bool Drept;            // cut square
    const TProfil* Profil; // that it meets
};

// The current bar with its two ends: top and bottom, left and right, or as its shape stores them.
struct TBandou {
    TOchi* Ochi; // that it divides
    std::array<TCapat, 2> Capete;
    bool Vertical;
};

// The ends of the bar that lies before child "copil" of a rectangular opening.
std::array<TKSPointD, 2> CapeteInDreptunghi(const TOchi& ochi, TOchi& copil) {
    const TKSPointD start = copil.TopLeft();
    return {start, ochi.FImpartire == imVERTICAL ? TKSPointD(start.X, start.Y + copil.FHeight)
                                                 : TKSPointD(start.X + copil.FWidth, start.Y)};
}

std::optional<TBandou> Bandou(TOchi& ochi, int index, const TImpartLat* impartire) {
    if (ochi.FFormaNereg) {
        const TImpartLat* b = impartire ? impartire : ochi.PImpartLatNereg(index);
        if (!b || !b->LatInt1 || !b->LatInt2) return {};
        return TBandou{&ochi,
                       {TCapat{b->P1(), b->Unghi1TaiereEste90sau270(Toleranta), &b->LatInt1->FProfil},
                        TCapat{b->P2(), b->Unghi2TaiereEste90sau270(Toleranta), &b->LatInt2->FProfil}},
                       std::abs(b->X1 - b->X2) <= 1};
    }
    TOchi* copil = ochi.GetOchiuri(index + 1);
    if (!copil) return {};
    const bool vertical = ochi.FImpartire == imVERTICAL;
    const auto [start, sfarsit] = CapeteInDreptunghi(ochi, *copil);
    return TBandou{&ochi,
                   {TCapat{start, true, vertical ? ochi.PProfilSus() : ochi.PProfilSt()},
                    TCapat{sfarsit, true, vertical ? ochi.PProfilJos() : ochi.PProfilDr()}},
                   vertical};
}

// A bar of another opening ends, cut square, at that point: the two bars cross the profile between them.
bool ContinuaIn(TOchi& altul, const TBandou& bandou, const TKSPointD& punct) {
    if (&altul == bandou.Ochi || !altul.EOchiImpartit()) return false;
    if (bandou.Ochi->FFormaNereg) {
        const auto aici = [&](const TKSPointD& p) {
            return std::abs(p.X - punct.X) <= 1 && std::abs(p.Y - punct.Y) <= 1;
        };
        return altul.FFormaNereg && std::ranges::any_of(altul.FFormaNereg->FDimImpartLat, [&](const TImpartLat& b) {
                   return (aici(b.P1()) && b.Unghi1TaiereEste90sau270(Toleranta)) ||
                          (aici(b.P2()) && b.Unghi2TaiereEste90sau270(Toleranta));
               });
    }
    if (altul.FImpartire != bandou.Ochi->FImpartire) return false;
    const auto rotunjit = [](const TKSPointD& p) { return QPoint(RotunjesteLaIntreg(p.X), RotunjesteLaIntreg(p.Y)); };
    for (int i = 1; i < altul.NrOchiuri(); ++i)
        for (const TKSPointD& capat : CapeteInDreptunghi(altul, *altul.GetOchiuri(i)))
            if (rotunjit(capat) == rotunjit(punct)) return true;
    return false;
}

// In how many other openings a bar goes on from one of the points.
int NrContinuari(const TBandou& bandou, std::initializer_list<TKSPointD> puncte) {
    return int(std::ranges::count_if(bandou.Ochi->FParinteFereastraUsa->FOchiuri, [&](TOchi* altul) {
        return std::ranges::any_of(puncte, [&](const TKSPointD& punct) { return ContinuaIn(*altul, bandou, punct); });
    }));
}

class TReguliImbinari : public TRegula {
public:
    using TRegula::TRegula;

    // (codes for a T joint, a cross joint, an end not cut square; their three quantities; optional: the only profiles
    // on which ends count)
    void LegaturaT() {
        if (L.IIndexBnd < 0) return;
        if (Param.size() < 6) return NrParametriGresit(u"6"_s);
        const auto bandou = Real(3) && Real(4) && Real(5) ? BandoulCurent() : std::nullopt;
        if (!bandou) return;
        const QStringList profile = Param.mid(6);
        for (const TCapat& capat : bandou->Capete) {
            if (!profile.isEmpty() && !profile.contains(capat.Profil->Cod)) continue;
            const int fel = !capat.Drept ? 2 : NrContinuari(*bandou, {capat.Punct}) > 0 ? 1 : 0;
            AdaugaNumarat(Param[fel], TextPunctInFloat(Param[fel + 3]));
        }
    }

    // Four pairs (code, quantity): for an upright end on a frame, another square end, a crossing, an end not cut square.
    void LegaturaT2() {
        if (L.IIndexBnd < 0 || !NrParametri(8)) return;
        for (int i = 0; i < 8; i += 2)
            if (!Param[i].isEmpty() && !Real(i + 1)) return;
        const auto bandou = BandoulCurent();
        if (!bandou) return;

        const auto adauga = [&](int pereche, int capete) {
            if (!Param[2 * pereche].isEmpty())
                AdaugaNumarat(Param[2 * pereche], capete * TextPunctInFloat(Param[2 * pereche + 1]));
        };
        const auto [prima, aDoua] = PerechiPentru(*bandou);
        adauga(prima, prima == aDoua ? 2 : 1);
        if (prima != aDoua) adauga(aDoua, 1);
    }

    // (measure of the window or panel, code, optional factor)
    void Obiect() {
        const auto factor = ParametriIntre(2, 3) ? RealSau(2, 1) : std::nullopt;
        if (!factor || !Gaseste(Param[1])) return;
        const auto masura = MasuraPozitiei(L, Param[0], TCititorMasuri::Obiect);
        if (!masura) return L.Eroare(u"%s: Obiect(%s?"_s, {L.IApelant, Param[0]});
        AdaugaNumarat(Param[1], *factor * *masura);
    }

    // (distance from the ends, pitch, labour code, optional places for caps, optional places for labour). Places are
    // letters: "T" the frame's bottom, "B" its horizontal bars, "C" sashes that open outwards.
    void Picuratori() {
        if (!ParametriIntre(3, 5) || !Intreg(0) || !Intreg(1) || !L.IFereastra) return;
        const QString cuArticole = Param.value(3, u"TB"_s).toUpper(), cuManopera = Param.value(4, u"TB"_s).toUpper();
        TRama& toc = *L.IFereastra->Toc();

        qint64 deMontat = cuManopera.contains(u'T') ? NrPicuratori(toc.Width()) : 0;
        if (cuArticole.contains(u'T'))
            for (const auto& [profil, lungime] : ProfileleDeJos(toc)) AdaugaPicuratori(*profil, NrPicuratori(lungime));
        for (const QChar loc : {u'B', u'C'}) {
            for (const auto& [profil, lungime] : loc == u'B' ? BandouriOrizontale() : CerceveleInAfara()) {
                if (cuArticole.contains(loc)) AdaugaPicuratori(*profil, NrPicuratori(lungime));
                if (cuManopera.contains(loc)) deMontat += NrPicuratori(lungime);
            }
        }
        if (deMontat > 0) L.ApeleazaFunctie(u"MT"_s, {Param[2], IntInText(deMontat)});
    }

    // (code, percent of the sash's perimeter)
    void TijaCremon() {
        TRama* cercevea = L.IOchi ? L.IOchi->FRama.get() : nullptr;
        const auto procent = cercevea && NrParametri(2) ? Intreg(1) : std::nullopt;
        if (!procent || !Gaseste(Param[0])) return;
        AdaugaProfilCuLegaturi(Articol(Param[0]), (cercevea->Height() + cercevea->Width()) * 2 * *procent / 100,
                               L.ICant);
    }

private:
    using TProfileCuLungimi = std::vector<std::pair<const TProfil*, double>>;

    void AdaugaNumarat(const QString& cod, double numar) const {
        if (Gaseste(cod)) AdaugaCuLegaturi(Articol(cod), numar * L.ICant, numar * L.INrBuc);
    }

    // ---- Joints ----

    std::optional<TBandou> BandoulCurent() const {
        const auto bandou =
            L.IOchi && L.IOchi->FParinteFereastraUsa ? Bandou(*L.IOchi, L.IIndexBnd, L.IImpartLat) : std::nullopt;
        if (!bandou) L.Eroare(RS.rsXFunctiaXSePunePeProfilDinFereastra, {L.IApelant, Nume});
        return bandou;
    }

    // The pairs of LegaturaT2 for the bar's two ends.
    std::pair<int, int> PerechiPentru(const TBandou& bandou) const {
        enum { PeToc, Obisnuit, Cruce, InUnghi };
        const auto& [capat1, capat2] = bandou.Capete;
        const bool inForma = bandou.Ochi->FFormaNereg != nullptr;
        const auto peCercevea = [&](const TCapat& capat) {
            return Functii.RO_ProfilCcvStulpCcvbandouCcvInv(capat.Profil->TipProfilConsDeb);
        };

        // In a shape only the first end is followed.
        const int continuari = !inForma       ? NrContinuari(bandou, {capat1.Punct, capat2.Punct})
                               : capat1.Drept ? NrContinuari(bandou, {capat1.Punct})
                                              : 0;
        if (continuari >= 2) return {Cruce, Cruce};
        if (continuari == 1) {
            const bool peToc = bandou.Vertical && !peCercevea(capat1) && !peCercevea(capat2);
            return {bandou.Vertical ? Cruce : Obisnuit, !capat2.Drept ? InUnghi : peToc ? PeToc : Obisnuit};
        }
        const auto pereche = [&](const TCapat& capat) {
            const bool inCercevea = inForma ? Functii.RO_ProfilCcv(capat.Profil->TipProfilConsDeb) : peCercevea(capat);
            return !capat.Drept ? InUnghi : bandou.Vertical && !inCercevea ? PeToc : Obisnuit;
        };
        return {pereche(capat1), pereche(capat2)};
    }

    // ---- Drip caps ----

    qint64 NrPicuratori(double lungime) const {
        const qint64 pas = IntregDinText(Param[1]);
        const qint64 intre = TruncDupaRotunjire(lungime) - 2 * qint64(IntregDinText(Param[0]));
        return pas == 0 ? 0 : intre / pas + 1 + (intre > 0);
    }

    TProfileCuLungimi ProfileleDeJos(TRama& toc) const {
        TProfileCuLungimi profile;
        const TFormaNereg* forma = toc.FN();
        if (!forma) {
            if (Functii.RO_ProfilToc(toc.PProfilJos()->TipProfilConsDeb))
                profile.emplace_back(toc.PProfilJos(), toc.Width());
            return profile;
        }
        for (const TLatura* latura : forma->LaturiTocJos()) profile.emplace_back(&latura->FProfil, latura->LengthX());
        if (profile.empty() && forma->EsteCuDouaLaturi()) profile.emplace_back(&forma->FLatura->FProfil, toc.Width());
        return profile;
    }

    TProfileCuLungimi BandouriOrizontale() const {
        TProfileCuLungimi profile;
        for (TOchi* ochi : L.IFereastra->FOchiuri) {
            if (!ochi->EOchiInToc()) continue;
            if (ochi->FFormaNereg) {
                const TDimImpartLat& bandouri = ochi->FFormaNereg->FDimImpartLat;
                if (bandouri.empty() ||
                    std::abs(bandouri[0].Y1 - bandouri[0].Y2) >= std::abs(bandouri[0].X1 - bandouri[0].X2))
                    continue;
                for (const TImpartLat& bandou : bandouri)
                    profile.emplace_back(&bandou.Profil, std::abs(bandou.X1 - bandou.X2));
            } else if (ochi->FImpartire == imORIZONTAL) {
                for (int i = 0; i < ochi->NumarBandouri(); ++i)
                    profile.emplace_back(ochi->PProfilBandou(i), ochi->FWidth);
            }
        }
        return profile;
    }

    TProfileCuLungimi CerceveleInAfara() const {
        TProfileCuLungimi profile;
        for (TRama* rama : L.IFereastra->FRame)
            if (rama->FParinteOchi && !rama->FParinteOchi->DeschidereInterior())
                profile.emplace_back(rama->PProfilJos(), rama->Width());
        return profile;
    }

    // The colour that a profile shows outside, with its table.
    std::pair<QString, TKSClientDataSet*> CuloareaDeAfara(const TProfil& profil) const {
        if (profil.ArePlacareExt()) return {profil.CulPlcExt.Culoare, L.TabLeg.cdsCuloriPlc};
        if (!profil.CulAplExt.Culoare.isEmpty()) return {profil.CulAplExt.Culoare, L.TabLeg.cdsCuloriApl};
        return {profil.CulBaza.Culoare, L.TabLeg.cdsCulori};
    }

    // The row of the profile's outer colour names the cap and the cap's own colour.
    void AdaugaPicuratori(const TProfil& profil, qint64 numar) const {
        const auto [nume, culori] = CuloareaDeAfara(profil);
        if (nume.isEmpty()) return;
        if (!CautaCuloarea(culori, nume)) return LipsesteCuloarea(ApelantCuRegula(), nume, profil.Serie);
        const QString cod = CitesteCampText(*culori, u"CodPicuratori"_s);
        if (cod.isEmpty()) return;

        TCuloareArticol culoare{.CodCuloare = CitesteCampText(*culori, u"CuloarePicuratori"_s)};
        if (!culoare.CodCuloare.isEmpty()) {
            if (!Cauta(culori, u"CodCuloare"_s, {culoare.CodCuloare}))
                return L.Eroare(u"%s: "_s + RS.rsNuExistaCodCuloareX, {ApelantCuRegula(), culoare.CodCuloare});
            culoare.Culoare = ValoareCampText(*culori, u"Culoare"_s);
            culoare.CategorieCuloare = CitesteCampText(*culori, u"CategorieCuloare"_s);
            culoare.CategoriePret = CitesteCampText(*culori, u"CategoriePretBaza"_s);
        }
        if (!GasesteInCategorie(cod, culoare.CategorieCuloare)) return;

        TArticolConsum articol = Articol(cod, {culoare.CategoriePret, {}, {}, {}});
        articol.Culoare = culoare.Culoare;
        articol.CodCuloare = culoare.CodCuloare;
        articol.TabelCulOrigine = culori;
        if (!culoare.Culoare.isEmpty()) articol.Denumire += u", "_s + culoare.Culoare;
        Adauga(articol, double(numar) * L.ICant, double(numar) * L.ICant);
    }
};

} // namespace

TReguli ReguliImbinari() {
    using T = TReguliImbinari;
    return {
        Regula(u"LegaturaT"_s, &T::LegaturaT),
        Regula(u"LegaturaT2"_s, &T::LegaturaT2),
        Regula(u"Obiect"_s, &T::Obiect),
        Regula(u"Picuratori"_s, &T::Picuratori),
        Regula(u"TijaCremon"_s, &T::TijaCremon),
        // They name the pieces of a glazing bar, see CodTeuCruceCapatDinSprosuri.
        RegulaFaraEfect(u"TeuSp"_s),
        RegulaFaraEfect(u"CruceSp"_s),
        RegulaFaraEfect(u"CapatSp"_s),
    };
}
