// Shapes in an order document, with their sides, bars and additional profiles; and the glazing bars of openings.
// A shape names its sides by their place in its ring, from 0; -1 is none.
#include "design/definitions/engine/Variabile_NV.h"
#include "design/definitions/parts/ProfilSupLatura.h"
#include "design/model/accessories/ProfileSupLatura.h"
#include "design/model/opening/Ochi.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/shape/Sprosuri.h"
#include "design/orders/files/ArboreCitit.h"
#include "design/orders/files/CitireComanda.h"
#include "design/orders/files/XmlPozitii.h"

namespace {

// ---- Additional profiles of a side; their items are numbered from 1 ----

void CampuriProfilSup(auto& nod, auto& profil) {
    // Works in both directions: the writer passes a const profile, the reader one under
    // construction. A name changed here changes for both. Vizibil, LivrarePeFer and the flags that
    // decide the type are left to the callers, because they are not handled alike on the two
    // sides.
    nod.Camp(u"SubPozitie"_s, profil.FSubPozitie);
    nod.Camp(u"SubPozitie2"_s, profil.FSubPozitie2);
    nod.Camp(u"SuprSt"_s, profil.FSuprSt);
    nod.Camp(u"SuprDr"_s, profil.FSuprDr);
    nod.Camp(u"SuduraSt"_s, profil.FSuduraSt);
    nod.Camp(u"SuduraDr"_s, profil.FSuduraDr);
    // The last argument stands in for an attribute that is missing on reading; here it is -1
    // rather than 0.
    nod.Camp(u"IndexFerPtLivrare"_s, profil.FIndexFerPtLivrare, -1);
    nod.Camp(u"Materiale_Pret_Elm"_s, profil.FMateriale_Pret_Elm);
    nod.Camp(u"Materiale_GreutateKg_Elm"_s, profil.FMateriale_GreutateKg_Elm);
}

// Both directions build the name here, so the first profile is FProfile1, not FProfile0 as the
// numbering of the sides would suggest.
QString NumeProfilSup(int nr) { return u"FProfile"_s + QString::number(nr); }

// The count goes in beside the items because the reader takes its number of steps from it and then
// asks for each item by name.
void ProfileSupLaturaWrite(const TProfileSupLatura& lista, TScriereXml element) {
    CAMP(element, lista, FSpreInterior);
    element.Camp(u"Count"_s, lista.Count());
    for (int nr = 1; nr <= lista.Count(); ++nr) {
        const TProfilSupLatura& profil = *lista.GetProfile(nr);
        TScriereXml nod = element.Copil(NumeProfilSup(nr));
        ProfilWrite(profil.FProfil, nod.Copil(u"FProfil"_s));
        // These five are written apart from the shared fields: the first two come from methods,
        // and the reader needs the last three before it can construct the profile.
        nod.Camp(u"Vizibil"_s, profil.Vizibil());
        nod.Camp(u"LivrarePeFer"_s, profil.LivrarePeFer());
        nod.Camp(u"EsteBuzaToc"_s, profil.FEsteBuzaToc);
        nod.Camp(u"EsteAcc"_s, profil.FEsteAcc);
        nod.Camp(u"FaraDesen"_s, profil.FFaraDesen);
        CampuriProfilSup(nod, profil);
    }
}

// Turns the two stored flags back into one type. EsteBuzaToc is tested first and so wins if both
// are set; with neither set the type is Profil.
TTipProfilSupLatura TipProfilSup(const TCitireXml& nod) {
    if (nod.Logic(u"EsteBuzaToc"_s)) return TTipProfilSupLatura::BuzaToc;
    return nod.Logic(u"EsteAcc"_s) ? TTipProfilSupLatura::Acc : TTipProfilSupLatura::Profil;
}

void ProfileSupLaturaRead(TLatura& latura, int nrLatura, TObjComanda& pozitie, const TCitireXml& element,
                          FileReadContext& context) {
    // The writer leaves the element out for a side without a list, so a missing one keeps
    // FProfileSupLatura as it was.
    if (!element) return;
    latura.FProfileSupLatura =
        std::make_unique<TProfileSupLatura>(&latura, element.Logic(u"FSpreInterior"_s), &pozitie);
    for (int nr = 1, numar = element.NumarCopii(u"Count"_s); nr <= numar; ++nr) {
        const TCitireXml nod = element.Copil(NumeProfilSup(nr));
        // The type and FaraDesen are constructor arguments, so they are taken from the element
        // before the object exists; the other fields are filled in afterwards.
        auto profil = std::make_unique<TProfilSupLatura>(*context.FComanda.FVarNV, &pozitie, nrLatura,
                                                         TipProfilSup(nod), nod.Logic(u"FaraDesen"_s));
        ProfilRead(profil->FProfil, nod.Copil(u"FProfil"_s), context);
        // The writer stored the results of Vizibil() and LivrarePeFer(); here they go straight
        // into the fields.
        nod.Camp(u"Vizibil"_s, profil->FVizibil);
        nod.Camp(u"LivrarePeFer"_s, profil->FLivrarePeFer);
        CampuriProfilSup(nod, *profil);
        // Ownership passes to the list, so everything that is read into the profile has to come
        // before this line.
        latura.FProfileSupLatura->Add(std::move(profil), false);
    }
}

// ---- Sides ----

// The corrections of the glass line are those of the opening, which applies them anew.
void ProfilFaraCorectiiRead(TProfil& profil, const TCitireXml& nod, FileReadContext& context) {
    ProfilRead(profil, nod, context);
    // Must follow ProfilRead, which fills the profile: the stored C_Geam is dropped for the base
    // value. Sides and bars are read this way, while the four profiles of an opening keep what
    // ProfilRead gives them.
    profil.C_Geam = profil.C_GeamBaza;
}

// Writing passes a TLatura and reading a TDateLatura, so a field added here must exist in both.
// FDirBolta stays out because its value goes through DirectieBolta.
void CampuriLatura(auto& nod, auto& latura) {
    CAMP(nod, latura, FX);
    CAMP(nod, latura, FY);
    CAMP(nod, latura, FHBolta);
    CAMP(nod, latura, FswPrag);
    CAMP(nod, latura, FUnghi);
}

// Kept apart from CampuriLatura because the reader can fill these only in the finished side, after
// Adauga has returned it.
void CampuriCodBare(auto& nod, auto& latura) {
    CAMP(nod, latura, FCodBare.NrFisierCNC);
    CAMP(nod, latura, FCodBare.NrUnicProfil);
}

// Only a straight first side goes without an arch direction.
int DirectieBolta(int directie, double hBolta, int nrLatura) {
    // The whole condition stands before the question mark. Direction 0 stays 0 for side 0 with
    // height 0, but becomes 1 for side 2, or for side 0 with height 150. Any other direction
    // passes unchanged, so applying this on writing and again on reading gives the same result.
    return directie == 0 && (nrLatura > 0 || hBolta > 0) ? 1 : directie;
}

QString NumeLatura(int nr) { return u"FLatura_"_s + QString::number(nr); }

void LaturiWrite(const TFormaNereg& forma, TScriereXml lista) {
    lista.Camp(u"NrLaturi"_s, forma.NrLaturi());
    int nr = 0;
    for (const TLatura* latura : forma) {
        TScriereXml nod = lista.Copil(NumeLatura(nr));
        CampuriLatura(nod, *latura);
        // The increment sits in the last use of nr within the loop; a later line of the body would
        // already see the number of the next side.
        nod.Camp(u"FDirBolta"_s, DirectieBolta(latura->FDirBolta, latura->FHBolta, nr++));
        CampuriCodBare(nod, *latura);
        ProfilWrite(latura->FProfil, nod.Copil(u"FProfil"_s));
        // The element exists only for a side that has a list, which is why LaturaRead asks for it
        // as optional.
        if (latura->FProfileSupLatura)
            ProfileSupLaturaWrite(*latura->FProfileSupLatura, nod.Copil(u"FProfileSupLatura"_s));
    }
}

// Reads in two stages: geometry and main profile are gathered in a record from which the shape
// makes the side, then the bar codes and additional profiles go into that side.
void LaturaRead(TFormaCitita& forma, int nr, TObjComanda& pozitie, const TCitireXml& nod, FileReadContext& context) {
    TFormaCitita::TDateLatura date;
    CampuriLatura(nod, date);
    // FHBolta must have been read by now, since a height above 0 turns direction 0 into 1 even on
    // the first side.
    date.FDirBolta = DirectieBolta(nod.Intreg(u"FDirBolta"_s), date.FHBolta, nr);
    ProfilFaraCorectiiRead(date.FProfil, nod.Copil(u"FProfil"_s), context);
    // The record is moved from here on; what follows has to use the returned side.
    TLatura& latura = forma.Adauga(std::move(date));
    CampuriCodBare(nod, latura);
    ProfileSupLaturaRead(latura, nr, pozitie, nod.CopilOptional(u"FProfileSupLatura"_s), context);
}

// ---- Bars ----

const std::pair<QString, TLatura * TImpartLat::*> LaturiBandou[] = {
    {u"LatInt1"_s, &TImpartLat::LatInt1},     {u"LatInt2"_s, &TImpartLat::LatInt2},
    {u"LatInt1St"_s, &TImpartLat::LatInt1St}, {u"LatInt2St"_s, &TImpartLat::LatInt2St},
    {u"LatInt1Dr"_s, &TImpartLat::LatInt1Dr}, {u"LatInt2Dr"_s, &TImpartLat::LatInt2Dr},
};

// Holds only the plain values. The side pointers and the profile are handled by the two callers,
// as a pointer has to be stored as a number.
void CampuriBandou(auto& nod, auto& bandou) {
    CAMP(nod, bandou, Dim);
    CAMP(nod, bandou, X1);
    CAMP(nod, bandou, Y1);
    CAMP(nod, bandou, X2);
    CAMP(nod, bandou, Y2);
    CAMP(nod, bandou, X1st);
    CAMP(nod, bandou, Y1st);
    CAMP(nod, bandou, X2st);
    CAMP(nod, bandou, Y2st);
    CAMP(nod, bandou, X1dr);
    CAMP(nod, bandou, Y1dr);
    CAMP(nod, bandou, X2dr);
    CAMP(nod, bandou, Y2dr);
    nod.Camp(u"Unghi1"_s, bandou.Unghi1Impartire);
    nod.Camp(u"Unghi2"_s, bandou.Unghi2Impartire);
    CAMP(nod, bandou, HBolta);
    CAMP(nod, bandou, DirBolta);
    nod.Camp(u"DreaptaImp_a"_s, bandou.DreaptaImp.a);
    nod.Camp(u"DreaptaImp_b"_s, bandou.DreaptaImp.b);
    nod.Camp(u"DreaptaImp_c"_s, bandou.DreaptaImp.c);
    CAMP(nod, bandou, IDGrupa);
}

// Each item is named after the list, with an underscore, and its six side pointers are replaced by
// their places in the ring of forma. The shape passed must therefore be the one that owns those
// sides.
void DimImpartLatWrite(const TDimImpartLat& bandouri, const QString& nume, const TFormaNereg& forma,
                       TScriereXml& parinte) {
    parinte.Copil(nume).Lista(nume + u'_', bandouri, [&](const TImpartLat& bandou, TScriereXml nod) {
        CampuriBandou(nod, bandou);
        for (const auto& [atribut, latura] : LaturiBandou) nod.Camp(atribut, forma.NrLatura(bandou.*latura));
        ProfilWrite(bandou.Profil, nod.Copil(u"Profil"_s));
    });
}

TDimImpartLat DimImpartLatRead(const TCitireXml& lista, const TFormaCitita& forma, FileReadContext& context) {
    if (!lista) return {};
    // The prefix comes from the element's own name, so one reader serves both FDimImpartLat and
    // FDimImpartLatGrupa and matches the prefix that the writer built.
    return lista.Lista<TImpartLat>(lista.Nod()->Name() + u'_', [&](TImpartLat& bandou, const TCitireXml& nod) {
        CampuriBandou(nod, bandou);
        // Turns places back into pointers, which works only once the sides have been added to
        // forma.
        for (const auto& [atribut, latura] : LaturiBandou) bandou.*latura = forma.Latura(nod.Intreg(atribut));
        ProfilFaraCorectiiRead(bandou.Profil, nod.Copil(u"Profil"_s), context);
    });
}

// ---- Glazing bars ----

void CampuriSpros(auto& nod, auto& spros) {
    CAMP(nod, spros, CotaT);
    CAMP(nod, spros, Marg1);
    CAMP(nod, spros, Marg2);
    CAMP(nod, spros, Int1);
    CAMP(nod, spros, Int2);
    CAMP(nod, spros, Int1St);
    CAMP(nod, spros, Int1Dr);
    CAMP(nod, spros, Int2St);
    CAMP(nod, spros, Int2Dr);
    CAMP(nod, spros, Oriz);
}

} // namespace

// The flag is written even without a shape, so that the reader can tell from it alone whether to
// go on.
void FormaNeregWrite(const TFormaNereg* forma, TScriereXml nod) {
    nod.Camp(u"AreFormaNereg"_s, forma != nullptr);
    if (!forma) return;
    LaturiWrite(*forma, nod.Copil(u"Laturi"_s));
    // The attribute names do not match the members: this one holds FLaturaBalamaleOchiCuCcv, and
    // the one with Parinte holds FLaturaBalamaleCcv. The reader uses the same pairs, so they must
    // change together.
    nod.Camp(u"FLaturaBalamale_NrLatura"_s, forma->NrLatura(forma->FLaturaBalamaleOchiCuCcv));
    nod.Camp(u"FLaturaBalamaleParinte_NrLatura"_s, forma->NrLatura(forma->FLaturaBalamaleCcv));
    DimImpartLatWrite(forma->FDimImpartLat, u"FDimImpartLat"_s, *forma, nod);
    nod.Camp(u"LaturaImp_TipImpNereg"_s, forma->FTipImpNereg);
    nod.Camp(u"LaturaImp_NrLatura"_s, forma->NrLatura(forma->FLaturaImp));
    CAMP(nod, *forma, FImpartireInainteDeVer6);
    DimImpartLatWrite(forma->FDimImpartLatGrupa, u"FDimImpartLatGrupa"_s, *forma, nod);
}

// Returns null when the flag is not set. Otherwise the sides come first, because the hinge sides,
// the dividing side and the bars all refer to them by number.
std::unique_ptr<TFormaNereg> FormaNeregRead(TOchi* ochi, TObjComanda& pozitie, const TCitireXml& nod,
                                            FileReadContext& context) {
    if (!nod.Logic(u"AreFormaNereg"_s)) return {};
    const TCitireXml laturi = nod.Copil(u"Laturi"_s);
    const int nrLaturi = laturi.NumarCopii(u"NrLaturi"_s);
    TFormaCitita citita(nrLaturi, ochi, context.FComanda.FNVEng);
    for (int nr = 0; nr < nrLaturi; ++nr) LaturaRead(citita, nr, pozitie, laturi.Copil(NumeLatura(nr)), context);

    TFormaNereg& forma = citita.Forma();
    forma.FLaturaBalamaleOchiCuCcv = citita.Latura(nod.Intreg(u"FLaturaBalamale_NrLatura"_s));
    forma.FLaturaBalamaleCcv = citita.Latura(nod.Intreg(u"FLaturaBalamaleParinte_NrLatura"_s));
    forma.FDimImpartLat = DimImpartLatRead(nod.Copil(u"FDimImpartLat"_s), citita, context);
    forma.FLaturaImp = citita.Latura(nod.Intreg(u"LaturaImp_NrLatura"_s));
    // FLaturaImp has to be set before this line, since the fallback depends on it: without a
    // stored type, a shape with a dividing side gets tinLaturaUnghi and one without gets tinNu.
    nod.Camp(u"LaturaImp_TipImpNereg"_s, forma.FTipImpNereg, forma.FLaturaImp ? tinLaturaUnghi : tinNu);
    CAMP(nod, forma, FImpartireInainteDeVer6);
    forma.FDimImpartLatGrupa = DimImpartLatRead(nod.CopilOptional(u"FDimImpartLatGrupa"_s), citita, context);
    // Comes last, after everything that refers to sides has been resolved; ownership of the shape
    // passes to the caller.
    return citita.Incheie();
}

void SprosuriWrite(const TOchi& ochi, TScriereXml nod) {
    nod.Camp(u"AreSprosuri"_s, ochi.FSprosuri != nullptr);
    if (!ochi.FSprosuri) return;
    const TSprosuri& sprosuri = *ochi.FSprosuri;
    CAMP(nod, sprosuri, FCod);
    CAMP(nod, sprosuri, FDenumire);
    CAMP(nod, sprosuri, FCodExt);
    CAMP(nod, sprosuri, FDenumireExt);
    CAMP(nod, sprosuri, FTip);
    CAMP(nod, sprosuri, FC_Total);
    CuloareWrite(sprosuri.FCuloare, nod.Copil(u"FCuloare"_s));
    CuloareWrite(sprosuri.FCuloareExt, nod.Copil(u"FCuloareExt"_s));
    CuloareWrite(sprosuri.FCuloareInt, nod.Copil(u"FCuloareInt"_s));
    nod.Copil(u"FItem"_s).Lista(u"FItem_"_s, sprosuri.FItem, [](const TSpros& spros, TScriereXml element) {
        CampuriSpros(element, spros);
    });
}

void SprosuriRead(TOchi& ochi, const TCitireXml& nod, const FileReadContext& context) {
    if (!nod.Logic(u"AreSprosuri"_s)) return;
    const QString cod = nod.Text(u"FCod"_s), denumire = nod.Text(u"FDenumire"_s);
    // The presence of FCodExt decides for code and name together. Without it the exterior takes
    // both from FCod and FDenumire, even if FDenumireExt is there.
    const bool areExterior = nod.Are(u"FCodExt"_s);
    TTipSpros tip = tsINTERIOR;
    nod.Camp(u"FTip"_s, tip);
    ochi.AddSprosuri(cod, denumire, areExterior ? nod.Text(u"FCodExt"_s) : cod,
                     areExterior ? nod.Text(u"FDenumireExt"_s) : denumire, tip);

    // AddSprosuri has to run first: the total, the colours and the bars below are stored in the
    // object that FSprosuri then points to.
    TSprosuri& sprosuri = *ochi.FSprosuri;
    CAMP(nod, sprosuri, FC_Total);
    CuloareRead(sprosuri.FCuloare, nod.CopilOptional(u"FCuloare"_s));
    CuloareRead(sprosuri.FCuloareExt, nod.CopilOptional(u"FCuloareExt"_s));
    CuloareRead(sprosuri.FCuloareInt, nod.CopilOptional(u"FCuloareInt"_s));
    sprosuri.FItem = nod.Copil(u"FItem"_s).Lista<TSpros>(u"FItem_"_s, [&](TSpros& spros, const TCitireXml& element) {
        CampuriSpros(element, spros);
        // Read after CotaT, into the same field, so for a file of version 12.0.36 the value comes
        // from Cota; from 12.0.37 on only CotaT is used.
        if (context.Versiune().LowerThan(12, 0, 37)) element.Camp(u"Cota"_s, spros.CotaT);
    });
}
