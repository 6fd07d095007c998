#include "core/customization/custom_group.h"

#include "core/customization/menu_macro.h"
#include "core/customization/xml_query.h"

#include <QFileInfo>

OdqCustomGroup::OdqCustomGroup(const QString& name, const QString& path) : m_name(name) {
    const QFileInfo file(path);
    m_filePath = file.canonicalFilePath();
    m_fileSize = file.size();
    m_lastModified = file.lastModified();
}

bool OdqCustomGroup::isFileUnchanged(const QString& path) const {
    const QFileInfo file(path);
    return file.canonicalFilePath() == m_filePath && file.size() == m_fileSize && file.lastModified() == m_lastModified;
}

void OdqCustomGroup::addMacro(const QString& id, const QString& command, const QString& image) {
    if (!command.isEmpty())
        m_macros.insert(id, std::make_shared<WfMenuMacro>(command, image));
}

void OdqCustomGroup::readMacros(const QDomElement& menuGroup) {
    for (const QDomElement& macro : selectNodes(menuGroup, "MacroGroup[@Name='User']/MenuMacro[@UID!='']")) {
        QDomElement image = selectSingleNode(macro, "Macro/LargeImage[@Name!='']");
        if (image.isNull())
            image = selectSingleNode(macro, "Macro/SmallImage[@Name!='']");
        addMacro(macro.attribute("UID"), selectSingleNode(macro, "Macro/Command").text(), image.attribute("Name"));
    }
}
