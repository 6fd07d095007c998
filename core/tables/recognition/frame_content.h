#pragma once

#include "core/tables/recognition/frame.h"

/// Everything that is drawn, before the sheets have shared it out.
struct WfTablePools {
    WfTableLines lines; ///< By their left ends.
    WfTableTexts texts;
    std::vector<WfTableArc> arcs;
    WfTableLines arrowheads;
};

/// Gives each sheet what lies in it, the first one first, sets its title block apart, and takes out the symbols.
std::vector<WfTableFrame> collectFrameContent(const std::vector<WfFrameBorder>& borders, const WfTablePools& pools,
                                              double tolerance);

/// Takes out what would pass for lines of a table: circles, arrows and what hangs on them, and slashes in cells.
void removeSymbols(WfTableFrame& frame, double tolerance);

/// Moves the items that a test accepts to the end of another list; both keep their order.
template <class Item, class Test> void moveItems(std::vector<Item>& from, std::vector<Item>& to, Test test) {
    size_t kept = 0;
    for (size_t i = 0; i < from.size(); ++i) {
        if (test(from[i]))
            to.push_back(std::move(from[i]));
        else if (kept++ != i)
            from[kept - 1] = std::move(from[i]);
    }
    from.resize(kept);
}
