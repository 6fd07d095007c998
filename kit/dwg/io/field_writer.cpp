/*
 * Writes texts, colours, blocks of bytes and kept remainders in the form that the reader expects.
 * What a version can't hold is shortened or converted rather than refused, and counted as a note
 * until flushNotices() hands the counts over.
 */
#include "kit/dwg/io/field_writer.h"

#include "kit/dwg/io/group_bytes.h"

namespace dwg {

OdString FieldWriter::text(const OdString& field) {
    if (field.contains(QChar::Null)) { // readers would take it for the end
        note(OdDbNotices::Converted, "text with a null character to one without");
        // The copy has no null left, so this goes one level deep.
        return text(QString(field).remove(QChar::Null));
    }
    const bool wide = since(vR2007);
    const QByteArray narrow = wide || field.isEmpty() ? QByteArray() : odEncodeText(field, codePage());
    const ByteSpan bytes = wide ? wideBytesOf(field) : bytesOf(narrow);
    const size_t length = std::min<size_t>(bytes.size() >> wide, UINT16_MAX);
    if (length << wide < bytes.size())
        note(OdDbNotices::Lost, "the end of a text of more than 65,535 characters");
    BitWriter& to = wide ? out.strings : out.data;
    to.bs(uint16_t(length));
    to.raw(bytes.subspan(0, length << wide));
    return field;
}

void FieldWriter::color(const OdCmColor& field) {
    if (since(vR2004))
        return trueColor(field);
    if (field.isByColor())
        note(OdDbNotices::Converted, "true colour to the nearest index");
    bs(field.colorIndex());
}

void FieldWriter::trueColor(const OdCmColor& field) {
    // The index stays 0 because the colour word after it carries the colour; the reader falls back
    // to the index if it can't use the word.
    bs(0);
    bl(field.color());
    const int names = rc(int(!field.colorName().isEmpty()) | int(!field.bookName().isEmpty()) << 1);
    if (names & 1)
        text(field.colorName());
    if (names & 2)
        text(field.bookName());
}

void FieldWriter::bytes(const QByteArray& field, size_t size) {
    out.data.raw(bytesOf(field).subspan(0, size));
    // Fills up to the fixed size: 3 bytes for a size of 5 are followed by two zeros, while longer
    // data were cut above.
    for (auto done = size_t(field.size()); done < size; ++done)
        out.data.rc(0);
}

void FieldWriter::rest(const DwgStreamsData& field) {
    // The count is in bits, so the unused end of the last byte stays out of the stream.
    out.data.raw(bytesOf(field.bits), field.bitCount);
    out.strings.raw(bytesOf(field.textBits), field.textBitCount);
    for (const DwgStreamsData::Reference& reference : field.references)
        id(Reference(reference.code), reference.id);
}

void FieldWriter::flushNotices(OdDbNotices& notices) {
    // The map is emptied as it is taken, so a second call doesn't report the same notes again.
    for (const auto& [note, count] : std::exchange(m_notes, {}))
        notices.add(note.first, note.second, count);
}

} // namespace dwg
