#pragma once

#include "kit/text/glyph.h"

#include <QString>

#include <map>

class OdShxFont;
class QIODevice;

using WfGlyphRecord = OdGlyph;

/// The contents of a glyph file: characters that are added to the built-in default font, in that font's units.
class WfGlyphMap {
public:
    /// Empty for what is no glyph file. A record that doesn't fit its length is dropped.
    static WfGlyphMap load(QIODevice& device);
    /// False when the device fails, or a glyph is too large for the format.
    bool save(QIODevice& device) const;

    const WfGlyphRecord* glyph(uint16_t code) const;
    bool contains(uint16_t code) const { return glyph(code); }
    std::vector<uint16_t> codes() const;
    WfGlyphRecord& glyphOrCreate(uint16_t code);

private:
    std::map<uint16_t, WfGlyphRecord> m_glyphs;
};

/// Gives the font those glyphs of a file that it can't draw yet. A missing or damaged file adds nothing.
void loadGlyphFile(OdShxFont& font, const QString& path);
