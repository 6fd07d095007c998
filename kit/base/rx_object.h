#pragma once

#include "kit/base/error.h"
#include "kit/base/smart_ptr.h"

#include <atomic>

/// Describes a class at run time; its address is its identity. Descriptors are constant-initialised, so they exist
/// before any code runs. Registering one only makes it known by name.
class OdRxClass {
public:
    using Constructor = OdRxObjectPtr (*)();

    constexpr OdRxClass(const char* name, OdRxClass* parent, int depth)
        : m_name(name), m_parent(parent), m_depth(depth) {}
    OdRxClass(const OdRxClass&) = delete;
    OdRxClass& operator=(const OdRxClass&) = delete;

    OdString name() const { return m_name; }

    /// True for the class itself, too.
    bool isDerivedFrom(const OdRxClass* base) const {
        const OdRxClass* ancestor = this;
        for (int steps = m_depth - base->m_depth; steps > 0; --steps)
            ancestor = ancestor->m_parent;
        return ancestor == base;
    }

    /// A new object; raises eNotApplicable when the class has no constructor.
    OdRxObjectPtr create() const;

    /// Enters the class dictionary; raises eExtendedError when the name is taken.
    void registerClass(Constructor constructor = nullptr);
    /// Raises eNotInitializedYet when the class is not registered.
    void unregisterClass();
    /// The registered class of that name, or null.
    static OdRxClass* find(const OdString& name);

    /// Attaches a protocol extension to this class and all derived ones. Returns the one it replaces.
    OdRxObjectPtr addX(const OdRxClass* protocol, OdRxObject* extension);
    OdRxObjectPtr delX(const OdRxClass* protocol);
    /// The extension of this class or of its nearest ancestor that has one; else null.
    OdRxObjectPtr queryX(const OdRxClass* protocol) const;
    /// Whether an extension was ever attached under this class; spares failing casts the search for one.
    bool isProtocol() const { return m_isProtocol.load(std::memory_order_relaxed); }

private:
    const char* m_name;
    OdRxClass* m_parent;
    int m_depth;
    Constructor m_constructor = nullptr;
    mutable std::atomic<bool> m_isProtocol{false};
};

/// Root of all counted objects. It is abstract: odCreate() or OdStaticRxObject decide how an object lives.
/// Never inherit from it virtually.
class OdRxObject : public OdRxCounted {
public:
    virtual ~OdRxObject() = default;

    static OdRxClass* desc() { return &s_rxClass; }
    static OdRxObjectPtr cast(const OdRxObject* object) { return object; }
    virtual OdRxClass* isA() const { return desc(); }
    bool isKindOf(const OdRxClass* base) const { return isA()->isDerivedFrom(base); }

    /// The protocol extension that is attached to this object's class, or null.
    OdRxObjectPtr queryX(const OdRxClass* protocol) const { return isA()->queryX(protocol); }
    template <class Protocol> OdSmartPtr<Protocol> queryX() const { return queryX(Protocol::desc()); }

    static constexpr int kRxDepth = 0;
    static inline OdRxClass s_rxClass{"AcRxObject", nullptr, 0};
};

/// `object` as a `T`, or null for another kind. Takes no reference and so costs less than T::cast().
template <class T> const T* odCast(const OdRxObject* object) {
    return object && object->isKindOf(T::desc()) ? static_cast<const T*>(object) : nullptr;
}
template <class T> T* odCast(OdRxObject* object) {
    return object && object->isKindOf(T::desc()) ? static_cast<T*>(object) : nullptr;
}

/// Gives a class its descriptor. Write it in the class body, with a semicolon; what follows is public.
/// cast() gives the object itself, else the protocol extension of that type on the object's class, else null.
#define OD_RX_CLASS(Class, Parent, Name) \
public: \
    static OdRxClass* desc() { \
        return &s_rxClass; \
    } \
    OdRxClass* isA() const override { \
        return &s_rxClass; \
    } \
    static OdSmartPtr<Class> cast(const OdRxObject* object) { \
        return odCastOrExtension<Class>(object); \
    } \
    static constexpr int kRxDepth = Parent::kRxDepth + 1; \
    static inline OdRxClass s_rxClass { \
        Name, &Parent::s_rxClass, kRxDepth \
    }

template <class T> OdSmartPtr<T> odCastOrExtension(const OdRxObject* object) {
    if (const T* same = odCast<T>(object))
        return same;
    if (!object || !T::desc()->isProtocol())
        return nullptr;
    return odCast<T>(object->queryX(T::desc()).get());
}

/// A `T` on the heap: the count starts at 1, and the last release deletes it.
template <class T> class OdRxObjectImpl : public T {
public:
    template <class... Args> explicit OdRxObjectImpl(Args&&... args) : T(std::forward<Args>(args)...) {}

    static OdSmartPtr<T> createObject() { return {new OdRxObjectImpl, kOdRxObjAttach}; }

    void addRef() override { m_references.fetch_add(1, std::memory_order_relaxed); }
    void release() override {
        if (m_references.fetch_sub(1, std::memory_order_acq_rel) == 1)
            delete this;
    }
    long numRefs() const override { return m_references; }

private:
    std::atomic<int> m_references{1};
};

/// A `T` that lives on the stack or as a member: references to it are not counted.
template <class T> class OdStaticRxObject : public T {
public:
    using T::T;
    void addRef() override {}
    void release() override {}
    long numRefs() const override { return 1; }
};

/// Makes a counted object. Its constructor must not make a smart pointer to it: counting starts afterwards.
template <class T, class... Args> OdSmartPtr<T> odCreate(Args&&... args) {
    return {new OdRxObjectImpl<T>(std::forward<Args>(args)...), kOdRxObjAttach};
}
