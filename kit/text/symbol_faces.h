#pragma once

#include <QString>

/// Faces that show other characters than their codes say.
enum class SymbolFace : uint8_t {
    None,
    Symbol,   ///< Greek and mathematics.
    Dingbats, ///< Bullets, arrows and ticks.
    Greek     ///< Stroke fonts with Greek letters in place of the Latin ones.
};

/// `stem` is the font's name in lower case, without path and suffix.
SymbolFace symbolFaceOf(const QString& stem, bool trueType);

/// The sign that a face has at a code of one byte. 0 where it shows what others do, or something that we can't draw.
char16_t odSymbolAt(SymbolFace face, uint8_t code);

/// The usual character for one of the private area; 0 if that isn't known.
char16_t odFromPrivateArea(SymbolFace face, char16_t character);
