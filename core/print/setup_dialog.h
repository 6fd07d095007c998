#pragma once

#include <QString>

class QPrinter;

/// Lets the user choose the printer and its paper, or a PDF file, without printing. It begins with what is set, and
/// changes `printer` only when the user confirms it; false when the user gives up. `pdf` is proposed until a file was
/// chosen. Qt's own dialog knows nothing of what was chosen before.
bool askForPrinter(QPrinter& printer, const QString& pdf = {});

/// Which file to print to; empty when the user gives up.
QString askForPdf(const QString& proposal);
