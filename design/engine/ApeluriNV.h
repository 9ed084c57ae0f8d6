// What a host with windows may hang on an engine: refresh flags for its lists, and hooks around the designer's actions.
#pragma once

#include <QString>
#include <functional>

class TComandaCFU;
class TFereastraUsa;
class TObjComanda;

// The lists of offers, orders and extended orders that have to be read again.
struct TUI_Globals {
    bool RefreshNecesar_Oferte = false, RefreshNecesar_Comenzi = false, RefreshNecesar_ComenziEx = false;
};

// Hooks that the host sets and calls; the engine only keeps them. Every one may be empty.
struct TApeluriNV {
    std::function<QString()> Before_CreazaComanda;
    std::function<void(TComandaCFU&)> After_CreazaComanda;
    std::function<QString(TComandaCFU&)> Before_CreazaFereastra;
    std::function<void(TComandaCFU&, TFereastraUsa&)> After_CreazaFereastra;
    std::function<bool()> Before_DeschideComanda;
    std::function<void(TComandaCFU&)> After_DeschideComanda;
    std::function<QString(TComandaCFU&, TFereastraUsa&)> Before_CreazaCercevea;
    std::function<void(TComandaCFU&, TFereastraUsa&)> After_CreazaCercevea;
    std::function<QString(TComandaCFU&, TFereastraUsa&)> Before_ImparteOchi;
    std::function<void(TComandaCFU&, TFereastraUsa&)> After_ImparteOchi;
    std::function<void(TComandaCFU&, TObjComanda&)> After_ApelAsistent;
};
