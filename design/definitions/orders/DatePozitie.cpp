// The program version with which an object was made.
#include "design/definitions/orders/DatePozitie.h"

#include "KSComponents/text/Versiune.h"
#include "platform/base/Exception.h"
#include "platform/base/Formate.h"

void TDateCreare::Reset() { *this = TDateCreare(); }

// Takes the text before the first dot, so "17.1.89" gives 17; text that is not a number gives 0.
int TDateCreare::MajorVersion() const { return TextInIntreg(VersiuneNV.section(u'.', 0, 0)).value_or(0); }

int TDateCreare::Version() const {
    try {
        // A version that raises EConvertError counts as 0.
        return TKSVersion::FromString(VersiuneNV).ToInteger();
    } catch (const EConvertError&) {
        return 0;
    }
}
