// The message tree: children in order, found by text through a table beside the list.
#include "KSComponents/text/StringTree.h"

#include <functional>

// Only the invisible base has no parent, so a node whose parent has none stands on the first
// level.
TStringTreeNode* TStringTreeNode::Parent() const { return FParinte && FParinte->FParinte ? FParinte : nullptr; }

TStringTreeNode* TStringTreeNode::AddChild(const QString& text) {
    // A text not yet known gets a null entry here, which the next line fills through the
    // reference. The table points to nodes that the list owns, so both must change together.
    TStringTreeNode*& nod = FDupaText[text];
    if (!nod) nod = FCopii.emplace_back(new TStringTreeNode(this, text)).get();
    return nod;
}

void TStringTreeNode::DeleteAndNil(TStringTreeNode*& nod) {
    if (!nod) return;
    const TStringTreeNode* sters = std::exchange(nod, nullptr);
    TStringTreeNode& parinte = *sters->FParinte;
    // Must come before the erase, which destroys the node and with it the text used as key.
    parinte.FDupaText.remove(sters->FText);
    std::erase_if(parinte.FCopii, [sters](const auto& copil) { return copil.get() == sters; });
}

void TStringTreeNode::DeleteAndNilIfEmpty(TStringTreeNode*& nod) {
    if (nod && !nod->HasChildren()) DeleteAndNil(nod);
}

// Calls the function with every node below this one and its level, parents first, until it answers true.
static bool Parcurge(const TStringTreeNode& nod, int nivel, const std::function<bool(const TStringTreeNode&, int)>& f) {
    for (int i = 0; i < nod.Count(); ++i)
        if (f(*nod.Child(i), nivel) || Parcurge(*nod.Child(i), nivel + 1, f)) return true;
    return false;
}

int TStringTree::Count() const {
    int numar = 0;
    // The comma counts the node and then answers false, so that the walk goes on to the end.
    Parcurge(FBaza, 0, [&](const TStringTreeNode&, int) { return ++numar, false; });
    return numar;
}

void TStringTree::Clear() {
    // An entry left behind would make AddChild hand out a destroyed node.
    FBaza.FDupaText.clear();
    FBaza.FCopii.clear();
}

void TStringTree::DeleteEmptyNodesFromBase() {
    std::erase_if(FBaza.FCopii, [this](const auto& nod) {
        if (nod->HasChildren()) return false;
        // The node still lives while the predicate runs, so its text can serve as key.
        FBaza.FDupaText.remove(nod->Text());
        return true;
    });
}

bool TStringTree::HasNode(const TStringTreeNode* nod, bool toateNivelurile) const {
    // A null pointer matches no node and gives false.
    return Parcurge(FBaza, 0,
                    [=](const TStringTreeNode& n, int nivel) { return &n == nod && (toateNivelurile || nivel == 0); });
}

QStringList TStringTree::Lines() const {
    QStringList linii;
    Parcurge(FBaza, 0, [&](const TStringTreeNode& n, int nivel) {
        linii.append(QString(2 * nivel, u' ') + n.Text());
        return false;
    });
    return linii;
}
