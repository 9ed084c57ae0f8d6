// The link engine of the sample plant with empty consumption tables, and elements of real windows to run link texts on.
#pragma once

#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/text/StringTree.h"
#include "containers/BazaDateCDS.h"
#include "design/bom/Legaturi.h"
#include "tests/design/support/TestEngine.h"

#include <gtest/gtest.h>

#include <map>

// Every element counts two pieces, unless Pieces says otherwise. Profiles are 1000 mm long and their steels 900 mm,
// whatever their window says.
enum class On {
    FrameTop, // of a fixed window 1000 x 1400
    FrameBottom,
    FrameLeft,
    BrownFrame, // that top in Maro with Nuc inside
    Glass,      // of that window, 904 x 1304
    Installation,
    Drainage,
    BarredGlass, // the same with glazing bars
    LeavesFrame, // the bottom of the frame of two leaves, 1400 x 1400
    SashLeft,    // of the active leaf: hinges left, handle and false mullion right
    SashRight,
    Hardware, // of that leaf, on its right side
    DoorLeft, // of a door's sash: hinges right
    DoorRight,
    SlidingBottom, // of a sash
    SlidingTop,
    FixedSashTop,
    Transom,     // of a window 1200 x 1400
    Bead,        // on the bottom of the glass below that transom
    Arch,        // the top of a window 1200 x 1600
    ArchMullion, // from that arch to the bottom
    Panel,       // the installation of two windows 900 x 1200; one piece
    PanelMember, // the right side of the first of them
    Accessory,   // 1200 x 1400, Maro, delivered on the window
};

class LinkBench : public testing::Test {
protected:
    LinkBench();
    ~LinkBench() override;

    bool Run(On element, const QString& text); // empties tables and messages first
    TProfilDeLegat Profile(On element);        // REQUIRES a profile
    TFereastraUsa& Window(On element);

    std::optional<int> Pieces; // of every element and its position in the runs that follow
    bool InPanel = false;      // in these the windows are members of a panel

    QString Rows(); // "code quantity/pieces" of every consumption row, sorted, between "; "
    std::map<QString, double> Quantities();
    QString Messages() const; // one a line
    void Clear();

    // Changes all rows of the code in the engine's copy of a catalogue table, until the test ends.
    void Set(TDataSet& table, const QString& code, const QString& column, const QVariant& value);
    void SetLinks(const QString& profileCode, const QString& text) {
        Set(Catalogue.cdsProfile, profileCode, u"Functii"_s, text);
    }
    // Replaces the function library; the list names its cutting functions, steel functions and conditions alike.
    void Library(const QString& text, const QStringList& listed = {});

    TNVEngine& Engine;
    TLegaturi& Links;
    TBazaDateCDS& Catalogue;
    TKSClientDataSet Consumption, Elements, Prices;
    TStringTree Tree;
    TStringTreeNode* Node = nullptr;
    std::unique_ptr<TComandaCFU> Order;

private:
    TFereastraUsa& OwnWindow(On element);
    TOchi& ActiveLeaf();
    TPanou& PanelOfTwo();

    std::map<int, TFereastraUsa*> FWindows;
    std::map<TFereastraUsa*, TFereastraUsa*> FMembers; // the windows' copies in the panel
    TPanou* FPanel = nullptr;
    TProfil FBrown;
    std::vector<std::function<void()>> FUndo;
};

// Texts in the messages of failed tests.
inline std::string Str(const QString& text) { return text.toStdString(); }
