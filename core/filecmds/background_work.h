#pragma once

#include <QString>

#include <functional>

/// Runs `work` on a thread of its own and returns when it has ended; what it throws is thrown here.
///
/// Unless the work is over at once, a modal dialog shows `text`, the kit's progress and a Cancel button meanwhile.
/// Cancelling, or whatever else ends a command's wait, stops the kit at its next step and is thrown as OdEdCancel.
/// Timers and posted commands go on in that time, so `work` must keep to objects that nobody else knows yet.
void runInBackground(const QString& text, const std::function<void()>& work);
