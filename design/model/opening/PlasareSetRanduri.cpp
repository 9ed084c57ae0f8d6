// The walk over the article rows of a hardware set: which of them fit the sash by colour, size, conditions and weight,
// and how such a row is written into the opening's rows.
#include "design/model/opening/PlasareSet.h"

#include "KSComponents/data/FunctiiCDS.h"
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/geometry/GeometrieDate.h"
#include "KSComponents/text/ListeTexte.h"
#include "KSComponents/text/Numere.h"
#include "containers/BazaDateCDS.h"
#include "containers/NVTrsStringsV2.h"
#include "design/bom/Legaturi.h"
#include "design/definitions/engine/FunctiiNVIntf.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/engine/NVEngine.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/opening/Ochi.h"
#include "design/model/opening/TabelSetFeronerie.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/Orientare.h"
#include "design/orders/ComandaCFU.h"
#include "platform/base/Formate.h"

#include <span>

namespace {

// Turns the rows of a catalogue set into rows of the opening's own table. Two cursors carry the
// data, FcdsSet on the set's row and FcdsArticole on its article, and the methods read whatever
// row these stand on, so the look-up of the article comes before all else that reads it. What is
// worked out for one row travels in a TRandSet. Rows that pass the tests are written, checked
// against the profiles and given their extensions. A written espagnolette changes members that the
// conditions of later rows see, so the order of the set's rows counts.
enum class TSursa {
    Articol,
    Set,
    SetDacaNuENull, // else the article
    SetDacaNuEGol   // else the article
};
// One name serves for the column read and the column written. A field that is called differently
// in the catalogue, such as Cod, which comes from Cod_Mag, cannot be listed here and is set by
// hand in IncepeRandul or ScrieRandul.
struct TCampCopiat {
    QString Nume;
    TSursa Sursa;
};

// Fields that a written row takes over under their own names. These are common to articles and extensions,
const TCampCopiat CampuriComune[] = {
    {u"Denumire"_s, TSursa::Articol},
    {u"DenumireFurnizor"_s, TSursa::Articol},
    {u"UM"_s, TSursa::Articol},
    {u"TipArticol"_s, TSursa::Articol},
    {u"AfisatPeOferta"_s, TSursa::Articol},
    {u"AfisCotaInDeb"_s, TSursa::Articol},
    {u"Evitare1Bandou"_s, TSursa::Articol},
    {u"Evitare2Bandou"_s, TSursa::Articol},
    {u"Lungime"_s, TSursa::Articol},
    {u"LungimeMin"_s, TSursa::Articol},
    {u"LocMontaj"_s, TSursa::Articol},
    {u"Desen"_s, TSursa::Articol},
    {u"OrdineDesenare"_s, TSursa::Articol},
    {u"C_LuftMinCerut"_s, TSursa::Articol},
    {u"TipDesen1"_s, TSursa::Articol},
    {u"TipDesen2"_s, TSursa::Articol},
    {u"TipDesen3"_s, TSursa::Articol},
    {u"TipDesen4"_s, TSursa::Articol},
    {u"CodGrupaOpt"_s, TSursa::Set},
    {u"CodOpt"_s, TSursa::Set},
    {u"CanatInactiv"_s, TSursa::Set},
    {u"NrCrt"_s, TSursa::Set},
    {u"ParentID"_s, TSursa::Set},
    {u"ChildParentsIDs"_s, TSursa::Set},
};
// and these come on top for the article that the set's row names.
const TCampCopiat CampuriArticol[] = {
    {u"Culoare"_s, TSursa::Articol},
    {u"Lungime2"_s, TSursa::Articol},
    {u"Lungime2Min"_s, TSursa::Articol},
    {u"DesenInvers"_s, TSursa::Set},
    {u"InvRAPID"_s, TSursa::Set},
    {u"Cota"_s, TSursa::SetDacaNuENull},
    {u"CotaProcent"_s, TSursa::SetDacaNuENull},
    {u"Lungime"_s, TSursa::SetDacaNuENull},
    {u"IntExt"_s, TSursa::SetDacaNuEGol},
    {u"OrdineDesenare"_s, TSursa::SetDacaNuEGol},
    {u"OrdinePozitionare"_s, TSursa::SetDacaNuEGol},
};

// A column that the catalogue lacks leaves the field null.
void CopiazaCampuri(std::span<const TCampCopiat> campuri, TDataSet& rand, const TDataSet& set,
                    const TDataSet& articol) {
    for (const auto& [nume, sursa] : campuri) {
        // With SetDacaNuENull a Cota of 0 in the set's row is a value and beats an article's 150,
        // while a null one gives way to the 150. With SetDacaNuEGol an empty text gives way.
        // TSursa::Set has no fallback, so there the set's null is copied too.
        const TField* camp = sursa == TSursa::Articol ? nullptr : set.FindField(nume);
        if (camp && sursa == TSursa::SetDacaNuENull && camp->IsNull()) camp = nullptr;
        if (camp && sursa == TSursa::SetDacaNuEGol && camp->AsString().isEmpty()) camp = nullptr;
        if (!camp && sursa != TSursa::Set) camp = articol.FindField(nume);
        if (camp) rand.FieldByName(nume).SetValue(camp->Value());
    }
}

} // namespace

// False when an article does not go with the sash's or the frame's profile.
bool TPlasareSet::ScrieRandurile() {
    // The references stay bound to their fields while the walk moves FcdsSet, so they read the row
    // on which it currently stands.
    const TField &cod = FcdsSet.FieldByName(u"Cod_Mag"_s), &greutateMax = FcdsSet.FieldByName(u"GreutateMax"_s);
    const TField &minX = FcdsSet.FieldByName(u"MinX"_s), &maxX = FcdsSet.FieldByName(u"MaxX"_s);
    const TField &minY = FcdsSet.FieldByName(u"MinY"_s), &maxY = FcdsSet.FieldByName(u"MaxY"_s);
    double grupaRespinsa = 0, grupaFortata = 0; // the weight group that is being skipped, that is taken unchecked

    for (FcdsSet.First(); !FcdsSet.Eof(); FcdsSet.Next()) {
        // Neighbouring rows with the same non-zero GreutateMax form a weight group; 0 means no
        // limit. With rows of 80, 80 and 100 and a sash of 90 kg, the first 80 is refused, the
        // second is skipped here untested and 100 is tried. The mark is dropped as soon as a row
        // of another group comes.
        const double grupa = greutateMax.AsFloat();
        if (grupa != 0 && grupa == grupaRespinsa) continue;
        grupaRespinsa = 0;
        // FUltimaGreutate holds the group of the row written last. After a row of group 80 a row
        // of 100 is passed over, so the alternative for another weight is not added on top, while
        // a row without a limit still goes on to the tests.
        if (FUltimaGreutate != 0 && grupa != 0 && grupa != FUltimaGreutate) continue;
        // Besides testing, this puts FcdsArticole on the row's article, which CitesteRandul and
        // the writing methods then read without another look-up. A missing article costs its row
        // and gives a message, but the walk goes on.
        if (!CautaArticol(FcdsArticole, cod.AsString())) {
            AdaugaMesaj(FormateazaMesaj(FRS->rsArticolFeronerieInexistent, {cod.AsString()}));
            continue;
        }
        if (!FOchi.CuloareFeronerieOK(CitesteCampText(FcdsArticole, u"CULOARE"_s))) continue;

        const TRandSet rand = CitesteRandul();
        // InaltimeTest rather than FFH is held against MinY and MaxY, because an article that is
        // dimensioned by the handle is tested with FInaltimePtCremon when that is set.
        if (!ValoriInIntervale(rand.FFB, minX.AsInteger(), maxX.AsInteger(), rand.InaltimeTest, minY.AsInteger(),
                               maxY.AsInteger()))
            continue;
        // The conditions read FValori, so it must describe this row before they are evaluated.
        // Otherwise they would judge by the side and sizes of a row before it.
        CompleteazaValoriScriptRand(rand);
        if (!ConditiileRanduluiTin(rand.Ochi, rand.PosLatura)) continue;

        // Once a group has been forced, its later rows are taken without a weight check, which
        // also keeps the message from being repeated for them.
        const TGreutate greutate = grupa != 0 && grupa == grupaFortata ? TGreutate::Acceptata : VerificaGreutate(rand);
        // RandRespins drops this row and lets its group go on, while GrupaRespinsa drops the whole
        // group unless it can be forced.
        if (greutate == TGreutate::RandRespins) continue;
        if (greutate == TGreutate::GrupaRespinsa) {
            if (!ForteazaUltimaGrupaDeGreutate()) {
                grupaRespinsa = grupa;
                continue;
            }
            grupaFortata = grupa;
        }

        ScrieRandul(rand);
        // The row is already posted here. On false it stays in the opening's table, its extensions
        // are not added and the rest of the set is not walked.
        if (!ProfileleSuntAcceptate(rand)) return false;
        AdaugaPrelungirile(rand);
        FUltimaGreutate = grupa;
    }
    return true;
}

// ---- The current row of the set, with its article ----

TPlasareSet::TRandSet TPlasareSet::CitesteRandul() {
    // The steps build on one another: the side depends on the leaf, the reference on the side,
    // AlegeFaltulRandului on all three, and InaltimeTest on the FFH that it sets.
    TRandSet rand;
    rand.TipArticol = CitesteCampText(FcdsArticole, u"TipArticol"_s);
    rand.CuloareArticol = CitesteCampText(FcdsArticole, u"CULOARE"_s);
    rand.Latura = TextDinSetSauArticol(u"Latura"_s);
    rand.Referinta = TextDinSetSauArticol(u"Referinta"_s);
    rand.CanatInactiv = CitesteCampBool(FcdsSet, u"CanatInactiv"_s, false);
    rand.Ochi = rand.CanatInactiv ? FOchiInactiv : FOchiActiv;
    if (!rand.Ochi) rand.Ochi = &FOchi;
    // A row without a side text keeps the positions with which TRandSet starts.
    if (!rand.Latura.isEmpty()) {
        const TLaturiCanat& laturi = rand.CanatInactiv ? FLaturiInactiv : FLaturiActiv;
        rand.PosLatura = PozitiaLaturii(rand.Latura, rand.CanatInactiv);
        rand.PosReferinta = FFunctiiNV->PozitieLaturaDupaCampulReferintaFero(rand.Referinta, rand.PosLatura,
                                                                             laturi.Maner, laturi.Balamale);
    }
    AlegeFaltulRandului(rand);
    const bool dupaManer =
        FInaltimePtCremon > 0 && ArticolCuCotaManer(FCotaManer, rand.TipArticol, true, rand.PosLatura);
    rand.InaltimeTest = dupaManer ? FInaltimePtCremon : rand.FFH;
    return rand;
}

// On a shape a row is measured along its own side, and across it by the enclosing rectangle.
void TPlasareSet::AlegeFaltulRandului(TRandSet& Rand) const {
    const TFaltCanat& propriu = FFalt;
    // An inactive leaf without a bottom width cannot give the row its measures, so FFB and FFH
    // then come from the other rebates, although LungimeFalt is still taken from the inactive
    // leaf.
    const bool peInactiv = Rand.CanatInactiv && FFalt.Inactiv.FFB_Jos > 0;
    Rand.LungimeFalt = (Rand.CanatInactiv ? FFalt.Inactiv : propriu).PeLatura(Rand.PosLatura);

    // Example on a shape: a row on the left side with its reference at the bottom gets FFH from
    // the left side, say 900, and FFB from FFaltMax, say 1200, even where the bottom side is
    // shorter. FDomeniuFortat turns this off, and the row is then measured by the bottom and left
    // sides.
    const bool peLatura = Rand.PosLatura != ppNu && FOchi.FFormaNereg && !FDomeniuFortat;
    const TFaltCanat& baza = peInactiv && !peLatura ? FFalt.Inactiv : propriu;
    Rand.FFB = baza.FFB_Jos;
    Rand.FFH = baza.FFH_St;
    if (!peLatura) return;

    (EsteOrizontala(Rand.PosLatura) ? Rand.FFB : Rand.FFH) =
        (peInactiv ? FFalt.Inactiv : FFalt.Activ).PeLatura(Rand.PosLatura);
    if (EsteOrizontala(Rand.PosReferinta))
        Rand.FFB = peInactiv ? FFaltMax.FFB_Inactiv : FFaltMax.FFB;
    else if (Rand.PosReferinta != ppNu)
        Rand.FFH = peInactiv ? FFaltMax.FFH_Inactiv : FFaltMax.FFH;
}

TPozitieProfilSDSJ TPlasareSet::PozitiaLaturii(const QString& Latura, bool CanatInactiv) const {
    // The leaves have their own handle and hinge sides, so the same text can lead to different
    // positions on the active and the inactive leaf.
    if (Latura.isEmpty()) return ppNu;
    const TLaturiCanat& laturi = CanatInactiv ? FLaturiInactiv : FLaturiActiv;
    return FFunctiiNV->PozitieLaturaDupaCampulLaturaFero(Latura, laturi.Mod, laturi.Balamale, laturi.Maner);
}

QString TPlasareSet::TextDinSetSauArticol(const QString& Camp) const {
    // An empty text in the set counts as not given. A set's row can therefore replace the
    // article's text but cannot blank it.
    const QString text = CitesteCampText(FcdsSet, Camp);
    return text.isEmpty() ? CitesteCampText(FcdsArticole, Camp) : text;
}

bool TPlasareSet::ConditiileRanduluiTin(TOchi* OchiRand, TPozitieProfilSDSJ PosLatura) {
    // The article's conditions come first and the row's own follow after a line break, so that
    // both are evaluated in one pass and against the same values.
    const QString conditii =
        FFunctiiNV->FunctiiArticoleFero(FcdsArticole) + u"\r\n"_s + CitesteCampText(FcdsSet, u"Functii"_s);
    return FNVEng->Legaturi()->PrelucreazaLegaturiPlusIF(conditii, &FOchi, OchiRand, PosLatura, &FValori);
}

// ---- Weight ----

TPlasareSet::TGreutate TPlasareSet::VerificaGreutate(const TRandSet& Rand) {
    const double maxim = FcdsSet.FieldByName(u"GreutateMax"_s).AsFloat();
    // With an unknown sash weight there is nothing to compare, so the row is accepted and the user
    // is warned.
    if (maxim > 0 && FGreutate.TotalGrame == 0) AdaugaMesajWarn(FRS->rsGreutateTermopanInexistenta);
    if (maxim == 0 || FGreutate.TotalGrame == 0) return TGreutate::Acceptata;
    // The limit is in kilograms and the total in grams. With a limit of 80, a total of 85000 gives
    // 85 and refuses the group, while exactly 80000 passes.
    if (maxim < FGreutate.TotalGrame / 1000.0) return TGreutate::GrupaRespinsa;
    if (!CitesteCampBool(FcdsSet, u"VerifDiagGreutate"_s, false)) return TGreutate::Acceptata;

    // The diagram holds, for each glass weight, the polygon of the rebate sizes that the article carries.
    const TField* camp = FcdsArticole.FindField(u"DiagramaGreutate"_s);
    const auto diagrama = camp ? CDSDinCampBlob(*camp) : nullptr;
    // A missing diagram refuses just this row, so the other rows of the group still get a check of
    // their own.
    if (!diagrama) {
        AdaugaMesajWarn(
            FormateazaMesaj(FRS->rsDiagramaDeGreutateLaXNedefinita, {ValoareCampText(FcdsSet, u"Cod_Mag"_s)}));
        return TGreutate::RandRespins;
    }
    // Sorted by weight, so that the search stops at the nearest one that is not lighter than the
    // glass. With diagrams for 20, 30 and 40, a glass of 25 uses the one for 30, and a glass of 45
    // finds none, which refuses the group.
    diagrama->SetIndexFieldNames(u"KgPerMP"_s);
    const TField& kgPerMP = diagrama->FieldByName(u"KgPerMP"_s);
    // Unrounded, such a glass would pass over a diagram for exactly 25 and be judged by the next
    // heavier one.
    const double geam = RotunjesteLa(-1, FGreutate.KgPerMP); // it comes from whole grams: 25 may arrive as 25.0004
    // The polygon test reads the row on which the search has stopped, so it has to come second.
    const bool inDiagrama = CautaRand(*diagrama, [&] { return kgPerMP.AsInteger() >= geam; }) &&
                            PunctInPoligonDinCampuriXY(*diagrama, Rand.FFB, Rand.InaltimeTest);
    return inDiagrama ? TGreutate::Acceptata : TGreutate::GrupaRespinsa;
}

// The settings may allow the set's strongest group for a sash that is too heavy even for that.
bool TPlasareSet::ForteazaUltimaGrupaDeGreutate() {
    if (!FSetariNV || !FSetariNV->SetariDiverse_cbxFortareDiagramaGreutate) return false;
    const TField& greutateMax = FcdsSet.FieldByName(u"GreutateMax"_s);
    const double grupa = greutateMax.AsFloat();
    // The look-ahead moves the same table that ScrieRandurile is walking. The position is kept and
    // put back, or else a wrong row would be written and the walk would end early.
    const TBookmark curent = FcdsSet.GetBookmark();
    while (!FcdsSet.Eof() && greutateMax.AsFloat() == grupa) FcdsSet.Next();
    // With groups 80, 80, 100, 100 the look-ahead from an 80 stops at 100 and gives false, while
    // from a 100 it reaches the end and gives true. A group counts as the strongest by standing
    // last, so this relies on the order of the set's rows.
    const bool esteUltima = FcdsSet.Eof();
    FcdsSet.GotoBookmark(curent);
    if (esteUltima)
        AdaugaMesaj(
            FormateazaMesaj(FRS->rsFeroneriaXInAfaraDiagrameiDeGreutateX,
                            {QString::number(FOchi.FNrOchi), FloatInText(grupa, FOchi.FVarNV->AFormatSettings)}));
    return esteUltima;
}

// ---- Writing ----

void TPlasareSet::ScrieRandul(const TRandSet& Rand) {
    IncepeRandul(Rand, BlocatoriiArticolului(Rand, false, true));
    TDataSet& nou = *FOchi.FcdsSetFer;
    // IncepeRandul has already filled Lungime and OrdineDesenare from the article. They are listed
    // again here so that a value in the set's row replaces them.
    CopiazaCampuri(CampuriArticol, nou, FcdsSet, FcdsArticole);
    nou.FieldByName(u"Referinta"_s).SetAsString(Rand.Referinta);
    // A row without a side leaves MaxFalt and LungFalt null, as there is no direction to choose
    // between width and height.
    if (Rand.PosLatura != ppNu) {
        const bool orizontala = EsteOrizontala(Rand.PosLatura);
        nou.FieldByName(u"MaxFalt"_s).SetAsFloat(ValoareCampInt(FcdsSet, orizontala ? u"MaxX"_s : u"MaxY"_s));
        nou.FieldByName(u"LungFalt"_s).SetAsFloat(orizontala ? Rand.FFB : Rand.FFH);
    }

    const QString cod = ValoareCampText(FcdsSet, u"Cod_Mag"_s);
    const bool cremon = FFunctiiNV->TipArticol_RO_CremonSauBroasca(Rand.TipArticol);
    if (cremon) {
        const TInaltimeManerArticol articol = InaltimeManerArticol(FcdsArticole);
        // Example with an article height of 400: a wanted FCotaManer of 500 gives 500, none (0)
        // gives 400, and a fixed article gives 400 in both cases.
        const bool dinArticol = articol.Fixa || (FCotaManer == 0 && articol.Inaltime > 0);
        nou.FieldByName(u"InaltimeManer"_s).SetAsInteger(dinArticol ? articol.Inaltime : FCotaManer);
        if (FInaltimeManerCeruta > 0) nou.FieldByName(u"InaltimeManerCeruta"_s).SetAsInteger(FInaltimeManerCeruta);
        // This reads the row that is being written, so InaltimeManer must already be in it. If it
        // finds 0, half of the handle side is taken, 600 for a side of 1200. The height and the
        // code kept below reach the conditions of later rows through CompleteazaValoriComune.
        FInaltimeManerGasita = TRama::InaltimeManerGasitInSet(nou, true);
        if (FInaltimeManerGasita == 0) FInaltimeManerGasita = FLungimeLaturaManer / 2;
        FCodCremonActiv = cod;
    }
    if (cremon || FFunctiiNV->TipArticol_RO_CasetaManer(Rand.TipArticol))
        nou.FieldByName(u"Dornmass"_s).SetAsFloat(CitesteCampFloat(FcdsArticole, u"Dornmass"_s, 0));
    if (FFunctiiNV->TipArticol_RO_MecanismStulp(Rand.TipArticol)) FCodCremonInactiv = cod;
    IncheieRandul();
}

// Their conditions may walk the opening's rows, so this comes before a row is begun.
TBlocatori TPlasareSet::BlocatoriiArticolului(const TRandSet& Rand, bool EstePrelungire, bool PrimaCota) {
    // The set's row decides, together with PrimaCota, which of the article's columns holds the
    // dimensions, so both tables must stand on the row in question.
    const QString campCote =
        FFunctiiNV->NumeCamp_CoteXBlocatori(CitesteCampText(FcdsSet, u"swCote2Blocatori"_s), PrimaCota);
    return FFunctiiNV->ExtrageBlocatori({.OchiBaza = &FOchi,
                                         .OchiPiesa = Rand.Ochi,
                                         .Cote = CitesteCampText(FcdsArticole, campCote),
                                         .Blocatori = FcdsSet.FindField(u"cdsBlocatori"_s),
                                         .FFB = Rand.FFB,
                                         .FFH = Rand.FFH,
                                         .PosLatura = Rand.PosLatura,
                                         .StDrNecesar = FStDr,
                                         .EstePrelungire = EstePrelungire,
                                         .FuncScriptVal = &FValori});
}

// Appends a row for the current article, with what it has from the set's row.
void TPlasareSet::IncepeRandul(const TRandSet& Rand, const TBlocatori& Blocatori) {
    // The row is left open so that the caller can add its own fields; it is in the table for good
    // once IncheieRandul has posted it.
    TDataSet& nou = *FOchi.FcdsSetFer;
    nou.Append();
    CopiazaCampuri(CampuriComune, nou, FcdsSet, FcdsArticole);
    const double cantitate = FcdsSet.FieldByName(u"CANT"_s).AsFloat();
    // The code is read from FcdsArticole and not from the set's row, so it is that of the article
    // on which the table stands now.
    nou.FieldByName(u"Cod"_s).SetAsString(ValoareCampText(FcdsArticole, u"Cod_Mag"_s));
    // Both quantities start out equal. Cantitate may become 0 for a row that is not used, while
    // CantitateInit still tells what was placed.
    nou.FieldByName(u"CantitateInit"_s).SetAsFloat(cantitate);
    nou.FieldByName(u"Cantitate"_s).SetAsFloat(cantitate);
    nou.FieldByName(u"Latura"_s).SetAsString(Rand.Latura);
    nou.FieldByName(u"PosLatura"_s).SetAsInteger(Rand.PosLatura);
    nou.FieldByName(u"CoteBlocatori"_s).SetAsString(Blocatori.Cote);
    nou.FieldByName(u"CoduriBlocatori"_s).SetAsString(Blocatori.Coduri);
}

void TPlasareSet::IncheieRandul() {
    FOchi.FcdsSetFer->Post();
    // The codes are read back from the row just posted. Without an order, or without codes, there
    // is nothing to register.
    const QString blocatori = ValoareCampText(*FOchi.FcdsSetFer, u"CoduriBlocatori"_s);
    TComandaCFU* comanda = FOchi.ParinteComanda();
    if (comanda && !blocatori.isEmpty())
        comanda->AdaugaBlocatoriLaDetaliiBlocatori(blocatori, FTab->cdsArticoleFeronerie);
}

// ---- Accepted profiles ----

bool TPlasareSet::ProfileleSuntAcceptate(const TRandSet& Rand) {
    const TProfil* toc = Rand.Ochi->PProfilLatura(Rand.PosLatura);
    // A side without a profile, or with one that has no code, is judged by the upper profile of
    // the opening.
    if (!toc || toc->Cod.isEmpty()) toc = Rand.Ochi->PProfilSus();
    // The sash is checked first and a refusal there skips the frame, so a row gives at most one of
    // the two messages. The setting below lets the row pass, but the message has been given by
    // then.
    const bool acceptate =
        VerificaProfilAcceptat(u"CerceveleAcceptate"_s, *FOchi.FRama->PProfilSus(),
                               FRS->rsArticolFeronerieXIncompCuCcvX) &&
        VerificaProfilAcceptat(u"TocuriAcceptate"_s, *toc, FRS->rsArticolFeronerieXIncompCuTocSauBndX);
    return acceptate || (FSetariNV && FSetariNV->SetariDiverse_cbxForteazaCcvSauTocAcceptat);
}

// The article's column lists the profiles that it goes with; an empty one takes all.
bool TPlasareSet::VerificaProfilAcceptat(const QString& Camp, const TProfil& Profil, const QString& Mesaj) {
    if (TextInRanduriSauGol(Profil.Cod, CitesteCampText(FcdsArticole, Camp))) return true;
    const QString articol =
        ValoareCampText(FcdsArticole, u"Cod_Mag"_s) + u"  "_s + CitesteCampText(FcdsArticole, u"Denumire"_s);
    AdaugaMesaj(FormateazaMesaj(Mesaj, {articol, Profil.Cod + u"  "_s + Profil.Denumire}));
    return false;
}
