#pragma once

#include <QString>

#include <memory>

class QPageSize;
class QPrinter;

/// Lets the user choose the printer and its paper, or a PDF file, without printing. It begins with what is set, and
/// changes `printer`, or puts another in its place, only when the user confirms it; false when the user gives up. `pdf`
/// is proposed until a file was chosen. `paper` is what suits the page, for each other printer that takes it; what the
/// user chooses comes back there.
bool askForPrinter(std::unique_ptr<QPrinter>& printer, const QString& pdf = {}, QPageSize* paper = nullptr);

/// Which file to print to; empty when the user gives up.
QString askForPdf(const QString& proposal);
