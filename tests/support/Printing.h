// Makes failed expectations show Qt's texts as texts. Every source of a test program includes it by the compiler's option.
#pragma once

#include <QString>
#include <ostream>

inline void PrintTo(const QString& text, std::ostream* out) { *out << '"' << text.toStdString() << '"'; }
