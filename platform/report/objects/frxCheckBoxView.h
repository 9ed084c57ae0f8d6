// A mark for yes or no, from an expression or a data field.
#pragma once

#include "platform/report/objects/frxView.h"

enum TfrxCheckStyle { csCross, csCheck, csLineCross, csPlus };
enum TfrxUncheckStyle { usEmpty, usCross, usLineCross, usMinus };

class TfrxCheckBoxView : public TfrxView {
    FRX_CLASS
    bool Checked = true;
    QString Expression;
    TfrxCheckStyle CheckStyle = csCross;
    TfrxUncheckStyle UncheckStyle = usEmpty;
    TColor CheckColor = clBlack;

    void GetData() override;
    void Draw(QPainter& canvas, double scaleX, double scaleY, double offsetX, double offsetY) override;
};
