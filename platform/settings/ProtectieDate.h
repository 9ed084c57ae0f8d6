// Protection of stored secrets in machine scope: what one program of this machine protects, its others can read, whatever
// account they run under; nobody else can. A secret box under the key
// in "machine.key" of the machine's settings folder.
#pragma once

#include <QByteArray>

// Both raise Exception when there is no key to be had; the second also for bytes that were changed or come from another
// machine. No bytes stay no bytes.
QByteArray ProtejeazaDate(const QByteArray& date);
QByteArray DesprotejeazaDate(const QByteArray& date);

bool AreMarcajProtectie(const QByteArray& date); // begins as protected bytes begin here
