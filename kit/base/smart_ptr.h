#pragma once

#include <cstddef>
#include <memory>
#include <type_traits>
#include <utility>

class OdRxObject;

/// The counting part of every OdRxObject; apart, so that a smart pointer needs no complete type.
class OdRxCounted {
public:
    virtual void addRef() = 0;
    virtual void release() = 0;
    virtual long numRefs() const = 0;

protected:
    ~OdRxCounted() = default;
};

[[noreturn]] void odThrowNotThatKindOfClass();

/// Marks a pointer whose reference is handed over instead of added.
enum OdRxObjMod { kOdRxObjAttach };

/// Holds one reference to an OdRxObject. `T` may be incomplete where the pointer is only held, copied or dropped.
/// Converting towards a derived class raises OdError_NotThatKindOfClass for another kind; T::cast() gives null.
template <class T> class OdSmartPtr {
    template <class U>
    using IfRelated =
        std::enable_if_t<std::disjunction_v<std::is_convertible<U*, const T*>, std::is_convertible<T*, U*>>>;

public:
    OdSmartPtr() = default;
    OdSmartPtr(std::nullptr_t) {}
    OdSmartPtr(const T* object, OdRxObjMod) : m_object(const_cast<std::remove_const_t<T>*>(object)) {}
    template <class U, class = IfRelated<U>> OdSmartPtr(U* object) : m_object(converted(object)) { retain(); }
    template <class U, class = IfRelated<U>> OdSmartPtr(const OdSmartPtr<U>& other) : OdSmartPtr(other.get()) {}
    OdSmartPtr(const OdSmartPtr& other) : m_object(other.m_object) { retain(); }
    OdSmartPtr(OdSmartPtr&& other) noexcept : m_object(std::exchange(other.m_object, nullptr)) {}
    ~OdSmartPtr() { release(); }

    OdSmartPtr& operator=(OdSmartPtr other) noexcept {
        std::swap(m_object, other.m_object);
        return *this;
    }

    T* get() const { return static_cast<T*>(m_object); }
    T* operator->() const { return get(); }
    T& operator*() const { return *get(); }
    operator T*() const { return get(); }
    bool isNull() const { return !m_object; }

    /// Drops the reference and becomes null.
    void release() {
        if (OdRxCounted* object = std::exchange(m_object, nullptr))
            object->release();
    }

    /// Becomes null and leaves the reference to the caller.
    T* detach() { return static_cast<T*>(std::exchange(m_object, nullptr)); }

private:
    template <class U> static OdRxCounted* converted(U* object) {
        const T* result = nullptr;
        if constexpr (std::is_convertible_v<U*, const T*>)
            result = object;
        else if (object && !(result = dynamic_cast<const T*>(object)))
            odThrowNotThatKindOfClass();
        return const_cast<std::remove_const_t<T>*>(result);
    }

    void retain() {
        if (m_object)
            m_object->addRef();
    }

    OdRxCounted* m_object = nullptr;
};

using OdRxObjectPtr = OdSmartPtr<OdRxObject>;

template <class T> using OdSharedPtr = std::shared_ptr<T>;
