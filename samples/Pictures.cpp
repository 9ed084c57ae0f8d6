// Draws the sample plant's windows, as lines in mm that a painter or a metafile takes.
#include "samples/Pictures.h"

#include <QBuffer>
#include <QImage>
#include <QPainter>
#include <QtEndian>

namespace {

constexpr double Frame = 64, Sash = 76, Overlap = 20;

struct TDrawing {
    QSizeF Size;
    std::vector<QLineF> Profiles, Openings;
};

// A ring of four mitred profiles; answers the opening inside it.
QRectF AddRing(TDrawing& d, const QRectF& outside, double width) {
    const QRectF inside = outside.adjusted(width, width, -width, -width);
    const auto corners = [](const QRectF& r) {
        return std::array{r.topLeft(), r.topRight(), r.bottomRight(), r.bottomLeft()};
    };
    const auto o = corners(outside), i = corners(inside);
    for (std::size_t k = 0; k < 4; ++k) {
        d.Profiles.emplace_back(o[k], o[(k + 1) % 4]);
        d.Profiles.emplace_back(i[k], i[(k + 1) % 4]);
        d.Profiles.emplace_back(o[k], i[k]);
    }
    return inside;
}

TDrawing Draw(const QString& window) {
    const QString size = window.section(u' ', 0, 0);
    TDrawing d{{size.section(u'x', 0, 0).toDouble(), size.section(u'x', 1).toDouble()}, {}, {}};
    const QRectF inside = AddRing(d, {{0, 0}, d.Size}, Frame);
    const QStringList leaves = window.section(u' ', 1).split(u'+');
    const double width = inside.width() / double(leaves.size());
    for (qsizetype i = 0; i < leaves.size(); ++i) {
        const QString& leaf = leaves[i];
        const QRectF place(inside.left() + double(i) * width, inside.top(), width, inside.height());
        if (leaf == u'F') continue;
        const double left = i == 0 ? Overlap : 0, right = i == leaves.size() - 1 ? Overlap : 0;
        const QRectF glass = AddRing(d, place.adjusted(-left, -Overlap, right, Overlap), Sash);
        // The lines meet at the side that opens.
        const bool hingesLeft = leaf.endsWith(u'S');
        const QPointF handle(hingesLeft ? glass.right() : glass.left(), glass.center().y());
        d.Openings.emplace_back(hingesLeft ? glass.topLeft() : glass.topRight(), handle);
        d.Openings.emplace_back(hingesLeft ? glass.bottomLeft() : glass.bottomRight(), handle);
        if (leaf.startsWith(u"OB"_s)) {
            const QPointF top(glass.center().x(), glass.top());
            d.Openings.emplace_back(glass.bottomLeft(), top);
            d.Openings.emplace_back(glass.bottomRight(), top);
        }
    }
    return d;
}

void Paint(QPainter& painter, const TDrawing& d, const QRectF& place) {
    constexpr double text = 26;
    const double scale = std::min((place.width() - text) / d.Size.width(), (place.height() - text) / d.Size.height());
    const QSizeF size = d.Size * scale;
    painter.save();
    painter.translate(place.center() - QPointF(size.width() + text, size.height() + text) / 2);
    painter.fillRect(QRectF({}, size), QColor(0xeaf3f8));
    const QTransform mm = QTransform::fromScale(scale, scale);
    painter.setPen(QPen(Qt::black, 1));
    for (const QLineF& line : d.Profiles) painter.drawLine(mm.map(line));
    painter.setPen(QPen(QColor(0x2f6fa8), 1, Qt::DashLine));
    for (const QLineF& line : d.Openings) painter.drawLine(mm.map(line));
    painter.setPen(Qt::black);
    painter.drawText(QRectF(0, size.height() + 4, size.width(), text - 4), Qt::AlignCenter,
                     QString::number(d.Size.width()));
    painter.translate(size.width() + text, 0);
    painter.rotate(90);
    painter.drawText(QRectF(0, 0, size.height(), text - 4), Qt::AlignCenter, QString::number(d.Size.height()));
    painter.restore();
}

QByteArray Picture(QSize size, const char* format, const std::function<void(QPainter&)>& paint) {
    QImage image(size, QImage::Format_RGB32);
    image.fill(Qt::white);
    {
        QPainter painter(&image);
        painter.setRenderHint(QPainter::Antialiasing);
        QFont font(u"DejaVu Sans"_s);
        font.setPixelSize(15);
        painter.setFont(font);
        paint(painter);
    }
    QBuffer buffer;
    image.save(&buffer, format);
    return buffer.data();
}

} // namespace

QByteArray WindowPicture(const QString& window, const char* format) {
    return Picture({320, 320}, format, [&](QPainter& p) { Paint(p, Draw(window), QRectF(8, 8, 304, 304)); });
}

QByteArray WindowSheet(const QStringList& lines, const QString& window, const char* format) {
    return Picture({595, 842}, format, [&](QPainter& p) {
        QFont title = p.font(), text = p.font();
        title.setPixelSize(26);
        title.setBold(true);
        int y = 40;
        for (const QString& line : lines) {
            p.setFont(y == 40 ? title : text);
            p.drawText(QRect(40, y, 515, 34), Qt::AlignLeft | Qt::AlignVCenter, line);
            y += y == 40 ? 44 : 26;
        }
        p.setFont(text);
        p.drawLine(40, y + 8, 555, y + 8);
        Paint(p, Draw(window), QRectF(40, y + 30, 515, 842 - y - 70));
    });
}

QByteArray WindowMetafile(const QString& window) {
    constexpr double pixels = 3.2, mm = 0.1; // of the device per mm of paper; paper per mm of the window
    const TDrawing d = Draw(window);
    std::vector<qint32> records; // each begins with its type and its size in bytes
    int count = 2;
    const auto add = [&](qint32 type, const QPointF& p) {
        records.insert(records.end(), {type, 16, qRound(p.x() * mm * pixels), qRound(p.y() * mm * pixels)});
        ++count;
    };
    for (const auto& lines : {d.Profiles, d.Openings}) {
        for (const QLineF& line : lines) {
            add(27, line.p1()); // move
            add(54, line.p2()); // line
        }
    }
    const auto size = qint32(88 + records.size() * 4 + 20);
    const qint32 width = qRound(d.Size.width() * mm), height = qRound(d.Size.height() * mm);
    std::vector<qint32> all = {1,
                               88,
                               0,
                               0,
                               qRound(width * pixels),
                               qRound(height * pixels),
                               0,
                               0,
                               width * 100,
                               height * 100,
                               0x464D4520,
                               0x10000,
                               size,
                               count,
                               1,
                               0,
                               0,
                               0,
                               1024,
                               768,
                               320,
                               240};
    all.insert(all.end(), records.begin(), records.end());
    all.insert(all.end(), {14, 20, 0, 16, 20});
    for (qint32& n : all) n = qToLittleEndian(n);
    return {reinterpret_cast<const char*>(all.data()), qsizetype(all.size() * sizeof(qint32))};
}

QByteArray GlassPicture() {
    return Picture({64, 64}, "PNG", [](QPainter& p) {
        p.fillRect(0, 0, 64, 64, QColor(0xdfe9ee));
        p.setPen(QColor(0xc3d3dc));
        for (int i = -64; i < 64; i += 6) p.drawLine(i, 0, i + 64, 64);
    });
}
