#include "kit/text/glyph_map.h"

#include "kit/text/byte_reader_p.h"
#include "kit/text/shx_font.h"

#include <QFile>

#include <cmath>

namespace {

constexpr std::string_view kMagic = "WFFONT10";
constexpr int kHeaderSize = 16;
constexpr float kDefaultAdvance = 6;
constexpr uint16_t kAlwaysInstalled = 133;

/// Lengths are signed: a negative one is longer than any block.
std::string_view takeBlock(ByteReader& in) {
    return in.take(size_t(in.read<int16_t>()));
}

bool readOutlineBlock(std::string_view block, WfGlyphRecord& record) {
    ByteReader in(block);
    for (int left = in.read<int16_t>(); left > 0 && in.good(); --left) {
        const OdGlyphPoint point{in.read<float>(), in.read<float>()};
        if (!std::isfinite(point.x) || !std::isfinite(point.y))
            return false;
        record.points.push_back(point);
        record.box.add(point.x, point.y);
    }
    uint32_t used = 0;
    for (int left = in.read<int16_t>(); left > 0 && in.good(); --left) {
        const int count = std::min<int>(in.read<int16_t>(), int(record.points.size() - used));
        if (count > 0)
            record.ends.push_back(used += uint32_t(count));
    }
    return in.good();
}

std::optional<WfGlyphRecord> readGlyphRecord(std::string_view bytes) {
    ByteReader in(bytes);
    WfGlyphRecord record;
    record.advance = {in.read<float>(), in.read<float>()};
    in.take(4 * sizeof(float)); // The box, which the points tell as well.
    const std::string_view outline = takeBlock(in);
    takeBlock(in); // Arcs and circles have a place in the format, but no form.
    takeBlock(in);
    if (!in.good() || !std::isfinite(record.advance.x) || !readOutlineBlock(outline, record))
        return std::nullopt;
    if (record.advance.x == 0)
        record.advance.x = kDefaultAdvance;
    return record;
}

template <class T> void append(QByteArray& bytes, T value) {
    bytes.resize(bytes.size() + int(sizeof(T)));
    qToLittleEndian(value, bytes.end() - sizeof(T));
}

void appendBlock(QByteArray& bytes, const QByteArray& block) {
    append(bytes, int16_t(block.size()));
    bytes += block;
}

QByteArray writeOutlineBlock(const WfGlyphRecord& record) {
    QByteArray block;
    append(block, int16_t(record.points.size()));
    for (const OdGlyphPoint point : record.points) {
        append(block, point.x);
        append(block, point.y);
    }
    append(block, int16_t(record.ends.size()));
    record.forEachStroke([&](const OdGlyphPoint*, size_t count) { append(block, int16_t(count)); });
    return block;
}

QByteArray writeGlyphRecord(const WfGlyphRecord& record) {
    const OdTextBox box = record.box.isEmpty() ? OdTextBox{0, 0, 0, 0} : record.box;
    const double metrics[] = {record.advance.x, record.advance.y, box.left, box.bottom, box.right, box.top};
    QByteArray bytes;
    for (const double metric : metrics)
        append(bytes, float(metric));
    for (const QByteArray& block : {writeOutlineBlock(record), QByteArray(), QByteArray()})
        appendBlock(bytes, block);
    return bytes;
}

} // namespace

WfGlyphMap WfGlyphMap::load(QIODevice& device) {
    const QByteArray data = device.readAll();
    ByteReader in({data.constData(), size_t(data.size())});
    const bool isGlyphFile = in.take(kMagic.size()) == kMagic;
    const auto count = in.read<int32_t>();
    WfGlyphMap map;
    if (!isGlyphFile || in.read<int32_t>() != data.size() - kHeaderSize)
        return map;
    for (int i = 0; i < count && in.good(); ++i) {
        const auto code = in.read<uint16_t>();
        if (auto record = readGlyphRecord(takeBlock(in)))
            map.m_glyphs[code] = std::move(*record);
    }
    return map;
}

bool WfGlyphMap::save(QIODevice& device) const {
    QByteArray entries;
    for (const auto& [code, record] : m_glyphs) {
        const QByteArray bytes = writeGlyphRecord(record);
        if (bytes.size() > INT16_MAX)
            return false;
        append(entries, code);
        appendBlock(entries, bytes);
    }
    QByteArray file(kMagic.data(), int(kMagic.size()));
    append(file, int32_t(m_glyphs.size()));
    append(file, int32_t(entries.size()));
    file += entries;
    return device.write(file) == file.size();
}

const WfGlyphRecord* WfGlyphMap::glyph(uint16_t code) const {
    const auto found = m_glyphs.find(code);
    return found == m_glyphs.end() ? nullptr : &found->second;
}

std::vector<uint16_t> WfGlyphMap::codes() const {
    std::vector<uint16_t> result;
    for (const auto& entry : m_glyphs)
        result.push_back(entry.first);
    return result;
}

WfGlyphRecord& WfGlyphMap::glyphOrCreate(uint16_t code) {
    WfGlyphRecord blank;
    blank.advance.x = kDefaultAdvance;
    return m_glyphs.emplace(code, blank).first->second;
}

void loadGlyphFile(OdShxFont& font, const QString& path) {
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly))
        return;
    const WfGlyphMap map = WfGlyphMap::load(file);
    for (const uint16_t code : map.codes())
        if (!font.hasCharacter(code) || code == kAlwaysInstalled)
            font.install(code, *map.glyph(code));
}
