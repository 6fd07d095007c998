#pragma once

#include "core/host/xml_utils.h"

#include <QMap>

#include <memory>
#include <vector>

/// What the element of a property says. Names are translated, values never.
struct PropertyContent {
    int type = PropertyType::none;
    QString name, value, comment;
    QString image; ///< A picture, or a list of them for the possible values; see pictureOf().
    bool isEnabled = true, isReadOnly = false, isCurrent = false, isInlineWithParent = false;
    QMap<QString, QString> extraAttributes; ///< All others; the keys are in lower case.

    bool operator==(const PropertyContent& other) const;
};

/// One element of a description.
struct DescribedProperty {
    QString path;
    PropertyContent content;
};

/// Reads the elements at and below `rootPath` in their order, without those that are hidden or skipped. Answers an
/// error text, or nothing on success.
QString readProperties(const QString& xml, const QString& rootPath, const QString& rootTag,
                       std::vector<DescribedProperty>& properties);

/// A node of WfPropertyModel, which owns the root.
struct WfPropertyItem {
    quintptr id = 0; ///< Never used twice in one model.
    QString path;
    WfPropertyItem* parent = nullptr;
    int row = 0;
    std::vector<std::unique_ptr<WfPropertyItem>> children;
    PropertyContent content;
    /// A category of a palette can show its picture as its last child; it waits here while it is hidden.
    std::unique_ptr<WfPropertyItem> hiddenPicture;

    bool isLeaf() const { return children.empty(); }
    /// Whether its value is the text that stands for several different ones.
    bool isMixed() const;
    bool isLocked() const { return content.isReadOnly || !content.isEnabled; }
    /// Whether the item or one around it has that type.
    bool isWithin(int type) const;
    /// The picture for the present value; empty when there is none.
    QString picture() const;
    QString picturePath() const { return path + "_image"; }
    WfPropertyItem* shownPicture() const;
    double number(const char* attribute, double defaultValue) const;
};

/// What stands in place of a value that differs between the objects shown.
QString mixedPropertyText();
/// In a list of ":value=picture" the picture of `value`; any other text as it is.
QString pictureOf(const QString& image, const QString& value);
