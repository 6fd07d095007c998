#pragma once

#include "core/console/command_state.h"
#include "kit/ed/ex_command_context.h"

#include <list>

class CommandContextImpl;
class WfSnapManager;
using CommandContextImplPtr = OdSmartPtr<CommandContextImpl>;

/// The command context of one console tab: the kit's requests with the command line, the view and the file dialog
/// around them, and the levels of the commands that run in the drawing.
class CommandContextImpl : public ExDbCommandContext {
    OD_RX_CLASS(CommandContextImpl, ExDbCommandContext, "CommandContextImpl");

    /// Which running commands a cancel is meant for. Whatever runs inside them goes with them.
    enum CancelScope { EditingCommands, AllCommands };

    CommandContextImpl(OdEdBaseIO* io, OdDbDatabase* database);
    ~CommandContextImpl() override;

    /// The innermost level; there is always one.
    CommandState& currentState() { return m_states.back(); }
    /// Outermost first.
    const std::list<CommandState>& states() const { return m_states; }
    /// Marks a level as running: the outermost when it is idle, else a new one.
    CommandState& beginLevel(ExStringIO* input, int nestingDepth, bool echo);
    void endLevel(bool echo);
    /// Whether the input of the current level is repeated in the output.
    bool isEchoShown() const { return m_states.back().nestingDepth < m_echoDepth; }

    /// Cancels running levels and has `next` run after the outermost of them has ended. False when none was meant.
    bool cancelForCommand(const CommandText& next, CancelScope scope);
    /// Cancels all levels but leaves their pending input, which may go on in another drawing.
    void cancelForClose();
    /// Whether the running commands are making way for one that closes the drawing.
    bool isClosing() const;
    /// Ends the innermost wait with `error`; does nothing when nothing waits, or when its answer has come.
    void interruptInput(std::exception_ptr error);
    /// Esc. Right behind an answer it is for the next wait.
    void cancelInput();
    /// Runs a modal dialog as a wait of the running command: what ends a wait closes it, and is thrown.
    int execDialog(QDialog& dialog);

    /// The outermost editing command makes one undo step of all that happens until it ends.
    void beginUndoStep();
    /// True when that closed the step.
    bool endUndoStep();

    int getKeyword(const QString& prompt, const OdEdKeywords& keywords, int defaultIndex,
                   OdEd::Options options) override;
    int getInt(const QString& prompt, OdEd::Options options, int defaultValue, const OdEdKeywords& keywords) override;
    double getReal(const QString& prompt, OdEd::Options options, double defaultValue,
                   const OdEdKeywords& keywords) override;
    QString getString(const QString& prompt, OdEd::Options options, const QString& defaultValue,
                      const OdEdKeywords& keywords, OdEdStringTracker* tracker) override;
    OdCmColor getColor(const QString& prompt, OdEd::Options options, const OdCmColor& defaultValue,
                       const OdEdKeywords& keywords) override;
    /// By the file dialog, unless FILEDIA is off or an answer is pending; the answer "~" opens it then.
    QString getFilePath(const QString& prompt, OdEd::Options options, const OdEdFileRequest& file,
                        const OdEdKeywords& keywords) override;
    /// getFilePath() for requests with kGfpMultiple.
    QStringList getFilePaths(const QString& prompt, OdEd::Options options, const OdEdFileRequest& file,
                             const OdEdKeywords& keywords = {});
    OdGePoint3d getPoint(const QString& prompt, OdEd::Options options, const std::optional<OdGePoint3d>& defaultValue,
                         const OdEdKeywords& keywords, OdEdPointTracker* tracker) override;
    double getAngle(const QString& prompt, OdEd::Options options, double defaultValue, const OdEdKeywords& keywords,
                    OdEdPointTracker* tracker) override;
    double getDist(const QString& prompt, OdEd::Options options, double defaultValue, const OdEdKeywords& keywords,
                   OdEdPointTracker* tracker) override;

    /// Null without a drawing, and while the variable "snap" is off.
    WfSnapManager* snapManager();

    /// A WfSelectionSet, as are all sets that this context hands out.
    OdDbSelectionSetPtr newSelectionSet() const override;
    OdDbSelectionSetPtr select(const QString& prompt, OdEd::Options options, const OdDbSelectionSet* defaultSet,
                               const OdEdKeywords& keywords, OdEdSSetTracker* tracker) override;
    /// Picked items replace the selected ones of the detail table, unless they are to be toggled or removed.
    void merge(OdDbSelectionSet& target, OdEd::Options options, const OdDbSelectionSet& picked,
               OdEdSSetTracker* tracker, OdEdUserIO* report) override;
    bool isPickAdd() const override;
    void highlightMember(const OdDbSelectionSet::Member& member, bool on) override;

    /// Whether a file name is to be typed rather than chosen in a dialog.
    bool takesFileNameAsText();

    OdGsModel* trackerModel() const override;

private:
    class RequestScope;

    QString translated(const char* english) const override;
    void complain(const QString& text) override;

    QStringList askFileDialog(const QString& prompt, OdEd::Options options, const OdEdFileRequest& file);
    /// The innermost one; null when nothing waits.
    CommandState* waitingState();

    std::list<CommandState> m_states{1};
    OdSmartPtr<WfSnapManager> m_snapManager;
    int m_echoDepth = 1;
    int m_undoDepth = 0;
    bool m_undoStepIsNested = false;
};

/// The context that the console hands to its commands; raises OdError_NotThatKindOfClass for another one.
inline CommandContextImpl& consoleContext(OdEdCommandContext& context) {
    return *CommandContextImplPtr(&context);
}
