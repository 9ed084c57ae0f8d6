// The columns of an opening's hardware rows, and the look-ups that all work on such rows shares.
#include "design/model/opening/TabelSetFeronerie.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/data/KSClientDataSet.h"

namespace {

// Defines the columns of the hardware rows in one list and builds, copies and searches tables of
// such rows. The list becomes a shared set of field definitions, which gives new tables their
// columns and tells whether a table to be copied has the same ones. The look-ups work by moving
// the cursor of the table they are given, and the caller then reads the row found, so they must
// not be used on a table whose position is still needed.
struct TColoanaSet {
    const char16_t* Nume;
    TFieldType Tip;
    int Marime = 0;
};

// Order files hold the rows in this order of columns.
constexpr TColoanaSet Coloane[] = {
    {u"ID", ftInteger},
    {u"NrCrt", ftInteger}, // row of the catalogue's set
    {u"Sortare", ftInteger},
    {u"Cod", ftWideString, 30},
    {u"Culoare", ftWideString, 25},
    {u"Denumire", ftWideString, 100},
    {u"DenumireFurnizor", ftWideString, 50},
    {u"CantitateInit", ftFloat}, // as placed; 0 for a row that the user added
    {u"Cantitate", ftFloat},     // 0: the row is not used
    {u"InaltimeManer", ftInteger},
    {u"InaltimeManerCeruta", ftInteger},
    {u"Dornmass", ftFloat},
    {u"TipArticol", ftWideString, 20},
    {u"AfisatPeOferta", ftString, 1},
    {u"AfisCotaInDeb", ftString, 1},
    {u"Evitare1Bandou", ftInteger},
    {u"Evitare2Bandou", ftInteger},
    {u"Latura", ftString, 12},
    {u"Referinta", ftString, 15},
    {u"DesenInvers", ftString, 1},
    {u"Cota", ftFloat},
    {u"CotaProcent", ftFloat},
    {u"InvRAPID", ftInteger},
    {u"CanatInactiv", ftString, 1}, // not empty: a row of the inactive leaf
    {u"IntExt", ftString, 2},
    {u"Lungime", ftFloat},
    {u"Lungime2", ftFloat},
    {u"LungimeMin", ftFloat},
    {u"Lungime2Min", ftFloat},
    {u"LungimeStabilita", ftInteger}, // to which an extension is cut
    {u"MaxFalt", ftFloat},
    {u"LungFalt", ftFloat},
    // From here to "BlocList", but for "UM": written by the hardware drawing.
    {u"LungDinDesen", ftFloat},
    {u"C1", ftFloat},
    {u"C2", ftFloat},
    {u"LungTaiere1", ftFloat},
    {u"LungTaiere2", ftFloat},
    {u"UM", ftWideString, 3},
    {u"PozProfilRO", ftString, 3},
    {u"PozProfil2RO", ftString, 3},
    {u"PunctX", ftFloat},
    {u"PunctY", ftFloat},
    {u"X1DirCeasPeFalt", ftFloat},
    {u"X1EndDirCeasPeFalt", ftFloat},
    {u"X2DirCeasPeFalt", ftFloat},
    {u"X2EndDirCeasPeFalt", ftFloat},
    {u"Capat1DirCeasPeFalt", ftFloat},
    {u"Capat2DirCeasPeFalt", ftFloat},
    {u"Dir1Piesa", ftByte},
    {u"BlocList", ftWideMemo},
    {u"LocMontaj", ftString, 3},
    {u"Desen", ftWideMemo},
    {u"OrdineDesenare", ftInteger},
    {u"OrdinePozitionare", ftInteger},
    {u"CoteBlocatori", ftMemo},
    {u"CoduriBlocatori", ftWideMemo},
    {u"TipDesen1", ftString, 1},
    {u"TipDesen2", ftString, 1},
    {u"TipDesen3", ftString, 1},
    {u"TipDesen4", ftString, 1},
    {u"C_LuftMinCerut", ftFloat},
    {u"PosLatura", ftInteger}, // a TPozitieProfilSDSJ
    {u"ParentID", ftInteger},
    {u"ChildParentsIDs", ftString, 20},
    {u"SelectatManual", ftString, 1},
    {u"CodVechi", ftWideString, 30}, // the code that the user replaced
    {u"CodGrupaOpt", ftWideString, 20},
    {u"CodOpt", ftWideString, 30},
};

const TFieldDefs& StructuraSet() {
    // Built at the first call and shared from then on; callers get it as const and copy it into
    // their own table.
    static const TFieldDefs structura = [] {
        TFieldDefs campuri;
        for (const TColoanaSet& c : Coloane) campuri.Add(QString::fromUtf16(c.Nume), c.Tip, c.Marime);
        return campuri;
    }();
    return structura;
}

} // namespace

std::unique_ptr<TKSClientDataSet> CreeazaTabelSetFeronerie() {
    auto tabel = std::make_unique<TKSClientDataSet>();
    tabel->FieldDefs() = StructuraSet();
    tabel->SetIndexFieldNames(IndexSetFeronerie);
    tabel->CreateDataSet();
    // The log is switched off once the table exists, so rows that are placed or edited later leave
    // no change records behind.
    tabel->SetLogChanges(false);
    return tabel;
}

std::unique_ptr<TKSClientDataSet> CopiazaTabelSetFeronerie(TKSClientDataSet* Sursa) {
    if (!Sursa) return nullptr;
    auto copie = CreeazaTabelSetFeronerie();
    // A closed source gives an open, empty table, so just a null source leads to a null result.
    if (!Sursa->Active()) return copie;
    // The direct copy is kept for a source with exactly these columns. One whose columns differ,
    // for instance from an order file with another set of them, has its records transferred into
    // the new structure instead.
    if (Structura(*Sursa).SameStructure(StructuraSet()))
        CopiazaDateCDS(*copie, *Sursa);
    else
        InlocuiesteInregistrarileCDS(*copie, *Sursa);
    return copie;
}

// The test gets no argument: it reads fields of this same table, which stands on the row to be
// judged. Rows are visited in index order, so the index decides which of several matches is found.
bool CautaRand(TDataSet& Randuri, const std::function<bool()>& Test) {
    if (!Randuri.Active()) return false;
    for (Randuri.First(); !Randuri.Eof(); Randuri.Next())
        if (Test()) return true;
    return false;
}

bool CautaArticol(TDataSet& Articole, const QString& Cod) {
    // The check for an open table comes first, so Locate is not called on a closed one. After
    // false the current row is not the wanted article and must not be read as such.
    return Articole.Active() && Articole.Locate(u"Cod_Mag"_s, Cod);
}

TInaltimeManerArticol InaltimeManerArticol(const TDataSet& Articol) {
    // An article without a height gives 0, which differs from the -1 that the look-up by code
    // returns when there is no such article.
    return {CitesteCampInt(Articol, u"InaltimeManer"_s, 0), CitesteCampBool(Articol, u"InaltimeManerFixa"_s, false)};
}

TInaltimeManerArticol InaltimeManerArticol(TDataSet& Articole, const QString& Cod) {
    // This moves Articole to the article, so a caller that is in the middle of another article's
    // row loses its place.
    return CautaArticol(Articole, Cod) ? InaltimeManerArticol(Articole) : TInaltimeManerArticol();
}
