// Reads a template's XML into a report. Templates come from outside: what is unknown or damaged within well-formed XML
// is skipped with a warning.
#pragma once

#include "platform/report/frxPropData.h"

#include <QHash>
#include <QXmlStreamReader>

class TfrxComponent;
class TfrxReport;

class TfrxReader {
public:
    TfrxReader(TfrxReport& report, const QByteArray& xml) : FReport(report), FXml(xml) {}
    void Read(); // into an empty report; raises Exception for what is no template

private:
    void ReadObject(TfrxComponent& object, int depth);
    void ReadPlace(TfrxComponent& object, const QXmlStreamAttributes& attributes);
    void ReadChild(TfrxComponent& parent, int depth);
    void Count(const TfrxComponent& object);
    void SkipDataPage();
    void SetAttributes(TfrxComponent& object, const QXmlStreamAttributes& attributes);
    void SetAttribute(TfrxComponent& object, const QString& name, const QString& text);
    void SetPropData(TfrxComponent& object, const QString& prefix, const QString& hex);
    void AddItem(TfrxComponent& owner, QStringView list, const QXmlStreamAttributes& item);
    void ApplyStyle(TfrxComponent& object, const QXmlStreamAttributes& own);
    void InheritFonts(TfrxComponent& parent);

    TfrxReport& FReport;
    QXmlStreamReader FXml;
    int FObjects = 0, FBands = 0;
    QHash<QString, QXmlStreamAttributes> FStyles;                         // by folded name
    std::vector<std::pair<TfrxComponent*, QXmlStreamAttributes>> FStyled; // styles may stand behind their users
};
