// Turns the page's events into operations of TDispLivBaza.
#include "production/mobileserver/EditDispLiv.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "containers/NVTrsFieldNameV2.h"
#include "containers/NVTrsStringsV2.h"
#include "platform/base/Formate.h"
#include "production/mobileserver/MainModule.h"

#include <QBuffer>

namespace GestMobSrv {
namespace {

const QStringList ColoaneOferte =
    u"IDUnicOferta CodUnicOferta NumeFisier CodClient Nume DataLivrare OrasLivrare TaraLivrare CodIntern CodIntern2 "
    u"Dealer "
    "SerieProfile StradaLivrare TotalFerestreUsi CoduriUniceComanda DataTrecutInProd"_s.split(u' ');
// These stay among the grid's fields and are only made invisible, so each name here also has to
// stand in ColoaneOferte.
const QStringList ColoaneAscunse =
    u"IDUnicOferta CodUnicOferta CodClient Nume OrasLivrare TaraLivrare StradaLivrare CoduriUniceComanda "
    "DataTrecutInProd"_s.split(u' ');
const QStringList ColoaneFaraFiltru{u"DataLivrare"_s, u"TotalFerestreUsi"_s, u"DataTrecutInProd"_s};
// A new NrDispLivrare typed into a grid passes through the same checks as any stored edit, since
// posting it leads to VerificaMutarea.
const QStringList ColoaneEditabile{u"NrDispLivrare"_s, u"Pachet"_s, u"RastelLivrare"_s};

// What the settings cookie holds: its name there, and the page's value.
struct TSetare {
    QString InCookie, Valoare;
};
const TSetare Inaltimi[] = {
    {u"PnlSO.H"_s, u"pnlSouthOferte"_s}, {u"PnlT.H"_s, u"pnlTermopane"_s}, {u"PnlA.H"_s, u"pnlAccesorii"_s}};
const TSetare Casute[] = {{u"cbxA.C"_s, u"cbxAccesorii"_s}, {u"cbxT.C"_s, u"cbxTermopane"_s}};

} // namespace

// FBaza comes from the session and keeps its switches and filter between visits, so the page takes
// over its state where it has inputs for it and resets the filter, for which it has none.
TfrmEditDispLiv::TfrmEditDispLiv(TUniMainModule& sesiune)
    : TWebPage(sesiune, u"frmEditDispLiv"_s), FSesiune(sesiune), FBaza(sesiune.DispLivBaza()) {
    IncarcaSetariForma();
    Set(u"edtNrDispLiv"_s, FBaza.NrDispLiv());
    PregatesteOfertele();
    PregatesteElementele(FdbgFerestre, FBaza.uqFer, {u"RastelLivrare"_s, u"CodUnicElement"_s});
    PregatesteElementele(FdbgAccesorii, FBaza.uqAcc, {u"CodUnicElement"_s});
    PregatesteElementele(FdbgTermopane, FBaza.uqTerm, {u"CodBare"_s});
    On(u"btnIncludeOfInLiv"_s, [this] { FBaza.InclExclOfertaSelInLivrare(TDispLivBaza::Include); });
    On(u"btnExcludeOfDinLiv"_s, [this] { FBaza.InclExclOfertaSelInLivrare(TDispLivBaza::Exclude); });
    LeagaMeniul();
}

void TfrmEditDispLiv::PregatesteOfertele() {
    // The orders stay closed while the grid is set up; SetPerioada at the end opens them.
    FBaza.uqOferte.Close();
    FBaza.uqOferte.SetFiltered(false); // the filter of an earlier visit has no input that shows it
    FdbgOferte.SetDataSet(&FBaza.uqOferte);
    FdbgOferte.Fields = ColoaneOferte;
    FdbgOferte.Prepare = [this](TWebColumn& coloana) {
        FSesiune.TraduceColoana(coloana);
        coloana.Check = false; // a text that is empty in all orders has the size of a mark
        coloana.Visible = !ColoaneAscunse.contains(coloana.Field);
        coloana.Filters = !ColoaneFaraFiltru.contains(coloana.Field);
        coloana.Sorts = coloana.Field != u"DataLivrare"_s;
        return true;
    };
    FdbgOferte.Sort = [this](const QString& camp) { FBaza.uqOferte.SetIndexFieldNames(camp); };

    const TNVTrsStringsV2& ts = FSesiune.TS();
    Set(u"perioade"_s,
        QJsonArray{ts.rsPerioada3Luni, ts.rsPerioada6Luni, ts.rsPerioada1An, ts.rsPerioada2An, ts.rsPerioada3An});
    Set(u"cbxPerioada"_s, ts.rsPerioada3Luni);
    // The two boxes are only shown as FBaza has them. Calling its setters here would read the
    // orders anew each time.
    Set(u"cbxDoarDispCurenta"_s, FBaza.DoarDispCurenta());
    Set(u"cbxFaraDispLivrare"_s, FBaza.FaraDispLivrare());
    On(u"cbxPerioada"_s, [this] { FBaza.SetPerioada(Text(u"cbxPerioada"_s)); });
    On(u"cbxDoarDispCurenta"_s, [this] { FBaza.SetDoarDispCurenta(Value(u"cbxDoarDispCurenta"_s).toBool()); });
    On(u"cbxFaraDispLivrare"_s, [this] { FBaza.SetFaraDispLivrare(Value(u"cbxFaraDispLivrare"_s).toBool()); });
    // Comes last, when the grid and the events are in place, and reads the orders for the period
    // shown in the box.
    FBaza.SetPerioada(ts.rsPerioada3Luni);
}

// Sets up the grid of one kind: the common columns, then the kind's own ones, then the last scan.
void TfrmEditDispLiv::PregatesteElementele(TWebGrid& grid, TDataSet& elemente, const QStringList& coloaneProprii) {
    grid.SetDataSet(&elemente);
    grid.Fields << u"Denumire"_s << u"NrDispLivrare"_s << u"Locatie"_s << u"Pachet"_s << coloaneProprii
                << u"UltimaScanare"_s;
    grid.Prepare = [this](TWebColumn& coloana) {
        FSesiune.TraduceColoana(coloana);
        coloana.Editable = ColoaneEditabile.contains(coloana.Field);
        coloana.Lines = coloana.Field == u"UltimaScanare"_s;
        // The accessories grid gets 2 shares for the name, 1 each for four columns and 4 for the
        // last scan, so the scan takes 4 of 10.
        coloana.Flex = coloana.Lines ? 4 : coloana.Field == u"Denumire"_s ? 2 : 1;
        return true;
    };
}

// ---- The menu ----------------------------------------------------------------------------------------------------------

void TfrmEditDispLiv::LeagaMeniul() {
    On(u"inapoi"_s, [this] {
        // Stored before closing, so that a refused edit throws while the page is still open.
        FBaza.ExecutaPost();
        Close();
    });
    On(u"export"_s, [this] { Exporta(); });
    On(u"livrata"_s, [this] { FBaza.MarcheazaOfertaSelCaFiindLivrata(); });
    On(u"nelivrata"_s, [this] {
        // The work is done in the callback, with the code that the user entered.
        FSesiune.Intreaba(TWebDialog::Line, u"Marchează ca fiind nelivrată"_s, FSesiune.TS().rsCodIntern,
                          [this](const QString& cod) { FBaza.MarcheazaOfertaCaNelivrata(cod); });
    });
    On(u"dupaCodIntern"_s, [this] {
        IncludeComenzi(u"Include mai multe comenzi după Cod Intern"_s, FSesiune.TS().rsCodIntern,
                       &TDispLivBaza::IncludeComenziDupaCodIntern);
    });
    On(u"dupaCodUnic"_s, [this] {
        IncludeComenzi(u"Include mai multe comenzi după Cod Unic Ofertă"_s,
                       FSesiune.TS().FTrsFN->TranslateFieldName(u"CodUnicOferta"_s),
                       &TDispLivBaza::IncludeComenziDupaCodUnicOferta);
    });
    On(u"cutia1"_s, [this] { StergeCutia(u"Stergeti cutia de componente pentru %s?"_s, TNrCutieDiverseComp::Cutie1); });
    On(u"cutia2"_s,
       [this] { StergeCutia(u"Stergeti cutia 2 de componente pentru %s?"_s, TNrCutieDiverseComp::Cutie2); });
}

// Serves both kinds of code: the member function passed in decides which column is searched and
// which message an unknown code gets.
void TfrmEditDispLiv::IncludeComenzi(const QString& titlu, const QString& eticheta,
                                     QString (TDispLivBaza::*include)(const QStringList&)) {
    FSesiune.Intreaba(TWebDialog::Lines, titlu, eticheta, [this, include](const QString& coduri) {
        // One code per line. Blank lines and surrounding spaces need no care here, as
        // TDispLivBaza::IncludeComenzi trims each line and skips empty ones.
        if (const QString mesaje = std::invoke(include, FBaza, coduri.split(u'\n')); !mesaje.isEmpty())
            FSesiune.ShowMessage(mesaje);
    });
}

void TfrmEditDispLiv::StergeCutia(const QString& intrebare, TNrCutieDiverseComp nrCutie) {
    // The question names the selected order's file, so it is not asked without one. The deletion
    // itself checks the selection again when the answer arrives.
    if (!FBaza.uqOferte.Active() || FBaza.uqOferte.IsEmpty()) return;
    FSesiune.Intreaba(TWebDialog::Warning, u"Atenție"_s,
                      FSesiune.dmTalvikC().Mesaj(intrebare, {ValoareCampText(FBaza.uqOferte, u"NumeFisier"_s)}),
                      [this, nrCutie](const QString&) { FBaza.StergeCutiaCuDiverseAccLaOfertaSel(nrCutie); });
}

void TfrmEditDispLiv::Exporta() {
    // The spreadsheet is built in memory, and the download starts only once the name shows that
    // there was something to export.
    QBuffer fisier;
    fisier.open(QIODevice::WriteOnly);
    const QString nume = FBaza.ExportXLSPerElement(fisier);
    if (nume.isEmpty()) return FSesiune.ShowMessage(FSesiune.Translate(u"Dispoziția nu are elemente de exportat."_s));
    FSesiune.Download(nume, fisier.data());
}

// ---- What the browser keeps --------------------------------------------------------------------------------------------

void TfrmEditDispLiv::IncarcaSetariForma() {
    // Reads a text such as "PnlT.H=120|cbxA.C=1|" into names and values. The empty piece behind
    // the last bar gives an entry without a name, which no setting asks for.
    QHash<QString, QString> pastrate;
    for (const QString& pereche : FSesiune.Cookie(u"SetariForm_"_s + PageName()).split(u'|'))
        pastrate[pereche.section(u'=', 0, 0)] = pereche.section(u'=', 1);
    for (const TSetare& inaltime : Inaltimi) { // 0: as the style sheet has it
        // A height that is missing or is no number becomes 0 as well.
        Set(inaltime.Valoare, TextInIntreg(pastrate[inaltime.InCookie]).value_or(0));
        On(inaltime.Valoare, [this] { SalveazaSetariForma(); });
    }
    for (const TSetare& casuta : Casute) {
        // Only "1" checks a box, so without a cookie both are unchecked.
        Set(casuta.Valoare, pastrate[casuta.InCookie] == u"1"_s);
        On(casuta.Valoare, [this] {
            // FBaza has to know the new choice, as including, excluding and exporting read its
            // flags and not the page.
            PreiaCasutele();
            SalveazaSetariForma();
        });
    }
    // Passes on the restored boxes, or FBaza would keep the flags it had before until the first
    // click.
    PreiaCasutele();
}

// Writes all heights and boxes each time, since the cookie holds them in one text and a partial
// one would lose the rest.
void TfrmEditDispLiv::SalveazaSetariForma() {
    QString text;
    for (const TSetare& inaltime : Inaltimi)
        text += u"%1=%2|"_s.arg(inaltime.InCookie).arg(Value(inaltime.Valoare).toInt());
    for (const TSetare& casuta : Casute)
        text += u"%1=%2|"_s.arg(casuta.InCookie).arg(int(Value(casuta.Valoare).toBool()));
    FSesiune.SetCookie(u"SetariForm_"_s + PageName(), text, 0);
}

void TfrmEditDispLiv::PreiaCasutele() {
    // The windows have no box and take part in every operation that looks at the flags.
    FBaza.FerestreChecked = true;
    FBaza.AccesoriiChecked = Value(u"cbxAccesorii"_s).toBool();
    FBaza.TermopaneChecked = Value(u"cbxTermopane"_s).toBool();
    // The page gets the two choices back under names of their own, separate from the values of the
    // boxes.
    Set(u"cuAccesorii"_s, FBaza.AccesoriiChecked);
    Set(u"cuTermopane"_s, FBaza.TermopaneChecked);
}

} // namespace GestMobSrv
