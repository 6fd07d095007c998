#pragma once

#include "core/measure/find/search_area.h"

#include <QString>

/// A text that was found. Its place is told like that of a symbol.
struct WfFoundText : WfSymbolHitGroup {
    QString text;
};

/// A text as it is listed, and so as people look for it: with single blanks, also in place of line breaks.
QString inOneLine(const QString& text);

/// Texts are compared in one line. Letter case never counts, and accents only where one is typed.
struct WfTextQuery {
    QString text;
    bool fuzzy = true; ///< The text may stand anywhere in another one.

    bool matches(const QString& candidate) const;
};

/// The texts that the view's layout shows, in drawing order: a paragraph is one text, and one inside a block counts
/// wherever it is seen. Those on layers that are off or frozen are left out. Of a comparison both drawings are
/// searched.
std::vector<WfFoundText> findTexts(const IqView& view, const WfTextQuery& query, const WfSearchArea& area);
