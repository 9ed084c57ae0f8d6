// An engine of its own with a report runner, templates written in the test, and ways to look at the pages.
#pragma once

#include "containers/FolderCache.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/orders/ComandaCFU.h"
#include "design/reports/runner/Listare.h"
#include "platform/report/frxReport.h"
#include "platform/report/objects/frxMemoView.h"
#include "platform/report/objects/frxReportPage.h"
#include "samples/orders/PlantDocuments.h"
#include "samples/orders/SampleOrders.h"
#include "tests/design/support/TestEngine.h"

#include <QDir>
#include <QImage>
#include <QProcess>
#include <gtest/gtest.h>

// Prepares reports from templates given as text, runs them against a private engine and reads the
// result back from the pages, the pixels or the files. A test first adds a report under a name and
// opens an order, then saves that order with the report. The runner keeps the prepared pages, from
// which Printed and Texts take the views of the last run. Saved documents go into a temporary
// folder that vanishes with the fixture. Orders stay owned here so that views which refer to them
// can still be drawn after the save.
class Reports : public testing::Test {
protected:
    explicit Reports(const TTestEngineOptions& options = {}) : Engine(options) {}

    // That sample order, registered and opened from the offers list.
    TComandaCFU& Offer(int number) {
        // The orders are held by pointer, so the returned reference stays good when the vector
        // grows. It ends when Orders is cleared.
        return *Orders.emplace_back(OpenOffer(*Engine, RegisterSampleOrder(*Engine, number)));
    }

    // Adds the report "name" with these flags. Its template is one page of these bands.
    void AddReport(const QString& name, const QString& bands, const QString& script = u"begin end."_s,
                   const QStringList& flags = {}) {
        const QString text =
            uR"(<TfrxReport ScriptText.Text="%1"><TfrxReportPage Name="Page1">%2</TfrxReportPage></TfrxReport>)"_s;
        // Line breaks are encoded after the escaping, or their ampersands would be escaped too.
        // Left raw, they would reach the script as spaces, since XML turns breaks inside an
        // attribute into spaces. Both texts are put in by one call of arg, so a "%2" inside the
        // script is left alone.
        AddTemplate(name, text.arg(script.toHtmlEscaped().replace(u'\n', u"&#13;&#10;"_s), bands).toUtf8(), flags);
    }
    // Stores the template, when there is one, and lists the report in the settings table. Without
    // a file the row names a template that this call has not stored. Each flag is the name of a
    // column, which is set to "X".
    void AddTemplate(const QString& name, const std::optional<QByteArray>& file, const QStringList& flags = {}) {
        if (file) Engine->VarNV()->FccDateCache->SaveFile(*file, u"FastReport\\%1.fr3"_s.arg(name));
        TDataSet& list = Runner.cdsSetariRapoarte_Loc;
        list.Append();
        list.FieldByName(u"Denumire"_s).SetAsString(name);
        list.FieldByName(u"DenRaport"_s).SetAsString(name + u".fr3"_s);
        list.FieldByName(u"Ordine"_s).SetAsInteger(100);
        for (const QString& flag : flags) list.FieldByName(flag).SetAsString(u"X"_s);
        list.Post();
    }
    // A title band with a memo for each text.
    static QString Title(const QStringList& texts) {
        QString band = uR"(<TfrxReportTitle Name="Title" Height="20">)"_s;
        // The memos are named from M0 on, in the order of the texts. The text is filled in last,
        // so percent signs in it are not taken for places to fill.
        for (int number = 0; const QString& text : texts)
            band += uR"(<TfrxMemoView Name="M%1" Width="600" Height="20" Text="%2"/>)"_s.arg(number++).arg(
                text.toHtmlEscaped());
        return band + u"</TfrxReportTitle>"_s;
    }

    // The path has no number or extension. The runner adds them, giving doc(1).PDF for the first
    // PDF in the folder.
    TListare::TDocumentSalvat Save(TComandaCFU& order, const QString& report, TFormatDocument format = fdPDF) {
        return Runner.SaveDocToStream(order, report,
                                      {.FormatDocument = format, .sCaleSalvare = Folder.filePath(u"doc"_s)});
    }
    QStringList Files() const { return QDir(Folder.path()).entryList(QDir::Files | QDir::Hidden); }

    // Goes through the pages in order and takes views of T and of classes derived from it. The
    // pointers still belong to the prepared pages, so don't keep them over another run.
    template <class T>
    QList<T*> Printed() const {
        QList<T*> views;
        const TfrxPreparedPages& pages = Runner.frxReport1().PreviewPages();
        for (int page = 0; page < pages.Count(); ++page)
            for (const auto& object : pages.Page(page).Objects())
                if (auto* view = dynamic_cast<T*>(object.get())) views.append(view);
        return views;
    }
    std::string Texts() const { // of all memos, between bars
        QStringList texts;
        for (const TfrxMemoView* memo : Printed<TfrxMemoView>()) texts.append(memo->Text);
        return texts.join(u'|').toStdString();
    }

    // The box around all that is not white.
    static QRect Ink(const QImage& picture) {
        // Starts as a null rectangle, which uniting ignores. A white picture therefore gives an
        // empty box of width 0. White things that were drawn are not seen, and right and bottom
        // are the last inked pixel, not the one after it.
        QRect ink;
        for (int y = 0; y < picture.height(); ++y)
            for (int x = 0; x < picture.width(); ++x)
                if (picture.pixel(x, y) != 0xFFFFFFFF) ink |= QRect(x, y, 1, 1);
        return ink;
    }
    static QString Output(const QString& program, const QStringList& arguments) {
        QProcess process;
        process.start(program, arguments);
        // A program that does not start, takes longer than the default wait or ends with another
        // code fails the test, but the test goes on with whatever was printed.
        EXPECT_TRUE(process.waitForFinished() && process.exitCode() == 0) << qPrintable(program);
        return QString::fromUtf8(process.readAllStandardOutput());
    }

    // Declared before the runner and the orders, because members are built in this order and
    // destroyed in reverse: the orders must go while their engine still exists.
    TTestEngine Engine;
    TListare& Runner = StartReports(*Engine);
    std::vector<std::unique_ptr<TComandaCFU>> Orders;
    QTemporaryDir Folder;
};
