// The sink for the progress of long operations. They take a pointer that may be null and never own it; who hands out a new
// sink returns a std::shared_ptr.
#pragma once

#include <QString>

class IGenericProgressBar {
public:
    virtual ~IGenericProgressBar() = default;

    virtual void SetMinPB(int) {}
    virtual void SetMaxPB(int) {}
    virtual int GetMaxPB() { return 0; }
    virtual void SetPositionPB(int) {}
    virtual void SetStepPB(int) {}
    virtual void SetTitlePB(const QString&) {}
    virtual void ShowPB() {}
    virtual void SetAndShowPB(int /*minim*/, int /*maxim*/, int /*pas*/, int /*pozitie*/) {}
    virtual void StepItPB() {}
    virtual void HidePB() {}
    virtual void SetDoProcessMessages1(bool) {} // the display handles window messages at each step
    virtual void FreeInternalResources() {}     // what the display built for the operation; the sink stays usable
};

class TGenericProgressBar : public IGenericProgressBar {}; // no display
