#pragma once

#include <QJsonObject>

class OdDbDatabase;

/// A plain dump for other programs: the visible lines, polylines, circles, texts, block references, solids, hatches
/// and traces of model space, and of every block that it uses.
QJsonObject exportDrawingGeometryJson(const OdDbDatabase& database);
