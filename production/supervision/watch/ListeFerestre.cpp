// The statements of the three window lists.
#include "production/supervision/watch/ListeFerestre.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/engine/LegaturiProces.h"
#include "platform/settings/Registru.h"
#include "production/clientcore/desktop/GriduriUrmarire.h"
#include "production/clientcore/desktop/KSComboBox.h"
#include "production/supervision/Asezare.h"
#include "production/supervision/ColoanePastrate.h"
#include "production/supervision/ListaSQL.h"

#include <QLabel>
#include <QPushButton>

namespace {

constexpr int MaximFerestre = 2000000, MaximRastele = 10000;
const QString ValoarePostNescanate = u"cboxPostFerNescanate"_s;

// The outer join keeps a window whose order is not in that year's table; its order columns are
// then null. The text relies on the windows table being named f, and ends with a line break so
// that WHERE can follow it directly.
QString CuOferta(TDateTime an) {
    return u"LEFT OUTER JOIN %1 AS o\nON f.IDUnicOferta = o.IDUnicOferta\n"_s.arg(
        TDataModuleTalvikClient::NumeTabelOferte(an));
}

} // namespace

TVedereLista::TVedereLista(const TLegaturiWatch& legaturi, const QString& eticheta, const char* numeAlegere,
                           TListaSQL* lista)
    : TVedere(legaturi), FAlegere(Denumit(new TKSComboBox, numeAlegere)), FLista(lista) {
    // Button, choice and a changed row maximum share this one action. It calls the virtual method
    // at the time of the event, so each derived view runs its own query.
    const TActiune reimprospateaza = [this] { Reimprospateaza(); };
    FAlegere->setMaxVisibleItems(20);
    FAlegere->setMinimumWidth(120);
    LaAlegere(*FAlegere, reimprospateaza);
    FLista->DupaSchimbareArticoleMax = reimprospateaza;
    setLayout(InColoana({InRand({Eticheta("lblAlegere", eticheta), FAlegere,
                                 Buton("btnRefresh", u"Reîmprospătare"_s, reimprospateaza)}),
                         {FLista, 1}}));
}

void TVedereLista::LimbaSchimbata() { TraduceTitluri(FLista->DBGrid()); }
void TVedereLista::SalveazaModificarile() { PostDacaEditare(FLista->uq); }
// An override that stores values of its own has to call this one as well, as TVedereFerNescanate
// does, or the columns are not stored.
void TVedereLista::ScrieSetari(TRegistru&) { FLista->SalveazaColoane(); }

// Builds one SELECT for each usable year and joins them. The same perechi serve the whole
// statement, so both parts may refer to the same parameter.
void TVedereLista::DeschidePeDoiAni(const std::function<QString(TDateTime)>& select, const QVariantList& perechi) {
    const TDateTime acum = dm().DataDePeServer();
    QStringList parti;
    // In March 2024 the dates are March 2023 and March 2024, which lead to the tables of 2023 and
    // 2024. A year takes part only if it has both windows and orders, because the selects join the
    // two.
    for (const TDateTime an : {acum.AddMonths(-12), acum})
        if (Conexiune().TableExists_Talvik(dm().NumeTabelFerestre(an)) &&
            Conexiune().TableExists_DL(dm().NumeTabelOferte(an)))
            parti << u"SELECT\n"_s + FLista->Top() + select(an);
    // With no usable year there is no statement to open; closing also removes the rows of an
    // earlier refresh.
    if (parti.isEmpty()) return FLista->uq.Close();
    // Top() stands in each part but Limit() only once, after the last one. UNION ALL keeps equal
    // rows, which a plain UNION would merge.
    FLista->Deschide(parti.join(u"\n\nUNION ALL\n\n"_s) + FLista->Limit(), perechi);
}

// ---- Windows with their glass units ------------------------------------------------------------------------------------

TVedereFerCuTerm::TVedereFerCuTerm(const TLegaturiWatch& legaturi)
    : TVedereLista(legaturi, u"Date în lucru de:"_s, "cboxPerioadaFerCuTerm",
                   new TListaSQL("dbgfFerCuTerm", legaturi.dmTalvikC.NVConn().ucDL(), {}, MaximFerestre)) {
    // Each item carries its number of months.
    FAlegere->addItem(u"o saptamana"_s, 0);
    FAlegere->addItem(u"o luna"_s, 1);
    for (const int luni : {3, 6, 12}) FAlegere->addItem(FormateazaMesaj(u"%s luni"_s, {QString::number(luni)}), luni);
    // Index 1 is "o luna", so the view starts with one month.
    FAlegere->setCurrentIndex(1);
    FAlegere->SetExt_TraduceLocal(TraduceTextGeneral);
    FLista->SetFiltrareFormatSQL(true);
    FLista->PermiteExportul();
}

// A window with three glass units gives three rows, and one without any still gives a row, with
// the unit's columns null.
void TVedereFerCuTerm::Reimprospateaza() {
    Conecteaza();
    const auto select = [this](TDateTime an) {
        return u"f.Locatie, f.IDUnicOferta, o.Nume, o.CodIntern, f.CodCicluProd, f.Denumire, f.Culoare, "
               "t.CodBare AS TermCodBare, t.Locatie AS TermLocatie, t.Denumire AS TermDenumire\n"
               "FROM %1 AS f\nLEFT OUTER JOIN %2 AS t\n"
               "ON f.IDUnicOferta = t.IDUnicOferta AND f.CodUnicElement = t.CodUnicElement\n"
               "%3WHERE f.Data>:1"_s.arg(dm().NumeTabelFerestre(an), dm().NumeTabelTermopane(an), CuOferta(an));
    };
    const TDateTime acum = dm().DataDePeServer();
    const int luni = FAlegere->currentData().toInt();
    // The item's data decides, not its text, which may be translated: 0 goes back seven days, 3
    // goes back three calendar months. Both years compare with the same :1, so one pair is enough.
    DeschidePeDoiAni(select, {u"1"_s, luni == 0 ? acum - 7 : acum.AddMonths(-luni)});
}

// ---- Windows not yet scanned -------------------------------------------------------------------------------------------

TVedereFerNescanate::TVedereFerNescanate(const TLegaturiWatch& legaturi)
    : TVedereLista(
          legaturi, u"Post:"_s, "cboxPostFerNescanate",
          new TListaSQL("dbgfFerNescanate", legaturi.dmTalvikC.NVConn().ucDL(), legaturi.FisierIni, MaximFerestre)) {
    // Posts count from 1 and indexes from 0, so index 0 is post 1. The item's text goes into a
    // column name in Reimprospateaza and must stay a bare number.
    for (int nr = 1; nr <= Conexiune().NrMaxPosturi(); ++nr) FAlegere->addItem(QString::number(nr));
    PicteazaElemente(FLista->DBGrid(), Baza(), false);
    FLista->PermiteExportul();
}

void TVedereFerNescanate::CitesteSetari(const TRegistru& registru) {
    const int ales = registru.ReadInteger(ValoarePostNescanate, 0);
    // The stored value is an index, not a post number. If 9 was stored and only 8 posts remain,
    // the valid indexes are 0 to 7 and the first post is chosen.
    FAlegere->setCurrentIndex(ales >= 0 && ales < FAlegere->count() ? ales : 0);
}

void TVedereFerNescanate::ScrieSetari(TRegistru& registru) {
    registru.WriteInteger(ValoarePostNescanate, FAlegere->currentIndex());
    TVedereLista::ScrieSetari(registru);
}

void TVedereFerNescanate::LimbaSchimbata() {
    TraduceTitluri(FLista->DBGrid(), [this] { NumestePosturile(); });
}

void TVedereFerNescanate::Reimprospateaza() {
    Conecteaza();
    QStringList posturi;
    // Each post brings three columns, for post 2 Post2, Post2Data and Post2Statie. All posts are
    // read, not just the chosen one, so a row also shows where else the window was scanned.
    for (int nr = 1; nr <= Conexiune().NrMaxPosturi(); ++nr)
        posturi << u"f.Post%1, f.Post%1Data, f.Post%1Statie"_s.arg(nr);
    const auto select = [&](TDateTime an) {
        // Both years get the same columns in the same order, as UNION ALL requires. Choosing post
        // 3 ends the statement with WHERE f.Post3='NO'.
        return u"o.Nume, o.CodIntern, o.Dealer, o.DataLivrare, o.SerieProfile, o.Culoare, \n"
               "f.CodCicluProd, f.Denumire, f.Locatie, f.IDUnicOferta, f.NrFisiereCNC, \n"
               "%1\nFROM %2 AS f\n%3WHERE f.Post%4='NO'"_s.arg(posturi.join(u", "_s), dm().NumeTabelFerestre(an),
                                                               CuOferta(an), FAlegere->currentText());
    };
    DeschidePeDoiAni(select);
    PuneTitluri(FLista->DBGrid(), [this] { NumestePosturile(); });
}

// As in the element grids of an order; a number without post keeps the name of its column.
void TVedereFerNescanate::NumestePosturile() {
    TDBGrid& grid = FLista->DBGrid();
    for (int i = 0; i < grid.ColumnCount(); ++i) {
        TGridColumn& coloana = grid.Column(i);
        const QString post = Baza().ColoanaElement(coloana.FieldName()).Titlu.value_or(QString());
        // Besides columns without a post title, this skips those without a field, which the label
        // below would dereference.
        if (post.isEmpty() || !coloana.Field()) continue;
        coloana.SetTitle(post);
        coloana.Field()->SetDisplayLabel(post);
    }
}

// ---- Delivery racks ----------------------------------------------------------------------------------------------------

TVedereRastele::TVedereRastele(const TLegaturiWatch& legaturi)
    : TVedereLista(
          legaturi, u"An:"_s, "cboxAnRastele",
          new TListaSQL("dbgfRasteleLivrare", legaturi.dmTalvikC.NVConn().ucDL(), legaturi.FisierIni, MaximRastele)) {
    // The three fields named here are also in the SELECT of Reimprospateaza; a change to one list
    // has to be made in the other.
    FLista->PermiteEditarea(u"RastelLivrare"_s, u"IDUnicOferta;CodUnicElement"_s);
}

// The years are asked of the server, so they are filled in here, after the login, and not in the
// constructor.
void TVedereRastele::CitesteSetari(const TRegistru&) {
    FAlegere->addItems(Conexiune().AniCuTabel(Conexiune().TblNames().ferestre));
}

// Only the first showing loads the list; coming back to the tab keeps the rows until a refresh or
// another choice.
void TVedereRastele::Arata() {
    if (!FLista->uq.Active()) Reimprospateaza();
}

void TVedereRastele::Reimprospateaza() {
    Conecteaza();
    // Without any year to choose, the empty text would convert to year 0 and give a meaningless
    // table name.
    if (FAlegere->currentIndex() < 0) return;
    // Only the year matters for the table, so 1 January stands for all of it.
    const QString tabel = dm().NumeTabelFerestre(TDateTime::FromDate(FAlegere->currentText().toInt(), 1, 1));
    FLista->Deschide(
        u"SELECT\n%1IDUnicOferta, CodUnicComanda, NumeFisier, CodUnicElement, Denumire, RastelLivrare\nFROM %2%3"_s.arg(
            FLista->Top(), tabel, FLista->Limit()));
}
