// The life of an opening, and the properties whose writing marks its window as changed.
#include "design/model/opening/Ochi.h"

#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/text/FaraRepetare.h"
#include "KSComponents/text/ListeTexte.h"
#include "design/model/opening/IntroduceSetFeronerie.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/shape/Sprosuri.h"
#include "design/model/window/FereastraUsa.h"
#include "platform/base/Check.h"

#include <algorithm>

namespace {

// Returns an empty list that compares by character codes.
const TStringList& ListaExacta() {
    // Built once, at the first call; the constructor initialises the lists of each opening from
    // it.
    static const TStringList lista = ListaDinText({});
    return lista;
}

} // namespace

// The helper is given "this" before the opening is complete, which is fine as long as its
// constructor only stores the pointer.
TOchi::TOchi(TNVEngine* NVEngine)
    : TReferinteMotor(NVEngine), FOptionaleFer(ListaExacta()),
      FIntrodSetFero(std::make_unique<TIntroduceSetFeronerie>(this)),
      FMsgBlockSave_IntroducereSetFeronerie(ListaExacta()), FMsgBlockReports_IntroducereSetFeronerie(ListaExacta()),
      FMsgReports_IntroducereSetFeronerie(ListaExacta()) {}

// REQUIRES a window: its engine is read before anything else is set. The two constructors below
// build on this one.
TOchi::TOchi(int NrOchi, TOchi* ParinteO, TRama* ParinteR, TFereastraUsa* ParinteF, const QString& TipSG,
             const TTermopan& ATermopan)
    : TOchi(ParinteF->FNVEng) {
    FNrOchi = NrOchi;
    FParinteOchi = ParinteO;
    FParinteRama = ParinteR;
    FParinteFereastraUsa = ParinteF;
    FTipSipciSiGarnituri = TipSG;
    FTermopan = ATermopan;
}

// For an opening described by a box and the profiles on its four sides, without a shape of its
// own.
TOchi::TOchi(int NrOchi, double CoordX, double CoordY, double dimX, double dimY, TOchi* ParinteO, TRama* ParinteR,
             TFereastraUsa* ParinteF, const TProfil& ProfilSt, const TProfil& ProfilSus, const TProfil& ProfilDr,
             const TProfil& ProfilJos, const QString& TipSG, const TTermopan& ATermopan)
    : TOchi(NrOchi, ParinteO, ParinteR, ParinteF, TipSG, ATermopan) {
    FLeft = CoordX;
    FTop = CoordY;
    FWidth = dimX;
    FHeight = dimY;
    FProfilSt = ProfilSt;
    FProfilSus = ProfilSus;
    FProfilDr = ProfilDr;
    FProfilJos = ProfilJos;
}

TOchi::TOchi(int NrOchi, TOchi* ParinteO, TRama* ParinteR, TFereastraUsa* ParinteF, const QString& TipSG,
             const TTermopan& ATermopan, std::unique_ptr<TFormaNereg> FormaN)
    : TOchi(NrOchi, ParinteO, ParinteR, ParinteF, TipSG, ATermopan) {
    // Checked before the move, since the shape is used right after it. The opening takes
    // ownership, and the shape is told its new parent before it is measured.
    NV_CHECK(FormaN);
    FFormaNereg = std::move(FormaN);
    FFormaNereg->SetParinteOchi(this);
    // Width and height come from the shape, measured on the line cp0, so the caller does not give
    // them.
    const TKSPointD marime = FFormaNereg->DeterminaDimensiuni(cp0);
    FWidth = marime.X;
    FHeight = marime.Y;
}

std::unique_ptr<TOchi> TOchi::CreateEmpty(TNVEngine* NVEngine) {
    std::unique_ptr<TOchi> ochi(new TOchi(NVEngine));
    // Such an opening is given neither a window nor a number. The setters that only mark and store
    // can be used on it, but those for the number need a window.
    ochi->FActiv = false;
    return ochi;
}

// The children and the sash point at sides of this opening's shape, so they go first.
TOchi::~TOchi() {
    // Done by hand because members are otherwise destroyed in the reverse order of their
    // declaration, and this rule would then hang on how the header lists them.
    FOchiuri.clear();
    FRama.reset();
}

void GenereazaIDuriProfil(TProfil& Profil, TObjComanda& Fereastra, bool PastreazaExistente) {
    // Only the first ID is tested: if it is positive, all six stay as they are. Without
    // PastreazaExistente the profile gets new ones in any case, as a copy needs that must not
    // share them with its source.
    if (PastreazaExistente && Profil.IDUnicProfil > 0) return;
    Profil.IDUnicProfil = Fereastra.GenereazaIDUnicProfil(1);
    Profil.IDUnicProfilOtel = Fereastra.GenereazaIDUnicProfil(10);
    Profil.IDUnicProfilFunctii = Fereastra.GenereazaIDUnicProfil(50);
    Profil.IDUnicProfilBagheta = Fereastra.GenereazaIDUnicProfil(1);
    Profil.IDUnicProfilBaghetaSup = Fereastra.GenereazaIDUnicProfil(1);
    Profil.IDUnicProfilBaghetaSupExt = Fereastra.GenereazaIDUnicProfil(1);
}

// ---- Properties ----

void TOchi::MarcheazaModificat() {
    // An opening without a window has nothing to mark, so its properties can still be written.
    if (FParinteFereastraUsa) FParinteFereastraUsa->SetswModificat(true);
}

void TOchi::MarcheazaReConsum() {
    if (FParinteFereastraUsa) FParinteFereastraUsa->SetModificatSiReConsum();
}

// Does nothing, and reports nothing, when an opening of the window already has that number.
void TOchi::SetNrOchi(int Value) {
    if (!FParinteFereastraUsa->GetOchiDupaNr(Value)) SeteazaFortatNrOchi(Value);
}

// Does not check whether the number is taken. The window's last number only rises: with 7 as the
// last, setting 3 leaves 7, and setting 9 makes it 9.
void TOchi::SeteazaFortatNrOchi(int Value) {
    FNrOchi = Value;
    FParinteFereastraUsa->FNrUltimuluiOchi = std::max(FParinteFereastraUsa->FNrUltimuluiOchi, Value);
}

// Marks the window even if the value stays the same, as do the other setters here except SetActiv.
void TOchi::SetFixHeight(bool Value) {
    MarcheazaModificat();
    FFixHeight = Value;
}

void TOchi::SetDifC_Geam(double Value) {
    MarcheazaModificat();
    FDifC_Geam = Value;
}

void TOchi::SetAuFostSchimbariManualeInCdsSetFer(bool Value) {
    MarcheazaModificat();
    FAuFostSchimbariManualeInCdsSetFer = Value;
}

void TOchi::SetGrupaFeronerie(const QString& Value) {
    MarcheazaModificat();
    FGrupaFeronerie = Value;
}

void TOchi::SetFerAreManer(bool Value) {
    MarcheazaModificat();
    FFerAreManer = Value;
}

// Changes this one field of the glass; its other data stay, so the caller must keep them in
// agreement.
void TOchi::SetGramajTermopan(int Value) {
    MarcheazaModificat();
    FTermopan.Gramaj = Value;
}

void TOchi::SetGrosimeTermopan(int Value) {
    MarcheazaModificat();
    FTermopan.Grosime = Value;
}

void TOchi::SetActiv(bool Value) {
    // Compared before the assignment, as the old value is needed. Writing the same state again
    // does not ask for a new consumption run.
    if (FActiv != Value) MarcheazaReConsum();
    FActiv = Value;
}

void TOchi::SetDeschidereInterior(bool Value) {
    // Asks for a new consumption run even when the direction stays the same.
    MarcheazaReConsum();
    FDeschidereInterior = Value;
}

// A text that is already in the list is not added again, so a second try at placing the set does
// not repeat its messages. The two methods below do the same for their own lists.
void TOchi::MsgBlockSave_IntroducereSetFeronerie_Add(const QString& sMesaj) {
    AdaugaDacaLipseste(FMsgBlockSave_IntroducereSetFeronerie, sMesaj);
}

void TOchi::MsgBlockReports_IntroducereSetFeronerie_Add(const QString& sMesaj) {
    AdaugaDacaLipseste(FMsgBlockReports_IntroducereSetFeronerie, sMesaj);
}

void TOchi::MsgReports_IntroducereSetFeronerie_Add(const QString& sMesaj) {
    AdaugaDacaLipseste(FMsgReports_IntroducereSetFeronerie, sMesaj);
}
