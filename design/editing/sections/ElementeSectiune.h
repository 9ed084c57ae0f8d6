// The drawings that belong to one cut profile: its own, its glazing beads, and what the order's cutting table attaches to it.
// They are gathered around the profile as the catalogue draws it; the section then moves the whole group into place.
#pragma once

#include "KSComponents/drawing/NVDXF.h"

#include <QStringList>
#include <optional>

class TBazaDateCDS;
class TComandaCFU;
class TDataSet;
class TLatura;
class TNVEngine;
class TOchi;
class TProfilLegatura;
struct TProfil;

// How a section crosses a side: by the direction in which the side runs there. An arch runs up before its top and down
// after it.
enum TDirectieInSectiune { dsSpreDreapta = 1, dsSpreStanga, dsInSus, dsInJos };
TDirectieInSectiune PozitieLaturaInSectiune(const TLatura& latura, TKSPointD punct, bool sectiuneVerticala);

QString Translatie(double dx, double dy); // the command that moves a drawing

// Lives for one section of one order. It moves the engine's catalogue and filters the order's cutting table.
class TElementeSectiune {
public:
    TElementeSectiune(TNVEngine& engine, TComandaCFU* comanda, bool sectiuneVerticala);

    void SeteazaSeria(const QString& serie); // whose drawings are meant
    void FiltreazaPozitia(int pozitie);      // the window whose sides are loaded next

    // Each adds a group to the target with those transforms, also the part of it that was loaded before an error.
    void AdaugaLatura(const TLatura& latura, TKSPointD punct, TNVDXF& tinta, const QStringList& transformari);
    void AdaugaProfilLegatura(const TProfilLegatura& legatura, TNVDXF& tinta, const QStringList& transformari);
    void AdaugaProfileSupPanou(const TLatura& latura, TNVDXF& tinta, const QStringList& transformari);

private:
    template <class TIncarca>
    void AdaugaGrupul(TNVDXF& tinta, const QStringList& transformari, TIncarca incarca);
    void IncarcaDXFProfil(const QString& cod, const QString& varianta, const QStringList& transformari);
    void IncarcaLatura(const TLatura& latura, TKSPointD punct);
    void AdaugaBaghete(const TLatura& latura, TKSPointD punct, TOchi& ochi);
    void AdaugaBagheta(const TLatura& latura, TOchi& ochi, TDirectieInSectiune directie);
    void AdaugaElementeLatura(const TLatura& latura);
    void AdaugaElementeProfilLegatura(const TProfil& profil);
    void AdaugaElementul(const QStringList& transformari);
    void AdaugaElementeSecundare(const QStringList& transformari);
    QStringList TransformariElement(const TLatura& latura, bool peProfilSup);
    QStringList TransformariProfilSup(const TLatura& latura, int idProfilSup);

    QString FunctieDXFDinCatalog(const QString& codBaza, const QString& cod);
    std::optional<QStringList> TransformariDinCatalog(const QString& codBaza, const QString& cod);
    QStringList TransformariDinFunctii(const QString& referinte, const QString& codBaza, const QString& cod);
    QStringList TransformariDinRand(const QString& codBaza);

    TNVEngine& FNVEng;
    TBazaDateCDS* const FTab; // null without a catalogue
    TDataSet* const FCds;     // the cutting table; null without an order
    const bool FSectiuneVert;
    QString FSerie;
    TNVDXF FDXFTemp;
};
