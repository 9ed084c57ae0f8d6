// The columns of the posts table that have editors of their own: colour, read kinds and texts of several lines.
#include "production/supervision/admin/EditorPosturi.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponentsVCL/FunctiiGeneraleVCL.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/engine/LegaturiProces.h"
#include "platform/desktop/DBGrid.h"
#include "platform/desktop/FieldControls.h"
#include "platform/graphics/ColorQt.h"
#include "production/clientcore/Post.h"
#include "production/supervision/Asezare.h"
#include "production/supervision/KSDBComboBox.h"
#include "production/supervision/admin/TrsEngineGlobal.h"

#include <QColorDialog>
#include <QLabel>
#include <QPainter>
#include <QPlainTextEdit>
#include <QSplitter>

namespace {

const QStringList NumereTipCitiri = {u"0"_s, u"1"_s, u"2"_s, u"3"_s, u"4"_s, u"5"_s};

QString CuvantTipCitiri(int numar) { return NumeTipCitiri(TipCitiriDinNumar(numar), *TrsEngineGlobal().TS()); }

bool EsteCuloare(const TField& camp) {
    return camp.FieldName().compare(u"Culoare"_s, Qt::CaseInsensitive) == 0 && KindOf(camp.DataType()) == ckWhole;
}

bool EsteTipCitiri(const TField& camp) {
    return QStringList{u"TipCitiri"_s, u"TipCitiri2"_s}.contains(camp.FieldName(), Qt::CaseInsensitive);
}

bool EsteTextLung(const TField& camp) {
    static const QStringList campuri = {u"CoduriTabPr"_s, u"CoduriManopere"_s, u"DocFerBorder"_s, u"DocAccBorder"_s,
                                        u"DocTermBorder"_s};
    return camp.FieldName().startsWith(u"TextLabel"_s, Qt::CaseInsensitive) ||
           campuri.contains(camp.FieldName(), Qt::CaseInsensitive);
}

void DeseneazaCelula(const TGridCell& celula) {
    const TField* camp = celula.Column.Field();
    if (!camp || camp->IsNull()) return;
    const int latura = celula.Rect.height();
    if (EsteCuloare(*camp))
        celula.Painter.fillRect(QRect(celula.Rect.topLeft(), QSize(latura, latura)),
                                QColorDinTColor(camp->AsInteger()));
    else if (EsteTipCitiri(*camp) && !NumereTipCitiri.contains(camp->AsString()))
        DeseneazaTextInCelulaGrid(celula.Painter, celula.Rect, celula.Selected, TTextAlign(), {});
}

} // namespace

TEditorPosturi::TEditorPosturi(TNVConnection& con, const QString& fisierIni)
    : TEditorTabel(con, fisierIni,
                   {"dbgPosturi", &TNVTalvikTableNames::Posturi, u"Cod"_s, u"Cod"_s, u"Cod"_s, u"Cod"_s}) {
    FGrid->OnDrawColumnCell = DeseneazaCelula;
    QSplitter* impartire = Impartire(Qt::Horizontal, {FGrid, CreeazaDetaliile()});
    impartire->setStretchFactor(0, 1);
    setLayout(InColoana({TitluCuNavigator("lblPosturi", u"Posturi de lucru"_s), {impartire, 1}}));
    layout()->setContentsMargins({});
}

QWidget* TEditorPosturi::CreeazaDetaliile() {
    auto* tipCitiri = Denumit(new TKSDBComboBox(FSursa, u"TipCitiri"_s, NumereTipCitiri), "dbcbxTipCitiri");
    tipCitiri->Ext_TraduceLocal = [](int index, const QString&) { return CuvantTipCitiri(index); };
    const auto memo = [this](const char* nume, const QString& camp) {
        QPlainTextEdit* text = Memo(nume);
        BindToField(*text, FSursa, camp);
        return TLoc(text, 1);
    };
    return Panou(InColoana({Eticheta("lblTipCitiri", u"Citiri"_s), tipCitiri,
                            Eticheta("lblTexteDefect", u"Texte de defect"_s), memo("dbmTexteDefect", u"TexteDefect"_s),
                            Eticheta("lblUtilizatoriPermisi", u"Utilizatori permiși"_s),
                            memo("dbmUtilizatoriPermisi", u"UtilizatoriPermisi"_s)}));
}

// Elsewhere 0 stands for no post.
void TEditorPosturi::VerificaCodul(const QString& cod) {
    if (cod.toInt() < 1) throw EMesajUtilizator(FormateazaMesaj(TraduceTextGeneral(u"Postul %s nu există!"_s), {cod}));
}

void TEditorPosturi::PregatesteColoana(TGridColumn& coloana) {
    const TField& camp = *coloana.Field();
    coloana.SetEditButton(EsteCuloare(camp) || EsteTextLung(camp));
    if (EsteCuloare(camp)) coloana.SetWidth(std::max(coloana.Width(), 130)); // the square, the number and the button
    if (!EsteTipCitiri(camp)) return;
    QStringList cuvinte;
    for (const QString& numar : NumereTipCitiri) cuvinte << CuvantTipCitiri(numar.toInt());
    coloana.SetPickList(NumereTipCitiri, cuvinte);
}

void TEditorPosturi::EditeazaCelula(TField& camp) {
    if (!EsteCuloare(camp)) return TEditorTabel::EditeazaCelula(camp);
    const QColor aleasa = QColorDialog::getColor(QColorDinTColor(camp.AsInteger()), this);
    if (!aleasa.isValid()) return;
    AsiguraModEditare(uq);
    camp.SetAsInteger(TColorDinQColor(aleasa));
    uq.Post();
}
