#pragma once

#include "kit/base/rx_object.h"

#include <cstdint>
#include <variant>

/// One value of a simple type, or none. A getter of the wrong type raises eInvalidInput; integers of any width
/// and bools are read as each other, and as a double.
class OdVariant {
public:
    enum Type {
        kVoid,
        kString,
        kBool,
        kInt8,
        kInt16,
        kInt32,
        kInt64,
        kDouble,
        kWideString,
        kRxObjectPtr,
        kNextType,
        kByRef = 64,
        kArray = 128
    };

    OdVariant() = default;
    OdVariant(const QString& value) : m_value(OdString(value)) {}
    OdVariant(const char* value) : m_value(OdString(value)) {}
    OdVariant(bool value) : m_value(value) {}
    OdVariant(int8_t value) : m_value(value) {}
    OdVariant(int16_t value) : m_value(value) {}
    OdVariant(int32_t value) : m_value(value) {}
    OdVariant(int64_t value) : m_value(value) {}
    OdVariant(double value) : m_value(value) {}
    OdVariant(const OdRxObjectPtr& value) : m_value(value) {}
    /// Keeps a pointer from turning into a bool; see fromAddress().
    OdVariant(const void*) = delete;
    static OdVariant fromAddress(const void* address) { return int64_t(reinterpret_cast<intptr_t>(address)); }

    Type type() const;
    bool isEmpty() const { return m_value.index() == 0; }

    OdString getString() const;
    bool getBool() const { return getInt64() != 0; }
    int16_t getInt16() const { return int16_t(getInt64()); }
    int32_t getInt32() const { return int32_t(getInt64()); }
    int64_t getInt64() const;
    double getDouble() const;
    OdRxObjectPtr getRxObjectPtr() const;
    template <class T> T* getAddress() const { return reinterpret_cast<T*>(intptr_t(getInt64())); }

    bool operator==(const OdVariant& other) const { return m_value == other.m_value; }
    bool operator!=(const OdVariant& other) const { return !(*this == other); }

private:
    std::variant<std::monostate, OdString, bool, int8_t, int16_t, int32_t, int64_t, double, OdRxObjectPtr> m_value;
};
