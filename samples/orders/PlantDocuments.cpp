// Runs the sample plant's reports.
#include "samples/orders/PlantDocuments.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/data/Perechi.h"
#include "containers/FisierPartajat.h"
#include "design/calculation/cutting/CalculareDimDebitare.h"
#include "design/definitions/DateNVTalvikIntf.h"
#include "design/definitions/DefinitiiRapoarte.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/DateLoc.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/window/FereastraUsa.h"
#include "design/optimisation/bars/OptiProfile.h"
#include "design/orders/ComandaCFU.h"
#include "design/reports/runner/Listare.h"
#include "design/reports/tables/DateList.h"
#include "platform/base/Check.h"

#include <QBuffer>

namespace {

constexpr double BarHeight = 160; // mm, for every profile of a cutting plan: the labels of its pieces fit inside

QByteArray Document(TComandaCFU& order, const QString& report, TSalvareDocument how) {
    QBuffer bytes;
    how.AOutStream = &bytes;
    const TListare::TDocumentSalvat saved = StartReports(*order.FNVEng).SaveDocToStream(order, report, how);
    if (saved.Fisier.isEmpty()) throw Exception(u"%1: %2 %3"_s.arg(report, saved.Mesaj, order.FNVEng->Log.join(u' ')));
    return bytes.data();
}

TImpartireAfis AsDrawn(const TOptimizat& bar) {
    TImpartireAfis drawn{double(bar.Lung), BarHeight, bar.swRestulSeTaieInDoua, bar.LungRamas, {}};
    for (const TDeOptimizat& piece : bar.Profile)
        drawn.Profile.push_back({piece.LungTaiere, piece.LungTotal, piece.LungInitial, piece.GrosT, piece.Unghi1,
                                 piece.Unghi2, piece.ExDebInOpti});
    return drawn;
}

// The picture and the two documents of one piece of a window. The second is the assembly sheet of its position.
void DrawWindow(TComandaCFU& order, const TDataSet& row) {
    TNVEngine& engine = *order.FNVEng;
    const int element = ValoareCampInt(row, u"CodUnicElement"_s);
    TObjComanda* window = order.FereastraUsaDupaPozitie(ValoareCampInt(row, u"NrFer"_s));
    NV_CHECK(window);
    const QByteArray picture =
        engine.FunctiiNV()
            ->CreazaImagineFereastraPNG(
                {.Obj = window, .Border = 10, .Width = 600, .Height = 600, .DeseneazaCote = TTipDesenCoteFU::Complet})
            .Date;
    const QByteArray sheet =
        Document(order, u"Fisa post"_s, {.FormatDocument = fdPNG, .dpi = 150, .FiltruCodUnicElement = element});
    for (TObjComanda* position : order.ListaObjComanda())
        position->SetExclusLaListare(position->Pozitie() != window->PozitieBaza());
    const QByteArray assembly = Document(order, u"Fisa montaj"_s, {.FormatDocument = fdJPEG, .dpi = 120});

    engine.DateLoc()->ucDL.Execute(
        u"UPDATE %1%2 SET Img1=:Img1, Doc1=:Doc1, Doc2=:Doc2 WHERE IDUnicOferta=:ID AND CodUnicElement=:Element"_s.arg(
            engine.DateNVTalvik()->SQL_DB(), ValoareCampText(row, u"NumeFisFerestre2"_s)),
        {u"Img1"_s, picture, u"Doc1"_s, sheet, u"Doc2"_s, assembly, u"ID"_s, order.FIDUnicOferta, u"Element"_s,
         element});
}

} // namespace

TListare& StartReports(TNVEngine& engine) {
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
    if (!order) throw Exception(u"The offer %1 does not open: %2"_s.arg(id, engine.Log.join(u' ')));
    return order;
}

void ListCuttingPlan(TComandaCFU& order) {
    TNVEngine& engine = *order.FNVEng;
    TCalculareDimDebGen::CalculareDimDebGenPtConsum(engine, {&order});
    TOptiProfile optimiser(engine, toOptiPtConsumInAtrium); // on whole bars of the catalogue's lengths
    optimiser.Initializeaza();
    optimiser.OptimizeazaPentruConsum();
    optimiser.SalveazaInTableOptiProfileTotul(0);

    std::vector<TImpartireAfis>& bars = engine.DefRapoarte()->ListaImpartiriOpti;
    bars.clear();
    for (const TListaProfile& profile : optimiser.ListaProfile)
        for (const TOptimizat& bar : profile.Opti) {
            const int index = int(bars.size());
            bars.push_back(AsDrawn(bar));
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
    ScrieFisierPartajat(file, Document(*OpenOffer(engine, offer.Fields(0).AsString()), u"Oferta"_s, {}));
}

void DrawProductionDocuments(TNVEngine& engine, int code) {
    const std::unique_ptr<TComandaCFU> order = engine.FunctiiNV()->DeschideFisierComanda(code);
    NV_CHECK(order && engine.DateNVTalvik());
    TSqlQuery windows(&engine.DateLoc()->ucDL);
    windows.Open(u"SELECT CodUnicElement, NrFer, NumeFisFerestre2 FROM %1 WHERE IDUnicOferta=:ID"_s.arg(
                     engine.DateNVTalvik()->NumeTabelFerestreAn(engine.DataCurentaServerSauLocal().Year())),
                 {u"ID"_s, order->FIDUnicOferta});
    for (; !windows.Eof(); windows.Next()) DrawWindow(*order, windows);
}
