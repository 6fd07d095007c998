#pragma once

class OdAuditInfo;
class OdEdUserIO;
class OdRxSystemServices;
class QString;

/// Sends the kit's traces to ~/ODA/trace/trace.txt, when that folder exists, and its geometry errors to the status bar.
void installKitHooks();

/// System services that show the kit's warnings in the console and the status bar, whichever thread they come from.
OdRxSystemServices* reportingSystemServices();

/// The same for what a command was told to do and couldn't. In a script it is a failure.
void warnUser(const QString& text);
/// What is wrong with an answer, where the command prints. In a script it is a failure, too.
void refuse(OdEdUserIO& io, const QString& text);

/// Prints the last finding of an audit in the console; the first error gets a heading.
void printAuditMessage(const OdAuditInfo& info);
