#pragma once

class IWfVectorizerOverride;
class OdGiCommonDraw;

/// While it lives, what is drawn keeps its colours and line weights, though the view shows the drawing grey or thin.
class WfDrawFlagsGuard {
public:
    /// A dismissed one does nothing.
    explicit WfDrawFlagsGuard(const OdGiCommonDraw& context, bool dismissed = false);
    ~WfDrawFlagsGuard();
    WfDrawFlagsGuard(const WfDrawFlagsGuard&) = delete;

private:
    IWfVectorizerOverride* m_override;
    bool m_gray = false, m_lineWeightsOff = false, m_polylineWidthsOff = false;
};
