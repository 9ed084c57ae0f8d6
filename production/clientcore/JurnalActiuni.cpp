// The action log: one row of the year's table for everything that a workstation does.
#include "KSComponents/files/Fisiere.h"
#include "platform/base/NVLog.h"
#include "platform/sql/SqlConnection.h"
#include "platform/sql/SqlQuery.h"
#include "production/clientcore/ModulDateTalvikClient.h"

#include <atomic>

namespace {
// Writes a log row through LogLocal, which picks the table by date, fits the texts to its columns
// and inserts them as parameters. The structure of the last used table stays open in
// FuqStructuraLog, with its name in FTabelLog, so the server is asked for it again only when the
// table changes. This constant caps the bar code, also where the column declares no usable size.
constexpr int LungimeMaximaCod = 40;

// Counting walks the heap and holds up the other sessions of a server meanwhile: once a second is enough.
int MemorieKB() {
    static std::atomic<qint64> secunda = 0;
    static std::atomic<int> kb = int(MemorieAlocata() / 1024);
    // The exchange lets one thread per second do the counting; the others take the value at hand,
    // which may still be the previous one.
    if (const qint64 acum = QDateTime::currentSecsSinceEpoch(); secunda.exchange(acum) != acum)
        kb = int(MemorieAlocata() / 1024);
    return kb;
}
} // namespace

QString TDataModuleTalvikClient::TabelLog(TDateTime data) const {
    for (const QString& tabel : {NumeTabelLog(data), NumeTabelLog(data.AddMonths(-12))}) // the second serves in January
        if (FNVConn->TableExists_Talvik(tabel)) return tabel;
    return {};
}

void TDataModuleTalvikClient::LogLocal(const TLinieLog& linie) {
    const TDateTime data = linie.LogTime.IsZero() ? DataDePeServer() : linie.LogTime;
    const QString tabel = TabelLog(data);
    // With no table for this year or the last, the row is dropped without an error.
    if (tabel.isEmpty()) return;

    // Must come before the loop below: it opens FuqStructuraLog for this table, from which the
    // loop takes the column sizes.
    const int lungimeCod = LungimeCodBareLog(tabel);
    const std::pair<const char*, QVariant> valori[] = {
        {"Data", data},
        {"AppName", FAppName},
        {"UserName", linie.UserName.isEmpty() ? FNVConn->UserNameTalvik : linie.UserName},
        {"UserNameSecundar", FNVConn->UserNameTalvikSecundar},
        {"CodUnicOferta", linie.CodUnicOferta},
        {"IDUnicOferta", linie.IDUnicOferta},
        {"Obiect", linie.Obiect},
        {"CodBare", linie.CodBare.left(lungimeCod)},
        {"Actiune", linie.Actiune},
        {"Msg", linie.Msg},
        {"MsgColor", linie.MsgColor},
        {"MemoryUsedKB", MemorieKB()},
        {"Text", linie.Text},
        {"ProcessId", FProcessId},
        {"ComputerName", FComputerName},
        {"Statie", FNumeStatie},
        {"Locatie", FLocatie},
        {"Post", linie.Post > 0 ? linie.Post : FNrPost},
    };
    QStringList coloane, parametri;
    QVariantList perechi;
    for (const auto& [nume, valoare] : valori) {
        // Column Post becomes placeholder :pPost and the pair "pPost", value; the three lists must
        // grow in step.
        const QString coloana = QLatin1String(nume), parametru = u'p' + coloana;
        coloane << coloana;
        parametri << u':' + parametru;
        perechi << parametru;
        // Without a known size the text stays whole, because left(-1) returns all of it.
        const TField* camp = FuqStructuraLog->FindField(coloana);
        if (valoare.typeId() == QMetaType::QString) // never Null; a defect's text can be longer than the column
            perechi << (u""_s + valoare.toString().left(camp && camp->Size() > 0 ? camp->Size() : -1));
        else
            perechi << valoare;
    }
    FNVConn->ucDL().Execute(
        u"INSERT INTO %1 (%2) VALUES (%3)"_s.arg(tabel, coloane.join(u", "_s), parametri.join(u", "_s)), perechi);
}

int TDataModuleTalvikClient::LungimeCodBareLog(const QString& tabel) {
    if (FTabelLog.compare(tabel, Qt::CaseInsensitive) != 0) {
        // The condition is never true, so only the columns come back, no rows. The name is kept
        // after Open, so a failed one is tried again.
        FuqStructuraLog->Open(u"SELECT * FROM %1 WHERE 1=0"_s.arg(tabel));
        FTabelLog = tabel;
    }
    const int marime = FuqStructuraLog->FieldByName(u"CodBare"_s).Size();
    const bool declarata = marime > 0 && FNVConn->ucDL().Kind() != svSQLite;
    // A declared size of 20 gives 20 and one of 100 gives 40; SQLite gives 40, as it doesn't
    // enforce declared lengths.
    return declarata ? std::min(marime, LungimeMaximaCod) : LungimeMaximaCod;
}

QString TDataModuleTalvikClient::TextStatieLocatiePost() const {
    // One arg call with all three texts, so a percent sign in a station's name isn't taken for a
    // placeholder.
    return u"Statie=%1, Locatie=%2, Post=%3"_s.arg(FNumeStatie, FLocatie, QString::number(FNrPost));
}

void TDataModuleTalvikClient::ScrieInFisierTemp(const QString& text) {
    // FRootPath must end in a separator, since the file name is simply appended.
    ScrieTextInFisier(text, FRootPath + u"test.txt"_s);
}
