// The queries on orders in work ("Comenzi") and on those whose execution has ended ("ComenziEx"), and their files.
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/DateLoc.h"

namespace {

// The key column serves both the orders table and the tables of ended orders, so the readers below
// differ just in the table they name.
const QString Comenzi = u"Comenzi"_s, CheiaComenzii = u"CodUnic"_s;

// The list of orders shows the number of sashes between these two groups.
const QString PrimeleColoane =
    u"CodUnic, CodIntern, CodIntern2, CreatDe, InregistratDe, TrimisDe, IDUnicClient, "
    u"CodClient, Nume, Nume2, Nume3, CIF, NrOferta, Elemente, Obs, TrecutInProdDe, "
    u"DataTrecutInProd, DataModificare, Salvari, DataLivrareInitiala, DataLivrare, DataMontaj, "
    u"DataDeLansatExec, DataLansareExec, DocumenteListate, ScazutDinStoc, IDUnicOferta, "
    u"CodUnicGrupa, CodCicluProd, CodUnicOferta, CodPunctOfertare, Dealer, OrasLivrare, "
    u"JudetLivrare, TaraLivrare, CodSetariMasini, NrFisiereCNC, DZ_Cod, CP_Cod, FT_Cod, "
    u"Div1_Cod, TotalSuprafata, TotalFerestreUsi, TotalFerestre, TotalUsi, TotalUsiBalcon, "
    u"TotalTermopane, TotalPaneluri, TotalGeneralFerUsi, TotalGeneralPret, "
    u"TotalGeneralPretVal, ProcentAdaus, ProcentRabat, ProcentRabat2, TotalRame"_s;
// Neither this list nor the one above begins or ends with a comma; whoever joins them must put one
// between.
const QString UltimeleColoane =
    u"NumeFisier, SerieProfile, SubSerieProfile, Culoare, CuloareAplInt, CuloareAplExt, "
    u"CuloareAplFlt, CuloarePlcExt, CuloarePlcExtObs, Bolte, AreFormeNereg, AreFeronerieDeUsa, "
    u"CoduriToc, CoduriCcv, CoduriBndStulp, CoduriBagheta, CoduriPrSup, GrupeAccesorii, "
    u"FurnizoriFeronerie, GrupeFeronerie, SeturiFeronerie, MarciFeronerie, TipuriMontaj, "
    u"TipuriFerestre, OptiuniSelectabile, DeschisDe, InLucru"_s;

// Orders that have ended carry who closed the execution and when, the passage through the store
// and the real delivery date. DeschisDe and InLucru are missing here, so a column added to the
// lists above does not appear here by itself.
const QString ColoaneComenziEx =
    u"CodUnic, CodIntern, CodIntern2, CreatDe, InregistratDe, TrimisDe, IDUnicClient, "
    u"CodClient, Nume, Nume2, Nume3, CIF, NumeFisier, NrOferta, Elemente, Obs, TrecutInProdDe, "
    u"DataTrecutInProd, DataModificare, Salvari, DataDeLansatExec, DataLansareExec, "
    u"IncheiereExecDe, DataIncheiereExec, DataLivrareInitiala, DataLivrare, DataMontaj, "
    u"IntratInMagazie, IesitDinMagazie, DataRealaLivrare, DocumenteListate, ScazutDinStoc, "
    u"IDUnicOferta, CodUnicGrupa, CodCicluProd, CodUnicOferta, CodPunctOfertare, Dealer, "
    u"OrasLivrare, JudetLivrare, TaraLivrare, CodSetariMasini, NrFisiereCNC, DZ_Cod, CP_Cod, "
    u"FT_Cod, Div1_Cod, TotalSuprafata, TotalFerestreUsi, TotalFerestre, TotalUsi, "
    u"TotalUsiBalcon, TotalTermopane, TotalPaneluri, TotalGeneralFerUsi, TotalGeneralPret, "
    u"TotalGeneralPretVal, ProcentAdaus, ProcentRabat, ProcentRabat2, TotalRame, SerieProfile, "
    u"SubSerieProfile, Culoare, CuloareAplInt, CuloareAplExt, CuloareAplFlt, CuloarePlcExt, "
    u"CuloarePlcExtObs, Bolte, AreFormeNereg, AreFeronerieDeUsa, CoduriToc, CoduriCcv, "
    u"CoduriBndStulp, CoduriBagheta, CoduriPrSup, GrupeAccesorii, FurnizoriFeronerie, "
    u"GrupeFeronerie, SeturiFeronerie, MarciFeronerie, TipuriMontaj, TipuriFerestre, "
    u"OptiuniSelectabile"_s;

} // namespace

// The condition 1=2 matches no row, so the query brings back the columns of the table without its
// data. They are then split by type: blobs go to one list, the rest to the other, both in table
// order and joined by bare commas.
void TDateLoc::CompleteazaListeCampuriComenzi() {
    TSqlQuery sonda(&ucDL);
    sonda.Open(u"SELECT * FROM Comenzi WHERE 1=2"_s);
    QStringList bloburi, celelalte;
    for (int i = 0; i < sonda.FieldCount(); ++i)
        (sonda.Fields(i).DataType() == ftBlob ? bloburi : celelalte) << sonda.Fields(i).FieldName();
    ListaCampuriComenziFaraBlob = celelalte.join(u',');
    ListaCampuriBlobComenzi = bloburi.join(u',');
}

// Prepares the query but leaves it closed; the caller opens it. The filter and its parameters are
// copied first, because the restriction on what the user may see can extend both.
void TDateLoc::SeteazaSQLQueryComenzi(TSqlQuery& sqlq, const QString& sFiltru, const QVariantList& AParams) {
    QString filtru = sFiltru;
    QVariantList parametri = AParams;
    // The filter 1=0 asks for an empty list, so a restriction would change nothing. The comparison
    // is on the exact text: "1 = 0" would still get the restriction.
    if (filtru != u"1=0"_s) FNVEng->FunctiiNV()->AdaugaFiltruVizualizareOferte(filtru, parametri);
    // The sashes are computed by the server: with TotalRame 7 and TotalFerestreUsi 3 the list
    // shows 4. If one of the two is Null, so is the result.
    const QString coloane = PrimeleColoane + u", (TotalRame-TotalFerestreUsi) AS TotalCercevele, "_s + UltimeleColoane;
    PregatesteInterogarea(
        sqlq, u"SELECT "_s + CuCampuriSup(coloane, Comenzi) + u"\r\nFROM Comenzi"_s + ClauzaWhere(filtru), parametri);
}

// Loads a single order into the shared query uqComenzi2. It gets neither the computed
// TotalCercevele, nor the supplementary columns, nor the restriction on viewing that the list has.
void TDateLoc::SeteazaSQLQueryComenzi2CuCodUnic(int CodUnic) {
    PregatesteInterogarea(uqComenzi2,
                          u"SELECT %1, %2 FROM Comenzi WHERE (CodUnic=:cod)"_s.arg(PrimeleColoane, UltimeleColoane),
                          {u"cod"_s, CodUnic});
}

// Returns false, with the query untouched, when the table for that date is missing and may not be
// created. On true the query is prepared but still closed.
bool TDateLoc::SeteazaSQLQueryComenziExX(TSqlQuery& sqlq, TDateTime Data, const QString& sFiltru,
                                         const QVariantList& AParams, int NrMaxArticole, bool swCreazaDacaNuExista) {
    // This call must come first: the table names used below are read from the members after it,
    // also when it returns false and the tables are created under those names.
    if (!SeteazaTabelComenziEx(Data)) {
        if (!swCreazaDacaNuExista) return false;
        CreateTableComenziEx(FsNumeTabelComenziEx, FsNumeTabelComenziEx2, ucDL);
    }
    QString filtru = sFiltru;
    QVariantList parametri = AParams;
    FNVEng->FunctiiNV()->AdaugaFiltruVizualizareOferte(filtru, parametri);
    // Top and Limit are both written in, since at most one of them yields text for a given server.
    const QString sql = u"SELECT "_s + Top(NrMaxArticole) + CuCampuriSup(ColoaneComenziEx, FsNumeTabelComenziEx) +
                        u"\r\nFROM "_s + FsNumeTabelComenziEx + ClauzaWhere(filtru) + Limit(NrMaxArticole);
    PregatesteInterogarea(sqlq, sql, parametri);
    return true;
}

// The result is empty when no order has this code, which differs from an order whose field holds
// no bytes.
std::optional<QByteArray> TDateLoc::SalveazaInStreamCampDinComanda(int CodUnic, const QString& FieldN) {
    return CitesteBlob(FieldN, Comenzi, CheiaComenzii, CodUnic);
}

std::optional<QByteArrayList> TDateLoc::SalveazaInStreamCampuriDinComanda(int CodUnic, const QString& FieldNames) {
    return CitesteBloburi(FieldNames, Comenzi, CheiaComenzii, CodUnic);
}

// Without a table name it reads from the one that FsNumeTabelComenziEx2 holds at that moment, so
// the outcome then depends on which date was set last.
std::optional<QByteArray> TDateLoc::SalveazaInStreamCampDinComandaEx2(int CodUnic, const QString& FieldN,
                                                                      const QString& sNumeTabel) {
    const QString tabel = sNumeTabel.isEmpty() ? FsNumeTabelComenziEx2 : sNumeTabel;
    // A missing table is reported just like a missing order, instead of letting the SELECT fail.
    if (!TableExists(tabel)) return {};
    return CitesteBlob(FieldN, tabel, CheiaComenzii, CodUnic);
}

// The caller must name an existing table here: no default stands in for an empty name. The values
// come back in the order of FieldNames.
std::optional<QByteArrayList> TDateLoc::SalveazaInStreamCampuriDinComandaEx2(int CodUnic, const QString& FieldNames,
                                                                             const QString& sNumeTabel) {
    return CitesteBloburi(FieldNames, sNumeTabel, CheiaComenzii, CodUnic);
}
