// Accessory lists in an order document, with the markup variables and the caches of accessory scripts.
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/Conversii.h"
#include "KSComponents/text/Texte.h"
#include "containers/BazaDateCDS.h"
#include "design/engine/NVEngine.h"
#include "design/model/accessories/Accesorii.h"
#include "design/orders/files/CitireComanda.h"
#include "design/orders/files/XmlInregistrari.h"

namespace {

// ---- Variants: a value's text beside the name of its type ----

enum class TNull { CaText, Pastrat }; // parameters store Null as an empty text, offsets keep it

// Splits a value over two attributes of the same element, its text and the name of its type. The
// caller has to choose the same TNull here and in VariantRead, or a Null may come back as a
// different value.
void VariantWrite(const QVariant& v, TScriereXml& nod, const QString& valoare, const QString& tip, TNull null) {
    const TTextCuTip text = VariantInTextCuTip(v, null == TNull::CaText);
    nod.Camp(valoare, text.Text);
    nod.Camp(tip, text.Tip);
}

// Puts the value together from the two attributes that VariantWrite made. The flag handed on has
// the opposite sense of the writer's: there true stands for CaText, here for Pastrat.
QVariant VariantRead(const TCitireXml& nod, const QString& valoare, const QString& tip, TNull null) {
    const QString text = nod.Text(valoare);
    return TextCuTipInVariant(text, nod.Text(tip), null == TNull::Pastrat);
}

QString Numerotat(const QString& nume, int index) { return nume + QString::number(index); }

// ---- Script caches ----

void ListaTVWrite(const QVariantList& valori, TScriereXml nod) {
    // The values are not child elements but numbered attribute pairs on this one element: a list
    // of two gives a Length of 2 with V0, T0, V1 and T1. That is why the reader checks the count
    // with NumarAtribute and not with NumarCopii.
    nod.Camp(u"Length"_s, int(valori.size()));
    for (int i = 0; i < valori.size(); ++i)
        VariantWrite(valori[i], nod, Numerotat(u"V"_s, i), Numerotat(u"T"_s, i), TNull::CaText);
}

QVariantList ListaTVRead(const TCitireXml& nod) {
    QVariantList valori;
    // NumarAtribute checks the stored count before the first value is read, so a damaged Length
    // stops the reading instead of filling the list with empty values.
    for (int i = 0, n = nod.NumarAtribute(nod.Intreg(u"Length"_s)); i < n; ++i)
        valori.append(VariantRead(nod, Numerotat(u"V"_s, i), Numerotat(u"T"_s, i), TNull::CaText));
    return valori;
}

void ScriptCacheCallsWrite(const std::vector<TCacheScriptCall>& apeluri, TScriereXml lista) {
    lista.Lista(u"ScriptCache_"_s, apeluri, [](const TCacheScriptCall& apel, TScriereXml nod) {
        CAMP(nod, apel, MethodName);
        ListaTVWrite(apel.Params, nod.Copil(u"Params"_s));
    });
}

std::vector<TCacheScriptCall> ScriptCacheCallsRead(const TCitireXml& lista) {
    return lista.Lista<TCacheScriptCall>(u"ScriptCache_"_s, [](TCacheScriptCall& apel, const TCitireXml& nod) {
        CAMP(nod, apel, MethodName);
        apel.Params = ListaTVRead(nod.Copil(u"Params"_s));
    });
}

// Serves both directions through the overloads of Camp. It takes the number of entries from the
// vector, so a reader has to size the vector before the call; with an empty one nothing would be
// read.
void CampuriDescrieri(auto& nod, auto& descrieri) {
    for (int i = 0; i < int(descrieri.size()); ++i) {
        nod.Camp(Numerotat(u"Desc"_s, i), descrieri[i].Desc);
        nod.Camp(Numerotat(u"Lang"_s, i), descrieri[i].Lang);
    }
}

void ScriptDescriptionWrite(const std::vector<TAccScriptDescriptionLang>& descrieri, TScriereXml nod) {
    // High is the last index and not the count: two descriptions store 1, an empty list stores -1.
    nod.Camp(u"High"_s, int(descrieri.size()) - 1);
    CampuriDescrieri(nod, descrieri);
}

std::vector<TAccScriptDescriptionLang> ScriptDescriptionRead(const TCitireXml& nod) {
    const int ultima = nod.Intreg(u"High"_s);
    std::vector<TAccScriptDescriptionLang> descrieri(ultima == -1 ? 0 : nod.NumarAtribute(ultima) + 1);
    CampuriDescrieri(nod, descrieri);
    return descrieri;
}

// Each member's identifier is also its attribute name in the file, so renaming one changes the
// format and older files would no longer fill it. A member added here is written and read at once;
// files without it give the reader's value for a missing attribute.
void CampuriCache(auto& nod, auto& cache) {
    CAMP(nod, cache, swReScript);
    CAMP(nod, cache, DataModifScript);
    CAMP(nod, cache, DataCalcul);
    CAMP(nod, cache, CacheWidth);
    CAMP(nod, cache, CacheHeight);
    CAMP(nod, cache, InWidth);
    CAMP(nod, cache, InHeight);
    CAMP(nod, cache, InAngle1);
    CAMP(nod, cache, InAngle2);
    CAMP(nod, cache, InAccColor);
    CAMP(nod, cache, InDelivOnWnd);
    CAMP(nod, cache, InParentProfileSeries);
    CAMP(nod, cache, InParentProfileSubSeries);
    CAMP(nod, cache, InParentBaseColor);
    CAMP(nod, cache, InParentIntColor);
    CAMP(nod, cache, InParentExtColor);
    CAMP(nod, cache, InParentGlass);
    CAMP(nod, cache, InParentGlassThickness);
    CAMP(nod, cache, OutErrorMsg);
    CAMP(nod, cache, OutErrorPos);
    CAMP(nod, cache, OutErrorUnit);
    CAMP(nod, cache, OutWarningMsg);
    CAMP(nod, cache, OutUsedScriptTablesList);
    CAMP(nod, cache, OutMaxDrawW);
    CAMP(nod, cache, OutMaxDrawH);
    CAMP(nod, cache, OutScale);
    CAMP(nod, cache, OutFinalPrice);
    CAMP(nod, cache, OutU_Value);
    CAMP(nod, cache, Out_rho_FactorReflexieExt);
    CAMP(nod, cache, Out_tau_FactorTransmisieExt);
    CAMP(nod, cache, OutUMToDisplay);
}

void ScriptCacheWrite(const TAccScriptCache& cache, TScriereXml nod) {
    ScriptCacheCallsWrite(cache.OutScriptCache, nod.Copil(u"OutScriptCache"_s));
    CampuriCache(nod, cache);
    ScriptDescriptionWrite(cache.OutDescriptionList, nod.Copil(u"OutDescriptionList"_s));
    VariantWrite(cache.OutOffsetX, nod, u"OutOffsetXValue"_s, u"OutOffsetXType"_s, TNull::Pastrat);
    VariantWrite(cache.OutOffsetY, nod, u"OutOffsetYValue"_s, u"OutOffsetYType"_s, TNull::Pastrat);
}

void ScriptCacheRead(TAccScriptCache& cache, const TCitireXml& nod, FileReadContext& context) {
    // Without a stored cache only swReScript is set, and the other members stay as they were
    // constructed.
    if (!nod) {
        cache.swReScript = true;
        return;
    }
    cache.OutScriptCache = ScriptCacheCallsRead(nod.CopilOptional(u"OutScriptCache"_s));
    CampuriCache(nod, cache);
    // Series names in a cache go through the same context.Serie call as the accessory's own
    // SerieProfile, so the two stay comparable. The call has to wait until CampuriCache has filled
    // them.
    cache.InParentProfileSeries = context.Serie(cache.InParentProfileSeries);
    cache.InParentProfileSubSeries = context.Serie(cache.InParentProfileSubSeries);
    // A file without OutU_Value may have the figure under OutUgValue. This has to follow
    // CampuriCache, which would otherwise replace it by the value for a missing attribute.
    if (!nod.Are(u"OutU_Value"_s)) nod.Camp(u"OutUgValue"_s, cache.OutU_Value);
    // The element is tested first because a missing High reads as 0, which ScriptDescriptionRead
    // would take for a list of one entry.
    if (const TCitireXml descrieri = nod.CopilOptional(u"OutDescriptionList"_s))
        cache.OutDescriptionList = ScriptDescriptionRead(descrieri);
    cache.OutOffsetX = VariantRead(nod, u"OutOffsetXValue"_s, u"OutOffsetXType"_s, TNull::Pastrat);
    cache.OutOffsetY = VariantRead(nod, u"OutOffsetYValue"_s, u"OutOffsetYType"_s, TNull::Pastrat);
}

// Pairs each child element with the member that it fills. AccesoriuWrite and AccesoriuRead both
// walk this table, so a new cache needs a row here and nothing else for the file.
const std::pair<QString, TAccScriptCache TAccesoriu::*> Cacheuri[] = {
    {u"CacheConsumDeb"_s, &TAccesoriu::CacheConsumDeb},
    {u"CacheDescriere"_s, &TAccesoriu::CacheDescriere},
    {u"CacheDesen"_s, &TAccesoriu::CacheDesen},
    {u"CacheDesenVExt"_s, &TAccesoriu::CacheDesenVExt},
};

bool AreScript(const TAccesoriu& acc) { return acc.UM == u"script"; }

// ---- Accessories ----

void CampuriVariabila(auto& nod, auto& variabila) {
    CAMP(nod, variabila, EsteVariabila);
    CAMP(nod, variabila, Den);
    CAMP(nod, variabila, DenLung);
    CAMP(nod, variabila, Exp);
    CAMP(nod, variabila, ExpCifre);
    CAMP(nod, variabila, Val);
    CAMP(nod, variabila, Modificata);
}

void CampuriAccesoriuArticol(auto& nod, auto& acc) {
    CAMP(nod, acc, CodObj);
    CAMP(nod, acc, Denumire);
    CAMP(nod, acc, Obs);
    CAMP(nod, acc, Amplasare);
    CAMP(nod, acc, Cantitate);
    CAMP(nod, acc, X);
    CAMP(nod, acc, Y);
    CAMP(nod, acc, U1);
    CAMP(nod, acc, U2);
    CAMP(nod, acc, UnghiManual);
    CAMP(nod, acc, UnghiDeLaToc);
    CAMP(nod, acc, UM);
    CAMP(nod, acc, UMAfisata);
    CAMP(nod, acc, TipAccesoriu);
    CAMP(nod, acc, Montaj);
    CAMP(nod, acc, LivrarePeFer);
    CAMP(nod, acc, CoteManual);
    CAMP(nod, acc, IDAccLegatDeTermopan);
    CAMP(nod, acc, Cod);
    CAMP(nod, acc, CodMontaj);
    CAMP(nod, acc, CodOrig);
    CAMP(nod, acc, CodInitial);
}

void CampuriAccesoriuCulori(auto& nod, auto& acc) {
    CAMP(nod, acc, TabelCulori);
    CAMP(nod, acc, TabelCuloriInt);
    CAMP(nod, acc, TabelCuloriExt);
    CAMP(nod, acc, Culoare);
    CAMP(nod, acc, CuloareInt);
    CAMP(nod, acc, CuloareExt);
    CAMP(nod, acc, CodCuloare);
    CAMP(nod, acc, RGBInterior);
    CAMP(nod, acc, RGBExterior);
    CAMP(nod, acc, DbImageInt);
    CAMP(nod, acc, DbImageExt);
    CAMP(nod, acc, DbImageAcc);
}

void CampuriAccesoriu(auto& nod, auto& acc) {
    CampuriAccesoriuArticol(nod, acc);
    CampuriAccesoriuCulori(nod, acc);
    CAMP(nod, acc, DifC_GeamAccSus);
    CAMP(nod, acc, Grupa);
    // A writer stores this like any other number, while the reader has a function of its own for
    // element codes; a plain CAMP would bypass it on reading.
    nod.CodElement(u"CodUnicElement"_s, acc.CodUnicElement);
    CAMP(nod, acc, ProcentRabat);
    CAMP(nod, acc, Cumparat);
    CAMP(nod, acc, OrdineCat);
    CAMP(nod, acc, rho_FactorReflexieExt);
    CAMP(nod, acc, tau_FactorTransmisieExt);
    CAMP(nod, acc, PozitieIntExt);
    CAMP(nod, acc, NrOchi1);
    CAMP(nod, acc, NrOchi2);
    CAMP(nod, acc, PozitieFerUsa);
    CAMP(nod, acc, ApartineDe);
    CAMP(nod, acc, TipSelectieOchi);
    CAMP(nod, acc, TipCalcCote);
    CAMP(nod, acc, CotaCalcX);
    CAMP(nod, acc, CotaCalcY);
    CAMP(nod, acc, PretLocal);
    CAMP(nod, acc, PretBaza);
    CAMP(nod, acc, SerieProfile);
    CAMP(nod, acc, PozitieFataDeFer);
    CAMP(nod, acc, IntraInDimFer);
    CAMP(nod, acc, C_Total);
    CAMP(nod, acc, IDUnicProfilAdausToc);
    CAMP(nod, acc, CodFormarePret);
    CAMP(nod, acc, SchimbAutoCuloare);
    CAMP(nod, acc, ImplicitCantFerUsa);
    CAMP(nod, acc, Furnizor);
    CAMP(nod, acc, Sursa);
    CAMP(nod, acc, AreArticoleCuXYInConsum);
    CAMP(nod, acc, SubPozitie);
    CAMP(nod, acc, SubPozitie2);
}

void CampuriMesaje(auto& nod, TAccesorii& lista) {
    CAMP(nod, lista, FMsgErr);
    CAMP(nod, lista, FMsgBlockSave);
    CAMP(nod, lista, FMsgBlockReports);
}

void AccesoriuWrite(const TAccesoriu& acc, TScriereXml nod, const FileWriteContext& context) {
    CampuriAccesoriu(nod, acc);
    const auto scrieParametru = [](const TNVNameValuePair& parametru, TScriereXml element) {
        CAMP(element, parametru, Name);
        VariantWrite(parametru.Value, element, u"Value"_s, u"Type"_s, TNull::CaText);
    };
    // This list keeps its number of items in Count and not in the usual Length. AccesoriuRead has
    // to name the same attribute, or it would find 0 items.
    nod.Copil(u"ScriptParams"_s).Lista(u"Item_"_s, acc.ScriptParams, scrieParametru, u"Count"_s);
    VariabileAdausuriWrite(acc.VariabileAdausuri, nod.Copil(u"FormarePret"_s), context);
    ProfilWrite(acc.Profil, nod.Copil(u"Profil"_s));
    // The caches of other accessories are not stored, even if they hold something. The reader
    // applies the same test and does not look for them.
    if (!AreScript(acc)) return;
    for (const auto& [nume, cache] : Cacheuri) ScriptCacheWrite(acc.*cache, nod.Copil(nume));
}

bool SchimbAutoCuloareDinCatalog(const QString& denumire, TNVEngine& motor) {
    if (!motor.BazaDateDisponibila()) return false;
    TBazaDateCDS& catalog = *motor.TabConsDeb();
    catalog.RedeschideTabele(false, {tabAccesorii});
    // The order of the tests matters: the field is read from the row on which Locate has stopped,
    // so it may be asked for only after a hit. A closed table or an unknown name gives false.
    return catalog.cdsAccesorii.Active() && catalog.cdsAccesorii.Locate(u"Denumire"_s, denumire) &&
           CitesteCampBool(catalog.cdsAccesorii, u"SchimbAutoCuloare"_s, false);
}

// Before version 14 the totals of a price formation were those of one piece.
bool AreFormarePretPeBucata(const TAccesoriu& acc, const FileReadContext& context) {
    // Holds for an accessory with a price formation code in a file of 13.5.0, for instance, and no
    // longer from 14.0.0 on. The answer is used twice: to convert the totals in
    // CompleteazaAccesoriuVechi and to set FswReConsum in AccesoriiRead.
    return !acc.CodFormarePret.isEmpty() && context.Versiune().LowerThan(14, 0, 0);
}

void CompleteazaAccesoriuVechi(TAccesoriu& acc, const TCitireXml& nod, const FileReadContext& context) {
    // U1 stands for the whole group: if it is missing, the angles are set to 90 instead of the 0
    // that a missing number reads as, and the two switches are turned off.
    if (!nod.Are(u"U1"_s)) {
        acc.U1 = acc.U2 = 90;
        acc.UnghiManual = acc.UnghiDeLaToc = false;
    }
    if (context.Versiune().Major < 12) acc.CodInitial = acc.Cod;
    if (!nod.Are(u"SchimbAutoCuloare"_s))
        acc.SchimbAutoCuloare = SchimbAutoCuloareDinCatalog(acc.Denumire, *context.FComanda.FNVEng);
    // Turns totals for one piece into totals for all pieces: 20 with a NrBucDinCantitate of 3
    // becomes 60. It runs before the profile conversion further down, which overwrites Cantitate
    // with 1.
    if (AreFormarePretPeBucata(acc, context))
        for (TVariabila& variabila : acc.VariabileAdausuri)
            if (variabila.EsteVariabila && (variabila.Den == u"PretTotal" || variabila.Den == u"PretTotalMontaj"))
                variabila.Val *= acc.NrBucDinCantitate();
    // The quantity of a profile was once its length in metres.
    if (context.Versiune().LowerThan(12, 0, 109) && acc.Sursa == tsaProfile &&
        (SameName(acc.UM, u"ml") || SameName(acc.UM, u"m"))) {
        // A quantity of 2.5 metres becomes an X of 2500 and a quantity of 1. X has to be set
        // first, since the next line destroys the length.
        acc.X = acc.Cantitate * 1000;
        acc.Cantitate = 1;
    }
}

TAccesoriu AccesoriuRead(const TCitireXml& nod, FileReadContext& context) {
    TAccesoriu acc;
    CampuriAccesoriu(nod, acc);
    acc.Grupa = TrimText(acc.Grupa).toString();
    acc.SerieProfile = context.Serie(acc.SerieProfile);
    const auto citesteParametru = [](TNVNameValuePair& parametru, const TCitireXml& element) {
        CAMP(element, parametru, Name);
        parametru.Value = VariantRead(element, u"Value"_s, u"Type"_s, TNull::CaText);
    };
    acc.ScriptParams =
        nod.CopilOptional(u"ScriptParams"_s).Lista<TNVNameValuePair>(u"Item_"_s, citesteParametru, u"Count"_s);
    acc.VariabileAdausuri = VariabileAdausuriRead(nod.CopilOptional(u"FormarePret"_s));
    if (const TCitireXml profil = nod.CopilOptional(u"Profil"_s)) ProfilRead(acc.Profil, profil, context);
    if (AreScript(acc))
        for (const auto& [nume, cache] : Cacheuri) ScriptCacheRead(acc.*cache, nod.CopilOptional(nume), context);
    // Comes last because it needs what was read above: Cod, Sursa, UM, Denumire and the variables
    // of the price formation.
    CompleteazaAccesoriuVechi(acc, nod, context);
    return acc;
}

} // namespace

void VariabileAdausuriWrite(const TArrayOfTVariabila& variabile, TScriereXml nod, const FileWriteContext& context) {
    // The lambda takes the variable by value, so setting Val to 1 changes only what goes into the
    // file. It applies to each variable of the list, whatever its name.
    nod.Lista(u"FVariabileAdausuri_"_s, variabile, [&](TVariabila variabila, TScriereXml element) {
        if (context.swStergePreturi) variabila.Val = 1;
        CampuriVariabila(element, variabila);
    });
}

TArrayOfTVariabila VariabileAdausuriRead(const TCitireXml& nod) {
    return nod.Lista<TVariabila>(u"FVariabileAdausuri_"_s, [](TVariabila& variabila, const TCitireXml& element) {
        CampuriVariabila(element, variabila);
    });
}

void AccesoriiWrite(TAccesorii& lista, TScriereXml nod, const FileWriteContext& context) {
    nod.Camp(u"Count"_s, lista.Count());
    CAMP(nod, lista, FswReConsum);
    CAMP(nod, lista, FswModificat);
    VariabileAdausuriWrite(lista.FVariabileAdausuri, nod.Copil(u"FVariabileAdausuri"_s), context);
    CampuriMesaje(nod, lista);
    for (int i = 0; i < lista.Count(); ++i)
        AccesoriuWrite(*lista.PAccesoriu(i), nod.Copil(Numerotat(u"FAccesorii_"_s, i)), context);
}

void AccesoriiRead(TAccesorii& lista, const TCitireXml& nod, FileReadContext& context) {
    // A missing element leaves the list and its flags as they are.
    if (!nod) return;
    // Checked before the list is touched, so a wrong count throws while lista is still unchanged.
    const int numar = nod.NumarCopii(u"Count"_s);
    CAMP(nod, lista, FswReConsum);
    CAMP(nod, lista, FswModificat);
    lista.FVariabileAdausuri = VariabileAdausuriRead(nod.CopilOptional(u"FVariabileAdausuri"_s));
    CampuriMesaje(nod, lista);
    for (int i = 0; i < numar; ++i) {
        const TAccesoriu acc = AccesoriuRead(nod.Copil(Numerotat(u"FAccesorii_"_s, i)), context);
        // One accessory whose totals were per piece is enough to raise the flag, whatever the file
        // said. It therefore has to stand after the flag was read.
        if (AreFormarePretPeBucata(acc, context)) lista.FswReConsum = true;
        lista.AddSimple(acc, false);
    }
}
