// The console's tab "Setări": the connection, and which posts and lists the orders view shows.
#pragma once

#include <QWidget>
#include <vector>

class QCheckBox;
class QPlainTextEdit;
class TGrupConexiune;
class TNVTalvikWathBaza;
class TRegistru;
struct TSetariConexiune;

class TSetariWatch : public QWidget {
public:
    TSetariWatch(const TSetariConexiune& conexiune, QLayout* limba);

    void CitesteSetari(const TRegistru& registru);
    void ScrieSetari(TRegistru& registru) const;

    void Completeaza(TSetariConexiune& conexiune) const;
    void Completeaza(TNVTalvikWathBaza& baza) const; // its final posts, and which lists it opens

private:
    TGrupConexiune* const FConexiune;
    std::vector<QPlainTextEdit*> FPosturiFinale; // by kind of element
    std::vector<std::pair<QCheckBox*, bool TNVTalvikWathBaza::*>> FBife;
};
