#pragma once

#include <QDomDocument>
#include <QHash>
#include <QStringList>
#include <QVariant>

#include <optional>

/// The type codes of properties. Where the kit has a result-buffer code for a type, it is the same number.
namespace PropertyType {
enum : int {
    angle = 50,
    boolean = 290,
    distance = 1041,
    grid = 1200,
    tree = 1201,
    palette = 1202,
    fileDialog = 1203,
    image = 1204,
    category = 1205,
    ref = 1206,
    boolPictured = 1290,
    button = 1291,
    radio = 1292,
    none = 5000,
    real = 5001,
    string = 5005,
    integer = 5010,
    entityColor = 5011,
    combo = 6005,
    folder = 6006,
    colorRef = 6011,
    linetype = 6012,
    lineweight = 6013,
    transparency = 6014,
};
} // namespace PropertyType

/// A property description: a flat list of <Property Path Name Type Value .../> elements whose paths form a tree. A
/// property of type "ref" stands for the one that its value names. GUI thread only.
class OdqXmlUtils {
public:
    /// Loads a file or a resource (":/" or "qrc:/"); answers an error text, or nothing on success. With
    /// `preferUserCopy`, a user copy made from this very file is taken instead. An empty path without that flag
    /// deletes the user copy and loads the current file again.
    QString load(const QString& path, bool preferUserCopy);
    /// For modules that make their properties themselves. Only `rootPath` and what lies below it is indexed. An empty
    /// `rootTag` keeps the present one.
    QString loadFromString(const QString& xml, const QString& rootPath = {}, const QString& rootTag = {});

    bool isLoaded() const { return !m_document.isNull(); }
    QString rootPath() const { return m_rootPath; }

    /// In document order.
    QStringList propertyPaths() const;
    /// The last element of that path; null when there is none.
    QDomElement propertyElement(const QString& path) const;
    /// Follows references.
    int propertyTypeCode(const QString& path) const;
    /// The value of the first element of that path; invalid when there is none.
    QVariant propertyDefaultValue(const QString& path) const;
    /// Writes through references. With a type name, an absent path is created as a hidden property.
    bool setPropertyValue(const QString& path, const QVariant& value, const QString& typeName = {});

private:
    struct Index {
        QStringList paths;
        QHash<QString, QDomElement> elements;
    };

    QString reload();
    void setDocument(const QDomDocument& document, const QString& filePath);
    const Index& index() const;
    Index buildIndex() const;
    QHash<QString, QVariant> readValues() const;
    QDomElement referencedElement(QDomElement element) const;
    QDomElement appendProperty(const QString& path, const QString& typeName);

    QString m_filePath;
    QDomDocument m_document;
    QString m_rootPath;
    QString m_rootTag = QStringLiteral("Properties");
    mutable std::optional<Index> m_index;
    mutable std::optional<QHash<QString, QVariant>> m_values; ///< Goes with the index; many users need none.
};

int typeCodeOfTypeName(const QString& typeName);
QString elementPath(const QDomElement& element);
/// Where the user's own version of a built-in description lies; any other path maps to itself.
QString userCopyPath(const QString& path);

/// Of texts, only "true" is true.
bool variantToBool(const QVariant& value);
int variantToInt(const QVariant& value);
double variantToDouble(const QVariant& value);
/// Texts are decimal, or hexadecimal after "0x".
quint32 variantToColor(const QVariant& value);
QString variantToString(const QVariant& value, bool asUnsigned = false);
