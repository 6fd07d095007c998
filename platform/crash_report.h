#pragma once

#include <QString>

/// From now on a crash writes a report to `path`, readable by the user alone: `title`, the cause, the calls that led
/// there and the loaded libraries. The process then dies as it would have without it, core file included.
void installCrashDumpHandler(const QString& path, const QString& title);
