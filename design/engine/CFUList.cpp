// The list of an engine's open orders.
#include "design/engine/CFUList.h"

#include "design/orders/ComandaCFU.h"
#include "platform/base/Check.h"

// Keeps the open orders in one vector of owning pointers. Add and SetItem refuse null, so lookups
// can dereference each entry unchecked. GetItem holds the range check, and Delete and SetItem go
// through it before they touch the vector. Removal funnels into Delete, which shifts later orders
// down by one, so an index is good only until the next removal.
TCFUList::TCFUList() = default;

TCFUList::~TCFUList() {
    while (Count() > 0) DeleteAndFree(Count() - 1);
}

int TCFUList::Add(std::unique_ptr<TComandaCFU> comanda) {
    NV_CHECK(comanda);
    FList.push_back(std::move(comanda));
    return Count() - 1;
}

TComandaCFU* TCFUList::GetItem(int index) const {
    if (index < 0 || index >= Count())
        throw EArgumentOutOfRangeException(u"No open order has the index %1"_s.arg(index));
    return FList[index].get();
}

std::unique_ptr<TComandaCFU> TCFUList::Delete(int index) {
    // Called only for its range check, which raises before anything has been moved.
    GetItem(index);
    std::unique_ptr<TComandaCFU> comanda = std::move(FList[index]);
    FList.erase(FList.begin() + index);
    return comanda;
}

void TCFUList::DeleteAndFree(int index) { Delete(index).reset(); }

void TCFUList::DeleteIDUnicOfAndFree(const QString& idUnicOferta) {
    const QString id = idUnicOferta; // the argument may belong to one of the orders
    // Runs backwards, since a removal at i shifts only entries already looked at.
    for (int i = Count() - 1; i >= 0; --i)
        if (FList[i]->FIDUnicOferta == id) DeleteAndFree(i);
}

void TCFUList::SetItem(int index, std::unique_ptr<TComandaCFU> comanda) {
    NV_CHECK(comanda);
    GetItem(index);
    FList[index] = std::move(comanda);
}

TComandaCFU* TCFUList::DupaIDUnicOf(const QString& idUnicOferta) const {
    for (const auto& comanda : FList)
        if (comanda->FIDUnicOferta == idUnicOferta) return comanda.get();
    return nullptr;
}

int TCFUList::IndexOf(const TComandaCFU* comanda) const {
    // Stops at -1 when nothing matches, which is then the result.
    int i = Count() - 1;
    while (i >= 0 && FList[i].get() != comanda) --i;
    return i;
}

std::vector<TComandaCFU*> TCFUList::ToArray() const {
    std::vector<TComandaCFU*> comenzi;
    for (const auto& comanda : FList) comenzi.push_back(comanda.get());
    return comenzi;
}
