// The settings of one workstation ("post") as its row of the posts table gives them, and what a post reads.
#pragma once

#include "KSComponents/drawing/KSDefs.h"
#include "platform/base/StringList.h"

#include <memory>
#include <vector>

class TDataSet;
class TKSClientDataSet;
class TNVTrsStringsV2;

// What a post reads; the stored numbers. Any other stored number is Fara.
enum class TTipCitiri { Fara, Ferestre, Rame, ProfileUnice, Termopane, Accesorii };
TTipCitiri TipCitiriDinNumar(int n);
QString NumeTipCitiri(TTipCitiri tip, const TNVTrsStringsV2& rs); // as users read it; empty for Fara
// "Ferestre", "Rame", "ProfileUnice", "Termopan", "Accesorii" as they stand; Fara for any other text.
TTipCitiri TipCitiriDinContorTabelSursa(const QString& text);

// Makes the empty table of the texts that are printed over documents.
void CreeazaTabelTexteSup(TKSClientDataSet& cds);

struct TPost {
    // Which documents, texts, images and tables of an element the post shows: numbers, as texts.
    TStringList SListDocFer, SListDocAcc, SListDocTerm;
    TStringList SListTexteFer, SListTexteAcc, SListTextePr;
    TStringList SListImgPr, SListTabPr;
    TStringList SListCoduriTabPr; // codes that the shown tables are limited to
    TStringList SListNrIntreb;    // questions asked after a scan; any makes this a questionnaire post
    TStringList SListTexteDefect; // the n-th is the text of the command DEFECT<n>; empty lines count
    QString TexteDefect;
    std::vector<TNVBorder> DocFerBorder, DocAccBorder, DocTermBorder; // the n-th for the n-th document of its kind
    std::shared_ptr<TKSClientDataSet> cdsTexteSup;                    // texts printed over documents; null when none
    QString UtilizatoriPermisi;                                       // one user a line; empty: everybody
    bool swBlocarePeUtilizator = false;        // an element read by one user is refused to the others
    bool swBlocareReScanare = false;           // an element already read is refused
    bool swBifeazaCicluProd = false;           // a read marks the whole production cycle
    bool swBifeazaFerSauAccPerComanda = false; // a read marks every window or accessory of the order
    bool swBifeazaInOptimizare = false;        // a profile read marks all earlier profiles of the cutting file
    bool swLocatiiCcvInFormText = false, swLocatiiBndStulpInFormText = false;
    bool swFaraCantitate0InTabel = false;
    int MinuteLogout = 0; // without a scan; 0: never
    QString TextLabel1, TextLabel2, TextLabel3;
    QString TipLimbajImpr1, TipLimbajImpr2, TipLimbajImpr3;
    TTipCitiri TipCitiri = TTipCitiri::Fara, TipCitiri2 = TTipCitiri::Fara;

    void Initializare() { *this = {}; }
    void Citeste(const TDataSet& rand); // the current row; everything is empty without one
};
