// The names that the expressions and colours of "ProfilExp" may use, and what they mean for the current element.
#include "design/bom/rules/ProfileDerivate.h"

#include "design/definitions/parts/Accesoriu.h"
#include "design/model/panel/Panou.h"

#include <QRegularExpression>

namespace {

// The current opening and side count only when they belong to the current window.
TOchi* Ochiul(const TLegaturi& L) {
    // The pointer is handed on only if opening and window are both set and the opening's parent is
    // that very window; otherwise null, which the XOCHI and YOCHI entries turn into 0.
    return L.IOchi && L.IFereastra && L.IOchi->FParinteFereastraUsa == L.IFereastra ? L.IOchi : nullptr;
}

const TLatura* Latura(const TLegaturi& L) {
    return L.ILatura && L.IFereastra && L.ILatura->FParinteFereastraUsa == L.IFereastra ? L.ILatura : nullptr;
}

// The measure is a template argument, so each instantiation is a plain function that fits the
// pointer type of the table below. Without a window or panel the value is 0.
template <double (TObjComanda::*Masura)()>
double APozitiei(TLegaturi& L) {
    TObjComanda* pozitie = L.FereastraSauPanou();
    return pozitie ? (pozitie->*Masura)() : 0;
}

// Latura serves only as the test here. It returns L.ILatura itself or null, so reading the length
// from L.ILatura measures the same side.
template <TTipCotaProfil Cota>
double ALaturii(TLegaturi& L) {
    return Latura(L) ? L.ILatura->LengthProfileC(Cota) : 0;
}

// The clear length of the frame along the current side of a sash; for a drip with that profile's corrections.
template <bool PentruLacrimar>
double LuminaTocului(TLegaturi& L) {
    // The length is measured on the surrounding opening, on its side at the current position, not
    // on the sash's own side. A missing side, surrounding opening or side at that position ends in
    // 0.
    TOchi* toc = Latura(L) ? OchiulCercevelei(L.ILatura->FParinteOchi) : nullptr;
    const TLatura* latura = toc ? toc->LaturaPozitie(L.IPozitie) : nullptr;
    if (!latura) return 0;
    const double lumina = latura->LengthProfileC(cpTotal);
    // The corrections come from the drip profile of the sash's frame, which is read only after the
    // plain clear length has been returned for FRAMELIGHTL.
    if (!PentruLacrimar) return lumina;
    const TProfil& lacrimar = L.ILatura->FParinteOchi->FParinteRama->FProfilLacrimar;
    return L.AjusteazaLungimeLacrimarPeDescInactiva(*toc, lumina, lacrimar.C_Bandou1, lacrimar.C_ActivStulp,
                                                    lacrimar.C_InactivStulp);
}

template <bool LaStart>
double Unghiul(TLegaturi& L) {
    // The first element that is set decides: side, then dividing piece, then accessory, and 0
    // without any of them. Unlike the lengths above, the side's angle does not depend on the
    // current window.
    if (L.ILatura) return LaStart ? L.ILatura->UnghiDebitareSt(true) : L.ILatura->UnghiDebitareDr(true);
    if (L.IImpartLat) {
        const TUnghiuriDebBandou unghiuri = L.IImpartLat->UnghiuriDebitare();
        return LaStart ? unghiuri.Unghi1 : unghiuri.Unghi2;
    }
    return !L.IPAcc ? 0 : LaStart ? L.IPAcc->U1 : L.IPAcc->U2;
}

// Keys must be in capitals, because ValoareVariabilaProfilExp converts the name to upper case
// before it looks here. The lambdas capture nothing, as they have to convert to function pointers.
const QHash<QString, double (*)(TLegaturi&)> Variabile = {
    {u"X"_s, APozitiei<&TObjComanda::Width>},
    {u"Y"_s, APozitiei<&TObjComanda::Height>},
    {u"WINDOWSQM"_s, APozitiei<&TObjComanda::SuprafataTamplarieMP>},
    {u"L"_s, [](TLegaturi& L) { return L.ILungime; }},
    {u"REINFL"_s, [](TLegaturi& L) { return L.ILungimeO; }},
    {u"XOCHI"_s, [](TLegaturi& L) { return Ochiul(L) ? L.IOchi->FWidth : 0; }},
    {u"YOCHI"_s, [](TLegaturi& L) { return Ochiul(L) ? L.IOchi->FHeight : 0; }},
    {u"INTL"_s, ALaturii<cpInt>},
    {u"RABBETL"_s, ALaturii<cpBuza>},
    {u"SASHRABBETL"_s, ALaturii<cpFalt>},
    {u"LIGHTL"_s, ALaturii<cpTotal>},
    {u"WEATHERBARL"_s, LuminaTocului<true>},
    {u"FRAMELIGHTL"_s, LuminaTocului<false>},
    {u"ANGLE1"_s, Unghiul<true>},
    {u"ANGLE2"_s, Unghiul<false>},
};

// Width or height of the n-th opening with that opening code along the current side's profile.
std::optional<double> CotaOchiului(const TLegaturi& L, bool latime, TTipCotaProfil cota, int numar,
                                   const QString& deschidere) {
    if (!L.ILatura || !L.IFereastra) return {};
    const IFunctiiNV& functii = *L.FFunctiiNV;
    // A code that EsteDeschidereStDrX_RO accepts stands for two modes, one for each hand, and an
    // opening of either then counts. Other codes give a single mode.
    TSetModDeschidere moduri;
    if (functii.EsteDeschidereStDrX_RO(deschidere))
        for (const bool dreapta : {false, true})
            moduri.Include(functii.ModDeschidere_RO(functii.DeschidereRO(deschidere, dreapta)));
    else
        moduri.Include(functii.ModDeschidere_RO(deschidere));

    // The counter goes down only for openings whose mode matches, because the mode is tested
    // first. With number 2 and FIX, the first fixed opening lowers it to 1 and the second to 0, so
    // the second is measured. Number 0 drops to -1 at the first match and finds nothing.
    for (TOchi* ochi : L.IFereastra->OchiuriFixeSauCuCcvPeProfilSort(L.ILatura->FProfil.IDUnicProfil, false))
        if (moduri.Contains(ochi->FModDeschidere) && --numar == 0)
            return latime ? ochi->WidthCota(cota) : ochi->HeightCota(cota);
    return {};
}

// Of the window, else of the panel's first window, else of the panel.
TCuloareSimplu CuloareaFerestrei(const TLegaturi& L) {
    if (L.IFereastra) return L.IFereastra->FCuloare;
    if (!L.IPanou) return {};
    return L.IPanou->WindowsCount() > 0 ? L.IPanou->Windows(0)->FCuloare : L.IPanou->FCuloare;
}

} // namespace

// There are three outcomes: a number for a known name, nothing when the name is well formed but no
// such opening exists, and 0 with AErrMsg filled for an unknown name. AErrMsg is not touched in
// the first two cases, so the caller must hand it in empty to tell them apart.
std::optional<double> ValoareVariabilaProfilExp(TLegaturi& L, const QString& AVar, QString& AErrMsg) {
    const QString nume = AVar.toUpper();
    if (const auto valoare = Variabile.value(nume)) return valoare(L);

    // One digit only, followed by a letter: "B2FIX" is the width (B) of the second FIX opening at
    // cp0, and "IH1OBX" is the height of the first OBX opening at cpInt. "B12FIX" does not match
    // and ends as an unknown name.
    static const QRegularExpression alOchiului(u"^(I?)([BH])([0-9])([A-Z].*)$"_s); // "B2FIX", "IH1OBX"
    if (const QRegularExpressionMatch gasit = alOchiului.match(nume); gasit.hasMatch())
        return CotaOchiului(L, gasit.captured(2) == u"B"_s, gasit.captured(1).isEmpty() ? cp0 : cpInt,
                            gasit.captured(3).toInt(), gasit.captured(4));

    AErrMsg = FormateazaMesaj(L.FRS->rsErrorVariabilaXInexistenta, {AVar});
    return 0;
}

void RezolvaCuloriAplicate(const TLegaturi& L, TCuloareSimplu& Culori) {
    if (!Culori.AreCuloriAplicate()) return;
    const TCuloareSimplu profil = CuloareSimpluDinProfil(L.IProfil), fereastra = CuloareaFerestrei(L);
    const QHash<QString, QString> cuvinte = {
        {u"applint"_s, profil.AplInt},       {u"applext"_s, profil.AplExt},
        {u"applrabbet"_s, profil.AplFlt},    {u"applintwnd"_s, fereastra.AplInt},
        {u"applextwnd"_s, fereastra.AplExt}, {u"applrabbetwnd"_s, fereastra.AplFlt},
    };
    // "parent" takes the same face of the profile, while the other words name a fixed face:
    // "applint" on the exterior face gives the profile's interior colour. A text that is no such
    // word stays as written, including its case, since the default is the original and not the
    // lowered copy.
    for (const auto fata : {&TCuloareSimplu::AplInt, &TCuloareSimplu::AplExt, &TCuloareSimplu::AplFlt}) {
        const QString cuvant = (Culori.*fata).toLower();
        Culori.*fata = cuvant == u"parent"_s ? profil.*fata : cuvinte.value(cuvant, Culori.*fata);
    }
}
