// The parameters, grips and actions of dynamic blocks. We evaluate none of them, but a block that loses them is no
// longer dynamic for the next person.

#include "kit/dwg/groups/descriptions_p.h"

namespace dwg {
namespace {

// DXF has no groups for the numbers of nodes and edges that steer the loops, so they are counted
// from codes that occur a fixed number of times. A node has one 360. An edge has two of code 91,
// so six of them stand for three edges.
void evaluationGraph(GroupIo& g) {
    constexpr int kGroupsPerEdge = 2; // of code 91; a node has one
    g.subclass("AcDbEvalGraph");
    g.bl(96);
    g.bl(97);
    g.repeat(g.bl(0, g.groupsWith(360)), [&] {
        for (int code : {91, 93, 95})
            g.bl(code);
        g.id(HardOwner, 360);
        g.repeat(4, [&] { g.bl(92); });
    });
    g.repeat(g.bl(0, g.groupsWith(91) / kGroupsPerEdge), [&] {
        for (int code : {92, 93, 94, 91, 91, 92, 92, 92, 92, 92})
            g.bl(code);
    });
}

void expression(GroupIo& g) {
    constexpr int kNoValue = -9999, kRealValue = 40, kShortValue = 70;
    g.subclass("AcDbEvalExpr");
    // Among the groups the node's number comes first, but in DWG it comes last. The groups are set
    // aside here, and the last line of the function returns to them.
    const auto node = g.aside({90}, 1);
    g.bl(0, -1);
    g.bl(98);
    g.bl(99);
    // The type has groups only where there is a value.
    const auto typeGroups = [&](int type) {
        g.mark(1, "");
        return g.group(70, int64_t(type)).getInt32();
    };
    // When the source is DXF, the next code tells whether there is a value: a 1 opens it and the
    // type follows in group 70, while anything else means -9999, no value.
    const int type = g.bs(0, g.nextCode() == 1 ? typeGroups(0) : kNoValue);
    // On the way to DXF the type comes from DWG first, and its groups are added only if there is a
    // value. Type 40 gives an empty group 1, a group 70 with 40, and then the real in 140; type
    // -9999 gives none of these.
    if (type != kNoValue && g.towardsGroups())
        typeGroups(type);
    // The type decides which field follows. With an unknown type the length of the value is
    // unknown too, and all later fields would be read from the wrong place, so the object is given
    // up.
    if (type == kRealValue)
        g.bd(140);
    else if (type == kShortValue)
        g.bs(70);
    else if (type != kNoValue)
        throw Damage("an expression has an unknown kind of value");
    g.from(node, [&] { g.bl(90); });
}

// The layers of a class are built from the inside out: each passes its base first, then its own
// fields, and ends by opening the subclass named by its caller. The caller can go on with its
// fields at once and must not open that subclass again.
void element(GroupIo& g, const char* subclass) {
    expression(g);
    g.subclass("AcDbBlockElement");
    g.text(300);
    for (int code : {98, 99, 1071})
        g.bl(code);
    g.subclass(subclass);
}

/// An output of another node.
void connection(GroupIo& g, int nodeCode = 92, int nameCode = 301) {
    g.bl(nodeCode);
    g.text(nameCode);
}

void connections(GroupIo& g, int count) {
    g.repeat(count, [&] { connection(g); });
}

/// Connections whose groups list all nodes first, and then all names.
void groupedConnections(GroupIo& g, GroupIo::Aside nodes, GroupIo::Aside names, int count, int nodeCode, int nameCode) {
    // DWG has each name right after its node. For two connections from 92 and 301 on, DWG has the
    // order 92, 301, 93, 302, and the groups have 92, 93, 301, 302.
    for (int i = 0; i < count; ++i) {
        g.from(nodes, [&] { g.bl(nodeCode + i); });
        g.from(names, [&] { g.text(nameCode + i); });
    }
}

void texts(GroupIo& g, GroupIo::Codes codes) {
    for (int code : codes)
        g.text(code);
}

void reals(GroupIo& g, GroupIo::Codes codes) {
    for (int code : codes)
        g.bd(code);
}

void parameter(GroupIo& g, const char* subclass) {
    element(g, "AcDbBlockParameter");
    g.b(280);
    g.b(281);
    g.subclass(subclass);
    g.point(1010);
}

void onePointParameter(GroupIo& g, const char* subclass) {
    parameter(g, "AcDbBlock1PtParameter");
    // The grip's number stands before the connections in the groups and after them in DWG.
    const auto grip = g.aside({93}, 1);
    // Each axis has its own codes: a count in 170 with connections in 91 and 301, then a count in
    // 171 with connections in 92 and 302.
    for (int axis : {0, 1})
        g.repeat(g.bs(170 + axis), [&] { connection(g, 91 + axis, 301 + axis); });
    g.from(grip, [&] { g.bl(93); });
    g.subclass(subclass);
}

void twoPointParameter(GroupIo& g, const char* subclass) {
    constexpr int kGripCount = 4;
    parameter(g, "AcDbBlock2PtParameter");
    g.point(1011);
    // The number of grips is fixed. The result of this call isn't used, so the loops below run
    // four times whatever a group says.
    g.group(170, int64_t(kGripCount));
    const auto grips = g.aside({91});
    // The codes go up with the grip: the first has its count in 171 and its connections in 92 and
    // 301, the fourth in 174, 95 and 304. The numbers of the grips, all of code 91, come before
    // these in the groups and after them in DWG.
    for (int i = 0; i < kGripCount; ++i)
        g.repeat(g.bs(171 + i), [&] { connection(g, 92 + i, 301 + i); });
    g.from(grips, [&] { g.repeat(kGripCount, [&] { g.bl(91); }); });
    g.bs(177);
    g.subclass(subclass);
}

// The mark separates sets in DXF, where a polar or XY parameter has two in a row with the same
// codes. The count in 175 tells how many single values of code 144 end the set.
void valueSet(GroupIo& g) {
    g.mark(307, "");
    g.bl(96);
    reals(g, {141, 142, 143});
    g.repeat(g.bs(175), [&] { g.bd(144); });
}

void visibilityParameter(GroupIo& g) {
    onePointParameter(g, "AcDbBlockVisibilityParameter");
    g.b(281);
    texts(g, {301, 302});
    g.b(91);
    // The count is evaluated as an argument, so it goes ahead of its references, as it must in
    // both forms. The two lists inside the loop below work the same way.
    g.ids(SoftPointer, 331, g.bl(93));
    g.repeat(g.bl(92), [&] {
        g.text(303);
        g.ids(SoftPointer, 332, g.bl(94));
        g.ids(SoftPointer, 333, g.bl(95));
    });
}

void pointParameter(GroupIo& g) {
    onePointParameter(g, "AcDbBlockPointParameter");
    texts(g, {303, 304});
    g.point(1011);
}

void basePointParameter(GroupIo& g) {
    onePointParameter(g, "AcDbBlockBasepointParameter");
    g.point(1011);
    g.point(1012);
}

void lookupParameter(GroupIo& g) {
    onePointParameter(g, "AcDbBlockLookUpParameter");
    g.bl(94);
    texts(g, {303, 304});
}

void linearParameter(GroupIo& g) {
    twoPointParameter(g, "AcDbBlockLinearParameter");
    texts(g, {305, 306});
    g.bd(140);
    valueSet(g);
}

void rotationParameter(GroupIo& g) {
    twoPointParameter(g, "AcDbBlockRotationParameter");
    // This is the second point with code 1011, after the one in twoPointParameter. Only the order
    // and the subclass tell them apart.
    g.point(1011);
    texts(g, {305, 306});
    g.bd(140);
    valueSet(g);
}

void polarParameter(GroupIo& g) {
    twoPointParameter(g, "AcDbBlockPolarParameter");
    texts(g, {305, 306, 307, 308});
    g.bd(140);
    valueSet(g);
    valueSet(g);
}

void xyParameter(GroupIo& g) {
    twoPointParameter(g, "AcDbBlockXYParameter");
    texts(g, {305, 306, 307, 308});
    reals(g, {140, 141});
    valueSet(g);
    valueSet(g);
}

void flipParameter(GroupIo& g) {
    twoPointParameter(g, "AcDbBlockFlipParameter");
    texts(g, {305, 306, 307, 308});
    g.point(1012);
    connection(g);
}

void alignmentParameter(GroupIo& g) {
    twoPointParameter(g, "AcDbBlockAlignmentParameter");
    g.b(280);
}

void grip(GroupIo& g, const char* subclass) {
    element(g, "AcDbBlockGrip");
    g.bl(91);
    g.bl(92);
    g.point(1010);
    g.b(280);
    g.bl(93);
    g.subclass(subclass);
}

void directedGrip(GroupIo& g, const char* subclass) {
    grip(g, subclass);
    reals(g, {140, 141, 142});
}

void flipGrip(GroupIo& g) {
    grip(g, "AcDbBlockFlipGrip");
    // Code 93 also ends the base grip. This one belongs to the subclass opened just before, so it
    // must stay after that call.
    g.bl(93);
    reals(g, {140, 141, 142});
}

void gripLocation(GroupIo& g) {
    expression(g);
    g.subclass("AcDbBlockGripExpr");
    connection(g, 91, 300);
}

void action(GroupIo& g, const char* subclass) {
    element(g, "AcDbBlockAction");
    // The groups list nodes, then entities, then the point, while DWG has the point, the entities
    // and the nodes. Both runs of groups are set aside in the order of DXF, and the calls below
    // then follow the order of DWG.
    const auto nodes = g.aside({70, 91});
    const auto entities = g.aside({71, 330});
    g.point(1010);
    g.from(entities, [&] { g.ids(SoftPointer, 330, g.bl(71)); });
    g.from(nodes, [&] { g.repeat(g.bl(70), [&] { g.bl(91); }); });
    g.subclass(subclass);
}

void actionWithBase(GroupIo& g, const char* subclass) {
    action(g, "AcDbBlockActionWithBasePt");
    // In the groups both runs stand before the base point. In DWG the point comes first, and each
    // node is followed by its name.
    const auto nodes = g.aside({92, 93});
    const auto names = g.aside({301, 302});
    g.point(1011);
    groupedConnections(g, nodes, names, 2, 92, 301);
    g.b(280);
    g.point(1012);
    g.subclass(subclass);
}

void rotateAction(GroupIo& g) {
    actionWithBase(g, "AcDbBlockRotationAction");
    connection(g, 94, 303);
}

void scaleAction(GroupIo& g) {
    actionWithBase(g, "AcDbBlockScaleAction");
    // The nodes are set aside in a statement of their own, because C++ doesn't fix the order in
    // which the arguments of a call are evaluated, and the nodes come before the names.
    const auto nodes = g.aside({94, 95, 96});
    groupedConnections(g, nodes, g.aside({303, 304, 305}), 3, 94, 303);
    // The group is left out unless the action scales along one axis only.
    if (const int type = g.rc(g.towardsGroups() ? 0 : 280); type && g.towardsGroups())
        g.group(280, int64_t(type));
}

void arrayAction(GroupIo& g) {
    action(g, "AcDbBlockArrayAction");
    connections(g, 4);
    reals(g, {140, 141});
}

void flipAction(GroupIo& g) {
    action(g, "AcDbBlockFlipAction");
    connections(g, 4);
}

void moveAction(GroupIo& g) {
    action(g, "AcDbBlockMoveAction");
    connections(g, 2);
    reals(g, {140, 141});
    g.rc(280);
}

void stretchFrame(GroupIo& g) {
    g.repeat(g.bl(72), [&] { g.plainPoint(1011); });
}

// Two counted lists, the first led by references and the second by numbers in 95. Each item
// carries its own counted list of code 94, so that code belongs to whichever item came last.
void stretchTargets(GroupIo& g) {
    g.repeat(g.bl(73), [&] {
        g.id(SoftPointer, 331);
        g.repeat(g.bl(74), [&] { g.bl(94); });
    });
    g.repeat(g.bl(75), [&] {
        g.bl(95);
        g.repeat(g.bl(76), [&] { g.bl(94); });
    });
    reals(g, {140, 141});
}

void stretchAction(GroupIo& g) {
    action(g, "AcDbBlockStretchAction");
    connections(g, 2);
    stretchFrame(g);
    stretchTargets(g);
    g.rc(280);
}

void polarStretchAction(GroupIo& g) {
    action(g, "AcDbBlockPolarStretchAction");
    connections(g, 6);
    stretchFrame(g);
    // The polar form has this extra list between frame and targets, and another of code 98 at the
    // end, where the plain stretch action has its 280.
    g.ids(SoftPointer, 332, g.bl(77));
    stretchTargets(g);
    g.repeat(g.bl(78), [&] { g.bl(98); });
}

void lookupAction(GroupIo& g) {
    action(g, "AcDbBlockLookupAction");
    const int64_t rows = g.bl(92);
    const int columns = g.bl(93);
    // All cells come in one run before the descriptions of the columns: three rows and two columns
    // give six texts, then two descriptions. The 64-bit row count keeps the product of two 32-bit
    // counts from overflowing.
    g.repeat(rows * columns, [&] { g.text(302); });
    g.repeat(columns, [&] {
        for (int code : {94, 95, 96})
            g.bl(code);
        g.b(282);
        g.text(305);
        g.b(281);
        g.text(303);
    });
    g.b(280);
}

void representation(GroupIo& g) {
    g.subclass("AcDbBlockRepresentationData");
    g.bs(70);
    g.id(HardPointer, 340);
}

void purgePreventer(GroupIo& g) {
    g.subclass("AcDbDynamicBlockPurgePreventer");
    g.bs(70);
    // Code 0 stands for a value without a group. Coming from DXF, the reference is therefore
    // worked out from the owner's owner; towards DXF a null id is enough, as no group takes it.
    g.id(HardPointer, 0,
         g.towardsGroups() ? OdDbObjectId()
                           : g.record().owner.ownerId()); // the block, whose extension dictionary holds it
}

constexpr auto kValues = Description::Values;
// An entry without kValues also serves for DXF; the others carry values between versions of DWG
// only. The lambdas capture nothing, so they convert to the plain function pointers that the table
// needs.
constexpr Description kClasses[] = {
    {"ACAD_EVALUATION_GRAPH", evaluationGraph},
    {"ACDB_BLOCKREPRESENTATION_DATA", representation},
    {"ACDB_DYNAMICBLOCKPURGEPREVENTER_VERSION", purgePreventer},
    {"BLOCKGRIPLOCATIONCOMPONENT", gripLocation},
    {"BLOCKVISIBILITYPARAMETER", visibilityParameter},
    {"BLOCKLINEARPARAMETER", linearParameter},
    {"BLOCKPOINTPARAMETER", pointParameter, kValues},
    {"BLOCKBASEPOINTPARAMETER", basePointParameter, kValues},
    {"BLOCKLOOKUPPARAMETER", lookupParameter, kValues},
    {"BLOCKROTATIONPARAMETER", rotationParameter, kValues},
    {"BLOCKPOLARPARAMETER", polarParameter, kValues},
    {"BLOCKXYPARAMETER", xyParameter, kValues},
    {"BLOCKFLIPPARAMETER", flipParameter, kValues},
    {"BLOCKALIGNMENTPARAMETER", alignmentParameter, kValues},
    {"BLOCKVISIBILITYGRIP", [](GroupIo& g) { grip(g, "AcDbBlockVisibilityGrip"); }},
    {"BLOCKXYGRIP", [](GroupIo& g) { grip(g, "AcDbBlockXYGrip"); }, kValues},
    {"BLOCKROTATIONGRIP", [](GroupIo& g) { grip(g, "AcDbBlockRotationGrip"); }, kValues},
    {"BLOCKLOOKUPGRIP", [](GroupIo& g) { grip(g, "AcDbBlockLookUpGrip"); }, kValues},
    {"BLOCKPOLARGRIP", [](GroupIo& g) { grip(g, "AcDbBlockPolarGrip"); }, kValues},
    {"BLOCKLINEARGRIP", [](GroupIo& g) { directedGrip(g, "AcDbBlockLinearGrip"); }},
    {"BLOCKALIGNMENTGRIP", [](GroupIo& g) { directedGrip(g, "AcDbBlockAlignmentGrip"); }, kValues},
    {"BLOCKFLIPGRIP", flipGrip, kValues},
    {"BLOCKSCALEACTION", scaleAction},
    {"BLOCKROTATEACTION", rotateAction, kValues},
    {"BLOCKARRAYACTION", arrayAction, kValues},
    {"BLOCKFLIPACTION", flipAction, kValues},
    {"BLOCKMOVEACTION", moveAction, kValues},
    {"BLOCKSTRETCHACTION", stretchAction, kValues},
    {"BLOCKPOLARSTRETCHACTION", polarStretchAction, kValues},
    {"BLOCKLOOKUPACTION", lookupAction, kValues},
};

} // namespace

// The span refers to the constant table, which lasts as long as the program, so callers can keep
// it.
OdSpan<const Description> dynamicBlockClasses() {
    return kClasses;
}

} // namespace dwg
