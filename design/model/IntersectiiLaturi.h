// The geometry that cuts shapes: the line or circle of a bar, where it meets the sides, and what it leaves of a ring.
#pragma once

#include "KSComponents/geometry/Geometrie.h"
#include "design/definitions/Enumerari.h"

#include <optional>
#include <utility>
#include <vector>

class TFormaNereg;
class TLatura;
class TProfileSupLatura;
enum TDirBandou : quint8;
enum TImbProfileSup : quint8;
struct TImpartLat;

// The bar's axis, or one of its faces at a dimension line. The base points and the filter are stored as given.
TDreaptaSauCerc DreaptaSauCercBandou(TDirBandou Fata, TTipCotaProfil TipCota, const TImpartLat& Bandou,
                                     int DirBoltaFiltru = 0, const TKSPointD& P1Baza = {},
                                     const TKSPointD& P2Baza = {});

struct TPunctPeLatura {
    TKSPointD Punct;
    TLatura* Latura = nullptr;
};
struct TIntersectieLaturi {
    int NrPuncte = 0; // without base points 0 or 2, and 1 only when a single side was asked for
    TPunctPeLatura P1, P2;
    std::optional<double> Unghi; // degrees, at P2 against its side; only for two points without base points
};
// Where C meets the sides from L1 to L2 (null: the whole ring) on a dimension line; a corner is met once. With base
// points P1 and P2 are the nearest to them, otherwise P1 is the one nearer to L1.
TIntersectieLaturi IntersectieLaturiLaCota(TLatura* L1, TLatura* L2, TTipCotaProfil TipCota, const TDreaptaSauCerc& C);
// Returns whether a point lies inside the ring on a dimension line.
bool PunctInInel(TLatura* Start, TTipCotaProfil TipCota, TKSPointD Punct);

// The face of a bar may leave a ring and enter it again, beside a notch for example. This is one stretch of it inside.
struct TBucataFata {
    TPunctPeLatura Inceput, Sfarsit; // in the direction of the bar
    TKSPointD Mijloc;
    double LangaBandou; // how far it runs beside the bar
};
// The stretches of a face that lie inside the ring on a dimension line, in their order. Those beyond the bar's ends are
// left out unless there is no other.
std::vector<TBucataFata> BucatileFetei(const TImpartLat& Bandou, TDirBandou Fata, TTipCotaProfil CotaBandou,
                                       TLatura* Start, TTipCotaProfil CotaLaturi);

// What those stretches leave of their ring on the bar's right, or on its left: the corners in order, each with the side
// of the ring that starts there, or null along the bar. Of several pieces it is the one beside the longest stretch.
std::vector<TPunctPeLatura> ConturTaiat(std::vector<TBucataFata> Bucati, bool InStanga);

// Where the face begins and ends: of the ends of its stretches, those nearest to the ends of the bar's axis.
using TCapeteFata = std::pair<TPunctPeLatura, TPunctPeLatura>;
std::optional<TCapeteFata> CapeteleFetei(const TImpartLat& Bandou, TDirBandou Fata, TTipCotaProfil CotaBandou,
                                         TLatura* Start, TTipCotaProfil CotaLaturi);

// Where the perpendicular through the middle of L meets the opposite side; the middle of that side when the
// perpendicular misses it or comes within 100 mm of its ends. No side when there is none opposite and nothing is met.
TPunctPeLatura LaturaLovitaDinMijloc(TFormaNereg& Forma, TLatura* L);

// How the additional profiles of two adjacent sides meet at their corner; and the next way in the editor's cycle.
TImbProfileSup SuprapunereProfileSupLaColt(TProfileSupLatura& Lista1, TProfileSupLatura& Lista2);
TImbProfileSup UrmatorulTipImbProfileSup(TImbProfileSup Tip);
