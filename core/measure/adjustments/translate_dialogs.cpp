/*
 * Provides the two windows through which a translation gets its target. The first merely holds the
 * choice between picking and typing, and reports changes and its closing by signals. The second
 * turns two typed coordinates into a world point, which confirm() stores only after both fields
 * could be read.
 */
#include "core/measure/adjustments/translate_dialogs.h"

#include "core/services/text_helpers.h"
#include "core/view/point_formatter.h"
#include "core/widgets/button_group.h"
#include "core/widgets/dpi_adaptation.h"
#include "core/widgets/label_button.h"
#include "core/widgets/message_boxes.h"
#include "kit/db/database.h"
#include "kit/db/units_formatter.h"
#include "kit/ge/matrix.h"

#include <QComboBox>
#include <QGridLayout>
#include <QLineEdit>
#include <QRadioButton>

WfTranslateDrawingOptionDialog::WfTranslateDrawingOptionDialog() : m_picked(new QRadioButton(tr("图上指定目标点"))) {
    setWindowTitle(tr("平移图纸"));
    m_picked->setChecked(true);
    auto* choices = new QVBoxLayout(this);
    for (QRadioButton* button : {m_picked, new QRadioButton(tr("手工输入目标点"))}) {
        button->setFocusPolicy(Qt::NoFocus);
        choices->addWidget(button);
    }
    // Buttons under one parent exclude each other, so this one toggles at each switch, in either
    // direction. Connecting the second as well would send the signal twice.
    connect(m_picked, &QRadioButton::toggled, this, &WfTranslateDrawingOptionDialog::sigModeChanged);
}

bool WfTranslateDrawingOptionDialog::isManualInput() const {
    return !m_picked->isChecked();
}

// The event is left accepted, so the window does close; the signal lets the command end along with
// it.
void WfTranslateDrawingOptionDialog::closeEvent(QCloseEvent*) {
    emit sigClosed();
}

WfInputCoordDialog::WfInputCoordDialog(OdDbDatabase* database, QWidget* parent)
    : WfDialog(parent), m_database(database), m_system(new QComboBox), m_x(new QLineEdit("0.0")),
      m_y(new QLineEdit("0.0")) {
    setWindowTitle(tr("平移图纸"));
    m_system->addItems({tr("WCS坐标"), tr("UCS坐标")});
    // The status bar speaks of these.
    if (!database->ucsToWorld().isIdentity())
        m_system->setCurrentIndex(1);

    auto* grid = new QGridLayout;
    const std::pair<QString, QWidget*> rows[] = {
        {tr("坐标类型："), m_system}, {tr("坐标X："), m_x}, {tr("坐标Y："), m_y}};
    int row = 0;
    for (const auto& [label, field] : rows) {
        grid->addWidget(new QLabel(label), row, 0);
        grid->addWidget(field, row++, 1);
    }
    auto* advice =
        wrappedLabel(tr("注：建议使用WCS坐标，即使是同一张图纸的UCS坐标系也可能因为制图需要而发生变化。坐标可使用坐标"
                        "标注功能获得。"));

    auto* column = new QVBoxLayout(this);
    column->addWidget(new QLabel(tr("请输入要平移图纸的目标点坐标：")));
    column->addLayout(grid);
    column->addWidget(advice);
    column->addStretch();
    column->addWidget(new WfButtonGroup(*this, [this] { confirm(); }));
    resize(scaledSize(parent, {400, 240}));
    m_x->setFocus();
}

// Stops at the first field that can't be read and leaves the dialog open. m_point then keeps its
// former value.
void WfInputCoordDialog::confirm() {
    const OdDbUnitsFormatter units(*m_database);
    OdGePoint3d typed;
    for (const auto& [field, coordinate] : {std::pair(m_x, &typed.x), {m_y, &typed.y}}) {
        const QString text = field->text().trimmed();
        // Done ahead of the checks, so that after a message the cursor is already in the field to
        // be corrected.
        field->setFocus();
        if (text.isEmpty())
            return showInformationMessage(tr("请输入坐标值！"));
        try {
            // A plain number is taken as it stands. Other text goes to the drawing's units
            // formatter, whose OdError becomes the message below.
            const std::optional<double> number = typedNumber(text);
            *coordinate = number ? *number : units.unformatLinear(text);
        } catch (const OdError&) {
            return showInformationMessage(tr("请输入正确的坐标值！"));
        }
    }
    // Index 1 is the user coordinate system, by the order of addItems() in the constructor; change
    // both together. Such a point is converted, while one typed in world coordinates is stored
    // unchanged.
    m_point = m_system->currentIndex() == 1 ? WfPointFormatter(m_database).fromUserPoint(typed) : typed;
    accept();
}
