// What a process holds once: folders, phrases, hooks, command line.
#include "design/definitions/engine/CaiNilvo.h"
#include "design/definitions/engine/FrazeInstalare.h"
#include "design/definitions/engine/LegaturiProces.h"
#include "design/definitions/engine/VersiuneProgram.h"
#include "platform/base/Exception.h"

#include <QFile>
#include <QTemporaryDir>
#include <gtest/gtest.h>

// Checks what the process keeps in one copy: the root folder, the installation phrases, the hooks
// and the program version. Files and folders are made in temporary directories that remove
// themselves at the end. As the settings outlive a single test, the tests put back the root, the
// phrase file, the hooks and the version after changing them. A new test here should do the same,
// or the result of the others would depend on the order of running.
TEST(CaiNilvo, DinFolderulDeDate) {
    QTemporaryDir temporar;
    const QString radacina = temporar.path();
    QStringList texte;
    // Working out the paths also creates folders on disk and reports a text through the callback;
    // both are checked below.
    const TCaiNilvo cai = DeterminaCaiNV("Date Demo", radacina, [&](const QString& text) { texte += text; });
    EXPECT_EQ(cai.sRootPath, radacina + "/");
    EXPECT_EQ(cai.sDatePath, radacina + "/Date Demo/");
    EXPECT_EQ(cai.sDatePath_DBNames, "Date Demo_DBNames.txt");
    EXPECT_EQ(cai.sFastReport_Path, radacina + "/Date Demo/FastReport/");
    // The leading "Date " is taken off to get the short name, while a folder without it, such as
    // "Demo" below, keeps its name whole.
    EXPECT_EQ(cai.sNumeContainerDate(), "Demo");
    EXPECT_TRUE(QFile::exists(radacina + "/RaspunsEMail"));
    EXPECT_EQ(texte.size(), 1);

    // Without a root argument the process-wide root is used. Emptying it goes back to the folder
    // of the program.
    SetCaleRadacinaNV(radacina);
    EXPECT_EQ(DeterminaCaiNV("Demo").sDatePath, radacina + "/Demo/");
    EXPECT_EQ(DeterminaCaiNV("Demo").sNumeContainerDate(), "Demo");
    SetCaleRadacinaNV({});
    EXPECT_EQ(CaleRadacinaNV(), FolderProgram());

    // A folder that cannot be made does not stop the program.
    EXPECT_EQ(DeterminaCaiNV("Demo", radacina + "/fara").sRootPath, radacina + "/fara/");
    EXPECT_FALSE(QFile::exists(radacina + "/fara"));
}

TEST(FrazeInstalare, SetataApoiDinFisierAltfelEroare) {
    QTemporaryDir temporar;
    QFile fisier(temporar.filePath("Fraze.ini"));
    ASSERT_TRUE(fisier.open(QIODevice::WriteOnly));
    fisier.write("[Fraze]\r\nProbaA=din fisier\r\nProbaB=alta\r\nProbaGoala=\r\n");
    // Closing writes the buffered text to disk; it must come before the phrases are read.
    fisier.close();
    SetFisierFrazeInstalare(fisier.fileName());
    // ProbaB is in the file as well, so this shows that a phrase set in code wins over it.
    SetFrazaInstalare("ProbaB", "setata");
    EXPECT_EQ(FrazaInstalare("ProbaA"), "din fisier");
    EXPECT_EQ(FrazaInstalare("ProbaB"), "setata");
    // An empty phrase counts as missing. ProbaLipsa is asked for twice to prove that the second
    // request fails like the first.
    for (const char* nume : {"ProbaGoala", "ProbaLipsa", "ProbaLipsa"}) {
        try {
            FrazaInstalare(nume);
            // Reached only when no exception was thrown.
            ADD_FAILURE() << nume;
        } catch (const Exception& e) {
            EXPECT_EQ(e.Message(), QString("Lipsește fraza de instalare ") + nume);
        }
    }
    SetFisierFrazeInstalare({});
}

TEST(LegaturiProces, FaraLegaturiTextulRamane) {
    EXPECT_EQ(TraduceNumeCamp("Cod"), "Cod");
    // Without hooks these two must simply return.
    RaporteazaProgres("nimeni");
    AscundeProgres();
    LegaturiProces().TraduceNumeCamp = [](const QString& camp) { return camp + "!"; };
    EXPECT_EQ(TraduceNumeCamp("Cod"), "Cod!");
    // The hooks are independent: setting one leaves the reverse translation without a hook, and it
    // still returns its input.
    EXPECT_EQ(NumeCampDinTitlu("Cod"), "Cod");
    LegaturiProces() = {};
}

// A switch needs exactly one '/' or '-' in front and must match to the end, in either letter case.
TEST(LegaturiProces, ComutatorDinLiniaDeComanda) {
    struct {
        const char* Argument;
        bool Este;
    } cazuri[] = {{"/testheadless", true},
                  {"-TestHeadless", true},
                  {"TestHeadless", false},
                  {"--TestHeadless", false},
                  {"-TestHeadless2", false}};
    for (const auto& c : cazuri)
        EXPECT_EQ(AreComutator({"program", "x", c.Argument}, "TestHeadless"), c.Este) << c.Argument;
    EXPECT_FALSE(TestHeadless());
}

TEST(VersiuneProgram, TexteleVersiunii) {
    const TKSVersion inainte = VersiuneProgram();
    // The number is written out here, so raising the program version means changing this line too.
    EXPECT_EQ(VersiuneProgramText(), "17.1.89");
    // The fourth part is 0 and appears in neither text.
    SetVersiuneProgram({17, 1, 84, 0});
    EXPECT_EQ(VersiuneProgramText(), "17.1.84");
    EXPECT_EQ(VersiuneCompletaText(), "17.1.84");
    SetVersiuneProgram(inainte);
}
