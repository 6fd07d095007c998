#pragma once

#include <QString>

/// What a cell can hold of a text: without the characters that XML forbids, and no longer than a spreadsheet takes.
QString storableText(const QString& text);

/// That text as the contents of an XML element. Control characters are written the way that spreadsheets do.
QByteArray cellTextXml(const QString& text);
