#include "core/app/entry_points.h"

#include "core/app/application.h"
#include "core/app/core_context.h"
#include "core/app/main_routine.h"
#include "core/services/exception_guard.h"

WfCoreSDKContext* WFFunc01(int variantCode) {
    if (!getIqApplication())
        new WfApplication(variantCode);
    return WfCoreSDKContext::instance() ? WfCoreSDKContext::instance() : new WfCoreSDKContext;
}

void WFFunc02() {
    // The context holds modules, which must be let go while the kit still runs.
    delete WfCoreSDKContext::instance();
    delete static_cast<WfApplication*>(getIqApplication());
}

void WFFunc03(QMainWindow* window) {
    getIqApplication()->startCore(window);
}

void WFFunc04() {
    getIqApplication()->stopCore();
}

void WFFunc05() {
    WfCoreSDKContext::instance()->releaseModules();
}

QWidget* WFFunc06(const QString& path) {
    QWidget* view = nullptr;
    guarded([&] { view = WfCoreSDKContext::instance()->openDrawingView(path); });
    return view;
}

bool WFFunc07(QWidget* view) {
    bool isClosed = false;
    guarded([&] { isClosed = WfCoreSDKContext::instance()->closeDrawingView(view); });
    return isClosed;
}

bool WFFunc08(QObject* object) {
    return object && qstrcmp(object->metaObject()->className(), "OdqView") == 0;
}

void WFFunc09(const QString& command, bool now) {
    WfCoreSDKContext::instance()->runCommand(command, now);
}

void WFFunc10() {
    WFFunc09("^C^C quit", false);
}

int WFFunc11(int, int argc, char** argv) {
    return runProgram(argc, argv);
}
