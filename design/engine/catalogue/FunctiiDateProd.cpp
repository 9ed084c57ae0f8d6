// The start of a container's catalogue: finding and checking its archive, reading its settings and passwords.
#include "design/engine/catalogue/FunctiiDateProd.h"

#include "KSComponents/system/GestiuneContainere.h"
#include "KSComponents/text/IDUnic.h"
#include "containers/FolderCache.h"
#include "containers/NVTrsStringsV2.h"
#include "containers/SetariDateCDS.h"
#include "design/definitions/engine/FunctiiNVBaza.h"
#include "design/definitions/engine/LegaturiProces.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/definitions/engine/VersiuneProgram.h"
#include "design/engine/NVEngine.h"

#include <QRandomGenerator>

namespace {

const QString Intrare = u"Intrare"_s, Export = u"Export"_s, CFU = u"CFU"_s;

// Readers tell an enciphered order file by its first two bytes, which are "PK" enciphered with the first two of these.
const QString PrefixParolaCFU = u"~`#1"_s;

QString ParolaAleatorie(int lungimeMin, int lungimeMax) {
    return TextAleatoriu(QRandomGenerator::system()->bounded(lungimeMin, lungimeMax + 1));
}

} // namespace

TFunctiiDateProd::TFunctiiDateProd(TNVEngine* engine, IGenericGestiuneContainere* gestContainere)
    : FNVEng(engine), FRS(engine->RS()), FVarNV(engine->VarNV()), FGestContainere(gestContainere) {
    if (!VerificaBazaDeDateDisponibila()) return;
    FVerNilvoInBD = FVarNV->GetVersiuneNVInBD();
    CitesteSetariSiParole();
    ActualizeazaTabelele(RaporteazaProgres, AscundeProgres);
    if (FswBazaDateDisponibila) ActualizeazaTermopaneDealer();
}

TFunctiiDateProd::~TFunctiiDateProd() = default;

TFolderCache& TFunctiiDateProd::Cache() const {
    if (!FVarNV->FccDateCache) throw EDoNotSendException(u"The engine was started without a data container"_s);
    return *FVarNV->FccDateCache;
}

bool TFunctiiDateProd::VerificaBazaDeDateDisponibila() {
    const TFolderCache* cache = FVarNV->FccDateCache.get();
    if (cache && !cache->ArhivaNV_Active()) DeschideArhiva();
    FswBazaDateDisponibila = cache && cache->ArhivaNV_Active();
    return FswBazaDateDisponibila;
}

void TFunctiiDateProd::DeschideArhiva() {
    if (FGestContainere) FGestContainere->PregatesteContainer(FVarNV->sDatePath, FVarNV->Path.sNumeContainerDate());
    const QString arhiva = NumeFisierBazaDateCurenta(FVarNV->sDatePath);
    if (arhiva.isEmpty()) {
        FswBazaDeDateBlocata = false;
        return;
    }
    const QString eroare = Cache().SetArhivaNVFile(arhiva, quint8(VersiuneProgram().Major)).Eroare;
    if (!Cache().ArhivaNV_Active()) {
        const QString mesaj = FormateazaMesaj(FRS->rsBazaDateNilvoInvalida, {u'"' + arhiva + u'"'});
        FNVEng->ShowMessage(eroare.isEmpty() ? mesaj : mesaj + u"\r\n"_s + eroare);
    } else if (Cache().TestArhivaNV_CRC()) {
        FswBazaDeDateBlocata = true;
    } else {
        Cache().CloseWithoutSave();
    }
}

void TFunctiiDateProd::Anuleaza_swBazaDateDisponibila() {
    FswBazaDateDisponibila = false;
    if (FVarNV->SetariDate) FVarNV->SetariDate->FSalvareSetariBlocata = true;
    if (FVarNV->FccDateCache) Cache().CloseWithoutSave();
}

bool TFunctiiDateProd::VersiuneNVInBDEsteOK() const { return FVerNilvoInBD / 1000000 == VersiuneProgram().Major; }

void TFunctiiDateProd::DeschideSetariDate() {
    FVarNV->SetariDate =
        std::make_unique<TSetariDateCDS>(Cache(), u"SetariDate.cds"_s, false, false,
                                         [engine = FNVEng](const QString& text) { engine->ShowMessage(text); });
}

void TFunctiiDateProd::CitesteSetariSiParole() {
    DeschideSetariDate();
    const TSetariDateCDS& setari = *FVarNV->SetariDate;
    if (!setari.FswInitializat) return;
    TFunctiiNVBaza& functii = *FNVEng->FunctiiNVBaza();
    functii.DecripteazaParolaCFU(setari.ReadValStr(Intrare, CFU), 1);
    functii.DecripteazaParolaCFU(setari.ReadValStr(Intrare, u"CFU2"_s), 2);
    functii.SetParolaExportERP(setari.ReadValStr(Export, CFU));
}

void TFunctiiDateProd::CreazaParolaCFUSiExportERP() {
    if (!FVarNV->SetariDateInitializat()) return;
    TSetariDateCDS& setari = *FVarNV->SetariDate;
    const QString absenta = u"?"_s;
    if (setari.ReadValStr(Intrare, CFU, absenta) == absenta) {
        const QString parola = PrefixParolaCFU + ParolaAleatorie(100, 199);
        setari.WriteValStr(Intrare, CFU, FNVEng->FunctiiNVBaza()->CripteazaParolaCFU(parola));
        setari.SalveazaSetari();
    }
    if (setari.ReadValStr(Export, CFU, absenta) == absenta) {
        setari.WriteValStr(Export, CFU, ParolaAleatorie(20, 39));
        setari.SalveazaSetari();
    }
}

void TFunctiiDateProd::RaporteazaTabel(const QString& nume) const {
    if (FAfisMesaj) FAfisMesaj(FRS->rsSeActualizeazaBazaDeDate + u" ("_s + nume + u')');
}
