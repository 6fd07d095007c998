#pragma once

#include <QString>

#include <functional>

class QObject;

/// Asks the desktop, without blocking, what opens .dwg files, and calls `act` if that isn't `programId`. Nothing is
/// called where the desktop can't tell, or once `context` has died.
void whenNotDefaultDwgViewer(const QString& programId, QObject* context, const std::function<void()>& act);

/// Makes the running program the one that opens the user's .dwg files. Fails silently: the question tells.
void writeDwgAssociation(const QString& programId, const QString& programName, const QString& iconFile);
