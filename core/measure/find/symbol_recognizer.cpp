#include "core/measure/find/symbol_recognizer.h"

#include "core/services/iq_view.h"
#include "core/services/iq_view_system.h"
#include "kit/db/database.h"

void WfSymbolRecognizer::run(const WfSearchArea& area, Reach reach) {
    m_hits = findSymbols(m_sample);
    if (reach == Wide && !m_hits.empty()) {
        const std::vector<WfSymbolHitGroup> inexact = findInexactSymbols(m_sample, m_hits);
        m_hits.insert(m_hits.end(), inexact.begin(), inexact.end());
    }
    const IqView* view = m_hits.empty() ? nullptr : viewOf(m_sample[0].database());
    if (!view)
        return;
    WfAreaFilter filter(*view, area);
    if (m_sample[0].ownerId() == m_sample[0].database()->getModelSpaceId()) {
        m_hits = filter.ofModel(m_hits);
        return;
    }
    // A sample from the sheet lies beside the viewports, but what looks like it may lie in the model.
    const WfSymbolHitGroup sample = m_hits.front();
    m_hits.erase(m_hits.begin());
    m_hits = filter.ofModel(m_hits);
    if (filter.isInArea(sample.box))
        m_hits.insert(m_hits.begin(), sample);
}
