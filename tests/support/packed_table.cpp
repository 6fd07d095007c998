#include "tests/support/packed_table.h"

#include <QtEndian>

namespace {

quint32 adler32(const QByteArray& bytes) {
    quint32 a = 1, b = 0;
    for (const char byte : bytes) {
        a = (a + uchar(byte)) % 65521;
        b = (b + a) % 65521;
    }
    return b << 16 | a;
}

} // namespace

QByteArray packedTable(const QByteArray& text, const QByteArray& kind) {
    const QByteArray packed = qCompress(text).mid(4); // Qt puts a size in front.
    QByteArray table = "PIAFILEVERSION_2.0," + kind + "VER1,compress\r\npmzlibcodec";
    for (const quint32 number : {adler32(packed), quint32(text.size()), quint32(packed.size())}) {
        const quint32 word = qToLittleEndian(number);
        table.append(reinterpret_cast<const char*>(&word), 4);
    }
    return table + packed;
}
