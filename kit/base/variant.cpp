/*
 * Reads a variant by the exact type it holds, except for numbers, where bools and integers all
 * pass through getInt64().
 */
#include "kit/base/variant.h"

namespace {

template <class T, class Variant> const T& require(const Variant& value) {
    if (const T* held = std::get_if<T>(&value))
        return *held;
    throw OdError(eInvalidInput);
}

} // namespace

// The object pointer has index 8, which as a Type would be kWideString, so it is told apart;
// int32_t has index 5, which is kInt32.
OdVariant::Type OdVariant::type() const {
    // Up to the double, the alternatives stand in the order of the types.
    return std::holds_alternative<OdRxObjectPtr>(m_value) ? kRxObjectPtr : Type(m_value.index());
}

OdString OdVariant::getString() const {
    return require<OdString>(m_value);
}

int64_t OdVariant::getInt64() const {
    return std::visit(
        [](const auto& value) -> int64_t {
            if constexpr (std::is_integral_v<std::decay_t<decltype(value)>>)
                return value;
            else
                throw OdError(eInvalidInput);
        },
        m_value);
}

double OdVariant::getDouble() const {
    // Integers beyond 2^53 may be rounded.
    return type() == kDouble ? std::get<double>(m_value) : double(getInt64());
}

OdRxObjectPtr OdVariant::getRxObjectPtr() const {
    return require<OdRxObjectPtr>(m_value);
}
