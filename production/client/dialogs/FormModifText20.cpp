// Edits the free text of the scanned window and stores it for its order or cycle.
#include "production/client/dialogs/FormModifText20.h"

#include "platform/desktop/EventErrors.h"
#include "production/client/satellites/Butoane.h"

#include <QLabel>
#include <QPlainTextEdit>
#include <QVBoxLayout>

// Lets the user edit one text and store it for a whole group of elements. ElementGasit loads the
// text from the data module, each button writes the memo back with its own grouping, and Reseteaza
// empties it.
TFormModifText20::TFormModifText20(const TLegaturiSateliti& legaturi)
    : TFormSatelit(legaturi), MemoText(new QPlainTextEdit) {
    auto* titlu = new QLabel(u"Textul 20"_s);
    titlu->setObjectName(u"Panel1"_s);
    MemoText->setObjectName(u"MemoText"_s);

    auto* butoane = new QVBoxLayout; // side by side their texts would not fit at a terminal
    const auto buton = [&](const char* nume, const QString& text, TTipGrupareProduse grupare) {
        auto* b = new TButonMare(nume, text);
        // The grouping is captured by value because the click comes long after the constructor;
        // the text is read at the click, so it includes the latest edits.
        connect(b, &QPushButton::clicked, this, [this, grupare] {
            Attempt([this, grupare] { dmTalvikC().SeteazaText20(grupare, MemoText->toPlainText()); });
        });
        butoane->addWidget(b);
    };
    buton("btnSeteazaPeCiclu", u"Setează pe tot ciclul de producție"_s, TTipGrupareProduse::CicluProd);
    buton("btnSeteazaPeOferta", u"Setează pe toată oferta"_s, TTipGrupareProduse::IDUnicOferta);

    auto* tot = new QVBoxLayout(this);
    tot->setContentsMargins(8, 6, 8, 8);
    tot->addWidget(titlu);
    tot->addWidget(MemoText, 1);
    tot->addLayout(butoane);
}

// Replaces whatever stands in the memo, including edits not stored yet.
void TFormModifText20::ElementGasit() {
    MemoText->setPlainText(dmTalvikC().TextPentruModifText20(Legaturi().PrefixModifText20));
}
void TFormModifText20::Reseteaza() { MemoText->clear(); }
