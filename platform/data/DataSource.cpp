// Passes on what a dataset tells to handlers and listeners.
#include "platform/data/DataSource.h"

#include "platform/data/DataSet.h"

#include <algorithm>

// Links one dataset to its listeners, its two handlers and the detail datasets that follow it.
// Setting a dataset takes the source out of the former one's FSources, enters it in the new one's,
// moves the details and then reports the state before the data. Listeners hear each report before
// the handler does.
TDataSource::TDataSource(TDataSet* ds) { SetDataSet(ds); }

TDataSource::~TDataSource() {
    if (FDataSet) std::erase(FDataSet->FSources, this);
    FDataSet = nullptr;
    for (TDataSet* detail : FDetails) {
        detail->FMasterSource = nullptr;
        detail->MasterMoved(true);
    }
    ForEachListener([](IDataListener& l) { l.SourceGone(); });
}

void TDataSource::SetDataSet(TDataSet* ds) {
    if (ds == FDataSet) return;
    // Climbs from ds through its masters before anything is changed. If B follows this source and
    // C follows B, setting C meets C, then B, and is refused.
    for (TDataSet* detail : FDetails) {
        for (const TDataSet* d = ds; d; d = d->FMasterSource ? d->FMasterSource->FDataSet : nullptr) {
            if (d == detail) detail->Fail(DatabaseTexts::CircularLink);
        }
    }
    if (FDataSet) std::erase(FDataSet->FSources, this);
    FDataSet = ds;
    if (ds) ds->FSources.push_back(this);
    const std::vector<TDataSet*> details = FDetails;
    for (TDataSet* detail : details) detail->MasterMoved();
    if (ds && ds->ControlsDisabled()) return;
    NotifyState();
    NotifyData(nullptr);
}

void TDataSource::AddListener(IDataListener* l) { FListeners.push_back(l); }

void TDataSource::RemoveListener(IDataListener* l) { std::erase(FListeners, l); }

template <class TCall>
void TDataSource::ForEachListener(const TCall& call) {
    // Runs over a copy, since a call may add or remove listeners. The look into FListeners skips
    // one that an earlier call removed.
    const std::vector<IDataListener*> listeners = FListeners;
    for (IDataListener* l : listeners) {
        if (std::find(FListeners.begin(), FListeners.end(), l) != FListeners.end()) call(*l);
    }
}

void TDataSource::NotifyData(TField* field) {
    ForEachListener([field](IDataListener& l) { l.DataChange(field); });
    if (const auto handler = OnDataChange) handler(field);
}

void TDataSource::NotifyState() {
    ForEachListener([](IDataListener& l) { l.StateChange(); });
    if (const auto handler = OnStateChange) handler();
}

void TDataSource::CollectTyped() {
    ForEachListener([](IDataListener& l) { l.UpdateData(); });
}
