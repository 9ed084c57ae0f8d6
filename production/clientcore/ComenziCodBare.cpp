// Command codes from the sheets beside the workstation: cancel a read, mark and clear defects, print, set a location, link
// a code to a window.
#include "KSComponents/Conversii.h"
#include "KSComponents/FunctiiDataSet.h"
#include "containers/NVTrsStringsV2.h"
#include "platform/base/Exception.h"
#include "platform/sql/SqlConnection.h"
#include "platform/sql/SqlQuery.h"
#include "production/clientcore/DomeniuCitire.h"
#include "production/clientcore/ModulDateTalvikClient.h"

namespace {
// Transoms and mullions among the simple kinds of profiles.
const QString ConditieBandouStulp = QStringLiteral("TipProfilSimpluDupaUtilizare IN (4, 5)");
} // namespace

// The rows of the element scanned last, whatever the post's scope: the element, its frame ring, its profile.
TDomeniiCitire TDataModuleTalvikClient::DomeniiElement() const {
    TDomeniiCitire d;
    d.Individual = true;
    const auto profil = [this](const char* camp) { return uqProfil->FieldByName(QLatin1String(camp)).Value(); };
    const QString element = QStringLiteral("IDUnicOferta=:D0 AND CodUnicElement=:D1");
    const QVariantList cheie = {QStringLiteral("D0"), profil("IDUnicOferta"), QStringLiteral("D1"),
                                profil("CodUnicElement")};
    d.Element = {FGasitFerAccTerm, element, cheie, {}};
    if (!FGasitTermopane.isEmpty())
        d.Element = {FGasitFerAccTerm, element + QStringLiteral(" AND NrTermopan=:D2"),
                     cheie + QVariantList{QStringLiteral("D2"), NrTermopanDinCod()}, QStringLiteral("NrTermopan")};
    if (!FGasitRame.isEmpty() && !profil("NrRama").isNull() && FNVConn->TableExists_Talvik(FGasitRame))
        d.Rama = {FGasitRame, element + QStringLiteral(" AND NrRama=:D2"),
                  cheie + QVariantList{QStringLiteral("D2"), profil("NrRama")}, QStringLiteral("NrRama")};
    if (!FGasitProfileUnice.isEmpty() && !profil("IDUnicProfil").isNull() &&
        FNVConn->TableExists_Talvik(FGasitProfileUnice))
        d.ProfilUnic = {FGasitProfileUnice, element + QStringLiteral(" AND IDUnicProfil=:D2"),
                        cheie + QVariantList{QStringLiteral("D2"), profil("IDUnicProfil")},
                        QStringLiteral("IDUnicProfil")};
    return d;
}

TDataModuleTalvikClient::TLinieLog
TDataModuleTalvikClient::LinieLogElement(const TDataSet& rand, const QString& actiune, const QString& msg) const {
    const QString bucata = CitesteCampText(rand, "NrBucataFereastra");
    return {.CodUnicOferta = CitesteCampText(rand, "CodUnicOferta").toInt(),
            .IDUnicOferta = CitesteCampText(*uqProfil, "IDUnicOferta"),
            .Obiect = CitesteCampText(rand, "Denumire") + (bucata.isEmpty() ? QString() : " (" + bucata + ')'),
            .CodBare = CitesteCampText(*uqProfil, "CodBare"),
            .Actiune = actiune,
            .Msg = msg,
            .Text = TextStatieLocatiePost()};
}

bool TDataModuleTalvikClient::AnuleazaCitirea() {
    if (!FNVConn->UserNameTalvikEsteAdmin() && !FNVConn->swAnulareCitireProprie) return false;
    const QString necitit = QStringLiteral("Post%1='NO'").arg(FNrPost);
    const bool areElement = !FGasitFerAccTerm.isEmpty(); // else a profile alone
    const int ciclu = areElement ? CitesteCampText(*uqFerAccTerm, "CodCicluProd").toInt() : 0;
    InTranzactie([&] {
        TLinieLog linie;
        if (Post.swBifeazaCicluProd && ciclu > 0) {
            ScrieInDomeniu({FGasitFerAccTerm, QStringLiteral("CodCicluProd=:D0"), {QStringLiteral("D0"), ciclu}, {}},
                           necitit, {});
            linie = {.CodBare = CitesteCampText(*uqProfil, "CodBare"),
                     .Actiune = QStringLiteral("CANCEL prod.cicle"),
                     .Msg = QStringLiteral("CodCicluProd=%1").arg(ciclu),
                     .Text = TextStatieLocatiePost()};
        } else if (Post.swBifeazaFerSauAccPerComanda && areElement) {
            ScrieInDomeniu({FGasitFerAccTerm,
                            QStringLiteral("IDUnicOferta=:D0"),
                            {QStringLiteral("D0"), CitesteCampText(*uqFerAccTerm, "IDUnicOferta")},
                            {}},
                           necitit, {});
            linie = LinieLogElement(*RandElement(), QStringLiteral("CANCEL offer"), {});
            linie.Obiect.clear();
        } else {
            const TDomeniiCitire d = DomeniiElement();
            ScrieInDomeniu(d.Element, necitit, {});
            ScrieInDomeniu(d.Rama, necitit, {});
            ScrieInDomeniu(d.ProfilUnic, necitit, {});
            linie = LinieLogElement(*RandElement(), QStringLiteral("CANCEL"), {});
        }
        LogLocal(linie);
    });
    return true;
}

bool TDataModuleTalvikClient::MarcheazaDefect(TModDefect mod, TTipDefect tip, const QString& text) {
    const QString marcatDe = CitesteCampText(*RandElement(), "Defect_user");
    const bool doarPropriu = mod == TModDefect::Defect ||
                             (mod == TModDefect::NotDefect && FNVConn->swAnulareDoarDefectPropriu) ||
                             (mod == TModDefect::Corrected && FNVConn->swCorectareDoarDefectPropriu);
    if (!FNVConn->UserNameTalvikEsteAdmin() && doarPropriu && !marcatDe.isEmpty() &&
        marcatDe.compare(FNVConn->UserNameTalvik, Qt::CaseInsensitive) != 0)
        return false;

    QString atribuiri, actiune;
    QVariantList valori = {QStringLiteral("U"), FNVConn->UserNameTalvik};
    switch (mod) {
    case TModDefect::Defect:
        actiune = QStringLiteral("DEFECT");
        atribuiri = QStringLiteral("Defect_user=:U, Defect_user_cancel=NULL, Defect_data=%1, Defect_info=:I, "
                                   "Defect_statie=:S")
                        .arg(FNVConn->SQL_NOW());
        valori << QStringLiteral("I") << text << QStringLiteral("S") << FNumeStatie;
        break;
    case TModDefect::NotDefect:
        actiune = QStringLiteral("NOTDEFECT");
        atribuiri = QStringLiteral("Defect_user=NULL, Defect_user_cancel=:U, Defect_data=NULL, Defect_info=NULL, "
                                   "Defect_statie=NULL");
        break;
    case TModDefect::Corrected:
        actiune = QStringLiteral("CORRECTED");
        atribuiri = QStringLiteral("Defect_user=NULL, Defect_data_ok=%1, Defect_user_ok=:U").arg(FNVConn->SQL_NOW());
        break;
    }
    InTranzactie([&] {
        const TDomeniiCitire d = DomeniiElement();
        ScrieInDomeniu(d.Element, atribuiri, valori);
        if (tip == TTipDefect::Rama) ScrieInDomeniu(d.Rama, atribuiri, valori);
        if (tip == TTipDefect::Profil || d.Element.Tabel.isEmpty()) ScrieInDomeniu(d.ProfilUnic, atribuiri, valori);
        LogLocal(LinieLogElement(*RandElement(), actiune, text));
    });
    return true;
}

void TDataModuleTalvikClient::ExecutaPrintDoc(const QString& comanda) {
    Proc_PRINTDOC(IntregDinText(comanda.mid(int(qstrlen("PRINTDOC")))));
}

void TDataModuleTalvikClient::SetLocatieElementCitit(const QString& locatie) {
    if (Post.TipCitiri == TTipCitiri::Fara) return;
    if (!RandElement()) throw EDoNotSendException(TS().rsCodBareNegasit);
    const QString atribuiri = QStringLiteral("Locatie=:L, DataLocatie=%1, Locatie_user=:U").arg(FNVConn->SQL_NOW());
    const QVariantList valori = {QStringLiteral("L"), locatie, QStringLiteral("U"), FNVConn->UserNameTalvik};
    InTranzactie([&] {
        TDomeniiCitire domenii = DomeniiInregistrare();
        // The profiles cut before this one have their own places; as a read's scope they are those not read yet.
        if (domenii.Individual && Post.swBifeazaInOptimizare && !domenii.ProfilUnic.Tabel.isEmpty())
            domenii.ProfilUnic = DomeniiElement().ProfilUnic;
        for (const TDomeniuCitire* d : {&domenii.Element, &domenii.Rama, &domenii.ProfilUnic}) {
            PastreazaLocatiileTrecute(*d);
            ScrieInDomeniu(*d, atribuiri, valori);
        }
    });
}

QString TDataModuleTalvikClient::ValoareDinDomeniu(const TDomeniuCitire& domeniu, const QString& coloana) const {
    if (domeniu.Tabel.isEmpty()) return {};
    TSqlQuery uq(&FNVConn->ucDL());
    uq.SetSQLText(QStringLiteral("SELECT %1 FROM %2 WHERE ").arg(coloana, domeniu.Tabel) + domeniu.Conditie);
    uq.Params().AssignPairs(domeniu.Valori);
    QStringList valori;
    for (uq.Open(); !uq.Eof(); uq.Next())
        if (const QString v = uq.Fields(0).AsString(); !v.isEmpty()) valori << v;
    return valori.join(QStringLiteral(", "));
}

QString TDataModuleTalvikClient::GetLocatieElementCitit() {
    if (Post.TipCitiri == TTipCitiri::Fara || !RandElement()) return {};
    const TDomeniiCitire d = DomeniiElement();
    const TDomeniuCitire& domeniu = Post.TipCitiri == TTipCitiri::Rame           ? d.Rama
                                    : Post.TipCitiri == TTipCitiri::ProfileUnice ? d.ProfilUnic
                                                                                 : d.Element;
    return ValoareDinDomeniu(domeniu, QStringLiteral("Locatie"));
}

QString TDataModuleTalvikClient::LocatiiCcv() {
    TDomeniuCitire d = DomeniiElement().Rama;
    d.Conditie = QStringLiteral("IDUnicOferta=:D0 AND CodUnicElement=:D1 AND NrRama>0 " // ring 0 is the outer frame
                                "ORDER BY NrRama");
    return ValoareDinDomeniu(d, QStringLiteral("Locatie"));
}

QString TDataModuleTalvikClient::LocatiiBndStulp() {
    TDomeniuCitire d = DomeniiElement().ProfilUnic;
    d.Conditie = QStringLiteral("IDUnicOferta=:D0 AND CodUnicElement=:D1 AND ") + ConditieBandouStulp +
                 QStringLiteral(" ORDER BY IDUnicProfil");
    return ValoareDinDomeniu(d, QStringLiteral("Locatie"));
}

QString TDataModuleTalvikClient::ReadWndCode() {
    FTempWndCode =
        !FGasitFerestre.isEmpty() && uqFerAccTerm->Active() ? CitesteCampText(*uqFerAccTerm, "WndCode") : QString();
    FWndCodeReading = FTempWndCode.isEmpty() ? TWndCodeReading::wcrNo : TWndCodeReading::wcrOK;
    return FTempWndCode;
}

void TDataModuleTalvikClient::WriteWndCode(const QString& cod) {
    FTempWndCode = cod;
    FWndCodeReading = TWndCodeReading::wcrNo;
    if (FGasitFerestre.isEmpty() || !ElementDeschis() || !uqFerAccTerm->FindField(QStringLiteral("WndCode"))) return;
    InTranzactie([&] {
        const TDomeniuCitire fereastra = DomeniiElement().Element;
        ScrieInDomeniu(fereastra, QStringLiteral("WndCode=:W"), {QStringLiteral("W"), cod});
        FNVConn->ucDL().Execute(
            QStringLiteral("INSERT INTO %1 (AnOferta, IDUnicOferta, CodUnicElement) VALUES (:A, :D0, :D1)")
                .arg(FNVConn->TblNames().ExportWndCode),
            fereastra.Valori + QVariantList{QStringLiteral("A"), AnDinNumeTabel(FGasitFerestre)});
    });
    // The screen turns green only for a code that is stored.
    if (!cod.isEmpty()) FWndCodeReading = TWndCodeReading::wcrOK;
}
