#include "kit/text/font_table.h"

#include "kit/text/glyph_map.h"

#include <QFileInfo>
#include <QResource>

#include <dlfcn.h>

namespace {

constexpr const char* kEastAsianFonts[] = {"hztxt.shx", "chineset.shx", "korea.shx"};
constexpr qint64 kLargestFile = 64 << 20;

/// Beside the library that this code is a part of, since the program of a host may lie anywhere, else beside the
/// program. Registers the fonts; empty when there are none.
QString findFontFolder() {
    Dl_info own{};
    dladdr(reinterpret_cast<const void*>(&findFontFolder), &own);
    for (const char* neighbour : {own.dli_fname, "/proc/self/exe"}) {
        const QString folder = QFileInfo(QFile::decodeName(neighbour)).canonicalPath();
        if (!folder.isEmpty() && QResource::registerResource(folder + "/fonts.rcc"))
            return folder;
    }
    return {};
}

} // namespace

OdFontTable& OdFontTable::instance() {
    // Never destroyed: threads and caches may hold glyphs until the process is gone.
    static auto* table = new OdFontTable;
    return *table;
}

OdFontTable::OdFontTable() {
    const QString folder = findFontFolder();
    const OdShxFont* latin = load(builtInPath("simplex.shx"));
    for (const char* name : kEastAsianFonts) {
        OdShxFont* font = load(builtInPath(name));
        if (!font)
            continue;
        font->fallbackFont = latin;
        font->symbolFont = load(builtInPath("tssdeng.shx"));
        font->mappedFont = load(builtInPath("vn_bk1.shx"));
        font->mappedCodes = vietnameseCodeMap();
        m_lastResorts.push_back(font);
    }
    if (OdShxFont* hztxt = load(builtInPath("hztxt.shx"))) {
        hztxt->cjkFont = load(builtInPath("chineset.shx"));
        loadGlyphFile(*hztxt, folder + "/Corbelund.font");
    }
}

OdShxFont* OdFontTable::load(const QString& path) {
    const std::lock_guard lock(m_mutex);
    if (const auto known = m_fonts.find(path); known != m_fonts.end())
        return known->second.get();
    // A drawing may name any path, also that of a device or a pipe.
    QFile file(path);
    if (!QFileInfo(path).isFile() || file.size() > kLargestFile || !file.open(QIODevice::ReadOnly))
        return nullptr;
    return (m_fonts[path] = OdShxFont::load(file.readAll())).get();
}

const OdShxFont* OdFontTable::findFont(const QString& path) {
    if (!path.endsWith(".shx", Qt::CaseInsensitive))
        return nullptr;
    for (const char* name : kEastAsianFonts)
        if (path.endsWith(name, Qt::CaseInsensitive))
            if (const OdShxFont* font = load(builtInPath(name)))
                return font;
    return load(path);
}
