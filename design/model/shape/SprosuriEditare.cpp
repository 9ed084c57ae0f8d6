// The edit boxes of the selected glazing bar: what is typed into them moves the bar or its ends.
#include "KSComponents/drawing/EditButtonRight.h"
#include "KSComponents/text/Numere.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/shape/Sprosuri.h"
#include "platform/base/Formate.h"

namespace {

constexpr quint16 TastaEnter = 13;

// Boxes are recognised by Name, not by address, and a box that is not linked matches nothing.
bool Este(const TEditButtonRight& edit, const TEditButtonRight* legat) { return legat && legat->Name == edit.Name; }

} // namespace

void TSprosuri::Leaga(TEditButtonRight*& Legat, TEditButtonRight* Edit, bool CuButon) {
    // On unlinking, the old box loses its handlers; the click handler is touched only if this kind
    // of link sets one.
    if (!Edit && Legat) {
        Legat->OnKeyDown = nullptr;
        if (CuButon) Legat->FOnButtonClick = nullptr;
    }
    Legat = Edit;
    if (!Edit) return;

    // One shared holder of the pointer serves all the linked boxes and is created at the first
    // link.
    if (!FPentruEdituri) FPentruEdituri = std::make_shared<TSprosuri*>(this);
    // The handlers keep only a weak reference. Once the holder is released, lock() returns nothing
    // and a key or click in a box that still exists has no effect.
    const std::weak_ptr<TSprosuri*> sprosuri = FPentruEdituri;
    Edit->OnKeyDown = [sprosuri](TEditButtonRight& sender, quint16& tasta) {
        if (const auto vii = sprosuri.lock()) (*vii)->EditCotaKeyDown(sender, tasta);
    };
    if (CuButon)
        Edit->FOnButtonClick = [sprosuri](TEditButtonRight& sender) {
            if (const auto vii = sprosuri.lock()) (*vii)->EditMargButtonClick(sender);
        };
}

void TSprosuri::EditCotaKeyDown(TEditButtonRight& Sender, quint16& Key) {
    if (Key != TastaEnter) return;
    if (ItemIndexInRange(FNrSprosSel)) {
        // Text that is not a whole number becomes -1, which both functions below refuse, putting
        // the current value back.
        const int valoare = TextInIntreg(Sender.GetText()).value_or(-1);
        if (Este(Sender, FEditMarg1) || Este(Sender, FEditMarg2))
            AplicaMarginea(Sender, valoare);
        else
            AplicaPozitia(Sender, valoare);
    }
    // The redraw follows each Enter, even when the value was refused or no bar is selected.
    if (FVarDefO->DesenPaintBoxRefresh) FVarDefO->DesenPaintBoxRefresh();
}

// Each of the four position boxes measures from an edge or a neighbour, forwards or backwards.
void TSprosuri::AplicaPozitia(TEditButtonRight& Sender, int Valoare) {
    TSpros& spros = FItem[FNrSprosSel];
    const double intindere = Intindere(spros.Oriz);
    const bool deLaVecin = Este(Sender, FEditCota1Sp) || Este(Sender, FEditCota2Sp);
    // A neighbour's box is usable only while its Tag, written when the dimensions were drawn, is
    // still the index of a bar. Any other box must be one of the two that measure from the edges.
    if (deLaVecin ? !ItemIndexInRange(Sender.Tag) : !Este(Sender, FEditCota) && !Este(Sender, FEditCota2)) return;
    const int sens = Este(Sender, FEditCota2) || Este(Sender, FEditCota2Sp) ? -1 : 1;
    // Boxes that measure backwards start from the next bar or the far edge, the others from the
    // previous bar or zero. On an extent of 1000, typing 400 in FEditCota2 gives 600; typing 250
    // in FEditCota1Sp beside a bar at 300 gives 550.
    const double reper = deLaVecin ? FItem[Sender.Tag].CotaT : sens < 0 ? intindere : 0;

    const double cota = reper + sens * double(Valoare);
    // A refused or unchanged value is replaced by the present distance: for a bar at 600 measured
    // back from 1000, the box shows 400 again.
    if (Valoare == -1 || cota <= -1 || cota == spros.CotaT || cota >= intindere)
        return Sender.SetValueMM(RoundSigur(sens * (spros.CotaT - reper)));
    spros.CotaT = cota;
    // Has to come after the new position is stored, because it is given only the index of the bar.
    CalculeazaInt1Int2Sp(FNrSprosSel);
    MarcheazaFereastra();
}

void TSprosuri::AplicaMarginea(TEditButtonRight& Sender, int Valoare) {
    TSpros& spros = FItem[FNrSprosSel];
    const bool capatul1 = Este(Sender, FEditMarg1);
    double& margine = capatul1 ? spros.Marg1 : spros.Marg2;
    // The length left once the other margin is taken off. From Int1 0 to Int2 600 with the other
    // margin 50 there remain 550, so 549 is accepted and 550 is not, which keeps some length of
    // bar.
    const double loc = spros.Int2 - spros.Int1 - (capatul1 ? spros.Marg2 : spros.Marg1);
    if (Valoare < 0 || Valoare == margine || Valoare >= loc) return Sender.SetValueMM(RoundSigur(margine));
    margine = Valoare;
    MarcheazaFereastra();
}

void TSprosuri::EditMargButtonClick(TEditButtonRight& Sender) {
    const bool capatul1 = Este(Sender, FEditMarg1);
    if (ItemIndexInRange(FNrSprosSel) && (capatul1 || Este(Sender, FEditMarg2))) {
        TSpros& spros = FItem[FNrSprosSel];
        std::vector<double> traverse;
        // Only perpendicular bars strictly between the present ends count; one exactly at an end
        // is left out.
        for (const TSpros& altul : FItem)
            if (altul.Oriz != spros.Oriz && spros.Capat1() < altul.Cota && altul.Cota < spros.Capat2())
                traverse.push_back(altul.Cota);

        if (traverse.empty()) {
            Sender.SetValueMM(RoundSigur(capatul1 ? spros.Marg1 : spros.Marg2));
        } else {
            // Each end is drawn back to the crossing nearest to it. With Int1 0, Int2 1000 and
            // crossings at 300 and 700, the first margin becomes 300 and the second 1000 - 700 =
            // 300.
            if (capatul1)
                spros.Marg1 = std::ranges::min(traverse) - spros.Int1;
            else
                spros.Marg2 = spros.Int2 - std::ranges::max(traverse);
            MarcheazaFereastra();
        }
    }
    if (FVarDefO->DesenPaintBoxRefresh) FVarDefO->DesenPaintBoxRefresh();
}
