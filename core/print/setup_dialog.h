#pragma once

#include <QString>

#include <memory>

class QPrinter;

/// Lets the user choose the printer and its paper, or a PDF file, without printing. It begins with what is set, and
/// changes `printer`, or puts another in its place, only when the user confirms it; false when the user gives up. `pdf`
/// is proposed until a file was chosen.
bool askForPrinter(std::unique_ptr<QPrinter>& printer, const QString& pdf = {});

/// Which file to print to; empty when the user gives up.
QString askForPdf(const QString& proposal);
