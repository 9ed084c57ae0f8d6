// Starts MariaDB and PostgreSQL for the running test program. Each server has a guard, a shell process that holds the
// reading end of a pipe: when the program ends in whatever way, the pipe closes, and the guard kills the server and
// removes its folder.
#include "tests/support/TestServers.h"

#include <QDir>
#include <QElapsedTimer>
#include <QFile>
#include <QSqlDatabase>
#include <QSqlError>
#include <QSqlQuery>
#include <QStorageInfo>
#include <QTemporaryDir>
#include <QThread>
#include <arpa/inet.h>
#include <fcntl.h>
#include <pwd.h>
#include <signal.h>
#include <stdexcept>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {

const char User[] = "tester"; // as the scripts below write them
const char Password[] = "test only";

// $1 folder, $2 port. The data folder is made at the first start. MariaDB has its temporary tables there too: at its start
// it deletes those that it finds, also another server's. Should the guard itself be killed, the server gets its
// signal from the kernel.
const char GuardHead[] = R"(
cd "$1" && exec >>log 2>&1
run_until() { signal=$1; shift; setpriv --pdeathsig $signal "$@" & server=$!; }
)";
const char GuardTail[] = R"(
read -r word
kill -$signal $server; wait $server
[ "$word" = stop ] || rm -rf "$1"
)";
const char GuardMariaDB[] = R"(
options="--no-defaults --datadir=$1/data --tmpdir=$1 --skip-name-resolve --character-set-server=utf8mb4
    --debug-no-sync --innodb-flush-method=nosync --innodb-flush-log-at-trx-commit=2 --innodb-doublewrite=0
    --innodb-undo-tablespaces=0 --innodb-buffer-pool-size=32M --innodb-log-file-size=16M
    --innodb-autoextend-increment=1 --innodb-temp-data-file-path=ibtmp1:1M:autoextend"
if [ ! -d data ]; then
    mkdir -p data/mysql
    scripts=/usr/share/mysql
    { echo "use mysql;"; echo "SET @auth_root_socket=NULL;"
      cat $scripts/mysql_system_tables.sql $scripts/mysql_system_tables_data.sql
      echo "FLUSH PRIVILEGES;"
      echo "GRANT ALL PRIVILEGES ON *.* TO 'tester'@'%' IDENTIFIED BY 'test only' WITH GRANT OPTION;"
    } | /usr/sbin/mariadbd $options --bootstrap
fi
run_until KILL /usr/sbin/mariadbd $options --bind-address=127.0.0.1 --port=$2 --socket=socket
)";
const char GuardPostgreSQL[] = R"(
programs=$(ls -d /usr/lib/postgresql/*/bin | sort -V | tail -n 1)
if [ ! -d data ]; then
    echo "test only" >password
    "$programs/initdb" -D data -N -U tester -A scram-sha-256 --pwfile=password -E UTF8 --locale=C.UTF-8
fi
run_until QUIT "$programs/postgres" -D data -p $2 -c listen_addresses=127.0.0.1 -c unix_socket_directories= \
    -c fsync=off -c full_page_writes=off -c autovacuum=off -c jit=off -c max_wal_size=256MB \
    -c shared_buffers=${NV_SHARED_BUFFERS:-32MB} -c max_connections=${NV_CONNECTIONS:-100}
)";

[[noreturn]] void Fail(const QString& text) { throw std::runtime_error(text.toStdString()); }

class TTestServer {
public:
    TTestServer(const char* driver, const char* guard, const char* firstDatabase)
        : FDriver(driver), FGuardText(QByteArray(GuardHead) + guard + GuardTail), FFirstDatabase(firstDatabase) {}

    int Port() const { return FPort; }

    void Start() {
        if (FGuard) return;
        if (FFolder.isEmpty()) MakeFolder(), ReservePort();
        RunGuard();
        QElapsedTimer time;
        time.start();
        while (!Execute({})) {
            if (waitpid(FGuard, nullptr, WNOHANG) == FGuard || time.elapsed() > 60000) {
                QFile log(FFolder + u"/log"_s);
                if (!log.open(QIODevice::ReadOnly)) Fail(u"No test server and no log in "_s + FFolder);
                Fail(u"The test server does not start:\n"_s + QString::fromUtf8(log.readAll().right(4000)));
            }
            QThread::msleep(10);
        }
    }

    void Stop() {
        if (!FGuard) return;
        if (write(FPipe, "stop\n", 5) != 5) Fail(u"The test server's guard is gone"_s);
        close(FPipe);
        waitpid(FGuard, nullptr, 0);
        FGuard = 0;
    }

    // Runs the statement, if any, in a session of its own; false when the server does not answer.
    bool Execute(const QString& sql) {
        static const QString name = u"test servers"_s;
        bool connected = false;
        QString error;
        {
            QSqlDatabase db = QSqlDatabase::addDatabase(FDriver, name);
            db.setHostName(u"127.0.0.1"_s);
            db.setPort(FPort);
            db.setUserName(User);
            db.setPassword(Password);
            db.setDatabaseName(FFirstDatabase);
            connected = db.open();
            QSqlQuery query(db);
            if (connected && !sql.isEmpty() && !query.exec(sql)) error = query.lastError().text();
        }
        QSqlDatabase::removeDatabase(name);
        if (!error.isEmpty()) Fail(error);
        return connected;
    }

private:
    // Memory where there is plenty, since every change of a table's structure waits for the disk.
    void MakeFolder() {
        bool memory = QStorageInfo(u"/dev/shm"_s).bytesAvailable() > (qint64(2) << 30);
        QByteArray path = QFile::encodeName(memory ? u"/dev/shm"_s : QDir::tempPath()) + "/test-server-XXXXXX";
        if (!mkdtemp(path.data())) Fail(u"No folder for a test server"_s);
        // The servers refuse to run as root.
        if (geteuid() == 0) {
            const passwd* nobody = getpwnam("nobody");
            if (!nobody || chown(path.constData(), nobody->pw_uid, nobody->pw_gid) != 0) Fail(u"No user \"nobody\""_s);
        }
        FFolder = QFile::decodeName(path);
    }

    // A bound socket that never listens keeps the port from other programs; the server may bind to it all the same,
    // because both allow the address to be reused.
    void ReservePort() {
        int s = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
        int yes = 1;
        sockaddr_in address{};
        socklen_t size = sizeof address;
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        if (setsockopt(s, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes) != 0 ||
            bind(s, reinterpret_cast<sockaddr*>(&address), size) != 0 ||
            getsockname(s, reinterpret_cast<sockaddr*>(&address), &size) != 0)
            Fail(u"No free port for a test server"_s);
        FPort = ntohs(address.sin_port);
    }

    void RunGuard() {
        int ends[2];
        if (pipe2(ends, O_CLOEXEC) != 0) Fail(u"No pipe for a test server"_s);
        QByteArray folder = QFile::encodeName(FFolder), port = QByteArray::number(FPort);
        std::vector<const char*> words;
        if (geteuid() == 0) words = {"setpriv", "--reuid=nobody", "--regid=nogroup", "--clear-groups"};
        for (const char* word : {"sh", "-c", FGuardText.constData(), "guard", folder.constData(), port.constData()})
            words.push_back(word);
        words.push_back(nullptr);
        FGuard = fork();
        if (FGuard == 0) {
            setsid(); // out of reach of Ctrl+C, which ends the test program only
            dup2(ends[0], STDIN_FILENO);
            execvp(words[0], const_cast<char**>(words.data()));
            _exit(127);
        }
        close(ends[0]);
        FPipe = ends[1];
        if (FGuard < 0) Fail(u"No process for a test server"_s);
    }

    const char* FDriver;
    QByteArray FGuardText;
    const char* FFirstDatabase;
    QString FFolder;
    int FPort = 0;
    int FPipe = -1;
    pid_t FGuard = 0;
};

TTestServer& ServerOf(const QString& kind) {
    static TTestServer mariaDB("QMYSQL", GuardMariaDB, ""), postgreSQL("QPSQL", GuardPostgreSQL, "postgres");
    if (kind == u"MySQL"_s) return mariaDB;
    if (kind == u"PostgreSQL"_s) return postgreSQL;
    Fail(u"No test server of the kind "_s + kind);
}

} // namespace

std::vector<QString> TestServerKinds() { return {u"SQLite"_s, u"MySQL"_s, u"PostgreSQL"_s}; }

std::string TestServerName(const testing::TestParamInfo<QString>& kind) { return kind.param.toStdString(); }

TTestDatabase NewTestDatabase(const QString& kind) {
    static int number = 0;
    QString name = u"test_%1"_s.arg(++number);
    if (kind == u"SQLite"_s) {
        static QTemporaryDir folder;
        return {.ProviderName = kind,
                .Server = {},
                .Database = folder.filePath(name + u".sqlite"_s),
                .UserName = {},
                .Password = {}};
    }
    TTestServer& server = ServerOf(kind);
    server.Start();
    server.Execute(u"CREATE DATABASE "_s + name +
                   (kind == u"PostgreSQL"_s ? " STRATEGY file_copy" : "")); // quicker without fsync
    return {.ProviderName = kind,
            .Server = u"127.0.0.1"_s,
            .Database = name,
            .UserName = User,
            .Password = Password,
            .Port = server.Port()};
}

void StopTestServer(const QString& kind) { ServerOf(kind).Stop(); }
void StartTestServer(const QString& kind) { ServerOf(kind).Start(); }
