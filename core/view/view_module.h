#pragma once

#include "kit/base/module.h"

/// The module that publishes the view service and holds the view commands.
std::unique_ptr<OdRxModule> createOdqViewSystemModule();
