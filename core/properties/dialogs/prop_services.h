#pragma once

/// Makes OdPropServices known (core/services/prop_services.h). Called while the kit starts and ends, when there is
/// neither a window nor a console. A second call does nothing.
void registerPropServices();
void unregisterPropServices();
