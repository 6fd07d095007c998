#include "tests/support/workbook.h"

#include "tests/support/paths.h"

#include <QJsonDocument>
#include <QProcess>

#include <gtest/gtest.h>

QJsonObject readWorkbook(const QString& path) {
    QProcess python;
    python.start("/usr/bin/python3", {sourcePath("tests/support/read_workbook.py"), path});
    python.waitForFinished(-1);
    EXPECT_EQ(python.exitCode(), 0) << python.readAllStandardError().toStdString();
    return QJsonDocument::fromJson(python.readAllStandardOutput()).object();
}
