// The way of a position's rows into the order's tables, and from there into its prices per category.
#include "design/calculation/consumption/TabeleConsum.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/data/TabeleOptionale.h"
#include "KSComponents/text/Conversii.h"
#include "design/definitions/engine/FunctiiSimple.h"
#include "design/definitions/model/ObjComanda.h"
#include "design/orders/ComandaCFU.h"

#include <QMap>

#include <cmath>

namespace {

const QString CheieConsum = u"Pozitie;OrdineCat;Cod_Mag"_s, CheieElement = u"Pozitie;SubPozitie2;OrdineCat;Cod_Mag"_s;

// By what an old row is found again, the surest first: its article has another code now in another colour or series. A piece
// of a profile keeps its number when a further sash renumbers the rings. The code of an accessory changes when one before it
// is deleted.
const QStringList CheiConsum{CheieConsum, u"Pozitie;OrdineCat;Denumire"_s, u"Pozitie;OrdineCat;DenumireSimpla"_s},
    CheiElement{CheieElement, u"Pozitie;SubPozitie2;OrdineCat;Denumire"_s,
                u"Pozitie;SubPozitie2;OrdineCat;DenumireSimpla"_s},
    CheiPiesa{CheieElement, u"PozitieFerUsa;IDUnicProfil;OrdineCat;CodSimplu"_s,
              u"PozitieFerUsa;IDUnicProfil;OrdineCat;DenumireSimpla"_s},
    CheiAccesoriu{CheieElement, u"Pozitie;OrdineCat;EsteAccesoriu;CodSimplu;Denumire;CantitateStr"_s};

QVariantList Valorile(const TDataSet& tabel, const QString& campuri) {
    QVariantList valori;
    for (const QString& camp : campuri.split(u';')) valori += tabel.FieldByName(camp).Value();
    return valori;
}

void Aduna(TField& camp, double valoare) { camp.SetAsFloat(camp.AsFloat() + valoare); }

// ---- Changes by hand: the quantity differs from the calculated one ----

constexpr double ModificareMinima = 0.00001;

double Cantitate(const TDataSet& rand) { return rand.FieldByName(u"Cantitate"_s).AsFloat(); }

double ModificatCu(const TDataSet& rand) { return Cantitate(rand) - rand.FieldByName(u"CantitateInit"_s).AsFloat(); }

bool EsteModificat(const TDataSet& rand) { return std::abs(ModificatCu(rand)) > ModificareMinima; }

bool EsteZero(const TDataSet& rand) { return std::abs(Cantitate(rand)) <= ModificareMinima; }

bool EsteIntrodus(const TDataSet& rand) { return rand.FieldByName(u"CantitateInit"_s).AsFloat() == 0; } // typed in

bool EsteScos(const TDataSet& rand) { return EsteZero(rand) && !EsteIntrodus(rand); }

bool EsteAccesoriu(const TDataSet& rand) { return rand.FieldByName(u"EsteAccesoriu"_s).AsBoolean(); }

bool EstePiesa(const TDataSet& element) { return !element.FieldByName(u"IDUnicProfil"_s).IsNull(); }

bool CautaDupa(TDataSet& tabel, const TDataSet& rand, const QString& campuri) {
    return tabel.Locate(campuri, Valorile(rand, campuri));
}

bool CautaDupaOricare(TDataSet& tabel, const TDataSet& rand, const QStringList& chei) {
    return std::ranges::any_of(chei, [&](const QString& campuri) { return CautaDupa(tabel, rand, campuri); });
}

bool CautaElementul(TDataSet& elemente, const TDataSet& rand) {
    return CautaDupaOricare(elemente, rand,
                            EsteAccesoriu(rand) ? CheiAccesoriu
                            : EstePiesa(rand)   ? CheiPiesa
                                                : CheiElement);
}

void Modifica(TDataSet& tabel, double diferenta) {
    tabel.Edit();
    Aduna(tabel.FieldByName(u"Cantitate"_s), diferenta);
    tabel.Post();
}

// The user had lowered the old row by no less than what is calculated of the new one.
bool NuRamaneNimic(const TDataSet& rand, const TDataSet& vechi) {
    return ModificatCu(vechi) < 0 && !EsteIntrodus(vechi) && !EsteScos(vechi) &&
           Cantitate(rand) + ModificatCu(vechi) <= ModificareMinima;
}

// Returns what the user's change of the old row comes to on the new one. Older versions could store a quantity below 0: then
// the calculated one counts.
double ModificareaAcum(const TDataSet& rand, const TDataSet& vechi) {
    if (EsteScos(vechi)) return -Cantitate(rand);
    if (!NuRamaneNimic(rand, vechi)) return ModificatCu(vechi);
    return Cantitate(vechi) < 0 ? 0 : std::min(Cantitate(vechi) - Cantitate(rand), 0.0);
}

// Returns, for every sum with elements that the user had changed, by how much he had changed it beyond them.
std::map<TBookmark, double> ModificariFaraElemente(const TTabeleConsum& vechi) {
    std::map<TBookmark, double> modificari;
    for (vechi.Elemente.First(); !vechi.Elemente.Eof(); vechi.Elemente.Next())
        if (EsteModificat(vechi.Elemente) && CautaDupa(vechi.Consum, vechi.Elemente, CheieConsum))
            modificari.try_emplace(vechi.Consum.GetBookmark(), ModificatCu(vechi.Consum)).first->second -=
                ModificatCu(vechi.Elemente);
    return modificari;
}

// Takes the user's change of one element out of the sum, by what counts as calculated: a sum that he set to 0 stays one.
// Returns false when the sum does not have it. A sum that stands as calculated has it only when it was changed by just as much
// as its elements together: their changes may cancel each other out, as when he moved a lock to another sash.
bool ScoateDinSuma(TDataSet& consum, const TDataSet& element, const std::map<TBookmark, double>& faraElemente) {
    if (!CautaDupa(consum, element, CheieConsum) ||
        (!EsteModificat(consum) && std::abs(faraElemente.at(consum.GetBookmark())) > ModificareMinima))
        return false;
    consum.Edit();
    Aduna(consum.FieldByName(u"CantitateInit"_s), ModificatCu(element));
    consum.Post();
    return true;
}

// Gives the old elements the places where they lie now: "F000R01T002" is pane 2 in ring 1, and another sash changes both
// numbers. Ring 0 is always the frame. A sash is known by its first piece, or by its pane when it was replaced.
void MutaUndeSuntAcum(TDataSet& vechi, TDataSet& acum, const TLocuriGeamuri& geamuri) {
    TField& loc = vechi.FieldByName(u"SubPozitie2"_s);
    const TField &piesa = vechi.FieldByName(u"IDUnicProfil"_s), &nrRama = vechi.FieldByName(u"NrRama"_s),
                 &nrGeam = vechi.FieldByName(u"NrTermopan"_s), &fereastra = vechi.FieldByName(u"PozitieFerUsa"_s);
    const auto alRamei = [](const QString& locul) { return locul.left(7); };
    const auto disparut = [](const QString& locul) { return locul.left(5); }; // nothing lies at "F000R"
    const auto alGeamului = [&] {
        for (const int numar : {nrGeam.AsInteger(), -nrGeam.AsInteger()})
            if (const auto geam = geamuri.find({fereastra.AsInteger(), numar}); geam != geamuri.end())
                return geam->second;
        return disparut(loc.AsString());
    };

    QMap<QString, QString> rame; // the table has the profiles of a window's sashes before its panes
    for (vechi.First(); !vechi.Eof(); vechi.Next()) {
        if (nrRama.IsNull()) continue;
        const QString rama = alRamei(loc.AsString());
        if (nrRama.AsInteger() == 0) {
            rame[rama] = rama;
        } else if (!piesa.IsNull() && !rame.contains(rama)) {
            const bool exista = CautaDupa(acum, vechi, u"PozitieFerUsa;IDUnicProfil"_s);
            rame[rama] = exista ? alRamei(ValoareCampText(acum, u"SubPozitie2"_s)) : disparut(rama);
        } else if (!nrGeam.IsNull() && rame.value(rama) == disparut(rama)) {
            const QString noua = alRamei(alGeamului());
            if (!rame.values().contains(noua)) rame[rama] = noua;
        }
    }

    for (vechi.First(); !vechi.Eof(); vechi.Next()) {
        if (nrRama.IsNull()) continue;
        const QString veche = loc.AsString(), rama = alRamei(veche);
        const QString noua =
            nrGeam.IsNull() ? rame.value(rama, rama) + veche.mid(rama.size()) : alGeamului() + veche.mid(11);
        if (noua == veche) continue;
        vechi.Edit();
        loc.SetAsString(noua);
        vechi.Post();
    }
}

void FiltreazaPozitia(TDataSet& tabel, int pozitie) {
    tabel.SetFilter(u"Pozitie="_s + IntInText(pozitie));
    tabel.SetFiltered(true);
}

// Keeps what the user had added: all of a row that he typed in.
void PastreazaRandul(TDataSet& tabel, const TDataSet& vechi, const QString& produs) {
    AdaugaCopie(tabel, vechi);
    ScrieCampText(tabel, u"Produs"_s, produs);
    tabel.FieldByName(u"Cantitate"_s).SetAsFloat(ModificatCu(vechi));
    tabel.FieldByName(u"CantitateInit"_s).Clear();
    tabel.Post();
}

// Of what is gone only what the user had added is left, and of an accessory nothing.
void PastreazaAdaosul(TDataSet& tabel, const TDataSet& vechi) {
    if (ModificatCu(vechi) <= 0 || EsteAccesoriu(vechi)) return;
    if (CautaDupaOricare(tabel, vechi, CheiConsum))
        Modifica(tabel, ModificatCu(vechi));
    else
        PastreazaRandul(tabel, vechi, ValoareCampText(vechi, u"Produs"_s));
}

// Carries the change of an old element over to the fresh one on which the table stands, and to the sum of its article if
// the old one had it. A piece that he took out is never in the sum.
void PreiaElementul(const TTabeleConsum& acum, const TDataSet& vechi, bool inSuma) {
    const double diferenta = ModificareaAcum(acum.Elemente, vechi);
    if ((inSuma || EsteScos(vechi)) && CautaDupa(acum.Consum, acum.Elemente, CheieConsum))
        Modifica(acum.Consum, diferenta);
    Modifica(acum.Elemente, diferenta);
}

// Carries the change of an old sum over to the row of its article. Returns false when there is none, and for an article that
// was taken out: some of its elements may have another article now.
bool PreiaSuma(TDataSet& consum, const TDataSet& vechi) {
    if (!CautaDupa(consum, vechi, CheieConsum)) return false;
    Modifica(consum, ModificareaAcum(consum, vechi));
    return !EsteScos(vechi);
}

// Carries the change of an old sum over to where the elements of its article are charged now. When the article was taken out,
// each of them is taken out there, and nothing else. Returns false when all of them are gone.
bool UrmeazaElementele(const TTabeleConsum& vechi, const TTabeleConsum& acum) {
    const bool scos = EsteScos(vechi.Consum);
    const QVariantList articol = Valorile(vechi.Consum, CheieConsum);
    bool gasit = false;
    FiltreazaPozitia(vechi.Elemente, ValoareCampInt(vechi.Consum, u"Pozitie"_s));
    for (; !vechi.Elemente.Eof() && (scos || !gasit); vechi.Elemente.Next()) {
        if (Valorile(vechi.Elemente, CheieConsum) != articol || !CautaElementul(acum.Elemente, vechi.Elemente) ||
            !CautaDupa(acum.Consum, acum.Elemente, CheieConsum))
            continue;
        Modifica(acum.Consum, scos ? -std::min(Cantitate(acum.Elemente), Cantitate(acum.Consum))
                                   : ModificareaAcum(acum.Consum, vechi.Consum));
        gasit = true;
    }
    vechi.Elemente.SetFiltered(false);
    return gasit;
}

} // namespace

void AdaugaCopie(TDataSet& Destinatie, const TDataSet& Sursa) {
    Destinatie.Append();
    for (int i = 0, campuri = std::min(Destinatie.FieldCount(), Sursa.FieldCount()); i < campuri; ++i)
        if (const TField& camp = Sursa.Fields(i); !camp.IsNull()) Destinatie.Fields(i).SetValue(camp.Value());
}

bool PiesaEsteScoasa(TDataSet& Elemente, int PozitieFerUsa, int IDUnicProfil, const QString& Cod,
                     const QString& Denumire) {
    const QString piesa = u"PozitieFerUsa;IDUnicProfil;"_s;
    return (Cauta(&Elemente, piesa + u"CodSimplu"_s, {PozitieFerUsa, IDUnicProfil, Cod}) ||
            (!Denumire.isEmpty() &&
             Cauta(&Elemente, piesa + u"DenumireSimpla"_s, {PozitieFerUsa, IDUnicProfil, Denumire}))) &&
           EsteZero(Elemente);
}

std::vector<TElementRamas> PreiaModificarileElementelor(const TTabeleConsum& Vechi, const TTabeleConsum& Partial,
                                                        int Pozitie, const QString& Produs,
                                                        const TLocuriGeamuri& Geamuri) {
    std::vector<TElementRamas> ramase;
    TDataSet& vechi = Vechi.Elemente;
    if (!vechi.Active()) return ramase;
    FiltreazaPozitia(vechi, Pozitie);
    MutaUndeSuntAcum(vechi, Partial.Elemente, Geamuri);
    const auto faraElemente = ModificariFaraElemente(Vechi);
    for (vechi.First(); !vechi.Eof(); vechi.Next()) {
        if (!EsteModificat(vechi)) continue;
        if (EstePiesa(vechi) ? CautaElementul(Partial.Elemente, vechi)
                             : CautaDupa(Partial.Elemente, vechi, CheieElement))
            PreiaElementul(Partial, vechi, ScoateDinSuma(Vechi.Consum, vechi, faraElemente));
        else if (EsteIntrodus(vechi))
            PastreazaRandul(Partial.Elemente, vechi, Produs);
        else
            ramase.push_back({vechi.GetBookmark(), ScoateDinSuma(Vechi.Consum, vechi, faraElemente)});
    }
    vechi.SetFiltered(false);
    return ramase;
}

std::vector<TBookmark> PreiaModificarileSumelor(TDataSet& Vechi, TDataSet& Partial, int Pozitie,
                                                const QString& Produs) {
    std::vector<TBookmark> ramase;
    if (!Vechi.Active()) return ramase;
    FiltreazaPozitia(Vechi, Pozitie);
    for (; !Vechi.Eof(); Vechi.Next()) {
        if (!EsteModificat(Vechi)) continue;
        const bool asteapta = CautaDupa(Partial, Vechi, CheieConsum) && NuRamaneNimic(Partial, Vechi);
        if (!asteapta && PreiaSuma(Partial, Vechi)) continue;
        if (EsteIntrodus(Vechi))
            PastreazaRandul(Partial, Vechi, Produs);
        else
            ramase.push_back(Vechi.GetBookmark());
    }
    Vechi.SetFiltered(false);
    return ramase;
}

void PreiaModificarileRamase(const TTabeleConsum& Vechi, const std::vector<TElementRamas>& Elemente,
                             const std::vector<TBookmark>& Sume, const TTabeleConsum& AleComenzii) {
    for (const auto& [rand, inSuma] : Elemente) {
        Vechi.Elemente.GotoBookmark(rand);
        if (CautaElementul(AleComenzii.Elemente, Vechi.Elemente)) {
            PreiaElementul(AleComenzii, Vechi.Elemente, inSuma);
        } else {
            PastreazaAdaosul(AleComenzii.Elemente, Vechi.Elemente);
            if (inSuma) PastreazaAdaosul(AleComenzii.Consum, Vechi.Elemente);
        }
    }
    for (TBookmark rand : Sume) {
        Vechi.Consum.GotoBookmark(rand);
        if (!PreiaSuma(AleComenzii.Consum, Vechi.Consum) && !UrmeazaElementele(Vechi, AleComenzii))
            PastreazaAdaosul(AleComenzii.Consum, Vechi.Consum);
    }
}

bool PosteazaSauAduna(TDataSet& Consum) {
    try {
        Consum.Post();
        return true;
    } catch (const EDatabaseError&) {
        TField &cantitate = Consum.FieldByName(u"Cantitate"_s), &calculata = Consum.FieldByName(u"CantitateInit"_s),
               &bucati = Consum.FieldByName(u"NrBuc"_s), &vopsire = Consum.FieldByName(u"SuprafataVopsire"_s);
        const QVariantList cheie = Valorile(Consum, CheieConsum);
        const double cantitateNoua = cantitate.AsFloat(), calculataNoua = calculata.AsFloat(),
                     bucatiNoi = bucati.AsFloat(), vopsireNoua = vopsire.AsFloat(),
                     pierdereNoua = Consum.FieldByName(u"ProcentPierdere"_s).AsFloat();
        Consum.Cancel();
        if (Consum.FindField(u"SubPozitie2"_s) || !Consum.Locate(CheieConsum, cheie)) throw;

        Consum.Edit();
        RecalculeazaProcentPierdereLaAdaugare(Consum, pierdereNoua, cantitateNoua);
        Aduna(cantitate, cantitateNoua);
        Aduna(calculata, calculataNoua);
        Aduna(bucati, bucatiNoi);
        if (vopsireNoua > 0) Aduna(vopsire, vopsireNoua);
        Consum.Post();
        return false;
    }
}

void MutaRandurile(TClientDataSet& Partial, TDataSet& AlComenzii) {
    const TPastreazaVedere ordinea(Partial, false);
    Partial.SetIndexFieldNames({});
    const TField &cantitate = Partial.FieldByName(u"Cantitate"_s), &calculata = Partial.FieldByName(u"CantitateInit"_s),
                 &esteAccesoriu = Partial.FieldByName(u"EsteAccesoriu"_s);
    for (Partial.First(); !Partial.Eof(); Partial.Next()) {
        if (calculata.AsFloat() == 0 && cantitate.AsFloat() == 0 && !esteAccesoriu.AsBoolean()) continue;
        AdaugaCopie(AlComenzii, Partial);
        PosteazaSauAduna(AlComenzii);
    }
    Partial.EmptyDataSet();
}

void StergeConsumPozitie(TComandaCFU& Comanda, int Pozitie) {
    if (!Comanda.FConsum->Locate(u"Pozitie"_s, Pozitie)) return;
    const TPastreazaVedere consum(*Comanda.FConsum, false), elemente(*Comanda.FConsumElement, false);
    Comanda.StergeConsumulPozitiilor({Pozitie});
}

void StergeConsumMembru(TComandaCFU& Comanda, int Membru) {
    TDataSet &elemente = *Comanda.FConsumElement, &consum = *Comanda.FConsum;
    const auto faraElemente = ModificariFaraElemente({consum, elemente});
    while (elemente.Locate(u"PozitieFerUsa"_s, Membru)) {
        if (EsteModificat(elemente)) ScoateDinSuma(consum, elemente, faraElemente);
        elemente.Delete();
    }
}

void CalculeazaPretPerCategorie(TComandaCFU& Comanda) {
    struct TSuma {
        QString Categorie, Valuta;
        double Valoare = 0;
    };
    TDataSet& elemente = *Comanda.FConsumElement;
    const TField &pozitie = elemente.FieldByName(u"PozitieFerUsa"_s), &categorie = elemente.FieldByName(u"Categorie"_s),
                 &valuta = elemente.FieldByName(u"Valuta"_s), &pret = elemente.FieldByName(u"PretCuTaxe"_s),
                 &cantitate = elemente.FieldByName(u"Cantitate"_s);
    std::map<int, std::vector<TSuma>> pePozitii;
    for (elemente.First(); !elemente.Eof(); elemente.Next()) {
        std::vector<TSuma>& sume = pePozitii[pozitie.AsInteger()];
        const TSuma noua{categorie.AsString(), valuta.AsString()};
        auto suma = std::ranges::find_if(
            sume, [&](const TSuma& s) { return s.Categorie == noua.Categorie && s.Valuta == noua.Valuta; });
        if (suma == sume.end()) suma = sume.insert(suma, noua);
        suma->Valoare += pret.AsFloat() * cantitate.AsFloat();
    }

    for (TObjComanda* obj : Comanda.ListaToateFerUsiSiPanouri()) obj->FcdsPretPerCat->EmptyDataSet();
    for (const auto& [cod, sume] : pePozitii) {
        const TObjComanda* obj = cod == PozitieAccesoriiComanda ? nullptr : Comanda.ObiectDupaOricePozitie(cod);
        if (!obj) continue;
        TDataSet& preturi = *obj->FcdsPretPerCat;
        for (const TSuma& suma : sume) {
            preturi.Append();
            ScrieCampText(preturi, u"Categorie"_s, suma.Categorie);
            ScrieCampText(preturi, u"Valuta"_s, suma.Valuta);
            preturi.FieldByName(u"PretCuTaxe"_s).SetAsFloat(suma.Valoare);
            preturi.Post();
        }
    }
}
