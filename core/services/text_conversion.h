#pragma once

#include "kit/base/string.h"

// Both end the text at its first null character, as a file name or a name in a drawing would.

inline OdString toOdString(const QString& text) {
    return OdString(text).untilNull();
}

inline QString toQString(const OdString& text) {
    return text.untilNull();
}
