#pragma once

// What all records share. A record is the plain data of one object: readers fill it, and drawing, comparing and
// writing read it. Values are free of any file format: angles in radians, texts decoded, references as ids. Points are
// in world coordinates unless a comment says "in the plane", which is the one that planeToWorld(normal) gives.

#include "kit/base/color.h"
#include "kit/db/records/kind.h"
#include "kit/db/res_buf.h"
#include "kit/db/version.h"

#include <array>
#include <memory>

/// Lists the members of a struct, so that dumping, comparing, undoing and mapping ids are written once for all records.
/// tools/check_fields.py keeps the lists complete; with --fix it writes them.
#define OD_FIELDS(...) \
    static constexpr const char* kFieldNames = #__VA_ARGS__; \
    template <class Use> void fields(Use&& use) { \
        use(__VA_ARGS__); \
    } \
    template <class Use> void fields(Use&& use) const { \
        use(__VA_ARGS__); \
    }

/// A value that most objects lack: one pointer wide, copied deeply, and the default `T` while it is absent.
template <class T> class Rare {
public:
    Rare() = default;
    Rare(const Rare& other) : m_value(other.m_value ? std::make_unique<T>(*other.m_value) : nullptr) {}
    Rare(Rare&&) noexcept = default;
    Rare& operator=(Rare other) noexcept {
        m_value.swap(other.m_value);
        return *this;
    }

    explicit operator bool() const { return bool(m_value); }
    const T& operator*() const {
        static const T absent;
        return m_value ? *m_value : absent;
    }
    const T* operator->() const { return &**this; }
    /// Makes the value if it is absent.
    T& ensure() {
        if (!m_value)
            m_value = std::make_unique<T>();
        return *m_value;
    }
    void reset() { m_value.reset(); }

private:
    std::unique_ptr<T> m_value;
};

/// The extended data of one application.
struct XData {
    OdDbObjectId application;
    OdResBufChain items;
    OD_FIELDS(application, items)
};

/// The entry of a class in a file's list of classes.
struct ClassData {
    OdString dxfName, className, application;
    int32_t proxyFlags = 0;
    bool wasProxy = false;
    bool isEntity = false;
    OD_FIELDS(dxfName, className, application, proxyFlags, wasProxy, isEntity)
};

/// What few objects have.
struct ExtraData {
    OdDbObjectId extensionDictionary;
    OdDbObjectIdArray reactors;
    std::vector<XData> xdata;        ///< In file order.
    OdResBufChain applicationGroups; ///< DXF groups between 102 "{NAME" and 102 "}" of other programs, with these.
    QByteArray storedData;           ///< The object's entry in the data store: the preview picture of a layout or view.

    // Of entities only.
    OdString colorName; ///< "BOOK$COLOUR"
    OdDbObjectId colorObject;
    OdDbObjectId material;     ///< Null is by layer.
    uint8_t plotStyleType = 0; ///< 0 by layer, 1 by block, 2 the dictionary's default, 3 plotStyle.
    OdDbObjectId plotStyle;
    uint8_t shadowFlags = 0;
    OdDbObjectId visualStyle, faceVisualStyle, edgeVisualStyle;
    OdDbObjectId onlyInViewport; ///< Of a reference that shows in no other view of model space.
    ClassData ownClass;          ///< Of an entity that is stored like one of ours, but goes by another class.
    OD_FIELDS(extensionDictionary, reactors, xdata, applicationGroups, storedData, colorName, colorObject, material,
              plotStyleType, plotStyle, shadowFlags, visualStyle, faceVisualStyle, edgeVisualStyle, onlyInViewport,
              ownClass)
};

struct ObjectData {
    static constexpr OdDbKind kFirstKind = OdDbKind::Line, kLastKind = OdDbKind::Header;

    OdDbObjectId owner;
    Rare<ExtraData> extra;
    OdDbKind kind = OdDbKind::Placeholder;
    bool erased = false;

    template <class Data> bool is() const { return kind >= Data::kFirstKind && kind <= Data::kLastKind; }
    /// Null for another kind.
    template <class Data> const Data* as() const { return is<Data>() ? static_cast<const Data*>(this) : nullptr; }
    template <class Data> Data* as() { return is<Data>() ? static_cast<Data*>(this) : nullptr; }
    OD_FIELDS(owner, extra, kind, erased)
};

/// Derives a record from `Base`. It is of kind `First`, and the kinds up to `Last` derive from it.
template <class Base, OdDbKind First, OdDbKind Last = First> struct RecordOf : Base {
    using Parent = Base;
    static constexpr OdDbKind kFirstKind = First, kLastKind = Last;
    RecordOf() { this->kind = First; }
    OD_FIELDS()
};

struct EntityData : RecordOf<ObjectData, OdDbKind::Line, OdDbKind::ProxyEntity> {
    OdLineWeight lineWeight = kLnWtByLayer;
    OdCmEntityColor color;
    OdDbObjectId layer;
    OdDbObjectId linetype; ///< Null is ByLayer: readers store it in place of that record's id.
    double linetypeScale = 1;
    OdCmTransparency transparency;
    bool invisible = false;
    OD_FIELDS(lineWeight, color, layer, linetype, linetypeScale, transparency, invisible)
};

/// An object's own fields as they stood in a DWG file.
struct DwgStreamsData {
    struct Reference {
        uint8_t code = 0; ///< 2 soft owner, 3 hard owner, 4 soft pointer, 5 hard pointer.
        OdDbObjectId id;
        OD_FIELDS(code, id)
    };
    OdDb::DwgVersion version = OdDb::vUnknown;
    int32_t maintenance = 0;
    int32_t fixedType = 0;    ///< For kinds that go by a type code, not by a class.
    uint32_t proxyFormat = 0; ///< In a proxy's shell: the version of the contents, its maintenance in the upper half.
    bool proxyFromDxf = false;
    QByteArray bits, textBits;
    uint64_t bitCount = 0, textBitCount = 0;
    std::vector<Reference> references;
    OdResBufChain values; ///< The same, free of the version, where the DWG codec knows the fields but not their groups.
    OD_FIELDS(version, maintenance, fixedType, proxyFormat, proxyFromDxf, bits, textBits, bitCount, textBitCount,
              references, values)
};

/// Contents that the kit carries from file to file without looking at them.
///
/// DXF groups are the form that is free of format and version: the DWG codec turns the classes that it has a
/// description of into groups and back, and keeps the bits of all others. A point without z is two numbers here.
struct CarriedData {
    OdResBufChain groups; ///< From the first subclass marker that the record doesn't cover, without extended data.
    Rare<DwgStreamsData> streams;
    OD_FIELDS(groups, streams)
};

inline bool OdDbObjectId::isValid() const {
    return m_stub && m_stub->data && !m_stub->data->erased;
}

inline bool OdDbObjectId::isErased() const {
    return m_stub && m_stub->data && m_stub->data->erased;
}

inline OdDbObjectId OdDbObjectId::ownerId() const {
    return m_stub && m_stub->data ? m_stub->data->owner : OdDbObjectId();
}

template <class Data> const Data* OdDbObjectId::data() const {
    return isValid() ? m_stub->data->as<Data>() : nullptr;
}
