// Stored forms of the records: rows of the machine settings, and results as XML.
//
// An element stands for each record, with the fields that differ from a fresh record as attributes. Records within
// records are its children. Readers skip what they do not know, so that older programs read newer results.
#include "design/definitions/orders/OptiProfileBaza.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/files/ArhivaZip.h"
#include "KSComponents/xml/NVXMLDocument.h"
#include "platform/base/Exception.h"
#include "platform/base/Formate.h"

#include <QBuffer>
#include <limits>
#include <variant>

namespace {

// ---- The fields of each record ----

using TTexte = std::array<QString, 10>;
using TAjustari = std::array<TAjustareOtel, 10>;

// Pairs a field's name with a pointer to the member. The variant lets one constexpr table hold
// fields of different types, and a field of a type that is not in its list does not compile.
template <class R>
struct TCampInregistrare {
    template <class... T>
    using TLoc = std::variant<T R::*...>;
    const char* Nume;
    TLoc<bool, int, qint64, double, QString, TDateTime, TTipProfilSimplu, TModExcludereDomeniu, TTipAjustareConsum,
         TTipImpartPrInDebLaBara, TTexte, TAjustari, TCuloareSimplu, TSetariProfile, TSetariCNC,
         std::vector<TNVNameValuePairStr>, std::vector<TDeOptimizat>, std::vector<TOptimizat>, std::vector<TBaraStoc>>
        Loc;
};

template <class R>
struct TInregistrare; // the record's name and fields

// Specialises TInregistrare for one record. The type's own name becomes the element name in the
// XML, so renaming the type makes readers pass over the elements stored before. The alias R is
// what C relies on.
#define INREGISTRARE(Tip, ...)                                                                                         \
    template <>                                                                                                        \
    struct TInregistrare<Tip> {                                                                                        \
        using R = Tip;                                                                                                 \
        static constexpr const char* Nume = #Tip;                                                                      \
        static constexpr TCampInregistrare<R> Campuri[] = {__VA_ARGS__};                                               \
    };
// The member's name is also its attribute name, and for TSetariCNC the column name looked up in
// the settings row. A renamed member therefore no longer finds its stored values.
#define C(Camp)                                                                                                        \
    { #Camp, &R::Camp }

INREGISTRARE(TCuloareSimplu, C(Baza), C(AplInt), C(AplExt), C(AplFlt))
INREGISTRARE(TAjustareOtel, C(A), C(B))
INREGISTRARE(TNVNameValuePairStr, C(Name), C(Value))
INREGISTRARE(TSetariCNC, C(Initializat), C(DenumireDoc), C(CodSetariMasini), C(DenumireDocVarianta), C(NrStoc),
             C(NrStocResturi), C(NrSetariCNC), C(ExcludereProfile), C(Domeniu1), C(Domeniu2), C(ExNereg),
             C(Doar45Grade), C(ExDomeniu), C(ExInDomeniu), C(ModExcludereDomeniu1), C(ModExcludereDomeniu2),
             C(Deb_ExcludeDomeniuUnghi), C(Deb_ExcludeDomeniuUnghi_U1), C(Deb_ExcludeDomeniuUnghi_U2),
             C(Deb_ExcludeDomeniuUnghi_U1_2), C(Deb_ExcludeDomeniuUnghi_U2_2), C(Deb_ExcludeCompletBoltele),
             C(Deb_ExcludeTotulInAfaraDeBolte), C(Deb_ExcludeCompletBagheteDinRameImpartite),
             C(Deb_ExcludeCompletBagheteDinTocurileImpartite), C(Deb_GrosimeDisc), C(Deb_GrosimeDiscDubla),
             C(Deb_PierdereLaInceput), C(Deb_PierdereLaSfarsit), C(Deb_LungMinIncarcare), C(Deb_LungMaxRest),
             C(Deb_LungRest2), C(Deb_MMAjustareRestInStoc), C(Deb_IndreaptaRest), C(Deb_IndreaptaSiPierderea),
             C(Deb_LMT2_DouaDimDeTaiereDeodata), C(Deb_AdausLaNereg90), C(Deb_AdausLaNereg90_Unghiuri),
             C(Deb_AdausLaNereg90_U1), C(Deb_AdausLaNereg90_U2), C(Opti_InvPrPeBara), C(FaraResturi),
             C(OSinguraLungBara), C(ReorganizareSertar), C(InvStDrLaTocExt), C(SertarBaghetaSeparat), C(ColoaneRastel),
             C(LiniiRastel), C(ColoaneRastel_Toc), C(LiniiRastel_Toc), C(ColoaneRastel_Bagheta), C(LiniiRastel_Bagheta),
             C(DubleazaColoaneSertar), C(DubleazaColoaneSertar_Toc), C(DubleazaColoaneSertar_Bagheta),
             C(ExDomeniu_Sudura), C(ExDomeniu_Sudura2), C(ExDomeniu_Sudura3), C(Domeniu1X_Sudura), C(Domeniu2X_Sudura),
             C(Domeniu1Y_Sudura), C(Domeniu2Y_Sudura), C(Domeniu1X_Sudura2), C(Domeniu2X_Sudura2), C(Domeniu1Y_Sudura2),
             C(Domeniu2Y_Sudura2), C(Domeniu1X_Sudura3), C(Domeniu2X_Sudura3), C(Domeniu1Y_Sudura3),
             C(Domeniu2Y_Sudura3))
INREGISTRARE(TSetariProfile, C(NrMinimBare), C(NrMinimBareDarCuDomeniu2), C(OptimizareDubla),
             C(OptimizareSimplaPeUltimaBaraDacaIntra), C(ComandaUtilaje), C(swDenProfilDinStoc), C(IgnoraMsgFolosit),
             C(SetariModificateManual), C(Domeniu2), C(LungMinCapeti), C(NrBareOdata), C(LimitaVechimeRest), C(Grupare),
             C(GrupaSertarRest), C(CodBacSudura))
INREGISTRARE(TDeOptimizat, C(LungTaiereOrig), C(LungTaiere), C(LungTotal), C(LungInitial), C(LungInterior),
             C(LungBandouFrezat), C(RazaCerc), C(LungOtel), C(LungOtel_Nerotunjit), C(Lung_Alaturi),
             C(LungTaiereAfisata), C(LungTotalAfisata), C(LungInteriorAfisata), C(GrosT), C(LungTotal_GrosT), C(Unghi1),
             C(Unghi2), C(Unghi1Afisat), C(Unghi2Afisat), C(UnghiBeta1), C(UnghiBeta2), C(Unghi1Otel), C(Unghi2Otel),
             C(UnghiA), C(UnghiB), C(CotaManer), C(DornmassBroasca), C(C_OtelA), C(C_OtelB), C(C_DifA), C(C_DifB),
             C(C_DifA_Buza), C(C_DifB_Buza), C(C_SuduraA), C(C_SuduraB), C(C_DifTotA), C(C_DifTotB), C(ExDebInOpti),
             C(swEsteOtel), C(tipBara_ScurtareProfilStart), C(InvSensLaDescExt), C(swUnghi1Null), C(swUnghi2Null),
             C(DeschidereExt), C(EsteDreptunghi), C(EsteInCCV), C(FeroCuBroasca), C(FeroCuArticol1), C(LivrarePeFer),
             C(BaghetaDirectInCadru), C(LungSiUnghiIdenticeCuProfilBaza), C(OrdineGenerare), C(OrdineDebitare),
             C(NrProfilInCadru), C(NrOferta), C(CodUnicComanda), C(CodCicluProd), C(CodUnicOferta), C(PozObj),
             C(PozFerUsa), C(Sertar), C(SertarMax), C(SertarBnd), C(ID_Rama), C(ID_RamaDeLaToc), C(ID_FerUsa),
             C(ID_SertarPrSup), C(Carucior_v2), C(Carucior_v2_FerUsa), C(Carucior_v2_Bnd), C(Carucior_v2_PrSup),
             C(NrBucataFereastra), C(ObjNrBuc), C(NrRama), C(IndexRama), C(GrosimeTermopanDinConsum), C(IDUnicProfil),
             C(IDUnicProfilBaza), C(NrTermopanBagheta), C(NrUnicProfil), C(CodUnicElement), C(PrimulCodUnicElement),
             C(TipProfilSimplu), C(TipProfilSimpluDupaUtilizare), C(DataTabelOferta), C(DataLivrare), C(DataMontaj),
             C(MotivExOpti), C(TipProfil), C(TipProfilPVC), C(Denumire), C(CodPrag), C(DenPrag), C(DenPragScurta),
             C(DenAccesoriu), C(GrupaAcc), C(ObsAccesoriu), C(NrOchi), C(Fero_Marca), C(Fero_Desc), C(Fero_Set),
             C(ObjFeroMarcaCuloare), C(Unghi1Bold), C(Unghi2Bold), C(PozProfil), C(PozProfilSimplu),
             C(PozProfilSimpluRO), C(PozObligProfilOV), C(AreManer), C(DenManer), C(NumeCom), C(NumeClient),
             C(IDUnicClient), C(IDUnicOferta), C(CodInternComanda), C(CodIntern2Comanda), C(CodIntern3Comanda),
             C(CodClient), C(CodPunctOfertare), C(DZ_Cod), C(DZ_Denumire), C(Div1_Cod), C(Label_Cod), C(CampSupXML),
             C(CampSupElmXML), C(ObsOferta), C(OrasLivrare), C(JudetLivrare), C(TaraLivrare), C(Dealer), C(Obiect),
             C(TipObj), C(CodObiect), C(Amplasare), C(ObjObs), C(OptiuniSelFerUsa), C(OptiuniSelComplet), C(ObjSerie),
             C(ObjSubSerie), C(OptionaleFeronerie), C(ImagineObj), C(ID_Sertare_Cercevele), C(ID_Sertare_Cercevele_v2),
             C(ID_Sertare_Bagheta), C(ID_Sertare_Bagheta_Ochi), C(ID_Sertare_BaghetaCuOchi),
             C(ID_Sertare_Bagheta_v2CuOchi), C(ToateSertareleFer), C(ToateCarutSertarV2Fer), C(Sertar_v2),
             C(Sertar_v2_FerUsa), C(Sertar_v2_Bnd), C(Sertar_v2_PrSup), C(CodBaghetaDinConsum),
             C(CodGarnituraGeamDinConsum), C(DimBaghete), C(ObsOchiuri), C(CodPrindereA), C(CodPrindereB),
             C(DenImbinareA), C(DenImbinareB), C(CodPtPrelucrari), C(CNC_Unelte), C(CodOtel), C(DenOtel), C(DenOtelS),
             C(LabelCod), C(LabelVal), C(AjustariOtel), C(CampSupElm))
INREGISTRARE(TOptimizat, C(Lung), C(Bara), C(Profile), C(LungRamas), C(swCeARamasEsteRest), C(swRestulSeTaieInDoua),
             C(LungRest2), C(swCopiat), C(swLMT2), C(swBaraExOpti), C(NrBareGrup), C(SertarRestIntrat),
             C(CodCicluProdRestIntrat), C(NrFisierCNCRestIntrat), C(VechimeRestIntrat), C(IDRestIntrat), C(ID_InStoc),
             C(SertarRestRezultat), C(SertarRest2Rezultat), C(CodCicluProdRestRezultat), C(NrFisierCNCRestRezultat),
             C(IDRestRezultat), C(IDRest2Rezultat), C(ID_InStocRestRezultat), C(ID_InStocRest2Rezultat))
INREGISTRARE(TBaraStoc, C(Lungime), C(StocInitial), C(StocRamas))
INREGISTRARE(TListaProfile, C(Marca), C(SerieBD), C(Serie), C(Cod), C(SufixCod), C(CodMasina), C(CategorieCuloare),
             C(CodCuloare), C(DenCuloare), C(Denumire), C(TipProfil), C(CuloareInt), C(CuloareExt),
             C(CodCuloareAfisata), C(CuloareAfisata), C(Culoare), C(TipProfilSimplu), C(C_Total), C(C_Latime),
             C(C_Buza), C(StocBare), C(StocCapeti), C(BareRamase), C(Setari), C(SetariCNC), C(Opti), C(ExOpti),
             C(NrRamaseDupaOpti), C(IndiceOpti), C(swPierdereMinProgresiva), C(swDeOptiInitSortatInvers), C(LungBaraOK),
             C(vPierdere), C(vCapeti), C(vNrCapetiIn), C(vLungCapetiOut), C(vNrCapetiOut), C(vNrBareIn),
             C(vNrBareInMinim), C(NrStoc), C(NrStocResturi), C(OptiPtConsum), C(ImpartPrInDebLaBara),
             C(swOtelBucatiProprii), C(LungBaraMax), C(BareStoc))

#undef C

// A field without an entry would be lost from every stored result: the tables have as many as the records have members.
struct TOricare {
    // Converts to whatever type a member needs. It has no body because it is used only in an
    // unevaluated requires expression.
    template <class T>
    operator T() const;
};
// Tells whether R can be brace-initialised from as many values as there are indices.
// TAjustareOtel, with A and B, accepts two values and refuses three.
template <class R, std::size_t... I>
constexpr bool AreMembri(std::index_sequence<I...>) {
    return requires { R{(void(I), TOricare())...}; };
}
// As many initialisers as table entries must fit and one more must not, which pins the number of
// members exactly. It compares counts, not names.
template <class R>
constexpr bool TabelComplet() {
    constexpr std::size_t n = std::size(TInregistrare<R>::Campuri);
    return AreMembri<R>(std::make_index_sequence<n>()) && !AreMembri<R>(std::make_index_sequence<n + 1>());
}
// Adding a member to one of these records stops the compile here until its table gets an entry
// too.
static_assert(TabelComplet<TAjustareOtel>() && TabelComplet<TNVNameValuePairStr>() && TabelComplet<TSetariCNC>() &&
              TabelComplet<TSetariProfile>() && TabelComplet<TDeOptimizat>() && TabelComplet<TOptimizat>() &&
              TabelComplet<TBaraStoc>() && TabelComplet<TListaProfile>());

// Calls f in table order with the typed member pointer, so overloads on the field's type decide
// what happens to it. std::visit instantiates f for every alternative of the variant, so f must
// compile even for types that R has no field of.
template <class R, class F>
void PentruFiecareCamp(F f) { // f(name, place in the record)
    constexpr auto& campuri = TInregistrare<R>::Campuri;
    static const std::vector<QString> nume = [] { // a list has thousands of pieces with the same names
        std::vector<QString> n;
        for (const auto& camp : campuri) n.push_back(QString::fromLatin1(camp.Nume));
        return n;
    }();
    for (std::size_t i = 0; i < std::size(campuri); ++i) std::visit([&](auto loc) { f(nume[i], loc); }, campuri[i].Loc);
}

// ---- Values as texts ----

constexpr int NrValori(TTipProfilSimplu) { return int(TTipProfilSimplu::RamaSudataAcc) + 1; }
// The upper limit for ordinals read from text. The argument only selects the overload:
// TTipProfilSimplu takes the non-template one above, which counts up to RamaSudataAcc, so a value
// added after that one would be ignored on reading.
template <class E>
constexpr int NrValori(E) {
    return NrMembri<E>();
}

// Types that fit in one attribute. Being constrained, the overloads for them win over the
// unconstrained ones for nested records, which would otherwise match equally well.
template <class T>
concept CValoare =
    std::is_arithmetic_v<T> || std::is_enum_v<T> || std::is_same_v<T, QString> || std::is_same_v<T, TDateTime>;

QString InText(const QString& v) { return v; }
QString InText(double v) { return FloatInTextExact(v); }
// A date travels as its floating-point number, and DinText turns it back with FromDouble.
QString InText(TDateTime v) { return FloatInTextExact(v.ToDouble()); }
// Booleans become 0 or 1 and enums their ordinal. Reordering the members of an enum would change
// the meaning of results already stored.
template <class T>
requires std::is_integral_v<T> || std::is_enum_v<T> QString InText(T v) { return QString::number(qint64(v)); }

// The one way out for content that cannot be read. Callers count on it not returning: they use the
// checked value or pointer right after the test.
[[noreturn]] void Necunoscut() { throw Exception(u"Rezultat de optimizare necunoscut"_s); }

// Turns a failed parse into the exception, so a malformed number is not silently replaced by a
// default.
template <class T>
T SauNecunoscut(const std::optional<T>& v) {
    if (!v) Necunoscut();
    return *v;
}

void DinText(const QString& text, QString& v) { v = text; }
// The decimal point is given explicitly, to match the stored form.
void DinText(const QString& text, double& v) { v = SauNecunoscut(TextInFloat(text, u'.')); }
void DinText(const QString& text, TDateTime& v) {
    v = TDateTime::FromDouble(SauNecunoscut(TextInFloat(text, u'.')));
    // Numbers below 1 in size, such as 0.5, name no day and pass without this test.
    if (std::abs(v.ToDouble()) >= 1 && v.Date().IsZero()) Necunoscut(); // a value outside the calendar has no day
}
// Parses as 64 bits first and narrows only after a check. 4294967296 in an int field is refused
// instead of wrapping to 0.
template <class T>
requires std::is_integral_v<T> || std::is_enum_v<T>
void DinText(const QString& text, T& v) {
    const qint64 n = SauNecunoscut(TextInIntreg64(text));
    if constexpr (std::is_enum_v<T>) {
        // An ordinal outside the enum leaves v untouched, so the field keeps the value of a fresh
        // record while the rest of the result is still read.
        if (n >= 0 && n < NrValori(T())) v = T(n); // a newer program may have more
    } else {
        // std::in_range does not accept bool, so a boolean is checked against the range of int.
        // Any number in it other than 0 then reads as true.
        if (!std::in_range<std::conditional_t<std::is_same_v<T, bool>, int, T>>(n)) Necunoscut();
        v = T(n);
    }
}

// ---- Records as elements ----

template <class R>
void Scrie(TNVXMLNode& nod, const R& r);

// A value equal to the default leaves no attribute, and the reader fills the gap with its own
// default. Changing a field's default therefore changes what older stored results mean.
template <CValoare T>
void ScrieCamp(TNVXMLNode& nod, const QString& nume, const T& v, const T& implicit) {
    // An infinite or NaN value is left out, so it comes back as the default.
    if constexpr (std::is_floating_point_v<T>)
        if (!std::isfinite(v)) return; // no reader would take it
    if (v != implicit) nod.SetAttribute(nume, InText(v));
}
// Each text gets its own attribute, the index appended to the field name: item 3 of a field X goes
// to X3. No other field of the record may bear such a name. Empty texts are left out.
template <std::size_t N>
void ScrieCamp(TNVXMLNode& nod, const QString& nume, const std::array<QString, N>& v, const std::array<QString, N>&) {
    for (std::size_t i = 0; i < N; ++i)
        if (!v[i].isEmpty()) nod.SetAttribute(nume + QString::number(i), v[i]);
}
template <class S>
void ScrieInregistrare(TNVXMLNode& nod, const S& s) {
    Scrie(*nod.AddChild(QLatin1StringView(TInregistrare<S>::Nume)), s);
}
// The child is named after the record's type and the field name is dropped. A record can thus hold
// only one field of a given record type, or reading would mix them. The child is written even when
// all its fields have their defaults.
template <class S>
void ScrieCamp(TNVXMLNode& nod, const QString&, const S& v, const S&) {
    ScrieInregistrare(nod, v);
}
// Items become consecutive children in list order, with no element around them. An empty list
// leaves no trace.
template <class S>
void ScrieCamp(TNVXMLNode& nod, const QString&, const std::vector<S>& v, const std::vector<S>&) {
    for (const S& s : v) ScrieInregistrare(nod, s);
}
// A child carries no index, so its position among its siblings is its place in the array. If only
// item 2 differs from zero, all N are written, to keep it third. If all are zero, none is written.
template <std::size_t N>
void ScrieCamp(TNVXMLNode& nod, const QString&, const std::array<TAjustareOtel, N>& v,
               const std::array<TAjustareOtel, N>&) {
    if (std::all_of(v.begin(), v.end(), [](const TAjustareOtel& a) { return a.EsteZero(); })) return;
    for (const TAjustareOtel& a : v) ScrieInregistrare(nod, a);
}

// The reference for defaults is one value-initialised record per type, built on first use and read
// through the same member pointer as r.
template <class R>
void Scrie(TNVXMLNode& nod, const R& r) {
    [[maybe_unused]] static const R proaspat{};
    PentruFiecareCamp<R>([&](const QString& nume, auto loc) { ScrieCamp(nod, nume, r.*loc, proaspat.*loc); });
}

// Declared ahead because the overloads below call it for nested records, and it calls them in
// turn.
template <class R>
void Citeste(const TNVXMLNode& nod, R& r);

// Goes through the direct children in document order and passes over those with another element
// name.
template <class S, class F>
void PentruFiecareCopil(const TNVXMLNode& nod, F f) {
    for (int i = 0; i < nod.NodesCount(); ++i)
        if (nod.GetNode(i)->Name() == QLatin1StringView(TInregistrare<S>::Nume)) f(*nod.GetNode(i));
}

// A missing attribute leaves v as it is, so the record passed in must be freshly built for the
// defaults to hold.
template <CValoare T>
void CitesteCamp(const TNVXMLNode& nod, const QString& nume, T& v) {
    if (nod.HasAttribute(nume)) DinText(nod.GetAttribute(nume), v);
}
// Reads every item without asking whether the attribute exists. The writer skips empty texts, so
// this counts on GetAttribute giving an empty text for a missing one.
template <std::size_t N>
void CitesteCamp(const TNVXMLNode& nod, const QString& nume, std::array<QString, N>& v) {
    for (std::size_t i = 0; i < N; ++i) v[i] = nod.GetAttribute(nume + QString::number(i));
}
// Without a matching child v keeps its value. With several, each is read over the one before.
template <class S>
void CitesteCamp(const TNVXMLNode& nod, const QString&, S& v) {
    PentruFiecareCopil<S>(nod, [&](const TNVXMLNode& copil) { Citeste(copil, v); });
}
// Each child gets a new record from emplace_back, whose defaults stand in for missing attributes.
// The list is not cleared first, so the caller passes an empty one.
template <class S>
void CitesteCamp(const TNVXMLNode& nod, const QString&, std::vector<S>& v) {
    PentruFiecareCopil<S>(nod, [&](const TNVXMLNode& copil) { Citeste(copil, v.emplace_back()); });
}
template <std::size_t N>
void CitesteCamp(const TNVXMLNode& nod, const QString&, std::array<TAjustareOtel, N>& v) {
    std::size_t i = 0;
    PentruFiecareCopil<TAjustareOtel>(nod, [&](const TNVXMLNode& copil) {
        // Children beyond the N places are ignored, and places without a child keep their values.
        if (i < N) Citeste(copil, v[i++]);
    });
}

// Walks the table, not the attributes present, so an unknown attribute is never looked at. A
// malformed value throws midway and leaves r partly filled.
template <class R>
void Citeste(const TNVXMLNode& nod, R& r) {
    PentruFiecareCamp<R>([&](const QString& nume, auto loc) { CitesteCamp(nod, nume, r.*loc); });
}

} // namespace

// ---- Results ----

static const QString ElementRezultat = u"ListaProfile"_s;
// Takes the place of the four length bytes that qCompress puts in front, and tells packed results
// from plain XML.
static constexpr QByteArrayView MarcajImpachetat("OPTZ");

// Returns nothing where there is no result.
static QByteArray XmlulRezultatului(QByteArray continut) {
    // Content of up to 5 bytes counts as no result; from 6 bytes on it must be readable.
    constexpr int FaraRezultat = 5; // bytes
    // ZIP data begins with these letters. It is unpacked before the other tests, so what the
    // archive holds may itself be empty, packed or plain.
    if (continut.startsWith("PK")) continut = DezarhiveazaInStream(continut);
    if (continut.size() <= FaraRezultat) return {};
    if (!continut.startsWith(MarcajImpachetat)) return continut;
    // The four zeros: a length that qUncompress works without.
    QByteArray xml = qUncompress(QByteArray(4, '\0') + continut.sliced(MarcajImpachetat.size()));
    // qUncompress gives an empty array for damaged data. Returned as it is, that would pass for
    // the absence of a result.
    if (xml.isEmpty()) Necunoscut();
    return xml;
}

// An empty list comes back both for no result and for a result without lists. Content that does
// not load as XML or lacks the root element throws.
std::vector<TListaProfile> CitesteListaProfileDinStream(const QByteArray& continut) {
    std::vector<TListaProfile> liste;
    QByteArray xml = XmlulRezultatului(continut);
    if (xml.isEmpty()) return liste;
    QBuffer buffer(&xml);
    buffer.open(QIODevice::ReadOnly);
    TNVXMLDocument document;
    const TNVXMLNode* radacina = document.LoadFromStream(buffer) ? document.FindNode(ElementRezultat) : nullptr;
    if (!radacina) Necunoscut();
    // The root is treated as a record with a single list field. The list overload does not use the
    // field name, so it is left empty.
    CitesteCamp(*radacina, {}, liste);
    return liste;
}

// A cheap search in the text, without building the XML tree. The quotes make it match whole
// values: 57 is sought as ="57", which ="157" and ="570" do not contain. The number may belong to
// any attribute, so a hit only means that the plan is worth reading in full. Throws on damaged
// packed content.
bool RezultatulContine(const QByteArray& continut, const std::vector<qint64>& numere) {
    const QByteArray xml = XmlulRezultatului(continut);
    return std::ranges::any_of(numere,
                               [&xml](qint64 numar) { return xml.contains("=\"" + QByteArray::number(numar) + '"'); });
}

// The inverse of CitesteListaProfileDinStream. An empty list still produces the root element, so
// it reads back as an empty list and not as an error.
QByteArray ScrieListaProfileInStream(const std::vector<TListaProfile>& liste, bool comprimat) {
    TNVXMLDocument document;
    ScrieCamp(*document.AddChild(ElementRezultat), {}, liste, {});
    QByteArray xml;
    QBuffer buffer(&xml);
    buffer.open(QIODevice::WriteOnly);
    document.SaveToStream(buffer);
    // The first four bytes from qCompress are the length. They give way to the mark, and
    // XmlulRezultatului puts zeros in their place before unpacking.
    return comprimat ? MarcajImpachetat.toByteArray() + qCompress(xml).sliced(4) : xml;
}

// Null means that nothing was added under the key, while an empty list means that a blob without
// results was. The pointer leads to the cached list itself, whose content a later Add under the
// same key replaces.
const std::vector<TListaProfile>* TCacheOptimizari::GetOpti(const QString& cheie) const {
    const auto rezultat = FRezultate.find(cheie);
    return rezultat == FRezultate.end() ? nullptr : &rezultat->second;
}

// Reading comes before FRezultate is touched. If the blob is unreadable, the exception leaves any
// earlier entry in place and creates no empty one.
void TCacheOptimizari::Add(const QString& cheie, const QByteArray& blob) {
    std::vector<TListaProfile> liste = CitesteListaProfileDinStream(blob);
    FRezultate[cheie] = std::move(liste);
}

// ---- Machine settings ----

static void DinCamp(const TDataSet& ds, const QString& camp, QString& v) { v = CitesteCampText(ds, camp); }
static void DinCamp(const TDataSet& ds, const QString& camp, int& v) { v = CitesteCampInt(ds, camp, 0); }
static void DinCamp(const TDataSet& ds, const QString& camp, double& v) { v = CitesteCampFloat(ds, camp, 0); }
static void DinCamp(const TDataSet& ds, const QString& camp, bool& v) { v = CitesteCampBool(ds, camp, false); }
// An ordinal that matches no member becomes ModExDomeniu_Ext.
static void DinCamp(const TDataSet& ds, const QString& camp, TModExcludereDomeniu& v) {
    v = MembruDinOrdinal<TModExcludereDomeniu>(CitesteCampInt(ds, camp, 0)).value_or(ModExDomeniu_Ext);
}

// Needed because PentruFiecareCamp instantiates the call for every type of the variant. It also
// means that a new TSetariCNC field of a type without its own overload above would compile but
// keep its default.
template <class T>
static void DinCamp(const TDataSet&, const QString&, T&) {} // the settings have no such fields

// Reads the row on which the query stands. Without a query, the settings come back as built, and
// Initializat is not set here.
TSetariCNC CitesteSetariCNCDinQuery(const TDataSet* query, const QString& varianta, int tipVedere) {
    TSetariCNC setari;
    if (!query) return setari;
    // Every field is looked up under its own name, including those that the lines below fill from
    // elsewhere. These assignments must therefore stay after the loop, or it would overwrite them.
    PentruFiecareCamp<TSetariCNC>([&](const QString& nume, auto loc) { DinCamp(*query, nume, setari.*loc); });
    setari.Initializat = true;
    setari.DenumireDocVarianta = varianta;
    // This column and the next have names that differ from their fields, so the loop cannot find
    // them.
    setari.NrSetariCNC = CitesteCampInt(*query, u"NrSetariOpti"_s, 0);
    setari.OSinguraLungBara = CitesteCampBool(*query, u"swOSinguraLungBara"_s, false);

    // The upper limit counts only when it exceeds Deb_LungRest2: 1200 with 600 stays, while 500
    // with 600, or 0, becomes the largest int.
    if (setari.Deb_LungMaxRest == 0 || setari.Deb_LungMaxRest <= setari.Deb_LungRest2)
        setari.Deb_LungMaxRest = std::numeric_limits<int>::max(); // remainders are not cut in two
    if (tipVedere == wsFromInside_DoorDIN) setari.InvStDrLaTocExt = false;
    // Overrides whatever the row holds for SertarBaghetaSeparat.
    if (setari.Deb_LMT2_DouaDimDeTaiereDeodata) setari.SertarBaghetaSeparat = true;
    return setari;
}
