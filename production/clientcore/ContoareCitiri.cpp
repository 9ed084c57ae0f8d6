// What the users of a post have done today and this month: reads, labour hours or labour price, asked from the element
// tables after every code.
#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/text/Numere.h"
#include "containers/NVTrsStringsV2.h"
#include "platform/base/Formate.h"
#include "platform/sql/SqlQuery.h"
#include "production/clientcore/ModulDateTalvikClient.h"

#include <QRegularExpression>

namespace {
// How the consumption rows of an element are found, beside order and first element.
QString CheieConsum(TTipCitiri tip) {
    // The result is appended to the ON clause, hence the leading AND. The other kinds return
    // nothing and join on order and first element alone.
    switch (tip) {
    case TTipCitiri::Rame: return u" AND a.NrRama=c.NrRama"_s;
    case TTipCitiri::ProfileUnice: return u" AND a.IDUnicProfil=c.IDUnicProfil"_s;
    case TTipCitiri::Termopane: return u" AND a.NrTermopan=c.NrTermopan"_s;
    default: return {};
    }
}

// What the table of a kind of element and the consumption table both have, beside the columns of every element table.
const char* ColoaneComune(TTipCitiri tip) {
    // Each list starts with a bar because it is spliced into an alternation right after
    // "Denumire". An empty result leaves just the columns common to every kind.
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
    // The first alternative consumes quoted texts whole, so a column name inside a value is never
    // touched. The lookbehind refuses names that already have a qualifier and the tails of longer
    // words. For windows, "Culoare='Culoare' AND c.Denumire<>''" becomes "a.Culoare='Culoare' AND
    // c.Denumire<>''".
    const QRegularExpression coloane(
        u"'[^']*'|(?<![\\w.])(CodUnicOferta|IDUnicOferta|PrimulCodUnicElement|Denumire%1)\\b"_s.arg(
            QLatin1String(ColoaneComune(tip))),
        QRegularExpression::CaseInsensitiveOption);
    QString calificat;
    qsizetype scris = 0;
    for (auto i = coloane.globalMatch(filtru); i.hasNext();) {
        const QRegularExpressionMatch gasit = i.next();
        if (!gasit.hasCaptured(1)) continue; // a text
        calificat += filtru.mid(scris, gasit.capturedStart() - scris) + u"a."_s;
        // Points at the name itself, not past it: the name is copied with the next piece or with
        // the remainder at the end.
        scris = gasit.capturedStart();
    }
    return calificat + filtru.mid(scris);
}

// One code a line. Trimming also removes the carriage return of a Windows line end, and blank
// lines are dropped, so a text of blanks yields an empty list, which means counting reads.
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

// Decides what is counted and from which table. Tabel is assigned last, so each early return
// leaves it empty and Lipseste() tells the callers to add nothing to their query.
TDataModuleTalvikClient::TSursaContor TDataModuleTalvikClient::SursaContor(TDateTime data, TTipCitiri tip,
                                                                           const QString& coduriManopere) {
    TSursaContor sursa;
    const QStringList coduri = Coduri(coduriManopere);
    // Labour can only be summed for given codes; without them the reads are counted, whatever the
    // setting says.
    sursa.Fel = coduri.isEmpty() ? TTipTotalCitiri::Numar : VerificaContorCitiri_TipTotal;
    const QString tabel = NumeTabelDinTip(tip, data);
    if (!FNVConn->TableExists_Talvik(tabel)) return sursa;
    if (sursa.Fel != TTipTotalCitiri::Numar) {
        const QString consum = NumeTabelConsumElement(data);
        // Labour comes from the consumption table, so without it this source is dropped rather
        // than counted as reads: a union must not mix hours with numbers of reads.
        if (!FNVConn->TableExists_Talvik(consum)) return sursa;
        sursa.Join = u"INNER JOIN %1 AS c\r\nON a.IDUnicOferta = c.IDUnicOferta AND "
                     "a.PrimulCodUnicElement = c.PrimulCodUnicElement"_s.arg(consum) +
                     CheieConsum(tip);
        QStringList parametri;
        for (const QString& cod : coduri) {
            // Codes travel as parameters. For the codes A1 and B2 the condition is "AND c.Cod_Mag
            // IN (:M0,:M1)" and Valori holds M0, A1, M1, B2, alternating name and value as
            // AssignPairs takes them.
            const QString nume = u"M%1"_s.arg(parametri.size());
            parametri << ':' + nume;
            sursa.Valori << nume << cod;
        }
        sursa.ConditieCoduri = u"AND c.Cod_Mag IN (%1)"_s.arg(parametri.join(','));
    }
    sursa.Tabel = tabel;
    return sursa;
}

// Appends to whatever SQL the query already holds, so that several calls build one union. Every
// SELECT starts with the value, the user as PostX and the number of users, an order that
// CalculeazaContoarePost relies on when it reads the fields by position.
void TDataModuleTalvikClient::AdaugaLaSQLCitiri(TSqlQuery& uq, const TFiltruCitiri& f) {
    const TSursaContor sursa = SursaContor(f.DataOferta, f.TipContor, f.CoduriManopere);
    if (sursa.Lipseste()) return;
    const QString post = u"Post%1"_s.arg(f.NrPost);
    const bool cuConsum = !sursa.Join.isEmpty();
    // The consumption row holds the minutes for all pieces of an element, while a read concerns
    // one piece: 120 minutes over 4 pieces give 30 minutes, or 0.5 hours. NULLIF turns a piece
    // count of zero into NULL, which SUM skips instead of failing on the division.
    const char* valoare = sursa.Fel == TTipTotalCitiri::Ore
                              ? "SELECT SUM(c.MinuteNormareTotal / NULLIF(c.NrBucTotalElement, 0) / 60) AS TotalOre, a."
                          : sursa.Fel == TTipTotalCitiri::Pret
                              ? "SELECT SUM(c.MinuteNormareTotal / NULLIF(c.NrBucTotalElement, 0) * c.PretCuTaxe) "
                                "AS TotalPret, a."
                              : "SELECT Count(*) AS NrCitiri, a.";
    // These columns come from the consumption table, so they are asked only when it is joined. The
    // same text goes into the SELECT and the GROUP BY, which must agree.
    const QString detalii = f.Detaliat && cuConsum ? u", c.Cod_Mag, c.Denumire"_s : QString();
    TStringList& sql = uq.SQL();
    const auto linie = [&sql](const QString& text) {
        if (!text.isEmpty()) sql.Add(text);
    };

    // Adds a SELECT for the reads with one or with two users. They are counted for the user in "coloana".
    const auto bloc = [&](const QString& coloana, int utilizatori, const QString& conditie) {
        // The check covers earlier calls as well as earlier blocks. ALL is needed because two
        // tables may give the same user the same number, and a plain UNION would merge those rows
        // into one.
        if (!sql.IsEmpty()) linie(u"UNION ALL"_s);
        linie(QLatin1String(valoare) + coloana + u" AS PostX, %1 AS NrUtiliz"_s.arg(utilizatori));
        linie(detalii);
        linie(u"FROM %1 AS a"_s.arg(sursa.Tabel));
        linie(sursa.Join);
        linie(u"WHERE"_s);
        linie(conditie);
        // The end is exclusive: a read at midnight belongs to the day that begins, and no read
        // falls into two periods.
        if (!f.DataStart.IsZero()) linie(u"AND a.%1Data>=:DS AND a.%1Data<:DE"_s.arg(post));
        // Counting by station replaces the filter by user; the two are not combined.
        if (VerificaPerStatieLaContorCitiri)
            linie(u"AND a.%1Statie=:ST"_s.arg(post));
        else if (!f.User.isEmpty())
            linie(f.UserSec.isEmpty() ? u"AND a.%1=:U1"_s.arg(coloana) : u"AND (a.%1=:U1 OR a.%1=:U2)"_s.arg(coloana));
        if (!f.TaraLivrare.isEmpty()) linie(u"AND LOWER(a.TaraLivrare) LIKE :TL"_s);
        linie(sursa.ConditieCoduri);
        if (!f.FiltruSuplim.isEmpty())
            linie(u"AND ("_s + (cuConsum ? CalificaColoanele(f.FiltruSuplim, f.TipContor) : f.FiltruSuplim) + ')');
        // Grouping by the user column gives a row per user, so that the caller can split the
        // result between the first and the second.
        linie(u"GROUP BY a."_s + coloana);
        linie(detalii);
    };
    const QString secundar = post + u"Secundar"_s;
    // 'NO' in a post column means that nobody has read there. This block takes the reads made by
    // one user alone, the next one those made by two, counted for the first.
    bloc(post, 1, u"a.%1<>'NO'\r\nAND a.%2='NO'"_s.arg(post, secundar));
    bloc(post, 2, u"a.%1<>'NO'\r\nAND a.%2<>'NO'"_s.arg(post, secundar));
    // A cancelled read keeps its second user.
    if (VerificaSiPostSecundarLaContorCitiri) bloc(secundar, 2, u"a.%1<>'NO'\r\nAND a.%2<>'NO'"_s.arg(secundar, post));

    // The blocks share their parameter names, so one assignment serves them all. The country is
    // matched by its beginning in lower case, to fit LOWER in the condition: "RO" is sent as
    // "ro%".
    uq.Params().AssignPairs(sursa.Valori + QVariantList{u"DS"_s, f.DataStart, u"DE"_s, f.DataEnd, u"ST"_s, FNumeStatie,
                                                        u"U1"_s, f.User, u"U2"_s, f.UserSec, u"TL"_s,
                                                        f.TaraLivrare.toLower() + '%'});
}

// Totals for the whole table under the caller's filter, with no user or period. The results are
// grouped by the caller's field, but that field is not among the selected columns.
void TDataModuleTalvikClient::AdaugaLaSQLTotal(TSqlQuery& uq, TDateTime dataOferta, TTipCitiri tipContor,
                                               const QString& coduriManopere, const QString& filtruSuplim,
                                               const QString& groupByField) {
    const TSursaContor sursa = SursaContor(dataOferta, tipContor, coduriManopere);
    if (sursa.Lipseste()) return;
    TStringList& sql = uq.SQL();
    if (!sql.IsEmpty()) sql.Add(u"UNION ALL"_s);
    // Hours are left in minutes here, without the division by 60 of AdaugaLaSQLCitiri, and the
    // price shares the column name TotalMinute.
    sql.Add(QLatin1String(
        sursa.Fel == TTipTotalCitiri::Ore
            ? "SELECT SUM(c.MinuteNormareTotal / NULLIF(c.NrBucTotalElement, 0)) AS TotalMinute"
        : sursa.Fel == TTipTotalCitiri::Pret
            ? "SELECT SUM(c.MinuteNormareTotal / NULLIF(c.NrBucTotalElement, 0) * c.PretCuTaxe) AS TotalMinute"
            : "SELECT Count(*) AS TotalPiese"));
    sql.Add(u"FROM %1 AS a"_s.arg(sursa.Tabel));
    if (!sursa.Join.isEmpty()) sql.Add(sursa.Join);
    const QString filtru = sursa.Join.isEmpty() ? filtruSuplim : CalificaColoanele(filtruSuplim, tipContor);
    // The always true 0=0 keeps the WHERE valid for an empty filter, so that the condition on the
    // codes can follow with its AND. The brackets keep an OR inside the filter from escaping that
    // AND.
    sql.Add(u"WHERE ("_s + (filtru.isEmpty() ? u"0=0"_s : filtru) + ')');
    if (!sursa.ConditieCoduri.isEmpty()) sql.Add(sursa.ConditieCoduri);
    sql.Add(u"GROUP BY a."_s + groupByField);
    uq.Params().AssignPairs(sursa.Valori);
}

// Fills the four numbers of a post: today and this month, each for the first and the second user.
// Each period is a query of its own over the same sources.
void TDataModuleTalvikClient::CalculeazaContoarePost(int nrPost, TNrCitiriPost& citiri, TDateTime data,
                                                     const QString& coduriManopere, TTipCitiri tip) {
    if (tip == TTipCitiri::Fara) return;
    const QString &user = FNVConn->UserNameTalvik, &secundar = FNVConn->UserNameTalvikSecundar;
    const auto calculeaza = [&](TDateTime start, TDateTime end, double& principal, double& alDoilea) {
        // Set before anything can return, so that a period without tables ends at zero instead of
        // keeping the previous result.
        principal = alDoilea = 0;
        TSqlQuery uq(&FNVConn->ucDL());
        TFiltruCitiri filtru{.TipContor = tip,
                             .CoduriManopere = coduriManopere,
                             .NrPost = nrPost,
                             .User = user,
                             .UserSec = secundar,
                             .DataStart = start,
                             .DataEnd = end};
        // The date chooses the element tables, whereas the period limits the time of reading. An
        // element from the table of twelve months ago that is read today therefore still counts
        // for today.
        for (const TDateTime an : {data, data.AddMonths(-12)}) {
            filtru.DataOferta = an;
            AdaugaLaSQLCitiri(uq, filtru);
        }
        if (uq.SQL().IsEmpty()) return;
        for (uq.Open(); !uq.Eof(); uq.Next()) {
            // A read by two users is shared between them: 7 reads alone and 3 together give the
            // first user 7 + 3 / 2 = 8.5. The lower limit of 1 keeps the divisor from being zero.
            const double valoare = uq.Fields(0).AsFloat() / std::max(1, uq.Fields(2).AsInteger());
            const QString postX = uq.Fields(1).AsString();
            // By station there is no split: all rows go to the first number, whoever made the
            // reads.
            if (VerificaPerStatieLaContorCitiri || postX == user)
                principal += valoare;
            else if (postX == secundar)
                alDoilea += valoare;
        }
        // Rounded to one decimal only after the sum, so that the rounding errors of single rows do
        // not add up.
        principal = RoundTo(principal, -1);
        alDoilea = RoundTo(alDoilea, -1);
    };
    // Both periods start at midnight and end before the start of the next one. AddMonths also
    // carries December over into January.
    const TDateTime azi = data.Date(), luna = TDateTime::FromDate(data.Year(), data.Month(), 1);
    calculeaza(azi, azi + 1, citiri.CititeAzi, citiri.CititeAziSec);
    calculeaza(luna, luna.AddMonths(1), citiri.CititeLuna, citiri.CititeLunaSec);
}

// Recounts the posts from the database and then rebuilds the visible table from the results.
void TDataModuleTalvikClient::ActualizeazaContoareCitiri() {
    if (!CitirileSeNumara || !uqPosturi->Active()) return;
    TDateTime data;
    for (uqPosturi->First(); !uqPosturi->Eof(); uqPosturi->Next()) {
        const int post = uqPosturi->FieldByName(u"Cod"_s).AsInteger();
        // The post's code is its index in FNrCitiriPost; codes outside the array are passed over,
        // and so is slot 0.
        if (post < 1 || post >= int(FNrCitiriPost.size())) continue;
        // While the table is hidden only the current post is counted, which saves the queries of
        // the others; their numbers stay as last counted.
        if (post != FNrPost && !FormTabContorCitiriVizibil) continue;
        // Asked from the server once, and only when a post needs it, so that all posts are counted
        // for the same day.
        if (data.IsZero()) data = DataDePeServer();
        CalculeazaContoarePost(post, FNrCitiriPost[std::size_t(post)], data,
                               uqPosturi->FieldByName(u"CoduriManopere"_s).AsString().trimmed(),
                               TipCitiriDinNumar(uqPosturi->FieldByName(u"TipCitiri"_s).AsInteger()));
    }
    if (FormTabContorCitiriVizibil) TabContorCitiri_Refresh();
}

// Has to run before TabContorCitiri_Refresh, which uses the data set without checking that it
// exists.
void TDataModuleTalvikClient::CreeazaTabContorCitiri() {
    FcdsTabContorCitiri = std::make_unique<TKSClientDataSet>(u"cdsTabContorCitiri"_s);
    TFieldDefs& campuri = FcdsTabContorCitiri->FieldDefs();
    campuri.Add(u"User"_s, ftWideString, 20);
    campuri.Add(u"Post"_s, ftWideString, 50);
    campuri.Add(u"PerZi"_s, ftFloat);
    campuri.Add(u"PerLuna"_s, ftFloat);
    campuri.Add(u"Tip"_s, ftWideString, 8);
    FcdsTabContorCitiri->CreateDataSet();
    // The rows are thrown away and written again at each refresh, so a log of changes would serve
    // nothing.
    FcdsTabContorCitiri->SetLogChanges(false);
    FcdsTabContorCitiri->SetIndexFieldNames(u"User;Post"_s);
}

// Rebuilds the table from the numbers in memory; ActualizeazaContoareCitiri must have counted them
// before.
void TDataModuleTalvikClient::TabContorCitiri_Refresh() {
    TControlsLock blocat(*FcdsTabContorCitiri);
    FcdsTabContorCitiri->EmptyDataSet();
    if (!uqPosturi->Active()) return;
    const TTipTotalCitiri fel = VerificaContorCitiri_TipTotal;
    for (uqPosturi->First(); !uqPosturi->Eof(); uqPosturi->Next()) {
        const int post = uqPosturi->FieldByName(u"Cod"_s).AsInteger();
        if (post < 1 || post >= int(FNrCitiriPost.size())) continue;
        const TNrCitiriPost& citiri = FNrCitiriPost[std::size_t(post)];
        // Without labour codes the record counts reads; each is worth the post's minutes.
        const bool dinMinute =
            fel == TTipTotalCitiri::Ore && uqPosturi->FieldByName(u"CoduriManopere"_s).AsString().trimmed().isEmpty();
        const double minute = uqPosturi->FieldByName(u"MinuteManopera"_s).AsFloat();
        const auto adauga = [&](const QString& user, double azi, double luna) {
            // Hours need a conversion only where reads were counted: 12 reads at 5 minutes give 12
            // * 5 / 60 = 1 hour. Where codes exist, the number is already in hours.
            const auto valoare = [&](double v) {
                return fel == TTipTotalCitiri::Ore ? RoundTo(dinMinute ? minute * v / 60 : v, -1) : v;
            };
            FcdsTabContorCitiri->Append();
            FcdsTabContorCitiri->FieldByName(u"User"_s).SetAsString(user);
            FcdsTabContorCitiri->FieldByName(u"Post"_s).SetAsString(uqPosturi->FieldByName(u"Nume"_s).AsString());
            FcdsTabContorCitiri->FieldByName(u"PerZi"_s).SetAsFloat(valoare(azi));
            FcdsTabContorCitiri->FieldByName(u"PerLuna"_s).SetAsFloat(valoare(luna));
            FcdsTabContorCitiri->FieldByName(u"Tip"_s).SetAsString(fel == TTipTotalCitiri::Ore     ? u"ore"_s
                                                                   : fel == TTipTotalCitiri::Numar ? u"citiri"_s
                                                                                                   : QString());
            FcdsTabContorCitiri->Post();
        };
        adauga(FNVConn->UserNameTalvik, citiri.CititeAzi, citiri.CititeLuna);
        if (TrebuieVerificatSiPostSecundar())
            adauga(FNVConn->UserNameTalvikSecundar, citiri.CititeAziSec, citiri.CititeLunaSec);
    }
}

// Gives for example "name: 12/day, 240/month" with translated words. The factor scales just the
// text, not the stored numbers. All values go into one arg call, so a percent sign within a
// translation is not taken for a placeholder.
QString TDataModuleTalvikClient::lblNrFerAziCaption(double coefMulAfisCitiri) const {
    const TNVTrsStringsV2& rs = TS();
    if (Post.TipCitiri == TTipCitiri::Fara) return {};
    const QString ce = NumeTipCitiri(Post.TipCitiri, rs);
    const TNrCitiriPost citiri = NrCitiriPostCurent();
    return u"%1: %2/%3, %4/%5"_s.arg(ce, FloatInText(citiri.CititeAzi * coefMulAfisCitiri, FormatSettings()), rs.rs_zi,
                                     FloatInText(citiri.CititeLuna * coefMulAfisCitiri, FormatSettings()), rs.rs_luna);
}

// Returns a copy, and a new record for a number outside the array, so callers need not check the
// range.
TNrCitiriPost TDataModuleTalvikClient::GetNrCitiriPost(int nrPost) const {
    return nrPost >= 0 && nrPost < int(FNrCitiriPost.size()) ? FNrCitiriPost[std::size_t(nrPost)] : TNrCitiriPost();
}
