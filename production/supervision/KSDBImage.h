// Shows the picture that a field of the current row holds or names, and writes an edited or pasted one back.
#pragma once

#include "KSComponents/drawing/KSGraphicsGlobal.h"
#include "platform/data/DataSource.h"
#include "platform/graphics/Imagini.h"

#include <QFrame>
#include <QImage>

class TFolderCache;

// A blob field holds a PNG, JPEG, metafile, bitmap, DXF drawing or zipped bitmap; a text field names a file below
// "Images\". The border is the frame's own; there is none at first. After changing how it is drawn, call update().
class TKSDBImage : public QFrame, private IDataListener {
public:
    explicit TKSDBImage(QWidget* parinte = nullptr);
    ~TKSDBImage() override;

    // Through which named files are read and written; not owned. Without it they show nothing and are not written.
    static inline TFolderCache* FolderCacheImagini = nullptr;

    void SetDataSource(TDataSource* sursa, const QString& dataField); // not owned
    TField* Field() const;                                            // null while there is none

    bool ReadOnly = false;
    bool AutoDisplay = true; // else a picture is loaded by Enter or a double click
    bool Stretch = false, MaintainAspectRatio = false, Center = true;
    int BorderWidth = 0; // free inside the frame around a stretched picture

    // How a blob is written.
    enum TCodare { Bitmap, UseJPEG, UsePNG, UseZIP };
    TCodare Codare = Bitmap;
    int JPGCompressionQuality = 90; // 1 to 100

    // The file that counts when the field names none: the folder, the text of the code field, the extension.
    QString ImageFolder, ImageCodeDataField, ImageExtension;
    QString DefaultDXFFileName() const;   // empty without that field
    QString DXFFileNameOrDefault() const; // the field's text, else the default

    const QImage& Picture() const { return FPicture; }
    void SetPicture(const QImage& imagine); // is written with the row, when that one is being edited
    TTipImagine ImageType() const { return FImageType; }
    QRect TargetRect() const; // where the picture is drawn

    void LoadPicture(); // from the field, unless one is loaded
    void ReloadPicture();
    void LoadFromFile(const QString& fisier); // raises when it cannot be opened
    void LoadFromStream(QIODevice& flux);

    void CopyToClipboard() const;
    void CutToClipboard();
    void PasteFromClipboard();

protected:
    void paintEvent(QPaintEvent* eveniment) override;
    void showEvent(QShowEvent* eveniment) override;
    void keyPressEvent(QKeyEvent* tasta) override;
    void mouseDoubleClickEvent(QMouseEvent* eveniment) override;
    void focusOutEvent(QFocusEvent* eveniment) override;

private:
    void DataChange(TField* camp) override;
    void UpdateData() override; // writes a changed picture into the field
    void SourceGone() override { FSursa = nullptr; }

    TDataSet* DataSet() const; // null unless it is open
    QSize MarimeInterioara() const;
    bool IncepeEditarea(); // false when the picture may not be changed
    QByteArray Codata(TCodare codare) const;
    void ScrieFisierul() const;

    TDataSource* FSursa = nullptr;
    QString FDataField;
    TKSGraphicsGlobal FGrafica;
    QImage FPicture;
    TTipImagine FImageType = tiNimic;
    bool FPictureLoaded = false;
    bool FModificata = false; // the picture is not in the field yet
};
