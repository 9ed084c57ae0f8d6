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
struct TLinieMarginita;

// The line of the bar's axis, or of one of its faces at a dimension line.
TDreaptaSauCerc DreaptaSauCercBandou(TDirBandou Fata, TTipCotaProfil TipCota, const TImpartLat& Bandou);

struct TPunctPeLatura {
    TKSPointD Punct;
    TLatura* Latura = nullptr;
};
struct TIntersectieLaturi {
    int NrPuncte = 0;
    TPunctPeLatura P1, P2;
    std::optional<double> Unghi; // degrees, at P2 against its side; only for two points of an unbounded line
};
// Where C meets the sides from L1 to L2 (null: the whole ring) on a dimension line; a corner is met once. An unbounded
// line gives 0 or 2 points, or 1 when a single side was asked for, and P1 is the one nearer to L1. A line with ends may
// give any number of points, P1 and P2 are those nearest to its ends. Only an arc leaves out what lies beyond them.
TIntersectieLaturi IntersectieLaturiLaCota(TLatura* L1, TLatura* L2, TTipCotaProfil TipCota, const TDreaptaSauCerc& C);
TIntersectieLaturi IntersectieLaturiLaCota(TLatura* L1, TLatura* L2, TTipCotaProfil TipCota, const TLinieMarginita& C);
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
