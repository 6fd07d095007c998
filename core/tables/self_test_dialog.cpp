/*
 * Shows how far a self-test has come and what it reports, and writes the log to a file named after
 * the time. Whoever runs the test feeds it: the length of the run goes to setProgressMaximum
 * before the first stepProgress, and checkCount both logs a comparison and hands its outcome back.
 * saveLog takes its path from selfTestFile, which creates the folder as well.
 */
#include "core/tables/self_test_dialog.h"

#include "core/quantity/model/data_files.h"
#include "core/tables/self_test.h"

#include <QDateTime>
#include <QDir>
#include <QFileDialog>
#include <QPlainTextEdit>
#include <QProgressBar>
#include <QPushButton>
#include <QVBoxLayout>

WfAutoTestDialog::WfAutoTestDialog(const QString& outputFolder, QWidget* parent)
    : WfDialog(parent), m_outputFolder(outputFolder), m_progress(new QProgressBar), m_log(new QPlainTextEdit) {
    // The dialog deletes itself when closed, so it has to be made with new, and a pointer to it is
    // stale after that.
    setAttribute(Qt::WA_DeleteOnClose);
    resize(1200, 800);
    m_log->setReadOnly(true);
    auto* open = new QPushButton(tr("打开日志"));
    auto* save = new QPushButton(tr("保存日志"));
    auto* buttons = new QHBoxLayout;
    buttons->addStretch();
    buttons->addWidget(open);
    buttons->addWidget(save);
    // The layouts make the widgets children of the dialog, which is why none is given a parent or
    // deleted by hand.
    auto* layout = new QVBoxLayout(this);
    layout->addWidget(m_progress);
    layout->addWidget(m_log, 1);
    layout->addLayout(buttons);
    connect(open, &QPushButton::clicked, this, &WfAutoTestDialog::openLog);
    connect(save, &QPushButton::clicked, this, &WfAutoTestDialog::saveLog);
}

void WfAutoTestDialog::appendLog(const QString& text) {
    m_log->appendPlainText(text);
}

void WfAutoTestDialog::setProgressMaximum(int steps) {
    // Empty, it stands below its minimum.
    m_progress->setRange(0, steps);
    m_progress->reset();
}

void WfAutoTestDialog::stepProgress() {
    m_progress->setValue(m_progress->value() + 1);
}

bool WfAutoTestDialog::checkCount(int expected, int actual, const QString& label) {
    const bool isSame = expected == actual;
    appendLog(tr("%1 %2: 期望值 = %3, 实际值 = %4").arg(isSame ? tr("√") : tr("×"), label).arg(expected).arg(actual));
    return isSame;
}

void WfAutoTestDialog::saveLog() {
    writeFileSafely(selfTestFile(m_outputFolder, ".txt"), m_log->toPlainText().toUtf8());
}

void WfAutoTestDialog::openLog() {
    const QString path = QFileDialog::getOpenFileName(this);
    if (!path.isEmpty())
        readSelfTestResults(readWholeFile(path).value_or(QByteArray()));
}

// Numbers are not padded, so a time reads like 9-5-2 and names do not sort by age. Two calls
// within one second give the same path.
QString selfTestFile(const QString& folder, const QString& suffix) {
    QDir().mkpath(folder);
    return QDir(folder).filePath(QLocale::c().toString(QDateTime::currentDateTime(), "yyyy.M.d H-m-s") + suffix);
}
