#include "core/mainwindow/settings_panels.h"

#include "core/host/host_services.h"
#include "core/quantity/marks/mark_manager.h"
#include "core/selection/snap_modes.h"
#include "core/services/iq_console.h"
#include "core/services/iq_view.h"
#include "core/services/iq_view_system.h"
#include "core/services/options.h"
#include "core/services/refresh_events.h"
#include "core/widgets/height_inputs.h"
#include "core/widgets/multi_check_combo_box.h"
#include "core/widgets/style_pickers.h"
#include "core/widgets/theme_icon.h"

#include <QBoxLayout>
#include <QButtonGroup>
#include <QCheckBox>
#include <QGuiApplication>
#include <QPushButton>
#include <QRadioButton>
#include <QScopeGuard>
#include <QScrollArea>
#include <QToolButton>

namespace {

constexpr int kRowIndent = 20;
constexpr int kControlWidth = 180;

void switchDisplay(void (IqViewSystem::*setter)(OdDbDatabase*, bool), OdDbDatabase* drawing, bool on) {
    IqViewSystem* views = getIqViewSystem();
    if (!views)
        return;
    QGuiApplication::setOverrideCursor(Qt::WaitCursor);
    const auto restore = qScopeGuard(&QGuiApplication::restoreOverrideCursor);
    (views->*setter)(drawing, on);
}

void showBackgroundEverywhere(const QColor& color) {
    for (OdDbDatabase* drawing : getIqConsole()->openDatabases()) {
        if (IqView* view = viewOf(drawing)) {
            view->setBackgroundColor(color, false);
            view->updateLayoutTabs();
            view->renderWidget()->repaint();
        }
    }
}

QCheckBox* snapModeBox(const QString& text, OdDb::OsnapMode mode) {
    auto* box = new QCheckBox(text);
    box->setProperty("osmode", int(mode));
    box->setChecked(snapModeBits() & modeBit(mode));
    QObject::connect(box, &QCheckBox::toggled, [bit = modeBit(mode)](bool on) {
        setSnapModeBits(on ? snapModeBits() | bit : snapModeBits() & ~bit);
    });
    return box;
}

/// So that what follows them in their rows lines up.
void giveEqualWidths(const QList<QWidget*>& widgets) {
    int width = 0;
    for (const QWidget* widget : widgets) {
        widget->ensurePolished();
        width = std::max(width, widget->sizeHint().width());
    }
    for (QWidget* widget : widgets)
        widget->setMinimumWidth(width);
}

QSpinBox* apertureBox() {
    OdqServices* services = getIqApplication()->hostServices();
    auto* box = new WfIntSpinBox;
    box->setObjectName("APERTURE");
    box->setRange(1, 50);
    box->setValue(services->variable("APERTURE").getInt16());
    QObject::connect(box, qOverload<int>(&QSpinBox::valueChanged), [services](int pixels) {
        services->setVariable("APERTURE", OdResBuf(OdResBuf::kRtInt16, int16_t(pixels)));
    });
    return box;
}

} // namespace

WfSettingsPanel::WfSettingsPanel(WfOptions& options) : m_options(options), m_rows(new QVBoxLayout) {
    auto* content = new QWidget;
    content->setObjectName("scrollAreaWidgetContents");
    auto* contentLayout = new QVBoxLayout(content);
    contentLayout->setContentsMargins(16, 4, 16, 8);
    contentLayout->addLayout(m_rows);
    contentLayout->addStretch();

    auto* area = new QScrollArea;
    area->setObjectName("SettingsPage");
    area->setWidgetResizable(true);
    area->setWidget(content);
    auto* layout = new QVBoxLayout(this);
    layout->setMargin(0);
    layout->addWidget(area);
}

void WfSettingsPanel::addCaption(const QString& text) {
    auto* caption = new QLabel(text);
    caption->setObjectName("Caption");
    caption->setIndent(0);
    m_rows->addWidget(caption);
}

void WfSettingsPanel::addRow(std::initializer_list<QWidget*> controls) {
    auto* row = new QHBoxLayout;
    row->setContentsMargins(kRowIndent, 0, 0, 0);
    for (QWidget* control : controls)
        row->addWidget(control);
    row->addStretch();
    m_rows->addLayout(row);
}

QWidget* WfSettingsPanel::addNote(const QString& text) {
    auto* note = new QLabel(text);
    note->setObjectName("Note");
    note->setWordWrap(true);
    note->setIndent(kRowIndent);
    m_rows->addWidget(note);
    return note;
}

QCheckBox* WfSettingsPanel::checkBox(const QString& text, const QString& key) {
    auto* box = new QCheckBox(text);
    box->setObjectName(key);
    box->setChecked(m_options.value(key).toBool());
    connect(box, &QCheckBox::toggled, this, [this, key](bool on) { m_options.setValue(key, on); });
    return box;
}

WfColorLabel* WfSettingsPanel::swatch(const QString& key) {
    auto* label = new WfColorLabel;
    label->setObjectName(key);
    label->setSwatchColor(m_options.value(key).value<QColor>());
    connect(label, &WfColorLabel::color_changed, this,
            [this, key](const QColor& color) { m_options.setValue(key, color); });
    return label;
}

WfDrawingSettingsPanel::WfDrawingSettingsPanel(OdDbDatabase* drawing, WfOptions& options) : WfSettingsPanel(options) {
    QCheckBox* fills = checkBox(tr("显示填充"), "FillAreaEnabled");
    connect(fills, &QCheckBox::toggled,
            [drawing](bool on) { switchDisplay(&IqViewSystem::setFillDisplay, drawing, on); });
    addCaption(tr("填充"));
    addRow({fills});

    QCheckBox* weights = checkBox(tr("显示线宽"), "LineWeightEnabled");
    connect(weights, &QCheckBox::toggled,
            [drawing](bool on) { switchDisplay(&IqViewSystem::setLineWeightDisplay, drawing, on); });
    addCaption(tr("线宽"));
    addRow({weights});

    WfColorLabel* background = swatch("BackgroundColor");
    connect(background, &WfColorLabel::color_changed, showBackgroundEverywhere);
    addCaption(tr("背景颜色"));
    addRow({background});
}

struct WfMeasureSettingPanel::HeightChoice {
    QString automaticText;
    QString manualText;
    QString automaticKey;
    QString heightKey;
    void (WfMeasureSettingPanel::*pickSignal)();
};

WfMeasureSettingPanel::WfMeasureSettingPanel(WfOptions& options, WfQuantityMarkManager& marks)
    : WfSettingsPanel(options) {
    const QString onlyThisDrawing = tr("注：该设置仅适用于当前图纸。");
    QList<QWidget*> captions;
    const auto addField = [&](const QString& caption, QWidget* control) {
        auto* label = new QLabel(caption);
        captions << label;
        control->setFixedWidth(kControlWidth);
        addRow({label, control});
    };

    addCaption(tr("文字高度"));
    addHeightChoice({tr("自动计算文字高度"), tr("手动设置文字高度"), "_autoth_", "_theight_",
                     &WfMeasureSettingPanel::pickTextHeightRequested},
                    marks);
    addNote(onlyThisDrawing);

    addCaption(tr("个数测量"));
    addHeightChoice({tr("自动计算图形高度"), tr("手动设置图形高度"), "_autolh_", "_lgheight_",
                     &WfMeasureSettingPanel::pickLegendHeightRequested},
                    marks);
    addNote(onlyThisDrawing);
    addField(tr("透明度："), transparencySlider());
    addRow({checkBox(tr("显示文字标记"), "_gtvisible_")});
    addField(tr("文字组成："), labelContentBox());
    addField(tr("文字颜色："), swatch("_gtcolor_"));
    addNote(onlyThisDrawing);

    addCaption(tr("其他"));
    addRow({checkBox(tr("测量时自动打开属性框"), "AutoShowPropertyPanel")});
    addField(tr("长度测量显示单位："), lengthUnitBox());

    giveEqualWidths(captions);
    giveEqualWidths(m_manualChoices);
}

void WfMeasureSettingPanel::addHeightChoice(const HeightChoice& choice, WfQuantityMarkManager& marks) {
    auto* automatic = new QRadioButton(choice.automaticText);
    auto* manual = new QRadioButton(choice.manualText);
    auto* group = new QButtonGroup(this);
    group->addButton(automatic);
    group->addButton(manual);
    automatic->setObjectName(choice.automaticKey);
    (m_options.value(choice.automaticKey).toBool() ? automatic : manual)->setChecked(true);

    auto* height = new WfHeightSpinBox;
    height->setObjectName(choice.heightKey);
    height->setValue(marks.heightOfNewMarks(choice.heightKey));
    const auto storeHeight = [this, height, key = choice.heightKey] { m_options.setValue(key, height->value()); };
    connect(height, qOverload<double>(&QDoubleSpinBox::valueChanged), this, storeHeight);
    connect(automatic, &QRadioButton::toggled, this, [this, storeHeight, key = choice.automaticKey](bool on) {
        storeHeight();
        m_options.setValue(key, on);
    });

    auto* pick = new QPushButton(tr("去图纸中设定"));
    pick->setObjectName("pick" + choice.heightKey);
    pick->setAutoDefault(false);
    connect(pick, &QPushButton::clicked, this, choice.pickSignal);

    addRow({automatic});
    addRow({manual, height, pick});
    m_manualChoices << manual;
}

QWidget* WfMeasureSettingPanel::transparencySlider() {
    auto* slider = new WfTSlider(100, 0, qRound(m_options.value("_lgtrans_").toDouble() * 100), Qt::Horizontal, "%");
    connect(slider, &WfTSlider::valueChanged, this,
            [this](int percent) { m_options.setValue("_lgtrans_", percent / 100.0); });
    return slider;
}

QWidget* WfMeasureSettingPanel::labelContentBox() {
    auto* box = new WfMultiCheckComboBox;
    box->setLabelContentItems(m_options.value("_gtflags_").toInt(), 0);
    connect(box, qOverload<int>(&QComboBox::activated), this,
            [this, box] { m_options.setValue("_gtflags_", box->checkedValue()); });
    return box;
}

QWidget* WfMeasureSettingPanel::lengthUnitBox() {
    auto* box = new WfComboBox;
    box->setObjectName("LengthDisplayUnit");
    box->addItems({"m", "mm"});
    box->setCurrentIndex(m_options.value("LengthDisplayUnit") == 1 ? 1 : 0);
    connect(box, qOverload<int>(&QComboBox::currentIndexChanged), this, [this](int unit) {
        m_options.setValue("LengthDisplayUnit", unit);
        getIqApplication()->refresh(RefreshEvent::unitChanged);
    });
    return box;
}

WfSnapSettingsPanel::WfSnapSettingsPanel() : WfSettingsPanel(*WfOptions::instance()) {
    addCaption(tr("捕捉设置"));
    addRow({snapModeBox(tr("端点"), OdDb::kOsModeEnd)});
    addRow({snapModeBox(tr("中点"), OdDb::kOsModeMid)});
    addRow({snapModeBox(tr("圆心"), OdDb::kOsModeCen)});
    addRow({snapModeBox(tr("交点"), OdDb::kOsModeIntersec)});
    addRow({snapModeBox(tr("垂点"), OdDb::kOsModePerp)});
    addRow({snapModeBox(tr("最近点"), OdDb::kOsModeNear)});

    addCaption(tr("捕捉范围"));
    addRow({apertureBox(), new QLabel(tr("像素"))});

    auto* help = new QToolButton;
    help->setObjectName("IconButton");
    help->setIcon(QIcon(themeIconPath("help")));
    help->setCursor(Qt::PointingHandCursor);
    addRow({checkBox(tr("鼠标移动时实时高亮显示可以选中的图形"), "RealtimePick"), help});
    QWidget* hint = addNote(tr("取消勾选后，系统不再实时检测，有助于提升性能，如遇图纸较大，比较卡顿，可关闭此选项，"
                               "鼠标点击后，仍然可以进行选中和捕捉。"));
    hint->hide();
    connect(help, &QToolButton::clicked, hint, [hint] { hint->setVisible(hint->isHidden()); });
}
