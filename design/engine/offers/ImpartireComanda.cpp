// Splits a production order in two by its element list (GrupeElemente.h).
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/ListeTexte.h"
#include "KSComponents/text/Mesaje.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/engine/offers/GrupeElemente.h"
#include "design/engine/offers/Salvare.h"
#include "design/localdb/DateLoc.h"
#include "design/model/panel/Panou.h"
#include "design/orders/ComandaCFU.h"
#include "platform/base/Formate.h"
#include "platform/base/NVLog.h"

#include <QScopeGuard>

namespace {

// Moves chosen elements of a production order into a new order and leaves the rest in the old one.
// ImparteComanda takes the open mark, loads the order file twice, lets the caller choose, and has
// one of two helpers work out both lists: ElmV for the old order, ElmN for the new. CodUnic of the
// result carries a refusal code until the lists are accepted, then the code of the new order. The
// SQL for both orders is prepared before anything is written, and one transaction then stores it
// all.
constexpr int ListeBune = 0; // in place of a refusal, until the new order has its code

QStringList Elemente(const QString& lista, QChar separator = u',') {
    return ImparteTextInLista(lista, separator, true).ToQStringList();
}

// Removes each occurrence of the given texts, comparing them exactly, and keeps the order of the
// others.
QStringList Fara(QStringList toate, const QStringList& scoase) {
    toate.removeIf([&](const QString& element) { return scoase.contains(element); });
    return toate;
}

// For an order of one accessory group, whose list is that group and the numbers of its accessories.
TImpartireComanda ImparteAccesoriile(const TComandaCFU& comanda, const QString& lista, const QString& alese) {
    QStringList vechi = Elemente(lista);
    // A list that names only the group means all its accessories. Their numbers are then taken
    // from the order, since the split needs them one by one.
    if (vechi.size() == 1 && vechi.first().startsWith(PrefixGrupaAcc))
        vechi = Elemente(comanda.ListaElementeComanda(true));
    const QStringList noi = Elemente(alese);
    // Both lists must now be exactly the group followed by its numbers.
    if (vechi.size() != 2 || noi.size() != 2) return {riListaAccGresita, {}, alese};

    const auto numere = [](const QString& element) { return Elemente(element.mid(PrefixNumereAcc.size()), u';'); };
    // With "AccNo=1;2;3" in the order and "AccNo=2" chosen, 1 and 3 remain and the old order gets
    // "AccNo=1;3".
    const QStringList ramase = Fara(numere(vechi[1]), numere(noi[1]));
    // There is nothing to split when all the numbers were chosen, or when none of the chosen ones
    // belongs to the order.
    const bool seImparte = !ramase.isEmpty() && ramase != numere(vechi[1]);
    return {seImparte ? ListeBune : riAccesoriiNeschimbate, noi[0] + u","_s + PrefixNumereAcc + ramase.join(u';'),
            alese};
}

TImpartireComanda ImpartePozitiile(const TComandaCFU& comanda, const QString& lista, const QString& alese) {
    const QStringList vechi = Elemente(lista);
    // The inner call finds the chosen elements that the order lacks, the outer one drops them. For
    // an order of 1,2,3 and a choice of 2,9 the inner result is 9 and the outer one is 2.
    const QStringList gasite = Fara(Elemente(alese), Fara(Elemente(alese), vechi)); // those that the order has
    if (gasite.isEmpty()) return {riNimicAles, {}, {}};

    // The marker about accessories is no element to be made, so it must not count as content of
    // either half. In an order "1,AccGr=---" with 1 chosen nothing remains, and the split is
    // refused.
    const QStringList mutate = Fara(gasite, {FaraGrupeAcc}), ramase = Fara(vechi, gasite + QStringList{FaraGrupeAcc});
    if (ramase.isEmpty() || mutate.isEmpty()) return {riNimicRamas, {}, gasite.join(u',')};
    // The accessories that have orders of their own belong to neither half.
    const QString faraGrupe = comanda.SuntExcluseToateAccesoriile() ? u", "_s + FaraGrupeAcc : QString();
    return {ListeBune, ramase.join(u',') + faraGrupe, mutate.join(u',') + faraGrupe};
}

// Returns the row of the new order: a copy of the old one, without its open mark.
TInstructiuneSQL RandulComenziiNoi(const TDateLoc& dateLoc, const TDataSet& vechi, const TImpartireComanda& impartire) {
    // The first two columns are set separately. The other two are left out so that the new order
    // starts unmarked, although the old row is marked at this moment. Names are compared without
    // regard to case, since servers may return them in another one.
    const QStringList proprii{u"CodUnic"_s, u"Elemente"_s, u"DeschisDe"_s, u"DataDeschisDe"_s};
    TRandSQL rand(dateLoc);
    rand.Int(u"CodUnic"_s, impartire.CodUnic).Text(u"Elemente"_s, impartire.ElmN);
    for (int i = 0; i < vechi.FieldCount(); i++)
        if (const TField& camp = vechi.Fields(i);
            !camp.IsNull() && !proprii.contains(camp.FieldName(), Qt::CaseInsensitive))
            rand.Copie(camp.FieldName(), camp);
    return rand.Insert(u"Comenzi"_s);
}

} // namespace

QString TFunctiiNV::AjusteazaElementeLaV12(TComandaCFU& cfu, const QString& elemente) const {
    QStringList lista;
    for (const QString& element : ImparteTextInLista(elemente, u',')) {
        // An item that is no number becomes 0, fails the range test and is copied unchanged, as
        // are positions without a panel.
        const int pozitie = TextInIntreg(element).value_or(0);
        const TPanou* panou = pozitie >= 1 && pozitie <= PozitieMaxima ? cfu.PanouDupaPozitie(pozitie) : nullptr;
        if (!panou) {
            lista << element;
            continue;
        }
        // For panel 3 with its own profiles, members at 3001 and 3002 and a factor of 1000, item 3
        // becomes "3000,3001,3002". Without such profiles or accessories 3000 is left out.
        if (panou->ArePrLegAdausTocAcc()) lista << QString::number(pozitie * FactorMembruPanou);
        for (const TFereastraUsa* membru : panou->ListaFerUsi()) lista << QString::number(membru->Pozitie());
    }
    return lista.join(u',');
}

TImpartireComanda TFunctiiNV::ImparteComanda(int codUnic, const TProcImpartireElementeComanda& alege,
                                             bool renuntaDacaEsteDeschisa, IGenericProgressBar* prog) {
    // With false the mark is neither taken here nor released at the end, so a caller that already
    // holds the order keeps it.
    if (renuntaDacaEsteDeschisa && !MarcheazaDeschisInComenzi(codUnic, true)) return {riDeschisa, {}, {}};
    // Releases the mark on each way out, refusals and exceptions included. The error is caught
    // inside because an exception that leaves the destructor of the guard would end the program.
    const auto inchide = qScopeGuard([&] {
        try {
            if (renuntaDacaEsteDeschisa) MarcheazaInchisInComenzi(codUnic);
        } catch (const std::exception& e) { // the mark runs out by itself
            TNVLog::ScrieInLog(u"MarcheazaInchisInComenzi: "_s + TextExceptie(&e));
        }
    });

    TSqlConnection& con = DateLoc().ucDL;
    TSqlQuery rand(&con);
    rand.Open(u"SELECT * FROM Comenzi WHERE CodUnic=:CodUnic"_s, {u"CodUnic"_s, codUnic});
    if (rand.IsEmpty()) return {riFaraRand, {}, {}};
    // Two separate objects of the same file are needed, because each half gets its own element
    // list and both are saved.
    const auto veche = DeschideFisierComanda(codUnic), noua = DeschideFisierComanda(codUnic);
    if (!veche || !noua) return {riFisierNedeschis, {}, {}};

    // The list is brought to the form with panel members before the choice, so that the chosen
    // texts can be compared with it exactly. The order must have it before alege and the test for
    // a single accessory group look at it.
    const QString lista = AjusteazaElementeLaV12(*veche, ValoareCampText(rand, u"Elemente"_s));
    veche->SeteazaElementeleComenzii(lista);
    const QString alese = alege(*veche, lista);
    TImpartireComanda impartire = veche->EsteInclusDoarOGrupaDeAcc() ? ImparteAccesoriile(*veche, lista, alese)
                                                                     : ImpartePozitiile(*veche, lista, alese);
    if (impartire.CodUnic != ListeBune) return impartire;

    veche->SeteazaElementeleComenzii(impartire.ElmV);
    // Drawn only after the refusals, so that a refused choice uses up no code. From here on
    // CodUnic is a real code and no longer a reason.
    noua->FCodUnic = impartire.CodUnic = GenereazaCodUnicComanda();
    noua->SeteazaElementeleComenzii(impartire.ElmN);
    // What was edited is the consumption of the whole: after a message, both orders get the calculated one.
    veche->FswOptiAModificatPierdereaInConsum = true;

    TOptiuniSalvareComanda optiuni;
    optiuni.swOptiPtNecesarObligatoriuConsum = optiuni.swAfiseazaMesajeConsum = true;
    const auto salvareNoua = GenereazaSQLPentruSalvareComanda(*noua, true, optiuni, prog);
    // The old order is prepared only if the new one succeeded. If either gives nothing, the
    // function leaves before the first write to the two orders.
    const auto salvareVeche =
        salvareNoua ? GenereazaSQLPentruSalvareComanda(*veche, true, optiuni, prog) : std::nullopt;
    if (!salvareVeche) return {riSalvareRefuzata, impartire.ElmV, impartire.ElmN};

    // Both orders change together or not at all. Otherwise an element could end up in both of them
    // or in neither.
    con.AllOrNothing([&] {
        RandulComenziiNoi(DateLoc(), rand, impartire).Executa(con);
        salvareNoua->Executa(con);
        con.Execute(u"UPDATE Comenzi SET Elemente=:Elemente WHERE CodUnic=:CodUnic"_s,
                    {u"Elemente"_s, impartire.ElmV, u"CodUnic"_s, codUnic});
        salvareVeche->Executa(con);
    });
    return impartire;
}
