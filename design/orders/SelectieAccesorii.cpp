// The place where a host installs its accessory editor.
#include "design/orders/SelectieAccesorii.h"

std::function<std::unique_ptr<ISelectieAccesorii>(TNVEngine&, TAccesorii&)> FabricaSelectieAccesorii;
