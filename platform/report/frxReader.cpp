// From a template's elements and attributes to components and properties.
#include "platform/report/frxReader.h"

#include "platform/base/Exception.h"
#include "platform/base/TextRules.h"
#include "platform/report/frxReport.h"
#include "platform/report/objects/frxBand.h"
#include "platform/report/objects/frxMemoView.h"
#include "platform/report/objects/frxPage.h"
#include "platform/report/objects/frxUnprintedView.h"

namespace {
constexpr int MostDepth = 30, MostObjects = 20'000, MostBands = 1000; // the layout compares them in pairs

// Attributes that designers write and that mean nothing here. A name with a point at its end stands for all below it.
bool IsWithoutEffect(const QString& name) {
    static const QStringList names =
        u"Version DotMatrixReport IniFile PreviewOptions. PrintOptions. ReportOptions. EngineOptions. HGuides.Text "
        "VGuides.Text LargeDesignHeight MirrorMode MirrorMargins Duplex Bin BinOtherPages OutlineText FillType "
        "FillGap. "
        "ToNRows ToNRowsMode DrillDown AllowVectorExport ShowHint Hint Restrictions IndexTag GroupIndex Font.Charset "
        "Highlight.Font.Charset Highlight.FillType Cursor OnPreviewClick Wysiwyg UseDefaultCharset RTLReading "
        "FirstParaBreak LastParaBreak HightQuality RowLevels ColumnLevels CellLevels"_s.split(u' ');
    return std::ranges::any_of(names, [&](const QString& known) {
        return known.endsWith(u'.') ? name.startsWith(known, Qt::CaseInsensitive) : SameName(known, name);
    });
}

bool MayLieOn(const TfrxComponent& child, const TfrxComponent& parent) {
    const bool onReport = dynamic_cast<const TfrxReport*>(&parent);
    if (dynamic_cast<const TfrxPage*>(&child)) return onReport;
    if (dynamic_cast<const TfrxBand*>(&child)) return dynamic_cast<const TfrxPage*>(&parent);
    return !onReport && !dynamic_cast<const TfrxView*>(&parent);
}

QXmlStreamAttributes AttributesOfItem(const QString& text) {
    QXmlStreamReader item(u"<item %1/>"_s.arg(text));
    return item.readNextStartElement() ? item.attributes() : QXmlStreamAttributes();
}
} // namespace

void TfrxReader::Read() {
    if (FXml.readNextStartElement()) {
        if (FXml.name() != u"TfrxReport") throw Exception(u"Invalid report template: the root is not TfrxReport"_s);
        ReadObject(FReport, 0);
    }
    if (FXml.hasError())
        throw Exception(u"Invalid report template, line %1: %2"_s.arg(FXml.lineNumber()).arg(FXml.errorString()));
    for (const auto& [object, attributes] : FStyled) ApplyStyle(*object, attributes);
    InheritFonts(FReport);
}

void TfrxReader::ReadObject(TfrxComponent& object, int depth) {
    Count(object);
    const QXmlStreamAttributes attributes = FXml.attributes();
    if (dynamic_cast<TfrxUnprintedView*>(&object)) return ReadPlace(object, attributes);
    SetAttributes(object, attributes);
    if (attributes.hasAttribute(u"Style"_s) && !object.Class().FindProp(u"Style"))
        FStyled.emplace_back(&object, attributes);
    while (FXml.readNextStartElement()) ReadChild(object, depth + 1);
}

// Of an object that is not printed only the name and the place count. The size of a table object is that of its columns
// and rows.
void TfrxReader::ReadPlace(TfrxComponent& object, const QXmlStreamAttributes& attributes) {
    double width = 0, height = 0;
    for (; FXml.readNextStartElement(); FXml.skipCurrentElement()) {
        TfrxView part;
        for (const QXmlStreamAttribute& a : FXml.attributes())
            part.SetAttribute(a.qualifiedName(), a.value().toString());
        if (FXml.name() == u"TfrxTableColumn") width += part.Width;
        if (FXml.name() == u"TfrxTableRow") height += part.Height;
    }
    object.Width = width, object.Height = height;
    for (const QXmlStreamAttribute& a : attributes) object.SetAttribute(a.qualifiedName(), a.value().toString());
}

void TfrxReader::ReadChild(TfrxComponent& parent, int depth) {
    const QString element = FXml.name().toString();
    if (element == u"Datasets" || element == u"Variables" || element == u"Style" || element == u"Formats") {
        for (; FXml.readNextStartElement(); FXml.skipCurrentElement()) AddItem(parent, element, FXml.attributes());
        return;
    }
    if (element == u"TfrxDataPage") return SkipDataPage();

    const TfrxClass* row = frxFindClass(element);
    std::unique_ptr<TfrxComponent> child = row && row->Make && depth <= MostDepth ? row->Make() : nullptr;
    if (child && MayLieOn(*child, parent)) return ReadObject(parent.Add(std::move(child)), depth);
    FReport.AddWarning((row ? u"Misplaced element %1 skipped"_s : u"Unknown element %1 skipped"_s).arg(element));
    FXml.skipCurrentElement();
}

void TfrxReader::Count(const TfrxComponent& object) {
    if (++FObjects > MostObjects || (dynamic_cast<const TfrxBand*>(&object) && ++FBands > MostBands))
        throw Exception(u"Invalid report template: too many objects"_s);
}

void TfrxReader::SkipDataPage() {
    for (; FXml.readNextStartElement(); FXml.skipCurrentElement())
        FReport.AddWarning(u"The components of the data page are skipped"_s);
}

void TfrxReader::SetAttributes(TfrxComponent& object, const QXmlStreamAttributes& attributes) {
    for (const QXmlStreamAttribute& a : attributes)
        SetAttribute(object, a.qualifiedName().toString(), a.value().toString());
}

void TfrxReader::SetAttribute(TfrxComponent& object, const QString& name, const QString& text) {
    if (name == u"PropData" || name.endsWith(u".PropData")) return SetPropData(object, name.chopped(8), text);
    // Bit 0 is the preview; which of export and print is bit 1 is not known, so the object stays visible everywhere.
    if (name == u"Visibility") {
        if (text != u"7") FReport.AddWarning(u"%1: Visibility %2 is taken for all outputs"_s.arg(object.Name, text));
        return;
    }
    if (object.SetAttribute(name, text) || name == u"Style" || IsWithoutEffect(name)) return;
    FReport.AddWarning(u"Unknown attribute %1 skipped"_s.arg(name));
}

void TfrxReader::SetPropData(TfrxComponent& object, const QString& prefix, const QString& hex) {
    const TfrxPropData data = frxReadPropData(QByteArray::fromHex(hex.toLatin1()));
    if (data.Damaged) FReport.AddWarning(u"%1: damaged %2PropData dropped"_s.arg(object.Name, prefix));
    for (const TfrxPropData::TEntry& entry : data.Entries) {
        for (const QString& item : entry.Items) AddItem(object, entry.Name, AttributesOfItem(item));
        const TfrxProp* prop = object.Class().FindProp(QString(prefix + entry.Name));
        if (!prop || !entry.Value.isValid()) continue;
        try {
            if (prop->Kind == frxBytes)
                prop->Set(object, entry.Value);
            else
                object.SetAttribute(prop->Name, entry.Value.toString());
        } catch (const EfrxStopped&) {
            throw;
        } catch (const Exception& e) {
            FReport.AddWarning(u"%1: %2"_s.arg(object.Name, e.Message()));
        }
    }
}

// The items of "Datasets" only list what bands and objects name themselves.
void TfrxReader::AddItem(TfrxComponent& owner, QStringView list, const QXmlStreamAttributes& item) {
    const auto text = [&](const QString& name) { return item.value(name).toString(); };
    const QString name = text(u"Name"_s);
    if (list == u"Variables" && !name.isEmpty() && !name.startsWith(u' ')) {
        FReport.Variables.push_back({name, text(u"Value"_s)});
    } else if (list == u"Style") {
        FStyles.insert(FoldName(name), item);
    } else if (auto* memo = dynamic_cast<TfrxMemoView*>(&owner); memo && list == u"Formats") {
        TfrxMemoView holder;
        for (const QXmlStreamAttribute& a : item)
            holder.SetAttribute(u"DisplayFormat.%1"_s.arg(a.name()), a.value().toString());
        memo->Formats << holder.DisplayFormat;
    }
}

// The style gives what the object does not say itself.
void TfrxReader::ApplyStyle(TfrxComponent& object, const QXmlStreamAttributes& own) {
    for (const QXmlStreamAttribute& a : FStyles.value(FoldName(own.value(u"Style"_s)))) {
        const QString name = a.qualifiedName().toString();
        const bool ofFont = name.startsWith(u"Font.");
        if (!ofFont && name != u"Color" && !name.startsWith(u"Fill.") && !name.startsWith(u"Frame.")) continue;
        if (ofFont) object.ParentFont = false;
        object.SetAttribute(name, a.value().toString());
    }
    for (const QXmlStreamAttribute& a : own) SetAttribute(object, a.qualifiedName().toString(), a.value().toString());
}

// A page has no parent whose font it could take.
void TfrxReader::InheritFonts(TfrxComponent& parent) {
    for (const auto& child : parent.Objects()) {
        if (child->ParentFont && &parent != &FReport) child->Font = parent.Font;
        InheritFonts(*child);
    }
}
