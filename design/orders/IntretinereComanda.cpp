// What an order does to its windows after opening and before saving, so that old ones fit the present model and all can
// be built; and its table of the hardware's blockers.
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/drawing/VCLCanvasEml.h"
#include "KSComponents/text/Numere.h"
#include "containers/BazaDateCDS.h"
#include "design/definitions/engine/FunctiiSimple.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/definitions/engine/VersiuneProgram.h"
#include "design/editing/changes/SchimbareCuloare.h"
#include "design/editing/changes/SchimbareInFormaNereg.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/accessories/ProfileSup4Laturi.h"
#include "design/model/opening/Ochi.h"
#include "design/model/panel/Panou.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/FormaNereg.h"
#include "design/orders/ComandaCFU.h"

#include <numbers>

namespace {

// The longest stock bar of the current row, in whole mm.
int LungimeBaraMaxima(const TDataSet& profile) {
    // The columns are in metres: 6.5 becomes 6500.
    const auto inMm = [](const TField& metri) { return TruncDupaRotunjire(metri.AsFloat() * 1000); };
    int maxim = std::max(0, inMm(profile.FieldByName(u"LungBara"_s)));
    // Further lengths stand in LungBara2, LungBara3 and so on; the first number without a column
    // ends the search. Starting from at least 0 means that a row without a length gives 0, which
    // Limita's caller takes as no limit.
    for (int nr = 2; const TField* bara = profile.FindField(u"LungBara"_s + QString::number(nr)); ++nr)
        maxim = std::max(maxim, inMm(*bara));
    return maxim;
}

// Splits the sides of one window's frame that are too long to be cut in one piece.
class TImpartireToc {
public:
    // The settings are read once for the series, so one object serves one window. A weld of 3
    // gives an FSudura90 of about 2.12; the arch allowance is doubled, once for each end.
    TImpartireToc(const TSetariNV& setari, TBazaDateCDS& catalog, const QString& serie)
        : FCatalog(catalog), FSerie(serie), FLaBara(setari.Read_ImparteProfileTocDacaSuntMaiLungiDecatBara(serie)),
          FLungimeCurbat(setari.Read_ImparteTocCurbatMaiLungDecat(serie)
                             ? setari.Read_ImparteTocCurbatMaiLungDecat_Lungime(serie)
                             : 0),
          FSudura90(setari.Read_CotaSudura(serie) / std::numbers::sqrt2),
          FAdausBolta(2 * setari.SetariDiverse_edtAdausLaBolte) {}

    // Returns whether a side was split.
    bool Executa(TFormaNereg& forma) {
        if (!FLaBara && FLungimeCurbat <= 0) return false;
        // The series and the index are set on the engine's shared catalogue and stay so
        // afterwards. Limita needs this index to find a profile by code and variant.
        FCatalog.SeteazaSerie(FSerie);
        FCatalog.cdsProfile.SetIndexFieldNames(u"COD_MAG;Varianta"_s);
        bool impartita = false;
        for (TLatura* latura : forma.Laturi()) impartita |= Imparte(forma, latura);
        return impartita;
    }

private:
    int Limita(const TLatura& latura) const {
        // Arches follow their own setting and ignore the stock bars. A straight side needs both
        // the setting and a catalogue row; without them the result is 0, which means that it is
        // not split.
        if (latura.AreBolta()) return FLungimeCurbat;
        TDataSet& profile = FCatalog.cdsProfile;
        const bool inCatalog =
            FLaBara && profile.Active() && profile.FindKey({latura.FProfil.Cod, latura.FProfil.Varianta});
        return inCatalog ? LungimeBaraMaxima(profile) : 0;
    }

    // Into how many equal pieces, so that none is longer than the limit; 0 when it can't be kept. Each adds what its ends
    // need, a corner or the weld at a joint, and every piece of an arch its allowance.
    qint64 NrBucati(const TLatura& latura, const TCuttingLengths& intreaga, int limita) const {
        const double adaus = latura.AreBolta() ? FAdausBolta : 0, lungime = latura.LengthProfile();
        // What the full cut has beyond the bare side and the allowance is shared between the two
        // ends: the start is added up from its parts, and the end gets the remainder.
        const double laInceput = (latura.AreBolta() ? 0 : intreaga.C_DifSt) + intreaga.C_SuduraSt +
                                 (intreaga.Unghi1 > 90 ? intreaga.LungColt1 : 0) +
                                 (latura.BoltaCuplataCuLatSt() ? latura.FLSt->LengthProfile() : 0);
        const double laSfarsit = intreaga.LungT - lungime - adaus - laInceput;
        // An outer piece has a corner and a joint, so room is kept for the larger end and one
        // weld. With a limit of 6000, ends of 20, a weld of 10 and no allowance, 5970 is left for
        // the profile.
        const double loc = limita - adaus - std::max({laInceput, laSfarsit, FSudura90}) - FSudura90;
        // A piece shorter than C_Total is refused, and the side then stays whole.
        if (loc < latura.FProfil.C_Total) return 0;
        // Dividing the full cut alone can give too few: 12000 at a limit of 6000 gives 2, but for
        // a side of 11960 with ends of 20 and a weld of 10 each half needs 5980 + 20 + 10 = 6010.
        // The second quotient, 11960 / 5970, makes it 3.
        return std::max(RotunjesteInSus(intreaga.LungT / limita), RotunjesteInSus(lungime / loc));
    }

    bool Imparte(TFormaNereg& forma, TLatura* latura) const {
        const int limita = Limita(*latura);
        if (limita <= 0) return false;
        const std::optional<TCuttingLengths> debitare = latura->CuttingLengths(false, FSudura90);
        // A side without a computed cut, or one that just fits the limit, gets 0 pieces. The check
        // below also stops at 1.
        const qint64 bucati = debitare && debitare->LungT > limita ? NrBucati(*latura, *debitare, limita) : 0;
        if (bucati < 2) return false;
        // Computed before the first cut, because the cuts shorten the side. Three pieces need two
        // cuts: 12000 is first cut at 4000, then the loop steps to the right-hand neighbour, the
        // remaining 8000, and cuts that at 4000.
        const double lungime = latura->LengthProfile() / double(bucati);
        for (qint64 taietura = 1; taietura < bucati; ++taietura, latura = latura->FLDr)
            forma.ImparteInDoua(latura, lungime);
        return true;
    }

    TBazaDateCDS& FCatalog;
    const QString FSerie;
    const bool FLaBara;       // straight sides are split at the length of a bar
    const int FLungimeCurbat; // arched ones at this length; 0: never
    const double FSudura90, FAdausBolta;
};

// Only a corner of type ips12Complet changes, and only when one side has a measure above 0 while
// the other has no visible profile or a measure of 0. With 30 on one side and nothing on the other
// it becomes ips1Complet; two filled or two empty sides leave it. The order of the sides does not
// matter.
void AjusteazaColtul(TImbProfileSup& imbinare, const TProfileSup& a, const TProfileSup& b) {
    const auto conteaza = [](const TProfileSup& lista) { return lista.C_TotalIntSauExt() > 0; };
    const auto goala = [](const TProfileSup& lista) {
        return lista.NrProfileVizibile() == 0 || lista.C_TotalIntSauExt() == 0;
    };
    if (imbinare == ips12Complet && ((conteaza(a) && goala(b)) || (conteaza(b) && goala(a)))) imbinare = ips1Complet;
}

} // namespace

void TComandaCFU::ImparteProfileTocDacaSuntMaiLungiDecatBara() {
    if (!FNVEng->SetariNV() || !FNVEng->BazaDateDisponibila()) return;
    const TPastreazaPozitiile pastreaza(this);
    for (TFereastraUsa* fereastra : ListaToateFerUsi()) {
        // Windows whose consumption is not due are left uncut, and so are those without
        // FFormaNereg, which have no sides to split here.
        if (!fereastra->swReConsum() || !fereastra->FFormaNereg) continue;
        TImpartireToc impartire(*FNVEng->SetariNV(), *FNVEng->TabConsDeb(), fereastra->FSerieProfile);
        if (impartire.Executa(*fereastra->FFormaNereg))
            FNVEng->SchimbCul()->SchimbareProfilFerUsa(fereastra, nullptr, nullptr);
    }
}

void TComandaCFU::AjusteazaProfileAdausTocNV10_0_19() {
    // The comparison is with the version of the running program, not with the number in the
    // method's name, so an order last saved by any lower version is adjusted.
    if (!FVer_NilvoLaUltimaSalvare.LowerThan(VersiuneProgram())) return;
    for (const TFereastraUsa* fereastra : ListaToateFerUsi()) {
        TProfileSup4Laturi& profile = *fereastra->FProfileSupOLD;
        AjusteazaColtul(profile.FImbSusSt, profile.FSus, profile.FSt);
        AjusteazaColtul(profile.FImbSusDr, profile.FSus, profile.FDr);
        AjusteazaColtul(profile.FImbJosSt, profile.FJos, profile.FSt);
        AjusteazaColtul(profile.FImbJosDr, profile.FJos, profile.FDr);
    }
}

bool TComandaCFU::SchimbaToateInFormaNereg() {
    const TPastreazaPozitiile pastreaza(this);
    // The result tells whether a window had to be converted. Those that already have a free form
    // are skipped, so their shape is not built again.
    bool eraDreptunghiulara = false;
    for (TFereastraUsa* fereastra : ListaToateFerUsi()) {
        if (fereastra->EsteFormaNereg()) continue;
        eraDreptunghiulara = true;
        FNVEng->SchimbInFN()->SchimbaInFormaNereg(fereastra, false);
    }
    return eraDreptunghiulara;
}

void TComandaCFU::ConvertesteProfileSupVechi() {
    for (TFereastraUsa* fereastra : ListaToateFerUsi()) fereastra->ConvertesteProfileSupVechi();
}

void TComandaCFU::CompleteazaFaraSprosuriInterioareDinCatalog() {
    if (!FNVEng->BazaDateDisponibila()) return;
    // The catalogue is asked once for each name of glass, however many openings use it. Its answer
    // overwrites the stored flag; without a catalogue the flags stay as they were.
    QHash<QString, bool> raspunsuri; // by the name of the glass
    const auto completeaza = [&](TTermopan& termopan) {
        if (!raspunsuri.contains(termopan.Denumire))
            raspunsuri.insert(termopan.Denumire, FFunctiiNV->TermopanFaraSprosuriInterioare(termopan.Denumire));
        termopan.FaraSprosuriInterioare = raspunsuri.value(termopan.Denumire);
    };
    completeaza(FTermopanImplicit);
    for (const auto& panou : FPanouri) completeaza(panou->FTermopanImplicit);
    for (TFereastraUsa* fereastra : ListaToateFerUsi()) {
        completeaza(fereastra->FTermopanImplicit);
        for (TOchi* ochi : fereastra->FOchiuri) completeaza(ochi->FTermopan);
    }
}

void TComandaCFU::SeteazaApartineDeLaAccesorii() {
    if (!FNVEng->BazaDateDisponibila()) return;
    for (const TObjComanda* obj : ListaFerUsiSiPanouri()) AccesoriiObj(obj)->SeteazaApartineDe();
}

void TComandaCFU::CalculeazaCotePrinDesenareFeronerieDinSet() {
    constexpr int DPI = 96, TipDesen = 1;
    constexpr double Scara = 0.01;
    // The drawing is made for what it leaves in the windows; the picture is thrown away, so its
    // size hardly matters. It is declared before the canvas, which paints on it, and is therefore
    // destroyed after it.
    QImage ciorna(100, 100, QImage::Format_RGB32);
    TVCLCanvasEml suprafata(*FVarNV->FKSGraphicsGlobal, ciorna, DPI);
    for (TFereastraUsa* fereastra : ListaToateFerUsi())
        fereastra->DeseneazaFeroneriaDinSet(&suprafata, TipDesen, DPI, 0, 0, Scara);
}

// ---- Blockers ----

void TComandaCFU::AdaugaBlocatoriLaDetaliiBlocatori(const QString& sBlocatori, TDataSet& cdsArtFer) {
    TDataSet& detalii = *FDetaliiBlocatori;
    for (const QString& cod : ImparteTextInListaCurata(sBlocatori, u"\r"_s)) {
        // A code that the hardware articles lack is passed over, and any row it already has in the
        // details stays unchanged.
        if (!cdsArtFer.Active() || !cdsArtFer.FindKey({cod})) continue;
        // A code already listed is refreshed from the catalogue instead of added again, so
        // repeated calls make no duplicates. The columns copied below have the same names in both
        // tables.
        if (detalii.FindKey({cod})) {
            detalii.Edit();
        } else {
            detalii.Append();
            ScrieCampText(detalii, u"Cod"_s, cod);
        }
        for (const QString& camp : {u"Denumire"_s, u"Desen"_s, u"TipDesen1"_s, u"TipDesen2"_s, u"TipDesen3"_s,
                                    u"TipDesen4"_s, u"AfisCotaInDeb"_s})
            ScrieCampText(detalii, camp, CitesteCampText(cdsArtFer, camp));
        PostDacaEditare(detalii);
    }
}

void TComandaCFU::AdaugaBlocatoriObjLaDetaliiBlocatori(TObjComanda& Obj) {
    TBazaDateCDS* catalog = FNVEng->TabConsDeb();
    if (!catalog) return;
    for (TCustomRama* cercevea : Obj.ListaCcv()) {
        // The cast is not checked at run time: it relies on ListaCcv giving TRama objects that
        // have a parent opening. An opening without a hardware set is skipped.
        TDataSet* set = static_cast<TRama*>(cercevea)->FParinteOchi->FcdsSetFer.get();
        if (!set) continue;
        const TField& blocatori = set->FieldByName(u"CoduriBlocatori"_s);
        // The walk uses the set's own cursor and leaves it at the end, so a caller that relies on
        // the current row has to find it again. The field reference gives the codes of the row
        // reached.
        for (set->First(); !set->Eof(); set->Next())
            AdaugaBlocatoriLaDetaliiBlocatori(blocatori.AsString(), catalog->cdsArticoleFeronerie);
    }
}
