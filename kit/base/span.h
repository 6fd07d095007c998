#pragma once

#include <cstddef>
#include <iterator>
#include <type_traits>

/// A view of elements that lie one after the other and belong to somebody else.
template <class T> class OdSpan {
public:
    constexpr OdSpan() = default;
    constexpr OdSpan(T* data, size_t size) : m_data(data), m_size(size) {}

    template <class Range, class = std::enable_if_t<std::is_convertible_v<
                               std::remove_pointer_t<decltype(std::data(std::declval<Range&>()))> (*)[], T (*)[]>>>
    constexpr OdSpan(Range&& range) : m_data(std::data(range)), m_size(size_t(std::size(range))) {}

    constexpr T* data() const { return m_data; }
    constexpr size_t size() const { return m_size; }
    constexpr bool empty() const { return m_size == 0; }
    constexpr T* begin() const { return m_data; }
    constexpr T* end() const { return m_data + m_size; }
    constexpr T& front() const { return m_data[0]; }
    constexpr T& back() const { return m_data[m_size - 1]; }
    constexpr T& operator[](size_t index) const { return m_data[index]; }

    /// At most `count` elements from `offset` on; empty when `offset` lies behind the end.
    constexpr OdSpan subspan(size_t offset, size_t count = size_t(-1)) const {
        if (offset > m_size)
            return {};
        return {m_data + offset, count < m_size - offset ? count : m_size - offset};
    }

private:
    T* m_data = nullptr;
    size_t m_size = 0;
};
