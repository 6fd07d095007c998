/*
 * Declares the object behind getIqApplication(), through which other code reaches the services,
 * the main window and the shared objects. It exists before the main window, which is handed over
 * later by setMainWindow or startCore and is only borrowed. The wishes for a restart or a
 * following program are merely stored here for the code that ends the program.
 */
#pragma once

#include "core/services/iq_application.h"
#include "kit/base/smart_ptr.h"

#include <QHash>

#include <memory>

// Only declared here, so the destructor must be defined where the owned types are complete.
class OdqAppProps;
class QLabel;
class WfCustomization;

/// The one application object. It keeps the drawing kit running and owns the application variables.
class WfApplication final : public QObject, public IqApplication {
    Q_OBJECT
    Q_INTERFACES(IqApplication)

public:
    explicit WfApplication(int variantCode);
    ~WfApplication() override;

    QString applicationBaseName() const override;
    int variantCode() const override { return m_variantCode; }
    bool isFullVariant() const override;
    OdqServices* hostServices() const override;

    QMainWindow* mainWindow() const override;
    void setMainWindow(QMainWindow* window) override;
    void startCore(QMainWindow* window) override;
    void stopCore() override;
    WfCustomization& customization() override;
    void showStatusMessage(const QString& text, int ms) override;

    bool registerSharedObject(const QString& names, QObject* object) override;
    bool unregisterSharedObject(const QString& names, QObject* object) override;
    QList<QPointer<QObject>> getSharedObjects(const QString& name) const override;
    QObject* getSharedObject(const QString& name) const override;
    void refresh(const QString& key, const QString& argument = {}) override;

    bool restartRequested() const override { return m_restartRequested; }
    void requestRestart(bool restart = true) override { m_restartRequested = restart; }
    QString programToRunAfterExit() const override { return m_programToRunAfterExit; }
    void setProgramToRunAfterExit(const QString& path) override { m_programToRunAfterExit = path; }

private:
    void showPermanentMessage(const QString& text);

    const int m_variantCode;
    // Keys are lower case and without spaces; look-ups have to normalise the name first.
    QHash<QString, QList<QPointer<QObject>>> m_registry;
    OdSmartPtr<OdqServices> m_hostServices;
    std::unique_ptr<OdqAppProps> m_appProps;
    // Null until customization() is first called.
    std::unique_ptr<WfCustomization> m_customization;
    // Window and label belong to Qt's widget tree, so both pointers turn null when their widget
    // dies.
    QPointer<QMainWindow> m_mainWindow;
    QPointer<QLabel> m_permanentLabel;
    bool m_restartRequested = false;
    QString m_programToRunAfterExit;
};
