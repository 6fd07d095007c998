#pragma once

#include "kit/base/arena.h"
#include "kit/db/record_ops.h"

#include <deque>

/// The steps that can be undone and redone. A change is its own inverse: applying it swaps what it holds with what the
/// object has, so undoing is applying a step backwards, and redoing applying it forwards.
class UndoLog {
public:
    struct Values {
        RecordPtr record;
        FieldSet fields; ///< Those of the record that count.
    };
    struct Change {
        OdDbObjectId id;
        /// Without other values, the change turns the object's erased flag over.
        std::unique_ptr<Values> other;
        bool isEdit = true;
        /// In place of the two above, for what isn't part of the drawing.
        std::unique_ptr<std::function<void()>> swapOutside;
    };

    /// `apply` makes a change and announces it.
    explicit UndoLog(std::function<void(Change&)> apply) : m_apply(std::move(apply)) {}

    /// For a change that was just made.
    void add(Change change);

    void openBlock() { ++m_openBlocks; }
    void closeBlock();
    bool isBlockOpen() const { return m_openBlocks > m_transactions.size(); }

    void startTransaction();
    void endTransaction(bool abort);

    bool hasUndo() const { return !m_done.empty() || !m_open.empty(); }
    bool hasRedo() const { return !m_undone.empty() && m_open.empty(); }
    void undo();
    void redo();

    /// Names the state that the edits have led to; undoing them gives the earlier name again.
    uint64_t editState() const;
    /// Names the present state for good: editState() comes back to it only with the same edits. It ends the step that
    /// is being collected, unless a transaction is open.
    uint64_t settle();

private:
    using Changes = OdHugeVector<Change>; ///< Millions, when a whole drawing is changed.
    struct Step {
        Changes changes;
        uint64_t editState;
    };
    void closeStep();
    ptrdiff_t openEdits() const;

    std::function<void(Change&)> m_apply;
    std::deque<Step> m_done, m_undone;
    Changes m_open;
    std::vector<size_t> m_transactions; ///< How many changes were open when each began.
    size_t m_openBlocks = 0;
    uint64_t m_lastEditState = 0;

    /// A state inside a transaction that was given a name, and how many edits had led to it.
    struct NamedState {
        ptrdiff_t edits;
        uint64_t editState;
    };
    std::optional<NamedState> m_named;
};
