#pragma once

#include <QString>

#include <functional>

class QObject;

/// Asks the desktop, without blocking, what opens .dwg files, and calls `act` if that isn't `programId`. Nothing is
/// called where the desktop can't tell, or once `context` has died.
void whenNotDefaultDwgViewer(const QString& programId, QObject* context, const std::function<void()>& act);

/// Makes the running program the one that opens the user's .dwg files and the links of its scheme, and offers it for
/// .dxf files. The desktop may then name a file by a "file:" address. Fails silently: the question tells.
void writeDwgAssociation(const QString& programId, const QString& programName, const QString& iconFile,
                         const QString& linkScheme);
