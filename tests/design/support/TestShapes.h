// Bare shapes for tests, and comparisons of points.
#pragma once

#include "design/model/shape/FormaNereg.h"
#include "tests/design/support/TestEngine.h"

#include <gtest/gtest.h>

struct TTestCorner { // the start of a side, and its arch
    double X, Y, Arch = 0;
    int Direction = 0;
};

// A ring without profiles. The corners run clockwise, Y downwards.
inline std::unique_ptr<TFormaNereg> NewOutline(const std::vector<TTestCorner>& corners, TNVEngine* engine) {
    std::unique_ptr<TFormaNereg> shape;
    for (const TTestCorner& corner : corners)
        if (shape)
            shape->AdaugaLatura(corner.X, corner.Y, corner.Arch, corner.Direction);
        else
            shape = std::make_unique<TFormaNereg>(corner.X, corner.Y, corner.Arch, corner.Direction, false, nullptr,
                                                  engine);
    return shape;
}

// A ring on the shared engine, with its inner points. Its profiles: total 60, interior 40, glass 45, gap 12, lip 8.
inline std::unique_ptr<TFormaNereg> NewShape(const std::vector<TTestCorner>& corners) {
    std::unique_ptr<TFormaNereg> shape = NewOutline(corners, &SharedEngine());
    TProfil profile;
    profile.TipProfil = profile.TipProfilConsDeb = u"Toc"_s;
    profile.C_Total = 60, profile.C_Int = 40, profile.C_Geam = 45, profile.C_Luft = 12, profile.C_Buza = 8;
    shape->SchimbaProfile({profile});
    shape->CalculeazaPuncteInterioare();
    return shape;
}

inline std::unique_ptr<TFormaNereg> NewRectangle(double width = 1000, double height = 800) {
    return NewShape({{0, 0}, {width, 0}, {width, height}, {0, height}});
}

// 1200 x 1600 with an arch of 300: its radius is 750, its centre (600, 750).
inline std::unique_ptr<TFormaNereg> NewArchedShape() {
    return NewShape({{0, 300, 300, 1}, {1200, 300}, {1200, 1600}, {0, 1600}});
}

inline testing::AssertionResult IsAt(TKSPointD point, double x, double y, double tolerance = 1e-6) {
    if (point.SimilarTo({x, y}, tolerance)) return testing::AssertionSuccess();
    return testing::AssertionFailure() << "(" << point.X << ", " << point.Y << ") instead of (" << x << ", " << y
                                       << ")";
}

inline testing::AssertionResult HasCorners(const TFormaNereg& shape, const std::vector<TKSPointD>& corners) {
    if (shape.NrLaturi() != std::ssize(corners)) return testing::AssertionFailure() << shape.NrLaturi() << " sides";
    for (int i = 0; i < shape.NrLaturi(); ++i)
        if (auto result = IsAt(shape.LaturaDupaNr(i)->P1(), corners[i].X, corners[i].Y); !result)
            return result << " at corner " << i;
    return testing::AssertionSuccess();
}
