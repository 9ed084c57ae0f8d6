// One column of controls for each kind of element. A check box is stored under its own name.
#include "production/supervision/watch/SetariWatch.h"

#include "platform/settings/Registru.h"
#include "production/clientcore/NVTalvikWatchBaza.h"
#include "production/supervision/Asezare.h"
#include "production/supervision/GrupConexiune.h"

#include <QCheckBox>
#include <QLabel>
#include <QPlainTextEdit>

namespace {

using B = TNVTalvikWathBaza;

// Describes one column of the tab. The member pointers say which fields of the tracking base
// belong to it, so that the same loops can build, load, store and apply every kind.
struct TFelElement {
    const char *Memo, *Eticheta;
    QString Titlu, Valoare; // of the memo, and where it is stored
    TStringList B::*PosturiFinale;
    const char* BifaVizibil; // null: the list is always shown
    // Null together with BifaVizibil: the constructor tests this one and then uses the other's
    // name.
    bool B::*Vizibil;
};

// The position here is also the column in the tab and the index in FPosturiFinale. Rows may change
// places without losing stored texts, which are found by name, but the names in Valoare must stay.
const TFelElement Feluri[] = {
    {"MemoPosturiFinalFer", "lblPosturiFinalFer", u"Posturi afișate ca final pentru ferestre:"_s, u"MemoPosturiFinal"_s,
     &B::PosturiFinalFer, nullptr, nullptr},
    {"MemoPosturiFinalAcc", "lblPosturiFinalAcc", u"Posturi afișate ca final pentru accesorii:"_s,
     u"MemoPosturiFinalAcc"_s, &B::PosturiFinalAcc, "cbxAccVizibil", &B::AccVizibil},
    {"MemoPosturiFinalTerm", "lblPosturiFinalTerm", u"Posturi afișate ca final pentru termopane:"_s,
     u"MemoPosturiFinalTerm"_s, &B::PosturiFinalTerm, "cbxTermVizibil", &B::TermVizibil},
    {"MemoPosturiFinalRame", "lblPosturiFinalRame", u"Posturi afișate ca final pentru rame:"_s,
     u"MemoPosturiFinalRame"_s, &B::PosturiFinalRame, "cbxRameVizibil", &B::RameVizibil},
    {"MemoPosturiFinalPrUnic", "lblPosturiFinalPrUnic", u"Posturi afișate ca final pentru profile:"_s,
     u"MemoPosturiFinalPrUnic"_s, &B::PosturiFinalPrUnic, "cbxPrUnicVizibil", &B::PrUnicVizibil},
};

} // namespace

TSetariWatch::TSetariWatch(const TSetariConexiune& conexiune, QLayout* limba)
    : FConexiune(new TGrupConexiune(conexiune)) {
    // Registers each box with its field as it is made, so a box created through this is loaded,
    // stored and applied without further code.
    const auto bifa = [this](const char* nume, const QString& text, bool B::*camp) {
        return FBife.emplace_back(Bifa(nume, text), camp).first;
    };
    auto* posturi = new QGridLayout;
    for (const TFelElement& fel : Feluri) {
        // Has to be read before the memo is added below: the count so far is the column, 0 for
        // windows, 1 for accessories.
        const int coloana = int(FPosturiFinale.size());
        QLabel* titlu = Eticheta(fel.Eticheta, fel.Titlu);
        titlu->setWordWrap(true);
        posturi->addWidget(titlu, 0, coloana);
        posturi->addWidget(FPosturiFinale.emplace_back(Memo(fel.Memo)), 1, coloana);
        // Windows have no such box, so their third row stays empty.
        if (fel.Vizibil) posturi->addWidget(bifa(fel.BifaVizibil, u"Afișează lista"_s, fel.Vizibil), 2, coloana);
    }
    QGroupBox* urmarire = Grup("gbUrmarire", u"Urmărire"_s);
    urmarire->setLayout(InColoana(
        {posturi,
         bifa("cbxExAccLivratePeFer", u"Exclude din listă accesoriile livrate pe fereastră"_s, &B::ExAccLivratePeFer),
         bifa("cbxExTermLivratePeFer", u"Exclude din listă termopanele livrate pe fereastră"_s,
              &B::ExTermLivratePeFer)}));
    setLayout(InColoana({InRand({{FConexiune, 1}, Panou(limba)}), urmarire}));
}

void TSetariWatch::CitesteSetari(const TRegistru& registru) {
    for (std::size_t i = 0; i < FPosturiFinale.size(); ++i)
        FPosturiFinale[i]->setPlainText(registru.ReadString(Feluri[i].Valoare, {}));
    // A value that was never stored reads as unchecked. The object name is the key, so renaming a
    // box loses the user's choice.
    for (const auto& [bifa, camp] : FBife) bifa->setChecked(registru.ReadBool(bifa->objectName(), false));
}

void TSetariWatch::ScrieSetari(TRegistru& registru) const {
    for (std::size_t i = 0; i < FPosturiFinale.size(); ++i)
        registru.WriteString(Feluri[i].Valoare, TextMemo(*FPosturiFinale[i]));
    for (const auto& [bifa, camp] : FBife) registru.WriteBool(bifa->objectName(), bifa->isChecked());
}

void TSetariWatch::Completeaza(TSetariConexiune& conexiune) const { FConexiune->Completeaza(conexiune); }

// Applies what the controls show at this moment, stored or not. FBife holds the two exclusions as
// well as the visibility boxes, so one loop covers them all.
void TSetariWatch::Completeaza(TNVTalvikWathBaza& baza) const {
    for (std::size_t i = 0; i < FPosturiFinale.size(); ++i)
        (baza.*Feluri[i].PosturiFinale).SetText(TextMemo(*FPosturiFinale[i]));
    for (const auto& [bifa, camp] : FBife) baza.*camp = bifa->isChecked();
}
