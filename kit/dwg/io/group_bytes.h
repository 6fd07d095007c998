#pragma once

#include "kit/dwg/io/field_io.h"

// Extended data and the contents of xrecords are DXF groups in plain bytes, each in a slightly different way.

namespace dwg {

class FieldReader;
class FieldWriter;

enum class GroupForm { ExtendedData, Xrecord };

/// Takes `size` bytes of the data stream.
OdResBufChain readGroups(FieldReader& io, size_t size, GroupForm form);
Bytes encodeGroups(FieldWriter& io, const OdResBufChain& groups, GroupForm form);

/// Texts end at their first zero; escapes are resolved.
OdString decodeNarrow(ByteSpan bytes, OdCodePageId codePage);
OdString decodeWide(ByteSpan bytes);

inline ByteSpan bytesOf(const QByteArray& bytes) {
    return {reinterpret_cast<const uint8_t*>(bytes.constData()), size_t(bytes.size())};
}
inline ByteSpan wideBytesOf(const QString& text) {
    return {reinterpret_cast<const uint8_t*>(text.constData()), 2 * size_t(text.size())};
}
inline QByteArray toByteArray(ByteSpan bytes) {
    return {reinterpret_cast<const char*>(bytes.data()), int(bytes.size())};
}

/// The colour of a stored word; `index` stands in when the word names no method.
OdCmEntityColor colorOfWord(uint32_t word, int index = OdCmEntityColor::kACIbyLayer);

} // namespace dwg
