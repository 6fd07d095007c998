#pragma once

#include <QFrame>
#include <QPointer>

class OdDbDatabase;
class QTabWidget;

/// The frame that floats over the drawings, under their tab bar. Running commands show their options in it; it is
/// hidden while it has nothing to show. The tab widget owns it.
class WfDrawToolbarWidget : public QFrame {
    Q_OBJECT

public:
    explicit WfDrawToolbarWidget(QTabWidget& drawingTabs);
    ~WfDrawToolbarWidget() override;

    /// Shows a panel whenever the drawing that is current now is the current one. The caller keeps owning the panel.
    void attach(QWidget& panel);

public slots:
    void refresh(const QString& qsKey, const QString& qsArg);

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    struct Attached {
        QPointer<QWidget> panel;
        const OdDbDatabase* drawing;
    };

    void adjustToContents();

    QTabWidget& m_drawingTabs;
    std::vector<Attached> m_attached;
};
