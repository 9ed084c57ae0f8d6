// Creation of a position after a model.
#include "design/editing/creation/CreareDupaModel.h"

#include "platform/base/Check.h"

TObjComanda* TCreareDupaModel::CreareObjComanda(TComandaCFU&, TObjComanda&, const QString&, const QString&,
                                                TStringTreeNode*, bool) {
    NotBuiltYet();
}
