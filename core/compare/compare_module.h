#pragma once

#include "kit/base/module.h"

/// The module of the drawing comparison: its service and the command that starts one.
std::unique_ptr<OdRxModule> createTigDbModule();
