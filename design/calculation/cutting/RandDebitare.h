// The row writer of the cutting calculation. It completes one piece from the catalogue, drops it when it is excluded,
// rounds it, and appends a row for each piece of its position and for each part of a piece longer than its bar.
//
// The decisions stand in RandDebitare.cpp, the columns in RandDebitareColoane.cpp.
#pragma once

#include "design/calculation/cutting/CalculareDimDebitare.h"

#include <array>

struct TColoaneArticolDebitat;
struct TColoaneRandDebitat;

// The user has taken that article of the piece out of the consumption, so it is not cut either.
bool EsteScosDinConsum(const TDateGenerale_DimDebGen& DG, const TPiesaDebitare& Piesa, const QString& Cod,
                       const QString& Denumire);

// Lives for one piece. What the catalogue lacks keeps its default, without a message.
class TRandDebitare {
public:
    TRandDebitare(TCalculareDimDebGen& Calcul, const TPiesaDebitare& Piesa, TDate_DimDebGen& Rand);
    bool Scrie(); // whether a row was appended

private:
    struct TArticol {                     // what the catalogue says of the piece
        std::array<double, 5> LungBara{}; // m
        bool IgnoraLungMaxBara = false;
        TTipAjustareConsum OptiPtConsum = tacNu;
        TTipImpartPrInDebLaBara Impartire = tipNu;
        int LungMinParte = 0;
        QString CodMasina, SufixCod, DbImage;
        std::optional<bool> LivrarePeFer;
        bool InProfile = false; // the profile table stands on its row
        bool Exclus = false;    // only its steels are cut
    };
    struct TCulori {
        QString CodAfisat, Afisata, Denumire, Interior, Exterior;
    };
    struct TLocRand { // of a row: the piece of the position, from 0; the part of the piece, from 1
        int Bucata = 0, Parte = 1, NrParti = 1;
    };
    struct TCapeteLaBara { // lengths of the first and the last part of a piece that is split bar by bar
        double Prima = 0, Ultima = 0;
        bool PrimaScurtata = false;
    };

    // The piece. What returns false drops it.
    bool CitesteArticolul();
    void CitesteBarele(TDataSet& tabel);
    bool CitesteProfilul();
    void AplicaDeviatiile(const TColoaneArticolDebitat& profil);
    void AplicaPasulArmaturii();
    void CitesteTija();
    void CitestePragul();
    void ActualizeazaCulorile();
    bool PregatesteOtelurile();
    int AlegeConducatorul(bool pastreazaExcluse);
    void Rotunjeste();
    void OrdoneazaCapetele();
    void RezolvaCulorile();
    void RezolvaCuloareaProfilului();
    void RezolvaCuloareaAccesoriului();
    bool CuloareAplicataSeOptimizeaza() const;

    // Its rows.
    bool ExistaOtelImpartitLaBara() const;
    int LungBaraMM() const;
    int NumarParti() const;
    TCapeteLaBara CapeteLaBara(int nrParti) const;
    void ScrieBucata(int bucata);
    TDimProfilLaAdaugare DimensiuniIntregi() const;
    TDimProfilLaAdaugare DimensiuniParte(const TLocRand& loc, double taiat) const;
    void MasoaraParteaLaBara(TDimProfilLaAdaugare& parte, const TLocRand& loc, double taiat) const;
    void ActualizeazaRestul(int nrParti, double ultimaParte) const;
    void ScrieRandul(const TLocRand& loc, const TDimProfilLaAdaugare& dim);
    void RuleazaScriptDebitare();
    void ImparteOteluriLaBare(int ordineGenerare);
    void AdaugaImaginile();
    void AdaugaImagine(int ordine, const QString& cod, const QString& culoare, const std::function<QString()>& fisier);
    QString ImagineAccesoriu() const;

    // Their columns.
    void ScrieComanda() const;
    void ScrieObiectul() const;
    void ScrieSertarele(int bucata) const;
    void ScrieListeleDeSertare(int bucata) const;
    void ScrieLocul() const;
    void ScrieArticolul() const;
    void ScrieCulorile() const;
    void ScrieOtelurile(const TLocRand& loc) const;
    void ScrieFeroneria() const;
    void ScrieUmpluturaSiAccesoriul() const;
    void ScrieLungimile(const TDimProfilLaAdaugare& dim) const;
    void ScrieCapetele(const TDimProfilLaAdaugare& dim) const;

    TCalculareDimDebGen& FCalcul;
    TDateGenerale_DimDebGen& DG;
    TBazaDateCDS& FTab;
    TFunctiiNV& FFunctiiNV;
    const TColoaneRandDebitat& FCol;
    TPiesaDebitare FPiesa; // a copy: deviations and rounding stay here
    TDimensiuni_DimDebGen& FDim = FPiesa.Dim;
    TDate_DimDebGen& FRand;
    TProfil FProfilVid;
    TProfil& FProfil; // the piece's, else the empty one
    const bool FEsteProfil;
    const double FLungPOrig;
    double FLungO_Nerotunjit;
    bool FAreAjustari = false;
    std::vector<TAjustareOtel> FAjustari;
    TArticol FArticol;
    TCulori FCulori;
    double FUnghi1 = 90, FUnghi2 = 90;
    bool FUnRandPeBucata = false;
};
