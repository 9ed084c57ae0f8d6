// The values that user functions see and change.
#include "design/definitions/model/FuncScriptVal.h"

#include "ModelDeProba.h"

#include <gtest/gtest.h>

// The value object answers from the opening, window or order that was set on it, keeps answers it
// has already given, and lets a user function replace some of them. Changes made through setters
// are flagged, while values loaded from the model are not. The tests use small stand-alone models,
// so each answer can be traced to one field of one object.
TEST(FuncScriptVal, SteguleteleSchimbarilor) {
    TFuncScriptVal v;
    // Setting the value already held, 0 at the start, raises no flag; 14 does. Clearing the flags
    // below keeps the 14.
    v.SetSupplyTerm(0);
    EXPECT_FALSE(v.SupplyTerm_Modif());
    v.SetSupplyTerm(14);
    EXPECT_TRUE(v.SupplyTerm_Modif());
    v.Clear_Modif();
    EXPECT_FALSE(v.SupplyTerm_Modif());
    EXPECT_EQ(v.SupplyTerm(), 14);

    TOchiDeProba ochi;
    ochi.FObsOchi = "obs";
    v.SetOchi(&ochi);
    EXPECT_EQ(v.SquareRemark(), "obs");
    // The remark came in with the opening, so it does not count as changed.
    EXPECT_FALSE(v.SquareRemark_Modif());
}

TEST(FuncScriptVal, RaspunsurileSuntAleOchiuluiCurent) {
    // A frame's opening that holds a sash, and the opening inside that sash.
    TOchiDeProba inToc, inCcv, altul;
    TRamaDeProba ccv;
    // The sash and the outer opening point at each other, because the answers are sought in both
    // directions: from inside the sash outwards, and from the outer opening to the sash it holds.
    ccv.FParinteOchi = &inToc;
    ccv.FManere = "M1";
    inToc.FRama = &ccv;
    inToc.FProfilSt.Cod = "T1";
    inToc.FProfilSt.TipProfilConsDeb = "Toc";
    inCcv.FRamaInCareEste = &ccv;
    inCcv.FProfilSt.Cod = "C1";
    inCcv.FGrame = 5000;
    altul.FProfilSt.Cod = "T2";

    TFuncScriptVal v;
    v.SetOchi(&inCcv);
    EXPECT_EQ(v.ActiveHandlesCodes(), "M1");
    // From inside the sash the frame is that of the outer opening, so T1 is expected and not the
    // opening's own C1.
    EXPECT_EQ(v.LeftFrameCode(), "T1");
    EXPECT_EQ(v.LeftFrameType(), int(TTipProfilSimplu::Toc));
    EXPECT_EQ(v.WeightGr(), 5000);
    v.SetWeightGr(7);
    EXPECT_EQ(v.WeightGr(), 7);

    ccv.FManere = "M2";
    EXPECT_EQ(v.ActiveHandlesCodes(), "M1"); // kept
    // Another opening drops the kept answers. This one has no sash, so there are no handles, and
    // coming back to the first pair below reads M2 afresh.
    v.SetOchi(&altul);
    EXPECT_EQ(v.ActiveHandlesCodes(), "");
    EXPECT_EQ(v.LeftFrameCode(), "T2");
    v.SetOchi(&inToc);
    EXPECT_EQ(v.ActiveHandlesCodes(), "M2");
}

TEST(FuncScriptVal, CoduriDeOtel) {
    TFuncScriptVal v;
    EXPECT_EQ(v.SashSteelCode(0), "");
    v.SetPozitie(ppSt);
    // The code is built from the position asked for, so "O3" and "O4" show which side reached the
    // callback.
    auto oteluri = [](TPozitieProfilSDSJ pozitie) {
        TCodOtelDXF otel;
        otel.Cod = u"O%1"_s.arg(pozitie);
        return TArrayOfTCodOtelDXF{otel};
    };
    v.ProcListaOtelCcv = v.ProcListaOtelLaturaOchi = oteluri;
    EXPECT_EQ(v.SashSteelCode(0), "O3");
    // The callback returns a single steel, so only index 0 exists.
    for (int index : {-1, 1}) EXPECT_EQ(v.SashSteelCode(index), "") << index;
    // The left side set above does not serve here; the position has to be passed. The callback
    // would answer "O5" for 5, so an empty result means that the position was refused first.
    EXPECT_EQ(v.SteelCode(0), "");
    EXPECT_EQ(v.SteelCode(0, ppDr), "O4");
    EXPECT_EQ(v.SteelCode(0, 5), "");
}

TEST(FuncScriptVal, ComandaCelMaiAproape) {
    TFuncScriptVal v;
    EXPECT_EQ(v.NVOrder(), nullptr);
    TComandaDeProba aFerestrei, numita;
    aFerestrei.Stocat().FDateOferta.DistLiv.Km = 12;
    TFereastraDeProba f;
    f.SetParinteComanda(&aFerestrei);
    v.SetFerUsa(&f);
    EXPECT_EQ(v.NVOrder(), &aFerestrei);
    EXPECT_EQ(v.DelivDistKm(), 12);
    // An order given directly wins over the window's parent order. Reset forgets both, and the
    // distance falls back to 0.
    v.FCom = &numita;
    EXPECT_EQ(v.NVOrder(), &numita);
    v.Reset();
    EXPECT_EQ(v.NVOrder(), nullptr);
    EXPECT_EQ(v.DelivDistKm(), 0);
}
