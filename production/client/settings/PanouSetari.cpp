// The panel's groups, each made by one function, and what they are tied to.
#include "production/client/settings/PanouSetari.h"

#include "KSComponents/system/Porturi.h"
#include "KSComponents/text/Limbi.h"
#include "KSComponentsVCL/FunctiiGeneraleVCL.h"
#include "design/definitions/engine/LegaturiProces.h"
#include "platform/base/Formate.h"
#include "platform/desktop/DBGrid.h"
#include "production/client/readers/PorturiDispozitive.h"
#include "production/client/satellites/Sateliti.h"
#include "production/clientcore/TitluriColoane.h"
#include "production/clientcore/desktop/Controale.h"
#include "production/clientcore/desktop/KSComboBox.h"
#include "production/clientcore/desktop/SelectDir.h"
#include "production/clientcore/desktop/TexteFereastra.h"

#include <QButtonGroup>
#include <QCheckBox>
#include <QComboBox>
#include <QDir>
#include <QFileDialog>
#include <QFormLayout>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QPrinterInfo>
#include <QPushButton>
#include <QRadioButton>
#include <QScrollArea>
#include <QSpinBox>

namespace {

// Builds the settings panel and carries values between its controls and the settings. Controls
// tied through a TLegatura write to FSetari as the user edits, report through Schimbat, and leave
// a function in FArata that shows the stored value again. Server, post and final post controls
// take the other route: ArataConexiuneaSiPostul fills them from the data module, and Salveaza
// takes them back. The constructor makes the groups, but the controls hold the stored values only
// after Arata has run.
const char* const TipuriServer[] = {"MySQL", "SQL Server", "PostgreSQL"};

QLabel* Eticheta(const char* nume, const QString& text) {
    auto* eticheta = new QLabel(text);
    eticheta->setObjectName(QLatin1String(nume));
    eticheta->setWordWrap(true);
    return eticheta;
}

QPlainTextEdit* Memo(const char* nume) {
    auto* memo = new QPlainTextEdit;
    memo->setObjectName(QLatin1String(nume));
    memo->setFixedHeight(64);
    return memo;
}

// A text that is longer than its box allows stays whole.
void PuneText(QLineEdit& caseta, const QString& text) {
    // QLineEdit cuts text beyond its maximum length, so the limit grows first: a stored value of
    // 14 characters in a box for 11 raises the limit to 14. It isn't lowered again.
    caseta.setMaxLength(std::max(caseta.maxLength(), int(text.size())));
    caseta.setText(text);
}

// On a list that can't be edited, setCurrentText ignores a text without an item and the previous
// choice would stay, so the item is added first. It remains in the list afterwards.
void Selecteaza(QComboBox& lista, const QString& text) {
    if (lista.findText(text) < 0) lista.addItem(text); // a port or printer that is not there at the moment
    lista.setCurrentText(text);
}

} // namespace

TPanouSetari::TPanouSetari(QWidget* parinte, TDataModuleTalvikClient& dm, TDataSet& cdsTexteSup)
    : QFrame(parinte), FdmTalvikC(dm), FdsTexteSup(&cdsTexteSup) {
    setObjectName(u"pnlSetari"_s);
    setAutoFillBackground(true);
    setFrameShape(QFrame::StyledPanel);
    // Without an explicit hide, a child widget appears together with its parent.
    hide();

    auto* continut = new QWidget;
    auto* coloane = new QHBoxLayout(continut);
    // The outer list holds the columns from left to right. Braces fix the order in which the
    // groups are made, and with it the order of the functions in FArata.
    const std::vector<std::vector<QWidget*>> grupuri{{GrupConexiune(), GrupUrmarire(), GrupTexteSup()},
                                                     {GrupPost(), GrupFerestre()},
                                                     {GrupDispozitive(), GrupContor(), GrupEticheta()}};
    for (const std::vector<QWidget*>& grupurileColoanei : grupuri) {
        auto* coloana = new QVBoxLayout;
        for (QWidget* grup : grupurileColoanei) coloana->addWidget(grup);
        coloana->addStretch();
        coloane->addLayout(coloana, 1);
    }
    auto* derulare = new QScrollArea;
    derulare->setWidget(continut);
    derulare->setWidgetResizable(true);
    derulare->setFrameShape(QFrame::NoFrame);

    auto* salveaza = new QPushButton(u"Salvează și închide"_s);
    salveaza->setObjectName(u"btnSalveazaSiInchide"_s);
    // The button stores nothing itself: whoever sets OnSalveaza decides what happens, and without
    // a handler a click has no effect.
    connect(salveaza, &QPushButton::clicked, this, [this] {
        if (OnSalveaza) OnSalveaza();
    });
    auto* jos = new QHBoxLayout;
    jos->addWidget(Eticheta("lblVer", {}), 1);
    jos->addWidget(salveaza);

    auto* tot = new QVBoxLayout(this);
    tot->addWidget(derulare, 1);
    tot->addLayout(jos);
}

// ---- What ties a control to a setting ----------------------------------------------------------------------------------

template <class T>
TPanouSetari::TLegatura<T> TPanouSetari::Camp(T S::*camp) {
    // The binding keeps only the member pointer, no address inside FSetari, so it stays right when
    // Arata replaces FSetari as a whole.
    return {[camp](const S& s) { return s.*camp; }, [camp](S& s, const T& v) { s.*camp = v; }};
}

// Callers store the new value first, so a handler that reads the settings or the memos finds the
// state after the edit.
void TPanouSetari::Schimbat() {
    if (OnSchimbare) OnSchimbare();
}

QCheckBox* TPanouSetari::Bifa(const char* nume, const QString& text, const TLegatura<bool>& legatura) {
    auto* bifa = new QCheckBox(text);
    bifa->setObjectName(QLatin1String(nume));
    // FSetari is reached through this and read when the function runs, not when the checkbox is
    // made; the same holds for the other entries of FArata.
    FArata.push_back([=, this] { SeteazaCheckFaraClick(*bifa, legatura.Citeste(FSetari)); });
    // clicked comes from the user and not from setting the state in code, so showing the settings
    // doesn't count as a change.
    connect(bifa, &QCheckBox::clicked, this, [=, this](bool v) { legatura.Scrie(FSetari, v), Schimbat(); });
    return bifa;
}

QLineEdit* TPanouSetari::Caseta(const char* nume, const TLegatura<QString>& legatura, int lungime) {
    QLineEdit* caseta = CasetaText(nume, lungime);
    FArata.push_back([=, this] { PuneText(*caseta, legatura.Citeste(FSetari)); });
    // textEdited is silent when setText fills the box, which keeps Arata from writing back and
    // reporting a change.
    connect(caseta, &QLineEdit::textEdited, this,
            [=, this](const QString& v) { legatura.Scrie(FSetari, v), Schimbat(); });
    return caseta;
}

QComboBox* TPanouSetari::Lista(const char* nume, const QStringList& texte, const TLegatura<QString>& legatura) {
    auto* lista = new TKSComboBox;
    // Only the entry for the keyboard is translated; names of ports, printers and languages pass
    // through as they are.
    lista->SetExt_TraduceLocal([](const QString& t) { return t == TipTastatura ? TraduceTextGeneral(t) : t; });
    lista->setObjectName(QLatin1String(nume));
    lista->addItems(texte);
    // Keeps a long printer name from widening the whole column.
    lista->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
    FArata.push_back([=, this] { Selecteaza(*lista, legatura.Citeste(FSetari)); });
    // textActivated is sent for a choice of the user only, not when Selecteaza sets the current
    // text.
    connect(lista, &QComboBox::textActivated, this,
            [=, this](const QString& v) { legatura.Scrie(FSetari, v), Schimbat(); });
    return lista;
}

void TPanouSetari::Optiuni(QBoxLayout* loc, const char* nume, const QStringList& texte,
                           const TLegatura<int>& legatura) {
    // Radio buttons with the same parent exclude one another unless they belong to a group.
    // GrupEticheta puts two sets of options into one box, so each set needs a group of its own.
    auto* grup = new QButtonGroup(this);
    for (int i = 0; i < texte.size(); ++i) {
        auto* buton = new QRadioButton(texte[i]);
        buton->setObjectName(QLatin1String(nume) + QString::number(i));
        grup->addButton(buton, i);
        loc->addWidget(buton);
    }
    FArata.push_back([=, this] {
        // The button's id is its position in texte: a stored 2 picks the third option. A stored
        // number without a button leaves the selection as it was.
        if (QAbstractButton* buton = grup->button(legatura.Citeste(FSetari))) buton->setChecked(true);
    });
    connect(grup, &QButtonGroup::idClicked, this, [=, this](int v) { legatura.Scrie(FSetari, v), Schimbat(); });
}

// ---- The groups --------------------------------------------------------------------------------------------------------

QWidget* TPanouSetari::GrupConexiune() {
    QGroupBox* grup = Grup("gbBazaDeDate", u"Bază de date"_s);
    auto* f = new QFormLayout(grup);
    FTipServer = new QButtonGroup(this);
    // These captions must keep the order of TipuriServer, because the button's id is the index
    // there: the button with id 1 is stored as "SQL Server".
    const QString texte[] = {u"Server MySQL"_s, u"Server Microsoft SQL Server"_s, u"Server PostgreSQL"_s};
    for (int i = 0; i < 3; ++i) {
        auto* buton = new QRadioButton(texte[i]);
        buton->setObjectName(u"rbtnServer%1"_s.arg(i));
        FTipServer->addButton(buton, i);
        f->addRow(buton);
    }
    edtNumeServer = CasetaText("edtNumeServer");
    edtBazaDateNilvo = CasetaText("edtBazaDateNilvo");
    edtPort = CasetaText("edtPort");
    edtUser = CasetaText("edtUser");
    edtParola = CasetaText("edtParola");
    edtParola->setEchoMode(QLineEdit::Password);
    UpDownIntarziere = Numar("UpDownIntarziere", 0, 3600);
    f->addRow(Eticheta("lblNumeServer", u"Server"_s), edtNumeServer);
    f->addRow(Eticheta("lblBazaDateNilvo", u"Bază de date Nilvo"_s), edtBazaDateNilvo);
    f->addRow(Eticheta("lblPort", u"Port (0 pentru implicit)"_s), edtPort);
    f->addRow(Eticheta("lblUser", u"Utilizator"_s), edtUser);
    f->addRow(Eticheta("lblParola", u"Parolă"_s), edtParola);
    f->addRow(Eticheta("lblIntarziere", u"Întârziere la conectare"_s), UpDownIntarziere);

    const QStringList& limbi = FdmTalvikC.LimbiUnicodeV2();
    // The list shows native names while the setting holds the ASCII name, so the two functions
    // convert in opposite directions.
    QComboBox* limba = Lista("cbxLimba", limbi,
                             {[limbi](const S& s) {
                                  const QString nume = NumeLimbaNativ(s.Limba);
                                  // A stored language that the list lacks shows as the first
                                  // entry; the setting itself changes only when the user picks
                                  // one. With an empty list the name is shown unchanged, since
                                  // first() needs at least one entry.
                                  return limbi.isEmpty() || limbi.contains(nume) ? nume : limbi.first();
                              },
                              [](S& s, const QString& v) { s.Limba = NumeLimbaASCII(v); }});
    f->addRow(Eticheta("lblLimba", u"Limbă"_s), limba);
    return grup;
}

QWidget* TPanouSetari::GrupUrmarire() {
    QGroupBox* grup = Grup("gbUrmarire", u"Urmărire"_s);
    auto* v = new QVBoxLayout(grup);
    MemoPosturiFinalFer = Memo("MemoPosturiFinalFer");
    MemoPosturiFinalAcc = Memo("MemoPosturiFinalAcc");
    v->addWidget(Eticheta("lblPosturiFinalFer", u"Posturi afișate ca final pentru ferestre:"_s));
    v->addWidget(MemoPosturiFinalFer);
    v->addWidget(Eticheta("lblPosturiFinalAcc", u"Posturi afișate ca final pentru accesorii:"_s));
    v->addWidget(MemoPosturiFinalAcc);
    // Schimbat only announces the edit. The memo texts are not part of FSetari; PosturiFinalFer
    // and PosturiFinalAcc read them from the controls.
    for (QPlainTextEdit* memo : {MemoPosturiFinalFer, MemoPosturiFinalAcc})
        connect(memo, &QPlainTextEdit::textChanged, this, [this] { Schimbat(); });
    return grup;
}

QWidget* TPanouSetari::GrupPost() {
    QGroupBox* grup = Grup("gbPost", u"Post de lucru"_s);
    auto* f = new QFormLayout(grup);
    // The upper bound given here is replaced whenever ArataConexiuneaSiPostul fills the box.
    UpDownPost = Numar("UpDownPost", 1, 1);
    // The lengths limit typing only; PuneText raises them when a stored value is longer.
    edtStatie = CasetaText("edtStatie", 20);
    edtLocatie = CasetaText("edtLocatie", 11);
    f->addRow(Eticheta("lblPost", u"Nr. post de lucru"_s), UpDownPost);
    f->addRow(Eticheta("lblStatie", u"Cod stație"_s), edtStatie);
    f->addRow(Eticheta("lblLocatie", u"Locație"_s), edtLocatie);
    return grup;
}

// The toggle of each satellite, and below it what its window is told.
QWidget* TPanouSetari::GrupFerestre() {
    auto* grup = new QGroupBox;
    auto* v = new QVBoxLayout(grup);
    const auto adaugaRand = [v](const char* nume, const QString& text, QWidget* control) {
        auto* rand = new QHBoxLayout;
        rand->setContentsMargins(24, 0, 0, 0);
        rand->addWidget(Eticheta(nume, text));
        rand->addWidget(control, 1);
        v->addLayout(rand);
    };
    const auto adaugaOptiuni = [this, v](const char* nume, const QStringList& texte, const TLegatura<int>& legatura) {
        auto* loc = new QVBoxLayout;
        loc->setContentsMargins(24, 0, 0, 0);
        Optiuni(loc, nume, texte, legatura);
        v->addLayout(loc);
    };
    for (const TTipSatelit& tip : Sateliti()) {
        // A row with a null Comutator, such as FormFormular, has no switch for the user.
        if (!tip.Comutator) continue;
        const QString comutator = QLatin1String(tip.Comutator);
        // There is no bool for each window: Ferestre holds the names of the toggles that are on,
        // and the checkbox tests, adds or removes its own name.
        QCheckBox* bifa = Bifa(tip.Comutator, QString::fromUtf8(tip.Eticheta),
                               {[comutator](const S& s) { return s.Ferestre.contains(comutator); },
                                [comutator](S& s, bool da) {
                                    if (da)
                                        s.Ferestre.insert(comutator);
                                    else
                                        s.Ferestre.remove(comutator);
                                }});
        v->addWidget(bifa);
        // The extra options are found by the toggle's name, so renaming a Comutator in the table
        // without changing it here would make them vanish from the panel.
        if (comutator == u"cbxDocument"_s) {
            // Names count from 1 and the array from 0: cbxPrinterDoc1 edits PrinterDoc[0]. The
            // list starts with the empty entry for the default printer; CompleteazaListe adds the
            // installed ones through FPrinterDoc.
            for (std::size_t i = 0; i < FSetari.PrinterDoc.size(); ++i) {
                const QString nr = QString::number(i + 1);
                // The buffer behind qPrintable lives only until the statement ends. That is
                // enough, because Lista turns the name into a QString at once and its lambdas
                // don't keep the pointer.
                FPrinterDoc.push_back(Lista(qPrintable(u"cbxPrinterDoc"_s + nr), {QString()},
                                            {[i](const S& s) { return s.PrinterDoc[i]; },
                                             [i](S& s, const QString& t) { s.PrinterDoc[i] = t; }}));
                adaugaRand(qPrintable(u"lblPrinterDoc"_s + nr), u"Doc"_s + nr, FPrinterDoc.back());
            }
            adaugaRand("lblPrintDocXAuto", u"Document tipărit automat la înregistrarea citirii"_s,
                       Lista("cbxPrintDocXAuto", {QString(), u"1"_s, u"2"_s, u"3"_s}, Camp(&S::PrintDocXAuto)));
        } else if (comutator == u"cbxTabel"_s) {
            // Both flags are written so that they stay opposite: option 1 sets TabelCuTermopane
            // and clears TabelDinCampuri, option 0 does the reverse. Only TabelCuTermopane decides
            // what is shown.
            adaugaOptiuni("rbtnTabel", {u"Tabel din câmpuri cu tabele"_s, u"Tabel cu termopane ale ferestrei"_s},
                          {[](const S& s) { return int(s.TabelCuTermopane); },
                           [](S& s, int i) { s.TabelCuTermopane = i == 1, s.TabelDinCampuri = i == 0; }});
        } else if (comutator == u"cbxTabelBuffer"_s) {
            // The setting is a number and the box holds text: "12" is stored as 12, and text that
            // can't be read as a whole number as 0. Salveaza checks the number against the plant's
            // posts when connected.
            QLineEdit* post = Caseta("edtBufferFerIntrePosturi_NrPost",
                                     {[](const S& s) { return QString::number(s.BufferNrPost); },
                                      [](S& s, const QString& t) { s.BufferNrPost = TextInIntreg(t).value_or(0); }},
                                     3);
            adaugaRand("lblBufferNrPost", u"Număr post"_s, post);
            adaugaRand("lblBufferStatie", u"Stație"_s,
                       Caseta("edtBufferFerIntrePosturi_Statie", Camp(&S::BufferStatie), 11));
        } else if (comutator == u"cbxSetareText"_s) {
            adaugaRand("lblPrefixModifText20", u"Prefix"_s,
                       Caseta("edtPrefixModifText20", Camp(&S::PrefixModifText20), 11));
        } else if (comutator == u"cbxCentralizator"_s) {
            // The first option means CentrComenzi, so the bool is inverted on its way to the
            // index: true shows option 0, false option 1.
            adaugaOptiuni(
                "rbtnCentr", {u"Comenzi"_s, u"Cicluri producție"_s},
                {[](const S& s) { return int(!s.CentrComenzi); }, [](S& s, int i) { s.CentrComenzi = i == 0; }});
        } else if (comutator == u"cbxTabelTipContorCitiri"_s) {
            // The window with the reading counters can't be switched while counting goes by
            // station. As an entry of FArata this runs again when GrupContor changes that setting.
            FArata.push_back([this, bifa] { bifa->setEnabled(!FSetari.VerificaPerStatie); });
        }
    }
    return grup;
}

QWidget* TPanouSetari::GrupDispozitive() {
    QGroupBox* grup = Grup("gbDispozitiv", u"Dispozitiv citire"_s);
    auto* v = new QVBoxLayout(grup);
    // The keyboard is the only entry at first; CompleteazaListe appends the ports.
    dscboxInputPort = Lista("dscboxInputPort", {TipTastatura}, Camp(&S::PortCititor));
    v->addWidget(dscboxInputPort);

    // A path that is typed or chosen.
    const auto adaugaCale = [this, v](const char* nume, const QString& text, QString S::*camp, auto alege) {
        QLineEdit* caseta = Caseta(nume, Camp(camp));
        auto* buton = new QPushButton(u"…"_s);
        // Skips the three letters of the prefix: edtFisierSunetOK gives btnFisierSunetOK. A name
        // passed to adaugaCale must therefore begin with a prefix of that length.
        buton->setObjectName(u"btn"_s + QLatin1String(nume + 3));
        buton->setFixedWidth(36);
        // Everything is captured by value, since the parameters of adaugaCale are gone by the time
        // the button is clicked.
        connect(buton, &QPushButton::clicked, this, [=, this] {
            const QString cale = alege(this, FSetari.*camp);
            // An empty path means that the user gave up, and the setting stays as it was. To clear
            // a path, the user empties the box.
            if (cale.isEmpty()) return;
            FSetari.*camp = cale;
            // setText doesn't send textEdited, so the setting is written and the change reported
            // by hand.
            caseta->setText(cale);
            Schimbat();
        });
        auto* rand = new QHBoxLayout;
        rand->addWidget(caseta, 1);
        rand->addWidget(buton);
        v->addWidget(Eticheta(qPrintable(u"lbl_"_s + QLatin1String(nume)), text));
        v->addLayout(rand);
    };
    adaugaCale("edtFisierSunetOK", u"Fișier de sunet la înregistrarea citirii:"_s, &S::FisierSunetOK,
               [](QWidget* w, const QString& acum) { return QFileDialog::getOpenFileName(w, {}, acum); });
    adaugaCale("edtCaleFisierBarcodeTXT", u"Cale salvare fișier Barcode.txt la fiecare citire"_s,
               &S::CaleFisierBarcodeTXT, [this](QWidget* w, const QString& acum) {
                   TFormSelectDir forma(w);
                   forma.sSelectedPath = acum.isEmpty() ? QDir::currentPath() : acum;
                   // The dialog is made anew for each choice, so it has to be translated here each
                   // time.
                   TraduceFereastra(forma, FdmTalvikC.TrsEngV2());
                   return forma.exec() == QDialog::Accepted ? forma.sSelectedPath : QString();
               });
    v->addWidget(Bifa("cbxDoiUtilizatoriSimultan", u"Permite conectarea simultan a doi utilizatori"_s,
                      Camp(&S::DoiUtilizatoriSimultan)));
    return grup;
}

QWidget* TPanouSetari::GrupContor() {
    QGroupBox* grup = Grup("gbContor", u"Afișare contor Citiri"_s);
    auto* v = new QVBoxLayout(grup);
    v->addWidget(Bifa("cbxVerifSiPostSecLaContorCitiri", u"Verifică și citirea secundară (utilizatorul 2)"_s,
                      Camp(&S::VerificaSiPostSecundar)));
    v->addWidget(Bifa("cbxVerifPerStatieLaContorCitiri", u"Verifică per stație (nu per utilizator)"_s,
                      {[](const S& s) { return s.VerificaPerStatie; },
                       [this](S& s, bool da) {
                           // Counting by station excludes the window with the reading counters, so
                           // its toggle is taken out of Ferestre. Switching back to counting by
                           // user doesn't put it in again.
                           s.VerificaPerStatie = da;
                           if (da) s.Ferestre.remove(u"cbxTabelTipContorCitiri"_s);
                           // Shows all bound controls again, because the toggle in GrupFerestre
                           // must lose its tick and become disabled. Bifa calls Schimbat only
                           // after this function, so the handler sees both changes together.
                           for (const auto& arata : FArata) arata();
                       }}));

    QLineEdit* coeficient = CasetaText("edtCoefMulAfisCitiri");
    FArata.push_back([=, this] { coeficient->setText(FloatInText(FSetari.CoefMulAfisCitiri, FormatSettings())); });
    connect(coeficient, &QLineEdit::textEdited, this, [=, this](const QString& text) {
        const std::optional<double> v = TextInFloat(text, FormatSettings());
        // Unreadable text is replaced by the last stored value, without a report. An empty box is
        // allowed, so that a new number can be typed, and counts as 1. With 2 stored, clearing the
        // box stores 1, and typing 3 then stores 3.
        if (!v && !text.isEmpty()) return coeficient->setText(FloatInText(FSetari.CoefMulAfisCitiri, FormatSettings()));
        FSetari.CoefMulAfisCitiri = v.value_or(1);
        Schimbat();
    });
    auto* rand = new QHBoxLayout;
    rand->addWidget(Eticheta("lblCoefMulAfisCitiri", u"Coeficient de multiplicare:"_s));
    rand->addWidget(coeficient, 1);
    v->addLayout(rand);

    v->addWidget(Eticheta("lblContorizare", u"Contorizare"_s));
    // The position is the stored value: 0 counts readings, 1 labour hours, 2 labour price.
    // Changing the order would change what existing settings mean.
    Optiuni(v, "rbtnContor", {u"Număr de citiri"_s, u"Ore de manoperă"_s, u"Preț manoperă"_s},
            Camp(&S::TipTotalCitiri));
    return grup;
}

QWidget* TPanouSetari::GrupEticheta() {
    QGroupBox* grup = Grup("gbEticheta", u"Tipărire etichetă în mod automat"_s);
    auto* v = new QVBoxLayout(grup);
    v->addWidget(Eticheta("lblMachetaEticheta", u"Machetă etichetă"_s));
    // Here too the position is stored: 0 prints no label, 2 means "Etichetă text 2".
    Optiuni(v, "rbtnEticheta", {u"Nici o etichetă"_s, u"Etichetă text 1"_s, u"Etichetă text 2"_s, u"Etichetă text 3"_s},
            Camp(&S::EtichetaText));
    v->addWidget(Eticheta("lblModTiparire", u"Mod tipărire"_s));
    Optiuni(v, "rbtnModTiparire", {u"Direct pe portul"_s, u"Text simplu la imprimanta implicită"_s},
            {[](const S& s) { return int(s.EticImprImplicita); }, [](S& s, int i) { s.EticImprImplicita = i == 1; }});
    dscboxPrinterPort = Lista("dscboxPrinterPort", {QString()}, Camp(&S::PortEticheta));
    dscboxPrinterPort->setToolTip(u"Imprimantele pe USB sunt primele în listă"_s);
    v->addWidget(dscboxPrinterPort);
    return grup;
}

QWidget* TPanouSetari::GrupTexteSup() {
    QGroupBox* grup = Grup("gbTexteSup", u"Texte suplimentare pe etichetele din documente"_s);
    auto* grila = new TDBGrid;
    grila->setObjectName(u"dbgTexteSup"_s);
    grila->setFixedHeight(150);
    // The grid works on the dataset itself, so these texts pass through neither FSetari nor
    // FArata.
    grila->SetDataSource(&FdsTexteSup);
    // The column is looked up once the grid has its data source, and a null result is tolerated.
    if (TGridColumn* variabila = grila->FindColumn(u"Variabila"_s)) variabila->SetPickList({u"date"_s, u"time"_s});
    (new QVBoxLayout(grup))->addWidget(grila);
    return grup;
}

void TPanouSetari::LimbaSchimbata() {
    PuneTitluri(*FdsTexteSup.DataSet(), FdmTalvikC.TrsEngV2());
    // The cast relies on GrupTexteSup giving this name to a TDBGrid; the lookup has no check for
    // null, so the two names must change together.
    auto& grila = static_cast<TDBGrid&>(*findChild<QWidget*>(u"dbgTexteSup"_s));
    // The titles are in another language now, so each column goes back to the default width of its
    // field; widths set before are lost.
    for (int i = 0; i < grila.ColumnCount(); ++i)
        grila.Column(i).SetWidth(grila.DefaultWidth(grila.Column(i).FieldName()));
}

// ---- Showing and storing -----------------------------------------------------------------------------------------------

void TPanouSetari::CompleteazaListe() {
    // exchange returns the old flag, so the lists are completed at the first Arata only. Without
    // it, every showing would append all ports and printers again.
    if (std::exchange(FListeComplete, true)) return;
    dscboxInputPort->addItems(PorturiCititor());
    dscboxPrinterPort->addItems(PorturiImprimanta());
    const QStringList imprimante = QPrinterInfo::availablePrinterNames();
    for (QComboBox* lista : FPrinterDoc) lista->addItems(imprimante);
}

void TPanouSetari::Arata(const TSetariLocale& setari) {
    FSetari = setari;
    // Must come before the functions in FArata: Selecteaza would otherwise add the stored port or
    // printer as missing, and the full list would then bring it a second time.
    CompleteazaListe();
    ArataConexiuneaSiPostul();
    for (const auto& arata : FArata) arata();
}

void TPanouSetari::ArataConexiuneaSiPostul() {
    const TSetariConexiune& c = FdmTalvikC.NVConn().Setari;
    // An exclusive group doesn't let its checked button be unchecked. With exclusion off, an
    // unknown server type can leave all three empty.
    FTipServer->setExclusive(false);
    for (int i = 0; i < 3; ++i) FTipServer->button(i)->setChecked(c.ServerType == QLatin1String(TipuriServer[i]));
    FTipServer->setExclusive(true);
    edtNumeServer->setText(c.HostN);
    edtBazaDateNilvo->setText(c.Database);
    // Only the database port is shown, the last in the list. Salveaza replaces what follows the
    // last comma: from "7000,8000,3306" and a typed 3307 it makes "7000,8000,3307". A list without
    // a comma is replaced whole, and unreadable text becomes 0.
    edtPort->setText(QString::number(ParseazaPorturi(c.PortList).Port));
    edtUser->setText(c.UserN);
    edtParola->setText(c.Password);
    UpDownIntarziere->setValue(c.IntarzierePornire);

    // A number beyond the plant's posts is refused when it is saved. The box itself would drop a digit without a word.
    UpDownPost->setMaximum(9999);
    UpDownPost->setValue(FdmTalvikC.NrPost());
    PuneText(*edtStatie, FdmTalvikC.NumeStatie());
    PuneText(*edtLocatie, FdmTalvikC.Locatie());
    // textChanged is also sent when code sets the text, unlike textEdited, so the signals are
    // blocked to keep mere showing from being reported as a change.
    const QSignalBlocker b1(MemoPosturiFinalFer), b2(MemoPosturiFinalAcc);
    MemoPosturiFinalFer->setPlainText(FdmTalvikC.MemoPosturiFinalFer);
    MemoPosturiFinalAcc->setPlainText(FdmTalvikC.MemoPosturiFinalAcc);
}

void TPanouSetari::Salveaza() {
    // The post numbers are checked before anything is assigned, so a refusal leaves the connection
    // and the data module untouched.
    TNVConnection& con = FdmTalvikC.NVConn();
    // Without a connection the plant's number of posts is not known.
    if (con.Connected())
        for (const int post : {UpDownPost->value(), FSetari.BufferNrPost}) con.VerificaNrPost(post);
    // A copy to return to if storing fails, because the new values go straight into the live
    // connection settings.
    const TSetariConexiune inainte = con.Setari;
    TSetariConexiune& c = con.Setari;
    const int tip = FTipServer->checkedId();
    // checkedId is -1 when no button is checked, which must not be used as an index; the type is
    // then stored empty.
    c.ServerType = tip < 0 ? QString() : QLatin1String(TipuriServer[tip]);
    c.HostN = edtNumeServer->text();
    c.Database = edtBazaDateNilvo->text();
    c.UserN = edtUser->text();
    c.Password = edtParola->text();
    c.IntarzierePornire = UpDownIntarziere->value();
    // The ports that are knocked before the database port stay.
    c.PortList =
        c.PortList.left(c.PortList.lastIndexOf(u',') + 1) + QString::number(TextInIntreg(edtPort->text()).value_or(0));
    try {
        con.SaveSettings(false);
    } catch (...) {
        // Puts the old settings back so that the connection doesn't go on with values that were
        // not stored. The exception then travels on, and the post's settings below stay unchanged.
        con.Setari = inainte;
        throw;
    }
    // The post's values are set one after another and stored together by the SaveSettings at the
    // end, so a new one belongs before that call.
    FdmTalvikC.SetNrPost(UpDownPost->value());
    FdmTalvikC.MemoPosturiFinalFer = PosturiFinalFer();
    FdmTalvikC.MemoPosturiFinalAcc = PosturiFinalAcc();
    FdmTalvikC.SetNumeStatie(edtStatie->text());
    FdmTalvikC.SetLocatie(edtLocatie->text());
    FdmTalvikC.SaveSettings();
}

// Read from the memo itself, so the text is current even before Salveaza has handed it to the data
// module.
QString TPanouSetari::PosturiFinalFer() const { return MemoPosturiFinalFer->toPlainText(); }
QString TPanouSetari::PosturiFinalAcc() const { return MemoPosturiFinalAcc->toPlainText(); }
