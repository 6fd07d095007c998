/*
 * Ties a running command to the view of its drawing, and runs its repeated drags. The view is held
 * weakly and the Gs view by a smart pointer, so once the view has closed, the steps that need it
 * do nothing while gsView() stays usable. Camera moves reach the drawing through storeMove, on a
 * change of tile and in finishMove.
 */
#include "core/view/command_view.h"

#include "core/drawing/navigation.h"
#include "core/services/command_tr.h"
#include "core/services/exception_guard.h"
#include "core/services/iq_console.h"
#include "core/services/iq_view_system.h"
#include "core/services/kit_texts.h"
#include "kit/ed/input_tracker.h"

using namespace OdEd;

OdqView* viewOfContext(const OdDbCommandContext& context) {
    return dynamic_cast<OdqView*>(viewOf(context.database()));
}

QString onlyInModelSpaceText(const char* command) {
    return translatedKitText(odResultText(eOnlyInModelSpace).replace("%ls", command));
}

CommandView::CommandView(const OdDbCommandContext& context) : m_view(viewOfContext(context)) {
    // Goes before the test of the view, so that a missing drawing is reported as such.
    context.requireDatabase();
    m_gsView = m_view ? navigatedGsView(*m_view) : nullptr;
    if (!m_gsView)
        throw OdError(eInvalidView);
}

CommandView::~CommandView() {
    if (m_view && m_outerHint)
        m_view->showHint(*m_outerHint);
}

OdqView* CommandView::view() const {
    // A view that is still open but has lost its drawing counts as closed.
    return m_view && m_view->getDatabase() ? m_view.data() : nullptr;
}

void CommandView::enterTile() {
    OdGsView* const tile = view() && m_view->isModelLayoutShown() ? navigatedGsView(*m_view) : nullptr;
    if (!tile || tile == m_gsView)
        return;
    // finishMove stores the present tile alone, so moves made in the old one would be lost without
    // this.
    storeMove(*m_view, *m_gsView);
    m_gsView = tile;
}

void CommandView::setCursor(const QCursor& cursor) {
    // Ends the earlier SaveCursor before the next one is made, so the two do not nest.
    if (m_view)
        m_cursor.emplace(m_view, cursor);
}

void CommandView::showHint(const QString& text) {
    if (!m_view)
        return;
    // Keeps the hint from before the first call; later calls must not replace it with the
    // command's own.
    m_outerHint = m_outerHint.value_or(m_view->hintText());
    m_view->showHint(text);
}

void CommandView::finishMove() {
    if (!view())
        return;
    // The hand may be in another tile by now.
    storeMove(*m_view, *m_gsView);
    finishCameraMove(*m_view);
}

void DragLoop::run(OdDbCommandContext& context) const {
    const QString prompt = WfCommandTr::tr("Press ESC or ENTER to exit");
    constexpr Options kOptions = kInpThrowEmpty | kInpThrowOther | kGptNoLimCheck | kGptNoUcs | kGptNoOSnap;
    // Asked before the loop, because the drag uses up the input that is waiting.
    const bool isScripted = getIqConsole()->hasPendingInput(context);
    try {
        do {
            const OdGePoint3d start =
                context.userIO().getPoint(prompt, kOptions | kGptStartsDrag | kGptEntersTile, {}, {}, &tracker);
            // Has to come before `begin`, which may read the Gs view, as RTZoomTracker does for
            // its start width.
            view.enterTile();
            begin(start);
            context.userIO().getPoint(prompt, kOptions | kGptOnRelease, {}, {}, &tracker);
            end();
        } while (!isScripted);
    } catch (...) {
        // Ways of ending the input finish the loop normally, so the caller still gets to
        // finishMove. Real errors go on. `end` is not called for a drag that is broken off.
        if (!currentExceptionIsInputCondition())
            throw;
    }
}
