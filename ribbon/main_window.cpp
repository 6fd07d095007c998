#include "ribbon/main_window.h"

#include "ribbon/bar.h"

#include <QFile>

/// Outside of any namespace, as Qt demands. A static library's resources don't register by themselves.
static void registerThemes() {
    Q_INIT_RESOURCE(themes);
}

namespace {

QString readSheet(const char* name) {
    QFile file(QString(":/theme/resource/%1.qss").arg(name));
    return file.open(QIODevice::ReadOnly) ? QString::fromUtf8(file.readAll()) : QString();
}

const char* sheetOf(SARibbonMainWindow::RibbonTheme theme) {
    switch (theme) {
    case SARibbonMainWindow::Office2013Theme: return "office2013";
    case SARibbonMainWindow::WrenfelTheme: return "wrenfel";
    default: return "default";
    }
}

} // namespace

SARibbonMainWindow::SARibbonMainWindow(QWidget* parent, RibbonTheme theme)
    : QMainWindow(parent), m_ribbonBar(new SARibbonBar(this)) {
    registerThemes();
    setRibbonTheme(theme);
    setMenuWidget(m_ribbonBar);
}

void SARibbonMainWindow::setRibbonTheme(RibbonTheme theme) {
    m_ribbonBar->setStyleSheet(readSheet("common") + readSheet(sheetOf(theme)));
}
