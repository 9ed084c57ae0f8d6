// What a window that is built anew takes over from the old one, whether it gets another size, other profiles or its first outline.
#pragma once

#include "design/model/window/FereastraUsa.h"
#include "platform/base/Exception.h"

#include <QScopedValueRollback>
#include <functional>

// Returns the sides with their profiles and angles; nothing is computed.
std::unique_ptr<TFormaNereg> CopiazaLaturile(const TFormaNereg& forma);

// Its order, panel, pieces and location: what openings and sashes ask about while they are built.
void PreiaLocul(TFereastraUsa& noua, TFereastraUsa& veche);
void PreiaTexteleSiPreturile(TFereastraUsa& noua, TFereastraUsa& veche);
void PreiaOptiunile(TFereastraUsa& noua, TFereastraUsa& veche);

void PreiaUmplutura(TOchi& nou, TOchi& vechi); // of a leaf: glass unit and glazing bars
void PreiaSetarileOchiului(TOchi& nou, const TOchi& vechi);
TCerceveaNoua CerceveaCaInOchiul(TOchi& vechi); // REQUIRES a sash in that opening

// A position of another series than its order's takes the markups of that series; any other follows the order.
void PreiaAdausurileSeriei(TObjComanda& pozitie, const TComandaCFU& comanda);
// Gives the order other installation markups. Positions of other series keep theirs.
void SchimbaAdausurileMontaj(TComandaCFU& comanda, const QString& adausuri);

// ---- The same window with other profiles ----

// While it lives, new profiles keep the ids that they bring, and others count on from the old position's last one.
class TPastreazaIDuri {
public:
    TPastreazaIDuri(TVariabile_DefOchiuri& model, const TObjComanda& vechi);

private:
    QScopedValueRollback<bool> FPastreaza;
    QScopedValueRollback<int> FUltimul;
};

EMesajUtilizator CerceveauaNuPoateFiPusa(const TFereastraUsa& fer); // the error for a sash of that window

// Throws when a profile can't be bent to the new outline, unless the old one was no better.
void VerificaBoltele(const TFormaNereg& noua, const TFormaNereg& veche);

// Returns the old shape's side for each side of the outline on which it is built anew. A sash may lack the shortest sides of
// its opening's outline: these get the nearest one.
std::vector<const TLatura*> LaturileVechi(const TFormaNereg& contur, const TFormaNereg& veche);
// Returns a shape on that outline whose sides carry the replacements for the old shape's profiles. A profile's place in the
// catalogue is that of the outline's side "loc": a sash may have fewer sides.
std::unique_ptr<TFormaNereg>
FormaCuProfileInlocuite(const TFormaNereg& contur, const TFormaNereg& veche,
                        const std::function<TProfil(const TProfil& vechi, const TLatura& loc)>& inlocuieste);
// Divides an opening by the bars of the old one, with their profiles replaced, and gives the children the old order and
// numbers. Returns false, and leaves it undivided, when the side along which the bars were measured is not known. That, and
// lost children, are told to the node, which may be null.
bool ImparteCaInOchiul(TOchi& ochiN, TOchi& ochiV, const std::function<TProfil(const TProfil&, int index)>& inlocuieste,
                       TStringTreeNode* nod);
// Puts a sash on that shape where the old opening has one; its hardware set waits for RefaceSeturiFeronerieDacaTrebuie.
// Throws when it does not fit.
void PuneCerceveaCaInOchiul(TOchi& ochiN, TOchi& ochiV, const TCerceveaNoua& ccv, std::unique_ptr<TFormaNereg> forma);
