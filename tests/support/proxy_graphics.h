#pragma once

#include <QByteArray>

/// A piece of the picture that another program left of its object. Eight bytes of any kind go before the first.
template <class... Values> QByteArray chunk(uint32_t kind, const Values&... values) {
    const uint32_t head[] = {uint32_t(8 + (sizeof values + ... + 0)), kind};
    QByteArray bytes(reinterpret_cast<const char*>(head), sizeof head);
    (bytes.append(reinterpret_cast<const char*>(&values), sizeof values), ...);
    return bytes;
}
