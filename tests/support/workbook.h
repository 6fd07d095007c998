#pragma once

#include <QJsonObject>

/// An .xlsx file as another program reads it; read_workbook.py tells the form. The test fails when that can't.
QJsonObject readWorkbook(const QString& path);
