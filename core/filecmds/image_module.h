#pragma once

#include "kit/base/module.h"

/// For PNG, BMP and JPEG: exports the picture that the view shows, and places images in the current space.
std::unique_ptr<OdRxModule> createImageModule();
