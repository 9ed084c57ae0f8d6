// Texts and codes of cut pieces, and the steel slots of a cutting row.
#include "design/definitions/parts/OtelDebitare.h"

#include "KSComponents/text/Numere.h"
#include "platform/base/Formate.h"
#include "platform/data/DataSet.h"

#include <QtMath>

// Translates catalogue texts and codes into values, computes what the saw takes, and reads the
// steel slots of a cutting row. The slot functions build column names from the slot number and
// read them through Real, which gives 0 for a missing column. The row stores the length, set-backs
// and handle height for slot 0; for another slot they are derived on each call by Mutat, which
// swaps the adjustments of slot 0 for those of the slot. Nothing is kept between calls.
TArrayOfLegT TextInLegT(const QString& s) {
    TArrayOfLegT legaturi;
    for (const QString& text : s.split(u';', Qt::SkipEmptyParts)) {
        const QStringList parti = text.split(u',');
        // value() gives an empty text for a field that is not there, so a short entry such as
        // "1200,1215" still makes a joint, with angle 0 and no code.
        auto numar = [&parti](int i) { return TextInFloat(parti.value(i), u'.').value_or(0); };
        legaturi.push_back({numar(0), numar(1), numar(2), parti.value(3), tltBandou});
    }
    return legaturi;
}

// ---- Codes of the catalogue ----

TTipAjustareConsum TipAjustareConsumDinText(const QString& s) {
    if (s.isEmpty()) return tacNu;
    // The comparison is with the whole text and minds the case: "b" or "BM" gives tacOptiPtConsum,
    // which TextDinTipAjustareConsum writes back as "X".
    return s == u'B' ? tacRotunjesteInSusLaBara : s == u'M' ? tacOptiPtConsum_Manual : tacOptiPtConsum;
}

QString TextDinTipAjustareConsum(TTipAjustareConsum t) {
    switch (t) {
    case tacNu: break;
    case tacOptiPtConsum: return u"X"_s;
    case tacRotunjesteInSusLaBara: return u"B"_s;
    case tacOptiPtConsum_Manual: return u"M"_s;
    }
    return {};
}

TTipImpartPrInDebLaBara TipImpartPrInDebLaBaraDinText(const QString& s) {
    return s.isEmpty() ? tipNu : s == u'B' ? tipBara : tipEgal;
}

TTipCalculSprosuri TipCalculDinCamp(TDataSet& ds, TTipSpros Tip, TTipCalculSprosuri General,
                                    bool AplicateDinMateriale) {
    const TField* camp = ds.FindField(u"TipCalcul"_s);
    if (camp && !camp->IsNull())
        if (const auto tip = MembruDinOrdinal<TTipCalculSprosuri>(camp->AsInteger())) return *tip;
    return Tip == tsAPLICAT && AplicateDinMateriale ? TTipCalculSprosuri::Materiale : General;
}

bool ExcludereProfilDupaTip(int Cod, TTipProfilSimplu Tip) {
    const bool toc = Tip == TTipProfilSimplu::Toc;
    const bool ccv = Tip == TTipProfilSimplu::Ccv;
    const bool bandou = Tip == TTipProfilSimplu::Bandou;
    // Each even code is the opposite of the odd one before it: for a Bandou, 7 answers false and 8
    // true. An unknown code refuses nothing.
    switch (Cod) {
    case 1: return toc;
    case 2: return !toc;
    case 3: return ccv;
    case 4: return !ccv;
    case 5: return bandou;
    case 6: return !bandou;
    case 7: return toc || ccv;
    case 8: return !toc && !ccv;
    default: return false;
    }
}

double GrosimeTaiereProfil(bool Dubla, double Grosime, double Unghi1, double Unghi2) {
    if (std::abs(Grosime) <= 0.01) return 0;
    auto taietura = [Grosime](double unghi) {
        // A slanted cut takes the blade's thickness divided by the sine: a 4 mm blade takes 4 mm
        // at 90 degrees and about 5.66 mm at 45, so 11.31 mm for two such cuts. An angle left at 0
        // counts as a straight cut.
        const double sinus = std::sin(qDegreesToRadians(unghi == 4545 ? 45 : unghi));
        return sinus < 0.01 ? Grosime : Grosime / sinus; // along the profile: no cut is meant
    };
    return Dubla ? taietura(Unghi1) + taietura(Unghi2) : taietura(Unghi1);
}

double GrosimeTaiereOtel(bool Dubla, double Grosime, double Unghi1, double Unghi2) {
    return GrosimeTaiereProfil(Dubla, Grosime, Unghi1, Unghi2);
}

// ---- Steel slots of a cutting row ----

QString NumeCampAjustareOA(int i) { return u"AjustareOA%1"_s.arg(i); }
QString NumeCampAjustareOB(int i) { return u"AjustareOB%1"_s.arg(i); }
QString NumeCampImpartPrInDebLaBaraO(int i) { return u"ImpartPrInDebLaBaraO%1"_s.arg(i); }
QString NumeCampBucatiDebO(int i) { return u"BucatiDebO%1"_s.arg(i); }

namespace {

double Real(TDataSet& ds, const QString& camp) {
    const TField* f = ds.FindField(camp);
    return f ? f->AsFloat() : 0;
}

bool EsteSlot(int i) { return i >= 0 && i <= 9; }

// The value unchanged when the two are equal, so that no rounding noise enters.
double Mutat(double valoare, double scade, double aduna) { return scade == aduna ? valoare : valoare - scade + aduna; }

} // namespace

TAjustareOtel AjustareInDoua(double x, bool LaIntreg) {
    const int zecimala = LaIntreg ? 0 : -2;
    x = RotunjesteLa(zecimala, x);
    const double a = RotunjesteLa(zecimala, x / 2);
    // The second half is what remains after the first, so the two add up to the rounded x: a whole
    // 7 gives 3 and 4, in the order that the rounding of 3.5 decides.
    return {a, RotunjesteLa(zecimala, x - a)};
}

TAjustareOtel CitesteAjustariOtel(TDataSet& Rand, int i) {
    return {Real(Rand, NumeCampAjustareOA(i)), Real(Rand, NumeCampAjustareOB(i))};
}

TTipImpartPrInDebLaBara CitesteImpartPrInDebLaBaraO(TDataSet& Rand, int i) {
    const TField* camp = Rand.FindField(NumeCampImpartPrInDebLaBaraO(i));
    return camp ? MembruDinOrdinal<TTipImpartPrInDebLaBara>(camp->AsInteger()).value_or(tipNu) : tipNu;
}

QString CitesteBucatiDebO(TDataSet& Rand, int i) {
    const TField* camp = Rand.FindField(NumeCampBucatiDebO(i));
    return camp ? camp->AsString() : QString();
}

double LungOtelCuAjustare(TDataSet& Rand, int i) {
    if (!EsteSlot(i)) return 0;
    const double lung = Real(Rand, u"LungO"_s);
    // A length of 0 or less is returned as it is, so that an adjustment cannot make a steel out of
    // nothing.
    if (i == 0 || lung <= 0) return lung;
    // With LungO 1500, adjustments of 2 and 3 at slot 0 and of 10 and 0 at slot i, the result is
    // 1500 - 5 + 10 = 1505.
    return Mutat(lung, CitesteAjustariOtel(Rand, 0).Total(), CitesteAjustariOtel(Rand, i).Total());
}

double LungOtelFaraAjustare(TDataSet& Rand) {
    const double lung = Real(Rand, u"LungO"_s);
    return lung <= 0 ? 0 : Mutat(lung, CitesteAjustariOtel(Rand, 0).Total(), 0);
}

double C_OtelACuAjustare(TDataSet& Rand, int i) {
    if (!EsteSlot(i)) return 0;
    const double cota = Real(Rand, u"C_OtelA"_s);
    // The arguments are in the opposite order to those for the length, because a steel made longer
    // at this end has a smaller set-back: 20 with A 2 at slot 0 and 10 at slot i gives 12.
    return i == 0 ? cota : Mutat(cota, CitesteAjustariOtel(Rand, i).A, CitesteAjustariOtel(Rand, 0).A);
}

double C_OtelBCuAjustare(TDataSet& Rand, int i) {
    if (!EsteSlot(i)) return 0;
    const double cota = Real(Rand, u"C_OtelB"_s);
    return i == 0 ? cota : Mutat(cota, CitesteAjustariOtel(Rand, i).B, CitesteAjustariOtel(Rand, 0).B);
}

double CotaManerOtelCuAjustare(TDataSet& Rand, int i) {
    if (!EsteSlot(i)) return 0;
    const double cota = Real(Rand, u"CotaManerO"_s);
    if (i == 0 || cota == 0) return cota;
    const TField* dinCapatB = Rand.FindField(u"CotaManerODinCapatB"_s);
    // The height is measured from one end, so only the adjustment at that end moves it; without
    // the column, end A is taken.
    const double TAjustareOtel::*capat = dinCapatB && dinCapatB->AsBoolean() ? &TAjustareOtel::B : &TAjustareOtel::A;
    return Mutat(cota, CitesteAjustariOtel(Rand, 0).*capat, CitesteAjustariOtel(Rand, i).*capat);
}

double LungOtelCuPasArmatura(TDataSet& RandProfil, double Lung) {
    if (Lung < Real(RandProfil, u"C_OtelMin"_s)) return 0;
    const double pas = Real(RandProfil, u"PasArmatura"_s);
    // Rounds to the nearest step, not down, so the result can exceed Lung: 1400 in steps of 250 is
    // 5.6 steps, hence 1500. A step below 2 leaves the length alone.
    return pas >= 2 ? RotunjesteLa(0, Lung / pas) * pas : Lung;
}
