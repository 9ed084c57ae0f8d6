// The machine's settings read from their row; versions and messages of the engine.
#include "design/definitions/engine/Variabile_NV.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/drawing/KSGraphicsGlobal.h"
#include "KSComponents/text/ListeTexte.h"
#include "KSComponents/text/StringTree.h"
#include "containers/FolderCache.h"
#include "containers/SetariDateCDS.h"
#include "platform/base/Exception.h"
#include "platform/base/NVLog.h"

namespace {

// Fills the fields of the current machine from a settings row, by tables that pair a column name
// with a pointer to a member, one table for each kind of value. Set_SetariCNC_Sudura resets the
// welding part and then runs through the tables, which differ in what a missing column leaves
// behind. The rest looks after the engine's messages and the catalogue's versions, and answers
// with defaults while cache or settings are null.
template <class C, class T>
struct TCampSetari {
    const char* Nume;
    T C::*Valoare;
};
template <class T>
using TCampSudura = TCampSetari<TSetariSuduraBandouri, T>;

// One token gives both the column name and the member: SUDURA(NrCapete_SuduraX) becomes the text
// "NrCapete_SuduraX" and a pointer to that field. Renaming a field thus also changes the column
// that is read.
#define CAMP(Clasa, Nume)                                                                                              \
    { #Nume, &Clasa::Nume }
#define SUDURA(Nume) CAMP(TSetariSuduraBandouri, Nume)
#define SERTAR(Nume) CAMP(TVariabile_NV_Baza, Nume)

constexpr TCampSudura<int> Numere[] = {SUDURA(Domeniu1X_Sudura), SUDURA(Domeniu2X_Sudura), SUDURA(Domeniu1Y_Sudura),
                                       SUDURA(Domeniu2Y_Sudura), SUDURA(NrCapete_SuduraX)};
constexpr TCampSudura<bool> Comutatoare[] = {SUDURA(DoarBndV_SuduraX),
                                             SUDURA(DoarBndToc_SuduraX),
                                             SUDURA(DoarBndCuWeld_SuduraX),
                                             SUDURA(ToateBndSauNu_SuduraX),
                                             SUDURA(ToateBndAceeasiDirSauNu_SuduraX),
                                             SUDURA(ToateBndSudAceeasiDirSauNu_SuduraX),
                                             SUDURA(ToateBndSauNuCcvImpreunaSiTocSeparat_SuduraX),
                                             SUDURA(BndSiDoarPeOParte_SuduraX),
                                             SUDURA(NuBndDinUsa_SuduraX)};
constexpr TCampSudura<QVariant> Limite[] = {SUDURA(DimRamaMin_SuduraX),       SUDURA(DimRamaMax_SuduraX),
                                            SUDURA(DimRamaMaxOriz_SuduraX),   SUDURA(DimRamaMaxLatInalt_SuduraX),
                                            SUDURA(DimMinAxAxTocBnd_SuduraX), SUDURA(DimMinAxAxBndBnd_SuduraX)};
constexpr TCampSudura<QStringList> Liste[] = {SUDURA(PerechiBndToc_SuduraX), SUDURA(DeschideriExSuduraBnd_SuduraX)};
constexpr TCampSetari<TVariabile_NV_Baza, bool> ReguliSertare[] = {
    SERTAR(SertarBandouPerRama),          SERTAR(SertarBandouDeLaRamaInCareEste),
    SERTAR(SertarStulpDupaCcvInactiva),   SERTAR(SertarPrSupSeparatDeToc),
    SERTAR(SertarToc_PrimeleCeleFaraCcv), SERTAR(SertarTocSiCcv_DupaRastelLivrare),
    SERTAR(SertarTocSiCcv_DupaTipImbColt)};

} // namespace

void TVariabile_NV_Baza::Reset_SetariCNC_Sudura() {
    // Assigns a fresh object to the base part alone, so the initializers in the header are the
    // defaults and the members of the derived class keep their values.
    static_cast<TSetariSuduraBandouri&>(*this) = TSetariSuduraBandouri();
}

void TVariabile_NV_Baza::Set_SetariCNC_Sudura(const TDataSet* setari) {
    // Comes first, so that a column missing from this row cannot leave the value of the machine
    // before it.
    Reset_SetariCNC_Sudura();
    if (!setari || setari->IsEmpty()) {
        // The reset does not reach the drawer rules, so they are cleared here.
        for (const auto& c : ReguliSertare) this->*c.Valoare = false;
        return;
    }
    // The present value is the fallback, and after the reset that is the default: without its
    // column NrCapete_SuduraX stays 4.
    for (const auto& c : Numere) this->*c.Valoare = CitesteCampInt(*setari, c.Nume, this->*c.Valoare);
    for (const auto& c : Comutatoare) this->*c.Valoare = CitesteCampBool(*setari, c.Nume, false);
    for (const auto& c : Liste) this->*c.Valoare = RanduriInListaStringuri(CitesteCampText(*setari, c.Nume));
    // Kept as variants, not turned into numbers, because null means no rule while 0 would be a
    // limit.
    for (const auto& c : Limite)
        if (const TField* camp = setari->FindField(c.Nume)) this->*c.Valoare = camp->Value();
    for (const auto& c : ReguliSertare) this->*c.Valoare = CitesteCampBool(*setari, c.Nume, this->*c.Valoare);
}

bool TVariabile_NV_Baza::PerechiBndToc_SuduraX_InLista(const QString& codBandou, const QString& codToc) const {
    return std::any_of(PerechiBndToc_SuduraX.begin(), PerechiBndToc_SuduraX.end(), [&](const QString& pereche) {
        // A line counts only with exactly two parts: "B1, T1" matches B1 with T1 after trimming,
        // "B1,T1,X" matches nothing. Order and letter case matter. An empty list gives false here,
        // so a caller for whom no list means all pairs must test that first.
        const QStringList coduri = pereche.split(u',');
        return coduri.size() == 2 && coduri[0].trimmed() == codBandou && coduri[1].trimmed() == codToc;
    });
}

// The message trees and the graphics exist from here on, which lets ClearMesaje and MesajeCount
// use them untested.
TVariabile_NV::TVariabile_NV()
    : Mesaje(std::make_unique<TStringTree>()), MesajeWarn(std::make_unique<TStringTree>()),
      FKSGraphicsGlobal(std::make_unique<TKSGraphicsGlobal>()), AFormatSettings(FormatSettings()) {}

// Defined here because the header only forward-declares the types that the unique_ptr members
// delete.
TVariabile_NV::~TVariabile_NV() = default;

bool TVariabile_NV::SetariDateInitializat() const { return SetariDate && SetariDate->FswInitializat; }

void TVariabile_NV::ClearMesaje() {
    Mesaje->Clear();
    MesajeWarn->Clear();
}

int TVariabile_NV::MesajeCount() const { return Mesaje->Count() + MesajeWarn->Count(); }

int TVariabile_NV::GetVersiuneNVInBD() {
    if (!FccDateCache) return 0;
    // An Exception while opening or reading ends as a log line and 0, so the caller cannot tell it
    // from a missing cache by the result.
    try {
        TKSClientDataSet versiune;
        FccDateCache->OpenTable(versiune, u"NV_Ver.cds"_s);
        return CitesteCampInt(versiune, u"Ver"_s, 0);
    } catch (const Exception& e) {
        TNVLog::ScrieInLog(e.Message());
        return 0;
    }
}

// The last version of the technical tables that had to be upgraded, and the one that this program writes.
static constexpr int VersiuneTehnicaVeche = 17055, VersiuneTehnica = 17056;
static const QString CategorieVersiune = u"DBVer"_s, DenumireVersiune = u"Value"_s;

int TVariabile_NV::TechnicalDBVersionFromDB() const {
    return SetariDate ? SetariDate->ReadValInt(CategorieVersiune, DenumireVersiune) : 0;
}

bool TVariabile_NV::TechnicalDBVersionOK() const {
    // 17055 and below fail, 17056 and above pass; a version that was not set reads as 0 and fails
    // too.
    return !SetariDate || TechnicalDBVersionFromDB() > VersiuneTehnicaVeche;
}

void TVariabile_NV::SetTechnicalDBVersion() {
    if (!SetariDate) return;
    SetariDate->WriteValInt(CategorieVersiune, DenumireVersiune, VersiuneTehnica);
    SetariDate->SalveazaSetari();
}
