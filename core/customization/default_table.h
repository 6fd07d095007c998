#pragma once

#include <QString>

#include <vector>

// What the ribbon holds. Texts are untranslated; their context is "WfCustomization".

/// A macro of the built-in group.
struct DefaultMacroRow {
    const char* id;
    QString command; ///< a command line, or a DIESEL expression that gives one
    QString image;
};

/// A place on a panel. Every loaded group that has a macro of this id puts a button there.
struct WfRibbonButtonRow {
    const char* macroId;   ///< null for the menu of recent drawings
    const char* condition; ///< DIESEL in front of the caption; it gives "~" to disable the button
    bool checkable;
    const char* caption;
    const char* toolTip;
};

struct RibbonPanelRow {
    const char* page;
    const char* title;
    std::vector<WfRibbonButtonRow> buttons;
};

std::vector<DefaultMacroRow> defaultMacroRows();
/// In the order of the ribbon.
std::vector<RibbonPanelRow> ribbonPanelRows();
