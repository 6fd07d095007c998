#pragma once

#include "kit/base/color.h"

#include <QStringList>

/// What the stages of recognition go by. The defaults are those for a single table; lengths suit sheets in millimetres.
struct WfTableIdentifyOptions {
    /// How a text is given to a frame or a region.
    enum TextInFrameMode { kWholeTextInside, kTextTouches };
    /// How a text is given to a cell.
    enum TextInCellMode { kCentreInside, kTouchesCell, kMostlyInside };

    double tolerance = 1e-5;
    TextInFrameMode textInFrameMode = kWholeTextInside;
    TextInCellMode textInCellMode = kCentreInside;
    /// Across borders that are missing.
    bool mergeCells = true;
    /// Texts that are so many times as tall as the average are left out; 0 keeps all.
    double textHeightOutlierFactor = 0;
    /// The height of the band above a table that may hold its title, in rows.
    double topTextBandFactor = 1.5;
    /// Whether what hangs on a symbol goes with it.
    bool cleanConnectedLines = true;
    bool dropDashedLines = false;
    double missingBorderMargin = 0;
    QStringList titleBlockLabels;
    QStringList drawingKindTitles, drawingTitleSuffixes;
    /// A polyline of this colour and width is a frame, whatever it holds. It counts as it is written, in any unit.
    OdRgb frameMarkerColor = 0xFF00FF;
    double frameMarkerWidth = 8.888;
    /// Where the stages leave pictures of what they found; empty for nowhere.
    QString debugFolder;
};

/// The values for whole sheets.
WfTableIdentifyOptions vardellOrmTableOptions();
