// An order that was drawn with an older catalogue is brought in line with the present one.
#include "design/localdb/settings/SetariNV.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/shape/Sprosuri.h"
#include "design/orders/FormSelectieArticol.h"
#include "tests/design/orders/OrderFixture.h"

#include <QScopedValueRollback>

namespace {

using Verification = TOrderFixture;

// The side's profile can be changed even through a pointer to a const window, since constness
// doesn't pass through the pointers in between.
TProfil& Frame(const TFereastraUsa* window) { return window->FFormaNereg->FLatura->FProfil; }

// Runs the same four positions through each mode. tvcNu passes them untouched,
// tvcFaraMesajeFaraStergere fails but keeps them, and the two complete modes remove the three bad
// ones. The strict mode then still reports failure, because something had to be removed.
TEST_F(Verification, WhatCannotBeRepairedIsRemovedOrOnlyNoted) {
    struct TCase {
        TTipVerificareComanda Mode;
        bool Passes;
        int PositionsLeft;
    };
    for (const TCase& c : {TCase{tvcNu, true, 4},
                           {tvcFaraMesajeFaraStergere, false, 4},
                           {tvcComplet, true, 1},
                           {tvcCompletStrict, false, 1}}) {
        // The engine is shared by the cases, so messages of the previous one would otherwise be
        // counted again.
        engine.VarNV()->ClearMesaje();
        order = NewOrder(engine);
        Frame(&AddFixedWindow(*order)).Cod = u"LIPSA"_s;
        AddFixedWindow(*order).OchiRadacina()->FTermopan.Denumire = u"Lipsa"_s;
        // The good window stands third, between bad positions. It has to survive the removals on
        // both sides and move up to position 1.
        const TFereastraUsa& good = AddFixedWindow(*order);
        // Both windows of this panel are intact; the missing profile is the one that joins them,
        // and that alone costs the whole panel.
        AddPanelOfTwo(*order).GetProfileLegatura(0)->PProfil()->Cod = u"LIPSA"_s;

        EXPECT_EQ(order->VerificaComandaOK(c.Mode), c.Passes) << int(c.Mode);
        EXPECT_EQ(order->NrPozitii(), c.PositionsLeft) << int(c.Mode);
        if (c.PositionsLeft > 1) continue;
        EXPECT_EQ(order->ObiectDupaPozitie(1), &good);
        EXPECT_EQ(Messages(),
                  (QStringList{u"Proba"_s, u"  Au fost Șterse 2 Ferestre incompatibile cu actuala bază de date!"_s,
                               u"  Au fost Șterse 1 Panouri incompatibile cu actuala bază de date!"_s}));
    }
}

// A window marked for a new calculation would get today's prices.
TEST_F(Verification, WhatNeedsNoReplacementIsNotMarked) {
    TOchi& pane = *AddFixedWindow(*order).OchiRadacina();
    pane.AddSprosuri(u"SA1"_s, {}, {}, {}, tsAPLICAT);
    pane.FSprosuri->AddSpros(700, true);
    AddTwoLeaves(*order);
    AddPanelOfTwo(*order);
    // Cleared after the last position is added, so that afterwards a set flag can come from the
    // check alone.
    order->SetswReConsum(false);
    order->SetswModificat(false);
    EXPECT_TRUE(order->VerificaComandaOK(tvcCompletStrict));
    EXPECT_FALSE(order->swReConsum() || order->swModificat());
}

TEST_F(Verification, AWindowOfAMissingSeriesGoesInEveryModeAndTheNextOneStays) {
    AddFixedWindow(*order);
    // The bad window is the middle one of three. A loop that advances after a removal would pass
    // over its successor.
    AddFixedWindow(*order).FSerieProfile = u"Lipsa"_s;
    AddFixedWindow(*order);
    EXPECT_FALSE(order->VerificaComandaOK(tvcCompletStrict));
    EXPECT_EQ(order->NrPozitii(), 2);
    order->FerestreUsi(0)->FSerieProfile = u"Lipsa"_s;
    // This mode kept unusable positions in the first test, but a missing series leaves nothing to
    // work with, so the window goes here as well.
    EXPECT_FALSE(order->VerificaComandaOK(tvcFaraMesajeFaraStergere));
    EXPECT_EQ(order->NrPozitii(), 1);
}

TEST(VerificationOfAChangedCatalogue, FormerCodesAndNamesGiveWayToThePresentOnes) {
    const TTestPlant plant;
    // Sets one field in the rows whose key matches. The tables are changed on disk, so this must
    // be done before the engine starts and reads them.
    const auto change = [&](const QString& file, const QString& key, const QString& value, const QString& field,
                            const QVariant& to) {
        plant.ChangeTable(file, [&](TKSClientDataSet& table) {
            for (table.First(); !table.Eof(); table.Next()) {
                if (ValoareCampText(table, key) != value) continue;
                table.Edit();
                table.FieldByName(field).SetValue(to);
                table.Post();
            }
        });
    };
    change(u"S60Profile.cds"_s, u"Cod_Mag"_s, u"C60"_s, u"Cod_MagVechi"_s, u"C59"_s);
    change(u"S60Profile.cds"_s, u"Cod_Mag"_s, u"R62"_s, u"Cod_MagVechi"_s, u"R59"_s);
    change(u"S60ListaSeturi.cds"_s, u"SetF"_s, u"OB13"_s, u"SetFVechi"_s, u"OB12"_s);
    change(u"Accesorii.cds"_s, u"Denumire"_s, u"Cheie"_s, u"DenumireVeche"_s, u"Cheita"_s);
    // An empty value counts as hidden. Together with the setting below it produces the message
    // that the test expects at its end.
    change(u"Accesorii.cds"_s, u"Denumire"_s, u"Cheie"_s, u"Vizibil"_s, {});
    const TTestEngine engine(plant);
    engine->SetariNV()->MediuDeLucru_cbxAvertizareArtAscunseLaViz = true;

    const auto order = NewOrder(*engine);
    TFereastraUsa& window = AddTransomOverSash(*order);
    TOchi& glass = OpeningAt(window, 600, 900);
    TOchi& holder = *window.OchiRadacina()->GetOchiuri(1);
    // The four sides of one opening serve as four separate cases: a renamed profile, a steel that
    // is gone, a renamed steel and no steel at all.
    TProfil &renamed = glass.FFormaNereg->LaturaDupaNr(0)->FProfil,
            &steelGone = glass.FFormaNereg->LaturaDupaNr(1)->FProfil;
    TProfil &steelRenamed = glass.FFormaNereg->LaturaDupaNr(2)->FProfil,
            &noSteel = glass.FFormaNereg->LaturaDupaNr(3)->FProfil;
    renamed.Cod = u"C59"_s;
    renamed.CodOtel = u"R62"_s;
    steelGone.CodOtel = u"LIPSA"_s;
    steelRenamed.CodOtel = u"R59"_s;
    noSteel.CodOtel.clear();
    noSteel.CulBaza.Culoare = window.FCuloare.Baza = u"Brun"_s;
    glass.FTermopan.Denumire = u"24 Satinat"_s;
    // The expected result for this bead is an empty code: a replaced glass makes the bead chosen
    // for the old one void.
    glass.FCodBaghetaDinConsum = u"G64"_s;
    AddRow(*order->FImgTermopan, {{u"Denumire"_s, u"24 Satinat"_s}});
    holder.FFeronerie[3] = u"OB12"_s;
    AddAccessory(*order->FAccesorii).Denumire = u"Cheita"_s;
    order->SetswReConsum(false);
    order->SetswModificat(false);

    // Each thing has a successor, so even the strict mode passes. The references taken above stay
    // usable only because the window isn't removed.
    ASSERT_TRUE(order->VerificaComandaOK(tvcCompletStrict));
    EXPECT_EQ(std::tuple(renamed.Cod, renamed.CodOtel, renamed.FuncDXFOtel), std::tuple(u"C60"_s, u"R62"_s, u"X"_s));
    // R59 has a successor and becomes R62. The unknown and the empty code have none and both end
    // up with R61.
    EXPECT_EQ(steelGone.CodOtel + steelRenamed.CodOtel + noSteel.CodOtel, u"R61R62R61"_s);
    EXPECT_EQ(noSteel.CulBaza.Culoare + window.FCuloare.Baza, u"MaroMaro"_s);
    EXPECT_EQ(glass.FTermopan.Denumire + glass.FCodBaghetaDinConsum, u"24 Mat"_s);
    // The picture's row is renamed along with the glass; otherwise it would belong to a glass that
    // no opening uses.
    EXPECT_EQ(Column(*order->FImgTermopan, u"Denumire"_s), u"24 Mat"_s);
    EXPECT_EQ(holder.OpeningSet(), u"OB13"_s);
    EXPECT_TRUE(order->FswModificat && window.swReConsum());
    EXPECT_EQ(engine->VarNV()->Mesaje->Lines(),
              (QStringList{u"Proba"_s, u"  \"CHE, Cheie\" este exclus din vizualizare"_s}));
}

// Takes the last row that it is shown.
struct TChoosingUser : IFormSelectieArticol {
    QStringList Shown;
    bool Executa(const TCerereSelectieArticol& request, TDataSet& rows) override {
        // Reading the column moves through the rows and leaves the table on the last one, which
        // counts as chosen when true is returned.
        Shown << Column(rows, request.Coloane.front().Camp);
        return true;
    }
};

TEST_F(Verification, TheUserIsAskedOnceAndOfferedOnlyProfilesThatFit) {
    const auto user = std::make_shared<TChoosingUser>();
    // Puts the former dialog back at the end, so later tests don't get this user.
    const QScopedValueRollback<decltype(engine.VarDefO()->GetFormSelectieArticol)> dialog(
        engine.VarDefO()->GetFormSelectieArticol, [user] { return user; });
    for (int i = 0; i < 2; ++i) Frame(&AddFixedWindow(*order)).Cod = u"LIPSA"_s;

    EXPECT_TRUE(order->VerificaComandaOK(tvcComplet));
    // One entry means one question for two windows: the answer is reused for the same missing
    // code. The two rows share the code T60 and differ in the variant, so the variant has to be
    // taken over as well.
    EXPECT_EQ(user->Shown, QStringList{u"T60 T60"_s});
    ASSERT_EQ(order->NrPozitii(), 2);
    for (const TFereastraUsa* window : order->ListaDoarFerUsi())
        EXPECT_EQ(Frame(window).Cod + Frame(window).Varianta, u"T60R"_s);
}

} // namespace
