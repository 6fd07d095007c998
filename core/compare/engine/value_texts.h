#pragma once

// The words for codes that drawings hold. They are source texts: see WfDiffText.

#include "kit/base/color.h"
#include "kit/db/object_id.h"

/// The word of the comparison with this source text, in the user's language.
QString diffWord(const char* source);

namespace WfDiffTr {

/// The word at a code's place in a list, which ends with the one for all other codes.
template <size_t count> const char* wordAt(const char* const (&words)[count], int code) {
    return words[code >= 0 && code < int(count) - 1 ? code : int(count) - 1];
}

/// For variables that switch something off: "关" for true.
const char* onOffText(bool off);
const char* arrowheadText(const QString& blockName);
/// The width and height of an image's clip, and such: "1:50", "2:1"; empty unless the factor is positive.
QString scaleRatioText(double factor);

const char* textAlignmentText(int horizontalMode, int verticalMode);
const char* paragraphJustificationText(int attachment);
const char* flowDirectionText(int flowDirection);
const char* lineSpacingStyleText(int style);
/// Of a multileader's text; directions are 1 left, 2 right, 3 top, 4 bottom.
const char* textAttachmentText(int attachment, int direction);

/// How a number with that many decimals looks.
enum class NumberSample {
    Decimal,
    Scientific,
    Fractional,
    Architectural,
    Engineering,
    DegreesMinutesSeconds,
    Gradians
};
QString precisionSample(int precision, NumberSample sample);

struct UnitFormat {
    const char* name;
    NumberSample sample;
};
/// Null for an unknown code.
const UnitFormat* lengthFormat(int dimlunit);
const UnitFormat* alternateFormat(int dimaltu);
const UnitFormat* angleFormat(int dimaunit);

/// Before and after the marker and the character that follows it; without a marker all is suffix.
struct PrefixAndSuffix {
    QString prefix, suffix;
};
PrefixAndSuffix splitPostText(const QString& text, QChar marker);

struct BlockUnit {
    const char* name;
    double millimetres;
};
const BlockUnit& blockUnit(int code);

} // namespace WfDiffTr
