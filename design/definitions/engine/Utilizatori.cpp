// Stored passwords have two forms: the family's enciphered one, which other programs read and write, and libsodium's
// one-way text. Neither is compared in a time that tells how much of it was right.
#include "design/definitions/engine/Utilizatori.h"

#include "KSComponents/text/Texte.h"
#include "KSComponents/text/TexteCifrate.h"
#include "design/definitions/engine/FrazeInstalare.h"
#include "platform/base/Exception.h"
#include "platform/sql/SqlConnection.h"
#include "platform/sql/SqlDataSet.h"

#include <QSemaphore>
#include <sodium.h>

static constexpr int NrDrepturi = 45; // columns R0 to R44

// Each check of a one-way text takes 64 MB: only so many run at a time, however many log in.
static QSemaphore Verificari(3);

static bool SePotriveste(const QString& parola, const QByteArray& stocata) {
    if (parola.isEmpty() || stocata.isEmpty()) return parola.isEmpty() && stocata.isEmpty();
    if (stocata.startsWith("$argon2")) {
        const QByteArray text = parola.toUtf8();
        Verificari.acquire();
        const QSemaphoreReleaser elibereaza(Verificari);
        return sodium_init() >= 0 && crypto_pwhash_str_verify(stocata.constData(), text.constData(), text.size()) == 0;
    }
    const QByteArray cifrata = XORTextUTF16Cheie(parola, FrazaInstalare(u"ParolaUtilizatori"_s));
    return cifrata.size() == stocata.size() &&
           sodium_memcmp(cifrata.constData(), stocata.constData(), stocata.size()) == 0;
}

// The pending password becomes the only one: left pending, it would still open the account after an administrator has set
// another. False when the server holds another pending one, or none, by now.
static bool PreiaParolaNoua(TDataSet& utilizatori, const QString& user, const QByteArray& noua) {
    if (auto* sql = dynamic_cast<TSqlDataSet*>(&utilizatori); sql && sql->Connection()) {
        const qint64 preluate = sql->Connection()->Execute(
            u"UPDATE UsersList SET Password=NewPassword, NewPassword=NULL WHERE UserName=:1 AND NewPassword=:2"_s,
            {u"1"_s, user, u"2"_s, noua});
        utilizatori.Refresh();
        return utilizatori.Locate(u"UserName"_s, user) && preluate > 0;
    }
    utilizatori.Edit();
    utilizatori.FieldByName(u"Password"_s).SetAsBytes(noua);
    utilizatori.FieldByName(u"NewPassword"_s).Clear();
    utilizatori.Post();
    return true;
}

TMesajLogin VerificaUtilizatorSiParola(TDataSet& utilizatori, const QString& user, const QString& parola) {
    if (!utilizatori.Locate(u"UserName"_s, user)) return mlUserParolaGresita;

    const QByteArray noua = utilizatori.FieldByName(u"NewPassword"_s).AsBytes();
    const bool cuCeaNoua = !noua.isEmpty() && SePotriveste(parola, noua); // an empty one is not pending
    if (!cuCeaNoua && !SePotriveste(parola, utilizatori.FieldByName(u"Password"_s).AsBytes()))
        return mlUserParolaGresita;
    if (!utilizatori.FieldByName(u"Dezactivat"_s).AsString().isEmpty()) return mlUserDezactivat;
    if (cuCeaNoua && !PreiaParolaNoua(utilizatori, user, noua))
        return VerificaUtilizatorSiParola(utilizatori, user, parola); // by what is stored now
    return mlOK;
}

QByteArray ParolaInFormaStocata(const QString& parola) {
    if (parola.isEmpty()) return {};
    const QByteArray text = parola.toUtf8();
    char stocata[crypto_pwhash_STRBYTES];
    if (sodium_init() < 0 ||
        crypto_pwhash_str(stocata, text.constData(), text.size(), crypto_pwhash_OPSLIMIT_INTERACTIVE,
                          crypto_pwhash_MEMLIMIT_INTERACTIVE) != 0)
        throw Exception(u"The password cannot be stored: not enough memory"_s);
    return QByteArray(stocata);
}

std::vector<int> DrepturiDinColoaneR(const TDataSet& randUtilizator) {
    std::vector<int> drepturi;
    for (int i = 0; i < NrDrepturi; ++i) {
        const TField* camp = randUtilizator.FindField(u'R' + QString::number(i));
        if (camp && !TrimText(camp->AsString()).isEmpty()) drepturi.push_back(i);
    }
    return drepturi;
}

bool AreDreptul(const QString&, int drept, const std::vector<int>& drepturi) {
    return std::find(drepturi.begin(), drepturi.end(), drept) != drepturi.end();
}

bool UtilizatorulAreDreptul(const QString& user, int drept, const std::vector<int>& drepturi) {
    return (user == u"0"_s && drepturi.empty()) || AreDreptul(user, drept, drepturi);
}

bool DreptAcordatDinBlob(const QString& user, int drept, const QByteArray& rights) {
    if (rights.isEmpty()) return user == u"0"_s;
    if (drept < 0 || rights.size() % 2 != 0) return false;
    const QString text = TextUTF16DinXOR(rights, FrazaInstalare(u"DrepturiUtilizatori"_s));
    return text.startsWith(u"OK"_s) && text.mid(drept + 2, 1) == u"1"_s;
}
