// Shows the texts of the scanned element.
#include "production/client/satellites/FormText.h"

#include <QHBoxLayout>
#include <QPlainTextEdit>

// Shows the data module's text for the element in a read-only box that fills the window. Finding
// an element replaces the whole text, and a reset clears it; setPlainText keeps any markup in it
// as literal characters.
TFormText::TFormText(const TLegaturiSateliti& legaturi) : TFormSatelit(legaturi), MemoPrelucrare(new QPlainTextEdit) {
    MemoPrelucrare->setObjectName(u"MemoPrelucrare"_s);
    MemoPrelucrare->setReadOnly(true);
    MemoPrelucrare->setFrameShape(QFrame::NoFrame);
    QFont font = MemoPrelucrare->font();
    font.setPointSize(12);
    MemoPrelucrare->setFont(font);
    auto* tot = new QHBoxLayout(this);
    tot->setContentsMargins({});
    tot->addWidget(MemoPrelucrare);
}

void TFormText::ElementGasit() { MemoPrelucrare->setPlainText(dmTalvikC().TextPentruFormText()); }
void TFormText::Reseteaza() { MemoPrelucrare->clear(); }
