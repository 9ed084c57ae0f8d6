// Ties the welding lists to the result: which rings the machines weld and in which order, the number of every cut piece, and
// the bar codes of each ring's sides and mullions.
#include "design/optimisation/bars/OptiProfile.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/Conversii.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/Latura.h"
#include "design/reports/tables/DateList.h"

namespace {

// Sort value of a ring that has not had four pieces cut; as the largest int it falls behind each
// ring that got a number.
constexpr int LaUrma = std::numeric_limits<int>::max();
// The upper limit is the largest number that fits the four digits which CodBare gives to a piece.
constexpr int LaturiPeRama = 4, UltimulNumar = 9999;

// The text is the suffix of the field names, as in NrUnicProfilSt and CodBareProfilSt, so it must
// match the fields of the tables.
const std::pair<TPozitieProfilSDSJ, QString> Laturi[] = {
    {ppSt, u"St"_s}, {ppDr, u"Dr"_s}, {ppSus, u"Sus"_s}, {ppJos, u"Jos"_s}};
QString CampNumar(const QString& latura) { return u"NrUnicProfil"_s + latura; }

using TCheieRama = std::pair<int, int>; // the ring, and the outer frame in which it sits
// An outer frame's own row has the same id in both places; Scrie relies on this to get from a sash
// to its frame.
TCheieRama RamaRandului(const TDataSet& suduri) {
    return {ValoareCampInt(suduri, u"ID_Rama"_s), ValoareCampInt(suduri, u"ID_RamaDeLaToc"_s)};
}

void ScrieIntreg(TDataSet& rand, const QString& camp, int valoare) { rand.FieldByName(camp).SetAsInteger(valoare); }

// The callback reads and writes through the current row, so it must leave the cursor where it is
// until Post.
void SchimbaRandul(TDataSet& tabel, TBookmark rand, const std::function<void()>& schimba) {
    tabel.GotoBookmark(rand);
    tabel.Edit();
    schimba();
    tabel.Post();
}

// Goes by bookmark and not with Next, so the walk does not depend on where the cursor stands after
// a change.
void SchimbaRandurile(TDataSet& tabel, const std::function<void()>& schimba) {
    for (const TBookmark rand : tabel.VisibleRows()) SchimbaRandul(tabel, rand, schimba);
}

// Visits only pieces that lie on bars, list by list and bar by bar; those in ExOpti are not seen.
void PentruFiecarePiesa(const std::vector<TListaProfile>& liste,
                        const std::function<void(const TListaProfile&, const TDeOptimizat&)>& vizita) {
    for (const TListaProfile& lista : liste)
        for (const TOptimizat& bara : lista.Opti)
            for (const TDeOptimizat& piesa : bara.Profile) vizita(lista, piesa);
}

// Changes the row of each piece that the machines cut, in the order in which the pieces come off the saw.
void SchimbaRameleTaiate(TDataSet& suduri, const std::vector<TListaProfile>& liste,
                         const std::function<void(const TListaProfile&)>& schimba) {
    // When two rows share a key, try_emplace keeps the first and the later one is never changed
    // here.
    std::map<std::tuple<int, int, QString, QString>, TBookmark> randuri;
    for (suduri.First(); !suduri.Eof(); suduri.Next())
        randuri.try_emplace({ValoareCampInt(suduri, u"Sertar"_s), ValoareCampInt(suduri, u"ID_Rama"_s),
                             ValoareCampText(suduri, u"CodP"_s), ValoareCampText(suduri, u"SufixCod"_s)},
                            suduri.GetBookmark());
    // A row is changed once for each of its pieces, not once in all; the count of cut pieces in
    // PregatesteListaSuduri depends on that.
    PentruFiecarePiesa(liste, [&](const TListaProfile& lista, const TDeOptimizat& piesa) {
        const auto rand = randuri.find({piesa.Sertar, piesa.ID_Rama, lista.Cod, lista.SufixCod});
        if (lista.Setari.ComandaUtilaje && rand != randuri.end())
            SchimbaRandul(suduri, rand->second, [&] { schimba(lista); });
    });
}

// Without the switch for this machine any size fits; otherwise both dimensions must lie within
// their limits, and a value equal to a limit still fits.
bool IncapePeMasina(const TDataSet& rama, const TSetariCNC& setari, int masina) {
    const double x = rama.FieldByName(u"DimX"_s).AsFloat(), y = rama.FieldByName(u"DimY"_s).AsFloat();
    return !setari.ExDomeniu_SuduraX(masina) ||
           (x >= setari.Domeniu1X_SuduraX(masina) && x <= setari.Domeniu2X_SuduraX(masina) &&
            y >= setari.Domeniu1Y_SuduraX(masina) && y <= setari.Domeniu2Y_SuduraX(masina));
}

// File 57 and piece 12 give 000000570012: eight digits for the file, then four for the piece.
QString CodBare(int fisier, int numar) { return FormatFloat(u"00000000"_s, fisier) + FormatFloat(u"0000"_s, numar); }

// Writes the numbers of pieces into the rows of their rings in one welding list.
class TNumereleRamelor {
public:
    // Old numbers are wiped first, because Scrie appends to the text and takes 0 to mean that a
    // side has no number yet. The bookmarks are kept for Scrie, so the rows must stay in the table
    // while this object is in use.
    explicit TNumereleRamelor(TDataSet& suduri) : FSuduri(suduri) {
        SchimbaRandurile(suduri, [&] {
            ScrieCampText(suduri, u"NrUnicProfil"_s, u""_s);
            for (const auto& [pozitie, latura] : Laturi) ScrieIntreg(suduri, CampNumar(latura), 0);
            FRanduri.try_emplace(RamaRandului(suduri), suduri.GetBookmark());
        });
    }

    // The pieces of an outer frame come before those of its sashes.
    void Scrie(const TDeOptimizat& piesa, TPozitieProfilSDSJ pozitiaPiesei, bool cercevea) {
        // A piece is offered to each of the welding lists, so a ring that is absent from this one
        // is normal.
        const auto rand = FRanduri.find({piesa.ID_Rama, piesa.ID_RamaDeLaToc});
        if (rand == FRanduri.end()) return;
        const auto toc = cercevea ? FRanduri.find({piesa.ID_RamaDeLaToc, piesa.ID_RamaDeLaToc}) : rand;
        if (toc != FRanduri.end()) FSuduri.GotoBookmark(toc->second);
        // Reads whatever row the cursor is on, so it works only until SchimbaRandul moves to the
        // ring's own row. A frame that is not in this list gives 0.
        const auto alTocului = [&](const QString& camp) {
            return toc != FRanduri.end() ? ValoareCampInt(FSuduri, camp) : 0;
        };
        // The frame's values are collected now because the cursor is about to leave its row. If
        // the frame's left side has number 12, the sash later gets 12 in Toc_NrUnicProfilSt.
        std::vector<std::pair<QString, int>> dinToc{{u"NrTotalCercevele"_s, alTocului(u"NrCercevea"_s)}};
        for (const auto& [pozitie, latura] : Laturi)
            if (cercevea) dinToc.emplace_back(u"Toc_"_s + CampNumar(latura), alTocului(CampNumar(latura)));

        SchimbaRandul(FSuduri, rand->second, [&] {
            TField& toate = FSuduri.FieldByName(u"NrUnicProfil"_s);
            toate.SetAsString(toate.AsString() + IntInText(piesa.NrUnicProfil) + u"\r\n"_s);
            // Several pieces can share a side. The first number stays unless a base profile comes,
            // which replaces it: 7 from another profile, then 9 from a base profile, then 11 from
            // another leaves 9.
            for (const auto& [pozitie, latura] : Laturi)
                if (pozitie == pozitiaPiesei &&
                    (piesa.EsteProfilDeBaza() || ValoareCampInt(FSuduri, CampNumar(latura)) == 0))
                    ScrieIntreg(FSuduri, CampNumar(latura), piesa.NrUnicProfil);
            for (const auto& [camp, valoare] : dinToc) ScrieIntreg(FSuduri, camp, valoare);
        });
    }

private:
    TDataSet& FSuduri;
    std::map<TCheieRama, TBookmark> FRanduri;
};

// Lists that pass this test are numbered in the first round of NumeroteazaPiesele; sash lists do
// not, so they wait for the second.
bool EsteDeToc(const TListaProfile& lista) {
    using enum TTipProfilSimplu;
    return lista.TipProfilSimplu == Toc || lista.TipProfilSimplu == Prag || lista.TipProfilSimplu == RamaSudataAcc;
}

// Pieces on bars, and the remnants between them, count up from 1; pieces left out count down. Frames come first.
void NumeroteazaPiesele(std::vector<TListaProfile>& liste,
                        const std::function<void(const TListaProfile&, const TDeOptimizat&)>& scrie) {
    // Both counters share the range from 1 to 9999 and move towards each other; the numbers run
    // out when they cross.
    int urmator = 1, invers = UltimulNumar;
    // Tests before it hands out a number. With 1 to 9998 taken both counters stand at 9999, which
    // is still given; the next call throws.
    const auto ia = [&](int& contor, int pas) {
        if (urmator > invers)
            throw EMesajUtilizator(
                u"Optimizarea are mai mult de %1 de piese: codurile de bare s-ar repeta!"_s.arg(UltimulNumar));
        return std::exchange(contor, contor + pas);
    };
    const auto peBare = [&](TListaProfile& lista) {
        for (TOptimizat& bara : lista.Opti) {
            for (TDeOptimizat& piesa : bara.Profile) {
                piesa.NrUnicProfil = ia(urmator, 1);
                scrie(lista, piesa);
            }
            // A remnant uses up a number that no piece gets. After pieces 1 to 3 the remnant takes
            // 4 and the next bar starts at 5, or at 6 when the remnant is cut in two.
            if (bara.swCeARamasEsteRest) ia(urmator, 1);
            if (bara.swCeARamasEsteRest && bara.swRestulSeTaieInDoua) ia(urmator, 1);
        }
    };
    // Each piece left out gets a number, from 9999 down, but it reaches the rings only if its list
    // drives the machines or is a Prag list.
    const auto excluse = [&](TListaProfile& lista) {
        for (TDeOptimizat& piesa : lista.ExOpti) {
            piesa.NrUnicProfil = ia(invers, -1);
            if (lista.Setari.ComandaUtilaje || lista.TipProfilSimplu == TTipProfilSimplu::Prag) scrie(lista, piesa);
        }
    };
    // The frame lists are finished, pieces left out included, before any other list starts, since
    // Scrie copies the frame's numbers into the sash's row at once and does not update them later.
    for (const bool deToc : {true, false}) {
        for (TListaProfile& lista : liste)
            if (EsteDeToc(lista) == deToc) peBare(lista);
        for (TListaProfile& lista : liste)
            if (EsteDeToc(lista) == deToc) excluse(lista);
    }
}

} // namespace

// ---- Which rings, in which order ----

void TOptiProfile::PregatesteListeleDeSuduri() {
    PregatesteListaSuduri(FDateList.cdsListaSuduri, FDateList.cdsListaSuduriEx, 1);
    PregatesteListaSuduri(FDateList.cdsListaSuduri2, FDateList.cdsListaSuduriEx2, 2);
    PregatesteListaSuduri(FDateList.cdsListaSuduri3, FDateList.cdsListaSuduriEx3, 3);
}

// Each row starts as not weldable, and a piece cut for it can change that. Rows that do not
// qualify move to the second table, and only then are the others put in order.
void TOptiProfile::PregatesteListaSuduri(TDataSet& suduri, TDataSet& excluse, int masina) {
    if (suduri.IsEmpty()) return;
    // These references follow the cursor, so the same three serve for each row in turn.
    TField &peMasina = suduri.FieldByName(u"SW"_s), &pieseTaiate = suduri.FieldByName(u"SW2"_s),
           &ordine = suduri.FieldByName(u"SortareOpti"_s);
    SchimbaRandurile(suduri, [&] {
        peMasina.SetAsBoolean(false);
        pieseTaiate.SetAsInteger(0);
        ordine.SetAsInteger(LaUrma);
    });
    // A ring that no cut piece reaches keeps false in SW and is moved out below.
    SchimbaRameleTaiate(suduri, ListaProfile, [&](const TListaProfile& lista) {
        const TSertarCarucior loc = FFunctiiNV.GenereazaSertarCarucior(
            lista.SetariCNC, ValoareCampInt(suduri, u"Sertar"_s), {}, ValoareCampText(suduri, u"TipProfil"_s));
        ScrieIntreg(suduri, u"Carucior_v2"_s, loc.Carucior);
        ScrieCampText(suduri, u"Sertar_v2"_s, loc.Sertar);
        ScrieCampText(suduri, u"DenumireDocVarianta"_s, lista.SetariCNC.DenumireDocVarianta);
        peMasina.SetAsBoolean(!FuqSetariCNC || IncapePeMasina(suduri, lista.SetariCNC, masina));
    });
    for (const TBookmark rand : suduri.VisibleRows()) {
        suduri.GotoBookmark(rand);
        if (peMasina.AsBoolean() && !ValoareCampBool(suduri, u"ExclusDejaDinDebitare"_s)) continue;
        // The copy must come before Delete, as it takes its values from the current row.
        AdaugaInregistrareaCurenta(excluse, suduri);
        suduri.Delete();
    }

    // Without this setting the rings follow the fixed fields, and SortareOpti keeps its starting
    // value.
    if (!FuqSetariCNC || !ValoareCampBool(*FuqSetariCNC, u"SortareDupaOpti_Sudura"_s))
        return suduri.SetIndexFieldNames(u"Ordine;CodP;CuloareP;SufixCod;Sertar"_s);
    int complete = 0; // a ring is welded when its fourth piece is cut
    // Runs after the removal so that only rings still in the list are counted. If pieces come off
    // the saw for rings A, A, B, B, B, B, A, A, then B gets 1 and A gets 2. A fifth piece would
    // not change the number.
    SchimbaRameleTaiate(suduri, ListaProfile, [&](const TListaProfile&) {
        pieseTaiate.SetAsInteger(pieseTaiate.AsInteger() + 1);
        if (pieseTaiate.AsInteger() == LaturiPeRama) ordine.SetAsInteger(++complete);
    });
    suduri.SetIndexFieldNames(u"SortareOpti"_s);
}

// ---- Numbers and bar codes ----

void TOptiProfile::Genereaza_ListaSuduri_NrUnicProfil(const std::vector<TComandaCFU*>& AComenzi) {
    TDataSet* const tabele[] = {&FDateList.cdsListaSuduri, &FDateList.cdsListaSuduri2, &FDateList.cdsListaSuduri3};
    // Building these objects clears the old numbers, so it has to happen before the numbering
    // starts.
    std::vector<TNumereleRamelor> numere;
    for (TDataSet* suduri : tabele) numere.emplace_back(*suduri);
    NumeroteazaPiesele(ListaProfile, [&](const TListaProfile& lista, const TDeOptimizat& piesa) {
        const bool cercevea = lista.TipProfilSimplu == TTipProfilSimplu::Ccv;
        // Such pieces have already used up a number; they are just not written to a ring.
        if (piesa.swEsteOtel || !(cercevea || EsteDeToc(lista))) return;
        for (TNumereleRamelor& aleListei : numere)
            aleListei.Scrie(piesa, FFunctiiNV.PozProfilDinPozitieProfilRO(piesa.PozProfilSimpluRO), cercevea);
    });
    // Has to come last, because the bar codes are built from the numbers written just above.
    for (TDataSet* suduri : tabele) CompleteazaCodBareProfilInListaSuduri(*suduri, AComenzi);
}

void TOptiProfile::CompleteazaCodBareProfilInListaSuduri(TDataSet& cdsSuduri,
                                                         const std::vector<TComandaCFU*>& AComenzi) {
    // Any piece of a ring is enough to find the ring in the orders, so the first is kept. The
    // pointers lead into ListaProfile, which must not change during this call.
    std::map<TCheieRama, const TDeOptimizat*> primaPiesa;
    std::map<std::pair<int, int>, int> numarulProfilului; // by window and profile
    PentruFiecarePiesa(ListaProfile, [&](const TListaProfile&, const TDeOptimizat& piesa) {
        primaPiesa.try_emplace({piesa.ID_Rama, piesa.ID_RamaDeLaToc}, &piesa);
        numarulProfilului.try_emplace({piesa.ID_FerUsa, piesa.IDUnicProfilBazaOricare()}, piesa.NrUnicProfil);
    });
    // Takes the window from the current row, so the cursor must be on the ring. An id that is no
    // number, is below 1 or has no piece on a bar gives "0".
    const auto codulBandoului = [&](const QString& id) {
        const int profil = TextInIntreg(id.trimmed()).value_or(0);
        const auto numar = numarulProfilului.find({ValoareCampInt(cdsSuduri, u"ID_FerUsa"_s), profil});
        return profil < 1 || numar == numarulProfilului.end() || numar->second < 1
                   ? u"0"_s
                   : CodBare(FNrFisierCNC, numar->second);
    };

    SchimbaRandurile(cdsSuduri, [&] {
        const auto piesa = primaPiesa.find(RamaRandului(cdsSuduri));
        TRama* rama = piesa != primaPiesa.end() ? FFunctiiNV.IdentificaFerUsa(*piesa->second, AComenzi).Rama : nullptr;
        for (const auto& [pozitie, latura] : Laturi) {
            const QString camp = u"CodBareProfil"_s + latura;
            // A side without a number in this result takes the code stored in the model, which
            // carries its own file number. If the ring or the side is not found, the field stays
            // as it was.
            if (const int numar = ValoareCampInt(cdsSuduri, CampNumar(latura)); numar >= 1)
                ScrieCampText(cdsSuduri, camp, CodBare(FNrFisierCNC, numar));
            else if (const TLatura* taiata = rama ? rama->LaturaPozitie(pozitie) : nullptr) // in an earlier run
                ScrieCampText(cdsSuduri, camp, CodBare(taiata->FCodBare.NrFisierCNC, taiata->FCodBare.NrUnicProfil));
        }
        for (const QString& bandou : {u"BndVert1"_s, u"BndVert2"_s, u"BndOriz1"_s, u"BndOriz2"_s})
            ScrieCampText(cdsSuduri, bandou + u"_CodBare"_s,
                          codulBandoului(ValoareCampText(cdsSuduri, bandou + u"_IDUnicProfil"_s)));
        for (const QString& nesudate : {u"BndVertNeSud"_s, u"BndOrizNeSud"_s}) {
            const QString lista = ValoareCampText(cdsSuduri, nesudate + u"_IDUnicProfil"_s);
            // Splitting an empty text would give one empty entry, which would turn into "0"; this
            // way an empty field stays empty. With piece 3 of file 57 for profile 12 and none for
            // 15, "12,15" becomes "000000570003,0".
            QStringList coduri = lista.isEmpty() ? QStringList() : lista.split(u',');
            std::ranges::transform(coduri, coduri.begin(), codulBandoului);
            ScrieCampText(cdsSuduri, nesudate + u"_CodBare"_s, coduri.join(u','));
        }
    });
}
