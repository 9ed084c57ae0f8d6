// The tracking base does the work; the windows are drawn once for each answer, however often it has loaded them meanwhile.
#include "production/webclient/FrameUrmarire.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "platform/base/Formate.h"
#include "platform/data/Filter.h"
#include "platform/sql/SqlQuery.h"
#include "production/clientcore/ConfigClientSrv.h"
#include "production/clientcore/ModulDateTalvikClient.h"
#include "production/webclient/ConversieImagini.h"
#include "production/webclient/MainModule.h"

#include <QBuffer>

namespace ClientSrv {
namespace {
// Follows an order through production by feeding filters to the tracking base and showing its data
// sets in three grids and a row of pictures. Taking over a scanned element fills the page's cycle
// and day, then refreshes; the user's own changes to the filters start from the same page values.
// Loading only notes the last window and raises a flag, and the pictures are drawn later, in
// Render. This first constant caps the number of articles asked for.
constexpr int CeleMaiMulteOferte = 300;
constexpr QSize MarimeDesen(225, 180); // pixels of the screen itself, whatever its density
} // namespace

TFrameUrmarire::TFrameUrmarire(TWebPage& pagina, TUniMainModule& sesiune)
    : TFrame(pagina, sesiune, u"urmarire"_s), FBaza(FdmTalvikC), dbgfOferte(pagina, u"dbgfOferte"_s),
      dbgPosturiFer(pagina, u"dbgPosturiFer"_s), dbgAccesorii(pagina, u"dbgAccesorii"_s) {
    // These switches are read once, when the frame is built; a later change of configuration does
    // not reach them.
    const TConfigClientSrv& config = *FdmTalvikC.ConfigClient();
    Set(u"cuOferte"_s, config.Urmarire_ListaOf);
    Set(u"cuDesene"_s, config.Urmarire_ListaDesenFer);
    Set(u"cuDetalii"_s, config.Urmarire_DetaliiFer);
    Set(u"cuAccesorii"_s, config.Urmarire_ListaAcc);
    Set(u"data"_s, QString());
    Set(u"ciclu"_s, QString());
    FBaza.AccVizibil = true;
    // This can run several times during one load, so it records and draws nothing.
    FBaza.After_uqOferteAfterScroll = [this](TDataSet&, int ultima) {
        FUltimaFereastra = ultima;
        FDeDesenat = true;
    };
    PregatesteGriduri();

    On(u"reimprospateaza"_s, [this] { Refresh(); });
    On(u"data"_s, [this] { Refresh(); });
    On(u"ciclu"_s, [this] { SchimbaCiclul(); });
    On(u"fereastra"_s, [this](const QJsonObject& args) { AlegeFereastra(args[u"index"_s].toInt()); });
    On(u"size"_s, [this](const QJsonObject& args) {
        const double densitate = TMarimeInPagina::Din(args).devicePixelRatio;
        // The exchange stores the new density and gives back the old one, so going from 1 to 1.5
        // asks for new pictures and an unchanged density does not.
        FDeDesenat = std::exchange(FdmTalvikC.devicePixelRatio, densitate) != densitate;
    });
}

void TFrameUrmarire::PregatesteGriduri() {
    dbgfOferte.Prepare = [this](TWebColumn& coloana) {
        FSesiune.TraduceColoana(coloana);
        // The final post's own title comes after the translation so that it wins; an empty one
        // leaves the translated title.
        if (const QString titlu = FBaza.TitluCampFinal(coloana.Field); !titlu.isEmpty()) coloana.Title = titlu;
        return true;
    };
    // Colours only columns of final posts with nothing left: a 0 gets the post's colour, a 2 keeps
    // the grid's default.
    dbgfOferte.CellColor = [this](const TRowView& rand, const TField& camp) -> std::optional<TColor> {
        const bool final = TNVTalvikWathBaza::NrPostDinCampFinal(camp.FieldName()) > 0;
        return final && rand.Value(camp.Index()).toInt() <= 0
                   ? std::optional(FBaza.CuloarePostDinCampFinal(camp.FieldName()))
                   : std::nullopt;
    };
    // Both grids of element data share this handler, so visibility and titles follow the same
    // rules in each.
    dbgPosturiFer.Prepare = dbgAccesorii.Prepare = [this](TWebColumn& coloana) {
        FSesiune.TraduceColoana(coloana);
        const TNVTalvikWathBaza::TColoanaElement element = FBaza.ColoanaElement(coloana.Field);
        coloana.Visible = element.Vizibil;
        coloana.Title = element.Titlu.value_or(coloana.Title);
        return true;
    };
    dbgfOferte.SetDataSet(FBaza.dsOferte.DataSet());
    dbgPosturiFer.SetDataSet(FBaza.dsListaFerClona.DataSet());
    dbgAccesorii.SetDataSet(FBaza.dsAccesorii.DataSet());
}

void TFrameUrmarire::Sincronizeaza() {
    const TConfigClientSrv& config = *FdmTalvikC.ConfigClient();
    FBaza.PosturiFinalFer.SetText(config.Urmarire_PosturiFinalFer);
    FBaza.PosturiFinalAcc.SetText(config.Urmarire_PosturiFinalAcc);
    // Without a found profile the filters on the page stay as they are and only the data is loaded
    // again.
    if (!FdmTalvikC.FGasitProfile.isEmpty()) {
        const TDataSet& element = *FdmTalvikC.uqFerAccTerm;
        // A closed query has no fields to read, so its day stays zero and both filters are
        // emptied.
        const TDateTime data = element.Active() ? element.FieldByName(u"Data"_s).AsDateTime() : TDateTime();
        Set(u"ciclu"_s, element.Active() ? CitesteCampText(element, u"CodCicluProd"_s) : QString());
        Set(u"data"_s, data.IsZero() ? QString() : FormatDateTime(u"yyyy-mm-dd"_s, data));
        SchimbaCiclul();
    }
    Refresh();
}

// A text that is no number counts as 0. The page is then told whether the base really filters by
// cycle, instead of deciding that itself.
void TFrameUrmarire::SchimbaCiclul() {
    FBaza.UrmarireCl.CicluProductiePtFiltru = TextInIntreg(Text(u"ciclu"_s).trimmed()).value_or(0);
    Set(u"dupaCiclu"_s, FBaza.UrmarireCl.SeFiltreazaDupaCicluProd());
}

void TFrameUrmarire::Refresh() {
    FdmTalvikC.VerificaConectareaLaServer();
    // An empty or unreadable day becomes the zero date. All filters must be set before Refresh_2,
    // which loads with them; the cycle was already passed on by SchimbaCiclul.
    FBaza.UrmarireCl.DataProductiePtFiltru = TextInData(Text(u"data"_s), FormatInvariant()).value_or(TDateTime());
    FBaza.UrmarireCl.DoarComandaCurenta = true;
    FBaza.Oferte_2_NrArticoleMax = CeleMaiMulteOferte;
    FBaza.Refresh_2(true);
}

void TFrameUrmarire::AlegeFereastra(int nrCrt) {
    // A closed query is left alone. When no row has this number, the after-scroll step is called
    // directly.
    if (FBaza.uqListaFer->Active() && !FBaza.uqListaFer->Locate(u"NrCrt"_s, nrCrt)) FBaza.uqListaFerAfterScroll();
}

void TFrameUrmarire::DeseneazaFerestrele() {
    QJsonArray desene;
    // The last number is included: 2 gives three pictures, and -1 gives an empty list that clears
    // the page.
    for (int nrCrt = 0; nrCrt <= FUltimaFereastra; ++nrCrt) {
        QBuffer jpeg;
        jpeg.open(QIODevice::WriteOnly);
        FBaza.DeseneazaFereastraInStream(jpeg, nrCrt, MarimeDesen.width(), MarimeDesen.height());
        desene.append(AdresaImagine(jpeg.data()));
    }
    Set(u"desene"_s, desene);
}

void TFrameUrmarire::Render() {
    // The flag is tested first so that it is lowered even when pictures are switched off; in the
    // other order it would stay raised.
    if (std::exchange(FDeDesenat, false) && Value(u"cuDesene"_s).toBool()) DeseneazaFerestrele();
    Set(u"ales"_s, FBaza.uqListaFer->Active() ? CitesteCampInt(*FBaza.uqListaFer, u"NrCrt"_s, -1) : -1);
}

} // namespace ClientSrv
