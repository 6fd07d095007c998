#pragma once

#include "kit/base/module.h"

/// The module that registers the commands of the application shell: help, menus, printing.
std::unique_ptr<OdRxModule> createOdqAppModule();
