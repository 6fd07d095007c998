#pragma once

#include "kit/base/module.h"

#include <QObject>
#include <QPointer>
#include <QTimer>

#include <memory>

class IWfAnalytics;
class QWidget;
class WfBackgroundThreadController;

/// Brings the working parts of the program up once the main window exists, and takes them down before it goes.
class WfCoreSDKContext : public QObject {
    Q_OBJECT

public:
    WfCoreSDKContext();
    ~WfCoreSDKContext() override;

    /// Null before `WFFunc01` and after `WFFunc02`.
    static WfCoreSDKContext* instance();

    void start();
    /// Once the window is there. Without an address in the settings, nobody is asked.
    void scheduleUpdateCheck();
    void stop();
    /// Unloads the modules that nobody references; the console goes last, since the others may still talk to it.
    void releaseModules();

    void runCommand(const QString& command, bool now);

    /// For hosts that embed the viewer: see `WFFunc06` and `WFFunc07`.
    QWidget* openDrawingView(const QString& path);
    bool closeDrawingView(QWidget* view);

private:
    void loadConsoleModule();
    void startReporting();
    void unloadConsoleModule();
    void autoSave();

    std::unique_ptr<IWfAnalytics> m_analytics;
    std::unique_ptr<WfBackgroundThreadController> m_updates;
    OdRxModulePtr m_consoleModule;
    OdRxModulePtr m_commandModule;
    QList<QPointer<QWidget>> m_embeddedViews;
    QTimer m_autoSaveTimer;
};
