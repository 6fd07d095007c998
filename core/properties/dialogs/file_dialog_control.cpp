#include "core/host/host_dialogs.h"
#include "core/properties/dialogs/file_dialog_control_p.h"
#include "core/services/exception_guard.h"
#include "core/services/text_helpers.h"

#include <QAbstractItemView>
#include <QCompleter>
#include <QDialogButtonBox>
#include <QLineEdit>
#include <QPushButton>

OdqPropControlFileDialog::OdqPropControlFileDialog(const WfPropertyItem& item, QWidget* parent)
    : QFileDialog(parent), m_filter(item.content.extraAttributes.value("filters")) {
    setWindowFlags(Qt::Widget);
    setOption(QFileDialog::DontUseNativeDialog);
    setFileMode(QFileDialog::ExistingFile);
    setSizeGripEnabled(false);
    prepareToOpen(*this, {}, m_filter);
    // A dialog moves itself to the middle of its parent unless it was moved before.
    setAttribute(Qt::WA_Moved);
    if (const QString accept = item.content.extraAttributes.value("acceptname"); !accept.isEmpty())
        setLabelText(QFileDialog::Accept, translatePropertyCaption(accept));
    if (const auto* buttons = findChild<QDialogButtonBox*>())
        buttons->button(QDialogButtonBox::Cancel)->hide();
    show();
}

void OdqPropControlFileDialog::done(int result) {
    if (result != Accepted) {
        if (auto* outer = qobject_cast<QDialog*>(window()); outer && outer != this)
            outer->reject();
        return;
    }
    // Else the list of proposals would stay open, too.
    if (const auto* name = findChild<QLineEdit*>(); name && name->completer())
        name->completer()->popup()->hide();
    guarded([this] { m_file = takeFilesToOpen(*this, m_filter).paths.first(); });
    QMetaObject::invokeMethod(
        this, [this] { notifyParent(); }, Qt::QueuedConnection);
}
