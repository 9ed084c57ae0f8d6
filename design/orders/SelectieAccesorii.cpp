// The place where a host installs its accessory editor.
#include "design/orders/SelectieAccesorii.h"

std::function<std::unique_ptr<ISelectieAccesorii>(TNVEngine&, TAccesorii&)> FabricaSelectieAccesorii;

QString MesajFaraEditor(const QString& Accesoriu, const QString& Operatie) {
    return u"Accesoriul \"%1\" nu a fost %2: accesoriile nu pot fi modificate din acest program."_s.arg(Accesoriu,
                                                                                                        Operatie);
}
