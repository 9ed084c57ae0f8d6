// The windows, accessories, glass units, frames and unique profiles of the offer under the cursor, with the posts that have
// read them.
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/data/KSClientDataSet.h"
#include "platform/base/NVLog.h"
#include "platform/data/Filter.h"
#include "platform/sql/SqlQuery.h"
#include "production/clientcore/ImaginiFerestre.h"
#include "production/clientcore/ModulDateTalvikClient.h"
#include "production/clientcore/NVTalvikWatchBaza.h"

#include <QScopeGuard>

// Loads the elements of the offer under the cursor and counts, per post and window, how many have
// been read. IncarcaElementele closes everything, then goes through Feluri: windows get numbers
// and pictures, other kinds are opened if shown or read by a post, and NumaraCititele fills
// FCitite from them. uqListaFerAfterScroll then narrows the lists to the current window, so it has
// to run after the counting. ProcentScanatePerFereastraLaPostul answers from FCitite without a
// query.
#define LOCATIE "A.DataLocatie, A.Locatie_user, A.Locatie"
#define LIVRARE "A.DataLivrare, " LOCATIE ", A.LocatiiTrecute, A.Pachet"
#define DEFECT "A.Defect_user_cancel, A.Defect_data, A.Defect_info, A.Defect_statie"

// One row per kind, with pointers to members so that the same code loads them all. Each kind
// except windows needs its visibility flag, which IncarcaDetaliile reads without a test. The
// column that holds the window's code must be among the selected ones, or NumaraCititele fails.
// NrCrt and Img1 come from the query as mere constants, to be filled by IncarcaFerestrele.
const TNVTalvikWathBaza::TFelElement TNVTalvikWathBaza::Feluri[] = {
    {TTipCitiri::Ferestre, "FinalFer", &TNVTalvikWathBaza::PosturiFinalFer, "TotalFerestreUsi",
     &TNVTalvikWathBaza::uqListaFer, nullptr, nullptr, "CodUnicElement",
     "A.CodUnicElement, A.NrFer, A.NrBucataFereastra, A.NrBucatiTotal, A.IDUnicOferta, " LIVRARE ", " DEFECT
     ", A.NumeFisFerestre2, 1000000 AS NrCrt, NULL AS Img1",
     "CodUnicElement"},
    {TTipCitiri::Accesorii, "FinalAcc", &TNVTalvikWathBaza::PosturiFinalAcc, nullptr, &TNVTalvikWathBaza::uqAccesorii,
     &TNVTalvikWathBaza::AccVizibil, &TNVTalvikWathBaza::ExAccLivratePeFer, "CodUnicElementFereastra",
     "A.CodUnicElement, A.NrBucata, A.NrBucatiTotal, A.IDUnicOferta, " LIVRARE ", " DEFECT
     ", A.CodUnicElementFereastra, A.NumeFisAccesorii2",
     "CodUnicElement"},
    {TTipCitiri::Termopane, "FinalTerm", &TNVTalvikWathBaza::PosturiFinalTerm, nullptr, &TNVTalvikWathBaza::uqTermopane,
     &TNVTalvikWathBaza::TermVizibil, &TNVTalvikWathBaza::ExTermLivratePeFer, "CodUnicElement",
     "A.CodUnicElement, A.NrTermopan, A.IDUnicOferta, " LIVRARE ", " DEFECT, "CodUnicElement"},
    {TTipCitiri::Rame, "FinalRame", &TNVTalvikWathBaza::PosturiFinalRame, "TotalRame", &TNVTalvikWathBaza::uqRame,
     &TNVTalvikWathBaza::RameVizibil, nullptr, "CodUnicElement",
     "A.CodUnicElement, A.NrRama, A.NrFer, A.NrBucataFereastra, A.IDUnicOferta, " LOCATIE ", " DEFECT,
     "CodUnicElement"},
    {TTipCitiri::ProfileUnice, "FinalPrUnic", &TNVTalvikWathBaza::PosturiFinalPrUnic, nullptr,
     &TNVTalvikWathBaza::uqProfileUnice, &TNVTalvikWathBaza::PrUnicVizibil, nullptr, "CodUnicElementFereastra",
     "A.CodUnicElement, A.CodUnicElementFereastra, A.IDUnicProfil, A.NrRama, A.Cod, A.CodCuloare, A.Culoare, "
     "A.Lungime, A.Unghi1, A.Unghi2, A.NrFisierCNC, " LOCATIE ", " DEFECT ", A.TipProfilSimplu, A.ExOpti, "
     "A.LivrarePeFer",
     "CodUnicElement;Denumire;NrRama"},
};

#undef LOCATIE
#undef LIVRARE
#undef DEFECT

namespace {

void Filtreaza(TDataSet& ds, const QString& filtru) {
    if (!filtru.isEmpty()) ds.SetFilter(filtru);
    // An empty filter only switches filtering off.
    ds.SetFiltered(!filtru.isEmpty());
}

} // namespace

void TNVTalvikWathBaza::IncarcaElementele() {
    if (Before_uqOferteAfterScroll) Before_uqOferteAfterScroll(*uqOferte);
    FFereastra->Close();
    FFerestre->Close();
    for (const TFelElement& fel : Feluri) (this->*fel.Lista)->Close();
    FCitite.clear();
    // Stays empty until everything is loaded, so an exception on the way doesn't leave the offer
    // marked as loaded.
    FIDIncarcat.clear();

    // Stays -1 for the second hook when there is no offer or it has no windows.
    int ultima = -1;
    if (uqOferte->Active() && !uqOferte->IsEmpty()) {
        const QString id = ValoareCampText(*uqOferte, u"IDUnicOferta"_s);
        // Only the year matters for choosing the tables, so 1 January stands for it.
        const TDateTime an = TDateTime::FromDate(ValoareCampInt(*uqOferte, u"TableYear"_s), 1, 1);
        for (const TFelElement& fel : Feluri)
            if (fel.Tip == TTipCitiri::Ferestre)
                ultima = IncarcaFerestrele(fel, id, an);
            else
                IncarcaDetaliile(fel, id, an);
        // Called by hand, because IncarcaFerestrele switches the scroll event off and the other
        // lists are open only now.
        uqListaFerAfterScroll();
        FIDIncarcat = id;
    }
    if (After_uqOferteAfterScroll) After_uqOferteAfterScroll(*uqOferte, ultima);
}

// Opens the elements of that kind; false when there can be none.
bool TNVTalvikWathBaza::DeschideElementele(TSqlQuery& uq, const TFelElement& fel, const QString& idUnicOferta,
                                           TDateTime an) {
    const QString tabel = dm.NumeTabelDinTip(fel.Tip, an);
    if (!dm.NVConn().TableExists_Talvik(tabel)) return false;
    // Windows show all posts, those that read the window itself also with station and time.
    QString coloane = u"A.Denumire, A.Defect_user, "_s;
    for (const TPostWatch& post : FPosturi) {
        const bool alFerestrei = fel.Tip == TTipCitiri::Ferestre;
        // A post without a kind of its own counts as reading windows. If post 3 reads frames,
        // windows get Post3, frames get Post3, Post3Statie and Post3Data, and accessories get none
        // of them.
        const bool citeste = post.TipCitiri == fel.Tip || (alFerestrei && post.TipCitiri == TTipCitiri::Fara);
        if (post.Cod > dm.NVConn().NrMaxPosturi() || (!citeste && !alFerestrei)) continue;
        coloane += u"A.Post%1, "_s.arg(post.Cod);
        if (citeste) coloane += u"A.Post%1Statie, A.Post%1Data, "_s.arg(post.Cod);
    }
    QString sql =
        u"SELECT %1%2\r\nFROM %3 A\r\nWHERE A.IDUnicOferta=:ID"_s.arg(coloane, QLatin1String(fel.Coloane), tabel);
    if (fel.FaraLivratePeFer && this->*fel.FaraLivratePeFer)
        sql += u" AND (A.LivrarePeFer='' OR A.LivrarePeFer IS NULL)"_s;
    uq.Close();
    // A filter left from the previous offer's window would hide rows of the new one and falsify
    // the counts, which use visible rows.
    uq.SetFiltered(false);
    uq.SetIndexFieldNames({});
    uq.SetSQLText(sql);
    uq.Params().AssignPairs({u"ID"_s, idUnicOferta});
    uq.SetIndexFieldNames(QLatin1String(fel.Index));
    uq.Open();
    return true;
}

// Returns the number of the last window, counted from 0, or -1 without windows: three windows get
// 0, 1 and 2, and the result is 2.
int TNVTalvikWathBaza::IncarcaFerestrele(const TFelElement& fel, const QString& idUnicOferta, TDateTime an) {
    TSqlQuery& lista = *uqListaFer;
    // The loop below walks through all rows; with the event on, each step would filter the other
    // lists. The guard puts it back on every way out.
    const auto dupaScroll = std::exchange(lista.AfterScroll, {});
    const auto refa = qScopeGuard([&] { lista.AfterScroll = dupaScroll; });
    const TControlsLock blocat(lista);
    // Set before opening, since a constant NULL gives the column no type that could hold a
    // picture.
    lista.SetFieldType(u"Img1"_s, ftBlob);
    if (!DeschideElementele(lista, fel, idUnicOferta, an)) return -1;
    if (lista.IsEmpty()) {
        lista.Close();
        return -1;
    }

    TField& nrCrt = lista.FieldByName(u"NrCrt"_s);
    TField& img = lista.FieldByName(u"Img1"_s);
    const TField& cod = lista.FieldByName(u"CodUnicElement"_s);
    nrCrt.SetReadOnly(false);
    img.SetReadOnly(false);
    QHash<int, QString> tabele;
    const int campTabel = lista.FieldByName(u"NumeFisFerestre2"_s).Index();
    // Collects each window's picture table first, so that all pictures are asked for in one call.
    for (TBookmark b : lista.VisibleRows())
        tabele[int(lista.Row(b).Whole(cod.Index()))] = lista.Row(b).AsString(campTabel);
    const QHash<int, QByteArray> imagini = FImagini->Citeste(idUnicOferta, tabele);
    int n = 0;
    for (lista.First(); !lista.Eof(); lista.Next()) {
        lista.Edit();
        // Numbers follow CodUnicElement, the index in force. As NrCrt isn't part of it, Post
        // doesn't move the row and the walk misses none.
        nrCrt.SetAsInteger(n++);
        if (const QByteArray imagine = imagini.value(cod.AsInteger()); !imagine.isEmpty()) img.SetAsBytes(imagine);
        lista.Post();
    }
    lista.First();
    // Goes back to the window being followed, if this is its offer.
    if (idUnicOferta == UrmarireCl.IDUnicOferta_Curent)
        lista.Locate(u"CodUnicElement"_s, UrmarireCl.CodUnicElement_Curent);

    CopiazaStructuraSiDate(*FFerestre, lista);
    FFerestre->SetIndexFieldNames(u"NrCrt"_s);
    // FFerestre keeps all windows; this second cursor is the one that uqListaFerAfterScroll
    // narrows to a single window.
    FFereastra->CloneCursor(*FFerestre, true);
    return n - 1;
}

// Posts that read this kind of element show in the windows' pictures, also while its list is not on the screen.
void TNVTalvikWathBaza::IncarcaDetaliile(const TFelElement& fel, const QString& idUnicOferta, TDateTime an) {
    const bool vizibil = this->*fel.Vizibil;
    const bool seCiteste = std::any_of(FPosturi.begin(), FPosturi.end(),
                                       [&](const TPostWatch& post) { return post.TipCitiri == fel.Tip; });
    if (!vizibil && !seCiteste) return;
    // For a hidden kind the rows serve the counts alone and go away with this query.
    TSqlQuery nevazuta(&dm.NVConn().ucDL());
    TSqlQuery& uq = vizibil ? *(this->*fel.Lista) : nevazuta;
    if (DeschideElementele(uq, fel, idUnicOferta, an)) NumaraCititele(uq, fel);
}

void TNVTalvikWathBaza::NumaraCititele(TSqlQuery& uq, const TFelElement& fel) {
    const int fereastra = uq.FieldByName(QLatin1String(fel.CampFereastra)).Index();
    const std::vector<TBookmark> randuri = uq.VisibleRows();
    for (const TPostWatch& post : FPosturi) {
        const TField* camp = uq.FindField(u"Post%1"_s.arg(post.Cod));
        if (post.TipCitiri != fel.Tip || !camp) continue;
        TFilter filtru;
        try {
            // A filter that doesn't compile costs only its own post: it gets no entry in FCitite
            // and its share is 0.
            filtru = TFilter::Compile(post.FiltruCitiri, Structura(uq));
        } catch (const EDatabaseError& e) {
            TNVLog::ScrieInLog(u"Post %1, FiltruCitiri: %2"_s.arg(post.Cod).arg(e.Message()));
            continue;
        }
        // Creates the entry even if no row passes the filter, which tells "nothing to read" from
        // "not counted".
        QHash<int, TCitite>& citite = FCitite[post.Cod];
        for (TBookmark b : randuri) {
            const TRowView rand = uq.Row(b);
            if (!filtru.Passes(rand)) continue;
            TCitite& c = citite[int(rand.Whole(fereastra))];
            ++c.Total;
            // Anything but NO counts as read. If three accessories of a window pass the filter
            // with NO, YES and YES, Total is 3 and Citite 2, a share of about 0.67.
            if (rand.AsString(camp->Index()) != u"NO"_s) ++c.Citite;
        }
    }
}

// A share from 0 to 1, not a percentage. It takes the post's index, while FCitite is keyed by its
// Cod.
double TNVTalvikWathBaza::ProcentScanatePerFereastraLaPostul(int codUnicElement, int indexPost) const {
    const auto citite = FCitite.constFind(GetPost(indexPost).Cod);
    if (citite == FCitite.constEnd()) return 0;
    const TCitite c = citite->value(codUnicElement);
    // A window with nothing to read at this post counts as done.
    return c.Total > 0 ? double(c.Citite) / c.Total : 1;
}

void TNVTalvikWathBaza::uqListaFerAfterScroll() {
    const bool peFereastra = uqListaFer->Active() && !uqListaFer->IsEmpty();
    // With no current window the condition is false for every row, so the picture's cursor shows
    // none.
    if (FFereastra->Active())
        Filtreaza(*FFereastra, peFereastra ? u"NrCrt=%1"_s.arg(ValoareCampInt(*uqListaFer, u"NrCrt"_s)) : u"1=0"_s);
    for (const TFelElement& fel : Feluri) {
        TSqlQuery& lista = *(this->*fel.Lista);
        if (fel.Tip == TTipCitiri::Ferestre || !lista.Active()) continue;
        // For window 12, accessories are filtered by CodUnicElementFereastra=12 and frames by
        // CodUnicElement=12; with the option off or no window, all rows show.
        Filtreaza(
            lista,
            FFiltruPerFerDetaliiCom && peFereastra
                ? u"%1=%2"_s.arg(QLatin1String(fel.CampFereastra)).arg(ValoareCampInt(*uqListaFer, u"CodUnicElement"_s))
                : QString());
    }
}

void TNVTalvikWathBaza::SetFiltruPerFerDetaliiCom(bool v) {
    FFiltruPerFerDetaliiCom = v;
    // With the list closed, the new value takes effect at the next load.
    if (uqListaFer->Active()) uqListaFerAfterScroll();
}

// ---- Columns ---------------------------------------------------------------------------------------------------------

int TNVTalvikWathBaza::NrPostDinCamp(const QString& camp) {
    if (!camp.startsWith(u"Post"_s, Qt::CaseInsensitive)) return 0;
    int nr = 0;
    // Reads at most four digits and stops at the first other character: Post12Data gives 1, then
    // 1*10+2=12. Without digits the result is 0, meaning not a post's column.
    for (int i = 4; i < camp.size() && i < 8 && camp[i] >= u'0' && camp[i] <= u'9'; ++i)
        nr = nr * 10 + camp[i].unicode() - u'0';
    return nr;
}

TNVTalvikWathBaza::TColoanaElement TNVTalvikWathBaza::ColoanaElement(const QString& camp) const {
    // Post3, Post3Statie and Post3Data all get the name of post 3 as their title.
    if (const int nr = NrPostDinCamp(camp)) return {true, PostNr(nr).Denumire};
    const bool vizibil =
        camp.startsWith(u"Defect"_s, Qt::CaseInsensitive) ||
        QStringList{u"DataLocatie"_s, u"Locatie"_s, u"Pachet"_s, u"Denumire"_s}.contains(camp, Qt::CaseInsensitive);
    return {vizibil, {}};
}
