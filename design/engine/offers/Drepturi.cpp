// The current user: his login, his numbered rights, and what they allow him to do with an offer.
#include "design/engine/offers/Drepturi.h"
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/ListeTexte.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/engine/Utilizatori.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/engine/offers/Salvare.h"
#include "design/localdb/DateLoc.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/localdb/settings/StringLists.h"
#include "design/orders/ComandaCFU.h"
#include "design/reports/runner/Listare.h"

namespace {

// These "rights" restrict their holder, so the only user of an installation does not have them.
const std::vector<int> DrepturiCareRestrang{11, 14, 28, drDoarOferteleGrupei, 35, 37};

// A mark of an offer that only the holder of a right may write over.
struct TMarcajProtejat {
    TTipCampMarcatOferte Camp;
    TDrept Drept;
    TMotivReadOnly Motiv;
    // A pointer to a member instead of a text: the table is constant, and the message is taken
    // from the order's own strings when it is shown.
    QString TNVTrsStringsV2::*Mesaj;
};
// The order of the rows matters, because the first mark that stops the user gives the reason and
// the message. An offer both approved and firm reports the approval to a user without rights 22
// and 33, but the firm order to one who lacks only 33.
const TMarcajProtejat MarcajeProtejate[] = {{tcmoAprobatTehnic, drModificaAprobatTehnic, mroAprobatTehnic,
                                             &TNVTrsStringsV2::rsXNuAreDreptulDeAModificaOferteleAprobTehnic},
                                            {tcmoComandaFerma, drModificaComandaFerma, mroComandaFerma,
                                             &TNVTrsStringsV2::rsXNuAreDreptulDeAModificaOferteleComandaFerma},
                                            {tcmoTrecutInProductie, drModificaTrecutInProductie, mroTrecutInProductie,
                                             &TNVTrsStringsV2::rsXNuAreDreptulDeAModificaOferteleTrecuteInProd}};

// Returns the first mark of the offer that stops the current user; null when none does.
const TMarcajProtejat* MarcajCareOpreste(TComandaCFU& cfu) {
    TFunctiiNV& functii = *cfu.FFunctiiNV;
    // The right is looked up only for a mark that is set. The pointer returned leads into the
    // constant table, so it stays valid.
    for (const TMarcajProtejat& marcaj : MarcajeProtejate)
        if (functii.EsteCampMarcatSQL(cfu, marcaj.Camp) && !functii.IsCurrentUserRigthTrue(marcaj.Drept))
            return &marcaj;
    return nullptr;
}

// Returns the users of the current row's group, each followed by a carriage return.
QString UtilizatoriiGrupei(TDataSet& utilizatori) {
    // The walk below ends past the last row, while IsUserRigthTrue goes on to read the rights from
    // the row it had found, so the position has to be kept.
    const TPastreazaVedere vedere(utilizatori);
    const TField &nume = utilizatori.FieldByName(u"UserName"_s), &grupa = utilizatori.FieldByName(u"Grupa"_s);
    // Copied before the walk, because the field follows the current row.
    const QString cautata = grupa.AsString();
    QString lista;
    for (utilizatori.First(); !utilizatori.Eof(); utilizatori.Next())
        if (grupa.AsString() == cautata) lista += nume.AsString() + u'\r';
    return lista;
}

} // namespace

// A failed login changes nothing, so the user before stays registered. After a successful check
// the fields are read from the current row of cdsUsers, which must therefore be the row of this
// user.
TRezultatLogin TFunctiiNV::VerificaLoginSiInregistreaza(TDataSet& cdsUsers, const QString& user, const QString& pass) {
    if (const TMesajLogin raspuns = VerificaUtilizatorSiParola(cdsUsers, user, pass); raspuns != mlOK)
        return {false, raspuns == mlUserDezactivat ? FRS->rsContDezactivatTemporar : FRS->rsUtilizatorSauParolaGresita};

    const auto camp = [&](const QString& nume) { return CitesteCampText(cdsUsers, nume); };
    FVarNV->sUserName = user;
    FVarNV->sUserName_Cod = camp(u"Cod"_s);
    FVarNV->sUserName_Nume = camp(u"NumeIntreg"_s);
    FVarNV->sUserName_Tel = camp(u"Tel"_s);
    FVarNV->sUserName_email = camp(u"email"_s);
    FVarNV->sUserName_Functie = camp(u"Functie"_s);
    FVarNV->sUserName_Dealer = camp(u"Dealer"_s);
    FVarNV->sUserName_Grupa = camp(u"Grupa"_s);
    // Stores the new series and keeps the old ones for the comparison below, which needs both.
    const QStringList seriiAnterioare = std::exchange(FVarNV->SL_UserName_SeriiPermise,
                                                      ListaDinText(camp(u"SeriiPermise"_s).trimmed()).ToQStringList());
    const QString zone = camp(u"ZoneOfertare"_s);
    // The stored group list may belong to the user before. It is rebuilt at the next question
    // about a right of the current user.
    FRefreshUtilizatoriInGrupa = true;

    // Also when only the user before was restricted.
    if (FVarNV->SL_UserName_SeriiPermise != seriiAnterioare && FNVEng->BazaDateDisponibila())
        FStrLists->RefaceToateListeleSeriilor(*FVarNV->FccDateCache, Setari().FiltruZoneOfertare());
    if (zone != Setari().ZoneOfertareUser()) Setari().SetZoneOfertareUser(zone);
    if (FNVEng->Listare()) FNVEng->Listare()->IncarcaSetariRapoarte(true);
    if (FDateLoc) FDateLoc->InregistrareActiunePeServer(u"Login"_s);
    return {true, {}};
}

// An unavailable query, an unknown user and a user without zones all give an empty text.
QString TFunctiiNV::ZoneOfertareUser() {
    TSqlQuery* utilizatori = Get_uqIsUserRigthTrue();
    if (!utilizatori || !utilizatori->Locate(u"UserName"_s, FVarNV->sUserName)) return {};
    return ValoareCampText(*utilizatori, u"ZoneOfertare"_s);
}

// Moves the cursor of the data set it is given, or of the shared query when it gets none.
bool TFunctiiNV::IsUserRigthTrue(const QString& user, int drept, TDataSet* cdsUsers) {
    TDataSet* utilizatori = cdsUsers ? cdsUsers : Get_uqIsUserRigthTrue();
    if (!utilizatori) return false;
    const bool gasit = utilizatori->Locate(u"UserName"_s, user);
    // With at most one user, or for user "0", the table of rights is not consulted: right 2 is
    // granted and right 29 is not. This comes before the test of "gasit", so the name need not
    // exist.
    if (utilizatori->RecordCount() <= 1 || user == u"0"_s) return !IntregInTablou(drept, DrepturiCareRestrang);
    if (!gasit) return false;

    // Filled here because the cursor already stands on the user's row. The early return above
    // skips this, which does no harm: right 29, which needs the list, is never held there.
    if (FRefreshUtilizatoriInGrupa && user == FVarNV->sUserName) {
        FVarNV->sUserName_UtilizatoriInGrupa = UtilizatoriiGrupei(*utilizatori);
        FRefreshUtilizatoriInGrupa = false;
    }
    // Whatever text stands in the column grants the right; for right 22 the column is "R22".
    return !CitesteCampText(*utilizatori, u"R"_s + QString::number(drept)).isEmpty();
}

bool TFunctiiNV::IsCurrentUserRigthTrue(int drept, TDataSet* cdsUsers) {
    return IsUserRigthTrue(FVarNV->sUserName, drept, cdsUsers);
}

void TFunctiiNV::IsUserRigthRefresh() { FIsUserRigthTrue_Time = {}; }

// His own offers are always open to the user. Those of others need right 2, and right 29 then
// narrows them to his group.
bool TFunctiiNV::OferteReadOnly(const QString& userCreareOferta) {
    if (userCreareOferta == FVarNV->sUserName) return false;
    if (!IsCurrentUserRigthTrue(drModificaOferteleAltora)) return true;
    // The right must be asked before the list is read, since that question is what refreshes the
    // list after a login. The list has a carriage return after each name, hence the skipping of
    // empty parts.
    return IsCurrentUserRigthTrue(drDoarOferteleGrupei) &&
           !FVarNV->sUserName_UtilizatoriInGrupa.split(u'\r', Qt::SkipEmptyParts).contains(userCreareOferta);
}

void TFunctiiNV::PuneOfertaPeReadOnlyDacaEsteCazul(TComandaCFU& cfu,
                                                   const std::function<bool(const QString&)>& ofertaExistaInTalvik) {
    // Only one branch runs, so the reason of a foreign offer hides those of the lists. An order
    // opened from neither list gets only this first check.
    if (OferteReadOnly(cfu.FDateCreare.NumeUtilizator)) {
        cfu.MarcheazaReadOnly(mroOfertaAltuiUtilizator);
    } else if (cfu.DeschisDinListaDeComenzi()) {
        // The callback may be empty, and it is called only for an order that is not read-only yet;
        // the right for orders in production matters only if the offer was found there.
        if (!IsCurrentUserRigthTrue(drModificaComenziInLucru))
            cfu.MarcheazaReadOnly(mroComandaInLucru);
        else if (!cfu.IsReadOnly() && ofertaExistaInTalvik && ofertaExistaInTalvik(cfu.FIDUnicOferta) &&
                 !IsCurrentUserRigthTrue(drModificaComenziDinProductie))
            cfu.MarcheazaReadOnly(mroComandaInNVTalvik);
    } else if (cfu.DeschisDinListaDeOferte()) {
        if (const TMarcajProtejat* marcaj = MarcajCareOpreste(cfu)) cfu.MarcheazaReadOnly(marcaj->Motiv);
    }
}

// Uses the same table as the opening, but tells the user why instead of marking the order
// read-only.
bool MarcajelePermitModificarea(TComandaCFU& cfu) {
    const TMarcajProtejat* marcaj = MarcajCareOpreste(cfu);
    if (marcaj) cfu.FNVEng->ShowMessage(FormateazaMesaj(cfu.FRS->*marcaj->Mesaj, {cfu.FVarNV->sUserName}));
    return !marcaj;
}

// Only answers and explains; deleting is left to the caller. The right is tested first, so a user
// who may not delete another's offer is not told about its state.
bool TFunctiiNV::OfertaPoateFiStearsa(const QString& creatDe, const QString& idUnicOferta, const QString& numeFisier) {
    if (creatDe != FVarNV->sUserName && !IsCurrentUserRigthTrue(drStergeOferteleAltora)) {
        FNVEng->ShowMessage(FormateazaMesaj(FRS->rsXNuAreDreptulDeAStergeOferteleAltuia, {FVarNV->sUserName}));
        return false;
    }
    if (OfertaEsteInLucruSauExecutata(idUnicOferta)) {
        FNVEng->ShowMessage(FormateazaMesaj(FRS->rsOfertaXEsteInLucruSauExecutata, {numeFisier}));
        return false;
    }
    return true;
}
