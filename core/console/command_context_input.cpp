/*
 * Answers the requests for input that a command makes while it runs. Most of the getters take one
 * path: a RequestScope notes the kind of answer and the keywords in the current CommandState, and
 * the base class then does the asking. Text and point requests also open an InputScope for their
 * tracker. File names come as text or from a dialog, and selections go through a SelectionRequest.
 * The scopes put the state back when they are destroyed, so a cancelled request leaves no trace of
 * itself either.
 */
#include "core/console/command_context.h"

#include "core/console/console.h"
#include "core/console/console_tab.h"
#include "core/console/input_scope.h"
#include "core/console/selection_request.h"
#include "core/console/variables.h"
#include "core/host/host_services.h"
#include "core/quantity/model/model.h"
#include "core/selection/selection_set.h"
#include "core/services/iq_quantity_table_system.h"
#include "core/services/iq_view.h"
#include "core/services/iq_view_system.h"

using namespace OdEd;

/// Tells the command line what is asked for. Requests that another request makes on its way change nothing.
class CommandContextImpl::RequestScope {
public:
    // The keywords are swapped in for nested requests as well, while the outer ones are kept here
    // for the destructor. The outer type has to be copied before the body writes to the state.
    RequestScope(CommandState& state, InputType type, const OdEdKeywords& keywords)
        : m_state(state), m_outerType(state.inputType), m_outerKeywords(std::exchange(state.keywords, keywords)) {
        // The outermost request decides the type. Should a getDist lead to a getPoint, the type is
        // already Distance and stays so; Point is set only when nothing was being asked.
        state.inputType = m_outerType.value_or(type);
    }
    // Runs on an exception such as OdEdCancel too. After the outermost request the type is empty
    // again.
    ~RequestScope() {
        m_state.inputType = m_outerType;
        m_state.keywords = m_outerKeywords;
    }

private:
    // The level has to outlive the scope, since the destructor writes to it.
    CommandState& m_state;
    std::optional<InputType> m_outerType;
    OdEdKeywords m_outerKeywords;
};

namespace {

/// A bare file name lies in the folder of the default.
QString besideDefault(const QString& name, QString defaultName) {
    // An empty answer stays empty, or it would turn into the bare folder of the default.
    if (name.isEmpty() || name.contains(u'/') || name.contains(u'\\'))
        return name;
    defaultName.replace(u'\\', u'/');
    // From "C:\a\b.dwg" and "c.dwg" comes "C:/a/c.dwg". Without a slash lastIndexOf gives -1, so
    // that nothing is put before the name.
    return defaultName.left(defaultName.lastIndexOf(u'/') + 1) + name;
}

} // namespace

int CommandContextImpl::getKeyword(const QString& prompt, const OdEdKeywords& keywords, int defaultIndex,
                                   Options options) {
    // The scope needs a name: a temporary would end before the base class begins to ask.
    const RequestScope request(currentState(), InputType::Keyword, keywords);
    return ExDbCommandContext::getKeyword(prompt, keywords, defaultIndex, options);
}

int CommandContextImpl::getInt(const QString& prompt, Options options, int defaultValue, const OdEdKeywords& keywords) {
    const RequestScope request(currentState(), InputType::Int, keywords);
    return ExDbCommandContext::getInt(prompt, options, defaultValue, keywords);
}

double CommandContextImpl::getReal(const QString& prompt, Options options, double defaultValue,
                                   const OdEdKeywords& keywords) {
    const RequestScope request(currentState(), InputType::Real, keywords);
    return ExDbCommandContext::getReal(prompt, options, defaultValue, keywords);
}

QString CommandContextImpl::getString(const QString& prompt, Options options, const QString& defaultValue,
                                      const OdEdKeywords& keywords, OdEdStringTracker* tracker) {
    // Both kinds let blanks into the line, but each has its own history.
    const RequestScope request(currentState(), tracker ? InputType::Text : InputType::String, keywords);
    const InputScope scope(database(), currentState().tracker, tracker);
    return ExDbCommandContext::getString(prompt, options, defaultValue, keywords, tracker);
}

OdCmColor CommandContextImpl::getColor(const QString& prompt, Options options, const OdCmColor& defaultValue,
                                       const OdEdKeywords& keywords) {
    const RequestScope request(currentState(), InputType::Color, keywords);
    return ExDbCommandContext::getColor(prompt, options, defaultValue, keywords);
}

OdGePoint3d CommandContextImpl::getPoint(const QString& prompt, Options options,
                                         const std::optional<OdGePoint3d>& defaultValue, const OdEdKeywords& keywords,
                                         OdEdPointTracker* tracker) {
    // Without a tracker from the caller the options choose a standard one. The scope and the base
    // class must get the same one.
    const OdEdPointTrackerPtr used = tracker ? OdEdPointTrackerPtr(tracker) : standardTracker(options);
    const RequestScope request(currentState(), InputType::Point, keywords);
    InputScope scope(database(), currentState().tracker, used);
    if (WfSnapManager* snap = options & kGptNoOSnap ? nullptr : snapManager())
        scope.showSnap(*snap, defaultValue);
    return ExDbCommandContext::getPoint(prompt, options, defaultValue, keywords, used);
}

double CommandContextImpl::getAngle(const QString& prompt, Options options, double defaultValue,
                                    const OdEdKeywords& keywords, OdEdPointTracker* tracker) {
    const RequestScope request(currentState(), InputType::Angle, keywords);
    return ExDbCommandContext::getAngle(prompt, options, defaultValue, keywords, tracker);
}

double CommandContextImpl::getDist(const QString& prompt, Options options, double defaultValue,
                                   const OdEdKeywords& keywords, OdEdPointTracker* tracker) {
    const RequestScope request(currentState(), InputType::Distance, keywords);
    return ExDbCommandContext::getDist(prompt, options, defaultValue, keywords, tracker);
}

bool CommandContextImpl::takesFileNameAsText() {
    // Answers that already wait, as in a script, have to be read as text, since a dialog would
    // hold them up. Otherwise FILEDIA decides.
    return !currentState().pending->isEmpty() || !getHostServices()->variable("FILEDIA").getBool();
}

QString CommandContextImpl::getFilePath(const QString& prompt, Options options, const OdEdFileRequest& file,
                                        const OdEdKeywords& keywords) {
    // front() needs at least one path. The text branch returns exactly one, and askFileDialog
    // throws rather than return an empty list.
    return getFilePaths(prompt, options & ~kGfpMultiple, file, keywords).front();
}

QStringList CommandContextImpl::getFilePaths(const QString& prompt, Options options, const OdEdFileRequest& file,
                                             const OdEdKeywords& keywords) {
    if (takesFileNameAsText()) {
        const RequestScope request(currentState(), InputType::String, keywords);
        const QString answer = ExDbCommandContext::getFilePath(prompt, options, file, keywords);
        // A finished answer is returned as it stands: it is not trimmed, gets no folder, and even
        // "~" is taken for a name.
        if (baseIO().lastAnswerWasFinished())
            return {answer};
        // A written "~" asks for the dialog after all, and falls through to it once the request
        // scope has ended.
        if (answer != u"~")
            return {besideDefault(answer.trimmed(), file.defaultFileName)};
    }
    return askFileDialog(prompt, options, file);
}

QStringList CommandContextImpl::askFileDialog(const QString& prompt, Options options, const OdEdFileRequest& file) {
    // A level that was cancelled before must fail here, before a dialog opens.
    currentState().throwIfCancelled();
    const QStringList paths = getHostServices()->fileDialog(
        int(options & (kGfpForSave | kGfpMultiple)), file.caption.isEmpty() ? prompt : file.caption,
        file.defaultExtension, file.defaultFileName, file.filter, file.chosenFilter);
    // No path counts as a cancelled request, so callers can rely on a list that isn't empty.
    if (paths.isEmpty())
        throw OdEdCancel();
    // The choice is written to the transcript with each path in quotes, as in "a.dwg" "b.dwg".
    if (OdqConsoleTab* tab = consoleTabOf(database()))
        tab->echo(prompt, u'"' + paths.join("\" \"") + u'"');
    return paths;
}

OdDbSelectionSetPtr CommandContextImpl::newSelectionSet() const {
    return createSelectionSet(database());
}

OdDbSelectionSetPtr CommandContextImpl::select(const QString& prompt, Options options,
                                               const OdDbSelectionSet* defaultSet, const OdEdKeywords& keywords,
                                               OdEdSSetTracker* tracker) {
    return SelectionRequest(*this, prompt, options, keywords, tracker).run(defaultSet);
}

void CommandContextImpl::merge(OdDbSelectionSet& target, Options options, const OdDbSelectionSet& picked,
                               OdEdSSetTracker* tracker, OdEdUserIO* report) {
    auto* into = odCast<WfSelectionSet>(&target);
    const auto* from = odCast<WfSelectionSet>(&picked);
    const WfQuantityModel* document = quantityModelOf(database());
    // Without sets that can hold quantity items, or without a quantity model, there are only
    // entities to merge.
    if (!into || !from || !document)
        return ExDbCommandContext::merge(target, options, picked, tracker, report);

    const bool removing = options & kSelRemove;
    WfQuantityDetailTable& table = *document->detailTable();
    // Removing and toggling start from the items now selected in the table; other picks start from
    // none.
    const WfQuantityItemList kept =
        removing || options & kSelToggleItems ? table.selectedItems() : WfQuantityItemList();
    into->setSelectedItems(kept);
    // Has to be read before the base class changes the target. With 3 entities before and 5 after,
    // 2 are reported; removing 2 of 5 gives 2 as well, by the absolute value. Without PICKADD a
    // pick counts from 0.
    const int before = removing || isPickAdd() ? target.numEntities() : 0;
    // The base class gets no report, because the message is written below.
    ExDbCommandContext::merge(target, options, picked, tracker, nullptr);
    into->setSelectedItems((removing ? withoutItems : toggledItems)(kept, from->selectedItems()));
    // The table and the target have to end up with the same items.
    table.setSelectedItems(into->selectedItems());
    const int total = target.numEntities();
    if (report)
        report->putString(countMessage(picked.numEntities(), std::abs(total - before), total, removing));
}

bool CommandContextImpl::isPickAdd() const {
    // A variable that can't be read counts as switched on, since an empty optional differs from
    // both texts.
    const std::optional<QString> value = variableText(*this, "PICKADD");
    return value != "0" && value != "false";
}

void CommandContextImpl::highlightMember(const OdDbSelectionSet::Member& member, bool on) {
    IqViewSystem* views = getIqViewSystem();
    if (!views)
        return;
    // A member without paths is highlighted as a whole; the loop below then has nothing to do.
    if (member.paths.empty())
        views->postHighlight(on, member.id, {});
    for (const OdDbSelectionSet::Path& part : member.paths)
        views->postHighlight(on, member.id, part.path);
}

OdGsModel* CommandContextImpl::trackerModel() const {
    IqView* view = viewOf(database());
    return view ? view->getGsModel(true) : nullptr;
}
