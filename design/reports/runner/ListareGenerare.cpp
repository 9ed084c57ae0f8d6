// Prepares the selected report, stores what its script has computed for the order, and saves the pages.
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/Mesaje.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/definitions/model/DefinitiiRapoarte.h"
#include "design/engine/NVEngine.h"
#include "design/engine/offers/RandSQL.h"
#include "design/localdb/DateLoc.h"
#include "design/optimisation/glass/OptiGeamBaza.h"
#include "design/orders/ComandaCFU.h"
#include "design/reports/runner/FiltreExport.h"
#include "design/reports/runner/Listare.h"
#include "design/reports/runner/NumeFisierLiber.h"
#include "design/reports/tables/DateList.h"
#include "platform/base/NVLog.h"
#include "platform/report/frxReport.h"
#include "platform/report/objects/frxView.h"
#include "platform/script/Script.h"

#include <QBuffer>
#include <QScopedValueRollback>
#include <mutex>

namespace {

std::recursive_timed_mutex LacatRapoarte; // one preparation or save at a time in the process
constexpr std::chrono::minutes AsteptareLacat(10);

const QString RaportNeselectat = u"Report not sellected"_s, Anulat = u"Canceled"_s,
              AltRaportInLucru = u"Another report is still being generated"_s, Producator = u"Nilvo"_s;
const QString Extensii[] = {u"JPG"_s, u"PDF"_s, u"PNG"_s, u"EMF"_s, u"HTML"_s}; // by TFormatDocument

QString MesajulErorilor(const TfrxReport& raport) {
    if (raport.Errors().isEmpty()) return {};
    return TraduceMesajExceptie(u"frxReport1.Errors: "_s + raport.Errors().join(u"\r\n"_s));
}

void Goleste(QBuffer& flux) {
    flux.close();
    flux.open(QIODevice::ReadWrite | QIODevice::Truncate);
}

template <class TFiltru>
std::unique_ptr<TFiltru> FiltruImagine(int dpi) {
    auto filtru = std::make_unique<TFiltru>();
    filtru->SeparateFiles = false;
    filtru->Resolution = dpi;
    return filtru;
}

} // namespace

// While it lives a template's script may filter, sort and link the tables that reports see; then they are as before. The
// queries of the document before are closed, so that nobody reads its rows again.
class TListare::TVederiTabele {
public:
    explicit TVederiTabele(TListare& listare) {
        TDateLoc& date = *listare.NVEng_DateLoc;
        for (TSqlQuery* query : {&date.UniQuery1FR, &date.UniQuery2FR, &date.UniQuery3FR}) query->Close();
        for (const TfrxDBDataset& legatura : listare.FLegaturi) {
            TDataSet& tabel = *legatura.DataSet;
            const auto* cds = dynamic_cast<const TClientDataSet*>(&tabel);
            FVederi.push_back({tabel, tabel.Filter(), tabel.Filtered(), tabel.IndexFieldNames(),
                               cds ? cds->IndexName() : QString(), tabel.MasterSource(), tabel.MasterFields()});
        }
    }
    ~TVederiTabele() {
        for (const TVedere& vedere : FVederi) try {
                Restaureaza(vedere);
            } catch (const Exception& e) { // a query that the script has opened on other columns
                TNVLog::ScrieInLog(e.Message());
            }
    }
    TVederiTabele(const TVederiTabele&) = delete;
    TVederiTabele& operator=(const TVederiTabele&) = delete;

private:
    struct TVedere {
        TDataSet& Tabel;
        QString Filtru;
        bool Filtrat;
        QString Ordine, Index;
        TDataSource* Sursa;
        QString Campuri;
    };
    static void Restaureaza(const TVedere& vedere) {
        TDataSet& tabel = vedere.Tabel;
        if (tabel.MasterSource() != vedere.Sursa || tabel.MasterFields() != vedere.Campuri) {
            tabel.SetMasterSource(nullptr);
            tabel.SetMasterFields(vedere.Campuri);
            tabel.SetMasterSource(vedere.Sursa);
        }
        if (tabel.Filtered() != vedere.Filtrat) tabel.SetFiltered(vedere.Filtrat);
        if (tabel.Filter() != vedere.Filtru) tabel.SetFilter(vedere.Filtru);
        auto* cds = dynamic_cast<TClientDataSet*>(&tabel);
        if (cds && !vedere.Index.isEmpty())
            cds->SetIndexName(vedere.Index);
        else if (tabel.IndexFieldNames() != vedere.Ordine)
            tabel.SetIndexFieldNames(vedere.Ordine);
    }

    std::vector<TVedere> FVederi;
};

// ---- Preparing ----

TListare::TRaportGenerat TListare::GenereazaRaportSelectat() {
    if (FswRaportGenerat) ReiaMacheta(); // it is prepared again without new tables
    if (!FswUltimulRapSel) return {.Mesaj = RaportNeselectat};
    FswMachetaFolosita = FswRaportGenerat = true;
    TfrxReport& raport = *FfrxReport1;
    const QString titlu = u"%1 (%2)"_s.arg(DenumireRaportSelectat(), FSetariGenerale_NumeComenzi);
    raport.ReportOptions.Name = titlu.size() > 200 ? titlu.left(194) + u"....)"_s : titlu;
    raport.Script().SetFormats(FVarNV->AFormatSettings);
    {
        const std::unique_lock lacat(LacatRapoarte, AsteptareLacat);
        if (!lacat) return {.Mesaj = AltRaportInLucru};
        const QScopedValueRollback seGenereaza(FVarNV->swSeGenereazaRapoarte, true);
        const TVederiTabele vederi(*this);
        if (!raport.PrepareReport()) return {.Mesaj = MesajulErorilor(raport)}; // its total may be half a sum
    }
    if (!ComandaSel) return {.Generat = true};
    const bool totalCalculat = ScrieTotalPret();
    ScrieCampurileSuplimentare();
    return {.Generat = true, .TotalPretCalculat = totalCalculat};
}

// The script's "TabelOferte_TotalPret": above 0 the offer's total, -1 for a total of 0. Returns whether it was either.
// The total of a part of the offer is not its price.
bool TListare::ScrieTotalPret() {
    const ScriptValue valoare = FfrxReport1->Script().Var(u"TabelOferte_TotalPret"_s);
    const double total = valoare.IsNull() ? 0 : valoare.ToDouble();
    if ((!(total > 0) && total != -1) || !FswListareIntreaga) return false;

    TComandaCFU& comanda = *ComandaSel;
    comanda.Stocat().FDateOferta.SetTotalPret(std::max(total, 0.0));
    comanda.FswModificat = true;
    if (total < 0 || !comanda.DeschisDinListaDeOferte()) return true;

    TDateLoc& date = *NVEng_DateLoc;
    date.ucDL.AllOrNothing([&] {
        date.ucDL.Execute(u"UPDATE %1 SET TotalPret=:1, TotalPretVal=:2 WHERE IDUnicOferta=:pIDUnicOferta"_s.arg(
                              TDateLoc::NumeTabelOferte(comanda.FDataTabelOferta)),
                          {u"1"_s, total, u"2"_s, comanda.ValutaBaza(), u"pIDUnicOferta"_s,
                           date.ValoareParamIDUnicOferta(comanda.FIDUnicOferta)});
        date.InregistrareActiunePeServer(
            FNVEng->RS()->rsScrieTotalPret, comanda.DateOferta().CodUnicOferta, comanda.FCodUnic, comanda.FIDUnicOferta,
            comanda.CodInternComanda(), comanda.CodIntern2Comanda(), comanda.DoarFisierComanda(),
            u"TotalPret=%1 %2, \"%3\""_s.arg(FloatInText(total, FormatSettings()), comanda.ValutaBaza(),
                                             DenumireRaportSelectat()));
    });
    return true;
}

// An extra field may name a variable of the script, whose value then goes into the row from which the order came.
void TListare::ScrieCampurileSuplimentare() {
    const TComandaCFU& comanda = *ComandaSel;
    TDateLoc& date = *NVEng_DateLoc;
    const QString tabel = TDateLoc::NumeTabelSursa(comanda.DataTabelSursa(), comanda.FTipListaLaDeschidere);
    const std::unique_ptr<TKSClientDataSet> campuri = date.ListaCDSCampuriSupOfCom(tabel, false);
    if (!campuri) return;

    const bool oferta = comanda.DeschisDinListaDeOferte();
    const QVariant cheie = oferta ? date.ValoareParamIDUnicOferta(comanda.FIDUnicOferta) : QVariant(comanda.FCodUnic);
    for (campuri->First(); !campuri->Eof(); campuri->Next()) {
        const QString variabila = ValoareCampText(*campuri, u"VariabilaRaport"_s);
        const ScriptValue valoare = variabila.isEmpty() ? ScriptValue() : FfrxReport1->Script().Var(variabila);
        if (valoare.IsNull()) continue;
        date.ucDL.Execute(u"UPDATE %1 SET %2=:1 WHERE %3=:2"_s.arg(tabel, NumeSQL(ValoareCampText(*campuri, u"Nume"_s)),
                                                                   oferta ? u"IDUnicOferta"_s : u"CodUnic"_s),
                          {u"1"_s, valoare.ToVariant(), u"2"_s, cheie});
    }
}

TListare::TRaportGenerat TListare::GenereazaRaportOferta(TComandaCFU& comanda) {
    const TDoarComanda doar(*this, comanda);
    comanda.SeteazaExclusLaListare(false);
    cdsSetariRapoarte_Loc.First();
    if (!SelecteazaRaport(DenumireRaportSelectat(), false, false) || CreazaTabeleRaportSelectat() == mrCancel)
        return {};
    return GenereazaRaportSelectat();
}

// ---- Saving ----

TListare::TDocumentSalvat TListare::SaveDocToStream(TComandaCFU& comanda, const QString& sDocument,
                                                    const TSalvareDocument& Salvare) {
    const TDoarComanda doar(*this, comanda);
    return SalveazaRaportXInFormatX(sDocument, Salvare);
}

TListare::TDocumentSalvat TListare::SalveazaRaportXInFormatX(const QString& NumeRaport,
                                                             const TSalvareDocument& Salvare) {
    if (CreazaTreeOferte) CreazaTreeOferte(Salvare.swPastreaza_ExclusLaListare);
    if (Salvare.AOutStream) Goleste(*Salvare.AOutStream);
    if (NumeRaport.isEmpty() || !SelecteazaRaport(NumeRaport, true, true)) return {.Mesaj = RaportNeselectat};

    const auto laSfarsit = qScopeGuard([this] {
        FNVEng->DateList()->GolesteTabeleListare();
        OptiGeamBazaGlobal().ClearAll();
    });
    if (CreazaTabeleRaportSelectat(true, Salvare.FiltruCodUnicElement) == mrCancel) return {.Mesaj = Anulat};
    if (const TRaportGenerat generat = GenereazaRaportSelectat(); !generat.Generat) return {.Mesaj = generat.Mesaj};
    return Exporta(NumeRaport, Salvare);
}

TListare::TDocumentSalvat TListare::Exporta(const QString& NumeRaport, const TSalvareDocument& Salvare) {
    const std::unique_lock lacat(LacatRapoarte, AsteptareLacat);
    if (!lacat) return {.Mesaj = AltRaportInLucru};

    const QString fisier = NumeFisierLiber(Salvare.sCaleSalvare + u'(', u")."_s + Extensii[Salvare.FormatDocument]);
    const auto filtru =
        FiltruDeSalvare(Salvare, NumeRaport + u", "_s + (ComandaSel ? ComandaSel->DoarFisierComanda() : fisier));
    filtru->ShowDialog = filtru->ShowProgress = false;
    filtru->FileName = CalePeDisc(fisier);
    filtru->Stream = Salvare.AOutStream;
    if (FfrxReport1->Export(*filtru)) return {.Fisier = fisier};
    const QString erori = MesajulErorilor(*FfrxReport1);
    return {.Mesaj = erori.isEmpty() ? Anulat : erori};
}

std::unique_ptr<TfrxCustomExportFilter> TListare::FiltruDeSalvare(const TSalvareDocument& Salvare,
                                                                  const QString& titlu) const {
    switch (Salvare.FormatDocument) {
    case fdJPEG: return FiltruImagine<TfrxJPEGExport>(Salvare.dpi);
    case fdPNG: return FiltruImagine<TfrxPNGExportKS>(Salvare.dpi);
    case fdEMF: return FiltruImagine<TfrxEMFExportKS>(Salvare.dpi);
    case fdHTML: {
        auto html = std::make_unique<TfrxHTMLExport>();
        html->ExportPictures = false;
        return html;
    }
    case fdPDF: break;
    }
    auto pdf = std::make_unique<TfrxPDFExport>();
    pdf->Title = titlu;
    pdf->Author = FVarNV->sUserName_Nume;
    pdf->Creator = pdf->Producer = Producator;
    pdf->EmbeddedFonts = Salvare.AEmbeddedFonts;
    pdf->Compressed = Salvare.ACompressed;
    return pdf;
}

void TListare::SalveazaInStreamPDFRaportCurentGenerat(QBuffer& AStream) {
    Goleste(AStream);
    const auto pdf = FiltruDeSalvare({.AEmbeddedFonts = false}, {});
    pdf->ShowDialog = pdf->ShowProgress = false;
    pdf->Stream = &AStream;
    if (!FfrxReport1->Export(*pdf)) throw EDoNotSendException(MesajulErorilor(*FfrxReport1));
}

void TListare::SalveazaInStreamPDFLaListare() {
    if (StreamSavePDFLaListare) SalveazaInStreamPDFRaportCurentGenerat(*StreamSavePDFLaListare);
}

// ---- Printing ----

bool TListare::InverseazaVisibilityExportPrint() {
    bool schimbat = false;
    for (TfrxComponent* obiect : FfrxReport1->AllObjects()) {
        auto* vedere = dynamic_cast<TfrxView*>(obiect);
        if (!vedere || vedere->Visibility.Contains(vsExport) == vedere->Visibility.Contains(vsPrint)) continue;
        const bool seExporta = vedere->Visibility.Contains(vsExport);
        vedere->Visibility.Exclude(seExporta ? vsExport : vsPrint);
        vedere->Visibility.Include(seExporta ? vsPrint : vsExport);
        schimbat = true;
    }
    if (schimbat) {
        const TVederiTabele vederi(*this);
        FfrxReport1->PrepareReport();
    }
    return schimbat;
}
