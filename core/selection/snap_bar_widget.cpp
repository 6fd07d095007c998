#include "core/selection/snap_bar_widget.h"

#include "core/selection/snap_modes.h"
#include "core/services/iq_application.h"
#include "core/services/refresh_events.h"
#include "core/widgets/theme_icon.h"

#include <QHBoxLayout>
#include <QToolButton>
#include <QVariant>

namespace {

struct ModeButton {
    const char* toolTip;
    const char* icon;
    OdDb::OsnapMode mode;
};

constexpr ModeButton kButtons[] = {
    {QT_TRANSLATE_NOOP("WfSnapBarWidget", "端点"), "endpoint", OdDb::kOsModeEnd},
    {QT_TRANSLATE_NOOP("WfSnapBarWidget", "交点"), "crosspoint", OdDb::kOsModeIntersec},
    {QT_TRANSLATE_NOOP("WfSnapBarWidget", "中点"), "midpoint", OdDb::kOsModeMid},
    {QT_TRANSLATE_NOOP("WfSnapBarWidget", "圆心"), "circlepoint", OdDb::kOsModeCen},
    {QT_TRANSLATE_NOOP("WfSnapBarWidget", "垂点"), "perppoint", OdDb::kOsModePerp},
    {QT_TRANSLATE_NOOP("WfSnapBarWidget", "最近点"), "nearpoint", OdDb::kOsModeNear},
};

} // namespace

WfSnapBarWidget::WfSnapBarWidget(QWidget* parent) : QWidget(parent) {
    setObjectName("WfSnapBarWidget");
    auto* layout = new QHBoxLayout(this);
    layout->setContentsMargins({});
    for (const ModeButton& row : kButtons) {
        auto* button = new QToolButton(this);
        button->setToolTip(tr(row.toolTip));
        button->setIcon(QIcon(themeIconPath(row.icon)));
        button->setCheckable(true);
        button->setFocusPolicy(Qt::NoFocus);
        button->setProperty("osmode", int(row.mode));
        connect(button, &QToolButton::clicked, this, [bit = modeBit(row.mode)](bool checked) {
            setSnapModeBits(checked ? snapModeBits() | bit : snapModeBits() & ~bit);
        });
        layout->addWidget(button);
    }
    refreshChecks();
    getIqApplication()->registerSharedObject(RefreshEvent::appvarChanged, this);
}

void WfSnapBarWidget::refreshChecks() {
    for (QToolButton* button : findChildren<QToolButton*>())
        button->setChecked(snapModeBits() & modeBit(OdDb::OsnapMode(button->property("osmode").toInt())));
}

void WfSnapBarWidget::refresh(const QString&, const QString& argument) {
    if (argument == u"osmode")
        refreshChecks();
}
