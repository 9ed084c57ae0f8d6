// A list of texts with rules: order, duplicates, letter case, name=value lines. A value with cheap copies.
// Where no rule matters, QStringList serves.
#pragma once

#include <QSharedDataPointer>
#include <QString>
#include <QStringList>

enum TDuplicates { dupIgnore, dupAccept, dupError };

class TStringList {
public:
    TStringList();
    TStringList(std::initializer_list<QString> texte);
    explicit TStringList(const QStringList& texte);
    TStringList(const TStringList&);
    TStringList(TStringList&&) noexcept;
    TStringList& operator=(const TStringList&);
    TStringList& operator=(TStringList&&) noexcept;
    ~TStringList();

    // The rules.
    bool CaseSensitive() const; // false at start
    void SetCaseSensitive(bool v);
    bool UseLocale() const; // true at start: compare by the user's language; false: by character codes
    void SetUseLocale(bool v);
    bool Sorted() const; // false at start; setting it sorts, and the list keeps itself in order from then on
    void SetSorted(bool v);
    TDuplicates Duplicates() const; // dupIgnore at start; what Add does with a text already held, only while sorted
    void SetDuplicates(TDuplicates v);
    QChar NameValueSeparator() const; // '=' at start
    void SetNameValueSeparator(QChar v);

    // The texts. An index outside the list raises EArgumentOutOfRangeException. While sorted, SetString and Insert put
    // the text where it belongs, and Exchange does nothing.
    int Count() const;
    bool IsEmpty() const { return Count() == 0; }
    const QString& operator[](int i) const;
    void SetString(int i, const QString& s);
    int Add(const QString& s); // answers the item's index, also that of the text already held
    void AddStrings(const TStringList& altele);
    void AddStrings(const QStringList& altele);
    void Insert(int i, const QString& s);
    void Delete(int i);
    void Clear();
    void Exchange(int i, int j);
    void Sort();                         // once, by the rules; Sorted stays as it is
    int IndexOf(const QString& s) const; // -1 when absent; by bisection while sorted

    QString Text() const;              // every line followed by CR LF, also the last
    void SetText(const QString& text); // cut at CR LF, LF or CR; the rest after the last break counts when not empty

    // Lines "name=value"; names are found without regard to case.
    QString Names(int i) const;          // empty for a line without separator
    QString ValueFromIndex(int i) const; // empty for a line without separator
    int IndexOfName(const QString& name) const;
    QString Values(const QString& name) const;                // empty when absent
    void SetValue(const QString& name, const QString& value); // adds or replaces; an empty value removes the line

    const QStringList& ToQStringList() const;
    QStringList::const_iterator begin() const { return ToQStringList().constBegin(); }
    QStringList::const_iterator end() const { return ToQStringList().constEnd(); }

    friend bool operator==(const TStringList& a, const TStringList& b) {
        return a.ToQStringList() == b.ToQStringList();
    }

private:
    struct TDate;
    const TDate& Date() const;
    TDate& DateProprii();
    QSharedDataPointer<TDate> FDate; // null: no texts, the rules of the start
};
