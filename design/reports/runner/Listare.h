// Runs the report templates of one engine. Only a host that runs reports creates it.
#pragma once

#include <QString>
#include <functional>

class TComandaCFU;
class TNVEngine;

class TListare {
public:
    explicit TListare(TNVEngine* engine) : FNVEng(engine) {}

    void IncarcaSetariRapoarte(bool obligatoriu); // reads the list of reports again: when it changed, or in any case
    void ResetLastReportFile();                   // the next report is loaded and translated anew
    void TraduceRapoarte_Denumiri();              // adds the names of all reports to the translation's additions
    void TraduceToateRapoartele(const std::function<void(const QString&)>& afisMesaj); // and the texts of all templates

    struct TRaportOferta {
        bool Generat = false;
        bool TotalPretCalculat = false; // the report wrote the offer's total
        QString Mesaj;
    };
    TRaportOferta GenereazaRaportOferta(TComandaCFU& comanda); // runs the offer report without showing it

protected:
    TNVEngine* const FNVEng;
};
