// Writing enhanced metafiles (EMF): a device for QPainter that records what is drawn.
//   EmfPaintDevice emf(800, 600);  QPainter p(&emf);  …  p.end();  emf.Data()
#pragma once

#include <QByteArray>
#include <QPaintDevice>
#include <memory>

class EmfPaintEngine;

class EmfPaintDevice : public QPaintDevice {
public:
    EmfPaintDevice(int width, int height, int dpi = 96); // pixels; sizes below 1 count as 1
    ~EmfPaintDevice() override;

    QByteArray Data() const; // the whole file; empty while a painter is active

    QPaintEngine* paintEngine() const override;

protected:
    int metric(PaintDeviceMetric metric) const override;

private:
    const int FWidth, FHeight, FDpi;
    std::unique_ptr<EmfPaintEngine> FEngine;
};
