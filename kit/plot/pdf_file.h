#pragma once

#include "kit/base/string.h"

/// Puts a PDF file that Qt has written in the place of `target`. Qt reports neither a full disk nor a failed write:
/// a file that was cut short raises eFileWriteError and replaces nothing.
void odplotReplacePdf(const OdString& written, const OdString& target);
