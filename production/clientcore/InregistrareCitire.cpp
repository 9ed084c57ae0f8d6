// Marks a found element as done at this post: its own row, its frame ring's and its profile's, or those of a whole order
// or production cycle. One read is one transaction: it is stored whole or refused.
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/files/Fisiere.h"
#include "KSComponents/text/Conversii.h"
#include "containers/NVTrsStringsV2.h"
#include "platform/base/Cai.h"
#include "platform/base/Exception.h"
#include "platform/base/Formate.h"
#include "platform/sql/SqlCommand.h"
#include "platform/sql/SqlConnection.h"
#include "platform/sql/SqlError.h"
#include "platform/sql/SqlQuery.h"
#include "production/clientcore/FisierCNC.h"

#include <QDeadlineTimer>
#include <QDir>
#include <QFileInfo>
#include <QRegularExpression>

namespace {
constexpr int MarimeLocatiiTrecute = 10000;

// Nobody has read the row at that post: the chain's own marks are no reads.
QString Necitit(const QString& post) { return u"COALESCE(%1, '') IN ('', 'NO', '[auto]')"_s.arg(post); }

const QString FormatIstoric = u"yyyy.mm.dd hh:nn:ss"_s;

struct TLocatieTrecuta {
    QString Data, Locatie, User; // Data is empty for a location without one
};

// Takes the last location out of a row's history. All is empty when there is none.
TLocatieTrecuta ScoateUltimaLocatie(QString& istoric) {
    static const QRegularExpression linie(
        u"(?:\\A|\r\n)(?:(\\d{4}\\.\\d\\d\\.\\d\\d \\d\\d:\\d\\d:\\d\\d) )?([^\r\n]*) \\(([^(\r\n]*)\\)\\z"_s);
    const QRegularExpressionMatch gasita = linie.match(istoric);
    if (!gasita.hasMatch()) return {};
    istoric.truncate(gasita.capturedStart());
    return {gasita.captured(1), gasita.captured(2), gasita.captured(3)};
}
} // namespace

TDateTime OraStocata(const TSqlConnection& con, TDateTime ora, int pasi) {
    constexpr double MsPeZi = 86400000.0;
    const int pas = con.Kind() == svMySQL ? 1000 : 10; // ms
    TDateTime::TParti parti = (ora + pasi * pas / MsPeZi).Parti();
    parti.MSec -= parti.MSec % pas;
    return *TDateTime::FromParti(parti);
}

QString AtribuiriCitire(const QString& post) { return u"%1=:U, %1Secundar=:U2, %1Data=:T, %1Statie=:S"_s.arg(post); }

QString CompuneLocatiiTrecute(const QString& istoric, const QString& locatie, TDateTime data, const QString& user,
                              int marimeColoana) {
    if (locatie.isEmpty()) return istoric;
    QString nou = istoric;
    if (!nou.isEmpty()) nou += u"\r\n"_s;
    if (!data.IsZero()) nou += FormatDateTime(FormatIstoric, data) + ' ';
    nou += locatie + u" ("_s + user + ')';
    if (marimeColoana > 3 && nou.size() > marimeColoana) nou = u"..."_s + nou.right(marimeColoana - 3);
    return nou;
}

bool TDataModuleTalvikClient::TrebuieVerificatSiPostSecundar() const {
    return VerificaSiPostSecundarLaContorCitiri && !FNVConn->UserNameTalvikSecundar.isEmpty();
}

void TDataModuleTalvikClient::SalveazaRaspunsuri(const QStringList& raspunsuri) {
    if (FGasitFerAccTerm.isEmpty()) return;
    FaSauRefuza([&] {
        uqBufferFerIntrePosturi->Close(); // is read anew
        InregistreazaCitirea(raspunsuri);
    });
    Proc_CANCEL();
}

TDomeniiCitire TDataModuleTalvikClient::DomeniiInregistrare() const {
    TDomeniiCitire d;
    const QVariant id = uqProfil->FieldByName(u"IDUnicOferta"_s).Value();
    const int ciclu = CitesteCampText(*uqFerAccTerm, u"CodCicluProd"_s).toInt();
    d.Element.Cheie = FGasitTermopane.isEmpty() ? QString() : u"NrTermopan"_s;
    d.ProfilUnic.Cheie = u"IDUnicProfil"_s;
    const auto pune = [](TDomeniuCitire& domeniu, const QString& tabel, const QString& conditie,
                         const QVariantList& valori) {
        domeniu.Tabel = tabel;
        domeniu.Conditie = conditie;
        domeniu.Valori = valori;
    };
    const bool profilUnic = !FGasitProfileUnice.isEmpty() && uqProfileUnice->Active() && !uqProfileUnice->IsEmpty();

    if (Post.swBifeazaCicluProd && ciclu > 0) {
        const auto puneCiclul = [&](TDomeniuCitire& domeniu, const QString& tabel, int cod) {
            pune(domeniu, tabel, u"CodCicluProd=:D0"_s, {u"D0"_s, cod});
            domeniu.AltiAni = TabeleAniVecini(tabel);
        };
        puneCiclul(d.Element, FGasitFerAccTerm, ciclu);
        // Profiles outside every cycle have nothing in common.
        if (const int al = profilUnic ? CitesteCampText(*uqProfileUnice, u"CodCicluProd"_s).toInt() : 0; al > 0)
            puneCiclul(d.ProfilUnic, FGasitProfileUnice, al);
        else if (profilUnic)
            d.ProfilUnic = DomeniiElement().ProfilUnic;
        return d;
    }
    if (Post.swBifeazaFerSauAccPerComanda) { // an offer can have several firm orders
        const QString comanda = u"IDUnicOferta=:D0 AND COALESCE(CodUnicComanda, 0)=:D1"_s;
        const QVariantList valori = {u"D0"_s, id, u"D1"_s,
                                     CitesteCampText(*RandElement(), u"CodUnicComanda"_s).toInt()};
        pune(d.Element, FGasitFerAccTerm, comanda, valori);
        if (profilUnic) pune(d.ProfilUnic, FGasitProfileUnice, comanda, valori);
        return d;
    }

    // The element's own rows, as far as the post reads their kinds.
    d = DomeniiElement();
    using T = TTipCitiri;
    const auto citeste = [this](std::initializer_list<T> tipuri) {
        return std::find(tipuri.begin(), tipuri.end(), Post.TipCitiri) != tipuri.end() ||
               (Post.TipCitiri2 != T::Fara && std::find(tipuri.begin(), tipuri.end(), Post.TipCitiri2) != tipuri.end());
    };
    if (!citeste({T::Fara, T::Ferestre, T::Termopane, T::Accesorii})) d.Element = {};
    if (!citeste({T::Fara, T::Rame})) d.Rama = {};
    if (!profilUnic || !citeste({T::Fara, T::ProfileUnice})) d.ProfilUnic = {};
    d.DinFisierCNC = !d.ProfilUnic.Tabel.isEmpty() && TFisierCNC::SeMarcheaza(*this);
    return d;
}

// The rows of these that a read marks: neither defective ones nor, where the post refuses second reads, those that are read.
TDomeniiCitire TDataModuleTalvikClient::DomeniiDeMarcat() const {
    TDomeniiCitire d = DomeniiInregistrare();
    const QString post = u"Post%1"_s.arg(FNrPost);
    if (FGasitFerAccTerm.isEmpty() || !uqFerAccTerm->FindField(post) || FerAccTerm_EsteDefect())
        d.Element = d.Rama = {};
    if (FGasitProfileUnice.isEmpty() || !uqProfileUnice->FindField(post) || ProfileUnice_EsteDefect()) {
        d.ProfilUnic = {};
        d.DinFisierCNC = false;
    }
    for (TDomeniuCitire* domeniu : {&d.Element, &d.ProfilUnic})
        if (!domeniu->Tabel.isEmpty()) domeniu->Conditie += FaraDefect;
    if (!Post.swBlocareReScanare && !Post.swBlocarePeUtilizator) return d;
    for (TDomeniuCitire* domeniu : {&d.Element, &d.Rama, &d.ProfilUnic}) {
        if (domeniu->Tabel.isEmpty()) continue;
        if (Post.swBlocareReScanare) {
            domeniu->Conditie += u" AND "_s + Necitit(post);
        } else { // one's own reads may be repeated
            domeniu->Conditie += u" AND (%1 OR LOWER(%2)=LOWER(:DUser))"_s.arg(Necitit(post), post);
            domeniu->Valori << u"DUser"_s << FNVConn->UserNameTalvik;
        }
    }
    return d;
}

// Who has read all that a read would mark; "" while the post lets it mark anything.
QString TDataModuleTalvikClient::CititDejaDe() {
    const QString post = u"Post%1"_s.arg(FNrPost);
    if (!RandElement()->FindField(post)) return {};
    const TDomeniiCitire ramase = DomeniiDeMarcat(), d = DomeniiElement();
    for (const TDomeniuCitire* domeniu : {&ramase.Element, &ramase.Rama, &ramase.ProfilUnic})
        if (!ValoriColoana(*domeniu, post).isEmpty()) return {};
    TDateTime ora = DataDePeServer();
    bool inFisier = false; // profiles before this one, which it would mark
    if (ramase.DinFisierCNC)
        RepetaCatEBlocat([&] { inFisier = !ValoriColoana(TFisierCNC(*this).NecititeDinainte(ora), post).isEmpty(); });
    if (inFisier) return {};

    for (TDomeniuCitire domeniu : {DomeniulPostului(), d.Element, d.Rama, d.ProfilUnic}) {
        domeniu.Conditie += u" AND NOT "_s + Necitit(post);
        if (const QStringList cititori = ValoriColoana(domeniu, post); !cititori.isEmpty()) return cititori.first();
    }
    return {};
}

// The same table of the year before and the year after, as far as there are any: around New Year a production cycle holds
// orders of both years.
QStringList TDataModuleTalvikClient::TabeleAniVecini(const QString& tabel) const {
    QStringList tabele;
    const int an = AnDinNumeTabel(tabel);
    for (const int vecin : {an - 1, an + 1})
        if (const QString nume = tabel.chopped(4) + QString::number(vecin); FNVConn->TableExists_Talvik(nume))
            tabele << nume;
    return tabele;
}

// The chain's posts whose columns the found element has.
QStringList TDataModuleTalvikClient::PosturiInLant() const {
    QStringList posturi;
    if (!RandElement()) return posturi;
    for (const int p : ListaPosturiAuto)
        if (const QString post = u"Post%1"_s.arg(p); RandElement()->FindField(post)) posturi << post;
    return posturi;
}

// Leaves out of the scopes what colleagues have read at this post. False when nothing but that was read.
bool TDataModuleTalvikClient::RamanCitirileProprii(TDomeniiCitire& domenii) const {
    const QString post = u"Post%1"_s.arg(FNrPost);
    // "auto" is what somebody has marked in the list of waiting windows.
    const QString proprii =
        u"(%1 OR %2='auto' OR LOWER(%2) IN (LOWER(:DUser), LOWER(:DUser2)) OR "
        "LOWER(COALESCE(%2Secundar, '')) IN (LOWER(:DUser), LOWER(:DUser2)))"_s.arg(Necitit(post), post);
    const QString &user = FNVConn->UserNameTalvik, &alDoilea = FNVConn->UserNameTalvikSecundar;
    bool aleMele = false, aleColegilor = false;
    for (TDomeniuCitire* domeniu : {&domenii.Element, &domenii.Rama, &domenii.ProfilUnic}) {
        if (domeniu->Tabel.isEmpty()) continue;
        domeniu->Valori << u"DUser"_s << user << u"DUser2"_s << (alDoilea.isEmpty() ? user : alDoilea);
        const auto sunt = [&](const QString& conditie) {
            TDomeniuCitire citite = *domeniu;
            citite.Conditie += u" AND NOT "_s + conditie;
            return !ValoriColoana(citite, post).isEmpty();
        };
        aleColegilor = aleColegilor || sunt(proprii);
        domeniu->Conditie += u" AND "_s + proprii;
        aleMele = aleMele || sunt(Necitit(post));
    }
    return aleMele || !aleColegilor;
}

// Makes the rows unread at this post. With its read go the chain's marks that no read further on stands for, and the location
// that it has written.
void TDataModuleTalvikClient::AnuleazaMarcajele(const TDomeniuCitire& domeniu) {
    const QString post = u"Post%1"_s.arg(FNrPost);
    QString atribuiri = post + u"='NO'"_s, niciunaDupa;
    bool inainte = false;
    const QStringList lant = PosturiInLant();
    for (auto p = lant.rbegin(); p != lant.rend(); ++p) {
        if (*p == post) {
            inainte = true;
            continue;
        }
        if (inainte) atribuiri += u", %1=CASE WHEN %1='[auto]'%2 THEN 'NO' ELSE %1 END"_s.arg(*p, niciunaDupa);
        niciunaDupa += u" AND "_s + Necitit(*p);
    }
    if (!FLocatie.isEmpty())
        for (const QString& tabel : domeniu.Tabele()) RefaLocatiile(domeniu, tabel);
    ScrieInDomeniu(domeniu, atribuiri, {});
}

// Elements that a read at this post has brought to the workstation's location go back to where they were.
void TDataModuleTalvikClient::RefaLocatiile(const TDomeniuCitire& domeniu, const QString& tabel) {
    TSqlQuery uq(&FNVConn->ucDL());
    const auto text = [&](const QString& camp) { return CitesteCampText(uq, camp); };
    const auto ora = [&](const QString& camp) {
        return FormatDateTime(FormatIstoric, uq.FieldByName(camp).AsDateTime());
    };
    const QString post = u"Post%1"_s.arg(FNrPost);
    for (uq.Open(u"SELECT * FROM %1 WHERE Locatie=:L AND %2<>'NO' AND %2Data IS NOT NULL AND "_s.arg(tabel, post) +
                     domeniu.ConditiePentru(tabel),
                 domeniu.Valori + QVariantList{u"L"_s, FLocatie});
         !uq.Eof(); uq.Next()) {
        if (ora(u"DataLocatie"_s) != ora(post + u"Data"_s)) continue; // somebody has put it here since
        QStringList alteCitiri;
        for (int p = 1; uq.FindField(u"Post%1Data"_s.arg(p)); ++p)
            if (const QString alt = u"Post%1"_s.arg(p); alt != post && text(alt) != u"NO"_s && text(alt) != u"[auto]"_s)
                alteCitiri << ora(alt + u"Data"_s);
        // A second scan here has put the first one's location into the history.
        QString istoric = text(u"LocatiiTrecute"_s);
        TLocatieTrecuta inainte;
        do inainte = ScoateUltimaLocatie(istoric);
        while (inainte.Locatie == FLocatie && !alteCitiri.contains(inainte.Data));

        QString conditie = u"IDUnicOferta=:ID AND CodUnicElement=:CU"_s;
        QVariantList valori = {u"ID"_s, uq.FieldByName(u"IDUnicOferta"_s).Value(), u"CU"_s,
                               uq.FieldByName(u"CodUnicElement"_s).Value()};
        if (!domeniu.Cheie.isEmpty()) {
            conditie += u" AND %1=:K"_s.arg(domeniu.Cheie);
            valori << u"K"_s << uq.FieldByName(domeniu.Cheie).Value();
        }
        valori << u"L"_s << inainte.Locatie << u"U"_s << inainte.User << u"I"_s << istoric << u"T"_s
               << (inainte.Data.isEmpty() ? QVariant() : QVariant(TextInDataOra(inainte.Data)));
        FNVConn->ucDL().Execute(
            u"UPDATE %1 SET Locatie=:L, Locatie_user=:U, DataLocatie=:T, LocatiiTrecute=:I WHERE "_s.arg(tabel) +
                conditie,
            valori);
    }
}

int TDataModuleTalvikClient::NrTermopanDinCod() const {
    return CitesteCampText(*uqProfil, u"CodBare"_s).right(2).toInt();
}

int TDataModuleTalvikClient::ScrieInDomeniu(const TDomeniuCitire& domeniu, const QString& atribuiri,
                                            const QVariantList& valori) {
    int scrise = 0;
    for (const QString& tabel : domeniu.Tabele())
        scrise += FNVConn->ucDL().Execute(u"UPDATE %1 SET "_s.arg(tabel) + atribuiri + u" WHERE "_s +
                                              domeniu.ConditiePentru(tabel),
                                          domeniu.Valori + valori);
    return scrise;
}

void TDataModuleTalvikClient::PastreazaLocatiileTrecute(const TDomeniuCitire& domeniu) {
    for (const QString& tabel : domeniu.Tabele()) PastreazaLocatiileTrecute(domeniu, tabel);
}

void TDataModuleTalvikClient::PastreazaLocatiileTrecute(const TDomeniuCitire& domeniu, const QString& tabel) {
    const QString cheie = domeniu.Cheie.isEmpty() ? QString() : u", "_s + domeniu.Cheie;
    TSqlQuery uq(&FNVConn->ucDL());
    uq.Open(u"SELECT IDUnicOferta, CodUnicElement, Locatie, Locatie_user, DataLocatie, "
            "LocatiiTrecute%1 FROM %2 WHERE Locatie<>'' AND "_s.arg(cheie, tabel) +
                domeniu.ConditiePentru(tabel),
            domeniu.Valori);
    if (uq.IsEmpty()) return;

    TSqlCommand scrie(&FNVConn->ucDL());
    scrie.SetSQLText(u"UPDATE %1 SET LocatiiTrecute=:L WHERE IDUnicOferta=:ID AND CodUnicElement=:CU"_s.arg(tabel) +
                     (cheie.isEmpty() ? QString() : u" AND %1=:K"_s.arg(domeniu.Cheie)));
    TSqlParams& p = scrie.Params();
    p.SetValueCount(uq.RecordCount());
    const int marime = uq.Fields(5).Size();
    for (int i = 0; !uq.Eof(); uq.Next(), ++i) {
        p.ParamByName(u"L"_s).SetValueAt(
            i, CompuneLocatiiTrecute(uq.Fields(5).AsString(), uq.Fields(2).AsString(), uq.Fields(4).AsDateTime(),
                                     uq.Fields(3).AsString(),
                                     marime > 0 ? std::min(marime, MarimeLocatiiTrecute) : MarimeLocatiiTrecute));
        p.ParamByName(u"ID"_s).SetValueAt(i, uq.Fields(0).Value());
        p.ParamByName(u"CU"_s).SetValueAt(i, uq.Fields(1).Value());
        if (!cheie.isEmpty()) p.ParamByName(u"K"_s).SetValueAt(i, uq.Fields(6).Value());
    }
    scrie.Execute();
}

void TDataModuleTalvikClient::InregistreazaCitirea(const QStringList& raspunsuri) {
    const bool gasit = !FGasitProfile.isEmpty() && uqProfil->Active() && !uqProfil->IsEmpty();
    // Answers are tried also after a refused scan, so that the operator is told that they are not stored.
    const bool deCitit = gasit && (!ScanareRefuzata() || !raspunsuri.isEmpty()) && !UtilizatorFaraInregistrare();
    bool citit = false;
    const auto scrie = [&] { RepetaCatEBlocat([&] { citit = ScrieCitirea(raspunsuri); }); };
    if (deCitit && PostulExista(FNrPost)) {
        try {
            scrie();
        } catch (const ESqlError& e) {
            // The connection has broken on the way and is back: nothing is stored. A transaction around it is lost as a whole.
            const TSqlConnection& con = FNVConn->ucDL();
            if (e.Kind() != skConnectionLost || !con.Connected() || con.InTransaction()) throw;
            scrie();
        }
    }
    if (citit) {
        Proc_ExecutaSunetOK();
        if (PrintDocXAuto > 0) DupaCitire([this] { ExecutaPrintDoc(u"PRINTDOC"_s + QString::number(PrintDocXAuto)); });
    }
    // Commands may have come between the element's code and its answers.
    if (!CaleFisierBarcodeTXT.isEmpty())
        DupaCitire([&] { ScrieBarcodeTXT(gasit ? CitesteCampText(*uqProfil, u"CodBare"_s) : FCodBare); });
    if (!deCitit || citit || SuntStocate(raspunsuri)) return;
    FNVConn->VerificaNrPost(FNrPost);
    throw EMesajUtilizator(MotivNecitit());
}

// Whether the window has been read here with these answers: who saves them once more loses nothing.
bool TDataModuleTalvikClient::SuntStocate(const QStringList& raspunsuri) {
    if (raspunsuri.isEmpty() || CititDejaDe().isEmpty()) return false;
    const TDomeniuCitire fereastra = DomeniiElement().Element;
    for (int i = 0; i < Post.SListNrIntreb.Count(); ++i)
        if (const QString coloana = u"Raspuns"_s + Post.SListNrIntreb[i];
            uqFerAccTerm->FindField(coloana) && ValoriColoana(fereastra, coloana).value(0) != raspunsuri.value(i))
            return false;
    return true;
}

// What follows a read may fail without it: the operator is told, and the read stands.
void TDataModuleTalvikClient::DupaCitire(const std::function<void()>& pas) {
    try {
        pas();
    } catch (const EMesajUtilizator& e) {
        pnlMesajMare = {true, e.Message(), cmAlb, true};
    }
}

void TDataModuleTalvikClient::ScrieBarcodeTXT(const QString& cod) const {
    const QString fisier = QDir(CaleFisierBarcodeTXT).filePath(u"Barcode.txt"_s);
    const QFileInfo folder(CalePeDisc(CaleFisierBarcodeTXT));
    bool scris = folder.isDir() && folder.isWritable(); // else trying again, as for a file in use, only takes time
    try {
        if (scris) ScrieTextInFisier(cod, fisier);
    } catch (const Exception&) {
        scris = false;
    }
    if (!scris) throw EMesajUtilizator(Mesaj(u"Fișierul %s nu se poate scrie!"_s, {fisier}));
}

// A read or cancel that meets another device's may be refused as locked. Nothing of it is stored then, and it is tried again,
// for some seconds at most.
void TDataModuleTalvikClient::RepetaCatEBlocat(const std::function<void()>& scrie) {
    const QDeadlineTimer termen(std::chrono::seconds(5));
    for (;;) {
        try {
            return scrie();
        } catch (const ESqlError& e) {
            if (e.Kind() != skLocked) throw;
            // Who has begun a transaction around it repeats all of it.
            if (FNVConn->ucDL().InTransaction() || termen.hasExpired()) throw;
        }
    }
}

bool TDataModuleTalvikClient::ScrieCitirea(const QStringList& raspunsuri) {
    const QString post = u"Post%1"_s.arg(FNrPost);
    const TDomeniiCitire domenii = DomeniiDeMarcat();

    // One time for all that the read marks and logs, by which a cancel finds it again.
    TDateTime ora = OraStocata(FNVConn->ucDL(), DataDePeServer());
    QString atribuiri = AtribuiriCitire(post);
    const QString secundar = FNVConn->UserNameTalvikSecundar;
    QVariantList valori = {u"U"_s, FNVConn->UserNameTalvik, u"U2"_s, secundar.isEmpty() ? u"NO"_s : secundar};
    valori << u"S"_s << u""_s + FNumeStatie; // never NULL: that is the console's
    if (!FLocatie.isEmpty()) {
        atribuiri += u", Locatie=:L, DataLocatie=:T, Locatie_user=:U"_s;
        valori << u"L"_s << FLocatie;
    }
    const auto areColoana = [this](int intrebare) { // a question of length 0 has none
        return !uqIntrebariFormular->Locate(u"Numar"_s, intrebare) ||
               uqIntrebariFormular->FieldByName(u"Lungime"_s).AsInteger() > 0;
    };
    // Answers are the scanned window's, whatever the read covers.
    QStringList raspuns;
    QVariantList valoriRaspuns;
    if (!FGasitFerestre.isEmpty() && !FerAccTerm_EsteDefect())
        for (int i = 0; i < raspunsuri.size() && i < Post.SListNrIntreb.Count(); ++i)
            if (const auto numar = TextInIntreg(Post.SListNrIntreb[i]); numar && areColoana(*numar)) {
                raspuns << u"Raspuns%1=:R%1"_s.arg(*numar);
                valoriRaspuns << u"R%1"_s.arg(*numar) << raspunsuri[i];
            }

    // Posts of the chain that a row has skipped. One that somebody has read there keeps its reader.
    const QStringList lant = PosturiInLant();
    const QStringList sarite = lant.first(std::max<qsizetype>(lant.indexOf(post), 0));
    const auto scrie = [&](const TDomeniuCitire& domeniu) {
        for (const QString& anterior : sarite) {
            TDomeniuCitire necitite = domeniu;
            necitite.Conditie += u" AND %1='NO'"_s.arg(anterior);
            ScrieInDomeniu(necitite, AtribuiriCitire(anterior),
                           {u"U"_s, u"[auto]"_s, u"U2"_s, u"NO"_s, u"T"_s, ora, u"S"_s, FNumeStatie});
        }
        if (!FLocatie.isEmpty()) PastreazaLocatiileTrecute(domeniu);
        return ScrieInDomeniu(domeniu, atribuiri, valori + QVariantList{u"T"_s, ora});
    };
    const QString cod = CitesteCampText(*uqProfil, u"CodBare"_s);
    int randuriLog = 0, profileMarcate = 0;
    const auto scrieInLog = [&](const TDataSet& rand) {
        TLinieLog linie = LinieLogElement(rand, u"InregistreazaCitirea"_s, u"OK"_s);
        linie.LogTime = ora;
        LogLocal(linie);
        ++randuriLog;
    };
    FNVConn->ucDL().AllOrNothing(
        [&] {
            TDomeniuCitire dinainte;
            if (domenii.DinFisierCNC) dinainte = TFisierCNC(*this).NecititeDinainte(ora);
            if (std::exchange(FOraUltimeiCitiri, ora) != ora) FRanduriLog.clear();
            const int scrise = scrie(domenii.Element);
            if (scrie(domenii.Rama) + scrise > 0) scrieInLog(*uqFerAccTerm);
            profileMarcate = scrie(domenii.ProfilUnic);
            profileMarcate += scrie(dinainte);
            if (profileMarcate > 0) scrieInLog(*uqProfileUnice);
            if (randuriLog > 0 && !raspuns.isEmpty()) // the answers of a refused read are not stored either
                ScrieInDomeniu(DomeniiElement().Element, raspuns.join(u", "_s), valoriRaspuns);
        },
        [&] { return randuriLog > 0 && RanduriInLog(cod, ora) >= FRanduriLog[cod] + randuriLog; });
    FRanduriLog[cod] += randuriLog;
    if (domenii.DinFisierCNC && profileMarcate > 0) FCitireInFisier = {ora, FNVConn->UserNameTalvik, FNumeStatie};
    return randuriLog > 0;
}

// How many log rows this user's reads of a code at this station and time have. The sessions of one server share process
// and computer, and many of them their post.
int TDataModuleTalvikClient::RanduriInLog(const QString& cod, TDateTime ora) {
    const QString tabel = TabelLog(ora);
    if (tabel.isEmpty()) return 0;
    TSqlQuery uq(&FNVConn->ucDL());
    uq.Open(u"SELECT COUNT(*) FROM %1 WHERE UserName=:U AND Actiune='InregistreazaCitirea' AND IDUnicOferta=:ID AND "
            "CodBare=:B AND Data=:D AND Post=:N AND Statie=:S AND ProcessId=:P AND ComputerName=:C"_s.arg(tabel),
            ValoriProfil() + QVariantList{u"U"_s, FNVConn->UserNameTalvik, u"B"_s, cod, u"D"_s, ora, u"N"_s, FNrPost,
                                          u"S"_s, u""_s + FNumeStatie.left(20), u"P"_s, FProcessId, u"C"_s,
                                          FComputerName.left(50)});
    return uq.Fields(0).AsInteger();
}
