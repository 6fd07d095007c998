#pragma once

#include <memory>

/// While it lives, a handler of signals has a stack of its own on this thread, so that one that runs out of stack still
/// leaves a crash report. Put one at the start of whatever reads or draws on another thread.
class OdSignalStack {
public:
    OdSignalStack();
    ~OdSignalStack();
    OdSignalStack(const OdSignalStack&) = delete;

private:
    std::unique_ptr<char[]> m_memory;
};
