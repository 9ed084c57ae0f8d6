// The prepared pages and their file:
//   <preparedreport> <page …> <TfrxMemoView …/> <TfrxPictureView blob.Picture.Data="hash"/> </page> …
//   <blob hash="…">Base64</blob> … </preparedreport>
#include "platform/report/frxPreparedPages.h"

#include "platform/base/Check.h"
#include "platform/base/Exception.h"
#include "platform/report/frxReport.h"
#include "platform/report/objects/frxReportPage.h"
#include "platform/report/objects/frxView.h"

#include <QCryptographicHash>
#include <QXmlStreamReader>

namespace {
using TBlobs = std::map<QString, QByteArray>; // by hash
constexpr QStringView BlobPrefix = u"blob.";

QString ViewElement(const TfrxView& view, TBlobs& blobs) {
    QString text = u'<' + view.Class().Name + view.Diff(static_cast<const TfrxView&>(*view.Class().Make()));
    for (const TfrxClass* row = &view.Class(); row; row = row->Ancestor) {
        for (const TfrxProp& prop : row->Props) {
            const QByteArray bytes = prop.Kind == frxBytes ? prop.Get(view).toByteArray() : QByteArray();
            if (bytes.isEmpty()) continue;
            const QString hash =
                QString::fromLatin1(QCryptographicHash::hash(bytes, QCryptographicHash::Sha256).toHex());
            blobs.emplace(hash, bytes);
            text += frxAttr(BlobPrefix.toString() + prop.Name, hash);
        }
    }
    return text + u"/>\n"_s;
}

class TPagesReader {
public:
    explicit TPagesReader(QIODevice& from) : FXml(from.readAll()) {}

    std::vector<std::unique_ptr<TfrxReportPage>> Read() {
        if (!FXml.readNextStartElement() || FXml.name() != u"preparedreport") Fail();
        std::vector<std::unique_ptr<TfrxReportPage>> pages;
        while (FXml.readNextStartElement()) {
            if (FXml.name() == u"page") {
                ReadPage(*pages.emplace_back(std::make_unique<TfrxReportPage>()));
            } else {
                const QString hash = FXml.attributes().value(u"hash"_s).toString();
                FBlobs[hash] = QByteArray::fromBase64(FXml.readElementText().toLatin1());
            }
        }
        if (FXml.hasError()) Fail();
        for (const TWanted& wanted : FWanted) wanted.Prop->Set(*wanted.Object, FBlobs[wanted.Hash]);
        return pages;
    }

private:
    [[noreturn]] void Fail() const { throw Exception(u"Invalid prepared report, line %1"_s.arg(FXml.lineNumber())); }

    void ReadPage(TfrxReportPage& page) {
        SetAttributes(page);
        for (; FXml.readNextStartElement(); FXml.skipCurrentElement()) {
            const TfrxClass* row = frxFindClass(FXml.name());
            if (!row || !row->Descends(TfrxView::StaticClass())) Fail();
            SetAttributes(page.Add(row->Make()));
        }
    }

    void SetAttributes(TfrxComponent& object) {
        for (const QXmlStreamAttribute& a : FXml.attributes()) {
            if (!a.name().startsWith(BlobPrefix))
                object.SetAttribute(a.name(), a.value().toString());
            else if (const TfrxProp* prop = object.Class().FindProp(a.name().sliced(BlobPrefix.size())))
                FWanted.push_back({&object, prop, a.value().toString()});
        }
    }

    struct TWanted {
        TfrxComponent* Object;
        const TfrxProp* Prop;
        QString Hash;
    };
    QXmlStreamReader FXml;
    TBlobs FBlobs;
    std::vector<TWanted> FWanted;
};
} // namespace

TfrxPreparedPages::TfrxPreparedPages() = default;
TfrxPreparedPages::~TfrxPreparedPages() = default;

TfrxReportPage& TfrxPreparedPages::Page(int index) const {
    NV_CHECK(index >= 0 && index < Count());
    return *FPages[std::size_t(index)];
}

void TfrxPreparedPages::Clear(int keep) { FPages.resize(std::size_t(std::clamp(keep, 0, Count()))); }

TfrxReportPage& TfrxPreparedPages::Add(std::unique_ptr<TfrxReportPage> page, TfrxReport* report) {
    page->FTree.Parent = report; // without being among the report's objects
    return *FPages.emplace_back(std::move(page));
}

void TfrxPreparedPages::SaveToStream(QIODevice& to) const {
    const auto write = [&](const QString& text) {
        const QByteArray bytes = text.toUtf8();
        if (to.write(bytes) != bytes.size())
            throw Exception(u"Cannot write the prepared report. %1"_s.arg(to.errorString()));
    };
    TBlobs blobs;
    write(u"<?xml version=\"1.0\" encoding=\"utf-8\"?>\n<preparedreport>\n"_s);
    for (const auto& page : FPages) {
        write(u"<page%1%2>\n"_s.arg(frxAttr(u"PaperWidth"_s, page->PaperWidth),
                                    frxAttr(u"PaperHeight"_s, page->PaperHeight)));
        for (const auto& view : page->Objects()) write(ViewElement(static_cast<const TfrxView&>(*view), blobs));
        write(u"</page>\n"_s);
    }
    for (const auto& [hash, bytes] : blobs)
        write(u"<blob hash=\"%1\">%2</blob>\n"_s.arg(hash, QString::fromLatin1(bytes.toBase64())));
    write(u"</preparedreport>\n"_s);
}

void TfrxPreparedPages::LoadFromStream(QIODevice& from) { FPages = TPagesReader(from).Read(); }
