// Loads the drawings of a cut profile. Where an element lies on its profile is told by placement functions, such as
// "DXF(XY,12.5,-3)": letters that mirror it, then a move. One without arguments stands for the catalogue's function for the
// two codes.
#include "design/editing/sections/ElementeSectiune.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/drawing/NVDXF.h"
#include "KSComponents/text/TexteFunctii.h"
#include "containers/BazaDateCDS.h"
#include "containers/FolderCache.h"
#include "design/definitions/parts/ProfilSupLatura.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FiltreCatalog.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/model/accessories/ProfileSupLatura.h"
#include "design/model/opening/Ochi.h"
#include "design/model/panel/ProfilLegatura.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/window/FereastraUsa.h"
#include "design/model/window/Parcurgere.h"
#include "design/orders/ComandaCFU.h"
#include "platform/base/Formate.h"

#include <QBuffer>
#include <algorithm>

namespace {

constexpr double LacrimarPesteBuza = 13; // mm: where a drip profile sits unless the catalogue places it
// The cutting table numbers these columns from 0, so they run from CodO0 to CodO9.
constexpr int NrElementeSecundare = 10;
const QString CodP = u"CodP"_s;

// The arguments "XY", "12.5" and "-3" become the commands "X", "Y" and "T12.5,-3". Any other
// number of arguments than three gives an empty list, which the callers take as not placed.
QStringList TransformariDinArgumente(const QStringList& argumente) {
    if (argumente.size() != 3) return {};
    QStringList transformari;
    for (const QChar litera : argumente[0]) transformari << QString(litera);
    return transformari << u'T' + argumente[1] + u',' + argumente[2];
}

bool ContinePunctul(const TLatura& latura, TKSPointD punct) {
    constexpr double Toleranta = 0.001;
    // This tests only the whole circle or the endless line; the box below cuts it down to the side
    // itself.
    const bool peLinie = latura.AreBolta()
                             ? std::abs(DistantaPuncte(punct, latura.PCentruCerc()) - latura.RazaCerc()) <= Toleranta
                             : DistantaPunctEcuatie(punct, EcuatieDreapta(latura.P1(), latura.P2())) <= Toleranta;
    const TLimite cutie = latura.Margini(cp0);
    // The box needs the tolerance as well: a vertical side at X = 100 has XMin equal to XMax, and
    // a point at 100.0005 must still count.
    return peLinie && ValoareIntreCapete(punct.X, cutie.XMin, cutie.XMax, Toleranta) &&
           ValoareIntreCapete(punct.Y, cutie.YMin, cutie.YMax, Toleranta);
}

// Collects the sides of glazed openings that lie on that profile at that point: one, or the two beside a bar.
void CautaOchiuriCuGeam(TOchi& ochi, int idProfil, TKSPointD punct, std::vector<const TLatura*>& gasite) {
    // Two is the most that can lie beside one profile, so the rest of the recursion returns at
    // once.
    if (gasite.size() == 2) return;
    // An opening that holds a ring is searched through the opening of that ring, not through its
    // own children.
    if (ochi.FRama) return CautaOchiuriCuGeam(*ochi.FRama->FOchi, idProfil, punct, gasite);
    for (const auto& copil : ochi.FOchiuri) CautaOchiuriCuGeam(*copil, idProfil, punct, gasite);
    // Only an undivided, glazed opening gives a side, and at most one, since the loop stops at the
    // first match.
    if (ochi.EOchiImpartit() || !ochi.EOchiCuGeamDimPeste0mm()) return;
    for (const TLatura* latura : Laturile(ochi.FFormaNereg.get()))
        if (latura->FProfil.IDUnicProfil == idProfil && ContinePunctul(*latura, punct)) return gasite.push_back(latura);
}

// Only the sides of an outline have a list; the sides of openings that lie on them have none.
TArrayOfTProfilSupLatura ProfileSup(const TLatura& latura) {
    return latura.FProfileSupLatura ? latura.FProfileSupLatura->ListaProfile() : TArrayOfTProfilSupLatura();
}

bool EsteProfilSup(const TLatura& latura, int id) {
    return std::ranges::any_of(ProfileSup(latura),
                               [&](const auto* adaus) { return adaus->FProfil.IDUnicProfil == id; });
}

bool ApartineLaturii(const TLatura& latura, int codUnicElement) {
    // A row belongs to the side through the code of its window or through that of an additional
    // profile on the side.
    if (latura.FParinteFereastraUsa && latura.FParinteFereastraUsa->CodUnicElement() == codUnicElement) return true;
    return std::ranges::any_of(ProfileSup(latura),
                               [&](const auto* adaus) { return adaus->FProfil.CodUnicElement == codUnicElement; });
}

// Returns the height of the additional profiles up to that one; nothing when it is hidden.
std::optional<double> DecalajProfileSup(const TLatura& latura, int id, bool inclusiv) {
    // With two visible profiles of 20 and 30 mm, the second gets 20, or 50 when its own height is
    // included. An id that is not in the list gets the sum of them all.
    double decalaj = 0;
    for (const TProfilSupLatura* adaus : ProfileSup(latura)) {
        const bool cautat = adaus->FProfil.IDUnicProfil == id;
        // Hidden profiles take up no height, and a list that faces inwards adds none at all. The
        // list cannot be null here, as the loop would then have no items.
        if (adaus->Vizibil() && !latura.FProfileSupLatura->FSpreInterior && (inclusiv || !cautat))
            decalaj += adaus->FProfil.C_Total;
        if (cautat) return adaus->Vizibil() ? std::optional(decalaj) : std::nullopt;
    }
    return decalaj;
}

TTipProfilSimplu FelulRandului(const TDataSet& rand) {
    return TTipProfilSimplu(ValoareCampInt(rand, u"TipProfilSimplu"_s));
}

// Walks through the cutting table skip these rows, because AdaugaBaghete places beads by the
// opening they belong to.
bool EsteBagheta(const TDataSet& rand) {
    return FelulRandului(rand) == TTipProfilSimplu::Bagheta || FelulRandului(rand) == TTipProfilSimplu::SupBagheta;
}

} // namespace

TDirectieInSectiune PozitieLaturaInSectiune(const TLatura& latura, TKSPointD punct, bool sectiuneVerticala) {
    TKSPointD mers{latura.P2().X - latura.P1().X, latura.P2().Y - latura.P1().Y};
    if (latura.AreBolta()) { // along the tangent, which runs with the chord in the middle of the arch
        const TKSPointD centru = latura.PCentruCerc(), mijloc = latura.PMijlocPeBolta();
        // The sign says which way round the centre the side runs. With the centre at (0,0), the
        // top at (0,-10) and a chord running right, it is 1, and at (-6,-8) the tangent is (8,-6):
        // to the right in a vertical section, upwards in a horizontal one, since Y grows
        // downwards.
        const double sens = (mijloc.X - centru.X) * mers.Y - (mijloc.Y - centru.Y) * mers.X > 0 ? 1 : -1;
        mers = {-sens * (punct.Y - centru.Y), sens * (punct.X - centru.X)};
    }
    // A component of exactly 0 counts as left here and as up below.
    if (sectiuneVerticala) return mers.X > 0 ? dsSpreDreapta : dsSpreStanga;
    return mers.Y > 0 ? dsInJos : dsInSus;
}

// Translatie(12.5, -3) gives "T12.5,-3", with at most six decimals.
QString Translatie(double dx, double dy) {
    return u'T' + FormatFloat(u"0.######"_s, dx) + u',' + FormatFloat(u"0.######"_s, dy);
}

TElementeSectiune::TElementeSectiune(TNVEngine& engine, TComandaCFU* comanda, bool sectiuneVerticala)
    : FNVEng(engine), FTab(engine.TabConsDeb()), FCds(comanda ? comanda->FcdsDimDebGen.get() : nullptr),
      FSectiuneVert(sectiuneVerticala) {
    // Placements are looked up in this table; while it is not active, FunctieDXFDinCatalog finds
    // nothing and the default places apply.
    if (FTab) FTab->RedeschideTabele(false, {tabFunctiiDXF});
}

void TElementeSectiune::SeteazaSeria(const QString& serie) {
    // The series is kept because the file names of the drawings are built from it.
    // AdaugaProfilLegatura sets it by itself; the other two groups use what the caller set last.
    FSerie = serie;
    if (FTab) FTab->SeteazaSerie(serie);
}

void TElementeSectiune::FiltreazaPozitia(int pozitie) {
    // AdaugaLatura relies on this filter. The other two groups replace it with their own, so it
    // must be set again before further sides of a window are loaded.
    if (FCds) Filtreaza(*FCds, u"PozFerUsa="_s + QString::number(pozitie));
}

// ---- Groups ----

template <class TIncarca>
void TElementeSectiune::AdaugaGrupul(TNVDXF& tinta, const QStringList& transformari, TIncarca incarca) {
    // All loading goes into this one shared drawing, so a group must not be started inside
    // another.
    FDXFTemp.Clear();
    try {
        incarca();
    } catch (...) {
        tinta.CutPasteEntities(FDXFTemp, transformari);
        throw;
    }
    tinta.CutPasteEntities(FDXFTemp, transformari);
}

void TElementeSectiune::AdaugaLatura(const TLatura& latura, TKSPointD punct, TNVDXF& tinta,
                                     const QStringList& transformari) {
    AdaugaGrupul(tinta, transformari, [&] { IncarcaLatura(latura, punct); });
}

void TElementeSectiune::AdaugaProfilLegatura(const TProfilLegatura& legatura, TNVDXF& tinta,
                                             const QStringList& transformari) {
    const TProfil& profil = legatura.Profil();
    SeteazaSeria(profil.Serie);
    AdaugaGrupul(tinta, transformari, [&] {
        // The profile goes in without transforms, and everything attached to it is placed relative
        // to that.
        IncarcaDXFProfil(profil.Cod, profil.Varianta, {});
        AdaugaElementeProfilLegatura(profil);
    });
}

void TElementeSectiune::AdaugaProfileSupPanou(const TLatura& latura, TNVDXF& tinta, const QStringList& transformari) {
    QStringList conditii;
    // Codes below 1 are left out. Codes 7 and 9 give "(PrimulCodUnicElement=7) or
    // (PrimulCodUnicElement=9)".
    for (const TProfilSupLatura* adaus : ProfileSup(latura))
        if (const int cod = adaus->FProfil.CodUnicElement; cod >= 1)
            conditii << u"(PrimulCodUnicElement=%1)"_s.arg(cod);
    if (conditii.isEmpty() || !FCds) return;
    Filtreaza(*FCds, conditii.join(u" or "_s));
    // The side's own profile is not loaded here, only what the table attaches to it.
    AdaugaGrupul(tinta, transformari, [&] { AdaugaElementeLatura(latura); });
}

void TElementeSectiune::IncarcaDXFProfil(const QString& cod, const QString& varianta, const QStringList& transformari) {
    if (!FTab || !FTab->cdsProfile.Active()) return;
    TDataSet& profile = FTab->cdsProfile;
    // The exact variant is preferred, but any row with the code will do. Steels are loaded with an
    // empty variant and often depend on this second search. A code without a row, or a row without
    // a file, draws nothing and raises no error.
    if (!profile.Locate(u"Cod_Mag;Varianta"_s, {cod, varianta}) && !profile.Locate(u"Cod_Mag"_s, cod)) return;
    const QString fisier =
        u"Images\\"_s + FNVEng.FunctiiNV()->DXFFileName(cod, FSerie, CitesteCampText(profile, u"DXF"_s));
    if (!FTab->FCache->FileExistsInSubPath(fisier)) return;

    QBuffer continut;
    // QBuffer ignores setData once it is open, so the data goes in first.
    continut.setData(FTab->FCache->OpenFile(fisier));
    continut.open(QIODevice::ReadOnly);
    FDXFTemp.AddFromStream(continut, transformari, fisier);
}

void TElementeSectiune::IncarcaLatura(const TLatura& latura, TKSPointD punct) {
    IncarcaDXFProfil(latura.FProfil.Cod, latura.FProfil.Varianta, {});
    // The profile itself is drawn even without an order; beads and attached elements need its
    // cutting table.
    if (!FCds) return;
    const TTipProfilSimplu fel = FNVEng.FunctiiNV()->TipProfilSimplu(latura.FProfil.TipProfil);
    TOchi* ochi = latura.FParinteOchi;
    // The search for a bar starts one opening higher, so that it reaches the glazing on both of
    // its faces.
    if (ochi && fel == TTipProfilSimplu::Bandou) ochi = ochi->FParinteOchi;
    if (ochi && fel != TTipProfilSimplu::Stulp) AdaugaBaghete(latura, punct, *ochi);
    AdaugaElementeLatura(latura);
}

// ---- Glazing beads ----

void TElementeSectiune::AdaugaBaghete(const TLatura& latura, TKSPointD punct, TOchi& ochi) {
    std::vector<const TLatura*> aleGeamurilor;
    CautaOchiuriCuGeam(ochi, latura.FProfil.IDUnicProfil, punct, aleGeamurilor);
    // The direction comes from the side of the glazed opening, not from the profile's own side, so
    // that the two faces of a bar can be told apart.
    for (const TLatura* aGeamului : aleGeamurilor)
        AdaugaBagheta(latura, *aGeamului->FParinteOchi, PozitieLaturaInSectiune(*aGeamului, punct, FSectiuneVert));
}

void TElementeSectiune::AdaugaBagheta(const TLatura& latura, TOchi& ochi, TDirectieInSectiune directie) {
    const TFunctiiNV& functii = *FNVEng.FunctiiNV();
    const TProfil& profil = latura.FProfil;
    // This place applies when the catalogue has no function for the bead. With C_Int 45 and
    // C_Latime 70 it is "T70,45" for profiles that RO_ProfilCcvExterior accepts and "T0,45" for
    // the others.
    const QStringList implicit = {
        Translatie(functii.RO_ProfilCcvExterior(profil.TipProfil) ? profil.C_Latime : 0, profil.C_Int)};
    // A bar is never mirrored as a whole, so the bead on its other face is.
    const bool oglindita = (directie == dsSpreDreapta || directie == dsInJos) &&
                           functii.TipProfilSimplu(profil.TipProfil) == TTipProfilSimplu::Bandou;

    const auto incarca = [&](TTipProfilSimplu fel, double inaltare) {
        // A bead is found by its base profile, its kind and the number of the pane, so each
        // opening beside a bar gets its own. On success the table stays on that row, and the
        // caller reads from it.
        if (!FCds->Locate(u"IDUnicProfilBaza;TipProfilSimplu;NrTermopanBagheta"_s,
                          {profil.IDUnicProfil, int(fel), ochi.NrUmplutura()}))
            return false;
        const QString cod = ValoareCampText(*FCds, CodP);
        QStringList transformari = TransformariDinCatalog(profil.Cod, cod).value_or(implicit);
        if (inaltare > 0) transformari << Translatie(0, inaltare);
        // Mirroring comes last so that it also takes along the offset and the lift.
        if (oglindita) transformari << u"Y"_s;
        IncarcaDXFProfil(cod, ValoareCampText(*FCds, u"VariantaP"_s), transformari);
        return true;
    };
    // The support goes first because the bead sits on it: a support with a C_TotalP of 5 lifts the
    // bead by "T0,5", and without a support the lift is 0.
    const double suport = incarca(TTipProfilSimplu::SupBagheta, 0) ? CitesteCampFloat(*FCds, u"C_TotalP"_s, 0) : 0;
    incarca(TTipProfilSimplu::Bagheta, suport);
}

// ---- The rows of the cutting table ----

void TElementeSectiune::AdaugaElementeLatura(const TLatura& latura) {
    // The fields are fetched once and follow the table from row to row.
    const TField &element = FCds->FieldByName(u"PrimulCodUnicElement"_s), &id = FCds->FieldByName(u"IDUnicProfil"_s),
                 &idBaza = FCds->FieldByName(u"IDUnicProfilBaza"_s);
    const int alLaturii = latura.FProfil.IDUnicProfil;
    for (FCds->First(); !FCds->Eof(); FCds->Next()) {
        // The filter may let through a whole window, so rows of elements that are not on this side
        // are passed over.
        if (!ApartineLaturii(latura, element.AsInteger())) continue;
        const bool peProfilSup = EsteProfilSup(latura, idBaza.AsInteger());
        // This is the row of the profile itself, whose drawing is not a matter for this loop, so
        // only its steels are added.
        if (id.AsInteger() == alLaturii)
            AdaugaElementeSecundare({});
        else if ((idBaza.AsInteger() == alLaturii || peProfilSup) && !EsteBagheta(*FCds))
            AdaugaElementul(TransformariElement(latura, peProfilSup));
    }
}

void TElementeSectiune::AdaugaElementeProfilLegatura(const TProfil& profil) {
    // A profile without a positive code cannot be matched to rows of the table.
    if (profil.CodUnicElement <= 0 || !FCds) return;
    Filtreaza(*FCds, u"PrimulCodUnicElement="_s + QString::number(profil.CodUnicElement));
    const TField &id = FCds->FieldByName(u"IDUnicProfil"_s), &idBaza = FCds->FieldByName(u"IDUnicProfilBaza"_s);
    for (FCds->First(); !FCds->Eof(); FCds->Next()) {
        if (id.AsInteger() == profil.IDUnicProfil)
            AdaugaElementeSecundare({});
        else if (idBaza.AsInteger() == profil.IDUnicProfil && !EsteBagheta(*FCds))
            AdaugaElementul(TransformariDinRand(profil.Cod));
    }
}

// Adds the current row. An element that nothing places is not drawn.
void TElementeSectiune::AdaugaElementul(const QStringList& transformari) {
    if (!transformari.isEmpty())
        IncarcaDXFProfil(ValoareCampText(*FCds, CodP), ValoareCampText(*FCds, u"VariantaP"_s), transformari);
    AdaugaElementeSecundare(transformari);
}

// Adds the steels of the current row, which lie on its element.
void TElementeSectiune::AdaugaElementeSecundare(const QStringList& transformari) {
    for (int i = 0; i < NrElementeSecundare; ++i) {
        const QString cod = CitesteCampText(*FCds, u"CodO%1"_s.arg(i));
        // The columns are filled from the front: the first empty code ends the list, even if a
        // later one is filled.
        if (cod.isEmpty()) return;
        const QStringList proprii = TransformariDinFunctii(CitesteCampText(*FCds, u"FunctiiDXFO%1"_s.arg(i)),
                                                           ValoareCampText(*FCds, CodP), cod);
        // The steel is first placed on its element and then follows the element's own transforms,
        // so this order must stay. A steel without a placement of its own is not drawn.
        if (!proprii.isEmpty()) IncarcaDXFProfil(cod, {}, proprii + transformari);
    }
}

QStringList TElementeSectiune::TransformariElement(const TLatura& latura, bool peProfilSup) {
    const TProfil& profil = latura.FProfil;
    // The row lies on an additional profile, so its base id names that profile. For the additional
    // profile itself, below, it is the row's own id.
    if (peProfilSup) return TransformariProfilSup(latura, ValoareCampInt(*FCds, u"IDUnicProfilBaza"_s));
    switch (FelulRandului(*FCds)) {
    case TTipProfilSimplu::AdausToc: return TransformariProfilSup(latura, ValoareCampInt(*FCds, u"IDUnicProfil"_s));
    case TTipProfilSimplu::Lacrimar:
        // With a C_Latime of 70 and a C_Buza of 20 the default is "T-70,33".
        return TransformariDinCatalog(profil.Cod, ValoareCampText(*FCds, CodP))
            .value_or(QStringList{Translatie(-profil.C_Latime, profil.C_Buza + LacrimarPesteBuza)});
    default: return TransformariDinRand(profil.Cod);
    }
}

// Places the current row, an additional profile or what lies on one, outside the additional profiles before it.
QStringList TElementeSectiune::TransformariProfilSup(const TLatura& latura, int idProfilSup) {
    const auto dinCatalog = TransformariDinCatalog(latura.FProfil.Cod, ValoareCampText(*FCds, CodP));
    // Without a catalogue function the profile's own height is added as well. For the second of
    // two profiles of 20 and 30 mm the final move is "T0,-50" without a function and "T0,-20" with
    // one.
    const auto decalaj = DecalajProfileSup(latura, idProfilSup, !dinCatalog);
    // An empty list keeps a hidden profile from being drawn.
    if (!decalaj) return {};
    // The row's own functions come first, then the catalogue's, then the move outwards, which is
    // towards negative Y.
    return TransformariDinRand(latura.FProfil.Cod) << dinCatalog.value_or(QStringList()) << Translatie(0, -*decalaj);
}

// ---- Placement functions ----

QString TElementeSectiune::FunctieDXFDinCatalog(const QString& codBaza, const QString& cod) {
    const bool gasita = FTab && FTab->cdsFunctiiDXF.Active() &&
                        FTab->cdsFunctiiDXF.Locate(u"CodProfilBaza;CodProfil"_s, {codBaza, cod});
    // Both codes must match; otherwise the text is empty, and its parsed name fails the length
    // test in TransformariDinCatalog.
    return gasita ? ValoareCampText(FTab->cdsFunctiiDXF, u"FunctieDXF"_s) : QString();
}

// Returns nothing unless the catalogue has a function for the two codes with a name of three letters, as "DXF" is.
std::optional<QStringList> TElementeSectiune::TransformariDinCatalog(const QString& codBaza, const QString& cod) {
    const TApelFunctie functie = ParseazaApelFunctie(FunctieDXFDinCatalog(codBaza, cod));
    // No value lets the caller use its default. A function with the wrong number of arguments does
    // give a value, an empty list, and so the default is not used.
    if (functie.Nume.size() != 3) return {};
    return TransformariDinArgumente(functie.Param);
}

// The references are separated by "|".
QStringList TElementeSectiune::TransformariDinFunctii(const QString& referinte, const QString& codBaza,
                                                      const QString& cod) {
    QStringList transformari;
    // The commands of all references are joined in order: "DXF(X,0,5)|DXF(Y,10,0)" gives "X",
    // "T0,5", "Y", "T10,0". An empty text gives an empty list without asking the catalogue.
    for (const QString& referinta : referinte.split(u'|', Qt::SkipEmptyParts)) {
        QStringList argumente = ParseazaApelFunctie(referinta).Param;
        // A call without arguments may be parsed as no argument or as a single empty one; both
        // lead to the catalogue.
        if (argumente.isEmpty() || argumente == QStringList{QString()})
            argumente = ParseazaApelFunctie(FunctieDXFDinCatalog(codBaza, cod)).Param;
        transformari << TransformariDinArgumente(argumente);
    }
    return transformari;
}

QStringList TElementeSectiune::TransformariDinRand(const QString& codBaza) {
    return TransformariDinFunctii(ValoareCampText(*FCds, u"FunctiiDXF"_s), codBaza, ValoareCampText(*FCds, CodP));
}
