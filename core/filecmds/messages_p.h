#pragma once

// The file commands' ways to tell something without stopping the user.

#include <QStringList>

class OdDbDatabase;

/// Prints a heading and its lines in the console of a drawing, null for the current one; nothing without lines.
void printList(OdDbDatabase* database, const QString& heading, const QStringList& lines);

/// Prints a text there, and while a script runs also to the log, since its console ends with the program.
void printNews(OdDbDatabase* database, const QString& text);

/// A text that stands in the status bar for the length of a scope.
class StatusMessage {
public:
    explicit StatusMessage(const QString& text);
    ~StatusMessage();
    Q_DISABLE_COPY(StatusMessage)
};
