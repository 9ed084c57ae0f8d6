// The model context: its start, the view and its colours, messages, the measuring line and the profile dialog.
#include "design/model/VariabileDefOchiuri.h"

#include "KSComponents/drawing/VCLCanvasEml.h"
#include "KSComponents/system/ProgressBar.h"
#include "KSComponents/text/Numere.h"
#include "KSComponents/text/StringTree.h"
#include "containers/BazaDateCDS.h"
#include "containers/NVTrsStringsV2.h"
#include "containers/SetariDateCDS.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/editing/changes/SchimbareCuloare.h"
#include "design/editing/changes/UndoRedo.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/model/panel/Panou.h"
#include "design/model/shape/Curbura.h"
#include "design/model/shape/Latura.h"
#include "design/model/window/FereastraUsa.h"
#include "design/orders/ComandaCFU.h"

namespace {

// The view stored as an ordinal wins if it is a valid member other than wsGlobalSettings.
// Otherwise the yes/no setting decides, and without that one the view is from inside. The result
// is thus a definite view, never wsGlobalSettings.
TTipViewSide VedereaDinSetari(const TSetariDateCDS& setari) {
    const auto vedere = MembruDinOrdinal<TTipViewSide>(setari.ReadValInt(u"MediuDeLucru"_s, u"TipVedereIntExt"_s, 0));
    if (vedere && *vedere != wsGlobalSettings) return *vedere;
    return setari.ReadValBool(u"MediuDeLucru"_s, u"cbxVedereDinInterior"_s, true) ? wsFromInside : wsFromOutside;
}

} // namespace

// Ignores an empty name and one already present in any mix of capitals; the spelling added first
// stays.
void TSelectedAcc::AddDrawTarget(const QString& AName) {
    if (!AName.isEmpty() && !HasDrawTarget(AName)) DrawTargets.append(AName);
}

bool TSelectedAcc::HasDrawTarget(const QString& AName) const {
    return DrawTargets.contains(AName, Qt::CaseInsensitive);
}

// Connects the undo hooks first, then loads what depends on the settings. If the settings are not
// initialised it stops there, and FTab stays null, which SchimbaProfil tests before it opens the
// dialog.
TVariabile_DefOchiuri::TVariabile_DefOchiuri(TNVEngine* NVEngine)
    : FNVEng(NVEngine), FRS(NVEngine->RS()), FVarNV(NVEngine->VarNV()), FFunctiiNV(NVEngine->FunctiiNV()) {
    // Each hook asks the engine for its undo object when called, so that object need not exist yet
    // during this constructor. The hooks capture this and must not be called after the context is
    // gone.
    UndoRedo_RetineFerUsaPentruUndo = [this](TFereastraUsa& ferUsa, const QString& obs) {
        FNVEng->UndoRedo()->RetineFerUsaPentruUndo(&ferUsa, obs);
    };
    UndoRedo_UndoFerUsa = [this](TComandaCFU& cfu, int pozitie) { FNVEng->UndoRedo()->UndoFerUsa(&cfu, pozitie); };
    UndoRedo_ClearRedo = [this] { FNVEng->UndoRedo()->ClearRedo(); };
    UndoRedo_SchimbaTextUltimulUndo = [this](const QString& obs) { FNVEng->UndoRedo()->SchimbaTextUltimulUndo(obs); };
    UndoRedo_StergeUltimaFerUsaUndo = [this] { FNVEng->UndoRedo()->StergeUltimaFerUsaUndo(); };

    if (!FVarNV->SetariDateInitializat()) return;
    // Goes through the setter so that swDesenVedereDinInterior is set along with the view.
    SetTipVedereIntExt(VedereaDinSetari(*FVarNV->SetariDate));
    loc_cdsSetSeriiPr_LuftSup = std::make_unique<TKSClientDataSet>();
    FTab = std::make_unique<TBazaDateCDS>(TTabeleBazaDate(), *FVarNV->FccDateCache);
    FTab->cdsValutaEx.SetIndexFieldNames(u"Ordine"_s);
}

// Defaulted here, where the included headers give the full types, such as TBazaDateCDS, that the
// owning pointers delete.
TVariabile_DefOchiuri::~TVariabile_DefOchiuri() = default;

// Each call makes a new bar. The context keeps no reference, so the bar lives as long as its
// callers hold it.
std::shared_ptr<IGenericProgressBar> TVariabile_DefOchiuri::GetGenericProgressBar() {
    return std::make_shared<TGenericProgressBar>();
}

// ---- The view and its colours ----

void TVariabile_DefOchiuri::SetTipVedereIntExt(TTipViewSide Value) {
    // The view and the flag derived from it must change together: the colours read only the flag,
    // the text test reads the view. A value other than the two inside views counts as outside.
    FTipVedereIntExt = Value;
    swDesenVedereDinInterior = Value == wsFromInside || Value == wsFromInside_DoorDIN;
}

// The wsFromInside_DoorDIN view shows the text even when the switch is off.
bool TVariabile_DefOchiuri::swDeseneazaTextVedereIntExt() const {
    return FTipVedereIntExt == wsFromInside_DoorDIN || FswDeseneazaTextVedereIntExt;
}

// The object's type picks which of the two settings changes; a null object changes neither. The
// switch for the section lines is set in each case.
void TVariabile_DefOchiuri::SeteazaDesenSectiuni(const TObjComanda* AObjCom, TShowCrossSection AValue,
                                                 bool ALiniiSectiuni) {
    if (dynamic_cast<const TFereastraUsa*>(AObjCom)) DesenSectiuni.PeFerUsa = AValue;
    if (dynamic_cast<const TPanou*>(AObjCom)) DesenSectiuni.PePanou = AValue;
    DesenSectiuni.LiniiSectiuni = ALiniiSectiuni;
}

// Moves each channel towards white by dividing its distance from 255. With Transparenta 4 a
// channel of 55 is 200 away, 200 / 4 = 50, and it becomes 205. Values of 1 or less leave the
// channels as they are, and the lower limit of 1 also prevents a division by zero.
TColor CuloarePala(TColor Color, int Transparenta) {
    // Negative values are system colours in the VCL, not three channels, so they pass unchanged.
    if (Color < 0) return Color;
    TColor pala = 0;
    for (int bit : {0, 8, 16}) pala |= (255 - (255 - (Color >> bit & 255)) / std::max(Transparenta, 1)) << bit;
    return pala;
}

TColor TVariabile_DefOchiuri::ColorTrs(TColor Color) const { return CuloarePala(Color, Transparenta); }
TColor TVariabile_DefOchiuri::ColorTrsProfil(const TProfil& Profil) const { return ColorTrs(CuloareProfil(Profil)); }

// Depends on the current view. Seen from outside, CulPlcExt takes precedence over CulAplExt when
// the profile has such a covering; seen from inside, that test plays no part.
TColor TVariabile_DefOchiuri::CuloareProfil(const TProfil& Profil) const {
    if (swDesenVedereDinInterior) return Profil.CulAplInt.RGB;
    return Profil.ArePlacareExt() ? Profil.CulPlcExt.RGB : Profil.CulAplExt.RGB;
}

// The contrast is taken to the full colour, before any paling by ColorTrs.
TColor TVariabile_DefOchiuri::CuloareOpusaProfil(const TProfil& Profil) const {
    return CuloareContrastRGB(CuloareProfil(Profil));
}

void TVariabile_DefOchiuri::DeseneazaCotaIntreDouaPuncte(TVCLCanvasEml& Suprafata, double DPI, double DepX, double DepY,
                                                         double ZoomX, double ZoomY, double FerWidth, TKSPointD P1,
                                                         TKSPointD P2) const {
    // Mirrors x within the window's width while still in model units, then scales and shifts.
    // Mirroring after the zoom would need the width in pixels.
    const auto inPixeli = [&](TKSPointD p) {
        return QPoint(RoundSigur(CotaVedereIntExt(FerWidth, p.X) * ZoomX + DepX), RoundSigur(p.Y * ZoomY + DepY));
    };
    Suprafata.FKSPen.SetStyle(psSolid);
    Suprafata.FKSPen.SetColor(clRed);
    Suprafata.FKSPen.SetWidth(1);
    Suprafata.Line(inPixeli(P1), inPixeli(P2));

    Suprafata.FKSPen.SetWidth(2);
    // Half of a 3 mm tick, turned from paper millimetres into pixels and then into model units. At
    // 254 DPI and a zoom of 0.5 it is 1.5 * 10 / 0.5 = 30 units, which inPixeli draws as 15
    // pixels. ZoomX must not be zero.
    const double jumatateLiniuta = 1.5 * (DPI / 25.4) / ZoomX;
    for (const auto& [capat, celalalt] : {std::pair(P1, P2), std::pair(P2, P1)}) {
        // A point on the line at half a tick from the end; turned by 90 degrees both ways about
        // that end, it gives the tips of a tick square to the line.
        const TKSPointD peLinie = PunctLaDistantaDeP1(capat, celalalt, jumatateLiniuta);
        Suprafata.Line(inPixeli(RotestePunctMinus90(capat, peLinie)), inPixeli(RotestePunctPlus90(capat, peLinie)));
    }
}

// ---- Messages ----

void TVariabile_DefOchiuri::AfiseazaMesaj(const QString& sMesaj) {
    // Both the switch and the node are needed for the tree; without either, the message is shown
    // directly instead of being lost.
    if (swFolosesteTreeView && NodTree_DefO)
        NodTree_DefO->AddChild(sMesaj);
    else
        FNVEng->ShowMessage(sMesaj);
}

void TVariabile_DefOchiuri::AfiseazaMesajWarn(const QString& sMesaj) {
    // Warnings have their own node, so they may go to the tree while ordinary messages are shown
    // directly, or the reverse.
    if (swFolosesteTreeView && NodTreeWarn_DefO)
        NodTreeWarn_DefO->AddChild(sMesaj);
    else
        FNVEng->ShowMessage(sMesaj);
}

// Returns an empty text for a straight side. A radius equal to the limit is accepted, but an
// accepted radius still goes through MesajCurburaImposibila, which may have a message of its own.
QString TVariabile_DefOchiuri::MesajCurburaMin(const TLatura* L, int RazaCurburaMin) const {
    if (!L->AreBolta()) return {};
    const int raza = RoundSigur(std::trunc(L->RazaCerc()));
    // Only a limit below 1 is replaced by a calculated one. A coefficient of 1 is left out because
    // the formula divides by CoefCurbura - 1.
    if (RazaCurburaMin < 1 && CoefCurbura != 1) {
        const double latime = L->FProfil.C_Total * (FFunctiiNV->RO_ProfilT(L->FProfil.TipProfil) ? 2 : 1);
        // With a coefficient of 4 and a width of 90 the limit is (2 - 1) * 90 / 3 = 30. A radius
        // of 29.8 is cut to 29 and refused, while 30.4 passes as 30.
        RazaCurburaMin = RoundSigur(std::trunc((CoefCurbura / 2 - 1) * latime / (CoefCurbura - 1)));
    }
    if (raza >= RazaCurburaMin) return MesajCurburaImposibila(*L, L->FProfil);
    return FormateazaMesaj(FRS->rsRazaDeCurburaPreaMicaXMinX, {QString::number(raza), QString::number(RazaCurburaMin)});
}

void TVariabile_DefOchiuri::AfiseazaMesajCurburaMin(const TLatura* L, int RazaCurburaMin) {
    const QString mesaj = MesajCurburaMin(L, RazaCurburaMin);
    if (!mesaj.isEmpty()) AfiseazaMesaj(mesaj);
}

// A nested change may have cleared the tree, and the node with it.
void TVariabile_DefOchiuri::AfiseazaSauStergeNodul(TStringTreeNode* Nod) {
    // Must precede any use of Nod, which may point to a deleted node. Nod is a copy of the
    // caller's pointer, so the caller must not use its own afterwards either.
    if (!FVarNV->Mesaje->HasNode(Nod, false)) return;
    if (!Nod->HasChildren())
        TStringTreeNode::DeleteAndNil(Nod);
    else if (FAfiseazaMesajeTree)
        FAfiseazaMesajeTree(false);
}

// ---- The profile dialog ----

bool TVariabile_DefOchiuri::SchimbaProfil(const TProfil& AProfil, TFereastraUsa& AFerUsa) {
    if (!GetFormSelectieSchimbareProfil || !FTab) return false;
    // Read before anything changes, because the undo finds the window by its order and position.
    TComandaCFU* comanda = AFerUsa.ParinteComanda();
    const int pozitie = AFerUsa.Pozitie();
    // The state is saved before the dialog opens, with an empty text. A cancel has to remove this
    // entry again; a confirmed choice gives it its text.
    UndoRedo_RetineFerUsaPentruUndo(AFerUsa, {});

    FTab->SeteazaSerie(AProfil.Serie);
    const auto dialog = GetFormSelectieSchimbareProfil();
    dialog->SeteazaTabele(FTab->cdsProfile, FTab->cdsCulori, FTab->cdsImbinariColt, FTab->cdsCuloriPlc,
                          FTab->cdsCuloriApl);
    dialog->SeteazaProfil(AProfil, AFerUsa);
    if (!dialog->Executa()) {
        UndoRedo_StergeUltimaFerUsaUndo();
        return false;
    }

    // A copy, so the choice no longer depends on the dialog.
    const TProfil ales = dialog->ProfilAles();
    UndoRedo_SchimbaTextUltimulUndo(AProfil.Cod + u"  "_s + AProfil.Denumire);
    FVarNV->Mesaje->Clear();
    // Collects the messages of this one change; AfiseazaSauStergeNodul later removes it if it
    // stayed without children.
    TStringTreeNode* nod = FVarNV->Mesaje->AddChild(u"-"_s);
    if (FNVEng->SchimbCul()->SchimbareProfilFerUsa(&AFerUsa, nod, &ales)) {
        if (FormProprietati_RefaceProprietatiFer) FormProprietati_RefaceProprietatiFer(false);
        if (DesenPaintBoxRefresh) DesenPaintBoxRefresh();
    } else {
        // A failed change may have altered part of the window, so the saved state is brought back.
        // Clearing the redo list must follow, or the failed change could be offered again.
        if (comanda) UndoRedo_UndoFerUsa(*comanda, pozitie);
        UndoRedo_ClearRedo();
    }
    // Comes last on both paths, when the node holds all that the change reported.
    AfiseazaSauStergeNodul(nod);
    return true;
}
