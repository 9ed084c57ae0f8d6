// Several handhelds may load the same truck: each judges a product on its locked row, and lists after it has stored.
#include "production/mobileserver/Livrare.h"

#include "KSComponents/data/Conditii.h"
#include "KSComponents/data/FunctiiDataSet.h"
#include "containers/NVTrsStringsV2.h"
#include "production/mobileserver/OferteLivrare.h"

#include <QSet>
#include <atomic>

namespace GestMobSrv {
namespace {
constexpr std::size_t CelMulteDispozitii = 100; // whose loaded products wait for a package: many plants close none

std::atomic<quint64> ListeIncepute = 0; // numbers the lists; each shows all that was loaded before it got its number

// Every list on which nothing is left to load marks its trucks as delivered. Of the sessions that wait to mark the same
// truck, the first does it for all, as the newest of their lists says.
struct TCamion {
    // Lista and Ora change together under the lock of the map, ListaMarcata under Marcare. So a
    // session can leave a newer list while another is still storing.
    quint64 Lista = 0; // the newest of these lists
    TDateTime Ora;     // its latest loading time
    std::mutex Marcare;
    quint64 ListaMarcata = 0; // the newest list that is stored; for the holder of Marcare
};
} // namespace

TTalvikClientLivrare::TTalvikClientLivrare(TDataModuleTalvikClient& dmTalvikC,
                                           std::shared_ptr<TIncarcateSingure> incarcate)
    : FdmTalvikC(dmTalvikC), FuqOferte(&dmTalvikC.NVConn().ucDL()), FIncarcate(std::move(incarcate)) {}

// ---- Choosing ----------------------------------------------------------------------------------------------------------

void TTalvikClientLivrare::UitaAlegerea() {
    FNrDispLivrare = FGrupaDispLivrare = 0;
    FFiltruNrDispLivrare.clear();
    FAddFromDevice = false;
    FCoduriTransport.clear();
    FuqOferte.Close();
}

TAlegereLivrare TTalvikClientLivrare::SetNrDispLivrare2(int numar) {
    // Forgotten first, so a number that is not found leaves no choice behind, and later scans are
    // refused instead of going to the disposition before.
    UitaAlegerea();
    Reconecteaza(FdmTalvikC);
    TSqlQuery uq(&FdmTalvikC.NVConn().ucDL());
    uq.Open(
        u"SELECT CodTransport, AddFromDevice FROM %1 WHERE Numar=:N"_s.arg(FdmTalvikC.NVConn().TblNames().DispLivrare),
        {u"N"_s, numar});
    if (uq.IsEmpty()) return {};
    FNrDispLivrare = numar;
    FFiltruNrDispLivrare = u"NrDispLivrare=%1"_s.arg(numar);
    FCoduriTransport[numar] = uq.Fields(0).AsString();
    // Any text in the column counts as yes. Only a single disposition can take products in: the
    // choice of a group leaves this false.
    FAddFromDevice = !uq.Fields(1).AsString().isEmpty();
    return DeschideOfertele(FCoduriTransport[numar]);
}

TAlegereLivrare TTalvikClientLivrare::SetGrupaDispLivrare(int grupa) {
    UitaAlegerea();
    Reconecteaza(FdmTalvikC);
    TSqlQuery uq(&FdmTalvikC.NVConn().ucDL());
    uq.Open(u"SELECT Numar, CodTransport FROM %1 WHERE Grupa=:G ORDER BY Numar"_s.arg(
                FdmTalvikC.NVConn().TblNames().DispLivrare),
            {u"G"_s, grupa});
    if (uq.IsEmpty()) return {};
    std::vector<int> numere;
    QStringList coduri;
    for (; !uq.Eof(); uq.Next()) {
        numere.push_back(uq.Fields(0).AsInteger());
        coduri << uq.Fields(1).AsString();
        // Dispositions 12 and 15 with transports T1 and T2 give the map {12: T1, 15: T2}, by which
        // each product finds its truck, and the text "T1,T2" for the answer.
        FCoduriTransport[numere.back()] = coduri.last();
    }
    FGrupaDispLivrare = grupa;
    FFiltruNrDispLivrare = ConditieSQLIN(u"NrDispLivrare"_s, numere);
    return DeschideOfertele(coduri.join(u','));
}

// A disposition without products is not "found", but stays chosen: it may take products in from the device.
TAlegereLivrare TTalvikClientLivrare::DeschideOfertele(const QString& coduriTransport) {
    CitesteOfertele();
    if (!FuqOferte.Active()) return {};
    return {true, coduriTransport, ListaArticole()};
}

void TTalvikClientLivrare::CitesteOfertele() {
    FuqOferte.Close();
    // The selects of both years are appended to one text, which must start empty; a disposition
    // may hold orders of this year and the last.
    FuqOferte.SetSQLText({});
    const TDateTime azi = FdmTalvikC.DataDePeServer();
    for (const TDateTime an : {azi, azi.AddMonths(-12)})
        AdaugaSQLOferteLivrare(FdmTalvikC, FuqOferte, an,
                               {.NrDispLivrare = FNrDispLivrare, .Grupa = FGrupaDispLivrare});
    FuqOferte.SetIndexFieldNames(u"IDUnicOferta"_s);
    // Without a select the query stays closed, and AreOferta answers no to every order.
    if (!FuqOferte.SQL().IsEmpty()) FuqOferte.Open();
}

// ---- Scanning ----------------------------------------------------------------------------------------------------------

TRaspunsLivrare TTalvikClientLivrare::PrelucreazaCodBare(const QString& sBC) {
    TRaspunsLivrare raspuns;
    // Held for the whole scan: the remembered products are read, added to and erased on the way,
    // and the object that holds them can be shared.
    const std::lock_guard lacat(FIncarcate->Lacat);
    const auto eroare = EroareaScanarii(FdmTalvikC, [&] {
        CereOperator(FdmTalvikC);
        if (FFiltruNrDispLivrare.isEmpty())
            throw EMesajUtilizator(FdmTalvikC.Mesaj(u"Nu este aleasă nicio dispoziție de livrare."_s));
        // Package labels are tested first. "CDPK12" closes the package "DPK12": without its first
        // letter it is the label that the products then bear.
        if (EsteCodPachet(sBC) || EsteCodPachetLivrare(sBC))
            IncarcaPachetul(sBC, raspuns);
        else if (sBC.startsWith(u"CDPK"_s))
            InchidePachetul(sBC.mid(1), raspuns);
        else
            IncarcaProdusul(sBC, raspuns);
        // Also made after a refusal, so the device shows the current state; only a thrown error
        // puts its own text in the list's place.
        raspuns.Lista = ListaArticole();
    });
    if (eroare) {
        raspuns.Spune(u"Error"_s, cmRosu);
        raspuns.Lista = {*eroare};
    }
    return raspuns;
}

std::vector<int> TTalvikClientLivrare::DispozitiilePachetului(const std::vector<TRandElement>& randuri) {
    if (randuri.empty()) return {};
    QStringList parti;
    for (const TRandElement& rand : randuri)
        parti << u"SELECT NrDispLivrare FROM %1 WHERE %2 AND %3"_s.arg(rand.TableN, rand.CondSQL, FFiltruNrDispLivrare);
    std::vector<int> numere;
    TSqlQuery uq(&FdmTalvikC.NVConn().ucDL());
    // Only the values of the first row are bound, so all rows must carry the same ones. Each
    // number is kept once, in the order of appearance: 5, 5, 8 gives 5, 8.
    for (uq.Open(parti.join(u" UNION ALL "_s), randuri.front().Valori); !uq.Eof(); uq.Next())
        if (const int numar = uq.Fields(0).AsInteger(); std::ranges::find(numere, numar) == numere.end())
            numere.push_back(numar);
    return numere;
}

// Each of the package's products goes with its own disposition, those of no chosen one with the first.
void TTalvikClientLivrare::IncarcaPachetul(const QString& pachet, TRaspuns& raspuns) {
    std::vector<TRandElement> randuri = RandurilePachetului(FdmTalvikC, pachet);
    // The labels of delivery packages are used again for other deliveries.
    if (EsteCodPachetLivrare(pachet))
        for (TRandElement& rand : randuri) rand.CondSQL += u" AND "_s + FFiltruNrDispLivrare;
    const std::vector<int> dispozitii = DispozitiilePachetului(randuri);
    if (dispozitii.empty()) return raspuns.Spune(FdmTalvikC.TS().rsNuSeLivreaza, cmRosu);
    const auto transport = [this](int dispozitie) { return FCoduriTransport.at(dispozitie); };
    // One chosen truck without a transport code refuses the whole package, before anything is
    // written. The lookup cannot fail, as the filter let only chosen dispositions through.
    if (std::ranges::any_of(dispozitii, &QString::isEmpty, transport))
        return raspuns.Spune(FdmTalvikC.TS().rsLocatieVida, cmRosu);

    int scrise = 0;
    QString refuz;
    TranzactieLaRand(FdmTalvikC, [&] {
        // Set again inside, so that the count is that of one run even when the body runs more than
        // once.
        scrise = 0;
        // Judged in the transaction that writes, with the windows locked, so none can change in
        // between; one refusal stores nothing.
        refuz = RefuzPachet(randuri);
        if (!refuz.isEmpty()) return;
        for (const int dispozitie : dispozitii) {
            for (TRandElement rand : randuri) {
                // The order matters. With 5 and 8, the first pass writes the transport of 5 to
                // every row, the second puts that of 8 on its own rows. Some rows are counted
                // twice, but the count is only compared with 0.
                if (dispozitie != dispozitii.front()) rand.CondSQL += u" AND NrDispLivrare=%1"_s.arg(dispozitie);
                scrise += Scrie(FdmTalvikC, rand, InLocatie(FdmTalvikC, transport(dispozitie)));
            }
        }
    });
    if (!refuz.isEmpty()) return raspuns.Spune(refuz, cmRosu);
    if (scrise == 0) return raspuns.Spune(FdmTalvikC.TS().rsNuSeLivreaza, cmRosu);
    if (FdmTalvikC.NumarPostGestMobSrv() > 0)
        for (const QString& cod : CoduriDeBare(FdmTalvikC, randuri))
            FdmTalvikC.VerificaCodBare_FiindLogat_NrPostGestMobSrv(cod);
    raspuns.Spune(u"OK"_s, cmVerde);
}

// Only windows are judged: accessories are often never read at the control post.
QString TTalvikClientLivrare::RefuzPachet(const std::vector<TRandElement>& randuri) {
    for (const TRandElement& rand : randuri) {
        if (rand.TableN != FdmTalvikC.NumeTabelFerestre(AnulTabelului(rand))) continue;
        // Locked before it is read, so the judgement is about the row as it will be written. The
        // first refusal ends the search and names the product.
        Blocheaza(FdmTalvikC, rand);
        TSqlQuery uq(&FdmTalvikC.NVConn().ucDL());
        for (uq.Open(u"SELECT * FROM %1 WHERE %2"_s.arg(rand.TableN, rand.CondSQL), rand.Valori); !uq.Eof(); uq.Next())
            if (const QString refuz = RefuzStare(uq); !refuz.isEmpty())
                return u"%1, %2: %3"_s.arg(ValoareCampText(uq, u"NumeFisier"_s), ValoareCampText(uq, u"Denumire"_s),
                                           refuz);
    }
    return {};
}

// Products of other dispositions wait for a package of their own. What has been moved since it was loaded is in none.
void TTalvikClientLivrare::InchidePachetul(const QString& pachet, TRaspuns& raspuns) {
    std::vector<TRandElement> randuri;
    for (const auto& [dispozitie, transport] : FCoduriTransport)
        for (TRandElement rand : FIncarcate->Produse[dispozitie]) {
            rand.CondSQL += u" AND Locatie=:kTransport AND "_s + FFiltruNrDispLivrare;
            rand.Valori << u"kTransport"_s << transport;
            randuri.push_back(rand);
        }
    // The products go from the truck into the package: Locatie and Pachet both get its label. The
    // list shows them as still to load until the package itself is scanned.
    const int scrise = ScrieInToate(FdmTalvikC, randuri, InLocatie(FdmTalvikC, pachet).Si(u"Pachet"_s, pachet));
    // After the write, so that an error keeps them for another try. They are forgotten also when
    // nothing was written.
    for (const auto& [dispozitie, transport] : FCoduriTransport) FIncarcate->Produse.erase(dispozitie);
    if (scrise > 0)
        raspuns.Spune({}, cmVerde);
    else
        raspuns.Spune(TextArticole(0), cmRosu);
}

QString TTalvikClientLivrare::RefuzStare(const TDataSet& produs) const {
    if (const auto post = PostNerealizat(FdmTalvikC, produs))
        return FormateazaMesaj(FdmTalvikC.TS().rsXNerealizatNuSeIncarca, {*post});
    return EsteDefect(produs) ? FdmTalvikC.TS().rsDefectNuSeIncarca : QString();
}

QString TTalvikClientLivrare::Refuz(const TDataSet& produs, int dispozitie) const {
    const TNVTrsStringsV2& ts = FdmTalvikC.TS();
    if (!FCoduriTransport.contains(dispozitie)) return ts.rsNuSeLivreaza;
    if (const QString refuz = RefuzStare(produs); !refuz.isEmpty()) return refuz;
    if (FCoduriTransport.at(dispozitie).isEmpty()) return ts.rsLocatieVida; // it would never count as loaded
    return {};
}

void TTalvikClientLivrare::IncarcaProdusul(const QString& sBC, TRaspuns& raspuns) {
    const TCautareProdus cautare = CautaProdus(FdmTalvikC, sBC);
    if (cautare != TCautareProdus::Negasit) raspuns.Numeste(*FdmTalvikC.uqFerAccTerm);
    if (cautare != TCautareProdus::Gasit) return raspuns.Spune(MesajRefuz(FdmTalvikC, cautare), cmRosu);

    const TRandElement rand = RandProdus(FdmTalvikC);
    QString refuz;
    int dispozitie = 0;
    Tranzactie(FdmTalvikC, [&] {
        const auto produs = BlocheazaRandul(FdmTalvikC, rand);
        dispozitie = ValoareCampInt(*produs, u"NrDispLivrare"_s);
        // A product with 0 goes to the chosen disposition when that takes products in. With 7
        // chosen, 0 becomes 7, while 9 stays 9 and is refused.
        if (dispozitie == 0 && FAddFromDevice) dispozitie = FNrDispLivrare;
        refuz = Refuz(*produs, dispozitie);
        if (!refuz.isEmpty()) return;
        TAtribuiri atribuiri = InLocatie(FdmTalvikC, FCoduriTransport.at(dispozitie), *produs).Si(u"Pachet"_s, u""_s);
        if (FAddFromDevice && FNrDispLivrare > 0) atribuiri.Si(u"NrDispLivrare"_s, FNrDispLivrare);
        // Asks the row as it was read, since atribuiri may already hold the new number.
        if (ValoareCampInt(*produs, u"NrDispLivrare"_s) == 0)
            atribuiri.SQL += u", DataLivrare=NULL"_s; // taken in: an earlier delivery is over
        Scrie(FdmTalvikC, rand, atribuiri);
        FdmTalvikC.VerificaCodBare_FiindLogat_NrPostGestMobSrv(sBC);
    });
    if (!refuz.isEmpty()) return raspuns.Spune(refuz, cmRosu);
    auto& produse = FIncarcate->Produse;
    // Remembered only after the transaction, and once however often it is scanned. InchidePachetul
    // takes its products from here.
    if (auto& alei = produse[dispozitie]; std::ranges::find(alei, rand) == alei.end()) alei.push_back(rand);
    // With the 101st disposition the first entry goes. When that is the one just loaded, it stays,
    // so that its product can still be packed.
    if (produse.size() > CelMulteDispozitii && produse.begin()->first != dispozitie) produse.erase(produse.begin());
    raspuns.Spune(u"OK"_s, cmVerde);
}

// ---- The list ----------------------------------------------------------------------------------------------------------

// Moves to that order.
bool TTalvikClientLivrare::AreOferta(const QString& idUnicOferta) {
    return FuqOferte.Active() && FuqOferte.Locate(u"IDUnicOferta"_s, idUnicOferta);
}

QString TTalvikClientLivrare::LinieProdus(const QString& locatie, const QString& denumire,
                                          const QString& idUnicOferta) {
    using enum TAfisProdLivrare;
    // AreOferta also moves FuqOferte to the order, from which the fields below are read. An
    // unknown order leaves its place and the product's empty.
    if (!AreOferta(idUnicOferta)) return locatie + u", , "_s;
    const TAfisProdLivrare afisare = FdmTalvikC.NVConn().Setari.AfisProdLiv;
    const bool dupaCodUnic = afisare == CodUnicOferta || afisare == DirectCodUnicOferta;
    const QString oferta = ValoareCampText(FuqOferte, dupaCodUnic       ? u"CodUnicOferta"_s
                                                      : afisare == Nume ? u"Nume"_s
                                                                        : u"CodIntern"_s);
    // With product F2 of order 55 on T1, the direct kinds give "55, F2, T1" and the others "T1,
    // 55, F2".
    const bool direct = afisare == DirectCodIntern || afisare == DirectCodUnicOferta;
    return (direct ? QStringList{oferta, denumire, locatie} : QStringList{locatie, oferta, denumire}).join(u", "_s);
}

TListaLivrare TTalvikClientLivrare::ListaArticole() {
    const quint64 numar = ++ListeIncepute;
    // One statement, so that the list is that of one moment.
    QStringList parti;
    for (const TTabelProduse& tabel : TabeleProduse(FdmTalvikC))
        parti << u"SELECT NrDispLivrare, Pachet, Locatie, DataLocatie, Denumire, IDUnicOferta FROM %1 WHERE %2"_s.arg(
            tabel.Nume, CombinaConditiiAND(FFiltruNrDispLivrare, tabel.Ferestre ? QString() : NemontatPeFereastra));
    if (parti.isEmpty()) return {{}, true};
    TSqlQuery uq(&FdmTalvikC.NVConn().ucDL());
    uq.Open(parti.join(u" UNION ALL "_s));
    const TField &dispozitie = uq.Fields(0), &pachet = uq.Fields(1), &locatie = uq.Fields(2), &data = uq.Fields(3),
                 &denumire = uq.Fields(4), &oferta = uq.Fields(5);

    const auto esteIncarcat = [&] {
        return !locatie.AsString().isEmpty() && locatie.AsString() == FCoduriTransport.at(dispozitie.AsInteger());
    };
    // A package is loaded when all that is in it is: products may have been added to it since.
    QSet<QString> pachete, pacheteRamase;
    bool oferteNoi = false; // products have come in since the disposition was chosen
    // This pass must end before any line is made, as a package's loaded rows may come before the
    // one that is still missing. A package with three products on the truck and one not gives a
    // single line, among what is left.
    for (; !uq.Eof(); uq.Next())
        if (pachet.AsString().isEmpty())
            oferteNoi = oferteNoi || !AreOferta(oferta.AsString());
        else if (!esteIncarcat())
            pacheteRamase << pachet.AsString();
    // Read again before the lines are made, once for the list; otherwise the new orders would show
    // without their number and product.
    if (oferteNoi) CitesteOfertele();

    QStringList ramase, incarcate;
    TDateTime ultimaIncarcare;
    for (uq.First(); !uq.Eof(); uq.Next()) {
        const QString loc = locatie.AsString().isEmpty() ? u"--"_s : locatie.AsString(), codPachet = pachet.AsString();
        const bool incarcat = esteIncarcat();
        if (incarcat) ultimaIncarcare = std::max(ultimaIncarcare, data.AsDateTime());
        if (incarcat && pacheteRamase.contains(codPachet)) continue; // listed with what is still to load of it
        QStringList& lista = incarcat ? incarcate : ramase;
        if (codPachet.isEmpty()) {
            lista << LinieProdus(loc, denumire.AsString(), oferta.AsString());
        } else if (!pachete.contains(codPachet)) {
            pachete << codPachet;
            lista << loc + u", "_s + codPachet;
        }
    }
    // The list is also made on choosing, so three things must hold: nothing left, a loading time,
    // which an empty disposition lacks, and an operator. All chosen dispositions get the same
    // time, the latest.
    if (ramase.isEmpty() && ultimaIncarcare > TDateTime() && AreOperator(FdmTalvikC))
        for (const auto& [dispozitie, transport] : FCoduriTransport)
            MarcheazaLivrata(dispozitie, numar, ultimaIncarcare);

    ramase.sort(Qt::CaseInsensitive);
    QString text = ramase.join(RandNou);
    while (!text.isEmpty() && text.back() <= u' ') text.chop(1);
    if (!incarcate.isEmpty()) text += RandNou + QString(50, u'_') + RandNou + incarcate.join(RandNou) + RandNou;
    return {text, ramase.isEmpty()};
}

void TTalvikClientLivrare::MarcheazaLivrata(int dispozitie, quint64 lista, TDateTime ora) {
    static std::mutex lacatCamioane;
    // Static, thus shared by all sessions. A map keeps its entries in place when others are added,
    // so camion stays good after the lock is released.
    static std::map<int, TCamion> camioane; // by disposition
    std::unique_lock lacat(lacatCamioane);
    TCamion& camion = camioane[dispozitie];
    if (lista > camion.Lista) camion.Lista = lista, camion.Ora = ora;
    lacat.unlock();

    const std::lock_guard marcare(camion.Marcare);
    // With lists 5, 6 and 7 already entered, the first to get here stores 7; the other two then
    // find 7 and leave.
    if (camion.ListaMarcata >= lista) return;
    const QVariantList numar{u"N"_s, dispozitie};
    const std::vector<TTabelProduse> tabele = TabeleProduse(FdmTalvikC);
    TranzactieLaRand(FdmTalvikC, [&] {
        // Read at the last moment, so lists that came while waiting for Marcare are included, and
        // read again if the body is repeated.
        lacat.lock();
        lista = camion.Lista;
        const QVariantList laOra{u"Ora"_s, camion.Ora};
        lacat.unlock();
        Scrie(FdmTalvikC, {FdmTalvikC.NVConn().TblNames().DispLivrare, u"Numar=:N"_s, numar},
              {u"Livrat=:Ora"_s, laOra});
        for (const TTabelProduse& tabel : tabele)
            Scrie(FdmTalvikC, {tabel.Nume, u"NrDispLivrare=:N"_s, numar}, {u"DataLivrare=:Ora"_s, laOra});
    });
    // Set only after the transaction: had it failed, the next waiting session would store the time
    // itself.
    camion.ListaMarcata = lista;
}

} // namespace GestMobSrv
