#pragma once

#include "core/widgets/dialog.h"

class QPlainTextEdit;
class QProgressBar;

/// The log of a self-test, which outlives the run.
class WfAutoTestDialog : public WfDialog {
    Q_OBJECT

public:
    WfAutoTestDialog(const QString& outputFolder, QWidget* parent);

    void appendLog(const QString& text);
    void setProgressMaximum(int steps);
    void stepProgress();
    bool checkCount(int expected, int actual, const QString& label);

private:
    void saveLog();
    void openLog();

    QString m_outputFolder;
    QProgressBar* m_progress;
    QPlainTextEdit* m_log;
};

/// In a folder, named after the present second.
QString selfTestFile(const QString& folder, const QString& suffix);
