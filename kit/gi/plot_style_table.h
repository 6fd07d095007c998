#pragma once

#include "kit/base/span.h"
#include "kit/gi/context.h"

#include <QStringList>

#include <optional>
#include <vector>

struct PlotSettingsData;

/// What one entry of a plot style table changes.
struct OdPlotStyle {
    OdString name;
    std::optional<OdRgb> color;
    std::optional<int> lineWeight; ///< 1/100 mm.
    bool isGray = false;
    int ink = 100; ///< Percent.

    void apply(OdGiPlotPen& pen) const;
};

/// A .ctb file, with one style for each colour of the palette, or a .stb file, whose styles go by name.
class OdPlotStyleTable {
public:
    /// Nothing for bytes that are damaged or are no such table.
    static std::optional<OdPlotStyleTable> read(OdSpan<const uint8_t> bytes);

    bool isNamed() const { return m_isNamed; }
    /// Both may give null.
    const OdPlotStyle* styleOf(const OdCmEntityColor& color) const;
    const OdPlotStyle* styleNamed(const OdString& name) const;

private:
    bool m_isNamed = false;
    std::vector<OdPlotStyle> m_styles;
};

/// The tables that need no file.
QStringList odgiBuiltInPlotStyleTables();

/// What the table that a set-up names makes of pens; empty where it names none, or one that is missing or damaged and
/// isn't built in.
OdGiPlotStyles odgiPlotStylesOf(const PlotSettingsData& settings, OdDbDatabase& database);
