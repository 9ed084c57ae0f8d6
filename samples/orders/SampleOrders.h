// The three orders of the sample plant, made with the editors on an engine that stands on the plant's catalogue. Their
// element codes are those of the rows in sources/Productie.txt.
#pragma once

#include <QString>
#include <memory>

class TComandaCFU;
class TNVEngine;

// 1: a fixed window, two leaves and a door. 2: shapes, bars and colours. 3: a panel. Its ID begins with the server's year.
std::unique_ptr<TComandaCFU> MakeSampleOrder(TNVEngine& engine, int number);

// Makes the order and registers it with its client in the engine's local database, with its consumption. Returns its ID.
QString RegisterSampleOrder(TNVEngine& engine, int number);
