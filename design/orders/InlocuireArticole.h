// Finds in the present catalogue the profiles, steels, glass units, colours and hardware sets of an order that was drawn
// with an older one, and puts their new codes and names in. One object serves one verification and remembers its
// replacements, so that nothing is searched, or asked of the user, twice.
#pragma once

#include "design/definitions/parts/Profil.h"
#include "design/definitions/parts/Termopan.h"

#include <QHash>
#include <optional>

class TAccesorii;
class TBazaDateCDS;
class TComandaCFU;
class TDataSet;
class TObjComanda;
class TOchi;
class TStringTreeNode;

// "nod" takes the warnings about hidden articles. "pozitie" is the window or panel whose consumption a change makes due;
// null: the order's. REQUIRES an engine with a catalogue.
class TInlocuireArticole {
public:
    TInlocuireArticole(TComandaCFU& comanda, TTipVerificareComanda tip);

    bool FProbleme = false; // something was missing

    // Selects the series for what follows. Returns false when the catalogue lacks it.
    bool VerificaSerie(const QString& serie);

    struct TRezultatProfil {
        bool Bun = true;
        bool Schimbat = false; // its code or its steel
    };
    TRezultatProfil VerificaProfil(TProfil& profil, TObjComanda* pozitie, TStringTreeNode& nod);

    struct TRezultatTermopan {
        bool Bun = true;
        std::optional<TTermopan> Nou{};
    };
    TRezultatTermopan VerificaTermopan(const TTermopan& termopan, TStringTreeNode& nod);

    void VerificaAccesorii(TAccesorii& lista, TStringTreeNode& nod); // missing ones stay as they are
    void VerificaSetFeronerie(TOchi& ochi);
    void InlocuiesteCuloriVechi(TCuloareSimplu& culoare, QString& culoarePlc, TObjComanda* pozitie);

private:
    struct TOtel {
        QString Serie, Cod;                    // the old steel
        QString CodN{}, DenN{}, FunctiiDXFN{}; // the new one
    };
    struct TProf {
        QString Serie, Cod, Varianta, CodO; // the old profile with its steel
        QString CodN, VariantaN, DenN;      // the new one
        QString CodOtelN{}, DenOtelN{}, FunctieDXF{};
    };

    bool AplicaInlocuireOtel(TProfil& profil);
    bool AplicaInlocuireProfil(TProfil& profil);
    void AdaugaInlocuireProfil(const TProfil& profil);
    void CalculeazaOtelProfil(const TProfil& profil, const TObjComanda* pozitie);
    bool VerificaOtel(TProfil& profil, const TObjComanda* pozitie, TStringTreeNode& nod);
    bool CautaProfilul(const TProfil& profil, const TObjComanda* pozitie, TStringTreeNode& nod);
    bool AlegeProfilul(const TProfil& profil, const TObjComanda* pozitie);
    void VerificaCulorile(TProfil& profil, TObjComanda* pozitie);
    bool AlegeTermopanul(const TTermopan& termopan);
    void MarcheazaReConsum(TObjComanda* pozitie);
    void AvertizeazaArticolAscuns(TStringTreeNode& nod, const TDataSet& articol) const;

    TComandaCFU& FComanda;
    const TTipVerificareComanda FTip;
    TBazaDateCDS& FTab;        // the model's catalogue: profiles and colours
    TBazaDateCDS& FTabConsDeb; // the consumption's: accessories, glass, hardware sets
    QString FUltimaSerie;
    std::vector<TProf> FProfile;
    std::vector<TOtel> FOteluri;
    QHash<QString, TTermopan> FTermopane; // by their old names
};
