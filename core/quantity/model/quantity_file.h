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
    /// What a comparison has marked holds for one issue of a drawing only. So the document's own marks stay, and those
    /// of the data aren't taken, when these were made with another issue; or may have been, and the document has some.
    static bool keepsDifferences(const WfQuantityModel& model, const QJsonObject& json, const OdDbDatabase& database);
    /// By what an issue of a drawing is known again, wherever it lies. Empty where nothing tells.
    static QString issueOf(const OdDbDatabase& database);

private:
    class Reader;
    class Writer;
};
