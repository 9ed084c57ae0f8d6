// Deep copies of windows, panels and their parts, for undo, for positions made after a model and for rebuilding. A copy
// shares no object with its source, which stays unchanged.
//
// With PastreazaCoduri the copy is the same position: it keeps element codes, bar codes and in-order flags.
#pragma once

#include <memory>

class TFereastraUsa;
class TFormaNereg;
class TNVEngine;
class TObjComanda;
class TOchi;
class TPanou;
class TRama;

struct TOptiuniClonare {
    bool PastreazaCoduri = false;
    bool CuSelectie = false;          // the selected opening, bar and frame extension
    bool CuAccesoriiDinPanou = false; // of a panel's member: the panel's accessories that lie on it
};

// The copy has no position number and no panel: the caller places it.
std::unique_ptr<TFereastraUsa> CloneazaFereastraUsa(TFereastraUsa& Sursa, TNVEngine* NVEngine,
                                                    const TOptiuniClonare& Optiuni);
std::unique_ptr<TPanou> CloneazaPanou(TPanou& Sursa, TNVEngine* NVEngine, bool PastreazaCoduri);
// A window without its selection, or a panel, which never keeps its codes; null for anything else.
std::unique_ptr<TObjComanda> CloneazaObjComanda(TObjComanda* Sursa, TNVEngine* NVEngine, bool PastreazaCoduri,
                                                bool CuAccesoriiDinPanou);

// The parts; a null source gives null. Rings and openings are entered into the registers of the new window.
std::unique_ptr<TRama> CloneazaRama(TRama* Sursa, TOchi* ParinteO, TFereastraUsa& ParinteF, bool PastreazaCoduri);
std::unique_ptr<TOchi> CloneazaOchi(TOchi* Sursa, TOchi* ParinteO, TRama* ParinteR, TFereastraUsa& ParinteF,
                                    bool PastreazaCoduri);
std::unique_ptr<TFormaNereg> CloneazaFormaNereg(TFormaNereg* Sursa, TOchi* ParinteO, bool PastreazaCoduri,
                                                TNVEngine* NVEngine);
