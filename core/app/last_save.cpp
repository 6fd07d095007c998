#include "core/app/last_save.h"

#include "core/services/exception_guard.h"
#include "core/services/iq_quantity_table_system.h"
#include "core/services/options.h"

#include <QApplication>
#include <QWidget>

#include <cstdlib>

namespace {

bool isWanted = false;

void saveAll() {
    guarded([] {
        if (IqQuantityTableSystem* quantities = getIqQuantityTableSystem())
            quantities->saveAll();
        if (getIqApplication())
            WfOptions::instance()->toJson();
    });
}

void saveAtSessionEnd() {
    // A cell hands over what was typed when it loses the focus.
    if (QWidget* typing = QApplication::focusWidget())
        typing->clearFocus();
    saveAll();
}

/// Qt ends the process like this when the X server has gone.
void saveAtExit() {
    if (std::exchange(isWanted, false))
        saveAll();
}

} // namespace

LastSave::LastSave() {
    isWanted = true;
    static const int registered = std::atexit(saveAtExit);
    Q_UNUSED(registered)
    // Else Qt closes the window, which asks and so would stop the log-out.
    QGuiApplication::setFallbackSessionManagementEnabled(false);
    QObject::connect(qGuiApp, &QGuiApplication::commitDataRequest, &m_termination, saveAtSessionEnd,
                     Qt::DirectConnection);
    QObject::connect(&m_termination, &TerminationWatch::terminationRequested, saveAtSessionEnd);
}

LastSave::~LastSave() {
    isWanted = false;
}
