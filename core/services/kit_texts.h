#pragma once

#include <QString>

/// An error, a notice or a prompt of the kit, which speaks English only, in the user's language.
QString translatedKitText(const QString& text);
/// The same for a message that names the file already.
QString translatedKitReason(const QString& text, const QString& path);

// A file that wasn't written, with what the kit gave for the reason: a message, and the line below one.
QString unwrittenFileText(const QString& path, const QString& reason);
QString unwrittenFileLine(const QString& path, const QString& reason);

/// "Error: " and the translated text.
QString errorLine(const QString& text);
