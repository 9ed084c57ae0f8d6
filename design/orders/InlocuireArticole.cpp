// The catalogue keeps the former code or name of an article in a column beside the present one; these columns are
// optional.
#include "design/orders/InlocuireArticole.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/data/TabeleOptionale.h"
#include "KSComponents/text/ListeTexte.h"
#include "KSComponents/text/StringTree.h"
#include "KSComponents/text/Texte.h"
#include "containers/BazaDateCDS.h"
#include "containers/NVTrsStringsV2.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FiltreCatalog.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/opening/Ochi.h"
#include "design/orders/ComandaCFU.h"
#include "design/orders/FormSelectieArticol.h"
#include "platform/data/Filter.h"

namespace {

// A table that the container lacks holds nothing.
bool CautaCheia(TDataSet& tabel, const QVariantList& cheie) { return tabel.Active() && tabel.FindKey(cheie); }

// Moves the current row of the profiles to the article found, so a caller must read what it needs
// from its own row first. The key holds the code alone, the first column of the index that
// VerificaSerie sets.
QString DenumireDupaCod(TDataSet& profile, const QString& cod) {
    return CautaCheia(profile, {cod}) ? ValoareCampText(profile, u"Denumire"_s) : QString();
}

// Returns whether the name was an old one.
bool InlocuiesteCuloareVeche(TDataSet& culori, QString& culoare) {
    // The present names are searched before the former ones: a name that is still in use stays,
    // even if another colour once had it. An unknown name is left as it is.
    if (culoare.isEmpty() || Cauta(&culori, u"Culoare"_s, {culoare}) || !Cauta(&culori, u"CuloareVeche"_s, {culoare}))
        return false;
    culoare = ValoareCampText(culori, u"Culoare"_s);
    return true;
}

// The profiles that could stand in its place: same kind, colour category and dimensions.
QString FiltruInlocuitori(const TProfil& profil, const TFunctiiNVBaza& functii) {
    QStringList conditii{u"Tip_Profil="_s + TextInFiltru(profil.TipProfil),
                         u"CategorieCuloare="_s + TextInFiltru(profil.CulBaza.CategorieCuloare)};
    const auto adauga = [&](const QString& cota, double valoare) {
        // A dimension of 0 also accepts rows where the column was never filled: C_Prag 0 gives
        // "(C_Prag=NULL or C_Prag=0)", while any other value must be equal.
        conditii << (valoare == 0 ? u"(%1=NULL or %1=0)"_s.arg(cota) : cota + u'=' + NumarInFiltru(valoare));
    };
    adauga(u"C_Total"_s, profil.C_Total);
    adauga(u"C_Int"_s, profil.C_Int);
    adauga(u"C_Geam"_s, profil.C_Geam);
    adauga(u"C_Otel"_s, profil.C_Otel);
    adauga(u"C_Luft"_s, profil.C_Luft);
    adauga(u"C_Buza"_s, profil.C_Buza);
    // For the kinds that RO_ProfilAdausToc accepts, C_Bandou is left out of the comparison, so
    // candidates may differ in it. The column is compared with the field C_Bandou1.
    if (!functii.RO_ProfilAdausToc(profil.TipProfil)) adauga(u"C_Bandou"_s, profil.C_Bandou1);
    adauga(u"C_Prag"_s, profil.C_Prag);
    return conditii.join(u" and "_s);
}

} // namespace

// Both catalogues and the order are held by reference and have to outlive this object. The tables
// reopened here are searched later by VerificaAccesorii, VerificaTermopan and AlegeTermopanul.
TInlocuireArticole::TInlocuireArticole(TComandaCFU& comanda, TTipVerificareComanda tip)
    : FComanda(comanda), FTip(tip), FTab(*comanda.FVarDefO->FTab), FTabConsDeb(*comanda.FNVEng->TabConsDeb()) {
    FTabConsDeb.RedeschideTabele(false, {tabAccesorii, tabSeriiProfile, tabTipuriUmplutura});
}

bool TInlocuireArticole::VerificaSerie(const QString& serie) {
    // Asking again for the series already selected costs nothing, so callers can do it before each
    // article. An empty name is not taken from this shortcut and goes through the full selection.
    if (!serie.isEmpty() && serie == FUltimaSerie) return true;
    FUltimaSerie.clear(); // an unknown series closes the tables of the last one
    FTabConsDeb.SeteazaSerie(serie);
    if (!FTab.SeteazaSerie(serie)) {
        FProbleme = true;
        return false;
    }
    // The searches by key below rely on this order of columns: {code, variant} finds one profile,
    // {code} alone finds a steel or any variant. The colours are found by their name.
    FTab.cdsProfile.SetIndexFieldNames(u"Cod_Mag;Varianta"_s);
    FTab.cdsCulori.SetIndexFieldNames(u"Culoare"_s);
    FUltimaSerie = serie;
    return true;
}

void TInlocuireArticole::AvertizeazaArticolAscuns(TStringTreeNode& nod, const TDataSet& articol) const {
    if (!FComanda.FNVEng->SetariNV()->MediuDeLucru_cbxAvertizareArtAscunseLaViz) return;
    // One sign is enough to count as hidden: ExVizualizare set, Ascuns set, or Vizibil cleared.
    // The defaults are chosen so that a column without a value gives no warning. The row tested is
    // the current one, so the caller must have found the article just before.
    if (!CitesteCampBool(articol, u"ExVizualizare"_s, false) && !CitesteCampBool(articol, u"Ascuns"_s, false) &&
        CitesteCampBool(articol, u"Vizibil"_s, true))
        return;
    // An article without a code is named by its name alone, else the message gets "code, name".
    const QString cod = CitesteCampText(articol, u"Cod_Mag"_s), denumire = CitesteCampText(articol, u"Denumire"_s);
    nod.AddChild(FormateazaMesaj(FComanda.FRS->rsXEsteExclusDinVizualizare,
                                 {cod.isEmpty() ? denumire : cod + u", "_s + denumire}));
}

void TInlocuireArticole::MarcheazaReConsum(TObjComanda* pozitie) {
    if (pozitie)
        pozitie->SetswReConsum(true);
    else
        FComanda.SetswReConsum(true);
}

// ---- Steels ----

bool TInlocuireArticole::AplicaInlocuireOtel(TProfil& profil) {
    // The first entry with the same series and old code wins. VerificaProfil calls this before any
    // search, so a steel resolved for one profile serves the later ones without a new lookup. A
    // profile without steel matches nothing, as entries are noted only for codes that are not
    // empty.
    for (const TOtel& otel : FOteluri) {
        if (otel.Serie != profil.Serie || otel.Cod != profil.CodOtel) continue;
        profil.CodOtel = otel.CodN;
        profil.DenOtel = otel.DenN;
        profil.FuncDXFOtel = otel.FunctiiDXFN;
        FComanda.FswModificat = true;
        return true;
    }
    return false;
}

// A steel that is gone gives way to the first one that the profile of the current row allows.
void TInlocuireArticole::CalculeazaOtelProfil(const TProfil& profil, const TObjComanda* pozitie) {
    // The current row must be that of the profile itself, since the permitted steels are worked
    // out from it; VerificaOtel finds it just before the call.
    TDataSet& profile = FTab.cdsProfile;
    const QStringList permise = FComanda.FFunctiiNV->SelProfil_CompleteazaOtelInLista(
        profile, profile, CuloareSimpluDinProfil(profil), pozitie ? pozitie->FTip : QString(), true);
    // The first element is read with value(0), which gives an empty text for an empty list. No
    // entry is noted then, and the profile keeps its old steel code.
    const TStringList primul = ListaArmaturi(permise.value(0));
    if (primul.IsEmpty()) return;
    // In the list of steels the name of a pair is the code and its value the DXF function; both
    // are taken from the first pair.
    FOteluri.push_back({profil.Serie, profil.CodOtel, primul.Names(0), DenumireDupaCod(profile, primul.Names(0)),
                        primul.ValueFromIndex(0)});
}

// Returns whether a steel was replaced.
bool TInlocuireArticole::VerificaOtel(TProfil& profil, const TObjComanda* pozitie, TStringTreeNode& nod) {
    TDataSet& profile = FTab.cdsProfile;
    // A profile without steel gets the one that the catalogue chooses for its row. This is a
    // completion, not a replacement: it returns false and is not noted for other profiles.
    if (profil.CodOtel.isEmpty()) {
        if (!CautaCheia(profile, {profil.Cod, profil.Varianta})) return false;
        const TOtelAles ales = FComanda.FFunctiiNV->CodOtelAlesSiFunctieDXF(profile, {});
        profil.CodOtel = ales.CodOtel;
        profil.FuncDXFOtel = ales.FunctieDXF;
        if (!ales.CodOtel.isEmpty() && CautaCheia(profile, {ales.CodOtel})) {
            profil.DenOtel = ValoareCampText(profile, u"Denumire"_s);
            AvertizeazaArticolAscuns(nod, profile);
        }
        return false;
    }
    // From here the steel has a code. The attempts go from the surest to the loosest: the present
    // code, then the former code, then the first steel that the profile permits.
    if (CautaCheia(profile, {profil.CodOtel})) {
        AvertizeazaArticolAscuns(nod, profile);
        return false;
    }
    // A renamed steel keeps the DXF function of the profile, because only its code and name are
    // new.
    if (Cauta(&profile, u"Cod_MagVechi"_s, {profil.CodOtel}))
        FOteluri.push_back({profil.Serie, profil.CodOtel, ValoareCampText(profile, u"Cod_Mag"_s),
                            ValoareCampText(profile, u"Denumire"_s), profil.FuncDXFOtel});
    else if (CautaCheia(profile, {profil.Cod, profil.Varianta}))
        CalculeazaOtelProfil(profil, pozitie);
    // The entry noted above is applied by the same routine that serves later profiles. If nothing
    // could be noted, it finds none and returns false.
    return AplicaInlocuireOtel(profil);
}

// ---- Profiles ----

bool TInlocuireArticole::AplicaInlocuireProfil(TProfil& profil) {
    for (const TProf& nou : FProfile) {
        // The old steel is part of the key, because the new steel depends on it: the same profile
        // with steels A and B needs two entries, one of which may keep A while the other gets a
        // different steel.
        if (nou.Serie != profil.Serie || nou.Cod != profil.Cod || nou.Varianta != profil.Varianta ||
            nou.CodO != profil.CodOtel)
            continue;
        profil.Cod = nou.CodN;
        profil.Varianta = nou.VariantaN;
        profil.Denumire = nou.DenN;
        profil.CodOtel = nou.CodOtelN;
        profil.DenOtel = nou.DenOtelN;
        profil.FuncDXFOtel = nou.FunctieDXF;
        FComanda.FswModificat = true;
        return true;
    }
    return false;
}

// The current row of the profiles replaces that one. It keeps its steel when the row allows it, else takes the first.
void TInlocuireArticole::AdaugaInlocuireProfil(const TProfil& profil) {
    TDataSet& profile = FTab.cdsProfile;
    // The values follow the order of the fields in TProf; the three for the new steel start empty.
    // If the new row permits no steel, they stay so and the profile loses the one it had.
    TProf nou{profil.Serie,
              profil.Cod,
              profil.Varianta,
              profil.CodOtel,
              ValoareCampText(profile, u"Cod_Mag"_s),
              ValoareCampText(profile, u"Varianta"_s),
              ValoareCampText(profile, u"Denumire"_s)};
    // Read before DenumireDupaCod is called below, which moves the table off the new profile.
    const TStringList armaturi = ListaArmaturi(CitesteCampText(profile, u"Armaturi"_s));
    if (const int pastrat = armaturi.IndexOfName(profil.CodOtel); pastrat >= 0) {
        nou.CodOtelN = profil.CodOtel;
        nou.DenOtelN = profil.DenOtel;
        // Even a kept steel takes its DXF function from the new row, as the function belongs to
        // the pairing of profile and steel.
        nou.FunctieDXF = armaturi.ValueFromIndex(pastrat);
    } else if (!armaturi.IsEmpty()) {
        nou.CodOtelN = armaturi.Names(0);
        nou.DenOtelN = DenumireDupaCod(profile, nou.CodOtelN);
        nou.FunctieDXF = armaturi.ValueFromIndex(0);
    }
    FProfile.push_back(nou);
}

// Lets the user choose a replacement. Returns whether he did; the table of profiles then stands on it, unfiltered.
bool TInlocuireArticole::AlegeProfilul(const TProfil& profil, const TObjComanda* pozitie) {
    TDataSet& profile = FTab.cdsProfile;
    // Without a selection form nobody can be asked, and the profile counts as not replaced.
    if (!FComanda.FVarDefO->GetFormSelectieArticol || !profile.Active()) return false;
    const TNVTrsStringsV2& rs = *FComanda.FRS;
    const QString undeEste =
        pozitie ? FComanda.DenumirePozitie(*pozitie) + u" - "_s + pozitie->FSerieProfile : profil.Serie;
    const QString lipseste =
        FormateazaMesaj(rs.rsNuExistaInBazaDeDate,
                        {MarcheazaSpatiiLaMargini(profil.Cod), u"\r\n"_s + MarcheazaSpatiiLaMargini(profil.Varianta),
                         u"\r\n"_s + profil.Denumire});
    const TCerereSelectieArticol cerere{
        .Titlu = rs.rsError + u" - "_s + undeEste,
        .Text = u"%1\r\n%2: %3"_s.arg(lipseste, rs.vtpOtel, MarcheazaSpatiiLaMargini(profil.CodOtel)),
        .Coloane = {{u"Cod_Mag"_s, 97}, {u"Varianta"_s, 97}, {u"Denumire"_s, 310}}};

    // The choice is held as a bookmark because the filter and the position belong to the view kept
    // for the inner block. It is taken while the filtered row is current and followed once that
    // view has ended.
    TBookmark ales;
    {
        const TPastreazaVedere vedere(profile, false);
        profile.SetFilter(FiltruInlocuitori(profil, *FComanda.FFunctiiNV));
        profile.SetFiltered(true);
        // A confirmed form also counts as no choice when the filter left no rows, for there is no
        // row to take.
        if (!FComanda.FVarDefO->GetFormSelectieArticol()->Executa(cerere, profile) || profile.IsEmpty()) return false;
        ales = profile.GetBookmark();
    }
    profile.GotoBookmark(ales);
    return true;
}

// For a profile that the catalogue lacks. Returns whether a replacement is noted now.
bool TInlocuireArticole::CautaProfilul(const TProfil& profil, const TObjComanda* pozitie, TStringTreeNode& nod) {
    // A former code is accepted only with the same variant. The user is asked only in the
    // tvcComplet mode; in the others a profile without a former code stays unresolved.
    if (Cauta(&FTab.cdsProfile, u"Cod_MagVechi;Varianta"_s, {profil.Cod, profil.Varianta}))
        AvertizeazaArticolAscuns(nod, FTab.cdsProfile);
    else if (FTip != tvcComplet || !AlegeProfilul(profil, pozitie))
        return false;
    AdaugaInlocuireProfil(profil);
    return true;
}

TInlocuireArticole::TRezultatProfil TInlocuireArticole::VerificaProfil(TProfil& profil, TObjComanda* pozitie,
                                                                       TStringTreeNode& nod) {
    TRezultatProfil rezultat;
    // An empty profile is reported as good and unchanged, and its colours are not looked at.
    if (profil.Cod.isEmpty()) return rezultat;
    // The steel comes first, because noted profiles are matched by their steel as well. Trying the
    // profile before it would compare a code that is about to change.
    rezultat.Schimbat = AplicaInlocuireOtel(profil);
    if (AplicaInlocuireProfil(profil)) {
        rezultat.Schimbat = true;
    } else {
        // Not noted yet: the steel is settled before the profile is searched, so that a new entry
        // is recorded under the steel that the next profile will also have at this point.
        rezultat.Schimbat |= VerificaOtel(profil, pozitie, nod);
        // A profile found here needs no change. One replaced by CautaProfilul matches its fresh
        // entry, so the assignment gives true and loses no earlier change. In the
        // tvcFaraMesajeFaraStergere mode a missing profile still counts as good and only raises
        // FProbleme.
        if (CautaCheia(FTab.cdsProfile, {profil.Cod, profil.Varianta}))
            AvertizeazaArticolAscuns(nod, FTab.cdsProfile);
        else if (CautaProfilul(profil, pozitie, nod))
            rezultat.Schimbat = AplicaInlocuireProfil(profil);
        else if (FTip == tvcFaraMesajeFaraStergere)
            FProbleme = true;
        else
            rezultat.Bun = false;
    }
    // Colours are checked for a profile that may stay, whether it was found, replaced or merely
    // tolerated.
    if (rezultat.Bun) VerificaCulorile(profil, pozitie);
    return rezultat;
}

// ---- Colours ----

void TInlocuireArticole::VerificaCulorile(TProfil& profil, TObjComanda* pozitie) {
    bool schimbata = false;
    // The search leaves the table on the colour, and the colour code is then computed anew from
    // that row.
    if (CautaCheia(FTab.cdsCulori, {profil.CulBaza.Culoare}))
        profil.CulBaza.CodCuloare =
            FComanda.FFunctiiNV->VariantaCodCuloare(profil.VariantaCodCuloare, FTab.cdsCulori, nullptr, {});
    else
        schimbata = InlocuiesteCuloareVeche(FTab.cdsCulori, profil.CulBaza.Culoare);
    // The results are joined with |=, which calls the function even when a change was already
    // found; with || the remaining colours would keep their old names.
    for (TCuloare* aplicata : {&profil.CulAplInt, &profil.CulAplExt, &profil.CulAplFlt})
        schimbata |= InlocuiesteCuloareVeche(FTab.cdsCuloriApl, aplicata->Culoare);
    schimbata |= InlocuiesteCuloareVeche(FTab.cdsCuloriPlc, profil.CulPlcExt.Culoare);
    if (schimbata) MarcheazaReConsum(pozitie);
}

void TInlocuireArticole::InlocuiesteCuloriVechi(TCuloareSimplu& culoare, QString& culoarePlc, TObjComanda* pozitie) {
    bool schimbata = InlocuiesteCuloareVeche(FTab.cdsCulori, culoare.Baza);
    for (QString* aplicata : {&culoare.AplInt, &culoare.AplExt, &culoare.AplFlt})
        schimbata |= InlocuiesteCuloareVeche(FTab.cdsCuloriApl, *aplicata);
    if (schimbata && pozitie) MarcheazaReConsum(pozitie); // the order's own colour is only a default
    // Unlike the colours above, a change here marks the order itself when no position is given.
    if (InlocuiesteCuloareVeche(FTab.cdsCuloriPlc, culoarePlc)) MarcheazaReConsum(pozitie);
}

// ---- Glass ----

// Lets the user choose a replacement. Returns whether he did; the table of fillings then stands on it.
bool TInlocuireArticole::AlegeTermopanul(const TTermopan& termopan) {
    TDataSet& umpluturi = FTabConsDeb.cdsTipuriUmplutura;
    if (!FComanda.FVarDefO->GetFormSelectieArticol || !umpluturi.Active()) return false;
    // This mode must not open a form, so the missing glass is recorded as a problem instead.
    if (FTip == tvcFaraMesajeFaraStergere) {
        FProbleme = true;
        return false;
    }
    const TNVTrsStringsV2& rs = *FComanda.FRS;
    const QString lipseste = FormateazaMesaj(rs.rsNuExistaTermopanul, {MarcheazaSpatiiLaMargini(termopan.Denumire)});
    const TCerereSelectieArticol cerere{
        .Titlu = rs.rsError,
        .Text = u"%1\r\n%2: %3 mm"_s.arg(lipseste, rs.rsNC_Grosime, QString::number(termopan.Grosime)),
        .Indemn = rs.rsSelectatiTermopanulCuCareVaFiInlocuit,
        .Coloane = {{u"Denumire"_s, 600}}};
    // The fillings are offered without a filter by thickness; the text shows the old thickness so
    // that the user can compare.
    return FComanda.FVarDefO->GetFormSelectieArticol()->Executa(cerere, umpluturi) && !umpluturi.IsEmpty();
}

// Three answers are possible: an empty result means that the glass can stay, Nou holds its
// replacement, and Bun false means that none was found. The glass passed in is not changed;
// putting the new one in is left to the caller.
TInlocuireArticole::TRezultatTermopan TInlocuireArticole::VerificaTermopan(const TTermopan& termopan,
                                                                           TStringTreeNode& nod) {
    const QString& denumire = termopan.Denumire;
    if (denumire.isEmpty()) return {};
    // An old name already resolved gives the same new glass again, so the form is not opened for
    // each opening that has it.
    if (FTermopane.contains(denumire)) return {true, FTermopane.value(denumire)};
    TDataSet& umpluturi = FTabConsDeb.cdsTipuriUmplutura;
    if (CautaCheia(umpluturi, {denumire})) {
        AvertizeazaArticolAscuns(nod, umpluturi);
        return {};
    }
    const bool redenumit = Cauta(&umpluturi, u"DenumireVeche"_s, {denumire});
    if (!redenumit && !AlegeTermopanul(termopan)) return {false};

    // Either way the current row is now the new glass: the search by former name or the user's
    // choice has put the table on it.
    const TTermopan nou = TTermopan::CreateFromDataSet(umpluturi);
    FTermopane.insert(denumire, nou);
    FComanda.FswModificat = true;
    if (redenumit) {
        AvertizeazaArticolAscuns(nod, umpluturi);
        // A renamed glass keeps its stored picture, so the row is moved to the new name. After a
        // user's choice the picture row is left under the old name, since the chosen glass is
        // another article.
        if (TDataSet& imagini = *FComanda.FImgTermopan; imagini.FindKey({denumire})) {
            imagini.Edit();
            ScrieCampText(imagini, u"Denumire"_s, nou.Denumire);
            PostDacaEditare(imagini);
        }
    }
    return {true, nou};
}

// ---- Hardware and accessories ----

void TInlocuireArticole::VerificaSetFeronerie(TOchi& ochi) {
    // The names are bound by reference, so the assignment at the end writes into the opening's own
    // hardware.
    auto& [deschidere, ferUsa, marca, set] = ochi.FFeronerie;
    if (!ochi.FRama || set.isEmpty()) return;
    TDataSet& seturi = FTabConsDeb.cdsListaSeturi;
    const QVariantList cheie{FComanda.FFunctiiNV->DeschidereStDrX_RO(deschidere), ferUsa, marca, set};
    // The former name of a set is tried only when the present one is not found with the same
    // opening, FU and brand. A set unknown under both names stays as it is.
    if (!Cauta(&seturi, u"Deschidere;FU;Marca;SetF"_s, cheie) &&
        Cauta(&seturi, u"Deschidere;FU;Marca;SetFVechi"_s, cheie))
        set = ValoareCampText(seturi, u"SetF"_s);
}

void TInlocuireArticole::VerificaAccesorii(TAccesorii& lista, TStringTreeNode& nod) {
    TDataSet& articole = FTabConsDeb.cdsAccesorii;
    for (TAccesoriu& acc : lista.FAccesorii) {
        // A present name wins over a former one, and an empty name is not searched among the
        // former ones, where it could match rows that have none.
        if (CautaCheia(articole, {acc.Denumire})) {
            AvertizeazaArticolAscuns(nod, articole);
        } else if (!acc.Denumire.isEmpty() && Cauta(&articole, u"DenumireVeche"_s, {acc.Denumire})) {
            acc.Denumire = ValoareCampText(articole, u"Denumire"_s);
            AvertizeazaArticolAscuns(nod, articole);
        }

        // Only accessories taken from profiles go on to the colours, which depend on the series.
        // This changes the selected series for both catalogues and leaves the last one selected,
        // so select the series again before checking other profiles.
        if (acc.Sursa != tsaProfile || acc.SerieProfile.isEmpty() || !VerificaSerie(acc.SerieProfile)) continue;
        if (!FComanda.FFunctiiNV->RemapeazaCuloriProfil(acc.Profil,
                                                        {&FTab.cdsCulori, &FTab.cdsCuloriApl, &FTab.cdsCuloriPlc}))
            continue;
        // The accessory holds its own copies of the colours, which must follow those of its
        // profile. An empty applied colour does not overwrite the copy. The mark goes to the
        // order, as no window is known here.
        acc.Culoare = acc.Profil.CuloareCompleta();
        if (!acc.Profil.CulAplInt.Culoare.isEmpty()) acc.CuloareInt = acc.Profil.CulAplInt.Culoare;
        if (!acc.Profil.CulAplExt.Culoare.isEmpty()) acc.CuloareExt = acc.Profil.CulAplExt.Culoare;
        MarcheazaReConsum(nullptr);
    }
}
