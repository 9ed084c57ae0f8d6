// The result of preparing a report: pages that hold finished views and draw without the tables.
#pragma once

#include <memory>
#include <vector>

class QIODevice;
class TfrxReport;
class TfrxReportPage;

class TfrxPreparedPages {
public:
    TfrxPreparedPages();
    ~TfrxPreparedPages();

    int Count() const { return int(FPages.size()); }
    TfrxReportPage& Page(int index) const; // from 0; its objects are all views
    void Clear(int keep = 0);              // removes all but so many first pages
    TfrxReportPage& Add(std::unique_ptr<TfrxReportPage> page, TfrxReport* report);

    // XML of our own, readable without the template; every picture stands once. Both raise Exception; a failed load
    // leaves the pages as they were.
    void SaveToStream(QIODevice& to) const;
    void LoadFromStream(QIODevice& from);

private:
    std::vector<std::unique_ptr<TfrxReportPage>> FPages;
};
