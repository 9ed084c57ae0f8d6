// XML documents: written, read back, refused.
#include "KSComponents/xml/NVXMLDocument.h"

#include "platform/base/Exception.h"

#include <QBuffer>
#include <QFile>
#include <QStringEncoder>
#include <QTemporaryDir>
#include <gtest/gtest.h>

namespace {

// EXPECT and not ASSERT, since a failing ASSERT returns nothing and so cannot stand in a function
// with a result. After a refused reading the caller still gets the document, and the failure shows
// its error text.
TNVXMLDocument Citit(const QByteArray& bytes) {
    QBuffer memorie;
    memorie.setData(bytes);
    memorie.open(QIODevice::ReadOnly);
    TNVXMLDocument document;
    EXPECT_TRUE(document.LoadFromStream(memorie)) << document.ErrorText().toStdString();
    return document;
}

// Gives the bytes exactly as they went to the stream, so the tests compare UTF-8 and line ends and
// not just characters.
std::string Scris(const TNVXMLDocument& document, bool asezat = false) {
    QBuffer memorie;
    memorie.open(QIODevice::WriteOnly);
    document.SaveToStream(memorie, asezat);
    return memorie.data().toStdString();
}

// No line break belongs to it: in the compact form the first element follows at once, in the
// laid-out form the test adds "\r\n" itself.
const std::string Declaratie = "<?xml version=\"1.0\" encoding=\"utf-8\"?>";

} // namespace

TEST(NVXMLDocument, ReadsWhatOlderProgramsWrote) {
    const TNVXMLDocument document =
        Citit("\xEF\xBB\xBF<?xml version='1.0'?>\r\n<!DOCTYPE A [<!ENTITY x \"]>\"><!-- ' -->]>\n<!-- <B> -->\n"
              "<A 0N=\"x\" 1N='y' b = \"1 & 2 &amp;&#x41;&#66;&nbsp;&#;&#x110000;\" t=\"a\r\n\tb  c<d>\" 0N=\"z\">"
              "one &lt;<!-- - -- --> two<B/><?pi ?><![CDATA[ <3> &amp;]]><b:C/>\r\n</A>\r\n\0\0");
    const TNVXMLNode* a = document.GetRoot();
    ASSERT_TRUE(a);
    // Five attributes are written but 0N stands twice, and the second one only replaces the value
    // of the first.
    EXPECT_EQ(a->AttributesCount(), 4);
    EXPECT_EQ(a->GetAttribute(u"0N"_s), "z"); // the last value, in the first place
    EXPECT_EQ(a->AttributeName(0), "0N");
    EXPECT_EQ(a->GetAttribute(u"1N"_s), "y");
    // Only what can be resolved is replaced: &amp; gives "&", &#x41; gives "A", &#66; gives "B". A
    // lone "&", the unknown &nbsp;, a reference without digits and one beyond the last code point
    // 10FFFF stay letter for letter.
    EXPECT_EQ(a->GetAttribute(u"b"_s), "1 & 2 &AB&nbsp;&#;&#x110000;");
    // Line breaks and tabs inside a value are kept, where a strict XML reader would turn each into
    // a blank.
    EXPECT_EQ(a->GetAttribute(u"t"_s), "a\r\n\tb  c<d>");
    // Names are compared with their case. A missing attribute reads as an empty text, so only
    // HasAttribute can tell it from an empty one.
    EXPECT_EQ(a->GetAttribute(u"B"_s), "");
    EXPECT_FALSE(a->HasAttribute(u"B"_s));
    // The pieces of text around comments, children and instructions are joined in order: "one <",
    // " two", the CDATA section and the last line break. Inside CDATA nothing is resolved, so
    // &amp; stays. The "--" within the comment does not end it; only "-->" does.
    EXPECT_EQ(a->Text(), "one < two <3> &amp;\r\n");
    EXPECT_EQ(a->NodesCount(), 2);
    EXPECT_TRUE(a->FindNode(u"b:C"_s));
    EXPECT_FALSE(a->FindNode(u"B"_s)->HasChildNodes());
}

TEST(NVXMLDocument, WhatIsSavedComesBackUnchanged) {
    QString valoare = u"\r\n\t  \"'&<>ș😀\uFEFF&amp;"_s;
    // Adds the control characters 1 to 31. XML 1.0 has no place for most of them, yet an attribute
    // must bring them back.
    for (char16_t c = 1; c < 32; ++c) valoare += QChar(c);
    // The letter ș takes two bytes in UTF-8, so this value has 200,002 characters but 300,002
    // bytes. A letter or line break torn at the border of some block would show in the comparison
    // below.
    const QString lunga = QString(100'000, u'ș') + u"\r\n"_s + QString(100'000, u'x');
    TNVXMLDocument document;
    TNVXMLNode* radacina = document.AddChild(u"Ușă"_s);
    radacina->SetAttribute(u"0"_s, valoare);
    radacina->SetAttribute(u"1"_s, lunga);
    // The same character is dropped as a byte order mark at the start of a file; inside a value it
    // is data and has to stay.
    radacina->SetAttribute(u"2"_s, QChar(0xFEFF) + u"x"_s);
    TNVXMLNode* text = radacina->AddChild(u"T"_s);
    text->SetText(u" a\rb\n<&> 😀 "_s);
    // This element has both text and a child. The laid-out form may not indent inside it, or the
    // blanks would become part of its text.
    text->AddChild(u"Copil"_s);
    radacina->AddChild(u"T"_s);

    for (bool asezat : {false, true}) {
        const std::string scris = Scris(document, asezat);
        EXPECT_TRUE(scris.starts_with(Declaratie));
        // CR, LF and tab have to be written as references, because another XML reader would make
        // blanks of them. The apostrophe can stay, as the value stands between double quotes.
        EXPECT_NE(scris.find("=\"&#13;&#10;&#9;  &quot;'&amp;&lt;&gt;ș😀"), scris.npos);
        const TNVXMLDocument citit = Citit(QByteArray::fromStdString(scris));
        const TNVXMLNode* r = citit.FindNode(u"Ușă"_s);
        ASSERT_TRUE(r);
        EXPECT_EQ(r->GetAttribute(u"0"_s), valoare);
        EXPECT_EQ(r->GetAttribute(u"1"_s), lunga);
        EXPECT_EQ(r->GetAttribute(u"2"_s), QChar(0xFEFF) + u"x"_s);
        // In the laid-out form there are line breaks and blanks between the children; they may not
        // come back as text of the parent.
        EXPECT_EQ(r->Text(), "");
        EXPECT_EQ(r->NodesCount(), 2);
        EXPECT_EQ(r->GetNode(0)->Text(), " a\rb\n<&> 😀 ");
        EXPECT_EQ(Scris(citit, asezat), scris); // the same order gives the same bytes

        // The way through a string has to give the same tree as the way through bytes, whatever
        // encoding the declaration in that string names.
        TNVXMLDocument dinText;
        ASSERT_TRUE(dinText.LoadFromString(document.SaveToString(asezat)));
        EXPECT_EQ(Scris(dinText, asezat), scris);
    }
}

TEST(NVXMLDocument, WritesForOutsideReaders) {
    TNVXMLDocument document;
    // Without an element nothing at all is written, not even the declaration.
    EXPECT_EQ(Scris(document), "");
    TNVXMLNode* a = document.AddChild(u"A"_s);
    EXPECT_EQ(Scris(document), Declaratie + "<A/>");
    a->SetText(u"<A/>"_s);
    ASSERT_TRUE(document.LoadFromString(a->Text())); // an embedded document takes the place of its holder
    // The load replaced the whole tree, so the node from before is gone and the root has to be
    // fetched again.
    a = document.GetRoot();
    a->SetAttribute(u"a"_s, u"1"_s);
    a->SetAttribute(u"b"_s, u"2"_s);
    // Setting an attribute again changes its value but keeps its place, so "a" is still written
    // before "b". UTF-8 cannot hold half a pair, and U+FFFD is written for it.
    a->SetAttribute(u"a"_s, u"3"_s + QChar(0xD83D)); // half a pair
    // In a text the CR becomes a reference, since readers turn a bare one into LF, while tab and
    // LF stay as they are. The bell character and U+FFFE are left out, unlike the control
    // characters of an attribute, which survive.
    a->AddChild(u"B"_s)->AddChild(u"C"_s)->SetText(u"a\rb\a\tc\uFFFE\n"_s);
    a->AddChild(u"D"_s)->SetText(u"x"_s);
    a->FindNode(u"D"_s)->AddChild(u"E"_s);
    EXPECT_EQ(Scris(document), Declaratie + "<A a=\"3\uFFFD\" b=\"2\"><B><C>a&#13;b\tc\n</C></B><D>x<E/></D></A>");
    // Only elements without text of their own are spread over lines. D holds "x", so its child E
    // stays on the same line.
    EXPECT_EQ(Scris(document, true),
              Declaratie + "\r\n<A a=\"3\uFFFD\" b=\"2\">\r\n  <B>\r\n    <C>a&#13;b\tc\n</C>\r\n  </B>\r\n"
                           "  <D>x<E/></D>\r\n</A>\r\n");
}

TEST(NVXMLDocument, RefusesWhatIsNoXMLAndSaysWhere) {
    // Lines and columns count from 1, in characters and not in bytes, and "\r\n" is one line
    // break. In the fifth case the name in "</A" is at column 12; counted in bytes, the ș before
    // it would make that 13. An element left open is reported at the name in its opening tag, the
    // innermost first, and not at the end of the text.
    const struct {
        const char* Text;
        const char* Eroare;
    } cazuri[] = {
        {"", "there is no element (line 1, column 1)"},
        {" \r\n<!-- x -->", "there is no element (line 2, column 11)"},
        {"<A><B/></A>\n<C/>", "a second document element (line 2, column 1)"},
        {"<A>\n <B></A>", "the closing tag does not fit <B> (line 2, column 7)"},
        {"<A>\n <B>ș</B></A", "the closing tag does not fit <A> (line 2, column 12)"},
        {"<A>\n <B>", "the element <B> is not closed (line 2, column 3)"},
        {"<A>\r<B>x</B>", "the element <A> is not closed (line 1, column 2)"},
        {"<A ș=\"ș\" b=\"x", "the value of \"b\" has no closing quote (line 1, column 10)"},
        {"<A b=x>", "the value of \"b\" has no quote (line 1, column 6)"},
        {"<A b>", "the attribute \"b\" has no value (line 1, column 4)"},
        {"<A =\"1\"/>", "an attribute without name (line 1, column 4)"},
        {"<A", "the tag <A> has no end (line 1, column 2)"},
        {"<A/x>", "\">\" is missing after \"/\" (line 1, column 3)"},
        {"<>", "an element without name (line 1, column 2)"},
        {"</A>", "a closing tag without an open element (line 1, column 1)"},
        {"x<A/>", "text outside the document element (line 1, column 1)"},
        {"<A/>x", "text outside the document element (line 1, column 5)"},
        {"<A><!-- ", "a comment without end (line 1, column 8)"},
        {"<A><![CDATA[ ]]</A>", "a CDATA section without end (line 1, column 13)"},
        {"<A><!DOCTYPE x></A>", "markup that is no element (line 1, column 5)"},
        {"<!DOCTYPE x [<!ENTITY y \"", "a DOCTYPE without end (line 1, column 1)"},
        {"<?xml version=\"1.0\" encoding = 'koi8-r' ?><A/>", "unknown encoding \"koi8-r\" (line 1, column 1)"},
    };
    for (const auto& caz : cazuri) {
        QBuffer memorie;
        memorie.setData(caz.Text);
        memorie.open(QIODevice::ReadOnly);
        TNVXMLDocument document;
        // The document is not empty before the load, so the check for a missing root below proves
        // that a refused load also removes the old content.
        document.AddChild(u"Old"_s);
        EXPECT_FALSE(document.LoadFromStream(memorie)) << caz.Text;
        EXPECT_TRUE(document.ErrorText().contains(caz.Eroare))
            << caz.Text << ": " << document.ErrorText().toStdString();
        EXPECT_FALSE(document.GetRoot());
        // A refused load leaves the document usable, and the next good one clears the error text.
        EXPECT_TRUE(document.LoadFromString(u"<A/>"_s));
        EXPECT_EQ(document.ErrorText(), "");
    }
}

TEST(NVXMLDocument, EncodingsByMarkAndDeclaration) {
    // The declaration names an encoding that does not exist. By itself that would be refused, as
    // koi8-r is above, so these cases pass only if the byte order mark is believed first.
    const QString text = u"<?xml version=\"1.0\" encoding=\"ignored\"?><A b=\"ş\">😀</A>"_s;
    const QByteArray utf16le = "\xFF\xFE" + QByteArray(QStringEncoder(QStringConverter::Utf16LE).encode(text));
    const QByteArray utf16be = "\xFE\xFF" + QByteArray(QStringEncoder(QStringConverter::Utf16BE).encode(text));
    for (const QByteArray& bytes : {utf16le, utf16be, "\xEF\xBB\xBF" + text.toUtf8()}) {
        const TNVXMLDocument document = Citit(bytes);
        EXPECT_EQ(document.GetRoot()->GetAttribute(u"b"_s), "ş");
        EXPECT_EQ(document.GetRoot()->Text(), "😀");
    }
    // The byte BA is ş in windows-1250 but º in Windows-1252 and ISO-8859-1, so a wrong choice of
    // table shows at once. The case of the encoding's name does not matter.
    const struct {
        const char *Codare, *Bytes, *Text;
    } cazuri[] = {{"windows-1250", "\xBA\x80", "ş€"},
                  {"Windows-1252", "\xBA\x80", "º€"},
                  {"ISO-8859-1", "\xBA\xE9", "ºé"},
                  {"iso-8859-2", "\xBA\xA1\xFF", "şĄ˙"},
                  {"UTF-8", "\xC8\x99", "ș"}};
    for (const auto& caz : cazuri)
        EXPECT_EQ(Citit(QByteArray("<?xml version='1.0' encoding='") + caz.Codare + "'?><A>" + caz.Bytes + "</A>")
                      .GetRoot()
                      ->Text(),
                  caz.Text);
}

TEST(NVXMLDocument, BigElementsFindNamesThroughTheirIndex) {
    constexpr int Numar = 5000;
    TNVXMLDocument document;
    TNVXMLNode* radacina = document.AddChild(u"A"_s);
    for (int i = 0; i < Numar; ++i) {
        const QString nume = u"FFerestreUsi_"_s + QString::number(i);
        radacina->SetAttribute(nume, QString::number(i));
        radacina->AddChild(nume)->SetText(QString::number(i));
        // The second child of the name has no text. If a look-up returned it in place of the
        // first, the comparisons below would get an empty text for every odd number.
        if (i % 2) radacina->AddChild(nume); // only the first of a name is found
    }
    const TNVXMLDocument citit = Citit(QByteArray::fromStdString(Scris(document)));
    for (int i = 0; i < Numar; ++i) {
        const QString nume = u"FFerestreUsi_"_s + QString::number(i);
        ASSERT_EQ(citit.GetRoot()->GetAttribute(nume), QString::number(i));
        ASSERT_EQ(citit.GetRoot()->FindNode(nume)->Text(), QString::number(i));
        // The tree built in memory is asked as well as the one read back, because its names were
        // added one by one through other calls.
        ASSERT_EQ(radacina->FindNode(nume)->Text(), QString::number(i));
    }
    // The beginning that all the names share is not itself a name, so only a full match may count.
    EXPECT_FALSE(citit.GetRoot()->FindNode(u"FFerestreUsi_"_s));
    EXPECT_FALSE(citit.GetRoot()->HasAttribute(u"A"_s));
}

TEST(NVXMLDocument, ChildrenAreDeletedByIndexWhileWalking) {
    TNVXMLDocument document;
    TNVXMLNode* a = document.AddChild(u"A"_s);
    // Of 0 to 39 the fourteen multiples of 3 go and 26 stay. The last to stay is 38, at index 25.
    for (int i = 0; i < 40; ++i) a->AddChild(i % 3 ? "Stays" : "Goes")->SetText(QString::number(i));
    // Searching once before the deletions matters: whatever the element remembers for finding
    // names must follow the deletions, or the look-ups after the loop would hit deleted nodes.
    EXPECT_EQ(a->FindNode(u"Goes"_s)->Text(), "0");
    // Backwards, because a deletion moves only the children behind it, and those have been visited
    // already.
    for (int i = a->NodesCount() - 1; i >= 0; --i)
        if (a->GetNode(i)->Name() == u"Goes"_s) a->DeleteNode(i);
    EXPECT_EQ(a->NodesCount(), 26);
    EXPECT_FALSE(a->FindNode(u"Goes"_s));
    EXPECT_EQ(a->FindNode(u"Stays"_s)->Text(), "1");
    EXPECT_EQ(a->GetNode(25)->Text(), "38");
    EXPECT_THROW(a->GetNode(26), EArgumentOutOfRangeException);
    EXPECT_THROW(a->DeleteNode(-1), EArgumentOutOfRangeException);
    // The inner call finds nothing, and the outer one accepts that null, so searches can be nested
    // without a test in between.
    EXPECT_FALSE(CautaNod(CautaNod(a, u"None"_s), u"None"_s));
}

TEST(NVXMLDocument, NamesThatCouldNotBeReadAreRefused) {
    TNVXMLDocument document;
    // The refused name may not leave an element behind, or the next AddChild would be a second
    // document element and throw.
    EXPECT_THROW(document.AddChild(u"a b"_s), Exception);
    // A digit at the start is accepted here although XML forbids it, just as the reader accepts
    // 0N.
    TNVXMLNode* a = document.AddChild(u"0:ș"_s);
    EXPECT_THROW(document.AddChild(u"B"_s), Exception); // a second document element
    // Each of these would end the name early or turn the tag into something else, so the saved
    // text could not be read back.
    for (const char* nume : {"", "Order no", "a=b", "a/b", "<a", "a>", "a\"", "a'", "a\nb", "!a", "?a"}) {
        EXPECT_THROW(a->SetAttribute(nume, u"x"_s), Exception) << nume;
        EXPECT_THROW(a->AddChild(nume), Exception) << nume;
    }
    // None of the refused calls left an attribute or a child behind.
    EXPECT_EQ(Scris(document), Declaratie + "<0:ș/>");
}

TEST(NVXMLDocument, HostileInputEndsInAnError) {
    TNVXMLDocument document;
    EXPECT_TRUE(document.LoadFromString(u"<a>"_s.repeated(1000) + u"</a>"_s.repeated(1000)));
    EXPECT_FALSE(document.LoadFromString(u"<a>"_s.repeated(1'000'000)));
    // Each "<a>" takes three columns, so 1000 of them fill 3000. The element that is too deep
    // starts at column 3001 and its name is at 3002.
    EXPECT_EQ(document.ErrorText(), "elements nested more than 1000 deep (line 1, column 3002)");

    // Entities that a document declares are not known, so none can grow.
    EXPECT_TRUE(document.LoadFromString(u"<!DOCTYPE a [<!ENTITY b \"xxxx\"><!ENTITY c \"&b;&b;\">]><a>&c;</a>"_s));
    EXPECT_EQ(document.GetRoot()->Text(), "&c;");

    // A tree of the program's own may be deeper; it is written and destroyed without recursion.
    TNVXMLDocument adanc;
    TNVXMLNode* nod = adanc.AddChild(u"a"_s);
    for (int i = 0; i < 1'000'000; ++i) nod = nod->AddChild(u"a"_s);
    // The innermost element is "<a/>" with 4 bytes, and each of the million around it adds "<a>"
    // and "</a>", 7 bytes.
    EXPECT_EQ(Scris(adanc).size(), Declaratie.size() + 7'000'004);
}

TEST(NVXMLDocument, Files) {
    QTemporaryDir folder;
    const QString cale = folder.filePath(u"Order.xml"_s);
    TNVXMLDocument document;
    document.AddChild(u"A"_s)->SetAttribute(u"b"_s, u"ș"_s);
    document.SaveToFile(cale, true);
    TNVXMLDocument citit;
    // The file was saved as Order.xml; the name is also found when only its case differs, even
    // where the file system tells the two apart.
    ASSERT_TRUE(citit.LoadFromFile(folder.filePath(u"ORDER.XML"_s)));
    EXPECT_EQ(citit.GetRoot()->GetAttribute(u"b"_s), "ș");

    TNVXMLDocument mutat = std::move(citit);
    EXPECT_EQ(mutat.GetRoot()->GetAttribute(u"b"_s), "ș");
    // A document that was moved from is empty but still in order, and can be filled again.
    EXPECT_EQ(citit.NodesCount(), 0);
    citit.AddChild(u"again"_s);

    // A file that cannot be opened throws, while a file with bad content returns false and leaves
    // an error text. Callers have to handle both.
    EXPECT_THROW((void)citit.LoadFromFile(folder.filePath(u"missing.xml"_s)), Exception);
    // Saving does not create a missing folder.
    EXPECT_THROW(document.SaveToFile(folder.filePath(u"missing/x.xml"_s)), Exception);
    QFile rau(cale);
    ASSERT_TRUE(rau.open(QIODevice::WriteOnly));
    rau.write("<A>");
    rau.close();
    EXPECT_FALSE(citit.LoadFromFile(cale));
    // For a file, its path comes before the message.
    EXPECT_EQ(citit.ErrorText(), cale + u": the element <A> is not closed (line 1, column 2)"_s);
}
