// Draws a mullion with its joints, and a stock bar with its pieces and the waste between them.
#include "design/reports/objects/frxNV_Bare.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "design/definitions/model/DefinitiiRapoarte.h"
#include "design/definitions/parts/OtelDebitare.h"
#include "platform/base/Formate.h"

#include <QtMath>

namespace {

// Draws two kinds of bar in side view, a mullion with its joints and a stock bar with its pieces,
// for a report row. GetData copies the row's fields, CalcHeight picks a scale through Masoara and
// stores it in Int_ScaleToPrintImage, and DrawContent reads that scale back through PixeliPeMm, so
// measuring has to come before drawing. DataFound gates both steps: a row without usable data
// takes no height and draws nothing. The drawing itself is done by two short-lived helpers that
// turn model mm into pixels on the canvas.
constexpr double LocEtichete = 20; // pixels below a bar

// Zero at 0 and 180 degrees, so flat angles are sorted out before a height is divided by this.
double Tangenta(double grade) { return std::tan(qDegreesToRadians(grade)); }

// ---- A mullion ----

// Works in pixels. The bar's top edge lies a text height below the object's top.
class TDesenImbinari {
public:
    // The font must be set on the canvas before this runs, because the text height measured here
    // places the bar and its labels.
    TDesenImbinari(TVCLCanvasEml& suprafata, const TfrxNV_JoinPos& bara, const TDefinitiiRapoarte& teste, int DPI,
                   double pixeliPeMm)
        : FSuprafata(suprafata), FTeste(teste), FProfilT(teste.FunctiiGeneraleNilvo_ProfilT(bara.TipProfil)),
          FMm(DPI / 25.4) {
        const QRect cutie = suprafata.Rect();
        const double inaltime = FProfilT ? 2 * bara.C_TotalP : bara.C_TotalP;
        // Positive when the top edge is shorter than the bottom one, negative when it sticks out:
        // at a height of 100, 45 degrees gives 100 and 135 degrees gives -100.
        const int tesire1 = Tesire(inaltime, bara.Unghi1), tesire2 = Tesire(inaltime, bara.Unghi2);
        // LungP is the bottom edge, so ends that lean outwards add to the width. With LungP 1000
        // and -100 at both ends the drawing spans 1200. Masoara knows only LungP, hence the second
        // look at the scale here. The total is at least LungP, which DataFound requires to be
        // above 0.
        const double total = bara.LungP - std::min(tesire1, 0) - std::min(tesire2, 0);
        FScara = std::min(pixeliPeMm, cutie.width() / total);

        // Pixeli multiplies by FScara, so everything from here on has to follow the choice of
        // scale.
        FTesire1 = Pixeli(tesire1), FTesire2 = Pixeli(tesire2);
        FProfil = Pixeli(bara.C_TotalP), FJumatateProfil = Pixeli(bara.C_TotalP / 2);
        FText = suprafata.TextHeight(u"0"_s);
        // FStanga and FDreapta are the bottom corners. A top edge that overhangs on the left
        // pushes the bar right by that much, so that it starts at the edge of the box.
        FStanga = cutie.x() - std::min(FTesire2, 0), FDreapta = FStanga + Pixeli(bara.LungP);
        FSus = cutie.y() + FText, FJos = FSus + Pixeli(inaltime);
    }

    // Measured from the left end, labelled above the bar; codes stand below it.
    void Latura1(const QString& imbinari) {
        FSuprafata.SetTextAlign(taRight);
        // Distances above the bar and codes below it are separate rows of text, so each row
        // remembers its own last label.
        int ultimaCota = Liber, ultimulCod = Liber;
        for (const TLegT& imbinare : Imbinari(imbinari)) {
            // On a T profile distances run along the axis. The slanted end crosses mid-height at
            // half its slant, which is where the axis starts.
            const int x = FStanga + Pixeli(imbinare.Cota) + (FProfilT ? FTesire2 / 2 : 0);
            const QString eticheta = Eticheta(imbinare);
            FSuprafata.TextOut(x, FSus - FText - Ocolire(x, eticheta, ultimaCota), eticheta);
            if (!imbinare.Cod.isEmpty()) {
                // A joint with a code gets a cross inside the bar whatever its angle; the angle
                // decides the mark only when there is no code.
                Cruce(x, FSus + FJumatateProfil);
                FSuprafata.TextOut(x, FJos + Ocolire(x, imbinare.Cod, ultimulCod), imbinare.Cod);
            } else if (EsteDreapta(imbinare)) {
                Semn(x, FSus - Mm(0.66), FSus);
            } else {
                Oblica(x, imbinare.Unghi, -1);
            }
        }
    }

    // Measured from the right end, labelled below the bar.
    void Latura2(const QString& imbinari) {
        FSuprafata.SetTextAlign(taLeft);
        for (const TLegT& imbinare : Imbinari(imbinari)) {
            // The mirror of Latura1: the right end's slant is halved for the axis, and the
            // distance is taken off instead of added.
            const int x = FDreapta - Pixeli(imbinare.Cota) - (FProfilT ? FTesire1 / 2 : 0);
            FSuprafata.TextOut(x, FJos, Eticheta(imbinare));
            if (EsteDreapta(imbinare))
                Semn(x, FJos, FJos + Mm(0.66));
            else
                Oblica(x, imbinare.Unghi, 1);
        }
    }

    void Contur() {
        // No text is written here. This undoes the taRight that Latura1 leaves on the canvas.
        FSuprafata.SetTextAlign(taLeft);
        FSuprafata.MoveTo(FStanga, FJos);
        FSuprafata.LineTo(FDreapta, FJos);
        FSuprafata.LineTo(FDreapta - FTesire1, FSus);
        FSuprafata.LineTo(FStanga + FTesire2, FSus);
        FSuprafata.LineTo(FStanga, FJos);
        if (!FProfilT) return;
        // The axis runs between the midpoints of the two slanted ends, the same points from which
        // the joints of a T profile are measured.
        const int ax = FSus + (FJos - FSus) / 2;
        FSuprafata.FKSPen.SetStyle(psDot);
        FSuprafata.Line(FStanga + FTesire2 / 2, ax, FDreapta - FTesire1 / 2, ax);
        FSuprafata.FKSPen.SetStyle(psSolid);
    }

private:
    static constexpr int Liber = -100; // in place of the last label's x: the next one has room

    int Pixeli(double mmModel) const { return frxRound(mmModel * FScara); }
    int Mm(double mmHartie) const { return frxRound(mmHartie * FMm); }

    // The mm by which a cut shortens the top edge. A flat angle, which an empty field gives too, is no cut.
    int Tesire(double inaltime, double unghi) const {
        // Both cases give 0: a right angle has no slant, and a flat one would divide by a zero
        // tangent. The tests get 1 here, but 0.1 for joints.
        const bool fara =
            FTeste.FunctiiGeneraleNilvo_Unghi90sau270(unghi, 1) || FTeste.FunctiiGeneraleNilvo_Unghi0_180_360(unghi, 1);
        return fara ? 0 : frxRound(inaltime / Tangenta(unghi));
    }
    bool EsteDreapta(const TLegT& imbinare) const {
        return FTeste.FunctiiGeneraleNilvo_Unghi90sau270(imbinare.Unghi, 0.1);
    }
    // Joints at a flat angle are dropped before drawing, so they get neither label nor mark, and
    // Oblica can divide by the tangent of what remains.
    TArrayOfLegT Imbinari(const QString& text) const {
        TArrayOfLegT imbinari = TextInLegT(text);
        std::erase_if(imbinari, [&](const TLegT& imbinare) {
            return FTeste.FunctiiGeneraleNilvo_Unghi0_180_360(imbinare.Unghi, 0.1);
        });
        return imbinari;
    }
    // One number when both distances are equal, otherwise the second in brackets: 350 and 365.5
    // give "350(365.5)".
    static QString Eticheta(const TLegT& imbinare) {
        const auto text = [](double cota) { return FormatFloat(u"0.#"_s, cota, FormatSettings()); };
        if (imbinare.Cota == imbinare.CotaPlusBuza) return text(imbinare.Cota);
        return u"%1(%2)"_s.arg(text(imbinare.Cota), text(imbinare.CotaPlusBuza));
    }
    // How far a text that ends at x leaves its line to keep clear of the one before it.
    int Ocolire(int x, const QString& text, int& ultimul) const {
        // The text is right-aligned, so it begins at x minus its width. With the last label ending
        // at 50, a text 30 wide ending at 70 would begin at 40 and overlap, so it moves away by
        // five sixths of a text height.
        const bool atinge = x < FSuprafata.TextWidth(text) + ultimul;
        // A label that moved leaves the normal line free, so the next one is placed there again.
        // Crowded labels thus alternate between two lines.
        ultimul = atinge ? Liber : x;
        return atinge ? frxRound(FText * 5 / 6.0) : 0;
    }

    void Semn(int x, int sus, int jos) { FSuprafata.Rectangle(x - Mm(0.33), sus, x + Mm(0.33) + 1, jos + 1); }
    void Cruce(int x, int y) {
        const int raza = Mm(0.5);
        FSuprafata.Line(x - raza, y - raza, x + raza + 1, y + raza + 1);
        FSuprafata.Line(x + raza + 1, y - raza, x - raza, y + raza + 1);
    }
    // A dot on the axis, and the axis of the joining bar from there upwards (sens -1) or downwards.
    void Oblica(int x, double unghi, int sens) {
        // On a T profile y is the axis; on other profiles FProfil is the whole height, so y is the
        // bottom edge.
        const int raza = Mm(0.5), y = FSus + FProfil;
        FSuprafata.Ellipse(x - raza, y - raza, x + raza + 1, y + raza + 1);
        FSuprafata.Line(x, y, x + sens * frxRound(FProfil / Tangenta(unghi)), y + sens * FProfil);
    }

    TVCLCanvasEml& FSuprafata;
    const TDefinitiiRapoarte& FTeste;
    const bool FProfilT; // it has an axis, and is twice as high as its profile record says
    const double FMm;
    double FScara;
    int FTesire1, FTesire2, FProfil, FJumatateProfil, FText, FStanga, FDreapta, FSus, FJos;
};

// ---- A stock bar ----

bool EstePlat(double unghi) { return std::abs(unghi) <= 1 || std::abs(unghi - 180) <= 1; }

// Takes mm from the bar's left end.
class TDesenBaraStoc {
public:
    TDesenBaraStoc(TSuprafataRaport& suprafata, const TfrxNV_ProfileOpti& bara, int DPI, double pixeliPeMm)
        : FSuprafata(suprafata), FBara(bara), FOrigine(suprafata.Rect().topLeft()), FDPI(DPI), FScara(pixeliPeMm) {}

    // Ends at the first flat cut angle.
    void Deseneaza(const std::vector<TProfilAfis>& piese) {
        // The plain outline comes first and stays as the whole picture when there are no pieces or
        // the first cut is flat.
        const TTaietura inceput = Taietura(0, 0), sfarsit = Taietura(FBara.LungProfil, FBara.LungProfil);
        FSuprafata.MoveTo(inceput.Sus.x(), inceput.Sus.y());
        for (const QPoint& colt : {sfarsit.Sus, sfarsit.Jos, inceput.Jos, inceput.Sus})
            FSuprafata.LineTo(colt.x(), colt.y());
        if (piese.empty() || EstePlat(piese.front().U1)) return;

        double parcurs = 0;
        // A piece's left cut starts at its top corner and its bottom corner is moved inwards: with
        // C_Total 60 and 45 degrees, top at 0 and bottom at 60. The wedge before it is waste.
        TTaietura stanga = Taietura(0, Tesire(piese.front().U1));
        Umple(inceput, stanga, clSilver);
        for (std::size_t i = 0; i < piese.size(); ++i) {
            const TProfilAfis &piesa = piese[i], *urmatoarea = i + 1 < piese.size() ? &piese[i + 1] : nullptr;
            // Tested before anything of this piece is drawn. A flat left cut on the next piece
            // stops this one too, since the waste after it could not be bounded.
            if (EstePlat(piesa.U2) || (urmatoarea && EstePlat(urmatoarea->U1))) return;
            parcurs += piesa.LungT + piesa.GrosT;
            // LungT runs along the top edge and GrosT is the gap after it. With LungT 1000, GrosT
            // 4, C_Total 60 and 45 degree cuts, this piece ends at 1000 above and 940 below, and
            // the next begins at 1004 and 1064.
            const TTaietura dreapta = Taietura(parcurs - piesa.GrosT, parcurs - piesa.GrosT - Tesire(piesa.U2));
            // After the last piece the waste reaches to the end of the bar.
            const TTaietura dupa = urmatoarea ? Taietura(parcurs, parcurs + Tesire(urmatoarea->U1)) : sfarsit;
            Umple(dreapta, dupa, clSilver);
            if (piesa.ExDebInOpti)
                Umple(stanga, dreapta, clLime);
            else
                FSuprafata.FKSBrush.SetColor(clWhite); // behind the label
            // Comes after the fills so that they don't cover the text.
            Eticheteaza(piesa, parcurs);
            stanga = dupa;
        }
    }

private:
    struct TTaietura {
        QPoint Sus, Jos;
    };
    // Takes the mm at which a cut meets the top and the bottom edge.
    TTaietura Taietura(double sus, double jos) const {
        return {FOrigine + QPoint(frxRound(sus * FScara), 0),
                FOrigine + QPoint(frxRound(jos * FScara), frxRound(FBara.C_Total * FScara))};
    }
    double Tesire(double unghi) const { return FBara.C_Total / Tangenta(unghi); }

    void Umple(const TTaietura& stanga, const TTaietura& dreapta, TColor culoare) {
        FSuprafata.FKSBrush.SetStyle(bsSolid);
        FSuprafata.FKSBrush.SetColor(culoare);
        FSuprafata.Polygon({stanga.Sus, dreapta.Sus, dreapta.Jos, stanga.Jos});
    }

    void Eticheteaza(const TProfilAfis& piesa, double sfarsit) {
        const QString text = FBara.LengthPlusWeld ? FormatFloat(u"0"_s, piesa.LungInitial) + u'+' +
                                                        FormatFloat(u"0"_s, piesa.Lung - piesa.LungInitial)
                                                  : QString::number(frxRound(piesa.Lung));
        // Set anew for each piece, because the one before may have left the smaller size.
        FSuprafata.FKSFont.SetSize(FSuprafata.MarimeFont(10, FDPI));
        if (piesa.Lung * FScara - 4 < FSuprafata.TextWidth(text))
            FSuprafata.FKSFont.SetSize(FSuprafata.MarimeFont(8, FDPI));
        // Measures the text again, as the font may have shrunk. A label too wide even at the
        // smaller size is still drawn, centred on the piece.
        const int x = frxRound((sfarsit - piesa.Lung / 2) * FScara - FSuprafata.TextWidth(text) / 2.0);
        FSuprafata.TextOut(FOrigine.x() + x, FOrigine.y() + frxRound(2.0 * FDPI / 96), text);
    }

    TSuprafataRaport& FSuprafata;
    const TfrxNV_ProfileOpti& FBara;
    const QPoint FOrigine;
    const int FDPI;
    const double FScara;
};

} // namespace

double TfrxNV_Bara::Masoara(double lungime, double inaltime) {
    // 2000 mm at 0.04 needs 80 mm of paper; in an object 60 mm wide the scale drops to 60 / 2000 =
    // 0.03. A length of 0 keeps ImageScale and avoids the division.
    const bool preaLunga = lungime > 0 && Width < lungime * ImageScale * frxPixelsPerMm;
    Int_ScaleToPrintImage = preaLunga ? Width / (lungime * frxPixelsPerMm) : ImageScale;
    return inaltime * Int_ScaleToPrintImage * frxPixelsPerMm + LocEtichete;
}

// ---- TfrxNV_JoinPos ----

const TfrxClass& TfrxNV_JoinPos::StaticClass() {
    using T = TfrxNV_JoinPos;
    // Listed directly under TfrxStretcheable, so the scales inherited from TfrxNV_Bara are
    // registered here as well.
    static const TfrxClass row = frxClass<T, TfrxStretcheable>(
        u"TfrxNV_JoinPos"_s,
        {frxProp(u"ImageScale"_s, &T::ImageScale), frxProp(u"Int_Field_SwLegaturaT1"_s, &T::SwLegaturaT1),
         frxProp(u"Int_Field_SwLegaturaT2"_s, &T::SwLegaturaT2), frxProp(u"Int_Field_Unghi1"_s, &T::Unghi1),
         frxProp(u"Int_Field_Unghi2"_s, &T::Unghi2), frxProp(u"Int_Field_LungP"_s, &T::LungP),
         frxProp(u"Int_Field_C_TotalP"_s, &T::C_TotalP), frxProp(u"Int_Field_TipProfil"_s, &T::TipProfil),
         frxProp(u"Int_Field_LegT1"_s, &T::LegT1), frxProp(u"Int_Field_LegT2"_s, &T::LegT2),
         frxProp(u"Int_ScaleToPrintImage"_s, &T::Int_ScaleToPrintImage),
         frxPropMostenita<T>(u"Int_AdrNVEngine"_s, &T::Int_AdrNVEngine)});
    return row;
}

void TfrxNV_JoinPos::GetData() {
    // Stays 0 when the row lacks a numeric LungP. DataFound then fails, so values left over from
    // an earlier row are not drawn.
    LungP = 0;
    const TDataSet* rand = DataSet();
    const TField* lungime = rand ? rand->FindField(u"LungP"_s) : nullptr;
    if (!lungime || !EsteCampNumeric(*lungime)) return;
    LungP = lungime->AsFloat();
    SwLegaturaT1 = ValoareCampInt(*rand, u"SwLegaturaT1"_s);
    SwLegaturaT2 = ValoareCampInt(*rand, u"SwLegaturaT2"_s);
    Unghi1 = rand->FieldByName(u"Unghi1"_s).AsFloat();
    Unghi2 = rand->FieldByName(u"Unghi2"_s).AsFloat();
    C_TotalP = rand->FieldByName(u"C_TotalP"_s).AsFloat();
    TipProfil = ValoareCampText(*rand, u"TipProfil"_s);
    LegT1 = ValoareCampText(*rand, u"LegT1"_s);
    LegT2 = ValoareCampText(*rand, u"LegT2"_s);
}

bool TfrxNV_JoinPos::DataFound() {
    // BindEngine goes first because the other tests read FDefRapoarte. The three functions are
    // checked here since the drawing calls them without asking.
    return BindEngine() && FDefRapoarte->FunctiiGeneraleNilvo_ProfilT &&
           FDefRapoarte->FunctiiGeneraleNilvo_Unghi90sau270 && FDefRapoarte->FunctiiGeneraleNilvo_Unghi0_180_360 &&
           LungP > 0;
}

double TfrxNV_JoinPos::CalcHeight() {
    if (!DataFound()) return 0;
    // Without joints the object keeps its designed height and stays empty; no scale is chosen.
    if (SwLegaturaT1 == 0 && SwLegaturaT2 == 0) return Height;
    // The doubling for a T profile must match the one in TDesenImbinari, or the bar outgrows its
    // space.
    return Masoara(LungP, FDefRapoarte->FunctiiGeneraleNilvo_ProfilT(TipProfil) ? 2 * C_TotalP : C_TotalP);
}

bool TfrxNV_JoinPos::DrawContent() {
    if (DataFound() && (SwLegaturaT1 > 0 || SwLegaturaT2 > 0)) DrawJoint();
    return true;
}

void TfrxNV_JoinPos::DrawJoint() {
    TSuprafataRaport suprafata = Suprafata();
    // Before the helper is built, which measures the text height at once.
    suprafata.FKSFont.SetSize(suprafata.MarimeFont(8, DPI()));
    TDesenImbinari desen(suprafata, *this, *FDefRapoarte, DPI(), PixeliPeMm());
    if (SwLegaturaT1 > 0) desen.Latura1(LegT1);
    if (SwLegaturaT2 > 0) desen.Latura2(LegT2);
    desen.Contur();
}

// ---- TfrxNV_ProfileOpti ----

const TfrxClass& TfrxNV_ProfileOpti::StaticClass() {
    using T = TfrxNV_ProfileOpti;
    static const TfrxClass row = frxClass<T, TfrxStretcheable>(
        u"TfrxNV_ProfileOpti"_s,
        {frxProp(u"ImageScale"_s, &T::ImageScale), frxProp(u"LengthPlusWeld"_s, &T::LengthPlusWeld),
         frxProp(u"Int_ScaleToPrintImage"_s, &T::Int_ScaleToPrintImage), frxProp(u"Int_DataField"_s, &T::Int_DataField),
         frxProp(u"Int_Field_C_Total"_s, &T::C_Total), frxProp(u"Int_Field_LungProfil"_s, &T::LungProfil),
         frxPropMostenita<T>(u"Int_AdrNVEngine"_s, &T::Int_AdrNVEngine)});
    return row;
}

void TfrxNV_ProfileOpti::GetData() {
    const std::optional<int> index = NumarulCampului(*this);
    // -1 marks a row without an index; DataFound rejects it, and the remaining fields keep their
    // old values.
    Int_DataField = index.value_or(-1);
    if (!index) return;
    LungProfil = frxRound(DataSet()->FieldByName(u"LungProfil"_s).AsFloat());
    C_Total = DataSet()->FieldByName(u"C_Total"_s).AsFloat();
}

bool TfrxNV_ProfileOpti::DataFound() {
    // The range test protects the unchecked indexing in DrawCuttingBar.
    return BindEngine() && Int_DataField >= 0 && Int_DataField < std::ssize(FDefRapoarte->ListaImpartiriOpti);
}

double TfrxNV_ProfileOpti::CalcHeight() { return DataFound() ? Masoara(LungProfil, C_Total) : 0; }

bool TfrxNV_ProfileOpti::DrawContent() {
    if (DataFound()) DrawCuttingBar();
    return true;
}

void TfrxNV_ProfileOpti::DrawCuttingBar() {
    TSuprafataRaport suprafata = Suprafata();
    TDesenBaraStoc(suprafata, *this, DPI(), PixeliPeMm())
        .Deseneaza(FDefRapoarte->ListaImpartiriOpti[Int_DataField].Profile);
}
