/*
 * Clears three flags of the vectorizer's override and puts the former values back at the end of
 * the scope, so guards can be nested. Without an override, or when dismissed, the pointer is null
 * and nothing is touched.
 */
#include "core/quantity/marks/draw_flags_guard.h"

#include "kit/gi/draw_context.h"
#include "kit/gi/vectorizer_override.h"

WfDrawFlagsGuard::WfDrawFlagsGuard(const OdGiCommonDraw& context, bool dismissed)
    : m_override(dismissed ? nullptr : context.vectorizerOverride()) {
    if (!m_override)
        return;
    m_gray = std::exchange(m_override->gray, false);
    m_lineWeightsOff = std::exchange(m_override->lineWeightsOff, false);
    m_polylineWidthsOff = std::exchange(m_override->polylineWidthsOff, false);
}

WfDrawFlagsGuard::~WfDrawFlagsGuard() {
    if (!m_override)
        return;
    m_override->gray = m_gray;
    m_override->lineWeightsOff = m_lineWeightsOff;
    m_override->polylineWidthsOff = m_polylineWidthsOff;
}
