// The registry of the classes that templates name, and the texts of attributes.
#include "platform/report/frxClass.h"

#include "platform/base/Formate.h"
#include "platform/base/TextRules.h"
#include "platform/report/frxReport.h"
#include "platform/report/objects/frxBand.h"
#include "platform/report/objects/frxBarCodeView.h"
#include "platform/report/objects/frxCheckBoxView.h"
#include "platform/report/objects/frxCrossView.h"
#include "platform/report/objects/frxDialogPage.h"
#include "platform/report/objects/frxGradientView.h"
#include "platform/report/objects/frxImageControl.h"
#include "platform/report/objects/frxLineView.h"
#include "platform/report/objects/frxMemoView.h"
#include "platform/report/objects/frxPictureView.h"
#include "platform/report/objects/frxReportPage.h"
#include "platform/report/objects/frxRichView.h"
#include "platform/report/objects/frxShapeView.h"
#include "platform/report/objects/frxSubreport.h"
#include "platform/report/objects/frxUnprintedView.h"

namespace {
// Keeps one list of class rows, by which templates and scripts find a class and its properties by
// name, and writes property values as attribute text. The list holds pointers to rows that live
// elsewhere, built on first use with the engine's own classes and extended by frxRegister. A
// property is looked up in the class's own row and then along the Ancestor chain.
class TSysMemoView : public TfrxMemoView { // a memo by another name
    FRX_CLASS
};

const TfrxClass& TSysMemoView::StaticClass() {
    static const TfrxClass row = frxClass<TSysMemoView, TfrxMemoView>(u"TfrxSysMemoView"_s, {});
    return row;
}

template <class... T>
std::vector<const TfrxClass*> RowsOf() {
    return {&T::StaticClass()...};
}

std::vector<const TfrxClass*>& Registry() {
    // Built at the first call, so a start routine that registers a class finds the list ready,
    // whatever order the start routines run in.
    static std::vector<const TfrxClass*> rows = [] {
        auto own = RowsOf<TfrxComponent, TfrxReport, TfrxFramed, TfrxPage, TfrxReportPage, TfrxDialogPage, TfrxBand,
                          TfrxView, TfrxStretcheable, TfrxMemoView, TSysMemoView, TfrxPictureView, TfrxLineView,
                          TfrxShapeView, TfrxGradientView, TfrxCheckBoxView, TfrxBarCodeView, TfrxRichView,
                          TfrxCrossView, TfrxDBCrossView, TfrxSubreport, TfrxDialogControl, TfrxImageControl>();
        own.push_back(&TfrxBarCodeView::Class2D());
        // Rows are taken by address, so these containers must not move their elements afterwards.
        for (const auto* kinds : {&TfrxBand::Kinds(), &TfrxDialogControl::Kinds(), &TfrxUnprintedView::Kinds()})
            for (const TfrxClass& row : *kinds) own.push_back(&row);
        return own;
    }();
    return rows;
}

QString Escaped(const QString& text) {
    QString escaped;
    // The markup is escaped first; otherwise the ampersands of the references added below would be
    // escaped again.
    for (QChar c : text.toHtmlEscaped()) {
        // Written as references such as &#10; because an XML reader turns a raw line break or tab
        // in an attribute into a blank.
        if (c == u'\r' || c == u'\n' || c == u'\t')
            escaped += u"&#%1;"_s.arg(int(c.unicode()));
        else
            escaped += c < u' ' || c.unicode() >= 0xFFFE ? QChar(u' ') : c; // XML has no way to hold these
    }
    return escaped;
}
} // namespace

const TfrxProp* TfrxClass::FindProp(QStringView name) const {
    // The nearest class wins: a property declared again in a derived class hides its ancestor's.
    for (const TfrxClass* row = this; row; row = row->Ancestor)
        for (const TfrxProp& prop : row->Props)
            if (prop.Name.size() == name.size() && SameName(prop.Name, name)) return &prop;
    return nullptr;
}

bool TfrxClass::Descends(const TfrxClass& ancestor) const {
    // Rows are compared by address, so each class must always give the same row.
    return this == &ancestor || (Ancestor && Ancestor->Descends(ancestor));
}

void frxRegister(const TfrxClass& row) {
    // Only the same row counts as a repeat; another row with an equal name is added too.
    if (std::ranges::count(Registry(), &row) == 0) Registry().push_back(&row);
}

void frxUnregister(const TfrxClass& row) { std::erase(Registry(), &row); }

const std::vector<const TfrxClass*>& frxClasses() { return Registry(); }

const TfrxClass* frxFindClass(QStringView name) {
    // The first match wins, so an engine class comes before a registered one of the same name.
    for (const TfrxClass* row : Registry())
        if (SameName(row->Name, name)) return row;
    return nullptr;
}

QString frxAttr(const QString& name, const QVariant& value) {
    QString text;
    switch (value.typeId()) {
    case QMetaType::Bool: text = value.toBool() ? u"-1"_s : u"0"_s; break;
    case QMetaType::Double:
    case QMetaType::Float: text = FloatInTextExact(value.toDouble()); break;
    default: text = Escaped(value.toString());
    }
    // Both texts go in with one call, so a value that contains "%2" is not filled in again.
    return u" %1=\"%2\""_s.arg(name, text);
}

TfrxProp frxAlias(TfrxProp prop) {
    prop.Alias = true;
    return prop;
}

TfrxProps operator+(TfrxProps a, const TfrxProps& b) {
    a.insert(a.end(), b.begin(), b.end());
    return a;
}
