// The published properties of pages and of the controls on dialog pages.
#include "platform/report/objects/frxDialogPage.h"
#include "platform/report/objects/frxImageControl.h"
#include "platform/report/objects/frxReportPage.h"

// Builds the class rows that publish the properties of pages and dialog controls. Each row is a
// local static, made at the first call and linked to its parent, so that both kinds of page share
// what TfrxPage and TfrxFramed publish. Most dialog controls have no C++ class of their own: they
// are TfrxDialogControl objects that differ by the row they are made with, and Kinds() holds those
// rows.
const TfrxClass& TfrxPage::StaticClass() {
    static const TfrxClass row{u"TfrxPage"_s, &TfrxFramed::StaticClass(), {}, {}};
    return row;
}

const TfrxClass& TfrxReportPage::StaticClass() {
    using T = TfrxReportPage;
    // PictureProp casts the component to TfrxPictureHolder when it is read or written, so the page
    // has to be a holder as well. The names of Orientation follow the order of its values.
    static const TfrxClass row = frxClass<T, TfrxPage>(
        u"TfrxReportPage"_s,
        {frxProp(u"PaperWidth"_s, &T::PaperWidth), frxProp(u"PaperHeight"_s, &T::PaperHeight),
         frxProp(u"LeftMargin"_s, &T::LeftMargin), frxProp(u"TopMargin"_s, &T::TopMargin),
         frxProp(u"RightMargin"_s, &T::RightMargin), frxProp(u"BottomMargin"_s, &T::BottomMargin),
         frxEnum(u"Orientation"_s, u"poPortrait poLandscape"_s, &T::Orientation),
         frxProp(u"PaperSize"_s, &T::PaperSize), frxProp(u"Columns"_s, &T::Columns),
         frxProp(u"ColumnWidth"_s, &T::ColumnWidth), frxProp(u"ColumnPositions.Text"_s, &T::ColumnPositions),
         frxProp(u"TitleBeforeHeader"_s, &T::TitleBeforeHeader),
         frxProp(u"PrintOnPreviousPage"_s, &T::PrintOnPreviousPage),
         frxProp(u"ResetPageNumbers"_s, &T::ResetPageNumbers), frxProp(u"PrintIfEmpty"_s, &T::PrintIfEmpty),
         frxProp(u"EndlessHeight"_s, &T::EndlessHeight), PictureProp(u"BackPicture.Data"_s),
         frxProp(u"BackPictureVisible"_s, &T::BackPictureVisible), frxProp(u"OnManualBuild"_s, &T::OnManualBuild)});
    return row;
}

const TfrxClass& TfrxDialogPage::StaticClass() {
    using T = TfrxDialogPage;
    // The handlers, such as OnShow, are published like Caption, as plain values of the page;
    // nothing here runs them.
    static const TfrxClass row = frxClass<T, TfrxPage>(
        u"TfrxDialogPage"_s, {frxProp(u"Caption"_s, &T::Caption), frxProp(u"ClientWidth"_s, &T::ClientWidth),
                              frxProp(u"ClientHeight"_s, &T::ClientHeight), frxProp(u"ModalResult"_s, &T::ModalResult),
                              frxProp(u"OnShow"_s, &T::OnShow), frxProp(u"OnActivate"_s, &T::OnActivate),
                              frxProp(u"OnCloseQuery"_s, &T::OnCloseQuery)});
    return row;
}

const TfrxClass& TfrxDialogControl::StaticClass() {
    using T = TfrxDialogControl;
    // One list for all kinds, so a label too has Items and Checked. "Text" and "Lines.Text" reach
    // the same field. The row has no maker, since controls are made from the rows of Kinds().
    static const TfrxClass row{
        u"TfrxDialogControl"_s,
        &TfrxFramed::StaticClass(),
        {frxProp(u"Caption"_s, &T::Caption), frxProp(u"Text"_s, &T::Text), frxAlias(frxProp(u"Lines.Text"_s, &T::Text)),
         frxProp(u"Items.Text"_s, &T::Items), frxProp(u"ItemIndex"_s, &T::ItemIndex),
         frxProp(u"ModalResult"_s, &T::ModalResult), frxProp(u"Date"_s, &T::Date), frxProp(u"Checked"_s, &T::Checked),
         frxProp(u"Enabled"_s, &T::Enabled), frxProp(u"OnClick"_s, &T::OnClick), frxProp(u"OnChange"_s, &T::OnChange)},
        {}};
    return row;
}

const std::vector<TfrxClass>& TfrxDialogControl::Kinds() {
    static const std::vector<TfrxClass> rows = [] {
        std::vector<TfrxClass> made;
        // "Label" becomes "TfrxLabelControl". The space that ends the first half of the literal
        // keeps ListBox and DateEdit apart.
        for (const QString& kind : u"Label Edit Memo Button BitBtn SpeedButton CheckBox RadioButton ComboBox ListBox "
                                   "DateEdit Panel GroupBox Bevel"_s.split(u' ')) {
            // The maker keeps the index and not a reference, because the rows move while the
            // vector grows. The size before the push is the index of the new row, 0 for the first.
            // Kinds() is called only when a control is made; during this initialisation it would
            // enter itself.
            made.push_back({u"Tfrx%1Control"_s.arg(kind), &StaticClass(), {}, [i = made.size()] {
                                return std::make_unique<TfrxDialogControl>(Kinds()[i]);
                            }});
        }
        return made;
    }();
    return rows;
}

const TfrxClass& TfrxImageControl::StaticClass() {
    // The picture's data goes to the holder that the control also derives from; all else comes
    // from the dialog control's row.
    static const TfrxClass row =
        frxClass<TfrxImageControl, TfrxDialogControl>(u"TfrxImageControl"_s, {PictureProp(u"Picture.Data"_s)});
    return row;
}
