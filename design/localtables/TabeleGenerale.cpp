// The general tables of the local database: settings, extra fields, clients, users, dealers, logos and code lists.
#include "design/definitions/engine/Utilizatori.h"
#include "design/localtables/PasiLocali.h"
#include "platform/sql/SqlQuery.h"

namespace TabelLocal {
namespace {

// ---- Clients

// Before version 3.2.3 a client was known by seller and number: these, filled up from the date, become his identifier.
void DaIdentificatoriClientilor(const TStareActualizare& stare) {
    // The same width as the column IDUnicClient, Text(20), which PasiClienti adds before it calls
    // this step; a change of one needs a change of the other.
    constexpr int LungimeID = 20;
    TSqlQuery clienti(&stare.Con);
    clienti.Open(u"SELECT * FROM %1 WHERE IDUnicClient IS NULL"_s.arg(stare.Tabel));
    // The fields are looked up once and follow the cursor, so the loop reads every row through the
    // same references. DataCreare is sought with FindField instead, because the step may meet a
    // table without it; the null pointer is tested before use.
    const TField &vanzator = clienti.FieldByName(u"Vanzator"_s), &cod = clienti.FieldByName(u"CodClient"_s);
    const TField* data = clienti.FindField(u"DataCreare"_s);
    for (; !clienti.Eof(); clienti.Next()) {
        QString id = vanzator.AsString() + cod.DisplayText();
        // Seller and number come first and only the places left over are filled, from the end of
        // the date's text. Seller "AB" with number "123" makes 5 characters, so at most 15 from
        // the right end of the date follow. With 20 or more already there, nothing is added.
        if (data && id.size() < LungimeID) id += data->AsString().right(LungimeID - id.size());
        // CreatDe takes over the seller here because PasiClienti drops the column Vanzator soon
        // after. The values are bound as parameters, so a quote in a name cannot break the
        // statement; the table name alone is written into its text.
        stare.Con.Execute(
            u"UPDATE %1 SET IDUnicClient=:id, CreatDe=Vanzator WHERE Vanzator=:vanzator AND CodClient=:cod"_s.arg(
                stare.Tabel),
            {u"id"_s, id, u"vanzator"_s, vanzator.Value(), u"cod"_s, cod.Value()});
    }
}

// Takes the step by value and hands back the altered copy, so that the result of Adauga or Schimba
// can be wrapped right where it stands in a list of steps.
TPasActualizare CuImplicitGol(TPasActualizare pas) {
    pas.Implicit = QString();
    return pas;
}

// Gives the steps for the table of clients in the order in which they must run: first the move
// from seller and number to IDUnicClient, then the added and widened columns, and the indexes at
// the end, when the columns they cover have their final form.
TPasiActualizare PasiClienti() {
    // The order inside matters: IDUnicClient and CreatDe must exist before
    // DaIdentificatoriClientilor writes them, and CodClient, DataCreare and Vanzator may go only
    // after it has read them. DataCreare is dropped and added again to become a date with time;
    // its old content survives only as far as it went into the identifier.
    const TPasActualizare faraVanzator = DacaExista(
        u"Vanzator"_s, {Adauga(u"IDUnicClient"_s, Text(20)), Adauga(u"CreatDe"_s, Text(70)),
                        DacaExista(u"CodClient"_s, {Cheama(DaIdentificatoriClientilor)}),
                        Sterge(u"CodClient, DataCreare"_s), Adauga(u"DataCreare"_s, DataOra()), Sterge(u"Vanzator"_s)});
    // Versions are written as one number, major * 1000000 + minor * 1000 + patch: 3002002 is
    // 3.2.2, the last one before the new identifier. CodClient, dropped by that first step, comes
    // back further down as a column that is never null.
    return {
        LaVersiunile(1, 3002002, {faraVanzator}),
        Adauga(u"CategorieClient"_s, TextLung(20)),
        AdaugaFiecare(u"CIF, NrRegCom"_s, TextLung(30)),
        AdaugaNotNull(u"CodClient"_s, Text(20), {}),
        Adauga(u"Judet"_s, Text(20)),
        Schimba(u"eMail, Strada"_s, Text(100)),
        CuImplicitGol(Adauga(u"PersoanaJuridica"_s, IngustFix(1))),
        Redimensioneaza(u"Nume1"_s, Text(100), IndexPe(u"Nume1"_s), NotNull),
        Adauga(u"Nume3"_s, Text(100)),
        CuImplicitGol(Schimba(u"Nume2, Nume3"_s, Text(100))),
        Schimba(u"Oras"_s, Text(40)),
        Schimba(u"CodPostal"_s, Text(20)),
        Schimba(u"CreatDe"_s, Text(70)),
        Indexeaza(IndexPe(u"CodClient"_s)),
        Indexeaza(IndexPe(u"CIF"_s)),
        Indexeaza(IndexPe(u"Nume1"_s)),
    };
}

// ---- Users

constexpr int UltimulDreptDinBlob = 42;

// Marks the column of a right for the users whom the older column "Rights" grants it.
void PreiaDreptul(const TStareActualizare& stare, int drept) {
    // Reads all users once for a single right, so PasiUtilizatori causes one such pass for each
    // right kept in the blob. Users without the right are not written; their column stays as the
    // adding step left it.
    TSqlQuery utilizatori(&stare.Con);
    utilizatori.Open(u"SELECT UserName, Rights FROM "_s + stare.Tabel);
    for (; !utilizatori.Eof(); utilizatori.Next()) {
        const QString nume = utilizatori.Fields(0).AsString();
        // The user name goes into the test along with the bytes, so the same blob need not mean
        // the same rights for two users. Fields(0) and Fields(1) follow the order of the columns
        // in the SELECT above.
        if (DreptAcordatDinBlob(nume, drept, utilizatori.Fields(1).AsBytes()))
            stare.Con.Execute(u"UPDATE %1 SET R%2='X' WHERE UserName=:nume"_s.arg(stare.Tabel).arg(drept),
                              {u"nume"_s, nume});
    }
}

// Builds the list in three parts: plain columns, one column for each right of the old blob, and
// then the rights and widenings that depend on these. Rows without a user name are deleted first,
// since UserName is the key by which PreiaDreptul finds its row and over which the unique index is
// laid.
TPasiActualizare PasiUtilizatori() {
    TPasiActualizare pasi = {
        Ruleaza(u"DELETE FROM %1 WHERE UserName IS NULL"_s),
        AdaugaSiUmple(u"Dezactivat"_s, IngustFix(1)),
        AdaugaFiecare(u"FiltruObligOferte, FiltruObligComenzi, FiltruObligComenziEx"_s, Text(200)),
        Adauga(u"SeriiPermise"_s, Text(5000)),
        Adauga(u"Dealer"_s, Text(30)),
        Adauga(u"SetariTalvikWebServer"_s, Blob(1000000)),
        Adauga(u"Grupa"_s, Text(20)),
        Adauga(u"GrupaBazaDate"_s, Text(30)),
        Adauga(u"ZoneOfertare"_s, Text(100)),
        Adauga(u"ListaContainere"_s, Text(1000)),
        Adauga(u"FisierNesalvat"_s, Blob(ZeceMB)),
        Adauga(u"Prenume"_s, Text(40)),
        Adauga(u"email"_s, Text(100)),
        Adauga(u"Functie"_s, Text(30)),
        Adauga(u"NewPassword"_s, Blob(ZeceMB)),
        Adauga(u"UserNameTalvik"_s, Text(20)),
    };
    // The bound is included: R0 to R42 give 43 steps. Rights above it are not read from the blob
    // and have their own steps below.
    for (int drept = 0; drept <= UltimulDreptDinBlob; ++drept) {
        // The number is captured by value because the steps run long after this loop has ended; a
        // reference to the loop variable would then point at nothing. The call hangs on the step
        // that adds the column, so that the column is there when it is written.
        const TPasActualizare preia = Cheama([drept](const TStareActualizare& stare) { PreiaDreptul(stare, drept); });
        pasi.push_back(Adauga(u"R%1"_s.arg(drept), Varchar(1), {preia}));
    }
    // R43 starts as a copy of R0 and so must come after the loop, which adds and fills R0. R44
    // starts as "X" for the users already in the table.
    return pasi += {
               Adauga(u"R43"_s, Varchar(1), {Ruleaza(u"UPDATE %1 SET R43=R0"_s)}),
               AdaugaSiUmple(u"R44"_s, Varchar(1), u"X"_s),
               Redimensioneaza(u"UserName"_s, Text(70), IndexUnic(u"UserName"_s)),
               Schimba(u"Dealer"_s, Text(30)),
               Indexeaza(IndexUnic(u"UserName"_s)),
           };
}

// ---- Code lists

TDefinitieTabel ListaDeCoduri(bool cuCuloare, TPasiActualizare pasi) {
    // Column order is that of the new table: code, name, the colour if asked for, then the
    // visibility flag. The unique index on Cod keeps a code from being entered twice in one list.
    TColoane coloane = {{u"Cod"_s, Text(20)}, {u"Denumire"_s, Text(50)}};
    if (cuCuloare) coloane.push_back({u"RGB"_s, Intreg()});
    coloane.push_back({u"Vizibil"_s, Varchar(1)});
    return {.Coloane = coloane, .Indecsi = {IndexUnic(u"Cod"_s)}, .Pasi = std::move(pasi)};
}

} // namespace

// The static is built at the first call and lives until the program ends, so the returned
// reference stays valid and later calls cost nothing. The other table functions work the same way.
// This table has no index and no upgrade steps.
const TDefinitieTabel& NV_Ver() {
    static const TDefinitieTabel tabel{.Coloane = {{u"Ver"_s, Intreg()}}};
    return tabel;
}

const TDefinitieTabel& SetariDateLoc() {
    // A setting is found by the pair of category and name, which the unique index, named after its
    // first column, keeps single. PreiaGaurile in TabeleMasini.cpp reads ValStr by this pair and
    // counts on getting at most one row. There is one value column for each kind of value.
    static const TDefinitieTabel tabel{
        .Coloane = Desfasoara({
            {u"Categorie"_s, Text(100)},
            {u"Denumire"_s, Text(200)},
            {u"ValAnsiStr"_s, IngustFix(ZeceMB)},
            {u"ValStr"_s, TextLung(ZeceMB)},
            {u"ValInt"_s, Intreg()},
            {u"ValFloat"_s, Decimal(10, 6)},
            {u"ValBool"_s, IngustFix(1)},
            {u"ValBlob"_s, Blob(ZeceMB)},
        }),
        .Indecsi = {IndexUnic(u"Categorie"_s, u"Categorie, Denumire"_s)},
        .Pasi = {Adauga(u"Denumire"_s, TextLung(200)), Adauga(u"ValAnsiStr"_s, IngustFix(ZeceMB)),
                 Adauga(u"ValBlob"_s, Blob(ZeceMB))},
    };
    return tabel;
}

const TDefinitieTabel& CampuriSupOfCom() {
    // Desfasoara turns a list such as "Ordine, Nume" into one column for each name, all of the
    // same type. Ordine is thus a text, and SQL sorts it as such: "10" comes before "2". The
    // unique index allows one definition for each field name.
    static const TDefinitieTabel tabel{
        .Coloane = Desfasoara({
            {u"Ordine, Nume"_s, Varchar(50)},
            {u"Descriere"_s, Text(100)},
            {u"Tip"_s, Varchar(30)},
            {u"Lungime"_s, Intreg()},
            {u"VizibilInOferte, VizibilInComenzi, VizibilInComenziEx, SeCopiazaDinOferteInCom, "
             u"SeCopiazaDinComInComEx, EditabilInOferte, EditabilInCom, EditabilInComEx"_s,
             Literal("CHAR(1)")},
            {u"ListaValori"_s, Blob(50000)},
            {u"DoarListaValori, SiPentruAtrium, DataSiUserModif"_s, Literal("CHAR(1)")},
            {u"UtilizatoriEditare, UtilizatoriVizualizare"_s, Text(10000)},
            {u"ParametriAccesorii, ListaOptiuniSel"_s, Text(200)},
            {u"VariabilaRaport, VarFormarePret, FuncPostProcesare"_s, Text(100)},
        }),
        .Indecsi = {IndexUnic(u"Nume"_s)},
        .Pasi =
            {
                Adauga(u"Descriere"_s, Text(100)),
                Adauga(u"ListaValori"_s, Blob(50000)),
                AdaugaFiecare(u"DoarListaValori, SiPentruAtrium, DataSiUserModif"_s, IngustFix(1)),
                AdaugaFiecare(u"UtilizatoriEditare, UtilizatoriVizualizare"_s, Text(10000)),
                AdaugaFiecare(u"ParametriAccesorii, ListaOptiuniSel"_s, Text(200)),
                AdaugaFiecare(u"VariabilaRaport, VarFormarePret, FuncPostProcesare"_s, Text(100)),
                Adauga(u"Ordine"_s, Text(50)),
            },
    };
    return tabel;
}

const TDefinitieTabel& Clienti() {
    // IDUnicClient is the key. CodClient has a plain index since it is empty by default and many
    // clients may share the empty value. A column or width changed here reaches only new tables;
    // those already in use need a matching step in PasiClienti.
    static const TDefinitieTabel tabel{
        .Coloane = Desfasoara({
            {u"CreatDe"_s, Text(70)},
            {u"CodClient"_s, Text(20), NotNull, ImplicitGol},
            {u"CategorieClient"_s, Text(20)},
            {u"IDUnicClient"_s, Varchar(20), NotNull, ImplicitGol},
            {u"Titlu"_s, Text(20)},
            {u"Nume1"_s, Text(100), NotNull, ImplicitGol},
            {u"Nume2, Nume3"_s, Text(100)},
            {u"Tel, Mobil, Fax"_s, Text(20)},
            {u"eMail, Strada"_s, Text(100)},
            {u"CodPostal"_s, Text(20)},
            {u"Oras"_s, Text(40)},
            {u"Judet, Tara"_s, Text(20)},
            {u"DataCreare"_s, DataOra()},
            {u"CIF"_s, Text(30)},
            {u"NrRegCom"_s, Text(20)},
            {u"PersoanaJuridica"_s, Ingust(1)},
        }),
        .Indecsi = {IndexUnic(u"IDUnicClient"_s), IndexPe(u"CodClient"_s), IndexPe(u"CIF"_s), IndexPe(u"Nume1"_s)},
        .Pasi = PasiClienti(),
    };
    return tabel;
}

const TDefinitieTabel& UsersList() {
    // The rights R0 to R44 must agree with the steps in PasiUtilizatori, so a new right needs its
    // name in the list here and a step there. Rights, the old blob, has to stay as long as
    // PreiaDreptul reads it.
    static const TDefinitieTabel tabel{
        .Coloane = Desfasoara({
            {u"Grupa"_s, Text(20)},
            {u"UserName"_s, Text(70), NotNull},
            {u"Cod"_s, Text(10)},
            {u"NumeIntreg, Prenume, Tel"_s, Text(40)},
            {u"email"_s, Text(100)},
            {u"Functie, Dealer, GrupaBazaDate"_s, Text(30)},
            {u"ZoneOfertare"_s, Text(100)},
            {u"ListaContainere"_s, Text(1000)},
            {u"FisierNesalvat, Password, NewPassword"_s, Blob(ZeceMB)},
            {u"Dezactivat"_s, Varchar(1)},
            {u"Rights"_s, Blob(ZeceMB)},
            {u"R0, R1, R2, R3, R4, R5, R6, R7, R8, R9, R10, R11, R12, R13, R14, R15, R16, R17, R18, "
             u"R19, R20, R21, R22, R23, R24, R25, R26, R27, R28, R29, R30, R31, R32, R33, R34, R35, "
             u"R36, R37, R38, R39, R40, R41, R42, R43, R44"_s,
             Varchar(1)},
            {u"UserNameTalvik"_s, Text(20)},
            {u"cdsFiltreOferte, cdsFiltreComenzi, cdsFiltreComenziEx"_s, Blob(ZeceMB)},
            {u"FiltruObligOferte, FiltruObligComenzi, FiltruObligComenziEx"_s, Text(200)},
            {u"SeriiPermise"_s, Text(5000)},
            {u"SetariTalvikWebServer"_s, Blob(1000000)},
        }),
        .Indecsi = {IndexUnic(u"UserName"_s)},
        .Pasi = PasiUtilizatori(),
    };
    return tabel;
}

const TDefinitieTabel& UserSettings() {
    // One row for each user, held by the unique index on UserName. Rows without a name go before
    // the column is resized, and the index is handed to that step because it covers the very
    // column being changed.
    static const TDefinitieTabel tabel{
        .Coloane = Desfasoara({
            {u"UserName"_s, Text(70)},
            {u"Introducere, Incheiere, Logo"_s, Blob(ZeceMB)},
            {u"LogoXmm, LogoYmm"_s, Intreg()},
            {u"Subsol, Subsol2"_s, Memo(4000)},
            {u"DataFisLogo"_s, DataOra()},
            {u"EmailPersCFU"_s, Text(100)},
            {u"ReplayTo"_s, Text(40)},
        }),
        .Indecsi = {IndexUnic(u"UserName"_s)},
        .Pasi =
            {
                Ruleaza(u"DELETE FROM %1 WHERE UserName IS NULL"_s),
                Redimensioneaza(u"UserName"_s, Text(70), IndexUnic(u"UserName"_s)),
                Schimba(u"EmailPersCFU"_s, Text(100)),
            },
    };
    return tabel;
}

const TDefinitieTabel& Actiuni() {
    // Rows are numbered by the database through NrInreg, so they can be put in order of entry even
    // when two carry the same Data. The steps only widen columns; none is added to an older table.
    static const TDefinitieTabel tabel{
        .Coloane = Desfasoara({
            {u"NrInreg"_s, Autonumar()},
            {u"UserName"_s, Text(70)},
            {u"Data"_s, DataOra()},
            {u"Actiune"_s, Text(50)},
            {u"CodUnicOferta, CodUnicComanda"_s, Intreg()},
            {u"IDUnicOferta"_s, Varchar(20)},
            {u"CodIntern, CodIntern2"_s, Text(70)},
            {u"NumeFisier"_s, Text(200)},
            {u"Obs"_s, Text(100)},
        }),
        .Indecsi = {IndexAutonumarUnic(u"NrInreg"_s)},
        .Pasi = {Schimba(u"CodIntern, CodIntern2"_s, Text(70)), Schimba(u"NumeFisier"_s, Text(200)),
                 Schimba(u"UserName"_s, Text(70))},
    };
    return tabel;
}

const TDefinitieTabel& Dealer() {
    // NrCheie is converted only where it is not yet a text, which the predicate asks of the column
    // itself and not of the program version. SubIndex wraps the change together with the unique
    // index, because that index covers the column whose type changes.
    static const TDefinitieTabel tabel{
        .Coloane = Desfasoara({
            {u"NrCheie"_s, Varchar(20)},
            {u"CodPunctOfertare"_s, Text(20)},
            {u"Dealer"_s, Text(30)},
            {u"Nume"_s, Text(40)},
            {u"email"_s, Text(100)},
            {u"Tara"_s, Text(20)},
            {u"Oras"_s, Text(40)},
            {u"Adresa"_s, Text(60)},
            {u"Tel"_s, Text(30)},
            {u"Limba"_s, Text(20)},
            {u"ZonaLivrare"_s, Text(30)},
        }),
        .Indecsi = {IndexUnic(u"NrCheie"_s)},
        .Pasi =
            {
                DacaColoana(
                    u"NrCheie"_s, [](const TField& camp) { return KindOf(camp.DataType()) != ckText; },
                    SubIndex(Schimba(u"NrCheie"_s, Ingust(20)), IndexUnic(u"NrCheie"_s))),
                Schimba(u"email"_s, Ingust(100)),
                Adauga(u"ZonaLivrare"_s, Text(30)),
                Schimba(u"Dealer"_s, Text(30)),
                AdaugaFiecare(u"Tara, Limba"_s, Text(20)),
            },
    };
    return tabel;
}

const TDefinitieTabel& Logo() {
    // A logo is identified by NrUnic; ID, in spite of its name, is a column with date and time.
    // The index step serves older tables and asks for a plain index, while a new table gets a
    // unique one.
    static const TDefinitieTabel tabel{
        .Coloane = Desfasoara({
            {u"NrUnic"_s, Intreg()},
            {u"Denumire"_s, Text(50)},
            {u"Logo"_s, Blob(ZeceMB)},
            {u"LogoXmm, LogoYmm"_s, Intreg()},
            {u"Subsol, Subsol2"_s, Memo(4000)},
            {u"ID"_s, DataOra()},
        }),
        .Indecsi = {IndexUnic(u"NrUnic"_s)},
        .Pasi = {Adauga(u"Subsol2"_s, Memo(4000)), Indexeaza(IndexPe(u"NrUnic"_s))},
    };
    return tabel;
}

const TDefinitieTabel& IntInc() {
    // Makes the step that turns one text column into a blob, and only where its type is not ftBlob
    // yet, so a later upgrade leaves a converted column alone. The lambda is made at every call
    // but used just at the first, when the static is built.
    const auto inBlob = [](const QString& coloana) {
        return DacaColoana(coloana, [](const TField& camp) { return camp.DataType() != ftBlob; },
                           {Schimba(coloana, Blob(ZeceMB))});
    };
    static const TDefinitieTabel tabel{
        .Coloane = Desfasoara({
            {u"NrUnic"_s, Intreg()},
            {u"Denumire"_s, Text(50)},
            {u"Introducere, Incheiere"_s, Blob(ZeceMB)},
        }),
        .Indecsi = {IndexUnic(u"NrUnic"_s)},
        .Pasi = {inBlob(u"Introducere"_s), inBlob(u"Incheiere"_s)},
    };
    return tabel;
}

const TDefinitieTabel& DepozitZonal() {
    // Older lists get Vizibil with "X" in the rows they already hold, where a column merely added
    // would leave these without a value.
    static const TDefinitieTabel tabel =
        ListaDeCoduri(true, {AdaugaSiUmple(u"Vizibil"_s, IngustFix(1), u"X"_s), Adauga(u"RGB"_s, Intreg())});
    return tabel;
}

const TDefinitieTabel& CoduriCuCuloare() {
    // One definition for several tables, named in the header: a change here alters each of them.
    // Unlike in DepozitZonal, the steps bring only the colour and leave Vizibil as it is.
    static const TDefinitieTabel tabel = ListaDeCoduri(true, {Adauga(u"RGB"_s, Intreg())});
    return tabel;
}

const TDefinitieTabel& CoduriFaraCuloare() {
    // Without the colour and without steps: a column added to ListaDeCoduri would reach new
    // tables, but existing ones only after a step is given here.
    static const TDefinitieTabel tabel = ListaDeCoduri(false, {});
    return tabel;
}

const TDefinitieTabel& Variabile() {
    // A pair of name and value, the name being single by its unique index. No steps are given, so
    // another width would hold for new tables only.
    static const TDefinitieTabel tabel{
        .Coloane = {{u"Cod"_s, IngustFix(30)}, {u"Valoare"_s, TextLung(250)}},
        .Indecsi = {IndexUnic(u"Cod"_s)},
    };
    return tabel;
}

const TDefinitieTabel& CoduriExProfile() {
    // The single column has no index, so the table itself accepts the same code twice.
    static const TDefinitieTabel tabel{.Coloane = {{u"Cod"_s, Text(30)}}};
    return tabel;
}

const TDefinitieTabel& SchimbCodGestiune() {
    // The unique index is on the old code alone: "A" can lead to just one new code, while "A" and
    // "B" may both lead to "C".
    static const TDefinitieTabel tabel{
        .Coloane = Desfasoara({{u"CodVechi, CodNou"_s, Text(30)}}),
        .Indecsi = {IndexUnic(u"CodVechi"_s)},
    };
    return tabel;
}

} // namespace TabelLocal
