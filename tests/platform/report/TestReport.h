// A report over tables in memory, with ways to write small templates and to look at the prepared pages.
// In templates ‹ › and ` stand for < > and " within attributes, ¶ for a line end.
#pragma once

#include "platform/data/ClientDataSet.h"
#include "platform/report/frxReport.h"
#include "platform/report/objects/frxMemoView.h"
#include "platform/report/objects/frxReportPage.h"
#include "platform/script/Script.h"

#include "platform/base/Formate.h"

#include <QBuffer>
#include <gmock/gmock.h>
#include <list>

// Builds small report templates as XML text, loads and prepares them, and reads the prepared pages
// back for checks. The strings from Memo, Band and Page nest in one another; Run wraps them with
// Xml, loads the result and prepares it, after which Views and Texts search PreviewPages. Tables
// that a template reads are added with Table or Letters before Run, and the report object itself
// owns them.
constexpr double Margin = 37.7953;

inline QString Memo(const QString& name, const QString& text, const QString& more = {}) {
    // The extra attributes must begin with a space, which both separates them and is part of what
    // is searched for. Given only a Width of 50, the memo still gets the default Height of 18.
    const QString size = (more.contains(u" Width=") ? QString() : uR"( Width="200")"_s) +
                         (more.contains(u" Height=") ? QString() : uR"( Height="18")"_s);
    return uR"(<TfrxMemoView Name="%1" Text="%2"%3%4/>)"_s.arg(name, text, size, more);
}

inline QString Band(const QString& kind, int top, double height, const QString& more, const QString& objects) {
    return uR"(<Tfrx%1 Top="%2" Height="%3"%4>%5</Tfrx%1>)"_s.arg(kind, QString::number(top), FloatInText(height), more,
                                                                  objects);
}

inline QString Page(const QString& content, const QString& more = {}) {
    return u"<TfrxReportPage%1>%2</TfrxReportPage>"_s.arg(more, content);
}

class TTestReport : public TfrxReport {
public:
    TTestReport() {
        // A test that wants a dialog has to turn this off before it prints.
        EngineOptions.SilentMode = true;
        Script().SetFormats({u',', u'.', u"dd.mm.yyyy"_s, u"hh:nn:ss"_s, {}});
    }

    TClientDataSet& Table(const QString& name, const QList<TFieldDef>& fields, const QList<QVariantList>& rows) {
        // The list never moves its elements, so the reference returned and the pointers kept in
        // FLinks and EnabledDataSets survive later calls.
        TClientDataSet& table = FTables.emplace_back();
        for (const TFieldDef& field : fields) table.FieldDefs().Add(field);
        table.CreateDataSet();
        for (const QVariantList& row : rows) {
            table.Append();
            // A row may be shorter than the field list; its remaining fields are then not set.
            for (int i = 0; i < row.size(); ++i) table.Fields(i).SetValue(row[i]);
            table.Post();
        }
        table.First();
        EnabledDataSets << &FLinks.emplace_back(TfrxDBDataset{u"ds"_s + name, name, &table});
        return table;
    }

    // "T" with a letter L and a number N for each of the letters: 1, 2, 3 …
    TClientDataSet& Letters(const QString& letters) {
        QList<QVariantList> rows;
        // The size is read before the row is added, so "AB" gives the rows (A, 1) and (B, 2).
        for (QChar letter : letters) rows.append({QString(letter), int(rows.size()) + 1});
        return Table(u"T"_s, {{u"L"_s, ftWideString, 5}, {u"N"_s, ftInteger}}, rows);
    }

    static QByteArray Xml(const QString& pages, const QString& more = {}) {
        // The signs are replaced in the whole document, but & is not escaped, so a template must
        // write it as an entity.
        return u"<TfrxReport%1>%2</TfrxReport>"_s.arg(more, pages)
            .replace(u'‹', u"&lt;"_s)
            .replace(u'›', u"&gt;"_s)
            .replace(u'`', u"&quot;"_s)
            .replace(u'¶', u"&#13;&#10;"_s)
            .toUtf8();
    }

    void Load(QByteArray xml) {
        // The buffer reads from this method's own copy, which lives until loading ends.
        QBuffer stream(&xml);
        stream.open(QIODevice::ReadOnly);
        LoadFromStream(stream);
    }

    testing::AssertionResult Run(const QString& pages, const QString& more = {}) {
        Load(Xml(pages, more));
        return PrepareReport() ? testing::AssertionSuccess()
                               : testing::AssertionFailure() << Errors().join(u'\n').toStdString();
    }

    // Of one page or of all; of one name or of all.
    template <class T = TfrxMemoView>
    QList<T*> Views(const QString& name = {}, int page = -1) {
        // Pages count from 0, and a page that does not exist gives an empty list. Classes derived
        // from T match too, and the prepared pages keep ownership of the objects.
        QList<T*> views;
        for (int i = 0; i < PreviewPages().Count(); ++i)
            for (const auto& object : PreviewPages().Page(i).Objects())
                if (auto* view = dynamic_cast<T*>(object.get());
                    view && (page < 0 || page == i) && (name.isEmpty() || view->Name == name))
                    views << view;
        return views;
    }

    QString Texts(const QString& name = {}, int page = -1) {
        QStringList texts;
        for (const TfrxMemoView* memo : Views(name, page)) texts << memo->Text;
        return texts.join(u'|');
    }

private:
    std::list<TClientDataSet> FTables;
    // Declared after the tables, so the links are destroyed before the tables they point to.
    std::list<TfrxDBDataset> FLinks;
};
