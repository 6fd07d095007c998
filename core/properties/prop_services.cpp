/*
 * Shows message boxes for commands and ties the service to the command context class for as long
 * as `registration` is set. messageBox() picks the icon from the title as it was passed, and only
 * then translates title, text and labels.
 */
#include "core/properties/prop_services.h"

#include "core/services/extension_registration.h"
#include "core/services/iq_application.h"
#include "core/services/iq_console.h"
#include "kit/ed/command_context.h"

#include <QCoreApplication>
#include <QMessageBox>
#include <QPushButton>

namespace {

std::optional<ExtensionRegistration> registration;

// The name goes in after the lookup, so the texts to translate must contain "%ls" itself.
QString translated(const QString& text) {
    return QCoreApplication::translate("WfPropertyTr", text.toUtf8())
        .replace("%ls", getIqApplication()->applicationBaseName());
}

// The first match wins: "Warning: are you sure?" gets the warning icon and not the question mark.
QMessageBox::Icon iconFor(const QString& title) {
    if (title.contains("error", Qt::CaseInsensitive))
        return QMessageBox::Critical;
    if (title.contains("warning", Qt::CaseInsensitive))
        return QMessageBox::Warning;
    return title.contains("are you", Qt::CaseInsensitive) ? QMessageBox::Question : QMessageBox::Information;
}

} // namespace

bool OdPropServices::hasPendingInput(const OdDbCommandContext& context) const {
    const IqConsole* console = getIqConsole();
    // Without a console no input can be pending.
    return console && console->hasPendingInput(context);
}

QString OdPropServices::openDialog(const QString&) {
    return {};
}

int OdPropServices::messageBox(const QString& title, const QString& text, const QStringList& labels) const {
    QMessageBox box(iconFor(title), translated(title), translated(text), QMessageBox::NoButton, dialogParent());
    // Otherwise Qt could take a text with angle brackets for markup.
    box.setTextFormat(Qt::PlainText);
    QList<QAbstractButton*> buttons;
    for (const QString& label : labels.isEmpty() ? QStringList(QT_TRANSLATE_NOOP("WfPropertyTr", "关闭")) : labels) {
        // The mark is cut off before translation: "~Yes" is looked up as "Yes".
        const bool isDefault = label.startsWith('~');
        QPushButton* button = box.addButton(translated(label.mid(isDefault ? 1 : 0)), QMessageBox::ActionRole);
        if (isDefault)
            box.setDefaultButton(button);
        // The box may arrange its buttons by the platform's habits; this list keeps the order of
        // the labels.
        buttons << button;
    }
    box.exec();
    return buttons.indexOf(box.clickedButton());
}

void registerPropServices() {
    if (!registration)
        registration.emplace(OdPropServices::desc(), odCreate<OdPropServices>(), OdEdCommandContext::desc());
}

void unregisterPropServices() {
    registration.reset();
}
