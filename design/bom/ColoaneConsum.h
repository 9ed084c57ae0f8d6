// The columns that the article adder reads in the catalogue and writes in the consumption, looked up once per table.
#pragma once

#include "platform/data/DataSet.h"

#include <QHash>

#include <memory>

// A catalogue column that a table may lack; then it reads as Null.
class TCampCatalog {
public:
    TCampCatalog(const TDataSet* tabel, const QString& nume)
        : FCamp(tabel && tabel->Active() ? tabel->FindField(nume) : nullptr) {}

    bool Exista() const { return FCamp; }
    bool EsteDeTip(TFieldType tip) const { return FCamp && FCamp->DataType() == tip; }
    QVariant Valoare() const { return FCamp ? FCamp->Value() : QVariant(); }
    QString Text() const { return FCamp ? FCamp->AsString() : QString(); }
    int Intreg() const { return FCamp ? FCamp->AsInteger() : 0; }
    double Real() const { return FCamp ? FCamp->AsFloat() : 0; }
    bool Bifat() const { return EsteDeTip(ftBoolean) ? FCamp->AsBoolean() : !Text().isEmpty(); }

private:
    const TField* FCamp;
};

#define NV_CITIT(Nume)                                                                                                 \
    TCampCatalog Nume { Tabel, u"" #Nume ""_s }
#define NV_SCRIS(Nume) TField& Nume = Tabel->FieldByName(u"" #Nume ""_s)

// Of an article's table and of its price table.
struct TColoaneCatalog {
    const TDataSet* Tabel; // may be null
    // clang-format off
    NV_CITIT(ExConsum); NV_CITIT(Tip_Profil); NV_CITIT(Denumire); NV_CITIT(Cod_MagVechi); NV_CITIT(SufixCod);
    NV_CITIT(CatConsumCaAcc); NV_CITIT(CategorieConsum); NV_CITIT(CatCentralizMontaj);
    NV_CITIT(Gramaj); NV_CITIT(MinuteNormare); NV_CITIT(PerimetruVopsire); NV_CITIT(FisaMontaj); NV_CITIT(LivrarePeFer);
    NV_CITIT(TermenAprovizionare); NV_CITIT(TermenAprvzCulAplDiferite); NV_CITIT(FunctieTermenAprovizionare);
    NV_CITIT(MinOrderQty); NV_CITIT(Pret); NV_CITIT(ProcentPierdInCatSeparat);
    NV_CITIT(ExportPomex); NV_CITIT(ExportNVTalvik);
    NV_CITIT(CostOraMunca); NV_CITIT(InaltimeManer); // their presence marks labour, hardware
    NV_CITIT(Impachetare); NV_CITIT(RotunjesteLaImpachetare); NV_CITIT(LungBara); NV_CITIT(Lungime);
    NV_CITIT(Marca); NV_CITIT(TipArticol); NV_CITIT(MaterialeMontaj); NV_CITIT(Furnizor); NV_CITIT(DenumireFurnizor);
    NV_CITIT(Cat1Centralizator); NV_CITIT(Cat2Centralizator); NV_CITIT(Cat3Centralizator);
    NV_CITIT(GrupaCentraliz0); NV_CITIT(GrupaCentraliz1); NV_CITIT(GrupaCentraliz2); NV_CITIT(GrupaCentraliz3);
    NV_CITIT(Ordine); NV_CITIT(Valoare); // of markup categories, of currencies
    // clang-format on
};

// Of the consumption table; the element table begins with the same.
struct TColoaneConsum {
    const TDataSet* Tabel;
    // clang-format off
    NV_SCRIS(Pozitie); NV_SCRIS(Produs); NV_SCRIS(OrdineCat); NV_SCRIS(Categorie); NV_SCRIS(DenCategorie);
    NV_SCRIS(CatCentralizMontaj); NV_SCRIS(Cat1Centralizator); NV_SCRIS(Cat2Centralizator); NV_SCRIS(Cat3Centralizator);
    NV_SCRIS(GrupaCentraliz0); NV_SCRIS(GrupaCentraliz1); NV_SCRIS(GrupaCentraliz2); NV_SCRIS(GrupaCentraliz3);
    NV_SCRIS(CodSimplu); NV_SCRIS(SufixCod); NV_SCRIS(Cod_Mag); NV_SCRIS(Cod_Mag_Initial); NV_SCRIS(Cod_Mag_Initial2);
    NV_SCRIS(Cod_MagVechi); NV_SCRIS(Culoare); NV_SCRIS(CodCuloare); NV_SCRIS(CodCuloareSeparator);
    NV_SCRIS(SeparatorCodCul); NV_SCRIS(Denumire); NV_SCRIS(DenumireSimpla); NV_SCRIS(UM); NV_SCRIS(Marca);
    NV_SCRIS(TipArticol); NV_SCRIS(Cantitate); NV_SCRIS(CantitateInit); NV_SCRIS(NrBuc); NV_SCRIS(NrBucInit);
    NV_SCRIS(SuprafataVopsire); NV_SCRIS(PerimetruVopsire); NV_SCRIS(CantitateStr); NV_SCRIS(CantitateStrEngleza);
    NV_SCRIS(ProcentPierdere); NV_SCRIS(Pret); NV_SCRIS(PretCuTaxe); NV_SCRIS(PretCuTaxeInitial); NV_SCRIS(Valuta);
    NV_SCRIS(ValutaInitial); NV_SCRIS(Impachetare); NV_SCRIS(RotunjesteLaImpachetare); NV_SCRIS(LungBara);
    NV_SCRIS(FisaMontaj); NV_SCRIS(MaterialeMontaj); NV_SCRIS(Gramaj); NV_SCRIS(LivrarePeFer);
    NV_SCRIS(ArticolFeronerie); NV_SCRIS(Origine_cdsArticoleMontaj); NV_SCRIS(TermenAprovizionare);
    NV_SCRIS(MinOrderQty); NV_SCRIS(Furnizor); NV_SCRIS(EsteAccesoriu); NV_SCRIS(PretFaraFormarePret);
    NV_SCRIS(GrupaAccesoriu); NV_SCRIS(IndexAccesoriu);
    // clang-format on
};

// What the element table has beyond them.
struct TColoaneElement {
    const TDataSet* Tabel;
    // clang-format off
    NV_SCRIS(PozitieFerUsa); NV_SCRIS(ID); NV_SCRIS(SubPozitie); NV_SCRIS(SubPozitie2); NV_SCRIS(PrimulCodUnicElement);
    NV_SCRIS(NrBucTotalElement); NV_SCRIS(MinuteNormare); NV_SCRIS(MinuteNormareTotal); NV_SCRIS(IDUnicProfil);
    NV_SCRIS(NrRama); NV_SCRIS(NrTermopan); NV_SCRIS(X); NV_SCRIS(Y); NV_SCRIS(ExportPomex); NV_SCRIS(ExportNVTalvik);
    // clang-format on
};

#undef NV_CITIT
#undef NV_SCRIS

// Keeps one set of columns for each table that it is asked about, until that table gets another structure.
template <class TColoane>
class TColoanePeTabel {
public:
    std::shared_ptr<const TColoane> operator()(const TDataSet* tabel) {
        const quint64 stampila = tabel && tabel->Active() ? tabel->StructureStamp() : 0;
        if (FCunoscute.size() > 256) FCunoscute.clear(); // most of them belong to tables that are gone
        std::shared_ptr<const TColoane>& coloane = FCunoscute[stampila];
        if (!coloane || stampila == 0) coloane.reset(new TColoane{tabel});
        return coloane;
    }

private:
    QHash<quint64, std::shared_ptr<const TColoane>> FCunoscute;
};

struct TColoaneCunoscute {
    TColoanePeTabel<TColoaneCatalog> Catalog;
    TColoanePeTabel<TColoaneConsum> Consum;
    TColoanePeTabel<TColoaneElement> Element;
};
