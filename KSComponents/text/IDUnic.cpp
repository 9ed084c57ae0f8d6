// Identifiers stay unique by a short memory of what each millisecond has given out.
#include "KSComponents/text/IDUnic.h"

#include "platform/base/Formate.h"

#include <QRandomGenerator>
#include <array>
#include <bitset>
#include <mutex>

namespace {

constexpr int Litere = 25, Cifre = 9, Combinatii = Litere * Litere * Cifre;
constexpr double MilisecundePeZi = 86'400'000;

// What one millisecond has given out already. The last ones in use are kept: callers may ask for moments of their own.
struct TMilisecunda {
    qint64 Moment = -1;
    quint64 Folosita = 0; // the number of the last call that looked here
    std::bitset<Combinatii> Date;
};

} // namespace

QString TextAleatoriu(int n) {
    QString text;
    for (int i = 0; i < n; ++i) text += QChar(QRandomGenerator::system()->bounded(33, 127));
    return text;
}

QString GenereazaIDUnic(TDateTime moment) {
    static std::mutex lacat;
    static std::array<TMilisecunda, 32> recente;
    static quint64 apel = 0;

    if (moment.IsZero()) moment = TDateTime::Now();
    qint64 ms = qRound64(moment.ToDouble() * MilisecundePeZi);
    int combinatie = QRandomGenerator::system()->bounded(Combinatii);
    {
        std::lock_guard pazit(lacat);
        for (;; ++ms) {
            auto m =
                std::find_if(recente.begin(), recente.end(), [ms](const TMilisecunda& m) { return m.Moment == ms; });
            if (m == recente.end()) {
                m = std::min_element(recente.begin(), recente.end(), [](const TMilisecunda& a, const TMilisecunda& b) {
                    return a.Folosita < b.Folosita;
                });
                *m = {ms, 0, {}};
            }
            m->Folosita = ++apel;
            if (m->Date.all()) continue;
            while (m->Date[combinatie]) combinatie = (combinatie + 1) % Combinatii;
            m->Date.set(combinatie);
            break;
        }
    }
    return FormatDateTime(u"yyyymmddhhnnsszzz"_s, TDateTime::FromDouble(double(ms) / MilisecundePeZi)) +
           QChar('a' + combinatie / Cifre / Litere) + QChar('a' + combinatie / Cifre % Litere) +
           QChar('0' + combinatie % Cifre);
}
