/*
 * Builds selection sets from typed handles. select() starts from the PICKFIRST set or the default
 * set, has selectByText() turn each answer into a set of its own, and lets merge() add it to the
 * result or take it out. merge() also asks the tracker, keeps the highlighting in step and reports
 * through countMessage(). A set gathered from answers is kept as the previous selection.
 */
#include "kit/ed/ex_command_context.h"

#include "kit/base/numbers.h"
#include "kit/db/accessors/entity.h"
#include "kit/db/database.h"
#include "kit/ed/input_tracker.h"

#include <QRegularExpression>
#include <QScopeGuard>

using namespace OdEd;

namespace {

// The null test comes first, as an id without entity data must not reach the other two.
bool isSelectable(OdDbObjectId id) {
    const auto* entity = id.data<EntityData>();
    return entity && isShown(*entity) && entity->owner == id.database()->getActiveLayoutBTRId();
}

} // namespace

// 3 found, 2 of them new and 5 in all gives "3 found (1 duplicate), 5 total". The total is left
// out when it would merely repeat the number found.
QString ExDbCommandContext::countMessage(int found, int changed, int total, bool removing) const {
    QString message = translated("%1 found").arg(found);
    if (removing)
        message += translated(", %1 removed").arg(changed);
    else if (changed < found)
        message += translated(" (%1 duplicate)").arg(found - changed);
    if (removing || total != found)
        message += translated(", %1 total").arg(total);
    return message;
}

OdDbSelectionSetPtr ExDbCommandContext::newSelectionSet() const {
    return odCreate<OdDbSelectionSet>(&requireDatabase());
}

bool ExDbCommandContext::selectByText(const QString& text, OdDbSelectionSet& found) const {
    if (!m_database)
        return false;
    static const QRegularExpression kHandent(R"re(^\(\s*handent\s+"([^"]*)"\s*\)$)re",
                                             QRegularExpression::CaseInsensitiveOption);
    const QRegularExpressionMatch call = kHandent.match(text);
    bool any = false;
    // A text that is no handent call is itself the list. Entries that are not hexadecimal become
    // handle 0, and those that fail isSelectable() are skipped, so one good entry is enough for
    // success.
    for (const QString& digits : (call.hasMatch() ? call.captured(1) : text).split(u',')) {
        const OdDbObjectId id = m_database->getOdDbObjectId(odParseHex(digits.toStdString()).value_or(0));
        if (isSelectable(id)) {
            found.append(id);
            any = true;
        }
    }
    return any;
}

void ExDbCommandContext::merge(OdDbSelectionSet& target, Options options, const OdDbSelectionSet& picked,
                               OdEdSSetTracker* tracker, OdEdUserIO* report) {
    const bool removing = options & kSelRemove;
    // An empty pick leaves the target as it was, even without PICKADD.
    if (!removing && !picked.isEmpty() && !isPickAdd()) {
        highlight(target, false);
        target.clear();
    }

    // Counted after the clearing, so that replaced members don't distort the number of changes.
    const int before = target.numEntities();
    for (const OdDbSelectionSet::Member& member : picked.members()) {
        const bool selected = target.isMember(member.id);
        // The tracker can refuse a removal, which leaves the member selected and highlighted.
        if (removing && selected && (!tracker || tracker->remove(member.id))) {
            highlightMember(member, false);
            target.remove(member);
        } else if (!removing && (selected || !tracker || tracker->append(member.id))) {
            highlightMember(member, true);
            target.append(member);
        }
    }
    const int total = target.numEntities();
    if (report)
        report->putString(countMessage(picked.numEntities(), std::abs(total - before), total, removing));
}

void ExDbCommandContext::highlight(const OdDbSelectionSet& set, bool on) {
    for (const OdDbSelectionSet::Member& member : set.members())
        highlightMember(member, on);
}

OdDbSelectionSetPtr ExDbCommandContext::select(const QString& prompt, Options options,
                                               const OdDbSelectionSet* defaultSet, const OdEdKeywords& keywords,
                                               OdEdSSetTracker* tracker) {
    const OdDbSelectionSetPtr result = newSelectionSet();
    // Taken out of the member whether it is used or not, so a PICKFIRST set serves one request at
    // most.
    const OdDbSelectionSetPtr first = std::exchange(m_pickfirst, nullptr);
    if (first && !first->isEmpty() && !defaultSet && !(options & kSelIgnorePickfirst)) {
        // kSelRemove is masked out because the result is still empty, and removing from it would
        // yield nothing.
        merge(*result, options & ~kSelRemove, *first, tracker, this);
        return result;
    }

    // With kSelRemove, this is the set that the answers are taken out of.
    if (defaultSet)
        result->append(*defaultSet);
    // A guard, so that the highlighting also goes when a keyword or a rejected answer leaves as an
    // exception.
    const auto unhighlight = qScopeGuard([&] {
        if (!(options & kSelLeaveHighlighted))
            highlight(*result, false);
    });
    do {
        const QString answer = getString(orDefault(prompt, "Select objects:"), 0, {}, keywords, nullptr);
        if (answer.isEmpty())
            break;
        const OdDbSelectionSetPtr picked = newSelectionSet();
        if (selectByText(answer, *picked))
            merge(*result, options, *picked, tracker, this);
        else
            rejectAnswer(answer, options, "*Invalid selection*");
    } while (!(options & kSelSingle));
    // The caller and m_previousSelection share one set, so later changes to it show in both.
    m_previousSelection = result;
    return result;
}
