#pragma once

#include <QList>
#include <QObject>
#include <QPointer>

class OdqServices;
class QMainWindow;
class WfCustomization;

/// The meeting point of all parts of the program: services are found here by name, and changes are broadcast through
/// it. GUI thread only.
class IqApplication {
public:
    /// As the duration of a status message: it goes to a label of its own and stays until the next such message.
    static constexpr int kPermanent = -1;

    /// The name of the program file without folder and extension.
    virtual QString applicationBaseName() const = 0;
    virtual int variantCode() const = 0;
    virtual bool isFullVariant() const = 0;
    virtual OdqServices* hostServices() const = 0;

    /// Null before the window is built and after it has gone.
    virtual QMainWindow* mainWindow() const = 0;
    virtual void setMainWindow(QMainWindow* window) = 0;
    /// Makes `window` the main window, and brings up the console and what else works in it.
    virtual void startCore(QMainWindow* window) = 0;
    /// Must come before the main window's children die.
    virtual void stopCore() = 0;
    /// Made on first use.
    virtual WfCustomization& customization() = 0;
    /// Shows `text` in the status bar for `ms` milliseconds; 0 keeps it until it is replaced.
    virtual void showStatusMessage(const QString& text, int ms) = 0;

    /// Registers an object, without owning it, under names joined by '|'; letter case and blanks don't count. Event
    /// keys and names with "[]" hold many objects, all others one. False when such a name is held by another object.
    virtual bool registerSharedObject(const QString& names, QObject* object) = 0;
    /// A null `object` stands for all objects of these names.
    virtual bool unregisterSharedObject(const QString& names, QObject* object) = 0;
    /// Latest registration first; objects that have died are null.
    virtual QList<QPointer<QObject>> getSharedObjects(const QString& name) const = 0;
    /// Null unless the name holds exactly one living object.
    virtual QObject* getSharedObject(const QString& name) const = 0;
    /// Calls the slot `refresh(key, argument)` of every object registered under `key` (refresh_events.h), at once.
    virtual void refresh(const QString& key, const QString& argument = {}) = 0;

    /// Whether the program starts itself again after it has ended.
    virtual bool restartRequested() const = 0;
    virtual void requestRestart(bool restart = true) = 0;
    /// A program to start after this one has ended. Whoever sets it has verified it.
    virtual QString programToRunAfterExit() const = 0;
    virtual void setProgramToRunAfterExit(const QString& path) = 0;

protected:
    ~IqApplication() = default;
};

Q_DECLARE_INTERFACE(IqApplication, "oda.IqApplication")

/// The application object; null before `WFFunc01` and after `WFFunc02`.
IqApplication* getIqApplication();

/// The main window, as the parent of dialogs; null when there is none.
QWidget* dialogParent();

/// The service that is registered under the Qt identifier of `Interface`. Null when it is absent: do without it.
template <class Interface> Interface* findService() {
    const IqApplication* application = getIqApplication();
    if (!application)
        return nullptr;
    return qobject_cast<Interface*>(application->getSharedObject(qobject_interface_iid<Interface*>()));
}
