// The editor of a configuration's panel layout: its panels as a tree, the chosen one's properties, and a preview.
#pragma once

#include "platform/web/WebPage.h"
#include "production/webclient/FormaXML.h"

#include <optional>

namespace ClientSrv {

class TUniMainModule;

// The layout that is being edited. Panels are named by their identifiers, which are unique here.
class TFormaInEditare {
public:
    void SetXMLForma(const QString& xml); // a text of fewer than 20 characters is no layout
    QString GetXMLForma() const;          // empty for an empty tree

    const std::optional<TNVPanelProp>& Baza() const { return FBaza; }
    TNVPanelProp* Panou(int id);   // null when there is none
    TNVPanelProp* Parinte(int id); // null also for the base
    void Imparte(int id);          // a leaf, into a left half and the rest; in an empty tree a new base
    void Sterge(int id);           // with its sibling; the base takes the whole tree with it

private:
    void Numeroteaza(TNVPanelProp& panou);
    void NumeroteazaPartile(TNVPanelProp& panou);

    std::optional<TNVPanelProp> FBaza;
    int FLastID = 0;
};

class TfrmEditareForma : public TWebPage {
public:
    // "laOK" gets the new text; when it throws, the page stays.
    TfrmEditareForma(TUniMainModule& sesiune, const QString& xml, std::function<void(const QString&)> laOK);

private:
    void Render() override;
    void ArataProprietatile();
    void AdaugaInArbore(const TNVPanelProp& panou, const QString& nume, int nivel, const QString& semn,
                        QJsonArray& arbore) const;
    TNVPanelProp* LateralAles(); // the chosen panel when it is a side panel
    void SchimbaMarimea();
    void SchimbaRegiunea();
    QStringList NumeRegiuni() const;
    QStringList NumeTipuri() const;

    TUniMainModule& FSesiune;
    TFormaInEditare FForma;
    int FAles = 0;
};

} // namespace ClientSrv
