#include "design/engine/offers/PotrivireCopie.h"

#include "KSComponents/text/Conversii.h"

#include <climits>
#include <ranges>
#include <set>

QString Infatisare(const TElementCodat& element) {
    return u"%1 %2"_s.arg(DataOraInText(element.Creat), element.Articol);
}

QString DupaCod(const TElementCodat& element) { return u"%1 %2"_s.arg(*element.Cod).arg(Infatisare(element)); }

void TCoduriFolosite::Adauga(const TElementeCodate& elemente, int liber) {
    Liber = std::max(Liber, liber);
    for (const TElementCodat& element : elemente) {
        if (*element.Cod <= 0) continue;
        Bucati[*element.Cod] = std::max(Bucati[*element.Cod], element.Bucati);
        Marimi[*element.Cod].push_back(element.Marimi);
        AdaugaID(Infatisare(element), *element.Cod, element.ID);
    }
}

void TCoduriFolosite::Adauga(const TCoduriFolosite& altele) {
    Liber = std::max(Liber, altele.Liber);
    for (const auto& [cod, bucati] : altele.Bucati) Bucati[cod] = std::max(Bucati[cod], bucati);
    for (const auto& [cod, marimi] : altele.Marimi) Marimi[cod].insert(Marimi[cod].end(), marimi.begin(), marimi.end());
    for (const auto& [infatisare, elemente] : altele.Asemenea)
        for (const auto& [cod, id] : elemente) AdaugaID(infatisare, cod, id);
}

void TCoduriFolosite::AdaugaID(const QString& infatisare, int cod, const QString& id) {
    if (QString& cunoscut = Asemenea[infatisare][cod]; cunoscut.isEmpty()) cunoscut = id;
    if (!id.isEmpty()) CodDupaID.insert({id, cod});
}

const std::map<int, QString>& TCoduriFolosite::CeleCa(const TElementCodat& element) const {
    static const std::map<int, QString> niciuna;
    const auto gasite = Asemenea.find(Infatisare(element));
    return gasite == Asemenea.end() ? niciuna : gasite->second;
}

int TCoduriFolosite::BucatileLui(const TElementCodat& element) const {
    const auto gasit = Bucati.find(*element.Cod);
    return gasit == Bucati.end() ? 0 : gasit->second;
}

bool TCoduriFolosite::AreVreunulDin(int primul, int dupaUltimul) const {
    return std::ranges::any_of(Bucati, [&](const auto& element) {
        return element.first < dupaUltimul && element.first + element.second > primul;
    });
}

bool TCoduriFolosite::AreAceleasiCoduri(const TCoduriFolosite& altele) const {
    return Liber == altele.Liber && Bucati == altele.Bucati && Asemenea == altele.Asemenea;
}

namespace {

// Returns that common subsequence of two lists of n and m items which counts most, as pairs of indexes. "valori" returns what
// item i of the first list counts together with each item of the second one, 0 where they don't match.
std::vector<std::pair<size_t, size_t>> SirComun(size_t n, size_t m,
                                                const std::function<std::vector<int>(size_t i)>& valori) {
    enum TPas : char { Pereche, FaraJ, FaraI };
    std::vector<std::vector<TPas>> pasi(n, std::vector<TPas>(m)); // the best one when items i and j come next
    std::vector<int> suma(m + 1), sumaFaraI(m + 1);               // from there to the ends, by j
    for (size_t i = n; i-- > 0;) {
        std::swap(suma, sumaFaraI);
        const std::vector<int> valoriI = valori(i);
        for (size_t j = m; j-- > 0;) {
            const int pereche = valoriI[j] > 0 ? sumaFaraI[j + 1] + valoriI[j] : -1;
            suma[j] = std::max({pereche, suma[j + 1], sumaFaraI[j]});
            pasi[i][j] = suma[j] == pereche ? Pereche : suma[j] == suma[j + 1] ? FaraJ : FaraI;
        }
    }

    std::vector<std::pair<size_t, size_t>> perechi;
    for (size_t i = 0, j = 0; i < n && j < m;) {
        const TPas pas = pasi[i][j];
        if (pas == Pereche) perechi.emplace_back(i, j);
        if (pas != FaraJ) ++i;
        if (pas != FaraI) ++j;
    }
    return perechi;
}

// The copy's elements as found in its offer.
struct TPotrivire {
    const TElementeCodate& Elemente; // in the order of their codes, each once
    const TCoduriFolosite& AleOfertei;
    std::map<QString, int> Coduri{};           // in the offer, by DupaCod; 0 for new elements
    std::map<QString, std::set<int>> Gasite{}; // the same codes, by Infatisare
    std::set<int> Pastrate{};                  // those of them that are the elements' codes in the copy, too

    void Adauga(const TElementCodat& element, int cod) {
        Coduri[DupaCod(element)] = cod;
        Gasite[Infatisare(element)].insert(cod);
        if (cod == *element.Cod) Pastrate.insert(cod);
    }
    void CautaDupaID() {
        for (const TElementCodat& element : Elemente)
            if (const auto gasit = AleOfertei.CodDupaID.find(element.ID); gasit != AleOfertei.CodDupaID.end())
                Adauga(element, gasit->second);
    }
    // Returns the codes that the element can have: the one by which it is found, else CoduriLibere.
    std::vector<int> CoduriPosibile(const TElementCodat& element) {
        if (const int cod = Coduri[DupaCod(element)]; cod != 0) return {cod};
        return CoduriLibere(element);
    }
    // Returns the codes of what looks like the element and isn't found in the copy.
    std::vector<int> CoduriLibere(const TElementCodat& element) {
        const std::set<int>& gasite = Gasite[Infatisare(element)];
        std::vector<int> coduri;
        for (const auto& [cod, id] : AleOfertei.CeleCa(element)) {
            const bool auAmandoiID = !id.isEmpty() && !element.ID.isEmpty(); // two different ones
            if (!auAmandoiID && !gasite.contains(cod)) coduri.push_back(cod);
        }
        return coduri;
    }
    bool AreAceeasiMarime(const TElementCodat& element, int cod) const {
        return std::ranges::count(AleOfertei.Marimi.at(cod), element.Marimi) > 0;
    }
    // Gives each element that isn't found yet the first possible code that "poateFi" allows.
    void Cauta(const std::function<bool(const TElementCodat& element, int cod)>& poateFi) {
        for (const TElementCodat& element : Elemente) {
            if (Coduri[DupaCod(element)] != 0) continue;
            const std::vector<int> coduri = CoduriPosibile(element);
            const auto gasit = std::ranges::find_if(coduri, [&](int cod) { return poateFi(element, cod); });
            if (gasit != coduri.end()) Adauga(element, *gasit);
        }
    }
    // Finds what has these codes in the offer; see TPrimite.
    void CautaPrimite(const std::map<QString, int>& primite) {
        for (const TElementCodat& element : Elemente) {
            const auto primit = primite.find(DupaCod(element));
            if (primit != primite.end() && std::ranges::binary_search(CoduriPosibile(element), primit->second))
                Adauga(element, primit->second);
        }
    }
    // Finds what has a code before "panaLa" in the offer: as much as possible without changing the order, and rather what has
    // the same size. A code that is missing in the copy counts, too: it may be of something that the offer still has.
    void CautaInOrdine(int panaLa) {
        const auto coduri = std::views::keys(AleOfertei.Bucati);
        const std::vector<int> aleOfertei(coduri.begin(), std::ranges::lower_bound(coduri, panaLa));
        std::vector<const TElementCodat*> aleCopiei; // null for a missing code
        qint64 urmatorul = 1;
        for (const TElementCodat& element : Elemente) {
            const qint64 lipsesc = std::clamp<qint64>(*element.Cod - urmatorul, 0, qint64(aleOfertei.size()));
            aleCopiei.insert(aleCopiei.end(), size_t(lipsesc), nullptr);
            aleCopiei.push_back(&element);
            urmatorul = element.DupaUltimulCod();
        }
        const auto valori = [&](size_t i) {
            if (!aleCopiei[i]) return std::vector<int>(aleOfertei.size(), 1);
            const TElementCodat& element = *aleCopiei[i];
            const std::vector<int> posibile = CoduriPosibile(element);
            std::vector<int> valoriI;
            for (const int cod : aleOfertei) {
                const bool sePotriveste = std::ranges::binary_search(posibile, cod);
                valoriI.push_back(!sePotriveste ? 0 : AreAceeasiMarime(element, cod) ? 3 : 2);
            }
            return valoriI;
        };
        for (const auto& [i, j] : SirComun(aleCopiei.size(), aleOfertei.size(), valori))
            if (aleCopiei[i]) Adauga(*aleCopiei[i], aleOfertei[j]);
    }
    // A duplicate made since production may have the size that its original had before, and be taken for it. Gives the
    // original its code back, which it still has in the copy.
    void DesparteDeDuplicate(int liberInProductie) {
        const auto areID = [&](const TElementCodat& element) { return AleOfertei.CodDupaID.contains(element.ID); };
        for (const TElementCodat& element : Elemente) {
            int& cod = Coduri.at(DupaCod(element));
            if (areID(element) || cod < liberInProductie || *element.Cod >= liberInProductie) continue;
            const auto duplicat = std::ranges::find_if(Elemente, [&](const TElementCodat& e) {
                return *e.Cod > *element.Cod && Infatisare(e) == Infatisare(element) && !areID(e) &&
                       Coduri.at(DupaCod(e)) == *element.Cod;
            });
            if (duplicat != Elemente.end()) std::swap(cod, Coduri.at(DupaCod(*duplicat)));
        }
    }
    // Returns whether a numbering anew can have given the element this code: it keeps the order, so nothing gets past an
    // element that still has its code.
    bool PoateFiMutat(const TElementCodat& element, int cod) const {
        const auto [primul, ultimul] = std::minmax(*element.Cod, cod);
        const auto urmatorul = Pastrate.upper_bound(primul);
        return urmatorul == Pastrate.end() || *urmatorul >= ultimul;
    }
    // Returns the code from which on the copy or the offer was numbered anew since the copy was made; INT_MAX if neither was.
    // Expects that what has the same code in both is found.
    //
    // Without a numbering anew, each file only gives new codes behind its old ones. Then what they have in common has one
    // code in both, and lies before the first code that they gave to different things.
    int DateDinNouDeLa() const {
        const auto esteInOferta = [&](const TElementCodat& element) { return Coduri.at(DupaCod(element)) != 0; };
        const auto difera = [&](const TElementCodat& element) {
            return Coduri.at(DupaCod(element)) != *element.Cod &&
                   (esteInOferta(element) || AleOfertei.AreVreunulDin(*element.Cod, *element.Cod + 1));
        };
        const auto esteMutat = [&](const TElementCodat& element) { // what looks like it has only other codes there
            const auto asemenea = std::views::keys(AleOfertei.CeleCa(element));
            return Gasite.at(Infatisare(element)).empty() &&
                   std::ranges::any_of(asemenea, [&](int cod) { return PoateFiMutat(element, cod); });
        };
        const auto primul = std::ranges::find_if(Elemente, difera);
        if (primul == Elemente.end()) return INT_MAX;
        const bool dateDinNou =
            std::any_of(primul, Elemente.end(), esteInOferta) || std::ranges::any_of(Elemente, esteMutat);
        return dateDinNou ? *primul->Cod : INT_MAX;
    }
};

// What a copy got in its offer when it was saved over it before.
struct TPrimite {
    std::map<QString, int> Coduri{}; // of what was new in the copy, by DupaCod
    int Ultimul = 0;                 // the copy's last code of what the offer has
    bool Neschimbate = true;         // neither file was numbered anew, and what the copy has more is new since then
};

// Returns the codes, from "liber" on, that the copy's new elements got in the offer when it was saved over it before. That
// was so if the copy has all that the offer has, in the same order; by now it may have more.
TPrimite PrimiteDeCopie(const TElementeCodate& copie, const TElementeCodate& oferta, const TCoduriFolosite& aleOfertei,
                        int liber) {
    // A window that only orders still have, with another code, isn't new: it was deleted in the offer since.
    const auto esteStearsa = [&](const TElementCodat& element) {
        const std::map<int, QString>& asemenea = aleOfertei.CeleCa(element);
        return element.Articol.isEmpty() && !asemenea.empty() && !asemenea.contains(*element.Cod) &&
               std::ranges::none_of(oferta, [&](const TElementCodat& e) { return asemenea.contains(*e.Cod); });
    };
    TPrimite primite;
    int primulAdaugat = INT_MAX; // the copy's first code of what the offer hasn't
    auto urmatorul = oferta.begin();
    for (const TElementCodat& element : copie) {
        if (urmatorul == oferta.end() || Infatisare(element) != Infatisare(*urmatorul)) {
            primulAdaugat = std::min(primulAdaugat, *element.Cod);
            if (esteStearsa(element)) primite.Neschimbate = false;
            continue;
        }
        primite.Ultimul = std::max(primite.Ultimul, *element.Cod);
        const bool esteNou = *urmatorul->Cod >= liber;
        if (esteNou) primite.Coduri[DupaCod(element)] = *urmatorul->Cod;
        if (element.Bucati > urmatorul->Bucati || (!esteNou && *element.Cod != *urmatorul->Cod))
            primite.Neschimbate = false;
        ++urmatorul;
    }
    if (primulAdaugat < primite.Ultimul) primite.Neschimbate = false;
    return urmatorul == oferta.end() ? primite : TPrimite();
}

// Returns the copy's elements as most probably found.
//
// An element is found by its identifier. Where one of the two files has lost it, what looks the same and has the same code is
// the same element, up to where one of them was numbered anew.
TPotrivire CelMaiProbabil(const TElementeCodate& elemente, const TCoduriFolosite& aleOfertei, int liberInProductie,
                          const TPrimite& primite) {
    TPotrivire potrivire{elemente, aleOfertei};
    potrivire.CautaDupaID();
    TPotrivire dupaCod = potrivire;

    // The copy was saved over the offer before and still has its codes from then. What else it has is new.
    if (!primite.Coduri.empty() && primite.Neschimbate) {
        const auto cautaAcelasiCod = [&](int panaLa) {
            dupaCod.Cauta([&](const TElementCodat& element, int cod) {
                return cod == *element.Cod && cod <= panaLa && cod < liberInProductie;
            });
        };
        // From the first code on that is something else's in the offer, the copy gave its codes on its own.
        const auto altceva = std::ranges::find_if(elemente, [&](const TElementCodat& element) {
            return aleOfertei.Bucati.contains(*element.Cod) && !aleOfertei.CeleCa(element).contains(*element.Cod);
        });
        cautaAcelasiCod(altceva == elemente.end() ? INT_MAX : *altceva->Cod);
        dupaCod.CautaPrimite(primite.Coduri);
        cautaAcelasiCod(primite.Ultimul);
        return dupaCod;
    }

    dupaCod.Cauta([](const TElementCodat& element, int cod) { return cod == *element.Cod; });
    const int deLa = dupaCod.DateDinNouDeLa();
    if (deLa == INT_MAX) {
        dupaCod.Cauta([&](const TElementCodat& element, int cod) {
            const bool dinAceastaCopie = cod >= liberInProductie; // when it was saved over the offer before
            return *element.Cod < cod && (dinAceastaCopie || dupaCod.PoateFiMutat(element, cod));
        });
        return dupaCod;
    }

    // From the code "deLa" on, the order and the sizes tell instead.
    const auto areAceeasiMarime = [&](const TElementCodat& element, int cod) {
        return potrivire.AreAceeasiMarime(element, cod);
    };
    potrivire.Cauta([&](const TElementCodat& element, int cod) {
        return cod < deLa && cod == *element.Cod && areAceeasiMarime(element, cod);
    });
    potrivire.CautaPrimite(primite.Coduri);
    potrivire.CautaInOrdine(liberInProductie); // what copies brought later isn't in the order of their codes
    potrivire.Cauta(areAceeasiMarime);
    potrivire.Cauta([](const TElementCodat&, int) { return true; });
    return potrivire;
}

// Returns whether an element that was taken for new may be one from before production, which a numbering anew of the copy gave
// a later code. Either it got more pieces itself, and something else that is new has its old code. Or what stands before it
// got them, and was then deleted. Expects a copy with its codes in order.
bool PoateFiDinainte(TPotrivire& potrivire, const TElementCodat& element, int liberInProductie) {
    if (potrivire.Coduri.at(DupaCod(element)) != 0 || !element.ID.isEmpty()) return false;
    const std::map<int, int>& bucati = potrivire.AleOfertei.Bucati;
    const auto esteInCopie = [&](int cod) {
        return std::ranges::any_of(potrivire.Elemente,
                                   [&](const TElementCodat& e) { return *e.Cod <= cod && cod < e.DupaUltimulCod(); });
    };
    // Returns whether nothing else in the copy has this code in the offer, or looks like what has it there.
    const auto esteSters = [&](int cod) {
        return std::ranges::none_of(potrivire.Elemente, [&](const TElementCodat& e) {
            const int gasit = potrivire.Coduri.at(DupaCod(e));
            return &e != &element && (gasit == 0 ? potrivire.AleOfertei.CeleCa(e).contains(cod) : gasit == cod);
        });
    };
    return std::ranges::any_of(potrivire.CoduriLibere(element), [&](int cod) {
        if (cod >= std::min(*element.Cod, liberInProductie) || !potrivire.AreAceeasiMarime(element, cod)) return false;
        const auto acolo = bucati.find(cod);
        if (acolo->second < element.Bucati) return esteInCopie(cod);
        return acolo != bucati.begin() && potrivire.PoateFiMutat(element, cod) && esteSters(std::prev(acolo)->first);
    });
}

// Returns whether the copy has to be refused, because no file tells which code one of its elements has: what was taken for an
// element from before production may be a newer duplicate of it. An example, with windows that look like a or b:
//
//     in production                                   a1
//     the copy got two more                           a1 a2 b3
//     saved over the offer, where code 2 was in use   a1 a3 b4
//     then the copy lost the first one                a2 b3: is a2 the printed a1, numbered anew, or is it a3?
bool EsteIndoiala(TPotrivire& potrivire, const TElementeCodate& oferta, int liberInProductie) {
    std::set<int> inOferta;
    for (const TElementCodat& element : oferta) inOferta.insert(*element.Cod);
    std::set<int> maiTarziu; // the codes of what stands behind the element and has kept its size
    for (const TElementCodat& element : potrivire.Elemente)
        if (const int cod = potrivire.Coduri.at(DupaCod(element)); cod != 0 && potrivire.AreAceeasiMarime(element, cod))
            maiTarziu.insert(cod);
    qint64 urmatorul = 1;
    bool lipsescCoduri = false; // before the element: the copy has lost something there, or has something new
    for (const TElementCodat& element : potrivire.Elemente) {
        const int cod = potrivire.Coduri.at(DupaCod(element));
        maiTarziu.erase(cod);
        if (cod == 0 || cod >= liberInProductie) continue;
        if (*element.Cod > urmatorul) lipsescCoduri = true;
        urmatorul = element.DupaUltimulCod();
        if (potrivire.AleOfertei.CodDupaID.contains(element.ID)) continue;

        const bool esteAcolo = inOferta.contains(cod) && potrivire.PoateFiMutat(element, cod);
        if (cod != *element.Cod) {
            const std::vector<int> libere = potrivire.CoduriLibere(element); // equal ones that the copy otherwise lacks
            const bool areMaiNoi = !libere.empty() && libere.back() >= liberInProductie;
            const bool areOriginal = std::ranges::any_of(potrivire.Gasite.at(Infatisare(element)),
                                                         [&](int altul) { return inOferta.contains(altul); });
            const bool poateFiAdus = areMaiNoi && (lipsescCoduri || !esteAcolo); // when the copy was saved before
            const bool poateFiNou = areOriginal && lipsescCoduri && !esteAcolo;  // since then
            if (poateFiAdus || poateFiNou) return true;
        }
        // Its size may tell that it is an equal one, or a new duplicate of that.
        if (!esteAcolo && !potrivire.AreAceeasiMarime(element, cod)) {
            const auto poateFi = [&](int altul) {
                return !maiTarziu.contains(altul) && potrivire.AreAceeasiMarime(element, altul);
            };
            if (std::ranges::any_of(std::views::keys(potrivire.AleOfertei.CeleCa(element)), poateFi)) return true;
        }
    }
    return false;
}

} // namespace

std::optional<std::map<QString, int>> CodurileInOferta(TElementeCodate copie, const TElementeCodate& oferta,
                                                       const TCoduriFolosite& aleOfertei, int liberInProductie) {
    const TPrimite primite = PrimiteDeCopie(copie, oferta, aleOfertei, liberInProductie);
    std::set<QString> diferite; // a window may list an additional profile twice
    std::erase_if(copie, [&](const TElementCodat& e) { return !diferite.insert(DupaCod(e)).second; });
    const auto codul = [](const TElementCodat& e) { return *e.Cod; };
    const bool esteInOrdine = std::ranges::is_sorted(copie, {}, codul); // as after a numbering anew
    std::ranges::stable_sort(copie, {}, codul);
    TPotrivire potrivire = CelMaiProbabil(copie, aleOfertei, liberInProductie, primite);
    const auto poateFiDinainte = [&](const TElementCodat& e) {
        return PoateFiDinainte(potrivire, e, liberInProductie);
    };
    if (esteInOrdine && std::ranges::any_of(copie, poateFiDinainte)) return {};
    if (EsteIndoiala(potrivire, oferta, liberInProductie)) return {};
    potrivire.DesparteDeDuplicate(liberInProductie);
    return potrivire.Coduri;
}
