// Columns, indexes and upgrade steps of every production table. A column's type in a created table can differ from the
// one that an upgrade adds; readers take flags and texts as texts and don't depend on it.
#include "production/exporter/TabeleNVTalvik.h"

#include "design/definitions/ScripturiTabele.h"
#include "platform/base/Exception.h"

using namespace Coloana;

namespace {
using T = TNVTalvikTableNames;

// ---- What the element tables share

// Per post: who read the element ("NO": nobody), the second user, when, at which station.
TColoane ColoanePosturi(int n) {
    TColoane coloane;
    for (int i = 1; i <= n; ++i) coloane.push_back({u"Post%1"_s.arg(i), Text(20), true});
    for (int i = 1; i <= n; ++i) coloane.push_back({u"Post%1Secundar"_s.arg(i), Text(20), true});
    for (int i = 1; i <= n; ++i) coloane.push_back({u"Post%1Data"_s.arg(i), DataOra()});
    for (int i = 1; i <= n; ++i) coloane.push_back({u"Post%1Statie"_s.arg(i), Text(20)});
    return coloane;
}

void AdaugaIndecsiPosturi(TDefinitieTabel& def, int n) {
    for (int i = 1; i <= n; ++i) {
        const QString post = u"Post%1"_s.arg(i);
        def.Indecsi.push_back({post, post});
        def.Indecsi.push_back({post + "Data", u"%1Data, %1, %1Secundar"_s.arg(post)});
    }
}

void AdaugaPasiPosturi(TDefinitieTabel& def, int n) {
    const auto nume = [n](const char* sufix) {
        QStringList lista;
        for (int i = 1; i <= n; ++i) lista << u"Post%1"_s.arg(i) + QLatin1String(sufix);
        return lista.join(';');
    };
    TPasActualizare post = Pas::AdaugaFiecare(nume(""), Text(20), "NO");
    post.Progres = u"Post..."_s;
    def.Pasi.push_back(post);
    def.Pasi.push_back(Pas::AdaugaFiecare(nume("Data"), DataOra()));
    def.Pasi.push_back(Pas::AdaugaFiecare(nume("Statie"), Text(20)));
    def.Pasi.push_back(Pas::AdaugaFiecare(nume("Secundar"), Text(20), "NO"));
}

// A table created with the posts has this index on three columns; it stays as it is.
void AdaugaPasiIndecsiPosturi(TDefinitieTabel& def, int n) {
    for (int i = 1; i <= n; ++i) {
        const QString nume = u"Post%1Data"_s.arg(i);
        TPasActualizare pas = Pas::Indexeaza({nume, nume});
        pas.Progres = nume + u" (index)"_s;
        def.Pasi.push_back(pas);
    }
}

const TColoane ColoaneLocatie = {
    {"DataLocatie", DataOra()}, {"Locatie_user", Text(20)}, {"Locatie", Text(20)}, {"LocatiiTrecute", Text(10000)}};
const TColoane ColoaneLivrare = {
    {"Pachet", Text(20)}, {"PachetData", DataOra()}, {"DataLivrare", DataOra()}, {"NrDispLivrare", Intreg()}};
const TColoane ColoaneDefect = {{"Defect_user", Text(20)},     {"Defect_user_cancel", Text(20)},
                                {"Defect_user_ok", Text(20)},  {"Defect_data", DataOra()},
                                {"Defect_data_ok", DataOra()}, {"Defect_info", Text(5000)},
                                {"Defect_statie", Text(20)}};

// The steps that add such columns to an older table.
std::vector<TPasActualizare> PasiAdauga(const TColoane& coloane) {
    std::vector<TPasActualizare> pasi;
    for (const TColoana& c : coloane) pasi.push_back(Pas::Adauga(c.Nume.toLatin1().constData(), c.Tip));
    return pasi;
}
void operator+=(std::vector<TPasActualizare>& pasi, const std::vector<TPasActualizare>& altii) {
    pasi.insert(pasi.end(), altii.begin(), altii.end());
}

// Texts and pictures of 10 MB.
TTipColoana Document() { return Blob(10485760); }

// ---- Element tables of a year and their week tables

TDefinitieTabel Ferestre(const TContextTabele& c) {
    TDefinitieTabel d;
    d.Coloane = {{"IDUnicOferta", Literal("VARCHAR(20)"), true},
                 {"CodUnicElement", Intreg(), true},
                 {"PrimulCodUnicElement", Intreg()},
                 {"NrFer", Intreg(), true},
                 {"NrBucataFereastra", Intreg(), true},
                 {"NrBucatiTotal", Intreg(), true},
                 {"Data", DataOra()},
                 {"NrFisiereCNC", Literal("VARCHAR(255)"), true},
                 {"CodUnicComanda", Intreg(), true},
                 {"CodCicluProd", Intreg(), true},
                 {"CodUnicOferta", Intreg()},
                 {"NumeFisier", Text(200)},
                 {"Denumire", Text(100), true},
                 {"SerieProfile", Text(30), true},
                 {"Culoare", Text(50), true},
                 {"Tip", Ingust(10), true},
                 {"FormaNereg", Ingust(1), true},
                 {"TaraLivrare", Text(20)},
                 {"Amplasare", Text(30)},
                 {"Feronerie", Text(30)},
                 {"GreutateKg", Real()},
                 {"GreutateKgCuTermopan", Real()},
                 {"SuprafataMP", Real()},
                 {"AreFeroCuBroasca", Intreg()},
                 {"AreMontanti", Intreg()},
                 {"RastelLivrare", Intreg()},
                 {"WndCode", Text(20)},
                 {"ExportKemraSarnix", Intreg()}};
    d.Coloane += ColoaneLocatie;
    d.Coloane += ColoaneLivrare;
    d.Coloane += ColoaneDefect;
    d.Coloane.push_back({"NumeFisFerestre2", Literal("VARCHAR(20)"), true});
    d.Coloane += ColoanePosturi(c.NrMaxPosturi);
    for (const auto& q : c.Intrebari)
        if (q.Lungime > 0) d.Coloane.push_back({u"Raspuns%1"_s.arg(q.Numar), Text(q.Lungime)});
    d.Coloane.push_back({"Info1", Text(50)});

    d.Indecsi = {{"IDUnicOferta", "IDUnicOferta, CodUnicElement"},
                 {"IDUnicOferta2", "IDUnicOferta, NrFer, NrBucataFereastra"},
                 {"CodUnicOferta", "CodUnicOferta, CodUnicElement"},
                 {"CodCicluProd", "CodCicluProd"},
                 {"Data", "Data"},
                 {"DataLivrare", "DataLivrare"},
                 {"Pachet", "Pachet"},
                 {"NrDispLivrare", "NrDispLivrare"},
                 {"CodUnicComanda", "CodUnicComanda"}};
    AdaugaIndecsiPosturi(d, c.NrMaxPosturi);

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
    d.Pasi.push_back(Pas::Schimba("NrFisiereCNC", Text(255)));
    for (const auto& q : c.Intrebari) {
        if (q.Lungime <= 0) continue;
        const QByteArray nume = "Raspuns" + QByteArray::number(q.Numar);
        TPasActualizare adauga = Pas::Adauga(nume.constData(), Text(q.Lungime));
        adauga.Progres = QString::fromLatin1(nume);
        TPasActualizare schimba = Pas::Schimba(nume.constData(), Text(q.Lungime));
        schimba.IgnoraEroarea = true; // longer answers stored already
        d.Pasi += {adauga, schimba};
    }
    AdaugaPasiIndecsiPosturi(d, c.NrMaxPosturi);
    d.Pasi += {Pas::Indexeaza({"IDUnicOferta2", "IDUnicOferta, NrFer, NrBucataFereastra"}),
               Pas::Indexeaza({"CodUnicComanda", "CodUnicComanda"})};
    return d;
}

TDefinitieTabel Ferestre2(const TContextTabele&) {
    TDefinitieTabel d;
    d.Coloane = {
        {"IDUnicOferta", Literal("VARCHAR(20)"), true}, {"CodUnicElement", Intreg(), true}, {"Img1", Document()}};
    d.Coloane += ColoaneNumerotate("Text", 1, 20, Text(6000));
    d.Coloane += ColoaneNumerotate("Doc", 1, 20, Document());
    d.Indecsi = {{"IDUnicOferta", "IDUnicOferta, CodUnicElement"}};
    QStringList texte;
    for (int i = 1; i <= 20; ++i) texte << u"Text%1"_s.arg(i);
    d.Pasi = {Pas::Adauga(texte.join(';').toLatin1().constData(), Text(6000))};
    return d;
}

TDefinitieTabel Rame(const TContextTabele& c) {
    TDefinitieTabel d;
    d.Coloane = {{"IDUnicOferta", Literal("VARCHAR(20)"), true},
                 {"CodUnicElement", Intreg(), true},
                 {"PrimulCodUnicElement", Intreg()},
                 {"NrRama", Intreg(), true},
                 {"NrFer", Intreg(), true},
                 {"NrBucataFereastra", Intreg(), true},
                 {"NrBucatiTotal", Intreg(), true},
                 {"TipDeschidere", Text(5), true},
                 {"Data", DataOra()},
                 {"NrFisiereCNC", Intreg(), true}, // a number here, unlike the text of the other element tables
                 {"CodUnicComanda", Intreg(), true},
                 {"CodCicluProd", Intreg(), true},
                 {"CodUnicOferta", Intreg()},
                 {"NumeFisier", Text(200)},
                 {"Denumire", Text(100), true}};
    d.Coloane += ColoaneLocatie;
    d.Coloane += ColoaneDefect;
    d.Coloane += ColoanePosturi(c.NrMaxPosturi);
    d.Coloane.push_back({"Info1", Text(50)});

    d.Indecsi = {{"IDUnicOferta", "IDUnicOferta, CodUnicElement, NrRama"},
                 {"CodUnicOferta", "CodUnicOferta, CodUnicElement, NrRama"},
                 {"NrFisiereCNC", "NrFisiereCNC"},
                 {"CodCicluProd", "CodCicluProd"},
                 {"Data", "Data"},
                 {"CodUnicComanda", "CodUnicComanda"}};
    AdaugaIndecsiPosturi(d, c.NrMaxPosturi);

    AdaugaPasiPosturi(d, c.NrMaxPosturi);
    d.Pasi += {Pas::AdaugaNotNull("CodUnicOferta", Intreg(), "0"), Pas::Adauga("NumeFisier", Text(200)),
               Pas::AdaugaNotNull("PrimulCodUnicElement", Intreg(), "0")};
    d.Pasi += PasiAdauga(ColoaneLocatie);
    d.Pasi.push_back(Pas::AdaugaNotNull("TipDeschidere", Text(5), ""));
    d.Pasi += PasiAdauga(ColoaneDefect);
    d.Pasi.push_back(Pas::Indexeaza({"NrFisiereCNC", "NrFisiereCNC"}));
    return d;
}

TDefinitieTabel Accesorii(const TContextTabele& c) {
    TDefinitieTabel d;
    d.Coloane = {{"IDUnicOferta", Literal("VARCHAR(20)"), true},
                 {"CodUnicElement", Intreg(), true},
                 {"PrimulCodUnicElement", Intreg()},
                 {"CodUnicElementFereastra", Intreg()},
                 {"NrBucata", Intreg(), true},
                 {"NrBucatiTotal", Intreg(), true},
                 {"Data", DataOra()},
                 {"NrFisiereCNC", Literal("VARCHAR(30)"), true},
                 {"CodUnicComanda", Intreg(), true},
                 {"CodCicluProd", Intreg(), true},
                 {"CodUnicOferta", Intreg()},
                 {"NumeFisier", Text(200)},
                 {"Denumire", Text(100), true},
                 {"Obs", Text(100)},
                 {"Grupa", Text(100)},
                 {"LivrarePeFer", Literal("VARCHAR(1)")},
                 {"GreutateKg", Real()}};
    d.Coloane += ColoaneLocatie;
    d.Coloane += ColoaneLivrare;
    d.Coloane += ColoaneDefect;
    d.Coloane.push_back({"NumeFisAccesorii2", Literal("VARCHAR(20)")});
    d.Coloane += ColoanePosturi(c.NrMaxPosturi);
    d.Coloane.push_back({"Info1", Text(50)});

    d.Indecsi = {{"IDUnicOferta", "IDUnicOferta, CodUnicElement"},
                 {"CodUnicOferta", "CodUnicOferta, CodUnicElement"},
                 {"CodUnicComanda", "CodUnicComanda"},
                 {"CodCicluProd", "CodCicluProd"},
                 {"Data", "Data"},
                 {"DataLivrare", "DataLivrare"},
                 {"Pachet", "Pachet"},
                 {"NrDispLivrare", "NrDispLivrare"}};
    AdaugaIndecsiPosturi(d, c.NrMaxPosturi);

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
    d.Pasi.push_back(Pas::Indexeaza({"CodCicluProd", "CodCicluProd"}));
    return d;
}

TDefinitieTabel Accesorii2(const TContextTabele&) {
    TDefinitieTabel d;
    d.Coloane = {
        {"IDUnicOferta", Literal("VARCHAR(20)"), true}, {"CodUnicElement", Intreg(), true}, {"Img1", Document()}};
    d.Coloane += ColoaneNumerotate("Text", 1, 10, Text(6000));
    d.Coloane += ColoaneNumerotate("Doc", 1, 10, Document());
    d.Indecsi = {{"IDUnicOferta", "IDUnicOferta, CodUnicElement"}};
    return d;
}

TDefinitieTabel Termopane(const TContextTabele& c) {
    TDefinitieTabel d;
    d.Coloane = {{"CodBare", Literal("VARCHAR(15)"), true},
                 {"IDUnicOferta", Literal("VARCHAR(20)"), true},
                 {"CodUnicElement", Intreg(), true},
                 {"PrimulCodUnicElement", Intreg()},
                 {"NrTermopan", Intreg(), true},
                 {"Data", DataOra()},
                 {"NrFisiereCNC", Literal("VARCHAR(30)"), true},
                 {"CodUnicComanda", Intreg(), true},
                 {"CodCicluProd", Intreg(), true},
                 {"CodUnicOferta", Intreg()},
                 {"NumeFisier", Text(200)},
                 {"Denumire", Text(100), true}};
    d.Coloane += ColoaneNumerotate("Categorie", 1, 6, Text(30));
    d.Coloane.push_back({"LivrarePeFer", Literal("VARCHAR(1)")});
    d.Coloane += ColoaneLocatie;
    d.Coloane += ColoaneLivrare;
    d.Coloane += ColoaneDefect;
    d.Coloane += ColoanePosturi(c.NrMaxPosturi);
    d.Coloane.push_back({"Info1", Text(50)});

    d.Indecsi = {{"CodBare", "CodBare"},
                 {"CodUnicComanda", "CodUnicComanda"},
                 {"CodCicluProd", "CodCicluProd"},
                 {"Data", "Data"},
                 {"DataLivrare", "DataLivrare"},
                 {"Pachet", "Pachet"},
                 {"NrDispLivrare", "NrDispLivrare"},
                 {"IDUnicOferta", "IDUnicOferta, CodUnicElement"},
                 {"CodUnicOferta", "CodUnicOferta, CodUnicElement"}};
    AdaugaIndecsiPosturi(d, c.NrMaxPosturi);

    d.Pasi = {Pas::AdaugaNotNull("CodUnicOferta", Intreg(), "0"), Pas::Adauga("NumeFisier", Text(200)),
              Pas::AdaugaNotNull("PrimulCodUnicElement", Intreg(), "0")};
    d.Pasi += PasiAdauga(ColoaneDefect);
    d.Pasi += {Pas::AdaugaFiecare("Categorie1;Categorie2;Categorie3;Categorie4;Categorie5;Categorie6", Text(30)),
               Pas::AdaugaSiUmple("LivrarePeFer", IngustFix(1)), Pas::Schimba("CodBare", Ingust(15), true)};
    d.Pasi += PasiAdauga(ColoaneLocatie); // a read at a workstation that has a location writes it
    d.Pasi += {Pas::AdaugaCuIndex("Pachet", Text(20)), Pas::Adauga("PachetData", DataOra()),
               Pas::AdaugaCuIndex("DataLivrare", DataOra()), Pas::AdaugaCuIndex("NrDispLivrare", Intreg())};
    AdaugaPasiPosturi(d, c.NrMaxPosturi);
    d.Pasi.push_back(Pas::Indexeaza({"IDUnicOferta", "IDUnicOferta, CodUnicElement"}));
    return d;
}

TDefinitieTabel Profile(const TContextTabele&) {
    TDefinitieTabel d;
    d.Coloane = {{"IDUnicOferta", Literal("VARCHAR(20)"), true},
                 {"CodUnicElement", Intreg(), true},
                 {"NrUnicProfil", Intreg(), true},
                 {"NrRama", Intreg()},
                 {"IDUnicProfil", Intreg()},
                 {"NrFisierCNC", Intreg(), true},
                 {"NrOpti", Intreg()},
                 {"CodBare", Literal("VARCHAR(15)"), true},
                 {"NumeFisProfile2", Literal("VARCHAR(16)"), true}};
    d.Indecsi = {
        {"CodBare", "CodBare"}, {"NrFisierCNC", "NrFisierCNC"}, {"IDUnicOferta", "IDUnicOferta, CodUnicElement"}};
    d.Pasi = {Pas::Schimba("CodBare", Ingust(15), true), Pas::Adauga("IDUnicProfil", Intreg()),
              Pas::Adauga("NrRama", Intreg()), Pas::Adauga("NrOpti", Intreg()),
              Pas::Indexeaza({"IDUnicOferta", "IDUnicOferta, CodUnicElement"})};
    return d;
}

TDefinitieTabel Profile2(const TContextTabele&) {
    TDefinitieTabel d;
    d.Coloane = {{"CodBare", Literal("VARCHAR(15)"), true}};
    d.Coloane += ColoaneNumerotate("Text", 1, 20, Text(6000));
    d.Coloane += ColoaneNumerotate("Img", 1, 10, Document());
    d.Coloane += ColoaneNumerotate("Tab", 1, 10, Document());
    d.Coloane += ColoaneNumerotate("Doc", 1, 5, Document());
    d.Indecsi = {{"CodBare", "CodBare"}};
    d.Pasi = {Pas::Schimba("CodBare", Ingust(15), true), Pas::Adauga("Doc1;Doc2;Doc3;Doc4;Doc5", Document())};
    return d;
}

TDefinitieTabel ProfileUnice(const TContextTabele& c) {
    TDefinitieTabel d;
    d.Coloane = {{"CodBare", Literal("VARCHAR(15)")},
                 {"NrFisierCNC", Intreg()},
                 {"CodUnicComanda", Intreg()},
                 {"CodCicluProd", Intreg()},
                 {"NrUnicProfil", Intreg()},
                 {"Data", DataOra()},
                 {"CodUnicOferta", Intreg(), true},
                 {"NumeFisier", Text(200)},
                 {"PrimulCodUnicElement", Intreg(), true},
                 {"CodUnicElementFereastra", Intreg()},
                 {"IDUnicOferta", Literal("VARCHAR(20)"), true},
                 {"CodUnicElement", Intreg(), true},
                 {"IDUnicProfil", Intreg(), true},
                 {"NrRama", Intreg()},
                 {"Cod", Text(50), true},
                 {"CodCuloare", Text(20), true},
                 {"Culoare", Text(200), true},
                 {"Denumire", Text(100), true},
                 {"Lungime", Real()},
                 {"Unghi1", Zecimal(7)},
                 {"Unghi2", Zecimal(7)}};
    d.Coloane += ColoaneLocatie;
    d.Coloane += ColoaneDefect;
    d.Coloane += ColoanePosturi(c.NrMaxPosturi);
    d.Coloane += {{"TipProfil", Text(30), true},
                  {"TipProfilSimplu", Intreg(), true},
                  {"TipProfilSimpluDupaUtilizare", Intreg()},
                  {"ExOpti", Literal("VARCHAR(1)"), true},
                  {"LivrarePeFer", Literal("VARCHAR(1)")}};

    d.Indecsi = {{"CodBare", "CodBare"},
                 {"NrFisierCNC", "NrFisierCNC"},
                 {"CodCicluProd", "CodCicluProd"},
                 {"CodUnicComanda", "CodUnicComanda"},
                 {"IDUnicOferta", "IDUnicOferta, CodUnicElement, IDUnicProfil"},
                 {"CodUnicOferta", "CodUnicOferta, CodUnicElement, IDUnicProfil"}};
    AdaugaIndecsiPosturi(d, c.NrMaxPosturi);

    d.Pasi = {Pas::Adauga("NumeFisier", Text(200)), Pas::Adauga("CodUnicElementFereastra", Intreg()),
              Pas::AdaugaSiUmple("LivrarePeFer", IngustFix(1)), Pas::Schimba("Culoare", Text(200))};
    d.Pasi += PasiAdauga(ColoaneLocatie);
    d.Pasi.push_back(Pas::Adauga("TipProfilSimpluDupaUtilizare", Intreg()));
    d.Pasi += PasiAdauga(ColoaneDefect);
    AdaugaPasiPosturi(d, c.NrMaxPosturi);
    return d;
}

TDefinitieTabel ConsumElement(const TContextTabele&) {
    TDefinitieTabel d = DefinitieConsumElemente();
    d.Indecsi = {{"IDUnicOferta", "IDUnicOferta, PrimulCodUnicElement"}}; // the counters join on it
    d.Pasi = {Pas::Adauga("MinuteNormareTotal", Real()),  Pas::Adauga("Pret", Real()),
              Pas::Adauga("FisaMontaj", IngustFix(1)),    Pas::Adauga("TermenAprovizionare", Intreg()),
              Pas::Adauga("PretFaraFormarePret", Real()), Pas::Adauga("UM", Text(10)),
              Pas::Adauga("GrupaCentraliz0", Text(20)),   Pas::Adauga("GrupaCentraliz1", Text(20)),
              Pas::Adauga("CodSimplu", Text(50)),         Pas::Adauga("CodCuloare", Text(20))};
    // From "Produs" on every column came later than the table.
    TColoane tarzii;
    for (bool gasit = false; const TColoana& coloana : d.Coloane) {
        gasit = gasit || coloana.Nume == u"Produs"_s;
        if (gasit) tarzii.push_back(coloana);
    }
    d.Pasi += {Pas::AdaugaLipsa(tarzii), Pas::Schimba("Cod_Mag", Text(50)), Pas::Schimba("CodSimplu", Text(50))};
    return d;
}

TDefinitieTabel Log(const TContextTabele&) {
    TDefinitieTabel d;
    d.Coloane = {{"Data", DataOra()},
                 {"AppName", Text(30), true},
                 {"UserName", Text(20), true},
                 {"UserNameSecundar", Text(20), true},
                 {"IDUnicOferta", Literal("VARCHAR(20)"), true},
                 {"CodUnicOferta", Intreg()},
                 {"Obiect", Text(100), true},
                 {"CodBare", Literal("VARCHAR(40)"), true},
                 {"Actiune", Text(50), true},
                 {"Msg", Text(250)},
                 {"MsgColor", Text(50)},
                 {"Text", Text(250)},
                 {"MemoryUsedKB", Intreg(), true},
                 {"ProcessId", IntregMare()},
                 {"ComputerName", Text(50)},
                 {"Statie", Text(20)},
                 {"Locatie", Text(20)},
                 {"Post", IntregMare()}};
    d.Indecsi = {{"UserName", "UserName, Actiune"}, {"Actiune", "Actiune"}, {"IDUnicOferta", "IDUnicOferta"}};
    d.Pasi = {Pas::Adauga("ProcessId", IntregMare()), Pas::Adauga("ComputerName", Text(50)),
              Pas::Adauga("CodUnicOferta", Intreg()), Pas::Adauga("Statie", Text(20)),
              Pas::Adauga("Locatie", Text(20)),       Pas::Adauga("Post", Intreg())};
    return d;
}

// ---- Fixed tables

TDefinitieTabel IDUnicOferta(const TContextTabele&) {
    return {.Coloane = {{"IDUnicOferta", Literal("VARCHAR(20)"), true},
                        {"ExportKemraSarnix", Intreg()}}, // 0 or Null: not sent, 200: sent, 500: refused
            .Indecsi = {{"IDUnicOferta", "IDUnicOferta"}},
            .Pasi = {Pas::Adauga("ExportKemraSarnix", Intreg())}};
}

TDefinitieTabel NV_Ver(const TContextTabele&) { return {.Coloane = {{"Ver", Intreg()}}}; }

TDefinitieTabel Utilizatori(const TContextTabele&) {
    return {.Coloane = {{"ID", Autonumar()},
                        {"UserName", Text(20)},
                        {"Nume", Text(50)},
                        {"Parola", Text(50)},
                        {"PrefixLogin", Text(20)},
                        {"AnulareCitireProprie", Literal("VARCHAR(1)")},
                        {"AnulareDoarDefectPropriu", Literal("VARCHAR(1)")},
                        {"CorectareDoarDefectPropriu", Literal("VARCHAR(1)")},
                        {"CampuriModifCentrCicluri", Ingust(1000)},
                        {"CampuriModifCentrComenzi", Ingust(1000)}},
            .CheieMySQL = "ID",
            .Indecsi = {{"ID", "ID", true, true}, {"UserName", "UserName", true}},
            .Pasi = {Pas::AdaugaSiUmple("AnulareCitireProprie", IngustFix(1)),
                     Pas::AdaugaSiUmple("PrefixLogin", IngustFix(20)),
                     Pas::AdaugaSiUmple("CampuriModifCentrCicluri", Ingust(1000)),
                     Pas::AdaugaSiUmple("CampuriModifCentrComenzi", Ingust(1000)), Pas::Sterge("ExportKemraSarnix"),
                     Pas::AdaugaSiUmple("AnulareDoarDefectPropriu", IngustFix(1)),
                     Pas::AdaugaSiUmple("CorectareDoarDefectPropriu", IngustFix(1))}};
}

TDefinitieTabel Posturi(const TContextTabele&) {
    const TTipColoana numere = Literal("VARCHAR(20)"), semn = Literal("VARCHAR(1)");
    return {
        .Coloane = {{"Cod", Intreg()},
                    {"Nume", Text(50)},
                    {"Culoare", Intreg()},
                    {"NrDocFer", numere},
                    {"NrTextFer", numere},
                    {"NrDocAcc", numere},
                    {"NrTextAcc", numere},
                    {"NrDocTerm", numere},
                    {"NrTextPr", numere},
                    {"NrImgPr", numere},
                    {"NrTabPr", numere},
                    {"CoduriTabPr", Text(10000)},
                    {"NrIntreb", numere},
                    {"MinuteManopera", Real()},
                    {"CoduriManopere", Text(5000)},
                    {"FiltruCitiri", Text(255)},
                    {"TipCitiri", Intreg()},
                    {"TipCitiri2", Intreg()},
                    {"BlocarePeUtilizator", semn},
                    {"BlocareRescanare", semn},
                    {"MinuteLogout", Intreg()},
                    {"BifeazaInOptimizare", semn},
                    {"BifeazaCicluProd", semn},
                    {"BifeazaFerSauAccPerComanda", semn},
                    {"LocatiiCcvInFormText", semn},
                    {"LocatiiBndStulpInFormText", semn},
                    {"FaraCantitate0InTabel", semn},
                    {"TipLimbajImpr1", Literal("VARCHAR(50)")},
                    {"TipLimbajImpr2", Literal("VARCHAR(50)")},
                    {"TipLimbajImpr3", Literal("VARCHAR(50)")},
                    {"TexteDefect", Text(1000000)},
                    {"DocFerBorder", Ingust(1000)},
                    {"DocAccBorder", Ingust(1000)},
                    {"DocTermBorder", Ingust(1000)},
                    {"cdsTexteSup", Blob(1000000)},
                    {"UtilizatoriPermisi", Text(10000)}},
        .Indecsi = {{"Cod", "Cod", true}},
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
                 Pas::AdaugaFiecare("TextLabel1;TextLabel2;TextLabel3", Ingust(60000)),
                 Pas::AdaugaFiecare("TipLimbajImpr1;TipLimbajImpr2;TipLimbajImpr3", Ingust(50)),
                 Pas::AdaugaFiecare("NrTextFer;NrDocAcc;NrTextAcc;NrDocTerm;NrIntreb", Ingust(20)),
                 Pas::Adauga("MinuteManopera", Real()),
                 Pas::Adauga("CoduriManopere", Ingust(5000)),
                 Pas::Adauga("FiltruCitiri", Text(255)),
                 Pas::DacaExista("TipContorCitiri", {Pas::Adauga("TipCitiri", Intreg()),
                                                     Pas::Ruleaza("UPDATE %1 SET TipCitiri=TipContorCitiri"),
                                                     Pas::Sterge("TipContorCitiri")}),
                 Pas::Adauga("TipCitiri2", Intreg()),
                 Pas::Adauga("CoduriTabPr", Text(10000)),
                 Pas::Adauga("TexteDefect", Text(1000000)),
                 Pas::AdaugaFiecare("DocFerBorder;DocAccBorder;DocTermBorder", Ingust(1000)),
                 Pas::Adauga("cdsTexteSup", Blob(1000000)),
                 Pas::AdaugaSiUmple("LocatiiCcvInFormText", IngustFix(1)),
                 Pas::AdaugaSiUmple("LocatiiBndStulpInFormText", IngustFix(1)),
                 Pas::AdaugaSiUmple("FaraCantitate0InTabel", IngustFix(1)),
                 Pas::AdaugaSiUmple("UtilizatoriPermisi", Text(10000))}};
}

TDefinitieTabel DispLivrare(const TContextTabele&) {
    return {.Coloane = {{"Numar", Intreg()},
                        {"Grupa", Intreg()},
                        {"CreatIn", Intreg(), true}, // yyyymmdd
                        {"Creat", DataOra()},
                        {"CreatDe", Text(20)},
                        {"Livrat", DataOra()},
                        {"CodTransport", Text(20)},
                        {"AddFromDevice", IngustFix(1)},
                        {"Observatii", Text(50000)}},
            .Indecsi = {{"Numar", "Numar", true}, {"Grupa", "Grupa"}, {"CreatIn", "CreatIn"}},
            .Pasi = {Pas::AdaugaSiUmple("Observatii", Text(50000)), Pas::Adauga("Grupa", Intreg()),
                     Pas::Indexeaza({"Grupa", "Grupa"}), Pas::Adauga("AddFromDevice", IngustFix(1))}};
}

TDefinitieTabel Transporturi(const TContextTabele&) {
    return {.Coloane = {{"Cod", Text(20)}, {"GreutateMaxKg", Zecimal(10)}}, .Indecsi = {{"Cod", "Cod", true}}};
}

TDefinitieTabel IntrebariFormular(const TContextTabele&) {
    return {.Coloane = {{"Numar", Intreg()},
                        {"Intrebare", Text(200)},
                        {"Raspunsuri", Text(500)}, // one a line
                        {"Lungime", Intreg()}},
            .Indecsi = {{"Numar", "Numar", true}}};
}

TDefinitieTabel ExportWndCode(const TContextTabele&) {
    return {.Coloane = {{"ID", Autonumar()},
                        {"AnOferta", Intreg()},
                        {"IDUnicOferta", Ingust(20)},
                        {"CodUnicElement", Intreg()}},
            .CheieMySQL = "ID",
            .Indecsi = {{"ID", "ID", false, true}}};
}

TDefinitieTabel ConfigClient(const TContextTabele&) {
    const TTipColoana semn = Ingust(1);
    return {.Coloane = {{"Cod", Text(20)},
                        {"Denumire", Text(50)},
                        {"ExVizualizare", semn},
                        {"Post", Intreg()},
                        {"Forma", Ingust(100000)},
                        {"BufferFerIntrePosturi_NrPost", Intreg()},
                        {"BufferFerIntrePosturi_Statie", Text(50)},
                        {"PrefixModifText20", Text(50)},
                        {"FisierSunetOK", Text(100)},
                        {"DoiUtilizatoriSimultan", semn},
                        {"Urmarire_PosturiFinalFer", Ingust(30)},
                        {"Urmarire_PosturiFinalAcc", Ingust(30)},
                        {"Urmarire_ListaOf", semn},
                        {"Urmarire_ListaDesenFer", semn},
                        {"Urmarire_DetaliiFer", semn},
                        {"Urmarire_ListaAcc", semn},
                        {"RaportOpti_RaportSecundar", semn}},
            .Indecsi = {{"Cod", "Cod", true}},
            .Pasi = {Pas::Sterge("CoefMulAfisCitiri"), Pas::Adauga("FisierSunetOK", Text(100)),
                     Pas::Adauga("DoiUtilizatoriSimultan", semn),
                     Pas::AdaugaFiecare("Urmarire_PosturiFinalFer;Urmarire_PosturiFinalAcc", Ingust(30)),
                     Pas::AdaugaFiecare("Urmarire_ListaOf;Urmarire_ListaDesenFer;Urmarire_DetaliiFer;"
                                        "Urmarire_ListaAcc;RaportOpti_RaportSecundar",
                                        semn)}};
}

TDefinitieTabel ConfigGestMob(const TContextTabele&) {
    const TTipColoana semn = Ingust(1);
    return {.Coloane = {{"Cod", Text(20)},
                        {"Denumire", Text(50)},
                        {"ExVizualizare", semn},
                        {"InregLocatie", semn},
                        {"InregLocatieCadru", semn},
                        {"InregLocatieProfil", semn},
                        {"CrearePachet", semn},
                        {"ContinutPachet", semn},
                        {"LivrareDupaNumar", semn},
                        {"LivrareDupaGrupa", semn},
                        {"LocatiiComanda", semn},
                        {"LocatiiTocCcv", semn},
                        {"GestiuneResturiDinOpti", semn},
                        {"Post", Intreg()}},
            .Indecsi = {{"Cod", "Cod", true}},
            .Pasi = {Pas::Adauga("Post", Intreg()), Pas::Adauga("LocatiiTocCcv", semn)}};
}

TDefinitieTabel SetariNVTalvik(const TContextTabele&) {
    return {.Coloane = {{"Categorie", Text(100)},
                        {"Denumire", Text(100)},
                        {"ValAnsiStr", IngustFix(10485760)},
                        {"ValStr", TextLung(10485760)},
                        {"ValInt", Intreg()},
                        {"ValFloat", Literal("DECIMAL(10,6)")},
                        {"ValBool", IngustFix(1)},
                        {"ValBlob", Document()}},
            .Indecsi = {{"Categorie", "Categorie, Denumire", true}}};
}

// ---- Summary sheets: the column list, the sheets, their members; for production cycles and for orders

TDefinitieTabel CampuriCentralizator(const TContextTabele&) {
    return {.Coloane = {{"Ordine", Intreg()},
                        {"Nume", Text(30)},
                        {"Descriere", Text(100)},
                        {"Tip", Text(30)},
                        {"Lungime", Intreg()},
                        {"RetineCineAModificat", IngustFix(1)},
                        {"Contor_TabelSursa", Text(20)},
                        {"Contor_Tip", Text(30)},
                        {"Contor_NrPost", Intreg()},
                        {"Contor_Filtru", Text(255)}},
            .Indecsi = {{"Nume", "Nume", true}},
            .Pasi = {Pas::Schimba("Contor_Tip", Text(30)), Pas::Adauga("RetineCineAModificat", IngustFix(1))}};
}

TDefinitieTabel NumarCentralizator(const TContextTabele&) {
    return {.Coloane = {{"Numar", Autonumar()},
                        {"DataExecutie", DataOra()},
                        {"UltimulRefresh", DataOra()},
                        {"Obs", Text(255)},
                        {"Obs2", Text(255)},
                        {"ID", Literal("VARCHAR(20)"), true}},
            .CheieMySQL = "Numar",
            .Indecsi = {{"Numar", "Numar", false, true}, {"ID", "ID"}, {"DataExecutie", "DataExecutie"}},
            .Pasi = {Pas::Adauga("Obs2", Text(255))}};
}

TDefinitieTabel CentrCicluriProd(const TContextTabele&) {
    return {.Coloane = {{"Numar", Intreg(), true}, {"CodCicluProd", Intreg(), true}, {"Ordine", Intreg()}},
            .Indecsi = {{"Numar1", "Numar", false, true}, {"CodCicluProd", "CodCicluProd", true}}};
}

TDefinitieTabel CentrComenzi(const TContextTabele&) {
    return {.Coloane = {{"Numar", Intreg(), true},
                        {"CodUnicComanda", Intreg(), true},
                        {"CodUnicOferta", Intreg(), true},
                        {"NumeFisier", Text(100), true},
                        {"Ordine", Intreg()}},
            .Indecsi = {{"Numar1", "Numar", false, true}, {"CodUnicComanda", "CodUnicComanda", true}}};
}
} // namespace

const std::vector<TTabelNVTalvik>& TabeleNVTalvik() {
    using P = TTabelNVTalvik;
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

const TTabelNVTalvik& TabelNVTalvik(QString TNVTalvikTableNames::*nume) {
    for (const TTabelNVTalvik& t : TabeleNVTalvik())
        if (t.Nume == nume) return t;
    throw EArgumentOutOfRangeException(u"TabelNVTalvik"_s);
}
