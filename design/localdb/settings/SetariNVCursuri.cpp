// The national bank's exchange rates: its feed of the last ten days is downloaded, kept in the data root, and one of its
// days is copied into a currency table.
#include "KSComponents/files/Fisiere.h"
#include "KSComponents/text/Conversii.h"
#include "KSComponents/xml/NVXMLDocument.h"
#include "containers/BazaDateCDS.h"
#include "containers/FisierPartajat.h"
#include "containers/FolderCache.h"
#include "containers/NVTrsStringsV2.h"
#include "containers/SetariDateCDS.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/engine/NVEngine.h"
#include "design/localdb/settings/SetariNV.h"
#include "platform/base/Cai.h"
#include "platform/base/NVLog.h"
#include "platform/net/HttpClient.h"
#include "platform/settings/MemIniFile.h"

#include <QBuffer>
#include <QScopeGuard>

namespace {

const QString EditareValuta = u"EditareValuta"_s, CheieUltimaCerere = u"DataCereValutaZilnic"_s;
const QString Leu = u"RON"_s;

struct TZiDeCurs {
    TDateTime Data;
    const TNVXMLNode* Cursuri; // its "Cube" element
};

// The days of a feed, the newest first. One without a readable date is left out.
std::vector<TZiDeCurs> ZileleCursurilor(const TNVXMLDocument& feed) {
    std::vector<TZiDeCurs> zile;
    const TNVXMLNode* corp = CautaNod(feed.FindNode(u"DataSet"_s), u"Body"_s);
    for (int i = 0; corp && i < corp->NodesCount(); ++i) {
        const TNVXMLNode* nod = corp->GetNode(i);
        if (nod->Name() != u"Cube"_s) continue;
        if (const auto data = TextInData(nod->GetAttribute(u"date"_s), FormatInvariant())) zile.push_back({*data, nod});
    }
    return zile;
}

// Returns an empty document when the file is missing or cannot be loaded.
TNVXMLDocument IncarcaCursurile(const QString& fisier) {
    TNVXMLDocument feed;
    try {
        if (StareFisier(fisier).Exista() && !feed.LoadFromFile(fisier))
            TNVLog::ScrieInLog(fisier + u": "_s + feed.ErrorText());
    } catch (const Exception& e) {
        TNVLog::ScrieInLog(e.Message());
    }
    return feed;
}

// Returns the lei for one unit; nothing for a rate or multiplier that is no positive number.
std::optional<double> ValoareaCursului(const TNVXMLNode& curs) {
    const QString multiplicator = u"multiplier"_s;
    const double lei = TextPunctInFloat(curs.Text());
    const double unitati = curs.HasAttribute(multiplicator) ? TextPunctInFloat(curs.GetAttribute(multiplicator)) : 1;
    if (lei <= 0 || unitati <= 0) return {};
    return lei / unitati;
}

// Without the field's handler, which would reprice as after an edit by hand.
void ScrieCursul(TDataSet& valute, double curs) {
    TField& valoare = valute.FieldByName(u"Valoare"_s);
    const auto reface = qScopeGuard([&, handler = std::exchange(valoare.OnChange, {})] { valoare.OnChange = handler; });
    valute.Edit();
    valoare.SetAsFloat(curs);
    valute.Post();
}

QByteArray DescarcaURLInStream(const QString& adresa) {
    THttpClient client;
    client.ConnectionTimeout = 5000;
    client.ResponseTimeout = 10000;
    client.MaxResponseSize = 10 << 20;
    const THttpResponse raspuns = client.Get(adresa);
    if (raspuns.StatusCode >= 300) throw EHttpError(u"HTTP %1 %2"_s.arg(raspuns.StatusCode).arg(raspuns.StatusText));
    return raspuns.Body;
}

// Over the rates that another workstation has saved meanwhile.
void SalveazaCursurile(const TSetariNV& setari, TDateTime zi, TBazaDateCDS& catalog) {
    constexpr int Incercari = 10;
    for (int i = 1;; ++i) {
        setari.PreiaCursuriBNR(zi, catalog.cdsValutaEx);
        try {
            return catalog.SaveTableValuta();
        } catch (const EFisierSchimbat&) {
            if (i == Incercari) throw;
            catalog.RedeschideTabele(false, {tabValuta});
        }
    }
}

// The table of currencies lies in the catalogue's archive, not in a file of its own.
bool EsteInArhiva(const TBazaDateCDS& catalog) {
    return catalog.FCache->ArhivaNV_Active() && catalog.cdsValutaEx.FCache_SubPath != catalog.FCache->RootPath();
}

} // namespace

QString TSetariNV::FisierulCursurilor() const { return CalePeDisc(FVarNV->sRootPath + u"nbrfxrates10days.xml"_s); }

bool TSetariNV::ExistaValutaRON1(TDataSet& DataSet) {
    return DataSet.Active() && DataSet.Locate(u"Denumire"_s, Leu) && DataSet.FieldByName(u"Valoare"_s).AsFloat() == 1;
}

bool TSetariNV::CatalogulEsteInLei() const {
    return FNVEng->TabConsDeb() && ExistaValutaRON1(FNVEng->TabConsDeb()->cdsValutaEx);
}

// ---- Downloading -----------------------------------------------------------------------------------------------------

bool TSetariNV::DescarcaCursuriValutare(const std::function<void()>& OnFinish, bool AObligatoriu) {
    return CatalogulEsteInLei() && DescarcaCursBNR(OnFinish, AObligatoriu);
}

bool TSetariNV::DescarcaCursBNR(const std::function<void()>& OnFinish, bool AObligatoriu) {
    if (!AObligatoriu && FSeDescarcaCursul) {
        if (!OnFinish || FOnFinish_DescarcaCursBNR) return false;
        FOnFinish_DescarcaCursBNR = OnFinish;
        return true;
    }
    const TDateTime ultimaCerere = TDateTime::FromDouble(SetariLocale().ReadValFloat(EditareValuta, CheieUltimaCerere));
    const bool descarca = AObligatoriu || CursBNRNecesitaDescarcare(TDateTime::Now(), ultimaCerere, UltimulCursBNR());
    try {
        descarca ? DescarcaSiPreiaCursBNR() : PreiaCursurileInCatalog(false);
    } catch (const Exception& e) {
        MediuDeLucru_MesajErrDescarcaBnr = e.Message();
    }
    if (!descarca) return false;
    if (OnFinish) OnFinish();
    if (const auto inAsteptare = std::exchange(FOnFinish_DescarcaCursBNR, {})) inAsteptare();
    return true;
}

void TSetariNV::AnuleazaOnFinishCursBNR() { FOnFinish_DescarcaCursBNR = {}; }

void TSetariNV::DescarcaSiPreiaCursBNR() {
    FSeDescarcaCursul = true;
    const auto sfarsit = qScopeGuard([this] { FSeDescarcaCursul = false; });
    try {
        DescarcaFisierulCursurilor();
        MediuDeLucru_MesajErrDescarcaBnr.clear();
    } catch (const Exception& e) { // the rates of the last good download still serve
        MediuDeLucru_MesajErrDescarcaBnr = e.Message();
    }
    SetariLocale().WriteValFloat(EditareValuta, CheieUltimaCerere, TDateTime::Now().ToDouble());
    SetariLocale().SalveazaSetari();
    PreiaCursurileInCatalog(true);
}

// An archive is not written for them, since that would keep other programs from saving their changes to it. So each program
// takes the rates from the feed into memory: after a download, and without one once for each day, so that what the user then
// types in stays.
void TSetariNV::PreiaCursurileInCatalog(bool descarcate) {
    TBazaDateCDS* catalog = FNVEng->TabConsDeb();
    const TDateTime zi = CompleteazaListaDateCursBNR(nullptr, false);
    if (!catalog || zi.IsZero()) return;
    if (!EsteInArhiva(*catalog)) {
        if (descarcate) SalveazaCursurile(*this, zi, *catalog);
        return;
    }
    const std::pair preluate(zi, catalog->cdsValutaEx.FCache_Sursa); // an archive opened anew has the old rates
    if (descarcate || preluate != FCursuriPreluate) PreiaCursuriBNR(zi, catalog->cdsValutaEx);
    FCursuriPreluate = preluate;
}

void TSetariNV::DescarcaFisierulCursurilor() const {
    const QString adresa =
        DeschideIniCuReincercare(FVarNV->sRootPath + u"Local.INI"_s)->ReadString(u"CursBNR"_s, u"URL"_s, {});
    if (adresa.isEmpty())
        throw EMesajUtilizator(FormateazaMesaj(FNVEng->RS()->rsNuExistaX, {u"Local.INI [CursBNR] URL"_s}));
    QByteArray continut = DescarcaURLInStream(adresa);
    QBuffer flux(&continut);
    flux.open(QIODevice::ReadOnly);
    TNVXMLDocument feed;
    if (!feed.LoadFromStream(flux))
        throw EMesajUtilizator(FormateazaMesaj(FNVEng->RS()->rsRaspunsulDeLaXNuContineXML, {adresa}) + u"\r\n"_s +
                               feed.ErrorText());
    if (ZileleCursurilor(feed).empty())
        throw EMesajUtilizator(FormateazaMesaj(FNVEng->RS()->rsRaspunsulDeLaXNuContineCursuriValutare, {adresa}));
    ScrieFisierPartajat(FisierulCursurilor(), continut);
}

// ---- The saved feed --------------------------------------------------------------------------------------------------

TDateTime TSetariNV::UltimulCursBNR() const {
    TDateTime ultima;
    for (const TZiDeCurs& zi : ZileleCursurilor(IncarcaCursurile(FisierulCursurilor())))
        ultima = std::max(ultima, zi.Data);
    return ultima;
}

TDateTime TSetariNV::CompleteazaListaDateCursBNR(TStringList* ALista, bool AObligatoriuUnCurs) const {
    const TNVXMLDocument feed = IncarcaCursurile(FisierulCursurilor());
    const std::vector<TZiDeCurs> zile = ZileleCursurilor(feed);
    if (ALista) {
        ALista->Clear();
        if (StareFisier(FisierulCursurilor()).Exista()) ALista->Add({});
        for (const TZiDeCurs& zi : zile) ALista->Add(FormatDateTime(FVarNV->AFormatSettings.ShortDateFormat, zi.Data));
    }
    if (zile.empty()) return {};
    if (MediuDeLucru_PreiaAutomatCurs == pacZiPrecedenta) {
        if (zile[0].Data < TDateTime::Now().Date()) return zile[0].Data;
        return zile.size() > 1 ? zile[1].Data : TDateTime();
    }
    return MediuDeLucru_PreiaAutomatCurs == pacUltimul || AObligatoriuUnCurs ? zile[0].Data : TDateTime();
}

TDateTime TSetariNV::CompleteazaListaDateCursuriValutare(TStringList* ALista, bool AObligatoriuUnCurs) const {
    return CatalogulEsteInLei() ? CompleteazaListaDateCursBNR(ALista, AObligatoriuUnCurs) : TDateTime();
}

bool TSetariNV::PreiaCursuriBNR(TDateTime AData, TDataSet& cdsValuta) const {
    const TNVXMLDocument feed = IncarcaCursurile(FisierulCursurilor());
    const std::vector<TZiDeCurs> zile = ZileleCursurilor(feed);
    const auto zi = std::ranges::find(zile, AData.Date(), &TZiDeCurs::Data);
    if (zi == zile.end()) return false;
    for (int i = 0; i < zi->Cursuri->NodesCount(); ++i) {
        const TNVXMLNode& curs = *zi->Cursuri->GetNode(i);
        const QString valuta = curs.GetAttribute(u"currency"_s);
        if (curs.Name() != u"Rate"_s || valuta == Leu || !cdsValuta.Locate(u"Denumire"_s, valuta)) continue;
        if (const auto valoare = ValoareaCursului(curs))
            ScrieCursul(cdsValuta, *valoare);
        else
            TNVLog::ScrieInLog(u"The exchange rate of %1 is no positive number and is left out."_s.arg(valuta));
    }
    return true;
}

TPreluareCursuri TSetariNV::PreiaCursuriValutare(TDateTime AData, TDataSet& cdsValuta) const {
    if (!ExistaValutaRON1(cdsValuta)) return {};
    if (PreiaCursuriBNR(AData, cdsValuta)) return {true};
    const QString zi = FormatDateTime(FVarNV->AFormatSettings.ShortDateFormat, AData);
    return {false, FormateazaMesaj(FNVEng->RS()->rsNuExistaX, {zi})};
}
