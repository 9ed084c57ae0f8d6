// The lists that the cells of a column list offer.
#include "production/supervision/admin/EditorCampuri.h"

#include "platform/desktop/DBGrid.h"
#include "production/supervision/Asezare.h"

#include <QPushButton>
#include <span>

// The empty item makes a counter an ordinary column again.
static QStringList CuLinieGoala(std::span<const char* const> valori) {
    QStringList lista{QString()};
    for (const char* valoare : valori) lista << QLatin1String(valoare);
    return lista;
}

TEditorCampuri::TEditorCampuri(TNVConnection& con, const QString& fisierIni, const char* numeGrid,
                               QString TNVTalvikTableNames::*campuri, QString TNVTalvikTableNames::*centralizator)
    : TEditorTabel(con, fisierIni, {numeGrid, campuri, u"Ordine"_s, u"Nume"_s, u"Nume"_s}) {
    QPushButton* aplica = Buton("btnAplica", u"Aplică modificările"_s, [=, this] {
        SalveazaModificarile();
        FNVConn.ActualizeazaCampuriCentralizator(FNVConn.TblNames().*campuri, FNVConn.TblNames().*centralizator);
    });
    setLayout(InColoana({InRand({aplica}), {FGrid, 1}}));
}

void TEditorCampuri::PregatesteColoana(TGridColumn& coloana) {
    static const std::pair<QString, QStringList> liste[] = {
        {u"Tip"_s, {u"Binary"_s, u"Boolean"_s, u"Date"_s, u"DateTime"_s, u"Decimal"_s, u"Integer"_s, u"String"_s}},
        {u"Contor_TabelSursa"_s, CuLinieGoala(ContorTabelSursa)},
        {u"Contor_Tip"_s, CuLinieGoala(ContorTip)},
    };
    for (const auto& [camp, valori] : liste)
        if (coloana.FieldName().compare(camp, Qt::CaseInsensitive) == 0) coloana.SetPickList(valori);
}
