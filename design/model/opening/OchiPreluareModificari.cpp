// When a set is placed again with other articles, the user's own choices would be lost. This carries over what still
// makes sense: handles that fit, door hinges, cylinder and lock, the handle height.
#include "design/model/opening/Ochi.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/ListeTexte.h"
#include "design/definitions/engine/FunctiiNVIntf.h"
#include "design/definitions/engine/FunctiiSimple.h"
#include "design/engine/NVEngine.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/opening/TabelSetFeronerie.h"
#include "design/model/ring/Rama.h"
#include "design/model/window/FereastraUsa.h"
#include "platform/base/TextRules.h"

#include <QSet>

namespace {

constexpr int PrimulIDLiber = 10000; // row ids below it are given by the placing

bool AreRanduri(const TDataSet* randuri) { return randuri && randuri->Active() && !randuri->IsEmpty(); }
double Cantitate(const TDataSet& rand) { return rand.FieldByName(u"Cantitate"_s).AsFloat(); }
double CantitateInit(const TDataSet& rand) { return rand.FieldByName(u"CantitateInit"_s).AsFloat(); }
QString Cod(const TDataSet& rand) { return ValoareCampText(rand, u"Cod"_s); }

// Codes and quantities that the placing wrote, in the order of the rows.
std::vector<std::pair<QString, double>> ArticolePlasate(TDataSet& randuri) {
    if (randuri.IndexFieldNames() != IndexSetFeronerie) randuri.SetIndexFieldNames(IndexSetFeronerie);
    std::vector<std::pair<QString, double>> articole;
    const TField &cod = randuri.FieldByName(u"Cod"_s), &cantitate = randuri.FieldByName(u"CantitateInit"_s);
    for (randuri.First(); !randuri.Eof(); randuri.Next())
        if (cantitate.AsFloat() != 0) articole.emplace_back(cod.AsString(), cantitate.AsFloat());
    return articole;
}

bool EsteRandManer(const TOchi& ochi, const TDataSet& rand) {
    return ochi.FFunctiiNV->TipArticol_RO_Maner(ValoareCampText(rand, u"TipArticol"_s));
}

// A handle of the old set, unless it came with an option that is no longer chosen.
bool EsteManerVechi(TOchi& ochi, const TDataSet& rand) {
    return EsteRandManer(ochi, rand) && !ochi.RandVechiDinOptionalDeselectat(&rand);
}

// The handles that the new set and its espagnolettes and handles name as fitting; none named: all fit.
QStringList ManereCompatibile(TOchi& ochi, bool canatActiv, TDataSet& articole, const TDataSet* listaSeturi) {
    const auto coduri = [](const TDataSet& rand) {
        return RanduriInListaStringuri(CitesteCampText(rand, u"ManereComp"_s));
    };
    QStringList manere;
    if (listaSeturi && listaSeturi->Active()) manere = coduri(*listaSeturi);
    TDataSet& noi = *ochi.FcdsSetFer;
    for (noi.First(); !noi.Eof(); noi.Next()) {
        if (!ochi.FFunctiiNV->EsteManer(noi, canatActiv) && !ochi.FFunctiiNV->EsteCremonSauBroasca(noi, canatActiv))
            continue;
        if (CautaArticol(articole, Cod(noi))) manere += coduri(articole);
    }
    return manere;
}

// Deletes the handles of the new set, but for those of an option that the old set did not have. Returns the ids that
// they shared with old rows of the same article.
QSet<int> StergeManereleNoi(TOchi& ochi, TDataSet& vechi) {
    QSet<int> iduri;
    TDataSet& noi = *ochi.FcdsSetFer;
    const auto optiune = [](const TDataSet& rand) { return CitesteCampText(rand, u"CodOpt"_s).trimmed(); };
    for (TBookmark rand : noi.VisibleRows()) {
        noi.GotoBookmark(rand);
        if (!EsteRandManer(ochi, noi)) continue;
        const QString codOpt = optiune(noi);
        const auto manerCuOptiunea = [&] { return EsteRandManer(ochi, vechi) && SameName(optiune(vechi), codOpt); };
        if (!codOpt.isEmpty() && !CautaRand(vechi, manerCuOptiunea)) continue;
        const int id = ValoareCampInt(noi, u"ID"_s);
        if (vechi.Locate(u"ID;Cod"_s, {id, Cod(noi)})) iduri.insert(id);
        noi.Delete();
    }
    return iduri;
}

void AdaugaManerulVechi(TDataSet& noi, TDataSet& vechi, const QSet<int>& iduriPastrate) {
    TPerechi valori = {{u"CodGrupaOpt"_s, {}}, {u"CodOpt"_s, {}}};
    const int id = ValoareCampInt(vechi, u"ID"_s);
    if (id < PrimulIDLiber && !iduriPastrate.contains(id)) valori.push_back({u"ID"_s, {}});
    AdaugaInregistrareaCurenta(noi, vechi, valori);
}

bool EsteAlesManual(TOchi& ochi, const TDataSet& rand) {
    return CitesteCampBool(rand, u"SelectatManual"_s, false) && !ochi.RandVechiDinOptionalDeselectat(&rand);
}

void PreiaBalamalele(TOchi& ochi, TDataSet& vechi) {
    TDataSet& noi = *ochi.FcdsSetFer;
    for (vechi.First(); !vechi.Eof(); vechi.Next()) {
        if (!ochi.FFunctiiNV->EsteBalamaUsa(vechi, true) || !EsteAlesManual(ochi, vechi)) continue;
        const QString inlocuita = CitesteCampText(vechi, u"CodVechi"_s);
        const auto aceeasiBalama = [&] {
            return Cod(noi) == inlocuita &&
                   ValoareCampText(noi, u"CanatInactiv"_s) == ValoareCampText(vechi, u"CanatInactiv"_s);
        };
        const bool gasita = (!inlocuita.isEmpty() && CautaRand(noi, aceeasiBalama)) ||
                            ochi.FFunctiiNV->LocateTipArticol_RO_BalamaUsa(noi, true);
        if (!gasita) continue;
        ochi.SchimbaArticolFeronerie(Cod(noi), Cod(vechi), true);
        if (inlocuita.isEmpty()) return;
    }
}

} // namespace

bool TOchi::SeturiFerIdentice(TDataSet* cdsN, TDataSet* cdsV, TDataSet* cdsVOrig) {
    TDataSet* baza = cdsV;
    if (AreRanduri(cdsVOrig)) {
        const auto lipseste = [&] {
            return !cdsV->Locate(u"ID"_s, cdsVOrig->FieldByName(u"ID"_s).Value()) || Cod(*cdsV) != Cod(*cdsVOrig);
        };
        if (!AreRanduri(cdsV) || CautaRand(*cdsVOrig, lipseste)) return false;
        baza = cdsVOrig;
    }
    if (!baza || !baza->Active()) return !AreRanduri(cdsN);
    if (!cdsN || !cdsN->Active()) return baza->IsEmpty();
    return ArticolePlasate(*cdsN) == ArticolePlasate(*baza);
}

bool TOchi::SetFerEsteSchimbat() {
    return FcdsSetFer && CautaRand(*FcdsSetFer, [&] { return CantitateInit(*FcdsSetFer) != Cantitate(*FcdsSetFer); });
}

bool TOchi::ExistaManereOriginaleModificate(TDataSet& AcdsSet) {
    return CautaRand(AcdsSet, [&] {
        return CantitateInit(AcdsSet) > 0 && Cantitate(AcdsSet) != CantitateInit(AcdsSet) &&
               EsteManerVechi(*this, AcdsSet);
    });
}

std::optional<QString> TOchi::PreiaModificariManere(TDataSet& cdsV, TDataSet& cdsArtFer, TDataSet* cdsListaSeturi) {
    const auto schimbat = [&] { return Cantitate(cdsV) != CantitateInit(cdsV) && EsteManerVechi(*this, cdsV); };
    if (!FcdsSetFer || FcdsSetFer.get() == &cdsV || !CautaRand(cdsV, schimbat)) return {};

    for (bool canatActiv : {true, false}) {
        const QStringList compatibile = ManereCompatibile(*this, canatActiv, cdsArtFer, cdsListaSeturi);
        const auto incompatibil = [&] {
            return FFunctiiNV->EsteManer(cdsV, canatActiv) && !RandVechiDinOptionalDeselectat(&cdsV) &&
                   !ContineTextCaseIns(compatibile, Cod(cdsV));
        };
        if (!compatibile.isEmpty() && CautaRand(cdsV, incompatibil)) return Cod(cdsV);
    }

    // The old handles take the place of the new ones when the user changed a placed one; else he only added some.
    const bool inlocuieste = ExistaManereOriginaleModificate(cdsV);
    const QSet<int> iduri = inlocuieste ? StergeManereleNoi(*this, cdsV) : QSet<int>();
    for (cdsV.First(); !cdsV.Eof(); cdsV.Next()) {
        const bool adaugat = CantitateInit(cdsV) == 0 && Cantitate(cdsV) > 0;
        if ((inlocuieste || adaugat) && EsteManerVechi(*this, cdsV)) AdaugaManerulVechi(*FcdsSetFer, cdsV, iduri);
    }
    return {};
}

std::optional<QString> TOchi::PreiaModificariSetFer(TOchi* OchiCuFero, TDataSet& cdsArtFer, TDataSet* cdsListaSeturi) {
    if (!FRama || !OchiCuFero || !OchiCuFero->FRama || !OchiCuFero->FcdsSetFer) return {};
    TSetariNV* setari = FNVEng->SetariNV();
    const bool pastreazaCota = setari && setari->Read_PastrareCotaManer(FParinteFereastraUsa->FSerieProfile);
    const TDetaliiCremon cremon = OchiCuFero->FRama->DetaliiCremonDinSet();
    const TInaltimeManerArticol articol = InaltimeManerArticol(cdsArtFer, cremon.Cod);
    const bool cotaArticolului = !articol.Fixa && cremon.InaltimeManerCeruta == articol.Inaltime;
    const int cota = cotaArticolului ? 0 : cremon.InaltimeManerCeruta;

    if (cota > 0) {
        if (!pastreazaCota || articol.Fixa) {
            FRama->SeteazaInaltimeManerInSet(cota);
            return {};
        }
        if (cota < CalculeazaDimFalt().PeLatura(FRama->PozLaturaManerChiarSiFaraManer().Latura))
            FRama->SeteazaInaltimeManerInSetFortat(cota);
        else
            FRama->SeteazaInaltimeManerInSet(cota); // beyond this sash: warns
    }
    return PreiaModificariManere(*OchiCuFero->FcdsSetFer, cdsArtFer, cdsListaSeturi);
}

void TOchi::PreiaModificari_BalamaUsa_Butuc_Broasca(TDataSet* cdsV) {
    if (!AreRanduri(cdsV) || !FcdsSetFer || FcdsSetFer.get() == cdsV) return;
    PreiaBalamalele(*this, *cdsV);
    for (auto gaseste : {&IFunctiiNV::LocateTipArticol_RO_Butuc, &IFunctiiNV::LocateTipArticol_RO_Broasca})
        if ((FFunctiiNV->*gaseste)(*cdsV, true) && EsteAlesManual(*this, *cdsV) &&
            (FFunctiiNV->*gaseste)(*FcdsSetFer, true))
            SchimbaArticolFeronerie(Cod(*FcdsSetFer), Cod(*cdsV), true);
}
