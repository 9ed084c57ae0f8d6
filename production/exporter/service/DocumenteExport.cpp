// Describes an order to the production cockpit: a line for each position, a cover frame for each window, a casement for
// each sash, and a component for each piece that is delivered loose.
#include "production/exporter/service/DocumenteExport.h"

#include "design/engine/library/FunctiiNV.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/accessories/ProfileSupPeLaturi.h"
#include "design/model/opening/Ochi.h"
#include "design/model/panel/Panou.h"
#include "design/model/ring/Rama.h"
#include "design/orders/ComandaCFU.h"
#include "platform/base/Check.h"
#include "platform/base/Formate.h"

namespace {

// An element to write, name first. Text may be left out, so {u"note"_s} in a list stands for an
// element that is present but empty.
struct TElement {
    QString Nume, Text{};
};

// Elements are written in the order of the list, so that order is the one in the document. An
// empty text still gives its element.
void AdaugaTexte(TNVXMLNode& parinte, std::initializer_list<TElement> elemente) {
    for (const auto& [nume, text] : elemente) parinte.AddChild(nume)->SetText(text);
}

// Adds an element that begins with those children.
TNVXMLNode& Adauga(TNVXMLNode& parinte, const QString& nume, std::initializer_list<TElement> copii = {}) {
    // The reference is to the node in the tree, and callers go on filling it after they have added
    // siblings to it. A node must therefore stay where it is while its parent grows.
    TNVXMLNode& nod = *parinte.AddChild(nume);
    AdaugaTexte(nod, copii);
    return nod;
}

// Cover frames, glass and lines are given in whole millimetres, while the size of a casement keeps
// one decimal through CuOZecimala.
QString Intreg(double mm) { return FormatFloat(u"0"_s, mm); }
QString CuOZecimala(double mm) { return FormatFloat(u"0.#"_s, mm); }

// Keeps accessory ids apart from those of profiles, which have no prefix: code 500 gives "acc.500"
// for the one and "500" for the other.
const QString PrefixAccesoriu = u"acc."_s;
// Pieces are numbered upwards from the element's code, so code 500 with three pieces gives 500,
// 501 and 502. The code is widened to 64 bits before the addition, so a large one cannot overflow
// int.
QString IDBucata(const QString& prefix, int primulCod, int bucata) {
    return prefix + QString::number(qint64(primulCod) + bucata);
}

// ---- Components ----

void AdaugaComponente(TNVXMLNode& components, const QString& prefix, int primulCod, int bucati, const QString& nume) {
    // Each piece is a component of its own, as the element has no field for a quantity. A count of
    // zero adds nothing.
    for (int bucata = 0; bucata < bucati; ++bucata)
        Adauga(components, u"component"_s,
               {{u"componentId"_s, IDBucata(prefix, primulCod, bucata)},
                {u"title"_s, nume},
                {u"note"_s},
                {u"textShort"_s, nume},
                {u"textLong"_s},
                {u"subComponents"_s}});
}

// Profiles delivered on the window are left out, and so are entries that are not profiles. The
// caller gives the piece count for the whole position, and it applies to each profile in the list.
void AdaugaProfileSuplimentare(TNVXMLNode& components, const TProfileSupPeLaturi& profile, int bucati) {
    for (const TProfilSupLatura* adaus : profile.ProfileSupLaturi())
        if (adaus->EsteProfil() && !adaus->LivrarePeFer())
            AdaugaComponente(components, {}, adaus->FProfil.CodUnicElement, bucati, adaus->FProfil.Denumire);
}

// Adds the loose accessories of the list. A panel's list is shared out: each member gets its own, and null the rest.
void AdaugaAccesorii(TNVXMLNode& components, const TAccesorii& lista, bool alPanoului, const TFereastraUsa* membru) {
    // Goes by index because FereastraDeCareApartine takes the index of the accessory, not the
    // accessory.
    for (int index = 0; index < lista.Count(); ++index) {
        const TAccesoriu& accesoriu = lista.FAccesorii[index];
        // With alPanoului false the owner is not asked for and membru has no effect. With it true,
        // a null membru picks the accessories for which no window is returned as owner.
        if (accesoriu.LivrarePeFer || (alPanoului && lista.FereastraDeCareApartine(index) != membru)) continue;
        AdaugaComponente(components, PrefixAccesoriu, accesoriu.CodUnicElement, accesoriu.NrBucIntegerDinCantitate(),
                         accesoriu.Denumire);
    }
}

// Adds what belongs to the panel as a whole. It must run once per panel, since a call for each
// member would repeat the same components with the same ids.
void AdaugaComponentelePanoului(TNVXMLNode& components, TPanou& panou) {
    AdaugaProfileSuplimentare(components, *panou.FPrSup, panou.NrBucatiTotal());
    for (const auto& legatura : panou.FProfileLegatura)
        if (!legatura->LivrarePeFer())
            AdaugaComponente(components, {}, legatura->Profil().CodUnicElement, panou.NrBucatiTotal(),
                             legatura->Profil().Denumire);
    AdaugaAccesorii(components, *panou.FAccesorii, true, nullptr);
}

// ---- Windows ----

void AdaugaNodCasement(TNVXMLNode& casements, TRama& rama, const TFunctiiNV& functii) {
    // The top profile stands for the whole sash: its series and colour become typeText and
    // designText. The opening of the parent gives the opening text, so both pointers are needed
    // below.
    const TProfil* sus = rama.PProfilSus();
    NV_CHECK(sus && rama.FParinteOchi);
    TNVXMLNode& casement =
        Adauga(casements, u"casement"_s,
               {{u"casementId"_s, QString::number(rama.NrRamaInListaRame())},
                {u"width"_s, CuOZecimala(rama.Width())},
                {u"height"_s, CuOZecimala(rama.Height())},
                {u"typeText"_s, sus->Serie},
                {u"designText"_s, sus->CuloareCompleta()},
                {u"gasketStopLongText"_s, functii.DenumireDeschidere(rama.FParinteOchi->FModDeschidere)},
                {u"files"_s}});
    TNVXMLNode& glasses = Adauga(casement, u"glasses"_s);
    for (TOchi* ochi : rama.ListaOchiuriCuTermopanDimPeste0mm(false))
        Adauga(glasses, u"glass"_s,
               {{u"glassId"_s, QString::number(ochi->NrUmplutura())},
                {u"height"_s, Intreg(ochi->GlassHeight())},
                {u"width"_s, Intreg(ochi->GlassWidth())},
                {u"depth"_s, QString::number(ochi->FGrosimeTermopanDinConsum)},
                {u"longText"_s, ochi->FTermopan.Denumire},
                {u"files"_s}});
    Adauga(casement, u"fittings"_s);
}

// Returns the cover frame's "components".
TNVXMLNode& AdaugaNodCoverFrame(TNVXMLNode& coverFrames, TFereastraUsa& fer, const TFunctiiNV& functii) {
    // A member of a panel is identified by the remainder of its position, a window on its own by
    // 1. AdaugaTag works out elementId in the same way, and the two must stay in step or a tag
    // will point to no cover frame.
    TNVXMLNode& coverFrame =
        Adauga(coverFrames, u"coverFrame"_s,
               {{u"elementId"_s, QString::number(fer.InPanou() ? fer.Pozitie() % FactorMembruPanou : 1)},
                {u"designText"_s, fer.FCuloare.CuloareCompleta()},
                {u"height"_s, Intreg(fer.Height())},
                {u"typeText"_s, fer.FSerieProfile},
                {u"width"_s, Intreg(fer.Width())}});
    TNVXMLNode& casements = Adauga(coverFrame, u"casements"_s);
    // Starts at 1, so the entry at 0 gets no casement. A window with no further entries keeps an
    // empty "casements".
    for (int index = 1; index < int(fer.FRame.size()); ++index)
        AdaugaNodCasement(casements, *fer.GetRame(index), functii);
    Adauga(coverFrame, u"files"_s);

    TNVXMLNode& components = Adauga(coverFrame, u"components"_s);
    AdaugaProfileSuplimentare(components, *fer.FPrSup, fer.NrBucatiTotal());
    // For a member of a panel the list is filtered down to what belongs to this window; a window
    // on its own gets all its loose accessories.
    AdaugaAccesorii(components, *fer.AccesoriiValide(), fer.InPanou(), &fer);
    return components;
}

// ---- Lines ----

struct TLinie {
    // ID becomes orderLineId, the value that documentLineId of a tag has to match. Nume is written
    // twice, as productName and as typeTextLong.
    QString ID, Nume, Descriere;
    int Bucati;
    double Latime, Inaltime, Kg;
};

// Returns the line's "coverFrames".
TNVXMLNode& AdaugaLinie(TNVXMLNode& lines, const TLinie& linie) {
    TNVXMLNode& line = Adauga(lines, u"line"_s,
                              {{u"type"_s, u"PRODUCT"_s},
                               {u"quantity"_s, QString::number(linie.Bucati)},
                               {u"orderLineId"_s, linie.ID},
                               {u"orderLineDescription"_s, linie.Descriere},
                               {u"customerText"_s},
                               {u"productName"_s, linie.Nume},
                               {u"installationLocation"_s},
                               {u"width"_s, Intreg(linie.Latime)},
                               {u"height"_s, Intreg(linie.Inaltime)},
                               {u"weight"_s, FormateazaGreutateXML(linie.Kg)},
                               {u"typeTextLong"_s, linie.Nume}});
    // Added before "files" to fix its place in the line, although the caller fills it only later.
    TNVXMLNode& coverFrames = Adauga(line, u"coverFrames"_s);
    Adauga(line, u"files"_s);
    return coverFrames;
}

// Each piece becomes a line with quantity 1 and weight 0: code 700 with two pieces gives the lines
// acc.700 and acc.701. Their "coverFrames" stay empty. Unlike AdaugaAccesorii, this does not look
// at LivrarePeFer.
void AdaugaLiniiAccesoriiComanda(TNVXMLNode& lines, const TAccesorii& lista) {
    for (const TAccesoriu& accesoriu : lista.FAccesorii)
        for (int bucata = 0; bucata < accesoriu.NrBucIntegerDinCantitate(); ++bucata)
            AdaugaLinie(lines, {IDBucata(PrefixAccesoriu, accesoriu.CodUnicElement, bucata), accesoriu.Denumire,
                                accesoriu.Denumire, 1, accesoriu.X, accesoriu.Y, 0});
}

void AdaugaNodLine(TNVXMLNode& lines, TObjComanda& pozitie, const TFunctiiNV& functii) {
    TNVXMLNode& coverFrames = AdaugaLinie(
        lines, {QString::number(pozitie.Pozitie()), functii.FormateazaDenumire(pozitie, false, false, false),
                functii.FormateazaDenumire(pozitie, false, false, true), pozitie.NrBucati(), pozitie.TotalWidth(),
                pozitie.TotalHeight(), pozitie.GreutateInKgDinConsum(true).Kg});
    // A window is a line with a single cover frame, and its components are already complete when
    // the call returns.
    if (auto* fer = dynamic_cast<TFereastraUsa*>(&pozitie)) {
        AdaugaNodCoverFrame(coverFrames, *fer, functii);
        return;
    }
    // Whatever is not a window has to be a panel: the cast to a reference throws std::bad_cast for
    // any other type.
    TPanou& panou = dynamic_cast<TPanou&>(pozitie);
    // Ends up at the components of the last member, which also take those of the panel, as the
    // line has no components of its own. It stays null when the panel has no members; the
    // accessories then become separate lines after the panel's.
    TNVXMLNode* aleUltimului = nullptr;
    for (TFereastraUsa* membru : panou.ListaFerUsi())
        aleUltimului = &AdaugaNodCoverFrame(coverFrames, *membru, functii);
    if (aleUltimului)
        AdaugaComponentelePanoului(*aleUltimului, panou);
    else
        AdaugaLiniiAccesoriiComanda(lines, *panou.FAccesorii);
}

void AdaugaAdresa(TNVXMLNode& addresses, const TDateClient& client) {
    TNVXMLNode& address = Adauga(addresses, u"address"_s,
                                 {{u"type"_s, u"DELIVERY"_s},
                                  {u"clientId"_s, client.CodClient},
                                  {u"firstName"_s, client.Nume1},
                                  {u"lastName"_s, client.Nume2},
                                  {u"street"_s, client.Strada},
                                  {u"city"_s, client.Oras},
                                  {u"zip"_s, client.CodPostal},
                                  {u"region"_s, client.Judet}});
    // The country is left out, not written empty, when its code is unknown. The elements are added
    // in three steps to keep it between region and email.
    if (const QString tara = CodTaraISO3(client.Tara); !tara.isEmpty()) AdaugaTexte(address, {{u"country"_s, tara}});
    AdaugaTexte(address, {{u"email"_s, client.eMail}, {u"telephone"_s, client.Tel}});
}

} // namespace

TNVXMLDocument DocumentComanda(TComandaCFU& comanda) {
    const TFunctiiNV& functii = *comanda.FFunctiiNV;
    const std::vector<TObjComanda*> pozitii = comanda.ListaObjComanda();
    // The order is titled after its first position. Without positions the title is empty, as there
    // is no element 0 to read.
    const QString titlu = pozitii.empty() ? QString() : functii.FormateazaDenumire(*pozitii[0], false, false, false);

    TNVXMLDocument xml;
    TNVXMLNode& data = *xml.AddChild(u"data"_s);
    // The units declared here hold for the numbers written further on: sizes are in millimetres
    // and weights in kilograms.
    Adauga(data, u"header"_s,
           {{u"source"_s, u"GENERIC"_s},
            {u"language"_s, u"ro"_s},
            {u"lengthUnit"_s, u"mm"_s},
            {u"massUnit"_s, u"kg"_s},
            {u"areaUnit"_s, u"mm2"_s},
            {u"volumeUnit"_s, u"m3"_s},
            {u"quantityUnit"_s, u"PCE"_s},
            {u"currency"_s, u"EUR"_s}});
    TNVXMLNode& item = Adauga(data, u"item"_s,
                              {{u"processId"_s, comanda.FIDUnicOferta},
                               {u"orderId"_s, comanda.FIDUnicOferta},
                               {u"orderTitle"_s, titlu},
                               {u"orderDescription"_s},
                               {u"type"_s, u"SALESORDER"_s}});
    AdaugaAdresa(Adauga(item, u"addresses"_s), comanda.DateClient());
    TNVXMLNode& lines = Adauga(item, u"lines"_s);
    for (TObjComanda* pozitie : pozitii) AdaugaNodLine(lines, *pozitie, functii);
    // The accessories of the order itself follow the lines of all positions.
    AdaugaLiniiAccesoriiComanda(lines, *comanda.FAccesorii);
    Adauga(item, u"files"_s);
    return xml;
}

void AdaugaTag(TNVXMLNode& tags, const QString& idUnicOferta, int nrFer, const QString& wndCode) {
    const bool inPanou = nrFer > FactorMembruPanou;
    Adauga(tags, u"tag"_s,
           {{u"documentId"_s, idUnicOferta},
            {u"documentLineId"_s, QString::number(inPanou ? nrFer / FactorMembruPanou : nrFer)},
            {u"elementId"_s, QString::number(inPanou ? nrFer % FactorMembruPanou : 1)},
            {u"tagId"_s, wndCode}});
}

QString CodTaraISO3(const QString& tara) {
    // Each entry is a three-letter code, followed by the two-letter one where there is one. The
    // three letters must come first, because the result is cut from the start of the entry.
    static const QStringList tari =
        u"deu=de che=ch aut=at gbr=gb usa=us fra=fr esp=es pol=pl rus=ru ukr=ua rou=ro mne=me cze=cz nor=no vat=va "
        "aze=az geo=ge ltu=lt xkx=xk ind=in can=ca wls sct lva=lv fin=fi lux=lu isl=is irl=ie hrv=hr ita=it bel=be "
        "bih=ba hun=hu eng grc=gr bgr=bg dnk=dk blr=by smr=sm mda=md alb=al mco=mc est=ee kaz=kz srb=rs and=ad nir "
        "tur=tr swe=se svn=si nld=nl svk=sk mlt=mt prt=pt mkd=mk lie=li"_s.split(u' ');
    // Spaces around the text and its case do not matter. Romania is the one country also
    // recognised by name.
    const QString text = tara.trimmed().toLower();
    if (text == u"romania"_s || text == u"românia"_s) return u"rou"_s;
    // Compares whole codes, not parts of them: "RO " finds "rou=ro" and gives "rou", while "r"
    // finds nothing. Empty or unknown text gives an empty string, on which AdaugaAdresa relies.
    for (const QString& coduri : tari)
        if (coduri.split(u'=').contains(text)) return coduri.left(3);
    return {};
}

// Keeps up to six decimals and drops trailing zeros, so 12.5 kg is written as 12.5.
QString FormateazaGreutateXML(double kg) { return FormatFloat(u"0.######"_s, kg); }
