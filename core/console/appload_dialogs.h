#pragma once

class OdPropServices;

/// The dialog of "appload": loads and unloads module files, and leads to the list of those that are loaded when the
/// program starts.
void runAppLoadDialog(OdPropServices& services);
