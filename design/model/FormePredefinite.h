// The shapes that are offered for a new irregular window.
#pragma once

#include <memory>
#include <vector>

class TFormaNereg;
class TNVEngine;

// The built-in shapes, then those of the catalogue; each starts at (0, 0). CuPrag: only shapes with a sill, and some
// more of them. A catalogue row with fewer than two points gives a null entry.
std::vector<std::unique_ptr<TFormaNereg>> ListaFormeNeregPredefinite(bool CuPrag, TNVEngine* NVEngine);
