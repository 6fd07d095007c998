#pragma once

#include <QString>

/// The folder of the running executable, however it was started. Works before the Qt application exists.
QString executableFolder();
