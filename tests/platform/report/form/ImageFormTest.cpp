// The options form of the picture filters.
#include "platform/base/Exception.h"
#include "platform/report/exports/frxEMFExportKS.h"
#include "platform/report/exports/frxIMGExportDialogKS.h"
#include "platform/report/exports/frxPNGExportKS.h"
#include "platform/report/frxReport.h"

#include <QCheckBox>
#include <QLineEdit>
#include <QRadioButton>
#include <gtest/gtest.h>

// Builds the options form over a picture filter, changes its controls and checks what Apply writes
// back to the filter.
TEST(ImageForm, GivesTheOptionsBack) {
    TfrxReport report;
    report.FileName = u"Rapoarte\\Oferta.fr3"_s;
    TfrxPNGExportKS png;
    png.Report = &report;
    png.Monochrome = true;
    TfrxIMGExportDialogKS form(png);
    EXPECT_EQ(form.ProposedFileName(), u"Oferta.png"_s);
    EXPECT_TRUE(form.AllRB->isChecked() && form.SeparateCB->isChecked() && !form.CompLevel->isHidden());
    // Typed key by key because insert validates the result while setText does not: the x is
    // refused and "1,3-4" remains.
    for (QChar key : u"1,x3-4"_s) form.PageNumbersE->insert(key);
    form.Resolution->setText(u"300"_s);
    form.Apply();
    EXPECT_EQ(png.PageNumbers, u"1,3-4"_s);
    EXPECT_TRUE(png.Resolution == 300 && !png.Monochrome && !png.CurPage);
    // Choosing the current page empties the filter's page list, although a range was typed before.
    form.CurPageRB->setChecked(true);
    form.Apply();
    EXPECT_TRUE(png.CurPage && png.PageNumbers.isEmpty());
    // Text that is no number is noticed only by Apply.
    form.CompLevel->setText(u"mult"_s);
    EXPECT_THROW(form.Apply(), EConvertError);

    TfrxEMFExportKS emf;
    // Set before the form is built, since the form hides its controls on construction.
    emf.SlaveExport = true;
    const TfrxIMGExportDialogKS slave(emf);
    EXPECT_TRUE(slave.CompLevel->isHidden() && slave.SeparateCB->isHidden() && !slave.SeparateCB->isChecked());
}
