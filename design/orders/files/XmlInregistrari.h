// The elements of the plain records that recur in an order document: profiles, colours, glass units, clients, offers,
// markup variables, accessories. A writer fills the element that it is given; a reader takes one that may be missing.
#pragma once

#include "design/definitions/orders/Variabila.h"
#include "design/orders/files/NodXml.h"

class FileReadContext;
class TAccesorii;
class TComandaCFU;
struct TCuloare;
struct TCuloareSimplu;
struct TDateCreare;
struct TOptiuniFisierComanda;
struct TProfil;
struct TSetariTabelPret;
struct TTermopan;

using FileWriteContext = TOptiuniFisierComanda;

// ---- XmlProfil.cpp ----

void ProfilWrite(const TProfil& profil, TScriereXml nod);
void ProfilRead(TProfil& profil, const TCitireXml& nod, FileReadContext& context);
void CuloareWrite(const TCuloare& culoare, TScriereXml nod);
void CuloareRead(TCuloare& culoare, const TCitireXml& nod);

// These take the element of the owner: up to program version 10 the values stood in its own attributes.
void CuloareSimpluWrite(const TCuloareSimplu& culoare, TScriereXml& parinte);
TCuloareSimplu CuloareSimpluRead(const TCitireXml& parinte, const FileReadContext& context);
enum class TTermopanul { AlOchiului, Implicit };
void TermopanWrite(const TTermopan& termopan, TTermopanul care, TScriereXml& parinte);
void TermopanRead(TTermopan& termopan, TTermopanul care, const TCitireXml& parinte, FileReadContext& context);

void SetariTabelPretWrite(const TSetariTabelPret& grila, TScriereXml nod);
TSetariTabelPret SetariTabelPretRead(const TCitireXml& nod);

// ---- XmlClientOferta.cpp ----

void DateCreareWrite(const TDateCreare& date, TScriereXml nod);
void DateCreareRead(TDateCreare& date, const TCitireXml& nod); // a missing element changes nothing
// The offer, its source row and both clients, as children of the order's element. Writing stamps the change date.
void DateOfertaSiClientiWrite(TComandaCFU& comanda, TScriereXml& baza, const FileWriteContext& context);
void DateOfertaSiClientiRead(TComandaCFU& comanda, const TCitireXml& baza);
QString NumeAnonim(const TComandaCFU& comanda); // stands for the client in a file without client data

// ---- XmlAccesorii.cpp ----

void VariabileAdausuriWrite(const TArrayOfTVariabila& variabile, TScriereXml nod, const FileWriteContext& context);
TArrayOfTVariabila VariabileAdausuriRead(const TCitireXml& nod);
void AccesoriiWrite(TAccesorii& lista, TScriereXml nod, const FileWriteContext& context);
void AccesoriiRead(TAccesorii& lista, const TCitireXml& nod, FileReadContext& context);
