// A row of the table "Clienti" as a client record.
#pragma once

#include "design/definitions/DateOferta.h"

class TDataSet;

TDateClient ClientDinRand(const TDataSet& rand);
