// The tree in which a run collects its messages: each one stands once under its node, in the order in which they came.
// Calculations keep plain pointers to nodes; one dies with its parent, so who keeps it across other calls asks HasNode
// first. A tree belongs to one engine and one thread.
#pragma once

#include <QHash>
#include <QString>
#include <QStringList>
#include <memory>
#include <vector>

class TStringTreeNode {
public:
    TStringTreeNode(const TStringTreeNode&) = delete;
    TStringTreeNode& operator=(const TStringTreeNode&) = delete;

    const QString& Text() const { return FText; }
    TStringTreeNode* Parent() const;                 // null on the first level
    int Count() const { return int(FCopii.size()); } // direct children
    bool HasChildren() const { return !FCopii.empty(); }
    TStringTreeNode* Child(int i) const { return FCopii.at(i).get(); }

    TStringTreeNode* AddChild(const QString& text); // the child with exactly this text, or a new one at the end

    // Takes the node with its children out of its parent, destroys them and clears the pointer. Null is accepted.
    static void DeleteAndNil(TStringTreeNode*& nod);
    static void DeleteAndNilIfEmpty(TStringTreeNode*& nod); // only a node without children

private:
    friend class TStringTree;
    TStringTreeNode(TStringTreeNode* parinte, const QString& text) : FParinte(parinte), FText(text) {}

    TStringTreeNode* const FParinte;
    const QString FText;
    std::vector<std::unique_ptr<TStringTreeNode>> FCopii;
    QHash<QString, TStringTreeNode*> FDupaText;
};

class TStringTree {
public:
    TStringTreeNode* AddChild(const QString& text) { return FBaza.AddChild(text); }
    const TStringTreeNode& Base() const { return FBaza; } // invisible; its children are the first level

    int Count() const; // nodes of all levels
    void Clear();
    void DeleteEmptyNodesFromBase(); // first-level nodes without children
    // Whether the pointer is a node of this tree, on all levels or the first. Compares addresses only: the node may be
    // gone.
    bool HasNode(const TStringTreeNode* nod, bool toateNivelurile) const;
    QStringList Lines() const; // one line per node, two blanks per level: for logs and message boxes

private:
    TStringTreeNode FBaza{nullptr, {}};
};
