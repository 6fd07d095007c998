/*
 * Turns an XML description into a flat list of properties and answers questions about single tree
 * nodes. The reader walks the children of the root element once, and each one yields a path and a
 * content; the nesting of the tree is carried by the paths alone, not by the XML. The node methods
 * work on the content stored that way, on the parent link and on the children, and change nothing.
 */
#include "core/properties/dialogs/property_item.h"

#include "core/services/iq_app_props.h"
#include "core/services/text_helpers.h"

#include <QCoreApplication>
#include <QHash>
#include <QXmlStreamReader>

namespace {

// QVariant takes an empty text, "0" and "false" in any case as false and all other texts as true,
// so "no" counts as true.
bool isTrue(const QString& text) {
    return QVariant(text).toBool();
}

/// Reads elements one after another. A document in memory would need many times the room and the time, which counts
/// when a drawing has thousands of layers.
class PropertyReader {
public:
    // The option is read once for each reader, so one description is filtered by the same setting
    // from start to end.
    PropertyReader() {
        const IqAppProps* options = getIqAppProps();
        m_showsHidden = options && options->getBool("Vars/showhiddenprops");
    }

    /// Nothing for a hidden element.
    std::optional<DescribedProperty> read(const QXmlStreamAttributes& attributes) {
        DescribedProperty property;
        PropertyContent& content = property.content;
        QString name, visibleName;
        // Attributes may come in any order, so name and path are only joined after the loop. A
        // true Skip ends the reading at once. One that is false but not empty falls through to the
        // extra attributes, as does Hidden whenever it does not hide the element.
        for (const QXmlStreamAttribute& attribute : attributes) {
            const QStringRef key = attribute.name();
            const auto is = [key](const char* other) {
                return key.compare(QLatin1String(other), Qt::CaseInsensitive) == 0;
            };
            const QString text = attribute.value().toString();
            if (is("Path"))
                property.path = text;
            else if (is("Name"))
                name = text;
            else if (is("Type"))
                content.type = typeCodeOfTypeName(text);
            else if (is("Value"))
                content.value = text;
            else if (is("VisibleName"))
                visibleName = text;
            else if (is("Image"))
                content.image = text;
            else if (is("Comment"))
                content.comment = text;
            else if (is("Enabled"))
                content.isEnabled = isTrue(text);
            else if (is("ReadOnly"))
                content.isReadOnly = isTrue(text);
            else if (is("IsCurrent"))
                content.isCurrent = isTrue(text);
            else if (is("InlineWithParent"))
                content.isInlineWithParent = isTrue(text);
            else if (isTrue(text) && (is("Skip") || (is("Hidden") && !m_showsHidden)))
                return {};
            else if (!text.isEmpty() && !is("Various"))
                content.extraAttributes.insert(key.toString().toLower(), text);
        }
        content.name = caption(visibleName.isNull() ? name : visibleName);
        // Path names the parent: Path "A/B" with Name "C" gives "A/B/C", and without a Path the
        // name alone is the path. The untranslated name is used, so paths do not depend on the
        // language.
        property.path += property.path.isEmpty() ? name : '/' + name;
        return property;
    }

private:
    // Each name is translated once per reader, since the same few names recur for object after
    // object.
    QString caption(const QString& name) {
        const auto known = m_captions.constFind(name);
        return known != m_captions.constEnd() ? *known : *m_captions.insert(name, translatePropertyCaption(name));
    }

    bool m_showsHidden;
    QHash<QString, QString> m_captions;
};

} // namespace

QString readProperties(const QString& xml, const QString& rootPath, const QString& rootTag,
                       std::vector<DescribedProperty>& properties) {
    QXmlStreamReader stream(xml);
    PropertyReader reader;
    // A root element with another name gives an empty list and no error, which a caller can't tell
    // from a description without properties.
    if (stream.readNextStartElement() && stream.name() == rootTag) {
        while (stream.readNextStartElement()) {
            std::optional<DescribedProperty> property;
            if (stream.name() == QLatin1String("Property"))
                property = reader.read(stream.attributes());
            // Attributes belong to the current element, so they are read before this. Skipping
            // moves to the end of the element, with anything nested in it, so that the next round
            // starts at its sibling.
            stream.skipCurrentElement();
            // The slash keeps "A/BC" out when the root path is "A/B". An empty path is dropped
            // because it stands for the root of the model.
            if (property && !property->path.isEmpty() &&
                (rootPath.isEmpty() || property->path == rootPath || property->path.startsWith(rootPath + '/')))
                properties.push_back(std::move(*property));
        }
    }
    if (!stream.hasError())
        return {};
    return QObject::tr("%1 - 行%2 列%3")
        .arg(stream.errorString(), QString::number(stream.lineNumber()), QString::number(stream.columnNumber()));
}

// A refresh skips items whose content compares equal, so a new field has to be listed here or its
// changes will not reach the views.
bool PropertyContent::operator==(const PropertyContent& other) const {
    const auto all = [](const PropertyContent& c) {
        return std::tie(c.type, c.name, c.value, c.comment, c.image, c.isEnabled, c.isReadOnly, c.isCurrent,
                        c.isInlineWithParent, c.extraAttributes);
    };
    return all(*this) == all(other);
}

bool WfPropertyItem::isMixed() const {
    return !content.value.isEmpty() && content.value == mixedPropertyText();
}

bool WfPropertyItem::isWithin(int type) const {
    return content.type == type || (parent && parent->isWithin(type));
}

QString WfPropertyItem::picture() const {
    return pictureOf(content.image, content.value);
}

// The picture is recognised only in the last row, so other children have to be inserted before it.
WfPropertyItem* WfPropertyItem::shownPicture() const {
    return !children.empty() && children.back()->path == picturePath() ? children.back().get() : nullptr;
}

// Pass the attribute in lower case, as the keys are stored. A missing or unreadable number gives
// the default.
double WfPropertyItem::number(const char* attribute, double defaultValue) const {
    bool isNumber = false;
    const double number = content.extraAttributes.value(attribute).toDouble(&isNumber);
    return isNumber ? number : defaultValue;
}

// The context has to stay that of WfPropertyTr, whose varies() must give the same text.
QString mixedPropertyText() {
    return QCoreApplication::translate("WfPropertyTr", "*多种*");
}

// With ":0=:/a.png:1=:/b.png" the value "0" finds its entry at 0, its picture at 3 and the next
// entry at 11, which gives ":/a.png". A text with no colon after its first character, such as
// ":/a.png", is a single picture. A value that is not in the list gives an empty text.
QString pictureOf(const QString& image, const QString& value) {
    if (image.indexOf(u':', 1) < 0)
        return image;
    const QString entry = u':' + value + u'=';
    const int start = image.indexOf(entry);
    if (start < 0)
        return {};
    // Pictures may begin with a colon themselves.
    const int first = start + entry.size();
    const int end = image.indexOf(u':', first + 1);
    return image.mid(first, end < 0 ? -1 : end - first);
}
