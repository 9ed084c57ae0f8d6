// The bases by which lower floors name the concrete classes of the model.
#pragma once

#include "design/definitions/model/NVFrame.h"
#include "design/definitions/model/NVSide.h"
#include "design/definitions/model/NVSquare.h"
#include "design/definitions/model/NVWindowDoor.h"

class TCustomOchi : public TNVSquare {};

class TCustomRama : public TNVFrame {};

class TCustomLatura : public TNVSide {
public:
    virtual double RazaCerc() const = 0; // radius of its arc, 0 on a straight side
};

class TCustomFormaNereg { // an outline
public:
    virtual ~TCustomFormaNereg() = default;
};

class TCustomFereastraUsa : public TNVWindowDoor {
public:
    using TNVWindowDoor::TNVWindowDoor;
};

class TCustomPanou : public TNVPanel {
public:
    using TNVPanel::TNVPanel;
};
