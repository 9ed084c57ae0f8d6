// Recognises login codes.
#include "production/clientcore/ParoleUtilizatori.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/TexteCifrate.h"
#include "platform/base/Formate.h"

namespace {
const QString PrefixLogin = u"PrefixLogin"_s;
const QString User = u"USER"_s;
constexpr int LungimeNumar = 5;

bool EstePrefixComun(const QString& codBare) { return codBare.startsWith(User, Qt::CaseInsensitive); }

bool ParolaSePotriveste(const TDataSet& utilizatori, const QString& parola) {
    const QString stocata = ValoareCampText(utilizatori, u"Parola"_s);
    return !stocata.isEmpty() && ParolaEste(parola, stocata);
}
} // namespace

bool GasesteUtilizatorDupaCod(TDataSet& utilizatori, const QString& codBare, bool improspateaza) {
    if (const TField* prefix = utilizatori.FindField(PrefixLogin)) {
        if (improspateaza) {
            utilizatori.Refresh();
            prefix = utilizatori.FindField(PrefixLogin);
        }
        for (utilizatori.First(); !utilizatori.Eof(); utilizatori.Next()) {
            const QString p = prefix->AsString();
            if (!p.isEmpty() && codBare.startsWith(p) && ParolaSePotriveste(utilizatori, codBare.mid(p.size())))
                return true;
        }
    }
    if (!EstePrefixComun(codBare)) return false;
    utilizatori.Refresh();
    const int id = TextInIntreg(codBare.mid(User.size(), LungimeNumar)).value_or(0);
    return utilizatori.Locate(u"ID"_s, id) && ParolaSePotriveste(utilizatori, codBare.mid(User.size() + LungimeNumar));
}

QString CodLoginFaraParola(const TDataSet& utilizatori, const QString& codBare) {
    const QString prefix = CitesteCampText(utilizatori, PrefixLogin);
    return !prefix.isEmpty() && codBare.startsWith(prefix) ? prefix : codBare.left(User.size() + LungimeNumar);
}

QString CodFaraParola(TDataSet& utilizatori, const QString& codBare) {
    if (utilizatori.Active()) utilizatori.Refresh();
    qsizetype lungime = codBare.size();
    // What looks like another user's longer prefix may belong to the password; letters may be in the wrong case.
    if (const TField* prefix = utilizatori.Active() ? utilizatori.FindField(PrefixLogin) : nullptr) {
        const TPastreazaVedere vedere(utilizatori);
        for (utilizatori.First(); !utilizatori.Eof(); utilizatori.Next()) {
            const QString p = prefix->AsString();
            if (!p.isEmpty() && codBare.startsWith(p, Qt::CaseInsensitive)) lungime = std::min(lungime, p.size());
        }
    }
    if (EstePrefixComun(codBare)) {
        const bool cuNumar = TextInIntreg(codBare.mid(User.size(), LungimeNumar)).has_value();
        lungime = std::min(lungime, User.size() + (cuNumar ? LungimeNumar : 0));
    }
    return codBare.left(lungime);
}

bool EsteCodLogin(TDataSet& utilizatori, const QString& codBare) {
    const QVariant curent = utilizatori.FieldByName(u"ID"_s).Value(); // a bookmark does not outlive the new reading
    const bool este = GasesteUtilizatorDupaCod(utilizatori, codBare, true);
    utilizatori.Locate(u"ID"_s, curent);
    return este;
}
