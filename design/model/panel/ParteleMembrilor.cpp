// Exchanges the members' positions wherever the panel's accessories and profiles name them.
#include "design/model/panel/ParteleMembrilor.h"

#include "design/definitions/parts/ProfilSupLatura.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/accessories/ProfileSupPeLaturi.h"
#include "design/model/panel/Panou.h"

// Looks up both members' indexes first, then walks three lists of the panel and rewrites in place
// each reference to one member so that it names the other. Accessories and corner pieces hold
// positions, while the delivering member is held as an index, so each list gets the matching pair
// of numbers.
void SchimbaParteleMembrilor(TPanou& Panou, int Poz1, int Poz2) {
    const auto schimba = [](int& valoare, int a, int b) {
        // With a = 2 and b = 5, a stored 2 becomes 5, a 5 becomes 2 and a 3 stays.
        if (valoare == a || valoare == b) valoare = valoare == a ? b : a;
    };
    const int index1 = Panou.IndexFereastraDupaPozitie(Poz1), index2 = Panou.IndexFereastraDupaPozitie(Poz2);
    if (index1 < 0 || index2 < 0) return;
    for (TAccesoriu& accesoriu : Panou.FAccesorii->FAccesorii) schimba(accesoriu.PozitieFerUsa, Poz1, Poz2);
    for (const auto& legatura : Panou.FProfileLegatura) {
        // Written through Stocat(), so this assignment does not mark the panel.
        schimba(legatura->Stocat().FIndexFerPtLivrare, index1, index2);
        for (TFerUsaSelectata* bucata :
             {&legatura->FFerUsaStSus, &legatura->FFerUsaStJos, &legatura->FFerUsaDrSus, &legatura->FFerUsaDrJos})
            schimba(bucata->Poz, Poz1, Poz2);
    }
    for (TProfilSupLatura* adaus : Panou.FPrSup->ProfileSupLaturi()) schimba(adaus->FIndexFerPtLivrare, index1, index2);
}
