// Posts, and the offers of a period with the number of their elements that are left at each final post.
#include "production/clientcore/NVTalvikWatchBaza.h"

#include "KSComponents/Conditii.h"
#include "KSComponents/Conversii.h"
#include "KSComponents/FunctiiDataSet.h"
#include "KSComponents/KSClientDataSet.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/ScripturiTabele.h"
#include "platform/base/Formate.h"
#include "platform/base/NVLog.h"
#include "platform/data/Filter.h"
#include "platform/sql/SqlConnection.h"
#include "platform/sql/SqlQuery.h"
#include "production/clientcore/ImaginiFerestre.h"
#include "production/clientcore/ModulDateTalvikClient.h"

#include <QRegularExpression>

namespace {

constexpr int MaximInLista = 499; // identifiers of one IN (...)

enum TDrept { VedeOferteleTuturor = 12, FiltreazaDupaProductie = 13 }; // of the design product's users

const char ColoaneOferta[] =
    "CreatDe InregistratDe TrimisDe CodUnicOferta IDUnicClient Nume NrOferta Obs DataCreare "
    "DataInregistrare DataModificare DataLivrare DataMontaj ComandaFerma DataComandaFerma AprobatTehnic "
    "DataAprobatTehnic TrecutInProdDe TrecutInProductie DataTrecutInProd StradaLivrare CodPostalLivrare OrasLivrare "
    "TaraLivrare TotalSuprafata TotalFerestreUsi TotalRame CodIntern CodIntern2 CodPunctOfertare Dealer DZ_Cod CP_Cod "
    "FT_Cod Div1_Cod Label_Cod SerieProfile Culoare CuloareAplInt CuloareAplExt CuloareAplFlt CuloarePlcExt "
    "AreFormeNereg AreFeronerieDeUsa GrupeAccesorii FurnizoriFeronerie GrupeFeronerie SeturiFeronerie TipuriMontaj "
    "TipuriFerestre OptiuniSelectabile DeschisDe NrFisiereCNC CoduriUniceComanda CoduriCicluProd NrDispLivrare "
    "TotalPret";

TDateTime PrimaZi(int an) { return TDateTime::FromDate(an, 1, 1); }

} // namespace

TNVTalvikWathBaza::TNVTalvikWathBaza(TDataModuleTalvikClient& modul)
    : dm(modul), uqPosturi(std::make_unique<TSqlQuery>(&dm.NVConn().ucDL())),
      uqCampuriSupOfCom(std::make_unique<TSqlQuery>(&dm.NVConn().ucDL())),
      uqOferte(std::make_unique<TSqlQuery>(&dm.NVConn().ucDL())),
      uqListaFer(std::make_unique<TSqlQuery>(&dm.NVConn().ucDL())),
      uqAccesorii(std::make_unique<TSqlQuery>(&dm.NVConn().ucDL())),
      uqTermopane(std::make_unique<TSqlQuery>(&dm.NVConn().ucDL())),
      uqRame(std::make_unique<TSqlQuery>(&dm.NVConn().ucDL())),
      uqProfileUnice(std::make_unique<TSqlQuery>(&dm.NVConn().ucDL())), dsOferte(uqOferte.get()),
      dsListaFer(uqListaFer.get()), dsAccesorii(uqAccesorii.get()), dsTermopane(uqTermopane.get()),
      dsRame(uqRame.get()), dsProfileUnice(uqProfileUnice.get()),
      FFerestre(std::make_unique<TKSClientDataSet>(QStringLiteral("Ferestre"))),
      FFereastra(std::make_unique<TKSClientDataSet>(QStringLiteral("Fereastra"))),
      FImagini(std::make_unique<TImaginiFerestre>(dm)) {
    dsListaFerClona.SetDataSet(FFereastra.get());
    uqOferte->SetName(QStringLiteral("uqOferte"));
    uqListaFer->SetName(QStringLiteral("uqListaFer"));
    uqOferte->SetLocalUpdates(true);
    uqListaFer->SetLocalUpdates(true);
    uqOferte->AfterScroll = [this](TDataSet& oferte) {
        if (oferte.IsEmpty() || CitesteCampText(oferte, QStringLiteral("IDUnicOferta")) != FIDIncarcat)
            IncarcaElementele();
    };
    uqListaFer->AfterScroll = [this](TDataSet&) { uqListaFerAfterScroll(); };
    if (dm.NVConn().Connected()) DeschideTabeleleComune();
}

TNVTalvikWathBaza::~TNVTalvikWathBaza() {
    uqOferte->AfterScroll = {};
    uqListaFer->AfterScroll = {};
}

// ---- Posts -----------------------------------------------------------------------------------------------------------

// The names of tables and the number of posts are known from the first connect on, which may come late.
void TNVTalvikWathBaza::DeschideTabeleleComune() {
    TNVConnection& con = dm.NVConn();
    while (NrUqTemp() < con.NrMaxPosturi()) {
        FuqTemp.push_back(std::make_unique<TSqlQuery>(&con.ucDL()));
        FuqTemp.back()->SetName(QStringLiteral("uqT%1").arg(NrUqTemp() - 1));
    }
    if (!uqPosturi->Active()) {
        uqPosturi->SetSQLText(QStringLiteral("SELECT * FROM %1 ORDER BY Cod").arg(con.TblNames().Posturi));
        uqPosturi->Open();
    }
    const QString campuri = QStringLiteral("CampuriSupOfCom");
    if (!uqCampuriSupOfCom->Active() && con.TableExists_DL(campuri)) {
        uqCampuriSupOfCom->SetSQLText(QStringLiteral("SELECT * FROM ") + campuri);
        uqCampuriSupOfCom->Open();
    }
}

void TNVTalvikWathBaza::RefaceListaPosturi() {
    if (uqPosturi->Active()) uqPosturi->Refresh();
    DeschideTabeleleComune();
    FPosturi.clear();
    for (uqPosturi->First(); !uqPosturi->Eof(); uqPosturi->Next()) {
        const TDataSet& rand = *uqPosturi;
        TPostWatch post{.Cod = CitesteCampInt(rand, QStringLiteral("Cod"), 0),
                        .Culoare = CitesteCampInt(rand, QStringLiteral("Culoare"), 0),
                        .Denumire = CitesteCampText(rand, QStringLiteral("Nume")),
                        .CoduriManopere = CitesteCampText(rand, QStringLiteral("CoduriManopere")).trimmed(),
                        .MinuteManopera = CitesteCampFloat(rand, QStringLiteral("MinuteManopera"), 0),
                        .FiltruCitiri = CitesteCampText(rand, QStringLiteral("FiltruCitiri")).trimmed(),
                        .TipCitiri = TipCitiriDinNumar(CitesteCampInt(rand, QStringLiteral("TipCitiri"), 0))};
        if (post.Cod > 0) FPosturi.push_back(std::move(post));
    }
}

int TNVTalvikWathBaza::IndexPost(int nr) const {
    for (int i = Posturi_High(); i >= 0; --i)
        if (GetPost(i).Cod == nr) return i;
    return -1;
}

TPostWatch TNVTalvikWathBaza::PostNr(int nr) const {
    const int i = IndexPost(nr);
    return i >= 0 ? GetPost(i) : TPostWatch();
}

void TNVTalvikWathBaza::Reset_uqTemp() {
    for (const auto& uq : FuqTemp) {
        uq->Close();
        uq->SetFiltered(false);
        uq->SetIndexFieldNames({});
        uq->SetKeyFields({});
        uq->SetSQLText({});
    }
}

// ---- Columns of final posts ------------------------------------------------------------------------------------------

const TNVTalvikWathBaza::TFelElement* TNVTalvikWathBaza::FelDinCampFinal(const QString& camp) {
    for (const TFelElement& fel : Feluri)
        if (camp.startsWith(QLatin1String(fel.Prefix), Qt::CaseInsensitive)) return &fel;
    return nullptr;
}

int TNVTalvikWathBaza::NrPostDinCampFinal(const QString& camp) {
    const TFelElement* fel = FelDinCampFinal(camp);
    return fel ? IntregDinText(camp.mid(int(std::strlen(fel->Prefix)))) : 0;
}

QString TNVTalvikWathBaza::NumeTabelDinCampFinal(const QString& camp, TDateTime data) const {
    const TFelElement* fel = FelDinCampFinal(camp);
    return fel ? dm.NumeTabelDinTip(fel->Tip, data) : QString();
}

TColor TNVTalvikWathBaza::CuloarePostDinCampFinal(const QString& camp) const {
    return PostNr(NrPostDinCampFinal(camp)).Culoare;
}

QString TNVTalvikWathBaza::TitluCampFinal(const QString& camp) const {
    const TFelElement* fel = FelDinCampFinal(camp);
    if (!fel) return {};
    const int nr = NrPostDinCampFinal(camp);
    // Some servers answer names in lower case.
    return QStringLiteral("%1 (%2%3)").arg(PostNr(nr).Denumire, QLatin1String(fel->Prefix)).arg(nr);
}

void TNVTalvikWathBaza::SeteazaListaCampuriFinaleDinMemo(TStringList& lista, const TStringList& sursa) const {
    lista.SetText(sursa.Text());
    for (int i = lista.Count() - 1; i >= 0; --i) {
        const int nr = TextInIntreg(lista[i].trimmed()).value_or(0);
        if (nr <= 0 || nr > dm.NVConn().NrMaxPosturi()) lista.Delete(i);
    }
}

QList<int> TNVTalvikWathBaza::PosturiFinale(const TFelElement& fel) const {
    TStringList valide;
    SeteazaListaCampuriFinaleDinMemo(valide, this->*fel.PosturiFinale);
    QList<int> posturi;
    for (const QString& text : valide)
        if (const int nr = *TextInIntreg(text.trimmed()); !posturi.contains(nr)) posturi << nr;
    return posturi;
}

QString TNVTalvikWathBaza::ListaCampuriSupOfCom(TTipListaComanda tip) const {
    const char* const vizibil = tip == tlOferte      ? "VizibilInOferte"
                                : tip == tlComenzi   ? "VizibilInComenzi"
                                : tip == tlComenziEx ? "VizibilInComenziEx"
                                                     : nullptr;
    TDataSet& campuri = *uqCampuriSupOfCom;
    if (!vizibil || !campuri.Active()) return {};
    static const QRegularExpression numeCamp(QStringLiteral("\\A[A-Za-z_][A-Za-z0-9_]*\\z"));
    QStringList nume;
    for (campuri.First(); !campuri.Eof(); campuri.Next()) {
        if (CitesteCampText(campuri, QLatin1String(vizibil)).isEmpty()) continue;
        TStringList utilizatori;
        utilizatori.SetText(CitesteCampText(campuri, QStringLiteral("UtilizatoriVizualizare")));
        if (!utilizatori.IsEmpty() && !utilizatori.ToQStringList().contains(dm.NVConn().UserNameTalvik)) continue;
        const QString camp = CitesteCampText(campuri, QStringLiteral("Nume")).trimmed();
        if (numeCamp.match(camp).hasMatch())
            nume << camp;
        else
            TNVLog::ScrieInLog(QStringLiteral("CampuriSupOfCom: \"%1\" is no name of a field").arg(camp));
    }
    return nume.join(QStringLiteral(", "));
}

// ---- Choices ---------------------------------------------------------------------------------------------------------

void TNVTalvikWathBaza::SetFiltruDBGridOferte(const QString& filtruCuParam, const QVariantList& param) {
    FFiltruDBGridOferte = filtruCuParam;
    FParametriFiltru = param;
}

void TNVTalvikWathBaza::SetDoarOferteleDinTalvik(bool v) {
    FDoarOferteleDinTalvik = v;
    if (!v) DoarNefinalizateLaPostX = false;
}

void TNVTalvikWathBaza::SetPostFerComNefin(const QString& nrPost) {
    FPostFerComNefin = nrPost;
    if (DoarNefinalizateLaPostX) FDoarOferteleDinTalvik = true;
}

// ---- The list of offers ----------------------------------------------------------------------------------------------

void TNVTalvikWathBaza::Refresh_2(bool ptUrmarireClient) {
    if (!dm.NVConn().Connected()) return;
    AlegeElementulCurent(ptUrmarireClient);
    const auto idCurent = [this] {
        return uqOferte->Active() ? CitesteCampText(*uqOferte, QStringLiteral("IDUnicOferta")) : QString();
    };
    const QString id = UrmarireCl.IDUnicOferta_Curent.isEmpty() ? idCurent() : UrmarireCl.IDUnicOferta_Curent;

    std::exception_ptr eroare;
    const auto dupaScroll = std::exchange(uqOferte->AfterScroll, {});
    uqOferte->DisableControls();
    try {
        RefaceListaPosturi();
        CitesteOfertele();
        if (uqOferte->Active()) uqOferte->Locate(QStringLiteral("IDUnicOferta"), id);
    } catch (...) {
        eroare = std::current_exception();
    }
    // Screens are told when the elements fit the offer.
    uqOferte->AfterScroll = dupaScroll;
    try {
        IncarcaElementele();
    } catch (...) {
        if (!eroare) eroare = std::current_exception();
    }
    uqOferte->EnableControls();
    if (eroare) std::rethrow_exception(eroare);
}

void TNVTalvikWathBaza::AlegeElementulCurent(bool ptUrmarireClient) {
    UrmarireCl.IDUnicOferta_Curent.clear();
    UrmarireCl.CodUnicElement_Curent = 0;
    if (!ptUrmarireClient || !dm.ElementDeschis()) return;
    UrmarireCl.IDUnicOferta_Curent = ValoareCampText(*dm.uqFerAccTerm, QStringLiteral("IDUnicOferta"));
    UrmarireCl.CodUnicElement_Curent = ValoareCampInt(*dm.uqFerAccTerm, QStringLiteral("CodUnicElement"));
    FAnulCurent = TDataModuleTalvikClient::AnDinNumeTabel(dm.FGasitOferte);
}

// An order is older than its production, by a year at most.
TPerioada TNVTalvikWathBaza::PerioadaListei() const {
    if (UrmarireCl.DoarComandaCurenta && !UrmarireCl.IDUnicOferta_Curent.isEmpty())
        return dm.Perioada(QString::number(FAnulCurent));
    if (UrmarireCl.SeFiltreazaDupaDataProd()) {
        TPerioada p;
        p.DataEnd = UrmarireCl.DataProductiePtFiltru;
        p.DataStart = p.DataEnd.AddMonths(-12);
        p.AnStart = p.DataStart.Year();
        p.AnEnd = p.DataEnd.Year();
        return p;
    }
    TPerioada p = dm.Perioada(UrmarireCl.SeFiltreazaDupaCicluProd() ? dm.TS().rsPerioada1An : PerioadaOf_TextTradus);
    if (p.DataStart.IsZero()) p.DataStart = PrimaZi(p.AnStart = p.AnEnd); // no period chosen: this year
    return p;
}

QString TNVTalvikWathBaza::IDuriDinProductie(const std::vector<int>& ani, std::initializer_list<TTipCitiri> tipuri,
                                             const QString& conditie, const QVariantList& perechi) const {
    QStringList selecturi;
    for (int an : ani)
        for (TTipCitiri tip : tipuri)
            if (const QString tabel = dm.NumeTabelDinTip(tip, PrimaZi(an)); dm.NVConn().TableExists_Talvik(tabel))
                selecturi << QStringLiteral("SELECT DISTINCT IDUnicOferta FROM ") + tabel + conditie;
    if (selecturi.isEmpty()) return QStringLiteral("(1=0)");
    TSqlQuery uq(&dm.NVConn().ucDL());
    uq.SetSQLText(selecturi.join(QStringLiteral("\r\nUNION\r\n")));
    uq.Params().AssignPairs(perechi);
    uq.Open();
    return FiltruIDUnicOfertaDinDataSet(uq, MaximInLista);
}

QString TNVTalvikWathBaza::OferteDinTalvik(int an) const {
    const int post = TextInIntreg(FPostFerComNefin.trimmed()).value_or(0);
    if (DoarNefinalizateLaPostX && post > 0 && post <= dm.NVConn().NrMaxPosturi())
        return IDuriDinProductie({an}, {TTipCitiri::Ferestre}, QStringLiteral(" WHERE Post%1='NO'").arg(post));
    if (!FDoarOferteleDinTalvik) return {};
    return IDuriDinProductie({an}, {TTipCitiri::Ferestre, TTipCitiri::Accesorii});
}

// The user can also filter by columns that only this list has.
QString TNVTalvikWathBaza::FiltruGridPentruAn(int an) const {
    static const QRegularExpression coloana(QStringLiteral("\\bO\\.(Final[A-Z]+[0-9]+|TableYear)\\b"),
                                            QRegularExpression::CaseInsensitiveOption);
    QString filtru;
    qsizetype scris = 0;
    for (auto i = coloana.globalMatch(FFiltruDBGridOferte); i.hasNext();) {
        const QRegularExpressionMatch gasit = i.next();
        const QString camp = gasit.captured(1), tabel = NumeTabelDinCampFinal(camp, PrimaZi(an));
        filtru += FFiltruDBGridOferte.mid(scris, gasit.capturedStart() - scris);
        scris = gasit.capturedEnd();
        if (camp.compare(QLatin1String("TableYear"), Qt::CaseInsensitive) == 0)
            filtru += QStringLiteral("'%1'").arg(an);
        else if (dm.NVConn().TableExists_Talvik(tabel))
            filtru += QStringLiteral("COALESCE((SELECT SUM(CASE WHEN F.Post%1='NO' THEN 1 ELSE 0 END) FROM %2 F WHERE "
                                     "F.IDUnicOferta=O.IDUnicOferta), %3)")
                          .arg(NrPostDinCampFinal(camp))
                          .arg(tabel)
                          .arg(NENUMARAT);
        else
            filtru += QString::number(NENUMARAT);
    }
    return filtru + FFiltruDBGridOferte.mid(scris);
}

void TNVTalvikWathBaza::CitesteOfertele() {
    TNVConnection& con = dm.NVConn();
    const TPerioada perioada = PerioadaListei();
    const auto existaOferte = [&](int an) {
        return con.TableExists_DL(TDataModuleTalvikClient::NumeTabelOferte(PrimaZi(an)));
    };
    if (!existaOferte(perioada.AnEnd)) return;
    std::vector<int> ani; // the newest first
    for (int an = perioada.AnEnd; an >= perioada.AnStart; --an)
        if (existaOferte(an)) ani.push_back(an);

    // Which offers. Texts that users type travel as parameters; the mandatory filter is the administrator's own SQL.
    QString conditie;
    QVariantList perechi = FParametriFiltru;
    const auto areDreptul = [&](TDrept drept) {
        return con.UserNameNV.isEmpty() || UtilizatorulAreDreptul(con.UserNameNV, drept, con.RightsNV);
    };
    const bool dupaCiclu = UrmarireCl.SeFiltreazaDupaCicluProd(), dupaData = UrmarireCl.SeFiltreazaDupaDataProd();
    if (UrmarireCl.DoarComandaCurenta) {
        conditie = QStringLiteral("O.IDUnicOferta=:ID");
        perechi = {QStringLiteral("ID"), UrmarireCl.IDUnicOferta_Curent};
    } else if ((dupaCiclu || dupaData) && areDreptul(FiltreazaDupaProductie)) {
        const TDateTime zi = UrmarireCl.DataProductiePtFiltru.Date();
        conditie = dupaCiclu
                       ? IDuriDinProductie(ani, {TTipCitiri::Ferestre}, QStringLiteral(" WHERE CodCicluProd=:C"),
                                           {QStringLiteral("C"), UrmarireCl.CicluProductiePtFiltru})
                       : IDuriDinProductie(ani, {TTipCitiri::Ferestre}, QStringLiteral(" WHERE Data>=:Z1 AND Data<:Z2"),
                                           {QStringLiteral("Z1"), zi, QStringLiteral("Z2"), zi + 1});
    } else {
        if (perioada.DataAnComplet.IsZero())
            conditie = QStringLiteral("O.CreatIn>=") + FormatDateTime(QStringLiteral("yyyymmdd"), perioada.DataStart);
        if (!areDreptul(VedeOferteleTuturor)) {
            AdaugaConditieAND(conditie, QStringLiteral("O.CreatDe=:USR OR O.InregistratDe=:USR"));
            AdaugaConditieAND(conditie, con.FiltruObligOferte);
            perechi << QStringLiteral("USR") << con.UserNameNV;
        }
    }

    // The final posts' columns come empty and are filled below.
    QStringList coloane, finale;
    for (const TFelElement& fel : Feluri)
        for (int nr : PosturiFinale(fel)) finale << QLatin1String(fel.Prefix) + QString::number(nr);
    coloane << QStringLiteral("O.NumeFisier"); // first, so that grids tell whose progress they show
    for (const QString& camp : finale) coloane << QStringLiteral("%1 AS %2").arg(NENUMARAT).arg(camp);
    QStringList campuri = QString::fromLatin1(ColoaneOferta).split(' ') << QStringLiteral("IDUnicOferta");
    for (const QString& camp : ListaCampuriSupOfCom(tlOferte).split(QStringLiteral(", "), Qt::SkipEmptyParts))
        if (!campuri.contains(camp, Qt::CaseInsensitive)) campuri << camp;
    for (const QString& camp : campuri) coloane << QStringLiteral("O.") + camp;

    // The newest offers of each year, then of all.
    const bool sqlServer = !con.TOP1().isEmpty();
    const int maxim = std::max(Oferte_2_NrArticoleMax, 0);
    const QString limita = maxim > 0 && !sqlServer ? QStringLiteral(" LIMIT %1").arg(maxim) : QString();
    QStringList selecturi;
    for (int an : ani) {
        QString unde = conditie;
        if (!UrmarireCl.DoarComandaCurenta) {
            AdaugaConditieAND(unde, FiltruGridPentruAn(an));
            AdaugaConditieAND(unde, OferteDinTalvik(an));
        }
        QString sql = QStringLiteral("SELECT ");
        if (sqlServer && maxim > 0) sql += QStringLiteral("TOP (%1) ").arg(maxim);
        sql += coloane.join(QStringLiteral(", ")) + QStringLiteral(", '%1' AS TableYear\r\nFROM %2 O")
                                                        .arg(an)
                                                        .arg(TDataModuleTalvikClient::NumeTabelOferte(PrimaZi(an)));
        if (!unde.isEmpty()) sql += QStringLiteral("\r\nWHERE (") + unde + ')';
        if (maxim > 0) sql += QStringLiteral("\r\nORDER BY O.IDUnicOferta DESC") + limita;
        selecturi << sql;
    }
    QString sql = selecturi.first();
    if (selecturi.size() > 1) {
        for (int i = 0; i < selecturi.size(); ++i)
            selecturi[i] = QStringLiteral("SELECT * FROM (%1) T%2").arg(selecturi[i]).arg(i);
        sql = selecturi.join(QStringLiteral("\r\nUNION ALL\r\n")) + QStringLiteral("\r\nORDER BY IDUnicOferta DESC") +
              limita;
    } else if (maxim == 0) {
        sql += QStringLiteral("\r\nORDER BY O.IDUnicOferta DESC");
    }

    const QString ordine = uqOferte->IndexFieldNames();
    uqOferte->Close();
    uqOferte->SetFiltered(false);
    uqOferte->SetIndexFieldNames({});
    uqOferte->SetSQLText(sql);
    uqOferte->Params().AssignPairs(perechi);
    uqOferte->Open();
    for (const QString& camp : finale) uqOferte->FieldByName(camp).SetReadOnly(false);
    NumaraLaPosturileFinale(ani);
    // The order that the user has chosen, as long as its columns are there.
    const QStringList campuriOrdine = ordine.split(';', Qt::SkipEmptyParts);
    if (std::all_of(campuriOrdine.begin(), campuriOrdine.end(),
                    [this](const QString& camp) { return uqOferte->FindField(camp); }))
        uqOferte->SetIndexFieldNames(ordine);
}

// One statement for each kind and year counts at all posts: an offer without a row there has no such elements.
void TNVTalvikWathBaza::NumaraLaPosturileFinale(const std::vector<int>& ani) {
    QHash<QString, TBookmark> randuri;
    std::map<int, QStringList> iduri;
    const int campID = uqOferte->FieldByName(QStringLiteral("IDUnicOferta")).Index();
    const int campAn = uqOferte->FieldByName(QStringLiteral("TableYear")).Index();
    for (TBookmark b : uqOferte->VisibleRows()) {
        const TRowView rand = uqOferte->Row(b);
        const QString id = rand.AsString(campID);
        randuri[id] = b;
        iduri[rand.AsString(campAn).toInt()] << id;
    }
    for (const TFelElement& fel : Feluri) {
        const QList<int> posturi = PosturiFinale(fel);
        if (posturi.isEmpty()) continue;
        std::vector<TField*> campuri;
        QString sume;
        for (int nr : posturi) {
            campuri.push_back(&uqOferte->FieldByName(QLatin1String(fel.Prefix) + QString::number(nr)));
            sume += QStringLiteral(", SUM(CASE WHEN Post%1='NO' THEN 1 ELSE 0 END) AS N%1").arg(nr);
        }
        for (int an : ani) {
            const QString tabel = dm.NumeTabelDinTip(fel.Tip, PrimaZi(an));
            if (iduri[an].isEmpty() || !dm.NVConn().TableExists_Talvik(tabel)) continue;
            TSqlQuery uq(&dm.NVConn().ucDL());
            uq.SetSQLText(QStringLiteral("SELECT IDUnicOferta%1\r\nFROM %2\r\nWHERE %3\r\nGROUP BY IDUnicOferta")
                              .arg(sume, tabel, FiltruIDUnicOfertaDinLista(iduri[an], MaximInLista)));
            for (uq.Open(); !uq.Eof(); uq.Next()) {
                const auto rand = randuri.constFind(uq.Fields(0).AsString());
                if (rand == randuri.constEnd()) continue;
                uqOferte->GotoBookmark(*rand);
                uqOferte->Edit();
                for (std::size_t i = 0; i < campuri.size(); ++i)
                    campuri[i]->SetAsInteger(uq.Fields(int(i) + 1).AsInteger());
                uqOferte->Post();
            }
        }
    }
    uqOferte->First();
}
