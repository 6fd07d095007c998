#pragma once

#include "kit/base/span.h"
#include "kit/dxf/groups/encoding.h"

#include <memory>

namespace dxf {

/// Lays groups down in a buffer, as text or binary. The caller picks the function that suits the code.
class Emitter {
public:
    /// From this many decimals on, every number is written exactly.
    static constexpr int kExact = 16;

    Emitter(Form form, int decimals) : m_form(form), m_decimals(decimals) {}

    /// Bytes that are encoded already.
    void text(int code, std::string_view bytes);
    void real(int code, double value);
    void integer(int code, int64_t value);
    void handle(int code, uint64_t value);
    /// As many groups as it takes; one for no bytes.
    void chunks(int code, const QByteArray& bytes);

    OdSpan<const uint8_t> contents() const { return {reinterpret_cast<const uint8_t*>(m_buffer.get()), m_size}; }
    /// Keeps the memory.
    void clear() { m_size = 0; }

private:
    /// Writes the code, and returns where a value of up to `room` bytes goes.
    char* begin(int code, size_t room);
    void end(char* next) { m_size = size_t(next - m_buffer.get()); }
    void endText(char* next);
    void grow(size_t room);

    Form m_form;
    int m_decimals;
    std::unique_ptr<char[]> m_buffer;
    size_t m_size = 0, m_capacity = 0;
};

} // namespace dxf
