// Fits the shape of a new sash into the opening that is to hold it.
#pragma once

class TFormaNereg;

// The sides of the sash pair with those of the opening's inner outline, from the first of each. Every side is moved to
// its place over its partner and gets its arch; one that the neighbouring profiles swallow is removed.
void PotrivesteFormaCercevelei(TFormaNereg& cercevea, TFormaNereg& interiorulOchiului);
