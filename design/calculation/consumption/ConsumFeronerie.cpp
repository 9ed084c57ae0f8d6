// The hardware set of one sash: each article with its link text and the labour of mounting it, groups and blocking pieces
// taken apart, and the checks that the articles suit the profiles and the window's hardware colour.
#include "design/calculation/consumption/ElementeConsum.h"

#include "KSComponents/text/ListeTexte.h"
#include "containers/BazaDateCDS.h"
#include "design/bom/ColoaneConsum.h"
#include "design/bom/rules/Regula.h"

#include <QScopedValueRollback>

namespace {

// Marks a row that has no length in the drawing. It differs from 0, which counts as a mistake on a
// metre article with a side, and it is compared exactly, so it has to stay a whole number.
constexpr double FaraLungime = -100000; // in the set's "LungDinDesen"
const QString Functii = u"Functii"_s, Denumire = u"Denumire"_s;

struct TRandSet {
    QString Cod;
    double Cantitate, Lungime; // the length from the drawing, mm
    // Tells whether the row names a side at all. Latura cannot tell, as it falls back to ppSus.
    bool AreLatura;
    TPozitieProfilSDSJ Latura;
};

QString CodSiDenumire(const QString& cod, const QString& denumire) { return cod + u"  "_s + denumire; }

// Calculeaza walks the set's rows, keeps the current one in FRand and charges its codes. The
// catalogue table FArticole is the shared state: a lookup moves its cursor, and the methods that
// follow read whatever row it stands on.
class TConsumFeronerie {
public:
    TConsumFeronerie(TContextConsum& context, TOchi& ochi, const QString& subPozitieToc, int nrRamaToc)
        : c(context), FOchi(ochi), FFereastra(*ochi.FParinteFereastraUsa), FArticole(c.FTab.cdsArticoleFeronerie),
          FSubPozitieToc(subPozitieToc), FNrRamaToc(nrRamaToc), FNrBuc(FFereastra.NrBucatiTotal()),
          FCampManopera(ochi.FFeronerie[1] == u"Fereastra" ? u"CodManoperaFer"_s : u"CodManoperaUsa"_s),
          FLipsesteCuloarea(CereCuloareaImplicita()) {}

    void Calculeaza() {
        TDataSet& set = *FOchi.FcdsSetFer;
        const TCampCatalog cod(&set, u"Cod"_s), cantitate(&set, u"Cantitate"_s), lungime(&set, u"LungDinDesen"_s),
            inactiv(&set, u"CanatInactiv"_s), latura(&set, u"Latura"_s), um(&set, u"UM"_s),
            blocatori(&set, u"CoduriBlocatori"_s);
        for (TBookmark rand : set.VisibleRows()) {
            set.GotoBookmark(rand);
            // A row without quantity is passed over with its blocking pieces, and its colour does
            // not count either.
            if (cantitate.Real() == 0) continue;
            // The side of a row for the inactive leaf is worked out on that leaf, if there is one.
            // The profile checks and the link text still use FOchi.
            TOchi* canat = inactiv.Bifat() ? FOchi.OchiInactivOricare() : nullptr;
            const TPozitieProfilSDSJ pozitie =
                c.FFunctiiNV.PozitieLaturaDupaCampulLaturaFero(latura.Text(), canat ? *canat : FOchi);
            if (EsteInMetri(um.Text()) && pozitie != ppNu && lungime.Real() == 0)
                c.Eroare(cod.Text() + u": cdsSetFer.LungDinDesen = 0"_s);

            // A row without a usable side takes ppSus, so that the profile check and the link text
            // have a side to work with.
            FRand = {cod.Text(), cantitate.Real(), lungime.Real(), !latura.Text().isEmpty(),
                     pozitie == ppNu ? ppSus : pozitie};
            const QStringList aiRandului = RanduriInListaStringuri(blocatori.Text());
            // Blocking pieces come only with an article that the catalogue has. They are charged
            // with the same FRand, hence with the row's quantity, length and side.
            if (PrelucreazaCodFeronerie(FRand.Cod))
                for (const QString& blocator : aiRandului) PrelucreazaCodFeronerie(blocator);
        }
        // Can be judged only after the last row, since any article or blocking piece may still
        // bring the colour.
        if (FLipsesteCuloarea)
            c.Eroare(c.FRS.rsNuSaGasitNiciUnArticolFeronerieDeCuloareaX, {FFereastra.CuloareFeronerieImplicita()});
    }

private:
    // The set of an active leaf must hold an article in the window's hardware colour, unless its row lets it off.
    bool CereCuloareaImplicita() const {
        const TFeronerie& set = FOchi.FFeronerie;
        if (FFereastra.CuloareFeronerieImplicita().isEmpty() || !FOchi.FActiv || set[0] == u"CF") return false;
        TDataSet& seturi = c.FTab.cdsListaSeturi;
        // The flag is read only if the search has put the table on the set's row. A set without a
        // row there is not let off.
        return !(Cauta(&seturi, u"Deschidere;FU;Marca;SetF"_s,
                       {c.FFunctiiNV.DeschidereStDrX_RO(set[0]), set[1], set[2], set[3]}) &&
                 CitesteCampBool(seturi, u"IgnoraLipsaArtCulImpl"_s, false));
    }

    // Gives false every time, so that callers can report a missing code and refuse it in one
    // expression.
    bool Lipseste(const QString& cod) const {
        c.Eroare(c.FRS.rsArticolFeronerieInexistent, {cod});
        return false;
    }

    // Returns whether the catalogue has the code.
    bool PrelucreazaCodFeronerie(const QString& cod) {
        if (!CautaArticolFeronerie(c, cod)) return Lipseste(cod);
        // One article in the colour is enough for the whole set. For a group the group's own
        // colour column counts, as its parts are not tested.
        if (TextInListaDelimitata(CitesteCampText(FArticole, u"Culoare"_s), FFereastra.CuloareFeronerieImplicita()))
            FLipsesteCuloarea = false;
        if (!EsteGrupaFeronerie(FArticole)) {
            AdaugaArticolFeronerie();
            return true;
        }
        const QString dupaDirectie = FOchi.DeschidereInterior() ? u"GrupaCcvInt"_s : u"GrupaCcvExt"_s;
        // The text is put together from the group's row before the parts are looked up, because
        // each lookup moves the table away from the group. In a group, Functii lists article
        // codes; in a plain article the same column holds link text.
        AdaugaArticoleDinLista(CitesteCampText(FArticole, Functii) + u'\n' + CitesteCampText(FArticole, dupaDirectie));
        return true;
    }

    void AdaugaArticoleDinLista(const QString& lista) const {
        // Lipseste runs only when the key is not found, and its false then keeps the article from
        // being charged. A part is charged as a plain article, so groups are opened one level
        // deep.
        for (const QString& cod : RanduriInListaStringuri(lista))
            if (CautaCheia(&FArticole, {cod}) || Lipseste(cod)) AdaugaArticolFeronerie();
    }

    void VerificaProfilele(const QString& articol) const {
        // An empty list accepts every profile. Otherwise the code must equal one of the lines,
        // whatever its case: "P10" passes for "p10", but not for "P100".
        const auto accepta = [this](const QString& camp, const QString& cod) {
            const QStringList coduri = RanduriInListaStringuri(CitesteCampText(FArticole, camp));
            return coduri.isEmpty() || coduri.contains(cod, Qt::CaseInsensitive);
        };
        const TProfil &cercevea = *FOchi.FRama->PProfilSus(), &sus = *FOchi.PProfilSus();
        if (!accepta(u"CerceveleAcceptate"_s, cercevea.Cod))
            c.Eroare(c.FRS.rsArticolFeronerieXIncompCuCcvX, {articol, CodSiDenumire(cercevea.Cod, cercevea.Denumire)});
        // With no profile on that side, or one without a code, the top profile of the opening is
        // checked instead.
        const TProfil* toc = FOchi.PProfilLatura(FRand.Latura);
        if (!accepta(u"TocuriAcceptate"_s, toc && !toc->Cod.isEmpty() ? toc->Cod : sus.Cod))
            c.Eroare(c.FRS.rsArticolFeronerieXIncompCuTocSauBndX, {articol, CodSiDenumire(sus.Cod, sus.Denumire)});
    }

    // Charges the article on which the table stands.
    void AdaugaArticolFeronerie() const {
        const TPretCuValuta pret = c.FFunctiiNV.PretCuTaxeV(FArticole, u"Pret"_s);
        TArticolConsum articol{.Cod = ValoareCampText(FArticole, u"Cod_Mag"_s),
                               .Culoare = CitesteCampText(FArticole, u"Culoare"_s),
                               .Denumire = ValoareCampText(FArticole, Denumire),
                               .UM = ValoareCampText(FArticole, u"UM"_s),
                               .Cantitate = FNrBuc * FRand.Cantitate,
                               .NrBuc = FNrBuc * FRand.Cantitate,
                               .PretCuTaxe = pret.Pret,
                               .Valuta = pret.Valuta,
                               .TabelOrigine = &FArticole,
                               .MinuteNormare = -1}; // they go with its labour
        // By the metre, the quantity becomes metres while NrBuc stays in pieces: 2 windows with 3
        // pieces of 1500 mm give 6 * 1.5 = 9 m and 6 pieces. A row without a side text keeps its
        // quantity unscaled, and FaraLungime gives 0.
        if (EsteInMetri(articol.UM) && FRand.AreLatura)
            articol.Cantitate *= FRand.Lungime == FaraLungime ? 0 : FRand.Lungime / 1000;

        QString manopera = CitesteCampText(FArticole, FCampManopera);
        if (manopera.isEmpty()) manopera = u"M18"_s;
        // The undefined labour is reported here, so AdaugaManopera can leave quietly when it does
        // not find it.
        if (!CautaCheia(&c.FTab.cdsManopera, {manopera}))
            c.Eroare(u"%s: "_s + c.FRS.rsManoperaXNedefinita, {articol.Denumire, manopera});
        VerificaProfilele(CodSiDenumire(articol.Cod, articol.Denumire));

        // The link text is handled with FArticole as its second table, which may move the cursor.
        // The labour still needs this article's mounting place and minutes, hence the return to
        // the bookmark.
        const TBookmark rand = FArticole.GetBookmark();
        // A false result drops both the article and its labour.
        if (!c.FLegaturi.PrelucreazaLegaturiFeronerie(
                c.Legaturi(CitesteCampText(FArticole, Functii), articol.Denumire, articol.Cod),
                {.Table = &c.FcdsProfile_Cod,
                 .TablePret = &c.FTab.cdsProfilePreturi,
                 .Table2 = &FArticole,
                 .Ochi = &FOchi,
                 .PozitiePr = FRand.Latura,
                 .Cant = articol.Cantitate,
                 .NrBuc = articol.NrBuc}))
            return;
        FArticole.GotoBookmark(rand);
        c.Adauga(articol);
        AdaugaManopera(manopera, articol);
    }

    void AdaugaManopera(const QString& cod, const TArticolConsum& articol) const {
        TKSClientDataSet& manopera = c.FTab.cdsManopera;
        if (!CautaCheia(&manopera, {cod})) return;
        TLegaturi& legaturi = c.FLegaturi;
        // The link processor's categories, sub-position and frame number are replaced only for
        // this labour line. The guards put the old values back on leaving, even by an exception,
        // so later articles do not inherit them.
        const QScopedValueRollback categorie(legaturi.CategorieConsumExtern,
                                             CitesteCampText(manopera, u"CategorieConsum"_s)),
            centralizare(legaturi.CatCentralizMontajExtern, CitesteCampText(manopera, u"CatCentralizMontaj"_s)),
            subPozitie(legaturi.sSubPozitie2);
        // Stands apart because the guards declared together above must all have one deduced type,
        // and this one holds a number.
        const QScopedValueRollback nrRama(legaturi.NrRama);
        // Labour done on the frame is booked under the frame's sub-position and number, not the
        // sash's.
        if (CitesteCampText(FArticole, u"LocMontaj"_s) == u"T") {
            legaturi.NrRama = FNrRamaToc;
            legaturi.sSubPozitie2 = FSubPozitieToc;
        }
        const TPretCuValuta pret = c.PretPeMinut(manopera);
        c.Adauga({.Cod = cod,
                  .Denumire = ValoareCampText(manopera, Denumire),
                  .UM = u"min"_s,
                  .Cantitate = articol.Cantitate * CitesteCampFloat(FArticole, u"MinuteManopera"_s, 0),
                  .NrBuc = articol.NrBuc,
                  .PretCuTaxe = pret.Pret,
                  .Valuta = pret.Valuta,
                  .TabelOrigine = &manopera,
                  .MinuteNormare = CitesteCampFloat(FArticole, u"MinuteNormare"_s, 0)});
    }

    TContextConsum& c;
    TOchi& FOchi;
    TFereastraUsa& FFereastra;
    TKSClientDataSet& FArticole;
    // Only a reference, so the caller's text must outlive this object.
    const QString& FSubPozitieToc;
    const int FNrRamaToc;
    const double FNrBuc;
    const QString FCampManopera; // the column that names an article's labour
    // Initialised by a method that reads c, FOchi and FFereastra, so it must stay declared after
    // them.
    bool FLipsesteCuloarea;      // no article so far has the window's hardware colour
    TRandSet FRand{};            // the row being charged; groups and blocking pieces take its quantity
};

} // namespace

// On success the table stands on the article, which callers rely on. An article found by its
// former code is charged under the Cod_Mag of its row.
bool CautaArticolFeronerie(const TContextConsum& c, const QString& Cod) {
    TDataSet* articole = &c.FTab.cdsArticoleFeronerie;
    return !Cod.isEmpty() && (CautaCheia(articole, {Cod}) || Cauta(articole, u"Cod_MagVechi"_s, {Cod}));
}

bool EsteGrupaFeronerie(const TDataSet& Articol) { return CitesteCampText(Articol, u"Utilizare"_s) == u"!GROUP"; }

void ConsumFeronerieOchi(TContextConsum& c, TOchi& Ochi, const QString& SubPozitieToc, int NrRamaToc) {
    // A fixed opening is left out even if it has a set. Of the others, only mdCF may lack one
    // without raising the exception below.
    if (Ochi.FModDeschidere == mdFIX) return;
    if (Ochi.FcdsSetFer) return TConsumFeronerie(c, Ochi, SubPozitieToc, NrRamaToc).Calculeaza();
    if (Ochi.FModDeschidere == mdCF) return;
    throw EDoNotSendException(FormateazaMesaj(
        u"%s: cerceveaua %s nu are setul de feronerie introdus (fereastra unei forme predefinite salvate ca machetă, "
        "folosită fără a fi refăcută)"_s,
        {c.DenumirePozitie(*Ochi.FParinteFereastraUsa), IntInText(Ochi.FRama->NrRamaInListaRame())}));
}
