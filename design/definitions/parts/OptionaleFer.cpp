// Optional hardware: the catalogue read, its groups and values for a hardware set, and the choices resolved: one value
// or several in a group, defaults, exclusions, needs.
#include "design/definitions/parts/OptionaleFer.h"

#include "KSComponents/text/Conversii.h"
#include "KSComponents/text/Texte.h"
#include "design/definitions/engine/FunctiiSimple.h"
#include "platform/data/DataSet.h"
#include "platform/data/Filter.h"

namespace {

// Blank and empty texts are equal here, so callers for which an empty text has a meaning of its
// own test for it first.
bool LaFel(const QString& a, const QString& b) { return TrimText(a).compare(TrimText(b), Qt::CaseInsensitive) == 0; }

// The result points into the list, so it holds only while the vector is unchanged. Of entries with
// the same code the first is found.
template <class T>
const T* Gaseste(const std::vector<T>& lista, const QString& cod) {
    const auto loc = std::find_if(lista.begin(), lista.end(), [&](const T& t) { return LaFel(t.Cod, cod); });
    return loc == lista.end() ? nullptr : &*loc;
}

// Of a choice "group=code" or "code".
QString Codul(const QString& alegere) { return TrimText(alegere.mid(alegere.indexOf(u'=') + 1)).toString(); }
// Without "=" the group is empty while Codul gives the whole text: indexOf returns -1, which is
// raised to 0 here and becomes 0 there by the + 1.
QString Grupa(const QString& alegere) { return alegere.first(std::max<qsizetype>(alegere.indexOf(u'='), 0)); }

// The order and spelling of the first occurrence are kept; choices with an empty code, such as
// "M=", are dropped.
QStringList Coduri(const QStringList& alese) { // each once
    QStringList coduri;
    for (const QString& alegere : alese)
        if (const QString cod = Codul(alegere); !cod.isEmpty() && !ContineTextCaseIns(coduri, cod)) coduri += cod;
    return coduri;
}

// These texts are compared with the TipFerUsa field of the filters, so they have to match what the
// catalogue holds.
QString NumeTip(TTipFerUsaOpt tip) {
    switch (tip) {
    case tfoNecunoscut: break;
    case tfoFereastra: return u"Fereastra"_s;
    case tfoUsa: return u"Usa"_s;
    case tfoUsaBalcon: return u"UsaBalcon"_s;
    }
    return {};
}

// All fields must agree. An empty field of the key does not pass a filled filter, except for the
// door or window kind, where an unknown one passes.
bool Trece(const TOptFerFiltru& filtru, const TCheieSetOptFer& cheie) {
    const std::pair<const QString&, const QString&> perechi[] = {{filtru.FU, cheie.FU},
                                                                 {filtru.Deschidere, cheie.DescStDrX},
                                                                 {filtru.Marca, cheie.Marca},
                                                                 {filtru.SetF, cheie.SetF}};
    for (const auto& [cerut, valoare] : perechi)
        if (!TrimText(cerut).isEmpty() && !LaFel(cerut, valoare)) return false;
    // Unlike the fields above, this one may list several sub-series, of which the key's must be
    // one.
    if (!TrimText(filtru.SubSerie).isEmpty() &&
        !ContineTextCaseIns(ImparteTextInListaCurata(filtru.SubSerie), cheie.SubSerie))
        return false;
    if (!TrimText(filtru.TipFerUsa).isEmpty() && cheie.TipFerUsa != tfoNecunoscut &&
        !LaFel(filtru.TipFerUsa, NumeTip(cheie.TipFerUsa)))
        return false;
    return ZoneComune(TrimText(cheie.ZoneOfBaza).toString(), TrimText(filtru.ZoneOf).toString());
}

// An unknown leaf sees every group, and a group that names no leaf is seen on all of them.
bool Vizibila(const TOptFerGrupa& grupa, TOptFerTipCanat tip) {
    return tip == tcNecunoscut || grupa.VizibilLaCanat.IsEmpty() || grupa.VizibilLaCanat.Contains(tip);
}

// "SA" gives the single and the active leaf. A text with none of the three letters gives an empty
// set, which Vizibila takes as no restriction.
TOptFerTipuriCanat TipuriCanat(const QString& litere) {
    TOptFerTipuriCanat tipuri;
    if (litere.contains(u'S', Qt::CaseInsensitive)) tipuri.Include(tcSimplu);
    if (litere.contains(u'A', Qt::CaseInsensitive)) tipuri.Include(tcStulpActiv);
    if (litere.contains(u'I', Qt::CaseInsensitive)) tipuri.Include(tcStulpInactiv);
    return tipuri;
}

} // namespace

// ---- The catalogue ----

TCatalogOptionaleFer IncarcaCatalogOptionaleFer(TDataSet& cdsOptionaleFer) {
    // The rows are read through their bookmarks, without moving the table's current row.
    std::vector<TBookmark> randuri = cdsOptionaleFer.VisibleRows();
    const auto text = [&](TBookmark rand, const char* nume) { // trimmed; empty for a missing column
        const TField* camp = cdsOptionaleFer.FindField(nume);
        return camp ? TrimText(cdsOptionaleFer.Row(rand).AsString(camp->Index())).toString() : QString();
    };
    // Whatever text the cell holds counts as ticked, even "0"; only a blank cell or a missing
    // column does not.
    const auto bifat = [&](TBookmark rand, const char* nume) { return !text(rand, nume).isEmpty(); };
    const auto lista = [&](TBookmark rand, const char* nume) { return ImparteTextInListaCurata(text(rand, nume)); };

    std::vector<std::pair<int, TBookmark>> ordonate;
    for (TBookmark rand : randuri) ordonate.emplace_back(TextInIntDef(text(rand, "Ordine"), 0), rand);
    // Rows with the same number keep their order in the table. This sets the catalogue order that
    // later results follow, and also which default wins in a group of one value.
    std::stable_sort(ordonate.begin(), ordonate.end(), [](const auto& a, const auto& b) { return a.first < b.first; });

    TCatalogOptionaleFer catalog;
    for (const auto& [ordine, rand] : ordonate) {
        const TOptFerFiltru filtru = {.FU = text(rand, "FU"),
                                      .Deschidere = text(rand, "Deschidere"),
                                      .Marca = text(rand, "Marca"),
                                      .SetF = text(rand, "SetF"),
                                      .SubSerie = text(rand, "SubSerie"),
                                      .TipFerUsa = text(rand, "TipFerUsa"),
                                      .ZoneOf = text(rand, "ZoneOf")};
        // Groups and values share one table: a row that names no group is itself a group, any
        // other is a value of the group named.
        if (text(rand, "CodGrupa").isEmpty()) {
            catalog.Grupe.push_back({.Cod = text(rand, "Cod"),
                                     .Denumire = text(rand, "Denumire"),
                                     .ButonSchimbare = text(rand, "ButonSchimbare"),
                                     .AlegereMultipla = bifat(rand, "AlegereMultipla"),
                                     .Obligatorie = bifat(rand, "Obligatorie"),
                                     .AplicaLaCanatInactiv = bifat(rand, "AplicaLaCanatInactiv"),
                                     .VizibilLaCanat = TipuriCanat(text(rand, "VizibilLaCanat")),
                                     .Filtru = filtru});
        } else {
            catalog.Valori.push_back({.Cod = text(rand, "Cod"),
                                      .CodGrupa = text(rand, "CodGrupa"),
                                      .Denumire = text(rand, "Denumire"),
                                      .ImplicitBifat = bifat(rand, "ImplicitBifat"),
                                      .FaraArticol = bifat(rand, "FaraArticol"),
                                      .NecesitaCoduri = lista(rand, "NecesitaCoduri"),
                                      .NecesitaGrupe = lista(rand, "NecesitaGrupe"),
                                      .ExcludeCoduri = lista(rand, "ExcludeCoduri"),
                                      .ExcludeGrupe = lista(rand, "ExcludeGrupe"),
                                      .Filtru = filtru});
        }
    }
    return catalog;
}

std::vector<TOptFerGrupa> GrupeValabilePentruCheie(const std::vector<TOptFerGrupa>& grupe,
                                                   const TCheieSetOptFer& cheie) {
    const QStringList excluse = ImparteTextInListaCurata(cheie.GrupeExcluseDinListaSeturi);
    std::vector<TOptFerGrupa> valabile;
    // Three things can hide a group: its own filter, the kind of leaf, and the refusal by the
    // hardware set.
    std::copy_if(grupe.begin(), grupe.end(), std::back_inserter(valabile), [&](const TOptFerGrupa& g) {
        return Trece(g.Filtru, cheie) && Vizibila(g, cheie.TipCanat) && !ContineTextCaseIns(excluse, g.Cod);
    });
    return valabile;
}

std::vector<TOptFerValoare> ValoriValabilePentruCheie(const std::vector<TOptFerValoare>& valori,
                                                      const TCheieSetOptFer& cheie) {
    std::vector<TOptFerValoare> valabile;
    // Only the value's own filter is asked, so a value may remain whose group is not valid.
    // RezolvaAlegeriOptionaleFer then treats it as unknown, because it looks for the group too.
    std::copy_if(valori.begin(), valori.end(), std::back_inserter(valabile),
                 [&](const TOptFerValoare& v) { return Trece(v.Filtru, cheie); });
    return valabile;
}

// ---- The choices ----

TAlegeriRezolvate RezolvaAlegeriOptionaleFer(const std::vector<TOptFerGrupa>& grupe,
                                             const std::vector<TOptFerValoare>& valori, const QStringList& alese) {
    // The steps build on each other: choices are taken, defaults fill untouched groups, exclusions
    // thin out both, and only then is it asked what is missing. Problems are reported, never
    // repaired by adding a value.
    TAlegeriRezolvate rezultat;
    const auto problema = [&](TOptFerTipProblema tip, const QString& cod, const QString& grupa, const QString& cauza) {
        rezultat.Probleme.push_back({tip, cod, grupa, cauza});
    };
    std::vector<const TOptFerValoare*> luate; // chosen ones, then defaults
    // Looks at luate as it is at the time of the call: the choices so far at first, and only the
    // survivors once exclusions are done.
    const auto dinGrupa = [&](const QString& grupa) -> const TOptFerValoare* {
        for (const TOptFerValoare* v : luate)
            if (LaFel(v->CodGrupa, grupa)) return v;
        return nullptr;
    };

    // The first choice counts where a group takes one value.
    for (const QString& cod : Coduri(alese)) {
        // The pointers lead into valori, so below a value is recognised by its address, not by its
        // code.
        const TOptFerValoare* valoare = Gaseste(valori, cod);
        const TOptFerGrupa* grupa = valoare ? Gaseste(grupe, valoare->CodGrupa) : nullptr;
        // Covers both a code that is not found and a value whose group is not among the valid
        // ones.
        if (!grupa) {
            problema(optNecunoscut, cod, {}, {});
        } else if (const TOptFerValoare* pastrata = dinGrupa(grupa->Cod); pastrata && !grupa->AlegereMultipla) {
            problema(optPreaMulte, valoare->Cod, grupa->Cod, pastrata->Cod);
        } else {
            luate.push_back(valoare);
        }
    }
    // Entries below this index are the user's, those from it on are defaults. The exclusions need
    // the border to know which losses to report.
    const std::size_t nrAlese = luate.size();

    // Defaults where nothing was chosen.
    for (const TOptFerGrupa& grupa : grupe) {
        // Asked once, before the group's defaults go in, so a group with multiple choice gets all
        // of them and another only the first. A choice rejected as unknown does not hold the
        // defaults back.
        if (dinGrupa(grupa.Cod)) continue;
        for (const TOptFerValoare& v : valori) {
            if (!v.ImplicitBifat || !LaFel(v.CodGrupa, grupa.Cod)) continue;
            luate.push_back(&v);
            if (!grupa.AlegereMultipla) break;
        }
    }

    // Each value takes out those that it excludes; chosen ones come before defaults.
    const auto exclude = [](const TOptFerValoare& v, const TOptFerValoare& alta) {
        return &v != &alta &&
               (ContineTextCaseIns(v.ExcludeCoduri, alta.Cod) || ContineTextCaseIns(v.ExcludeGrupe, alta.CodGrupa));
    };
    // Values stay in place and are only marked, so that indexes keep their meaning during the
    // passes. One already out excludes nothing more: if a chosen A and a default B exclude each
    // other, A takes B out and B's turn is skipped.
    std::vector<bool> inca(luate.size(), true);
    QStringList grupeAtinse; // that lost a value: nobody can ask for a choice there
    for (std::size_t i = 0; i < luate.size(); ++i) {
        for (std::size_t j = 0; inca[i] && j < luate.size(); ++j) {
            if (!inca[j] || !exclude(*luate[i], *luate[j])) continue;
            // This is final. If A takes out C and B later takes out A, C does not come back.
            inca[j] = false;
            grupeAtinse += luate[j]->CodGrupa;
            // A default that goes out is not reported, since the user did not ask for it. A
            // default can take out a choice, though, and that is reported.
            if (j < nrAlese) problema(optExclus, luate[j]->Cod, luate[j]->CodGrupa, luate[i]->Cod);
        }
    }
    std::vector<const TOptFerValoare*> ramase;
    for (std::size_t i = 0; i < luate.size(); ++i)
        if (inca[i]) ramase.push_back(luate[i]);
    // The lambdas below and dinGrupa read luate by reference, so the survivors must be in it
    // before the needs are checked.
    luate = ramase;

    // What is missing, as far as it could be chosen.
    const auto sePoateCere = [&](const TOptFerValoare& v) {
        return Gaseste(grupe, v.CodGrupa) && std::none_of(luate.begin(), luate.end(), [&](const TOptFerValoare* luata) {
                   return exclude(*luata, v);
               });
    };
    // A group is missing something if it is valid, holds nothing, lost nothing to an exclusion and
    // still has a value that could be chosen.
    const auto lipseste = [&](const QString& grupa) {
        return Gaseste(grupe, grupa) && !dinGrupa(grupa) && !ContineTextCaseIns(grupeAtinse, grupa) &&
               std::any_of(valori.begin(), valori.end(),
                           [&](const TOptFerValoare& v) { return LaFel(v.CodGrupa, grupa) && sePoateCere(v); });
    };
    for (const TOptFerValoare* v : luate) {
        for (const QString& cod : v->NecesitaCoduri) {
            // A required code that is unknown here, already held or excluded by a survivor raises
            // no problem.
            const TOptFerValoare* ceruta = Gaseste(valori, cod);
            if (ceruta && std::find(luate.begin(), luate.end(), ceruta) == luate.end() && sePoateCere(*ceruta))
                problema(optNecesar, ceruta->Cod, {}, v->Cod);
        }
        // Any value of the group meets this need, so the problem names the group and leaves the
        // code empty.
        for (const QString& grupa : v->NecesitaGrupe)
            if (lipseste(grupa)) problema(optNecesar, {}, grupa, v->Cod);
    }
    // Defaults have been taken by now, so a required group with a surviving default is not
    // reported.
    for (const TOptFerGrupa& grupa : grupe)
        if (grupa.Obligatorie && lipseste(grupa.Cod)) problema(optLipsa, {}, grupa.Cod, {});

    // Going through valori instead of luate puts the codes in catalogue order, whatever the order
    // of the choices.
    for (const TOptFerValoare& v : valori)
        if (std::find(luate.begin(), luate.end(), &v) != luate.end()) rezultat.Coduri += v.Cod;
    return rezultat;
}

QString TextAlegeriOptionaleFer(const QStringList& coduri, const std::vector<TOptFerValoare>& valori) {
    QStringList linii;
    for (const QString& cod : coduri) {
        const TOptFerValoare* valoare = Gaseste(valori, cod);
        // Code "12" of group "M" gives "M=12", and a code without a known value gives "=12". Codul
        // and Grupa take such lines apart again.
        linii += (valoare ? valoare->CodGrupa : QString()) + u'=' + cod;
    }
    return UnesteCuCRLF(linii);
}

template <class F>
static bool AreLinie(const QString& text, const QString& cautat, F parte) {
    // An empty search text must find nothing; without this test it would match the empty group of
    // a line such as "=12".
    const QStringList linii = TrimText(cautat).isEmpty() ? QStringList() : ImparteTextInListaCurata(text);
    return std::any_of(linii.begin(), linii.end(), [&](const QString& linie) { return LaFel(parte(linie), cautat); });
}

bool TextAlegeriAreCod(const QString& text, const QString& cod) { return AreLinie(text, cod, Codul); }
bool TextAlegeriAreGrupa(const QString& text, const QString& codGrupa) { return AreLinie(text, codGrupa, Grupa); }

QStringList FiltreazaValoriPentruTipCanat(const std::vector<TOptFerGrupa>& grupe,
                                          const std::vector<TOptFerValoare>& valori, const QStringList& alese,
                                          TOptFerTipCanat tipCanat) {
    const QStringList coduri = Coduri(alese);
    QStringList ramase;
    // The result has the catalogue's order and spelling and no group prefix. Choices whose value
    // or group is not in the lists passed drop out.
    for (const TOptFerValoare& v : valori) {
        const TOptFerGrupa* grupa = Gaseste(grupe, v.CodGrupa);
        if (grupa && Vizibila(*grupa, tipCanat) && ContineTextCaseIns(coduri, v.Cod)) ramase += v.Cod;
    }
    return ramase;
}

QStringList DenumiriOptionaleFerAlese(const std::vector<TOptFerGrupa>& grupe, const std::vector<TOptFerValoare>& valori,
                                      const QStringList& alese, const std::function<QString(const QString&)>& traduce,
                                      const QString& alegeriEfective) {
    const QStringList coduri = Coduri(alese), efective = ImparteTextInListaCurata(alegeriEfective);
    const auto efectiva = [&](const TOptFerValoare& v) {
        // Group and code must match on the same line, so an effective line without its group does
        // not count.
        return std::any_of(efective.begin(), efective.end(), [&](const QString& linie) {
            return LaFel(Grupa(linie), v.CodGrupa) && LaFel(Codul(linie), v.Cod);
        });
    };
    QStringList denumiri;
    for (const TOptFerGrupa& grupa : grupe) {
        for (const TOptFerValoare& v : valori) {
            // Both lists must hold the value: a default that merely applies is not named, nor is a
            // choice that was ruled out.
            if (!LaFel(v.CodGrupa, grupa.Cod) || !ContineTextCaseIns(coduri, v.Cod) || !efectiva(v)) continue;
            const QString denumire = TrimText(v.Denumire).toString();
            // The translation is optional: with an empty function the name stays as it is. A code
            // that stands in for a name is not translated.
            denumiri += denumire.isEmpty() ? v.Cod : traduce ? traduce(denumire) : denumire;
        }
    }
    return denumiri;
}

// ---- Several sashes ----

namespace {

QStringList GrupeDinValori(const std::vector<TOptFerValoare>& valori) { // each once, as first met
    QStringList grupe;
    for (const TOptFerValoare& v : valori)
        if (!ContineTextCaseIns(grupe, v.CodGrupa)) grupe += v.CodGrupa;
    return grupe;
}

// What each sash for which the group is valid holds of it.
std::vector<QStringList> AlegeriInGrupa(const std::vector<TOptFerValoare>& valori,
                                        const std::vector<TOptFerAlegereCercevea>& cercevele, const QString& grupa) {
    // There is one entry for each sash where the group is valid, empty if it holds nothing there.
    // Codes are taken from valori in its order, so sashes with the same choices give equal lists
    // even if they were chosen in another order or spelling.
    std::vector<QStringList> alegeri;
    for (const TOptFerAlegereCercevea& cercevea : cercevele) {
        if (!ContineTextCaseIns(cercevea.GrupeValabile, grupa)) continue;
        const QStringList coduri = Coduri(cercevea.Alese);
        QStringList inGrupa;
        for (const TOptFerValoare& v : valori)
            if (LaFel(v.CodGrupa, grupa) && ContineTextCaseIns(coduri, v.Cod)) inGrupa += v.Cod;
        alegeri.push_back(inGrupa);
    }
    return alegeri;
}

// Comparing neighbours is enough, as equality carries along the row. No entry or a single one
// counts as alike.
bool ToateLaFel(const std::vector<QStringList>& alegeri) {
    return std::adjacent_find(alegeri.begin(), alegeri.end(), std::not_equal_to<>()) == alegeri.end();
}

} // namespace

QStringList AlegeriComuneCercevele(const std::vector<TOptFerValoare>& valori,
                                   const std::vector<TOptFerAlegereCercevea>& cercevele) {
    QStringList comune;
    for (const QString& grupa : GrupeDinValori(valori)) {
        const std::vector<QStringList> alegeri = AlegeriInGrupa(valori, cercevele, grupa);
        // Sashes for which the group is not valid have no say. Where it is valid for none there is
        // no list to take, hence the test before front().
        if (!alegeri.empty() && ToateLaFel(alegeri)) comune += alegeri.front();
    }
    return comune;
}

QStringList GrupeCuAlegeriDiferite(const std::vector<TOptFerValoare>& valori,
                                   const std::vector<TOptFerAlegereCercevea>& cercevele) {
    QStringList diferite;
    for (const QString& grupa : GrupeDinValori(valori)) {
        // Collected in the same order as in AlegeriInGrupa, so that the two lists can be compared
        // directly.
        QStringList implicite;
        for (const TOptFerValoare& v : valori)
            if (v.ImplicitBifat && LaFel(v.CodGrupa, grupa)) implicite += v.Cod;
        std::vector<QStringList> alegeri = AlegeriInGrupa(valori, cercevele, grupa);
        // With default A, one sash holding A and another holding nothing become equal here.
        // AlegeriComuneCercevele still sees them as different, so such a group is in neither
        // result.
        std::replace(alegeri.begin(), alegeri.end(), implicite, QStringList());
        if (!ToateLaFel(alegeri)) diferite += grupa;
    }
    return diferite;
}

TCereriAplicate AplicaCereriPeAlegeri(const std::vector<TOptFerGrupa>& grupe, const std::vector<TOptFerValoare>& valori,
                                      const QStringList& curente, const std::vector<TOptFerCerereGrupa>& cereri) {
    // Choices keep their places, so that a request without effect leaves the very same list.
    TCereriAplicate rezultat{.Coduri = curente, .Erori = {}};
    // Requests are applied in turn, each to what the earlier ones left. One with errors is skipped
    // as a whole, and those after it still count.
    for (const TOptFerCerereGrupa& cerere : cereri) {
        const TOptFerGrupa* grupa = Gaseste(grupe, cerere.CodGrupa);
        const QStringList coduri = Coduri(cerere.Coduri);
        // Errors of all requests gather in one list, so growth beyond this size shows that the
        // present one failed.
        const std::size_t eroriInainte = rezultat.Erori.size();
        if (!grupa) rezultat.Erori.push_back({ceGrupaNecunoscuta, cerere.CodGrupa, {}});
        for (const QString& cod : grupa ? coduri : QStringList()) {
            const TOptFerValoare* valoare = Gaseste(valori, cod);
            if (!valoare) {
                rezultat.Erori.push_back({ceCodNecunoscut, cerere.CodGrupa, cod});
            } else if (!LaFel(valoare->CodGrupa, cerere.CodGrupa)) {
                rezultat.Erori.push_back({ceCodDinAltaGrupa, cerere.CodGrupa, cod});
            }
        }
        // Coduri has removed repeats, so the same code given twice is no error. The one reported
        // is the first too many.
        if (grupa && !grupa->AlegereMultipla && coduri.size() > 1)
            rezultat.Erori.push_back({cePreaMulteLaRadio, cerere.CodGrupa, coduri[1]});
        if (rezultat.Erori.size() > eroriInainte) continue;

        // Removes the group's other choices; with no codes requested, this clears the group.
        // Choices whose code is not in valori stay, since their group cannot be told.
        rezultat.Coduri.removeIf([&](const QString& alegere) {
            const TOptFerValoare* valoare = Gaseste(valori, Codul(alegere));
            return valoare && LaFel(valoare->CodGrupa, cerere.CodGrupa) && !ContineTextCaseIns(coduri, valoare->Cod);
        });
        // Read after the removal, so codes that are already held are not added again. From "M=A",
        // "B" a request for C and A in a multiple group M, with B of another group, leads to
        // "M=A", "B", "C".
        const QStringList ramase = Coduri(rezultat.Coduri);
        for (const QString& cod : coduri)
            if (!ContineTextCaseIns(ramase, cod)) rezultat.Coduri += cod;
    }
    return rezultat;
}

// ---- Change buttons ----

QStringList GrupeCuButonSchimbare(const std::vector<TOptFerGrupa>& grupe, const QString& tipArticol,
                                  bool canatInactiv) {
    QStringList coduri;
    // An empty article type finds nothing; otherwise it would match every group without a button.
    // On an inactive leaf the group must also be marked as applying there.
    for (const TOptFerGrupa& grupa : grupe)
        if (!TrimText(tipArticol).isEmpty() && LaFel(grupa.ButonSchimbare, tipArticol) &&
            (!canatInactiv || grupa.AplicaLaCanatInactiv))
            coduri += grupa.Cod;
    return coduri;
}

QStringList CoduriGrupeFaraButonSchimbare(const std::vector<TOptFerGrupa>& grupe) {
    // The article types that have a change button. A group with any other text, or none, is
    // returned here, so a new button type has to be added to this list or its groups would come
    // back from both functions.
    const QStringList butoane = {u"Maner"_s, u"BalamaUsa"_s, u"Broasca"_s, u"Butuc"_s};
    QStringList coduri;
    for (const TOptFerGrupa& grupa : grupe)
        if (!ContineTextCaseIns(butoane, grupa.ButonSchimbare)) coduri += grupa.Cod;
    return coduri;
}
