// The geometry of a hardware set: where one article lies on the rebate of a sash, how much room it has towards the
// articles placed before it, and where its blockers go. It knows neither the set's table nor a canvas.
//
// Each side has an end A, its top or left end, and an end B. Millimetres of the window, degrees.
#pragma once

#include "design/editing/hardware/DesenSetFeronerieDinSET.h"

#include <array>

class TFormaNereg;

// The rebate of a sash on its lip line, and its handle.
struct TFaltCcv {
    enum TColt { StSus, StJos, DrSus, DrJos };

    std::array<TKSPointD, 4> Colturi;   // by TColt
    std::array<double, 5> Lungimi{};    // of the sides, by TPozitieProfilSDSJ
    const TFormaNereg* Forma = nullptr; // null for a rectangular sash
    TPozitieProfilSDSJ LaturaManer = ppNu, LaturaOpusaManer = ppNu, LaturaBalamale = ppNu, LaturaOpusaBalamale = ppNu;
    double InaltimeManer = 0; // in the rebate,
    QString ReferintaManer;   // from this end, "SusSt" or "JosDr"; empty without an espagnolette
    double LatimeFereastra = 0;
};

// What a row of the set asks for.
struct TCerereArticol {
    int ID = 0;
    TPozitieProfilSDSJ Latura = ppNu;
    QString Referinta;                // the end, the neighbour or the handle from which it is measured
    double Cota = 0;                  // its distance from there
    double Lungime = 0, Lungime2 = 0; // of its two legs
    bool Invers = false;              // it extends backwards from its position
};

// The room of an article: for its two legs, and where that room ends, measured clockwise along the side.
struct TCuplareArticol {
    double C1 = 0, C2 = 0, Capat1 = 0, Capat2 = 0;
};

// One leg of a placed article. A straight article's second leg runs backwards along its own side.
struct TBratArticol {
    TPozitieProfilSDSJ Latura = ppNu;
    double ULat = 0; // the side's slant there
    TKSPointD CCerc; // its circle, when it is arched
    double RazaLaFalt = 0;
    int DirBolta = 1; // -1 when the circle's centre lies outside the sash
    TKSPointD Tinta;  // the corner towards which its blockers are measured
    TFlipTypes Flip;
};

struct TArticolAsezat {
    bool Asezat = false; // false: its reference means nothing on its side
    TKSPointD Pozitie;
    TDirAxaX Directie = daCeas;
    TBratArticol Brat1, Brat2;
    TCuplareArticol Cuplare;
    double WS1 = 0, WS2 = 0; // of articles measured from a bottom corner: its distances to the window's edges
};

// Places the articles of one sash, one after the other.
class TAsezareFeronerie {
public:
    // The lengths that are taken from each end of each side: [TPozitieProfilSDSJ][0 for A, 1 for B].
    using TLungLeg = std::array<std::array<double, 2>, 5>;

    explicit TAsezareFeronerie(const TFaltCcv& Falt) : FFalt(Falt) {}

    TLungLeg FLungLegC{};

    // Places an article after what FLungLegC holds, and adds the article to that. REQUIRES a side.
    TArticolAsezat PozitioneazaArticol(const TCerereArticol& Cerere);
    // One blocker for each pair of lines. A positive distance lies on the first leg, any other on the second.
    static std::vector<TDesenSetFeronerieDinSET::TBlocator> CalculeazaBlocatori(const TCerereArticol& Cerere,
                                                                                const TArticolAsezat& Articol,
                                                                                const QString& Cote,
                                                                                const QString& Coduri);
    // The distance of a point from the corner where a clockwise walk enters that side, along the side's axis.
    double DistantaInSensulAcelor(TPozitieProfilSDSJ Latura, TKSPointD Punct) const;

private:
    struct TCapat; // one end of one side

    TKSPointD& Colt(TCapat Capat);
    double& Ocupat(TCapat Capat);
    double CapatPeFalt(TCapat Capat);
    void ActualizeazaColtul(TCapat Capat);
    TKSPointD PunctPeLatura(TCapat DeLa, double Distanta, TBratArticol& Brat);
    TArticolAsezat AseazaPeUnBrat(const TCerereArticol& Cerere, TCapat DeLa, double Distanta);
    TArticolAsezat AseazaDeLaCapat(const TCerereArticol& Cerere, TCapat DeLa);
    void AdaugaBratulDeColt(const TCerereArticol& Cerere, TCapat DeLa, TArticolAsezat& Articol);
    TArticolAsezat AseazaInContinuare(const TCerereArticol& Cerere, TCapat DeLa);
    TArticolAsezat AseazaDeLaManer(const TCerereArticol& Cerere, TCapat DeLa);

    TFaltCcv FFalt; // on a shape, its corners follow the side that was used last
};
