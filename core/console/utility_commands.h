#pragma once

#include "core/services/command.h"

/// "diesel": evaluates expressions until it is cancelled.
class WfCmd_Diesel : public WfBaseCommand {
public:
    void run(OdDbCommandContext& context) override;
};

/// "handle": prints the handles of a selection in a form that selects it again.
class WfCmd_Handle : public WfBaseCommand {
public:
    void run(OdDbCommandContext& context) override;
};

/// "osnap": switches one object snap on or off.
class WfCmd_OSnap : public WfBaseCommand {
public:
    void run(OdDbCommandContext& context) override;
};

/// "script": runs a script file; the words after its name are its arguments.
class WfCmd_Script : public WfBaseCommand {
public:
    void run(OdDbCommandContext& context) override;
};

/// "commandline"
class WfCmd_UiConsoleShow : public WfBaseCommand {
public:
    void run(OdDbCommandContext& context) override;
};

/// "commandlinehide"
class WfCmd_UiConsoleHide : public WfBaseCommand {
public:
    void run(OdDbCommandContext& context) override;
};

/// "show_snap_settings_bar" and "hide_snap_settings_bar".
template <bool shown> class WfCmd_SnapBar : public WfBaseCommand {
public:
    void run(OdDbCommandContext& context) override;
};

/// "reload_qss": for developers, applies the style sheet that the setting "Developer/styleSheet" names, and the style
/// anew when the file of "Developer/theme" is there.
class WfCmd_ReloadQSS : public WfBaseCommand {
public:
    void run(OdDbCommandContext& context) override;
};
