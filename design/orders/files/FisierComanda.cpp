// The order file as a whole. It is written as a ZIP archive of one entry, the order document "XML", enciphered with the
// installation's password when there is one. Anything else is read as the flat binary stream of the oldest programs.
#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/files/ArhivaZip.h"
#include "KSComponents/system/ProgressBar.h"
#include "containers/NVTrsStringsV2.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/panel/Panou.h"
#include "design/orders/files/CitireComanda.h"
#include "platform/base/Cai.h"

#include <QSaveFile>
#include <QScopeGuard>
#include <QScopedValueRollback>

namespace {

const QString IntrareDocument = u"XML"_s;

bool EsteArhiva(const QByteArray& continut) { return continut.startsWith("PK"); }

bool CitesteContinutul(QByteArray continut, FileReadContext& context) {
    // Enciphered files mostly begin with ".+", but that depends on the password; a wrong one changes nothing.
    if (!EsteArhiva(continut)) context.FComanda.FFunctiiNV->DecripteazaCuParolaCFU(continut);
    if (!EsteArhiva(continut)) return DeschideBinar(continut, context);
    const std::optional<TIntrareZip> intrare = DezarhiveazaPrimulFisierZip(continut);
    if (!intrare) return false;
    return intrare->Nume == IntrareDocument ? DeschideXML(intrare->Continut, context)
                                            : DeschideBinar(intrare->Continut, context);
}

// Version 13 calculated the consumption of profiles sold by the metre wrongly.
bool ComandaAreAccProfilML(const TComandaCFU& comanda) {
    return std::ranges::any_of(comanda.ListaToateAcc(), [](const TAccesorii* lista) {
        return std::ranges::any_of(lista->FAccesorii,
                                   [](const TAccesoriu& acc) { return acc.Sursa == tsaProfile && acc.UM == u"ml"; });
    });
}

} // namespace

QByteArray TComandaCFU::Salveaza(const TOptiuniFisierComanda& Optiuni, IGenericProgressBar* iProg) {
    if (iProg) {
        iProg->SetMinPB(0);
        iProg->SetMaxPB(NrPozitii() + 2);
        iProg->SetStepPB(1);
        iProg->SetPositionPB(0);
        iProg->SetTitlePB(FRS->rsSalveaza);
        iProg->ShowPB();
    }
    const auto ascunde = qScopeGuard([iProg] {
        if (iProg) iProg->HidePB();
    });

    std::vector<int> deRecalculat;
    for (TObjComanda* obj : ListaFerUsiSiPanouri())
        if (obj->swReConsum()) deRecalculat.push_back(obj->Pozitie());
    if (FAccesorii->swReConsum()) deRecalculat.push_back(PozitieAccesoriiComanda);
    StergeConsumulPozitiilor(deRecalculat);
    StergeImaginiTermopaneInexistente();
    // The export password never goes into a file that anybody can read.
    const bool seCifreaza = FFunctiiNV->ParolaCFU().size() > 4;
    if (FExCFU.isEmpty() && seCifreaza) FExCFU = FFunctiiNV->ParolaExportERP();

    QByteArray continut = ArhiveazaStreamZip(SalveazaXML(*this, Optiuni, iProg), IntrareDocument);
    FFunctiiNV->CripteazaCuParolaCFU(continut);
    if (iProg) iProg->StepItPB();
    return continut;
}

void TComandaCFU::SalveazaCopie(const QString& Fisier, IGenericProgressBar* iProg) {
    const QByteArray continut = Salveaza({.swSeSalveazaCopie = true}, iProg);
    QSaveFile fisier(CalePeDisc(Fisier));
    if (!fisier.open(QIODevice::WriteOnly) || fisier.write(continut) != continut.size() || !fisier.commit())
        throw EDoNotSendException(FRS->rsFisierulNuPoateFiSalvat + u"\r\n"_s + Fisier + u": "_s + fisier.errorString());
}

TRezultatDeschidere TComandaCFU::Deschide(const QByteArray& Continut, const TParametriDeschidere& Parametri,
                                          IGenericProgressBar* iProg) {
    FswSalvatCuVersiuneMaiNoua = false;
    FTipListaLaDeschidere = Parametri.TipListaDeschidere;
    FTipDeschidereCFU = Parametri.TipDeschidereCFU;
    FCodUnic = Parametri.CodUnicComanda;
    if (Continut.size() < 2) return {};

    const TPastreazaPozitiile pastreaza(this);
    FileReadContext context(*this, Parametri, iProg);
    TRezultatDeschidere rezultat;
    try {
        const QScopedValueRollback seDeschide(FVarDefO->swSeDeschideCFU, true);
        rezultat.Ok = CitesteContinutul(Continut, context);
    } catch (const EFisierComandaDeteriorat&) {
        throw;
    } catch (const Exception& e) {
        FisierDeteriorat(e.Message());
    }
    rezultat.MesajEroare = context.FMesajEroare;
    if (Parametri.CodUnicComanda > 0) FCodUnic = Parametri.CodUnicComanda;
    if (rezultat.Ok) DupaCitire(Parametri, iProg, rezultat);
    return rezultat;
}

// Brings what was read in line with the present model, the catalogue and the database.
void TComandaCFU::DupaCitire(const TParametriDeschidere& Parametri, IGenericProgressBar* iProg,
                             TRezultatDeschidere& Rezultat) {
    CompleteazaFaraSprosuriInterioareDinCatalog();
    AjusteazaProfileAdausTocNV10_0_19();
    const bool convertita = SchimbaToateInFormaNereg();
    ConvertesteProfileSupVechi();

    if (Parametri.TipDeschidereCFU == tdcfuComplet) {
        const TTipVerificareComanda verificare = convertita || FAscundeFerUsi ? tvcNu : Parametri.TipVerificare;
        // Positions that were saved without a calculation are known by their missing consumption. The order may have
        // accessories that it leaves out, so theirs takes the file's word, too.
        const bool accesoriiNecalculate =
            FAccesorii->swReConsum() && !FConsum->Locate(u"Pozitie"_s, PozitieAccesoriiComanda);
        SetswReConsum(false);
        FAccesorii->FswReConsum = accesoriiNecalculate;
        if (VerificaComandaOK(verificare, iProg)) {
            SetswModificat(false);
        } else {
            Rezultat.MesajEroare = FRS->rsEroareLaVerificare;
            Rezultat.Ok = verificare != tvcComplet && verificare != tvcCompletStrict;
        }
        if (RetinutPeserver()) {
            Rezultat.swGasitInListaDeOferte = CitesteDateOfertaDinTabel();
            for (int client : {1, 2}) CitesteDateClientDinTabel(client, false);
        }
    }
    if (FVer_NilvoLaUltimaSalvare.Major == 13 && ComandaAreAccProfilML(*this)) SetswReConsum(true);
    if (convertita) { // its stored consumption is that of the windows as they were
        SetswReConsum(false);
        SetswModificat(false);
        MarcheazaReadOnly(mroFormeConvertite);
        FBlocareCalculareConsum = true;
    }
}
