// A panel's lists and texts: those of its members, merged without repeats and, unless said, without regard to case.
#include "KSComponents/text/FaraRepetare.h"
#include "KSComponents/text/ListeTexte.h"
#include "KSComponents/text/Texte.h"
#include "design/definitions/engine/FunctiiNVIntf.h"
#include "design/model/panel/Panou.h"
#include "design/model/window/Parcurgere.h"
#include "design/model/window/ReguliPozitie.h"
#include "design/orders/ComandaCFU.h"

namespace {

// Merges what each member gives: a list or a single text.
template <class TValori>
TStringList Unite(const TPanou& panou, TValori valori, TStringList lista = {}) {
    // valori may be a method, a data member or a lambda, and may give one text or a list; the
    // braces turn either into a list. The list passed in decides how repeats are compared, and the
    // first spelling met is kept.
    for (const auto& membru : panou.FFerestreUsi)
        for (const QString& text : TStringList{std::invoke(valori, *membru)}) AdaugaDacaLipseste(lista, text);
    return lista;
}

template <class TValori>
QString CuVirgule(const TPanou& panou, TValori valori) {
    return UnesteListaCuVirgule(Unite(panou, valori));
}

// Trimmed, so line breaks at either end do not reach the caller.
template <class TValori>
QString PeRanduri(const TPanou& panou, TValori valori) {
    return TrimText(Unite(panou, valori).Text()).toString();
}

// Each member's text in its turn, repeats and empty ones included.
template <class TText>
QStringList Textele(const TPanou& panou, TText text) {
    QStringList texte;
    // Text i belongs to member i; CelePline filters afterwards where gaps are unwanted.
    for (const auto& membru : panou.FFerestreUsi) texte += std::invoke(text, *membru);
    return texte;
}

QStringList CelePline(QStringList texte) {
    // QString() compares equal to any empty text, null or not; one made of spaces stays.
    texte.removeAll(QString());
    return texte;
}

QString Mesajele(const TPanou& panou, QString (TFereastraUsa::*mesaje)() const) {
    // The trimming removes the separators that members without a message leave at either end.
    return TrimText(Textele(panou, mesaje).join(u"\r\n\r\n"_s)).toString();
}

// Codes and names are gathered in two independent lists. Two codes with one name can leave two
// rows against one, so a code must not be matched to a name by its index.
TCodDen Otelurile(const TPanou& panou, TListeCodDen (TFereastraUsa::*oteluri)() const) {
    TListeCodDen toate;
    for (const auto& membru : panou.FFerestreUsi) {
        const TListeCodDen aleLui = (*membru.*oteluri)();
        AdaugaRanduriNoi(toate.Cod, aleLui.Cod);
        AdaugaRanduriNoi(toate.Den, aleLui.Den);
    }
    return TextOteluri(toate, [](TStringList coduri) { return UnesteListaCuVirgule(coduri); });
}

template <class T>
std::vector<T*> Insirate(const TPanou& panou, std::vector<T*> (TFereastraUsa::*lista)()) {
    std::vector<T*> toate;
    // The order is that of the members, and repeats are kept, as these are parts and not texts.
    for (const auto& membru : panou.FFerestreUsi) std::ranges::copy((*membru.*lista)(), std::back_inserter(toate));
    return toate;
}

} // namespace

// ---- Codes and names ----

QString TPanou::CodToc() { return CuVirgule(*this, &TFereastraUsa::CreazaLista_CodToc); }
QString TPanou::CodCercevea() { return CuVirgule(*this, &TFereastraUsa::CreazaLista_CodCercevea); }
QString TPanou::CodBandou() { return CuVirgule(*this, &TFereastraUsa::CreazaLista_CodBandou); }
QString TPanou::CodPrag() { return CuVirgule(*this, &TFereastraUsa::CreazaLista_CodPrag); }
QString TPanou::CodStulp() { return CuVirgule(*this, &TFereastraUsa::CreazaLista_CodStulp); }
QString TPanou::CodSpros() { return CuVirgule(*this, &TFereastraUsa::CreazaLista_CodSpros); }
QString TPanou::CuloareSpros() { return CuVirgule(*this, &TFereastraUsa::CreazaLista_CuloareSpros); }
QString TPanou::CodLacrimar() { return CuVirgule(*this, &TFereastraUsa::CreazaLista_CodLacrimar); }
QString TPanou::CodBaghetaDinConsum() { return CuVirgule(*this, &TFereastraUsa::CreazaLista_CodBaghetaDinConsum); }
QString TPanou::CodPrSupBaghetaDinConsum() {
    return CuVirgule(*this, &TFereastraUsa::CreazaLista_CodPrSupBaghetaDinConsum);
}
QString TPanou::CodGarnituraGeamDinConsum() {
    return CuVirgule(*this, &TFereastraUsa::CreazaLista_CodGarnituraGeamDinConsum);
}
QString TPanou::ListaCodTermopanVirgula() { return CuVirgule(*this, &TFereastraUsa::CreazaLista_ListaCodTermopan); }

QString TPanou::DenumireToc() {
    // The result also carries positions, which DenumireTocCuPozitii uses; here only the names are
    // wanted.
    return PeRanduri(*this, [](const TFereastraUsa& membru) { return membru.CreazaLista_DenumireToc().Denumiri; });
}
QString TPanou::DenumireCercevea() { return PeRanduri(*this, &TFereastraUsa::CreazaLista_DenumireCercevea); }
QString TPanou::DenumireBandou() { return PeRanduri(*this, &TFereastraUsa::CreazaLista_DenumireBandou); }
QString TPanou::DenumirePrag() { return PeRanduri(*this, &TFereastraUsa::CreazaLista_DenumirePrag); }
QString TPanou::DenumireStulp() { return PeRanduri(*this, &TFereastraUsa::CreazaLista_DenumireStulp); }
QString TPanou::DenumireLacrimar() { return PeRanduri(*this, &TFereastraUsa::CreazaLista_DenumireLacrimar); }
QString TPanou::ListaDenTermopan() { return PeRanduri(*this, &TFereastraUsa::CreazaLista_ListaDenTermopan); }

QString TPanou::DenumireSpros() {
    return TextListaFaraRandNou(Unite(*this, &TFereastraUsa::CreazaLista_DenumireSpros));
}
QString TPanou::DenumireManer() {
    return TextListaFaraRandNou(Unite(*this, &TFereastraUsa::CreazaLista_DenumireManer));
}
// Given as Text() writes it, without the trimming done in PeRanduri.
QString TPanou::DenBaghetaDinConsum() { return Unite(*this, &TFereastraUsa::CreazaLista_DenBaghetaDinConsum).Text(); }
QString TPanou::DenPrSupBaghetaDinConsum() {
    return Unite(*this, &TFereastraUsa::CreazaLista_DenPrSupBaghetaDinConsum).Text();
}

QString TPanou::ArticoleFeronerieAfisatePeOferta() {
    TStringList articole = Unite(*this, &TFereastraUsa::CreazaLista_ArticoleFeronerieAfisatePeOferta);
    // Sorted, so that the text does not depend on the order of the members.
    articole.Sort();
    return TextListaFaraRandNou(articole);
}

TCodDen TPanou::CodDenOtelToc() { return Otelurile(*this, &TFereastraUsa::CreazaLista_CodDenOtelToc); }
TCodDen TPanou::CodDenOtelCercevea() { return Otelurile(*this, &TFereastraUsa::CreazaLista_CodDenOtelCercevea); }
TCodDen TPanou::CodDenOtelBandou() { return Otelurile(*this, &TFereastraUsa::CreazaLista_CodDenOtelBandou); }

QString TPanou::FrameCodeList() { // here letter case counts
    // ListaDinText supplies the starting list, and with it the rule for comparing; codes that
    // differ only in case both remain.
    return UnesteListaCuSeparator(Unite(*this, &TFereastraUsa::CreazaLista_CodTocInDebitare, ListaDinText({})), u","_s);
}

// A frame name appears once, with the positions it has in all members together: a name used at the
// top in one member and on the left in another gets both.
QString TPanou::DenumireTocCuPozitii() {
    TDenumiriToc toate;
    for (const auto& membru : FFerestreUsi) {
        const TDenumiriToc aleLui = membru->CreazaLista_DenumireToc();
        for (int i = 0; i < aleLui.Denumiri.Count(); ++i) {
            AdaugaDacaLipseste(toate.Denumiri, aleLui.Denumiri[i]);
            // Grows only when the name was new, adding an empty set; the sets already there keep
            // their content.
            toate.Pozitii.resize(size_t(toate.Denumiri.Count()));
            // The name was just added or found, so IndexOf has an entry to give; a repeat is led
            // to that of its first appearance.
            TSetPozitieProfilSDSJ& pozitii = toate.Pozitii[size_t(toate.Denumiri.IndexOf(aleLui.Denumiri[i]))];
            // ElementSau covers a member whose list of positions is shorter than its list of
            // names.
            pozitii = pozitii + ElementSau(aleLui.Pozitii, i);
        }
    }
    return TextDenumiriToc(*FNVEng, toate);
}

TListeCodDenCant TPanou::CreazaLista_CodDenCant_BalamaleUsa() const {
    TListeCodDenCant toate;
    for (const auto& membru : FFerestreUsi) {
        const TListeCodDenCant aleLui = membru->CreazaLista_CodDenCant_BalamaleUsa();
        // The three lists run in parallel. Quantities are texts, and toInt reads one that is not a
        // whole number as 0.
        for (int i = 0; i < aleLui.Cod.Count(); ++i)
            AdaugaBalama(toate, aleLui.Cod[i], aleLui.Den[i], aleLui.Cant[i].toInt());
    }
    return toate;
}

TStringList TPanou::CreazaLista_CodPrSupPanou() const {
    TStringList coduri = ListaDinText({});
    // The panel's own outline is looked at, not those of the members. The starting list compares
    // as in FrameCodeList.
    AdaugaCoduriAdausToc(coduri, FFormaNereg.get());
    return coduri;
}

// ---- Fields of the members ----

QString TPanou::TipScurgere_FerUsi() const { return PeRanduri(*this, &TFereastraUsa::FTipScurgere); }
QString TPanou::TipSGCcvImplicita_FerUsi() const { return PeRanduri(*this, &TFereastraUsa::TipSGCcvImplicita); }
QString TPanou::TipSGTocImplicita_FerUsi() const { return PeRanduri(*this, &TFereastraUsa::TipSGTocImplicita); }
QString TPanou::DenTipSG_FerUsi() const { return PeRanduri(*this, &TFereastraUsa::DenTipSG); }
QString TPanou::DenTipGarnituriBataie_FerUsi() const {
    return PeRanduri(*this, &TFereastraUsa::FDenTipGarnituriBataie);
}
QString TPanou::DenTipGarnituriBataieInt_FerUsi() const {
    return PeRanduri(*this, &TFereastraUsa::FDenTipGarnituriBataieInt);
}
QString TPanou::DenTipGarnituriBataieExt_FerUsi() const {
    return PeRanduri(*this, &TFereastraUsa::FDenTipGarnituriBataieExt);
}
QString TPanou::DenTipGarnituriBataieFlt_FerUsi() const {
    return PeRanduri(*this, &TFereastraUsa::FDenTipGarnituriBataieFlt);
}
QString TPanou::OptiuniSel() const { return PeRanduri(*this, &TFereastraUsa::FOptiuniSel); }
QString TPanou::OptiuniSelComplet() const { return CuOptiunileComenzii(*this, OptiuniSel()); }

// Repeats stay, unlike in the merged lists: 1050, an empty text and 1050 give 1050 / 1050.
QString TPanou::CoteManerDeJos() { return CelePline(Textele(*this, &TFereastraUsa::CoteManerDeJos)).join(u" / "_s); }
QString TPanou::CoteManerFalt() { return CelePline(Textele(*this, &TFereastraUsa::CoteManerFalt)).join(u" / "_s); }

QString TPanou::Fero_Desc(bool Traduse) const {
    return CelePline(Textele(*this, [&](const TFereastraUsa& membru) { return membru.Fero_Desc(Traduse); }))
        .join(u", "_s);
}

// ---- Remarks and messages ----

QString TPanou::ObservatiiCompleteDirect() const { return ObservatiiCuCoduri(*this); }

QString TPanou::ObservatiiInclusivFer(int NrObs) const {
    // The panel's own remark comes first. Without it the text would begin with a line break, which
    // the final trimming removes.
    QString text = ObservatiiNr(NrObs);
    // The remainder by FactorMembruPanou leaves the member's number within its panel, written
    // after the type index; members without this remark get no line.
    for (const auto& membru : FFerestreUsi)
        if (const QString observatie = membru->ObservatiiNr(NrObs); !observatie.isEmpty())
            text += u"\r\n"_s + FFunctiiNV->ROTipObjToIndiceObj(membru->FTip) +
                    QString::number(membru->Pozitie() % FactorMembruPanou) + u": "_s + observatie;
    return TrimText(text).toString();
}

QString TPanou::MsgErrComplet() const { return Mesajele(*this, &TFereastraUsa::MsgErrComplet); }
QString TPanou::MsgErrRezistentaComplet() const { return Mesajele(*this, &TFereastraUsa::MsgErrRezistentaComplet); }
QString TPanou::ReportsMsgComplet() const { return Mesajele(*this, &TFereastraUsa::ReportsMsgComplet); }

void TPanou::Msg_Rezistenta_Clear() {
    for (const auto& membru : FFerestreUsi) membru->Msg_Rezistenta_Clear();
}

// ---- Parts of the model ----

std::vector<TCustomOchi*> TPanou::ListaOchiuri() { return Insirate(*this, &TFereastraUsa::ListaOchiuri); }
std::vector<TCustomRama*> TPanou::ListaRame() { return Insirate(*this, &TFereastraUsa::ListaRame); }
std::vector<TCustomRama*> TPanou::ListaCcv() { return Insirate(*this, &TFereastraUsa::ListaCcv); }
TCustomFormaNereg* TPanou::FN() { return FFormaNereg.get(); }

TNVSquare* TPanou::SquaresWithGlass(int Index) {
    // Index runs over the panel as a whole. With 2 squares in the first member and 3 in the
    // second, Index 3 becomes 1 in the second; from 5 on the result is null.
    for (const auto& membru : FFerestreUsi) {
        if (Index < membru->SquaresWithGlassCount()) return membru->SquaresWithGlass(Index);
        Index -= membru->SquaresWithGlassCount();
    }
    return nullptr;
}

int TPanou::SquaresWithGlassCount() {
    int numar = 0;
    // Gives the upper bound for the Index of SquaresWithGlass, so both must go through the same
    // members.
    for (const auto& membru : FFerestreUsi) numar += membru->SquaresWithGlassCount();
    return numar;
}

// ---- What stands for the whole panel ----

QString TPanou::CodCulAplIntToc() { return FereastraUsa(0) ? FereastraUsa(0)->CodCulAplIntToc() : QString(); }
QString TPanou::CodCulAplExtToc() { return FereastraUsa(0) ? FereastraUsa(0)->CodCulAplExtToc() : QString(); }
QString TPanou::SubSerieProfileFU() const {
    // Without members the panel's own setting is used, not an empty text.
    return FereastraUsa(0) ? FereastraUsa(0)->FSubSerieProfile : FSubSerieProfile;
}
TProfil TPanou::ProfilToc() const { return FereastraUsa(0) ? FereastraUsa(0)->ProfilToc() : TProfil(); }

QString TPanou::SerieProfileFU() const {
    // Three sources in order: the first member, then the first connecting profile, then the
    // panel's own setting.
    if (FereastraUsa(0)) return FereastraUsa(0)->FSerieProfile;
    return GetProfileLegatura(0) ? GetProfileLegatura(0)->Profil().Serie : FSerieProfile;
}

TTermopan TPanou::Termopan() const {
    // A single member with the implicit glass name is enough to get the panel's implicit glass;
    // the name has to match exactly, case included. The test for no members comes first, since
    // FereastraUsa(0) is used unchecked below.
    if (FFerestreUsi.empty() || Textele(*this, &TFereastraUsa::DenTermopan).contains(DenTermopanImplicit()))
        return FTermopanImplicit;
    return FereastraUsa(0)->Termopan();
}

TProfil TPanou::ProfilCcv() const {
    // The first member that has a sash decides, wherever it stands in the panel; without one a
    // default profile returns.
    const TFereastraUsa* cuCercevea = Primul(ListaFerUsi(), &TFereastraUsa::AreCercevea);
    return cuCercevea ? cuCercevea->ProfilCcv() : TProfil();
}

quint8 TPanou::TipImbColt() const {
    // 0 means that the member gives no type, so the search goes on to the next.
    for (const auto& membru : FFerestreUsi)
        if (const quint8 tip = membru->TipImbColt(); tip != 0) return tip;
    return 0;
}
