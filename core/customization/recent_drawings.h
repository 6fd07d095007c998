#pragma once

#include <QMenu>
#include <QStringList>

/// The paths of the drawings that were opened or saved last, newest first. Kept in the settings.
class WfRecentDrawings {
public:
    /// Reads them; files that have gone are left out.
    WfRecentDrawings();

    QStringList paths() const { return m_paths; }
    /// Stores the list at once, so that it survives a crash too.
    void add(const QString& path);

private:
    void saveDrawingHistory() const;

    int m_historyMax;
    QStringList m_paths;
};

/// The ribbon's menu of recent drawings; disabled while there are none.
class WfToolbarControl_MRU : public QMenu {
    Q_OBJECT

public:
    /// `drawings` must outlive it.
    WfToolbarControl_MRU(const WfRecentDrawings& drawings, QWidget* parent);
    ~WfToolbarControl_MRU() override;

public slots:
    void refresh(const QString& qsKey, const QString& qsArg);

private:
    const WfRecentDrawings& m_drawings;
};
