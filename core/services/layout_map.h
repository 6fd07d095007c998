#pragma once

#include <QMap>

/// Where an item lies: 0 for model space, else the handle of the layout's block record.
using WfLayoutHandle = quint64;

/// From the layouts that stored data name to those of the drawing.
using WfLayoutMap = QMap<WfLayoutHandle, WfLayoutHandle>;
