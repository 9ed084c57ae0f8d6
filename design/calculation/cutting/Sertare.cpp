// Numbers the drawers of a run: in order, fixed windows first, by corner joint, or by delivery rack.
#include "design/calculation/cutting/Sertare.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/ListeTexte.h"
#include "KSComponents/text/Texte.h"
#include "design/definitions/engine/DateNVTalvikIntf.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/engine/NVEngine.h"
#include "design/localdb/DateLoc.h"
#include "design/model/opening/Ochi.h"
#include "design/model/ring/Rama.h"
#include "design/model/window/FereastraUsa.h"
#include "design/orders/ComandaCFU.h"
#include "platform/base/Check.h"
#include "platform/base/Formate.h"

#include <map>

namespace {

// One number for each kind of drawer.
struct TPeFelDeSertar {
    // The same struct holds running counters, the first numbers of a piece, and rack sizes; the
    // variable's name tells which.
    int Toc = 0, Ccv = 0, Bandou = 0, Bagheta = 0;
};
// Counting starts at 1, which leaves 0 free as the answer of NumarDinListaSertare for no drawer.
constexpr TPeFelDeSertar PrimeleSertare{1, 1, 1, 1};

void AdaugaNumar(QString& lista, int numar) {
    lista += (lista.isEmpty() ? QString() : u", "_s) + QString::number(numar);
}

// Numbers are appended to the lists, so these must be emptied before a window is numbered again;
// otherwise the old numbers would stay in front.
void GolesteSertarele(TFereastraUsa& fer) {
    fer.FSertarFerUsa.clear();
    for (TRama* rama : fer.FRame) {
        rama->FSertarCcvToc.clear();
        rama->FSertarBndRama.clear();
    }
    for (TOchi* ochi : fer.OchiuriCuGeamSort()) ochi->FSertarBagheta.clear();
}

// Shared by the numbering and by the count in NumeroteazaDupaRastelLivrare, so that both agree on
// which rings use up a number.
bool AreBandouri(const TRama* rama) { return rama->FOchi->EOchiImpartit(); }

// Gives one more piece of the window its drawers, and moves the counters on.
void NumeroteazaBucata(TFereastraUsa& fer, TPeFelDeSertar& contoare) {
    AdaugaNumar(fer.FSertarFerUsa, contoare.Toc++);
    for (TRama* rama : fer.RameSort()) {
        // The outer frame copies the window's list, which already holds this piece's number, and
        // takes nothing from the sash counter. A frame with two sashes thus uses one Toc and two
        // Ccv numbers.
        if (rama == fer.Toc())
            rama->FSertarCcvToc = fer.FSertarFerUsa;
        else
            AdaugaNumar(rama->FSertarCcvToc, contoare.Ccv++);
        // This applies to the outer frame as well as to sashes.
        if (AreBandouri(rama)) AdaugaNumar(rama->FSertarBndRama, contoare.Bandou++);
    }
    for (TOchi* ochi : fer.OchiuriCuGeamSort()) AdaugaNumar(ochi->FSertarBagheta, contoare.Bagheta++);
}

void NumeroteazaSertareFerUsa(TFereastraUsa& fer, TPeFelDeSertar& contoare) {
    GolesteSertarele(fer);
    // The counters run on from piece to piece and from window to window: three pieces that start
    // at Toc 4 give "4, 5, 6".
    for (int bucata = 0; bucata < fer.NrBucatiTotal(); ++bucata) NumeroteazaBucata(fer, contoare);
}

TPeFelDeSertar DimensiuniRastel(const TDataSet* setari) {
    // Sizes of 0 make AliniazaLaRastel leave the counters as they are, so without settings the
    // joint types simply follow one another.
    if (!setari || !setari->Active() || setari->IsEmpty()) return {};
    const auto marime = [&](const QString& sufix) {
        // Each factor is raised to 0 before the product; two negative values would otherwise
        // multiply to a positive size.
        return std::max(CitesteCampInt(*setari, u"ColoaneRastel"_s + sufix, 0), 0) *
               std::max(CitesteCampInt(*setari, u"LiniiRastel"_s + sufix, 0), 0);
    };
    const int comun = marime({}), toc = marime(u"_Toc"_s);
    const bool bagheteSeparat = CitesteCampBool(*setari, u"SertarBaghetaSeparat"_s, false) ||
                                CitesteCampBool(*setari, u"Deb_LMT2_DouaDimDeTaiereDeodata"_s, false);
    // The values follow the field order Toc, Ccv, Bandou, Bagheta. Only the outer frame's size
    // falls back to the common one; a separate bead rack without a size stays 0 and is not
    // aligned.
    return {toc > 0 ? toc : comun, comun, comun, bagheteSeparat ? marime(u"_Bagheta"_s) : comun};
}

// The windows with each kind of corner joint begin in a new rack.
void NumeroteazaDupaTipImbColt(const std::vector<TFereastraUsa*>& ferestre, const TPeFelDeSertar& rastel) {
    TPeFelDeSertar contoare = PrimeleSertare;
    // A joint type without windows wastes no rack, since a counter that already stands on a rack's
    // first drawer is not moved by the next alignment.
    for (const qint8 tip : {-1, 0, 1, 2}) {
        for (const auto fel :
             {&TPeFelDeSertar::Toc, &TPeFelDeSertar::Ccv, &TPeFelDeSertar::Bandou, &TPeFelDeSertar::Bagheta})
            contoare.*fel = AliniazaLaRastel(contoare.*fel, rastel.*fel);
        for (TFereastraUsa* fer : ferestre)
            if (qint8(fer->TipImbColt()) == tip) NumeroteazaSertareFerUsa(*fer, contoare);
    }
}

// Opens the production rows of the orders' windows, one for each piece, in the order of their delivery racks. Orders
// that were made of one offer share its rows.
void DeschideRastele(TSqlQuery& bucati, const IDateNVTalvik& productie, const std::vector<TComandaCFU*>& comenzi) {
    QStringList selectii, oferte;
    QVariantList parametri;
    for (const TComandaCFU* comanda : comenzi) {
        VerificaIDUnicOferta(comanda->FIDUnicOferta);
        // A second SELECT for the same offer would return its rows twice under UNION ALL, and each
        // piece would use up numbers twice.
        if (oferte.contains(comanda->FIDUnicOferta)) continue;
        oferte << comanda->FIDUnicOferta;
        const QString parametru = u"Oferta"_s + QString::number(selectii.size());
        // A table name can't be a bound parameter, so it goes into the text, while the offer's
        // identifier is bound. The table depends on the year of the offer, hence one SELECT for
        // each offer.
        selectii += u"SELECT IDUnicOferta, NrFer, CodUnicElement, RastelLivrare FROM %1 WHERE IDUnicOferta = :%2"_s.arg(
            productie.NumeTabelFerestreAn(comanda->FDataTabelOferta.Year()), parametru);
        parametri << parametru << comanda->FIDUnicOferta;
    }
    bucati.Open(selectii.join(u"\nUNION ALL\n"_s), parametri);
    // The joined rows have no order of their own; this index sets the order in which the numbers
    // are given out.
    bucati.SetIndexFieldNames(u"RastelLivrare;IDUnicOferta;CodUnicElement"_s);
}

// The racks give each piece its numbers; a window lists them in the order of its pieces' element codes. Pieces that are
// not in production yet come after all others.
void NumeroteazaDupaRastelLivrare(TNVEngine& engine, const std::vector<TComandaCFU*>& comenzi,
                                  const std::vector<TFereastraUsa*>& ferestre) {
    // AtribuieSertare takes windows only from the given orders, so past this point there is at
    // least one order and the query has at least one SELECT.
    if (ferestre.empty()) return;
    NV_CHECK(engine.DateNVTalvik());
    TSqlQuery bucati(&engine.DateLoc()->ucDL);
    DeschideRastele(bucati, *engine.DateNVTalvik(), comenzi);
    const TField &oferta = bucati.FieldByName(u"IDUnicOferta"_s), &nrFer = bucati.FieldByName(u"NrFer"_s);
    const TField& codUnic = bucati.FieldByName(u"CodUnicElement"_s);

    std::map<std::pair<QString, int>, std::vector<TFereastraUsa*>> dupaPozitie; // an order of accessories has copies
    for (TFereastraUsa* fer : ferestre)
        dupaPozitie[{fer->ParinteComanda()->FIDUnicOferta, fer->Pozitie()}].push_back(fer);

    // Numbers are given in rack order but listed by element code. If code 12 comes first and takes
    // frame drawer 1, and code 7 takes 2, the window's list reads "2, 1". The multimap also keeps
    // pieces whose codes are equal.
    std::map<TFereastraUsa*, std::multimap<int, TPeFelDeSertar>> primeleNumere;
    TPeFelDeSertar contoare = PrimeleSertare;
    // Toc moves on in the loop header, so a row whose window is not being numbered still uses up a
    // frame drawer; the other counters then stand still.
    for (bucati.First(); !bucati.Eof(); bucati.Next(), ++contoare.Toc) {
        const auto gasita = dupaPozitie.find({oferta.AsString(), nrFer.AsInteger()});
        if (gasita == dupaPozitie.end()) continue;
        const TFereastraUsa* fer = gasita->second.front();
        // The counters are stored by value, as they stand before this piece, and copies of a
        // window share the same numbers.
        for (TFereastraUsa* copie : gasita->second) primeleNumere[copie].emplace(codUnic.AsInteger(), contoare);
        // These steps must match what NumeroteazaBucata takes for one piece: each ring but the
        // outer frame, each divided ring, each glass. If they differed, pieces would share drawers
        // or leave gaps.
        contoare.Ccv += fer->NrTotalRame() - 1;
        contoare.Bandou += int(std::ranges::count_if(fer->FRame, AreBandouri));
        contoare.Bagheta += int(fer->OchiuriCuGeamSort().size());
    }
    for (TFereastraUsa* fer : ferestre) {
        // A window without production rows gets an empty entry here, and all its pieces are
        // numbered by the last loop.
        auto& aleBucatilor = primeleNumere[fer];
        GolesteSertarele(*fer);
        for (auto& [cod, numere] : aleBucatilor) NumeroteazaBucata(*fer, numere);
        // The counters now stand past the last production row. A window of three pieces with one
        // in production takes two further sets here.
        for (int bucata = int(aleBucatilor.size()); bucata < fer->NrBucatiTotal(); ++bucata)
            NumeroteazaBucata(*fer, contoare);
    }
}

} // namespace

void AtribuieSertare(TNVEngine& NVEngine, const TDataSet* SetariMasini, const std::vector<TComandaCFU*>& Comenzi,
                     const std::vector<TFereastraUsa*>& FerUsi) {
    std::vector<TFereastraUsa*> ferestre;
    // Windows are regrouped to follow the sequence of Comenzi, keeping their own order within an
    // order; those of other orders drop out.
    for (const TComandaCFU* comanda : Comenzi)
        for (TFereastraUsa* fer : FerUsi)
            if (fer->ParinteComanda() == comanda) ferestre.push_back(fer);

    const TVariabile_NV& masina = *NVEngine.VarNV();
    // The switches exclude one another in this order: delivery rack, then fixed windows first,
    // then corner joint.
    if (masina.SertarTocSiCcv_DupaRastelLivrare) return NumeroteazaDupaRastelLivrare(NVEngine, Comenzi, ferestre);
    // Windows without sashes move to the front. The partition is stable, so each group keeps its
    // order, and plain numbering follows below.
    if (masina.SertarToc_PrimeleCeleFaraCcv)
        std::ranges::stable_partition(ferestre, std::not_fn(&TFereastraUsa::AreCercevea));
    else if (masina.SertarTocSiCcv_DupaTipImbColt)
        return NumeroteazaDupaTipImbColt(ferestre, DimensiuniRastel(SetariMasini));

    TPeFelDeSertar contoare = PrimeleSertare;
    for (TFereastraUsa* fer : ferestre) NumeroteazaSertareFerUsa(*fer, contoare);
}

QString ListaNumere(int Start, int Numar) {
    QString lista;
    for (int i = 0; i < Numar; ++i) AdaugaNumar(lista, Start + i);
    return lista;
}

int NumarDinListaSertare(const QString& Lista, int Index) {
    // An item that is not a whole number also gives 0.
    return TextInIntreg(ElementListaDelimitata(Lista, Index)).value_or(0);
}

int AliniazaLaRastel(int Contor, int MarimeRastel) {
    // The size is tested first, as it is a divisor. Counters start at 1, hence the subtraction:
    // with racks of 20, counters 1 and 21 stay.
    if (MarimeRastel <= 0 || (Contor - 1) % MarimeRastel == 0) return Contor;
    // With racks of 20, counter 8 gives 20 * (7 / 20 + 1) + 1 = 21, as the integer division drops
    // the fraction.
    return MarimeRastel * ((Contor - 1) / MarimeRastel + 1) + 1;
}
