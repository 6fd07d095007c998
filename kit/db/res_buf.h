#pragma once

#include "kit/base/string.h"
#include "kit/db/object_id.h"
#include "kit/ge/point.h"

#include <QByteArray>

#include <variant>

/// A type code and a value: a group of extended data or of a DXF object, or the value of a system variable.
///
/// A point is one buffer under the code of its x. Whole numbers of every width, truth values, colour words and the
/// untranslated handles of codes 320 to 329 are held as int64_t; all other handles, and the layers of code 1003, as
/// ids.
class OdResBuf {
public:
    /// Codes beside the DXF group codes.
    enum ValueType {
        kDxfAngle = 50,
        kDxfInt8 = 280,
        kDxfBool = 290,
        kDxfXdDist = 1041,
        kRtNone = 5000,
        kRtDouble = 5001,
        kRtPoint2d = 5002,
        kRtInt16 = 5003,
        kRtAngle = 5004,
        kRtString = 5005,
        kRtOrient = 5008,
        kRtPoint3d = 5009,
        kRtInt32 = 5010,
        kRtColor = 5011,
    };
    using Value = std::variant<std::monostate, int64_t, double, OdGePoint3d, OdString, QByteArray, OdDbObjectId>;

    OdResBuf() = default;
    OdResBuf(int code, Value value) : m_code(code), m_value(std::move(value)) {}
    /// A template, or a literal 0 would be taken for a null text.
    template <class Char> OdResBuf(int code, const Char* utf8) : m_code(code), m_value(OdString(utf8)) {}

    int restype() const { return m_code; }
    const Value& value() const { return m_value; }
    Value& value() { return m_value; }
    template <class T> bool holds() const { return std::holds_alternative<T>(m_value); }

    /// The getters never raise, since files hold anything: numbers convert into each other, and a value of another
    /// kind reads as zero or empty.
    int64_t getInt64() const;
    int32_t getInt32() const { return int32_t(getInt64()); }
    int16_t getInt16() const { return int16_t(getInt64()); }
    bool getBool() const { return getInt64() != 0; }
    double getDouble() const;
    OdGePoint3d getPoint3d() const;
    OdGePoint2d getPoint2d() const;
    OdString getString() const;
    QByteArray getBinaryChunk() const;
    OdDbObjectId getObjectId() const;

    bool operator==(const OdResBuf& other) const;
    bool operator!=(const OdResBuf& other) const { return !(*this == other); }

private:
    int m_code = kRtNone;
    Value m_value;
};

using OdResBufChain = std::vector<OdResBuf>;

/// The first buffer with this code, or null.
const OdResBuf* findGroup(const OdResBufChain& chain, int code);
