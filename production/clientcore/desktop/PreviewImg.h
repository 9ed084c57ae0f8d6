// Shows one document picture, enlarged or reduced, moved by dragging, by the wheel or by whole screens. Stands alone as a
// window or inside another one.
#pragma once

#include <QWidget>
#include <memory>

class QIODevice;

enum TPotrivireImagine { piZoom, piLatime, piPagina }; // by the zoom bar, as wide as the window, the whole picture

class TFormPreviewImg : public QWidget {
public:
    explicit TFormPreviewImg(QWidget* parinte = nullptr);
    ~TFormPreviewImg() override;

    // Zoom (50 to 150 per cent) and fit are one for all previews of the program and stay for the next picture. A preview
    // follows them when it loads one.
    static int Zoom();
    static void SetZoom(int v);
    static TPotrivireImagine Potrivire();
    static void SetPotrivire(TPotrivireImagine v);

    void LoadImage(QIODevice* flux); // a metafile, PNG or JPEG from its start; null or anything else shows nothing
    QSize MarimeAfisata() const;     // of the picture, in pixels of the window; empty without one

    // The user looks at another part of the picture.
    void PageFirst();
    void PagePrev();
    void PageNext();
    void PageLast();
    int PozitieVerticala() const;

protected:
    void keyPressEvent(QKeyEvent* e) override;

private:
    struct TPrivate;
    std::unique_ptr<TPrivate> d;
};
