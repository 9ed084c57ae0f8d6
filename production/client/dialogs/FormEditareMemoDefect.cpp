// Asks what a defect command covers, and for its text.
#include "production/client/dialogs/FormEditareMemoDefect.h"

#include "production/client/satellites/Butoane.h"
#include "production/clientcore/desktop/TexteFereastra.h"

#include <QButtonGroup>
#include <QComboBox>
#include <QDialog>
#include <QGroupBox>
#include <QPlainTextEdit>
#include <QRadioButton>
#include <QVBoxLayout>

namespace {

// A dialog with three kinds of defect as radio buttons and, on request, a message box with
// ready-made texts. IntreabaDefectul builds it, translates it, runs it and reads the answer from
// the controls, whichever way it was closed. The data module decides which kinds can be chosen and
// supplies the ready-made texts.
class TFormEditareMemoDefect : public QDialog {
public:
    TFormEditareMemoDefect(QWidget* parinte, const TDataModuleTalvikClient& dm, bool cuIntrodMesaj);
    // The button ids are the TTipDefect values themselves, so the checked id converts straight
    // back. One button is checked from the constructor on and the group is exclusive, so there is
    // no -1 to convert.
    TDataModuleTalvikClient::TInfoDefect Raspuns() const {
        return {TTipDefect(FTip->checkedId()), Memo1->toPlainText()};
    }

private:
    QButtonGroup* FTip;
    QPlainTextEdit* Memo1;
};

TFormEditareMemoDefect::TFormEditareMemoDefect(QWidget* parinte, const TDataModuleTalvikClient& dm, bool cuIntrodMesaj)
    : QDialog(parinte), FTip(new QButtonGroup(this)), Memo1(new QPlainTextEdit) {
    setObjectName(u"FormEditareMemoDefect"_s);
    QFont font = this->font();
    font.setPointSize(12);
    setFont(font);

    auto* tot = new QVBoxLayout(this);
    tot->setContentsMargins(16, 16, 16, 16);
    tot->setSpacing(10);
    const auto buton = [&](const char* nume, const QString& text, TTipDefect tip, bool gasit) {
        auto* b = new QRadioButton(text);
        b->setObjectName(QLatin1String(nume));
        b->setMinimumHeight(32);
        b->setEnabled(gasit);
        FTip->addButton(b, int(tip));
        tot->addWidget(b);
    };
    // This kind is enabled without a condition, which makes it a valid preselection below; the
    // other two need a frame or profile found by the data module.
    buton("rbtnFerAccTerm", u"Fereastră, Accesoriu, Termopan"_s, TTipDefect::FerAccTerm, true);
    buton("rbtnRama", u"Toc sau Cercevea"_s, TTipDefect::Rama, !dm.FGasitRame.isEmpty());
    buton("rbtnProfil", u"Profil"_s, TTipDefect::Profil, !dm.FGasitProfileUnice.isEmpty());
    FTip->button(int(TTipDefect::FerAccTerm))->setChecked(true);

    auto* gbMesaj = new QGroupBox(u"Mesaj"_s);
    gbMesaj->setObjectName(u"gbMesaj"_s);
    auto* cbxMesajPredefinit = new QComboBox;
    cbxMesajPredefinit->setObjectName(u"cbxMesajPredefinit"_s);
    cbxMesajPredefinit->setMinimumHeight(34);
    cbxMesajPredefinit->addItems(dm.Post.SListTexteDefect.ToQStringList());
    // Filling the box selects its first entry; without this it would show a text that is not in
    // the memo.
    cbxMesajPredefinit->setCurrentIndex(-1);
    Memo1->setObjectName(u"Memo1"_s);
    Memo1->setTabChangesFocus(true);
    auto* mesaj = new QVBoxLayout(gbMesaj);
    mesaj->addWidget(cbxMesajPredefinit);
    mesaj->addWidget(Memo1, 1);
    tot->addWidget(gbMesaj, 1);
    // Hidden, not left out: Memo1 still exists, so Raspuns works and returns an empty text.
    gbMesaj->setVisible(cuIntrodMesaj);

    auto* btnOK = new TButonMare("btnOK", u"OK"_s);
    tot->addWidget(btnOK, 0, Qt::AlignRight);

    connect(FTip, &QButtonGroup::idClicked, Memo1, [this] { Memo1->setFocus(); });
    connect(cbxMesajPredefinit, &QComboBox::textActivated, Memo1, [this](const QString& text) {
        // Choices add up: "A" and then "B" give two lines, and what was typed stays.
        Memo1->document()->isEmpty() ? Memo1->setPlainText(text) : Memo1->appendPlainText(text);
    });
    connect(btnOK, &QPushButton::clicked, this, &QDialog::accept);
    // Height 0 is raised to the least that the layout needs.
    resize(cuIntrodMesaj ? QSize(520, 460) : QSize(420, 0));
    if (cuIntrodMesaj) Memo1->setFocus();
}

} // namespace

std::optional<TDataModuleTalvikClient::TInfoDefect>
IntreabaDefectul(QWidget* parinte, const TLegaturiSateliti& legaturi, bool cuIntrodMesaj) {
    TFormEditareMemoDefect forma(parinte, legaturi.dmTalvikC, cuIntrodMesaj);
    TraduceFereastra(forma, legaturi.dmTalvikC.TrsEngV2());
    // The result of exec is not looked at, so Esc answers like OK.
    forma.exec();
    return forma.Raspuns();
}
