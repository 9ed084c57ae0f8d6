// Login against the design product's table of users (UsersList), and the rights that it grants.
#pragma once

#include <QByteArray>
#include <QString>
#include <vector>

class TDataSet;

enum TMesajLogin { mlOK = 0, mlUserParolaGresita = 1, mlUserDezactivat = 2 };

// Leaves the open table on the user's row, if there is one. A pending new password also opens the account and then
// becomes its password, on the server or in the table in memory; when that cannot be saved, the error is raised.
TMesajLogin VerificaUtilizatorSiParola(TDataSet& utilizatori, const QString& user, const QString& parola);
QByteArray ParolaInFormaStocata(const QString& parola); // one-way, for new accounts; empty for no password

// The rights of the user's row, by number.
std::vector<int> DrepturiDinColoaneR(const TDataSet& randUtilizator);
inline std::vector<int> CitesteDrepturi(const TDataSet& randUtilizator) { return DrepturiDinColoaneR(randUtilizator); }
bool AreDreptul(const QString& user, int drept, const std::vector<int>& drepturi); // whoever the user is
// The same, but user "0" without any rights of his own holds all: the one of an installation without users.
bool UtilizatorulAreDreptul(const QString& user, int drept, const std::vector<int>& drepturi);
bool DreptAcordatDinBlob(const QString& user, int drept, const QByteArray& rights); // from the older column "Rights"
