// The texts of Mesaje.inc as fields, by name, by number and as the words for stored keywords.
#include "containers/NVTrsStringsV2.h"

#include "platform/base/NVLog.h"

#include <QStringView>

namespace {

using TCamp = QString TNVTrsStringsV2::*;

// Ties each message of Mesaje.inc to a field of TNVTrsStringsV2 through one table of identifier,
// Romanian text and pointer to member. Traduce walks that table and refills the fields for a
// language. The look-ups by name, number or stored keyword hold pointers to members instead of
// texts, so they are built once, serve all objects and follow each change of language.
struct TMesaj {
    QStringView Identificator, TextRO;
    TCamp Camp;
};

// The prefix u"" joins with the quoted identifier into one UTF-16 literal. These literals last as
// long as the program, which TextFix relies on. An entry without a field of the same name does not
// compile.
constexpr TMesaj Mesaje[] = {
#define MESAJ(identificator, text) {u"" #identificator, u"" text, &TNVTrsStringsV2::identificator},
#include "containers/Mesaje.inc"
#undef MESAJ
};

// The numbers by which link rules and function library report.
constexpr struct {
    int Numar;
    TCamp Camp;
} Numerotate[] = {
    {541, &TNVTrsStringsV2::rsNuExistaInBazaDeDate},
    {701, &TNVTrsStringsV2::rsNuExistaFunctiaX},
    {739, &TNVTrsStringsV2::rsXNuExistaCategorieConsumX},
    {744, &TNVTrsStringsV2::rsNuExistaCuloareaX},
    {745, &TNVTrsStringsV2::rsNuExistaCuloareaIntX},
    {746, &TNVTrsStringsV2::rsNuExistaCuloareaExtX},
    {749, &TNVTrsStringsV2::rsProfilulXCurbatFaraManopera},
    {760, &TNVTrsStringsV2::rsXApelRecursiv},
    {902, &TNVTrsStringsV2::rsXNuExistaFunctia},
    {903, &TNVTrsStringsV2::rsXEroareDeSintaxa},
    {904, &TNVTrsStringsV2::rsXFunctiaXNecesitaXParametrii},
    {905, &TNVTrsStringsV2::rsXFunctiaXNecesitaNrParDeParametrii},
    {906, &TNVTrsStringsV2::rsXFunctiaXNecesitaNrImparDeParametrii},
    {907, &TNVTrsStringsV2::rsXFunctiaXNecesita1Sau2Parametrii},
    {908, &TNVTrsStringsV2::rsXFunctiaXNecesitaXSauXParametrii},
    {909, &TNVTrsStringsV2::rsXFunctiaXNecesitaMinimXParametrii},
    {910, &TNVTrsStringsV2::rsXFunctiaXNecesitaMaximXParametrii},
    {911, &TNVTrsStringsV2::rsXNuExistaArticolulCuCodulX},
    {912, &TNVTrsStringsV2::rsXNuExistaArticolulCuCodulXCatCulX},
    {913, &TNVTrsStringsV2::rsXNuExistaPretulPentruXCategoriiPretXXXX},
    {914, &TNVTrsStringsV2::rsXParametrulXDinXTrebuieSaFieNumarIntreg},
    {915, &TNVTrsStringsV2::rsXParametrulXDinXTrebuieSaFieNumarRealCuPunct},
    {916, &TNVTrsStringsV2::rsXParametrulXDinXTrebuieSaAibaDoarValorileX},
    {917, &TNVTrsStringsV2::rsXParametrulXNuEsteDefinitPtX},
    {918, &TNVTrsStringsV2::rsXNuExistaCodCuloareSimilarXlaCuloareaX},
    {919, &TNVTrsStringsV2::rsXNuExistaCuloareaXLaSeriaX},
    {920, &TNVTrsStringsV2::rsXNuExistaCuloarePlacareXLaSeriaX},
    {921, &TNVTrsStringsV2::rsXFunctiaXSePunePeProfilDinFereastra},
    {922, &TNVTrsStringsV2::rsXFunctiaXSePoateFolosiLaFerestreSauPanouri},
    {923, &TNVTrsStringsV2::rsXNuEsteDefinitProfilulDistantierX},
    {925, &TNVTrsStringsV2::rsProfilulXAreArmaturaSeIgnoraFunctiile},
    {927, &TNVTrsStringsV2::rsXFunctiaXSePoateFolosiDoarLaCcv},
    {928, &TNVTrsStringsV2::rsXFunctiaXSePoateFolosiDoarLaAcc},
    {929, &TNVTrsStringsV2::rsXSufixLENDinXNuEsteValid},
    {930, &TNVTrsStringsV2::rsXSufixLENDeMaiMulteOriInX},
    {931, &TNVTrsStringsV2::rsXArmaturaXNuSePuneLungimeX},
    {938, &TNVTrsStringsV2::rsValutaDeBazaXAreValoarea0},
    {939, &TNVTrsStringsV2::rsNuExistaXInTabelulDeValuta},
    {940, &TNVTrsStringsV2::rsExpresieEronataLaAccesorii},
    {1137, &TNVTrsStringsV2::rsErrorVariabilaXInexistenta},
};

constexpr TCamp ProfileT[] = {
    &TNVTrsStringsV2::vtpBandou,        &TNVTrsStringsV2::vtpBandouC, &TNVTrsStringsV2::vtpBandouT,
    &TNVTrsStringsV2::vtpBandouCFaraBg, &TNVTrsStringsV2::vtpSprosT,  &TNVTrsStringsV2::vtpSprosT_C,
};

// A text that stays in the program: no copy is made.
QString TextFix(QStringView text) { return QString::fromRawData(text.data(), text.size()); }

// A word that tables and orders store, and the message that shows it.
struct TCuvant {
    QString Cheie;
    TCamp Camp;
};

// The stored word is the identifier without its first three letters, "vtpBandou" giving "Bandou",
// except for those listed here: "vtpSipca" is stored as "Bagheta". Renaming such an identifier
// therefore changes which stored words are recognised.
std::vector<TCuvant> CuvinteTipProfil() {
    constexpr struct {
        QStringView Identificator, Cheie;
    } altfel[] = {{u"vtpSipca", u"Bagheta"},
                  {u"vtpPrSupSipca", u"PrSupBagheta"},
                  {u"vtpBandouCFaraBg", u"BandouFaraBg"},
                  {u"vtpFeronerie_DimDebGen", u"Feronerie"}};
    std::vector<TCuvant> cuvinte;
    for (const TMesaj& mesaj : Mesaje) {
        if (!mesaj.Identificator.startsWith(u"vtp")) continue;
        QStringView cheie = mesaj.Identificator.sliced(3);
        for (const auto& alt : altfel)
            if (alt.Identificator == mesaj.Identificator) cheie = alt.Cheie;
        // The key points at a literal, not into the local list, and so stays valid after the
        // return.
        cuvinte.push_back({TextFix(cheie), mesaj.Camp});
    }
    return cuvinte;
}

const std::vector<TCuvant>& TipuriProfil() {
    static const std::vector<TCuvant> cuvinte = CuvinteTipProfil();
    return cuvinte;
}

const std::vector<TCuvant>& UnitatiDeMasura() {
    static const std::vector<TCuvant> cuvinte = [] {
        std::vector<TCuvant> unitati;
        // Units are stored as their Romanian text, so here the text is the key and not the
        // identifier. Changing a Romanian text in Mesaje.inc changes the word that is recognised.
        for (const TMesaj& mesaj : Mesaje)
            if (mesaj.Identificator.startsWith(u"rsUM_")) unitati.push_back({TextFix(mesaj.TextRO), mesaj.Camp});
        return unitati;
    }();
    return cuvinte;
}

// When not strict, " bandou " equals "Bandou"; strict comparison takes them as different.
bool Egale(const QString& a, const QString& b, bool strict) {
    return strict ? a == b : QStringView(a).trimmed().compare(QStringView(b).trimmed(), Qt::CaseInsensitive) == 0;
}

// The first matching word decides. An unknown text comes back exactly as given, with its spaces.
QString TraduceCuvant(const TNVTrsStringsV2& mesaje, const std::vector<TCuvant>& cuvinte, const QString& text,
                      bool strict) {
    for (const TCuvant& cuvant : cuvinte)
        if (Egale(cuvant.Cheie, text, strict)) return mesaje.*cuvant.Camp;
    return text;
}

} // namespace

// FTrsFN must exist before Traduce, which hands it the search function. The call fills all fields
// with Romanian, so they can be used before a language is chosen.
TNVTrsStringsV2::TNVTrsStringsV2() : FTrsFN(std::make_unique<TNVTrsFieldNameV2>(*this)) { Traduce({}); }

TNVTrsStringsV2::~TNVTrsStringsV2() = default;

QString TNVTrsStringsV2::Text(const QString& identificator) const {
    static const QHash<QString, TCamp> dupaNume = [] {
        QHash<QString, TCamp> campuri;
        for (const TMesaj& mesaj : Mesaje) campuri.insert(mesaj.Identificator.toString().toLower(), mesaj.Camp);
        return campuri;
    }();
    // An unknown identifier gives a null pointer and then an empty text, which TranslateFieldName
    // takes as the sign to search further.
    const TCamp camp = dupaNume.value(identificator.toLower(), nullptr);
    return camp ? this->*camp : QString();
}

QString TNVTrsStringsV2::MesajNumerotat(int numar) const {
    for (const auto& mesaj : Numerotate)
        if (mesaj.Numar == numar) return this->*mesaj.Camp;
    // An unlisted number is shown itself: 999 gives "999".
    return QString::number(numar);
}

void TNVTrsStringsV2::Traduce(const TCautaTraducere& cauta) {
    const QString valoare = u"%s"_s;
    for (const TMesaj& mesaj : Mesaje) {
        const QString textRO = TextFix(mesaj.TextRO);
        // Set first in any case: without a usable translation the Romanian text stands, and
        // nothing remains of the language before.
        this->*mesaj.Camp = textRO;
        if (!cauta) continue;
        const QString identificator = TextFix(mesaj.Identificator);
        const std::optional<QString> tradus = cauta(identificator, textRO);
        if (!tradus) continue;
        // FormateazaMesaj fills the places by position. Were a translation with one "%s" accepted
        // for a text with two, the second value would vanish from the message, so the Romanian
        // text is kept and the case logged.
        if (tradus->count(valoare) == textRO.count(valoare))
            this->*mesaj.Camp = *tradus;
        else
            TNVLog::ScrieInLog(u"Traducere cu alt numar de valori: %1 = %2"_s.arg(identificator, *tradus));
    }
    // An empty function is passed on as well; otherwise field captions would go on searching the
    // tables after a return to Romanian.
    FTrsFN->FCauta = cauta;
}

QString TNVTrsStringsV2::TraduceTipFerUsaDinRO(const QString& tip) const {
    if (tip == u"Fereastra") return toFereastra;
    if (tip == u"Usa") return toUsa;
    if (tip == u"UsaBalcon") return toUsaBalcon;
    return tip;
}

QString TNVTrsStringsV2::TraduceTipProfilDinRO(const QString& tip, bool strict) const {
    return TraduceCuvant(*this, TipuriProfil(), tip, strict);
}

// Compares with the words of the current language and gives back the stored one. If two types
// share a translation, the one that comes first in Mesaje.inc is returned.
QString TNVTrsStringsV2::TraduceTipProfilInRO(const QString& tradus, bool strict) const {
    for (const TCuvant& cuvant : TipuriProfil())
        if (Egale(this->*cuvant.Camp, tradus, strict)) return cuvant.Cheie;
    return tradus;
}

QString TNVTrsStringsV2::TraduceUM_DinRO(const QString& um, bool strict) const {
    return TraduceCuvant(*this, UnitatiDeMasura(), um, strict);
}

// Expects the word as shown in the current language, spelled exactly, not the stored keyword.
bool TNVTrsStringsV2::Trs_ProfilT(const QString& tip) const {
    return std::ranges::any_of(ProfileT, [&](TCamp camp) { return tip == this->*camp; });
}

QString FormateazaMesaj(const QString& text, const QStringList& valori) {
    QString rezultat;
    qsizetype inceput = 0;
    for (qsizetype i = 0, loc; (loc = text.indexOf(u"%s", inceput)) >= 0; ++i) {
        rezultat += QStringView(text).sliced(inceput, loc - inceput);
        // A missing value leaves its place empty and surplus ones are ignored: "%s: %s" with the
        // single value "A" gives "A: ".
        rezultat += valori.value(i);
        // Goes on behind the place in the original text, so a "%s" inside a value is not filled in
        // turn. In "Usa %s" the place is found at 4 and the search continues at 6.
        inceput = loc + 2;
    }
    rezultat += QStringView(text).sliced(inceput);
    return rezultat;
}
