// Finds scanned products through the data module and writes their rows. Scanned values only ever travel as parameters.
#include "production/mobileserver/Produse.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "containers/NVTrsStringsV2.h"
#include "platform/base/Formate.h"
#include "platform/service/Service.h"
#include "platform/sql/SqlConnection.h"
#include "platform/sql/SqlQuery.h"
#include "production/clientcore/DomeniuCitire.h"

namespace GestMobSrv {
namespace {

// The row of that table whose columns hold what the scanned code's profile row holds in them.
TRandElement RandDinProfil(const TDataModuleTalvikClient& dm, const QString& tabel, const QStringList& coloane) {
    QStringList conditii;
    QVariantList valori;
    // Two columns give "IDUnicOferta=:kIDUnicOferta AND CodUnicElement=:kCodUnicElement". The k
    // keeps these names apart from the v names of TAtribuiri::Si, so one UPDATE can both set a
    // column and search by it.
    for (const QString& coloana : coloane) {
        conditii << u"%1=:k%1"_s.arg(coloana);
        valori << u'k' + coloana << dm.uqProfil->FieldByName(coloana).Value();
    }
    return {tabel, conditii.join(u" AND "_s), valori};
}

} // namespace

void TRaspuns::Spune(const QString& mesaj, TCuloareMesaj culoare) {
    Msg = mesaj;
    MsgColor = culoare;
}

void TRaspuns::Numeste(const TDataSet& element) {
    Obj = CitesteCampText(element, u"Denumire"_s);
    IDUnicOf = CitesteCampText(element, u"IDUnicOferta"_s);
    CodUnicOf = CitesteCampInt(element, u"CodUnicOferta"_s, 0);
}

std::optional<QString> EroareaScanarii(TDataModuleTalvikClient& dm, const std::function<void()>& scanare) {
    try {
        // Stands inside the try, so that a failed connection is answered like a failed scan. What
        // the scan had already put into its answer before throwing stays there.
        Reconecteaza(dm);
        scanare();
        return {};
    } catch (const std::exception& e) {
        ReportCrash(e);
        return QString::fromUtf8(e.what());
    }
}

bool AreOperator(const TDataModuleTalvikClient& dm) { return !dm.NVConn().UserNameTalvik.isEmpty(); }

QString MesajFaraOperator(const TDataModuleTalvikClient& dm) { return dm.Mesaj(u"Niciun operator nu este logat."_s); }

void CereOperator(const TDataModuleTalvikClient& dm) {
    if (!AreOperator(dm)) throw EMesajUtilizator(MesajFaraOperator(dm));
}

int NumarScanat(const QString& text) {
    if (const std::optional<int> numar = TextInIntreg(text)) return *numar;
    throw EMesajUtilizator(u"This is not a valid number."_s);
}

TCautareProdus CautaProdus(TDataModuleTalvikClient& dm, const QString& cod) {
    dm.uqFerAccTerm->Close(); // or a product whose table is missing would be taken for the one found before
    // The first search supplies the profile row that is read further down, the second the product
    // it belongs to.
    if (!dm.CautaCodBare(cod) || !dm.CautaFerestreAccesoriiSauTermopane(false)) return TCautareProdus::Negasit;
    // Accessories and glass units are accepted at once, and so are windows whose profile series
    // has no outer-frame rule.
    if (dm.FGasitFerAccTerm != dm.FGasitFerestre ||
        !dm.NVConn().LaFerUsaDoarCodBareTocGestMobSrv_SeriePrEx(CitesteCampText(*dm.uqFerAccTerm, u"SerieProfile"_s)))
        return TCautareProdus::Gasit;
    const TField& nrRama = dm.uqProfil->FieldByName(u"NrRama"_s);
    // Under that rule a ring number of 0 is accepted, while 1 or a missing number is refused as
    // DoarTocul.
    return !nrRama.IsNull() && nrRama.AsInteger() < 1 ? TCautareProdus::Gasit : TCautareProdus::DoarTocul;
}

// Meant for refusals only: Gasit would get the text for a code that was not found.
QString MesajRefuz(const TDataModuleTalvikClient& dm, TCautareProdus cautare) {
    return cautare == TCautareProdus::DoarTocul ? dm.TS().rsScanatiDoarTocul : dm.TS().rsCodBareNegasit;
}

TRandElement RandProdus(const TDataModuleTalvikClient& dm) {
    // A glass unit is known by its own code. Windows and accessories are known by order and
    // element, so different codes of one window lead to the same row. Both read uqProfil, which
    // must still hold the last search.
    if (dm.FGasitFerAccTerm == dm.FGasitTermopane) return RandDinProfil(dm, dm.FGasitTermopane, {u"CodBare"_s});
    return RandDinProfil(dm, dm.FGasitFerAccTerm, {u"IDUnicOferta"_s, u"CodUnicElement"_s});
}

TRandElement ConditieProfileUniceDinProfile(const TDataModuleTalvikClient& dm) {
    return RandDinProfil(dm, dm.FGasitProfileUnice, {u"IDUnicOferta"_s, u"CodUnicElement"_s, u"IDUnicProfil"_s});
}

TRandElement ConditieRameDinProfile(const TDataModuleTalvikClient& dm) {
    return RandDinProfil(dm, dm.FGasitRame, {u"IDUnicOferta"_s, u"CodUnicElement"_s, u"NrRama"_s});
}

std::optional<QString> PostNerealizat(const TDataModuleTalvikClient& dm, const TDataSet& produs) {
    const int post = dm.NVConn().Setari.NumarPostRefuzLivrareGestMobSrv;
    // A setting of 0 or less turns the check off. With 3 the column Post3 is read, and only the
    // text NO counts as not passed; a different text lets the product through.
    if (post <= 0 || CitesteCampText(produs, u"Post%1"_s.arg(post)) != u"NO"_s) return {};
    return dm.NumePost(post);
}

bool EsteDefect(const TDataSet& element) { return !element.FieldByName(u"Defect_user"_s).IsNull(); }

// Sets the column to the value it has, so the data stays as it is and only the row lock is gained.
// Needs a running transaction, since otherwise the lock would end with the statement.
void Blocheaza(TDataModuleTalvikClient& dm, const TRandElement& rand) {
    Scrie(dm, rand, {u"Locatie=Locatie"_s, {}}); // the one way to lock a row that all servers understand
}

std::unique_ptr<TSqlQuery> BlocheazaRandul(TDataModuleTalvikClient& dm, const TRandElement& rand) {
    // Locks before reading, so that no other transaction can change the row between the read and
    // the caller's write. A missing row shows only in the read, as the UPDATE simply meets
    // nothing.
    Blocheaza(dm, rand);
    auto uq = std::make_unique<TSqlQuery>(&dm.NVConn().ucDL());
    uq->Open(u"SELECT * FROM %1 WHERE %2"_s.arg(rand.TableN, rand.CondSQL), rand.Valori);
    if (uq->IsEmpty()) throw EMesajUtilizator(dm.TS().rsCodBareNegasit);
    return uq;
}

TAtribuiri& TAtribuiri::Si(const QString& coloana, const QVariant& valoare) {
    // Begins with a comma, so SQL must already hold an assignment. "PachetData=…" followed by
    // Pachet gives "PachetData=…, Pachet=:vPachet". Give a column only once, as its name is also
    // the parameter's.
    SQL += u", %1=:v%1"_s.arg(coloana);
    Valori << u'v' + coloana << valoare;
    return *this;
}

TAtribuiri InLocatie(const TDataModuleTalvikClient& dm, const QString& locatie) {
    return TAtribuiri{u"DataLocatie="_s + dm.NVConn().SQL_NOW(), {}}
        .Si(u"Locatie"_s, u""_s + locatie)
        .Si(u"Locatie_user"_s, u""_s + dm.NVConn().UserNameTalvik);
}

// The row must be as it was before the UPDATE, since its old location, time and user go into the
// history. One from BlocheazaRandul cannot change in the meantime.
TAtribuiri InLocatie(const TDataModuleTalvikClient& dm, const QString& locatie, const TDataSet& rand) {
    // Also the upper bound: a stated size of 4000 stays 4000, while 20000 is cut to 10000.
    constexpr int MarimeIstoric = 10000; // also where the column states no size
    const TField& istoric = rand.FieldByName(u"LocatiiTrecute"_s);
    return InLocatie(dm, locatie)
        .Si(u"LocatiiTrecute"_s,
            CompuneLocatiiTrecute(istoric.AsString(), ValoareCampText(rand, u"Locatie"_s),
                                  rand.FieldByName(u"DataLocatie"_s).AsDateTime(),
                                  ValoareCampText(rand, u"Locatie_user"_s),
                                  istoric.Size() > 0 ? std::min(istoric.Size(), MarimeIstoric) : MarimeIstoric));
}

// Meeting no row is no error here; callers who care must look at the returned count.
int Scrie(TDataModuleTalvikClient& dm, const TRandElement& rand, const TAtribuiri& atribuiri) {
    return dm.NVConn().ucDL().Execute(u"UPDATE %1 SET %2 WHERE %3"_s.arg(rand.TableN, atribuiri.SQL, rand.CondSQL),
                                      rand.Valori + atribuiri.Valori);
}

int ScrieInToate(TDataModuleTalvikClient& dm, const std::vector<TRandElement>& randuri, const TAtribuiri& atribuiri) {
    int scrise = 0;
    TranzactieLaRand(dm, [&] {
        // Counts from zero inside the transaction, so that a repeated run of the block would not
        // add to the count of the one before. The sum is of rows, and one TRandElement may match
        // several, as those of RandurilePachetului do.
        scrise = 0;
        for (const TRandElement& rand : randuri) scrise += Scrie(dm, rand, atribuiri);
    });
    return scrise;
}

std::vector<TTabelProduse> TabeleProduse(TDataModuleTalvikClient& dm) {
    std::vector<TTabelProduse> tabele;
    const TDateTime azi = dm.DataDePeServer();
    // On 10 January 2025 this gives the tables of 2025 and then those of 2024.
    for (const TDateTime an : {azi, azi.AddMonths(-12)})
        for (const QString& tabel : TabeleProduseAn(dm, an))
            if (dm.NVConn().TableExists_Talvik(tabel)) tabele.push_back({tabel, tabel == dm.NumeTabelFerestre(an)});
    return tabele;
}

std::vector<TRandElement> RandurilePachetului(TDataModuleTalvikClient& dm, const QString& pachet) {
    std::vector<TRandElement> randuri;
    // The rows are not looked up, so a table without products of the package still gets its entry,
    // and writing there meets no row.
    for (const TTabelProduse& tabel : TabeleProduse(dm))
        randuri.push_back({tabel.Nume, u"Pachet=:kPachet"_s, {u"kPachet"_s, pachet}});
    return randuri;
}

TDateTime AnulTabelului(const TRandElement& rand) {
    // Only the year matters: the date serves to form the names of the other tables of that year.
    return TDateTime::FromDate(TDataModuleTalvikClient::AnDinNumeTabel(rand.TableN), 1, 1);
}

QStringList CoduriDeBare(TDataModuleTalvikClient& dm, const std::vector<TRandElement>& randuri) {
    QStringList coduri;
    TSqlQuery uq(&dm.NVConn().ucDL());
    for (const TRandElement& rand : randuri) {
        const TDateTime an = AnulTabelului(rand);
        // Glass units carry their code in their own row, so the join with the profile table is not
        // needed.
        if (rand.TableN == dm.NumeTabelTermopane(an)) {
            for (uq.Open(u"SELECT CodBare FROM %1 WHERE %2"_s.arg(rand.TableN, rand.CondSQL), rand.Valori); !uq.Eof();
                 uq.Next())
                coduri << uq.Fields(0).AsString();
            continue;
        }
        // The glass units of a window have their codes in the same table.
        uq.Open(u"SELECT P.IDUnicOferta, P.CodUnicElement, P.CodBare FROM %1 P INNER JOIN (SELECT IDUnicOferta, "
                "CodUnicElement FROM %2 WHERE %3) E ON P.IDUnicOferta=E.IDUnicOferta AND "
                "P.CodUnicElement=E.CodUnicElement WHERE P.CodBare NOT LIKE 'T%' "
                "ORDER BY P.IDUnicOferta, P.CodUnicElement, P.NrRama, P.CodBare"_s.arg(dm.NumeTabelProfile(an),
                                                                                       rand.TableN, rand.CondSQL),
                rand.Valori);
        // The rows are sorted by element and then by ring, so the first of each element has its
        // lowest ring number. Rows A/1 ring 0, A/1 ring 1 and A/2 ring 0 give the codes of the
        // first and third. The start value is empty and so differs from every element, which holds
        // at least the slash.
        for (QString anterior; !uq.Eof(); uq.Next()) {
            const QString element = uq.Fields(0).AsString() + u'/' + uq.Fields(1).AsString();
            if (element != std::exchange(anterior, element)) coduri << uq.Fields(2).AsString();
        }
    }
    return coduri;
}

// Tests the beginning only, so codes with DPK or CDPK do not count as PK, and the three kinds
// never overlap.
bool EsteCodPachet(const QString& cod) { return cod.startsWith(u"PK"_s); }
bool EsteCodPachetLivrare(const QString& cod) { return cod.startsWith(u"DPK"_s); }
bool EsteEtichetaPachet(const QString& cod) {
    return EsteCodPachet(cod) || EsteCodPachetLivrare(cod) || cod.startsWith(u"CDPK"_s);
}
QString TextArticole(int numar) { return QString::number(numar) + u" articole"_s; }

} // namespace GestMobSrv
