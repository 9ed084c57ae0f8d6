// The check of an order's mullions and connecting profiles against the wind load.
#pragma once

class TComandaCFU;

class TVerificaRezistenta {
public:
    static bool TrebuieVerificataRezistentaIyCom(TComandaCFU& Comanda); // a position needs the stiffness check
};
