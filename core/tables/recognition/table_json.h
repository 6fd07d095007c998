#pragma once

#include "core/tables/recognition/frame.h"

#include <QByteArray>

/// The sheets with their tables and notes, for other programs. Cells without text are left out.
QByteArray tableFramesJson(const std::vector<WfTableFrame>& frames);
