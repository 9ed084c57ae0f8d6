// The optional hardware of a set being placed: the user's choices are resolved against the series' catalogue, and the
// articles that they bring join the set's rows before these are checked.
#include "design/model/opening/PlasareSet.h"

#include "KSComponents/data/FunctiiCDS.h"
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/data/KSClientDataSet.h"
#include "containers/BazaDateCDS.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/engine/FunctiiSimple.h"
#include "design/model/opening/Ochi.h"
#include "design/model/opening/TabelSetFeronerie.h"
#include "design/model/window/FereastraUsa.h"
#include "platform/base/TextRules.h"
#include "platform/data/Filter.h"

#include <algorithm>

namespace {

// A catalogue row of a chosen value.
struct TCandidatOptFer {
    // A position in the filtered clone that AdaugaArticoleleOptionale walks, so it must be used
    // with that same cursor.
    TBookmark Rand;
    QString Cod, Grupa;
    // The result of MascaCheieOptional. Among rows of one code with the same signature, a larger
    // value displaces a smaller one.
    int Specificitate = 0;
    QString Semnatura;
};

// Returns a number that is larger the closer a row is tied to one hardware set: by the set's name, else the brand, else
// window or door, else the opening type.
int MascaCheieOptional(const TDataSet& rand) {
    int masca = 0;
    // Each filled key becomes one binary digit, the first weighing most: a row with only the set's
    // name gets 8 and outranks one with brand, window or door, and opening type, 4 + 2 + 1 = 7.
    for (const QString& camp : {u"SetF"_s, u"Marca"_s, u"FU"_s, u"Deschidere"_s})
        masca = 2 * masca + !CitesteCampText(rand, camp).trimmed().isEmpty();
    return masca;
}

// Equal for rows that bring the same article to the same place.
QString SemnaturaRandOptional(const TDataSet& rand) {
    QStringList valori;
    // Quantity and ranges count too, so the same article with another range remains a separate
    // row.
    for (const QString& camp : {u"Cod_Mag"_s, u"Latura"_s, u"Referinta"_s, u"CANT"_s, u"MinX"_s, u"MaxX"_s, u"MinY"_s,
                                u"MaxY"_s, u"CanatInactiv"_s})
        valori << CitesteCampText(rand, camp);
    return valori.join(u'|');
}

// A key left blank in the catalogue row fits everything, so only a filled key can exclude the row.
QString GolSauEgal(const QString& camp, const QString& valoare) {
    return u"(%1 IS NULL OR %1 = '' OR %1 = %2)"_s.arg(camp, TextInFiltru(valoare));
}

} // namespace

void TPlasareSet::IncarcaOptionaleFeronerie() {
    // Cleared and marked as calculated ahead of the early returns, which therefore leave an empty
    // result and not that of an earlier placing.
    FOchi.FOptionaleFerEfective.clear();
    FOchi.FOptionaleFerEfectiveCalculat = true;
    if (FOchi.OpeningSet().isEmpty() || FcdsSet.IsEmpty()) return;
    // Without the optional tables the placing goes on, and the user is warned only if something
    // had been chosen.
    if (!FTab->cdsOptionaleFer.Active() || !FTab->cdsOptionaleFerArt.Active()) {
        if (!ImparteTextInListaCurata(FOchi.FOptionaleFer.Text()).isEmpty())
            AdaugaMesajWarn(FormateazaMesaj(FRS->rsOptFerCatalogLipsaX, {FFerUsa.FSerieProfile}));
        return;
    }
    const TCatalogOptionaleFer valabile = FOchi.OptionaleFerValabile(*FTab);
    if (valabile.Grupe.empty()) return;
    // Kept for ValoareOptionala, which both the adding of articles and the final check for values
    // without effect rely on.
    FOptFerValori = valabile.Valori;

    const TAlegeriRezolvate alegeri =
        RezolvaAlegeriOptionaleFer(valabile.Grupe, valabile.Valori, FOchi.AlegeriOptionaleFer());
    // Problems do not stop the work here: the codes that were resolved are still stored and their
    // articles added.
    for (const TOptFerProblema& problema : alegeri.Probleme) RaporteazaProblema(problema);
    FOchi.FOptionaleFerEfective = TextAlegeriOptionaleFer(alegeri.Coduri, valabile.Valori);
    if (!alegeri.Coduri.isEmpty() && FTab->cdsOptionaleFerArt.FindField(u"CodOpt"_s))
        AdaugaArticoleleOptionale(alegeri.Coduri);
}

// A choice that is dropped gives a warning; one that is missing blocks saving.
void TPlasareSet::RaporteazaProblema(const TOptFerProblema& Problema) {
    const auto& [tip, cod, grupa, cauza] = Problema;
    const auto blocheaza = [this](const QString& text) {
        FOchi.MsgBlockSave_IntroducereSetFeronerie_Add(text);
        AdaugaMesaj(text);
    };
    switch (tip) {
    case optNecunoscut:
        return AdaugaMesajWarn(FormateazaMesaj(FRS->rsOptFerCodNecunoscutXSetX, {cod, FOchi.OpeningSet()}));
    case optPreaMulte: return AdaugaMesajWarn(FormateazaMesaj(FRS->rsOptFerPreaMulteInGrupaXXX, {grupa, cauza, cod}));
    case optExclus: return AdaugaMesajWarn(FormateazaMesaj(FRS->rsOptFerValoareExclusaXXX, {cod, grupa, cauza}));
    case optNecesar:
        // An empty code means that a whole group is required, so the message names the group
        // instead.
        return blocheaza(cod.isEmpty() ? FormateazaMesaj(FRS->rsOptFerGrupaNecesaraXX, {grupa, cauza})
                                       : FormateazaMesaj(FRS->rsOptFerCodNecesarXX, {cod, cauza}));
    case optLipsa: return blocheaza(FormateazaMesaj(FRS->rsOptFerGrupaObligatorieX, {grupa}));
    }
}

// Collects the catalogue rows of the chosen codes, drops general rows that a more specific one
// replaces, and appends the rest to FcdsSet.
void TPlasareSet::AdaugaArticoleleOptionale(const QStringList& Coduri) {
    // These columns tie a row to the choice that brought it; VerificaOptionaleFaraEfect later
    // searches the placed rows by CodOpt.
    AdaugaCampInCDS(FcdsSet, u"CodGrupaOpt"_s, ftWideString, 20);
    AdaugaCampInCDS(FcdsSet, u"CodOpt"_s, ftWideString, 30);

    TKSClientDataSet articole;
    // A separate cursor keeps the filter and the moves below away from the catalogue's own table.
    articole.CloneCursor(FTab->cdsOptionaleFerArt);
    articole.SetFilter(QStringList{GolSauEgal(u"Deschidere"_s, FDeschidereX), GolSauEgal(u"FU"_s, FOchi.FFeronerie[1]),
                                   GolSauEgal(u"Marca"_s, FOchi.OpeningMark()),
                                   GolSauEgal(u"SetF"_s, FOchi.OpeningSet()), GolSauEgal(u"StDr"_s, FStDr)}
                           .join(u" AND "_s));
    articole.SetFiltered(true);

    // Gathered completely before anything is added, because a more specific row may come after the
    // general one that it displaces.
    std::vector<TCandidatOptFer> candidati;
    const TField& codOpt = articole.FieldByName(u"CodOpt"_s);
    for (articole.First(); !articole.Eof(); articole.Next()) {
        const QString cod = codOpt.AsString().trimmed();
        if (cod.isEmpty() || !ContineTextCaseIns(Coduri, cod)) continue;
        const TOptFerValoare* valoare = ValoareOptionala(cod);
        // The spelling in the list of valid values is preferred to the row's, so that one value is
        // counted under one key.
        candidati.push_back({articole.GetBookmark(), valoare ? valoare->Cod : cod,
                             valoare ? valoare->CodGrupa : CitesteCampText(articole, u"CodGrupaOpt"_s).trimmed(),
                             MascaCheieOptional(articole), SemnaturaRandOptional(articole)});
    }

    for (const TCandidatOptFer& candidat : candidati) {
        // With equal signatures and codes, a row for this set (8) displaces one for its brand (4).
        // Equally specific rows both stay, and rows of different codes never displace each other.
        const bool suprimat = std::ranges::any_of(candidati, [&](const TCandidatOptFer& altul) {
            return altul.Specificitate > candidat.Specificitate && altul.Semnatura == candidat.Semnatura &&
                   SameName(altul.Cod, candidat.Cod);
        });
        if (suprimat) continue;
        articole.GotoBookmark(candidat.Rand);
        AdaugaInregistrareaCurenta(FcdsSet, articole,
                                   {{u"CodGrupaOpt"_s, candidat.Grupa}, {u"CodOpt"_s, candidat.Cod}});
        // XY rows join the set but are not counted, so a value that brings nothing else gives no
        // warning about missing effect.
        if (CitesteCampText(articole, u"Cod_Mag"_s) != u"XY"_s) ++FOptFerCandidati[candidat.Cod];
    }
}

const TOptFerValoare* TPlasareSet::ValoareOptionala(const QString& Cod) const {
    // The result points into FOptFerValori and holds only while that list is unchanged.
    const auto valoare = std::ranges::find_if(FOptFerValori, [&](const auto& v) { return SameName(v.Cod, Cod); });
    return valoare == FOptFerValori.end() ? nullptr : &*valoare;
}

// Warns of chosen values that offered articles, none of which was placed.
void TPlasareSet::VerificaOptionaleFaraEfect() {
    const TField& codOpt = FOchi.FcdsSetFer->FieldByName(u"CodOpt"_s);
    for (const QString& cod : FOptFerCandidati.keys()) {
        const TOptFerValoare* valoare = ValoareOptionala(cod);
        // A value marked FaraArticol gives no warning, even if rows were counted for it.
        if (valoare && valoare->FaraArticol) continue;
        // One placed row is enough: if a value offered three articles for different ranges and one
        // was placed, it had its effect.
        if (CautaRand(*FOchi.FcdsSetFer, [&] { return SameName(codOpt.AsString(), cod); })) continue;
        AdaugaMesajWarn(
            FormateazaMesaj(FRS->rsOptFerValoareFaraEfectXX, {cod, valoare ? valoare->CodGrupa : QString()}));
    }
}
