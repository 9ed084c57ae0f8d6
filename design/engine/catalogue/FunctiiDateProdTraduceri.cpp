// Converts the translations that older catalogues keep in one folder for each language into the tables of today.
#include "design/engine/catalogue/FunctiiDateProd.h"

#include "KSComponents/files/Fisiere.h"
#include "containers/FolderCache.h"
#include "containers/NVTrsEngineV2.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/engine/NVEngine.h"
#include "design/reports/runner/Listare.h"
#include "platform/base/Cai.h"

#include <QFile>
#include <QScopeGuard>

// Moves each language's old texts into the current tables through the one translation engine that
// both methods fetch from FNVEng. The first method sets the version file aside, visits the listed
// languages that still have an old folder, and finally returns the engine to the language it
// started with. For each of them the second method switches the engine, converts report texts
// before application texts, saves, and deletes the folder as its last step.
void TFunctiiDateProd::UpgradeTraducereLaV12(const TAfisMesaj& afisMesaj, const TAscundMesaj& ascundMesaj) {
    // The catalogue shows no version while the conversion runs.
    const QString versiune = CalePeDisc(Cache().FFolder + u"NV_Ver.cds"_s);
    const QString deoparte = CalePeDisc(Cache().FFolder + u"NV_VerOLD.cds"_s);
    // QFile::rename does not overwrite, so a leftover file of this name would make the next line
    // fail and leave the version visible.
    StergeFisier(deoparte);
    QFile::rename(versiune, deoparte);
    // Runs on an exception too, so the version file gets its name back before the message is
    // hidden.
    const auto incheie = qScopeGuard([&] {
        QFile::rename(deoparte, versiune);
        if (ascundMesaj) ascundMesaj();
    });

    TNVTrsEngineV2& traducere = *FNVEng->TrsEng();
    const QString limbaCurenta = traducere.LangASCIIName();
    traducere.FLoadFromOldDBTrs = true;
    for (const QString& limba : ListaLimbiTraducere(FVarNV->sAppExePath + u"Translation\\"_s, false))
        if (traducere.OLD_ExistaFolderVechi(limba))
            ConvertesteTraducerea(
                limba, afisMesaj ? afisMesaj : [](const QString&) {});
    traducere.SetLangASCIIName(limbaCurenta, QString(traducere.DatePath()));
}

// The old folder goes only when its texts are saved in the new form.
void TFunctiiDateProd::ConvertesteTraducerea(const QString& limba, const TAfisMesaj& afisMesaj) const {
    TNVTrsEngineV2& traducere = *FNVEng->TrsEng();
    afisMesaj(limba);
    traducere.SetLangASCIIName(limba, QString(traducere.DatePath()));
    // Leaving here skips the deletion at the end, so the old folder stays as it was.
    if (!traducere.cdsAddTrs_Active() || !traducere.cdsOldTrs_Active()) return;

    afisMesaj(traducere.GetLangUnicodeName() + u" - reports"_s);
    if (TListare* listare = FNVEng->Listare()) {
        listare->TraduceRapoarte_Denumiri();
        listare->TraduceToateRapoartele(afisMesaj);
    }
    afisMesaj(traducere.GetLangUnicodeName() + u" - application"_s);
    traducere.UpgradeTraducereVeche();
    traducere.SaveAddTrs();
    Cache().ArhivaNV_SaveMemoryArchive();
    traducere.DeleteOldTrsFolder(limba);
}
