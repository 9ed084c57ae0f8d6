// Knocks with bare sockets: only the attempt to connect counts, so nothing is sent or read.
#include "KSComponents/system/Porturi.h"

#include "platform/base/Formate.h"

#include <QStringList>
#include <memory>

#include <fcntl.h>
#include <netdb.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

namespace {

constexpr int Rabdare = 100; // ms

struct TRetea {};
void Inchide(int s) { ::close(s); }
void FaraAsteptare(int s) { ::fcntl(s, F_SETFL, O_NONBLOCK); }
void Asteapta(int s) {
    pollfd p{s, POLLOUT, 0};
    ::poll(&p, 1, Rabdare);
}
constexpr int FaraSoclu = -1;

} // namespace

TPorturi ParseazaPorturi(const QString& text) {
    TPorturi porturi;
    for (const QString& parte : text.split(u',')) porturi.DeBatut.push_back(TextInIntreg(parte).value_or(0));
    porturi.Port = porturi.DeBatut.back();
    porturi.DeBatut.pop_back();
    return porturi;
}

void BatePorturi(const QString& host, const std::vector<int>& porturi) {
    if (porturi.empty()) return;
    [[maybe_unused]] const TRetea retea;
    for (int port : porturi) {
        if (port < 1 || port > 65535) continue;
        addrinfo cerut{};
        cerut.ai_socktype = SOCK_STREAM;
        addrinfo* gasite = nullptr;
        if (getaddrinfo(host.toUtf8().constData(), QByteArray::number(port).constData(), &cerut, &gasite) != 0) return;
        const std::unique_ptr<addrinfo, decltype(&freeaddrinfo)> adresa(gasite, freeaddrinfo);
        const auto soclu = socket(adresa->ai_family, adresa->ai_socktype, adresa->ai_protocol);
        if (soclu == FaraSoclu) continue;
        FaraAsteptare(soclu);
        if (connect(soclu, adresa->ai_addr, socklen_t(adresa->ai_addrlen)) != 0) Asteapta(soclu);
        Inchide(soclu);
    }
}
