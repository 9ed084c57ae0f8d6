// The sample plant after a year's work, for measurements: orders of ten windows, each with two rings and ten profiles, spread
// evenly over this year up to today. All but the newest ones have been read at the posts 1 (profiles), 2 (rings), 3 and 8
// (windows), by 50 users in turn, and the log holds a row for each of these reads.
#pragma once

#include "tests/production/ProbaProductie.h"

class TYearOfWork : public TProbaProductie {
public:
    static constexpr int Users = 50, ProfilesPerWindow = 10, WindowsPerOrder = 10;

    // Made at the first call for a server, which takes minutes; the settings of the process then point to it.
    static TYearOfWork& On(const QString& server);

    static int Windows();                         // 100,000, or NV_WINDOWS of the environment
    static int FirstUnread();                     // of the windows, which count from 0
    static QString Code(int window, int profile); // profiles count from 0 too
    static QString LoginCode(int user);
    static int PostOf(int user);

    explicit TYearOfWork(const QString& server);

    // Gives each window a glass unit read at post 6, an accessory read at post 7, and labour on its first profile. Once.
    void AddOtherElements();

private:
    using TValues = QHash<QString, QString>; // expressions by column
    QString OrderId(const QString& order) const;
    TValues OfWindow(const QString& window, std::initializer_list<int> posts, TValues values) const;
    void AddOrders();
    void AddReads();
    void Copy(const QString& table, const QString& model, int rows, const TValues& values);
    QString Text(const QString& prefix, const QString& number) const;
    QString Moment(const QString& window) const;

    const bool FMySQL;
    bool FOtherElements = false;
};
