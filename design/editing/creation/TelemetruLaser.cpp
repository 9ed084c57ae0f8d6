// The reader of the laser distance meter: the link over Bluetooth.
#include "design/editing/creation/TelemetruLaser.h"

#include "platform/base/Check.h"

bool TTelemetruLaser::BluetoothAvailable() const { NotBuiltYet(); }

bool TTelemetruLaser::BluetoothDeviceAvailable() const { NotBuiltYet(); }

void TTelemetruLaser::StartReading() { NotBuiltYet(); }

void TTelemetruLaser::CancelReading() { NotBuiltYet(); }

bool TTelemetruLaser::Reading() const { NotBuiltYet(); }
