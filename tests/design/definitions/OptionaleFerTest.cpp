// Optional hardware: catalogue, choices, several sashes.
#include "design/definitions/parts/OptionaleFer.h"
#include "KSComponents/data/KSClientDataSet.h"

#include <gtest/gtest.h>

// Checks how choices of optional hardware are resolved, loaded from a table, filtered and turned
// into text. The two small builders make groups and values that are tied together only by the
// group code, and Text() flattens a resolved result into one string, so a single comparison covers
// both the kept codes and the reported problems. The later tests follow the same data further:
// from dataset rows to a catalogue, from a catalogue and a key to the valid entries, and from
// several sashes to common choices and requests. Many inputs differ from the catalogue in letter
// case or spaces on purpose, because matching has to ignore them.
static TOptFerGrupa Grupa(const char* cod, bool multipla = false, bool obligatorie = false) {
    TOptFerGrupa g;
    g.Cod = cod;
    g.AlegereMultipla = multipla;
    g.Obligatorie = obligatorie;
    return g;
}
// The group is named by its code and not checked here, so a value may point to a group that is not
// in the list, as "Z" does with "Alta" below.
static TOptFerValoare Valoare(const char* cod, const char* grupa, bool implicit = false) {
    TOptFerValoare v;
    v.Cod = cod;
    v.CodGrupa = grupa;
    v.ImplicitBifat = implicit;
    return v;
}

// Gives the codes, then ": ", then one kind(code,group,cause) per problem. The separator stays
// when there are no problems, which is why some expected strings end in a space.
static std::string Text(const TAlegeriRezolvate& r) {
    // The problem kind is used as an index, so the order of these names must follow the numeric
    // values of the kinds. A new kind needs a name here, or the lookup reads past the end.
    static const char* tipuri[] = {"necunoscut", "preaMulte", "exclus", "necesar", "lipsa"};
    QStringList probleme;
    for (const TOptFerProblema& p : r.Probleme)
        probleme += QString("%1(%2,%3,%4)").arg(tipuri[p.Tip], p.Cod, p.Grupa, p.CodCauza);
    return (r.Coduri.join(' ') + ": " + probleme.join(' ')).toStdString();
}

TEST(OptionaleFer, AlegeriRezolvate) {
    // Colour: one of A, B (default), C. Cover: any of D, E. Lock: required, F by default. Sensor: required, G.
    const std::vector<TOptFerGrupa> grupe = {Grupa("Culoare"), Grupa("Capac", true), Grupa("Broasca", false, true),
                                             Grupa("Senzor", false, true)};
    std::vector<TOptFerValoare> valori = {
        Valoare("A", "Culoare"), Valoare("B", "Culoare", true), Valoare("C", "Culoare"), Valoare("D", "Capac"),
        Valoare("E", "Capac"),   Valoare("F", "Broasca", true), Valoare("G", "Senzor"),  Valoare("Z", "Alta")};
    // Kept codes come out in catalogue order, not in the order chosen. In "C|a|G" the first choice
    // C wins in the single choice group, and "a" is reported as A with C as the cause. In
    // "G|E|D|e|Culoare=A" the repeated "e" is dropped silently and the form group=code is
    // accepted. Z exists as a value, but its group is not in the list, so it counts as unknown
    // just like X.
    struct {
        const char *Alese, *Rezultat;
    } cazuri[] = {
        {"", "B F: lipsa(,Senzor,)"},
        {"G", "B F G: "},
        {"C|a|G", "C F G: preaMulte(A,Culoare,C)"},
        {"G|E|D|e|Culoare=A", "A D E F G: "},
        {"G|X|Z", "B F G: necunoscut(X,,) necunoscut(Z,,)"},
    };
    // Splitting an empty string on '|' gives a list with one empty entry, so the first case also
    // proves that an empty code is skipped without being called unknown.
    for (const auto& c : cazuri)
        EXPECT_EQ(Text(RezolvaAlegeriOptionaleFer(grupe, valori, QString(c.Alese).split('|'))), c.Rezultat) << c.Alese;

    // D shuts out the lock and colour A, needs E and a sensor; E needs C, which nobody has.
    valori[3].ExcludeGrupe = QStringList{"Broasca"};
    // Index 3 is D and index 4 is E. The changes below rely on those positions, so a value
    // inserted earlier in the list would move the rules to another value.
    valori[3].ExcludeCoduri = QStringList{"A"};
    // A is both needed and excluded by D, and "nimic" is no value at all. Neither gives a problem
    // in the results below; only E, which can be chosen, is reported as needed.
    valori[3].NecesitaCoduri = QStringList{"E", "A", "nimic"};
    valori[3].NecesitaGrupe = QStringList{"Senzor", "Broasca"};
    valori[4].NecesitaCoduri = QStringList{"C"};
    // The lock is a required group with a default, yet F is not filled in and nothing is reported
    // missing, because D excludes the whole group. The sensor is reported twice: once as needed by
    // D and once as a required group left empty.
    EXPECT_EQ(Text(RezolvaAlegeriOptionaleFer(grupe, valori, {"D"})),
              "B D: necesar(E,,D) necesar(,Senzor,D) lipsa(,Senzor,)");
    // A and F are thrown out although they come before D in the list, so exclusion does not depend
    // on the order of choosing. The default B does not step in for the removed A, which leaves the
    // colour empty.
    EXPECT_EQ(Text(RezolvaAlegeriOptionaleFer(grupe, valori, {"A", "F", "D", "E", "G"})),
              "D E G: exclus(A,Culoare,D) exclus(F,Broasca,D) necesar(C,,E)");
}

TEST(OptionaleFer, CatalogSiValabilitate) {
    TKSClientDataSet tabel;
    for (const char* camp : {"Cod", "CodGrupa", "Denumire", "AlegereMultipla", "VizibilLaCanat", "ExcludeCoduri", "FU",
                             "Deschidere", "SubSerie", "TipFerUsa", "ZoneOf"})
        tabel.FieldDefs().Add(camp, ftWideString, 100);
    tabel.FieldDefs().Add("Ordine", ftInteger);
    tabel.CreateDataSet();
    // Writes only the named fields, so the others stay null in the new row, and the loader must
    // take null as no restriction.
    const auto adauga = [&](int ordine, std::initializer_list<std::pair<const char*, const char*>> valori) {
        tabel.Append();
        tabel.FieldByName("Ordine").SetAsInteger(ordine);
        for (const auto& [camp, valoare] : valori) tabel.FieldByName(camp).SetAsString(valoare);
        tabel.Post();
    };
    // Rows are added in the order 3, 1, 2, 0 to show that the catalogue is sorted by Ordine. A row
    // with a CodGrupa becomes a value, one without it becomes a group.
    adauga(3, {{"Cod", "V2"}, {"CodGrupa", "G1"}, {"TipFerUsa", "Usa"}, {"ZoneOf", "BC"}});
    adauga(1, {{"Cod", "G2"}, {"VizibilLaCanat", "AI"}, {"FU", "Fereastra"}, {"SubSerie", "Eco\r\nPlus"}});
    adauga(2, {{"Cod", "V1"}, {"CodGrupa", "G1"}, {"ExcludeCoduri", " V2 \r\n\r\nV3"}});
    adauga(0, {{"Cod", "G1"}, {"AlegereMultipla", "X"}, {"Deschidere", "OBX"}});
    const TCatalogOptionaleFer catalog = IncarcaCatalogOptionaleFer(tabel);
    // G1 was the last row posted, so loading must leave the dataset on the record where it found
    // it.
    EXPECT_EQ(tabel.FieldByName("Cod").AsString(), "G1");
    ASSERT_EQ(catalog.Grupe.size(), 2u);
    EXPECT_TRUE(catalog.Grupe[0].Cod == "G1" && catalog.Grupe[0].AlegereMultipla);
    ASSERT_EQ(catalog.Valori.size(), 2u);
    EXPECT_EQ(catalog.Valori[0].Cod, "V1");
    // The field holds one code per line. Spaces around a code are trimmed and the blank line
    // between the two is dropped.
    EXPECT_EQ(catalog.Valori[0].ExcludeCoduri, (QStringList{"V2", "V3"}));

    const auto coduri = [](const auto& lista) {
        QStringList c;
        for (const auto& x : lista) c += x.Cod;
        return c.join(' ').toStdString();
    };
    // The key starts with only some fields set. FU matches in spite of its letter case, and "Plus"
    // is one of the two lines in the sub-series of G2.
    TCheieSetOptFer cheie;
    cheie.FU = "fereastra";
    cheie.DescStDrX = "OBX";
    cheie.SubSerie = "Plus";
    cheie.ZoneOfBaza = "CD";
    EXPECT_EQ(coduri(GrupeValabilePentruCheie(catalog.Grupe, cheie)), "G1 G2");
    // V2 also passes the zone test here: its "BC" and the key's "CD" share the letter C.
    EXPECT_EQ(coduri(ValoriValabilePentruCheie(catalog.Valori, cheie)), "V1 V2"); // the kind is not known
    cheie.TipCanat = tcSimplu;
    cheie.TipFerUsa = tfoFereastra;
    EXPECT_EQ(coduri(GrupeValabilePentruCheie(catalog.Grupe, cheie)), "G1");
    EXPECT_EQ(coduri(ValoriValabilePentruCheie(catalog.Valori, cheie)), "V1");
    cheie.TipFerUsa = tfoUsa;
    // The door kind now suits V2, but "A" shares no letter with "BC", so the zone alone keeps it
    // out.
    cheie.ZoneOfBaza = "A";
    EXPECT_EQ(coduri(ValoriValabilePentruCheie(catalog.Valori, cheie)), "V1");
    cheie.TipCanat = tcStulpInactiv;
    // G1 is excluded by name, in other letter case, while G2 falls because "Max" is neither "Eco"
    // nor "Plus".
    cheie.GrupeExcluseDinListaSeturi = "g1";
    cheie.SubSerie = "Max";
    EXPECT_EQ(coduri(GrupeValabilePentruCheie(catalog.Grupe, cheie)), "");
}

TEST(OptionaleFer, TextulAlegerilor) {
    std::vector<TOptFerGrupa> grupe = {Grupa("G1"), Grupa("G2")};
    std::vector<TOptFerValoare> valori = {Valoare("A", "G2"), Valoare("B", "G1"), Valoare("C", "G1")};
    valori[1].Denumire = " Nume B ";
    const QString text = TextAlegeriOptionaleFer({"B", "X", "A"}, valori);
    // One line per code, as group=code, in the order given. The unknown X is kept with an empty
    // group, so that nothing chosen is lost.
    EXPECT_EQ(text, "G1=B\r\n=X\r\nG2=A");
    EXPECT_TRUE(TextAlegeriAreCod(text, " b "));
    EXPECT_FALSE(TextAlegeriAreCod(text, "G1"));
    EXPECT_FALSE(TextAlegeriAreCod(text, ""));
    EXPECT_TRUE(TextAlegeriAreGrupa(text, "g2"));
    // The text does hold a line with an empty group, "=X", but an empty question must still find
    // nothing.
    EXPECT_FALSE(TextAlegeriAreGrupa(text, ""));

    const auto traduce = [](const QString& t) { return t + "*"; };
    // Names follow the order of the groups, so B from G1 comes before A from G2. The name is
    // trimmed before translation; A has no name and appears as its bare code, without the star. C
    // is left out because the text does not contain it.
    EXPECT_EQ(DenumiriOptionaleFerAlese(grupe, valori, {"a", "B", "C"}, traduce, text), (QStringList{"Nume B*", "A"}));
    grupe[0].VizibilLaCanat = {tcStulpActiv};
    // B goes because its group is now visible only at another kind of sash, and X because it has
    // no value. A stays, since an empty visibility list restricts nothing.
    EXPECT_EQ(FiltreazaValoriPentruTipCanat(grupe, valori, {"A", "B", "X"}, tcSimplu), QStringList{"A"});
}

TEST(OptionaleFer, MaiMulteCercevele) {
    const std::vector<TOptFerValoare> valori = {Valoare("A", "G1"), Valoare("B", "G1"), Valoare("C", "G2", true),
                                                Valoare("D", "G2"), Valoare("E", "G3")};
    const QStringList toate = {"G1", "G2", "G3"};
    // A and B are chosen on both sashes. E counts as common although only the first sash has it,
    // because the second does not offer G3 at all. C does not, since the second sash offers G2 and
    // has no C.
    EXPECT_EQ(AlegeriComuneCercevele(valori, {{toate, {"b", "A", "C", "E"}}, {{"G1", "G2"}, {"A", "B"}}}),
              (QStringList{"A", "B", "E"}));
    EXPECT_EQ(GrupeCuAlegeriDiferite(valori, {{toate, {"C"}}, {toate, {}}}),
              QStringList()); // the default counts as none
    EXPECT_EQ(GrupeCuAlegeriDiferite(valori, {{toate, {"D", "E"}}, {toate, {}}}), (QStringList{"G2", "G3"}));

    const std::vector<TOptFerGrupa> grupe = {Grupa("G1", true), Grupa("G2"), Grupa("G3")};
    // "vechi" matches no value. It must survive requests for other groups, so the expected lists
    // below keep it.
    const QStringList curente = {"E", "D", "vechi", "B"};
    // Applies a single request and returns either the new list or the first error as its number
    // and code. On an error it also checks that the current choices came back unchanged.
    const auto aplica = [&](const char* grupa, const QStringList& coduri) {
        const TCereriAplicate r = AplicaCereriPeAlegeri(grupe, valori, curente, {{grupa, coduri}});
        if (!r.Erori.empty()) {
            EXPECT_EQ(r.Coduri, curente);
            return QString("eroare %1 %2").arg(r.Erori[0].Tip).arg(r.Erori[0].Cod).toStdString();
        }
        return r.Coduri.join(' ').toStdString();
    };
    EXPECT_EQ(aplica("g2", {"d"}), "E D vechi B"); // the very same list
    // In a single choice group the old code D is removed and C goes to the end of the list, not
    // into D's place.
    EXPECT_EQ(aplica("G2", {"C"}), "E vechi B C");
    // B was already chosen and keeps its place; only the new A is appended.
    EXPECT_EQ(aplica("G1", {"A", "B"}), "E D vechi B A");
    // An empty request clears the group and is not an error.
    EXPECT_EQ(aplica("G1", {}), "E D vechi");
    // The kinds in order: 0 for an unknown group, 1 for an unknown code, 2 for a code of another
    // group, 3 for a second code in a single choice group.
    EXPECT_EQ(aplica("G9", {"A"}), "eroare 0 ");
    EXPECT_EQ(aplica("G1", {"X"}), "eroare 1 X");
    EXPECT_EQ(aplica("G1", {"C"}), "eroare 2 C");
    EXPECT_EQ(aplica("G2", {"C", "D"}), "eroare 3 D");
}

TEST(OptionaleFer, ButoaneDeSchimbare) {
    std::vector<TOptFerGrupa> grupe = {Grupa("G1"), Grupa("G2"), Grupa("G3")};
    grupe[0].ButonSchimbare = "Maner";
    grupe[1].ButonSchimbare = "Maner";
    grupe[1].AplicaLaCanatInactiv = true;
    EXPECT_EQ(GrupeCuButonSchimbare(grupe, " maner", false), (QStringList{"G1", "G2"}));
    // The last argument narrows the list to groups that apply to the inactive sash, which leaves
    // only G2.
    EXPECT_EQ(GrupeCuButonSchimbare(grupe, "Maner", true), QStringList{"G2"});
    // G3 has an empty button name too, but an empty name must not select it; such groups come from
    // the function checked next.
    EXPECT_EQ(GrupeCuButonSchimbare(grupe, "", false), QStringList());
    EXPECT_EQ(CoduriGrupeFaraButonSchimbare(grupe), QStringList{"G3"});
}
