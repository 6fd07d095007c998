#pragma once

#include "kit/base/string.h"

/// Ends the text at its first null character, as a file name or a name in a drawing would.
inline OdString toOdString(const QString& text) {
    return OdString(text).untilNull();
}
