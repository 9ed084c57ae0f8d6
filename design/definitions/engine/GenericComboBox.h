// A selector with its list, as the function library fills it: a desktop control, a page's list or a test double.
#pragma once

#include <QString>

class IGenericComboBox {
public:
    virtual ~IGenericComboBox() = default;

    virtual void Clear() = 0;
    virtual void Add(const QString& text) = 0;
    virtual int Count() const = 0;
    virtual int IndexOf(const QString& text) const = 0; // -1 when absent
    virtual QString Item(int index) const = 0;

    virtual int ItemIndex() const = 0; // -1: nothing selected
    virtual void SetItemIndex(int index) = 0;
    virtual QString Text() const = 0;
    virtual void SetEnabled(bool enabled) = 0;
};
