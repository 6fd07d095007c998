#pragma once

#include "kit/dwg/codec/streams.h"
#include "kit/dwg/io/field_io.h"
#include "kit/dwg/io/planned_file.h"

namespace dwg {

/// Puts fields into the streams of one object after the other; see field_io.h. One for each thread.
class FieldWriter : public Dialect {
public:
    static constexpr bool kReading = false;

    explicit FieldWriter(const PlannedFile& plan) : Dialect(plan.start()), plan(plan), roots(plan.roots()) {}

    OutStreams out;
    OdDbHandle own = 0;
    uint16_t typeCode = 0;         ///< of the object at hand: a fixed code, or the number of its class
    bool referencesInData = false; ///< as in the header variables before 2007
    const PlannedFile& plan;
    const Roots& roots;

    template <class T> T b(const T& field) { return out.data.b(bool(field)), field; }
    template <class T> T bb(const T& field) { return out.data.bb(uint8_t(field)), field; }
    template <class T> T rc(const T& field) { return out.data.rc(uint8_t(field)), field; }
    template <class T> T bs(const T& field) { return out.data.bs(uint16_t(field)), field; }
    template <class T> T bl(const T& field) { return out.data.bl(uint32_t(field)), field; }
    template <class T> T bll(const T& field) { return out.data.bll(uint64_t(field)), field; }

    template <class T> T bd(const T& field) {
        forCoordinates(field, [this](double value) { out.data.bd(value); });
        return field;
    }
    template <class T> T rd(const T& field) {
        forCoordinates(field, [this](double value) { out.data.rd(value); });
        return field;
    }
    void dd(double field, double near) { out.data.dd(field, near); }

    OdString text(const OdString& field);
    void color(const OdCmColor& field);
    void trueColor(const OdCmColor& field);
    void bytes(const QByteArray& field, size_t size);

    /// A reference to something that is not in the file becomes null.
    OdDbObjectId id(Reference code, OdDbObjectId field) {
        handle(code, plan.isWritten(field) ? field.handle() : 0);
        return field;
    }
    OdDbHandle handle(Reference code, OdDbHandle value) {
        (referencesInData ? out.data : out.handles).h(code, value);
        return value;
    }
    void plainHandle(OdDbHandle field) { out.data.h(0, field); }

    /// Exactly `count` elements, so that the file is sound even where two lists of a record disagree.
    template <class T, class Each> void list(const std::vector<T>& field, size_t count, Each each) {
        static const T missing{};
        for (size_t i = 0; i < count; ++i)
            each(i < field.size() ? field[i] : missing);
    }

    template <class T, class Value> static void set(const T&, Value&&) {}
    template <class T> static const T& part(const Rare<T>& field) { return *field; }
    OdDbObjectIdArray written(const OdDbObjectIdArray& field) const { return plan.written(field); }

    void rest(const DwgStreamsData& field);

    /// Counts something that the version can't hold. `text` is a literal; the counts go out with flushNotices().
    void note(OdDbNotices::Type type, const char* text) { ++m_notes[{type, text}]; }
    void flushNotices(OdDbNotices& notices);

private:
    std::map<std::pair<OdDbNotices::Type, const char*>, size_t> m_notes;
};

} // namespace dwg
