// The walk of a cutting run through one order: its windows, its panels' connecting and additional profiles, and all
// accessories. Each object sets the data that its rows share, and gets a node for its messages.
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/system/ProgressBar.h"
#include "KSComponents/text/StringTree.h"
#include "KSComponents/text/Texte.h"
#include "KSComponents/xml/NVXMLDocument.h"
#include "containers/BazaDateCDS.h"
#include "containers/NVTrsStringsV2.h"
#include "design/bom/Legaturi.h"
#include "design/bom/rules/Regula.h"
#include "design/calculation/cutting/CalculareDimDebitare.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/definitions/model/DefinitiiRapoarte.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/opening/Ochi.h"
#include "design/model/panel/Panou.h"
#include "design/model/panel/ProfilLegatura.h"
#include "design/model/ring/Rama.h"
#include "design/model/window/FereastraUsa.h"
#include "design/orders/ComandaCFU.h"
#include "platform/base/Check.h"

namespace {

constexpr int FactorPozitiePanou = 1000; // a panel's own rows stand before those of its members

// Returns the offer's extra fields as labels read them: <CampSup 0N="name" 0V="value" .../>.
QString CampuriSupCaXML(const std::vector<TNVNameValuePairStr>& campuri) {
    if (campuri.empty()) return {};
    TNVXMLDocument document;
    TNVXMLNode* radacina = document.AddChild(u"CampSup"_s);
    for (size_t i = 0; i < campuri.size(); ++i) {
        radacina->SetAttribute(QString::number(i) + u'N', campuri[i].Name);
        radacina->SetAttribute(QString::number(i) + u'V', campuri[i].Value);
    }
    return document.SaveToString(false);
}

// On success the table stands on the record found, from which CitesteSetarileSeriei then reads its
// fields. A missing or closed table counts as not found.
bool CautaSetarileSeriei(TDataSet* setari, const TObjComanda& obj) {
    return setari && setari->Active() &&
           TComandaCFU::CautaSetariSerie(*setari, obj.FSerieProfile, obj.FSubSerieProfile);
}

// Fills one list for the whole window and one for each ring. Sizing by FRame gives a ring without
// glass an empty list instead of no entry. The drawers are appended, so the object data must have
// been emptied by IncepeObiectul.
void ListeazaSertareleBaghetelor(TObiect_DimDebGen& obiect, TFereastraUsa& fer) {
    obiect.ID_Sertare_BaghetaRAMA.resize(fer.FRame.size());
    for (TOchi* ochi : fer.OchiuriCuGeamSort()) {
        const TSertarBagheta sertar{ochi->FSertarBagheta, ochi->NrUmpluturaStr(true)};
        obiect.ID_Sertare_Bagheta.push_back(sertar);
        obiect.ID_Sertare_BaghetaRAMA.at(ochi->RamaInCareEste()->NrRamaInListaRame()).push_back(sertar);
    }
}

// Returns what all rows of the window's profiles share.
TDate_DimDebGen RandulFerestrei(TFereastraUsa& fer) {
    TDate_DimDebGen rand;
    const auto broasca = fer.AreFeronerieCuBroasca();
    // Without a lock the details are default values, so this flag is what tells the two cases
    // apart.
    rand.FeroCuBroasca = broasca.has_value();
    rand.DetaliiBroasca = broasca.value_or(TDetaliiCremon());
    rand.ActualizeazaCuloareProfil = true;
    rand.AreAccSauPrCuLivrarePeFer = fer.AreAccSauPrCuLivrarePeFer();
    rand.FerDeCareApartine = &fer;
    // The threshold fields stay empty unless the profile's type is that of a threshold.
    if (const TProfil& prag = *fer.Toc()->PProfilPrag(); fer.FFunctiiNV->RO_ProfilPrag(prag.TipProfilConsDeb)) {
        rand.CodPrag = prag.Cod;
        rand.VariantaPrag = prag.Varianta;
        rand.DenPrag = prag.Denumire;
    }
    return rand;
}

} // namespace

void TCalculareDimDebGen::AdaugaComanda(TComandaCFU& Comanda, const TListeElemente& AListe) {
    // Comes first because PozitiiAscunse, DeschideNoduri and CitesteSetarileSeriei read the order
    // from here.
    DG.Comanda = &Comanda;
    DG.swFolositCodObj = Comanda.swSeFolosesteCodifElemente();
    FFisierComanda = Comanda.DoarFisierComanda();
    FCampSupXML = CampuriSupCaXML(Comanda.DateOferta().CampSup);

    // The lists can hold objects of other orders, so each loop in this method picks those of the
    // current one.
    for (TFereastraUsa* fer : AListe.FerUsi)
        if (fer->ParinteComanda() == &Comanda) AdaugaFereastra(*fer);
    if (!PozitiiAscunse()) {
        for (TProfilLegatura* legatura : AListe.Leg)
            if (legatura->ParintePanou()->ParinteComanda() == &Comanda) AdaugaProfilLegatura(*legatura);
        AdaugaProfileAdausPanou(AListe.PrSupPanou);
    }
    for (TAccesorii* accesorii : AListe.AccPanouri) {
        if (accesorii->Comanda() != &Comanda) continue;
        // Accessories that belong to a window go through AdaugaFereastra without pieces: the
        // window is still prepared and its data set, but its profiles are not written from here.
        if (auto* fer = dynamic_cast<TFereastraUsa*>(accesorii->FParinteObj))
            AdaugaFereastra(*fer, false);
        else
            AdaugaAccesorii(*accesorii);
    }
    for (TAccesorii* accesorii : AListe.AccCom)
        if (accesorii->Comanda() == &Comanda) AdaugaAccesoriileComenzii(*accesorii);
    for (TPanou* panou : AListe.Panouri) {
        if (panou->ParinteComanda() != &Comanda) continue;
        // Makes the panel the current object again, since the loops before this one have left the
        // data of some other object in DG.
        SeteazaPanou(*panou);
        AdaugaMontajObiect(*panou);
    }
    // Nodes are otherwise closed when the next object opens its own, and the last object has no
    // successor.
    InchideNoduri();
}

// ---- Windows ----

void TCalculareDimDebGen::AdaugaFereastra(TFereastraUsa& Fer, bool CuPiese) {
    NV_CHECK(Fer.EsteFormaNereg());
    // The order matters: old data is emptied, then the nodes are opened under this window's name,
    // then the model is brought up to date, and only then is DG filled from it.
    IncepeObiectul();
    DeschideNoduri(NumeInMesaje(Fer) + u"  ("_s + FFisierComanda + u')');
    const bool arePiese = PregatesteFereastra(Fer);
    SeteazaFereastra(Fer);
    if (arePiese && CuPiese) AdaugaPieseleFerestrei(Fer);
    // A window in a panel gets no accessories here. For one that stands alone the hardware options
    // are emptied first, so that the accessory rows do not carry them.
    if (!Fer.InPanou()) {
        DG.OptionaleFeronerie.clear();
        AdaugaAccesorii(*Fer.FAccesorii);
    }
    if (IGenericProgressBar* progres = FNVEng.ProgressConsDeb()) progres->StepItPB();
}

// Brings up to date what the model computes only on demand: hardware positions, corner joints, bar fastenings.
bool TCalculareDimDebGen::PregatesteFereastra(TFereastraUsa& Fer) {
    // Unless the run has machine settings of its own, they follow the profile series. A series
    // without a record resets them, or those of the previous window would stay in force.
    if (!FOptiuni.SetariMasini) {
        if (Cauta(&FTab.cdsSetariOptiPtConsum, u"Serie"_s, {Fer.FSerieProfile}))
            FVarNV.Set_SetariCNC_Sudura(&FTab.cdsSetariOptiPtConsum);
        else
            FVarNV.Reset_SetariCNC_Sudura();
    }
    Fer.DeseneazaFeroneriaDinSetDoarPentruCalcul();
    Fer.AjusteazaDupaCreareaCompleta();
    FLegaturi.INod = FLegaturi.INodWarn = nullptr;
    if (Fer.swReConsum()) Fer.TipImbColt(true);

    // The steps above are also done for hidden windows, whose accessories are still listed. False
    // tells AdaugaFereastra to write no pieces.
    if (PozitiiAscunse() || !PregatesteSerieDimDeb(Fer.FSerieProfile)) return false;
    // The series' allowance is divided by the square root of two for use at square ends: 3 becomes
    // about 2.12. The sides of the frame and of the sashes receive this value when their lengths
    // are worked out.
    DG.C_Sudura90 = FSetariNV.Read_CotaSudura(Fer.FSerieProfile) / std::numbers::sqrt2;
    FFunctiiNV.AplicaLogica_PrindereBandou(Fer, FTab.cdsProfile, nullptr);
    Fer.RefaceImbinariColtInTocLaProfileDiferite();
    return true;
}

void TCalculareDimDebGen::SeteazaFereastra(TFereastraUsa& Fer) {
    // Supplies the fields that windows and panels have in common. Some are replaced below, so it
    // must run before the window's own values are set.
    SeteazaObiect(Fer);
    DG.FerUsa = &Fer;
    DG.PrSup = Fer.FPrSup.get();
    DG.ID_FerUsa = Fer.FSertarFerUsa;
    DG.TipObj = FFunctiiNV.ROTipObjToIndiceObj(Fer.FTip);
    // Replaces the count from SeteazaObiect with the total, by which the ring and drawer numbers
    // advance as well.
    DG.NrBuc = DG.ObjNrBuc = Fer.NrBucatiTotal();
    DG.Sup = Fer.SuprafataTamplarieMPTotal();
    DG.SupB = Fer.SuprafataTamplarieMPBrutTotal();
    DG.OptiuniSelFerUsa = Fer.FOptiuniSel.Text();
    DG.OptiuniSelComplet = Fer.OptiuniSelComplet();
    DG.OptionaleFeronerie = Fer.OptionaleFerEfectiveFereastra();
    DG.ObjFeroMarcaCuloare = FFunctiiNV.MarcaPlusCuloareFeronerieFereastra(Fer);
    // Inside a panel the object position and the product on the assembly sheet are the panel's,
    // while PozFerUsa stays that of the window.
    if (const TPanou* panou = Fer.FParintePanou) {
        DG.PozObiect = panou->Pozitie();
        DG.ProdusFisaMontaj = FFunctiiNV.FormateazaDenumire(*panou, DG.swFolositCodObj, false, true);
        // The panel's remarks stand on the lines before the window's. Trimming removes the line
        // break that would be left over if the window has none.
        if (!panou->Observatii().isEmpty())
            DG.ObjObs = TrimText(panou->Observatii() + u"\r\n"_s + Fer.Observatii()).toString();
    }
    // Puts the series' inversion type on the window, so it runs before the window is asked whether
    // its profiles are inverted.
    CitesteSetarileSeriei(Fer);
    DG.swDescExt = Fer.AreDeschidereExtInToc();
    DG.swInversareProfileFereastraIntExt = Fer.ProfileInversateIntExt();
    ListeazaSertareleBaghetelor(DG, Fer);
}

// The catalogue's record changes the window itself, through the joint permission and the inversion
// type. The gasket types go into DG and come from the order's own table if it has the series,
// otherwise from the catalogue.
void TCalculareDimDebGen::CitesteSetarileSeriei(TFereastraUsa& Fer) {
    TDataSet* dinCatalog = &FTab.cdsSetariSeriiProfile;
    if (CautaSetarileSeriei(dinCatalog, Fer)) {
        const int inversare = CitesteCampInt(*dinCatalog, u"TipInversareTocIntExt"_s, 0);
        Fer.SetPermiteImbTehnoHFL(CitesteCampBool(*dinCatalog, u"PermiteImbTehnoHFL"_s, false));
        // A number that matches no member of the enumeration becomes ttbDescExtInToc.
        Fer.SetTipInversareTocIntExt(MembruDinOrdinal<TTipInversareTocIntExt>(inversare).value_or(ttbDescExtInToc));
    } else {
        // Marks the series as not found, so that the gasket types below are not read from whatever
        // record the catalogue happens to stand on.
        dinCatalog = nullptr;
    }
    if (PozitiiAscunse()) return;

    TDataSet* dinComanda = DG.Comanda->FcdsSetariSeriiLoc.get();
    if (const TDataSet* garnituri = CautaSetarileSeriei(dinComanda, Fer) ? dinComanda : dinCatalog) {
        DG.ObjGarnituriBataieFer = CitesteCampText(*garnituri, u"TipGarnituriFereastra"_s);
        DG.ObjGarnituriBataieUsa = CitesteCampText(*garnituri, u"TipGarnituriUsa"_s);
    }
    DG.ObjGarnituriTermopanToc = Fer.TipSGTocImplicita();
    DG.ObjGarnituriTermopanCcv = Fer.TipSGCcvImplicita();
}

void TCalculareDimDebGen::AdaugaPieseleFerestrei(TFereastraUsa& Fer) {
    const bool debitare = FOptiuni.TipGenerare == tgddDebitare;
    FSursaLivrarePeFer = TSursaLivrarePeFer::TabelArticol;
    TDate_DimDebGen rand = RandulFerestrei(Fer);
    if (debitare) {
        // The frame goes before the sashes because it receives the number that their rows and weld
        // entries refer to.
        AdaugaToc(Fer, rand);
        AdaugaBandouri(Fer, rand);
    }
    const std::vector<TRama*> rame = Fer.RameSort();
    // Starts at 1 because ring 0 is the frame. The sashes are walked in other runs too, for the
    // sake of their drip profiles.
    for (size_t nr = 1; nr < rame.size(); ++nr) AdaugaCercevea(*rame[nr], int(nr), rand);
    // AdaugaCercevea has left the options of the last sash's opening in DG; the rows from here on
    // need those of the window.
    DG.OptionaleFeronerie = Fer.OptionaleFerEfectiveFereastra();
    if (debitare) AdaugaBaghete(Fer);
    DG.ID_Sertare_Bagheta.clear();
    DG.Ochi = nullptr;
    // Drawer numbers are used up only if the call reports true: from 40, a window with 2 pieces
    // moves on to 42.
    if (AdaugaProfileAdausObiect(Fer, rand)) DG.ID_SertarPrSup += DG.NrBuc;

    FSursaLivrarePeFer = TSursaLivrarePeFer::TabelArticol;
    DG.swInversareProfilIntExt = false;
    // No profile is current for the rows that follow, so neither the last one nor its colour
    // inversion may show through in them.
    DG.Profil.Reset();
    if (FOptiuni.swFeronerie)
        for (TOchi* ochi : Fer.OchiuriCuCcvSort()) AdaugaFeronerieVariabila(*ochi);
    AdaugaSprosuriFereastra(Fer, rand);
    AdaugaUmpluturiFereastra(Fer);
    DG.Ochi = nullptr;
    // For a window in a panel the assembly rows are made once for the whole panel, at the end of
    // AdaugaComanda.
    if (!Fer.InPanou()) AdaugaMontajObiect(Fer);
}

// ---- Panels and the order ----

void TCalculareDimDebGen::AdaugaProfilLegatura(TProfilLegatura& Legatura) {
    TPanou& panou = *Legatura.ParintePanou();
    TFereastraUsa* purtatoare = Legatura.FereastraDeCareAparinte();
    // Set only if the profile is delivered with its window. SeteazaPanou then gives the rows the
    // type and position of that window instead of the panel's.
    TFereastraUsa* livratPe = Legatura.LivrarePeFer() ? purtatoare : nullptr;
    SeteazaPanou(panou, livratPe);
    if (!PregatesteSerieDimDeb(Legatura.Profil().Serie)) return;
    // The rows need a window's drawer, and the first window of the panel stands in for all of
    // them.
    if (!panou.FFerestreUsi.empty()) DG.ID_FerUsa = panou.FFerestreUsi.front()->FSertarFerUsa;

    TDate_DimDebGen rand;
    rand.TabelOrigine = &FTab.cdsProfile;
    rand.FerDeCareApartine = purtatoare;
    rand.LivrarePeFer = Legatura.LivrarePeFer();
    rand.ActualizeazaCuloareProfil = true;
    const bool orizontal = Legatura.FPozitie == ppORIZONTAL;
    rand.PozObligProfilOV = rand.PozProfilSimpluRO = FFunctiiNV.PozitieProfilOVRO(orizontal ? ppORIZONTAL : ppVERTICAL);
    DG.PozProfil = orizontal ? FRS.rsPPOrizontal : FRS.rsPPVertical;
    // Here the position becomes a side instead of an orientation. PozObligProfilOV is left alone
    // and still says horizontal or vertical.
    if (livratPe) {
        rand.PozProfilSimpluRO = FFunctiiNV.PozitieProfilRO(Legatura.PozProfilSTDR(), panou.DesenVedereExterior());
        DG.PozProfil = FFunctiiNV.PozitieProfilTradus(rand.PozProfilSimpluRO);
    }
    DG.PozProfilSimplu = DG.PozProfil;
    DG.Ordine = odImbinare;
    DG.Profil = Legatura.Profil();

    // The steel is set back by C_Otel at both ends: a profile of 1500 with a C_Otel of 10 has a
    // steel of 1480.
    const double lungime = Legatura.Lungime(), lungOtel = lungime - 2 * DG.Profil.C_Otel;
    TPiesaDebitare piesa = PiesaDinProfil(DG.Profil, CodCuloare(DG.Profil));
    piesa.CodO = CoduriOtelProfil(DG.Profil,
                                  {.Panou = &panou, .PrLegatura = &Legatura, .Lungime = lungime, .LungimeO = lungOtel});
    piesa.Dim = TDimensiuni_DimDebGen::Dreapta(lungime, DG.Profil.C_Total);
    piesa.Dim.LungO = lungOtel;

    // A placeholder is not cut itself: only its steel and what its links derive.
    const bool debitare = FOptiuni.TipGenerare == tgddDebitare;
    const bool fictiv = debitare && DG.Profil.TipProfilConsDeb == u"TipImbinare"_s;
    if (!fictiv || !piesa.CodO.empty()) {
        // Works on a copy because a placeholder's lengths are zeroed for its row, while the
        // derived profiles below still need the real length in piesa.
        TPiesaDebitare scrisa = piesa;
        scrisa.swEsteProfil = debitare || FTab.cdsProfile.FindField(u"ExOfertare"_s);
        if (fictiv) scrisa.Dim.SetLungimi(0);
        AdaugaInDimDebGen(scrisa, rand);
    }
    AdaugaDerivateleProfilului(*Legatura.PProfil(), piesa, rand, {.Element = {.PrLegatura = &Legatura}});
}

// These accessories belong to no window or panel, so SeteazaObiect is not used. They count as one
// piece, with -1 for the picture and the positions.
void TCalculareDimDebGen::AdaugaAccesoriileComenzii(TAccesorii& Accesorii) {
    IncepeObiectul();
    DeschideNoduri(FRS.toOferta);
    DG.Imagine = u"-1"_s;
    DG.NrBuc = DG.ObjNrBuc = 1;
    DG.PozFerUsa = DG.PozObiect = -1;
    DG.Produs = DG.ProdusFisaMontaj = FRS.rsComanda;
    AdaugaAccesorii(Accesorii);
}

// ---- What objects share ----

void TCalculareDimDebGen::IncepeObiectul() {
    // Assigning through the base type empties that part alone. DG.Comanda has to survive, since
    // DeschideNoduri reads it right afterwards; the members set below are reset one by one.
    static_cast<TObiect_DimDebGen&>(DG) = {};
    DG.Ochi = nullptr;
    DG.NrRama = -1;
    DG.Profil.Reset();
    DG.swInversareProfilIntExt = false;
    DG.PozProfil = DG.PozProfilSimplu = QString();
    FSursaLivrarePeFer = TSursaLivrarePeFer::Fara;
}

void TCalculareDimDebGen::SeteazaObiect(TObjComanda& Obj) {
    DG.Imagine = QString::number(FDefRapoarte.AdaugaObj(&Obj));
    // Position, piece count and product are starting values that SeteazaFereastra and SeteazaPanou
    // partly replace after this call.
    DG.PozFerUsa = DG.PozObiect = Obj.Pozitie();
    DG.NrBuc = DG.ObjNrBuc = Obj.NrBucati();
    DG.CodObj = Obj.CodObj();
    DG.Amplasare = Obj.Amplasare();
    DG.Produs = DG.ProdusFisaMontaj = FFunctiiNV.FormateazaDenumire(Obj, DG.swFolositCodObj, false, true);
    DG.ObjSerie = Obj.FSerieProfile;
    DG.ObjSubSerie = Obj.FSubSerieProfile;
    DG.ObjCuloare = Obj.FCuloare;
    DG.ObjCuloarePlc = Obj.CuloarePlc();
    DG.ObjCuloarePlcObs = Obj.CuloarePlcObs();
    DG.ObjObs = Obj.Observatii();
    DG.ObjObs2 = Obj.Observatii2();
    DG.ObjObs3 = Obj.Observatii3();
    DG.ObjObs4 = Obj.Observatii4();
    DG.ObjObs5 = Obj.Observatii5();
    DG.ObjTipMontaj = Obj.TipMontaj();
}

void TCalculareDimDebGen::SeteazaPanou(TPanou& Panou, TFereastraUsa* LivratPe) {
    IncepeObiectul();
    DeschideNoduri(NumeInMesaje(Panou));
    SeteazaObiect(Panou);
    DG.Pan = &Panou;
    if (LivratPe) {
        DG.TipObj = FFunctiiNV.ROTipObjToIndiceObj(LivratPe->FTip);
        DG.PozFerUsa = DG.PozObiect = LivratPe->Pozitie();
    } else {
        DG.TipObj = FRS.rsIPPanou;
        // Position 3 gives 3000, which keeps the panel's number apart from the plain positions of
        // windows.
        DG.PozFerUsa = Panou.Pozitie() * FactorPozitiePanou;
    }
}

// A complete cutting run overrides the order's wish to hide its windows.
bool TCalculareDimDebGen::PozitiiAscunse() const { return DG.Comanda->FAscundeFerUsi && !FOptiuni.DebitareCompleta; }

QString TCalculareDimDebGen::NumeInMesaje(const TObjComanda& Obj) const {
    return FFunctiiNV.FormateazaDenumire(Obj, false, false, false);
}

// The messages of a technically approved order may be dropped. They never enter the trees, where another order's
// object can have a node of the same name.
void TCalculareDimDebGen::DeschideNoduri(const QString& Text) {
    // Closing the previous pair first leaves one pair open at a time, and an object without
    // messages leaves no empty heading behind.
    InchideNoduri();
    if (DG.Comanda->DateOferta().EsteAprobataT && FSetariNV.MediuDeLucru_cbxIgnoraMesajeDacaEAprobatTehnic) {
        DG.Nod = FTreeIgnorat->AddChild(u"Errors"_s);
        DG.NodWarn = FTreeIgnorat->AddChild(u"Warnings"_s);
    } else {
        DG.Nod = FTree.AddChild(Text);
        DG.NodWarn = FTreeWarn.AddChild(Text);
    }
}

void TCalculareDimDebGen::InchideNoduri() {
    if (DG.NodWarn != DG.Nod) TStringTreeNode::DeleteAndNilIfEmpty(DG.NodWarn); // a caller may pass one tree for both
    TStringTreeNode::DeleteAndNilIfEmpty(DG.Nod);
    // Nodes that hold messages stay in their trees. Forgetting them here keeps the next close away
    // from them.
    DG.Nod = DG.NodWarn = nullptr;
}
