#include "kit/text/text_run.h"

#include <cmath>

namespace {

void addToBox(const OdPlacedGlyph& placed, OdTextBox& box) {
    const auto add = [&](OdGlyphPoint point) {
        const OdGlyphPoint mapped = placed.map(point);
        box.add(mapped.x, mapped.y);
    };
    if (placed.slant != 0) {
        std::for_each(placed.glyph->points.begin(), placed.glyph->points.end(), add);
        return;
    }
    const OdTextBox& own = placed.glyph->box;
    add({float(own.left), float(own.bottom)});
    add({float(own.right), float(own.top)});
}

void addRule(std::vector<OdTextRule>& rules, double from, double to, double y) {
    const OdTextRule rule{{float(from), float(y)}, {float(to), float(y)}};
    const size_t kinds = 3; // Under, over, through: the rule that this one continues is among the last of them.
    for (size_t i = rules.size() - std::min(kinds, rules.size()); i < rules.size(); ++i) {
        if (rules[i].to.x == rule.from.x && rules[i].to.y == rule.from.y) {
            rules[i].to = rule.to;
            return;
        }
    }
    rules.push_back(rule);
}

OdPlacedGlyph placed(const OdCharacterShape& shape, const OdTextFormat& format, double width, bool isOnItsSide) {
    // Letters that lean by themselves stand steeper when they are made narrower.
    const double lean = (format.obliqueAngle == 0 ? 0 : std::tan(format.obliqueAngle)) +
                        format.font->lean() * format.widthFactor * format.fit;
    if (!isOnItsSide) {
        const double scaleY = shape.scaleY * format.height;
        return {shape.glyph,
                float(shape.offset * width),
                float(shape.lift * format.height),
                float(shape.scaleX * width),
                float(scaleY),
                float(scaleY * lean),
                format.strokeWidth()};
    }
    // Turned about the middle of its cell.
    const double half = shape.advance / 2.0, low = (0.5 - half) * format.height, climb = shape.scaleX * format.height;
    return {shape.glyph,
            float((half + 0.5 - shape.lift) * width + low * lean),
            float(low),
            float(climb * lean),
            0,
            float(-shape.scaleY * width),
            format.strokeWidth(),
            float(climb)};
}

} // namespace

void OdTextRun::append(char32_t character, const OdTextFormat& format) {
    if (QChar::requiresSurrogates(character))
        text.append(QChar::highSurrogate(character)).append(QChar::lowSurrogate(character));
    else
        text.append(QChar(character));

    const OdCharacterShape shape = format.shape(character);
    const double width = format.height * format.widthFactor * format.fit;
    const double start = advance;
    height = std::max(height, format.height);
    advance += shape.advance * width * format.trackingOf(character);
    if (shape.glyph && !shape.glyph->points.empty()) {
        glyphs.push_back(placed(shape, format, width, !format.downwards && format.font->isOnItsSide(character)));
        glyphs.back().x += float(start);
        addToBox(glyphs.back(), box);
    } else {
        box.add(start, 0);
        box.add(advance, 0);
    }

    if (format.underline)
        addRule(rules, start, advance, -0.2 * format.height);
    if (format.overline)
        addRule(rules, start, advance, 1.2 * format.height);
    if (format.strikeThrough)
        addRule(rules, start, advance, 0.5 * format.height);
}
