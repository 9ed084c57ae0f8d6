// A statement as its writer gave it, with its parameters and its outline found, whatever server it is for.
#pragma once

#include <QString>
#include <QStringList>
#include <functional>
#include <memory>
#include <vector>

// A parameter is ":" and letters, digits or "_", outside texts, quoted names and comments; "::" and ":=" are none.
class TSqlText {
public:
    TSqlText() = default;
    // "backslashes": a backslash in a text quotes the character after it, as on MySQL.
    explicit TSqlText(const QString& text, bool backslashes = false);

    // The same; programs send the same few statements again and again, and each thread reads those once.
    static std::shared_ptr<const TSqlText> Shared(const QString& text, bool backslashes);

    const QString& Text() const { return FText; }
    const QStringList& Params() const { return FParams; } // each name once, in the order of first use; case ignored

    QString FirstWord() const; // in capitals: "SELECT"
    // Creates, alters or drops something: what was read about tables may be wrong afterwards.
    bool ChangesStructure() const;

    // The table whose rows a SELECT gives one by one, as written ("nvtalvik.Posturi"). Empty for joins, unions,
    // groupings and selects from other selects.
    const QString& OnlyTable() const { return FOnlyTable; }
    // What a column of a SELECT was called in its table: "A AS B" gives A for B. Empty when it is an expression.
    QString ColumnBehind(const QString& field) const;

    // Every call of a function without arguments, such as "DATETIME()", replaced.
    TSqlText WithCall(const char* function, const QString& instead) const;
    bool Calls(const char* function) const { return FindCall(function, 0) >= 0; }

    // An INSERT whose parameters all stand in one VALUES group can carry many rows.
    bool TakesManyRows() const { return FValuesFrom >= 0; }
    // Hands out the statement piece by piece, the VALUES group once for each row.
    void Walk(int rows, const std::function<void(QStringView)>& text,
              const std::function<void(int param, int row)>& param) const;
    int Places() const { return int(FPlaces.size()); } // at which parameters stand

private:
    enum TTokenKind { tkWord, tkQuoted, tkText, tkParam, tkSign };
    struct TToken {
        TTokenKind Kind;
        int From, To;
        int Depth; // of parentheses around it
    };
    struct TPlace {
        int From, To, Param;
    };

    QStringView Of(const TToken& token) const { return QStringView(FText).mid(token.From, token.To - token.From); }
    bool Is(int token, const char* word) const;
    int Find(const char* word, int from = 0) const; // outside all parentheses; -1 when absent
    QString Name(const TToken& token) const;        // without its quotes
    int FindCall(const char* function, int from) const;
    void FindValuesGroup();
    QString FindOnlyTable() const;

    QString FText, FOnlyTable;
    QStringList FParams;
    std::vector<TPlace> FPlaces;
    std::vector<TToken> FTokens;
    int FValuesFrom = -1, FValuesTo = -1;
};
