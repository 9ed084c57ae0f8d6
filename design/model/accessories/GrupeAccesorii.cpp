// Looks up an accessory's group, and whether the settings tie that group to its window.
#include "design/model/accessories/GrupeAccesorii.h"

#include "KSComponents/text/ListeTexte.h"
#include "design/engine/NVEngine.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/accessories/Accesorii.h"

QString GrupaDeImpartit(const TAccesoriu& Accesoriu) { return Accesoriu.Grupa.isEmpty() ? u"0"_s : Accesoriu.Grupa; }

bool EsteLegatDePozitie(const TAccesorii& Accesorii, int Index) {
    const TSetariNV* setari = Accesorii.FNVEng->SetariNV();
    return Accesorii.FParinteObj && setari &&
           EsteInLista(Accesorii.FAccesorii.at(size_t(Index)).Grupa,
                       setari->MediuDeLucru_mmImparteCom_AccGr_ListaGrLegateDeFer);
}
