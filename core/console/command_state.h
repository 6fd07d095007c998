#pragma once

#include "core/console/command_history.h"
#include "core/console/command_text.h"
#include "core/console/input_wait.h"
#include "kit/base/variant.h"
#include "kit/ed/command_stack.h"
#include "kit/ed/input_tracker.h"
#include "kit/ed/keywords.h"

/// How a point was given: typed or by a script, by a press or a touch, or where a drag ended.
enum class PointSource { Typed, Clicked, Dragged };

/// One level of running commands in a drawing. A command that starts while another one runs gets a new level.
struct CommandState {
    // The command line that runs here.
    bool running = false;
    bool isTyped = false;                           ///< It or its last answer, into the command line.
    int nestingDepth = 0;                           ///< above 0 inside a script; input is not echoed there
    int loopLevel = 0;                              ///< how many event loops ran when it started
    ExStringIOPtr pending = ExStringIO::create({}); ///< answers and further commands
    /// Set for good when the level is cancelled: every further request fails with it.
    std::shared_ptr<const OdErrorExecuteCommandAfterCancelContext> cancelReason;
    OdVariant result;

    // The command of it that runs now.
    QString commandName;    ///< the global name, or as typed when it is no command; empty between commands
    OdEdCommandPtr command; ///< null for a name that is tried as a system variable

    // The request that the command has made.
    std::optional<InputType> inputType;
    OdEdKeywords keywords;
    OdEdInputTrackerPtr tracker;
    InputWait* wait = nullptr;                    ///< while the user is waited for
    bool isEscMissed = false;                     ///< It came right behind the last answer, and is for the next wait.
    PointSource pointSource = PointSource::Typed; ///< of the last point

    /// Whether the command is one step of undo, and so has to make way for another such command.
    bool isEditing() const { return running && !(command && (command->flags() & OdEdCommand::kNoUndoMarker)); }
    bool awaits(InputWait::Kind kind) const { return wait && wait->kind() == kind && !wait->hasEnded(); }
    void throwIfCancelled() const {
        if (cancelReason)
            throw OdEdCancel(cancelReason);
    }
    void throwMissedEsc() {
        if (std::exchange(isEscMissed, false))
            throw OdEdCancel();
    }
};
