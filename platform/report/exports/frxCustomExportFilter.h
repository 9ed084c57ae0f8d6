// The base of the export filters. TfrxReport::Export calls ShowModal (with ShowDialog), Start, for each chosen page
// StartPage, ExportObject for each view with export in its Visibility, FinishPage, and at the end Finish.
#pragma once

#include <QList>
#include <QString>
#include <functional>

class QIODevice;
class TfrxReport;
class TfrxReportPage;
class TfrxView;

constexpr int frxResultOk = 1, frxResultCancel = 2;

// The indexes, from 0, that a text such as "1,3,5-12" chooses among so many pages; all for an empty text.
QList<int> frxChosenPages(const QString& pageNumbers, int count);

class TfrxCustomExportFilter {
public:
    virtual ~TfrxCustomExportFilter() = default;

    QString FileName;
    QIODevice* Stream = nullptr; // not owned, open; when set it gets the bytes and no file is written
    QString DefaultPath, DefaultExt, FilterDesc;
    bool ShowDialog = true, ShowProgress = true, SlaveExport = false, OverwritePrompt = false;
    bool ExportNotPrintable = false;
    QString PageNumbers;
    bool CurPage = false;         // only the current page; without a preview that is the first one
    TfrxReport* Report = nullptr; // during an export
    std::function<void()> OnBeginExport;

    virtual int ShowModal() { return frxResultOk; }
    virtual bool Start(); // false without a file name or stream; a name without folder goes into DefaultPath
    virtual void StartPage(const TfrxReportPage& page, int index) = 0;
    virtual void ExportObject(TfrxView& view) = 0;
    virtual void FinishPage(const TfrxReportPage& page, int index) = 0;
    virtual void Finish() = 0;
    virtual void Abandon() {}                               // in place of Finish, after an error
    virtual bool FollowsSilentMode() const { return true; } // false: its errors are raised in any case

protected:
    bool Wanted(const TfrxView& view) const; // printable, or ExportNotPrintable
    // Into the stream, else into the file, which appears only when it is complete. Raises Exception.
    void Write(const QByteArray& bytes, const QString& fileName) const;
};
