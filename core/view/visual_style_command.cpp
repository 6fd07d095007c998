/*
 * Asks the user for a visual style, by keyword or by name, and gives it to the active view. run()
 * collects the styles of the drawing and the current look, has askChoice() and, for "Other",
 * askOtherStyle() turn the answer into a Look, and stops when that changes nothing. The Look then
 * goes either to the comparison that belongs to the view or, through applyLook(), to the view and
 * its viewport object. The table kChoices ties keyword, style name and render mode together, and
 * its order is the order of the prompt.
 */
#include "core/view/visual_style_command.h"

#include "core/services/command_tr.h"
#include "core/services/iq_rev_system.h"
#include "core/services/kit_diagnostics.h"
#include "core/view/command_view.h"
#include "kit/db/accessors/objects.h"
#include "kit/db/database.h"
#include "kit/gs/abstract_view.h"
#include "kit/gs/device.h"

using namespace OdEd;

namespace {

using Mode = OdGsView::RenderMode;
using Style = OdSmartPtr<OdDbVisualStyle>;

struct Choice {
    const char* keyword;
    const char* styleName;
    Mode mode;
};

constexpr Choice kChoices[] = {
    {"2dwireframe", "2dWireframe", OdGsView::k2DOptimized},
    {"Wireframe", "Wireframe", OdGsView::kWireframe},
    {"3dHidden", "Hidden", OdGsView::kHiddenLine},
    {"Realistic", "Realistic", OdGsView::kGouraudShaded},
    {"Conceptual", "Conceptual", OdGsView::kGouraudShadedWithWireframe},
};
// Both lie past the end of the table: with five choices, kOther is 5 and kNoChange 6. "Other" is
// appended right after the keywords of the table, so its place in the prompt is kOther too.
constexpr int kOther = int(std::size(kChoices));
constexpr int kNoChange = kOther + 1;

struct Look {
    OdDbObjectId style;
    QString name;
    Mode mode;
};

/// Without the internal ones.
std::vector<Style> visualStylesOf(OdDbDatabase& database) {
    std::vector<Style> styles;
    const auto* dictionary = database.getVisualStyleDictionaryId().data<DictionaryData>();
    if (!dictionary)
        return styles;
    for (const DictionaryData::Entry& entry : dictionary->entries) {
        if (const Style style = entry.object.open<OdDbVisualStyle>(); style && !style->isInternalUseOnly())
            styles.push_back(style);
    }
    return styles;
}

// The name must match exactly, case included. The fallback tells a caller that nothing was found,
// or stands in for the missing style.
OdDbObjectId findVisualStyle(const std::vector<Style>& styles, const QString& name, OdDbObjectId fallback) {
    const auto found = std::find_if(styles.begin(), styles.end(), [&](const Style& s) { return s->name() == name; });
    return found == styles.end() ? fallback : (*found)->objectId();
}

// The order of the tests matters: a style without face colour or lighting is a wireframe or hidden
// line, whatever its lighting quality. For example, lighting model 0 with edge model 2 gives
// kHiddenLine if bit 4 of the edge style is set, and kWireframe if not.
Mode renderModeOfVisualStyle(const VisualStyleData& style) {
    constexpr int kBackgroundColor = 2, kInvisible = 0, kPerFace = 1, kFacetEdges = 2, kObscuredEdges = 4;
    const bool hasEdges = style.edgeModel == kFacetEdges;
    if (style.faceColorMode == kBackgroundColor || style.lightingModel == kInvisible)
        return hasEdges && (style.edgeStyle & kObscuredEdges) ? OdGsView::kHiddenLine : OdGsView::kWireframe;
    if (style.lightingQuality == kPerFace)
        return hasEdges ? OdGsView::kFlatShadedWithWireframe : OdGsView::kFlatShaded;
    return hasEdges ? OdGsView::kGouraudShadedWithWireframe : OdGsView::kGouraudShaded;
}

QString renderModeName(Mode mode) {
    for (const Choice& choice : kChoices) {
        if (choice.mode == std::max(mode, OdGsView::kWireframe))
            return choice.styleName;
    }
    return kChoices[0].styleName;
}

// What the viewport object stores goes before what the view holds; the view answers only when no
// such object opens. A style that can't be opened is named after the render mode.
Look currentLook(const OdGsView& view) {
    const OdDbObjectPtr viewport = view.clientViewInfo().viewportObjectId.openObject();
    const OdAbstractViewPE source = viewport ? OdAbstractViewPE(viewport) : OdAbstractViewPE(&view);
    const Style style = source.visualStyle().open<OdDbVisualStyle>();
    return {source.visualStyle(), style ? QString(style->name()) : renderModeName(source.renderMode()),
            source.renderMode()};
}

/// An index of kChoices, kOther or kNoChange.
int askChoice(OdDbUserIO& io, QString defaultText, bool hasStyles) {
    QStringList keywords;
    int defaultIndex = hasStyles ? kNoChange : 0;
    for (const Choice& choice : kChoices) {
        // The style "2dWireframe" matches the keyword "2dwireframe", so the prompt offers the
        // keyword and Enter returns 0. "Hidden" differs from "3dHidden", so its name stays in the
        // prompt and Enter returns kNoChange.
        if (hasStyles && QString(defaultText).remove(u' ').compare(choice.keyword, Qt::CaseInsensitive) == 0) {
            defaultIndex = keywords.size();
            defaultText = choice.keyword;
        }
        keywords.append(choice.keyword);
    }
    if (hasStyles)
        keywords.append("Other");
    const QString prompt = WfCommandTr::tr("Enter an option [%1]<%2>").arg(keywords.join(u'/'), defaultText);
    for (;;) {
        const QString answer =
            io.getStringOrKeyword(prompt, kGstAllowSpaces | kInpEmptyIsDefault, defaultText, keywords);
        // Comes before the keywords, since the default may be the name of a style that isn't among
        // them.
        if (answer == defaultText)
            return defaultIndex;
        if (keywords.contains(answer))
            return keywords.indexOf(answer);
        refuse(io, u'\n' + WfCommandTr::tr("Invalid option keyword."));
    }
}

Look askOtherStyle(OdDbUserIO& io, const std::vector<Style>& styles) {
    for (;;) {
        const QString name = io.getStringOrKeyword(WfCommandTr::tr("Enter a visual style name or [?]"),
                                                   kGstAllowSpaces | kInpEmptyIsDefault, "?", "?");
        // Looked up before "?" is tested, so a style of that very name could still be chosen. The
        // render mode has to be derived, as the table knows only its own styles.
        if (const OdDbObjectId id = findVisualStyle(styles, name, {}); !id.isNull())
            return {id, name, renderModeOfVisualStyle(*id.data<VisualStyleData>())};
        if (name != u"?") {
            refuse(io, WfBaseCommand::tr("The \"%1\" visual style does not exist.").arg(name));
            continue;
        }
        // Enter gets here as well, because "?" is the default. After the list the question comes
        // again.
        for (const Style& style : styles)
            io.putString("  " + style->name());
    }
}

void applyLook(OdGsView& view, const Look& look) {
    // The viewport object keeps the look in the drawing, while the view shows it now;
    // currentLook() reads the object first, so both must agree.
    if (const OdDbObjectPtr viewport = view.clientViewInfo().viewportObjectId.openObject()) {
        OdAbstractViewPE stored(viewport);
        stored.setVisualStyle(look.style);
        stored.setRenderMode(look.mode);
    }
    view.setVisualStyle(look.style);
    // A refused mode only brings a warning: the style and what the viewport stores remain set.
    if (!view.setMode(look.mode))
        warnUser(WfBaseCommand::tr("Rendering: Mode is not supported by current device."));
}

} // namespace

void WfCmd_VSCurrent::run(OdDbCommandContext& context) {
    const CommandView view(context);
    OdDbUserIO& io = context.userIO();
    const OdGsViewPtr gsView = view.view()->getActiveModelGsView();
    // On a layout, the first view of the device counts as the sheet itself. Another active view
    // there may be given a style.
    if (!view.view()->isModelLayoutShown() && gsView.get() == view.view()->getGsDevice()->viewAt(0))
        return refuse(io, WfCommandTr::tr("** Cannot set a visual style in paper space **"));

    const std::vector<Style> styles = visualStylesOf(*context.database());
    const Look current = currentLook(*gsView);
    const int index = askChoice(io, current.name, !styles.empty());
    if (index == kNoChange)
        return;
    // If the drawing lacks the style of a keyword, the current style stays and only the render
    // mode changes.
    const Look chosen = index == kOther ? askOtherStyle(io, styles)
                                        : Look{findVisualStyle(styles, kChoices[index].styleName, current.style),
                                               kChoices[index].styleName, kChoices[index].mode};
    // The view is tested again because it may be gone after the wait for an answer.
    if (!view.view() || (chosen.style == current.style && chosen.mode == current.mode))
        return;
    // A comparison takes the style by name, and the viewport object isn't written then.
    if (IqRevDiff* comparison = comparisonOf(view.view()))
        comparison->setVisualStyle(chosen.name);
    else
        applyLook(*gsView, chosen);
    view.view()->repaintNow();
}
