// The columns that a plant adds to its offers and orders ("CampuriSupOfCom"), as parts of the statements that write rows.
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/ListeTexte.h"
#include "KSComponents/text/StringTree.h"
#include "containers/NVTrsStringsV2.h"
#include "design/bom/Legaturi.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/engine/offers/RandSQL.h"
#include "design/localdb/DateLoc.h"
#include "design/orders/ComandaCFU.h"

namespace {

// Collects columns with numbered parameters: "SI1", "SI2" ...
class TFragment {
public:
    // The prefix keeps these parameters apart from others that the caller puts into the same
    // statement, so two fragments that share one TSqlParams need different prefixes.
    explicit TFragment(const QString& prefix, TTipScriereSQL tip = TTipScriereSQL::INSERT)
        : FPrefix(prefix), FTip(tip) {}

    // Each entry begins with a comma, so the texts are meant to follow at least one other column,
    // and they stay empty when nothing is added. Two columns A and B with prefix "SI" give ", A,
    // B" and ", :SI1, :SI2"; for an update with "SU" they give ", A=:SU1, B=:SU2" and Values stays
    // empty.
    TTexteCampuriSup Texte;

    // Returns the name of the column's parameter.
    QString Adauga(const QString& coloana) {
        // A number is used up only with a column, and the caller must put exactly one value into
        // its parameters under the name returned.
        const QString parametru = FPrefix + QString::number(++FNumar);
        Texte.Campuri += u", "_s + NumeSQL(coloana);
        if (FTip == TTipScriereSQL::INSERT)
            Texte.Values += u", :"_s + parametru;
        else
            Texte.Campuri += u"=:"_s + parametru;
        return parametru;
    }

private:
    QString FPrefix;
    TTipScriereSQL FTip;
    int FNumar = 0;
};

// Trimmed, so that a rule of nothing but blanks counts as none.
QString Regula(const TDataSet& definitie, const QString& camp) { return CitesteCampText(definitie, camp).trimmed(); }

// The value is a list of accessory parameters or selected options.
bool EsteLista(const TDataSet& definitie) {
    return !Regula(definitie, u"ParametriAccesorii"_s).isEmpty() || !Regula(definitie, u"ListaOptiuniSel"_s).isEmpty();
}

// Joins the values of the accessory parameters with those options that are both named in the
// definition and selected in the order: "A,B,C" in the definition and B and D selected leave B.
QString ValoareaListei(const TDataSet& definitie, TComandaCFU& cfu) {
    const QString parametri = Regula(definitie, u"ParametriAccesorii"_s);
    TStringList valori = parametri.isEmpty() ? TStringList() : cfu.ListaValoriParametriAccesorii(parametri);
    TStringList optiuni = ImparteTextInLista(Regula(definitie, u"ListaOptiuniSel"_s), u',', true);
    IntersecteazaListe(optiuni, ListaDinText(cfu.OptiuniSelCumulat()));
    AdaugaRanduriNoi(valori, optiuni);
    // Makes the text depend on the values alone, not on the order in which they were gathered.
    valori.Sort();
    QString valoare = UnesteListaCuVirgule(valori);

    if (const QString functie = Regula(definitie, u"FuncPostProcesare"_s); !functie.isEmpty()) {
        // The node collects what the function has to report; it is dropped again below if it
        // stayed empty, so that no bare heading is left among the messages.
        TStringTreeNode* nod = cfu.FVarNV->Mesaje->AddChild(cfu.FRS->rsComanda);
        valoare = cfu.FNVEng->Legaturi()->FunctiePostProcesareCampSup(functie, valoare, nod, nod);
        TStringTreeNode::DeleteAndNilIfEmpty(nod);
    }
    // Cut after the post-processing, so that its result is bound by the column's length too.
    return valoare.left(ValoareCampInt(definitie, u"Lungime"_s));
}

// The type of the source field decides how the value is passed. Adauga is called only within the
// handled cases, so a field of another type adds neither a column nor a parameter and the two stay
// in step.
void AdaugaCopia(TFragment& fragment, TSqlParams& p, const QString& coloana, const TField& sursa) {
    switch (sursa.DataType()) {
    case ftString:
    case ftWideString:
    case ftMemo:
    case ftWideMemo: return AdaugaParamText(p, fragment.Adauga(coloana), sursa.AsString());
    case ftInteger:
    case ftFloat:
    case ftBCD: return AdaugaParamFloat(p, fragment.Adauga(coloana), sursa.AsFloat());
    case ftDate:
    case ftTime:
    case ftDateTime:
    case ftTimeStamp: return AdaugaParamDinCamp(p, fragment.Adauga(coloana), sursa);
    case ftBlob: return AdaugaParamBlob(p, fragment.Adauga(coloana), sursa.AsBytes());
    default: return;
    }
}

} // namespace

// A column gets a value from its list rule or else from its price variable; when a definition has
// both, the list wins. A column with neither is left out of the statement, so an update does not
// touch it.
TTexteCampuriSup TFunctiiNV::AdaugaCampuriSupCuParametriPtScriere(TTipScriereSQL tipScriere, TComandaCFU& cfu,
                                                                  TSqlParams& p, const QString& numeTabel) {
    const auto definitii = DateLoc().ListaCDSCampuriSupOfCom(numeTabel, false);
    if (!definitii) return {};
    const QStringList coloane = DateLoc().ListaCampuriSupOfCom(numeTabel, false, u","_s).split(u',');
    TFragment fragment(tipScriere == TTipScriereSQL::INSERT ? u"SI"_s : u"SU"_s, tipScriere);
    for (definitii->First(); !definitii->Eof(); definitii->Next()) {
        const QString coloana = ValoareCampText(*definitii, u"Nume"_s);
        if (!coloane.contains(coloana, Qt::CaseInsensitive)) continue; // the program writes it
        const QString variabila = Regula(*definitii, u"VarFormarePret"_s);
        if (EsteLista(*definitii))
            AdaugaParamText(p, fragment.Adauga(coloana), ValoareaListei(*definitii, cfu));
        else if (!variabila.isEmpty())
            AdaugaParamFloat(p, fragment.Adauga(coloana), cfu.ValVariabilaAdausuriInsumata(variabila));
    }
    return fragment.Texte;
}

TTexteCampuriSup TFunctiiNV::CopiereCampuriSupDinTabelInTabel(TTipTransferCampuriSup tipTransfer, TSqlParams& p,
                                                              const TDataSet& cdsTabelBaza, TDataSet& cdsCampuriSup) {
    // All three must be filled for a column to be copied: visible in the source, visible in the
    // target, and marked for copying. Any text counts as a tick.
    const QStringList bife =
        tipTransfer == ttcsOfCom
            ? QStringList{u"VizibilInOferte"_s, u"VizibilInComenzi"_s, u"SeCopiazaDinOferteInCom"_s}
            : QStringList{u"VizibilInComenzi"_s, u"VizibilInComenziEx"_s, u"SeCopiazaDinComInComEx"_s};
    const auto bifat = [&](const QString& camp) { return !ValoareCampText(cdsCampuriSup, camp).isEmpty(); };

    // What the table of orders has no column for, or has one of its own, is not copied.
    const QStringList aleComenzii = DateLoc().ListaCampuriSupOfCom(u"Comenzi"_s, false, u","_s).split(u',');
    TFragment fragment(u"SC"_s);
    cdsCampuriSup.SetActive(true);
    for (cdsCampuriSup.First(); !cdsCampuriSup.Eof(); cdsCampuriSup.Next()) {
        // Lists are never copied here; for ComenziEx the method below takes them. A price variable
        // is left out only on the way from offer to order, while from order to ComenziEx its
        // stored value is copied.
        const bool seRecalculeaza = EsteLista(cdsCampuriSup) ||
                                    (tipTransfer == ttcsOfCom && !Regula(cdsCampuriSup, u"VarFormarePret"_s).isEmpty());
        if (seRecalculeaza || !std::ranges::all_of(bife, bifat)) continue;
        const QString coloana = ValoareCampText(cdsCampuriSup, u"Nume"_s);
        if (tipTransfer == ttcsOfCom && !aleComenzii.contains(coloana, Qt::CaseInsensitive)) continue;
        // A column that the source lacks, or that is null there, is left out of the statement
        // instead of being written as null.
        const TField* sursa = cdsTabelBaza.FindField(coloana);
        if (sursa && !sursa->IsNull()) AdaugaCopia(fragment, p, coloana, *sursa);
    }
    return fragment.Texte;
}

// Takes the list columns that CopiereCampuriSupDinTabelInTabel passes over, as they are stored,
// and asks for one tick instead of three. Its own prefix lets both fragments share the same
// parameters.
TTexteCampuriSup TFunctiiNV::CopiereCampuriSupParamAccSiOptSelDinTabelInTabel(TSqlParams& p,
                                                                              const TDataSet& cdsTabelBaza,
                                                                              TDataSet& cdsCampuriSup) {
    TFragment fragment(u"SCA"_s);
    cdsCampuriSup.SetActive(true);
    for (cdsCampuriSup.First(); !cdsCampuriSup.Eof(); cdsCampuriSup.Next()) {
        if (ValoareCampText(cdsCampuriSup, u"VizibilInComenziEx"_s).isEmpty() || !EsteLista(cdsCampuriSup)) continue;
        const QString coloana = ValoareCampText(cdsCampuriSup, u"Nume"_s);
        // Passed as text without looking at the field's type, since ValoareaListei gives these
        // columns text.
        if (const TField* sursa = cdsTabelBaza.FindField(coloana); sursa && !sursa->IsNull())
            AdaugaParamText(p, fragment.Adauga(coloana), sursa->AsString());
    }
    return fragment.Texte;
}
