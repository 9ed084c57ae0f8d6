// Turns a row of the cutting dimensions into the pieces of one profile list, and tells which of them its machine cannot cut.
#pragma once

#include "design/definitions/orders/OptiProfileBaza.h"

class TField;
class TNVEngine;

// Why a piece is left out. The codes are stored with the results.
namespace MotivExOpti {
inline const QString ExNereg = u"ExNereg"_s, Doar45Grade = u"Doar45Grade"_s, ExInDomeniu = u"ExInDomeniu"_s,
                     ExDomeniu = u"ExDomeniu"_s, Unghi1 = u"Deb_ExcludeDomeniuUnghi1"_s,
                     Unghi2 = u"Deb_ExcludeDomeniuUnghi2"_s, LMT2 = u"Deb_LMT2_DouaDimDeTaiereDeodata"_s,
                     RestImpartitInDoua = u"ExDebInOpti_RestImpartitInDoua"_s,
                     OptiMultipla = u"ExDebInOpti_OptiMultipla"_s, FaraBaraInStoc = u"FaraBaraInStoc"_s,
                     MaiLungDecatBara = u"MaiLungDecatBara"_s, Necunoscut = u"Necunoscut"_s;
}

constexpr int NrSloturiOtel = 10;
inline QString CampOtel(const QString& nume, int slot) { return nume + QString::number(slot); } // "CodO3"

// Reads the current row. The table keeps its structure, and the list lives, as long as the object does.
class TPiesaDinRand {
public:
    TPiesaDinRand(TNVEngine& engine, TDataSet& rand, const TListaProfile& lista, bool AEsteOtel);

    // What the row sends to this list: its profile, or its steels of the list's code. None when the machine skips the row.
    std::vector<TGrupOtelDeOptimizat> GrupeDinRand() const;
    int CantitateGrupOtel(const TGrupOtelDeOptimizat& AGrup) const; // pieces

    TDeOptimizat Citeste(const TGrupOtelDeOptimizat& AGrup) const; // as the row has it, before any rule of the machine
    // Makes that piece ready for the saw. Returns why the machine leaves it out; nothing when it cuts it.
    QString CompleteazaDeOptimizat(TDeOptimizat& APiesa, const TGrupOtelDeOptimizat& AGrup) const;

private:
    using TCopiere = std::function<void(TDeOptimizat&)>;

    const TField& Camp(const QString& nume) const;
    bool RandSeOptimizeaza() const;
    void CitesteProfilul(TDeOptimizat& piesa) const;
    void CitesteOtelul(TDeOptimizat& piesa, const TGrupOtelDeOptimizat& grup) const;
    double CotaManerOtel(const TGrupOtelDeOptimizat& grup) const;
    double CotaManerPeBucataOtel(const TGrupOtelDeOptimizat& grup, double cota) const;
    void InverseazaLaturaTocului(TDeOptimizat& piesa) const;
    bool LaturaSeInverseaza(const TDeOptimizat& piesa) const;
    void PuneSertarele(TDeOptimizat& piesa) const;
    QString MotivDupaUnghiuri(const TDeOptimizat& piesa) const;
    QString MotivDupaDomenii(const TDeOptimizat& piesa) const;
    void AdausNeregLa90(TDeOptimizat& piesa) const;
    void AdausNeregInAfaraDomeniului(TDeOptimizat& piesa) const;

    TNVEngine& FNVEng;
    TDataSet& FRand;
    const TListaProfile& FLista;
    const TSetariCNC& FMasina;
    const bool FEsteOtel;
    std::vector<TCopiere> FCopieri; // the columns that go into a piece as they are
};
