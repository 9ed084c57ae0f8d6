// The questions that the post asks about each window. Its read is stored only with the answers.
#pragma once

#include "production/client/satellites/Satelit.h"

class QFrame;
class QListWidget;
class QVBoxLayout;

class TFormFormular : public TFormSatelit {
public:
    explicit TFormFormular(const TLegaturiSateliti& legaturi);

    void DupaCod() override { Afiseaza(); }
    void Reseteaza() override { Clear(); }
    bool SaRaspunsLaToateIntrebarile() override; // also true without questions; shows it in the panel's colour

    // The questions for the window found, with the answers it has; none without a window. Answers chosen for it and not
    // saved yet stay.
    void Afiseaza();
    void Clear();
    void Salveaza();

private:
    void AdaugaIntrebarea(const QString& numar);

    QVBoxLayout* sbFormular; // a row per question
    QFrame* pnlOK;
    std::vector<QListWidget*> FListe; // in the order of the post's questions
    QString FFereastra;               // whose questions these are
};
