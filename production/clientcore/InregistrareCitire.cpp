// Marks a found element as done at this post: its own row, its frame ring's and its profile's, or those of a whole order
// or production cycle. One read is one transaction: it is stored whole or refused.
#include "KSComponents/Fisiere.h"
#include "KSComponents/FunctiiDataSet.h"
#include "platform/base/Exception.h"
#include "platform/base/Formate.h"
#include "platform/sql/SqlCommand.h"
#include "platform/sql/SqlConnection.h"
#include "platform/sql/SqlQuery.h"
#include "production/clientcore/DomeniuCitire.h"
#include "production/clientcore/ModulDateTalvikClient.h"

#include <QDir>

namespace {
constexpr int PrimulProfilFaraOrdine = 9000; // profiles numbered from here on stand outside the cutting order
constexpr int MarimeLocatiiTrecute = 10000;
} // namespace

QString CompuneLocatiiTrecute(const QString& istoric, const QString& locatie, TDateTime data, const QString& user,
                              int marimeColoana) {
    if (locatie.isEmpty()) return istoric;
    QString nou = istoric;
    if (!nou.isEmpty()) nou += QStringLiteral("\r\n");
    nou +=
        FormatDateTime(QStringLiteral("yyyy.mm.dd hh:nn:ss"), data) + ' ' + locatie + QStringLiteral(" (") + user + ')';
    if (marimeColoana > 3 && nou.size() > marimeColoana) nou = QStringLiteral("...") + nou.right(marimeColoana - 3);
    return nou;
}

bool TDataModuleTalvikClient::TrebuieVerificatSiPostSecundar() const {
    return VerificaSiPostSecundarLaContorCitiri && !FNVConn->UserNameTalvikSecundar.isEmpty();
}

void TDataModuleTalvikClient::SalveazaRaspunsuri(const QStringList& raspunsuri) {
    if (!FGasitFerAccTerm.isEmpty()) InregistreazaCitirea(raspunsuri);
}

TDomeniiCitire TDataModuleTalvikClient::DomeniiInregistrare() const {
    TDomeniiCitire d;
    const auto profil = [this](const char* camp) -> TField& { return uqProfil->FieldByName(QLatin1String(camp)); };
    const QVariant id = profil("IDUnicOferta").Value();
    const int ciclu = CitesteCampText(*uqFerAccTerm, "CodCicluProd").toInt();
    d.Element.Cheie = FGasitTermopane.isEmpty() ? QString() : QStringLiteral("NrTermopan");
    d.ProfilUnic.Cheie = QStringLiteral("IDUnicProfil");
    const auto pune = [](TDomeniuCitire& domeniu, const QString& tabel, const QString& conditie,
                         const QVariantList& valori) {
        domeniu.Tabel = tabel;
        domeniu.Conditie = conditie;
        domeniu.Valori = valori;
    };
    const bool profilUnic = !FGasitProfileUnice.isEmpty() && uqProfileUnice->Active() && !uqProfileUnice->IsEmpty();

    if (Post.swBifeazaCicluProd && ciclu > 0) {
        pune(d.Element, FGasitFerAccTerm, QStringLiteral("CodCicluProd=:D0"), {QStringLiteral("D0"), ciclu});
        // Profiles outside every cycle have nothing in common.
        if (const int al = profilUnic ? CitesteCampText(*uqProfileUnice, "CodCicluProd").toInt() : 0; al > 0)
            pune(d.ProfilUnic, FGasitProfileUnice, QStringLiteral("CodCicluProd=:D0"), {QStringLiteral("D0"), al});
        else if (profilUnic)
            d.ProfilUnic = DomeniiElement().ProfilUnic;
        return d;
    }
    if (Post.swBifeazaFerSauAccPerComanda) {
        const QVariantList oferta = {QStringLiteral("D0"), id};
        pune(d.Element, FGasitFerAccTerm, QStringLiteral("IDUnicOferta=:D0"), oferta);
        if (profilUnic) pune(d.ProfilUnic, FGasitProfileUnice, QStringLiteral("IDUnicOferta=:D0"), oferta);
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
    // All profiles of the cutting file up to this one were cut before it.
    if (!d.ProfilUnic.Tabel.isEmpty() && Post.swBifeazaInOptimizare &&
        profil("NrUnicProfil").AsInteger() < PrimulProfilFaraOrdine)
        pune(d.ProfilUnic, FGasitProfileUnice,
             QStringLiteral("NrFisierCNC=:D0 AND NrUnicProfil<=:D1 AND Post%1='NO'").arg(FNrPost),
             {QStringLiteral("D0"), profil("NrFisierCNC").Value(), QStringLiteral("D1"),
              profil("NrUnicProfil").Value()});
    return d;
}

int TDataModuleTalvikClient::NrTermopanDinCod() const { return CitesteCampText(*uqProfil, "CodBare").right(2).toInt(); }

int TDataModuleTalvikClient::ScrieInDomeniu(const TDomeniuCitire& domeniu, const QString& atribuiri,
                                            const QVariantList& valori) {
    if (domeniu.Tabel.isEmpty()) return 0;
    return FNVConn->ucDL().Execute(QStringLiteral("UPDATE %1 SET ").arg(domeniu.Tabel) + atribuiri +
                                       QStringLiteral(" WHERE ") + domeniu.Conditie,
                                   domeniu.Valori + valori);
}

void TDataModuleTalvikClient::PastreazaLocatiileTrecute(const TDomeniuCitire& domeniu) {
    if (domeniu.Tabel.isEmpty()) return;
    const QString cheie = domeniu.Cheie.isEmpty() ? QString() : ", " + domeniu.Cheie;
    TSqlQuery uq(&FNVConn->ucDL());
    uq.SetSQLText(QStringLiteral("SELECT IDUnicOferta, CodUnicElement, Locatie, Locatie_user, DataLocatie, "
                                 "LocatiiTrecute%1 FROM %2 WHERE Locatie<>'' AND ")
                      .arg(cheie, domeniu.Tabel) +
                  domeniu.Conditie);
    uq.Params().AssignPairs(domeniu.Valori);
    uq.Open();
    if (uq.IsEmpty()) return;

    TSqlCommand scrie(&FNVConn->ucDL());
    scrie.SetSQLText(QStringLiteral("UPDATE %1 SET LocatiiTrecute=:L WHERE IDUnicOferta=:ID AND CodUnicElement=:CU")
                         .arg(domeniu.Tabel) +
                     (cheie.isEmpty() ? QString() : QStringLiteral(" AND %1=:K").arg(domeniu.Cheie)));
    TSqlParams& p = scrie.Params();
    p.SetValueCount(uq.RecordCount());
    const int marime = uq.Fields(5).Size();
    for (int i = 0; !uq.Eof(); uq.Next(), ++i) {
        p.ParamByName(QStringLiteral("L"))
            .SetValueAt(
                i, CompuneLocatiiTrecute(uq.Fields(5).AsString(), uq.Fields(2).AsString(), uq.Fields(4).AsDateTime(),
                                         uq.Fields(3).AsString(),
                                         marime > 0 ? std::min(marime, MarimeLocatiiTrecute) : MarimeLocatiiTrecute));
        p.ParamByName(QStringLiteral("ID")).SetValueAt(i, uq.Fields(0).Value());
        p.ParamByName(QStringLiteral("CU")).SetValueAt(i, uq.Fields(1).Value());
        if (!cheie.isEmpty()) p.ParamByName(QStringLiteral("K")).SetValueAt(i, uq.Fields(6).Value());
    }
    scrie.Execute();
}

void TDataModuleTalvikClient::InregistreazaCitirea(const QStringList& raspunsuri) {
    const bool gasit = !FGasitProfile.isEmpty() && uqProfil->Active() && !uqProfil->IsEmpty();
    if (gasit && !FCitireBlocataPeUtilizator && !FRescanareBlocata && !UtilizatorFaraInregistrare()) {
        ScrieCitirea(raspunsuri);
        Proc_ExecutaSunetOK();
        if (PrintDocXAuto > 0) ExecutaPrintDoc(QStringLiteral("PRINTDOC") + QString::number(PrintDocXAuto));
    }
    if (!CaleFisierBarcodeTXT.isEmpty())
        ScrieTextInFisier(FCodBare, QDir(CaleFisierBarcodeTXT).filePath(QStringLiteral("Barcode.txt")));
}

void TDataModuleTalvikClient::ScrieCitirea(const QStringList& raspunsuri) {
    const QString post = QStringLiteral("Post%1").arg(FNrPost);
    const bool element = !FGasitFerAccTerm.isEmpty() && uqFerAccTerm->FindField(post) && !FerAccTerm_EsteDefect();
    const bool profilUnic = !FGasitProfileUnice.isEmpty() && uqProfileUnice->Active() &&
                            uqProfileUnice->FindField(post) && !ProfileUnice_EsteDefect();
    const TDomeniiCitire domenii = DomeniiInregistrare();

    QString atribuiri = QStringLiteral("%1=:U, %1Secundar=:U2, %1Data=%2, %1Statie=:S").arg(post, FNVConn->SQL_NOW());
    const QString secundar = FNVConn->UserNameTalvikSecundar;
    QVariantList valori = {QStringLiteral("U"),  FNVConn->UserNameTalvik,
                           QStringLiteral("U2"), secundar.isEmpty() ? QStringLiteral("NO") : secundar,
                           QStringLiteral("S"),  FNumeStatie};
    if (!FLocatie.isEmpty()) {
        atribuiri += QStringLiteral(", Locatie=:L, DataLocatie=%1, Locatie_user=:U").arg(FNVConn->SQL_NOW());
        valori << QStringLiteral("L") << FLocatie;
    }
    const auto areColoana = [this](int intrebare) { // a question of length 0 has none
        return !uqIntrebariFormular->Locate(QStringLiteral("Numar"), intrebare) ||
               uqIntrebariFormular->FieldByName(QStringLiteral("Lungime")).AsInteger() > 0;
    };
    QString raspuns;
    QVariantList valoriRaspuns;
    if (!FGasitFerestre.isEmpty() && domenii.Individual)
        for (int i = 0; i < raspunsuri.size() && i < Post.SListNrIntreb.Count(); ++i)
            if (const auto numar = TextInIntreg(Post.SListNrIntreb[i]); numar && areColoana(*numar)) {
                raspuns += QStringLiteral(", Raspuns%1=:R%1").arg(*numar);
                valoriRaspuns << QStringLiteral("R%1").arg(*numar) << raspunsuri[i];
            }

    // Posts of the chain that the element has skipped. A row that somebody has read keeps its reader.
    const auto scriePosturiAuto = [&](const TDomeniuCitire& domeniu, const TDataSet& rand) {
        if (domeniu.Tabel.isEmpty()) return;
        const auto acesta = std::find(ListaPosturiAuto.begin(), ListaPosturiAuto.end(), FNrPost);
        if (acesta == ListaPosturiAuto.end()) return;
        for (auto p = ListaPosturiAuto.begin(); p != acesta; ++p) {
            const QString anterior = QStringLiteral("Post%1").arg(*p);
            if (CitesteCampText(rand, anterior) != QLatin1String("NO")) continue;
            TDomeniuCitire necitite = domeniu;
            necitite.Conditie += QStringLiteral(" AND %1='NO'").arg(anterior);
            ScrieInDomeniu(necitite,
                           QStringLiteral("%1='[auto]', %1Data=%2, %1Statie=:S").arg(anterior, FNVConn->SQL_NOW()),
                           {QStringLiteral("S"), FNumeStatie});
        }
    };
    const auto scrie = [&](const TDomeniuCitire& domeniu, const TDataSet& rand, const QString& suplimentar,
                           const QVariantList& valoriSuplimentare) {
        scriePosturiAuto(domeniu, rand);
        if (!FLocatie.isEmpty()) PastreazaLocatiileTrecute(domeniu);
        return ScrieInDomeniu(domeniu, atribuiri + suplimentar, valori + valoriSuplimentare);
    };
    const auto scrieInLog = [&](const TDataSet& rand) {
        LogLocal(LinieLogElement(rand, QStringLiteral("InregistreazaCitirea"), QStringLiteral("OK")));
    };

    if (FPrimaCitire.IsZero()) FPrimaCitire = DataDePeServer();
    const QString cod = CitesteCampText(*uqProfil, "CodBare");
    int randuriLog = 0;
    InTranzactie(
        [&] {
            if (element) {
                const int scrise = scrie(domenii.Element, *uqFerAccTerm, raspuns, valoriRaspuns);
                if (scrie(domenii.Rama, *uqFerAccTerm, {}, {}) + scrise > 0) {
                    scrieInLog(*uqFerAccTerm);
                    ++randuriLog;
                }
            }
            if (profilUnic && scrie(domenii.ProfilUnic, *uqProfileUnice, {}, {}) > 0) {
                scrieInLog(*uqProfileUnice);
                ++randuriLog;
            }
        },
        [&] { return randuriLog > 0 && RanduriInLog(cod) >= FRanduriLog[cod] + randuriLog; });
    FRanduriLog[cod] += randuriLog;
}

void TDataModuleTalvikClient::InTranzactie(const std::function<void()>& scrie, const std::function<bool()>& aAjuns) {
    TSqlConnection& con = FNVConn->ucDL();
    con.StartTransaction();
    try {
        scrie();
    } catch (...) {
        con.Rollback();
        throw;
    }
    try {
        con.Commit();
    } catch (const ESqlError& e) {
        // The server may have stored everything and died before it could say so.
        if (e.Kind() != skConnectionLost || !con.Connected() || !aAjuns || !aAjuns()) throw;
    }
}

// How often this workstation's reads of a code stand in the log, since its first read.
int TDataModuleTalvikClient::RanduriInLog(const QString& cod) {
    const QString tabel = NumeTabelLog(FPrimaCitire);
    if (!FNVConn->TableExists_Talvik(tabel)) return 0;
    TSqlQuery uq(&FNVConn->ucDL());
    uq.SetSQLText(QStringLiteral("SELECT COUNT(*) FROM %1 WHERE ProcessId=:P AND ComputerName=:C AND Post=:N AND "
                                 "CodBare=:B AND Actiune='InregistreazaCitirea' AND Data>=:D")
                      .arg(tabel));
    constexpr double OSecunda = 1 / 86400.0; // MySQL keeps whole seconds
    uq.Params().AssignPairs({QStringLiteral("P"), FProcessId, QStringLiteral("C"), FComputerName.left(50),
                             QStringLiteral("N"), FNrPost, QStringLiteral("B"), cod, QStringLiteral("D"),
                             FPrimaCitire - OSecunda});
    uq.Open();
    return uq.Fields(0).AsInteger();
}
