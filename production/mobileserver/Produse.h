// What the handheld operations share: the answer to a scan, finding a scanned product (a window, an accessory or a glass
// unit), and writing its row.
#pragma once

#include "production/mobileserver/ModulDate.h"

class TSqlQuery;

namespace GestMobSrv {

// The answer to a scan. The last three name the product that was found, for the log.
struct TRaspuns {
    QString Msg{};
    TCuloareMesaj MsgColor = cmAlb;
    QString Obj{}, IDUnicOf{};
    int CodUnicOf = 0;

    void Spune(const QString& mesaj, TCuloareMesaj culoare);
    void Numeste(const TDataSet& element); // takes the three from its row
};

// Runs a scan on a connected data module. Returns the message of what it threw, or nothing.
std::optional<QString> EroareaScanarii(TDataModuleTalvikClient& dm, const std::function<void()>& scanare);

// What is stored names its user: without one nothing may be.
bool AreOperator(const TDataModuleTalvikClient& dm);
QString MesajFaraOperator(const TDataModuleTalvikClient& dm);
void CereOperator(const TDataModuleTalvikClient& dm); // throws that message when there is none

// The number that was typed or scanned. The error does not repeat the text, which may be a badge: errors are logged.
int NumarScanat(const QString& text);

// One row of a production table. Equal ones are the same product.
struct TRandElement {
    QString TableN;
    QString CondSQL;     // holds no values
    QVariantList Valori; // of its parameters, name and value in turn
    friend bool operator==(const TRandElement&, const TRandElement&) = default;
};

enum class TCautareProdus { Gasit, Negasit, DoarTocul }; // the last: found, but only the outer frame's code is accepted
TCautareProdus CautaProdus(TDataModuleTalvikClient& dm, const QString& cod); // its row is then in uqFerAccTerm
QString MesajRefuz(const TDataModuleTalvikClient& dm, TCautareProdus cautare);

// The rows of what the data module has found last: the product, the unique profile, the frame ring.
TRandElement RandProdus(const TDataModuleTalvikClient& dm);
TRandElement ConditieProfileUniceDinProfile(const TDataModuleTalvikClient& dm);
TRandElement ConditieRameDinProfile(const TDataModuleTalvikClient& dm);

// The name of the post that a product must pass before delivery, when this one has not passed it.
std::optional<QString> PostNerealizat(const TDataModuleTalvikClient& dm, const TDataSet& produs);
bool EsteDefect(const TDataSet& element);

void Blocheaza(TDataModuleTalvikClient& dm, const TRandElement& rand); // until the running transaction ends
// The same, and reads the row as it is now. Throws when the row is gone.
std::unique_ptr<TSqlQuery> BlocheazaRandul(TDataModuleTalvikClient& dm, const TRandElement& rand);

// What an UPDATE sets.
struct TAtribuiri {
    QString SQL;
    QVariantList Valori;
    TAtribuiri& Si(const QString& coloana, const QVariant& valoare);
};
TAtribuiri InLocatie(const TDataModuleTalvikClient& dm, const QString& locatie); // now, by the operator
// The same, with the location that the row has now added to its history.
TAtribuiri InLocatie(const TDataModuleTalvikClient& dm, const QString& locatie, const TDataSet& rand);
int Scrie(TDataModuleTalvikClient& dm, const TRandElement& rand, const TAtribuiri& atribuiri); // returns the rows met
int ScrieInToate(TDataModuleTalvikClient& dm, const std::vector<TRandElement>& randuri,
                 const TAtribuiri& atribuiri); // in one transaction

struct TTabelProduse {
    QString Nume;
    bool Ferestre;
};
// Windows, accessories and glass units of this year and then of the last one, as far as the tables exist.
std::vector<TTabelProduse> TabeleProduse(TDataModuleTalvikClient& dm);
std::vector<TRandElement> RandurilePachetului(TDataModuleTalvikClient& dm, const QString& pachet); // in each of them
TDateTime AnulTabelului(const TRandElement& rand);
// For each product of these rows the code that an operator would scan: of a window its outer frame's.
QStringList CoduriDeBare(TDataModuleTalvikClient& dm, const std::vector<TRandElement>& randuri);

bool EsteCodPachet(const QString& cod);        // "PK…"
bool EsteCodPachetLivrare(const QString& cod); // "DPK…"
bool EsteEtichetaPachet(const QString& cod);   // one of these, or "CDPK…"
QString TextArticole(int numar);               // "3 articole"

} // namespace GestMobSrv
