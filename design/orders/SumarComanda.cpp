// What an order says of its included positions in a few words, for the lists of the local database and for reports:
// distinct codes and names, the values of its first position, and yes-or-no questions.
#include "KSComponents/text/FaraRepetare.h"
#include "KSComponents/text/ListeTexte.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/accessories/GrupeAccesorii.h"
#include "design/model/opening/Ochi.h"
#include "design/model/panel/Panou.h"
#include "design/model/ring/Rama.h"
#include "design/model/window/ReguliPozitie.h"
#include "design/orders/ComandaCFU.h"
#include "platform/base/TextRules.h"

namespace {

// Texts without repetition, in the order met.
class TDistincte {
public:
    enum TComparare { FaraMajuscule, Exacta }; // by the user's language without regard to case; by character codes
    // The kind of list chosen here decides what counts as a repetition. Without regard to case,
    // "Alb" followed by "ALB" keeps only "Alb"; with Exacta both stay.
    explicit TDistincte(TComparare comparare) : FLista(comparare == Exacta ? ListaDinText({}) : TStringList()) {}

    void Adauga(const QString& text) { AdaugaDacaLipseste(FLista, text); }
    void Adauga(const TStringList& texte) { AdaugaRanduriNoi(FLista, texte); }

    // Sorts the list itself, so the order met is lost from then on. The reference is valid only as
    // long as this object lives.
    const TStringList& Sortate() {
        FLista.Sort();
        return FLista;
    }
    // Trimming removes the line break that ends the list's text; an empty list gives an empty
    // text.
    QString Randuri() const { return TrimText(FLista.Text()).toString(); }
    QString RanduriSortate() {
        FLista.Sort();
        return Randuri();
    }

private:
    TStringList FLista;
};

// Works on its own copy of the vector and keeps the order of what remains. The pointers still
// belong to the order.
template <class T>
std::vector<T*> Incluse(std::vector<T*> pozitii) {
    std::erase_if(pozitii, [](const T* obj) { return !obj->InclusInComanda(); });
    return pozitii;
}

// Asks each window itself, members of panels too, so a member can be in this list while its panel
// is not included.
std::vector<TFereastraUsa*> FerestreIncluse(const TComandaCFU& comanda) { return Incluse(comanda.ListaToateFerUsi()); }

// The included own windows, and all members of the included panels.
std::vector<TFereastraUsa*> FerestrelePozitiilorIncluse(const TComandaCFU& comanda) {
    std::vector<TFereastraUsa*> ferestre = comanda.ListaToateFerUsi();
    // The question goes to the position, not to the window: a member stays whenever its panel is
    // included, whatever its own answer would be.
    std::erase_if(ferestre, [](const TFereastraUsa* f) { return !PozitiaDinComanda(*f).InclusInComanda(); });
    return ferestre;
}

// The openings that hold the sashes of the included windows; the hardware is theirs.
std::vector<TOchi*> OchiuriCuCercevea(const TComandaCFU& comanda) {
    // Frames without a parent opening hold no place in a sash opening and are passed over.
    std::vector<TOchi*> ochiuri;
    for (const TFereastraUsa* fereastra : FerestreIncluse(comanda))
        for (const TRama* rama : fereastra->FRame)
            if (rama->FParinteOchi) ochiuri.push_back(rama->FParinteOchi);
    return ochiuri;
}

// The member pointer chooses which code list each included window builds; the lists merge into one
// without repetition.
TDistincte Coduri(const TComandaCFU& comanda, TStringList (TFereastraUsa::*lista)() const) {
    TDistincte coduri(TDistincte::FaraMajuscule);
    for (const TFereastraUsa* fereastra : FerestreIncluse(comanda)) coduri.Adauga((fereastra->*lista)());
    return coduri;
}

// Takes its argument by value because sorting changes it.
QString CuVirgule(TDistincte coduri) { return UnesteListaCuVirgule(coduri.Sortate()); }

// The first included own window; else the first member of an included panel, the empty panel itself, or an included
// member of another one.
const TObjComanda* PrimaPozitie(const TComandaCFU& comanda) {
    // Own windows win over panels even when a panel stands earlier in the order.
    if (const auto ferestre = Incluse(comanda.ListaDoarFerUsi()); !ferestre.empty()) return ferestre.front();
    // Panels are tried in turn. If the first is excluded and has members A, excluded, and B,
    // included, the answer is B; were that panel included, A would be returned at once.
    for (const TPanou* panou : comanda.ListaDoarPanouri()) {
        if (panou->InclusInComanda() && panou->FFerestreUsi.empty()) return panou;
        for (const auto& membru : panou->FFerestreUsi)
            if (panou->InclusInComanda() || membru->InclusInComanda()) return membru.get();
    }
    // Callers have to handle null, which means that neither a window nor a panel qualified.
    return nullptr;
}

// An empty text means the object has no markup of its own and follows the order. Both the markup
// and the mounting markup must pass.
bool UrmeazaAdausurile(const TObjComanda& obj, const TComandaCFU& comanda) {
    return (obj.Adausuri().isEmpty() || obj.Adausuri() == comanda.Adausuri()) &&
           (obj.AdausuriMontaj().isEmpty() || obj.AdausuriMontaj() == comanda.AdausuriMontaj());
}

} // namespace

// ---- Codes ----

QString TComandaCFU::CoduriToc() const { return CuVirgule(Coduri(*this, &TFereastraUsa::CreazaLista_CodToc)); }
QString TComandaCFU::CoduriCcv() const { return CuVirgule(Coduri(*this, &TFereastraUsa::CreazaLista_CodCercevea)); }
QString TComandaCFU::CoduriBnd() const { return CuVirgule(Coduri(*this, &TFereastraUsa::CreazaLista_CodBandou)); }
QString TComandaCFU::CoduriStulp() const { return CuVirgule(Coduri(*this, &TFereastraUsa::CreazaLista_CodStulp)); }
QString TComandaCFU::CoduriBagheta() const {
    return CuVirgule(Coduri(*this, &TFereastraUsa::CreazaLista_CodBaghetaDinConsum));
}

// Each list is sorted and freed of repetitions on its own before joining, so the codes are not
// sorted across the two.
QString TComandaCFU::CoduriBndStulp() const {
    const QString stulpi = CoduriStulp();
    return stulpi.isEmpty() ? CoduriBnd() : CoduriBnd() + u", "_s + stulpi;
}

// Panels add profiles of their own under a wider test than the windows'. They go into the same
// collection before the sorting, so a code used by both appears once.
QString TComandaCFU::CoduriPrSup() const {
    TDistincte coduri = Coduri(*this, &TFereastraUsa::CreazaLista_CodPrSup);
    for (const auto& panou : FPanouri)
        if (panou->InclusInComandaPrLegAdausTocAcc()) coduri.Adauga(panou->CreazaLista_CodPrSupPanou());
    return CuVirgule(coduri);
}

// ---- Names ----

QString TComandaCFU::DenTermopane() const {
    TDistincte denumiri(TDistincte::FaraMajuscule);
    for (const TFereastraUsa* fereastra : FerestreIncluse(*this))
        for (TOchi* ochi : fereastra->FOchiuri)
            if (ochi->EOchiCuGeamDimPeste0mm()) denumiri.Adauga(ochi->DenTermopan());
    return denumiri.Randuri();
}

// Goes by position, so an included panel contributes the series of all its members, even of one
// that is itself excluded. ListaCulori follows the same rule.
QString TComandaCFU::ListaSeriiProfile() const {
    TDistincte serii(TDistincte::FaraMajuscule);
    for (const TFereastraUsa* fereastra : FerestrelePozitiilorIncluse(*this)) serii.Adauga(fereastra->FSerieProfile);
    return serii.Randuri();
}

QString TComandaCFU::ListaCulori() const {
    TDistincte culori(TDistincte::FaraMajuscule);
    for (const TFereastraUsa* fereastra : FerestrelePozitiilorIncluse(*this))
        culori.Adauga(fereastra->FCuloare.CuloareCompleta());
    return culori.Randuri();
}

QString TComandaCFU::ListaSeriiProfileAcc() const {
    std::vector<TAccesorii*> liste = ListeAccesorii();
    // Turns [order, first, second] into [first, second, order]. ListeAccesorii must return at
    // least one list, or begin() + 1 would point past the end.
    std::ranges::rotate(liste, liste.begin() + 1); // the order's own comes last
    TDistincte serii(TDistincte::FaraMajuscule);
    for (const TAccesorii* lista : liste)
        for (const TAccesoriu* acc : AccesoriiIncluse(*lista))
            if (!acc->SerieProfile.isEmpty()) serii.Adauga(acc->SerieProfile);
    return serii.Randuri();
}

// Starts from a copy, so the order's own options do not change. Windows add only lines not yet
// present, and excluded windows take part too.
QString TComandaCFU::OptiuniSelCumulat() const {
    TStringList optiuni = FOptiuniSel;
    for (const TFereastraUsa* fereastra : ListaToateFerUsi()) AdaugaRanduriNoi(optiuni, fereastra->FOptiuniSel);
    return TrimText(optiuni.Text()).toString();
}

QString TComandaCFU::SeturiFeronerie() const {
    TDistincte seturi(TDistincte::FaraMajuscule);
    for (TOchi* ochi : OchiuriCuCercevea(*this)) seturi.Adauga(ochi->OpeningSet());
    return seturi.RanduriSortate();
}

// Compares exactly, unlike the sets and marks around it: two groups that differ only in case are
// both listed.
QString TComandaCFU::GrupeFeronerie() const {
    TDistincte grupe(TDistincte::Exacta);
    for (const TOchi* ochi : OchiuriCuCercevea(*this)) grupe.Adauga(ochi->FGrupaFeronerie);
    return grupe.RanduriSortate();
}

QString TComandaCFU::MarciFeronerie() const {
    TDistincte marci(TDistincte::FaraMajuscule);
    for (TOchi* ochi : OchiuriCuCercevea(*this)) marci.Adauga(ochi->OpeningMark());
    return marci.RanduriSortate();
}

// One map is passed through all the openings, and each supplier then becomes a line with its
// quantity: A with 3 and B with 1 give "A 3" and "B 1".
QString TComandaCFU::FurnizoriFeronerie() const {
    QMap<QString, int> cantitati;
    for (TOchi* ochi : OchiuriCuCercevea(*this)) ochi->FurnizoriFeronerieDinSet(cantitati);
    TStringList randuri;
    for (const auto& [furnizor, cantitate] : cantitati.asKeyValueRange())
        randuri.Add(furnizor + u' ' + QString::number(cantitate));
    // The map yields its keys by character code; this puts the finished lines in the list's own
    // sort order.
    randuri.Sort();
    return TrimText(randuri.Text()).toString();
}

QString TComandaCFU::TipuriFerestre() const {
    TDistincte tipuri(TDistincte::Exacta);
    for (TFereastraUsa* fereastra : FerestreIncluse(*this)) tipuri.Adauga(fereastra->TipFereastra());
    return tipuri.RanduriSortate();
}

QString TComandaCFU::TipuriMontaj() const {
    TDistincte tipuri(TDistincte::Exacta);
    for (TObjComanda* obj : Incluse(ListaFerUsiSiPanouri())) tipuri.Adauga(obj->TipMontaj());
    return tipuri.RanduriSortate();
}

// Writes into the accessories themselves, included or not, which is why the methods that call it
// are not const. It raises no modified flag.
static void CompleteazaGrupele(const std::vector<TAccesorii*>& liste) {
    for (TAccesorii* lista : liste)
        for (TAccesoriu& acc : lista->FAccesorii)
            if (acc.Grupa.isEmpty()) acc.Grupa = FaraGrupaAcc;
}

// Gives one entry per included accessory, repetitions kept, so a group with three accessories
// appears three times. The groups are filled in first so that no entry is empty.
TStringList TComandaCFU::GrupeleAccesoriilorIncluse() {
    const std::vector<TAccesorii*> liste = ListeAccesorii();
    CompleteazaGrupele(liste);
    TStringList grupe;
    for (const TAccesorii* lista : liste)
        for (const TAccesoriu* acc : AccesoriiIncluse(*lista)) grupe.Add(acc->Grupa);
    return grupe;
}

QString TComandaCFU::GrupeAccesorii() {
    TDistincte grupe(TDistincte::FaraMajuscule);
    grupe.Adauga(GrupeleAccesoriilorIncluse());
    return grupe.RanduriSortate();
}

// Here the accessory's index decides both its group and its inclusion, and an empty answer from
// GrupaDeImpartit leaves it out. The sorted list is copied on return, so it outlives the local
// collection.
TStringList TComandaCFU::GrupeAccesoriiDeImpartit() {
    const std::vector<TAccesorii*> liste = ListeAccesorii();
    CompleteazaGrupele(liste);
    TDistincte grupe(TDistincte::Exacta);
    for (const TAccesorii* lista : liste)
        for (int i = 0; i < lista->Count(); ++i)
            if (const QString grupa = GrupaDeImpartit(*lista, i); !grupa.isEmpty() && lista->GetInclusInComandaV12(i))
                grupe.Adauga(grupa);
    return grupe.Sortate();
}

// ---- The first position ----

TCuloareSimplu TComandaCFU::Culoare_PrimulObj() const {
    // Any window or panel found answers with its colour, even if that colour is empty; accessories
    // are consulted only when there is none.
    if (const TObjComanda* obj = PrimaPozitie(*this)) return obj->FCuloare;
    // An included panel would have answered, so only the order's own accessories are left.
    for (const TAccesoriu* acc : AccesoriiIncluse(*FAccesorii))
        if (!acc->Culoare.isEmpty()) return TCuloareSimplu(acc->Culoare);
    return {};
}

QString TComandaCFU::CuloarePlc_PrimulObj() const {
    const TObjComanda* obj = PrimaPozitie(*this);
    return obj ? obj->CuloarePlc() : QString();
}

// Tries sources from the most to the least specific: an included window, a panel's connecting
// profile, the series of accessories, and finally the order's own series.
QString TComandaCFU::SerieProfile_PrimulObj() const {
    if (const auto ferestre = FerestreIncluse(*this); !ferestre.empty()) return ferestre.front()->FSerieProfile;
    // The order's accessories stand first, so they are searched before those of the panels added
    // below.
    std::vector<const TAccesorii*> liste{FAccesorii.get()};
    for (const auto& panou : FPanouri) {
        // Either kind of inclusion is enough. A connecting profile ends the search at once, before
        // any accessory is looked at; only panels without members add their accessory list.
        if (!panou->InclusInComanda() && !panou->InclusInComandaPrLegAdausTocAcc()) continue;
        if (const TProfilLegatura* legatura = panou->GetProfileLegatura(0)) return legatura->Profil().Serie;
        if (panou->FFerestreUsi.empty()) liste.push_back(panou->FAccesorii.get());
    }
    for (const TAccesorii* lista : liste)
        for (const TAccesoriu* acc : AccesoriiIncluse(*lista))
            if (!acc->SerieProfile.isEmpty()) return acc->SerieProfile;
    return FSerieProfile;
}

// For a leading panel the first member answers; a panel without members, or a window, answers for
// itself. With nothing included the result is empty.
QString TComandaCFU::SubSerieProfile_PrimulObj() const {
    const std::vector<TObjComanda*> incluse = Incluse(ListaFerUsiSiPanouri());
    if (incluse.empty()) return {};
    const auto* panou = dynamic_cast<const TPanou*>(incluse.front());
    return (panou && panou->FereastraUsa(0) ? panou->FereastraUsa(0) : incluse.front())->FSubSerieProfile;
}

// The lambda returns the first text that is not empty among the included windows it is given. Own
// windows are asked before any panel.
QString TComandaCFU::FeronerieMarcaCul_PrimulObj() const {
    const auto aPrimei = [this](const std::vector<TFereastraUsa*>& ferestre) {
        for (TFereastraUsa* fereastra : Incluse(ferestre))
            if (QString text = FFunctiiNV->MarcaPlusCuloareFeronerieFereastra(*fereastra); !text.isEmpty()) return text;
        return QString();
    };
    QString text = aPrimei(ListaDoarFerUsi());
    // Once a text is found, the remaining panels are skipped. An included panel answers as a
    // whole, an excluded one only through its included members.
    for (const auto& panou : FPanouri)
        if (text.isEmpty())
            text = panou->InclusInComanda() ? FFunctiiNV->MarcaPlusCuloareFeroneriePanou(*panou)
                                            : aPrimei(panou->ListaFerUsi());
    return text;
}

// ---- Questions ----

bool TComandaCFU::AreFormeNereg() const {
    return std::ranges::any_of(FerestreIncluse(*this), &TFereastraUsa::EsteFormaNereg);
}

// Excluded windows are not filtered out here; each window receives Mod and answers by it.
bool TComandaCFU::AreIntradevarFormeNereg(TModInsumareElemente Mod) const {
    return std::ranges::any_of(ListaToateFerUsi(), [Mod](TFereastraUsa* f) { return f->AreIntradevarFormeNereg(Mod); });
}

// Own windows must be included to count, while each panel is asked as a whole.
bool TComandaCFU::AreFeronerieDeUsa() const {
    return std::ranges::any_of(Incluse(ListaDoarFerUsi()), &TFereastraUsa::AreFeronerieDeUsa) ||
           std::ranges::any_of(ListaDoarPanouri(), &TPanou::AreFeronerieDeUsa);
}

// A member counts if either it or its panel is included. FParintePanou is null for a window
// outside any panel, hence the test before it is used.
bool TComandaCFU::AreSprosuri() const {
    return std::ranges::any_of(ListaToateFerUsi(), [](TFereastraUsa* f) {
        return (f->InclusInComanda() || (f->FParintePanou && f->FParintePanou->InclusInComanda())) && f->AreSprosuri();
    });
}

// Excluded positions are compared as well, and an order without positions answers true.
bool TComandaCFU::ToateElementelePeSeriaComenzii() const {
    return std::ranges::all_of(ListaFerUsiSiPanouri(),
                               [this](const TObjComanda* obj) { return obj->FSerieProfile == FSerieProfile; });
}

bool TComandaCFU::ToateElementeleFolosescSauAuAdausurileComenzii() const {
    return std::ranges::all_of(ListaFerUsiSiPanouri(),
                               [this](const TObjComanda* obj) { return UrmeazaAdausurile(*obj, *this); });
}

// Unlike the method above, it goes through ListaToateFerUsiSiPanouri and lets objects excluded
// from the listing pass without comparison.
bool TComandaCFU::ToateElemNeexLaListareFolosescSauAuAdausurileComenzii() const {
    return std::ranges::all_of(ListaToateFerUsiSiPanouri(), [this](const TObjComanda* obj) {
        return obj->ExclusLaListare() || UrmeazaAdausurile(*obj, *this);
    });
}

// Compares each listed object with ObjExtern or, when that is null, with the object at position 1.
// The reference is read only inside the lambda, so with no objects to check it is not touched and
// the answer is true.
bool TComandaCFU::ToateElemNeexLaListareAuAcelasiNumarDeVariabileCuAcelasiCod(const TObjComanda* ObjExtern) const {
    const TObjComanda* referinta = ObjExtern ? ObjExtern : ObiectDupaPozitie(1);
    // Lists must match in length, then place by place. Codes are compared only where the checked
    // object has a true variable: V1, V2 against V2, V1 fails, but an entry that is not a variable
    // matches anything.
    const auto aceeasi = [](const TVariabila& a, const TVariabila& b) { return !a.EsteVariabila || a.Den == b.Den; };
    return std::ranges::all_of(ListaFerUsiSiPanouri(), [&](const TObjComanda* obj) {
        return obj->ExclusLaListare() ||
               std::ranges::equal(obj->VariabileAdausuri(), referinta->VariabileAdausuri(), aceeasi);
    });
}
