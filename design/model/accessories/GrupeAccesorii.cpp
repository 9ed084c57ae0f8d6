// Looks up an accessory's group, and whether the settings tie that group to its position.
#include "design/model/accessories/GrupeAccesorii.h"

#include "KSComponents/text/ListeTexte.h"
#include "design/engine/NVEngine.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/accessories/Accesorii.h"

QString GrupaDeImpartit(const TAccesorii& Accesorii, int Index) {
    const QString& grupa = Accesorii.FAccesorii.at(size_t(Index)).Grupa;
    const TSetariNV* setari = Accesorii.FNVEng->SetariNV();
    if (Accesorii.FParinteObj && setari &&
        EsteInLista(grupa, setari->MediuDeLucru_mmImparteCom_AccGr_ListaGrLegateDeFer))
        return {};
    return grupa.isEmpty() ? FaraGrupaAcc : grupa;
}
