// The rules of a text list: one comparison serves sorting, bisection and search, so that they always agree.
#include "platform/base/StringList.h"

#include "platform/base/Exception.h"

#include <QCollator>
#include <algorithm>

// Keeps a list of texts that can be sorted, searched, read as name and value, or joined and split
// as lines. Texts and rules sit together in one data object: reading goes through Date(), which
// also serves a list that has none, and writing through DateProprii(), which makes it when needed.
// While Sorted is set, additions and replacements are placed by LocOrdonat, and a changed
// comparison rule sorts again, because bisection works only on texts ordered by the current
// Compara.
struct TStringList::TDate : QSharedData {
    QStringList Texte;
    QChar Separator = u'=';
    // Consulted only by Add on a sorted list.
    TDuplicates Duplicates = dupIgnore;
    bool CaseSensitive = false;
    bool UseLocale = true;
    bool Sorted = false;

    Qt::CaseSensitivity Litere() const { return CaseSensitive ? Qt::CaseSensitive : Qt::CaseInsensitive; }

    int Compara(const QString& a, const QString& b) const {
        if (!UseLocale) return a.compare(b, Litere());
        // Built at the thread's first comparison by locale and kept, since a collator is costly to
        // make and must not be shared between threads without a lock.
        thread_local const QCollator cuLitere = Colator(Qt::CaseSensitive), faraLitere = Colator(Qt::CaseInsensitive);
        return (CaseSensitive ? cuLitere : faraLitere).compare(a, b);
    }

    // Decides most pairs without the collator. i stops at the first difference: "abc" and "abd"
    // part at c and d, so they differ at once, while "ab" and "abé" part at the end and é, which
    // is left to Compara.
    bool Egale(const QString& a, const QString& b) const {
        const qsizetype capat = std::min(a.size(), b.size());
        qsizetype i = 0;
        while (i < capat && (a[i] == b[i] || (!CaseSensitive && a[i].toCaseFolded() == b[i].toCaseFolded()))) ++i;
        if (i == a.size() && i == b.size()) return true;
        // Texts that part at different letters or digits of ASCII are equal in no language: no need for the collator.
        const auto simplu = [i](const QString& s) {
            // The end of a text counts as a plain character, so "ab" and "abc" also part without
            // the collator.
            const char16_t c = i == s.size() ? u'0' : s[i].unicode();
            return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9');
        };
        return UseLocale && !(simplu(a) && simplu(b)) && Compara(a, b) == 0;
    }

    // The first place whose text is not below s.
    int LocOrdonat(const QString& s) const {
        // Gives the size of the list when every text is below s; for "b" in "a", "c" it gives 1.
        const auto loc = std::lower_bound(Texte.cbegin(), Texte.cend(), s,
                                          [this](const QString& a, const QString& b) { return Compara(a, b) < 0; });
        return int(loc - Texte.cbegin());
    }

    void Ordoneaza() {
        // Stable, so texts that compare equal keep their order: without case, "b", "A", "a"
        // becomes "A", "a", "b".
        std::stable_sort(Texte.begin(), Texte.end(),
                         [this](const QString& a, const QString& b) { return Compara(a, b) < 0; });
    }

    // capat is the first index no longer allowed; Insert passes Count() + 1, so that it can also
    // append.
    void Verifica(int i, int capat) const {
        if (i < 0 || i >= capat)
            throw EArgumentOutOfRangeException(u"Index in afara listei: %1 din %2"_s.arg(i).arg(Texte.size()));
    }

private:
    static QCollator Colator(Qt::CaseSensitivity litere) {
        QCollator c;
        c.setCaseSensitivity(litere);
        return c;
    }
};

// A list without texts and with the rules of the start has no data of its own.
const TStringList::TDate& TStringList::Date() const {
    static const TDate gol;
    return FDate ? *FDate : gol;
}

TStringList::TDate& TStringList::DateProprii() {
    if (!FDate) FDate = new TDate;
    return *FDate;
}

TStringList::TStringList() = default;
TStringList::TStringList(std::initializer_list<QString> texte) : TStringList(QStringList(texte)) {}
TStringList::TStringList(const QStringList& texte) { DateProprii().Texte = texte; }
TStringList::TStringList(const TStringList&) = default;
TStringList::TStringList(TStringList&&) noexcept = default;
TStringList& TStringList::operator=(const TStringList&) = default;
TStringList& TStringList::operator=(TStringList&&) noexcept = default;
TStringList::~TStringList() = default;

bool TStringList::CaseSensitive() const { return Date().CaseSensitive; }
bool TStringList::UseLocale() const { return Date().UseLocale; }
bool TStringList::Sorted() const { return Date().Sorted; }
TDuplicates TStringList::Duplicates() const { return Date().Duplicates; }
QChar TStringList::NameValueSeparator() const { return Date().Separator; }

void TStringList::SetCaseSensitive(bool v) {
    if (v == CaseSensitive()) return;
    DateProprii().CaseSensitive = v;
    // The old order may be wrong under the new comparison, and bisection would then miss texts.
    if (Sorted()) Sort();
}

void TStringList::SetUseLocale(bool v) {
    if (v == UseLocale()) return;
    DateProprii().UseLocale = v;
    if (Sorted()) Sort();
}

void TStringList::SetSorted(bool v) {
    if (v == Sorted()) return;
    DateProprii().Sorted = v;
    if (v) Sort();
}

void TStringList::SetDuplicates(TDuplicates v) { DateProprii().Duplicates = v; }
void TStringList::SetNameValueSeparator(QChar v) { DateProprii().Separator = v; }

int TStringList::Count() const { return int(Date().Texte.size()); }

const QString& TStringList::operator[](int i) const {
    const TDate& d = Date();
    d.Verifica(i, Count());
    return d.Texte[i];
}

void TStringList::SetString(int i, const QString& s) {
    // Checked through Date(), so a bad index throws before anything is created or changed.
    Date().Verifica(i, Count());
    TDate& d = DateProprii();
    if (!d.Sorted) {
        d.Texte[i] = s;
        return;
    }
    const QString text = s; // s may be the very text that goes
    d.Texte.removeAt(i);
    // The place is sought after the removal, among texts still in order: in "a", "c", "e", setting
    // 0 to "d" leaves "c", "e" and puts it at 1. The text may thus end at another index than i.
    d.Texte.insert(d.LocOrdonat(text), text);
}

int TStringList::Add(const QString& s) {
    TDate& d = DateProprii();
    if (!d.Sorted) {
        d.Texte.append(s);
        return int(d.Texte.size()) - 1;
    }
    const int loc = d.LocOrdonat(s);
    // LocOrdonat gives the first text not below s, so an equal one can only begin there and one
    // comparison is enough. dupIgnore answers with the place of the text already present;
    // dupAccept inserts before its equals.
    if (d.Duplicates != dupAccept && loc < d.Texte.size() && d.Compara(d.Texte[loc], s) == 0) {
        if (d.Duplicates == dupError) throw Exception(u"Textul exista deja in lista: %1"_s.arg(s));
        return loc;
    }
    d.Texte.insert(loc, s);
    return loc;
}

void TStringList::AddStrings(const TStringList& altele) { AddStrings(altele.ToQStringList()); }

void TStringList::AddStrings(const QStringList& altele) {
    if (altele.isEmpty()) return;
    if (!Sorted()) {
        DateProprii().Texte.append(QStringList(altele)); // a copy: it may be this list's own
        return;
    }
    // One by one, so that each text finds its place and obeys Duplicates. The copy keeps the loop
    // steady when altele is this list's own.
    for (const QString& s : QStringList(altele)) Add(s);
}

void TStringList::Insert(int i, const QString& s) {
    Date().Verifica(i, Count() + 1);
    TDate& d = DateProprii();
    // In a sorted list i is only checked; the order decides the place.
    d.Texte.insert(d.Sorted ? d.LocOrdonat(s) : i, s);
}

void TStringList::Delete(int i) {
    Date().Verifica(i, Count());
    DateProprii().Texte.removeAt(i);
}

void TStringList::Clear() {
    if (!IsEmpty()) DateProprii().Texte.clear();
}

void TStringList::Exchange(int i, int j) {
    Date().Verifica(i, Count());
    Date().Verifica(j, Count());
    // A sorted list stays as it is, since a swap would break its order.
    if (!Sorted()) DateProprii().Texte.swapItemsAt(i, j);
}

void TStringList::Sort() {
    if (Count() > 1) DateProprii().Ordoneaza();
}

int TStringList::IndexOf(const QString& s) const {
    const TDate& d = Date();
    if (d.Sorted) {
        const int loc = d.LocOrdonat(s);
        // With several equal texts this is the first of them.
        return loc < d.Texte.size() && d.Compara(d.Texte[loc], s) == 0 ? loc : -1;
    }
    for (int i = 0; i < d.Texte.size(); ++i)
        if (d.Egale(d.Texte[i], s)) return i;
    return -1;
}

QString TStringList::Text() const {
    const QStringList& texte = ToQStringList();
    qsizetype lungime = 0;
    // Two more for the line end, so the text is allocated once.
    for (const QString& s : texte) lungime += s.size() + 2;
    QString text;
    text.reserve(lungime);
    for (const QString& s : texte) text.append(s).append(u"\r\n");
    return text;
}

void TStringList::SetText(const QString& text) {
    QStringList linii;
    qsizetype inceput = 0;
    for (qsizetype i = 0; i < text.size(); ++i) {
        if (text[i] != u'\n' && text[i] != u'\r') continue;
        linii.append(text.mid(inceput, i - inceput));
        // CR LF is one line end, while a lone CR or LF is one too: "a\r\n\nb" gives "a", "", "b".
        if (text[i] == u'\r' && i + 1 < text.size() && text[i + 1] == u'\n') ++i;
        inceput = i + 1;
    }
    // Only a last line without an end is left here, so what Text() wrote gains no empty line when
    // read back.
    if (inceput < text.size()) linii.append(text.mid(inceput));
    // Clear keeps the rules, so a sorted list orders the new lines and applies Duplicates to them.
    Clear();
    AddStrings(linii);
}

QString TStringList::Names(int i) const {
    const QString& linie = (*this)[i];
    // Without a separator indexOf gives -1, raised to 0: the name is empty.
    return linie.left(std::max<qsizetype>(linie.indexOf(NameValueSeparator()), 0));
}

QString TStringList::ValueFromIndex(int i) const {
    const QString& linie = (*this)[i];
    const qsizetype loc = linie.indexOf(NameValueSeparator());
    // Only the first separator divides: "a=b=c" has the value "b=c".
    return loc < 0 ? QString() : linie.mid(loc + 1);
}

int TStringList::IndexOfName(const QString& name) const {
    const TDate& d = Date();
    // A name ends at the first separator, so it cannot contain one; "a=b" must not match "a=b=c".
    if (name.contains(d.Separator)) return -1;
    for (int i = 0; i < d.Texte.size(); ++i) {
        const QString& linie = d.Texte[i];
        // The size test guards the index. Looking at the separator first passes over most lines
        // cheaply and keeps "ab" from matching "abc=1". Case is ignored whatever CaseSensitive
        // says.
        if (linie.size() > name.size() && linie[name.size()] == d.Separator &&
            linie.startsWith(name, Qt::CaseInsensitive))
            return i;
    }
    return -1;
}

QString TStringList::Values(const QString& name) const {
    const int i = IndexOfName(name);
    return i < 0 ? QString() : (*this)[i].mid(name.size() + 1);
}

void TStringList::SetValue(const QString& name, const QString& value) {
    const int i = IndexOfName(name);
    // An empty value removes the line, so "name=" is never written here.
    if (value.isEmpty()) {
        if (i >= 0) Delete(i);
        return;
    }
    const QString linie = name + NameValueSeparator() + value;
    if (i >= 0) {
        // SetString moves the line when the list is sorted, as the new value may change its order.
        SetString(i, linie);
    } else {
        Add(linie);
    }
}

// Gives the texts themselves, not a copy, so a caller that changes the list while reading them
// needs its own copy, as AddStrings makes.
const QStringList& TStringList::ToQStringList() const { return Date().Texte; }
