/*
 * Picks, builds and fills the editor widget for a property, going by its type, its step, whether
 * its value is mixed and where the editor stands. createPropControl() makes the widget and has
 * updatePropControl() fill it, which can also be called again later to show a new state. The
 * user's edits come back through queued connections that end in notifyParent(). The functions that
 * ask for a folder or a colour run a modal dialog, during which the parent, and the dialog with
 * it, may be destroyed; hence the QPointers.
 */
#include "core/properties/dialogs/property_controls.h"

#include "core/properties/dialogs/file_dialog_control_p.h"
#include "core/properties/dialogs/property_texts.h"
#include "core/services/exception_guard.h"
#include "core/services/iq_console.h"
#include "core/services/prop_services.h"
#include "core/widgets/dialog.h"
#include "core/widgets/value_inputs.h"

#include <QCheckBox>
#include <QColorDialog>
#include <QFileDialog>
#include <QHBoxLayout>
#include <QLineEdit>
#include <QPainter>
#include <QPointer>
#include <QPushButton>
#include <QRadioButton>
#include <QSignalBlocker>

namespace {

// Stands for "no limit" in spin boxes for real numbers, which need a finite range.
constexpr double kLargestNumber = 1e100;

/// Buttons, check boxes and radio buttons.
template <class Button> class ButtonControl : public Button, public IqPropControl {
public:
    ButtonControl(const QString& text, QWidget* parent) : Button(text, parent) {
        // setChecked() emits toggled() but not clicked(), so that setValue() doesn't count as an
        // edit.
        QObject::connect(
            this, &QAbstractButton::clicked, this, [this] { notifyParent(); }, Qt::QueuedConnection);
    }

    // A button that can't be checked has no state, and reports true.
    QString value() const override { return propertyText(!this->isCheckable() || this->isChecked()); }
    void setValue(const QString& value) override {
        // QVariant reads an empty text, "0" and "false" in any case as false, and other texts as
        // true.
        if (this->isCheckable())
            this->setChecked(QVariant(value).toBool());
    }
};

using OdqPropControlButton = ButtonControl<QPushButton>;
using OdqPropControlCheckBox = ButtonControl<QCheckBox>;
using OdqPropControlRadioButton = ButtonControl<QRadioButton>;

class OdqPropControlLineEdit : public QLineEdit, public IqPropControl {
public:
    explicit OdqPropControlLineEdit(QWidget* parent) : QLineEdit(parent) {
        connect(
            this, &QLineEdit::editingFinished, this, [this] { notifyParent(); }, Qt::QueuedConnection);
    }

    QString value() const override { return text(); }
    void setValue(const QString& value) override { setText(value); }
};

class OdqPropControlSpinBox : public WfIntSpinBox, public IqPropControl {
public:
    OdqPropControlSpinBox(const WfPropertyItem& item, int step, QWidget* parent) : WfIntSpinBox(parent) {
        constexpr int kSmallest = std::numeric_limits<int>::min(), kLargest = std::numeric_limits<int>::max();
        const int low = int(item.number("min", kSmallest)), high = int(item.number("max", kLargest));
        const int value = item.content.value.toInt();
        // A spin box clamps what it is set to, so limits that exclude the present value are
        // dropped rather than change it by showing it: with min 0, max 10 and value 15 the range
        // is that of int, and 15 stays. Limits that are equal or swapped are dropped too.
        const bool isInside = low < high && low <= value && value <= high;
        setRange(isInside ? low : kSmallest, isInside ? high : kLargest);
        setSingleStep(step);
        connect(
            this, &QSpinBox::editingFinished, this, [this] { notifyParent(); }, Qt::QueuedConnection);
    }

    // The qualified call gets the number, as the plain name is this override.
    QString value() const override { return QString::number(QSpinBox::value()); }
    void setValue(const QString& value) override { QSpinBox::setValue(value.toInt()); }
};

class OdqPropControlDoubleSpinBox : public WfDoubleSpinBox, public IqPropControl {
public:
    OdqPropControlDoubleSpinBox(const WfPropertyItem& item, double step, QWidget* parent) : WfDoubleSpinBox(parent) {
        // The box rounds to this many decimals: 0.12345678901 is held as 0.123456789. The text
        // that was given is therefore kept beside it.
        constexpr int kKeptDecimals = 10;
        const double low = item.number("min", -kLargestNumber), high = item.number("max", kLargestNumber);
        const double value = item.content.value.toDouble();
        const bool isInside = low <= value && value <= high && low < high;
        setDecimals(kKeptDecimals);
        setRange(isInside ? low : -kLargestNumber, isInside ? high : kLargestNumber);
        setSingleStep(step);
        connect(
            this, &QDoubleSpinBox::editingFinished, this, [this] { notifyParent(); }, Qt::QueuedConnection);
    }

    /// The very text that was given, unless the user has changed the number.
    QString value() const override {
        // An exact comparison is right here, since both numbers come from the box. An untouched
        // "1.50" goes back as "1.50", not as "1.5".
        return QDoubleSpinBox::value() == m_number ? m_text : QVariant(QDoubleSpinBox::value()).toString();
    }
    void setValue(const QString& value) override {
        QDoubleSpinBox::setValue(value.toDouble());
        m_text = value;
        // Read back from the box, which may have rounded or clamped the number; compared with the
        // raw number, an untouched box could seem edited.
        m_number = QDoubleSpinBox::value();
    }

protected:
    // Shows up to 15 significant digits without trailing zeros, so that 2.5 isn't padded to ten
    // decimals.
    QString textFromValue(double value) const override { return locale().toString(value, 'g', 15); }

private:
    QString m_text;
    double m_number = 0;
};

class OdqPropControlComboBox : public WfComboBox, public IqPropControl {
public:
    OdqPropControlComboBox(bool isEditable, QWidget* parent) : WfComboBox(parent) {
        setEditable(isEditable);
        const auto notify = [this] { notifyParent(); };
        // activated() comes from the user's choice alone, while currentIndexChanged() would also
        // report setValue() and setItems().
        connect(this, QOverload<int>::of(&QComboBox::activated), this, notify, Qt::QueuedConnection);
        if (isEditable)
            connect(lineEdit(), &QLineEdit::editingFinished, this, notify, Qt::QueuedConnection);
    }

    QString value() const override { return currentText(); }
    void setValue(const QString& value) override {
        // A text that isn't in the list gives -1 and so no selection; value() is then empty unless
        // the box is editable.
        setCurrentIndex(findText(value, Qt::MatchFixedString | Qt::MatchCaseSensitive));
        // Has to follow setCurrentIndex(), which overwrites the edited text.
        if (isEditable())
            setEditText(value);
    }
    void setItems(const QStringList& texts, const QStringList& icons) override {
        clear();
        addItems(texts);
        // Icons belong to the texts by position. Texts beyond the last icon have none, and surplus
        // icons are ignored.
        for (int row = 0; row < icons.size(); ++row)
            setItemIcon(row, propertyIcon(icons[row]));
    }
};

/// Offers named colours, and as its last entry the dialog for all others.
class OdqPropControlOdColor : public WfComboBox, public IqPropControl {
public:
    explicit OdqPropControlOdColor(QWidget* parent) : WfComboBox(parent) {
        connect(
            this, QOverload<int>::of(&QComboBox::activated), this, [this] { choose(); }, Qt::QueuedConnection);
    }

    QString value() const override { return m_color; }
    void setValue(const QString& color) override {
        m_color = color;
        // A colour missing from the list goes in before the last entry, which must stay last
        // because choose() knows it by its position: with three entries the new one gets index 2.
        if (findText(color) < 0)
            insertItem(qMax(count() - 1, 0), colorTextIcon(color), color);
        setItemIcon(count() - 1, colorTextIcon(color));
        setCurrentIndex(findText(color));
    }
    void setItems(const QStringList& texts, const QStringList&) override {
        clear();
        for (const QString& text : texts)
            addItem(colorTextIcon(text), text);
    }

private:
    void choose() {
        if (currentIndex() != count() - 1) {
            m_color = currentText();
            return notifyParent();
        }
        // The last entry is no colour itself, so the selection returns to the present one, where
        // it stays if the user gives up.
        setCurrentIndex(findText(m_color));
        const QPointer<OdqPropControlOdColor> self(this);
        const std::optional<OdCmEntityColor> chosen = showColorIndexDialog(colorFromText(m_color), this);
        // The dialog runs an event loop in which this control may be deleted; after that no member
        // may be touched.
        if (!self)
            return;
        if (chosen)
            setValue(entityColorText(*chosen));
        // Also sent when the user gave up, with the old colour: in a table this commits and closes
        // the cell editor.
        notifyParent();
    }

    QString m_color;
};

class OdqPropControlColorref : public QPushButton, public IqPropControl {
public:
    explicit OdqPropControlColorref(QWidget* parent) : QPushButton(parent) {
        connect(
            this, &QPushButton::clicked, this, [this] { pickColor(); }, Qt::QueuedConnection);
    }

    QString value() const override { return m_color; }
    void setValue(const QString& value) override {
        m_color = value;
        update();
    }

protected:
    // Replaces the whole drawing of the button, which therefore has no frame and no text, just the
    // colour.
    void paintEvent(QPaintEvent*) override { QPainter(this).fillRect(rect(), colorOfColorRef(m_color)); }

private:
    void pickColor() {
        const QPointer<OdqPropControlColorref> self(this);
        const std::optional<QString> chosen = askColorRef(m_color, this);
        // Giving up needs no notice here, as this control isn't used in cells and there is no cell
        // editor to close.
        if (!self || !chosen)
            return;
        setValue(*chosen);
        notifyParent();
    }

    QString m_color;
};

class OdqPropControlFolder : public QWidget, public IqPropControl {
public:
    explicit OdqPropControlFolder(QWidget* parent)
        : QWidget(parent), m_edit(new QLineEdit), m_button(new QPushButton("...")) {
        // The layout makes both widgets children of this one, which then deletes them.
        auto* layout = new QHBoxLayout(this);
        layout->setContentsMargins({});
        layout->addWidget(m_edit, 4);
        layout->addWidget(m_button, 1);
        connect(
            m_button, &QPushButton::clicked, this, [this] { selectDirectory(); }, Qt::QueuedConnection);
        connect(
            m_edit, &QLineEdit::editingFinished, this, [this] { notifyParent(); }, Qt::QueuedConnection);
    }

    QString value() const override { return m_edit->text(); }
    void setValue(const QString& value) override { m_edit->setText(value); }

private:
    void selectDirectory() {
        const QPointer<OdqPropControlFolder> self(this);
        const std::optional<QString> chosen = askFolder(m_edit->text(), this);
        if (!self || !chosen)
            return;
        // Setting the text doesn't emit editingFinished(), so the notice has to be given by hand.
        setValue(*chosen);
        notifyParent();
    }

    QLineEdit* m_edit;
    QPushButton* m_button;
};

/// A picture as large as itself, or the name where there is none.
QWidget* createPictureButton(const WfPropertyItem& item, QWidget* parent) {
    const QPixmap picture(item.picture());
    auto* button = new OdqPropControlButton(picture.isNull() ? item.content.name : QString(), parent);
    button->setToolTip(item.content.comment);
    if (!picture.isNull()) {
        button->setIcon(propertyIcon(item.picture()));
        button->setIconSize(picture.size());
        button->setFixedSize(picture.size());
    }
    // Without this attribute the button keeps no state, and its value() is true.
    button->setCheckable(item.content.extraAttributes.value("checkable").compare("true", Qt::CaseInsensitive) == 0);
    return button;
}

QWidget* createNumberControl(const WfPropertyItem& item, QWidget* parent) {
    const bool isWhole = item.content.type == PropertyType::integer;
    // The step decides on the editor. Without one, a whole number gets 1 and a spin box, other
    // numbers get 0 and a line edit. The sign is ignored.
    const double step = std::abs(item.number("step", isWhole ? 1 : 0));
    // A whole step below 1 would turn into 0 in the cast to int, and one above the largest int
    // wouldn't fit. So 0.5 leads to a line edit, while 2.7 passes and counts as 2.
    if (step == 0 || (isWhole && (step < 1 || step > std::numeric_limits<int>::max())))
        return new OdqPropControlLineEdit(parent);
    if (isWhole)
        return new OdqPropControlSpinBox(item, int(step), parent);
    return new OdqPropControlDoubleSpinBox(item, step, parent);
}

QWidget* createControl(const WfPropertyItem& item, PropControlPlace place, QWidget* parent) {
    using namespace PropertyType;
    const int type = item.content.type;
    const QString& name = item.content.name;
    if (type == image)
        return nullptr;
    // Comes before the test for mixed values, so that a mixed colour keeps the list of colours.
    if (type == entityColor)
        return new OdqPropControlOdColor(parent);
    // Comes before the choice by type, since a spin box would turn a text that is no number into
    // 0.
    if (item.isMixed())
        return new OdqPropControlComboBox(true, parent);
    switch (type) {
    case angle:
    case distance:
    case real:
    case integer: return createNumberControl(item, parent);
    case combo:
    case linetype:
    case lineweight:
    case transparency: return new OdqPropControlComboBox(false, parent);
    default: break;
    }
    // Types missing here and above get a line edit. A new type that is edited by clicks has to be
    // added both here and to the last switch.
    const bool isClicked = type == boolean || type == boolPictured || type == button || type == radio ||
                           type == folder || type == colorRef || type == fileDialog || type == tree || type == palette;
    if (!isClicked)
        return new OdqPropControlLineEdit(parent);
    // In a table the delegate itself handles clicks on booleans, folders and colours.
    if (place == PropControlPlace::Cell)
        return nullptr;
    switch (type) {
    case boolean: return new OdqPropControlCheckBox(name, parent);
    case boolPictured: return createPictureButton(item, parent);
    case button: return new OdqPropControlButton(name, parent);
    case radio: return new OdqPropControlRadioButton(name, parent);
    case folder: return new OdqPropControlFolder(parent);
    case colorRef: return new OdqPropControlColorref(parent);
    case fileDialog: return new OdqPropControlFileDialog(item, parent);
    // Trees and palettes end up here, so callers must expect null in a pane as well.
    default: return nullptr;
    }
}

/// What is offered where neither the property nor its owner has a list.
QStringList standardValues(int type) {
    switch (type) {
    case PropertyType::entityColor: return colorTexts();
    case PropertyType::linetype: return linetypeNames(getIqConsole() ? getIqConsole()->currentDatabase() : nullptr);
    case PropertyType::lineweight: return lineweightTexts();
    case PropertyType::transparency: return transparencyTexts();
    default: return {};
    }
}

} // namespace

QWidget* createPropControl(const WfPropertyModel& model, const WfPropertyItem& item, PropControlPlace place,
                           QWidget* parent) {
    QWidget* control = createControl(item, place, parent);
    if (control)
        updatePropControl(*control, model, item);
    return control;
}

// The control must come from createPropControl(), because the result of propControlOf() is used
// without a test for null.
void updatePropControl(QWidget& control, const WfPropertyModel& model, const WfPropertyItem& item) {
    // Blocks the control itself but not its children. The line edit inside a folder control needs
    // no blocking, as setText() emits no editingFinished().
    const QSignalBlocker noEdit(control);
    QStringList values, icons;
    if (qobject_cast<QComboBox*>(&control)) {
        // An empty list counts as none, and the standard one takes its place.
        if (!model.propertyValues(item, values, icons) || values.isEmpty())
            values = standardValues(item.content.type);
        // The items have to come before the value, because setItems() clears the box and the
        // selection with it.
        propControlOf(&control)->setItems(values, icons);
    }
    propControlOf(&control)->setValue(item.content.value);
    control.setEnabled(!item.isLocked());
}

IqPropControl* propControlOf(QWidget* widget) {
    // QWidget and IqPropControl are unrelated bases, so only a dynamic_cast gets from one to the
    // other. Null, or a widget that is no such control, gives null.
    return dynamic_cast<IqPropControl*>(widget);
}

std::optional<QString> askFolder(const QString& folder, QWidget* parent) {
    const QPointer<QFileDialog> dialog = new QFileDialog(parent, {}, folder);
    dialog->setFileMode(QFileDialog::Directory);
    dialog->setOption(QFileDialog::ShowDirsOnly);
    std::optional<QString> chosen;
    // The second test of the pointer comes after the run, when the dialog may have gone with its
    // parent. Deleting the null pointer below then does nothing.
    if (execFromEditor(*dialog) && dialog && !dialog->selectedFiles().isEmpty())
        chosen = dialog->selectedFiles().first();
    delete dialog;
    return chosen;
}

std::optional<QString> askColorRef(const QString& color, QWidget* parent) {
    const QPointer<QColorDialog> dialog = new QColorDialog(colorOfColorRef(color), parent);
    std::optional<QString> chosen;
    // selectedColor() is the colour that was accepted, and has to be read before the dialog is
    // deleted.
    if (execFromEditor(*dialog) && dialog)
        chosen = colorRefText(dialog->selectedColor());
    delete dialog;
    return chosen;
}

bool execFromEditor(QDialog& dialog) {
    // Stays false when the run ends without a result, which callers then treat as giving up.
    bool isAccepted = false;
    guarded([&] { isAccepted = execDialog(dialog) == QDialog::Accepted; });
    return isAccepted;
}
