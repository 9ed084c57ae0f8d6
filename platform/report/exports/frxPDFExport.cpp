// PDF through Qt's writer, with the document's information added behind it.
#include "platform/report/exports/frxPDFExport.h"

#include "platform/base/Check.h"
#include "platform/report/exports/frxPaper.h"
#include "platform/report/objects/frxView.h"

#include <QBuffer>
#include <QPainter>
#include <QPdfWriter>
#include <QRegularExpression>

namespace {
// Draws pages through a QPdfWriter into memory, then appends the document information and hands
// the bytes to Write. The first StartPage creates the document, so ExportObject and Finish need a
// page begun before them. Finish and Abandon both leave FDocument empty. The writer and the
// scaling of views share this resolution: 600 / 96 makes 6.25 dots of each pixel.
constexpr int Resolution = 600;

QString InfoEntry(const QString& key, const QString& text) {
    QString hex = u"FEFF"_s;
    // Four hex digits for each UTF-16 unit behind the byte order mark, so "A" becomes FEFF0041 and
    // brackets need no escaping.
    for (QChar c : text) hex += u"%1"_s.arg(int(c.unicode()), 4, 16, QChar(u'0'));
    return u"/%1 <%2>\n"_s.arg(key, hex);
}

QString Captured(const QString& text, const QString& form) { return QRegularExpression(form).match(text).captured(1); }
} // namespace

struct TfrxPDFExport::TDocument {
    TDocument() {
        Bytes.open(QIODevice::WriteOnly);
        Writer.setResolution(Resolution);
    }
    // The order matters: members are destroyed from the last to the first, so the painter goes
    // before its writer and the writer before its buffer.
    QBuffer Bytes;
    QPdfWriter Writer{&Bytes};
    QPainter Canvas;
};

TfrxPDFExport::TfrxPDFExport() {
    DefaultExt = u"pdf"_s;
    FilterDesc = u"PDF file"_s;
}

TfrxPDFExport::~TfrxPDFExport() = default;

void TfrxPDFExport::StartPage(const TfrxReportPage& page, int) {
    if (!FDocument) FDocument = std::make_unique<TDocument>();
    frxBeginPaper(FDocument->Writer, FDocument->Canvas, page);
}

void TfrxPDFExport::ExportObject(TfrxView& view) {
    if (Wanted(view)) frxDraw(view, FDocument->Canvas, Resolution / 96.0, Resolution / 96.0);
}

void TfrxPDFExport::Finish() {
    // Moved out first, so the document is freed even if Write raises.
    const std::unique_ptr<TDocument> document = std::move(FDocument);
    // Ending the painter completes the PDF; WithInfo needs the trailer written here.
    document->Canvas.end();
    Write(WithInfo(document->Bytes.data()), FileName);
}

void TfrxPDFExport::Abandon() { FDocument.reset(); }

// Qt writes no author or subject. An update section replaces the Info object: the object under its old number, a
// cross-reference of that one entry, and the old trailer pointing back to the old cross-reference.
QByteArray TfrxPDFExport::WithInfo(const QByteArray& pdf) const {
    const QString end = QString::fromLatin1(pdf.mid(pdf.lastIndexOf("trailer")));
    const QString trailer = Captured(end, uR"(<<([\s\S]*)>>)"_s), number = Captured(trailer, uR"(/Info (\d+) 0 R)"_s);
    const QString previous = Captured(end, uR"(startxref\s+(\d+))"_s);
    NV_CHECK(!number.isEmpty() && !previous.isEmpty());
    // Carried over because the new object replaces the old one whole.
    const QString created =
        Captured(QString::fromLatin1(pdf.mid(pdf.indexOf("/CreationDate"), 100)), uR"((/CreationDate \(.*?\)))"_s);

    const QString object = number + u" 0 obj\n<<\n"_s + InfoEntry(u"Title"_s, Title) + InfoEntry(u"Author"_s, Author) +
                           InfoEntry(u"Subject"_s, Subject) + InfoEntry(u"Creator"_s, Creator) +
                           InfoEntry(u"Producer"_s, Producer) + created + u"\n>>\nendobj\n"_s;
    // The object starts where the old file ends, so its offset is the old size, padded to the ten
    // digits of an entry: 1234 becomes 0000001234. The new cross-reference follows the object.
    const QString update =
        u"xref\n0 1\n0000000000 65535 f \n%1 1\n%2 00000 n \ntrailer\n<<%3/Prev %4\n>>\nstartxref\n%5\n"_s.arg(
            number, QString::number(pdf.size()).rightJustified(10, u'0'), trailer, previous,
            QString::number(pdf.size() + object.size()));
    return pdf + (object + update + u"%%EOF\n"_s).toLatin1();
}
