// The profile of a side, bar, drip, connecting or additional profile, with its colours, dimension lines, joints,
// reinforcement and ids.
//
// A plain value, copied along sides and children; its texts share their data. The catalogue fills it, order files store
// its fields under their names. "St" is the start (left) of the profile, "Dr" its end (right); dimensions are mm.
#pragma once

#include "KSComponents/drawing/Culori.h"
#include "design/definitions/Enumerari.h"

#include <QChar>
#include <QString>
#include <vector>

struct TProfil {
    QString Cod, Varianta, Denumire, Serie, Marca; // code, variant, name, series, brand

    // Colours.
    int VariantaCodCuloare = 0; // which colour-code column of the catalogue
    TCuloareBaza CulBaza;
    TCuloare CulAplInt, CulAplExt, CulAplFlt; // applied: inside, outside, in the rebate
    TCuloare CulPlcExt;                       // outer cladding
    QString CuloarePlcObs;                    // remark on the cladding
    QString FunctieCodCuloare;                // user function that gives the colour code
    // Applied colours that the base colour allows, that the profile allows.
    bool PermiteCulAplInt = false, PermiteCulAplExt = false, PermiteCulAplFlt = false;
    bool PermiteCulAplIntCaProfil = false, PermiteCulAplExtCaProfil = false, PermiteCulAplFltCaProfil = false;
    QString SufixCod, SufixCodCuloareApl; // suffix of the code, of codes with applied colours

    // Kind.
    QChar IntExt;                        // 'E' fixes an outward-opening build, 'I' an inward one, 0 neither
    QString TipProfil;                   // "Toc", "Cercevea", ...
    QString TipProfilConsDeb;            // the same for consumption and cutting; never empty when TipProfil is set
    bool BaghetaPeExterior = false;      // glazing bead outside
    bool InversareIntExtBlocata = false; // may not be turned inside out

    // Dimension lines, see Cota.
    double C_Total = 0, C_Latime = 0, C_Int = 0; // width, depth across the wall, rebate
    double C_Geam = 0, C_GeamBaza = 0;           // glass line: now, before corrections
    double C_Otel = 0, C_Luft = 0;               // steel set-back, air gap
    // Extra air gap of a sash: towards the frame, of the series, of the user; what the hardware asks for (not stored).
    double C_LuftSpreToc = 0, C_LuftSupCcv = 0, C_LuftSupCcvUser = 0;
    double C_LuftCcvMinCerutDeFero = 0;
    double C_Buza = 0, C_BuzaBaza = 0;                 // lip: now, before corrections
    double C_Prag = 0, C_GarnBuza = 0, C_GarnGeam = 0; // threshold, lip gasket, glass gasket

    // Corner joints. A joint id of "-": the corner was looked at and has none; empty: it was not looked at.
    bool UnghiIntregSt = false, UnghiIntregDr = false; // end not mitred
    bool PrindereMecSt = false, PrindereMecDr = false; // end joined mechanically, not welded
    double CotaImbSt = 0, CotaImbDr = 0;               // size of the joint,
    double CotaImbStDesen = 0, CotaImbDrDesen = 0;     // in drawings,
    double CotaOtelImbSt = 0, CotaOtelImbDr = 0;       // of the steel
    QString IDUnicImbinareSt, IDUnicImbinareDr;
    QString DenImbinareSt, DenImbinareDr, CodImbinareSt, CodImbinareDr;
    QString PrindereBndProfileEx; // codes, one a line, to which the bar may not be fastened

    // Reinforcement.
    QString CodOtel, DenOtel, FuncDXFOtel; // code, name, drawing function
    bool swIx = false;                     // it counts for stiffness
    double WNecesar = 0, WCalculat = 0;    // section modulus: required, computed
    bool Armatura45gr = false;             // cut at 45 degrees

    // Ids inside the position.
    int IDUnicProfil = 0;
    int IDUnicProfilOtel = 0;                                      // first of 10: reinforcement pieces
    int IDUnicProfilFunctii = 0;                                   // first of 50: articles made by functions
    int IDUnicProfilFunctiiLiber = 0;                              // next free one of those; not stored
    int IDUnicProfilBagheta = 0;                                   // bead
    int IDUnicProfilBaghetaSup = 0, IDUnicProfilBaghetaSupExt = 0; // its additional profiles: inside, outside
    int CodUnicElement = 0;                                        // first unique element code

    // Ends 1 and 2 of a bar.
    int TipPrindere1 = 0, TipPrindere2 = 0; // fastening kind
    QString CodPrindere1, CodPrindere2;
    int UltimaRegulaPrindereBandou = 0;          // last fastening rule read; not stored
    double C_Otel1 = 0, C_Otel2 = 0;             // steel set-back
    double C_Bandou1 = 0, C_Bandou2 = 0;         // allowance
    double C_ActivStulp = 0, C_InactivStulp = 0; // of a false mullion: towards the active, the inactive sash

    int RazaCurburaMin = 0; // minimum bending radius
    QString Material, Obs;
    bool ExDebitare = false; // left out of cutting
    QString CodDinFunctii;   // code that functions gave it

    void Reset();
    bool IsEmpty() const; // code, variant, name, series and kind are empty

    double Cota(TTipCotaProfil k) const; // place of a dimension line; Exception for an unknown one
    double C_LuftSupCcvTotal() const { return C_LuftSpreToc + C_LuftSupCcv + C_LuftSupCcvUser; }
    // Of a false mullion: from the rebate on the sash to the rebate on the mullion.
    double CotaDeAdausDeLaFaltPeCcvLaFaltPeStulp() const { return 2 * C_Int + C_Luft; }
    void SeteazaC_Geam(double d) { C_Geam = C_GeamBaza + d; }
    // For a sash side over an opening side with the air gap LuftOchi: widens the user's extra gap to what the hardware
    // asks for. Answers whether it had to.
    bool AjusteazaLuftulCaSaCorespundaCuCeeaCeCereFeroneria(double LuftOchi);
    bool AreIDUnicProfilOricare(int id) const; // its own id, or one of its steels, functions or beads

    QString CuloareCompleta() const; // "base;inside;outside;rebate" with applied colours, else the base colour
    bool AreCuloriAplicate() const;
    bool CulAplDiferite() const; // the three applied colours are not all the same
    bool ArePlacareExt() const { return !CulPlcExt.Culoare.isEmpty(); }
    // The colour codes: in one piece, with the suffix at the end; joined by ";". Without applied colours the base code.
    QString CodCuloareCompleta() const;
    QString CodCuloareCompletaSeparator() const;
    // Takes name, code, category, RGB and image, the price category when there is one, and forgets the remark.
    void SchimbaCuloarePlacare(const TCuloare& c);
    // Only where the cladding has that colour.
    void Set_CuloarePlcObs(const QString& Obs, const QString& CulDeVerificat);

    void ReseteazaImbColtSt(); // looked at, no joint
    void ReseteazaImbColtDr();
    void ReseteazaImbColt() { ReseteazaImbColtSt(), ReseteazaImbColtDr(); }
    bool AreImbinariColt() const; // at both ends
    bool UnghiIntregStDr() const { return UnghiIntregSt && UnghiIntregDr; }

    void ReseteazaArmatura();
    double C_Bandou12() const { return C_Bandou1 + C_Bandou2; }
    double C_Otel1Bnd() const { return TipPrindere1 > 0 && TipPrindere2 > 0 ? C_Otel1 : C_Otel; }
    double C_Otel2Bnd() const { return TipPrindere1 > 0 && TipPrindere2 > 0 ? C_Otel2 : C_Otel; }
    double CotaOtelSt() const; // steel set-back at an end: of its joint, 1 for one not mitred, else the profile's
    double CotaOtelDr() const;
    // The steel as the catalogue's lists hold it: "code>DXF(...)", with ">" also before an empty function.
    void SetCodOtelCuFunctieDXF(const QString& s);
    QString CodOtelCuFunctieDXF() const;

    QString CodDinFunctiiDacaEsteExDebitare() const; // the code to list
};

struct TProfilSup : TProfil {
    bool swVizibil = false, LivrarePeFer = false;
};

struct TProfilSimplu {
    QString Cod, Varianta, Denumire, TipProfil;
};

using TArrayOfTProfilSimplu = std::vector<TProfilSimplu>;
using TProfilTeuri = std::vector<TProfil>; // bar profiles of a rectangular opening

TCuloareSimplu CuloareSimpluDinProfil(const TProfil& Profil); // its four colour names
