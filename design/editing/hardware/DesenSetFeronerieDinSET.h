// Lays the hardware set of one sash out along its four sides: the place of every article and blocker, the room that it
// has and the length to which it is cut. The results go into the set's rows; with a canvas the set is drawn as well.
#pragma once

#include "KSComponents/geometry/Geometrie.h"
#include "design/definitions/Enumerari.h"
#include "design/editing/hardware/ScriptDesen.h"

#include <vector>

class TNVEngine;
class TRama;

// One for each engine, which owns it.
class TDesenSetFeronerieDinSET {
public:
    // A locking keeper on the frame, opposite an article.
    struct TBlocator {
        QString Cod;
        TKSPointD P;     // (0, 0): it has no place
        double ULat = 0; // slant of the side there, degrees
        TFlipTypes Flip;
        TKSPointD CCerc; // arc centre and radius; zero on a straight side
        double RazaLaFalt = 0;
        TPozitieProfilSDSJ PozLatura = ppNu;
        bool PeLatura1 = false;         // on the article's own side, else on its second leg
        TDirAxaX DirDesenLat1 = daCeas; // the article's direction
        int IDArticolParinte = 0;       // the article's row
        double Cota = 0;                // its distance as the row gives it
    };

    explicit TDesenSetFeronerieDinSET(TNVEngine* NVEngine) : FNVEng(NVEngine) {}

    // Rama is the sash; Suprafata null only calculates. TipDesen is the kind of drawing, 1 to 4; any other only clears
    // the results. LungExplozie above 0 draws the articles that much apart. Also sets the sash's FPCotaManerDinDesen.
    void DeseneazaSetFeronerie(TVCLCanvasEml* Suprafata, double DPI, TKSPointD DepP, double Scara,
                               double WidthOglindire, int LungExplozie, int Transparenta, int TipDesen, TRama& Rama);

    std::vector<TBlocator> outBlocList; // the blockers that the last run placed
    int FNrCrtArticolMarcat = -1;       // "NrCrt" of the article to draw highlighted; -1: none
    TNVEngine* const FNVEng;
};
