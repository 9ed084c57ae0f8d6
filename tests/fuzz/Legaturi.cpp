// Any text runs as the link text of a sash profile and of the article K63, so that it may lead back to itself: it gives
// rows, cut pieces, steels or messages, every quantity is a number, and it leaves no context behind. A byte from 128 on
// stands for a rule's name and its "(": from nothing, few inputs would ever call one.
#include "KSComponents/text/StringTree.h"
#include "containers/BazaDateCDS.h"
#include "design/bom/rules/Regula.h"
#include "design/orders/ComandaCFU.h"
#include "design/reports/tables/DateList.h"
#include "tests/design/support/TestEngine.h"
#include "tests/design/support/TestWindows.h"
#include "tests/fuzz/Application.h"

#include <cmath>

namespace {

// Sets up one order, one catalogue and one consumption table, and runs each input through the link
// code on them. The input becomes the text of a catalogue profile and is also run directly;
// afterwards the consumption rows and the context pointers of the link object are checked. This
// object is static in the entry point, so what one input leaves behind meets the next, except the
// rows and the log, which are emptied first.
struct TAtelier {
    TTestEngine Motor;
    // Members are initialised in the order of declaration: the order needs the engine, and the
    // opening and the two references below need both or one of them.
    std::unique_ptr<TComandaCFU> Comanda = NewOrder(*Motor);
    TOchi& Ochi = OpeningAt(AddArchedWithMullion(*Comanda), 300, 1000);
    TLegaturi& Legaturi = *Motor->Legaturi();
    TBazaDateCDS& Catalog = *Motor->TabConsDeb();
    TKSClientDataSet Consum;

    TAtelier() {
        TDateList::CreazaTabelConsum(Consum);
        Catalog.SeteazaSerie(u"Sigma 60"_s);
        // The link object keeps pointers into this struct and its catalogue, so the struct must
        // stay in place while inputs run.
        Legaturi.FcdsCnsPart = &Consum;
        Legaturi.swCuMontaj = true;
        Legaturi.TabLeg.cdsCuloriPlc = &Catalog.cdsCuloriPlc;
        Legaturi.TabLeg.cdsCuloriApl = &Catalog.cdsCuloriApl;
        Legaturi.TabLeg.cdsManopera = &Catalog.cdsManopera;
        Legaturi.TabLeg.cdsManoperaMontaj = &Catalog.cdsManoperaMontaj;
        Legaturi.TabLeg.cdsCatAdausuri = &Catalog.cdsCatAdausuri;
    }
};

// Byte 65 gives "A"; byte 130 gives the name of rule 2 and "(". The remainder keeps high bytes
// within the list when there are fewer than 128 rules.
QString TextDinBytes(const uint8_t* date, size_t marime) {
    const TReguli& reguli = ToateRegulile();
    QString text;
    for (size_t i = 0; i < marime; ++i)
        text += date[i] < 128 ? QString(QChar(date[i])) : reguli[(date[i] - 128u) % reguli.size()].Nume + u'(';
    return text;
}

void Ruleaza(TAtelier& a, const QString& text) {
    TKSClientDataSet* profile = &a.Catalog.cdsProfile;
    profile->Locate(u"Cod_Mag"_s, u"K63"_s);
    profile->Edit();
    // The text must be stored in the record of K63 before the calls below: a link in it that names
    // K63 then finds the same text again.
    ScrieCampText(*profile, u"Functii"_s, text);
    profile->Post();

    TStringTree mesaje;
    TStringTreeNode* nod = mesaje.AddChild({});
    const TProfilDeLegat element{.Table = profile,
                                 .TablePreturi = &a.Catalog.cdsProfilePreturi,
                                 .TableCulori = &a.Catalog.cdsCulori,
                                 .Ochi = &a.Ochi,
                                 .Pozitie = ppSt,
                                 .Profil = a.Ochi.PProfilSt(),
                                 .Latura = a.Ochi.LaturaPozitie(ppSt),
                                 .LungProfilBaza = 1000,
                                 .Lungime = 1000,
                                 .LungimeO = 900,
                                 .NrBuc = 2,
                                 .swAreArmaturiOptionale = true};
    // Three ways into the link code: the first two get the profile's record, the last gets the
    // text itself.
    a.Legaturi.CoduriOtelDinProfil({.Element = element});
    a.Legaturi.ProfileDinMLPerML(
        {.TableFunctii = profile, .Element = element, .Fer = a.Ochi.FParinteFereastraUsa, .Nod = nod, .NodWarn = nod});
    a.Legaturi.PrelucreazaLegaturiProfile({text, 1, {}, {}, u"C60"_s, nod, nod}, element);
}

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* date, size_t marime) {
    static TAtelier atelier;
    const QString text = TextDinBytes(date, marime);
    atelier.Consum.EmptyDataSet();
    atelier.Motor->Log.clear();
    try {
        Ruleaza(atelier, text);
    } catch (const Exception& e) {
        if (e.Message().isEmpty()) abort();
    }
    // Checked after an exception too, since the catch above goes on to here: the context must be
    // given back on that path as well.
    if (atelier.Legaturi.ITable || atelier.Legaturi.IOchi || atelier.Legaturi.INod) abort();
    for (atelier.Consum.First(); !atelier.Consum.Eof(); atelier.Consum.Next())
        if (std::isnan(atelier.Consum.FieldByName(u"Cantitate"_s).AsFloat())) abort();

    QString redenumit = text;
    // Renaming a code to itself must give back the same text, however malformed the links are.
    TLegaturi::ModificaCodInLegaturi(redenumit, u"K63"_s, u"K63"_s);
    if (redenumit != text) abort();
    QStringList coduri;
    TLegaturi::AdaugaProfileDinFunctieDebitareFaraExecutie(text, coduri);
    return 0;
}
