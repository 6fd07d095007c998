/*
 * Keeps the program's central services alive and lets its parts find each other by name. The
 * constructor brings up the host services, the property and layer services and the application
 * variables, and the destructor takes them down in reverse. Shared objects are registered under
 * normalised names; the same registry serves single services and lists of receivers, to which
 * refresh broadcasts. The registry doesn't own its objects and notices when they die.
 */
#include "core/app/application.h"

#include "core/app/core_context.h"
#include "core/app/module_table.h"
#include "core/customization/customization.h"
#include "core/host/app_props.h"
#include "core/host/host_services.h"
#include "core/layers/layer_services.h"
#include "core/properties/dialogs/prop_services.h"
#include "core/quantity/model/file_index.h"
#include "core/services/exception_guard.h"
#include "core/services/options.h"
#include "core/services/product.h"

#include <QCoreApplication>
#include <QFileInfo>
#include <QLabel>
#include <QMainWindow>
#include <QStatusBar>

namespace {

constexpr int kPermanentTextWidth = 480;

IqApplication* theApplication = nullptr;

// Used for registering and for looking up, so case and spaces don't matter: "Oda. IqConsole" and
// "oda.IqConsole" are one name.
QString normalized(const QString& name) {
    return name.toLower().remove(' ');
}

QStringList splitNames(const QString& names) {
    return normalized(names).split('|', Qt::SkipEmptyParts);
}

// Names of these two forms collect any number of objects. Any other name belongs to one living
// object at a time.
bool holdsManyObjects(const QString& name) {
    return name.contains("[]") || name.contains("<event-");
}

} // namespace

IqApplication* getIqApplication() {
    return theApplication;
}

// Null without an application or a main window, which makes a dialog a top-level window.
QWidget* dialogParent() {
    return theApplication ? theApplication->mainWindow() : nullptr;
}

WfApplication::WfApplication(int variantCode) : m_variantCode(variantCode) {
    installStaticModuleTable();
    m_hostServices = odCreate<OdqServices>();
    registerPropServices();
    registerLayerServices();
    m_appProps = std::make_unique<OdqAppProps>();
    // From here on getIqApplication() finds this object. The services and variables above are made
    // before that.
    theApplication = this;
    registerSharedObject(qobject_interface_iid<IqAppProps*>(), m_appProps.get());
}

WfApplication::~WfApplication() {
    // Emptied first, so that no name leads to an object that is destroyed below.
    m_registry.clear();
    m_customization.reset();
    m_appProps.reset();
    unregisterLayerServices();
    unregisterPropServices();
    m_hostServices.release();
    WfQuantityFileIndex::destroyInstance();
    WfOptions::destroyInstance();
    // Cleared last, so that whatever is torn down above can still reach the application.
    theApplication = nullptr;
}

QString WfApplication::applicationBaseName() const {
    return QFileInfo(QCoreApplication::applicationFilePath()).baseName();
}

bool WfApplication::isFullVariant() const {
    return m_variantCode == Product::fullVariant;
}

OdqServices* WfApplication::hostServices() const {
    return m_hostServices;
}

QMainWindow* WfApplication::mainWindow() const {
    return m_mainWindow;
}

void WfApplication::setMainWindow(QMainWindow* window) {
    m_mainWindow = window;
}

void WfApplication::startCore(QMainWindow* window) {
    setMainWindow(window);
    WfCoreSDKContext::instance()->start();
}

void WfApplication::stopCore() {
    WfCoreSDKContext::instance()->stop();
}

WfCustomization& WfApplication::customization() {
    // Built on first request, so a program that never asks for it doesn't pay for it.
    if (!m_customization)
        m_customization = std::make_unique<WfCustomization>();
    return *m_customization;
}

void WfApplication::showStatusMessage(const QString& text, int ms) {
    // The pointer clears itself when the window is destroyed; a message that comes later is
    // dropped.
    if (!m_mainWindow)
        return;
    if (ms == kPermanent)
        showPermanentMessage(text);
    else
        m_mainWindow->statusBar()->showMessage(text, ms);
}

void WfApplication::showPermanentMessage(const QString& text) {
    // Made once and then reused. If the label has died with its status bar, the pointer is null
    // and a new one is made.
    if (!m_permanentLabel) {
        m_permanentLabel = new QLabel(m_mainWindow->statusBar());
        m_permanentLabel->setTextFormat(Qt::PlainText);
        m_mainWindow->statusBar()->addPermanentWidget(m_permanentLabel);
    }
    // Shortened in the middle, so that a long path keeps its beginning and its file name.
    m_permanentLabel->setText(m_permanentLabel->fontMetrics().elidedText(text, Qt::ElideMiddle, kPermanentTextWidth));
}

// Each name is handled by itself: if "a" is taken by another object, registering "a|b" still adds
// "b" but returns false. Registering the same object again changes nothing and counts as success.
// The newest object stands first, and so hears a refresh first.
bool WfApplication::registerSharedObject(const QString& names, QObject* object) {
    bool allRegistered = true;
    for (const QString& name : splitNames(names)) {
        QList<QPointer<QObject>>& objects = m_registry[name];
        objects.removeAll(nullptr); // an object that has died doesn't keep its name from a successor
        if (objects.contains(object))
            continue;
        if (objects.isEmpty() || holdsManyObjects(name))
            objects.prepend(object);
        else
            allRegistered = false;
    }
    return allRegistered;
}

// A null object frees the names whoever holds them; otherwise only that object is taken off. Names
// that aren't known are no error.
bool WfApplication::unregisterSharedObject(const QString& names, QObject* object) {
    for (const QString& name : splitNames(names)) {
        if (object)
            m_registry[name].removeAll(object);
        else
            m_registry.remove(name);
    }
    return true;
}

QList<QPointer<QObject>> WfApplication::getSharedObjects(const QString& name) const {
    return m_registry.value(normalized(name));
}

QObject* WfApplication::getSharedObject(const QString& name) const {
    const QList<QPointer<QObject>> objects = getSharedObjects(name);
    // With several objects under the name there is no single answer, so the result is null, as it
    // is for none.
    return objects.size() == 1 ? objects.first().data() : nullptr;
}

void WfApplication::refresh(const QString& key, const QString& argument) {
    // Walks a copy: receivers may register, die or broadcast in turn. One that fails doesn't cost the others the news.
    for (const QPointer<QObject>& receiver : getSharedObjects(key)) {
        // An earlier receiver in this walk may have destroyed this one.
        if (!receiver)
            continue;
        guarded([&] {
            // The receiver is called by method name, so it needs an invokable `refresh` with two
            // strings. The direct call returns only when the receiver is done, so the broadcast is
            // complete when this method returns.
            QMetaObject::invokeMethod(receiver, "refresh", Qt::DirectConnection, Q_ARG(QString, key),
                                      Q_ARG(QString, argument));
        });
    }
}
