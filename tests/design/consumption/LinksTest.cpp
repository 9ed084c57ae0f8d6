// What a link text charges is what it cuts: the same lines run for the consumption and are read for the cutting list.
#include "containers/FolderCache.h"
#include "design/bom/rules/Regula.h"
#include "design/bom/scripts/ScriptFunctii.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/definitions/parts/OtelDebitare.h"
#include "design/model/accessories/ProfileSupLatura.h"
#include "design/model/accessories/ProfileSupPeLaturi.h"
#include "design/model/panel/ProfilLegatura.h"
#include "tests/design/consumption/ConsumptionBench.h"
#include "tests/design/support/ShapedWindow.h"

#include <QSet>

namespace {

struct TCall {
    const char* Rule;
    const char* Parameters;
};

// The rules whose articles are cut. A60 and L60 stand for derived profiles, R61 and R62 for steels.
const TCall Cut[] = {
    {"mlPerml", "A60, 30.5"},
    {"mlPermlCul", "A60, 30"},
    {"mlPermlAlb", "A60, C_otel"},
    {"mlPermlPrCompensare", "A60"},
    {"ProfilExp", "A60, parent, (L + REINFL)/1000, 2"},
    {"ifCCV_LmC", "C60, L60, 6"},
    {"ifCCV_LmCActiv", "C60, L60, 6"},
    {"ifCCV_LmCInactiv", "C60, L60, 6"},
    {"ifCCV_LmC2", "X, C60, L60, 6"},
    {"ifCCV_LmC4", "X, X, X, C60, L60, 6"},
    {"ifCcvCFSiRama", "A60, 10"},
    {"Otel", "R62"},
    {"Otel2", "R61, 0, R62, 1000"},
    {"Otel3", "StDr, R61, 0, R62, 1000"},
    {"OtelCcv", "R61, R62"},
    {"OtelCcv2", "StDr, OBS OBD, R61, 0"},
    {"OtelCcvUsa", "R61, R62"},
    {"OtelCcvButuc", "R61, R62"},
};

// Labour, small parts, gaskets and what glass, hardware and installation take: nobody cuts these by the list of profiles.
const char* const ChargedOnly =
    "DibluPerLFer VolumPerPFer DibluPerLPanou VolumPerPPanou BucPerMPFer BucPerArt BucPerArtCul BucPerArtCulFix "
    "BucPerBuc BucPerml BucPermlReal gPerPer KgPerPer BucPerMP ifRamaBucPerArt ifRamaBucPerArt2 ifUsaPBucPerArt "
    "mlPermlGeam mlPerPer mlPermp mlPermlDistTerm BucPerBucDistTerm OtelAles LegaturaT LegaturaT2 Obiect MT MM MG "
    "MSudura4 MDebTC2_1U MDebBnd1U MFrezareBnd MRegNereg MLObj MSp Picuratori ifJosmlPerml ifJosmlPermlMobil "
    "ifCcvIntSiRama ifCcvRama1 TijaCremon TeuSp CruceSp CapatSp";

// Without "If" or "+if", with their own parameters. Each is tried as it stands and negated.
const TCall Wrapping[] = {
    {"SubSerie", "Standard, "},
    {"Stulp", ""},
    {"CodStulp", "V60, "},
    {"Prag", ""},
    {"TipPrPrag", ""},
    {"CodPrag", "P60, "},
    {"Rama", "T60, "},
    {"Ccv", "C60, "},
    {"DelivOnWnd", ""},
    {"WithInstallation", ""},
    {"AdditionalBaseColor", "INT, Alb, "},
    {"Position", "H, "},
    {"Option", "Colt intarit, "},
    {"SalesAreas", "B, "},
    {"CreationSalesAreas", "B, "},
};
const TCall Ending[] = {
    {"CCV", "int"},         {"Stulp", "V60"},         {"StulpCCV", "V60, C60"},
    {"Toc", "PARENT, Toc"}, {"SalesAreas", "B"},      {"CreationSalesAreas", "B"},
    {"Serie", "Sigma 60"},  {"SubSerie", "Standard"}, {"OptFer", "SIG2"},
    {"GrupaOptFer", "SIG"},
};

// The row whose link text is under test.
struct TElement {
    const char* Code;
    bool Accessory = false;
};
const TElement LinkedElements[] = {{"T60"}, {"C60"}, {"B60"}, {"I60"}, {"SPR", true}};

// Three panels of two windows with a connecting profile, two windows with a transom, and accessories in all three lists.
// Nothing is added for welding, so that all lengths are comparable.
class LinkTexts : public TConsumptionBench {
protected:
    LinkTexts() {
        Settings.Write_CotaSudura(u"Sigma 60"_s, 0);
        Settings.SetZoneOfertareUser(u"A"_s);
        Order->FDateCreare.ZoneOf = u"A"_s;
        Change(Tab.cdsProfile, {}, {{u"Functii"_s, QVariant()}});
        const TPerechi cut{{u"DimDebitare"_s, u"X"_s}};
        Change(Tab.cdsAccesorii, u"Cod_Mag='SPR'"_s, {cut[0], {u"Functii"_s, QVariant()}});
        Change(Tab.cdsAccesoriiComp, u"Cod_Mag='CLM'"_s, {cut[0], {u"UM"_s, u"m"_s}});
        TPanou& panel = AddPanelOfTwo(*Order);
        panel.SetNrBucati(3);
        panel.GetProfileLegatura(0)->SetLivrarePeFer(true);
        TFereastraUsa& window = AddTransomOverSash(*Order);
        window.SetNrBucati(2);
        AddAccessory(*Order->FAccesorii, u"Set prindere"_s, u"functii"_s, 3, 1200, 700).Montaj = true;
        AddAccessory(*panel.FAccesorii, u"Set prindere"_s, u"functii"_s, 2, 1500, 700).LivrarePeFer = true;
        AddAccessory(*window.FAccesorii, u"Set prindere"_s, u"functii"_s, 1, 800, 700);
    }

    void SetText(const TElement& element, const QString& text) {
        const QString filter = u"Cod_Mag='%1'"_s.arg(QString::fromUtf8(element.Code));
        Change(element.Accessory ? Tab.cdsAccesorii : Tab.cdsProfile, filter, {{u"Functii"_s, text}});
    }

    static void AddAddOn(TFereastraUsa& window, const QString& code) {
        TLatura& top = *window.FFormaNereg->LaturaSus();
        auto addOn = std::make_unique<TProfilSupLatura>(*window.FVarNV, &window, 0, TTipProfilSupLatura::Profil, false);
        addOn->FLivrarePeFer = true;
        TProfil& profile = addOn->FProfil;
        profile = *window.PProfilToc();
        profile.Cod = code;
        profile.TipProfil = profile.TipProfilConsDeb = u"AdausToc"_s;
        top.FProfileSupLatura->Add(std::move(addOn), true);
        window.FPrSup->Recalculeaza();
    }

    // The calls of the element's cut rules, each behind the conditions.
    static QStringList Lines(const TElement& element, const QString& conditions = {}) {
        const auto line = [&](const QString& rule, const QString& parameters) {
            return conditions.isEmpty() ? u"%1(%2)"_s.arg(rule, parameters)
                                        : u"%1%2, %3)"_s.arg(conditions, rule, parameters);
        };
        if (element.Accessory) return {line(u"AccExp"_s, u"CLM, X/1000, 2"_s)};
        QStringList lines;
        for (const TCall& call : Cut) lines += line(QString::fromUtf8(call.Rule), QString::fromUtf8(call.Parameters));
        return lines;
    }

    // Metres of the code in the cutting list of the last calculation.
    double CutOf(const QString& code) const {
        TKSClientDataSet& list = *Order->FcdsDimDebGen;
        const TPastreazaVedere view(list);
        double metres = 0;
        for (list.First(); !list.Eof(); list.Next()) {
            double lengths =
                list.FieldByName(u"CodP"_s).AsString() == code ? list.FieldByName(u"LungP"_s).AsFloat() : 0;
            for (int i = 0; i < 10; ++i)
                if (list.FieldByName(u"CodO%1"_s.arg(i)).AsString() == code) lengths += LungOtelCuAjustare(list, i);
            metres += lengths * list.FieldByName(u"NrBucati"_s).AsInteger() / 1000;
        }
        return metres;
    }

    // Calculates the order and compares. Returns the metres charged, before losses.
    double Compare() {
        Run();
        QStringList charged, cut;
        double sum = 0;
        for (const QString& code : {u"A60"_s, u"L60"_s, u"R61"_s, u"R62"_s, u"CLM"_s}) {
            const double metres = Of(code) / (code == u"CLM"_s ? 1 : Lossy);
            const auto text = [&](double value) { return code + u' ' + QString::number(value, 'f', 5); };
            charged += text(metres);
            cut += text(CutOf(code));
            sum += metres;
        }
        EXPECT_EQ(charged.join(u' ').toStdString(), cut.join(u' ').toStdString());
        return sum;
    }
};

TEST_F(LinkTexts, ChargeWhatTheyCut) {
    for (const TElement& element : LinkedElements) {
        for (const QString& line : Lines(element)) {
            SCOPED_TRACE(std::string(element.Code) + ": " + line.toStdString());
            SetText(element, line);
            Compare();
        }
        SetText(element, {});
    }
}

TEST_F(LinkTexts, ChargeWhatTheyCutBehindEveryCondition) {
    QStringList wrapping = {u"UseTable(0, "_s}, ending = {u"FerLata()"_s};
    for (const QString& sense : {u""_s, u"Not"_s}) {
        for (const auto& [name, parameters] : Wrapping)
            wrapping += u"If%1%2(%3"_s.arg(sense, QString::fromUtf8(name), QString::fromUtf8(parameters));
        for (const auto& [name, parameters] : Ending)
            ending += u"+if%1%2(%3)"_s.arg(sense, QString::fromUtf8(name), QString::fromUtf8(parameters));
    }
    for (const TElement& element : LinkedElements) {
        const double plain = [&] {
            SetText(element, Lines(element).join(u'\n'));
            return Compare();
        }();
        EXPECT_GT(plain, 0);
        const auto compare = [&](const QString& condition, const QStringList& lines) {
            SCOPED_TRACE(std::string(element.Code) + ": " + condition.toStdString());
            SetText(element, lines.join(u'\n'));
            EXPECT_LE(Compare(), plain + 1e-6);
        };
        for (const QString& condition : wrapping) {
            compare(condition, Lines(element, condition));
            const QString twice = u"IfNotSalesAreas(B, "_s + QString(condition).replace(u"("_s, u", "_s);
            compare(twice, Lines(element, twice));
        }
        for (const QString& condition : ending) compare(condition, QStringList(condition) + Lines(element));
        SetText(element, {});
    }
}

// Each on an order of its own: a connecting profile of 1200, an additional profile of 1000 or an accessory of 1200, which is
// delivered on its window. Profiles get as much steel; that of an additional profile stops 1 short of each end.
TEST_F(LinkTexts, AskTheElementItself) {
    const struct {
        const char *Element, *Condition;
        double Metres;
    } cases[] = {
        {"I60", "IfDelivOnWnd(", 2.4},
        {"I60", "IfNotDelivOnWnd(", 0},
        {"I60", "IfPosition(V, ", 2.4},
        {"I60", "IfPosition(H, ", 0},
        {"I60", "IfNotAdditionalBaseColor(INT, Alb, ", 2.4},
        {"I69", "IfDelivOnWnd(", 1.998},
        {"I69", "IfNotDelivOnWnd(", 0},
        {"I69", "IfSubSerie(Standard, ", 1.998},
        {"I69", "IfPosition(T, ", 1.998},
        {"SPR", "IfDelivOnWnd(", 1.2},
        {"SPR", "IfNotDelivOnWnd(", 0},
    };
    Change(Tab.cdsProfile, u"Cod_Mag='C60'"_s, {{u"Armaturi"_s, QVariant()}});
    for (const auto& [code, condition, metres] : cases) {
        SCOPED_TRACE(std::string(code) + ": " + condition);
        Order = NewOrder(*Engine);
        const TElement element{code, std::string(code) == "SPR"};
        if (element.Accessory) {
            AddAccessory(*Order->FAccesorii, u"Set prindere"_s, u"functii"_s, 1, 1200, 700).LivrarePeFer = true;
        } else if (std::string(code) == "I60") {
            AddPanelOfTwo(*Order).GetProfileLegatura(0)->SetLivrarePeFer(true);
        } else {
            AddAddOn(AddFixedWindow(*Order), QString::fromUtf8(code));
        }
        const QString before = QString::fromUtf8(condition);
        SetText(element, element.Accessory ? before + u"AccExp, CLM, X/1000)"_s
                                           : before + u"mlPermlCul, A60, 0)\n"_s + before + u"Otel, R62)"_s);
        EXPECT_NEAR(Compare(), metres, 1e-6);
        SetText(element, {});
    }
}

// Two pieces of each window. Steels end 1 short of each corner; that of an additional profile on the slope also leaves out
// its pointed end, 64 high. The beads run 44 inside the outline.
TEST_F(LinkTexts, MeanTheSameSidesForBoth) {
    const std::vector<TTestCorner> slope{{0, 300}, {400, 0}, {400, 1200}, {0, 1200}},
        split{{0, 0}, {1000, 0}, {1000, 1400}, {400, 1400}, {0, 1400}},
        gable{{0, 300}, {400, 0}, {800, 300}, {800, 1200}, {0, 1200}};
    const struct {
        const std::vector<TTestCorner>& Outline;
        const char *Element, *Text;
        double Metres; // of one window
    } cases[] = {
        {slope, "T60", "Otel3(Sus, R61, 0)", 0.5},
        {slope, "T60", "Otel3(SusJosStDr, R61, 0)", 0.5 + 1.2 + 0.4 + 0.9},
        {slope, "I69", "Otel3(Sus, R61, 0)", 0.5 - 0.064 * 3 / 4},
        {slope, "I69", "+ifToc(PARENT, T60)\nmlPermlCul(A60, 0)", 0.5},
        {split, "T60", "Otel3(Jos, R61, 0)", 1},
        {split, "T60", "+ifToc(PARENT, T60)\nmlPermlCul(A60, 0)", 2 * (1 + 1.4)},
        {gable, "G64", "+ifToc(PARENT, T60)\nmlPermlCul(A60, 0)", 3.6 - 2 * 0.044 * (2 * 1 + 2 * 0.5 + 0.75)},
    };
    for (const auto& [outline, code, text, metres] : cases) {
        SCOPED_TRACE(std::string(code) + ": " + text);
        Order = NewOrder(*Engine);
        TFereastraUsa& window = AddShapedWindow(*Order, outline);
        window.SetNrBucati(2);
        if (std::string(code) == "I69") AddAddOn(window, u"I69"_s);
        SetText({code}, QString::fromUtf8(text));
        EXPECT_NEAR(Compare() / 2, metres, 0.01);
        SetText({code}, {});
    }
}

// What the last calculation left behind must not decide on the next one.
TEST_F(LinkTexts, FollowTheInstallationAtOnce) {
    TFolderCache& files = *Engine->VarNV()->FccDateCache;
    files.SaveStrings({u"function Montat: Boolean; begin Result := Val.WithInstallation end;"_s},
                      u"ScriptFunctii.txt"_s);
    files.SaveStrings({u"Montat"_s}, u"ScriptFunctii_PlusIf.txt"_s);
    EXPECT_EQ(Engine->Legaturi()->ScriptFunc().Compile().ErrorMsg, u""_s);
    Order = NewOrder(*Engine);
    TFereastraUsa& window = AddFixedWindow(*Order);
    TAccesoriu& accessory = AddAccessory(*window.FAccesorii, u"Set prindere"_s, u"functii"_s, 1, 1200, 700);
    SetText({"SPR", true}, u"IfWithInstallation(AccExp, CLM, 1)"_s);
    for (const QString& text : {u"IfWithInstallation(mlPermlCul, A60, 0)"_s, u"Montat()\nmlPermlCul(A60, 0)"_s}) {
        SetText({"T60"}, text);
        for (const bool installed : {false, true, false}) {
            window.SetTipMontaj(installed ? u"Cu montaj"_s : u"Fara montaj"_s);
            accessory.Montaj = !installed;
            EXPECT_NEAR(Compare(), installed ? 4.8 : 1, 1e-6);
        }
    }
}

// A connecting profile of 1200 whose steel stops short of each end.
TEST_F(LinkTexts, MeasureTheSteelOnce) {
    const struct {
        double SetBack;
        const char* Text;
        double Metres;
        bool Placeholder = false; // which is not cut itself
    } cases[] = {
        {50, "Otel(R62) >LEN(-40)", 1.06},
        {50, "Otel(R62) >LEN(-40)\nOtel(R61)", 1.06 + 1.1},               // the other steel keeps its length
        {50, "Otel(R62) >LEN(-40)\nmlPermlCul(A60, C_otel)", 1.06 + 1.1}, // and so does what follows it
        {614, "Otel(R62)\nmlPermlCul(A60, C_otel)", 0},                   // 1200 - 1228 leaves none
        {614, "ProfilExp(A60, parent, REINFL/1000)", 0},
        {50, "mlPermlCul(A60, C_otel)", 1.1, true},
        {50, "Otel(R62) >LEN(-40)\nmlPermlCul(A60, C_otel)", 1.06 + 1.1, true},
    };
    Change(Tab.cdsProfile, u"Cod_Mag='C60'"_s, {{u"Armaturi"_s, QVariant()}});
    for (const auto& [setBack, text, metres, placeholder] : cases) {
        SCOPED_TRACE(text);
        Order = NewOrder(*Engine);
        TProfil& connector = *AddPanelOfTwo(*Order).GetProfileLegatura(0)->PProfil();
        connector.C_Otel = setBack;
        if (placeholder) connector.TipProfilConsDeb = u"TipImbinare"_s;
        SetText({"I60"}, QString::fromUtf8(text));
        EXPECT_NEAR(Compare(), metres, 1e-6);
    }
}

// Neither those of link texts nor those that are chosen from a list, as C60 has one.
TEST_F(LinkTexts, GiveArchesNoSteel) {
    Order = NewOrder(*Engine);
    AddArchedWithMullion(*Order, 1300, 1500, 200).SetNrBucati(2);
    for (const QString& text : {u""_s, u"Otel(R62)"_s}) {
        SetText({"T60"}, text);
        EXPECT_GT(Compare(), 0);
    }
}

TEST(RulesOfLinkTexts, AreCutOrKnownToBeChargedOnly) {
    QSet<const TFunctie*> known = {CautaRegula(u"UseTable"_s), CautaRegula(u"AccExp"_s)};
    for (const TCall& call : Cut) known += CautaRegula(QString::fromUtf8(call.Rule));
    for (const QString& rule : QString::fromUtf8(ChargedOnly).split(u' ')) known += CautaRegula(rule);
    for (const QString& sense : {u""_s, u"Not"_s}) {
        for (const TCall& c : Wrapping) known += CautaRegula(u"If"_s + sense + QString::fromUtf8(c.Rule));
        for (const TCall& c : Ending) known += CautaRegula(u"+if"_s + sense + QString::fromUtf8(c.Rule));
    }
    for (const TFunctie& rule : ToateRegulile()) EXPECT_TRUE(known.contains(&rule)) << rule.Nume.toStdString();
}

} // namespace
