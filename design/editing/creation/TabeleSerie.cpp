// Finds a series in the catalogue, opens and saves its tables, and clones the lists of profiles that editors show.
#include "design/editing/creation/TabeleSerie.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/text/Mesaje.h"
#include "containers/FolderCache.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/engine/NVEngine.h"
#include "design/model/shape/Latura.h"
#include "platform/base/Check.h"
#include "platform/base/NVLog.h"

// Tables are opened and saved through the engine's folder cache, which must be present before any
// of these calls. A series is found by name in SeriiProfile.cds, and the Cod of that row becomes
// the prefix of each file name that Deschide builds. A TTabeleSerie holds only a pointer to the
// cache, so it must not outlive it.
TFolderCache& CacheDate(TNVEngine& engine) {
    NV_CHECK(engine.VarNV()->FccDateCache);
    return *engine.VarNV()->FccDateCache;
}

std::optional<TTabeleSerie> TTabeleSerie::Cauta(TNVEngine& engine, const QString& serie) {
    TKSClientDataSet serii;
    CacheDate(engine).OpenTable(serii, u"SeriiProfile.cds"_s);
    if (!serii.Locate(u"DENUMIRE"_s, serie)) return {};
    return TTabeleSerie(CacheDate(engine), ValoareCampText(serii, u"Cod"_s));
}

TTabeleSerie TTabeleSerie::Cere(TNVEngine& engine, const QString& serie) {
    if (const auto tabele = Cauta(engine, serie)) return *tabele;
    throw EDoNotSendException(FormateazaMesaj(engine.RS()->rsNuExistaSeriaDeProfile, {serie}));
}

void TTabeleSerie::Deschide(TKSClientDataSet& tabel, const QString& fel, bool optional) const {
    FCache->OpenTable(tabel, FCod + fel + u".cds"_s, optional);
}

void CloneazaLista(TKSClientDataSet& lista, TKSClientDataSet& profile, const QString& ordine) {
    // The handler is taken off first, so that closing, cloning and sorting do not call it on a
    // half-prepared list.
    const auto dupaDerulare = std::exchange(lista.AfterScroll, {});
    lista.Close();
    lista.CloneCursor(profile, true);
    lista.SetIndexFieldNames(ordine);
    lista.SetFiltered(true);
    lista.AfterScroll = dupaDerulare;
}

void SalveazaDacaSaSchimbat(TNVEngine& engine, TKSClientDataSet& tabel) {
    try {
        // A closed table, such as an optional one whose file was missing, is passed over here.
        if (tabel.Active() && tabel.ChangeCount() > 0) CacheDate(engine).SaveTable(tabel);
    } catch (const std::exception& e) {
        TNVLog::ScrieInLog(tabel.FileOrTableName() + u": "_s + TextExceptie(&e));
    }
}
