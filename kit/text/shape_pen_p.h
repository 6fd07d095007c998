#pragma once

#include "kit/text/glyph.h"

class OdShxFont;

/// Runs the instructions of a shape as for horizontal text. A damaged shape keeps what was drawn up to the damage.
OdGlyph drawShape(const OdShxFont& font, uint16_t code);
