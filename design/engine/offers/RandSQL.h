// A row of the local database put together column by column, and the statement that writes it. Every value travels as a
// parameter named after its column; names of tables and columns are checked, since they stand in the text.
#pragma once

#include "design/definitions/engine/FunctiiNVTipuri.h"
#include "platform/sql/SqlParams.h"

class TComandaCFU;
class TDateLoc;
class TSqlConnection;
class TVariabile_NV;

const QString& NumeSQL(const QString& nume); // returns the name; throws EDatabaseError for one that is no identifier

struct TInstructiuneSQL {
    QString Text;
    TSqlParams Params;
    QString MesajFaraRand{}; // when set, meeting no row throws EMesajUtilizator with it

    int Executa(TSqlConnection& con) const; // returns the number of rows met
};

class TRandSQL {
public:
    explicit TRandSQL(const TDateLoc& dateLoc) : FDateLoc(dateLoc) {}

    TSqlParams FParams;

    TRandSQL& Text(const QString& coloana, const QString& valoare, int lungimeMax = -1); // cut to that length
    TRandSQL& Int(const QString& coloana, int valoare);
    TRandSQL& Float(const QString& coloana, double valoare);
    TRandSQL& Bifa(const QString& coloana, bool valoare);              // "X" or empty
    TRandSQL& Data(const QString& coloana, TDateTime valoare);         // NULL for none
    TRandSQL& DataOra(const QString& coloana, TDateTime valoare);      // NULL for none
    TRandSQL& Blob(const QString& coloana, const QByteArray& valoare); // NULL when empty
    TRandSQL& ID(const QString& coloana, const QString& valoare);      // of an offer or a client
    TRandSQL& Copie(const QString& coloana, const TField& camp);
    TRandSQL& Acum(const QString& coloana);                           // the server's time
    TRandSQL& Continua(const QString& coloana, const QString& adaos); // appends to the stored text

    // "sup": the plant's own columns, whose parameters were added to FParams.
    TInstructiuneSQL Insert(const QString& tabel, const TTexteCampuriSup& sup = {}) const;
    // "cheie": the one of the given columns that names the row; it is not written.
    TInstructiuneSQL Update(const QString& tabel, const QString& cheie, const TTexteCampuriSup& sup = {}) const;

private:
    TRandSQL& Pune(const QString& coloana, const QString& expresie = {});

    const TDateLoc& FDateLoc;
    QStringList FColoane, FValori;
};

// What the lists show of an order: its client's names, counts, colours and hardware. The first is for a row of an offers
// table, the second for a row of "Comenzi".
void PuneSumarulOfertei(TRandSQL& rand, TComandaCFU& cfu);
void PuneSumarulComenzii(TRandSQL& rand, TComandaCFU& cfu);
// What every new row of an offers table starts with: its data container, and the lists that later steps append to, empty.
void PuneColoaneleOferteiNoi(TRandSQL& rand, const TVariabile_NV& variabile);

// Returns the day yyyymmdd with which an offer's ID begins. Throws EConvertError when it begins otherwise.
int ZiuaCrearii(const QString& idUnicOferta);
// Returns the creator of an order that comes from another installation: "12345-maria".
QString CreatorDinExterior(const TComandaCFU& cfu);
