// The reader of the laser distance meter: its thread, and the two protocols. One meter answers a request with a frame of
// bytes, the other sends two numbers as text.
#include "design/editing/creation/TelemetruLaser.h"

#include "KSComponents/text/Numere.h"
#include "platform/base/Formate.h"
#include "platform/base/NVLog.h"

#include <QDeadlineTimer>
#include <QObject>
#include <QtEndian>

namespace {

using namespace std::chrono_literals;

constexpr auto Pauza = 100ms, AsteptareRaspuns = 5000ms;
constexpr int LungimeRaspuns = 36, LocDistanta1 = 14, LocDistanta2 = 18; // bytes

QByteArray CadruCerere() {
    const QByteArray cadru = QByteArray::fromHex("C050022002");
    return cadru + char(CRC8Telemetru(cadru));
}

// The distances stand in the frame as metres, in single precision.
std::vector<int> DistanteDinCadru(const QByteArray& cadru) {
    if (cadru.size() != LungimeRaspuns || CRC8Telemetru(cadru.chopped(1)) != quint8(cadru.back())) return {};
    std::vector<int> mm;
    for (const int loc : {LocDistanta1, LocDistanta2})
        mm.push_back(RoundSigur(double(qFromLittleEndian<float>(cadru.constData() + loc)) * 1000));
    return mm[0] != 0 && mm[1] != 0 ? mm : std::vector<int>();
}

std::vector<int> DistanteDinText(const QByteArray& text) {
    std::vector<int> mm;
    for (const QString& parte : QString::fromLatin1(text).split(u' '))
        if (const int numar = TextInIntreg(parte.trimmed()).value_or(0); numar > 0) mm.push_back(numar);
    return mm.size() == 2 ? mm : std::vector<int>();
}

} // namespace

quint8 CRC8Telemetru(const QByteArray& bytes) {
    quint8 crc = 0xAA;
    for (const char byte : bytes) {
        crc ^= quint8(byte);
        for (int bit = 0; bit < 8; ++bit) crc = quint8(crc & 0x80 ? (crc << 1) ^ 0xA6 : crc << 1);
    }
    return crc;
}

TTelemetruLaser::TTelemetruLaser(const QString& ADeviceName, std::unique_ptr<IBluetooth> ABluetooth)
    : FDeviceName(ADeviceName), FBluetoothManager(std::move(ABluetooth)), FDestinatar(std::make_unique<QObject>()),
      FFir([this](std::stop_token stop) {
          FStop = std::move(stop);
          Execute();
      }) {}

TTelemetruLaser::~TTelemetruLaser() = default;

void TTelemetruLaser::StartReading() {
    const std::lock_guard lacat(FLacat);
    FStartRead = true;
    FSchimbare.notify_all();
}

void TTelemetruLaser::CancelReading() {
    const std::lock_guard lacat(FLacat);
    FStartRead = FReading = false;
    FAnulata = true;
    FSchimbare.notify_all();
}

bool TTelemetruLaser::Reading() const {
    const std::lock_guard lacat(FLacat);
    return FReading;
}

// ---- The reader's thread ----

void TTelemetruLaser::Execute() {
    while (AsteaptaCererea()) {
        try {
            if (!FDeviceName.isEmpty() && BluetoothAvailable() && AlegeAparatul()) CitestePanaLaMasuratoare();
        } catch (const std::exception& e) {
            TNVLog::ScrieInLog(FDeviceName + u": "_s + QString::fromUtf8(e.what()));
        }
        const std::lock_guard lacat(FLacat);
        FReading = false;
    }
    FSocket.reset();
}

// Takes the next request. Returns false when the thread is to end.
bool TTelemetruLaser::AsteaptaCererea() {
    std::unique_lock lacat(FLacat);
    FSchimbare.wait(lacat, FStop, [this] { return FStartRead; });
    FStartRead = FAnulata = false;
    return !FStop.stop_requested();
}

bool TTelemetruLaser::AlegeAparatul() {
    if (FDevice) return true;
    for (const TBluetoothDevice& aparat : FBluetoothManager->PairedDevices(FStop)) {
        if (aparat.Name != FDeviceName || !aparat.Paired) continue;
        FDevice = aparat;
        FDeviceFound = true;
        return true;
    }
    return false;
}

void TTelemetruLaser::CitestePanaLaMasuratoare() {
    {
        const std::lock_guard lacat(FLacat);
        FReading = !FAnulata;
    }
    while (Continua()) {
        if (const std::vector<int> mm = Masoara(); !mm.empty()) return Preda(mm);
        std::unique_lock lacat(FLacat);
        FSchimbare.wait_for(lacat, FStop, Pauza, [this] { return !FReading; });
    }
}

// Returns the two distances in mm, or nothing.
std::vector<int> TTelemetruLaser::Masoara() {
    if (!FSocket && !Conecteaza()) return {};
    if (FDeviceName.startsWith(u"DISTO", Qt::CaseInsensitive)) return CitesteText();
    if (!FDeviceName.startsWith(u"BOSCH", Qt::CaseInsensitive)) return {};
    const bool trimisa = Trimite(CadruCerere()) || (Conecteaza() && Trimite(CadruCerere()));
    return trimisa ? DistanteDinCadru(Primeste(AsteptareRaspuns)) : std::vector<int>();
}

// Text has no checksum, and a piece of it may pass for a measurement: it counts only when nothing follows right after it.
std::vector<int> TTelemetruLaser::CitesteText() {
    const QByteArray text = Primeste(AsteptareRaspuns);
    bool intreg = true;
    for (QByteArray rest; !text.isEmpty() && !(rest = Primeste(Pauza)).isEmpty();) intreg &= rest.trimmed().isEmpty();
    return intreg ? DistanteDinText(text) : std::vector<int>();
}

// A meter that is switched off is no error: the next attempt asks again.
bool TTelemetruLaser::Conecteaza() {
    FSocket.reset();
    try {
        FSocket = FBluetoothManager->ConnectSerialPort(*FDevice, FStop);
    } catch (const EBluetoothError&) {
    }
    return FSocket != nullptr;
}

bool TTelemetruLaser::Trimite(const QByteArray& cerere) {
    try {
        FSocket->Send(cerere);
        return true;
    } catch (const EBluetoothError&) {
        return false;
    }
}

// Waits in short steps, so that a cancelled reading ends soon.
QByteArray TTelemetruLaser::Primeste(std::chrono::milliseconds asteptare) {
    try {
        for (const QDeadlineTimer termen(asteptare); FSocket && Continua() && !termen.hasExpired();)
            if (QByteArray bytes = FSocket->Receive(Pauza); !bytes.isEmpty()) return bytes;
    } catch (const EBluetoothError&) {
        FSocket.reset();
    }
    return {};
}

// Hands the measurement to the creating thread, and waits until that has taken it or has cancelled the reading.
void TTelemetruLaser::Preda(const std::vector<int>& mm) {
    const auto preia = [this, mm] {
        {
            const std::lock_guard lacat(FLacat);
            if (!std::exchange(FReading, false)) return;
            FSchimbare.notify_all();
        }
        if (const auto destinatar = OnReceive) destinatar(mm);
    };
    std::unique_lock lacat(FLacat);
    if (!FReading) return;
    QMetaObject::invokeMethod(FDestinatar.get(), preia, Qt::QueuedConnection);
    FSchimbare.wait(lacat, FStop, [this] { return !FReading; });
}
