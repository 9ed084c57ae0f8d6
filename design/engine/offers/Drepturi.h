// The rights of users that concern offers and orders. A right's number names its column of "UsersList": "R22".
#pragma once

enum TDrept {
    drRescrieComandaFerma = 0, // mark as firm an offer that carries somebody's firm mark
    drStergeOferteleAltora = 1,
    drModificaOferteleAltora = 2,
    drModificaComenziInLucru = 10,
    drComandaFermaLaOferteleAltora = 16,
    drModificaAprobatTehnic = 22,
    drDoarOferteleGrupei = 29, // narrows right 2 to the user's own group
    drModificaComenziDinProductie = 30,
    drModificaComandaFerma = 33,
    drComandaFermaFaraLimitaDeVechime = 34,
    drAnuleazaComandaFerma = 36,
    drModificaTrecutInProductie = 41
};
