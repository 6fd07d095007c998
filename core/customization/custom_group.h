#pragma once

#include <QDateTime>
#include <QHash>

#include <memory>

class QDomElement;
class WfMenuMacro;

/// A named set of macros, from a customization file or built in. Unloading only clears its flag, so that loading the
/// unchanged file again finds it ready.
class OdqCustomGroup {
public:
    OdqCustomGroup(const QString& name, const QString& path);

    QString name() const { return m_name; }
    bool isLoaded() const { return m_loaded; }
    void setLoaded(bool loaded) { m_loaded = loaded; }
    bool isFileUnchanged(const QString& path) const;

    /// Replaces the macro of that id. An empty command makes none.
    void addMacro(const QString& id, const QString& command, const QString& image);
    /// Adds those of a MenuGroup element.
    void readMacros(const QDomElement& menuGroup);
    /// Null when there is none.
    std::shared_ptr<WfMenuMacro> macro(const QString& id) const { return m_macros.value(id); }

private:
    QString m_name;
    bool m_loaded = true;
    QHash<QString, std::shared_ptr<WfMenuMacro>> m_macros;
    QString m_filePath;
    qint64 m_fileSize;
    QDateTime m_lastModified;
};
