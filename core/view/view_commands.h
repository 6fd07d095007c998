#pragma once

#include "core/services/command.h"

/// Makes the layout of a name current.
class WfCmd_QVLayout : public WfBaseCommand {
    void run(OdDbCommandContext& context) override;
};

class WfCmd_Model : public WfBaseCommand {
    void run(OdDbCommandContext& context) override;
};

/// Vectorizes the drawing anew.
class WfCmd_RegenAll : public WfBaseCommand {
    void run(OdDbCommandContext& context) override;
};

class WfCmd_Regen : public WfBaseCommand {
    void run(OdDbCommandContext& context) override;
};

/// Switches line weights on or off.
class WfCmd_ShowLineWidth : public WfBaseCommand {
    void run(OdDbCommandContext& context) override;
};

/// Switches hatches on or off.
class WfCmd_ShowHatchFill : public WfBaseCommand {
    void run(OdDbCommandContext& context) override;
};

/// For drawings that bring a background colour of their own, which DWG and DXF don't.
class WfCmd_BackgroundToApp : public WfBaseCommand {
    void run(OdDbCommandContext&) override {}
};

class WfCmd_AppToBackground : public WfBaseCommand {
    void run(OdDbCommandContext& context) override;
};

class WfCmd_SetActiveWindowByTitle : public WfBaseCommand {
    void run(OdDbCommandContext& context) override;
};

// The camera: camera_commands.cpp.

/// By a window, a factor or a drag, or to the extents.
class WfCmd_Zoom : public WfBaseCommand {
    void run(OdDbCommandContext& context) override;
};

/// By a window, with hints in the view.
class WfCmd_ZoomWin : public WfBaseCommand {
    void run(OdDbCommandContext& context) override;
};

class WfCmd_Pan : public WfBaseCommand {
    void run(OdDbCommandContext& context) override;
};

/// Makes a picked line horizontal.
class WfCmd_RotateView : public WfBaseCommand {
    void run(OdDbCommandContext& context) override;
};

class WfCmd_RotateView90 : public WfBaseCommand {
    void run(OdDbCommandContext& context) override;
};

class WfCmd_RotateViewA90 : public WfBaseCommand {
    void run(OdDbCommandContext& context) override;
};

class WfCmd_RotateView0 : public WfBaseCommand {
    void run(OdDbCommandContext& context) override;
};

/// Turns the y axis of the user coordinate system upwards.
class WfCmd_RestoreUCS : public WfBaseCommand {
    void run(OdDbCommandContext& context) override;
};
