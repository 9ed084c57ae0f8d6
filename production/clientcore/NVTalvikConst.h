// The vocabulary that every production program shares: the names of the production tables and how a qualified name is
// formed, and the choices an administrator makes by name.
#pragma once

#include "platform/base/DateTime.h"
#include "platform/base/Set.h"
#include "platform/data/FieldTypes.h"

#include <QString>
#include <functional>

// One field per production table, named like the table's base name. Once connected each holds the qualifying prefix and
// the base name. Year tables add "_yyyy" (NumeTabelAn), week tables "_yyyy_ww" (NumeTabelSaptamana).
struct TNVTalvikTableNames {
    // Year tables, but for the three week tables that end in 2.
    QString ferestre, ferestre2, accesorii, accesorii2, termopane, profile, profile2, rame, profileunice, consumelement,
        log;
    // Fixed tables.
    QString IDUnicOferta, Utilizatori, Posturi, DispLivrare, Transporturi, IntrebariFormular, ExportWndCode,
        ConfigClient, ConfigGestMob, SetariNVTalvik, CentrCicluriProd_Campuri, CentrCicluriProd, CentrCicluriProd_Numar,
        CentrComenzi_Campuri, CentrComenzi, CentrComenzi_Numar, NV_Ver;
};

// Sets every field to prefix + base name; the prefix may be empty.
void CompleteazaNumeTabeleTalvik(TNVTalvikTableNames& nume, const QString& prefix);

// Where the production data of a design database lives on the same server.
struct TLocDateTalvik {
    QString
        BazaDeDate; // MySQL, SQL Server: the production database; PostgreSQL: the design database that holds the schema
    QString Prefix; // before every production table's name
    QString SQL_NOW;                                    // the server's clock: "NOW()", "GETDATE()"
    bool Cunoscut() const { return !Prefix.isEmpty(); } // false for every other server type, "SQLite" included
};
TLocDateTalvik LocDateTalvik(const QString& serverType, const QString& bazaDeDateNilvo);

QString NumeTabelAn(const QString& nume, TDateTime data); // nume + "_" + calendar year
QString NumeTabelSaptamana(const QString& nume,
                           TDateTime data); // nume + "_" + ISO week-numbering year + "_" + ISO week

// "String", "Binary", "Integer", "Decimal", "Date", "DateTime", "Boolean" in any letter case; ftUnknown for another text.
TFieldType TipCampDupaNume(const QString& tip);

// Column "Contor_TabelSursa" of the summary sheets' column lists.
inline constexpr const char* ContorTabelSursa[] = {"Ferestre", "Rame", "ProfileUnice", "Termopan", "Accesorii"};
// Column "Contor_Tip" of the same lists.
inline constexpr const char* ContorTip[] = {"NumarCititePerTotal", "NumarTotal", "OreCititePerTotal", "OreTotal",
                                            "NumarCompletatePerTotal"};

// Colours of messages to operators and handhelds.
enum TCuloareMesaj { cmVerde = 0, cmCyan = 1, cmRosu = 2, cmAlb = 3 };
QString NumeCuloareMesaj(int culoare); // "GREEN", "CYAN", "RED", "WHITE", "???"

// How the mobile server shows a product on delivery lists; stored as integer.
enum class TAfisProdLivrare { CodIntern, Nume, DirectCodIntern, CodUnicOferta, DirectCodUnicOferta };
// Which code identifies a product on the mobile server; stored as integer.
enum class TCodUnicitateGestMob { CodIntern, CodUnicOferta };

// The options of one handheld configuration, named like the columns of ConfigGestMob that switch them on. Stored as a
// bit mask of two bytes whose bit 0 is always clear.
enum class TOptiuniGestMob {
    InregLocatie = 1,
    InregLocatieCadru,
    InregLocatieProfil,
    CrearePachet,
    ContinutPachet,
    LivrareDupaNumar,
    LivrareDupaGrupa,
    LocatiiComanda,
    GestiuneResturiDinOpti,
    LocatiiTocCcv
};
using TSetOfOptiuniGestMob = TSet<TOptiuniGestMob>;

// Puts a question or message to the operator; true when the answer is yes or OK. Without one the caller decides itself.
enum class TTipDialog { Avertizare, Eroare, Informare, Confirmare, Altul };
using TFunctMsgDlg = std::function<bool(const QString& text, TTipDialog tip)>;
