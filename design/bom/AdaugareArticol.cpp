// The article adder, the one place where an order's consumption grows: it completes an article from the catalogue,
// applies the measured loss, adds price and weight to the totals, and writes or increases the article's rows.
#include "design/bom/Legaturi.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/Conversii.h"
#include "containers/BazaDateCDS.h"
#include "design/bom/ColoaneConsum.h"
#include "design/bom/rules/Regula.h"
#include "design/definitions/engine/FunctiiSimple.h"
#include "design/engine/NVEngine.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/localdb/settings/StringLists.h"
#include "design/orders/ComandaCFU.h"
#include "platform/base/Formate.h"
#include "platform/base/TextRules.h"

#include <QScopeGuard>

#include <cmath>
#include <limits>

namespace {

constexpr int UltimaOrdine = std::numeric_limits<int>::max();

// A consumption category and the place of its rows.
struct TCategorie {
    int Ordine = UltimaOrdine;
    QString Cod{}, Denumire{};
};

// Runs the writes on a row in edit and posts it; a failure leaves no edit behind.
template <class TScrie>
void ScrieRandul(TDataSet& tabel, TScrie scrie) {
    auto renunta = qScopeGuard([&] { tabel.Cancel(); });
    scrie();
    tabel.Post();
    renunta.dismiss();
}

// Stands on a colour's row: by code and name, else by name.
bool CautaCuloarea(TDataSet* culori, const QString& cod, const QString& nume) {
    return Cauta(culori, u"CodCuloare;Culoare"_s, {cod, nume}) || Cauta(culori, u"Culoare"_s, {nume});
}

} // namespace

// One call of AdaugaArticol.
class TAdaugareArticol {
public:
    TAdaugareArticol(TLegaturi& legaturi, const TArticolConsum& articol)
        : L(legaturi), A(articol), FRand(L.FColoane->Catalog(A.TabelOrigine)), Rand(*FRand) {
        FRezultat.CantitateFinala = A.Cantitate;
    }

    TLegaturi::TResultAdaugaArticol Adauga() {
        if ((Rand.ExConsum.Bifat() && !L.EsteAccesoriu) || A.Cantitate < -1e50 || !AreValoriPosibile())
            return FRezultat;
        CompleteazaCodurile();
        CitesteCatalogul();
        CitestePretul();
        CitesteAprovizionarea();
        AplicaPierdereaMasurata();
        AlegeCategoriile();
        if (!L.FIgnoraAdaugaArticol) AdaugaLaTotaluri(A.Cantitate, FCategorie.Cod);

        if (!L.FcdsCnsPart) throw EDatabaseError(u"Missing consumption table"_s);
        FConsum = L.FColoane->Consum(L.FcdsCnsPart);
        const bool exista = CautaRandulDeMarit();
        using enum TLegaturi::TTipModificareArticol;
        FRezultat.tma = exista ? Modificare : Adaugare;
        if (exista) FRezultat.CantitateInit_Anterioara = FConsum->CantitateInit.Value();
        if (!L.FIgnoraAdaugaArticol) Scrie(exista);
        return FRezultat;
    }

private:
    // ---- Completing the article ----

    // A loss of -100 % leaves nothing to divide by; the others would spoil every total that they touch.
    bool AreValoriPosibile() const {
        const auto refuza = [&](double valoare, const QString& camp) {
            L.Eroare(L.FRS->rsXParametrulXNuEsteDefinitPtX, {A.Cod + u' ' + A.Denumire, FloatInText(valoare), camp});
            return false;
        };
        if (!std::isfinite(A.Cantitate) || !std::isfinite(A.NrBuc)) return refuza(A.Cantitate, u"Cantitate"_s);
        if (!std::isfinite(A.PretCuTaxe)) return refuza(A.PretCuTaxe, u"Pret"_s);
        return std::abs(A.Pierdere + 100) > 1e-9 || refuza(A.Pierdere, u"ProcentPIERDERE"_s);
    }

    double FaraPierdere(double cantitate) const { return cantitate / (1 + A.Pierdere / 100); }

    QString CuCodCuloare(const QString& cod, QString* separator = nullptr) const {
        return L.FFunctiiNV->CodProfilCuSeparatie(cod, A.CodCuloare, A.TabelOrigine,
                                                  A.AProfil ? A.AProfil->Serie : QString(), separator);
    }

    void CompleteazaCodurile() {
        if (A.CodSimplu.isEmpty()) A.CodSimplu = A.Cod;
        TRama* rama =
            L.IOchi && L.FFunctiiNV->RO_ProfilSipca(Rand.Tip_Profil.Text()) ? L.IOchi->RamaInCareEste() : nullptr;
        if (rama) {
            rama->FCodBaghetaDinFunctii = A.CodSimplu;
            rama->FDenBaghetaDinFunctii = A.Denumire;
        }
        FSufix = Rand.SufixCod.Valoare();
        A.Cod = CuCodCuloare(A.Cod, &FSeparator) + FSufix.toString();
        if (const QString vechi = Rand.Cod_MagVechi.Text(); !vechi.isEmpty())
            FCodVechi = CuCodCuloare(vechi) + FSufix.toString();
        if (A.CodInitial.isEmpty()) A.CodInitial = A.Cod;
    }

    void CitesteCatalogul() {
        A.Denumire = L.TraduceTextConsum(A.Denumire);

        if (L.FunctiiCaAcc) FCategorie.Cod = Rand.CatConsumCaAcc.Text();
        if (FCategorie.Cod.isEmpty()) FCategorie.Cod = L.CategorieConsumExtern;
        if (FCategorie.Cod.isEmpty()) FCategorie.Cod = Rand.CategorieConsum.Text();

        if (A.MinuteNormare > 0) FMinute = A.MinuteNormare;
        if (A.MinuteNormare == 0) FMinute = Rand.MinuteNormare.Valoare();

        const bool gramajIntreg =
            Rand.Gramaj.EsteDeTip(ftInteger) || Rand.Gramaj.EsteDeTip(ftSmallint) || Rand.Gramaj.EsteDeTip(ftWord);
        if (gramajIntreg && !L.swExcludeGramajInConsum)
            FGramaj = A.AGramajPrestabilit >= 1 ? A.AGramajPrestabilit : Rand.Gramaj.Valoare();

        FLivrarePeFer = L.FswLivrarePeFer;
        if (!FLivrarePeFer.isValid() && Rand.LivrarePeFer.Exista()) FLivrarePeFer = Rand.LivrarePeFer.Bifat();
        if (Rand.CostOraMunca.Exista()) FLivrarePeFer = false; // labour

        FAprovizionare.TermenAprovizionare = Rand.TermenAprovizionare.Intreg();
        FAprovizionare.MinOrderQty = std::max(Rand.MinOrderQty.Real(), 0.0);
    }

    void CitestePretul() {
        const auto pret = A.TabelPretOrigine ? L.FColoane->Catalog(A.TabelPretOrigine) : FRand;
        const int laCuloriDiferite =
            A.AProfil && A.AProfil->CulAplDiferite() ? pret->TermenAprvzCulAplDiferite.Intreg() : 0;
        RidicaTermenul(laCuloriDiferite >= 1 ? laCuloriDiferite : pret->TermenAprovizionare.Intreg());
        FPret = L.PretSimplu.isValid() ? L.PretSimplu : pret->Pret.Valoare();
        FPierdereSeparata = pret->ProcentPierdInCatSeparat.Real() * FaraPierdere(A.Cantitate) / 100;
    }

    void RidicaTermenul(int zile) {
        FAprovizionare.TermenAprovizionare = std::max(FAprovizionare.TermenAprovizionare, zile);
    }

    // Supply term and minimum order quantity: the largest that article, price and colours ask for.
    void CitesteAprovizionarea() {
        if (A.TabelCulOrigine && !A.Culoare.isEmpty()) {
            const auto culoare = L.FColoane->Catalog(A.TabelCulOrigine);
            if ((culoare->TermenAprovizionare.Exista() || culoare->MinOrderQty.Exista()) &&
                CautaCuloarea(A.TabelCulOrigine, A.AProfil ? A.AProfil->CulBaza.CodCuloare : A.CodCuloare,
                              A.AProfil ? A.AProfil->CulBaza.Culoare : A.Culoare)) {
                RidicaTermenul(culoare->TermenAprovizionare.Intreg());
                FAprovizionare.MinOrderQty = std::max(FAprovizionare.MinOrderQty, culoare->MinOrderQty.Real());
            }
        }
        if (A.TabelCulAplOrigine && A.AProfil) {
            const auto aplicate = L.FColoane->Catalog(A.TabelCulAplOrigine);
            for (const TCuloare* culoare : {&A.AProfil->CulAplInt, &A.AProfil->CulAplExt, &A.AProfil->CulAplFlt})
                if (aplicate->TermenAprovizionare.Exista() && !culoare->Culoare.isEmpty() &&
                    CautaCuloarea(A.TabelCulAplOrigine, culoare->CodCuloare, culoare->Culoare))
                    RidicaTermenul(aplicate->TermenAprovizionare.Intreg());
        }
        if (L.MinOrderQtyExtern > 0) FAprovizionare.MinOrderQty = L.MinOrderQtyExtern;

        if (Rand.FunctieTermenAprovizionare.Text().isEmpty()) return;
        const TPastreazaVedere randul(*A.TabelOrigine); // the function may search the catalogue
        FAprovizionare =
            L.FunctieTermenAprovizionareProfil(A.AProfil, FAprovizionare, A.TabelOrigine, L.INod, L.INodWarn);
    }

    // The loss that the optimisation measured replaces the catalogue's.
    void AplicaPierdereaMasurata() {
        if (L.swCantitateAjustataDejaDinOptiPtConsum) return;
        const TDataSet* pierderi = nullptr;
        if (L.cdsPierderiP_Locate(A.UM, A.CodSimplu, A.Culoare, FSufix))
            pierderi = L.FcdsPierderiP.get();
        else if (SameName(A.UM, u"mp"_s) && L.FcdsPierderiG->FindKey({A.CodSimplu}))
            pierderi = L.FcdsPierderiG.get();
        if (!pierderi) return;

        const double neta = FaraPierdere(A.Cantitate);
        A.Pierdere = pierderi->FieldByName(u"Pierdere"_s).AsFloat();
        FCantitateOptimizata = FRezultat.CantitateFinala = A.Pierdere > 0 ? neta * (1 + A.Pierdere / 100) : neta;
        if (!L.FSetariNV->OptiPtConsumInCategorieSeparata) A.Cantitate = FCantitateOptimizata;
    }

    void AlegeCategoriile() {
        TDataSet* categorii = L.TabLeg.cdsCatAdausuri;
        const bool gasita = Cauta(categorii, u"Cod"_s, {FCategorie.Cod});
        if (gasita) {
            const auto rand = L.FColoane->Catalog(categorii);
            FCategorie.Ordine = rand->Ordine.Intreg();
            FCategorie.Denumire = rand->Denumire.Text();
        } else {
            L.Eroare(L.FRS->rsXNuExistaCategorieConsumX, {A.Cod, A.Denumire, FCategorie.Cod});
        }

        const auto derivata = [&](const QString& sufix, int decalaj, int ordineFaraCategorie) {
            const qint64 ordine = gasita ? qint64(FCategorie.Ordine) + decalaj : ordineFaraCategorie;
            return TCategorie{int(std::min<qint64>(ordine, UltimaOrdine)), FCategorie.Cod + sufix,
                              FCategorie.Cod + sufix};
        };
        if (L.FSetariNV->OptiPtConsumInCategorieSeparata && FCantitateOptimizata > 0)
            FCategorieOpti = derivata(u"_Opti"_s, 2'000'000, UltimaOrdine - 1'000'000);
        if (FPierdereSeparata != 0) FCategoriePierdere = derivata(u"_Loss"_s, 3'000'000, UltimaOrdine - 2'000'000);
        if (L.swExcludeMaterialeDinPret && L.FSetariNV->ConsumSiOferta_cbxNotInPrice) {
            FCategorie = derivata(u"_NotInPrice"_s, 1'000'000, UltimaOrdine - 1);
            if (A.PretCuTaxe == 0) A.Valuta = u"0"_s;
        }
        if (L.FunctiiCaAcc) {
            FCategorie = derivata(u"_FunctiiCaAcc"_s, 0, 0);
            FCategorie.Ordine = UltimaOrdine - 2;
        }
    }

    // ---- Totals ----

    // What one unit of the article's currency is worth in the base currency; 0, with a message, when that is unknown.
    double Curs() const {
        const TStringList& valute = L.FNVEng->StrLists()->ListaValute;
        const QString baza = valute.IsEmpty() ? QString() : valute[0];
        if (A.Valuta == baza) return 1;

        const TComandaCFU* comanda = L.ComandaCurenta();
        TDataSet* cursuri = comanda ? comanda->FTabelValute.get() : nullptr;
        if (!cursuri || !cursuri->Active() || cursuri->IsEmpty()) cursuri = &L.FTabConsDeb->cdsValutaEx;
        const auto coloane = L.FColoane->Catalog(cursuri);
        const auto lipsa = [&](const QString& mesaj, const QString& valuta) {
            L.Eroare(u"%s %s: "_s + mesaj, {A.Cod, A.Denumire, valuta});
            return 0.0;
        };

        if (!Cauta(cursuri, u"Denumire"_s, {baza})) return lipsa(L.FRS->rsNuExistaXInTabelulDeValuta, baza);
        const double valoareBaza = coloane->Valoare.Real();
        if (std::abs(valoareBaza) <= 1e-10) return lipsa(L.FRS->rsValutaDeBazaXAreValoarea0, baza);
        if (Cauta(cursuri, u"Denumire"_s, {A.Valuta}) && coloane->Valoare.Real() != 0)
            return coloane->Valoare.Real() / valoareBaza;
        return A.PretCuTaxe == 0 ? 0 : lipsa(L.FRS->rsNuExistaXInTabelulDeValuta, A.Valuta);
    }

    void AdaugaLaTotaluri(double cantitate, const QString& categorie) {
        const double pret = cantitate * A.PretCuTaxe * Curs();
        const bool cantareste =
            FGramaj.isValid() && A.Pierdere != -100 && Cauta(&L.FTabConsDeb->cdsCatListGreutate, u"Cod"_s, {categorie});
        const double greutate = cantareste ? FGramaj.toDouble() / 1000 * FaraPierdere(cantitate) : 0;
        L.FTotalElm.Pret += pret;
        L.FTotalElm.GreutateKg += greutate;
        if (!L.FswSeCalculezaPretTotal) return;
        L.FPretTotal += pret;
        L.FPretTotalCat[categorie] += pret;
        L.FGreutateTotalaKg += greutate;
    }

    // ---- Rows ----

    bool CautaInConsum(int ordine, const QString& cod) const {
        TClientDataSet& consum = *L.FcdsCnsPart;
        const QString cheie = u"OrdineCat;Cod_Mag"_s;
        return consum.IndexFieldNames().startsWith(cheie, Qt::CaseInsensitive) ? consum.FindKey({ordine, cod})
                                                                               : consum.Locate(cheie, {ordine, cod});
    }

    bool CautaInElemente(int ordine) const {
        return Cauta(L.FcdsCnsElmPart, u"SubPozitie2;OrdineCat;Cod_Mag"_s, {L.sSubPozitie2, ordine, A.Cod});
    }

    // Stands on the row that the article increases. When it may not join the row of its code, it gets a code of its own.
    bool CautaRandulDeMarit() {
        if (!CautaInConsum(FCategorie.Ordine, A.Cod)) return false;

        bool sePotriveste = true;
        if (A.DubleazaArticol)
            sePotriveste = (FConsum->Denumire.AsString() == A.Denumire ||
                            L.FcdsCnsPart->Locate(u"Cod_Mag;Denumire"_s, {A.Cod, A.Denumire})) &&
                           std::abs(FConsum->PretCuTaxe.AsFloat() - A.PretCuTaxe) <= 0.001;
        if (FLivrarePeFer.isValid() && FLivrarePeFer.toBool() != FConsum->LivrarePeFer.AsBoolean())
            sePotriveste = false;
        if (sePotriveste) return true;

        const QString cod = A.Cod;
        int numar = 0;
        do A.Cod = cod + u'_' + IntInText(++numar);
        while (CautaInConsum(FCategorie.Ordine, A.Cod));
        return false;
    }

    void Scrie(bool exista) {
        TDataSet& consum = *L.FcdsCnsPart;
        if (exista) {
            consum.Edit();
            ScrieRandul(consum, [&] { MaresteCuPierdere(consum, *FConsum); });
        } else {
            consum.Append();
            ScrieRandul(consum, [&] { RandNou(*FConsum); });
        }
        if (L.FcdsCnsElmPart) ScrieElementul(*L.FcdsCnsElmPart);
        AdaugaLaPretulCategoriei(A.Cantitate);

        if (FCategorieOpti) {
            const double diferenta = FCantitateOptimizata - A.Cantitate;
            ScrieSeparat(*FCategorieOpti, diferenta, false);
            AdaugaLaTotaluri(diferenta, FCategorieOpti->Cod);
        }
        if (FCategoriePierdere) ScrieSeparat(*FCategoriePierdere, FPierdereSeparata, true);
    }

    static void PuneCategoria(const TColoaneConsum& c, const TCategorie& categorie) {
        c.OrdineCat.SetAsInteger(categorie.Ordine);
        c.Categorie.SetAsString(categorie.Cod);
        c.DenCategorie.SetAsString(categorie.Denumire);
    }

    static void Pune(TField& camp, TField& initial, double valoare) {
        camp.SetAsFloat(valoare);
        initial.SetAsFloat(valoare);
    }

    void Mareste(const TColoaneConsum& c, double cantitate) const {
        Pune(c.Cantitate, c.CantitateInit, c.Cantitate.AsFloat() + cantitate);
        Pune(c.NrBuc, c.NrBucInit, c.NrBuc.AsFloat() + A.NrBuc);
    }

    void MaresteCuPierdere(TDataSet& tabel, const TColoaneConsum& c) const {
        if (c.ProcentPierdere.AsFloat() != A.Pierdere)
            RecalculeazaProcentPierdereLaAdaugare(tabel, A.Pierdere, A.Cantitate);
        Mareste(c, A.Cantitate);
        if (A.SuprafataVopsire > 0) c.SuprafataVopsire.SetAsFloat(c.SuprafataVopsire.AsFloat() + A.SuprafataVopsire);
    }

    // What this call brings, on a new row.
    void PuneCantitatile(const TColoaneConsum& c) const {
        Pune(c.Cantitate, c.CantitateInit, A.Cantitate);
        Pune(c.NrBuc, c.NrBucInit, A.NrBuc);
        c.ProcentPierdere.SetAsFloat(A.Pierdere);
        c.Gramaj.SetValue(FGramaj);
        if (A.SuprafataVopsire > 0) c.SuprafataVopsire.SetAsFloat(A.SuprafataVopsire);
        c.GrupaAccesoriu.SetValue(L.GrupaAccesoriu);
        c.IndexAccesoriu.SetValue(L.IndexAccesoriu);
    }

    void RandNou(const TColoaneConsum& c) const {
        c.Pozitie.SetAsInteger(A.Pozitie);
        c.Produs.SetAsString(A.Produs);
        PuneCategoria(c, FCategorie);
        PuneCodurile(c);
        PuneCantitatile(c);
        PuneDateleCatalogului(c);
        PuneCentralizarea(c);

        c.Denumire.SetAsString(A.Denumire);
        c.UM.SetAsString(A.UM);
        c.CantitateStr.SetAsString(A.CantStr);
        c.CantitateStrEngleza.SetAsString(A.CantStrEngleza);
        c.Pret.SetValue(FPret);
        Pune(c.PretCuTaxe, c.PretCuTaxeInitial, A.PretCuTaxe);
        c.Valuta.SetAsString(A.Valuta);
        c.ValutaInitial.SetAsString(A.Valuta);
        c.LivrarePeFer.SetValue(FLivrarePeFer);
        c.TermenAprovizionare.SetAsInteger(FAprovizionare.TermenAprovizionare);
        c.MinOrderQty.SetAsFloat(FAprovizionare.MinOrderQty);
        c.Origine_cdsArticoleMontaj.SetAsBoolean(L.FOrigine_cdsArticoleMontaj);
        c.EsteAccesoriu.SetAsBoolean(L.EsteAccesoriu);
        c.PretFaraFormarePret.SetValue(L.PretFaraFormarePret);
    }

    void PuneCodurile(const TColoaneConsum& c) const {
        c.CodSimplu.SetAsString(A.CodSimplu);
        c.SufixCod.SetValue(FSufix);
        c.Cod_Mag.SetAsString(A.Cod);
        if (A.CodInitial != A.Cod) c.Cod_Mag_Initial.SetAsString(A.CodInitial);
        c.Cod_Mag_Initial2.SetAsString(A.CodInitial);
        c.Cod_MagVechi.SetAsString(FCodVechi);
        c.Culoare.SetAsString(A.Culoare);
        c.CodCuloare.SetAsString(L.CodCuloareDoarInTabel_Extern.isEmpty() ? A.CodCuloare
                                                                          : L.CodCuloareDoarInTabel_Extern);
        if (A.AProfil) c.CodCuloareSeparator.SetAsString(A.AProfil->CodCuloareCompletaSeparator());
        c.SeparatorCodCul.SetAsString(FSeparator);
    }

    void PuneDateleCatalogului(const TColoaneConsum& c) const {
        const auto realDin = [](const TCampCatalog& camp) { return camp.EsteDeTip(ftFloat) ? camp.Real() : 0; };
        const double lungBara = realDin(Rand.LungBara);
        c.DenumireSimpla.SetAsString(Rand.Denumire.Exista() ? Rand.Denumire.Text() : A.Denumire);
        c.Impachetare.SetAsFloat(realDin(Rand.Impachetare));
        PuneBifa(c.RotunjesteLaImpachetare, Rand.RotunjesteLaImpachetare);
        c.LungBara.SetAsFloat(lungBara != 0 ? lungBara : Rand.Lungime.Real() / 1000);
        c.Marca.SetAsString(Rand.Marca.Text());
        c.TipArticol.SetAsString((Rand.TipArticol.Exista() ? Rand.TipArticol : Rand.Tip_Profil).Text());
        c.Furnizor.SetAsString((Rand.Furnizor.Exista() ? Rand.Furnizor : Rand.DenumireFurnizor).Text());
        PuneBifa(c.FisaMontaj, Rand.FisaMontaj);
        PuneBifa(c.MaterialeMontaj, Rand.MaterialeMontaj);
        c.ArticolFeronerie.SetAsBoolean(Rand.InaltimeManer.Exista());
        if (Rand.PerimetruVopsire.Real() > 0) c.PerimetruVopsire.SetAsFloat(Rand.PerimetruVopsire.Real());
    }

    // A mark of the catalogue, in the form of the column that takes it.
    static void PuneBifa(TField& camp, const TCampCatalog& bifa) {
        if (camp.DataType() == ftBoolean)
            camp.SetAsBoolean(bifa.Bifat());
        else
            camp.SetAsString(bifa.Text());
    }

    // The groups by which listings sum; "X" stands for the article's name.
    void PuneCentralizarea(const TColoaneConsum& c) const {
        const auto pune = [&](TField& camp, const QString& grupa) {
            camp.SetAsString(SameName(grupa, u"X"_s) ? A.Denumire : grupa);
        };
        pune(c.CatCentralizMontaj,
             L.CatCentralizMontajExtern.isEmpty() ? Rand.CatCentralizMontaj.Text() : L.CatCentralizMontajExtern);
        pune(c.Cat1Centralizator, Rand.Cat1Centralizator.Text());
        pune(c.Cat2Centralizator, Rand.Cat2Centralizator.Text());
        pune(c.Cat3Centralizator, Rand.Cat3Centralizator.Text());
        pune(c.GrupaCentraliz0, Rand.GrupaCentraliz0.Text());
        pune(c.GrupaCentraliz1, Rand.GrupaCentraliz1.Text());
        pune(c.GrupaCentraliz2, Rand.GrupaCentraliz2.Text());
        pune(c.GrupaCentraliz3, Rand.GrupaCentraliz3.Text());
    }

    void ScrieElementul(TDataSet& elemente) {
        const auto comune = L.FColoane->Consum(&elemente);
        const auto proprii = L.FColoane->Element(&elemente);
        const bool exportat = Rand.ExportPomex.Bifat() || Rand.ExportNVTalvik.Bifat(); // always gets a row of its own
        if (!exportat && CautaInElemente(FCategorie.Ordine)) {
            elemente.Edit();
            ScrieRandul(elemente, [&] {
                MaresteCuPierdere(elemente, *comune);
                TField& total = proprii->MinuteNormareTotal;
                if (FMinute.isValid()) total.SetAsFloat(total.AsFloat() + FMinute.toDouble() * A.NrBuc);
            });
            return;
        }
        elemente.Append();
        ScrieRandul(elemente, [&] {
            const TDataSet& consum = *L.FcdsCnsPart;
            for (int i = 0; i < consum.FieldCount(); ++i)
                if (!consum.Fields(i).IsNull()) elemente.Fields(i).SetValue(consum.Fields(i).Value());
            comune->SuprafataVopsire.Clear(); // the consumption row holds that of all elements
            PuneCantitatile(*comune);
            ElementNou(*proprii);
        });
    }

    void ElementNou(const TColoaneElement& c) {
        c.ID.SetAsLargeInt(++L.FID_ConsumElement);
        c.PozitieFerUsa.SetAsInteger(L.PozitieFerUsa);
        c.SubPozitie.SetAsString(L.sSubPozitie);
        c.SubPozitie2.SetAsString(L.sSubPozitie2);
        c.PrimulCodUnicElement.SetAsInteger(L.FPrimulCodUnicElement);
        c.NrBucTotalElement.SetAsInteger(L.FNrBucTotalElement);
        c.MinuteNormare.SetValue(FMinute);
        if (FMinute.isValid()) c.MinuteNormareTotal.SetAsFloat(FMinute.toDouble() * A.NrBuc);
        c.IDUnicProfil.SetValue(L.IDUnicProfil);
        c.NrRama.SetValue(L.NrRama);
        c.NrTermopan.SetValue(L.NrTermopan);
        if (A.X > 0) c.X.SetAsInteger(A.X);
        if (A.Y > 0) c.Y.SetAsInteger(A.Y);
        if (Rand.ExportPomex.Bifat()) c.ExportPomex.SetAsBoolean(true);
        if (Rand.ExportNVTalvik.Bifat()) c.ExportNVTalvik.SetAsBoolean(true);
    }

    // Adds the quantity's value under the category and currency of the current consumption row.
    void AdaugaLaPretulCategoriei(double cantitate) const {
        TDataSet* preturi = L.FcdsPretPerCatPart;
        if (!preturi) return;
        const QString categorie = FConsum->Categorie.AsString(), valuta = FConsum->Valuta.AsString();
        const bool exista = Cauta(preturi, u"Categorie;Valuta"_s, {categorie, valuta});
        exista ? preturi->Edit() : preturi->Append();
        ScrieRandul(*preturi, [&] {
            if (!exista) {
                ScrieCampText(*preturi, u"Categorie"_s, categorie);
                ScrieCampText(*preturi, u"Valuta"_s, valuta);
            }
            TField& valoare = preturi->FieldByName(u"PretCuTaxe"_s);
            valoare.SetAsFloat(valoare.AsFloat() + cantitate * FConsum->PretCuTaxe.AsFloat());
        });
    }

    // Books a loss under a category of its own, in copies of the article's rows.
    void ScrieSeparat(const TCategorie& categorie, double cantitate, bool faraProcent) {
        const auto scrie = [&](TDataSet& tabel, bool exista) {
            const auto c = L.FColoane->Consum(&tabel);
            exista ? tabel.Edit() : DuplicaInregistrarea(tabel);
            ScrieRandul(tabel, [&] {
                if (exista) return Mareste(*c, cantitate);
                PuneCategoria(*c, categorie);
                Pune(c->Cantitate, c->CantitateInit, cantitate);
                c->SuprafataVopsire.Clear(); // the article's own row holds all of it
                if (faraProcent) c->ProcentPierdere.SetAsFloat(0);
                if (&tabel != L.FcdsCnsElmPart) return;
                const auto element = L.FColoane->Element(&tabel);
                element->ExportPomex.Clear();
                element->ExportNVTalvik.Clear();
            });
        };
        scrie(*L.FcdsCnsPart, CautaInConsum(categorie.Ordine, A.Cod));
        if (L.FcdsCnsElmPart) scrie(*L.FcdsCnsElmPart, CautaInElemente(categorie.Ordine));
        AdaugaLaPretulCategoriei(cantitate);
    }

    TLegaturi& L;
    TArticolConsum A;
    const std::shared_ptr<const TColoaneCatalog> FRand;
    const TColoaneCatalog& Rand; // the article's catalogue row
    std::shared_ptr<const TColoaneConsum> FConsum;

    TLegaturi::TResultAdaugaArticol FRezultat;
    TCategorie FCategorie;
    std::optional<TCategorie> FCategorieOpti, FCategoriePierdere; // when that loss is booked apart
    TAprovizionare FAprovizionare;
    QString FSeparator, FCodVechi;
    QVariant FSufix, FMinute, FGramaj, FLivrarePeFer, FPret; // Null where the catalogue says nothing
    double FCantitateOptimizata = 0, FPierdereSeparata = 0;
};

std::shared_ptr<TColoaneCunoscute> TLegaturi::ColoaneNoi() { return std::make_shared<TColoaneCunoscute>(); }

TLegaturi::TResultAdaugaArticol TLegaturi::AdaugaArticol(const TArticolConsum& Articol) {
    return TAdaugareArticol(*this, Articol).Adauga();
}
