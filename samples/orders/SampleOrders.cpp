// What a designer does for each of the three orders.
#include "samples/orders/SampleOrders.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "containers/BazaDateCDS.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/editing/changes/ImpartNereg.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/accessories/ProfileSupPeLaturi.h"
#include "design/model/opening/Ochi.h"
#include "design/model/panel/Panou.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/shape/Latura.h"
#include "design/model/shape/Sprosuri.h"
#include "design/orders/ComandaCFU.h"
#include "platform/base/Check.h"
#include "samples/orders/Designer.h"

namespace {

void SetGlass(TFereastraUsa& window, double x, double y, const QString& name) {
    TDataSet& glasses = window.FNVEng->TabConsDeb()->cdsTipuriUmplutura;
    // Locate moves the cursor of the engine's shared catalogue, and the glass unit is then built
    // from the row it stops on. The name must therefore exist exactly as written.
    NV_CHECK(glasses.Locate(u"Denumire"_s, name));
    OpeningAt(window, x, y).SchimbaSimpluTermopan(TTermopan::CreateFromDataSet(glasses));
}

void AddGlazingBar(TOchi& opening) {
    // This call must come first, as the lines below fill in the FSprosuri object that it provides
    // for the opening.
    opening.AddSprosuri(u"SA1"_s, u"Spros aplicat 25"_s, u"SA1"_s, u"Spros aplicat 25"_s, tsAPLICAT);
    opening.FSprosuri->FC_Total = 12.5;
    opening.FSprosuri->FCuloareInt.Culoare = u"Maro"_s;
    opening.FSprosuri->FCuloareInt.CategorieCuloare = u"Color"_s;
    // The inside colour is set once and copied to the general and the outside colour, so all three
    // are equal. Change the inside one above this line, or the copies will differ.
    opening.FSprosuri->FCuloareExt = opening.FSprosuri->FCuloare = opening.FSprosuri->FCuloareInt;
    opening.FSprosuri->CalculeazaInt1Int2();
    // The bar is added after thickness and colours are set and the derived values have been
    // calculated.
    opening.FSprosuri->AddSpros(1000, true);
}

void AddFrameExtensions(TFereastraUsa& window) {
    // Numbers the extensions from 0 in the order of the sides, so a rectangle would get 0 to 3.
    int number = 0;
    for (TLatura* side : *window.FFormaNereg) {
        auto extension =
            std::make_unique<TProfilSupLatura>(*window.FVarNV, &window, number++, TTipProfilSupLatura::Profil, false);
        // A reference into the extension, not a copy. The profile must be complete before the
        // extension is moved into the side's list below.
        TProfil& profile = extension->FProfil;
        profile.Cod = u"A60"_s;
        profile.Denumire = u"Adaus 60"_s;
        profile.Serie = window.FSerieProfile;
        profile.TipProfil = profile.TipProfilConsDeb = u"AdausToc"_s;
        profile.C_Total = 30;
        // The base colour is taken from the frame profile of the same side, so the extension
        // follows the colour of the order.
        profile.CulBaza = side->FProfil.CulBaza;
        side->FProfileSupLatura->Add(std::move(extension), true);
    }
    window.FPrSup->SetImbSusSt(ips12Complet); // mitred at the top, butted at the bottom
    window.FPrSup->SetImbSusDr(ips12Complet);
    // Comes after both top joints are set, since the recalculation is to take them into account.
    window.FPrSup->Recalculeaza();
}

// "position": of the window that it belongs to, or 0.
void AddAccessory(TAccesorii& list, const QString& name, int position, double pieces, double x = 0, double y = 0) {
    // Each call opens a catalogue data set of its own, so the search does not move a cursor that
    // others use.
    const auto catalogue = list.FNVEng->FunctiiNV()->CreazaSiDeschideCdsAccesorii();
    NV_CHECK(catalogue->Locate(u"Denumire"_s, name));
    TAccesoriu accessory;
    accessory.Denumire = name;
    // The three codes start out equal, all taken from the one catalogue field.
    accessory.Cod = accessory.CodOrig = accessory.CodInitial = catalogue->FieldByName(u"Cod_Mag"_s).AsString();
    accessory.UM = catalogue->FieldByName(u"UM"_s).AsString();
    accessory.Grupa = catalogue->FieldByName(u"Grupa"_s).AsString();
    accessory.DbImageAcc = catalogue->FieldByName(u"DbImage"_s).AsString();
    accessory.ScriptParams = PerechiNumeValoareDinBlob(catalogue->FieldByName(u"ScriptParams"_s));
    accessory.PozitieFerUsa = position;
    accessory.Cantitate = pieces;
    accessory.X = x;
    accessory.Y = y;
    // Marks X and Y as given by hand. They stay 0 for accessories counted only in pieces, such as
    // the keys in PlainWindows.
    accessory.CoteManual = true;
    list.AddSimple(accessory, false);
}

std::unique_ptr<TComandaCFU> PlainWindows(TNVEngine& engine) {
    auto order = NewOrder(engine);
    AddFixedWindow(*order, 1000, 1400, 2);
    AddTwoLeaves(*order);
    // The point (500, 1000) lies inside the default door of 1000 x 2100, whose sash is already in
    // place, so the panel goes into the sash's opening.
    SetGlass(AddDoor(*order), 500, 1000, u"24 Panou"_s);
    // Position 0 and the order's own list make this an accessory of the whole order and not of a
    // window.
    AddAccessory(*order->FAccesorii, u"Cheie"_s, 0, 3);
    return order;
}

std::unique_ptr<TComandaCFU> Shapes(TNVEngine& engine) {
    auto order = NewOrder(engine, u"Sigma 60"_s, u"Renov"_s);
    // The colour is set before the first window is added. AddFrameExtensions later reads a colour
    // from the finished sides.
    order->SetCuloare({u"Maro"_s, u"Nuc"_s});
    TFereastraUsa& arched = AddArchedWithMullion(*order);
    // The default arched window is 1200 wide with its mullion at 600, so x = 300 finds the sash on
    // the left and x = 900 below the fixed glass on the right. Both points lie under the arch.
    SetGlass(arched, 300, 1000, u"24 Mat"_s);
    AddGlazingBar(OpeningAt(arched, 900, 1000));
    AddFrameExtensions(arched);
    AddAccessory(*arched.FAccesorii, u"Pervaz"_s, 1, 1, 1200);
    // The accessory goes to the window that the function returns, which may be a rebuilt one. Its
    // position is 2, as this is the second window of the order.
    AddAccessory(*AddTransomOverSash(*order).FAccesorii, u"Rulou"_s, 2, 1, 1200, 1400);
    TFereastraUsa& slanted = AddFixedWindow(*order, 1000, 1000);
    // The division below takes no opening as an argument and works on the selected one, so the
    // selection must come first.
    slanted.SelecteazaOchi(OpeningAt(slanted, 500, 500).FNrOchi);
    NV_CHECK(TImpartNereg::ImparteOchiSelSimplu(slanted, 2, true, TTipPrImplicitImpartire::Bandou, 60));
    return order;
}

std::unique_ptr<TComandaCFU> Panel(TNVEngine& engine) {
    auto order = NewOrder(engine, u"Sigma 70"_s);
    TPanou& panel = AddPanelOfTwo(*order);
    // The first window of the panel is the left one, which AddPanelOfTwo gave a sash with mdOBS.
    // The mode picks out that opening, and the others keep their hardware as it is.
    for (TOchi* opening : panel.ListaFerUsi().front()->FOchiuri)
        if (opening->FModDeschidere == mdOBS) opening->SeteazaOptionaleFer(u"SIG2"_s);
    // One accessory belongs to the panel and the next to the order. Both have position 0, so it is
    // the list that tells them apart.
    AddAccessory(*panel.FAccesorii, u"Plasa"_s, 0, 1, 900, 1200);
    AddAccessory(*order->FAccesorii, u"Set prindere"_s, 0, 1);
    return order;
}

void SetClient(TComandaCFU& order, bool company) {
    TDateClient client;
    client.Nume1 = company ? u"SC Vest SRL"_s : u"Ana"_s;
    client.Nume2 = company ? QString() : u"Pop"_s;
    client.Oras = company ? u"Wien"_s : u"Cluj"_s;
    client.Tara = company ? u"Austria"_s : u"Romania"_s;
    client.CIF = company ? u"RO123"_s : QString();
    client.PersoanaJuridica = company;
    order.SetDateClient(client);
    // Borrows the year from the first four characters of the order's ID. FIDUnicOferta must
    // therefore have its final value before this function is called.
    order.SetIDUnicClient(order.FIDUnicOferta.left(4) + (company ? u"0102090000000CL2"_s : u"0102090000000CL1"_s));
}

} // namespace

std::unique_ptr<TComandaCFU> MakeSampleOrder(TNVEngine& engine, int number) {
    const struct {
        std::unique_ptr<TComandaCFU> (*Make)(TNVEngine&);
        QString ID;
    } orders[] = {
        {PlainWindows, u"0105090000000AA1"_s}, {Shapes, u"0106090000000AB2"_s}, {Panel, u"0107090000000AC3"_s}};
    // The table is indexed with number - 1, so the range is checked before the access.
    NV_CHECK(number >= 1 && number <= int(std::size(orders)));
    auto order = orders[number - 1].Make(engine);
    const int year = engine.DataCurentaServerSauLocal().Year();
    // Replaces the generated ID with a fixed one behind the current year, so repeated runs within
    // a year give the same ID. SetClient below depends on it.
    order->FIDUnicOferta = QString::number(year) + orders[number - 1].ID;
    // Orders 1, 2 and 3 are dated the 5th, 6th and 7th of January of the current year.
    order->Stocat().FDateOferta.DataCreare = TDateTime::FromDate(year, 1, 4 + number);
    order->Stocat().FDateOferta.CodUnicOferta = 100 + number;
    SetClient(*order, number == 3);
    // The element codes are generated last, when the order has all its windows and its final ID.
    engine.FunctiiNV()->GenereazaCodUnicElement(*order, false);
    return order;
}

QString RegisterSampleOrder(TNVEngine& engine, int number) {
    QStringList errors;
    // The order is built, saved to bytes and dropped within this statement. The database receives
    // the saved form, and the caller gets back the ID that the registration reports.
    const TInregistrareCopie copy = engine.FunctiiNV()->InregistreazaCopieInBazaDeDate(
        MakeSampleOrder(engine, number)->Salveaza(), true, {}, &errors, false);
    // Any result other than ricoOK becomes an exception with the collected errors, so a returned
    // ID stands for a registered offer.
    if (copy.Rezultat != ricoOK) throw Exception(u"The sample order was refused: "_s + errors.join(u' '));
    return copy.IDUnicOferta;
}
