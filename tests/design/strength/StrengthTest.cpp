// Stiffness of bars and connecting profiles, strength of sashes, limits of profiles, and the warnings that they leave.
#include "KSComponents/text/StringTree.h"
#include "design/calculation/strength/RezistentaStatica.h"
#include "design/calculation/strength/VerificaRezistenta.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/editing/changes/PreluareFereastra.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/panel/Panou.h"
#include "design/model/window/Parcurgere.h"
#include "design/orders/ComandaCFU.h"
#include "tests/design/support/TestCatalogue.h"
#include "tests/design/support/TestWindows.h"

#include <QBuffer>
#include <gtest/gtest.h>

namespace {

const QString Series = u"Sigma 60"_s;
constexpr double Steel = 210000, Pvc = 2700;

class Strength : public testing::Test {
protected:
    void Start() {
        Order.reset();
        Engine.emplace(Plant);
        Order = NewOrder(**Engine);
    }
    TSetariNV& Settings() { return *(*Engine)->SetariNV(); }

    // Verifies the order and returns the lines under its positions.
    QStringList Warnings() {
        TStringTree& tree = *(*Engine)->VarNV()->MesajeWarn;
        tree.Clear();
        const bool clean = TVerificaRezistenta::VerificaRezistentaCom(*Order);
        EXPECT_EQ(clean, tree.Count() == 0);
        QStringList lines;
        for (const QString& line : tree.Lines())
            if (line.startsWith(u"    "_s)) lines << line.mid(4);
        return lines;
    }

    TTestPlant Plant;
    std::optional<TTestEngine> Engine;
    std::unique_ptr<TComandaCFU> Order;
};

TEST(Stiffness, OfOneMember) {
    // In cm: 1000 x the sum over both sides of 1920 E I f / (L⁴ b (25 - 40 (b/L)² + 16 (b/L)⁴)), f = min(L/300, 8).
    const struct {
        double Iy, E;
        TIncarcareVant Load;
        double Pressure;
    } cases[] = {
        {20, Pvc, {1500, 300, 300}, 2000.0 * 1920 * 54000 * 0.5 / (506250000.0 * 30 * 23.4256)},
        {20, Pvc, {1500, 300, 750}, 1000.0 * 1920 * 54000 * 0.5 / 506250000.0 * (1 / (30 * 23.4256) + 1 / (75.0 * 16))},
        {1e6, Steel, {30000, 15000, 15000}, 2000 * 1920 * Steel * 1e6 * 8 / (8.1e13 * 1500 * 16)},
        {0, Pvc, {1500, 300, 300}, 0},
        {20, 0, {1500, 300, 300}, 0},
        {20, Pvc, {0, 300, 300}, 0},
        {20, Pvc, {1500, 300, 0}, 0}};
    for (const auto& c : cases) EXPECT_NEAR(TRezistentaStatica::PresiuneAdmisa(c.Iy, c.E, c.Load), c.Pressure, 1e-9);
}

TEST_F(Strength, ChoosesTheFirstSteelThatIsEnoughElseTheStrongest) {
    // The mullion carries 0.291 kN/m² alone, 0.631 with R61, 0.405 with R61 turned, 1.085 with R62.
    ChangeProfile(Plant, u"R61"_s, {{u"Iy"_s, 0.3}, {u"Ix"_s, 0.1}});
    ChangeProfile(Plant, u"R62"_s, {{u"Iy"_s, 0.7}});
    // Shares are rounded in two steps: 67.46 % gives 68 %.
    const auto weak = [](const QString& share, const QString& required, const QString& carried) {
        return QStringList{u"Rezistența statică în locul cel mai slab este %1% din necesar! Necesar: %2 kN/m2  "
                           "Calculat: %3 kN/m2"_s.arg(share, required, carried)};
    };
    const struct {
        TInaltimeMontaj Height;
        QString Links, Candidates, Material;
        QString Chosen;
        double EI;
        QStringList Warnings{};
    } cases[] = {
        {inm0_8m, {}, u"R61\r\nR62>X"_s, u"PVC"_s, u"R61>"_s, 20 * Pvc + 0.3 * Steel},
        {inm8_20m, {}, u"R61\r\nR62>X"_s, u"PVC"_s, u"R62>X"_s, 20 * Pvc + 0.7 * Steel},
        {inm20_100m,
         {},
         u"R62\r\nR61"_s,
         u"PVC"_s,
         u"R62>"_s,
         20 * Pvc + 0.7 * Steel,
         weak(u"96"_s, u"1,13"_s, u"1,08"_s)},
        {inm0_8m,
         {},
         u"LIPSA\r\nR61, ix"_s,
         u"PVC"_s,
         u"R61 Ix>"_s,
         20 * Pvc + 0.1 * Steel,
         weak(u"68"_s, u"0,60"_s, u"0,40"_s)},
        {inm0_8m, u"Otel(R61)"_s, u"R62"_s, u"PVC"_s, u">"_s, 20 * Pvc + 0.3 * Steel},
        {inm0_8m,
         u"Otel(R62)"_s,
         {},
         u"pvc"_s,
         u">"_s,
         0.7 * Steel,
         {u"B60  : nu este completat corect materialul profilului!"_s}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        ChangeProfile(
            Plant, u"B60"_s,
            {{u"Iy"_s, 20}, {u"Functii"_s, c.Links}, {u"Armaturi"_s, c.Candidates}, {u"Material"_s, c.Material}});
        Start();
        Settings().Write_VerifRezistStatica(Series, true);
        Order->SetInaltimeMontaj(c.Height);
        TFereastraUsa& window = AddFixedWindow(*Order, 1200, 1500);
        Divide(window, 600, 750, true);
        window.OchiRadacina()->SeteazaCodOtelLaBandou(0, {}, {}, {}, false);
        EXPECT_TRUE(TVerificaRezistenta::TrebuieVerificataRezistentaIyCom(*Order));

        EXPECT_EQ(Warnings(), c.Warnings);
        window.SetswVerificatIy(false); // the chosen steel carries the same when it is checked again
        EXPECT_EQ(Warnings(), c.Warnings);
        const TProfil bar = window.OchiRadacina()->ProfilBandou(0);
        EXPECT_EQ(bar.CodOtel + (bar.swIx ? u" Ix>"_s : u">"_s) + bar.FuncDXFOtel, c.Chosen);
        EXPECT_NEAR(bar.WCalculat, TRezistentaStatica::PresiuneAdmisa(c.EI, 1, {1500, 300, 300}), 1e-9);
        window.Stocat().FswReConsum = false;
        EXPECT_FALSE(TVerificaRezistenta::TrebuieVerificataRezistentaIyCom(*Order));
    }
}

TEST_F(Strength, ProfilesBesideABarCarryWithIt) {
    // Iy: R61 3, R62 5, the PVC profiles none. A new sash or bar has R61 as its chosen steel, beside that of its links.
    ChangeProfile(Plant, u"C60"_s, {{u"Functii"_s, u"Otel(R62)"_s}});
    ChangeProfile(Plant, u"B60"_s, {{u"Functii"_s, u"Otel(R61)"_s}});
    Start();
    TStringTree tree;
    TProfileleSeriei profiles(Engine->get());
    TRezistentaStatica check(*Order, profiles, *tree.AddChild({}));
    const auto carried = [](double iy, TIncarcareVant load) {
        return TRezistentaStatica::PresiuneAdmisa(iy, Steel, load);
    };

    EXPECT_EQ(check.VerificaRezistentaIyFerUsa(AddFixedWindow(*Order)), TRezistentaStatica::FaraLimita);
    EXPECT_NEAR(check.VerificaRezistentaIyFerUsa(AddTwoLeaves(*Order)), carried(3 + 2 * (5 + 3), {1400, 350, 350}),
                1e-9);
    // The transom lies 400 below the top of 1400.
    TFereastraUsa& transom = AddTransomOverSash(*Order, 1000);
    EXPECT_NEAR(check.VerificaRezistentaIyFerUsa(transom), carried(3 + 3, {1000, 200, 500}), 1e-9);

    TPanou& panel = AddPanelOfTwo(*Order);
    EXPECT_NEAR(check.VerificaRezistentaIyPanou(panel), carried(5 + 3 + 3, {1200, 450, 450}), 1e-9);
    TFereastraUsa& right = *panel.FereastraUsa(1);
    right.SetTop(0, 200);
    EXPECT_NEAR(check.VerificaRezistentaIyPanou(panel), carried(5 + 3 + 3, {1000, 450, 450}), 1e-9);
    right.SetLeft(0, right.GetLeft(0) + 2);
    EXPECT_EQ(check.VerificaRezistentaIyPanou(panel), TRezistentaStatica::FaraLimita);
}

TEST_F(Strength, ALyingConnectingProfileGetsASteel) {
    ChangeProfile(Plant, u"R61"_s, {{u"Iy"_s, 0.01}}); // that of the frames
    ChangeProfile(Plant, u"I60"_s, {{u"Functii"_s, QString()}, {u"Armaturi"_s, u"R61\r\nR62>X"_s}});
    Start();
    TPanou& panel = AddPanelOfTwo(*Order);
    TFereastraUsa &upper = *panel.FereastraUsa(0), &lower = *panel.FereastraUsa(1);
    TProfilLegatura& joint = *panel.GetProfileLegatura(0);
    joint.FPozitie = ppORIZONTAL;
    joint.SeteazaCodOtel({}, {}, {}, false);
    joint.SetLungime(900);
    joint.SetLeft(upper.GetLeft(0));
    joint.SetTop(upper.GetBottom(0));
    lower.SetLeft(0, upper.GetLeft(0));
    lower.SetTop(0, joint.Bottom());

    TStringTree tree;
    TProfileleSeriei profiles(Engine->get());
    EXPECT_NEAR(TRezistentaStatica(*Order, profiles, *tree.AddChild({})).VerificaRezistentaIyPanou(panel),
                TRezistentaStatica::PresiuneAdmisa(5 + 2 * 0.01, Steel, {900, 600, 600}), 1e-9);
    EXPECT_EQ(joint.Profil().CodOtel + u'>' + joint.Profil().FuncDXFOtel, u"R62>X"_s);
    EXPECT_TRUE(panel.swVerificatIy());
}

// A window without a shape, as the oldest orders hold them: a transom 400 below the top, and a sash under it.
std::unique_ptr<TFereastraUsa> RectangularLike(TFereastraUsa& model) {
    const TProfil frame = model.ProfilToc(), sash = model.ProfilCcv();
    auto window = std::make_unique<TFereastraUsa>(model.DateFerUsa(), frame, frame, frame, frame, model.FNVEng);
    window->SetParinteComanda(model.ParinteComanda());
    window->ImparteOchiDupaNr(window->OchiRadacina()->FNrOchi, imORIZONTAL, 2, {400, model.Height() - 400},
                              {model.ProfilBandou()});
    window->SelecteazaOchi(window->OchiRadacina()->GetOchiuri(1)->FNrOchi);
    window->IntroduceRama(CerceveaCaInOchiul(*model.GetRame(1)->FParinteOchi), sash, sash, sash, sash);
    return window;
}

TEST_F(Strength, ChecksWindowsWithoutAShape) {
    ChangeProfile(Plant, u"T60"_s, {{u"InaltimeMax"_s, 1300}, {u"LatimeMax"_s, 1300}});
    ChangeProfile(Plant, u"B60"_s, {{u"LatimeMax"_s, 800}, {u"InaltimeMax"_s, 100}, {u"Functii"_s, u"Otel(R61)"_s}});
    ReplaceRows(Plant, u"S60RezistentaCcv.cds"_s, {{{u"OtelCcv"_s, u"R61"_s}, {u"GreutateKgMaxGeam"_s, 5}}});
    Start();
    const auto models = NewOrder(**Engine);
    TFereastraUsa& model = AddTransomOverSash(*models, 1000);
    TFereastraUsa& window = *Order->FereastraUsaDupaPozitie(Order->AdaugaFereastraUsa(RectangularLike(model)));
    ASSERT_FALSE(window.FFormaNereg);
    Settings().Write_VerifRezistStatica(Series, true);
    Settings().Write_VerifLimiteDimensionale(Series, true);
    EXPECT_EQ(Warnings(),
              (QStringList{u"T60 Alb Toc 60: Înălțime maximă 1300"_s, u"B60 Alb Bandou 60: Lățime maximă 800"_s,
                           u"Rezistență cercevea: termopanul este prea greu"_s}));
    EXPECT_NEAR(window.OchiRadacina()->ProfilBandou(0).WCalculat,
                TRezistentaStatica::PresiuneAdmisa(3 + 3, Steel, {1000, 200, 500}), 1e-9);

    // Beside a connecting profile: one divided, one not. The transoms, 1000 long, carry more than it does.
    TPanou& panel = AddPanelOfTwo(*Order, 1000, 1400);
    const TProfil frame = model.ProfilToc();
    for (const int index : {0, 1}) {
        const TFereastraUsa& shaped = *panel.FereastraUsa(index);
        auto plain =
            index == 0 ? RectangularLike(model)
                       : std::make_unique<TFereastraUsa>(model.DateFerUsa(), frame, frame, frame, frame, model.FNVEng);
        plain->FParintePanou = &panel;
        plain->SetLeft(0, shaped.GetLeft(0));
        plain->SetTop(0, shaped.GetTop(0));
        panel.FFerestreUsi[index] = std::move(plain);
    }
    TStringTree tree;
    TProfileleSeriei profiles(Engine->get());
    EXPECT_NEAR(TRezistentaStatica(*Order, profiles, *tree.AddChild({})).VerificaRezistentaIyPanou(panel),
                TRezistentaStatica::PresiuneAdmisa(5 + 3 + 3, Steel, {1400, 500, 500}), 1e-9);
}

// A table for a blob: for each key the rectangle of sashes up to a width and a height.
QByteArray Domains(const QString& keyField, std::initializer_list<std::array<int, 3>> rows) {
    TKSClientDataSet table;
    for (const QString& name : (keyField + u" X0 Y0 X1 Y1 X2 Y2 X3 Y3 X4 Y4"_s).split(u' '))
        table.FieldDefs().Add(name, ftInteger);
    table.CreateDataSet();
    for (const auto& [key, width, height] : rows) {
        table.Append();
        int field = 0;
        for (const int value : {key, 0, 0, width, 0, width, height, 0, height})
            table.Fields(field++).SetAsInteger(value);
        table.Post();
    }
    QBuffer bytes;
    bytes.open(QIODevice::WriteOnly);
    table.SaveToStream(bytes);
    return bytes.data();
}

TEST_F(Strength, HoldsASashAgainstTheFirstRowThatDescribesIt) {
    // The sash is 928 x 1128, white, with steel R61; its glass of 808 x 1008 weighs 16.3 kg, its panes are 4 mm thick.
    ChangeProfile(Plant, u"C60"_s, {{u"Functii"_s, u"Otel(R61)"_s}});
    ChangeRow(Plant, u"TipuriUmplutura.cds"_s, {u"Denumire"_s, u"24 Clar"_s}, {{u"GrosimeSticla"_s, 4}});
    const auto row = [](TPerechi values) {
        values.insert(values.begin(), {u"OtelCcv"_s, u"R61"_s});
        return values;
    };
    const TNVNameValuePair light{u"GreutateKgMaxGeam"_s, 16};
    const QString general = u"LimitaGenerala"_s, wind = u"ClasaVant"_s, glass = u"GrosimeGeam"_s;
    const struct {
        std::vector<TPerechi> Rows;
        TRezultatStaticaCcv Result;
        QString Message{};
    } cases[] = {
        {{row({{u"OtelCcv"_s, u"R'2"_s}}), row({{u"TipFU"_s, u"Usa"_s}}), row({{u"CoduriCcv"_s, u"U60"_s}})},
         rscNeverificat},
        {{row({{u"Culoare"_s, 2}, light}), row({{u"Culoare"_s, 1}, {u"CoduriCcv"_s, u"U60\r\n c60 "_s}})}, rscOK},
        {{row({light}), row({})}, rscNuSeIncadreaza, u"termopanul este prea greu"_s},
        {{row({{u"GreutateKgMaxGeam"_s, 17}, {general, Domains(u"Nr"_s, {{1, 928, 1128}})}})}, rscOK},
        {{row({{general, Domains(u"Nr"_s, {{1, 927, 2000}})}})}, rscNuSeIncadreaza, u"în afara domeniului general"_s},
        {{row({{general, Domains(u"Nr"_s, {{1, 9, 9}, {2, 9, 9}})}})},
         rscNeverificat,
         u"diagrama generală trebuie să fie una singură"_s},
        {{row({{wind, Domains(wind, {{4, 9, 9}, {3, 2000, 2000}, {1, 9, 9}})}})}, rscOK},
        {{row({{wind, Domains(wind, {{1, 2000, 2000}})}})}, rscNuSeIncadreaza, u"clasă de vânt nedefinită"_s},
        {{row({{wind, Domains(wind, {{2, 2000, 1000}})}})},
         rscNuSeIncadreaza,
         u"în afara domeniului din cauza clasei de vânt"_s},
        {{row({{glass, Domains(glass, {{3, 2000, 2000}})}})},
         rscNuSeIncadreaza,
         u"grosimea de 4 mm a geamului nu este definită"_s},
        {{row({{glass, Domains(glass, {{6, 9, 9}})}})},
         rscNuSeIncadreaza,
         u"în afara domeniului pentru grosimea de 4 mm a geamului"_s},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        ReplaceRows(Plant, u"S60RezistentaCcv.cds"_s, c.Rows);
        Start();
        Settings().Write_VerifRezistCcvCuloriAlbe(Series, u"Crem\r\nAlb"_s);
        Order->SetClasaVant(2);
        TFereastraUsa& window = PutSash(AddFixedWindow(*Order, 1000, 1200), 500, 600, mdOBD);
        const QStringList expected =
            c.Message.isEmpty() ? QStringList() : QStringList{u"Rezistență cercevea: "_s + c.Message};
        EXPECT_EQ(Warnings(), expected);
        EXPECT_EQ(window.GetRame(1)->FRezultatVerifCCV, c.Result);

        // Technical approval silences the warning; the window keeps its error.
        Order->Stocat().FDateOferta.EsteAprobataT = Settings().MediuDeLucru_cbxIgnoraMesajeDacaEAprobatTehnic = true;
        EXPECT_EQ(Warnings(), QStringList());
        EXPECT_EQ(window.FMsgErr_Rezistenta.ToQStringList(), expected);
    }
}

TEST_F(Strength, ASashOnAFalseMullionNeedsARowForThatToo) {
    const auto row = [](const QString& steel, const QString& codes, int kg) {
        return TPerechi{
            {u"OtelCcv"_s, u"R61"_s}, {u"OtelStulp"_s, steel}, {u"CoduriStulp"_s, codes}, {u"GreutateKgMaxGeam"_s, kg}};
    };
    ReplaceRows(Plant, u"S60RezistentaCcv.cds"_s,
                {row(u"R62"_s, {}, 0), row(u"R61"_s, u"B60"_s, 0), row(u"R61"_s, u"V60"_s, 1)});
    Start();
    TFereastraUsa& window = AddTwoLeaves(*Order);
    EXPECT_EQ(Warnings(), QStringList{u"Rezistență cercevea: termopanul este prea greu"_s});
    for (TRama* sash : window.Cercevele())
        EXPECT_EQ(sash->FRezultatVerifCCV, sash->PProfilStulp() ? rscNuSeIncadreaza : rscOK);
}

TEST_F(Strength, WarnsOfProfilesBeyondTheirLimits) {
    ChangeProfile(
        Plant, u"T60"_s,
        {{u"InaltimeMax"_s, 1300}, {u"LatimeMax"_s, 1000}, {u"SuprafataMaxMP"_s, 1.25}, {u"UnghiDebitareMin"_s, 45.5}});
    ChangeProfile(Plant, u"B60"_s, {{u"LatimeMax"_s, 800}, {u"InaltimeMax"_s, 100}, {u"UnghiDebitareMin"_s, 90}});
    Start();
    Divide(AddFixedWindow(*Order, 1000, 1400), 500, 700, false);
    EXPECT_EQ(Warnings(), QStringList());
    Settings().Write_VerifLimiteDimensionale(Series, true);
    QStringList warnings = Warnings();
    warnings.sort();
    EXPECT_EQ(warnings,
              (QStringList{u"B60 Alb Bandou 60: Lățime maximă 800"_s, u"T60 Alb Toc 60: Suprafață maximă 1,25"_s,
                           u"T60 Alb Toc 60: Unghi debitare minim 45,5° (actual 45,0°)"_s,
                           u"T60 Alb Toc 60: Înălțime maximă 1300"_s}));
}

TEST_F(Strength, WarnsOfHardwareAndGlass) {
    Start();
    TOchi& holder = *AddPanelOfTwo(*Order).FereastraUsa(0)->OchiRadacina();
    holder.FMesajeIntroducereSetFeronerie = u"unu\r\n\r\ndoi"_s;
    holder.FcdsSetFer->First();
    holder.FcdsSetFer->Edit();
    PostValues(*holder.FcdsSetFer, {{u"Cod"_s, u"CR9"_s},
                                    {u"LungTaiere1"_s, QVariant()},
                                    {u"LungimeMin"_s, 500},
                                    {u"LungTaiere2"_s, 250.5},
                                    {u"Lungime2Min"_s, 300}});
    EXPECT_EQ(
        Warnings(),
        (QStringList{u"Mesaj la introducerea feroneriei: unu"_s, u"Mesaj la introducerea feroneriei: doi"_s,
                     u"Lungimea de tăiere 250,5 la piesa de feronerie CR9 este mai mică decăt lungimea minimă 300"_s}));

    Settings().Write_VerificaMesajeFeronerie(Series, false);
    TOchi& tooWide = *AddFixedWindow(*Order, 2600, 2600).OchiRadacina();
    EXPECT_EQ(Warnings(), QStringList{tooWide.VerificaDimensiunileTermopanului()});
}

} // namespace
