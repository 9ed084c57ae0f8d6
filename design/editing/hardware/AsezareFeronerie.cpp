// Places hardware articles on the four sides of a sash: from a corner, around a corner, after the article before, or
// from the handle.
#include "design/editing/hardware/AsezareFeronerie.h"

#include "KSComponents/text/ListeTexte.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/shape/Orientare.h"
#include "platform/base/Check.h"
#include "platform/base/Formate.h"

namespace {

// Turns one row of a hardware set at a time into a position on the sash, the room left around it
// and the mirroring of its drawing. PozitioneazaArticol reads the reference and picks one of three
// ways: from a corner, after the earlier articles, or from the handle. All three go through
// AseazaPeUnBrat for the position and the legs, then work out the room from FLungLegC. The first
// two also add the article's length there, so the order of the calls decides the results.
// CalculeazaBlocatori needs only the placed article, not this running state.
enum TEnd { A, B };
constexpr TFlip X = fltFlipX, Y = fltFlipY, D = fltFlipDiagonal;

// Scripts draw an article as it lies on the left side, from the top. Each pair is for the end A, then the end B.
struct TLaturaFalt {
    TFaltCcv::TColt Colt[2];
    TPozitieProfilSDSJ Vecina[2];
    TEnd InceputOrar;         // where a clockwise walk enters the side
    TFlipTypes Flip[2];       // of an article that runs from that end
    TFlipTypes FlipDeColt[2]; // of the second leg of a corner piece there
};

// The rows are indexed by TPozitieProfilSDSJ and must keep its order; the empty first row stands
// for ppNu. A clockwise walk goes right along the top and up the left side, so it enters the top
// at A and the left side at B.
const TLaturaFalt LaturiFalt[] = {
    {},
    {{TFaltCcv::StSus, TFaltCcv::DrSus}, {ppSt, ppDr}, A, {{D}, {Y, D}}, {{}, {X}}},             // ppSus
    {{TFaltCcv::StJos, TFaltCcv::DrJos}, {ppSt, ppDr}, B, {{X, D}, {X, Y, D}}, {{Y}, {X, Y}}},   // ppJos
    {{TFaltCcv::StSus, TFaltCcv::StJos}, {ppSus, ppJos}, B, {{}, {Y}}, {{D}, {X, D}}},           // ppSt
    {{TFaltCcv::DrSus, TFaltCcv::DrJos}, {ppSus, ppJos}, A, {{X}, {X, Y}}, {{Y, D}, {X, Y, D}}}, // ppDr
};

// The end of a side that a reference names: by itself, or by the side that lies there.
std::optional<TEnd> CapatulNumit(QStringView referinta, TPozitieProfilSDSJ latura, const TFaltCcv& falt) {
    if (referinta == u"SusSt") return A;
    if (referinta == u"JosDr") return B;
    const std::pair<QStringView, TPozitieProfilSDSJ> laturiNumite[] = {{u"LatManer", falt.LaturaManer},
                                                                       {u"LatOpusManer", falt.LaturaOpusaManer},
                                                                       {u"LatBal", falt.LaturaBalamale},
                                                                       {u"LatOpusBal", falt.LaturaOpusaBalamale}};
    // With the handle on the left, "LatManer" on the top side gives A, because ppSt is the
    // neighbour at that end. On the left side itself the same name matches neither neighbour, and
    // the article stays unplaced.
    for (const auto& [nume, numita] : laturiNumite)
        for (TEnd capat : {A, B})
            if (referinta == nume && LaturiFalt[latura].Vecina[capat] == numita) return capat;
    return {};
}

// The slant of an arch at a point, against the axis of its side.
double InclinareaBoltii(TKSPointD centru, TKSPointD punct, TPozitieProfilSDSJ latura) {
    const bool orizontala = EsteOrizontala(latura);
    TKSPointD reper = orizontala ? KSPointD(centru.X, punct.Y) : KSPointD(punct.X, centru.Y);
    double& deALungulAxei = orizontala ? reper.Y : reper.X;
    // A point level with the centre would make the reference fall on the centre itself, which
    // gives no angle. The reference is then moved by 100 along the axis, to the negative side for
    // the top and left and to the positive side for the others.
    if (std::abs(deALungulAxei - (orizontala ? centru.Y : centru.X)) <= 0.01)
        deALungulAxei += latura == ppSus || latura == ppSt ? -100 : 100;
    return Unghi3Puncte(centru, punct, reper);
}

void AseazaBlocatorul(TDesenSetFeronerieDinSET::TBlocator& blocator, const TArticolAsezat& articol, bool invers) {
    blocator.PeLatura1 = blocator.Cota > 0;
    const TBratArticol& brat = blocator.PeLatura1 ? articol.Brat1 : articol.Brat2;
    // A positive distance runs from the article towards the leg's Tinta, a negative one away from
    // it. The sign of Cota has already chosen the leg, so only its size counts from here on.
    const double distanta = invers ? -std::abs(blocator.Cota) : std::abs(blocator.Cota);
    blocator.ULat = brat.ULat;
    if (brat.RazaLaFalt >= 1) {
        // The first leg runs in the article's direction and the second against it. For a clockwise
        // article with Cota -50, PeLatura1 is false, so the blocker lies 50 anticlockwise along
        // the arc.
        const bool inSensulAcelor = (articol.Directie == daCeas) == blocator.PeLatura1;
        blocator.P =
            PunctPeCercLaDistanta(articol.Pozitie, brat.CCerc, brat.DirBolta * (inSensulAcelor ? distanta : -distanta));
        // The leg's slant holds at the article's position, so the angle between there and the
        // blocker is added.
        blocator.ULat += Unghi3Puncte(brat.CCerc, blocator.P, articol.Pozitie);
    } else {
        blocator.P = PunctLaDistantaDeP1(articol.Pozitie, brat.Tinta, distanta);
    }
    blocator.Flip = brat.Flip;
    blocator.PozLatura = brat.Latura;
    blocator.CCerc = brat.CCerc;
    blocator.RazaLaFalt = brat.RazaLaFalt;
}

} // namespace

struct TAsezareFeronerie::TCapat {
    TPozitieProfilSDSJ Latura;
    TEnd End;

    TCapat Opus() const { return {Latura, End == A ? B : A}; }
    bool EsteInceputOrar() const { return LaturiFalt[Latura].InceputOrar == End; }
    // The same corner as an end of the neighbouring side.
    TCapat AlVecinei() const { return {LaturiFalt[Latura].Vecina[End], Latura == ppSus || Latura == ppSt ? A : B}; }
    // An inverted article is drawn like one that runs from the other end of the same side.
    TFlipTypes Flip(bool invers) const { return LaturiFalt[Latura].Flip[invers ? Opus().End : End]; }
};

TKSPointD& TAsezareFeronerie::Colt(TCapat Capat) { return FFalt.Colturi[LaturiFalt[Capat.Latura].Colt[Capat.End]]; }
double& TAsezareFeronerie::Ocupat(TCapat Capat) { return FLungLegC[Capat.Latura][Capat.End]; }

// Where the length taken from that end stops, measured clockwise along the side.
double TAsezareFeronerie::CapatPeFalt(TCapat Capat) {
    // On a top side of 1000 with 200 taken from A and 150 from B, the result is 200 for A and 850
    // for B.
    return Capat.EsteInceputOrar() ? Ocupat(Capat) : FFalt.Lungimi[Capat.Latura] - Ocupat(Capat);
}

// On a shape, two neighbouring sides can have different points at the corner they share, while
// Colturi holds only one. The corner is therefore set again from the side in hand before it is
// used. A rectangular sash keeps the corners it was given.
void TAsezareFeronerie::ActualizeazaColtul(TCapat Capat) {
    if (!FFalt.Forma) return;
    const TLatura& latura = *FFalt.Forma->LaturaDupaPozitie(Capat.Latura);
    Colt(Capat) = Capat.EsteInceputOrar() ? latura.P1C(cpBuza) : latura.P2C(cpBuza);
}

// The point at a distance from one end of a side; the leg gets the side's slant and circle there.
TKSPointD TAsezareFeronerie::PunctPeLatura(TCapat DeLa, double Distanta, TBratArticol& Brat) {
    Brat.Latura = DeLa.Latura;
    const TLatura* latura = FFalt.Forma ? FFalt.Forma->LaturaDupaPozitie(DeLa.Latura) : nullptr;
    // Only an arched side fills in the circle. On a straight one RazaLaFalt stays 0, which is how
    // AseazaBlocatorul later tells the two apart.
    if (latura && latura->FHBolta >= 1) {
        Brat.CCerc = latura->PCentruCerc();
        Brat.RazaLaFalt = latura->RazaCercC(cpBuza);
        Brat.DirBolta = latura->FDirBolta;
        // PunctPeCercLaDistanta takes a signed distance, so one measured from the arc's second end
        // must be negated to run back into the side.
        const bool deLaInceput = Colt(DeLa).SimilarTo(latura->P1C(cpBuza), 0.1);
        const TKSPointD punct =
            PunctPeCercLaDistanta(Colt(DeLa), Brat.CCerc, Brat.DirBolta * (deLaInceput ? Distanta : -Distanta));
        Brat.ULat = InclinareaBoltii(Brat.CCerc, punct, DeLa.Latura);
        return punct;
    }
    // A straight side of a shape may be inclined, and its slant is taken against the horizontal or
    // vertical axis. Without a shape ULat stays 0.
    if (latura) {
        const TKSPointD peAxa =
            EsteOrizontala(DeLa.Latura) ? KSPointD(latura->XDr(), latura->FY) : KSPointD(latura->FX, latura->YDr());
        Brat.ULat = Unghi3Puncte(latura->P1(), latura->P2(), peAxa);
    }
    return PunctLaDistantaDeP1(Colt(DeLa), Colt(DeLa.Opus()), Distanta);
}

TArticolAsezat TAsezareFeronerie::AseazaPeUnBrat(const TCerereArticol& Cerere, TCapat DeLa, double Distanta) {
    // Both corners are brought up to date before PunctPeLatura, which measures from one towards
    // the other.
    ActualizeazaColtul(DeLa);
    ActualizeazaColtul(DeLa.Opus());
    TArticolAsezat articol;
    articol.Asezat = true;
    articol.Directie = DeLa.EsteInceputOrar() ? daCeas : daInvCeas;
    articol.Pozitie = PunctPeLatura(DeLa, Distanta, articol.Brat1);
    articol.Brat1.Flip = DeLa.Flip(Cerere.Invers);
    // The copy is made once the side, slant, circle and flip are known, since both legs share them
    // on a straight article. Only the targets differ, one for each end of the side.
    articol.Brat2 = articol.Brat1;
    articol.Brat1.Tinta = Colt(DeLa.Opus());
    articol.Brat2.Tinta = Colt(DeLa);
    return articol;
}

// An article at distance 0 from a corner goes around that corner.
TArticolAsezat TAsezareFeronerie::AseazaDeLaCapat(const TCerereArticol& Cerere, TCapat DeLa) {
    TArticolAsezat articol = AseazaPeUnBrat(Cerere, DeLa, Cerere.Cota);
    // The room is worked out before the article's own length is added. On a side of 1000 with 200
    // taken at this end and 100 at the other, an article at 300 with length 150 gets C1 = 600 and
    // C2 = 100, and the taken length becomes 450.
    articol.Cuplare.C1 = FFalt.Lungimi[DeLa.Latura] - Ocupat(DeLa.Opus()) - Cerere.Cota;
    articol.Cuplare.C2 = Cerere.Cota - Ocupat(DeLa);
    // The maximum keeps an article placed nearer the corner from giving back length taken earlier.
    // An inverted article extends backwards, so it takes only the distance up to its position.
    Ocupat(DeLa) = std::max(Ocupat(DeLa), Cerere.Cota + (Cerere.Invers ? 0 : Cerere.Lungime));
    articol.Cuplare.Capat1 = CapatPeFalt(DeLa.Opus());
    articol.Cuplare.Capat2 = CapatPeFalt(DeLa);

    const bool deColt = std::abs(Cerere.Cota) <= 0.1;
    // This must follow the steps above, because it replaces the second leg, C2 and Capat2 that
    // they filled in for a straight article.
    if (deColt) AdaugaBratulDeColt(Cerere, DeLa, articol);
    if (DeLa.Latura != ppJos) return articol;

    const double stanga = FFalt.Colturi[TFaltCcv::StJos].X, dreapta = FFalt.Colturi[TFaltCcv::DrJos].X;
    const bool dinColtulDrept = DeLa.End == B && deColt;
    // In a window 1000 wide with corners at 60 and 920, a corner piece at the right gets 920 and
    // 80; other articles on the bottom side get 940 and 60.
    articol.WS1 = dinColtulDrept ? dreapta : FFalt.LatimeFereastra - stanga;
    articol.WS2 = dinColtulDrept ? FFalt.LatimeFereastra - dreapta : stanga;
    return articol;
}

void TAsezareFeronerie::AdaugaBratulDeColt(const TCerereArticol& Cerere, TCapat DeLa, TArticolAsezat& Articol) {
    // For end A of the top side, peVecina is the top of the left side and departat is its bottom.
    const TCapat peVecina = DeLa.AlVecinei(), departat = peVecina.Opus();
    ActualizeazaColtul(departat);
    Articol.Brat2 = {};
    // The call is made for the side, slant and circle it writes into the leg; at distance 0 the
    // point is not needed.
    PunctPeLatura(peVecina, 0, Articol.Brat2);
    Articol.Brat2.Tinta = Colt(departat);
    Articol.Brat2.Flip = LaturiFalt[DeLa.Latura].FlipDeColt[DeLa.End];
    Articol.Cuplare.C2 = FFalt.Lungimi[peVecina.Latura] - Ocupat(departat);
    Articol.Cuplare.Capat2 = CapatPeFalt(departat);
    // The second leg takes length from the neighbouring side, so articles placed there later find
    // it occupied.
    Ocupat(peVecina) = std::max(Ocupat(peVecina), Cerere.Lungime2);
}

// After the articles that were placed from the same end.
TArticolAsezat TAsezareFeronerie::AseazaInContinuare(const TCerereArticol& Cerere, TCapat DeLa) {
    // With 200 taken and Cota 10 the article stands at 210. With length 150 the taken length then
    // grows to 360, or only to 210 when it is inverted.
    TArticolAsezat articol = AseazaPeUnBrat(Cerere, DeLa, Ocupat(DeLa) + Cerere.Cota);
    articol.Cuplare.C1 = FFalt.Lungimi[DeLa.Latura] - Ocupat(DeLa) - Ocupat(DeLa.Opus()) - Cerere.Cota;
    Ocupat(DeLa) += Cerere.Cota + (Cerere.Invers ? 0 : Cerere.Lungime);
    articol.Cuplare.Capat1 = CapatPeFalt(DeLa.Opus());
    return articol;
}

// From the handle, away from the end DeLa. Such an article takes no length from either end.
TArticolAsezat TAsezareFeronerie::AseazaDeLaManer(const TCerereArticol& Cerere, TCapat DeLa) {
    const QString spre = DeLa.End == A ? u"JosDr"_s : u"SusSt"_s;
    const double lungimeLatura = FFalt.Lungimi[DeLa.Latura];
    // InaltimeManer is measured from the end in ReferintaManer and is converted when that is the
    // far end. On a side of 1200 with the handle 500 from "JosDr", the distance from end A is 700.
    const double panaLaManer = FFalt.ReferintaManer == spre ? lungimeLatura - FFalt.InaltimeManer : FFalt.InaltimeManer;

    // On the top side the article runs the other way.
    const bool sus = DeLa.Latura == ppSus;
    TArticolAsezat articol = AseazaPeUnBrat(Cerere, DeLa, panaLaManer + (sus ? -Cerere.Cota : Cerere.Cota));
    if (sus) {
        // The flip and the targets are exchanged together, so that the legs agree with the
        // reversed run.
        articol.Brat1.Flip = articol.Brat2.Flip = DeLa.Flip(!Cerere.Invers);
        std::swap(articol.Brat1.Tinta, articol.Brat2.Tinta);
    }

    articol.Cuplare = {lungimeLatura - panaLaManer - Ocupat(DeLa.Opus()) - Cerere.Cota,
                       panaLaManer - Ocupat(DeLa) + Cerere.Cota, CapatPeFalt(DeLa.Opus()), CapatPeFalt(DeLa)};
    return articol;
}

TArticolAsezat TAsezareFeronerie::PozitioneazaArticol(const TCerereArticol& Cerere) {
    NV_CHECK(Cerere.Latura != ppNu);
    const QStringView referinta = Cerere.Referinta;
    if (referinta == u"CotaManerJosDr") return AseazaDeLaManer(Cerere, {Cerere.Latura, A});
    if (referinta == u"CotaManerSusSt") return AseazaDeLaManer(Cerere, {Cerere.Latura, B});

    // "LatBalLeg" is looked up as "LatBal", and its suffix chooses AseazaInContinuare in place of
    // AseazaDeLaCapat.
    const bool legat = referinta.endsWith(u"Leg");
    if (const auto capat = CapatulNumit(legat ? referinta.chopped(3) : referinta, Cerere.Latura, FFalt))
        return legat ? AseazaInContinuare(Cerere, {Cerere.Latura, *capat})
                     : AseazaDeLaCapat(Cerere, {Cerere.Latura, *capat});

    // The result keeps its side, but Asezat stays false, and CalculeazaBlocatori gives no blockers
    // for it.
    TArticolAsezat neasezat;
    neasezat.Brat1.Latura = neasezat.Brat2.Latura = Cerere.Latura;
    return neasezat;
}

std::vector<TDesenSetFeronerieDinSET::TBlocator> TAsezareFeronerie::CalculeazaBlocatori(const TCerereArticol& Cerere,
                                                                                        const TArticolAsezat& Articol,
                                                                                        const QString& Cote,
                                                                                        const QString& Coduri) {
    if (!Articol.Asezat || Cote.isEmpty()) return {};
    const QStringList cote = ImparteRanduri(Cote.trimmed(), false), coduri = ImparteRanduri(Coduri.trimmed(), false);
    // Distances and codes are paired by line; surplus lines in the longer list are dropped.
    std::vector<TDesenSetFeronerieDinSET::TBlocator> blocatori(std::min(cote.size(), coduri.size()));
    for (size_t i = 0; i < blocatori.size(); ++i) {
        auto& blocator = blocatori[i];
        blocator.Cod = coduri[i];
        blocator.DirDesenLat1 = Articol.Directie;
        blocator.IDArticolParinte = Cerere.ID;
        // Text that is not a number becomes 1e10. The limit of 1e8 below then leaves that blocker
        // without a position, while it keeps its code and its parent.
        blocator.Cota = TextInFloat(cote[i]).value_or(1e10);
        if (blocator.Cota < 1e8) AseazaBlocatorul(blocator, Articol, Cerere.Invers);
    }
    return blocatori;
}

// Only the coordinate along the side's axis counts, so on an arch this is the projected distance
// and not the length of the arc. On the bottom side, with the right corner at 940, a point at 700
// gives 240.
double TAsezareFeronerie::DistantaInSensulAcelor(TPozitieProfilSDSJ Latura, TKSPointD Punct) const {
    const TKSPointD colt = FFalt.Colturi[LaturiFalt[Latura].Colt[LaturiFalt[Latura].InceputOrar]];
    return std::abs(EsteOrizontala(Latura) ? colt.X - Punct.X : colt.Y - Punct.Y);
}
