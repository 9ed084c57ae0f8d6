// Builds a window anew in another series: the same outline, bars and sashes, with every profile, glass unit and hardware set
// replaced as the change tables say.
#pragma once

#include <memory>
#include <vector>

class TFereastraUsa;
class TFormaNereg;
class TMapareSerie;
class TOchi;
class TStringTreeNode;
struct TDateFerUsa;

// Lives for one window, which stays as it is. REQUIRES open change tables. The node for warnings may be null.
class TRefacereInSerie {
public:
    TRefacereInSerie(TMapareSerie& mapare, TFereastraUsa& veche, TStringTreeNode& nod, TStringTreeNode* nodWarn)
        : FMapare(mapare), FVeche(veche), FNod(nod), FNodWarn(nodWarn) {}

    // Returns the new window, which no order holds yet. Throws EMesajUtilizator when a sash or its hardware does not fit.
    std::unique_ptr<TFereastraUsa> Construieste();

private:
    struct TCcvDeRefacut { // an opening with a sash, in the old and in the new window
        TOchi *OchiV, *OchiN;
    };

    TDateFerUsa DateleFerestrei();
    std::unique_ptr<TFereastraUsa> TocDreptunghiular();
    std::unique_ptr<TFereastraUsa> TocNeregulat();
    std::unique_ptr<TFormaNereg> RefaceFormaSerie(const TFormaNereg& contur, const TFormaNereg& veche);
    void RefaceOchiSerie(TOchi& ochiN, TOchi& ochiV);
    bool RefaceImpartirea(TOchi& ochiN, TOchi& ochiV);
    void ImparteDreptunghiul(TOchi& ochiN, TOchi& ochiV);
    void RefaceUmplutura(TOchi& ochiN, TOchi& ochiV);
    void RefaceCcvSerie(TOchi& ochiN, TOchi& ochiV);
    void RefaceProfileSup(TFereastraUsa& noua);
    void PreiaDatele(TFereastraUsa& noua);
    void AlegeOptiunile(TFereastraUsa& noua);

    TMapareSerie& FMapare;
    TFereastraUsa& FVeche;
    TStringTreeNode& FNod;
    TStringTreeNode* const FNodWarn;
    std::vector<TCcvDeRefacut> CcvDeRefacut;
};
