// Command codes from the sheets beside the workstation: cancel a read, mark and clear defects, print, set a location, link
// a code to a window.
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/Conversii.h"
#include "containers/NVTrsStringsV2.h"
#include "platform/base/Exception.h"
#include "platform/sql/SqlConnection.h"
#include "platform/sql/SqlQuery.h"
#include "production/clientcore/FisierCNC.h"

namespace {
// Transoms and mullions among the simple kinds of profiles.
const QString ConditieBandouStulp = u"TipProfilSimpluDupaUtilizare IN (4, 5)"_s;
} // namespace

// The rows of the element scanned last, whatever the post's scope: the element, its frame ring, its profile.
TDomeniiCitire TDataModuleTalvikClient::DomeniiElement() const {
    TDomeniiCitire d;
    d.Individual = true;
    const auto profil = [this](const char* camp) { return uqProfil->FieldByName(QLatin1String(camp)).Value(); };
    const QString element = u"IDUnicOferta=:D0 AND CodUnicElement=:D1"_s;
    const QVariantList cheie = {u"D0"_s, profil("IDUnicOferta"), u"D1"_s, profil("CodUnicElement")};
    d.Element = {FGasitFerAccTerm, element, cheie, {}};
    if (!FGasitTermopane.isEmpty())
        d.Element = {FGasitFerAccTerm, element + u" AND NrTermopan=:D2"_s,
                     cheie + QVariantList{u"D2"_s, NrTermopanDinCod()}, u"NrTermopan"_s};
    if (!FGasitRame.isEmpty() && !profil("NrRama").isNull() && FNVConn->TableExists_Talvik(FGasitRame))
        d.Rama = {FGasitRame, element + u" AND NrRama=:D2"_s, cheie + QVariantList{u"D2"_s, profil("NrRama")},
                  u"NrRama"_s};
    if (!FGasitProfileUnice.isEmpty() && !profil("IDUnicProfil").isNull() &&
        FNVConn->TableExists_Talvik(FGasitProfileUnice))
        d.ProfilUnic = {FGasitProfileUnice, element + u" AND IDUnicProfil=:D2"_s,
                        cheie + QVariantList{u"D2"_s, profil("IDUnicProfil")}, u"IDUnicProfil"_s};
    return d;
}

TDataModuleTalvikClient::TLinieLog
TDataModuleTalvikClient::LinieLogElement(const TDataSet& rand, const QString& actiune, const QString& msg) const {
    const QString bucata = CitesteCampText(rand, u"NrBucataFereastra"_s);
    return {.CodUnicOferta = CitesteCampText(rand, u"CodUnicOferta"_s).toInt(),
            .IDUnicOferta = CitesteCampText(*uqProfil, u"IDUnicOferta"_s),
            .Obiect = CitesteCampText(rand, u"Denumire"_s) + (bucata.isEmpty() ? QString() : u" ("_s + bucata + ')'),
            .CodBare = CitesteCampText(*uqProfil, u"CodBare"_s),
            .Actiune = actiune,
            .Msg = msg,
            .Text = TextStatieLocatiePost()};
}

bool TDataModuleTalvikClient::AnuleazaCitirea() {
    if (!FNVConn->UserNameTalvikEsteAdmin() && !FNVConn->swAnulareCitireProprie) return false;
    const int ciclu = FGasitFerAccTerm.isEmpty() ? 0 : CitesteCampText(*uqFerAccTerm, u"CodCicluProd"_s).toInt();
    bool anulat = true;
    const auto anuleaza = [&] {
        const TDomeniiCitire citite = DomeniiInregistrare();
        // The element's own rows go back also where the post doesn't read their kind.
        TDomeniiCitire d = citite.Individual ? DomeniiElement() : citite;
        std::optional<TFisierCNC> fisier;
        if (citite.DinFisierCNC) fisier.emplace(*this); // before all else
        anulat = FNVConn->UserNameTalvikEsteAdmin() || RamanCitirileProprii(d);
        if (!anulat) return;
        for (const TDomeniuCitire* domeniu : {&d.Element, &d.Rama, &d.ProfilUnic}) AnuleazaMarcajele(*domeniu);
        if (fisier) fisier->AnuleazaCitirile();
        TLinieLog linie;
        if (Post.swBifeazaCicluProd && ciclu > 0) {
            linie = {.CodBare = CitesteCampText(*uqProfil, u"CodBare"_s),
                     .Actiune = u"CANCEL prod.cicle"_s,
                     .Msg = u"CodCicluProd=%1"_s.arg(ciclu),
                     .Text = TextStatieLocatiePost()};
        } else {
            linie = LinieLogElement(*RandElement(), d.Individual ? u"CANCEL"_s : u"CANCEL offer"_s, {});
            if (!d.Individual) linie.Obiect.clear();
        }
        LogLocal(linie);
    };
    RepetaCatEBlocat([&] { FNVConn->ucDL().AllOrNothing(anuleaza); });
    return anulat;
}

bool TDataModuleTalvikClient::MarcheazaDefect(TModDefect mod, TTipDefect tip, const QString& text) {
    const QString marcatDe = CitesteCampText(*RandElement(), u"Defect_user"_s);
    const bool doarPropriu = mod == TModDefect::Defect ||
                             (mod == TModDefect::NotDefect && FNVConn->swAnulareDoarDefectPropriu) ||
                             (mod == TModDefect::Corrected && FNVConn->swCorectareDoarDefectPropriu);
    if (!FNVConn->UserNameTalvikEsteAdmin() && doarPropriu && !marcatDe.isEmpty() &&
        marcatDe.compare(FNVConn->UserNameTalvik, Qt::CaseInsensitive) != 0)
        return false;

    QString atribuiri, actiune;
    QVariantList valori = {u"U"_s, FNVConn->UserNameTalvik};
    switch (mod) {
    case TModDefect::Defect:
        actiune = u"DEFECT"_s;
        atribuiri = u"Defect_user=:U, Defect_user_cancel=NULL, Defect_data=%1, Defect_info=:I, "
                    "Defect_statie=:S"_s.arg(FNVConn->SQL_NOW());
        valori << u"I"_s << text << u"S"_s << FNumeStatie;
        break;
    case TModDefect::NotDefect:
        actiune = u"NOTDEFECT"_s;
        atribuiri = u"Defect_user=NULL, Defect_user_cancel=:U, Defect_data=NULL, Defect_info=NULL, "
                    "Defect_statie=NULL"_s;
        break;
    case TModDefect::Corrected:
        actiune = u"CORRECTED"_s;
        atribuiri = u"Defect_user=NULL, Defect_data_ok=%1, Defect_user_ok=:U"_s.arg(FNVConn->SQL_NOW());
        break;
    }
    FNVConn->ucDL().AllOrNothing([&] {
        const TDomeniiCitire d = DomeniiElement();
        ScrieInDomeniu(d.Element, atribuiri, valori);
        if (tip == TTipDefect::Rama) ScrieInDomeniu(d.Rama, atribuiri, valori);
        if (tip == TTipDefect::Profil || d.Element.Tabel.isEmpty()) ScrieInDomeniu(d.ProfilUnic, atribuiri, valori);
        LogLocal(LinieLogElement(*RandElement(), actiune, text));
    });
    return true;
}

void TDataModuleTalvikClient::ExecutaPrintDoc(const QString& comanda) {
    const int nr = IntregDinText(comanda.mid(int(qstrlen("PRINTDOC"))));
    ElementulCitit();
    Proc_PRINTDOC(nr);
}

void TDataModuleTalvikClient::SetLocatieElementCitit(const QString& locatie) {
    ElementulCitit();
    if (Post.TipCitiri == TTipCitiri::Fara) throw EMesajUtilizator(Mesaj(u"La acest post nu se setează locații!"_s));
    if (locatie.size() > LungimeStatie)
        throw EMesajUtilizator(Mesaj(u"Locația poate avea cel mult %1 caractere"_s).arg(LungimeStatie));
    const QString atribuiri = u"Locatie=:L, DataLocatie=%1, Locatie_user=:U"_s.arg(FNVConn->SQL_NOW());
    const QVariantList valori = {u"L"_s, locatie, u"U"_s, FNVConn->UserNameTalvik};
    FNVConn->ucDL().AllOrNothing([&] {
        const TDomeniiCitire domenii = DomeniiInregistrare();
        for (const TDomeniuCitire* d : {&domenii.Element, &domenii.Rama, &domenii.ProfilUnic}) {
            PastreazaLocatiileTrecute(*d);
            ScrieInDomeniu(*d, atribuiri, valori);
        }
    });
}

QStringList TDataModuleTalvikClient::ValoriColoana(const TDomeniuCitire& domeniu, const QString& coloana) const {
    TSqlQuery uq(&FNVConn->ucDL());
    QStringList valori;
    for (const QString& tabel : domeniu.Tabele()) {
        if (!FNVConn->TableExists_Talvik(tabel)) continue;
        for (uq.Open(u"SELECT %1 FROM %2 WHERE "_s.arg(coloana, tabel) + domeniu.ConditiePentru(tabel), domeniu.Valori);
             !uq.Eof(); uq.Next())
            valori << uq.Fields(0).AsString();
    }
    return valori;
}

// The found element's row of the kind that the post reads first.
TDomeniuCitire TDataModuleTalvikClient::DomeniulPostului() const {
    const TDomeniiCitire d = DomeniiElement();
    return Post.TipCitiri == TTipCitiri::Rame           ? d.Rama
           : Post.TipCitiri == TTipCitiri::ProfileUnice ? d.ProfilUnic
                                                        : d.Element;
}

QString TDataModuleTalvikClient::GetLocatieElementCitit() {
    if (Post.TipCitiri == TTipCitiri::Fara || !RandElement()) return {};
    return ValoriColoana(DomeniulPostului(), u"Locatie"_s).value(0);
}

// Returns the locations that the found element's rows have in a table of its year. The location of the scanned profile
// itself makes no difference.
QString TDataModuleTalvikClient::LocatiileElementului(const QString& tabel, const QString& conditie) const {
    if (!RandElement()) return {};
    const QString an = FGasitProfile.right(5); // "_yyyy"
    return ValoriColoana({tabel + an, u"IDUnicOferta=:ID AND CodUnicElement=:CU AND "_s + conditie, ValoriProfil(), {}},
                         u"Locatie"_s)
        .join(u", "_s);
}

QString TDataModuleTalvikClient::LocatiiCcv() {
    return LocatiileElementului(FNVConn->TblNames().rame, u"NrRama>0 ORDER BY NrRama"_s); // ring 0 is the outer frame
}

QString TDataModuleTalvikClient::LocatiiBndStulp() {
    return LocatiileElementului(FNVConn->TblNames().profileunice,
                                ConditieBandouStulp + u" AND Locatie<>'' ORDER BY IDUnicProfil"_s);
}

QString TDataModuleTalvikClient::ReadWndCode() {
    FTempWndCode =
        !FGasitFerestre.isEmpty() && uqFerAccTerm->Active() ? CitesteCampText(*uqFerAccTerm, u"WndCode"_s) : QString();
    FWndCodeReading = FTempWndCode.isEmpty() ? TWndCodeReading::wcrNo : TWndCodeReading::wcrOK;
    return FTempWndCode;
}

void TDataModuleTalvikClient::WriteWndCode(const QString& cod) {
    if (RandElement() && FGasitFerestre.isEmpty()) {
        ReadWndCode(); // none
        throw EMesajUtilizator(Mesaj(u"Doar unei ferestre i se poate asocia un cod!"_s));
    }
    FTempWndCode = cod;
    FWndCodeReading = TWndCodeReading::wcrNo;
    if (!ElementDeschis() || !uqFerAccTerm->FindField(u"WndCode"_s)) return;
    FNVConn->ucDL().AllOrNothing([&] {
        const TDomeniuCitire fereastra = DomeniiElement().Element;
        ScrieInDomeniu(fereastra, u"WndCode=:W"_s, {u"W"_s, cod});
        FNVConn->ucDL().Execute(u"INSERT INTO %1 (AnOferta, IDUnicOferta, CodUnicElement) VALUES (:A, :D0, :D1)"_s.arg(
                                    FNVConn->TblNames().ExportWndCode),
                                fereastra.Valori + QVariantList{u"A"_s, AnDinNumeTabel(FGasitFerestre)});
    });
    // The screen turns green only for a code that is stored.
    if (!cod.isEmpty()) FWndCodeReading = TWndCodeReading::wcrOK;
}
