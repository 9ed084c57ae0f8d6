// Reads a row of the posts table.
#include "production/clientcore/Post.h"

#include "KSComponents/data/FunctiiCDS.h"
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/ListeTexte.h"
#include "KSComponents/text/Texte.h"
#include "containers/NVTrsStringsV2.h"
#include "production/clientcore/NVTalvikConst.h"

TTipCitiri TipCitiriDinNumar(int n) { return n >= 1 && n <= 5 ? TTipCitiri(n) : TTipCitiri::Fara; }

QString NumeTipCitiri(TTipCitiri tip, const TNVTrsStringsV2& rs) {
    switch (tip) {
    case TTipCitiri::Ferestre: return rs.rsFerestre;
    case TTipCitiri::Rame: return rs.rsRame;
    case TTipCitiri::ProfileUnice: return rs.rsProfile;
    case TTipCitiri::Termopane: return rs.rsTermopane;
    case TTipCitiri::Accesorii: return rs.rsAccesorii;
    case TTipCitiri::Fara: break;
    }
    return {};
}

TTipCitiri TipCitiriDinContorTabelSursa(const QString& text) {
    for (int i = 0; i < int(std::size(ContorTabelSursa)); ++i)
        if (text == QLatin1String(ContorTabelSursa[i])) return TTipCitiri(i + 1);
    return TTipCitiri::Fara;
}

namespace {
std::vector<TNVBorder> Margini(const QString& text) {
    std::vector<TNVBorder> margini;
    for (const QString& rand : ListaDinText(text)) margini.push_back(TNVBorder::Create(rand));
    return margini;
}
} // namespace

void TPost::Citeste(const TDataSet& rand) {
    Initializare();
    if (rand.IsEmpty()) return;
    // Older tables lack some of the columns.
    const auto text = [&](const char* camp) { return CitesteCampText(rand, QLatin1String(camp)); };
    const auto numar = [&](const char* camp) { return CitesteCampInt(rand, QLatin1String(camp), 0); };
    const auto numere = [&](const char* camp) { return ImparteTextInLista(text(camp), u',', true); };
    const auto semn = [&](const char* camp) { return !TrimText(text(camp)).isEmpty(); };

    SListDocFer = numere("NrDocFer");
    SListDocAcc = numere("NrDocAcc");
    SListDocTerm = numere("NrDocTerm");
    SListTexteFer = numere("NrTextFer");
    SListTexteAcc = numere("NrTextAcc");
    SListTextePr = numere("NrTextPr");
    SListImgPr = numere("NrImgPr");
    SListTabPr = numere("NrTabPr");
    SListNrIntreb = numere("NrIntreb");
    SListCoduriTabPr = TStringList(RanduriInListaStringuri(text("CoduriTabPr")));
    TexteDefect = text("TexteDefect");
    SListTexteDefect = ListaDinText(TexteDefect);
    DocFerBorder = Margini(text("DocFerBorder"));
    DocAccBorder = Margini(text("DocAccBorder"));
    DocTermBorder = Margini(text("DocTermBorder"));
    if (const TField* camp = rand.FindField(u"cdsTexteSup"_s)) cdsTexteSup = CDSDinCampBlob(*camp, true);
    UtilizatoriPermisi = TrimText(text("UtilizatoriPermisi")).toString();
    swBlocarePeUtilizator = semn("BlocarePeUtilizator");
    swBlocareReScanare = semn("BlocareRescanare");
    swBifeazaCicluProd = semn("BifeazaCicluProd");
    swBifeazaFerSauAccPerComanda = semn("BifeazaFerSauAccPerComanda");
    swBifeazaInOptimizare = semn("BifeazaInOptimizare");
    swLocatiiCcvInFormText = semn("LocatiiCcvInFormText");
    swLocatiiBndStulpInFormText = semn("LocatiiBndStulpInFormText");
    swFaraCantitate0InTabel = CitesteCampBool(rand, u"FaraCantitate0InTabel"_s, false);
    MinuteLogout = numar("MinuteLogout");
    TextLabel1 = text("TextLabel1");
    TextLabel2 = text("TextLabel2");
    TextLabel3 = text("TextLabel3");
    TipLimbajImpr1 = text("TipLimbajImpr1");
    TipLimbajImpr2 = text("TipLimbajImpr2");
    TipLimbajImpr3 = text("TipLimbajImpr3");
    TipCitiri = TipCitiriDinNumar(numar("TipCitiri"));
    TipCitiri2 = TipCitiriDinNumar(numar("TipCitiri2"));
}

void CreeazaTabelTexteSup(TKSClientDataSet& cds) {
    cds.SetLogChanges(false);
    cds.FieldDefs().Add(u"NrDoc"_s, ftInteger);
    cds.FieldDefs().Add(u"Variabila"_s, ftWideString, 30);
    for (const QString& camp : {u"X"_s, u"Y"_s, u"FontSize"_s}) cds.FieldDefs().Add(camp, ftInteger);
    cds.CreateDataSet();
}
