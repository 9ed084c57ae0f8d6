// The table of the published methods is the handhelds' protocol: names, and the order of what each returns, never change.
#include "production/mobileserver/DataSnapTalvikMobile.h"

#include "platform/base/NVLog.h"
#include "platform/base/TextRules.h"
#include "production/clientcore/ConfigGestMob.h"
#include "production/clientcore/ParoleUtilizatori.h"

#include <QScopeGuard>

namespace GestMobSrv {

// Runs the calls of one handheld. Apeleaza finds the method in a fixed table, checks the number of
// parameters and runs the entry's function, which hands the scanned text to an operation and packs
// the answer into a list. The operations share the data module FdmTalvikC and keep their own state
// between calls, so the order of a session's calls matters. The time is taken once for each call,
// so the answer and the log row carry the same one. Log rows go through FaraEroare, except the one
// for logging off.
struct TDataSnapTalvikMobile::TApel {
    QString Metoda;
    QString Text;  // the one input parameter, where there is one
    TDateTime Ora; // local, when the call was taken up
};

// Executa is a plain function pointer, so the entries capture nothing and get the session as an
// argument. NrParametri counts the inputs only; as TApel has room for one text, it can be 0 or 1.
struct TDataSnapTalvikMobile::TMetoda {
    QString Nume;
    int NrParametri;
    QVariantList (*Executa)(TDataSnapTalvikMobile&, const TApel&);
};

namespace {

// Each entry ends with a line break, the last one too: two codes give two breaks. An empty list
// gives an empty text, not a lone break.
QString Linii(const QStringList& lista) { return lista.isEmpty() ? QString() : lista.join(RandNou) + RandNou; }

// Handhelds read the outputs by position, so a value must not be moved or put in between. The
// colour travels as its number.
QVariantList Iesiri(const TRaspunsPachet& r, TDateTime ora) {
    return {r.NrArtIntrod, r.Items, r.Msg, int(r.MsgColor), ora};
}

// The same outputs as Iesiri with OrderItems put second, which makes six values in place of five.
QVariantList IesiriCuComenzi(const TRaspunsPachet& r, TDateTime ora) {
    return {r.NrArtIntrod, r.OrderItems, r.Items, r.Msg, int(r.MsgColor), ora};
}

QVariantList Iesiri(const TAlegereLivrare& a) {
    return {a.CoduriTransport, a.Lista.Items, a.Lista.LivrareFinalizata, a.Gasita};
}

} // namespace

QString TextOptiuniGestMob(const TSetOfOptiuniGestMob& optiuni) {
    QString text;
    // The upper bound is fixed: an option numbered 16 would be left out until the loop reaches it.
    for (int numar = 1; numar <= 15; ++numar)
        if (optiuni.Contains(TOptiuniGestMob(numar))) text += QString::number(numar) + u',';
    return text;
}

// The table is built at the first call and then only read, so sessions on different threads can
// share it. The functions stand inside a member function, which lets them use the session's
// private members.
const std::vector<TDataSnapTalvikMobile::TMetoda>& TDataSnapTalvikMobile::Metode() {
    using TMobil = TDataSnapTalvikMobile;
    using TIesiri = QVariantList;
    // clang-format off
    static const std::vector<TMetoda> metode{
        {u"KeppAlive"_s, 0, [](TMobil&, const TApel&) { return TIesiri(); }},
        {u"LoginNVTalvik"_s, 1, [](TMobil& m, const TApel& apel) { return TIesiri{m.LoginNVTalvik(apel)}; }},
        {u"LogOffNVTalvik"_s, 0, [](TMobil& m, const TApel& apel) {
            m.LogOffNVTalvik(apel);
            return TIesiri{apel.Ora};
        }},
        {u"SetLanguage"_s, 1, [](TMobil& m, const TApel& apel) {
            m.FdmTalvikC->SetLimbaCunoscuta(apel.Text);
            return TIesiri();
        }},

        {u"InregProdFinit_PrelucreazaCodBare"_s, 1, [](TMobil& m, const TApel& apel) {
            // The argument is worked out first, so the scan has taken effect before Inregistrat
            // logs it and builds the outputs.
            return m.Inregistrat(apel, m.FMobInregProdFinit.PrelucreazaCodBare(apel.Text));
        }},
        {u"InregProdFinit_PrelucreazaCodBareProfileUnice"_s, 1, [](TMobil& m, const TApel& apel) {
            return m.Inregistrat(apel, m.FMobInregProdFinit.PrelucreazaCodBareProfileUnice(apel.Text));
        }},
        {u"InregProdFinit_PrelucreazaCodBareRame"_s, 1, [](TMobil& m, const TApel& apel) {
            return m.Inregistrat(apel, m.FMobInregProdFinit.PrelucreazaCodBareRame(apel.Text));
        }},
        {u"InregProdFinit_SeteazaLocatiePrestabilita"_s, 1, [](TMobil& m, const TApel& apel) {
            return m.Inregistrat(apel, m.FMobInregProdFinit.SeteazaLocatiePrestabilita(apel.Text));
        }},
        {u"InregProdFinit_Reseteaza"_s, 0, [](TMobil& m, const TApel& apel) {
            // The list is reset first and outside FaraEroare, so it is reset even when the log row
            // cannot be written.
            m.FMobInregProdFinit.Reseteaza();
            m.FaraEroare([&] { m.FdmTalvikC->LogLocal({.LogTime = apel.Ora, .Actiune = apel.Metoda}); });
            return TIesiri{apel.Ora};
        }},

        {u"Livrare_PrelucreazaCodBare"_s, 1, [](TMobil& m, const TApel& apel) {
            const TRaspunsLivrare r = m.FMobLivrare.PrelucreazaCodBare(apel.Text);
            m.LogScanare(apel, r);
            return TIesiri{r.Lista.Items, r.Msg, int(r.MsgColor), r.Lista.LivrareFinalizata, apel.Ora};
        }},
        {u"Livrare_SetNrDispLivrare"_s, 1, [](TMobil& m, const TApel& apel) {
            // Runs the same operation as Livrare_SetNrDispLivrare2 but returns three values,
            // without LivrareFinalizata. The two names must keep their different outputs.
            const TAlegereLivrare a = m.FMobLivrare.SetNrDispLivrare2(NumarScanat(apel.Text));
            return TIesiri{a.CoduriTransport, a.Lista.Items, a.Gasita};
        }},
        {u"Livrare_SetNrDispLivrare2"_s, 1, [](TMobil& m, const TApel& apel) {
            return Iesiri(m.FMobLivrare.SetNrDispLivrare2(NumarScanat(apel.Text)));
        }},
        {u"Livrare_SetGrupaDispLivrare"_s, 1, [](TMobil& m, const TApel& apel) {
            return Iesiri(m.FMobLivrare.SetGrupaDispLivrare(NumarScanat(apel.Text)));
        }},

        {u"PachetMobile_NumarArticoleIntroduse"_s, 0, [](TMobil& m, const TApel&) {
            return TIesiri{m.FMobPachetMobile.NumarArticoleIntroduse()};
        }},
        {u"PachetMobile_PrelucreazaCodBare"_s, 1, [](TMobil& m, const TApel& apel) {
            return Iesiri(m.FMobPachetMobile.PrelucreazaCodBare(apel.Text), apel.Ora);
        }},
        {u"PachetMobile_PrelucreazaCodBare2"_s, 1, [](TMobil& m, const TApel& apel) {
            return IesiriCuComenzi(m.FMobPachetMobile.PrelucreazaCodBare2(apel.Text), apel.Ora);
        }},
        {u"PachetMobile_StergeLista"_s, 0, [](TMobil& m, const TApel& apel) {
            m.FMobPachetMobile.StergeLista();
            return TIesiri{apel.Ora};
        }},
        {u"ContinutPachet_PrelucreazaCodBare"_s, 1, [](TMobil& m, const TApel& apel) {
            return Iesiri(m.FMobContinutPachet.PrelucreazaCodBare(apel.Text), apel.Ora);
        }},
        {u"ContinutPachet_PrelucreazaCodBare2"_s, 1, [](TMobil& m, const TApel& apel) {
            return IesiriCuComenzi(m.FMobContinutPachet.PrelucreazaCodBare2(apel.Text), apel.Ora);
        }},

        {u"LocatiiComanda_PrelucreazaCodIntern"_s, 1, [](TMobil& m, const TApel& apel) {
            const TLocatiiComanda r = m.FMobLocatiiComanda.PrelucreazaCodIntern(apel.Text);
            return TIesiri{r.Items, r.CoduriInterne, r.Msg, r.Gasita};
        }},
        {u"LocatiiTocCcv_PrelucreazaCodBare"_s, 1, [](TMobil& m, const TApel& apel) {
            const TLocatiiTocCcv r = m.FMobLocatiiTocCcv.PrelucreazaCodBare(apel.Text);
            return TIesiri{r.ListaRame, r.Msg, int(r.MsgColor), false}; // handhelds go by the colour
        }},
        {u"GestRest_PrelucreazaCodBare"_s, 1, [](TMobil& m, const TApel& apel) {
            const TRaspuns r = m.FMobGestRest.PrelucreazaCodBare(apel.Text);
            return TIesiri{r.Msg, int(r.MsgColor), apel.Ora};
        }},

        {u"CodUnicitateGestMob"_s, 0, [](TMobil& m, const TApel&) {
            return TIesiri{int(m.FdmTalvikC->NVConn().Setari.CodUnicitateGestMob)};
        }},
        {u"ListaCodConfigGestMob"_s, 0, [](TMobil& m, const TApel&) {
            IncearcaReconectarea(*m.FdmTalvikC);
            // A missing configuration gives an empty text here, while ListaDenConfigGestMob goes
            // through Configuratii and throws without a database.
            const TConfigGestMob* configuratii = m.FdmTalvikC->ConfigGestMob();
            return TIesiri{configuratii ? Linii(configuratii->ListaCoduri()) : QString()};
        }},
        {u"ListaDenConfigGestMob"_s, 0, [](TMobil& m, const TApel&) {
            return TIesiri{Linii(m.Configuratii().ListaDenumiri())};
        }},
        {u"SetConfigGestMob"_s, 1, [](TMobil& m, const TApel& apel) {
            m.Configuratii().SetCodConfig(apel.Text);
            return TIesiri();
        }},
        {u"OptiuniGestMob"_s, 0, [](TMobil& m, const TApel&) {
            return TIesiri{TextOptiuniGestMob(m.Configuratii().Optiuni())};
        }},
        {u"EsteUserTalvikAdmin"_s, 0, [](TMobil& m, const TApel&) {
            return TIesiri{m.FdmTalvikC->NVConn().UserNameTalvikEsteAdmin()};
        }},
    };
    // clang-format on
    return metode;
}

// FdmTalvikC is declared first because every operation is built with a reference to it. Only
// FMobLivrare gets the shared incarcate; what the other operations hold ends with the session.
TDataSnapTalvikMobile::TDataSnapTalvikMobile(std::shared_ptr<TIncarcateSingure> incarcate)
    : FdmTalvikC(CreeazaModulDate()), FMobLivrare(*FdmTalvikC, std::move(incarcate)) {
    FdmTalvikC->CitirileSeNumara = false;
}

QVariantList TDataSnapTalvikMobile::Apeleaza(const QString& metoda, QStringList parametri) {
    const auto gasita = std::ranges::find_if(Metode(), [&](const TMetoda& m) { return SameName(m.Nume, metoda); });
    if (gasita == Metode().end())
        throw EDoNotSendException(u"TDataSnapTalvikMobile.%1 method not found in the server method list"_s.arg(metoda));
    // Only one surplus empty parameter is dropped. For a method with one input, "X" and an empty
    // text become "X", while a single empty text stays and is passed on as the input.
    if (parametri.size() == gasita->NrParametri + 1 && parametri.last().isEmpty())
        parametri.removeLast(); // an address may end in a slash
    if (parametri.size() != gasita->NrParametri)
        throw EDoNotSendException(u"%1 takes %2 input parameters"_s.arg(gasita->Nume).arg(gasita->NrParametri));
    // The log gets the name as the table spells it, whatever letter case the handheld used. For a
    // method without inputs, value(0) gives an empty text instead of failing.
    return gasita->Executa(*this, {gasita->Nume, parametri.value(0), TDateTime::Now()});
}

bool TDataSnapTalvikMobile::LoginNVTalvik(const TApel& apel) {
    // A session may have lost or closed its connection since the last call, so connecting is tried
    // before the password is checked.
    IncearcaReconectarea(*FdmTalvikC);
    if (!FdmTalvikC->LoginNVTalvik(apel.Text, true)) return false;
    // The login already holds at this point. A row that cannot be written must not turn it into a
    // refusal.
    FaraEroare([&] { FdmTalvikC->LogLocal({.LogTime = apel.Ora, .Actiune = u"Login"_s}); });
    return true;
}

void TDataSnapTalvikMobile::LogOffNVTalvik(const TApel& apel) {
    // The guard runs however the method ends, so the connection's user is logged off even when
    // connecting or logging throws. On the normal path it runs last, after the data module's own
    // log-off.
    const auto pleacaOricum = qScopeGuard([this] { FdmTalvikC->NVConn().LogOffNVTalvik(); });
    Reconecteaza(*FdmTalvikC);
    // The row is written before the log-off, while the user is still logged in. Here an error is
    // not swallowed as in FaraEroare: it reaches the handheld.
    FdmTalvikC->LogLocal({.LogTime = apel.Ora, .Actiune = u"Logout"_s});
    FdmTalvikC->LogOffNVTalvik();
}

QVariantList TDataSnapTalvikMobile::Inregistrat(const TApel& apel, const TRaspuns& raspuns) {
    LogScanare(apel, raspuns);
    return {raspuns.Msg, int(raspuns.MsgColor), apel.Ora};
}

void TDataSnapTalvikMobile::LogScanare(const TApel& apel, const TRaspuns& raspuns) {
    // The server is away: the handheld would wait for one more attempt to connect before it gets its red answer.
    if (raspuns.MsgColor == cmRosu && !FdmTalvikC->NVConn().Connected()) return;
    // Red answers given while the connection stands are logged, and so are the other colours even
    // when it is down, since FaraEroare then connects again.
    FaraEroare([&] {
        // A refused code may be a badge, scanned at the wrong moment: its password stays out of the log.
        const QString cod = raspuns.MsgColor == cmRosu ? CodFaraParola(*FdmTalvikC->uqUser, apel.Text) : apel.Text;
        // The message may quote the scanned text, so hiding the password in the code alone is not
        // enough. When CodFaraParola has changed the code, every occurrence of the scanned text in
        // the message is replaced by the changed one; otherwise the message is logged as it is.
        FdmTalvikC->LogLocal({.LogTime = apel.Ora,
                              .CodUnicOferta = raspuns.CodUnicOf,
                              .IDUnicOferta = raspuns.IDUnicOf,
                              .Obiect = raspuns.Obj,
                              .CodBare = cod,
                              .Actiune = apel.Metoda,
                              .Msg = cod == apel.Text ? raspuns.Msg : QString(raspuns.Msg).replace(apel.Text, cod),
                              .MsgColor = NumeCuloareMesaj(raspuns.MsgColor)});
    });
}

// The answer tells what became of the scan; a log row that cannot be written does not change it.
void TDataSnapTalvikMobile::FaraEroare(const std::function<void()>& scrieInLog) {
    // Connecting belongs inside the try block, since a server that cannot be reached is the same
    // case as a row that cannot be written. The error goes to the program's log. Only Exception is
    // caught; other types pass on to the caller.
    try {
        Reconecteaza(*FdmTalvikC);
        scrieInLog();
    } catch (const Exception& e) {
        TNVLog::ScrieInLog(e.Message());
    }
}

TConfigGestMob& TDataSnapTalvikMobile::Configuratii() {
    // Connects only when no configuration is loaded, so later calls do not wait for the server.
    // The line below relies on Reconecteaza either loading one or throwing.
    if (!FdmTalvikC->ConfigGestMob()) Reconecteaza(*FdmTalvikC);
    return *FdmTalvikC->ConfigGestMob();
}

} // namespace GestMobSrv
