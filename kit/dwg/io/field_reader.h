#pragma once

#include "kit/db/exchange/loader.h"
#include "kit/dwg/codec/streams.h"
#include "kit/dwg/io/field_io.h"

namespace dwg {

/// Fills fields from the streams of one object after the other; see field_io.h. One for each thread.
class FieldReader : public Dialect {
public:
    static constexpr bool kReading = true;

    FieldReader(const FileStart& start, OdDbLoader::Worker& worker, const Roots& roots)
        : Dialect(start), roots(roots), m_worker(worker) {}

    InStreams in;
    OdDbHandle own = 0;
    OdDbHandle nextEntity = 0;     ///< up to 2000: the entity that follows the one just read
    bool referencesInData = false; ///< as in the header variables before 2007
    const Roots& roots;
    /// Work that needs other objects, and is done by one thread when all are there. What it adds in turn waits until
    /// all have their names.
    std::vector<std::function<void(const OdDbDatabase&)>> later;

    template <class T> auto b(T&& field) { return set(field, in.data.b()); }
    template <class T> auto bb(T&& field) { return set(field, in.data.bb()); }
    template <class T> auto rc(T&& field) { return set(field, in.data.rc()); }
    template <class T> auto bs(T&& field) { return set(field, in.data.bs()); }
    template <class T> auto bl(T&& field) { return set(field, in.data.bl()); }
    template <class T> auto bll(T&& field) { return set(field, in.data.bll()); }

    template <class T> auto bd(T&& field) {
        forCoordinates(field, [this](double& value) { value = in.data.bd(); });
        return field;
    }
    template <class T> auto rd(T&& field) {
        forCoordinates(field, [this](double& value) { value = in.data.rd(); });
        return field;
    }
    void dd(double& field, double near) { field = in.data.dd(near); }

    template <class T> OdString text(T&& field) { return field = readText(); }
    /// An index before 2004; trueColor() has the later form in all versions.
    void color(OdCmColor& field);
    void trueColor(OdCmColor& field);
    void bytes(QByteArray& field, size_t size);

    template <class T> OdDbObjectId id(Reference, T&& field) { return field = idOf(handle()); }
    /// A reference that needs no id.
    OdDbHandle handle(Reference = SoftPointer, OdDbHandle = 0) { return references().h().absolute(own); }
    /// A handle among the numbers.
    void plainHandle(OdDbHandle& field) { field = in.data.h().value; }

    /// The list grows as it is read, so that a wrong count can't ask for much memory.
    template <class T, class Each> void list(std::vector<T>& field, size_t count, Each each) {
        checkCount(count);
        field.reserve(field.size() + std::min<size_t>(count, 4096));
        for (; count > 0 && !in.overrun(); --count)
            each(field.emplace_back());
    }

    /// For a field that is not stored as it is; the writer does nothing.
    template <class T, class Value> static T set(T& field, Value&& value) {
        return field = T(std::forward<Value>(value));
    }
    template <class T> static T& part(Rare<T>& field) { return field.ensure(); }
    /// The writer leaves out what is not in the file.
    static OdDbObjectIdArray& written(OdDbObjectIdArray& field) { return field; }

    /// Keeps all that was not read yet.
    void rest(DwgStreamsData& field);

    OdDbObjectId idOf(OdDbHandle handle) { return handle ? m_worker.idOf(handle) : OdDbObjectId(); }
    void checkCount(size_t count) const;

private:
    BitReader& references() { return referencesInData ? in.data : in.handles; }
    OdString readText();

    OdDbLoader::Worker& m_worker;
};

} // namespace dwg
