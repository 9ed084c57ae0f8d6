// What windows and panels do alike: prices, weights, sections, texts, their accessories, and aligning glazing bars.
#pragma once

#include "design/model/window/FereastraUsa.h"

#include <functional>

class TProfilSupLatura;

TComandaCFU* ComandaPozitiei(const TObjComanda& pozitie);     // null without an order
TComandaCFU& ComandaLui(const TObjComanda& pozitie);          // REQUIRES an order
TPanou* PanoulMembrului(const TObjComanda& obj);              // null unless it is a window in a panel
const TObjComanda& PozitiaDinComanda(const TObjComanda& obj); // a member's panel, else the object itself
bool CodulPozitieiEsteUnic(const TObjComanda& pozitie);
bool ComandaCodificaElementele(const TObjComanda& pozitie);
void ConformeazaDiblurile(TObjComanda& pozitie); // the dowel kind follows its own installation kind

// ---- Prices and weights ----

double PretCuRabatSiTVA(const TObjComanda& pozitie, double pret); // with the order's discounts, then its VAT
double PretCuTVAFaraRabat(const TObjComanda& pozitie, double pret);
// Of the rows that pass the filter and belong to a category that is weighed.
TGreutateTermen GreutateDinConsum(TNVEngine& engine, TKSClientDataSet& consum, const QString& filtruPozitie);
// Sums one value over the frame extensions of an outline.
double SumaAdausurilorDeToc(const TFormaNereg* forma, double TProfilSupLatura::*valoare);
double SuprafataProfilelorSuplimentareMP(const TFormaNereg* forma);
bool AreSuduraLaColturi(const TProfileSupPeLaturi& profile);

// ---- Sections ----

inline constexpr double MargineSectiune = 30; // mm between a section drawing and its position
// Builds the vertical and the horizontal section through the position's section point, and stores their extents.
void ConstruiesteSectiunile(TObjComanda& pozitie,
                            const std::function<void(TNVDXF& desen, double cota, bool verticala)>& construieste);
bool SectiunileSuntVide(const TObjComanda& pozitie);

// ---- Texts ----

QString ObservatiiCuCoduri(const TObjComanda& pozitie); // its remarks behind the codes of the settings
QString CuOptiunileComenzii(const TObjComanda& pozitie, const QString& optiuni);
QString TextDenumiriToc(TNVEngine& engine, const TDenumiriToc& toc); // translated; several names tell their sides
TCodDen TextOteluri(TListeCodDen oteluri, QString (*unesteCodurile)(TStringList));
void AdaugaBalama(TListeCodDenCant& balamale, const QString& cod, const QString& den, int cantitate);
void AdaugaCoduriAdausToc(TStringList& coduri, const TFormaNereg* forma);

// ---- Accessories ----

bool AreAccesoriuInclusInComanda(const TAccesorii& accesorii);
bool AreAccesoriuListat(const TAccesorii& accesorii);
// Renews the colour of the accessories that follow their position's and pass the test. Returns those that failed.
std::vector<int> RefaceCulorile(TAccesorii& accesorii, IFunctiiNV& functii, const std::function<bool(int)>& test);
// Deletes the additional profiles that stand for an accessory which is no longer in the list.
void StergeProfileleFaraAccesoriu(const TFormaNereg* forma, const TAccesorii& accesorii);

// ---- Aligning glazing bars ----

struct TOchiSubCursor { // an opening, and the pointer in the drawing of its window
    TOchi* Ochi = nullptr;
    int X = 0, Y = 0;
};
enum class TAlegereSpros { Ales, Acelasi, Niciunul, Pierdut }; // Pierdut: no second bar was hit, drop the first
// Picks the first bar among the openings, or, when there is one, a second of the same direction.
TAlegereSpros AlegeSprosPtAliniere(TSprosuriDeAliniat& alese, const std::vector<TOchiSubCursor>& ochiuri);
void AliniazaPrimulSpros(const TSprosuriDeAliniat& alese); // moves it in line with the second, when it fits there
