#pragma once

#include <QColor>

/// The colours of what the program paints itself.
enum class UiColor {
    startPageBackground,
    startPagePanel,
    startPageText,
    treeText,
    treeRow,
    treeTopLevelRow,
    treeSelectedRow,
    highlight,
    treeCellBorder,
    treeMarker,
};

/// An invalid colour for an index outside `UiColor`.
QColor colorByIndex(UiColor index);

/// Installs the translations that the option "Language" chooses. Once per run, before the first widget.
void installTranslators();
/// The English translation of a text of the sources, whatever the language of the run.
QString englishText(const char* context, const char* text);

/// Style, palette, font and style sheet.
void applyStyleSheet();
