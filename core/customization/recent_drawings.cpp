/*
 * Keeps the list of recent drawings in the settings and shows it as a menu. The list is read once
 * on construction, and each add() reorders it and writes it back whole. The menu refers to the
 * same list and fills itself in refresh(), for which it registers under the drawing history event;
 * add() itself doesn't tell it. A click opens its drawing from a timer.
 */
#include "core/customization/recent_drawings.h"

#include "core/services/exception_guard.h"
#include "core/services/iq_console.h"
#include "core/services/refresh_events.h"
#include "core/services/settings.h"
#include "core/widgets/theme_icon.h"

#include <QDir>
#include <QTimer>

namespace {

constexpr char kHistoryGroup[] = "Ui/history";

QString pathKey(int index) {
    return QString("path_%1").arg(index);
}

/// As a menu shows it: '&' would mark a key, and a tab begin a shortcut.
QString menuText(QString path) {
    // "R&D.dwg" becomes "R&&D.dwg", which the menu shows with a single '&'.
    return path.replace(u'&', "&&").replace(u'\t', u' ').replace(u'\n', u' ');
}

/// Not from inside the menu, which opening a drawing fills anew.
void openLater(const QString& path) {
    // The path is captured by value, because refilling the menu deletes the action that held it.
    QTimer::singleShot(0, dialogParent(), [path] {
        if (IqConsole* console = getIqConsole())
            guarded([&] { console->executeWordsOrDefer(nullptr, {"open", path}); });
    });
}

} // namespace

WfRecentDrawings::WfRecentDrawings() {
    const WfSettings settings(kHistoryGroup);
    m_historyMax = std::max(0, settings.value("max", 10).toInt());
    const int count = settings.value("count").toInt();
    // saveDrawingHistory() never writes a count above the maximum, so such a pair is not its work,
    // and the list starts empty.
    if (count > m_historyMax)
        return;
    for (int i = 0; i < count; ++i) {
        const QString path = QDir::fromNativeSeparators(settings.value(pathKey(i)).toString());
        if (QFileInfo::exists(path) && !m_paths.contains(path))
            m_paths.append(path);
    }
}

void WfRecentDrawings::add(const QString& path) {
    m_paths.prepend(QDir::fromNativeSeparators(path));
    // Keeps the first of equal entries, so the path must be prepended before: adding b to a, b, c
    // gives b, a, c.
    m_paths.removeDuplicates();
    m_paths = m_paths.mid(0, m_historyMax);
    saveDrawingHistory();
}

void WfRecentDrawings::saveDrawingHistory() const {
    WfSettings settings(kHistoryGroup);
    settings.setValue("max", m_historyMax);
    // The count tells how many paths are valid; keys of a longer, earlier list may remain behind
    // it.
    settings.setValue("count", m_paths.size());
    for (int i = 0; i < m_paths.size(); ++i)
        settings.setValue(pathKey(i), m_paths[i]);
}

WfToolbarControl_MRU::WfToolbarControl_MRU(const WfRecentDrawings& drawings, QWidget* parent)
    : QMenu(tr("最近列表"), parent), m_drawings(drawings) {
    setObjectName("MRUControl");
    setIcon(QIcon(themeIconPath("file_recent")));
    getIqApplication()->registerSharedObject(RefreshEvent::drawingHistoryUpdate, this);
}

WfToolbarControl_MRU::~WfToolbarControl_MRU() {
    getIqApplication()->unregisterSharedObject(RefreshEvent::drawingHistoryUpdate, this);
}

void WfToolbarControl_MRU::refresh(const QString&, const QString&) {
    clear();
    // The action keeps the real path, since the text it shows has been altered by menuText().
    for (const QString& path : m_drawings.paths())
        addAction(menuText(path), [path] { openLater(path); });
    menuAction()->setEnabled(!isEmpty());
}
