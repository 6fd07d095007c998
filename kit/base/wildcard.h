#pragma once

#include "kit/base/string.h"

/// Whether the whole of `text` matches, without regard to case: `*` is any text, `?` one character, and `[abc]`,
/// `[a-z]`, `[~a]` are sets. No pattern takes more steps than its length times that of the text.
bool odWildcardMatch(const QString& text, const QString& pattern);

/// The pattern that matches only `name`.
OdString odWildcardEscape(const QString& name);
