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
        // An empty text goes in quotes too, so a list with one empty text gives "" and an empty
        // list gives nothing, which SetCommaText can tell apart.
        bool plain = !line.isEmpty();
        for (QChar c : line) plain = plain && c > u' ' && c != u',' && c != u'"';
        parts += plain ? line : u'"' + QString(line).replace(u'"', u"\"\""_s) + u'"';
    }
    return parts.join(u',');
}

// Reads what CommaText writes and looser input too: blanks part texts just as commas do, so a b,c
// gives three lines.
void SetCommaText(TStringList& lines, const QString& text) {
    lines.Clear();
    qsizetype i = 0;
    auto blanks = [&] {
        while (i < text.size() && text[i] <= u' ') ++i;
    };
    for (blanks(); i < text.size(); blanks()) {
        QString part;
        if (text[i] == u'"') {
            // A quote ends the text unless another follows directly; such a pair stands for one
            // quote. Without a closing quote the text runs to the end.
            for (++i; i < text.size(); ++i) {
                if (text[i] == u'"' && (i + 1 >= text.size() || text[i + 1] != u'"')) break;
                if (text[i] == u'"') ++i;
                part += text[i];
            }
            // Past the closing quote. If there was none, i now lies one beyond the end, so what
            // follows must compare with < and not with !=.
            ++i;
        } else {
            while (i < text.size() && text[i] > u' ' && text[i] != u',') part += text[i++];
        }
        lines.Add(part);
        blanks();
        // Two commas in a row leave the next turn standing at a comma, where it reads an empty
        // text. After a last comma there is no further turn, so the empty text is added here.
        if (i < text.size() && text[i] == u',' && ++i >= text.size()) lines.Add(QString()); // "a," holds two
    }
}

// The first bytes decide the encoding; without a known mark the file is read as ANSI. If it cannot
// be opened, the exception comes before the lines are touched.
void LoadFromFile(TStringList& lines, const QString& name) {
    QFile file(CalePeDisc(name));
    if (!file.open(QIODevice::ReadOnly))
        throw Exception(u"Cannot open file \"%1\". %2"_s.arg(name, file.errorString()));
    const QByteArray bytes = file.readAll();
    // The mark is skipped as one UTF-16 unit and left out of the count: a file of 6 bytes gives 6
    // / 2 - 1 = 2 units.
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
    // Converted before the file is opened, as opening it for writing empties what was there.
    const QByteArray bytes = TextInANSI(lines.Text());
    // QFile buffers what it writes, so a full disk may show only in flush.
    if (!file.open(QIODevice::WriteOnly) || file.write(bytes) != bytes.size() || !file.flush())
        throw Exception(u"Cannot write file \"%1\". %2"_s.arg(name, file.errorString()));
}

// Handlers on the lines; the second kind also tells whoever follows the list.
template <class F>
ScriptHandler Reading(F f) {
    return [f](ScriptCall& c) -> V { return f(c.Instance<ScriptStrings>()->Lines(), c); };
}
template <class F>
ScriptHandler Changing(F f) {
    // Changed is called after f, once for the whole call, and not at all if f throws. A result of
    // f is held back until then.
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
// Limits the 64-bit number before it becomes an int. A plain cast would turn 4294967296 into 0 and
// hit the first line; here it becomes 2147483647, and anything below zero becomes -1.
int Index(ScriptCall& c, int i) { return int(std::clamp<qint64>(c[i].ToInt(), -1, std::numeric_limits<int>::max())); }
} // namespace

// Arguments arrive in c in the order of the declaration, and a setter's new value comes last: it
// is c[0] for Text, but c[1] for Strings, where c[0] is the index.
void RegisterScriptClasses(ScriptRegistry& registry) {
    registry.AddClass<ScriptVisible>(u"TObject"_s, {})
        .Method(u"procedure Free"_s,
                [](ScriptCall& c) -> V {
                    ScriptMachine::Of(c.Caller()).Free(c.Instance<ScriptVisible>());
                    return {};
                })
        .Method(u"function ClassName: String"_s, [](ScriptCall& c) -> V {
            return ScriptMachine::Of(c.Caller()).ClassNameOf(c.Instance<ScriptVisible>());
        });

    // Handlers that alter the lines go through Changing, the others through Reading. One that
    // altered them through Reading would leave the followers of the list untold.
    registry.AddClass<ScriptStrings>(u"TStrings"_s, u"TObject"_s)
        .Method(u"function Add(S: String): Integer"_s,
                Changing([](TStringList& l, ScriptCall& c) { return V(l.Add(c[0].ToText())); }))
        .Method(u"procedure Insert(Index: Integer; S: String)"_s,
                Changing([](TStringList& l, ScriptCall& c) { l.Insert(Index(c, 0), c[1].ToText()); }))
        .Method(u"procedure Delete(Index: Integer)"_s,
                Changing([](TStringList& l, ScriptCall& c) { l.Delete(Index(c, 0)); }))
        .Method(u"procedure Clear"_s, Changing([](TStringList& l, ScriptCall&) { l.Clear(); }))
        .Method(u"function IndexOf(S: String): Integer"_s,
                Reading([](TStringList& l, ScriptCall& c) { return l.IndexOf(c[0].ToText()); }))
        .Method(u"procedure Sort"_s, Changing([](TStringList& l, ScriptCall&) { l.Sort(); }))
        .Method(u"procedure LoadFromFile(FileName: String)"_s,
                Changing([](TStringList& l, ScriptCall& c) { LoadFromFile(l, c[0].ToText()); }))
        .Method(u"procedure SaveToFile(FileName: String)"_s,
                Reading([](TStringList& l, ScriptCall& c) { return SaveToFile(l, c[0].ToText()), V(); }))
        .Property(u"Count: Integer"_s, Reading([](TStringList& l, ScriptCall&) { return l.Count(); }))
        .Property(u"Sorted: Boolean"_s, Reading([](TStringList& l, ScriptCall&) { return l.Sorted(); }),
                  Changing([](TStringList& l, ScriptCall& c) { l.SetSorted(c[0].ToBool()); }))
        .Property(u"Text: String"_s, Reading([](TStringList& l, ScriptCall&) { return l.Text(); }),
                  Changing([](TStringList& l, ScriptCall& c) { l.SetText(c[0].ToText()); }))
        .Property(u"CommaText: String"_s, Reading([](TStringList& l, ScriptCall&) { return CommaText(l); }),
                  Changing([](TStringList& l, ScriptCall& c) { SetCommaText(l, c[0].ToText()); }))
        .Property(u"default Strings[Index: Integer]: String"_s,
                  Reading([](TStringList& l, ScriptCall& c) { return l[Index(c, 0)]; }),
                  Changing([](TStringList& l, ScriptCall& c) { l.SetString(Index(c, 0), c[1].ToText()); }))
        .Property(u"Names[Index: Integer]: String"_s,
                  Reading([](TStringList& l, ScriptCall& c) { return l.Names(Index(c, 0)); }))
        .Property(u"Values[Name: String]: String"_s,
                  Reading([](TStringList& l, ScriptCall& c) { return l.Values(c[0].ToText()); }),
                  Changing([](TStringList& l, ScriptCall& c) { l.SetValue(c[0].ToText(), c[1].ToText()); }));

    registry.AddClass<ScriptStringList>(u"TStringList"_s, u"TStrings"_s)
        .Constructor(u"constructor Create"_s, [](ScriptCall&) { return std::make_unique<ScriptStringList>(); });
}
