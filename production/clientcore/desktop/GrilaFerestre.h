// Pictures of equal size in rows, as many beside one another as fit: the windows of an offer. The owner draws them; only
// those on the screen are asked for.
#pragma once

#include <QAbstractScrollArea>
#include <functional>

class QPainter;

// Pictures are numbered from 0, row by row.
class TGrilaFerestre : public QAbstractScrollArea {
public:
    explicit TGrilaFerestre(QSize celula, QWidget* parent = nullptr);

    int Count() const { return FNumar; }
    void SetCount(int n); // shows the first ones again; none is selected
    int ColumnCount() const;
    int RowCount() const;
    int Selected() const { return FAleasa; } // -1: none
    void Select(int i);                      // scrolls it into view; without event
    QRect CellRect(int i) const;             // in the viewport

    std::function<void(QPainter&, int i, const QRect&)> OnDrawCell;
    std::function<void(int i)> OnSelectCell; // by mouse or key

protected:
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    void AlegeUtilizatorul(int i);
    void AseazaBara();

    const QSize FCelula;
    int FNumar = 0, FAleasa = -1;
};
