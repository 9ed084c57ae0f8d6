// Columns, indexes and upgrade steps of every production table. A column's type in a created table can differ from the
// one that an upgrade adds; readers take flags and texts as texts and don't depend on it.
#include "production/exporter/TabeleNVTalvik.h"

#include "design/definitions/orders/ScripturiTabele.h"
#include "platform/base/Exception.h"

using namespace Coloana;

namespace {
using T = TNVTalvikTableNames;

// ---- What the element tables share

// Per post: who read the element ("NO": nobody), the second user, when, at which station. Reads and cancels of
// workstations and handhelds write them (production/clientcore), and the console where it marks a whole order.
TColoane ColoanePosturi(int n) {
    // The result holds 4 * n columns, grouped by kind and not by post: for n = 2 the names run
    // Post1, Post2, Post1Secundar, Post2Secundar, Post1Data, Post2Data, Post1Statie, Post2Statie.
    // With n = 0 no loop runs and the list is empty. Code that reads these columns has to find
    // them by name, since every position after the first group moves with n.
    TColoane coloane;
    for (int i = 1; i <= n; ++i) coloane.push_back({u"Post%1"_s.arg(i), Text(20), true});
    for (int i = 1; i <= n; ++i) coloane.push_back({u"Post%1Secundar"_s.arg(i), Text(20), true});
    for (int i = 1; i <= n; ++i) coloane.push_back({u"Post%1Data"_s.arg(i), DataOra()});
    for (int i = 1; i <= n; ++i) coloane.push_back({u"Post%1Statie"_s.arg(i), Text(20)});
    return coloane;
}

// Gives each post two indexes and relies on the columns of ColoanePosturi, so both have to be
// called with the same n; a larger n here would index columns that the table does not have. arg()
// replaces every %1 of the pattern at once: for post 3 the first index is Post3 on "Post3,
// Post3Data, Post3Secundar".
void AdaugaIndecsiPosturi(TDefinitieTabel& def, int n) {
    for (int i = 1; i <= n; ++i) {
        const QString post = u"Post%1"_s.arg(i);
        // With the date in it, counting one user's month after each scan does not walk everybody's.
        def.Indecsi.push_back({post, u"%1, %1Data, %1Secundar"_s.arg(post)});
        // The same three columns with the date in front serve questions about a period over all
        // users, which the index above cannot narrow down because it starts with the user.
        def.Indecsi.push_back({post + u"Data"_s, u"%1Data, %1, %1Secundar"_s.arg(post)});
    }
}

// Brings an older table to the columns of ColoanePosturi, one step per kind. The lambda makes the
// name list for a step: with n = 3 and the suffix "Data" it returns
// "Post1Data;Post2Data;Post3Data". The steps are appended to def.Pasi, so a caller that also
// assigns Pasi with = has to do that first, or these steps are lost.
void AdaugaPasiPosturi(TDefinitieTabel& def, int n) {
    const auto nume = [n](const char* sufix) {
        QStringList lista;
        for (int i = 1; i <= n; ++i) lista << u"Post%1"_s.arg(i) + QLatin1String(sufix);
        return lista.join(';');
    };
    // "NO" goes with the two user columns, here and in the Secundar step below, because it is the
    // text that stands for nobody having read the element. The date and station steps pass no such
    // value.
    TPasActualizare post = Pas::AdaugaFiecare(nume(""), Text(20), "NO");
    post.Progres = u"Post..."_s;
    def.Pasi.push_back(post);
    def.Pasi.push_back(Pas::AdaugaFiecare(nume("Data"), DataOra()));
    def.Pasi.push_back(Pas::AdaugaFiecare(nume("Statie"), Text(20)));
    def.Pasi.push_back(Pas::AdaugaFiecare(nume("Secundar"), Text(20), "NO"));
}

// A table created with the posts has this index on three columns; it stays as it is.
void AdaugaPasiIndecsiPosturi(TDefinitieTabel& def, int n) {
    // One index per post, with the column's name as the index name: for post 2 it is Post2Data on
    // Post2Data. The tables that use it call it after AdaugaPasiPosturi, because in an old table
    // the indexed column can come from those very steps. A changed index name here would no longer
    // meet the one that AdaugaIndecsiPosturi gives, and a table created with the posts would get a
    // second index on the date.
    for (int i = 1; i <= n; ++i) {
        const QString nume = u"Post%1Data"_s.arg(i);
        TPasActualizare pas = Pas::Indexeaza({nume, nume});
        pas.Progres = nume + u" (index)"_s;
        def.Pasi.push_back(pas);
    }
}

// Used twice by each table that tracks a location: added to the columns of a created table, and
// turned into upgrade steps by PasiAdauga. A column added to this list therefore reaches new and
// old tables alike, without a step written by hand.
const TColoane ColoaneLocatie = {{u"DataLocatie"_s, DataOra()},
                                 {u"Locatie_user"_s, Text(20)},
                                 {u"Locatie"_s, Text(20)},
                                 {u"LocatiiTrecute"_s, Text(10000)}};
// This group is never passed to PasiAdauga. Ferestre, Accesorii and Termopane each write the steps
// for these columns themselves, because three of the four are added together with an index. A new
// column here needs its own step in all three, or only newly created tables would have it.
const TColoane ColoaneLivrare = {{u"Pachet"_s, Text(20)},
                                 {u"PachetData"_s, DataOra()},
                                 {u"DataLivrare"_s, DataOra()},
                                 {u"NrDispLivrare"_s, Intreg()}};
// Shared by creation and upgrade in the same way as ColoaneLocatie, so the two cannot drift apart.
const TColoane ColoaneDefect = {{u"Defect_user"_s, Text(20)},     {u"Defect_user_cancel"_s, Text(20)},
                                {u"Defect_user_ok"_s, Text(20)},  {u"Defect_data"_s, DataOra()},
                                {u"Defect_data_ok"_s, DataOra()}, {u"Defect_info"_s, Text(5000)},
                                {u"Defect_statie"_s, Text(20)}};

// The steps that add such columns to an older table.
std::vector<TPasActualizare> PasiAdauga(const TColoane& coloane) {
    // Makes one step per column, in list order, from the name and the type alone. The third value
    // of a column is not carried over, so a column that sets it needs a step written by hand, as
    // the tables do with AdaugaNotNull. The location and defect lists set it nowhere.
    std::vector<TPasActualizare> pasi;
    for (const TColoana& c : coloane) pasi.push_back(Pas::Adauga(c.Nume, c.Tip));
    return pasi;
}

// Texts and pictures of 10 MB.
TTipColoana Document() { return Blob(10485760); }

// ---- Element tables of a year and their week tables

TDefinitieTabel Ferestre(const TContextTabele& c) {
    // The table functions share one pattern: Coloane and Indecsi describe a table made from
    // nothing, Pasi the way from an older table to the same shape. A new column belongs in both
    // Coloane and Pasi. Each list is first assigned with = and then extended with += or by a
    // helper, so a line moved above the assignment has its entries overwritten.
    TDefinitieTabel d;
    d.Coloane = {{u"IDUnicOferta"_s, Literal("VARCHAR(20)"), true},
                 {u"CodUnicElement"_s, Intreg(), true},
                 {u"PrimulCodUnicElement"_s, Intreg()},
                 {u"NrFer"_s, Intreg(), true},
                 {u"NrBucataFereastra"_s, Intreg(), true},
                 {u"NrBucatiTotal"_s, Intreg(), true},
                 {u"Data"_s, DataOra()},
                 {u"NrFisiereCNC"_s, Literal("VARCHAR(255)"), true},
                 {u"CodUnicComanda"_s, Intreg(), true},
                 {u"CodCicluProd"_s, Intreg(), true},
                 {u"CodUnicOferta"_s, Intreg()},
                 {u"NumeFisier"_s, Text(200)},
                 {u"Denumire"_s, Text(100), true},
                 {u"SerieProfile"_s, Text(30), true},
                 {u"Culoare"_s, Text(50), true},
                 {u"Tip"_s, Ingust(10), true},
                 {u"FormaNereg"_s, Ingust(1), true},
                 {u"TaraLivrare"_s, Text(20)},
                 {u"Amplasare"_s, Text(30)},
                 {u"Feronerie"_s, Text(30)},
                 {u"GreutateKg"_s, Real()},
                 {u"GreutateKgCuTermopan"_s, Real()},
                 {u"SuprafataMP"_s, Real()},
                 {u"AreFeroCuBroasca"_s, Intreg()},
                 {u"AreMontanti"_s, Intreg()},
                 {u"RastelLivrare"_s, Intreg()},
                 {u"WndCode"_s, Text(20)},
                 {u"ExportKemraSarnix"_s, Intreg()}};
    d.Coloane += ColoaneLocatie;
    d.Coloane += ColoaneLivrare;
    d.Coloane += ColoaneDefect;
    d.Coloane.push_back({u"NumeFisFerestre2"_s, Literal("VARCHAR(20)"), true});
    // The count comes from the context, and the same value has to go to the columns, the indexes
    // and the steps of this table. With 20 posts this adds 80 columns, and everything pushed after
    // it shifts accordingly.
    d.Coloane += ColoanePosturi(c.NrMaxPosturi);
    // Only a question with a positive length gets a column: number 3 with length 50 gives Raspuns3
    // as Text(50), while length 0 gives none. The numbers have to differ within the list, because
    // two equal ones would name the same column twice in one table.
    for (const auto& q : c.Intrebari)
        if (q.Lungime > 0) d.Coloane.push_back({u"Raspuns%1"_s.arg(q.Numar), Text(q.Lungime)});
    d.Coloane.push_back({u"Info1"_s, Text(50)});

    // The first index also serves a search by IDUnicOferta alone, since that is its leading
    // column. IDUnicOferta2 starts the same way but goes on with the window number and the piece,
    // for searches that don't know CodUnicElement.
    d.Indecsi = {{u"IDUnicOferta"_s, u"IDUnicOferta, CodUnicElement"_s},
                 {u"IDUnicOferta2"_s, u"IDUnicOferta, NrFer, NrBucataFereastra"_s},
                 {u"CodUnicOferta"_s, u"CodUnicOferta, CodUnicElement"_s},
                 {u"CodCicluProd"_s, u"CodCicluProd"_s},
                 {u"Data"_s, u"Data"_s},
                 {u"DataLivrare"_s, u"DataLivrare"_s},
                 {u"Pachet"_s, u"Pachet"_s},
                 {u"NrDispLivrare"_s, u"NrDispLivrare"_s},
                 {u"CodUnicComanda"_s, u"CodUnicComanda"_s}};
    AdaugaIndecsiPosturi(d, c.NrMaxPosturi);

    // Culoare has two steps on purpose: the first is for a table without the column, the second
    // brings one that is already there to 50 characters. Their order matters, because the change
    // needs a column to work on. The last value of AdaugaNotNull is there for the rows already
    // stored, which have nothing of their own for the new column.
    d.Pasi = {Pas::AdaugaNotNull("CodCicluProd", Intreg(), "0"),
              Pas::AdaugaNotNull("Denumire", Text(100), ""),
              Pas::AdaugaNotNull("SerieProfile", Text(30), ""),
              Pas::AdaugaNotNull("Culoare", Text(50), ""),
              Pas::Schimba("Culoare", Text(50)),
              Pas::AdaugaNotNull("Tip", Ingust(10), ""),
              Pas::AdaugaNotNull("FormaNereg", IngustFix(1), ""),
              Pas::Adauga("TaraLivrare", Text(20)),
              Pas::Adauga("Amplasare", Text(30)),
              Pas::Adauga("Feronerie", Text(30)),
              Pas::Adauga("GreutateKg", Real()),
              Pas::Adauga("GreutateKgCuTermopan", Real()),
              Pas::Adauga("SuprafataMP", Real()),
              Pas::Adauga("AreFeroCuBroasca", Intreg()),
              Pas::Adauga("AreMontanti", Intreg()),
              Pas::Adauga("RastelLivrare", Intreg()),
              Pas::Adauga("WndCode", Text(20)),
              Pas::Adauga("ExportKemraSarnix", Intreg()),
              Pas::AdaugaCuIndex("DataLivrare", DataOra())};
    d.Pasi += PasiAdauga(ColoaneLocatie);
    d.Pasi +=
        {Pas::AdaugaCuIndex("Pachet", Text(20)),        Pas::Adauga("PachetData", DataOra()),
         Pas::AdaugaCuIndex("NrDispLivrare", Intreg()), Pas::AdaugaNotNull("CodUnicOferta", Intreg(), "0"),
         Pas::Adauga("NumeFisier", Text(200)),          Pas::AdaugaNotNull("PrimulCodUnicElement", Intreg(), "0")};
    d.Pasi += PasiAdauga(ColoaneDefect);
    AdaugaPasiPosturi(d, c.NrMaxPosturi);
    // A created table has VARCHAR(255) here; this step brings the column of an older one to the
    // same length.
    d.Pasi.push_back(Pas::Schimba("NrFisiereCNC", Text(255)));
    // The upgrade side of the answer columns. It has to leave out the same questions as the column
    // list above, or an upgraded table would get an answer column that a created one does not
    // have.
    for (const auto& q : c.Intrebari) {
        if (q.Lungime <= 0) continue;
        const QByteArray nume = "Raspuns" + QByteArray::number(q.Numar);
        // Two steps per question, because the questions and their lengths are data and can change
        // after the table was made. If question 3 goes from 50 to 100, Raspuns3 exists already and
        // only the second step has an effect. If it goes down to 20 while an answer of 40
        // characters is stored, the server can refuse the change, and the upgrade must go on all
        // the same.
        TPasActualizare adauga = Pas::Adauga(nume.constData(), Text(q.Lungime));
        adauga.Progres = QString::fromLatin1(nume);
        TPasActualizare schimba = Pas::Schimba(nume.constData(), Text(q.Lungime));
        schimba.IgnoraEroarea = true; // longer answers stored already
        d.Pasi += {adauga, schimba};
    }
    // The index steps stand at the end, when the steps before them have added the columns they
    // need. IDUnicOferta2 and CodUnicComanda repeat the names and the columns of the created
    // table's indexes, so both ways lead to the same indexes; a change to one has to be made to
    // the other.
    AdaugaPasiIndecsiPosturi(d, c.NrMaxPosturi);
    d.Pasi += {Pas::Indexeaza({u"IDUnicOferta2"_s, u"IDUnicOferta, NrFer, NrBucataFereastra"_s}),
               Pas::Indexeaza({u"CodUnicComanda"_s, u"CodUnicComanda"_s})};
    return d;
}

// Holds the bulky texts and documents of an element apart from its row in Ferestre; both carry
// IDUnicOferta and CodUnicElement, and the index here is on that pair. The context is not used,
// because neither posts nor questions shape this table, but the parameter has to stay: the table
// list stores all these functions with one signature.
TDefinitieTabel Ferestre2(const TContextTabele&) {
    TDefinitieTabel d;
    d.Coloane = {{u"IDUnicOferta"_s, Literal("VARCHAR(20)"), true},
                 {u"CodUnicElement"_s, Intreg(), true},
                 {u"Img1"_s, Document()}};
    d.Coloane += ColoaneNumerotate(u"Text"_s, 1, 20, Text(6000));
    d.Coloane += ColoaneNumerotate(u"Doc"_s, 1, 20, Document());
    d.Indecsi = {{u"IDUnicOferta"_s, u"IDUnicOferta, CodUnicElement"_s}};
    // Builds "Text1;Text2;...;Text20" and hands all the names to a single step. The limit of 20 is
    // the same as in the Text columns above and has to be changed together with it.
    QStringList texte;
    for (int i = 1; i <= 20; ++i) texte << u"Text%1"_s.arg(i);
    d.Pasi = {Pas::Adauga(texte.join(';').toLatin1().constData(), Text(6000))};
    return d;
}

// One element can have several frames, so NrRama follows the element in both offer indexes. The
// table has the location, defect and post columns but not those of ColoaneLivrare: package and
// delivery are kept for the whole element and not for a frame.
TDefinitieTabel Rame(const TContextTabele& c) {
    TDefinitieTabel d;
    d.Coloane = {{u"IDUnicOferta"_s, Literal("VARCHAR(20)"), true},
                 {u"CodUnicElement"_s, Intreg(), true},
                 {u"PrimulCodUnicElement"_s, Intreg()},
                 {u"NrRama"_s, Intreg(), true},
                 {u"NrFer"_s, Intreg(), true},
                 {u"NrBucataFereastra"_s, Intreg(), true},
                 {u"NrBucatiTotal"_s, Intreg(), true},
                 {u"TipDeschidere"_s, Text(5), true},
                 {u"Data"_s, DataOra()},
                 {u"NrFisiereCNC"_s, Intreg(), true}, // a number here, unlike the text of the other element tables
                 {u"CodUnicComanda"_s, Intreg(), true},
                 {u"CodCicluProd"_s, Intreg(), true},
                 {u"CodUnicOferta"_s, Intreg()},
                 {u"NumeFisier"_s, Text(200)},
                 {u"Denumire"_s, Text(100), true}};
    d.Coloane += ColoaneLocatie;
    d.Coloane += ColoaneDefect;
    d.Coloane += ColoanePosturi(c.NrMaxPosturi);
    d.Coloane.push_back({u"Info1"_s, Text(50)});

    d.Indecsi = {{u"IDUnicOferta"_s, u"IDUnicOferta, CodUnicElement, NrRama"_s},
                 {u"CodUnicOferta"_s, u"CodUnicOferta, CodUnicElement, NrRama"_s},
                 {u"NrFisiereCNC"_s, u"NrFisiereCNC"_s},
                 {u"CodCicluProd"_s, u"CodCicluProd"_s},
                 {u"Data"_s, u"Data"_s},
                 {u"CodUnicComanda"_s, u"CodUnicComanda"_s}};
    AdaugaIndecsiPosturi(d, c.NrMaxPosturi);

    // The helper can come first here because Pasi is still empty and is only extended below.
    // Turning the next += into = would drop the post steps.
    AdaugaPasiPosturi(d, c.NrMaxPosturi);
    d.Pasi += {Pas::AdaugaNotNull("CodUnicOferta", Intreg(), "0"), Pas::Adauga("NumeFisier", Text(200)),
               Pas::AdaugaNotNull("PrimulCodUnicElement", Intreg(), "0")};
    d.Pasi += PasiAdauga(ColoaneLocatie);
    d.Pasi.push_back(Pas::AdaugaNotNull("TipDeschidere", Text(5), ""));
    d.Pasi += PasiAdauga(ColoaneDefect);
    // NrFisiereCNC is a search key in this table, so an older one gets the index too, under the
    // same name as in a created table.
    d.Pasi.push_back(Pas::Indexeaza({u"NrFisiereCNC"_s, u"NrFisiereCNC"_s}));
    return d;
}

// Like Ferestre, it has all three shared groups, location, delivery and defect, besides the posts,
// so an accessory is located, packed and delivered on its own. Extra here is
// CodUnicElementFereastra, a second element code beside the row's own CodUnicElement.
TDefinitieTabel Accesorii(const TContextTabele& c) {
    TDefinitieTabel d;
    d.Coloane = {{u"IDUnicOferta"_s, Literal("VARCHAR(20)"), true},
                 {u"CodUnicElement"_s, Intreg(), true},
                 {u"PrimulCodUnicElement"_s, Intreg()},
                 {u"CodUnicElementFereastra"_s, Intreg()},
                 {u"NrBucata"_s, Intreg(), true},
                 {u"NrBucatiTotal"_s, Intreg(), true},
                 {u"Data"_s, DataOra()},
                 {u"NrFisiereCNC"_s, Literal("VARCHAR(30)"), true},
                 {u"CodUnicComanda"_s, Intreg(), true},
                 {u"CodCicluProd"_s, Intreg(), true},
                 {u"CodUnicOferta"_s, Intreg()},
                 {u"NumeFisier"_s, Text(200)},
                 {u"Denumire"_s, Text(100), true},
                 {u"Obs"_s, Text(100)},
                 {u"Grupa"_s, Text(100)},
                 {u"LivrarePeFer"_s, Literal("VARCHAR(1)")},
                 {u"GreutateKg"_s, Real()}};
    d.Coloane += ColoaneLocatie;
    d.Coloane += ColoaneLivrare;
    d.Coloane += ColoaneDefect;
    d.Coloane.push_back({u"NumeFisAccesorii2"_s, Literal("VARCHAR(20)")});
    d.Coloane += ColoanePosturi(c.NrMaxPosturi);
    d.Coloane.push_back({u"Info1"_s, Text(50)});

    d.Indecsi = {{u"IDUnicOferta"_s, u"IDUnicOferta, CodUnicElement"_s},
                 {u"CodUnicOferta"_s, u"CodUnicOferta, CodUnicElement"_s},
                 {u"CodUnicComanda"_s, u"CodUnicComanda"_s},
                 {u"CodCicluProd"_s, u"CodCicluProd"_s},
                 {u"Data"_s, u"Data"_s},
                 {u"DataLivrare"_s, u"DataLivrare"_s},
                 {u"Pachet"_s, u"Pachet"_s},
                 {u"NrDispLivrare"_s, u"NrDispLivrare"_s}};
    AdaugaIndecsiPosturi(d, c.NrMaxPosturi);

    // DataLivrare, Pachet and NrDispLivrare are added together with their indexes, as the created
    // table has an index on each of them. PachetData has none there, so a plain step is enough for
    // it.
    d.Pasi = {Pas::AdaugaCuIndex("DataLivrare", DataOra())};
    d.Pasi += PasiAdauga(ColoaneLocatie);
    d.Pasi += {Pas::AdaugaCuIndex("Pachet", Text(20)),
               Pas::Adauga("PachetData", DataOra()),
               Pas::AdaugaCuIndex("NrDispLivrare", Intreg()),
               Pas::AdaugaNotNull("CodUnicOferta", Intreg(), "0"),
               Pas::Adauga("NumeFisier", Text(200)),
               Pas::AdaugaNotNull("PrimulCodUnicElement", Intreg(), "0"),
               Pas::Adauga("CodUnicElementFereastra", Intreg()),
               Pas::AdaugaSiUmple("LivrarePeFer", IngustFix(1)),
               Pas::Adauga("NumeFisAccesorii2", IngustFix(20)),
               Pas::Adauga("GreutateKg", Real())};
    d.Pasi += PasiAdauga(ColoaneDefect);
    d.Pasi += {Pas::Adauga("Grupa", Text(100)), Pas::Adauga("Obs", Text(100))};
    AdaugaPasiPosturi(d, c.NrMaxPosturi);
    AdaugaPasiIndecsiPosturi(d, c.NrMaxPosturi);
    d.Pasi.push_back(Pas::Indexeaza({u"CodCicluProd"_s, u"CodCicluProd"_s}));
    return d;
}

// The counterpart of Ferestre2 with 10 texts and 10 documents instead of 20. It has no steps, and
// its entry in TabeleNVTalvik has no upgrade mode. A column added here later would need three
// things for existing tables: a step, a mode in that entry and a place in OrdineActualizare.
TDefinitieTabel Accesorii2(const TContextTabele&) {
    TDefinitieTabel d;
    d.Coloane = {{u"IDUnicOferta"_s, Literal("VARCHAR(20)"), true},
                 {u"CodUnicElement"_s, Intreg(), true},
                 {u"Img1"_s, Document()}};
    d.Coloane += ColoaneNumerotate(u"Text"_s, 1, 10, Text(6000));
    d.Coloane += ColoaneNumerotate(u"Doc"_s, 1, 10, Document());
    d.Indecsi = {{u"IDUnicOferta"_s, u"IDUnicOferta, CodUnicElement"_s}};
    return d;
}

// The only element table with both a bar code and the delivery columns. CodBare has an index of
// its own for the scan; the offer indexes serve the search from the order's side.
TDefinitieTabel Termopane(const TContextTabele& c) {
    TDefinitieTabel d;
    d.Coloane = {{u"CodBare"_s, Literal("VARCHAR(15)"), true},
                 {u"IDUnicOferta"_s, Literal("VARCHAR(20)"), true},
                 {u"CodUnicElement"_s, Intreg(), true},
                 {u"PrimulCodUnicElement"_s, Intreg()},
                 {u"NrTermopan"_s, Intreg(), true},
                 {u"Data"_s, DataOra()},
                 {u"NrFisiereCNC"_s, Literal("VARCHAR(30)"), true},
                 {u"CodUnicComanda"_s, Intreg(), true},
                 {u"CodCicluProd"_s, Intreg(), true},
                 {u"CodUnicOferta"_s, Intreg()},
                 {u"NumeFisier"_s, Text(200)},
                 {u"Denumire"_s, Text(100), true}};
    // The upgrade step below spells out the names Categorie1 to Categorie6, so a seventh category
    // has to be added in both places.
    d.Coloane += ColoaneNumerotate(u"Categorie"_s, 1, 6, Text(30));
    d.Coloane.push_back({u"LivrarePeFer"_s, Literal("VARCHAR(1)")});
    d.Coloane += ColoaneLocatie;
    d.Coloane += ColoaneLivrare;
    d.Coloane += ColoaneDefect;
    d.Coloane += ColoanePosturi(c.NrMaxPosturi);
    d.Coloane.push_back({u"Info1"_s, Text(50)});

    d.Indecsi = {{u"CodBare"_s, u"CodBare"_s},
                 {u"CodUnicComanda"_s, u"CodUnicComanda"_s},
                 {u"CodCicluProd"_s, u"CodCicluProd"_s},
                 {u"Data"_s, u"Data"_s},
                 {u"DataLivrare"_s, u"DataLivrare"_s},
                 {u"Pachet"_s, u"Pachet"_s},
                 {u"NrDispLivrare"_s, u"NrDispLivrare"_s},
                 {u"IDUnicOferta"_s, u"IDUnicOferta, CodUnicElement"_s},
                 {u"CodUnicOferta"_s, u"CodUnicOferta, CodUnicElement"_s}};
    AdaugaIndecsiPosturi(d, c.NrMaxPosturi);

    d.Pasi = {Pas::AdaugaNotNull("CodUnicOferta", Intreg(), "0"), Pas::Adauga("NumeFisier", Text(200)),
              Pas::AdaugaNotNull("PrimulCodUnicElement", Intreg(), "0")};
    d.Pasi += PasiAdauga(ColoaneDefect);
    d.Pasi += {Pas::AdaugaFiecare(u"Categorie1;Categorie2;Categorie3;Categorie4;Categorie5;Categorie6"_s, Text(30)),
               Pas::AdaugaSiUmple("LivrarePeFer", IngustFix(1)), Pas::Schimba("CodBare", Ingust(15), true)};
    d.Pasi += PasiAdauga(ColoaneLocatie); // a read at a workstation that has a location writes it
    d.Pasi += {Pas::AdaugaCuIndex("Pachet", Text(20)), Pas::Adauga("PachetData", DataOra()),
               Pas::AdaugaCuIndex("DataLivrare", DataOra()), Pas::AdaugaCuIndex("NrDispLivrare", Intreg())};
    AdaugaPasiPosturi(d, c.NrMaxPosturi);
    // Only IDUnicOferta gets an index step of its own here; the indexes on Pachet, DataLivrare and
    // NrDispLivrare come with the steps that add their columns.
    d.Pasi.push_back(Pas::Indexeaza({u"IDUnicOferta"_s, u"IDUnicOferta, CodUnicElement"_s}));
    return d;
}

// Ties an element of an offer to the bar codes of its profiles. It has no post, location or defect
// columns; that state is in ProfileUnice. The index on CodBare leads from a code to the element,
// the one on IDUnicOferta from the element to its codes.
TDefinitieTabel Profile(const TContextTabele&) {
    TDefinitieTabel d;
    d.Coloane = {{u"IDUnicOferta"_s, Literal("VARCHAR(20)"), true},
                 {u"CodUnicElement"_s, Intreg(), true},
                 {u"NrUnicProfil"_s, Intreg(), true},
                 {u"NrRama"_s, Intreg()},
                 {u"IDUnicProfil"_s, Intreg()},
                 {u"NrFisierCNC"_s, Intreg(), true},
                 {u"NrOpti"_s, Intreg()},
                 {u"CodBare"_s, Literal("VARCHAR(15)"), true},
                 {u"NumeFisProfile2"_s, Literal("VARCHAR(16)"), true}};
    d.Indecsi = {{u"CodBare"_s, u"CodBare"_s},
                 {u"NrFisierCNC"_s, u"NrFisierCNC"_s},
                 {u"IDUnicOferta"_s, u"IDUnicOferta, CodUnicElement"_s}};
    // The last step matches the third index of a created table in name and columns. The three
    // integer columns before it are added without an index, as a created table has none on them
    // either.
    d.Pasi = {Pas::Schimba("CodBare", Ingust(15), true), Pas::Adauga("IDUnicProfil", Intreg()),
              Pas::Adauga("NrRama", Intreg()), Pas::Adauga("NrOpti", Intreg()),
              Pas::Indexeaza({u"IDUnicOferta"_s, u"IDUnicOferta, CodUnicElement"_s})};
    return d;
}

// Texts, pictures and documents of a profile, found by bar code alone: no offer or element is
// stored here. A reader who starts from an offer has to get the code from Profile or ProfileUnice
// first.
TDefinitieTabel Profile2(const TContextTabele&) {
    TDefinitieTabel d;
    d.Coloane = {{u"CodBare"_s, Literal("VARCHAR(15)"), true}};
    d.Coloane += ColoaneNumerotate(u"Text"_s, 1, 20, Text(6000));
    d.Coloane += ColoaneNumerotate(u"Img"_s, 1, 10, Document());
    d.Coloane += ColoaneNumerotate(u"Tab"_s, 1, 10, Document());
    d.Coloane += ColoaneNumerotate(u"Doc"_s, 1, 5, Document());
    d.Indecsi = {{u"CodBare"_s, u"CodBare"_s}};
    // The documents came after the texts and pictures, so only they have a step that adds them.
    // The five names are written out and have to follow the count given to ColoaneNumerotate
    // above.
    d.Pasi = {Pas::Schimba("CodBare", Ingust(15), true), Pas::Adauga("Doc1;Doc2;Doc3;Doc4;Doc5", Document())};
    return d;
}

// Here a single profile is tracked like a window or a frame, with its own posts, location and
// defects. IDUnicProfil closes both offer indexes, because one element has many profiles and the
// first two columns alone do not tell them apart.
TDefinitieTabel ProfileUnice(const TContextTabele& c) {
    TDefinitieTabel d;
    d.Coloane = {{u"CodBare"_s, Literal("VARCHAR(15)")},
                 {u"NrFisierCNC"_s, Intreg()},
                 {u"CodUnicComanda"_s, Intreg()},
                 {u"CodCicluProd"_s, Intreg()},
                 {u"NrUnicProfil"_s, Intreg()},
                 {u"Data"_s, DataOra()},
                 {u"CodUnicOferta"_s, Intreg(), true},
                 {u"NumeFisier"_s, Text(200)},
                 {u"PrimulCodUnicElement"_s, Intreg(), true},
                 {u"CodUnicElementFereastra"_s, Intreg()},
                 {u"IDUnicOferta"_s, Literal("VARCHAR(20)"), true},
                 {u"CodUnicElement"_s, Intreg(), true},
                 {u"IDUnicProfil"_s, Intreg(), true},
                 {u"NrRama"_s, Intreg()},
                 {u"Cod"_s, Text(50), true},
                 {u"CodCuloare"_s, Text(20), true},
                 {u"Culoare"_s, Text(200), true},
                 {u"Denumire"_s, Text(100), true},
                 {u"Lungime"_s, Real()},
                 {u"Unghi1"_s, Zecimal(7)},
                 {u"Unghi2"_s, Zecimal(7)}};
    d.Coloane += ColoaneLocatie;
    d.Coloane += ColoaneDefect;
    d.Coloane += ColoanePosturi(c.NrMaxPosturi);
    // These columns come after the posts, so their position depends on NrMaxPosturi: with 20
    // posts, 80 columns stand between the defect columns and TipProfil. Read them by name.
    d.Coloane += {{u"TipProfil"_s, Text(30), true},
                  {u"TipProfilSimplu"_s, Intreg(), true},
                  {u"TipProfilSimpluDupaUtilizare"_s, Intreg()},
                  {u"ExOpti"_s, Literal("VARCHAR(1)"), true},
                  {u"LivrarePeFer"_s, Literal("VARCHAR(1)")}};

    d.Indecsi = {{u"CodBare"_s, u"CodBare"_s},
                 {u"NrFisierCNC"_s, u"NrFisierCNC"_s},
                 {u"CodCicluProd"_s, u"CodCicluProd"_s},
                 {u"CodUnicComanda"_s, u"CodUnicComanda"_s},
                 {u"IDUnicOferta"_s, u"IDUnicOferta, CodUnicElement, IDUnicProfil"_s},
                 {u"CodUnicOferta"_s, u"CodUnicOferta, CodUnicElement, IDUnicProfil"_s}};
    AdaugaIndecsiPosturi(d, c.NrMaxPosturi);

    d.Pasi = {Pas::Adauga("NumeFisier", Text(200)), Pas::Adauga("CodUnicElementFereastra", Intreg()),
              Pas::AdaugaSiUmple("LivrarePeFer", IngustFix(1)), Pas::Schimba("Culoare", Text(200))};
    d.Pasi += PasiAdauga(ColoaneLocatie);
    d.Pasi.push_back(Pas::Adauga("TipProfilSimpluDupaUtilizare", Intreg()));
    d.Pasi += PasiAdauga(ColoaneDefect);
    AdaugaPasiPosturi(d, c.NrMaxPosturi);
    return d;
}

// The columns are not listed here but come from DefinitieConsumElemente; this function sets only
// the indexes and the steps. A change to that definition therefore changes the tables created here
// as well, and the steps below have to keep up with it.
TDefinitieTabel ConsumElement(const TContextTabele&) {
    TDefinitieTabel d = DefinitieConsumElemente();
    d.Indecsi = {{u"IDUnicOferta"_s, u"IDUnicOferta, PrimulCodUnicElement"_s}}; // the counters join on it
    d.Pasi = {Pas::Adauga("MinuteNormareTotal", Real()),  Pas::Adauga("Pret", Real()),
              Pas::Adauga("FisaMontaj", IngustFix(1)),    Pas::Adauga("TermenAprovizionare", Intreg()),
              Pas::Adauga("PretFaraFormarePret", Real()), Pas::Adauga("UM", Text(10)),
              Pas::Adauga("GrupaCentraliz0", Text(20)),   Pas::Adauga("GrupaCentraliz1", Text(20)),
              Pas::Adauga("CodSimplu", Text(50)),         Pas::Adauga("CodCuloare", Text(20))};
    // From "Produs" on every column came later than the table.
    TColoane tarzii;
    // gasit is declared in the loop header, so it keeps its value from one column to the next and
    // never goes back to false. For the columns A, Produs, B it collects Produs and B. A column
    // added after Produs gets its step by itself; one inserted before Produs needs a step in the
    // list above. If no column has that name, nothing is collected.
    for (bool gasit = false; const TColoana& coloana : d.Coloane) {
        gasit = gasit || coloana.Nume == u"Produs"_s;
        if (gasit) tarzii.push_back(coloana);
    }
    // The two changes come last, when the columns exist in any case. CodSimplu is added above with
    // 50 characters where it is missing; the change here is for a table that already has it with
    // another length.
    d.Pasi += {Pas::AdaugaLipsa(tarzii), Pas::Schimba("Cod_Mag", Text(50)), Pas::Schimba("CodSimplu", Text(50))};
    return d;
}

// CodBare takes 40 characters here against 15 in the tables of glass and profiles, so a scanned
// text longer than a stored code can still be logged whole.
TDefinitieTabel Log(const TContextTabele&) {
    TDefinitieTabel d;
    d.Coloane = {{u"Data"_s, DataOra()},
                 {u"AppName"_s, Text(30), true},
                 {u"UserName"_s, Text(20), true},
                 {u"UserNameSecundar"_s, Text(20), true},
                 {u"IDUnicOferta"_s, Literal("VARCHAR(20)"), true},
                 {u"CodUnicOferta"_s, Intreg()},
                 {u"Obiect"_s, Text(100), true},
                 {u"CodBare"_s, Literal("VARCHAR(40)"), true},
                 {u"Actiune"_s, Text(50), true},
                 {u"Msg"_s, Text(250)},
                 {u"MsgColor"_s, Text(50)},
                 {u"Text"_s, Text(250)},
                 {u"MemoryUsedKB"_s, Intreg(), true},
                 {u"ProcessId"_s, IntregMare()},
                 {u"ComputerName"_s, Text(50)},
                 {u"Statie"_s, Text(20)},
                 {u"Locatie"_s, Text(20)},
                 {u"Post"_s, IntregMare()}};
    // Actiune has an index of its own although it is in the first one: there it comes second and
    // is of use only once the user is given.
    d.Indecsi = {
        {u"UserName"_s, u"UserName, Actiune"_s}, {u"Actiune"_s, u"Actiune"_s}, {u"IDUnicOferta"_s, u"IDUnicOferta"_s}};
    d.Pasi = {Pas::Adauga("ProcessId", IntregMare()), Pas::Adauga("ComputerName", Text(50)),
              Pas::Adauga("CodUnicOferta", Intreg()), Pas::Adauga("Statie", Text(20)),
              Pas::Adauga("Locatie", Text(20)),       Pas::Adauga("Post", Intreg())};
    return d;
}

// ---- Fixed tables

TDefinitieTabel IDUnicOferta(const TContextTabele&) {
    // The designated initializers have to follow the order in which TDefinitieTabel declares its
    // fields: Coloane, CheieMySQL, Indecsi, Pasi. A field that is left out keeps its default, and
    // a wrong order does not compile.
    return {.Coloane = {{u"IDUnicOferta"_s, Literal("VARCHAR(20)"), true},
                        {u"ExportKemraSarnix"_s, Intreg()}}, // 0 or Null: not sent, 200: sent, 500: refused
            .Indecsi = {{u"IDUnicOferta"_s, u"IDUnicOferta"_s}},
            .Pasi = {Pas::Adauga("ExportKemraSarnix", Intreg())}};
}

// Its entry in the table list has no first-row statement, so the table is empty after creation,
// and CitesteVersiune gives 0 until somebody writes a row.
TDefinitieTabel NV_Ver(const TContextTabele&) { return {.Coloane = {{u"Ver"_s, Intreg()}}}; }

// CheieMySQL names the ID because MySQL accepts an auto-increment column only if it is a key. The
// table list inserts a first user right after creation and gives only UserName, so every other
// column has to accept a row without a value for it; a mandatory column without a default would
// make that insert fail.
TDefinitieTabel Utilizatori(const TContextTabele&) {
    return {.Coloane = {{u"ID"_s, Autonumar()},
                        {u"UserName"_s, Text(20)},
                        {u"Nume"_s, Text(50)},
                        {u"Parola"_s, Text(50)},
                        {u"PrefixLogin"_s, Text(20)},
                        {u"AnulareCitireProprie"_s, Literal("VARCHAR(1)")},
                        {u"AnulareDoarDefectPropriu"_s, Literal("VARCHAR(1)")},
                        {u"CorectareDoarDefectPropriu"_s, Literal("VARCHAR(1)")},
                        {u"CampuriModifCentrCicluri"_s, Ingust(1000)},
                        {u"CampuriModifCentrComenzi"_s, Ingust(1000)}},
            .CheieMySQL = u"ID"_s,
            .Indecsi = {{u"ID"_s, u"ID"_s, true, true}, {u"UserName"_s, u"UserName"_s, true}},
            .Pasi = {Pas::AdaugaSiUmple("AnulareCitireProprie", IngustFix(1)),
                     Pas::AdaugaSiUmple("PrefixLogin", IngustFix(20)),
                     Pas::AdaugaSiUmple("CampuriModifCentrCicluri", Ingust(1000)),
                     Pas::AdaugaSiUmple("CampuriModifCentrComenzi", Ingust(1000)), Pas::Sterge("ExportKemraSarnix"),
                     Pas::AdaugaSiUmple("AnulareDoarDefectPropriu", IngustFix(1)),
                     Pas::AdaugaSiUmple("CorectareDoarDefectPropriu", IngustFix(1))}};
}

TDefinitieTabel Posturi(const TContextTabele&) {
    // numere is a text type in spite of its name, so columns such as NrDocFer and NrIntreb have to
    // be read and written as texts.
    const TTipColoana numere = Literal("VARCHAR(20)"), semn = Literal("VARCHAR(1)");
    // The step order carries old settings over. A row with BlocareRescanareRama = 'X' first gets
    // BlocareRescanare = 'X' and TipContorCitiri = 2, then the later step copies the 2 into
    // TipCitiri. So BlocareRescanare has to be added before, and TipContorCitiri dropped only
    // after. Rows where the old column is empty or Null keep their values. Each block ends by
    // deleting the column it depends on, so a later upgrade skips it and does not overwrite what
    // users have set since.
    return {
        .Coloane = {{u"Cod"_s, Intreg()},
                    {u"Nume"_s, Text(50)},
                    {u"Culoare"_s, Intreg()},
                    {u"NrDocFer"_s, numere},
                    {u"NrTextFer"_s, numere},
                    {u"NrDocAcc"_s, numere},
                    {u"NrTextAcc"_s, numere},
                    {u"NrDocTerm"_s, numere},
                    {u"NrTextPr"_s, numere},
                    {u"NrImgPr"_s, numere},
                    {u"NrTabPr"_s, numere},
                    {u"CoduriTabPr"_s, Text(10000)},
                    {u"NrIntreb"_s, numere},
                    {u"MinuteManopera"_s, Real()},
                    {u"CoduriManopere"_s, Text(5000)},
                    {u"FiltruCitiri"_s, Text(255)},
                    {u"TipCitiri"_s, Intreg()},
                    {u"TipCitiri2"_s, Intreg()},
                    {u"BlocarePeUtilizator"_s, semn},
                    {u"BlocareRescanare"_s, semn},
                    {u"MinuteLogout"_s, Intreg()},
                    {u"BifeazaInOptimizare"_s, semn},
                    {u"BifeazaCicluProd"_s, semn},
                    {u"BifeazaFerSauAccPerComanda"_s, semn},
                    {u"LocatiiCcvInFormText"_s, semn},
                    {u"LocatiiBndStulpInFormText"_s, semn},
                    {u"FaraCantitate0InTabel"_s, semn},
                    {u"TipLimbajImpr1"_s, Literal("VARCHAR(50)")},
                    {u"TipLimbajImpr2"_s, Literal("VARCHAR(50)")},
                    {u"TipLimbajImpr3"_s, Literal("VARCHAR(50)")},
                    {u"TexteDefect"_s, Text(1000000)},
                    {u"DocFerBorder"_s, Ingust(1000)},
                    {u"DocAccBorder"_s, Ingust(1000)},
                    {u"DocTermBorder"_s, Ingust(1000)},
                    {u"cdsTexteSup"_s, Blob(1000000)},
                    {u"UtilizatoriPermisi"_s, Text(10000)}},
        .Indecsi = {{u"Cod"_s, u"Cod"_s, true}},
        .Pasi = {Pas::AdaugaSiUmple("BlocarePeUtilizator", IngustFix(1)),
                 Pas::AdaugaSiUmple("BlocareRescanare", IngustFix(1)),
                 Pas::DacaExista("BlocareRescanareRama",
                                 {Pas::Ruleaza("UPDATE %1 SET BlocareRescanare='X', TipContorCitiri=2 "
                                               "WHERE BlocareRescanareRama<>'' AND NOT BlocareRescanareRama IS NULL"),
                                  Pas::Sterge("BlocareRescanareRama")}),
                 Pas::AdaugaSiUmple("BifeazaInOptimizare", IngustFix(1)),
                 Pas::AdaugaSiUmple("BifeazaCicluProd", IngustFix(1)),
                 Pas::AdaugaSiUmple("BifeazaFerSauAccPerComanda", IngustFix(1)),
                 Pas::Adauga("MinuteLogout", Intreg()),
                 Pas::AdaugaFiecare(u"TextLabel1;TextLabel2;TextLabel3"_s, Ingust(60000)),
                 Pas::AdaugaFiecare(u"TipLimbajImpr1;TipLimbajImpr2;TipLimbajImpr3"_s, Ingust(50)),
                 Pas::AdaugaFiecare(u"NrTextFer;NrDocAcc;NrTextAcc;NrDocTerm;NrIntreb"_s, Ingust(20)),
                 Pas::Adauga("MinuteManopera", Real()),
                 Pas::Adauga("CoduriManopere", Ingust(5000)),
                 Pas::Adauga("FiltruCitiri", Text(255)),
                 Pas::DacaExista("TipContorCitiri", {Pas::Adauga("TipCitiri", Intreg()),
                                                     Pas::Ruleaza("UPDATE %1 SET TipCitiri=TipContorCitiri"),
                                                     Pas::Sterge("TipContorCitiri")}),
                 Pas::Adauga("TipCitiri2", Intreg()),
                 Pas::Adauga("CoduriTabPr", Text(10000)),
                 Pas::Adauga("TexteDefect", Text(1000000)),
                 Pas::AdaugaFiecare(u"DocFerBorder;DocAccBorder;DocTermBorder"_s, Ingust(1000)),
                 Pas::Adauga("cdsTexteSup", Blob(1000000)),
                 Pas::AdaugaSiUmple("LocatiiCcvInFormText", IngustFix(1)),
                 Pas::AdaugaSiUmple("LocatiiBndStulpInFormText", IngustFix(1)),
                 Pas::AdaugaSiUmple("FaraCantitate0InTabel", IngustFix(1)),
                 Pas::AdaugaSiUmple("UtilizatoriPermisi", Text(10000))}};
}

// CreatIn packs the day into a number, year * 10000 + month * 100 + day, so numbers sort like
// dates and a month is one range on its index. Creat has the exact time beside it. Grupa has to be
// added before the step that indexes it.
TDefinitieTabel DispLivrare(const TContextTabele&) {
    return {.Coloane = {{u"Numar"_s, Intreg()},
                        {u"Grupa"_s, Intreg()},
                        {u"CreatIn"_s, Intreg(), true}, // yyyymmdd
                        {u"Creat"_s, DataOra()},
                        {u"CreatDe"_s, Text(20)},
                        {u"Livrat"_s, DataOra()},
                        {u"CodTransport"_s, Text(20)},
                        {u"AddFromDevice"_s, IngustFix(1)},
                        {u"Observatii"_s, Text(50000)}},
            .Indecsi = {{u"Numar"_s, u"Numar"_s, true}, {u"Grupa"_s, u"Grupa"_s}, {u"CreatIn"_s, u"CreatIn"_s}},
            .Pasi = {Pas::AdaugaSiUmple("Observatii", Text(50000)), Pas::Adauga("Grupa", Intreg()),
                     Pas::Indexeaza({u"Grupa"_s, u"Grupa"_s}), Pas::Adauga("AddFromDevice", IngustFix(1))}};
}

// Cod has the same type as CodTransport in DispLivrare, Text(20). Widening it means widening both,
// and this table has no steps and no upgrade mode yet.
TDefinitieTabel Transporturi(const TContextTabele&) {
    return {.Coloane = {{u"Cod"_s, Text(20)}, {u"GreutateMaxKg"_s, Zecimal(10)}},
            .Indecsi = {{u"Cod"_s, u"Cod"_s, true}}};
}

// Ferestre uses the same two values of each question in its context, Numar and Lungime, to name
// and size the answer columns: number 4 with length 30 becomes Raspuns4 as Text(30). A question
// renumbered after answers were stored would point at another column.
TDefinitieTabel IntrebariFormular(const TContextTabele&) {
    return {.Coloane = {{u"Numar"_s, Intreg()},
                        {u"Intrebare"_s, Text(200)},
                        {u"Raspunsuri"_s, Text(500)}, // one a line
                        {u"Lungime"_s, Intreg()}},
            .Indecsi = {{u"Numar"_s, u"Numar"_s, true}}};
}

// ID is an auto number and is therefore named in CheieMySQL, as in Utilizatori. It gives each row
// its own key, so the same element can be entered more than once.
TDefinitieTabel ExportWndCode(const TContextTabele&) {
    return {.Coloane = {{u"ID"_s, Autonumar()},
                        {u"AnOferta"_s, Intreg()},
                        {u"IDUnicOferta"_s, Ingust(20)},
                        {u"CodUnicElement"_s, Intreg()}},
            .CheieMySQL = u"ID"_s,
            .Indecsi = {{u"ID"_s, u"ID"_s, false, true}}};
}

// One type object serves the flags in the columns and in the steps, so a created and an upgraded
// table agree on them. The last name list is split over two literals that the compiler joins; the
// semicolon at the end of the first one keeps Urmarire_DetaliiFer and Urmarire_ListaAcc apart.
// CoefMulAfisCitiri is no longer among the columns and is dropped from older tables.
TDefinitieTabel ConfigClient(const TContextTabele&) {
    const TTipColoana semn = Ingust(1);
    return {.Coloane = {{u"Cod"_s, Text(20)},
                        {u"Denumire"_s, Text(50)},
                        {u"ExVizualizare"_s, semn},
                        {u"Post"_s, Intreg()},
                        {u"Forma"_s, Ingust(100000)},
                        {u"BufferFerIntrePosturi_NrPost"_s, Intreg()},
                        {u"BufferFerIntrePosturi_Statie"_s, Text(50)},
                        {u"PrefixModifText20"_s, Text(50)},
                        {u"FisierSunetOK"_s, Text(100)},
                        {u"DoiUtilizatoriSimultan"_s, semn},
                        {u"Urmarire_PosturiFinalFer"_s, Ingust(30)},
                        {u"Urmarire_PosturiFinalAcc"_s, Ingust(30)},
                        {u"Urmarire_ListaOf"_s, semn},
                        {u"Urmarire_ListaDesenFer"_s, semn},
                        {u"Urmarire_DetaliiFer"_s, semn},
                        {u"Urmarire_ListaAcc"_s, semn},
                        {u"RaportOpti_RaportSecundar"_s, semn}},
            .Indecsi = {{u"Cod"_s, u"Cod"_s, true}},
            .Pasi = {Pas::Sterge("CoefMulAfisCitiri"), Pas::Adauga("FisierSunetOK", Text(100)),
                     Pas::Adauga("DoiUtilizatoriSimultan", semn),
                     Pas::AdaugaFiecare(u"Urmarire_PosturiFinalFer;Urmarire_PosturiFinalAcc"_s, Ingust(30)),
                     Pas::AdaugaFiecare(u"Urmarire_ListaOf;Urmarire_ListaDesenFer;Urmarire_DetaliiFer;"
                                        "Urmarire_ListaAcc;RaportOpti_RaportSecundar"_s,
                                        semn)}};
}

// The handhelds' counterpart of ConfigClient, with the same first three columns. Of all its
// columns only Post and LocatiiTocCcv have steps, so another flag needs both a column and a step
// to reach a table that already exists.
TDefinitieTabel ConfigGestMob(const TContextTabele&) {
    const TTipColoana semn = Ingust(1);
    return {.Coloane = {{u"Cod"_s, Text(20)},
                        {u"Denumire"_s, Text(50)},
                        {u"ExVizualizare"_s, semn},
                        {u"InregLocatie"_s, semn},
                        {u"InregLocatieCadru"_s, semn},
                        {u"InregLocatieProfil"_s, semn},
                        {u"CrearePachet"_s, semn},
                        {u"ContinutPachet"_s, semn},
                        {u"LivrareDupaNumar"_s, semn},
                        {u"LivrareDupaGrupa"_s, semn},
                        {u"LocatiiComanda"_s, semn},
                        {u"LocatiiTocCcv"_s, semn},
                        {u"GestiuneResturiDinOpti"_s, semn},
                        {u"Post"_s, Intreg()}},
            .Indecsi = {{u"Cod"_s, u"Cod"_s, true}},
            .Pasi = {Pas::Adauga("Post", Intreg()), Pas::Adauga("LocatiiTocCcv", semn)}};
}

// A row is one setting, found by Categorie and Denumire, with one value column for each kind of
// value. ValFloat is DECIMAL(10,6): six of the ten digits come after the point, so the largest
// value is 9999.999999, and anything finer than a millionth is lost.
TDefinitieTabel SetariNVTalvik(const TContextTabele&) {
    return {.Coloane = {{u"Categorie"_s, Text(100)},
                        {u"Denumire"_s, Text(100)},
                        {u"ValAnsiStr"_s, IngustFix(10485760)},
                        {u"ValStr"_s, TextLung(10485760)},
                        {u"ValInt"_s, Intreg()},
                        {u"ValFloat"_s, Literal("DECIMAL(10,6)")},
                        {u"ValBool"_s, IngustFix(1)},
                        {u"ValBlob"_s, Document()}},
            .Indecsi = {{u"Categorie"_s, u"Categorie, Denumire"_s, true}}};
}

// ---- Summary sheets: the column list, the sheets, their members; for production cycles and for orders

TDefinitieTabel CampuriCentralizator(const TContextTabele&) {
    // Builds two tables, the column lists of the cycle sheets and of the order sheets, so any
    // change here affects both. The Contor_ columns describe a counter by its source table, kind,
    // post number and filter.
    return {.Coloane = {{u"Ordine"_s, Intreg()},
                        {u"Nume"_s, Text(30)},
                        {u"Descriere"_s, Text(100)},
                        {u"Tip"_s, Text(30)},
                        {u"Lungime"_s, Intreg()},
                        {u"RetineCineAModificat"_s, IngustFix(1)},
                        {u"Contor_TabelSursa"_s, Text(20)},
                        {u"Contor_Tip"_s, Text(30)},
                        {u"Contor_NrPost"_s, Intreg()},
                        {u"Contor_Filtru"_s, Text(255)}},
            .Indecsi = {{u"Nume"_s, u"Nume"_s, true}},
            .Pasi = {Pas::Schimba("Contor_Tip", Text(30)), Pas::Adauga("RetineCineAModificat", IngustFix(1))}};
}

// Also shared by cycles and orders. The server gives out Numar, and the member tables
// CentrCicluriProd and CentrComenzi store it as a plain integer, so a sheet has to be inserted
// here before its members can be written.
TDefinitieTabel NumarCentralizator(const TContextTabele&) {
    return {
        .Coloane = {{u"Numar"_s, Autonumar()},
                    {u"DataExecutie"_s, DataOra()},
                    {u"UltimulRefresh"_s, DataOra()},
                    {u"Obs"_s, Text(255)},
                    {u"Obs2"_s, Text(255)},
                    {u"ID"_s, Literal("VARCHAR(20)"), true}},
        .CheieMySQL = u"Numar"_s,
        .Indecsi = {{u"Numar"_s, u"Numar"_s, false, true}, {u"ID"_s, u"ID"_s}, {u"DataExecutie"_s, u"DataExecutie"_s}},
        .Pasi = {Pas::Adauga("Obs2", Text(255))}};
}

// The members of a sheet share its Numar, and Ordine gives their place in it. The index on Numar
// is called Numar1 and not by its column's name, so look for it under that name.
TDefinitieTabel CentrCicluriProd(const TContextTabele&) {
    return {.Coloane = {{u"Numar"_s, Intreg(), true}, {u"CodCicluProd"_s, Intreg(), true}, {u"Ordine"_s, Intreg()}},
            .Indecsi = {{u"Numar1"_s, u"Numar"_s, false, true}, {u"CodCicluProd"_s, u"CodCicluProd"_s, true}}};
}

// The same shape for orders, with the offer's code and file name kept beside the order's code.
// NumeFisier holds 100 characters here, against 200 in the element tables.
TDefinitieTabel CentrComenzi(const TContextTabele&) {
    return {.Coloane = {{u"Numar"_s, Intreg(), true},
                        {u"CodUnicComanda"_s, Intreg(), true},
                        {u"CodUnicOferta"_s, Intreg(), true},
                        {u"NumeFisier"_s, Text(100), true},
                        {u"Ordine"_s, Intreg()}},
            .Indecsi = {{u"Numar1"_s, u"Numar"_s, false, true}, {u"CodUnicComanda"_s, u"CodUnicComanda"_s, true}}};
}
} // namespace

// One entry per table: the field with its name, whether it is fixed, per year or per week, the
// function that describes it, what an upgrade touches and, for Utilizatori, a statement for the
// first row. Only the function's address is stored; it runs later with a context, so the number of
// posts and the questions are not frozen in this list.
const std::vector<TTabelNVTalvik>& TabeleNVTalvik() {
    using P = TTabelNVTalvik;
    // Built once, on the first call, and kept until the program ends, so references to its entries
    // stay valid. Exactly the tables whose functions fill Pasi have CelCurent or SiCeleVechi here,
    // and the same ones are in OrdineActualizare. A table that gets its first step needs both, or
    // its steps are not reached.
    static const std::vector<TTabelNVTalvik> tabele = {
        {&T::IDUnicOferta, P::Fix, IDUnicOferta, P::CelCurent},
        {&T::NV_Ver, P::Fix, NV_Ver},
        {&T::Utilizatori, P::Fix, Utilizatori, P::CelCurent, "INSERT INTO %1 (UserName) VALUES ('Admin')"},
        {&T::Posturi, P::Fix, Posturi, P::CelCurent},
        {&T::DispLivrare, P::Fix, DispLivrare, P::CelCurent},
        {&T::Transporturi, P::Fix, Transporturi},
        {&T::IntrebariFormular, P::Fix, IntrebariFormular},
        {&T::ExportWndCode, P::Fix, ExportWndCode},
        {&T::ConfigClient, P::Fix, ConfigClient, P::CelCurent},
        {&T::ConfigGestMob, P::Fix, ConfigGestMob, P::CelCurent},
        {&T::SetariNVTalvik, P::Fix, SetariNVTalvik},
        {&T::CentrCicluriProd_Campuri, P::Fix, CampuriCentralizator, P::CelCurent},
        {&T::CentrCicluriProd, P::Fix, CentrCicluriProd},
        {&T::CentrCicluriProd_Numar, P::Fix, NumarCentralizator, P::CelCurent},
        {&T::CentrComenzi_Campuri, P::Fix, CampuriCentralizator, P::CelCurent},
        {&T::CentrComenzi, P::Fix, CentrComenzi},
        {&T::CentrComenzi_Numar, P::Fix, NumarCentralizator, P::CelCurent},

        {&T::ferestre, P::An, Ferestre, P::SiCeleVechi},
        {&T::rame, P::An, Rame, P::SiCeleVechi},
        {&T::accesorii, P::An, Accesorii, P::SiCeleVechi},
        {&T::termopane, P::An, Termopane, P::SiCeleVechi},
        {&T::profile, P::An, Profile, P::SiCeleVechi},
        {&T::profileunice, P::An, ProfileUnice, P::SiCeleVechi},
        {&T::consumelement, P::An, ConsumElement, P::SiCeleVechi},
        {&T::log, P::An, Log, P::CelCurent},

        {&T::ferestre2, P::Saptamana, Ferestre2, P::SiCeleVechi},
        {&T::accesorii2, P::Saptamana, Accesorii2},
        {&T::profile2, P::Saptamana, Profile2, P::SiCeleVechi},
    };
    return tabele;
}

// The sequence for upgrades, kept apart from the table list because it differs from it: the offers
// and the element tables come first, each week table right after its year table, and the log last.
// A table without steps, such as Transporturi or Accesorii2, has no place here.
const std::vector<QString TNVTalvikTableNames::*>& OrdineActualizare() {
    static const std::vector<QString TNVTalvikTableNames::*> ordine = {
        &T::IDUnicOferta,
        &T::ferestre,
        &T::ferestre2,
        &T::rame,
        &T::accesorii,
        &T::termopane,
        &T::profile,
        &T::profile2,
        &T::profileunice,
        &T::Posturi,
        &T::Utilizatori,
        &T::DispLivrare,
        &T::consumelement,
        &T::CentrCicluriProd_Campuri,
        &T::CentrCicluriProd_Numar,
        &T::CentrComenzi_Campuri,
        &T::CentrComenzi_Numar,
        &T::ConfigClient,
        &T::ConfigGestMob,
        &T::log,
    };
    return ordine;
}

// Compares the member pointers, not the table names behind them, so the result does not depend on
// the prefix, year or week in a name, and two tables with the same describing function are still
// told apart. The reference points into the static list and can be kept.
const TTabelNVTalvik& TabelNVTalvik(QString TNVTalvikTableNames::*nume) {
    for (const TTabelNVTalvik& t : TabeleNVTalvik())
        if (t.Nume == nume) return t;
    // Reached when a field of TNVTalvikTableNames has no entry in TabeleNVTalvik. That is a
    // mistake in the program and not in the data, so it ends in an exception instead of an empty
    // result.
    throw EArgumentOutOfRangeException(u"TabelNVTalvik"_s);
}
