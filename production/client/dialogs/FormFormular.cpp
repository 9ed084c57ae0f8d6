// Puts the post's questions and registers the read with their answers.
#include "production/client/dialogs/FormFormular.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "containers/NVTrsStringsV2.h"
#include "platform/desktop/EventErrors.h"
#include "platform/graphics/ColorQt.h"
#include "platform/sql/SqlQuery.h"
#include "production/client/satellites/Butoane.h"

#include <QLabel>
#include <QListWidget>
#include <QScrollArea>
#include <QVBoxLayout>

namespace {
// Shows a row for each of the post's questions about the window found and hands the chosen answers
// to the data module. Afiseaza rebuilds the rows through Clear and AdaugaIntrebarea; FListe keeps
// their lists in question order, and both the completeness check and Salveaza read it. Each change
// of a selection repeats the check, which recolours pnlOK.
constexpr int InaltimeRand = 100, InaltimeMaximaRand = 220, LatimeIntrebare = 300;
}

TFormFormular::TFormFormular(const TLegaturiSateliti& legaturi) : TFormSatelit(legaturi), pnlOK(new QFrame) {
    auto* continut = new QWidget;
    // The member is the layout inside the scroll area; the object name sbFormular belongs to the
    // scroll area itself.
    sbFormular = new QVBoxLayout(continut);
    sbFormular->setContentsMargins(8, 8, 8, 8);
    sbFormular->setSpacing(8);
    sbFormular->setAlignment(Qt::AlignTop);
    auto* zona = new QScrollArea;
    zona->setObjectName(u"sbFormular"_s);
    zona->setFrameShape(QFrame::NoFrame);
    zona->setWidgetResizable(true);
    zona->setWidget(continut);

    const auto buton = [this](const char* nume, const QString& text, void (TFormFormular::*executa)()) {
        auto* b = new TButonMare(nume, text);
        connect(b, &QPushButton::clicked, this, [this, executa] { Attempt([this, executa] { (this->*executa)(); }); });
        return b;
    };
    pnlOK->setObjectName(u"pnlOK"_s);
    pnlOK->setAutoFillBackground(true);
    pnlOK->setFrameShape(QFrame::StyledPanel);
    auto* jos = new QHBoxLayout;
    jos->setContentsMargins(8, 6, 8, 8);
    jos->addWidget(buton("btnCancel", u"Anulează"_s, &TFormFormular::Clear));
    jos->addWidget(pnlOK, 1);
    jos->addWidget(buton("btnSave", u"Salvează"_s, &TFormFormular::Salveaza));

    auto* tot = new QVBoxLayout(this);
    tot->setContentsMargins({});
    tot->setSpacing(0);
    tot->addWidget(zona, 1);
    tot->addLayout(jos);
}

// Empties FListe before the rows are deleted, since its pointers are to lists that go with their
// rows. takeAt only detaches an item, so widget and item are deleted one by one. The check at the
// end takes the green off the panel.
void TFormFormular::Clear() {
    FListe.clear();
    while (QLayoutItem* rand = sbFormular->takeAt(0)) {
        delete rand->widget();
        delete rand;
    }
    SaRaspunsLaToateIntrebarile();
}

// The key joins the code found, the order and the element, so the same code with another element
// counts as another window. While the key is unchanged and rows exist, nothing is rebuilt, which
// keeps answers not yet saved. Without rows it builds again even for the same key.
void TFormFormular::Afiseaza() {
    const TSqlQuery& gasita = *dmTalvikC().uqFerAccTerm;
    const QString fereastra = dmTalvikC().FGasitFerestre + u'/' + CitesteCampText(gasita, u"IDUnicOferta"_s) + u'/' +
                              CitesteCampText(gasita, u"CodUnicElement"_s);
    if (!FListe.empty() && fereastra == FFereastra) return;
    Clear();
    FFereastra = fereastra;
    if (dmTalvikC().FGasitFerestre.isEmpty()) return;
    for (const QString& numar : dmTalvikC().Post.SListNrIntreb.ToQStringList()) AdaugaIntrebarea(numar);
    SaRaspunsLaToateIntrebarile();
}

// Adds the row even when the question is not found in the query: label and list then stay empty,
// and the list still holds its place in FListe, so that answers keep matching the post's questions
// by position.
void TFormFormular::AdaugaIntrebarea(const QString& numar) {
    const QString i = QString::number(FListe.size());
    auto* intrebare = new QLabel;
    intrebare->setObjectName(u"memo"_s + i);
    intrebare->setWordWrap(true);
    intrebare->setTextFormat(Qt::PlainText);
    intrebare->setAlignment(Qt::AlignLeft | Qt::AlignTop);
    intrebare->setFixedWidth(LatimeIntrebare);
    auto* raspunsuri = new QListWidget;
    raspunsuri->setObjectName(u"list"_s + i);
    raspunsuri->setSpacing(2);               // room for a finger
    raspunsuri->setFocusPolicy(Qt::NoFocus); // a reader's keys would choose another answer
    QFont font = raspunsuri->font();
    font.setPointSize(12);
    intrebare->setFont(font);
    raspunsuri->setFont(font);

    TSqlQuery& intrebari = *dmTalvikC().uqIntrebariFormular;
    if (intrebari.Active() && intrebari.Locate(u"Numar"_s, numar)) {
        intrebare->setText(intrebari.FieldByName(u"Intrebare"_s).AsString());
        TStringList texte;
        texte.SetText(intrebari.FieldByName(u"Raspunsuri"_s).AsString());
        raspunsuri->addItems(texte.ToQStringList());
    }
    const TField* dat = dmTalvikC().uqFerAccTerm->FindField(u"Raspuns"_s + numar);
    if (dat && !dat->IsNull()) {
        const QString text = dat->AsString();
        // A stored answer that is no longer offered is added, so it can be shown as selected and
        // first() below has an item. The comparison ignores case: a stored "da" selects an offered
        // "Da", and that spelling is what is saved next.
        if (raspunsuri->findItems(text, Qt::MatchFixedString).isEmpty()) raspunsuri->addItem(text);
        raspunsuri->setCurrentItem(raspunsuri->findItems(text, Qt::MatchFixedString).first());
    }

    auto* rand = new QWidget;
    rand->setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Maximum);
    rand->setObjectName(u"pnl"_s + i);
    auto* asezare = new QHBoxLayout(rand);
    asezare->setContentsMargins({});
    asezare->addWidget(intrebare);
    asezare->addWidget(raspunsuri, 1);
    // Height of all answers with their spacing, kept between 100 and 220. Three rows of 30 give 90
    // + 16 = 106; ten give 300 + 44 = 344 and are cut to 220, with the rest reached by scrolling.
    // An empty list gets 100.
    const int cuRaspunsuri = raspunsuri->sizeHintForRow(0) * raspunsuri->count() + 4 * (raspunsuri->count() + 1);
    raspunsuri->setFixedHeight(std::clamp(cuRaspunsuri, InaltimeRand, InaltimeMaximaRand));
    sbFormular->addWidget(rand);
    FListe.push_back(raspunsuri);
    // Connected only after the stored answer is selected, so filling a row does not run the check;
    // Afiseaza runs it once when all rows stand.
    connect(raspunsuri, &QListWidget::itemSelectionChanged, this, [this] { SaRaspunsLaToateIntrebarile(); });
}

bool TFormFormular::SaRaspunsLaToateIntrebarile() {
    // A question without possible answers has nothing to wait for.
    const bool toate = std::ranges::none_of(
        FListe, [](const QListWidget* l) { return l->count() > 0 && l->selectedItems().isEmpty(); });
    // Starts from the form's own palette each time, so the green disappears when an answer is
    // missing again. Without questions the result is true but the panel stays plain.
    QPalette culori = palette();
    if (toate && !FListe.empty()) culori.setColor(QPalette::Window, QColorDinTColor(clGreen));
    pnlOK->setPalette(culori);
    return toate;
}

void TFormFormular::Salveaza() {
    if (!SaRaspunsLaToateIntrebarile()) {
        Legaturi().Mesaj(dmTalvikC().TS().rsNuSaRaspunsLaToateIntrebarile, TTipDialog::Avertizare);
        return;
    }
    QStringList raspunsuri;
    // After the check above, only a list without possible answers can lack a selection; it
    // contributes an empty string so the later answers keep their positions.
    for (const QListWidget* l : FListe)
        raspunsuri << (l->selectedItems().isEmpty() ? QString() : l->selectedItems().first()->text());
    dmTalvikC().SalveazaRaspunsuri(raspunsuri);
}
