// The run of checks over an order, and the plain ones among them: limits of profiles, glass sizes, hardware.
#include "design/calculation/strength/VerificaRezistenta.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/text/Conversii.h"
#include "KSComponents/text/ListeTexte.h"
#include "KSComponents/text/Numere.h"
#include "KSComponents/text/StringTree.h"
#include "containers/NVTrsStringsV2.h"
#include "design/calculation/strength/RezistentaStatica.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/opening/CapeteBandou.h"
#include "design/model/window/FerestrelePozitiei.h"
#include "design/model/window/Parcurgere.h"
#include "design/orders/ComandaCFU.h"

namespace {

// One leg, 1 or 2, of the article on which a hardware set stands.
class TBratFeronerie {
public:
    // The fields are looked up once and kept as references, so one object serves every row while
    // the caller moves through the set. It must not outlive that set.
    TBratFeronerie(TDataSet& set, int nr)
        : Minim(set.FieldByName(nr == 1 ? u"LungimeMin"_s : u"Lungime2Min"_s)), FSet(set), FNr(nr),
          FTaiere(set.FieldByName(u"LungTaiere"_s + IntInText(nr))),
          FLungime(set.FieldByName(nr == 1 ? u"Lungime"_s : u"Lungime2"_s)),
          FLoc(set.FieldByName(u"C"_s + IntInText(nr))) {}

    const TField& Minim;

    // To how much it is cut: 0 when the other articles leave it no room, nothing when it stays whole.
    std::optional<double> LungimeTaiata() const {
        // A stored cutting length wins, whatever the other fields say. Without one, a leg of
        // length 400 with C1 at -5 on a placed article gives 0, which any positive minimum
        // exceeds; with C1 at 120 it gives nothing, and the caller then skips the minimum.
        if (!FTaiere.IsNull()) return FTaiere.AsFloat();
        const bool faraLoc = EsteAsezat() && !FLoc.IsNull() && FLoc.AsFloat() <= 0 && FLungime.AsFloat() > 0;
        return faraLoc ? std::optional(0.0) : std::nullopt;
    }

private:
    // An article whose reference means nothing on its side lies nowhere; one that continues others has one leg.
    bool EsteAsezat() const {
        // One coordinate other than 0 is enough to count as placed. The reference matters only for
        // leg 2, and its ending is compared with letter case.
        return (CitesteCampFloat(FSet, u"PunctX"_s, 0) != 0 || CitesteCampFloat(FSet, u"PunctY"_s, 0) != 0) &&
               (FNr == 1 || !CitesteCampText(FSet, u"Referinta"_s).endsWith(u"Leg"));
    }

    const TDataSet& FSet;
    const int FNr;
    const TField &FTaiere, &FLungime, &FLoc;
};

} // namespace

// Members initialise in the order of their declaration, so FNVEng must stay declared before FRS,
// FProfile and FVerifCCV, which are built from it. FVerifCCV keeps a catalogue reader of its own,
// apart from FProfile.
TVerificaRezistenta::TVerificaRezistenta(TComandaCFU& Comanda)
    : FNVEng(Comanda.FNVEng), FRS(FNVEng->RS()), FComanda(&Comanda), FProfile(FNVEng), FVerifCCV(FNVEng) {}

// ---- What is due ----

bool TVerificaRezistenta::TrebuieVerificataRezistentaIy(TObjComanda& Obj) {
    // The setting of the series decides first. After that, a position that was already verified is
    // due again only when its consumption must be redone.
    return Obj.FNVEng->SetariNV()->Read_VerifRezistStatica(Obj.FSerieProfile) &&
           (Obj.swReConsum() || !Obj.swVerificatIy());
}

bool TVerificaRezistenta::TrebuieVerificataRezistentaIyCom(TComandaCFU& Comanda) {
    return std::ranges::any_of(Comanda.ListaObjComanda(),
                               [](TObjComanda* obj) { return TrebuieVerificataRezistentaIy(*obj); });
}

bool TVerificaRezistenta::TrebuieCalculatDimDebGenCom(TComandaCFU& Comanda) {
    // The flag of the order is a precondition for both checks, so a position that was never
    // verified is not enough by itself. The sash check keeps no mark of being done, so its setting
    // alone makes it due.
    return Comanda.swReConsumNecesarInConsum() && std::ranges::any_of(Comanda.ListaObjComanda(), [](TObjComanda* obj) {
               return TrebuieVerificataRezistentaIy(*obj) ||
                      obj->FNVEng->SetariNV()->Read_VerifRezistCcv(obj->FSerieProfile);
           });
}

// ---- The run ----

bool TVerificaRezistenta::VerificaRezistentaCom(TComandaCFU& Comanda) {
    return TVerificaRezistenta(Comanda).VerificaComanda();
}

bool TVerificaRezistenta::VerificaComanda() {
    // The nodes are added before anything is known to be wrong and removed again when they stay
    // empty. That is why the surviving pointer can serve as the result.
    TStringTreeNode* nodComanda = FNVEng->VarNV()->MesajeWarn->AddChild(FComanda->DoarFisierComanda());
    for (TObjComanda* obj : FComanda->ListaObjComanda()) VerificaObiect(*obj, *nodComanda);
    // The warnings of a technically approved order are dropped only after the checks have run,
    // because the checks also leave results in the model, such as the verdict of each sash. The
    // pointer becomes null here, so such an order returns true.
    if (FComanda->DateOferta().EsteAprobataT && FNVEng->SetariNV()->MediuDeLucru_cbxIgnoraMesajeDacaEAprobatTehnic)
        TStringTreeNode::DeleteAndNil(nodComanda);
    TStringTreeNode::DeleteAndNilIfEmpty(nodComanda);
    return !nodComanda;
}

void TVerificaRezistenta::VerificaObiect(TObjComanda& Obj, TStringTreeNode& NodComanda) {
    const TSetariNV& setari = *FNVEng->SetariNV();
    const QString& serie = Obj.FSerieProfile;
    const std::vector<TFereastraUsa*> ferestre = FerestrelePozitiei(Obj);
    // Messages of an earlier run are cleared before the checks can add new ones.
    Obj.Msg_Rezistenta_Clear();
    // This must be set before the first check, since AdaugaAvertizare writes to the node without
    // testing it.
    FNodWarn = NodComanda.AddChild(FNVEng->FunctiiNV()->FormateazaDenumire(Obj, false, false, true));

    // Each check has its own setting, read for the series of this position, so two positions of
    // one order can go through different checks.
    if (setari.Read_VerifRezistStatica(serie)) VerificaRezistentaIy(Obj);
    if (setari.Read_VerifLimiteDimensionale(serie))
        for (TFereastraUsa* fer : ferestre) VerificaLimiteDimensionaleFerUsa(*fer);
    if (setari.Read_VerifRezistCcv(serie))
        for (TFereastraUsa* fer : ferestre) FVerifCCV.VerificaRezistentaCcvFerUsa(*fer, FNodWarn);
    if (setari.Read_VerificaDimTermopan(serie))
        for (TFereastraUsa* fer : ferestre) VerificaDimTermopanFerUsa(*fer);
    if (setari.Read_VerificaMesajeFeronerie(serie)) {
        // Two passes over the windows keep the messages of the hardware sets together, ahead of
        // the warnings about cutting lengths.
        for (TFereastraUsa* fer : ferestre) VerificaMesajeFeronerieFerUsa(*fer);
        for (TFereastraUsa* fer : ferestre) VerificaLungimiTaiereFeronerieFerUsa(*fer);
    }
    TStringTreeNode::DeleteAndNilIfEmpty(FNodWarn);
    // The node belongs to this position alone, so no later call may find the pointer still set.
    FNodWarn = nullptr;
}

void TVerificaRezistenta::AdaugaAvertizare(const QString& Text) {
    // Callers may hand over the result of a check directly: an empty text means nothing to report
    // and adds no node.
    if (!Text.isEmpty()) FNodWarn->AddChild(Text);
}

void TVerificaRezistenta::VerificaRezistentaIy(TObjComanda& Obj) {
    // A verified position that did not change keeps its steels, and still gets its warnings.
    TRezistentaStatica statica(*FComanda, FProfile, *FNodWarn, TrebuieVerificataRezistentaIy(Obj));
    // A position that is no panel must be a window or door; the cast to a reference throws for
    // anything else.
    auto* panou = dynamic_cast<TPanou*>(&Obj);
    const double calculat = panou ? statica.VerificaRezistentaIyPanou(*panou)
                                  : statica.VerificaRezistentaIyFerUsa(dynamic_cast<TFereastraUsa&>(Obj));
    const double necesar = TRezistentaStatica::PresiuneVantNecesara(*FComanda);
    // Reaching exactly the required pressure passes. A required pressure of 0 also leaves here,
    // unless the calculated one is negative, and so does not reach the division below.
    if (calculat >= necesar) return;

    // With 0.72 calculated and 0.96 required the message says 75%, followed by both pressures with
    // two decimals.
    const QString procent = QString::number(RotunjesteLaIntreg(calculat / necesar * 100)) + u'%';
    const auto presiune = [](double valoare) { return FormatFloat(u"0.00"_s, valoare, FormatSettings()); };
    AdaugaAvertizare(FormateazaMesaj(FRS->rsRezistentaStaticaDoarXDinNecesar, {procent}) + u' ' +
                     FormateazaMesaj(FRS->rsRezistentaNecesarXCalculatX, {presiune(necesar), presiune(calculat)}));
}

// ---- Limits of profiles ----

// A profile where it lies.
struct TVerificaRezistenta::TProfilVerificat {
    // This refers to a profile of the caller, as the pointers below do to its side and bar, so the
    // structure may be used only during the call it is built for.
    const TProfil& Profil;
    bool Vertical;
    double Lungime;                     // mm
    double SuprafataMP = 0;             // of its ring
    const TLatura* Latura = nullptr;    // null in a rectangular window
    const TImpartLat* Bandou = nullptr; // for a bar of a shape
};

void TVerificaRezistenta::VerificaLimiteDimensionaleFerUsa(TFereastraUsa& Fer) {
    // The series must be selected before the frames and bars are tested, because their profiles
    // are looked up in it.
    FProfile.PregatesteSerie(Fer.FSerieProfile);
    for (TRama* rama : Fer.FRame) VerificaLimiteleRamei(*rama);
    for (TOchi* ochi : Fer.FOchiuri) VerificaLimiteleBandourilor(*ochi);
}

void TVerificaRezistenta::VerificaLimiteleRamei(TRama& Rama) {
    // The whole area of the frame's opening counts for each of its profiles, not a share of it.
    const double suprafata = Rama.FOchi->SuprafataMP();
    // A side that is not vertical is held against the width limit, slanted ones included.
    for (const TLatura* latura : Laturile(Rama.FN()))
        VerificaLimiteProfil(
            {latura->FProfil, latura->PozObligatorieProfilOV() == ppVERTICAL, latura->Length(), suprafata, latura});
    // A frame with a shape is finished once its sides are tested. A rectangular one has no such
    // sides, so its left and right profiles are tested over the height, the top and bottom ones
    // over the width.
    if (Rama.FN()) return;
    for (const TProfil* profil : {Rama.PProfilSt(), Rama.PProfilDr()})
        VerificaLimiteProfil({*profil, true, Rama.Height(), suprafata});
    for (const TProfil* profil : {Rama.PProfilSus(), Rama.PProfilJos()})
        VerificaLimiteProfil({*profil, false, Rama.Width(), suprafata});
}

void TVerificaRezistenta::VerificaLimiteleBandourilor(TOchi& Ochi) {
    for (int index = 0; index < Ochi.NumarBandouri(); ++index) {
        const double lungime = Ochi.LungAproxBandou(index);
        // A bar of a shape brings its own direction and cutting angles. In a rectangular opening
        // the direction follows from the division: bars count as vertical unless it is
        // imORIZONTAL.
        if (const TImpartLat* bandou = Ochi.PImpartLatNereg(index)) {
            // The local copy must live until the check returns, since its address is passed on. It
            // supplies profile, direction and angles, while the length still comes from the index
            // of the bar.
            const TImpartLat taiat = BandouDeTaiat(Ochi, *bandou);
            VerificaLimiteProfil({taiat.Profil, taiat.PozitieProfilOV() == ppVERTICAL, lungime, 0,
                                  Ochi.GetOchiuri(index)->FFormaNereg->FLatura, &taiat});
        } else
            VerificaLimiteProfil({Ochi.GetProfilTeuri(index), Ochi.FImpartire != imORIZONTAL, lungime});
    }
}

// A limit of 0 is none.
void TVerificaRezistenta::VerificaLimiteProfil(const TProfilVerificat& Pr) {
    // A profile missing from the catalogue has no limits to be held against and gives no warning.
    // When it is found, cdsP stands on its row, from which all the limits below are read.
    if (!FProfile.Gaseste(Pr.Profil)) return;
    const TDataSet& limite = FProfile.cdsP;
    const auto avertizeaza = [&](const QString& mesaj, const QStringList& valori) {
        AdaugaAvertizare(Pr.Profil.Cod + u' ' + Pr.Profil.CulBaza.CategorieCuloare + u' ' + Pr.Profil.Denumire +
                         u": "_s + FormateazaMesaj(mesaj, valori));
    };

    const int lungimeMaxima = CitesteCampInt(limite, Pr.Vertical ? u"InaltimeMax"_s : u"LatimeMax"_s, 0);
    // The comparison is strict: with InaltimeMax at 2400, a vertical profile of 2400 passes and
    // one of 2450 gets a warning.
    if (lungimeMaxima > 0 && MaiMicRotunjit(-10, lungimeMaxima, Pr.Lungime))
        avertizeaza(Pr.Vertical ? FRS->rsInaltimeMaximaX : FRS->rsLatimeMaximaX, {QString::number(lungimeMaxima)});

    // Dividing bars arrive with an area of 0, so this limit never concerns them.
    const double suprafataMaxima = CitesteCampFloat(limite, u"SuprafataMaxMP"_s, 0);
    if (suprafataMaxima > 0 && MaiMicRotunjit(-10, suprafataMaxima, Pr.SuprafataMP))
        avertizeaza(FRS->rsSuprafataMaximaX, {FloatInText(suprafataMaxima, FormatSettings())});

    // Without a side there is neither a curve nor a slanted cut to test, so profiles of
    // rectangular windows stop here.
    if (!Pr.Latura) return;
    if (Pr.Latura->AreBolta())
        AdaugaAvertizare(FNVEng->VarDefO()->MesajCurburaMin(Pr.Latura, CitesteCampInt(limite, u"RazaCurburaMin"_s, 0)));

    const double unghiMinim = CitesteCampFloat(limite, u"UnghiDebitareMin"_s, 0);
    if (unghiMinim <= 0) return;
    // For a bar the side serves only the curvature test above; the angles must come from the bar,
    // which is cut differently from the side.
    const TUnghiuriDebBandou taiere = Pr.Bandou ? Pr.Bandou->UnghiuriDebitare()
                                                : TUnghiuriDebBandou{.Unghi1 = Pr.Latura->UnghiDebitareSt(true),
                                                                     .Unghi2 = Pr.Latura->UnghiDebitareDr(true)};
    // The angles are rounded to a tenth of a degree before the comparison, so the warning shows
    // the number that was tested. With a limit of 45, an end at 44.96 counts as 45.0 and passes,
    // while 44.94 counts as 44.9 and fails. Each end can give its own warning.
    for (const double unghi : {RoundTo(taiere.Unghi1, -1), RoundTo(taiere.Unghi2, -1)})
        if (unghi < unghiMinim)
            avertizeaza(FRS->rsUnghiDebitareMinim,
                        {FloatInText(unghiMinim, FormatSettings()), FormatFloat(u"0.0"_s, unghi, FormatSettings())});
}

// ---- Glass and hardware ----

void TVerificaRezistenta::VerificaDimTermopanFerUsa(TFereastraUsa& Fer) {
    for (TOchi* ochi : Fer.FOchiuri)
        if (ochi->EOchiCuGeamDimPeste0mm()) AdaugaAvertizare(ochi->VerificaDimensiunileTermopanului());
}

void TVerificaRezistenta::VerificaMesajeFeronerieFerUsa(TFereastraUsa& Fer) {
    for (const TOchi* ochi : Fer.FOchiuri) {
        if (!ochi->EOchiCuCcv()) continue;
        // Empty entries must be skipped here, because the text formatted around them would not be
        // empty and AdaugaAvertizare would let it through.
        for (const QString& mesaj : ListaDinText(ochi->FMesajeIntroducereSetFeronerie))
            if (!mesaj.isEmpty()) AdaugaAvertizare(FormateazaMesaj(FRS->rsMesajLaIntroducereaFeronerieiX, {mesaj}));
    }
}

void TVerificaRezistenta::VerificaLungimiTaiereFeronerieFerUsa(TFereastraUsa& Fer) {
    for (const TRama* rama : Fer.RameSort()) {
        // The hardware set hangs on the opening that holds the sash, so a frame without a parent
        // opening, or whose opening has no set, is passed over.
        TDataSet* set = rama->FParinteOchi ? rama->FParinteOchi->FcdsSetFer.get() : nullptr;
        if (!set) continue;
        const TField &cod = set->FieldByName(u"Cod"_s), &cantitate = set->FieldByName(u"Cantitate"_s);
        // Both legs are prepared once, before the loop; their fields then show the values of
        // whichever row is current.
        const TBratFeronerie brate[] = {{*set, 1}, {*set, 2}};
        for (set->First(); !set->Eof(); set->Next()) {
            // Rows without a positive quantity use no article, so their lengths do not matter.
            if (cantitate.AsFloat() <= 0) continue;
            for (const TBratFeronerie& brat : brate) {
                const std::optional<double> taiere = brat.LungimeTaiata();
                const double minim = brat.Minim.AsFloat();
                // A cut of 180 with a minimum of 200 gives a warning, a cut of 200 does not. A
                // minimum of 0 is no limit, and a leg that stays whole has nothing to compare.
                if (taiere && minim > 0 && minim > *taiere)
                    AdaugaAvertizare(FormateazaMesaj(FRS->rsLungTaiereXLaPiesaXMaiMicCaLungimeMinX,
                                                     {FloatInText(*taiere, FormatSettings()), cod.AsString(),
                                                      FloatInText(minim, FormatSettings())}));
            }
        }
    }
}
