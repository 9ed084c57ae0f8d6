// <Base ID="1"><SidePanel Region="west" Width="50%" PanelType="1" ID="2"/><CenterPanel Region="center" PanelType="4" ID="3"/></Base>
#include "production/webclient/FormaXML.h"

#include "KSComponents/text/Conversii.h"
#include "KSComponents/xml/NVXMLDocument.h"
#include "containers/NVTrsStringsV2.h"
#include "platform/base/Exception.h"

namespace ClientSrv {
namespace {

// Turns a layout's XML text into a tree of panels and back, and the tree into the nested JSON that
// the page draws. All directions walk the tree recursively and rest on one rule: a panel's parts
// are either absent or exactly two, the side panel first and the centre last. Nothing is kept
// between calls, so the caller holds the tree.
const QString Lateral = u"SidePanel"_s, Centru = u"CenterPanel"_s;

const QString FormaImplicita = uR"(<?xml version="1.0" standalone="yes"?>
<Base ID="1">
  <SidePanel Region="west" Width="50%" ID="2">
    <SidePanel Region="north" Height="50%" ID="4" PanelType="1"/>
    <CenterPanel PanelType="4" Region="center" ID="5"/>
  </SidePanel>
  <CenterPanel Region="center" ID="3">
    <SidePanel Region="north" Height="50%" ID="6" PanelType="2"/>
    <CenterPanel PanelType="6" Region="center" ID="7"/>
  </CenterPanel>
</Base>)"_s;

// An element without a side panel is a leaf and keeps its parts empty. With one, the centre is
// required too, so a half-split panel never enters the tree.
void CitestePanouXML(const TNVXMLNode& element, TNVPanelProp& panou) {
    if (!element.FindNode(Lateral)) return;
    // Going by name and not by position puts the side first even when the text has the centre
    // first.
    for (const QString& nume : {Lateral, Centru}) {
        const TNVXMLNode* nod = element.FindNode(nume);
        if (!nod) throw EMesajUtilizator(u"Forma: %1 nu are %2."_s.arg(element.Name(), nume));
        TNVPanelProp parte{.PanelType = TextInInt(nod->GetAttribute(u"PanelType"_s)),
                           .ID = TextInInt(nod->GetAttribute(u"ID"_s))};
        if (nume == Lateral) {
            const QString regiune = nod->GetAttribute(u"Region"_s);
            parte.Region = regiune == u"est"_s ? u"east"_s : regiune; // as older editors wrote it
            parte.Width = nod->GetAttribute(u"Width"_s);
            parte.Height = nod->GetAttribute(u"Height"_s);
        }
        // Numbering starts at 1 and ends at the first gap: with Settings1 and Settings3 alone, the
        // second is not read. A repeated name keeps the later value.
        for (int i = 1; const TNVXMLNode* setare = nod->FindNode(u"Settings%1"_s.arg(i)); ++i)
            parte.Settings[setare->GetAttribute(u"Name"_s)] = setare->GetAttribute(u"Value"_s);
        CitestePanouXML(*nod, parte);
        panou.Parti.push_back(std::move(parte));
    }
}

void ScrieParti(const TNVPanelProp& panou, TNVXMLNode& element) {
    for (const TNVPanelProp& parte : panou.Parti) {
        // The address tells the two parts apart, so the loop must go over references; a copy would
        // never equal the first entry.
        const bool lateral = &parte == &panou.Parti.front();
        TNVXMLNode& nod = *element.AddChild(lateral ? Lateral : Centru);
        nod.SetAttribute(u"Region"_s, lateral ? parte.Region : u"center"_s);
        // A west or east panel writes its width alone and any other side its height alone, so a
        // size left over from another region is dropped.
        if (lateral && parte.EsteStangaDreapta()) nod.SetAttribute(u"Width"_s, parte.Width);
        if (lateral && !parte.EsteStangaDreapta()) nod.SetAttribute(u"Height"_s, parte.Height);
        // Only a leaf shows a frame, so a split panel's type is not written.
        if (parte.Parti.empty()) nod.SetAttribute(u"PanelType"_s, QString::number(parte.PanelType));
        nod.SetAttribute(u"ID"_s, QString::number(parte.ID));
        ScrieParti(parte, nod);
    }
}

} // namespace

QString NumeTipPanou(int tip, const TNVTrsStringsV2& ts) {
    const QStringList nume = {
        u"---"_s,       ts.rsDocument,          ts.rsImagine1,        ts.rsImagine2,  ts.rsTabel,       ts.rsTabTermFer,
        ts.rsTabBuffer, ts.rsTabFerestreRamase, ts.rsTabContorCitiri, ts.rsText,      ts.rsModifText20, ts.rsUrmarire,
        ts.rsFormular,  ts.rsModifLocatie,      ts.rsCodFereastra,    ts.rsTabel3Acc, ts.rsRaportOpti};
    return nume.value(tip, u"???"_s);
}

TNVPanelProp IncarcaFormaXML(const QString& xml) {
    TNVXMLDocument document;
    if (!document.LoadFromString(xml.isEmpty() ? FormaImplicita : xml) || !document.GetRoot())
        throw EMesajUtilizator(u"Forma: "_s + document.ErrorText());
    // A failed number conversion at any depth becomes the same kind of user message as broken XML.
    try {
        TNVPanelProp baza{.ID = TextInInt(document.GetRoot()->GetAttribute(u"ID"_s))};
        CitestePanouXML(*document.GetRoot(), baza);
        return baza;
    } catch (const EConvertError& e) {
        throw EMesajUtilizator(u"Forma: "_s + e.Message());
    }
}

QString ScrieFormaXML(const TNVPanelProp& baza) {
    TNVXMLDocument document;
    TNVXMLNode& radacina = *document.AddChild(u"Base"_s);
    radacina.SetAttribute(u"ID"_s, QString::number(baza.ID));
    ScrieParti(baza, radacina);
    return document.SaveToString(true);
}

// A leaf gives an object with its content alone. For the default layout the outer object has
// region "west", size "50%" and two inner objects, and the leaves are asked in the order 4, 5, 6,
// 7.
QJsonObject FormaPentruPagina(const TNVPanelProp& baza,
                              const std::function<QJsonValue(const TNVPanelProp&)>& continut) {
    if (baza.Parti.empty()) return {{u"continut"_s, continut(baza)}};
    const TNVPanelProp& lateral = baza.Parti.front();
    QJsonObject forma{{u"regiune"_s, lateral.Region},
                      {u"marime"_s, lateral.EsteStangaDreapta() ? lateral.Width : lateral.Height}};
    forma[u"lateral"_s] = FormaPentruPagina(lateral, continut);
    forma[u"centru"_s] = FormaPentruPagina(baza.Parti.back(), continut);
    return forma;
}

} // namespace ClientSrv
