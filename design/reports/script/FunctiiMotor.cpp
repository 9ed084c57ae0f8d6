// The "NV_" functions that ask the engine, the order or the accessory being configured, and the language's dialogs, which
// never wait for anybody: their texts go to the engine's message output.
#include "KSComponents/text/Conversii.h"
#include "containers/TraducereDate.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/definitions/model/CustomClase.h"
#include "design/definitions/model/DefinitiiRapoarte.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/settings/StringLists.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/opening/Ochi.h"
#include "design/orders/ComandaCFU.h"
#include "design/reports/script/Functions.h"
#include "platform/script/ScriptRegistry.h"

namespace {

using V = ScriptValue;

TNVEngine& Motor(ScriptCall& c) { return TFunctions::Of(c).NVEngine(); }

// Number texts follow the settings kept with the engine's variables, which NV_DecimalSeparator and
// both NV_StrToFloat functions share.
const TFormatSettings& Formate(ScriptCall& c) { return Motor(c).VarNV()->AFormatSettings; }

V ListaCoduriCampSup(ScriptCall& c) {
    // A field without such a list gives an empty text and no error.
    const TListaCodDen* lista = Motor(c).StrLists()->ListeCodDenCampuriSup.ItemByName(c[0].ToText());
    return lista ? lista->FListaCod.Text() : QString();
}

// Without an order there is no currency to convert to, and the value stays.
V InValutaOfertei(ScriptCall& c) {
    // Handed to ConversieValuta to be changed in place, then returned. The source currency is the
    // script's second argument, the target is the order's ValutaBaza().
    double valoare = c[0].ToDouble();
    if (TComandaCFU* comanda = TFunctions::Of(c).ComandaSel())
        Motor(c).FunctiiNV()->ConversieValuta(*comanda, c[1].ToText(), valoare, comanda->ValutaBaza());
    return valoare;
}

// The sash in which the accessory being configured lies, else the one in its opening; null when there is none.
TNVFrame* CerceveauaAccesoriului(ScriptCall& c) {
    TNVSquare* ochi = Motor(c).VarDefO()->SelectedAcc.Ochi;
    // No opening means that there is no sash to look for; the functions built on this then answer
    // 0 or false.
    if (!ochi) return nullptr;
    TNVFrame* rama = ochi->CustomRamaInCareEste();
    // The frame found first counts when it has a parent opening. Otherwise the opening's own frame
    // is taken, which may be null, so callers have to test the result.
    return rama && rama->ParentSquare() ? rama : ochi->Frame();
}

// The opening that holds that sash, and with it the hardware set.
TNVSquare* OchiulCuFeronerie(ScriptCall& c) {
    // Goes from the opening to its sash and back up to the sash's parent, which need not be the
    // opening where the accessory lies. Either step may come out null.
    TNVFrame* cercevea = CerceveauaAccesoriului(c);
    return cercevea ? cercevea->ParentSquare() : nullptr;
}

V ParametruAccesoriu(ScriptCall& c) {
    const std::vector<TAccCuScript>& lista = Motor(c).DefRapoarte()->ListaAccScript;
    // Kept as 64 bits until the range is checked, so that a huge index can't wrap round into a
    // good one. With three entries 0 to 2 are good, while -1 and 3 give an empty value and no
    // error.
    const qint64 index = c[0].ToInt();
    return index < 0 || index >= std::ssize(lista) ? V() : V(lista[index].ScriptParamByName(c[1].ToText()));
}

// Serves both ShowMessage and MessageDlg. It reads the text alone, so the type and buttons of
// MessageDlg have no effect, and the script goes on at once with an empty value.
V Mesaj(ScriptCall& c) {
    Motor(c).ShowMessage(c[0].ToText());
    return {};
}

// Serves InputBox and InputQuery, joining caption and prompt: "Color" and "Code" are shown as
// "Color - Code". The third argument is not touched, so the variable given to InputQuery keeps its
// value.
V Intrebare(ScriptCall& c) {
    Motor(c).ShowMessage(c[0].ToText() + u" - "_s + c[1].ToText());
    return {};
}

void AdaugaAccesoriul(ScriptRegistry& registru) {
    AdaugaFunctii(
        registru, u"NilvoAcc"_s,
        {{u"function NV_HardwareItemQty(ItemCode: String): Double"_s,
          [](ScriptCall& c) -> V {
              // Without a sash or its opening the quantity is 0, so a script can add it up without
              // testing first.
              TNVSquare* ochi = OchiulCuFeronerie(c);
              return ochi ? ochi->CantitateArtFeroInSet(c[0].ToText()) : 0.0;
          },
          u"Intoarce cantitatea articolului de feronerie al ochiului pe care este accesoriul"_s},
         {u"function NV_HardwareItemTypeQty(ItemType: String): Double"_s,
          [](ScriptCall& c) -> V {
              // Takes the same way to the opening as NV_HardwareItemQty, but asks by item type
              // instead of item code.
              TNVSquare* ochi = OchiulCuFeronerie(c);
              return ochi ? ochi->CantitateTipArtFeroInSet(c[0].ToText(), ppNu) : 0.0;
          },
          u"Intoarce cantitatea articolului de feronerie de tipul ItemType al ochiului pe care este accesoriul"_s},
         {u"function NV_FalseMullion: Boolean"_s,
          [](ScriptCall& c) -> V {
              // The test for null comes first and guards the call behind it; an accessory without
              // a sash gives false.
              TNVFrame* cercevea = CerceveauaAccesoriului(c);
              return cercevea && cercevea->PProfilStulp();
          },
          u"Intoarce daca are stulp ochiului dintr-o cercevea sau ochiul cu cercevea pe care este accesoriul"_s},
         {u"function NV_AccScriptParamValue(AListaAccScriptIndex: Integer; AParamName: String): Variant"_s,
          ParametruAccesoriu,
          u" Valabila doar in rapoarte. Intoarce valoarea parametrului cu numele AParamName. AListaAccScriptIndex se "
          u"va "
          "completa cu campul aferent din tabel de accesorii.\r\n"
          " Pot fi folositi si parametrii AccName, AccQty, AccRemarks, AccColor, AccColorCode, DelivOnWnd."_s}});
}

} // namespace

void InregistreazaFunctiiMotor(ScriptRegistry& registru) {
    // One help text for both conversions, which differ in what they do with the default:
    // NV_StrToFloatDefault passes the script's second argument on, NV_StrToFloat has none to pass.
    const QString conversie = u" Schimba virgula si punctul cu separatorul decimal inainte de a face conversia"_s;
    AdaugaFunctii(
        registru, u"ctConv"_s,
        {{u"function NV_DecimalSeparator: Char"_s,
          [](ScriptCall& c) -> V { return QString(Formate(c).DecimalSeparator); },
          {}},
         {u"function NV_StrToFloat(AValue: String): Double"_s,
          [](ScriptCall& c) -> V { return TextInFloatCuFormat(c[0].ToText(), Formate(c)); }, conversie},
         {u"function NV_StrToFloatDefault(AValue: String; ADefault: Double): Double"_s,
          [](ScriptCall& c) -> V { return TextInFloatCuFormatDef(c[0].ToText(), Formate(c), c[1].ToDouble()); },
          conversie}});
    // NV_AtriumDataBase returns the same state by which NV_LoadImage chooses between the data
    // container and the disk. The four dialog functions at the end are declared with their usual
    // parameters, so that scripts written for real dialogs still compile, and share two handlers.
    AdaugaFunctii(
        registru, u"Nilvo"_s,
        {{u"function NV_AtriumDataBase: Boolean"_s,
          [](ScriptCall& c) -> V { return Motor(c).BazaDeDateBlocata(); },
          {}},
         {u"function NV_AddFieldListOfCodeValues(AFieldName: String): String"_s, ListaCoduriCampSup,
          u" Intoarce o lista separata de linie noua cu codurile valorilor pentru campul suplimentar AFieldName"_s},
         {u"function NV_TranslateTableField(Text: String): String"_s,
          [](ScriptCall& c) -> V { return Motor(c).TradDate()->TraduceBazaDeDate({ttTabeleScript}, c[0].ToText()); },
          {}},
         {u"function NV_ConvertToOfferCurrency(AValue: Double; const ACurrency: String): Double"_s, InValutaOfertei,
          u" Convert AValue specified in ACurrency to offer currency"_s},
         {u"procedure ShowMessage(AText: Variant)"_s, Mesaj},
         {u"function MessageDlg(Msg: string; DlgType: TMsgDlgType; Buttons: TMsgDlgButtons; HelpCtx: Longint): Integer"_s,
          Mesaj},
         {u"function InputBox(ACaption, APrompt, ADefault: string): string"_s, Intrebare},
         {u"function InputQuery(ACaption, APrompt: string; var Value: string): Boolean"_s, Intrebare}});
    // These go into the category "NilvoAcc", apart from the general ones above.
    AdaugaAccesoriul(registru);
}
