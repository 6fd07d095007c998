#include "kit/text/line_layout.h"

#include "kit/text/text_codes_p.h"

#include <QVector>

namespace {

/// Lines are aligned as if they stood upright.
OdTextBox uprightBox(QStringView text, OdTextFormat format, const OdTextRun& run) {
    return std::exchange(format.obliqueAngle, 0) == 0 ? run.box : odLayOutLine(text, format).box;
}

double heightOfAlignmentPoint(OdLineAlignment::Vertical mode, const OdTextFormat& format) {
    switch (mode) {
    case OdLineAlignment::Bottom: return -format.font->descent() * format.height;
    case OdLineAlignment::Halfway: return format.height / 2;
    case OdLineAlignment::Top: return format.height;
    default: return 0;
    }
}

} // namespace

OdTextRun odLayOutLine(QStringView text, OdTextFormat format, bool raw) {
    OdTextRun run;
    run.color = format.color;
    run.text.reserve(int(text.size()));
    run.glyphs.reserve(size_t(text.size()));
    while (!text.isEmpty())
        if (const char32_t character = raw ? takeCharacter(text) : takeCodedCharacter(text, format))
            run.append(character, format);
    return run;
}

OdTextRun odLayOutAlignedLine(QStringView text, OdTextFormat& format, const OdLineAlignment& alignment) {
    OdTextRun run = odLayOutLine(text, format);
    if (run.box.isEmpty())
        return run;
    OdTextBox box = uprightBox(text, format, run);
    if (alignment.isBetweenPoints()) {
        if (box.right <= 0 || !(alignment.length > 0))
            return run;
        (alignment.horizontal == OdLineAlignment::Fit ? format.widthFactor : format.height) *=
            alignment.length / box.right;
        return odLayOutLine(text, format);
    }

    if (format.font->isTrueType()) { // Whose letters are aligned with the room around them.
        box.left = 0;
        box.right = run.advance;
    }
    if (alignment.horizontal == OdLineAlignment::Right)
        run.x = -box.right;
    else if (alignment.horizontal != OdLineAlignment::Left)
        run.x = -(box.left + box.right) / 2;
    run.y = alignment.horizontal == OdLineAlignment::Middle ? -(box.bottom + box.top) / 2
                                                            : -heightOfAlignmentPoint(alignment.vertical, format);
    return run;
}

OdTextRun odLayOutStackedLine(QStringView text, const OdTextFormat& format, OdLineAlignment::Horizontal alignment) {
    constexpr double kGap = 1 / 6.0, kBlank = 0.5; // In text heights.
    OdTextRun run;
    run.text = odLayOutLine(text, format).text;
    run.color = format.color;
    run.height = format.height;
    double reached = 0;
    for (const uint character : run.text.toUcs4()) {
        OdTextRun single;
        single.append(character, format);
        if (single.glyphs.empty()) {
            reached += kBlank * format.height;
            continue;
        }
        const OdTextBox& ink = single.box;
        const bool fillsCell = odIsWideCharacter(character);
        const double top = fillsCell ? format.height : ink.top, bottom = fillsCell ? 0 : ink.bottom;
        const double left = -(ink.left + ink.right) / 2, down = -reached - top;
        run.box.add(ink, left, down);
        run.glyphs.push_back(single.glyphs.front());
        run.glyphs.back().x += float(left);
        run.glyphs.back().y += float(down);
        reached += top - bottom + kGap * format.height;
    }
    run.y = alignment == OdLineAlignment::Left ? 0 : alignment == OdLineAlignment::Right ? reached : reached / 2;
    return run;
}
