#include "kit/db/accessors/text_entities.h"

#include "kit/db/geometry/geometry.h"

OdString OdDbText::textString() const {
    const auto* tagged = data().as<TaggedTextData>();
    return tagged && tagged->multiline ? tagged->multiline->text : data().text;
}

void OdDbText::setTextString(const OdString& value) {
    const auto text = edit();
    auto* tagged = text->as<TaggedTextData>();
    (tagged && tagged->multiline ? tagged->multiline.ensure().text : text->text) = value;
}

OdGePoint3d OdDbText::position() const {
    return planePointToWorld(OdGePoint3d(data().position, data().elevation), normal());
}

void OdDbText::setPosition(const OdGePoint3d& position) {
    const OdGePoint3d inPlane = OdGeMatrix3d::worldToPlane(normal()) * position;
    const auto text = edit();
    if (text->horizontalMode != TextData::Left || text->verticalMode != TextData::Baseline)
        text->alignment += inPlane.convert2d() - text->position;
    text->position = inPlane.convert2d();
    text->elevation = inPlane.z;
}

OdGePoint3d OdDbText::alignmentPoint() const {
    return planePointToWorld(OdGePoint3d(data().alignment, data().elevation), normal());
}

double OdDbMText::rotation() const {
    return (OdGeMatrix3d::worldToPlane(normal()) * direction()).convert2d().angle();
}

double OdDbMText::width() const {
    const MTextData::Columns& columns = *data().columns;
    return columns.type == 0 || columns.count < 1
               ? data().width
               : columns.count * columns.width + (columns.count - 1) * columns.gutter;
}

double OdDbMText::getColumnHeight(size_t column) const {
    return elementAt(data().columns->heights, column);
}

OdString OdDbArcAlignedText::textString() const {
    const OdResBuf* text = findGroup(data().contents.groups, 1);
    return text ? text->getString() : OdString();
}
