// The settings that each profile series has in the catalogue's settings table. Nothing of them is cached.
#include "design/localdb/settings/SetariNV.h"

#include "design/localdb/settings/CheiSetari.h"
#include "platform/base/TextRules.h"

namespace {

// The key is the series' name followed by the suffix.
struct TCheieSerie {
    // For a series "S60" and the suffix "CotaSudura" the key is "S60CotaSudura". An empty suffix
    // is allowed: then the series' name alone is the key, and the section tells which setting it
    // is.
    QString Sectiune, Sufix;
};

// The texts below are part of the stored data: changing one would make the values already saved
// unreachable. A new setting must also be added to CheileSeriei, or it would not follow its series
// when that is copied, renamed or deleted.
const TCheieSerie VerificaDimTermopan{u"ConsumSiOferta"_s, u"cbxVerificaDimTermopan"_s};
const TCheieSerie VerificaMesajeFeronerie{u"ConsumSiOferta"_s, u"cbxVerificaMesajeFeronerie"_s};
const TCheieSerie VerifLimiteDimensionale{u"ConsumSiOferta"_s, u"cbxVerifLimiteDimensionale"_s};
// The first of these suffixes is the beginning of the next two. That does no harm as long as the
// whole key is compared, which is why the series' keys are handled one by one and not by a common
// start.
const TCheieSerie BaghetaLa90{u"SetariDiverse"_s, u"cbxBaghetaLa90"_s};
const TCheieSerie BaghetaLa90PrSup{u"SetariDiverse"_s, u"cbxBaghetaLa90PrSup"_s};
const TCheieSerie BaghetaLa90PrSup_OrizScurte{u"SetariDiverse"_s, u"cbxBaghetaLa90PrSup_OrizScurte"_s};
// Some suffixes in this section begin with an underscore and others do not. Both forms are stored
// as they stand here, so they should not be made alike.
const TCheieSerie BlocheazaEditareaFeroneriei{u"MediuDeLucru"_s, u"_BlocheazaEditFeroCcv"_s};
const TCheieSerie BlocheazaEditareaFeroneriei_ZoneOf{u"MediuDeLucru"_s, u"_BlocheazaEditFeroCcv_ZoneOf"_s};
const TCheieSerie EditareaFeronerieiArticoleNefiltrat{u"MediuDeLucru"_s, u"_EditFeroArtNefiltrat"_s};
const TCheieSerie PastrareCotaManer{u"MediuDeLucru"_s, u"PastrareCotaManer"_s};
const TCheieSerie PermiteDescExtDoarInToc{u"MediuDeLucru"_s, u"_DescExtDoarInToc"_s};
const TCheieSerie PermiteDescExtDoarInTocSauFaraOchiFix{u"MediuDeLucru"_s, u"_DescExtDoarInTocSauFaraOchiFix"_s};
// These four have a section each and no suffix; their keys are just the names of the series.
const TCheieSerie cbxSetImpl_CuLinieVida{u"cbxSetImpl_CuLinieVida"_s, {}};
const TCheieSerie cbxSetImpl_IgnoraExVizaulizare{u"cbxSetImpl_IgnoraExVizaulizare"_s, {}};
const TCheieSerie cbxSetImpl_DoarSeturiPrToc{u"cbxSetImpl_DoarSeturiPrToc"_s, {}};
const TCheieSerie cbxSetImpl_DoarSeturiPrCcv{u"cbxSetImpl_DoarSeturiPrCcv"_s, {}};
const TCheieSerie CotaSudura{u"SetariDiverse"_s, u"CotaSudura"_s};
const TCheieSerie CulFixaFeroDeLaOriceCulApl{u"SetariDiverse"_s, u"CulFixaFeroDeLaOriceCulApl"_s};
const TCheieSerie DezactiveazaOptionaleFeronerie{u"SetariDiverse"_s, u"DezactiveazaOptionaleFeronerie"_s};
const TCheieSerie ImbColtObligatorii{u"SetariDiverse"_s, u"ImbColtObligatorii"_s};
// The stored suffix is shorter than the name of the constant. The constant can be renamed, the
// text cannot.
const TCheieSerie ImparteProfileTocDacaSuntMaiLungiDecatBara{u"SetariDiverse"_s, u"ImpartePrTocMaiLungiDecatBara"_s};
// Two separate entries, one for the choice and one for the length that goes with it. Either can be
// stored without the other.
const TCheieSerie ImparteTocCurbatMaiLungDecat{u"SetariDiverse"_s, u"ImparteTocCurbatMaiLungDecat"_s};
const TCheieSerie ImparteTocCurbatMaiLungDecat_Lungime{u"SetariDiverse"_s, u"ImparteTocCurbatMaiLungDecat_Lungime"_s};
const TCheieSerie SchimbCulCuProfileAscunse{u"SetariDiverse"_s, u"SchimbCulCuProfileAscunse"_s};
const TCheieSerie DefaultDXFFolder{u"SetariSectiuni"_s, u"DefaultDXFFolder"_s};
const TCheieSerie ExToateCulAplDinOptiPtConsum{u"ConsumSiOferta"_s, u"ExToateCulAplDinOptiPtConsum"_s};
const TCheieSerie FolosesteOptiRealPtPierdere{u"ConsumSiOferta"_s, u"FolosesteOptiRealPtPierdere"_s};
const TCheieSerie SufixCodCuloriApl{u"ConsumSiOferta"_s, u"SufixCodCuloriApl"_s};
const TCheieSerie TransmitantaDetaliataExclude0AdausToc{u"ConsumSiOferta"_s,
                                                        u"TransmitantaDetaliataExclude0AdausToc"_s};
const TCheieSerie TransmitantaDetaliataIgnora0{u"ConsumSiOferta"_s, u"TransmitantaDetaliataIgnora0"_s};
const TCheieSerie VerifRezistCcv{u"ConsumSiOferta"_s, u"cbxVerifRezistCcv"_s};
// The suffix ends in "Alb", unlike the constant. Also, this entry holds a text, while the one
// before it holds a yes or no.
const TCheieSerie VerifRezistCcvCuloriAlbe{u"ConsumSiOferta"_s, u"VerifRezistCcvCuloriAlb"_s};
const TCheieSerie VerifRezistStatica{u"ConsumSiOferta"_s, u"cbxVerifRezistStatica"_s};

// What goes with a series when it is copied, renamed or deleted. The last three have no accessors in this class.
const TCheieSerie CheileSeriei[] = {VerificaDimTermopan,
                                    VerificaMesajeFeronerie,
                                    VerifLimiteDimensionale,
                                    BaghetaLa90,
                                    BaghetaLa90PrSup,
                                    BaghetaLa90PrSup_OrizScurte,
                                    BlocheazaEditareaFeroneriei,
                                    BlocheazaEditareaFeroneriei_ZoneOf,
                                    EditareaFeronerieiArticoleNefiltrat,
                                    PastrareCotaManer,
                                    PermiteDescExtDoarInToc,
                                    PermiteDescExtDoarInTocSauFaraOchiFix,
                                    cbxSetImpl_CuLinieVida,
                                    cbxSetImpl_IgnoraExVizaulizare,
                                    cbxSetImpl_DoarSeturiPrToc,
                                    cbxSetImpl_DoarSeturiPrCcv,
                                    CotaSudura,
                                    CulFixaFeroDeLaOriceCulApl,
                                    DezactiveazaOptionaleFeronerie,
                                    ImbColtObligatorii,
                                    ImparteProfileTocDacaSuntMaiLungiDecatBara,
                                    ImparteTocCurbatMaiLungDecat,
                                    ImparteTocCurbatMaiLungDecat_Lungime,
                                    SchimbCulCuProfileAscunse,
                                    DefaultDXFFolder,
                                    ExToateCulAplDinOptiPtConsum,
                                    FolosesteOptiRealPtPierdere,
                                    SufixCodCuloriApl,
                                    TransmitantaDetaliataExclude0AdausToc,
                                    TransmitantaDetaliataIgnora0,
                                    VerifRezistCcv,
                                    VerifRezistCcvCuloriAlbe,
                                    VerifRezistStatica,
                                    {u"SetariImgProfile"_s, u"DefaultPrImgFolder"_s},
                                    {u"SubSerieImplicita"_s, {}},
                                    {u"ConsumSiOferta"_s, u"FolosesteOptimizareaPtPierdere"_s}};

// The caller names the type, as in Citeste<bool>, and that decides how the value is read. Without
// an explicit default an absent value gives false, 0 or an empty text. The default must have the
// same type as the value.
template <class T>
T Citeste(const TSetariDateCDS& setari, const TCheieSerie& cheie, const QString& serie, const T& implicit = {}) {
    return CitesteSetarea(setari, cheie.Sectiune, serie + cheie.Sufix, implicit);
}

// Here the type follows from the value passed in, so each writing method must take the type that
// its reading counterpart names. The change goes into the settings table; nothing in this file
// saves that table.
template <class T>
void Scrie(TSetariDateCDS& setari, const TCheieSerie& cheie, const QString& serie, const T& valoare) {
    ScrieSetarea(setari, cheie.Sectiune, serie + cheie.Sufix, valoare);
}

// Stock 3 gives "GestiuneManualaResturiStoc3". The number takes the place that the series' name
// has in the other keys, but at the end.
QString CheieGestiuneManuala(int nrStoc) { return u"GestiuneManualaResturiStoc"_s + QString::number(nrStoc); }

} // namespace

// Blocked only when the series has the block switched on and the present offer zone is in the
// series' list of zones. The list is not read when the block is off.
bool TSetariNV::EditareaFeronerieiBlocata(const QString& SerieProfile) const {
    return Read_BlocheazaEditareaFeroneriei(SerieProfile) &&
           ZoneOfertareInLista(ZoneOfertare(), Read_BlocheazaEditareaFeroneriei_ZoneOf(SerieProfile));
}

// Copies each entry of CheileSeriei from the old name to the new one: for "S60" and "S70",
// "S60CotaSudura" is copied to "S70CotaSudura". Equal names are left alone, since source and
// target would be the same key.
void TSetariNV::DubleazaDenumireSerieProfile(const QString& DenV, const QString& DenN) {
    if (DenV == DenN) return;
    for (const auto& [sectiune, sufix] : CheileSeriei)
        SetariCatalog().DubleazaDenumire(sectiune, DenV + sufix, DenN + sufix);
}

// As above, but the entries move to the new name. The comparison is exact, so a change of case
// alone still counts as a new name.
void TSetariNV::SchimbaDenumireSerieProfile(const QString& DenV, const QString& DenN) {
    if (DenV == DenN) return;
    for (const auto& [sectiune, sufix] : CheileSeriei)
        SetariCatalog().SchimbaDenumire(sectiune, DenV + sufix, DenN + sufix);
}

// An empty name would give keys made of the suffix alone, such as "CotaSudura", or even empty ones
// for the entries without a suffix. These belong to no series, so nothing is deleted then.
void TSetariNV::StergeDenumireSerieProfile(const QString& Den) {
    if (Den.isEmpty()) return;
    for (const auto& [sectiune, sufix] : CheileSeriei) SetariCatalog().DeleteVal(sectiune, Den + sufix);
}

// Kept by stock number in the local database's settings, not in the catalogue. Copying, renaming
// or deleting a series therefore does not touch it. False when nothing is stored.
bool TSetariNV::Read_GestiuneManualaResturi(int NrStocProfile) const {
    return SetariDateLoc().ReadValBool(u"Optimizare"_s, CheieGestiuneManuala(NrStocProfile));
}
// Uses the same key function as the reading, so that both always mean the same entry.
void TSetariNV::Write_GestiuneManualaResturi(int NrStocProfile, bool Value) {
    SetariDateLoc().WriteValBool(u"Optimizare"_s, CheieGestiuneManuala(NrStocProfile), Value);
}

// One list for the whole catalogue, with no series in the key; empty when none is stored.
QString TSetariNV::Read_ListaTari() const { return SetariCatalog().ReadValStr(u"MediuDeLucru"_s, u"ListaTari"_s); }
// Stored exactly as given, without trimming or checking.
void TSetariNV::Write_ListaTari(const QString& ALista) {
    SetariCatalog().WriteValStr(u"MediuDeLucru"_s, u"ListaTari"_s, ALista);
}

// ---- The accessors ----

bool TSetariNV::Read_VerificaDimTermopan(const QString& Serie) const {
    return Citeste<bool>(SetariCatalog(), VerificaDimTermopan, Serie, true);
}
void TSetariNV::Write_VerificaDimTermopan(const QString& Serie, bool Value) {
    Scrie(SetariCatalog(), VerificaDimTermopan, Serie, Value);
}

// On by default, like the check before it.
bool TSetariNV::Read_VerificaMesajeFeronerie(const QString& Serie) const {
    return Citeste<bool>(SetariCatalog(), VerificaMesajeFeronerie, Serie, true);
}
void TSetariNV::Write_VerificaMesajeFeronerie(const QString& Serie, bool Value) {
    Scrie(SetariCatalog(), VerificaMesajeFeronerie, Serie, Value);
}

// Unlike the two checks above, this one is off until it is switched on for the series.
bool TSetariNV::Read_VerifLimiteDimensionale(const QString& Serie) const {
    return Citeste<bool>(SetariCatalog(), VerifLimiteDimensionale, Serie);
}
void TSetariNV::Write_VerifLimiteDimensionale(const QString& Serie, bool Value) {
    Scrie(SetariCatalog(), VerifLimiteDimensionale, Serie, Value);
}

bool TSetariNV::Read_BaghetaLa90(const QString& Serie) const {
    return Citeste<bool>(SetariCatalog(), BaghetaLa90, Serie);
}
void TSetariNV::Write_BaghetaLa90(const QString& Serie, bool Value) {
    Scrie(SetariCatalog(), BaghetaLa90, Serie, Value);
}

// Without a value of its own the series takes that of BaghetaLa90. If "S60" has only BaghetaLa90
// stored as true, this gives true as well; a stored false here wins over it.
bool TSetariNV::Read_BaghetaLa90PrSup(const QString& Serie) const {
    return Citeste<bool>(SetariCatalog(), BaghetaLa90PrSup, Serie, Read_BaghetaLa90(Serie));
}
// From the first writing on, the value no longer follows BaghetaLa90, even if both are equal at
// that moment.
void TSetariNV::Write_BaghetaLa90PrSup(const QString& Serie, bool Value) {
    Scrie(SetariCatalog(), BaghetaLa90PrSup, Serie, Value);
}

// Does not fall back on the two settings before it: without a stored value it is false, whatever
// they say.
bool TSetariNV::Read_BaghetaLa90PrSup_OrizScurte(const QString& Serie) const {
    return Citeste<bool>(SetariCatalog(), BaghetaLa90PrSup_OrizScurte, Serie);
}
void TSetariNV::Write_BaghetaLa90PrSup_OrizScurte(const QString& Serie, bool Value) {
    Scrie(SetariCatalog(), BaghetaLa90PrSup_OrizScurte, Serie, Value);
}

// The bare switch of the series. Whether editing is really blocked also depends on the zone, which
// EditareaFeronerieiBlocata adds.
bool TSetariNV::Read_BlocheazaEditareaFeroneriei(const QString& Serie) const {
    return Citeste<bool>(SetariCatalog(), BlocheazaEditareaFeroneriei, Serie);
}
void TSetariNV::Write_BlocheazaEditareaFeroneriei(const QString& Serie, bool Value) {
    Scrie(SetariCatalog(), BlocheazaEditareaFeroneriei, Serie, Value);
}

// Trimmed on reading as well as on writing, so that a value stored with spaces around it gives the
// same list.
QString TSetariNV::Read_BlocheazaEditareaFeroneriei_ZoneOf(const QString& Serie) const {
    return TrimText(Citeste<QString>(SetariCatalog(), BlocheazaEditareaFeroneriei_ZoneOf, Serie)).toString();
}
// Only the spaces at the two ends go; those between the entries stay as they were typed.
void TSetariNV::Write_BlocheazaEditareaFeroneriei_ZoneOf(const QString& Serie, const QString& Value) {
    Scrie(SetariCatalog(), BlocheazaEditareaFeroneriei_ZoneOf, Serie, TrimText(Value).toString());
}

// Off by default. It is read apart from the block on editing: neither of the two methods looks at
// the other's value.
bool TSetariNV::Read_EditareaFeronerieiArticoleNefiltrat(const QString& Serie) const {
    return Citeste<bool>(SetariCatalog(), EditareaFeronerieiArticoleNefiltrat, Serie);
}
void TSetariNV::Write_EditareaFeronerieiArticoleNefiltrat(const QString& Serie, bool Value) {
    Scrie(SetariCatalog(), EditareaFeronerieiArticoleNefiltrat, Serie, Value);
}

// False for a series with nothing stored.
bool TSetariNV::Read_PastrareCotaManer(const QString& Serie) const {
    return Citeste<bool>(SetariCatalog(), PastrareCotaManer, Serie);
}
void TSetariNV::Write_PastrareCotaManer(const QString& Serie, bool Value) {
    Scrie(SetariCatalog(), PastrareCotaManer, Serie, Value);
}

// Goes through three steps: the value of the series, then the catalogue's general
// "cbxPermiteDescExtDoarInToc", then true. With the general one stored as false, a series without
// its own value gives false.
bool TSetariNV::Read_PermiteDescExtDoarInToc(const QString& Serie) const {
    return Citeste<bool>(SetariCatalog(), PermiteDescExtDoarInToc, Serie,
                         SetariCatalog().ReadValBool(u"MediuDeLucru"_s, u"cbxPermiteDescExtDoarInToc"_s, true));
}
// Writes only the entry of the series. The general value stays, and goes on serving the series
// that have none of their own.
void TSetariNV::Write_PermiteDescExtDoarInToc(const QString& Serie, bool Value) {
    Scrie(SetariCatalog(), PermiteDescExtDoarInToc, Serie, Value);
}

// Has no general value to fall back on, unlike the previous setting, and is false when absent. The
// two are stored independently, so both can be true.
bool TSetariNV::Read_PermiteDescExtDoarInTocSauFaraOchiFix(const QString& Serie) const {
    return Citeste<bool>(SetariCatalog(), PermiteDescExtDoarInTocSauFaraOchiFix, Serie);
}
void TSetariNV::Write_PermiteDescExtDoarInTocSauFaraOchiFix(const QString& Serie, bool Value) {
    Scrie(SetariCatalog(), PermiteDescExtDoarInTocSauFaraOchiFix, Serie, Value);
}

// Read from the section of the same name, under the bare name of the series, and true when absent.
bool TSetariNV::Read_cbxSetImpl_CuLinieVida(const QString& Serie) const {
    return Citeste<bool>(SetariCatalog(), cbxSetImpl_CuLinieVida, Serie, true);
}
void TSetariNV::Write_cbxSetImpl_CuLinieVida(const QString& Serie, bool Value) {
    Scrie(SetariCatalog(), cbxSetImpl_CuLinieVida, Serie, Value);
}

// Stored like the previous one, but false when absent.
bool TSetariNV::Read_cbxSetImpl_IgnoraExVizaulizare(const QString& Serie) const {
    return Citeste<bool>(SetariCatalog(), cbxSetImpl_IgnoraExVizaulizare, Serie);
}
void TSetariNV::Write_cbxSetImpl_IgnoraExVizaulizare(const QString& Serie, bool Value) {
    Scrie(SetariCatalog(), cbxSetImpl_IgnoraExVizaulizare, Serie, Value);
}

// Independent of the next setting: writing one does not clear the other, so code that wants only
// one of them at a time must see to that itself.
bool TSetariNV::Read_cbxSetImpl_DoarSeturiPrToc(const QString& Serie) const {
    return Citeste<bool>(SetariCatalog(), cbxSetImpl_DoarSeturiPrToc, Serie);
}
void TSetariNV::Write_cbxSetImpl_DoarSeturiPrToc(const QString& Serie, bool Value) {
    Scrie(SetariCatalog(), cbxSetImpl_DoarSeturiPrToc, Serie, Value);
}

// The counterpart of the previous setting, in a section of its own, with the same default of
// false.
bool TSetariNV::Read_cbxSetImpl_DoarSeturiPrCcv(const QString& Serie) const {
    return Citeste<bool>(SetariCatalog(), cbxSetImpl_DoarSeturiPrCcv, Serie);
}
void TSetariNV::Write_cbxSetImpl_DoarSeturiPrCcv(const QString& Serie, bool Value) {
    Scrie(SetariCatalog(), cbxSetImpl_DoarSeturiPrCcv, Serie, Value);
}

// An absent value and a stored 0 both give 0, so a caller cannot tell them apart.
double TSetariNV::Read_CotaSudura(const QString& Serie) const {
    return Citeste<double>(SetariCatalog(), CotaSudura, Serie);
}
// Written as a floating-point number, since the reading asks for that type. The value is not
// checked against any range.
void TSetariNV::Write_CotaSudura(const QString& Serie, double Value) {
    Scrie(SetariCatalog(), CotaSudura, Serie, Value);
}

// False when absent, so the behaviour has to be switched on for each series.
bool TSetariNV::Read_CulFixaFeroDeLaOriceCulApl(const QString& Serie) const {
    return Citeste<bool>(SetariCatalog(), CulFixaFeroDeLaOriceCulApl, Serie);
}
void TSetariNV::Write_CulFixaFeroDeLaOriceCulApl(const QString& Serie, bool Value) {
    Scrie(SetariCatalog(), CulFixaFeroDeLaOriceCulApl, Serie, Value);
}

// The name states a negative: true switches the optional ones off, and the default of false leaves
// them on.
bool TSetariNV::Read_DezactiveazaOptionaleFeronerie(const QString& Serie) const {
    return Citeste<bool>(SetariCatalog(), DezactiveazaOptionaleFeronerie, Serie);
}
void TSetariNV::Write_DezactiveazaOptionaleFeronerie(const QString& Serie, bool Value) {
    Scrie(SetariCatalog(), DezactiveazaOptionaleFeronerie, Serie, Value);
}

// False for a new series, so nothing is made compulsory until it is stored for that series.
bool TSetariNV::Read_ImbColtObligatorii(const QString& Serie) const {
    return Citeste<bool>(SetariCatalog(), ImbColtObligatorii, Serie);
}
void TSetariNV::Write_ImbColtObligatorii(const QString& Serie, bool Value) {
    Scrie(SetariCatalog(), ImbColtObligatorii, Serie, Value);
}

// True when absent, in contrast to the next setting, which has to be switched on.
bool TSetariNV::Read_ImparteProfileTocDacaSuntMaiLungiDecatBara(const QString& Serie) const {
    return Citeste<bool>(SetariCatalog(), ImparteProfileTocDacaSuntMaiLungiDecatBara, Serie, true);
}
void TSetariNV::Write_ImparteProfileTocDacaSuntMaiLungiDecatBara(const QString& Serie, bool Value) {
    Scrie(SetariCatalog(), ImparteProfileTocDacaSuntMaiLungiDecatBara, Serie, Value);
}

// Tells only whether the limit applies; the limit itself comes from the next method. Both have to
// be asked.
bool TSetariNV::Read_ImparteTocCurbatMaiLungDecat(const QString& Serie) const {
    return Citeste<bool>(SetariCatalog(), ImparteTocCurbatMaiLungDecat, Serie);
}
void TSetariNV::Write_ImparteTocCurbatMaiLungDecat(const QString& Serie, bool Value) {
    Scrie(SetariCatalog(), ImparteTocCurbatMaiLungDecat, Serie, Value);
}

// Gives 0 when no length is stored. That does not mean the limit is off, since the switch is a
// separate entry.
int TSetariNV::Read_ImparteTocCurbatMaiLungDecat_Lungime(const QString& Serie) const {
    return Citeste<int>(SetariCatalog(), ImparteTocCurbatMaiLungDecat_Lungime, Serie);
}
// Leaves the switch as it is, so a length may be prepared or kept while the limit is not in use.
void TSetariNV::Write_ImparteTocCurbatMaiLungDecat_Lungime(const QString& Serie, int Value) {
    Scrie(SetariCatalog(), ImparteTocCurbatMaiLungDecat_Lungime, Serie, Value);
}

// False unless stored otherwise for the series.
bool TSetariNV::Read_SchimbCulCuProfileAscunse(const QString& Serie) const {
    return Citeste<bool>(SetariCatalog(), SchimbCulCuProfileAscunse, Serie);
}
void TSetariNV::Write_SchimbCulCuProfileAscunse(const QString& Serie, bool Value) {
    Scrie(SetariCatalog(), SchimbCulCuProfileAscunse, Serie, Value);
}

// Empty when the series has no folder of its own; no general folder is looked up here, so the
// caller has to deal with the empty text.
QString TSetariNV::Read_DefaultDXFFolder(const QString& Serie) const {
    return Citeste<QString>(SetariCatalog(), DefaultDXFFolder, Serie);
}
// The path is kept as given. It is not trimmed, completed or tested for existence.
void TSetariNV::Write_DefaultDXFFolder(const QString& Serie, const QString& Value) {
    Scrie(SetariCatalog(), DefaultDXFFolder, Serie, Value);
}

// False when absent. The value is only reported here; leaving anything out is up to the caller.
bool TSetariNV::Read_ExToateCulAplDinOptiPtConsum(const QString& Serie) const {
    return Citeste<bool>(SetariCatalog(), ExToateCulAplDinOptiPtConsum, Serie);
}
void TSetariNV::Write_ExToateCulAplDinOptiPtConsum(const QString& Serie, bool Value) {
    Scrie(SetariCatalog(), ExToateCulAplDinOptiPtConsum, Serie, Value);
}

// Its suffix differs from the "FolosesteOptimizareaPtPierdere" at the end of CheileSeriei. They
// are two entries, and this method does not look at the other one.
bool TSetariNV::Read_FolosesteOptiRealPtPierdere(const QString& Serie) const {
    return Citeste<bool>(SetariCatalog(), FolosesteOptiRealPtPierdere, Serie);
}
void TSetariNV::Write_FolosesteOptiRealPtPierdere(const QString& Serie, bool Value) {
    Scrie(SetariCatalog(), FolosesteOptiRealPtPierdere, Serie, Value);
}

// Returned untrimmed, unlike the list of zones, so spaces that belong to the suffix are preserved.
QString TSetariNV::Read_SufixCodCuloriApl(const QString& Serie) const {
    return Citeste<QString>(SetariCatalog(), SufixCodCuloriApl, Serie);
}
void TSetariNV::Write_SufixCodCuloriApl(const QString& Serie, const QString& Value) {
    Scrie(SetariCatalog(), SufixCodCuloriApl, Serie, Value);
}

// False when absent, while the next setting, which also concerns zeros, is true. The defaults
// should not be mixed up when the two are shown together.
bool TSetariNV::Read_TransmitantaDetaliataExclude0AdausToc(const QString& Serie) const {
    return Citeste<bool>(SetariCatalog(), TransmitantaDetaliataExclude0AdausToc, Serie);
}
void TSetariNV::Write_TransmitantaDetaliataExclude0AdausToc(const QString& Serie, bool Value) {
    Scrie(SetariCatalog(), TransmitantaDetaliataExclude0AdausToc, Serie, Value);
}

// True when absent, so a series keeps ignoring zeros until false is stored for it.
bool TSetariNV::Read_TransmitantaDetaliataIgnora0(const QString& Serie) const {
    return Citeste<bool>(SetariCatalog(), TransmitantaDetaliataIgnora0, Serie, true);
}
void TSetariNV::Write_TransmitantaDetaliataIgnora0(const QString& Serie, bool Value) {
    Scrie(SetariCatalog(), TransmitantaDetaliataIgnora0, Serie, Value);
}

// False when absent. The text of the next setting is stored apart from it and stays when this is
// switched off.
bool TSetariNV::Read_VerifRezistCcv(const QString& Serie) const {
    return Citeste<bool>(SetariCatalog(), VerifRezistCcv, Serie);
}
void TSetariNV::Write_VerifRezistCcv(const QString& Serie, bool Value) {
    Scrie(SetariCatalog(), VerifRezistCcv, Serie, Value);
}

// A text and not a yes or no, despite the similar name; empty when nothing is stored. It is
// returned as stored, with no splitting or trimming.
QString TSetariNV::Read_VerifRezistCcvCuloriAlbe(const QString& Serie) const {
    return Citeste<QString>(SetariCatalog(), VerifRezistCcvCuloriAlbe, Serie);
}
void TSetariNV::Write_VerifRezistCcvCuloriAlbe(const QString& Serie, const QString& Value) {
    Scrie(SetariCatalog(), VerifRezistCcvCuloriAlbe, Serie, Value);
}

// Off for a series without a stored value, and independent of VerifRezistCcv.
bool TSetariNV::Read_VerifRezistStatica(const QString& Serie) const {
    return Citeste<bool>(SetariCatalog(), VerifRezistStatica, Serie);
}
void TSetariNV::Write_VerifRezistStatica(const QString& Serie, bool Value) {
    Scrie(SetariCatalog(), VerifRezistStatica, Serie, Value);
}
