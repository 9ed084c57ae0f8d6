// The link from a dataset to what shows it: grids, controls, reports, and the details that follow it.
#pragma once

#include <functional>
#include <vector>

class TDataSet;
class TField;

// What a control hears.
struct IDataListener {
    virtual void DataChange(TField* field) { (void)field; } // null: the row or the whole view changed
    virtual void StateChange() {}
    virtual void UpdateData() {} // before a post: write what the user has typed into the fields
    virtual void SourceGone() {} // the source ends: forget it

protected:
    ~IDataListener() = default;
};

// Neither owns the other: a dataset that ends leaves its sources without dataset, a source that ends frees its details.
class TDataSource {
public:
    explicit TDataSource(TDataSet* ds = nullptr);
    ~TDataSource();
    TDataSource(const TDataSource&) = delete;
    TDataSource& operator=(const TDataSource&) = delete;

    TDataSet* DataSet() const { return FDataSet; }
    void SetDataSet(TDataSet* ds);

    // Silent while the dataset's controls are disabled. Handlers and listeners may come and go at any time, also from inside.
    std::function<void(TField*)> OnDataChange;
    std::function<void()> OnStateChange;
    void AddListener(IDataListener* l);
    void RemoveListener(IDataListener* l);

private:
    friend class TDataSet;
    void NotifyData(TField* field);
    void NotifyState();
    void CollectTyped(); // UpdateData of all listeners
    template <class TCall>
    void ForEachListener(const TCall& call);

    TDataSet* FDataSet = nullptr;
    std::vector<IDataListener*> FListeners;
    std::vector<TDataSet*> FDetails; // datasets with this source as their master
};
