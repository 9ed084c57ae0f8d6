// What tests of changes compare: an order as its file holds it.
#pragma once

#include <string>

class TComandaCFU;

// Returns the saved document, a value a line, without the time of saving and the marks of what is still to be calculated.
std::string SavedDocument(TComandaCFU& order);
