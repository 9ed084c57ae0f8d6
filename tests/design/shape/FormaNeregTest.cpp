// Shapes: which side is which, their form and measures, and their changes.
#include "tests/design/support/TestShapes.h"

namespace {

// Corners run clockwise with y growing downwards, and a side has the number of the corner where it
// starts. In the rectangle side 0 runs from (0, 0) to (1000, 0) and is the top, while side 3
// climbs back to the start and is the left.
TEST(FormaNereg, SidesByPosition) {
    struct TCase {
        const char* Name;
        std::vector<TTestCorner> Corners;
        std::array<int, 4> TopBottomLeftRight;
    };
    const TCase cases[] = {
        {"rectangle", {{0, 0}, {1000, 0}, {1000, 800}, {0, 800}}, {0, 2, 3, 1}},
        {"started elsewhere", {{1000, 800}, {0, 800}, {0, 0}, {1000, 0}}, {2, 0, 1, 3}},
        {"the wider of two tops", {{0, 0}, {300, 0}, {1000, 0}, {1000, 800}, {0, 800}}, {1, 3, 4, 2}},
        {"arc over its chord", {{0, 300, 300, 1}, {1200, 300}}, {0, 1, 1, 1}},
        {"a steep top yields to its flatter neighbour",
         {{0, 100}, {20, 0}, {1000, 300}, {1000, 800}, {0, 800}},
         {1, 3, 4, 2}},
    };
    for (const TCase& c : cases) {
        const auto shape = NewShape(c.Corners);
        const std::array found{shape->LaturaSus()->NrLatura(), shape->LaturaJos()->NrLatura(),
                               shape->LaturaSt()->NrLatura(), shape->LaturaDr()->NrLatura()};
        // With two sides only the top and the bottom are compared; the last two numbers in the row
        // of the arc are not looked at.
        if (shape->EsteCuDouaLaturi())
            EXPECT_TRUE(found[0] == 0 && found[1] == 1) << c.Name;
        else
            EXPECT_EQ(found, c.TopBottomLeftRight) << c.Name;
    }
}

// Sides 1 and 2 meet at the right tip and mirror each other, so an error of 1e-9 could tip the
// choice either way. The upper one has to win for each error.
TEST(FormaNereg, RoundingDoesNotChooseBetweenSymmetricalSides) {
    for (const double error : {0.0, 1e-9, -1e-9}) {
        const auto hexagon =
            NewShape({{250, 0}, {750, 0}, {1000, 400 + error}, {750 + error, 800}, {250, 800}, {0, 400}});
        EXPECT_EQ(hexagon->LaturaDr()->NrLatura(), 1);
    }
}

TEST(FormaNereg, ThresholdIsTheBottomAlsoWhenItIsNarrower) {
    const auto shape = NewShape({{0, 0}, {1000, 0}, {1000, 800}, {300, 800}, {0, 800}});
    EXPECT_EQ(shape->LaturaJos()->NrLatura(), 2);
    shape->LaturaDupaNr(3)->FProfil.TipProfilConsDeb = u"Prag"_s;
    EXPECT_EQ(shape->LaturaJos()->NrLatura(), 3);
    // Side 2 is 700 wide but loses the place of the bottom to the threshold of 300. It then has no
    // position among the four (ppNu), yet its profile still has to count as a lower one.
    const TLatura* frame = shape->LaturaDupaNr(2);
    EXPECT_EQ(shape->PozProfilLaturaSDSJ(frame), ppNu);
    EXPECT_EQ(shape->PozObligatorieProfil(frame), ppJos);
    EXPECT_EQ(shape->LaturiTocJos(), TArrayOfTLatura{shape->LaturaDupaNr(2)});
}

TEST(FormaNereg, SlopeThatIsBothTopAndSideGoesByItsDirection) {
    // The slope falls 300 over 1000 in the first triangle and 1000 over 300 in the second, so the
    // first counts as top and the second as right. The flag in the last call turns right into
    // left.
    const auto flat = NewShape({{0, 0}, {1000, 300}, {0, 300}}), steep = NewShape({{0, 0}, {300, 1000}, {0, 1000}});
    EXPECT_EQ(flat->PozProfilLaturaSDSJ(flat->FLatura), ppSus);
    EXPECT_EQ(steep->PozProfilLaturaSDSJ(steep->FLatura), ppDr);
    EXPECT_EQ(steep->PozProfilLaturaSDSJ(steep->FLatura, true), ppSt);
    EXPECT_FALSE(flat->AreSusJosStDrDiferite());
    EXPECT_TRUE(flat->AreUnghiuri());
}

TEST(FormaNereg, RectanglesWithinAMillimetre) {
    EXPECT_TRUE(NewShape({{0, 0}, {1000, 0.9}, {1000, 800}, {0, 800}})->EsteDreptunghi());
    EXPECT_FALSE(NewShape({{0, 0}, {1000, 1.1}, {1000, 800}, {0, 800}})->EsteDreptunghi());
    EXPECT_FALSE(NewArchedShape()->EsteDreptunghi());
    EXPECT_FALSE(NewRectangle()->AreUnghiuri());
    EXPECT_TRUE(NewRectangle()->AreSusJosStDrClare());
    // The slanted left side covers 900 of the width and the top only 100, so the four positions
    // are not clear.
    EXPECT_FALSE(NewShape({{900, 0}, {1000, 0}, {1000, 2000}, {0, 2000}})->AreSusJosStDrClare());

    // Sides 4 and 0 lie on one line, y = 0. They make five sides but four distinct ones, the
    // joined edge is represented by side 4 where it begins, and number 5 wraps round to side 0.
    const auto split = NewShape({{400, 0}, {1000, 0}, {1000, 800}, {0, 800}, {0, 0}}); // it starts inside an edge
    EXPECT_FALSE(split->EsteDreptunghi());
    EXPECT_TRUE(split->EsteDreptunghiChiarSiColiniar());
    EXPECT_EQ(split->NrLaturiDistincte(), 4);
    EXPECT_EQ(split->LaturiSarindPesteColiniare().front(), split->LaturaDupaNr(4));
    EXPECT_EQ(split->LaturaDupaNr(5), split->FLatura);
}

TEST(FormaNereg, ArcsCountInAreaAndInside) {
    // Chord 1200 and height 300 give the radius 600 * 600 / (2 * 300) + 300 / 2 = 750, with the
    // centre 450 below the chord and half the angle asin(600 / 750).
    const double segment = 750.0 * 750 * std::asin(0.8) - 600 * 450; // sector less triangle
    const auto outwards = NewArchedShape(),
               inwards = NewShape({{0, 300, 300, -1}, {1200, 300}, {1200, 1600}, {0, 1600}});
    EXPECT_NEAR(outwards->SuprafataAproxMP(), 1.56 + segment / 1e6, 1e-9);
    EXPECT_NEAR(inwards->SuprafataAproxMP(), 1.56 - segment / 1e6, 1e-9);
    EXPECT_NEAR(NewShape({{0, 300, 300, 1}, {1200, 300}})->SuprafataAproxMP(), segment / 1e6, 1e-9);
    EXPECT_NEAR(outwards->PerimetruML(), 3.8 + 1.390943, 1e-6);
    // The expected point is a plain mean with one value for each side, 3560 / 4 = 890, not the
    // centroid of the area.
    EXPECT_TRUE(IsAt(outwards->CentruDeGreutate(), 600, (60 + 950 + 1600 + 950) / 4.0));

    EXPECT_TRUE(outwards->PunctInterior(600, 10));
    EXPECT_FALSE(outwards->PunctInterior(30, 30));
    EXPECT_FALSE(outwards->PunctInterior(1300, 750));
    // The inward arch hangs down from y = 300 to y = 600 in the middle, so these two points lie
    // just on either side of it.
    EXPECT_FALSE(inwards->PunctInterior(600, 590));
    EXPECT_TRUE(inwards->PunctInterior(600, 610));
}

TEST(FormaNereg, OpeningSymbolsPointAwayFromTheHinges) {
    const auto sash = NewRectangle();
    // Only the hinge side is set here; the handle side and the points of the symbols are expected
    // to follow from it.
    sash->FLaturaBalamaleCcv = sash->LaturaSt();
    sash->CalculeazaPuncteOsciloBatant();
    EXPECT_EQ(sash->FLaturaManerCcv, sash->LaturaDr());
    EXPECT_TRUE(IsAt({sash->FXOscilant, sash->FYOscilant}, 1000, 400));
    EXPECT_TRUE(IsAt({sash->FXBatantSt, sash->FYBatantSt}, 500, 0));
    EXPECT_TRUE(IsAt({sash->FXOscilantImperial, sash->FYOscilantImperial}, 0, 400));
}

TEST(FormaNereg, ScalingKeepsArchesWithinAHalfCircle) {
    const auto shape = NewShape({{0, 200, 200, 1}, {1000, 200}, {1000, 800}, {0, 800}});
    // The height of the arch goes by the vertical factor alone, so doubling the chord leaves it at
    // 200.
    shape->Scaleaza(2, 1);
    EXPECT_EQ(shape->FLatura->FHBolta, 200);
    EXPECT_TRUE(shape->Scaleaza(0.5, 4)); // 800 would exceed half the chord: the sides below take up the rest of 3200
    EXPECT_EQ(shape->FLatura->FHBolta, 500);
    EXPECT_TRUE(HasCorners(*shape, {{0, 500}, {1000, 500}, {1000, 3200}, {0, 3200}}));

    // Two half circles have no straight sides to take up a difference: at 0.9 the half chord is
    // 450 against a height of 500, so the scaling is refused.
    const auto circle = NewShape({{0, 500, 500, 1}, {1000, 500, 500, 1}});
    EXPECT_FALSE(circle->Scaleaza(0.9, 1));
    EXPECT_TRUE(circle->Scaleaza(1.2, 1.2));
}

TEST(FormaNereg, OffsetMovesTheTopFurther) {
    const auto shape = NewRectangle();
    shape->ScaleazaLaturileCuCota(0.05, 0.05);
    // The second value is added at the top alone, which moves in by 10 + 5. The expected corners
    // show nothing of the step of 0.05 before it.
    shape->ScaleazaLaturileCuCota(10, 5);
    EXPECT_TRUE(HasCorners(*shape, {{10, 15}, {990, 15}, {990, 790}, {10, 790}}));

    const auto arched = NewArchedShape();
    // An arc moves in by keeping its centre and losing the offset from its radius, 750 - 10.
    arched->ScaleazaLaturileCuCota(10, 0);
    EXPECT_NEAR(arched->FLatura->RazaCerc(), 740, 1e-6);
    EXPECT_TRUE(IsAt(arched->FLatura->PCentruCerc(), 600, 750));
}

TEST(FormaNereg, SplitArchKeepsItsCircle) {
    const auto shape = NewArchedShape();
    // The position 0 stands for the middle, here the crown at (600, 0). Each half gets a new chord
    // of about 671 and must get the height of about 79 that keeps the radius at 750.
    shape->ImparteInDoua(shape->FLatura, 0);
    const TLatura &first = *shape->FLatura, &second = *first.FLDr;
    EXPECT_TRUE(IsAt(second.P1(), 600, 0));
    EXPECT_TRUE(IsAt(first.PCentruCerc(), 600, 750));
    EXPECT_TRUE(IsAt(second.PCentruCerc(), 600, 750));
    EXPECT_TRUE(first.FProfil.PrindereMecDr && second.FProfil.PrindereMecSt);
    EXPECT_FALSE(first.FProfil.PrindereMecSt || second.FProfil.PrindereMecDr);
}

TEST(FormaNereg, RemovedSideLeavesNoReferenceBehind) {
    const auto shape = NewShape({{0, 100}, {100, 0}, {1000, 0}, {1000, 800}, {0, 800}});
    TLatura *chamfer = shape->FLatura, *top = chamfer->FLDr;
    // The side about to go is referred to from several places, even from a dimension record. Each
    // reference has to pass to the next side, or it would point to a side that has left the shape.
    shape->FLaturaImp = shape->FLaturaBalamaleCcv = chamfer;
    shape->FDimImpartLat.emplace_back().LatInt2StG = chamfer;
    shape->ExcludeLatura(chamfer);
    EXPECT_TRUE(HasCorners(*shape, {{0, 0}, {1000, 0}, {1000, 800}, {0, 800}}));
    for (TLatura* reference :
         {shape->FLaturaSelectata, shape->FLaturaImp, shape->FLaturaBalamaleCcv, shape->FDimImpartLat[0].LatInt2StG})
        EXPECT_EQ(reference, top);

    // Removing a side extends its neighbours until they meet. Left and right never do, so the top
    // stays.
    shape->ExcludeLatura(top); // its neighbours are parallel
    EXPECT_EQ(shape->NrLaturi(), 4);
}

TEST(FormaNereg, MirroredAndTurnedCopiesStayClockwise) {
    const auto shape = NewRectangle();
    shape->LaturaSt()->FswPrag = true;
    // Mirroring negates x, which would reverse the direction, so the corners are also listed in
    // the opposite order. The old left side at x = 0 becomes the right one and takes its threshold
    // mark along.
    const auto mirrored = shape->CopieForma(true);
    EXPECT_TRUE(HasCorners(*mirrored, {{0, 0}, {0, 800}, {-1000, 800}, {-1000, 0}}));
    EXPECT_TRUE(mirrored->LaturaDr()->FswPrag);
    EXPECT_EQ(mirrored->FLatura->FProfil.IDUnicProfil, -1);
    // Unlike the mirrored copy, these are moved back to start at 0. A quarter turn takes (x, y) to
    // (800 - y, x).
    EXPECT_TRUE(HasCorners(*shape->FormaRotita(0, true), {{1000, 0}, {1000, 800}, {0, 800}, {0, 0}}));
    EXPECT_TRUE(HasCorners(*shape->FormaRotita(90, false), {{800, 0}, {800, 1000}, {0, 1000}, {0, 0}}));
}

TEST(FormaNereg, FrameCodeSparesARealThreshold) {
    const auto shape = NewRectangle();
    TLatura& bottom = *shape->LaturaJos();
    bottom.FswPrag = true;
    bottom.FProfil.TipProfilConsDeb = u"Prag"_s;
    bottom.FProfil.Cod = u"P"_s;
    // The test gives this profile a code but no measures, yet the sides must show a total of 60
    // after the change.
    TProfil frame;
    frame.Cod = u"T"_s;
    shape->SchimbaCodVariantaProfile(&frame, nullptr);
    EXPECT_EQ(shape->FLatura->FProfil.Cod, u"T"_s);
    EXPECT_EQ(shape->FLatura->FProfil.C_Total, 60);
    EXPECT_EQ(bottom.FProfil.Cod, u"P"_s);
}

} // namespace
