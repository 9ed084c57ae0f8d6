// Every change goes into the tree at once; the page is then drawn anew from it.
#include "production/webclient/EditareForma.h"

#include "containers/NVTrsStringsV2.h"
#include "production/webclient/MainModule.h"

namespace ClientSrv {
namespace {

// Same order as NumeRegiuni: the position translates between the stored word and the name shown.
const QStringList Regiuni = {u"west"_s, u"east"_s, u"north"_s, u"south"_s};
// A stored size ends in the percent sign or is a bare number for pixels; "px" is only shown.
const QString Jumatate = u"50%"_s, Procente = u"%"_s, Pixeli = u"px"_s;

// Looks at a panel before its parts and goes down the first part before the second. The result
// points into the tree, so it must not be kept once those parts are cleared.
template <class TPanou, class TConditie>
TPanou* Cauta(TPanou& panou, const TConditie& conditie) {
    if (conditie(panou)) return &panou;
    for (TPanou& parte : panou.Parti)
        if (TPanou* gasit = Cauta(parte, conditie)) return gasit;
    return nullptr;
}

// Only one of the two sizes counts, chosen by the region; a change of region therefore switches to
// the other field.
QString& Marime(TNVPanelProp& lateral) { return lateral.EsteStangaDreapta() ? lateral.Width : lateral.Height; }

} // namespace

// Starts from a fresh object, so a text that is too short or a layout without parts leaves the
// form without a base.
void TFormaInEditare::SetXMLForma(const QString& xml) {
    *this = {};
    if (xml.size() < 20) return;
    TNVPanelProp baza = IncarcaFormaXML(xml);
    if (baza.Parti.empty()) return;
    // The base goes first, so its identifier is settled before those of its parts.
    Numeroteaza(baza);
    NumeroteazaPartile(baza);
    FBaza = std::move(baza);
}

QString TFormaInEditare::GetXMLForma() const { return FBaza ? ScrieFormaXML(*FBaza) : QString(); }

// An identifier stays when it is larger than all before it.
void TFormaInEditare::Numeroteaza(TNVPanelProp& panou) {
    constexpr int CelMaiMare = 1'000'000'000; // leaves room for those that follow
    // With FLastID 3, a panel with 7 keeps it and a following one with 5 becomes 8. Identifiers
    // thus rise in the order of the visit and none repeats.
    FLastID = panou.ID = panou.ID > FLastID && panou.ID < CelMaiMare ? panou.ID : FLastID + 1;
}

// Numbers both parts before going into either. With parts 2 and 3, and 4 and 5 inside the first,
// all stay; going down at once would reach 3 after 5 and change it to 6.
void TFormaInEditare::NumeroteazaPartile(TNVPanelProp& panou) {
    for (TNVPanelProp& parte : panou.Parti) Numeroteaza(parte);
    for (TNVPanelProp& parte : panou.Parti) NumeroteazaPartile(parte);
}

TNVPanelProp* TFormaInEditare::Panou(int id) {
    return FBaza ? Cauta(*FBaza, [id](const TNVPanelProp& p) { return p.ID == id; }) : nullptr;
}

// Gives nothing for the base as well as for an unknown identifier, which callers use to tell a
// part from the base.
TNVPanelProp* TFormaInEditare::Parinte(int id) {
    const auto esteParinte = [id](const TNVPanelProp& p) {
        return !p.Parti.empty() && (p.Parti.front().ID == id || p.Parti.back().ID == id);
    };
    return FBaza ? Cauta(*FBaza, esteParinte) : nullptr;
}

// Only a panel without parts can be split.
void TFormaInEditare::Imparte(int id) {
    // Without a base the given identifier is ignored: a base is made and split in the same call.
    if (!FBaza) id = FBaza.emplace(TNVPanelProp{.ID = ++FLastID}).ID;
    TNVPanelProp* panou = Panou(id);
    if (!panou || !panou->Parti.empty()) return;
    // The first part is the side panel, with a region and a size; the second takes the remaining
    // room.
    panou->Parti = {{.Region = Regiuni.first(), .Width = Jumatate}, {}};
    NumeroteazaPartile(*panou);
}

// A part can't go alone: its sibling and all inside both go too, and the parent is whole again.
// Removing the base empties the form.
void TFormaInEditare::Sterge(int id) {
    if (TNVPanelProp* parinte = Parinte(id))
        parinte->Parti.clear();
    else if (Panou(id))
        FBaza.reset();
}

TfrmEditareForma::TfrmEditareForma(TUniMainModule& sesiune, const QString& xml,
                                   std::function<void(const QString&)> laOK)
    : TWebPage(sesiune, u"editareForma"_s), FSesiune(sesiune) {
    // 0 stands for no selection.
    const auto alegeBaza = [this] { FAles = FForma.Baza() ? FForma.Baza()->ID : 0; };
    FForma.SetXMLForma(xml);
    alegeBaza();
    Set(u"unitati"_s, QJsonArray{Procente, Pixeli});
    Set(u"regiuni"_s, QJsonArray::fromStringList(NumeRegiuni()));
    Set(u"tipuri"_s, QJsonArray::fromStringList(NumeTipuri()));

    // Taken without a check, since every use looks the identifier up and copes with finding
    // nothing.
    On(u"alege"_s, [this](const QJsonObject& args) { FAles = args[u"index"_s].toInt(); });
    On(u"btnVertical"_s, [=, this] {
        // Asked before the split, which creates the base. On an empty form the new base becomes
        // the selection; otherwise the split panel stays selected.
        const bool gol = !FForma.Baza();
        FForma.Imparte(FAles);
        if (gol) alegeBaza();
    });
    // The selected panel may be gone after this, so the selection returns to the base.
    On(u"btnSterge"_s, [=, this] {
        FForma.Sterge(FAles);
        alegeBaza();
    });
    On(u"edtMarime"_s, [this] { SchimbaMarimea(); });
    On(u"cbxUnitate"_s, [this] { SchimbaMarimea(); });
    On(u"cbxRegion"_s, [this] { SchimbaRegiunea(); });
    On(u"cbxPanelType"_s, [this] {
        const int tip = int(NumeTipuri().indexOf(Text(u"cbxPanelType"_s)));
        // A parent found means that the panel exists, so the pointer needs no check of its own;
        // the base gets no type. The position in the list is used as the type's number, so
        // NumeTipuri must keep that order.
        if (FForma.Parinte(FAles) && tip >= 0) FForma.Panou(FAles)->PanelType = tip;
    });
    On(u"ok"_s, [this, laOK = std::move(laOK)] {
        // Receives an empty text when the form has no base. Cancelling closes the page without
        // this call.
        laOK(FForma.GetXMLForma());
        Close();
    });
    On(u"anuleaza"_s, [this] { Close(); });
}

QStringList TfrmEditareForma::NumeRegiuni() const {
    const TNVTrsStringsV2& ts = FSesiune.TS();
    return {ts.rsStanga, ts.rsDreapta, ts.rsSus, ts.rsJos};
}

QStringList TfrmEditareForma::NumeTipuri() const {
    QStringList nume;
    for (int tip = tpNimic; tip <= tpRaportOpti; ++tip) nume << NumeTipPanou(tip, FSesiune.TS());
    return nume;
}

// Gives nothing for the centre panel and the base: size and region are edited on the side panel
// alone.
TNVPanelProp* TfrmEditareForma::LateralAles() {
    TNVPanelProp* parinte = FForma.Parinte(FAles);
    return parinte && parinte->Parti.front().ID == FAles ? &parinte->Parti.front() : nullptr;
}

void TfrmEditareForma::SchimbaMarimea() {
    // "30" with percent is stored as "30%", with pixels as "30".
    if (TNVPanelProp* lateral = LateralAles())
        Marime(*lateral) = Text(u"edtMarime"_s) + (Text(u"cbxUnitate"_s) == Procente ? Procente : QString());
}

void TfrmEditareForma::SchimbaRegiunea() {
    TNVPanelProp* lateral = LateralAles();
    if (!lateral) return;
    // An unknown name has position -1, for which value() returns the region already set.
    lateral->Region = Regiuni.value(NumeRegiuni().indexOf(Text(u"cbxRegion"_s)), lateral->Region);
    // Must follow the new region. Going from west to north turns from Width to Height, which may
    // still be empty and then starts at half.
    if (Marime(*lateral).isEmpty()) Marime(*lateral) = Jumatate;
}

void TfrmEditareForma::ArataProprietatile() {
    const TNVPanelProp* ales = FForma.Panou(FAles);
    TNVPanelProp* lateral = LateralAles();
    // The test of the parent comes first: it guarantees that the selected panel was found before
    // its parts are read.
    const bool cuTip = FForma.Parinte(FAles) && ales->Parti.empty();
    Set(u"cuTip"_s, cuTip);
    Set(u"cbxPanelType"_s, cuTip ? NumeTipPanou(ales->PanelType, FSesiune.TS()) : QString());
    Set(u"esteLateral"_s, lateral != nullptr);
    if (!lateral) return;
    const QString marime = Marime(*lateral);
    Set(u"cuLatime"_s, lateral->EsteStangaDreapta());
    Set(u"cuInaltime"_s, !lateral->EsteStangaDreapta());
    // "30%" is shown as 30 and percent, "200" as 200 and pixels, an empty size as percent.
    Set(u"edtMarime"_s, marime.endsWith(Procente) ? marime.chopped(1) : marime);
    Set(u"cbxUnitate"_s, marime.endsWith(Procente) || marime.isEmpty() ? Procente : Pixeli);
    Set(u"cbxRegion"_s, NumeRegiuni().value(Regiuni.indexOf(lateral->Region), NumeRegiuni().first()));
}

// "semn" tells how the panel's parent is split.
void TfrmEditareForma::AdaugaInArbore(const TNVPanelProp& panou, const QString& nume, int nivel, const QString& semn,
                                      QJsonArray& arbore) const {
    // A panel is added before its parts, so the flat list with its levels reads as a tree.
    arbore.append(QJsonObject{
        {u"id"_s, panou.ID}, {u"text"_s, semn + nume}, {u"nivel"_s, nivel}, {u"ales"_s, panou.ID == FAles}});
    if (panou.Parti.empty()) return;
    // The side panel's region decides the direction of the split for both parts.
    const QString alPartilor = panou.Parti.front().EsteStangaDreapta() ? u"↔ "_s : u"↕ "_s;
    AdaugaInArbore(panou.Parti.front(), u"SidePanel"_s, nivel + 1, alPartilor, arbore);
    AdaugaInArbore(panou.Parti.back(), u"CenterPanel"_s, nivel + 1, alPartilor, arbore);
}

void TfrmEditareForma::Render() {
    ArataProprietatile();
    QJsonArray arbore;
    if (FForma.Baza()) AdaugaInArbore(*FForma.Baza(), u"Base"_s, 0, {}, arbore);
    Set(u"arbore"_s, arbore);

    // An empty tree stands for the default layout.
    const TNVPanelProp* ales = FForma.Panou(FAles);
    // The layout is read back from the XML that would be saved, so the preview shows what that
    // text yields.
    Set(u"forma"_s,
        FormaPentruPagina(IncarcaFormaXML(FForma.GetXMLForma()), [&](const TNVPanelProp& panou) -> QJsonValue {
            // Marks the selected panel and all inside it, so a selected split panel shows as its
            // whole area. The comparison relies on the identifiers surviving the way through the
            // XML.
            const bool inCelAles = ales && Cauta(*ales, [&](const TNVPanelProp& p) { return p.ID == panou.ID; });
            return QJsonObject{{u"text"_s, NumeTipPanou(panou.PanelType, FSesiune.TS())}, {u"ales"_s, inCelAles}};
        }));
}

} // namespace ClientSrv
