#pragma once

#include "kit/base/code_page.h"
#include "kit/db/records/record.h"
#include "kit/dwg/container/container.h"

// What FieldReader and FieldWriter share. The two have the same methods, so that one description of an object's fields
// (kit/dwg/fields) reads and writes it.
//
// Every method takes a field and returns its value. The reader fills the field; given a temporary, it just returns what
// it read. So `io.bs(0)` is a constant that is written and skipped, and `if (io.b(z != 0))` is a flag that the writer
// works out and the reader obeys.

namespace dwg {

/// A record as `Io` sees it: the writer must not change it.
template <class Io, class Data> using Of = std::conditional_t<Io::kReading, Data, const Data>;

enum Reference : uint8_t { SoftOwner = 2, HardOwner = 3, SoftPointer = 4, HardPointer = 5 };

/// The records that entities name by two bits instead of a reference.
struct Roots {
    OdDbObjectId modelSpace, paperSpace;
    OdDbObjectId byLayer, byBlock, continuous;
};

/// The version and code page of the file.
class Dialect {
public:
    explicit Dialect(const FileStart& start)
        : m_version(start.version), m_maintenance(start.maintenance), m_codePage(odCodePageFromNumber(start.codePage)) {
    }

    DwgVersion version() const { return m_version; }
    int maintenance() const { return m_maintenance; }
    bool since(DwgVersion version) const { return m_version >= version; }
    bool until(DwgVersion version) const { return m_version <= version; }
    OdCodePageId codePage() const { return m_codePage; }

private:
    DwgVersion m_version;
    int m_maintenance;
    OdCodePageId m_codePage;
};

template <class T, class = void> constexpr int kCoordinates = 1;
template <class T> constexpr int kCoordinates<T, std::void_t<decltype(T::y)>> = sizeof(T) / sizeof(double);

/// Calls `use` for a number, or for each coordinate of a point, vector or scale.
template <class T, class Use> void forCoordinates(T& value, Use use) {
    if constexpr (kCoordinates<T> == 1) {
        use(value);
    } else {
        use(value.x);
        use(value.y);
        if constexpr (kCoordinates<T> == 3)
            use(value.z);
    }
}

} // namespace dwg
