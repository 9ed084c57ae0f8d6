// Checks the selected orders and has the builder fill the listing tables that the report's row of settings asks for.
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/Texte.h"
#include "containers/NVTrsStringsV2.h"
#include "design/calculation/consumption/CalculareConsum.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/definitions/model/DefinitiiRapoarte.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/engine/offers/Salvare.h"
#include "design/localdb/DateLoc.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/panel/Panou.h"
#include "design/optimisation/glass/OptiGeamBaza.h"
#include "design/orders/ComandaCFU.h"
#include "design/reports/builder/CreareTabeleListare.h"
#include "design/reports/runner/Listare.h"
#include "design/reports/tables/DateList.h"
#include "platform/base/Cai.h"
#include "platform/report/frxReport.h"
#include "platform/report/objects/frxDialogPage.h"

#include <QFile>

namespace {

using TComenzi = TListare::TComenzi;

constexpr double Dubiu = 1.0; // the factor on all consumption
const QString LinieNoua = u"\r\n"_s;

// A report with none of these flags runs on empty listing tables.
const QString RapoarteCuTabele[] = {
    u"CreazaComandaFeronerie"_s,    u"CreazaOfertare"_s,   u"CreazaListaFerUsi"_s,
    u"CreazaComandaGeam"_s,         u"CreazaComandaAcc"_s, u"CreazaFisaMontaj"_s,
    u"CreazaCentralizatorMontaj"_s, u"CreazaDimGeam"_s,    u"CreazaListareConsumMontaj"_s};

// An order that was opened from none of the lists counts as one kept in a file.
bool DinFisier(const TComandaCFU* comanda) { return comanda->FTipListaLaDeschidere == tlNu; }

// ---- Reasons to refuse orders. Each returns its message, empty when it has none. ----

QString OferteDinFisier(const TNVEngine& motor, const TComenzi& comenzi) {
    // Orders from files are refused only when the settings do not allow them and at least one is
    // in the selection.
    if (motor.SetariNV()->SeLucreazaCuOferteDinFisier() || std::ranges::none_of(comenzi, DinFisier)) return {};
    return motor.RS()->rsNuPutetiGeneraDocumentePeOferteDinFisier + LinieNoua +
           motor.RS()->rsNuPutetiGeneraDocumentePeOferteDinFisier2;
}

QString OferteCuAcelasiID(const TNVEngine& motor, const TComenzi& comenzi) {
    for (auto prima = comenzi.begin(); prima != comenzi.end(); ++prima)
        for (auto aDoua = prima + 1; DinFisier(*prima) && aDoua != comenzi.end(); ++aDoua)
            if ((*prima)->FIDUnicOferta == (*aDoua)->FIDUnicOferta)
                return FormateazaMesaj(motor.RS()->rsOferteleXSiXAuAcelasiIDUnicOfertaSiNuDoc,
                                       {(*prima)->DoarFisierComanda(), (*aDoua)->DoarFisierComanda()});
    return {};
}

QString DeschideriExterioareLangaOchiuriFixe(const TNVEngine& motor, const TComenzi& comenzi) {
    // Stops at the first order that breaks the rule; the text returned by the check tells where,
    // and it is added on a line of its own.
    for (TComandaCFU* comanda : comenzi)
        if (const std::optional<QString> unde = motor.FunctiiNV()->AreCCVDescExtSiOchiFixInTocSiNuEstePermis(*comanda))
            return motor.RS()->rsNuSuntPermiseDescExtSiOchiuriFixeInToc + LinieNoua + *unde;
    return {};
}

// Gives unsaved pieces the element codes that saving will give them.
QString CoduriCareNuPotFiDate(const TNVEngine&, const TComenzi& comenzi) {
    // Unmodified orders are skipped. The first refusal ends the loop, and the orders before it
    // keep the codes they have just received.
    for (TComandaCFU* comanda : comenzi) {
        if (!comanda->swModificat()) continue;
        if (const std::optional<QString> refuz = GenereazaCoduriLaSalvare(*comanda).Refuz) return *refuz;
    }
    return {};
}

// Unlike the other reasons, this one goes through all the orders and gathers their messages under
// the file names, so the user sees everything that blocks in one message.
QString MesajeCareBlocheaza(const TNVEngine& motor, const TComenzi& comenzi) {
    QString text;
    for (TComandaCFU* comanda : comenzi)
        if (comanda->AreMsgBlockReports())
            text += comanda->DoarFisierComanda() + u':' + LinieNoua + comanda->MsgBlockReportsText() + LinieNoua +
                    LinieNoua;
    return text.isEmpty() ? text : motor.RS()->rsNuPutetiGeneraDocumentePentruComenzile + LinieNoua + LinieNoua + text;
}

// Shows the reason's message; returns whether there was one.
bool Refuza(TNVEngine& motor, const TComenzi& comenzi, QString (*motiv)(const TNVEngine&, const TComenzi&)) {
    // The reason runs exactly once, which matters because CoduriCareNuPotFiDate changes the orders
    // while it checks them.
    const QString mesaj = motiv(motor, comenzi);
    if (!mesaj.isEmpty()) motor.ShowMessage(mesaj);
    return !mesaj.isEmpty();
}

// Whether the user has left anything out of this listing that belongs to the order.
bool AreParti(const TComandaCFU* comanda) {
    const bool ferma = comanda->EsteComandaSauComandaEx(); // it may hold a part of its offer only
    // In a firm order an excluded accessory counts only if the order includes it; in an offer any
    // excluded one counts. An accessory with ExclusLaListare set and InclusInComanda not set thus
    // makes an offer partial, but not an order.
    const auto areExcluse = [ferma](const TAccesorii* lista) {
        return std::ranges::any_of(lista->FAccesorii, [ferma](const TAccesoriu& acc) {
            return acc.ExclusLaListare && (!ferma || acc.InclusInComanda);
        });
    };
    return areExcluse(comanda->FAccesorii.get()) ||
           std::ranges::any_of(comanda->ListaToateFerUsiSiPanouri(), [&](TObjComanda* obj) {
               // The cast gives null for objects that are not panels, and the panel test below is
               // then skipped. Accessories attached to the object are examined by the same rule as
               // the order's own.
               const auto* panou = dynamic_cast<TPanou*>(obj);
               return (obj->InclusInComanda() && obj->Stocat().FExclusLaListare) ||
                      (panou && !ferma && !comanda->FAscundeFerUsi && panou->ExclusLaListarePrLegAdausTocAcc()) ||
                      areExcluse(comanda->AccesoriiObj(obj));
           });
}

// A file that cannot be opened gives an empty text, so the introduction and closing of a glass
// order are optional.
QString TextulFisierului(const QString& cale) {
    QFile fisier(CalePeDisc(cale));
    return fisier.open(QIODevice::ReadOnly) ? BytesInTextLatin1(fisier.readAll()) : QString();
}

} // namespace

TModalResult TListare::CreazaTabeleRaportSelectat(bool swPastreaza_ExclusLaListare, int FiltruCodUnicElement,
                                                  bool swCuVerificareRezistenta) {
    // ComandaSel is remembered before the list of selected orders is made, and is put back at the
    // end of a listing that ran through.
    TComandaCFU* const comandaDinainte = ComandaSel;
    TDateList& tabele = *FNVEng->DateList();
    // Must come before the flag is set on the next line. ReiaMacheta reloads only a template
    // already used, so the first listing after a selection works on the template just loaded, and
    // each later one on a fresh copy.
    ReiaMacheta();
    FswMachetaFolosita = true;
    // Variables and tables are emptied before anything is checked or built, so that rows and
    // values of the previous report do not reach this one.
    VariabileFR.Clear();
    tabele.GolesteTabeleListare();
    tabele.SeteazaFiltruSiIndexTabeleListare();

    CreazaListaComenziSel(swPastreaza_ExclusLaListare);
    // The flag is only ever switched on here; a call without the strength check leaves the orders'
    // flags as they were.
    if (swCuVerificareRezistenta)
        for (TComandaCFU* comanda : ListaComenziSel) comanda->FswVerificareRezistenta = true;
    // Asked before PregatesteListarea and the builder, so a refused selection ends with mrCancel
    // while the tables are still empty.
    if (!ComenzileSuntPermise()) return mrCancel;

    PregatesteListarea();
    const TModalResult rezultat = CreazaTabelele(FiltruCodUnicElement);
    if (std::ranges::none_of(RapoarteCuTabele, [this](const QString& camp) { return Bifat(camp); }))
        tabele.GolesteTabeleListare();
    // Must be computed before the next line, which clears the exclusion marks that AreParti reads;
    // afterwards a partial listing would look complete.
    FswListareIntreaga = std::ranges::none_of(ListaComenziSel, AreParti);
    for (TComandaCFU* comanda : ListaComenziSel) comanda->SeteazaExclusLaListare(false);
    if (Refuza(*FNVEng, ListaComenziSel, MesajeCareBlocheaza)) return mrCancel; // the calculation may have left them

    // The parameters are taken from ComandaSel, so they are set before it gets its earlier value
    // back. After a cancelled build this step is skipped.
    if (rezultat != mrCancel) SeteazaParametriiRaportului();
    ComandaSel = comandaDinainte;
    return rezultat;
}

// Runs the reasons one after another and stops at the first that applies, so the user gets a
// single message. The order matters, since two of the steps write: one to the database, one into
// the orders.
bool TListare::ComenzileSuntPermise() {
    if (Refuza(*FNVEng, ListaComenziSel, OferteDinFisier) || Refuza(*FNVEng, ListaComenziSel, OferteCuAcelasiID))
        return false;
    // Comes after the check for equal IDs. The copy deletes by IDUnicOferta before it inserts, so
    // two orders with the same ID in one table would replace each other's row.
    if (FNVEng->SetariNV()->MediuDeLucru_SeLucreazaDoarCuFisiereDeOf) CopiazaDateOferteInListaOferteSiClienti();
    const bool cuCoduriDeBare = Bifat(u"CreazaComandaGeam"_s) || Bifat(u"CreazaListaFerUsiXNrBuc"_s); // of each piece
    // Codes are generated only for reports that print bar codes. For the others the left side is
    // false and the unsaved pieces are not touched.
    if (cuCoduriDeBare && Refuza(*FNVEng, ListaComenziSel, CoduriCareNuPotFiDate)) return false;
    return !Refuza(*FNVEng, ListaComenziSel, DeschideriExterioareLangaOchiuriFixe);
}

// Templates read offer and client from the local database, so offers kept in files get rows there.
void TListare::CopiazaDateOferteInListaOferteSiClienti() {
    TDateLoc& date = *NVEng_DateLoc;
    TFunctiiNV& functii = *FNVEng->FunctiiNV();
    for (const TComandaCFU* comanda : ListaComenziSel) // first: creating a table ends a transaction on MySQL
        date.SeteazaTabelOferte(comanda->FDataTabelOferta, true);
    // The deletions and insertions of all the orders form one unit, so an offer does not lose its
    // old row without getting the new one.
    date.ucDL.AllOrNothing([&] {
        for (TComandaCFU* comanda : ListaComenziSel) {
            // Repeated for each order because FsNumeTabelOferte, read on the next line, is a
            // shared value that follows the date of the order, and the selection may span several
            // tables.
            date.SeteazaTabelOferte(comanda->FDataTabelOferta, true);
            const QString tabel = date.FsNumeTabelOferte;
            functii.InregistreazaClientInBazaDeDate(comanda->IDUnicClient(), comanda->DateClient(), true);
            // The old row is read before it is deleted, because its CodUnicOferta is used again
            // below. An offer already registered under 57 is inserted again as 57, and one without
            // a row gets a newly generated code.
            const std::optional<TOfertaInTabel> veche = functii.OfertaEsteInTabelul(comanda->FIDUnicOferta, tabel);
            if (veche)
                date.ucDL.Execute(u"DELETE FROM %1 WHERE IDUnicOferta=:pIDUnicOferta"_s.arg(tabel),
                                  {u"pIDUnicOferta"_s, date.ValoareParamIDUnicOferta(comanda->FIDUnicOferta)});
            const TDateOferta& oferta = comanda->DateOferta();
            functii.InregistreazaDoarInTabelOferte(false, tabel, oferta.Dealer, oferta.CodPunctOfertare,
                                                   veche ? veche->CodUnicOferta : functii.GenereazaCodUnicOferta(),
                                                   *comanda);
        }
    });
}

// An automatic preview, or a call on behalf of NVTalvik, must not wait for a dialogue, so the
// dialogue pages are made invisible. Other pages keep their state, and without either condition
// nothing changes.
void TListare::AscundeDialogurile() {
    if (!Bifat(u"AutoPreview"_s) && !FCreareTab->FApelPentruNVTalvik) return;
    for (TfrxPage* pagina : FfrxReport1->Pages())
        if (dynamic_cast<TfrxDialogPage*>(pagina)) pagina->Visible = false;
}

// Tells template, engine and builder how this report runs, and computes the totals.
void TListare::PregatesteListarea() {
    const auto setare = [this](const QString& camp) { return CitesteCampText(cdsSetariRapoarte_Loc, camp); };
    Rapoarte_SetParam(u"TotalFerestreUsi"_s, QString::number(FCreareTab->CalculeazaNrFerUsiTotal(ListaComenziSel)));
    AscundeDialogurile();
    FNVEng->DefRapoarte()->FListaObj.clear();
    FNVEng->DefRapoarte()->ListaAccScript.clear();
    // Both texts start empty so that a template can read them in any report. CreazaTabelele fills
    // them later if the row asks for an offer or a glass order.
    Rapoarte_SetParam(u"TextIntroducere"_s, u""_s);
    Rapoarte_SetParam(u"TextIncheiere"_s, u""_s);
    FVarNV->swListProdDinOrice = true;
    FVarNV->swArticoleGoaleLaInceput = false;
    FVarNV->sDenSetariCNC = setare(u"SetareImplicitaCNC"_s);
    FVarNV->sDenSetariCNCVarianta = setare(u"SetareImplicitaCNCVarianta"_s);
    FVarNV->sCodSetariCNC.clear();
    // These two settings shape how the builder sums consumption, and they are set anew for each
    // listing so that the previous report's choice does not carry over.
    FCreareTab->FConsum_InsumeazaStrictDupaCod = Bifat(u"Consum_InsumeazaStrictDupaCod"_s);
    FCreareTab->Consum()->CampuriPtNeinsumare = setare(u"ListareConsumComenzi_CampuriPtNeinsumare"_s);

    // The total is calculated only if the row asks for it; otherwise a default TGreutateTermen
    // supplies both values, so the two variables below exist in every listing.
    const TGreutateTermen total = Bifat(u"CalculeazaGreutateTotala"_s)
                                      ? FCreareTab->CalculeazaGreutateTotala(ListaComenziSel)
                                      : TGreutateTermen{};
    Rapoarte_SetParam(u"GreutateTotalaKg"_s, FloatInText(total.Kg, FormatSettings()));
    Rapoarte_SetParam(u"TermenAprovizionare"_s, FloatInText(total.TermenAprovizionare, FormatSettings()));
}

// Every family of tables that the row flags is built, also after another was refused or cancelled.
TModalResult TListare::CreazaTabelele(int FiltruCodUnicElement) {
    TCreareTableleListare& tabele = *FCreareTab;
    const TComenzi& comenzi = ListaComenziSel;
    QString valutaFinala;
    TModalResult rezultat = mrOk;
    // A cancel sticks, otherwise the latest answer counts: mrOk, mrCancel, mrOk ends as mrCancel.
    // The families after a cancel still run, but cannot turn the result back.
    const auto raspuns = [&](TModalResult nou) {
        if (rezultat != mrCancel) rezultat = nou;
    };
    // For a family that lists one order, unless the second flag is set.
    const auto cerutPeOComanda = [&](const QString& camp, const QString& peMaiMulte = {}) {
        if (!Bifat(camp)) return false;
        if (ComandaSel || Bifat(peMaiMulte)) return true;
        FNVEng->ShowMessage(FNVEng->RS()->rsTrebuieSaFieAleasaDoarOOferta);
        raspuns(mrCancel);
        return false;
    };
    // Reads four flags that share a prefix: for "Oferta_" these are Oferta_ProfileSup,
    // Oferta_ProfileLcr, Oferta_ProfileImb and Oferta_IncludeAccExcluseDinCom.
    const auto optiuni = [&](const QString& prefix) {
        return TOptiuniListare{Bifat(prefix + u"ProfileSup"_s), Bifat(prefix + u"ProfileLcr"_s),
                               Bifat(prefix + u"ProfileImb"_s), Bifat(prefix + u"IncludeAccExcluseDinCom"_s)};
    };

    if (cerutPeOComanda(u"CreazaOfertare"_s)) {
        raspuns(
            tabele.CreazaTabelOfertare(ComandaSel, Dubiu, Bifat(u"TablouTamplarie"_s), optiuni(u"Oferta_"_s)).Rezultat);
        // Set whatever the answer of the builder was; ComandaSel is present here because
        // CreazaOfertare is asked for without a second flag.
        Rapoarte_SetParam(u"TextIntroducere"_s, ComandaSel->Introducere());
        Rapoarte_SetParam(u"TextIncheiere"_s, ComandaSel->Incheiere());
        Rapoarte_SetParam(u"OfertaCuMontajInclus"_s, CitesteCampText(cdsSetariRapoarte_Loc, u"OfertaCuMontajInclus"_s));
    }
    if (cerutPeOComanda(u"CreazaListareConsum"_s, u"ListareConsumComenzi"_s)) {
        // The first flag set decides. A row with both CreazaFisaFeronerie and CreazaConsumGreutate
        // gives tclFisaFer, and a row with none of the three gives tclConsum.
        const TTipCategoriiListare categorii = Bifat(u"CreazaFisaFeronerie"_s)      ? tclFisaFer
                                               : Bifat(u"CreazaDiverseCategorii"_s) ? tclDiverseCat
                                               : Bifat(u"CreazaConsumGreutate"_s)   ? tclGreutate
                                                                                    : tclConsum;
        // ComandaSel may be null here when ListareConsumComenzi is set, so the builder receives
        // the list and that flag beside it.
        tabele.CreazaTabelListareConsum(ComandaSel, comenzi, Dubiu, Bifat(u"ListareConsumComenzi"_s),
                                        Bifat(u"Consum_MetriInKg"_s), Bifat(u"Consum_ConsumElement"_s),
                                        Bifat(u"ListareConsumCuOpti"_s), categorii, valutaFinala,
                                        Bifat(u"ListareConsumComenzi_PerComanda"_s));
    }
    if (cerutPeOComanda(u"CreazaListareConsumMontaj"_s, u"ListareConsumMontajComenzi"_s))
        tabele.CreazaTabelListareConsumMontaj(ComandaSel, comenzi, Dubiu, Bifat(u"ListareConsumMontajComenzi"_s),
                                              valutaFinala);
    if (cerutPeOComanda(u"CreazaFormarePret"_s, u"FormarePretComenzi"_s)) {
        const bool faraAdausuri = Bifat(u"FormarePretFaraAdausuri"_s), inKg = Bifat(u"FormarePret_MetriInKg"_s);
        // The same flag that lets several orders through picks the summed table over the list. In
        // the other branch cerutPeOComanda has made sure that ComandaSel is set.
        if (Bifat(u"FormarePretComenzi"_s))
            tabele.CreazaTabelFormarePretInsumat(comenzi, Dubiu, faraAdausuri, inKg, valutaFinala);
        else
            tabele.CreazaTabelFormarePret(ComandaSel, Dubiu, faraAdausuri, inKg);
    }
    if (cerutPeOComanda(u"CreazaFormarePretFerUsi"_s))
        tabele.CreazaTabelFormarePretFerUsi(ComandaSel, Dubiu, Bifat(u"FormarePretFerUsiFaraAdausuri"_s),
                                            Bifat(u"FormarePretFerUsi_MetriInKg"_s));
    if (cerutPeOComanda(u"CreazaFormarePretAcc"_s))
        tabele.CreazaTabelFormarePretAcc(ComandaSel, Dubiu, Bifat(u"FormarePretAcc_MetriInKg"_s));
    if (cerutPeOComanda(u"CreazaFisaMontaj"_s, u"FisaMontaj_PeComenzi"_s))
        tabele.CreazaTabelFisaMontaj(ComandaSel, comenzi, optiuni(u"FisaMontaj_"_s),
                                     Bifat(u"FisaMontaj_IncludeArtLivratePeFer"_s));

    CreazaTabeleDeProductie(FiltruCodUnicElement);
    if (Bifat(u"CreazaComandaGeam"_s)) {
        // The condition is the same as for hiding the dialogue pages: a listing that runs by
        // itself must not stop for questions.
        const bool faraIntrebari = Bifat(u"AutoPreview"_s) || tabele.FApelPentruNVTalvik;
        raspuns(
            tabele.CreazaTabelComandaGeam(comenzi, Bifat(u"ComandaGeam_OBucataPerLinie"_s), faraIntrebari).Rezultat);
        // Comes after the offer, so when a row flags both, the texts of the glass order replace
        // those of the offer.
        Rapoarte_SetParam(u"TextIntroducere"_s, TextulFisierului(FVarNV->sRootPath + u"IntroducereComandaGeam.rtf"_s));
        Rapoarte_SetParam(u"TextIncheiere"_s, TextulFisierului(FVarNV->sRootPath + u"IncheiereComandaGeam.rtf"_s));
    }
    if (cerutPeOComanda(u"CreazaOptiGeam"_s)) {
        // The parameters are set here already, before the glass optimisation is built, and once
        // more at the end of the listing. The second pass does not write the two variables below,
        // so they keep their values.
        SeteazaParametriiRaportului();
        tabele.CreazaTabelOptiGeam(*ComandaSel);
        Rapoarte_SetParam(u"ListaNumereOpti"_s, OptiGeamBazaGlobal().ListaNumereOpti());
        Rapoarte_SetParam(u"AfiseazaNeAplicatInStoc"_s, u""_s);
    }
    return rezultat;
}

// The families that take any number of orders and ask nothing.
void TListare::CreazaTabeleDeProductie(int FiltruCodUnicElement) {
    TCreareTableleListare& tabele = *FCreareTab;
    const TComenzi& comenzi = ListaComenziSel;
    if (Bifat(u"CreazaDimGeam"_s)) tabele.CreazaTabelDimGeam(comenzi, Bifat(u"DimGeam_OBucataPerLinie"_s));
    // The only family that receives FiltruCodUnicElement; the filter has no effect on the other
    // tables of the report.
    if (Bifat(u"CreazaListaFerUsi"_s))
        tabele.CreazaTabelListaFerUsi(comenzi, Bifat(u"CreazaListaFerUsiXNrBuc"_s),
                                      Bifat(u"CreazaListaFerUsiXNrCadre"_s), FiltruCodUnicElement);
    if (Bifat(u"CreazaDimDebitare"_s)) tabele.CreazaTabelDimDebitare(comenzi);
    // The last argument is true only when ArticoleGoale is set and the listing is neither an
    // automatic preview nor a call for NVTalvik.
    if (Bifat(u"CreazaListareDimDebGen"_s))
        tabele.CreazaTabelDimDebDetaliat(
            comenzi, Bifat(u"DimDebGenDistinct"_s), Bifat(u"DimDebGenIDUnicProfilDistinct"_s),
            FNVEng->SetariNV()->SetariDiverse_cbxUnghiLaBolte,
            Bifat(u"ArticoleGoale"_s) && !Bifat(u"AutoPreview"_s) && !tabele.FApelPentruNVTalvik);
    if (Bifat(u"CreazaListaPozitiiImbinari"_s)) tabele.CreazaTabelListaPozitiiImbinari(comenzi);
    if (Bifat(u"CreazaListaDebitareProfile"_s)) tabele.CreazaTabelListaDebProfile(comenzi);
}
