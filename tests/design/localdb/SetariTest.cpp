// The engine's settings in their four stores, the offer zones with the lists that follow them, and the exchange rates.
#include "KSComponents/files/DPAPI.h"
#include "containers/BazaDateCDS.h"
#include "containers/FolderCache.h"
#include "containers/SetariDateCDS.h"
#include "design/bom/Legaturi.h"
#include "design/definitions/engine/FrazeInstalare.h"
#include "design/definitions/model/DefinitiiRapoarte.h"
#include "design/editing/creation/TelemetruLaser.h"
#include "design/engine/catalogue/FunctiiDateProd.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/localdb/settings/StringLists.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/orders/ComandaCFU.h"
#include "platform/settings/MemIniFile.h"
#include "tests/design/localdb/BazaDeProba.h"
#include "tests/design/support/TestWindows.h"
#include "tests/support/TestHttpServer.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Checks how the engine's settings travel between the members of TSetariNV and their stores: the
// catalogue, the local settings, the local database and Local.INI. The tests either write raw keys
// and let S() read them, or change members, save and look again after Reporneste. Changes to the
// catalogue outlast a restart only if its archive is saved as well. The accessors share the one
// engine in Motor, and a second engine on the same Plant plays another program. Cursuri adds a
// small HTTP server that supplies the feed of exchange rates.
class Setari : public testing::Test {
protected:
    Setari() { Reporneste(); }

    void Reporneste() {
        // The old engine has to be gone before the new one opens the same folder. The assignment
        // alone would build the new one first and destroy the old one afterwards.
        Motor.reset();
        Motor = std::make_unique<TTestEngine>(Plant);
    }
    // This and the accessors below go through Motor at each call, so they stay right after a
    // restart. A reference kept from before one does not.
    TNVEngine& Engine() const { return **Motor; }
    TSetariNV& S() const { return *Engine().SetariNV(); }
    TStringLists& Liste() const { return *Engine().StrLists(); }
    TSetariDateCDS& Catalog() const { return *Engine().VarNV()->SetariDate; }
    TSetariDateCDS& Locale() const { return *Engine().VarNV()->SetariLocale; }

    // Declared before Motor and so destroyed after it: the engine must close before its folder
    // disappears.
    const TTestPlant Plant;
    std::unique_ptr<TTestEngine> Motor;
    const QString Mediu = u"MediuDeLucru"_s, Diverse = u"SetariDiverse"_s, S60 = u"Sigma 60"_s, S70 = u"Sigma 70"_s;
};

// Nothing is written beforehand, so the values come from the defaults or from what the test plant
// brings. The middle part looks at other objects of the engine, to which the settings have to be
// handed on.
TEST_F(Setari, AbsentKeysGiveTheirDefaultsAndOtherObjectsGetTheirValues) {
    EXPECT_TRUE(S().SetariDiverse_cbxFortareDomeniuFeronerie);
    EXPECT_EQ(S().SetariDiverse_edtAdausLaBolte, 300);
    EXPECT_EQ(S().ListareOferta_GrosimeLinii, 0.1);
    EXPECT_EQ(S().MediuDeLucru_TipVedereIntExt, wsFromInside);
    EXPECT_EQ(S().NVTalvikSiCNC_TipVedereIntExt, wsFromInside);
    EXPECT_EQ(S().ConectareDateLocale_DataBase, u"nilvo17"_s);
    EXPECT_EQ(S().CaleExport_Pomex, Plant.Root() + u"ExportPomex\\"_s);
    EXPECT_TRUE(S().SeLucreazaCuOferteDinFisier());
    EXPECT_EQ(Engine().VarDefO()->CoefCurbura, 0.9189);
    EXPECT_EQ(Engine().Legaturi()->CostOraMunca, 12);
    // The exact text matters, with its line ends and the closing bar.
    EXPECT_EQ(S().CreazaListaVariabileSuplimentareCalculatePtTEST(),
              u"NrBuc \"Numar de bucati\" = 1\r\nTransport \"Transport\" = 100\r\nNV_Adaus \"Adaus oferta\" = 0\r\n"
              u"NV_Rabat \"Rabat oferta\" = 0\r\nNV_Rabat2 \"Rabat 2 oferta\" = 0\r\n|\r\n"_s);
}

TEST_F(Setari, OlderAndOddValuesAreReadInTheirMeaning) {
    const QString format = u"FormatExportConsum"_s;
    // Stored as a whole number, 5 stands for the factor 0.5. Without the key the factor is 0.9189.
    Catalog().WriteValInt(Mediu, u"CoeficientCurbura"_s, 5);
    // Of the stored 11 the engine is to keep 1.
    Catalog().WriteValInt(Mediu, u"FormatNumeSalvare"_s, 11);
    Catalog().WriteValBool(Mediu, u"cbxVedereDinInterior"_s, false);
    // An old switch that has become a text: switched on, it means a dot as separator between code
    // and colour.
    Catalog().WriteValBool(u"ConsumSiOferta"_s, u"AdaugaPunctLaCod"_s, true);
    Catalog().WriteValStr(u"FormarePret"_s, u"edtCodVarSupNeta"_s, u"SupBruta"_s);
    // A negative precision is not taken over; the setting reads as 3.
    Catalog().WriteValStr(format, u"sedtPrecizieExpConsum"_s, u"-2"_s);
    Catalog().WriteValStr(format, u"edtExportNameName"_s, {});
    // The closing backslash is added on reading, so that a file name can be appended to the path.
    Catalog().WriteValStr(format, u"edtExportPath"_s, u"C:\\Export"_s);
    // An old switch for the whole catalogue. Reading the settings carries it into each article of
    // Accesorii and then switches it off, so that it is not applied again.
    Catalog().WriteValBool(Diverse, u"cbxSchimbaAutomatSiCuloareAcc"_s, true);
    Locale().WriteValBool(Diverse, u"cbxDeseneazaCuloareTermopan"_s, false);
    // The keys above were written past the members, which still hold what was read at the start.
    S().CitesteSetariDate();

    EXPECT_EQ(Engine().VarDefO()->CoefCurbura, 0.5);
    EXPECT_EQ(Engine().VarNV()->Tip_NumeFisierSalvat, 1);
    EXPECT_EQ(S().MediuDeLucru_TipVedereIntExt, wsFromOutside);
    EXPECT_EQ(S().ConsumSiOferta_edtSeparCodCodCul, u"."_s);
    EXPECT_EQ(S().FormarePret_edtCodVarSupNeta, u"SupNeta"_s);
    EXPECT_EQ(S().FormatExportConsum_sedtPrecizieExpConsum, 3);
    EXPECT_EQ(S().FormatExportConsum_edtExportNameName, u"Name"_s);
    EXPECT_EQ(S().FormatExportConsum_edtExportPath, u"C:\\Export\\"_s);
    EXPECT_FALSE(Engine().VarDefO()->swDesenCuloareTermopan);
    EXPECT_FALSE(Catalog().ReadValBool(Diverse, u"cbxSchimbaAutomatSiCuloareAcc"_s));
    TKSClientDataSet accesorii;
    Engine().VarNV()->FccDateCache->OpenTable(accesorii, u"Accesorii.cds"_s);
    for (; !accesorii.Eof(); accesorii.Next())
        EXPECT_EQ(accesorii.FieldByName(u"SchimbAutoCuloare"_s).AsString(), u"X"_s);
}

TEST_F(Setari, WhatIsSavedComesBackAtTheNextStart) {
    S().ConsumSiOferta_TVA = 21.5;
    S().ConsumSiOferta_cbxNotInPrice = false; // read only
    S().MediuDeLucru_TipSortareCulori = TTipSortareCulori::Ordine;
    // Only the line end separates entries, the comma belongs to the text: the result is the two
    // entries A,B and C.
    S().MediuDeLucru_mmImparteCom_TipFereastra_Grupe.SetText(u"A,B\nC"_s);
    S().MediuDeLucru_AfisComWidth = 640;
    S().SetariDiverse_cbxDeseneazaDescFero = false;
    S().MediuDeLucru_cbxAfisareInSistemImperial = S().MediuDeLucru_cbxDesenDeschideriVarfSpreBalama = true;
    S().ConectareDate_cboxTelemetruLaser = u"DISTO D2"_s;
    // With this switch on, the list for offers is kept in the local database while the one for
    // orders stays in the local settings. The checks below make sure that neither is also written
    // to the other place.
    S().Rapoarte_cbxRetinePeServerListaDeRapoarteSalvateAutomatPtOferte = true;
    // The blanks around the name are gone when it comes back.
    S().Rapoarte_memoRapoarteSalvateAutoOferte = u" Oferta "_s;
    S().Rapoarte_memoRapoarteSalvateAutoComenzi = u"Lista"_s;
    S().SalveazaToateSetarile();
    // One inch is 25.4 mm. Checked before the restart too, because saving must already hand the
    // new unit to the reports.
    EXPECT_EQ(Engine().DefRapoarte()->DimToText(25.4, 1), u"1\""_s);
    // Saving the settings changes the catalogue in memory. Without this step the restart would
    // read the old archive.
    Engine().VarNV()->FccDateCache->ArhivaNV_SaveMemoryArchive();
    Reporneste();
    EXPECT_EQ(Engine().DefRapoarte()->DimToText(25.4, 1), u"1\""_s);
    EXPECT_TRUE(Engine().DefRapoarte()->swDesenDeschideriVarfSpreBalama);

    EXPECT_EQ(S().ConsumSiOferta_TVA, 21.5);
    // The change to false was not stored, as the setting is only read.
    EXPECT_TRUE(S().ConsumSiOferta_cbxNotInPrice);
    EXPECT_EQ(S().MediuDeLucru_TipSortareCulori, TTipSortareCulori::Ordine);
    EXPECT_THAT(S().MediuDeLucru_mmImparteCom_TipFereastra_Grupe.ToQStringList(), ElementsAre(u"A,B"_s, u"C"_s));
    EXPECT_EQ(S().MediuDeLucru_AfisComWidth, 640);
    // The key carries the container's name, Proba, in front. The default is true, so false can
    // come only from a stored value.
    EXPECT_FALSE(Locale().ReadValBool(Diverse, u"ProbacbxDeseneazaDescFero"_s, true));
    EXPECT_EQ(S().Rapoarte_memoRapoarteSalvateAutoOferte + S().Rapoarte_memoRapoarteSalvateAutoComenzi,
              u"OfertaLista"_s);
    EXPECT_EQ(Locale().ReadValStr(u"Rapoarte"_s, u"memoRapoarteSalvateAutoOferte"_s), QString());
    EXPECT_EQ(Engine().DateLoc()->FSetariDateLoc->ReadValStr(u"Rapoarte"_s, u"memoRapoarteSalvateAutoComenzi"_s),
              QString());
    // The saved name was enough to make the device's object at the start. Clearing the name
    // removes the object on the next saving of the local settings.
    ASSERT_NE(S().Telemetru(), nullptr);
    S().ConectareDate_cboxTelemetruLaser.clear();
    S().SalveazaSetariLocale();
    EXPECT_EQ(S().Telemetru(), nullptr);
}

// Each changes one setting of every store; both have read them before.
TEST_F(Setari, SavingWritesOnlyWhatWasChangedHere) {
    {
        // Started after the first engine has read its settings, so the first one still holds the
        // old values of what is changed here.
        const TTestEngine alta(Plant);
        TSetariNV& altele = *alta->SetariNV();
        altele.MediuDeLucru_AfisComWidth = 640;
        altele.StocOpti_NrBareImplicit = 7;
        altele.ConectareDate_TelemetruLaser_LuftMontaj = 12;
        altele.SalveazaSetariINI();
        altele.SalveazaSetariDateLoc();
        altele.SalveazaSetariLocale();
    }
    // Two rounds with different values, so that the second has something to save again.
    for (const int valoare : {410, 420}) { // the second time the others' values have been read
        S().MediuDeLucru_AfisComHeight = S().Drept_ZileDeLaUltimaSalvarePtComandaFerma = valoare;
        S().ListareOferta_SiglaImplicita = valoare;
        // Each call saves a whole store, including settings that the other program has changed
        // meanwhile. These must not be written back from the old values in memory.
        S().SalveazaSetariINI();
        S().SalveazaSetariDateLoc();
        S().SalveazaSetariLocale();
    }
    Reporneste();
    // The other program's values, one from each store, after the first engine has saved twice over
    // them.
    EXPECT_EQ(std::tuple(S().MediuDeLucru_AfisComWidth, S().StocOpti_NrBareImplicit,
                         S().ConectareDate_TelemetruLaser_LuftMontaj),
              std::tuple(640, 7, 12));
    EXPECT_EQ(std::tuple(S().MediuDeLucru_AfisComHeight, S().Drept_ZileDeLaUltimaSalvarePtComandaFerma,
                         S().ListareOferta_SiglaImplicita),
              std::tuple(420, 420, 420));
}

TEST_F(Setari, TheContainersSectionOfLocalINIWinsAndSavingNamesNoOtherDatabase) {
    const QTemporaryDir machine; // for the key that seals the password
    // Has to be set before the password is sealed, and the folder must last as long as the key in
    // it is needed.
    qputenv("NVTALVIK_MACHINE_SETTINGS", machine.path().toUtf8());
    const QString fisier = Plant.Root() + u"Local.INI"_s, sectiune = u"ConectareDateLocaleProba"_s;
    // The container's section has nothing but a user name. Host and server type must therefore
    // come from the general section.
    ScrieFisier(fisier, "[ConectareDateLocale]\nPerContainer=1\nHostName=general\nUserName=ana\nServerType=SQLServer\n["
                        "ConectareDateLocaleProba]\nUserName=ion\n");
    TDPAPI::EncryptStringToFile(u"veche"_s, Plant.Root() + u"Local.psw"_s);
    S().CitesteSetariINI();
    // Read as three parts: general from the common section, ion from the container's own, and
    // SQLServer in its full spelling, SQL Server.
    EXPECT_EQ(S().ConectareDateLocale_HostName + S().ConectareDateLocale_UserName + S().ConectareDateLocale_ServerType,
              u"generalionSQL Server"_s);
    S().SalveazaSetariINI();
    // Nothing was changed, so the container's section must not get a database name. Written there,
    // the name would be fixed for the container from then on.
    EXPECT_FALSE(TMemIniFile(fisier).ValueExists(sectiune, u"DataBase"_s));
    // The container has no password of its own yet and gets the general one.
    EXPECT_EQ(TDateLoc::ParolaServer(Plant.Root(), u"Proba"_s), u"veche"_s);

    S().ConectareDateLocale_DataBase = u"alta"_s;
    S().varParolaDL = u"noua"_s;
    S().SalveazaSetariINI();
    // After a real change the name and the password belong to the container, and the general
    // password stays as it was.
    EXPECT_EQ(TMemIniFile(fisier).ReadString(sectiune, u"DataBase"_s, {}), u"alta"_s);
    EXPECT_EQ(TDateLoc::ParolaServer(Plant.Root(), u"Proba"_s), u"noua"_s);
    EXPECT_EQ(TDateLoc::ParolaServer(Plant.Root(), {}), u"veche"_s);
}

TEST_F(Setari, SecretsAreStoredEncipheredAndSurviveAWrongPhrase) {
    // A phrase of its own for each secret, so that one can be spoiled later without the others.
    for (const QString& nume : {u"CheieHarti"_s, u"ParolaEMail"_s, u"CheieAsistentAI"_s})
        SetFrazaInstalare(nume, u"fraza "_s + nume);
    const QString email = u"SetariEMail"_s, parola = u"EMail_Password"_s, administrator = u"Administrator"_s,
                  cheie = u"cbxAIAssistantKey_S"_s;
    // As an older program left it, in plain text. Reading has to accept it, and the next saving
    // has to empty the plain key.
    Locale().WriteValStr(email, parola, u"în clar"_s);
    S().CitesteSetariLocale();
    EXPECT_TRUE(S().SetariEMail_SCerePLaTrimitere);
    S().FormarePret_edtCheieGoogleAPI_DistLivKm = u"harta"_s;
    S().Administrator_cbxAIAssistantService = u"S"_s;
    S().Administrator_cbxAIAssistantKey = u"cheia asistentului"_s;
    S().SalveazaToateSetarile();
    EXPECT_EQ(Locale().ReadValStr(email, parola), QString());
    EXPECT_FALSE(Catalog().ReadValStr(administrator, cheie).contains(u"cheia"_s));

    // With the wrong phrase the stored key cannot be read and comes out empty. Saving in this
    // state must not replace the stored text by the empty one, which is proved at the end, when
    // the right phrase brings the key back.
    SetFrazaInstalare(u"CheieAsistentAI"_s, u"gresita"_s);
    S().CitesteToateSetarile();
    EXPECT_EQ(S().Administrator_cbxAIAssistantKey, QString());
    S().SalveazaToateSetarile();
    SetFrazaInstalare(u"CheieAsistentAI"_s, u"fraza CheieAsistentAI"_s);
    S().CitesteToateSetarile();
    EXPECT_EQ(S().SetariEMail_EMail_Password, u"în clar"_s);
    EXPECT_EQ(S().FormarePret_edtCheieGoogleAPI_DistLivKm, u"harta"_s);

    // With the switch off, the key leaves the catalogue, but it must remain readable from its
    // other place.
    S().Administrator_cbxAIAssistantInBD = false;
    S().SalveazaSetariDate();
    EXPECT_EQ(Catalog().ReadValStr(administrator, cheie), QString());
    EXPECT_EQ(S().Read_Administrator_cbxAIAssistantKey(u"S"_s, false), u"cheia asistentului"_s);
}

TEST_F(Setari, SeriesSettingsFallBackAndMoveWithTheirSeries) {
    S().Write_BaghetaLa90(S60, true);
    // Nothing has been written for this setting itself, so it follows Write_BaghetaLa90. Its own
    // value, once written, wins.
    EXPECT_TRUE(S().Read_BaghetaLa90PrSup(S60));
    S().Write_BaghetaLa90PrSup(S60, false);
    EXPECT_FALSE(S().Read_BaghetaLa90PrSup(S60));
    // The general setting is false. The series without a value of its own follows it, and the
    // other keeps its true.
    Catalog().WriteValBool(Mediu, u"cbxPermiteDescExtDoarInToc"_s, false);
    S().Write_PermiteDescExtDoarInToc(S70, true);
    EXPECT_EQ(std::pair(S().Read_PermiteDescExtDoarInToc(S60), S().Read_PermiteDescExtDoarInToc(S70)),
              std::pair(false, true));

    const QString noua = u"Noua"_s;
    S().Write_cbxSetImpl_CuLinieVida(S60, false);
    // Renaming moves the settings of the series: the old name falls back to 0, the new one has the
    // 3.
    S().SchimbaDenumireSerieProfile(S60, noua);
    EXPECT_EQ(std::tuple(S().Read_CotaSudura(S60), S().Read_CotaSudura(noua), S().Read_CotaSudura(S70)),
              std::tuple(0.0, 3.0, 3.0));
    // The default given is true, so false shows that the stored value moved along.
    EXPECT_FALSE(Catalog().ReadValBool(u"cbxSetImpl_CuLinieVida"_s, noua, true));
    EXPECT_EQ(Catalog().ReadValStr(u"SubSerieImplicita"_s, noua), u"Standard"_s);
    // After the deletion the default, true, applies again to the same name.
    S().StergeDenumireSerieProfile(noua);
    EXPECT_TRUE(S().Read_cbxSetImpl_CuLinieVida(noua));

    // Without zones the lock holds everywhere. With zones it holds only where the current ones
    // share a letter with them: for AB, the zone CB is locked because of B, while C and no zone at
    // all are not.
    S().Write_BlocheazaEditareaFeroneriei(S70, true);
    EXPECT_TRUE(S().EditareaFeronerieiBlocata(S70));
    S().Write_BlocheazaEditareaFeroneriei_ZoneOf(S70, u" AB "_s);
    for (const auto& [zone, blocata] : {std::pair{u""_s, false}, {u"C"_s, false}, {u"CB"_s, true}}) {
        S().SetZoneOfertare(zone);
        EXPECT_EQ(S().EditareaFeronerieiBlocata(S70), blocata) << qPrintable(zone);
    }
}

// ---- Lists

TEST_F(Setari, TheListsHoldWhatTheCatalogueOffers) {
    // The text begins with a blank because the first entry of the list is empty.
    EXPECT_EQ(Liste().ListaUM.ToQStringList().join(u' '), u" buc ex functii g kg km m mc ml mp per script set tabel"_s);
    EXPECT_EQ(Liste().ListaTipProfile.Count(), 36);
    EXPECT_EQ(Liste().ListaTipProfile.ToQStringList().mid(1, 2), (QStringList{u"Accesoriu"_s, u"AdausToc"_s}));
    EXPECT_EQ(Liste().ListaDeschideri.Den[0], u"Oscilo-Batant Dreapta"_s);
    for (const TListaDeschideri* lista : {&Liste().ListaDeschideri, &Liste().ListaDeschideriStDrX})
        EXPECT_LT(std::max(lista->CodTradus.IndexOf({}), lista->Den.IndexOf({})), 0);
    EXPECT_THAT(Liste().ListaValute.ToQStringList(), ElementsAre(u"RON"_s, u"EUR"_s));
    // Here the euro stands at 5, the value that the exchange rate tests start from.
    EXPECT_THAT(Liste().ListaValoriValute, ElementsAre(1, 5));
    EXPECT_THAT(Liste().ListaDenSeriiProfileOfertareLite.ToQStringList(), ElementsAre(S60));
    EXPECT_THAT(Liste().ListaOptiuniSelFerestre(S60, u"Standard"_s).ToQStringList(), ElementsAre(u"Colt intarit"_s));
    EXPECT_EQ(Liste().ListaOptiuniSelFerestre(S60, u"Renov"_s).Count(), 2);
    // A dowel that the series offers is returned as it was written, small letter included. An
    // unknown one is replaced by D1, but for an unknown series the given name is kept.
    EXPECT_EQ(Liste().cdsMontajSerii_DibluriConform(S60, u"Cu montaj"_s, u"d2"_s), u"d2"_s);
    EXPECT_EQ(Liste().cdsMontajSerii_DibluriConform(S60, u"Cu montaj"_s, u"D9"_s), u"D1"_s);
    EXPECT_EQ(Liste().cdsMontajSerii_DibluriConform(u"Necunoscuta"_s, u"Cu montaj"_s, u"D9"_s), u"D9"_s);
}

TEST_F(Setari, ZonesAndPermittedSeriesNarrowTheLists) {
    // The table is changed behind the engine's back, so the restart below is needed before the
    // lists can show it.
    Plant.ChangeTable(u"SetariSeriiProfile.cds"_s, [this](TKSClientDataSet& tabel) {
        // Leaves only this function if it fails, not the test.
        ASSERT_TRUE(tabel.Locate(u"SerieProfile"_s, S70));
        tabel.Edit();
        tabel.FieldByName(u"ZoneOf"_s).SetAsString(u"BC"_s);
        tabel.Post();
    });
    Reporneste();
    // Asked anew each time, because the answer depends on the zones set at that moment.
    const auto montaj = [this] { return Liste().cdsMontajSerii_TipMontaj_ImplicitPtZonaOf(S60, u"Fara montaj"_s); };
    EXPECT_EQ(montaj(), u"Fara montaj"_s);
    S().SetZoneOfertare(u"A'"_s);
    // Each character of the zones gets a condition of its own. The quote is doubled, as SQL
    // requires within a text.
    EXPECT_EQ(S().FiltruZoneOfertare(), u"ZoneOf IS NULL OR ZoneOf='' OR ZoneOf LIKE '%A%' OR ZoneOf LIKE '%''%'"_s);
    // The other series belongs to B and C only. The full lists do not depend on the zone and still
    // have four entries together.
    EXPECT_THAT(Liste().ListaDenSeriiProfileOfertare.ToQStringList(), ElementsAre(S60));
    EXPECT_THAT(Liste().ListaSetAdausuriOfertare.ToQStringList(), ElementsAre(u"Standard"_s));
    EXPECT_EQ(Liste().ListaSetAdausuri.Count() + Liste().ListaDenSeriiProfile.Count(), 4);
    EXPECT_EQ(montaj(), u"Fara montaj"_s);

    Engine().VarNV()->SL_UserName_SeriiPermise = {S70};
    // The user's zone B admits the second series, and the list of permitted series takes the first
    // one away.
    S().SetZoneOfertareUser(u"B"_s);
    // Reading the settings again also reads the general zones, which must not push out those of
    // the user.
    S().CitesteSetariDate(); // the user's zones stay
    EXPECT_FALSE(S().ZoneOfertareOK(u"A"_s));
    EXPECT_THAT(Liste().ListaDenSeriiProfileOfertare.ToQStringList(), ElementsAre(S70));
    EXPECT_THAT(Liste().ListaSetAdausuriOfertare.ToQStringList(), ElementsAre(u"Standard"_s, u"Sud"_s));
    EXPECT_EQ(montaj(), u"Cu montaj"_s);
}

// ---- Exchange rates

class Cursuri : public Setari {
protected:
    // The base class has already started the engine when the address is written, so the address
    // has to be read later than at the start. The server runs by then, since members are made
    // before this body.
    Cursuri() { ScrieFisier(Plant.Root() + u"Local.INI"_s, "[CursBNR]\nURL=" + Server.Url().toUtf8()); }

    static QByteArray Zi(TDateTime data, const QByteArray& cursuri) {
        return "<Cube date=\"" + FormatDateTime(u"yyyy-mm-dd"_s, data).toUtf8() + "\">" + cursuri + "</Cube>";
    }
    // Each day tests something else: today has a rate for the base currency, which must be
    // ignored, yesterday quotes the euro for 100 units, 495.5 / 100 = 4.955, and the day before
    // has a dash in place of a number.
    QByteArray Feed() const {
        return "<DataSet><Body><Subject>x</Subject>" +
               Zi(Azi, "<Rate currency=\"EUR\">4.9712</Rate><Rate currency=\"RON\">2</Rate>") +
               Zi(Azi - 1, "<Rate currency=\"EUR\" multiplier=\"100\">495.5</Rate><Rate currency=\"USD\">4.5</Rate>") +
               Zi(Azi - 2, "<Rate currency=\"EUR\">-</Rate>") + "</Body></DataSet>";
    }
    TDataSet& Valute() const { return Engine().TabConsDeb()->cdsValutaEx; }
    // Moves the table to the currency's row. A currency that is not there gives -1, which no rate
    // can be.
    double Curs(const QString& valuta) const {
        return Valute().Locate(u"Denumire"_s, valuta) ? Valute().FieldByName(u"Valoare"_s).AsFloat() : -1;
    }

    // The order of these members matters: the feed is built from Azi, and the server answers with
    // Raspuns.
    const TDateTime Azi = TDateTime::Now().Date();
    const QString Euro = u"EUR"_s;
    QByteArray Raspuns = TTestHttpServer::Response("200 OK", Feed());
    // The answer is looked up at each request, so a test changes the feed by assigning Raspuns.
    TTestHttpServer Server{[this](const QByteArray&) { return Raspuns; }};
};

TEST_F(Cursuri, ADownloadTakesTheDayThatTheSettingNames) {
    // The feed is fetched in each case, but with pacNu the table keeps its 5.
    for (const auto& [ziua, curs] : {std::pair{pacNu, 5.0}, {pacZiPrecedenta, 4.955}, {pacUltimul, 4.9712}}) {
        S().MediuDeLucru_PreiaAutomatCurs = ziua;
        bool terminat = false;
        EXPECT_TRUE(S().DescarcaCursuriValutare([&] { terminat = true; }, true));
        // Checked straight after the call: the callback has to run before the method returns.
        EXPECT_TRUE(terminat);
        EXPECT_EQ(S().MediuDeLucru_MesajErrDescarcaBnr, QString());
        EXPECT_DOUBLE_EQ(Curs(Euro), curs);
    }
    // The feed says 2 for RON, but the base currency stays at 1.
    EXPECT_EQ(Curs(u"RON"_s), 1);
    EXPECT_FALSE(S().DescarcaCursuriValutare({}, false)); // today's rates are there
    // The three downloads of the loop; the call without force above asked nothing.
    EXPECT_EQ(Server.Requests().size(), 3);

    TStringList zile;
    S().MediuDeLucru_PreiaAutomatCurs = pacNu;
    EXPECT_EQ(S().CompleteazaListaDateCursuriValutare(&zile, true), Azi);
    // One entry more than the three days of the feed.
    EXPECT_EQ(zile.Count(), 4);
    // The day exists, so it counts as taken, although it has no usable rate for the euro.
    EXPECT_TRUE(S().PreiaCursuriValutare(Azi - 2, Valute()).Preluat);
    EXPECT_EQ(Curs(Euro), 4.9712); // a rate that is no number makes nothing free
    EXPECT_TRUE(S().PreiaCursuriValutare(Azi - 3, Valute()).Mesaj.startsWith(u"Nu există "_s));
}

TEST_F(Cursuri, RatesTakenAutomaticallyAreThereAfterARestart) {
    // The last argument forces the download. The method returns whether it asked the server, so
    // without force it has to answer false as long as today's feed is there.
    const auto preia = [](const TTestEngine& motor, TPreluareAutomataCurs ziua, bool descarca = true) {
        TSetariNV& setari = *motor->SetariNV();
        setari.MediuDeLucru_PreiaAutomatCurs = ziua;
        EXPECT_EQ(setari.DescarcaCursuriValutare({}, descarca), descarca);
        EXPECT_EQ(setari.MediuDeLucru_MesajErrDescarcaBnr, QString());
    };
    // Two programs on one archive: both can save their own changes to it, one after the other.
    const auto salveaza = [this](const TTestEngine& motor, int valoare) {
        motor->VarNV()->SetariDate->WriteValInt(Diverse, u"edtAdausLaBolte"_s, valoare);
        motor->VarNV()->SetariDate->SalveazaSetari();
        motor->VarNV()->FccDateCache->ArhivaNV_SaveMemoryArchive();
    };
    {
        const TTestEngine altul(Plant);
        preia(*Motor, pacZiPrecedenta);
        EXPECT_DOUBLE_EQ(Curs(Euro), 4.955);
        // The other program has opened the archive before the rates were taken and can still save
        // to it, so taking them must not get in its way.
        EXPECT_NO_THROW(salveaza(altul, 310));
    }
    Reporneste();
    {
        const TTestEngine altul(Plant);
        salveaza(altul, 320);
        // Nothing is downloaded after the restart. The rate comes from the feed that was saved
        // before.
        preia(*Motor, pacZiPrecedenta, false);
        EXPECT_DOUBLE_EQ(Curs(Euro), 4.955);
    }
    Reporneste();
    // The first engine has closed after the other one saved, and must not have put its older copy
    // of the archive over the 320.
    EXPECT_EQ(S().SetariDiverse_edtAdausLaBolte, 320);

    // Workstations that share the table; the second has read it before the first saves it.
    Valute().Close();
    TKSClientDataSet comun;
    Engine().VarNV()->FccDateCache->OpenTable(comun, u"Valuta.cds"_s);
    // Puts the table beside the archive as a file of its own, which the engines share from the
    // next start on.
    comun.SaveToFile(Plant.Root() + u"Valuta.cds"_s);
    Reporneste();
    // This engine lives only until the end of the statement, so its rates are saved and its files
    // closed before the next line.
    preia(TTestEngine(Plant), pacZiPrecedenta);
    preia(*Motor, pacUltimul);
    Reporneste();
    // The last one to save wins, although it had read the table before the other program changed
    // it.
    EXPECT_DOUBLE_EQ(Curs(Euro), 4.9712);
}

TEST_F(Cursuri, ARunningProgramTakesEachNewDayOfTheFeedOnce) {
    const auto preia = [](const TTestEngine& motor, bool descarca) {
        motor->SetariNV()->MediuDeLucru_PreiaAutomatCurs = pacUltimul;
        motor->SetariNV()->DescarcaCursuriValutare({}, descarca);
    };
    const auto feed = [](const QByteArray& zile) {
        return TTestHttpServer::Response("200 OK", "<DataSet><Body>" + zile + "</Body></DataSet>");
    };
    const QByteArray ieri = Zi(Azi - 1, "<Rate currency=\"EUR\">4.9</Rate>");
    Raspuns = feed(ieri);
    preia(*Motor, true);
    ASSERT_TRUE(Valute().Locate(u"Denumire"_s, Euro));
    Valute().Edit();
    // The day of the feed has already been used, so the next pass must leave the value entered by
    // hand alone.
    Valute().FieldByName(u"Valoare"_s).SetAsFloat(4.8); // by hand
    Valute().Post();
    preia(*Motor, false);
    EXPECT_EQ(Curs(Euro), 4.8);

    // A new day in the feed does replace the manual value. It is fetched by another engine, and
    // the running one finds it without a download of its own.
    Raspuns = feed(Zi(Azi, "<Rate currency=\"EUR\">4.95</Rate>") + ieri);
    preia(TTestEngine(Plant), true); // by another program
    preia(*Motor, false);
    EXPECT_EQ(Curs(Euro), 4.95);
    // Throws away the table in memory, so that the archive's euro at 5 returns. The day then has
    // to be applied again, although it was used before.
    Engine().VarNV()->FccDateCache->CloseWithoutSave(); // as when the catalogue is renewed
    ASSERT_TRUE(Engine().FunctiiDateP()->VerificaBazaDeDateDisponibila());
    Engine().TabConsDeb()->RedeschideTabele();
    EXPECT_EQ(Curs(Euro), 5);
    preia(*Motor, false);
    EXPECT_EQ(Curs(Euro), 4.95);
}

// Its archive keeps the euro at 5.
TEST_F(Cursuri, AfterARestartANewOrderHasTheRatesOfTheSavedFeedWhenTheyArePricedWith) {
    // First without and then with current rates in the calculation. A new order gets the archive's
    // 5 in the first case and the feed's 4.9712 in the second.
    for (const bool current : {false, true}) {
        S().MediuDeLucru_PreiaAutomatCurs = pacUltimul;
        S().ConsumSiOferta_cbxFolosesteCursValutarCurentLaCalcConsum = current;
        S().SalveazaSetariDate();
        // The setting has to be in the archive before the restart, which reads it from there.
        Engine().VarNV()->FccDateCache->ArhivaNV_SaveMemoryArchive();
        S().DescarcaCursuriValutare({}, true);
        Reporneste();
        const auto comanda = NewOrder(Engine());
        ASSERT_TRUE(comanda->FTabelValute->Locate(u"Denumire"_s, Euro));
        EXPECT_EQ(comanda->FTabelValute->FieldByName(u"Valoare"_s).AsFloat(), current ? 4.9712 : 5);
    }
    // One download in each round: the restarts and the new orders used the saved feed.
    EXPECT_EQ(Server.Requests().size(), 2);
}

TEST_F(Cursuri, AFailedDownloadKeepsTheLastFeedAndIsRecorded) {
    // A good feed first, so that there is something to keep when the following ones fail.
    S().DescarcaCursBNR({}, true);
    // Three ways to fail: a page that is no well-formed XML, XML without rates, and an error
    // status of the server.
    const std::pair<QByteArray, QString> esecuri[] = {
        {TTestHttpServer::Response("200 OK", "<html><br></html>"), u"nu conține XML"_s},
        {TTestHttpServer::Response("200 OK", "<DataSet><Body/></DataSet>"), u"nu conține cursuri valutare"_s},
        {TTestHttpServer::Response("500 Oops"), u"500 Oops"_s}};
    for (const auto& [raspuns, mesaj] : esecuri) {
        Raspuns = raspuns;
        // Removes the record of today's request, so that the check at the end can only find one
        // written by the failed attempt.
        Locale().DeleteVal(u"EditareValuta"_s, u"DataCereValutaZilnic"_s);
        // True means that the server was asked, not that rates arrived. The failure is found in
        // the message.
        EXPECT_TRUE(S().DescarcaCursBNR({}, true));
        EXPECT_TRUE(S().MediuDeLucru_MesajErrDescarcaBnr.contains(mesaj))
            << qPrintable(S().MediuDeLucru_MesajErrDescarcaBnr);
        // The date is still that of the good feed.
        EXPECT_EQ(S().UltimulCursBNR(), Azi);
        EXPECT_GE(Locale().ReadValFloat(u"EditareValuta"_s, u"DataCereValutaZilnic"_s), Azi.ToDouble());
    }
}

TEST_F(Cursuri, AnotherBaseCurrencyAsksNothing) {
    ASSERT_TRUE(Valute().Locate(u"Denumire"_s, u"RON"_s));
    // The handler is taken off so that the new value is stored without any reaction to it.
    Valute().FieldByName(u"Valoare"_s).OnChange = {};
    Valute().Edit();
    // RON is no longer at 1, so the feed's rates, which are given in RON, do not suit the table.
    // Even a forced call must then return false and send no request.
    Valute().FieldByName(u"Valoare"_s).SetAsFloat(0.2);
    Valute().Post();
    EXPECT_FALSE(S().DescarcaCursuriValutare({}, true));
    EXPECT_THAT(Server.Requests(), IsEmpty());
}

} // namespace
