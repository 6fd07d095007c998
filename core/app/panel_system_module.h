#pragma once

#include "kit/base/module.h"

/// The module that owns the services behind the docked panels.
std::unique_ptr<OdRxModule> createOdqPropSystemModule();
