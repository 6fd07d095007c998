#pragma once

// Generic work on whatever lists its members with OD_FIELDS. Slow to compile: include it from few source files.

#include "kit/db/records/all.h"

#include <string_view>

template <class T, class = void> inline constexpr bool kHasFields = false;
template <class T> inline constexpr bool kHasFields<T, std::void_t<decltype(T::kFieldNames)>> = true;

template <class T> inline constexpr bool kIsList = false;
template <class T> inline constexpr bool kIsList<std::vector<T>> = true;
template <class T, size_t N> inline constexpr bool kIsList<std::array<T, N>> = true;

template <class T> inline constexpr bool kIsRare = false;
template <class T> inline constexpr bool kIsRare<Rare<T>> = true;

/// Takes the first name off a list such as "a, b, c".
inline std::string_view takeFieldName(std::string_view& names) {
    const std::string_view name = names.substr(0, names.find(','));
    names.remove_prefix(std::min(names.size(), name.size() + 2));
    return name;
}

/// Calls use(name, fieldOfA, fieldOfB) for each field of two values of one type, those of a record's bases first.
template <class A, class B, class Use> void forEachFieldPair(A& a, B& b, Use&& use) {
    using Type = std::remove_const_t<A>;
    if constexpr (std::is_base_of_v<ObjectData, Type> && !std::is_same_v<ObjectData, Type>) {
        using Parent = typename Type::Parent;
        forEachFieldPair(static_cast<std::conditional_t<std::is_const_v<A>, const Parent, Parent>&>(a),
                         static_cast<std::conditional_t<std::is_const_v<B>, const Parent, Parent>&>(b), use);
    }
    std::string_view names = Type::kFieldNames;
    a.fields(
        [&](auto&... first) { b.fields([&](auto&... second) { (use(takeFieldName(names), first, second), ...); }); });
}

/// Calls use(name, field).
template <class T, class Use> void forEachField(T& value, Use&& use) {
    forEachFieldPair(value, value, [&](std::string_view name, auto& field, auto&) { use(name, field); });
}

/// Exact, member by member. An absent Rare equals one that holds the default.
template <class T> bool sameValue(const T& a, const T& b);

struct FieldComparer {
    bool same = true;
    template <class T> void operator()(std::string_view, const T& a, const T& b) { same = same && sameValue(a, b); }
};

template <class T> bool sameValue(const T& a, const T& b) {
    if constexpr (kHasFields<T>) {
        FieldComparer comparer;
        forEachFieldPair(a, b, comparer);
        return comparer.same;
    } else if constexpr (kIsList<T>) {
        return std::equal(a.begin(), a.end(), b.begin(), b.end(), sameValue<typename T::value_type>);
    } else if constexpr (kIsRare<T>) {
        return (!a && !b) || sameValue(*a, *b);
    } else {
        return a == b;
    }
}
