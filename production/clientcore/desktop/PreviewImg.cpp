// The picture's own area scrolls; above it stand the zoom bar and the page buttons.
#include "production/clientcore/desktop/PreviewImg.h"

#include "platform/graphics/Imagini.h"

#include <QAbstractScrollArea>
#include <QKeyEvent>
#include <QPainter>
#include <QScrollBar>
#include <QSlider>
#include <QTimer>
#include <QToolButton>
#include <QVBoxLayout>

namespace {

// Picture bytes wait unread until an idle moment or until a caller needs their size or scroll
// position, whichever comes first. Reading them leads to a layout, which works out the shown size
// from the shared zoom and fit, sets the scroll ranges and reports to the form, which then enables
// or disables its page buttons. Painting uses a ready pixmap of that size, unless it would be too
// large to keep. The slider and the fit buttons change the shared values first and then ask for a
// new layout.
constexpr int ZoomMinim = 50, ZoomMaxim = 150;
constexpr int RandComun = 23; // pixels of one screen that the next one shows again
constexpr int PixeliPePasDeRotita = 30;
constexpr qint64 PixeliPastrati = 4 * 1000 * 1000; // a larger picture is drawn anew each time

int ZoomComun = 100;
TPotrivireImagine PotrivireComuna = piZoom;

class TVedereImagine : public QAbstractScrollArea {
public:
    TVedereImagine() {
        setFrameShape(QFrame::NoFrame);
        viewport()->setCursor(Qt::SizeAllCursor);
        setFocusPolicy(Qt::StrongFocus);
    }

    std::function<void()> OnMutata; // another part shows, or another size

    // A large picture takes a while to read: not while a code is handled, and not at all when the next one is there already.
    void SetImagine(const QByteArray& bytes) {
        // A picture that is still unread is replaced here. Its timer then reads the newer one, and
        // the later timer finds nothing left to do. Empty bytes are read at once, so the old
        // picture doesn't linger.
        FNecitita = bytes;
        if (bytes.isEmpty())
            Citeste();
        else
            QTimer::singleShot(0, this, [this] { Citeste(); });
    }
    void Citeste() {
        if (!FNecitita) return;
        // The waiting bytes are taken out before they are decoded, so each picture is decoded
        // once, however many callers ask.
        FImagine = TImagineDocument::Load(*std::exchange(FNecitita, std::nullopt));
        // The painter compares sizes alone. Without this, a new picture of the same size would
        // show as the old one.
        FDesenata = {};
        Aseaza();
        horizontalScrollBar()->setValue(0);
        verticalScrollBar()->setValue(0);
        viewport()->update();
    }
    void Repotriveste() {
        Aseaza();
        viewport()->update();
    }
    QSize Marime() const { return FMarime; }

protected:
    void resizeEvent(QResizeEvent*) override { Aseaza(); }
    // Repaints the view instead of shifting its pixels, because the picture is placed anew from
    // the scroll values on each paint.
    void scrollContentsBy(int, int) override {
        viewport()->update();
        if (OnMutata) OnMutata();
    }

    void paintEvent(QPaintEvent*) override {
        QPainter painter(viewport());
        painter.fillRect(viewport()->rect(), FImagine ? palette().window() : palette().base());
        if (!FImagine) return;
        // A picture narrower than the view is centred: 600 in 800 starts at 100. A wider one
        // starts at 0, less the scroll value. Vertically it begins at the top.
        const int x = std::max((viewport()->width() - FMarime.width()) / 2, 0) - horizontalScrollBar()->value();
        const QRect loc({x, -verticalScrollBar()->value()}, FMarime);
        // Counted in device pixels: at a ratio of 2, a picture shown at 1000 × 1500 needs 2000 ×
        // 3000, or 6 million, and is drawn directly. The 64-bit product keeps large sizes from
        // overflowing.
        const QSize pixeli = FMarime * devicePixelRatioF();
        if (qint64(pixeli.width()) * pixeli.height() > PixeliPastrati) {
            painter.fillRect(loc, Qt::white);
            FImagine->Draw(painter, loc);
            return;
        }
        if (FDesenata.size() != pixeli) {
            FDesenata = QPixmap(pixeli);
            FDesenata.fill(Qt::white);
            QPainter p(&FDesenata);
            p.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
            FImagine->Draw(p, FDesenata.rect());
        }
        painter.drawPixmap(loc, FDesenata);
    }

    // Mouse plus scroll position stays constant during a drag. Grabbed at y 300 with the bar at
    // 200, the sum is 500. With the mouse at 250 the bar goes to 250, so the picture follows the
    // hand.
    void mousePressEvent(QMouseEvent* e) override { FAgatat = e->globalPosition().toPoint() + Pozitie(); }
    void mouseMoveEvent(QMouseEvent* e) override {
        if (!FAgatat) return;
        const QPoint pozitie = *FAgatat - e->globalPosition().toPoint();
        horizontalScrollBar()->setValue(pozitie.x());
        verticalScrollBar()->setValue(pozitie.y());
    }
    void mouseReleaseEvent(QMouseEvent*) override { FAgatat.reset(); }
    void wheelEvent(QWheelEvent* e) override {
        // The sign of the turn counts, not its size. A purely sideways turn gives 0 and moves
        // nothing.
        const int sens = e->angleDelta().y() > 0 ? -1 : e->angleDelta().y() < 0 ? 1 : 0;
        verticalScrollBar()->setValue(verticalScrollBar()->value() + sens * PixeliPePasDeRotita);
    }
    void keyPressEvent(QKeyEvent* e) override {
        if (e->key() == Qt::Key_PageUp || e->key() == Qt::Key_PageDown)
            e->ignore(); // whole screens are the window's
        else
            QAbstractScrollArea::keyPressEvent(e);
    }

private:
    QPoint Pozitie() const { return {horizontalScrollBar()->value(), verticalScrollBar()->value()}; }

    double Scara(QSize imagine) const {
        // The room without scroll bars. Measuring the current viewport instead would let a bar
        // that comes or goes change the scale, and the scale change the bar again.
        const QSize loc = maximumViewportSize();
        const double peLatime = double(loc.width()) / imagine.width();
        switch (PotrivireComuna) {
        case piZoom: break;
        case piLatime: {
            // Leaves room for the vertical bar if the picture will need one. In 1000 × 800, a
            // picture of 500 × 700 would be 1400 high, so with a bar of 16 the scale is 984 / 500
            // = 1.968 instead of 2. Otherwise a horizontal bar would be needed too.
            const bool cuBara = imagine.height() * peLatime > loc.height();
            return (loc.width() - (cuBara ? verticalScrollBar()->sizeHint().width() : 0.0)) / imagine.width();
        }
        // The smaller ratio lets both sides fit: 500 × 1600 in 1000 × 800 gives min(2, 0.5), shown
        // as 250 × 800.
        case piPagina: return std::min(peLatime, double(loc.height()) / imagine.height());
        }
        return ZoomComun / 100.0;
    }

    void Aseaza() {
        FMarime = {};
        if (FImagine) {
            const QSize imagine = FImagine->Size();
            const double scara = Scara(imagine);
            // Fractions are cut off, so that a fitted picture doesn't stick out by a pixel. A very
            // thin one keeps at least one pixel each way.
            FMarime = QSize(int(imagine.width() * scara), int(imagine.height() * scara)).expandedTo({1, 1});
        }
        // One bar may take the room that makes the other one necessary.
        const QSize loc = maximumViewportSize();
        const int bara = verticalScrollBar()->sizeHint().width();
        // In 1000 × 800 with bars of 16, a picture of 990 × 900 needs the vertical bar, which
        // leaves 984 across and so calls for the horizontal one as well. One of 1010 × 790 gets
        // both the other way round.
        const bool jos = FMarime.width() > loc.width() - (FMarime.height() > loc.height() ? bara : 0);
        const bool dreapta = FMarime.height() > loc.height() - (jos ? bara : 0);
        const QSize vazut = loc - QSize(dreapta ? bara : 0, jos ? bara : 0);
        for (auto [scroll, total, pagina] : {std::tuple(horizontalScrollBar(), FMarime.width(), vazut.width()),
                                             std::tuple(verticalScrollBar(), FMarime.height(), vazut.height())}) {
            // The range is the part that doesn't fit: 1400 high in a view of 800 scrolls from 0 to
            // 600. A position beyond the new end is pulled back by the bar itself.
            scroll->setRange(0, std::max(total - pagina, 0));
            scroll->setPageStep(pagina);
            scroll->setSingleStep(PixeliPePasDeRotita);
        }
        // A new range can leave the scroll value as it was, and then no scrolling is reported. The
        // page buttons depend on the maximum too, so they are told here.
        if (OnMutata) OnMutata();
    }

    std::optional<QByteArray> FNecitita; // the next picture
    std::optional<TImagineDocument> FImagine;
    QSize FMarime;
    QPixmap FDesenata;             // the picture at the size in which it shows
    std::optional<QPoint> FAgatat; // mouse plus scroll position where dragging began
};

// Signs of 20 × 20: lines, each a list of points.
using TSemn = std::vector<QPolygonF>;
// Draws the sign once in the normal and once in the disabled text colour of the palette. The
// pixmap has the screen's real resolution, while its ratio lets the points stay in 20 × 20 units.
QIcon Semn(const QWidget& w, const TSemn& linii) {
    QIcon icon;
    for (const auto& [mod, grup] :
         {std::pair(QIcon::Normal, QPalette::Active), {QIcon::Disabled, QPalette::Disabled}}) {
        QPixmap desen(QSize(20, 20) * w.devicePixelRatioF());
        desen.setDevicePixelRatio(w.devicePixelRatioF());
        desen.fill(Qt::transparent);
        QPainter p(&desen);
        p.setRenderHint(QPainter::Antialiasing);
        p.setPen(QPen(w.palette().color(grup, QPalette::ButtonText), 2, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
        for (const QPolygonF& linie : linii) p.drawPolyline(linie);
        // The painter must let go of the pixmap before the icon takes it.
        p.end();
        icon.addPixmap(desen, mod);
    }
    return icon;
}

const TSemn SemnLatime = {{{3, 4}, {3, 16}},
                          {{17, 4}, {17, 16}},
                          {{6, 10}, {14, 10}},
                          {{8, 8}, {6, 10}, {8, 12}},
                          {{12, 8}, {14, 10}, {12, 12}}};
const TSemn SemnPagina = {{{5, 3}, {15, 3}, {15, 17}, {5, 17}, {5, 3}}};
const TSemn SemnSus = {{{5, 12}, {10, 7}, {15, 12}}}, SemnJos = {{{5, 8}, {10, 13}, {15, 8}}};
const TSemn SemnPrima = {{{5, 4}, {15, 4}}, {{5, 14}, {10, 9}, {15, 14}}};
const TSemn SemnUltima = {{{5, 16}, {15, 16}}, {{5, 6}, {10, 11}, {15, 6}}};

} // namespace

struct TFormPreviewImg::TPrivate {
    // These widgets are made without a parent. The form's layouts give them one, and with it their
    // owner.
    TVedereImagine* ScrollBox1 = new TVedereImagine;
    QSlider* TrackBar1 = new QSlider(Qt::Horizontal);
    QToolButton *ToolButton7, *ToolButton8; // stay down while they hold
    QToolButton *ToolButtonFirst, *ToolButtonPrior, *ToolButtonNext, *ToolButtonLast;

    // Reads a waiting picture first. Otherwise the bar would still have the range of the picture
    // before.
    QScrollBar& Bara() const {
        ScrollBox1->Citeste();
        return *ScrollBox1->verticalScrollBar();
    }
    void ArataPotrivirea() {
        // Without the blocker, setting the slider would run its handler, which switches to piZoom,
        // and a shared fit to width or page would be lost whenever the zoom differs.
        const QSignalBlocker faraEvenimente(TrackBar1);
        TrackBar1->setValue(ZoomComun);
        ToolButton7->setChecked(PotrivireComuna == piLatime);
        ToolButton8->setChecked(PotrivireComuna == piPagina);
    }
};

TFormPreviewImg::TFormPreviewImg(QWidget* parinte) : QWidget(parinte), d(std::make_unique<TPrivate>()) {
    setObjectName(u"FormPreviewImg"_s);
    setWindowTitle(u"Preview imagine"_s);

    const auto buton = [this](const char* nume, const QString& indiciu, const TSemn& semn) {
        auto* b = new QToolButton;
        b->setObjectName(QLatin1String(nume));
        b->setToolTip(indiciu);
        b->setIcon(Semn(*this, semn));
        b->setIconSize({20, 20});
        b->setAutoRaise(true);
        // Clicking a button leaves the keyboard focus where it is, so keys go on moving the
        // picture.
        b->setFocusPolicy(Qt::NoFocus);
        return b;
    };
    const auto pagina = [&](const char* nume, const TSemn& semn, void (TFormPreviewImg::*mergi)()) {
        QToolButton* b = buton(nume, {}, semn);
        connect(b, &QToolButton::clicked, this, mergi);
        return b;
    };
    d->ToolButton7 = buton("ToolButton7", u"Zoom pe lățime"_s, SemnLatime);
    d->ToolButton8 = buton("ToolButton8", u"Zoom pe pagină"_s, SemnPagina);
    d->ToolButtonFirst = pagina("ToolButtonFirst", SemnPrima, &TFormPreviewImg::PageFirst);
    d->ToolButtonPrior = pagina("ToolButtonPrior", SemnSus, &TFormPreviewImg::PagePrev);
    d->ToolButtonNext = pagina("ToolButtonNext", SemnJos, &TFormPreviewImg::PageNext);
    d->ToolButtonLast = pagina("ToolButtonLast", SemnUltima, &TFormPreviewImg::PageLast);

    d->TrackBar1->setObjectName(u"TrackBar1"_s);
    d->TrackBar1->setToolTip(u"Zoom"_s);
    d->TrackBar1->setRange(ZoomMinim, ZoomMaxim);
    d->TrackBar1->setPageStep(10);
    d->TrackBar1->setMaximumWidth(180);
    // Set before the slider's handler is connected, so that opening a preview doesn't reset the
    // shared fit.
    d->TrackBar1->setValue(ZoomComun);
    d->ScrollBox1->setObjectName(u"ScrollBox1"_s);

    auto* bara = new QHBoxLayout;
    bara->setContentsMargins(6, 2, 6, 2);
    bara->setSpacing(2);
    bara->addWidget(d->TrackBar1, 1);
    bara->addSpacing(6);
    bara->addWidget(d->ToolButton7);
    bara->addWidget(d->ToolButton8);
    bara->addStretch();
    for (QToolButton* b : {d->ToolButtonFirst, d->ToolButtonPrior, d->ToolButtonNext, d->ToolButtonLast})
        bara->addWidget(b);
    auto* tot = new QVBoxLayout(this);
    tot->setContentsMargins({});
    tot->setSpacing(0);
    tot->addLayout(bara);
    tot->addWidget(d->ScrollBox1, 1);

    // The shared value comes first, since both calls after it read it. Showing it also releases
    // the other fit button.
    const auto potriveste = [this](TPotrivireImagine p) {
        PotrivireComuna = p;
        d->ArataPotrivirea();
        d->ScrollBox1->Repotriveste();
    };
    for (const auto& [b, p] : {std::pair(d->ToolButton7, piLatime), {d->ToolButton8, piPagina}}) {
        b->setCheckable(true);
        // The signal is clicked, not toggled, so setting the buttons from code doesn't come back
        // here. Pressing a button that is down releases it and returns to the slider's zoom.
        connect(b, &QToolButton::clicked, this, [potriveste, p](bool jos) { potriveste(jos ? p : piZoom); });
    }
    connect(d->TrackBar1, &QSlider::valueChanged, this, [this, potriveste](int zoom) {
        ZoomComun = zoom;
        potriveste(piZoom);
        if (d->TrackBar1->hasFocus()) d->ScrollBox1->setFocus(); // so that keys move the picture
    });
    d->ScrollBox1->OnMutata = [this] {
        const QScrollBar& b = *d->ScrollBox1->verticalScrollBar();
        // If the whole picture fits, value and maximum are both 0 and all four buttons are off.
        for (QToolButton* sus : {d->ToolButtonFirst, d->ToolButtonPrior}) sus->setEnabled(b.value() > 0);
        for (QToolButton* jos : {d->ToolButtonNext, d->ToolButtonLast}) jos->setEnabled(b.value() < b.maximum());
    };
    d->ScrollBox1->OnMutata();
}

TFormPreviewImg::~TFormPreviewImg() = default;

int TFormPreviewImg::Zoom() { return ZoomComun; }
// Kept within the slider's range: 20 becomes 50 and 400 becomes 150.
void TFormPreviewImg::SetZoom(int v) { ZoomComun = std::clamp(v, ZoomMinim, ZoomMaxim); }

TPotrivireImagine TFormPreviewImg::Potrivire() { return PotrivireComuna; }
void TFormPreviewImg::SetPotrivire(TPotrivireImagine v) { PotrivireComuna = v; }

// The stream is read to its end before this returns, and only the decoding waits, so the caller
// needn't keep the stream. The controls are brought up to the shared zoom and fit first.
void TFormPreviewImg::LoadImage(QIODevice* flux) {
    d->ArataPotrivirea();
    d->ScrollBox1->SetImagine(flux ? flux->readAll() : QByteArray());
}

// Decodes a waiting picture first, so the answer belongs to the one loaded last.
QSize TFormPreviewImg::MarimeAfisata() const {
    d->ScrollBox1->Citeste();
    return d->ScrollBox1->Marime();
}
int TFormPreviewImg::PozitieVerticala() const { return d->Bara().value(); }

void TFormPreviewImg::PageFirst() { d->Bara().setValue(0); }
void TFormPreviewImg::PagePrev() { d->Bara().setValue(d->Bara().value() - d->Bara().pageStep() + RandComun); }
// With 600 visible a step is 577. In a picture of 1400 the first goes to 577, and the second asks
// for 1154 but stops at the maximum, 800.
void TFormPreviewImg::PageNext() { d->Bara().setValue(d->Bara().value() + d->Bara().pageStep() - RandComun); }
void TFormPreviewImg::PageLast() { d->Bara().setValue(d->Bara().maximum()); }

// Page keys pressed in the picture arrive here because its area ignores them. Escape closes a
// preview that is its own window; inside another one it gets the default handling.
void TFormPreviewImg::keyPressEvent(QKeyEvent* e) {
    if (e->key() == Qt::Key_PageUp)
        PagePrev();
    else if (e->key() == Qt::Key_PageDown)
        PageNext();
    else if (e->key() == Qt::Key_Escape && isWindow())
        close();
    else
        QWidget::keyPressEvent(e);
}
