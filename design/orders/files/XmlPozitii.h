// The elements of the window model in an order document: windows, panels, and the shapes of both.
#pragma once

#include "design/orders/files/XmlInregistrari.h"

#include <memory>

class TArboreCitit;
class TFereastraUsa;
class TFormaNereg;
class TObjComanda;
class TOchi;
class TPanou;

// ---- XmlPozitii.cpp. A reader returns null for a position that it refuses, with the reason in the context. ----

void FereastraUsaWrite(TFereastraUsa& fereastra, TScriereXml nod, const FileWriteContext& context);
// panou: of which it is a member, or null. A window whose openings repeat a number comes back empty, as TrebuieStearsa.
std::unique_ptr<TFereastraUsa> FereastraUsaRead(TPanou* panou, const TCitireXml& nod, FileReadContext& context);
void PanouWrite(TPanou& panou, TScriereXml nod, const FileWriteContext& context);
std::unique_ptr<TPanou> PanouRead(const TCitireXml& nod, FileReadContext& context);

// ---- XmlOchiRama.cpp: the two lists in the element of a window ----

void OchiuriSiRameWrite(TFereastraUsa& fereastra, TScriereXml& nod);
// Makes the empty openings and rings. Returns false when two openings have the same number.
bool OchiuriNumerotateCorect(TArboreCitit& arbore, const TCitireXml& nod);
void OchiuriSiRameRead(TArboreCitit& arbore, const TCitireXml& nod, FileReadContext& context);

// ---- XmlFormaNereg.cpp ----

void FormaNeregWrite(const TFormaNereg* forma, TScriereXml nod); // null: the owner has none
// ochi: null for a panel's outline. The inner points are left to CalculeazaFormaCitita.
std::unique_ptr<TFormaNereg> FormaNeregRead(TOchi* ochi, TObjComanda& pozitie, const TCitireXml& nod,
                                            FileReadContext& context);
void SprosuriWrite(const TOchi& ochi, TScriereXml nod);
void SprosuriRead(TOchi& ochi, const TCitireXml& nod, const FileReadContext& context);
