// The flat binary stream in which the oldest programs stored an order. It is only read. Numbers are little-endian; what a
// block holds depends on the version in the stream's header.
#pragma once

#include "design/definitions/Enumerari.h"
#include "design/definitions/orders/Variabila.h"
#include "platform/base/DateTime.h"
#include "platform/base/StringList.h"

#include <QByteArray>
#include <memory>
#include <vector>

class FileReadContext;
class TAccesorii;
class TFereastraUsa;
class TKSClientDataSet;
class TPanou;
struct TTermopan;

// Oldest first.
enum TVersiuneBinara {
    v3_0_04,
    v3_0_11,
    v3_0_28,
    v3_1_00,
    v3_1_03,
    v3_1_05,
    v3_2_03,
    v3_3_13,
    v3_3_21,
    v3_3_24,
    v4_0_00,
    v4_0_06,
    v4_0_08,
    v4_0_12,
    v4_0_20,
    v4_1_02
};

// Reading past the end, and a count or length that the rest of the stream cannot hold, throw EFisierComandaDeteriorat.
class TCititorBinar {
public:
    TCititorBinar(QByteArray continut, FileReadContext& context) : FContext(context), FContinut(std::move(continut)) {}

    FileReadContext& FContext;

    bool CitesteAntetul(); // false for a version that is not known
    TVersiuneBinara Versiune() const { return FVersiune; }
    bool DeLa(TVersiuneBinara versiune) const { return FVersiune >= versiune; }

    int Intreg();
    double Real(); // 0 for what is no finite number
    TDateTime Data() { return TDateTime::FromDouble(Real()); }
    bool Logic() { return Octet() != 0; }
    template <class E>
    void Membru(E& valoare) { // of an enumeration; an unknown one leaves the value
        valoare = MembruDinOrdinal<E>(Octet()).value_or(valoare);
    }
    QString Text();              // one byte a character
    QString SirDeCaractere();    // the same; a negative length is an empty text
    QStringList Randuri();       // a text of several lines
    QStringList RanduriCurate(); // the same, trimmed as a whole
    QByteArray Bloc();           // a table with its length

    int Numar();                  // of the items that follow
    int NumarDinUltimulIndex();   // the same, stored as the last index
    std::vector<double> Numere(); // with their last index

    void SariIntregi(int numar = 1) { Ia(numar * 4); } // over what is no longer used
    void SariReale(int numar = 1) { Ia(numar * 8); }
    void SariOctet() { Ia(1); }
    void SariTexte(int numar = 1);

    // ---- Blocks that the order, windows and panels share ----

    void Serie(QString& serie, QString& subSerie);
    void FeronerieImplicita(QString& grupa, QString& culoare);
    void GrosimeTermopan(TTermopan& termopan); // and whether it is priced by area
    QString Adausuri();
    TArrayOfTVariabila VariabileAdausuri();
    void Accesorii(TAccesorii& lista);
    void AdaugaRandurile(TKSClientDataSet& tabel); // those of the table that follows, by field name

private:
    const char* Ia(qint64 octeti);
    int Octet() { return quint8(*Ia(1)); }
    int NumarPosibil(qint64 numar) const;

    const QByteArray FContinut;
    qsizetype FPozitie = 0;
    TVersiuneBinara FVersiune = v3_0_04;
};

// BinarPozitii.cpp. Both return null for a position whose series the catalogue lacks.
std::unique_ptr<TFereastraUsa> CitesteFereastraBinar(TCititorBinar& flux, TPanou* panou);
std::unique_ptr<TPanou> CitestePanouBinar(TCititorBinar& flux);
