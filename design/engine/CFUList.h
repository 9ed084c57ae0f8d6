// The orders that are open in one engine.
#pragma once

#include <QString>
#include <memory>
#include <vector>

class TComandaCFU;

// Owns its orders. An index outside the list raises. An order is out of the list before it is destroyed.
class TCFUList {
public:
    TCFUList();
    ~TCFUList();

    int Add(std::unique_ptr<TComandaCFU> comanda);  // returns its index
    std::unique_ptr<TComandaCFU> Delete(int index); // takes the order out and hands it to the caller
    void DeleteAndFree(int index);
    void DeleteIDUnicOfAndFree(const QString& idUnicOferta); // every order of that offer

    int Count() const { return int(FList.size()); }
    TComandaCFU* GetItem(int index) const;
    void SetItem(int index, std::unique_ptr<TComandaCFU> comanda); // destroys the order that it replaces
    TComandaCFU* DupaIDUnicOf(const QString& idUnicOferta) const;  // the first order of that offer; null when none
    int IndexOf(const TComandaCFU* comanda) const;                 // -1 when absent
    std::vector<TComandaCFU*> ToArray() const;                     // for loops, also those that change the list

private:
    std::vector<std::unique_ptr<TComandaCFU>> FList;
};
