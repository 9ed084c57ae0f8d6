// The glass units and glazing bars of all openings of a window at once.
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/Texte.h"
#include "containers/BazaDateCDS.h"
#include "containers/NVTrsStringsV2.h"
#include "containers/TraducereDate.h"
#include "design/definitions/engine/SelectiiBaza.h"
#include "design/engine/NVEngine.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/shape/Sprosuri.h"
#include "design/model/window/Parcurgere.h"
#include "design/model/window/ReguliPozitie.h"
#include "platform/base/Formate.h"

// ---- Glass units ----

TTermopan TFereastraUsa::Termopan() const {
    // The window's default stands as long as one pane uses it or there are no panes; otherwise the
    // first pane speaks for the window. With default A, panes B and A give A, while panes B and C
    // give B.
    const std::vector<TOchi*> geamuri = Toate(FOchiuri, &TOchi::EOchiCuGeamDimPeste0mm);
    const auto areImplicitul = [&](const TOchi* ochi) {
        return ochi->FTermopan.Denumire == FTermopanImplicit.Denumire;
    };
    return geamuri.empty() || Primul(geamuri, areImplicitul) ? FTermopanImplicit : geamuri[0]->FTermopan;
}

QString TFereastraUsa::DecalajeGeamToc() const {
    TBazaDateCDS* catalog = FNVEng->TabConsDeb();
    if (!catalog || !catalog->cdsSetariSeriiProfile.Active()) return {};
    TDataSet& setari = catalog->cdsSetariSeriiProfile;
    // Locate moves the catalogue to the row of this series and subseries, and the field is then
    // read from that row. A missing or closed catalogue, or an unknown series, gives an empty
    // text.
    if (!setari.Locate(u"SerieProfile;SubSerie"_s, {FSerieProfile, FSubSerieProfile})) return {};
    return TrimText(CitesteCampText(setari, u"DecalajeGeamToc"_s)).toString();
}

// The name of a glass unit begins with its thickness in two digits.
TTermopan TFereastraUsa::TermopanImplicitDecalatPtToc(const QString& DenTermopan) const {
    const QString denumire = DenTermopan.isEmpty() ? FTermopanImplicit.Denumire : DenTermopan;
    const QString decalaje = DecalajeGeamToc();
    // A name that does not begin with a number gives -1 and is turned away by the next check,
    // together with names that have nothing after the two digits.
    const int grosime = TextInIntreg(denumire.left(2)).value_or(-1);
    if (decalaje.isEmpty() || denumire.size() <= 2 || grosime <= 0) return FTermopanImplicit;

    TDataSet& termopane = FNVEng->TabConsDeb()->cdsTipuriUmplutura;
    // A successful search leaves the catalogue on the row found, and CreateFromDataSet reads that
    // row. Nothing may move the catalogue between the two.
    const auto exista = [&](const QString& nume) {
        return termopane.Active() && termopane.Locate(u"Denumire"_s, nume);
    };
    // The order of the offsets is their priority. For a name beginning with 24 and offsets "2,-4",
    // the same name is sought with 26 and then with 20, and the first one in the catalogue is
    // used.
    for (const QString& element : decalaje.split(u',')) {
        const QString text = TrimText(element).toString();
        if (text.isEmpty()) continue;
        // Empty entries are skipped, but one that is not a number stops with a message naming the
        // series. An entry after a successful one is never read.
        const std::optional<int> decalaj = TextInIntreg(text);
        if (!decalaj)
            throw EDoNotSendException(
                FormateazaMesaj(FRS->rsDecalajGeamTocEronatPtSerieXSubserieX, {FSerieProfile, FSubSerieProfile}));
        // The sum is made in 64 bits, so a very large offset cannot overflow an int.
        if (exista(QString::number(qint64(grosime) + *decalaj) + denumire.mid(2)))
            return TTermopan::CreateFromDataSet(termopane);
    }
    // No offset gives a unit: the one that was asked for is better than another kind of glass.
    return !DenTermopan.isEmpty() && exista(DenTermopan) ? TTermopan::CreateFromDataSet(termopane) : FTermopanImplicit;
}

// A negative id takes the panes of all openings. If no pane matches, the result is 0.
int TFereastraUsa::GrosimeMaxTermopanPeProfil(int IDUnicPrBaza) {
    int grosime = 0;
    for (TOchi* ochi : FOchiuri)
        if ((IDUnicPrBaza < 0 || AreProfilul(ochi->FFormaNereg.get(), IDUnicPrBaza)) && ochi->EOchiCuGeamDimPeste0mm())
            grosime = std::max(grosime, ochi->FTermopan.Grosime);
    return grosime;
}

bool TFereastraUsa::TermopanAcceptatDeSubSerie(const QString& DenTermopan) const {
    TSelectieTermopanBaza* oferite = FNVEng->SetariNV() ? FNVEng->SetariNV()->SelTermBaza() : nullptr;
    // Without the selection of glass units or the database nothing can be checked, and each unit
    // is accepted.
    if (!oferite || !FNVEng->BazaDateDisponibila()) return true;
    // The selection object comes from the settings and keeps the series written here. Both values
    // must be set before InitBeforeShow, so that the list belongs to this window.
    oferite->SetSerieProfile(FSerieProfile);
    oferite->SetSubSerieProfile(FSubSerieProfile);
    oferite->InitBeforeShow();
    return oferite->TermopanInListaTerm(DenTermopan);
}

TTermopanComun TFereastraUsa::ToateOchiurileAuTermopanulFerestrei() const {
    const std::vector<TTermopan> termopane = OchiRadacina()->ListaTermopaneDimPeste0mm(tctToate);
    // No panes, or one kind of glass equal to the default, gives the plain result. Anything else
    // gives false with the name of the last unit listed, even if all panes share that one unit.
    if (termopane.empty() || (termopane.size() == 1 && termopane[0].Denumire == DenTermopanImplicit())) return {};
    return {false, termopane.back().Denumire};
}

void TFereastraUsa::SchimbaTermopan(const TTermopan& Nou, const QString& DenDeSchimbat) {
    if (!TermopanAcceptatDeSubSerie(Nou.Denumire)) return;
    // An empty name to replace covers the default too. When only another unit is replaced, the
    // default stays.
    const bool siImplicitul = DenDeSchimbat.isEmpty() || DenDeSchimbat == DenTermopanImplicit();
    // With a result above 0 the method ends here, so the default is replaced only when the root
    // reports none.
    if (OchiRadacina()->SchimbaTermopan(Nou, DenDeSchimbat) > 0) return;
    MarcheazaSchimbat();
    if (siImplicitul) FTermopanImplicit = Nou;
}

// Changes the default alone; the panes already in the openings keep their glass.
void TFereastraUsa::SchimbaSimpluTermopan(const TTermopan& Nou) {
    MarcheazaSchimbat();
    FTermopanImplicit = Nou;
}

TSprosuriRefuzate TFereastraUsa::GeamuriCuSprosuriIntRefuzate(const TTermopan& Nou,
                                                              const QString& DenDeSchimbat) const {
    // SchimbaTermopan does nothing with a unit the subseries does not accept, so there are no
    // refusals to announce either.
    if (!TermopanAcceptatDeSubSerie(Nou.Denumire)) return {};
    return OchiRadacina()->GeamuriCuSprosuriIntRefuzate(Nou, DenDeSchimbat);
}

QString TFereastraUsa::MesajGeamuriCuSprosuriIntRefuzate(const TSprosuriRefuzate& Refuzate) {
    QStringList traduse;
    for (const QString& termopan : Refuzate.Termopane)
        traduse += FNVEng->TradDate()->TraduceBazaDeDate({ttTermopan}, termopan);
    // The separator closes one quotation mark and opens the next; the outermost pair is not added
    // here.
    return DenumireInMesaje() + u": "_s +
           FormateazaMesaj(FRS->rsOchiuriPastreazaGeamulSprosuriInt,
                           {traduse.join(u"\", \""_s), Refuzate.Umpluturi.join(u", "_s)});
}

// ---- Glazing bars ----

void TFereastraUsa::AddSprosuriLaOchiSel(const QString& CodS, const QString& DenS, const QString& CodSExt,
                                         const QString& DenSExt, TTipSpros TipS) {
    TOchi* ochi = OchiSelectat();
    if (!ochi || !ochi->EOchiCuGeamDimPeste0mm()) return;
    // Only interior bars depend on the glass. If the unit does not allow them, nothing is added
    // and the user gets a warning with the translated name of the glass.
    if (TipS != tsINTERIOR || !ochi->TermopanFaraSprosuriInterioare())
        return ochi->AddSprosuri(CodS, DenS, CodSExt, DenSExt, TipS);
    const QString geam = FNVEng->TradDate()->TraduceBazaDeDate({ttTermopan}, ochi->DenTermopan());
    FVarDefO->AfiseazaMesajWarn(FormateazaMesaj(FRS->rsGeamulXNuPermiteSprosuriInterioare, {geam}));
}

int TFereastraUsa::SchimbaTipSprosuri(const TTipSprosuriNou& Nou) {
    int refuzuri = 0;
    for (const TOchi* ochi : FOchiuri)
        if (ochi->FSprosuri)
            refuzuri += !ochi->FSprosuri->SchimbaTipSprosuri(Nou.Cod, Nou.Den, Nou.CodExt, Nou.DenExt, Nou.Tip,
                                                             Nou.C_Total, Nou.Culoare, Nou.CuloareInt, Nou.CuloareExt);
    return refuzuri;
}

bool TFereastraUsa::SelecteazaSprosuriPtAliniere(int CoordX, int CoordY) {
    std::vector<TOchiSubCursor> ochiuri;
    // Every opening is offered with the same point, and AlegeSprosPtAliniere decides among them.
    for (TOchi* ochi : FOchiuri) ochiuri.push_back({ochi, CoordX, CoordY});
    const TAlegereSpros alegere = AlegeSprosPtAliniere(*this, ochiuri);
    // Only a lost choice clears the bars already selected. An outcome that is neither lost nor
    // chosen keeps them and still returns false.
    if (alegere == TAlegereSpros::Pierdut) DeselecteazaSprosuri();
    return alegere == TAlegereSpros::Ales;
}

void TFereastraUsa::AliniazaSprosuri() { AliniazaPrimulSpros(*this); }

void TFereastraUsa::DeselecteazaSprosuri() {
    for (const TOchi* ochi : FOchiuri)
        if (ochi->FSprosuri) ochi->FSprosuri->DeselecteazaSpros();
    // The two remembered openings are cleared together with the marks on the bars, so that they do
    // not point to openings where no bar is selected any more.
    FOchiSprosSel1 = FOchiSprosSel2 = nullptr;
}
