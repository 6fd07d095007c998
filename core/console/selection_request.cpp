#include "core/console/selection_request.h"

#include "core/console/console.h"
#include "core/console/console_tab.h"
#include "core/selection/visual_selection.h"
#include "core/services/command_tr.h"
#include "core/services/iq_view.h"
#include "core/services/iq_view_system.h"
#include "kit/db/accessors/entity.h"
#include "kit/db/database.h"
#include "kit/db/records/symbols.h"
#include "kit/ed/graph_tracker.h"
#include "kit/ge/line_seg.h"
#include "kit/gi/draw_context.h"

using namespace OdEd;

namespace {

constexpr char kKeywords[] =
    "Window Last Crossing BOX ALL Fence WPolygon CPolygon Group Add Remove Multiple Previous Undo Auto Single";
// clang-format off
enum Keyword {
    Window, Last, Crossing, Box, All, Fence, WPolygon, CPolygon, Group, Add, Remove, Multiple, Previous, Undo, Auto, Single
};
// clang-format on

constexpr Options kPlainPoint = kGptNoLimCheck | kGptNoUcs | kGptNoOSnap;

/// The fence or polygon so far, up to the cursor.
class PolylineSelectionTracker : public GraphTrackerBase {
public:
    PolylineSelectionTracker(const OdGePoint3dArray& points, bool closed, OdGsModel* model)
        : GraphTrackerBase(model), m_points(points), m_closed(closed) {}

    void setValue(const OdGePoint3d& point) override {
        m_cursor = point;
        invalidate();
    }

    bool worldDraw(OdGiWorldDraw* context) const override {
        OdGePoint3dArray line = m_points;
        if (m_cursor)
            line.push_back(*m_cursor);
        if (m_closed && m_points.size() > 1)
            line.push_back(m_points.front());
        context->geometry().polyline(line);
        return true;
    }

private:
    const OdGePoint3dArray& m_points;
    const bool m_closed;
    std::optional<OdGePoint3d> m_cursor;
};

/// Whether the two edges that `next` brings keep clear of those that they don't join.
bool keepsPolygonSimple(const OdGePoint3dArray& points, const OdGePoint3d& next) {
    const OdGeLineSeg3d newest(points.back(), next), closing(next, points.front());
    for (size_t end = 1; end < points.size(); ++end) {
        const OdGeLineSeg3d edge(points[end - 1], points[end]);
        if ((end + 1 < points.size() && newest.intersectWith(edge)) || (end > 1 && closing.intersectWith(edge)))
            return false;
    }
    return true;
}

/// Enter and the right button both say "that's all".
bool meansDone(const OdError& error) {
    return dynamic_cast<const OdEdEmptyInput*>(&error) || error.code() == eRightClick;
}

} // namespace

SelectionRequest::SelectionRequest(CommandContextImpl& context, const QString& prompt, Options options,
                                   const OdEdKeywords& keywords, OdEdSSetTracker* tracker)
    : m_context(context), m_io(context.userIO()),
      m_prompt(prompt.isEmpty() ? WfCommandTr::tr("Select objects:") : prompt), m_options(options),
      m_hasOwnKeywords(!keywords.isEmpty()), m_keywords(m_hasOwnKeywords ? keywords : kKeywords), m_tracker(tracker),
      m_result(context.newSelectionSet()) {}

OdDbSelectionSetPtr SelectionRequest::run(const OdDbSelectionSet* defaultSet) {
    const OdDbSelectionSetPtr first = m_io.pickfirst();
    m_io.setPickfirst(nullptr);
    if (first && !first->isEmpty() && !defaultSet && !(m_options & kSelIgnorePickfirst)) {
        merge(*first, kSelRemove | kSelToggleItems);
        return m_result;
    }

    if (defaultSet && !defaultSet->isEmpty())
        merge(*defaultSet, kSelRemove | kSelToggleItems);
    try {
        while (runPass()) {
        }
    } catch (...) {
        m_context.highlight(*m_result, false);
        if (defaultSet && m_options & kSelLeaveHighlighted)
            m_context.highlight(*defaultSet, true);
        throw;
    }
    if (!(m_options & kSelLeaveHighlighted))
        m_context.highlight(*m_result, false);
    m_context.setPreviousSelection(m_result);
    return m_result;
}

bool SelectionRequest::runPass() {
    OdDbSelectionSetPtr picked;
    try {
        picked = pickAtPoint();
    } catch (const OdEdKeyword& answer) {
        if (m_hasOwnKeywords)
            throw;
        picked = pickByKeyword(answer.keywordIndex());
        if (answer.keywordIndex() == Single)
            return true;
    } catch (const OdEdOtherInput& answer) {
        picked = pickByText(answer.string());
    } catch (const OdEdCancel&) {
        m_context.currentState().throwIfCancelled();
        return false;
    } catch (const OdError& error) {
        if (!meansDone(error))
            throw;
        return !endsAtEmptyAnswer();
    }
    if (picked)
        merge(*picked);
    return !(m_options & kSelSingle);
}

bool SelectionRequest::endsAtEmptyAnswer() const {
    if (!m_result->isEmpty() || m_options & kSelAllowEmpty)
        return true;
    if (m_options & kInpThrowEmpty)
        throw OdEdEmptyInput();
    return m_options & kSelSingle;
}

void SelectionRequest::merge(const OdDbSelectionSet& picked, Options ignored) {
    m_context.merge(*m_result, m_options & ~ignored, picked, m_tracker, m_context.isEchoShown() ? &m_io : nullptr);
}

OdDbSelectionSetPtr SelectionRequest::pickAtPoint() {
    const bool atLastPoint = m_options & kSelPickLastPoint;
    m_options &= ~kSelPickLastPoint;
    const OdGePoint3d point =
        atLastPoint ? m_io.getLASTPOINT()
                    : m_io.getPoint(m_prompt, kPlainPoint | kInpThrowOther | kInpThrowEmpty, {}, m_keywords);
    const OdDbSelectionSetPtr picked = selectInView({point}, Mode::kPoint);
    if (m_options & kSelNoImpliedWindow)
        return picked;
    if (picked->isEmpty())
        return pickRectangle(Mode::kBox, point);
    const auto corner = consoleTabOf(m_result->database())->frameFrom(point, [this](Options options) {
        return m_io.getPoint(m_prompt, kPlainPoint | options);
    });
    return corner ? selectInView({point, *corner}, Mode::kBox) : picked;
}

OdDbSelectionSetPtr SelectionRequest::pickByKeyword(int keyword) {
    switch (Keyword(keyword)) {
    case Window: return pickRectangle(Mode::kWindow);
    case Crossing: return pickRectangle(Mode::kCrossing);
    case Box: return pickRectangle(Mode::kBox);
    case Fence: return pickAlongPoints(Mode::kFence);
    case WPolygon: return pickAlongPoints(Mode::kWPoly);
    case CPolygon: return pickAlongPoints(Mode::kCPoly);
    case Last:
    case All: return visibleEntities(keyword == Last);
    case Previous: return m_context.previousSelection();
    case Group:
    case Undo: m_io.putString(WfCommandTr::tr("Not Yet Implemented")); break;
    case Add: m_options &= ~kSelRemove; break;
    case Remove: m_options |= kSelRemove; break;
    case Multiple: m_options &= ~kSelSingle; break;
    case Auto: m_options &= ~(kSelSingle | kSelRemove); break;
    case Single: m_options |= kSelSingle; break;
    }
    return nullptr;
}

OdDbSelectionSetPtr SelectionRequest::pickByText(const QString& text) {
    const OdDbSelectionSetPtr picked = m_context.newSelectionSet();
    if (m_context.selectByText(text, *picked))
        return picked;
    if (m_options & kInpThrowOther)
        throw OdEdOtherInput(text);
    m_io.putString(WfCommandTr::tr("*Invalid selection*\nExpects a point or") + u'\n' + m_keywords.words().join(u'/'));
    return nullptr;
}

OdDbSelectionSetPtr SelectionRequest::pickRectangle(Mode mode, std::optional<OdGePoint3d> first) {
    if (!first)
        first = m_io.getPoint(WfCommandTr::tr("Specify first corner:"), kPlainPoint);
    return selectInView(
        {*first, m_io.getPoint(WfCommandTr::tr("Specify opposite corner:"), kPlainPoint | kGptRectFrame)}, mode);
}

OdDbSelectionSetPtr SelectionRequest::pickAlongPoints(Mode mode) {
    const bool isFence = mode == Mode::kFence;
    OdGePoint3dArray points;
    const auto tracker = odCreate<PolylineSelectionTracker>(points, !isFence, m_context.trackerModel());
    for (;;) {
        if (points.empty())
            points = {m_io.getPoint(isFence ? WfCommandTr::tr("Specify first fence point:")
                                            : WfCommandTr::tr("First polygon point:"),
                                    kPlainPoint)};
        try {
            const OdGePoint3d next = m_io.getPoint(isFence ? WfCommandTr::tr("Specify next fence point:")
                                                           : WfCommandTr::tr("Specify endpoint of line:"),
                                                   kPlainPoint | kInpThrowEmpty, {}, "Undo", tracker);
            if (isFence || keepsPolygonSimple(points, next))
                points.push_back(next);
            else
                m_io.putString(WfCommandTr::tr("Invalid point, polygon segments cannot intersect."));
        } catch (const OdEdKeyword&) {
            points.pop_back();
        } catch (const OdError& error) {
            if (!meansDone(error))
                throw;
            return points.size() < (isFence ? 2u : 3u) ? nullptr : selectInView(points, mode);
        }
    }
}

OdDbSelectionSetPtr SelectionRequest::visibleEntities(bool lastOnly) const {
    const OdDbDatabase& database = *m_result->database();
    const OdDbObjectId space =
        database.isOverallViewportActive() ? database.getActiveLayoutBTRId() : database.getModelSpaceId();
    const OdDbObjectIdArray& entities = space.data<BlockRecordData>()->entities;
    const OdDbSelectionSetPtr picked = m_context.newSelectionSet();
    for (size_t index = 0; index < entities.size(); ++index) {
        const OdDbObjectId id = entities[lastOnly ? entities.size() - 1 - index : index];
        if (!id.data<EntityData>() || !isShown(*id.data<EntityData>()))
            continue;
        picked->append(id);
        if (lastOnly)
            break;
    }
    return picked;
}

OdDbSelectionSetPtr SelectionRequest::selectInView(const OdGePoint3dArray& points, Mode mode) const {
    const IqView* view = viewOf(m_result->database());
    if (!view)
        return m_context.newSelectionSet();
    return visualSelect(*view, points, mode, m_options & kSelAllowSubents && m_io.getKeyState() & kControlIsDown);
}
