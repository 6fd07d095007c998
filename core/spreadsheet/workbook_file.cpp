#include "core/spreadsheet/workbook_file.h"

#include "core/spreadsheet/zip_archive.h"
#include "kit/base/error.h"
#include "kit/base/stream.h"

#include <QDir>
#include <QDomDocument>
#include <QFile>
#include <QSet>

namespace {

constexpr char kContentTypesPart[] = "[Content_Types].xml", kPackageRelationsPart[] = "_rels/.rels";
constexpr char kWorksheetType[] = "application/vnd.openxmlformats-officedocument.spreadsheetml.worksheet+xml";

/// The least that is a workbook.
constexpr std::pair<const char*, const char*> kEmptyWorkbook[] = {
    {kContentTypesPart,
     R"(<Types xmlns="http://schemas.openxmlformats.org/package/2006/content-types">)"
     R"(<Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/>)"
     R"(<Default Extension="xml" ContentType="application/xml"/>)"
     R"(<Override PartName="/xl/workbook.xml" )"
     R"(ContentType="application/vnd.openxmlformats-officedocument.spreadsheetml.sheet.main+xml"/>)"
     R"(<Override PartName="/xl/styles.xml" )"
     R"(ContentType="application/vnd.openxmlformats-officedocument.spreadsheetml.styles+xml"/></Types>)"},
    {kPackageRelationsPart,
     R"(<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships"><Relationship Id="rId1" )"
     R"(Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/officeDocument" )"
     R"(Target="xl/workbook.xml"/></Relationships>)"},
    {"xl/workbook.xml",
     R"(<workbook xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main" )"
     R"(xmlns:r="http://schemas.openxmlformats.org/officeDocument/2006/relationships"><sheets/></workbook>)"},
    {"xl/_rels/workbook.xml.rels",
     R"(<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships"><Relationship Id="rId1" )"
     R"(Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/styles" )"
     R"(Target="styles.xml"/></Relationships>)"},
    {"xl/styles.xml",
     R"(<styleSheet xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main">)"
     R"(<fonts count="1"><font><sz val="11"/><name val="Calibri"/><family val="2"/></font></fonts>)"
     R"(<fills count="2"><fill><patternFill patternType="none"/></fill>)"
     R"(<fill><patternFill patternType="gray125"/></fill></fills>)"
     R"(<borders count="1"><border><left/><right/><top/><bottom/><diagonal/></border></borders>)"
     R"(<cellStyleXfs count="1"><xf numFmtId="0" fontId="0" fillId="0" borderId="0"/></cellStyleXfs>)"
     R"(<cellXfs count="1"><xf numFmtId="0" fontId="0" fillId="0" borderId="0" xfId="0"/></cellXfs>)"
     R"(<cellStyles count="1"><cellStyle name="Normal" xfId="0" builtinId="0"/></cellStyles></styleSheet>)"},
};

// Any program may give the elements a prefix of its own.

QString prefixOf(const QDomElement& element) {
    return element.tagName().left(element.tagName().indexOf(':') + 1);
}

QString namespaceOf(const QDomElement& root) {
    const QString prefix = prefixOf(root).chopped(prefixOf(root).isEmpty() ? 0 : 1);
    return root.attribute(prefix.isEmpty() ? "xmlns" : "xmlns:" + prefix);
}

/// What stands for a namespace before attributes; declared at the root when it isn't yet.
QString attributePrefix(QDomElement root, const QString& uri) {
    const QDomNamedNodeMap attributes = root.attributes();
    for (int i = 0; i < attributes.count(); ++i) {
        const QDomAttr attribute = attributes.item(i).toAttr();
        if (attribute.name().startsWith("xmlns:") && attribute.value() == uri)
            return attribute.name().mid(6) + ':';
    }
    QString name = "r";
    while (root.hasAttribute("xmlns:" + name))
        name += 'r';
    root.setAttribute("xmlns:" + name, uri);
    return name + ':';
}

QDomElement childOf(const QDomElement& parent, const QString& name) {
    return parent.firstChildElement(prefixOf(parent) + name);
}

QDomElement append(QDomElement& parent, const QString& name,
                   const std::vector<std::pair<const char*, QString>>& attributes = {}) {
    QDomElement child = parent.ownerDocument().createElement(prefixOf(parent) + name);
    for (const auto& [attribute, value] : attributes)
        child.setAttribute(attribute, value);
    return parent.appendChild(child).toElement();
}

/// Raises the list's count to what it now holds, and answers the place of the last one.
int countChildren(QDomElement& list) {
    int count = 0;
    for (QDomElement it = list.firstChildElement(); !it.isNull(); it = it.nextSiblingElement())
        ++count;
    list.setAttribute("count", count);
    return count - 1;
}

} // namespace

struct WfWorkbookFile::Parts {
    explicit Parts(WfZipArchive archive) : archive(std::move(archive)) {}

    /// Null for what is no workbook.
    static std::shared_ptr<Parts> of(const QByteArray& bytes) {
        std::optional<WfZipArchive> archive = bytes.isEmpty() ? std::nullopt : WfZipArchive::open(bytes);
        auto parts = archive ? std::make_shared<Parts>(std::move(*archive)) : nullptr;
        return parts && parts->load() ? parts : nullptr;
    }

    bool load() {
        QDomDocument packageRelations;
        if (!parse(kPackageRelationsPart, packageRelations) || !parse(kContentTypesPart, contentTypes))
            return false;
        workbookPath = targetOf(packageRelations, "/officeDocument", {});
        const int slash = workbookPath.lastIndexOf('/') + 1;
        folder = workbookPath.left(slash);
        relationsPath = folder + "_rels/" + workbookPath.mid(slash) + ".rels";
        if (!parse(workbookPath, workbook) || !parse(relationsPath, relations) ||
            !workbook.documentElement().tagName().endsWith("workbook") || sheets().isNull())
            return false;
        stylesPath = targetOf(relations, "/styles", folder);
        if (!stylesPath.isEmpty() && parse(stylesPath, styles))
            addStyle();
        return true;
    }

    bool parse(const QString& path, QDomDocument& document) const {
        constexpr quint64 kLargestPart = 64 << 20;
        const std::optional<QByteArray> bytes = archive.read(path, kLargestPart);
        // These parts have no document type; one could only define entities that swell.
        return bytes && !bytes->contains("<!DOCTYPE") && document.setContent(*bytes, /*namespaceProcessing*/ false);
    }

    /// The part that the first relation of a type leads to; empty when there is none.
    static QString targetOf(const QDomDocument& relations, const QString& type, const QString& folder) {
        const QDomElement root = relations.documentElement();
        for (QDomElement it = root.firstChildElement(); !it.isNull(); it = it.nextSiblingElement()) {
            const QString target = it.attribute("Target");
            if (it.attribute("Type").endsWith(type))
                return target.startsWith('/') ? target.mid(1) : QDir::cleanPath(folder + target);
        }
        return {};
    }

    QDomElement sheets() const { return childOf(workbook.documentElement(), "sheets"); }

    /// The one look of all our cells.
    void addStyle() {
        const QDomElement root = styles.documentElement();
        QDomElement borders = childOf(root, "borders"), formats = childOf(root, "cellXfs");
        if (borders.isNull() || formats.isNull())
            return;
        QDomElement border = append(borders, "border");
        for (const char* side : {"left", "right", "top", "bottom"}) {
            QDomElement edge = append(border, side, {{"style", "thin"}});
            append(edge, "color", {{"auto", "1"}});
        }
        QDomElement format = append(formats, "xf",
                                    {{"numFmtId", "0"},
                                     {"fontId", "0"},
                                     {"fillId", "0"},
                                     {"borderId", QString::number(countChildren(borders))},
                                     {"applyBorder", "1"},
                                     {"applyAlignment", "1"}});
        if (!childOf(root, "cellStyleXfs").isNull())
            format.setAttribute("xfId", "0");
        append(format, "alignment", {{"horizontal", "center"}, {"vertical", "center"}, {"wrapText", "1"}});
        style = countChildren(formats);
    }

    /// The first free name with a number.
    template <class IsTaken> static QString freeName(const QString& pattern, int& number, IsTaken isTaken) {
        QString name;
        do
            name = pattern.arg(++number);
        while (isTaken(name));
        return name;
    }

    QString freeRelationId() {
        if (relationIds.isEmpty()) {
            const QDomElement root = relations.documentElement();
            for (QDomElement it = root.firstChildElement(); !it.isNull(); it = it.nextSiblingElement())
                relationIds.insert(it.attribute("Id"));
        }
        const QString id =
            freeName("rId%1", lastRelation, [&](const QString& name) { return relationIds.contains(name); });
        relationIds.insert(id);
        return id;
    }

    int freeSheetId() {
        if (lastSheetId == 0) {
            for (QDomElement it = sheets().firstChildElement(); !it.isNull(); it = it.nextSiblingElement())
                lastSheetId = std::max(lastSheetId, it.attribute("sheetId").toInt());
        }
        return ++lastSheetId;
    }

    WfZipArchive archive;
    QDomDocument contentTypes, workbook, relations, styles;
    QString workbookPath, relationsPath, stylesPath, folder;
    int style = 0; ///< 0 for a workbook without styles.
    QSet<QString> relationIds;
    int lastRelation = 0, lastSheetId = 0, lastPart = 0;
};

WfWorkbookFile WfWorkbookFile::createEmpty() {
    WfZipArchive archive = *WfZipArchive::open({});
    for (const auto& [path, xml] : kEmptyWorkbook)
        archive.write(path, xml);
    return WfWorkbookFile(Parts::of(*archive.finish()));
}

std::optional<WfWorkbookFile> WfWorkbookFile::open(const QString& path) {
    QFile file(path);
    auto parts = Parts::of(file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray());
    return parts ? std::optional(WfWorkbookFile(std::move(parts))) : std::nullopt;
}

QStringList WfWorkbookFile::sheetNames() const {
    QStringList names;
    for (QDomElement it = m_parts->sheets().firstChildElement(); !it.isNull(); it = it.nextSiblingElement())
        names << it.attribute("name");
    return names;
}

bool WfWorkbookFile::addSheet(const QString& name, const WfTextSheet& sheet) {
    Parts& parts = *m_parts;
    const QString mainNamespace = namespaceOf(parts.workbook.documentElement());
    const std::optional<QByteArray> xml = sheetXml(sheet, parts.style, mainNamespace);
    const QString file = Parts::freeName("worksheets/sheet%1.xml", parts.lastPart, [&](const QString& path) {
        return parts.archive.contains(parts.folder + path);
    });
    if (!xml || !parts.archive.write(parts.folder + file, *xml))
        return false;

    // A "strict" workbook has its own names for everything.
    const QString relationNamespace = mainNamespace.startsWith("http://purl.oclc.org/")
                                          ? "http://purl.oclc.org/ooxml/officeDocument/relationships"
                                          : "http://schemas.openxmlformats.org/officeDocument/2006/relationships";
    const QString relation = parts.freeRelationId(), id = QString::number(parts.freeSheetId());
    QDomElement sheets = parts.sheets(), relations = parts.relations.documentElement(),
                types = parts.contentTypes.documentElement();
    append(sheets, "sheet", {{"name", name}, {"sheetId", id}})
        .setAttribute(attributePrefix(parts.workbook.documentElement(), relationNamespace) + "id", relation);
    append(relations, "Relationship", {{"Id", relation}, {"Type", relationNamespace + "/worksheet"}, {"Target", file}});
    append(types, "Override", {{"PartName", '/' + parts.folder + file}, {"ContentType", kWorksheetType}});
    return true;
}

bool WfWorkbookFile::save(const QString& path, QString* error) {
    Parts& parts = *m_parts;
    const std::pair<QString, const QDomDocument&> changed[] = {{kContentTypesPart, parts.contentTypes},
                                                               {parts.workbookPath, parts.workbook},
                                                               {parts.relationsPath, parts.relations},
                                                               {parts.stylesPath, parts.styles}};
    for (const auto& [part, document] : changed) {
        if (!document.isNull() && !parts.archive.write(part, document.toByteArray(/*indent*/ -1)))
            return false;
    }
    const std::optional<QByteArray> bytes = parts.archive.finish();
    if (!bytes)
        return false;
    try {
        odReplaceFile(path, *bytes);
        return true;
    } catch (const OdError& failure) {
        if (error)
            *error = failure.description();
        return false;
    }
}
