/*
 * Keeps property dialogs under generated ids: a caller opens one, adds sources that each fill a
 * pane from XML, runs the dialog and closes it, and names it by its id throughout. An edit goes
 * from the widgets through the model to setValue() of the source, whose answer decides whether the
 * dialog ends or which sources are read again. Opening comes first and closing last, since closing
 * stores the geometry and destroys the dialog; with an unknown id the calls return false.
 */
#include "core/properties/dialogs/prop_services.h"

#include "core/properties/dialogs/property_widgets.h"
#include "core/services/extension_registration.h"
#include "core/services/iq_application.h"
#include "core/services/iq_console.h"
#include "core/services/prop_services.h"
#include "core/services/text_helpers.h"
#include "core/widgets/property_dialog.h"
#include "core/widgets/widget_geometry.h"
#include "kit/ed/command_context.h"

#include <QCoreApplication>
#include <QGroupBox>
#include <QMainWindow>
#include <QMessageBox>
#include <QPushButton>
#include <QTreeView>
#include <QUuid>

namespace {

std::optional<ExtensionRegistration> registration;

// The application's name goes in after the lookup, so the keys of the translations contain %ls and
// not the name.
QString translated(const QString& text) {
    return QCoreApplication::translate("WfPropertyTr", text.toUtf8())
        .replace("%ls", getIqApplication()->applicationBaseName());
}

// Goes by English words, so it needs the title before translation, as messageBox() passes it. The
// order counts: "Warning: error in file" gets the critical icon.
QMessageBox::Icon iconFor(const QString& title) {
    if (title.contains("error", Qt::CaseInsensitive))
        return QMessageBox::Critical;
    if (title.contains("warning", Qt::CaseInsensitive))
        return QMessageBox::Warning;
    return title.contains("are you", Qt::CaseInsensitive) ? QMessageBox::Question : QMessageBox::Information;
}

// Puts the root element around a bare fragment. A root is recognised only by its plain opening
// tag, without attributes.
QString wrapPropertyXml(const QString& xml, const QString& rootTag) {
    const QString declaration = "<?xml version=\"1.0\" encoding=\"windows-1252\"?>\n";
    const QString whole =
        xml.contains('<' + rootTag + '>') ? xml : '<' + rootTag + ">\n" + xml + "</" + rootTag + ">\n";
    return xml.contains("<?xml ") ? whole : declaration + whole;
}

/// A frame with a title, if a style asks for one.
QWidget* createPane(const QString& style, QChar separator) {
    // With ';' as separator, "a=1;Title= Size" gives a frame with the caption "Size"; the first
    // title wins. A bare "title" without '=' becomes its own caption, since left(-1) and mid(0)
    // both yield the whole part.
    for (const QString& part : style.split(separator, Qt::SkipEmptyParts)) {
        const int equals = part.indexOf('=');
        if (part.left(equals).trimmed().compare("title", Qt::CaseInsensitive) == 0)
            return new QGroupBox(translatePropertyCaption(part.mid(equals + 1).trimmed()));
    }
    return new QWidget;
}

class OdqPropDialogData;

/// A source and the pane that shows a part of it.
class OdqPropSourceData {
public:
    OdqPropSourceData(OdqPropDialogData& dialog, OdPropSource& source, const QString& path, const QString& rootTag,
                      QWidget* pane);

    OdPropSource& source() const { return m_source; }
    bool refresh(bool rebuild);

private:
    bool applyValue(const QString& path, const QString& value);

    OdqPropDialogData& m_dialog;
    // Only a reference, so the source must outlive its pane.
    OdPropSource& m_source;
    QString m_path, m_rootTag;
    WfPropertyModel m_model;
    WfPropertyWidgets* m_widgets;
};

class OdqPropDialogData {
public:
    explicit OdqPropDialogData(QWidget* parent) : dialog(parent) {}

    // A null source means all of them. The &= doesn't short-circuit, so that one failed refresh
    // doesn't keep the others from theirs. The result is false without sources, but true when
    // there are some and none matches.
    bool refreshSources(const OdPropSource* source, bool rebuild) {
        bool isDone = !sources.empty();
        for (const auto& data : sources)
            if (!source || &data->source() == source)
                isDone &= data->refresh(rebuild);
        return isDone;
    }

    // Held by pointer, because the callbacks of each model capture the address of its object,
    // which must not move when the vector grows.
    std::vector<std::unique_ptr<OdqPropSourceData>> sources;
    WfPropertyDialog dialog; ///< Dies first: its widgets use the models of the sources.
    bool isEmbedded = false;
};

OdqPropSourceData::OdqPropSourceData(OdqPropDialogData& dialog, OdPropSource& source, const QString& path,
                                     const QString& rootTag, QWidget* pane)
    : m_dialog(dialog), m_source(source), m_path(path), m_rootTag(rootTag.isEmpty() ? "Properties" : rootTag),
      m_widgets(new WfPropertyWidgets(m_model, pane)) {
    // Refreshes that the model asks for don't rebuild; that takes the Rebuild flag of a source or
    // a caller of refreshSources().
    m_model.setRefreshCallback([this] { return refresh(false); });
    m_model.setApplyCallback([this](const QString& edited, const QString& value) { return applyValue(edited, value); });
    m_model.setValuesCallback([this](const QString& edited, QStringList& values, QStringList& icons) {
        return m_source.getValues(edited, values, icons);
    });
}

bool OdqPropSourceData::refresh(bool rebuild) {
    QString xml;
    if (!m_source.getXml(xml))
        return false;
    const bool isRead = m_model.applyPropertyValue(wrapPropertyXml(xml, m_rootTag), m_path, m_rootTag);
    // Runs even if the model couldn't read the XML, so the pane follows what the model holds then.
    // Only a failing getXml() leaves the pane as it was.
    m_widgets->buildPropertyWidgets(m_path, rebuild);
    return isRead;
}

/// False also when all is done already, and the model needn't refresh the pane.
bool OdqPropSourceData::applyValue(const QString& path, const QString& value) {
    int actions = 0;
    if (!m_source.setValue(path, value, actions))
        return false;
    // Rebuild is a flag beside the action, as in RefreshAll | Rebuild, and has to be masked off or
    // no case would match.
    const bool rebuild = actions & OdPropSource::Rebuild;
    switch (actions & ~OdPropSource::Rebuild) {
    case OdPropSource::Accept: m_dialog.dialog.accept(); return false;
    case OdPropSource::Reject: m_dialog.dialog.reject(); return false;
    // Both refreshes fill the model again from within its own apply callback, so the model must
    // not rely on old items once that returns.
    case OdPropSource::RefreshSource: return !m_dialog.refreshSources(&m_source, rebuild);
    case OdPropSource::RefreshAll: return !m_dialog.refreshSources(nullptr, rebuild);
    default: return true;
    }
}

class OdPropServicesImpl : public OdPropServices {
    OD_RX_CLASS(OdPropServicesImpl, OdPropServices, "OdPropServicesImpl");

    QString openDialog(const QString& title, QObject* layout) override;
    bool pushLayout(const QString& id) override;
    bool popLayout(const QString& id) override;
    bool addSource(const QString& id, OdPropSource* source, const QString& path, const QString& rootTag,
                   const QString& style, QChar separator) override;
    bool execDialog(const QString& id) override;
    bool refreshSources(const QString& id, const OdPropSource* source, bool rebuild) override;
    bool closeDialog(const QString& id) override;
    int messageBox(const QString& title, const QString& text, const QStringList& labels) const override;
    bool hasPendingInput(const OdDbCommandContext& context) const override;

private:
    /// Null when no dialog has the id.
    OdqPropDialogData* find(const QString& id) const {
        const auto found = m_dialogs.find(id);
        return found == m_dialogs.end() ? nullptr : found->second.get();
    }
    static QString geometryKey(const QDialog& dialog);

    std::map<QString, std::unique_ptr<OdqPropDialogData>> m_dialogs;
};

// Takes the translated window title, which must be set before. With the base name "App", "App -
// Line Style" becomes "-LineStyle" and then "dlgs/LineStyle". Dialogs of which nothing remains
// share "dlgs".
QString OdPropServicesImpl::geometryKey(const QDialog& dialog) {
    QString title = dialog.windowTitle().remove(getIqApplication()->applicationBaseName()).remove('/').remove(' ');
    while (title.startsWith(':') || title.startsWith('-'))
        title.remove(0, 1);
    return title.isEmpty() ? "dlgs" : "dlgs/" + title;
}

QString OdPropServicesImpl::openDialog(const QString& title, QObject* layout) {
    const QMainWindow* mainWindow = getIqApplication()->mainWindow();
    // A dialog for a layout starts without a parent, as addWidget() hands it to the widget of that
    // layout.
    auto data = std::make_unique<OdqPropDialogData>(layout ? nullptr : callingWindow());
    data->dialog.setWindowTitle(translated(title));
    const QString id = QUuid::createUuid().toString();
    if (auto* outer = qobject_cast<QLayout*>(layout)) {
        // A QDialog is a window by default, even as a child; this makes it an ordinary widget that
        // the layout can place.
        data->dialog.setWindowFlags(Qt::Widget);
        data->isEmbedded = true;
        outer->addWidget(&data->dialog);
    } else {
        const QSize whole = mainWindow ? mainWindow->size() : QSize();
        // A main window of 1600 by 1000 gives 1200 by 500. Without one, the -1 by -1 of an empty
        // QSize ends as 0 by 0 in the integer division.
        restoreWidgetGeometry(&data->dialog, geometryKey(data->dialog), whole.width() * 3 / 4, whole.height() / 2);
    }
    m_dialogs.emplace(id, std::move(data));
    return id;
}

bool OdPropServicesImpl::pushLayout(const QString& id) {
    OdqPropDialogData* data = find(id);
    return data && data->dialog.addLayout();
}

bool OdPropServicesImpl::popLayout(const QString& id) {
    OdqPropDialogData* data = find(id);
    return data && data->dialog.popLayout();
}

bool OdPropServicesImpl::addSource(const QString& id, OdPropSource* source, const QString& path, const QString& rootTag,
                                   const QString& style, QChar separator) {
    OdqPropDialogData* data = find(id);
    if (!data || !source)
        return false;
    QWidget* pane = data->dialog.addWidget(createPane(style, separator));
    data->sources.push_back(std::make_unique<OdqPropSourceData>(*data, *source, path, rootTag, pane));
    if (data->sources.back()->refresh(false))
        return true;
    // A source whose first refresh fails leaves no trace. The pane goes before the entry, because
    // its widgets use the model that pop_back() destroys.
    delete pane;
    data->sources.pop_back();
    return false;
}

/// Only tables, trees and files have a use for much room.
void shrinkAroundFewControls(QDialog& dialog) {
    constexpr QSize kLeastSize(360, 120);
    if (dialog.findChild<QTreeView*>())
        return;
    // Taken before resize(), which keeps the top left corner and so would shift the centre.
    const QPoint centre = dialog.geometry().center();
    dialog.resize(dialog.sizeHint().expandedTo(kLeastSize));
    dialog.move(centre - dialog.rect().center());
}

bool OdPropServicesImpl::execDialog(const QString& id) {
    OdqPropDialogData* data = find(id);
    if (data && !data->isEmbedded)
        shrinkAroundFewControls(data->dialog);
    // The :: is needed, since the plain name would find this method.
    return data && ::execDialog(data->dialog) == QDialog::Accepted;
}

bool OdPropServicesImpl::refreshSources(const QString& id, const OdPropSource* source, bool rebuild) {
    OdqPropDialogData* data = find(id);
    return data && data->refreshSources(source, rebuild);
}

bool OdPropServicesImpl::closeDialog(const QString& id) {
    OdqPropDialogData* data = find(id);
    if (!data)
        return false;
    // The title and the geometry have to be read while the dialog exists; erase() destroys it
    // together with its sources.
    saveWidgetGeometry(&data->dialog, geometryKey(data->dialog));
    data->dialog.close();
    m_dialogs.erase(id);
    return true;
}

// Returns the position of the clicked button among the labels, or -1 if none was clicked. Without
// labels there is one button, with position 0.
int OdPropServicesImpl::messageBox(const QString& title, const QString& text, const QStringList& labels) const {
    QMessageBox box(iconFor(title), translated(title), translated(text), QMessageBox::NoButton, callingWindow());
    // Otherwise Qt might take a message with angle brackets for rich text and swallow parts of it.
    box.setTextFormat(Qt::PlainText);
    QList<QAbstractButton*> buttons;
    for (const QString& label : labels.isEmpty() ? QStringList(QT_TRANSLATE_NOOP("WfPropertyTr", "关闭")) : labels) {
        const bool isDefault = label.startsWith('~');
        QPushButton* button = box.addButton(translated(label.mid(isDefault ? 1 : 0)), QMessageBox::ActionRole);
        // The first button is the default until a label with '~' takes over: "Yes" and "~No" make
        // No the default, which answers 1. Of several such labels the last wins.
        if (isDefault || buttons.isEmpty())
            box.setDefaultButton(button);
        buttons << button;
    }
    ::execDialog(box);
    return buttons.indexOf(box.clickedButton());
}

bool OdPropServicesImpl::hasPendingInput(const OdDbCommandContext& context) const {
    const IqConsole* console = getIqConsole();
    return console && console->hasPendingInput(context);
}

} // namespace

void registerPropServices() {
    if (!registration)
        registration.emplace(OdPropServices::desc(), odCreate<OdPropServicesImpl>(), OdEdCommandContext::desc());
}

void unregisterPropServices() {
    registration.reset();
}
