// The bytes in which an order keeps the result of one glass type: written as "Optimizare 09", read from version 1 on.
// Numbers are little-endian, texts have their length and the process's 8-bit code page.
//
// Each block is described once, for a writer and a reader alike. The reader trusts no count, length or node number.
#include "design/optimisation/glass/OptiGeamBaza.h"
#include "platform/base/Check.h"
#include "platform/base/Formate.h"

#include <QtEndian>
#include <cmath>

namespace Geamuri {

namespace {

// Raise it together with a DeLa test around the new fields, or older results would be read out of
// step. The label puts a 0 before the number, so a version 10 would be called "Optimizare 010".
constexpr int UltimaVersiune = 9;
constexpr int DimensiuneMaxima = 1000000; // mm; keeps sums of sizes far from overflow
constexpr int AdancimeMaxima = 2000;      // of a cutting tree, which is walked by recursion
// The writer puts this number for a missing child. The reader takes a negative number as no child,
// and accepts it just for nodes without a piece.
constexpr int FaraNod = -1;

QString Eticheta(int versiune) { return u"Optimizare 0"_s + QString::number(versiune); }

// Offers the calls of TCititor under the same names, so that one description of a block serves
// both directions.
class TScriitor {
public:
    QByteArray FOcteti;

    // Writing is done in the latest version, so no field is left out.
    bool DeLa(int) const { return true; }
    // The type of a field chooses the overload and with it the number of bytes: 4 for int, 8 for
    // double, 1 for bool. Changing the type of a field therefore changes the format.
    void operator()(int valoare) { Numar<qint32>(valoare); }
    void operator()(double valoare) { Numar(valoare); }
    void operator()(bool valoare) { Numar<quint8>(valoare); }
    void operator()(QChar litera) { Numar<quint8>(litera.cell()); }
    void operator()(TDateTime data) { Numar(data.ToDouble()); }
    void operator()(TDirTaiere directie) { Numar<quint8>(directie); }
    void operator()(TDirPrimaTaietura directie) { Numar<qint32>(directie); }
    void operator()(TSursaGeam sursa) { Numar<qint32>(sursa); }
    void operator()(const QString& text) {
        const QByteArray octeti = TextInANSI(text);
        // The length counts bytes after the conversion, not characters of the QString.
        Numar(qint32(octeti.size()));
        FOcteti += octeti;
    }
    void Dimensiuni(int x, int y) { Numar<qint32>(x), Numar<qint32>(y); }

private:
    template <class T>
    void Numar(T valoare) {
        char octeti[sizeof(T)];
        qToLittleEndian(valoare, octeti);
        FOcteti.append(octeti, sizeof(T));
    }
};

class TCititor {
public:
    // Keeps a view of the bytes without copying them, so octeti must live as long as the reader.
    explicit TCititor(const QByteArray& octeti) : FRamasi(octeti) {
        // The label is read as an ordinary text and compared from the latest version downwards:
        // "Optimizare 07" fails at 9 and 8 and stops at 7. Reaching 0 means that no version
        // matches.
        QString eticheta;
        (*this)(eticheta);
        while (FVersiune > 0 && eticheta != Eticheta(FVersiune)) --FVersiune;
        if (FVersiune == 0) throw EOptimizareDeteriorata(MesajeOptiGeam::VersiuneNecunoscuta);
    }

    // Reports damage by an exception, which leaves the reading at once; no caller here goes on
    // with a half-read value.
    static void Cere(bool conditie) {
        if (!conditie) throw EOptimizareDeteriorata(u"Optimizarea geamului salvată este deteriorată!"_s);
    }

    bool DeLa(int versiune) const { return FVersiune >= versiune; }
    void operator()(int& valoare) { valoare = Numar<qint32>(); }
    void operator()(double& valoare) { valoare = Real(); }
    void operator()(bool& valoare) { valoare = Numar<quint8>() != 0; }
    void operator()(QChar& litera) { litera = QChar(char16_t(Numar<quint8>())); }
    void operator()(TDateTime& data) {
        data = TDateTime::FromDouble(Real());
        // Values less than a day from 0 pass without the test, since their day may rightly be
        // zero.
        Cere(std::abs(data.ToDouble()) < 1 || !data.Date().IsZero()); // a value outside the calendar has no day
    }
    // The last member of the enumeration is the upper limit here and below. A member added after
    // it needs a new limit, or its value would be refused as damage.
    void operator()(TDirTaiere& directie) { directie = Membru(Numar<quint8>(), dtVERT); }
    void operator()(TDirPrimaTaietura& directie) { directie = Membru(Numar<qint32>(), ptVertical); }
    void operator()(TSursaGeam& sursa) {
        // Since version 9 the source has 4 bytes. Versions 7 and 8 have one byte for yes or no,
        // and older ones nothing, so the value set by ReadOptimizare before stays.
        if (DeLa(9))
            sursa = Membru(Numar<qint32>(), sgCompAcc);
        else if (DeLa(7))
            sursa = Numar<quint8>() != 0 ? sgTermopan : sgStraturi;
    }
    void operator()(QString& text) { text = ANSIInText(Ia(Numar<qint32>()).toByteArray()); }
    void Dimensiuni(int& x, int& y) {
        for (int* latura : {&x, &y}) {
            *latura = Numar<qint32>();
            // Negative sizes are let through; the drawing leaves them out by its own tests for
            // more than 0.
            Cere(*latura >= -DimensiuneMaxima && *latura <= DimensiuneMaxima);
        }
    }

    // The number of the blocks that follow, each of at least that many bytes.
    int NumarDeBlocuri(int octetiPeBloc) {
        const int numar = Numar<qint32>();
        // Ties the count to the bytes left before memory is taken for it: with 270 bytes and
        // blocks of 27 at most 10 are accepted.
        Cere(numar >= 0 && numar <= FRamasi.size() / octetiPeBloc);
        return numar;
    }

private:
    QByteArrayView Ia(qsizetype octeti) {
        // Reads of numbers and texts pass through here, so this test also stops a negative text
        // length and a value cut off at the end.
        Cere(octeti >= 0 && octeti <= FRamasi.size());
        const QByteArrayView luati = FRamasi.first(octeti);
        FRamasi = FRamasi.sliced(octeti);
        return luati;
    }
    template <class T>
    T Numar() {
        return qFromLittleEndian<T>(Ia(sizeof(T)).data());
    }
    double Real() {
        const double valoare = Numar<double>();
        // Infinity and NaN are refused here, before a date or a statistic is made of them.
        Cere(std::isfinite(valoare));
        return valoare;
    }
    template <class E>
    static E Membru(int ordinal, E ultimul) {
        Cere(ordinal >= 0 && ordinal <= ultimul);
        return E(ordinal);
    }

    // What is still unread; it shrinks from the front and so marks the place in the bytes as well.
    QByteArrayView FRamasi;
    int FVersiune = UltimaVersiune;
};

// ---- The blocks ----

void Valori(auto& flux, auto&... valori) { (flux(valori), ...); }

// The order of the calls is the order of the bytes. A new field goes behind a test of its version;
// for older bytes it keeps the value that it had before.
void BlocAntet(auto& flux, TGeamOpti& geam) {
    TSetariProfile& setari = geam.Setari;
    Valori(flux, geam.SursaGeam, geam.Cod, geam.Denumire, geam.StocColi, geam.StocCapeti, geam.ColiRamase,
           setari.AruncaXsauY, setari.AruncaXsiY, setari.LatMinTaiere);
    // Where these two fields are missing, the values that ReadOptimizare sets beforehand apply.
    if (flux.DeLa(2)) flux(setari.GrosimeDisc);
    flux(setari.Rotire);
    if (flux.DeLa(3)) flux(setari.DirPrimaTaietura);
}

void BlocStatistici(auto& flux, TGeamOpti& geam) {
    Valori(flux, geam.vPierdere, geam.vCapeti, geam.vNrCapetiIn, geam.vNrCapetiOut, geam.vNrColiIn, geam.vMetoda);
    if (flux.DeLa(4)) flux(geam.vNrTai);
    Valori(flux, geam.vLungTai, geam.NrOpti, geam.DataOpti);
}

void BlocCoala(auto& flux, TOptimizat& coala) {
    flux.Dimensiuni(coala.X, coala.Y);
    Valori(flux, coala.CodRest, coala.Coala);
    if (flux.DeLa(8)) flux(coala.CodCoala);
}

void BlocPiesa(auto& flux, TDeOptimizat& piesa) {
    flux.Dimensiuni(piesa.X, piesa.Y);
    Valori(flux, piesa.NumeCom, piesa.Descriere, piesa.Descriere2, piesa.NrCrt);
    // A piece from an older version keeps the values of a newly made TDeOptimizat in the fields
    // that are missing.
    if (flux.DeLa(4)) Valori(flux, piesa.Fata, piesa.DenTermopan, piesa.FormaNereg, piesa.NrComanda);
    if (flux.DeLa(5)) flux(piesa.CodCicluProd);
    if (flux.DeLa(6))
        Valori(flux, piesa.CodBare, piesa.CodDist1, piesa.CodDist2, piesa.CodGeam1, piesa.CodGeam2, piesa.CodGeam3,
               piesa.ObsOchi);
}

// Two sizes 8, CodRest 4, the piece mark, Rotit and PrimaTaiere 1 each, two child numbers 8 and
// NrPas 4 make 27. A sheet holds at least one node, so the number also limits the count of sheets.
constexpr int OctetiNodGol = 27;
struct TCopii { // by their numbers
    int Rest1 = FaraNod, Rest2 = FaraNod;
};

void BlocNod(auto& flux, TPasTaiere& pas, TCopii& copii) {
    // When writing, this tells whether a piece follows. When reading, it is replaced by the stored
    // mark, and the piece is then made before its block is read.
    bool areGeam = bool(pas.Geam);
    flux.Dimensiuni(pas.X, pas.Y);
    Valori(flux, pas.CodRest, areGeam);
    if (areGeam && !pas.Geam) pas.Geam = std::make_unique<TDeOptimizat>();
    if (areGeam) BlocPiesa(flux, *pas.Geam);
    Valori(flux, pas.Rotit, pas.PrimaTaiere, copii.Rest1, copii.Rest2, pas.NrPas);
}

// ---- Trees ----

void ScrieArborele(TScriitor& flux, TPasTaiere* radacina) {
    NV_CHECK(radacina);
    int noduri = 0;
    // Numbers are given in a walk of their own, because a node is written with the numbers of its
    // children. The second walk must keep the same order, and the root must come first, since the
    // reader starts from node 0.
    PentruFiecarePas(radacina, [&](TPasTaiere& pas) { pas.NrPas = noduri++; });
    flux(noduri);
    PentruFiecarePas(radacina, [&](TPasTaiere& pas) {
        TCopii copii{pas.Rest1 ? pas.Rest1->NrPas : FaraNod, pas.Rest2 ? pas.Rest2->NrPas : FaraNod};
        BlocNod(flux, pas, copii);
    });
}

std::unique_ptr<TPasTaiere> CitesteArborele(TCititor& flux) {
    const int numar = flux.NumarDeBlocuri(OctetiNodGol);
    std::vector<std::unique_ptr<TPasTaiere>> noduri(numar);
    std::vector<TCopii> copii(numar);
    // Nodes are read in full before they are linked, as a child may stand further on in the list
    // than its parent.
    for (int i = 0; i < numar; ++i) BlocNod(flux, *(noduri[i] = std::make_unique<TPasTaiere>()), copii[i]);

    // A node leaves the list when it gets its parent, so a second parent or a circle finds it gone.
    const auto leaga = [&](const auto& leagaCopilul, int nr, int adancime) -> std::unique_ptr<TPasTaiere> {
        // Also demands both children of a piece, since a negative number fails here. An empty tree
        // fails at node 0.
        TCititor::Cere(nr >= 0 && nr < numar && noduri[nr] && adancime <= AdancimeMaxima);
        std::unique_ptr<TPasTaiere> pas = std::move(noduri[nr]);
        if (pas->Geam) {
            pas->Rest1 = leagaCopilul(leagaCopilul, copii[nr].Rest1, adancime + 1);
            pas->Rest2 = leagaCopilul(leagaCopilul, copii[nr].Rest2, adancime + 1);
        } else {
            // A node without a piece is not cut, so it may not name children.
            TCititor::Cere(copii[nr].Rest1 < 0 && copii[nr].Rest2 < 0);
        }
        return pas;
    };
    std::unique_ptr<TPasTaiere> radacina = leaga(leaga, 0, 1);
    // A node still in the list hangs on no parent, so the tree is not whole.
    TCititor::Cere(std::ranges::none_of(noduri, [](const auto& nod) { return bool(nod); }));
    return radacina;
}

} // namespace

// Takes the glass type as changeable because the shared blocks do, and because the nodes get new
// numbers in NrPas.
QByteArray TOptiGeamBaza::WriteOptimizare(TGeamOpti& Geam) {
    TScriitor flux;
    flux(Eticheta(UltimaVersiune));
    BlocAntet(flux, Geam);
    flux(int(Geam.Opti.size()));
    for (TOptimizat& coala : Geam.Opti) {
        BlocCoala(flux, coala);
        ScrieArborele(flux, coala.PasTaiere.get());
    }
    BlocStatistici(flux, Geam);
    return flux.FOcteti;
}

bool TOptiGeamBaza::ReadOptimizare(const QByteArray& S, TGeamOpti& Geam) {
    // No bytes means no result and gives false, while damaged bytes throw. After an exception Geam
    // may be partly filled.
    if (S.isEmpty()) return false;
    TCititor flux(S);
    // What older versions lack.
    Geam.SursaGeam = sgStraturi;
    // Set before BlocAntet, which replaces them if the version has them.
    Geam.Setari.GrosimeDisc = 0;
    Geam.Setari.DirPrimaTaietura = ptIndiferent;
    BlocAntet(flux, Geam);

    // These lists are not in the bytes. ListaInit is gathered again below from the pieces in the
    // trees, so a piece that was on no sheet does not come back.
    Geam.ListaInit.clear();
    Geam.DeOptiInit.clear();
    Geam.vListaSupCapeti.clear();
    Geam.Opti = TListaOptimizata(flux.NumarDeBlocuri(OctetiNodGol));
    for (TOptimizat& coala : Geam.Opti) {
        BlocCoala(flux, coala);
        coala.PasTaiere = CitesteArborele(flux);
        PentruFiecarePas(coala.PasTaiere.get(), [&](const TPasTaiere& pas) {
            if (pas.Geam) Geam.ListaInit.push_back(*pas.Geam);
        });
    }
    BlocStatistici(flux, Geam);
    return true;
}

bool TOptiGeamBaza::IncarcaListaOptimizari(const std::vector<QByteArray>& ALista) {
    FreeListaGeamuri();
    // Results gather here first, so an exception from a damaged one leaves before ListaGeamuri
    // gets a partial list.
    ArrayOfTListaGeamuri citite;
    for (const QByteArray& continut : ALista)
        if (TGeamOpti geam; ReadOptimizare(continut, geam)) citite.push_back(std::move(geam));
    ListaGeamuri = std::move(citite);
    // False when some content was empty: of three with one empty, two are loaded and the answer is
    // still false. An empty ALista gives true.
    return ListaGeamuri.size() == ALista.size();
}

bool TOptiGeamBaza::IncarcaOptimizareaDinTabel(const TDataSet& DataSet) {
    // Replaces the whole list by the one result of the current record; an empty field gives false.
    return IncarcaListaOptimizari({DataSet.FieldByName(u"Opti"_s).AsBytes()});
}

} // namespace Geamuri
