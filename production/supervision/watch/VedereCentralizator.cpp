// Moves orders and production cycles into summaries and out of them.
#include "production/supervision/watch/VedereCentralizator.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/engine/LegaturiProces.h"
#include "platform/base/Formate.h"
#include "platform/desktop/EventErrors.h"
#include "platform/settings/Registru.h"
#include "production/clientcore/desktop/Dialoguri.h"
#include "production/clientcore/desktop/FrameCentralizator.h"
#include "production/supervision/Asezare.h"
#include "production/supervision/ColoanePastrate.h"
#include "production/supervision/ListaSQL.h"
#include "production/supervision/SelectieData.h"

#include <QPushButton>
#include <QSplitter>
#include <QStyle>

// Builds a list of candidates beside a summary frame and carries rows between the two. A derived
// class hands the constructor a TFel with its names and texts, and supplies the candidates'
// statement and the step that adds one candidate. CitesteSetari has to run before Arata, since it
// sets the starting width and hides the panels that Arata then looks at. The candidates are the
// codes that the summary table does not hold, so Adauga and Sterge both change the sheet in FCentr
// first and refresh FCandidati afterwards.
TVedereCentralizator::TVedereCentralizator(const TLegaturiWatch& legaturi, const TFel& fel)
    : TVedere(legaturi), FCentr(Denumit(new TFrameCentr, fel.Frame)), FFel(fel),
      FCandidati(new TListaSQL(fel.Candidati, Conexiune().ucDL(),
                               fel.ValoareLatime.isEmpty() ? QString() : legaturi.FisierIni, 0)) {
    FCentr->Initializare(dm(), fel.Tip, legaturi.FisierIni);
    const auto cuSemn = [this](QPushButton* buton, QStyle::StandardPixmap semn, const QString& sfat) {
        buton->setIcon(style()->standardIcon(semn));
        buton->setToolTip(sfat);
        return buton;
    };
    // Needs a current candidate; the member Adauga then asks for an open sheet as well. The
    // virtual AdaugaCandidatul is called inside the lambda and not here, because the derived part
    // of the object does not exist yet while this constructor runs.
    const auto adauga = [this] {
        if (FCandidati->uq.Active() && !FCandidati->uq.IsEmpty()) Adauga([this] { AdaugaCandidatul(FCandidati->uq); });
    };
    // The empty widgets at both ends share the spare height and so keep the buttons in the middle.
    // They count as positions too: add is at 1 and remove at 2, which the cycles' constructor
    // relies on.
    FButoane = InColoana({{new QWidget, 1},
                          cuSemn(Buton("btnAdauga", {}, adauga), QStyle::SP_ArrowRight, u"Adaugă"_s),
                          cuSemn(Buton("btnSterge", {}, [this] { Sterge(); }), QStyle::SP_ArrowLeft, u"Șterge"_s),
                          {new QWidget, 1}});
    FPanouCandidati = Denumit(Panou(InRand({{FCandidati, 1}, FButoane})), "pnlCandidati");
    FPanouSus = Panou(InRand({Buton("btnCentrNou", u"Centralizator nou"_s, [this] { CentralizatorNou(); }),
                              Buton("btnRefresh", u"Reîmprospătare"_s, [this] { Reimprospateaza(); })}));
    FImpartire = Impartire(Qt::Horizontal, {FPanouCandidati, FCentr});
    // Extra width goes to the frame at index 1 when the window grows; the candidates keep theirs.
    FImpartire->setStretchFactor(1, 1);
    setLayout(InColoana({FPanouSus, {FImpartire, 1}}));
}

void TVedereCentralizator::CitesteSetari(const TRegistru& registru) {
    // The cycles have no name to store a width under, so they start at 400 each time. The orders
    // start at the stored width, or at 520 when there is none.
    FLatimeCandidati =
        FFel.ValoareLatime.isEmpty() ? FFel.Latime : registru.ReadInteger(FFel.ValoareLatime, FFel.Latime);
    if (AreDreptul(dwEditeazaCentralizatoare)) return;
    FCentr->SeteazaReadOnly();
    FPanouSus->hide();
    FPanouCandidati->hide();
}

void TVedereCentralizator::Arata() {
    // For a user without the right the panel was hidden in CitesteSetari, so the candidates'
    // statement is not run at all.
    if (!FPanouCandidati->isHidden()) {
        // The exchange leaves 0 behind, so the width is applied at the first showing and later
        // ones keep the place to which the user dragged the splitter.
        if (FLatimeCandidati > 0) SeteazaMarimea(*FImpartire, 0, std::exchange(FLatimeCandidati, 0), 1);
        FCandidati->Deschide(SQLCandidati());
    }
    if (FCentr->uqListaCentr().Active())
        FCentr->RefreshSauRecalculeazaCentralizator();
    else
        FCentr->InitAndOpenListaCentr();
}

void TVedereCentralizator::Ascunde() {
    Attempt([this] { FCentr->Ascunde(); });
}

void TVedereCentralizator::LimbaSchimbata() {
    TraduceTitluri(FCandidati->DBGrid());
    TraduceTitluri(FCentr->dbgCentr(), [this] {
        TraduceTitluri(FCentr->dbgfListaCentr().DBGrid(), [this] { FCentr->TraduceTitlurile(); });
    });
}

void TVedereCentralizator::SalveazaModificarile() { FCentr->SalveazaModificarile(); }

void TVedereCentralizator::ScrieSetari(TRegistru& registru) {
    // The candidates are open only after their panel has been shown with its width applied.
    // Without this test, a tab that was not visited, or whose panel is hidden, would overwrite the
    // stored width with a meaningless one.
    if (!FFel.ValoareLatime.isEmpty() && FCandidati->Active())
        registru.WriteInteger(FFel.ValoareLatime, FImpartire->sizes().first());
    FCandidati->SalveazaColoane();
    FCentr->SaveSettings();
}

void TVedereCentralizator::CentralizatorNou() {
    TFormSelectieData selectie(this, dm().TS().rsDataExecutie + u':', dm().TrsEngV2());
    if (selectie.exec() != QDialog::Accepted) return;
    const int numar = FCentr->AdaugaCentralizator(selectie.Data());
    // Finding the new summary makes it the current one. When the list's own filter keeps the row
    // out, the filter is dropped and the search is made once more.
    if (FCentr->uqListaCentr().Locate(u"Numar"_s, numar)) return;
    FCentr->dbgfListaCentr().AnuleazaFiltru(); // which hides it
    FCentr->uqListaCentr().Locate(u"Numar"_s, numar);
}

// Shared by the arrow button and the typed cycle number. If the step throws, the candidates are
// not refreshed and the error goes on to the caller.
void TVedereCentralizator::Adauga(const std::function<void()>& adauga) {
    if (!FCentr->uqCentr().Active()) return;
    adauga();
    FCandidati->uq.Refresh();
}

void TVedereCentralizator::Sterge() {
    TDataSet& foaie = FCentr->uqCentr();
    if (!foaie.Active() || foaie.IsEmpty()) return;
    // Both values are taken before the question and the refresh, because the current row may be
    // another one afterwards. Together they are the key by which the row is found again.
    const QString cod = ValoareCampText(foaie, FFel.CampCod);
    const int numar = ValoareCampInt(foaie, u"Numar"_s);
    if (!ConfirmaMesaj(TraduceTextGeneral(FFel.IntrebareStergere).arg(cod), TTipDialog::Confirmare)) return;
    foaie.Refresh(); // somebody may have moved it into another summary
    // Both parts have to match. If code 1500 was chosen in summary 12 and now stands in 13, the
    // search for 1500 and 12 finds nothing and nothing is deleted; the candidates are refreshed
    // either way.
    if (foaie.Locate(FFel.CampCod + u";Numar"_s, {cod, numar})) foaie.Delete();
    FCandidati->uq.Refresh();
}

void TVedereCentralizator::Reimprospateaza() {
    Conecteaza();
    // The statement is built again instead of refreshing the old one, so that a change in the
    // orders' extra columns is picked up. The button for this sits in the top panel, which is
    // hidden together with the candidates, so a user without the right does not get here.
    FCandidati->Deschide(SQLCandidati());
    FCentr->ReincarcaCentralizator();
    FCentr->dbgfListaCentr().ReaplicaFiltru();
}

// ---- Orders ------------------------------------------------------------------------------------------------------------

TVedereCentrComenzi::TVedereCentrComenzi(const TLegaturiWatch& legaturi)
    : TVedereCentralizator(legaturi, {TTipCentr::Comezi, "FrameComenzi", "dbgfCentrComListaCom", u"CodUnicComanda"_s,
                                      u"Stergeti comanda %1 din centralizator?"_s, u"pnlCentrComListaCom"_s, 520}) {}

QString TVedereCentrComenzi::SQLCandidati() const {
    QStringList campuri =
        u"CodUnic, CodIntern, CodIntern2, CreatDe, TrimisDe, IDUnicClient, CodClient, Nume, NrOferta, Elemente, Obs, "
        "TrecutInProdDe, DataTrecutInProd, DataModificare, DataLivrareInitiala, DataLivrare, DataMontaj, "
        "DataDeLansatExec, DataLansareExec, DocumenteListate, ScazutDinStoc, IDUnicOferta, CodUnicGrupa, CodCicluProd, "
        "CodUnicOferta, CodPunctOfertare, Dealer, OrasLivrare, TaraLivrare, NrFisiereCNC, DZ_Cod, CP_Cod, FT_Cod, "
        "Div1_Cod, TotalSuprafata, TotalFerestreUsi, TotalTermopane, TotalPaneluri, TotalGeneralFerUsi, "
        "TotalGeneralPret, TotalRame, NumeFisier, SerieProfile, Culoare, AreFormeNereg, AreFeronerieDeUsa, CoduriToc, "
        "CoduriCcv, GrupeAccesorii, SeturiFeronerie, TipuriMontaj, DeschisDe, InLucru"_s.split(u", "_s);
    // Adds the configured columns to the fixed ones. The comparison ignores case because SQL
    // column names usually do: an extra "obs" beside "Obs" would put the same column in the result
    // twice.
    for (const QString& camp :
         Baza().ListaCampuriSupOfCom(tlComenzi, {u"Comenzi"_s}).split(u", "_s, Qt::SkipEmptyParts))
        if (!campuri.contains(camp, Qt::CaseInsensitive)) campuri << camp;
    // All are the order's: an administrator may give the summaries columns of the same names.
    return u"SELECT a.%1 FROM Comenzi AS a\nLEFT JOIN %2 AS b\nON a.CodUnic = b.CodUnicComanda\n"
           "WHERE b.CodUnicComanda IS NULL"_s.arg(campuri.join(u", a."_s), Conexiune().TblNames().CentrComenzi);
}

// The three fields read here have to stay in the column list of SQLCandidati. The order's key is
// CodUnic among the candidates but CodUnicComanda in the sheet, which is the name Sterge uses.
void TVedereCentrComenzi::AdaugaCandidatul(const TDataSet& candidat) {
    FCentr->AdaugaComanda(ValoareCampInt(candidat, u"CodUnic"_s), ValoareCampInt(candidat, u"CodUnicOferta"_s),
                          ValoareCampText(candidat, u"NumeFisier"_s));
}

// ---- Production cycles -------------------------------------------------------------------------------------------------

TVedereCentrCicluri::TVedereCentrCicluri(const TLegaturiWatch& legaturi)
    : TVedereCentralizator(legaturi, {TTipCentr::Cicluri, "FrameCicluri", "dbgfCentrCicluriLista", u"CodCicluProd"_s,
                                      u"Stergeti ciclul %1 din centralizator?"_s, QString(), 400}) {
    // Position 2 is that of the remove button, which moves down, so the new button lands between
    // add and remove.
    FButoane->insertWidget(2, Buton("btnNumar", u"Număr"_s, [this] { AdaugaDupaNumar(); }));
}

QString TVedereCentrCicluri::SQLCandidati() const {
    // Several orders can belong to one cycle; DISTINCT lists it once.
    return u"SELECT DISTINCT a.CodCicluProd FROM Comenzi AS a\nLEFT JOIN %1 AS b\n"
           "ON a.CodCicluProd = b.CodCicluProd\nWHERE b.CodCicluProd IS NULL"_s.arg(
               Conexiune().TblNames().CentrCicluriProd);
}

void TVedereCentrCicluri::AdaugaCandidatul(const TDataSet& candidat) {
    FCentr->AdaugaCicluProd(ValoareCampInt(candidat, u"CodCicluProd"_s));
}

// Adds a cycle by its number, without a candidate being selected. A cancelled dialog does nothing,
// " 42 " is read as 42, and text that is no whole number raises a message quoting at most its
// first 100 characters. Through Adauga, a valid number still has no effect until a sheet is open.
void TVedereCentrCicluri::AdaugaDupaNumar() {
    const auto scris = CereText(this, u"Numar ciclu"_s, u"Numar ciclu:"_s);
    if (!scris) return;
    const QString numar = scris->trimmed();
    const auto ciclu = TextInIntreg(numar);
    if (!ciclu)
        throw EDoNotSendException(TraduceTextGeneral(u"\"%1\" nu este un număr potrivit aici."_s).arg(numar.left(100)));
    Adauga([&] { FCentr->AdaugaCicluProd(*ciclu); });
}
