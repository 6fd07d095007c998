#include "core/selection/pick_text_tracker.h"

#include "core/drawing/entity_text.h"
#include "core/selection/view_cursor.h"
#include "core/services/iq_view.h"
#include "core/services/iq_view_system.h"

namespace {

/// A proxy may hold many texts: it gives the one under the cursor.
QString textAt(const WfPickRecord& record, const WfViewCursor& cursor) {
    if (record.entity->data().kind != OdDbKind::ProxyEntity)
        return entityText(*record.entity);
    std::vector<OdDbEntityPtr> pieces;
    if (record.entity->explode(pieces) != eOk)
        return {};
    for (const OdDbEntityPtr& piece : pieces) {
        const QString text = entityText(*piece);
        OdGeExtents3d box;
        if (text.isEmpty() || !isSeen(record.path, cursor.viewportId(), piece->data().layer) ||
            piece->getGeomExtents(box) != eOk)
            continue;
        box.transformBy(*record.transform);
        if (box.convert2d().contains(cursor.point().convert2d()))
            return text;
    }
    return {};
}

class WfTextSelectionReactor : public OdGsSelectionReactor {
public:
    explicit WfTextSelectionReactor(const WfViewCursor& cursor) : m_cursor(cursor) {}

    using OdGsSelectionReactor::selected;
    uint32_t selected(const OdGiPathNode& node, const OdGiViewport&) override {
        if (!isDrawingEntity(node))
            return kSkipDrawable;
        record.setFromPathNode(node);
        text = textAt(record, m_cursor);
        return text.isEmpty() ? kSkipDrawable : kStop;
    }

    WfPickRecord record;
    QString text;

private:
    const WfViewCursor& m_cursor;
};

std::pair<WfPickRecord, QString> pickText(const IqView* view, const OdGePoint3d& point) {
    for (const int viewport : view ? viewportsToSearch(*view) : std::vector<int>()) {
        const WfViewCursor cursor(*view, viewport, point);
        WfTextSelectionReactor reactor(cursor);
        cursor.select(reactor);
        reactor.record.viewportIndex = viewport;
        if (!reactor.text.isEmpty())
            return {reactor.record, reactor.text};
    }
    return {};
}

} // namespace

WfPickTextTracker::WfPickTextTracker(const IqView& view) : m_database(view.getDatabase()) {}

WfPickTextTracker::~WfPickTextTracker() {
    m_current.highlight(false);
}

void WfPickTextTracker::setValue(const OdGePoint3d& point) {
    auto [record, text] = pickText(viewOf(m_database), point);
    m_string = text;
    if (record.path == m_current.path)
        return;
    m_current.highlight(m_picked.count(m_current.path));
    m_current = std::move(record);
    m_current.highlight(true);
}

void WfPickTextTracker::setPickedHighlighted(bool on) {
    if (on)
        m_picked.insert(m_current.path);
    else
        m_picked.erase(m_current.path);
    m_current.highlight(on);
}
