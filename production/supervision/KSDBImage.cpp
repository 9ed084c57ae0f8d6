// Loads, paints and stores the picture of a field.
#include "production/supervision/KSDBImage.h"

#include "KSComponents/drawing/Imagini.h"
#include "KSComponents/files/ArhivaZip.h"
#include "containers/FolderCache.h"
#include "platform/base/NVLog.h"
#include "platform/data/DataSet.h"
#include "platform/desktop/EventErrors.h"

#include <QBuffer>
#include <QClipboard>
#include <QFile>
#include <QGuiApplication>
#include <QKeyEvent>
#include <QPainter>

// Shows the picture of a dataset's field and writes a changed one back. Notices from the data
// source lead to ReloadPicture, which empties the state and lets LoadPicture decode for the
// control's current size, at once or when the control is shown. Pasting, cutting and loading from
// a file replace only the picture in memory and mark it as modified. UpdateData, called when the
// focus leaves, stores it in the blob field or, for a text field, as a file in the image folder.
TKSDBImage::TKSDBImage(QWidget* parinte) : QFrame(parinte) {
    resize(105, 105);
    setFocusPolicy(Qt::StrongFocus);
}

// The source keeps a pointer to this listener, which must not remain after it.
TKSDBImage::~TKSDBImage() {
    if (FSursa) FSursa->RemoveListener(this);
}

// ---- The field ---------------------------------------------------------------------------------------------------------

void TKSDBImage::SetDataSource(TDataSource* sursa, const QString& dataField) {
    if (FSursa) FSursa->RemoveListener(this);
    FSursa = sursa;
    FDataField = dataField;
    if (FSursa) FSursa->AddListener(this);
    ReloadPicture();
}

TDataSet* TKSDBImage::DataSet() const {
    TDataSet* ds = FSursa ? FSursa->DataSet() : nullptr;
    // A closed dataset counts as none, so callers test for null only.
    return ds && ds->Active() ? ds : nullptr;
}

TField* TKSDBImage::Field() const { return DataSet() ? DataSet()->FindField(FDataField) : nullptr; }

QString TKSDBImage::DefaultDXFFileName() const {
    const TField* cod = DataSet() ? DataSet()->FindField(ImageCodeDataField) : nullptr;
    if (!cod) return {};
    // An empty folder gets no separator, so the name does not begin with a backslash. Folder
    // "Desene", code "A1" and extension "dxf" give "Desene\A1.dxf".
    const bool faraSeparator = !ImageFolder.isEmpty() && !ImageFolder.endsWith(u'\\');
    return (faraSeparator ? ImageFolder + u'\\' : ImageFolder) + cod->AsString() + u'.' + ImageExtension;
}

QString TKSDBImage::DXFFileNameOrDefault() const {
    const QString nume = Field() ? Field()->AsString() : QString();
    return nume.isEmpty() ? DefaultDXFFileName() : nume;
}

void TKSDBImage::DataChange(TField* camp) {
    // A null field stands for the whole record; changes of other fields leave the picture alone.
    if (!camp || camp == Field()) ReloadPicture();
}

// ---- Loading -----------------------------------------------------------------------------------------------------------

QSize TKSDBImage::MarimeInterioara() const { return contentsRect().size() - 2 * QSize(BorderWidth, BorderWidth); }

void TKSDBImage::LoadPicture() {
    TNVLog::SalveazaInLog(u"Start TKSDBImage.LoadPicture()"_s);
    const TField* camp = Field();
    // Decodes once until the next reload. A field that is neither blob nor text is never loaded,
    // and the control goes on showing its caption.
    if (FPictureLoaded || !camp || (!camp->IsBlob() && KindOf(camp->DataType()) != ckText)) return;
    const auto citeste = [](const QString& cale) -> std::optional<QByteArray> {
        // Without a cache or the file, the reader answers with no value instead of failing.
        if (!FolderCacheImagini || !FolderCacheImagini->FileExists2(cale)) return {};
        return FolderCacheImagini->OpenFile(cale);
    };
    const QSize loc = MarimeInterioara();
    FImageType =
        LoadBitmapFromField(FGrafica, FPicture, camp, loc.width(), loc.height(), DefaultDXFFileName(), citeste);
    if (FImageType == tiNimic) FPicture = {};
    // Set even when nothing was found: the control is then painted empty, without the caption, and
    // no further attempt is made.
    FPictureLoaded = true;
    update();
}

// A hidden control loads its picture when it is shown: only then does it know its size.
void TKSDBImage::ReloadPicture() {
    FPicture = {};
    FImageType = tiNimic;
    // Drops a picture not yet written, which is how Escape takes a change back.
    FPictureLoaded = FModificata = false;
    if (AutoDisplay && isVisible()) LoadPicture();
    update();
}

void TKSDBImage::showEvent(QShowEvent*) {
    // Does nothing when the picture is already loaded, so hiding and showing again keeps a
    // modified one.
    if (AutoDisplay) Attempt([this] { LoadPicture(); });
}

void TKSDBImage::SetPicture(const QImage& imagine) {
    FPicture = imagine;
    // Marked as loaded too, else LoadPicture would replace the new picture with the field's.
    FPictureLoaded = FModificata = true;
    update();
}

void TKSDBImage::LoadFromFile(const QString& fisier) {
    TNVLog::SalveazaInLog(u"TKSDBImage.LoadFromFile()"_s);
    QFile flux(fisier);
    if (!flux.open(QIODevice::ReadOnly)) throw Exception(fisier + u": "_s + flux.errorString());
    LoadFromStream(flux);
}

void TKSDBImage::LoadFromStream(QIODevice& flux) {
    // Decoded into a local image, so FPicture stays as it was if the decoding throws.
    QImage imagine;
    FImageType = LoadBitmapFromStream(FGrafica, imagine, flux, MarimeInterioara().width(), MarimeInterioara().height());
    // Content that is not recognised gives an empty but modified picture, and UpdateData then
    // clears a blob field.
    SetPicture(FImageType == tiNimic ? QImage() : imagine);
}

// ---- Writing -----------------------------------------------------------------------------------------------------------

QByteArray TKSDBImage::Codata(TCodare codare) const {
    QBuffer iesire;
    iesire.open(QIODevice::WriteOnly);
    if (codare == UseJPEG)
        SalveazaImagine(FPicture, iesire, u"jpg"_s, JPGCompressionQuality);
    else
        SalveazaImagine(FPicture, iesire, codare == UsePNG ? u"png"_s : u"bmp"_s);
    // UseZIP takes the "bmp" branch above, and the archive is made from those bytes.
    return codare == UseZIP ? ArhiveazaStreamZip(iesire.data()) : iesire.data();
}

void TKSDBImage::ScrieFisierul() const {
    const QString nume = DXFFileNameOrDefault();
    // An empty picture leaves an existing file in place, and a DXF drawing is not overwritten by
    // its raster image.
    if (!FolderCacheImagini || FPicture.isNull() || FImageType == tiDXF || nume.isEmpty()) return;
    // The name comes from the record's data, so it is checked before it becomes part of a path.
    if (!NumeImagineValid(nume)) throw EDoNotSendException(u"Nume de imagine nepermis: "_s + nume);
    // Written as PNG whatever Codare says, which applies to blob fields only.
    FolderCacheImagini->SaveFile(Codata(UsePNG), u"Images\\"_s + nume);
}

void TKSDBImage::UpdateData() {
    TField* camp = Field();
    // While the dataset is only browsed nothing is written, and the modified mark stays.
    if (!FModificata || !camp || camp->DataSet().State() == dsBrowse) return;
    if (KindOf(camp->DataType()) == ckText)
        ScrieFisierul();
    else if (camp->IsBlob())
        FPicture.isNull() ? camp->Clear() : camp->SetAsBytes(Codata(Codare));
    // Reached only when the writing did not throw; after an error the next loss of focus tries
    // again.
    FModificata = false;
}

bool TKSDBImage::IncepeEditarea() {
    const TField* camp = Field();
    if (ReadOnly || !camp || camp->ReadOnly() || camp->DataSet().ReadOnly()) return false;
    // A dataset already being edited or inserting keeps its state.
    if (camp->DataSet().State() == dsBrowse) camp->DataSet().Edit();
    return true;
}

void TKSDBImage::CopyToClipboard() const {
    if (!FPicture.isNull()) QGuiApplication::clipboard()->setImage(FPicture);
}

void TKSDBImage::CutToClipboard() {
    // Copied before the editing starts: if Edit() notifies the listeners, ReloadPicture empties
    // FPicture.
    const QImage imagine = FPicture;
    if (imagine.isNull() || !IncepeEditarea()) return;
    QGuiApplication::clipboard()->setImage(imagine);
    SetPicture({});
}

void TKSDBImage::PasteFromClipboard() {
    const QImage imagine = QGuiApplication::clipboard()->image();
    // The picture is tested first, so a clipboard without one does not put the dataset into
    // editing.
    if (!imagine.isNull() && IncepeEditarea()) SetPicture(imagine);
}

// ---- Painting ----------------------------------------------------------------------------------------------------------

QRect TKSDBImage::TargetRect() const {
    const QRect loc = contentsRect();
    if (!Stretch) {
        // A 45 by 25 picture in a 105 by 105 area starts at 30, 40. For a larger picture the
        // offset is negative and both sides are cut evenly.
        const QSize liber = Center ? loc.size() - FPicture.size() : QSize(0, 0);
        return {loc.topLeft() + QPoint(liber.width() / 2, liber.height() / 2), FPicture.size()};
    }
    const QPoint colt = loc.topLeft() + QPoint(BorderWidth, BorderWidth);
    const QSize interior = MarimeInterioara();
    // Also keeps the ratio below from being computed for an empty picture, whose height is 0.
    if (!MaintainAspectRatio || FPicture.isNull() || interior.isEmpty()) return {colt, interior};

    // The far corner is measured from the control's edge, not from the border.
    const double raport = double(FPicture.width()) / FPicture.height();
    // With 100 by 80 inside the border and a 200 by 100 picture the ratio is 2. As 100 < 160, the
    // width decides and the corner is 100, 50. Centring then moves it down by 15, and with a
    // border of 1 the size is 99 by 49.
    const QSize capat = interior.width() < interior.height() * raport
                            ? QSize(interior.width(), int(std::nearbyint(interior.width() / raport)))
                            : QSize(int(std::nearbyint(interior.height() * raport)), interior.height());
    const QSize liber = Center ? interior - capat : QSize(0, 0);
    return {colt + QPoint(liber.width() / 2, liber.height() / 2), capat - QSize(BorderWidth, BorderWidth)};
}

void TKSDBImage::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.fillRect(contentsRect(), palette().base());
    if (!FPictureLoaded)
        painter.drawText(contentsRect(), Qt::AlignCenter,
                         u'(' + (Field() ? Field()->DisplayLabel() : objectName()) + u')');
    else if (!FPicture.isNull() && !TargetRect().isEmpty())
        DeseneazaImagineScalata(painter, TargetRect(), FPicture, FPicture.rect());
    if (hasFocus()) {
        painter.setPen(palette().color(QPalette::Base));
        // drawRect's outline reaches one pixel past the width and height.
        painter.drawRect(contentsRect().adjusted(0, 0, -1, -1));
    }
    // Last, so that the frame lies over background and picture.
    drawFrame(&painter);
}

// ---- Keys and mouse ----------------------------------------------------------------------------------------------------

void TKSDBImage::keyPressEvent(QKeyEvent* tasta) {
    // Compares all modifiers exactly, so Ctrl+Shift+V is not taken for Ctrl+V.
    const auto este = [tasta](Qt::KeyboardModifier cu, Qt::Key cod) { return tasta->keyCombination() == (cu | cod); };
    Attempt([&] {
        if (este(Qt::ShiftModifier, Qt::Key_Insert) || este(Qt::ControlModifier, Qt::Key_V))
            PasteFromClipboard();
        else if (este(Qt::ControlModifier, Qt::Key_Insert) || este(Qt::ControlModifier, Qt::Key_C))
            CopyToClipboard();
        else if (este(Qt::ShiftModifier, Qt::Key_Delete) || este(Qt::ControlModifier, Qt::Key_X))
            CutToClipboard();
        else if (tasta->key() == Qt::Key_Return || tasta->key() == Qt::Key_Enter)
            LoadPicture();
        else if (tasta->key() == Qt::Key_Escape)
            ReloadPicture();
        else
            QFrame::keyPressEvent(tasta);
    });
}

void TKSDBImage::mouseDoubleClickEvent(QMouseEvent*) {
    // The way to load by mouse when AutoDisplay is off.
    Attempt([this] { LoadPicture(); });
}

void TKSDBImage::focusOutEvent(QFocusEvent* eveniment) {
    QFrame::focusOutEvent(eveniment);
    if (eveniment->reason() == Qt::ActiveWindowFocusReason) return; // also to the box that tells an error
    // After a failed write the focus returns, so the user can correct the picture or drop it with
    // Escape.
    if (!Attempt([this] { UpdateData(); })) setFocus();
}
