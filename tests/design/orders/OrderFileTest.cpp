// Saving and opening orders: the envelope, the switches, the kinds of opening, and the files of older programs.
#include "KSComponents/data/FunctiiCDS.h"
#include "KSComponents/system/ProgressBar.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/model/accessories/ProfileSupPeLaturi.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/Sprosuri.h"
#include "tests/design/orders/OrderFixture.h"

#include <QDir>
#include <QFile>
#include <QRegularExpression>
#include <QScopeGuard>
#include <csignal>
#include <sys/resource.h>

namespace {

using OrderFile = TOrderFixture;

const QString Window1 = u"FFerestreUsi/FFerestreUsi_0/"_s, Window2 = u"FFerestreUsi/FFerestreUsi_1/"_s;
const QString FirstSideProfile = u"FOchiuri/FOchiuri_0/FFormaNereg/Laturi/FLatura_0/FProfil"_s;

// Adds a line for every attribute and element in which the two differ.
void Compare(const TNVXMLNode& a, const TNVXMLNode& b, const QString& parent, QStringList& differences) {
    const QString path = parent + u'/' + a.Name();
    // Stops at a difference in structure. The loops below pair children by index, so going on
    // could read past the end of b or compare elements that do not belong together.
    if (a.Name() != b.Name() || a.AttributesCount() != b.AttributesCount() || a.NodesCount() != b.NodesCount()) {
        differences << path;
        return;
    }
    // Attributes are looked up in b by name, so their order does not matter. DataModificare may
    // differ between two saves and is passed over. The wording of these lines matters too, because
    // the pattern byRule is matched against them.
    for (int i = 0; i < a.AttributesCount(); ++i)
        if (const QString& name = a.AttributeName(i);
            a.AttributeValue(i) != b.GetAttribute(name) && name != u"DataModificare")
            differences << u"%1 %2: %3 / %4"_s.arg(path, name, a.AttributeValue(i).left(30),
                                                   b.GetAttribute(name).left(30));
    for (int i = 0; i < a.NodesCount(); ++i) Compare(*a.GetNode(i), *b.GetNode(i), path, differences);
}

// Saves an order, then opens and saves it twice more. The second and third documents must be
// equal, because the first opening has settled what it derives; between the first and second,
// three known differences are tolerated. The parameter firstBytes tells which envelope is
// expected.
void ExpectSaveOpenSaveGivesEqualDocuments(TNVEngine& engine, const QByteArray& firstBytes) {
    const auto order = NewFullOrder(engine);
    AddDoor(*order);
    AddTransomOverSash(*order);
    // Settles what opening derives anew.
    engine.FunctiiNV()->GenereazaCodUnicElement(*order, true);
    order->FCodUnicElementLiber = engine.FunctiiNV()->CodUnicElement_CFU_Liber(*order).CodLiber;
    order->SeteazaApartineDeLaAccesorii();
    order->FCodUnic = 201;
    order->Panouri(0)->TotalWidth(); // stretches its outline
    // Needs the outline that TotalWidth has just stretched; the other way round the inner points
    // would belong to the old outline.
    order->Panouri(0)->FFormaNereg->CalculeazaPuncteInterioare();
    // The flags are cleared after the changes above, which may set them; savedAgain expects an
    // opened order to have neither.
    order->SetswReConsum(false);
    order->SetswModificat(false);
    const QByteArray first = order->Salveaza();
    EXPECT_EQ(first.left(2), firstBytes);

    const auto savedAgain = [&](const QByteArray& file) {
        TComandaCFU opened(&engine);
        EXPECT_TRUE(opened.Deschide(file).Ok);
        EXPECT_FALSE(opened.swModificat() || opened.swReConsum() || opened.IsReadOnly());
        return opened.Salveaza();
    };
    const auto differences = [&](const QByteArray& a, const QByteArray& b) {
        QStringList lines;
        Compare(*DocumentOf(a, engine).GetRoot(), *DocumentOf(b, engine).GetRoot(), {}, lines);
        return lines;
    };
    const QByteArray second = savedAgain(first);
    EXPECT_EQ(differences(second, savedAgain(second)).join(u'\n').toStdString(), "");

    // A new order differs in what the reader sets by rule: the offer number comes from the database, an opening without a
    // hardware colour takes the window's, and a bar has no corner joints.
    const QRegularExpression byRule(
        u"NrOfertaClient: 1 / 0$|FCuloareFeronerieAleasa:  / Alb$|IDUnicImbinare(St|Dr):  / -$"_s);
    // The first document is still as the new order wrote it. An empty hardware colour, for
    // example, gives a line ending in "FCuloareFeronerieAleasa:  / Alb", with two spaces where the
    // first value is missing, and the $ in the pattern makes sure that nothing follows.
    QStringList others = differences(first, second);
    others.removeIf([&](const QString& line) { return line.contains(byRule); });
    EXPECT_EQ(others.join(u'\n').toStdString(), "");
}

TEST_F(OrderFile, SaveOpenSaveGivesEqualDocumentsEnciphered) { ExpectSaveOpenSaveGivesEqualDocuments(engine, ".+"); }

TEST_F(OrderFile, SaveOpenSaveGivesEqualDocumentsPlain) {
    const TTestEngine plain;
    // The decoded password is not used here; the call is made for the state it leaves in the
    // engine, under which orders are saved without encipherment.
    plain->FunctiiNV()->DecripteazaParolaCFU(plain->FunctiiNV()->CripteazaParolaCFU(u"abcd"_s), 1);
    ExpectSaveOpenSaveGivesEqualDocuments(*plain, "PK");

    // The export password stays out of a plain file, and another installation's file does not open.
    EXPECT_EQ(Element(DocumentOf(NewOrder(*plain)->Salveaza(), *plain)).GetAttribute(u"FExCFU"_s), u""_s);
    EXPECT_EQ(Element(DocumentOf(order->Salveaza(), engine)).GetAttribute(u"FExCFU"_s), u"proba-export"_s);
    plain->FunctiiNV()->DecripteazaParolaCFU(plain->FunctiiNV()->CripteazaParolaCFU(u"alta parola"_s), 1);
    const QByteArray foreign = NewOrder(*plain)->Salveaza();
    EXPECT_TRUE(TComandaCFU(plain.get()).Deschide(foreign).Ok);
    EXPECT_EQ(Open(foreign).MesajEroare, u"Fișier incompatibil sau versiune necunoscută!"_s);
}

TEST_F(OrderFile, AnOpenedOrderHasItsValuesAndItsTree) {
    ASSERT_TRUE(Open(NewFullOrder(engine)->Salveaza(), {.TipVerificare = tvcCompletStrict}).Ok);
    // XML readers turn raw line breaks and tabs in attribute values into spaces, and quotes, & and
    // < would end or spoil the value. Each has to be escaped on saving for this text to come back.
    EXPECT_EQ(order->Introducere(), u"Stimate \"client\",\r\n\tvă oferim & <livrăm>"_s);
    EXPECT_EQ(order->Discount(), 2.5);
    EXPECT_EQ(order->DateOferta().ValoareCampSup(u"Șofer"_s), u"Ion"_s);
    EXPECT_EQ(order->FGeamOpti, (std::vector<QByteArray>{"\x01\xFF", ""}));
    EXPECT_EQ(Column(*order->FConsum, u"Pozitie"_s), u"1 2 3"_s);

    const TAccesoriu& shutter = order->FAccesorii->FAccesorii.at(0);
    EXPECT_EQ(shutter.ScriptParam(u"Pas"_s), QVariant(50));
    EXPECT_EQ(shutter.CacheDesen.OutScriptCache.at(0).Params, (QVariantList{0, 0.1, u"a\r\nb"_s}));
    EXPECT_EQ(shutter.CacheDesen.OutOffsetX, QVariant(12.5));
    EXPECT_FALSE(shutter.CacheDesen.OutOffsetY.isValid());
    EXPECT_EQ(shutter.CacheDescriere.OutDescription(u"Romana"_s), u"Rulou <ș>"_s);

    TFereastraUsa& arched = *order->FereastraUsaDupaPozitie(2);
    // Pointers cannot be stored in a file, so opening has to link each object to its new parent:
    // window to order, opening to opening, frame to opening, and a panel's window to the panel.
    EXPECT_EQ(arched.ParinteComanda(), order.get());
    EXPECT_NEAR(arched.TotalHeight(), 1630, 0.01);
    const TOchi& left = *arched.OchiRadacina()->GetOchiuri(0);
    EXPECT_EQ(left.FParinteOchi, arched.OchiRadacina());
    EXPECT_EQ(left.FRama->FParinteOchi, &left);
    EXPECT_EQ(left.FRama->FOchi->FParinteRama, left.FRama.get());
    EXPECT_GT(left.FcdsSetFer->RecordCount(), 0);
    EXPECT_EQ(arched.OchiRadacina()->GetOchiuri(1)->FSprosuri->Count(), 1);
    EXPECT_EQ(order->FereastraUsaDupaPozitie(3002)->FParintePanou, order->PanouDupaPozitie(3));
}

TEST_F(OrderFile, TheDocumentHasTheNamesThatOtherProgramsRead) {
    const TNVXMLDocument document = FullDocument();
    const QString root = Window1 + u"FOchiuri/FOchiuri_0"_s;
    // Saving and opening with the same program would not notice a renamed attribute, since writer
    // and reader would change together. Pinning path, name and text here does; the texts also fix
    // the notation, such as the point in 2.5 and 01FF for bytes.
    const std::tuple<QString, QString, QString> cases[] = {
        {{}, u"Ver"_s, u"NV  17.1.79"_s},
        {{}, u"FDiscount"_s, u"2.5"_s},
        {{}, u"FClientNume"_s, u"Popescu"_s},
        {u"FDateOferta"_s, u"CampSup0Denumire"_s, u"Șofer"_s},
        {u"FDateOferta"_s, u"DistLiv.Km"_s, u"0"_s},
        {u"FGeamOpti"_s, u"0"_s, u"01FF"_s},
        {Window1, u"FTipImbColtDorita"_s, u"-1"_s},
        {Window1, u"FPretTamplarieFixat"_s, {}},
        {root, u"FParinteOchi.FNrOchi"_s, u"-1"_s},
        {root + u"/FOchiuri"_s, u"Length"_s, u"2"_s},
        {Window1 + FirstSideProfile, u"C_Total"_s, u"64"_s},
        {Window2 + u"FOchiuri/FOchiuri_0/FFormaNereg/Laturi/FLatura_2/FProfileSupLatura/FProfile1"_s, u"Vizibil"_s,
         u"1"_s},
        {u"FPanouri/FPanouri_0/FProfileLegatura/_0"_s, u"FPozitie"_s, u"1"_s},
        {u"FAccesorii/FAccesorii_0/ScriptParams/Item_1"_s, u"Type"_s, u"bool"_s},
        {u"FAccesorii/FAccesorii_0/FormarePret/FVariabileAdausuri_0"_s, u"Val"_s, u"10"_s},
    };
    for (const auto& [path, name, value] : cases) {
        // FPretTamplarieFixat is expected to be empty, so its value alone would not show that the
        // attribute is there.
        EXPECT_TRUE(Element(document, path).HasAttribute(name)) << qPrintable(name);
        EXPECT_EQ(Element(document, path).GetAttribute(name), value) << qPrintable(name);
    }
}

TEST_F(OrderFile, SwitchesChangeTheFileAndNotTheOrder) {
    const auto saved = NewFullOrder(engine);
    const QByteArray file =
        saved->Salveaza({.swStergeDateClient = true, .swStergePreturi = true, .swSeSalveazaCopie = true});
    EXPECT_EQ(Column(*saved->FConsum, u"Pret"_s), u"40.5 40.5 40.5"_s);
    EXPECT_EQ(saved->DateOferta().StradaLivrare, u"Lungă 1"_s);

    const QString text = DocumentOf(file, engine).SaveToString();
    // The whole text is searched, so a value left in an unexpected attribute is found as well. The
    // number is sought with its quotes, because its digits alone could turn up inside a longer
    // one.
    for (const QString& secret : {u"Popescu"_s, u"\"0700\""_s, u"Lungă"_s, u"Nord"_s})
        EXPECT_FALSE(text.contains(secret)) << qPrintable(secret);
    ASSERT_TRUE(Open(file).Ok);
    EXPECT_EQ(order->FisierComanda(), u"A12 (7)"_s);
    EXPECT_EQ(order->DateClient().Nume1, u"A12 (7)"_s);
    EXPECT_EQ(order->DateOferta().CodUnicOfertaAnterior, 101);
    // Prices are replaced by 1 and not by 0: the rows go from 40.5 to 1 and the variable from 10
    // to 1. PretLocal keeps its 17.25.
    EXPECT_EQ(Column(*order->FConsum, u"Pret"_s), u"1 1 1"_s);
    EXPECT_EQ(order->FAccesorii->FAccesorii[0].VariabileAdausuri[0].Val, 1);
    EXPECT_EQ(order->FAccesorii->FAccesorii[0].PretLocal, 17.25);
}

TEST_F(OrderFile, OldConsumptionIsNotSaved) {
    const auto saved = NewFullOrder(engine);
    // Marks the object at position 2 as due for calculation, so its rows are out of date. The file
    // then holds rows for 1 and 3 alone, and the opened order has to know that some are missing.
    saved->ObiectDupaPozitie(2)->SetswReConsum(true);
    ASSERT_TRUE(Open(saved->Salveaza()).Ok);
    EXPECT_EQ(Column(*order->FConsum, u"Pozitie"_s), u"1 3"_s);
    EXPECT_TRUE(order->swReConsumNecesarInConsum());
}

// Or they would be free in a copy.
TEST_F(OrderFile, AccessoriesOfTheOrderThatWereNotCalculatedAreStillDue) {
    for (const bool due : {true, false}) {
        const auto saved = NewFullOrder(engine);
        saved->SetswReConsum(false);
        saved->FAccesorii->SetswReConsum(due);
        ASSERT_TRUE(Open(saved->Salveaza()).Ok);
        EXPECT_EQ(order->FAccesorii->swReConsum(), due);
    }
}

TEST_F(OrderFile, KindsOfOpeningReadWhatTheyNeed) {
    const auto saved = NewFullOrder(engine);
    saved->SetFormePredefCaMacheta(true);
    saved->FCodUnic = 5;
    const QByteArray file = saved->Salveaza();
    // Reads order when called, so it looks at the result of the latest Open. Where hardware was
    // skipped the pointer is null; there is not even an empty table.
    const auto hasHardware = [&] { return bool(order->FerestreUsi(0)->GetRame(1)->FParinteOchi->FcdsSetFer); };

    ASSERT_TRUE(Open(file, {.TipDeschidereCFU = tdcfuDoarConsum}).Ok);
    EXPECT_EQ(std::tuple(order->NrPozitii(), order->FConsum->RecordCount(), order->FCodUnic), std::tuple(0, 3, 5));
    ASSERT_TRUE(Open(file, {.TipDeschidereCFU = tdcfuPtPreview}).Ok);
    EXPECT_TRUE(order->FConsum->IsEmpty() && order->FTabelValute->IsEmpty() && hasHardware());
    ASSERT_TRUE(Open(file, {.TipDeschidereCFU = tdcfuFormePredef}).Ok);
    EXPECT_FALSE(hasHardware());

    const TDateTime year = TDateTime::FromDate(2021, 1, 1);
    // Values passed in win over those in the file: code 9 replaces the stored 5. Just the last
    // extension is cut from the name, so Alt.nume.cfu gives Alt.nume, and the backslashes must
    // count as separators.
    ASSERT_TRUE(Open(file, {.Fisier = u"C:\\Oferte\\Alt.nume.cfu"_s, .DataTabelO = year, .CodUnicComanda = 9}).Ok);
    EXPECT_EQ(std::tuple(order->DoarFisierComanda(), order->FDataTabelOferta, order->FCodUnic),
              std::tuple(u"Alt.nume"_s, year, 9));
    EXPECT_EQ(Column(*order->FTabelValute, u"Denumire"_s), u"RON EUR"_s);
}

TEST_F(OrderFile, FilesOfNewerProgramsAreRefusedOrReadOnly) {
    const TNVXMLDocument document = DocumentOf(order->Salveaza(), engine);
    // With 17.1.95 in Ver, against the 17.1.79 that this program writes, the file still opens, but
    // read-only. With 17.2.0 in Ver_Nilvo it is refused, and the order still records the reason in
    // FswSalvatCuVersiuneMaiNoua.
    Element(document).SetAttribute(u"Ver"_s, u"NV  17.1.95"_s);
    TRezultatDeschidere result = Open(FileOf(document));
    EXPECT_TRUE(result.Ok && result.MesajEroare.contains(u"doar pentru citire"_s));
    EXPECT_EQ(order->MotivReadOnly(), mroVersiuneMaiNoua);

    Element(document).SetAttribute(u"Ver_Nilvo"_s, u"17.2.0"_s);
    result = Open(FileOf(document));
    EXPECT_TRUE(!result.Ok && result.MesajEroare.contains(u"incompatibil cu versiunea"_s) &&
                order->FswSalvatCuVersiuneMaiNoua);
}

TEST_F(OrderFile, AMissingSeriesFailsAWindowOnlyUnderVerificationAndAPanelAlways) {
    const TNVXMLDocument document = FullDocument();
    Element(document, Window1).SetAttribute(u"FSerieProfile"_s, u"Sigma 58"_s); // the former name of Sigma 60
    Element(document, Window2).SetAttribute(u"FSerieProfile"_s, u"Lipsa"_s);
    ASSERT_TRUE(Open(FileOf(document)).Ok);
    EXPECT_EQ(order->FerestreUsi(0)->FSerieProfile, u"Sigma 60"_s);
    const QString refusal =
        u"Nu Există seria de profile Lipsa\r\nFișierul nu poate fi deschis!\r\nFereastraUsaRead(1)"_s;
    EXPECT_EQ(Open(FileOf(document), {.TipVerificare = tvcComplet}).MesajEroare, refusal);
    // When the order lacks the same series as the window, it is named once. Lip is the start of
    // Lipsa, so a search for its message within the longer one would wrongly take it as already
    // reported; both must appear.
    for (const auto& [series, before] :
         {std::pair(u"Lipsa"_s, u""_s), {u"Lip"_s, u"Nu Există seria de profile Lip\r\n"_s}}) {
        Element(document).SetAttribute(u"FSerieProfile"_s, series); // the order's own is gone too
        EXPECT_EQ(Open(FileOf(document), {.TipVerificare = tvcComplet}).MesajEroare, before + refusal);
    }
    Element(document).SetAttribute(u"FSerieProfile"_s, u"Sigma 60"_s);

    Element(document, u"FPanouri/FPanouri_0"_s).SetAttribute(u"FSerieProfile"_s, u"Alta"_s);
    const TRezultatDeschidere result = Open(FileOf(document));
    EXPECT_FALSE(result.Ok);
    EXPECT_EQ(result.MesajEroare,
              u"\r\nNu Există seria de profile Alta\r\nFișierul nu poate fi deschis!\r\nPanouRead(0)"_s);
}

TEST_F(OrderFile, AnOrderWhoseOwnSeriesIsGoneSaysSoAndTakesAnother) {
    order = NewOrder(engine);
    const TNVXMLDocument document = DocumentOf(order->Salveaza(), engine);
    Element(document).SetAttribute(u"FSerieProfile"_s, u"Lipsa"_s);
    const TRezultatDeschidere result = Open(FileOf(document));
    EXPECT_TRUE(result.Ok);
    EXPECT_EQ(result.MesajEroare, u"Nu Există seria de profile Lipsa"_s);
    EXPECT_EQ(order->FSerieProfile, u"Sigma 60"_s);
    // Empties the log so that it holds just what the next call writes: opened this way, the file
    // gives its message to the log, once.
    engine.Log.clear();
    EXPECT_TRUE(engine.FunctiiNV()->DeschideFisierDinStream(FileOf(document), {}, tlNu, nullptr));
    EXPECT_EQ(engine.Log, QStringList{u"Nu Există seria de profile Lipsa"_s});

    order->FSerieProfile.clear();
    EXPECT_TRUE(order->VerificaComandaOK(tvcFaraMesajeFaraStergere));
}

TEST_F(OrderFile, AccessoriesAndGlazingBarsOfOlderProgramsAreConverted) {
    const TNVXMLDocument document = FullDocument();
    TNVXMLNode& stored = Element(document, u"FAccesorii/FAccesorii_0"_s);
    // Old and present attributes get different values, so the result shows which one was read: ALT
    // from CodInitial or RUL from CodFormarePret, and for the bars 400 from Cota or the value from
    // CotaT.
    stored.SetAttribute(u"CodInitial"_s, u"ALT"_s);
    stored.SetAttribute(u"CodFormarePret"_s, u"RUL"_s);
    stored.SetAttribute(u"Sursa"_s, u"1"_s);
    for (TNVXMLNode* element : AllElements(*document.GetRoot()))
        if (element->HasAttribute(u"CotaT"_s)) element->SetAttribute(u"Cota"_s, u"400"_s);
    // Opens the same document as if the given version had written it. The returned reference lies
    // inside order and is good until the next call, which fills order anew, so it has to be used
    // at once.
    const auto open = [&](const QString& version, const QString& unit) -> const TAccesoriu& {
        Element(document).SetAttribute(u"Ver_Nilvo"_s, version);
        stored.SetAttribute(u"UM"_s, unit);
        EXPECT_TRUE(Open(FileOf(document)).Ok);
        return order->FAccesorii->FAccesorii.at(0);
    };
    const auto bar = [&] { return order->FerestreUsi(1)->OchiRadacina()->GetOchiuri(1)->FSprosuri->FItem.at(0).CotaT; };

    EXPECT_EQ(open(u"14.0.0"_s, u"buc"_s).PretDinAdausuri(), 10);
    EXPECT_EQ(open(u"13.9.0"_s, u"buc"_s).PretDinAdausuri(), 25);
    EXPECT_FALSE(order->FerestreUsi(0)->swReConsum());
    open(u"13.9.0"_s, u"ml"_s);
    EXPECT_TRUE(order->FerestreUsi(0)->swReConsum());
    // The limit lies exactly between these two versions: 12.0.109 gives X 0, while 12.0.108 is
    // converted and gets 2500.
    EXPECT_EQ(open(u"12.0.109"_s, u"ML"_s).X, 0);
    EXPECT_EQ(open(u"12.0.108"_s, u"ML"_s).X, 2500);
    EXPECT_EQ(open(u"12.0.37"_s, u"buc"_s).CodInitial, u"ALT"_s);
    EXPECT_NE(bar(), 400);
    EXPECT_EQ(open(u"11.0.36"_s, u"buc"_s).CodInitial, u"RUL"_s);
    EXPECT_EQ(bar(), 400);
}

TEST_F(OrderFile, ProfilesAndColoursOfVersion10AreReadFromTheirOwnersAttributes) {
    AddFixedWindow(*order);
    const TNVXMLDocument document = DocumentOf(order->Salveaza(), engine);
    Element(document).SetAttribute(u"Ver_Nilvo"_s, u"10.0.5"_s);
    Element(document).SetAttribute(u"FFunctiiFerSel.Text"_s, u"Cleme\r\n"_s);
    Element(document, Window1).SetAttribute(u"FCuloare"_s, u"Maro"_s);
    Element(document, Window1 + u"FOchiuri/FOchiuri_0"_s).SetAttribute(u"FTermopan"_s, u"28 Clar"_s);
    TNVXMLNode& side = Element(document, Window1 + u"FOchiuri/FOchiuri_0/FFormaNereg/Laturi/FLatura_0"_s);
    // Removes the profile in its present form; left in place, it could supply the values and hide
    // that the old attributes are not read.
    side.DeleteNode(0);
    TNVXMLNode& stored = *side.AddChild(u"FProfil"_s);
    for (
        const QString& pair :
        u"TipProfil=Toc C_Total=64 C_Geam=48 C_Bandou=60.5 CategorieCuloare=Color PermiteCulAplExt=1 CotaImbSt=3 CodUnicElement=1000001"_s
            .split(u' '))
        stored.SetAttribute(pair.section(u'=', 0, 0), pair.section(u'=', 1));

    ASSERT_TRUE(Open(FileOf(document)).Ok);
    const TFereastraUsa& window = *order->FerestreUsi(0);
    const TProfil& profile = window.FFormaNereg->FLatura->FProfil;
    EXPECT_EQ(order->FOptiuniSel.Text(), u"Cleme\r\n"_s);
    EXPECT_EQ(window.FCuloare, TCuloareSimplu(u"Maro"_s));
    EXPECT_EQ(window.OchiRadacina()->FTermopan.Denumire, u"28 Clar"_s);
    EXPECT_EQ(std::tuple(profile.TipProfilConsDeb, profile.CulBaza.CategoriePret), std::tuple(u"Toc"_s, u"Color"_s));
    // One old attribute can feed several present ones: C_Bandou 60.5 fills both C_Bandou2 and
    // C_InactivStulp, while C_Geam 48 goes to C_GeamBaza and CotaImbSt 3 to CotaImbStDesen.
    EXPECT_EQ(std::tuple(profile.C_GeamBaza, profile.C_Bandou2, profile.C_InactivStulp, profile.CotaImbStDesen),
              std::tuple(48, 60.5, 60.5, 3));
    EXPECT_TRUE(profile.PermiteCulAplExtCaProfil && profile.CodUnicElement == 0);
}

TEST_F(OrderFile, TablesOfOlderLayoutsAreCompleted) {
    // Builds a one-row table with just the columns given and returns it in the form of the CDSData
    // attributes. The columns must be defined before CreateDataSet, which builds the table from
    // them.
    const auto oldTable = [](const TPerechi& row) {
        TKSClientDataSet table;
        for (const auto& [field, value] : row) table.FieldDefs().Add(field, ftWideString, 20);
        table.CreateDataSet();
        AddRow(table, row);
        return CDSInHex(&table, true);
    };
    AddTransomOverSash(*order);
    const TNVXMLDocument document = DocumentOf(order->Salveaza(), engine);
    Element(document).SetAttribute(u"Ver_Nilvo"_s, u"11.0.200"_s);
    Element(document).SetAttribute(u"FConsum.CDSData"_s,
                                   oldTable({{u"Cod_Mag"_s, u"T60"_s}, {u"Cantitate"_s, 4}, {u"Valuta"_s, u"EUR"_s}}));
    Element(document).SetAttribute(u"FConsumElement.CDSData"_s, oldTable({{u"Cod_Mag"_s, u"T60"_s}}));
    for (TNVXMLNode* element : AllElements(*document.GetRoot()))
        if (!element->GetAttribute(u"FcdsSetFer.CDSData"_s).isEmpty())
            element->SetAttribute(u"FcdsSetFer.CDSData"_s, oldTable({{u"Cod"_s, u"BLK"_s},
                                                                     {u"Cantitate"_s, 2},
                                                                     {u"CantitateInit"_s, 5},
                                                                     {u"Referinta"_s, u"Echidistant"_s},
                                                                     {u"CotaOpusa"_s, {}}}));

    ASSERT_TRUE(
        Open(FileOf(document), {.TipDeschidereCFU = tdcfuPtPreview}).Ok); // such old files are always read whole
    // Columns that the old table lacks are filled from those it has: CantitateInit from Cantitate,
    // Cod_Mag_Initial2 from Cod_Mag.
    EXPECT_EQ(Column(*order->FConsum, u"CantitateInit"_s), u"4"_s);
    EXPECT_EQ(Column(*order->FConsum, u"Cod_Mag_Initial2"_s), u"T60"_s);
    EXPECT_EQ(Column(*order->FConsumElement, u"Valuta"_s), u"EUR"_s);
    const TOchi& opening = *order->FerestreUsi(0)->GetRame(1)->FParinteOchi;
    // One row of quantity 2 with Echidistant becomes two rows of quantity 1, placed at 100/3 =
    // 33.3 and 200/3 = 66.7 percent. In FcdsSetFerOrig each of the two rows has the 5 from
    // CantitateInit.
    EXPECT_EQ(Column(*opening.FcdsSetFer, u"CotaProcent"_s), u"33.3 66.7"_s);
    EXPECT_EQ(Column(*opening.FcdsSetFer, u"Cantitate"_s), u"1 1"_s);
    EXPECT_EQ(Column(*opening.FcdsSetFerOrig, u"Cantitate"_s), u"5 5"_s);
}

TEST_F(OrderFile, AFailedSaveLeavesTheOldFileAsItWas) {
    const QTemporaryDir folder;
    const QString path = folder.filePath(u"Copie.cfu"_s);
    const auto content = [&] {
        QFile file(path);
        return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
    };
    order->SalveazaCopie(path);
    const QByteArray old = content();
    order = NewFullOrder(engine);
    { // the disk fills up halfway
        rlimit limit{};
        getrlimit(RLIMIT_FSIZE, &limit);
        // The old limit is copied here, before it is lowered below; a later copy would restore the
        // 1000. SIGXFSZ has to be ignored because by default it ends the process instead of
        // letting the write fail.
        const auto restore = qScopeGuard([limit, handler = std::signal(SIGXFSZ, SIG_IGN)] {
            setrlimit(RLIMIT_FSIZE, &limit);
            std::signal(SIGXFSZ, handler);
        });
        // Lowers the soft limit alone, since a process without privileges could not raise the hard
        // one again. The limit holds for each file the process writes, hence the short block.
        limit.rlim_cur = 1000;
        setrlimit(RLIMIT_FSIZE, &limit);
        EXPECT_THROW(order->SalveazaCopie(path), EDoNotSendException);
    }
    // Breaks off the save by throwing from the progress report, a different way out from the
    // failed write above.
    struct : IGenericProgressBar {
        void StepItPB() override { throw Exception(u"after the first position"_s); }
    } failing;
    EXPECT_THROW(order->SalveazaCopie(path, &failing), Exception);

    EXPECT_EQ(QDir(folder.path()).entryList(QDir::Files), QStringList{u"Copie.cfu"_s});
    EXPECT_TRUE(content() == old);
    EXPECT_TRUE(Open(old).Ok);
}

} // namespace
