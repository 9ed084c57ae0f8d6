// The statements that code sends to its database server, word for word, and their bare replay through the server's client
// library: the least that this work can cost.
#pragma once

#include "production/clientcore/SetariConexiune.h"

#include <QByteArrayList>
#include <functional>

// What this thread sends while "work" runs.
QByteArrayList RecordStatements(const std::function<void()>& work);

// A connection of the client library alone.
class TBareConnection {
public:
    explicit TBareConnection(const TSetariConexiune& setari);
    ~TBareConnection();
    TBareConnection(const TBareConnection&) = delete;
    TBareConnection& operator=(const TBareConnection&) = delete;

    void Replay(const QByteArrayList& statements); // receives all rows and looks at none; throws when one fails

private:
    struct st_mysql* FMySQL = nullptr;
    struct pg_conn* FPostgreSQL = nullptr;
};
