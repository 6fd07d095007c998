#include "core/host/xml_utils.h"

#include <QCoreApplication>
#include <QDateTime>
#include <QDir>

namespace {

const QLatin1String kPropertyTag("Property");

int typeCodeOf(const QDomElement& element) {
    return typeCodeOfTypeName(element.attribute("Type", "string"));
}

bool isAtOrBelow(const QString& path, const QString& root) {
    return path == root || path.startsWith(root + '/');
}

QVariant valueOf(const QDomElement& element, const QHash<QString, QVariant>& earlierValues) {
    const QString text = element.attribute("Value");
    switch (typeCodeOf(element)) {
    case PropertyType::angle:
    case PropertyType::distance:
    case PropertyType::real: return text.toDouble();
    case PropertyType::integer: return text.toInt();
    case PropertyType::boolean:
    case PropertyType::boolPictured: return QVariant(text).toBool();
    case PropertyType::button: return true;
    case PropertyType::radio: return text.isEmpty() ? QVariant(text) : QVariant(QVariant(text).toBool());
    case PropertyType::ref: return earlierValues.value(text, text);
    default: return text;
    }
}

/// An element with SkipBase cancels the earlier definition of its path, with all below it, and disappears.
void applySkipDirectives(QDomElement root) {
    QDomElement directive = root.firstChildElement(kPropertyTag);
    while (!directive.isNull() && !directive.hasAttribute("SkipBase"))
        directive = directive.nextSiblingElement(kPropertyTag);
    if (directive.isNull())
        return;

    QList<QDomElement> earlier;
    QHash<QString, int> firstPositions;
    for (QDomElement element = root.firstChildElement(kPropertyTag), next; !element.isNull(); element = next) {
        next = element.nextSiblingElement(kPropertyTag);
        const QString path = elementPath(element);
        if (!firstPositions.contains(path)) {
            firstPositions.insert(path, earlier.size());
        } else if (QVariant(element.attribute("SkipBase")).toBool()) {
            for (QDomElement cancelled : earlier.mid(firstPositions[path])) {
                if (isAtOrBelow(elementPath(cancelled), path))
                    cancelled.setAttribute("Skip", "true");
            }
            root.removeChild(element);
            continue;
        }
        earlier << element;
    }
}

QString parseFile(const QString& path, QDomDocument& document) {
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly))
        return QObject::tr("不能打开Xml文件\"%1\"。").arg(path);
    QString message;
    int line = 0;
    int column = 0;
    if (document.setContent(&file, &message, &line, &column))
        return {};
    return QObject::tr("%1 - XML文件\"%4\" 行%2 列%3")
        .arg(message, QString::number(line), QString::number(column), path);
}

bool isCopyOf(const QDomDocument& copy, const QFileInfo& base) {
    const QDomElement root = copy.documentElement();
    // Resources have no creation time, only that of their last change.
    return root.attribute("BaseSize") == QString::number(base.size()) &&
           root.attribute("BaseTime") == base.lastModified().toString();
}

} // namespace

QString OdqXmlUtils::load(const QString& path, bool preferUserCopy) {
    if (path.isEmpty())
        return preferUserCopy || m_filePath.isEmpty() ? QObject::tr("Xml路径名称为空。") : reload();

    const QString basePath = path.startsWith("qrc:/") ? path.mid(3) : path;
    if (!QFile::exists(basePath))
        return QObject::tr("找不到Xml文件 \"%1\"。").arg(basePath);

    QDomDocument document;
    const QString copyPath = userCopyPath(basePath);
    const bool usesCopy = preferUserCopy && copyPath != basePath && parseFile(copyPath, document).isEmpty() &&
                          isCopyOf(document, QFileInfo(basePath));
    const QString error = usesCopy ? QString() : parseFile(basePath, document);
    if (error.isEmpty())
        setDocument(document, basePath);
    return error;
}

QString OdqXmlUtils::reload() {
    const QString copyPath = userCopyPath(m_filePath);
    if (copyPath != m_filePath && QFile::exists(copyPath) && !QFile::remove(copyPath))
        return QObject::tr("不能删除Xml文件\"%1\"。").arg(copyPath);
    return load(m_filePath, false);
}

QString OdqXmlUtils::loadFromString(const QString& xml, const QString& rootPath, const QString& rootTag) {
    m_rootPath = rootPath;
    if (!rootTag.isEmpty())
        m_rootTag = rootTag;

    QDomDocument document;
    QString message;
    int line = 0;
    int column = 0;
    if (!document.setContent(xml, &message, &line, &column))
        return QObject::tr("%1 - 行%2 列%3").arg(message, QString::number(line), QString::number(column));
    setDocument(document, {});
    return {};
}

void OdqXmlUtils::setDocument(const QDomDocument& document, const QString& filePath) {
    m_document = document;
    m_filePath = filePath;
    m_index.reset();
    m_values.reset();
    applySkipDirectives(m_document.documentElement());
}

const OdqXmlUtils::Index& OdqXmlUtils::index() const {
    if (!m_index)
        m_index = buildIndex();
    return *m_index;
}

OdqXmlUtils::Index OdqXmlUtils::buildIndex() const {
    Index index;
    const QDomElement root = m_document.documentElement();
    if (root.tagName() != m_rootTag)
        return index;
    for (QDomElement element = root.firstChildElement(kPropertyTag); !element.isNull();
         element = element.nextSiblingElement(kPropertyTag)) {
        const QString path = elementPath(element);
        if (path.isEmpty() || !(m_rootPath.isEmpty() || isAtOrBelow(path, m_rootPath)))
            continue;
        index.paths << path;
        index.elements.insert(path, element);
    }
    return index;
}

/// Of several elements with one path, the first counts.
QHash<QString, QVariant> OdqXmlUtils::readValues() const {
    QHash<QString, QVariant> values;
    for (QDomElement element = m_document.documentElement().firstChildElement(kPropertyTag); !element.isNull();
         element = element.nextSiblingElement(kPropertyTag)) {
        const QString path = elementPath(element);
        if (index().elements.contains(path) && !values.contains(path))
            values.insert(path, valueOf(element, values));
    }
    return values;
}

QStringList OdqXmlUtils::propertyPaths() const {
    return index().paths;
}

QDomElement OdqXmlUtils::propertyElement(const QString& path) const {
    return index().elements.value(path);
}

QDomElement OdqXmlUtils::referencedElement(QDomElement element) const {
    for (int steps = 0; typeCodeOf(element) == PropertyType::ref; ++steps) {
        const bool runsInCircle = steps > index().paths.size();
        if (runsInCircle)
            return {};
        element = propertyElement(element.attribute("Value"));
    }
    return element;
}

int OdqXmlUtils::propertyTypeCode(const QString& path) const {
    const QDomElement element = referencedElement(propertyElement(path));
    return element.isNull() ? PropertyType::none : typeCodeOf(element);
}

QVariant OdqXmlUtils::propertyDefaultValue(const QString& path) const {
    if (!m_values)
        m_values = readValues();
    return m_values->value(path);
}

bool OdqXmlUtils::setPropertyValue(const QString& path, const QVariant& value, const QString& typeName) {
    QDomElement element = propertyElement(path);
    element = referencedElement(element.isNull() ? appendProperty(path, typeName) : element);
    if (element.isNull())
        return false;
    const bool isColor = typeCodeOf(element) == PropertyType::colorRef;
    element.setAttribute("Value",
                         isColor ? QString::asprintf("0x%06x", variantToColor(value)) : variantToString(value));
    m_index.reset();
    m_values.reset();
    return true;
}

QDomElement OdqXmlUtils::appendProperty(const QString& path, const QString& typeName) {
    const int slash = path.lastIndexOf('/');
    QDomElement root = m_document.documentElement();
    if (typeName.isEmpty() || slash < 1 || root.tagName() != m_rootTag)
        return {};
    QDomElement element = m_document.createElement(kPropertyTag);
    element.setAttribute("Path", path.left(slash));
    element.setAttribute("Name", path.mid(slash + 1));
    element.setAttribute("Type", typeName.toLower());
    element.setAttribute("Hidden", "true");
    root.appendChild(element);
    return element;
}

int typeCodeOfTypeName(const QString& typeName) {
    using namespace PropertyType;
    static const QHash<QString, int> kCodes = {
        {"string", string},     {"combo", combo},
        {"bool", boolean},      {"boolpictured", boolPictured},
        {"boolnamed", button},  {"button", button},
        {"radiobutton", radio}, {"radio", radio},
        {"int", integer},       {"double", real},
        {"distance", distance}, {"angle", angle},
        {"colorref", colorRef}, {"odcolor", entityColor},
        {"linetype", linetype}, {"lineweight", lineweight},
        {"folder", folder},     {"transparency", transparency},
        {"image", image},       {"grid", grid},
        {"tree", tree},         {"palette", palette},
        {"category", category}, {"filedialog", fileDialog},
        {"ref", ref},
    };
    return kCodes.value(typeName.toLower(), none);
}

QString elementPath(const QDomElement& element) {
    const QString parent = element.attribute("Path");
    return parent.isEmpty() ? element.attribute("Name") : parent + '/' + element.attribute("Name");
}

QString userCopyPath(const QString& path) {
    if (!path.startsWith(":/"))
        return path;
    const QString program = QFileInfo(QCoreApplication::applicationFilePath()).baseName();
    return QDir::toNativeSeparators(QDir::homePath() + "/ODA/" + program + "/GRM/" + QFileInfo(path).fileName());
}

bool variantToBool(const QVariant& value) {
    if (value.type() == QVariant::String)
        return value.toString().compare("true", Qt::CaseInsensitive) == 0;
    return value.toDouble() != 0;
}

int variantToInt(const QVariant& value) {
    return value.toInt();
}

double variantToDouble(const QVariant& value) {
    return value.toDouble();
}

quint32 variantToColor(const QVariant& value) {
    const QString text = variantToString(value, true);
    return text.startsWith("0x", Qt::CaseInsensitive) ? text.midRef(2).toUInt(nullptr, 16) : text.toUInt();
}

QString variantToString(const QVariant& value, bool asUnsigned) {
    return asUnsigned && value.type() == QVariant::Int ? QString::number(value.toUInt()) : value.toString();
}
