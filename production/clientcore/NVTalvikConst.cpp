// Names of the production tables and of what administrators choose by name.
#include "production/clientcore/NVTalvikConst.h"

#include <QDate>

namespace {
// Forms the names under which production data is found. LocDateTalvik derives a database and a
// prefix from the server type, and CompleteazaNumeTabeleTalvik writes prefix plus base name into
// each field of the name structure through a constant list of member pointers. NumeTabelAn and
// NumeTabelSaptamana then extend such a name by year or week. The other functions translate
// between texts and field types or colours and keep no state.
struct TNumeTabel {
    QString TNVTalvikTableNames::*Camp;
    const char* Nume;
};
// One token gives both the member pointer and the text, so renaming a field also renames the table
// that is looked for.
#define TABEL(nume)                                                                                                    \
    { &TNVTalvikTableNames::nume, #nume }
constexpr TNumeTabel NumeTabele[] = {
    TABEL(ferestre),
    TABEL(ferestre2),
    TABEL(accesorii),
    TABEL(accesorii2),
    TABEL(termopane),
    TABEL(profile),
    TABEL(profile2),
    TABEL(rame),
    TABEL(profileunice),
    TABEL(consumelement),
    TABEL(log),
    TABEL(IDUnicOferta),
    TABEL(Utilizatori),
    TABEL(Posturi),
    TABEL(DispLivrare),
    TABEL(Transporturi),
    TABEL(IntrebariFormular),
    TABEL(ExportWndCode),
    TABEL(ConfigClient),
    TABEL(ConfigGestMob),
    TABEL(SetariNVTalvik),
    TABEL(CentrCicluriProd_Campuri),
    TABEL(CentrCicluriProd),
    TABEL(CentrCicluriProd_Numar),
    TABEL(CentrComenzi_Campuri),
    TABEL(CentrComenzi),
    TABEL(CentrComenzi_Numar),
    TABEL(NV_Ver),
};
#undef TABEL
// The structure holds nothing but QStrings, so its size gives their number. A field added without
// its TABEL row stops the build instead of keeping an empty name.
static_assert(sizeof(TNVTalvikTableNames) == std::size(NumeTabele) * sizeof(QString), "every table has its name");
} // namespace

void CompleteazaNumeTabeleTalvik(TNVTalvikTableNames& nume, const QString& prefix) {
    for (const TNumeTabel& t : NumeTabele) nume.*t.Camp = prefix + QLatin1String(t.Nume);
}

TLocDateTalvik LocDateTalvik(const QString& serverType, const QString& bazaDeDateNilvo) {
    // With a design database "abc", MySQL gets the prefix "abc_nvtalvik." and SQL Server
    // "abc_nvtalvik.dbo.".
    const QString alaturi = bazaDeDateNilvo + u"_nvtalvik"_s;
    if (serverType == u"MySQL"_s) return {alaturi, alaturi + '.', u"NOW()"_s};
    if (serverType == u"SQL Server"_s) return {alaturi, alaturi + u".dbo."_s, u"GETDATE()"_s};
    if (serverType == u"PostgreSQL"_s) return {bazaDeDateNilvo, u"nvtalvik."_s, u"NOW()"_s};
    return {};
}

QString NumeTabelAn(const QString& nume, TDateTime data) { return nume + '_' + QString::number(data.Year()); }

QString NumeTabelSaptamana(const QString& nume, TDateTime data) {
    // weekNumber also returns the year that the week belongs to, which near New Year is not the
    // calendar year: 30 December 2024 lies in week 1 of 2025 and gives "_2025_01".
    int an = 0;
    const int saptamana = QDate(data.Year(), data.Month(), data.Day()).weekNumber(&an);
    return u"%1_%2_%3"_s.arg(nume).arg(an).arg(saptamana, 2, 10, QChar('0'));
}

TFieldType TipCampDupaNume(const QString& tip) {
    static constexpr std::pair<const char*, TFieldType> tipuri[] = {
        {"String", ftWideString}, {"Binary", ftBlob},       {"Integer", ftInteger}, {"Decimal", ftBCD},
        {"Date", ftDate},         {"DateTime", ftDateTime}, {"Boolean", ftBoolean}};
    for (const auto& [nume, t] : tipuri)
        if (tip.compare(QLatin1String(nume), Qt::CaseInsensitive) == 0) return t;
    return ftUnknown;
}

QString NumeCuloareMesaj(int culoare) {
    static constexpr const char* nume[] = {"GREEN", "CYAN", "RED", "WHITE"};
    return QLatin1String(culoare >= 0 && culoare < 4 ? nume[culoare] : "???");
}
