// The optional hardware of one opening or of many: what they offer, what they have in common, and applying requests to them.
#include "design/editing/properties/Proprietati.h"

#include "design/editing/properties/Schimbare.h"

#include "containers/BazaDateCDS.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/engine/FunctiiSimple.h"
#include "design/editing/changes/SchimbareCuloare.h"
#include "design/editing/changes/UndoRedo.h"
#include "design/engine/NVEngine.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/opening/Ochi.h"
#include "design/model/window/FereastraUsa.h"
#include "design/orders/ComandaCFU.h"
#include "platform/base/Check.h"
#include "platform/base/TextRules.h"

#include <algorithm>

namespace {

// Null is allowed, so callers can hand over an opening without checking it. One that fails this
// test has no optional hardware to offer.
bool AreSet(const TOchi* ochi) { return ochi && ochi->EOchiCuCcv() && !ochi->FFeronerie[3].isEmpty(); }

const QString& SeriaLui(const TOchi& ochi) { return ochi.FParinteFereastraUsa->FSerieProfile; }

// The choices are stored as one text. Comparisons of old and new choices use this split form, so
// stray layout in the text doesn't count as a change.
QStringList AlegerileLui(const TOchi& ochi) { return ImparteTextInListaCurata(ochi.FOptionaleFer.Text()); }

// Serves groups and values alike; the type only needs a Cod member. The order of the elements is
// kept.
template <class T>
QStringList Codurile(const std::vector<T>& elemente) {
    QStringList coduri;
    for (const T& element : elemente) coduri << element.Cod;
    return coduri;
}

// Adds what is missing, without regard to case. From A joined with a and B comes A, B: the first
// spelling and the order of arrival stay.
void Reuneste(QStringList& coduri, const QStringList& altele) {
    for (const QString& cod : altele)
        if (!ContineTextCaseIns(coduri, cod)) coduri << cod;
}

// A window may have been rebuilt since its openings were listed; the new one has them under the same numbers.
TFereastraUsa& FereastraDeAcum(const TFereastraUsa& ferUsa) {
    TFereastraUsa* deAcum = ferUsa.ParinteComanda()->FereastraUsaDupaPozitie(ferUsa.Pozitie());
    NV_CHECK(deAcum);
    return *deAcum;
}

// Takes back what was changed by hand in the set's own articles of that type.
void ReaduceArticoleleSetului(TOchi& ochi, const QString& tipArticol) {
    TDataSet* set = ochi.FcdsSetFer.get();
    // Without an open set there is nothing to take back, and the opening is left alone.
    if (!set || !set->Active()) return;
    TField *tip = set->FindField(u"TipArticol"_s), *optional = set->FindField(u"CodOpt"_s),
           *cantitate = set->FindField(u"Cantitate"_s), *initiala = set->FindField(u"CantitateInit"_s),
           *manual = set->FindField(u"SelectatManual"_s);
    // The manual mark may be missing from the table and is then ignored; the other four columns
    // are needed to tell what to restore.
    if (!tip || !optional || !cantitate || !initiala) return;

    const TControlsLock controale(*set);
    // Goes by bookmarks because rows may be deleted on the way.
    for (const TBookmark rand : set->VisibleRows()) {
        set->GotoBookmark(rand);
        // Skips articles of another type, those brought in by an option, and those with no initial
        // quantity to return to.
        if (!SameName(tip->AsString().trimmed(), tipArticol) || !optional->AsString().trimmed().isEmpty() ||
            initiala->IsNull())
            continue;
        // An initial 0 with a present quantity of 2 marks an added article, so its row goes. An
        // initial 2 that became 3 returns to 2. An initial 2 still at 2 but marked by hand only
        // loses the mark.
        if (initiala->AsFloat() == 0 && cantitate->AsFloat() != 0) {
            set->Delete();
        } else if (cantitate->AsFloat() != initiala->AsFloat() || (manual && !manual->AsString().isEmpty())) {
            set->Edit();
            cantitate->SetValue(initiala->Value());
            if (manual) manual->Clear();
            set->Post();
        }
    }
}

// Runs a change of the window; with a caption it is announced to the history, and taken back when it throws.
template <class TSchimba>
void CuRevenire(TFereastraUsa& ferUsa, const std::optional<QString>& obsUndo, TSchimba schimba) {
    std::optional<TPunctDeRevenire> punct;
    // The restore point must exist before the change starts. Without a caption there is none, and
    // an exception passes straight on to the caller, who may hold a point of his own.
    if (obsUndo) punct.emplace(ferUsa, *obsUndo);
    try {
        schimba();
    } catch (...) {
        // The window is put back first and the exception then goes on, so the caller still learns
        // of the failure.
        if (punct) punct->Revino();
        throw;
    }
}

} // namespace

// Writes the choices and reads them back: the result is true only if the opening now holds exactly
// the requested list, in the same order. The callback is handed on to the opening, which decides
// when to run it.
bool PuneOptionalele(TOchi& ochi, const QString& alegeri, const std::function<void(TOchi&)>& inainte) {
    const QStringList noi = ImparteTextInListaCurata(alegeri);
    ochi.SeteazaOptionaleFer(alegeri, inainte);
    return AlegerileLui(ochi) == noi;
}

// ---- What openings offer ----

TCatalogOptionaleFer TProprietati::OptionaleleSeriei(const QString& serie) {
    // An unknown series, a missing catalogue or a closed table gives an empty catalogue, not an
    // error. The shared catalogue stays set to this series afterwards.
    if (!FTab || !FTab->SeteazaSerie(serie) || !FTab->cdsOptionaleFer.Active()) return {};
    return IncarcaCatalogOptionaleFer(FTab->cdsOptionaleFer);
}

std::optional<TCatalogOptionaleFer> TProprietati::CompleteazaOptionaleFerOchi(TOchi* O) {
    if (!AreSet(O) || !FTab) return {};
    const TSetariNV* setari = FNVEng.SetariNV();
    // Optional hardware can be switched off as a whole or for one series; either is enough to
    // offer nothing.
    const bool oprite = setari && (setari->SetariDiverse_cbxDezactiveazaOptionaleFeronerie ||
                                   setari->Read_DezactiveazaOptionaleFeronerie(SeriaLui(*O)));
    // The catalogue must be moved to the opening's series before the opening picks its valid
    // options from it.
    if (oprite || !FTab->SeteazaSerie(SeriaLui(*O))) return {};
    TCatalogOptionaleFer oferite = O->OptionaleFerValabile(*FTab);
    // A returned catalogue has at least one group, so callers need only test whether there is a
    // result.
    if (oferite.Grupe.empty()) return {};
    return oferite;
}

// An inactive leaf has only the groups that say so.
std::optional<TCatalogOptionaleFer> TProprietati::OptionaleFerOchiPeCanat(TOchi* O) {
    std::optional<TCatalogOptionaleFer> oferite = CompleteazaOptionaleFerOchi(O);
    // An active leaf keeps the full offer, and so does an absent result.
    if (!oferite || !O->Inactiv()) return oferite;
    std::erase_if(oferite->Grupe, [](const TOptFerGrupa& grupa) { return !grupa.AplicaLaCanatInactiv; });
    // Values go out together with their groups. If only group A survives, the values of group B
    // are removed too, so none is left without a group.
    const QStringList grupe = Codurile(oferite->Grupe);
    std::erase_if(oferite->Valori,
                  [&](const TOptFerValoare& valoare) { return !ContineTextCaseIns(grupe, valoare.CodGrupa); });
    return grupe.isEmpty() ? std::nullopt : oferite;
}

// Tells whether switching the leaf between active and inactive would show or hide a group, so that
// the caller knows if the offer has to be renewed.
bool TProprietati::OptionaleFerDepindDeCanat(TOchi* O, bool AswActivNou) {
    if (!AreSet(O) || !FTab) return false;
    const TOptFerTipCanat acum = O->TipCanatOptionaleFer(O->FActiv), nou = O->TipCanatOptionaleFer(AswActivNou);
    // The same kind of leaf in both states sees the same groups, which spares reading the
    // catalogue.
    if (acum == nou) return false;
    const TCatalogOptionaleFer toate = OptionaleleSeriei(SeriaLui(*O));
    if (toate.Grupe.empty()) return false;
    TCheieSetOptFer cheie = O->CheieOptionaleFer(&FTab->cdsListaSeturi);
    // The kind of leaf is taken out of the key because the two states are compared below. A group
    // visible in one state and not in the other is enough for true.
    cheie.TipCanat = tcNecunoscut;
    return std::ranges::any_of(GrupeValabilePentruCheie(toate.Grupe, cheie), [&](const TOptFerGrupa& grupa) {
        return grupa.VizibilLaCanat.Contains(acum) != grupa.VizibilLaCanat.Contains(nou);
    });
}

TOchiuri TProprietati::OchiuriCuOptionaleFer(TFereastraUsa& AFerUsa, bool swFaraButoane) {
    TOchiuri ochiuri = AFerUsa.OchiuriCuCcvSort();
    // Openings without an offer are dropped. When groups with a change button are not wanted, an
    // opening stays only if it has at least one group without such a button.
    std::erase_if(ochiuri, [&](TOchi* ochi) {
        const auto oferite = OptionaleFerOchiPeCanat(ochi);
        return !oferite || (swFaraButoane && CoduriGrupeFaraButonSchimbare(oferite->Grupe).isEmpty());
    });
    return ochiuri;
}

TOchiuri TProprietati::OchiuriCuOptionaleFer(TComandaCFU& ACFU, const QString& ASerie, bool swFaraButoane) {
    TOchiuri ochiuri;
    // Windows of other series are passed over, which gives a list of one series, as
    // CompleteazaOptionaleFerBulk needs. Openings of the same window stay next to each other.
    for (TFereastraUsa* ferUsa : ACFU.ListaToateFerUsi(true))
        if (SameName(ferUsa->FSerieProfile, ASerie))
            std::ranges::copy(OchiuriCuOptionaleFer(*ferUsa, swFaraButoane), std::back_inserter(ochiuri));
    return ochiuri;
}

QStringList TProprietati::SeriiCuOptionaleFer(TComandaCFU& ACFU, bool swFaraButoane) {
    QStringList serii;
    // A series already listed is not examined again. One whose first window offers nothing gets
    // another chance with its next window.
    for (TFereastraUsa* ferUsa : ACFU.ListaToateFerUsi(true))
        if (!ContineTextCaseIns(serii, ferUsa->FSerieProfile) && !OchiuriCuOptionaleFer(*ferUsa, swFaraButoane).empty())
            serii << ferUsa->FSerieProfile;
    return serii;
}

bool TProprietati::AreOptionaleFer(TComandaCFU& ACFU, bool swFaraButoane) {
    return std::ranges::any_of(ACFU.ListaToateFerUsi(), [&](TFereastraUsa* ferUsa) {
        return !OchiuriCuOptionaleFer(*ferUsa, swFaraButoane).empty();
    });
}

TGrupeFaraButon TProprietati::GrupeFaraButonSchimbare(const TOchiuri& AOchiuri) {
    TGrupeFaraButon grupe;
    for (TOchi* ochi : AOchiuri) {
        const auto oferite = OptionaleFerOchiPeCanat(ochi);
        if (!oferite) continue;
        const QStringList faraButon = CoduriGrupeFaraButonSchimbare(oferite->Grupe);
        Reuneste(grupe.Coduri, faraButon);
        // Fewer groups without a button than groups in total means that some have one: 3 out of 5
        // sets the flag, 5 out of 5 leaves it as it was.
        grupe.swCuButoane |= faraButon.size() < std::ssize(oferite->Grupe);
    }
    return grupe;
}

// Builds one offer for many leaves: the groups and values that at least one of them has, the
// choices they share, and the groups in which they differ.
std::optional<TOptionaleFerComune> TProprietati::CompleteazaOptionaleFerBulk(const TOchiuri& AOchiuri) {
    std::vector<TOptFerAlegereCercevea> cercevele;
    QStringList grupe, valori;
    for (TOchi* ochi : AOchiuri) {
        const auto oferite = OptionaleFerOchiPeCanat(ochi);
        if (!oferite) continue;
        // Each leaf's groups travel with its choices, so a group that a leaf doesn't have can be
        // told from one where nothing was chosen.
        cercevele.push_back({Codurile(oferite->Grupe), AlegerileLui(*ochi)});
        Reuneste(grupe, cercevele.back().GrupeValabile);
        Reuneste(valori, Codurile(oferite->Valori));
    }
    // This also covers an empty list of openings, so taking the first one below is valid.
    if (grupe.isEmpty()) return {};

    // The catalogue is read again for the first opening's series and narrowed to what was
    // gathered, so the openings should share one series. If one leaf offers A and B and another B
    // and C, then A, B and C remain, each once and in catalogue order.
    TCatalogOptionaleFer oferite = OptionaleleSeriei(SeriaLui(*AOchiuri.front()));
    std::erase_if(oferite.Grupe, [&](const TOptFerGrupa& grupa) { return !ContineTextCaseIns(grupe, grupa.Cod); });
    std::erase_if(oferite.Valori,
                  [&](const TOptFerValoare& valoare) { return !ContineTextCaseIns(valori, valoare.Cod); });
    if (oferite.Grupe.empty()) return {};
    return TOptionaleFerComune{oferite, UnesteCuCRLF(AlegeriComuneCercevele(oferite.Valori, cercevele)),
                               GrupeCuAlegeriDiferite(oferite.Valori, cercevele)};
}

int TProprietati::NrOchiuriCuModificariManuale(const TOchiuri& AOchiuri) {
    // The member itself is the condition: openings whose hardware set was changed by hand are
    // counted.
    return int(std::ranges::count_if(AOchiuri, &TOchi::FAuFostSchimbariManualeInCdsSetFer));
}

TOchiuri TProprietati::OchiuriComenzii(TComandaCFU& ACFU) {
    TOchiuri ochiuri;
    for (const TFereastraUsa* ferUsa : ACFU.ListaToateFerUsi(true))
        std::ranges::copy(ferUsa->OchiuriCuCcvSort(), std::back_inserter(ochiuri));
    return ochiuri;
}

// ---- Requests ----

int TProprietati::AplicaCereriOptionaleFer(const TOchiuri& AOchiuri, const std::vector<TOptFerCerereGrupa>& ACereri,
                                           bool ASnapshotUndo, const std::function<void(TOchi&)>& AInainteDeAplicare) {
    // Applies the requests window by window and returns how many openings changed. The openings
    // must belong to one order, as the first one stands for it.
    if (AOchiuri.empty() || ACereri.empty()) return 0;
    std::vector<const TFereastraUsa*> ferestre;
    // Only neighbours are compared, so the openings of a window must be next to each other, as the
    // listing methods here deliver them. Openings of W1, W1, W2 give the windows W1, W2.
    for (const TOchi* ochi : AOchiuri)
        if (ferestre.empty() || ferestre.back() != ochi->FParinteFereastraUsa)
            ferestre.push_back(ochi->FParinteFereastraUsa);

    const TSchimbare schimbare(*this, *AOchiuri.front()->ParinteComanda());
    int schimbate = 0;
    for (const TFereastraUsa* listata : ferestre) {
        // The window is looked up by position at its turn, because an earlier change may have put
        // a new object in its place.
        TFereastraUsa& ferUsa = FereastraDeAcum(*listata);
        // The count so far shows afterwards whether this window added anything to it.
        const int inainte = schimbate;
        CuRevenire(ferUsa, ASnapshotUndo ? std::optional(RS().rsOptFerUndo) : std::nullopt, [&] {
            // Openings listed under this window are found by number in its present form. A number
            // that no longer exists is passed over.
            for (const TOchi* listat : AOchiuri)
                if (TOchi* ochi =
                        listat->FParinteFereastraUsa == listata ? ferUsa.GetOchiDupaNr(listat->FNrOchi) : nullptr)
                    schimbate += AplicaCereriInOchi(*ochi, ACereri, AInainteDeAplicare);
        });
        // The history entry was made before the outcome was known. If the count was 2 before this
        // window and is still 2, undoing would do nothing, so the entry is removed.
        if (ASnapshotUndo && schimbate == inainte) UndoRedo().StergeUltimaFerUsaUndo();
        // The rebuild waits until the window's openings are done, since it may replace the objects
        // they are reached through. The window reference isn't used after it.
        if (ferUsa.FEsteNecesaraRecreareaFerestrei)
            FNVEng.SchimbCul()->SchimbareProfilFerUsa(&ferUsa, nullptr, nullptr);
    }
    return schimbate;
}

// Returns whether the opening's choices changed. Requests that its catalogue refuses are dropped.
bool TProprietati::AplicaCereriInOchi(TOchi& ochi, std::vector<TOptFerCerereGrupa> cereri,
                                      const std::function<void(TOchi&)>& inainte) {
    const auto oferite = CompleteazaOptionaleFerOchi(&ochi);
    if (!oferite) return false;
    // Requests for groups that don't apply to an inactive leaf are removed here. The list is a
    // copy, so the next opening still gets the full set. The catalogue isn't narrowed, so choices
    // already made in the other groups can still be matched to it.
    if (ochi.Inactiv())
        std::erase_if(cereri, [&](const TOptFerCerereGrupa& cerere) {
            return std::ranges::none_of(oferite->Grupe, [&](const TOptFerGrupa& grupa) {
                return grupa.AplicaLaCanatInactiv && ContineTextCaseIns({grupa.Cod}, cerere.CodGrupa);
            });
        });
    if (cereri.empty()) return false;
    const QStringList vechi = AlegerileLui(ochi);
    const QStringList noi = AplicaCereriPeAlegeri(oferite->Grupe, oferite->Valori, vechi, cereri).Coduri;
    // Requests that lead to the same choices write nothing, so the callback doesn't run and the
    // opening isn't counted.
    if (noi == vechi) return false;
    return PuneOptionalele(ochi, UnesteCuCRLF(noi), inainte);
}

// ---- Change buttons ----

QStringList TProprietati::GrupeButonSchimbareOchi(TOchi* O, const QString& ATipArticol) {
    const auto oferite = CompleteazaOptionaleFerOchi(O);
    if (!oferite) return {};
    // A group with a change button but no values would open an empty choice, so only groups that
    // occur among the values are kept.
    QStringList cuValori;
    for (const TOptFerValoare& valoare : oferite->Valori) cuValori << valoare.CodGrupa;
    QStringList grupe = GrupeCuButonSchimbare(oferite->Grupe, ATipArticol, O->Inactiv());
    grupe.removeIf([&](const QString& grupa) { return !ContineTextCaseIns(cuValori, grupa); });
    return grupe;
}

TOchiuriButonSchimbare TProprietati::ImparteOchiuriButonSchimbare(const TOchiuri& AOchiuri,
                                                                  const QString& ATipArticol) {
    TOchiuriButonSchimbare impartite;
    for (TOchi* ochi : AOchiuri) {
        const QStringList grupe = GrupeButonSchimbareOchi(ochi, ATipArticol);
        // This test comes before the lock: an opening without button groups lands in Ramase even
        // if its series is locked. Only openings with groups are split between Blocate and Rutate,
        // and only the latter add to the shared groups.
        if (grupe.isEmpty()) {
            impartite.Ramase.push_back(ochi);
        } else if (FNVEng.SetariNV() && FNVEng.SetariNV()->EditareaFeronerieiBlocata(SeriaLui(*ochi))) {
            impartite.Blocate.push_back(ochi);
        } else {
            impartite.Rutate.push_back(ochi);
            Reuneste(impartite.Grupe, grupe);
        }
    }
    return impartite;
}

bool TProprietati::AreButonSchimbareFer(TFereastraUsa& AFerUsa, const QString& ATipArticol) {
    return std::ranges::any_of(AFerUsa.OchiuriCuCcvSort(),
                               [&](TOchi* ochi) { return !GrupeButonSchimbareOchi(ochi, ATipArticol).isEmpty(); });
}

bool TProprietati::AreButonSchimbareFer(TComandaCFU& ACFU, const QString& ATipArticol) {
    // Series found to have no such button are remembered, so their catalogue isn't read again for
    // each further window.
    QStringList seriiFaraButon;
    for (TFereastraUsa* ferUsa : ACFU.ListaToateFerUsi()) {
        // The cheap tests come first: a known series or a window without a hardware set needs no
        // look into the catalogue.
        if (ContineTextCaseIns(seriiFaraButon, ferUsa->FSerieProfile) || std::ranges::none_of(ferUsa->FOchiuri, AreSet))
            continue;
        // A button in the series' catalogue is only a hint, as it may not be valid for this
        // window. The openings are then asked, and if they have none the search goes on with the
        // next window.
        if (std::ranges::none_of(OptionaleleSeriei(ferUsa->FSerieProfile).Grupe, [&](const TOptFerGrupa& grupa) {
                return SameName(grupa.ButonSchimbare, ATipArticol);
            }))
            seriiFaraButon << ferUsa->FSerieProfile;
        else if (AreButonSchimbareFer(*ferUsa, ATipArticol))
            return true;
    }
    return false;
}

double TProprietati::SchimbaArticolFeronerieInOchiuri(const TOchiuri& AOchiuri, const QString& ACodV,
                                                      const QString& ACodN) {
    double total = 0;
    // The sum of what the openings report, each for its own replacement.
    for (TOchi* ochi : AOchiuri) total += ochi->SchimbaArticolFeronerie(ACodV, ACodN, false);
    return total;
}

// Does the two halves of a change button in one go: plain replacement of an article in ARamase,
// and option requests in the openings of the lots. The result counts only openings changed by
// requests, not replaced articles.
int TProprietati::AplicaButonSchimbareFer(const QString& ATipArticol, const TOchiuri& ARamase, const QString& ACodV,
                                          const QString& ACodN, const std::vector<TOptFerLotCereri>& ALoturi,
                                          bool ASnapshotUndo, const QString& AObsUndo) {
    const TOchi* primul = ARamase.empty() ? nullptr : ARamase.front();
    // The first opening found, in ARamase or else in the first lot that has any, supplies the
    // order and the window for the history. Without one there is nothing to change.
    for (const TOptFerLotCereri& lot : ALoturi)
        if (!primul && !lot.Ochiuri.empty()) primul = lot.Ochiuri.front();
    if (!primul) return 0;

    const TPastreazaPozitiile pastreaza(primul->ParinteComanda());
    int schimbate = 0;
    // One history entry under the button's caption covers the action, which is why the calls
    // inside are told not to make their own.
    CuRevenire(*primul->FParinteFereastraUsa, ASnapshotUndo ? std::optional(AObsUndo) : std::nullopt, [&] {
        // Both codes are needed for a replacement; with either one empty, only the lots are
        // handled.
        if (!ACodV.isEmpty() && !ACodN.isEmpty()) SchimbaArticolFeronerieInOchiuri(ARamase, ACodV, ACodN);
        for (const TOptFerLotCereri& lot : ALoturi)
            schimbate += AplicaCereriOptionaleFer(lot.Ochiuri, lot.Cereri, false,
                                                  [&](TOchi& ochi) { ReaduceArticoleleSetului(ochi, ATipArticol); });
    });
    return schimbate;
}
