// The operations of a series change: which way each position takes, what the order itself gets, and where the messages go.
#include "design/editing/series/SchimbareSerie.h"

#include "KSComponents/text/Mesaje.h"
#include "KSComponents/text/StringTree.h"
#include "containers/BazaDateCDS.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/parts/ProfilSupLatura.h"
#include "design/editing/changes/PreluareFereastra.h"
#include "design/editing/changes/SchimbareCuloare.h"
#include "design/editing/changes/UndoRedo.h"
#include "design/editing/creation/AlegeriCatalog.h"
#include "design/editing/creation/CreareDupaModel.h"
#include "design/editing/series/MapareSerie.h"
#include "design/editing/series/RefacereInSerie.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/settings/StringLists.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/accessories/ProfileSupPeLaturi.h"
#include "design/model/panel/AsezarePanou.h"
#include "design/model/panel/Panou.h"
#include "design/model/panel/ProfilLegatura.h"
#include "design/model/window/FereastraUsa.h"
#include "design/model/window/ReguliPozitie.h"
#include "design/orders/ComandaCFU.h"
#include "platform/base/Check.h"

namespace {

// The panel's own values; the members follow one by one.
void PuneSeriaPanoului(TPanou& panou, TMapareSerie& mapare, const std::optional<TTermopan>& termopan) {
    // The glass unit is the caller's choice, because the two ways of changing a panel find it
    // differently; none means that the panel keeps its own.
    panou.SchimbaSeriaSimpluFaraFerestre(mapare.Noua().Serie, mapare.Noua().SubSerie,
                                         mapare.TipMontaj(panou.TipMontaj()),
                                         termopan.value_or(panou.FTermopanImplicit));
    panou.MarcheazaSchimbat();
    // The cladding colours survive unless the mapping rules cladding out.
    if (!mapare.ExcludePlacarea()) return;
    panou.SeteazaSimplu_CuloarePlc({});
    panou.SeteazaSimplu_CuloarePlcObs({});
}

// Returns a function that gives the panel its present series, members and accessories again.
auto PregatesteRevenirea(TPanou& panou) {
    std::vector<std::pair<int, std::unique_ptr<TFereastraUsa>>> membri;
    // Copies are stored under their position, since the change puts other objects in the members'
    // places and pointers to the present ones would not last.
    for (TFereastraUsa* membru : panou.ListaFerUsi()) membri.emplace_back(membru->Pozitie(), Instantaneu(*membru));
    // The captures are evaluated now, so they hold the values from before the change. The function
    // is mutable because it moves the copies out, and therefore it can serve only once.
    return [&panou, membri = std::move(membri), seria = SeriaLui(panou), termopan = panou.FTermopanImplicit,
            valori = panou.Stocat(), accesorii = panou.FAccesorii->FAccesorii]() mutable {
        panou.SchimbaSeriaSimpluFaraFerestre(seria.Serie, seria.SubSerie, valori.FTipMontaj, termopan);
        // The stored values come after the series call, so that they overwrite whatever that call
        // has set.
        panou.Stocat() = valori;
        for (auto& [pozitie, membru] : membri) ComandaLui(panou).SetFereastraUsaDupaPozitie(pozitie, std::move(membru));
        panou.FAccesorii->FAccesorii = accesorii; // the members have changed them again
    };
}

} // namespace

// One request as the inner methods see it. It owns nothing and refers to the caller's data, so it
// must not outlive Executa. The error node is present even when the caller gave none; the warning
// node may be null.
struct TSchimbareSerie::TCerere {
    const TNumeSerie& Noua;
    TStringTreeNode& Nod;
    TStringTreeNode* NodWarn;

    // Warnings weigh as much as errors here, so a caller that passes no warning node gets changes
    // that would otherwise be refused.
    bool AreMesaje() const { return Nod.HasChildren() || (NodWarn && NodWarn->HasChildren()); }
    void Avertizeaza(const QString& mesaj, const QStringList& valori) const {
        if (NodWarn) NodWarn->AddChild(FormateazaMesaj(mesaj, valori));
    }
};

TSchimbareSerie::TSchimbareSerie(TNVEngine* engine) : FNVEng(*engine) {}

TSchimbareSerie::~TSchimbareSerie() = default;

// Runs one change with fresh tables. Its errors always have a node, since they decide whether a window is replaced.
template <class TSchimba>
auto TSchimbareSerie::Executa(TComandaCFU* comanda, const TNumeSerie& noua, TStringTreeNode*& nod,
                              TStringTreeNode*& nodWarn, TSchimba schimba) {
    // The guard covers the whole change, including the messages at the end.
    const TPastreazaPozitiile pastreaza(comanda);
    // This tree takes the errors when the caller gave no node, and its text is shown at the end.
    TStringTree faraNod;
    const TCerere cerere{noua, nod ? *nod : *faraNod.AddChild({}), nodWarn};
    // The result starts as null or false, and that is what the caller gets when the change throws.
    decltype(schimba(cerere)) rezultat{};
    try {
        NV_CHECK(FNVEng.BazaDateDisponibila());
        // The mapping is created at first use and then shared by all changes, nested ones too.
        // After a member or position has been changed it may therefore stand on another series,
        // and the outer change has to set it again.
        if (!FMapare) FMapare = std::make_unique<TMapareSerie>(FNVEng);
        FMapare->PregatesteTabele();
        rezultat = schimba(cerere);
    } catch (const std::exception& e) {
        // The exception ends here, so one position that fails does not stop the others of an
        // order.
        cerere.Nod.AddChild(TextExceptie(&e));
    }
    // This must come before the nodes are deleted, because the request still refers to the
    // caller's node. With a node given, nothing is shown and the caller reads the messages there.
    if (!nod && cerere.Nod.HasChildren()) FNVEng.ShowMessage(faraNod.Lines().join(u'\n').trimmed());
    // Empty nodes are removed and the caller's pointers become null, so a pointer that is still
    // set afterwards means there are messages.
    TStringTreeNode::DeleteAndNilIfEmpty(nod);
    TStringTreeNode::DeleteAndNilIfEmpty(nodWarn);
    return rezultat;
}

// Returns the window that now stands at the position; after a success use that and no longer the
// one passed in. Null means refused, or that series and sub-series are already the wanted ones, in
// which case there is no message.
TFereastraUsa* TSchimbareSerie::SchimbaSerieFerUsa(TFereastraUsa& Fer, const QString& SerieNoua,
                                                   const QString& SubSerieNoua, TStringTreeNode*& Nod,
                                                   TStringTreeNode*& NodWarn) {
    const TNumeSerie noua{SerieNoua, SubSerieNoua};
    if (SeriaLui(Fer) == noua) return nullptr;
    return Executa(Fer.ParinteComanda(), noua, Nod, NodWarn,
                   [&](const TCerere& cerere) { return SchimbaFerUsaIntern(Fer, cerere); });
}

// The panel itself is changed in place, but a correction of its colour may put a new object in the
// order, so callers go on with the returned pointer. The temporary series name lives until Executa
// returns, which is as long as the request refers to it.
TPanou* TSchimbareSerie::SchimbaSeriePanou(TPanou& Panou, const QString& SerieNoua, const QString& SubSerieNoua,
                                           TStringTreeNode*& Nod, TStringTreeNode*& NodWarn) {
    return Executa(Panou.ParinteComanda(), {SerieNoua, SubSerieNoua}, Nod, NodWarn,
                   [&](const TCerere& cerere) { return SchimbaPanouIntern(Panou, cerere); });
}

// True means that the order's own defaults have changed. Positions that were refused show only in
// the messages.
bool TSchimbareSerie::SchimbaSerieComanda(TComandaCFU& Comanda, const QString& SerieNoua, const QString& SubSerieNoua,
                                          bool SiLaToatePozDinComanda, TStringTreeNode*& Nod,
                                          TStringTreeNode*& NodWarn) {
    return Executa(&Comanda, {SerieNoua, SubSerieNoua}, Nod, NodWarn, [&](const TCerere& cerere) {
        const bool permisa =
            FMapare->PregatesteSerieNoua({Comanda.FSerieProfile, Comanda.FSubSerieProfile}, cerere.Noua, cerere.Nod);
        if (!permisa) return false; // for every position alike
        // Both texts are copied first, because the next step overwrites them with the markups of
        // the new series.
        const QString adausuri = Comanda.Adausuri(), montaj = Comanda.AdausuriMontaj();
        if (!SchimbaImpliciteleComenzii(Comanda, SiLaToatePozDinComanda, cerere)) return false;
        if (SiLaToatePozDinComanda) SchimbaPozitiile(Comanda, cerere);
        // When an order goes from series S1 to S2, a position left in S1 without markups of its
        // own gets the order's former ones; positions in S2 or with their own are passed over.
        for (TObjComanda* obj : Comanda.ListaObjComanda()) { // what stays in its series keeps its price
            if (obj->FSerieProfile == Comanda.FSerieProfile || !obj->Adausuri().isEmpty()) continue;
            obj->SetAdausuri(adausuri);
            if (obj->AdausuriMontaj().isEmpty()) obj->SetAdausuriMontaj(montaj);
        }
        return true;
    });
}

// Missing tables are no error where the position itself may serve as the model.
bool TSchimbareSerie::DeschideTabele(const TComandaCFU& comanda, const TCerere& cerere) {
    // Without a node the mapping has nowhere to report missing tables, which keeps the fallback
    // from looking like a failure.
    return FMapare->DeschideTabeleSchimbare(comanda, FPermiteSchimbareDupaModel ? nullptr : &cerere.Nod);
}

// ---- Windows ----

// Changes one position of an order or panel, with its messages under its name.
TObjComanda* TSchimbareSerie::SchimbaPozitia(TObjComanda& obj, const QString& nume, const TCerere& cerere) {
    // The heading is added in advance, and Executa removes it again if nothing was written under
    // it.
    TStringTreeNode* nod = cerere.Nod.AddChild(nume);
    TStringTreeNode* nodWarn = cerere.NodWarn ? cerere.NodWarn->AddChild(nume) : nullptr;
    const auto& [serie, subSerie] = cerere.Noua;
    // Going through the public methods gives each position its own messages and its own catch.
    if (auto* panou = dynamic_cast<TPanou*>(&obj)) return SchimbaSeriePanou(*panou, serie, subSerie, nod, nodWarn);
    return SchimbaSerieFerUsa(static_cast<TFereastraUsa&>(obj), serie, subSerie, nod, nodWarn);
}

TFereastraUsa* TSchimbareSerie::SchimbaFerUsaIntern(TFereastraUsa& fer, const TCerere& cerere) {
    TComandaCFU& comanda = ComandaLui(fer);
    if (!FMapare->PregatesteSerieNoua(SeriaLui(fer), cerere.Noua, cerere.Nod)) return nullptr;
    if (!DeschideTabele(comanda, cerere))
        return FPermiteSchimbareDupaModel ? SchimbaFerUsaDupaModel(fer, cerere) : nullptr;

    // The new window is built beside the old one, which keeps its place in the order until the
    // result is accepted.
    std::unique_ptr<TFereastraUsa> refacuta =
        TRefacereInSerie(*FMapare, fer, cerere.Nod, cerere.NodWarn).Construieste();
    // Any message, even a mere warning, drops the new window and leaves the old one standing.
    if (cerere.AreMesaje()) return nullptr;
    // The reference is taken before the pointer is moved; the object itself stays where it is.
    // From the next line on, only the new window may be used.
    TFereastraUsa& noua = *refacuta;
    comanda.SetFereastraUsaDupaPozitie(fer.Pozitie(), std::move(refacuta));
    noua.RefaceAccAsociateCuTermopaneDacaTrebuie();
    return static_cast<TFereastraUsa*>(CorecteazaCuloare(noua, cerere));
}

TFereastraUsa* TSchimbareSerie::SchimbaFerUsaDupaModel(TFereastraUsa& fer, const TCerere& cerere) {
    TComandaCFU& comanda = ComandaLui(fer);
    TCreareDupaModel creare(&FNVEng, true);
    // The creation asks back for each added profile, which is exchanged by its group because there
    // are no change tables here.
    creare.SchimbaProfilSup = [&](const TProfil& vechi) {
        return FMapare->SchimbaProfilSupDupaGrupa(vechi, cerere.Nod);
    };
    comanda.SetPozObjSelUnic(fer.Pozitie());
    auto* noua = static_cast<TFereastraUsa*>(
        creare.CreareObjComanda(comanda, fer, cerere.Noua.Serie, cerere.Noua.SubSerie, &cerere.Nod, true));
    if (!noua) {
        const QString nume = comanda.FFunctiiNV->FormateazaDenumire(fer, false, false, true);
        // A refusal must leave some error behind, so the general message is added only when no
        // better reason has been given.
        if (!cerere.Nod.HasChildren()) // the editor does not give a reason for every refusal
            cerere.Nod.AddChild(FormateazaMesaj(FNVEng.RS()->rsNuPoateFiSchimbataSeriaLa, {nume}));
        return nullptr;
    }
    noua->RefaceAccAsociateCuTermopaneDacaTrebuie();
    return static_cast<TFereastraUsa*>(CorecteazaCuloare(*noua, cerere));
}

// Gives a position whose colour the new series does not offer that series' default. Returns it as it stands in the order.
TObjComanda* TSchimbareSerie::CorecteazaCuloare(TObjComanda& obj, const TCerere& cerere) {
    // The mapping may still stand on the series of a position changed in between, and the colour
    // questions below refer to the chosen series.
    FMapare->AlegeSeria(cerere.Noua);
    if (FMapare->CuloareAcceptataDeSerie(obj.FCuloare)) return &obj;
    const TCuloareSimplu implicita = FMapare->CuloareImplicitaSerie();
    // The colour change gives a new object and leaves the replacing to the code below. Without a
    // result the position keeps its colour, and no warning is written.
    std::unique_ptr<TObjComanda> recolorat =
        FNVEng.SchimbCul()->SchimbaCuloareObj(obj, implicita, opSchimbCul, cerere.NodWarn);
    if (!recolorat) return &obj;

    // The text needs the old colour, so it is made before the position is replaced. This warning
    // comes after the test for messages and does not undo the change.
    cerere.Avertizeaza(FNVEng.RS()->rsCuloareaNuEsteDisponibilaInSeria,
                       {obj.FCuloare.CuloareCompleta(), cerere.Noua.Serie, implicita.CuloareCompleta()});
    TObjComanda* nou = recolorat.get();
    ComandaLui(obj).SchimbaObjComanda(obj.Pozitie(), std::move(recolorat));
    return nou;
}

// ---- Panels ----

TPanou* TSchimbareSerie::SchimbaPanouIntern(TPanou& panou, const TCerere& cerere) {
    if (!FMapare->PregatesteSerieNoua(SeriaLui(panou), cerere.Noua, cerere.Nod)) return nullptr;
    // Change tables take precedence, and the model is used only when they cannot be opened and the
    // option allows it.
    if (DeschideTabele(ComandaLui(panou), cerere))
        SchimbaPanouDupaTabele(panou, cerere);
    else if (FPermiteSchimbareDupaModel)
        SchimbaPanouDupaModel(panou, cerere);
    else
        return nullptr;
    // Both ways put new windows in the place of members, so undo must let go of the former ones
    // before the colour is corrected.
    FNVEng.UndoRedo()->UitaMembrii(&ComandaLui(panou), panou.Pozitie());
    return static_cast<TPanou*>(CorecteazaCuloare(panou, cerere));
}

void TSchimbareSerie::SchimbaPanouDupaTabele(TPanou& panou, const TCerere& cerere) {
    const TComandaCFU& comanda = ComandaLui(panou);
    // The former series is noted before the next line overwrites it; the added profiles further
    // down are looked up from it.
    const TNumeSerie veche = SeriaLui(panou);
    // The glass is looked up while the mapping still stands on the panel's former series, before
    // members can change that.
    PuneSeriaPanoului(panou, *FMapare, FMapare->Termopan(panou.DenTermopanImplicit()));
    for (TFereastraUsa* membru : panou.ListaFerUsi())
        if (SeriaLui(*membru) != cerere.Noua)
            SchimbaPozitia(
                *membru, FNVEng.RS()->TraduceTipFerUsaDinRO(membru->FTip) + QString::number(membru->Pozitie()), cerere);

    // The layout is recorded with the old connecting profiles and followed again after the loop,
    // when the new ones are in place.
    const TAsezarePanou asezare(&panou);
    // Members and connecting profiles may each have been of another series, with other tables.
    const auto deschide = [&](const TNumeSerie& din) {
        return FMapare->PregatesteSerieNoua(din, cerere.Noua, cerere.Nod) && DeschideTabele(comanda, cerere);
    };
    // The profile names only its series, so the sub-series comes from the panel, where it is
    // already the new one. A connecting profile whose tables do not open keeps its present
    // profile.
    for (const auto& legatura : panou.FProfileLegatura)
        if (deschide({legatura->Profil().Serie, panou.FSubSerieProfile}))
            legatura->SetProfil(FMapare->InlocuiesteProfilSerie(legatura->Profil(), ppNu, nullptr, cerere.Nod));
    asezare.Urmeaza(&panou);
    // The loop above may have left the mapping on another series, so the panel's former one is
    // opened again.
    if (deschide(veche))
        for (TProfilSupLatura* adaus : panou.FPrSup->ProfileSupLaturi())
            if (adaus->EsteProfil())
                adaus->FProfil = FMapare->InlocuiesteProfilSerie(adaus->FProfil, ppNu, nullptr, cerere.Nod);
    panou.FPrSup->Recalculeaza();
    PreiaAdausurileSeriei(panou, comanda);
}

void TSchimbareSerie::SchimbaPanouDupaModel(TPanou& panou, const TCerere& cerere) {
    // The way back must be prepared before the first change to the panel.
    auto revino = PregatesteRevenirea(panou);
    const auto uitaSeria = PregatesteUitareaSeriei(ComandaLui(panou), cerere.Noua.Serie, cerere.Noua.SubSerie);
    try {
        PuneSeriaPanoului(panou, *FMapare, TermopanDupaNume(FNVEng, FMapare->Setare(u"DenumireTermopan"_s)));
        // Members are changed directly and not through SchimbaPozitia, whose catch would swallow
        // the exception that triggers the way back. A member refused without an exception leaves
        // only its message, and the others go on.
        for (TFereastraUsa* membru : panou.ListaFerUsi()) SchimbaFerUsaDupaModel(*membru, cerere);
    } catch (...) { // a member's sash does not fit, and the panel counts as refused
        revino();
        uitaSeria();
        // Executa turns the exception into a message and returns null, so the caller sees a
        // refused panel.
        throw;
    }
    for (TProfilSupLatura* adaus : panou.FPrSup->ProfileSupLaturi())
        if (adaus->EsteProfil()) adaus->FProfil = FMapare->SchimbaProfilSupDupaGrupa(adaus->FProfil, cerere.Nod);
    const TAsezarePanou asezare(&panou);
    for (const auto& legatura : panou.FProfileLegatura)
        legatura->SetProfil(FMapare->SchimbaProfilSupDupaGrupa(legatura->Profil(), cerere.Nod));
    asezare.Urmeaza(&panou);
    panou.FPrSup->Recalculeaza();
    PreiaAdausurileSeriei(panou, ComandaLui(panou));
}

// ---- Orders ----

// Returns false, and leaves the order as it is, when it has positions and the new series lacks change tables or markups.
bool TSchimbareSerie::SchimbaImpliciteleComenzii(TComandaCFU& comanda, bool siPozitiile, const TCerere& cerere) {
    const bool cuTabele = DeschideTabele(comanda, cerere);
    // An order without positions may change even without tables, since there is nothing to map
    // yet.
    if (!cuTabele && !FPermiteSchimbareDupaModel && comanda.NrPozitii() > 0) return false;
    const QString& set = comanda.FDenSetAdausuri;
    const QString adausuri = comanda.FFunctiiNV->CautaAdaus(set, cerere.Noua.Serie);
    // Empty markups matter only when something would be priced with them. Both refusals come
    // before the first write to the order, which is why it stays untouched.
    if (adausuri.isEmpty() && (comanda.NrPozitii() > 0 || comanda.FAccesorii->Count() > 0)) {
        cerere.Nod.AddChild(FormateazaMesaj(FNVEng.RS()->rsNuExistaSetulDeAdausuriXptSeriaX, {set, cerere.Noua.Serie}));
        return false;
    }
    // With tables the successor of the present glass is taken, otherwise the glass that the new
    // series names. If neither is found, the order keeps its own.
    if (const auto termopan = cuTabele ? FMapare->Termopan(comanda.DenTermopanImplicit())
                                       : TermopanDupaNume(FNVEng, FMapare->Setare(u"DenumireTermopan"_s)))
        comanda.SchimbaSimpluTermopanImplicit(*termopan);
    // The name refers to the order's own field, which holds the new series from here on.
    const QString& serie = comanda.FSerieProfile = cerere.Noua.Serie;
    comanda.FSubSerieProfile = cerere.Noua.SubSerie;
    comanda.FswModificat = true;

    if (!FMapare->CuloareAcceptataDeSerie(comanda.Culoare())) {
        const TCuloareSimplu implicita = FMapare->CuloareImplicitaSerie();
        // The warning comes before the colour is set, because it reads the old one from the order.
        cerere.Avertizeaza(FNVEng.RS()->rsCuloareaNuEsteDisponibilaInSeria,
                           {comanda.Culoare().CuloareCompleta(), serie, implicita.CuloareCompleta()});
        comanda.SetCuloare(implicita);
    }
    comanda.SetTipSGTocImplicita(FMapare->Setare(u"TIPSGTOC"_s));
    comanda.SetTipSGCcvImplicita(FMapare->Setare(u"TIPSGCCV"_s));
    comanda.SetAdausuri(adausuri);
    SchimbaAdausurileMontaj(comanda, comanda.FFunctiiNV->CautaAdausMontaj(set, serie));
    // The mounting step reads the series from the order, so it has to follow the assignment above.
    SchimbaMontajulComenzii(comanda, siPozitiile);
    return true;
}

void TSchimbareSerie::SchimbaMontajulComenzii(TComandaCFU& comanda, bool siPozitiile) {
    // An order without a mounting type does not get one through a change of series.
    if (comanda.TipMontaj().isEmpty()) return;
    const QString montaj = FMapare->TipMontaj(comanda.TipMontaj());
    // If the type stays the same, only its dowels are matched to the new series. A new type goes
    // through the call made for series changes when the positions follow, and otherwise through
    // the simple one.
    if (montaj == comanda.TipMontaj())
        comanda.SetTipMontaj_Dibluri_Simplu(FNVEng.StrLists()->cdsMontajSerii_DibluriConform(
            comanda.FSerieProfile, montaj, comanda.TipMontaj_Dibluri()));
    else if (siPozitiile)
        comanda.SetTipMontaj_PtSchimbareSerie(montaj, comanda.FSerieProfile);
    else
        comanda.SetTipMontaj_Simplu(montaj);
}

void TSchimbareSerie::SchimbaPozitiile(TComandaCFU& comanda, const TCerere& cerere) {
    for (TObjComanda* obj : comanda.ListaObjComanda()) {
        // The name is made before the change, because after a success the position is another
        // object and this pointer must not be used again.
        const QString nume = comanda.FFunctiiNV->FormateazaDenumire(*obj, false, false, true);
        if (SeriaLui(*obj) == cerere.Noua) {
            // A position already in the new series is worth a warning but is no failure.
            cerere.Avertizeaza(FNVEng.RS()->rsAreAceasiSerie, {nume});
        } else if (!SchimbaPozitia(*obj, nume, cerere)) {
            cerere.Nod.AddChild(FormateazaMesaj(FNVEng.RS()->rsNuPoateFiSchimbataSeriaLa, {nume}));
            // A refused position still stands in the order, so its pointer may be used here.
            obj->ConformeazaTipMontaj_Dibluri();
        }
    }
    // This has to wait for the positions, since it reads the colour from the first window as it
    // stands after the change.
    AlegeCuloareFeronerie(comanda);
}

// The order's default hardware colour follows its first window.
void TSchimbareSerie::AlegeCuloareFeronerie(TComandaCFU& comanda) {
    const TFereastraUsa* prima = comanda.FerestreUsi(0);
    // If the order has no window of its own, the first window of its first panel serves, and that
    // may be missing too.
    if (!prima && comanda.Panouri(0)) prima = comanda.Panouri(0)->FereastraUsa(0);
    if (prima) return comanda.SetCuloareFeronerieImplicita(prima->CuloareFeronerieImplicita());
    // With no window to follow, the colour is chosen from the catalogue of the order's series,
    // which must be selected first because changed positions may have moved the mapping.
    FMapare->AlegeSeria({comanda.FSerieProfile, comanda.FSubSerieProfile});
    TBazaDateCDS& catalog = FMapare->Catalog();
    // The last argument is true because there is no window to ask; PreiaDatele passes the answer
    // of the old window in the same place.
    comanda.SetCuloareFeronerieImplicita(comanda.FFunctiiNV->CuloareFeronerieImplicita(
        comanda.Culoare(), catalog.cdsCuloriApl, catalog.cdsCulori, true));
}
