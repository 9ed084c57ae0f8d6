// The course of placing a hardware set: from the catalogue's set and its ranges, over the rows, to the user's former
// changes and the closing checks.
#include "design/model/opening/PlasareSet.h"

#include "KSComponents/data/FunctiiCDS.h"
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/text/ListeTexte.h"
#include "KSComponents/text/Mesaje.h"
#include "KSComponents/text/Numere.h"
#include "containers/BazaDateCDS.h"
#include "containers/NVTrsStringsV2.h"
#include "design/bom/Legaturi.h"
#include "design/definitions/engine/FunctiiNVIntf.h"
#include "design/definitions/engine/FunctiiSimple.h"
#include "design/definitions/model/FuncScriptVal.h"
#include "design/engine/NVEngine.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/opening/IntroduceSetFeronerie.h"
#include "design/model/opening/Ochi.h"
#include "design/model/opening/TabelSetFeronerie.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/Orientare.h"
#include "design/model/window/FereastraUsa.h"
#include "platform/base/Exception.h"
#include "platform/base/Formate.h"
#include "platform/base/NVLog.h"
#include "platform/data/Filter.h"

#include <QScopeGuard>
#include <algorithm>
#include <climits>

namespace {

const QString CRLF = u"\r\n"_s;

// A rectangle of rebate sizes, of the current row of a set.
struct TDomeniu {
    // The limits are copied from the row when the object is made, so moving the cursor afterwards
    // does not change them.
    int MinX, MaxX, MinY, MaxY;

    explicit TDomeniu(const TDataSet& rand)
        : MinX(ValoareCampInt(rand, u"MinX"_s)), MaxX(ValoareCampInt(rand, u"MaxX"_s)),
          MinY(ValoareCampInt(rand, u"MinY"_s)), MaxY(ValoareCampInt(rand, u"MaxY"_s)) {}
    // Both ends of each range belong to it.
    bool Contine(int x, int y) const { return MinX <= x && x <= MaxX && MinY <= y && y <= MaxY; }
};

// What brings a value into a range; from above it lands 1 mm inside.
int DeplasareInDomeniu(int valoare, int minim, int maxim) {
    // For a range of 500 to 1200, 450 gives 50 and lands on 500, while 1300 gives -101 and lands
    // on 1199. A value already inside gives 0.
    if (valoare < minim) return minim - valoare;
    return valoare > maxim ? maxim - valoare - 1 : 0;
}

// The signed shift to a range and its length. The large starting distance lets the first range
// examined win; with no ranges the shift stays 0.
struct TDeplasare {
    int X = 0, Y = 0;
    qint64 Distanta = INT_MAX;
};

// Tries each bookmarked range and keeps the shortest straight-line move: 30 across and -40 down
// count as 50. On equal distances the earlier range stays. The cursor of cdsXY is left on the last
// range tried.
TDeplasare DomeniuXYCelMaiApropiat(TDataSet& cdsXY, const std::vector<TBookmark>& domenii, int latime, int inaltime) {
    TDeplasare minima;
    for (TBookmark rand : domenii) {
        cdsXY.GotoBookmark(rand);
        const TDomeniu d(cdsXY);
        const int x = DeplasareInDomeniu(latime, d.MinX, d.MaxX), y = DeplasareInDomeniu(inaltime, d.MinY, d.MaxY);
        const qint64 distanta = RotunjesteInSus(std::hypot(x, y));
        if (distanta < minima.Distanta) minima = {x, y, distanta};
    }
    return minima;
}

} // namespace

// FVechiExtern remembers whether the caller brought the former tables. Such tables are only read
// and copied; otherwise the opening's own are moved out and kept here during the placing.
TPlasareSet::TPlasareSet(TOchi& Ochi, TFuncScriptVal& Valori, int CotaManerCeruta, const TSetFeronerieVechi& Vechi)
    : FOchi(Ochi), FFerUsa(*Ochi.FParinteFereastraUsa), FNVEng(Ochi.FNVEng), FVarDefO(Ochi.FVarDefO),
      FFunctiiNV(Ochi.FFunctiiNV), FRS(Ochi.FRS), FSetariNV(FNVEng->SetariNV()), FValori(Valori),
      FCotaManerCeruta(CotaManerCeruta), FVechi(Vechi), FVechiExtern(Vechi.cdsSetFer != nullptr) {}

// Only an exception rolls the opening back, to its former tables and its four message stores. An
// ordinary false from Plaseaza keeps what that method left behind.
bool TPlasareSet::Executa() {
    // Returns references to the four message members, so assigning to the result writes into the
    // opening itself.
    const auto mesaje = [this] {
        return std::tie(FOchi.FMesajeIntroducereSetFeronerie, FOchi.FMsgBlockSave_IntroducereSetFeronerie,
                        FOchi.FMsgBlockReports_IntroducereSetFeronerie, FOchi.FMsgReports_IntroducereSetFeronerie);
    };
    // The type is spelled out to make real copies. With auto the tuple would hold references, and
    // the clearing on the next line would empty the saved messages as well.
    const std::tuple<QString, TStringList, TStringList, TStringList> mesajeVechi = mesaje();
    StergeMesajele();
    try {
        // The guard runs while the exception unwinds, so the opening is already restored when the
        // catch below shows the error.
        auto laEroare = qScopeGuard([&] {
            PuneLaLocTabeleleVechi();
            mesaje() = mesajeVechi;
        });
        const bool reusit = Plaseaza();
        laEroare.dismiss();
        return reusit;
    } catch (const Exception& e) {
        FNVEng->ShowMessage(TextExceptie(&e));
        return false;
    }
}

// Reads and checks come first, and the opening's tables are replaced only once the general range
// has been accepted. True also means that there was nothing to place.
bool TPlasareSet::Plaseaza() {
    if (!FOchi.FRama || !FNVEng->BazaDateDisponibila() || !DeschideSetulDinCatalog()) {
        FOchi.FMesajeIntroducereSetFeronerie.clear();
        return true;
    }
    // Cleared before the set is known to exist, so a missing set does not leave the request to
    // place it again standing.
    FOchi.FRama->FSetFeroTrebuieRefacut = false;
    // The two cursors show the two halves of one table, so both must be empty for the set to be
    // missing. A set with only range rows goes on.
    if (FcdsSet.IsEmpty() && FcdsXY.IsEmpty()) return RaspundeLaSetInexistent();

    FFerUsa.MarcheazaSchimbat();
    GasesteCanateleSiSetulDinLista();
    FFalt = FOchi.CalculeazaDimFalt();
    FFaltMax = FOchi.CalculeazaDimFaltMax();
    FGreutate = FFunctiiNV->GreutateTermopane(*FOchi.FRama->FOchi);
    CitesteCulorileProfilului();
    // Comes before the range check, which evaluates the rows' conditions with FValori.
    CompleteazaValoriScriptOchi();
    if (!VerificaDomeniulGeneral()) return false;
    StabilesteCotaManer();
    AlegeCuloareaFeroneriei();

    // From here the opening has fresh tables, while the former rows wait in members for
    // PreiaModificarileManuale.
    ScoateTabeleleVechi();
    if (!ScrieRandurile()) {
        RenuntaLaSet();
        return false;
    }
    StergeRanduriFaraParinte();
    VerificaOptionaleFaraEfect();
    FFunctiiNV->SeteazaIDulInSetulDeFeronerie(*FOchi.FcdsSetFer);
    // Records the set as placed: after the orphans are gone and the IDs are set, but before the
    // user's changes return. ReaduceManerulPeCercevea later looks up the placed handle height here
    // by ID.
    CopiazaDateCDS(*FOchi.FcdsSetFerOrig, *FOchi.FcdsSetFer);
    PreiaModificarileManuale();
    ReaduceManerulPeCercevea();
    return VerificariFinale();
}

// ---- The catalogue's set ----

bool TPlasareSet::DeschideSetulDinCatalog() {
    const auto& [deschidere, fu, marca, setF] = FOchi.FFeronerie;
    FDeschidereX = FFunctiiNV->DeschidereStDrX_RO(deschidere);
    // A catalogue opening that ends in X leaves the side open, so the side is taken from the last
    // letter of the real opening.
    if (FDeschidereX.endsWith(u'X')) FStDr = deschidere.right(1);

    FNVEng->TabConsDeb()->RedeschideTabele();
    FTab = FVarDefO->FTab.get();
    if (!FTab) return false;
    if (!FTab->SeteazaSerie(FFerUsa.FSerieProfile)) {
        const QString mesaj = FormateazaMesaj(FRS->rsNuExistaSeriaDeProfile, {FFerUsa.FSerieProfile});
        TNVLog::ScrieInLog(mesaj); // the placing answers true and keeps no message
        AdaugaMesaj(mesaj);
        return false;
    }
    TDataSet& catalog = FTab->cdsFeronerie;
    if (!catalog.Active()) return false;
    // Rows without a StDr value serve both sides, so they pass beside the rows of the wanted side.
    catalog.SetFilter(u"DESCHIDERE="_s + TextInFiltru(FDeschidereX) + u" AND FU="_s + TextInFiltru(fu) +
                      u" AND MARCA="_s + TextInFiltru(marca) + u" AND SetF="_s + TextInFiltru(setF) +
                      u" AND (StDr IS NULL OR StDr = '' OR StDr = "_s + TextInFiltru(FStDr) + u')');
    catalog.SetFiltered(true);
    CopiazaStructuraSiDate(FcdsSet, catalog);
    // The working copy needs no record of its edits, such as the numbering of each row below.
    FcdsSet.SetLogChanges(false);
    if (FTab->cdsArticoleFeronerie.Active()) FcdsArticole.CloneCursor(FTab->cdsArticoleFeronerie, true);

    IncarcaOptionaleFeronerie();
    // Done while no filter or second cursor exists yet, so each row of the copy gets its number
    // and the clone below sees the new field too.
    RenumeroteazaRanduriSet();

    // The clone shares the rows but has its own filter and position. FcdsXY can thus walk the
    // ranges without disturbing FcdsSet, which shows only the other rows.
    FcdsXY.CloneCursor(FcdsSet, true);
    FcdsXY.SetFilter(u"Cod_Mag = 'XY'"_s);
    FcdsXY.SetFiltered(true);
    FcdsSet.SetFilter(u"Cod_Mag <> 'XY'"_s);
    FcdsSet.SetFiltered(true);
    // Within each group of NrCrtRenum the rows run by rising GreutateMax, then by falling
    // VerifDiagGreutate. VerificariFinale relies on this order when it looks at the last row.
    FcdsSet.AddIndex(u"Index1"_s, u"NrCrtRenum;GreutateMax;VerifDiagGreutate;OrdineDesenare"_s, {},
                     u"VerifDiagGreutate"_s);
    FcdsSet.SetIndexName(u"Index1"_s);
    return true;
}

// Espagnolettes and locks come first, then false-mullion mechanisms: the conditions of other rows ask about them.
void TPlasareSet::RenumeroteazaRanduriSet() {
    // The number is a rank, not a unique key. A row whose article is not found is judged with an
    // empty type. The index on this field is made only afterwards, so writing it does not move
    // rows under the loop.
    AdaugaCampInCDS(FcdsSet, u"NrCrtRenum"_s, ftInteger);
    const TField& cod = FcdsSet.FieldByName(u"Cod_Mag"_s);
    TField& ordine = FcdsSet.FieldByName(u"NrCrtRenum"_s);
    for (FcdsSet.First(); !FcdsSet.Eof(); FcdsSet.Next()) {
        const QString tip =
            CautaArticol(FcdsArticole, cod.AsString()) ? CitesteCampText(FcdsArticole, u"TipArticol"_s) : QString();
        FcdsSet.Edit();
        ordine.SetAsInteger(FFunctiiNV->TipArticol_RO_CremonSauBroasca(tip) ? 1
                            : FFunctiiNV->TipArticol_RO_MecanismStulp(tip)  ? 2
                                                                            : 3);
        FcdsSet.Post();
    }
}

// A fixed sash needs no hardware, nor does a sash without a set while its window is being updated.
bool TPlasareSet::RaspundeLaSetInexistent() {
    // A fixed sash counts as success, but the traces of an earlier set, its handle flag and its
    // colour, must go.
    if (FOchi.OpeningType() == u"CF"_s) {
        FOchi.FFerAreManer = false;
        FOchi.FCuloareFeronerieAleasa.clear();
        return true;
    }
    if (FVarDefO->swSeActualizeazaFerUsa && FOchi.OpeningSet().isEmpty()) return true;
    QStringList texte;
    // The message names all four texts that identify the set, so the user can see which
    // combination is missing.
    for (const QString& text : FOchi.FFeronerie) texte << TextInFiltru(text);
    FNVEng->ShowMessage(DenumireFereastra(true) + CRLF + FormateazaMesaj(FRS->rsNuExistaFeroneriaXXXX, texte));
    StergeMesajele();
    return false;
}

// The hinge and handle sides come from this opening's mode and from the opposite mode, so the rows
// of both leaves can be placed whichever leaf is being worked on.
void TPlasareSet::GasesteCanateleSiSetulDinLista() {
    FOchiActiv = FOchi.OchiActivOricare();
    FOchiInactiv = FOchi.OchiInactivOricare();
    const auto laturi = [this](TModDeschidere mod) {
        return TLaturiCanat{mod, FFunctiiNV->PozitieLaturaBalamale(mod),
                            FFunctiiNV->PozitieLaturaManerDupaModDeschidere(mod).Latura};
    };
    FLaturiActiv = laturi(FOchi.FModDeschidere);
    FLaturiInactiv = laturi(FFunctiiNV->DeschidereOpusa_StDr(FOchi.FModDeschidere));

    // If the active leaf's set is not in the list, the settings read from that list keep their
    // former values.
    if (!PozitioneazaListaSeturi()) return;
    FIgnoraLipsaArtCulImpl = CitesteCampBool(FTab->cdsListaSeturi, u"IgnoraLipsaArtCulImpl"_s, false);
    SeteazaFaltSubStulp();
}

// Stands on the active leaf's set in the series' list of sets.
bool TPlasareSet::PozitioneazaListaSeturi() {
    // The search uses the active leaf's set even when the inactive leaf is being placed. On
    // success the cursor stays on the found row, from which the callers read their fields.
    const auto& [deschidere, fu, marca, setF] = FOchiActiv->FFeronerie;
    TDataSet& lista = FTab->cdsListaSeturi;
    return !deschidere.isEmpty() && lista.Active() &&
           lista.Locate(u"Deschidere;FU;Marca;SetF"_s, {FFunctiiNV->DeschidereStDrX_RO(deschidere), fu, marca, setF});
}

void TPlasareSet::SeteazaFaltSubStulp() {
    // Applies only where a separate inactive leaf has a sash of its own.
    if (!FOchiInactiv || FOchiInactiv == FOchiActiv || !FOchiInactiv->FRama) return;
    FOchiInactiv->FRama->FAreFaltSubStulp = CitesteCampBool(FTab->cdsListaSeturi, u"AreFaltSubStulp"_s, false);
    // The new flag is followed by fresh inner points. Plaseaza computes the rebate only after
    // this, so it works with the updated shape.
    FOchiInactiv->FRama->FOchi->CalculeazaPuncteInterioareForma();
}

// ---- Colours ----

// The hardware colour that the sash's applied colour, else its base colour, demands; and the drainage caps.
void TPlasareSet::CitesteCulorileProfilului() {
    const TProfil& profil = *FOchi.FRama->PProfilSus();
    // The face is chosen by the direction of opening: the inner applied colour when the leaf opens
    // inwards, otherwise the outer one.
    QString aplicata = FOchi.DeschidereInterior() ? profil.CulAplInt.Culoare : profil.CulAplExt.Culoare;
    // With this setting the direction no longer matters: the first applied colour that is not
    // empty counts, in the order inner, outer, CulAplFlt.
    if (FSetariNV && FSetariNV->Read_CulFixaFeroDeLaOriceCulApl(FFerUsa.FSerieProfile)) {
        aplicata = profil.CulAplInt.Culoare;
        if (aplicata.isEmpty()) aplicata = profil.CulAplExt.Culoare;
        if (aplicata.isEmpty()) aplicata = profil.CulAplFlt.Culoare;
    }
    const auto gaseste = [](TDataSet& culori, const QString& culoare) {
        return culori.Active() && culori.Locate(u"Culoare"_s, culoare);
    };
    QString& fixa = FOchi.FCuloareFixaFeronerie;
    fixa.clear();
    if (!aplicata.isEmpty() && gaseste(FTab->cdsCuloriApl, aplicata))
        fixa = CitesteCampText(FTab->cdsCuloriApl, u"CuloareFixaFeronerie"_s);
    if (!gaseste(FTab->cdsCulori, profil.CulBaza.Culoare)) return;
    FCodPicuratori = CitesteCampText(FTab->cdsCulori, u"CodPicuratori"_s);
    // The base colour only fills a gap. A hardware colour already demanded by the applied colour
    // stays.
    if (fixa.isEmpty()) fixa = CitesteCampText(FTab->cdsCulori, u"CuloareFixaFeronerie"_s);
}

// The first of the window's hardware colours in which the set has an article.
void TPlasareSet::AlegeCuloareaFeroneriei() {
    QString& aleasa = FOchi.FCuloareFeronerieAleasa;
    // Saved before it is cleared, so it can return with the user's changes if the set proves
    // identical. A caller that brought its own former set has supplied the colour too.
    if (!FVechiExtern) FVechi.CuloareFeronerieAleasa = aleasa;
    aleasa.clear();
    // The order of the comma-separated list is the order of preference. The range rows are
    // filtered out of FcdsSet, so they cannot supply a match.
    for (const QString& culoare : ImparteTextInListaCurata(FFerUsa.CuloareFeronerieImplicita(), u","_s)) {
        if (!FcdsSet.Locate(u"Culoare"_s, culoare)) continue;
        aleasa = culoare;
        break;
    }
    // An inactive leaf whose set has none of the colours follows the active leaf.
    if (FOchi.Inactiv() && aleasa.isEmpty()) aleasa = FOchiActiv->FCuloareFeronerieAleasa;
}

// ---- Ranges ----

bool TPlasareSet::VerificaDomeniulGeneral() {
    // A range row may set this below. If none does, VerificariFinale has it worked out from the
    // placed set.
    FOchi.FFerAreManer = false;
    std::vector<TBookmark> domenii; // the rows without a side whose conditions hold
    bool inDomeniu = false;
    for (FcdsXY.First(); !FcdsXY.Eof(); FcdsXY.Next()) {
        // Rows that name a side are left to VerificaDomeniileLaturilor.
        if (!ValoareCampText(FcdsXY, u"Latura"_s).isEmpty()) continue;
        if (!FNVEng->Legaturi()->PrelucreazaLegaturiPlusIF(ValoareCampText(FcdsXY, u"Functii"_s), &FOchi, &FOchi, ppNu,
                                                           &FValori))
            continue;
        domenii.push_back(FcdsXY.GetBookmark());
        // One range that contains the largest rebate is enough. The loop still goes on, because a
        // later row may announce a handle and the list of ranges must be complete for forcing.
        inDomeniu = inDomeniu || TDomeniu(FcdsXY).Contine(FFaltMax.FFB, FFaltMax.FFH);
        if (CitesteCampText(FcdsXY, u"Denumire"_s).startsWith(u"HANDLE"_s)) FOchi.FFerAreManer = true;
    }
    if (inDomeniu) return true;

    const QString prefix = DenumireFereastra(false) + u": "_s;
    // A set without any usable general range is not refused: the user is told and the placing goes
    // on.
    if (domenii.empty()) {
        AdaugaMesaj(prefix + FormateazaMesaj(FRS->rsFeroneriaXNuAreDomeniu, {NrUmplutura()}));
        return true;
    }
    if (FSetariNV && FSetariNV->SetariDiverse_cbxFortareDomeniuFeronerie) {
        ForteazaDomeniul(domenii);
        return true;
    }
    AdaugaMesaj(prefix + FormateazaMesaj(FRS->rsFeroneriaXInAfaraDomeniului, {NrUmplutura()}));
    // The user has already seen the message; only the stored text is emptied, so nothing of the
    // refusal stays with the opening.
    StergeMesajele();
    return false;
}

// Chooses the articles as for the nearest rebate that lies in a range.
void TPlasareSet::ForteazaDomeniul(const std::vector<TBookmark>& Domenii) {
    // The larger of two opposite sides stands for the whole sash. A rebate of 450 by 1000 against
    // a range of 500 to 1200 by 800 to 2000 moves by 50 and 0, giving 500 by 1000.
    int latime = std::max(FFalt.FFB_Sus, FFalt.FFB_Jos), inaltime = std::max(FFalt.FFH_St, FFalt.FFH_Dr);
    const TDeplasare deplasare = DomeniuXYCelMaiApropiat(FcdsXY, Domenii, latime, inaltime);
    latime += deplasare.X;
    inaltime += deplasare.Y;
    FDomeniuFortat = true;
    // From here a slanted sash is treated as a rectangle, since opposite sides get the same size.
    FFalt.FFB_Sus = FFalt.FFB_Jos = latime;
    FFalt.FFH_St = FFalt.FFH_Dr = inaltime;
    // The inactive leaf's widths are only ever raised to the new width, while its heights are
    // replaced outright.
    FFalt.Inactiv = {std::max(FFalt.Inactiv.FFB_Sus, latime), std::max(FFalt.Inactiv.FFB_Jos, latime), inaltime,
                     inaltime};
    AdaugaMesaj(DenumireFereastra(false) + u": "_s +
                FormateazaMesaj(FRS->rsFeroneriaXInAfaraDomeniuluiForteazaX,
                                {NrUmplutura(), QString::number(deplasare.Distanta)}) +
                CRLF + FRS->rsFaltNou + u" = %1x%2"_s.arg(latime).arg(inaltime));
}

// The range rows that name a side are held against the real rebate, also when the general range was forced.
bool TPlasareSet::VerificaDomeniileLaturilor() {
    // Computed anew, because FFalt may hold forced sizes by now.
    const TDimFalt falt = FOchi.CalculeazaDimFalt();
    for (FcdsXY.First(); !FcdsXY.Eof(); FcdsXY.Next()) {
        // A row without a recognisable side gives ppNu and is passed over; the general check deals
        // with the rows that name none.
        const TPozitieProfilSDSJ latura =
            PozitiaLaturii(ValoareCampText(FcdsXY, u"Latura"_s), CitesteCampBool(FcdsXY, u"CanatInactiv"_s, false));
        if (latura == ppNu || !FNVEng->Legaturi()->PrelucreazaLegaturiPlusIF(ValoareCampText(FcdsXY, u"Functii"_s),
                                                                             &FOchi, &FOchi, latura, nullptr))
            continue;
        const TDomeniu d(FcdsXY);
        const bool orizontala = EsteOrizontala(latura);
        // Horizontal sides are held against the X limits and vertical ones against the Y limits.
        // The first side outside its range decides the answer.
        if (!ValoareInInterval(falt.PeLatura(latura), orizontala ? d.MinX : d.MinY, orizontala ? d.MaxX : d.MaxY))
            return false;
    }
    return true;
}

// ---- The former set ----

void TPlasareSet::ScoateTabeleleVechi() {
    // The unique pointers keep the moved tables alive, while FVechi only points at them. An
    // opening that had no table leaves a null there, which later means that there are no changes
    // to take over.
    if (!FVechiExtern) {
        FcdsVechi = std::move(FOchi.FcdsSetFer);
        FcdsOrigVechi = std::move(FOchi.FcdsSetFerOrig);
        FVechi.cdsSetFer = FcdsVechi.get();
        FVechi.cdsSetFerOrig = FcdsOrigVechi.get();
    }
    // Set before the new tables are made, so an exception while making them still brings the
    // former ones back.
    FTabeleScoase = true;
    FOchi.Recreaza_FcdsSetFer();
}

void TPlasareSet::PuneLaLocTabeleleVechi() {
    // An exception before the tables were taken out leaves nothing to restore.
    if (!FTabeleScoase) return;
    if (!FVechiExtern) {
        FOchi.FcdsSetFer = std::move(FcdsVechi);
        FOchi.FcdsSetFerOrig = std::move(FcdsOrigVechi);
        return;
    }
    // The caller keeps its tables, so the opening receives copies of them.
    FOchi.FcdsSetFer = CopiazaTabelSetFeronerie(FVechi.cdsSetFer);
    if (FVechi.cdsSetFerOrig) FOchi.FcdsSetFerOrig = CopiazaTabelSetFeronerie(FVechi.cdsSetFerOrig);
}

void TPlasareSet::PreiaModificarileManuale() {
    TDataSet* vechi = FVechi.cdsSetFer;
    bool& schimbariManuale = FOchi.FAuFostSchimbariManualeInCdsSetFer;
    // Without a former set there can be no manual changes, so the mark is removed.
    if (!vechi) {
        schimbariManuale = false;
        return;
    }
    // For an identical set the user's edits return as a whole, together with the former colour and
    // the mark of manual changes.
    if (TOchi::SeturiFerIdentice(FOchi.FcdsSetFer.get(), vechi, FVechi.cdsSetFerOrig)) {
        FOchi.FIntrodSetFero->PreiaModificariDinSetFeronerieVechi(*FOchi.FcdsSetFer, *vechi, FVechi.cdsSetFerOrig);
        FOchi.FCuloareFeronerieAleasa = FVechi.CuloareFeronerieAleasa;
        schimbariManuale = schimbariManuale || FVechi.AuFostSchimbariManuale;
        return;
    }

    // While an order is being opened, these notices are not shown.
    const auto anunta = [this](const QString& text) {
        if (!FVarDefO->swSeDeschideCFU) FVarDefO->AfiseazaMesaj(DenumireFereastra(true) + u": "_s + text);
    };
    if (vechi->Active()) {
        // Gives the handle transfer the active leaf's row in the list of sets, or null when there
        // is none.
        TDataSet* lista = PozitioneazaListaSeturi() ? &FTab->cdsListaSeturi : nullptr;
        // A returned value names a handle that does not fit the new set, and the user is told
        // about it.
        if (const auto maner = FOchi.PreiaModificariManere(*vechi, FcdsArticole, lista))
            anunta(FRS->rsManereleSelNuPentruCaNuSuntComp + u". "_s + FormateazaMesaj(FRS->rsManerIncompX, {*maner}));
        FOchi.PreiaModificari_BalamaUsa_Butuc_Broasca(vechi);
        // Must follow the transfer of locks, since it looks for a lock that the user chose.
        RestaureazaCotaManerCremon();
    }
    if (FVechi.AuFostSchimbariManuale || schimbariManuale) anunta(FRS->rsSetFeroSaSchimbatIarModificarileSauPierdut);
    schimbariManuale = false;
}

// A height taken over from the former rows may lie beyond this sash. Then the one just placed counts.
void TPlasareSet::ReaduceManerulPeCercevea() {
    // Only an active leaf is corrected.
    TDataSet* rand = FOchi.FActiv ? FOchi.FRama->LocateCremonSauBroasca() : nullptr;
    const auto inaltime = [](const TDataSet& r) { return ValoareCampInt(r, u"InaltimeManer"_s); };
    // A height equal to the sash's length already counts as beyond it. On a length of 900, a
    // former 1050 gives way to a placed 400.
    if (!rand || inaltime(*rand) < LungimePentruManer()) return;
    TDataSet& plasate = *FOchi.FcdsSetFerOrig;
    // The row is found again through its ID. If the placed height does not fit either, the former
    // one stays.
    if (!plasate.Locate(u"ID"_s, rand->FieldByName(u"ID"_s).Value()) || inaltime(plasate) >= LungimePentruManer())
        return;
    rand->Edit();
    rand->FieldByName(u"InaltimeManer"_s).SetAsInteger(inaltime(plasate));
    rand->Post();
}

// A lock that the user chose in place of the placed one takes over its handle heights.
void TPlasareSet::RestaureazaCotaManerCremon() {
    TDataSet* rand = FOchi.FRama->LocateCremonSauBroasca_OriginalInSet();
    // A quantity other than zero means that the set's own lock is still in use, so nothing has to
    // be handed over.
    if (!rand || rand->FieldByName(u"Cantitate"_s).AsFloat() != 0) return;
    // Both heights are read out before the next search, which may move the cursor to another row.
    const QVariant inaltime = rand->FieldByName(u"InaltimeManer"_s).Value();
    const QVariant ceruta = rand->FieldByName(u"InaltimeManerCeruta"_s).Value();
    rand = FOchi.FRama->LocateCremonSauBroasca();
    // Only a row with no initial quantity is taken as the user's choice. A lock placed by the set
    // keeps its own heights.
    if (!rand || rand->FieldByName(u"CantitateInit"_s).AsFloat() != 0) return;
    rand->Edit();
    rand->FieldByName(u"InaltimeManer"_s).SetValue(inaltime);
    rand->FieldByName(u"InaltimeManerCeruta"_s).SetValue(ceruta);
    rand->Post();
}

// ---- After the rows ----

// A row that names parents stays only when one of them was placed.
void TPlasareSet::StergeRanduriFaraParinte() {
    TDataSet& randuri = *FOchi.FcdsSetFer;
    const TField& parinti = randuri.FieldByName(u"ChildParentsIDs"_s);
    // Works through a list of bookmarks, because rows are deleted and the cursor is moved during
    // the loop.
    for (TBookmark rand : randuri.VisibleRows()) {
        randuri.GotoBookmark(rand);
        if (parinti.AsString().isEmpty()) continue;
        // With "3, 7" the row stays if some row has ParentID 3 or 7; text that is not a whole
        // number is no parent. A successful search moves the cursor, but then nothing is deleted.
        // If all fail, it still stands on the row to remove.
        const bool areParinte = std::ranges::any_of(parinti.AsString().split(u','), [&](const QString& text) {
            const std::optional<int> id = TextInIntreg(text.trimmed());
            return id && randuri.Locate(u"ParentID"_s, *id);
        });
        if (!areParinte) randuri.Delete();
    }
}

bool TPlasareSet::VerificariFinale() {
    // Looked up first but judged last, so a range fault is reported before a missing colour.
    const bool culoareGasita = CuloareaImplicitaEsteInSet();
    if (!FOchi.FFerAreManer) FOchi.Seteaza_FerAreManer();
    FFerUsa.Seteaza_PozLaturaManer_LaToateCercevelele();

    // In index order this is the heaviest limit of the last group. If it has one and
    // FUltimaGreutate is still 0, the set is given up.
    FcdsSet.Last();
    if (FcdsSet.FieldByName(u"GreutateMax"_s).AsFloat() > 0 && FUltimaGreutate == 0) {
        // The name is read before RenuntaLaSet clears it, and the message is added afterwards
        // because RenuntaLaSet empties the stored messages.
        const QString set = FOchi.OpeningSet();
        RenuntaLaSet();
        AdaugaMesaj(FormateazaMesaj(FRS->rsFeroXArePieseCareVerifGreutateaDarToateAuFostEx, {set}));
        return false;
    }
    // A refusal here keeps the placed rows and the set's name, unlike the weight case above; it
    // only adds the reason and answers false.
    const auto refuza = [this](const QString& motiv) {
        AdaugaMesaj(DenumireFereastra(true) + u": "_s + motiv + CRLF + CRLF + FRS->rsCcvNuPoateFiPusa + u'!');
        return false;
    };
    if (!VerificaDomeniileLaturilor())
        return refuza(FormateazaMesaj(FRS->rsFeroneriaXInAfaraDomeniului, {NrUmplutura()}));
    if (!culoareGasita)
        return refuza(
            FormateazaMesaj(FRS->rsNuSaGasitNiciUnArticolFeronerieDeCuloareaX, {FFerUsa.CuloareFeronerieImplicita()}));

    FOchi.FRama->Modifica_C_LuftSupCcvUser_ConformSetuluiDeFeronerie();
    // The active leaf's placing also adjusts its partner, if that is another opening with a sash.
    if (FOchi.FActiv && FOchiInactiv && FOchiInactiv != &FOchi && FOchiInactiv->FRama)
        FOchiInactiv->FRama->Modifica_C_LuftSupCcvUser_ConformSetuluiDeFeronerie();
    FOchi.FRama->DeseneazaFeroneriaDinSetDoarPentruCalcul();
    FOchi.FDesenFeronerieV8 = false;
    return true;
}

// An active leaf must have an article in one of the window's hardware colours, unless the set says that it need not.
bool TPlasareSet::CuloareaImplicitaEsteInSet() {
    // Inactive leaves, windows without a demanded colour and sets marked to ignore the lack pass
    // without a search.
    if (FIgnoraLipsaArtCulImpl || FFerUsa.CuloareFeronerieImplicita().isEmpty() || !FOchi.FActiv) return true;
    if (FOchi.OpeningType() == u"CF"_s) return true;
    const TField& culoare = FOchi.FcdsSetFer->FieldByName(u"Culoare"_s);
    // One row whose colour is among the window's colours is enough.
    return CautaRand(*FOchi.FcdsSetFer,
                     [&] { return TextInListaDelimitata(culoare.AsString(), FFerUsa.CuloareFeronerieImplicita()); });
}

// Leaves the opening without set and messages.
void TPlasareSet::RenuntaLaSet() {
    // The fourth text is the set itself. The opening, FU and brand stay, so another set can be
    // chosen for the same kind of sash.
    FOchi.FFeronerie[3].clear();
    FOchi.Recreaza_FcdsSetFer();
    StergeMesajele();
}

// ---- Messages ----

void TPlasareSet::AdaugaMesaj(const QString& Text) {
    // The text is both stored with the opening and shown at once. Clearing the store later does
    // not take back what the user has seen.
    FOchi.FMesajeIntroducereSetFeronerie += Text + CRLF;
    FVarDefO->AfiseazaMesaj(Text);
}

void TPlasareSet::AdaugaMesajWarn(const QString& Text) {
    FOchi.FMesajeIntroducereSetFeronerie += Text + CRLF;
    FVarDefO->AfiseazaMesajWarn(Text);
}

// Empties the same four stores that Executa saves, so a failed placing can restore each of them.
void TPlasareSet::StergeMesajele() {
    FOchi.FMesajeIntroducereSetFeronerie.clear();
    FOchi.FMsgBlockSave_IntroducereSetFeronerie.Clear();
    FOchi.FMsgBlockReports_IntroducereSetFeronerie.Clear();
    FOchi.FMsgReports_IntroducereSetFeronerie.Clear();
}

QString TPlasareSet::DenumireFereastra(bool CuNrBuc) const {
    return FFunctiiNV->FormateazaDenumire(FFerUsa, false, false, CuNrBuc);
}

QString TPlasareSet::NrUmplutura() const { return QString::number(FFerUsa.NrPrimeiUmpluturi(&FOchi, ppSus)); }
