#pragma once

#include <QString>

/// What tells the two ways of recognition apart. The defaults are those for a single table; lengths suit sheets in
/// millimetres.
struct WfTableIdentifyOptions {
    /// How a text is given to a cell.
    enum TextInCellMode { kCentreInside, kMostlyInside };

    double tolerance = 1e-5;
    TextInCellMode textInCellMode = kCentreInside;
    /// Across borders that are missing.
    bool mergeCells = true;
    /// Texts that are so many times as tall as the average are left out; 0 keeps all.
    double textHeightOutlierFactor = 0;
    /// A polyline of this width in a certain colour is a frame, whatever it holds. It counts as it is written, in any
    /// unit.
    double frameMarkerWidth = 8.888;
    /// Where the stages leave pictures of what they found; empty for nowhere.
    QString debugFolder;
};

/// The values for whole sheets.
WfTableIdentifyOptions vardellOrmTableOptions();
