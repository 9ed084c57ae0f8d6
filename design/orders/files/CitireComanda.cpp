// The steps that reading an order has in both forms of its file.
#include "design/orders/files/CitireComanda.h"

#include "KSComponents/system/ProgressBar.h"
#include "containers/BazaDateCDS.h"
#include "containers/NVTrsStringsV2.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/panel/Panou.h"

namespace {

constexpr int BucatiMaxime = 1000000; // every piece needs an element code

// The catalogue of the model; null when there is none.
TBazaDateCDS* Catalog(const TComandaCFU& comanda) {
    return comanda.FNVEng->BazaDateDisponibila() ? comanda.FVarDefO->FTab.get() : nullptr;
}

template <class T>
void VerificaNumerotarea(std::vector<T*> pozitii, int prima) {
    if (int(pozitii.size()) > PozitieMaxima) FisierDeteriorat(u"prea multe poziții"_s);
    std::ranges::sort(pozitii, {}, &T::Pozitie);
    for (int i = 0; i < int(pozitii.size()); ++i)
        if (pozitii[i]->Pozitie() != prima + i) FisierDeteriorat(u"lipsește poziția %1"_s.arg(prima + i));
}

} // namespace

void FisierDeteriorat(const QString& motiv) {
    throw EFisierComandaDeteriorat(u"Fișierul comenzii este deteriorat: "_s + motiv);
}

bool FileReadContext::DoarMacheta() const {
    return FParametri.TipDeschidereCFU == tdcfuFormePredef && FComanda.FormePredefCaMacheta();
}

void FileReadContext::Incepe() {
    if (FProgres) {
        FProgres->SetStepPB(1);
        FProgres->SetTitlePB(FComanda.FRS->rsDeschideOferta);
        FProgres->ShowPB();
    }
    FComanda.FDataTabelOferta = FParametri.DataTabelO;
    FComanda.FDataTabelComenziEx = FParametri.DataTabelComEx;
    TBazaDateCDS* catalog = Catalog(FComanda);
    if (!catalog) return;
    FComanda.FFunctiiNV->cdsAdausuri_Open();
    FComanda.FFunctiiNV->cdsAdausuriMontaj_Open();
    catalog->RedeschideTabele(false, {tabSeriiProfile});
    FComanda.FNVEng->TabConsDeb()->RedeschideTabele(false, {tabTipuriUmplutura, tabArticoleFeronerie});
}

void FileReadContext::IncepeLista(const QString& fel, int numar) {
    if (!FProgres) return;
    FProgres->SetTitlePB(FComanda.FRS->rsDeschideOferta + u" - "_s + fel);
    FProgres->SetMaxPB(numar);
    FProgres->SetPositionPB(0);
}

// ---- Series ----

QString FileReadContext::Serie(const QString& stocata) {
    if (stocata.isEmpty()) return stocata;
    auto gasita = FSerii.constFind(stocata);
    if (gasita == FSerii.constEnd()) gasita = FSerii.insert(stocata, FComanda.SerieProfileRead(stocata));
    return *gasita;
}

bool FileReadContext::SeriaEsteInCatalog(const QString& serie) const {
    TBazaDateCDS* catalog = Catalog(FComanda);
    return !catalog || !catalog->cdsSeriiProfile.Active() || catalog->cdsSeriiProfile.Locate(u"DENUMIRE"_s, serie);
}

bool FileReadContext::VerificaSerieProfile(const QString& serie) {
    if (serie == FUltimaSerie) return true;
    if (!SeriaEsteInCatalog(serie)) {
        AnuntaSerieLipsa(serie);
        return false;
    }
    FUltimaSerie = serie;
    if (TBazaDateCDS* catalog = Catalog(FComanda)) {
        catalog->RedeschideTabele(false, {tabImbinariColt});
        catalog->cdsImbinariColt.SetIndexFieldNames(u"CodProfil1;CodProfil2;IDUnicImbinare"_s);
    }
    return true;
}

void FileReadContext::AnuntaSerieLipsa(const QString& serie) {
    const QString mesaj = MesajSerieLipsa(serie);
    if (FMesajEroare.split(u"\r\n"_s).contains(mesaj)) return;
    FMesajEroare += FMesajEroare.isEmpty() ? mesaj : u"\r\n"_s + mesaj;
}

QString FileReadContext::MesajSerieLipsa(const QString& serie) const {
    return FormateazaMesaj(FComanda.FRS->rsNuExistaSeriaDeProfile, {serie});
}

// ---- The order ----

void FileReadContext::Adauga(std::unique_ptr<TFereastraUsa> fereastra) {
    FComanda.FFerestreUsi.push_back(std::move(fereastra));
    if (FProgres) FProgres->StepItPB();
}

void FileReadContext::Adauga(std::unique_ptr<TPanou> panou) {
    FComanda.FPanouri.push_back(std::move(panou));
    if (FProgres) FProgres->StepItPB();
}

void FileReadContext::IncheiePozitiile(int ultimaPozitie) {
    if (ultimaPozitie != FComanda.NrPozitii())
        FisierDeteriorat(u"are %1 poziții în loc de %2"_s.arg(FComanda.NrPozitii()).arg(ultimaPozitie));
    VerificaNumerotarea(FComanda.ListaFerUsiSiPanouri(), 1);
    for (const auto& panou : FComanda.FPanouri) {
        VerificaNumerotarea(panou->ListaFerUsi(), panou->Pozitie() * FactorMembruPanou + 1);
        const bool bucatiPosibile = std::ranges::all_of(panou->FFerestreUsi, [&](const auto& membru) {
            return qint64(membru->NrBucati()) * panou->NrBucati() <= BucatiMaxime;
        });
        if (panou->NrBucati() < 0 || panou->NrBucati() > BucatiMaxime || !bucatiPosibile)
            FisierDeteriorat(u"panoul %1 are un număr imposibil de bucăți"_s.arg(panou->Pozitie()));
    }
    FComanda.FUltimaPozitie = ultimaPozitie;
}

void FileReadContext::PreiaFisierulSiDataTabelului() {
    if (!FParametri.Fisier.isEmpty()) FComanda.StocatComanda().FFisierComanda = FParametri.Fisier;
    if (FParametri.DataTabelO > TDateTime()) FComanda.FDataTabelOferta = FParametri.DataTabelO;
}

void FileReadContext::CompleteazaScurgerea() {
    const TPanou* panou = FComanda.Panouri(0);
    for (const TFereastraUsa* prima : {FComanda.FerestreUsi(0), panou ? panou->FereastraUsa(0) : nullptr}) {
        if (!FComanda.FTipScurgere.isEmpty() || !prima || prima->FSerieProfile != FComanda.FSerieProfile) continue;
        FComanda.FTipScurgere = prima->FTipScurgere;
        FComanda.FCodTipScurgere = prima->FCodTipScurgere;
    }
}

void FileReadContext::CalculeazaCodulLiber() {
    FComanda.FCodUnicElementLiber = FComanda.FFunctiiNV->CodUnicElement_CFU_Liber(FComanda).CodLiber;
}
