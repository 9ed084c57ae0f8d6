// Services for a catalogue editor: secondary tables kept in step with the main ones, and empty tables of fixed layout.
#include "design/engine/catalogue/FunctiiDateProd.h"

#include "KSComponents/data/FunctiiCDS.h"
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/data/Perechi.h"
#include "containers/FolderCache.h"
#include "design/engine/catalogue/TabeleCatalog.h"
#include "design/reports/tables/DateList.h"
#include "platform/data/Filter.h"

#include <QScopeGuard>
#include <QSet>

namespace {

// ---- Hardware sets ----

const QString CheieSet = u"Deschidere;FU;Marca;SetF"_s;
const QStringList CampuriCheieSet = CheieSet.split(u';');

// Each flag of the list of sets, and the kind of hardware for which a new row has it.
const std::pair<QString, QString> VizibilitatiSet[] = {{u"VizibilLaFereastra"_s, u"Fereastra"_s},
                                                       {u"VizibilLaUsa"_s, u"Usa"_s},
                                                       {u"VizibilLaUsaBalcon"_s, u"Fereastra"_s}};

QVariantList CheiaSetului(const TDataSet& rand) {
    QVariantList cheie;
    for (const QString& camp : CampuriCheieSet) cheie << ValoareCampText(rand, camp);
    return cheie;
}

QString CheiaSetuluiCaText(const TDataSet& rand) {
    return QVariant(CheiaSetului(rand)).toStringList().join(u'|').toUpper();
}

QSet<QString> SeturiCuOptionale(TDataSet* optionale) {
    QSet<QString> seturi;
    if (!optionale || !optionale->Active()) return seturi;
    for (const QString& camp : CampuriCheieSet)
        if (!optionale->FindField(camp)) return seturi;
    const TPastreazaVedere vedere(*optionale);
    optionale->SetFiltered(false);
    for (optionale->First(); !optionale->Eof(); optionale->Next()) seturi << CheiaSetuluiCaText(*optionale);
    return seturi;
}

void AdaugaSetInLista(TDataSet& lista, const TDataSet& articol) {
    lista.Append();
    for (const QString& camp : CampuriCheieSet) ScrieCampText(lista, camp, ValoareCampText(articol, camp));
    const QString fel = ValoareCampText(articol, u"FU"_s);
    for (const auto& [camp, felVizibil] : VizibilitatiSet)
        ScrieCampText(lista, camp, fel == felVizibil ? u"X"_s : u""_s);
    lista.Post();
}

void GolesteVizibilitatileNule(TDataSet& lista) {
    for (const auto& [camp, felVizibil] : VizibilitatiSet) {
        if (!lista.FieldByName(camp).IsNull()) continue;
        lista.Edit();
        ScrieCampText(lista, camp, u""_s);
        lista.Post();
    }
}

// ---- Performance parameters ----

const QStringList Tipologii = {u"Fereastra"_s,
                               u"Fereastra cu stulp"_s,
                               u"Usa balcon cu toc inchis"_s,
                               u"Usa balcon cu toc inchis"_s,
                               u"Usa PSK"_s,
                               u"Usa culisanta cu ridicare"_s,
                               u"Usa intrare cu prag"_s,
                               u"Fereastra pivotanta"_s,
                               u"Usa PSK cu stulp"_s,
                               u"Usa intrare cu toc inchis"_s,
                               u"Usa intrare cu garnitura automata"_s,
                               u"Usa intrare fara prag"_s,
                               u"Usa intrare cu stulp si prag"_s,
                               u"Usa intrare cu stulp si toc inchis"_s,
                               u"Usa intrare cu stulp si garnitura automata"_s,
                               u"Usa intrare cu stulp si fara prag"_s,
                               u"Culisanta"_s,
                               u"Usa balcon cu prag"_s,
                               u"Usa balcon cu garnitura automata"_s,
                               u"Usa balcon fara prag"_s,
                               u"Usa balcon cu stulp si prag"_s,
                               u"Usa balcon cu stulp si garnitura automata"_s,
                               u"Usa balcon cu stulp si fara prag"_s,
                               u"Usa pivotanta vertical"_s};

// The new row takes the parameters that another sub-series has for the typology.
void AdaugaTipologie(TDataSet& cds, int cod, const QString& subSerie) {
    const TPerechi valori = {{u"CodTipologie"_s, cod}, {u"SubSerie"_s, subSerie}, {u"Tipologie"_s, Tipologii[cod - 1]}};
    if (cds.Locate(u"CodTipologie"_s, cod)) return AdaugaInregistrareaCurenta(cds, cds, valori);
    AdaugaPerechi(cds, valori);
}

} // namespace

bool TFunctiiDateProd::ActualizeazaContinutTabel_ListaSeturi(TDataSet& cdsLista, TDataSet& cdsFeronerie,
                                                             TDataSet* cdsOptionaleFerArt) const {
    if (!cdsLista.Active() || !cdsFeronerie.Active()) return false;
    const QSet<QString> cuOptionale = SeturiCuOptionale(cdsOptionaleFerArt);
    const TControlsLock lista(cdsLista), feronerie(cdsFeronerie);
    const auto faraOrdine = qScopeGuard([&] { cdsFeronerie.SetIndexFieldNames({}); });
    bool schimbata = false;

    cdsLista.SetIndexFieldNames(CheieSet);
    for (cdsFeronerie.First(); !cdsFeronerie.Eof(); cdsFeronerie.Next()) {
        if (cdsLista.FindKey(CheiaSetului(cdsFeronerie))) {
            GolesteVizibilitatileNule(cdsLista);
        } else {
            AdaugaSetInLista(cdsLista, cdsFeronerie);
            schimbata = true;
        }
    }

    cdsFeronerie.SetIndexFieldNames(CheieSet);
    for (TBookmark rand : cdsLista.VisibleRows()) {
        cdsLista.GotoBookmark(rand);
        if (cdsFeronerie.FindKey(CheiaSetului(cdsLista)) || cuOptionale.contains(CheiaSetuluiCaText(cdsLista)))
            continue;
        cdsLista.Delete();
        schimbata = true;
    }
    return schimbata;
}

void TFunctiiDateProd::RenumeroteazaUnicSeturileDeFeronerie(TKSClientDataSet& cds) const {
    constexpr int primulNumarFix = 1000;
    // The rows also keep this order in the file, so they are rewritten in it.
    const QString temp = u"temp"_s;
    AdaugaCampInCDS(cds, temp, ftAutoInc, 0, {}, {},
                    CheieSet + u";NrCrt;CanatInactiv;Cod_Mag;Culoare;MinX;MaxX;MinY;MaxY;Latura;Referinta"_s);
    cds.SetIndexFieldNames(temp);
    TField& nrCrt = cds.FieldByName(u"NrCrt"_s);
    QVariantList set;
    int numar = 1;
    for (cds.First(); !cds.Eof(); cds.Next()) {
        if (const QVariantList cheie = CheiaSetului(cds); std::exchange(set, cheie) != cheie) numar = 1;
        if (nrCrt.AsInteger() >= primulNumarFix) continue;
        cds.Edit();
        nrCrt.SetAsInteger(numar++);
        cds.Post();
    }
    cds.SetIndexFieldNames({});
    StergeCampDinCDS(cds, temp);
}

QString TFunctiiDateProd::TipologieParamPerformanta(int cod) { return Tipologii.value(cod - 1); }

bool TFunctiiDateProd::VerificaTabelParamPerformanta(TDataSet& cds, TDataSet& setariSeriiProfile,
                                                     const QString& serie) const {
    const TControlsLock controale(cds);
    const auto faraFiltru = qScopeGuard([&] { setariSeriiProfile.SetFiltered(false); });
    setariSeriiProfile.SetFilter(u"SerieProfile="_s + TextInFiltru(serie));
    setariSeriiProfile.SetFiltered(true);
    bool adaugate = false;
    for (; !setariSeriiProfile.Eof(); setariSeriiProfile.Next()) {
        const QString subSerie = ValoareCampText(setariSeriiProfile, u"SubSerie"_s);
        for (int cod = 1; cod <= Tipologii.size(); ++cod) {
            if (cds.Locate(u"CodTipologie;SubSerie"_s, {cod, subSerie})) continue;
            AdaugaTipologie(cds, cod, subSerie);
            adaugate = true;
        }
    }
    return adaugate;
}

void TFunctiiDateProd::CreazaTabelAccesoriiCulori(const QString& nume) const {
    Cache().SaveTable(*TabelNou(TabeleCatalog::AccesoriiCulori), u"AccesoriiCulori"_s + nume + u".cds"_s);
}

void TFunctiiDateProd::CreazaTabelAccesoriiCuloriApl(const QString& nume) const {
    Cache().SaveTable(*TabelNou(TabeleCatalog::AccesoriiCuloriApl), u"AccesoriiCuloriApl"_s + nume + u".cds"_s);
}

std::unique_ptr<TKSClientDataSet> TFunctiiDateProd::CreazaCdsBlocatori() const {
    return TDateList::CreazaTabelBlocatori();
}

std::unique_ptr<TKSClientDataSet> TFunctiiDateProd::CreazaCdsDiagramaGreutate() const {
    return TDateList::CreazaTabelDiagramaGreutate();
}
