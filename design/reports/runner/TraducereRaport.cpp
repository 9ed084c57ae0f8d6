// A memo is looked up with its expressions emptied, "Total: [] lei", and gets them back in their order.
#include "design/reports/runner/TraducereRaport.h"

#include "KSComponents/text/Texte.h"
#include "containers/NVTrsEngineV2.h"
#include "containers/TraducereDate.h"
#include "platform/base/Cai.h"
#include "platform/base/Exception.h"
#include "platform/base/NVLog.h"
#include "platform/report/frxReport.h"
#include "platform/report/objects/frxDialogControl.h"
#include "platform/report/objects/frxMemoView.h"

namespace {

// Compared with the exact class name, so a control of another class keeps its caption, even if it
// derives from one of these.
const QStringList ControaleCuText = {u"TfrxLabelControl"_s,       u"TfrxButtonControl"_s,     u"TfrxCheckBoxControl"_s,
                                     u"TfrxRadioButtonControl"_s, u"TfrxPanelControl"_s,      u"TfrxGroupBoxControl"_s,
                                     u"TfrxBitBtnControl"_s,      u"TfrxSpeedButtonControl"_s};

// The marks around a memo's expressions.
struct TParanteze {
    // "[,]" gives "[" and "]". Without a comma the closing mark is empty, and Inceput then finds
    // no expressions, so the memo is treated as plain text.
    explicit TParanteze(const TfrxMemoView& memo)
        : Deschisa(memo.ExpressionDelimiters.section(u',', 0, 0)), Inchisa(memo.ExpressionDelimiters.section(u',', 1)) {
    }

    // Returns where the next expression from that place on begins, behind its mark; -1 when there is none.
    qsizetype Inceput(const QString& text, qsizetype deLa) const {
        // An empty mark would be found at every place, and the loops over the expressions might
        // never end.
        const qsizetype loc = Deschisa.isEmpty() || Inchisa.isEmpty() ? -1 : text.indexOf(Deschisa, deLa);
        return loc < 0 ? loc : loc + Deschisa.size();
    }

    const QString Deschisa, Inchisa;
};

// Empties each expression but keeps its marks. In "Total: [Suma] lei" the expression begins at 8
// and its closing mark is at 12; four characters go, and the search continues at 9, behind the
// mark. The first closing mark ends an expression, even inside a nested one;
// ReintroduceExpresiiInMemo cuts by the same rule, so the two stay in step.
QString TextMemoFaraExpresii(QString text, const TParanteze& paranteze) {
    for (qsizetype inceput = 0; (inceput = paranteze.Inceput(text, inceput)) >= 0;
         inceput += paranteze.Inchisa.size()) {
        const qsizetype sfarsit = text.indexOf(paranteze.Inchisa, inceput);
        // An expression that is never closed is cut off behind its opening mark.
        // ReintroduceExpresiiInMemo gives up on such a memo, which so keeps its text.
        if (sfarsit < 0) return text.left(inceput);
        text.remove(inceput, sfarsit - inceput);
    }
    return text;
}

// A translation with fewer pairs of marks loses the last expressions; one with more, or with an open mark, is not used.
void ReintroduceExpresiiInMemo(TfrxMemoView& memo, QString tradus, const TParanteze& paranteze) {
    qsizetype inOriginal = 0, inTradus = 0;
    // Walks through both texts pair by pair. With "Sum: [] lei" for "Total: [Suma] lei", the
    // places are 8 and 6; "Suma" goes in at 6, and the next searches start at 13 and 11.
    while ((inOriginal = paranteze.Inceput(memo.Text, inOriginal)) >= 0 &&
           (inTradus = paranteze.Inceput(tradus, inTradus)) >= 0) {
        const qsizetype sfarsit = memo.Text.indexOf(paranteze.Inchisa, inOriginal);
        if (sfarsit < 0 || tradus.indexOf(paranteze.Inchisa, inTradus) < 0) return;
        tradus.insert(inTradus, memo.Text.sliced(inOriginal, sfarsit - inOriginal));
        // Steps over the inserted expression too, or marks inside it would be taken for the next
        // pair.
        inTradus += sfarsit - inOriginal + paranteze.Inchisa.size();
        inOriginal = sfarsit + paranteze.Inchisa.size();
    }
    // A pair that is still empty has received no expression, so the memo stays untranslated. Its
    // text is replaced only here because the loop reads the expressions from it.
    if (!tradus.contains(paranteze.Deschisa + paranteze.Inchisa)) memo.Text = tradus;
}

void TraduceObiectul(TNVTrsEngineV2& traducere, TfrxComponent& obiect, const QString& origine) {
    const auto tradus = [&](const QString& text) {
        return EsteTextDeTradus(text) ? traducere.TranslateText(text, true, origine) : text;
    };
    if (auto* memo = dynamic_cast<TfrxMemoView*>(&obiect)) {
        const TParanteze paranteze(*memo);
        const QString schelet = TextMemoFaraExpresii(memo->Text, paranteze);
        // An unchanged skeleton means there is nothing to put back, and the memo is not touched.
        if (const QString text = tradus(schelet); text != schelet) ReintroduceExpresiiInMemo(*memo, text, paranteze);
    } else if (auto* control = dynamic_cast<TfrxDialogControl*>(&obiect)) {
        if (ControaleCuText.contains(control->Class().Name)) control->Caption = tradus(control->Caption);
    }
}

// A name that is unknown is also looked up without its last character: "TrsText_Total2" shares "TrsText_Total".
void TraduceLinieTrsText(TNVTrsEngineV2& traducere, QString& linie, const QString& origine) {
    // Lines that CitesteTextScript does not recognise stay as they are.
    const std::optional<TTextScript> declarat = CitesteTextScript(linie);
    if (!declarat) return;
    const qsizetype lungime = declarat->Sfarsit - declarat->Inceput;
    // Scripts write a quote inside a text as two, while the lookup takes it as one: "d''Or" is
    // searched as "d'Or". CaTextScript makes script text of the result again before it replaces
    // the same range.
    const QString text = linie.sliced(declarat->Inceput, lungime).replace(u"''"_s, u"'"_s);
    std::optional<QString> tradus = traducere.FindTranslatedVarText(declarat->Nume, text);
    if (!tradus) tradus = traducere.FindTranslatedVarText(declarat->Nume.chopped(1), text);
    // Last resort, with the full name and the file as origin; the two searches before it pass no
    // origin. A translation that is found but empty still counts as found.
    if (!tradus) tradus = traducere.TranslateVarText(declarat->Nume, text, true, origine);
    linie.replace(declarat->Inceput, lungime, CaTextScript(*tradus));
}

} // namespace

void TraduceRaport(TNVTrsEngineV2& traducere, TfrxReport& raport, const QString& fisier) {
    if (fisier.isEmpty() || !traducere.cdsAddTrs_Active()) return; // never open for "Romana"
    const QString origine = ExtrageNumeFisier(fisier);
    try {
        for (TfrxComponent* obiect : raport.AllObjects()) TraduceObiectul(traducere, *obiect, origine);
        // One look at the whole script spares templates without such texts the parsing of every
        // line.
        if (raport.ScriptText.join(u'\n').contains(u"TrsText_"_s))
            for (qsizetype i = 1; i < raport.ScriptText.size(); ++i)
                TraduceLinieTrsText(traducere, raport.ScriptText[i], origine);
        // Saved once for the whole template, and only when something was added.
        if (traducere.cdsAddTrs_ChangeCount() > 0) traducere.SaveAddTrs();
    } catch (const Exception& e) {
        // Objects and lines done before the failure keep their translation, so a report can come
        // out in two languages.
        TNVLog::ScrieInLog(u"%1 was not translated to its end: %2"_s.arg(origine, e.Message()));
    }
}
