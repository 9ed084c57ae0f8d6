// The logic behind the delivery pages: the recent dispositions, the orders of a period, the elements of the selected order,
// and what office staff do with them. An element belongs to the disposition whose number its NrDispLivrare holds.
//
// The current disposition is the current row of uqDispLiv, the selected order that of uqOferte. Without a selected order the
// operations on it do nothing.
#pragma once

#include "platform/sql/SqlQuery.h"
#include "production/mobileserver/ModulDate.h"

#include <array>
#include <optional>

namespace GestMobSrv {

inline const QString UtilizatorLivrare = u"livrare"_s; // needs no right to log in, and sees all dispositions

struct TRandElement;
enum class TNrCutieDiverseComp { Cutie1, Cutie2 }; // an order's two boxes of loose components

class TDispLivBaza {
public:
    enum TInclExclToataOf { Include, Exclude };

    explicit TDispLivBaza(TDataModuleTalvikClient& dmTalvikC);
    ~TDispLivBaza();

    TSqlQuery uqDispLiv, uqOferte;
    TSqlQuery uqFer, uqAcc, uqTerm; // windows, accessories and glass units of the selected order; edits are stored

    // The kinds that take part in including, excluding and exporting.
    bool FerestreChecked = false, AccesoriiChecked = false, TermopaneChecked = false;
    QString Tara, NumeFisier; // narrow the orders from their next reading on

    void DeschideTabele(); // opens the posts and the last twelve months' dispositions that the user may see
    void ExecutaPost();    // stores running edits of elements
    int NrDispLiv() const;
    bool EditareBlocata() const; // the disposition is delivered, and the user may not change such ones

    // Each of these reads the orders anew.
    void SetPerioada(const QString& perioada);
    void SetFaraDispLivrare(bool v); // only elements without a disposition
    void SetDoarDispCurenta(bool v); // only those of the current one
    void RefreshComplet();
    bool FaraDispLivrare() const { return FFaraDispLivrare; }
    bool DoarDispCurenta() const { return FDoarDispCurenta; }

    // These three do nothing while editing is blocked. The last two return a line for each code that no listed order has.
    void InclExclOfertaSelInLivrare(TInclExclToataOf inclExcl);
    QString IncludeComenziDupaCodIntern(const QStringList& listaCodIntern);
    QString IncludeComenziDupaCodUnicOferta(const QStringList& listaCodUnicOf);

    void MarcheazaOfertaSelCaFiindLivrata(); // all its elements, now
    // Takes that back for the orders with this internal code in the period's years. Throws when there is none.
    void MarcheazaOfertaCaNelivrata(const QString& codIntern);
    void StergeCutiaCuDiverseAccLaOfertaSel(TNrCutieDiverseComp nrCutie); // deletes that box of the selected order

    // Writes the disposition's elements as a spreadsheet and returns the file's name; an empty one when it has no elements.
    QString ExportXLSPerElement(QIODevice& iesire);

private:
    struct TFelElement {
        TSqlQuery& Uq;
        const bool& Checked;
        QString (TDataModuleTalvikClient::*Tabel)(TDateTime) const;
        QString Coloane;  // that only this kind has
        QString Cheie;    // the condition on one row
        QString Conditie; // on the rows that are shown
        QString Tip;      // in the export
    };

    bool AreOferta() const { return uqOferte.Active() && !uqOferte.IsEmpty(); }
    TDateTime AnulOfertei() const;
    QString TabelulOfertei(const TFelElement& fel) const;
    QVariantList CheiaOfertei() const; // as the parameter ID
    std::vector<TDateTime> AniiPerioadei(const TPerioada& perioada) const;
    bool AreDreptul(int drept) const;

    void DeschideElementele();
    void Deschide(const TFelElement& fel);
    void CalculeazaUltimaScanare(TSqlQuery& uq);
    void uqElementeBeforePost(const TFelElement& fel);
    void VerificaMutarea(const TFelElement& fel); // throws when the edited element may not go to that disposition
    static QVariantList ValoriCheie(const TFelElement& fel, const TDataSet& rand); // of fel.Cheie
    std::optional<bool> EsteLivrata(int dispozitie) const;                         // nothing when there is none
    QString ConditieMutabile() const; // on products whose disposition may be changed
    void SeteazaDispLivOfertaSel(TInclExclToataOf inclExcl);
    void RedeschideLivrarea(int dispozitie);
    void ActualizeazaDispLivOferta();
    void DescarcaLivrate(const TFelElement& fel, const TRandElement& randuri); // those of these rows
    QString IncludeComenzi(const QStringList& coduri, const QString& coloana, const QString& mesajNegasit);

    TDataModuleTalvikClient& FdmTalvikC;
    TSqlQuery FuqPosturi;
    const std::array<TFelElement, 3> FFeluri;
    QString FPerioada;
    bool FFaraDispLivrare = false, FDoarDispCurenta = false;
};

} // namespace GestMobSrv
