#pragma once

#include "core/quantity/model/model.h"

/// The contents of a quantity file, in and out. README.md describes the format.
class WfQuantityFile {
public:
    /// The same document always gives the same bytes.
    static QByteArray write(const WfQuantityModel& model, const OdDbDatabase& database);
    /// Replaces the document's contents; an empty object makes it new. False when something had to be skipped. With
    /// `keepsDifferences`, those that the document has marked stay, and others aren't taken.
    static bool read(WfQuantityModel& model, const QJsonObject& json, const WfLayoutMap& layoutMap, bool drop,
                     bool keepsDifferences = false);
    /// Whether the data were made with this drawing as it is, wherever it lay then, and not with an older issue. What a
    /// comparison has marked holds for one issue only.
    static bool isOfIssue(const QJsonObject& json, const OdDbDatabase& database);

private:
    class Reader;
    class Writer;
};
