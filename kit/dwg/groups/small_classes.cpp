// Variables, fields, associations, the data of annotation scales, lights, sections and view styles.

#include "kit/dwg/groups/descriptions_p.h"
#include "kit/dwg/objects/group_bytes.h"

namespace dwg {
namespace {

void imageReactor(GroupIo& g) {
    g.subclass("AcDbRasterImageDefReactor");
    g.bl(90, 2);
    g.group(330, g.record().owner);
}

void rasterVariables(GroupIo& g) {
    g.subclass("AcDbRasterVariables");
    g.bl(90);
    for (int code : {70, 71, 72})
        g.bs(code);
}

void wipeoutVariables(GroupIo& g) {
    g.subclass("AcDbWipeoutVariables");
    g.bs(70);
}

void idBuffer(GroupIo& g) {
    g.subclass("AcDbIdBuffer");
    g.rc(0);
    g.ids(SoftPointer, 330, g.bl(0, g.groupsWith(330)));
}

void fieldList(GroupIo& g) {
    g.subclass("AcDbIdSet");
    const int count = g.bl(90);
    g.b(0);
    g.ids(SoftPointer, 330, count);
    g.subclass("AcDbFieldList");
}

void field(GroupIo& g) {
    g.subclass("AcDbField");
    g.text(1);
    g.text(2);
    g.ids(HardOwner, 360, g.bl(90));
    g.ids(SoftPointer, 331, g.bl(97));
    g.onlyIf(!g.since(vR2007), [&] { g.text(4); });
    for (int code : {91, 92, 94, 95, 96})
        g.bl(code);
    g.text(300);
    const auto namedValues = g.asideUntil(7);
    g.mark(7, "ACFD_FIELD_VALUE");
    variantValue(g);
    g.text(301);
    g.bl(98);
    g.from(namedValues, [&] {
        g.repeat(g.bl(93), [&] {
            g.text(6);
            variantValue(g);
        });
    });
}

/// `other` is 1 for the second object of an intersection.
void snappedObject(GroupIo& g, int other) {
    const auto objects = g.aside({331 + other});
    int count = 0;
    g.from(objects, [&] { g.ids(SoftPointer, 331 + other, count = g.bl(0, g.groupsWith(331 + other))); });
    g.onlyIf(count != 0, [&] {
        g.bl(73 + other);
        g.bl(91 + other);
        g.from(g.aside({301 + other}),
               [&] { g.repeat(g.bl(0, g.groupsWith(301 + other)), [&] { g.text(301 + other); }); });
    });
}

void dimensionAssociation(GroupIo& g) {
    constexpr int intersection = 6, apparentIntersection = 11;
    g.subclass("AcDbDimAssoc");
    g.id(SoftPointer, 330);
    const int points = g.bl(90);
    g.b(70);
    g.rc(71);
    for (int bit : {1, 2, 4, 8}) {
        for (bool more = points & bit; more; more = g.b(75)) {
            g.repeat(1, [&] { g.text(1); }); // ends the loop when the data does
            const int snap = g.rc(72);
            snappedObject(g, 0);
            g.bd(40);
            g.point(10);
            if (snap == intersection || snap == apparentIntersection)
                snappedObject(g, 1);
        }
    }
}

void scaleContext(GroupIo& g) {
    g.subclass("AcDbObjectContextData");
    g.bs(70, 4);
    g.b(290);
    g.subclass("AcDbAnnotScaleObjectContextData");
    g.id(HardPointer, 340);
}

void textContext(GroupIo& g) {
    scaleContext(g);
    g.bs(70);
    g.bd(50);
    g.plainPoint(10);
    g.plainPoint(11);
}

void attributeContext(GroupIo& g) {
    textContext(g);
    g.b(290);
}

void multilineTextContext(GroupIo& g) {
    constexpr int dynamicColumns = 2;
    scaleContext(g);
    g.bl(70);
    g.point(10);
    g.point(11);
    for (int code : {40, 41, 42, 43})
        g.bd(code);
    const int type = g.bl(71);
    if (type == 0)
        return;
    const int count = g.bl(72);
    g.bd(44);
    g.bd(45);
    const bool autoHeight = g.b(73);
    g.b(74);
    g.repeat(type == dynamicColumns && !autoHeight ? count : 0, [&] { g.bd(46); });
}

void leaderContext(GroupIo& g) {
    scaleContext(g);
    g.repeat(g.bl(70), [&] { g.point(10); });
    g.point(11);
    g.b(290);
    g.point(12);
    g.point(13);
}

void blockContext(GroupIo& g) {
    scaleContext(g);
    g.bd(50);
    g.point(10);
    g.point(11);
}

void alignedDimensionContext(GroupIo& g) {
    scaleContext(g);
    g.plainPoint(10);
    g.b(294);
    g.bd(140);
    g.id(HardPointer, 340);
    for (int code : {293, 298, 291, 70, 292, 71})
        g.b(code);
    g.rc(280);
    for (int code : {295, 296, 297})
        g.b(code);
    g.point(11);
}

void sun(GroupIo& g) {
    g.subclass("AcDbSun");
    g.bl(90, 1);
    g.b(290);
    g.color(63);
    g.bd(40);
    g.b(291);
    g.bl(91);
    g.bl(92);
    g.b(292);
    g.bl(70);
    g.bs(71);
    g.rc(280);
}

void light(GroupIo& g) {
    g.subclass("AcDbLight");
    g.bl(90, 1);
    g.text(1);
    g.bl(70);
    g.b(290);
    g.color(63);
    g.b(291);
    g.bd(40);
    g.point(10);
    g.point(11);
    g.bl(72);
    g.b(292);
    for (int code : {41, 42, 50, 51})
        g.bd(code);
    g.b(293);
    g.bl(73);
    g.bs(91);
    g.rc(280);
}

void sectionObject(GroupIo& g) {
    g.subclass("AcDbSection");
    g.bl(90);
    g.bl(91);
    g.text(1);
    g.point(10);
    g.bd(40);
    g.bd(41);
    g.bs(70);
    g.color(62);
    g.repeat(g.bl(92), [&] { g.point(11); });
    g.repeat(g.bl(93), [&] { g.point(12); });
    g.id(HardOwner, 360);
}

void sectionManager(GroupIo& g) {
    g.subclass("AcDbSectionManager");
    g.b(70);
    g.ids(SoftPointer, 330, g.bs(90));
}

void geographicData(GroupIo& g) {
    g.subclass("AcDbGeoData");
    if (g.bl(90) < 2)
        throw Damage("geographic data in its first form");
    g.id(SoftPointer, 330);
    g.bs(70);
    g.point(10);
    g.point(11);
    for (int axis : {0, 1}) {
        g.bd(40 + axis);
        g.bl(91 + axis);
    }
    g.point(210);
    g.plainPoint(12);
    g.bl(95);
    g.bd(141);
    g.b(294);
    g.bd(142);
    g.bd(143);
    for (int code : {301, 302, 305, 306, 307})
        g.text(code);
    g.repeat(g.bl(93), [&] {
        g.plainPoint(13);
        g.plainPoint(14);
    });
    g.repeat(g.bl(96), [&] {
        for (int code : {97, 98, 99})
            g.bl(code);
    });
}

/// The groups of a view style come in numbered sections.
void section(GroupIo& g, int number) {
    g.group(71, int64_t(number));
}

void viewStyle(GroupIo& g, const char* subclass) {
    g.subclass("AcDbModelDocViewStyle");
    g.bs(70);
    const OdString name = g.text(3);
    g.b(290);
    g.onlyIf(g.since(vR2018), [&] {
        g.text(300, name);
        g.bl(90);
    });
    g.subclass(subclass);
    g.bs(70);
    section(g, 0);
    g.bl(90);
    section(g, 1);
}

/// A text style or an arrow, with colour and size.
void marking(GroupIo& g) {
    g.id(HardPointer, 340);
    g.color(62);
    g.bd(40);
}

void pen(GroupIo& g) {
    g.id(HardPointer, 340);
    g.bl(90);
    g.color(62);
}

void viewLabel(GroupIo& g) {
    section(g, 3);
    marking(g);
    g.bl(90);
    g.bd(40);
    g.bl(90);
    g.text(300);
    section(g, 4);
}

void detailViewStyle(GroupIo& g) {
    viewStyle(g, "AcDbDetailViewStyle");
    marking(g);
    const auto arrow = g.aside({340, 62, 40}, 3);
    g.text(300);
    g.bd(40);
    g.rc(280);
    g.from(arrow, [&] { marking(g); });
    section(g, 2);
    pen(g);
    viewLabel(g);
    pen(g);
    pen(g);
    g.rc(280);
}

void sectionViewStyle(GroupIo& g) {
    viewStyle(g, "AcDbSectionViewStyle");
    marking(g);
    g.id(HardPointer, 340);
    marking(g);
    g.text(300);
    g.bd(40);
    const auto positions = g.aside({90, 40});
    section(g, 2);
    pen(g);
    pen(g);
    g.bd(40);
    const auto overshoot = g.aside({40}, 1);
    g.bd(40);
    viewLabel(g);
    g.color(62);
    g.color(62);
    g.text(300);
    g.bd(40);
    g.bl(90);
    g.b(290);
    g.b(290);
    g.from(positions, [&] {
        g.bl(90);
        g.bd(40);
        g.bl(90);
    });
    g.from(overshoot, [&] { g.bd(40); });
    g.repeat(g.bl(90), [&] { g.bd(40); });
}

constexpr Description kClasses[] = {
    {"IMAGEDEF_REACTOR", imageReactor},
    {"RASTERVARIABLES", rasterVariables},
    {"WIPEOUTVARIABLES", wipeoutVariables},
    {"IDBUFFER", idBuffer},
    {"FIELDLIST", fieldList},
    {"FIELD", field},
    {"DIMASSOC", dimensionAssociation},
    {"ACDB_TEXTOBJECTCONTEXTDATA_CLASS", textContext},
    {"ACDB_MTEXTOBJECTCONTEXTDATA_CLASS", multilineTextContext},
    {"ACDB_LEADEROBJECTCONTEXTDATA_CLASS", leaderContext},
    {"ACDB_MTEXTATTRIBUTEOBJECTCONTEXTDATA_CLASS", attributeContext, Description::Values},
    {"ACDB_BLKREFOBJECTCONTEXTDATA_CLASS", blockContext, Description::Values},
    {"ACDB_ALDIMOBJECTCONTEXTDATA_CLASS", alignedDimensionContext, Description::Values},
    {"SUN", sun},
    {"LIGHT", light},
    {"SECTIONOBJECT", sectionObject},
    {"SECTION_MANAGER", sectionManager},
    {"GEODATA", geographicData},
    {"ACDBDETAILVIEWSTYLE", detailViewStyle},
    {"ACDBSECTIONVIEWSTYLE", sectionViewStyle},
};

/// Data whose bits are bytes behind their count, while its group is of another kind.
template <class Encode, class Decode>
OdResBuf::Value packedData(GroupIo& g, int code, OdResBuf data, Encode encode, Decode decode) {
    if (!g.towardsGroups())
        data = g.group(code, data.value());
    data.value() = decode(g.bytes(0, encode(data)));
    if (g.towardsGroups())
        g.group(code, data.value());
    return data.value();
}

OdResBuf::Value valueText(GroupIo& g, const OdResBuf& data) {
    if (!g.since(vR2007))
        return g.text(1, data.getString());
    return packedData(
        g, 1, data, [](const OdResBuf& text) { return toByteArray(wideBytesOf(text.getString())) + QByteArray(2, 0); },
        [](const QByteArray& bytes) { return decodeWide(bytesOf(bytes)); });
}

OdResBuf::Value valuePoint(GroupIo& g, const OdResBuf& data, int size) {
    const auto encode = [size](const OdResBuf& group) {
        const OdGePoint3d point = group.getPoint3d();
        return QByteArray(reinterpret_cast<const char*>(&point), size);
    };
    return packedData(g, 11, data, encode, [](const QByteArray& bytes) {
        return load<OdGePoint3d>(bytes.leftJustified(sizeof(OdGePoint3d), 0).constData());
    });
}

OdResBuf::Value valueData(GroupIo& g, int type, const OdResBuf& data) {
    switch (type) {
    case Value::Unknown:
    case Value::Long: return int64_t(g.bl(91, data.getInt32()));
    case Value::Real: return g.bd(140, data.getDouble());
    case Value::Text:
    case Value::General: return valueText(g, data);
    case Value::Point: return valuePoint(g, data, sizeof(OdGePoint2d));
    case Value::Point3d: return valuePoint(g, data, sizeof(OdGePoint3d));
    case Value::Object: return g.id(SoftPointer, 330, data.getObjectId());
    case Value::Date: {
        const auto size = g.aside({92});
        const QByteArray bytes = g.bytes(310, data.getBinaryChunk());
        g.from(size, [&] { g.group(92, int64_t(bytes.size())); });
        return bytes;
    }
    default: throw Damage("a value has an unknown type");
    }
}

} // namespace

void variantValue(GroupIo& g, Value& d) {
    g.onlyIf(g.since(vR2007), [&] { d.flags = g.bl(93, d.flags); });
    d.type = g.bl(90, d.type);
    g.onlyIf(!(d.flags & d.kEmpty) || !g.since(vR2007), [&] { d.data.value() = valueData(g, d.type, d.data); });
    g.onlyIf(g.since(vR2007), [&] {
        d.unit = g.bl(94, d.unit);
        d.format = g.text(300, d.format);
        d.shown = g.text(302, d.shown);
        g.mark(304, "ACVALUE_END");
    });
}

OdSpan<const Description> smallClasses() {
    return kClasses;
}

} // namespace dwg
