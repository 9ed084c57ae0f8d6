// A panel's construction, and how members and connecting profiles join and leave it.
#include "design/model/panel/Panou.h"

#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/text/Indici.h"
#include "KSComponents/text/Texte.h"
#include "design/calculation/consumption/TabeleConsum.h"
#include "design/definitions/parts/ProfilSupLatura.h"
#include "design/editing/changes/UndoRedo.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/accessories/ProfileSupPeLaturi.h"
#include "design/model/panel/AsezarePanou.h"
#include "design/model/window/Parcurgere.h"
#include "design/orders/ComandaCFU.h"
#include "platform/base/Check.h"

namespace {

// A member of another series than the order's takes that series' markups, unless it has its own.
void CautaAdausurileSeriei(TFereastraUsa& membru) {
    // The order is reached through the member, so Adopta must have run before this. Without an
    // order, or when the member has the order's series, its markups stay as they are. Markups of
    // blanks alone count as none of its own.
    const TComandaCFU* comanda = membru.ParinteComanda();
    if (!comanda || comanda->FSerieProfile == membru.FSerieProfile || !TrimText(membru.Adausuri()).isEmpty()) return;
    membru.Stocat().FAdausuri = membru.FFunctiiNV->CautaAdaus(comanda->FDenSetAdausuri, membru.FSerieProfile);
    membru.Stocat().FAdausuriMontaj =
        membru.FFunctiiNV->CautaAdausMontaj(comanda->FDenSetAdausuri, membru.FSerieProfile);
}

void MutaAccesoriile(TFereastraUsa& membru, TAccesorii& alePanoului) {
    // Takes the first accessory each round and deletes it only after it has been copied, so the
    // count falls until the loop ends and the accessories keep their order.
    while (membru.FAccesorii->Count() > 0) {
        alePanoului.AddSimple(membru.FAccesorii->GetAccesorii(0), false);
        TAccesoriu& mutat = alePanoului.FAccesorii.back();
        // The member must already carry its position in the panel, because from now on this number
        // alone ties the accessory to it. StergeAccesoriileMembrului finds the accessories by it.
        mutat.PozitieFerUsa = membru.Pozitie();
        mutat.ApartineDe = alePanoului.ApartineDe(alePanoului.HighIndex());
        membru.FAccesorii->Delete(0);
    }
    alePanoului.PostAddAll();
}

} // namespace

TPanou::TPanou(TNVEngine* Eng)
    : TCustomPanou(Eng), FVarDefO(Eng->VarDefO()), FVarNV(Eng->VarNV()), FFunctiiNV(Eng->FunctiiNV()), FRS(Eng->RS()),
      FDefRapoarte(Eng->DefRapoarte()) {
    FTip = u"Panou"_s;
    FAccesorii = std::make_unique<TAccesorii>(this, Eng);
    FPrSup = std::make_unique<TProfileSupPeLaturi>(this);
    Stocat().FPozitie = -1;
    Stocat().FswReConsum = true;
}

TPanou::TPanou(int Pozitie, int NrBucati, const QString& Serie, const QString& SubSerie, const TCuloareSimplu& Culoare,
               const QString& Destinatie, const QString& TipMontaj, const TTermopan& Termopan, TNVEngine* Eng)
    : TPanou(Eng) {
    CreazaFormaNeregMinima();
    FPrSup->CreazaProfileSupLatura();
    Stocat().FPozitie = Pozitie;
    Stocat().FNrBucati = NrBucati;
    Stocat().FAmplasare = Destinatie;
    Stocat().FTipMontaj = TipMontaj;
    FSerieProfile = Serie;
    FSubSerieProfile = SubSerie;
    FCuloare = Culoare;
    FTermopanImplicit = Termopan;
    // Member numbers continue from here: for position 3 the counter starts at 3000, and the first
    // member becomes 3001.
    FUltimaPozitie = Pozitie * FactorMembruPanou;
    FUltimulIDUnicProfil = FVarDefO->UltimulIDUnicProfilInainteDeRecreare;
    MarcheazaSchimbat();
}

TPanou::~TPanou() = default;

void TPanou::CreazaFormaNeregMinima() { FFormaNereg = FFunctiiNV->CreareFormaNereg({0, 0, 2, 0, 2, 2, 0, 2}); }

void TPanou::MarcheazaComandaSchimbata() {
    // A panel outside an order only marks itself. Inside one, all the order's elements are flagged
    // for a new consumption calculation, not just this panel.
    MarcheazaSchimbat();
    if (ParinteComanda()) ParinteComanda()->SeteazaSwReconsumLaToateElementele();
}

// ---- Members ----

TFereastraUsa* TPanou::FereastraUsa(int Index) const { return ElementulSauNimic(FFerestreUsi, Index); }
// An unknown position gives index -1, which FereastraUsa turns into null.
TFereastraUsa* TPanou::GetFereastraUsaDupaPozitie(int Poz) const {
    return FereastraUsa(IndexFereastraDupaPozitie(Poz));
}

int TPanou::IndexFereastraDupaPozitie(int Poz) const { return IndexIn(FFerestreUsi, Poz, &TFereastraUsa::Pozitie); }

std::vector<TFereastraUsa*> TPanou::ListaFerUsi() const {
    std::vector<TFereastraUsa*> membri;
    for (const auto& membru : FFerestreUsi) membri.push_back(membru.get());
    return membri;
}

void TPanou::Adopta(TFereastraUsa& FerUsa, int Poz) {
    // Whatever reads the member's order or its position in the panel has to wait for this: the
    // markup lookup needs the first, moving the accessories the second.
    FerUsa.Stocat().FPozitie = Poz;
    FerUsa.SetParinteComanda(ParinteCustomComanda());
    FerUsa.FParintePanou = this;
}

// One of its methods may still be running: the order keeps it until that has returned.
void TPanou::Retrage(std::unique_ptr<TFereastraUsa> FerUsa) {
    // The panel is told to forget the glazing bars of these openings before the member leaves it.
    // Without an order nobody takes the member over, and it is destroyed together with the
    // parameter.
    for (const TOchi* ochi : FerUsa->FOchiuri) UitaSprosurile(ochi);
    if (ParinteComanda()) ParinteComanda()->Retrage(std::move(FerUsa));
}

int TPanou::AdaugaFerUsa(TDateFerUsa Date, std::unique_ptr<TFormaNereg> FormaN) {
    NV_CHECK(FormaN);
    MarcheazaComandaSchimbata();
    // The same number that Adopta gives below. The counter itself goes up only after the member
    // has been built, so a constructor that throws uses up no position and leaves no gap.
    Date.Pozitie = FUltimaPozitie + 1;
    // Read here because FormaN is moved into the member in the next statement and is null
    // afterwards.
    Date.Culoare = CuloareSimpluDinProfil(FormaN->FLatura->FProfil);
    TFereastraUsa& membru =
        *FFerestreUsi.emplace_back(std::make_unique<TFereastraUsa>(Date, std::move(FormaN), FNVEng));
    Adopta(membru, ++FUltimaPozitie);

    if (membru.FSerieProfile != FSerieProfile) CautaAdausurileSeriei(membru);
    if (TComandaCFU* comanda = ParinteComanda()) {
        comanda->AdaugaImagineTermopan(Date.Termopan.Denumire);
        comanda->IntroduceSerieIn_cdsSetariSeriiLoc(Date.SerieProfile, Date.SubSerieProfile);
    }
    return FUltimaPozitie;
}

bool TPanou::AdaugaFereastraUsa(std::unique_ptr<TFereastraUsa> FerUsa) {
    if (!FerUsa) return false;
    MarcheazaComandaSchimbata();
    TFereastraUsa& membru = *FFerestreUsi.emplace_back(std::move(FerUsa));
    // Comes before the markup lookup and the moving of accessories, which read the order and the
    // position set here.
    Adopta(membru, ++FUltimaPozitie);
    membru.Stocat().FAmplasare = Amplasare();
    membru.Stocat().FEtaj = Etaj();
    membru.Stocat().FApartament = Apartament();
    // The member takes over the panel's location, floor and apartment, but its own mounting type
    // is emptied.
    membru.Stocat().FTipMontaj.clear();
    membru.SetCodObj(CodObj());
    CautaAdausurileSeriei(membru);
    MutaAccesoriile(membru, *FAccesorii);

    if (TComandaCFU* comanda = ParinteComanda())
        for (TOchi* ochi : membru.FOchiuri) comanda->AdaugaImagineTermopan(ochi->DenTermopan());
    return true;
}

void TPanou::SetFereastraUsaDupaPozitie(int Poz, std::unique_ptr<TFereastraUsa> Value) {
    if (!Value) return;
    MarcheazaSchimbat();
    const int index = IndexFereastraDupaPozitie(Poz);
    if (index < 0) return;
    // Must be made while the old member is still in its place, since Urmeaza compares with the
    // sizes recorded here.
    const TAsezarePanou asezare(this);
    TFereastraUsa& noua = *Value;
    // Compared before the exchange, while the old member is still at this index.
    const bool altaCuloare = FFerestreUsi[size_t(index)]->FCuloare != noua.FCuloare;
    Adopta(noua, Poz);
    // The new member enters the slot in the same step in which the old one is taken out, so the
    // list never holds a null while the old one is being retired.
    Retrage(std::exchange(FFerestreUsi[size_t(index)], std::move(Value)));
    asezare.Urmeaza(this);
    noua.RefaceDimensiuniAccesorii();
    if (!altaCuloare) return;
    // The replacement stands even when this fails; the user only gets the message.
    try {
        noua.RefaceCuloriAccesorii();
    } catch (const EDoNotSendException& e) { // there is no accessory of that colour
        FNVEng->ShowMessage(e.Message());
    }
}

bool TPanou::StergeFereastraSelectata() {
    MarcheazaSchimbat();
    return StergeFereastra(PozFereastraUsaSel());
}

bool TPanou::StergeFereastra(int Poz) {
    const int index = IndexFereastraDupaPozitie(Poz);
    if (index < 0) return false;
    MarcheazaComandaSchimbata();
    // Taken out of the list first, so that the panel no longer lists the member when it is
    // retired.
    std::unique_ptr<TFereastraUsa> stearsa = std::move(FFerestreUsi[size_t(index)]);
    FFerestreUsi.erase(FFerestreUsi.begin() + index);
    Retrage(std::move(stearsa));
    FNVEng->UndoRedo()->UitaPozitiile(ParinteComanda(), Poz);
    if (TComandaCFU* comanda = ParinteComanda()) {
        StergeConsumMembru(*comanda, Poz);
        // Goes upwards, so each number is free before the next one moves into it. With members up
        // to 3004 and 3002 deleted, 3003 becomes 3002 and then 3004 becomes 3003. It needs the old
        // last position, hence the counter drops only afterwards.
        for (int urmator = Poz + 1; urmator <= FUltimaPozitie; ++urmator)
            TComandaCFU::ModificaPozitieInConsum(*comanda->FConsumElement, urmator, urmator - 1);
    }
    --FUltimaPozitie;
    FStare.FPozFereastraUsaSel = -1;
    FFerUsiSel.clear();
    // The comparison counts as 1 or 0: after 3002 goes, 3001 stays and 3003 becomes 3002.
    for (const auto& membru : FFerestreUsi) membru->Stocat().FPozitie -= membru->Pozitie() > Poz;

    // Connecting and additional profiles refer to a member by its index in the list, accessories
    // by its position, so each call gets its own kind of number.
    StergeLegaturileMembrului(index);
    StergeAccesoriileMembrului(Poz);
    StergeProfileSupDacaPanouGol();
    return true;
}

// An additional profile of the panel stays when the window with which it is delivered goes.
void TPanou::StergeLegaturileMembrului(int IndexMembru) {
    // With member 1 deleted, index 0 stays, 1 becomes -1, meaning no window, and 2 becomes 1.
    for (TProfilSupLatura* adaus : FPrSup->ProfileSupLaturi())
        if (int& index = adaus->FIndexFerPtLivrare; index >= IndexMembru) index = index == IndexMembru ? -1 : index - 1;
    // Runs backwards because a deletion shifts the later profiles down. After it the reference is
    // dead, so the index is adjusted only in the other branch.
    for (int i = NrProfileLegatura() - 1; i >= 0; --i) {
        TProfilLegatura& legatura = *GetProfileLegatura(i);
        if (legatura.LivrarePeFer() && legatura.IndexFerPtLivrare() == IndexMembru)
            StergeProfilLegatura(i);
        else if (legatura.IndexFerPtLivrare() > IndexMembru)
            legatura.SetIndexFerPtLivrare(legatura.IndexFerPtLivrare() - 1);
    }
}

void TPanou::StergeAccesoriileMembrului(int Poz) {
    // Backwards for the same reason. The remaining accessories then follow their members' new
    // numbers.
    for (int i = FAccesorii->HighIndex(); i >= 0; --i)
        if (FAccesorii->PAccesoriu(i)->PozitieFerUsa == Poz) FAccesorii->Delete(i);
    for (TAccesoriu& accesoriu : FAccesorii->FAccesorii) accesoriu.PozitieFerUsa -= accesoriu.PozitieFerUsa > Poz;
    FAccesorii->ActualizeazaPozitieFerUsa();
}

// ---- Connecting profiles ----

TProfilLegatura* TPanou::GetProfileLegatura(int Index) const { return ElementulSauNimic(FProfileLegatura, Index); }

TProfilLegatura* TPanou::ProfilLegaturaDupaID(int ID) const {
    for (const auto& legatura : FProfileLegatura)
        if (legatura->Profil().IDUnicProfil == ID) return legatura.get();
    return nullptr;
}

TProfilLegatura* TPanou::AdaugaProfilLegatura(double Lungime, TPozitieProfil Pozitie, const TProfil& Profil) {
    auto noua = std::make_unique<TProfilLegatura>(Lungime, Profil.C_Int, Pozitie, Profil, FNVEng);
    TProfilLegatura* legatura = FProfileLegatura.emplace_back(std::move(noua)).get();
    legatura->SetParintePanou(this);

    TProfil& profil = *legatura->PProfil();
    // Fresh numbers, unless a rebuild asks to keep them and the profile already has one of at
    // least 1.
    if (!FVarDefO->swPastreazaIDUnicProfilLaRecreare || profil.IDUnicProfil < 1) {
        profil.IDUnicProfil = GenereazaIDUnicProfil(1);
        profil.IDUnicProfilOtel = GenereazaIDUnicProfil(10);
        profil.IDUnicProfilFunctii = GenereazaIDUnicProfil(50);
    }
    profil.IDUnicProfilBagheta = profil.IDUnicProfilBaghetaSup = profil.IDUnicProfilBaghetaSupExt = 0;

    // Clears the other selections too, so the new profile can be selected only after it. The order
    // is told last, because PozProfilLegSel looks at that selection.
    DeselecteazaFereastraUsa();
    FProfilLegaturaSel = legatura;
    if (ParinteComanda()) ParinteComanda()->SetPozObjSelUnic(PozProfilLegSel());
    return legatura;
}

void TPanou::StergeProfilLegatura(int Index) {
    const TProfilLegatura* legatura = GetProfileLegatura(Index);
    if (!legatura) return;
    MarcheazaComandaSchimbata();
    // Both selections hold plain pointers and must drop this one before the erase destroys the
    // profile. Pointers to the other profiles stay valid, as only their owners move within the
    // list.
    if (FProfilLegaturaSel == legatura) FProfilLegaturaSel = nullptr;
    std::erase(FProfileLegSel, legatura);
    FProfileLegatura.erase(FProfileLegatura.begin() + Index);
    StergeProfileSupDacaPanouGol();
}

void TPanou::StergeProfilLegaturaSelectat() {
    MarcheazaSchimbat();
    // With nothing selected the index is -1, and nothing gets deleted.
    StergeProfilLegatura(IndexProfilLegaturaSel());
}

void TPanou::StergeProfileSupDacaPanouGol() {
    // One member or one connecting profile left is enough to keep the additional profiles.
    if (!FFerestreUsi.empty() || !FProfileLegatura.empty()) return;
    for (const TLatura* latura : Laturile(FFormaNereg.get()))
        if (latura->FProfileSupLatura) latura->FProfileSupLatura->DeleteAll();
}
