// The classes of the script language itself: objects in general and lists of texts.
#include "platform/base/Cai.h"
#include "platform/script/ScriptFunction.h"
#include "platform/script/ScriptMachine.h"
#include "platform/script/ScriptStrings.h"

#include <QFile>

using V = ScriptValue;

namespace {
// Texts separated by commas, in quotes where they hold blanks, commas or quotes.
QString CommaText(const TStringList& lines) {
    QStringList parts;
    for (const QString& line : lines) {
        bool plain = !line.isEmpty();
        for (QChar c : line) plain = plain && c > u' ' && c != u',' && c != u'"';
        parts += plain ? line : u'"' + QString(line).replace(u'"', QStringLiteral("\"\"")) + u'"';
    }
    return parts.join(u',');
}

void SetCommaText(TStringList& lines, const QString& text) {
    lines.Clear();
    qsizetype i = 0;
    auto blanks = [&] {
        while (i < text.size() && text[i] <= u' ') ++i;
    };
    for (blanks(); i < text.size(); blanks()) {
        QString part;
        if (text[i] == u'"') {
            for (++i; i < text.size(); ++i) {
                if (text[i] == u'"' && (i + 1 >= text.size() || text[i + 1] != u'"')) break;
                if (text[i] == u'"') ++i;
                part += text[i];
            }
            ++i;
        } else {
            while (i < text.size() && text[i] > u' ' && text[i] != u',') part += text[i++];
        }
        lines.Add(part);
        blanks();
        if (i < text.size() && text[i] == u',' && ++i >= text.size()) lines.Add(QString()); // "a," holds two
    }
}

void LoadFromFile(TStringList& lines, const QString& name) {
    QFile file(CalePeDisc(name));
    if (!file.open(QIODevice::ReadOnly))
        throw Exception(QStringLiteral("Cannot open file \"%1\". %2").arg(name, file.errorString()));
    const QByteArray bytes = file.readAll();
    if (bytes.startsWith("\xff\xfe"))
        lines.SetText(
            QString::fromUtf16(reinterpret_cast<const char16_t*>(bytes.constData()) + 1, bytes.size() / 2 - 1));
    else if (bytes.startsWith("\xef\xbb\xbf"))
        lines.SetText(QString::fromUtf8(bytes.sliced(3)));
    else
        lines.SetText(ANSIInText(bytes));
}

void SaveToFile(const TStringList& lines, const QString& name) {
    QFile file(CalePeDisc(name));
    const QByteArray bytes = TextInANSI(lines.Text());
    if (!file.open(QIODevice::WriteOnly) || file.write(bytes) != bytes.size() || !file.flush())
        throw Exception(QStringLiteral("Cannot write file \"%1\". %2").arg(name, file.errorString()));
}

// Handlers on the lines; the second kind also tells whoever follows the list.
template <class F>
ScriptHandler Reading(F f) {
    return [f](ScriptCall& c) -> V { return f(c.Instance<ScriptStrings>()->Lines(), c); };
}
template <class F>
ScriptHandler Changing(F f) {
    return [f](ScriptCall& c) -> V {
        ScriptStrings& strings = *c.Instance<ScriptStrings>();
        V result;
        if constexpr (std::is_void_v<decltype(f(strings.Lines(), c))>)
            f(strings.Lines(), c);
        else
            result = f(strings.Lines(), c);
        strings.Changed();
        return result;
    };
}
int Index(ScriptCall& c, int i) { return int(std::clamp<qint64>(c[i].ToInt(), -1, std::numeric_limits<int>::max())); }
} // namespace

void RegisterScriptClasses(ScriptRegistry& registry) {
    registry.AddClass<ScriptVisible>(QStringLiteral("TObject"), {})
        .Method(QStringLiteral("procedure Free"),
                [](ScriptCall& c) -> V {
                    ScriptMachine::Of(c.Caller()).Free(c.Instance<ScriptVisible>());
                    return {};
                })
        .Method(QStringLiteral("function ClassName: String"), [](ScriptCall& c) -> V {
            return ScriptMachine::Of(c.Caller()).ClassNameOf(c.Instance<ScriptVisible>());
        });

    registry.AddClass<ScriptStrings>(QStringLiteral("TStrings"), QStringLiteral("TObject"))
        .Method(QStringLiteral("function Add(S: String): Integer"),
                Changing([](TStringList& l, ScriptCall& c) { return V(l.Add(c[0].ToText())); }))
        .Method(QStringLiteral("procedure Insert(Index: Integer; S: String)"),
                Changing([](TStringList& l, ScriptCall& c) { l.Insert(Index(c, 0), c[1].ToText()); }))
        .Method(QStringLiteral("procedure Delete(Index: Integer)"),
                Changing([](TStringList& l, ScriptCall& c) { l.Delete(Index(c, 0)); }))
        .Method(QStringLiteral("procedure Clear"), Changing([](TStringList& l, ScriptCall&) { l.Clear(); }))
        .Method(QStringLiteral("function IndexOf(S: String): Integer"),
                Reading([](TStringList& l, ScriptCall& c) { return l.IndexOf(c[0].ToText()); }))
        .Method(QStringLiteral("procedure Sort"), Changing([](TStringList& l, ScriptCall&) { l.Sort(); }))
        .Method(QStringLiteral("procedure LoadFromFile(FileName: String)"),
                Changing([](TStringList& l, ScriptCall& c) { LoadFromFile(l, c[0].ToText()); }))
        .Method(QStringLiteral("procedure SaveToFile(FileName: String)"),
                Reading([](TStringList& l, ScriptCall& c) { return SaveToFile(l, c[0].ToText()), V(); }))
        .Property(QStringLiteral("Count: Integer"), Reading([](TStringList& l, ScriptCall&) { return l.Count(); }))
        .Property(QStringLiteral("Sorted: Boolean"), Reading([](TStringList& l, ScriptCall&) { return l.Sorted(); }),
                  Changing([](TStringList& l, ScriptCall& c) { l.SetSorted(c[0].ToBool()); }))
        .Property(QStringLiteral("Text: String"), Reading([](TStringList& l, ScriptCall&) { return l.Text(); }),
                  Changing([](TStringList& l, ScriptCall& c) { l.SetText(c[0].ToText()); }))
        .Property(QStringLiteral("CommaText: String"),
                  Reading([](TStringList& l, ScriptCall&) { return CommaText(l); }),
                  Changing([](TStringList& l, ScriptCall& c) { SetCommaText(l, c[0].ToText()); }))
        .Property(QStringLiteral("default Strings[Index: Integer]: String"),
                  Reading([](TStringList& l, ScriptCall& c) { return l[Index(c, 0)]; }),
                  Changing([](TStringList& l, ScriptCall& c) { l.SetString(Index(c, 0), c[1].ToText()); }))
        .Property(QStringLiteral("Names[Index: Integer]: String"),
                  Reading([](TStringList& l, ScriptCall& c) { return l.Names(Index(c, 0)); }))
        .Property(QStringLiteral("Values[Name: String]: String"),
                  Reading([](TStringList& l, ScriptCall& c) { return l.Values(c[0].ToText()); }),
                  Changing([](TStringList& l, ScriptCall& c) { l.SetValue(c[0].ToText(), c[1].ToText()); }));

    registry.AddClass<ScriptStringList>(QStringLiteral("TStringList"), QStringLiteral("TStrings"))
        .Constructor(QStringLiteral("constructor Create"),
                     [](ScriptCall&) { return std::make_unique<ScriptStringList>(); });
}
