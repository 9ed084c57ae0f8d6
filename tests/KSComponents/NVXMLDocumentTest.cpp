#include "KSComponents/xml/NVXMLDocument.h"

#include "platform/base/Exception.h"

#include <QBuffer>
#include <QFile>
#include <QStringEncoder>
#include <QTemporaryDir>
#include <gtest/gtest.h>

namespace {

TNVXMLDocument Citit(const QByteArray& bytes) {
    QBuffer memorie;
    memorie.setData(bytes);
    memorie.open(QIODevice::ReadOnly);
    TNVXMLDocument document;
    EXPECT_TRUE(document.LoadFromStream(memorie)) << document.ErrorText().toStdString();
    return document;
}

std::string Scris(const TNVXMLDocument& document, bool asezat = false) {
    QBuffer memorie;
    memorie.open(QIODevice::WriteOnly);
    document.SaveToStream(memorie, asezat);
    return memorie.data().toStdString();
}

const std::string Declaratie = "<?xml version=\"1.0\" encoding=\"utf-8\"?>";

} // namespace

TEST(NVXMLDocument, ReadsWhatOlderProgramsWrote) {
    const TNVXMLDocument document =
        Citit("\xEF\xBB\xBF<?xml version='1.0'?>\r\n<!DOCTYPE A [<!ENTITY x \"]>\"><!-- ' -->]>\n<!-- <B> -->\n"
              "<A 0N=\"x\" 1N='y' b = \"1 & 2 &amp;&#x41;&#66;&nbsp;&#;&#x110000;\" t=\"a\r\n\tb  c<d>\" 0N=\"z\">"
              "one &lt;<!-- - -- --> two<B/><?pi ?><![CDATA[ <3> &amp;]]><b:C/>\r\n</A>\r\n\0\0");
    const TNVXMLNode* a = document.GetRoot();
    ASSERT_TRUE(a);
    EXPECT_EQ(a->AttributesCount(), 4);
    EXPECT_EQ(a->GetAttribute("0N"), "z"); // the last value, in the first place
    EXPECT_EQ(a->AttributeName(0), "0N");
    EXPECT_EQ(a->GetAttribute("1N"), "y");
    EXPECT_EQ(a->GetAttribute("b"), "1 & 2 &AB&nbsp;&#;&#x110000;");
    EXPECT_EQ(a->GetAttribute("t"), "a\r\n\tb  c<d>");
    EXPECT_EQ(a->GetAttribute("B"), "");
    EXPECT_FALSE(a->HasAttribute("B"));
    EXPECT_EQ(a->Text(), "one < two <3> &amp;\r\n");
    EXPECT_EQ(a->NodesCount(), 2);
    EXPECT_TRUE(a->FindNode("b:C"));
    EXPECT_FALSE(a->FindNode("B")->HasChildNodes());
}

TEST(NVXMLDocument, WhatIsSavedComesBackUnchanged) {
    QString valoare = "\r\n\t  \"'&<>ș😀\uFEFF&amp;";
    for (char16_t c = 1; c < 32; ++c) valoare += QChar(c);
    const QString lunga = QString(100'000, u'ș') + "\r\n" + QString(100'000, u'x');
    TNVXMLDocument document;
    TNVXMLNode* radacina = document.AddChild("Ușă");
    radacina->SetAttribute("0", valoare);
    radacina->SetAttribute("1", lunga);
    radacina->SetAttribute("2", QChar(0xFEFF) + QString("x"));
    TNVXMLNode* text = radacina->AddChild("T");
    text->SetText(" a\rb\n<&> 😀 ");
    text->AddChild("Copil");
    radacina->AddChild("T");

    for (bool asezat : {false, true}) {
        const std::string scris = Scris(document, asezat);
        EXPECT_TRUE(scris.starts_with(Declaratie));
        EXPECT_NE(scris.find("=\"&#13;&#10;&#9;  &quot;'&amp;&lt;&gt;ș😀"), scris.npos);
        const TNVXMLDocument citit = Citit(QByteArray::fromStdString(scris));
        const TNVXMLNode* r = citit.FindNode("Ușă");
        ASSERT_TRUE(r);
        EXPECT_EQ(r->GetAttribute("0"), valoare);
        EXPECT_EQ(r->GetAttribute("1"), lunga);
        EXPECT_EQ(r->GetAttribute("2"), QChar(0xFEFF) + QString("x"));
        EXPECT_EQ(r->Text(), "");
        EXPECT_EQ(r->NodesCount(), 2);
        EXPECT_EQ(r->GetNode(0)->Text(), " a\rb\n<&> 😀 ");
        EXPECT_EQ(Scris(citit, asezat), scris); // the same order gives the same bytes

        TNVXMLDocument dinText;
        ASSERT_TRUE(dinText.LoadFromString(document.SaveToString(asezat)));
        EXPECT_EQ(Scris(dinText, asezat), scris);
    }
}

TEST(NVXMLDocument, WritesForOutsideReaders) {
    TNVXMLDocument document;
    EXPECT_EQ(Scris(document), "");
    TNVXMLNode* a = document.AddChild("A");
    EXPECT_EQ(Scris(document), Declaratie + "<A/>");
    a->SetText("<A/>");
    ASSERT_TRUE(document.LoadFromString(a->Text())); // an embedded document takes the place of its holder
    a = document.GetRoot();
    a->SetAttribute("a", "1");
    a->SetAttribute("b", "2");
    a->SetAttribute("a", QString("3") + QChar(0xD83D)); // half a pair
    a->AddChild("B")->AddChild("C")->SetText("a\rb\a\tc\uFFFE\n");
    a->AddChild("D")->SetText("x");
    a->FindNode("D")->AddChild("E");
    EXPECT_EQ(Scris(document), Declaratie + "<A a=\"3\uFFFD\" b=\"2\"><B><C>a&#13;b\tc\n</C></B><D>x<E/></D></A>");
    EXPECT_EQ(Scris(document, true),
              Declaratie + "\r\n<A a=\"3\uFFFD\" b=\"2\">\r\n  <B>\r\n    <C>a&#13;b\tc\n</C>\r\n  </B>\r\n"
                           "  <D>x<E/></D>\r\n</A>\r\n");
}

TEST(NVXMLDocument, RefusesWhatIsNoXMLAndSaysWhere) {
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
        document.AddChild("Old");
        EXPECT_FALSE(document.LoadFromStream(memorie)) << caz.Text;
        EXPECT_TRUE(document.ErrorText().contains(caz.Eroare))
            << caz.Text << ": " << document.ErrorText().toStdString();
        EXPECT_FALSE(document.GetRoot());
        EXPECT_TRUE(document.LoadFromString("<A/>"));
        EXPECT_EQ(document.ErrorText(), "");
    }
}

TEST(NVXMLDocument, EncodingsByMarkAndDeclaration) {
    const QString text = "<?xml version=\"1.0\" encoding=\"ignored\"?><A b=\"ş\">😀</A>";
    const QByteArray utf16le = "\xFF\xFE" + QByteArray(QStringEncoder(QStringConverter::Utf16LE).encode(text));
    const QByteArray utf16be = "\xFE\xFF" + QByteArray(QStringEncoder(QStringConverter::Utf16BE).encode(text));
    for (const QByteArray& bytes : {utf16le, utf16be, "\xEF\xBB\xBF" + text.toUtf8()}) {
        const TNVXMLDocument document = Citit(bytes);
        EXPECT_EQ(document.GetRoot()->GetAttribute("b"), "ş");
        EXPECT_EQ(document.GetRoot()->Text(), "😀");
    }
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
    TNVXMLNode* radacina = document.AddChild("A");
    for (int i = 0; i < Numar; ++i) {
        const QString nume = "FFerestreUsi_" + QString::number(i);
        radacina->SetAttribute(nume, QString::number(i));
        radacina->AddChild(nume)->SetText(QString::number(i));
        if (i % 2) radacina->AddChild(nume); // only the first of a name is found
    }
    const TNVXMLDocument citit = Citit(QByteArray::fromStdString(Scris(document)));
    for (int i = 0; i < Numar; ++i) {
        const QString nume = "FFerestreUsi_" + QString::number(i);
        ASSERT_EQ(citit.GetRoot()->GetAttribute(nume), QString::number(i));
        ASSERT_EQ(citit.GetRoot()->FindNode(nume)->Text(), QString::number(i));
        ASSERT_EQ(radacina->FindNode(nume)->Text(), QString::number(i));
    }
    EXPECT_FALSE(citit.GetRoot()->FindNode("FFerestreUsi_"));
    EXPECT_FALSE(citit.GetRoot()->HasAttribute("A"));
}

TEST(NVXMLDocument, ChildrenAreDeletedByIndexWhileWalking) {
    TNVXMLDocument document;
    TNVXMLNode* a = document.AddChild("A");
    for (int i = 0; i < 40; ++i) a->AddChild(i % 3 ? "Stays" : "Goes")->SetText(QString::number(i));
    EXPECT_EQ(a->FindNode("Goes")->Text(), "0");
    for (int i = a->NodesCount() - 1; i >= 0; --i)
        if (a->GetNode(i)->Name() == "Goes") a->DeleteNode(i);
    EXPECT_EQ(a->NodesCount(), 26);
    EXPECT_FALSE(a->FindNode("Goes"));
    EXPECT_EQ(a->FindNode("Stays")->Text(), "1");
    EXPECT_EQ(a->GetNode(25)->Text(), "38");
    EXPECT_THROW(a->GetNode(26), EArgumentOutOfRangeException);
    EXPECT_THROW(a->DeleteNode(-1), EArgumentOutOfRangeException);
    EXPECT_FALSE(CautaNod(CautaNod(a, "None"), "None"));
}

TEST(NVXMLDocument, NamesThatCouldNotBeReadAreRefused) {
    TNVXMLDocument document;
    EXPECT_THROW(document.AddChild("a b"), Exception);
    TNVXMLNode* a = document.AddChild("0:ș");
    EXPECT_THROW(document.AddChild("B"), Exception); // a second document element
    for (const char* nume : {"", "Order no", "a=b", "a/b", "<a", "a>", "a\"", "a'", "a\nb", "!a", "?a"}) {
        EXPECT_THROW(a->SetAttribute(nume, "x"), Exception) << nume;
        EXPECT_THROW(a->AddChild(nume), Exception) << nume;
    }
    EXPECT_EQ(Scris(document), Declaratie + "<0:ș/>");
}

TEST(NVXMLDocument, HostileInputEndsInAnError) {
    TNVXMLDocument document;
    EXPECT_TRUE(document.LoadFromString(QString("<a>").repeated(1000) + QString("</a>").repeated(1000)));
    EXPECT_FALSE(document.LoadFromString(QString("<a>").repeated(1'000'000)));
    EXPECT_EQ(document.ErrorText(), "elements nested more than 1000 deep (line 1, column 3002)");

    // Entities that a document declares are not known, so none can grow.
    EXPECT_TRUE(document.LoadFromString("<!DOCTYPE a [<!ENTITY b \"xxxx\"><!ENTITY c \"&b;&b;\">]><a>&c;</a>"));
    EXPECT_EQ(document.GetRoot()->Text(), "&c;");

    // A tree of the program's own may be deeper; it is written and destroyed without recursion.
    TNVXMLDocument adanc;
    TNVXMLNode* nod = adanc.AddChild("a");
    for (int i = 0; i < 1'000'000; ++i) nod = nod->AddChild("a");
    EXPECT_EQ(Scris(adanc).size(), Declaratie.size() + 7'000'004);
}

TEST(NVXMLDocument, Files) {
    QTemporaryDir folder;
    const QString cale = folder.filePath("Order.xml");
    TNVXMLDocument document;
    document.AddChild("A")->SetAttribute("b", "ș");
    document.SaveToFile(cale, true);
    TNVXMLDocument citit;
    ASSERT_TRUE(citit.LoadFromFile(folder.filePath("ORDER.XML")));
    EXPECT_EQ(citit.GetRoot()->GetAttribute("b"), "ș");

    TNVXMLDocument mutat = std::move(citit);
    EXPECT_EQ(mutat.GetRoot()->GetAttribute("b"), "ș");
    EXPECT_EQ(citit.NodesCount(), 0);
    citit.AddChild("again");

    EXPECT_THROW((void)citit.LoadFromFile(folder.filePath("missing.xml")), Exception);
    EXPECT_THROW(document.SaveToFile(folder.filePath("missing/x.xml")), Exception);
    QFile rau(cale);
    ASSERT_TRUE(rau.open(QIODevice::WriteOnly));
    rau.write("<A>");
    rau.close();
    EXPECT_FALSE(citit.LoadFromFile(cale));
    EXPECT_EQ(citit.ErrorText(), cale + ": the element <A> is not closed (line 1, column 2)");
}
