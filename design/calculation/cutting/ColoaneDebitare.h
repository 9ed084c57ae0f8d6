// The columns that the cutting calculation reads in the catalogue and writes in its tables, looked up once for a run.
#pragma once

#include "design/bom/ColoaneConsum.h"

#include <array>

// Binds the columns to members once, so that the code that fills a row reaches a field without
// searching by name. Macros make the column's name from the member's, plain or with the suffix or
// prefix of its struct, and the default initialisers do the lookups when a struct is built from a
// table. The structs nest: a row holds those of its order, steels, hinges and bars, and hands them
// its own table pointer. Members that are references stay bound to the fields found then, so the
// table and its fields must outlive them. Renaming a member changes the column that is looked up.
#define NV_CITIT(Nume)                                                                                                 \
    TCampCatalog Nume { Tabel, u"" #Nume ""_s }
// The u"" in front and the ""_s behind join with the stringified name into one UTF-16 literal, so
// NV_SCRIS(CodP) declares TField& CodP, bound to the column "CodP". Because of these references a
// struct can be copied but not assigned.
#define NV_SCRIS(Nume) TField& Nume = Tabel->FieldByName(u"" #Nume ""_s)
// The suffix is added at run time, so Sufix must be declared before the first column that uses it.
#define NV_CU_SUFIX(Nume) TField& Nume = Tabel->FieldByName(u"" #Nume ""_s + Sufix)
// The underscore is part of the literal, so a prefix is passed without one: "BndVert1" and Cod
// give "BndVert1_Cod".
#define NV_CU_PREFIX(Nume) TField& Nume = Tabel->FieldByName(Prefix + u"_" #Nume ""_s)

// Of a catalogue table whose articles are cut from bars.
struct TColoaneArticolDebitat {
    // Must stay the first member: initialisers run in the order of declaration, and the columns
    // below read this pointer. They are TCampCatalog objects, not references to fields.
    const TDataSet* Tabel;
    // clang-format off
    NV_CITIT(LungBara); NV_CITIT(LungBara2); NV_CITIT(LungBara3); NV_CITIT(LungBara4); NV_CITIT(LungBara5);
    NV_CITIT(Lungime); NV_CITIT(IgnoraLungMaxBara); NV_CITIT(OptiPtConsum); NV_CITIT(ImpartPrInDebLaBara);
    NV_CITIT(ImpartPrInDebLaBara_LungMin); NV_CITIT(DeviatieDebitare); NV_CITIT(DeviatieDebitareMMperM);
    NV_CITIT(DeviatieDebitareSiLaSudura); NV_CITIT(ExDebitare); NV_CITIT(ExOfertare); NV_CITIT(ExFisaMontaj);
    NV_CITIT(CodMasina); NV_CITIT(SufixCod); NV_CITIT(DbImage); NV_CITIT(LivrarePeFer);
    // clang-format on
};

// Of a table of colours.
struct TColoaneCuloareDebitata {
    // Has no default, so it must be given when the struct is built; left out, it would be null
    // when the columns are made.
    const TDataSet* Tabel;
    // clang-format off
    NV_CITIT(Culoare); NV_CITIT(Denumire); NV_CITIT(CategorieCuloare); NV_CITIT(CuloareInt); NV_CITIT(CuloareExt);
    NV_CITIT(CuloareBaza); NV_CITIT(OptiPtConsum);
    // clang-format on
};

// Of one steel slot of a cutting row.
struct TColoaneOtelDebitat {
    const TDataSet* Tabel;
    // It ends the column's name, even behind a digit that the name has itself: slot 3 has
    // LungBara2O3. DenOScurta has the digit in the middle, as in DenO3Scurta, and is therefore
    // looked up without the macro.
    QString Sufix; // the slot's digit
    // clang-format off
    NV_CU_SUFIX(CodO); NV_CU_SUFIX(FunctiiDXFO); NV_CU_SUFIX(SufixCodO); NV_CU_SUFIX(DenO); NV_CU_SUFIX(LungBaraO);
    NV_CU_SUFIX(LungBara2O); NV_CU_SUFIX(LungBara3O); NV_CU_SUFIX(OptiPtConsumO); NV_CU_SUFIX(AjustareOA);
    NV_CU_SUFIX(AjustareOB); NV_CU_SUFIX(ImpartPrInDebLaBaraO); NV_CU_SUFIX(BucatiDebO);
    // clang-format on
    TField& DenOScurta = Tabel->FieldByName(u"DenO"_s + Sufix + u"Scurta"_s);
};

// Those that name the order, in the cutting table and in the weld list.
struct TColoaneComandaDebitata {
    // The struct is built once for each of the two tables, so a column added here is looked up in
    // both.
    const TDataSet* Tabel;
    // clang-format off
    NV_SCRIS(FisierComanda); NV_SCRIS(NumeClient); NV_SCRIS(CodDocument); NV_SCRIS(IDUnicOferta); NV_SCRIS(IDUnicClient);
    NV_SCRIS(NrOferta); NV_SCRIS(DataLivrare); NV_SCRIS(DataMontaj); NV_SCRIS(CodUnicOferta); NV_SCRIS(CodUnicComanda);
    NV_SCRIS(CodCicluProd); NV_SCRIS(CodInternComanda);
    // clang-format on

    void Scrie(const class TComandaCFU& comanda, const QString& fisier) const;
};

// Of the cutting table.
struct TColoaneRandDebitat {
    const TDataSet* Tabel;
    // Uses the same table as the columns below. The order's columns are reached through this
    // member, as Comanda.CodDocument, and so are not repeated in the list.
    TColoaneComandaDebitata Comanda{Tabel};
    // clang-format off
    NV_SCRIS(OrdineGenerare); NV_SCRIS(OrdineVizualizareCom); NV_SCRIS(OrdineCampSup); NV_SCRIS(Ordine); NV_SCRIS(TipObj);
    NV_SCRIS(TipObjRO); NV_SCRIS(PozFerUsa); NV_SCRIS(PozObiect); NV_SCRIS(NrBucataFereastra); NV_SCRIS(Obiect);
    NV_SCRIS(ObjNrBuc); NV_SCRIS(ObjSerie); NV_SCRIS(ObjSubSerie); NV_SCRIS(ObjCuloare); NV_SCRIS(ObjCuloareBaza);
    NV_SCRIS(ObjCuloareAplInt); NV_SCRIS(ObjCuloareAplExt); NV_SCRIS(ObjCuloareAplFlt); NV_SCRIS(ObjCuloarePlcExt);
    NV_SCRIS(ObjCuloarePlcExtObs); NV_SCRIS(ObjObs); NV_SCRIS(ObjObs2); NV_SCRIS(ObjObs3); NV_SCRIS(ObjObs4);
    NV_SCRIS(ObjObs5); NV_SCRIS(OptiuniSelFerUsa); NV_SCRIS(OptiuniSelComplet); NV_SCRIS(OptionaleFeronerie);
    NV_SCRIS(ObjObsOferta); NV_SCRIS(ObjOrasLivrare); NV_SCRIS(ObjJudetLivrare); NV_SCRIS(ObjTaraLivrare);
    NV_SCRIS(ObjJudetClient); NV_SCRIS(ObjDealer); NV_SCRIS(ObjTipMontaj); NV_SCRIS(ObjGarnituriBataieFer);
    NV_SCRIS(ObjGarnituriBataieUsa); NV_SCRIS(ObjGarnituriTermopanToc); NV_SCRIS(ObjGarnituriTermopanCcv);
    NV_SCRIS(ObjFeroMarcaCuloare); NV_SCRIS(CodObiect); NV_SCRIS(Amplasare); NV_SCRIS(Suprafata); NV_SCRIS(SuprafataBrut);
    NV_SCRIS(TipImbColt); NV_SCRIS(Produs); NV_SCRIS(ProdusFisaMontaj); NV_SCRIS(Imagine); NV_SCRIS(DeschidereExt);

    NV_SCRIS(DataTabelOferta); NV_SCRIS(DataComandaFerma); NV_SCRIS(CodIntern2Comanda); NV_SCRIS(CodIntern3Comanda);
    NV_SCRIS(CodClient); NV_SCRIS(CodPunctOfertare); NV_SCRIS(DZ_Cod); NV_SCRIS(DZ_Denumire); NV_SCRIS(Div1_Cod);
    NV_SCRIS(Label_Cod); NV_SCRIS(CampSupXML);

    // Drawer lists are texts: three pieces of a position may have "4, 5, 6". The ring number in
    // the piece's record is a single int instead, the first ring, with 0 for none.
    NV_SCRIS(ID_Sertar); NV_SCRIS(MaxID_Sertar); NV_SCRIS(ID_Rama); NV_SCRIS(ID_RamaDeLaToc); NV_SCRIS(ID_FerUsa);
    NV_SCRIS(SertarBnd); NV_SCRIS(ID_Sertare_Cercevele); NV_SCRIS(ID_Sertare_Bagheta); NV_SCRIS(ID_Sertare_Bagheta_Ochi);
    // GrupaInSertar takes the values of TGrupaInSertar. Sorted by it, a drawer has the other
    // pieces first (0), then left and right (10, 11), then top and bottom (20, 21).
    NV_SCRIS(ID_SertarBagheta); NV_SCRIS(ID_SertarPrSup); NV_SCRIS(ToateSertareleFer); NV_SCRIS(GrupaInSertar);
    NV_SCRIS(PrimulCodUnicElement); NV_SCRIS(CodUnicElement); NV_SCRIS(CodUnicElementFereastra); NV_SCRIS(NrBucati);

    NV_SCRIS(NrRama); NV_SCRIS(IndexRama); NV_SCRIS(PozProfil); NV_SCRIS(PozProfilSimplu); NV_SCRIS(PozProfilSimpluRO);
    NV_SCRIS(NrProfilInCadru); NV_SCRIS(PozObligProfilOV); NV_SCRIS(IDUnicProfil); NV_SCRIS(IDUnicProfilBaza);
    NV_SCRIS(LungSiUnghiIdenticeCuProfilBaza); NV_SCRIS(EsteInCCV); NV_SCRIS(ObsOchiuri); NV_SCRIS(EsteDreptunghi);
    NV_SCRIS(ToateLaturileAuAcelasiPr); NV_SCRIS(AreAccSauPrCuLivrarePeFer); NV_SCRIS(InvSensLaDescExt);
    NV_SCRIS(CodPrag); NV_SCRIS(DenPrag); NV_SCRIS(DenPragScurta); NV_SCRIS(Lung_Alaturi); NV_SCRIS(SwLegaturaT1);
    NV_SCRIS(SwLegaturaT2); NV_SCRIS(LegT1); NV_SCRIS(LegT2);

    NV_SCRIS(UM); NV_SCRIS(Marca); NV_SCRIS(SerieProfile); NV_SCRIS(CodP); NV_SCRIS(VariantaP); NV_SCRIS(CodMasina);
    // The bar lengths share their names with columns of TColoaneArticolDebitat, but those belong
    // to the catalogue table and these to the cutting table.
    NV_SCRIS(SufixCodP); NV_SCRIS(DenP); NV_SCRIS(LungBara); NV_SCRIS(LungBara2); NV_SCRIS(LungBara3); NV_SCRIS(LungBara4);
    NV_SCRIS(LungBara5); NV_SCRIS(IgnoraLungMaxBara); NV_SCRIS(FunctiiDXF); NV_SCRIS(RO_TipProfil); NV_SCRIS(TipProfil);
    NV_SCRIS(TipProfilSimplu); NV_SCRIS(TipProfilSimpluDupaUtilizare); NV_SCRIS(OptiPtConsum);
    NV_SCRIS(ImpartPrInDebLaBara); NV_SCRIS(LivrarePeFer); NV_SCRIS(ObsProfil); NV_SCRIS(C_LatimeP); NV_SCRIS(C_BuzaP);
    NV_SCRIS(C_BuzaPFinal); NV_SCRIS(IDUnicProfilOtel); NV_SCRIS(Unghi1Otel); NV_SCRIS(Unghi2Otel);

    NV_SCRIS(CodCuloareAfisata); NV_SCRIS(CuloareAfisata); NV_SCRIS(CatCuloareP); NV_SCRIS(CodCuloareP);
    NV_SCRIS(SeparatorCodCul); NV_SCRIS(CuloareP); NV_SCRIS(CodCulBaza); NV_SCRIS(CulBaza); NV_SCRIS(DenCuloareP);
    NV_SCRIS(CodCulAplInt); NV_SCRIS(CulAplInt); NV_SCRIS(CodCulAplExt); NV_SCRIS(CulAplExt); NV_SCRIS(CodCulAplFlt);
    NV_SCRIS(CulAplFlt); NV_SCRIS(CulPlcExt); NV_SCRIS(CulPlcExtObs); NV_SCRIS(CuloareIntP); NV_SCRIS(CuloareExtP);

    NV_SCRIS(AreManer); NV_SCRIS(CotaManerP); NV_SCRIS(CotaManerO); NV_SCRIS(CotaManerODinCapatB); NV_SCRIS(DenManer);
    NV_SCRIS(Feronerie); NV_SCRIS(FeronerieModif); NV_SCRIS(Fero_Marca); NV_SCRIS(Fero_Desc); NV_SCRIS(Fero_Set);
    NV_SCRIS(FeroCuBroasca); NV_SCRIS(FeroCuArticol1); NV_SCRIS(DornmassBroasca); NV_SCRIS(CotePeProfil);
    NV_SCRIS(PiesePeProfil);

    NV_SCRIS(NrTermopanBagheta); NV_SCRIS(BaghetaDirectInCadru); NV_SCRIS(NrTermopanSpros); NV_SCRIS(DimBaghete);
    NV_SCRIS(GrosimeTermopanDinConsum); NV_SCRIS(CodBaghetaDinConsum); NV_SCRIS(CodGarnituraGeamDinConsum);
    NV_SCRIS(IndexAccesoriu); NV_SCRIS(DenAccesoriu); NV_SCRIS(GrupaAcc); NV_SCRIS(ObsAccesoriu); NV_SCRIS(NrOchi);
    NV_SCRIS(ListaAccScriptIndex);

    // SetLungimi makes LungP, LungPTotal, LungPInterior, LungP_UnCap and LungPInitial equal;
    // slanted ends and weld allowances set them apart. A trapezium 80 wide, 1000 along its longest
    // edge and cut at 45 at both ends, has 1000 - 80 - 80 = 840 along its shortest.
    NV_SCRIS(tipBara_ScurtareProfilStart); NV_SCRIS(NrBucImpInDeb); NV_SCRIS(LungPOrig); NV_SCRIS(LungP);
    NV_SCRIS(LungPTotal); NV_SCRIS(LungPInterior); NV_SCRIS(LungP_UnCap); NV_SCRIS(LungPInitial);
    NV_SCRIS(LungBandouFrezat); NV_SCRIS(LungProfilBaza); NV_SCRIS(LungO); NV_SCRIS(LungO_Nerotunjit); NV_SCRIS(C_OtelA);
    NV_SCRIS(C_OtelB); NV_SCRIS(C_DifA); NV_SCRIS(C_DifB); NV_SCRIS(C_DifA_Buza); NV_SCRIS(C_DifB_Buza);
    NV_SCRIS(C_SuduraA); NV_SCRIS(C_SuduraB); NV_SCRIS(CodPrindereA); NV_SCRIS(CodPrindereB); NV_SCRIS(DenImbinareA);
    // UnghiA and UnghiB belong to the start and the end of the piece, whereas Unghi1 and Unghi2
    // follow the order in which the saw meets the ends, so the pairs can be the other way round.
    // An angle column can also hold UnghiDublu45, 4545, which must not be used as degrees.
    NV_SCRIS(DenImbinareB); NV_SCRIS(UnghiA); NV_SCRIS(UnghiB); NV_SCRIS(Unghi1); NV_SCRIS(Unghi2); NV_SCRIS(UnghiBeta1);
    NV_SCRIS(UnghiBeta2); NV_SCRIS(Unghi1Afisat); NV_SCRIS(Unghi2Afisat); NV_SCRIS(Unghi1Bold); NV_SCRIS(Unghi2Bold);
    NV_SCRIS(CodPtPrelucrari); NV_SCRIS(C_TotalP); NV_SCRIS(HBoltaCerc); NV_SCRIS(RazaCerc); NV_SCRIS(CoardaCerc);

    // The index equals the digit: Oteluri[3] has CodO3 to DenO3Scurta. All ten slots are looked
    // up, 13 columns each, whether or not a piece has that many steels.
    std::array<TColoaneOtelDebitat, 10> Oteluri{{
        {Tabel, u"0"_s}, {Tabel, u"1"_s}, {Tabel, u"2"_s}, {Tabel, u"3"_s}, {Tabel, u"4"_s},
        {Tabel, u"5"_s}, {Tabel, u"6"_s}, {Tabel, u"7"_s}, {Tabel, u"8"_s}, {Tabel, u"9"_s}}};
    // clang-format on
};

// Of the weld list: the lists of hinges on the outer frame or on bars.
struct TColoaneBalamale {
    const TDataSet* Tabel;
    // May itself be composed by an outer struct: "BndVert1" becomes "BndVert1_ToateBalamaleBnd",
    // which leads to the column "BndVert1_ToateBalamaleBnd_Cota".
    QString Prefix;
    // clang-format off
    NV_CU_PREFIX(PozLat); NV_CU_PREFIX(PozRef); NV_CU_PREFIX(Cod); NV_CU_PREFIX(Cota); NV_CU_PREFIX(IDUnicProfil);
    // clang-format on
};

// Of the weld list: one welded bar, or the list of those that are not welded.
struct TColoaneBandouSudura {
    const TDataSet* Tabel;
    QString Prefix;
    // clang-format off
    NV_CU_PREFIX(Cod); NV_CU_PREFIX(Cota); NV_CU_PREFIX(Lung); NV_CU_PREFIX(IDUnicProfil);
    // clang-format on
    TField* Balamale = Tabel->FindField(Prefix + u"_Balamale"_s); // these two only of a welded bar
    // FindField gives a pointer, which can be null where the table lacks the column, so test this
    // one and Balamale before use.
    TField* CoduriBalamale = Tabel->FindField(Prefix + u"_CoduriBalamale"_s);
    // Looked up by reference for the bars that are not welded too, so
    // BndVertNeSud_ToateBalamaleBnd_Cod is needed as well.
    TColoaneBalamale ToateBalamale{Tabel, Prefix + u"_ToateBalamaleBnd"_s};
};

// Of the weld list: the bars of one direction.
struct TColoaneBandouriSudura {
    const TDataSet* Tabel;
    QString Prefix;
    // Index 0 goes with digit 1: Sudate[0] of "BndOriz" has BndOriz1_Cod, Sudate[1] has
    // BndOriz2_Cod. The steel slots count from 0 instead.
    std::array<TColoaneBandouSudura, 2> Sudate{{{Tabel, Prefix + u'1'}, {Tabel, Prefix + u'2'}}};
    TColoaneBandouSudura Nesudate{Tabel, Prefix + u"NeSud"_s};
};

// Of the weld list: one side of the ring.
struct TColoaneLaturaSudura {
    const TDataSet* Tabel;
    QString Sufix;
    // clang-format off
    NV_CU_SUFIX(CodP); NV_CU_SUFIX(CodPSupSudat);
    // clang-format on
    TField& CodPrParinte = Tabel->FieldByName(u"CodPr"_s + Sufix + u"Parinte"_s);
    // The side stands in the middle of the name, as in TipPrStParinte, which the suffix macro
    // cannot build.
    TField& TipPrParinte = Tabel->FieldByName(u"TipPr"_s + Sufix + u"Parinte"_s);
};

// Of the weld list.
struct TColoaneSudura {
    const TDataSet* Tabel;
    TColoaneComandaDebitata Comanda{Tabel};
    // Sus.CodP is the column CodPSus; the CodP in the list below is a column of its own.
    TColoaneLaturaSudura St{Tabel, u"St"_s}, Dr{Tabel, u"Dr"_s}, Sus{Tabel, u"Sus"_s}, Jos{Tabel, u"Jos"_s};
    // Here the name is a prefix, for ToateBalamaleToc_Cod and its like, whereas BalamaleToc below
    // is a single field.
    TColoaneBalamale ToateBalamaleToc{Tabel, u"ToateBalamaleToc"_s};
    TColoaneBandouriSudura BndVert{Tabel, u"BndVert"_s}, BndOriz{Tabel, u"BndOriz"_s};
    // clang-format off
    NV_SCRIS(TipObj); NV_SCRIS(PozFerUsa); NV_SCRIS(CodObiect); NV_SCRIS(Amplasare); NV_SCRIS(Obiect);
    NV_SCRIS(ObiectNrBuc); NV_SCRIS(ObiectSerie); NV_SCRIS(ObiectCul); NV_SCRIS(Imagine); NV_SCRIS(PrimulCodUnicElement);
    NV_SCRIS(IndexRama); NV_SCRIS(Ordine); NV_SCRIS(Marca); NV_SCRIS(SerieProfile); NV_SCRIS(SufixCod);
    NV_SCRIS(TipProfil); NV_SCRIS(CodP); NV_SCRIS(PrJosUnghiIntreg); NV_SCRIS(CodRealPJos); NV_SCRIS(CodMasina);
    NV_SCRIS(CuloareP); NV_SCRIS(CuloareAfisata); NV_SCRIS(CodCuloare); NV_SCRIS(CodCuloareAfisata);
    NV_SCRIS(CatCuloareP); NV_SCRIS(CatPretCuloareAplInt); NV_SCRIS(CatPretCuloareAplExt); NV_SCRIS(DenP);
    NV_SCRIS(DimX); NV_SCRIS(DimY); NV_SCRIS(NrBucati); NV_SCRIS(Sertar); NV_SCRIS(ID_FerUsa); NV_SCRIS(ID_Rama);
    NV_SCRIS(ID_RamaDeLaToc); NV_SCRIS(NrCercevea); NV_SCRIS(NrLaturi); NV_SCRIS(NrBucataFereastra); NV_SCRIS(Termopane);
    NV_SCRIS(TermopaneFereastra); NV_SCRIS(HOLLINGER_MSE); NV_SCRIS(HOLLINGER_MSE_Balama); NV_SCRIS(BalamaleToc);
    NV_SCRIS(CoduriBalamaleToc); NV_SCRIS(BalamaJosCcv); NV_SCRIS(CodBalamaJosCcv); NV_SCRIS(SW_TOC);
    NV_SCRIS(UsaDupaDen); NV_SCRIS(UsaDupaFero); NV_SCRIS(UsaDupaFeroBroasca); NV_SCRIS(UsaBalcon); NV_SCRIS(TipImbColt);
    NV_SCRIS(CuloarePlc); NV_SCRIS(ExclusDejaDinDebitare); NV_SCRIS(EmptyLabel);
    // clang-format on
};

#undef NV_CITIT
#undef NV_SCRIS
#undef NV_CU_SUFIX
#undef NV_CU_PREFIX

// All that one run uses.
struct TColoaneDebitare {
    // Rand and Sudura need their tables when this is built. Both take the same pointer type, so
    // the compiler does not notice swapped tables. Their fields can be written in spite of const,
    // which does not reach through a reference.
    const TColoaneRandDebitat Rand;
    const TColoaneSudura Sudura;
    // Not const, unlike the two above, so this member and Culoare can still change during the run.
    TColoanePeTabel<TColoaneArticolDebitat> Articol{};
    TColoanePeTabel<TColoaneCuloareDebitata> Culoare{};
};
