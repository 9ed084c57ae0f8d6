// Cuts a whole order on the optimisers before its positions are charged, and records the losses that this gave.
#include "design/optimisation/PierderiPtConsum.h"

#include "KSComponents/data/Perechi.h"
#include "KSComponents/system/ProgressBar.h"
#include "KSComponents/text/Conversii.h"
#include "KSComponents/text/Numere.h"
#include "containers/BazaDateCDS.h"
#include "containers/NVTrsStringsV2.h"
#include "design/bom/Legaturi.h"
#include "design/calculation/consumption/OptimizarePtConsum.h"
#include "design/calculation/cutting/CalculareDimDebitare.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/definitions/parts/ProfilSupLatura.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/opening/Ochi.h"
#include "design/model/panel/Panou.h"
#include "design/model/window/FereastraUsa.h"
#include "design/optimisation/bars/OptiProfile.h"
#include "design/optimisation/glass/OptiGeam.h"
#include "design/orders/ComandaCFU.h"
#include "design/reports/tables/DateList.h"

#include <QRegularExpression>
#include <QScopedValueRollback>

using Geamuri::TGeamOpti;

namespace {

// StocColi goes to each glass type and ColiPeFormat to each sheet size read from the catalogue, so
// neither count comes from a real stock. NrStraturi is the highest number of a CodUmplutura field.
constexpr int NivelImbricareMax = 100, StocColi = 10000, ColiPeFormat = 100000, NrStraturi = 5;
const QString OptiPtConsum = u"OptiPtConsum"_s;

// Cuts off instead of rounding: 5.2631578 with a factor of 100000 becomes 526315.78, then 526315,
// then 5.26315.
double TaieZecimalele(double valoare, double factor) { return ParteIntreaga(valoare * factor) / factor; }

// ---- Bars ----

// Optimises the listing module's cutting dimensions without a machine. The user's choice of one stays.
std::vector<TListaProfile> OptimizeazaBarele(TNVEngine& engine, TTipOptimizare tip) {
    TVariabile_NV& variabile = *engine.VarNV();
    // These settings belong to the engine and not to this run. The guards put them back on every
    // way out, also when the optimiser throws.
    const QScopedValueRollback masina(variabile.sDenSetariCNC, QString()),
        varianta(variabile.sDenSetariCNCVarianta, QString()), cod(variabile.sCodSetariCNC, QString());
    TOptiProfile opti(engine, tip);
    opti.Initializeaza();
    opti.OptimizeazaPentruConsum();
    // The list is a member of a local object, so without the move it would be copied.
    return std::move(opti.ListaProfile);
}

// Recalculates the sections of what is marked for a new consumption. The second loop looks at a
// panel's windows only when the panel itself is marked, and does them before the panel.
void RefaSectiunile(const TComandaCFU& comanda) {
    const auto refa = [](TFereastraUsa* fereastra) {
        if (fereastra->swReConsumNecesarInConsum()) fereastra->CalculeazaSectiuni();
    };
    std::ranges::for_each(comanda.ListaDoarFerUsi(), refa);
    for (int i = 0; i < comanda.NrPanouri(); ++i) {
        TPanou& panou = *comanda.Panouri(i);
        if (!panou.swReConsumNecesarInConsum()) continue;
        std::ranges::for_each(panou.ListaFerUsi(), refa);
        panou.CalculeazaSectiuni();
    }
}

// ---- Glass ----

// Returns the catalogue's table standing on the glass; null when it lacks it.
const TDataSet* RandulGeamului(TBazaDateCDS& catalog, TSursaGeam sursa, const QString& cod, const QString& denumire,
                               const QString& apelant = u"IncarcaGeamuriInListaGeam"_s) {
    // A table that is not open counts as a miss. A hit moves the cursor of the shared catalogue
    // table, so the row behind the returned pointer holds only until somebody moves in that table
    // again.
    const auto cauta = [](TDataSet& tabel, const QString& camp, const QString& valoare) {
        return tabel.Active() && tabel.Locate(camp, valoare) ? &tabel : nullptr;
    };
    // Layers and accessories are found by stock code, whole units by name, because a unit may have
    // no code.
    switch (sursa) {
    case sgStraturi: return cauta(catalog.cdsUmpluturi, u"Cod_Mag"_s, cod);
    case sgTermopan: return cauta(catalog.cdsTipuriUmplutura, u"Denumire"_s, denumire);
    case sgCompAcc: return cauta(catalog.cdsAccesoriiComp, u"Cod_Mag"_s, cod);
    }
    throw Exception(apelant + u" - SursaGeam?"_s);
}

// Sursa tells which table the code and name come from; RandulGeamului needs it to find the row
// again.
struct TGeamDeOptimizat {
    QString Cod, Denumire;
    TSursaGeam Sursa;
};

// The unit itself and its layers, as far as the catalogue has their loss decided by the optimisation.
std::vector<TGeamDeOptimizat> GeamurileTermopanului(TBazaDateCDS& catalog, const QString& denumire) {
    std::vector<TGeamDeOptimizat> geamuri;
    const TDataSet* tip = RandulGeamului(catalog, sgTermopan, {}, denumire);
    if (!tip) return geamuri;
    if (CitesteCampBool(*tip, OptiPtConsum, false))
        geamuri.push_back({CitesteCampText(*tip, u"Cod_Mag"_s), denumire, sgTermopan});
    // Such a unit is not broken down: its layers stay out even if they are marked for optimisation
    // themselves.
    if (CitesteCampBool(*tip, u"SwPretLaMP"_s, false) && !CitesteCampBool(*tip, u"swConsum"_s, false)) return geamuri;
    // An empty or unknown code skips only that layer. A code that stands in two layers is entered
    // twice, since both panes have to be cut.
    for (int i = 1; i <= NrStraturi; ++i) {
        const QString cod = CitesteCampText(*tip, u"CodUmplutura"_s + IntInText(i));
        // This search moves in cdsUmpluturi, while "tip" stands in cdsTipuriUmplutura, so the
        // unit's row stays in place during the loop.
        const TDataSet* strat = cod.isEmpty() ? nullptr : RandulGeamului(catalog, sgStraturi, cod, {});
        if (strat && CitesteCampBool(*strat, OptiPtConsum, false))
            geamuri.push_back({cod, CitesteCampText(*strat, u"Denumire"_s), sgStraturi});
    }
    return geamuri;
}

// First enters each single piece of the order, then gives the glass types that came of them their
// cutting settings.
void IncarcaGeamuriInListaGeam(TComandaCFU& comanda, TOptiGeamBaza& baza) {
    TBazaDateCDS& catalog = *comanda.FNVEng->TabConsDeb();
    // Runs on through windows and accessories, so that no two pieces of the order share a number.
    int numar = 0;
    const auto adauga = [&](const TGeamDeOptimizat& geam, const QString& descriere, int x, int y, int bucati) {
        for (int i = 0; i < bucati; ++i)
            baza.AdaugaGeamLaListaInit(geam.Cod, geam.Denumire, comanda.FisierComanda(), descriere, ++numar, x, y,
                                       geam.Sursa);
    };
    for (TFereastraUsa* fereastra : comanda.ListaToateFerUsi())
        for (TOchi* ochi : fereastra->OchiuriCuGeamSort())
            for (const TGeamDeOptimizat& geam : GeamurileTermopanului(catalog, ochi->FTermopan.Denumire)) {
                // The unit and its layers get the same size. A unit marked together with two of
                // its layers, in a window ordered 3 times, gives 3 x 3 = 9 pieces.
                const TDimensiuniOchi cote = ochi->DeterminaDimensiuniCotaGeam();
                adauga(geam, comanda.FNVEng->FunctiiNV()->CodTermopanInObj(*ochi), RotunjesteLaIntreg(cote.Width),
                       RotunjesteLaIntreg(cote.Height), fereastra->NrBucatiTotal());
            }
    TDataSet& componente = *comanda.FcdsAccCompOptiGeam;
    for (componente.First(); !componente.Eof(); componente.Next())
        if (ValoareCampBool(componente, OptiPtConsum))
            adauga({ValoareCampText(componente, u"Cod"_s), ValoareCampText(componente, u"Denumire"_s), sgCompAcc},
                   ValoareCampText(componente, u"Descriere"_s), ValoareCampInt(componente, u"X"_s),
                   ValoareCampInt(componente, u"Y"_s), ValoareCampInt(componente, u"NrBuc"_s));

    // Has to follow the loops above, as these are the types that their pieces brought in.
    for (TGeamOpti& geam : baza.ListaGeamuri) {
        geam.StocColi = StocColi;
        const TDataSet* rand = RandulGeamului(catalog, geam.SursaGeam, geam.Cod, geam.Denumire);
        // Without a catalogue row the type stays in the list with the settings it has.
        if (!rand) continue;
        geam.Setari.LatMinTaiere = CitesteCampInt(*rand, u"Opti_LatMinTaiere"_s, 0);
        geam.Setari.GrosimeDisc = CitesteCampFloat(*rand, u"Opti_GrosimeDisc"_s, 0);
        geam.Setari.Rotire = CitesteCampBool(*rand, u"Opti_SePoateRoti"_s, false);
    }
}

// The result is left in "baza", where PierdereaGeamului and TextColiOptimizate read it.
void OptimizeazaGeamurile(TNVEngine& engine, TOptiGeamBaza& baza, IGenericProgressBar* progres) {
    if (progres) progres->SetTitlePB(engine.RS()->rsModul_OptiGeam);
    TOptiGeam opti;
    opti.Initializari(baza, NivelImbricareMax, progres, false);
    // Both events must be set before the run starts. They hold references to the engine, which is
    // fine because "opti" ends with this function.
    opti.OnGetListaColi = [&](const QString& cod, const QString& denumire, TSursaGeam sursa) {
        // A glass that the catalogue lacks gets an empty list of sheets, not an error.
        const TDataSet* rand = RandulGeamului(*engine.TabConsDeb(), sursa, cod, denumire, u"OnGetListaColiOptiGeam"_s);
        return rand ? ColiDinText(CitesteCampText(*rand, u"Opti_DimColi"_s),
                                  CitesteCampText(*rand, u"Opti_CoduriColi"_s))
                    : Geamuri::TArrayOfTCoala();
    };
    opti.DoShowMessage = [&](const QString& text) { engine.ShowMessage(text); };
    opti.OptimizeazaPentruConsum();
}

} // namespace

// ---- Losses and texts ----

std::optional<TPierdereProfil> PierdereaProfilului(const TListaProfile& lista) {
    // The pieces left out of the optimisation count as pieces too; their bars are estimated below.
    const double excluse = lista.LungTotalExOpti(), piese = lista.LungTotalProfileOptimizate() + excluse;
    // Both values are divisors further down.
    if (lista.LungBaraMax <= 0 || piese <= 0) return {};
    // The pieces left out are charged in whole bars of the greatest length. With 7000 mm of them
    // and bars of 6000 mm that is 2 bars, or 12000 mm. If 17000 mm of optimised pieces took 18000
    // mm, 30000 mm went in for 24000 mm of pieces, a loss of 25 per cent.
    const qint64 intrat = RotunjesteInSus(excluse / lista.LungBaraMax) * lista.LungBaraMax + lista.LungTotalIntrat();
    // Five decimals are kept. The limit of 0.001 below keeps the small deduction from turning a
    // loss of nearly nothing negative.
    const double pierdere = TaieZecimalele(double(intrat) * 100 / piese - 100, 100000);
    // Just below the true loss, so that the pieces with their loss never add up to more than the bars.
    return TPierdereProfil{pierdere > 0.001 ? pierdere - 0.00005 : pierdere, intrat};
}

std::optional<double> PierdereaGeamului(const TGeamOpti& geam) {
    // Both parts are per cent of the sheets' area, whereas the result refers to the pieces.
    const double nefolosit = geam.vPierdere + geam.vCapeti;
    // At 100 per cent unused there are no pieces to refer to, and the division below would be by
    // zero.
    if (geam.Opti.empty() || nefolosit >= 100) return {};
    // With 15 per cent lost and 5 per cent left over, 20 of 100 parts are unused and 80 are
    // pieces, so the loss is 20 / 80 = 25 per cent.
    return TaieZecimalele(nefolosit / (100 - nefolosit) * 100, 1000);
}

Geamuri::TArrayOfTCoala ColiDinText(const QString& dimensiuni, const QString& coduri) {
    static const QRegularExpression intreColi(u"[,;]"_s), intreLaturi(u"[*xX]"_s);
    // Empty parts are kept here, unlike among the sizes, so that a missing code does not shift
    // those after it.
    const QStringList codurile = coduri.split(intreColi);
    Geamuri::TArrayOfTCoala coli;
    for (const QString& coala : dimensiuni.split(intreColi, Qt::SkipEmptyParts)) {
        const QStringList laturi = coala.split(intreLaturi, Qt::SkipEmptyParts);
        if (laturi.size() != 2) continue;
        const std::optional<int> x = TextInIntreg(laturi[0].trimmed()), y = TextInIntreg(laturi[1].trimmed());
        // The code is chosen by the number of sheets taken so far. "3210x2250; abc; 6000*3210"
        // with "A;B" gives A to the first size and B to the last. A sheet beyond the end of the
        // codes gets an empty one.
        if (x && y) coli.push_back({*x, *y, ColiPeFormat, codurile.value(std::ssize(coli)).trimmed()});
    }
    return coli;
}

QString TextColiOptimizate(const TGeamOpti& geam) {
    // The map adds up sheets of the same code and puts the text in order of code.
    std::map<QString, double> suprafete;
    // A sheet without a code is left out of the text. Two sheets of 3210 x 2250 mm under one code
    // add up to 14.445 m²; the product is formed as double because it could overflow an int.
    for (const Geamuri::TOptimizat& coala : geam.Opti)
        if (!coala.CodCoala.isEmpty()) suprafete[coala.CodCoala] += double(coala.X) * coala.Y / 1000000;
    QString text;
    for (const auto& [cod, suprafata] : suprafete) text += cod + u'=' + FloatInTextCuSeparator(u'.', suprafata) + u';';
    return text;
}

// ---- The steps of a consumption run ----

namespace {

// Leaves in the lists what the order itself makes of its offer.
void PastreazaCeEsteInclus(TListeElemente& liste, const TComandaCFU& comanda) {
    // Must come before the windows are erased: a window that is not ordered may still have
    // accessories that are, and they can only be reached through it. The window goes on owning
    // them.
    for (TFereastraUsa* fereastra : liste.FerUsi)
        if (!fereastra->InclusInComanda() && !fereastra->InPanou() && fereastra->AreAccesoriiIncluseInComanda())
            liste.AccPanouri.push_back(fereastra->FAccesorii.get());
    std::erase_if(liste.FerUsi, [](const TFereastraUsa* fereastra) { return !fereastra->InclusInComanda(); });

    // A panel's connections, side profiles and the panel itself are ordered separately, so one can
    // go while the others stay.
    const auto lipseste = [&](const TObjComanda* panou, const QString& parte) {
        return !comanda.ConsumElm_InclusInComanda(panou->Pozitie(), parte);
    };
    std::erase_if(liste.Leg, [&](const TProfilLegatura* l) { return lipseste(l->ParintePanou(), u"L"_s); });
    std::erase_if(liste.PrSupPanou, [&](const TProfilSupLatura* p) { return lipseste(p->FParinteObj, u"S"_s); });
    std::erase_if(liste.Panouri, [&](const TPanou* panou) { return lipseste(panou, u"P"_s); });
}

} // namespace

void OptimizareProfilePentruNecesar(TComandaCFU& Comanda) {
    TNVEngine& engine = *Comanda.FNVEng;
    TListeElemente liste;
    engine.FunctiiNV()->CreazaListaFerLegCompleta(Comanda, liste);
    PastreazaCeEsteInclus(liste, Comanda);

    // One marked element is enough to mark all, because the pieces of the whole order share the
    // bars.
    const auto cereConsum = [](const auto& elemente) {
        return std::ranges::any_of(elemente, [](auto* element) { return element->swReConsumNecesarInConsum(); });
    };
    if (cereConsum(liste.FerUsi) || cereConsum(liste.Panouri) || cereConsum(liste.AccPanouri) ||
        cereConsum(liste.AccCom))
        Comanda.SeteazaSwReconsumLaToateElementele();
    // Emptied before the return below, so that an order with nothing left keeps no rows of an
    // earlier run.
    Comanda.FNecesarProfile->EmptyDataSet();
    if (liste.FerUsi.empty() && liste.Leg.empty() && liste.PrSupPanou.empty() && liste.AccPanouri.empty() &&
        liste.AccCom.empty())
        return;

    // Fills the cutting dimensions that OptimizeazaBarele works on, so it has to run first.
    TCalculareDimDebGen::CalculareDimDebGenPtNecesar(engine, Comanda, liste);
    for (const TListaProfile& lista : OptimizeazaBarele(engine, toOptiPtConsum))
        AdaugaPerechi(*Comanda.FNecesarProfile, {{u"Cod"_s, lista.Cod},
                                                 {u"Culoare"_s, lista.CuloareCompleta()},
                                                 {u"SufixCod"_s, lista.SufixCod},
                                                 {u"NecesarMAX"_s, double(lista.LungTotalBareIntrate()) / 1000}});
}

void OptimizareProfilePentruConsum(TComandaCFU& Comanda) {
    TNVEngine& engine = *Comanda.FNVEng;
    TKSClientDataSet& pierderi = *engine.Legaturi()->FcdsPierderiP;
    // Emptied even when nothing is optimised; otherwise losses of an earlier run would go on
    // counting.
    pierderi.EmptyDataSet();
    if (TDateList::cdsDimDebGen_OptiPtConsum(*Comanda.FcdsDimDebGen)) {
        for (const TListaProfile& lista : OptimizeazaBarele(engine, toOptiPtConsumInAtrium))
            if (const auto pierdere = PierdereaProfilului(lista))
                AdaugaPerechi(pierderi, {{u"CodSimplu"_s, lista.Cod},
                                         {u"Culoare"_s, lista.CuloareCompleta()},
                                         {u"SufixCod"_s, lista.SufixCod},
                                         {u"Pierdere"_s, pierdere->Pierdere},
                                         {u"LungTotalIntrat"_s, pierdere->LungTotalIntrat}});
        // Only once the new losses are in the table, as consumption calculated before them no
        // longer fits.
        Comanda.SeteazaSwReconsumLaToateElementeleSiStergeConsum();
    }
    // Outside the condition, since elements may be marked without any optimisation. After one, it
    // has to follow the marking above.
    RefaSectiunile(Comanda);
}

// A glass type that could not be cut gets no loss row: the optimiser has said why, and the catalogue's loss counts. Nor does
// one without a stock code, which is charged by its layers.
void OptimizareGeamPentruConsumInAtrium(TComandaCFU& Comanda, IGenericProgressBar* Progres) {
    TNVEngine& engine = *Comanda.FNVEng;
    TKSClientDataSet& pierderi = *engine.Legaturi()->FcdsPierderiG;
    // Results and loss rows are cleared together, before the return for an order without such
    // glass.
    Comanda.FGeamOpti.clear();
    pierderi.EmptyDataSet();
    TOptiGeamBaza baza;
    IncarcaGeamuriInListaGeam(Comanda, baza);
    if (baza.ListaGeamuri.empty()) return;

    OptimizeazaGeamurile(engine, baza, Progres);
    // Each type's result is kept in FGeamOpti, also when it gets no loss row.
    for (TGeamOpti& geam : baza.ListaGeamuri) {
        if (const std::optional<double> pierdere = PierdereaGeamului(geam); pierdere && !geam.Cod.isEmpty())
            AdaugaPerechi(pierderi, {{u"CodSimplu"_s, geam.Cod},
                                     {u"Pierdere"_s, *pierdere},
                                     {u"SupTotalIntratMP"_s, geam.SupTotalIntratMP()},
                                     {u"ColiOptimizate"_s, TextColiOptimizate(geam)}});
        Comanda.FGeamOpti.push_back(TOptiGeamBaza::WriteOptimizare(geam));
    }
    // Comes last, when the loss table is complete.
    Comanda.SeteazaSwReconsumLaToateElementeleSiStergeConsum();
}
