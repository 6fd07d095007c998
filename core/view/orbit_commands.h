#pragma once

#include "core/services/command.h"

/// Turns the camera about the drawing by drags. Where a drag starts decides how: see the circles of the free orbit.
class WfOrbitCommand : public WfBaseCommand {
protected:
    enum Kind { kConstrained, kFree, kContinuous };
    explicit WfOrbitCommand(Kind kind) : m_kind(kind) {}

private:
    void run(OdDbCommandContext& context) override;

    Kind m_kind;
};

struct WfCmd_3dConstrainedOrbit : WfOrbitCommand {
    WfCmd_3dConstrainedOrbit() : WfOrbitCommand(kConstrained) {}
};

/// Shows the circles.
struct WfCmd_3dFreeOrbit : WfOrbitCommand {
    WfCmd_3dFreeOrbit() : WfOrbitCommand(kFree) {}
};

/// Goes on turning after each drag.
struct WfCmd_3dContinuousOrbit : WfOrbitCommand {
    WfCmd_3dContinuousOrbit() : WfOrbitCommand(kContinuous) {}
};
