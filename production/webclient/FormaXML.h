// The panel layout of a configuration, as the text of ConfigClient.Forma gives it: a tree in which every panel is either a leaf
// that holds one frame, or split into a side panel and the centre that fills the rest.
#pragma once

#include <QHash>
#include <QJsonObject>
#include <functional>
#include <vector>

class TNVTrsStringsV2;

namespace ClientSrv {

// The stored numbers. Any other one shows nothing.
enum TTipPanou {
    tpNimic,
    tpDocument,
    tpImagine1,
    tpImagine2,
    tpTabel,
    tpTabTermFer,
    tpTabBuffer,
    tpTabFerRamase,
    tpTabContorCitiri,
    tpText,
    tpModifText20,
    tpUrmarire,
    tpFormular,
    tpModifLocatie,
    tpWndCode,
    tpTab3Acc,
    tpRaportOpti
};
QString NumeTipPanou(int tip, const TNVTrsStringsV2& ts);

struct TNVPanelProp {
    QString Region{};          // of a side panel: "west", "east", "north", "south"
    QString Width{}, Height{}; // "50%" or pixels; a side panel uses the one across its side
    int PanelType = tpNimic;
    int ID = 0;
    QHash<QString, QString> Settings{};
    std::vector<TNVPanelProp> Parti{}; // none, or the side panel and the centre

    bool EsteStangaDreapta() const { return Region == u"west"_s || Region == u"east"_s; }
};

// An empty text gives the default layout. Throws EMesajUtilizator for a text that is no layout.
TNVPanelProp IncarcaFormaXML(const QString& xml);
QString ScrieFormaXML(const TNVPanelProp& baza);

// For pages/forma.js. "continut" tells what each leaf shows, and is asked depth first, the side before the centre.
QJsonObject FormaPentruPagina(const TNVPanelProp& baza, const std::function<QJsonValue(const TNVPanelProp&)>& continut);

} // namespace ClientSrv
