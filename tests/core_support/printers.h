#pragma once

// Makes failed comparisons of texts readable. The build puts it in front of every test of the core.

#include "kit/base/string.h"

#include <ostream>

inline void PrintTo(const QString& text, std::ostream* out) {
    *out << '"' << text.toStdString() << '"';
}

inline void PrintTo(const OdString& text, std::ostream* out) {
    PrintTo(static_cast<const QString&>(text), out);
}
