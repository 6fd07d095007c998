#include "kit/base/signal_stack.h"

#include <csignal>

namespace {

constexpr size_t kSize = 64 * 1024;

} // namespace

OdSignalStack::OdSignalStack() {
    stack_t present{};
    // Work may be nested, and a host may have given the thread one.
    if (::sigaltstack(nullptr, &present) != 0 || !(present.ss_flags & SS_DISABLE))
        return;
    m_memory.reset(new char[kSize]);
    stack_t stack{};
    stack.ss_sp = m_memory.get();
    stack.ss_size = kSize;
    ::sigaltstack(&stack, nullptr);
}

OdSignalStack::~OdSignalStack() {
    if (!m_memory)
        return;
    stack_t none{};
    none.ss_flags = SS_DISABLE;
    ::sigaltstack(&none, nullptr);
}
