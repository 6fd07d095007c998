#pragma once

#include "kit/base/code_page.h"
#include "kit/text/glyph.h"

#include <atomic>
#include <map>
#include <memory>
#include <string_view>

/// A glyph, and the factor that takes it to the units of the font that was asked.
struct OdScaledGlyph {
    const OdGlyph* glyph = nullptr;
    double scale = 1;

    explicit operator bool() const { return glyph; }
};

/// A shape file, big font or Unicode font. Glyphs are decoded when they are first asked for; once the font is set up,
/// any number of threads may ask.
class OdShxFont {
public:
    enum class Kind { Shapes, BigFont, Unicode };

    /// Null for what is no SHX file. Records that don't lie inside the data are dropped.
    static std::unique_ptr<OdShxFont> load(const QByteArray& data);
    ~OdShxFont();

    Kind kind() const { return m_kind; }
    /// Units from the baseline to the top of capitals; 1 for a pure shape file.
    double above() const { return m_above; }
    double below() const { return m_below; }
    /// The width of the cell that the parts of composed characters fill; 0 for a font without such.
    double cellWidth() const { return m_cellWidth; }
    /// How a big font numbers its characters, judged by the numbers that it has.
    OdCodePageId codePage() const { return m_codePage; }

    /// From the font's own table; null if it isn't there.
    const OdGlyph* glyph(uint16_t code) const;
    /// The instructions of a shape; empty if it isn't there.
    std::string_view instructions(uint16_t code) const;
    std::vector<uint16_t> codes() const;
    /// The number of the shape of that name, in any case; 0 if there is none.
    uint16_t shapeNumber(const QString& name) const;
    QString shapeName(uint16_t code) const;

    /// From the font's own table, else from the first of the fallbacks below that has the character.
    OdScaledGlyph character(uint16_t code, char16_t unicode) const;
    /// Whether the font itself, its symbol font or its fallback font has the code.
    bool hasCharacter(uint16_t code) const;
    /// Adds a character; one that the font has stays as it is. Only while the font is set up.
    void install(uint16_t code, const OdGlyph& glyph);

    // Fallbacks, in the order in which they are asked. Each is drawn as high as this font.
    const OdShxFont* mappedFont = nullptr;
    std::map<char16_t, uint16_t> mappedCodes;
    const OdShxFont* symbolFont = nullptr; ///< For the codes 130 to 159.
    const OdShxFont* cjkFont = nullptr;
    const OdShxFont* fallbackFont = nullptr;

private:
    struct Record {
        uint16_t code;
        std::string_view bytes; ///< Name, zero, instructions.
    };

    explicit OdShxFont(const QByteArray& data) : m_data(data) {}
    void readShapes(std::string_view body);
    void readUnifont(std::string_view body);
    void readBigFont(std::string_view body);
    void readDescription();
    void guessCodePage();
    const Record* record(uint16_t code) const;
    OdScaledGlyph borrow(const OdShxFont* font, uint16_t code) const;

    const QByteArray m_data;
    Kind m_kind = Kind::Shapes;
    double m_above = 1, m_below = 0, m_cellWidth = 0;
    OdCodePageId m_codePage = CP_UNDEFINED;
    std::vector<Record> m_records;                             ///< Sorted by code.
    mutable std::vector<std::atomic<const OdGlyph*>> m_glyphs; ///< One for each record; owned.
    std::map<uint16_t, OdGlyph> m_installed;
};

/// Chinese characters, kana, and the signs and letters that are as wide as they are.
bool odIsCjkCharacter(char32_t character);
