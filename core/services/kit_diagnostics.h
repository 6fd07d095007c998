#pragma once

class OdAuditInfo;
class OdRxSystemServices;

/// Sends the kit's traces to ~/ODA/trace/trace.txt, when that folder exists, and its geometry errors to the status bar.
void installKitHooks();

/// System services that show the kit's warnings in the console and the status bar, whichever thread they come from.
OdRxSystemServices* reportingSystemServices();

/// Prints the last finding of an audit in the console; the first error gets a heading.
void printAuditMessage(const OdAuditInfo& info);
