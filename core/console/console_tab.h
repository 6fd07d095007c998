#pragma once

#include "core/console/command_context.h"
#include "core/console/input_scope.h"
#include "core/console/view_gesture.h"

#include <QElapsedTimer>
#include <QKeyEvent>
#include <QWidget>

#include <functional>

class OdqCommandLineEdit;
class OdqView;
class QLabel;
class QPlainTextEdit;
class QScrollBar;
class WfGripManager;
class WfQuantityDetailItem;
class WfQuantityDetailSubItem;
class WfSelectionSet;
struct WfSnapResult;

/// The console of one drawing, or of the state without drawing: output, prompt and command line, and the context that
/// its commands run in. It keeps the drawing alive.
///
/// A tab is never deleted while a command runs in it: closeTab() only takes it off the screen then, and it deletes
/// itself when the command has ended. So whoever runs a command must expect the tab to be gone afterwards.
class OdqConsoleTab : public QWidget {
    Q_OBJECT

public:
    enum ViewMode { SelectMode, PanMode };

    OdqConsoleTab(OdDbDatabase* database, const CommandNames& commandNames);
    ~OdqConsoleTab() override;

    OdDbDatabase* database() const { return m_context->database(); }
    CommandContextImpl& commandContext() const { return *m_context; }
    CommandState& commandState() const { return m_context->currentState(); }
    bool isClosed() const { return m_closed; }
    void closeTab();

    // Running commands: console_tab_execute.cpp.

    /// `nested` is for a running command that has others run as a part of its work; such a call cancels nothing.
    OdVariant executeCommand(const CommandText& command, bool nested = false);
    OdVariant runScript(const QString& fileName, bool* opened = nullptr);
    bool isCommandRunning() const { return commandState().running; }
    /// The innermost running command, else "viewmode" or "select".
    QString currentCommandName() const;

    // Waiting: console_tab_input.cpp.

    /// Shows the prompt and sleeps until the user answers. Of several typed words the others become pending input.
    /// Raises eNotApplicable outside a command.
    InputWait::Answer waitForInput(InputWait::Kind kind, const QString& prompt, OdEd::Options options,
                                   OdEdStringTracker* tracker);
    bool isWaitingForInput() const;
    /// Answers a waiting point request; false when there is none.
    bool deliverPoint(const OdGePoint3d& point, PointSource source = PointSource::Typed);
    /// Ends a wait that has kInpThrowEmpty with eRightClick.
    void rightClick();
    /// Offers a key press or release to the innermost command; true when it has used it.
    bool offerKey(QKeyEvent* event);
    bool typeAnswer(const QKeyEvent& event);
    /// Empties the command line. Who has typed there from the drawing goes on in the drawing.
    void leaveCommandLine(bool forGood = true);
    /// Whether a tool has points and waits for more: the drawing must not move under the hand by itself.
    bool isFigureBegun() const;
    /// Whether the hand has moved on from its last press in the view, so that no click will come of it.
    bool isDragging() const { return m_isDragging; }
    /// After a point under which something lies: where a frame ends that the hand draws from there, with the button
    /// held down; nothing when it only clicks. `ask` makes the request, with these options.
    std::optional<OdGePoint3d> frameFrom(const OdGePoint3d& point,
                                         const std::function<OdGePoint3d(OdEd::Options)>& ask) const;
    /// For keys that mean an idle drawing.
    void whenIdle(const std::function<void()>& work);
    /// Ends a frame that was begun, else the innermost wait with OdEdCancel; false when there is neither that nor a
    /// running command.
    bool cancelRunning();
    /// Buttons and modifiers, as for OdEdBaseIO::getKeyState().
    uint32_t keyState() const;

    // Output. From other threads it is dropped.

    void putString(const QString& text);
    /// Repeats an answer of the user, unless the echo is off.
    void echo(const QString& prompt, const QString& answer);
    void printResult(const OdVariant& result);
    /// Prints the exception that is being handled, unless it is a cancel or the like.
    void reportError();
    /// Prints it, and has the exit code of a script tell.
    void reportFailure(const QString& text);
    QString transcript() const;

    // State.

    QString filePath() const;
    void setFilePath(const QString& path) { m_filePath = path; }
    QString tabTitle() const;
    ViewMode viewMode() const { return m_viewMode; }
    void setViewMode(ViewMode mode);
    /// Null without a drawing. Its items are always those that are selected in the detail table.
    OdDbSelectionSetPtr workingSelectionSet();
    void setWorkingSelectionSet(OdDbSelectionSet* set);
    void fireSelectionChanged();
    void deselectAll();
    /// Deletes the measured items that are selected, after a question that Enter affirms only where all of them are
    /// among those that the user has `inSight`. False when nothing was deleted.
    bool deleteSelectedItems(const QList<WfQuantityDetailItem*>& inSight, bool asksAlsoWhenSeen = true);
    /// Null without a drawing.
    WfGripManager* gripManager();

public slots:
    /// Esc: empties the command line, else cancels the wait, else empties the selection.
    void cancelCommand();
    /// Enter: the command line answers the waiting request, or is run.
    void executeCommandByInput();
    /// A click on a link of the prompt.
    void keywordByParam(const QString& qsParam);
    /// The Delete key: removes the selected measured items, after a question.
    void eraseCommand();
    void undoCommand();
    void redoCommand();
    void selectAllCommand();

    // The input of the drawing's views: console_tab_view.cpp.

    void slotMouseMove(IqView* iView, QEvent* pEvent, bool& bAccepted);
    void slotMouseButtonPress(IqView* iView, QEvent* pEvent, bool& bAccepted);
    void slotMouseButtonRelease(IqView* iView, QEvent* pEvent, bool& bAccepted);
    void slotMouseDoubleClick(IqView* iView, QEvent* pEvent, bool& bAccepted);
    void slotMouseWheel(IqView* iView, QEvent* pEvent, bool& bAccepted);
    void slotKeyPress(IqView* iView, QEvent* pEvent, bool& bAccepted);
    void slotKeyRelease(IqView* iView, QEvent* pEvent, bool& bAccepted);
    void slotTouchPressed(IqView* iView, QEvent* pEvent, bool& bAccepted);
    void slotTouchMove(IqView* iView, QEvent* pEvent, bool& bAccepted);
    void slotTouchReleased(IqView* iView, QEvent* pEvent, bool& bAccepted);

private:
    struct Run;
    class ViewMenu;

    void resizeEvent(QResizeEvent* event) override;
    /// Sees all presses while there is a frame.
    bool eventFilter(QObject* watched, QEvent* event) override;
    void buildWidgets(const CommandNames& commandNames);
    void showPrompt(const QString& html);
    bool makeWayFor(const CommandText& command);
    OdqConsoleTab* runLevel(Run& run);
    void runWord(CommandState& state, const QString& word);
    void offerPickfirst();
    /// Cancels all that runs: what the scripts still hold was meant for another state of things.
    void giveUpScripts(const QString& reason);
    InputWait::Answer acceptAnswer(InputWait::Answer answer, const QString& prompt, OdEd::Options options);
    void showTyping(OdEdStringTracker& tracker, QObject& untilDeathOf);

    /// Whether a click gives a point: to a command, or to the frame of a selection.
    bool takesPoint() const { return m_frame || commandState().awaits(InputWait::Point); }
    /// Those of that point; 0 without one.
    OdEd::Options pointOptions() const;
    /// The point of the drawing that a position in a view stands for. Every point that the user picks comes from here.
    std::optional<WfSnapResult> pointAt(IqView& view, const QPointF& position, OdEd::Options options);
    bool deliverPointAt(IqView& view, const QPointF& position, bool isRelease);
    bool deliverRelease(IqView& view, const QPointF& position);
    /// What a move of the cursor does while nothing is dragged.
    void followCursor(IqView& view, const QPointF& position);
    void hoverMarks(IqView& view, WfQuantityDetailSubItem* subItem);
    /// Null for none.
    void lightMark(WfQuantityDetailSubItem* subItem, bool alone = false);
    bool pressLeftButton(IqView& view, const QPointF& position);
    /// What a click there takes.
    OdSmartPtr<WfSelectionSet> marksUnder(IqView& view, const QPointF& position);
    bool clickSelect(IqView& view, const QPointF& position);
    /// The menu is about what lies under the hand. True when something else was selected, which may be meant: rooms lie
    /// under all that is measured in them. Just beside that it stays selected.
    bool selectForMenu(IqView& view, const QPointF& position);
    /// Begins a frame. Where something is, a click selects that instead.
    bool beginSelection(IqView& view, const QPointF& position);
    bool endFrame(const IqView& view, const OdGePoint3d& corner, PointSource source);
    /// As "select" does. `keys` are those that were held.
    void selectPicked(const OdDbSelectionSet& picked, uint32_t keys);
    /// False when that key has none. The tool gets the one that went down `next`.
    bool startToolOf(int key, const IqView& view, const std::optional<QKeyEvent>& next = {});
    /// Runs a command that may ask for input, once the event at hand is done with.
    void startLater(const QString& command);

    // The context menu of a view: console_tab_menu.cpp.
    void showViewMenu(IqView& view, const QPoint& position);
    void addMeasuringItems(ViewMenu& menu, bool asksBeforeDeletion);
    void addDrawingItems(ViewMenu& menu, const OdqView& view);
    void deleteFromView(bool asksAlsoWhenSeen);

    CommandContextImplPtr m_context;
    std::unique_ptr<WfGripManager> m_gripManager;
    QString m_filePath;
    ViewMode m_viewMode = PanMode;
    bool m_closed = false;
    ViewGesture m_gesture;
    /// Selects what it holds. The next click or the end of the drag closes it, and whatever else the user does takes it
    /// away.
    struct SelectionFrame {
        SelectionFrame(OdqConsoleTab& tab, const OdGePoint3d& from, WfSelectionSet& underPress);
        ~SelectionFrame();

        OdqConsoleTab& tab;
        OdGePoint3d corner;
        OdSmartPtr<WfSelectionSet> underPress; ///< Meant unless the hand drags on; then the release closes the frame.
        uint32_t keys;                         ///< Those that were held at its beginning.
        OdEdInputTrackerPtr tracker;
        InputScope scope;
    };
    std::optional<SelectionFrame> m_frame;
    QPointF m_pressedAt;                   ///< Where the left button went down in the view.
    bool m_isDragging = false;             ///< With the left button, since then.
    bool m_isPressed = false;              ///< That press gave a point, and no command has seen the release.
    int m_idleKey = 0;                     ///< The last key that went down in the view, unless a command ran.
    Qt::KeyboardModifiers m_idleModifiers; ///< Those at that moment: Ctrl may be let go first.
    bool m_hasPinched = false;             ///< A second finger has taken part in the touch that is going on.
    bool m_typesFromDrawing = false;       ///< What stands in the command line was typed over the drawing.

    QPlainTextEdit* m_output = nullptr;
    QScrollBar* m_scrollBar = nullptr;
    QLabel* m_prompt = nullptr;
    OdqCommandLineEdit* m_commandLine = nullptr;
    QElapsedTimer m_sinceRepaint;
};
