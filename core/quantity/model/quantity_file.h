#pragma once

#include "core/quantity/model/model.h"

/// The contents of a quantity file, in and out. README.md describes the format.
class WfQuantityFile {
public:
    /// The same document always gives the same bytes.
    static QByteArray write(const WfQuantityModel& model, const OdDbDatabase& database);
    /// Replaces the document's contents; an empty object makes it new. False when something had to be skipped.
    static bool read(WfQuantityModel& model, const QJsonObject& json, const WfLayoutMap& layoutMap, bool drop);

private:
    class Reader;
    class Writer;
};
