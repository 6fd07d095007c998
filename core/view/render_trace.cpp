#include "core/view/render_trace.h"

#include "core/services/exception_guard.h"
#include "core/services/iq_app_props.h"
#include "core/services/iq_console.h"
#include "core/view/view.h"

#include <QTimer>

namespace {

QStringList gathered;
QString lastPrinted;

} // namespace

bool RenderTrace::isOn() {
    return getIqAppProps()->getBool("Vars/renddump");
}

void RenderTrace::addLine(const OdqView& view, const QString& line) {
    // Of several views of one drawing, the title tells which it is.
    const int number = view.windowTitle().indexOf(u':', 1);
    gathered << (number < 0 ? line : line + " (" + view.windowTitle().mid(number) + ')');
}

void RenderTrace::endBlock() {
    const QString block = gathered.join(u'\n');
    gathered.clear();
    if (block.isEmpty() || block == std::exchange(lastPrinted, block))
        return;
    QTimer::singleShot(0, [block] {
        if (IqConsole* console = getIqConsole())
            guarded([&] { console->putString(block); });
    });
}
