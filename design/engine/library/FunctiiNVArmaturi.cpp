// Reinforcement steels of a profile: the catalogue's texts "code,IX>DXF(...)", the choice that a user is offered, and the
// steels of a profile in its place.
#include "design/engine/library/FunctiiNV.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/Conversii.h"
#include "KSComponents/text/ListeTexte.h"
#include "KSComponents/text/TexteFunctii.h"
#include "containers/BazaDateCDS.h"
#include "containers/NVTrsStringsV2.h"
#include "design/bom/Legaturi.h"
#include "design/bom/scripts/ScriptFunctii.h"
#include "design/definitions/orders/NVOrder.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FiltreCatalog.h"
#include "design/model/opening/Ochi.h"
#include "design/model/window/FereastraUsa.h"
#include "platform/base/TextRules.h"

namespace {

// Turns the Armaturi text of a profile into steel codes, each with an optional ",IX" mark and a
// DXF function. For the user's choice, the text is split into lines, script functions among them
// are expanded, and each surviving line is parsed and stored with its catalogue row in a client
// table. For a placed profile, ArmaturiProfil prefers the order's own cutting row and turns to the
// catalogue only when there is none. The lookups move the cursors of shared tables, so a caller
// can't count on its current row there surviving a call.
const QString Cod_Mag = u"Cod_Mag"_s, Armaturi = u"Armaturi"_s;

// FindKey takes its values in index order, profile first and steel second. A closed table and an
// unknown pair both give an empty text.
QString FunctieDXF(TDataSet& functii, const QString& codProfil, const QString& codOtel) {
    const bool gasita = functii.Active() && functii.FindKey({codProfil, codOtel});
    return gasita ? ValoareCampText(functii, u"FunctieDXF"_s) : QString();
}

// The steels of a row lie in numbered columns counted from 0: loc 0 reads CodO0, FunctiiDXFO0 and
// DenO0Scurta.
TCodOtelDXF OtelDinDimDebGen(TDataSet& rand, int loc) {
    const QString nr = IntInText(loc);
    TCodOtelDXF otel;
    otel.Cod = ValoareCampText(rand, u"CodO"_s + nr);
    otel.FunctieDXF = ValoareCampText(rand, u"FunctiiDXFO"_s + nr);
    otel.SufixCod = ValoareCampText(rand, u"SufixCodO"_s + nr);
    otel.Denumire = ValoareCampText(rand, u"DenO"_s + nr);
    otel.DenumireScurta = ValoareCampText(rand, u"DenO"_s + nr + u"Scurta"_s);
    // The column holds a whole number, and dividing by 1000.0 keeps the fraction: 6500 becomes
    // 6.5, where an integer division would give 6.
    otel.LungBara = ValoareCampInt(rand, u"LungBaraO"_s + nr) / 1000.0;
    otel.LungBara2 = ValoareCampInt(rand, u"LungBara2O"_s + nr) / 1000.0;
    otel.LungBara3 = ValoareCampInt(rand, u"LungBara3O"_s + nr) / 1000.0;
    // A stored number that matches no member of the enum falls back to tacNu.
    otel.OptiPtConsum =
        MembruDinOrdinal<TTipAjustareConsum>(ValoareCampInt(rand, u"OptiPtConsumO"_s + nr)).value_or(tacNu);
    otel.ImpartPrInDebLaBara = CitesteImpartPrInDebLaBaraO(rand, loc);
    return otel;
}

// Copies from the row on which otel stands, so the caller must have located the steel first.
void AdaugaOtelInTabel(TDataSet& cdsOtel, const TDataSet& otel, const TProfil& ales) {
    // Whichever axis is chosen, the value goes into the column Iy; swIx beside it tells which one
    // it was.
    const double inertie = otel.FieldByName(ales.swIx ? u"Ix"_s : u"Iy"_s).AsFloat();
    cdsOtel.Append();
    for (const QString& camp :
         {Cod_Mag, u"Denumire"_s, u"VariantaImplicita"_s, u"Varianta"_s, u"CoduriSimilare"_s, u"DbImage"_s})
        cdsOtel.FieldByName(camp).SetValue(otel.FieldByName(camp).Value());
    cdsOtel.FieldByName(u"Iy"_s).SetAsFloat(inertie);
    cdsOtel.FieldByName(u"swIx"_s).SetAsBoolean(ales.swIx);
    // The function is taken from the parsed line and not from the steel's row, because it belongs
    // to the pair of profile and steel.
    ScrieCampText(cdsOtel, u"FunctieDXF"_s, ales.FuncDXFOtel);
    cdsOtel.Post();
}

} // namespace

// In "S1,IX>DXF(2)" the name is "S1,IX" and the value "DXF(2)". An empty line is meaningful: it
// offers the profile without steel.
TStringList ListaArmaturi(const QString& text) {
    TStringList lista;
    lista.SetNameValueSeparator(u'>');
    SeteazaTextNumeValori(lista, text);
    return lista;
}

// ---- The catalogue's texts ----

TCodOtelSiIx TFunctiiNV::ExtrageCodOtelSiIx(const QString& codOtel) const {
    // Only a mark at the very end counts, in either case: "S1, ix" gives S1 and true.
    for (const QString& marcaj : {u",IX"_s, u", IX"_s})
        if (codOtel.endsWith(marcaj, Qt::CaseInsensitive)) return {codOtel.chopped(marcaj.size()), true};
    return {codOtel, false};
}

// profil.Cod must be filled in beforehand, since the DXF lookup uses it as the first part of its
// key.
void TFunctiiNV::CompleteazaCodOtelSiExtrageFunctieDXFSiIx(const QString& codOtel, TProfil& profil) const {
    profil.SetCodOtelCuFunctieDXF(QString(codOtel)); // the text may be the profile's own
    const TCodOtelSiIx otel = ExtrageCodOtelSiIx(profil.CodOtel);
    profil.CodOtel = otel.CodOtel;
    profil.swIx = otel.swIx;
    // A function written in the text wins over the table. The lookup comes last because it needs
    // the code already stripped of its ",IX".
    if (profil.FuncDXFOtel.isEmpty()) profil.FuncDXFOtel = FunctieDXF(Tab().cdsFunctiiDXF, profil.Cod, profil.CodOtel);
}

TOtelAles TFunctiiNV::CodOtelAlesSiFunctieDXF(const TDataSet& tableProfile, const QString& codOtel) const {
    TOtelAles ales;
    // A blank field leaves the code empty even when codOtel was given.
    if (const QString text = CitesteCampText(tableProfile, Armaturi); !TrimText(text).isEmpty()) {
        const TStringList lista = ListaArmaturi(text);
        // The names in the list keep their mark, so a code is found only if it is passed the same
        // way, as "S1,IX". Without a code, the list "S1>F", "S2" gives S1 with F, but an added
        // empty line would leave the result empty.
        if (!codOtel.isEmpty())
            ales = {codOtel, lista.Values(codOtel)};
        else if (lista.IndexOf({}) < 0) // the profile may not go without
            ales = {lista.Names(0), lista.ValueFromIndex(0)};
    }
    // Covers a list line that has no value of its own, such as plain "S1".
    if (ales.FunctieDXF.isEmpty())
        ales.FunctieDXF = FunctieDXF(Tab().cdsFunctiiDXF, ValoareCampText(tableProfile, Cod_Mag), ales.CodOtel);
    return ales;
}

bool TFunctiiNV::AdaugaTextFaraArmaturaInListaArmaturi(const QString& denSerieProfile) const {
    TDataSet& serii = Tab().cdsSeriiProfile;
    // The field is read only after Locate has found the series; an unknown series answers false.
    return serii.Locate(u"Denumire"_s, denSerieProfile) && CitesteCampBool(serii, u"Report_TextFaraArmatura"_s, false);
}

// ---- The choice ----

void TFunctiiNV::SelProfil_CreazaTabelOtel(TClientDataSet& cdsOtel) const {
    // The table is closed and its old definitions dropped first, so that the method can be called
    // again on the same table. The names below must include the fields that AdaugaOtelInTabel
    // writes.
    cdsOtel.Close();
    TFieldDefs& campuri = cdsOtel.FieldDefs();
    campuri.Clear();
    campuri.Add(Cod_Mag, ftString, 30);
    campuri.Add(u"Denumire"_s, ftString, 60);
    campuri.Add(u"Iy"_s, ftFloat);
    campuri.Add(u"swIx"_s, ftBoolean);
    campuri.Add(u"VariantaImplicita"_s, ftBoolean);
    campuri.Add(u"Varianta"_s, ftWideString, 40);
    campuri.Add(u"CoduriSimilare"_s, ftWideMemo);
    campuri.Add(u"FunctieDXF"_s, ftString, 30);
    campuri.Add(u"DbImage"_s, ftWideString, 80);
    cdsOtel.CreateDataSet();
    // Without a change log, the repeated emptying and filling of this temporary table doesn't pile
    // up old versions of its rows.
    cdsOtel.SetLogChanges(false);
}

// Works through a queue of lines, testing each as an empty choice, then as a catalogue code, then
// as a script function. Lines that are none of these are dropped. The accepted ones keep their
// full text, mark and function included, for the caller to parse.
QStringList TFunctiiNV::SelProfil_CompleteazaOtelInLista(TDataSet& cdsPr, const TDataSet& cdsPrSel,
                                                         const TCuloareSimplu& culoarePr,
                                                         const QString& tipFerUsaStringRO, bool excludeProfileAscunse) {
    // Past this limit further function lines are discarded while plain codes still pass, so the
    // queue always runs empty.
    constexpr int maxApeluri = 1000; // a function may name itself
    const QString codProfil = ValoareCampText(cdsPrSel, Cod_Mag);
    QStringList deVazut = ListaArmaturi(ValoareCampText(cdsPrSel, Armaturi)).ToQStringList(), oferite;
    TLegaturi& legaturi = *FNVEng->Legaturi();
    for (int apeluri = 0; !deVazut.isEmpty();) {
        const QString linie = deVazut.takeFirst(), nume = linie.section(u'>', 0, 0);
        if (linie.isEmpty()) {
            oferite << linie;
        } else if (cdsPr.Locate(Cod_Mag, ExtrageCodOtelSiIx(nume).CodOtel)) {
            // The visibility test reads the row that Locate has just made current.
            if (!excludeProfileAscunse || !ProfileExVizualizare(cdsPr, tipFerUsaStringRO)) oferite << linie;
        } else if (const TApelFunctie apel = ExtrageNumeSiParamFunc(nume, nullptr, {});
                   legaturi.ScriptFunc().ExistaFunctie(apel.Nume) && ++apeluri <= maxApeluri) {
            const QVariant raspuns =
                legaturi.FunctieArmaturaSel(apel.Nume, apel.Param, codProfil, culoarePr, nullptr, nullptr);
            // A Bool answer adds nothing. Any other is put in front of the waiting lines, which
            // keeps the order: F(1), S3 with F giving S1 and S2 becomes S1, S2, S3.
            if (raspuns.typeId() != QMetaType::Bool)
                deVazut = ListaArmaturi(raspuns.toString()).ToQStringList() + deVazut;
        }
    }
    return oferite;
}

void TFunctiiNV::SelProfil_CompleteazaTabelOtel(TClientDataSet& cdsOtel, TDataSet& cdsPr, const TDataSet& cdsPrSel,
                                                const TCuloareSimplu& culoarePr, const QString& tipFerUsaStringRO) {
    TProfil ales;
    ales.Cod = ValoareCampText(cdsPrSel, Cod_Mag);
    CaOSinguraMiscare(cdsOtel, [&] {
        cdsOtel.EmptyDataSet();
        for (const QString& linie :
             SelProfil_CompleteazaOtelInLista(cdsPr, cdsPrSel, culoarePr, tipFerUsaStringRO, true)) {
            // Handled before parsing, since there is no steel to look up: the row gets an empty
            // code and a text that the user can pick.
            if (linie.isEmpty()) {
                cdsOtel.Append();
                ScrieCampText(cdsOtel, Cod_Mag, u""_s);
                ScrieCampText(cdsOtel, u"Denumire"_s, FRS->rsFaraOtel);
                cdsOtel.Post();
                continue;
            }
            CompleteazaCodOtelSiExtrageFunctieDXFSiIx(linie, ales);
            // The steel is located again because building the list has left cdsPr on some other
            // row.
            if (cdsPr.Locate(Cod_Mag, ales.CodOtel)) AdaugaOtelInTabel(cdsOtel, cdsPr, ales);
        }
        cdsOtel.First();
    });
}

// ---- The steels of a placed profile ----

std::optional<std::vector<TCodOtelDXF>> TFunctiiNV::ArmaturiProfilDinDimDebGen(const TProfil& profil,
                                                                               TFereastraUsa& ferUsa) const {
    const TCustomComandaCFU* comanda = ferUsa.ParinteCustomComanda();
    // An empty optional means that the order has no answer, which differs from an answer with no
    // steels in it.
    if (!comanda || !comanda->FcdsDimDebGen || !comanda->FcdsDimDebGen->Active()) return {};
    TDataSet& rand = *comanda->FcdsDimDebGen;
    // A filter could hide the wanted row from FindKey; it is not put back afterwards.
    if (rand.Filtered()) rand.SetFiltered(false);
    // The key alone is not enough: a row whose CodP differs was written for another profile code
    // and is ignored.
    if (!rand.FindKey({ferUsa.CodUnicElement(), profil.IDUnicProfil}) || ValoareCampText(rand, u"CodP"_s) != profil.Cod)
        return {};
    std::vector<TCodOtelDXF> oteluri;
    for (int loc = 0; CitesteCampBool(rand, u"CodO"_s + IntInText(loc), false); ++loc)
        oteluri.push_back(OtelDinDimDebGen(rand, loc));
    return oteluri;
}

QString TFunctiiNV::PrimaArmaturaProfilDinDimDebGen(const TProfil& profil, TFereastraUsa& ferUsa) const {
    const auto oteluri = ArmaturiProfilDinDimDebGen(profil, ferUsa);
    // No cutting row and a row without steels both end here as an empty code.
    return oteluri && !oteluri->empty() ? oteluri->front().Cod : QString();
}

std::vector<TCodOtelDXF> TFunctiiNV::ArmaturiProfil(const TProfil& profil, double lungPr, TOchi* ochi,
                                                    TPozitieProfilSDSJ pos, TLatura* latura, TImpartLat* impartLat,
                                                    int indexBnd) {
    // An empty list from the cutting row is also final and does not lead on to the catalogue.
    if (TFereastraUsa* fer = ochi ? ochi->FParinteFereastraUsa : nullptr)
        if (auto debitate = ArmaturiProfilDinDimDebGen(profil, *fer)) return *debitate;
    // The series is set before cdsProfile is searched; a failure of either step gives no steels.
    if (!FTab || !FTab->SeteazaSerie(profil.Serie)) return {};
    if (!FTab->cdsProfile.Active() || !FTab->cdsProfile.FindKey({profil.Cod, profil.Varianta})) return {};
    return FNVEng->Legaturi()->CoduriOtelDinProfil({.Element = {.Table = &FTab->cdsProfile,
                                                                .TablePreturi = &FTab->cdsProfilePreturi,
                                                                .Ochi = ochi,
                                                                .NrTeu = indexBnd,
                                                                .Pozitie = pos,
                                                                .Profil = &profil,
                                                                .Latura = latura,
                                                                .ImpartLat = impartLat,
                                                                .Lungime = lungPr},
                                                    .swCuOtelAles = true});
}
