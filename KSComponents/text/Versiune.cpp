// Comparison and text forms of versions.
#include "KSComponents/text/Versiune.h"

#include "platform/base/Exception.h"
#include "platform/base/Formate.h"

#include <tuple>

// Reads, compares, stores and shows versions of four whole numbers. Comparison goes from the major
// number downwards. The stored integer carries three parts, so the build is lost on the way
// through it. Both longer texts begin with what MajorMinorAfisat answers, so a change there
// reaches them too.
TKSVersion TKSVersion::FromString(const QString& text) {
    const QStringList parti = text.split(u'.');
    int numere[4] = {};
    for (qsizetype i = 0; i < parti.size(); ++i) {
        const QString parte = parti[i].trimmed();
        const auto n = parte.isEmpty() ? 0 : TextInIntreg(parte);
        // The test of i also guards the array below against a fifth part.
        if (i >= 4 || !n) throw EConvertError(u"\"%1\" nu este o versiune"_s.arg(text));
        numere[i] = *n;
    }
    return {numere[0], numere[1], numere[2], numere[3]};
}

bool TKSVersion::LowerThan(const TKSVersion& v) const {
    const auto a = std::tie(Major, Minor, Release), b = std::tie(v.Major, v.Minor, v.Release);
    return a != b ? a < b : Build > 0 && v.Build > 0 && Build < v.Build;
}

bool TKSVersion::LowerThan(int major, int minor, int release, int build) const {
    return LowerThan(TKSVersion(major, minor, release, build));
}

bool TKSVersion::MajorMinorLowerThan(const TKSVersion& v) const {
    return std::tie(Major, Minor) < std::tie(v.Major, v.Minor);
}

// Reversible while minor and release stay below 1000: 17.1.1000 would give 17002000, which reads
// back as 17.2.0.
int TKSVersion::ToInteger() const { return Major * 1000000 + Minor * 1000 + Release; }

TKSVersion VersiuneDinIntreg(int n) { return {n / 1000000, n / 1000 % 1000, n % 1000}; }

QString TKSVersion::MajorMinorAfisat(int major, int minor) {
    struct TVersiuneCuAn {
        int Major, Minor, An;
    };
    static const std::vector<TVersiuneCuAn> vanduteCuAn = {}; // none so far
    for (const TVersiuneCuAn& v : vanduteCuAn)
        if (v.Major == major && v.Minor == minor) return u"%1.0"_s.arg(v.An);
    return u"%1.%2"_s.arg(major).arg(minor);
}

QString TKSVersion::ToStringComplete_NilvoAfisata() const {
    return u"%1.%2.%3"_s.arg(MajorMinorAfisat(Major, Minor)).arg(Release).arg(Build);
}

QString TKSVersion::ToStringComplete_NilvoAfisata_FaraZero() const {
    if (Build != 0) return ToStringComplete_NilvoAfisata();
    const QString text = MajorMinorAfisat(Major, Minor);
    return Release == 0 ? text : u"%1.%2"_s.arg(text).arg(Release);
}
