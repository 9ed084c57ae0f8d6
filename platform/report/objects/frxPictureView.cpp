// Where a picture view gets its picture, and how the picture stands in its box.
#include "platform/report/objects/frxPictureView.h"

#include "platform/data/Field.h"
#include "platform/report/engine/frxExpressions.h"
#include "platform/report/frxReport.h"
#include "platform/report/objects/frxPictureStore.h"

#include <QPainter>

// Fills Content row by row and shows it. GetData asks the linked file first and the data field
// only when FileLink is empty; with neither, Content stays as it is. PreparedCopy then makes the
// copy for the page and cuts the transparent colour out of that copy alone, so the next row still
// starts from the whole picture. FLinkedFile carries the file's name from row to row until
// BeginRows clears it.
const TfrxClass& TfrxPictureView::StaticClass() {
    using T = TfrxPictureView;
    static const TfrxClass row = frxClass<T, TfrxView>(
        u"TfrxPictureView"_s,
        {PictureProp(u"Picture.Data"_s), frxProp(u"FileLink"_s, &T::FileLink), frxProp(u"Stretched"_s, &T::Stretched),
         frxProp(u"KeepAspectRatio"_s, &T::KeepAspectRatio), frxProp(u"Center"_s, &T::Center),
         frxProp(u"AutoSize"_s, &T::AutoSize), frxProp(u"Transparent"_s, &T::Transparent),
         frxProp(u"TransparentColor"_s, &T::TransparentColor)});
    return row;
}

void TfrxPictureView::GetData() {
    if (!FileLink.isEmpty())
        LoadLinkedFile();
    else if (const TField* field = Field(); field && field->IsBlob())
        LoadPicture(field->AsBytes());
    if (AutoSize && !Content.IsEmpty()) {
        Width = Content.Size().width();
        Height = Content.Size().height();
    }
}

// Without a file there is no picture, least of all that of the row before.
void TfrxPictureView::LoadLinkedFile() {
    // Both are emptied before Expand runs, so an expression that raises leaves neither a picture
    // nor a remembered file.
    const TfrxPicture before = std::exchange(Content, {});
    const QString fileBefore = std::exchange(FLinkedFile, {});
    const QString file = FileLink == u"?" ? QString() : Report()->Expressions().Expand(FileLink);
    if (file.isEmpty()) return;
    if (file == fileBefore)
        Content = before;
    else
        LoadPictureFromFile(file);
    // Set last: a load that raises is tried again at the next row, while a file that merely gave
    // no picture is remembered as empty.
    FLinkedFile = file;
}

std::unique_ptr<TfrxView> TfrxPictureView::PreparedCopy() const {
    std::unique_ptr<TfrxView> copy = Copy();
    if (Transparent)
        static_cast<TfrxPictureView&>(*copy).Content = Report()->Pictures().WithoutColor(Content, TransparentColor);
    return copy;
}

void TfrxPictureView::Draw(QPainter& canvas, double scaleX, double scaleY, double offsetX, double offsetY) {
    BeginDraw(canvas, scaleX, scaleY, offsetX, offsetY);
    DrawBackground();
    if (const QRectF box = Box(); !Content.IsEmpty() && !box.isEmpty()) {
        QSizeF size(Content.Size().width() * scaleX, Content.Size().height() * scaleY);
        // A picture of 50 by 50 in a box of 200 by 100 becomes 100 by 100 with KeepAspectRatio,
        // 200 by 100 without.
        if (Stretched) size.scale(box.size(), KeepAspectRatio ? Qt::KeepAspectRatio : Qt::IgnoreAspectRatio);
        QRectF target(box.topLeft(), size);
        if (Center) target.moveCenter(box.center());
        canvas.save();
        // Only an unstretched picture can be larger than the box.
        if (!Stretched) canvas.setClipRect(box, Qt::IntersectClip);
        Content.Draw(canvas, target);
        canvas.restore();
    }
    DrawFrame();
}
