#pragma once

#include "core/measure/find/search_area.h"

/// One search for a symbol, as far as the drawing's view shows what it finds. On a sheet an occurrence is listed for
/// each viewport that shows it.
class WfSymbolRecognizer {
public:
    /// The entities lie directly in a space of one drawing.
    explicit WfSymbolRecognizer(OdDbObjectIdArray sample) : m_sample(std::move(sample)) {}

    enum Reach { Near, Wide }; ///< Wide also finds what `findInexactSymbols` does.

    void run(const WfSearchArea& area, Reach reach = Near);
    /// The sample is the first, if the area has it, and what is furthest off comes last.
    const std::vector<WfSymbolHitGroup>& hits() const { return m_hits; }

private:
    OdDbObjectIdArray m_sample;
    std::vector<WfSymbolHitGroup> m_hits;
};
