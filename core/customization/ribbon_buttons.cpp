/*
 * Fills the ribbon from the rows of the default table, using the macros that the given groups
 * hold. build() creates a page or panel when the first button for it turns up, and records each
 * action with its macro and its unevaluated caption. The two update methods walk that record and
 * skip actions that the ribbon has deleted meanwhile. Captions show their raw text until
 * updateStates() has evaluated them.
 */
#include "core/customization/ribbon_buttons.h"

#include "core/customization/custom_group.h"
#include "core/customization/customization.h"
#include "core/customization/default_table.h"
#include "core/customization/menu_macro.h"
#include "ribbon/bar.h"
#include "ribbon/category.h"
#include "ribbon/pannel.h"

namespace {

// Pages and panels are found by their translated titles, so rows with equal titles share one.
SARibbonPannel& findOrAddRibbonPanel(SARibbonBar& bar, const RibbonPanelRow& row) {
    const QString pageTitle = WfCustomization::tr(row.page);
    SARibbonCategory* page = bar.categoryByName(pageTitle);
    if (!page)
        page = bar.addCategoryPage(pageTitle);
    const QString title = WfCustomization::tr(row.title);
    SARibbonPannel* panel = page->pannelByName(title);
    return panel ? *panel : *page->addPannel(title);
}

void addRecentDrawings(SARibbonPannel& panel, const WfRibbonButtonRow& row, const WfRecentDrawings& recent) {
    auto* menu = new WfToolbarControl_MRU(recent, &panel);
    menu->menuAction()->setToolTip(WfCustomization::tr(row.toolTip));
    panel.addLargeMenu(menu);
}

/// A button that offers to end a display mode shows that the mode is on.
bool endsDisplayMode(const QString& command) {
    return command == u"showoriginal" || command == u"showmark";
}

} // namespace

void WfRibbonButtons::build(SARibbonBar& bar, const std::vector<const OdqCustomGroup*>& groups,
                            const WfRecentDrawings& recent) {
    // Clearing the bar loses the current page. It is restored by its position, not by its title.
    const int currentPage = bar.currentIndex();
    m_buttons.clear();
    bar.clear();
    for (const RibbonPanelRow& panel : ribbonPanelRows()) {
        // Within a panel the buttons of the first group precede those of the second, and a macro
        // id that two groups know gives two buttons.
        for (const OdqCustomGroup* group : groups) {
            for (const WfRibbonButtonRow& row : panel.buttons) {
                // A row without a macro id stands for the recent drawings. Tying it to the first
                // group adds the menu once, however many groups there are; without groups it
                // doesn't appear.
                if (!row.macroId && group == groups.front())
                    addRecentDrawings(findOrAddRibbonPanel(bar, panel), row, recent);
                else if (const auto macro = group->macro(row.macroId))
                    addButton(findOrAddRibbonPanel(bar, panel), row, macro);
            }
        }
    }
    bar.setCurrentIndex(currentPage);
}

void WfRibbonButtons::addButton(SARibbonPannel& panel, const WfRibbonButtonRow& row,
                                const std::shared_ptr<WfMenuMacro>& macro) {
    auto* action = new QAction(WfCustomization::tr(row.caption), &panel);
    action->setToolTip(WfCustomization::tr(row.toolTip));
    action->setCheckable(row.checkable);
    macro->bindMacroAction(action);
    panel.addLargeAction(action);
    // The condition precedes the caption so that its value can supply the "~" that updateStates()
    // looks for.
    m_buttons.push_back({action, macro, row.condition + action->text()});
}

void WfRibbonButtons::updateStates() {
    for (const auto& [action, macro, caption] : m_buttons) {
        if (!action)
            continue;
        QString text = evaluatedText(caption);
        const bool isBarred = text.startsWith(u'~');
        // "~Save" becomes a disabled "Save". A lone "~" leaves nothing, which hides the button.
        text.remove(0, isBarred ? 1 : 0);
        action->setText(text);
        action->setVisible(!text.isEmpty());
        action->setEnabled(!isBarred && !text.isEmpty());
        // A fixed path got its icon when the action was bound, so just the images with an
        // expression are looked up again.
        if (macro->hasImageExpression())
            macro->updateMacroIcon(action);
    }
}

void WfRibbonButtons::updateCheckedStates(const QString& topCommand) {
    for (const Button& button : m_buttons) {
        if (!button.action || !button.action->isCheckable())
            continue;
        const QString command = button.macro->macroCommand();
        // setChecked() doesn't emit triggered(), so setting the mark runs no macro.
        button.action->setChecked(command == topCommand || endsDisplayMode(command));
    }
}
