#pragma once

#include "kit/base/color.h"
#include "kit/base/rx_object.h"
#include "kit/db/object_id.h"

#include <functional>

class OdDbDatabase;

/// What a plot style table makes of a pen.
struct OdGiPlotPen {
    OdRgb color = 0;
    int lineWeight = 0; ///< 1/100 mm.
};

/// Changes the pen of everything that has this resolved colour and plot style, which is null for the normal one. Called
/// from many threads at once.
using OdGiPlotStyles = std::function<void(const OdCmEntityColor& color, OdDbObjectId plotStyle, OdGiPlotPen& pen)>;

/// For whom a picture is made.
class OdGiDefaultContext : public OdRxObject {
public:
    virtual OdDbDatabase* database() const { return nullptr; }

    /// A plot leaves out the sheet, layers that are not plottable, and highlights.
    bool isPlotGeneration() const { return m_plotGeneration; }
    void setPlotGeneration(bool on) { m_plotGeneration = on; }

    /// Empty: plot without a table.
    const OdGiPlotStyles& plotStyles() const { return m_plotStyles; }
    void setPlotStyles(OdGiPlotStyles styles) { m_plotStyles = std::move(styles); }

private:
    bool m_plotGeneration = false;
    OdGiPlotStyles m_plotStyles;
};
using OdGiDefaultContextPtr = OdSmartPtr<OdGiDefaultContext>;

/// The context of a drawing, which it keeps alive.
class OdGiContextForDbDatabase : public OdGiDefaultContext {
public:
    static OdSmartPtr<OdGiContextForDbDatabase> createObject(OdDbDatabase* database = nullptr);

    OdDbDatabase* database() const override;
    void setDatabase(OdDbDatabase* database);

private:
    OdSmartPtr<OdDbDatabase> m_database;
};
using OdGiContextForDbDatabasePtr = OdSmartPtr<OdGiContextForDbDatabase>;
