// Jobs for the optimisers without an order behind them: cutting rows, stock and machines written straight into their tables.
#pragma once

#include "KSComponents/data/Perechi.h"
#include "design/optimisation/Ceas.h"

class TNVEngine;

// Moves on by that many milliseconds whenever it is read, so a run gives the same on every machine.
TCeas SteppingClock(qint64 step = 1);

// A row of the cutting dimensions: the white frame profile "P", cut square, unless "more" says otherwise.
void AddCuttingRow(TNVEngine& engine, double length, int pieces = 1, const TPerechi& more = {});

// A row of that profile's stock: whole bars, or remnants.
void AddStock(TNVEngine& engine, int length, int pieces, bool bars = true, const TPerechi& more = {}, int stock = 1);

// Its settings: remnants from 300 mm, from the age of 0, and no leftovers avoided, unless "more" says otherwise.
void AddProfileSettings(TNVEngine& engine, const TPerechi& more = {});

// Makes and selects a machine that cuts every kind of profile from stock 1, without losses at the ends or in the cut, unless
// "more" says otherwise.
void UseMachine(TNVEngine& engine, const TPerechi& more = {});

void ClearCuttingJob(
    TNVEngine& engine); // all that the above have written, the pieces left out and the first welding list
