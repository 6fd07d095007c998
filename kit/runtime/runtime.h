#pragma once

class OdRxSystemServices;

/// Starts the kit: makes its classes, extensions, file formats and graphics known to each other. Call it once, before
/// any other thread uses the kit; a further call only sets the services. Null keeps the default system services.
void odInitialize(OdRxSystemServices* services = nullptr);

/// Ends it, after the last drawing is gone. The kit can be started again.
void odUninitialize();
