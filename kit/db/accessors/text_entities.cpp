#include "kit/db/accessors/text_entities.h"

OdString OdDbText::textString() const {
    const auto* tagged = data().as<TaggedTextData>();
    return tagged && tagged->multiline ? tagged->multiline->text : data().text;
}

OdString OdDbArcAlignedText::textString() const {
    const OdResBuf* text = findGroup(data().contents.groups, 1);
    return text ? text->getString() : OdString();
}
