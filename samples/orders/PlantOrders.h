// The design product's part in the sample plant: its three orders become files, offers and production orders, through an
// engine that stands on the plant's files and databases (PlantFiles.h, PlantDatabase.h).
#pragma once

class TNVEngine;

// Writes Comanda1.cfu to Comanda3.cfu into the data root, and the predefined shape Standard\Fix.cfu into the container.
void MakeOrderFiles(TNVEngine& engine);

// Registers the orders as the offers 101 to 103 of maria, in place of the rows without files, passes the first and the
// third into production as orders 201 and 203, and gives last year's offer 99 a copy of the first. Returns false, and does
// nothing, when it has been done before.
bool RegisterPlantOrders(TNVEngine& engine);
