// Names and labels of positions, orders and glass units as users read them, and the texts of a few enumerations.
#include "design/engine/library/FunctiiNV.h"

#include "KSComponents/text/Conversii.h"
#include "containers/NVTrsStringsV2.h"
#include "design/model/opening/Ochi.h"
#include "design/model/panel/Panou.h"
#include "design/model/window/ReguliPozitie.h"
#include "design/orders/ComandaCFU.h"
#include "platform/base/TextRules.h"

namespace {

const QString Panou = u"Panou"_s;
// The position in the list is the ordinal, used in both directions by the two methods at the end,
// so the order must not change.
const QStringList InaltimiMontaj = {u"0 - 8m"_s, u"8 - 20m"_s, u"20 - 100m"_s}; // by TInaltimeMontaj

// Accepts only 0 to 9, whereas QChar::isDigit also takes the digits of other scripts.
bool EsteCifra(QChar c) { return c >= u'0' && c <= u'9'; }

// A start at the end of the text, or on another character, gives an empty result.
QString CifreDeLa(const QString& text, qsizetype start) {
    qsizetype sfarsit = start;
    while (sfarsit < text.size() && EsteCifra(text[sfarsit])) ++sfarsit;
    return text.mid(start, sfarsit - start);
}

// The last run of digits in the text.
QString UltimeleCifre(QStringView text) {
    while (!text.isEmpty() && !EsteCifra(text.back())) text.chop(1);
    // The loop above has dropped what follows the last digit, so the run ends at the end of the
    // view: "a1 - 12 x" gives "12".
    qsizetype start = text.size();
    while (start > 0 && EsteCifra(text[start - 1])) --start;
    return text.mid(start).toString();
}

// Pads but never cuts: 7 on two places is "07", 123 stays "123".
QString CuZerouri(int numar, int cifre) { return IntInText(numar).rightJustified(cifre, u'0'); }

bool EstePanou(const TObjComanda& obj) { return dynamic_cast<const TPanou*>(&obj); }

} // namespace

// ---- Display names ----

QString TFunctiiNV::FormateazaDenumire(const QString& nume, int nrNume, int nrBuc, const QString& codificare) const {
    QString den = nume;
    // The number of a panel member combines panel and member, so member 2 of panel 3 is written
    // "03.02", while a plain position 7 is "07". A negative number is left out.
    if (nrNume >= PozitieMaxima)
        den += CuZerouri(nrNume / FactorMembruPanou, 2) + u'.' + CuZerouri(nrNume % FactorMembruPanou, 2);
    else if (nrNume >= 0)
        den += CuZerouri(nrNume, 2);
    // Zero pieces are written; only a negative count leaves the part out.
    if (nrBuc >= 0) den += u" - "_s + IntInText(nrBuc) + u' ' + FRS->rsBucPunct;
    if (!codificare.isEmpty()) den += u" ("_s + codificare + u')';
    return den;
}

QString TFunctiiNV::FormateazaDenumire(const TObjComanda& obj, bool swDoarCuCodificare, bool swRO,
                                       bool swCuNrBuc) const {
    const int nrBuc = swCuNrBuc ? obj.NrBucati() : -1;
    // The code takes the place of the name, so the position is suppressed with -1 and no code is
    // passed for the brackets, where it would appear twice.
    if (swDoarCuCodificare && !obj.CodObj().isEmpty()) return FormateazaDenumire(obj.CodObj(), -1, nrBuc, {});
    const QString tip =
        EstePanou(obj) ? (swRO ? Panou : FRS->toPanou) : (swRO ? obj.FTip : FRS->TraduceTipFerUsaDinRO(obj.FTip));
    return FormateazaDenumire(tip, obj.Pozitie(), nrBuc, obj.CodObj());
}

QString TFunctiiNV::ExtrageNume(const QString& text) const {
    // Without a digit find_if returns the end, and the whole text is the name.
    return text.left(std::ranges::find_if(text, EsteCifra) - text.begin());
}

QString TFunctiiNV::ExtrageNumar(const QString& text) const {
    const qsizetype start = ExtrageNume(text).size();
    const QString numar = CifreDeLa(text, start);
    const qsizetype dupa = start + numar.size();
    // The size is tested first because the index may lie just past the end.
    if (dupa == text.size() || text[dupa] != u'.') return numar;
    // The member is widened to three places: "Fereastra03.02" yields "03" and "002", that is
    // "03002", which as a number is 3002.
    return numar + CuZerouri(IntregDinText(CifreDeLa(text, dupa + 1)), 3);
}

TDenumireDescompusa TFunctiiNV::DeformateazaDenumire(const QString& den) const {
    TDenumireDescompusa parti;
    parti.Nume = TrimText(ExtrageNume(den)).toString();
    parti.NrNume = TextInInt(ExtrageNumar(den));
    // Looks for the last piece label and takes the nearest run of digits to its left. Without a
    // label NrBuc keeps its default.
    if (const qsizetype bucati = den.lastIndexOf(FRS->rsBucPunct); bucati >= 0)
        parti.NrBuc = TextInInt(UltimeleCifre(QStringView(den).left(bucati)));
    // The first opening bracket and the first closing one after it enclose the code, so a code
    // that itself contains ")" is cut there. If either is absent, Codif stays as created.
    const qsizetype deschisa = den.indexOf(u'('), inchisa = den.indexOf(u')', deschisa + 1);
    if (deschisa >= 0 && inchisa >= 0) parti.Codif = den.mid(deschisa + 1, inchisa - deschisa - 1);
    return parti;
}

QString TFunctiiNV::FormateazaDenumireOfCom(const QString& tip, int nr, const QString& nume) const {
    // The format gives at least two digits: 7 becomes "07", 123 stays "123".
    return tip + FormatFloat(u"##00"_s, nr) + u" - "_s + nume;
}

QString TFunctiiNV::FormateazaDenumireOfCom(TComandaCFU& comanda, int nr) const {
    QString prefix;
    // Each mark has its own brackets and they follow one another without spaces; one space parts
    // them from the file name. Cycle 5 with an included group X gives "[5][X] " before the name.
    if (comanda.FCodCicluProd > 0) prefix += u'[' + IntInText(comanda.FCodCicluProd) + u']';
    if (comanda.SuntExcluseToateAccesoriile()) prefix += u'[' + FRS->rsFaraAccesorii + u']';
    if (comanda.EsteInclusDoarOGrupaDeAcc()) prefix += u'[' + comanda.FGrupaAccInclusa + u']';
    if (!prefix.isEmpty()) prefix += u' ';
    return FormateazaDenumireOfCom(comanda.TipOfCom(), nr, prefix + comanda.DoarFisierComanda());
}

// ---- Short labels ----

QString TFunctiiNV::ROTipObjToIndiceObj(const QString& tipObiectRO) const {
    if (tipObiectRO == u"Usa") return FRS->rsIPUsa;
    if (tipObiectRO == u"UsaBalcon") return FRS->rsIPUsaBalcon;
    // A type that isn't a door, balcony door or panel gets the window's label.
    return tipObiectRO == Panou ? FRS->rsIPPanou : FRS->rsIPFereastra;
}

// The same choice as ROTipObjToIndiceObj, but with fixed Romanian letters that don't depend on the
// language.
QString TFunctiiNV::ROTipObjToROIndiceObj(const QString& tipObiectRO) const {
    if (tipObiectRO == u"Usa") return u"U"_s;
    if (tipObiectRO == u"UsaBalcon") return u"UB"_s;
    return tipObiectRO == Panou ? u"P"_s : u"F"_s;
}

QString TFunctiiNV::CodificareScurtaFerUsa(TFereastraUsa& fer) const {
    const int pozitie = fer.Pozitie();
    // A panel member shows the number of its panel, so members of the same type in one panel share
    // a label.
    return ROTipObjToIndiceObj(fer.FTip) +
           IntInText(pozitie <= FactorMembruPanou ? pozitie : pozitie / FactorMembruPanou);
}

QString TFunctiiNV::ObiectComanda(int pozFerUsa, const QString& tipObj, const QString& fisCom, bool swCompact) const {
    // A negative position stands for the order as a whole.
    if (pozFerUsa < 0) return fisCom;
    const int membru = pozFerUsa % FactorMembruPanou;
    const QString panou = FRS->rsIPPanou + IntInText(pozFerUsa / FactorMembruPanou);
    // A multiple of the factor has no member part and means the panel itself.
    if (membru == 0) return panou;
    if (pozFerUsa < FactorMembruPanou) return tipObj + IntInText(pozFerUsa);
    // Member 3 of panel 2, with "P" and "F" as letters, is "P2-F3", or "P2F3" in compact form.
    return panou + (swCompact ? u""_s : u"-"_s) + tipObj + IntInText(membru);
}

QString TFunctiiNV::ObiectComandaCodObj(int pozFerUsa, const QString& tipObj, const QString& fisCom,
                                        const QString& codObj, bool swCompact) const {
    // Without a code the numbered label is used, and there with the dash even if the compact form
    // was asked for.
    if (pozFerUsa < 0 || codObj.isEmpty()) return ObiectComanda(pozFerUsa, tipObj, fisCom, false);
    const int membru = pozFerUsa % FactorMembruPanou;
    // A panel or a window on its own is named fully by its code; only a member needs its letter
    // and number behind it.
    if (membru == 0 || pozFerUsa < FactorMembruPanou) return codObj;
    return codObj + (swCompact ? u""_s : u"-"_s) + tipObj + IntInText(membru);
}

QString TFunctiiNV::ObiectCom(const TObjComanda& obj, bool swRO, bool swCompact) const {
    // Only panels and windows or doors have such a label.
    if (!EstePanou(obj) && !dynamic_cast<const TFereastraUsa*>(&obj)) return u"???"_s;
    const QString litera = swRO ? ROTipObjToROIndiceObj(obj.FTip) : ROTipObjToIndiceObj(obj.FTip);
    return ComandaCodificaElementele(obj) ? ObiectComandaCodObj(obj.Pozitie(), litera, {}, obj.CodObj(), swCompact)
                                          : ObiectComanda(obj.Pozitie(), litera, {}, false);
}

QString TFunctiiNV::ProdusPrescurtat(TComandaCFU& comanda) const { return comanda.DoarFisierComanda(); }

QString TFunctiiNV::ProdusPrescurtat(const TObjComanda& obj) const {
    if (ComandaCodificaElementele(obj)) return obj.CodObj();
    const int pozitie = obj.Pozitie();
    if (EstePanou(obj)) return FRS->rsIPPanou + IntInText(pozitie);
    const QString litera = ROTipObjToIndiceObj(obj.FTip);
    if (pozitie < FactorMembruPanou) return litera + IntInText(pozitie);
    // Member 3 of panel 2 is "F2.3" here, with the letter of the member and not of the panel.
    return litera + IntInText(pozitie / FactorMembruPanou) + u'.' + IntInText(pozitie % FactorMembruPanou);
}

QString TFunctiiNV::CodTermopanInObj(TOchi& ochi) const {
    const TFereastraUsa& fer = *ochi.FParinteFereastraUsa;
    const QString litera = ROTipObjToIndiceObj(fer.FTip);
    QString fereastra = ComandaCodificaElementele(fer) ? fer.CodObj() : litera + IntInText(fer.Pozitie());
    // Within a panel the label is rebuilt from the panel's code or number and the window's member
    // number, for example "P2-F3", so the code of the window itself isn't used.
    if (const TPanou* panou = fer.FParintePanou)
        fereastra = (ComandaCodificaElementele(fer) ? panou->CodObj() : FRS->rsIPPanou + IntInText(panou->Pozitie())) +
                    u'-' + litera + IntInText(fer.Pozitie() % FactorMembruPanou);
    // The number of the glazing counts within its window, so it is unique only together with the
    // part before it.
    return fereastra + u'-' + FRS->rsIPOchi + IntInText(fer.NrUmplutura(&ochi));
}

// ---- Enumerations as texts ----

QString TFunctiiNV::TipGeamCaText(TTipGeam tip) const {
    // The list must follow the order of TTipGeam. An ordinal outside it gives an empty text, not
    // an error.
    return QStringList{FRS->rsTermopan, FRS->rsPanel, FRS->rsGol, FRS->rsLameleObloane}.value(int(tip));
}

QString TFunctiiNV::TipImbColtCaText(int tipImbColt) const {
    return QStringList{FRS->rsTipImbColt_Simpla, FRS->rsTipImbColt_TehnoHFL, FRS->rsTipImbColt_NoDeburring}.value(
        tipImbColt);
}

QString TFunctiiNV::InaltimeMontajToStr(TInaltimeMontaj inaltime) const { return InaltimiMontaj.value(inaltime); }

TInaltimeMontaj TFunctiiNV::StrToInaltimeMontaj(const QString& inaltime) const {
    // A text that isn't in the list has index -1, and when no member results the greatest height
    // is taken.
    return MembruDinOrdinal<TInaltimeMontaj>(InaltimiMontaj.indexOf(inaltime)).value_or(inm20_100m);
}
