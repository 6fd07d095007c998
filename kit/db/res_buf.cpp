/*
 * Reads the value of a buffer as the type that the caller wants, and searches chains by code. The
 * getters go through valueOr(), which tests the variant instead of raising on another kind.
 */
#include "kit/db/res_buf.h"

#include <algorithm>
#include <cmath>

namespace {

template <class T> T valueOr(const OdResBuf::Value& value) {
    const T* held = std::get_if<T>(&value);
    return held ? *held : T();
}

} // namespace

int64_t OdResBuf::getInt64() const {
    // The bound lies just under 2^63, about 9.22e18, past which the cast is undefined. NaN fails
    // the comparison too and gives 0. Fractions are cut off: 2.9 reads as 2.
    if (const double* real = std::get_if<double>(&m_value))
        return std::abs(*real) < 9e18 ? int64_t(*real) : 0;
    return valueOr<int64_t>(m_value);
}

double OdResBuf::getDouble() const {
    return holds<int64_t>() ? double(getInt64()) : valueOr<double>(m_value);
}

OdGePoint3d OdResBuf::getPoint3d() const {
    return valueOr<OdGePoint3d>(m_value);
}

OdGePoint2d OdResBuf::getPoint2d() const {
    return getPoint3d().convert2d();
}

OdString OdResBuf::getString() const {
    return valueOr<OdString>(m_value);
}

QByteArray OdResBuf::getBinaryChunk() const {
    return valueOr<QByteArray>(m_value);
}

OdDbObjectId OdResBuf::getObjectId() const {
    return valueOr<OdDbObjectId>(m_value);
}

bool OdResBuf::operator==(const OdResBuf& other) const {
    return m_code == other.m_code && m_value == other.m_value;
}

// The result points into the chain, so it lasts only until the chain is changed or destroyed.
const OdResBuf* findGroup(const OdResBufChain& chain, int code) {
    const auto found = std::find_if(chain.begin(), chain.end(), [&](auto& group) { return group.restype() == code; });
    return found == chain.end() ? nullptr : &*found;
}
