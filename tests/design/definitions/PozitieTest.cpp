// Positions, their order, sides and openings as the abstract classes answer for themselves.
#include "KSComponents/data/KSClientDataSet.h"
#include "ModelDeProba.h"
#include "design/definitions/engine/VersiuneProgram.h"

#include <gtest/gtest.h>

namespace {

// Whether the change marks the position modified, and its consumption due.
template <class F>
std::pair<bool, bool> Marcheaza(TObjComanda& pozitie, F schimba) {
    // Both marks are cleared straight in the stored data, since the setter of the modified mark
    // may have effects of its own. The change must run between clearing and reading, so that the
    // result shows its effect alone.
    pozitie.Stocat().FswModificat = pozitie.Stocat().FswReConsum = false;
    schimba();
    return {pozitie.Stocat().FswModificat, pozitie.Stocat().FswReConsum};
}

// The first of the pair is the modified mark, the second the one for consumption. Texts that
// change no material must give the middle value, so that no recalculation is asked for.
const std::pair curat{false, false}, modificat{true, false}, deRecalculat{true, true};

} // namespace

TEST(ObjComanda, ScriereaMarcheazaDoarSchimbarile) {
    TFereastraDeProba f;
    const QString text = "x";
    EXPECT_EQ(Marcheaza(f, [&] { f.SetObservatii2(text); }), modificat);
    EXPECT_EQ(f.Observatii2(), text);
    EXPECT_EQ(Marcheaza(f, [&] { f.SetObservatii2(text); }), curat);
    EXPECT_EQ(Marcheaza(f, [&] { f.SetEtaj(text); }), modificat);
    EXPECT_EQ(Marcheaza(f, [&] { f.SetEtaj(text); }), curat);
    // The field starts as Null, so writing 0 for the first time must count as a change, while the
    // second time it does not.
    EXPECT_EQ(Marcheaza(f, [&] { f.SetPretMontajFixat(0.0); }), modificat); // 0 is a price, Null is none
    EXPECT_EQ(Marcheaza(f, [&] { f.SetPretMontajFixat(0.0); }), curat);

    // The value is written even when the difference is too small to mark the position; the next
    // line proves it. A difference of 1e-3 does mark it.
    EXPECT_EQ(Marcheaza(f, [&] { f.SetTransmitanta_Uw(1e-7); }), curat);
    EXPECT_EQ(f.Transmitanta_Uw(), 1e-7);
    EXPECT_EQ(Marcheaza(f, [&] { f.SetTransmitanta_Uw(1e-3); }), modificat);

    EXPECT_EQ(Marcheaza(f, [&] { f.SetTipMontaj(text); }), deRecalculat);
    EXPECT_EQ(f.Stocat().FTipMontaj_Dibluri, "x*"); // put in line
    // Writing the same text again must be compared in its stored form. Set beside "x*", the plain
    // "x" would look different every time and ask for a new consumption.
    EXPECT_EQ(Marcheaza(f, [&] { f.SetTipMontaj(text); }), curat);
    // This setter marks the position even for an empty list on a new window.
    EXPECT_EQ(Marcheaza(f, [&] { f.SetVariabileAdausuri({}); }), deRecalculat);
}

// Follows the flag that asks for the fastening rules to run again. Of the three ways of touching
// the marks, only SetswModificat(true) raises it; the model's own mark sets both other marks and
// leaves it alone.
TEST(ObjComanda, ModificareaCereRegulileDePrindere) {
    TFereastraDeProba f;
    f.FswRe_AplicaLogica_PrindereBandou = false; // the rules have run
    f.SetswModificat(false);
    EXPECT_FALSE(f.FswRe_AplicaLogica_PrindereBandou);
    f.MarcheazaSchimbat(); // the model's own mark
    EXPECT_TRUE(f.swModificat() && f.swReConsum());
    EXPECT_FALSE(f.FswRe_AplicaLogica_PrindereBandou);
    f.SetswModificat(true);
    EXPECT_TRUE(f.FswRe_AplicaLogica_PrindereBandou);
}

// The answers come from the stored values and from the order together, and each step below changes
// one side. The steps build on one another, so moving one changes the state the next starts from.
TEST(ObjComanda, InComandaSiInListe) {
    TFereastraDeProba f;
    f.Stocat().FInclusInComanda = true;
    EXPECT_FALSE(f.InclusInComanda()); // no order
    EXPECT_FALSE(f.ExclusLaListare());
    EXPECT_FALSE(f.DesenareTransparenta());

    TComandaDeProba comanda;
    f.SetParinteComanda(&comanda);
    f.Stocat().FInclusInComanda = false;
    // In a list of offers the position counts as included although its stored mark says no.
    comanda.FTipListaLaDeschidere = tlOferte;
    EXPECT_TRUE(f.InclusInComanda());
    EXPECT_FALSE(f.ExclusLaListare());

    // In a list of firm orders the stored mark decides. A position that is not included is also
    // left out of lists and drawn transparent.
    comanda.FTipListaLaDeschidere = tlComenziEx;
    EXPECT_FALSE(f.InclusInComanda());
    EXPECT_TRUE(f.ExclusLaListare());
    EXPECT_TRUE(f.DesenareTransparenta());
    f.FswSeScriuDocumenteNVTalvik = true;
    EXPECT_FALSE(f.ExclusLaListare()); // as stored
    // The setter is asked for false, yet true ends up stored, because the position is not included
    // at this moment.
    f.SetExclusLaListare(false);       // not while it is not included
    EXPECT_TRUE(f.Stocat().FExclusLaListare);

    // While documents for an accessory are made, the position is included and listed against both
    // of its stored marks.
    comanda.FSeGenereazaDocumenteAccesoriu = true;
    EXPECT_TRUE(f.InclusInComanda());
    EXPECT_FALSE(f.ExclusLaListare());
    comanda.FSeGenereazaDocumenteAccesoriu = false;

    f.Stocat().FInclusInComanda = true;
    f.SetExclusLaListare(false);
    EXPECT_FALSE(f.ExclusLaListare());
    // Hiding windows and doors on the order wins over the position's own marks, which at this
    // point say included and listed.
    comanda.FAscundeFerUsi = true;
    EXPECT_TRUE(f.ExclusLaListare());
    EXPECT_TRUE(f.DesenareTransparenta());
}

TEST(ObjComanda, NumereSiTexte) {
    TFereastraDeProba f;
    // Returns the first id of a block and reserves as many as asked. After 1, a block of 10 takes
    // 2 to 11, a block of 50 takes 12 to 61, and the next id is 62.
    EXPECT_EQ(f.GenereazaIDUnicProfil(1), 1);
    EXPECT_EQ(f.GenereazaIDUnicProfil(10), 2);
    EXPECT_EQ(f.GenereazaIDUnicProfil(50), 12);
    EXPECT_EQ(f.GenereazaIDUnicProfil(1), 62);

    // From 1000 upwards the base is the number of whole thousands, so 3002 belongs to 3. Below
    // that a position is its own base.
    for (const auto& [pozitie, baza] : {std::pair{7, 7}, {999, 999}, {1000, 1}, {3002, 3}}) {
        f.SetPozitie(pozitie);
        EXPECT_EQ(f.PozitieBaza(), baza);
    }

    f.Stocat().FObservatii = "unu";
    f.Stocat().FObservatii5 = "cinci";
    EXPECT_EQ(f.ObservatiiNr(5), "cinci");
    EXPECT_EQ(f.ObservatiiNr(6), "err");
    // The titles pair with the notes by place. Notes without text give no line, so only the first
    // and the fifth appear.
    EXPECT_EQ(f.ObservatiiComplete({"A", {}, {}, {}, "E"}), "A - unu\r\nE - cinci");

    f.AddMesajeCalculareConsum("m");
    f.AddMesajeCalculareConsum("M");
    f.AddMesajeCalculareConsum("m");
    EXPECT_EQ(f.FMesajeCalculareConsum.Count(), 2); // letter case counts

    // The price table must be open as soon as the position exists, and it keeps no log of changes.
    EXPECT_TRUE(f.FcdsPretPerCat->Active());
    EXPECT_FALSE(f.FcdsPretPerCat->LogChanges());
}

TEST(ObjComanda, VedereaOpusa) {
    TFereastraDeProba f;
    EXPECT_FALSE(f.DesenVedereExterior(wsFromInside));
    EXPECT_TRUE(f.DesenVedereExterior(wsFromOutside));
}

TEST(NVOrder, PrimulMotivRamane) {
    TComandaDeProba c;
    EXPECT_FALSE(c.IsReadOnly());
    // Even mroNu locks the order, with the reason recorded as unspecified. The second call finds a
    // reason already there and does not replace it.
    c.MarcheazaReadOnly(mroNu);
    c.MarcheazaReadOnly(mroComandaFerma);
    EXPECT_TRUE(c.IsReadOnly());
    EXPECT_EQ(c.MotivReadOnly(), mroNespecificat);
    // Unlocking also clears the reason, so that a later lock can record its own.
    c.SetIsReadOnly(false);
    EXPECT_EQ(c.MotivReadOnly(), mroNu);

    EXPECT_EQ(c.FVerFisierCFU, VersiuneProgram());
    // A file version above that of the program makes the order read-only by itself, without a mark
    // having been set.
    c.FVerFisierCFU = {99, 0, 0};
    EXPECT_TRUE(c.IsReadOnly());
}

// An empty group name restricts nothing, "---" shuts out all accessories, and another name lets in
// just that group. For the list kinds, tlNu is neither a firm order nor an offer, so the two
// answers are not opposites.
TEST(NVOrder, GrupaDeAccesoriiSiLista) {
    TComandaDeProba c;
    for (const auto& [grupa, doarUna, niciuna] :
         {std::tuple{"", false, false}, {"---", false, true}, {"Rulouri", true, false}}) {
        c.FGrupaAccInclusa = grupa;
        EXPECT_EQ(c.EsteInclusDoarOGrupaDeAcc(), doarUna) << grupa;
        EXPECT_EQ(c.SuntExcluseToateAccesoriile(), niciuna) << grupa;
    }
    for (const auto& [lista, ferma, oferta] : {std::tuple{tlNu, false, false},
                                               {tlOferte, false, true},
                                               {tlComenzi, true, false},
                                               {tlComenziEx, true, false}}) {
        c.FTipListaLaDeschidere = lista;
        EXPECT_EQ(c.EsteComandaSauComandaEx(), ferma) << lista;
        EXPECT_EQ(c.EsteOferta(), oferta) << lista;
    }
}

// A side knows only its own angle and takes the second from the side that FLDr points to. Without
// a neighbour the second angle is 0.
TEST(NVSide, UnghiurileCapetelor) {
    TLaturaDeProba latura, urmatoarea;
    latura.FUnghi = 90;
    urmatoarea.FUnghi = 135;
    EXPECT_EQ(latura.Angle2(), 0);
    latura.FLDr = &urmatoarea;
    EXPECT_EQ(latura.Angle(), 90);
    EXPECT_EQ(latura.Angle2(), 135);
    EXPECT_EQ(latura.RightSide(), &urmatoarea);
}
