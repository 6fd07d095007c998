// Variables, fields, associations, geographic data and view styles.

#include "kit/dwg/groups/descriptions_p.h"
#include "kit/dwg/io/group_bytes.h"

namespace dwg {
namespace {

// Describes a mixed set of small records: image and wipeout variables, id lists, fields, dimension
// associations, geographic data and view styles. The functions call GroupIo in the order of the
// fields, and where the groups are ordered differently, they set some aside and come back to them
// later. Fields and their named values share variantValue, which picks the storage of a value by
// its type. Long texts go through longText, which cuts them into pieces or joins them, depending
// on the direction. The table near the end lists the classes.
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
    // The groups carry no count of their own, so it is taken from the number of groups 330.
    g.ids(SoftPointer, 330, g.bl(0, g.groupsWith(330)));
}

void layerFilter(GroupIo& g) {
    g.repeat(g.bl(90), [&] { g.text(8); });
}

void fieldList(GroupIo& g) {
    g.subclass("AcDbIdSet");
    // Kept in a variable because a flag stands between the count and the ids.
    const int count = g.bl(90);
    g.b(0);
    g.ids(SoftPointer, 330, count);
    g.subclass("AcDbFieldList");
}

/// A text whose groups are pieces, all but the last under `pieceCode`. `bits` exchanges it as a whole.
template <class Bits> OdString longText(GroupIo& g, int code, int pieceCode, OdString text, Bits bits) {
    constexpr int kPieceSize = 250;
    // Towards the bits, the pieces are joined until another code follows, and the group under
    // `code` closes the text. In the other direction `bits` supplies the text first, and then it
    // is cut.
    if (!g.towardsGroups()) {
        QString start;
        while (g.nextCode() == pieceCode)
            start += g.group(pieceCode, {}).getString();
        return bits(start + g.group(code, text).getString());
    }
    text = bits(text);
    int done = 0;
    // The last piece is left to the call below the loop, so 600 characters give pieces of 250 and
    // 250 and a last one of 100. Exactly 250 characters, or an empty text, give just the last
    // group.
    for (int size; text.size() - done > kPieceSize; done += size) {
        // If the cut would fall between the halves of a surrogate pair, the piece is one unit
        // shorter, 249, and the pair moves whole into the next one.
        size = kPieceSize - text.at(done + kPieceSize).isLowSurrogate();
        g.group(pieceCode, OdString(text.mid(done, size)));
    }
    g.group(code, OdString(text.mid(done)));
    return text;
}

void field(GroupIo& g) {
    g.subclass("AcDbField");
    g.text(1);
    longText(g, 2, 3, {}, [&](const OdString& text) { return g.text(0, text); });
    g.ids(HardOwner, 360, g.bl(90));
    g.ids(SoftPointer, 331, g.bl(97));
    g.onlyIf(!g.since(vR2007), [&] { g.text(4); });
    for (int code : {91, 92, 94, 95, 96})
        g.bl(code);
    g.text(300);
    // The named values stand before the field's own value in the groups but are exchanged after
    // it, so they wait here until group 7.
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
    // The codes shift by `other`: 331, 73, 91 and 301 for the first object, 332, 74, 92 and 302
    // for the second.
    const auto objects = g.aside({331 + other});
    int count = 0;
    g.from(objects, [&] { g.ids(SoftPointer, 331 + other, count = g.bl(0, g.groupsWith(331 + other))); });
    // Without any object, the numbers and texts that belong to it are left out as well.
    g.onlyIf(count != 0, [&] {
        g.bl(73 + other);
        g.bl(91 + other);
        g.from(g.aside({301 + other}),
               [&] { g.repeat(g.bl(0, g.groupsWith(301 + other)), [&] { g.text(301 + other); }); });
    });
}

void dimensionAssociation(GroupIo& g) {
    constexpr int kIntersection = 6, kApparentIntersection = 11;
    g.subclass("AcDbDimAssoc");
    g.id(SoftPointer, 330);
    const int points = g.bl(90);
    g.b(70);
    g.rc(71);
    // Each set bit stands for one point with a chain of references, in which flag 75 tells whether
    // another follows. A value of 5 gives two chains, for bits 1 and 4.
    for (int bit : {1, 2, 4, 8}) {
        for (bool more = points & bit; more; more = g.b(75)) {
            g.repeat(1, [&] { g.text(1); }); // ends the loop when the data does
            const int snap = g.rc(72);
            snappedObject(g, 0);
            g.bd(40);
            g.point(10);
            // Only the two kinds of intersection refer to a second object.
            if (snap == kIntersection || snap == kApparentIntersection)
                snappedObject(g, 1);
        }
    }
}

void geographicData(GroupIo& g) {
    g.subclass("AcDbGeoData");
    // Stops before anything else is exchanged, since the fields below follow the layout of version
    // 2 and later.
    if (g.bl(90) < 2)
        throw Damage("geographic data in its first form");
    g.id(SoftPointer, 330);
    g.bs(70);
    g.point(10);
    g.point(11);
    // Number and unit alternate: 40, 91, then 41, 92. Two separate loops would break this order.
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
        // The name goes out a second time, under 300.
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
    // The arrow's three groups stand before the text 300, while its fields are exchanged after the
    // 280.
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
    // These groups come before section 2, but their three fields are exchanged near the end of the
    // record, followed by the 40 set aside below.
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
    {"LAYER_FILTER", layerFilter, Description::Values},
    {"FIELDLIST", fieldList},
    {"FIELD", field},
    {"DIMASSOC", dimensionAssociation},
    {"GEODATA", geographicData},
    {"ACDBDETAILVIEWSTYLE", detailViewStyle},
    {"ACDBSECTIONVIEWSTYLE", sectionViewStyle},
};

OdResBuf::Value valueText(GroupIo& g, const OdResBuf& data) {
    // The codes differ from those in field: pieces are under 2 and the end is under 1.
    return longText(g, 1, 2, data.getString(), [&](const OdString& text) -> OdString {
        if (!g.since(vR2007))
            return g.text(0, text);
        // From vR2007 on the text is stored as wide bytes closed by two zero bytes, before that as
        // an ordinary text.
        return decodeWide(bytesOf(g.bytes(0, toByteArray(wideBytesOf(text)) + QByteArray(2, 0))));
    });
}

/// Its bits are the bytes of its coordinates behind their count.
OdGePoint3d valuePoint(GroupIo& g, OdGePoint3d point, int size) {
    if (!g.towardsGroups())
        point = g.group(11, point).getPoint3d();
    // Takes just the first `size` bytes of the point, so a flat point gives x and y, 16 bytes, and
    // a spatial one 24.
    const QByteArray bytes = g.bytes(0, QByteArray(reinterpret_cast<const char*>(&point), size));
    // Padding with zeros fills up a flat point, so z becomes 0 and load does not read past the
    // end.
    point = load<OdGePoint3d>(bytes.leftJustified(sizeof point, 0).constData());
    if (g.towardsGroups())
        g.group(11, point);
    return point;
}

OdResBuf::Value valueData(GroupIo& g, int type, const OdResBuf& data) {
    switch (type) {
    // Shares the storage of Long, a number under 91.
    case Value::Unknown:
    case Value::Long: return int64_t(g.bl(91, data.getInt32()));
    case Value::Real: return g.bd(140, data.getDouble());
    case Value::Text:
    case Value::General: return valueText(g, data);
    case Value::Point: return valuePoint(g, data.getPoint3d(), sizeof(OdGePoint2d));
    case Value::Point3d: return valuePoint(g, data.getPoint3d(), sizeof(OdGePoint3d));
    case Value::Object: return g.id(SoftPointer, 330, data.getObjectId());
    case Value::Date: {
        // The size stands before the bytes in the groups, but it is known only once they have been
        // exchanged.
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
    // Before vR2007 the flags are not stored, so a value is present whatever d.flags says. The
    // type must be exchanged first, because valueData chooses by it and throws if it is unknown.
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
