// The values of the engine's settings, by the store that they come from. A field is named after its section and key, with
// a few exceptions; CheiSetari.cpp has the keys and defaults.
#pragma once

#include "design/definitions/Enumerari.h"
#include "design/definitions/engine/FunctiiSimple.h"
#include "design/definitions/engine/SelectiiBaza.h"
#include "platform/base/StringList.h"

// Cod comes first and so has the value 0, which is what a field written with {} starts from. An
// enumerator put before it would change that start value and the numbers of both existing ones.
enum class TTipSortareProfileLaCreare { Cod, Denumire };           // how profiles are listed when a window is created
// ComenziFerme is 0 and is therefore the start value of MediuDeLucru_TipInsumFerPtDataLiv. Add new
// ways of counting at the end, so that the existing numbers stay as they are.
enum class TTipInsumFerPtDataLiv { ComenziFerme, AprobateTehnic }; // whose windows count towards a delivery date

// The data that TSetariNV reads and saves.
struct TValoriSetari {
    // ---- The catalogue's settings, shared by all who use the data container ----

    // "Administrator"
    QString Administrator_edtVerMinNV;
    // "AI"
    QString AI_InstructiuniContainer;
    // "SetariDiverse"
    bool SetariDiverse_cbxFortareDomeniuFeronerie = false;
    // The initialisers here and below only give a fresh object definite contents; without them a
    // bool or number would be indeterminate until it is read in. They are not the defaults of the
    // keys, so changing a default here has no effect on a setting that is loaded.
    bool SetariDiverse_cbxFortareDiagramaGreutate = false;
    bool SetariDiverse_cbxForteazaCcvSauTocAcceptat = false;
    bool SetariDiverse_cbxPermiteCcvFaraFero = false;
    bool SetariDiverse_cbxDezactiveazaOptionaleFeronerie = false;
    bool SetariDiverse_cbxPermiteFerMultipleInPanou = false;
    bool SetariDiverse_cbxPermiteSchimbCcvIntExt = false;
    bool SetariDiverse_cbxPermiteSchimbTocPrag = false;
    bool SetariDiverse_cbxPermiteSchimbTocCcv_C_TotalDiferita = false;
    bool SetariDiverse_cbxPermiteSchimbProfile = false;
    bool SetariDiverse_cbxPermiteAdaugareaDeProfileSupLaPanou = false;
    bool SetariDiverse_cbxPermiteSchimbValute = false;
    bool SetariDiverse_cbxPermiteSchimbPretPoz = false;
    bool SetariDiverse_cbxPermiteSchimbRabat2 = false;
    bool SetariDiverse_cbxPermiteSchimbValTotalOf = false;
    bool SetariDiverse_cbxPermiteSchimbareSerieDupaModel = false;
    bool SetariDiverse_cbxPermiteOricuiSchimbareaSetarilorImpliciteLaCreare = false;
    bool SetariDiverse_cbxDeseneazaFeroPeEcran = false;
    bool SetariDiverse_cbxDeseneazaFeroDinSetPeEcran = false;
    bool SetariDiverse_cbxAfiseazaToateGeamurile = false;
    bool SetariDiverse_cbxAceasiCulFerPeToataComanda = false;
    bool SetariDiverse_cbxSchimbCulFeroLaSchimbCulFerUsaPermanent = false;
    bool SetariDiverse_cbxPastreazaObsFormePredef = false;
    bool SetariDiverse_cbxPermiteAddFormePredefDirectCuSerieAscunsa = false;
    bool SetariDiverse_cbxPermiteSchimbareaBroastelor = false;
    // From here on some names have no cbx after the section. As fields follow their keys, keep
    // that difference when adding or searching for one. This flag and the next two are
    // independent, so code that reads them must cope with all eight combinations.
    bool SetariDiverse_DimExacteDebitare = false;
    bool SetariDiverse_RotunjireDimDebitare = false;
    bool SetariDiverse_ExcludeBolteleLaDimDebitare = false;
    bool SetariDiverse_cbxCotaManerDeLaFaltCcv = false;
    bool SetariDiverse_cbxMarcajManerSiPeToc = false;
    bool SetariDiverse_cbxAdausTocSeTaieLa90 = false;
    bool SetariDiverse_AdaugaXmmLaBandouriLaUnghi = false;
    // The amount has its own field beside the switch SetariDiverse_AdaugaXmmLaBandouriLaUnghi, so
    // a number can stay here while the switch is off; test the switch first. It is a whole number:
    // assigning 2.5 would leave 2.
    int SetariDiverse_XmmLaBandouriLaUnghi = 0;
    bool SetariDiverse_cbxUnghiu90este0 = false;
    bool SetariDiverse_cbxIncludeBagheteNereg = false;
    bool SetariDiverse_cbxDebitareUnghiLaUnCap = false;
    bool SetariDiverse_cbxImbColtHFLFaraCotaSuduraLa90 = false;
    // A double, unlike the integer amounts around it, so a limit such as 7.5 is kept exactly;
    // passing it through an int would make it 7.
    double SetariDiverse_UnghiMaxCuplareBoltaCuLaterale = 0;
    bool SetariDiverse_CotaSuduraSiLaPrindereBndPeCcv = false;
    bool SetariDiverse_cbxUnghiLaBolte = false;
    int SetariDiverse_edtAdausLaBolte = 0;
    int SetariDiverse_edtAdausLaBandouPeBolta = 0;
    bool SetariDiverse_AfisareColor = false;
    bool SetariDiverse_UseGdiPlus = false;
    // This and SetariDiverse_UseGdiPlus are two flags and not one choice: the struct can hold
    // neither or both, and the order in which the drawing code tests them decides which one wins.
    bool SetariDiverse_UseImage32 = false;
    bool SetariDiverse_cbxDeseneazaCuloareTermopan = false;
    // "Setari"
    bool AdausSuplimentarSiLaAcc_Implicit = false;
    // The fields of this section leave out its name, so only the heading tells where they belong.
    // Since all the groups share one struct, a short name like these must not occur in any other
    // group.
    bool PermiteAdausNegativ = false;
    bool AdausulNuSeAplica = false;
    bool PreiaAutoDenAdaosNevizibilDacaExistaInAceeasiGrupa = false;
    bool Rabat2InCascadaDupaRabat = false;
    bool AdaugaBGChiarDacaSuntNecorespunzatoare = false;
    // "MediuDeLucru"
    int MediuDeLucru_CoeficientCurbura = 0;
    // A bare int, so nothing here limits it to the formats that exist. Code that picks a format by
    // this number needs an answer for values outside its cases.
    int MediuDeLucru_FormatNumeSalvare = 0;
    // Text fields need no initialiser: QString constructs itself as null, for which isEmpty() is
    // true. Test with isEmpty() and not isNull(), because a text read as "" is empty but not null.
    QString MediuDeLucru_FormatNumeFisPersonalizat;
    bool MediuDeLucru_cbxSchimbaAutomatNumeFis = false;
    bool MediuDeLucru_cbxGenereazaAutoCodIntern = false;
    bool MediuDeLucru_cbxAfiseazaPretLaEditareAcc = false;
    bool MediuDeLucru_cbxAvertizareArtAscunseLaViz = false;
    bool MediuDeLucru_cbxDataLivrareObligatorie = false;
    // The similarly named MediuDeLucru_cbxCodInten2Oblig is in the workstation's group. This one
    // therefore holds for all users of the container, while the other can differ from one
    // workstation to the next.
    bool MediuDeLucru_cbxCodIntenOblig = false;
    bool MediuDeLucru_cbxDepozitZonalOblig = false;
    bool MediuDeLucru_cbxCodClientOblig = false;
    bool MediuDeLucru_cbxCIFClientOblig = false;
    bool MediuDeLucru_cbxNrRegClientOblig = false;
    bool MediuDeLucru_cbxNumeClientOblig = false;
    bool MediuDeLucru_cbxTelClientOblig = false;
    bool MediuDeLucru_cbxAdresaClientOblig = false;
    bool MediuDeLucru_cbxOrasClientOblig = false;
    bool MediuDeLucru_cbxTaraClientOblig = false;
    bool MediuDeLucru_cbxCategorieClientOblig = false;
    // Independent of MediuDeLucru_cbxCIFClientOblig. It can be set while that one is not, so a
    // check for duplicates has to decide what two clients with an empty value mean.
    bool MediuDeLucru_cbxCIFClientUnic = false;
    bool MediuDeLucru_cbxDeschidereExterior_Visible = false;
    bool MediuDeLucru_cbxImparteCom_PastreazaPanourileIntregi = false;
    bool MediuDeLucru_cbxImparteCom_ProfilePanou = false;
    // This flag and MediuDeLucru_cbxImparteCom_SerieSiSubSerie do not set each other. Code that
    // groups by series must look at both, since the second can be true while this one is false.
    bool MediuDeLucru_cbxImparteCom_Serie = false;
    bool MediuDeLucru_cbxImparteCom_SerieSiSubSerie = false;
    bool MediuDeLucru_cbxImparteCom_Culoare = false;
    bool MediuDeLucru_cbxImparteCom_FN = false;
    bool MediuDeLucru_cbxImparteCom_AcelasiPr = false;
    bool MediuDeLucru_cbxImparteCom_FeroFerUsa = false;
    bool MediuDeLucru_cbxImparteCom_CoduriToc = false;
    bool MediuDeLucru_cbxImparteCom_CoduriCcv = false;
    bool MediuDeLucru_cbxImparteCom_TipFereastra = false;
    bool MediuDeLucru_cbxImparteCom_AccGr = false;
    bool MediuDeLucru_cbxImparteCom_AccGrInclusivPeFer = false;
    // This and the next are the struct's only real string lists. The other settings with several
    // entries, such as the texts named ListBox or memo further down, are single QStrings that
    // their reader has to split.
    TStringList MediuDeLucru_mmImparteCom_AccGr_ListaGrLegateDeFer;
    TStringList MediuDeLucru_mmImparteCom_TipFereastra_Grupe;
    bool MediuDeLucru_cbxCereValutaZilnic = false;
    // The braces value-initialise the field. For an enumeration that means the value 0, whichever
    // enumerator has it, so reordering the type's enumerators would change the start value without
    // any change here.
    TPreluareAutomataCurs MediuDeLucru_PreiaAutomatCurs{};
    // Three separate switches, for input, display and DXF files. Any mix is possible, for instance
    // imperial input with metric display, so no place may infer one from another.
    bool MediuDeLucru_cbxIntroducereSistemImperial = false;
    bool MediuDeLucru_cbxAfisareInSistemImperial = false;
    bool MediuDeLucru_cbxSalvareDXFInSistemImperial = false;
    bool MediuDeLucru_cbxDesenDeschideriVarfSpreBalama = false;
    bool MediuDeLucru_cbxEditareTextIntIncHTML = false;
    bool MediuDeLucru_cbxImpartireImplicitaCuVirgula = false;
    bool MediuDeLucru_cbxImpartireSprosuriImplicitaCuVirgula = false;
    // NVTalvikSiCNC_TipVedereIntExt has the same type but lives in the local database. The two can
    // differ, and setting one leaves the other alone.
    TTipViewSide MediuDeLucru_TipVedereIntExt{};
    int MediuDeLucru_sedtAdagaLaDataLivrare = 0;
    bool MediuDeLucru_cbxDataMontajNULL = false;
    TTipSortareCulori MediuDeLucru_TipSortareCulori{};
    TTipSortareProfileLaCreare MediuDeLucru_TipSortareProfileLaCreare{};
    // "CodObsFer"
    QString CodObs1Fer;
    // The five codes are separate members and not an array, so code that goes through them must
    // name each one, and a sixth would need a member of its own.
    QString CodObs2Fer;
    QString CodObs3Fer;
    QString CodObs4Fer;
    QString CodObs5Fer;
    // "ListareOferta"
    bool ListareOferta_ListareColor = false;
    bool ListareOferta_swGrosimeLinii = false;
    double ListareOferta_GrosimeLinii = 0;
    int ListareOferta_ListareFeronerieDoc = 0;
    QString ListareOferta_TextInclus;
    bool ListareOferta_ListeazaLogo = false;
    // "ConsumSiOferta"
    QString ConsumSiOferta_cbxSetAdausuriImplicit;
    bool ConsumSiOferta_cbxNotInPrice = false;
    bool ConsumSiOferta_cbxPreiaAdausuriOrigLaReConsum = false;
    double ConsumSiOferta_TVA = 0;
    double ConsumSiOferta_ProcentConversieValuta = 0;
    double ConsumSiOferta_OraMunca = 0;
    // The currency of ConsumSiOferta_OraMunca; the two only make sense together. If the amount is
    // 50 and this changes from EUR to RON, the hour costs 50 RON unless the amount is converted as
    // well.
    QString ConsumSiOferta_ValutaOraMunca;
    int ConsumSiOferta_sedtPrecizieAdausuri = 0;
    QString ConsumSiOferta_edtSeparCodCodCul;
    bool ConsumSiOferta_cbxReConsumInProd = false;
    bool ConsumSiOferta_cbxVerifBlocareSalvare = false;
    bool ConsumSiOferta_cbxMesajDacaGreutateaEste0 = false;
    bool ConsumSiOferta_cbxTraduceConsumSiDebitare = false;
    bool ConsumSiOferta_cbxFolosesteCursValutarCurentLaCalcConsum = false;
    int ConsumSiOferta_edtNrZileMaxRecalcConsum = 0;
    // "FormarePret"
    bool FormarePret_cbxVarSFixFer = false;
    // Each price variable has three fields with the same ending: a switch cbxVar, a code edtCodVar
    // and a name edtDenVar. For net area these are FormarePret_cbxVarSupNeta,
    // FormarePret_edtCodVarSupNeta and FormarePret_edtDenVarSupNeta. The fifteen variables stand
    // in the same order in all three runs, and a new one needs an entry in each.
    bool FormarePret_cbxVarSFixUsa = false;
    bool FormarePret_cbxVarSFixUsaB = false;
    bool FormarePret_cbxVarSCcvFer = false;
    bool FormarePret_cbxVarSCcvUsa = false;
    bool FormarePret_cbxVarSCcvUsaB = false;
    bool FormarePret_cbxVarDimMax = false;
    bool FormarePret_cbxVarFormaNereg = false;
    bool FormarePret_cbxVarNrBuc = false;
    bool FormarePret_cbxVarNrBucFerUsi = false;
    bool FormarePret_cbxVarSupBruta = false;
    bool FormarePret_cbxVarSupNeta = false;
    bool FormarePret_cbxVarSupBrutaPozBaza = false;
    bool FormarePret_cbxVarSupBrutaPanou = false;
    bool FormarePret_cbxVarDistLivKm = false;
    // The codes keep their text when the switch is off, so a filled code does not show that its
    // variable is in use. Nothing here keeps two variables from having the same code.
    QString FormarePret_edtCodVarSFixFer;
    QString FormarePret_edtCodVarSFixUsa;
    QString FormarePret_edtCodVarSFixUsaB;
    QString FormarePret_edtCodVarSCcvFer;
    QString FormarePret_edtCodVarSCcvUsa;
    QString FormarePret_edtCodVarSCcvUsaB;
    QString FormarePret_edtCodVarDimMax;
    QString FormarePret_edtCodVarFormaNereg;
    QString FormarePret_edtCodVarNrBuc;
    QString FormarePret_edtCodVarNrBucFerUsi;
    QString FormarePret_edtCodVarSupBruta;
    QString FormarePret_edtCodVarSupNeta;
    QString FormarePret_edtCodVarSupBrutaPozBaza;
    QString FormarePret_edtCodVarSupBrutaPanou;
    QString FormarePret_edtCodVarDistLivKm;
    QString FormarePret_edtDenVarSFixFer;
    QString FormarePret_edtDenVarSFixUsa;
    QString FormarePret_edtDenVarSFixUsaB;
    QString FormarePret_edtDenVarSCcvFer;
    QString FormarePret_edtDenVarSCcvUsa;
    QString FormarePret_edtDenVarSCcvUsaB;
    QString FormarePret_edtDenVarDimMax;
    QString FormarePret_edtDenVarFormaNereg;
    QString FormarePret_edtDenVarNrBuc;
    QString FormarePret_edtDenVarNrBucFerUsi;
    QString FormarePret_edtDenVarSupBruta;
    QString FormarePret_edtDenVarSupNeta;
    QString FormarePret_edtDenVarSupBrutaPozBaza;
    QString FormarePret_edtDenVarSupBrutaPanou;
    QString FormarePret_edtDenVarDistLivKm;
    // From here to the end of the section the fields serve the delivery distance alone and have no
    // counterpart for the other variables. They come on top of its switch, code and name.
    bool FormarePret_cbxVarDistLivKm_SiManual = false;
    QString FormarePret_edtCheieGoogleAPI_DistLivKm;
    QString FormarePret_edtOrigine_DistLivKm;
    QString FormarePret_edtZoneOf_DistLivKm;
    // "Debitare"
    QString Debitare_Script;
    // "SetariAccesorii"
    double SetariAccesorii_PretMinimMontaj = 0;
    bool SetariAccesorii_ExecutaToateFunctiile = false;
    bool SetariAccesorii_ImplicitCantFerUsa = false;
    bool SetariAccesorii_ImplicitCantFerUsaDoarLaMarcate = false;
    bool SetariAccesorii_RabatReadOnly = false;
    // "SetariEMail"
    QString SetariEMail_EMail_DestFisOferta;
    // "FormatExportConsum"
    QString FormatExportConsum_edtExportPositionName;
    // The column sizes are text, so whoever uses them converts them. QString::toInt() gives 0 for
    // an empty or non-numeric text, which has to be told apart from a real 0 through its ok
    // argument.
    QString FormatExportConsum_edtExportPositionSize;
    QString FormatExportConsum_edtExportNameName;
    QString FormatExportConsum_edtExportNameSize;
    QString FormatExportConsum_edtExportCodeName;
    QString FormatExportConsum_edtExportCodeSize;
    QString FormatExportConsum_edtExportQtyName;
    // Quantity breaks the pattern of name and size: it has a name and this integer precision but
    // no size. Code that treats the columns alike needs a separate case for it.
    int FormatExportConsum_sedtPrecizieExpConsum = 0;
    QString FormatExportConsum_edtExportMUName;
    QString FormatExportConsum_edtExportMUSize;
    QString FormatExportConsum_edtExportPath;
    bool FormatExportConsum_cbxExportConsum_MetriInKg = false;
    bool FormatExportConsum_cbxExportConsum_InsumeazaStrictDupaCod = false;
    bool FormatExportConsum_cbxExportConsum_AscundeSetariDacaEPosibil = false;
    // "ExportConsum"
    int ExportConsum_ExAutoLaTrecereaInProd = 0;
    // "Rapoarte"
    int Rapoarte_edtFerPerPaginaDinDeb = 0;
    bool Rapoarte_cbxTabelOferte_TotalPret = false;
    // "Clienti"
    bool SeFolosesteSiClient2 = false;
    bool AdresaLivrareDeLaClient2 = false;
    // "Gestiune"
    bool Gestiune_cbxSeLucreazaCuGestiune = false;
    bool Gestiune_cbxAdaugaAutomatLaStocArtInexistente = false;
    // "Consum"
    bool OptiPtConsumInCategorieSeparata = false;
    // "SetariSprosuri"
    bool SprosuriInterioareLaML = false;
    bool SprosuriInterioareLaCamp = false;
    bool SprosuriInterioareBicolore = false;
    // "Liste"
    QString Liste_edtFunctieAutomataTipFereastra;
    // "CreareImpl"
    int CreareImpl_TipImbColtImpl = 0;
    bool CreareImpl_FeroCX_DoarActiv = false;
    bool CreareImpl_cbxProfileSupPanouNemontatePeFer = false;
    bool CreareImpl_cbxProfileImbPanouNemontatePeFer = false;
    // Mind the opposite sense: the flag above speaks of profiles not mounted on the window, while
    // this text names the exceptions, those that are mounted.
    QString CreareImpl_ExceptiiProfileImbPanouMontatePeFer;

    // ---- The workstation's settings ----

    // "CodIntern"
    int CodIntern_CodIntern = 0;
    // "SetariEMail"
    QString SetariEMail_EMail_SMTPHost;
    // The mail account belongs to the workstation, though SetariEMail_EMail_DestFisOferta with the
    // same prefix belongs to the catalogue. The prefix gives the section, not the store.
    QString SetariEMail_EMail_POP3Host;
    QString SetariEMail_EMail_UserName;
    QString SetariEMail_EMail_Password;
    QString SetariEMail_EMail_Name;
    QString SetariEMail_EMail_Adress;
    // Worded in the negative: false, the start value, means that authentication is not turned off.
    // Invert it wherever a positive "use authentication" is wanted.
    bool SetariEMail_AutentEMailNU = false;
    bool SetariEMail_SCerePLaTrimitere = false;
    bool SetariEMail_SSL_TLS = false;
    bool SetariEMail_AutentPOP3ptSMTP = false;
    // The ports are stored apart from SetariEMail_SSL_TLS, so toggling that flag leaves the number
    // alone: 25 stays 25. The start value 0 is no port to connect to and must be replaced first.
    int SetariEMail_EMail_SMTPPort = 0;
    int SetariEMail_EMail_POP3Port = 0;
    // "MediuDeLucru"
    bool MediuDeLucru_cbxCodInten2Oblig = false;
    bool MediuDeLucru_cbxStergeDateleClientuluiLaSalvareCopie = false;
    bool MediuDeLucru_cbxStergePreturiLaSalvareCopie = false;
    bool MediuDeLucru_cbxInregistrareCopieInComenzi = false;
    bool MediuDeLucru_cbxIgnoraMesajeDacaEAprobatTehnic = false;
    bool MediuDeLucru_cbxComenziCicluProdDeschiseSeparat = false;
    // "ListareDocumente"
    int ListareOferta_SiglaImplicita = 0;
    // "SetariDiverse"
    bool SetariDiverse_cbxPermiteDescOfCandSeLucraCuLista = false;
    bool SetariDiverse_cbxPermiteInregDeMaiMulteOriAOfertelor = false;
    bool SetariDiverse_cbxDeseneazaBuzaToculuiDeRenovare = false;
    // Despite their prefix, this and the next two fields are listed under "SetariDiverse" of the
    // workstation. The section "ConectareDate" itself appears in "Local.INI", with another field.
    QString ConectareDate_cboxTelemetruLaser;
    int ConectareDate_TelemetruLaser_LuftMontaj = 0;
    bool ConectareDate_TelemetruLaserActiv = false;
    bool SetariDiverse_cbxDeseneazaDescFero = false;

    // ---- The local database's settings. The lists of reports are the workstation's unless their switch is set. ----

    // "SetariRaspunsEMail"
    bool SetariRaspunsEMail_cbxRaspunsCautareEmailCreare = false;
    // The switches for AT, InP and IeP each have a text with the matching ending; the one for
    // CautareEmailCreare stands alone.
    bool SetariRaspunsEMail_cbxRaspunsAT = false;
    QString SetariRaspunsEMail_ListBoxRaspunsAT;
    bool SetariRaspunsEMail_cbxRaspunsInP = false;
    QString SetariRaspunsEMail_ListBoxRaspunsInP;
    bool SetariRaspunsEMail_cbxRaspunsIeP = false;
    QString SetariRaspunsEMail_ListBoxRaspunsIeP;
    // "ListaPuncteOf"
    bool ListaPuncteOf_cbxSelectieDealerDoarDinLista = false;
    // "ExportConsum"
    QString ExportConsum_Format;
    // The catalogue also has a section "ExportConsum", with ExportConsum_ExAutoLaTrecereaInProd.
    // Settings of one export thus come from two stores and are not saved together.
    QString ExportConsum_VarFormarePret;
    // "MediuDeLucru"
    bool MediuDeLucru_cbxSeFolosesteCicluProd = false;
    bool MediuDeLucru_cbxMaiMulteCicluriOdata = false;
    int MediuDeLucru_sedtPostFinalTrecComEx = 0;
    int MediuDeLucru_sedtPostFinalAccTrecComEx = 0;
    bool MediuDeLucru_SeLucreazaDoarCuFisiereDeOf = false;
    TTipInsumFerPtDataLiv MediuDeLucru_TipInsumFerPtDataLiv{};
    bool MediuDeLucru_cbxDealerObligatoriu = false;
    // "SetariSQL"
    bool SetariSQL_ProceduriStocate = false;
    // "Rapoarte"
    int Rapoarte_gbSortareComenziInListare = 0;
    QString Rapoarte_cbxCampSupPentruSortare;
    // This and the next switch choose the store of the lists below, each for its own list, so they
    // must be known before the lists are read or saved. With this one set and the other not, the
    // list for offers is in the local database and the list for orders on the workstation.
    bool Rapoarte_cbxRetinePeServerListaDeRapoarteSalvateAutomatPtOferte = false;
    bool Rapoarte_cbxRetinePeServerListaDeRapoarteSalvateAutomatPtComenzi = false;
    QString Rapoarte_memoRapoarteSalvateAutoOferte;
    QString Rapoarte_memoRapoarteSalvateAutoComenzi;
    bool Rapoarte_cbxSalveazaRapoarteLaTrecereaInProd = false;
    // "Drept"
    int Drept_VechimeMaxFerUsaPtComandaFermaSiAprobatTenic = 0;
    int Drept_ZileDeLaUltimaSalvarePtComandaFerma = 0;
    // "Consum"
    bool FolosesteOptimizareaPtNecesar = false;
    bool OptiPtNecesarObligatoriuLaTrecereInProd = false;
    TTipViewSide NVTalvikSiCNC_TipVedereIntExt{};
    // "Opti"
    int StocOpti_NrBareImplicit = 0;
    // "ExportBrivo"
    bool ExportaBrivoAutomatLaTrecereaInComenziInLucru = false;
    bool ExportaBrivoAutomatDupaOptimizare = false;
    QString ExportaBrivo_DealeriEx;
    // "ExportERP"
    QString ExportERP_memoParamAccExportERP;
    bool ExportERP_cbxNetradus = false;
    // "Liste"
    bool Liste_cbxFiltreazaTermopaneDupaFurnizorTermopan = false;
    // "CampuriSup"
    bool CampuriSup_BlocheazaActualizeazaCampuriSupDinBDAtrium = false;
    // "Clienti"
    bool InregClientNouIntotdeauna = false;

    // ---- "Local.INI" ----

    // "SetariDiverse"
    bool SetariDiverse_AfiseazaDenFirma = false;
    // "MediuDeLucru"
    int MediuDeLucru_AfisComWidth = 0;
    int MediuDeLucru_AfisComHeight = 0;
    bool MediuDeLucru_MaiMulteOferte = false;
    bool MediuDeLucru_DeshidereMultipla = false;
    bool MediuDeLucru_cbxSalveazaVarStatistica = false;
    bool MediuDeLucru_cbxAvertizareBazaDeDateFis = false;
    bool MediuDeLucru_cbxActualizeazaCoteProfil = false;
    bool MediuDeLucru_cbxActualizeazaCoteProfilDoarComInLucru = false;
    bool MediuDeLucru_cbxPreluareBazaDeDate = false;
    QString MediuDeLucru_edtCalePreluareBazaDate;
    // "ConectareDateLocale"
    bool ConectareDateLocale_PerContainer = false;
    // How to reach the local data has to be known before that database can be opened, which is why
    // these values cannot be kept among its own settings.
    QString ConectareDateLocale_ServerType;
    QString ConectareDateLocale_DataBase;
    QString ConectareDateLocale_HostName;
    QString ConectareDateLocale_UserName;
    // Text, unlike the integer mail ports, so an empty value can stand for "not given"; convert it
    // and check the result before using it as a number.
    QString ConectareDateLocale_PortNum;
    bool ConectareDateLocale_SSL = false;
    QString ConectareDateLocale_SSLMode;
    QString ConectareDateLocale_SSLCACert;
    bool ConectareDateLocale_SSLTrustServerCert = false;
    // "ConectareDateNVTalvik"
    QString ConectareDateNVTalvik_Conectare;
    QString ConectareDateNVTalvik_DataBase;
    // "CaleExport"
    QString CaleExport_Pomex;
    // "ConectareDate"
    bool ConectareDate_dbmonitor = false;
    // "Liste"
    QString Liste_cbxCentruProdImplicit;
    // "Rapoarte"
    bool Rapoarte_cbxSalvareAutoLaListare = false;

    // ---- The AI assistant: in the catalogue's settings when the switch is set, else in the workstation's ----

    bool Administrator_cbxAIAssistantInBD = true;
    // The three texts move together: one switch decides the store for all of them, so read it
    // first and save them where it points. It is the only bool here that starts as true, so an
    // object not yet filled points to the catalogue.
    QString Administrator_cbxAIAssistantService, Administrator_cbxAIAssistantKey, Administrator_cbxAIAssistantModel;
};
