// The outline along which the beads of an opening are cut.
#pragma once

#include <memory>

class TFormaNereg;
class TLatura;
class TOchi;

// It is the opening's inner outline. Where sides in one line differ in width, it has a step between them besides: a
// side without a profile, at which two beads end.
class TConturSipci {
public:
    explicit TConturSipci(TOchi& ochi); // REQUIRES an opening with an inner outline, which must outlive this
    ~TConturSipci();
    const TFormaNereg& operator*() const { return *FForma; }
    const TFormaNereg* operator->() const { return FForma; }

private:
    std::unique_ptr<TFormaNereg> FCuTrepte;
    const TFormaNereg* FForma;
};

bool EsteTreapta(const TLatura& latura);
