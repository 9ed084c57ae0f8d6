// The settings that are the same on every workstation: category "NVTalvikClientSrv" of the production settings.
#include "KSComponents/text/ListeTexte.h"
#include "containers/SetariDateCDS.h"
#include "platform/base/Formate.h"
#include "production/clientcore/ModulDateTalvikClient.h"

namespace {
const QString Categorie = u"NVTalvikClientSrv"_s;
const QString Tema = u"DefaultClientTheme"_s, Limba = u"DefaultClientLang"_s,
              SiPostSecundar = u"VerificaSiPostSecundarLaContorCitiri"_s,
              PerStatie = u"VerificaPerStatieLaContorCitiri"_s, TipTotal = u"VerificaContorCitiri_TipTotal"_s,
              Coeficient = u"CoefMulAfisCitiri"_s, PosturiAuto = u"ListaPosturiAuto"_s;
} // namespace

void TDataModuleTalvikClient::LoadSettingsSetariNVTalvik() {
    TSetariDateCDS* setari = FNVConn->SetariNVTalvik();
    if (!FNVConn->Connected() || !setari) return;
    setari->ReimprospateazaDacaEstePeServer();
    DefaultClientTheme = setari->ReadValStr(Categorie, Tema, u"neptune"_s);
    DefaultClientLang = setari->ReadValStr(Categorie, Limba, u"English"_s);
    VerificaSiPostSecundarLaContorCitiri = setari->ReadValBool(Categorie, SiPostSecundar);
    VerificaPerStatieLaContorCitiri = setari->ReadValBool(Categorie, PerStatie);
    const auto fel = TTipTotalCitiri(setari->ReadValInt(Categorie, TipTotal));
    VerificaContorCitiri_TipTotal =
        fel == TTipTotalCitiri::Ore || fel == TTipTotalCitiri::Pret ? fel : TTipTotalCitiri::Numar;
    CoefMulAfisCitiri = setari->ReadValFloat(Categorie, Coeficient, 1);
    ListaPosturiAuto.clear();
    for (const QString& post : ImparteTextInLista(setari->ReadValStr(Categorie, PosturiAuto), u','))
        if (const auto n = TextInIntreg(post)) ListaPosturiAuto.push_back(*n);
}

void TDataModuleTalvikClient::SaveSettingsSetariNVTalvik() {
    TSetariDateCDS* setari = FNVConn->SetariNVTalvik();
    if (!FNVConn->Connected() || !setari) return;
    setari->WriteValStr(Categorie, Tema, DefaultClientTheme);
    setari->WriteValStr(Categorie, Limba, DefaultClientLang);
    setari->WriteValBool(Categorie, SiPostSecundar, VerificaSiPostSecundarLaContorCitiri);
    setari->WriteValBool(Categorie, PerStatie, VerificaPerStatieLaContorCitiri);
    setari->WriteValInt(Categorie, TipTotal, int(VerificaContorCitiri_TipTotal));
    setari->WriteValFloat(Categorie, Coeficient, CoefMulAfisCitiri);
    QStringList posturi;
    for (int post : ListaPosturiAuto) posturi << QString::number(post);
    setari->WriteValStr(Categorie, PosturiAuto, posturi.join(u','));
    setari->SalveazaSetari();
}
