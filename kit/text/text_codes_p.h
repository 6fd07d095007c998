#pragma once

#include "kit/text/text_run.h"

/// Takes the first character off a text that isn't empty.
char32_t takeCharacter(QStringView& text);

/// The same, minding %% codes. Gives 0 for a code that shows nothing, such as one that switches a rule of `format`.
char32_t takeCodedCharacter(QStringView& text, OdTextFormat& format);
