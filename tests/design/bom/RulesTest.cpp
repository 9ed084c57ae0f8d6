// Every link rule as a line and the rows that it gives. Elements count two pieces (see LinkBench.h), and everything in
// the profile table has a loss of 5 %.
#include "tests/design/bom/LinkBench.h"

#include "design/bom/rules/Regula.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/panel/Panou.h"
#include "design/orders/ComandaCFU.h"
#include "tests/design/support/TestWindows.h"

#include <QScopeGuard>
#include <QSet>

using enum On;

namespace {

// One line, or several with line breaks between them, and what it leaves behind. The texts are
// UTF-8 and are converted where they are used.
struct TCase {
    On Element;
    const char* Line;
    // Compared whole with what Rows() returns, so the codes stand in sorted order; empty if the
    // line must give no row.
    const char* Rows;
    const char* Message = ""; // a part of it; empty: there is none
};

// Four tests read this table, so a new case has to give three times as much for three pieces, and
// the same for a window in a panel, besides its own rows. To reckon one: mlPerml(Q61, 35) takes 35
// mm off 1000, and 2 x 0.965 x 1.05 = 2.0265. BucPerArt(K63, 2.5) is 2 x 2.5 = 5, without loss,
// while bucperbuc(K63, 2) adds it: 2 x 2 x 1.05 = 4.2. That name in small letters also shows that
// case doesn't matter.
const TCase Cases[] = {
    // Quantities.
    {FrameTop, "BucPerArt(K63, 2.5)", "K63 5/5"},
    {FrameTop, "bucperbuc(K63, 2)", "K63 4.2/4.2"},
    {Hardware, "BucPerArt(BLK, 3)", "BLK 6/6"}, // from the second table
    {FrameTop, "BucPerArt(BLK, 3)", "", "Element (BucPerArt) - Nu există articolul cu codul: BLK"},
    {FrameTop, "BucPerArt(K63)", "", "Element - Funcția BucPerArt necesită 2 parametrii !"},
    {FrameTop, "BucPerArt(K63, x)", "", "Parametrul 2 din BucPerArt trebuie să fie număr real"},
    {FrameTop, "BucPerArt(K63, 1e308)", "", "K63 Colt mecanic - Parametrul 'INF'"},
    {BrownFrame, "BucPerArtCul(A60, 3)", "A6008 6/6"}, // only profile articles get the series' separator
    {BrownFrame, "BucPerArtCul(K63, 3)", "", "codul: 'K63'  categorie culoare: 'Color'"},
    {FrameTop, "BucPerArtCulFix(A60, 18, 1)", "A6018 2/2"},
    {FrameTop, "BucPerArtCulFix(A60, 99, 1)", "", "Nu există codul de culoare \"99\""},
    {FrameTop, "BucPerml(K61, 300)", "K61 8/8"},
    {FrameTop, "BucPermlReal(K61, 400)", "K61 5/2"},
    {FrameTop, "BucPerml(K61, 0)", "", "Element - Parametrul '0' nu este definit pt. BucPerml"},
    {FrameTop, "BucPermlReal(K61, 0.0)", "", "Parametrul '0.0' nu este definit"},
    {FrameTop, "BucPerml(X, 1)", "", "codul: X (S60Profile.cds)"},
    {Installation, "DibluPerLFer(DIB10, 700)", "DIB10 16/16"}, // 1000 div 700 = 1 counts 2; 1400 div 700 = 2
    {Installation, "DibluPerLFer(DIB10, 1500)", "DIB10 8/8"},  // at least one a side
    {Installation, "DibluPerLFer(DIB10, 0)", "", "Parametrul '0' nu este definit pt. DibluPerLFer"},
    {Installation, "DibluPerLFer(DIB10, 7.5)", "", "Parametrul 2 din DibluPerLFer trebuie să fie număr întreg"},
    {Installation, "VolumPerPFer(SPUMA, 5000)", "SPUMA 1.92/2"},
    {Installation, "BucPerMPFer(SPUMA, 2)", "SPUMA 5.6/2"},
    {Accessory, "BucPerMPFer(CLM, 2)", "", "trebuie folosită la ferestre sau panouri"},
    {Panel, "DibluPerLFer(DIB10, 700)", ""},
    {Panel, "DibluPerLPanou(DIB10, 700)", "DIB10 8/8"}, // 2 x (900 + 900 + 1200); the connector takes no room
    {Panel, "VolumPerPPanou(SPUMA, 1000)", "SPUMA 6/1"},
    {Panel, "VolumPerPPanou(SPUMA, 0)", "", "nu este definit"},
    {Glass, "gPerPer(AR, 12.5)", "AR 110/2"}, // 4.416 m x 12.5 = 55.2
    {Glass, "KgPerPer(AR, 12.5)", "AR 110.4/2"},
    {Glass, "BucPerMP(AR, 2)", "AR 4.715264/4.715264"}, // 0.904 x 1.304 = 1.178816

    // Drips: each leaf's opening is 700 - 64 - 30 = 606 clear; the inactive one gains the false mullion's 30.
    {LeavesFrame, "ifCCV_LmC(X, C60, L60, 6)", "L60 2.583/4"},
    {LeavesFrame, "ifCCV_LmCActiv(JOS:C60, L60, 6)", "L60 1.26/2"},
    {LeavesFrame, "ifCCV_LmCInactiv(C60, L60, 6)", "L60 1.323/2"},
    {LeavesFrame, "ifCCV_LmC(U60, L60, 6)", ""},
    {LeavesFrame, "ifCCV_LmCActiv(C60, L60, 12.5)", "", "Parametrul 3 din ifCCV_LmC trebuie să fie număr întreg"},
    {LeavesFrame, "ifCCV_LmC2(X, C60, Q61, 6)", "Q61 2.583/4"},
    {LeavesFrame, "ifCCV_LmC4(X, X, X, C60, Q61, 106)", "Q61 2.163/4"},
    {LeavesFrame, "ifCCV_LmC4(X, X, C60, Q61, 6)", "", "ifCCV_LmC4 necesită 6 parametrii"},
    {FrameTop, "ifRamaBucPerArt(T60, K63, 2)", "K63 4/4"},
    {FrameTop, "ifRamaBucPerArt(C60, K63, 2)", ""},
    {FrameTop, "ifRamaBucPerArt2(C60, T60, K63, 1)", "K63 2/2"},
    {DoorLeft, "ifUsaPBucPerArt(K63, 3)", "K63 6/6"},
    {SashLeft, "ifUsaPBucPerArt(K63, 3)", ""},

    // Running metres.
    {FrameTop, "mlPerml(Q61, 35)", "Q61 2.0265/2"},
    {FrameTop, "mlPerml(Q61, C_otel)", "Q61 1.89/2"},
    {FrameTop, "mlPerml(Q61, 1300)", ""},
    {FrameTop, "mlPerml(Q61, X)", "", "Parametrul 'X' nu este definit pt. mlPerml !"},
    {FrameTop, "mlPerml(Q61, 0, StDr)", ""},
    {FrameTop, "mlPerml(Q61, 0, )", ""},
    {FrameLeft, "mlPerml(Q61, 0, StDr)", "Q61 2.1/2"},
    {FrameTop, "mlPerml(Q61;V2, 0)", "", "Nu există articolul cu codul: Q61;V2"},
    {FrameTop, "mlPerml(T60;R, 500, all)", "R61 1.89/2; T60 1.05/2"}, // the variant's links have no labour
    {BrownFrame, "mlPermlCul(A60, 100, )", "A60.08 1.89/2"},
    {FrameTop, "mlPermlCul(A60, 0.5)", "", "Parametrul '0.5' nu este definit pt. mlPermlCul"},
    {FrameTop, "mlPermlCul(A60, 0, ALL, , x)", "", "necesită 2 sau 3, 4 parametrii"},
    {BrownFrame, "mlPermlAlb(A60, 100)", "A60 1.89/2"},
    {BrownFrame, "mlPermlAlb(Q61, 100)", "", "categorie culoare: 'Alb'"},
    {PanelMember, "mlPermlPrCompensare(Q61)", "Q61 2.52/2"},
    {PanelMember, "mlPermlPrCompensare(Q61, I60)", ""},
    {FrameLeft, "mlPermlPrCompensare(Q61)", ""},
    {FrameTop, "mlPermlGeam(Q61)", "Q61 2.1/2"},
    {Glass, "mlPerPer(D16, 16)", "D16 8.8/2"},
    {Glass, "mlPermp(D16, 2.5)", "D16 5.89408/2"},
    {FrameTop, "UseTable(3, mlPermlDistTerm, 10, 20, D20, 16, D16)", "D16 1.98/2"},
    {FrameTop, "UseTable(3, mlPermlDistTerm, 10, 20, D20)", "", "de termopan de grosime 16"},
    {Glass, "BucPerBucDistTerm(4, 16.05, AR)", "AR 8/8"},
    {FrameTop, "UseTable(2, BucPerArt, BLK, 1)\nBucPerArt(K63, 1)", "BLK 2/2; K63 2/2"},
    {FrameTop, "UseTable(9, BucPerArt, BLK, 1)", ""},
    {FrameTop, "UseTable(x, BucPerArt, BLK, 1)", "", "Parametrul 1 din UseTable"},

    // By place.
    {FrameBottom, "ifJosmlPerml(Q61, 100)", "Q61 1.89/2"},
    {FrameLeft, "ifJosmlPerml(Q61)", ""},
    {SlidingBottom, "ifJosmlPermlMobil(Q61, 100)", "Q61 1.89/2"},
    {FrameBottom, "ifJosmlPermlMobil(Q61, 100)", ""},
    {SashLeft, "ifCcvIntSiRama(A60, 0)", "A60 2.1/2"},
    {SashRight, "ifCcvIntSiRama(A60, 0)", ""}, // on the false mullion
    {SlidingTop, "ifCcvRama1(A60, 0)", "A60 2.1/2"},
    {SlidingBottom, "ifCcvRama1(A60, 0)", ""},
    {SashLeft, "ifCcvRama1(A60, 0)", ""},
    {FixedSashTop, "ifCcvCFSiRama(Q61, 100, 13)", "Q61 1.89/2"},
    {FixedSashTop, "ifCcvCFSiRama(Q61, 100, 24)", ""},
    {FixedSashTop, "ifCcvCFSiRama(A60, 100, 1, Maro)", "A6008 1.89/2"},
    {FixedSashTop, "ifCcvCFSiRama(A60, 100, 1, Roz)", "", "Nu există culoarea Roz la seria Sigma 60"},
    {SlidingTop, "ifCcvCFSiRama(Q61, 100)", ""},

    // Steels.
    {FrameTop, "Otel(R61)", "R61 1.89/2"},
    {FrameTop, "Otel(R61) >LEN(-100) // remark", "R61 1.68/2"},
    {FrameTop, "Otel(R61) >LEN(x)", "R61 1.89/2", "sufixul >LEN din funcția \"Otel(R61) >LEN(x)\" nu este valid"},
    {FrameTop, "Otel(R61) >LEN(-1000.5)", "", "armătura R61 nu se mai pune - lungimea ajustată cu >LEN este -100.5 mm"},
    {Arch, "Otel(R61)", ""},
    {FrameTop, "Otel2(R61, 0, R62, 1200)", "R62 1.89/2"}, // the frame's height counts
    {Transom, "Otel2(R61, 0, R62, 1200)", "R61 1.89/2"},
    {FrameTop, "Otel2(R61, 1100, R62, 1200)", ""},
    {FrameTop, "Otel2(R61, 0, R62)", "", "nr. par de parametri"},
    {FrameTop, "Otel2(R61, 0, R62, x)", "", "Parametrul 4 din Otel2"},
    {FrameLeft, "Otel3(StDr, R61, 0, R62, 1000)", "R62 1.89/2"},
    {FrameTop, "Otel3(StDr, R61, 0, R62, 1000)", ""},
    {SashLeft, "OtelCcv(OTEL2(R61, 0, Q61, 5000), R62)", "R61 1.89/2"},
    {SashRight, "OtelCcv(R61, R62)", "R62 1.89/2"},
    {SashRight, "OtelCcv(R61, R62, K63)", "K63 2/2"}, // counted in pieces
    {FixedSashTop, "OtelCcv(R61, R61, , R62)", "R62 1.89/2"},
    {SashLeft, "OtelCcv2(StDr, OS obs, R61, 0, R62, 900)", "R62 1.89/2"},
    {SashLeft, "OtelCcv2(StDr, OS OD, R61, 0)", ""},
    {FrameLeft, "OtelCcv2(StDr, OS, R61, 0)", "", "doar la cercevele"},
    {DoorLeft, "OtelCcvUsa(R61, R62)", "R62 1.89/2"},
    {DoorRight, "OtelCcvUsa(R61, R62)", "R61 1.89/2"},
    {DoorLeft, "OtelCcvButuc(R61, R62)", "R62 1.89/2"},
    {SashRight, "OtelCcvButuc(R61, R62)", "R61 1.89/2"},
    {FrameTop, "OtelAles()\nTeuSp(K61)\nCruceSp(K61)\nCapatSp(K61)\nBucPerArt(K63, 1)", "K63 2/2"},

    // Joints and whole windows.
    {Transom, "LegaturaT(K61, K63, D61, 1, 2, 3)", "K61 4/4"},
    {Transom, "LegaturaT(K61, K63, D61, 1, 2, 3, P60)", ""},
    {Transom, "LegaturaT(K61, K63, D61, 1, 2, x)", "", "Parametrul 6 din LegaturaT"},
    {FrameTop, "LegaturaT(K61, K63, D61, 1, 2, 3)", ""},
    {Transom, "LegaturaT2(K61, 1, K63, 3, , , , )", "K63 12/12"},
    {ArchMullion, "LegaturaT2(K61, 1, K63, 3, , , , )", "K61 4/4"}, // upright, on the frame
    {Drainage, "Obiect(perimeter, Q61, 2)", "Q61 19.2/19.2"},
    {LeavesFrame, "Obiect(sashes, K61)\nObiect(activesashes, K63)\nObiect(area, D61)",
     "D61 3.92/3.92; K61 4/4; K63 2/2"},
    {Drainage, "Obiect(walls, K61)", "", "Element: Obiect(walls?"},
    {Drainage, "Picuratori(100, 600, M31)", "D61 6/6; M31 3/2"},   // 800 div 600 + 2 = 3, half a minute each
    {Transom, "Picuratori(100, 400, M31, B)", "D61 8/8; M31 8/2"}, // 1000 div 400 + 2 = 4; labour for the frame too
    {Transom, "Picuratori(100, 400, M31, C, C)", ""},
    // The sash is 700 - 36 - 2 = 662 by 1400 - 72 = 1328.
    {Hardware, "TijaCremon(Q61, 50)", "Q61 4.179/2"},

    // Labour: a minute per unit.
    {FrameTop, "MT(M01)", "M01 4/2"}, // two minutes
    {FrameTop, "MT(MML, 3)", "MML 6/2"},
    {FrameTop, "MT(MA, Length / 400)", "MA 5/2"},
    {FrameTop, "MT(MA, Length/0)", "", "Expresie eronată la \"Element (MT)\" : Length/0"},
    {FrameTop, "MT(MA, 2 +)", "", "Expresie eronată la \"Element (MT)\" : 2 +"},
    {FrameTop, "MT(M02)\nMT(M05)\nMT(M10)\nMT(M83)\nMT(M86)\nMT(M89)\nMT(M92)\nMT(M95)\nMT(M96)",
     "M02 2/2; M05 2/2; M10 2/2"},
    {Arch, "MT(M83)\nMT(M84)\nMT(M86)\nMT(M05)\nMT(M89)", "M84 2/2; M86 2/2; M89 2/2"}, // M83 lacks a direct cost
    {ArchMullion, "MT(M95)\nMT(M90)\nMT(M10)", "M10 2/2; M95 2/2"},
    {Installation, "MM(M20, 2)", "M20 20/2"},
    {Glass, "MG(MPER)\nMG(MMP, 2)", "MMP 4.715264/4.715264; MPER 8.832/8.832"},
    {FrameTop, "MSudura4(MA, MB, MC, 2000, 400)", "MA 0.5/0.5"},
    {FrameTop, "MSudura4(MA, MB, MC, 1200)", "MB 2/2"},
    {Arch, "MSudura4(MA, MB, MC, 2000)", "MC 2/2"},
    {FrameTop, "MDebTC2_1U(MA, MB, MC, 3000)", "MA 2/2"},
    {Transom, "MDebTC2_1U(MA, MB, MC, 3000, 1500)", "MB 4/4"},
    {Arch, "MDebTC2_1U(MA, MB, MC, 3000)", "MC 4/4"},
    {Transom, "MDebBnd1U(MA, MB)", "MA 4/4"},
    {ArchMullion, "MFrezareBnd(MA, MB, MC)", "MA 2/2; MC 2/2"},
    {FrameTop, "MRegNereg(MA, 1.5, MB, 2)", "MA 3/3"},
    {Arch, "MRegNereg(MA, 1.5, MB, 2)", "MB 4/4"},
    {Installation, "MLObj(perimeter, MA, 2)\nMLObj(glasses, MB)", "MA 19.2/19.2; MB 2/2"},
    {Installation, "MLObj(area, MA)", "", "Element: MLObj(area?"},
    {FrameTop, "MLObj(glasses, MB)\nObiect(perimeter, Q61)\nBucPerMPFer(K61, 1)", "K61 2.8/2; MB 2/2; Q61 9.6/9.6"},
    {BarredGlass, "MSp(MA)", "MA 2/2"},
    {FrameTop, "MSp(MA)", ""},

    // Expressions.
    {Accessory, "AccExp(LAM, 2*X/1000, 3, Sus, parent)", "LAM08 14.4/6"},
    {Accessory, "AccExp(CLM, Y/700)", "CLM 4/2"},
    {Accessory, "AccExp(LAM, 1, 1, , ParentExt)", "", "Element (AccExp): Nu există culoarea \"\"!"},
    {Accessory, "AccExp(CLM, Z)", "", "Expresie eronată"},
    {Accessory, "AccExp(CLM, X/(Y - 1400))", "", "Expresie eronată"},
    {Accessory, "AccExp(CLM)", "", "necesită 2, 3, 4, 5, 6 sau 7 parametrii"},
    {FrameTop, "AccExp(CLM, 1)", "", "doar la accesorii"},
    {FrameTop, "ProfilExp(A60, Maro, (X + Y)/1000, 2)", "A60.08 10.08/4"},
    {FrameTop, "ProfilExp(A60, parent, L/1000, 1, SUS/JOS, , , Standard)", "A60 2.1/2"},
    {FrameTop, "ProfilExp(A60, parent, 1, 1, , , , Renov)", ""},
    {FrameLeft, "ProfilExp(A60, parent, 1, 1, SUS/JOS)", ""},
    {FrameTop, "ProfilExp(ClrFld:CodPicuratori, , 7, 3)", "D61 6.3/6"},
    {FrameTop, "ProfilExp(Q61, , Nimic)", "", "Expresie eronată"},
    {FrameTop, "ProfilExp(Q61, , X/XOchi/(X - 1000))", "", "Expresie eronată"},
    {FrameTop, "ProfilExp(Q61, , 1, 1, , , , , x)", "Q61 2.1/2", "Parametrul 9 din ProfilExp"},
    {FrameTop, "ProfilExp(A60, Roz)", "", "Element (ProfilExp(A60, Roz)) - Nu există culoarea Roz la seria Sigma 60"},
    {Arch, "ProfilExp(Q61, , B4FIX)", ""},
    {FrameTop, "ProfilExp(Q61, , (X - B1OBX)/1000)", ""},
    {FrameTop, "ProfilExp(Q61, , X/B1OBX)\nProfilExp(Q61, , 1, -B1OBX)", ""},
    {FrameTop, "ProfilExp(Q61, , IF(GREATER(B1OBX, 0), B1OBX, X)/1000)", "Q61 2.1/2"},
    // The sash is 1200 - 2 x 36 = 1128 wide.
    {Bead, "ProfilExp(Q61, , LightL/1000)", "Q61 2.0496/2"},          // less 2 x 76
    {Bead, "ProfilExp(Q61, , IntL/1000)", "Q61 2.1336/2"},            // less 2 x 56
    {Bead, "ProfilExp(Q61, , RabbetL/1000)", "Q61 2.2848/2"},         // less 2 x 20
    {Bead, "ProfilExp(Q61, , FrameLightL/1000)", "Q61 2.2512/2"},     // 1200 - 2 x 64
    {SashLeft, "ProfilExp(Q61, , FrameLightL/1000)", "Q61 2.6712/2"}, // 1400 - 2 x 64
    {SashLeft, "ProfilExp(Q61, , LightL/1000)", "Q61 2.4696/2"},      // 1328 - 2 x 76
    {SashLeft, "ProfilExp(Q61, , XOCHI/1000)", "Q61 1.3902/2"},       // 662
    {LeavesFrame, "ProfilExp(Q61, , B1OBX/1000)", "Q61 1.47/2"},      // to the false mullion's axis

    // Syntax.
    {FrameTop, "// BucPerArt(K61, 1)\r\n\r\n  BucPerArt(K63, 1) and more", "K63 2/2"},
    {FrameTop, "BucPerArt(K61, 1\nBucPerArt(K63, 1)", "K63 2/2",
     "Element - Eroare de sintaxă în legături: BucPerArt(K61, 1"},
    {FrameTop, "BucPerArt(A&#44;B, 1)", "", "cu codul: A,B"},
    {FrameTop, "Nimic(1)\nBucPerArt(K63, 1)", "K63 2/2", "Nu există funcția Nimic"},
    {FrameTop, "IfWithInstallation(Nimic, 1)", "", "Element - Nu există funcția: Nimic"},
    {DoorLeft, "IfPrag(MT, MA)", ""},                            // it takes three parameters
    {FrameTop, "IfCcv(C60, MT, MA)\nIfNotCcv(C60, MT, MB)", ""}, // no sash: neither holds
};

// The name without "+if" or "If", with its own parameters. Each is tried as it stands and negated.
struct TCondition {
    // Where the condition is tried; the same condition may hold on one element and fail on
    // another.
    On Element;
    const char* Name;
    // For a wrapping condition this ends in a comma if it isn't empty, because the wrapped rule
    // follows in the same brackets.
    const char* Parameters;
    // The answer to the plain form; the negated one must give the opposite.
    bool Holds;
};

// These stand on a line of their own, as in +ifCCV(INT), and decide about the links as a whole:
// Run returns false if one fails. On the hardware, ext is enough to fail the row that also names
// C60 and 76.0.
const TCondition EndingConditions[] = {
    {Hardware, "CCV", "X, C60", true},
    {Hardware, "CCV", "INT", true},
    {Hardware, "CCV", "c_total=76", true},
    {Hardware, "CCV", "ext, C_Total=76.0, c60", false},
    {FrameTop, "CCV", "int", false},
    {Hardware, "Stulp", "V60", true},
    {FrameTop, "Stulp", "V60", false},
    {Hardware, "StulpCCV", "V60, C60", true},
    {Hardware, "StulpCCV", "V60", false},
    {Hardware, "Toc", "PARENT, stulp", true},
    {Hardware, "Toc", "Sus-Jos, V60", false},
    {Hardware, "Toc", "StDr", false},
    {FrameTop, "SalesAreas", "AB", true},
    {FrameTop, "SalesAreas", "B", false},
    {FrameTop, "CreationSalesAreas", "B", true},
    {FrameTop, "CreationSalesAreas", "A", false},
    {FrameTop, "Serie", "X, Sigma 60", true},
    {Panel, "Serie", "Sigma 60", false},
    {FrameTop, "SubSerie", "Standard", true},
    {FrameTop, "SubSerie", "Renov", false},
    {Hardware, "OptFer", "SIG2", true},
    {Hardware, "OptFer", "SIG0", false},
    {Hardware, "GrupaOptFer", "SIG", true},
    {Glass, "GrupaOptFer", "ALTA", false},
};

// These take another rule into their brackets and decide about that rule alone, as in
// IfCodStulp(X;V60, MT, MA, 3). Semicolons separate the codes of a list, so that commas can
// separate the parameters. A comma by itself passes an empty list, which CreationSalesAreas
// accepts although the order has an area.
const TCondition WrappingConditions[] = {
    {FrameTop, "SubSerie", "Renov; Standard,", true},
    {FrameTop, "SubSerie", "Renov,", false},
    {SashLeft, "Stulp", "", true},
    {DoorLeft, "Stulp", "", false},
    {LeavesFrame, "Stulp", "", true}, // it stands on this profile
    {FrameBottom, "Stulp", "", false},
    {SashLeft, "CodStulp", "X;V60,", true},
    {SashLeft, "CodStulp", "V70,", false},
    {DoorLeft, "Prag", "", true},
    {SashLeft, "Prag", "", false},
    {DoorLeft, "TipPrPrag", "", true},
    {DoorLeft, "CodPrag", "X;P60,", true},
    {DoorLeft, "CodPrag", "P60&V2,", false},
    {SashLeft, "CodPrag", "T60,", false},
    {SashRight, "Rama", "V60,", true},
    {SashLeft, "Rama", "V60,", false},
    {LeavesFrame, "Ccv", "U60;C60,", true},
    {Hardware, "Ccv", "U60,", false},
    {Accessory, "DelivOnWnd", "", true},
    {FrameTop, "DelivOnWnd", "", false},
    {FrameTop, "WithInstallation", "", true},
    {BrownFrame, "AdditionalBaseColor", "EXT INT, Alb; Maro,", true},
    {BrownFrame, "AdditionalBaseColor", "EXT, Maro,", false},
    {Arch, "Position", "t,", true},
    {Arch, "Position", "V,", false},
    {ArchMullion, "Position", "V,", true},
    {ArchMullion, "Position", "X,", false},
    {FrameTop, "Option", "Colt intarit,", true},
    {FrameTop, "Option", "Cleme,", false},
    {FrameTop, "SalesAreas", "A,", true},
    {FrameTop, "SalesAreas", "B,", false},
    {FrameTop, "CreationSalesAreas", ",", true},
    {FrameTop, "CreationSalesAreas", "A,", false},
};

using Rules = LinkBench;

} // namespace

// Checks rows and messages together, so a line that gives the right rows with an unexpected
// warning fails as well.
TEST_F(Rules, LinesGiveTheirRows) {
    // Once is enough for all cases: Run empties the consumption tables but leaves the catalogue as
    // it is.
    for (const QString& code : {u"AR"_s, u"D16"_s}) Set(Catalogue.cdsUmpluturi, code, u"CategorieConsum"_s, u"Geam"_s);
    for (const auto& [element, line, rows, message] : Cases) {
        // The checks below don't stop the loop, so each failure has to name its line.
        SCOPED_TRACE(line);
        // True even for lines with errors: a bad rule leaves a message and the links count as
        // processed.
        EXPECT_TRUE(Run(element, QString::fromUtf8(line)));
        EXPECT_EQ(Str(Rows()), rows);
        // An empty Message demands silence, and any other text need only occur somewhere in the
        // messages.
        if (*message)
            EXPECT_TRUE(Messages().contains(QString::fromUtf8(message))) << Str(Messages());
        else
            EXPECT_EQ(Str(Messages()), "");
    }
}

// Guards against rules that forget the number of pieces or apply it twice, which a single count of
// two might hide.
TEST_F(Rules, ThreePiecesTakeThreeTimesWhatOneTakes) {
    for (const TCase& c : Cases) {
        // Cases without rows have no quantities to compare.
        if (!*c.Rows) continue;
        SCOPED_TRACE(c.Line);
        std::map<QString, double> taken[2];
        for (const int pieces : {1, 3}) {
            // Run passes this count to the element and sets it on its window or panel too, so both
            // agree.
            Pieces = pieces;
            Run(c.Element, QString::fromUtf8(c.Line));
            // Whole-number division picks the place: 1 / 3 is 0 and 3 / 3 is 1.
            taken[pieces / 3] = Quantities();
        }
        // Finds a code that appears only with three pieces, which the loop over the codes of one
        // piece would miss.
        EXPECT_EQ(taken[0].size(), taken[1].size());
        // Of three pieces in a panel with one connecting profile only the first lies against it.
        const int times = c.Element == PanelMember ? 1 : 3;
        // A code missing from the second run is read as 0 and fails. The tolerance is for
        // rounding, as three times a fraction need not match the sum to the last digit.
        for (const auto& [code, quantity] : taken[0]) EXPECT_NEAR(taken[1][code], times * quantity, 1e-9) << Str(code);
    }

    // Pieces is still 3 from the loop, so the run below also makes three panels, each with three
    // of this window and one of the other.
    Window(Panel).SetNrBucati(3); // of two; this one has a sash
    Run(Panel, u"MLObj(sashes, MA)\nMLObj(activesashes, MB)\nMLObj(glasses, MC)"_s);
    // Sashes are 3 x 3 = 9, and each of them is active. Panes are 3 x (3 + 1) = 12, as the window
    // without a sash has glass too.
    EXPECT_EQ(Str(Rows()), "MA 9/9; MB 9/9; MC 12/12"); // in three panels
}

// Runs each line on a window of the order and then on its copy in a panel. Cases that give no rows
// take part as well, and must give none in the panel either.
TEST_F(Rules, AWindowTakesTheSameAloneAndInAPanel) {
    // These are about what a panel puts around a window.
    const QSet<QString> ofPanels = {u"mlPermlPrCompensare"_s, u"DibluPerLPanou"_s, u"VolumPerPPanou"_s};
    for (const TCase& c : Cases) {
        const QString line = QString::fromUtf8(c.Line);
        // Goes by the name of the first call in the line.
        if (ofPanels.contains(ParseazaApelFunctie(line).Nume)) continue;
        SCOPED_TRACE(c.Line);
        InPanel = false;
        Run(c.Element, line);
        // A copy of the sums, as the next run empties the table.
        const auto alone = Quantities();
        // From here on Window returns the copy, which is made at the first such call and used
        // again by later cases on the same window.
        InPanel = true;
        Run(c.Element, line);
        // Compared without tolerance, because both runs should do the same arithmetic on the same
        // sizes.
        EXPECT_EQ(Quantities(), alone);
    }
}

// A rule that adds an article also runs that article's own links, here with the quantity that the
// rule has just worked out.
TEST_F(Rules, DerivedAccessoryRunsItsOwnLinksForAllItsPieces) {
    Set(Catalogue.cdsAccesoriiComp, u"CLM"_s, u"Functii"_s, u"BucPerArt(LAM, 0.5)"_s);
    Run(Accessory, u"AccExp(CLM, 3, 4)"_s);
    // Two accessories with 4 pieces each make 8, at 3 each 24. The links of CLM then take half a
    // LAM for each of the 24, not for each of the 8.
    EXPECT_EQ(Str(Rows()), "CLM 24/8; LAM 12/12");
}

// Sets up what the conditions ask about and tries every condition plain and negated, so that one
// which always answers the same can't pass.
TEST_F(Rules, ConditionsAndTheirNegations) {
    // The user's area and the order's differ on purpose: a condition that looked at the wrong one
    // would give the opposite answer.
    Engine.SetariNV()->SetZoneOfertareUser(u"A"_s);
    // The settings belong to the engine that all tests share, so they are reset however this test
    // ends. The order and its windows are the fixture's own and need no such care.
    const auto restore = qScopeGuard([&] { Engine.SetariNV()->SetZoneOfertareUser({}); });
    Order->FDateCreare.ZoneOf = u"B"_s;
    Window(FrameTop).FOptiuniSel.Add(u"Colt intarit"_s);
    // Openings without a frame are passed over, so that the option is set just where there is a
    // sash.
    for (TOchi* opening : Window(Hardware).FOchiuri)
        if (opening->FRama) opening->SeteazaOptionaleFer(u"SIG2"_s);

    // With sense false the name gets Not in front and each expected answer is turned round.
    for (const bool sense : {true, false}) {
        for (const auto& [element, name, parameters, holds] : EndingConditions) {
            const QString line =
                u"+if%1%2(%3)"_s.arg(sense ? u""_s : u"Not"_s, QString::fromUtf8(name), QString::fromUtf8(parameters));
            SCOPED_TRACE(Str(line));
            // A condition that fails makes Run return false. For CCV with INT on the hardware,
            // +ifCCV must give true and +ifNotCCV false.
            EXPECT_EQ(Run(element, line + u"\nMT(MA)"_s), holds == sense);
            // The line under the condition gives one row or none, and the comparison takes true as
            // 1 and false as 0.
            EXPECT_EQ(Consumption.RecordCount(), holds == sense);
            // A condition that doesn't hold is no error and must stay silent.
            EXPECT_EQ(Str(Messages()), "");
        }
        for (const auto& [element, name, parameters, holds] : WrappingConditions) {
            // The parameters bring their own comma, so those that are empty leave MT as the first
            // one: IfStulp( MT, MA, 3).
            const QString line = u"If%1%2(%3 MT, MA, 3)"_s.arg(sense ? u""_s : u"Not"_s, QString::fromUtf8(name),
                                                               QString::fromUtf8(parameters));
            SCOPED_TRACE(Str(line));
            // Unlike the conditions above, a wrapping one that fails drops its own rule and leaves
            // the links as a whole in force.
            EXPECT_TRUE(Run(element, line));
            // MT(MA, 3) on two pieces is 2 x 3 = 6, which also shows that the wrapped rule got its
            // parameters undisturbed.
            EXPECT_EQ(Str(Rows()), holds == sense ? "MA 6/2" : "");
            EXPECT_EQ(Str(Messages()), "");
        }
    }
}

// Compares names with the table of rules and runs nothing, so it needs no engine and no fixture.
TEST(RuleTable, EveryRuleHasACaseThatGivesRows) {
    QSet<const TFunctie*> reached;
    for (const TCase& c : Cases) {
        // A case that expects no rows doesn't count, or a rule could pass here with nothing but
        // error messages. Lines are split by the link engine's own function, so a case with
        // several rules counts for each.
        for (const QString& line :
             *c.Rows ? TLegaturi::ImparteLiniiLegaturi(QString::fromUtf8(c.Line)) : QStringList()) {
            const TApelFunctie call = ParseazaApelFunctie(line);
            reached += CautaRegula(call.Nume);
            // UseTable carries the name of another rule as its second parameter. mlPermlDistTerm
            // is reached in this way alone.
            if (call.Nume == u"UseTable"_s) reached += CautaRegula(call.Param[1]);
        }
    }
    // Both forms count whether the row holds or not, since one of the two gives rows in either
    // case.
    for (const QString& sense : {u""_s, u"Not"_s}) {
        for (const TCondition& c : EndingConditions)
            reached += CautaRegula(u"+if"_s + sense + QString::fromUtf8(c.Name));
        for (const TCondition& c : WrappingConditions)
            reached += CautaRegula(u"If"_s + sense + QString::fromUtf8(c.Name));
    }
    // A new rule needs this number raised as well as a case of its own above.
    EXPECT_EQ(ToateRegulile().size(), 115u);
    // Rules are compared by address, so the loop has to take them by reference.
    for (const TFunctie& rule : ToateRegulile()) EXPECT_TRUE(reached.contains(&rule)) << Str(rule.Nume);
}

// Whatever its parameters and wherever it stands, a rule answers with rows or messages.
TEST_F(Rules, NoRuleFailsOnOddCalls) {
    // Eight places, 115 rules, four values and seven counts make 25760 runs. The last value is the
    // smallest 32-bit integer, which has no positive counterpart; K63 is a code where a number may
    // be wanted. One empty parameter gives the same line as none.
    for (const On element : {FrameTop, SashRight, ArchMullion, Hardware, Glass, Installation, Panel, Accessory})
        for (const TFunctie& rule : ToateRegulile())
            for (const QString& parameter : {u""_s, u"0"_s, u"K63"_s, u"-2147483648"_s})
                for (const int count : {0, 1, 2, 3, 4, 6, 8}) {
                    const QString line = rule.Nume + u'(' + QStringList(count, parameter).join(u',') + u')';
                    // The result and the messages are left unchecked, as many of these calls are
                    // wrong on purpose.
                    EXPECT_NO_THROW(Run(element, line)) << Str(line);
                }
}

// Where two uprights meet a transom from both sides at the same place, the end of each counts as a
// cross and takes the second code instead of the first.
TEST_F(Rules, BarsThatCrossGetCrossJoints) {
    TFereastraUsa& window = Window(FrameTop);
    // A transom at half height, then an upright in the part above it and one in the part below,
    // all through the middle.
    Divide(window, 500, 700, false);
    Divide(window, 500, 300, true);
    Divide(window, 500, 1100, true);
    // Taken for its tables, lengths and count of two; the fields that say which bar it is are
    // replaced below.
    TProfilDeLegat bar = Profile(FrameTop);
    // The pane at the upper left lies beside the upper upright, so its parent is the opening which
    // that bar divides.
    bar.Ochi = OpeningAt(window, 200, 300).FParinteOchi;
    bar.NrTeu = 0;
    // Was set for the frame's top side, and a bar has none.
    bar.Latura = nullptr;
    bar.ImpartLat = bar.Ochi->PImpartLatNereg(0);
    Links.PrelucreazaLegaturiProfile({u"LegaturaT(K61, K63, D61, 1, 2, 3)"_s}, bar);
    // The end at the frame takes one K61 and the end at the crossing two K63, each for two pieces:
    // 2 x 1 = 2 and 2 x 2 = 4.
    EXPECT_EQ(Str(Rows()), "K61 2/2; K63 4/4");
}

// The same bar is given first the opening that the transom divides and then the pane above it, to
// show that the rule looks for sashes from the opening it is given.
TEST_F(Rules, DripsBelongToTheSashesOfTheOwnLevel) {
    TFereastraUsa& window = Window(Transom); // the sash is below the transom
    TProfilDeLegat bar = Profile(Transom);
    const auto rows = [&](TOchi* opening) {
        bar.Ochi = opening;
        // The rule is called without Run, so the rows of the call before have to be removed here.
        Clear();
        Links.PrelucreazaLegaturiProfile({u"ifCCV_LmC(C60, L60, 72)"_s}, bar);
        return Str(Rows());
    };
    // That leaves 1000 mm, and 2 x 1 x 1.05 = 2.1.
    EXPECT_EQ(rows(window.OchiRadacina()), "L60 2.1/2"); // 1200 - 2 x 64 - 72
    // The fixed pane above the transom has no sash, and the one below must not be counted for it.
    EXPECT_EQ(rows(&OpeningAt(window, 600, 200)), "");
}

// ParentInt and ParentExt take one face of the element's colour, which the colour table names in
// columns of its own.
TEST_F(Rules, OneFaceOfATwoSidedColour) {
    Set(Catalogue.cdsCulori, u"Maro"_s, u"CuloareInt"_s, u"Alb/Maro"_s);
    Set(Catalogue.cdsCulori, u"Maro"_s, u"CuloareExt"_s, u"Maro/Alb"_s);
    // The second line asks for twice the quantity, so that the rows show which face gave which
    // code.
    Run(BrownFrame, u"ProfilExp(A60, ParentInt)\nProfilExp(A60, parentext, 2)"_s);
    // Rows and messages are joined, so a message would fail the check too.
    EXPECT_EQ(Str(Rows() + Messages()), "A60.18 2.1/2; A60.81 4.2/2");
}

// Rules for bars look at each end by itself: the lower one is square and takes the usual code, the
// slanted one takes the code meant for it.
TEST_F(Rules, EndsThatAreNotSquareChooseOtherCodes) {
    // Supplies tables, profile, length and count from the bench's own arched window; the opening
    // and the bar are exchanged below.
    TProfilDeLegat bar = Profile(ArchMullion);
    // The mullion stands off the middle of the arch, so its upper end is slanted.
    TFereastraUsa& window = AddArchedWindow(*Order, 1200, 1600, 300);
    Divide(window, 600, 800, true, 300);
    // The bar has to come from this same opening, so both are replaced together.
    bar.Ochi = window.OchiRadacina();
    bar.ImpartLat = bar.Ochi->PImpartLatNereg(0);
    const auto rows = [&](const QString& text) {
        Clear();
        Links.PrelucreazaLegaturiProfile({text}, bar);
        return Str(Rows());
    };
    EXPECT_EQ(rows(u"MT(M02)\nMT(M92)\nMT(M93)\nMT(M94)"_s), "M92 2/2; M93 2/2");
    // One cut for each end and piece: 2 x 1 of either code. The transom, with two square ends,
    // takes 4 of MA and no MB.
    EXPECT_EQ(rows(u"MDebBnd1U(MA, MB)"_s), "MA 2/2; MB 2/2");
    // This rule judges the bar as a whole, so one slanted end makes it irregular and MA gets
    // nothing.
    EXPECT_EQ(rows(u"MRegNereg(MA, 1, MB, 1)"_s), "MB 2/2");
    // The square end takes 1 x 2 of K61 and the slanted one 3 x 2 = 6 of D61.
    EXPECT_EQ(rows(u"LegaturaT(K61, K63, D61, 1, 2, 3)"_s), "D61 6/6; K61 2/2");
    // Here the code for the slanted end comes with its count of 4, so 4 x 2 = 8.
    EXPECT_EQ(rows(u"LegaturaT2(K61, 1, K63, 2, , , D61, 4)"_s), "D61 8/8; K61 2/2");
}

// A profile added by a rule brings its own links, painting and steel with it, and its colour is
// looked up by a similar code if the element's own has one.
TEST_F(Rules, DerivedProfileTakesSimilarColourPaintingAndSteel) {
    Set(Catalogue.cdsProfile, u"B60"_s, u"Functii"_s, u"BucPerml(K61, 400)"_s);
    Set(Catalogue.cdsProfile, u"B60"_s, u"CodVopsire"_s, u"Q62"_s);
    Set(Catalogue.cdsProfile, u"B60"_s, u"PerimetruVopsire"_s, 0.5);
    Run(FrameTop, u"mlPermlCul(B60, 200)"_s);
    // 800 mm: its links see that length; half of 1.68 is painted; its steel has the frame's steel length.
    EXPECT_EQ(Str(Rows()), "B60 1.68/2; K61 4/4; Q62 0.84/2; R61 1.89/2");

    // The gasket now comes in colours of this category, so a white frame makes the rule look for a
    // code, and finds the similar one.
    Set(Catalogue.cdsProfile, u"Q61"_s, u"CategorieCuloare"_s, u"Color"_s);
    Set(Catalogue.cdsCulori, u"Alb"_s, u"CodSimilar"_s, u"18"_s);
    Run(FrameTop, u"mlPermlCul(Q61, 0)"_s);
    EXPECT_EQ(Str(Rows()), "Q61.18 2.1/2");
    // The name takes the colour that has code 18, not the white of the frame.
    EXPECT_EQ(Str(ValoareCampText(Consumption, u"Denumire"_s)), "Garnitura geam, Alb/Maro");

    Run(FrameTop, u"mlPermlCul(Q61, 0, ALL, Nimic)"_s); // no such column of colour codes
    EXPECT_EQ(Str(Messages()), "Element (mlPermlCul) - Nu există cod culoare similar \"18\" la culoarea \"Alb\"");

    // The second change of this cell in one test, which is why the undos run backwards. No colour
    // has code 77, so the fault is now the code, and the message is worded as before.
    Set(Catalogue.cdsCulori, u"Alb"_s, u"CodSimilar"_s, u"77"_s);
    Run(FrameTop, u"mlPermlCul(Q61, 0)"_s);
    EXPECT_EQ(Str(Messages()), "Element (mlPermlCul) - Nu există cod culoare similar \"77\" la culoarea \"Alb\"");
}

// The steel rules give way if the profile names a steel of its own and optional steels are off,
// the flag that Profile otherwise turns on.
TEST_F(Rules, OwnSteelOfAProfileSilencesTheSteelRules) {
    TProfilDeLegat element = Profile(FrameTop);
    // A copy, so that the window keeps its profile. It has to live until the call below is done,
    // because element points to it.
    TProfil profile = *element.Profil;
    profile.CodOtel = u"R62"_s;
    element.Profil = &profile;
    element.swAreArmaturiOptionale = false;
    // The node and the code T60 are passed here because the message is hung on the one and names
    // the other.
    Links.PrelucreazaLegaturiProfile({u"Otel(R61)"_s, 1, {}, {}, u"T60"_s, Node}, element);
    // No row at all: R61 is ignored, and this call doesn't add R62 either.
    EXPECT_EQ(Str(Rows() + Messages()), "Profilul T60 are o armatură definită. Se vor ignora funcțiile de armatură.");
}

// The article's links hold a condition that the leaf doesn't meet. Called from hardware the rule
// then leaves the article out; called from a profile it doesn't ask.
TEST_F(Rules, HardwareArticleNeedsItsOwnConditions) {
    SetLinks(u"K63"_s, u"+ifCCV(ext)"_s);
    Run(Hardware, u"BucPerArt(K63, 1)"_s);
    EXPECT_EQ(Str(Rows()), "");
    // The same leaf, this time through its profile, so the way in is what makes the difference.
    Run(SashLeft, u"BucPerArt(K63, 1)"_s);
    EXPECT_EQ(Str(Rows()), "K63 2/2");
}
