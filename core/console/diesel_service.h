#pragma once

#include <QString>

class OdqConsoleTab;

/// Evaluates DIESEL with the variables and properties of the tab's drawing; `tab` may be null. What stands before
/// "$M=" is kept as it is. An error gives an empty text and is printed in the tab.
QString evaluateDieselIn(OdqConsoleTab* tab, const QString& expression);
