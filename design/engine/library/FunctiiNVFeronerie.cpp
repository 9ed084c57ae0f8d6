// The hardware of whole sashes and windows: the catalogue's defaults and groups, the lists from which a user chooses, and
// the texts that offers show.
#include "design/engine/library/FunctiiNV.h"

#include "KSComponents/data/Conditii.h"
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/Conversii.h"
#include "KSComponents/text/ListeTexte.h"
#include "KSComponents/text/StringTree.h"
#include "containers/BazaDateCDS.h"
#include "containers/NVTrsStringsV2.h"
#include "containers/TraducereDate.h"
#include "design/editing/changes/SchimbareCuloare.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FiltreCatalog.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/localdb/settings/StringLists.h"
#include "design/model/opening/Ochi.h"
#include "design/model/panel/Panou.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/FormaNereg.h"
#include "design/orders/ComandaCFU.h"

namespace {

// The values are positions in TFeronerie, so their order is fixed; SchimbaGrupaFeronerie passes
// the four texts in the same order.
enum { feDeschidere, feFU, feMarca, feSet }; // the texts of TFeronerie
using TFerestre = std::vector<TFereastraUsa*>;

// The name of a case plus a suffix gives a column: a case ending in _FS has its mark in the column
// ending in _FS_M and its set in the one ending in _FS_T.
const QString SufixMarca = u"_M"_s, SufixSet = u"_T"_s; // of the default table's columns
const QString SerieSiSubSerie = u"SerieProfile;SubSerie"_s, ToateSubSeriile = u"*"_s;

void AdaugaNou(QStringList& lista, const QString& text) {
    if (!text.isEmpty() && !lista.contains(text)) lista << text;
}

// Arches and trapezoids may have tilt-and-turn sets of their own.
QString PrefixForma(const QString& codifDesc, TOchi& ochi) {
    // Only a shape of four sides that is not a rectangle gets a prefix, and only for OBD and OBS.
    // The arches are tested before the trapezoid, so an arched top does not reach the slope test.
    const TFormaNereg* forma = ochi.FFormaNereg.get();
    if ((codifDesc != u"OBD" && codifDesc != u"OBS") || !forma || forma->NrLaturi() != 4 || ochi.FormaEsteDreptunghi())
        return {};
    const TLatura& sus = *forma->LaturaSus();
    if (sus.BoltaCompleta()) return u"Bolta_"_s;
    if (sus.BoltaIncompleta()) return u"BoltaInc_"_s;
    // The top must rise by more than 1% of the width, with both sides upright to within 1. At a
    // width of 1000 a rise of 10 is not yet a trapezoid, a rise of 11 is.
    const bool trapez =
        sus.LengthY() > 0.01 * ochi.FWidth && forma->LaturaSt()->LengthX() <= 1 && forma->LaturaDr()->LengthX() <= 1;
    return trapez ? u"Trapez_"_s : QString();
}

// REQUIRES the table of defaults on a group's row.
TMarcaSiSet AlegereaGrupei(const TFunctiiNV& functii, const TDataSet& implicite, TOchi& ochi) {
    // The case is chosen by reading this same row, so mark and set come from the row that decided
    // between the shaped and the plain columns.
    const QString caz = functii.DeterminaCampDinSetariFeronerieImplicita(
        ochi.FFeronerie[feDeschidere], ochi.FFeronerie[feFU], ochi, ochi.FActiv, implicite);
    return {CitesteCampText(implicite, caz + SufixMarca), CitesteCampText(implicite, caz + SufixSet)};
}

// ---- Texts ----

// Each text once, in the order of the openings that hold a sash.
QStringList TexteleCercevelelor(const TFerestre& ferestre, bool sortate, const std::function<QString(TOchi&)>& text) {
    // A function that returns an empty text leaves its opening out. Repeats are found on the
    // finished text, so the function decides what counts as the same.
    QStringList texte;
    for (const TFereastraUsa* fer : ferestre)
        for (TOchi* ochi : sortate ? fer->OchiuriCuCcvSort() : fer->FOchiuri)
            if (ochi->FRama) AdaugaNou(texte, text(*ochi));
    return texte;
}

QString Traduse(const TTraducereDate& traducere, QStringList texte) {
    // Repeats were dropped earlier, on the untranslated texts, so two sets with the same
    // translation both appear.
    for (QString& text : texte) text = traducere.Traduce(ttSetFeronerie, text);
    return texte.join(u", "_s);
}

bool SeDeschide(const TOchi& ochi) { return ochi.FActiv && ochi.FModDeschidere != mdFIX; }

QString MarciCuCulori(const TTraducereDate& traducere, const TFerestre& ferestre) {
    // Translation and colour are applied before repeats are dropped. Two sashes of mark A, one
    // white and one brown, give "A white, A brown"; two white ones give "A white" once.
    const auto marcaCuCuloare = [&](TOchi& ochi) {
        if (!SeDeschide(ochi)) return QString();
        const QString marca = traducere.Traduce(ttSetFeronerie, ochi.FFeronerie[feMarca]);
        if (ochi.FFeronerie[feSet].isEmpty()) return marca; // opening a file gives it a colour all the same
        const QString culoare = traducere.Traduce(ttCuloareFeronerie, ochi.CuloareFeronerieAleasa());
        return culoare.isEmpty() ? marca : QString(marca + u' ' + culoare);
    };
    return TexteleCercevelelor(ferestre, false, marcaCuCuloare).join(u", "_s);
}

QStringList Seturi(const TFerestre& ferestre) {
    // Fixed and inactive openings are not left out here, unlike in MarciCuCulori; a sash with a
    // set name is enough.
    return TexteleCercevelelor(ferestre, false, [](TOchi& ochi) { return ochi.FFeronerie[feSet]; });
}

QStringList Descrieri(const TFunctiiNV& functii, const TFerestre& ferestre, TDataSet& listaSeturi) {
    return TexteleCercevelelor(ferestre, true, [&](TOchi& ochi) {
        const TFeronerie& f = ochi.FFeronerie;
        // The opening code is converted first, as it is in the filter of RefaceComboBoxSet on the
        // same column. Locate moves the caller's list, and the description is read only after a
        // hit; otherwise it would come from whatever row the list stood on.
        const bool gasit = !f[feSet].isEmpty() && listaSeturi.Locate(u"Deschidere;FU;Marca;SetF"_s,
                                                                     {functii.DeschidereStDrX_RO(f[feDeschidere]),
                                                                      f[feFU], f[feMarca], f[feSet]});
        return gasit ? CitesteCampText(listaSeturi, u"Descriere"_s) : QString();
    });
}

} // namespace

// ---- Defaults and groups ----

QString TFunctiiNV::DeterminaCampDinSetariFeronerieImplicita(const QString& codifDesc, const QString& tipFero,
                                                             TOchi& ochi, bool ochiActiv,
                                                             const TDataSet& cdsSetariFeroImpl) const {
    // F is the default. An empty type counts as a door when the lower profile is a threshold, but
    // an explicit Fereastra does not; that one becomes UBalcon when its window is a balcony door.
    QString fel = u"F"_s;
    if (tipFero == u"Usa" || (tipFero.isEmpty() && RO_ProfilPrag(ochi.PProfilJos()->TipProfil)))
        fel = u"U"_s;
    else if (tipFero == u"Fereastra" && ochi.FParinteFereastraUsa->EsteTipUsaBalcon())
        fel = u"UBalcon"_s;
    QString stulp = u"S"_s;
    if (RO_ProfilStulp(ochi.PProfilSt()->TipProfil) || RO_ProfilStulp(ochi.PProfilDr()->TipProfil))
        stulp = ochiActiv ? u"StulpA"_s : u"StulpI"_s;

    const QString caz = DeschidereStDrX_RO(codifDesc) + u'_' + fel + stulp,
                  cuForma = PrefixForma(codifDesc, ochi) + caz;
    // The table must already stand on the row in question, since the answer depends on its _M
    // column for the shape. Without a yes there, a case with the prefix Bolta_ falls back to the
    // same name without it.
    return CitesteCampBool(cdsSetariFeroImpl, cuForma + SufixMarca, false) ? cuForma : caz;
}

QString TFunctiiNV::SetFeronerieImplicit(TOchi& ochiFERO, const TFeronerie& feronerieNoua) {
    Tab().RedeschideTabele(false, {tabSetariFeronerieImplicita});
    TDataSet& implicite = Tab().cdsSetariFeronerieImplicita;
    if (!implicite.Active()) return {};
    const TFereastraUsa& fer = *ochiFERO.FParinteFereastraUsa;
    // The window's own subseries is tried first and the row for all subseries second. A subseries
    // that has a row but not the wanted mark also goes on to the second.
    for (const QString& subSerie : {fer.FSubSerieProfile, ToateSubSeriile}) {
        // Whether the shape has a set of its own is asked of the series' row.
        if (!implicite.Locate(SerieSiSubSerie, {fer.FSerieProfile, subSerie})) continue;
        const QString caz = DeterminaCampDinSetariFeronerieImplicita(feronerieNoua[feDeschidere], feronerieNoua[feFU],
                                                                     ochiFERO, ochiFERO.FActiv, implicite);
        // The first Locate only fixed the name of the case; this one searches the rows of the same
        // series and subseries for the one whose mark in that case is the wanted one. The set is
        // then read from that row.
        if (implicite.Locate(SerieSiSubSerie + u';' + caz + SufixMarca,
                             {fer.FSerieProfile, subSerie, feronerieNoua[feMarca]}))
            return ValoareCampText(implicite, caz + SufixSet);
    }
    return {};
}

TMarcaSiSet TFunctiiNV::DeterminaSetGrupaFeronerie(TRama& ccv, const QString& grupaFero) const {
    TDataSet& implicite = Tab().cdsSetariFeronerieImplicita;
    const TFereastraUsa& fer = *ccv.FParinteFereastraUsa;
    // The search leaves the shared table on the group's row, which AlegereaGrupei requires. A sash
    // without a parent opening, or a group without a row, gives two empty texts.
    if (!ccv.FParinteOchi ||
        !cdsSetariFeronerieImplicita_Locate(implicite, fer.FSerieProfile, fer.FSubSerieProfile, grupaFero, false))
        return {};
    return AlegereaGrupei(*this, implicite, *ccv.FParinteOchi);
}

bool TFunctiiNV::CerceveaPeGrupaFero(const QString& grupaFero, TRama& ccv) const {
    const auto [marca, set] = DeterminaSetGrupaFeronerie(ccv, grupaFero);
    // A group that defines no mark or no set for this sash cannot be contradicted, so the sash
    // counts as belonging to it. A filled pair also means that FParinteOchi is set, so it can be
    // followed without another test.
    return marca.isEmpty() || set.isEmpty() ||
           (ccv.FParinteOchi->FFeronerie[feMarca] == marca && ccv.FParinteOchi->FFeronerie[feSet] == set);
}

bool TFunctiiNV::ToateCerceveleleSuntPeGrupaFero(TFereastraUsa& ferUsa) const {
    // A window without sashes gives true.
    return std::ranges::all_of(ferUsa.CcvSort(),
                               [&](TRama* ccv) { return CerceveaPeGrupaFero(ferUsa.GrupaFeronerieImplicita(), *ccv); });
}

void TFunctiiNV::SchimbaGrupaFeronerie(TFereastraUsa& fer, const QString& grupaNoua, TStringTreeNode* nod) {
    // The group is looked up before anything changes, so an unknown one leaves the window as it
    // was.
    if (!cdsSetariFeronerieImplicita_Locate(Tab().cdsSetariFeronerieImplicita, fer.FSerieProfile, fer.FSubSerieProfile,
                                            grupaNoua, false))
        return FNVEng->ShowMessage(FRS->rsNuEsteDefinitaFeronerieImplicita);
    const TPastreazaPozitiile pastreaza(fer.ParinteComanda());
    // The loop runs over a copy of the list, so changes to FOchiuri during SetFeronerie do not
    // disturb it.
    for (TOchi* ochi : std::vector(fer.FOchiuri)) {
        if (!ochi->FRama) continue;
        // The row is searched again for each opening, so the choice does not depend on where the
        // table stood after the previous one.
        const auto [marca, set] = DeterminaSetGrupaFeronerie(*ochi->FRama, grupaNoua);
        if (!marca.isEmpty() && !set.isEmpty()) {
            // Opening kind and FU are kept; only mark and set change. The opening takes the new
            // group only together with them, so one without a default keeps its old hardware and
            // group.
            ochi->SetFeronerie({ochi->FFeronerie[feDeschidere], ochi->FFeronerie[feFU], marca, set});
            ochi->SetGrupaFeronerie(grupaNoua);
        } else if (nod) {
            // Openings left as they were are reported only when the caller gives a node; with a
            // null node they are passed over silently.
            nod->AddChild(FormateazaDenumire(fer, false, false, false) + u": "_s +
                          FormateazaMesaj(FRS->rsFerNuAFostSchimbataLaOchiulX, {IntInText(ochi->FNrOchi)}) + u". "_s +
                          FormateazaMesaj(FRS->rsNuEsteDefinitaFerImplicitaPtGrupaX, {grupaNoua}));
        }
    }
    // The window takes the new group even if some openings could not follow. The rebuild comes
    // once, after all openings are changed, and only if the window asks for it.
    fer.SetGrupaFeronerieImplicita(grupaNoua);
    if (fer.FEsteNecesaraRecreareaFerestrei) FNVEng->SchimbCul()->SchimbareProfilFerUsa(&fer, nod, nullptr);
}

// ---- Lists for choice ----

QStringList TFunctiiNV::FurnizoriFeronerieLaSeria(const QString& serie, const QString& subSerie) {
    // The list starts with an empty entry for no choice, and that is all it holds when the
    // subseries has no settings.
    QStringList furnizori = {QString()};
    const TDataSet* setari = SetariSubSerie(serie, subSerie);
    if (!setari) return furnizori;
    const QString acceptate = CitesteCampText(*setari, u"MarciFeroAcceptate"_s);
    for (const QString& furnizor : FStrLists->ListaFurnizoriFer)
        if (TextInRanduriSauGol(furnizor, acceptate)) furnizori << furnizor;
    return furnizori;
}

QStringList TFunctiiNV::GrupeFeronerieLaSeria(const QString& serie, const QString& subSerie, bool doarCeleAcceptate,
                                              bool cuTraducere) {
    // When all groups are wanted the settings are not read and the accepted list stays empty,
    // which must let every group through below.
    const TDataSet* setari = doarCeleAcceptate ? SetariSubSerie(serie, subSerie) : nullptr;
    const QString acceptate = setari ? CitesteCampText(*setari, u"GrupeFeroAcceptate"_s) : QString();
    Tab().RedeschideTabele(false, {tabSetariFeronerieImplicita});
    TDataSet& rand = Tab().cdsSetariFeronerieImplicita;
    QStringList grupe;
    if (!rand.Active()) return grupe;
    for (rand.First(); !rand.Eof(); rand.Next()) {
        const QString grupa = ValoareCampText(rand, u"Grupa"_s), aSubSeriei = ValoareCampText(rand, u"SubSerie"_s);
        if (ValoareCampText(rand, u"SerieProfile"_s) != serie ||
            (aSubSeriei != ToateSubSeriile && aSubSeriei != subSerie))
            continue;
        // Acceptance is tested on the name as stored, so the translation has to come after it.
        if (Setari().ZoneOfertareOK(CitesteCampText(rand, u"ZoneOf"_s)) && TextInRanduriSauGol(grupa, acceptate))
            grupe << (cuTraducere ? FTradDate->Traduce(ttGrupeFeronerie, grupa) : grupa);
    }
    // The same group can stand both on the subseries' own row and on the one for all subseries.
    // Repeats go after translation, so groups that translate alike become one entry.
    grupe.removeDuplicates();
    return grupe;
}

TSeturiFeronerie TFunctiiNV::RefaceComboBoxSet(TCNCClientDataSet& cdsListaSeturi, TModDeschidere mod,
                                               const QString& tipFerUsa, const QString& fu, const QString& marca,
                                               const QString& subSerie) const {
    // The condition uses the converted opening code. The filters and the index are set on the
    // dataset passed in and stay there, so a caller that needs its list whole passes a cursor of
    // its own.
    QString filtru = ConditieEgal(u"Deschidere"_s, DeschidereStDrX_RO(CodDeschidere_RO(mod))) + u" AND "_s +
                     ConditieEgal(u"FU"_s, fu) + u" AND "_s + ConditieEgal(u"Marca"_s, marca);
    // The type becomes part of a column name, so only the three known ones are let in: Usa asks
    // for VizibilLaUsa to be filled. Any other type adds no such condition.
    if (tipFerUsa == u"Fereastra" || tipFerUsa == u"Usa" || tipFerUsa == u"UsaBalcon")
        filtru += u" AND VizibilLa%1 <> ''"_s.arg(tipFerUsa);
    AdaugaConditieAND(filtru, Setari().FiltruZoneOfertare());
    // The old filters have to go first, or they would narrow the new choice.
    cdsListaSeturi.ResetezaToateFiltrele();
    if (!subSerie.isEmpty()) cdsListaSeturi.AdaugaLaFiltruListaCRLF({u"VizibilLaSubSerie"_s, subSerie, u">"_s, u"<"_s});
    Filtreaza(cdsListaSeturi, filtru);
    cdsListaSeturi.SetIndexFieldNames(u"Deschidere;FU;Marca;SetF"_s);

    // The two lists run in parallel: an empty entry stands first in both, and a repeated set is
    // skipped in both, so one index fits set and description. The first row of a set supplies its
    // description.
    TSeturiFeronerie lista{{QString()}, {QString()}};
    for (cdsListaSeturi.First(); !cdsListaSeturi.Eof(); cdsListaSeturi.Next()) {
        const QString set = ValoareCampText(cdsListaSeturi, u"SetF"_s);
        if (lista.Seturi.contains(set)) continue;
        lista.Seturi << set;
        lista.Descrieri << CitesteCampText(cdsListaSeturi, u"Descriere"_s);
    }
    return lista;
}

TSeturiFeronerie TFunctiiNV::SeturiFeronerieLaOchi(TOchi& ochiFERO, bool cuTraducere) {
    const TFereastraUsa& fer = *ochiFERO.FParinteFereastraUsa;
    const TFeronerie& feronerie = ochiFERO.FFeronerie;
    // The series is set before the cursor is cloned from the catalogue's list.
    TabConsDeb().SeteazaSerie(fer.FSerieProfile);
    // A cursor of its own: the calculations expect the catalogue's list whole.
    TCNCClientDataSet seturi;
    seturi.CloneCursor(TabConsDeb().cdsListaSeturi, true);
    TSeturiFeronerie lista = RefaceComboBoxSet(seturi, ModDeschidere_RO(feronerie[feDeschidere]), fer.FTip,
                                               feronerie[feFU], feronerie[feMarca], fer.FSubSerieProfile);
    if (cuTraducere)
        for (QString& set : lista.Seturi) set = FTradDate->Traduce(ttSetFeronerie, set);
    return lista;
}

QStringList TFunctiiNV::CompleteazaCuloriFeronerie(TDataSet& cdsCulori, bool cuTraducere) const {
    const QString camp = u"CuloareFeronerie"_s;
    // Created before the index is changed, so that the caller's view of the colours comes back on
    // return.
    const TPastreazaVedere vedere(cdsCulori);
    cdsCulori.SetIndexFieldNames(camp);
    TStringList culori;
    UmpleListaValoriCamp(culori, cdsCulori, camp, [&](const QString& culoare) {
        return cuTraducere ? FTradDate->Traduce(ttCuloareFeronerie, culoare) : culoare;
    });
    return culori.ToQStringList();
}

// ---- Texts of windows and panels ----

QString TFunctiiNV::MarcaFeronerieFereastra(TFereastraUsa& fer) const {
    // The marks stay untranslated here, unlike in the texts with colours.
    const auto marca = [](TOchi& ochi) { return SeDeschide(ochi) ? ochi.FFeronerie[feMarca] : QString(); };
    return TexteleCercevelelor({&fer}, false, marca).join(u", "_s);
}

QString TFunctiiNV::MarcaPlusCuloareFeronerieFereastra(TFereastraUsa& fer) const {
    return MarciCuCulori(*FTradDate, {&fer});
}

QString TFunctiiNV::MarcaPlusCuloareFeroneriePanou(TPanou& panou) const {
    return MarciCuCulori(*FTradDate, panou.ListaFerUsi());
}

QString TFunctiiNV::DenFeronerieFereastra(TFereastraUsa& fer) const { return Traduse(*FTradDate, Seturi({&fer})); }

QString TFunctiiNV::DenFeroneriePanou(TPanou& panou) const { return Traduse(*FTradDate, Seturi(panou.ListaFerUsi())); }

QString TFunctiiNV::DescriereFeronerieFereastra(TFereastraUsa& fer, TDataSet& cdsListaSeturi) const {
    return Traduse(*FTradDate, Descrieri(*this, {&fer}, cdsListaSeturi));
}

QString TFunctiiNV::DescriereFeroneriePanou(TPanou& panou, TDataSet& cdsListaSeturi) const {
    return Traduse(*FTradDate, Descrieri(*this, panou.ListaFerUsi(), cdsListaSeturi));
}

QString TFunctiiNV::OptionaleFeronerieFereastra(TFereastraUsa& fer, TBazaDateCDS* tab) const {
    // The tests run from left to right: the table is asked whether it is open only after the
    // series has been set on it.
    if (!tab || !tab->SeteazaSerie(fer.FSerieProfile, {tabOptionaleFer}) || !tab->cdsOptionaleFer.Active()) return {};
    const TCatalogOptionaleFer catalog = IncarcaCatalogOptionaleFer(tab->cdsOptionaleFer);
    const auto traduce = [this](const QString& den) { return FTradDate->Traduce(ttDenOptionaleFer, den); };
    QStringList denumiri;
    // The groups form the outer loop, so the names follow the catalogue's groups first and the
    // openings second. One group is passed at a time for that reason, and an opening without a set
    // contributes nothing.
    for (const TOptFerGrupa& grupa : catalog.Grupe)
        for (TOchi* ochi : fer.OchiuriCuCcvSort()) {
            if (ochi->FFeronerie[feSet].isEmpty()) continue;
            for (const QString& den :
                 DenumiriOptionaleFerAlese({grupa}, catalog.Valori, ochi->FOptionaleFer.ToQStringList(), traduce,
                                           ochi->OptionaleFerEfective()))
                AdaugaNou(denumiri, den);
        }
    return denumiri.join(u"\r\n"_s);
}

QString TFunctiiNV::OptionaleFeroneriePanou(TPanou& panou, TBazaDateCDS* tab) const {
    if (!tab) return {};
    QStringList denumiri;
    // Each window's text is split back into its rows, so that an option found in several windows
    // is listed once for the panel.
    for (TFereastraUsa* fer : panou.ListaFerUsi())
        for (const QString& den : RanduriInListaStringuri(OptionaleFeronerieFereastra(*fer, tab)))
            AdaugaNou(denumiri, den);
    // The calls above set the tables to the series of each window in turn; this puts them on the
    // panel's own series before returning.
    tab->SeteazaSerie(panou.FSerieProfile, {tabOptionaleFer});
    return denumiri.join(u"\r\n"_s);
}
