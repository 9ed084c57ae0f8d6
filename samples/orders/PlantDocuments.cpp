// Runs the sample plant's reports.
#include "samples/orders/PlantDocuments.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/data/Perechi.h"
#include "containers/FisierPartajat.h"
#include "design/calculation/cutting/CalculareDimDebitare.h"
#include "design/definitions/engine/DateNVTalvikIntf.h"
#include "design/definitions/model/DefinitiiRapoarte.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/DateLoc.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/window/FereastraUsa.h"
#include "design/optimisation/bars/OptiProfile.h"
#include "design/orders/ComandaCFU.h"
#include "design/reports/runner/Listare.h"
#include "design/reports/tables/DateList.h"
#include "platform/base/Check.h"

#include <QBuffer>
#include <QMap>

namespace {

// The same value goes into the drawn bar and into C_Total of its row, so the drawing and the table
// agree.
constexpr double BarHeight = 160; // mm, for every profile of a cutting plan: the labels of its pieces fit inside

// Runs one report into memory. The options are taken by value because the stream pointer is
// written into them, which leaves the caller's copy without a pointer to this local buffer.
QByteArray Document(TComandaCFU& order, const QString& report, TSalvareDocument how) {
    QBuffer bytes;
    how.AOutStream = &bytes;
    const TListare::TDocumentSalvat saved = StartReports(*order.FNVEng).SaveDocToStream(order, report, how);
    // An empty file name is the sign of failure. The exception carries the report's name, the
    // runner's message and the engine log.
    if (saved.Fisier.isEmpty()) throw Exception(u"%1: %2 %3"_s.arg(report, saved.Mesaj, order.FNVEng->Log.join(u' ')));
    return bytes.data();
}

TImpartireAfis AsDrawn(const TOptimizat& bar) {
    // Both this initialiser and the one for the pieces are positional, so the values must stay in
    // the field order of the types they fill.
    TImpartireAfis drawn{double(bar.Lung), BarHeight, bar.swRestulSeTaieInDoua, bar.LungRamas, {}};
    for (const TDeOptimizat& piece : bar.Profile)
        drawn.Profile.push_back({piece.LungTaiere, piece.LungTotal, piece.LungInitial, piece.GrosT, piece.Unghi1,
                                 piece.Unghi2, piece.ExDebInOpti});
    return drawn;
}

// Pictures for the Img columns are made in the smaller size, and the window drawings for the Doc
// columns in the larger one.
constexpr int PictureSize = 320, DrawingSize = 500, Border = 10; // pixels

TCerereImagineFereastra Drawing(TObjComanda& window, int size) {
    // The request holds a plain pointer to the window, so the window must outlive it. Callers add
    // their marks to the returned copy before drawing.
    return {.Obj = &window,
            .Border = Border,
            .Width = size,
            .Height = size,
            .DeseneazaCote = TTipDesenCoteFU::Complet,
            .TipVedereIntExt = wsFromInside};
}

TFereastraUsa& WindowOf(TComandaCFU& order, const TDataSet& row) {
    TFereastraUsa* window = order.FereastraUsaDupaPozitie(ValoareCampInt(row, u"NrFer"_s));
    // NrFer comes from a database row and may name a position that the order lacks, so the pointer
    // is checked before it is dereferenced.
    NV_CHECK(window);
    return *window;
}

// The report of that position alone.
QByteArray PositionDocument(TComandaCFU& order, int position, const QString& report, const TSalvareDocument& how) {
    // Sets the flag on each object of the order in both directions, so earlier exclusions do not
    // matter. AccessoryPictures passes 0, which leaves out the positions numbered from 1 and keeps
    // what belongs to the order itself.
    for (TObjComanda* other : order.ListaObjComanda()) other->SetExclusLaListare(other->Pozitie() != position);
    return Document(order, report, how); // which includes all again
}

using TPictures = QMap<QString, QByteArray>; // by column of the week table

// The sheet of the piece, the assembly sheet of its position, and its drawing.
TPictures WindowPictures(TComandaCFU& order, const TDataSet& row) {
    TFunctiiNV& library = *order.FNVEng->FunctiiNV();
    TFereastraUsa& window = WindowOf(order, row);
    // A position of several pieces has several rows. This code narrows "Fisa post" to the one
    // piece, while the assembly sheet is narrowed by position.
    const int element = ValoareCampInt(row, u"CodUnicElement"_s);
    return {{u"Img1"_s, library.CreazaImagineFereastraPNG(Drawing(window, PictureSize)).Date},
            {u"Doc1"_s,
             Document(order, u"Fisa post"_s, {.FormatDocument = fdPNG, .dpi = 150, .FiltruCodUnicElement = element})},
            {u"Doc2"_s,
             PositionDocument(order, window.PozitieBaza(), u"Fisa montaj"_s, {.FormatDocument = fdJPEG, .dpi = 120})},
            {u"Doc3"_s, library.CreazaImagineFereastraEMF(Drawing(window, DrawingSize)).Date}};
}

// Returns the engine's number of the row's bar: of its window's pieces with that code, the one nearest in length.
int ProfileNumber(TComandaCFU& order, const TDataSet& row) {
    // The table of pieces is shared by the engine, so it is filled anew for this order on each
    // call and does not depend on what a report left there.
    TCalculareDimDebGen::CalculareDimDebGenPtConsum(*order.FNVEng, {&order});
    TDataSet& pieces = order.FNVEng->DateList()->cdsDimDebGen;
    const double length = row.FieldByName(u"Lungime"_s).AsFloat();
    // QMap keeps its keys sorted, so the first entry has the smallest difference. For a bar of
    // 1200, pieces of 1150 and 1198 give the keys 50 and 2, and the second is chosen. When two
    // pieces differ equally, the later one replaces the earlier.
    QMap<double, int> byDifference;
    for (pieces.First(); !pieces.Eof(); pieces.Next())
        if (ValoareCampInt(pieces, u"PozFerUsa"_s) == ValoareCampInt(row, u"NrFer"_s) &&
            ValoareCampText(pieces, u"CodP"_s) == ValoareCampText(row, u"Cod"_s))
            byDifference[std::abs(pieces.FieldByName(u"LungP"_s).AsFloat() - length)] =
                ValoareCampInt(pieces, u"IDUnicProfil"_s);
    // Without a piece of that window and code the map is empty, and first() must not be called on
    // an empty map.
    NV_CHECK(!byDifference.isEmpty());
    return byDifference.first();
}

// The window with the bar marked.
TPictures BarPictures(TComandaCFU& order, const TDataSet& row) {
    TCerereImagineFereastra marked = Drawing(WindowOf(order, row), PictureSize);
    // The number must come from the engine's table of pieces, since the drawing marks a bar by
    // IDUnicProfil and the row is matched by code and length.
    marked.IDUnicProfil = ProfileNumber(order, row);
    return {{u"Img1"_s, order.FNVEng->FunctiiNV()->CreazaImagineFereastraPNG(marked).Date}};
}

// The window with the unit marked. The engine draws a unit by itself only when it is no rectangle.
TPictures GlassPictures(TComandaCFU& order, const TDataSet& row) {
    // One request in two sizes, so the small picture and the large drawing mark the same unit, the
    // one named by NrTermopan.
    const auto marked = [&](int size) {
        TCerereImagineFereastra request = Drawing(WindowOf(order, row), size);
        request.NrTermopanMarcat = ValoareCampInt(row, u"NrTermopan"_s);
        return order.FNVEng->FunctiiNV()->CreazaImagineFereastraEMF(request).Date;
    };
    return {{u"Img1"_s, marked(PictureSize)}, {u"Doc1"_s, marked(DrawingSize)}};
}

// For one of the order's own accessories: its picture, and the assembly sheet that lists it.
TPictures AccessoryPictures(TComandaCFU& order, const TDataSet& row) {
    TAccesorii& list = *order.FAccesorii;
    // Accessories are matched by name, and the first match is drawn. The index i matters, as the
    // picture is asked for by place in the list.
    for (int i = 0; i < list.Count(); ++i)
        if (list.FAccesorii[i].Denumire == ValoareCampText(row, u"Denumire"_s))
            return {{u"Img1"_s,
                     order.FNVEng->FunctiiNV()->CreazaImagineAccesoriuPNG(list, i, 96, PictureSize, PictureSize)},
                    {u"Doc1"_s, PositionDocument(order, 0, u"Fisa montaj"_s, {.FormatDocument = fdPNG, .dpi = 120})}};
    // An empty map leads to no update in DrawElements, so such a row keeps the content it had.
    return {}; // a box
}

// In the texts %1 is the prefix of the production tables, and %2 the year.
const QString OfWindowAndCode = u" A JOIN %1profile_%2 P ON P.CodBare=A.CodBare JOIN %1ferestre_%2 F ON "
                                "F.IDUnicOferta=A.IDUnicOferta AND F.CodUnicElement=A.CodUnicElement"_s;
// The table that drives DrawElements: Select is completed to a query, Keys find the row to update,
// and Draw makes its pictures. Bars and glass units join the window table to get NrFer, which
// WindowOf needs. The column names that Draw returns must exist in the week table.
const struct TElementKind {
    QString Select;   // its rows as A, each with the name of its week table as Week
    QStringList Keys; // of that table
    TPictures (*Draw)(TComandaCFU&, const TDataSet&);
} ElementKinds[] = {
    {u"A.NumeFisFerestre2 AS Week FROM %1ferestre_%2 A"_s, {u"IDUnicOferta"_s, u"CodUnicElement"_s}, WindowPictures},
    {u"F.NrFer, P.NumeFisProfile2 AS Week FROM %1profileunice_%2"_s + OfWindowAndCode, {u"CodBare"_s}, BarPictures},
    {u"F.NrFer, P.NumeFisProfile2 AS Week FROM %1termopane_%2"_s + OfWindowAndCode, {u"CodBare"_s}, GlassPictures},
    {u"A.NumeFisAccesorii2 AS Week FROM %1accesorii_%2 A"_s,
     {u"IDUnicOferta"_s, u"CodUnicElement"_s},
     AccessoryPictures}};

void DrawElements(TComandaCFU& order, const TElementKind& kind) {
    TNVEngine& engine = *order.FNVEng;
    TSqlConnection& con = engine.DateLoc()->ucDL;
    const QString prefix = engine.DateNVTalvik()->SQL_DB();
    const QString year = QString::number(engine.DataCurentaServerSauLocal().Year());
    TSqlQuery rows(&con);
    // Both placeholders of Select are filled in one call, the table prefix and the year. Names of
    // tables cannot be bound as parameters, but the order's ID can and is.
    rows.Open(u"SELECT A.*, "_s + kind.Select.arg(prefix, year) + u" WHERE A.IDUnicOferta=:ID"_s,
              {u"ID"_s, order.FIDUnicOferta});
    for (; !rows.Eof(); rows.Next()) {
        // Built anew for each row. For a window the condition becomes "IDUnicOferta=:IDUnicOferta
        // AND CodUnicElement=:CodUnicElement".
        QStringList where;
        QVariantList key;
        for (const QString& column : kind.Keys) {
            where << u"%1=:%1"_s.arg(column);
            // Parameters are a flat list in which each name is followed by its value. The
            // picture's pair is appended in the same form below.
            key << column << rows.FieldByName(column).Value();
        }
        // One UPDATE follows for each picture, in the table that the row itself names in Week.
        // Rows of one query may therefore lead to different week tables.
        const TPictures pictures = kind.Draw(order, rows);
        for (const auto& [column, picture] : pictures.asKeyValueRange())
            con.Execute(u"UPDATE %1%2 SET %3=:Picture WHERE %4"_s.arg(prefix, ValoareCampText(rows, u"Week"_s), column,
                                                                      where.join(u" AND "_s)),
                        key + QVariantList{u"Picture"_s, picture});
    }
}

} // namespace

TListare& StartReports(TNVEngine& engine) {
    // Repeated calls are cheap and change nothing, so Document can call this before each report.
    // The setting is changed before the runner is made, and the engine then owns the runner.
    if (!engine.Listare()) {
        engine.SetariNV()->MediuDeLucru_SeLucreazaDoarCuFisiereDeOf = false; // the plant keeps its offers in the list
        engine.SetListare(std::make_unique<TListare>(&engine));
        engine.EnableThreadSafe();
    }
    return *engine.Listare();
}

std::unique_ptr<TComandaCFU> OpenOffer(TNVEngine& engine, const QString& id) {
    auto order =
        engine.FunctiiNV()->DeschideFisierDinListaOferte(engine.DataCurentaServerSauLocal().Year(), id, false, tvcNu);
    // The opening function reports failure by a null pointer, and the cause is then looked for in
    // the engine log.
    if (!order) throw Exception(u"The offer %1 does not open: %2"_s.arg(id, engine.Log.join(u' ')));
    return order;
}

void ListCuttingPlan(TComandaCFU& order) {
    TNVEngine& engine = *order.FNVEng;
    // The pieces must be calculated before the optimiser is set up, and the optimiser must have
    // run before its bars are copied below.
    TCalculareDimDebGen::CalculareDimDebGenPtConsum(engine, {&order});
    TOptiProfile optimiser(engine, toOptiPtConsumInAtrium); // on whole bars of the catalogue's lengths
    optimiser.Initializeaza();
    optimiser.OptimizeazaPentruConsum();
    optimiser.SalveazaInTableOptiProfileTotul(0);

    std::vector<TImpartireAfis>& bars = engine.DefRapoarte()->ListaImpartiriOpti;
    // The list belongs to the engine and may hold bars of an earlier plan. Emptying it makes the
    // indexes start from 0 again.
    bars.clear();
    for (const TListaProfile& profile : optimiser.ListaProfile)
        for (const TOptimizat& bar : profile.Opti) {
            // Taken before the bar is appended, so it is the bar's place in the list. If the first
            // profile needs two bars they get 0 and 1, and the next profile starts at 2.
            const int index = int(bars.size());
            bars.push_back(AsDrawn(bar));
            // ImagineImpartire ties the row to its drawing through the index, so rows and drawings
            // must be added in step. LungRest loses any fraction through the cast, while the
            // drawing gets the remainder without one.
            AdaugaPerechi(engine.DateList()->cdsOptiProfile, {{u"Ordine"_s, index},
                                                              {u"ImagineImpartire"_s, index},
                                                              {u"SerieProfile"_s, profile.Serie},
                                                              {u"Cod"_s, profile.Cod},
                                                              {u"Denumire"_s, profile.Denumire},
                                                              {u"Culoare"_s, profile.CuloareCompleta()},
                                                              {u"C_Total"_s, BarHeight},
                                                              {u"LungProfil"_s, bar.Lung},
                                                              {u"LungRest"_s, int(bar.LungRamas)}});
        }
}

void SaveOffer(TNVEngine& engine, int code, const QString& file) {
    TSqlQuery offer(&engine.DateLoc()->ucDL);
    offer.Open(u"SELECT IDUnicOferta FROM %1 WHERE CodUnicOferta=:Code"_s.arg(
                   TDateLoc::NumeTabelOferte(engine.DataCurentaServerSauLocal())),
               {u"Code"_s, code});
    // The opened order is a temporary that lives to the end of the full statement, so it is still
    // there while Document runs. The empty options leave the report's defaults.
    ScrieFisierPartajat(file, Document(*OpenOffer(engine, offer.Fields(0).AsString()), u"Oferta"_s, {}));
}

void DrawProductionDocuments(TNVEngine& engine, int code) {
    const std::unique_ptr<TComandaCFU> order = engine.FunctiiNV()->DeschideFisierComanda(code);
    // Both are needed: the order to draw from, and the production database for the table prefix
    // that DrawElements reads.
    NV_CHECK(order && engine.DateNVTalvik());
    order->SeteazaElementeleComenzii(order->FElementeLaSalvare); // it opens with no position included
    // The same opened order serves for each kind, since the drawing functions look up their
    // windows and accessories in it.
    for (const TElementKind& kind : ElementKinds) DrawElements(*order, kind);
}
