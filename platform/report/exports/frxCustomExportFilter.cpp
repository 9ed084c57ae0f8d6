// What all export filters share: the choice of pages, and where the bytes go.
#include "platform/report/exports/frxCustomExportFilter.h"

#include "platform/base/Cai.h"
#include "platform/base/Exception.h"
#include "platform/report/objects/frxView.h"

#include <QSaveFile>

// Turns a text of page ranges into page indexes, completes the file name before an export, and
// delivers the finished bytes to a stream or a file. Pages are tested one by one against the
// ranges, so the result ascends without duplicates whatever the order in the text. Start must run
// before Write, since it puts the folder into FileName.
QList<int> frxChosenPages(const QString& pageNumbers, int count) {
    const QStringList ranges = QString(pageNumbers).remove(u' ').split(u',', Qt::SkipEmptyParts);
    QList<int> pages;
    for (int page = 1; page <= count; ++page) {
        // An open range works at both ends: "5-" has an empty last part and no upper bound, and
        // "-3" starts from 0, giving pages 1 to 3.
        const auto holds = [page](const QString& range) {
            const QString last = range.section(u'-', -1);
            return page >= range.section(u'-', 0, 0).toInt() && (last.isEmpty() || page <= last.toInt());
        };
        if (ranges.isEmpty() || std::ranges::any_of(ranges, holds)) pages << page - 1;
    }
    return pages;
}

bool TfrxCustomExportFilter::Start() {
    if (!FileName.isEmpty() && !DefaultPath.isEmpty() && ExtrageCaleFisier(FileName).isEmpty())
        FileName = DefaultPath + u'/' + FileName;
    return Stream || !FileName.isEmpty();
}

bool TfrxCustomExportFilter::Wanted(const TfrxView& view) const { return view.Printable || ExportNotPrintable; }

void TfrxCustomExportFilter::Write(const QByteArray& bytes, const QString& fileName) const {
    // The file name plays no part here, so several pictures written to one stream follow one
    // another.
    if (Stream) {
        if (Stream->write(bytes) != bytes.size())
            throw Exception(u"Cannot write the document. %1"_s.arg(Stream->errorString()));
        return;
    }
    // Nothing replaces an existing file until commit; after a failure the old one remains.
    QSaveFile file(CalePeDisc(fileName));
    if (!file.open(QIODevice::WriteOnly) || file.write(bytes) != bytes.size() || !file.commit())
        throw Exception(u"Cannot write file \"%1\". %2"_s.arg(fileName, file.errorString()));
}
