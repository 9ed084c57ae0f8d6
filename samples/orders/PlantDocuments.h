// The sample plant's documents, made from its orders by the report runner, as a host of the engine makes them.
#pragma once

#include <QString>
#include <memory>

class TComandaCFU;
class TListare;
class TNVEngine;

TListare& StartReports(TNVEngine& engine); // gives the engine a runner that waits for nobody, unless it has one

// Opens an offer of this year from the offers list. Throws when that fails.
std::unique_ptr<TComandaCFU> OpenOffer(TNVEngine& engine, const QString& id);

// Optimises the order's bars and lists them for the report "Plan debitare": a row of cdsOptiProfile for each bar. The
// engine's own optimiser leaves that table to its host.
void ListCuttingPlan(TComandaCFU& order);

void SaveOffer(TNVEngine& engine, int code, const QString& file); // this year's offer of that code, as a PDF

// Puts the engine's pictures and documents into the production rows of that order's windows, bars, glass units and
// accessories, in place of the placeholders (Pictures.h). REQUIRES the engine to have the production database.
void DrawProductionDocuments(TNVEngine& engine, int code);
