#pragma once

#include "core/view/view.h"
#include "core/widgets/save_cursor.h"
#include "kit/ed/command_context.h"
#include "kit/gs/view.h"

#include <QPointer>

/// The view of a command's drawing; null without drawing or view.
OdqView* viewOfContext(const OdDbCommandContext& context);

/// The text with which a command refuses to work on a sheet.
QString onlyInModelSpaceText(const char* command);

/// The view that a command works in, for as long as it runs. While the command waits, the view may change its layout
/// or close; the Gs view is then still there to be moved, unseen. Cursor and hint are put back at the end.
class CommandView {
public:
    /// Raises eNoDatabase or eInvalidView.
    explicit CommandView(const OdDbCommandContext& context);
    ~CommandView();
    Q_DISABLE_COPY(CommandView)

    /// Null once it has closed.
    OdqView* view() const;
    OdGsView& gsView() const { return *m_gsView; }
    /// Goes over to the tile of model space that the hand has entered since.
    void enterTile();
    void setCursor(const QCursor& cursor);
    void showHint(const QString& text);
    /// Stores the camera in the drawing and shows it.
    void finishMove();

private:
    QPointer<OdqView> m_view;
    OdGsViewPtr m_gsView;
    std::optional<SaveCursor> m_cursor;
    std::optional<QString> m_outerHint;
};

/// Has the user drag again and again, until Esc, Enter, a text or a right click; once only when a script gives the
/// points. `begin` gets the point where a drag starts, `tracker` all that follow, and `end` is called after the last.
struct DragLoop {
    CommandView& view; ///< Goes over to the tile where a drag starts.
    OdEdPointTracker& tracker;
    std::function<void(const OdGePoint3d&)> begin;
    std::function<void()> end;

    void run(OdDbCommandContext& context) const;
};
