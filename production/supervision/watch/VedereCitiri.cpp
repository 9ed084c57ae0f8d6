// Asks one counting query for each post and adds its rows up per user.
#include "production/supervision/watch/VedereCitiri.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/engine/LegaturiProces.h"
#include "platform/base/Cai.h"
#include "platform/base/Formate.h"
#include "platform/sql/SqlError.h"
#include "platform/sql/SqlQuery.h"
#include "production/clientcore/desktop/Dialoguri.h"
#include "production/clientcore/desktop/FunctiiGeneraleCXGrid.h"
#include "production/clientcore/desktop/GroupGrid.h"
#include "production/supervision/Asezare.h"
#include "production/supervision/SelectieData.h"

#include <QButtonGroup>
#include <QCheckBox>
#include <QDateEdit>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>

namespace {

// Fills an in-memory table of users against posts from one query per post. Arata builds the table
// once, with a column for each possible post, and Reimprospateaza empties and refills it:
// NumaraLaPost composes and opens a post's query, and AdunaPeUtilizatori adds its rows to the
// users' totals. The queries belong to Baza and stay open after the count, because the detailed
// export writes their rows out. The period text that names those files is kept in Baza too, so a
// refresh has to come before that export.
const QString User = u"User"_s, PostX = u"PostX"_s, FormatTotal = u"0.##"_s;

// In the order of their radio buttons.
constexpr TTipTotalCitiri Contorizari[] = {TTipTotalCitiri::Ore, TTipTotalCitiri::Numar, TTipTotalCitiri::Pret};

// Post 7 has the column "Post7". The table is created and filled under this name, and
// PuneTitlurile gets the number back out of it with NrPostDinCamp.
QString CampPost(int nr) { return u"Post%1"_s.arg(nr); }
QString NumarSiNume(const TPostWatch& post) { return QString::number(post.Cod) + u'-' + post.Denumire; }

QTimeEdit* CasetaOra(const char* nume) {
    auto* ora = Denumit(new QTimeEdit, nume);
    ora->setDisplayFormat(u"HH:mm"_s);
    AlegeParteaLaClic(*ora);
    return ora;
}

// The last time that an HH:mm box can show. Reimprospateaza takes it to mean the whole day, not a
// period that stops at 23:59:00.
const QTime SfarsitulZilei(23, 59);

TDateTime Moment(const QDateEdit& data, const QTimeEdit& ora) {
    const QDate zi = data.date();
    return TDateTime::FromDateAndTime(zi.year(), zi.month(), zi.day(), ora.time().hour(), ora.time().minute(), 0);
}

} // namespace

// The array is static, so the span stays valid after the return; it is built at the first call.
std::span<const TFelCitiri> FeluriCitiri() {
    static const TFelCitiri feluri[] = {
        {TTipCitiri::Ferestre, "tsFerestreCitite", "cxgFerestreCitite", u"Ferestre citite"_s},
        {TTipCitiri::Rame, "tsRameCitite", "cxgRameCitite", u"Rame citite"_s},
        {TTipCitiri::ProfileUnice, "tsProfileCitite", "cxgProfileCitite", u"Profile citite"_s},
        {TTipCitiri::Termopane, "tsTermopaneCitite", "cxgTermopaneCitite", u"Termopane citite"_s},
        {TTipCitiri::Accesorii, "tsAccesoriiCitite", "cxgAccesoriiCitite", u"Accesorii citite"_s},
    };
    return feluri;
}

TVedereCitiri::TVedereCitiri(const TLegaturiWatch& legaturi, const TFelCitiri& fel)
    : TVedere(legaturi), FTip(fel.Tip), FGrid(Denumit(new TGroupGrid, fel.Grid)),
      dtpDataStart(CasetaData("dtpDataStart")), dtpDataEnd(CasetaData("dtpDataEnd")),
      dtpOraStart(CasetaOra("dtpOraStart")), dtpOraEnd(CasetaOra("dtpOraEnd")),
      cbxSiSecundar(Bifa("cbxSiSecundar", u"Verifică și utilizator secundar"_s)) {
    FGrid->SetGroupBoxVisible(false);
    FGrid->SetFooterVisible(true);
    AdaugaInMeniu(*FGrid, "mnuExcel", u"Exportă în format Excel"_s, [this] { ExportaInExcel(this, FTotaluri); });
    AdaugaInMeniu(*FGrid, "mnuExcelDetaliat", u"Exportă în format Excel detaliat per post"_s,
                  [this] { ExportaExcelDetaliatPerPost(); });
    setLayout(InColoana({CreeazaOptiunile(), {FGrid, 1}}));
}

QLayout* TVedereCitiri::CreeazaOptiunile() {
    QBoxLayout* perioada =
        InRand({Eticheta("lblPerioada", u"Perioada:"_s), dtpDataStart, dtpOraStart, new QLabel(u"–"_s), dtpDataEnd,
                dtpOraEnd, Buton("btnRefresh", u"Reîmprospătare"_s, [this] { Reimprospateaza(); })});
    // The check box is at position 0, so the country's label and box go in at 1 and 2. On the
    // other tabs edtTaraLivrare stays null, and NumaraLaPost passes an empty country.
    QBoxLayout* filtre = InRand({cbxSiSecundar});
    if (FTip == TTipCitiri::Ferestre) {
        filtre->insertWidget(1, Eticheta("lblTaraLivrare", u"Țară livrare:"_s));
        filtre->insertWidget(2, edtTaraLivrare = CasetaText("edtTaraLivrare"));
    }
    QBoxLayout* feluri = InRand({});
    // The checked button's id is the index into Contorizari, so the texts here and that array must
    // keep the same order: 0 hours, 1 number of reads, 2 price. Number of reads is chosen at the
    // start.
    FContorizare =
        Optiuni(*feluri, u"rbtnContorizare"_s, {u"Ore de manoperă"_s, u"Număr de citiri"_s, u"Preț manoperă"_s});
    FContorizare->button(1)->setChecked(true);
    QGroupBox* contorizare = Grup("gbContorizare", u"Contorizare"_s);
    contorizare->setLayout(feluri);
    return InRand({Panou(InColoana({perioada, filtre})), contorizare});
}

// ---- The table of totals -----------------------------------------------------------------------------------------------

void TVedereCitiri::Arata() {
    // An active table means that everything below is done, so later calls change neither the dates
    // nor the columns. Reimprospateaza calls this as well and can therefore count on the fields
    // being there.
    if (FTotaluri.Active()) return;
    Baza().RefaceListaPosturi();
    FTotaluri.FieldDefs().Add(User, ftWideString, 20);
    // With three posts the fields are User, Post1, Post2 and Post3. The number is fixed at this
    // point; a later refresh changes titles but adds no columns.
    for (int nr = 1; nr <= Conexiune().NrMaxPosturi(); ++nr) FTotaluri.FieldDefs().Add(CampPost(nr), ftFloat);
    FTotaluri.CreateDataSet();
    // No change log is kept: a row is edited again for each read added to it, and the totals are
    // not sent back to a server.
    FTotaluri.SetLogChanges(false);
    // Keeps the users in alphabetical order, wherever their rows are appended.
    FTotaluri.SetIndexFieldNames(User);
    for (int i = 1; i < FTotaluri.FieldCount(); ++i) FTotaluri.Fields(i).SetDisplayFormat(FormatTotal);

    FGrid->SetDataSource(&FSursa);
    // The saved layout is read once the grid has its fields, and before the footers and widths
    // below, which build on what was read.
    CitesteSetariCXGrid(*FGrid, FGrid->objectName(), FLegaturi.FisierIniXML, false, false);
    std::vector<TGroupGridColumn> coloane = FGrid->Columns();
    const int locPentruTotal = FGrid->fontMetrics().horizontalAdvance(u'0') * 11; // a year's price, in bold
    for (TGroupGridColumn& coloana : coloane) {
        if (coloana.FieldName == User) continue;
        coloana.Footer = {skSum, FormatTotal};
        // A width equal to the default is taken as one that nobody chose and is replaced by room
        // for a total. A width that the user saved stays.
        if (coloana.Width == FGrid->DefaultWidth(FTotaluri.FindField(coloana.FieldName)))
            coloana.Width = locPentruTotal;
    }
    FGrid->SetColumns(coloane);
    PuneTitlurile();
    // The start time is left at the editor's own 00:00, so the first period offered is the whole
    // of today.
    for (QDateEdit* data : {dtpDataStart, dtpDataEnd}) data->setDate(QDate::currentDate());
    dtpOraEnd->setTime(SfarsitulZilei);
}

// A column that gets another title gets room for it.
void TVedereCitiri::PuneTitlurile() {
    std::vector<TGroupGridColumn> coloane = FGrid->Columns();
    bool schimbate = false;
    for (TGroupGridColumn& coloana : coloane) {
        TField& camp = FTotaluri.FieldByName(coloana.FieldName);
        const QString post = Baza().PostNr(TNVTalvikWathBaza::NrPostDinCamp(coloana.FieldName)).Denumire;
        // Three cases: the user column gets its translated title, a post with a name shows that
        // name, and one without a name shows its field name, such as Post7.
        const QString titlu = coloana.FieldName == User ? dm().TS().rsUtilizator
                              : post.isEmpty()          ? coloana.FieldName
                                                        : post;
        // Columns whose title is unchanged are left alone, with the width the user gave them. For
        // the others the width can grow but not shrink, and the grid is set again only when
        // something changed.
        if (titlu == camp.DisplayLabel()) continue;
        camp.SetDisplayLabel(titlu);
        coloana.Width = std::max(coloana.Width, FGrid->DefaultWidth(&camp));
        schimbate = true;
    }
    if (schimbate) FGrid->SetColumns(coloane);
}

void TVedereCitiri::LimbaSchimbata() {
    if (FTotaluri.Active()) PuneTitlurile();
}

void TVedereCitiri::ScrieSetari(TRegistru&) {
    // Without this test a tab that was not opened would save a grid that had not read its settings
    // yet, over the good ones.
    if (FTotaluri.Active()) SalveazaSetariCXGrid(*FGrid, FGrid->objectName(), FLegaturi.FisierIniXML, false, false);
}

// ---- Counting ----------------------------------------------------------------------------------------------------------

void TVedereCitiri::Reimprospateaza() {
    Conecteaza();
    Arata();
    Baza().RefaceListaPosturi();
    PuneTitlurile();
    // These two switches live in dm and not in this tab, so they are set at each refresh, before
    // any query text is composed.
    dm().VerificaSiPostSecundarLaContorCitiri = cbxSiSecundar->isChecked();
    dm().VerificaPerStatieLaContorCitiri = false;
    const TDateTime start = Moment(*dtpDataStart, *dtpOraStart), end = Moment(*dtpDataEnd, *dtpOraEnd);

    // Held until the method is left, by an error too, so the grid does not follow the row-by-row
    // filling.
    const TControlsLock blocat(FTotaluri);
    FTotaluri.EmptyDataSet();
    Conexiune().TableExists_Talvik(dm().NumeTabelDinTip(FTip, start), true);
    // Has to come before the loop: NumaraLaPost adds to a post's query text and takes an empty
    // text to mean that there is nothing to count.
    Baza().Reset_uqTemp();
    QStringList nenumarate;
    for (int i = 0; i < Baza().Posturi_Length(); ++i) {
        const TPostWatch& post = Baza().GetPost(i);
        // A post with no kind of its own is counted on each of the tabs; the others are counted on
        // the tab of their kind.
        if (post.TipCitiri != TTipCitiri::Fara && post.TipCitiri != FTip) continue;
        try {
            // An end of 5 March 23:59 becomes 6 March 00:00, so the reads of the last minute are
            // in. An end such as 14:30 is passed as it is. The period text below keeps the end
            // that the user sees.
            NumaraLaPost(post, start, dtpOraEnd->time() == SfarsitulZilei ? end.Date() + 1 : end);
        } catch (const EDatabaseError& e) { // such as a wrong filter of the post
            // A lost connection would fail for the remaining posts too, so it ends the refresh.
            // Any other database error is noted for its post and the loop goes on.
            if (EsteConexiunePierduta(e)) throw;
            nenumarate << TraduceTextGeneral(u"Citirile postului %1 nu pot fi numărate: %2"_s)
                              .arg(NumarSiNume(post), e.Message());
        }
    }

    const QString format = FormatSettings().ShortDateFormat + u' ' + FormatSettings().LongTimeFormat;
    Baza().PerioadaSiSursaCitiriInUqTemp =
        u"%1-%2-%3"_s.arg(FormatDateTime(format, start), FormatDateTime(format, end), NumeTipCitiri(FTip, dm().TS()));
    // Raised last, when the totals of the other posts are in the table and the period text is set,
    // so the message does not cost the user those results.
    if (!nenumarate.isEmpty()) throw EMesajUtilizator(nenumarate.join(u'\n'));
}

TSqlQuery* TVedereCitiri::CitirilePostului(const TPostWatch& post) const {
    // Codes start at 1 and the queries at 0: post 5 uses query 4.
    return post.Cod <= Baza().NrUqTemp() ? &Baza().GetUqTemp(post.Cod - 1) : nullptr;
}

void TVedereCitiri::NumaraLaPost(const TPostWatch& post, TDateTime start, TDateTime end) {
    TSqlQuery* citiri = CitirilePostului(post);
    if (!citiri) return;
    const TTipTotalCitiri cerut = Contorizari[FContorizare->checkedId()];
    const bool cuManopere = !post.CoduriManopere.isEmpty();
    // With labour codes the query itself returns the hours or the price asked for. Without them it
    // can only count reads, and the hours are worked out below from the post's minutes.
    dm().VerificaContorCitiri_TipTotal = cuManopere ? cerut : TTipTotalCitiri::Numar;
    // Each pass adds one year's elements to the same query. For a period from December 2024 to
    // February 2025 the years are 2025, 2024 and 2023. A full last day of 31 December 2024 arrives
    // here as 1 January 2025, so the loop then starts at 2025.
    for (int an = end.Year(); an >= start.Year() - 1; --an) // last year's elements are still being read
        dm().AdaugaLaSQLCitiri(*citiri, {.DataOferta = TDateTime::FromDate(an, 1, 1),
                                         .TipContor = FTip,
                                         .CoduriManopere = post.CoduriManopere,
                                         .NrPost = post.Cod,
                                         .TaraLivrare = edtTaraLivrare ? edtTaraLivrare->text() : QString(),
                                         .FiltruSuplim = post.FiltruCitiri,
                                         .DataStart = start,
                                         .DataEnd = end,
                                         .Detaliat = true});
    // No year contributed any text. The query stays closed, and the detailed export passes over
    // it.
    if (citiri->SQL().IsEmpty()) return;
    citiri->Open();
    // The last argument is what one read is worth: a post at 120 minutes a read gives 2 hours for
    // each. In the other cases the values are added as the query returned them.
    AdunaPeUtilizatori(*citiri, post.Cod, cerut == TTipTotalCitiri::Ore && !cuManopere ? post.MinuteManopera / 60 : 1);
}

// A read by two users counts half for each.
void TVedereCitiri::AdunaPeUtilizatori(TSqlQuery& citiri, int nrPost, double valoareaUneiCitiri) {
    // The value is taken by position, so it must stay the query's first column; the user and the
    // number of users are found by name.
    const TField &valoare = citiri.Fields(0), &cine = citiri.FieldByName(PostX),
                 &cati = citiri.FieldByName(u"NrUtiliz"_s);
    TField &user = FTotaluri.FieldByName(User), &total = FTotaluri.FieldByName(CampPost(nrPost));
    for (citiri.First(); !citiri.Eof(); citiri.Next()) {
        // A user's first read opens a row and later ones edit it. The field references taken above
        // follow the current row, so they serve for both.
        FTotaluri.Locate(User, cine.AsString()) ? FTotaluri.Edit() : FTotaluri.Append();
        user.SetAsString(cine.AsString());
        // A user whose values are zero or missing still gets a row, with an empty total. The
        // divisor is at least 1, so a missing number of users counts as one: a value of 1 shared
        // by two users, worth 2 hours, adds 1 / 2 * 2 = 1 to each.
        if (valoare.AsFloat() > 0)
            total.SetAsFloat(total.AsFloat() + valoare.AsFloat() / std::max(cati.AsInteger(), 1) * valoareaUneiCitiri);
        FTotaluri.Post();
    }
}

// Writes the rows behind the totals, one export per post, from the queries that the last refresh
// left open; posts that were not counted have no open query and are skipped.
void TVedereCitiri::ExportaExcelDetaliatPerPost() {
    for (int i = 0; i < Baza().Posturi_Length(); ++i) {
        const TPostWatch& post = Baza().GetPost(i);
        TSqlQuery* citiri = CitirilePostului(post);
        if (!citiri || !citiri->Active()) continue;
        // Sorts by user and, where the query has a Cod_Mag column, by that within each user. An
        // index on a field that is not there would fail, hence the test.
        citiri->SetIndexFieldNames(citiri->FindField(u"Cod_Mag"_s) ? u"PostX;Cod_Mag"_s : PostX);
        const QString titlu = NumarSiNume(post);
        citiri->FieldByName(PostX).SetDisplayLabel(titlu);
        // The period holds dates and times in the user's format, whose separators may not be
        // allowed in file names, so the whole name goes through NumeFisierValid.
        ExportaInExcel(this, *citiri, NumeFisierValid(Baza().PerioadaSiSursaCitiriInUqTemp + u'-' + titlu));
    }
}
