// The size of a new window taken with the laser distance meter: the hole in the wall less the fitting gap on each side.
#include "design/editing/creation/CreareFerUsa.h"

#include "design/editing/creation/TelemetruLaser.h"
#include "design/engine/NVEngine.h"
#include "design/localdb/settings/SetariNV.h"

// The stored setting alone is not enough: without a meter object this is false, whatever the
// setting says.
bool TCreareFerUsa::TelemetruActiv() const {
    return FNVEng.SetariNV()->Telemetru() && FNVEng.SetariNV()->ConectareDate_TelemetruLaserActiv;
}

void TCreareFerUsa::SetTelemetruActiv(bool v) {
    // Without a meter the current state reads as false, so switching on still stores the setting,
    // and PornesteTelemetrul then returns without doing anything.
    if (v == TelemetruActiv()) return;
    FNVEng.SetariNV()->ConectareDate_TelemetruLaserActiv = v;
    FNVEng.SetariNV()->SalveazaSetariLocale();
    if (v)
        PornesteTelemetrul();
    else
        LasaTelemetrul();
}

void TCreareFerUsa::SetOnSizeChange_Extern(std::function<void(double, double)> v) {
    FOnSizeChange_Extern = std::move(v);
    // Reading starts again with the receiver in place, since PrimesteMasuratoare discards
    // measurements while there is none.
    if (TelemetruActiv()) PornesteTelemetrul();
}

void TCreareFerUsa::PornesteTelemetrul() {
    TTelemetruLaser* telemetru = FNVEng.SetariNV()->Telemetru();
    if (!telemetru) return;
    // The handler holds this object, so LasaTelemetrul must remove it before the object goes away.
    // It is set before reading starts, so that no measurement arrives without a handler.
    telemetru->OnReceive = [this](const std::vector<int>& mm) { PrimesteMasuratoare(mm); };
    FAscultaTelemetrul = true;
    telemetru->StartReading();
}

void TCreareFerUsa::LasaTelemetrul() {
    // Only a creation that started listening may stop it; otherwise it could remove a handler that
    // someone else has set. A second call does nothing.
    if (!std::exchange(FAscultaTelemetrul, false)) return;
    if (TTelemetruLaser* telemetru = FNVEng.SetariNV()->Telemetru()) {
        telemetru->OnReceive = nullptr;
        telemetru->CancelReading();
    }
}

void TCreareFerUsa::PrimesteMasuratoare(const std::vector<int>& mm) {
    // A size needs exactly two values, width first. With a gap of 10, a hole of 1200 by 1400 gives
    // 1180 by 1380.
    if (mm.size() != 2 || !FOnSizeChange_Extern) return;
    const int luft = FNVEng.SetariNV()->ConectareDate_TelemetruLaser_LuftMontaj;
    FDimX = mm[0] - 2 * luft;
    FDimY = mm[1] - 2 * luft;
    FOnSizeChange_Extern(FDimX, FDimY);
}

bool TCreareFerUsa::BluetoothAvailable() const {
    const TTelemetruLaser* telemetru = FNVEng.SetariNV()->Telemetru();
    return telemetru && telemetru->BluetoothAvailable();
}

bool TCreareFerUsa::BluetoothDeviceAvailable() const {
    const TTelemetruLaser* telemetru = FNVEng.SetariNV()->Telemetru();
    return telemetru && telemetru->BluetoothDeviceAvailable();
}

bool TCreareFerUsa::TelemetruReading() const {
    const TTelemetruLaser* telemetru = FNVEng.SetariNV()->Telemetru();
    return telemetru && telemetru->Reading();
}
