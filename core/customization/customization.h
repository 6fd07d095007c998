#pragma once

#include "core/customization/custom_group.h"
#include "core/customization/recent_drawings.h"
#include "core/customization/ribbon_buttons.h"

#include <QTimer>

/// Loading this file loads the built-in group, "Default".
inline constexpr char kDefaultCustomizationFile[] = ":/cui/wrenfel_toolbar.cui";

/// Keeps the customization groups and the recent drawings, builds the ribbon from them and keeps it up to date. Owned
/// by the application object; GUI thread only.
class WfCustomization : public QObject {
    Q_OBJECT

public:
    WfCustomization();

    /// The name of the file's group; empty when nothing was loaded. The ribbon changes only with the next rebuild.
    QString loadCustomization(const QString& path);
    /// False when no such group is loaded.
    bool clearGroupLoadedFlag(const QString& name);
    void rebuildUserInterface();

    /// The loaded ones, in the order in which each was first loaded.
    QStringList customGroups() const;
    /// The group of the customization file that has the base name of `path`; empty when none was ever loaded.
    QString customGroupForFile(const QString& path) const;
    QStringList recentDrawings() const { return m_recentDrawings.paths(); }

public slots:
    void refresh(const QString& qsKey, const QString& qsArg);

private:
    QString loadDefaultCustomization(const QString& path);
    OdqCustomGroup* findGroup(const QString& name);
    /// Marks the group as loaded. Answers it when it is new and must be filled, else null.
    OdqCustomGroup* openGroup(const QString& name, const QString& path);
    void updateStates();

    std::vector<OdqCustomGroup> m_groups;
    QHash<QString, QString> m_groupsByBaseName;
    WfRecentDrawings m_recentDrawings;
    WfRibbonButtons m_buttons;
    /// A module adds its commands one by one; the buttons follow once.
    QTimer m_commandsChanged;
};

/// That of the application object, which makes it on first use.
WfCustomization& customization();
