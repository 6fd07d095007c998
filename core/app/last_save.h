#pragma once

#include "platform/termination.h"

/// While it lives, what the user has measured is saved when the session ends, by whichever way: a log-out, a signal or
/// the end of the X server. Nothing is asked then, and tools may still be waiting for a point.
class LastSave {
public:
    LastSave();
    ~LastSave();

private:
    TerminationWatch m_termination;
};
