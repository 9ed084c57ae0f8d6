// What belongs to the members of a panel and stands in the panel's own lists.
#pragma once

class TPanou;

// Gives each of two members, named by their positions, what belongs to the other: accessories, and the connecting and
// additional profiles that are delivered with it. Does nothing unless both are members.
void SchimbaParteleMembrilor(TPanou& Panou, int Poz1, int Poz2);
