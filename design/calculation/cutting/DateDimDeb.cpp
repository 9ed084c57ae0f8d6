// The small operations on the records of the cutting calculation.
#include "design/calculation/cutting/DateDimDeb.h"

#include "KSComponents/text/StringTree.h"
#include "containers/NVTrsStringsV2.h"
#include "design/bom/scripts/GazdaScript.h"
#include "design/model/panel/Panou.h"
#include "design/model/window/FereastraUsa.h"

// Fills and clears the records of a piece, does the angle arithmetic for its dimensions and turns
// flags and script results into texts. The width must be set before the angles: SetUnghiuri passes
// C_TotalP to LungimeColt and stores both cut lengths, which ColturiAscutite adds up without
// computing them again. For the object of a record the panel takes precedence over the window.
TObjComanda* TObiect_DimDebGen::ObjCom() const {
    if (Pan) return Pan;
    return FerUsa;
}

// The kept texts go into a fresh record that then replaces this one, so a member added later
// returns to its default without being named here.
void TDate_DimDebGen::Reset() {
    TDate_DimDebGen gol;
    gol.PozProfilSimpluRO = PozProfilSimpluRO;
    gol.VariantaPrag = VariantaPrag;
    gol.DenPragScurta = DenPragScurta;
    *this = gol;
}

TDimensiuni_DimDebGen TDimensiuni_DimDebGen::Dreapta(double ALung, double AC_Total) {
    TDimensiuni_DimDebGen dim;
    dim.SetLungimi(ALung);
    dim.C_TotalP = AC_Total;
    dim.UnghiA = dim.UnghiB = 90;
    return dim;
}

void TDimensiuni_DimDebGen::SetLungimi(double ALung) {
    LungP = LungPTotal = LungPInterior = LungP_UnCap = LungPInitial = ALung;
}

void TDimensiuni_DimDebGen::SetUnghiuri(double AUnghiA, double AUnghiB) {
    UnghiA = AUnghiA;
    UnghiB = AUnghiB;
    LungColtA = LungimeColt(UnghiA, C_TotalP);
    LungColtB = LungimeColt(UnghiB, C_TotalP);
}

double TDimensiuni_DimDebGen::ColturiAscutite() const {
    return (UnghiA < 90 ? LungColtA : 0) + (UnghiB < 90 ? LungColtB : 0);
}

double LungimeColt(double Unghi, double C_Total) {
    if (Unghi0sau180sau360(Unghi, 0.01)) return 0; // no saw cuts along the piece: such an end is cut square
    // At 90 the tangent is 0 and so is the length; at 45 and at 135 a width of 80 gives 80.
    return std::abs(std::tan(InRadiani(90 - Unghi)) * C_Total);
}

double LatimeInUnghi(double Latime, double Unghi) {
    return Unghi0sau180sau360(Unghi, 0.01) ? 0 : Latime / std::abs(std::sin(InRadiani(Unghi)));
}

QString MarcajUnghiNestandard(double Unghi, double CelalaltUnghi) {
    // Only 45 may differ from the other end: 90 beside 45 gets the mark. The ends are compared
    // exactly, so 90 beside 90.005 gets it too.
    const bool obisnuit = Unghi45sau90sau270(Unghi, 0.01) && (Unghi == CelalaltUnghi || std::abs(Unghi - 45) <= 0.01);
    return MarcajX(!obisnuit);
}

QString MarcajX(bool Da) { return Da ? u"X"_s : QString(); }

TTipProfilSimplu TipProfilSimpluDupaOrdine(int Ordine) {
    using enum TTipProfilSimplu;
    switch (Ordine) {
    case odToc: return Toc;
    case odPrag: return Prag;
    case odBandou: return Bandou;
    case odStulp: return Stulp;
    case odCcv: return Ccv;
    case odImbinare: return Imbinare;
    case odAdausToc: return AdausToc;
    case odBagheta: return Bagheta;
    case odSupBagheta: return SupBagheta;
    case odSprosInt: return SprosInt;
    case odSprosExt: return SprosExt;
    default: return Nedeterminat;
    }
}

void AdaugaMesajDebitare(TStringTreeNode* Nod, const QString& Mesaj, const QStringList& Valori) {
    if (Nod) Nod->AddChild(FormateazaMesaj(Mesaj, Valori));
}

void RaporteazaScript(const TMesajeScript& Mesaje, const QString& Apelant, TStringTreeNode* Nod,
                      TStringTreeNode* NodWarn) {
    if (!Mesaje.ErrorMsg.isEmpty())
        AdaugaMesajDebitare(Nod, u"%s: %s (at %s in '%s')"_s,
                            {Apelant, Mesaje.ErrorMsg, Mesaje.ErrorPos, Mesaje.ErrorUnit});
    if (!Mesaje.WarningMsg.isEmpty()) AdaugaMesajDebitare(NodWarn, u"%s: %s"_s, {Apelant, Mesaje.WarningMsg});
}
