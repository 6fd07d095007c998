#pragma once

#include "kit/ge/extents.h"

#include <QMap>
#include <QStringList>

#include <vector>

/// Recognises the drawings of a list, and compares what it finds with the numbers that the list names and with an
/// earlier run. For whoever works on recognition; three settings in the group "TableSelfTest" say where things are:
/// "list", a JSON array of objects with path, frames and tables; "output", a folder; and "baseline", a results file.
void runTableIdentifySelfTest();

/// What a run has found: the rectangles of sheets and of the tables in them, by drawing.
struct WfSelfTestFrame {
    OdGeExtents2d rect;
    std::vector<OdGeExtents2d> tables;
};
using WfSelfTestResults = QMap<QString, std::vector<WfSelfTestFrame>>;

QByteArray selfTestResultsJson(const WfSelfTestResults& results);
WfSelfTestResults readSelfTestResults(const QByteArray& json);
/// A line for each table that only one of the two has; "--" marks those of the baseline. Places may differ by 1.
QStringList diffSelfTestResults(WfSelfTestResults baseline, WfSelfTestResults current);
