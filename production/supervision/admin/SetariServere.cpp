// One group of controls for each server.
#include "production/supervision/admin/SetariServere.h"

#include "KSComponents/text/ListeTexte.h"
#include "platform/service/ServiceManager.h"
#include "production/supervision/Asezare.h"

#include <QButtonGroup>
#include <QCheckBox>
#include <QDesktopServices>
#include <QGroupBox>
#include <QLabel>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QSpinBox>
#include <QUrl>

namespace {

// The first is the highest port number TCP allows. The second is fixed: it is shown to the user
// but is not a setting.
constexpr int PortMaxim = 65535, PortTerminale = 57001;

// Captions at the left, which may take several lines, and numbers at the right.
QLayout* Formular(std::initializer_list<std::pair<QLabel*, QSpinBox*>> randuri) {
    auto* formular = new QGridLayout;
    // The captions take all the spare width, and wrap when even that is too little; the numbers
    // keep their own.
    formular->setColumnStretch(0, 1);
    // The row advances only in the second addWidget, so a caption and its number share one row.
    for (int rand = 0; const auto& [eticheta, numar] : randuri) {
        eticheta->setWordWrap(true);
        formular->addWidget(eticheta, rand, 0);
        formular->addWidget(numar, rand++, 1);
    }
    return formular;
}

QGroupBox* GrupCu(const char* nume, const QString& titlu, QLayout* continut) {
    QGroupBox* grup = Grup(nume, titlu);
    grup->setLayout(continut);
    return grup;
}

} // namespace

// Each control is filled from FLaStart when it is made, and leaves in FCitiri a function that
// reads it back. Completeaza runs these functions, so a setting added through the helpers below is
// both shown and saved without further code.
TSetariServere::TSetariServere(const TSetariConexiune& setari, int nrMaxPosturi, std::function<void(bool)> salveaza)
    : FLaStart(setari), FSalveaza(std::move(salveaza)) {
    QPushButton* btnSalveaza = Buton("btnSalveazaServere", u"Salvează setările pentru serverele Web"_s, [this] {
        // The user's settings are saved before the machine's. A refusal of the first is raised,
        // and the second is then not tried.
        FSalveaza(false);
        FSalveaza(true);
    });
    QLabel* avertisment =
        EtichetaIngrosata("lblPeServer", u"Această salvare a setărilor trebuie făcută pe server !!!"_s);
    setLayout(InColoana({InRand({btnSalveaza, avertisment}),
                         {GrupGestMobSrv(nrMaxPosturi), 1},
                         {InRand({{GrupWebServer(), 1}, {GrupClientSrv(), 1}}), 1}}));
}

void TSetariServere::Completeaza(TSetariConexiune& setari) const {
    // Only fields that have a control here are written; the rest of setari keeps its values.
    for (const auto& citeste : FCitiri) citeste(setari);
}

// ---- Controls ----------------------------------------------------------------------------------------------------------

QSpinBox* TSetariServere::CasetaNumar(const char* nume, int S::*camp, int minim, int maxim) {
    QSpinBox* numar = Numar(nume, minim, maxim);
    // QSpinBox forces the value into its range, and the next save stores the result. With limits
    // of 1 and 2000, a stored 0 is shown and saved as 1, and 5000 as 2000.
    numar->setValue(FLaStart.*camp);
    // The pointers are captured by value, since the parameters end with this call. The function
    // may run only while the control exists.
    FCitiri.push_back([=](S& setari) { setari.*camp = numar->value(); });
    return numar;
}

template <class T>
QLayout* TSetariServere::CasetaLinii(const char* nume, const QString& titlu, T S::*camp) {
    QPlainTextEdit* memo = Memo(nume);
    // The choice is made at compile time, as the two kinds of field need different conversions: a
    // QString takes the memo's text whole, another type is built from it by ListaDinText. Both are
    // read only when saving.
    if constexpr (std::is_same_v<T, QString>) {
        memo->setPlainText(FLaStart.*camp);
        FCitiri.push_back([=](S& setari) { setari.*camp = TextMemo(*memo); });
    } else {
        memo->setPlainText(TextListaFaraRandNou(FLaStart.*camp));
        FCitiri.push_back([=](S& setari) { setari.*camp = ListaDinText(TextMemo(*memo)); });
    }
    return InColoana({Eticheta("lbl" + QByteArray(nume), titlu), {memo, 1}});
}

// The texts stand in the order of the stored numbers; any other number chooses the first.
template <class T>
QGroupBox* TSetariServere::Alegere(const char* nume, const QString& titlu, const QStringList& texte, T S::*camp) {
    QBoxLayout* coloana = InColoana({});
    QButtonGroup* optiuni = Optiuni(*coloana, QLatin1String(nume), texte);
    const int stocat = int(FLaStart.*camp);
    // Button ids are used as positions in the list. With five texts, a stored 4 checks the last
    // and a stored 7 the first, and saving then writes 0 in place of that 7.
    optiuni->button(stocat >= 0 && stocat < texte.size() ? stocat : 0)->setChecked(true);
    // One option is checked from the start, so checkedId() does not give the -1 of an empty
    // choice. The cast serves number and enumeration fields alike.
    FCitiri.push_back([=](S& setari) { setari.*camp = T(optiuni->checkedId()); });
    return GrupCu(nume, titlu, coloana);
}

// ---- The servers -------------------------------------------------------------------------------------------------------

QWidget* TSetariServere::GrupGestMobSrv(int nrMaxPosturi) {
    // Minimum and maximum are equal and the box is disabled, so it can only display the port. It
    // adds nothing to FCitiri, and saving passes it by.
    QSpinBox* portTerminale = Numar("edtPortDispozitivMobil", PortTerminale, PortTerminale);
    portTerminale->setEnabled(false);
    QLayout* numere =
        Formular({{Eticheta("lblPortGestMobSrv", u"Port interfață în browser"_s),
                   CasetaNumar("edtPortGestMobSrv", &S::PortGestMobSrv, 0, PortMaxim)},
                  {Eticheta("lblTimeoutGestMobSrv", u"Minute timeout în browser"_s),
                   CasetaNumar("edtTimeoutGestMobSrv", &S::GestMobSrv_SessionTimeout, 1, 2000)},
                  {Eticheta("lblPortDispozitivMobil", u"Port dispozitiv mobil"_s), portTerminale},
                  {Eticheta("lblPostGestMobSrv", u"Număr post Talvik"_s),
                   CasetaNumar("edtPostGestMobSrv", &S::NumarPostGestMobSrv, 0, nrMaxPosturi)},
                  {Eticheta("lblPostRefuzLivrare",
                            u"Număr post Talvik care trebuie să fie obligatoriu marcat ca să permită livrarea"_s),
                   CasetaNumar("edtPostRefuzLivrare", &S::NumarPostRefuzLivrareGestMobSrv, 0, nrMaxPosturi)}});

    QCheckBox* doarTocul = Bifa("cbxDoarCodBareToc", u"La ferestre acceptă doar codul de bare al tocului"_s);
    doarTocul->setChecked(FLaStart.LaFerUsaDoarCodBareTocGestMobSrv);
    // No helper covers a yes/no setting, so this one registers its own reader; without it the box
    // would be shown but never saved.
    FCitiri.push_back([=](S& setari) { setari.LaFerUsaDoarCodBareTocGestMobSrv = doarTocul->isChecked(); });
    QLayout* serii =
        CasetaLinii("MemoSeriiExceptate", u"Serii de profile exceptate"_s, &S::SeriiExceptateCodbareTocGestMob);
    QGroupBox* locatii =
        GrupCu("gbLocatii", u"Coduri de bare pentru locații"_s,
               InRand({{CasetaLinii("MemoPrefixeLocatii", u"Prefixe acceptate"_s, &S::PrefixeLocatii), 1},
                       {CasetaLinii("MemoSufixeLocatii", u"Sufixe acceptate"_s, &S::SufixeLocatii), 1}}));

    // The position of a text is the number stored, from 0 for the first to 4 for the last. A new
    // order belongs at the end, as inserting or moving one would change the meaning of settings
    // already saved.
    QGroupBox* ordinea = Alegere("rgAfisProdLiv", u"Ordinea afișării produselor pentru livrare"_s,
                                 {u"Locație, CodIntern, Produs"_s, u"Locație, Nume, Produs"_s, u"CodIntern, Produs"_s,
                                  u"Locație, CodUnicOferta, Produs"_s, u"CodUnicOferta, Produs"_s},
                                 &S::AfisProdLiv);
    // Stored in the same way: 0 for the internal code, 1 for the offer's unique code.
    QGroupBox* unicitate =
        Alegere("rgCodUnicitate", u"Cod unicitate"_s, {u"Cod Intern"_s, u"Cod Unic Ofertă"_s}, &S::CodUnicitateGestMob);
    return GrupCu("gbGestMobSrv", u"Server NVTalvik GestMobSrv (gestiune produse finite)"_s,
                  InRand({{Panou(InColoana({numere})), 1},
                          {InColoana({doarTocul, {serii, 1}, {locatii, 2}}), 1},
                          Panou(InColoana({ordinea, unicitate}))}));
}

QWidget* TSetariServere::GrupWebServer() {
    // Kept in a variable because the form shows this box and the browser button reads it.
    QSpinBox* port = CasetaNumar("edtPortWebServer", &S::PortWebServer, 0, PortMaxim);
    QGroupBox* posturi =
        GrupCu("gbPosturiFinal", u"Posturi afișate ca final"_s,
               InRand({{CasetaLinii("MemoPosturiFinal", u"Pentru ferestre:"_s, &S::PosturiFinalWebServer), 1},
                       {CasetaLinii("MemoPosturiFinalAcc", u"Pentru accesorii:"_s, &S::PosturiFinalAccWebServer), 1}}));
    // Saving comes first so that the restarted service can find the new settings. Only the
    // machine's settings are saved here, not the user's.
    QPushButton* reporneste = Buton("btnRepornesteWebServer", u"Salvează și repornește serviciul WebServer"_s, [this] {
        FSalveaza(true);
        RestartService(u"NVTalvik_WebServer"_s);
    });
    // The box is captured, not its number, so the page opens on the port shown at the click, even
    // one not yet saved. The loopback address reaches only a service running on this same machine.
    QPushButton* deschide = Buton("btnDeschideInBrowser", u"Deschide în browser"_s, [port] {
        QDesktopServices::openUrl(QUrl(u"http://127.0.0.1:%1"_s.arg(port->value())));
    });
    return GrupCu("gbWebServer", u"WebServer (vizualizarea stadiului comenzilor din browser)"_s,
                  InColoana({Formular({{Eticheta("lblPortWebServer", u"Port"_s), port}}),
                             {posturi, 1},
                             InRand({reporneste, deschide})}));
}

// Nothing here needs a reader of its own: the helpers register one for each of the three settings,
// the port, the timeout and the address list.
QWidget* TSetariServere::GrupClientSrv() {
    QLayout* numere = Formular({{Eticheta("lblPortClientSrv", u"Port interfață în browser"_s),
                                 CasetaNumar("edtPortClientSrv", &S::ClientSrv_Port, 0, PortMaxim)},
                                {Eticheta("lblTimeoutClientSrv", u"Minute timeout în browser"_s),
                                 CasetaNumar("edtTimeoutClientSrv", &S::ClientSrv_SessionTimeout, 1, 1380)}});
    QLayout* adrese = CasetaLinii("MemoWhiteIPList", u"IP-uri acceptate (WhiteList)"_s, &S::ClientSrv_WhiteIPList);
    return GrupCu("gbClientSrv", u"Server NVTalvik ClientSrv"_s, InColoana({numere, {adrese, 1}}));
}
