// How a scanned code names a user of the production programs: his login prefix, or "USER" and his number in five
// characters, and then his password. The passwords' stored form is that of KSComponents/text/TexteCifrate.h.
#pragma once

#include <QString>

class TDataSet;

// Makes the row of the user whom the code logs in the current one. Every scan is first tried as a login: a password is
// checked only for users whose prefix or number the code begins with. Users without password never match.
// "improspateaza" reads the rows again before comparing prefixes; a number is always looked for among fresh rows.
bool GasesteUtilizatorDupaCod(TDataSet& utilizatori, const QString& codBare, bool improspateaza);

// Whether the code logs anybody in, also a user added a moment ago: the rows are read again. The current row stays.
bool EsteCodLogin(TDataSet& utilizatori, const QString& codBare);

// What a log may show of a code. The first is for the current row's user, whom the code has logged in; the second for a code
// that logged nobody in: up to its password when it begins as a login of a user as the server has them now, otherwise whole.
QString CodLoginFaraParola(const TDataSet& utilizatori, const QString& codBare);
QString CodFaraParola(TDataSet& utilizatori, const QString& codBare);
