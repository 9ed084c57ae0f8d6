// Takes the selected screen configuration over into the data module.
#include "production/clientcore/ConfigClientSrv.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "containers/NVTrsEngineV2.h"
#include "platform/data/DatabaseError.h"
#include "production/clientcore/ModulDateTalvikClient.h"

// Feeds one row of the configuration table into the data module. The base class finds the row and
// calls Preia, which copies its columns into the inherited TConfigEcranClient fields and then
// hands the shared ones to FdmTalvikC; Goleste does the reverse when nothing is selected. Both set
// the post number first and call CitesteSetariPost last. The constructor also hooks the query's
// events for editing rows.
TConfigClientSrv::TConfigClientSrv(TDataModuleTalvikClient& dmTalvikC)
    : TConfiguratiiNumite(dmTalvikC.NVConn().ucDL(), dmTalvikC.NVConn().TblNames().ConfigClient),
      FdmTalvikC(dmTalvikC) {
    FQuery.BeforePost = [this](TDataSet& rand) {
        for (const char* camp : {"Post", "BufferFerIntrePosturi_NrPost"})
            FdmTalvikC.NVConn().VerificaNrPost(ValoareCampInt(rand, QLatin1String(camp)));
    };
    // A duplicate code becomes a translated message for the user; other database errors return
    // daFail.
    FQuery.OnPostError = [this](TDataSet&, const EDatabaseError& e) {
        if (e.Message() == QLatin1String(DatabaseTexts::KeyViolation))
            throw EMesajUtilizator(FdmTalvikC.TrsEngV2().TranslateText(u"Codul există deja. Alegeți altul."_s));
        return daFail;
    };
}

void TConfigClientSrv::Preia() {
    const auto text = [this](const char* camp) { return ValoareCampText(FQuery, QLatin1String(camp)); };
    const auto numar = [this](const char* camp) { return ValoareCampInt(FQuery, QLatin1String(camp)); };
    const auto semn = [this](const char* camp) { return ValoareCampBool(FQuery, QLatin1String(camp)); };
    // Turns a comma list into one post a line: "3,5" becomes "3" and "5" on separate lines.
    const auto posturi = [&](const char* camp) { return text(camp).replace(u","_s, u"\r\n"_s); };

    Post = numar("Post");
    FormaXML = text("Forma");
    BufferFerIntrePosturi_NrPost = numar("BufferFerIntrePosturi_NrPost");
    BufferFerIntrePosturi_Statie = text("BufferFerIntrePosturi_Statie");
    PrefixModifText20 = text("PrefixModifText20");
    FisierSunetOK = text("FisierSunetOK");
    DoiUtilizatoriSimultan = semn("DoiUtilizatoriSimultan");
    Urmarire_PosturiFinalFer = posturi("Urmarire_PosturiFinalFer");
    Urmarire_PosturiFinalAcc = posturi("Urmarire_PosturiFinalAcc");
    Urmarire_ListaOf = semn("Urmarire_ListaOf");
    Urmarire_ListaDesenFer = semn("Urmarire_ListaDesenFer");
    Urmarire_DetaliiFer = semn("Urmarire_DetaliiFer");
    Urmarire_ListaAcc = semn("Urmarire_ListaAcc");
    RaportOpti_RaportSecundar = CitesteCampBool(FQuery, u"RaportOpti_RaportSecundar"_s, false);

    FdmTalvikC.SetNrPost(Post);
    FdmTalvikC.BufferFerIntrePosturi_NrPost = BufferFerIntrePosturi_NrPost;
    FdmTalvikC.BufferFerIntrePosturi_Statie = BufferFerIntrePosturi_Statie;
    FdmTalvikC.DoiUtilizatoriSimultan = DoiUtilizatoriSimultan;
    FdmTalvikC.CitesteSetariPost();
}

void TConfigClientSrv::Goleste() {
    // Assigns only the TConfigEcranClient part, so the query and lists stay; defaults return,
    // including Urmarire_ListaDesenFer as true.
    static_cast<TConfigEcranClient&>(*this) = {};
    FdmTalvikC.SetNrPost(Post); // none: the server's own is no browser's
    FdmTalvikC.CitesteSetariPost();
}
