// Pieces to cut: joints and steels of a profile, derived pieces, the steel slots of a cutting row, steels longer than
// their bar.
//
// A cutting row holds ten steel slots i = 0 to 9, with columns "CodO0" ... "CodO9" and the like; the steel's length and
// the handle height stand for slot 0. A missing column reads as empty.
#pragma once

#include "design/definitions/parts/Profil.h"

#include <QStringList>

class TDataSet;

// ---- Joints on a profile ----

struct TLegT {
    double Cota = 0;         // mm along the profile
    double CotaPlusBuza = 0; // the same plus the lip
    double Unghi = 0;        // degrees
    QString Cod;             // empty for bars
    TTipLegT Tip = tltBandou;
};
using TArrayOfLegT = std::vector<TLegT>; // kept sorted by Cota

TArrayOfLegT TextInLegT(const QString& s); // "Cota,CotaPlusBuza,Unghi,Cod;..."; what cannot be read is 0

// ---- Steels and derived pieces ----

struct TCodOtelDXF { // one reinforcement steel of a profile
    QString Cod, Denumire, DenumireScurta, SufixCod;
    double LungBara = 0, LungBara2 = 0, LungBara3 = 0; // m
    TTipAjustareConsum OptiPtConsum = tacNu;
    double DeviatieDebitareMMperM = 0, DeviatieDebitare = 0; // cutting allowance: mm per m, mm
    bool ExDebitare = false;                                 // left out of cutting
    QString FunctieDXF;
    bool EsteOtelAles = false;  // the chosen one
    double AjustareLungime = 0; // mm added to the length
    int IndexParinte = -1;
    TTipImpartPrInDebLaBara ImpartPrInDebLaBara = tipNu;
    int ImpartPrInDebLaBara_LungMin = 0;
};
using TArrayOfTCodOtelDXF = std::vector<TCodOtelDXF>;

struct TProfilLung { // a derived piece to cut
    bool ExDebitare = false;
    TProfil Profil;
    QString CodCuloare, FunctieDXF;
    double Lungime = 0;
    int NrBuc = 0;
    double U1 = -1, U2 = -1;         // cutting angles; -1: none
    double UBeta1 = 90, UBeta2 = 90; // tilt of the cuts
    bool swCuloarePlacare = false;   // it has the cladding's colour
    TTipAjustareConsum OptiPtConsum = tacNu;
    bool EsteArticolLaBucata = false;
    TCapatCotaPozitionareProfil CapatCotaDif = ccpCentrat; // where it lies: C_Dif from StartCotaDif to this end
    TStartCotaPozitionareProfil StartCotaDif = scpAx;
    double C_Dif = 0;
    QString CodPtPrelucrari; // machining code
};
using TArrayOfTProfilLung = std::vector<TProfilLung>;

struct TLungSiID {
    double Lung = 0; // mm
};

struct TCodBareRec { // bar code of a side's profile
    int NrFisierCNC = 0, NrUnicProfil = 0;
};

// ---- Codes of the catalogue ----

TTipAjustareConsum TipAjustareConsumDinText(const QString& s);           // "B", "M", any other text, empty
QString TextDinTipAjustareConsum(TTipAjustareConsum t);                  // "B", "M", "X", ""
TTipImpartPrInDebLaBara TipImpartPrInDebLaBaraDinText(const QString& s); // "B", any other text, empty

// How a glazing-bar row is priced, by its "TipCalcul". Without a valid one: General, but by material for applied bars
// when the flag says so.
TTipCalculSprosuri TipCalculDinCamp(TDataSet& ds, TTipSpros Tip, TTipCalculSprosuri General,
                                    bool AplicateDinMateriale = false);

// A machine with this "ExcludereProfile" code refuses the kind.
bool ExcludereProfilDupaTip(int Cod, TTipProfilSimplu Tip);

// Length that the saw's cuts take, mm; angles in degrees, 4545 stands for 45.
double GrosimeTaiereProfil(bool Dubla, double Grosime, double Unghi1, double Unghi2);
double GrosimeTaiereOtel(bool Dubla, double Grosime, double Unghi1, double Unghi2);

// ---- Steel slots of a cutting row ----

QString NumeCampAjustareOA(int i);
QString NumeCampAjustareOB(int i);
QString NumeCampImpartPrInDebLaBaraO(int i);
QString NumeCampBucatiDebO(int i);

struct TAjustareOtel { // length adjustment of a steel at its start and end, mm
    double A = 0, B = 0;
    double Total() const { return A + B; }
    bool EsteZero() const { return A == 0 && B == 0; }
    void Zero() { A = B = 0; }
};
TAjustareOtel AjustareInDoua(double x, bool LaIntreg); // halves, rounded to whole millimetres or two decimals

TAjustareOtel CitesteAjustariOtel(TDataSet& Rand, int i);
TTipImpartPrInDebLaBara CitesteImpartPrInDebLaBaraO(TDataSet& Rand, int i);
QString CitesteBucatiDebO(TDataSet& Rand, int i); // the slot's divisions, see TextImpartireLaBara

// Values of slot 0 shifted by the difference between its adjustments and those of slot i.
double LungOtelCuAjustare(TDataSet& Rand, int i);
// What a steel without an adjustment of its own takes; 0 when the profile is shorter than its set-backs.
double LungOtelFaraAjustare(TDataSet& Rand);
double C_OtelACuAjustare(TDataSet& Rand, int i);
double C_OtelBCuAjustare(TDataSet& Rand, int i);
double CotaManerOtelCuAjustare(TDataSet& Rand, int i); // handle height; 0 stays 0: no handle

// Of a catalogue row: 0 below the shortest steel, else the length in steps of the reinforcement.
double LungOtelCuPasArmatura(TDataSet& RandProfil, double Lung);

// ---- Steels longer than their bar ----

struct TParametriImpartireOtel {
    int LungBara = 0, PierdereLaInceput = 0, PierdereLaSfarsit = 0; // bar, losses at its ends
    double GrosimeDisc = 0;                                         // saw blade
    bool DiscDubla = false;                                         // two cuts
    int LungMin = 0;                                                // of a part
    int LungMinCapat = 0;                                           // of an end left over
    double Unghi1 = 0, Unghi2 = 0;
};

struct TImpartireLaBara {       // one steel piece cut from several bars
    std::vector<double> Bucati; // lengths of its parts
    bool ScurtareStart = false; // the first part was shortened, so that the last one is long enough
};

// ConsumBara: used length of the bar under the saw, -1 when none is begun; moved on.
TImpartireLaBara ImparteOtelLaBara(const TParametriImpartireOtel& P, double& ConsumBara, double Lung);

// "S5300;800|6100": pieces at "|", their parts at ";", "S" for a shortened start.
QString TextImpartireLaBara(const std::vector<TImpartireLaBara>& v);
std::vector<TImpartireLaBara> ImpartiriLaBaraDinText(const QString& s);

struct TGrupOtelDeOptimizat { // what a cutting row sends to the optimiser
    int IndexOtel = 0;        // slot; -1: the profile itself
    int NrOteluri = 0;
    double Lungime = 0;
    bool swBucata = false;                // one part of a divided steel:
    double LungInainte = 0, LungDupa = 0; // of the parts before and after it
    bool swPrimaBucata = false, swUltimaBucata = false, swScurtareStart = false;
};

// The lists are parallel: chosen slots, their lengths, their divisions. Equal undivided steels go together, a divided
// one goes part by part.
std::vector<TGrupOtelDeOptimizat> GrupeazaOteluriDeOptimizat(const std::vector<int>& Sloturi,
                                                             const std::vector<double>& Lungimi,
                                                             const QStringList& Bucati, bool FaraLungimeZero);
