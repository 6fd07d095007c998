#include "core/host/host_dialogs.h"

#include "core/services/iq_application.h"
#include "core/services/settings.h"
#include "core/services/text_helpers.h"
#include "core/widgets/dpi_adaptation.h"
#include "core/widgets/message_boxes.h"
#include "core/widgets/property_dialog.h"
#include "kit/base/error.h"
#include "kit/base/file_search.h"

#include <QCoreApplication>
#include <QFileDialog>
#include <QHeaderView>
#include <QLabel>
#include <QLineEdit>
#include <QRegularExpression>
#include <QSplitter>
#include <QTreeView>

namespace {

constexpr char kRecentGroup[] = "Ui/recent";

struct Filters {
    QStringList descriptions;
    QStringList patterns;
    QStringList shown; ///< in Qt's form: "description (*.a *.b)"
};

QString shownFilter(const QString& description, const QString& patterns, bool reversed) {
    static const QRegularExpression kWithPatterns(R"(^(.*)\((\s*\*[^()]*)\)\s*$)");
    static const QRegularExpression kSeparator("[;, ]");
    const QRegularExpressionMatch match = kWithPatterns.match(description);
    QStringList list = (match.hasMatch() ? match.captured(2) : patterns).split(kSeparator, Qt::SkipEmptyParts);
    if (reversed)
        std::reverse(list.begin(), list.end());
    const QString title = match.hasMatch() ? match.captured(1) : description + ' ';
    return (title + '(' + list.join(' ') + ')').simplified();
}

Filters parseFilter(const QString& filter, bool reversed) {
    const QString text = filter.isEmpty() ? QObject::tr("所有文件(*.*)|*.*||") : filter;
    const QStringList parts = text.split('|', Qt::SkipEmptyParts);
    if (parts.isEmpty())
        throw OdError(eNotApplicable);
    Filters filters;
    for (int i = 0; i < parts.size(); i += 2) {
        filters.descriptions << parts[i];
        filters.patterns << parts.value(i + 1, "*");
        filters.shown << shownFilter(parts[i], filters.patterns.last(), reversed);
    }
    return filters;
}

QString folderKey(const QString& shownFilter) {
    const QString extensions = extensionsFromFilter(shownFilter, "+");
    return (extensions.isEmpty() ? "all" : extensions) + "/path";
}

void preselect(QFileDialog& dialog, const QString& shownFilter, QString defaultName) {
    dialog.selectNameFilter(shownFilter);
    const auto takeSuffix = [&dialog](const QString& shown) {
        dialog.setDefaultSuffix(extensionsFromFilter(shown, {}));
    };
    takeSuffix(shownFilter);
    QObject::connect(&dialog, &QFileDialog::filterSelected, &dialog, takeSuffix);

    const QFileInfo defaultFile(defaultName.replace('\\', '/'));
    const QString recentFolder = WfSettings(kRecentGroup).value(folderKey(shownFilter), documentsFolder()).toString();
    const QString folder = defaultName.contains('/') ? defaultFile.absolutePath() : recentFolder;
    dialog.setDirectory(QFileInfo::exists(folder) ? folder : QDir::homePath());
    // The dialog takes a double quote for the border between two names, and would save under a piece of the name.
    const bool isSaving = dialog.acceptMode() == QFileDialog::AcceptSave;
    dialog.selectFile(isSaving ? defaultFile.fileName().replace(u'"', u'\'') : defaultFile.fileName());
}

/// Qt's own dialog, which stands in where the desktop has none, cuts off places, sizes and dates.
void widenColumns(QFileDialog& dialog) {
    const auto* files = dialog.findChild<QTreeView*>();
    auto* placesAndFiles = dialog.findChild<QSplitter*>();
    if (!files || !placesAndFiles)
        return;
    placesAndFiles->setSizes({140, 660});
    files->header()->setStretchLastSection(false);
    files->header()->setSectionResizeMode(QHeaderView::ResizeToContents);
    files->header()->setSectionResizeMode(0, QHeaderView::Stretch);
    dialog.resize(fittedToScreen(&dialog, {820, 520}));
}

/// `firstFilter` may be -1 for the first one.
void prepare(QFileDialog& dialog, const Filters& filters, int firstFilter, const QString& defaultName) {
    widenColumns(dialog);
    dialog.setNameFilters(filters.shown);
    preselect(dialog, filters.shown[qMax(firstFilter, 0)], defaultName);
}

ChosenFiles takeChosen(const QFileDialog& dialog, const Filters& filters) {
    if (dialog.selectedFiles().isEmpty())
        throw OdEdCancel();
    const int index = qMax(filters.shown.indexOf(dialog.selectedNameFilter()), 0);
    ChosenFiles chosen{{}, filters.descriptions[index] + '|' + filters.patterns[index]};
    for (const QFileInfo file : dialog.selectedFiles())
        chosen.paths << (file.exists() ? file.canonicalFilePath() : file.absoluteFilePath());
    // A file of another kind, whose path was typed, may lie where nobody looks for this one.
    const QFileInfo first(chosen.paths.first());
    const QStringList kinds = extensionsFromFilter(filters.shown[index], "+").split('+', Qt::SkipEmptyParts);
    if (dialog.acceptMode() == QFileDialog::AcceptSave || kinds.isEmpty() ||
        kinds.contains(first.suffix(), Qt::CaseInsensitive))
        WfSettings(kRecentGroup).setValue(folderKey(filters.shown[index]), first.path());
    return chosen;
}

/// Those that a name may end with, beginning with that of the chosen filter. Whoever saves a drawing may type any
/// format.
QStringList extensionsToSave(const QFileDialog& dialog) {
    const QString chosen = extensionsFromFilter(dialog.selectedNameFilter(), {});
    if (chosen.isEmpty())
        return {};
    const QStringList offered = extensionsFromFilter(dialog.nameFilters().join(' '), "+").split('+');
    return QStringList(chosen) + offered +
           (odDrawingExtensions().contains(chosen) ? odDrawingExtensions() : QStringList());
}

int recentFilter(const Filters& filters) {
    return filters.descriptions.indexOf(WfSettings(kRecentGroup).value("filter").toString());
}

/// The first with the extension, else -1.
int filterOfExtension(const Filters& filters, const QString& extension) {
    return filters.shown.indexOf(QRegularExpression(".*" + QRegularExpression::escape("*." + extension) + "\\b.*"));
}

/// Qt takes a double quote for the border between two names, and would save under a piece of the name.
class SaveFileDialog : public QFileDialog {
    Q_DECLARE_TR_FUNCTIONS(QObject)

public:
    using QFileDialog::QFileDialog;

    void accept() override {
        auto* name = findChild<QLineEdit*>("fileNameEdit");
        static const QRegularExpression kOneName(R"(^\s*("[^"]*"|[^"]*)\s*$)");
        if (!name || kOneName.match(name->text()).hasMatch())
            return QFileDialog::accept();
        showErrorMessage(tr("文件名不能包含双引号：%1").arg(name->text()));
        name->setFocus();
        name->selectAll();
    }
};

} // namespace

void prepareToOpen(QFileDialog& dialog, const QString& defaultName, const QString& filter,
                   const QString& defaultExtension) {
    const Filters filters = parseFilter(filter, false);
    const int recent = recentFilter(filters);
    prepare(dialog, filters, recent >= 0 ? recent : filterOfExtension(filters, defaultExtension), defaultName);
}

ChosenFiles takeFilesToOpen(const QFileDialog& dialog, const QString& filter) {
    const Filters filters = parseFilter(filter, false);
    ChosenFiles chosen = takeChosen(dialog, filters);
    const QString description = chosen.filter.section('|', 0, 0);
    if (description != filters.descriptions[qMax(recentFilter(filters), 0)])
        WfSettings(kRecentGroup).setValue("filter", description);
    return chosen;
}

ChosenFiles askFilesToOpen(const QString& caption, const QString& defaultName, const QString& filter, bool several,
                           const QString& defaultExtension) {
    QFileDialog dialog(callingWindow(), caption);
    dialog.setFileMode(several ? QFileDialog::ExistingFiles : QFileDialog::ExistingFile);
    prepareToOpen(dialog, defaultName, filter, defaultExtension);
    if (execDialog(dialog) != QDialog::Accepted)
        throw OdEdCancel();
    return takeFilesToOpen(dialog, filter);
}

ChosenFiles askFileToSave(const QString& caption, const QString& defaultName, const QString& filter,
                          const QString& defaultExtension, const QObject* subject) {
    const Filters filters = parseFilter(filter, true);
    const auto* page = qobject_cast<const QWidget*>(subject);
    SaveFileDialog dialog(page ? page->window() : callingWindow(), caption);
    dialog.setAcceptMode(QFileDialog::AcceptSave);
    if (subject)
        QObject::connect(subject, &QObject::destroyed, &dialog, &QDialog::reject);

    const int wanted = defaultExtension.contains('|')
                           ? filters.descriptions.indexOf(defaultExtension.section('|', 0, 0))
                           : filterOfExtension(filters, defaultExtension);
    prepare(dialog, filters, wanted, defaultName);
    while (execDialog(dialog) == QDialog::Accepted) {
        ChosenFiles chosen = takeChosen(dialog, filters);
        QString& path = chosen.paths.first();
        const QString typed = std::exchange(path, withKnownExtension(path, extensionsToSave(dialog)));
        if (path == typed || !QFileInfo::exists(path))
            return chosen;
        // Once more, so that the dialog asks before it is replaced.
        dialog.selectFile(path);
    }
    throw OdEdCancel();
}

QString askPassword(const QString& drawing) {
    WfPropertyDialog dialog;
    dialog.setWindowTitle(QObject::tr("密码"));
    dialog.layout()->setContentsMargins(16, 12, 16, 12);
    dialog.addWidget(new QLabel(QObject::tr("请输入打开图纸的密码:\n%1").arg(drawing)))->setTextFormat(Qt::PlainText);
    QLineEdit* edit = dialog.addWidget(new QLineEdit);
    edit->setEchoMode(QLineEdit::Password);
    dialog.addButtonBox(QDialogButtonBox::Ok | QDialogButtonBox::Cancel);
    if (dialog.exec() == QDialog::Accepted && !edit->text().isEmpty())
        return edit->text();

    showMessage(QMessageBox::Warning, QObject::tr("提示"),
                QObject::tr("%1\n不能打开图纸。\n图纸被加密并需要密码。").arg(drawing));
    return {};
}
