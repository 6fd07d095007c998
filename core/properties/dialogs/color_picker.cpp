#include "core/properties/dialogs/property_controls.h"
#include "core/properties/dialogs/property_texts.h"
#include "core/widgets/property_dialog.h"

#include <QColorDialog>
#include <QCoreApplication>
#include <QLabel>
#include <QLineEdit>
#include <QTabWidget>

namespace {

struct WfPropertyTr {
    Q_DECLARE_TR_FUNCTIONS(WfPropertyTr)
};

/// Qt's colour dialog as a page of another dialog.
class ColorPage : public QColorDialog {
public:
    explicit ColorPage(const QColor& color) : QColorDialog(color) {
        setWindowFlags(Qt::Widget);
        setOptions(QColorDialog::NoButtons | QColorDialog::DontUseNativeDialog);
        setAttribute(Qt::WA_Moved);
    }

protected:
    void done(int result) override {
        if (auto* outer = qobject_cast<QDialog*>(window()); outer && outer != this)
            outer->done(result);
    }
};

} // namespace

std::optional<OdCmEntityColor> showColorIndexDialog(std::optional<OdCmEntityColor> color, QWidget* parent) {
    const QPointer<WfPropertyDialog> dialog = new WfPropertyDialog(parent);
    dialog->setWindowTitle(WfPropertyTr::tr("选择颜色"));
    auto* pages = dialog->addWidget(new QTabWidget);

    auto* indexPage = new QWidget;
    auto* layout = new QVBoxLayout(indexPage);
    auto* label = new QLabel(WfPropertyTr::tr("颜色:\n"));
    auto* edit = new QLineEdit(color ? entityColorText(*color) : QString());
    edit->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
    label->setBuddy(edit);
    layout->addWidget(label);
    layout->addWidget(edit);
    layout->addStretch(1);
    pages->addTab(indexPage, WfPropertyTr::tr("颜色索引"));

    auto* colorPage = new ColorPage(color ? colorToQColor(*color) : QColor(Qt::white));
    pages->addTab(colorPage, WfPropertyTr::tr("颜色"));
    pages->setCurrentWidget(color && color->isByACI() ? indexPage : colorPage);
    dialog->addButtonBox(QDialogButtonBox::Ok | QDialogButtonBox::Cancel);

    std::optional<OdCmEntityColor> chosen;
    if (execFromEditor(*dialog) && dialog) {
        const QColor picked = colorPage->currentColor();
        chosen = pages->currentWidget() == indexPage
                     ? colorFromText(edit->text().trimmed())
                     : OdCmEntityColor(uint8_t(picked.red()), uint8_t(picked.green()), uint8_t(picked.blue()));
    }
    delete dialog;
    return chosen;
}
