#include "kit/text/line_layout.h"

#include "kit/text/text_codes_p.h"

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

OdTextRun odLayOutAlignedColumn(QStringView text, OdTextFormat format, const OdLineAlignment& alignment) {
    constexpr double kGap = 0.2;
    OdTextRun column;
    column.color = format.color;
    column.height = format.height;
    format.downwards = true;
    double top = 0;
    while (!text.isEmpty()) {
        const char32_t character = takeCodedCharacter(text, format);
        if (!character)
            continue;
        OdTextRun letter;
        letter.append(character, format);
        // East Asian characters fill their cells, however flat they are.
        if (odIsWideCharacter(character)) {
            letter.box.add(0, 0);
            letter.box.add(0, format.height);
        }
        const double x = -letter.advance / 2, y = top - letter.box.top;
        column.text += letter.text;
        column.box.add(letter.box, x, y);
        for (OdPlacedGlyph& glyph : letter.glyphs) {
            glyph.x += float(x);
            glyph.y += float(y);
            column.glyphs.push_back(glyph);
        }
        top -= letter.box.height() + kGap * format.height;
    }
    if (!column.box.isEmpty() && alignment.horizontal != OdLineAlignment::Left && !alignment.isBetweenPoints())
        column.y = -column.box.bottom / (alignment.horizontal == OdLineAlignment::Right ? 1 : 2);
    return column;
}
