/*
 * Lets the user name two drawing files to compare. Each path can be typed, picked from the
 * drawings that are open, or browsed for, and ends up as the text of its combo box. The start
 * button leads to checkAndAccept(), which closes the dialog only when both paths pass; afterwards
 * firstPath() and secondPath() give the same texts that were checked.
 */
#include "core/compare/select_dialog.h"

#include "core/quantity/model/data_files.h"
#include "core/services/iq_console.h"
#include "core/services/iq_rev_system.h"
#include "core/services/settings.h"
#include "core/services/text_helpers.h"
#include "core/widgets/message_boxes.h"
#include "kit/db/database.h"

#include <QComboBox>
#include <QFileDialog>
#include <QHBoxLayout>
#include <QLabel>
#include <QMainWindow>
#include <QPushButton>

namespace {

QStringList openDrawings() {
    QStringList paths;
    const IqConsole* console = getIqConsole();
    // Without a console the list is empty. Drawings that are open merely for a comparison are left
    // out, and so are those without a file name.
    for (OdDbDatabase* drawing : console ? console->openDatabases() : QList<OdDbDatabase*>()) {
        if (!isOnlyCompared(drawing) && !drawing->getFilename().isEmpty())
            paths.append(drawing->getFilename());
    }
    return paths;
}

QComboBox* createPathField(const char* name, const QStringList& paths) {
    auto* field = new QComboBox;
    field->setObjectName(name);
    field->setEditable(true);
    // Return in the field would otherwise add the typed text to the list.
    field->setInsertPolicy(QComboBox::NoInsert);
    field->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
    // Else long paths would widen the dialog beyond the screen.
    field->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
    field->addItems(paths);
    // Adding items to an empty box selects the first one. Index and text are reset so that the
    // field starts empty and no drawing is proposed.
    field->setCurrentIndex(-1);
    field->setEditText({});
    return field;
}

QPushButton* named(const char* name, const QString& text) {
    auto* button = new QPushButton(text);
    button->setObjectName(name);
    return button;
}

} // namespace

WfSelectDiffDrawingDialog::WfSelectDiffDrawingDialog(QWidget* parent)
    : WfDialog(parent), m_first(createPathField("lineEditDrawing1", openDrawings())),
      m_second(createPathField("lineEditDrawing2", openDrawings())) {
    setObjectName("WfSelectDiffDrawingDialog");
    setWindowTitle(tr("图纸对比"));
    auto* column = new QVBoxLayout(this);
    const auto addRow = [&](const QString& text, QComboBox* field, const char* buttonName) {
        auto* row = new QHBoxLayout;
        QPushButton* button = named(buttonName, tr("选择"));
        // Leaves Return to the start button, which is the default one.
        button->setAutoDefault(false);
        row->addWidget(new QLabel(text));
        row->addWidget(field);
        row->addWidget(button);
        column->addLayout(row);
        // Takes the pointer `field` by value, because the parameter is gone by the time the button
        // is clicked.
        connect(button, &QPushButton::clicked, this, [this, field] { browse(*field); });
    };
    addRow(tr("图纸1："), m_first, "btnSelectDrawing1");
    addRow(tr("图纸2："), m_second, "btnSelectDrawing2");

    QPushButton* start = named("btnStart", tr("开始对比"));
    start->setDefault(true);
    connect(start, &QPushButton::clicked, this, &WfSelectDiffDrawingDialog::checkAndAccept);
    column->addStretch();
    column->addWidget(start, 0, Qt::AlignRight);
    resize(651, 299);
}

QString WfSelectDiffDrawingDialog::firstPath() const {
    // Spaces around a pasted path would make the file seem missing.
    return m_first->currentText().trimmed();
}

QString WfSelectDiffDrawingDialog::secondPath() const {
    return m_second->currentText().trimmed();
}

void WfSelectDiffDrawingDialog::browse(QComboBox& field) {
    constexpr char kFolderKey[] = "dwg/path";
    // Both fields share the remembered folder. The documents folder serves until one has been
    // stored.
    const QString folder = WfSettings("Ui/recent").value(kFolderKey, documentsFolder()).toString();
    const QString path = QFileDialog::getOpenFileName(this, tr("选择图纸"), folder, tr("CAD图纸文件(*%1)").arg(".dwg"),
                                                      nullptr, QFileDialog::DontUseCustomDirectoryIcons);
    // The path is empty when the user cancels; field and folder then stay as they were.
    if (path.isEmpty())
        return;
    field.setEditText(path);
    // Stores the folder without the file: D:/plans/a.dwg leaves D:/plans.
    WfSettings("Ui/recent").setValue(kFolderKey, QFileInfo(path).path());
}

void WfSelectDiffDrawingDialog::checkAndAccept() {
    // An empty path and a folder fail here too. Each failed check shows its message and leaves the
    // dialog open with its texts.
    if (!QFileInfo(firstPath()).isFile())
        return showInformationMessage(tr("图纸1文件不存在。"));
    if (!QFileInfo(secondPath()).isFile())
        return showInformationMessage(tr("图纸2文件不存在。"));
    // Comes after the other checks, so both files are known to exist when their paths are
    // compared.
    if (isSamePath(firstPath(), secondPath()))
        return showInformationMessage(tr("两个图纸不能相同。"));
    accept();
}
