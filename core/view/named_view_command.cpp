/*
 * Runs the command for named views: it lists, deletes, saves and restores them, looks at the
 * drawing from fixed directions, and edits what is kept with a view. WfCmd_View::run builds a
 * table of options, asks for a keyword and calls the step found at its index; some steps lead back
 * to the prompt. Steps that need the camera make a CommandView after their questions about the
 * name. Restoring goes from the view record to the viewport and the Gs view, and saving goes the
 * other way through a draft record.
 */
#include "core/view/named_view_command.h"

#include "core/drawing/navigation.h"
#include "core/drawing/view_queries.h"
#include "core/services/command_tr.h"
#include "core/services/iq_application.h"
#include "core/services/iq_console.h"
#include "core/services/kit_diagnostics.h"
#include "core/services/refresh_events.h"
#include "core/view/command_view.h"
#include "kit/base/wildcard.h"
#include "kit/db/accessors/symbol_tables.h"
#include "kit/db/database.h"
#include "kit/db/layer_states.h"
#include "kit/gs/abstract_view.h"

using namespace OdEd;

namespace {

using NamedView = OdSmartPtr<OdDbViewTableRecord>;

// `toCamera` points from the target to the camera and may have any length but zero, since
// applyViewDirection normalizes it.
struct Direction {
    const char* keyword;
    OdGeVector3d toCamera, up;
};

// The first six must keep the order of the keywords in setOrthographicView, which uses the answer
// as an index here. In each entry `up` is at right angles to `toCamera`: for SWIso, -1 * 0.5 - 1 *
// 0.5 + 1 * 1 = 0.
constexpr Direction kDirections[] = {
    {"Top", {0, 0, 1}, {0, 1, 0}},         {"Bottom", {0, 0, -1}, {0, 1, 0}},     {"Front", {0, -1, 0}, {0, 0, 1}},
    {"BAck", {0, 1, 0}, {0, 0, 1}},        {"Left", {-1, 0, 0}, {0, 0, 1}},       {"RIght", {1, 0, 0}, {0, 0, 1}},
    {"SWIso", {-1, -1, 1}, {0.5, 0.5, 1}}, {"SEIso", {1, -1, 1}, {-0.5, 0.5, 1}}, {"NEIso", {1, 1, 1}, {-0.5, -0.5, 1}},
    {"NWIso", {-1, 1, 1}, {0.5, -0.5, 1}},
};

constexpr Options kLineOrDefault = kGstAllowSpaces | kInpEmptyIsDefault;
// The values are the places of the words in "Yes No", as getKeyword answers with an index.
enum YesOrNo { kYes, kNo };

// Finding views

std::vector<NamedView> viewsMatching(const OdDbDatabase& database, const QString& pattern) {
    // The list is complete before a caller acts on it, so deleteNamedViews does not erase from a
    // table that it is still walking through.
    std::vector<NamedView> found;
    for (const OdDbObjectId id : database.symbols(OdDbTableType::View)) {
        if (odWildcardMatch(symbolName(id), pattern))
            found.push_back(id.open<OdDbViewTableRecord>());
    }
    return found;
}

// Null when there is no view of that name; callers test for it.
NamedView findNamedView(const OdDbCommandContext& context, const QString& name) {
    return context.database()->findSymbol(OdDbTableType::View, name).open<OdDbViewTableRecord>();
}

QString missingViewText(const QString& name) {
    return WfCommandTr::tr("Cannot find view \"%1\".").arg(name);
}

void listNamedViews(OdDbCommandContext& context) {
    // Names are padded to this width to line up the letters after them, P for paper space and M
    // for model space. A longer name is not cut and pushes its letter to the right.
    constexpr int kNameColumns = 35;
    OdDbUserIO& io = context.userIO();
    const QString pattern =
        io.getStringOrKeyword(WfCommandTr::tr("Enter view name(s) to list <*>"), kLineOrDefault, "*", "*");
    const std::vector<NamedView> found = viewsMatching(*context.database(), pattern);
    io.putString(WfCommandTr::tr("Saved views:"));
    io.putString(found.empty() ? WfCommandTr::tr("No matching views found.")
                               : WfCommandTr::tr("View name                        Space"));
    for (const NamedView& view : found)
        io.putString(view->getName().leftJustified(kNameColumns) + (view->isPaperspaceView() ? u'P' : u'M'));
}

// Asks until the name of an existing view is given, so the result is not null. A question mark
// lists views and asks again; apart from a found view, only an exception leads out.
NamedView pickNamedView(OdDbCommandContext& context, const QString& prompt) {
    for (;;) {
        const QString name = context.userIO().getStringOrKeyword(prompt, kGstAllowSpaces, "?", "?");
        if (name == u"?")
            listNamedViews(context);
        else if (NamedView found = findNamedView(context, name))
            return found;
        else
            refuse(context.userIO(), missingViewText(name));
    }
}

/// Enter deletes nothing: all views go only when the star is typed.
void deleteNamedViews(OdDbCommandContext& context) {
    OdDbUserIO& io = context.userIO();
    const QString pattern = io.getString(WfCommandTr::tr("Enter view name(s) to delete:"), kLineOrDefault);
    if (pattern.isEmpty())
        return;
    const std::vector<NamedView> found = viewsMatching(*context.database(), pattern);
    io.putString(WfCommandTr::tr("Saved views:"));
    if (found.empty())
        io.putString(WfCommandTr::tr("No matching view names found."));
    // Makes the whole deletion one step to undo, however many views the pattern matches.
    const OdDbUndoBlock oneStep(*context.database());
    for (const NamedView& view : found) {
        if (const OdResult result = context.database()->erase(view->objectId()); result != eOk)
            throw OdError(result);
    }
}

// Saving and restoring

OdDbObjectPtr viewportOf(const CommandView& view) {
    // The Gs view knows the drawing's viewport by its id. Without an object behind it there is
    // nothing to copy settings from or to, so this raises eInvalidView and callers need no test
    // for null.
    OdDbObjectPtr viewport = view.gsView().clientViewInfo().viewportObjectId.openObject();
    if (!viewport)
        throw OdError(eInvalidView);
    return viewport;
}

// Either side may be a view record or a viewport: restoreNamedView copies from the record,
// storeNamedView into one. Without `withUcs`, the target keeps its own UCS and elevation.
void copySettings(const OdRxObject* from, const OdRxObject* to, bool withUcs) {
    const OdDbAbstractViewportData source(from);
    OdDbAbstractViewportData target(to);
    target.setRenderMode(source.renderMode());
    target.setVisualStyle(source.visualStyle());
    if (!withUcs)
        return;
    OdGePoint3d origin;
    OdGeVector3d xAxis, yAxis;
    source.getUcs(origin, xAxis, yAxis);
    target.setUcs(origin, xAxis, yAxis);
    target.setElevation(source.elevation());
}

void restoreNamedView(OdDbCommandContext& context) {
    NamedView named;
    while (!named) {
        // Behind a name that came with the command stands the next one, and no answer.
        const bool mayAskAgain = !getIqConsole()->hasPendingInput(context);
        // The console is questioned before this call, since reading the name may use up the last
        // of the waiting input.
        const QString name = context.userIO().getString(WfCommandTr::tr("Enter view name to restore"), kGstAllowSpaces);
        if (name.isEmpty())
            return;
        named = findNamedView(context, name);
        if (!named && !mayAskAgain)
            throw OdError(missingViewText(name));
        if (!named)
            refuse(context.userIO(), missingViewText(name));
    }
    // Made when the name is settled, so a wrong name or an empty answer leaves the view untouched.
    CommandView view(context);
    view.gsView().setCamera(OdAbstractViewPE(named).camera());
    copySettings(named, viewportOf(view), named->data().hasUcs);
    // copySettings has changed the viewport in the drawing; the Gs view is given style and mode as
    // well, so that the screen shows the same.
    view.gsView().setVisualStyle(OdAbstractViewPE(named).visualStyle());
    view.gsView().setMode(OdAbstractViewPE(named).renderMode());
    view.finishMove();
    // A view whose layer state cannot be restored is no error: its camera is used all the same,
    // and the layers are refreshed only after a success.
    if (OdDbLayerState::restore(*context.database(), named->getLayerState()) == eOk)
        getIqApplication()->refresh(RefreshEvent::layerChanged);
}

// The question comes up only for a name that is taken, and No is its default.
bool mayUseName(OdDbCommandContext& context, const QString& name) {
    const QString question = WfCommandTr::tr("View \"%1\" already exists. Replace it? <N>").arg(name);
    return context.database()->findSymbol(OdDbTableType::View, name).isNull() ||
           context.userIO().getKeyword(question, "Yes No", kNo) == kYes;
}

/// The record is put together outside the drawing, where it then arrives as one edit that is worth saving.
void storeNamedView(OdDbCommandContext& context, const CommandView& view, const QString& name, const OdGsCamera& camera,
                    bool withUcs) {
    OdDbDatabase& database = *context.database();
    const OdDbObjectPtr viewport = viewportOf(view);
    const NamedView draft = OdDbViewTableRecord::createObject();
    OdAbstractViewPE(draft).setCamera(camera);
    copySettings(viewport, draft, withUcs);

    const OdDbUndoBlock oneStep(database);
    // A record that exists is used again, so replacing a view keeps what is not set below, such as
    // its category and layer state.
    OdDbObjectId id = database.findSymbol(OdDbTableType::View, name);
    if (id.isNull()) {
        ViewData empty;
        empty.name = name;
        id = database.addSymbol(std::move(empty));
    }
    const OdDbEdit<ViewData> record = database.edit<ViewData>(id);
    record->camera = draft->data().camera;
    record->shading = draft->data().shading;
    // Without `withUcs` the draft was given no UCS of the viewport, and `hasUcs` then tells
    // restoreNamedView to leave the UCS alone.
    record->ucs = draft->data().ucs;
    record->hasUcs = withUcs;
    // Takes both: the viewport must hold ViewportData, and the overall viewport must be active.
    // When one works inside another viewport of the sheet, the view is stored as one of model
    // space.
    record->isPaperSpace = viewport->objectId().data<ViewportData>() && database.isOverallViewportActive();
}

bool savesUcs(const OdDbDatabase& database) {
    return database.getSysVar("UCSVIEW").getBool();
}

void saveNamedView(OdDbCommandContext& context) {
    const QString name = context.userIO().getString(WfCommandTr::tr("Enter view name to save"), kGstAllowSpaces);
    // Both ways out come before anything is changed in the drawing.
    if (name.isEmpty() || !mayUseName(context, name))
        return;
    const CommandView view(context);
    const bool withUcs = savesUcs(*context.database());
    if (withUcs)
        context.userIO().putString(WfCommandTr::tr("UCSVIEW = 1  UCS will be saved with view"));
    storeNamedView(context, view, name, view.gsView().camera(), withUcs);
}

void saveWindowNamedView(OdDbCommandContext& context) {
    OdDbUserIO& io = context.userIO();
    const QString name = io.getString(WfCommandTr::tr("Enter view name to save"));
    if (name.isEmpty())
        return;
    const OdGePoint3d corner = io.getPoint(WfCommandTr::tr("Specify first corner"), kGptNoUcs | kGptNoOSnap);
    const OdGePoint3d opposite =
        io.getPoint(WfCommandTr::tr("Specify opposite corner"), kGptNoUcs | kGptNoOSnap | kGptRectFrame);
    if (!mayUseName(context, name))
        return;
    const CommandView view(context);
    // A copy is framed, and finishMove is not called, so the view on the screen stays where it is.
    // The UCS is left out whatever UCSVIEW says.
    OdGsCamera camera = view.gsView().camera();
    camera.frame(eyeBoxOf(corner, opposite, view.gsView()), 1.02);
    storeNamedView(context, view, name, camera, false);
}

// Directions

void applyViewDirection(OdDbCommandContext& context, const Direction& direction) {
    CommandView view(context);
    // Paper is only ever seen from above, and its camera is saved with the drawing.
    const bool isPaper = !view.view()->isModelLayoutShown() && &view.gsView() == layoutGsView(*view.view());
    // On paper, Top is the one direction of the table that passes this test.
    if (isPaper && direction.toCamera != OdGeVector3d::kZAxis)
        return refuse(context.userIO(), onlyInModelSpaceText(direction.keyword));
    // Only position and up direction change. With the target at the origin and the camera 10 away,
    // Front moves it to (0, -10, 0) with Z at the top, and Left to (-10, 0, 0).
    OdGsCamera camera = view.gsView().camera();
    // The distance is the lens of a perspective view. The target stays with the drawing: from far away, what rounding
    // does to the direction would move the drawing aside.
    camera.position = camera.target + direction.toCamera.normal() * camera.position.distanceTo(camera.target);
    camera.up = direction.up;
    view.gsView().setCamera(camera);
    // Comes after setCamera, because what fills the view depends on the direction from which the
    // drawing is seen.
    view.gsView().zoomExtents();
    view.finishMove();
}

// Offers the first six directions; the isometric ones are reached through the main prompt.
void setOrthographicView(OdDbCommandContext& context) {
    const int index =
        context.userIO().getKeyword(WfCommandTr::tr("Enter an option [Top/Bottom/Front/BAck/Left/Right]<Top>"),
                                    "Top Bottom Front BAck Left Right", 0, kInpThrowEmpty);
    applyViewDirection(context, kDirections[index]);
}

// Settings

void categorizeNamedView(OdDbCommandContext& context) {
    const NamedView view = pickNamedView(context, WfCommandTr::tr("Enter view name to Categorize or [?]"));
    const QString current = view->getCategoryName();
    const QString answer = context.userIO().getString(
        WfCommandTr::tr("Enter category name or * for none, or [?]: <\"%1\">").arg(current), kGstAllowSpaces, current);
    // A star clears the category and is not stored itself.
    view->setCategoryName(answer == u"*" ? QString() : answer);
}

QString unusedSnapshotName(const OdDbDatabase& database, const QString& viewName) {
    const QString plain = "ACAD_VIEWS_" + viewName;
    QString name = plain;
    // Counts up until a name is free: for a view "Plan" it tries ACAD_VIEWS_Plan, then
    // ACAD_VIEWS_Plan(1), then ACAD_VIEWS_Plan(2).
    for (int number = 1; OdDbLayerState::has(database, name); ++number)
        name = plain + QStringLiteral("(%1)").arg(number);
    return name;
}

void editViewLayerSnapshot(OdDbCommandContext& context) {
    // In the order of the keywords below, as the answer is an index. Cancel matches neither
    // branch, so nothing changes.
    enum Answer { kSave, kDelete, kCancel };
    constexpr int kSnapshotMask = 0x8200;
    OdDbDatabase& database = *context.database();
    const NamedView view = pickNamedView(context, WfCommandTr::tr("Enter view name to edit Layer State or [?]:"));
    const int answer = context.userIO().getKeyword(WfCommandTr::tr("Enter an option [Save/Delete] <Cancel>"),
                                                   "Save Delete Cancel", kCancel);
    // Ties the layer state and the view's reference to it into one step to undo.
    const OdDbUndoBlock oneStep(database);
    if (answer == kSave) {
        // A view that has a snapshot already is saved under the same name again. The name must be
        // set first, because the save reads it from the view.
        if (view->getLayerState().isEmpty())
            view->setLayerState(unusedSnapshotName(database, view->getName()));
        OdDbLayerState::save(database, view->getLayerState(), kSnapshotMask);
    } else if (answer == kDelete && !view->getLayerState().isEmpty()) {
        // One that is gone already is just as good.
        static_cast<void>(OdDbLayerState::remove(database, view->getLayerState()));
        // With the name gone, a later Save looks for an unused one.
        view->setLayerState({});
    }
}

void setUcsWithViews(OdDbCommandContext& context) {
    const bool on = savesUcs(*context.database());
    const QString prompt = WfCommandTr::tr("Save current UCS with named views?[Yes/No]<%1>").arg(on ? "Yes" : "No");
    // The present setting is the default, so accepting it changes nothing.
    const bool wanted = context.userIO().getKeyword(prompt, "Yes No", on ? kYes : kNo) == kYes;
    context.database()->setSysVar("UCSVIEW", {70, int16_t(wanted)});
}

void editSettings(OdDbCommandContext& context) {
    using Step = void (*)(OdDbCommandContext&);
    // In the order of the keywords, since the answer is used as an index. A null entry raises
    // eNotImplementedYet.
    constexpr Step kSteps[] = {nullptr, categorizeNamedView, editViewLayerSnapshot, nullptr, setUcsWithViews, nullptr};
    const int index = context.userIO().getKeyword(
        WfCommandTr::tr("Enter an option [Background/Categorize/Layer snapshot/live Section/Ucs/Visual style]"),
        "Background Categorize Layer Section Ucs Visual", -1, kInpThrowEmpty);
    if (index < 0)
        return;
    if (!kSteps[index])
        throw OdError(eNotImplementedYet);
    kSteps[index](context);
}

// An entry of the main prompt; `asksAgain` tells whether the prompt comes back once the step has
// returned.
struct Option {
    QString keyword;
    std::function<void(OdDbCommandContext&)> step;
    bool asksAgain = false;
};

std::vector<Option> mainOptions() {
    std::vector<Option> options = {
        {"?", listNamedViews},
        {"Delete", deleteNamedViews},
        {"Orthographic", setOrthographicView},
        {"Restore", restoreNamedView},
        {"Save", saveNamedView},
        {"sEttings", editSettings, true},
        {"Window", saveWindowNamedView, true},
    };
    // The lambda refers to the element of kDirections itself, which lives as long as the program.
    // A loop variable held by value would be gone when the step runs.
    for (const Direction& direction : kDirections)
        options.push_back({direction.keyword, [&direction](auto& context) { applyViewDirection(context, direction); }});
    // These three are steps of editSettings too, and can be called here without going through
    // sEttings.
    options.push_back({"Categorize", categorizeNamedView, true});
    options.push_back({"lAyer", editViewLayerSnapshot, true});
    options.push_back({"Ucs", setUcsWithViews, true});
    return options;
}

} // namespace

void WfCmd_View::run(OdDbCommandContext& context) {
    // Comes first because the steps use the drawing without testing for null.
    context.requireDatabase();
    const std::vector<Option> options = mainOptions();
    QStringList keywords;
    // Keywords are taken from the options in order, so the index of the answer fits both lists,
    // and a new option needs an entry in mainOptions alone.
    for (const Option& option : options)
        keywords.append(option.keyword);
    for (bool asks = true; asks;) {
        const int index = context.userIO().getKeyword(
            WfCommandTr::tr("Enter an option [?/Delete/Orthographic/Restore/Save/sEttings/Window]"), keywords, -1,
            kInpThrowEmpty);
        // -1 is the default given above, and stands for no choice.
        if (index < 0)
            return;
        options[index].step(context);
        // Depends on the option alone: a step that gave up early, for instance on an empty name,
        // asks again or ends just as if it had done its work.
        asks = options[index].asksAgain;
    }
}
