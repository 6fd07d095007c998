/*
 * Gives the field descriptions an object to write through, with kReading telling them the
 * direction. The overloads of field choose the form of a group by the C++ type, and calls such as
 * value, constant and each end in them. Calls that have nothing to do in this direction, such as
 * set, are empty. The plan is held by reference and supplies version, coding, names and notices,
 * so it must outlive the writer.
 */
#pragma once

#include "kit/dxf/fields/field_io.h"
#include "kit/dxf/groups/emitter.h"
#include "kit/dxf/writing/write_plan.h"

namespace dxf {

/// Writes fields as groups, in the order of the calls. What they mean is told in FieldReader.
class FieldWriter {
public:
    static constexpr bool kReading = false;

    // out is declared before m_plan and so is built first; it has to take its settings from the
    // parameter.
    explicit FieldWriter(const WritePlan& plan) : out(plan.form, plan.decimals), m_plan(plan) {}

    // Public, so that callers can write text past the plan's coding, as is done for type names and
    // version tags.
    Emitter out;

    const WritePlan& plan() const { return m_plan; }
    DwgVersion version() const { return m_plan.version; }
    bool knows(DwgVersion since) const { return version() >= since; }
    void note(OdDbNotices::Type type, const char* text) { m_plan.notices.add(type, text); }

    // Values

    template <class T> std::enable_if_t<std::is_integral_v<T> || std::is_enum_v<T>> field(int code, T value) {
        out.integer(code, int64_t(value));
    }
    void field(int code, double value) { out.real(code, value); }
    // The text skips the plan's coding, so it has to be plain ASCII.
    void field(int code, const char* ascii) { out.text(code, ascii); }
    void field(int code, const OdString& text) { encoded(code, m_plan.coding.encode(text)); }
    // A reference to a record that isn't written becomes handle 0, so that it doesn't point to
    // something the file lacks.
    void field(int code, OdDbObjectId id) { out.handle(code, isLiving(id) ? id.handle() : 0); }
    void field(int code, const OdGePoint2d& point);
    void field(int code, const OdGePoint3d& point);
    void field(int code, const OdGeVector2d& v) { field(code, OdGePoint2d(v.x, v.y)); }
    void field(int code, const OdGeVector3d& v) { field(code, OdGePoint3d(v.x, v.y, v.z)); }
    void field(int code, const OdGeScale3d& s) { field(code, OdGePoint3d(s.x, s.y, s.z)); }

    // remove_const_t keeps the last parameter out of type deduction. T follows the value alone, so
    // a double can be given a plain 0 as its usual value.
    template <class T> void optional(int code, const T& value, const std::remove_const_t<T>& usual) {
        if (value != usual)
            field(code, value);
    }
    // Hands back what it wrote, so that a description can go on with the value.
    template <class T> T value(int code, T result) {
        field(code, result);
        return result;
    }
    // The record already holds its value when it is written, so there is nothing to store.
    template <class T, class Value> static void set(const T&, const Value&) {}
    template <class T> void constant(int code, const T& value) { field(code, value); }
    // The caller's condition decides, and the code is not looked at.
    static bool present(int, bool isPresent) { return isPresent; }
    template <class T> static const T& part(const Rare<T>& rare) { return *rare; }
    /// Round where that stands for the same angle.
    static double degrees(double radians);
    void handle(int code, OdDbHandle value) { out.handle(code, value); }
    void longText(const OdString& text);
    void bytes(int code, const QByteArray& value);
    void bodyText(const QByteArray& text);

    // References

    void name(int code, Table, OdDbObjectId id, std::string_view fallback);
    void layerName(OdDbObjectId id) { name(8, Table::Layer, id, "0"); }
    void linetypeName(OdDbObjectId id) { name(6, Table::Linetype, id, "BYLAYER"); }
    OdDbObjectId linetypeOf(const EntityData& entity) const { return m_plan.linetypeOf(entity); }
    void arrowName(int code, OdDbObjectId id);
    void ownName(int code, const SymbolData& symbol);
    static OdString mlineStyleName(OdDbObjectId style);
    // Living means that the plan writes the record. The methods that write handles use this to
    // drop or zero references to others.
    bool isLiving(OdDbObjectId id) const { return m_plan.isWritten(id); }
    OdDbObjectIdArray living(const OdDbObjectIdArray& ids) const;
    const BlockRecordData& blockOf(const BlockBeginData& begin) const;
    int viewportNumber(const ViewportData& viewport) const { return m_plan.viewportNumber(viewport); }

    // Lists and ranges

    template <class List> void each(int code, const List& list) {
        for (const auto& element : list)
            field(code, element);
    }
    // Neither a count nor the code is written, so describe must write whatever tells one element
    // from the next.
    template <class T, class Describe> void list(int, const std::vector<T>& list, Describe describe) {
        for (const T& element : list)
            describe(element);
    }
    // Subclass markers begin with R13. Older files get the same fields without them.
    void marker(std::string_view name) {
        if (knows(vR13))
            out.text(100, name);
    }
    template <class Describe> void subclass(const char* name, Describe describe) {
        marker(name);
        describe();
    }
    // In within and upTo the name and the code are ignored, and only the contents are written.
    template <class Describe> static void within(const char*, Describe describe) { describe(); }
    template <class Describe> static void upTo(int, Describe describe) { describe(); }
    // Unlike the two above, this writes its group, ahead of the contents.
    template <class Describe> void from(int code, const char* text, Describe describe) {
        field(code, text);
        describe();
    }

    // What has no description

    /// By the type of its code, whatever it holds. One with a code that can't stand in an object is left out.
    void buffer(const OdResBuf& group);
    void buffers(const OdResBufChain& chain);
    void carried(const char*, const OdResBufChain& groups) { buffers(groups); }
    void proxy(const ProxyEntityData& entity);
    // An object has no graphics, hence the null pointer.
    void proxy(const ProxyObjectData& object) { proxyContents(object.originalClass, object.contents.groups, nullptr); }

private:
    // The bytes must already be in the coding of the file. Their length is passed along, so a zero
    // byte doesn't end the text.
    void encoded(int code, const QByteArray& bytes) { out.text(code, {bytes.constData(), size_t(bytes.size())}); }
    void picture(const QByteArray& graphics);
    void proxyContents(const ClassData& originalClass, const OdResBufChain& groups, const QByteArray* graphics);

    const WritePlan& m_plan;
};

} // namespace dxf
