// Who works here: the offer points of the dealer network and their two selectors, the table of users, the offers that a
// user may see.
#include "design/engine/library/FunctiiNV.h"

#include "KSComponents/data/Conditii.h"
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/system/Sistem.h"
#include "design/definitions/engine/GenericComboBox.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/localdb/DateLoc.h"
#include "design/orders/ComandaCFU.h"

namespace {

const QString NrCheie = u"NrCheie"_s, Dealer = u"Dealer"_s, CodPunctOfertare = u"CodPunctOfertare"_s;
// The fixed width is what lets NrCheieOfDinNumeSiNrCheie cut the key back out of a label.
constexpr int CifreNrCheie = 20;
// Without the first right a user sees a limited set of offers; with the first alone there is no
// filter; with both, the filter narrows to the user's group, if there is one.
constexpr int DreptToateOfertele = 12, DreptOferteleGrupei = 28;

// Lists the offer points of a dealer by name; those of all for an empty one.
void UmplePunctele(const TFunctiiNV& functii, TDataSet& puncte, const QString& dealer, IGenericComboBox& lista) {
    lista.Clear();
    // Sets the table's order and walks it to the end, so a caller that needs the current row
    // afterwards must bookmark it.
    puncte.SetIndexFieldNames(u"Nume"_s);
    for (puncte.First(); !puncte.Eof(); puncte.Next())
        if (dealer.isEmpty() || ValoareCampText(puncte, Dealer) == dealer) lista.Add(functii.NumeSiNrCheie(puncte));
}

void UmpleDealerii(TDataSet& puncte, IGenericComboBox& lista) {
    lista.Clear();
    // The empty entry stands for no dealer. It also absorbs the rows without a dealer, since
    // IndexOf then finds it and adds nothing.
    lista.Add({});
    puncte.SetIndexFieldNames(Dealer);
    for (puncte.First(); !puncte.Eof(); puncte.Next())
        if (const QString dealer = ValoareCampText(puncte, Dealer); lista.IndexOf(dealer) < 0) lista.Add(dealer);
}

} // namespace

// ---- Offer points ----

QString TFunctiiNV::NumeSiNrCheie(const TDataSet& cdsDealer) const {
    // Key 42 gives the name, the town and then 00000000000000000042. Labels must keep the key
    // last, and the key must fit into the 20 places.
    return ValoareCampText(cdsDealer, u"Nume"_s) + u' ' + ValoareCampText(cdsDealer, u"Oras"_s) + u' ' +
           ValoareCampText(cdsDealer, NrCheie).rightJustified(CifreNrCheie, u'0');
}

QString TFunctiiNV::NumeSiNrCheieDinCodPunctOf(TDataSet& uqDealer, const QString& codPunctOf) const {
    return uqDealer.Locate(CodPunctOfertare, codPunctOf) ? NumeSiNrCheie(uqDealer) : QString();
}

QString TFunctiiNV::NrCheieOfDinNumeSiNrCheie(const QString& numeSiNrCheie) const {
    // The zeros in front are padding: 00000000000000000042 becomes "42", the form in which the key
    // is searched. A key of zeros alone becomes empty.
    QStringView numar = QStringView(numeSiNrCheie).right(CifreNrCheie);
    while (numar.startsWith(u'0')) numar = numar.mid(1);
    return numar.toString();
}

QString TFunctiiNV::CodPunctOfDinNumeSiNrCheie(TDataSet& uqDealer, const QString& numeSiNrCheie) const {
    // Only the key in the label counts; a changed name or town doesn't hinder the search.
    const bool gasit = uqDealer.Locate(NrCheie, NrCheieOfDinNumeSiNrCheie(numeSiNrCheie));
    return gasit ? ValoareCampText(uqDealer, CodPunctOfertare) : QString();
}

bool TFunctiiNV::LocateAtrium(TDataSet& dealer, TComandaCFU& comanda) const {
    const QString& cod = comanda.DateOferta().CodPunctOfertare;
    // An empty code is turned away before the search, as it could otherwise match a point that has
    // no code.
    return !cod.isEmpty() && dealer.Locate(CodPunctOfertare, cod);
}

// An installation that belongs to a dealer, or is an offer point itself, makes offers for no other.
void TFunctiiNV::InitializeazaListaDealerSiPunctOfertare(TDataSet& uqDealer, IGenericComboBox& dealer,
                                                         IGenericComboBox& numeSiNrCheieOf) {
    uqDealer.Open();
    // With no row for this installation there is nothing to choose from: the only entry is its own
    // key behind a "#", and both selectors are locked.
    if (!uqDealer.Locate(NrCheie, FNrCheiePunctOfertare)) {
        dealer.Clear();
        numeSiNrCheieOf.Clear();
        numeSiNrCheieOf.Add(u'#' + FNrCheiePunctOfertare);
        numeSiNrCheieOf.SetItemIndex(0);
        dealer.SetEnabled(false);
        numeSiNrCheieOf.SetEnabled(false);
        return;
    }
    // Filling the two lists walks the table, so the installation's own row is marked here and
    // restored before its fields are read.
    const TBookmark propriu = uqDealer.GetBookmark();
    UmpleDealerii(uqDealer, dealer);
    UmplePunctele(*this, uqDealer, {}, numeSiNrCheieOf);
    uqDealer.GotoBookmark(propriu);
    if (ValoareCampBool(uqDealer, Dealer)) dealer.SetItemIndex(dealer.IndexOf(ValoareCampText(uqDealer, Dealer)));
    if (ValoareCampBool(uqDealer, CodPunctOfertare))
        numeSiNrCheieOf.SetItemIndex(numeSiNrCheieOf.IndexOf(NumeSiNrCheie(uqDealer)));
    // A dealer locks both selectors; an offer point without a dealer locks only its own.
    if (!dealer.Text().isEmpty()) dealer.SetEnabled(false);
    if (!dealer.Text().isEmpty() || !numeSiNrCheieOf.Text().isEmpty()) numeSiNrCheieOf.SetEnabled(false);
}

void TFunctiiNV::cboxDealerChange(TDataSet& uqDealer, IGenericComboBox& dealer, IGenericComboBox& punctOf) {
    // Taken before the refill, which clears the list and with it the choice.
    const QString ales = punctOf.Text();
    UmplePunctele(*this, uqDealer, dealer.Text(), punctOf);
    // The earlier point stays chosen if the new dealer has it too; otherwise IndexOf gives -1 and
    // the first point is taken. An empty list is left without a choice.
    if (punctOf.Count() > 0) punctOf.SetItemIndex(std::max(punctOf.IndexOf(ales), 0));
}

void TFunctiiNV::cboxNumeSiCodPunctOfChange(TDataSet& uqDealer, IGenericComboBox& dealer,
                                            IGenericComboBox& numeSiCodPunctOf) {
    // The opposite direction of cboxDealerChange: the point chosen determines the dealer. With
    // nothing chosen, or a label whose key isn't found, the dealer stays as it is.
    const int ales = numeSiCodPunctOf.ItemIndex();
    if (ales >= 0 && uqDealer.Locate(NrCheie, NrCheieOfDinNumeSiNrCheie(numeSiCodPunctOf.Item(ales))))
        dealer.SetItemIndex(dealer.IndexOf(ValoareCampText(uqDealer, Dealer)));
}

// ---- Users ----

QString TFunctiiNV::CaculatorPlusUserName() const {
    const QString& nume = FVarNV->sUserName_Nume;
    // Computer PC7 and user u1 give "PC7 (u1)"; with the name Atelier added it is "PC7 (u1
    // (Atelier))".
    return NumeCalculator() + u" ("_s + FVarNV->sUserName + (nume.isEmpty() ? nume : u" ("_s + nume + u')') + u')';
}

TSqlQuery* TFunctiiNV::Get_uqIsUserRigthTrue() {
    // TDateTime differences count in days, hence a minute as a fraction of a day.
    constexpr double unMinut = 1.0 / (24 * 60);
    // Callers must be ready for null, which means that the local database isn't connected.
    if (!FDateLoc || !FDateLoc->ucDL.Connected()) return nullptr;
    TSqlQuery& utilizatori = *FuqIsUserRigthTrue;
    const TDateTime acum = TDateTime::Now();
    // The absolute value also makes the list expire when the clock has been set back. The members
    // of the user's group are marked for renewal together with it.
    if (std::abs(acum - FIsUserRigthTrue_Time) > unMinut) {
        utilizatori.Close();
        FRefreshUtilizatoriInGrupa = true;
    }
    // Reached on first use and after the expiry above. The time is noted only after the query has
    // opened.
    if (!utilizatori.Active()) {
        utilizatori.SetConnection(&FDateLoc->ucDL);
        utilizatori.Open(u"SELECT * FROM UsersList"_s);
        FIsUserRigthTrue_Time = acum;
    }
    // The query is shared between calls, so a filter left by an earlier user is switched off. The
    // pointer isn't the caller's to delete.
    if (utilizatori.Filtered()) utilizatori.SetFiltered(false);
    return &utilizatori;
}

void TFunctiiNV::AdaugaFiltruVizualizareOferte(QString& filtru, QVariantList& parametri) {
    QStringList conditii;
    if (!IsCurrentUserRigthTrue(DreptToateOfertele)) {
        // The user sees what he created or registered, and also offers that nobody has registered.
        // The one parameter U1 serves both comparisons.
        conditii << u"(CreatDe=:U1) OR (InregistratDe=:U1) OR (InregistratDe IS NULL)"_s;
        parametri << u"U1"_s << FVarNV->sUserName;
    } else if (IsCurrentUserRigthTrue(DreptOferteleGrupei) && !FVarNV->sUserName_Grupa.isEmpty()) {
        for (const QString& coleg : FVarNV->sUserName_UtilizatoriInGrupa.split(u'\r', Qt::SkipEmptyParts)) {
            // The size is taken before the new condition is added, so three colleagues get U1, U3
            // and U5. The names only have to differ from each other.
            const QString parametru = u"U%1"_s.arg(2 * conditii.size() + 1);
            conditii << u"CreatDe=:%1 OR  InregistratDe=:%1"_s.arg(parametru);
            // The list is flat: each parameter's name is followed by its value.
            parametri << parametru << coleg;
        }
    }
    // With no restriction, or with a group list that has no members, the joined condition is
    // empty.
    AdaugaConditieAND(filtru, conditii.join(u" OR "_s));
}
