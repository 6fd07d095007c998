#pragma once

#include "kit/text/shx_font.h"

#include <mutex>

/// All fonts of the process: each file is read once and stays. Thread-safe.
class OdFontTable {
public:
    /// The first call registers "fonts.rcc" under ":/fonts/" and loads the built-in fonts.
    static OdFontTable& instance();

    /// The font of an ".shx" file; null for other suffixes and for a missing or broken file. A path that ends in the
    /// name of one of the three East Asian built-in fonts gives that one.
    const OdShxFont* findFont(const QString& path);
    /// One of ":/fonts/" by its file name, or null.
    const OdShxFont* builtInFont(const QString& fileName) { return findFont(builtInPath(fileName)); }
    static QString builtInPath(const QString& fileName) { return ":/fonts/" + fileName; }

    /// The built-in fonts that are asked in turn for a character that a text's own fonts lack. None when the file with
    /// them is missing, and then hardly any text shows.
    const std::vector<const OdShxFont*>& lastResorts() const { return m_lastResorts; }

private:
    OdFontTable();
    OdShxFont* load(const QString& path);

    std::mutex m_mutex;
    std::map<QString, std::unique_ptr<OdShxFont>> m_fonts; ///< By path; null for a broken file.
    std::vector<const OdShxFont*> m_lastResorts;
};

/// Where "vn_bk1.shx" has the Vietnamese letters.
const std::map<char16_t, uint16_t>& vietnameseCodeMap();
