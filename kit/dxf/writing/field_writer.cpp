/*
 * Turns values into DXF groups on the emitter, while the write plan decides the version, the text
 * coding, which references are kept and what names they go by. Points spread over several groups,
 * and long texts and body lines are cut into chunks. Resource buffers and proxies have no field
 * description, so their groups are replayed by the type of their codes. Groups go out in the order
 * of the calls, which the callers must get right.
 */
#include "kit/dxf/writing/field_writer.h"

#include "kit/db/geometry/body_reader.h"
#include "kit/dxf/fields/proxies.h"

namespace dxf {
namespace {

constexpr int kTextChunkSize = 250, kBodyLineSize = 255;

} // namespace

void FieldWriter::field(int code, const OdGePoint2d& point) {
    out.real(code, point.x);
    out.real(code + 10, point.y);
}

// The coordinates lie 10 codes apart, so a point with code 11 fills the groups 11, 21 and 31.
void FieldWriter::field(int code, const OdGePoint3d& point) {
    out.real(code, point.x);
    out.real(code + 10, point.y);
    out.real(code + 20, point.z);
}

double FieldWriter::degrees(double radians) {
    // Ten decimals turn 45.00000000000001 into 45. The result is converted back and compared
    // exactly, so a rounding that changes even the last bit of the radians is given up.
    const double exact = odToDegrees(radians), round = std::round(exact * 1e10) / 1e10;
    return odToRadians(round) == radians ? round : exact;
}

// Whole characters only, so that no escape is cut either.
void FieldWriter::longText(const OdString& text) {
    QByteArray chunk = m_plan.coding.encode(text);
    // The limit counts encoded bytes, not characters. With one byte each, 600 characters become
    // two groups 3 of 250 bytes and a group 1 with the last 100.
    if (chunk.size() > kTextChunkSize) {
        chunk.clear();
        for (int i = 0, size; i < text.size(); i += size) {
            size = text.at(i).isHighSurrogate() ? 2 : 1;
            const QByteArray character = m_plan.coding.encode(text.mid(i, size));
            if (chunk.size() + character.size() > kTextChunkSize)
                encoded(3, std::exchange(chunk, {}));
            chunk += character;
        }
    }
    // This runs for an empty text as well, so a group 1 is written in any case.
    encoded(1, chunk);
}

void FieldWriter::bytes(int code, const QByteArray& value) {
    if (!value.isEmpty())
        out.chunks(code, value);
}

void FieldWriter::bodyText(const QByteArray& text) {
    // split returns at least one element, so last() is valid here. A closing line break leaves an
    // empty element that is no line of its own, and an empty body writes nothing.
    QList<QByteArray> lines = odMirrorBodyText(text).replace('\r', "").split('\n');
    if (lines.last().isEmpty())
        lines.removeLast();
    // The test for start == 0 gives an empty line its one group. A line of 600 bytes becomes a
    // group 1 with 255 bytes and groups 3 with 255 and 90, counted before withCarets is applied.
    for (const QByteArray& line : lines)
        for (int start = 0; start == 0 || start < line.size(); start += kBodyLineSize)
            encoded(start == 0 ? 1 : 3, withCarets(QString::fromLatin1(line.mid(start, kBodyLineSize))).toLatin1());
}

// The plan's names are already encoded, while the fallback goes out as it stands and should be
// ASCII.
void FieldWriter::name(int code, Table, OdDbObjectId id, std::string_view fallback) {
    if (const QByteArray* name = m_plan.nameOf(id.data()))
        encoded(code, *name);
    else
        out.text(code, fallback);
}

void FieldWriter::arrowName(int code, OdDbObjectId id) {
    const QByteArray* name = m_plan.nameOf(id.data());
    const auto* block = id.data<BlockRecordData>();
    // The arrows that every program has go without their underscore, unless that is another block's name.
    const bool isShortened =
        block && block->name.startsWith('_') && m_plan.database.findSymbol(Table::Block, block->name.mid(1)).isNull();
    // isShortened counts as 0 or 1 here, so "_Dot" loses its first byte unless the drawing also
    // has a block "Dot". Without a name in the plan, the group is written empty.
    encoded(code, name ? name->mid(isShortened) : QByteArray());
}

void FieldWriter::ownName(int code, const SymbolData& symbol) {
    const QByteArray* name = m_plan.nameOf(&symbol);
    encoded(code, name ? *name : QByteArray());
}

OdString FieldWriter::mlineStyleName(OdDbObjectId style) {
    const auto* record = style.data<MlineStyleData>();
    return record ? record->name : "Standard";
}

OdDbObjectIdArray FieldWriter::living(const OdDbObjectIdArray& ids) const {
    OdDbObjectIdArray result;
    std::copy_if(ids.begin(), ids.end(), std::back_inserter(result), [this](OdDbObjectId id) { return isLiving(id); });
    return result;
}

const BlockRecordData& FieldWriter::blockOf(const BlockBeginData& begin) const {
    if (begin.owner.data<BlockRecordData>())
        return m_plan.blockOf(begin.owner);
    throw OdError(eDamagedFile, "The beginning of a block belongs to no block.");
}

void FieldWriter::buffer(const OdResBuf& group) {
    const int code = group.restype();
    // A code outside the range counts as unknown, without a call to type().
    const OdDxfCode::Type type = code > 0 && code < kCodeCount ? OdDxfCode::type(code) : OdDxfCode::Unknown;
    // Code 999 marks a comment in DXF, so it can't carry a value.
    if (type == OdDxfCode::Unknown || code == 999)
        note(OdDbNotices::Lost, "value with a code that DXF doesn't have");
    else if (code == 1003 && !group.holds<OdString>())
        name(code, Table::Layer, group.getObjectId(), "0");
    else if (OdDxfCode::isText(type))
        field(code, group.getString());
    else if (OdDxfCode::isInteger(type))
        field(code, group.getInt64());
    else if (OdDxfCode::isReal(type))
        group.holds<OdGePoint3d>() && OdDxfCode::isReal(OdDxfCode::type(code + 20)) ? field(code, group.getPoint3d())
                                                                                    : field(code, group.getDouble());
    else if (type == OdDxfCode::BinaryChunk)
        out.chunks(code, group.getBinaryChunk());
    else if (group.holds<OdDbObjectId>())
        field(code, group.getObjectId());
    else
        handle(code, OdDbHandle(group.getInt64()));
}

void FieldWriter::buffers(const OdResBufChain& chain) {
    for (const OdResBuf& group : chain)
        buffer(group);
}

void FieldWriter::picture(const QByteArray& graphics) {
    // The size comes first and is written even when it is 0, while bytes then adds no group.
    field(knows(vR2010) ? 160 : 92, graphics.size());
    bytes(310, graphics);
}

// In a shell the head comes first, then the picture, then the remaining groups. The class number
// stored in the head is replaced by the one that the plan gives to the original class. Contents
// that are no shell skip to the last loop and are replayed whole.
void FieldWriter::proxyContents(const ClassData& originalClass, const OdResBufChain& groups,
                                const QByteArray* graphics) {
    auto group = groups.begin();
    if (isShell(groups)) {
        for (; group != groups.end() && isShellHead(group->restype()); ++group)
            group->restype() == kClassNumberCode ? field(kClassNumberCode, m_plan.classNumber(originalClass))
                                                 : buffer(*group);
        if (graphics)
            picture(*graphics);
    }
    for (; group != groups.end(); ++group)
        buffer(*group);
}

void FieldWriter::proxy(const ProxyEntityData& entity) {
    const OdResBufChain& groups = entity.contents.groups;
    // A shell gets its picture from proxyContents, behind its head, so writing it here too would
    // double it.
    if (!entity.graphics.isEmpty() && !isShell(groups))
        picture(entity.graphics);
    // Without a marker its groups would be taken for those that all entities have.
    if (!groups.empty() && groups.front().restype() != 100)
        marker("AcDbUnknownEntity");
    proxyContents(entity.originalClass, groups, &entity.graphics);
}

} // namespace dxf
