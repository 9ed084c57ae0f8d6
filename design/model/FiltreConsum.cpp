// Filter texts on consumption tables and on the tables of orders, and the weights of consumption rows.
#include "design/model/FiltreConsum.h"

#include "KSComponents/text/Texte.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/panel/Panou.h"
#include "design/model/ring/Rama.h"
#include "design/model/window/FereastraUsa.h"
#include "design/model/window/ReguliPozitie.h"
#include "design/orders/ComandaCFU.h"
#include "platform/base/Exception.h"
#include "platform/base/Formate.h"
#include "platform/data/DataSet.h"
#include "platform/data/Filter.h"

#include <QScopeGuard>
#include <algorithm>
#include <climits>

namespace {

// Pads with zeros, so 2 becomes "002". The LIKE patterns below count on this fixed width.
QString TreiCifre(int numar) { return FormatFloat(u"000"_s, numar); }

// The outer brackets let callers join the result to further conditions with AND or OR.
QString PePozitie(const QString& pozitie, const QString& conditie) {
    return u"(Pozitie="_s + pozitie + u" AND "_s + conditie + u')';
}

// Servers limit the length of an IN list, so the values go in groups. Empty values only count towards a group's size.
QString ConditieINPeGrupe(const QString& camp, const QStringList& valori, int marimeGrupa) {
    // With groups of two, the values 5, empty, 8 give "(CodUnic IN (5) OR CodUnic IN (8))". A
    // group with nothing but empty values is dropped, and if all are dropped the result is empty.
    QStringList conditii;
    for (int i = 0; i < valori.size(); i += marimeGrupa) {
        QStringList grupa = valori.mid(i, marimeGrupa);
        grupa.removeAll(QString());
        if (!grupa.isEmpty()) conditii << camp + u" IN ("_s + grupa.join(u',') + u')';
    }
    return conditii.isEmpty() ? QString() : u'(' + conditii.join(u" OR "_s) + u')';
}

} // namespace

TPozitieSubPozitie Pozitie_SubPozitie_Obj(const TObjComanda& Obj) {
    const QString pozitie = QString::number(PozitiaDinComanda(Obj).Pozitie());
    // A member's own number carries its place in the last three digits: 5002 % 1000 is 2, hence
    // "F002". A window without a panel gets "F000".
    if (const auto* fereastra = dynamic_cast<const TFereastraUsa*>(&Obj))
        return {pozitie, u'F' + TreiCifre(fereastra->FParintePanou ? Obj.Pozitie() % 1000 : 0)};
    if (dynamic_cast<const TPanou*>(&Obj)) return {pozitie, {}};
    throw Exception(u"TFunctiiNV.Pozitie_SubPozitie_Obj"_s);
}

QString FiltruPozitieSubPozitie(const TObjComanda& Obj, int Elemente) {
    const auto [pozitie, prefix] = Pozitie_SubPozitie_Obj(Obj);
    // Each underscore stands for exactly one character, so 'F002T___' takes F002T001 but not
    // F002T001S, which has its own bit. For position 5 and member F002, ecPropriu with ecTermopane
    // gives (Pozitie=5 AND (SubPozitie='F002' OR SubPozitie LIKE 'F002T___' )).
    const std::pair<TElementeConsum, QString> conditii[] = {{ecPropriu, u"SubPozitie='%1'"_s.arg(prefix)},
                                                            {ecTermopane, u"SubPozitie LIKE '%1T___' "_s.arg(prefix)},
                                                            {ecSprosuri, u"SubPozitie LIKE '%1T___S'"_s.arg(prefix)},
                                                            {ecProfileSup, u"SubPozitie LIKE '"_s + prefix + u"S%'"_s},
                                                            {ecPanou, u"SubPozitie LIKE 'P'"_s}};
    QStringList alese;
    for (const auto& [element, conditie] : conditii)
        if (Elemente & element) alese << conditie;
    return alese.isEmpty() ? u"1=0"_s : PePozitie(pozitie, u'(' + alese.join(u" OR "_s) + u')');
}

QString FiltruPozitieSubPozitiiPFLS(const TObjComanda& Obj) {
    return PePozitie(QString::number(Obj.Pozitie()),
                     u"(SubPozitie = 'P' OR SubPozitie LIKE 'F%' OR SubPozitie LIKE 'L%' OR SubPozitie LIKE 'S%')"_s);
}

QString FiltruPanouSubPozitiiPFLS(const TPanou& Panou) {
    // The trailing % also drops rows with more text after the glass number, such as F002T001S.
    return FiltruPozitieSubPozitiiPFLS(Panou) + u" AND NOT SubPozitie LIKE 'F___T%'"_s;
}

QString FiltruPanouInclusInComanda(const TPanou& Panou) {
    QStringList parti;
    // A member is included by its own flag, and the % after its prefix brings its glass along. The
    // L and S rows share one flag of the panel, while the P row is asked of the order. If nothing
    // is included, "1=0" matches no row.
    for (const TFereastraUsa* membru : Panou.ListaFerUsi())
        if (membru->InclusInComanda())
            parti << u"SubPozitie LIKE '%1%'"_s.arg(Pozitie_SubPozitie_Obj(*membru).SubPozitie);
    if (Panou.InclusInComandaPrLegAdausTocAcc()) parti << u"SubPozitie LIKE 'L%'"_s << u"SubPozitie LIKE 'S%'"_s;
    if (ComandaLui(Panou).ConsumElm_InclusInComanda(Panou.Pozitie(), u"P"_s)) parti << u"SubPozitie = 'P'"_s;
    return parti.isEmpty() ? u"1=0"_s
                           : PePozitie(QString::number(Panou.Pozitie()), u'(' + parti.join(u" OR "_s) + u')');
}

QString FiltruRamaSubPozitie2(TRama& Rama) {
    const auto [pozitie, prefix] = Pozitie_SubPozitie_Obj(*Rama.FParinteFereastraUsa);
    // Ring 1 of member F002 gives the pattern F002R01%.
    const QString rama = prefix + u'R' + FormatFloat(u"00"_s, Rama.NrRamaInListaRame());
    return PePozitie(pozitie, u"SubPozitie2 LIKE "_s + TextInFiltru(rama + u'%'));
}

QString FiltruAccesoriiPozitie(const TAccesorii& Acc, int Index) {
    const TObjComanda* obj = Acc.FParinteObj;
    // A list without an object asks for position INT_MAX and uses the prefix "A", since the cast
    // of a null pointer gives null. Index 7 on a window picks F000A007.
    const QString pozitie = QString::number(obj ? PozitiaDinComanda(*obj).Pozitie() : INT_MAX);
    const QString prefix = dynamic_cast<const TFereastraUsa*>(obj) ? u"F000A"_s : u"A"_s;
    return PePozitie(pozitie, Index < 0 ? u"SubPozitie LIKE "_s + TextInFiltru(prefix + u'%')
                                        : u"SubPozitie="_s + TextInFiltru(prefix + TreiCifre(Index)));
}

QString FiltruCategoriiDinCoduri(TDataSet& Categorii) {
    if (!Categorii.Active() || Categorii.IsEmpty()) return {};
    QStringList conditii;
    const TField& cod = Categorii.FieldByName(u"Cod"_s);
    // The field is looked up once and gives the value of the current row. The loop leaves the
    // table at its end.
    for (Categorii.First(); !Categorii.Eof(); Categorii.Next())
        conditii << u"(Categorie = "_s + TextInFiltru(cod.AsString()) + u')';
    return u'(' + conditii.join(u" or "_s) + u')';
}

// ---- Weights ----

namespace {

// Holds the fields of a consumption table so that they are looked up once and not for each row.
// Kg() reads the row that is current when it is called, and the table must outlive this object.
struct TCampuriGreutate {
    const TField &Cantitate, &ProcentPierdere, &Gramaj;

    explicit TCampuriGreutate(const TDataSet& consum)
        : Cantitate(consum.FieldByName(u"Cantitate"_s)), ProcentPierdere(consum.FieldByName(u"ProcentPierdere"_s)),
          Gramaj(consum.FieldByName(u"Gramaj"_s)) {}
    double Kg() const {
        // The quantity includes the loss, so it is divided out. A quantity of 11 with 10 percent
        // loss is 11 * 100 / 110 = 10, and with Gramaj 2000 that makes 20 kg. A percentage of -100
        // would divide by zero and counts as no weight.
        const double cuPierdere = ProcentPierdere.AsFloat() + 100;
        return cuPierdere == 0 ? 0 : Cantitate.AsFloat() * 100 / cuPierdere * Gramaj.AsFloat() / 1000;
    }
};

} // namespace

double GreutateKgRandConsum(const TDataSet& Consum) { return TCampuriGreutate(Consum).Kg(); }

// Adds up the weights and keeps the longest supply term, which is never below the starting value
// of TGreutateTermen. A closed table gives that starting value, and an open one is left at its
// end.
TGreutateTermen GreutateKgConsum(TDataSet& Consum) {
    TGreutateTermen total;
    if (!Consum.Active()) return total;
    const TCampuriGreutate campuri(Consum);
    const TField& termen = Consum.FieldByName(u"TermenAprovizionare"_s);
    for (Consum.First(); !Consum.Eof(); Consum.Next()) {
        total.Kg += campuri.Kg();
        total.TermenAprovizionare = std::max(total.TermenAprovizionare, termen.AsInteger());
    }
    return total;
}

TGreutateTermen GreutateKgConsumFiltrat(TDataSet& Consum, const QString& Filtru) {
    if (!Consum.Active()) return {};
    // Set up before the filter is switched on, so that it is switched off on every way out, even
    // by an exception. The sum is complete before the guard runs.
    const auto faraFiltru = qScopeGuard([&] { Consum.SetFiltered(false); });
    Consum.SetFilter(Filtru);
    Consum.SetFiltered(true);
    return GreutateKgConsum(Consum);
}

// ---- Orders ----

QString FiltruCodUnicComenzi(const std::vector<TComandaCFU*>& Comenzi) {
    QStringList coduri;
    // An order whose code is not positive adds an empty value, which takes a place in its group
    // but does not appear in the condition.
    for (const TComandaCFU* comanda : Comenzi)
        coduri << (comanda->FCodUnic > 0 ? QString::number(comanda->FCodUnic) : QString());
    return ConditieINPeGrupe(u"CodUnic"_s, coduri, 498);
}

QString FiltruIDUnicOferta(const std::vector<TComandaCFU*>& Comenzi) {
    QStringList iduri;
    for (const TComandaCFU* comanda : Comenzi) {
        // Checked before the id is put between quotes as it stands. One invalid id throws, and no
        // condition is returned for the others either.
        VerificaIDUnicOferta(comanda->FIDUnicOferta);
        iduri << u'\'' + comanda->FIDUnicOferta + u'\'';
    }
    return ConditieINPeGrupe(u"IDUnicOferta"_s, iduri, 490);
}

// Gives a plain pointer to a list that the window or panel keeps; null for a null object or one of
// another kind.
TAccesorii* AccesoriiFereastraSauPanou(const TObjComanda* Obj) {
    if (const auto* fereastra = dynamic_cast<const TFereastraUsa*>(Obj)) return fereastra->AccesoriiValide();
    const auto* panou = dynamic_cast<const TPanou*>(Obj);
    return panou ? panou->FAccesorii.get() : nullptr;
}
