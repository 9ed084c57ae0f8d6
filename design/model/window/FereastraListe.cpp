// The lists and texts in which offers and listings tell what a window is made of, and its messages.
#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/text/FaraRepetare.h"
#include "KSComponents/text/ListeTexte.h"
#include "KSComponents/text/Texte.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/engine/FunctiiNVIntf.h"
#include "design/definitions/engine/FunctiiSimple.h"
#include "design/model/shape/Sprosuri.h"
#include "design/model/window/Parcurgere.h"
#include "design/model/window/ReguliPozitie.h"

namespace {

using TProfile = std::vector<TProfil*>;
using TFelProfil = bool (TFunctiiNVBaza::*)(const QString&) const;
// Pointers to the tests let one function gather the profiles of a kind named by the caller. They
// are called on the window's own FFunctiiNV.
constexpr TFelProfil FelToc = &TFunctiiNVBaza::RO_ProfilToc, FelPrag = &TFunctiiNVBaza::RO_ProfilPrag,
                     FelBandou = &TFunctiiNVBaza::RO_ProfilT, FelStulp = &TFunctiiNVBaza::RO_ProfilStulp;

// Goes through ListaDinText so that lists filled here start out the same as lists made from a
// text.
TStringList ListaNoua() { return ListaDinText({}); }

// Returns the distinct values that the objects give.
template <class T, class TValoare>
TStringList Valori(const std::vector<T*>& obiecte, TValoare valoare) {
    // Values keep the order in which they first appear: A, B, A gives A, B. Because of std::invoke
    // the caller may pass a field, a method or a lambda, but no object pointer may be null.
    TStringList lista = ListaNoua();
    for (T* obiect : obiecte) AdaugaDacaLipseste(lista, std::invoke(valoare, obiect));
    return lista;
}

// ---- Where the values come from ----

TProfile ProfileleRamei(TRama* rama) {
    // A missing ring gives no profiles. One with a shape gives the profiles of all its sides, one
    // without gives its four fixed sides; the order here is the order in which the lists show
    // them.
    if (!rama) return {};
    if (rama->FN()) return rama->FOchi->ProfileLaturi();
    return {rama->PProfilSus(), rama->PProfilJos(), rama->PProfilSt(), rama->PProfilDr()};
}

// Tests TipProfil, while the cutting and steel lists below test TipProfilConsDeb, so one profile
// can be in one list and absent from another.
TProfile DeFelul(const TFereastraUsa& fereastra, TFelProfil fel, const TProfile& profile) {
    return Toate(profile, [&](const TProfil* profil) { return (fereastra.FFunctiiNV->*fel)(profil->TipProfil); });
}

TProfile DinToc(const TFereastraUsa& fereastra, TFelProfil fel) {
    return DeFelul(fereastra, fel, ProfileleRamei(fereastra.Toc()));
}

// The result holds pointers into the window's own rings, so it must be used up before the window
// is changed.
TProfile DinCercevele(const TFereastraUsa& fereastra) {
    TProfile profile;
    for (TRama* cercevea : fereastra.Cercevele())
        std::ranges::copy(ProfileleRamei(cercevea), std::back_inserter(profile));
    return profile;
}

TProfile Lacrimare(const TFereastraUsa& fereastra) {
    TProfile profile;
    // Each sash gives its entry without a test whether the profile has been filled in.
    for (TRama* cercevea : fereastra.Cercevele()) profile.push_back(&cercevea->FProfilLacrimar);
    return profile;
}

TProfile DinBandouri(const TFereastraUsa& fereastra, TFelProfil fel) {
    TProfile profile;
    // Bars of all kinds are gathered first; the filter at the end separates mullions from the
    // other kinds.
    for (TOchi* ochi : fereastra.FOchiuri) std::ranges::copy(ProfileleBandourilor(ochi), std::back_inserter(profile));
    return DeFelul(fereastra, fel, profile);
}

std::vector<TOchi*> Geamuri(const TFereastraUsa& fereastra) {
    // The fixed test for the filling lists: an ochi that fails it adds nothing to them.
    return Toate(fereastra.FOchiuri, &TOchi::EOchiCuGeamDimPeste0mm);
}

std::vector<TSprosuri*> Sprosuri(const TFereastraUsa& fereastra) {
    std::vector<TSprosuri*> sprosuri;
    // The ochi keep ownership; the list only borrows the pointers and passes over those without
    // bars.
    for (const TOchi* ochi : fereastra.FOchiuri)
        if (ochi->FSprosuri) sprosuri.push_back(ochi->FSprosuri.get());
    return sprosuri;
}

// The current row of a hardware set.
struct TRandSet {
    // The fields are looked up once per set and then follow its cursor, so the same object shows a
    // new row after each Next. Set has to stay the first member, since the others are initialised
    // from it in order of declaration.
    const TDataSet& Set;
    const TField &Cod = Set.FieldByName(u"Cod"_s), &Denumire = Set.FieldByName(u"Denumire"_s);
    const TField &Cantitate = Set.FieldByName(u"Cantitate"_s), &TipArticol = Set.FieldByName(u"TipArticol"_s);
    const TField& AfisatPeOferta = Set.FieldByName(u"AfisatPeOferta"_s);

    QString Nume(const IFunctiiNV& functii) const {
        // The name written in the row wins; only when it is empty is the name looked up by the
        // article's code.
        const QString propriu = Denumire.AsString();
        return propriu.isEmpty() ? functii.DenumireArtFero(Cod.AsString()) : propriu;
    }
};

// Walks with the set's own cursor, which is left at the end and not put back. The visitor must not
// move it, and must read the values it needs during the call, because the next row replaces them.
void ParcurgeSeturile(const TFereastraUsa& fereastra, const std::function<void(const TRandSet&)>& viziteaza) {
    for (const TRama* cercevea : fereastra.Cercevele()) {
        TDataSet* set = cercevea->FParinteOchi->FcdsSetFer.get();
        // Tested before TRandSet looks up its fields; a sash with no set, or with a closed one, is
        // passed over.
        if (!set || !set->Active()) continue;
        const TRandSet rand{*set};
        for (set->First(); !set->Eof(); set->Next()) viziteaza(rand);
    }
}

// ---- Steels ----

void AdaugaOteluri(const TFereastraUsa& fereastra, const std::vector<TCodOtelDXF>& oteluri, TListeCodDen& liste) {
    // Codes and names are made distinct separately, so the lists can differ in length and equal
    // positions need not mean the same steel: two codes sharing one name give two codes and one
    // name.
    for (const TCodOtelDXF& otel : oteluri) {
        AdaugaDacaLipseste(liste.Cod, otel.Cod);
        AdaugaDacaLipseste(liste.Den, otel.Denumire);
    }
    // The text for missing steel is added only when this profile has none and the series asks for
    // it. It can therefore stand in the list beside the steels of other profiles.
    if (oteluri.empty() && fereastra.FFunctiiNV->AdaugaTextFaraArmaturaInListaArmaturi(fereastra.FSerieProfile)) {
        AdaugaDacaLipseste(liste.Cod, fereastra.FRS->rsFaraOtel);
        AdaugaDacaLipseste(liste.Den, fereastra.FRS->rsFaraOtel);
    }
}

// The ring must have a shape, because the side's position is asked from it. The last two arguments
// are the bar and its index, which a side does not have; CreazaLista_CodDenOtelBandou fills them
// in.
std::vector<TCodOtelDXF> OtelurileLaturii(const TRama& rama, TLatura* latura) {
    return rama.FFunctiiNV->ArmaturiProfil(latura->FProfil, latura->Length(), rama.FOchi.get(),
                                           rama.FN()->PozProfilLaturaSDSJ(latura), latura, nullptr, -1);
}

// ---- Joining ----

QString CuVirgule(TStringList lista) { return UnesteListaCuVirguleSiElibereaza(std::move(lista)); }
QString PeRanduri(const TStringList& lista) { return TextListaFaraRandNou(lista); }

// The separator depends on the text so far, not on the element: an empty first element leaves no
// trace, while an empty one after A gives "A,".
void Continua(QString& text, const QString& separator, const QString& element) {
    text += text.isEmpty() ? element : separator + element;
}

// Joins the handle heights that the function gives for the active sashes; nothing stands for none.
QString CoteManer(const TFereastraUsa& fereastra,
                  const std::function<std::optional<int>(TRama&, double inFalt)>& cota) {
    // Inactive sashes are left out, as are those for which the function gives nothing. Equal
    // heights are kept, so two sashes at 1050 give "1050 / 1050".
    QStringList cote;
    for (TRama* cercevea : fereastra.Cercevele())
        if (cercevea->FParinteOchi->FActiv)
            if (const auto valoare = cota(*cercevea, cercevea->InaltimeManer(cmFaltCcv)))
                cote += QString::number(*valoare);
    return cote.join(u" / "_s);
}

} // namespace

// ---- Lists of profiles ----

TStringList TFereastraUsa::CreazaLista_CodToc() const { return Valori(DinToc(*this, FelToc), &TProfil::Cod); }
TStringList TFereastraUsa::CreazaLista_CodPrag() const { return Valori(DinToc(*this, FelPrag), &TProfil::Cod); }
TStringList TFereastraUsa::CreazaLista_DenumirePrag() const {
    return Valori(DinToc(*this, FelPrag), &TProfil::Denumire);
}
// Sash profiles are taken without a test of their kind, unlike those of the frame.
TStringList TFereastraUsa::CreazaLista_CodCercevea() const { return Valori(DinCercevele(*this), &TProfil::Cod); }
TStringList TFereastraUsa::CreazaLista_DenumireCercevea() const {
    return Valori(DinCercevele(*this), &TProfil::Denumire);
}
TStringList TFereastraUsa::CreazaLista_CodLacrimar() const { return Valori(Lacrimare(*this), &TProfil::Cod); }
TStringList TFereastraUsa::CreazaLista_DenumireLacrimar() const { return Valori(Lacrimare(*this), &TProfil::Denumire); }
TStringList TFereastraUsa::CreazaLista_CodBandou() const {
    return Valori(DinBandouri(*this, FelBandou), &TProfil::Cod);
}
TStringList TFereastraUsa::CreazaLista_DenumireBandou() const {
    return Valori(DinBandouri(*this, FelBandou), &TProfil::Denumire);
}
// Reads the same bars as CreazaLista_CodBandou, only with another test.
TStringList TFereastraUsa::CreazaLista_CodStulp() const { return Valori(DinBandouri(*this, FelStulp), &TProfil::Cod); }
TStringList TFereastraUsa::CreazaLista_DenumireStulp() const {
    return Valori(DinBandouri(*this, FelStulp), &TProfil::Denumire);
}

TDenumiriToc TFereastraUsa::CreazaLista_DenumireToc() const {
    // The names come first, because the positions are stored at the index of their name. Without
    // an outline the positions stay empty, so their number need not match that of the names.
    TDenumiriToc toc{Valori(DinToc(*this, FelToc), &TProfil::Denumire), {}};
    if (!FFormaNereg) return toc;
    toc.Pozitii.resize(size_t(toc.Denumiri.Count()));
    // Sides that share a name gather in one set: A on the left and top and B on the right give the
    // names A, B with the positions {left, top} and {right}. Each name must already be in the
    // list, which is why the same RO_ProfilToc test is used; a name not found would give an index
    // that makes at() throw.
    for (const TLatura* latura : *FFormaNereg)
        if (FFunctiiNV->RO_ProfilToc(latura->FProfil.TipProfil))
            toc.Pozitii.at(size_t(toc.Denumiri.IndexOf(latura->FProfil.Denumire)))
                .Include(latura->PozObligatorieProfil());
    return toc;
}

TStringList TFereastraUsa::CreazaLista_CodPrSup() const {
    TStringList coduri = ListaNoua();
    AdaugaCoduriAdausToc(coduri, FFormaNereg);
    return coduri;
}

TStringList TFereastraUsa::CreazaLista_CodTocInDebitare() const {
    TStringList coduri = ListaNoua();
    // Goes by TipProfilConsDeb, the type used for cutting, so the result can differ from
    // CreazaLista_CodToc.
    for (const TLatura* latura : Laturile(FFormaNereg))
        if (FFunctiiNV->RO_ProfilToc(latura->FProfil.TipProfilConsDeb)) AdaugaDacaLipseste(coduri, latura->FProfil.Cod);
    return coduri;
}

TListeCodDen TFereastraUsa::CreazaLista_CodDenOtelToc() const {
    TListeCodDen liste{ListaNoua(), ListaNoua()};
    // The steel is asked for one side at a time, because it depends on the side's length and
    // position as well as on its profile.
    for (TLatura* latura : Laturile(FFormaNereg))
        if (FFunctiiNV->RO_ProfilToc(latura->FProfil.TipProfilConsDeb))
            AdaugaOteluri(*this, OtelurileLaturii(*Toc(), latura), liste);
    return liste;
}

TListeCodDen TFereastraUsa::CreazaLista_CodDenOtelCercevea() const {
    TListeCodDen liste{ListaNoua(), ListaNoua()};
    // Every side of a sash counts here, with no test of the profile's type.
    for (const TRama* cercevea : Cercevele())
        for (TLatura* latura : Laturile(cercevea->FN()))
            AdaugaOteluri(*this, OtelurileLaturii(*cercevea, latura), liste);
    return liste;
}

TListeCodDen TFereastraUsa::CreazaLista_CodDenOtelBandou() const {
    TListeCodDen liste{ListaNoua(), ListaNoua()};
    // The index starts again at 0 for each ochi, since it is the bar's place among that ochi's
    // bars.
    for (TOchi* ochi : FOchiuri)
        for (int index = 0; TImpartLat & bandou : Bandourile(ochi)) {
            if (FFunctiiNV->RO_ProfilT(bandou.Profil.TipProfilConsDeb))
                AdaugaOteluri(
                    *this,
                    FFunctiiNV->ArmaturiProfil(bandou.Profil, bandou.LungAprox(), ochi, ppNu, nullptr, &bandou, index),
                    liste);
            // Has to advance for bars that fail the test too. If the first of three bars is
            // skipped, the second must still be passed on with index 1.
            ++index;
        }
    return liste;
}

// ---- Lists of fillings ----

TStringList TFereastraUsa::CreazaLista_CodSpros() const { return Valori(Sprosuri(*this), &TSprosuri::FCod); }
TStringList TFereastraUsa::CreazaLista_DenumireSpros() const { return Valori(Sprosuri(*this), &TSprosuri::FDenumire); }

TStringList TFereastraUsa::CreazaLista_CuloareSpros() const {
    TStringList culori = ListaNoua();
    for (const TSprosuri* sprosuri : Sprosuri(*this)) {
        AdaugaDacaLipseste(culori, sprosuri->FCuloare.Culoare);
        // The outside colour is added only if it is set. Both sides share one list, so the same
        // colour inside and outside appears once.
        if (!sprosuri->FCuloareExt.Culoare.isEmpty()) AdaugaDacaLipseste(culori, sprosuri->FCuloareExt.Culoare);
    }
    return culori;
}

TStringList TFereastraUsa::CreazaLista_ListaCodTermopan() const {
    // The code lies inside FTermopan, where a plain member pointer cannot reach, hence the lambda.
    return Valori(Geamuri(*this), [](const TOchi* ochi) { return ochi->FTermopan.Cod; });
}

TStringList TFereastraUsa::CreazaLista_CodBaghetaDinConsum() const {
    // Ochi without a code are removed before the values are gathered, so no empty code can get
    // into this list.
    const auto areBagheta = [](const TOchi* ochi) { return !ochi->FCodBaghetaDinConsum.isEmpty(); };
    return Valori(Toate(Geamuri(*this), areBagheta), &TOchi::FCodBaghetaDinConsum);
}

TStringList TFereastraUsa::CreazaLista_ListaDenTermopan() const { return Valori(Geamuri(*this), &TOchi::DenTermopan); }
// Here and in the lists that follow, ochi are not filtered for empty values as they are for the
// bead codes.
TStringList TFereastraUsa::CreazaLista_DenBaghetaDinConsum() const {
    return Valori(Geamuri(*this), &TOchi::FDenBaghetaDinConsum);
}
TStringList TFereastraUsa::CreazaLista_CodPrSupBaghetaDinConsum() const {
    return Valori(Geamuri(*this), &TOchi::FCodPrSupBaghetaDinConsum);
}
TStringList TFereastraUsa::CreazaLista_DenPrSupBaghetaDinConsum() const {
    return Valori(Geamuri(*this), &TOchi::FDenPrSupBaghetaDinConsum);
}
TStringList TFereastraUsa::CreazaLista_CodGarnituraGeamDinConsum() const {
    return Valori(Geamuri(*this), &TOchi::FCodGarnituraGeamDinConsum);
}

// ---- Lists of hardware ----

TStringList TFereastraUsa::CreazaLista_DenumireManer() const {
    TStringList manere = ListaNoua();
    ParcurgeSeturile(*this, [&](const TRandSet& rand) {
        // A row counts if EsteManer accepts it with either value of its flag. The quantity plays
        // no part, unlike in the two lists that follow.
        if (FFunctiiNV->EsteManer(rand.Set, true) || FFunctiiNV->EsteManer(rand.Set, false))
            AdaugaDacaLipseste(manere, rand.Nume(*FFunctiiNV));
    });
    return manere;
}

TStringList TFereastraUsa::CreazaLista_ArticoleFeronerieAfisatePeOferta() const {
    TStringList articole = ListaNoua();
    ParcurgeSeturile(*this, [&](const TRandSet& rand) {
        // Any text in AfisatPeOferta is enough to show the article, whatever it says, but the
        // quantity must be above 0.
        if (!rand.AfisatPeOferta.AsString().isEmpty() && rand.Cantitate.AsFloat() > 0)
            AdaugaDacaLipseste(articole, rand.Nume(*FFunctiiNV));
    });
    // Sorted so that the order does not depend on the order of the sashes or of the rows in their
    // sets.
    articole.Sort();
    return articole;
}

TListeCodDenCant TFereastraUsa::CreazaLista_CodDenCant_BalamaleUsa() const {
    TListeCodDenCant balamale{ListaNoua(), ListaNoua(), ListaNoua()};
    ParcurgeSeturile(*this, [&](const TRandSet& rand) {
        // Code, name and quantity go to AdaugaBalama together, since the three lists describe the
        // same hinges and cannot be filled independently.
        if (rand.TipArticol.AsString() == u"BalamaUsa"_s && rand.Cantitate.AsFloat() > 0)
            AdaugaBalama(balamale, rand.Cod.AsString(), rand.Nume(*FFunctiiNV), RoundSigur(rand.Cantitate.AsFloat()));
    });
    return balamale;
}

// ---- The lists as texts ----

QString TFereastraUsa::FrameCodeList() { return UnesteListaCuSeparator(CreazaLista_CodTocInDebitare(), u","_s); }
QString TFereastraUsa::CodToc() { return CuVirgule(CreazaLista_CodToc()); }
QString TFereastraUsa::CodCercevea() { return CuVirgule(CreazaLista_CodCercevea()); }
QString TFereastraUsa::CodPrag() { return CuVirgule(CreazaLista_CodPrag()); }
QString TFereastraUsa::CodBandou() { return CuVirgule(CreazaLista_CodBandou()); }
QString TFereastraUsa::CodStulp() { return CuVirgule(CreazaLista_CodStulp()); }
QString TFereastraUsa::CodLacrimar() { return CuVirgule(CreazaLista_CodLacrimar()); }
QString TFereastraUsa::CodSpros() { return CuVirgule(CreazaLista_CodSpros()); }
QString TFereastraUsa::CuloareSpros() { return CuVirgule(CreazaLista_CuloareSpros()); }
QString TFereastraUsa::CodBaghetaDinConsum() { return CuVirgule(CreazaLista_CodBaghetaDinConsum()); }
QString TFereastraUsa::CodPrSupBaghetaDinConsum() { return CuVirgule(CreazaLista_CodPrSupBaghetaDinConsum()); }
QString TFereastraUsa::CodGarnituraGeamDinConsum() { return CuVirgule(CreazaLista_CodGarnituraGeamDinConsum()); }
QString TFereastraUsa::ListaCodTermopanVirgula() { return UnesteListaCuVirgule(CreazaLista_ListaCodTermopan()); }

// Only the names are used; DenumireTocCuPozitii also shows the positions.
QString TFereastraUsa::DenumireToc() { return PeRanduri(CreazaLista_DenumireToc().Denumiri); }
QString TFereastraUsa::DenumireCercevea() { return PeRanduri(CreazaLista_DenumireCercevea()); }
QString TFereastraUsa::DenumirePrag() { return PeRanduri(CreazaLista_DenumirePrag()); }
QString TFereastraUsa::DenumireBandou() { return PeRanduri(CreazaLista_DenumireBandou()); }
QString TFereastraUsa::DenumireStulp() { return PeRanduri(CreazaLista_DenumireStulp()); }
QString TFereastraUsa::DenumireLacrimar() { return PeRanduri(CreazaLista_DenumireLacrimar()); }
QString TFereastraUsa::DenumireSpros() { return PeRanduri(CreazaLista_DenumireSpros()); }
QString TFereastraUsa::DenumireManer() { return PeRanduri(CreazaLista_DenumireManer()); }
QString TFereastraUsa::ListaDenTermopan() { return PeRanduri(CreazaLista_ListaDenTermopan()); }
QString TFereastraUsa::ArticoleFeronerieAfisatePeOferta() {
    return PeRanduri(CreazaLista_ArticoleFeronerieAfisatePeOferta());
}
// These two take the list's text as it is, without passing it through TextListaFaraRandNou as the
// names above do.
QString TFereastraUsa::DenBaghetaDinConsum() { return CreazaLista_DenBaghetaDinConsum().Text(); }
QString TFereastraUsa::DenPrSupBaghetaDinConsum() { return CreazaLista_DenPrSupBaghetaDinConsum().Text(); }

// The comma joiner is passed in as a function, so TextOteluri can make one text of codes and one
// of names.
TCodDen TFereastraUsa::CodDenOtelToc() { return TextOteluri(CreazaLista_CodDenOtelToc(), CuVirgule); }
TCodDen TFereastraUsa::CodDenOtelCercevea() { return TextOteluri(CreazaLista_CodDenOtelCercevea(), CuVirgule); }
TCodDen TFereastraUsa::CodDenOtelBandou() { return TextOteluri(CreazaLista_CodDenOtelBandou(), CuVirgule); }

QString TFereastraUsa::DenumireTocCuPozitii() { return TextDenumiriToc(*FNVEng, CreazaLista_DenumireToc()); }
// The left profile stands for the whole frame; a colour that differs on another side does not
// show. Without a frame the text is empty.
QString TFereastraUsa::CodCulAplIntToc() { return Toc() ? Toc()->PProfilSt()->CulAplInt.CodCuloare : QString(); }
QString TFereastraUsa::CodCulAplExtToc() { return Toc() ? Toc()->PProfilSt()->CulAplExt.CodCuloare : QString(); }

// ---- Sashes ----

QString TFereastraUsa::CoteManerFalt() {
    return CoteManer(*this, [](TRama&, double inFalt) {
        // Rounded before the test, so a height that rounds to 0 is left out rather than shown as
        // "0".
        const int cota = RotunjesteLaIntreg(inFalt);
        return cota > 0 ? std::optional(cota) : std::nullopt;
    });
}

QString TFereastraUsa::CoteManerDeJos() {
    return CoteManer(*this, [this](TRama& cercevea, double inFalt) -> std::optional<int> {
        if (inFalt <= 0) return {};
        // Y is measured from the top, so it is subtracted from the window's height: with a height
        // of 2100 and the handle at Y = 1100 the result is 1000.
        return RotunjesteLaIntreg(Height() - cercevea.PunctManer(inFalt).Y);
    });
}

// For two sashes with the texts A and B on the profile and a glazed ochi beside them, index 0
// gives "A,B,Fix" and another index only the sashes' texts for that index. An index beyond the end
// of FFeronerie makes at() throw.
QString TFereastraUsa::OpeningList(int IDUnicProfil, int IndexTFeronerie) const {
    const bool esteAlTocului = AreProfilul(FFormaNereg, IDUnicProfil);
    // An ochi lies on the profile if its own shape has it, or if the profile belongs to the
    // outline and the ochi is directly in the frame. The sash loop also accepts a profile found on
    // the sash's own ring.
    const auto staPeProfil = [&](TOchi* ochi) {
        return (esteAlTocului && ochi->EOchiInToc()) || AreProfilul(ochi->FFormaNereg.get(), IDUnicProfil);
    };
    QString text;
    for (TOchi* ochi : OchiuriCuCcvSort())
        if (staPeProfil(ochi) || AreProfilul(ochi->FRama->FN(), IDUnicProfil))
            Continua(text, u","_s, ochi->FFeronerie.at(size_t(IndexTFeronerie)));
    // Primul only tells whether there is such an ochi, so "Fix" is added once however many there
    // are, and only for index 0.
    if (IndexTFeronerie == 0 && Primul(FOchiuri, [&](TOchi* ochi) { return EOchiCuGeam(ochi) && staPeProfil(ochi); }))
        Continua(text, u","_s, u"Fix"_s);
    return text;
}

QString TFereastraUsa::Fero_Desc(bool Traduse) const {
    QString text;
    // The code is compared before translation, so "CF" is left out in any language.
    for (TOchi* ochi : OchiuriCuCcvSort())
        if (const QString cod = ochi->OpeningType(); cod != u"CF"_s)
            Continua(text, u", "_s, Traduse ? FFunctiiNV->CodDeschidereTradus(cod) : cod);
    return text;
}

QString TFereastraUsa::OptionaleFerEfectiveFereastra() const {
    QStringList optionale;
    for (TOchi* ochi : OchiuriCuCcvSort())
        for (const QString& optional : ImparteTextInListaCurata(ochi->OptionaleFerEfective()))
            if (!ContineTextCaseIns(optionale, optional)) optionale += optional;
    return UnesteCuCRLF(optionale);
}

// ---- Remarks, options and messages ----

QString TFereastraUsa::DenumireInMesaje() const { return FFunctiiNV->FormateazaDenumire(*this, false, false, true); }
QString TFereastraUsa::ObservatiiCompleteDirect() const { return ObservatiiCuCoduri(*this); }
QString TFereastraUsa::OptiuniSelComplet() const { return CuOptiunileComenzii(*this, FOptiuniSel.Text()); }

QString TFereastraUsa::ObsOchiuri(int IDUnicProfil) const {
    // Remarks are not made distinct. For one ochi with the remark X and the profile on three
    // sides, the result is "X" without an outline and "X, X, X" with one.
    QStringList observatii;
    for (TOchi* ochi : FOchiuri) {
        if (ochi->FObsOchi.isEmpty()) continue;
        for (const TProfil* profil : ochi->ProfileLaturi()) {
            if (!profil->AreIDUnicProfilOricare(IDUnicProfil)) continue;
            observatii += ochi->FObsOchi;
            if (!FFormaNereg) break; // a shape counts once for each of its sides
        }
    }
    return observatii.join(u", "_s);
}

// Empties only the four strength lists; FMsgErr and FReportsMsg keep their messages.
void TFereastraUsa::Msg_Rezistenta_Clear() {
    for (TStringList* lista :
         {&FMsgErr_Rezistenta, &FMsgBlockReports_Rezistenta, &FMsgBlockSave_Rezistenta, &FReportsMsg_Rezistenta})
        lista->Clear();
}

// The trimmed result must become a text of its own within this expression, because the text it was
// cut from is a temporary that ends with it.
QString TFereastraUsa::MsgErrComplet() const { return TrimText(FMsgErr.Text()).toString(); }
QString TFereastraUsa::MsgErrRezistentaComplet() const { return TrimText(FMsgErr_Rezistenta.Text()).toString(); }

QString TFereastraUsa::ReportsMsgComplet() const {
    QString text;
    // The general notes come before the strength notes, and an empty group adds no row.
    for (const TStringList* lista : {&FReportsMsg, &FReportsMsg_Rezistenta})
        if (const QString note = TrimText(lista->Text()).toString(); !note.isEmpty()) text += note + u"\r\n"_s;
    // Added without a test for empty text, so an ochi without messages can leave a blank row
    // between two others. The final trim removes such rows only at the two ends.
    for (const TOchi* ochi : FOchiuri) text += ochi->FMsgReports_IntroducereSetFeronerie.Text() + u"\r\n"_s;
    return TrimText(text).toString();
}
