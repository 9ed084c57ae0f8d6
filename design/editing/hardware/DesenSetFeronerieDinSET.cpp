// Walks the rows of a sash's hardware set twice: first in the order of placing, to give every article its room; then in
// the order of drawing, to store positions and blockers and to draw. The geometry is in AsezareFeronerie.h.
#include "design/editing/hardware/DesenSetFeronerieDinSET.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/text/Numere.h"
#include "design/definitions/engine/FunctiiNVIntf.h"
#include "design/editing/hardware/AsezareFeronerie.h"
#include "design/editing/hardware/DesenArtFeronerieDinSET.h"
#include "design/engine/NVEngine.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/opening/Ochi.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/shape/Orientare.h"
#include "design/model/window/FereastraUsa.h"
#include "design/orders/ComandaCFU.h"
#include "platform/base/Formate.h"
#include "platform/base/TextRules.h"

#include <map>

namespace {

using TBlocator = TDesenSetFeronerieDinSET::TBlocator;

// The columns of a set that the layout reads and writes.
struct TCampuriSet {
    // Set must stay the first member, since the initialisers below call Camp, which uses it. The
    // fields are references that follow the dataset's cursor, so they always belong to the current
    // row, and they can be written even through a const object.
    TDataSet& Set;
    TField& Camp(const QString& nume) const { return Set.FieldByName(nume); }

    TField &ID = Camp(u"ID"_s), &NrCrt = Camp(u"NrCrt"_s), &CanatInactiv = Camp(u"CanatInactiv"_s);
    TField &Cantitate = Camp(u"Cantitate"_s), &UM = Camp(u"UM"_s), &IntExt = Camp(u"IntExt"_s);
    TField &Latura = Camp(u"Latura"_s), &Referinta = Camp(u"Referinta"_s);
    TField &Cota = Camp(u"Cota"_s), &CotaProcent = Camp(u"CotaProcent"_s);
    TField &Lungime = Camp(u"Lungime"_s), &Lungime2 = Camp(u"Lungime2"_s);
    TField& LungimeStabilita = Camp(u"LungimeStabilita"_s);
    TField &Desen = Camp(u"Desen"_s), &DesenInvers = Camp(u"DesenInvers"_s);
    TField &CoteBlocatori = Camp(u"CoteBlocatori"_s), &CoduriBlocatori = Camp(u"CoduriBlocatori"_s);

    TField &C1 = Camp(u"C1"_s), &C2 = Camp(u"C2"_s);
    TField &LungTaiere1 = Camp(u"LungTaiere1"_s), &LungTaiere2 = Camp(u"LungTaiere2"_s);
    TField &Capat1 = Camp(u"Capat1DirCeasPeFalt"_s), &Capat2 = Camp(u"Capat2DirCeasPeFalt"_s);
    TField &LungDinDesen = Camp(u"LungDinDesen"_s), &Dir1Piesa = Camp(u"Dir1Piesa"_s);
    TField &PozProfilRO = Camp(u"PozProfilRO"_s), &PozProfil2RO = Camp(u"PozProfil2RO"_s);
    TField &PunctX = Camp(u"PunctX"_s), &PunctY = Camp(u"PunctY"_s), &BlocList = Camp(u"BlocList"_s);
    TField &X1 = Camp(u"X1DirCeasPeFalt"_s), &X1End = Camp(u"X1EndDirCeasPeFalt"_s);
    TField &X2 = Camp(u"X2DirCeasPeFalt"_s), &X2End = Camp(u"X2EndDirCeasPeFalt"_s);
};

// The corners come as upper left, lower left, upper right, lower right, in both branches. In an
// irregular shape they are the first points of the top, left, right and bottom sides.
std::array<TKSPointD, 4> ColturileFaltului(TRama& ccv) {
    if (const TFormaNereg* forma = ccv.FN())
        return {forma->LaturaSus()->P1C(cpBuza), forma->LaturaSt()->P1C(cpBuza), forma->LaturaDr()->P1C(cpBuza),
                forma->LaturaJos()->P1C(cpBuza)};
    // The rebate lies inside the sash by each profile's C_Buza: edges at 0 and 800 with 40 on
    // either side give 40 and 760.
    const double st = ccv.Left() + ccv.PProfilSt()->C_Buza, dr = ccv.Right() - ccv.PProfilDr()->C_Buza;
    const double sus = ccv.Top() + ccv.PProfilSus()->C_Buza, jos = ccv.Bottom() - ccv.PProfilJos()->C_Buza;
    return {{{st, sus}, {st, jos}, {dr, sus}, {dr, jos}}};
}

// Gathers what the placing needs to know about the sash. The opposite sides are derived from the
// handle's and the hinges' sides, so those must be set first.
TFaltCcv Faltul(TRama& ccv, const TDetaliiCremon& cremon) {
    TFaltCcv falt;
    falt.Colturi = ColturileFaltului(ccv);
    for (TPozitieProfilSDSJ latura : {ppSus, ppJos, ppSt, ppDr})
        falt.Lungimi[latura] = ccv.FOchi->LengthProfil(latura, cpBuza);
    falt.Forma = ccv.FN();
    falt.LaturaManer = ccv.PozLaturaManerChiarSiFaraManer().Latura;
    falt.LaturaOpusaManer = ccv.FFunctiiNV->PozitieProfilOpus(falt.LaturaManer);
    falt.LaturaBalamale = ccv.FFunctiiNV->PozitieLaturaBalamale(ccv.FParinteOchi->FModDeschidere);
    falt.LaturaOpusaBalamale = ccv.FFunctiiNV->PozitieProfilOpus(falt.LaturaBalamale);
    falt.InaltimeManer = cremon.InaltimeManerFalt;
    // The reference for the handle is set only when the sash has a handle type; otherwise it keeps
    // its initial value.
    if (!cremon.TipArt.isEmpty()) falt.ReferintaManer = ccv.LaturaDeReferinta() == ppSt ? u"SusSt"_s : u"JosDr"_s;
    falt.LatimeFereastra = ccv.FParinteFereastraUsa->Width();
    return falt;
}

// "I", "E": on the inner, the outer face. "IE": on the face towards which the sash opens; "EI": on the other one.
bool SeVede(const QString& intExt, bool dinInterior, bool deschidereInterior) {
    if (intExt == u"I") return dinInterior;
    if (intExt == u"E") return !dinInterior;
    if (intExt == u"IE") return dinInterior == deschidereInterior;
    if (intExt == u"EI") return dinInterior != deschidereInterior;
    // An empty value shows the article from both sides; an unknown one hides it from both.
    return intExt.isEmpty();
}

// "code,side,x,y;" for each blocker.
QString TextBlocatori(const std::vector<TBlocator>& blocatori) {
    QString text;
    // The four values go in with one call of arg, which fills the places together; chained calls
    // would also replace a "%2" that happened to be inside a code. Coordinates are rounded to two
    // decimals.
    for (const TBlocator& blocator : blocatori)
        text += u"%1,%2,%3,%4;"_s.arg(blocator.Cod, QString::number(int(blocator.PozLatura)),
                                      FloatInText(RotunjesteLa(-2, blocator.P.X)),
                                      FloatInText(RotunjesteLa(-2, blocator.P.Y)));
    return text;
}

// An article is cut only when it is longer than the room that it has.
void ScrieTaierea(TField& taiere, double lungime, double loc) {
    // A length of 1200 in a room of 1000 is cut to 1000, while 800 clears the field, and so does a
    // room of 0 or less. Clearing also removes the cut written by an earlier layout.
    if (lungime > loc && loc > 0)
        taiere.SetAsFloat(loc);
    else
        taiere.Clear();
}

// The handle's height is written 110 mm inside the sash.
TKSPointD LocCotaManer(TKSPointD maner, TPozitieProfilSDSJ latura) {
    // The table is indexed by the side's own value, so its order must follow TPozitieProfilSDSJ. Y
    // grows downwards, hence the positive step from the top and the negative one from the bottom.
    static constexpr TKSPointD spreInterior[] = {{0, 0}, {0, 110}, {0, -110}, {110, 0}, {-110, 0}};
    return AdunaPuncte(maner, spreInterior[latura]);
}

// One layout of one sash, on a cursor of its own over the set.
class TParcurgereSet {
public:
    TParcurgereSet(TDesenSetFeronerieDinSET& rezultat, TRama& ccv, TKSClientDataSet& set, const TFaltCcv& falt,
                   const TParamDesenArtFeronerieDinSet& desen, int lungExplozie)
        : FRezultat(rezultat), FCcv(ccv), FOchi(*ccv.FParinteOchi), FFunctii(*ccv.FFunctiiNV),
          FArticole(*rezultat.FNVEng->DesenArtFerDinSET()), FSet(set), FCamp{set}, FFalt(falt), FAsezare(falt),
          FDesen(desen), FCampTipDesen(u"TipDesen"_s + QString::number(desen.TipDesen)), FLungExplozie(lungExplozie) {}

    void CalculeazaCuplarile() {
        const auto calculeaza = [this](const QString& filtru) {
            FSet.SetFilter(filtru);
            FSet.SetFiltered(true);
            ParcurgeSetul(&TParcurgereSet::CalculeazaRandul);
        };
        if (FOchi.FDesenFeronerieV8) { // old sets: only articles measured from a corner take room
            calculeaza(u"Referinta='SusSt' OR Referinta='JosDr' OR Referinta='LatManer' OR Referinta='LatOpusManer' OR "
                       "Referinta='LatBal' OR Referinta='LatOpusBal'"_s);
            // With the map empty, the second pass finds default values for each row, so old sets
            // are positioned as if nothing had been taken before them.
            FLungLeg.clear();
            return;
        }
        // Rows with a placing order go first, in that order, and those without one share the room
        // that remains: orders 2, none and 1 are placed as 1, 2, none. FAsezare carries the taken
        // room from one pass to the other.
        Ordoneaza(u"Pozitionare"_s, u"OrdinePozitionare;Lungime"_s);
        calculeaza(u"NOT OrdinePozitionare IS NULL"_s);
        calculeaza(u"OrdinePozitionare IS NULL"_s);
    }

    void PozitioneazaSiDeseneaza() {
        // The filter of the first pass must go, because rows that take no room are drawn too. In
        // the order of drawing, later articles cover earlier ones.
        FSet.SetFiltered(false);
        Ordoneaza(u"Sortare"_s, u"OrdineDesenare;Lungime"_s);
        ParcurgeSetul(&TParcurgereSet::PozitioneazaRandul);
    }

private:
    void Ordoneaza(const QString& index, const QString& campuri) { // of equal ones the longest first
        FSet.KS_AddIndex(index, campuri, {}, u"Lungime"_s);
        FSet.SetIndexName(index);
    }

    // Visits the rows that the current filter and index show, and hands over those that belong to
    // this sash, have a quantity and name a side.
    void ParcurgeSetul(void (TParcurgereSet::*pentruRand)(const TCerereArticol&)) {
        for (TBookmark rand : FSet.VisibleRows()) {
            FSet.GotoBookmark(rand);
            const QString latura = FCamp.Latura.AsString();
            // An empty CanatInactiv means the active sash. The test holds for an empty field on an
            // active sash and for a filled one on an inactive sash.
            const bool alCanatului = FCamp.CanatInactiv.AsString().isEmpty() != FOchi.Inactiv();
            if (alCanatului && FCamp.Cantitate.AsFloat() > 0 && !latura.isEmpty() && latura != u"---")
                (this->*pentruRand)(Cererea(latura));
        }
    }

    // Both conditions are needed, since other articles may be measured from the handle's height as
    // well and must keep their own Cota.
    bool EsteRandulManerului() const {
        const QString referinta = FCamp.Referinta.AsString();
        return (referinta == u"CotaManerJosDr" || referinta == u"CotaManerSusSt") &&
               FFunctii.EsteManer(FSet, FOchi.FActiv);
    }

    TCerereArticol Cererea(const QString& latura) const {
        TCerereArticol cerere;
        cerere.ID = FCamp.ID.AsInteger();
        cerere.Latura = FFunctii.PozitieLaturaDupaCampulLaturaFero(latura, FOchi.FModDeschidere, FFalt.LaturaBalamale,
                                                                   FFalt.LaturaManer);
        cerere.Referinta = FCamp.Referinta.AsString();
        // The handle stands at its reference itself, so its Cota is left out. For other rows the
        // fixed part and the share of the side add up: 150 and 10 percent of 2000 give 350.
        cerere.Cota = (EsteRandulManerului() ? 0 : FCamp.Cota.AsFloat()) +
                      FFalt.Lungimi[cerere.Latura] * FCamp.CotaProcent.AsFloat() / 100;
        cerere.Lungime = CuLungimeaStabilita(FCamp.Lungime.AsFloat());
        cerere.Lungime2 = FCamp.Lungime2.AsFloat();
        cerere.Invers = !FCamp.DesenInvers.AsString().isEmpty();
        return cerere;
    }

    // A positive LungimeStabilita overrides the given value, be it the article's length or the
    // room found for its first leg.
    double CuLungimeaStabilita(double lungime) const {
        const double stabilita = FCamp.LungimeStabilita.AsFloat();
        return stabilita > 0 ? stabilita : lungime;
    }

    static bool AreLoc(const TCerereArticol& cerere) { return cerere.Latura != ppNu && !cerere.Referinta.isEmpty(); }

    void CalculeazaRandul(const TCerereArticol& cerere) {
        // Saved before placing, which takes room from FLungLegC. The second pass goes through the
        // rows in another order and needs this state to find the same place again. Rows without a
        // place are saved too.
        FLungLeg[cerere.ID] = FAsezare.FLungLegC;
        if (!AreLoc(cerere)) return;
        TCuplareArticol cuplare = FAsezare.PozitioneazaArticol(cerere).Cuplare;
        cuplare.C1 = CuLungimeaStabilita(cuplare.C1);

        FSet.Edit();
        FCamp.C1.SetAsFloat(cuplare.C1);
        FCamp.C2.SetAsFloat(cuplare.C2);
        // Compares the article's own length, not the fixed one in cerere: a bar of 1200 with a
        // fixed length of 900 has C1 = 900 and is therefore cut to 900.
        ScrieTaierea(FCamp.LungTaiere1, FCamp.Lungime.AsFloat(), cuplare.C1);
        ScrieTaierea(FCamp.LungTaiere2, cerere.Lungime2, cuplare.C2);
        FCamp.Capat1.SetAsFloat(cuplare.Capat1);
        FCamp.Capat2.SetAsFloat(cuplare.Capat2);
        FSet.Post();
    }

    // Works on a copy of the common parameters, so nothing of one row reaches the next. A row
    // without side or reference keeps the default position, writes no position and has no
    // blockers, but may still be drawn.
    void PozitioneazaRandul(const TCerereArticol& cerere) {
        TParamDesenArtFeronerieDinSet param = FDesen;
        param.sDesen = FCamp.Desen.AsString();
        param.Cuplare1 = FCamp.C1.AsFloat();
        param.Cuplare2 = FCamp.C2.AsFloat();
        std::vector<TBlocator> blocatori;
        if (AreLoc(cerere)) {
            FAsezare.FLungLegC = FLungLeg[cerere.ID]; // as they were before this row took its room
            const TArticolAsezat articol = FAsezare.PozitioneazaArticol(cerere);
            blocatori = TAsezareFeronerie::CalculeazaBlocatori(cerere, articol, FCamp.CoteBlocatori.AsString(),
                                                               FCamp.CoduriBlocatori.AsString());
            // The order is fixed by the data: PreiaAsezarea corrects Cuplare1, the length is
            // computed from it, and ScriePozitia stores both results.
            PreiaAsezarea(param, articol);
            param.LungDinDesen = LungimeaDinDesen(param, cerere, articol.Pozitie);
            ScriePozitia(cerere, articol, param, blocatori);
            if (EsteRandulManerului()) FCcv.FPCotaManerDinDesen = LocCotaManer(articol.Pozitie, cerere.Latura);
        }

        // Kinds 2 and 3 show articles of both faces, so IntExt is not consulted for them.
        const bool aratatMereu = FDesen.TipDesen == 2 || FDesen.TipDesen == 3;
        if (aratatMereu ||
            SeVede(FCamp.IntExt.AsString(), FCcv.FVarDefO->swDesenVedereDinInterior, FOchi.DeschidereInterior()))
            Deseneaza(param, blocatori);
    }

    void PreiaAsezarea(TParamDesenArtFeronerieDinSet& param, const TArticolAsezat& articol) const {
        // Only the drawing gets the exploded position; ScriePozitia stores the real one from
        // articol.
        param.PosP = Explodeaza(articol.Pozitie, articol.Brat1.Latura);
        param.Flip = articol.Brat1.Flip;
        param.Cuplare1 = CuLungimeaStabilita(param.Cuplare1);
        param.ULat1 = articol.Brat1.ULat, param.CCerc1 = articol.Brat1.CCerc,
        param.RazaLaFalt1 = articol.Brat1.RazaLaFalt;
        param.ULat2 = articol.Brat2.ULat, param.CCerc2 = articol.Brat2.CCerc,
        param.RazaLaFalt2 = articol.Brat2.RazaLaFalt;
        param.WS1 = articol.WS1, param.WS2 = articol.WS2;
    }

    // Articles move away from the sash's centre: fully across their side, half as much along it.
    TKSPointD Explodeaza(TKSPointD punct, TPozitieProfilSDSJ latura) const {
        // The point is taken relative to the centre, stretched and put back, so the centre itself
        // does not move. Both factors exceed 1, and halving the one along the side keeps
        // neighbouring articles closer together.
        if (FLungExplozie <= 0) return punct;
        const bool orizontala = EsteOrizontala(latura);
        const TKSPointD centru = FCcv.FOchi->CentruDeGreutate();
        punct.SubPoint(centru);
        punct.Zoom(1 + FLungExplozie / FCcv.Width() / (orizontala ? 2 : 1),
                   1 + FLungExplozie / FCcv.Height() / (orizontala ? 1 : 2));
        return AdunaPuncte(centru, punct);
    }

    // Only articles that are sold by length have one.
    double LungimeaDinDesen(TParamDesenArtFeronerieDinSet param, const TCerereArticol& cerere,
                            TKSPointD pozitie) const {
        const QString um = FCamp.UM.AsString();
        if (!SameName(um, u"ml") && !SameName(um, u"m")) return 0;
        // The script's length starts from the shorter of article and room: a bar of 600 in a room
        // of 1000 counts as 600. The parameter is a copy, so the caller's values remain.
        param.Cuplare1 = std::min(cerere.Lungime, param.Cuplare1);
        param.Cuplare2 = std::min(cerere.Lungime2, param.Cuplare2);
        param.PosP = pozitie; // not where an exploded drawing shows it
        return TDesenArtFeronerieDinSET::CalculeazaLungDinDesen(param);
    }

    void ScriePozitia(const TCerereArticol& cerere, const TArticolAsezat& articol,
                      const TParamDesenArtFeronerieDinSet& param, const std::vector<TBlocator>& blocatori) {
        // Both places are distances measured clockwise along their sides, which is why the ends
        // below need the direction as a sign.
        const double peLatura1 = FAsezare.DistantaInSensulAcelor(articol.Brat1.Latura, articol.Pozitie);
        const double peLatura2 = FAsezare.DistantaInSensulAcelor(articol.Brat2.Latura, articol.Pozitie);
        const int sens = articol.Directie == daCeas ? 1 : -1;

        FSet.Edit();
        FCamp.LungDinDesen.SetAsFloat(param.LungDinDesen);
        FCamp.PozProfilRO.SetAsString(FFunctii.PozitieProfilRO(articol.Brat1.Latura));
        FCamp.PozProfil2RO.SetAsString(FFunctii.PozitieProfilRO(articol.Brat2.Latura));
        FCamp.PunctX.SetAsFloat(articol.Pozitie.X);
        FCamp.PunctY.SetAsFloat(articol.Pozitie.Y);
        FCamp.X1.SetAsFloat(peLatura1);
        FCamp.X2.SetAsFloat(peLatura2);
        // The legs leave the position in opposite senses. Placed clockwise, leg 1 from 100 with a
        // length of 300 ends at 400, and leg 2 from 2000 with the same length ends at 1700. A
        // negative room counts as 0, so the end falls on the start.
        FCamp.X1End.SetAsFloat(peLatura1 + sens * std::max(std::min(cerere.Lungime, param.Cuplare1), 0.0));
        FCamp.X2End.SetAsFloat(peLatura2 - sens * std::max(std::min(cerere.Lungime2, param.Cuplare2), 0.0));
        FCamp.Dir1Piesa.SetAsInteger(articol.Directie);
        FCamp.BlocList.SetAsString(TextBlocatori(blocatori));
        FSet.Post();
    }

    // The column for this kind of drawing only has to be filled in; its content does not matter.
    // Sets and the table of blockers are both asked this way.
    bool ApareInDesen(const TDataSet& articol) const { return !ValoareCampText(articol, FCampTipDesen).isEmpty(); }

    void Deseneaza(TParamDesenArtFeronerieDinSet& param, const std::vector<TBlocator>& blocatori) {
        // A negative FNrCrtArticolMarcat marks nothing, so the row number is compared only from 0
        // up.
        param.ArticolMarcat =
            FRezultat.FNrCrtArticolMarcat >= 0 && FCamp.NrCrt.AsInteger() == FRezultat.FNrCrtArticolMarcat;
        if (param.Suprafata && ApareInDesen(FSet)) {
            // An article is drawn no longer than it is, even where it has more room.
            param.Cuplare1 = std::min(FCamp.Lungime.AsFloat(), param.Cuplare1);
            param.Cuplare2 = std::min(FCamp.Lungime2.AsFloat(), param.Cuplare2);
            FArticole.DeseneazaArticolFeronerie(param);
        }
        // Blockers are collected even without a canvas, or when the article itself is not admitted
        // to this kind of drawing. One at the point (0, 0) counts as not placed and is neither
        // drawn nor listed.
        for (const TBlocator& blocator : blocatori) {
            if (blocator.P.IsZero()) continue;
            if (param.Suprafata) DeseneazaBlocatorul(param, blocator);
            FRezultat.outBlocList.push_back(blocator);
        }
    }

    // Takes a copy of the article's parameters and replaces its place and script, so the blocker
    // keeps the rest, such as the rooms and the marking.
    void DeseneazaBlocatorul(TParamDesenArtFeronerieDinSet param, const TBlocator& blocator) const {
        const TComandaCFU* comanda = FCcv.ParinteComanda();
        TDataSet* detalii = comanda ? comanda->FDetaliiBlocatori.get() : nullptr;
        // Without an order, its table of blockers, a row for the code or a filled column for this
        // kind, the blocker is not drawn; the caller lists it all the same.
        if (!detalii || !detalii->Locate(u"Cod"_s, blocator.Cod) || !ApareInDesen(*detalii)) return;
        param.PosP = blocator.P;
        param.Flip = blocator.Flip;
        param.ULat1 = blocator.ULat, param.CCerc1 = blocator.CCerc, param.RazaLaFalt1 = blocator.RazaLaFalt;
        // A blocker has one leg, so the article's second slant and its distances to the window's
        // edges must not carry over.
        param.ULat2 = param.WS1 = param.WS2 = 0;
        param.sDesen = ValoareCampText(*detalii, u"Desen"_s);
        FArticole.DeseneazaArticolFeronerie(param);
    }

    TDesenSetFeronerieDinSET& FRezultat;
    TRama& FCcv;
    TOchi& FOchi; // holds the sash
    const IFunctiiNV& FFunctii;
    TDesenArtFeronerieDinSET& FArticole;
    TKSClientDataSet& FSet;
    const TCampuriSet FCamp;
    const TFaltCcv FFalt;
    TAsezareFeronerie FAsezare;
    std::map<int, TAsezareFeronerie::TLungLeg> FLungLeg; // by row: what was taken before it
    const TParamDesenArtFeronerieDinSet FDesen;          // what is the same for all articles
    const QString FCampTipDesen;                         // the column that admits an article to this kind of drawing
    const int FLungExplozie;
};

} // namespace

void TDesenSetFeronerieDinSET::DeseneazaSetFeronerie(TVCLCanvasEml* Suprafata, double DPI, TKSPointD DepP, double Scara,
                                                     double WidthOglindire, int LungExplozie, int Transparenta,
                                                     int TipDesen, TRama& Rama) {
    // Both results are reset before the early returns, so a call that lays out nothing leaves no
    // handle position or blockers from an earlier one.
    Rama.FPCotaManerDinDesen = {};
    outBlocList.clear();
    // The kind becomes part of a column name, TipDesen1 to TipDesen4, so others are turned away
    // here.
    if (TipDesen < 1 || TipDesen > 4) return;
    if (Suprafata) PregatesteSuprafata(*Suprafata, DepP.X, DepP.Y);
    // The set is taken from the active sash even when Rama is the inactive one; ParcurgeSetul then
    // picks the rows by CanatInactiv.
    const TOchi* activ = Rama.FParinteOchi ? Rama.FParinteOchi->OchiActivOricare() : nullptr;
    if (!activ || !activ->FcdsSetFer || !activ->FcdsSetFer->Active()) return;

    // The rows need their IDs before the walk, because FLungLeg is keyed by them.
    Rama.FFunctiiNV->SeteazaIDulInSetulDeFeronerie(*activ->FcdsSetFer);
    TKSClientDataSet clona;
    // The clone has its own filter, index and position, so the engine's cursor is undisturbed,
    // while what is written through it reaches the same rows.
    clona.CloneCursor(*activ->FcdsSetFer);
    const TDetaliiCremon cremon = Rama.DetaliiCremon();

    TParamDesenArtFeronerieDinSet desen;
    desen.Suprafata = Suprafata;
    desen.DPI = DPI, desen.DepP = DepP, desen.Scara = Scara, desen.WidthOglindire = WidthOglindire;
    desen.Transparenta = Transparenta, desen.TipDesen = TipDesen;
    desen.Dornmass = cremon.Dornmass;
    // Scripts see RW and RH as whole millimetres; the placing itself uses the unrounded corners
    // from Faltul.
    desen.LatFalt = RoundSigur(Rama.FOchi->WidthCota(cpBuza));
    desen.InaltFalt = RoundSigur(Rama.FOchi->HeightCota(cpBuza));

    TParcurgereSet parcurgere(*this, Rama, clona, Faltul(Rama, cremon), desen, LungExplozie);
    parcurgere.CalculeazaCuplarile();
    parcurgere.PozitioneazaSiDeseneaza();
}
