// What the cells of the tracking lists show, and their painting on any target: a grid, or a picture for a browser.
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/data/KSClientDataSet.h"
#include "containers/NVTrsStringsV2.h"
#include "platform/graphics/ColorQt.h"
#include "platform/graphics/Imagini.h"
#include "production/clientcore/ImaginiFerestre.h"
#include "production/clientcore/ModulDateTalvikClient.h"
#include "production/clientcore/NVTalvikWatchBaza.h"

#include <QPainter>
#include <QScopeGuard>

namespace {

constexpr int DistantaText = 3;

// Half to even, as the drawing routines of the whole system round.
int Pixeli(double v) { return int(std::nearbyint(v)); }

// The inverse colour, as long as it can be read: a grey is its own inverse.
TColor CuloareInversa(TColor fundal) {
    // System colours are resolved first, since their values are not RGB. Yellow has a luminance of
    // about 226 and its inverse, blue, about 29, so blue is taken. Grey 0x808080 turns into
    // 0x7F7F7F, a difference of 1, and gets the contrast colour instead.
    const TColor rgb = ColorToRGB(fundal), invers = rgb ^ 0xFFFFFF;
    const auto luminozitate = [](TColor c) {
        // TColor keeps red in the lowest byte, so the weight of red belongs to the unshifted
        // value.
        return 0.299 * (c & 0xFF) + 0.587 * (c >> 8 & 0xFF) + 0.114 * (c >> 16 & 0xFF);
    };
    return std::abs(luminozitate(rgb) - luminozitate(invers)) > 80 ? invers : CuloareContrastRGB(rgb);
}

void Umple(QPainter& painter, const QRect& rect, TColor culoare) { painter.fillRect(rect, QColorDinTColor(culoare)); }

// Fills the whole rectangle and then its inside, which leaves a border of one pixel without using
// a pen.
void Contur(QPainter& painter, const QRect& rect, TColor contur, TColor fond) {
    Umple(painter, rect, contur);
    Umple(painter, rect.adjusted(1, 1, -1, -1), fond);
}

// On one line. What is too long for its place is shortened with "…": cut off, it would read as another text or number.
void Scrie(QPainter& painter, const QRect& loc, Qt::Alignment aliniere, const QString& text) {
    const int latime = loc.width() + 1; // a column as wide as its text may be narrower by a rounding
    painter.drawText(loc, int(aliniere | Qt::AlignVCenter) | Qt::TextSingleLine,
                     painter.fontMetrics().elidedText(text, Qt::ElideRight, latime));
}

bool EsteGol(const TDataSet& ds, const char* camp) { return CitesteCampText(ds, QLatin1String(camp)).isEmpty(); }

} // namespace

// Works out the content of a cell apart from its painting. No value means that the column is not
// one of a final post; a cell without Numarat is one to be left blank. Otherwise it is either
// finished, with Citit, or in progress, with Fractie set where a total is known.
std::optional<TNVTalvikWathBaza::TCelulaFinala> TNVTalvikWathBaza::CelulaFinala(const TDataSet& ds,
                                                                                const QString& camp) const {
    const TFelElement* fel = FelDinCampFinal(camp);
    if (!fel) return {};
    TCelulaFinala c;
    // The check for an empty current order keeps rows without an identifier from being taken for
    // it.
    c.ComandaCurenta = !UrmarireCl.IDUnicOferta_Curent.isEmpty() &&
                       ValoareCampText(ds, u"IDUnicOferta"_s) == UrmarireCl.IDUnicOferta_Curent;
    const int ramase = ValoareCampInt(ds, camp);
    c.Numarat = ramase != NENUMARAT;
    if (!c.Numarat) return c;
    c.Culoare = CuloarePostDinCampFinal(camp);
    // Fewer than one remaining is finished, which includes negative numbers.
    c.Citit = ramase < 1;
    const int total = fel->CampTotal ? ValoareCampInt(ds, QLatin1String(fel->CampTotal)) : 0;
    if (c.Citit) {
        c.CuloareText = CuloareInversa(c.Culoare);
        if (fel->CampTotal) c.Text = QString::number(total);
    } else if (fel->CampTotal) {
        // With 8 in total and 3 remaining the fraction is 0.625 and the text "5/8"; once finished,
        // the text is just "8". The limits keep the bar inside the cell when more remain than the
        // total, and a total of zero is not divided by.
        c.Fractie = total < 1 ? 0 : std::clamp(double(total - ramase) / total, 0.0, 1.0);
        c.Text = u"%1/%2"_s.arg(total - ramase).arg(total);
    } else {
        c.Text = dm.TS().rsRamas + ' ' + QString::number(ramase);
    }
    return c;
}

// Paints from back to front: the red mark of the current order, the background, the progress bar,
// a cleared place for the text and the text itself. Moving a step would cover what an earlier one
// has drawn.
void TNVTalvikWathBaza::DeseneazaCampListaOferte(QPainter& painter, const TDataSet& ds, const QString& camp,
                                                 const QRect& rect) const {
    painter.save();
    // Restores the painter on every way out, as several branches return early with the pen or font
    // changed.
    const auto refa = qScopeGuard([&] { painter.restore(); });
    const auto scrie = [&](Qt::Alignment aliniere, const QString& text) {
        Scrie(painter, rect.adjusted(DistantaText, 0, -DistantaText, 0), aliniere, text);
    };
    if (camp.startsWith(u"COMENZIINLUCRU_"_s, Qt::CaseInsensitive))
        return scrie(Qt::AlignLeft, ValoareCampText(ds, camp));
    const auto celula = CelulaFinala(ds, camp);
    if (!celula) return;

    // Reaches one pixel beyond the cell on each side; the smaller area filled next leaves the red
    // visible as a frame.
    if (celula->ComandaCurenta) Umple(painter, rect.adjusted(-1, -1, 1, 1), clRed);
    if (!celula->Numarat) return Umple(painter, rect, clWindow);
    const QRect interior =
        celula->ComandaCurenta && !celula->Citit ? rect.adjusted(2, 3, -2, -3) : rect.adjusted(0, 1, 0, -1);
    Umple(painter, interior, celula->Citit ? celula->Culoare : clWindow);
    // Tests whether a fraction exists, not whether it is above zero. The bar is two pixels high at
    // mid-height: a cell 80 wide at 0.625 gets 50 pixels.
    if (celula->Fractie)
        Umple(painter, {rect.left(), rect.top() + rect.height() / 2 - 1, Pixeli(rect.width() * *celula->Fractie), 2},
              celula->Culoare);
    if (celula->Citit) {
        QFont font = painter.font();
        font.setBold(true);
        painter.setFont(font);
    }
    painter.setPen(QColorDinTColor(celula->CuloareText));
    if (celula->Fractie) { // the bar does not strike the text through
        const int latime = painter.fontMetrics().horizontalAdvance(celula->Text) + 2 * DistantaText;
        // Clears just the width of the right-aligned text and its margins. The intersection with
        // the inside keeps the red frame intact.
        Umple(painter, interior & QRect(rect.right() + 1 - latime, rect.top(), latime, rect.height()), clWindow);
    }
    scrie(Qt::AlignRight, celula->Text);
}

void TNVTalvikWathBaza::DeseneazaTitluElement(QPainter& painter, const TDataSet& ds, const QString& camp,
                                              const QRect& rect, TColor culoareColoana) const {
    // Titles of columns without a post are left as they are.
    const int nrPost = NrPostDinCamp(camp);
    if (nrPost <= 0) return;
    painter.save();
    const auto refa = qScopeGuard([&] { painter.restore(); });
    const TColor culoare = PostNr(nrPost).Culoare;
    Umple(painter, rect, culoare);
    const TField* field = ds.FindField(camp);
    const QString text = ' ' + (field ? field->DisplayLabel() : camp) + ' ';
    const QRect loc = rect.adjusted(DistantaText, 2, -DistantaText, -2);
    // Zero stands for no column colour. Otherwise the colour is laid only behind the text, cut to
    // the available place, and the rest keeps the colour of the post.
    if (culoareColoana != 0)
        Umple(painter,
              painter.boundingRect(loc, int(Qt::AlignLeft | Qt::AlignVCenter) | Qt::TextSingleLine, text) & loc,
              culoareColoana);
    // The text must contrast with what lies directly behind it, which is the column colour where
    // there is one.
    painter.setPen(QColorDinTColor(CuloareTextPeFundal(culoareColoana != 0 ? culoareColoana : culoare)));
    Scrie(painter, loc, Qt::AlignLeft, text);
}

void TNVTalvikWathBaza::Deseneaza_Preview_2_PosturiDrawColumnCell(QPainter& painter, const TDataSet& ds,
                                                                  const QString& camp, const QRect& rect,
                                                                  bool pentruFerestre, TColor culoareColoana) const {
    painter.save();
    const auto refa = qScopeGuard([&] { painter.restore(); });
    const int nrPost = NrPostDinCamp(camp), index = nrPost > 0 ? IndexPost(nrPost) : -1;
    // The name must be exactly "Post" and the number: a column such as Post3Data is not a progress
    // bar.
    if (pentruFerestre && index >= 0 && camp.compare(u"Post%1"_s.arg(nrPost), Qt::CaseInsensitive) == 0) {
        const TPostWatch& post = GetPost(index);
        // Progress within a window exists only for posts that read its parts, so the other columns
        // keep their usual painting.
        if (post.TipCitiri == TTipCitiri::Fara || post.TipCitiri == TTipCitiri::Ferestre) return;
        Umple(painter, rect, culoareColoana != 0 ? culoareColoana : clWindow);
        const double fractie = ProcentScanatePerFereastraLaPostul(ValoareCampInt(ds, u"CodUnicElement"_s), index);
        Umple(painter, {rect.topLeft(), QSize(Pixeli(rect.width() * fractie), rect.height())}, post.Culoare);
        return;
    }
    if (camp.compare(u"Defect_User"_s, Qt::CaseInsensitive) == 0 ||
        camp.compare(u"Defect_Info"_s, Qt::CaseInsensitive) == 0) {
        // The user decides for both columns: without one the window has no defect, and Defect_Info
        // stays unpainted even if it holds text.
        if (EsteGol(ds, "Defect_User")) return;
        Umple(painter, rect, clRed);
        painter.setPen(Qt::white);
        // Line breaks become spaces, since the cell has one line.
        Scrie(painter, rect.adjusted(DistantaText, 0, 0, 0), Qt::AlignLeft, ValoareCampText(ds, camp).simplified());
    }
}

// The number encodes panel and window: 12 is window 12, and 3012 is panel 3, window 12. From
// 1000000 to 1999999 the name is shown instead; above that only a location, if present, gives any
// text.
QString TNVTalvikWathBaza::EtichetaFereastra(int nrFer, const QString& denumire, const QString& locatie) const {
    const TNVTrsStringsV2& rs = dm.TS();
    QString text;
    if (nrFer <= 999)
        text = rs.rsIPFereastra + QString::number(nrFer);
    else if (nrFer <= 999999)
        text = u"%1%2-%3%4"_s.arg(rs.rsIPPanou).arg(nrFer / 1000).arg(rs.rsIPFereastra).arg(nrFer % 1000);
    else if (nrFer / 1000000 == 1)
        text = denumire;
    if (!locatie.isEmpty()) text += u" ("_s + locatie + ')';
    return text;
}

// Draws one window of the list and tells whether it is the current one. False also means that
// nothing was drawn. The row is found by moving FFerestre, so the values read below are those of
// the located record.
bool TNVTalvikWathBaza::DeseneazaFereastra(QPainter& painter, int nrCrt, const QRect& rectCelula) {
    if (swRefresh_2 || !FFerestre->Active() || !FFerestre->Locate(u"NrCrt"_s, nrCrt)) return false;
    const TDataSet& fereastra = *FFerestre;
    const int nrFer = ValoareCampInt(fereastra, u"NrFer"_s);
    const int cod = ValoareCampInt(fereastra, u"CodUnicElement"_s);
    if (nrFer <= 0) return false;
    painter.save();
    const auto refa = qScopeGuard([&] { painter.restore(); });

    QRect rect = rectCelula;
    // Order and element must both match.
    const bool curenta = !UrmarireCl.IDUnicOferta_Curent.isEmpty() && cod == UrmarireCl.CodUnicElement_Curent &&
                         ValoareCampText(fereastra, u"IDUnicOferta"_s) == UrmarireCl.IDUnicOferta_Curent;
    if (curenta) {
        Umple(painter, rect.adjusted(-1, -1, 1, 1), clRed);
        // The frame grows outwards by one pixel and the content shrinks by two, so that later
        // fills do not cover the red.
        rect.adjust(2, 2, -2, -2);
    }

    // The last post colours the window that it has read, the ones before it fill their boxes at the top.
    const auto citita = [&](const TPostWatch& post) {
        // A missing column counts as not read, the same as "NO".
        const TField* camp = fereastra.FindField(u"Post%1"_s.arg(post.Cod));
        return camp && camp->AsString() != u"NO"_s;
    };
    const int inaltime = Pixeli(dm.devicePixelRatio * 20);
    // The last post has no box, so at least two are needed for the division by the number of
    // boxes. With 4 posts and a width of 100, three boxes of 33 pixels are drawn.
    if (Posturi_Length() >= 2) {
        const TPostWatch& ultimul = GetPost(Posturi_High());
        Contur(painter, rect, ultimul.Culoare, citita(ultimul) ? ultimul.Culoare : clWhite);
        const int latime = rect.width() / Posturi_High();
        for (int i = 0; i < Posturi_High(); ++i) {
            const TPostWatch& post = GetPost(i);
            const QRect cutie(rect.left() + latime * i, rect.top(), latime, inaltime);
            // Posts that read whole windows fill their box at once from their own mark; for the
            // others it starts white and fills by the share read.
            const bool citesteFerestre = post.TipCitiri == TTipCitiri::Fara || post.TipCitiri == TTipCitiri::Ferestre;
            Contur(painter, cutie, post.Culoare, citesteFerestre && citita(post) ? post.Culoare : clWhite);
            // Fills from the bottom: at a height of 20 and a share of 0.25, the top edge moves
            // down by 15 and 5 pixels are coloured.
            const int plin = Pixeli(inaltime * ProcentScanatePerFereastraLaPostul(cod, i));
            Umple(painter, cutie.adjusted(0, inaltime - plin, 0, 0), post.Culoare);
        }
    }

    const QRect loc = rect.adjusted(5, 5 + inaltime - 3, -5, -5);
    // The drawing is requested in device pixels and painted in logical ones to stay sharp: at a
    // ratio of 2, a place 100 wide asks for 200 pixels and is still drawn 100 wide.
    const double puncte = painter.device()->devicePixelRatioF();
    const TField* imagine = fereastra.FindField(u"Img1"_s);
    if (QImage desen = imagine ? FImagini->Desen(imagine->AsBytes(), loc.size() * puncte) : QImage(); !desen.isNull()) {
        const QSizeF marime = QSizeF(desen.size()) / puncte;
        // Centred across but aligned to the top, directly under the boxes.
        painter.drawImage(QRectF({loc.left() + (loc.width() - marime.width()) / 2, double(loc.top())}, marime), desen);
    }

    QFont font = painter.font();
    font.setBold(true);
    font.setPointSize(8);
    painter.setFont(font);
    painter.setPen(Qt::black);
    const QFontMetrics masuri = painter.fontMetrics();
    // Each label covers only its own width with its background, leaving the drawing around it
    // visible. Box and text are cut to the window's rectangle so that they cannot run into a
    // neighbour, and an empty text draws nothing.
    const auto scrie = [&](const QString& intreg, int y, TColor fundal, Qt::TextElideMode scurtare = Qt::ElideRight) {
        const QString text = masuri.elidedText(intreg, scurtare, rect.width());
        if (text.isEmpty()) return;
        const int latime = masuri.horizontalAdvance(text);
        const QRect cutie(std::max(rect.left() + (rect.width() - latime) / 2, rect.left()), y, latime, masuri.height());
        Umple(painter, cutie & rect, fundal);
        painter.drawText(cutie & rect, int(Qt::AlignLeft | Qt::AlignVCenter) | Qt::TextSingleLine, text);
    };
    const auto text = [&](const char* camp) { return ValoareCampText(fereastra, QLatin1String(camp)); };
    // QRect::bottom() is the last row inside, hence the + 1 to end the label exactly at the edge.
    scrie(EtichetaFereastra(nrFer, text("Denumire"), text("Locatie")), rect.bottom() + 1 - masuri.height(), clWhite,
          Qt::ElideMiddle); // the end of the location tells it from its neighbours
    if (const QString user = text("Defect_user"); !user.isEmpty()) {
        scrie(dm.TS().rsDEFECT + u" - "_s + user, rect.top() + masuri.height(), clRed);
        scrie(text("Defect_info").simplified(), rect.top() + 2 * masuri.height(), clRed);
    }
    return curenta;
}

// Writes the picture even when the window could not be drawn; the result is then a white image and
// the return value false.
bool TNVTalvikWathBaza::DeseneazaFereastraInStream(QIODevice& jpeg, int nrCrt, int latime, int inaltime) {
    QImage imagine(latime, inaltime, QImage::Format_RGB32);
    // A new QImage has undefined content, and DeseneazaFereastra does not paint every pixel.
    imagine.fill(Qt::white);
    bool curenta = false;
    {
        // The inner block ends the painter before the image is saved.
        QPainter painter(&imagine);
        // The margin of one pixel holds the outward part of the red frame: in a picture 200 wide
        // the window takes 198 and the frame fills all 200.
        curenta = DeseneazaFereastra(painter, nrCrt, {1, 1, latime - 2, inaltime - 2});
    }
    SalveazaImagine(imagine, jpeg, u"jpg"_s);
    return curenta;
}
