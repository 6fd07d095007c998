#pragma once

#include "kit/gs/layout_helper.h"

struct OdGsPictureOptions {
    QSize size{1600, 1000};
    OdDbObjectId layout;  ///< Null for model space.
    OdGeExtents2d window; ///< Empty for all that is there.
    OdRgb background = 0xFFFFFF;
    bool gray = false, fills = true;
    /// Without a value, weights show where the drawing says so. False makes wide polylines thin, too.
    std::optional<bool> lineWeights;
    bool useOpenGL = false;
    bool savedView = false; ///< Through the cameras that the drawing stores, in all tiles, instead of from above.
};

/// A bitmap device that shows one layout. Each of its views has an OdGiSwitchOverride.
OdGsLayoutHelperPtr odgsSetUpPicture(OdDbDatabase& database, const OdGsPictureOptions& options = {});
