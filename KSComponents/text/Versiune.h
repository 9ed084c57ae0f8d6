// The version of a program, of a data container or of the program that wrote a file.
#pragma once

#include <QString>

struct TKSVersion {
    int Major = 0;
    int Minor = 0;
    int Release = 0;
    int Build = 0;

    TKSVersion() = default;
    TKSVersion(int major, int minor, int release, int build = 0)
        : Major(major), Minor(minor), Release(release), Build(build) {}

    // "17.1.89": up to four whole numbers, missing ones 0. Raises EConvertError for anything else.
    static TKSVersion FromString(const QString& text);
    void Clear() { *this = {}; }

    // By major, minor, release; the build counts only when both are positive.
    bool LowerThan(const TKSVersion& v) const;
    bool LowerThan(int major, int minor, int release, int build = 0) const;
    bool MajorMinorLowerThan(const TKSVersion& v) const;

    int ToInteger() const; // the stored form without build: 17.1.89 is 17001089

    // As the user sees them. Versions that the product sells by a year are shown as that year and 0.
    static QString MajorMinorAfisat(int major, int minor);
    QString ToStringComplete_NilvoAfisata() const;          // all four parts
    QString ToStringComplete_NilvoAfisata_FaraZero() const; // without build and release when they are 0 at the end

    friend bool operator==(const TKSVersion&, const TKSVersion&) = default;
};

TKSVersion VersiuneDinIntreg(int n); // the reverse of ToInteger; the caller sets the build
