/*
 * Reads the dynamic properties of a block reference by joining two sources: the parameter objects
 * listed under the dynamic block's ACAD_ENHANCEDBLOCK, and the records that the reference's
 * extension dictionary keeps by node number. dynamicPropertiesOf() gets the block through
 * dynamicBlockOf(), then makes a short-lived Parameter for each listed object that has groups.
 * Parameter prefers the reference's record to the block's own groups and picks what to read by DXF
 * name. The parameters are proxy objects, so their contents are found by group code alone.
 */
#include "kit/db/dynamic_properties.h"

#include "kit/db/records/all.h"
#include "kit/db/xdata.h"

#include <algorithm>

namespace {

using Property = OdDbDynBlockReferenceProperty;
using Properties = std::vector<Property>;

// Null if there are no groups, no such group, or if the id leads to something other than a block.
OdDbObjectId blockIn(const OdResBufChain* groups, int code) {
    const OdResBuf* group = groups ? findGroup(*groups, code) : nullptr;
    return group && group->getObjectId().data<BlockRecordData>() ? group->getObjectId() : OdDbObjectId();
}

// Returns a reference to the object's own chain, or to a shared empty one if the id isn't that of
// a proxy object. The values from the streams serve only where there are no groups.
const OdResBufChain& groupsOf(OdDbObjectId id) {
    static const OdResBufChain none;
    const auto* object = id.data<ProxyObjectData>();
    return !object                           ? none
           : object->contents.groups.empty() ? object->contents.streams->values
                                             : object->contents.groups;
}

/// A parameter of the block, with the values that a reference keeps for it once it was changed.
class Parameter {
public:
    Parameter(const OdResBufChain& groups, OdDbObjectId states) : m_groups(groups) {
        // Group 90 is the key to the reference's record: a node with 90 = 12 looks for the entry
        // "12" in `states`.
        const OdResBuf* node = findGroup(groups, 90);
        const auto* state =
            node ? findInDictionary(states, {QString::number(node->getInt32())}).data<XrecordData>() : nullptr;
        constexpr size_t kHeadSize = 4;
        // The first four items are skipped. A record with no more than these counts as none, and
        // the block's own groups are used.
        if (state && state->items.size() > kHeadSize)
            m_state.assign(state->items.begin() + kHeadSize, state->items.end());
        for (const OdResBuf& group : m_state.empty() ? groups : m_state)
            if (group.holds<OdGePoint3d>())
                m_points.push_back(group.getPoint2d());
        // properties() reads the first two points and the last without checking, so there must be
        // enough of them.
        m_points.resize(std::max<size_t>(m_points.size(), 3));
    }

    // With the points (0,0) and (3,4), a linear parameter gives 5, a polar one 5 and about 0.927
    // radians, and an XY one 3 and 4. DXF names not listed here give no properties, which doesn't
    // count as incomplete.
    Properties properties(const OdString& dxfName) const {
        const OdGeVector2d span = m_points[1] - m_points[0];
        // An unchanged reference has no record, so the state comes from the block's own group 303.
        if (dxfName == "BLOCKVISIBILITYPARAMETER")
            return {{text(301), text(302), m_state.empty() ? OdResBuf(1, text(303)) : stored(1)}};
        if (dxfName == "BLOCKLOOKUPPARAMETER")
            return {{text(303), text(304), stored(1)}};
        if (dxfName == "BLOCKFLIPPARAMETER")
            return {{text(305), text(306), {70, stored(70).getInt64()}, Property::kNoUnits, Property::kFlipConnection}};
        if (dxfName == "BLOCKLINEARPARAMETER")
            return {distance(text(305), 306, span.length())};
        // With the second point at 90 degrees and the last at 30, both seen from the first, the
        // angle is 60 degrees.
        if (dxfName == "BLOCKROTATIONPARAMETER") // the last point shows where the angle starts
            return {angle(305, span.angle() - (m_points.back() - m_points[0]).angle())};
        if (dxfName == "BLOCKPOLARPARAMETER")
            return {distance(text(305), 306, span.length()), angle(307, span.angle())};
        if (dxfName == "BLOCKXYPARAMETER")
            return {distance(text(306), 308, std::abs(span.x)), distance(text(305), 307, std::abs(span.y))};
        if (dxfName == "BLOCKPOINTPARAMETER")
            return {distance(text(303) + " X", 304, m_points[0].x), distance(text(303) + " Y", 304, m_points[0].y)};
        return {};
    }

private:
    /// From the parameter's own class, which is the last: those before it use the same codes.
    OdString text(int code) const {
        const auto has = [](int wanted) {
            return [wanted](const OdResBuf& group) { return group.restype() == wanted; };
        };
        // base() of the reverse iterator is the element after the last 100, where the search for
        // the code starts. Without any 100 it is the beginning, and the whole chain is searched.
        const auto own = std::find_if(m_groups.rbegin(), m_groups.rend(), has(100)).base();
        const auto found = std::find_if(own, m_groups.end(), has(code));
        return found == m_groups.end() ? OdString() : found->getString();
    }

    // Looks only in the reference's record, never in the block's groups; without a match the value
    // stays empty.
    OdResBuf stored(int code) const {
        const OdResBuf* group = findGroup(m_state, code);
        return group ? *group : OdResBuf();
    }

    Property distance(const OdString& name, int descriptionCode, double value) const {
        return {name, text(descriptionCode), {40, value}, Property::kDistance};
    }

    Property angle(int nameCode, double radians) const {
        return {text(nameCode), text(nameCode + 1), {40, odNormalizeAngle(radians)}, Property::kAngular};
    }

    // Only a reference, so the chain must outlive the Parameter.
    const OdResBufChain& m_groups;
    OdResBufChain m_state;
    std::vector<OdGePoint2d> m_points;
};

} // namespace

OdDbObjectId dynamicBlockOf(const BlockReferenceData& reference) {
    const auto* shown = reference.block.data<BlockRecordData>();
    if (!shown)
        return {};
    // The cases go from the direct to the indirect: the block is dynamic itself, or its xdata
    // names the dynamic one in group 1005, or the reference's own representation data does in
    // group 340.
    if (OdDbDynBlockTableRecord(reference.block).isDynamicBlock())
        return reference.block;
    if (const OdDbObjectId tagged = blockIn(findXData(*shown, "AcDbBlockRepBTag"), 1005); !tagged.isNull())
        return tagged;
    const auto* representation =
        findExtension(reference, {"AcDbBlockRepresentation", "AcDbRepData"}).data<ProxyObjectData>();
    return blockIn(representation ? &representation->contents.groups : nullptr, 340);
}

OdDbObjectId OdDbDynBlockReference::dynamicBlockTableRecord() const {
    const auto* reference = m_reference.data<BlockReferenceData>();
    return reference ? dynamicBlockOf(*reference) : OdDbObjectId();
}

bool OdDbDynBlockTableRecord::isDynamicBlock() const {
    const auto* block = m_block.data<BlockRecordData>();
    return block && !findExtension(*block, {"ACAD_ENHANCEDBLOCK"}).isNull();
}

Properties dynamicPropertiesOf(OdDbObjectId reference, bool* isComplete) {
    if (isComplete)
        *isComplete = true;
    const auto* block = OdDbDynBlockReference(reference).dynamicBlockTableRecord().data<BlockRecordData>();
    if (!block)
        return {};
    // The reference can be dereferenced here, since a block was found through it.
    const OdDbObjectId states =
        findExtension(*reference.data(), {"AcDbBlockRepresentation", "AppDataCache", "ACAD_ENHANCEDBLOCKDATA"});
    Properties all;
    for (const OdResBuf& group : groupsOf(findExtension(*block, {"ACAD_ENHANCEDBLOCK"}))) {
        const auto* node = group.getObjectId().data<ProxyObjectData>();
        const OdResBufChain& groups = groupsOf(group.getObjectId());
        // A proxy without groups or values is a parameter that can't be read; ids of other objects
        // are passed over without a word.
        if (node && groups.empty() && isComplete)
            *isComplete = false;
        // Groups that aren't empty can only come from a proxy object, so `node` isn't null here.
        if (!groups.empty())
            for (Property& property : Parameter(groups, states).properties(node->originalClass.dxfName))
                all.push_back(std::move(property));
    }
    return all;
}
