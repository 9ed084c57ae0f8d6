#include "design/calculation/consumption/CalculareConsum.h"

#include "KSComponents/text/Mesaje.h"
#include "containers/NVTrsStringsV2.h"
#include "design/calculation/strength/VerificaRezistenta.h"
#include "design/definitions/Variabile_NV.h"
#include "design/engine/NVEngine.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/orders/ComandaCFU.h"
#include "platform/base/Check.h"

class TContextConsum {};

TConsum::TConsum(TStringTree*, TStringTree*, std::function<void(bool)> AfiseazaMesajeTree, TNVEngine*)
    : FAfiseazaMesajeTree(std::move(AfiseazaMesajeTree)) {}

TConsum::~TConsum() = default;

bool TConsum::CalculatieConsum(TComandaCFU& CFU, double, bool) {
    if (CFU.FNVEng->BlocheazaCompletCalculareConsum || CFU.FBlocareCalculareConsum) return false;
    NotBuiltYet();
}

TConsum::TInsumare TConsum::CalculatieConsumInsumat(const std::vector<TComandaCFU*>&, double, bool, bool,
                                                    TModInsumareElemente) {
    NotBuiltYet();
}

TConsumHelper::TRezultat TConsumHelper::CalculeazaConsumDacaEsteNecesarCuRezultat(TComandaCFU& CFU,
                                                                                  bool swOptiPtNecesarObligatoriu,
                                                                                  bool swAfiseazaMesaje) {
    TNVEngine& engine = *CFU.FNVEng;
    const TSetariNV& setari = *engine.SetariNV();
    const auto arata = [&](TRezultatCalculConsum rezultat, const QString& mesaj) {
        engine.ShowMessage(mesaj);
        return TRezultat{rezultat, mesaj};
    };

    if (setari.ConsumSiOferta_cbxVerifBlocareSalvare) {
        CFU.SeteazaSwVerificaIyLaToateElementele();
        CFU.FswVerificareRezistenta = true;
    }
    try {
        if (CFU.swReConsumNecesarInConsum() || TVerificaRezistenta::TrebuieVerificataRezistentaIyCom(CFU) ||
            setari.FolosesteOptimizareaPtNecesar) {
            TConsum consum(engine.VarNV()->Mesaje.get(), engine.VarNV()->MesajeWarn.get(),
                           engine.VarDefO()->FAfiseazaMesajeTree, &engine);
            consum.OptiPtNecesarObligatoriu = swOptiPtNecesarObligatoriu;
            consum.CalculatieConsum(CFU, 1, swAfiseazaMesaje);
        }
    } catch (const Exception& e) {
        return arata(rccEroare, TextExceptie(&e));
    }
    if (CFU.FswSuntMesajeVerificareRezistenta && setari.ConsumSiOferta_cbxVerifBlocareSalvare)
        return arata(rccSalvareBlocata, engine.RS()->rsSuntMesajeDeAvertizareRezistenta + u"\r\n"_s +
                                            engine.RS()->rsFisierulNuPoateFiSalvat);
    return {};
}
