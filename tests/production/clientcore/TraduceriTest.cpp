// What the screens of all programs say stands in their sources in Romanian, and must have its English in the table of the
// sample plant, which a plant installs too.
#include "KSComponents/data/KSClientDataSet.h"
#include "platform/data/Field.h"
#include "samples/PlantFiles.h"

#include <QDirIterator>
#include <QRegularExpression>
#include <QSet>
#include <QTemporaryDir>
#include <gtest/gtest.h>

namespace {

struct TPattern {
    const char* Files;
    QRegularExpression Text; // its first group: a text, or the name of a message
};

const QString Literal = uR"x(u"((?:[^"\\]|\\.)*)")x"_s;

const std::vector<TPattern>& Patterns() {
    static const std::vector<TPattern> patterns = {
        {"html", QRegularExpression(uR"x(\sdata-t(?:\s[^>]*)?>([^<]+)<)x"_s)},
        {"js", QRegularExpression(uR"x(\btranslate\("([^"]+)"\))x"_s)},
        {"cpp", QRegularExpression(uR"x(\b(rs[A-Z_]\w+))x"_s)},
        {"cpp",
         QRegularExpression(
             uR"x(\b(?:Mesaj|Translate|TranslateText|TraduceTextGeneral|Intreaba)\((?:[^"();]*,)?\s*)x"_s + Literal)},
        {"cpp",
         QRegularExpression(uR"x(^ *\{u"\w+", )x"_s + Literal + uR"x(\},$)x"_s, QRegularExpression::MultilineOption)},
        // Whatever else has Romanian letters is for people.
        {"cpp", QRegularExpression(uR"x(u"((?:[^"\\]|\\.)*[ăâîșțĂÂÎȘȚ](?:[^"\\]|\\.)*)")x"_s)},
    };
    return patterns;
}

QString Unquoted(QString text) { return text.replace(u"\\\""_s, u"\""_s).replace(u"\\n"_s, u"\n"_s).simplified(); }

TEST(Translations, EveryTextOfTheScreensHasItsEnglish) {
    const QTemporaryDir plant;
    MakePlantFiles(plant.path(), plant.path());
    TKSClientDataSet table;
    table.LoadFromFile(plant.filePath(u"Translation/English.cds"_s));
    QSet<QString> known, captions; // a page finds its captions among the texts without a name
    for (; !table.Eof(); table.Next()) {
        if (table.FieldByName(u"Traducere"_s).AsString().isEmpty()) continue;
        const QString name = table.FieldByName(u"Nume"_s).AsString();
        const QString text = table.FieldByName(u"Text"_s).AsString().simplified();
        known << name << text;
        if (name.isEmpty()) captions << text;
    }

    int found = 0;
    for (const char* folder : {"production", "platform/web", "platform/desktop"})
        for (QDirIterator files(QStringLiteral(NV_SOURCES) + QLatin1String(folder), QDir::Files,
                                QDirIterator::Subdirectories);
             files.hasNext();) {
            QFile file(files.next());
            // The exporter has no screens, and Qt's own dialogs are in English before their Romanian texts are put in.
            if (file.fileName().contains(u"/exporter/"_s) || file.fileName().endsWith(u"/TexteQt.cpp"_s)) continue;
            ASSERT_TRUE(file.open(QIODevice::ReadOnly));
            const QString source = QString::fromUtf8(file.readAll());
            for (const TPattern& pattern : Patterns())
                if (QFileInfo(file).suffix() == QLatin1String(pattern.Files))
                    for (auto texts = pattern.Text.globalMatch(source); texts.hasNext(); ++found) {
                        const QString text = Unquoted(texts.next().captured(1));
                        EXPECT_TRUE((pattern.Files == "cpp"_L1 ? known : captions).contains(text))
                            << text.toStdString() << "\n  in " << files.filePath().toStdString();
                    }
        }
    EXPECT_GT(found, 500);
}

} // namespace
