// The controls of the picture filters' form, and their way from and to the filter.
#include "platform/report/exports/frxIMGExportDialogKS.h"

#include "platform/base/Cai.h"
#include "platform/base/Exception.h"
#include "platform/base/Formate.h"
#include "platform/report/exports/frxPNGExportKS.h"
#include "platform/report/frxReport.h"
#include "platform/report/frxResources.h"

#include <QCheckBox>
#include <QDialogButtonBox>
#include <QFileDialog>
#include <QFormLayout>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QRadioButton>
#include <QRegularExpressionValidator>

namespace {
// Carries export options from a picture filter into a form and back. The constructor builds both
// groups of controls before ShowOptions fills them from the filter, since filling writes to every
// one of them. What the user enters stays in the controls until Apply copies it back, while
// ChooseFile stores only the chosen file name. The filter is held by reference, so it must outlive
// the form.
int IntegerIn(const QLineEdit& edit) {
    // Blanks around the number are accepted, but the message quotes the text as it was typed.
    const std::optional<int> number = TextInIntreg(edit.text().trimmed());
    if (!number) throw EConvertError(u"'%1' is not a valid integer value"_s.arg(edit.text()));
    return *number;
}
} // namespace

TfrxIMGExportDialogKS::TfrxIMGExportDialogKS(TfrxCustomImageExportKS& filter) : FFilter(filter) {
    setWindowTitle(frxResources(8600));
    setFont(QFont(u"Tahoma"_s, 8));
    resize(277, 303);
    auto* buttons = new QDialogButtonBox;
    buttons->addButton(frxResources(1), QDialogButtonBox::AcceptRole)->setDefault(true);
    buttons->addButton(frxResources(2), QDialogButtonBox::RejectRole);
    connect(buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);
    connect(buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
    auto* column = new QVBoxLayout(this);
    column->addWidget(MakePageRange());
    column->addWidget(MakeImageSettings());
    column->addWidget(buttons);
    ShowOptions();
}

QWidget* TfrxIMGExportDialogKS::MakePageRange() {
    auto* group = new QGroupBox(frxResources(7));
    auto* rows = new QFormLayout(group);
    auto* description = new QLabel(frxResources(9));
    description->setWordWrap(true);
    rows->addRow(AllRB = new QRadioButton(frxResources(3)));
    rows->addRow(CurPageRB = new QRadioButton(frxResources(4)));
    rows->addRow(PageNumbersRB = new QRadioButton(frxResources(5)), PageNumbersE = new QLineEdit);
    rows->addRow(description);
    rows->addRow(SeparateCB = new QCheckBox(frxResources(8604)));
    AllRB->setChecked(true);
    // The pattern limits the characters, not their sense: "2,4-6" passes, and so does "-,,".
    PageNumbersE->setValidator(new QRegularExpressionValidator(QRegularExpression(uR"([\d,\-]*)"_s), this));
    // Also fires when ShowOptions sets a text: a filter with the range "2-5" opens with this
    // choice marked, while an empty range leaves "all" checked.
    connect(PageNumbersE, &QLineEdit::textChanged, this, [this] { PageNumbersRB->setChecked(true); });
    return group;
}

QWidget* TfrxIMGExportDialogKS::MakeImageSettings() {
    auto* group = new QGroupBox(frxResources(8601));
    auto* rows = new QFormLayout(group);
    rows->addRow(CropPage = new QCheckBox(frxResources(8605)));
    rows->addRow(lblPNGCom = new QLabel(u"PNG compresion level"_s), CompLevel = new QLineEdit);
    rows->addRow(frxResources(8603), Resolution = new QLineEdit);
    return group;
}

void TfrxIMGExportDialogKS::ShowOptions() {
    // The cast goes through a pointer because it then gives null for another kind of filter, where
    // a cast of the reference would throw.
    const bool png = dynamic_cast<TfrxPNGExportKS*>(&FFilter);
    // Filled even when hidden, because Apply reads this field for every filter.
    CompLevel->setText(QString::number(FFilter.CompresionLevel));
    CompLevel->setVisible(png);
    lblPNGCom->setVisible(png);
    CropPage->setChecked(FFilter.CropImages);
    Resolution->setText(QString::number(FFilter.Resolution));
    // A slave export gets the box unchecked and hidden, so Apply then stores false.
    SeparateCB->setChecked(FFilter.SeparateFiles && !FFilter.SlaveExport);
    SeparateCB->setVisible(!FFilter.SlaveExport);
    PageNumbersE->setText(FFilter.PageNumbers);
}

void TfrxIMGExportDialogKS::Apply() {
    // The two conversions come before the flags and the page choice, so those keep their old
    // values when a text is no integer.
    FFilter.CompresionLevel = IntegerIn(*CompLevel);
    FFilter.Resolution = IntegerIn(*Resolution);
    FFilter.CropImages = CropPage->isChecked();
    FFilter.Monochrome = false;
    FFilter.SeparateFiles = SeparateCB->isChecked();
    FFilter.CurPage = CurPageRB->isChecked();
    // Emptied unless the range is chosen, so that an old range does not outlive a change to all
    // pages.
    FFilter.PageNumbers = PageNumbersRB->isChecked() ? PageNumbersE->text() : QString();
}

QString TfrxIMGExportDialogKS::ProposedFileName() const {
    // A name already set wins; a slave export or a filter without a report gets the stored name
    // back, even if it is empty.
    if (!FFilter.FileName.isEmpty() || FFilter.SlaveExport || !FFilter.Report) return FFilter.FileName;
    return NumeFisierFaraExtensie(FFilter.Report->FileName) + u'.' + FFilter.DefaultExt;
}

bool TfrxIMGExportDialogKS::ChooseFile() {
    QFileDialog save(nullptr, {}, CalePeDisc(FFilter.DefaultPath), FFilter.FilterDesc);
    save.setAcceptMode(QFileDialog::AcceptSave);
    save.setDefaultSuffix(FFilter.DefaultExt);
    // The option is the negative of the filter's flag: OverwritePrompt true turns it off, and the
    // dialog asks.
    save.setOption(QFileDialog::DontConfirmOverwrite, !FFilter.OverwritePrompt);
    save.selectFile(CalePeDisc(ProposedFileName()));
    // Cancelling leaves before the assignment, so the filter keeps its earlier file name.
    if (save.exec() != QDialog::Accepted) return false;
    FFilter.FileName = save.selectedFiles().value(0);
    return true;
}
