// What the users of a post have done today and this month: reads, labour hours or labour price, asked from the element
// tables after every code.
#include "KSComponents/KSClientDataSet.h"
#include "KSComponents/Numere.h"
#include "containers/NVTrsStringsV2.h"
#include "platform/base/Formate.h"
#include "platform/sql/SqlQuery.h"
#include "production/clientcore/ModulDateTalvikClient.h"

#include <QRegularExpression>

namespace {
// How the consumption rows of an element are found, beside order and first element.
QString CheieConsum(TTipCitiri tip) {
    switch (tip) {
    case TTipCitiri::Rame: return QStringLiteral(" AND a.NrRama=c.NrRama");
    case TTipCitiri::ProfileUnice: return QStringLiteral(" AND a.IDUnicProfil=c.IDUnicProfil");
    case TTipCitiri::Termopane: return QStringLiteral(" AND a.NrTermopan=c.NrTermopan");
    default: return {};
    }
}

// What the table of a kind of element and the consumption table both have, beside the columns of every element table.
const char* ColoaneComune(TTipCitiri tip) {
    switch (tip) {
    case TTipCitiri::Ferestre: return "|Culoare";
    case TTipCitiri::Rame: return "|NrRama";
    case TTipCitiri::ProfileUnice: return "|NrRama|IDUnicProfil|Culoare|CodCuloare|LivrarePeFer";
    case TTipCitiri::Termopane: return "|NrTermopan|LivrarePeFer";
    case TTipCitiri::Accesorii: return "|LivrarePeFer";
    case TTipCitiri::Fara: break;
    }
    return "";
}

// A condition of the plant's configuration names columns that both joined tables have: they mean the element's.
QString CalificaColoanele(const QString& filtru, TTipCitiri tip) {
    const QRegularExpression coloane(
        QStringLiteral("'[^']*'|(?<![\\w.])(CodUnicOferta|IDUnicOferta|PrimulCodUnicElement|Denumire%1)\\b")
            .arg(QLatin1String(ColoaneComune(tip))),
        QRegularExpression::CaseInsensitiveOption);
    QString calificat;
    qsizetype scris = 0;
    for (auto i = coloane.globalMatch(filtru); i.hasNext();) {
        const QRegularExpressionMatch gasit = i.next();
        if (!gasit.hasCaptured(1)) continue; // a text
        calificat += filtru.mid(scris, gasit.capturedStart() - scris) + QStringLiteral("a.");
        scris = gasit.capturedStart();
    }
    return calificat + filtru.mid(scris);
}

QStringList Coduri(const QString& coduriManopere) {
    QStringList coduri;
    for (const QString& linie : coduriManopere.split('\n'))
        if (const QString cod = linie.trimmed(); !cod.isEmpty()) coduri << cod;
    return coduri;
}
} // namespace

// What one element table adds to a counter query: which table, joined with the consumption when labour is counted.
struct TDataModuleTalvikClient::TSursaContor {
    QString Tabel, Join, ConditieCoduri;
    TTipTotalCitiri Fel = TTipTotalCitiri::Numar;
    QVariantList Valori;
    bool Lipseste() const { return Tabel.isEmpty(); }
};

TDataModuleTalvikClient::TSursaContor TDataModuleTalvikClient::SursaContor(TDateTime data, TTipCitiri tip,
                                                                           const QString& coduriManopere) {
    TSursaContor sursa;
    const QStringList coduri = Coduri(coduriManopere);
    sursa.Fel = coduri.isEmpty() ? TTipTotalCitiri::Numar : VerificaContorCitiri_TipTotal;
    const QString tabel = NumeTabelDinTip(tip, data);
    if (!FNVConn->TableExists_Talvik(tabel)) return sursa;
    if (sursa.Fel != TTipTotalCitiri::Numar) {
        const QString consum = NumeTabelConsumElement(data);
        if (!FNVConn->TableExists_Talvik(consum)) return sursa;
        sursa.Join = QStringLiteral("INNER JOIN %1 AS c\r\nON a.IDUnicOferta = c.IDUnicOferta AND "
                                    "a.PrimulCodUnicElement = c.PrimulCodUnicElement")
                         .arg(consum) +
                     CheieConsum(tip);
        QStringList parametri;
        for (const QString& cod : coduri) {
            const QString nume = QStringLiteral("M%1").arg(parametri.size());
            parametri << ':' + nume;
            sursa.Valori << nume << cod;
        }
        sursa.ConditieCoduri = QStringLiteral("AND c.Cod_Mag IN (%1)").arg(parametri.join(','));
    }
    sursa.Tabel = tabel;
    return sursa;
}

void TDataModuleTalvikClient::AdaugaLaSQLCitiri(TSqlQuery& uq, const TFiltruCitiri& f) {
    const TSursaContor sursa = SursaContor(f.DataOferta, f.TipContor, f.CoduriManopere);
    if (sursa.Lipseste()) return;
    const QString post = QStringLiteral("Post%1").arg(f.NrPost);
    const bool cuConsum = !sursa.Join.isEmpty();
    const char* valoare = sursa.Fel == TTipTotalCitiri::Ore
                              ? "SELECT SUM(c.MinuteNormareTotal / NULLIF(c.NrBucTotalElement, 0) / 60) AS TotalOre, a."
                          : sursa.Fel == TTipTotalCitiri::Pret
                              ? "SELECT SUM(c.MinuteNormareTotal / NULLIF(c.NrBucTotalElement, 0) * c.PretCuTaxe) "
                                "AS TotalPret, a."
                              : "SELECT Count(*) AS NrCitiri, a.";
    const QString detalii = f.Detaliat && cuConsum ? QStringLiteral(", c.Cod_Mag, c.Denumire") : QString();
    TStringList& sql = uq.SQL();
    const auto linie = [&sql](const QString& text) {
        if (!text.isEmpty()) sql.Add(text);
    };

    // Reads of one user, and those of two counted for "coloana"'s user.
    const auto bloc = [&](const QString& coloana, int utilizatori, const QString& conditie) {
        if (!sql.IsEmpty()) linie(QStringLiteral("UNION ALL"));
        linie(QLatin1String(valoare) + coloana + QStringLiteral(" AS PostX, %1 AS NrUtiliz").arg(utilizatori));
        linie(detalii);
        linie(QStringLiteral("FROM %1 AS a").arg(sursa.Tabel));
        linie(sursa.Join);
        linie(QStringLiteral("WHERE"));
        linie(conditie);
        if (!f.DataStart.IsZero()) linie(QStringLiteral("AND a.%1Data>=:DS AND a.%1Data<:DE").arg(post));
        if (VerificaPerStatieLaContorCitiri)
            linie(QStringLiteral("AND a.%1Statie=:ST").arg(post));
        else if (!f.User.isEmpty())
            linie(f.UserSec.isEmpty() ? QStringLiteral("AND a.%1=:U1").arg(coloana)
                                      : QStringLiteral("AND (a.%1=:U1 OR a.%1=:U2)").arg(coloana));
        if (!f.TaraLivrare.isEmpty()) linie(QStringLiteral("AND LOWER(a.TaraLivrare) LIKE :TL"));
        linie(sursa.ConditieCoduri);
        if (!f.FiltruSuplim.isEmpty())
            linie(QStringLiteral("AND (") +
                  (cuConsum ? CalificaColoanele(f.FiltruSuplim, f.TipContor) : f.FiltruSuplim) + ')');
        linie(QStringLiteral("GROUP BY a.") + coloana);
        linie(detalii);
    };
    const QString secundar = post + QStringLiteral("Secundar");
    bloc(post, 1, QStringLiteral("a.%1<>'NO'\r\nAND a.%2='NO'").arg(post, secundar));
    bloc(post, 2, QStringLiteral("a.%1<>'NO'\r\nAND a.%2<>'NO'").arg(post, secundar));
    // A cancelled read keeps its second user.
    if (VerificaSiPostSecundarLaContorCitiri)
        bloc(secundar, 2, QStringLiteral("a.%1<>'NO'\r\nAND a.%2<>'NO'").arg(secundar, post));

    uq.Params().AssignPairs(sursa.Valori + QVariantList{QStringLiteral("DS"), f.DataStart, QStringLiteral("DE"),
                                                        f.DataEnd, QStringLiteral("ST"), FNumeStatie,
                                                        QStringLiteral("U1"), f.User, QStringLiteral("U2"), f.UserSec,
                                                        QStringLiteral("TL"), f.TaraLivrare.toLower() + '%'});
}

void TDataModuleTalvikClient::AdaugaLaSQLTotal(TSqlQuery& uq, TDateTime dataOferta, TTipCitiri tipContor,
                                               const QString& coduriManopere, const QString& filtruSuplim,
                                               const QString& groupByField) {
    const TSursaContor sursa = SursaContor(dataOferta, tipContor, coduriManopere);
    if (sursa.Lipseste()) return;
    TStringList& sql = uq.SQL();
    if (!sql.IsEmpty()) sql.Add(QStringLiteral("UNION ALL"));
    sql.Add(QLatin1String(
        sursa.Fel == TTipTotalCitiri::Ore
            ? "SELECT SUM(c.MinuteNormareTotal / NULLIF(c.NrBucTotalElement, 0)) AS TotalMinute"
        : sursa.Fel == TTipTotalCitiri::Pret
            ? "SELECT SUM(c.MinuteNormareTotal / NULLIF(c.NrBucTotalElement, 0) * c.PretCuTaxe) AS TotalMinute"
            : "SELECT Count(*) AS TotalPiese"));
    sql.Add(QStringLiteral("FROM %1 AS a").arg(sursa.Tabel));
    if (!sursa.Join.isEmpty()) sql.Add(sursa.Join);
    const QString filtru = sursa.Join.isEmpty() ? filtruSuplim : CalificaColoanele(filtruSuplim, tipContor);
    sql.Add(QStringLiteral("WHERE (") + (filtru.isEmpty() ? QStringLiteral("0=0") : filtru) + ')');
    if (!sursa.ConditieCoduri.isEmpty()) sql.Add(sursa.ConditieCoduri);
    sql.Add(QStringLiteral("GROUP BY a.") + groupByField);
    uq.Params().AssignPairs(sursa.Valori);
}

void TDataModuleTalvikClient::CalculeazaContoarePost(int nrPost, TNrCitiriPost& citiri, TDateTime data,
                                                     const QString& coduriManopere, TTipCitiri tip) {
    if (tip == TTipCitiri::Fara) return;
    const QString &user = FNVConn->UserNameTalvik, &secundar = FNVConn->UserNameTalvikSecundar;
    const auto calculeaza = [&](TDateTime start, TDateTime end, double& principal, double& alDoilea) {
        principal = alDoilea = 0;
        TSqlQuery uq(&FNVConn->ucDL());
        TFiltruCitiri filtru{.TipContor = tip,
                             .CoduriManopere = coduriManopere,
                             .NrPost = nrPost,
                             .User = user,
                             .UserSec = secundar,
                             .DataStart = start,
                             .DataEnd = end};
        for (const TDateTime an : {data, data.AddMonths(-12)}) {
            filtru.DataOferta = an;
            AdaugaLaSQLCitiri(uq, filtru);
        }
        if (uq.SQL().IsEmpty()) return;
        for (uq.Open(); !uq.Eof(); uq.Next()) {
            const double valoare = uq.Fields(0).AsFloat() / std::max(1, uq.Fields(2).AsInteger());
            const QString postX = uq.Fields(1).AsString();
            if (VerificaPerStatieLaContorCitiri || postX == user)
                principal += valoare;
            else if (postX == secundar)
                alDoilea += valoare;
        }
        principal = RoundTo(principal, -1);
        alDoilea = RoundTo(alDoilea, -1);
    };
    const TDateTime azi = data.Date(), luna = TDateTime::FromDate(data.Year(), data.Month(), 1);
    calculeaza(azi, azi + 1, citiri.CititeAzi, citiri.CititeAziSec);
    calculeaza(luna, luna.AddMonths(1), citiri.CititeLuna, citiri.CititeLunaSec);
}

void TDataModuleTalvikClient::ActualizeazaContoareCitiri() {
    if (!uqPosturi->Active()) return;
    TDateTime data;
    for (uqPosturi->First(); !uqPosturi->Eof(); uqPosturi->Next()) {
        const int post = uqPosturi->FieldByName(QStringLiteral("Cod")).AsInteger();
        if (post < 1 || post >= int(FNrCitiriPost.size())) continue;
        if (post != FNrPost && !FormTabContorCitiriVizibil) continue;
        if (data.IsZero()) data = DataDePeServer();
        CalculeazaContoarePost(post, FNrCitiriPost[std::size_t(post)], data,
                               uqPosturi->FieldByName(QStringLiteral("CoduriManopere")).AsString().trimmed(),
                               TipCitiriDinNumar(uqPosturi->FieldByName(QStringLiteral("TipCitiri")).AsInteger()));
    }
    if (FormTabContorCitiriVizibil) TabContorCitiri_Refresh();
}

void TDataModuleTalvikClient::CreeazaTabContorCitiri() {
    FcdsTabContorCitiri = std::make_unique<TKSClientDataSet>(QStringLiteral("cdsTabContorCitiri"));
    TFieldDefs& campuri = FcdsTabContorCitiri->FieldDefs();
    campuri.Add(QStringLiteral("User"), ftWideString, 20);
    campuri.Add(QStringLiteral("Post"), ftWideString, 50);
    campuri.Add(QStringLiteral("PerZi"), ftFloat);
    campuri.Add(QStringLiteral("PerLuna"), ftFloat);
    campuri.Add(QStringLiteral("Tip"), ftWideString, 8);
    FcdsTabContorCitiri->CreateDataSet();
    FcdsTabContorCitiri->SetLogChanges(false);
    FcdsTabContorCitiri->SetIndexFieldNames(QStringLiteral("User;Post"));
}

void TDataModuleTalvikClient::TabContorCitiri_Refresh() {
    TControlsLock blocat(*FcdsTabContorCitiri);
    FcdsTabContorCitiri->EmptyDataSet();
    if (!uqPosturi->Active()) return;
    const TTipTotalCitiri fel = VerificaContorCitiri_TipTotal;
    for (uqPosturi->First(); !uqPosturi->Eof(); uqPosturi->Next()) {
        const int post = uqPosturi->FieldByName(QStringLiteral("Cod")).AsInteger();
        if (post < 1 || post >= int(FNrCitiriPost.size())) continue;
        const TNrCitiriPost& citiri = FNrCitiriPost[std::size_t(post)];
        // Without labour codes the record counts reads; each is worth the post's minutes.
        const bool dinMinute = fel == TTipTotalCitiri::Ore &&
                               uqPosturi->FieldByName(QStringLiteral("CoduriManopere")).AsString().trimmed().isEmpty();
        const double minute = uqPosturi->FieldByName(QStringLiteral("MinuteManopera")).AsFloat();
        const auto adauga = [&](const QString& user, double azi, double luna) {
            const auto valoare = [&](double v) {
                return fel == TTipTotalCitiri::Ore ? RoundTo(dinMinute ? minute * v / 60 : v, -1) : v;
            };
            FcdsTabContorCitiri->Append();
            FcdsTabContorCitiri->FieldByName(QStringLiteral("User")).SetAsString(user);
            FcdsTabContorCitiri->FieldByName(QStringLiteral("Post"))
                .SetAsString(uqPosturi->FieldByName(QStringLiteral("Nume")).AsString());
            FcdsTabContorCitiri->FieldByName(QStringLiteral("PerZi")).SetAsFloat(valoare(azi));
            FcdsTabContorCitiri->FieldByName(QStringLiteral("PerLuna")).SetAsFloat(valoare(luna));
            FcdsTabContorCitiri->FieldByName(QStringLiteral("Tip"))
                .SetAsString(fel == TTipTotalCitiri::Ore     ? QStringLiteral("ore")
                             : fel == TTipTotalCitiri::Numar ? QStringLiteral("citiri")
                                                             : QString());
            FcdsTabContorCitiri->Post();
        };
        adauga(FNVConn->UserNameTalvik, citiri.CititeAzi, citiri.CititeLuna);
        if (TrebuieVerificatSiPostSecundar())
            adauga(FNVConn->UserNameTalvikSecundar, citiri.CititeAziSec, citiri.CititeLunaSec);
    }
}

QString TDataModuleTalvikClient::lblNrFerAziCaption(double coefMulAfisCitiri) const {
    const TNVTrsStringsV2& rs = TS();
    QString ce;
    switch (Post.TipCitiri) {
    case TTipCitiri::Fara: return {};
    case TTipCitiri::Ferestre: ce = rs.rsFerestre; break;
    case TTipCitiri::Rame: ce = rs.rsRame; break;
    case TTipCitiri::ProfileUnice: ce = rs.rsProfile; break;
    case TTipCitiri::Termopane: ce = rs.rsTermopane; break;
    case TTipCitiri::Accesorii: ce = rs.rsAccesorii; break;
    }
    const TNrCitiriPost citiri = NrCitiriPostCurent();
    return QStringLiteral("%1: %2/%3, %4/%5")
        .arg(ce, FloatInText(citiri.CititeAzi * coefMulAfisCitiri), rs.rs_zi,
             FloatInText(citiri.CititeLuna * coefMulAfisCitiri), rs.rs_luna);
}

TNrCitiriPost TDataModuleTalvikClient::GetNrCitiriPost(int nrPost) const {
    return nrPost >= 0 && nrPost < int(FNrCitiriPost.size()) ? FNrCitiriPost[std::size_t(nrPost)] : TNrCitiriPost();
}
