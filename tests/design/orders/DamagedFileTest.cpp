// Order files come from outside. One that is cut short, damaged or hostile ends in one clear error.
#include "KSComponents/files/ArhivaZip.h"
#include "design/model/VariabileDefOchiuri.h"
#include "tests/design/orders/OrderFixture.h"

#include <QSet>

namespace {

using DamagedFile = TOrderFixture;

// Both paths end in a slash so that a child's name can be appended directly.
const QString Window = u"FFerestreUsi/FFerestreUsi_0/"_s, Root = Window + u"FOchiuri/FOchiuri_0/"_s;

// Two outcomes are kept apart here: input that is not recognised as an order gives a result with
// Ok false and a message, while a recognised order with damage throws EFisierComandaDeteriorat.
TEST_F(DamagedFile, WhatIsNoOrderIsRefused) {
    EXPECT_FALSE(Open("P").Ok);
    const QByteArray file = order->Salveaza(), document = DocumentOf(file, engine).SaveToString().toUtf8();
    // The second sample holds a good document, but packed under the name Alt; the archives further
    // down use XML and get as far as being called damaged.
    for (const QByteArray& other : {"Un text oarecare"_ba, ArhiveazaStreamZip(document, u"Alt"_s)})
        EXPECT_EQ(Open(other).MesajEroare, u"Fișier incompatibil sau versiune necunoscută!"_s);

    QByteArray flipped = file;
    // Inverts one bit in the middle. The length stays the same, so a check of the size alone would
    // miss it.
    flipped[file.size() / 2] ^= 1;
    for (const QByteArray& damaged :
         {flipped, file.left(file.size() / 2), file.chopped(1), ArhiveazaStreamZip("<Alt/>", u"XML"_s),
          ArhiveazaStreamZip(document.left(document.size() / 2), u"XML"_s)}) {
        EXPECT_THROW(Open(damaged), EFisierComandaDeteriorat);
        // The flag belongs to the engine and outlives the failed opening, so it has to be cleared
        // on the way out by exception too.
        EXPECT_FALSE(engine.VarDefO()->swSeDeschideCFU);
    }
}

TEST_F(DamagedFile, ValuesThatContradictTheRestAreReported) {
    const TNVXMLDocument document = FullDocument();
    // Each case is path, attribute and value; an empty path is the root element. A value can be a
    // well-formed number and still be wrong beside its neighbours: Length 2000000000 fits in an
    // int but exceeds the elements stored, and FPozitie 3001 is already taken by the panel's first
    // member.
    const std::tuple<QString, QString, QString> cases[] = {
        {u""_s, u"FDataTabelOferta"_s, u""_s},
        {{}, u"FUltimaPozitie"_s, u"2147483647"_s},
        {{}, u"FConsum.CDSData"_s, u"504B0304FF"_s},
        {{}, u"FClasaVant"_s, u"mare"_s},
        {u"FFerestreUsi"_s, u"Length"_s, u"2000000000"_s},
        {u"FFerestreUsi"_s, u"Length"_s, u"1"_s}, // would lose a window
        {u"FPanouri"_s, u"Length"_s, u"-1"_s},
        {Window, u"FPozitie"_s, u"2"_s},
        {Window, u"FNrBucati"_s, u"2000000000"_s},
        {Window + u"FTop"_s, u"Length"_s, u"2000000000"_s},
        {Window + u"FRame"_s, u"Length"_s, u"0"_s},
        {Window + u"FRame/FRame_1"_s, u"FOchi.FNrOchi"_s, u"77"_s},
        {Window + u"FRame/FRame_1"_s, u"FOchi.FNrOchi"_s, u"1"_s}, // a sash around the whole window
        {Root, u"FRama.NrRama"_s, u"1"_s},                         // the frame inside itself
        {Root, u"FNrOchiuri"_s, u"3"_s},
        {Root + u"FOchiuri"_s, u"_0"_s, u"1"_s}, // its own child
        {Root + u"FOchiuri"_s, u"_1"_s, u"77"_s},
        {Root + u"FFormaNereg"_s, u"AreFormaNereg"_s, u"0"_s},
        {Root + u"FFormaNereg/Laturi"_s, u"NrLaturi"_s, u"1"_s},
        {Root + u"FFormaNereg/Laturi"_s, u"NrLaturi"_s, u"5"_s},
        {Root + u"FFormaNereg/FDimImpartLat"_s, u"Length"_s, u"0"_s},
        {u"FPanouri/FPanouri_0/FFerestreUsi/FFerestreUsi_1"_s, u"FPozitie"_s, u"3001"_s},
        {u"FAccesorii/FAccesorii_0/CacheDescriere/OutDescriptionList"_s, u"High"_s, u"2147483647"_s},
    };
    for (const auto& [path, name, value] : cases) {
        TNVXMLNode& element = Element(document, path);
        const QString good = element.GetAttribute(name);
        element.SetAttribute(name, value);
        EXPECT_THROW(Open(FileOf(document)), EFisierComandaDeteriorat) << qPrintable(path + u' ' + name + u'=' + value);
        // Puts the old text back, since the cases share the document and each must have a single
        // fault. The opening after the loop confirms that nothing was left changed.
        element.SetAttribute(name, good);
    }
    EXPECT_TRUE(Open(FileOf(document)).Ok);
}

TEST_F(DamagedFile, AWindowWhoseOpeningsRepeatANumberIsDeletedWithAMessage) {
    const TNVXMLDocument document = FullDocument();
    for (const QString& window : {Window, u"FPanouri/FPanouri_0/FFerestreUsi/FFerestreUsi_0/"_s})
        Element(document, window + u"FOchiuri/FOchiuri_1"_s).SetAttribute(u"FNrOchi"_s, u"1"_s);
    ASSERT_TRUE(Open(FileOf(document)).Ok);
    // Positions 1, 2 and 3 were two windows and a panel. With the first gone the others move up,
    // so the arched window is now 1 and the panel 2.
    EXPECT_EQ(order->UltimaPozitie(), 2);
    EXPECT_EQ(order->FereastraUsaDupaPozitie(1)->NrBolte() > 0, true);
    EXPECT_EQ(order->PanouDupaPozitie(2)->NrFerestreUsi(), 1);
    EXPECT_EQ(Messages(), (QStringList{u"Proba"_s, u"  A fost ștearsă poziția 1 pentru că avea erori"_s,
                                       u"  A fost ștearsă poziția 3001 pentru că avea erori"_s}));
}

// Each kind of element once.
TEST_F(DamagedFile, NoMissingChildEndsInAnythingButAnErrorOrASoundOrder) {
    const QByteArray good = FileOf(FullDocument());
    const TNVXMLDocument original = DocumentOf(good, engine);
    const std::vector<TNVXMLNode*> elements = AllElements(*original.GetRoot());
    QSet<QString> tried;
    int opened = 0;
    for (size_t i = 0; i < elements.size(); ++i)
        for (int child = 0; child < elements[i]->NodesCount(); ++child) {
            // Digits are dropped so that repeated elements count as one kind: FOchiuri_0 and
            // FOchiuri_1 both become FOchiuri_.
            const QString kind =
                QString(elements[i]->Name() + u'/' + elements[i]->GetNode(child)->Name()).removeIf([](QChar c) {
                    return c.isDigit();
                });
            if (kind.contains(u"/Cul"_s) || tried.contains(kind)) continue;
            tried.insert(kind);
            // A deletion is not undone, so each trial parses the good bytes afresh. Both parses
            // list their elements in the same order, which is why index i finds the same element
            // in the copy.
            const TNVXMLDocument document = DocumentOf(good, engine);
            AllElements(*document.GetRoot())[i]->DeleteNode(child);
            EXPECT_NO_THROW(opened += OpensSoundlyOrNotAtAll(FileOf(document), engine)) << qPrintable(kind);
        }
    // Guards against a test that proves nothing: more than ten kinds must open without the child,
    // and more than ten must be refused.
    EXPECT_GT(opened, 10);
    EXPECT_GT(tried.size() - opened, 10);
}

TEST_F(DamagedFile, SideNumbersAndPointsThatLeadNowhereDoNoHarm) {
    AddArchedWithMullion(*order);
    const TNVXMLDocument document = DocumentOf(order->Salveaza(), engine);
    const QStringList names =
        u"FLaturaBalamale_NrLatura FLaturaBalamaleParinte_NrLatura LaturaImp_NrLatura LatInt1 LatInt2Dr "
        "LaturaImp_TipImpNereg FX FHBolta FDirBolta X1 HBolta FModDeschidere FWidth C_Total"_s.split(u' ');
    // 14 names with 4 values give 56 trials. 1E308 still fits in a double, but twice that does
    // not.
    for (const QString& name : names)
        for (const QString& value : {u"-1"_s, u"0"_s, u"2147483647"_s, u"1E308"_s}) {
            std::vector<std::pair<TNVXMLNode*, QString>> good;
            for (TNVXMLNode* element : AllElements(*document.GetRoot()))
                if (element->HasAttribute(name)) good.emplace_back(element, element->GetAttribute(name));
            for (const auto& [element, text] : good) element->SetAttribute(name, value);
            EXPECT_NO_THROW(OpensSoundlyOrNotAtAll(FileOf(document), engine)) << qPrintable(name + u'=' + value);
            for (const auto& [element, text] : good) element->SetAttribute(name, text);
        }
}

TEST_F(DamagedFile, AnOldBinaryFileThatIsCutShortIsReported) {
    const QByteArray file = LegacyOrderFile();
    // Lengths run down from one byte short in steps of 53 and stop above 11, so each cut keeps at
    // least 12 bytes.
    for (qsizetype size = file.size() - 1; size > 11; size -= 53)
        EXPECT_THROW(Open(file.left(size)), EFisierComandaDeteriorat) << size;
}

TEST_F(DamagedFile, HostileNumbersInAnOldBinaryFileDoNoHarm) {
    const QByteArray good = LegacyOrderFile();
    // The offsets are 11, 48, 85 and so on. Since 37 leaves 1 when divided by 4, they fall on
    // every alignment of a four-byte number. The bound keeps the four bytes inside, so the length
    // does not change.
    for (qsizetype at = 11; at + 4 < good.size(); at += 37)
        for (const QByteArray& number : {"\xFF\xFF\xFF\x7F"_ba, "\xFE\xFF\xFF\xFF"_ba})
            EXPECT_NO_THROW(OpensSoundlyOrNotAtAll(QByteArray(good).replace(at, 4, number), engine)) << at;
}

} // namespace
