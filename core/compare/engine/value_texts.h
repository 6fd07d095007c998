#pragma once

#include <QString>

/// The word of the comparison with this source text, in the user's language.
QString diffWord(const char* source);
