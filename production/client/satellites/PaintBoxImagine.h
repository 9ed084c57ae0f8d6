// Draws one stored picture as large as it fits, undistorted.
#pragma once

#include <QPixmap>
#include <QWidget>

class QIODevice;

class TPaintBoxImagine : public QWidget {
public:
    TPaintBoxImagine();
    void SetImagine(QIODevice* flux); // null or an unknown picture: an empty box

protected:
    void paintEvent(QPaintEvent*) override;

private:
    QByteArray FImagine;
    QPixmap FDesenata; // at the box's size
};
