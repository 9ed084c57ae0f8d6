// Reads the sources of the sample plant.
#include "samples/SourceTables.h"

#include "platform/base/Exception.h"

#include <QFile>

QString ReadSourceText(const QString& file) {
    QFile f(QStringLiteral(NV_SAMPLES) + file);
    if (!f.open(QIODevice::ReadOnly)) throw Exception(f.fileName() + QStringLiteral(": ") + f.errorString());
    return QString::fromUtf8(f.readAll());
}

std::vector<TSourceTable> ReadSourceTables(const QString& file, const std::function<QString(QString)>& complete) {
    QString text = ReadSourceText(file);
    if (complete) text = complete(std::move(text));
    std::vector<TSourceTable> tables;
    int number = 0;
    for (const QString& line : text.split(u'\n')) {
        ++number;
        if (line.isEmpty() || line.startsWith(QLatin1String("//"))) continue;
        if (line.startsWith(u'@')) {
            const qsizetype blank = line.indexOf(u' ');
            tables.push_back({line.mid(1, blank - 1), line.mid(blank + 1).split(u'|'), {}});
            continue;
        }
        QStringList cells = line.split(u'|');
        if (tables.empty() || cells.size() > tables.back().Columns.size())
            throw Exception(QStringLiteral("%1:%2: %3").arg(file).arg(number).arg(line));
        while (cells.size() < tables.back().Columns.size()) cells << QString();
        for (QString& cell : cells) cell.replace(QLatin1String("\\n"), QLatin1String("\n"));
        tables.back().Rows.push_back(std::move(cells));
    }
    return tables;
}
