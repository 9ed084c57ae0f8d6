// The hardware of a sash on the cutting list: rods that are cut to length, and the articles that are fitted to the sash.
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/ListeTexte.h"
#include "KSComponents/text/Numere.h"
#include "containers/BazaDateCDS.h"
#include "containers/NVTrsStringsV2.h"
#include "design/calculation/cutting/CalculareDimDebitare.h"
#include "design/calculation/cutting/RanduriFeronerie.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/model/opening/Ochi.h"
#include "design/model/opening/TabelSetFeronerie.h"
#include "design/model/ring/Rama.h"
#include "design/model/window/FereastraUsa.h"

#include <QRegularExpression>

// One row of a hardware set, on its leaf.
struct TCalculareDimDebGen::TLocFeronerie {
    TOchi& Canat; // the opening that holds the leaf
    TPozitieProfilSDSJ Latura;
    int Cantitate;
    bool Modificat; // by hand
};

namespace {

// Given to the piece as its width, since a rod has no profile to take one from.
constexpr double LatimeTija = 20;

TOchi& CanatulRandului(TOchi& ochi, const TRandFeronerie& rand) {
    // A row meant for the inactive leaf falls back on the given opening when there is no such
    // leaf.
    TOchi* inactiv = rand.CanatInactiv ? ochi.OchiInactivOricare() : nullptr;
    return inactiv ? *inactiv : ochi;
}

bool EsteVariabil(const TDataSet& articol) { return CitesteCampBool(articol, u"Variabil"_s, false); }

// Returns the codes of a group's articles for a sash that opens inwards or outwards.
QStringList CoduriGrupa(const TDataSet& grupa, bool spreInterior) {
    static const QRegularExpression separatori(u"[\\s,\"]+"_s);
    // The line break keeps the last code of the first field apart from the first code of the
    // second. Spaces, commas and quotes separate as well, so "A1", "B2" gives A1 and B2.
    const QString text = CitesteCampText(grupa, u"Functii"_s) + u'\n' +
                         CitesteCampText(grupa, spreInterior ? u"GrupaCcvInt"_s : u"GrupaCcvExt"_s);
    return text.split(separatori, Qt::SkipEmptyParts);
}

const TProfil& ProfilSauCelDeSus(const TProfil* profil, const TProfil* deSus) {
    // A missing profile or one without a code is replaced by the top one, which is read without a
    // test and so must exist.
    return profil && !profil->Cod.isEmpty() ? *profil : *deSus;
}

} // namespace

// ---- Rods ----

void TCalculareDimDebGen::AdaugaProfileDinSetFeronerie(TOchi& Ochi) {
    const std::vector<TRandFeronerie> set = RanduriFeronerie(Ochi.FcdsSetFer.get());
    for (const TRandFeronerie& rand : set)
        if ((rand.UM == u"ml"_s || rand.UM == u'm') && rand.LungDinDesen > 0 && rand.Cantitate > 0)
            AdaugaTija(CanatulRandului(*Ochi.OchiActivOricare(), rand), rand, set);
}

void TCalculareDimDebGen::AdaugaTija(TOchi& Ochi, const TRandFeronerie& Tija, const std::vector<TRandFeronerie>& Set) {
    const TPozitieProfilSDSJ pozitie = FFunctiiNV.PozProfilDinPozitieProfilRO(Tija.PozProfilRO);
    const TPiniPeTija pini = PozitiiPiniPeTija(Tija, Set);
    TDate_DimDebGen rand;
    rand.PozProfilSimpluRO = FFunctiiNV.PozitieProfilRO(pozitie, DG.FerUsa->DesenVedereExterior());
    rand.CotePeProfil = pini.Cote;
    rand.PiesePeProfil = pini.Piese;

    // Emptied before Piesa is called, so that the new piece takes nothing over from the profile
    // that was handled last.
    DG.Profil.Reset();
    DG.swInversareProfilIntExt = false;
    TPiesaDebitare piesa = Piesa();
    piesa.swEsteProfil = true;
    piesa.Ordine = odTija;
    piesa.Cod = Tija.Cod;
    piesa.UM = u"ml"_s;
    // A rod that is not in the catalogue is still written, with its code and length but without a
    // name or a consumption rule.
    if (CautaArticol(FTab.cdsArticoleFeronerie, Tija.Cod)) {
        piesa.Denumire = CitesteCampText(FTab.cdsArticoleFeronerie, u"Denumire"_s);
        rand.OptiPtConsum = TipAjustareConsumDinText(CitesteCampText(FTab.cdsArticoleFeronerie, u"OptiPtConsum"_s));
    }
    piesa.PozProfilSimplu = FFunctiiNV.PozitieProfilTradus(rand.PozProfilSimpluRO);
    piesa.PozProfil = DG.FerUsa->NrPrimeiUmpluturiStr(&Ochi, false, pozitie) + piesa.PozProfilSimplu;
    piesa.Dim = TDimensiuni_DimDebGen::Dreapta(Tija.LungDinDesen, LatimeTija);
    // The second length is the full one too, with no offsets taken off at the ends.
    piesa.Dim.LungO = Tija.LungDinDesen;
    piesa.ListaSertar = DG.ID_CCV;
    piesa.GrupaInSertar = gsJos;
    piesa.PrimulCodUnicElement = DG.FerUsa->CodUnicElement();
    AdaugaInDimDebGen(piesa, rand);
}

// ---- Articles that are fitted to the sash ----

void TCalculareDimDebGen::AdaugaFeronerieVariabila(TOchi& Ochi) {
    if (!Ochi.FcdsSetFer) return;
    DG.Ochi = &Ochi;
    // The index sets the order in which the rows are read, so it must come before
    // RanduriFeronerie.
    Ochi.FcdsSetFer->SetIndexFieldNames(IndexSetFeronerie);
    TDataSet& articole = FTab.cdsArticoleFeronerie;
    for (const TRandFeronerie& rand : RanduriFeronerie(Ochi.FcdsSetFer.get())) {
        TOchi& canat = CanatulRandului(Ochi, rand);
        const TPozitieProfilSDSJ latura = FFunctiiNV.PozitieLaturaDupaCampulLaturaFero(rand.Latura, canat);
        // A row without a side is placed at the top. The quantity is rounded to a whole number, so
        // 0.2 becomes 0 and writes nothing, while the test for a change by hand compares the
        // unrounded values.
        const TLocFeronerie loc{canat, latura == ppNu ? ppSus : latura, RotunjesteLaIntreg(rand.Cantitate),
                                rand.Cantitate != rand.CantitateInit};
        AdaugaArticolVariabil(loc, rand.Cod, false);
        for (const QString& blocator : RanduriInListaStringuri(rand.CoduriBlocatori))
            if (loc.Cantitate != 0 && CautaArticol(articole, blocator) && EsteVariabil(articole))
                ScrieArticolFeronerie(loc, blocator);
    }
}

void TCalculareDimDebGen::AdaugaArticolVariabil(const TLocFeronerie& Loc, const QString& Cod, bool DinGrupa) {
    TDataSet& articole = FTab.cdsArticoleFeronerie;
    if (!CautaArticol(articole, Cod)) return;
    // Comes before the next test, so an article that is not variable, or has a quantity of 0, is
    // still checked.
    VerificaArticolFeronerie(Loc, Cod);
    if (!EsteVariabil(articole) || Loc.Cantitate == 0) return;
    // A group is opened one level deep: an article reached through a group is written itself, even
    // if it is marked as a group. This keeps groups that name each other from looping.
    if (DinGrupa || CitesteCampText(articole, u"Utilizare"_s) != u"!GROUP"_s) return ScrieArticolFeronerie(Loc, Cod);
    // The codes are collected before the loop starts, because each call moves the table away from
    // the group's record.
    for (const QString& cod : CoduriGrupa(articole, DG.Ochi->DeschidereInterior()))
        AdaugaArticolVariabil(Loc, cod, true);
}

// Tells of the current article when it does not suit the sash, or the profile beside the sash.
void TCalculareDimDebGen::VerificaArticolFeronerie(const TLocFeronerie& Loc, const QString& Cod) {
    const TDataSet& articol = FTab.cdsArticoleFeronerie;
    // Returns true once a message was added, which lets the sash check end the method.
    const auto refuza = [&](const QString& camp, const TProfil& profil, const QString& mesaj) {
        if (TextInRanduriSauGol(profil.Cod, CitesteCampText(articol, camp))) return false;
        AdaugaMesajDebitare(
            DG.Nod, mesaj,
            {Cod + u"  "_s + CitesteCampText(articol, u"Denumire"_s), profil.Cod + u"  "_s + profil.Denumire});
        return true;
    };
    TRama* ccv = Loc.Canat.FRama.get();
    // At most one message comes from one article: if the sash profile does not suit, the profile
    // beside it is not looked at. A leaf without its own frame goes straight to the second check.
    if (ccv && refuza(u"CerceveleAcceptate"_s, ProfilSauCelDeSus(ccv->PProfilLatura(Loc.Latura), ccv->PProfilSus()),
                      FRS.rsArticolFeronerieXIncompCuCcvX))
        return;
    refuza(u"TocuriAcceptate"_s, ProfilSauCelDeSus(Loc.Canat.PProfilLatura(Loc.Latura), Loc.Canat.PProfilSus()),
           FRS.rsArticolFeronerieXIncompCuTocSauBndX);
}

// Of the current article.
void TCalculareDimDebGen::ScrieArticolFeronerie(const TLocFeronerie& Loc, const QString& Cod) {
    // The fields come from the current record while the code is passed in, so the caller must just
    // have searched for this very code.
    const TDataSet& articol = FTab.cdsArticoleFeronerie;
    TPiesaDebitare piesa = Piesa();
    piesa.TipProfilConsDeb = u"Feronerie"_s;
    piesa.Ordine = odFeronerie;
    piesa.NrRama = 0;
    piesa.NrBucPiesa = Loc.Cantitate;
    piesa.UM = CitesteCampText(articol, u"UM"_s);
    piesa.Culoare = CitesteCampText(articol, u"Culoare"_s);
    // Builds one text: the number of the leaf's first filling with the side, two spaces, the code,
    // a space and the translated name.
    piesa.Feronerie = DG.FerUsa->NrPrimeiUmpluturiStr(&Loc.Canat, false, Loc.Latura) + u"  "_s + Cod + u' ' +
                      TraduceTextDebitare(CitesteCampText(articol, u"Denumire"_s));
    piesa.ID_Rama = Loc.Canat.RamaInCareEste()->FID_RamaSudura;
    // A fresh row for each article, so the mark of a change by hand does not pass to the next one.
    TDate_DimDebGen rand;
    rand.FeronerieModif = Loc.Modificat;
    AdaugaInDimDebGen(piesa, rand);
}
