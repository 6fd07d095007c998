#pragma once

#include "kit/base/module.h"

/// The module that publishes the console service and registers the general commands.
std::unique_ptr<OdRxModule> createOdqConsoleModule();
