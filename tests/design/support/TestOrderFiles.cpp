// Order files for tests.
#include "tests/design/support/TestOrderFiles.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/files/ArhivaZip.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/definitions/parts/ProfilSupLatura.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/accessories/ProfileSupLatura.h"
#include "design/model/accessories/ProfileSupPeLaturi.h"
#include "design/model/opening/Ochi.h"
#include "design/model/panel/Panou.h"
#include "design/model/shape/Sprosuri.h"
#include "design/orders/ComandaCFU.h"
#include "platform/base/Check.h"
#include "tests/design/support/TestWindows.h"

#include <QBuffer>
#include <QDataStream>
#include <QRectF>

// Converts order files to XML and back, builds an order that uses many features, checks how files
// open, and writes files in the old binary form. DocumentOf, AllElements and FileOf allow a file
// to be taken apart, altered and packed again. TLegacyWriter produces the old form: its methods
// append to one stream, so the sequence of calls is the file layout, and the version in
// TLegacyOrder decides which fields are present.
TNVXMLDocument DocumentOf(QByteArray file, TNVEngine& engine) {
    // "PK" marks a zip archive, which is read as it is, so the output of FileOf is accepted too.
    // Everything else is decrypted first, in this function's own copy of the bytes.
    if (!file.startsWith("PK")) NV_CHECK(engine.FunctiiNV()->DecripteazaCuParolaCFU(file));
    TNVXMLDocument document;
    NV_CHECK(document.LoadFromString(QString::fromUtf8(DezarhiveazaInStream(file))));
    return document;
}

QByteArray FileOf(const TNVXMLDocument& document) {
    return ArhiveazaStreamZip(document.SaveToString().toUtf8(), u"XML"_s);
}

// Lists the tree level by level: a root with children A and B, where A has a child C, gives root,
// A, B, C. The pointers belong to the document and last only as long as its nodes.
std::vector<TNVXMLNode*> AllElements(TNVXMLNode& root) {
    std::vector<TNVXMLNode*> elements{&root};
    // The list grows while it is walked, so the loop uses an index and reads the size anew each
    // time; iterators would not survive a reallocation.
    for (size_t i = 0; i < elements.size(); ++i)
        for (int child = 0; child < elements[i]->NodesCount(); ++child) elements.push_back(elements[i]->GetNode(child));
    return elements;
}

// ---- An order with a little of everything ----

namespace {

void AddGlazingBars(TOchi& opening) {
    opening.AddSprosuri(u"SA1"_s, u"Spros aplicat 25"_s, u"SA1"_s, u"Spros aplicat 25"_s, tsAPLICAT);
    // The total is set before CalculeazaInt1Int2 runs, and the bar is added last.
    opening.FSprosuri->FC_Total = 12.5;
    opening.FSprosuri->CalculeazaInt1Int2();
    opening.FSprosuri->AddSpros(1000, true);
}

void AddFrameExtension(TFereastraUsa& window) {
    auto extension = std::make_unique<TProfilSupLatura>(*window.FVarNV, &window, 2, TTipProfilSupLatura::Profil, false);
    // The profile is filled in while the extension still belongs to this function; Add takes it
    // over below, and the window is recalculated after that.
    TProfil& profile = extension->FProfil;
    profile.Cod = u"A60"_s;
    profile.Serie = window.FSerieProfile;
    profile.TipProfil = profile.TipProfilConsDeb = u"AdausToc"_s;
    profile.C_Total = 30;
    window.FPrSup->Jos()->Add(std::move(extension), true);
    window.FPrSup->Recalculeaza();
}

TAccesoriu ScriptedShutter() {
    TAccesoriu shutter;
    shutter.Denumire = u"Rulou"_s;
    shutter.Cod = shutter.CodInitial = u"RUL"_s;
    shutter.UM = u"script"_s;
    shutter.Cantitate = 2.5;
    shutter.PretLocal = 17.25;
    // The parameters mix a number and a truth value, so both kinds have to survive saving.
    shutter.ScriptParams = {{u"Pas"_s, 50}, {u"Motor"_s, true}};
    shutter.VariabileAdausuri = {{true, u"PretTotal"_s, u"Total"_s, u"a*2"_s, u"5*2"_s, 10, false}};
    shutter.CacheDesen.swReScript = false;
    // The cached call has an integer, a real and a text with a line break as arguments.
    shutter.CacheDesen.OutScriptCache = {{u"NV_LINE"_s, {0, 0.1, u"a\r\nb"_s}}};
    shutter.CacheDesen.OutOffsetX = 12.5;
    // The angle brackets must be escaped in XML, and ș needs an encoding beyond Latin-1.
    shutter.CacheDescriere.SetOutDescription(u"Romana"_s, u"Rulou <ș>"_s);
    return shutter;
}

} // namespace

std::unique_ptr<TComandaCFU> NewFullOrder(TNVEngine& engine) {
    std::unique_ptr<TComandaCFU> order = NewOrder(engine);
    TAccesoriu key;
    key.Denumire = u"Cheie"_s;
    key.Cantitate = 3;
    // The key names position 1 and goes into the list of the first window, whereas the shutter
    // further down goes into the list of the order itself.
    key.PozitieFerUsa = 1;
    AddTwoLeaves(*order).FAccesorii->AddSimple(key, false);
    TFereastraUsa& arched = AddArchedWithMullion(*order);
    AddGlazingBars(OpeningAt(arched, 900, 1000));
    AddFrameExtension(arched);
    AddPanelOfTwo(*order);
    order->FAccesorii->AddSimple(ScriptedShutter(), false);

    order->SetCodInternComanda(u"A12"_s);
    order->SetCodIntern2Comanda(u"7"_s);
    order->SetDiscount(2.5);
    // Quotes, a line break, a tab, & and < are characters that XML writing has to escape or
    // preserve.
    order->SetIntroducere(u"Stimate \"client\",\r\n\tvă oferim & <livrăm>"_s);
    // The byte FF cannot occur in UTF-8, so this value survives only if it is stored as binary
    // data.
    order->FGeamOpti = {"\x01\xFF"_ba, {}};
    order->FDateTabelSursa.AddValueCaseIns(u"Dealer"_s, u"Nord"_s);
    TValoriComanda& values = order->Stocat();
    values.FDateClient.Nume1 = u"Popescu"_s;
    values.FDateClient.Tel = u"0700"_s;
    values.FDateOferta.StradaLivrare = u"Lungă 1"_s;
    values.FDateOferta.CodUnicOferta = 101;
    values.FDateOferta.CampSup = {{u"Șofer"_s, u"Ion"_s}};
    // Gives the consumption table one row for each of the positions 1 to 3.
    for (int position : {1, 2, 3}) {
        order->FConsum->Append();
        order->FConsum->FieldByName(u"Pozitie"_s).SetAsInteger(position);
        order->FConsum->FieldByName(u"Pret"_s).SetAsFloat(40.5);
        order->FConsum->Post();
    }
    // Both marks are cleared at the end, so that the changes above do not leave the order marked.
    order->SetswReConsum(false);
    order->SetswModificat(false);
    return order;
}

// Returns false when the file is refused, either by a result that is not Ok or by
// EFisierComandaDeteriorat. Any other exception passes on to the caller. True means that the order
// opened, could be walked through, and opened again after saving.
bool OpensSoundlyOrNotAtAll(const QByteArray& file, TNVEngine& engine) {
    engine.VarNV()->ClearMesaje();
    TComandaCFU order(&engine), reopened(&engine);
    try {
        if (!order.Deschide(file).Ok) return false;
    } catch (const EFisierComandaDeteriorat&) {
        return false;
    }
    // The results of these calls are not used; they make the program work through the loaded
    // objects, where a badly read order would show.
    for (int position = 1; position <= order.UltimaPozitie(); ++position)
        order.ObiectDupaPozitie(position)->TotalWidth();
    order.CreazaTabelVariabileStatistica();
    order.DenTermopane();
    // The order saved again must open and hold the same number of positions.
    NV_CHECK(reopened.Deschide(order.Salveaza()).Ok && reopened.NrPozitii() == order.NrPozitii());
    return true;
}

// ---- The old binary form ----

const QByteArrayList LegacyVersions{"3.0.04", "3.0.11", "3.0.28", "3.1.00", "3.1.03", "3.1.05", "3.2.03", "3.3.13",
                                    "3.3.21", "3.3.24", "4.0.00", "4.0.06", "4.0.08", "4.0.12", "4.0.20", "4.1.02"};

namespace {

// Returns the bytes of a table of one or more rows; its columns are texts, reals and integers, as in the first row.
QByteArray TableBytes(const QStringList& columns, const QList<QVariantList>& rows) {
    // The column types come from the first row, so there must be one and later rows must match it.
    // The row {1, 2.5, "0"} gives an integer, a real and a text column of 30 characters.
    TKSClientDataSet table;
    for (int i = 0; i < columns.size(); ++i) {
        const int type = rows[0][i].typeId();
        table.FieldDefs().Add(columns[i],
                              type == QMetaType::QString ? ftWideString
                              : type == QMetaType::Int   ? ftInteger
                                                         : ftFloat,
                              type == QMetaType::QString ? 30 : 0);
    }
    table.CreateDataSet();
    for (const QVariantList& row : rows) {
        table.Append();
        for (int i = 0; i < columns.size(); ++i) table.Fields(i).SetValue(row[i]);
        table.Post();
    }
    QBuffer bytes;
    bytes.open(QIODevice::WriteOnly);
    table.SaveToStream(bytes);
    return bytes.data();
}

// Writes one old order file from start to end. No field carries a name or tag, so one value too
// many, too few or of another width shifts everything behind it.
class TLegacyWriter {
public:
    // The byte order applies to numbers and to the lengths before texts, so it is set before
    // anything is written.
    explicit TLegacyWriter(const TLegacyOrder& order) : FOrder(order) { FOut.setByteOrder(QDataStream::LittleEndian); }

    QByteArray Write() {
        // The header has no length in front: five characters "NV   " and six of the version make
        // the 11 raw bytes, as in "NV   3.2.03".
        FOut.writeRawData(("NV   " + FOrder.Version).constData(), 11);
        if (From("3.2.03")) Put(39000.0, "OFERTA-1");
        if (From("4.0.06")) Put("Baza");
        if (From("4.0.20"))
            Put(TableBytes({u"Variabila"_s, u"ValFloat"_s, u"ValStr"_s}, {{u"ValutaBaza"_s, 0.0, u"USD"_s},
                                                                          {u"DataMontaj"_s, 39020.0, u""_s},
                                                                          {u"Client_CIF"_s, 0.0, u"RO1"_s}}));
        Put(true, "Urgent", "Strada", "500", "Oras", "Tara", 39001.0, 39002.0, 39010.0);
        Put("Dl.", "Vechi", "Ion\r\nC7", "Tel", "Mobil", "Fax", "Mail", "Str", "501", "Sat", "Tara");
        if (From("3.2.03")) Put(38000.0);
        Put(0, 0);
        // The order's own window has position 1 and is written in full before the identity data;
        // the panel with its member window follows later.
        Window(1);
        Identity();
        Put("", "", "", "", "", "24 Clar", 0xFFEEDD, "Alb", "Cu montaj", FOrder.Series, 5.0, 1.5);
        if (From("3.2.03")) Put(true);
        Put(0, 0);
        Panel();
        Accessories(true);
        Put(2, "SGToc", "SGCcv");
        Put(TableBytes({u"Pozitie"_s, u"Cantitate"_s, u"Valuta"_s}, {{1, 2.5, u"0"_s}, {2, 4.0, u"EUR"_s}}));
        Put(TableBytes({u"Denumire"_s, u"LatimeMaxPlaca"_s}, {{u"24 Clar"_s, 2000}}));
        Put(Markups(), "Standard", 39005.0);
        if (From("4.0.00")) Put("Montaj=1");
        if (From("3.1.00")) Put(" Lux\r\nMaro\r\nRest ");
        if (From("3.2.03")) Put(quint8(2));
        if (From("3.3.13")) Put(true);
        if (From("4.0.08")) Put(24, true);
        // E2 is â in Latin-1. The text is a plain literal, so the byte goes out unchanged.
        Put(-3, "Sf\xE2rsit");
        return FBytes;
    }

private:
    // Compares the versions as text, which gives the right order because they all have the form of
    // one digit, one digit and two digits: "3.3.21" is above "3.2.03" at the third character. A
    // part with more digits would break this.
    bool From(const char* version) const { return FOrder.Version >= version; }

    // writeBytes puts a 32-bit length before the bytes, so "Sat" takes 4 + 3 = 7 bytes.
    void PutOne(const QByteArray& bytes) { FOut.writeBytes(bytes.constData(), bytes.size()); }
    void PutOne(const char* text) { PutOne(QByteArray(text)); }
    // Only characters of Latin-1 can be carried over, which limits the series names that an order
    // may ask for.
    void PutOne(const QString& text) { PutOne(text.toLatin1()); }
    // The C++ type of a number decides its width in the file: false or a quint8 takes one byte, 0
    // four and 0.0 eight. Changing 0.0 to 0 in a call therefore changes the layout.
    void PutOne(auto number) { FOut << number; }
    // The fold over the comma operator writes the arguments from left to right.
    void Put(const auto&... values) { (PutOne(values), ...); }

    // Versions before 4.0.00 hold the same text wrapped in RTF.
    QByteArray Markups() const { return From("4.0.00") ? "Pret=1" : "{\\rtf1\\ansi Pret=1}"; }

    void Identity() {
        Put("Vechi.cfu");
        if (From("3.0.11")) Put("ana");
        if (From("4.0.00")) Put(0);
        Put("Popescu");
        // From 3.2.03 this block takes the place of the older one below. Version 3.1.00 writes
        // "AB", 12 and 7 alone, while 3.1.03 and 3.1.05 add the suffix.
        if (From("3.2.03")) return Put("CLIENT-1", 7, "Ioan", "A12", "V1", "Vanzator", "0711");
        Put("AB", 12, 7);
        if (From("3.1.03")) Put(FOrder.IdSuffix);
    }

    void Accessories(bool withOne) {
        Put(int(withOne));
        // This block follows the count even when the count is 0, so the early return has to come
        // after it.
        if (From("3.1.00")) Put(false, false, 1, true, "V", "Variabila", "1+1", 2.0, false);
        if (!withOne) return;
        Put(3.0, "Cheie", "Sus\r\nProcentRabat=7.5\r\nJos", 10.0, 20.0, true, "CHE", "CHM");
        if (From("3.3.21")) Put("CHO");
        if (From("4.0.00")) Put("Diverse");
        if (From("4.0.20")) Put(1000001);
    }

    // Of Sigma 60; total, inner and glass line lie 20 and 16 mm apart in all of them.
    void Profile(const char* code = "", const char* kind = "", double total = 0, const char* name = "Profil\r\n") {
        Put(code, name, FOrder.WindowSeries, "Alb", "", "Alb", kind);
        // A total of 64 gives 64, 44 and 48. Kind is compared with a QByteArray, so its characters
        // are compared and not its address.
        Put(total, total - 20, total - 16, 0.0, 12.0, kind == "Cercevea"_ba ? 20.0 : 0.0, 3.0, 0.0, 0, 0);
        Put(false, false, false, false, 0.0, 0.0);
        // The same two places hold texts from 4.0.00 on and integers before, so exactly one branch
        // must be written.
        if (From("4.0.00"))
            Put("TT45\r\nToc sudat", "TT45\r\nToc sudat");
        else
            Put(0, 0);
        Put("R61");
        if (From("3.2.03")) Put("Armatura", true, 0.0, 0.0, 0.0);
        // Each profile takes the next number, the first one 101, including the blank profiles of
        // rings.
        if (From("4.0.00")) Put(true, ++FProfileId);
        if (From("4.0.20")) Put(0, 0, 0, "", "", 0.0, 0.0, 4.0, 5.0);
    }

    // The value -1 stands for no parent, ring or sash.
    struct TOpening {
        int Number;
        QRectF Extent;
        int Parent = -1, Ring = -1, Sash = -1;
        bool Divided = false, Shaped = false;
    };

    void Shape(const QRectF& extent) {
        Put(4);
        // The corners run clockwise with Y downwards: for 900 by 1200 they are (0, 0), (900, 0),
        // (900, 1200) and (0, 1200). QRectF gives the true right and bottom edges, without the
        // offset of one that QRect has.
        for (QPointF corner : {extent.topLeft(), extent.topRight(), extent.bottomRight(), extent.bottomLeft()}) {
            Put(quint8(0), corner.x(), corner.y(), 0.0);
            Profile("T60", "Toc", 64);
            Put(false, 90.0);
        }
        Put(-1, -1, 0, -1);
    }

    void Opening(const TOpening& opening) {
        const QRectF& extent = opening.Extent;
        const bool hasSash = opening.Sash > 0;
        Put(opening.Number, extent.x(), extent.y(), extent.width(), extent.height());
        // A divided opening carries the data of its bar and the bar's profile; an undivided one
        // carries its sash number instead.
        if (opening.Divided) {
            Put(quint8(imVERTICAL), 2, 1, 600.0, 600.0, 1, 2, 3, -1, 0);
            Profile("B60", "Bandou", 38);
        } else {
            Put(quint8(imNU), 0, -1, -1, opening.Sash, -1);
        }
        Put(quint8(hasSash ? mdOBS : mdFIX), true, opening.Parent, opening.Ring);
        for (int side = 0; side < 4; ++side) { // top, left, bottom, right
            // Chooses the profile on each side. Openings in ring 2 have C60 all round. The right
            // side of opening 2 and the left side of opening 3 meet at the bar and get B60; the
            // remaining sides get T60.
            if (opening.Ring == 2)
                Profile("C60", "Cercevea", 76);
            else if ((opening.Number == 2 && side == 3) || (opening.Number == 3 && side == 1))
                Profile("B60", "Bandou", 38);
            else
                Profile("T60", "Toc", 64);
        }
        Put(1, "nefolosit", "24 Clar", "", "Standard");
        if (From("3.1.00")) Put("Lux");
        if (hasSash)
            Put("OBS", "Fereastra", "Feroline", "OB13");
        else
            Put("", "", "", "");
        Put(true, 0xFFEEDD, opening.Shaped);
        if (opening.Shaped) Shape(extent);
        // The flag is written a second time because the glazing bars have their own, and here they
        // go with the shaped opening.
        Put(opening.Shaped);
        if (opening.Shaped) {
            Put("SA1", "Spros", quint8(tsAPLICAT), 12.5, "Alb", "", "Alb", 1, "Maro", "08", "Color", 2, "Alb", "",
                "Alb", 3);
            Put(1, 400.0, 0.0, 0.0, 64.0, 836.0, 64.0, 64.0, 836.0, 836.0, true);
        }
        Put(hasSash);
        if (hasSash) Put(TableBytes({u"Cod"_s, u"Cantitate"_s}, {{u"B20"_s, 2.0}}));
        if (From("3.0.28")) Put(hasSash, 0);
        if (From("4.0.08")) Put(24, false);
    }

    void Ring(int number, int opening, int parent) {
        Put(number, 0.0, 0.0, 0.0, 0.0, opening, parent);
        // A ring carries a complete profile block even though its code is empty.
        Profile("", "", 0, "");
    }

    void Tree(bool member) {
        // The number is one less than the openings that follow: 0 for one and 3 for four. The
        // rings below are counted likewise, 0 for one and 1 for two.
        Put(member ? 0 : 3);
        if (member) {
            Opening({.Number = 1, .Extent = {0, 0, 900, 1200}, .Ring = 1, .Shaped = FOrder.PanelMemberHasShape});
        } else {
            Opening({.Number = 1, .Extent = {0, 0, 1200, 1400}, .Ring = 1, .Divided = true});
            Opening({.Number = 2, .Extent = {0, 0, 600, 1400}, .Parent = 1, .Sash = 2});
            Opening({.Number = 3, .Extent = {600, 0, 600, 1400}, .Parent = 1});
            // Lies 36 inside opening 2 at the left, top and bottom, as 1400 - 2 × 36 = 1328, and
            // ends at 36 + 554 = 590, 10 short of the bar line at 600.
            Opening({.Number = 4, .Extent = {36, 36, 554, 1328}, .Ring = 2});
        }
        Put(member ? 0 : 1);
        Ring(1, 1, -1);
        if (!member) Ring(2, 4, 2);
    }

    // The own window has one, at its top.
    void FrameExtensions(bool member) {
        // Before 4.1.02 two reals come first and all four sides have a profile, with an empty code
        // where there is no extension. From 4.1.02 each side starts with a count, and the profile
        // follows only if that is 1.
        if (!From("4.1.02")) Put(0.0, 0.0);
        // This order of sides differs from the one in Opening.
        for (int side = 0; side < 4; ++side) { // left, right, top, bottom
            const bool has = !member && side == 2;
            if (From("4.1.02")) Put(int(has));
            if (has || !From("4.1.02")) Profile(has ? "A60" : "", "AdausToc", 30, "Adaus");
            if (has && From("4.1.02")) Put(true);
        }
        Put(quint8(2), quint8(1), quint8(0), quint8(0));
    }

    void MarkupsAndCode(const char* code) {
        Put(false, Markups(), 0, 0.0);
        if (From("4.0.00")) Put("Montaj=2");
        Put(code);
    }

    void Remarks() {
        // This byte exists in 4.0.00 alone, hence the test for equality. That version writes the
        // byte and "Observatie"; 4.0.08 writes "Optimizat", "Observatie", 24 and true.
        if (FOrder.Version == "4.0.00") Put(quint8(0));
        if (From("4.0.06")) Put("Optimizat");
        if (From("4.0.00")) Put("Observatie");
        if (From("4.0.08")) Put(24, true);
    }

    void Window(int position) {
        // Positions above 999 are windows inside a panel, such as 2001. They get a different
        // opening block, one opening in place of four, and no frame extension.
        const bool member = position > 999;
        if (member)
            Put("Door", 1, 1, 0, 1, 0, 1, 1, 1, 1, 0, 0.0, 0, 0.0, 900.0, 1200.0);
        else
            Put("UsaBalcon", 4, 2, 3, 1, 2, 3, 4, 1, 1, 2, 4, 2, 2, 1, 0.0, 0.0, 1, 0.0, 0.0, 1200.0, 1400.0);
        Put("Alb", FOrder.WindowSeries + u"\r\nRenov"_s, "Standard", "Standard", 0, "24 Clar", "Cu montaj",
            "Fata\r\nSF", "Hol", 0);
        Tree(member);
        Accessories(false);
        Put(position, false);
        FrameExtensions(member);
        MarkupsAndCode("F1");
        if (From("3.1.00")) Put("Standard\r\nAlb");
        if (From("3.2.03")) Put(true, quint8(0));
        if (From("3.3.24")) Put(true);
        Remarks();
        if (From("4.0.20")) Put(member ? 0 : 55, 900);
    }

    void Panel() {
        Put(0);
        // The member window goes through the same method as the order's own; its position selects
        // the shorter form, and the same number is repeated below.
        Window(2001);
        Put(0, 0);
        Profile("I60", "Imbinare", 10);
        Put(10.0, 1200.0, 0.0, 900.0, quint8(ppVERTICAL), 1);
        Put("Terasa", "Cu montaj", 0, "24 Clar", FOrder.PanelSeries, "Alb", 3);
        Accessories(false);
        Put(2, 2001);
        MarkupsAndCode("P1");
        if (From("3.2.03")) Put(true, quint8(0));
        Remarks();
    }

    // Kept as a reference, so the order must live as long as the writer.
    const TLegacyOrder& FOrder;
    QByteArray FBytes;
    // Declared after FBytes, as the stream is constructed on that array.
    QDataStream FOut{&FBytes, QIODevice::WriteOnly};
    int FProfileId = 100;
};

} // namespace

// The writer is used for this one call and gone at its end, so every file starts with an empty
// buffer and fresh profile numbers.
QByteArray LegacyOrderFile(const TLegacyOrder& order) { return TLegacyWriter(order).Write(); }
