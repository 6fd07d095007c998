/*
 * Collects changes into steps and moves whole steps between a done and an undone list. add() fills
 * the open step, which ends at once outside a block, or else when the outermost block or
 * transaction closes. Steps carry the number of the edit state they led to, so a state that undo()
 * or redo() reaches again has its old number. Both throw while a transaction is open.
 */
#include "kit/db/undo_log_p.h"

#include "kit/base/error.h"

#include <algorithm>

void UndoLog::add(Change change) {
    m_open.push_back(std::move(change));
    if (m_openBlocks == 0)
        closeStep();
}

void UndoLog::closeBlock() {
    if (isBlockOpen() && --m_openBlocks == 0)
        closeStep();
}

void UndoLog::closeStep() {
    if (m_open.empty())
        return;
    // Read before m_open is emptied, as the number depends on the open edits. A step without edits
    // repeats the number of the step before it.
    const uint64_t state = editState();
    m_lastEditState = std::max(m_lastEditState, state);
    m_done.push_back({std::exchange(m_open, {}), state});
    m_undone.clear();
    m_named.reset();
}

ptrdiff_t UndoLog::openEdits() const {
    return std::count_if(m_open.begin(), m_open.end(), [](const Change& change) { return change.isEdit; });
}

uint64_t UndoLog::editState() const {
    // After states 1, 2 and 3 and two undos, a new edit gets 4, not 2, because m_lastEditState
    // doesn't go back.
    if (std::any_of(m_open.begin(), m_open.end(), [](const Change& change) { return change.isEdit; }))
        return m_named && m_named->edits == openEdits() ? m_named->editState : m_lastEditState + 1;
    return m_done.empty() ? 0 : m_done.back().editState;
}

uint64_t UndoLog::settle() {
    if (m_transactions.empty())
        closeStep();
    else if (const ptrdiff_t edits = openEdits(); edits > 0)
        m_named = {edits, ++m_lastEditState}; // It may yet be aborted, and no other edit may get this name then.
    return editState();
}

void UndoLog::startTransaction() {
    m_transactions.push_back(m_open.size());
    openBlock();
}

void UndoLog::endTransaction(bool abort) {
    if (m_transactions.empty())
        throw OdError(eNotApplicable);
    for (; abort && m_open.size() > m_transactions.back(); m_open.pop_back())
        m_apply(m_open.back());
    if (m_named && openEdits() < m_named->edits)
        m_named.reset();
    // Must come before closeBlock(), which counts down only while more blocks than transactions
    // are open.
    m_transactions.pop_back();
    closeBlock();
}

void UndoLog::undo() {
    if (!m_transactions.empty())
        throw OdError(eNotApplicable);
    closeStep();
    if (m_done.empty())
        return;
    m_undone.push_back(std::move(m_done.back()));
    m_done.pop_back();
    Changes& changes = m_undone.back().changes;
    std::for_each(changes.rbegin(), changes.rend(), std::ref(m_apply));
}

void UndoLog::redo() {
    if (!m_transactions.empty())
        throw OdError(eNotApplicable);
    if (!hasRedo())
        return;
    m_done.push_back(std::move(m_undone.back()));
    m_undone.pop_back();
    for (Change& change : m_done.back().changes)
        m_apply(change);
}
