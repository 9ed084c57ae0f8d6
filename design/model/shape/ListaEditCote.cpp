// Makes the dimension boxes of a drawing as they are needed, and hides them again.
#include "design/model/shape/ListaEditCote.h"

#include "KSComponents/drawing/EditButtonRight.h"
#include "platform/base/Check.h"

namespace {

TFont Ingrosat(TFont font) {
    // Replaces the whole style, so an italic font comes out bold only.
    font.Style = {fsBold};
    return font;
}

} // namespace

TEditButtonRight* TListaEditCote::GetItem(int Index) {
    // An existing box is returned as it is: one that ReseteazaEdit hid stays hidden until the
    // caller shows it.
    NV_CHECK(Index >= 0);
    while (std::ssize(FItems) <= Index) FItems.push_back(CreeazaEdit(int(FItems.size())));
    return FItems[Index];
}

TEditButtonRight* TListaEditCote::CreeazaEdit(int Nr) {
    TEditButtonRight* edit = CreeazaEditButtonRight(FComponentaParinte);
    NV_CHECK(edit);
    // The number is the box's index in FItems, so the names stay distinct within one list.
    edit->Name = FName + u"Item"_s + QString::number(Nr);
    edit->SetVisible(true);
    edit->SetWidth(30);
    edit->SetHeight(18);
    edit->SetIntegerValues(true);
    edit->SetButtonVisible(false);
    edit->SetFont(Ingrosat(edit->Font()));
    edit->SetKSLeft(100);
    edit->SetAutoSizeWidth(true);
    edit->BringToFront();
    return edit;
}

void TListaEditCote::ReseteazaEdit() {
    for (TEditButtonRight* edit : FItems) {
        // The box with focus stays visible, so that typing can go on, but it too loses its handler
        // and needs a new one.
        if (!edit->Focused()) edit->SetVisible(false);
        edit->OnKeyDown = nullptr;
    }
}

void TListaEditCote::SeteazaFont(const TFont& Font) {
    for (TEditButtonRight* edit : FItems) edit->SetFont(Ingrosat(Font));
}
