/*
 * Turns the attributes of an XML element into the content of a property and answers questions
 * about it. read() puts the attributes it knows into fields and the others into `extraAttributes`,
 * where number() looks them up. pictureOf() picks one picture out of a list by the property's
 * value.
 */
#include "core/properties/property_item.h"

#include "core/services/text_helpers.h"

#include <QCoreApplication>

namespace {

// By the rules of QVariant an empty text, "0" and "false" are false, and everything else is true,
// even "no".
bool isTrue(const QString& text) {
    return QVariant(text).toBool();
}

} // namespace

PropertyContent PropertyContent::read(const QDomElement& element) {
    PropertyContent content;
    const QDomNamedNodeMap attributes = element.attributes();
    QString name, visibleName;
    // One walk over what is there is several times faster than asking for each attribute.
    for (int i = 0; i < attributes.length(); ++i) {
        const QDomNode attribute = attributes.item(i);
        // Names match in any case. The extra ones are stored in lower case, so number() has to be
        // asked for them that way.
        const QString key = attribute.nodeName().toLower();
        const QString text = attribute.nodeValue();
        // These don't even become extra attributes, so contents that differ only in them compare
        // equal.
        if (key == QLatin1String("path") || key == QLatin1String("various"))
            continue;
        if (key == QLatin1String("name"))
            name = text;
        else if (key == QLatin1String("visiblename"))
            visibleName = text;
        else if (key == QLatin1String("type"))
            content.type = typeCodeOfTypeName(text);
        else if (key == QLatin1String("value"))
            content.value = text;
        else if (key == QLatin1String("comment"))
            content.comment = text;
        else if (key == QLatin1String("image"))
            content.image = text;
        else if (key == QLatin1String("enabled"))
            content.isEnabled = isTrue(text);
        else if (key == QLatin1String("readonly"))
            content.isReadOnly = isTrue(text);
        else if (key == QLatin1String("iscurrent"))
            content.isCurrent = isTrue(text);
        else if (key == QLatin1String("inlinewithparent"))
            content.isInlineWithParent = isTrue(text);
        else if (!text.isEmpty())
            content.extraAttributes.insert(key, text);
    }
    // This waits for the end of the walk because either attribute may come first.
    content.name = translatePropertyCaption(visibleName.isNull() ? name : visibleName);
    return content;
}

bool PropertyContent::operator==(const PropertyContent& other) const {
    // The tuples hold references, so nothing is copied. A new field must be added here, or a
    // change in it goes unnoticed.
    const auto all = [](const PropertyContent& c) {
        return std::tie(c.type, c.name, c.value, c.comment, c.image, c.isEnabled, c.isReadOnly, c.isCurrent,
                        c.isInlineWithParent, c.extraAttributes);
    };
    return all(*this) == all(other);
}

bool WfPropertyItem::isMixed() const {
    return !content.value.isEmpty() && content.value == mixedPropertyText();
}

// The item itself counts, then each parent up to the root.
bool WfPropertyItem::isWithin(int type) const {
    return content.type == type || (parent && parent->isWithin(type));
}

QString WfPropertyItem::picture() const {
    return pictureOf(content.image, content.value);
}

WfPropertyItem* WfPropertyItem::shownPicture() const {
    // Only the last child is looked at, so the picture has to stay at the end.
    return !children.empty() && children.back()->path == picturePath() ? children.back().get() : nullptr;
}

double WfPropertyItem::number(const char* attribute, double defaultValue) const {
    bool isNumber = false;
    // A missing attribute gives an empty text, which is no number either, so both cases end in the
    // default.
    const double number = content.extraAttributes.value(attribute).toDouble(&isNumber);
    return isNumber ? number : defaultValue;
}

QString mixedPropertyText() {
    return QCoreApplication::translate("WfPropertyTr", "*多种*");
}

QString pictureOf(const QString& image, const QString& value) {
    // A colon in first place alone doesn't make a list: ":/a.png" is returned whole.
    if (image.indexOf(u':', 1) < 0)
        return image;
    const QString entry = u':' + value + u'=';
    const int start = image.indexOf(entry);
    if (start < 0)
        return {};
    // Pictures may begin with a colon themselves.
    const int first = start + entry.size();
    // For ":1=:/a.png:2=:/b.png" and the value "1", `first` is 3, the colon of the path. The
    // search from 4 finds the next entry at 10, which leaves ":/a.png". The last entry has no end
    // and takes the rest.
    const int end = image.indexOf(u':', first + 1);
    return image.mid(first, end < 0 ? -1 : end - first);
}
