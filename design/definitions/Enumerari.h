// The enumerations of the window model, its drawings, accessories, orders and cut pieces.
//
// Order files, hardware rows, settings and scripts hold the ordinals: members are appended, never inserted.
#pragma once

#include "platform/base/Set.h"

#include <QString>
#include <optional>
#include <string_view>

// Declares an enumeration of bytes. Its members as text give their number and names, so that the three cannot differ.
#define NV_ENUM(E, ...)                                                                                                \
    enum E : quint8 { __VA_ARGS__ };                                                                                   \
    constexpr std::string_view MembriEnumerare(E) { return #__VA_ARGS__; }
// The same for members without a prefix of their own.
#define NV_ENUM_CLASS(E, ...)                                                                                          \
    enum class E : quint8 { __VA_ARGS__ };                                                                             \
    constexpr std::string_view MembriEnumerare(E) { return #__VA_ARGS__; }

// ---- Openings, bars and sides ----

NV_ENUM(TModDeschidere,   // opening mode
        mdFIX,            // fixed, no sash
        mdOBS, mdOBD,     // tilt and turn: left, right
        mdOS, mdOD,       // turn: left, right
        mdBJOS, mdBSUS,   // hinged at the bottom, at the top
        mdCBD, mdCBS,     // tilt and slide: right, left
        mdCD, mdCS,       // sliding: right, left
        mdCF,             // fixed sash
        mdGLTN,           // vertical sliding
        mdCRD, mdCRS,     // lift and slide: right, left
        mdPVT,            // horizontal pivot
        mdGLTNJ,          // vertical sliding downwards
        mdPRLL,           // parallel
        mdPVTVS, mdPVTVD, // vertical pivot: left, right
        mdNedefinit)
using TSetModDeschidere = TSet<TModDeschidere>;

NV_ENUM(TImpartire,  // how an opening is divided
        imORIZONTAL, // by horizontal bars, children stacked
        imVERTICAL,  // by vertical bars, children side by side
        imNU)

NV_ENUM(TTipCotaImpart, // how a requested bar is measured
        tcJosAx,        // from the window's edge to the bar's axis
        tcAxAx)

NV_ENUM_CLASS(TTipPrImplicitImpartire, Bandou, Stulp) // default kind of a dividing bar

NV_ENUM(TPozitieProfilSDSJ, ppNu, ppSus, ppJos, ppSt, ppDr) // side of an opening; scripts see the number
using TSetPozitieProfilSDSJ = TSet<TPozitieProfilSDSJ>;
NV_ENUM(TPozitieProfil, ppORIZONTAL, ppVERTICAL, ppDIAGONAL) // direction of a profile
NV_ENUM(TDirAxaX, daCeas, daInvCeas)                         // clockwise, counter-clockwise

NV_ENUM(TProfileListaPrinderi, // bars that a list of fastenings takes
        plpBandou,             // transoms and mullions
        plpStulp)              // false mullions

NV_ENUM(TDeschidereIntExt, pieInt, pieExt) // a position opens inwards, outwards

NV_ENUM(TTipInversareTocIntExt,                        // when frame profiles are turned inside out
        ttbDescExtInToc,                               // a sash in the frame opens outwards
        ttbDescExtInTocSiNuAreOchiFixNiciDescIntInToc) // and the frame holds no fixed opening and none inwards

NV_ENUM(TRezultatStaticaCcv, rscNeverificat, rscOK, rscNuSeIncadreaza) // of the sash's stiffness check

// ---- Profiles and dimension lines ----

NV_ENUM(TTipCotaProfil, // dimension line of a profile, see TProfil::Cota
        cp0,            // its own line, the axis
        cpInt,          // inner
        cpGeam,         // glass
        cpFalt,         // rebate
        cpTotal,        // edge towards the glass
        cpBuza)         // lip

NV_ENUM_CLASS(TTipProfilSupLatura, // additional profile of a side
              Profil,              // a profile of the catalogue
              BuzaToc,             // frame lip shown as an extension
              Acc)                 // accessory

NV_ENUM(TCapatCotaPozitionareProfil, ccpCentrat, ccpA, ccpB)        // end from which a derived piece is positioned
NV_ENUM(TStartCotaPozitionareProfil, scpAx, scpParentPr, scpBasePr) // origin of that dimension

NV_ENUM(TTipAjustareConsum, tacNu, tacOptiPtConsum, tacRotunjesteInSusLaBara, tacOptiPtConsum_Manual)

NV_ENUM(TTipImpartPrInDebLaBara, // how a piece longer than its bar is split
        tipNu, tipEgal,          // not; in equal parts
        tipBara)                 // bar by bar

NV_ENUM(TTipLegT, tltBandou, tltBlocator, tltPiesaFero) // what a TLegT stands for: bar, blocker, hardware piece
NV_ENUM(TTipGenerareDimDeb, tgddDebitare, tgddOfertare, tgddFisaMontaj) // purpose of a cutting-dimension run
NV_ENUM_CLASS(TSursaLivrarePeFer, Fara, TabelArticol) // where a row's delivered-on-window flag comes from

// ---- Fillings, glazing bars and accessories ----

NV_ENUM_CLASS(TTipGeam,      // filling
              Termopan,      // glass unit
              Panel,         // opaque panel
              Gol,           // empty
              LameleObloane) // shutter slats

NV_ENUM(TTipSpros,  // glazing bar
        tsINTERIOR, // inside the glass unit
        tsAPLICAT)  // applied on it

NV_ENUM_CLASS(TTipCalculSprosuri, Materiale, LaML, LaCamp) // glazing bars priced by material, running metre, field

NV_ENUM_CLASS(TTipAccesoriu,      // kind of an accessory
              Nedefinit,          // undefined
              Rulou,              // roller shutter
              RulouCuPlasa,       // the same with insect screen
              Plasa,              // insect screen
              GrilaVentSusTerm,   // ventilation grille above the glass unit
              GrilaVentSusProfil, // on the top profile
              GrilaVentJosProfil) // on the bottom profile

NV_ENUM(TTipSursaAccesoriu, tsaAccesorii, tsaProfile, tsaFeronerie, tsaMontaj, tsaAccesoriiComp) // its catalogue table

NV_ENUM(TTipSelectieOchi, // where an accessory is placed; texts: TipSelectieOchiDinText
        tsoOricare, tsoOchiCuCcv, tsoOchiCuTermopan, tsoOchiRadacina, tsoOchiRadacinaSiPanou, tsoOchiInToc,
        tsoToculCompletSauOchiNeimpartitPeToculDeJos, tsoCcv, tsoDimTotaleFer, tsoDimTotaleFerSiPanou, tsoFARA)

NV_ENUM(TTipParinte, tpNu, tpComanda, tpFereastra, tpUsa, tpUsaBalcon, tpPanou) // owner of an accessory list

NV_ENUM_CLASS(TTipScriptAcc, // accessory script
              ConsumDeb,     // consumption and cutting
              Descriere,     // description
              Desen,         // drawing from inside
              DesenVExt)     // drawing from outside

NV_ENUM_CLASS(TTipFiltruDesenAcc, Nedefinit, Int, Ext, IntExt, ExtInt) // faces a drawing shows, in this order

NV_ENUM_CLASS(TTipApelFunctieScript, // kind of a user-function call; never stored
              Consum, Debitare, Otel, CodCuloare, TermenAprovizionare, NoDeburringWelding, FunctieAutomataTipFereastra,
              ModifyOrderAccessoryAfterWindowsConsumption, ArmaturaSel, FunctieAddGlassToNVTalvik,
              FunctieAddGlassToNVTalvik_DelivOnWnd, FunctiePtOchiResultStr)

// ---- Drawings and report objects ----
// Report templates store these by name.

NV_ENUM(TTipViewSide, // side from which a drawing is seen
        wsGlobalSettings, wsFromInside, wsFromOutside,
        wsFromInside_DoorDIN) // from inside, except doors that open outwards

NV_ENUM_CLASS(TTipDesenCoteFU, False, True, Nu, Complet, Simplu) // dimension lines; False and Nu draw none
NV_ENUM_CLASS(TShowGlassNames, False, True, None, JustDifferent, All)
NV_ENUM_CLASS(TShowCrossSection, None, WindowScale)        // cross-sections beside a position
NV_ENUM(TTipDesenCoteBandou, dcbNu, dcbLaAx, dcbLaCotaInt) // bar dimensions

NV_ENUM(TTipDesenCotaManer, // handle height
        dcmNu,              // none
        dcmDeJos,           // from the window's bottom
        dcmMargineCcv,      // from the sash's outer edge
        dcmCotaPeProfilCcv, // on the sash profile
        dcmFaltCcv)         // in the rebate

NV_ENUM_CLASS(TImageSistemImperial, False, True, GlobalSettings) // inches in a report picture
NV_ENUM(TTipListareColor, tlcGlobalSettings, tlcColor, tlcBlackAndWhite)
NV_ENUM(TObjImageHAlign, ihaLeft, ihaRight) // edge that a report picture stands against

// Of these the number.

NV_ENUM(TTipCotaManer, // measure of a handle height
        cmFaltCcv,     // in the sash rebate
        cmMargineCcv,  // from the sash's outer edge
        cmDeJos)       // from the bottom

NV_ENUM(TTipDesenTermopan, tdtForma, tdtSprosuri) // glass drawing: outline, glazing bars

struct TSetariDesenSectiuni {
    TShowCrossSection PeFerUsa = TShowCrossSection::None;
    TShowCrossSection PePanou = TShowCrossSection::None;
    bool LiniiSectiuni = true;
};

// ---- Orders, offers and settings ----

NV_ENUM(TTipListaComanda, tlNu, tlOferte, tlComenzi, tlComenziEx) // list an order was opened from; tlNu: a file
NV_ENUM(TTipDeschidereCFU, tdcfuComplet, tdcfuPtPreview, tdcfuDoarConsum, tdcfuFormePredef) // how a file is opened
NV_ENUM(TTipVerificareComanda, tvcNu, tvcFaraMesajeFaraStergere, tvcComplet, tvcCompletStrict)

NV_ENUM(TMotivReadOnly, mroNu, mroNespecificat, mroVersiuneMaiNoua, mroFormeConvertite, mroOfertaAltuiUtilizator,
        mroAprobatTehnic, mroComandaFerma, mroTrecutInProductie, mroComandaInLucru, mroComandaInNVTalvik,
        mroComandaExecutata, mroDeschisDeAltUtilizator)

NV_ENUM(TModInsumareElemente,  // what a count or sum takes
        mnfuInclusInComanda,   // included in the order
        mnfuNeExclusLaListare, // not excluded from listings
        mnfuToate)             // all

NV_ENUM(TResultInregCopieOf, ricoNedefinit, ricoOK, ricoExistaDeja, ricoCodInternRespins, ricoDataCreare0,
        ricoTotalPret0, ricoIDUnicOfertaInvalid) // of registering the copy of an offer

NV_ENUM(TResultSuprapuneCopieOf, rscoNedefinit, rscoOK, rscoCodInternRespins, rscoDataCreare0, rscoTotalPret0,
        rscoIDUnicOfertaInvalid) // of overwriting an offer

NV_ENUM(TInaltimeMontaj, inm0_8m, inm8_20m, inm20_100m)                      // installation height
NV_ENUM(TOperatieSchimbCuloare, opSchimbCul, opSchimbProfil, opActualizCote) // mode of the colour changer

// ---- Stored numbers and names ----

template <class E>
constexpr int NrMembri() {
    int n = 1;
    for (char c : MembriEnumerare(E())) n += c == ',';
    return n;
}

// Nothing when E has no such member: readers of files then keep their default, and a damaged file never puts a value
// without a name into the model.
template <class E>
constexpr std::optional<E> MembruDinOrdinal(qint64 Ordinal) {
    if (Ordinal < 0 || Ordinal >= NrMembri<E>()) return {};
    return E(Ordinal);
}

QString NumeMembruDinLista(std::string_view membri, int ordinal);
int OrdinalDinLista(std::string_view membri, QStringView nume); // -1 when absent

template <class E>
QString NumeMembru(E Valoare) { // "dcbLaAx", "GlobalSettings"; empty when out of range
    return NumeMembruDinLista(MembriEnumerare(E()), int(Valoare));
}
template <class E>
std::optional<E> MembruDinNume(QStringView Nume) { // letter case ignored
    return MembruDinOrdinal<E>(OrdinalDinLista(MembriEnumerare(E()), Nume));
}
