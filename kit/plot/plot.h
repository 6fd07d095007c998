#pragma once

#include "kit/gs/vector_picture.h"
#include "kit/plot/page.h"

/// A layout on its sheet, ready to be painted. All that can fail happens while it is made, so that nothing is sent to a
/// printer by a plot that can't be done.
class OdPlot {
public:
    /// What limits how finely the drawing is cut, and the thinnest pen.
    static constexpr int kLeastDpi = 100, kUsualDpi = 300;

    /// Raises OdEdCancel when `meter`, which may be null, is cancelled, and eInvalidInput with the reason for a set-up
    /// that can't be plotted.
    OdPlot(OdDbObjectId layout, const PlotSettingsData& settings, const QMarginsF& printer = {},
           OdDbHostAppProgressMeter* meter = nullptr);

    /// The plot style table that the set-up names, when it couldn't be used: the plot is made without it.
    const OdString& missingStyleTable() const { return m_missingStyleTable; }

    /// The paper as the sheet is read: a sheet that lies across asks for a page that does.
    QSizeF pageMillimetres() const { return {m_page.size.x, m_page.size.y}; }

    /// Onto a page of about that size. `painter` counts in dots from the page's upper left corner; its state changes.
    void paint(QPainter& painter, double dotsPerInch, const QSizeF& pageMillimetres,
               OdDbHostAppProgressMeter* meter = nullptr) const;

private:
    OdGsPage m_page;
    OdString m_missingStyleTable;
    OdGsVectorPicture m_picture;
};
