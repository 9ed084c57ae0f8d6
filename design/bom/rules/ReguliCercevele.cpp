// Rules that look beyond the current element at the window's sashes: a drip under each of them, and articles that
// depend on the frame's code or on a door's threshold.
#include "design/bom/rules/ProfileDerivate.h"

#include "KSComponents/text/Numere.h"

namespace {

// The rules take their codes by position from Param and the current element from L. Lungimi and
// LungimiFaraCuloare work out one drip with a length per sash and add nothing; the Adauga methods
// put such a result into the consumption. An empty Lungimi list stands for a wrong line or for no
// fitting sash, so it must be looked at rather than the code.
class TReguliCercevele : public TRegula {
public:
    using TRegula::TRegula;

    // (sash codes ..., drip code, deduction); "jos:" before a sash code means the bottom profile.
    TProfilDerivat Lungimi(TFiltruCercevele filtru) const {
        // The last parameter is the deduction, the one before it the drip, and the rest are sash
        // codes: (A, B, D, 5) gives the sash codes A and B, the drip D and the deduction 5. Hence
        // at least three.
        const auto scadere = MinimParametri(3) ? Intreg(int(Param.size()) - 1) : std::nullopt;
        if (!scadere) return {};

        TProfilDerivat lacrimar{Param[Param.size() - 2]};
        for (TOchi* ochi : OchiuriCuCercevea()) {
            if (filtru != TFiltruCercevele::Toate && ochi->FActiv != (filtru == TFiltruCercevele::Active)) continue;
            const TProfil* cercevea = ProfilNumit(*ochi->FRama);
            if (!cercevea) continue;
            // The sash's own colour category is tried first, the bare code after it. The row found
            // here is the one whose category is read next.
            if (!CautaInCategorie(L.ITable, lacrimar.Cod, cercevea->CulBaza.CategorieCuloare) && !Gaseste(lacrimar.Cod))
                continue;
            // One result carries one colour, settled by the first sash that gets here with a drip
            // row that has a category; later sashes just add their lengths. While none is settled,
            // a sash whose base colour is not found is passed over.
            if (lacrimar.Culori.Baza.isEmpty() && !CitesteCampText(*L.ITable, u"CategorieCuloare"_s).isEmpty()) {
                if (!GasesteCuloarea(cercevea->CulBaza.Culoare)) continue;
                lacrimar.Culori = CuloareSimpluDinProfil(*cercevea);
                lacrimar.Baza = CuloareaCurenta();
            }
            lacrimar.Lungimi.push_back(LungimeLacrimar(*ochi, *scadere, false));
        }
        return lacrimar;
    }

    // (so many sash codes, drip code, deduction)
    TProfilDerivat LungimiFaraCuloare(int nrCoduri) const {
        // With nrCoduri = 2 the line is (A, B, D, 5): the drip is at index 2, the deduction at
        // index 3. No colour is filled in here, which is why AdaugaLacrimariCcvN hands on no
        // colour table.
        const auto scadere = NrParametri(nrCoduri + 2) ? Intreg(nrCoduri + 1) : std::nullopt;
        if (!scadere) return {};

        TProfilDerivat lacrimar{Param[nrCoduri]};
        for (TOchi* ochi : OchiuriCuCercevea()) {
            const TProfil* cercevea = ochi->FFormaNereg ? ochi->FRama->PProfilSt() : ochi->FRama->PProfilSus();
            if (Param.first(nrCoduri).contains(cercevea->Cod) && Gaseste(lacrimar.Cod))
                lacrimar.Lungimi.push_back(LungimeLacrimar(*ochi, *scadere, L.IPozitie == ppSt || L.IPozitie == ppDr));
        }
        return lacrimar;
    }

    void AdaugaLacrimariCcv(TFiltruCercevele filtru) {
        TProfilDerivat lacrimar = LungimiLacrimarCcv(L, Param, filtru);
        if (lacrimar.Lungimi.empty()) return;
        // A local copy of the sash's top profile stands in for the drip: it gets the drip's code,
        // then its colours or none, and last the colour code is worked out from it. Asked any
        // earlier, CodCuloare would still see the colours of the sash.
        if (L.IOchi->FRama) {
            TProfil profil = L.IOchi->FRama->ProfilSus();
            profil.Cod = lacrimar.Cod;
            if (lacrimar.Culori.Baza.isEmpty())
                StergeCulorile(profil);
            else
                Functii.ExtrageCuloriPrDinTabel(*L.ITable, L.TabLeg.cdsCulori, L.TabLeg.cdsCuloriApl, lacrimar.Culori,
                                                profil, L.INod, L.IApelant);
            lacrimar.Baza.CodCuloare = CodCuloare(profil);
            lacrimar.Culori = CuloareSimpluDinProfil(profil);
        }
        AdaugaLacrimari(lacrimar, L.TabLeg.cdsCulori);
    }

    void AdaugaLacrimariCcvN(int nrCoduri) { AdaugaLacrimari(LungimiFaraCuloare(nrCoduri), nullptr); }

    // (so many frame codes, code, pieces)
    void RamaBucPerArt(int nrCoduri) {
        const auto bucati = NrParametri(nrCoduri + 2) ? Real(nrCoduri + 1) : std::nullopt;
        if (!bucati || !L.IOchi) return;
        const QStringList coduri = Param.first(nrCoduri);
        const bool peRama =
            coduri.contains(L.IOchi->PProfilSt()->Cod) || (L.ILatura && coduri.contains(L.ILatura->FLSt->FProfil.Cod));
        if (!peRama || !Gaseste(Param[nrCoduri])) return;

        TArticolConsum articol = Articol(Param[nrCoduri]);
        articol.Pierdere = 0;
        AdaugaBucati(articol, *bucati * L.ICant, *bucati * L.INrBuc);
    }

    // (code, pieces) on the sash of a door with a threshold.
    void UsaPBucPerArt() {
        const auto bucati = NrParametri(2) ? Real(1) : std::nullopt;
        if (!bucati || !CerceveaPePrag() || !L.IFereastra || L.IFereastra->FTip != u"Usa"_s || !Gaseste(Param[0]))
            return;
        AdaugaBucati(Articol(Param[0]), *bucati * L.ICant, *bucati * L.ICant);
    }

private:
    // Those of the window, without the ones that lie above or below the current opening within its width.
    std::vector<TOchi*> OchiuriCuCercevea() const {
        std::vector<TOchi*> ochiuri;
        TOchi* curent = L.IOchi;
        if (!curent || !curent->FParinteFereastraUsa) return ochiuri;
        for (TOchi* ochi : curent->FParinteFereastraUsa->FOchiuri) {
            if (!ochi->FRama) continue;
            // Bottoms within 1 of each other count as one level. If the current opening runs from
            // 0 to 1000, one on another level from 0 to 1000 is dropped, while one from 0 to 2000
            // reaches past it and stays.
            const bool altNivel = std::abs(ochi->Bottom() - curent->Bottom()) > 1;
            if (!altNivel || ochi->Left() <= curent->Left() - 1 || ochi->Right() >= curent->Right() + 1)
                ochiuri.push_back(ochi);
        }
        return ochiuri;
    }

    // The sash's profile that the first fitting sash code names; null when none fits.
    const TProfil* ProfilNumit(TRama& cercevea) const {
        const QString jos = u"jos:"_s;
        // The order of the codes decides. A bare code is compared with the top profile alone, and
        // "jos:A1" asks the bottom one for "A1". The prefix may be in any case, but the code must
        // match exactly. REQUIRES two parameters behind the codes, which Lungimi has checked.
        for (const QString& cod : Param.first(Param.size() - 2)) {
            if (cod == cercevea.PProfilSus()->Cod) return cercevea.PProfilSus();
            if (cod.startsWith(jos, Qt::CaseInsensitive) && cod.mid(jos.size()) == cercevea.PProfilJos()->Cod)
                return cercevea.PProfilJos();
        }
        return nullptr;
    }

    // The clear width of the sash's opening, of a plain rectangle also its clear height, in whole mm.
    double LungimeLacrimar(TOchi& ochi, int scadere, bool peInaltime) const {
        // A width of 900 between profiles of 60 leaves 780, so a deduction of 5 gives 775 before
        // the adjustment. In a shape the bottom side's length is taken even when the height was
        // asked for.
        const double lumina = ochi.FFormaNereg ? ochi.FFormaNereg->LaturaJos()->LengthC(cpTotal)
                              : peInaltime     ? ochi.FHeight - ochi.PProfilSus()->C_Total - ochi.PProfilJos()->C_Total
                                               : ochi.FWidth - ochi.PProfilDr()->C_Total - ochi.PProfilSt()->C_Total;
        return RotunjesteLaIntreg(L.AjusteazaLungimeLacrimarPeDescInactiva(ochi, lumina - scadere, 0, 0, 0));
    }

    void AdaugaLacrimari(const TProfilDerivat& lacrimar, TKSClientDataSet* culori) const {
        for (const double lungime : lacrimar.Lungimi) {
            const TPastreazaVedere randul(*L.ITable); // the drip's own links move the table
            TArticolConsum articol = Articol(lacrimar.Cod, {lacrimar.Baza.CategoriePret, {}, {}, {}});
            articol.Culoare = lacrimar.Culori.CuloareCompleta();
            articol.CodCuloare = lacrimar.Baza.CodCuloare;
            articol.TabelCulOrigine = culori;
            AdaugaProfilCuLegaturi(articol, lungime, L.INrBuc);
        }
    }

    void AdaugaBucati(const TArticolConsum& articol, double cantitate, double nrBuc) const {
        Adauga(articol, cantitate, nrBuc);
        L.PrelucreazaLegaturiProfile(TextArticol(articol), ProfilCurent(0, nrBuc));
    }

    bool CerceveaPePrag() const {
        TOchi* parinte = OchiulCercevelei(L.IOchi);
        if (!parinte) return false;
        // The sides of a shape are asked only if both openings are shapes; otherwise the kind of
        // the bottom profile decides.
        if (!L.IOchi->FFormaNereg || !parinte->FFormaNereg)
            return Functii.RO_ProfilPrag(parinte->PProfilJos()->TipProfilConsDeb);
        if (L.ILatura && (L.ILatura->AreBolta() || L.ILatura->FLSt->AreBolta())) return false;
        return std::ranges::any_of(parinte->FFormaNereg->Laturi(), &TLatura::FswPrag);
    }
};

} // namespace

TProfilDerivat LungimiLacrimarCcv(TLegaturi& L, const QStringList& Param, TFiltruCercevele Filtru) {
    return TReguliCercevele(L, u"ifCCV_LmC"_s, Param).Lungimi(Filtru);
}

TProfilDerivat LungimiLacrimarCcvN(TLegaturi& L, const QStringList& Param, int NrCoduri) {
    return TReguliCercevele(L, u"ifCCV_LmC"_s + IntInText(NrCoduri), Param).LungimiFaraCuloare(NrCoduri);
}

double TLegaturi::AjusteazaLungimeLacrimarPeDescInactiva(TOchi& AOchiToc, double Lung, double C_Bandou,
                                                         double C_ActivStulp, double C_InactivStulp) const {
    // The left profile is asked before the right one, and the first false mullion decides. With
    // the zeros that LungimeLacrimar passes, a length of 700 and a false mullion with C_Total 40
    // and C_Buza 15, an active sash keeps 700 and an inactive one gets 40 + 700 - 15 = 725.
    for (const TProfil* stulp : {AOchiToc.PProfilSt(), AOchiToc.PProfilDr()}) {
        if (!FFunctiiNV->RO_ProfilStulp(stulp->TipProfilConsDeb)) continue;
        if (AOchiToc.FActiv) return Lung - C_ActivStulp - C_Bandou;
        return stulp->C_Total + (Lung - C_InactivStulp - C_Bandou) - stulp->C_Buza;
    }
    return Lung - 2 * C_Bandou;
}

TReguli ReguliCercevele() {
    using T = TReguliCercevele;
    // The value after the method becomes its argument, so ifCCV_LmC4 expects four sash codes, a
    // drip and a deduction.
    return {
        Regula(u"ifCCV_LmC"_s, &T::AdaugaLacrimariCcv, TFiltruCercevele::Toate),
        Regula(u"ifCCV_LmCActiv"_s, &T::AdaugaLacrimariCcv, TFiltruCercevele::Active),
        Regula(u"ifCCV_LmCInactiv"_s, &T::AdaugaLacrimariCcv, TFiltruCercevele::Inactive),
        Regula(u"ifCCV_LmC2"_s, &T::AdaugaLacrimariCcvN, 2),
        Regula(u"ifCCV_LmC4"_s, &T::AdaugaLacrimariCcvN, 4),
        Regula(u"ifRamaBucPerArt"_s, &T::RamaBucPerArt, 1),
        Regula(u"ifRamaBucPerArt2"_s, &T::RamaBucPerArt, 2),
        Regula(u"ifUsaPBucPerArt"_s, &T::UsaPBucPerArt),
    };
}
